#include "Jobs/FWK_FilterSettings.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Jobs/FWK_FilterAccessors.h"

#include "CPI_Archive.h"
#include "UTL_Log.h"

#include <algorithm>

namespace FWK {

namespace {

constexpr unsigned long FILTER_VERSION = 1;

/** A number that stands for one of an enumeration. */
template <class Enum>
void Read(CPI::ArchiveC& archive, Enum& value)
{
    unsigned long number = value;
    archive >> number;
    value = Enum(number);
}

}  // namespace

void DMPointFilterSettingC::Init()
{
    DMPointFilterSettingC first;
    first.SetFocusSelectRectangle(m_FocusSelectRectangle);
    first.SetFunctionalityMode(m_FunctionalityMode);
    first.m_vReferences = std::move(m_vReferences);
    *this = std::move(first);
}

DMPointFilterSettingC& DMPointFilterSettingC::operator=(const DMPointFilterAccessorC& stored)
{
    m_PointFilter = stored.GetPointFilter();
    m_SortOrder = stored.GetSortOrder();
    m_PointIdRangeStart = stored.GetPointIdRangeStart();
    m_PointIdRangeEnd = stored.GetPointIdRangeEnd();
    m_PointIdWildcard = stored.GetPointIdWildcard();
    m_StartDate = stored.GetStartDate();
    m_EndDate = stored.GetEndDate();
    m_CoordinateClass = stored.GetCoordinateClass();
    m_MainFilter = stored.GetMainFilter();
    m_InstrClass = stored.GetInstrClass();
    m_CoordinateType = stored.GetCoordinateType();
    m_PointIdRadius = stored.GetPointIdRadius();
    m_Radius = stored.GetRadius();
    m_StakeOutFilter = stored.GetStakeOutFilter();
    m_IndivLine = stored.GetIndivLine();
    m_IndivArea = stored.GetIndivArea();
    m_NoNonePoints = false;
    m_FocusSelectRectangle = {};
    m_FunctionalityMode = FilterChoicesC::FM_None;
    return *this;
}

void DMPointFilterSettingC::SetReferencesToShow(std::vector<unsigned long> ids)
{
    for (auto id = ids.begin(); id != ids.end(); ++id) {
        const auto again = std::find(id + 1, ids.end(), *id);
        if (again != ids.end()) {
            ids.erase(again, ids.end());
            break;
        }
    }
    m_vReferences = std::move(ids);
}

void DMFeatureFilterSettingC::Init()
{
    m_Filter = FilterChoicesC::FF_None;
    m_SortOrder = FilterChoicesC::FSO_Any;
}

DMLineFilterSettingC& DMLineFilterSettingC::operator=(const DMLineFilterAccessorC& stored)
{
    take(stored);
    return *this;
}

DMAreaFilterSettingC& DMAreaFilterSettingC::operator=(const DMAreaFilterAccessorC& stored)
{
    take(stored);
    return *this;
}

void DMFilterConfigSetC::Init()
{
    m_oPoints.Init();
    m_oLines.Init();
    m_oAreas.Init();
}

void DMFilterConfigSetC::LoadConfig()
{
    CPI::SystemArchiveC archive(0, SYS_FILTER);
    unsigned long version = FILTER_VERSION;
    if (!archive.Load() || (archive.GetVersionNumber(version) && version != FILTER_VERSION)) {
        Init();
        return;
    }
    const auto read = [&archive](auto& setting, auto get, auto set) {
        auto value = (setting.*get)();
        if constexpr (std::is_enum_v<decltype(value)>)
            Read(archive, value);
        else
            archive >> value;
        (setting.*set)(value);
    };
    using PointT = DMPointFilterSettingC;
    read(m_oPoints, &PointT::GetPointFilter, &PointT::SetPointFilter);
    read(m_oPoints, &PointT::GetSortOrder, &PointT::SetSortOrder);
    read(m_oPoints, &PointT::GetPointIdRangeStart, &PointT::SetPointIdRangeStart);
    read(m_oPoints, &PointT::GetPointIdRangeEnd, &PointT::SetPointIdRangeEnd);
    read(m_oPoints, &PointT::GetPointIdWildcard, &PointT::SetPointIdWildcard);
    read(m_oPoints, &PointT::GetStartDate, &PointT::SetStartDate);
    read(m_oPoints, &PointT::GetEndDate, &PointT::SetEndDate);
    read(m_oPoints, &PointT::GetCoordinateClass, &PointT::SetCoordinateClass);
    read(m_oPoints, &PointT::GetMainFilter, &PointT::SetMainFilter);
    read(m_oPoints, &PointT::GetInstrClass, &PointT::SetInstrClass);
    read(m_oPoints, &PointT::GetCoordinateType, &PointT::SetCoordinateType);
    read(m_oPoints, &PointT::GetStakeOutFilter, &PointT::SetStakeOutFilter);
    read(m_oPoints, &PointT::GetIndivLine, &PointT::SetIndivLine);
    read(m_oPoints, &PointT::GetIndivArea, &PointT::SetIndivArea);
    using FeatureT = DMFeatureFilterSettingC;
    for (FeatureT* setting : {static_cast<FeatureT*>(&m_oLines), static_cast<FeatureT*>(&m_oAreas)}) {
        read(*setting, &FeatureT::GetFilter, &FeatureT::SetFilter);
        read(*setting, &FeatureT::GetSortOrder, &FeatureT::SetSortOrder);
    }
}

void DMFilterConfigSetC::SaveConfig() const
{
    CPI::SystemArchiveC archive(0, SYS_FILTER);
    archive.SetVersionNumber(FILTER_VERSION);
    const auto number = [](auto value) { return static_cast<unsigned long>(value); };
    archive << number(m_oPoints.GetPointFilter()) << number(m_oPoints.GetSortOrder())
            << m_oPoints.GetPointIdRangeStart() << m_oPoints.GetPointIdRangeEnd()
            << m_oPoints.GetPointIdWildcard() << m_oPoints.GetStartDate() << m_oPoints.GetEndDate()
            << m_oPoints.GetCoordinateClass() << number(m_oPoints.GetMainFilter())
            << number(m_oPoints.GetInstrClass()) << number(m_oPoints.GetCoordinateType())
            << number(m_oPoints.GetStakeOutFilter()) << m_oPoints.GetIndivLine() << m_oPoints.GetIndivArea()
            << number(m_oLines.GetFilter()) << number(m_oLines.GetSortOrder()) << number(m_oAreas.GetFilter())
            << number(m_oAreas.GetSortOrder());
    UTL_CHECK(archive.Store());
}

}  // namespace FWK

#include "Jobs/FWK_FilterSettings.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Jobs/FWK_FilterAccessors.h"

#include "CPI_Archive.h"
#include "UTL_Log.h"

#include <algorithm>

namespace FWK {

namespace {

using ChoicesT = FilterChoicesC;

constexpr unsigned long FILTER_VERSION = 1;

/** The values that the record holds, in its order: whose they are, what reads and what sets them,
 * and the last of the choices. */
void VisitRecord(auto& points, auto& lines, auto& areas, const auto& visit)
{
    using PointT = DMPointFilterSettingC;
    visit(points, &PointT::GetPointFilter, &PointT::SetPointFilter, ChoicesT::PF_Area);
    visit(points, &PointT::GetSortOrder, &PointT::SetSortOrder, ChoicesT::PSO_AlongFeature);
    visit(points, &PointT::GetPointIdRangeStart, &PointT::SetPointIdRangeStart);
    visit(points, &PointT::GetPointIdRangeEnd, &PointT::SetPointIdRangeEnd);
    visit(points, &PointT::GetPointIdWildcard, &PointT::SetPointIdWildcard);
    visit(points, &PointT::GetStartDate, &PointT::SetStartDate);
    visit(points, &PointT::GetEndDate, &PointT::SetEndDate);
    visit(points, &PointT::GetCoordinateClass, &PointT::SetCoordinateClass);
    visit(points, &PointT::GetMainFilter, &PointT::SetMainFilter);
    visit(points, &PointT::GetInstrClass, &PointT::SetInstrClass, ChoicesT::IC_7);
    visit(points, &PointT::GetCoordinateType, &PointT::SetCoordinateType, ChoicesT::CT_Local);
    visit(points, &PointT::GetStakeOutFilter, &PointT::SetStakeOutFilter, ChoicesT::SOF_StakedOut);
    visit(points, &PointT::GetIndivLine, &PointT::SetIndivLine);
    visit(points, &PointT::GetIndivArea, &PointT::SetIndivArea);
    using FeatureT = DMFeatureFilterSettingC;
    visit(lines, &FeatureT::GetFilter, &FeatureT::SetFilter, ChoicesT::FF_Code);
    visit(lines, &FeatureT::GetSortOrder, &FeatureT::SetSortOrder, ChoicesT::FSO_Place);
    visit(areas, &FeatureT::GetFilter, &FeatureT::SetFilter, ChoicesT::FF_Code);
    visit(areas, &FeatureT::GetSortOrder, &FeatureT::SetSortOrder, ChoicesT::FSO_Place);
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
    VisitRecord(m_oPoints, m_oLines, m_oAreas, [&archive](auto& setting, auto get, auto set, auto... last) {
        auto value = (setting.*get)();
        if constexpr (sizeof...(last) > 0)
            archive.Read(value, last...);
        else
            archive >> value;
        (setting.*set)(value);
    });
}

void DMFilterConfigSetC::SaveConfig() const
{
    CPI::SystemArchiveC archive(0, SYS_FILTER);
    archive.SetVersionNumber(FILTER_VERSION);
    VisitRecord(m_oPoints, m_oLines, m_oAreas,
                [&archive](const auto& setting, auto get, auto...) { archive << (setting.*get)(); });
    UTL_CHECK(archive.Store());
}

}  // namespace FWK

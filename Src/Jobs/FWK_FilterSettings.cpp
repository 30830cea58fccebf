/*
 * Holds the filter and sort choices for points, lines and areas in memory and keeps them in a
 * system archive. The settings can be reset, filled from the accessors of a job, or loaded and
 * saved together by the configuration set. Loading and saving walk the same list of values, so the
 * layout of the archive is defined in one place.
 */
#include "Jobs/FWK_FilterSettings.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Jobs/FWK_FilterAccessors.h"
#include "Jobs/FWK_PointFilterValues.h"

#include "CPI_Archive.h"
#include "UTL_Log.h"

#include <algorithm>

namespace FWK {

namespace {

using ChoicesT = FilterChoicesC;

// Changing the order or number of values in VisitRecord changes the archive layout and calls for a
// new number here, because LoadConfig turns down an archive with a different one.
constexpr unsigned long FILTER_VERSION = 1;

/** Visits each value that the record holds, in its order. Before the arguments of VisitPointFilter stands the
 * owner of the value. */
void VisitRecord(auto& points, auto& lines, auto& areas, const auto& visit)
{
    VisitPointFilter([&](auto... value) { visit(points, value...); }, [] {});
    using FeatureT = DMFeatureFilterSettingC;
    visit(lines, &FeatureT::GetFilter, &FeatureT::SetFilter, ChoicesT::FF_Code);
    visit(lines, &FeatureT::GetSortOrder, &FeatureT::SetSortOrder, ChoicesT::FSO_Place);
    visit(areas, &FeatureT::GetFilter, &FeatureT::SetFilter, ChoicesT::FF_Code);
    visit(areas, &FeatureT::GetSortOrder, &FeatureT::SetSortOrder, ChoicesT::FSO_Place);
}

}  // namespace

void DMPointFilterSettingC::Init()
{
    // Starting from a new object gives the other fields their constructed defaults; only the
    // rectangle, the mode and the references are carried over.
    DMPointFilterSettingC first;
    first.SetFocusSelectRectangle(m_FocusSelectRectangle);
    first.SetFunctionalityMode(m_FunctionalityMode);
    first.m_vReferences = std::move(m_vReferences);
    *this = std::move(first);
}

DMPointFilterSettingC& DMPointFilterSettingC::operator=(const DMPointFilterAccessorC& stored)
{
    CopyPointFilter(stored, *this);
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
    // Starts with the current number, so an archive that yields no version is still read. Another
    // number, say 2, leads to the initial settings.
    unsigned long version = FILTER_VERSION;
    if (!archive.Load() || (archive.GetVersionNumber(version) && version != FILTER_VERSION)) {
        Init();
        return;
    }
    VisitRecord(m_oPoints, m_oLines, m_oAreas,
                [&archive](auto& setting, auto... value) { ReadValue(archive, setting, value...); });
}

void DMFilterConfigSetC::SaveConfig() const
{
    CPI::SystemArchiveC archive(0, SYS_FILTER);
    archive.SetVersionNumber(FILTER_VERSION);
    // Saving needs only the getter; the arguments after it matter to ReadValue alone.
    VisitRecord(m_oPoints, m_oLines, m_oAreas,
                [&archive](const auto& setting, auto get, auto...) { archive << (setting.*get)(); });
    UTL_CHECK(archive.Store());
}

}  // namespace FWK

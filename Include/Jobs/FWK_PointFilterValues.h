#pragma once

#include "Jobs/FWK_FilterSettings.h"

namespace FWK {

// The values of a point filter: one list for its records, and one for copies of it.

/** Visits each value in the order of the records, with what reads it and what sets it, and a choice with the
 * last one there is. `visitCentre` is called where some records have the centre and the radius. */
void VisitPointFilter(const auto& visit, const auto& visitCentre)
{
    using FilterT = DMPointFilterSettingC;
    using ChoicesT = FilterChoicesC;
    visit(&FilterT::GetPointFilter, &FilterT::SetPointFilter, ChoicesT::PF_Area);
    visit(&FilterT::GetSortOrder, &FilterT::SetSortOrder, ChoicesT::PSO_AlongFeature);
    visit(&FilterT::GetPointIdRangeStart, &FilterT::SetPointIdRangeStart);
    visit(&FilterT::GetPointIdRangeEnd, &FilterT::SetPointIdRangeEnd);
    visit(&FilterT::GetPointIdWildcard, &FilterT::SetPointIdWildcard);
    visit(&FilterT::GetStartDate, &FilterT::SetStartDate);
    visit(&FilterT::GetEndDate, &FilterT::SetEndDate);
    visit(&FilterT::GetCoordinateClass, &FilterT::SetCoordinateClass);
    visit(&FilterT::GetMainFilter, &FilterT::SetMainFilter);
    visit(&FilterT::GetInstrClass, &FilterT::SetInstrClass, ChoicesT::IC_Others);
    visit(&FilterT::GetCoordinateType, &FilterT::SetCoordinateType, ChoicesT::CT_Local);
    visitCentre();
    visit(&FilterT::GetStakeOutFilter, &FilterT::SetStakeOutFilter, ChoicesT::SOF_StakedOut);
    visit(&FilterT::GetIndivLine, &FilterT::SetIndivLine);
    visit(&FilterT::GetIndivArea, &FilterT::SetIndivArea);
}

/** Copies between the settings of a list and those that the job keeps: both name the values alike. */
template <class From, class To>
void CopyPointFilter(const From& from, To& to)
{
    to.SetPointFilter(from.GetPointFilter());
    to.SetSortOrder(from.GetSortOrder());
    to.SetPointIdRangeStart(from.GetPointIdRangeStart());
    to.SetPointIdRangeEnd(from.GetPointIdRangeEnd());
    to.SetPointIdWildcard(from.GetPointIdWildcard());
    to.SetStartDate(from.GetStartDate());
    to.SetEndDate(from.GetEndDate());
    to.SetCoordinateClass(from.GetCoordinateClass());
    to.SetMainFilter(from.GetMainFilter());
    to.SetInstrClass(from.GetInstrClass());
    to.SetCoordinateType(from.GetCoordinateType());
    to.SetPointIdRadius(from.GetPointIdRadius());
    to.SetRadius(from.GetRadius());
    to.SetStakeOutFilter(from.GetStakeOutFilter());
    to.SetIndivLine(from.GetIndivLine());
    to.SetIndivArea(from.GetIndivArea());
}

/** Reads the next value of the record; the arguments behind `owner` are those of a visit. */
void ReadValue(auto& record, auto& owner, auto get, auto set, auto... last)
{
    auto value = (owner.*get)();
    if constexpr (sizeof...(last) > 0)
        record.Read(value, last...);
    else
        record >> value;
    (owner.*set)(value);
}

}  // namespace FWK

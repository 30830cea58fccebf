/*
 * Keeps linework information inside the records of the job itself. A point carries its coding mark
 * as a flag and a text, a measurement carries notes as named variants, and a line or area carries
 * its bend in the upper bits of its status. The functions that write use GetGenericResult, those
 * that read use PeekGenericResult and take a missing note for no. IsSplineOpen brings both sides
 * together: it asks the status of the line first and the mark of its last point after that.
 */
#include "Jobs/FWK_LineworkMarks.h"

#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Settings/FWK_CodingSettings.h"

#include "UTL_Log.h"

namespace FWK {

namespace {

// A flag asked for and the flag stored may differ: two neighbouring rows of MARKS both store
// LWF_ReopenLastLine, and two others LWF_ReopenLastArea. The text is held as a getter, so that it
// is read from the coding settings at the time of marking.
struct MarkT {
    LineworkFlagT stored;
    const StringC& (ConfigCodingModelC::*text)() const;
};

using CodingT = ConfigCodingModelC;

/** By LineworkFlagT, from LWF_BeginLine on. */
constexpr MarkT MARKS[] = {
    {LWF_BeginLine, &CodingT::GetBeginLineFlag},
    {LWF_ThreePointCurve, &CodingT::Get3ptCurveFlag},
    {LWF_ReopenLastLine, &CodingT::GetReOpenLastLineFlag},
    {LWF_ReopenLastLine, &CodingT::GetReOpenLastLineFlag},
    {LWF_EndLine, &CodingT::GetEndLineFlag},
    {LWF_Continue, &CodingT::GetContLineAreaFlag},
    {LWF_BeginSpline, &CodingT::GetSplineFlag},
    {LWF_EndSpline, &CodingT::GetEndSplineFlag},
    {LWF_ContinueSpline, &CodingT::GetContSplineFlag},
    {LWF_BeginArea, &CodingT::GetBeginAreaFlag},
    {LWF_ReopenLastArea, &CodingT::GetReOpenLastAreaFlag},
    {LWF_ReopenLastArea, &CodingT::GetReOpenLastAreaFlag},
    {LWF_CloseArea, &CodingT::GetCloseAreaFlag},
};

/** The status of a line or area tells its bending: behind BENDING bits stands the bend, FIRST bits later the
 * place of its first corner. */
constexpr int BENDING = 8, FIRST = 4;
// Masks as many bits as FIRST shifts by, so the two must change together. A bend above 15 would
// run into the place of the first corner.
constexpr unsigned long BEND = 15;

constexpr wchar_t BESIDE_LINES[] = L"_BesideLines";
/** Several lines and areas may have left out the same measurement. Each is known by the time when it was
 * made: in a copy of the job its unique id may be another. */
StringC SameCornerOf(const ODM::DbFeatureC& feature)
{
    constexpr double MILLISECONDS_A_DAY = 86400000;
    // Rounded to whole milliseconds: a creation time of 2.5 days gives _SameCorner216000000.
    // Writer and reader both build the name here, so a changed format would no longer find the
    // notes already stored in jobs.
    return StringC().Format(L"_SameCorner%.0f", feature.GetCreationTime() * MILLISECONDS_A_DAY);
}

}  // namespace

// A flag outside the range from LWF_BeginLine to LWF_CloseArea leaves an earlier mark in place.
// The range check also guards the index into MARKS.
void MarkPoint(const ODM::DbTechnicalPointRefC& point, LineworkFlagT flag)
{
    if (!point.Ptr() || flag < LWF_BeginLine || flag > LWF_CloseArea)
        return;
    const MarkT& mark = MARKS[flag - LWF_BeginLine];
    const StringC text = (CodingSettings().*mark.text)();
    LineworkFlagAccessorC stored(point->GetGenericResult());
    // Writes only on a difference, so marking a point again with the same settings does not change
    // its record. A changed text alone is enough to write both.
    if (stored.GetLineworkFlagEnum() != mark.stored || stored.GetLineworkFlagString() != text) {
        stored.SetLineworkFlagString(text);
        stored.SetLineworkFlagEnum(mark.stored);
    }
}

LineworkFlagT MarkOf(const ODM::DbTechnicalPointRefC& point)
{
    return point.Ptr() ? LineworkFlagAccessorC(point->PeekGenericResult()).GetLineworkFlagEnum() : LWF_None;
}

void NoteBesideLines(const ODM::DbTechnicalPointRefC& point, bool isBeside)
{
    point->GetGenericResult()->SetVariant(BESIDE_LINES, {ODM::DbVariantC::VT_Boolean, isBeside});
}

bool IsBesideLines(const ODM::DbTechnicalPointRefC& point)
{
    const auto* const values = point->PeekGenericResult();
    const auto* const isBeside = values ? values->GetVariant(BESIDE_LINES) : nullptr;
    return isBeside && isBeside->GetBooleanVal();
}

// Each line or area gets a variant of its own on the measurement, so notes for several of them
// stand side by side. IsSameCorner asks only whether the variant is there, not for its value.
void NoteSameCorner(const ODM::DbTechnicalPointRefC& measured, const ODM::DbFeatureC& feature)
{
    measured->GetGenericResult()->SetVariant(SameCornerOf(feature), {ODM::DbVariantC::VT_Boolean, true});
}

bool IsSameCorner(const ODM::DbTechnicalPointRefC& measured, const ODM::DbFeatureC& feature)
{
    const auto* const values = measured->PeekGenericResult();
    return values && values->GetVariant(SameCornerOf(feature));
}

// Undoes NoteBending: a status of 13568 shifted by 8 is 53, which holds the bend 5 in its lower
// four bits and the place 3 above them.
BendingT BendingOf(const ODM::DbFeatureC& feature)
{
    const unsigned long noted = feature.GetStatus() >> BENDING;
    return {static_cast<LineworkFlagT>(noted & BEND), static_cast<int>(noted >> FIRST)};
}

void NoteBending(ODM::DbFeatureC& feature, const BendingT& bending)
{
    const auto noted = static_cast<unsigned long>(bending.first) << FIRST | bending.bend;
    // The mask takes in every bit from BENDING up, so the old note is replaced as a whole and the
    // lower eight bits keep their meaning.
    if (noted != feature.GetStatus() >> BENDING)
        feature.ModifyStatus(noted << BENDING, ~0UL << BENDING);
}

// A noted bend decides alone, and the last point is asked only where none is noted. A null feature
// counts as LWF_Continue and so gives false, as does a missing job without a noted bend.
bool IsSplineOpen(const ODM::DbFeatureRefC& feature)
{
    const auto bend = feature.IsNull() ? LWF_Continue : BendingOf(*feature).bend;
    const ODM::DbDatabaseC* const job = MeasJob();
    if (bend != LWF_None || !job)
        return bend == LWF_BeginSpline;
    const auto mark = MarkOf(LinesAreasManagerC::GetLastPoint(feature, job));
    return mark == LWF_BeginSpline || mark == LWF_ContinueSpline;
}

}  // namespace FWK

/*
 * Averages the measurements that share a point id and sorts out those that lie too far from the
 * mean. BuildAvrgPointList fills the list, AutoDetermineTargetCRS picks a common reference system,
 * HomogenizeAvrgPointList converts the entries into it, and CalculateAveragePosition then works on
 * the converted positions alone, so the calls have to come in this order. The entries carry the
 * shared state: a temporary averaging status, an internal state that tells a failed conversion,
 * and the differences and result state of the last comparison. Stored points change only in
 * TransferTempStatusToTechPoints.
 */
#include "ODM/Average.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "MAT.h"
#include "ODM/Database.h"

namespace ODM {

namespace {

using SystemC = SDI::CoordinateReferenceSystemC;
using EntryC = DbAveragePointListEntryC;

// An internal state of an entry. Any value but 0 keeps the entry out of the mean and of the
// comparisons.
constexpr unsigned short NOT_CONVERTED = 2;
// Bits of the mask of DbTechPointCoordinateClassFilterC: 16 passes class 30, the means, and 32
// passes class 35, the measurements that go into them.
constexpr unsigned long AVERAGED_POINTS = 16;
constexpr unsigned long MEASURED_POINTS = 32;
/** Metres by which two equal distances to a mean may differ. */
constexpr double ROUNDING = 1e-5;

// Neither excluded nor forced by the user's status: only such an entry may be left out because of
// the limits.
bool isAutomatic(const EntryC& entry)
{
    return !(entry.GetTempAveragingStatus() & (DbTechnicalPointC::AS_Never | DbTechnicalPointC::AS_Always));
}

/** Converts a position into a reference system. A height is converted, too, if that is possible. */
void convert(const CVT::ConverterC& converter, SDI::PositionC& position, const SystemC& target)
{
    // A grid target is tested first and whatever its datum. A cartesian target with local datum
    // has no branch of its own and ends up local ellipsoidal.
    const bool isLocal = target.GetDatumKind() == SystemC::DATUM_LOCAL;
    if (target.GetSystemKind() == SystemC::SYSTEM_GRID)
        converter.Convert2LocalGridPosition(position, position);
    else if (target.GetSystemKind() == SystemC::SYSTEM_CARTESIAN && !isLocal)
        converter.Convert2WGS84CartesianPosition(position, position);
    else if (isLocal)
        converter.Convert2LocalEllipsoidalPosition(position, position);
    else
        converter.Convert2WGS84EllipsoidalPosition(position, position);
    // The height follows in a second step. Cartesian coordinates are exempt from the ellipsoidal
    // one, as their third ordinate is no height.
    if (target.GetHeightKind() == SystemC::HEIGHT_ORTHOMETRIC)
        converter.Transform2OrthoHgt(position);
    else if (target.GetHeightKind() == SystemC::HEIGHT_ELLIPSOIDAL &&
             target.GetSystemKind() != SystemC::SYSTEM_CARTESIAN)
        converter.Transform2EllipsHgt(position);
}

// A position whose height could not be brought to the target's kind still counts for the place,
// but not for the height. Two positions without height have equal kinds, hence the second
// condition.
bool hasHeight(const SDI::PositionC& position, const SystemC& target)
{
    return position.GetCRS().GetHeightKind() == target.GetHeightKind() &&
           target.GetHeightKind() != SystemC::HEIGHT_NONE;
}

/** The weighted mean of one ordinate. Sums the differences to the first value, which keeps all
 * digits of large coordinates. */
class OrdinateMeanC {
public:
    /** The difference of two longitudes is taken the short way round the earth. */
    void add(double value, double weight, bool isLongitude = false)
    {
        if (isEmpty())
            m_dFirst = value;
        const double difference = value - m_dFirst;
        // With a first longitude of 3.1 and a next one of -3.0 the plain difference is -6.1, the
        // short way 0.183. At equal weights the mean is then 3.192 rather than 0.05.
        m_dSum += weight * (isLongitude ? std::remainder(difference, 2 * std::numbers::pi) : difference);
        m_dWeights += weight;
    }
    bool isEmpty() const { return m_dWeights == 0; }
    double value() const { return isEmpty() ? 0 : m_dFirst + m_dSum / m_dWeights; }

private:
    double m_dFirst = 0;
    double m_dSum = 0;
    double m_dWeights = 0;
};

/** The weight of a position, 1 / variance of its place (kind 2) or height (kind 1). `doubt` is
 * added to its quality, in metres. */
double weightOf(const SDI::PositionC& position, int kind, bool isFixed, double doubt = 0)
{
    // Doubt levels the weights: qualities of 0.01 and 0.001 weigh 10,000 and 1,000,000 without it,
    // but about 385 and 400 with a doubt of 0.05.
    const double quality = std::hypot(position.GetCQ(kind), doubt);
    // An infinite or zero quality gives no usable variance and gets weight 1, as do all positions
    // when weights are fixed.
    return !isFixed && std::isfinite(quality) && quality > 0 ? 1 / (quality * quality) : 1;
}

SDI::PositionC meanOf(const std::vector<EntryC*>& entries, const SystemC& target, bool isFixed,
                      double doubtInPlace = 0, double doubtInHeight = 0)
{
    OrdinateMeanC first;
    OrdinateMeanC second;
    OrdinateMeanC third;
    const bool isCartesian = target.GetSystemKind() == SystemC::SYSTEM_CARTESIAN;
    for (const EntryC* entry : entries) {
        const SDI::PositionC& position = entry->GetHomoPosistion();
        const double place = weightOf(position, SDI::PositionC::CQ_POSITION, isFixed, doubtInPlace);
        first.add(position.GetOrd1(), place);
        second.add(position.GetOrd2(), place, target.GetSystemKind() == SystemC::SYSTEM_ELLIPSOIDAL);
        // The ordinates of a cartesian position belong together and share the weight of the place.
        // Otherwise the third is a height with a quality of its own, and entries without a
        // comparable height are passed over.
        if (isCartesian)
            third.add(position.GetOrd3(), place);
        else if (hasHeight(position, target))
            third.add(position.GetOrd3(),
                      weightOf(position, SDI::PositionC::CQ_HEIGHT, isFixed, doubtInHeight));
    }
    // When no entry contributed a height, the mean must not claim one: its third ordinate is then
    // merely 0.
    SystemC system = target;
    if (third.isEmpty())
        system.SetHeightKind(SystemC::HEIGHT_NONE);
    // Brings the longitude back into -pi to pi, since the sum can run past the end: 3.192 becomes
    // -3.092.
    const double east = target.GetSystemKind() == SystemC::SYSTEM_ELLIPSOIDAL
                            ? std::remainder(second.value(), 2 * std::numbers::pi)
                            : second.value();
    return {system, {first.value(), east, third.value()}};
}

/** The quality of a mean, by the distances of the measurements to it. */
SDI::CoordinateQualityC qualityOf(const std::vector<EntryC*>& entries, const SDI::PositionC& mean,
                                  bool isFixed)
{
    // Uses the differences that compare() stored in the entries, so these must have been compared
    // with this very mean before.
    SDI::MeanErrorC place;
    SDI::MeanErrorC height;
    for (const EntryC* entry : entries) {
        const SDI::PositionC& position = entry->GetHomoPosistion();
        const auto add = [&](SDI::MeanErrorC& error, int kind, double distance) {
            error.Add(position.GetCQ(kind), weightOf(position, kind, isFixed), distance * distance);
        };
        add(place, SDI::PositionC::CQ_POSITION, entry->GetDiffPos());
        if (hasHeight(position, mean.GetCRS()) || mean.GetCRS().GetSystemKind() == SystemC::SYSTEM_CARTESIAN)
            add(height, SDI::PositionC::CQ_HEIGHT, entry->GetDiffHgt());
    }
    return {place.Get(), height.Get()};
}

}  // namespace

// Until it is homogenized, the converted position equals the original. The status is a copy that
// can be changed without touching the point.
DbAveragePointListEntryC::DbAveragePointListEntryC(const DbTechnicalPointRefC& point)
    : m_oPoint(point), m_oOriginal(point->GetPosition()), m_oHomogenized(m_oOriginal)
{
    SetTempAveragingStatus(point->GetAveragingStatus());
}

DbAveragePointListEntryC* DbSimpleAveragePointListC::GetCurrentEntry()
{
    return m_uCurrent < GetCount() ? m_apoEntries[m_uCurrent].get() : nullptr;
}

DbAveragePointListEntryC* DbSimpleAveragePointListC::GetFirstEntry()
{
    m_uCurrent = 0;
    return DbSimpleAveragePointListC::GetCurrentEntry();
}

DbAveragePointListEntryC* DbSimpleAveragePointListC::GetNextEntry()
{
    // At the last entry the cursor stays where it is, so the current entry remains valid after a
    // null answer.
    if (m_uCurrent + 1 >= GetCount())
        return nullptr;
    ++m_uCurrent;
    return DbSimpleAveragePointListC::GetCurrentEntry();
}

DbAveragePointListEntryC* DbSimpleAveragePointListC::GetPreviousEntry()
{
    if (m_uCurrent == 0)
        return nullptr;
    --m_uCurrent;
    return DbSimpleAveragePointListC::GetCurrentEntry();
}

bool DbSimpleAveragePointListC::IsAtBegin() { return m_uCurrent == 0; }

// Adding to the cursor instead of subtracting from the count makes this true for an empty list,
// too.
bool DbSimpleAveragePointListC::IsAtEnd() { return m_uCurrent + 1 >= GetCount(); }

void DbSimpleAveragePointListC::AddEntry(const DbAveragePointListEntryC& entry)
{
    // The list owns a copy on the heap, so pointers to entries survive when the vector grows,
    // until the entry itself is removed.
    m_apoEntries.push_back(std::make_unique<DbAveragePointListEntryC>(entry));
}

void DbSimpleAveragePointListC::RemoveCurrentEntry()
{
    if (m_uCurrent >= GetCount())
        return;
    // The cursor now stands on the entry that followed. A loop that removes entries must look at
    // the current one again before it steps on, or it skips one.
    m_apoEntries.erase(m_apoEntries.begin() + static_cast<long>(m_uCurrent));
    // After the last of three entries is removed, the cursor goes from 2 to 1. In a list that
    // became empty it stays 0.
    if (m_uCurrent == GetCount() && m_uCurrent > 0)
        --m_uCurrent;
}

void DbSimpleAveragePointListC::RemoveAll()
{
    m_apoEntries.clear();
    m_uCurrent = 0;
}

namespace {

/** The technical points with the example's point id that are in the classes of the mask and pass the filter,
 * in the order in which they were stored. */
DbTechnicalPointIteratorC pointsLike(const DbDatabaseC* database, const DbTechnicalPointRefC& example,
                                     unsigned long classMask, const DbTechnicalPointFilterC* filter)
{
    // Returned without a selection when there is no example or it has no abstract point.
    DbTechnicalPointIteratorC points;
    const DbAbstractPointRefC point = example.Ptr() ? example->GetAbstractPoint() : DbAbstractPointRefC();
    if (!point.Ptr())
        return points;
    DbTechnicalPointFilterListC filters;
    // Without wildcards, so that a "*" or "?" in a point id stands for itself.
    filters.AppendFilter(DbTechPointIdFilterC(point->GetPointId(), false));
    filters.AppendFilter(DbTechPointCoordinateClassFilterC(classMask));
    if (filter)
        filters.AppendFilter(*filter);
    DbTechnicalPointExtentC(database).Select(&filters, nullptr, points);
    return points;
}

}  // namespace

DbTechnicalPointRefC DbAverageManagerC::GetAveragePoint(const DbDatabaseC* database,
                                                        const DbTechnicalPointRefC& example) const
{
    return pointsLike(database, example, AVERAGED_POINTS, nullptr).GetElement();
}

void DbAverageManagerC::BuildAvrgPointList(const DbDatabaseC* database, const DbTechnicalPointRefC& example,
                                           DbSimpleAveragePointListC& list, bool,
                                           const DbTechnicalPointFilterC* filter, bool) const
{
    // Building anew drops temporary statuses that were not transferred; the new entries take
    // theirs from the stored points.
    list.RemoveAll();
    DbTechnicalPointIteratorC points = pointsLike(database, example, MEASURED_POINTS, filter);
    for (; points.Not_done(); points.Advance())
        list.AddEntry(DbAveragePointListEntryC(points.GetElement()));
}

void DbAverageManagerC::AutoDetermineTargetCRS(DbSimpleAveragePointListC& list,
                                               const DbTechnicalPointFilterC*)
{
    constexpr int WITH_HEIGHT = 3;
    // The first usable entry with three dimensions gives the system; only if there is none do
    // entries with fewer count. A 2D grid point followed by a 3D WGS84 point thus yields WGS84.
    // Excluded entries and automatic ones outside the limits in the last comparison have no say.
    // Without a usable entry the target remains a default system.
    m_oTarget = SystemC();
    for (const int dimensions : {WITH_HEIGHT, 0})
        for (const auto& entry : list.m_apoEntries)
            if (m_oTarget.GetSystemKind() == SystemC::SYSTEM_NONE &&
                !(entry->GetTempAveragingStatus() & DbTechnicalPointC::AS_Never) &&
                !(isAutomatic(*entry) && entry->m_uResultState) &&
                entry->m_oOriginal.GetNumOfDimensions() >= dimensions)
                m_oTarget = entry->m_oOriginal.GetCRS();
}

void DbAverageManagerC::HomogenizeAvrgPointList(DbSimpleAveragePointListC& list) const
{
    const CVT::ConverterC none;
    for (const auto& entry : list.m_apoEntries) {
        // Starts from the original each time, so that repeated calls with other targets neither
        // add up conversion errors nor keep an old failure.
        entry->m_oHomogenized = entry->m_oOriginal;
        entry->SetAveragingInternalState(0);
        if (entry->m_oOriginal.GetCRS() == m_oTarget)
            continue;
        try {
            convert(m_poConverter ? *m_poConverter : none, entry->m_oHomogenized, m_oTarget);
        } catch (const CVT::ErrorC&) {
            // The conversion works in place and may have stopped halfway; this state keeps the
            // position from being used.
            entry->SetAveragingInternalState(NOT_CONVERTED);
        }
    }
}

void DbAverageManagerC::compare(DbAveragePointListEntryC& entry, const SDI::PositionC& mean) const
{
    double azimuth = 0;
    double zenith = 0;
    double slope = 0;
    // Mean and entry must be in the same reference system. The height difference has a sign, so
    // its amount is tested; a difference equal to the limit is still inside.
    entry.m_dDiffPos = 0;
    entry.m_dDiffHgt = 0;
    MAT::Inverse(azimuth, zenith, slope, entry.m_dDiffPos, entry.m_dDiffHgt, mean, entry.m_oHomogenized);
    const bool isFar = entry.m_dDiffPos > m_dLimitPos;
    const bool isHigh = std::abs(entry.m_dDiffHgt) > m_dLimitHgt;
    entry.m_uResultState = static_cast<unsigned short>((isFar ? EntryC::ARS_OutsidePosition : 0) |
                                                       (isHigh ? EntryC::ARS_OutsideHeight : 0));
}

bool DbAverageManagerC::CalculateAveragePosition(DbSimpleAveragePointListC& list,
                                                 SDI::PositionC& position) const
{
    std::vector<EntryC*> taking;
    for (const auto& entry : list.m_apoEntries)
        if (!entry->GetAveragingInternalState() &&
            !(entry->GetTempAveragingStatus() & DbTechnicalPointC::AS_Never))
            taking.push_back(entry.get());
    // Nothing to average: position and entries are left untouched.
    if (taking.empty())
        return false;
    const auto lacksQuality = [](const EntryC* entry) {
        return std::isinf(entry->GetHomoPosistion().GetCQ(SDI::PositionC::CQ_POSITION));
    };
    // One measurement without quality makes all weights equal. Its own weight of 1 would vanish
    // beside the 10,000 of a measurement with a quality of 0.01.
    const bool isFixed = m_bFixedWeights || std::any_of(taking.begin(), taking.end(), lacksQuality);

    std::vector<EntryC*> left;
    const auto excess = [this](const EntryC* entry) {
        // Metres beyond the limits, the worse of place and height: with both limits 0.05,
        // differences of 0.12 and 0.06 give 0.07. Entries inside the limits and forced ones give 0
        // and are never left out.
        return isAutomatic(*entry) && entry->m_uResultState
                   ? std::max(entry->m_dDiffPos - m_dLimitPos, std::abs(entry->m_dDiffHgt) - m_dLimitHgt)
                   : 0;
    };
    // A wrong measurement of high quality would pull the mean to itself, so that the right ones seem wrong.
    // While wrong ones are sought, each measurement therefore gets the limits added to its quality: all that
    // are good enough for the limits count nearly alike then, and poor ones still cannot outvote a good one.
    bool isVote = !isFixed;
    // Each pass leaves out one entry, ends the vote or ends the loop, so it terminates. One at a
    // time, because the mean moves with each loss and may bring others back inside.
    for (;;) {
        // Two measurements have no majority, so the vote also ends when only two remain.
        isVote = isVote && taking.size() > 2;
        position = isVote ? meanOf(taking, m_oTarget, false, m_dLimitPos, m_dLimitHgt)
                          : meanOf(taking, m_oTarget, isFixed);
        for (EntryC* entry : taking)
            compare(*entry, position);
        double most = 0;
        for (const EntryC* entry : taking)
            most = std::max(most, excess(entry));
        // The vote has found no more wrong ones: go round again with the real weights, which may
        // still put an entry outside. The exchange runs only when nothing is in excess, so a vote
        // that finds something goes on.
        if (most == 0 && std::exchange(isVote, false))
            continue;
        if (taking.size() == 1 || most == 0)
            break;
        // Of several measurements that are equally far away, the latest is left out.
        const auto farthest = std::find_if(taking.rbegin(), taking.rend(), [&](const EntryC* entry) {
            // The floor of 0 matters when the largest excess is below ROUNDING: at 0.000004 the
            // threshold would be negative and an entry inside the limits could be chosen.
            return excess(entry) > std::max(most - ROUNDING, 0.0);
        });
        left.push_back(*farthest);
        // The base of a reverse iterator is one element further on; stepping once first makes it
        // point to the entry found.
        taking.erase(std::next(farthest).base());
    }
    // The last pass is never a vote, so the differences in the entries belong to this position and
    // its real weights.
    position.SetQuality(qualityOf(taking, position, isFixed));
    for (const auto& entry : list.m_apoEntries) {
        // Entries not in the mean get their differences to it as well. One that was left out keeps
        // the state that led to this, since the final mean may lie within its limits and it would
        // look as if it had been used.
        const unsigned short state = entry->m_uResultState;
        const bool hasLeft = std::count(left.begin(), left.end(), entry.get());
        if (!entry->GetAveragingInternalState())
            compare(*entry, position);
        if (hasLeft)
            entry->m_uResultState = state;
    }
    return true;
}

void DbAverageManagerC::CompareWith(DbSimpleAveragePointListC& list, const SDI::PositionC& mean) const
{
    // Overwrites all result states, also those of entries that a calculation left out. The list
    // must be homogenized to the system of this mean.
    for (const auto& entry : list.m_apoEntries)
        if (!entry->GetAveragingInternalState())
            compare(*entry, mean);
}

long DbAverageManagerC::TransferTempStatusToTechPoints(DbSimpleAveragePointListC& list) const
{
    constexpr unsigned short ALL = DbTechnicalPointC::AS_Never | DbTechnicalPointC::AS_Always;
    // Writes the chosen statuses only, not which entries the limits left out. Needs a current
    // transaction, as it changes stored points; entries whose point is not stored are skipped.
    for (const auto& entry : list.m_apoEntries)
        if (entry->GetTechnicalPoint().IsInDB())
            entry->GetTechnicalPoint()->ModifyAveragingStatus(entry->GetTempAveragingStatus(), ALL);
    return 1;
}

}  // namespace ODM

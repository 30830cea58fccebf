/*
 * Keeps the mean of the measurements that share a point id in step with the job. The list is read
 * from the job, brought into one coordinate system and averaged; the mean is then stored as a
 * point of its own, or removed when fewer than two measurements remain. Setups and features that
 * refer to a point which gives way are moved to its successor. Recalculate does the same
 * calculation for display without writing, and keeps use states that the user has changed until
 * StoreUseFlags writes them. The list, the newest measurement and the successors are members
 * shared by these steps.
 */
#include "Points/FWK_AverageHelper.h"

#include "Coding/FWK_TapsetsCodeBlock.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_AverageAccessor.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LineworkMarks.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/FWK_SetupsOnPoints.h"

#include "ODM/Setups.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <ranges>

namespace FWK {

namespace {

using ODM::DbJobC;
using ODM::DbTechnicalPointC;
using SDI::PositionC;
using CrsT = SDI::CoordinateReferenceSystemC;
using EntryC = AverageHelperC::EntryC;

constexpr unsigned short NOT_USABLE = 2;

bool IsWeighted(const ODM::DbDatabaseC* job)
{
    // A job without the attachment counts as weighted.
    const auto attachment = TapsetBlockCollectionC::SearchJobAttachmentRef(job, AverageAccessorC::NAME);
    return attachment.IsNull() || AverageAccessorC(*attachment->GetGenericResult()).IsWeightingUsed();
}

/** In position and height. */
std::pair<double, double> LimitsOf(const DbJobC& job)
{
    // The limits of the two axes are joined into one distance: 0.03 and 0.04 give 0.05 in
    // position.
    if (job.GetAveragingMode() == DbJobC::AM_AbsoluteDifferences) {
        return {std::hypot(job.GetAbsDiffLimitEasting(), job.GetAbsDiffLimitNorthing()),
                job.GetAbsDiffLimitHeight()};
    }
    return {job.GetAvgLimitPos(), job.GetAvgLimitHgt()};
}

bool IsSwitchedOff(const std::unique_ptr<EntryC>& entry)
{
    return AverageHelperC::GetUseState(*entry) == AverageHelperC::US_No;
}

/** The user has changed whether the measurement takes part, and that is not stored yet. */
bool IsChosenAnew(const std::unique_ptr<EntryC>& entry)
{
    constexpr unsigned short CHOICES = DbTechnicalPointC::AS_Never | DbTechnicalPointC::AS_Always;
    // The exclusive or leaves the bits that differ, and the mask drops those that have nothing to
    // do with the user's choice.
    return (entry->GetTempAveragingStatus() ^ entry->GetTechnicalPoint()->GetAveragingStatus()) & CHOICES;
}

bool IsOutside(const std::unique_ptr<EntryC>& entry)
{
    return entry->GetAveragingResultState() & (EntryC::ARS_OutsidePosition | EntryC::ARS_OutsideHeight);
}

/** Whether the measurement takes part in the mean. The limits decide unless the user has. */
bool TakesPart(const std::unique_ptr<EntryC>& entry)
{
    // An internal state other than 0 excludes the measurement even if the user has chosen US_Yes.
    // That choice overrules the limits alone.
    return !entry->GetAveragingInternalState() && !IsSwitchedOff(entry) &&
           (AverageHelperC::GetUseState(*entry) == AverageHelperC::US_Yes || !IsOutside(entry));
}

/** The greatest value when it is not known. */
float QualityOf(const std::unique_ptr<EntryC>& entry)
{
    // Stays at the maximum when no quality can be calculated, so such a measurement is the last to
    // be chosen as the best.
    float quality = std::numeric_limits<float>::max();
    const PositionC position = entry->GetTechnicalPoint()->GetPosition();
    position.CalculateCQ(position.GetNumOfDimensions(), quality);
    return quality;
}

/** Positive, and without a height when the two heights are not of one kind. */
PositionC Difference(const PositionC& a, const PositionC& b)
{
    CrsT system = a.GetCRS();
    const bool isCartesian = system.GetSystemKind() == CrsT::SYSTEM_CARTESIAN;
    // Cartesian coordinates have no separate height, so their third one can be compared without
    // regard to the height kinds.
    const bool hasThird = isCartesian || system.GetHeightKind() == b.GetCRS().GetHeightKind();
    if (!hasThird)
        system.SetHeightKind(CrsT::HEIGHT_NONE);
    return {system,
            {std::abs(a.GetOrd1() - b.GetOrd1()), std::abs(a.GetOrd2() - b.GetOrd2()),
             hasThird ? std::abs(a.GetOrd3() - b.GetOrd3()) : 0}};
}

unsigned char Outside(const PositionC& difference, float limit1, float limit2, float limit3)
{
    // Keeps noise of the calculation from counting as an excess: with a limit of 0.05, a
    // difference of 0.050004 is still inside and 0.05002 is outside.
    constexpr double ROUNDING = 0.00001;
    const auto bit = [](double value, float limit, int outside) {
        return value > limit + ROUNDING ? outside : 0;
    };
    // One bit for each coordinate, so the caller can tell which of them exceeds its limit.
    return static_cast<unsigned char>(bit(difference.GetOrd1(), limit1, AverageHelperC::OUT_Ord1) |
                                      bit(difference.GetOrd2(), limit2, AverageHelperC::OUT_Ord2) |
                                      bit(difference.GetOrd3(), limit3, AverageHelperC::OUT_Ord3));
}

PositionC GridDifference(const CVT::ConverterC& system, PositionC a, PositionC b)
{
    system.Convert2LocalGridPosition(a, a);
    system.Convert2LocalGridPosition(b, b);
    const bool isOneKind = a.GetCRS().GetHeightKind() == b.GetCRS().GetHeightKind();
    const bool haveHeights = a.GetNumOfDimensions() == b.GetNumOfDimensions();
    // Orthometric heights are tried first. If either conversion fails, one of the two may already
    // be converted, so both are then brought to ellipsoidal heights. When the kinds still differ
    // after that, Difference leaves the height out.
    if (!isOneKind && haveHeights && !(system.Transform2OrthoHgt(a) && system.Transform2OrthoHgt(b))) {
        system.Transform2EllipsHgt(a);
        system.Transform2EllipsHgt(b);
    }
    return Difference(a, b);
}

PositionC CartesianDifference(const CVT::ConverterC& system, PositionC a, PositionC b)
{
    system.Convert2WGS84CartesianPosition(a, a);
    system.Convert2WGS84CartesianPosition(b, b);
    return Difference(a, b);
}

/** Where measurements do not agree, the majority wins. Those from a station that does not fit the first one
 * never win by themselves: they would carry the point away with all its lines, which only the user does. */
bool CalculateMean(const ODM::DbAverageManagerC& manager, ODM::DbSimpleAveragePointListC& list,
                   PositionC& mean)
{
    const auto& entries = list.entries();
    // This calculation also decides which entries lie outside the limits, on which IsOutside and
    // TakesPart rely from here on.
    const bool exists = manager.CalculateAveragePosition(list, mean);
    if (!exists || std::ranges::none_of(entries, IsOutside))
        return exists;
    // The reference for all other stations: the first usable measurement with a setup that is not
    // switched off.
    const auto first = std::ranges::find_if(entries, [](const auto& entry) {
        return !entry->GetAveragingInternalState() && !IsSwitchedOff(entry) &&
               !SetupOf(entry->GetTechnicalPoint()).IsNull();
    });
    const auto isUnfit = [&](const auto& entry) {
        return AverageHelperC::GetUseState(*entry) == AverageHelperC::US_Automatic &&
               !StationThatDoesNotFit(SetupOf(entry->GetTechnicalPoint()), (*first)->GetTechnicalPoint())
                    .IsEmpty();
    };
    // The check for the end must come first, since isUnfit reads the entry that first points to. A
    // single participant that fits, or that the user has chosen, is enough to keep the mean as it
    // is.
    if (first == entries.end() || !std::ranges::all_of(entries | std::views::filter(TakesPart), isUnfit))
        return true;
    // Collected before any state is changed: isUnfit asks for US_Automatic and would no longer
    // recognise these entries when they have to be set back.
    std::vector<EntryC*> unfit;
    for (const auto& entry : entries)
        if (isUnfit(entry))
            unfit.push_back(entry.get());
    for (EntryC* const entry : unfit)
        AverageHelperC::SetUseState(*entry, AverageHelperC::US_No);
    // Forms the mean without the unfit stations. They are automatic again afterwards, so that this
    // temporary exclusion is not stored as a choice of the user.
    manager.CalculateAveragePosition(list, mean);
    for (EntryC* const entry : unfit)
        AverageHelperC::SetUseState(*entry, AverageHelperC::US_Automatic);
    return true;
}

/** The mean takes the kind of height that one of the measurements has. Where the kinds cannot be converted,
 * and that measurement lies outside the limits, the mean has no height. Then it is formed once more with the
 * kind of a measurement that takes part. */
bool FormMean(ODM::DbAverageManagerC& manager, ODM::DbSimpleAveragePointListC& list, PositionC& mean)
{
    constexpr int WITH_HEIGHT = 3;
    const bool exists = CalculateMean(manager, list, mean);
    if (!exists || mean.GetNumOfDimensions() == WITH_HEIGHT)
        return exists;
    // The target system is determined again now that the first calculation has shown who takes
    // part, and the entries must be converted to it before the next mean.
    manager.AutoDetermineTargetCRS(list);
    manager.HomogenizeAvrgPointList(list);
    return CalculateMean(manager, list, mean);
}

/** Empty when the positions cannot be converted. */
template <class Work>
PositionC IfPossible(const Work& work)
{
    // Catches errors of conversion and nothing else; others pass on to the caller.
    try {
        return work();
    } catch (const CVT::ErrorC&) {
        return {};
    }
}

}  // namespace

void AverageHelperC::SetDatabase(ODM::DbDatabaseC* job)
{
    // What was read belongs to the former job. The point id stays and applies to the new one.
    m_poJob = job;
    m_oNewest.Clear();
    m_oList.RemoveAll();
}

void AverageHelperC::SetPointId(const StringC& pointId)
{
    m_sPointId = pointId;
    m_oNewest.Clear();
    m_oList.RemoveAll();
}

// The job

ODM::DbTechnicalPointRefC AverageHelperC::pointOf(PositionC::CoordinateClassEnumT coordinateClass) const
{
    return DBCommonFunctionsC::CheckIfTechPointExistsRef(
        m_sPointId, DBCommonFunctionsC::MapCC2CCF(coordinateClass), m_poJob, false);
}

ODM::DbTechnicalPointRefC AverageHelperC::GetAveragePoint() const
{
    return pointOf(PositionC::CLASS_AVERAGED);
}

DbJobC::AveragingModeEnumT AverageHelperC::GetAverageMode() const
{
    return m_poJob ? m_poJob->GetJobObject()->GetAveragingMode() : DbJobC::AM_None;
}

unsigned char AverageHelperC::GetDatumForAveraging() const
{
    return m_poJob ? m_poJob->GetJobObject()->GetDatumForAveraging() : 0;
}

ODM::DbAverageManagerC AverageHelperC::createManager()
{
    // Needs a job, which the public methods ensure by isReady before they get here.
    const auto [inPosition, inHeight] = LimitsOf(*m_poJob->GetJobObject());
    ODM::DbAverageManagerC manager;
    manager.SetAvgLimitHorDist(inPosition);
    manager.SetAvgLimitVertDist(inHeight);
    manager.SetUseFixedWeights(!IsWeighted(m_poJob));
    m_oSystem = {};
    // The manager is given a pointer to the converter. It is a member because the manager is
    // returned and used after this method has ended.
    manager.SetConverter(&m_oSystem);
    return manager;
}

void AverageHelperC::readList(const ODM::DbAverageManagerC& manager)
{
    // Choices not yet stored are those whose state differs from the one found at the last reading.
    // They are collected before m_oFound and the list are emptied, and put on the new entries
    // below. An entry that was automatic when read and is now US_No thus stays US_No.
    std::map<unsigned long, unsigned short> chosen;
    for (const auto& entry : m_oList.entries())
        if (const auto point = entry->GetTechnicalPoint();
            point.IsInDB() && entry->GetTempAveragingStatus() != m_oFound[point->GetUniqueId()])
            chosen[point->GetUniqueId()] = entry->GetTempAveragingStatus();
    m_oFound.clear();
    const unsigned char datum = GetDatumForAveraging();
    // Only these two settings restrict the measurements to one datum; otherwise no filter is
    // passed.
    const bool isOneDatum = datum == DATUM_WGS84_ONLY || datum == DATUM_LOCAL_ONLY;
    const ODM::DbTechPointCoordinateSystemFilterC ofDatum({0, datum == DATUM_LOCAL_ONLY, 0}, true, false,
                                                          true);
    ODM::DbSimpleAveragePointListC measured;
    manager.BuildAvrgPointList(m_poJob, pointOf(PositionC::CLASS_MEASURED), measured, true,
                               isOneDatum ? &ofDatum : nullptr, true);
    m_oList.RemoveAll();
    for (const auto& entry : measured.entries())
        if (!ODM::IsUnknownBacksight(entry->GetTechnicalPoint()))
            m_oList.AddEntry(*entry);
    for (const auto& entry : m_oList.entries()) {
        // Notes the state from the job before the user's choice is put back. In the opposite order
        // the next reading would see no difference and lose the choice.
        m_oFound[entry->GetTechnicalPoint()->GetUniqueId()] = entry->GetTempAveragingStatus();
        const auto choice = chosen.find(entry->GetTechnicalPoint()->GetUniqueId());
        if (choice != chosen.end())
            entry->SetTempAveragingStatus(choice->second);
    }
}

void AverageHelperC::letBestTakePart(const ODM::DbAverageManagerC& manager)
{
    // When all usable measurements are switched off, the one with the smallest quality value
    // becomes automatic again, so that a mean can exist. This is written to the points at once and
    // therefore needs a write transaction. The list is not empty here, as ValidateUseFlags accepts
    // an empty one.
    if (!ValidateUseFlags(false)) {
        SetUseState(**std::ranges::min_element(m_oList.entries(), {}, QualityOf), US_Automatic);
        manager.TransferTempStatusToTechPoints(m_oList);
    }
}

void AverageHelperC::storeMean(const PositionC& mean)
{
    auto average = GetAveragePoint();
    // A new mean takes its id and time from the first measurement. An existing one is kept and
    // merely gets a new position, so references to it stay valid.
    if (average.IsNull()) {
        const auto first = m_oList.entries().front()->GetTechnicalPoint();
        average = DbTechnicalPointC::CreateTechnicalPoint(m_poJob);
        average->SetAbstractPoint(first->GetAbstractPoint());
        average->SetTimeStamp(first->GetTimeStamp());
    }
    PositionC position = mean;
    position.SetCoordinateClass(PositionC::CLASS_AVERAGED);
    average->SetPosition(position);
    // The linework mark follows the last measurement in the list.
    if (GetAverageMode() != DbJobC::AM_None)
        MarkPoint(average, MarkOf(m_oList.entries().back()->GetTechnicalPoint()));
}

void AverageHelperC::endMean()
{
    auto average = GetAveragePoint();
    if (average.IsNull())
        return;
    // Setups that stand on the mean must move to the other point before the mean is gone.
    average->ModifyStatus(DbTechnicalPointC::ST_Deleted, 0);
    // The successor is noted while the mean still has its unique id. Features are not moved here
    // but by the caller, with m_oSuccessors.
    Succeed(m_oSuccessors, average.GetUniqueId(), DBCommonFunctionsC::GetMain(m_sPointId, m_poJob));
    MoveSetups(m_oSuccessors, m_poJob);
    average.DeleteObject();
}

// Counts the measurements that would form the mean without the newest one; -1 when the newest is
// not in the list or none is set.
long AverageHelperC::countOthers(const ODM::DbAverageManagerC& manager)
{
    const auto newest = std::ranges::find_if(
        m_oList.entries(), [this](const auto& entry) { return entry->GetTechnicalPoint() == m_oNewest; });
    if (newest == m_oList.entries().end())
        return -1;
    // The newest is made unusable for one calculation and then gets its state back. The
    // calculation leaves the limit states of the entries as they are without it, so the real mean
    // has to be formed afterwards.
    const unsigned short state = (*newest)->GetAveragingInternalState();
    (*newest)->SetAveragingInternalState(NOT_USABLE);
    PositionC mean;
    const bool exists = CalculateMean(manager, m_oList, mean);
    const long others = exists ? std::ranges::count_if(m_oList.entries(), TakesPart) : 0;
    (*newest)->SetAveragingInternalState(state);
    return others;
}

bool AverageHelperC::differTooMuch() const
{
    // Absolute differences are defined between two measurements; with more of them the comparison
    // in renewMean has to do.
    if (GetAverageMode() != DbJobC::AM_AbsoluteDifferences || m_oList.GetCount() != 2)
        return false;
    const CrsT system = m_oList.entries().front()->GetHomoPosistion().GetCRS();
    // Two measurements that could not be brought into one system count as too different.
    if (!(system == m_oList.entries().back()->GetHomoPosistion().GetCRS()))
        return true;
    // One variable takes both differences, since just the bits are of interest here.
    PositionC difference;
    unsigned char inGrid = 0;
    unsigned char cartesian = 0;
    CalculateAbsDiff(difference, inGrid, difference, cartesian);
    // Cartesian limits do not count for measurements in a local datum.
    return inGrid || (system.GetDatumKind() != CrsT::DATUM_LOCAL && cartesian);
}

void AverageHelperC::update(bool& limitExceeded)
{
    renew(limitExceeded);
    // Taking the successors out of the member prevents a later update from moving the same
    // features again.
    MoveFeatures(std::exchange(m_oSuccessors, {}), m_poJob);
}

void AverageHelperC::renew(bool& limitExceeded)
{
    // Leaves the features where they are. UpdateAverageOf uses this to let its caller move those
    // of many points together.
    renewMean(limitExceeded);
    SucceedByShown(m_oSuccessors, m_sPointId, m_poJob);
}

void AverageHelperC::renewMean(bool& limitExceeded)
{
    // Emptied before readList, so that no unsaved choice is carried over: what is stored in the
    // job decides the stored mean.
    m_oList.RemoveAll();
    auto manager = createManager();
    readList(manager);
    // One measurement alone needs no mean. The limit flag stays as the caller has set it.
    if (m_oList.GetCount() < 2) {
        endMean();
        return;
    }
    letBestTakePart(manager);
    manager.AutoDetermineTargetCRS(m_oList);
    manager.HomogenizeAvrgPointList(m_oList);
    // Has to come before FormMean, which replaces the limit states that this count leaves behind.
    const long others = countOthers(manager);
    PositionC mean;
    if (FormMean(manager, m_oList, mean))
        storeMean(mean);
    // A measurement that cannot be compared with the others exceeds no limit.
    const bool isCompared = std::ranges::none_of(m_oList.entries(), [this](const auto& entry) {
        return entry->GetTechnicalPoint() == m_oNewest && entry->GetAveragingInternalState();
    });
    // If the newest fits, the number in the mean grows. With three in agreement, others is 3: a
    // fourth that fits gives 4, while one outside leaves 3 and is reported. The same holds when
    // the newest pushes another one out. Without a newest measurement others is -1 and nothing is
    // reported.
    limitExceeded =
        others >= 0 &&
        ((isCompared && std::ranges::count_if(m_oList.entries(), TakesPart) <= others) || differTooMuch());
}

bool AverageHelperC::UpdateAverage()
{
    // Without a newest measurement no excess is attributed to anyone, so the flag passed to update
    // stays false and can be dropped.
    m_oNewest.Clear();
    bool limitExceeded = false;
    return isReady() && TransactionManagerC::Write([&] { update(limitExceeded); });
}

bool AverageHelperC::UpdateAverageOf(const StringC& pointId, ODM::DbDatabaseC* job, SuccessorsT* successors)
{
    AverageHelperC average;
    average.SetDatabase(job);
    average.SetPointId(pointId);
    if (!successors) {
        average.UpdateAverage();
    } else if (average.isReady()) {
        bool limitExceeded = false;
        TransactionManagerC::Write([&] { average.renew(limitExceeded); });
        // Merged into the caller's collection, and the caller then has to move the features.
        for (const auto& [point, successor] : average.m_oSuccessors)
            Succeed(*successors, point, successor);
    }
    // Tells whether a measurement lies outside the limits that the user has not switched off. One
    // that the user has forced into the mean counts, too.
    return std::ranges::any_of(average.m_oList.entries(),
                               [](const auto& entry) { return IsOutside(entry) && !IsSwitchedOff(entry); });
}

void AverageHelperC::FollowMode(ODM::DbDatabaseC* job)
{
    const ODM::DbTechPointCoordinateClassFilterC averaged(
        DBCommonFunctionsC::MapCC2CCF(PositionC::CLASS_AVERAGED));
    // No mean is recalculated. Successors are gathered for all averaged points first, and the
    // features are moved once at the end.
    SuccessorsT successors;
    ODM::DbTechnicalPointIteratorC place;
    const ODM::DbTechnicalPointExtentC all(job);
    for (all.Select(&averaged, nullptr, place); place.Not_done(); place.Advance())
        SucceedByShown(successors, DBCommonFunctionsC::GetPointId(place.GetElement()), job);
    MoveFeatures(successors, job);
}

bool AverageHelperC::IsPlannedElsewhere(const ODM::DbTechnicalPointC& point, const ODM::DbDatabaseC* job)
{
    // Only a control point can be planned; for any other class measured stays null and the result
    // is false.
    const auto measured = point.GetCoordinateClass() == PositionC::CLASS_CONTROL
                              ? PointsOfIdC(point.GetPointId(), job).GetMeasured()
                              : ODM::DbTechnicalPointRefC();
    // Zero leaves the limits of the job as they are. With infinity any distance is near enough, so
    // the answer is false only when the places cannot be compared.
    const auto isWithin = [&](double metres) {
        return IsOnePlace(measured->GetPosition(), point.GetPosition(), job, metres);
    };
    // Without a projection nobody knows whether the places differ.
    return measured.Ptr() && !isWithin(0) && isWithin(std::numeric_limits<double>::infinity());
}

bool AverageHelperC::IsOnePlace(const PositionC& a, const PositionC& b, const ODM::DbDatabaseC* job,
                                double atLeast)
{
    // A point that has only a height has no place that could differ.
    if (a.GetNumOfDimensions() < 2 || b.GetNumOfDimensions() < 2)
        return true;
    const CVT::ActiveCoordSysC system;
    // Grid is preferred, as its differences can be held against separate limits for position and
    // height. Cartesian is the way out when no grid position can be had.
    PositionC difference = IfPossible([&] { return GridDifference(system, a, b); });
    if (difference.GetCRS().GetSystemKind() != CrsT::SYSTEM_GRID)
        difference = IfPossible([&] { return CartesianDifference(system, a, b); });
    auto [inPosition, inHeight] = LimitsOf(*job->GetJobObject());
    inPosition = std::max<double>(inPosition, atLeast);
    inHeight = std::max<double>(inHeight, atLeast);
    const double position = std::hypot(difference.GetOrd1(), difference.GetOrd2());
    switch (difference.GetCRS().GetSystemKind()) {
    case CrsT::SYSTEM_GRID:
        // When the heights are of different kinds, their difference is 0 and the position alone
        // decides.
        return position <= inPosition && difference.GetOrd3() <= inHeight;
    case CrsT::SYSTEM_CARTESIAN:
        // Cartesian axes do not separate position from height, so the distance in space is held
        // against both limits together: 0.03 and 0.04 allow 0.05.
        return std::hypot(position, difference.GetOrd3()) <= std::hypot(inPosition, inHeight);
    default:
        return false;
    }
}

bool AverageHelperC::CalculateAverage(bool& limitExceeded)
{
    limitExceeded = false;
    // The count is read after the update, so the result is true only if the list then holds enough
    // for a mean.
    return isReady() && TransactionManagerC::Write([&] { update(limitExceeded); }) && m_oList.GetCount() >= 2;
}

// The list

unsigned long AverageHelperC::GetNumOfPoints(bool inUse) const
{
    // With inUse, those switched off are left out, but those outside the limits still count. Of
    // five with one switched off and one automatic outside, this gives 4 and GetNumInMean 3.
    return m_oList.GetCount() -
           (inUse ? static_cast<unsigned long>(std::ranges::count_if(m_oList.entries(), IsSwitchedOff)) : 0);
}

unsigned long AverageHelperC::GetNumInMean() const
{
    return static_cast<unsigned long>(std::ranges::count_if(m_oList.entries(), TakesPart));
}

bool AverageHelperC::IsAnyPointOutisdeLimit() const
{
    return std::ranges::any_of(m_oList.entries(), IsOutside);
}

AverageHelperC::UseStateT AverageHelperC::GetUseState(const EntryC& entry)
{
    // The two status bits are the index, so the order must match their values: none set is
    // automatic, AS_Never gives US_No, AS_Always gives US_Yes, and both together US_None.
    constexpr UseStateT STATES[] = {US_Automatic, US_No, US_Yes, US_None};
    return STATES[entry.GetTempAveragingStatus() &
                  (DbTechnicalPointC::AS_Never | DbTechnicalPointC::AS_Always)];
}

void AverageHelperC::SetUseState(EntryC& entry, UseStateT state)
{
    // US_None is written like US_Automatic, with neither bit set, and is therefore read back as
    // US_Automatic.
    entry.SetTempAveragingStatus(state == US_Yes  ? DbTechnicalPointC::AS_Always
                                 : state == US_No ? DbTechnicalPointC::AS_Never
                                                  : 0);
}

bool AverageHelperC::ValidateUseFlags(bool show) const
{
    const auto isUsable = [](const auto& entry) { return !entry->GetAveragingInternalState(); };
    // Valid, too, when nothing is usable or the list is empty, because then no choice of the user
    // could help.
    const bool valid = std::ranges::none_of(m_oList.entries(), isUsable) ||
                       std::ranges::any_of(m_oList.entries(), [&](const auto& entry) {
                           return isUsable(entry) && !IsSwitchedOff(entry);
                       });
    if (!valid && show)
        ShowMessage(MsgDefC(MSG_AVERAGE_NEEDS_ONE));
    return valid;
}

void AverageHelperC::compare()
{
    auto manager = createManager();
    // The list is not emptied beforehand, unlike in renewMean, so that readList can keep choices
    // that are not stored yet.
    readList(manager);
    // When no measurement takes part, there is no mean to compare them with.
    if (ValidateUseFlags(false)) {
        manager.AutoDetermineTargetCRS(m_oList);
        manager.HomogenizeAvrgPointList(m_oList);
        FormMean(manager, m_oList, m_oMean);
        m_oMean.SetCoordinateClass(PositionC::CLASS_AVERAGED);
        // The stored mean counts until the user changes a use state, even if the limits have changed since.
        const auto stored = GetAveragePoint();
        // A stored mean in another system cannot replace the calculated one, and equal coordinates
        // need no second comparison.
        if (std::ranges::none_of(m_oList.entries(), IsChosenAnew) && !stored.IsNull() &&
            stored->GetPosition().GetCRS() == m_oMean.GetCRS() &&
            !(stored->GetPosition().GetCoords() == m_oMean.GetCoords())) {
            m_oMean = stored->GetPosition();
            // Judges the entries again, now against the mean that is shown.
            manager.CompareWith(m_oList, m_oMean);
        }
    }
}

bool AverageHelperC::Recalculate()
{
    return isReady() && TransactionManagerC::Read([this] { compare(); });
}

bool AverageHelperC::StoreUseFlags()
{
    return isReady() && TransactionManagerC::Write([this] {
               // The states must reach the points before update, which empties the list and reads
               // them back from the job. Both happen in one transaction.
               createManager().TransferTempStatusToTechPoints(m_oList);
               bool limitExceeded = false;
               update(limitExceeded);
           });
}

std::vector<ODM::DbTechnicalPointRefC> AverageHelperC::pairToCompare() const
{
    std::vector<ODM::DbTechnicalPointRefC> pair;
    if (GetAverageMode() == DbJobC::AM_AbsoluteDifferences) {
        // Two measurements always form the pair. Of more, exactly two must be set to US_Yes; with
        // one or three of them the result is empty.
        for (const auto& entry : m_oList.entries())
            if (m_oList.GetCount() == 2 || GetUseState(*entry) == US_Yes)
                pair.push_back(entry->GetTechnicalPoint());
    }
    return pair.size() == 2 ? pair : std::vector<ODM::DbTechnicalPointRefC>();
}

bool AverageHelperC::CalculateAbsDiff(PositionC& grid, unsigned char& gridOutside, PositionC& cartesian,
                                      unsigned char& cartesianOutside) const
{
    const auto pair = pairToCompare();
    // Without a pair the output arguments are not touched, so callers have to initialise them.
    if (pair.empty())
        return false;
    const PositionC a = pair[0]->GetPosition();
    const PositionC b = pair[1]->GetPosition();
    const DbJobC& job = *m_poJob->GetJobObject();
    const CVT::ActiveCoordSysC system;
    grid = IfPossible([&] { return GridDifference(system, a, b); });
    // The first grid coordinate is the northing, the second the easting, and the limits are passed
    // in that order.
    gridOutside = Outside(grid, job.GetAbsDiffLimitNorthing(), job.GetAbsDiffLimitEasting(),
                          job.GetAbsDiffLimitHeight());
    cartesian = IfPossible([&] { return CartesianDifference(system, a, b); });
    cartesianOutside = Outside(cartesian, job.GetAbsDiffLimitCartesian_X(), job.GetAbsDiffLimitCartesian_Y(),
                               job.GetAbsDiffLimitCartesian_Z());
    return true;
}

}  // namespace FWK

/*
 * Copies a point with its measurements, notes, code and averaging settings from a source job to a
 * destination job. CopyPointToDestinationDb wraps one transaction around CopyPoint, which chooses
 * by coordinate class: control-like points are completed, compared and replaced as one record,
 * while measurements are matched by time stamp and then added or corrected. The user is asked
 * before the point is written. Records that take the place of others are gathered in
 * m_oSuccessors, and their features are moved at the end of the same transaction. What could not
 * be taken over as it was is noted in members for the caller.
 */
#include "Points/FWK_CopyPointHelper.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_CompletedPosition.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_DefaultSystem.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Jobs/JobDefaults.h"
#include "PointEntry/FWK_CodeValues.h"
#include "PointEntry/FWK_SurveyModel.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FWK_PointWords.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/FeaturesOnPoints.h"

#include "ODM/UsedIds.h"

#include <algorithm>
#include <functional>

namespace FWK {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;
using ODM::DbTechnicalPointC;
using PointRefT = ODM::DbTechnicalPointRefC;
using SDI::PositionC;

/** The attribute still has the name that was proposed for it. In any language that ends with its number. */
bool HasProposedName(const ODM::DbCodeAttributeDescriptorC& attribute, size_t index)
{
    // The index counts from zero and the names from one: index 2 fits a name ending in " 3". The
    // space keeps " 13" from fitting too.
    return attribute.GetAttrDescrName().Str().ends_with(L" " + std::to_wstring(index + 1));
}

/** Lets the other job form means as the source does. Without them a point would lie where it was measured
 * last, even when that measurement was taken out of the mean. True when this has changed the job. */
bool BringAveraging(const ODM::DbDatabaseC* from, const ODM::DbDatabaseC* to)
{
    const ODM::DbJobC& source = *from->GetJobObject();
    ODM::DbJobC& target = *to->GetJobObject();
    constexpr auto NONE = ODM::DbJobC::AM_None;
    // In a job that holds means somebody has switched them off.
    return target.GetAveragingMode() == NONE && source.GetAveragingMode() != NONE && !HoldsMeans(to) &&
           CopyAveraging(source, target);
}

/** Whether the measurement is in the mean: neither the user nor the limits have taken it out. */
bool IsInMean(const PointRefT& measurement, const PointRefT& mean, const ODM::DbDatabaseC* job)
{
    const auto status = measurement->GetAveragingStatus();
    // The user's decision comes before the limits: AS_Always is in wherever it lies, and AS_Never
    // is out even when it lies close to the mean.
    return status & DbTechnicalPointC::AS_Always ||
           (!(status & DbTechnicalPointC::AS_Never) &&
            AverageHelperC::IsOnePlace(measurement->GetPosition(), mean->GetPosition(), job));
}

/** Whether the other code says something that this one does not. */
bool SaysMore(const ODM::DbCodeInstanceC& other, const ODM::DbCodeInstanceRefC& own)
{
    // The other code must have a descriptor here; callers check that first. A different code id
    // says more, whatever the values are.
    if (own.IsNull() || own->GetDescriptor().IsNull() ||
        own->GetDescriptor()->GetCodeId() != other.GetDescriptor()->GetCodeId())
        return true;
    const auto values = StoredValues(*own);
    // Values are compared as text and without regard to their attribute; empty ones do not count.
    // With "oak" and "5" against "5" alone, "oak" is what the other code says more.
    return std::ranges::any_of(StoredValues(other), [&](const auto& value) {
        const StringC text = AttributeText(value);
        return !text.IsEmpty() && std::ranges::find(values, text, AttributeText) == values.end();
    });
}

// NW_Replace overwrites a note that differs. NW_Join keeps the present note and puts the new one
// before it. In no way does an empty note of the source clear a note of the other point.
enum NotesWayT { NW_Compare, NW_Replace, NW_Join };

/** Copies what the user wrote to the point; NW_Compare writes nothing. True when the other point did not have
 * all of it. */
bool CopyNotes(const PointRefT& from, const PointRefT& to, NotesWayT way = NW_Replace)
{
    using NotesC = ODM::DbTechnicalPointGenResultAccessorC;
    NotesC written, copied;
    written.AttachTechPointGenResult(from);
    copied.AttachTechPointGenResult(to);
    bool isOther = false;
    for (int i = 0; i < int(SurveyModelC::ANNOTATIONS); ++i) {
        StringC text, present;
        NotesC::AnnotationKindT kind{}, presentKind{};
        if (written.GetPointAnnotation(i, text, kind) != NotesC::RARC_OK || text.IsEmpty() ||
            (copied.GetPointAnnotation(i, present, presentKind) == NotesC::RARC_OK && present == text))
            continue;
        // The separators on both sides make only whole entries match: "old" is found in "oak;
        // old", but "oak" is not found in "oak tree". So copying a second time does not add the
        // same note again.
        if (way == NW_Join && (L"; " + present + L"; ").Find(L"; " + text + L"; ") != -1)
            continue;
        isOther = true;
        if (way == NW_Join && !present.IsEmpty())
            text += L"; " + present;
        if (way != NW_Compare)
            copied.SetPointAnnotation(i, text, kind);
    }
    return isOther;
}

/** The position that the point `there` gets from this measurement. In the job where it was made, a
 * measurement follows its setup and reflector height. A copy has neither, and does not move it. */
PositionC PlaceOf(const PointRefT& measurement, const PointRefT& there)
{
    const bool isCopy = measurement->GetCreatorApplication().IsNull();
    // When a copy comes back to the point it was made from, that point keeps its own position, so
    // IsCorrected finds no difference in place and Correct does not move it.
    return (isCopy && !there->GetCreatorApplication().IsNull() ? there : measurement)->GetPosition();
}

/** Whether a measurement that was copied before has been corrected since. */
bool IsCorrected(const PointRefT& measurement, const PointRefT& there)
{
    // Only asks: the notes are compared with NW_Compare, because this runs before the user has
    // agreed to a change.
    return !(there->GetPosition().GetCoords() == PlaceOf(measurement, there).GetCoords()) ||
           there->GetAveragingStatus() != measurement->GetAveragingStatus() ||
           CopyNotes(measurement, there, NW_Compare);
}

// Brings over the same three things that IsCorrected compares: place, averaging status and notes.
// Both must stay in step, or a measurement would count as corrected again at the next copy.
void Correct(const PointRefT& there, const PointRefT& measurement)
{
    there->SetPosition(PlaceOf(measurement, there));
    there->ModifyAveragingStatus(measurement->GetAveragingStatus(), there->GetAveragingStatus());
    CopyNotes(measurement, there);
}

}  // namespace

// True means that the destination has the point, not that something was written: when an equal
// point was there already, copy can stay empty. When the user refuses or the transaction fails,
// the result is false and the counter is set back to its old value.
bool CopyPointHelperC::CopyPointToDestinationDb(const PointRefT& point, PointRefT& copy,
                                                unsigned short& counter, bool asControlPoint)
{
    copy.Clear();
    if (!point.Ptr() || !m_poSource || !m_poDestination || point->GetAbstractPoint().IsNull())
        return false;
    // What was read from the source is kept for this call only, since the source can change
    // between two calls.
    m_oInSource.reset();
    // Codes made for an earlier point may be gone: the caller may have aborted his transaction.
    m_oCodes.clear();
    const unsigned short before = counter;
    bool copied = false;
    const bool done = TransactionManagerC::Write([&] {
        copied = CopyPoint(point, copy, counter, asControlPoint);
        // Features move inside the transaction, so that they do not point to a replaced record
        // once it is written.
        LetFeaturesFollow();
    });
    if (!done) {
        copy.Clear();
        // The successors collected so far belong to a transaction that did not succeed, and must
        // not reach the next point.
        m_oSuccessors.clear();
    } else if (copy.Ptr()) {
        DBCommonFunctionsC::CheckUnknownBacksightPoint(m_poDestination, copy, true);
    }
    if (!done || !copied)
        counter = before;
    return done && copied;
}

bool CopyPointHelperC::MayReplace(const PointRefT& existing)
{
    if (m_OverwrittingState == OB_Overwrite)
        return true;
    if (m_OverwrittingState == OB_Ask) {
        const auto answer =
            ShowMessage(MsgDefC(MSG_OVERWRITE_POINT, 0, existing->GetAbstractPoint()->GetPointId(),
                                ClassText(existing->GetCoordinateClass())));
        // The answer is kept, so the next call finds it and does not ask again. Whatever is not a
        // yes counts as keep.
        m_OverwrittingState = answer == GUI::MessageDialogC::MR_YES ? OB_Overwrite : OB_Keep;
    }
    return m_OverwrittingState == OB_Overwrite;
}

bool CopyPointHelperC::CopyPoint(const PointRefT& point, PointRefT& copy, unsigned short& counter,
                                 bool asControlPoint)
{
    const StringC id = point->GetAbstractPoint()->GetPointId();
    const auto ownClass = point->GetCoordinateClass();
    const auto newClass = asControlPoint ? PositionC::CLASS_CONTROL : ownClass;
    if (ownClass == PositionC::CLASS_MEASURED) {
        // A measured point that has a mean is copied through the mean, so all its measurements
        // come along, or, as a control point, it gets the mean's position. The recursion ends
        // there, because the mean has another class.
        if (const auto average = MeanInSource(id); !average.IsNull()) {
            ++counter;
            return CopyPoint(average, copy, counter, asControlPoint);
        }
    }
    // This may already create the name in the destination. Such a name has no points yet, so
    // mayJoin lets the copy pass without a question.
    const PointsOfIdC present = presentOf(*point->GetAbstractPoint());
    switch (newClass) {
    case PositionC::CLASS_REFERENCE:
    case PositionC::CLASS_CONTROL:
    case PositionC::CLASS_ADJUSTED:
    case PositionC::CLASS_ESTIMATED: {
        const PointRefT existing = present.Get(newClass);
        const bool isReference = newClass == PositionC::CLASS_REFERENCE;
        if (!existing.IsNull() && !isReference) {
            const PositionC& there = existing->GetPosition();
            // The wanted position is completed from the existing one before they are compared.
            // Otherwise a height alone would differ from the same height that has since got a
            // place.
            const PositionC wanted = CompletedPosition(positionOf(point, asControlPoint), there);
            if (wanted.GetCRS() == there.GetCRS() && wanted.GetCoords() == there.GetCoords()) {
                ++counter;
                // The position is the same, so at most the code is written. The copy is set only
                // in that case.
                if (mayTakeCode(point, existing, present)) {
                    bringCode(point, existing->GetAbstractPoint());
                    OnCopied(*(copy = existing));
                }
                return true;
            }
            // Within the limits it is a matter of overwriting; farther away the existing point
            // would move, which MayMove decides.
            const bool isOnePlace = AverageHelperC::IsOnePlace(wanted, there, m_poDestination);
            if (!(isOnePlace ? MayReplace(existing) : MayMove(existing)))
                return false;
        }
        // Nothing of this class is there, but the id may have points of other classes, and the new
        // one must suit them.
        if (existing.IsNull() && !mayJoin(point, present))
            return false;
        ++counter;
        // A reference that exists is left as it is and counts as done, with an empty copy.
        if (isReference && !existing.IsNull())
            return true;
        const bool isNew = present.GetAll().empty();
        // Taken before the copy is written, because afterwards GetMain could return the copy
        // itself. It stays empty for a new id.
        const PointRefT there =
            isNew || !existing.IsNull() ? existing : DBCommonFunctionsC::GetMain(id, m_poDestination);
        copy = copyMeasurement(point, present.GetName(), asControlPoint, existing);
        // The measurements are not copied, but what the user wrote to them is.
        if (ODM::DbUsedIdsC(m_poSource, ODM::DbUsedIdsC::UI_Points).Count(id) > 1)
            for (const PointRefT& measurement : InSource(id).GetAll(PositionC::CLASS_MEASURED))
                CopyNotes(measurement, copy, NW_Join);
        if (!there.IsNull())
            copy->SetPosition(CompletedPosition(copy->GetPosition(), there->GetPosition()));
        // A new or replaced point takes the code. A point that joins others goes through joinCode,
        // because the name, and with it the code, is shared with them.
        if (there.IsNull() || !existing.IsNull())
            bringCode(point, copy->GetAbstractPoint());
        else
            joinCode(point, copy, there->GetPosition());
        if (!isNew)
            SucceedByShown(m_oSuccessors, id, m_poDestination);
        return true;
    }
    case PositionC::CLASS_AVERAGED: {
        const auto measurements = InSource(id).GetAll(PositionC::CLASS_MEASURED);
        // The mean counts as one and each measurement as another: a mean of three measurements
        // adds 4. The mean itself is not copied, but formed anew in the destination by
        // copyMeasurements.
        counter = static_cast<unsigned short>(counter + 1 + measurements.size());
        return copyMeasurements(point, measurements, present, copy);
    }
    case PositionC::CLASS_MEASURED:
    case PositionC::CLASS_NAVIGATED:
    case PositionC::CLASS_NONE:
        ++counter;
        return copyMeasurements(point, {point}, present, copy);
    default:
        return false;
    }
}

// Holds one id at a time. The reference is good only until another id is asked for or m_oInSource
// is reset.
const PointsOfIdC& CopyPointHelperC::InSource(const StringC& id)
{
    if (!m_oInSource || m_oInSource->first != id)
        m_oInSource.emplace(id, PointsOfIdC(id, m_poSource));
    return m_oInSource->second;
}

// While the source does not average, a mean that is still stored there is ignored.
PointRefT CopyPointHelperC::MeanInSource(const StringC& id)
{
    return m_poSource->GetJobObject()->GetAveragingMode() == ODM::DbJobC::AM_None
               ? PointRefT()
               : InSource(id).Get(PositionC::CLASS_AVERAGED);
}

// The best measured place for the id: the mean first, then the last measured point, then the last
// navigated one; empty when there is none.
PointRefT CopyPointHelperC::measuredInSource(const StringC& id)
{
    if (const auto mean = MeanInSource(id); !mean.IsNull())
        return mean;
    for (const auto own : {PositionC::CLASS_MEASURED, PositionC::CLASS_NAVIGATED})
        if (const auto all = InSource(id).GetAll(own); !all.empty())
            return all.back();
    return {};
}

bool CopyPointHelperC::hasOtherSystem()
{
    // The systems are compared at the first call and the result is kept, so a system changed later
    // is not noticed by this object.
    if (!m_oHasOtherSystem)
        m_oHasOtherSystem = !HasSameValues(SystemInJob(m_poSource), SystemInJob(m_poDestination));
    return *m_oHasOtherSystem;
}

PointsOfIdC CopyPointHelperC::presentOf(const ODM::DbAbstractPointC& name)
{
    // An id exists only once in a job. To make a new one, and fail if it exists, takes less time than to look
    // for it first.
    if (m_bIdsAreNew) {
        try {
            return PointsOfIdC(ODM::DbAbstractPointC::CreateAbstractPoint(m_poDestination, name));
        } catch (const ODM::DbErrorC& error) {
            // An id that exists is no failure here, and the search below finds it. Other errors go
            // on to the caller.
            if (error.GetKind() != ODM::DbErrorC::EK_PointIdExists)
                throw;
        }
    }
    PointsOfIdC present(name.GetPointId(), m_poDestination);
    // The last search decides how the next id is tried: one that was missing makes the next call
    // create at once, one that was found makes it search again. After a search without result the
    // name is still empty, and copyMeasurement creates it.
    m_bIdsAreNew = present.GetName().IsNull();
    return present;
}

bool CopyPointHelperC::mayJoin(const PointRefT& point, const PointsOfIdC& present)
{
    if (present.GetAll().empty())
        return true;
    const auto existing = DBCommonFunctionsC::GetMain(DBCommonFunctionsC::GetPointId(point), m_poDestination);
    if (existing.IsNull())
        return true;
    const PositionC& there = existing->GetPosition();
    // A bare height that could not be completed would hide the place shown for the id, so it is
    // refused without a question. A point that only lies elsewhere is left to MayJoin.
    return !HidesPlace(CompletedPosition(point->GetPosition(), there), there) &&
           (!isElsewhere(point, there) || MayJoin(point, existing));
}

bool CopyPointHelperC::isElsewhere(const PointRefT& point, const PositionC& there) const
{
    // Completed first, so that a height alone is judged by its height and not by a missing place.
    return !AverageHelperC::IsOnePlace(CompletedPosition(point->GetPosition(), there), there,
                                       m_poDestination);
}

void CopyPointHelperC::bringAveraging(const PointRefT& mean, const std::vector<PointRefT>& measurements,
                                      std::vector<PointRefT>& added)
{
    // This has to come first, since the averaging mode it leaves in the destination decides
    // whether measurements are dropped below.
    m_bBroughtAveraging |= BringAveraging(m_poSource, m_poDestination);
    const auto isInMean = [&](const auto& one) { return IsInMean(one, mean, m_poSource); };
    // Without means the point would lie where a wrong measurement was made last.
    if (m_poDestination->GetJobObject()->GetAveragingMode() == ODM::DbJobC::AM_None &&
        std::ranges::any_of(measurements, isInMean))
        std::erase_if(added, std::not_fn(isInMean));
}

bool CopyPointHelperC::copyMeasurements(const PointRefT& point, const std::vector<PointRefT>& measurements,
                                        const PointsOfIdC& present, PointRefT& copy)
{
    // The time stamp identifies a measurement in both jobs; it must be exactly equal, and
    // copyMeasurement therefore carries it over unchanged.
    std::map<double, PointRefT> known;
    if (!measurements.empty())
        for (const auto& there : present.GetAll(measurements.front()->GetCoordinateClass()))
            known[there->GetTimeStamp()] = there;
    std::vector<PointRefT> added, corrected;
    PointRefT same;
    // If the source has measurements from 10:00 and 10:05 and the destination has the first with
    // other coordinates, the first goes to corrected and the second to added. One that is there
    // unchanged goes to neither.
    for (const auto& measurement : measurements) {
        const auto there = known.find(measurement->GetTimeStamp());
        if (there == known.end())
            added.push_back(measurement);
        else if (IsCorrected(measurement, there->second))
            corrected.push_back(measurement);
        if (there != known.end() && same.IsNull())
            same = there->second;
    }
    const StringC id = DBCommonFunctionsC::GetPointId(point);
    const bool isNew = present.GetAll().empty();
    const PointRefT shown = isNew ? PointRefT() : DBCommonFunctionsC::GetMain(id, m_poDestination);
    // A copy of the position, not a reference to the point: later steps compare it with what is
    // shown after writing.
    const PositionC before = shown.IsNull() ? PositionC() : shown->GetPosition();
    // All questions come before anything is written. Whoever keeps the existing measurements gets the new
    // ones all the same.
    const bool keeps = !corrected.empty() && !MayReplace(known[corrected.front()->GetTimeStamp()]);
    // Keeping the old measurements refuses the whole copy only when there is nothing new to add.
    // With new ones, it depends on mayJoin.
    if (IsCancelled() || (added.empty() ? keeps : !mayJoin(point, present)))
        return false;
    if (keeps)
        corrected.clear();
    // This can ask as well, so it stands before the first change.
    const bool takesCode = !same.IsNull() && mayTakeCode(point, same, present);
    for (const auto& measurement : corrected) {
        // The existing measurement is changed, not replaced: so it keeps its place in the order of storing.
        copy = known[measurement->GetTimeStamp()];
        Correct(copy, measurement);
        // The measurement succeeds itself: its id stays, but its features must follow to the
        // corrected position.
        Succeed(m_oSuccessors, copy->GetUniqueId(), copy);
        OnCopied(*copy);
    }
    if (point->GetCoordinateClass() == PositionC::CLASS_AVERAGED)
        bringAveraging(point, measurements, added);
    PointRefT first;
    for (const auto& measurement : added) {
        // The first copy uses the present name or creates one, and the others share it; otherwise
        // a new id would be created twice.
        copy = copyMeasurement(measurement, first.IsNull() ? present.GetName() : first->GetAbstractPoint(),
                               false, {});
        first = first.IsNull() ? copy : first;
    }
    // One measurement has no mean.
    if (copy.Ptr() && copy->GetCoordinateClass() == PositionC::CLASS_MEASURED &&
        known.size() + added.size() > 1) {
        const bool isOutside = AverageHelperC::UpdateAverageOf(id, m_poDestination, &m_oSuccessors);
        // From here on corrected stands for everything that was written, changed or new. A point
        // that is new in the destination is not noted.
        if (isOutside && !isNew) {
            corrected.insert(corrected.end(), added.begin(), added.end());
            noteOutsideMean(id, corrected, before);
        }
    } else if (copy.Ptr() && !isNew) {
        SucceedByShown(m_oSuccessors, id, m_poDestination);
    }
    if (takesCode)
        bringCode(point, same->GetAbstractPoint());
    // If only the code was taken, the caller still gets the point that it was given to.
    if (takesCode && copy.IsNull())
        OnCopied(*(copy = same));
    if (!first.IsNull())
        isNew ? bringCode(point, first->GetAbstractPoint()) : joinCode(point, first, before);
    return true;
}

void CopyPointHelperC::bringCode(const PointRefT& point, const ODM::DbAbstractPointRefC& name)
{
    // A copy without a code leaves the existing point its own.
    if (const auto code = CodeOf(point); !code.IsNull())
        m_ulWithoutCode += !copyCode(*code, name);
}

void CopyPointHelperC::noteKeptCode(const PointRefT& point, const ODM::DbCodeInstanceRefC& kept)
{
    const StringC id = DBCommonFunctionsC::GetPointId(point);
    const auto code = CodeOf(point);
    // Several steps for one point can come here in a row; comparing with the last id keeps it from
    // being listed twice.
    const bool isNoted = !m_vsCodesKept.empty() && m_vsCodesKept.back() == id;
    if (!isNoted && code.Ptr() && !code->GetDescriptor().IsNull() && SaysMore(*code, kept))
        m_vsCodesKept.push_back(id);
}

// Notes the id when the copied measurements have moved the shown position beyond the limits, or
// when one of them lies away from the mean. An older measurement that was already outside does not
// count while the position holds.
void CopyPointHelperC::noteOutsideMean(const StringC& id, const std::vector<PointRefT>& copied,
                                       const PositionC& before)
{
    const auto mean = DBCommonFunctionsC::GetMain(id, m_poDestination);
    if (mean->GetCoordinateClass() != PositionC::CLASS_AVERAGED)
        return;
    // What lay outside before is no news.
    const PositionC& now = mean->GetPosition();
    if (!AverageHelperC::IsOnePlace(before, now, m_poDestination) ||
        std::ranges::any_of(copied, [&](const auto& one) { return isElsewhere(one, now); }))
        m_vsOutsideMean.push_back(id);
}

// Must run after the copy is written, because it compares what is shown for the id now with the
// position from before.
void CopyPointHelperC::joinCode(const PointRefT& point, const PointRefT& copy, const PositionC& before)
{
    const auto name = copy->GetAbstractPoint();
    const auto own = CodeOf(name);
    const bool hadCode = !own.IsNull();
    // A copy that lies elsewhere, and does not move what is shown for the id, is another point.
    const bool isOther =
        isElsewhere(point, before) &&
        !isElsewhere(DBCommonFunctionsC::GetMain(name->GetPointId(), m_poDestination), before);
    if (!hadCode && !isOther)
        bringCode(point, name);
    else
        noteKeptCode(point, own);
    // The code is read again here, so that one just brought by bringCode counts.
    NoteWhoseCode(copy, m_poDestination, hadCode, !CodeOf(hadCode ? point : copy).IsNull());
}

bool CopyPointHelperC::mayTakeCode(const PointRefT& point, const PointRefT& existing,
                                   const PointsOfIdC& present)
{
    const auto code = CodeOf(point), there = CodeOf(existing);
    // A copy that had joined older points has left them their code, and leaves it to them again.
    if (!(existing == present.GetAll().front())) {
        noteKeptCode(point, there);
        return false;
    }
    // With no code to bring, or with the same one already there, there is nothing to ask.
    if (code.IsNull() || code->GetDescriptor().IsNull() || isSameCode(*code, there))
        return false;
    const bool isKnown =
        !DBCommonFunctionsC::GetCode(code->GetDescriptor()->GetCodeId(),
                                     ODM::DbCodeDescriptorC::IUK_PointCode, false, m_poDestination, false)
             .IsNull();
    // valuesFor imports the code into the destination. It is therefore called only for a code that
    // is known there, and an unknown one is not written before the user has agreed.
    if (isKnown && !valuesFor(*code)) {
        m_ulWithoutCode += !there.IsNull();
        return false;
    }
    // Where no code is lost, no question is needed.
    return there.IsNull() || MayTakeCode(*code, existing);
}

PointRefT CopyPointHelperC::copyMeasurement(const PointRefT& point, ODM::DbAbstractPointRefC name,
                                            bool asControlPoint, const PointRefT& replaced)
{
    // The name is made first: so the measurement is written only once.
    if (name.IsNull())
        name = ODM::DbAbstractPointC::CreateAbstractPoint(m_poDestination, *point->GetAbstractPoint());
    DbTechnicalPointC* copy = nullptr;
    // For these points a fresh record is filled with time stamp, status and notes; others are
    // copied as a whole and then adjusted.
    if (point->HasGPSMeasData()) {
        // The measured GNSS data are not copied.
        copy = DbTechnicalPointC::CreateTechnicalPoint(m_poDestination);
        copy->SetTimeStamp(point->GetTimeStamp());
        copy->ModifyStatus(point->GetStatus(), 0);
        copy->ModifyAveragingStatus(point->GetAveragingStatus(), 0);
        CopyNotes(point, copy);
    } else {
        copy = DbTechnicalPointC::CreateTechnicalPoint(m_poDestination, *point);
    }
    // A copy has a position of its own and is not a backsight still waiting for one.
    copy->ModifyStatus(0, DbTechnicalPointC::ST_UnknownBacksight);
    ForgetWhoseCode(copy);
    copy->SetPosition(positionOf(point, asControlPoint));
    copy->SetAbstractPoint(name);
    // The old record is marked as deleted, and its id is linked to the copy so that
    // LetFeaturesFollow can move its features.
    if (!replaced.IsNull()) {
        replaced->ModifyStatus(DbTechnicalPointC::ST_Deleted, 0);
        Succeed(m_oSuccessors, replaced->GetUniqueId(), copy);
    }
    // Called last, when the copy has its position and its name.
    OnCopied(*copy);
    return copy;
}

PositionC CopyPointHelperC::positionOf(const PointRefT& point, bool asControlPoint)
{
    PositionC position = point->GetPosition();
    if (asControlPoint)
        position.SetCoordinateClass(PositionC::CLASS_CONTROL);
    if (position.GetCoordinateSubClass() != PositionC::SUBCLASS_HEIGHT_ONLY ||
        position.GetNumOfDimensions() != 3)
        return position;
    // Only the height was entered; the place comes from a measurement of the point. In another coordinate
    // system its numbers would mean another place: there it is taken from the measurement again.
    const auto measured =
        hasOtherSystem() ? measuredInSource(DBCommonFunctionsC::GetPointId(point)) : PointRefT();
    // Reduced to the height alone, because CompletedPosition would return three dimensions
    // unchanged. If the measurement gives no place, the position keeps its old numbers.
    if (!measured.IsNull()) {
        PositionC height = position;
        height.SetCRS(
            {CrsT::SYSTEM_HEIGHT_ONLY, position.GetCRS().GetDatumKind(), position.GetCRS().GetHeightKind()});
        height.SetCoords({0, 0, position.GetOrd3()});
        if (const PositionC whole = CompletedPosition(height, measured->GetPosition());
            whole.GetNumOfDimensions() == 3)
            position = whole;
    }
    // From now on the copy has a place of its own, and stays there whatever is measured in the other job.
    position.SetCoordinateSubClass(PositionC::SUBCLASS_FULL);
    return position;
}

void CopyPointHelperC::LetFeaturesFollow()
{
    // The list is emptied before the features are moved, so the next point starts without
    // successors, even if moving fails.
    MoveFeatures(std::exchange(m_oSuccessors, {}), m_poDestination);
}

// Finds the code in the destination and pairs its attributes with those of the source. The entry
// is made before anything is checked, so a failure is remembered too: it has no descriptor, and
// valuesFor takes that as not usable.
const CopyPointHelperC::CodeT& CopyPointHelperC::codeFor(const ODM::DbCodeDescriptorRefC& source)
{
    const auto [known, isNew] = m_oCodes.try_emplace(source->GetUniqueId());
    CodeT& code = known->second;
    if (!isNew)
        return code;
    ODM::DbCodeDescriptorC* const there = ODM::DbJobC::ImportCodeDescriptor(*source, m_poDestination);
    const AttributesT wanted = AttributesOf(*source);
    AttributesT free = AttributesOf(*there);
    // A code that a file brought has only its name: any code of that name will do.
    const bool isBare = OriginOf(source) == CO_WithPoint && wanted.empty() &&
                        source->GetLastModificationTime() == 0 && source->GetDescription().IsEmpty() &&
                        source->GetWcharShortCut().IsEmpty();
    // A codelist grows: the job may have got more attributes since.
    if (!(isBare || IsDescribedAlike(*source, *there)) || wanted.size() > free.size())
        return code;
    for (size_t i = 0; i < wanted.size(); ++i) {
        auto same = std::ranges::find_if(free, [&](const auto& other) {
            return !other.IsNull() && other->GetAttrDescrName() == wanted[i]->GetAttrDescrName();
        });
        // The names differ, but both are proposed ones for the same number, as in jobs made in
        // different languages: the second attribute here fits the second there. An empty slot has
        // been given away already.
        if (same == free.end() && !free[i].IsNull() && HasProposedName(*wanted[i], i) &&
            HasProposedName(*free[i], i))
            same = free.begin() + static_cast<long>(i);
        if (same == free.end())
            return code;
        // The slot is emptied, not erased: so an attribute is used only once, and the others keep
        // their index.
        code.attributes[wanted[i]->GetUniqueId()] = std::exchange(*same, {});
    }
    // Set only when all attributes have found a partner; each earlier return leaves it empty.
    code.descriptor = there;
    return code;
}

// No result means that the code does not fit in the destination; an empty list means that it fits
// and has no values. The source must have a descriptor.
std::optional<CopyPointHelperC::ValuesT> CopyPointHelperC::valuesFor(const ODM::DbCodeInstanceC& source)
{
    const CodeT& code = codeFor(source.GetDescriptor());
    if (!code.descriptor.IsInDB())
        return std::nullopt;
    ValuesT values;
    for (const auto& value : ValuesOf(source)) {
        const auto attribute = value->GetCodeAttributeDescriptor();
        const auto same = code.attributes.find(attribute.IsNull() ? 0 : attribute->GetUniqueId());
        // A value whose attribute has no partner is left out. One that breaks the rules of its
        // attribute rejects the whole code.
        if (same == code.attributes.end())
            continue;
        auto& checked = values.emplace_back();
        checked.SetCodeAttributeDescriptor(same->second);
        checked.SetAttributeValue(value->GetAttributeValue());
        if (checked.CheckComplianceWithDescriptor() != ODM::DbCodeAttributeInstanceC::CC_Okay)
            return std::nullopt;
    }
    return values;
}

bool CopyPointHelperC::isSameCode(const ODM::DbCodeInstanceC& source, const ODM::DbCodeInstanceRefC& there)
{
    const auto code = there.IsNull() ? ODM::DbCodeDescriptorRefC() : there->GetDescriptor();
    if (code.IsNull() || code->GetCodeId() != source.GetDescriptor()->GetCodeId())
        return false;
    // When the code cannot have these values in the other job, there is nothing to ask the user.
    const auto values = valuesFor(source);
    if (!values)
        return true;
    std::vector<ODM::DbVariantC> wanted;
    // Missing values are filled in as empty ones, in the order of the attributes. With values for
    // the first and third of three attributes, the list is first, empty, third, and can be
    // compared with the stored one item by item.
    for (const auto& attribute : AttributesOf(*code)) {
        const auto value = std::ranges::find_if(
            *values, [&](const auto& one) { return one.GetCodeAttributeDescriptor() == attribute; });
        wanted.push_back(value == values->end() ? ODM::DbVariantC() : value->GetAttributeValue());
    }
    return wanted == StoredValues(*there);
}

bool CopyPointHelperC::copyCode(const ODM::DbCodeInstanceC& source, const ODM::DbAbstractPointRefC& name)
{
    // Without a descriptor there is no code to lose, so this is not counted as a failure.
    if (source.GetDescriptor().IsNull())
        return true;
    // Checked before the old code is deleted, so a code that does not fit leaves the point with
    // the one it has.
    const auto values = valuesFor(source);
    if (!values)
        return false;
    DeleteCode(CodeOf(name));
    // codeFor returns the entry that valuesFor has just filled, so its descriptor is set here.
    auto* const instance = codeFor(source.GetDescriptor()).descriptor->CreateCodeInstance();
    instance->SetOwner(name, ODM::DbCodeInstanceC::COT_AbstractPoint);
    instance->SetLastEditTime(source.GetLastEditTime());
    for (const auto& value : *values)
        ODM::DbCodeAttributeInstanceC::CreateCodeAttributeInstance(m_poDestination, value)
            ->SetCodeInstance(instance);
    return true;
}

}  // namespace FWK

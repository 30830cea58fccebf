/*
 * Looks up points, features, codes and measurements in a job for the rest of the program. Most
 * lookups check their arguments, then run inside TransactionManagerC::Read with a lambda that
 * fills a local result, so a missing job or a failed search ends in a null reference or false.
 * Points are selected by filters on id and coordinate class, codes and features by a probe object
 * that carries only the key being sought. The two mapping functions at the end turn enum values
 * into the bit masks that those filters expect.
 */
#include "Jobs/FWK_DBCommonFunctions.h"

#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Settings/FWK_CodingSettings.h"
#include "Tokens/common.h"

#include "ODM/Database.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

using ODM::DbCodeDescriptorC;
using ODM::DbTechnicalPointC;
using SDI::PositionC;

constexpr ODM::SortorderEnumT RISING = ODM::SO_Ascending;

// The classes are a sum of bits from MapCC2CCF(). Both filters go into one list, which callers may
// extend, as GetMain() does.
ODM::DbTechnicalPointFilterListC PointsOf(const StringC& pointId, unsigned long classes)
{
    ODM::DbTechnicalPointFilterListC filters;
    filters.AppendFilter(ODM::DbTechPointIdFilterC(pointId, false));
    filters.AppendFilter(ODM::DbTechPointCoordinateClassFilterC(classes));
    return filters;
}

ODM::DbTechnicalPointRefC FirstPoint(const ODM::DbDatabaseC* job,
                                     const ODM::DbTechnicalPointFilterListC& filters)
{
    const ODM::DbTechnicalPointSortCriterionC byId(RISING, DbTechnicalPointC::SC_PointId);
    return ODM::DbTechnicalPointExtentC(job).SelectElement(&filters, &byId);
}

void TellThatItExists(const StringC& id) { ShowMessage(MsgDefC(MSG_NR_ALREADY_EXISTS, 0, id)); }

// For a point, CodeOf() goes through the abstract point, so all points with the same id yield the
// same descriptor. An owner that is not in the database has no code and gives a null reference.
template <class Owner>
ODM::DbCodeDescriptorRefC DescriptorOf(const Owner& owner)
{
    const auto code = CodeOf(owner);
    return code.IsNull() ? ODM::DbCodeDescriptorRefC() : code->GetDescriptor();
}

ODM::DbCodeDescriptorRefC FindCode(const StringC& code, DbCodeDescriptorC::IntendedUseKindT intendedUse,
                                   const ODM::DbDatabaseC* job)
{
    const ODM::DbCodeDescrIntendedUseFilterC filter(DBCommonFunctionsC::MapCIU2CIUF(intendedUse));
    const ODM::DbCodeDescriptorSortCriterionC byCodeId(RISING, DbCodeDescriptorC::SC_CodeId);
    const ODM::DbCodeDescriptorExtentC codes(job);
    ODM::DbCodeDescriptorIteratorC iterator;
    // The selection narrows the codes to the intended use first; the search below then compares
    // only code ids. The same id under another use is therefore not found.
    codes.Select(&filter, nullptr, iterator);

    DbCodeDescriptorC probe;
    probe.SetCodeId(code);
    return codes.Find(iterator, probe, &byCodeId) ? iterator.GetElement() : ODM::DbCodeDescriptorRefC();
}

ODM::DbCodeDescriptorRefC CodeOfUniqueString(const StringC& unique, const ODM::DbDatabaseC* job)
{
    unsigned long id = 0;
    // The text holds the unique id as a decimal number: "17" looks for id 17. Text that does not
    // start with a number gives a null reference. The intended use is not compared on this path.
    return unique.Scan(L"%lu", id) == 1 ? ODM::DbCodeDescriptorExtentC(job).CreateRefForUniqueId(id)
                                        : ODM::DbCodeDescriptorRefC();
}

bool IsLineworkOn() { return CodingSettings().GetLinework() != CL_Off; }

bool CanBeLookedUp(const StringC& code, DbCodeDescriptorC::IntendedUseKindT intendedUse, bool checkLinework)
{
    // The "none" entry of a list is a text like any other, so it has to be ruled out here along
    // with the empty one.
    if (code.IsEmpty() || code == StringC(0, NONE_TOK))
        return false;
    switch (intendedUse) {
    case DbCodeDescriptorC::IUK_FreeCode:
    case DbCodeDescriptorC::IUK_PointCode:
        return true;
    case DbCodeDescriptorC::IUK_LineCode:
    case DbCodeDescriptorC::IUK_AreaCode:
        // With linework switched off, line and area codes count as not found, but only for callers
        // that ask for this check.
        return !checkLinework || IsLineworkOn();
    default:
        return false;
    }
}

}  // namespace

ODM::DbTechnicalPointRefC DBCommonFunctionsC::GetMain(const StringC& pointId, const ODM::DbDatabaseC* job)
{
    ODM::DbTechnicalPointRefC main;
    if (job) {
        TransactionManagerC::Read(
            [&] {
                const auto* record = job->GetJobObject();
                const bool averages = record && record->GetAveragingMode() != ODM::DbJobC::AM_None;
                const unsigned long averaged = MapCC2CCF(PositionC::CLASS_AVERAGED);
                // Subtracting removes just the bit of the averaged class, 16, which holds as long
                // as ALL_CLASSES contains it. Without averaging in the job, a mean must not be
                // taken as the main point.
                auto filters = PointsOf(pointId, averages ? ALL_CLASSES : ALL_CLASSES - averaged);
                filters.AppendFilter(ODM::DbTechPointMainPointFilterC());
                main = FirstPoint(job, filters);
            },
            false);
    }
    return main;
}

ODM::DbTechnicalPointRefC DBCommonFunctionsC::CheckIfTechPointExistsRef(const StringC& pointId,
                                                                        unsigned long classes,
                                                                        const ODM::DbDatabaseC* job,
                                                                        bool showMessage)
{
    ODM::DbTechnicalPointRefC point;
    // An empty id, or one longer than a point id can be, is answered with null without searching.
    if (job && !pointId.IsEmpty() && pointId.GetLength() <= POINT_ID_LENGTH)
        TransactionManagerC::Read([&] { point = FirstPoint(job, PointsOf(pointId, classes)); });
    // The message appears when the point is found, which suits callers that want to use the id for
    // a new point. It is shown after the read has ended, not from inside it.
    if (!point.IsNull() && showMessage)
        TellThatItExists(pointId);
    return point;
}

bool DBCommonFunctionsC::CheckIfTechPointExists(const StringC& pointId, unsigned long classes,
                                                const ODM::DbDatabaseC* job, bool showMessage)
{
    return !CheckIfTechPointExistsRef(pointId, classes, job, showMessage).IsNull();
}

ODM::DbFeatureRefC DBCommonFunctionsC::CheckIfFeatureExistsRef(const StringC& featureId,
                                                               const ODM::DbDatabaseC* job, bool showMessage)
{
    ODM::DbFeatureRefC feature;
    if (job && !featureId.IsEmpty()) {
        TransactionManagerC::Read([&] {
            const ODM::DbFeatureSortCriterionC byId(RISING, ODM::DbFeatureC::SC_FeatureId);
            ODM::DbFeatureIteratorC iterator;
            ODM::DbFeatureC probe;
            // The probe needs nothing but the id, since the sort criterion compares only that.
            probe.SetFeatureId(featureId);
            if (ODM::DbFeatureExtentC(job).Find(iterator, probe, &byId))
                feature = iterator.GetElement();
        });
    }
    if (!feature.IsNull() && showMessage)
        TellThatItExists(featureId);
    return feature;
}

bool DBCommonFunctionsC::CheckCodeExists(const ODM::DbDatabaseC* job,
                                         ODM::DbCodeInstanceC::CodeOwnerTypeT ownerType)
{
    bool exists = false;
    if (job && ownerType != ODM::DbCodeInstanceC::COT_None) {
        TransactionManagerC::Read(
            [&] {
                const ODM::DbCodeInstanceSortCriterionC byOwner(RISING, ODM::DbCodeInstanceC::SC_Owner);
                ODM::DbCodeInstanceIteratorC iterator;
                ODM::DbCodeInstanceC probe;
                probe.SetOwner({}, ownerType);
                exists = ODM::DbCodeInstanceExtentC(job).Find(iterator, probe, &byOwner, ODM::CT_AtOrAfter);
            },
            false);
    }
    return exists;
}

StringC DBCommonFunctionsC::GetPointId(const ODM::DbTechnicalPointRefC& point)
{
    // A null point and a point without an abstract point both give an empty id.
    const auto named = point.Ptr() ? point->GetAbstractPoint() : ODM::DbAbstractPointRefC();
    return named.IsNull() ? StringC() : named->GetPointId();
}

ODM::DbAbstractPointRefC DBCommonFunctionsC::GetAbstractPoint(const StringC& pointId,
                                                              const ODM::DbDatabaseC* job)
{
    // Unlike the other lookups, this one opens no transaction of its own: the caller must already
    // be in one, otherwise the result is null. That is also why it catches database errors itself.
    if (!TransactionManagerC::Current() || !job || pointId.IsEmpty())
        return {};
    try {
        ODM::DbTechnicalPointFilterListC filters;
        filters.AppendFilter(ODM::DbTechPointIdFilterC(pointId, false));
        filters.AppendFilter(ODM::DbTechPointStatusFilterC(0, 0));
        const auto point = FirstPoint(job, filters);
        return point.IsNull() ? ODM::DbAbstractPointRefC() : point->GetAbstractPoint();
    } catch (const ODM::DbErrorC& error) {
        TransactionManagerC::HandleErrorTransaction(error, 0, true);
        return {};
    }
}

ODM::DbCodeDescriptorRefC DBCommonFunctionsC::GetCodeDescriptor(const ODM::DbFeatureRefC& feature)
{
    return DescriptorOf(feature);
}

ODM::DbCodeDescriptorRefC DBCommonFunctionsC::GetCodeDescriptor(const ODM::DbTechnicalPointRefC& point)
{
    return DescriptorOf(point);
}

ODM::DbCodeDescriptorRefC DBCommonFunctionsC::GetCode(const StringC& code,
                                                      DbCodeDescriptorC::IntendedUseKindT intendedUse,
                                                      bool byUniqueString, const ODM::DbDatabaseC* job,
                                                      bool checkLinework, unsigned long* uniqueId)
{
    ODM::DbCodeDescriptorRefC found;
    if (job && CanBeLookedUp(code, intendedUse, checkLinework)) {
        TransactionManagerC::Read([&] {
            found = byUniqueString ? CodeOfUniqueString(code, job) : FindCode(code, intendedUse, job);
        });
    }
    // A reference made from a unique id need not point to a stored object, hence the test for
    // IsInDB() rather than for null. The caller's variable is written in every case, with 0 when
    // there is no such code.
    if (uniqueId)
        *uniqueId = found.IsInDB() ? found->GetUniqueId() : 0;
    return found;
}

bool DBCommonFunctionsC::HasOptoInstrumentSetup(const ODM::DbDatabaseC* job)
{
    bool hasSetup = false;
    if (job) {
        TransactionManagerC::Read([&] { hasSetup = !ODM::DbOptoInstrumentSetupExtentC(job).IsEmpty(); },
                                  false);
    }
    return hasSetup;
}

bool DBCommonFunctionsC::GetOptoMeasurmentForTechPnt(const ODM::DbDatabaseC* job,
                                                     const ODM::DbTechnicalPointRefC& point,
                                                     ODM::DbOptoMeasurementRefC& measurement,
                                                     SDI::OptoMeasDataC& data, bool& more)
{
    if (!job || point.IsNull())
        return false;
    bool found = false;
    // The measurement, its data and the flag are written only when a measurement is found;
    // otherwise they keep what the caller had in them. A transaction that fails makes the result
    // false even if something was found.
    const bool read = TransactionManagerC::Read(
        [&] {
            const ODM::DbOptoMeasTechPointFilterC filter(point);
            const ODM::DbOptoMeasurementSortCriterionC asStored(RISING);
            ODM::DbOptoMeasurementIteratorC iterator;
            ODM::DbOptoMeasurementExtentC(job).Select(&filter, &asStored, iterator);
            if (iterator.Not_done()) {
                measurement = iterator.GetElement();
                data = measurement->GetOptoMeasData();
                iterator.Advance();
                // Having advanced once, the iterator tells whether the point has a further
                // measurement beyond the one returned.
                more = iterator.Not_done();
                found = true;
            }
        },
        false);
    return read && found;
}

unsigned long DBCommonFunctionsC::MapCIU2CIUF(DbCodeDescriptorC::IntendedUseKindT intendedUse)
{
    if (intendedUse == DbCodeDescriptorC::IUK_None)
        return 0;
    const bool known = intendedUse > DbCodeDescriptorC::IUK_None && intendedUse <= DbCodeDescriptorC::IUK_6;
    // Each known use gets the bit with its own number: a use with the value 3 gives 1 << 3 = 8.
    // IUK_None has returned 0 above, and a value beyond the range gives 1.
    return known ? 1ul << intendedUse : 1;
}

unsigned long DBCommonFunctionsC::MapCC2CCF(PositionC::CoordinateClassEnumT coordinateClass)
{
    // Every class has a bit of its own, so masks can be added: control and measured points
    // together are 2 + 32 = 34. An unknown class gives 0 and adds nothing to a mask.
    switch (coordinateClass) {
    case PositionC::CLASS_NONE:
        return 1;
    case PositionC::CLASS_CONTROL:
        return 2;
    case PositionC::CLASS_ADJUSTED:
        return 4;
    case PositionC::CLASS_REFERENCE:
        return 8;
    case PositionC::CLASS_AVERAGED:
        return 16;
    case PositionC::CLASS_MEASURED:
        return 32;
    case PositionC::CLASS_NAVIGATED:
        return 64;
    case PositionC::CLASS_ESTIMATED:
        return 128;
    default:
        return 0;
    }
}

}  // namespace FWK

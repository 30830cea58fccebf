/*
 * Answers requests from the firmware to create, change, delete, read or activate jobs, coordinate
 * systems and the parts of these systems. Answer chooses the record type by the kind of the
 * request: AnswerFor runs Act on a database record inside a write transaction, while ActOnJob
 * works through the job management. Take and TakeSystem bring the values of a block into a record,
 * converting units and checking them, and Tell writes a record into the answer block. Success or
 * failure is reported in the result field of the request.
 */
#include "FirmwareRequests.h"

#include "CoordSystems/FWK_RecordLimits.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DatabaseListIterator.h"
#include "Jobs/FWK_DefaultSystem.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_JobModels.h"
#include "Jobs/FWK_ModelFiles.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_OdmCvtAssignment.h"
#include "Jobs/FWK_TransactionManager.h"

#include <numbers>

namespace FWK {

using namespace CSC::AXC;
using namespace CPI::RCE;
using RequestT = ExchangeDatabaseActionC;
using TrfSetC = ODM::DbTransformationSetC;

namespace {

constexpr double MILLION = 1e6;
// Half a circle has 180 * 3600 = 648000 arc seconds, so this is one arc second in radians, about
// 4.848e-6. Multiplying leads from block to record, dividing leads back.
constexpr double ARC_SECOND = std::numbers::pi / 648000;

// Blocks and records

bool Take(const EllipsoidBlockT& block, ODM::DbEllipsoidC& record)
{
    // The block holds the inverse flattening, the record the flattening: 298.257 becomes about
    // 0.0033528. The check comes before the first value is set.
    if (!IsPossibleEllipsoid(block.semiMajorAxis, 1 / block.inverseFlattening))
        return false;
    record.SetSemiMajorAxis(block.semiMajorAxis);
    record.SetFlattening(1 / block.inverseFlattening);
    return true;
}

bool Tell(const ODM::DbEllipsoidC& record, EllipsoidBlockT& block)
{
    block.semiMajorAxis = record.GetSemiMajorAxis();
    // A sphere has the flattening 0 and no finite inverse, so 0 is written for it instead of
    // dividing by zero.
    block.inverseFlattening = record.GetFlattening() == 0 ? 0 : 1 / record.GetFlattening();
    return true;
}

template <class Model>
bool Take(const ModelBlockT& block, Model& record)
{
    // The file name is taken over without looking for the file. SetActiveSystem checks the model
    // files when a system is to come into force.
    record.SetFileName(block.fileName);
    return true;
}

template <class Model>
bool Tell(const Model& record, ModelBlockT& block)
{
    block.fileName = record.GetFileName();
    return true;
}

// These numbers are compared with the type in the block and written into it, so they are part of
// the exchange format.
enum ProjectionTypeT { TYPE_TRANSVERSE_MERCATOR = 1, TYPE_UTM = 2 };

bool Take(const ProjectionBlockT& block, ODM::DbProjectionC& record)
{
    if (block.type == TYPE_TRANSVERSE_MERCATOR) {
        ODM::DbTransverseMercatorPrjParamC parameters;
        parameters.SetFalseE(block.falseEasting);
        parameters.SetFalseN(block.falseNorthing);
        parameters.SetPhi0(block.latitudeOfOrigin);
        parameters.SetLambda0(block.centralMeridian);
        parameters.SetScale0(block.scale);
        parameters.SetZoneWidth(block.zoneWidth);
        record.SetProjectionParameters(parameters);
    } else if (block.type == TYPE_UTM) {
        ODM::DbUtmPrjParamC parameters;
        parameters.SetZoneNumber(block.zoneNumber);
        // Any value other than 0 counts as 1 before it is converted to the enumeration.
        parameters.SetHemisphere(ODM::DbUtmPrjParamC::HemisphereT(block.hemisphere != 0));
        record.SetProjectionParameters(parameters);
    }
    // For an unknown type nothing was set above, yet a record being updated may still carry its
    // former parameters. The type is therefore tested again, not just the pointer.
    const auto* const parameters = record.GetProjectionParameters();
    return (block.type == TYPE_TRANSVERSE_MERCATOR || block.type == TYPE_UTM) && parameters &&
           IsWithinLimits(*parameters);
}

/** Writes the values of the projection into its own block, or into the block of a coordinate system. */
template <class Block>
bool TellMercator(const ODM::DbProjectionC& record, Block& block)
{
    // The cast gives null for any other projection, and the block is then left untouched.
    const auto* const parameters =
        dynamic_cast<const ODM::DbTransverseMercatorPrjParamC*>(record.GetProjectionParameters());
    if (!parameters)
        return false;
    block.falseEasting = parameters->GetFalseE();
    block.falseNorthing = parameters->GetFalseN();
    block.latitudeOfOrigin = parameters->GetPhi0();
    block.centralMeridian = parameters->GetLambda0();
    block.scale = parameters->GetScale0();
    // Decided at compile time: a block without a zone width simply skips this value, so one
    // template serves both kinds of block.
    if constexpr (requires { block.zoneWidth; })
        block.zoneWidth = parameters->GetZoneWidth();
    return true;
}

bool Tell(const ODM::DbProjectionC& record, ProjectionBlockT& block)
{
    if (const auto* const utm = dynamic_cast<const ODM::DbUtmPrjParamC*>(record.GetProjectionParameters())) {
        block.type = TYPE_UTM;
        block.zoneNumber = static_cast<std::uint8_t>(utm->GetZoneNumber());
        block.hemisphere = utm->GetHemisphere();
        return true;
    }
    // Whatever is not UTM is marked as transverse Mercator first. If that is not true either,
    // TellMercator returns false and the answer counts as failed.
    block.type = TYPE_TRANSVERSE_MERCATOR;
    return TellMercator(record, block);
}

bool Take(const TransformationBlockT& block, ODM::DbTransformationC& record)
{
    // Type 0 is the one kind of transformation that is handled, and its values go into a 3D
    // Helmert record.
    if (block.type != 0)
        return false;
    ODM::DbHelmert3dTrfParamC parameters;
    // Model 1 is Molodensky-Badekas, and every other number is taken as Bursa-Wolf, for which Tell
    // writes 2.
    parameters.SetModelKind(block.model == 1 ? CVT::MODEL_MOLODENSKY_BADEKAS : CVT::MODEL_BURSA_WOLF);
    // The block gives the deviation in parts per million, the record a factor: 2.5 becomes
    // 1.0000025. A 0 stays 0, and Tell treats it the same way.
    parameters.SetScale(block.scale == 0 ? 0 : 1 + block.scale / MILLION);
    parameters.SetShiftdX(block.shift[0]);
    parameters.SetShiftdY(block.shift[1]);
    parameters.SetShiftdZ(block.shift[2]);
    parameters.SetRotationX(block.rotation[0] * ARC_SECOND);
    parameters.SetRotationY(block.rotation[1] * ARC_SECOND);
    parameters.SetRotationZ(block.rotation[2] * ARC_SECOND);
    // The origin of the rotation is used with Molodensky-Badekas only; for the other model the
    // values in the block are ignored.
    if (block.model == 1) {
        parameters.SetRotationOriginalX(block.rotationOrigin[0]);
        parameters.SetRotationOriginalY(block.rotationOrigin[1]);
        parameters.SetRotationOriginalZ(block.rotationOrigin[2]);
    }
    // Set before the limits are known. That is possible because Act passes a new record or a copy,
    // which it drops when the result is false.
    record.SetTransformationParameters(parameters);
    return IsWithinLimits(parameters);
}

bool Tell(const ODM::DbTransformationC& record, TransformationBlockT& block)
{
    const auto* const parameters =
        dynamic_cast<const ODM::DbHelmert3dTrfParamC*>(record.GetTransformationParameters());
    if (!parameters)
        return false;
    block.model = parameters->GetModelKind() == CVT::MODEL_MOLODENSKY_BADEKAS ? 1 : 2;
    // The way back from the factor: 1.0000025 gives about 2.5. Both a factor of 1 and an unset 0
    // give 0.
    block.scale = parameters->GetScale() == 0 ? 0 : (parameters->GetScale() - 1) * MILLION;
    block.shift[0] = parameters->GetShiftdX();
    block.shift[1] = parameters->GetShiftdY();
    block.shift[2] = parameters->GetShiftdZ();
    block.rotation[0] = parameters->GetRotationX() / ARC_SECOND;
    block.rotation[1] = parameters->GetRotationY() / ARC_SECOND;
    block.rotation[2] = parameters->GetRotationZ() / ARC_SECOND;
    if (block.model == 1) {
        block.rotationOrigin[0] = parameters->GetRotationOriginalX();
        block.rotationOrigin[1] = parameters->GetRotationOriginalY();
        block.rotationOrigin[2] = parameters->GetRotationOriginalZ();
    }
    return true;
}

/** A part that is not found stays as it was in the coordinate system. */
template <class Part, class Set>
void Refer(const ODM::DbDatabaseC* systems, const std::string& name, TrfSetC& system, Set set)
{
    const auto part = FindRecordByName<Part>(systems, name);
    // An unknown name is not an error: TakeSystem still succeeds, and the system keeps the part it
    // had, or none if it is new. The setter comes as a member pointer, so one template serves all
    // five parts.
    if (part.IsInDB())
        (system.*set)(part);
}

// The position in this array is the kind in the block, so 1 means TSK_OneStep. Reordering the
// entries would change the meaning of requests and answers.
constexpr TrfSetC::KindT SYSTEM_KINDS[] = {TrfSetC::TSK_Classic3D, TrfSetC::TSK_OneStep,
                                           TrfSetC::TSK_TwoStep};

bool TakeSystem(const CoordinateSystemBlockT& block, TrfSetC& record, const ODM::DbDatabaseC* systems)
{
    // A kind of 3 or more has no entry in the array and is refused before the record is changed.
    if (block.kind >= std::size(SYSTEM_KINDS))
        return false;
    record.SetKind(SYSTEM_KINDS[block.kind]);
    record.SetResidualDistributionKind(TrfSetC::ResidualDistributionKindT(block.residualDistribution));
    Refer<ODM::DbTransformationC>(systems, block.transformation, record, &TrfSetC::SetDatumTransformation);
    Refer<ODM::DbProjectionC>(systems, block.projection, record, &TrfSetC::SetProjection);
    Refer<ODM::DbEllipsoidC>(systems, block.ellipsoid, record, &TrfSetC::SetReferenceEllipsoid);
    Refer<ODM::DbGeoidModelC>(systems, block.geoidModel, record, &TrfSetC::SetGeoidModel);
    Refer<ODM::DbCSCSModelC>(systems, block.cscsModel, record, &TrfSetC::SetCSCSModel);
    return true;
}

template <class Part>
std::string NameOf(const Part& part)
{
    // A system need not have every part. A missing one is told as an empty name.
    return part.Ptr() ? part->GetName().ToNarrow() : std::string();
}

bool Tell(const TrfSetC& record, CoordinateSystemBlockT& block)
{
    const auto* const kind = std::ranges::find(SYSTEM_KINDS, record.GetKind());
    // The position in SYSTEM_KINDS is told. A kind that is not in the array is told by its own
    // number from the enumeration.
    block.kind = static_cast<std::uint8_t>(kind == std::end(SYSTEM_KINDS) ? int(record.GetKind())
                                                                          : kind - SYSTEM_KINDS);
    block.residualDistribution = record.GetResidualDistributionKind();
    block.transformation = NameOf(record.GetDatumTransformation());
    block.ellipsoid = NameOf(record.GetReferenceEllipsoid());
    block.projection = NameOf(record.GetProjection());
    block.geoidModel = NameOf(record.GetGeoidModel());
    block.cscsModel = NameOf(record.GetCSCSModel());
    const auto projection = record.GetProjection();
    // A one-step system also has to deliver the values of its projection in this block. It fails
    // if the projection is missing or is not transverse Mercator; for other kinds the names are
    // enough.
    return record.GetKind() != TrfSetC::TSK_OneStep || (projection.Ptr() && TellMercator(*projection, block));
}

// Coordinate systems and their parts

template <class Record>
auto BlockOf(auto& blocks) -> auto&
{
    // The type of blocks is deduced, const included, so this serves the const request in Fill as
    // well as the answer that Act writes. Record types not named here end up at the CSCS model.
    if constexpr (std::same_as<Record, TrfSetC>)
        return blocks.coordinateSystem;
    else if constexpr (std::same_as<Record, ODM::DbTransformationC>)
        return blocks.transformation;
    else if constexpr (std::same_as<Record, ODM::DbProjectionC>)
        return blocks.projection;
    else if constexpr (std::same_as<Record, ODM::DbEllipsoidC>)
        return blocks.ellipsoid;
    else if constexpr (std::same_as<Record, ODM::DbGeoidModelC>)
        return blocks.geoidModel;
    else
        return blocks.cscsModel;
}

/** The part of this kind in the coordinate system in force; null when it has none. */
template <class Record>
ODM::RefC<Record> PartInUse(const ODM::DbDatabaseC* systems)
{
    const TrfSetC& current = *AppSystemInfoC::Instance()->GetCurrentTransformationSet();
    // The current system is looked up in the database by its name, so that Act gets database
    // records whose unique ids it can compare.
    const auto system = FindRecordByName<TrfSetC>(systems, current.GetName());
    if constexpr (std::same_as<Record, TrfSetC>)
        return system;
    else if (!system.IsInDB())
        return {};
    else if constexpr (std::same_as<Record, ODM::DbTransformationC>)
        return system->GetDatumTransformation();
    else if constexpr (std::same_as<Record, ODM::DbProjectionC>)
        return system->GetProjection();
    else if constexpr (std::same_as<Record, ODM::DbEllipsoidC>)
        return system->GetReferenceEllipsoid();
    else if constexpr (std::same_as<Record, ODM::DbGeoidModelC>)
        return system->GetGeoidModel();
    else
        return system->GetCSCSModel();
}

template <class Record>
bool Fill(const RequestT& request, Record& record, const ODM::DbDatabaseC* systems)
{
    const auto& block = BlockOf<Record>(request.blocks);
    SetChangedNow(record);
    if constexpr (std::same_as<Record, TrfSetC>)
        return TakeSystem(block, record, systems);
    else
        return Take(block, record);
}

/** The coordinate systems and ellipsoids of the instrument itself cannot be changed, as on the pages. */
template <class Record>
bool IsInstrumentsOwn(const StringC& name)
{
    // For the other record types the result is false whatever the name is, so their records may
    // bear these names and still be changed.
    return (std::same_as<Record, TrfSetC> ||
            std::same_as<Record, ODM::DbEllipsoidC>)&&(name == SYSTEM_WGS84 || name == SYSTEM_NONE);
}

template <class Record>
bool Act(RequestT& request, ODM::DbDatabaseC* systems)
{
    // New and changed records are named in the block, those to be deleted or read in request.name.
    // Blanks at the ends of the block's name are removed before it is searched for or stored.
    StringC blockName = BlockOf<Record>(request.blocks).name;
    blockName.Trim();
    switch (request.action) {
    case RequestT::ACTION_NEW: {
        Record record;
        record.SetName(blockName);
        // An empty or already used name is refused before Fill looks at the values, and the record
        // is created only when all three tests are passed.
        if (blockName.IsEmpty() || FindRecordByName<Record>(systems, blockName).IsInDB() ||
            !Fill(request, record, systems))
            return false;
        CreateRecord(systems, record);
        return true;
    }
    case RequestT::ACTION_UPDATE: {
        const auto present = FindRecordByName<Record>(systems, blockName);
        if (!present.IsInDB() || IsInstrumentsOwn<Record>(blockName))
            return false;
        // The values go into a copy, which replaces the stored record only if Fill accepts them.
        // The name serves to find the record and is not changed.
        Record changed = *present;
        if (!Fill(request, changed, systems))
            return false;
        *present = changed;
        return true;
    }
    case RequestT::ACTION_DELETE: {
        auto present = FindRecordByName<Record>(systems, request.name);
        const auto used = PartInUse<Record>(systems);
        // The part of the system in force cannot be deleted. That system may lack such a part, so
        // used is tested before its id is read.
        if (!present.IsInDB() || IsInstrumentsOwn<Record>(request.name) ||
            (used.IsInDB() && used->GetUniqueId() == present->GetUniqueId()))
            return false;
        present.DeleteObject();
        return true;
    }
    default: {
        auto& answer = BlockOf<Record>(request.answer);
        // Emptied first, so that a failed query does not leave values of an earlier answer behind.
        answer = {};
        const auto asked =
            request.byName ? FindRecordByName<Record>(systems, request.name) : PartInUse<Record>(systems);
        if (!asked.IsInDB())
            return false;
        answer.name = asked->GetName().ToNarrow();
        return Tell(*asked, answer);
    }
    }
}

bool SetActiveSystem(const RequestT& request, ODM::DbDatabaseC* systems)
{
    // The record is copied inside the read transaction, and the rest works on the copy after the
    // transaction has ended.
    TrfSetC system;
    const bool isFound = TransactionManagerC::Read([&] {
        const auto present = FindRecordByName<TrfSetC>(systems, request.name);
        if (present.IsInDB())
            system = *present;
    });
    // The name is still empty if the record was not found, even though the reading itself
    // succeeded.
    if (!isFound || system.GetName().IsEmpty())
        return false;
    // A coordinate system whose model files are missing would not come into force, but take away the one that
    // the job has.
    CVT::TransformationSetC converted;
    OdmCvtAssignmentC::OdmTrfSet2CvtTrsSet(system, converted);
    if (!FindModelFiles(converted, {}))
        return false;
    const SuppressMessageBoxC silence(true, GUI::MessageDialogC::MR_NONE, false);
    AppSystemInfoC* const info = AppSystemInfoC::Instance();
    info->SetCurrentTransformationSet(&system, true);
    // The system in force is read back and compared by name, so success means that the change
    // really took place.
    return info->GetCurrentTransformationSet()->GetName() == system.GetName();
}

template <class Record>
void AnswerFor(RequestT& request)
{
    AppSystemInfoC* const info = AppSystemInfoC::Instance();
    ODM::DbDatabaseC* const systems = info->GetCoordSysDatabase();
    // Failure is assumed from the start, so each early return below reports it without further
    // code.
    request.result = RC_NOTOK;
    // Without a current system there would be nothing for PartInUse to dereference.
    if (!systems || !info->GetCurrentTransformationSet())
        return;
    // Handled before the write transaction, because SetActiveSystem opens a read transaction of
    // its own. For parts of a system this action fails.
    if (request.action == RequestT::ACTION_SET_ACTIVE) {
        if (std::same_as<Record, TrfSetC> && SetActiveSystem(request, systems))
            request.result = RC_OK;
        return;
    }
    bool isDone = false;
    const bool isStored = TransactionManagerC::Write([&] { isDone = Act<Record>(request, systems); }, false);
    // Both are needed: Act may refuse although the transaction went well, and a change that Act
    // made may fail to be stored.
    if (!isStored || !isDone)
        return;
    request.result = RC_OK;
    // The changed record may be the system in force or one of its parts, so the current system is
    // set up again.
    if (request.action == RequestT::ACTION_UPDATE)
        info->ResetCurrentTransformationSet();
}

// Jobs

constexpr size_t CREATOR_LENGTH = 30;

// One text carries two values: the first 30 characters are the creator, the rest the field party.
// A text of 42 characters is split into 30 and 12.
StringC CreatorIn(const JobBlockT& block) { return block.creator.substr(0, CREATOR_LENGTH); }

StringC FieldPartyIn(const JobBlockT& block)
{
    // The length is tested first, because substr throws if it is to start beyond the end of the
    // text.
    return block.creator.size() > CREATOR_LENGTH ? block.creator.substr(CREATOR_LENGTH) : std::string();
}

/** Creator and field party in one text: blanks fill up the creator, so that the field party stands at its
 * place. */
std::string PeopleOf(const ODM::DbJobC& job)
{
    // With the creator "Anna" and the field party "North", 26 blanks follow the 4 letters, and the
    // text has 35 characters. Without a field party no blanks are added. A longer creator is cut
    // at 30.
    std::string people = job.GetCreator().ToNarrow().substr(0, CREATOR_LENGTH);
    if (!job.GetFieldParty().IsEmpty()) {
        people.resize(CREATOR_LENGTH, ' ');
        people += job.GetFieldParty().ToNarrow();
    }
    return people;
}

bool Query(RequestT& request, JobHelperC& helper)
{
    if (!helper.IsOpen())
        return false;
    return TransactionManagerC::Read([&] {
        const ODM::DbJobC& job = *helper.GetDatabase()->GetJobObject();
        request.answer.job = {job.GetName().ToNarrow(), job.GetComment().ToNarrow(), PeopleOf(job)};
        // The answer knows two places: 0 for the internal memory and 1 for any other device.
        request.answeredDevice = helper.GetDatabaseDevice() == AppSystemInfoC::MEM_Internal ? 0 : 1;
    });
}

long ActOnJob(RequestT& request)
{
    const auto device = DeviceOf(request.device);
    const JobBlockT& block = request.blocks.job;
    const auto answer = [](bool isDone) { return isDone ? RC_OK : RC_NOTOK; };
    // A new job and a query without a name are handled first, because neither looks for an
    // existing job. All other actions need one that is found by its name.
    if (request.action == RequestT::ACTION_NEW) {
        JobModelC model;
        model.SetDevice(device);
        // Blanks at the ends are removed, as on the page for new jobs: nobody would see that they tell two
        // names apart.
        StringC newName = block.name;
        newName.Trim();
        model.GetDbInfo().SetJobName(newName);
        // The tests run from left to right, so CreateNewJob is called only for a name that is not
        // empty and not yet present on the device.
        return answer(!newName.IsEmpty() && !JobHelperC::DoesExist(newName, device) &&
                      JobManagementControllerC::CreateNewJob(&model, CreatorIn(block), FieldPartyIn(block),
                                                             block.comment));
    }
    JobHelperC helper;
    // Without a name the question is about the measuring job, and the device in the request plays
    // no part.
    if (request.action == RequestT::ACTION_QUERY && !request.byName) {
        helper.Open(JobHelperC::JUT_MeasJob);
        return answer(Query(request, helper));
    }

    DatabaseListIteratorC jobs(device, ODM::DbJobC::JK_Job, ODM::DbJobC::JSK_Ordinary);
    // An update names the job in its block, the other actions in the request itself.
    const StringC name = request.action == RequestT::ACTION_UPDATE ? block.name : request.name;
    // A hit counts only if its name is exactly the one asked for. A job that does not exist gives
    // RC_NA, while an action that fails on an existing job gives RC_NOTOK.
    if (!jobs.Search(name) || jobs.GetElementStr() != name)
        return RC_NA;
    ODM::DbDatabaseInfoC info = *jobs.GetDbDatabaseInfo();
    switch (request.action) {
    case RequestT::ACTION_UPDATE: {
        if (!helper.Open(info, device, ODM::DbJobC::JK_Job))
            return RC_NOTOK;
        JobModelC model;
        model.SetDevice(device);
        model.SetDbInfo(info);
        // The model takes the job over inside a read transaction, and the helper closes the job
        // before EditJob works on it. Creator, field party and comment are then replaced, while
        // the name stays.
        TransactionManagerC::Read([&] { model.SetJob(helper.GetDatabase()->GetJobObject()); });
        helper.Close();
        model.GetJob()->SetCreator(CreatorIn(block));
        model.GetJob()->SetFieldParty(FieldPartyIn(block));
        model.GetJob()->SetComment(block.comment);
        return answer(JobManagementControllerC::EditJob(&model));
    }
    case RequestT::ACTION_DELETE:
        return answer(JobManagementControllerC::DeleteJob(&info, device));
    case RequestT::ACTION_SET_ACTIVE:
        return answer(JobManagementControllerC::SetDatabase(&info, device, JM_Measurement));
    // What remains is a query by name, since a new job has returned above and Answer lets no
    // higher action through. Query itself checks whether the job could be opened.
    default:
        helper.Open(info, device, ODM::DbJobC::JK_Job);
        return answer(Query(request, helper));
    }
}

}  // namespace

void Answer(RequestT& request)
{
    // Relies on ACTION_QUERY being the highest action. Act treats each action it does not list as
    // a query, so an unknown number has to be stopped here.
    if (request.action > RequestT::ACTION_QUERY) {
        request.result = RC_NA;
        return;
    }
    switch (request.kind) {
    case RequestT::JOB: {
        // Only the firmware hears the result, so messages are suppressed. Lists of jobs on the screen are
        // read again.
        const SuppressMessageBoxC silence(true, GUI::MessageDialogC::MR_NONE, false);
        request.result = ActOnJob(request);
        constexpr unsigned short JOBS_CHANGED = 1;
        // Sent after every action that may change something, even if it failed. A query changes
        // nothing and causes no reading.
        if (request.action != RequestT::ACTION_QUERY)
            JobManagementControllerC::GetJobManagementSubject()->Notify(JOBS_CHANGED);
        return;
    }
    case RequestT::COORDINATE_SYSTEM:
        return AnswerFor<TrfSetC>(request);
    case RequestT::TRANSFORMATION:
        return AnswerFor<ODM::DbTransformationC>(request);
    case RequestT::PROJECTION:
        return AnswerFor<ODM::DbProjectionC>(request);
    case RequestT::ELLIPSOID:
        return AnswerFor<ODM::DbEllipsoidC>(request);
    case RequestT::GEOID_MODEL:
        return AnswerFor<ODM::DbGeoidModelC>(request);
    case RequestT::CSCS_MODEL:
        return AnswerFor<ODM::DbCSCSModelC>(request);
    default:
        request.result = RC_NA;
    }
}

}  // namespace FWK

/*
 * Copies coordinate systems and their parts from one database to another, where either can be a
 * job or the database of coordinate systems. The public methods open the databases on demand,
 * choose the records by name and copy each one in a write transaction. A system goes through
 * copySet, which writes the system first and then lets copy bring over its parts and links them.
 * In a job the parts replace those that are there; elsewhere they are put beside others of the
 * same name. The system as it was before overwriting is kept in m_oFormer, because parts that it
 * alone used can be written over.
 */
#include "Jobs/FWK_Transfer.h"

#include "Jobs/FWK_DefaultSystem.h"
#include "NumberedName.h"

#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_TransactionManager.h"

#include "CPI_Results.h"
#include "GUI_Desktop.h"
#include "Tokens/Jobs.h"

#include <type_traits>

namespace FWK {

namespace {

using namespace CPI::RCE;

constexpr unsigned long SECONDS_SHOWN = 10;
constexpr unsigned long YES = GUI::MessageDialogC::MR_YES;

constexpr unsigned char PREDEFINED = ODM::CS_PREDEFINED;
constexpr unsigned char RECEIVED = 2;

/** What differs between the kinds of records: their question, the bit that marks copies, and which existing
 * ones are replaced without a question. */
template <class Record>
struct KindC;

template <>
struct KindC<ODM::DbEllipsoidC> {
    static constexpr unsigned short QUESTION = REPLACE_ELLIPSOID_TOK;
    static constexpr unsigned char MARK = PREDEFINED;
    // Both records must have the bit. A predefined source alone does not replace a record that
    // lacks it.
    static bool isReplaced(unsigned source, unsigned existing) { return source & existing & PREDEFINED; }
};

template <>
struct KindC<ODM::DbProjectionC> {
    static constexpr unsigned short QUESTION = REPLACE_PROJECTION_TOK;
    static constexpr unsigned char MARK = PREDEFINED;
    static bool isReplaced(unsigned source, unsigned existing)
    {
        // A projection with the received bit is replaced whatever the source is, as it came from a
        // transfer itself.
        return (source & existing & PREDEFINED) || (existing & RECEIVED);
    }
};

template <>
struct KindC<ODM::DbTransformationC> {
    static constexpr unsigned short QUESTION = REPLACE_TRANSFORMATION_TOK;
    static constexpr unsigned char MARK = RECEIVED;
    static bool isReplaced(unsigned, unsigned existing) { return existing & PREDEFINED; }
};

/** The status of models means nothing to a transfer: an existing model keeps its own. */
struct ModelKindC {
    static constexpr unsigned char MARK = 0;
    static bool isReplaced(unsigned, unsigned) { return false; }
};

template <>
struct KindC<ODM::DbGeoidModelC> : ModelKindC {
    static constexpr unsigned short QUESTION = REPLACE_GEOID_MODEL_TOK;
};

template <>
struct KindC<ODM::DbCSCSModelC> : ModelKindC {
    static constexpr unsigned short QUESTION = REPLACE_CSCS_MODEL_TOK;
};

/** The default systems are the same everywhere. */
bool IsBuiltIn(const ODM::DbTransformationSetC& system)
{
    return system.GetName() == SYSTEM_WGS84 || system.GetName() == SYSTEM_NONE;
}

bool MayReplace(unsigned short question, const StringC& name)
{
    const MsgInfoC text(StringC().Format(StringC(0, question), name));
    return ShowMessageBox(MsgInfoC::eMsgTypeQuestion, MSG_OTHER, text) == YES;
}

bool Open(ODM::DbDatabaseC* database, int access, bool& opened)
{
    if (!database)
        return false;
    // A database that is open already is used as it is. As opened stays false, the destructor
    // leaves it open for whoever opened it.
    if (database->GetAccessStatus() != ODM::DbDatabaseC::AS_Closed)
        return true;
    if (!database->GetDBName())
        return false;
    database->Open(std::string(database->GetDBName()), access);
    opened = true;
    return true;
}

/** Whether this is a job: any database but that of coordinate systems. */
bool IsJob(const ODM::DbDatabaseC& database)
{
    return std::string(database.GetDBName()) != ODM::DbConnectionC::GetGlobalTrafoSetName();
}

/** Of two results the one that says more against the transfer. */
long Worse(long first, long second)
{
    // A result other than these three, such as RC_FATAL, ranks highest. RC_ABORT followed by RC_OK
    // therefore stays RC_ABORT, and RC_FATAL after it takes over.
    const auto rank = [](long result) {
        return result == RC_OK ? 0 : result == RC_ABORT ? 1 : result == RC_NOTOK ? 2 : 3;
    };
    return rank(first) >= rank(second) ? first : second;
}

}  // namespace

void DeletePairs(const ODM::DbTransformationC& transformation)
{
    ODM::DbControlPointPairIteratorC place;
    for (transformation.GetControlPointPairSet()->SetupIterator(place); place.Not_done(); place.Advance())
        place.GetElement().DeleteObject();
}

void DeleteTransformation(ODM::DbTransformationRefC transformation)
{
    if (!transformation.IsInDB())
        return;
    // The pairs and parameters are still needed when the record is gone, so they are read from
    // this copy. Deleting the record first lets an error stop the work before its pairs are
    // touched.
    const ODM::DbTransformationC copy = *transformation;
    try {
        transformation.DeleteObject();
    } catch (const ODM::DbErrorC& error) {
        // Something else still refers to the transformation, so it stays complete, with its pairs
        // and parts.
        if (error.GetKind() == ODM::DbErrorC::EK_InUse)
            return;
        throw;
    }
    DeletePairs(copy);
    const auto* parameters = copy.GetTransformationParameters();
    // A hybrid consists of two further transformations. They come last, when the hybrid no longer
    // refers to them, and each is kept if it is in use elsewhere.
    if (const auto* hybrid = dynamic_cast<const ODM::DbHybrid3dTrfParamC*>(parameters)) {
        DeleteTransformation(hybrid->GetLocationTransformation());
        DeleteTransformation(hybrid->GetHeightTransformation());
    }
}

TransferC::TransferC(ODM::DbDatabaseC* source, ODM::DbDatabaseC* target, bool mark)
    : m_poSource(source), m_poTarget(target), m_bMark(mark)
{
}

TransferC::~TransferC()
{
    if (m_bSourceOpened)
        m_poSource->Close();
    if (m_bTargetOpened)
        m_poTarget->Close();
}

bool TransferC::TransferEllipsoid(bool overwrite, bool ask, const ODM::DbEllipsoidC* record)
{
    return transfer({overwrite, ask}, record);
}

bool TransferC::TransferProjection(bool overwrite, bool ask, const ODM::DbProjectionC* record)
{
    return transfer({overwrite, ask}, record);
}

bool TransferC::TransferTransformation(bool overwrite, bool ask, const ODM::DbTransformationC* record)
{
    return transfer({overwrite, ask}, record);
}

bool TransferC::TransferGeoidModel(bool overwrite, bool ask, const ODM::DbGeoidModelC* record)
{
    return transfer({overwrite, ask}, record);
}

bool TransferC::TransferCSCSModel(bool overwrite, bool ask, const ODM::DbCSCSModelC* record)
{
    return transfer({overwrite, ask}, record);
}

bool TransferC::TransferTransformationSet(bool overwrite, bool ask, const ODM::DbTransformationSetC* record)
{
    return transfer({overwrite, ask}, record);
}

long TransferC::TransferTransformationSet(const StringC& kindName, StringC& name, const StringC& deviceName,
                                          short mode, bool overwrite, bool ask, bool,
                                          const ODM::DbTransformationSetC* record)
{
    const auto question = [&](const StringC& existing) {
        return ShowMessage(MsgDefC(MSG_REPLACE, 0, kindName, existing, deviceName, kindName)) == YES;
    };
    if (!open())
        return RC_FATAL;
    const auto systems = chosen(record);
    // A requested system that the source lacks is a failure, but a source without systems is not.
    long result = record && systems.empty() ? RC_FATAL : RC_OK;
    for (const auto& system : systems) {
        name = system->GetName();
        // Each system has its own transaction, so those already copied stay when a later one
        // fails.
        TransactionManagerC transaction;
        try {
            transaction.Begin(true, false);
            const OutcomeT outcome = copySet(*system, {overwrite, ask}, question);
            const bool hasModel = system->GetGeoidModel().Ptr() || system->GetCSCSModel().Ptr();
            transaction.Commit();
            if (outcome == OutcomeT::Copied && hasModel)
                ShowMessage(MsgDefC(MSG_MODEL_FILE_NOT_COPIED, 0, name));
            // A system that is kept or refused does not stop the loop: the others are still
            // copied, and the worst result is returned.
            result = Worse(result, outcome == OutcomeT::KeptByUser ? RC_ABORT
                                   : outcome == OutcomeT::Refused  ? RC_FATAL
                                                                   : RC_OK);
        } catch (const ODM::DbErrorC& error) {
            transaction.Abort();
            // A full device gets its own message and RC_NOTOK. Any other database error is
            // RC_FATAL, and both end the transfer at this system.
            if (error.GetKind() != ODM::DbErrorC::EK_DeviceFull) {
                TransactionManagerC::HandleErrorTransaction(error, 0, true);
                return RC_FATAL;
            }
            ShowMessage(mode == 1 ? MsgDefC(MSG_NO_SPACE_SET, 0, deviceName, kindName)
                                  : MsgDefC(MSG_NO_SPACE_SETS, 0, deviceName, kindName, kindName));
            return RC_NOTOK;
        }
    }
    return result;
}

bool TransferC::open()
{
    try {
        // The target is not opened when the source cannot be. A source opened before a failure is
        // closed by the destructor.
        return Open(m_poSource, ODM::DbDatabaseC::AS_Read, m_bSourceOpened) &&
               Open(m_poTarget, ODM::DbDatabaseC::AS_Write, m_bTargetOpened);
    } catch (const ODM::DbErrorC& error) {
        TransactionManagerC::HandleErrorTransaction(error, 0, true);
        return false;
    }
}

bool TransferC::isJob() const { return IsJob(*m_poTarget); }

// True for a system that leaves a job for the database of coordinate systems, not for a copy from
// job to job.
bool TransferC::isFromJob() const { return IsJob(*m_poSource) && !isJob(); }

template <class Record>
std::vector<ODM::RefC<Record>> TransferC::chosen(const Record* probe) const
{
    if (!probe)
        return AllRecordsByName<Record>(m_poSource);
    // The given record serves as a probe for its name; what is copied is the record of that name
    // in the source.
    const auto record = FindRecordByName<Record>(m_poSource, probe->GetName());
    return record.IsInDB() ? std::vector{record} : std::vector<ODM::RefC<Record>>();
}

template <class Record>
bool TransferC::transfer(const ChoiceT& choice, const Record* probe)
{
    if (!open())
        return false;
    const auto records = chosen(probe);
    // A missing requested record gives false, an empty source true. The first record that fails
    // ends the transfer, and those before it stay copied.
    return !(probe && records.empty()) && std::ranges::all_of(records, [&](const auto& record) {
        StringC renamed;
        const bool done = TransactionManagerC::Write([&] {
            if constexpr (std::is_same_v<Record, ODM::DbTransformationSetC>) {
                // This has to precede copySet, which looks for the target by name. It then finds
                // either no system or one with the same values, and the former holder of the name
                // is not overwritten. In one transaction, an error also takes the renaming back.
                if (isFromJob() && choice.overwrite)
                    renamed = giveNameTo(*record);
                // The outcome is not passed on: a system that was kept or refused also counts as
                // done, since Write fails on database errors.
                copySet(*record, choice,
                        [](const StringC& name) { return MayReplace(REPLACE_SYSTEM_TOK, name); });
            } else {
                copy(record, choice);
            }
        });
        if (done && !renamed.IsEmpty())
            GUI::DesktopC::Instance()->MessageShow(
                StringC().Format(StringC(0, SYSTEM_RENAMED_TOK), record->GetName(), renamed), SECONDS_SHOWN);
        return done;
    });
}

StringC TransferC::giveNameTo(const ODM::DbTransformationSetC& system)
{
    using SystemC = ODM::DbTransformationSetC;
    const StringC& name = system.GetName();
    const auto former = FindRecordByName<SystemC>(m_poTarget, name);
    if (IsBuiltIn(system) || (former.IsInDB() && HasSameValues(*former, system)))
        return {};
    const auto holder = FindUnderOtherNumber(m_poTarget, system);
    // Taken before either system is renamed. If "A" has other values and "A(1)" has those of the
    // source, the two swap names. Without such an "A(1)", the former "A" gets the next free number
    // and the name is free for the copy.
    const StringC other = holder.IsInDB() ? holder->GetName() : FreeNumber(m_poTarget, name);
    if (former.IsInDB())
        former->SetName(other);
    if (holder.IsInDB())
        holder->SetName(name);
    // Empty when no system had to give up its name, so that the user is told nothing.
    return former.IsInDB() ? other : StringC();
}

template <class Record>
ODM::RefC<Record> TransferC::copyBeside(const Record& source, const ChoiceT& choice)
{
    // Tries the name itself, then "(1)", "(2)" and so on, until a record has the same values, can
    // be written over or does not exist. If "X" has other values and is in use, and "X(1)" is
    // missing, the copy becomes "X(1)".
    for (int number = 0;; ++number) {
        const StringC name = Numbered(source.GetName(), number);
        ODM::RefC<Record> target = FindRecordByName<Record>(m_poTarget, name);
        // An equal record is shared as it is, without a mark or new details.
        if (target.IsInDB() && HasSameValues(*target, source))
            return target;
        if (target.IsInDB() && !isLeftBehind(target))
            continue;
        if (target.IsInDB())
            *target = source;
        else
            target = CreateRecord(m_poTarget, source);
        // The values came with the name of the source, so the numbered name has to be set after
        // them.
        target->SetName(name);
        if (m_bMark)
            target->ModifyStatus(KindC<Record>::MARK, 0);
        if constexpr (std::is_same_v<Record, ODM::DbTransformationC>)
            copyDetails(source, *target, choice);
        return target;
    }
}

bool TransferC::isLeftBehind(const ODM::DbRefAnyC& part) const
{
    // The part belonged to the system as it was before overwriting, and no other system uses it.
    // The system of that name is left out of the search, as it is just being rewritten and may
    // still refer to the part.
    return ConsistsOf(m_oFormer, part) &&
           std::ranges::none_of(
               AllRecordsByName<ODM::DbTransformationSetC>(m_poTarget), [&](const auto& system) {
                   return system->GetName() != m_oFormer.GetName() && ConsistsOf(*system, part);
               });
}

template <class Record>
ODM::RefC<Record> TransferC::existing(const Record& source) const
{
    // A job has one system, so it has one record of each kind, but it can have several transformations.
    const bool one = isJob() && !std::is_same_v<Record, ODM::DbTransformationC>;
    return one ? FirstRecordByName<Record>(m_poTarget)
               : FindRecordByName<Record>(m_poTarget, source.GetName());
}

template <class Record>
ODM::RefC<Record> TransferC::copy(const ODM::RefC<Record>& source, const ChoiceT& choice)
{
    using Kind = KindC<Record>;
    // A system need not have every part. The empty reference returned here clears the link in the
    // target.
    if (!source.Ptr())
        return {};
    if (isFromJob() || choice.beside)
        return copyBeside(*source, choice);
    ODM::RefC<Record> target = existing(*source);
    if (!target.IsInDB()) {
        target = CreateRecord(m_poTarget, *source);
    } else {
        const unsigned char status = target->GetStatus();
        // The rule of the kind comes before the question, and with ask set the answer counts
        // instead of overwrite. A record that is not replaced is still returned, so the system
        // gets linked to it.
        const bool replace = Kind::isReplaced(source->GetStatus(), status) ||
                             (choice.ask ? MayReplace(Kind::QUESTION, target->GetName()) : choice.overwrite);
        if (!replace)
            return target;
        *target = *source;
        // The assignment has brought the status of the source. Setting the old bits and clearing
        // all others restores it: for a status of 5, bits 5 are set and bits 250 cleared.
        if (!Kind::MARK)
            target->ModifyStatus(status, static_cast<unsigned char>(~status));
        SetChangedNow(*target);
    }
    if (m_bMark)
        target->ModifyStatus(Kind::MARK, 0);
    if constexpr (std::is_same_v<Record, ODM::DbTransformationC>)
        copyDetails(*source, *target, choice);
    return target;
}

void TransferC::copyDetails(const ODM::DbTransformationC& source, ODM::DbTransformationC& target,
                            const ChoiceT& choice)
{
    const auto* parameters = source.GetTransformationParameters();
    if (const auto* hybrid = dynamic_cast<const ODM::DbHybrid3dTrfParamC*>(parameters)) {
        // The copied parameters still refer to transformations of the source. Both are copied
        // through copy, under the same choice, and the references are replaced before the target
        // gets the parameters.
        ODM::DbHybrid3dTrfParamC copied = *hybrid;
        copied.SetLocationTransformation(copy(hybrid->GetLocationTransformation(), choice));
        copied.SetHeightTransformation(copy(hybrid->GetHeightTransformation(), choice));
        target.SetTransformationParameters(copied);
    }
    // An overwritten transformation still has its former pairs, which would otherwise mix with the
    // new ones.
    DeletePairs(target);
    ODM::DbControlPointPairIteratorC place;
    for (source.GetControlPointPairSet()->SetupIterator(place); place.Not_done(); place.Advance()) {
        auto* pair = ODM::DbControlPointPairC::CreateControlPointPair(m_poTarget, *place.GetElement());
        pair->SetTransformation(&target);
    }
}

TransferC::OutcomeT TransferC::copySet(const ODM::DbTransformationSetC& source, ChoiceT choice,
                                       const QuestionT& question)
{
    // In a job this is its one system, whatever its name, so a system of another name replaces it
    // too.
    ODM::DbTransformationSetRefC target = existing(source);
    // One transfer can copy several systems. Parts of the previous one must not count as left
    // behind by this one.
    m_oFormer = {};
    if (target.IsInDB()) {
        if (!isJob() && (IsBuiltIn(source) || (isFromJob() && HasSameValues(*target, source))))
            return OutcomeT::Kept;
        if (choice.ask && !question(target->GetName()))
            return OutcomeT::KeptByUser;
        // A yes to the question counts as permission to overwrite. The choice is a copy, so the
        // next system starts with the caller's settings again.
        choice.overwrite = choice.overwrite || choice.ask;
        if (!choice.overwrite)
            return OutcomeT::Refused;
        // Saved before the assignment, which drops the references to the former parts.
        m_oFormer = *target;
        *target = source;
        SetChangedNow(*target);
        // The system has to be overwritten by now, as DeleteTransformation keeps what is still in
        // use. This also clears the names before the new transformations are copied.
        if (isJob()) {
            DeleteTransformation(m_oFormer.GetDatumTransformation());
            DeleteTransformation(m_oFormer.GetProjectedTransformation());
            DeleteTransformation(m_oFormer.GetLocalTransformation());
        }
    } else {
        target = CreateRecord(m_poTarget, source);
    }
    // Outside a job other systems may share a part of the same name, so it is not replaced under
    // them.
    choice.beside = !isJob();
    if (m_bMark)
        target->ModifyStatus(PREDEFINED, 0);
    const auto ellipsoid = copy(source.GetReferenceEllipsoid(), choice);
    // A system of this kind refers to the WGS84 ellipsoid of the target, whatever the source
    // refers to. The ellipsoid of the source is copied all the same.
    const bool wgs84 = source.GetKind() == ODM::DbTransformationSetC::TSK_OneStep;
    target->SetReferenceEllipsoid(wgs84 ? Wgs84Ellipsoid(m_poTarget) : ellipsoid);
    // Until these calls the target has the references taken over from the source; each is
    // exchanged for the record in its own database.
    target->SetProjection(copy(source.GetProjection(), choice));
    target->SetDatumTransformation(copy(source.GetDatumTransformation(), choice));
    target->SetProjectedTransformation(copy(source.GetProjectedTransformation(), choice));
    target->SetLocalTransformation(copy(source.GetLocalTransformation(), choice));
    target->SetGeoidModel(copy(source.GetGeoidModel(), choice));
    target->SetCSCSModel(copy(source.GetCSCSModel(), choice));
    return OutcomeT::Copied;
}

}  // namespace FWK

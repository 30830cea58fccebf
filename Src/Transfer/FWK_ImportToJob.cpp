/*
 * Writes the points that a reader takes from a data file into a job, and counts those written and
 * those left out. ImportDataFileToJob opens the file, lets process run the import and collects the
 * counts and the explanation. WriteNext handles one record: it settles the names, and Add asks the
 * user about conflicts before it changes the job. Flags and names gathered on the way are what
 * GetReason reads, so it has to be called after process. Features on points that were replaced are
 * noted during the import and moved together in Complete.
 */
#include "Transfer/FWK_ImportToJob.h"

#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_CompletedPosition.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobComboBox.h"
#include "Jobs/FWK_SystemOfJob.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Points/FWK_AverageHelper.h"
#include "Points/FeaturesOnPoints.h"
#include "Points/WayBetween.h"

#include "CVT_Converter.h"
#include "GUI_Desktop.h"
#include "GUI_Edit.h"
#include "Tokens/Transfer.h"
#include "UTL_Log.h"

namespace FWK::ImportToJobFun {

using ODM::DbCodeAttributeDescriptorC;
using ODM::DbCodeDescriptorC;
using SDI::PositionC;

namespace {

// Numbers and texts, in the order of the questions
constexpr std::pair<unsigned long, unsigned short> QUESTIONS_ASKED[] = {
    {MSG_IMPORTED_POINT_EXISTS, POINT_IS_MEASURED_TOK},
    {MSG_IMPORTED_POINT_EXISTS, POINT_IS_ELSEWHERE_TOK},
    {MSG_IMPORTED_POINT_EXISTS, MEASURED_ELSEWHERE_TOK},
    {MSG_IMPORTED_CONTROL_EXISTS, POINT_EXISTS_TOK},
    {MSG_IMPORTED_CONTROL_EXISTS, CONTROL_IS_ELSEWHERE_TOK},
    {MSG_POINT_HAS_OTHER_CODE, POINT_HAS_OTHER_CODE_TOK},
    {MSG_DELETE, POINT_IN_DEGREES_TOK}};

// Gives the short name of a class for the questions. Control points get none, and MayAdd relies on
// this: a class without a name does not count there as another class in the way.
const char* NameOf(PositionC::CoordinateClassEnumT coordinateClass)
{
    switch (coordinateClass) {
    case PositionC::CLASS_ADJUSTED:
        return "ADJ";
    case PositionC::CLASS_REFERENCE:
        return "REF";
    case PositionC::CLASS_AVERAGED:
        return "AVG";
    case PositionC::CLASS_MEASURED:
        return "MEAS";
    case PositionC::CLASS_NAVIGATED:
        return "NAV";
    case PositionC::CLASS_ESTIMATED:
        return "EST";
    default:
        return nullptr;
    }
}

bool HasCode(const StringC& code, const ODM::DbDatabaseC* job)
{
    return !DBCommonFunctionsC::GetCode(code, DbCodeDescriptorC::IUK_PointCode, false, job, false).IsNull();
}

/** Jobs that come from a PC may have longer ids and codes than this instrument makes. When the job has the
 * whole name that stands in the file, the point gets it uncut. */
void TakeNamesOfJob(ImportedPointT& point, const ODM::DbDatabaseC* job)
{
    // The two differ after the reader has cut the name. With the whole name put back they are
    // equal again, so the name does not count as shortened in GetReason.
    if (point.pointId != point.wholeId && !PointsOfIdC(point.wholeId, job).GetName().IsNull())
        point.pointId = point.wholeId;
    if (point.code != point.wholeCode && HasCode(point.wholeCode, job))
        point.code = point.wholeCode;
}

}  // namespace

ImportDataFromFileToJobC::ImportDataFromFileToJobC(const StringC& databaseName,
                                                   AppSystemInfoC::eDevicesT device)
    : m_poDatabase(m_oJob.Open(databaseName.ToNarrow().c_str(), device, ODM::DbJobC::JK_Job))
{
}

ImportDataFromFileToJobC::ResultT ImportDataFromFileToJobC::process(DataFileReaderBaseC& reader,
                                                                    unsigned long& imported,
                                                                    unsigned long& skipped)
{
    imported = 0;
    skipped = 0;
    // Without an open job nothing is read, and both counts stay 0.
    if (!m_poDatabase)
        return RES_Failed;
    m_poReader = &reader;
    // The coordinate system of the job, in which points are completed and compared, and backsights found.
    const SystemOfJobC system(m_poDatabase);
    const PointsWritingC::ResultT result = Run(m_poDatabase);
    imported = GetWritten();
    skipped = GetLeft();
    // Points were written on a GNSS instrument, but the active coordinate system has no
    // projection. GetReason tells the user.
    m_bIsOffMap = imported && IsGnss() && !CVT::ActiveCoordSysC().GetProjection();
    if (result == WR_Cancelled)
        return RES_Cancelled;
    // A file that broke off counts as failed even when the run came to its end. The counts are
    // filled in all the same, since points written before that stay in the job.
    return result == WR_Done && !reader.IsBroken() ? RES_Done : RES_Failed;
}

// Handles one record and answers how much of the file has been read, or nothing at its end. A
// record is counted once, as written in Add or as left here.
std::optional<double> ImportDataFromFileToJobC::WriteNext()
{
    std::optional<ImportedPointT> point = m_poReader->getNextPoint();
    if (!point)
        return std::nullopt;
    // The reader returns in the middle of a very long line so that the user can cancel. Until the
    // end of that line there is progress to report but no point to count.
    if (m_poReader->IsWithinRecord())
        return m_poReader->GetPartRead();
    TakeNamesOfJob(*point, m_poDatabase);
    // Both flags are set before the point can be refused. So GetReason can tell a file in which no
    // line fits the settings from one whose points were left out for other reasons.
    m_bHasPoints |= point->IsUsable();
    m_bNeedsDecimalPoint |= point->NeedsDecimalPoint();
    // The order matters: an unusable point must not claim a name in IsOwn, and Add must not see a
    // point whose cut id belongs to another.
    if (!point->IsUsable() || !IsOwn(point->pointId, point->wholeId, m_oIdsOfFile) || !Add(*point))
        CountLeft();
    return m_poReader->GetPartRead();
}

// Makes sure that two long names do not end up as one after cutting. The first whole name claims
// the cut one. If names were cut to four letters, WALL1 would claim WALL: a further WALL1 is
// accepted, but WALL2 is refused, since try_emplace leaves the first entry in place.
bool ImportDataFromFileToJobC::IsOwn(const StringC& name, const StringC& whole, NamesT& names)
{
    constexpr std::hash<std::wstring> hash;
    const size_t own = hash(whole.Str());
    if (names.wholes.try_emplace(hash(name.Str()), own).first->second == own)
        return true;
    // Ids and codes have a NamesT each, and each reports its first clash alone, so the message
    // names two at most.
    if (!std::exchange(names.isToldOf, true))
        m_sAmbiguous += (m_sAmbiguous.IsEmpty() ? L"" : L", ") + whole;
    return false;
}

StringC ImportDataFromFileToJobC::GetReason() const
{
    StringC reason;
    // One cause is told, the first that applies, so the order of these branches is their priority.
    if (!m_sAmbiguous.IsEmpty())
        reason = StringC().Format(StringC(0, IMPORTED_AMBIGUOUS_TOK), m_sAmbiguous);
    else if (m_bNeedsProjection)
        reason = StringC(0, HEIGHTS_NEED_PROJECTION_TOK);
    else if (m_bIsOffMap)
        reason = StringC(0, NOT_ON_MAP_YET_TOK);
    else if (GetLeft() && !m_bHasPoints)
        reason = StringC(0, m_bNeedsDecimalPoint ? NEEDS_DECIMAL_POINT_TOK : NO_LINE_FITS_TOK);
    // Key and value are the hashes of the cut and the whole name, so they differ for a name that
    // was shortened. This counts different names, not points: ten points with the same long code
    // add 1.
    const auto shortened = [](const NamesT& names) {
        return std::ranges::count_if(names.wholes,
                                     [](const auto& name) { return name.first != name.second; });
    };
    const auto count = GetWritten() ? shortened(m_oIdsOfFile) + shortened(m_oCodesOfFile) : 0;
    if (!count)
        return reason;
    const StringC told = StringC().Format(StringC(0, NAMES_SHORTENED_TOK), int(count));
    return reason.IsEmpty() ? told : told + L" " + reason;
}

void ImportDataFromFileToJobC::Complete()
{
    // The list is emptied before the features move, so a second call finds nothing to do.
    if (const auto moved = std::exchange(m_oMoved, {}); !moved.empty())
        MoveFeatures(moved, m_poDatabase);
}

// Decides whether the new position may go in under an id that the job may already have. The user
// is asked when it would replace or cover something at odds with it. An estimated position without
// a control point in its way is settled first; the rest of the method deals with the other cases.
bool ImportDataFromFileToJobC::MayAdd(const StringC& pointId, const PointsOfIdC& present,
                                      const PositionC& position, const ODM::DbTechnicalPointRefC& shown)
{
    const auto own = position.GetCoordinateClass();
    // What was measured stays on top of an estimated place. But another object may have the same id.
    if (own == PositionC::CLASS_ESTIMATED && present.Get(PositionC::CLASS_CONTROL).IsNull()) {
        const auto estimated = present.Get(own);
        // An estimated point would be overwritten, so it is the one to compare with. Without one,
        // the comparison is with the point that the job shows.
        const auto& former = estimated.IsNull() ? shown : estimated;
        if (former.IsNull() || WayBetween(position, former->GetPosition()).IsEmpty())
            return true;
        return estimated.IsNull() ? Ask(Q_OTHER_OBJECT, pointId) : Ask(Q_ELSEWHERE, pointId, NameOf(own));
    }
    // Finds the class with the lowest enum value among the points of other classes. When there is
    // none, CLASS_NONE remains and otherClass is null.
    auto other = PositionC::CLASS_NONE;
    for (const auto& point : present.GetAll())
        if (point->GetCoordinateClass() != own && NameOf(point->GetCoordinateClass()))
            other = std::min(other, point->GetCoordinateClass());
    const char* const otherClass = NameOf(other);
    const auto control = present.Get(PositionC::CLASS_CONTROL);
    const bool hasControlPoint = !control.IsNull();
    // Evaluated when a question is due, since it merely chooses between two texts. Without a shown
    // point there is nothing that could lie elsewhere.
    const auto isOnePlace = [&] {
        return shown.IsNull() || AverageHelperC::IsOnePlace(position, shown->GetPosition(), m_poDatabase);
    };
    // A user who keeps all measured points keeps them also when the new point lies elsewhere, or when there
    // is a control point, too.
    if (otherClass && m_aoForAll[Q_MEASURED] == false)
        return false;
    if (otherClass && !hasControlPoint)
        return Ask(isOnePlace() ? Q_MEASURED : Q_ELSEWHERE, pointId, otherClass);
    // A control point with the same system and exactly the same coordinates loses nothing when it
    // is written again, so there is no question about it.
    const bool isSame = hasControlPoint && control->GetPosition().GetCRS() == position.GetCRS() &&
                        control->GetPosition().GetCoords() == position.GetCoords();
    if (!hasControlPoint || isSame)
        return true;
    // A question that has no answer for all yet does not equal false. After a "no" for all,
    // control points are kept also where the new point lies elsewhere, without the other question.
    if (m_aoForAll[Q_CONTROL_POINT] == false)
        return false;
    return Ask(isOnePlace() ? Q_CONTROL_POINT : Q_CONTROL_ELSEWHERE, pointId);
}

// Decides about the code alone: the point is written even when this answers false.
bool ImportDataFromFileToJobC::TakesCode(const ImportedPointT& point, const PointsOfIdC& present)
{
    // Empty codes must not reach IsOwn, where they would claim a name.
    if (point.code.IsEmpty() || !IsOwn(point.code, point.wholeCode, m_oCodesOfFile))
        return false;
    if (present.GetName().IsNull())
        return true;
    const ODM::DbCodeInstanceRefC code = CodeOf(present.GetName());
    const ODM::DbCodeDescriptorRefC old = code.Ptr() ? code->GetDescriptor() : ODM::DbCodeDescriptorRefC();
    // When the point already has this code, the answer is false, so that AddCode does not replace
    // it and its attribute values survive. A different code is replaced after the user agrees.
    return code.IsNull() ||
           ((old.IsNull() || old->GetCodeId() != point.code) && Ask(Q_OTHER_CODE, point.code, point.pointId));
}

// All questions come before the first change to the job, so a refused or cancelled point leaves
// nothing half written.
bool ImportDataFromFileToJobC::Add(const ImportedPointT& point)
{
    if (point.mayBeDegrees && !Ask(Q_DEGREES, point.pointId))
        return false;
    const PointsOfIdC present(point.pointId, m_poDatabase);
    const auto shown = present.GetAll().empty() ? ODM::DbTechnicalPointRefC()
                                                : DBCommonFunctionsC::GetMain(point.pointId, m_poDatabase);
    PositionC position = m_poReader->PositionOf(point);
    if (shown.Ptr()) {
        position = CompletedPosition(position, shown->GetPosition());
        // Such a point is left out without a question. The flag lets GetReason explain that
        // heights need a projection.
        if (HidesPlace(position, shown->GetPosition())) {
            m_bNeedsProjection = true;
            return false;
        }
    }
    if (!MayAdd(point.pointId, present, position, shown))
        return false;
    const bool takesCode = TakesCode(point, present);
    // TakesCode also answers false when the user cancels its question. Without this check the
    // point would still be written, just without its code.
    if (IsCancelled())
        return false;

    // The abstract point carries the id and the code, the technical points carry the positions. A
    // new id needs both.
    ODM::DbAbstractPointRefC name = present.GetName();
    if (name.IsNull()) {
        ODM::DbAbstractPointC named;
        named.SetPointId(point.pointId);
        name = ODM::DbAbstractPointC::CreateAbstractPoint(m_poDatabase, named);
    }
    const bool isControl = position.GetCoordinateClass() == PositionC::CLASS_CONTROL;
    // An existing control point is overwritten, or else an estimated one; points of other classes
    // stay as they are. An estimated point thus becomes a control point when the import makes
    // control points, instead of getting a second one beside it.
    ODM::DbTechnicalPointRefC written = present.Get(PositionC::CLASS_CONTROL);
    if (written.IsNull())
        written = present.Get(PositionC::CLASS_ESTIMATED);
    if (written.IsNull()) {
        written = ODM::DbTechnicalPointC::CreateTechnicalPoint(m_poDatabase);
        written->SetAbstractPoint(name);
    }
    written->SetPosition(position);
    written->SetTimeStamp(GUI::EditTimeCtrlC::GetActualTime());
    if (takesCode)
        AddCode(point.code, name);
    // Lists show the control point, whatever else the id has: lines and areas change over to it. From one
    // that has become estimated they change over to what was measured.
    if (!present.GetAll().empty()) {
        // The main point is looked up again because the write may have changed it; the one found
        // earlier dates from before.
        const auto now = isControl ? written : DBCommonFunctionsC::GetMain(point.pointId, m_poDatabase);
        for (const auto& other : present.GetAll())
            Succeed(m_oMoved, other.GetUniqueId(), now);
    }
    // Looks at the height in the file, not at the completed position, which may have taken its
    // height from the job.
    m_bHasHeights |= point.height.has_value();
    CountWritten(written);
    return true;
}

// Replaces the code of the point. The old instance goes first, so that the point does not have
// two.
void ImportDataFromFileToJobC::AddCode(const StringC& codeId, const ODM::DbAbstractPointRefC& name)
{
    DeleteCode(CodeOf(name));
    const CodeT& code = CodeFor(codeId);
    ODM::DbCodeInstanceC* const instance = code.descriptor->CreateCodeInstance();
    instance->SetOwner(name, ODM::DbCodeInstanceC::COT_AbstractPoint);
    for (const auto& attribute : code.attributes) {
        constexpr unsigned HAS_DEFAULT =
            DbCodeAttributeDescriptorC::CAS_Default | DbCodeAttributeDescriptorC::CAS_Fixed;
        auto* const value = attribute->CreateAttributeInstance();
        value->SetCodeInstance(instance);
        // A default or fixed attribute gets its default. A mandatory one without a default gets an
        // empty value of its type.
        value->SetAttributeValue(attribute->GetCodeAttrDescrStatus() & HAS_DEFAULT
                                     ? attribute->GetDefault()
                                     : AttributeValue({}, attribute->GetValueType()));
    }
}

// Finds the code in the job or makes it, and remembers it with its attributes, so that a file with
// the same code on many points searches once.
const ImportDataFromFileToJobC::CodeT& ImportDataFromFileToJobC::CodeFor(const StringC& codeId)
{
    CodeT& code = m_oCodes[codeId];
    if (code.descriptor.IsInDB())
        return code;
    code.descriptor =
        DBCommonFunctionsC::GetCode(codeId, DbCodeDescriptorC::IUK_PointCode, false, m_poDatabase, false);
    if (code.descriptor.IsNull()) {
        DbCodeDescriptorC* const made = DbCodeDescriptorC::CreateCodeDescriptor(m_poDatabase);
        made->SetCodeId(codeId);
        made->SetIntendedUse(DbCodeDescriptorC::IUK_PointCode);
        made->SetCodeGroup(GroupForNewCodes());
        made->ModifyStatus(DbCodeDescriptorC::ST_CameWithPoint, 0);
        code.descriptor = made;
    }
    constexpr unsigned WANTS_VALUE =
        DbCodeAttributeDescriptorC::CAS_Mandatory | DbCodeAttributeDescriptorC::CAS_Fixed;
    // Optional attributes are left out, so AddCode makes no instances for them.
    for (const auto& attribute : AttributesOf(*code.descriptor))
        if (attribute->GetCodeAttrDescrStatus() & WANTS_VALUE)
            code.attributes.push_back(attribute);
    return code;
}

/** New codes go into the only group of the job, or else into that of typed codes. */
ODM::DbCodeGroupRefC ImportDataFromFileToJobC::GroupForNewCodes()
{
    // The group is remembered: finding it takes longer with each code, and a file may have a code for every
    // point.
    if (m_oGroup.IsInDB())
        return m_oGroup;
    ODM::DbCodeGroupIteratorC group;
    const ODM::DbCodeGroupExtentC groups(m_poDatabase);
    groups.SetupIterator(group);
    // The iterator stands on the first group, which is the right one if there is no other. With no
    // group or several, the group of typed codes is used.
    return m_oGroup = groups.Cardinality() == 1 ? group.GetElement() : GroupOfTypedCodes(m_poDatabase);
}

// The question is the index into both QUESTIONS_ASKED and m_aoForAll, so the table must keep the
// order of QuestionT. The values have to match the placeholders of the text in number and order.
template <class... Values>
bool ImportDataFromFileToJobC::Ask(QuestionT question, const Values&... values)
{
    const auto& [number, text] = QUESTIONS_ASKED[question];
    return PointsWritingC::Ask(number, StringC().Format(StringC(0, text), values...), m_aoForAll[question]);
}

// Runs a whole import. Both pointers may be null when the caller does not need the answer. If the
// data file cannot be opened, the counts are 0 and neither target is touched.
ImportDataFromFileToJobC::ResultT ImportDataFileToJob(const ImportToJobModelC& model, unsigned long& imported,
                                                      unsigned long& skipped, StringC* reason,
                                                      bool* hasHeights)
{
    using ImportT = ImportDataFromFileToJobC;
    imported = 0;
    skipped = 0;
    const auto reader = DataFileReaderBaseC::Create(model);
    if (!reader->openDataFile(model.GetDataFilePath()))
        return ImportT::RES_Failed;
    ImportT::ResultT result = ImportT::RES_Failed;
    // Copied out of the import, which ends with the block below, because the job is activated
    // after that.
    ODM::DbDatabaseInfoC info;
    {
        ImportT import(model.GetDbFileName(), model.GetToJobDevice());
        result = import.process(*reader, imported, skipped);
        info = import.GetDatabaseInfo();
        if (reason)
            *reason = import.GetReason();
        // Points inside the header lines suggest that too many lines are set as header. With two
        // header lines but one title, the first point is passed over: the user is told the
        // setting, and the point is added to the skipped ones.
        if (reason && reader->GetPointsInHeader())
            *reason =
                StringC().Format(L"%s: %d.", StringC(0, HEADER_LINES_TOK), int(model.GetHeaderLineNr())) +
                (reason->IsEmpty() ? L"" : L" ") + *reason;
        skipped += reader->GetPointsInHeader();
        if (hasHeights)
            *hasHeights = import.HasHeights();
    }
    // A cancelled or failed import does not change which job is active, even if some points were
    // written.
    if (result == ImportT::RES_Done)
        UTL_CHECK(JobComboBoxC::ActivateMeasJob(&info, model.GetToJobDevice()));
    return result;
}

}  // namespace FWK::ImportToJobFun

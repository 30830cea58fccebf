#include "Transfer/FWK_ImportToJob.h"

#include "AskForAll.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobComboBox.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeValues.h"

#include "GUI_Desktop.h"
#include "GUI_Edit.h"
#include "Tokens/Transfer.h"
#include "UTL_Log.h"

namespace FWK::ImportToJobFun {

using ODM::DbCodeAttributeDescriptorC;
using ODM::DbCodeDescriptorC;

namespace {

/** So many records are written at a time: a power cut loses no more. */
constexpr int RECORDS_AT_ONCE = 51;

// Bits of coordinate classes
constexpr unsigned long CONTROL = 2;
struct ClassT {
    unsigned long bit;
    const char* name;
};
constexpr ClassT OTHER_CLASSES[] = {{4, "ADJ"},   {8, "REF"},  {16, "AVG"},
                                    {32, "MEAS"}, {64, "NAV"}, {128, "EST"}};

constexpr std::pair<unsigned long, unsigned short> QUESTIONS_ASKED[] = {
    {1074, POINT_IS_MEASURED_TOK}, {1075, POINT_EXISTS_TOK}, {1076, POINT_HAS_OTHER_CODE_TOK}};

/** The name of the class, other than that of control points, in which the job has the point; null if none. */
const char* OtherClassOf(const StringC& pointId, const ODM::DbDatabaseC* job)
{
    for (const ClassT& each : OTHER_CLASSES)
        if (DBCommonFunctionsC::CheckIfTechPointExists(pointId, each.bit, job, false))
            return each.name;
    return nullptr;
}

/** Values that the code wants without the user being asked. */
void AddAttributes(const DbCodeDescriptorC& code, ODM::DbCodeInstanceC* instance)
{
    for (const auto& attribute : AttributesOf(code)) {
        const unsigned status = attribute->GetCodeAttrDescrStatus();
        if (!(status & (DbCodeAttributeDescriptorC::CAS_Mandatory | DbCodeAttributeDescriptorC::CAS_Fixed)))
            continue;
        const bool hasDefault =
            status & (DbCodeAttributeDescriptorC::CAS_Default | DbCodeAttributeDescriptorC::CAS_Fixed);
        auto* value = attribute->CreateAttributeInstance();
        value->SetCodeInstance(instance);
        value->SetAttributeValue(hasDefault ? attribute->GetDefault()
                                            : AttributeValue({}, attribute->GetValueType()));
    }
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
    if (!m_poDatabase)
        return RES_Failed;
    bool isAtEnd = false;
    while (!isAtEnd && !m_bCancelled) {
        unsigned long written = 0;
        unsigned long left = 0;
        const bool isDone = TransactionManagerC::Write([&] {
            for (int i = 0; i < RECORDS_AT_ONCE && !m_bCancelled; ++i) {
                const std::optional<ImportedPointT> point = reader.getNextPoint();
                isAtEnd = !point;
                if (isAtEnd)
                    break;
                const bool isAdded = point->IsUsable() && AddPoint(*point, reader.PositionOf(*point));
                if (isAdded && !point->code.IsEmpty())
                    AddCode(*point);
                ++(isAdded ? written : left);
            }
        });
        if (!isDone)
            return RES_Failed;
        imported += written;
        skipped += left;
        for (const auto& point : std::exchange(m_voWritten, {}))
            DBCommonFunctionsC::CheckUnknownBacksightPoint(m_poDatabase, point, true);
    }
    return m_bCancelled ? RES_Cancelled : RES_Done;
}

bool ImportDataFromFileToJobC::AddPoint(const ImportedPointT& point, const SDI::PositionC& position)
{
    const StringC& id = point.pointId;
    const ODM::DbTechnicalPointRefC present =
        DBCommonFunctionsC::CheckIfTechPointExistsRef(id, CONTROL, m_poDatabase, false);
    const char* const otherClass = OtherClassOf(id, m_poDatabase);
    if (otherClass && present.IsNull() && !Ask(Q_MEASURED, id, otherClass))
        return false;
    // Who keeps all measured points keeps them here too.
    if (otherClass && !present.IsNull() && m_aoForAll[Q_MEASURED] == false)
        return false;
    if (!present.IsNull() && !Ask(Q_CONTROL_POINT, id))
        return false;

    ODM::DbTechnicalPointRefC written = present;
    if (written.IsNull()) {
        ODM::DbAbstractPointRefC name = DBCommonFunctionsC::GetAbstractPoint(id, m_poDatabase);
        if (name.IsNull()) {
            name = ODM::DbAbstractPointC::CreateAbstractPoint(m_poDatabase);
            name->SetPointId(id);
        }
        written = ODM::DbTechnicalPointC::CreateTechnicalPoint(m_poDatabase);
        written->SetAbstractPoint(name);
    }
    written->SetPosition(position);
    written->SetTimeStamp(GUI::EditTimeCtrlC::GetActualTime());
    m_voWritten.push_back(written);
    return true;
}

void ImportDataFromFileToJobC::AddCode(const ImportedPointT& point)
{
    const ODM::DbCodeDescriptorRefC code = CodeFor(point.code);
    const ODM::DbAbstractPointRefC name = DBCommonFunctionsC::GetAbstractPoint(point.pointId, m_poDatabase);
    if (const ODM::DbCodeInstanceRefC present = CodeOf(name); present.Ptr()) {
        const ODM::DbCodeDescriptorRefC old = present->GetDescriptor();
        if (!old.IsNull() && old->GetCodeId() == point.code)
            return;
        if (!Ask(Q_OTHER_CODE, point.code, point.pointId))
            return;
        DeleteCode(present);
    }
    ODM::DbCodeInstanceC* const instance = code->CreateCodeInstance();
    instance->SetOwner(name, ODM::DbCodeInstanceC::COT_AbstractPoint);
    AddAttributes(*code, instance);
}

ODM::DbCodeDescriptorRefC ImportDataFromFileToJobC::CodeFor(const StringC& codeId)
{
    const ODM::DbCodeDescriptorRefC present =
        DBCommonFunctionsC::GetCode(codeId, DbCodeDescriptorC::IUK_PointCode, false, m_poDatabase, false);
    if (!present.IsNull())
        return present;
    DbCodeDescriptorC* const code = DbCodeDescriptorC::CreateCodeDescriptor(m_poDatabase);
    code->SetCodeId(codeId);
    code->SetIntendedUse(DbCodeDescriptorC::IUK_PointCode);
    code->SetCodeGroup(GroupForNewCodes());
    return code;
}

/** The only group, else the one of a name of its own. */
ODM::DbCodeGroupRefC ImportDataFromFileToJobC::GroupForNewCodes()
{
    const StringC name(0, DEFAULT_CODE_GROUP_TOK);
    std::vector<ODM::DbCodeGroupRefC> groups;
    ODM::DbCodeGroupIteratorC place;
    const ODM::DbCodeGroupExtentC all(m_poDatabase);
    for (all.SetupIterator(place); place.Not_done(); place.Advance())
        groups.push_back(place.GetElement());
    if (groups.size() == 1)
        return groups.front();
    for (const ODM::DbCodeGroupRefC& group : groups)
        if (group->GetName() == name)
            return group;
    ODM::DbCodeGroupC* const group = ODM::DbCodeGroupC::CreateCodeGroup(m_poDatabase);
    group->SetName(name);
    return group;
}

template <class... Values>
bool ImportDataFromFileToJobC::Ask(QuestionT question, const Values&... values)
{
    const auto& [number, text] = QUESTIONS_ASKED[question];
    return AskForAll(number, StringC().Format(StringC(0, text), values...), m_aoForAll[question],
                     m_bCancelled);
}

ImportDataFromFileToJobC::ResultT ImportDataFileToJob(const ImportToJobModelC& model, unsigned long& imported,
                                                      unsigned long& skipped)
{
    using ImportT = ImportDataFromFileToJobC;
    const GUI::HourGlasC hourGlass;
    imported = 0;
    skipped = 0;
    const auto reader = DataFileReaderBaseC::Create(model);
    if (!reader->openDataFile(model.GetDataFilePath()))
        return ImportT::RES_Failed;
    ImportT::ResultT result = ImportT::RES_Failed;
    ODM::DbDatabaseInfoC info;
    {
        ImportT import(model.GetDbFileName(), model.GetToJobDevice());
        result = import.process(*reader, imported, skipped);
        info = import.GetDatabaseInfo();
    }
    if (result == ImportT::RES_Done)
        UTL_CHECK(JobComboBoxC::ActivateMeasJob(&info, model.GetToJobDevice()));
    return result;
}

}  // namespace FWK::ImportToJobFun

#include "Coding/FWK_CodelistManagement.h"

#include "Framework/FWK_ListPage.h"

#include "Coding/FWK_CodesController.h"
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Records.h"
#include "Framework/FWK_Refusal.h"
#include "Framework/FWK_SystemState.h"
#include "Framework/FWK_UserChanges.h"
#include "Jobs/DatabaseErrors.h"
#include "Jobs/FWK_DatabaseListIterator.h"
#include "Jobs/FWK_DatabasePlace.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Settings/FWK_EachConfigSet.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_NewComboLine.h"

#include "CCF_Storing.h"
#include "CPI_Properties.h"
#include "GUI_StandardDialog.h"
#include "ODM/Codes.h"
#include "Tokens/Coding.h"
#include "UTL_Files.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

using ODM::DbDatabaseInfoC;
using DevicesT = AppSystemInfoC::eDevicesT;

constexpr long CTL_CODELIST = 0;
constexpr long CTL_CODES = 0;

constexpr unsigned long RECORD_VERSION = 1;
constexpr unsigned short TEXT_LENGTH = 16;
/** Bytes that a new or changed codelist may need. There must be a little more when the page opens. */
constexpr unsigned long SPACE_NEEDED = 30000;
constexpr unsigned long SPACE_AT_FIRST = 33000;
/** Marks codelists for the office software. */
constexpr unsigned long MANAGER_TEMPLATE = 8010;

const ApplicationCommandFactoryC<CodelistManagementAppC, CMD_CODELISTS, 0, CODELISTS_LIST_TOK,
                                 CODELISTS_MENU_TOK, 0, CodeListManageExecuteTesterC>
    s_codelists;

OBS::SubjectC s_closed;

/** Null when the device has no codelist of that name. */
const DbDatabaseInfoC* FindCodelist(DatabaseListIteratorC& codelists, const StringC& name)
{
    return !name.IsEmpty() && codelists.Search(name) ? codelists.GetDbDatabaseInfo() : nullptr;
}

DatabaseListIteratorC Codelists(DevicesT device)
{
    return {device, ODM::DbJobC::JK_Codelist, ODM::DbJobC::JSK_Ordinary};
}

StringC DisplayName(const DbDatabaseInfoC* info)
{
    return info && !info->GetDatabaseName().empty() ? info->GetJobName() : StringC(0, NONE_TOK);
}

/** Name, description and creator of a codelist. */
class CodelistGeneralDialogC : public GUI::StandardDialogC {
public:
    explicit CodelistGeneralDialogC(CodelistModelC* model)
        : m_poModel(model), m_poName(addLine(1, JOB_NAME_TOK)), m_poDescription(addLine(2, DESCRIPTION_TOK)),
          m_poCreator(addLine(4, JOB_CREATOR_TOK))
    {
        SetCaptionTok(MANAGEMENT_CAPTION_TOK);
        SetHelpTok(CODELIST_HELP_TOK);
        m_poDescription->SetEmptyAllowed(true);
        m_poCreator->SetEmptyAllowed(true);
        m_poName->GetStringInputCtrl()->SetString(model->GetDbInfo()->GetJobName());
        m_poDescription->GetStringInputCtrl()->SetString(model->GetDbInfo()->GetComment());
        m_poCreator->GetStringInputCtrl()->SetString(model->GetDbInfo()->GetCreator());
    }

    void UpdateData() override
    {
        m_poModel->GetDbInfo()->SetJobName(m_poName->GetStringInputCtrl()->GetString());
        m_poModel->GetDbInfo()->SetComment(m_poDescription->GetStringInputCtrl()->GetString());
        m_poModel->GetDbInfo()->SetCreator(m_poCreator->GetStringInputCtrl()->GetString());
        StandardDialogC::UpdateData();
    }

    /** Tells the user when the name cannot be used. */
    GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& bad) override
    {
        const StringC name = m_poName->GetStringInputCtrl()->GetString();
        const StringC codelist = StringC(0, CODELIST_SUBJECT_TOK);
        if (name.IsEmpty())
            ShowMessage(MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0, StringC(0, JOB_NAME_TOK)));
        else if (name == StringC(0, NONE_TOK) || name == StringC(0, RESERVED_CODELIST_TOK))
            ShowMessage(MsgDefC(MSG_NAME_NOT_ALLOWED, 0, codelist + L" " + name));
        else if (isTaken(name))
            ShowMessage(MsgDefC(MSG_NR_ALREADY_EXISTS, 0, codelist + L" " + name));
        else
            return GUI::InputValidationC::RES_Valid;
        bad = m_poName;
        return GUI::InputValidationC::RES_Invalid;
    }

private:
    GUI::ComboLineCtrlC* addLine(long id, unsigned short label)
    {
        auto* line = NewComboLine(GUI::IC_String, label, id);
        line->GetStringInputCtrl()->SetCharsCountMax(TEXT_LENGTH);
        AddCtrl(line);
        InsertEmptyLineHalf();
        return line;
    }

    bool isTaken(const StringC& name) const
    {
        auto codelists = Codelists(m_poModel->GetDevice());
        const DbDatabaseInfoC* const other = FindCodelist(codelists, name);
        return other && other->GetDatabaseName() != m_poModel->GetDbInfo()->GetDatabaseName();
    }

    CodelistModelC* m_poModel;
    GUI::ComboLineCtrlC* m_poName;
    GUI::ComboLineCtrlC* m_poDescription;
    GUI::ComboLineCtrlC* m_poCreator;
};

/** Creates or changes a codelist. Its codes can be edited too; a new codelist is created before that. */
class EditCodelistControllerC : public GUI::ControllerC {
public:
    EditCodelistControllerC(GUI::ControllerC* parent, DevicesT device, const DbDatabaseInfoC& info)
        : ControllerC(parent), m_oShown(info)
    {
        auto* model = new CodelistModelC;
        SetModel(model);
        model->SetDevice(device);
        model->SetDbInfo(&info);
        AddDialog(0, new CodelistGeneralDialogC(model), true);
        SetTitleTok(0, info.GetDatabaseName().empty() ? NEW_CODELIST_TITLE_TOK : EDIT_CODELIST_TITLE_TOK);
        SetFunctionKey(KEY_F1, STORE_KEY_TOK);
        SetFunctionKey(KEY_F4, CODES_KEY_TOK);
        SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    }

    CodelistModelC& GetCodelist() const { return static_cast<CodelistModelC&>(*GetModel()); }

    void OnF1Pressed() override
    {
        if (store())
            Close(EC_KEY_CONT);
    }

    void OnF4Pressed() override
    {
        if (!store() || !openCodelist())
            return;
        auto* const codes = new CodesControllerC(&m_oCodelist);
        codes->OpenWithEnter();
        AddController(CTL_CODES, codes, true);
    }

    void OnActiveControllerClosed(long id, long) override
    {
        DestroyController(id);
        m_oCodelist.Close();
    }

private:
    bool store();
    bool openCodelist();
    bool create(DbDatabaseInfoC& info, const std::function<bool()>& fill);
    static void begin(ODM::DbDatabaseC& codelist, const DbDatabaseInfoC& info);

    /** The codelist as the page opened with it, or has stored it last. */
    DbDatabaseInfoC m_oShown;
    std::unique_ptr<ODM::DbConnectionC> m_upConnection;
    ODM::DbDatabaseC m_oCodelist;
};

/** Copies the codes of the codelist into the measurement job, which keeps all codes that it has. */
void CopyIntoJob(CodelistModelC& codelist, bool report)
{
    JobManagementControllerC::ImportCodes(codelist.GetDbInfo(), codelist.GetDevice(),
                                          JobManagementControllerC::GetDBInfo(JM_Measurement),
                                          JobManagementControllerC::GetDevice(JM_Measurement), true, report);
}

/** Renames the codelist in all configuration sets, which know it by its name. Until the file of the codelist
 * has the new name, too, they hold both. False when the sets could not be stored. */
bool FollowCodelist(const StringC& from, const StringC& to, const StringC& former = {})
{
    CCF::TogetherC together;
    const auto follow = [&](const CCF::ConfigSetProxyPtrT& set) {
        CodelistManagementConfigSetC current;
        current.Load(set);
        if (current.m_sName == from) {
            current.m_sName = to;
            current.m_sFormer = former;
            current.Store(set);
        }
    };
    ForEachConfigSet(follow);
    follow({});
    return together.Store();
}

bool EditCodelistControllerC::store()
{
    if (!TakeOver(*GetDialog(0)))
        return false;
    DbDatabaseInfoC& info = *GetCodelist().GetDbInfo();
    m_upConnection =
        JobManagementControllerC::CreateConnection(GetCodelist().GetDevice(), ODM::DbJobC::JK_Codelist);
    if (!m_upConnection) {
        TellDeviceNotUsable(GetCodelist().GetDevice());
        return false;
    }
    const bool isNew = info.GetDatabaseName().empty();
    const DbDatabaseInfoC entered = info;
    StringC former = info.GetJobName();
    if (!isNew) {
        const auto names = NamesOfDatabases(m_upConnection->GetAddress());
        const auto found = names.find(info.GetDatabaseName());
        if (found == names.end()) {
            TellDeleted(m_oShown.GetJobName());
            return false;
        }
        former = found->second;
        if (info.GetJobName() == m_oShown.GetJobName())
            info.SetJobName(former);
    }
    const StringC name = info.GetJobName();
    if (former != name && !FollowCodelist(former, name, former))
        return false;
    const auto fill = [&] {
        return TransactionManagerC::Write([&] {
            ODM::DbDatabaseC codelist;
            codelist.UseConnection(m_upConnection.get());
            codelist.Open(info, ODM::DbDatabaseC::AS_Write);
            ODM::DbJobC& record = *codelist.GetJobObject();
            record.SetName(name);
            const UserChangesC changes(m_oShown, entered, record);
            changes.Take(&DbDatabaseInfoC::GetCreator, &ODM::DbJobC::SetCreator);
            changes.Take(&DbDatabaseInfoC::GetComment, &ODM::DbJobC::SetComment);
            if (isNew)
                begin(codelist, info);
        });
    };
    const bool stored = isNew ? create(info, fill) : fill();
    if (former != name)
        FollowCodelist(name, stored ? name : former);
    if (stored)
        m_oShown = entered;
    return stored;
}

bool EditCodelistControllerC::create(DbDatabaseInfoC& info, const std::function<bool()>& fill)
{
    // The name of the file ends with the id of the instrument: codelists of other instruments, with the same
    // name, have to fit beside it.
    char name[256] = "";
    if (!UTL::HasUnicodeCharacters(info.GetJobName()))
        UTL::UnicodeToAscii(info.GetJobName(), name);
    JobManagementControllerC::CreateUniqueJobName(m_upConnection.get(), name);
    info.SetKind(ODM::DbJobC::JK_Codelist);
    info.SetCreationTime(GUI::EditTimeCtrlC::GetActualTime());
    bool isFilled = true;
    const bool isCreated =
        CreateWholeDatabase(*m_upConnection, info, name, [&] { return isFilled = fill(); });
    // When filling the codelist has failed, the user has been told why.
    if (!isCreated && isFilled)
        TellDeviceNotUsable(GetCodelist().GetDevice());
    return isCreated;
}

/** Fills in the record of a new codelist, and creates a first group, into which codes can go. */
void EditCodelistControllerC::begin(ODM::DbDatabaseC& codelist, const DbDatabaseInfoC& info)
{
    codelist.GetJobObject()->SetCreationTime(info.GetCreationTime());
    codelist.GetJobObject()->SetCodelistManagerTemplateId(MANAGER_TEMPLATE);
    ODM::DbCodeGroupC::CreateCodeGroup(&codelist)->SetName(StringC(0, DEFAULT_CODE_GROUP_TOK));
}

bool EditCodelistControllerC::openCodelist()
{
    return TransactionManagerC::Read([this] {
        m_oCodelist.UseConnection(m_upConnection.get());
        m_oCodelist.Open(*GetCodelist().GetDbInfo(), ODM::DbDatabaseC::AS_Write);
    });
}

}  // namespace

StringC CodelistModelC::GetDisplayName() const { return DisplayName(&m_oDbInfo); }

void CodelistManagementConfigSetC::Load(const CCF::ConfigSetProxyPtrT& set)
{
    Clear();
    CPI::ConfigSetArchiveC record(0, SET_CODELIST);
    record.SetConfigSetProxy(set);
    // The record holds two names only while the codelist is being renamed.
    if (!ReadRecord(record, RECORD_VERSION, m_sName, m_sFormer))
        ReadRecord(record, RECORD_VERSION, m_sName);
}

void CodelistManagementConfigSetC::Store(const CCF::ConfigSetProxyPtrT& set) const
{
    CPI::ConfigSetArchiveC record(0, SET_CODELIST);
    record.SetConfigSetProxy(set);
    UTL_CHECK(m_sFormer.IsEmpty() ? WriteRecord(record, RECORD_VERSION, m_sName)
                                  : WriteRecord(record, RECORD_VERSION, m_sName, m_sFormer));
}

// The current codelist

DbDatabaseInfoC* CodelistManagementControllerC::GetCurrentCodelistInfo()
{
    static DbDatabaseInfoC s_current;
    CodelistManagementConfigSetC stored;
    stored.Load();
    auto codelists = Codelists(AppSystemInfoC::MEM_System);
    const DbDatabaseInfoC* found = FindCodelist(codelists, stored.m_sName);
    if (!found)
        found = FindCodelist(codelists, stored.m_sFormer);
    s_current = found ? *found : DbDatabaseInfoC();
    return found ? &s_current : nullptr;
}

StringC CodelistManagementControllerC::GetCurrentCodelistName()
{
    return DisplayName(GetCurrentCodelistInfo());
}

void CodelistManagementControllerC::SetCurrentCodelist(const DbDatabaseInfoC* info)
{
    CodelistManagementConfigSetC current;
    current.m_sName = info ? info->GetJobName() : StringC();
    current.Store();
}

bool CodelistManagementControllerC::CheckCompatibility(DbDatabaseInfoC* info, DevicesT device,
                                                       bool showMessages)
{
    if (!info || info->GetJobName().IsEmpty())
        return true;
    if (info->GetDatabaseName().empty()) {
        auto codelists = Codelists(device);
        const DbDatabaseInfoC* const found = FindCodelist(codelists, info->GetJobName());
        if (!found)
            return false;
        *info = *found;
    }
    return JobManagementControllerC::CheckCompatibility(info, device, showMessages);
}

void CodelistManagementControllerC::ActivateCodelist(CodelistModelC* model, bool ask, bool noImport)
{
    DbDatabaseInfoC* const info = model->GetDbInfo();
    if (!CheckCompatibility(info, model->GetDevice(), !ask))
        return;
    SetCurrentCodelist(info);
    // The name and the memory of the job are known once it is open.
    JobManagementControllerC::GetDatabase(JM_Measurement, false);
    const DbDatabaseInfoC* const job = JobManagementControllerC::GetDBInfo(JM_Measurement);
    auto codelists = Codelists(model->GetDevice());
    const bool hasCodes =
        !noImport && job && FindCodelist(codelists, info->GetJobName()) && codelists.GetNrOfCodes() > 0;
    const auto isWanted = [&] {
        return ShowMessage(MsgDefC(MSG_COPY_CODES_TO_JOB, 0, info->GetJobName(), job->GetJobName())) ==
               GUI::MessageDialogC::MR_YES;
    };
    if (hasCodes && (!ask || isWanted()))
        CopyIntoJob(*model, !ask);
    AppSystemInfoC::Instance()->GetSubject()->Notify(AppSystemInfoC::NC_ON_CODELIST_CHANGED, 0);
}

OBS::SubjectC* CodelistManagementControllerC::GetCodelistManagementSubject() { return &s_closed; }

// The table

CodelistManagementControllerC::CodelistManagementControllerC(GUI::ApplicationC* application, bool inComboBox)
    : ControllerC(application),
      m_poCodelists(new DatabaseDynListC(AppSystemInfoC::MEM_System, ODM::DbJobC::JK_Codelist,
                                         ODM::DbJobC::JSK_Ordinary)),
      m_oOtherList(this, &CodelistManagementControllerC::OnOtherListClosed)
{
    m_oOtherList.Attach(&s_closed);
    SetInComboBoxMode(inComboBox);
    SetModel(new CodelistModelC);
    AddDialog(0, new ListPageC(*this, m_poCodelists), true);
    GetDialog(0)->SetHelpTok(CODELISTS_HELP_TOK);
    SetTitleTok(0, CODELISTS_TITLE_TOK);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_F4, DELETE_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

/** In the other table, the user may have renamed or deleted the codelist that is marked here. */
void CodelistManagementControllerC::OnOtherListClosed(unsigned short, unsigned long)
{
    const DbDatabaseInfoC* const marked = m_poCodelists->GetSelectedDatabaseInfo();
    const DbDatabaseInfoC before = marked ? *marked : DbDatabaseInfoC();
    m_poCodelists->Refresh();
    DatabaseListIteratorC& codelists = *m_poCodelists->GetDatabaseListIterator();
    if (marked && codelists.Find(before))
        m_poCodelists->SetSelectedStr(codelists.GetElementStr());
}

void CodelistManagementControllerC::updateKeys(unsigned long spaceNeeded)
{
    const bool hasSpace = AppSystemInfoC::GetFreeSpaceOnDevice(model().GetDevice()) > spaceNeeded;
    SetFunctionKey(KEY_F2, NEW_KEY_TOK, this, hasSpace);
    SetFunctionKey(KEY_F3, EDIT_KEY_TOK, this, hasSpace);
}

void CodelistManagementControllerC::OnControllerActivated()
{
    if (!GetInComboBoxMode())
        model().SetDbInfo(GetCurrentCodelistInfo());
    m_poCodelists->SetDevice(model().GetDevice());
    m_poCodelists->Refresh();
    m_poCodelists->SetSelectedStr(model().GetDisplayName());
    updateKeys(SPACE_AT_FIRST);
    ControllerC::OnControllerActivated();
}

void CodelistManagementControllerC::OnF1Pressed()
{
    DbDatabaseInfoC* const selected = m_poCodelists->GetSelectedDatabaseInfo();
    if (m_bRequired && (!selected || selected->GetDatabaseName().empty())) {
        GetDialog(0)->ShowMsgTok(CHOOSE_CODELIST_TOK);
        return;
    }
    if (!CheckCompatibility(selected, model().GetDevice(), true))
        return;
    model().SetDbInfo(selected);
    model().Modified();
    if (GetInComboBoxMode())
        SetCurrentCodelist(selected);
    else
        ActivateCodelist(&model(), false, false);
    Close(EC_KEY_CONT);
}

void CodelistManagementControllerC::openPage(const DbDatabaseInfoC& info)
{
    AddController(CTL_CODELIST, new EditCodelistControllerC(this, model().GetDevice(), info), true);
}

void CodelistManagementControllerC::OnF2Pressed()
{
    DbDatabaseInfoC info;
    info.SetJobName(m_poCodelists->GetSearchStr());
    openPage(info);
}

void CodelistManagementControllerC::OnF3Pressed()
{
    DbDatabaseInfoC* const selected = m_poCodelists->GetSelectedDatabaseInfo();
    if (!selected)
        ShowMessage(MsgDefC(MSG_NOTHING_TO_EDIT, 0, StringC(0, CODELIST_SUBJECT_TOK)));
    else if (CheckCompatibility(selected, model().GetDevice(), true))
        openPage(*selected);
}

void CodelistManagementControllerC::OnF4Pressed()
{
    const StringC codelist = StringC(0, CODELIST_TOK);
    if (!m_poCodelists->GetSelectedDatabaseInfo()) {
        ShowMessage(MsgDefC(MSG_NOT_DELETED, 0, codelist));
        return;
    }
    const StringC name = m_poCodelists->GetSelectedStr(false);
    const auto uses = [&name](const CCF::ConfigSetProxyPtrT& set) {
        CodelistManagementConfigSetC current;
        current.Load(set);
        return current.m_sName == name;
    };
    if (MayDelete(codelist + L" " + name, uses))
        m_poCodelists->DeleteSelectedItem();
    updateKeys(SPACE_NEEDED);
}

void CodelistManagementControllerC::OnActiveControllerClosed(long id, long code)
{
    // The page stores the codelist before it shows the codes: whatever key has closed the page, the codelist
    // may exist now.
    CodelistModelC& codelist = static_cast<EditCodelistControllerC*>(GetController(id))->GetCodelist();
    if (!codelist.GetDbInfo()->GetDatabaseName().empty()) {
        m_poCodelists->Refresh();
        m_poCodelists->SetSelectedStr(codelist.GetDisplayName());
    }
    DestroyController(id);
    updateKeys(SPACE_NEEDED);
    if (code == EC_KEY_QUIT)
        Close(EC_KEY_QUIT);
}

void CodelistManagementControllerC::OnControllerClosed(long code)
{
    s_closed.Notify(0, static_cast<unsigned long>(code));
}

// The application

CodelistManagementAppC::CodelistManagementAppC()
{
    SetType(CMD_CODELISTS);
    AddController(0, new CodelistManagementControllerC(this), true);
}

bool CodeListManageExecuteTesterC::CanExecute() const
{
    return SystemStateC::Instance()->IsBeginPanelActive() ? Refuse(*this, MsgDefC(MSG_NOT_NOW))
                                                          : DefaultExecuteTesterC::CanExecute();
}

}  // namespace FWK

/*
 * Shows the code groups of a job in a table where the user creates, renames, deletes and switches
 * them, and lets a combo box choose one of them. Names are written at once by a page of their own,
 * whereas F5 and F6 change the switches held in the model, and F1 has these stored if at least one
 * group is on. The selected name and the modified flag in the same model carry the result back to
 * the combo box, which sets the name before the table opens and reads both when it closes.
 */
#include "Coding/FWK_CodeGroups.h"

#include "Framework/FWK_ListPage.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ListView.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_ListReading.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_NewComboLine.h"

#include "GUI_StandardDialog.h"
#include "Tokens/Coding.h"

namespace FWK {

namespace {

using ODM::DbCodeGroupC;

// Both ids can be 0 because they belong to different parents: this one to the table, the other to
// the combo box.
constexpr long CTL_NAME = 0;
constexpr long CTL_TABLE = 0;
constexpr unsigned short NAME_LENGTH = 16;

enum ColumnT { COL_Name = 0, COL_Active = 1 };

const ControllerCommandFactoryC<CodeGroupsControllerC, CMD_CODE_GROUPS, 1, CODE_GROUPS_LIST_TOK,
                                CODE_GROUPS_MENU_TOK>
    s_codeGroups;

/** The page for the name of a new group, or of one that is renamed. Storing it also switches the group on. */
class EditCodeGroupControllerC : public GUI::ControllerC {
public:
    // A null group stands for a new one, which is created only when F1 stores it.
    EditCodeGroupControllerC(ODM::DbDatabaseC* database, const ODM::DbCodeGroupRefC& group,
                             const StringC& name)
        : m_poDatabase(database), m_oGroup(group), m_poName(NewComboLine(GUI::IC_String, CODE_GROUP_NAME_TOK))
    {
        m_poName->GetStringInputCtrl()->SetCharsCountMax(NAME_LENGTH);
        m_poName->GetStringInputCtrl()->SetString(name);
        auto* page = new GUI::StandardDialogC;
        page->SetCaptionTok(MANAGEMENT_CAPTION_TOK);
        page->SetHelpTok(CODE_GROUP_HELP_TOK);
        page->AddCtrl(m_poName);
        AddDialog(0, page, true);
        SetTitleTok(0, group.IsNull() ? NEW_CODE_GROUP_TITLE_TOK : EDIT_CODE_GROUP_TITLE_TOK);
        SetFunctionKey(KEY_F1, STORE_KEY_TOK);
        SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    }

    StringC GetName() const { return m_poName->GetStringInputCtrl()->GetString(); }

    void OnF1Pressed() override
    {
        const StringC name = GetName();
        if (name.IsEmpty()) {
            ShowMessage(MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0, StringC(0, CODE_GROUP_TOK)));
            return;
        }
        // The search also finds the group that is being renamed. Storing Roads again as Roads
        // finds the group itself and goes on, while a second group called Roads is refused.
        const ODM::DbCodeGroupRefC other = FindRecordByName<DbCodeGroupC>(m_poDatabase, name);
        if (!other.IsNull() && !(other == m_oGroup)) {
            ShowMessage(MsgDefC(MSG_NR_ALREADY_EXISTS, 0, Named(CODE_GROUP_TOK, name)));
            return;
        }
        const bool stored = TransactionManagerC::Write([&] {
            DbCodeGroupC& group =
                m_oGroup.IsNull() ? *DbCodeGroupC::CreateCodeGroup(m_poDatabase) : *m_oGroup;
            group.SetName(name);
            group.ModifyStatus(0, DbCodeGroupC::ST_Deactivated);
        });
        if (stored)
            Close(EC_KEY_CONT);
    }

private:
    ODM::DbDatabaseC* m_poDatabase;
    ODM::DbCodeGroupRefC m_oGroup;
    GUI::ComboLineCtrlC* m_poName;
};

}  // namespace

// List

CodeGroupsCtrlC::CodeGroupsCtrlC(CodeGroupsModelC* model)
    : GUI::ListDynCtrlC(new CodeGroupsIteratorC(model->GetDatabase())), m_poModel(model)
{
}

void CodeGroupsCtrlC::InitTable()
{
    AddColTok(CODE_GROUP_TOK, 0, COL_Name);
    AddColTok(ACTIVE_TOK, 0, COL_Active);
    AddView(*this, {{ListColsT::CW_AUTO, ListColsT::AL_LEFT, COL_Name},
                    {ListColsT::CW_AUTO, ListColsT::AL_LEFT, COL_Active}});
}

bool CodeGroupsCtrlC::GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row)
{
    // On and off are asked from the switches of the model, not read from the status of the group
    // here.
    return ReadForList([&] {
        const DbCodeGroupC* const group = static_cast<CodeGroupsIteratorC*>(iterator)->GetCurrentCodeGroup();
        return group && row->SetItemStr(COL_Name, group->GetName()) &&
               row->SetItemStr(COL_Active,
                               StringC(0, m_poModel->GetSwitches().IsOn(*group) ? IS_ON_TOK : IS_OFF_TOK));
    });
}

// Table

CodeGroupsControllerC::CodeGroupsControllerC(ODM::DbDatabaseC* database)
{
    auto* model = new CodeGroupsModelC;
    SetModel(model);
    // The database has to be in the model before the list is built, as the list takes it from
    // there for its iterator.
    model->SetDatabase(m_oJob.Use(database));
    m_poGroups = new CodeGroupsCtrlC(model);
    AddDialog(0, new ListPageC(*this, m_poGroups), true);
    GetDialog(0)->SetHelpTok(CODE_GROUPS_HELP_TOK);
    SetTitleTok(0, CODE_GROUPS_TITLE_TOK);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    if (!model->GetDatabase())
        return;
    SetFunctionKey(KEY_F2, NEW_KEY_TOK);
    SetFunctionKey(KEY_F5, SWITCH_KEY_TOK);
    // In a database of the kind JK_Job, groups can be created and switched but not renamed or
    // deleted from here.
    if (model->GetDatabase()->GetJobObject()->GetKind() != ODM::DbJobC::JK_Job) {
        SetFunctionKey(KEY_F3, EDIT_KEY_TOK);
        SetFunctionKey(KEY_F4, DELETE_KEY_TOK);
    }
    offerAll(false);
}

void CodeGroupsControllerC::refresh(const StringC& selected)
{
    m_poGroups->GetGroups().Refresh();
    m_poGroups->SetSelectedStr(selected, false);
}

void CodeGroupsControllerC::offerAll(bool on)
{
    m_bOffersOn = on;
    SetFunctionKey(KEY_F6, on ? ALL_KEY_TOK : NONE_KEY_TOK);
}

// The combo box sets the selected name after the constructor has run, so it is applied here and
// not there.
void CodeGroupsControllerC::OnControllerActivated()
{
    GetGroupsModel().GetSwitches().Clear();
    refresh(GetGroupsModel().GetSelectedName());
    ControllerC::OnControllerActivated();
}

void CodeGroupsControllerC::OnF1Pressed()
{
    CodeGroupsModelC& model = GetGroupsModel();
    const auto groups = AllRecordsByName<DbCodeGroupC>(model.GetDatabase());
    if (!model.GetSwitches().IsAnyOn(groups)) {
        ShowMessage(MsgDefC(MSG_NO_GROUP_ACTIVE));
    } else if (model.GetSwitches().Store(groups)) {
        // The combo box takes this name because the model is marked as modified. When storing
        // fails, the table stays open.
        model.SetSelectedName(m_poGroups->GetSelectedStr(false));
        model.Modified();
        Close(EC_KEY_CONT);
    }
}

void CodeGroupsControllerC::openName(const ODM::DbCodeGroupRefC& group, const StringC& name)
{
    AddController(CTL_NAME, new EditCodeGroupControllerC(GetGroupsModel().GetDatabase(), group, name), true);
}

// What was typed to search the list becomes the proposed name of the new group.
void CodeGroupsControllerC::OnF2Pressed() { openName({}, m_poGroups->GetSearchStr()); }

void CodeGroupsControllerC::OnF3Pressed()
{
    if (const auto group = m_poGroups->GetGroups().GetCurrentCodeGroupRef(); group.IsInDB())
        openName(group, group->GetName());
}

void CodeGroupsControllerC::OnF4Pressed()
{
    // One group has to remain, so the last one is refused before the user is asked.
    if (m_poGroups->GetGroups().GetTotalCount() == 1) {
        ShowMessage(MsgDefC(MSG_LAST_ONE_STAYS, 0, StringC(0, CODE_GROUP_TOK)));
        return;
    }
    const StringC name = m_poGroups->GetSelectedStr(false);
    if (ShowMessage(MsgDefC(MSG_DELETE_CODE_GROUP, 0, name)) == GUI::MessageDialogC::MR_YES)
        m_poGroups->DeleteSelectedItem();
}

void CodeGroupsControllerC::OnF5Pressed()
{
    if (const DbCodeGroupC* group = m_poGroups->GetGroups().GetCurrentCodeGroup())
        GetGroupsModel().GetSwitches().Toggle(*group);
}

void CodeGroupsControllerC::OnF6Pressed()
{
    // The first F6 after opening switches all groups off and then offers on, the second switches
    // them on and offers off again.
    GetGroupsModel().GetSwitches().SetAll(AllRecordsByName<DbCodeGroupC>(GetGroupsModel().GetDatabase()),
                                          m_bOffersOn);
    offerAll(!m_bOffersOn);
}

void CodeGroupsControllerC::OnSHF6Pressed()
{
    // Quitting takes the choice back but not the groups that were created, renamed or deleted
    // meanwhile.
    GetGroupsModel().SetSelectedName(GetGroupsModel().GetInitialName());
    GetGroupsModel().Modified(false);
    Close(EC_KEY_QUIT);
}

void CodeGroupsControllerC::OnActiveControllerClosed(long id, long code)
{
    // The name is read while the page still exists. Quitting that page also quits the table.
    if (code == EC_KEY_CONT)
        refresh(static_cast<EditCodeGroupControllerC*>(GetController(id))->GetName());
    DestroyController(id);
    if (code == EC_KEY_QUIT)
        OnSHF6Pressed();
}

// Choice

ODM::DbCodeGroupRefC CodeGroupsComboBoxC::GetSelectedGroup() { return groups().GetCurrentCodeGroupRef(); }

GUI::TableDialogC* CodeGroupsComboBoxC::OpenTable(unsigned short)
{
    // The record is kept and not its name, so that a new name given in the table can be followed.
    m_oFormer = GetSelectedGroup();
    auto* table = new CodeGroupsControllerC(m_poDatabase);
    table->GetGroupsModel().SetSelectedName(GetSelectedStr(false));
    table->GetGroupsModel().SetInitialName(GetSelectedStr(false));
    AddController(CTL_TABLE, table, true);
    return static_cast<GUI::TableDialogC*>(table->GetDialog(0));
}

/** Whatever key has closed the table, the user may have created, deleted or renamed groups there. */
void CodeGroupsComboBoxC::OnActiveControllerClosed(long, long)
{
    const auto& model = static_cast<CodeGroupsControllerC*>(GetController(CTL_TABLE))->GetGroupsModel();
    // Without a choice by F1 the former group stays, under its present name: if Roads became
    // Streets and the user quit, Streets is selected. If the group has been deleted, the name in
    // the model is used.
    const bool isTaken = model.IsModified() || !m_oFormer.IsInDB();
    const StringC name = isTaken ? model.GetSelectedName() : StringC(m_oFormer->GetName());
    groups().Refresh();
    SetSelectedStr(name, false);
}

}  // namespace FWK

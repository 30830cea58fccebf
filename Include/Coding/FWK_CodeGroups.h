#pragma once

#include "Coding/FWK_CodeGroupsIterator.h"
#include "Coding/FWK_Switches.h"
#include "Jobs/FWK_JobHelper.h"

#include "GUI_ComboBoxDyn.h"
#include "GUI_Controller.h"
#include "GUI_ListDyn.h"

namespace FWK {

/** The group that the user takes from the table of groups. */
class CodeGroupsModelC : public GUI::ModelC {
public:
    UTL_FIELD(StringC, SelectedName, {})
    /** Becomes the selected name again when the user leaves the table with QUIT. */
    UTL_FIELD(StringC, InitialName, {})
    UTL_FIELD(ODM::DbDatabaseC*, Database, nullptr)

    SwitchesC<ODM::DbCodeGroupC>& GetSwitches() { return m_oSwitches; }

private:
    SwitchesC<ODM::DbCodeGroupC> m_oSwitches{ODM::DbCodeGroupC::ST_Deactivated};
};

/** The groups with their state. */
class CodeGroupsCtrlC : public GUI::ListDynCtrlC {
public:
    explicit CodeGroupsCtrlC(CodeGroupsModelC* model);

    CodeGroupsIteratorC& GetGroups() { return static_cast<CodeGroupsIteratorC&>(*GetIterator()); }

    void InitTable() override;
    bool GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row) override;

private:
    CodeGroupsModelC* m_poModel;
};

/**
 * The code groups of a job or codelist, to take one, switch them on and off, create, rename and delete them.
 * Codes of a group that is off are left out of the lists. Groups of a job are neither renamed nor deleted.
 */
class CodeGroupsControllerC : public GUI::ControllerC {
public:
    /** Without a database the groups of the measurement job. */
    explicit CodeGroupsControllerC(ODM::DbDatabaseC* database = nullptr);

    CodeGroupsModelC& GetGroupsModel() const { return static_cast<CodeGroupsModelC&>(*GetModel()); }

    void OnControllerActivated() override;
    void OnActiveControllerClosed(long id, long code) override;
    void OnF1Pressed() override;
    void OnF2Pressed() override;
    void OnF3Pressed() override;
    void OnF4Pressed() override;
    void OnF5Pressed() override;
    void OnF6Pressed() override;
    void OnSHF6Pressed() override;

private:
    /** Reads the groups anew and selects the one of this name; an empty name selects none. */
    void refresh(const StringC& selected);
    /** Opens the page for the name of a group; null means a new group. */
    void openName(const ODM::DbCodeGroupRefC& group, const StringC& name);
    /** F6 switches all groups on when it is pressed next, or off. */
    void offerAll(bool on);

    JobHelperC m_oJob;
    CodeGroupsCtrlC* m_poGroups;
    bool m_bOffersOn = false;
};

/** A choice of a code group; the table of groups opens for it. */
class CodeGroupsComboBoxC : public GUI::ComboBoxDynCtrlC, public GUI::ControllerC {
public:
    explicit CodeGroupsComboBoxC(ODM::DbDatabaseC* database) : m_poDatabase(database) {}

    /** Null when there is none. */
    ODM::DbCodeGroupRefC GetSelectedGroup();

    GUI::ListIteratorC* CreateIterator() override { return new CodeGroupsIteratorC(m_poDatabase); }
    GUI::TableDialogC* OpenTable(unsigned short key) override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    CodeGroupsIteratorC& groups() { return static_cast<CodeGroupsIteratorC&>(*GetIterator()); }

    ODM::DbDatabaseC* m_poDatabase;
    /** The group that was chosen when the table opened. */
    ODM::DbCodeGroupRefC m_oFormer;
};

}  // namespace FWK

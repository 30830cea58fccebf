#pragma once

#include "Jobs/FWK_AppSystemInfo.h"

#include "GUI_ComboLine.h"
#include "GUI_Controller.h"

#include <optional>

namespace FWK {

class DatabaseListIteratorC;

/** A choice of one of the codelists, or none; the table of codelists opens for it. Activate makes the chosen
 * codelist the current one. The choice reads the codelists again whenever a table of codelists has closed. */
class CodelistComboBoxC : public GUI::ComboBoxDynCtrlC, public GUI::ControllerC, public OBS::CommandC {
public:
    CodelistComboBoxC();

    /** The codelist with which the choice begins, null for none. Without this call, it begins with the
     * current codelist. */
    void SetInitCodelist(const ODM::DbDatabaseInfoC* info, AppSystemInfoC::eDevicesT device);
    void SetDevice(AppSystemInfoC::eDevicesT device);
    /** Activate leaves the codes of the measurement job as they are. */
    void SetNoImport() { m_bNoImport = true; }

    /** Null when none is chosen. */
    ODM::DbDatabaseInfoC* GetSelectedDbInfo();
    AppSystemInfoC::eDevicesT GetSelectedDevice() const { return m_eDevice; }

    GUI::ListIteratorC* CreateIterator() override;
    void InitIterator(GUI::ListIteratorC* iterator) override;
    GUI::TableDialogC* OpenTable(unsigned short key) override;
    bool ValidateActivate() override;
    bool Activate() override;

private:
    DatabaseListIteratorC& codelists();
    void OnCodelistManagementClosed(unsigned short code, unsigned long data);

    /** Name of the codelist with which the choice begins: empty for none, no value for the current one. */
    std::optional<StringC> m_osInitCodelist;
    AppSystemInfoC::eDevicesT m_eDevice = AppSystemInfoC::MEM_System;
    bool m_bNoImport = false;
    OBS::ObserverC m_oObserver;
};

/** The codelist as a line of a page. */
class CodelistComboLineC : public GUI::ComboLineCtrlC {
public:
    CodelistComboLineC();

    CodelistComboBoxC* GetCodelistComboBox() const
    {
        return static_cast<CodelistComboBoxC*>(GetComboBoxDynInputCtrl());
    }
};

}  // namespace FWK

#pragma once

#include "Settings/FWK_ConfigModel.h"

#include "CCF_ConfigSets.h"
#include "CCF_Items.h"
#include "GUI_ComboLine.h"
#include "GUI_Controller.h"
#include "GUI_Model.h"
#include "StringC.h"

namespace FWK {

/** One of the configuration sets, at first the active one. */
class ConfigSetModelC : public GUI::ModelC {
public:
    ConfigSetModelC() { m_InfoConfig.get(); }

    /** In order of their creation. */
    static CCF::ConfigSetListC GetConfigSets();

    const wchar_t* GetConfigSetName() const { return m_InfoConfig.m_szConfigName; }
    const CCF::InfoConfigC& GetSelectedInfoConfig() const { return m_InfoConfig; }
    /** False when there is no set of this name; the selected one then stays. */
    bool SetSelectedInfoConfig(const StringC& name);
    void SetSelectedInfoConfig(const CCF::InfoConfigC& set) { m_InfoConfig = set; }

    bool IsSelectedInfoConfigActive() const;
    /** 0 when the selected set is active now. Otherwise the former one stays active, for example because more
     * than one application program is open. */
    long SetSelectedInfoConfigActive() const;
    /** A working copy; null when there is none. */
    CCF::ConfigSetProxyPtrT GetSelectedConfigSet() const;

    /** The page of settings with this controller number, working on the set; null when the instrument has no
     * such page. */
    GUI::ControllerC* CreatePage(unsigned long controllerId);
    /** Makes the working copy; false when the set cannot be edited. */
    bool BeginEditing();
    /** Stores what the pages changed in the working copy. What belongs to the active set comes into force. */
    bool StoreEdited();

    /** LEAVE drops the changes as DROP does, but the user has only gone back from the first page: they are
     * told only when there were changes. */
    enum EndT { STORE, DROP, LEAVE };
    /** Stores or drops the working copy, and tells the user which. */
    void EndEditing(EndT how);

    /** The working copy in which pages edit the set. */
    CCF::ConfigSetProxyPtrT m_spConfigSetProxy;

private:
    CCF::InfoConfigC m_InfoConfig;
    /** The display as it was when the editing began. It belongs to the instrument, not to the set. */
    CCF::KeyboardDisplayConfigC m_oDisplay;
    /** The models of the pages that edit the working copy. */
    std::vector<UTL::RefPtrC<ConfigModelC>> m_vEdited;
};

/** Whether the set may be used. When its interfaces do not fit the instrument, though those of the active set
 * do, only `allowIncompatible` lets it pass; with `ask` the user decides then. */
bool AcceptsInterfaces(const CCF::ConfigSetProxyPtrT& set, bool allowIncompatible, bool ask);

/** A choice of the configuration set to work with. */
class ConfigSetComboBoxCtrlC : public GUI::ComboBoxCtrlC, public GUI::ActivateSelectionI {
public:
    ConfigSetComboBoxCtrlC() { FillComboBox(); }

    void FillComboBox();

    bool ValidateActivate() override;
    bool Activate() override;

private:
    ConfigSetModelC selected() const;
};

class ConfigSetComboLineC : public GUI::ComboLineCtrlC {
public:
    ConfigSetComboLineC();

    /** While another program works with the set, there is no choice. */
    void OnPreShow() override;
};

}  // namespace FWK

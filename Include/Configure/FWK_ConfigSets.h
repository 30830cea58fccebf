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
    /** 0 when the instrument works with the selected set now; otherwise the last one stays in use, as it does
     * under a program that others run beside. */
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

    /** To leave drops the changes, too, but nobody has asked for it: the user hears of it when there are any.
     */
    enum EndT { STORE, DROP, LEAVE };
    /** The working copy goes, and the user is told what becomes of it. */
    void EndEditing(EndT how);

    /** The working copy in which pages edit the set. */
    CCF::ConfigSetProxyPtrT m_spConfigSetProxy;

private:
    CCF::InfoConfigC m_InfoConfig;
    /** The display as it was when the editing began. It belongs to the instrument, not to the set. */
    CCF::KeyboardDisplayConfigC m_oDisplay;
    /** Of the pages that edit the working copy. */
    std::vector<UTL::RefPtrC<ConfigModelC>> m_vEdited;
};

/** False when the interfaces of the set do not fit the instrument and it is not to be taken all the same.
 * With ask the user decides. */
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

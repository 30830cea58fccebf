#pragma once

#include "Configure/FWK_ConfigSets.h"
#include "Framework/FWK_ExecuteTester.h"
#include "Settings/FWK_EachConfigSet.h"

#include "GUI_Application.h"

/**
 * How a configuration set is edited: the user chooses it in the list (ConfigSetManagementControllerC), and
 * ConfigSetModelC makes a working copy. ConfigManagementAppC then opens page after page on this copy, in the
 * order of a ConfigPanelFlowC. From the first page (ConfWizardControllerC) the user also reaches a list of
 * all the others (QuickAccessControllerC). At the end the copy is stored as a whole, or dropped.
 */
namespace FWK {

/** Says which pages a set is edited on, by the numbers of their controllers. Its model is the set. */
class ConfigPanelFlowC : public GUI::ModelHandlerC {
public:
    /** The name of the page asked for last. */
    virtual unsigned short GetPanelTok() const = 0;

    // -1 for none
    virtual long GetFirstPanelId() = 0;
    virtual long GetNextPanelId() = 0;
    virtual long GetPreviousPanelId() = 0;
};

/**
 * Lets the user choose a configuration set and walk through its pages. The changes are stored together when
 * the last page is done, or when the user quits and wants them kept.
 */
class ConfigManagementAppC : public GUI::ApplicationC, public ConfigSetEditorI {
public:
    /** Owns the flow. */
    explicit ConfigManagementAppC(ConfigPanelFlowC* flow);

    ConfigSetModelC* GetConfigSetModel() const { return m_spModel.get(); }
    CCF::ConfigSetProxyPtrT GetEditedSet() const override { return m_spModel->m_spConfigSetProxy; }

    void OnActiveControllerClosed(long id, long code) override;
    /** Asks the user who quits from a page what becomes of the changes. The page stays open behind the
     * question, and its own entries are stored or dropped with the rest. */
    void OnSHF6Pressed() override;

protected:
    /** Called when the pages have closed and the changes were stored or dropped; not when the user has gone
     * back from the first page. */
    virtual void OnConfigFlowEnd() {}
    /** Opens the first page for the selected set; false when it cannot be edited. */
    bool BeginConfigFlow();

    // For applications that lead through the pages in their own way

    /** The set whose pages are open, or that the next page is going to edit. */
    void GetCurrConfigSetInfos(bool& isActive, StringC& name, CCF::ConfigSetProxyPtrT& workingCopy) const;
    /** Opens the page with this controller number, or comes back to it. False when there is none. */
    bool RunController(long id);
    /** Stores what the pages changed so far. False when that fails. */
    bool SaveConfigSetProxy() { return m_spModel->StoreEdited(); }

private:
    /** Opens this page. When the instrument does not have it, the next one in the same direction; false when
     * there is none. */
    bool runPanel(long id, bool forward);
    void end(ConfigSetModelC::EndT how);

    UTL::RefPtrC<ConfigSetModelC> m_spModel = new ConfigSetModelC;
    std::unique_ptr<ConfigPanelFlowC> m_upFlow;
    std::vector<long> m_vPanels;
};

/** The set cannot change under a running program. */
class CnfSetMgmtExecTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override;
};

}  // namespace FWK

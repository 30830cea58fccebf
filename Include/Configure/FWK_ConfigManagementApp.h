#pragma once

#include "Configure/FWK_ConfigSets.h"
#include "Framework/FWK_ExecuteTester.h"

#include "GUI_Application.h"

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
class ConfigManagementAppC : public GUI::ApplicationC {
public:
    /** Owns the flow. */
    explicit ConfigManagementAppC(ConfigPanelFlowC* flow);

    ConfigSetModelC* GetConfigSetModel() const { return m_spModel.get(); }

    void OnActiveControllerClosed(long id, long code) override;

protected:
    /** The pages are left, the changes stored or dropped. */
    virtual void OnConfigFlowEnd() {}
    /** Opens the first page for the selected set; false when it cannot be edited. */
    bool BeginConfigFlow();

private:
    enum DirectionT { FORWARD, BACK };

    /** Opens this page, or the next one in the direction that the instrument has; false when there is none.
     */
    bool runPanel(long id, DirectionT direction);
    void end(bool keep);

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

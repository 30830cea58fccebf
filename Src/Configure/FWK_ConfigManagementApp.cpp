#include "Configure/FWK_ConfigManagementApp.h"

#include "Configure/FWK_ConfigSetManagement.h"
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_CommandListing.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_Messages.h"
#include "Settings/FWK_ConfigController.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_SubSystem.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

constexpr long CTL_SETS = 440;

CCF::CommonConfiguratorC& configurator() { return *CMN::CommonSystemAccessorC::getCommonConfigurator(); }

}  // namespace

ConfigManagementAppC::ConfigManagementAppC(ConfigPanelFlowC* flow) : m_upFlow(flow)
{
    SetCaptionTok(MANAGEMENT_CAPTION_TOK);
    auto* const sets = new ConfigSetManagementControllerC;
    sets->SetModel(m_spModel.get());
    m_upFlow->SetModel(m_spModel.get());
    AddController(CTL_SETS, sets, true);
}

void ConfigManagementAppC::OnActiveControllerClosed(long id, long code)
{
    if (id == CTL_SETS) {
        const bool edit = code == ConfigSetManagementControllerC::CLOSE_NEW ||
                          code == ConfigSetManagementControllerC::CLOSE_EDIT;
        if (!edit || !CPI::HasProperty(CPI::PROP_CONFIG_WIZARD) || !BeginConfigFlow())
            Close(code);
    } else if (code == EC_KEY_CONT) {
        if (!runPanel(m_upFlow->GetNextPanelId(), FORWARD))
            end(true);
    } else if (code == EC_KEY_QUIT) {
        // The page stays behind the question.
        SetActiveController(id);
        const unsigned long answer = ShowMessage(MsgDefC(MSG_STORE_CONFIG_CHANGES));
        if (answer != GUI::MessageDialogC::MR_BACK)
            end(answer == GUI::MessageDialogC::MR_YES);
    } else {
        DestroyController(id);
        std::erase(m_vPanels, id);
        if (!runPanel(m_upFlow->GetPreviousPanelId(), BACK))
            end(false);
    }
}

bool ConfigManagementAppC::BeginConfigFlow()
{
    m_spModel->m_spConfigSetProxy = m_spModel->GetSelectedConfigSet();
    return m_spModel->m_spConfigSetProxy &&
           configurator().editConfigSet(m_spModel->m_spConfigSetProxy) == RC_OK &&
           runPanel(m_upFlow->GetFirstPanelId(), FORWARD);
}

bool ConfigManagementAppC::runPanel(long id, DirectionT direction)
{
    for (; id >= 0; id = direction == FORWARD ? m_upFlow->GetNextPanelId() : m_upFlow->GetPreviousPanelId()) {
        if (GetController(id))
            return SetActiveController(id);
        if (GUI::ControllerC* const panel = m_spModel->CreatePage(static_cast<unsigned long>(id))) {
            m_vPanels.push_back(id);
            return AddController(id, panel, true);
        }
    }
    return false;
}

/** The pages go: the next walk may be through another set. */
void ConfigManagementAppC::end(bool keep)
{
    // The list of the pages may have stored them.
    if (m_spModel->m_spConfigSetProxy)
        m_spModel->EndEditing(keep);
    for (const long id : std::exchange(m_vPanels, {}))
        DestroyController(id);
    SetActiveController(CTL_SETS);
    OnConfigFlowEnd();
}

bool CnfSetMgmtExecTesterC::CanExecute() const
{
    if (GUI::AppMgntC::GetNumberOfRunningCmdTypes(COMMANDS_PROGRAMS, CommandListingC::Instance()) > 0) {
        if (!MessagesDisabled())
            ShowMessage(MsgDefC(MSG_NOT_NOW));
        return false;
    }
    return DefaultExecuteTesterC::CanExecute();
}

}  // namespace FWK

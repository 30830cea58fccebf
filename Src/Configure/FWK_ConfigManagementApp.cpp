/*
 * Runs the management of configuration sets: first the list of sets, then, for a new or edited
 * set, a chain of settings pages whose order comes from the panel flow. The list, the flow and the
 * pages share one model, which holds the working copy being edited. Each closed page leads to the
 * next or the previous one, and running off either end finishes the editing through end(), which
 * closes the remaining pages and returns to the list.
 */
#include "Configure/FWK_ConfigManagementApp.h"

#include "Configure/FWK_ConfigSetManagement.h"
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_CommandListing.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Refusal.h"
#include "Settings/FWK_ConfigController.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_SubSystem.h"
#include "Tokens/common.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

// The pages of the flow are added under their own ids to the same application, so those ids must
// differ from these two.
constexpr long CTL_SETS = 440;
/** A derived application may add a page of its own beside the sets. */
constexpr long CTL_BESIDE_SETS = 441;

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
        // The tests run from left to right, so editing begins only for a new or edited set and
        // with the wizard present. If no page can be opened, the application closes with the code
        // of the list.
        if (!edit || !CPI::HasProperty(CPI::PROP_CONFIG_WIZARD) || !BeginConfigFlow())
            Close(code);
    } else if (code == EC_KEY_QUIT) {
        // The page is made active again before the question, since a yes calls Accept on the
        // active controller and any other way out leaves the user on that page.
        SetActiveController(id);
        OnSHF6Pressed();
    } else {
        // The page can go. When the user comes back to it, it is made anew from the working copy.
        DestroyController(id);
        // m_vPanels may hold only ids whose controller still exists, because end() dereferences
        // each of them.
        std::erase(m_vPanels, id);
        const bool forward = code == EC_KEY_CONT;
        if (!runPanel(forward ? m_upFlow->GetNextPanelId() : m_upFlow->GetPreviousPanelId(), forward))
            end(forward ? ConfigSetModelC::STORE : ConfigSetModelC::LEAVE);
    }
}

void ConfigManagementAppC::OnSHF6Pressed()
{
    const long id = open().empty() ? CTL_SETS : open().back().id;
    if (id == CTL_SETS || id == CTL_BESIDE_SETS) {
        Close(EC_KEY_QUIT);
        return;
    }
    // No drops the changes. Yes stores them, but only if the page accepts its input; otherwise, as
    // with any further answer, editing goes on.
    const unsigned long answer = ShowMessage(MsgDefC(MSG_STORE_CONFIG_CHANGES));
    if (answer == GUI::MessageDialogC::MR_NO)
        end(ConfigSetModelC::DROP);
    else if (answer == GUI::MessageDialogC::MR_YES &&
             dynamic_cast<ConfigControllerI&>(*GetActiveController()).Accept())
        end(ConfigSetModelC::STORE);
}

bool ConfigManagementAppC::BeginConfigFlow()
{
    return m_spModel->BeginEditing() && runPanel(m_upFlow->GetFirstPanelId(), true);
}

bool ConfigManagementAppC::RunController(long id)
{
    if (GetController(id))
        return SetActiveController(id);
    GUI::ControllerC* const panel = m_spModel->CreatePage(static_cast<unsigned long>(id));
    if (!panel)
        return false;
    panel->SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK, this);
    m_vPanels.push_back(id);
    return AddController(id, panel, true);
}

void ConfigManagementAppC::GetCurrConfigSetInfos(bool& isActive, StringC& name,
                                                 CCF::ConfigSetProxyPtrT& workingCopy) const
{
    if (!m_spModel->m_spConfigSetProxy)
        m_spModel->BeginEditing();
    isActive = m_spModel->IsSelectedInfoConfigActive();
    name = m_spModel->GetConfigSetName();
    workingCopy = m_spModel->m_spConfigSetProxy;
}

bool ConfigManagementAppC::runPanel(long id, bool forward)
{
    // Passes over pages that cannot be made, in the direction the user is moving, until one opens
    // or the flow gives a negative id. If the flow gives 7 and then 9 and only 9 opens, the result
    // is true.
    while (id >= 0 && !RunController(id))
        id = forward ? m_upFlow->GetNextPanelId() : m_upFlow->GetPreviousPanelId();
    return id >= 0;
}

/** Closes all pages: the next time the user may edit another set. */
void ConfigManagementAppC::end(ConfigSetModelC::EndT how)
{
    // The list of the pages (QuickAccessControllerC) may have stored the set already.
    if (m_spModel->m_spConfigSetProxy)
        m_spModel->EndEditing(how);
    // The exchange empties the member before the first page is told of its end, so no id of a
    // destroyed page stays behind.
    for (const long id : std::exchange(m_vPanels, {})) {
        // A page that is told of its end takes back what it only tried out, such as the light of the screen.
        const long code = how == ConfigSetModelC::STORE ? EC_KEY_CONT : EC_KEY_QUIT;
        GUI::ControllerC& panel = *GetController(id);
        if (GUI::DialogC* const page = panel.GetActiveDialog())
            page->OnDialogClosed(code);
        panel.OnControllerClosed(code);
        DestroyController(id);
    }
    SetActiveController(CTL_SETS);
    if (how != ConfigSetModelC::LEAVE)
        OnConfigFlowEnd();
}

bool CnfSetMgmtExecTesterC::CanExecute() const
{
    if (GUI::AppMgntC::GetNumberOfRunningCmdTypes(COMMANDS_PROGRAMS, CommandListingC::Instance()) > 0)
        return Refuse(*this, MsgDefC(MSG_NOT_NOW));
    return DefaultExecuteTesterC::CanExecute();
}

}  // namespace FWK

/*
 * Shows the state of the real-time corrections in a tabbed dialog, once the execute tester has
 * found a real-time mode in use. One model is loaded at the start and handed to the pages, so the
 * reference number set in it decides which link they are built for. F5 flips that number and
 * builds the pages again, and F4 opens the correction data in a child controller. A change of the
 * real-time configuration closes the controller instead of reloading the model.
 */
#include "Status/FWK_GpsStatusSurveyRealTime.h"

#include "Framework/FWK_Refusal.h"
#include "NetworkNames.h"
#include "RealTimeModel.h"
#include "Status/FWK_StatusDevices.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ConfigCommand.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_SystemState.h"
#include "Settings/FWK_ConfigWizardCmd.h"

#include "CCF_Configurator.h"
#include "CCF_Items.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "GUI_Desktop.h"
#include "Tokens/Status.h"

namespace FWK {

namespace {

constexpr long CTL_DATA = 0;

const ControllerCommandFactoryC<StatusRealTimeCtrlC, CMD_STATUS_REAL_TIME, 1, MENU_STATUS_REAL_TIME_TOK,
                                MENU_STATUS_REAL_TIME_TOK, 0, StatusRealExecuteTesterC>
    s_command;

/** Null without a device, or when its port cannot be reached; the user is told then. */
GUI::DialogC* NewDevicePage(const ConfigRealTimeModeModelC& model)
{
    const unsigned int port = model.GetPort();
    auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    // Without a configurator the port check is skipped and the page is still attempted.
    if (configurator && !configurator->getInterfController()->isPortAccessable(port)) {
        ShowMessage(MsgDefC(MSG_PORT_OF_STATUS_BUSY, 0, model.GetDevice(port)));
        return nullptr;
    }
    return CPI::HasProperty(CPI::PROP_SECOND_BRAND) ? nullptr
                                                    : NewDeviceStatusPage(port, model.GetConfigSetProxy());
}

}  // namespace

bool StatusRealExecuteTesterC::CanExecute() const
{
    if (!DefaultExecuteTesterC::CanExecute())
        return false;
    // Refuse is reached only when the answer is RTM_None, and its return value then becomes the
    // answer of this method.
    return AskConfigSet(CMD_ASK_REAL_TIME_MODE, {}, RTM_Rover) != RTM_None ||
           Refuse(*this, MsgDefC(GUI::MessageDialogC::MT_INFORMATION, 0, 0, NO_CORRECTIONS_IN_USE_TOK,
                                 GUI::MessageDialogC::MR_OK));
}

StatusRealTimeCtrlC::StatusRealTimeCtrlC() : m_oConfig(this, &StatusRealTimeCtrlC::OnConfigChanged) {}

// A missing model counts as one link, so this can be asked before OnInitController has loaded it.
bool StatusRealTimeCtrlC::HasTwoLinks() const
{
    return m_spModel && m_spModel->GetRealTimeMode() == RTM_Reference &&
           m_spModel->IsRefActive(ConfigRealTimeModeModelC::REFERENCE_2);
}

void StatusRealTimeCtrlC::OnInitController()
{
    m_spModel = LoadRealTimeModel();
    // Leaves before the sensor, the pages or the observer are set up, as the rest of this class
    // expects a mode.
    if (m_spModel->GetRealTimeMode() == RTM_None) {
        Close(EC_KEY_BACK);
        return;
    }
    m_oSensor.ActivateStatusMode();
    SetFunctionKey(KEY_F1, CONT_TOK);
    GetTabbedDialog()->SetCaptionTok(STATUS_CAPTION_TOK);
    GetTabbedDialog()->SetHelpTok(REAL_TIME_HELP_TOK);
    // Must come before AddPages, because it selects the reference in the model from which the
    // pages are built.
    ShowLink();
    AddPages();
    ShowDataKey(0);
    m_oConfig.Attach(GetConfigSubject());
}

void StatusRealTimeCtrlC::ShowLink()
{
    if (HasTwoLinks()) {
        m_spModel->SetRefNo(m_bSecondLink ? ConfigRealTimeModeModelC::REFERENCE_2
                                          : ConfigRealTimeModeModelC::REFERENCE_1);
        // The key names the link it leads to, not the one shown: with link 1 on screen it offers
        // link 2.
        SetFunctionKey(KEY_F5, m_bSecondLink ? REFERENCE_1_KEY_TOK : REFERENCE_2_KEY_TOK);
        SetTitleTok(0, m_bSecondLink ? REFERENCE_2_TITLE_TOK : REFERENCE_1_TITLE_TOK);
    } else {
        const bool isRover = m_spModel->GetRealTimeMode() == RTM_Rover;
        SetTitleTok(0, isRover ? REAL_TIME_TITLE_TOK : REFERENCE_STATUS_TITLE_TOK);
    }
}

void StatusRealTimeCtrlC::AddPages()
{
    GUI::TabbedDialogC& pages = *GetTabbedDialog();
    // The general page has to stay first, since ShowDataKey recognises it by index 0.
    pages.AddPage(new StatusRTGeneralDlgC(m_spModel.get()), TT_GENERAL_TOK);
    if (GUI::DialogC* const device = NewDevicePage(*m_spModel))
        pages.AddPage(device, TT_STAT_RT_DEVICE_TOK);
    const bool isRover = m_spModel->GetRealTimeMode() == RTM_Rover;
    pages.AddPage(new StatusRTReferenceDlgC(m_spModel.get()),
                  NetworkTok(isRover ? m_spModel->GetInput().referenceNetwork : 0, REFERENCE_VIEW_TOK));
}

void StatusRealTimeCtrlC::ShowDataKey(int page)
{
    const int format = m_spModel->GetRealTimeData();
    if (page == 0 && format != RTD_None && format != RTD_WaasEgnosMsat)
        SetFunctionKey(KEY_F4, DATA_KEY_TOK);
    else
        HideFunctionKey(KEY_F4);
}

void StatusRealTimeCtrlC::OnTabChange(unsigned char newPage, unsigned char) { ShowDataKey(newPage); }

void StatusRealTimeCtrlC::OnF4Pressed()
{
    AddController(CTL_DATA, new StatusRTDataCtrlC(m_spModel.get()), true);
}

void StatusRealTimeCtrlC::OnActiveControllerClosed(long id, long) { DestroyController(id); }

void StatusRealTimeCtrlC::OnF5Pressed()
{
    if (!HasTwoLinks())
        return;
    m_bSecondLink = !m_bSecondLink;
    ShowLink();
    // RemovePage gives the page back to the caller, so each one is deleted here. Taking index 0
    // until none is left works with or without a device page.
    while (GetTabbedDialog()->GetPageCount() > 0)
        delete GetTabbedDialog()->RemovePage(0);
    AddPages();
    ShowDataKey(0);
}

void StatusRealTimeCtrlC::OnConfigChanged(unsigned short, unsigned long item)
{
    // The model still holds the old settings at this point, so the controller ends and reads them
    // anew when it is next opened.
    if (item == CCF::RtmeInConfigC::EVENT || item == CCF::RTME_OUT_EVENT || item == CCF::NEW_CONFIG_SET)
        Close(EC_KEY_CONT);
}

}  // namespace FWK

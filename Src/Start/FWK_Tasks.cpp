/*
 * Ties the desktop to the application framework when the application task starts and takes the
 * connection apart when it ends. OnTaskStart gives the desktop its commands, collects the add-ons,
 * attaches the observers and creates the connection states, and opens the main menu last.
 * OnTaskEnd resets the states in the reverse order of their creation, detaches the observers and
 * then cleans up the shared instances. Commands bound by number pass through Command, so a number
 * without a registered factory binds null.
 */
#include "Start/FWK_Tasks.h"

#include "Configure/FWK_ConfigLanguage.h"
#include "DataManagement/FWK_DataManagementModel.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_CommandListing.h"
#include "Framework/FWK_ConfigCommand.h"
#include "Framework/FWK_Sensor.h"
#include "Framework/FWK_SystemState.h"
#include "Interfaces/FWK_BluetoothCtrl.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Map/FWK_MapViewConfig.h"
#include "Points/FWK_UnknownBsPoint.h"
#include "Settings/FWK_ConfigCoding.h"
#include "Settings/FWK_ConfigGpsQualityControl.h"
#include "Start/FWK_KeyMenus.h"
#include "Start/FWK_MainMenu.h"
#include "Status/FWK_IconStatus.h"
#include "Survey/GPM_SetupMeasurementGPS.h"
#include "Transfer/FWK_FirmwareExchangeManager.h"

#include "CPI_Properties.h"
#include "CVT_Converter.h"
#include "GUI_CalculatorDataExchange.h"
#include "GUI_Config.h"
#include "RSC_LangManager.h"

namespace FWK {

namespace {

/** Null when nobody has registered the command: then its icon is not offered. */
std::unique_ptr<UTL::CommandI> Command(unsigned long commandId)
{
    // The factory is looked up once, at the time of binding. A factory that is registered later
    // does not by itself replace a null already handed to the desktop.
    return CommandFactoryContainerC::Instance()->GetFactory(commandId)
               ? std::make_unique<NumberedCommandC>(commandId)
               : nullptr;
}

/** A total station without GNSS functions may have a Tandem antenna, which takes the place of Bluetooth. */
bool HasBluetoothIcon()
{
    if (!IsTotalStation() || CPI::HasProperty(CPI::PROP_TWO_SENSOR_MODES))
        return true;
    // Only an answer of 0 hides the icon. No answer counts as 1, so the icon stays.
    return AskCommand(CMD_ASK_TANDEM).value_or(1) != 0;
}

void BindIcons()
{
    // The returned instance is not used here. The call makes sure that it exists before the icons
    // get their commands, and OnTaskEnd removes it with Cleanup.
    CommonIconStatusC::Instance();
    auto& desktop = *GUI::DesktopC::Instance();
    if (HasBluetoothIcon())
        desktop.SetCommand(ICON_BLUETOOTH, Command(CMD_STATUS_BLUETOOTH));
    if (!CPI::HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY))
        desktop.SetCommand(ICON_LINES_AREAS, Command(CMD_DATA_MANAGEMENT));
    if (!CPI::HasProperty(CPI::PROP_REDUCED_GNSS))
        desktop.SetCommand(ICON_MEMORY, Command(CMD_STATUS_MEMORY));
    desktop.SetCommand(ICON_BATTERY, Command(CMD_STATUS_BATTERY));
    // Built directly and not through Command, so this icon has its command whether or not a
    // factory is registered.
    desktop.SetCommand(ICON_QUICK_CODE, std::make_unique<QuickCodeCommand>());
    if (CPI::HasProperty(CPI::PROP_TWO_SENSOR_MODES)) {
        desktop.SetCommand(ICON_INSTRUMENT_MODE, std::make_unique<InstrModeSelCommand>());
        desktop.SetCommand(ICON_INSTRUMENT_CONFIG, std::make_unique<InstrModeConfCommand>());
    }
}

void BindKeys()
{
    auto& desktop = *GUI::DesktopC::Instance();
    desktop.SetFixKeyCommand(KEY_USER, std::make_unique<UserKeyCommandC>());
    desktop.SetFixKeyCommand(KEY_PROG, std::make_unique<ProgKeyCommandC>());
    desktop.SetFixKeyCommand(KEY_HOTKEY_SETTINGS, Command(CMD_CONFIG_HOTKEYS_USER_MENU));
    desktop.SetCalculatorCommand(Command(CMD_CALCULATOR));
}

}  // namespace

// Follows the same rule as the icons: the caller gets null for a number that has no factory.
std::unique_ptr<UTL::CommandI> DesktopCommandFactoryC::Create(unsigned long commandId)
{
    return Command(commandId);
}

void ApplicationTaskC::OnTaskStart()
{
    auto& desktop = *GUI::DesktopC::Instance();
    desktop.SetCommandListing(CommandListingC::Instance());
    // The desktop receives the address of a member of this task, so OnTaskEnd must set it back to
    // null before the task object goes.
    desktop.SetUserCommandFactory(&m_oHotkeyCommands);
    BindKeys();
    BindIcons();
    // Collecting the add-ons registers their commands. The hotkeys are bound afterwards, so that a
    // hotkey can also refer to an add-on.
    m_oAddOns.Collect();
    BindHotkeys();
    m_oSystemEvents.Attach();
    m_oFirmwareRequests.Attach();
    FirmwareExchangeManagerC::Instance()->attachToSubject();
    BluetoothConnectionStateC::Instance();
    m_upNetworkStates = std::make_unique<NetConnectionStateC>();
    m_upPhoneStates = std::make_unique<GsmConnectionStateC>();
    m_upGatewayStates = std::make_unique<LinkhubConnectionStateC>();
    m_upReceivedSystems = std::make_unique<AutoCrdSysControllerC>();
    m_upSetupFeatures = std::make_unique<SetupFeatureUpdateHelperC>();
    // The language comes before the main menu, which may ask for the PIN first.
    RestoreLanguage();
    GUI::ConfigC::Instance()->Load();
    // The menu opens last, when keys, icons, add-on commands, language and configuration are in
    // place.
    GUI::AppMgntC::SetActiveApp(new AppMainMenuC);
}

void ApplicationTaskC::OnTaskEnd()
{
    // A measurement that goes on in the background may belong to a program, whose library is unloaded below.
    GPM::SetupMeasurmentGPSC::ClearInstance();
    m_upSetupFeatures.reset();
    m_upReceivedSystems.reset();
    m_upGatewayStates.reset();
    m_upPhoneStates.reset();
    m_upNetworkStates.reset();
    FirmwareExchangeManagerC::Instance()->detachFromSubject();
    FirmwareExchangeManagerC::CleanUp();
    m_oFirmwareRequests.Detach();
    m_oSystemEvents.Detach();
    m_oAddOns.Clear();
    CommonIconStatusC::Cleanup();
    BluetoothConnectionStateC::Cleanup();
    LinesAreasManagerC::Cleanup();
    GUI::DesktopC::Instance()->SetUserCommandFactory(nullptr);
    RSC::LangManagerC::cleanup();
    DataManagementNotifyC::Destroy();
    UnknownBsPointCheckManagerC::CleanUp();
    AppSystemInfoC::Cleanup();
    SystemStateC::Cleanup();
    ConfigGpsQualityControlC::Cleanup();
    MapConfigC::Cleanup();
    GUI::CalculatorDataExchangeC::Destroy();
    CVT::ActiveCoordSysC::Uninitialize();
}

}  // namespace FWK

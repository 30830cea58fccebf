#pragma once

#include "CoordSystems/FWK_AutoCrdSys.h"
#include "Interfaces/FWK_ConnectionStates.h"
#include "Points/FWK_SetupFeatureUpdate.h"
#include "Start/FWK_AddOnApplications.h"
#include "Start/FWK_ApplMessage.h"
#include "Start/FWK_SystemEvents.h"

#include "GUI_Desktop.h"
#include "GUI_SubSystem.h"

/**
 * How the instrument starts:
 *
 * - ApplicationTaskC binds keys and icons, registers the commands of the add-on applications and opens
 *   AppMainMenuC.
 * - AppMainMenuC asks for the PIN and the sensor if it has to, shows the main menu and announces the system
 *   start.
 * - FwkApplicationEventProcessC hears of this. It opens the jobs used last and looks at the memory devices;
 *   then the survey goes on that a power cut interrupted, or a program begins that the configuration set
 *   starts by itself.
 */
namespace FWK {

/** The task of screen and input: the first child of ComponentC. */
class PresentationMgrTaskC : public GUI::SubSystemC {
protected:
    void OnTaskStart() override { m_oSystemEvents.Attach(); }
    void OnTaskEnd() override { m_oSystemEvents.Detach(); }

private:
    FwkSystemEventProcessC m_oSystemEvents;
};

/** Makes the commands of the hotkeys. */
class DesktopCommandFactoryC : public GUI::UserCommandFactoryI {
public:
    /** Null, without a word in the log, when nobody registered the command. */
    std::unique_ptr<UTL::CommandI> Create(unsigned long commandId) override;
};

/** The task of the applications, the second child: binds keys and icons and brings up the main menu. */
class ApplicationTaskC : public GUI::DesktopTaskC {
protected:
    void OnTaskStart() override;
    void OnTaskEnd() override;

private:
    DesktopCommandFactoryC m_oHotkeyCommands;
    FwkApplicationEventProcessC m_oSystemEvents;
    LoadedAppMgntC m_oAddOns;
    ApplMessageHandlerC m_oFirmwareRequests;
    std::unique_ptr<NetConnectionStateC> m_upNetworkStates;
    std::unique_ptr<GsmConnectionStateC> m_upPhoneStates;
    std::unique_ptr<LinkhubConnectionStateC> m_upGatewayStates;
    std::unique_ptr<AutoCrdSysControllerC> m_upReceivedSystems;
    std::unique_ptr<SetupFeatureUpdateHelperC> m_upSetupFeatures;
};

}  // namespace FWK

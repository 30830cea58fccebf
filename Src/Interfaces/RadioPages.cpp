/*
 * Offers configuration pages for the radio that brings a rover its corrections. A controller
 * template takes its proxy type, dialog type and device name from a small struct per radio family.
 * Its constructor asks for the default rover radio port, finds the device there or assigns the
 * family's radio to a free port, and then shows the family's dialog or a page with a message. The
 * constant objects at the end connect these controllers with controller ids and command ids.
 */
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Interfaces/FWK_ConfigRadios.h"
#include "Interfaces/FWK_DeviceManagement.h"
#include "Settings/FWK_ConfigController.h"
#include "Settings/FWK_RealTimeModel.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "Tokens/Interfaces.h"
#include "UTL_Log.h"

namespace FWK {

using CCF::ITF::DeviceProxyPtrT;

namespace {

/** Switches corrections over this port on: on the small instrument the radio always serves them. */
void ReceiveOver(unsigned int port)
{
    ConfigRealTimeModeModelC mode;
    UTL_CHECK(mode.LoadConfigData());
    // A mode that is switched on and already uses this port stays untouched, so opening the page
    // again does not reset its other settings. If the mode is off or uses another port, the values
    // below replace them.
    if (mode.GetRealTimeMode() != RTM_None && mode.GetPort() == port)
        return;
    mode.SetRealTimeMode(RTM_Rover);
    mode.SetRealTimeData(RTD_Talvex);
    mode.SetPort(port);
    mode.SetRefSensor(0);
    mode.SetCasterType(0);
    mode.SetPredictionUsed(true);
    mode.SetRefAcceptance(0);
    mode.SetRefNetwork(0);
    mode.SetRefStnId(0);
    UTL_CHECK(mode.StoreConfigData());
}

/** The device on the port. A free port first gets the radio of this name; null when that fails. */
DeviceProxyPtrT RadioOnPort(unsigned int port, const wchar_t* name)
{
    CCF::PortDeviceConfigC ports;
    if (ports.get() != RC_OK)
        return {};
    // Whatever device is on the port is returned, also one of another family. The caller therefore
    // has to check its type before using it.
    if (const DeviceProxyPtrT device = ports.getDeviceOnPort(port))
        return device;
    const auto* const devices = CMN::CommonSystemAccessorC::getCommonConfigurator()->getDeviceCollection();
    const DeviceProxyPtrT radio = devices ? devices->findByName(name) : DeviceProxyPtrT();
    // The order matters: the radio must be found, then put on the port, then activated. The first
    // step that fails ends the chain, and the caller gets null.
    const bool done =
        radio && ports.setDeviceActiveOnPort(radio, port) == RC_OK && ports.activate(true) == RC_OK;
    return done ? radio : DeviceProxyPtrT();
}

// RadioT is the type that the device on the port must have, DialogT is built from a pointer to it,
// and NAME is the text by which the device collection is searched when the port is free. A further
// family needs the same three members.
struct SatellineT {
    using RadioT = CCF::ITF::Sat3ASRadioProxyC;
    using DialogT = Sat3ASRxoTxoConfigRadioDlgC;
    static constexpr const wchar_t* NAME = L"Satelline 3AS";
};
struct ArWestT {
    using RadioT = CCF::ITF::ArWestRadioProxyC;
    using DialogT = ArWestConfigRadioDlgC;
    static constexpr const wchar_t* NAME = L"AW 400";
};
struct PacCrestT {
    using RadioT = CCF::ITF::PacCrestRadioProxyC;
    using DialogT = PacCrestConfigRadioDlgC;
    static constexpr const wchar_t* NAME = L"PacificCrest PDL";
};
struct LoonT {
    using RadioT = CCF::ITF::LoonProxyC;
    using DialogT = LoonConfigRadioDlgC;
    static constexpr const wchar_t* NAME = L"Loon";
};
struct EiderT {
    using RadioT = CCF::ITF::EiderProxyC;
    using DialogT = EiderConfigRadioDlgC;
    static constexpr const wchar_t* NAME = L"Scoter";
};

/** The radio of one family on the port from which a rover takes its corrections. */
template <class Family>
class ConfigRadioControllerC : public ConfigControllerC {
public:
    ConfigRadioControllerC()
    {
        const auto port = static_cast<unsigned int>(CCF::PortDeviceConfigC().getDefaultRoverRadioPort());
        const DeviceProxyPtrT device = RadioOnPort(port, Family::NAME);
        // The cast gives null for a device of another family as well as for no device. With a
        // Satelline on the port, for instance, the ArWest page shows the message below and leaves
        // the port as it is.
        if (auto* radio = dynamic_cast<typename Family::RadioT*>(device.ptr())) {
            // This comes only after the cast has succeeded, so the real-time mode is not turned to
            // a port that holds another device.
            if (CPI::HasProperty(CPI::PROP_REDUCED_GNSS))
                ReceiveOver(port);
            AddDialog(0, new typename Family::DialogT(radio), true);
            return;
        }
        // Both branches add their dialog under id 0, so the controller has one page either way.
        auto* const page = new GUI::StandardDialogC;
        page->SetCaptionTok(CONFIG_CAPTION_TOK);
        page->SetTitleTok(RADIO_CHANNEL_TITLE_TOK);
        page->SetHelpTok(RADIO_HELP_TOK);
        page->ShowMsgStr(
            StringC().Format(StringC(0, OTHER_RADIO_ON_PORT_TOK), DevicesModelC::GetPortName(port)));
        AddDialog(0, page, true);
    }
};

using Sat3ASConfigRadioControllerC = ConfigRadioControllerC<SatellineT>;
using ArWestConfigRadioControllerC = ConfigRadioControllerC<ArWestT>;
using PacCrestConfigRadioControllerC = ConfigRadioControllerC<PacCrestT>;
using LoonConfigRadioControllerC = ConfigRadioControllerC<LoonT>;
using EiderConfigRadioControllerC = ConfigRadioControllerC<EiderT>;

const ControllerFactoryC<ArWestConfigRadioControllerC, CTL_CONFIG_RADIO_ARWEST> s_arWestController;
const ControllerFactoryC<Sat3ASConfigRadioControllerC, CTL_CONFIG_RADIO_SAT3AS> s_satellineController;

// The menu shows the text of the list unless a token of its own is given.
template <class Controller, unsigned long COMMAND, unsigned short LIST_TOK,
          unsigned short MENU_TOK = LIST_TOK>
using RadioCommandT = ControllerCommandFactoryC<Controller, COMMAND, 1, LIST_TOK, MENU_TOK>;

/** The radio is built into the small instrument. */
template <class Controller, unsigned long COMMAND>
class InternalRadioCommandC
    : public RadioCommandT<Controller, COMMAND, CONFIG_RADIO_LIST_TOK, CONFIG_RADIO_MENU_TOK> {
public:
    bool IsAvailable() const override { return CPI::HasProperty(CPI::PROP_REDUCED_GNSS); }
};

using ArWestConfigRadioCtrlCmdFactoryC =
    InternalRadioCommandC<ArWestConfigRadioControllerC, CMD_CONFIG_RADIO_ARWEST>;

class Sat3AsConfigRadioCtrlCmdFactoryC
    : public InternalRadioCommandC<Sat3ASConfigRadioControllerC, CMD_CONFIG_RADIO_SAT3AS> {
public:
    bool IsAvailable() const override
    {
        // On a sensor with the Corvel as internal radio this command is not available, while the
        // one for ArWest still is, because its condition asks for the property alone.
        return InternalRadioCommandC::IsAvailable() &&
               !CCF::SensorTypePropertiesC().usesCorvelAsInternalRadio();
    }
};

// These three do not override IsAvailable, so the property of the small instrument plays no part
// in them here.
const RadioCommandT<LoonConfigRadioControllerC, CMD_CONFIG_RADIO_LOON, LOON_TOK> s_loon;
const RadioCommandT<PacCrestConfigRadioControllerC, CMD_CONFIG_RADIO_PACCREST, PACIFIC_CREST_TOK> s_pacCrest;
const RadioCommandT<EiderConfigRadioControllerC, CMD_CONFIG_RADIO_EIDER, EIDER_TOK> s_eider;
const ArWestConfigRadioCtrlCmdFactoryC s_arWest;
const Sat3AsConfigRadioCtrlCmdFactoryC s_satelline;

}  // namespace

}  // namespace FWK

#include "Interfaces/FWK_Interfaces.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_Sensor.h"
#include "Interfaces/FWK_ConfigIPPort.h"
#include "Interfaces/FWK_ConfigRTDevices.h"
#include "Interfaces/FWK_EditPortDeviceCtrl.h"
#include "Interfaces/FWK_PortCheck.h"
#include "Settings/FWK_DeviceOnPort.h"

#include "CCF_Items.h"
#include "CPI_Properties.h"
#include "Tokens/Interfaces.h"

#include <optional>

namespace FWK {

using CCF::ITF::NO_PORT;

namespace {

/** The port of an item; NO_PORT while it is not used. */
template <class Item>
unsigned int PortOfFirst()
{
    Item item;
    return item.get() == RC_OK && !item.items.empty() && item.items[0].usesPort() ? item.items[0].port
                                                                                  : NO_PORT;
}

unsigned int PortOfAsciiInput()
{
    CCF::AsciiInputConfigC item;
    return item.get() == RC_OK && item.useDevice ? item.port : NO_PORT;
}

unsigned int PortOfInternet()
{
    CCF::SerialNetConfigC item;
    return item.get() == RC_OK && !item.items.empty() && item.items[0].m_bActive ? item.items[0].port
                                                                                 : NO_PORT;
}

template <int NET>
unsigned int PortOfNet()
{
    return CCF::ITF::NET_PORT_1 + NET;
}

struct InterfaceT {
    unsigned short text;
    unsigned long controller;
    unsigned int (*port)();
    DevicesModelC::DMC_DeviceMgntConfig purpose = DevicesModelC::DMC_General;
    unsigned short id = 0;
    /** The interface is a port itself. */
    std::optional<ConfigIPPortModelC::NETPortT> netPort{};
};

using PortsT = EditPortDeviceCtrlC;
constexpr InterfaceT INTERFACES[] = {
    {INTERFACE_REAL_TIME_TOK, CTL_CONFIG_REAL_TIME, PortOfFirst<CCF::RtmeInConfigC>,
     DevicesModelC::DMC_RealTime, PortsT::IFC_ROVER},
    {INTERFACE_ASCII_INPUT_TOK, CTL_CONFIG_ASCII_INPUT, PortOfAsciiInput, DevicesModelC::DMC_AsciiInput,
     PortsT::IFC_ASCII_INPUT},
    {INTERFACE_EXPORT_JOB_TOK, CTL_CONFIG_EXPORT_JOB, PortOfFirst<CCF::ExportJobConfigC>,
     DevicesModelC::DMC_ExportJob, PortsT::IFC_EXPORT_JOB},
    {INTERNET_TOK, CTL_CONFIG_INTERNET, PortOfInternet, DevicesModelC::DMC_Internet, PortsT::IFC_INTERNET},
    {V_NET_1_TOK, CTL_CONFIG_IP_PORT, PortOfNet<0>, DevicesModelC::DMC_General, 0, ConfigIPPortModelC::NET_1},
    {V_NET_2_TOK, CTL_CONFIG_IP_PORT, PortOfNet<1>, DevicesModelC::DMC_General, 0, ConfigIPPortModelC::NET_2},
    {V_NET_3_TOK, CTL_CONFIG_IP_PORT, PortOfNet<2>, DevicesModelC::DMC_General, 0, ConfigIPPortModelC::NET_3},
    {HALO_ANTENNA_TOK, CTL_CONFIG_HALO, PortOfFirst<CCF::HaloAntennaConfigC>, DevicesModelC::DMC_Halo,
     PortsT::IFC_HALO},
};

/** Whether the instrument has a port for the interface. Corrections also need a receiver, or a GNSS antenna
 * on the total station. */
bool isOffered(const InterfaceT& interface)
{
    const bool hasReceiver = IsGnss() || CPI::HasProperty(CPI::PROP_TWO_SENSOR_MODES);
    return interface.netPort || ((interface.id != PortsT::IFC_ROVER || hasReceiver) &&
                                 PortsT::HasPortFor(PortsT::InterfaceT(interface.id)));
}

/** All interfaces of the active configuration set. */
class InterfacesPageC : public InterfacesControllerC {
public:
    void OnInitController() override
    {
        for (short id = 0; id < short(std::size(INTERFACES)); ++id)
            if (isOffered(INTERFACES[id]))
                AddInterface(id);
        SetFunctionKey(KEY_F3, EDIT_KEY_TOK);
        static_cast<ListPageC*>(GetDialog(0))->OnAccepted = [this] { OnF3Pressed(); };
        UpdateFunctionKeys();
    }

    void OnF3Pressed() override
    {
        if (GetSelectedInterface() < 0)
            return;
        const InterfaceT& interface = INTERFACES[GetSelectedInterface()];
        GUI::ControllerC* const page = create(interface.controller);
        if (page && interface.netPort)
            static_cast<ConfigIPPortModelC&>(*page->GetModel()).SetNETPort(*interface.netPort);
    }

    /** Chooses the device of the interface's port. */
    void OnF4Pressed() override
    {
        auto* const devices = new DevicesModelC;
        devices->SetMgntConfig(INTERFACES[GetSelectedInterface()].purpose);
        devices->SetPort(selectedPort());
        devices->SetDevice(DeviceOn(selectedPort()));
        if (GUI::ControllerC* page = create(CTL_DEVICES))
            page->SetModel(devices);
    }

    /** The settings of the device on the interface's port. */
    void OnF5Pressed() override { AddController(1, new ConfigRTDeviceControllerC(selectedPort()), true); }

    void OnActiveControllerClosed(long id, long code) override
    {
        const auto* const devices = dynamic_cast<DevicesModelC*>(GetController(id)->GetModel());
        if (const auto check = CreatePortCheck(); devices && check && code == EC_KEY_CONT) {
            check->SetPort(devices->GetPort());
            check->SetInterfaceConfig(devices->GetMgntConfig());
            check->SetVisitorDevice(devices->GetDevice());
            check->Apply();
        }
        InterfacesControllerC::OnActiveControllerClosed(id, code);
    }

protected:
    void GetInterfaceTexts(short id, StringC& interface, StringC& port, StringC& device) override
    {
        const unsigned int number = INTERFACES[id].port();
        const auto found = DeviceOn(number);
        interface = StringC(0, INTERFACES[id].text);
        port = number == NO_PORT ? StringC(0, NOT_AVAILABLE_TOK) : DevicesModelC::GetPortShortName(number);
        const auto* const listed = DevicesModelC::FindPort(number);
        device = listed && listed->kind == CCF::ITF::PortListElementC::NETWORK
                     ? partnerOf(ConfigIPPortModelC::NETPortT(number - CCF::ITF::NET_PORT_1))
                 : found ? found->getName()
                         : StringC(0, NOT_AVAILABLE_TOK);
    }

    void UpdateFunctionKeys() override
    {
        const auto* const port = DevicesModelC::FindPort(selectedPort());
        const bool takesDevice = port && port->kind != CCF::ITF::PortListElementC::NETWORK;
        SetFunctionKey(KEY_F4, FKDef(DEVICE_KEY_TOK, this, takesDevice));
        const bool hasDevice = port && ConfigRTDeviceControllerC(selectedPort()).CanExecute();
        SetFunctionKey(KEY_F5, hasDevice ? FKDef(DEVICE_SETTINGS_KEY_TOK, this) : FKDef());
    }

private:
    unsigned int selectedPort() const
    {
        return GetSelectedInterface() < 0 ? NO_PORT : INTERFACES[GetSelectedInterface()].port();
    }

    /** Whom a network port talks to. */
    static StringC partnerOf(ConfigIPPortModelC::NETPortT port)
    {
        CCF::NetConfigC network;
        network.get();
        const CCF::NetPortConfigT& settings = network.ports[port];
        return settings.mode == CCF::NetPortConfigT::MODE_SERVER ? StringC(0, SERVER_TOK)
               : settings.hostName.IsEmpty()                     ? StringC(0, NOT_AVAILABLE_TOK)
                                                                 : settings.hostName;
    }

    /** Shows the page; null when this instrument does not have it. */
    GUI::ControllerC* create(unsigned long controllerId)
    {
        GUI::ControllerC* const page =
            ControllerFactoryContainerC::Instance()->CreateController(controllerId, 0, this);
        if (page)
            AddController(1, page, true);
        else
            GetActiveDialog()->ShowMsgTok(NOT_ON_THIS_INSTRUMENT_TOK);
        return page;
    }
};

const ControllerCommandFactoryC<InterfacesPageC, CMD_CONFIG_INTERFACES, 1, INTERFACES_TITLE_TOK,
                                INTERFACES_TITLE_TOK>
    s_interfaces;
const ControllerCommandFactoryC<InterfacesPageC, CMD_CONFIG_COMMUNICATION, 1, CommandFactoryI::NO_TEXT,
                                INTERFACES_TITLE_TOK>
    s_communication;

}  // namespace

}  // namespace FWK

#include "Interfaces/FWK_ConnectGsm.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_StatusController.h"
#include "Interfaces/FWK_DeviceManagement.h"
#include "Settings/FWK_DeviceOnPort.h"
#include "Settings/FWK_RealTimeModel.h"

#include "CCF_Configurator.h"
#include "CCF_Gateways.h"
#include "CCF_Items.h"
#include "CCF_Phones.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "Tokens/Interfaces.h"

#include <algorithm>

namespace FWK {

using CCF::ITF::CnnctDevProxyC;
using CCF::ITF::DeviceProxyPtrT;
using CCF::ITF::NetPortDeviceProxyC;
using CCF::ITF::PhoneProxyC;

namespace {

/** Why a device does not connect, and what the user hears of it. */
constexpr std::pair<long, unsigned long> REFUSALS[] = {{0x3700017, MSG_DEVICE_BLOCKED},
                                                       {0x3700018, MSG_DEVICE_BLOCKED_USED},
                                                       {0x3700019, MSG_PHONE_PIN_REFUSED},
                                                       {0x370001A, MSG_DEVICE_BLOCKED_SIM},
                                                       {0x370001B, MSG_DEVICE_BLOCKED_WAIT}};

/** In ticks of 10 ms. */
constexpr unsigned long PAUSE_BEFORE_NEXT_TRY = 3000;

/** The user has hung up with the command below: the connection is not made again as one that broke. The next
 * point may connect all the same. */
bool s_bHungUpByUser = false;

/** Null also when the device on the port makes no connection of its own. */
DeviceProxyPtrT ConnectingDeviceOn(unsigned int port)
{
    const DeviceProxyPtrT device = DeviceOn(port);
    return dynamic_cast<CnnctDevProxyC*>(device.ptr()) ? device : DeviceProxyPtrT();
}

DeviceProxyPtrT RealTimeDevice()
{
    ConfigRealTimeModeModelC settings;
    return settings.LoadConfigData() && settings.GetInput().usesPort()
               ? ConnectingDeviceOn(settings.GetPort())
               : DeviceProxyPtrT();
}

long Connect(const DeviceProxyPtrT& device, bool tellsSilence = true)
{
    auto* const connection = dynamic_cast<CnnctDevProxyC*>(device.ptr());
    if (!connection)
        return CPI::RCE::RC_FATAL;
    s_bHungUpByUser = false;
    const long result = connection->connect();
    const auto* const refusal = std::ranges::find(REFUSALS, result, &std::pair<long, unsigned long>::first);
    const auto* const net = dynamic_cast<NetPortDeviceProxyC*>(device.ptr());
    if (refusal != std::end(REFUSALS))
        ShowMessage(MsgDefC(refusal->second, 0, DevicesModelC::GetPortName(device->getPortNum())));
    else if (net && (result == RC_OK || result == RC_IVPARAM))
        Tell(StringC().Format(StringC(0, result == RC_OK ? NET_CONNECTS_TOK : NO_HOST_TOK),
                              int(net->getNetPort())));
    else if (result != RC_OK && result != CDV::COM::PHONE_NUMBER_WRONG && tellsSilence)
        Tell(DevicesModelC::GetPortShortName(device->getPortNum()) + L": " + StringC(0, NO_ANSWER_TOK));
    return result;
}

long Disconnect(const DeviceProxyPtrT& device)
{
    auto* const connection = dynamic_cast<CnnctDevProxyC*>(device.ptr());
    return connection ? connection->disconnect() : CPI::RCE::RC_FATAL;
}

// The command that connects and hangs up on any page

void ToggleGsmConnect()
{
    const DeviceProxyPtrT device = RealTimeDevice();
    if (!device) {
        Tell(NO_CONNECTION_TO_MAKE_TOK);
        return;
    }
    s_bHungUpByUser = device->isBusy();
    s_bHungUpByUser ? Disconnect(device) : Connect(device);
}

class ToggleGsmConnectC : public FunctionCommandFactoryC<ToggleGsmConnect, CMD_TOGGLE_GSM_CONNECT,
                                                         TOGGLE_CONNECTION_TOK, CONNECT_MENU_TOK> {
public:
    unsigned short GetMenuTok() const override
    {
        const DeviceProxyPtrT device = RealTimeDevice();
        return device && device->isConnected() ? HANG_UP_MENU_TOK : CONNECT_MENU_TOK;
    }
};

const ToggleGsmConnectC s_toggle;

}  // namespace

ConnectGsmC::ConnectGsmC()
{
    auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    if (auto* ports = configurator ? configurator->getInterfController() : nullptr) {
        m_oObservers.Attach(ports->getPhoneStatusSubject(), this, &ConnectGsmC::OnDeviceStatus);
        m_oObservers.Attach(ports->getGatewayStatusSubject(), this, &ConnectGsmC::OnDeviceStatus);
        m_oObservers.Attach(ports->getNetworkStatusSubject(), this, &ConnectGsmC::OnDeviceStatus);
    }
    if (auto* status = StatusController())
        m_oObservers.Attach(status->getStaticFlagSubject(), this, &ConnectGsmC::OnStaticMode);
    m_oObservers.Attach(m_oPause.GetSubject(), this, &ConnectGsmC::OnPauseEnded);
}

ConnectGsmC::~ConnectGsmC() { hangUpByItself(); }

void ConnectGsmC::UseRealTimeConfigForPort() { useDevice(RealTimeDevice()); }

void ConnectGsmC::SetPort(unsigned int port) { useDevice(ConnectingDeviceOn(port)); }

void ConnectGsmC::useDevice(const DeviceProxyPtrT& device)
{
    m_spDevice = device;
    m_bKept = false;
    if (guide() == PAGE || guide() == INTERNET)
        connectByItself();
    updateKey();
}

void ConnectGsmC::connectByItself()
{
    // The user is told once that the device does not answer, not at each try.
    const bool isTold = m_bKept && m_bSilent;
    const long result = IsBusy() ? RC_OK : FWK::Connect(m_spDevice, !isTold);
    m_bSilent = result == CPI::RCE::RC_NO_ANSWER;
    m_bKept = result == RC_OK || m_bSilent;
    // No event tells that the device is switched on again, so the next try follows after a pause.
    if (m_bSilent)
        m_oPause.SetTimer(PAUSE_BEFORE_NEXT_TRY, 0);
    updateKey();
}

void ConnectGsmC::SetControledFk(FncKeys key, GUI::FunctionKeyEventI* page)
{
    m_eKey = key;
    m_poPage = page;
    updateKey();
}

long ConnectGsmC::Connect()
{
    const long result = FWK::Connect(m_spDevice);
    updateKey();
    return result;
}

long ConnectGsmC::Disconnect() { return FWK::Disconnect(m_spDevice); }

bool ConnectGsmC::IsConnected() const { return m_spDevice && m_spDevice->isConnected(); }

bool ConnectGsmC::IsBusy() const { return m_spDevice && m_spDevice->isBusy(); }

void ConnectGsmC::SetAutoConnectMode(GCM_GsmConnectModeT mode)
{
    if (mode != m_eMode)
        hangUpByItself();
    m_bKept = false;
    m_eMode = mode;
    updateKey();
}

ConnectGsmC::GuideT ConnectGsmC::guide() const
{
    const auto byItself = [this](bool automatic) { return automatic && m_eMode == GCM_Auto ? POINT : USER; };
    if (const auto* phone = dynamic_cast<const PhoneProxyC*>(m_spDevice.ptr()))
        return phone->isGprsMode() ? INTERNET : byItself(phone->getAutoConnect());
    if (const auto* net = dynamic_cast<const NetPortDeviceProxyC*>(m_spDevice.ptr())) {
        CCF::NetConfigC network;
        network.get();
        const CCF::NetPortConfigT& port = network.ports[std::clamp(net->getNetPort() - 1, 0, 2)];
        return port.mode == CCF::NetPortConfigT::MODE_SERVER ? PAGE : byItself(port.autoConnect);
    }
    constexpr unsigned long CONNECTS =
        CCF::ITF::DeviceProxyC::CAP_DIALS_REFERENCE | CCF::ITF::DeviceProxyC::CAP_FINDS_REFERENCE;
    return m_spDevice && (m_spDevice->getCapabilities() & CONNECTS) ? USER : NOBODY;
}

void ConnectGsmC::hangUpByItself()
{
    if ((guide() == POINT || guide() == PAGE) && IsBusy())
        Disconnect();
}

void ConnectGsmC::updateKey()
{
    if (m_poPage) {
        m_poPage->SetFunctionKey(m_eKey, guide() == USER
                                             ? FKDef(IsBusy() ? HANG_UP_KEY_TOK : CONNECT_KEY_TOK, m_poPage)
                                             : FKDef());
    }
}

void ConnectGsmC::OnDeviceStatus(unsigned short, unsigned long)
{
    updateKey();
    if (m_bKept && !IsBusy() && !s_bHungUpByUser)
        m_oPause.SetTimer(PAUSE_BEFORE_NEXT_TRY, 0);
    OnStatusChanged();
}

void ConnectGsmC::OnPauseEnded(unsigned short, unsigned long)
{
    if (m_bKept && !s_bHungUpByUser)
        connectByItself();
}

void ConnectGsmC::OnStaticMode(unsigned short, unsigned long isStatic)
{
    if (isStatic && m_eMode == GCM_Auto && guide() == USER && !IsBusy() &&
        !std::exchange(m_bIsToldToConnect, true))
        FWK::Tell(CONNECT_FIRST_TOK);
    if (guide() != POINT)
        return;
    m_bKept = false;
    if (isStatic)
        connectByItself();
    else if (IsBusy())
        Disconnect();
}

}  // namespace FWK

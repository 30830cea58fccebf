#include "Interfaces/FWK_PortCheck.h"

#include "DeviceLock.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Settings/FWK_DeviceOnPort.h"

#include "CCF_Configurator.h"
#include "CCF_Gateways.h"
#include "CCF_Phones.h"
#include "CCF_Radios.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_Desktop.h"
#include "Tokens/Interfaces.h"

namespace FWK {

using CCF::CommonConfiguratorC;

namespace {

constexpr int BLUETOOTH_DEVICE = 1019;

/** Sorts devices by their class, and leaves a device on its port while another interface uses it. */
class PortCheckC : public CommonPortCheckC {
public:
    long Execute() override
    {
        const auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
        const unsigned long uses = configurator->IsPortUsed(m_uiPort, m_spConfigSet);
        const unsigned long others = uses & ~ownUse();
        if (m_bRemove)
            return others ? LEAVE_ALL : REMOVE_DEVICE;
        // The device is on the port already, and it serves this interface already or can do so beside the
        // others: then there is nothing to ask.
        const bool isOld = isOnPort() && ((uses & ownUse()) || !excludes(others));
        if (!isOld && (uses & CommonConfiguratorC::PORT_RTME_IN) && AreDevicesLocked()) {
            ShowMessage(MsgDefC(MSG_NOT_NOW));
            return REFUSED;
        }
        if (!others || isOld)
            return PUT_DEVICE;
        using GUI::MessageDialogC;
        const unsigned short text = isOnPort() ? PHONE_IS_SHARED_TOK : PORT_IS_SHARED_TOK;
        const MsgDefC question(MessageDialogC::MT_QUESTION, 0,
                               StringC().Format(StringC(0, text), DevicesModelC::GetPortShortName(m_uiPort)),
                               MessageDialogC::MR_YES | MessageDialogC::MR_NO);
        return ShowMessage(question) == MessageDialogC::MR_YES ? PUT_DEVICE : REFUSED;
    }

    IfaceType CheckDeviceForIface(DevicesModelC::DMC_DeviceMgntConfig purpose) override
    {
        using namespace CCF::ITF;
        const DeviceProxyC* const device = m_spDevice.ptr();
        const bool isHalo = dynamic_cast<const MerlinProxyC*>(device);
        const bool isForHalo = purpose == DevicesModelC::DMC_Halo;
        const bool fits =
            isHalo == isForHalo || (isForHalo && device && device->getTypeCode() == BLUETOOTH_DEVICE);
        if (!dynamic_cast<const RS232ProxyC*>(device) || !fits)
            return IFT_None;
        if (dynamic_cast<const RadioProxyC*>(device))
            return IFT_Radio;
        const bool dials =
            dynamic_cast<const PhoneProxyC*>(device) || dynamic_cast<const LinkhubProxyC*>(device);
        return dials ? IFT_Modem : IFT_Other;
    }

private:
    bool isOnPort() const
    {
        // A network port is its own device.
        const auto* const port = DevicesModelC::FindPort(m_uiPort);
        if (port && port->kind == CCF::ITF::PortListElementC::NETWORK)
            return true;
        const auto device = DeviceOn(m_uiPort, m_spConfigSet);
        return device ? device->isSameDevice(m_spDevice.ptr()) : !m_spDevice;
    }

    /** A phone is either in the internet or dials a station. */
    bool excludes(unsigned long others) const
    {
        constexpr unsigned long INTERNET = CommonConfiguratorC::PORT_INTERNET;
        return dynamic_cast<const CCF::ITF::PhoneProxyC*>(m_spDevice.ptr()) && ownUse() &&
               (ownUse() == INTERNET || (others & INTERNET));
    }

    /** The use of the port that the asking page is about. */
    unsigned long ownUse() const
    {
        switch (m_ePurpose) {
        case DevicesModelC::DMC_AsciiInput:
            return CommonConfiguratorC::PORT_ASCII_INPUT;
        case DevicesModelC::DMC_ExportJob:
            return CommonConfiguratorC::PORT_EXPORT_JOB;
        case DevicesModelC::DMC_Internet:
            return CommonConfiguratorC::PORT_INTERNET;
        case DevicesModelC::DMC_RealTime:
            return CommonConfiguratorC::PORT_RTME_IN;
        case DevicesModelC::DMC_Halo:
            return CommonConfiguratorC::PORT_HALO_ANTENNA;
        default:
            return 0;
        }
    }
};

const StandInCommandFactoryC<PortCheckC, CMD_ASK_PORT> s_check;
const StandInCommandFactoryC<PortCheckC, CMD_ASK_PORT_REMOTE> s_checkOfTotalStation;

}  // namespace

DevicesModelC::PT_PortType CommonPortCheckC::GetPortType(unsigned int port)
{
    return DevicesModelC().GetPortType(port);
}

bool CommonPortCheckC::Apply()
{
    const auto* const port = DevicesModelC::FindPort(m_uiPort);
    if (!port) {
        ShowMessage(
            MsgDefC(GUI::MessageDialogC::MT_ALERT, 0, 0, NO_PORT_FOR_THIS_TOK, GUI::MessageDialogC::MR_OK));
        return false;
    }
    const long answer = Execute();
    if (answer == REFUSED || answer == LEAVE_ALL || port->kind == CCF::ITF::PortListElementC::NETWORK)
        return answer != REFUSED;
    const GUI::HourGlasC hourGlass;
    CCF::PortDeviceConfigC ports;
    ports.get(m_spConfigSet);
    ports.setDeviceInactive(ports.getDeviceOnPort(m_uiPort));
    const bool done = (!m_spDevice || answer == REMOVE_DEVICE ||
                       ports.setDeviceActiveOnPort(m_spDevice, m_uiPort) == RC_OK) &&
                      ports.activate(m_spConfigSet, true) == RC_OK;
    if (!done)
        ShowMessage(MsgDefC(MSG_PORT_OF_DEVICE_BUSY, 0, DevicesModelC::GetPortName(m_uiPort)));
    return done;
}

std::unique_ptr<CommonPortCheckC> CreatePortCheck()
{
    const bool remote = CPI::HasProperty(CPI::PROP_TWO_SENSOR_MODES) && IsTotalStation();
    auto command = CommandFactoryContainerC::Instance()->CreateCommandObject(remote ? CMD_ASK_PORT_REMOTE
                                                                                    : CMD_ASK_PORT);
    auto* const check = dynamic_cast<CommonPortCheckC*>(command.get());
    if (check)
        command.release();
    return std::unique_ptr<CommonPortCheckC>(check);
}

}  // namespace FWK

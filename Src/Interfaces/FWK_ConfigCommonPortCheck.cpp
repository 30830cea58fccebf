#include "Interfaces/FWK_PortCheck.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Interfaces/FWK_EditPortDeviceCtrl.h"
#include "Jobs/FWK_AppSystemInfo.h"

#include "CCF_Configurator.h"
#include "CCF_Gateways.h"
#include "CCF_Phones.h"
#include "CCF_Radios.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"

namespace FWK {

using CCF::CommonConfiguratorC;

namespace {

/** Sorts devices by their class, and leaves a device on its port while another interface uses it. */
class PortCheckC : public CommonPortCheckC {
public:
    long Execute() override
    {
        if (!m_bRemove)
            return PUT_DEVICE;
        const auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
        const unsigned long uses = configurator->IsPortUsed(m_uiPort, m_spConfigSet) & ~ownUse();
        return uses ? LEAVE_ALL : REMOVE_DEVICE;
    }

    IfaceType CheckDeviceForIface(DevicesModelC::DMC_DeviceMgntConfig purpose) override
    {
        using namespace CCF::ITF;
        const DeviceProxyC* const device = m_spDevice.ptr();
        const bool halo = dynamic_cast<const MerlinProxyC*>(device);
        if (!dynamic_cast<const RS232ProxyC*>(device) || halo != (purpose == DevicesModelC::DMC_Halo))
            return IFT_None;
        if (dynamic_cast<const RadioProxyC*>(device))
            return IFT_Radio;
        const bool dials =
            dynamic_cast<const PhoneProxyC*>(device) || dynamic_cast<const LinkhubProxyC*>(device);
        return dials ? IFT_Modem : IFT_Other;
    }

private:
    enum { PUT_DEVICE = 1, REMOVE_DEVICE = 2, LEAVE_ALL = 4 };

    /** The use of the port that the asking page is about. */
    unsigned long ownUse() const
    {
        switch (m_unInterfaceConfig) {
        case EditPortDeviceCtrlC::IFC_ASCII_INPUT:
            return CommonConfiguratorC::PORT_ASCII_INPUT;
        case EditPortDeviceCtrlC::IFC_EXPORT_JOB:
            return CommonConfiguratorC::PORT_EXPORT_JOB;
        case EditPortDeviceCtrlC::IFC_INTERNET:
            return CommonConfiguratorC::PORT_INTERNET;
        case EditPortDeviceCtrlC::IFC_ROVER:
            return CommonConfiguratorC::PORT_RTME_IN;
        case EditPortDeviceCtrlC::IFC_HALO:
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

std::unique_ptr<CommonPortCheckC> CreatePortCheck()
{
    const bool remote =
        CPI::HasProperty(CPI::PROP_TWO_SENSOR_MODES) && AppSystemInfoC::GetInstrumentType() == GUI::SP_TPS;
    auto command = CommandFactoryContainerC::Instance()->CreateCommandObject(remote ? CMD_ASK_PORT_REMOTE
                                                                                    : CMD_ASK_PORT);
    auto* const check = dynamic_cast<CommonPortCheckC*>(command.get());
    if (check)
        command.release();
    return std::unique_ptr<CommonPortCheckC>(check);
}

}  // namespace FWK

#include "CCF_Antennas.h"
#include "CCF_Configurator.h"
#include "CCF_Devices.h"
#include "CCF_IdTemplates.h"
#include "CCF_Items.h"
#include "CCF_Stations.h"
#include "CPI_Results.h"
#include "CSC_Exchange.h"
#include "SIM_Instrument.h"
#include "SIM_Receiver.h"
#include "UTL_Log.h"

#include <algorithm>

namespace CCF {

namespace {

template <class T>
T* service()
{
    return SIM::InstrumentC::Instance().service<T>();
}

template <class Config>
Config itemOf(const ConfigSetProxyPtrT& proxy)
{
    Config item;
    item.get(proxy);
    return item;
}

template <class Items>
bool usesPort(const Items& items, unsigned int port)
{
    return std::ranges::any_of(items,
                               [port](const auto& item) { return item.usesPort() && item.port == port; });
}

void note(const char* wish, bool on)
{
    UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "%s: %d\n", wish, on);
}

}  // namespace

long CommonConfiguratorC::getVersion(CommonVersionC& version) const
{
    version = {};
    return RC_OK;
}

long CommonConfiguratorC::getRxVersionInfo(CDV::RxVersionInfoC& version) const
{
    version = SIM::InstrumentC::Instance().receiver().firmware;
    return RC_OK;
}

long CommonConfiguratorC::getLoadedFirmware(int first, std::uint16_t& type, SDI::VersionInfoC& version) const
{
    if (!first)
        return CPI::RC_NA;
    type = SIM::InstrumentC::Instance().platform() == SIM::PLATFORM_GNSS ? FIRMWARE_GNSS
                                                                         : FIRMWARE_TOTAL_STATION;
    version = CommonVersionC().system;
    return RC_OK;
}

bool CommonConfiguratorC::isRtmeInConfigured() const
{
    return std::ranges::any_of(itemOf<RtmeInConfigC>({}).items,
                               [](const RtmeInConfigItemC& item) { return item.useDevice != 0; });
}

unsigned long CommonConfiguratorC::IsPortUsed(unsigned int port, const ConfigSetProxyPtrT& proxy) const
{
    const auto asciiInput = itemOf<AsciiInputConfigC>(proxy);
    const bool internet =
        std::ranges::any_of(itemOf<SerialNetConfigC>(proxy).items,
                            [port](const auto& item) { return item.m_bActive && item.port == port; });
    return (usesPort(itemOf<RtmeInConfigC>(proxy).items, port) ? PORT_RTME_IN : 0) |
           (asciiInput.useDevice && asciiInput.port == port ? PORT_ASCII_INPUT : 0) |
           (usesPort(itemOf<ExportJobConfigC>(proxy).items, port) ? PORT_EXPORT_JOB : 0) |
           (usesPort(itemOf<HaloAntennaConfigC>(proxy).items, port) ? PORT_HALO_ANTENNA : 0) |
           (internet ? PORT_INTERNET : 0);
}

unsigned int CommonConfiguratorC::getRelPort(unsigned int port) const
{
    const auto* controller = service<ITF::CommonInterfControllerC>();
    const ITF::PortInfoC* info = controller ? controller->getPortInfo(port) : nullptr;
    return info ? info->getDisplayNumber() : 0;
}

void CommonConfiguratorC::restrictRemoteControl(bool restrict)
{
    note("Remote control restricted", restrict);
}

void CommonConfiguratorC::setRxInTouchScreenCalibMode(bool calibrating)
{
    using CSC::AXC::ExchangeTouchCalibC;
    note("Touch screen in calibration", calibrating);
    // The firmware asks the applications for a page on which the user touches the screen. Their answer ends
    // the calibration.
    if (calibrating)
        service<CSC::AXC::ZuzExchangeControllerC>()->Send<ExchangeTouchCalibC>(
            {}, [this](const ExchangeTouchCalibC&) { setRxInTouchScreenCalibMode(false); });
}

void CommonConfiguratorC::enableApplDbgWriter(bool enable) { note("Debug output of applications", enable); }

IDG::IdGeneratorCollectionC* CommonConfiguratorC::getIdGeneratorCollection()
{
    return service<IDG::IdGeneratorCollectionC>();
}

ANT::AntennaProxyCollectionC* CommonConfiguratorC::getAntennaCollection()
{
    return service<ANT::AntennaProxyCollectionC>();
}

ITF::CommonInterfControllerC* CommonConfiguratorC::getInterfController()
{
    return service<ITF::CommonInterfControllerC>();
}

ITF::DeviceProxyCollectionC* CommonConfiguratorC::getDeviceCollection()
{
    return service<ITF::DeviceProxyCollectionC>();
}

ITF::StationProxyCollectionC* CommonConfiguratorC::getStationCollection()
{
    return service<ITF::StationProxyCollectionC>();
}

ITF::HostProxyCollectionC* CommonConfiguratorC::getHostCollection()
{
    return service<ITF::HostProxyCollectionC>();
}

}  // namespace CCF

#include "CCF_Devices.h"

#include "CCF_Configurator.h"
#include "CCF_Gateways.h"
#include "CCF_Phones.h"
#include "CCF_Radios.h"
#include "CPI_Results.h"
#include "SIM_Devices.h"
#include "SIM_Instrument.h"
#include "Store/Store.h"
#include "UTL_Clock.h"

#include <algorithm>
#include <cwctype>

namespace CCF {

namespace ITF {

namespace {

struct FactoryDeviceT {
    std::int16_t typeCode;
    const wchar_t* name;
};

constexpr const wchar_t* SERIAL_DEVICE = L"RS232";
constexpr const wchar_t* GSM_PHONE = L"GSM phone";
constexpr const wchar_t* HALO_ANTENNA = L"Halo";
constexpr const wchar_t* BLUETOOTH_DEVICE = L"Bluetooth";
constexpr const wchar_t* NET_DEVICES[] = {L"NET 1", L"NET 2", L"NET 3"};

constexpr FactoryDeviceT FACTORY_DEVICES[] = {
    {0, SERIAL_DEVICE},
    {3, L"Osprey"},
    {1005, L"Satelline 3AS"},
    {1020, L"AW 400"},
    {1001, L"PacificCrest PDL"},
    {1027, L"Loon"},
    {1030, L"Scoter"},
    {2004, L"WIT 2410"},
    {1007, L"Modem"},
    {1009, GSM_PHONE},
    {1008, L"CDMA phone"},
    {1021, L"TDMA phone"},
    {1032, L"UMTS phone"},
    {1018, L"Linkhub"},
    {1023, HALO_ANTENNA},
    {1019, BLUETOOTH_DEVICE},
    {2000, NET_DEVICES[0]},
    {2000, NET_DEVICES[1]},
    {2000, NET_DEVICES[2]},
};

constexpr int COMMAND_TIME = 500;

DeviceProxyCollectionC& collection()
{
    return *SIM::InstrumentC::Instance().service<DeviceProxyCollectionC>();
}

SIM::DevicesC& surroundings() { return SIM::InstrumentC::Instance().devices(); }

}  // namespace

DeviceProxyC* NewDevice(std::int16_t typeCode)
{
    const auto make = [&]() -> DeviceProxyC* {
        switch (typeCode) {
        case 3:
            return new TalvexOspreyProxyC;
        case 1000:
            return new RadioProxyC;
        case 1001:
            return new PacCrestRadioProxyC;
        case 1002:
            return new PacCrRFMRadioProxyC;
        case 1003:
            return new Sat2ASxRadioProxyC;
        case 1004:
            return new Sat2ASxeRadioProxyC;
        case 40:
        case 1005:
        case 1029:
            return new Sat3ASRadioProxyC;
        case 1020:
            return new ArWestRadioProxyC;
        case 1026:
            return new ArWestRxoRadioProxyC;
        case 1027:
            return new LoonProxyC;
        case 1030:
            return new EiderProxyC;
        case 1031:
            return new SmewRadioProxyC;
        case 2004:
            return new WIT2410ProxyC;
        case 1007:
        case 1009:
            return new PhoneProxyC;
        case 1008:
            return new PhoneCdmaProxyC;
        case 1021:
            return new PhoneUSProxyC;
        case 1032:
        case 1034:
            return new PhoneUMTSProxyC;
        case 1018:
            return new LinkhubProxyC;
        case 1023:
            return new MerlinProxyC;
        case 2000:
            return new NetPortDeviceProxyC;
        default:
            return new RS232ProxyC;
        }
    };
    DeviceProxyC* device = make();
    device->m_nTypeCode = typeCode;
    return device;
}

unsigned int DeviceProxyC::getPortNum() const
{
    PortDeviceConfigC ports;
    ports.get();
    return ports.getPortToDevice(m_sName);
}

bool DeviceProxyC::isConnected() const { return surroundings().isPlugged(m_sName); }

long DeviceProxyC::refresh()
{
    const std::string* stored = SIM::Store().find({SIM::TableT::Devices, place(), ""});
    if (!stored)
        return CPI::RCE::RC_NOTOK;
    take(*stored);
    return RC_OK;
}

long DeviceProxyC::activateChanges() { return collection().change(this); }

long DeviceProxyC::getFactorySettings()
{
    if (m_ucGenerator != CREATED_BY_FACTORY)
        return CPI::RC_NA;
    refresh();
    const DeviceProxyPtrT fresh = NewDevice(m_nTypeCode);
    fresh->m_sName = m_sName;
    fresh->m_ucGenerator = m_ucGenerator;
    FieldsC::read(FieldsC::write("", *fresh), *this);
    return activateChanges();
}

long DeviceProxyC::sendCommand(const std::uint8_t* bytes, std::uint16_t count)
{
    if (!isPlugged())
        return CPI::RCE::RC_NO_ANSWER;
    surroundings().receive(m_sName, std::string(bytes, bytes + count));
    return RC_OK;
}

bool DeviceProxyC::isPlugged() const { return surroundings().isPlugged(m_sName); }

long DeviceProxyC::readMemory(std::string& text) const
{
    const std::string* stored = SIM::Store().find({SIM::TableT::Devices, place(), ""});
    if (!stored || !isPlugged())
        return CPI::RCE::RC_NO_ANSWER;
    text = *stored;
    return RC_OK;
}

long DeviceProxyC::writeMemory(const std::string& text)
{
    return SIM::Store().write({SIM::TableT::Devices, place(), ""}, text) ? RC_OK : CPI::RCE::RC_FAILED;
}

long RS232ProxyC::setRemoteBridgeAddr(const StringC& address)
{
    // The address that is printed on a device has colons.
    std::wstring digits = address.Str();
    std::erase(digits, L':');
    const bool isNumber = std::ranges::all_of(digits, [](wchar_t c) { return std::iswxdigit(c); });
    if (address.GetLength() > BRIDGE_ADDRESS_LENGTH || !isNumber)
        return RC_IVPARAM;
    m_sBridgeAddress = digits;
    return RC_OK;
}

long RS232ProxyC::searchBluetoothDevices(std::vector<BSS::HAL::DevNameAddressPairT>& found) const
{
    found = surroundings().bluetooth;
    return RC_OK;
}

long RS232ProxyC::startCommand(std::uint16_t command)
{
    if (!isPlugged())
        return CPI::RCE::RC_NO_ANSWER;
    UTL::CallQueueC::PostAt(UTL::ClockC::Ticks() + COMMAND_TIME,
                            [command] { surroundings().commandCompleted.notify(command, 0); });
    return RC_OK;
}

BSS::TSK::SubjectC* RS232ProxyC::getCommandCompletedSubject() { return &surroundings().commandCompleted; }

unsigned long RS232ProxyC::getCapabilities() const { return CAP_SERIAL_BLUETOOTH; }

void RS232ProxyC::accept(DeviceProxyVisitorC& visitor) { visitor.visitRS232(this); }

DeviceProxyCollectionC::DeviceProxyCollectionC()
{
    if (SIM::Store().select(SIM::TableT::Devices).empty())
        addFactoryDevices();
}

DeviceProxyPtrT DeviceProxyCollectionC::clone(const DeviceProxyPtrT& device) const
{
    const DeviceProxyPtrT made = copy(device);
    made->m_ucGenerator = DeviceProxyC::CREATED_BY_USER;
    return made;
}

long DeviceProxyCollectionC::addFactoryDevices()
{
    long result = RC_OK;
    for (const FactoryDeviceT& factory : FACTORY_DEVICES) {
        if (findByName(factory.name))
            continue;
        const DeviceProxyPtrT device = NewDevice(factory.typeCode);
        device->m_sName = factory.name;
        device->m_ucGenerator = DeviceProxyC::CREATED_BY_FACTORY;
        if (const long done = insert(device); done != RC_OK)
            result = done;
    }
    return result;
}

DeviceProxyPtrT DeviceProxyCollectionC::getNetPortDevice(unsigned int netPort) const
{
    return netPort >= 1 && netPort <= std::size(NET_DEVICES) ? findByName(NET_DEVICES[netPort - 1])
                                                             : DeviceProxyPtrT();
}

}  // namespace ITF

using ITF::NO_PORT;

namespace {

bool isPort(unsigned int port)
{
    const auto* controller = SIM::InstrumentC::Instance().service<ITF::CommonInterfControllerC>();
    return controller && controller->getPortInfo(port);
}

}  // namespace

PortDeviceConfigC::PortDeviceConfigC()
{
    const SIM::EditionT edition = SIM::InstrumentC::Instance().edition();
    if (edition == SIM::EDITION_TOTAL_STATION) {
        at(4).device = ITF::HALO_ANTENNA;
        at(2).device = ITF::BLUETOOTH_DEVICE;
    } else {
        at(1).device = ITF::SERIAL_DEVICE;
        if (edition != SIM::EDITION_REDUCED_TOTAL_STATION)
            at(4).device = ITF::GSM_PHONE;
    }
    for (unsigned int number = 0; number < std::size(ITF::NET_DEVICES); ++number)
        at(ITF::NET_PORT_1 + number).device = ITF::NET_DEVICES[number];
}

const PortDeviceConfigC::PortT* PortDeviceConfigC::find(unsigned int port) const
{
    const auto found = std::ranges::find(ports, port, &PortT::port);
    return found != ports.end() ? &*found : nullptr;
}

PortDeviceConfigC::PortT& PortDeviceConfigC::at(unsigned int port)
{
    if (const PortT* found = find(port))
        return const_cast<PortT&>(*found);
    return ports.emplace_back(PortT{.port = std::uint8_t(port)});
}

ITF::DeviceProxyPtrT PortDeviceConfigC::getDeviceOnPort(unsigned int port) const
{
    const PortT* found = find(port);
    return found && !found->device.IsEmpty() ? ITF::collection().findByName(found->device)
                                             : ITF::DeviceProxyPtrT();
}

unsigned int PortDeviceConfigC::getPortToDevice(const StringC& device) const
{
    const auto found = std::ranges::find(ports, device, &PortT::device);
    return found != ports.end() && !device.IsEmpty() ? found->port : NO_PORT;
}

long PortDeviceConfigC::setDeviceActiveOnPort(const ITF::DeviceProxyPtrT& device, unsigned int port)
{
    if (!device || !isPort(port))
        return RC_IVPARAM;
    setDeviceInactive(device);
    at(port).device = device->getName();
    return RC_OK;
}

long PortDeviceConfigC::setDeviceInactive(const ITF::DeviceProxyPtrT& device)
{
    const unsigned int port = getPortToDevice(device);
    if (port == NO_PORT)
        return CPI::RC_NA;
    at(port).device = {};
    return RC_OK;
}

long PortDeviceConfigC::getPortSettings(unsigned int port, ITF::RS232PortSettingsT& settings) const
{
    const PortT* found = find(port);
    settings = found ? found->settings : ITF::RS232PortSettingsT();
    return RC_OK;
}

long PortDeviceConfigC::setPortSettings(unsigned int port, const ITF::RS232PortSettingsT& settings)
{
    if (!isPort(port))
        return RC_IVPARAM;
    at(port).settings = settings;
    return RC_OK;
}

void PortDeviceConfigC::renameDevice(const StringC& from, const StringC& to)
{
    if (const unsigned int port = getPortToDevice(from); port != NO_PORT)
        at(port).device = to;
}

}  // namespace CCF

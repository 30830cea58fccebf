#include "Interfaces/FWK_DeviceManagement.h"

#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_ListPage.h"
#include "Framework/FWK_ListView.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Interfaces/FWK_ConfigRS232.h"
#include "Interfaces/FWK_PortCheck.h"
#include "Settings/FWK_DeviceOnPort.h"
#include "Settings/FWK_EachConfigSet.h"

#include "CCF_Configurator.h"
#include "CCF_Phones.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "GUI_Desktop.h"
#include "Tokens/Interfaces.h"
#include "UTL_Log.h"

#include <algorithm>

namespace FWK {

using CCF::ITF::DeviceProxyC;
using CCF::ITF::DeviceProxyPtrT;
using CCF::ITF::NO_PORT;
using CCF::ITF::PortListElementC;
using CPI::HasProperty;

namespace {

const ControllerFactoryC<DevicesControllerC, CTL_DEVICES> s_controller;

// Names

struct DeviceKindT {
    std::int16_t typeCode;
    unsigned short text;
};

/** By rising code. */
constexpr DeviceKindT KINDS[] = {
    {0, V_DEV_MGNT_RS232_TOK},
    {1, V_DEV_MGNT_RS232_TOK},
    {2, TOTAL_STATION_DEVICE_TOK},
    {3, OSPREY_TOK},
    {4, TOTAL_STATION_DEVICE_TOK},
    {5, TOTAL_STATION_DEVICE_TOK},
    {6, TOTAL_STATION_DEVICE_TOK},
    {40, V_SATEL_M3_TR1_TOK},
    {1000, RADIO_TOK},
    {1001, PACIFIC_CREST_TOK},
    {1002, PACIFIC_CREST_RFM_TOK},
    {1003, SATELLINE_2ASX_TOK},
    {1004, SATELLINE_2ASXE_TOK},
    {1005, SATELLINE_3AS_TOK},
    {1007, MODEM_TOK},
    {1008, CDMA_PHONE_TOK},
    {1009, GSM_PHONE_TOK},
    {1010, GSM_PHONE_TOK},
    {1011, GSM_PHONE_TOK},
    {1012, GSM_PHONE_TOK},
    {1013, GSM_PHONE_TOK},
    {1014, GSM_PHONE_TOK},
    {1015, GSM_PHONE_TOK},
    {1016, GSM_PHONE_TOK},
    {1017, GSM_PHONE_TOK},
    {1018, V_LINKHUB_TOK},
    {1019, P_BLUETOOTH_TOK},
    {1020, ARWEST_TOK},
    {1021, TDMA_PHONE_TOK},
    {1023, HALO_ANTENNA_TOK},
    {1024, RADIO_TOK},
    {1025, RADIO_TOK},
    {1026, ARWEST_RXO_TOK},
    {1027, LOON_TOK},
    {1029, SATELLINE_3AS_TOK},
    {1030, EIDER_TOK},
    {1031, SMEW_TOK},
    {1032, UMTS_PHONE_TOK},
    {1033, MODEM_TOK},
    {1034, UMTS_PHONE_TOK},
    {2000, NETWORK_PORT_TOK},
    {2001, SERIAL_DEVICE_TOK},
    {2002, SERIAL_DEVICE_TOK},
    {2003, SERIAL_DEVICE_TOK},
    {2004, WIT_2410_TOK},
    {2005, RADIO_TOK},
    {2006, SERIAL_DEVICE_TOK},
    {2007, SERIAL_DEVICE_TOK},
    {2008, SERIAL_DEVICE_TOK},
    {2009, SERIAL_DEVICE_TOK},
    {2010, SERIAL_DEVICE_TOK},
    {2011, SERIAL_DEVICE_TOK},
    {2015, SERIAL_DEVICE_TOK},
    {2016, SERIAL_DEVICE_TOK},
};

/** Devices that one type covers, but that have a name of their own. */
struct NamedKindT {
    std::int16_t typeCode;
    const wchar_t* name;
    unsigned short text;
};
constexpr NamedKindT NAMED_KINDS[] = {{3, L"Talvex Vireo", VIREO_TOK},
                                      {1001, L"Intuicom Q7 DL", INTUICOM_TOK},
                                      {1001, L"Intuicom Q7 DR", INTUICOM_TOK}};

CCF::ITF::CommonInterfControllerC* Ports()
{
    auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    return configurator ? configurator->getInterfController() : nullptr;
}

CCF::ITF::DeviceProxyCollectionC* Devices()
{
    auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    return configurator ? configurator->getDeviceCollection() : nullptr;
}

/** Whether the ports have the names that stand on the housing of the instrument. */
bool HasNamedPorts()
{
    return HasProperty(CPI::PROP_TWO_SENSOR_MODES) || HasProperty(CPI::PROP_REDUCED_GNSS);
}

unsigned short FormatOfPort(const PortListElementC& port)
{
    if (port.kind == PortListElementC::NETWORK)
        return V_NET_PORT_TOK;
    if (port.bluetooth)
        return V_SERIAL_PORT_BLUETOOTH_TOK;
    if (IsTotalStation() && port.displayNumber <= 2)
        return port.displayNumber == 1 ? V_SERIAL_PORT_LEMO_TOK : V_SERIAL_PORT_HOTSHOE_TOK;
    return V_SERIAL_PORT_TOK;
}

}  // namespace

StringC DevicesModelC::GetPortName(unsigned int port)
{
    const PortListElementC* const found = FindPort(port);
    if (!found)
        return {};
    return HasNamedPorts() ? StringC(0, found->nameToken)
                           : StringC().Format(StringC(0, FormatOfPort(*found)), int(found->displayNumber));
}

StringC DevicesModelC::GetPortShortName(unsigned int port)
{
    const PortListElementC* const found = FindPort(port);
    if (!found)
        return {};
    const bool network = found->kind == PortListElementC::NETWORK;
    return HasNamedPorts() ? StringC(0, found->nameToken)
                           : StringC().Format(StringC(0, network ? V_NET_PORT_TOK : V_SERIAL_PORT_TOK),
                                              int(found->displayNumber));
}

unsigned short DevicesModelC::GetPortNameNumber(unsigned int port)
{
    const PortListElementC* const found = FindPort(port);
    return found ? found->displayNumber : 0;
}

StringC DevicesModelC::GetDeviceTypeAsString(const DeviceProxyC* device, unsigned int port)
{
    if (!device) {
        const StringC format = HasNamedPorts() ? StringC(L"<%s>") : StringC(0, NO_DEVICE_ON_PORT_TOK);
        return FindPort(port) ? StringC().Format(format, GetPortName(port)) : StringC(0, NONE_TOK);
    }
    const auto isOfKind = [&](const NamedKindT& kind) {
        return kind.typeCode == device->getTypeCode() && device->getName() == kind.name;
    };
    if (const auto* named = std::ranges::find_if(NAMED_KINDS, isOfKind); named != std::end(NAMED_KINDS))
        return StringC(0, named->text);
    const auto* const kind =
        std::ranges::lower_bound(KINDS, device->getTypeCode(), {}, &DeviceKindT::typeCode);
    return kind != std::end(KINDS) && kind->typeCode == device->getTypeCode() ? StringC(0, kind->text)
                                                                              : StringC();
}

const CCF::ITF::PortListC& DevicesModelC::GetPortList()
{
    static const CCF::ITF::PortListC none;
    return Ports() ? Ports()->getPortList() : none;
}

const PortListElementC* DevicesModelC::FindPort(unsigned int port)
{
    const auto found = std::ranges::find(GetPortList(), port, &PortListElementC::port);
    return found == GetPortList().end() ? nullptr : &*found;
}

bool DevicesModelC::IsBluetoothPort(unsigned int port)
{
    const PortListElementC* const found = FindPort(port);
    return found && (found->bluetooth || found->role == PortListElementC::BLUETOOTH_BRIDGE);
}

DevicesModelC::PT_PortType DevicesModelC::GetPortType(unsigned int port) const
{
    const PortListElementC* const found = FindPort(port);
    if (!found)
        return PT_NoPort;
    if (found->kind != PortListElementC::ORDINARY)
        return PT_OtherPort;
    return DeviceOn(port, GetConfigSetProxy()) ? PT_DevicePort : PT_FreePort;
}

// The lists

class DevicesDialogC : public ListPageC {
public:
    DevicesDialogC(GUI::FunctionKeyI& controller, unsigned int port)
        : ListPageC(controller, new GUI::ListMultiColCtrlC), m_uiPort(port)
    {
        SetCaptionTok(CONFIG_CAPTION_TOK);
        SetHelpTok(DEVICES_HELP_TOK);
        GetTable()->AddColTok(NAME_TOK, 0, COL_NAME);
        GetTable()->AddColTok(T_DEV_MGNT_TYPE_TOK, 0, COL_TYPE);
        GetTable()->AddColTok(T_DEV_MGNT_CREATOR_TOK, 0, COL_CREATOR);
        for (const int second : {COL_TYPE, COL_CREATOR}) {
            AddView(*GetTable(), {{ListColsT::CW_AUTO, ListColsT::AL_LEFT, COL_NAME},
                                  {ListColsT::CW_16, ListColsT::AL_RIGHT, second}});
        }
        GetTable()->SetConfig(0);
    }

    void Clear()
    {
        m_aDevices.clear();
        GetTable()->DestroyAll();
    }

    /** Null stands for no device. */
    void Add(const DeviceProxyPtrT& device)
    {
        const auto row = static_cast<unsigned short>(m_aDevices.size());
        m_aDevices.push_back(device);
        GetTable()->AddRow(row);
        const StringC type = DevicesModelC::GetDeviceTypeAsString(device.ptr(), m_uiPort);
        GetTable()->SetCellStr(COL_NAME, row, device ? device->getName() : type);
        if (device) {
            const bool factory = device->getGenerator() == DeviceProxyC::CREATED_BY_FACTORY;
            GetTable()->SetCellStr(COL_TYPE, row, type);
            GetTable()->SetCellTok(COL_CREATOR, row, factory ? MADE_BY_FACTORY_TOK : MADE_BY_USER_TOK, 0);
        }
    }

    /** False when it is not in the list. */
    bool Select(const DeviceProxyPtrT& device)
    {
        const auto found = std::ranges::find_if(m_aDevices, [&](const DeviceProxyPtrT& one) {
            return one ? one->isSameDevice(device.ptr()) : !device;
        });
        return found != m_aDevices.end() &&
               GetTable()->SetSelectedId(static_cast<unsigned short>(found - m_aDevices.begin()));
    }

    bool HasSelection() const { return GetTable()->GetSelectedId() < m_aDevices.size(); }
    DeviceProxyPtrT GetSelected() const
    {
        return HasSelection() ? m_aDevices[GetTable()->GetSelectedId()] : DeviceProxyPtrT();
    }

private:
    enum { COL_NAME, COL_TYPE, COL_CREATOR };

    unsigned int m_uiPort;
    std::vector<DeviceProxyPtrT> m_aDevices;
};

namespace {

bool FindsInternet(const DeviceProxyC* device)
{
    const auto* const phone = dynamic_cast<const CCF::ITF::PhoneProxyC*>(device);
    return phone && phone->getGprsCmdValidity();
}

}  // namespace

int DevicesControllerC::offeredFilters() const
{
    return (isForInternet() ? DLF_GprsPhones : DLF_None) |
           (DevicesModelC::IsBluetoothPort(devices().GetPort()) ? DLF_Rs232Only : DLF_None);
}

bool DevicesControllerC::isVisible(const DeviceProxyC& device) const
{
    constexpr unsigned long BLUETOOTH =
        DeviceProxyC::CAP_SERIAL_BLUETOOTH | DeviceProxyC::CAP_BLUETOOTH_BRIDGE;
    return (!(m_iFilters & DLF_GprsPhones) || FindsInternet(&device)) &&
           (!(m_iFilters & DLF_Rs232Only) || (device.getCapabilities() & BLUETOOTH));
}

void DevicesControllerC::OnInitController()
{
    const DeviceProxyPtrT& device = devices().GetDevice();
    m_iFilters = offeredFilters();
    if (device && !FindsInternet(device.ptr()))
        m_iFilters &= ~DLF_GprsPhones;
    createLists();
    SetFunctionKey(KEY_F2, NEW_KEY_TOK);
    SetFunctionKey(KEY_F3, EDIT_KEY_TOK);
    SetFunctionKey(KEY_F4, DELETE_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F5, DEFAULTS_KEY_TOK);
    fill(devices().GetDevice());
}

unsigned short DevicesControllerC::getTitle() const
{
    return m_iFilters & DLF_Rs232Only    ? BLUETOOTH_DEVICES_TITLE_TOK
           : m_iFilters & DLF_GprsPhones ? INTERNET_DEVICES_TITLE_TOK
                                         : DEVICES_TITLE_TOK;
}

void DevicesControllerC::createLists()
{
    const auto purpose = devices().GetMgntConfig();
    const bool reducedSerial = purpose == DevicesModelC::DMC_RealTime && devices().GetPort() == 5 &&
                               HasProperty(CPI::PROP_REDUCED_GNSS) &&
                               HasProperty(CPI::PROP_REDUCED_PORT_KEYS) &&
                               !HasProperty(CPI::PROP_SECOND_BRAND);
    constexpr int ONE_LIST[] = {4, 5, 6, DevicesModelC::DMC_Internet, DevicesModelC::DMC_Halo, 11};
    if (std::ranges::find(ONE_LIST, int(purpose)) != std::end(ONE_LIST) || reducedSerial ||
        HasProperty(CPI::PROP_NO_INSTRUMENT_SELECTION)) {
        m_aLists.fill(new DevicesDialogC(*this, devices().GetPort()));
        AddDialog(DLG_DEVICES, m_aLists.front(), true);
        return;
    }
    auto* const tabs = new GUI::TabbedDialogC;
    tabs->SetCaptionTok(CONFIG_CAPTION_TOK);
    constexpr unsigned short TABS[] = {TT_DEV_MGNT_RADIOS_TOK, TT_DEV_MGNT_MODEMS_GSM_TOK,
                                       TT_DEV_MGNT_OTHERS_TOK};
    for (std::size_t kind = 0; kind < m_aLists.size(); ++kind) {
        if (kind == CommonPortCheckC::IFT_Modem &&
            (HasProperty(CPI::PROP_NO_HELP) || HasProperty(CPI::PROP_NO_GSM_PAGES)))
            continue;
        m_aLists[kind] = new DevicesDialogC(*this, devices().GetPort());
        tabs->AddPage(m_aLists[kind], TABS[kind]);
    }
    AddDialog(DLG_DEVICES, tabs, true);
}

void DevicesControllerC::fillLists()
{
    std::vector<std::pair<DevicesDialogC*, DeviceProxyPtrT>> marked;
    for (DevicesDialogC* list : m_aLists) {
        if (list && list->HasSelection())
            marked.emplace_back(list, list->GetSelected());
        if (list)
            list->Clear();
    }
    m_aLists[CommonPortCheckC::IFT_Other]->Add({});
    const auto check = CreatePortCheck();
    if (check && Devices()) {
        check->SetPort(devices().GetPort());
        CCF::ITF::DeviceProxyIteratorC all(Devices());
        for (DeviceProxyPtrT device = all.first(); device; device = all.next()) {
            check->SetVisitorDevice(device);
            const auto kind = check->CheckDeviceForIface(devices().GetMgntConfig());
            const bool suits = !isForInternet() || kind == CommonPortCheckC::IFT_Modem;
            if (isVisible(*device) && suits && kind < CommonPortCheckC::IFT_None && m_aLists[kind])
                m_aLists[kind]->Add(check->GetDeviceProxy());
        }
    }
    for (const auto& [list, device] : marked)
        list->Select(device);
}

void DevicesControllerC::fill(const DeviceProxyPtrT& selected)
{
    fillLists();
    auto* const tabs = dynamic_cast<GUI::TabbedDialogC*>(GetDialog(DLG_DEVICES));
    for (DevicesDialogC* list : m_aLists) {
        if (list && list->Select(selected)) {
            for (int page = 0; tabs && page < tabs->GetPageCount(); ++page)
                if (tabs->GetDialogAtTabIndex(page) == list)
                    tabs->SelectPage(page);
            break;
        }
    }
    GetDialog(DLG_DEVICES)->SetTitleTok(getTitle());
    if (offeredFilters())
        SetFunctionKey(KEY_SHIFT_F4, m_iFilters ? ALL_DEVICES_KEY_TOK : FILTER_KEY_TOK);
}

DevicesDialogC& DevicesControllerC::shownList() const
{
    GUI::DialogC* const dialog = GetDialog(DLG_DEVICES);
    auto* const tabs = dynamic_cast<GUI::TabbedDialogC*>(dialog);
    return static_cast<DevicesDialogC&>(tabs ? *tabs->GetActivePageDialog() : *dialog);
}

void DevicesControllerC::OnF1Pressed()
{
    if (!shownList().HasSelection())
        return;
    const DeviceProxyPtrT device = shownList().GetSelected();
    CCF::PortDeviceConfigC ports;
    UTL_CHECK(ports.get(devices().GetConfigSetProxy()) == RC_OK);
    const unsigned int port = ports.getPortToDevice(device);
    if (port != NO_PORT && port != devices().GetPort()) {
        ShowMessage(MsgDefC(MSG_DEVICE_ON_OTHER_PORT, 0, DevicesModelC::GetPortName(port)));
        return;
    }
    devices().SetDevice(device);
    Close(EC_KEY_CONT);
}

void DevicesControllerC::OnF2Pressed()
{
    const DeviceProxyPtrT pattern = shownList().GetSelected();
    const auto* const serial = dynamic_cast<CCF::ITF::RS232ProxyC*>(pattern.ptr());
    if (!serial) {
        ShowMessage(MsgDefC(MSG_CHOOSE_DEVICE));
        return;
    }
    const DeviceProxyPtrT device = Devices()->clone(pattern);
    device->setName(shownList().GetTable()->GetSearchStr());
    auto* const settings = new ConfigRS232ModelC;
    settings->SetDevice(dynamic_cast<CCF::ITF::RS232ProxyC*>(device.ptr()), true);
    edit(settings, CTL_NEW);
}

void DevicesControllerC::OnF3Pressed()
{
    const DeviceProxyPtrT device = shownList().GetSelected();
    auto* const serial = dynamic_cast<CCF::ITF::RS232ProxyC*>(device.ptr());
    const bool bare = shownList().HasSelection() && !device && DevicesModelC::FindPort(devices().GetPort());
    if (!serial && !bare)
        return;
    auto* const settings = new ConfigRS232ModelC;
    settings->SetConfigSetProxy(devices().GetConfigSetProxy());
    if (serial)
        settings->SetDevice(serial, false);
    else
        settings->SetPortNum(devices().GetPort());
    edit(settings, CTL_EDIT);
}

void DevicesControllerC::edit(ConfigRS232ModelC* settings, long id)
{
    AddController(id, new ConfigRS232ControllerC(settings), true);
}

void DevicesControllerC::OnActiveControllerClosed(long id, long code)
{
    DeviceProxyPtrT selected = shownList().GetSelected();
    if (code == EC_KEY_CONT) {
        selected = static_cast<ConfigRS232ModelC*>(GetController(id)->GetModel())->GetDevice();
        // The user has to see the device just stored: a filter that would hide it goes.
        if (selected && !FindsInternet(selected.ptr()))
            m_iFilters &= ~DLF_GprsPhones;
        fill(selected);
    }
    DestroyController(id);
}

void DevicesControllerC::OnF4Pressed()
{
    const DeviceProxyPtrT device = shownList().GetSelected();
    if (!device) {
        ShowMessage(MsgDefC(MSG_CHOOSE_DEVICE));
        return;
    }
    CCF::PortDeviceConfigC ports;
    UTL_CHECK(ports.get(devices().GetConfigSetProxy()) == RC_OK);
    if (ports.getPortToDevice(device) != NO_PORT) {
        ShowMessage(MsgDefC(MSG_DEVICE_IN_USE_NOT_DELETED));
        return;
    }
    const auto uses = [&device](const CCF::ConfigSetProxyPtrT& set) {
        CCF::PortDeviceConfigC ofSet;
        return ofSet.get(set) == RC_OK && ofSet.getPortToDevice(device) != NO_PORT;
    };
    if (!MayDelete(device->getName(), uses))
        return;
    if (Devices()->remove(device) != RC_OK) {
        shownList().ShowMsgTok(DEVICE_NOT_DELETED_TOK);
        return;
    }
    GUI::ListMultiColCtrlC& table = *shownList().GetTable();
    const unsigned short row = table.GetSelectedId();
    fillLists();
    // The next device has moved up to its row, unless it was the last one.
    if (!table.SetSelectedId(row))
        table.SetSelectedId(row - 1);
}

void DevicesControllerC::OnSHF4Pressed()
{
    m_iFilters = m_iFilters ? DLF_None : offeredFilters();
    fill(shownList().GetSelected());
}

void DevicesControllerC::OnSHF5Pressed()
{
    const GUI::HourGlasC hourGlass;
    const DeviceProxyPtrT selected = shownList().GetSelected();
    const bool done = Devices()->addFactoryDevices() == RC_OK;
    fill(selected);
    if (!done)
        shownList().ShowMsgTok(DEFAULTS_NOT_SET_TOK);
}

}  // namespace FWK

#pragma once

#include "Settings/FWK_ConfigController.h"

#include "CCF_Devices.h"

#include <array>

namespace FWK {

/** The choice of a device for one port; and the names of ports and devices. */
class DevicesModelC : public ConfigModelC {
public:
    /** What the device is for. Add-on applications use the numbers between. */
    enum DMC_DeviceMgntConfig {
        DMC_General = 0,
        DMC_RealTime = 1,
        DMC_AsciiInput = 2,
        DMC_ExportJob = 3,
        DMC_Internet = 8,
        DMC_Halo = 10
    };
    enum PT_PortType { PT_NoPort = 0, PT_DevicePort = 1, PT_OtherPort = 2, PT_FreePort = 3 };

    /** Empty for a port that the instrument does not have. */
    static StringC GetPortName(unsigned int port);
    static StringC GetPortShortName(unsigned int port);
    /** The number in the name of the port. */
    static unsigned short GetPortNameNumber(unsigned int port);
    /** The kind of the device in words. Without a device, words for a port on which there is none. */
    static StringC GetDeviceTypeAsString(const CCF::ITF::DeviceProxyC* device,
                                         unsigned int port = CCF::ITF::NO_PORT);

    static const CCF::ITF::PortListC& GetPortList();
    /** Null for a port that the instrument does not have. */
    static const CCF::ITF::PortListElementC* FindPort(unsigned int port);
    /** Whether the device on this port is reached over Bluetooth. */
    static bool IsBluetoothPort(unsigned int port);

    /** The type of the port in the model's configuration set. */
    PT_PortType GetPortType(unsigned int port) const;

    UTL_FIELD(CCF::ITF::DeviceProxyPtrT, Device, {})
    UTL_FIELD(DMC_DeviceMgntConfig, MgntConfig, DMC_General)
    UTL_FIELD(unsigned int, Port, CCF::ITF::NO_PORT)
};

class DevicesDialogC;

/** The devices that suit a port, from which the user takes one; makes, changes and deletes devices. */
class DevicesControllerC : public ConfigControllerC {
public:
    DevicesControllerC() { SetModel(new DevicesModelC); }

    void OnInitController() override;
    void OnActiveControllerClosed(long id, long code) override;

    void OnF1Pressed() override;
    void OnF2Pressed() override;
    void OnF3Pressed() override;
    void OnF4Pressed() override;
    void OnSHF4Pressed() override;
    void OnSHF5Pressed() override;

private:
    enum { DLG_DEVICES = 0, CTL_NEW = 2, CTL_EDIT = 3 };
    /** Filters that hide devices which cannot work on the port. */
    enum DeviceListFilterT { DLF_None = 0, DLF_GprsPhones = 1, DLF_Rs232Only = 2 };

    DevicesModelC& devices() const { return static_cast<DevicesModelC&>(*GetModel()); }
    bool isForInternet() const { return devices().GetMgntConfig() == DevicesModelC::DMC_Internet; }
    /** DeviceListFilterT bits that make sense for the port and its purpose. */
    int offeredFilters() const;
    bool isVisible(const CCF::ITF::DeviceProxyC& device) const;

    unsigned short getTitle() const;
    void createLists();
    void fillLists();
    /** Marks the device in its list. */
    void fill(const CCF::ITF::DeviceProxyPtrT& selected);
    DevicesDialogC& shownList() const;
    void edit(class ConfigRS232ModelC* settings, long id);

    /** By the kind of device; null where this instrument does not show the kind. */
    std::array<DevicesDialogC*, 3> m_aLists{};
    int m_iFilters = DLF_None;
};

}  // namespace FWK

#pragma once

#include "CCF_ConfigItem.h"
#include "CCF_Ports.h"
#include "CCF_Records.h"
#include "CPI_Results.h"

#include <cstdint>
#include <vector>

namespace CCF::ITF {

class DeviceProxyVisitorC;

/**
 * A device that can be configured on a port. Several objects may stand for the same device: each holds its
 * own changes until activateChanges, but what the device itself keeps or does, such as the channel of a
 * radio, is the same for all of them.
 */
class DeviceProxyC : public RecordC {
public:
    enum { CREATED_BY_USER = 0, CREATED_BY_FACTORY = 1 };
    enum CapabilityT : unsigned long {
        CAP_SERIAL_BLUETOOTH = 1 << 0,
        CAP_DIALS_REFERENCE = 1 << 1,
        CAP_FINDS_REFERENCE = 1 << 2,
        CAP_BLUETOOTH_BRIDGE = 1 << 16
    };

    const StringC& getName() const { return m_sName; }
    /** At most 16 characters; the rest is cut. */
    void setName(const StringC& name) { m_sName = name.Left(16); }
    std::int16_t getTypeCode() const { return m_nTypeCode; }
    std::uint8_t getGenerator() const { return m_ucGenerator; }

    /** The port on which the active set has the device, or NO_PORT. */
    unsigned int getPortNum() const;
    bool isSameDevice(const DeviceProxyC* device) const { return device && isSameRecord(*device); }

    /** CapabilityT bits. */
    virtual unsigned long getCapabilities() const { return 0; }
    /** Whether the device answers and, if it makes connections as a phone does, is connected. */
    virtual bool isConnected() const;
    /** Whether the device has a connection or is making one. */
    virtual bool isBusy() const { return false; }

    /** Calls the visitor's function for this kind of device. */
    virtual void accept(DeviceProxyVisitorC&) {}

    /** Takes the values as they are stored now; RC_NOTOK when the device is gone. */
    long refresh();
    /** 0 when the changes are kept. A device that gets another name keeps its ports in all sets. */
    long activateChanges();
    /** Puts back the settings that the device left the factory with, and keeps them. RC_NA for a device of
     * the user. */
    long getFactorySettings();

    /** RC_NO_ANSWER when the device is not there. */
    long sendCommand(const std::uint8_t* bytes, std::uint16_t count);

    StringC recordName() const override { return m_sName; }
    void exchange(FieldsC& fields) override
    {
        fields.list("name, typeCode, generator", m_sName, m_nTypeCode, m_ucGenerator);
    }

protected:
    bool isPlugged() const;

    /** Reads what the device itself keeps. RC_NO_ANSWER when it is not there. */
    template <class Memory>
    long ask(Memory& memory) const
    {
        std::string text;
        const long result = readMemory(text);
        if (result == RC_OK)
            FieldsC::read(text, memory);
        return result;
    }

    /** Has the device itself keep these values, at once. */
    template <class Memory>
    long tell(const Memory& memory)
    {
        std::string text;
        const long result = readMemory(text);
        return result == RC_OK ? writeMemory(FieldsC::write(text, memory)) : result;
    }

private:
    friend class DeviceProxyCollectionC;
    friend DeviceProxyC* NewDevice(std::int16_t typeCode);

    long readMemory(std::string& text) const;
    long writeMemory(const std::string& text);

    StringC m_sName;
    std::int16_t m_nTypeCode = 0;
    std::uint8_t m_ucGenerator = CREATED_BY_USER;
};

using DeviceProxyPtrT = BSS::UTI::SmartPtrC<DeviceProxyC>;

/** A device without a name, of the class that belongs to its type code. */
DeviceProxyC* NewDevice(std::int16_t typeCode);

/** A device on a serial line, as all are but NET 1 to 3. */
class RS232ProxyC : public DeviceProxyC {
public:
    const RS232PortSettingsT& getPortSettings() const { return m_oSettings; }
    void setPortSettings(const RS232PortSettingsT& settings) { m_oSettings = settings; }

    static constexpr int BRIDGE_ADDRESS_LENGTH = 17;
    /** Bluetooth address of the bridge through which the device is reached, in hexadecimal digits. */
    const StringC& getRemoteBridgeAddr() const { return m_sBridgeAddress; }
    /** Refused when the address is too long or no hexadecimal number; colons are left out. An empty one
     * removes the bridge. */
    long setRemoteBridgeAddr(const StringC& address);
    /** Lists the Bluetooth devices in reach. */
    long searchBluetoothDevices(std::vector<BSS::HAL::DevNameAddressPairT>& found) const;

    /** 0 when the command has begun. When it has ended, getCommandCompletedSubject tells its number as the
     * event, with data 0 for success. */
    long startCommand(std::uint16_t command);
    BSS::TSK::SubjectC* getCommandCompletedSubject();

    unsigned long getCapabilities() const override;
    void accept(DeviceProxyVisitorC& visitor) override;
    void exchange(FieldsC& fields) override
    {
        DeviceProxyC::exchange(fields);
        fields.list("settings, bridgeAddress", m_oSettings, m_sBridgeAddress);
    }

private:
    RS232PortSettingsT m_oSettings{.local = true, .baudRate = 38'400};
    StringC m_sBridgeAddress;
};

/** A device that makes a connection of its own. */
class CnnctDevProxyC {
public:
    virtual ~CnnctDevProxyC() = default;

    /** 0 when the device has begun to connect; the status subjects tell the rest. */
    virtual long connect() = 0;
    virtual long disconnect() = 0;

    /** Whether the device connects by itself. */
    bool getAutoConnect() const { return m_bAutoConnect; }
    void setAutoConnect(bool automatic) { m_bAutoConnect = automatic; }

protected:
    bool m_bAutoConnect = false;
};

/** For whatever treats the kinds of devices in different ways: a derived class overrides the visits that it
 * needs, and the others do nothing. */
class DeviceProxyVisitorC {
public:
    virtual ~DeviceProxyVisitorC() = default;

    virtual void visitRS232(class RS232ProxyC*) {}
    virtual void visitRadio(class RadioProxyC*) {}
    virtual void visitSat3ASRadio(class Sat3ASRadioProxyC*) {}
    virtual void visitSat2ASxRadio(class Sat2ASxRadioProxyC*) {}
    virtual void visitSat2ASxeRadio(class Sat2ASxeRadioProxyC*) {}
    virtual void visitPacCrestRadio(class PacCrestRadioProxyC*) {}
    virtual void visitPacCrRFMRadio(class PacCrRFMRadioProxyC*) {}
    virtual void visitArWestRadio(class ArWestRadioProxyC*) {}
    virtual void visitLoonRadio(class LoonProxyC*) {}
    virtual void visitEiderRadio(class EiderProxyC*) {}
    virtual void visitSmewRadio(class SmewRadioProxyC*) {}
    virtual void visitWIT2410Radio(class WIT2410ProxyC*) {}
    virtual void visitPhone(class PhoneProxyC*) {}
    virtual void visitPhoneUS(class PhoneUSProxyC*) {}
    virtual void visitPhoneCdma(class PhoneCdmaProxyC*) {}
    virtual void visitLinkhub(class LinkhubProxyC*) {}
};

class DeviceProxyCollectionC : public RecordCollectionC<DeviceProxyC> {
public:
    /** Adds the factory devices when the instrument has no devices. */
    DeviceProxyCollectionC();

    /** A copy that counts as made by the user. It is no part of the collection until it is inserted. */
    DeviceProxyPtrT clone(const DeviceProxyPtrT& device) const;

    /** Puts back the factory devices that are missing. */
    long addFactoryDevices();
    /** The device that stands for NET 1, 2 or 3; null for another number. */
    DeviceProxyPtrT getNetPortDevice(unsigned int netPort) const;
};

using DeviceProxyIteratorC = RecordIteratorC<DeviceProxyCollectionC>;

}  // namespace CCF::ITF

namespace CCF {

/** Which device is on which port, and how each port is set. */
class PortDeviceConfigC : public UserConfigC<PortDeviceConfigC> {
public:
    static constexpr std::uint16_t EVENT = 2012;

    static constexpr const char* NAME = "PortDevice";

    PortDeviceConfigC();

    /** Null when the port is free. */
    ITF::DeviceProxyPtrT getDeviceOnPort(unsigned int port) const;
    /** NO_PORT when the device is on none. */
    unsigned int getPortToDevice(const StringC& device) const;
    unsigned int getPortToDevice(const ITF::DeviceProxyPtrT& device) const
    {
        return device ? getPortToDevice(device->getName()) : ITF::NO_PORT;
    }

    /** Puts the device on this port, in place of the one that is there. The port where the device was before
     * is then free. */
    long setDeviceActiveOnPort(const ITF::DeviceProxyPtrT& device, unsigned int port);
    long setDeviceInactive(const ITF::DeviceProxyPtrT& device);

    short getDefaultRoverRadioPort() const { return 4; }

    long getPortSettings(unsigned int port, ITF::RS232PortSettingsT& settings) const;
    long setPortSettings(unsigned int port, const ITF::RS232PortSettingsT& settings);

    /** The port of a device that has been renamed gets the new name. */
    void renameDevice(const StringC& from, const StringC& to);

    STORED_FIELDS(ports)

protected:
    KindT kind() const override { return {NAME, EVENT}; }

private:
    struct PortT {
        std::uint8_t port = 0;
        /** Empty when the port is free. */
        StringC device{};
        ITF::RS232PortSettingsT settings{};

        STORED_FIELDS(port, device, settings)
    };

    const PortT* find(unsigned int port) const;
    PortT& at(unsigned int port);

    std::vector<PortT> ports;
};

}  // namespace CCF

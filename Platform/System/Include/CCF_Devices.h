#pragma once

#include "CCF_ConfigItem.h"
#include "CCF_Ports.h"
#include "CCF_Records.h"

#include <cstdint>
#include <vector>

namespace CCF::ITF {

/** A device that can be configured on a port. Each holds its own changes until they are activated. */
class DeviceProxyC : public RecordC {
public:
    enum { CREATED_BY_USER = 0, CREATED_BY_FACTORY = 1 };

    const StringC& getName() const { return m_sName; }
    /** At most 16 characters; the rest is cut. */
    void setName(const StringC& name) { m_sName = name.Left(16); }
    std::int16_t getTypeCode() const { return m_nTypeCode; }
    std::uint8_t getGenerator() const { return m_ucGenerator; }

    /** The port on which the active set has the device, or NO_PORT. */
    unsigned int getPortNum() const;
    bool isSameDevice(const DeviceProxyC* device) const { return device && isSameRecord(*device); }

    /** 0 when the changes are kept. A device that gets another name keeps its ports in all sets. */
    long activateChanges();

    StringC recordName() const override { return m_sName; }
    void exchange(FieldsC& fields) override
    {
        fields.list("name, typeCode, generator", m_sName, m_nTypeCode, m_ucGenerator);
    }

private:
    friend class DeviceProxyCollectionC;

    StringC m_sName;
    std::int16_t m_nTypeCode = 0;
    std::uint8_t m_ucGenerator = CREATED_BY_USER;
};

using DeviceProxyPtrT = BSS::UTI::SmartPtrC<DeviceProxyC>;

class DeviceProxyCollectionC : public RecordCollectionC<DeviceProxyC> {
public:
    /** With the factory devices when there are none. */
    DeviceProxyCollectionC();

    /** A copy made by the user that is no part of the collection until it is inserted. */
    DeviceProxyPtrT clone(const DeviceProxyPtrT& device) const;

    /** Puts back the factory devices that are missing. */
    long addFactoryDevices();
    /** The device of NET 1 to 3. */
    DeviceProxyPtrT getNetPortDevice(unsigned int netPort) const;
};

using DeviceProxyIteratorC = RecordIteratorC<DeviceProxyCollectionC>;

}  // namespace CCF::ITF

namespace CCF {

/** Which device is on which port, and how each port is set. */
class PortDeviceConfigC : public UserConfigC<PortDeviceConfigC> {
public:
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

    /** Takes the device off its port, and the port's device off it. */
    long setDeviceActiveOnPort(const ITF::DeviceProxyPtrT& device, unsigned int port);
    long setDeviceInactive(const ITF::DeviceProxyPtrT& device);

    short getDefaultRoverRadioPort() const { return 4; }

    long getPortSettings(unsigned int port, ITF::RS232PortSettingsT& settings) const;
    long setPortSettings(unsigned int port, const ITF::RS232PortSettingsT& settings);

    /** The set's device of the first name has the second one now. */
    void renameDevice(const StringC& from, const StringC& to);

    STORED_FIELDS(ports)

protected:
    KindT kind() const override { return {NAME, 2012}; }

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

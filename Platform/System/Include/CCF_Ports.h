#pragma once

#include "BSS_Task.h"
#include "CCF_Fields.h"

#include <cstdint>
#include <vector>

namespace BSS::HAL {

/** A Bluetooth device that a search found. */
struct DevNameAddressPairT {
    char name[18] = "";
    /** Hexadecimal digits, never 0. */
    char address[18] = "";
};

}  // namespace BSS::HAL

namespace CCF::ITF {

struct RS232PortSettingsT {
    bool local = false;
    bool parityEnabled = false;
    bool parityOdd = false;
    bool twoStopBits = false;
    std::uint8_t dataBits = 8;
    std::uint32_t baudRate = 115'200;

    STORED_FIELDS(local, parityEnabled, parityOdd, twoStopBits, dataBits, baudRate)
};

/** Stands for no port. */
inline constexpr unsigned int NO_PORT = 65535;
/** NET 1; NET 2 and NET 3 follow. */
inline constexpr unsigned int NET_PORT_1 = 11;

struct PortListElementC {
    enum KindT : std::uint8_t {
        /** A device can be configured on it. */
        ORDINARY = 0,
        NETWORK = 1,
        HALO = 2,
    };
    enum RoleT : std::uint8_t { NO_ROLE = 0, USB = 2, BLUETOOTH_BRIDGE = 4 };

    std::uint8_t port;
    KindT kind;
    std::uint8_t displayNumber;
    bool bluetooth;
    RoleT role;
    std::uint16_t nameToken;
};

using PortListC = std::vector<PortListElementC>;

class PortInfoC {
public:
    explicit PortInfoC(const PortListElementC& port) : m_oPort(port) {}

    bool isNetworkPort() const { return m_oPort.kind == PortListElementC::NETWORK; }
    std::uint8_t getDisplayNumber() const { return m_oPort.displayNumber; }
    /** 1 is Bluetooth. */
    std::uint8_t getConnectionKind() const { return m_oPort.bluetooth; }
    std::uint16_t getNameToken() const { return m_oPort.nameToken; }
    std::uint16_t getShortNameToken() const { return m_oPort.nameToken; }
    /** Lists the Bluetooth devices in reach. */
    void searchBluetoothDevices(std::vector<BSS::HAL::DevNameAddressPairT>& found) const;

private:
    PortListElementC m_oPort;
};

/** The instrument's ports, and what their devices report. */
class CommonInterfControllerC {
public:
    CommonInterfControllerC();

    const PortListC& getPortList() const { return m_aPorts; }
    /** Null when the instrument has no such port. */
    const PortInfoC* getPortInfo(unsigned int port) const;
    bool isPortAccessable(unsigned int port) const { return getPortInfo(port); }

    /** Event: port, data: state of its phone; or event 256 + port: Bluetooth link, data 9 up, 2, 6 and 8
     * pending. */
    BSS::TSK::SubjectC* getPhoneStatusSubject() { return &m_oPhoneStatus; }
    /** Event: state, data: port. */
    BSS::TSK::SubjectC* getGatewayStatusSubject() { return &m_oGatewayStatus; }
    /** Event: number of the NET port, data 1 up, 0 down. */
    BSS::TSK::SubjectC* getNetworkStatusSubject() { return &m_oNetworkStatus; }
    BSS::TSK::SubjectC* getTcpIpStatusSubject() { return &m_oNetworkStatus; }
    /** Event 0 and 3: connected; 1, 4 and 5: failed. */
    BSS::TSK::SubjectC* getNtripStatusSubject() { return &m_oNtripStatus; }

private:
    PortListC m_aPorts;
    std::vector<PortInfoC> m_aInfos;
    BSS::TSK::SubjectC m_oPhoneStatus;
    BSS::TSK::SubjectC m_oGatewayStatus;
    BSS::TSK::SubjectC m_oNetworkStatus;
    BSS::TSK::SubjectC m_oNtripStatus;
};

}  // namespace CCF::ITF

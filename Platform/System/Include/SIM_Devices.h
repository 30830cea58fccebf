#pragma once

#include "BSS_Task.h"
#include "CCF_Ports.h"

#include <functional>
#include <map>
#include <set>
#include <string>

namespace SIM {

struct ReferenceStationT;

/** The devices around the instrument as they are at the moment, each under its name. */
class DevicesC {
public:
    /** States of a connection, numbered as phones do it. */
    enum LinkT { LINK_READY = 3, LINK_DOWN = 5, LINK_COMING = 7, LINK_UP = 9 };

    DevicesC() { watchBluetooth(); }
    DevicesC(const DevicesC&) = delete;
    DevicesC& operator=(const DevicesC&) = delete;
    ~DevicesC();

    void plug(const StringC& device) { m_mStates[device].plugged = true; }
    void unplug(const StringC& device);
    bool isPlugged(const StringC& device) const;

    /** Phones and gateways find their network. */
    bool network = true;
    /** The PIN that the phones want; empty when they want none. */
    StringC phonePin;

    LinkT link(const StringC& device) const;
    /** Begins to connect. After a few seconds the link is up, or down when there is no network, and `done` is
     * called. The link ends by itself when the settings name another partner, or when nothing uses the port
     * any more. */
    void connect(const StringC& device, std::function<void(LinkT)> done);
    void disconnect(const StringC& device);
    /** Milliseconds that the link has been up. */
    long long connectedFor(const StringC& device) const;

    /** The plain bytes that the instrument has sent to the device last. */
    const std::string& received(const StringC& device) { return m_mStates[device].received; }
    void receive(const StringC& device, const std::string& bytes) { m_mStates[device].received = bytes; }

    /** The devices that can be found by Bluetooth. */
    std::vector<BSS::HAL::DevNameAddressPairT> bluetooth = {
        {"1231 Harrier", "1d1d1d1"}, {"123456 Falcon", "1f1f1f1f1f"}, {"123456 Buzzard", "1f1f1998554"}};

    /** Event: number of the command, data 0: done. */
    BSS::TSK::SubjectC commandCompleted;

    /** Whether the port has a device that answers and, if it makes connections, is connected. */
    bool isOpen(unsigned int port) const;
    /** Whether corrections of the station come in through the port. */
    bool carries(unsigned int port, const ReferenceStationT& station) const;
    /** Whether the device on the port connects to the internet, where the NTRIP casters are. */
    bool reachesInternet(unsigned int port) const;

private:
    struct StateT {
        bool plugged = true;
        LinkT link = LINK_READY;
        /** The posted call that ends the dialling, then the one that looks whether the partner is still the
         * same. */
        unsigned long next = 0;
        std::string partner;
        long long connected = 0;
        std::string received;
    };

    void setLink(const StringC& device, LinkT link);
    void watch(const StringC& device);
    void watchBluetooth();
    void reportBluetooth();

    std::map<StringC, StateT> m_mStates;
    /** Ports whose Bluetooth link is up. */
    std::set<unsigned int> m_aLinked;
    unsigned long m_ulNextLook = 0;
};

}  // namespace SIM

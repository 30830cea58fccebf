#pragma once

#include "CCF_Phones.h"
#include "OBS_Observer.h"

#include <map>

namespace FWK {

/** Tells the user and the message log how the phones of all ports connect. */
class GsmConnectionStateC : public OBS::CommandC {
public:
    GsmConnectionStateC();

private:
    void OnGsmStatusChange(unsigned short port, unsigned long state);
    /** Each message of a port comes at most every ten seconds. */
    void showOnce(unsigned int port, unsigned long message);
    void showNoNetwork(unsigned int port, CCF::ITF::PhoneProxyC& phone);

    std::map<std::pair<unsigned int, unsigned long>, unsigned long> m_mShown;
    OBS::ObserverListC m_oObservers;
};

/** The same for communication gateways. */
class LinkhubConnectionStateC : public OBS::CommandC {
public:
    LinkhubConnectionStateC();

private:
    void OnLinkhubStatusChange(unsigned short state, unsigned long port);

    OBS::ObserverListC m_oObservers;
};

/** The same for the network ports, the NTRIP caster and the internet. */
class NetConnectionStateC : public OBS::CommandC {
public:
    NetConnectionStateC();

private:
    void OnOnlineStatusChange(unsigned short, unsigned long online);
    void OnNtripStatusChange(unsigned short state, unsigned long);
    void OnNetStatusChange(unsigned short net, unsigned long connected);

    OBS::ObserverListC m_oObservers;
};

}  // namespace FWK

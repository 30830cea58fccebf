#pragma once

#include "Settings/FWK_ConfigController.h"

#include "CCF_Items.h"
#include "CPI_Results.h"

namespace FWK {

/** How one of the NET ports connects: to a host, or as a server that others connect to. */
class ConfigIPPortModelC : public ConfigModelC {
public:
    enum NETPortT { NET_1 = 0, NET_2 = 1, NET_3 = 2 };

    CCF::NetPortConfigT& GetNetConfig() { return m_oNet.ports[GetNETPort()]; }
    /** Whether another NET port is a server with this number. */
    bool IsTakenByOther(unsigned short number) const;

    bool LoadConfigData() { return m_oNet.get(GetConfigSetProxy()) == RC_OK; }
    bool StoreConfigData();

    UTL_FIELD(NETPortT, NETPort, NET_1)

private:
    CCF::NetConfigC m_oNet;
};

}  // namespace FWK

#include "CCF_Items.h"

#include "CCF_Stations.h"
#include "CPI_Results.h"
#include "CSC_Occupation.h"
#include "SIM_Instrument.h"
#include "SIM_Receiver.h"
#include "Store/ConfigSets.h"
#include "UTL_Files.h"

#include <algorithm>

namespace CCF {

using SIM::ConfigSetsC;
using SIM::ConfigValueT;
using SIM::TableT;

long ConfigItemC::get(const ConfigSetProxyPtrT& proxy)
{
    const KindT item = kind();
    const std::string* text = ConfigSetsC::find({TableT::Items, item.name, item.event, !isSystem()}, proxy);
    if ((!text && !item.inNewSet) || SIM::InstrumentC::Instance().isWithheld(typeid(*this)))
        return CPI::RC_NA;
    setDefault();
    if (text)
        FieldsC::read(*text, *this);
    return RC_OK;
}

long ConfigItemC::checkConsistency(const ConfigSetProxyPtrT&) const { return RC_OK; }

long ConfigItemC::activate(const ConfigSetProxyPtrT& proxy, bool inForce)
{
    const KindT item = kind();
    const ConfigValueT value{TableT::Items, item.name, item.event, !isSystem()};
    const std::string* before = ConfigSetsC::find(value, proxy);
    const bool done = !SIM::InstrumentC::Instance().isWithheld(typeid(*this)) &&
                      ConfigSetsC::write(value, FieldsC::write(before ? *before : "", *this), proxy);
    if (inForce)
        activated(done);
    return done ? RC_OK : CPI::RCE::RC_FAILED;
}

/** Corrections come at first over port 4, where a radio or phone is clipped on; with the second brand over
 * port 1, the cable. */
RtmeInConfigItemC::RtmeInConfigItemC()
{
    port = SIM::InstrumentC::Instance().edition() == SIM::EDITION_SECOND_BRAND ? 1 : 4;
}

void AntennaConfigC::activated(bool done)
{
    activationFlag = done;
    SIM::InstrumentC::Instance().receiver().useTandemAntenna(false);
}

void TandemAntennaConfigC::activated(bool done)
{
    activationFlag = done;
    SIM::InstrumentC::Instance().receiver().useTandemAntenna(true);
}

void NetPortConfigT::setHost(const CDT::FIL::HostHeaderT& host)
{
    hostName = host.wszHostName;
    UTL::UnicodeToAscii(host.wszDnsName, dnsName);
    ipAddress = host.ipAddress;
    port = host.ipPort;
}

void OccupationConfigC::initNormalOccupation(CSC::SVY::NormalOccupationC& occupation) const
{
    OccupationConfigC settings = *this;
    settings.realTimeStopCriterion = criterion(true);
    settings.postProcessingStopCriterion = criterion(false);
    occupation.initNormalOccupation(settings);
}

OccupationIndicCfgT OccupationConfigC::criterion(bool realTime) const
{
    if (realTime && realTimeStopCriterion == NUM_POS_INDICATOR)
        return NUM_POS_INDICATOR;
    if (!realTime && postProcessingStopCriterion >= TIME_INDICATOR)
        return OccupationIndicCfgT(postProcessingStopCriterion);
    return !autoStop ? NO_INDICATOR : realTime ? ACCURACY_INDICATOR : TIME_INDICATOR;
}

SatSettingsConfigC::eSatHealth SatSettingsConfigC::GetSatHealth(std::uint8_t system,
                                                                std::uint8_t satellite) const
{
    const auto found = std::ranges::find_if(satHealth, [=](const HealthT& entry) {
        return entry.system == system && entry.satellite == satellite;
    });
    return found == satHealth.end() ? SAT_HEALTH_AUTOMATIC : found->health;
}

void SatSettingsConfigC::SetSatHealth(std::uint8_t system, std::uint8_t satellite, eSatHealth health)
{
    std::erase_if(satHealth, [=](const HealthT& entry) {
        return entry.system == system && entry.satellite == satellite;
    });
    if (health != SAT_HEALTH_AUTOMATIC)
        satHealth.push_back({system, satellite, health});
}

bool SatSettingsConfigC::IsFullySupported(CDV::REL::eRtmeMsg message) const
{
    using namespace CDV::REL;
    if ((trackedSystems & GALILEO) || l5Tracking)
        return message == RTME_OWN_4G;
    const bool withoutGlonass = message == RTME_RTCM_1_2 || message == RTME_RTCM_9_2 ||
                                message == RTME_RTCM_20_21 || message == RTME_RTCM_1_2_20_21;
    return !(trackedSystems & GLONASS) || !withoutGlonass;
}

NtripConfigItemC& NtripConfigC::operator[](std::uint8_t port)
{
    if (port >= items.size())
        items.resize(port + 1);
    return items[port];
}

long RemoteKeyboardDisplayConfigC::getTouchScreenAvailability(bool& available) const
{
    available = true;
    return RC_OK;
}

long KeyboardDisplayConfigC::getTouchScreenAvailability(bool& available) const
{
    available = true;
    return RC_OK;
}

}  // namespace CCF

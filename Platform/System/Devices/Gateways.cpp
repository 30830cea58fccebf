#include "CCF_Gateways.h"

#include "CCF_Configurator.h"
#include "CCF_Items.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "SIM_Devices.h"
#include "SIM_Instrument.h"
#include "SIM_Receiver.h"

#include <algorithm>

namespace CCF::ITF {

using CDV::COM::LinkhubControllerC;
using SIM::DevicesC;

namespace {

constexpr LinkhubControllerC::ProfileEntryT PROFILES[] = {{1, "Default"}, {2, "Reference network"}};
constexpr CDV::EJB::JobNameNumberPairT OPTO_JOBS[] = {{"Site", 1}, {"Road", 2}, {"Control", 3}};

/** States of a gateway. */
enum { GATEWAY_NO_NETWORK = 3, GATEWAY_CONNECTED = 4, GATEWAY_DISCONNECTED = 5, GATEWAY_DIALLING = 18 };

DevicesC& surroundings() { return SIM::InstrumentC::Instance().devices(); }

CommonInterfControllerC& ports()
{
    return *CMN::CommonSystemAccessorC::getCommonConfigurator()->getInterfController();
}

}  // namespace

long LinkhubProxyC::result() const { return isPlugged() ? RC_OK : CPI::RCE::RC_NO_ANSWER; }

long LinkhubProxyC::getProfileList(std::vector<ProfileEntryT>& profiles) const
{
    if (result() == RC_OK)
        profiles.assign(std::begin(PROFILES), std::end(PROFILES));
    return result();
}

long LinkhubProxyC::getProfile(std::uint8_t number, ProfileEntryT& profile) const
{
    const auto* found = std::ranges::find(PROFILES, number, &ProfileEntryT::number);
    if (found == std::end(PROFILES))
        return CPI::RC_NA;
    if (result() == RC_OK)
        profile = *found;
    return result();
}

long LinkhubProxyC::setProfile(std::uint8_t number)
{
    ProfileEntryT profile;
    const long done = getProfile(number, profile);
    if (done == RC_OK)
        m_ucProfile = number;
    return done;
}

long LinkhubProxyC::getInputMedium(LinkhubControllerC::eInputMedium& medium) const
{
    constexpr LinkhubControllerC::eInputMedium MEDIA[] = {
        LinkhubControllerC::IM_NONE, LinkhubControllerC::IM_GSM, LinkhubControllerC::IM_GPRS,
        LinkhubControllerC::IM_RADIO, LinkhubControllerC::IM_RADIO};
    if (result() == RC_OK)
        medium = MEDIA[m_eSelection];
    return result();
}

long LinkhubProxyC::getCurrentErrorRate(std::uint8_t& rate) const
{
    if (result() == RC_OK)
        rate = 0;
    return result();
}

long LinkhubProxyC::getCurrentUsedAccountStatus(std::uint8_t& account, std::uint32_t& creditUnits,
                                                std::uint32_t& creditTime, StringC& service) const
{
    if (result() == RC_OK) {
        account = 1;
        creditUnits = 250;
        creditTime = 120;
        service = L"Corrections";
    }
    return result();
}

long LinkhubProxyC::getAccountProvider(std::uint8_t, StringC& provider, StringC& number) const
{
    if (result() == RC_OK) {
        provider = L"Field Mobile";
        number = L"";
    }
    return result();
}

long LinkhubProxyC::getLinkhubStatus(StringC& deviceId, StringC& version, StringC& date,
                                     StringC& serialNumber) const
{
    if (result() == RC_OK) {
        deviceId = L"Linkhub";
        version = L"2.10";
        date = L"2008-03-14";
        serialNumber = L"1018042";
    }
    return result();
}

BSS::TSK::SubjectC* LinkhubProxyC::getStateEventSubject() { return ports().getGatewayStatusSubject(); }

long LinkhubProxyC::connect()
{
    if (result() != RC_OK)
        return result();
    const unsigned int port = getPortNum();
    getStateEventSubject()->notify(GATEWAY_DIALLING, port);
    surroundings().connect(getName(), [port](DevicesC::LinkT link) {
        ports().getGatewayStatusSubject()->notify(
            link == DevicesC::LINK_UP ? GATEWAY_CONNECTED : GATEWAY_NO_NETWORK, port);
    });
    return RC_OK;
}

long LinkhubProxyC::disconnect()
{
    surroundings().disconnect(getName());
    getStateEventSubject()->notify(GATEWAY_DISCONNECTED, getPortNum());
    return RC_OK;
}

bool LinkhubProxyC::isConnected() const { return surroundings().link(getName()) == DevicesC::LINK_UP; }

bool LinkhubProxyC::isBusy() const
{
    return isConnected() || surroundings().link(getName()) == DevicesC::LINK_COMING;
}

std::uint8_t NetPortDeviceProxyC::getNetPort() const { return std::uint8_t(getPortNum() - NET_PORT_1 + 1); }

NetPortDeviceProxyC::StateT NetPortDeviceProxyC::getState() const
{
    const DevicesC::LinkT link = surroundings().link(getName());
    return link == DevicesC::LINK_UP ? NS_CONNECTED : link == DevicesC::LINK_COMING ? NS_CONNECTING : NS_DOWN;
}

long NetPortDeviceProxyC::connect()
{
    NetConfigC network;
    network.get();
    const NetPortConfigT& settings = network.ports[getNetPort() - 1];
    if (settings.mode == NetPortConfigT::MODE_CLIENT && settings.hostName.IsEmpty())
        return RC_IVPARAM;
    surroundings().connect(getName(), [port = getPortNum(), net = getNetPort()](DevicesC::LinkT link) {
        ports().getNetworkStatusSubject()->notify(net, link == DevicesC::LINK_UP);
        NtripConfigC casters;
        casters.get();
        const NtripConfigItemC& access = casters[std::uint8_t(port)];
        if (link == DevicesC::LINK_UP && access.casterType != NtripConfigItemC::CASTER_NONE) {
            ports().getNtripStatusSubject()->notify(
                SIM::InstrumentC::Instance().receiver().corrections().logIn(access));
        }
    });
    return RC_OK;
}

long NetPortDeviceProxyC::disconnect()
{
    surroundings().disconnect(getName());
    ports().getNetworkStatusSubject()->notify(getNetPort(), 0);
    return RC_OK;
}

long TalvexOspreyProxyC::getOptoJob(std::vector<CDV::EJB::JobNameNumberPairT>& jobs) const
{
    if (!isPlugged())
        return CPI::RCE::RC_NO_ANSWER;
    jobs.assign(std::begin(OPTO_JOBS), std::end(OPTO_JOBS));
    return RC_OK;
}

long TalvexOspreyProxyC::setOptoJob(CDV::EJB::JobNameNumberPairT job)
{
    if (!isPlugged())
        return CPI::RCE::RC_NO_ANSWER;
    const bool known = std::ranges::find(OPTO_JOBS, job.number, &CDV::EJB::JobNameNumberPairT::number) !=
                       std::end(OPTO_JOBS);
    return known ? RC_OK : CPI::RCE::RC_NOTOK;
}

}  // namespace CCF::ITF

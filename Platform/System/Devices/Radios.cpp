#include "CCF_Radios.h"

#include "CPI_Results.h"
#include "SIM_Corrections.h"
#include "SIM_Instrument.h"
#include "SIM_Receiver.h"

namespace CCF::ITF {

namespace {

constexpr double LOWEST_FREQUENCY = 440.0;
constexpr double CHANNEL_SPACING = 25.0;
constexpr double KHZ_IN_MHZ = 1000.0;

}  // namespace

bool RadioProxyC::isConnected() const { return isPlugged(); }

long RadioProxyC::getChannel(short& channel) const { return read(&MemoryT::channel, channel); }

long RadioProxyC::setChannel(short channel)
{
    if (!isPlugged())
        return CPI::RCE::RC_NO_ANSWER;
    return channel < getMinChannel() || channel > getMaxChannel() ? CPI::RCE::RC_NOTOK
                                                                  : write(&MemoryT::channel, channel);
}

long RadioProxyC::getChanFreq(double& frequency) const
{
    short channel = 0;
    const long result = getChannel(channel);
    if (result == RC_OK)
        frequency = LOWEST_FREQUENCY + channel * CHANNEL_SPACING / KHZ_IN_MHZ;
    return result;
}

long RadioProxyC::getChannelSpacing(double& spacing) const
{
    if (!isPlugged())
        return CPI::RCE::RC_NO_ANSWER;
    spacing = CHANNEL_SPACING;
    return RC_OK;
}

long RadioProxyC::getVersion(StringC& version) const
{
    if (!isPlugged())
        return CPI::RCE::RC_NO_ANSWER;
    version = L"V3.30";
    return RC_OK;
}

bool Sat3ASRadioProxyC::getCompatibilityOptions(bool& option3, bool& option5) const
{
    option3 = option5 = isPlugged();
    return isPlugged();
}

long ArWestRadioProxyC::getChannelState(short& channel) const
{
    const long result = getChannel(channel);
    const auto& stations = SIM::InstrumentC::Instance().receiver().corrections().stations;
    if (result == RC_OK && channel == 0 && !stations.empty())
        channel = short(stations.front().channel);
    return result;
}

long ArWestRadioProxyC::startScanning() { return setChannel(0); }

long ArWestRadioProxyC::getSignalStrength(short& strength) const
{
    if (!isPlugged())
        return CPI::RCE::RC_NO_ANSWER;
    strength = 57;
    return RC_OK;
}

long ArWestRadioProxyC::getInfo(CDV::COM::ArWestControllerC::InfoT& info) const
{
    if (!isPlugged())
        return CPI::RCE::RC_NO_ANSWER;
    info = {3, 7, "2"};
    return RC_OK;
}

long WIT2410ProxyC::setFactoryDefault() { return isPlugged() ? tell(MemoryT{}) : CPI::RCE::RC_NO_ANSWER; }

long WIT2410ProxyC::storeDataPersistent() { return isPlugged() ? RC_OK : CPI::RCE::RC_NO_ANSWER; }

long WIT2410ProxyC::getRadioConfig(CDV::COM::WIT2410RadioConfigC& config) const
{
    MemoryT memory;
    const long result = ask(memory);
    if (result == RC_OK) {
        config = CDV::COM::WIT2410RadioConfigC({{"sp", 0},
                                                {"wn", memory.channel},
                                                {"wp", 1},
                                                {"dm", std::int16_t(memory.transceiverMode)},
                                                {"ph", 0x90},
                                                {"pk", 1},
                                                {"wl", 0},
                                                {"", 0}});
    }
    return result;
}

}  // namespace CCF::ITF

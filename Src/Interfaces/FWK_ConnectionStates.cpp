#include "Interfaces/FWK_ConnectionStates.h"

#include "Framework/FWK_Announcements.h"
#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_StatusController.h"
#include "Interfaces/FWK_DeviceManagement.h"
#include "Settings/FWK_DeviceOnPort.h"

#include "CCF_Configurator.h"
#include "CCF_Gateways.h"
#include "CCF_Stations.h"
#include "CMN_Accessor.h"
#include "GUI_Desktop.h"
#include "Tokens/Interfaces.h"
#include "UTL_Clock.h"

#include <algorithm>
#include <span>

namespace FWK {

using CCF::ITF::PhoneProxyC;
using CDV::COM::PhoneBaseC;

namespace {

constexpr long long MESSAGE_PAUSE = 10'000;

/** A state and what is told of it; the text may name the partner or the kind of phone. */
struct StateT {
    unsigned long state;
    unsigned short text;
    const char* log;
};

constexpr const char* LOG_CONNECTED = "Connection established.";
constexpr const char* LOG_INTERRUPTED = "Connection interrupted.";
constexpr const char* LOG_ENDED = "Connection ended";
constexpr const char* LOG_NOT_INITIALISED = "Device not initialised.";

/** The state of a modem without a dial tone. A phone with this state has no network. */
constexpr unsigned long NO_LINE = 0x3700012;
constexpr unsigned long NO_NETWORK = 0x3700027;

constexpr StateT PHONE_STATES[] = {
    {2, TELL_PHONE_STARTS_TOK, nullptr},
    {3, TELL_PHONE_READY_TOK, "Device initialised."},
    {5, INTERRUPTED_TOK, LOG_INTERRUPTED},
    {6, INTERRUPTED_TOK, LOG_INTERRUPTED},
    {8, INTERRUPTED_TOK, LOG_INTERRUPTED},
    {9, CONNECTED_TOK, LOG_CONNECTED},
    {0x370000B, CONNECTED_TOK, LOG_CONNECTED},
    {0x370000D, INTERRUPTED_TOK, LOG_INTERRUPTED},
    {0x370000F, INCOMING_CALL_TOK, nullptr},
    {0x3700011, LINE_BUSY_TOK, nullptr},
    {NO_LINE, NO_DIAL_TONE_TOK, nullptr},
    {0x3700013, NOBODY_ANSWERS_TOK, nullptr},
    {CDV::COM::PHONE_DIALLING, DIALLING_TOK, nullptr},
    {0x3700015, NOT_READY_TOK, LOG_NOT_INITIALISED},
    {0x3700016, TELL_PHONE_SEARCHES_TOK, nullptr},
    {CDV::COM::PHONE_NUMBER_WRONG, NUMBER_WRONG_TOK, nullptr},
    {CDV::COM::PHONE_NO_NETWORK, NO_CONNECTION_TOK, nullptr},
    {0x370001F, NO_ANSWER_TOK, nullptr},
    {0x3700021, CALL_REFUSED_TOK, nullptr},
    {0x3700022, EMERGENCY_ONLY_TOK, nullptr},
    {CDV::COM::PHONE_HUNG_UP, CONNECTION_ENDED_TOK, LOG_ENDED},
    {0x3700024, INCOMING_FAILED_TOK, "Incoming call failed."},
    {0x3700025, HANG_UP_FAILED_TOK, "Disconnect failed."},
    {0x3700026, HANGING_UP_TOK, nullptr},
    {NO_NETWORK, NO_NETWORK_TOK, nullptr},
    {0x3700028, APN_MISSING_TOK, "APN is missing"},
    {0x3700029, NO_INTERNET_TOK, nullptr},
};
constexpr unsigned long NO_INTERNET_FIRST = 0x3700029;
constexpr unsigned long NO_INTERNET_LAST = 0x3700032;

constexpr std::pair<unsigned long, unsigned long> PHONE_MESSAGES[] = {
    {0x370000E, MSG_PHONE_PROBLEM},       {0x3700017, MSG_DEVICE_BLOCKED},
    {0x3700018, MSG_DEVICE_BLOCKED_USED}, {0x3700019, MSG_PHONE_PIN_REFUSED},
    {0x370001A, MSG_DEVICE_BLOCKED_SIM},  {0x370001B, MSG_DEVICE_BLOCKED_WAIT}};

constexpr unsigned long GATEWAY_DIALS_PHONE = 18;
constexpr unsigned long GATEWAY_DIALS_SERVER = 19;
constexpr StateT GATEWAY_STATES[] = {
    {0, GATEWAY_READY_TOK, nullptr},
    {2, NOBODY_ANSWERS_TOK, nullptr},
    {3, NO_CONNECTION_TOK, nullptr},
    {4, CONNECTED_TOK, LOG_CONNECTED},
    {5, CONNECTION_ENDED_TOK, LOG_ENDED},
    {6, NOT_READY_TOK, LOG_NOT_INITIALISED},
    {7, LINE_BUSY_TOK, nullptr},
    {8, CALL_REFUSED_TOK, nullptr},
    {9, GATEWAY_PROBLEM_TOK, nullptr},
    {GATEWAY_DIALS_PHONE, DIALLING_TOK, nullptr},
    {GATEWAY_DIALS_SERVER, DIALLING_TOK, nullptr},
    {20, GATEWAY_PROBLEM_TOK, nullptr},
    {21, GATEWAY_PROBLEM_TOK, nullptr},
    {22, CONNECTED_TOK, LOG_CONNECTED},
};
/** With these states the data is no port. */
constexpr unsigned short GATEWAY_FAILURE = 17;
constexpr unsigned short GATEWAY_REFUSAL = 23;

/** What a gateway did not do: the kind of refusal is the highest byte, the others are the letters of its
 * code. */
void TellRefusal(unsigned long data)
{
    constexpr int ACCOUNT = 4;
    const int kind = int(data >> 24 & 0xFF);
    const StringC code(std::string{char(data >> 16), char(data >> 8), char(data)}.c_str());
    // After this refusal the gateway takes another account by itself.
    if (kind != ACCOUNT || code != L"ACC") {
        Announce(MsgDefC(GUI::MessageDialogC::MT_INFORMATION, MSG_GATEWAY_REFUSED, 0, GATEWAY_REFUSED_TOK,
                         GUI::MessageDialogC::MR_OK, kind, code),
                 ABOUT_NEWS);
    }
}

CCF::ITF::CommonInterfControllerC* Ports()
{
    auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    return configurator ? configurator->getInterfController() : nullptr;
}

/** Null also when the device on the port is of another kind. */
template <class Device>
BSS::UTI::SmartPtrC<Device> DeviceOfKind(unsigned int port)
{
    return dynamic_cast<Device*>(DeviceOn(port).ptr());
}

const StateT* FindState(std::span<const StateT> states, unsigned long state)
{
    const auto found = std::ranges::find(states, state, &StateT::state);
    return found == states.end() ? nullptr : &*found;
}

/** Tells the state in the message line, behind the name of the port. Some states are also written into the
 * message log. */
void Tell(unsigned int port, const StateT& state, const StringC& about)
{
    const StringC prefix = DevicesModelC::GetPortShortName(port) + L": ";
    FWK::Tell(prefix + StringC().Format(StringC(0, state.text), about));
    if (state.log)
        LogMessage((prefix.ToNarrow() + state.log).c_str());
}

StringC KindOf(const PhoneProxyC& phone)
{
    constexpr unsigned short KINDS[] = {MODEM_TOK, GSM_PHONE_TOK, CDMA_PHONE_TOK, TDMA_PHONE_TOK};
    return StringC(0, KINDS[phone.getPhoneType()]);
}

StringC NumberOfStation(const StringC& name)
{
    const auto* const stations = CMN::CommonSystemAccessorC::getCommonConfigurator()->getStationCollection();
    const auto station = stations ? stations->findByName(name) : nullptr;
    return station ? StringC(station->getStationInformation().szTelephoneNumber) : name;
}

}  // namespace

GsmConnectionStateC::GsmConnectionStateC()
{
    if (auto* ports = Ports())
        m_oObservers.Attach(ports->getPhoneStatusSubject(), this, &GsmConnectionStateC::OnGsmStatusChange);
}

void GsmConnectionStateC::OnGsmStatusChange(unsigned short port, unsigned long state)
{
    const auto phone = DeviceOfKind<PhoneProxyC>(port);
    if (!phone)
        return;
    const auto* const message =
        std::ranges::find(PHONE_MESSAGES, state, &std::pair<unsigned long, unsigned long>::first);
    if (message != std::end(PHONE_MESSAGES)) {
        showOnce(port, message->second);
        return;
    }
    if (state > NO_INTERNET_FIRST && state <= NO_INTERNET_LAST)
        state = NO_INTERNET_FIRST;
    else if (state == NO_LINE && phone->getPhoneType() != PhoneBaseC::PT_MODEM)
        state = NO_NETWORK;
    const StateT* const told = FindState(PHONE_STATES, state);
    if (!told || (told->text == CONNECTED_TOK && phone->isGprsMode()))
        return;
    Tell(port, *told,
         state == CDV::COM::PHONE_DIALLING ? NumberOfStation(phone->getStationName()) : KindOf(*phone));
    if (state == CDV::COM::PHONE_NO_NETWORK)
        showNoNetwork(port, *phone);
}

/** Tells the user when the phone finds no network because it is not registered there yet. */
void GsmConnectionStateC::showNoNetwork(unsigned int port, PhoneProxyC& phone)
{
    StringC operatorCode;
    const auto* const tdma = dynamic_cast<CCF::ITF::PhoneUSProxyC*>(&phone);
    const auto* const cdma = dynamic_cast<CCF::ITF::PhoneCdmaProxyC*>(&phone);
    if (tdma && tdma->getTASOC(operatorCode) == RC_OK && operatorCode == L"0")
        Announce(MsgDefC(MSG_PHONE_NOT_ACTIVATED), ABOUT_PORT + port);
    else if (cdma && !cdma->isRegistered())
        Announce(MsgDefC(MSG_PHONE_NOT_REGISTERED), ABOUT_PORT + port);
}

void GsmConnectionStateC::showOnce(unsigned int port, unsigned long message)
{
    const auto now = static_cast<unsigned long>(UTL::ClockC::Ticks());
    const auto [shown, first] = m_mShown.try_emplace({port, message}, now);
    if (first || now - shown->second >= MESSAGE_PAUSE) {
        shown->second = now;
        Announce(MsgDefC(message, 0, DevicesModelC::GetPortShortName(port)), ABOUT_PORT + port);
    }
}

LinkhubConnectionStateC::LinkhubConnectionStateC()
{
    if (auto* ports = Ports()) {
        m_oObservers.Attach(ports->getGatewayStatusSubject(), this,
                            &LinkhubConnectionStateC::OnLinkhubStatusChange);
    }
}

void LinkhubConnectionStateC::OnLinkhubStatusChange(unsigned short state, unsigned long port)
{
    if (state == GATEWAY_REFUSAL) {
        TellRefusal(port);
        return;
    }
    if (state == GATEWAY_FAILURE) {
        Tell(GATEWAY_PROBLEM_TOK);
        return;
    }
    const auto gateway = DeviceOfKind<CCF::ITF::LinkhubProxyC>(static_cast<unsigned int>(port));
    const StateT* const told = FindState(GATEWAY_STATES, state);
    if (gateway && told) {
        Tell(static_cast<unsigned int>(port), *told,
             state == GATEWAY_DIALS_PHONE ? gateway->getPhoneNumber() : gateway->getServerAdress());
    }
}

NetConnectionStateC::NetConnectionStateC()
{
    if (auto* ports = Ports()) {
        m_oObservers.Attach(ports->getNtripStatusSubject(), this, &NetConnectionStateC::OnNtripStatusChange);
        m_oObservers.Attach(ports->getNetworkStatusSubject(), this, &NetConnectionStateC::OnNetStatusChange);
    }
    if (auto* status = StatusController())
        m_oObservers.Attach(status->getOnlineSubject(), this, &NetConnectionStateC::OnOnlineStatusChange);
}

void NetConnectionStateC::OnOnlineStatusChange(unsigned short, unsigned long online)
{
    Tell(online & 1 ? INTERNET_CONNECTED_TOK : INTERNET_DISCONNECTED_TOK);
    LogMessage(online & 1 ? "Connected to the internet" : "System is offline");
}

void NetConnectionStateC::OnNtripStatusChange(unsigned short state, unsigned long)
{
    switch (state) {
    case 0:
    case 3:
        Withdraw(ABOUT_NTRIP);
        Tell(NTRIP_CONNECTED_TOK);
        LogMessage("Connected to NTRIP caster");
        break;
    case 1:
    case 4:
        Announce(MsgDefC(MSG_NTRIP_CONNECTION_FAILED), ABOUT_NTRIP);
        break;
    case 5:
        Announce(MsgDefC(MSG_NTRIP_REFUSED), ABOUT_NTRIP);
        break;
    }
}

void NetConnectionStateC::OnNetStatusChange(unsigned short net, unsigned long connected)
{
    const StringC text(0, connected ? NET_CONNECTED_TOK : NET_DISCONNECTED_TOK);
    Tell(StringC().Format(text, int(net)));
    const StringC log =
        StringC().Format(connected ? L"NET%d: Successfully connected" : L"NET%d: Disconnected", int(net));
    LogMessage(log.ToNarrow().c_str());
}

}  // namespace FWK

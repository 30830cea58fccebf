#include "Status/FWK_StatusDevices.h"

#include "Interfaces/FWK_BluetoothCtrl.h"
#include "Interfaces/FWK_DeviceCommandCtrl.h"
#include "Interfaces/FWK_DeviceManagement.h"
#include "Settings/FWK_DeviceOnPort.h"
#include "Status/FWK_StatusNetwork.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "GUI_Application.h"
#include "GUI_Reading.h"
#include "Tokens/Gui.h"
#include "Tokens/Status.h"

namespace FWK {

using namespace CCF::ITF;

namespace {

unsigned short ConnectionTok(bool isConnected)
{
    return isConnected ? V_CONNECTION_OK_TOK : V_CONNECTION_DOWN_TOK;
}

/** By the number of the phone's state. */
constexpr unsigned short PHONE_STATES[] = {
    PHONE_UNKNOWN_TOK,       PHONE_UNKNOWN_TOK,  PHONE_STARTS_TOK,   PHONE_READY_TOK,  PHONE_HANGS_UP_TOK,
    PHONE_NOT_CONNECTED_TOK, PHONE_SEARCHES_TOK, PHONE_CONNECTS_TOK, PHONE_CALLED_TOK, PHONE_CONNECTED_TOK};

struct MediumT {
    CDV::COM::LinkhubControllerC::eInputMedium medium;
    unsigned short text;
};
constexpr MediumT MEDIA[] = {{CDV::COM::LinkhubControllerC::IM_NONE, SERVICE_NONE_TOK},
                             {CDV::COM::LinkhubControllerC::IM_RADIO, V_MEDIUM_RADIO_TOK},
                             {CDV::COM::LinkhubControllerC::IM_GSM, V_MEDIUM_GSM_TOK},
                             {CDV::COM::LinkhubControllerC::IM_RS232, V_MEDIUM_RS232_TOK},
                             {CDV::COM::LinkhubControllerC::IM_GPRS, V_MEDIUM_GPRS_TOK}};

}  // namespace

// Bases

StatusDeviceDlgC::StatusDeviceDlgC(unsigned short title, DeviceProxyC* device, unsigned long period)
    : ValuesPageC(title, period), m_spDevice(device)
{
    SetHelpTok(DEVICE_HELP_TOK);
    AddText(STATUS_DEVICE_TOK, [device] { return device->getName(); });
    AddText(STATUS_DEVICE_TYPE_TOK, [device] { return DevicesModelC::GetDeviceTypeAsString(device); });
    AddText(P_PORT_TOK, [device] { return DevicesModelC::GetPortName(device->getPortNum()); });
}

void StatusDeviceDlgC::OnShow()
{
    const GUI::HourGlasC hourGlass;
    ValuesPageC::OnShow();
}

void StatusDeviceDlgC::AddBluetooth()
{
    AddText(P_BLUETOOTH_TOK, [device = m_spDevice] {
        return StringC(0, ConnectionTok(BluetoothCtrlC::IsConnected(device->getPortNum())));
    });
}

StatusDeviceRS232DlgC::StatusDeviceRS232DlgC(RS232ProxyC* device)
    : StatusDeviceDlgC(SERIAL_DEVICE_TITLE_TOK, device, 1000)
{
    AddBluetooth();
}

// Phones

StatusDeviceGsmDlgC::StatusDeviceGsmDlgC(PhoneProxyC* phone)
    : StatusDeviceDlgC(P_PHONE_STATUS_TOK, phone, 2000), m_oPhone(*phone)
{
    SetTitleStr(DevicesModelC::GetDeviceTypeAsString(phone));
    AddText(PHONE_MAKE_TOK, [phone]() -> TextT {
        const TextT maker = Ask(*phone, &PhoneProxyC::getTAManufacturer);
        const TextT model = Ask(*phone, &PhoneProxyC::getTAModelId);
        return maker && model ? TextT(*maker + L" " + *model) : maker ? maker : model;
    });
    AddText(P_PHONE_FIRMWARE_TOK, [phone] { return Ask(*phone, &PhoneProxyC::getTAVersion); });
    m_poNetwork = AddLine(P_PHONE_OPERATOR_TOK);
    m_poConnection = AddLine(P_PHONE_STATUS_TOK);
    AddBluetooth();
    m_poSignal = AddLine(P_PHONE_SIGNAL_TOK, GUI::IC_Fraction);
    m_poSignal->GetFractionInputCtrl()->SetDecimalPlaces(1);
}

void StatusDeviceGsmDlgC::RefreshControls()
{
    StatusDeviceDlgC::RefreshControls();
    ShowConnection();
}

void StatusDeviceGsmDlgC::OnShow()
{
    StatusDeviceDlgC::OnShow();
    if (m_poNetwork->IsEmpty())
        OBS::Later([this, alive = life()] {
            if (!alive.expired())
                AskForNetwork();
        });
}

void StatusDeviceGsmDlgC::AskForNetwork()
{
    // The phone takes its time to answer. Meanwhile the user goes on, and the page may be closed.
    const std::weak_ptr<void> alive = life();
    const BSS::UTI::SmartPtrC<PhoneProxyC> phone(&m_oPhone);
    const GUI::WaitGivesWayC unasked;
    DeviceCommandCtrlC wait;
    CDV::COM::PhoneBaseC::OperatorDataT network;
    if (phone->getTAOperator(&wait, network) == CPI::RC_OK && !alive.expired())
        ShowText(m_poNetwork, network.name);
}

void StatusDeviceGsmDlgC::OnTimer() { ShowConnection(); }

void StatusDeviceGsmDlgC::ShowConnection()
{
    const unsigned state = m_oPhone.getState();
    if (state < std::size(PHONE_STATES))
        ShowText(m_poConnection, PHONE_STATES[state]);
    constexpr std::uint16_t FULL = 31;
    std::uint16_t level = 0;
    std::uint16_t errors = 0;
    // While the phone carries data it answers no questions.
    if (state != CDV::COM::CDDeviceBaseC::PS_CONNECTED &&
        m_oPhone.getTASignalQuality(level, errors) == CPI::RC_OK)
        m_poSignal->GetFractionInputCtrl()->SetValueStd(level > FULL ? 0 : double(level) / FULL);
    else
        ShowNothing(m_poSignal);
}

// Radios

StatusDeviceRadioDlgC::StatusDeviceRadioDlgC(RadioProxyC* radio) : StatusDeviceDlgC(RADIO_TITLE_TOK, radio)
{
    AddText(STATUS_CHANNEL_TOK, [radio]() -> TextT {
        const auto channel = Ask(*radio, &RadioProxyC::getChannel);
        return channel ? TextT(StringC().Format("%d", *channel)) : std::nullopt;
    });
}

StatusDeviceSat3ASRadioDlgC::StatusDeviceSat3ASRadioDlgC(Sat3ASRadioProxyC* radio)
    : StatusDeviceRadioDlgC(radio)
{
    const RadioProxyC* const plain = radio;
    AddNumber(ACTUAL_FREQUENCY_TOK, L"MHz", 4, [plain] { return Ask(*plain, &RadioProxyC::getChanFreq); });
    AddNumber(CHANNEL_SPACING_TOK, L"kHz", 1, [plain]() -> NumberT {
        // Older firmware of the radio does not know its channel spacing.
        constexpr const wchar_t* FIRST = L"V3.24";
        const TextT version = Ask(*plain, &RadioProxyC::getVersion);
        if (!version)
            return {};
        std::wstring trimmed = version->Str();
        trimmed.erase(trimmed.find_last_not_of(L' ') + 1);
        const bool isOld = trimmed.size() == std::wcslen(FIRST) && trimmed < FIRST;
        return isOld ? std::nullopt : Ask(*plain, &RadioProxyC::getChannelSpacing);
    });
    AddText(RADIO_VERSION_TOK, [plain] { return Ask(*plain, &RadioProxyC::getVersion); });
}

StatusDeviceArWestDlgC::StatusDeviceArWestDlgC(ArWestRadioProxyC* radio)
    : StatusDeviceDlgC(RADIO_TITLE_TOK, radio)
{
    const RadioProxyC* const plain = radio;
    // A radio that cannot tell its frequency answers nothing else either.
    const auto add = [this, plain](unsigned short label, std::function<TextT()> read) {
        AddText(label, [plain, read = std::move(read)] {
            const TextT text = Ask(*plain, &RadioProxyC::getChanFreq) ? read() : std::nullopt;
            return text.value_or(L"n.a.");
        });
    };
    add(P_PHONE_FIRMWARE_TOK, [radio]() -> TextT {
        const auto info = Ask(*radio, &ArWestRadioProxyC::getInfo);
        return info ? TextT(StringC().Format("V%i.%02i Rev. %s", info->major, info->minor, info->revision))
                    : std::nullopt;
    });
    add(STATUS_CHANNEL_TOK, [radio, plain]() -> TextT {
        const auto channel = Ask(*plain, &RadioProxyC::getChannel);
        if (!channel)
            return {};
        if (*channel != 0)
            return StringC().Format("%i", *channel);
        // On channel 0 the radio looks for a station by itself.
        const auto found = Ask(*radio, &ArWestRadioProxyC::getChannelState);
        return StringC().Format(StringC(0, CHANNEL_STATE_TOK), found.value_or(0));
    });
    add(STATUS_FREQUENCY_TOK, [plain]() -> TextT {
        const auto frequency = Ask(*plain, &RadioProxyC::getChanFreq);
        return frequency ? TextT(StringC().Format("%.4f Mhz", *frequency)) : std::nullopt;
    });
    add(RADIO_SIGNAL_TOK, [radio]() -> TextT {
        const auto strength = Ask(*radio, &ArWestRadioProxyC::getSignalStrength);
        return strength ? TextT(StringC().Format("%i%%", *strength)) : std::nullopt;
    });
}

// Gateway

StatusDeviceLinkhubDlgC::StatusDeviceLinkhubDlgC(LinkhubProxyC* gateway)
    : StatusDeviceDlgC(GATEWAY_TITLE_TOK, gateway), m_oGateway(*gateway)
{
    AddText(P_PROFILE_TOK, [gateway]() -> TextT {
        LinkhubProxyC::ProfileEntryT profile;
        const long result = gateway->getProfile(gateway->getCurrentProfileNumber(), profile);
        return result == CPI::RC_OK ? TextT(profile.szName) : std::nullopt;
    });
    AddText(P_PROFILE_NO_TOK,
            [gateway] { return StringC().Format("%u", gateway->getCurrentProfileNumber()); });
    AddText(P_MEDIUM_TOK, [gateway]() -> TextT {
        const auto medium = Ask(*gateway, &LinkhubProxyC::getInputMedium);
        const auto known =
            std::ranges::find_if(MEDIA, [&](const MediumT& each) { return each.medium == medium; });
        return known != std::end(MEDIA) ? TextT(StringC(0, known->text)) : std::nullopt;
    });
    AddNumber(P_ERROR_RATE_TOK, L"%", 0, [gateway]() -> NumberT {
        const auto rate = Ask(*gateway, &LinkhubProxyC::getCurrentErrorRate);
        return rate ? NumberT(*rate) : std::nullopt;
    });
    SetFunctionKey(KEY_F3, GATEWAY_ACCOUNT_KEY_TOK);
    SetFunctionKey(KEY_F4, GATEWAY_VERSION_KEY_TOK);
}

void StatusDeviceLinkhubDlgC::OnF3Pressed() { (new StatusDeviceLinkhubAccountDlgC(&m_oGateway))->Show(); }

void StatusDeviceLinkhubDlgC::OnF4Pressed() { (new StatusDeviceLinkhubVersionDlgC(&m_oGateway))->Show(); }

GatewayPageC::GatewayPageC(unsigned short title) : ValuesPageC(title)
{
    SetHelpTok(title == GATEWAY_ACCOUNT_TITLE_TOK ? GATEWAY_ACCOUNT_HELP_TOK : GATEWAY_VERSION_HELP_TOK);
    SetAutoDelete(true);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

void GatewayPageC::OnSHF6Pressed()
{
    GUI::AppMgntC::CloseTop(EC_KEY_QUIT);
    Close(EC_KEY_QUIT);
}

StatusDeviceLinkhubAccountDlgC::StatusDeviceLinkhubAccountDlgC(
    const BSS::UTI::SmartPtrC<LinkhubProxyC>& gateway)
    : GatewayPageC(GATEWAY_ACCOUNT_TITLE_TOK)
{
    struct AccountT {
        std::uint8_t number = 0;
        std::uint32_t units = 0;
        std::uint32_t time = 0;
        StringC service;
        StringC provider;
    };
    const auto read = [gateway](auto member) {
        return [gateway,
                member]() -> std::optional<std::decay_t<std::invoke_result_t<decltype(member), AccountT>>> {
            AccountT account;
            if (gateway->getCurrentUsedAccountStatus(account.number, account.units, account.time,
                                                     account.service) != CPI::RC_OK)
                return {};
            StringC phone;
            gateway->getAccountProvider(account.number, account.provider, phone);
            return member(account);
        };
    };
    AddText(P_ACCOUNT_TOK, read([](const AccountT& a) { return StringC().Format("%u", a.number); }));
    AddText(P_PROVIDER_TOK, read([](const AccountT& a) { return a.provider; }));
    AddText(P_SERVICE_TOK, read([](const AccountT& a) { return a.service; }));
    AddText(P_CREDIT_UNIT_TOK, read([](const AccountT& a) { return StringC().Format("%u", a.units); }));
    AddNumber(P_CREDIT_TIME_TOK, StringC(0, MINUTES_UNIT_TOK), 0,
              read([](const AccountT& a) { return double(a.time); }));
}

StatusDeviceLinkhubVersionDlgC::StatusDeviceLinkhubVersionDlgC(
    const BSS::UTI::SmartPtrC<LinkhubProxyC>& gateway)
    : GatewayPageC(GATEWAY_VERSION_TITLE_TOK)
{
    struct LineT {
        unsigned short label;
        int text;
    };
    // The gateway tells device, version, date and serial number.
    for (const LineT& line : {LineT{T_DEV_MGNT_TYPE_TOK, 0},
                              {SERIAL_NUMBER_LINE_TOK, 3},
                              {P_SW_VERSION_TOK, 1},
                              {P_SW_DATE_TOK, 2}})
        AddText(line.label, [gateway, line]() -> TextT {
            StringC texts[4];
            if (gateway->getLinkhubStatus(texts[0], texts[1], texts[2], texts[3]) != CPI::RC_OK)
                return {};
            return texts[line.text];
        });
}

// Choice

GUI::DialogC* NewDeviceStatusPage(unsigned int port, const CCF::ConfigSetProxyPtrT& set)
{
    const PortListElementC* const known = DevicesModelC::FindPort(port);
    if (known && known->kind == PortListElementC::NETWORK) {
        auto* const model = new StatusDeviceEthModelC;
        const int relative = static_cast<int>(port - NET_PORT_1);
        model->SetNETPort(static_cast<StatusDeviceEthModelC::NETPortT>(relative));
        return new StatusDeviceEthDlgC(model);
    }
    const DeviceProxyPtrT found = DeviceOn(port, set);
    DeviceProxyC* const device = found.ptr();
    if (auto* const gateway = dynamic_cast<LinkhubProxyC*>(device))
        return new StatusDeviceLinkhubDlgC(gateway);
    if (auto* const phone = dynamic_cast<PhoneProxyC*>(device))
        return new StatusDeviceGsmDlgC(phone);
    if (auto* const radio = dynamic_cast<Sat3ASRadioProxyC*>(device))
        return new StatusDeviceSat3ASRadioDlgC(radio);
    if (auto* const radio = dynamic_cast<ArWestRadioProxyC*>(device))
        return new StatusDeviceArWestDlgC(radio);
    if (auto* const radio = dynamic_cast<RadioProxyC*>(device))
        return new StatusDeviceRadioDlgC(radio);
    if (auto* const serial = dynamic_cast<RS232ProxyC*>(device))
        return new StatusDeviceRS232DlgC(serial);
    return nullptr;
}

}  // namespace FWK

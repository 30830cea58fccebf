#include "Interfaces/FWK_ConfigIPPort.h"

#include "Interfaces/DeviceLines.h"

#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_StatusController.h"
#include "Interfaces/FWK_PartnerCtrl.h"

#include "BSS_Net.h"
#include "CPI_Properties.h"
#include "GUI_TabbedDialog.h"
#include "Tokens/Interfaces.h"

#include <array>

namespace FWK {

using CCF::NetPortConfigT;
using GUI::BaseCtrlC;
using GUI::InputValidationC;

bool ConfigIPPortModelC::IsTakenByOther(unsigned short number) const
{
    for (int port = NET_1; port <= NET_3; ++port) {
        const NetPortConfigT& other = m_oNet.ports[port];
        if (port != GetNETPort() && other.mode == NetPortConfigT::MODE_SERVER && other.serverPort == number)
            return true;
    }
    return false;
}

bool ConfigIPPortModelC::StoreConfigData()
{
    // The other ports may have changed meanwhile, with the host that they use.
    CCF::NetConfigC stored;
    stored.get(GetConfigSetProxy());
    stored.ports[GetNETPort()] = GetNetConfig();
    m_oNet = stored;
    return m_oNet.activate(GetConfigSetProxy(), true) == RC_OK;
}

namespace {

constexpr ChoiceT MODES[] = {{CLIENT_TOK, NetPortConfigT::MODE_CLIENT},
                             {SERVER_TOK, NetPortConfigT::MODE_SERVER}};
constexpr unsigned short PORT_NAMES[] = {V_NET_1_TOK, V_NET_2_TOK, V_NET_3_TOK};

/** The address under which others reach the instrument: in its own network, or where its phone or modem has
 * connected. */
StringC OwnAddress()
{
    CCF::EthernetConfigC ethernet;
    ethernet.get();
    BSS::NET::PPPStatusT internet;
    auto* const status = StatusController();
    if (ethernet.ipAddress == 0 && status && status->getPPPStatus(&internet) == RC_OK)
        ethernet.ipAddress = internet.ownAddress;
    return ethernet.ipAddress == 0 ? StringC()
                                   : GUI::EditIpCtrlC::IpNumInNetWorkByteOrderToString(ethernet.ipAddress);
}

class ConfigIPPortGeneralPageC : public DevicePageC<ConfigIPPortModelC> {
public:
    explicit ConfigIPPortGeneralPageC(ConfigIPPortModelC* model);

    InputValidationC::ResultT ValidateInput(BaseCtrlC*& bad) override;

    GUI::ComboLineCtrlC* GetModeLine() const { return m_poMode; }
    bool IsServer() const
    {
        return m_poMode->GetComboBoxInputCtrl()->GetSelectedId() == NetPortConfigT::MODE_SERVER;
    }

protected:
    void ShowStates() override;

private:
    void takeHost();

    GUI::ComboLineCtrlC* m_poMode;
    GUI::ComboLineCtrlC* m_poAddress;
    GUI::ComboLineCtrlC* m_poPort;
    std::unique_ptr<HostToConnectCtrlC> m_upHost;
    GUI::ComboLineCtrlC* m_poAutoConnect;
};

ConfigIPPortGeneralPageC::ConfigIPPortGeneralPageC(ConfigIPPortModelC* model) : DevicePageC(model)
{
    using ModelT = ConfigIPPortModelC;
    SetHelpTok(CPI::HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY) ? REDUCED_NET_PORT_HELP_TOK
                                                                : NET_PORT_HELP_TOK);
    AddShown(NAME_TOK, [](ModelT& port) { return StringC(0, PORT_NAMES[port.GetNETPort()]); });
    m_poMode = AddChoice(
        CLIENT_SERVER_TOK, MODES,
        // A port that was never set is a client.
        [](ModelT& port) { return std::max<int>(port.GetNetConfig().mode, NetPortConfigT::MODE_CLIENT); },
        [](ModelT& port, int mode) { port.GetNetConfig().mode = static_cast<std::uint8_t>(mode); });
    InsertEmptyLineHalf();
    m_poAddress = AddShown(P_IP_ADDRESS_TOK, [](ModelT&) { return OwnAddress(); });
    m_poPort = AddLine(GUI::IC_Integer, P_IP_PORT_TOK);
    m_poPort->GetIntegerInputCtrl()->SetRange(0, 65535);
    AddField(
        [this] { m_poPort->GetIntegerInputCtrl()->SetLong(this->model().GetNetConfig().serverPort); },
        [this] { this->model().GetNetConfig().serverPort = m_poPort->GetIntegerInputCtrl()->GetUshort(); });
    m_upHost = std::make_unique<HostToConnectCtrlC>(this);
    AddField([this] { m_upHost->SetSelected(this->model().GetNetConfig().hostName); },
             [this] { takeHost(); });
    m_poAutoConnect = AddYesNo(
        P_AUTO_CONNECT_TOK, [](ModelT& port) { return port.GetNetConfig().autoConnect; },
        [](ModelT& port, unsigned char automatic) { port.GetNetConfig().autoConnect = automatic; });
}

void ConfigIPPortGeneralPageC::ShowStates()
{
    DevicePageC::ShowStates();
    m_poAddress->SetInvisible(!IsServer());
    m_poPort->SetInvisible(!IsServer());
    m_upHost->SetInvisible(IsServer());
    m_poAutoConnect->SetInvisible(IsServer());
}

void ConfigIPPortGeneralPageC::takeHost()
{
    if (!IsServer()) {
        const auto host = m_upHost->GetSelected();
        model().GetNetConfig().setHost(host ? host->getHostInformation() : CDT::FIL::HostHeaderT());
    }
}

InputValidationC::ResultT ConfigIPPortGeneralPageC::ValidateInput(BaseCtrlC*& bad)
{
    if (!IsServer())
        return InputValidationC::RES_Valid;
    if (const auto result = DevicePageC::ValidateInput(bad); result != InputValidationC::RES_Valid)
        return result;
    if (!model().IsTakenByOther(m_poPort->GetIntegerInputCtrl()->GetUshort()))
        return InputValidationC::RES_Valid;
    ShowMessage(MsgDefC(MSG_IP_PORT_IN_USE));
    bad = m_poPort;
    return InputValidationC::RES_Invalid;
}

/** The ranges of addresses that a server lets in. */
class ConfigIPPortRangesPageC : public DevicePageC<ConfigIPPortModelC> {
public:
    explicit ConfigIPPortRangesPageC(ConfigIPPortModelC* model) : DevicePageC(model)
    {
        SetHelpTok(NET_PORT_RANGES_HELP_TOK);
        constexpr unsigned short LABELS[] = {P_RANGE_1_FROM_TOK, P_RANGE_1_TO_TOK,   P_RANGE_2_FROM_TOK,
                                             P_RANGE_2_TO_TOK,   P_RANGE_3_FROM_TOK, P_RANGE_3_TO_TOK};
        for (std::size_t place = 0; place < m_aAddresses.size(); ++place) {
            m_aAddresses[place] = AddAddress(
                LABELS[place],
                [place](ConfigIPPortModelC& port) { return port.GetNetConfig().addressRanges[place]; },
                [place](ConfigIPPortModelC& port, unsigned long address) {
                    port.GetNetConfig().addressRanges[place] = static_cast<std::uint32_t>(address);
                });
            if (place % 2 == 1)
                InsertEmptyLineHalf();
        }
    }

    void SetServer(bool server)
    {
        m_bServer = server;
        for (GUI::ComboLineCtrlC* line : m_aAddresses)
            line->SetCtrlState(StateIf(server));
        SetFunctionKey(KEY_F5, server ? FKDef(DEFAULTS_KEY_TOK, this) : FKDef());
    }

    InputValidationC::ResultT ValidateInput(BaseCtrlC*& bad) override
    {
        if (!m_bServer)
            return InputValidationC::RES_Valid;
        if (const auto result = DevicePageC::ValidateInput(bad); result != InputValidationC::RES_Valid)
            return result;
        for (std::size_t range = 0; range < m_aAddresses.size(); range += 2) {
            if (m_aAddresses[range + 1]->GetEditIpCtrl()->GetIp() <
                m_aAddresses[range]->GetEditIpCtrl()->GetIp()) {
                ShowMessage(MsgDefC(MSG_IP_RANGE_WRONG));
                bad = m_aAddresses[range + 1];
                return InputValidationC::RES_Invalid;
            }
        }
        return InputValidationC::RES_Valid;
    }

    void OnF5Pressed() override
    {
        for (std::size_t place = 0; place < m_aAddresses.size(); ++place) {
            GUI::EditIpCtrlC* const address = m_aAddresses[place]->GetEditIpCtrl();
            place % 2 == 0 ? address->SetIpBytes(1, 0, 0, 0) : address->SetIpBytes(254, 254, 254, 254);
        }
    }

private:
    bool m_bServer = false;
    std::array<GUI::ComboLineCtrlC*, 6> m_aAddresses{};
};

class ConfigIPPortControllerC : public OBS::CommandC, public ConfigModelPageC<ConfigIPPortModelC> {
public:
    ConfigIPPortControllerC()
        : m_poGeneral(new ConfigIPPortGeneralPageC(&model())),
          m_poRanges(new ConfigIPPortRangesPageC(&model())),
          m_oModeObserver(this, &ConfigIPPortControllerC::OnClientServerChoosed)
    {
        auto* const tabs = new GUI::TabbedDialogC;
        tabs->SetCaptionTok(CONFIG_CAPTION_TOK);
        tabs->SetTitleTok(IP_PORT_TITLE_TOK);
        tabs->AddPage(m_poGeneral, TT_GENERAL_TOK);
        tabs->AddPage(m_poRanges, TT_RANGES_TOK);
        AddDialog(0, tabs, true);
        m_oModeObserver.Attach(m_poGeneral->GetModeLine()->GetSubject());
    }

    void OnControllerActivated() override
    {
        ConfigModelPageC::OnControllerActivated();
        OnClientServerChoosed(0, 0);
    }

private:
    void OnClientServerChoosed(unsigned short, unsigned long)
    {
        m_poRanges->SetServer(m_poGeneral->IsServer());
    }

    ConfigIPPortGeneralPageC* m_poGeneral;
    ConfigIPPortRangesPageC* m_poRanges;
    OBS::ObserverC m_oModeObserver;
};

const ControllerFactoryC<ConfigIPPortControllerC, CTL_CONFIG_IP_PORT> s_controller;

}  // namespace

}  // namespace FWK

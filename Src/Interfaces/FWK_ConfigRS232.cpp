#include "Interfaces/FWK_ConfigRS232.h"

#include "Interfaces/DeviceLines.h"

#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Interfaces/FWK_BluetoothCtrl.h"
#include "Interfaces/FWK_DeviceManagement.h"
#include "Settings/FWK_NewComboLine.h"

#include "CCF_Configurator.h"
#include "CCF_Phones.h"
#include "CMN_Accessor.h"
#include "Tokens/Interfaces.h"
#include "UTL_Log.h"

namespace FWK {

using CCF::ITF::PhoneProxyC;
using CCF::ITF::PhoneUMTSProxyC;
using CCF::ITF::RS232ProxyC;
using CDV::COM::PhoneUmtsBaseC;

namespace {

constexpr unsigned short NAME_LENGTH = 16;
constexpr unsigned long UMTS_SPEED = 38'400;
constexpr unsigned long GSM_SPEED = 9600;

/** By ConfigRS232BaudrateT. */
constexpr std::uint32_t RATES[] = {0, 2400, 4800, 9600, 19'200, 38'400, 56'000, 57'600, 115'200, 1200};

constexpr ChoiceT RATE_CHOICES[] = {
    {BAUD_1200_TOK, eBaud1200},   {BAUD_2400_TOK, eBaud2400},   {BAUD_4800_TOK, eBaud4800},
    {BAUD_9600_TOK, eBaud9600},   {BAUD_19200_TOK, eBaud19200}, {BAUD_38400_TOK, eBaud38400},
    {BAUD_56000_TOK, eBaud56000}, {BAUD_57600_TOK, eBaud57600}, {BAUD_115200_TOK, eBaud115200}};
constexpr ChoiceT PARITIES[] = {
    {PARITY_NONE_TOK, eParityNone}, {PARITY_EVEN_TOK, eParityEven}, {PARITY_ODD_TOK, eParityOdd}};
constexpr ChoiceT DATA_BITS[] = {{SIX_TOK, 6}, {SEVEN_TOK, 7}, {EIGHT_TOK, 8}};
constexpr ChoiceT STOP_BITS[] = {{ONE_TOK, eStopbit1}, {TWO_TOK, eStopbit2}};
constexpr ChoiceT FLOW_CONTROLS[] = {{FLOW_RTS_CTS_TOK, eHandshake}, {PARITY_NONE_TOK, eNoFlow}};

/** From this type code on, devices have no flow control. */
constexpr int FIRST_WITHOUT_FLOW_CONTROL = 2000;

class ConfigRS232DialogC : public DevicePageC<ConfigRS232ModelC> {
public:
    explicit ConfigRS232DialogC(ConfigRS232ModelC* model);

    GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& bad) override;

private:
    GUI::ComboLineCtrlC* m_poName;
};

ConfigRS232DialogC::ConfigRS232DialogC(ConfigRS232ModelC* model) : DevicePageC(model)
{
    using ModelT = ConfigRS232ModelC;
    if (model->IsNewDevice()) {
        SetTitleTok(NEW_DEVICE_TITLE_TOK);
    } else {
        SetTitleStr(StringC().Format(StringC(0, SERIAL_LINE_OF_TITLE_TOK),
                                     model->IsRawPort() ? model->GetType() : model->GetName()));
    }
    SetHelpTok(SERIAL_LINE_HELP_TOK);
    m_poName = AddText(NAME_TOK, NAME_LENGTH, &ModelT::GetName, &ModelT::SetName);
    m_poName->SetEmptyAllowed(false);
    if (!model->IsNewDevice())
        m_poName->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    AddShown(T_DEV_MGNT_TYPE_TOK, &ModelT::GetType);
    if (dynamic_cast<PhoneProxyC*>(model->GetDevice()))
        AddYesNo(GPRS_INTERNET_TOK, &ModelT::GetGPRSSupport, &ModelT::SetGPRSSupport);
    if (dynamic_cast<PhoneUMTSProxyC*>(model->GetDevice()))
        AddYesNo(USE_UMTS_TOK, &ModelT::GetUseUmts, &ModelT::SetUseUmts);
    InsertEmptyLineHalf();
    AddChoice(BAUD_RATE_TOK, RATE_CHOICES, &ModelT::GetBaudrate, &ModelT::SetBaudrate)->SetEmptyAllowed(true);
    AddChoice(PARITY_TOK, PARITIES, &ModelT::GetParity, &ModelT::SetParity);
    AddChoice(DATA_BITS_TOK, DATA_BITS, &ModelT::GetDataBits, &ModelT::SetDataBits);
    AddChoice(STOP_BITS_TOK, STOP_BITS, &ModelT::GetStopBits, &ModelT::SetStopBits);
    if (model->IsRawPort() || model->GetDevice()->getTypeCode() < FIRST_WITHOUT_FLOW_CONTROL)
        AddChoice(FLOW_CONTROL_TOK, FLOW_CONTROLS, &ModelT::GetFlowControl, &ModelT::SetFlowControl);
}

GUI::InputValidationC::ResultT ConfigRS232DialogC::ValidateInput(GUI::BaseCtrlC*& bad)
{
    const StringC name = m_poName->GetStringInputCtrl()->GetString();
    const auto* const devices = CMN::CommonSystemAccessorC::getCommonConfigurator()->getDeviceCollection();
    if (model().IsNewDevice() && devices && devices->findByName(name)) {
        ShowMessage(MsgDefC(MSG_NR_ALREADY_EXISTS, 0, name));
        bad = m_poName;
        return GUI::InputValidationC::RES_Invalid;
    }
    return DevicePageC::ValidateInput(bad);
}

}  // namespace

// The model

void ConfigRS232ModelC::SetDevice(const BSS::UTI::SmartPtrC<CCF::ITF::RS232ProxyC>& device, bool isNew)
{
    m_spDevice = device;
    m_uiPort = CCF::ITF::NO_PORT;
    m_bNew = isNew;
    LoadData();
}

StringC ConfigRS232ModelC::GetType() const
{
    return DevicesModelC::GetDeviceTypeAsString(m_spDevice.ptr(), m_uiPort);
}

ConfigRS232BaudrateT ConfigRS232ModelC::GetBaudrate() const
{
    const auto* const found = std::ranges::find(RATES, m_oSettings.baudRate);
    return found == std::end(RATES) ? eBaudOther : ConfigRS232BaudrateT(found - RATES);
}

void ConfigRS232ModelC::SetBaudrate(ConfigRS232BaudrateT rate)
{
    if (rate != eBaudOther)
        m_oSettings.baudRate = RATES[rate];
}

ConfigRS232ParityT ConfigRS232ModelC::GetParity() const
{
    return !m_oSettings.parityEnabled ? eParityNone : m_oSettings.parityOdd ? eParityOdd : eParityEven;
}

void ConfigRS232ModelC::SetParity(ConfigRS232ParityT parity)
{
    m_oSettings.parityEnabled = parity != eParityNone;
    m_oSettings.parityOdd = parity == eParityOdd;
}

bool ConfigRS232ModelC::LoadData()
{
    if (!m_spDevice) {
        CCF::PortDeviceConfigC ports;
        SetName(DevicesModelC::GetPortName(m_uiPort));
        return ports.get(GetConfigSetProxy()) == RC_OK &&
               ports.getPortSettings(m_uiPort, m_oSettings) == RC_OK;
    }
    if (!m_bNew)
        m_spDevice->refresh();
    SetName(m_spDevice->getName());
    takeSettings(*m_spDevice);
    return true;
}

void ConfigRS232ModelC::takeSettings(const RS232ProxyC& device)
{
    m_oSettings = device.getPortSettings();
    if (const auto* phone = dynamic_cast<const PhoneProxyC*>(&device))
        SetGPRSSupport(phone->getGprsCmdValidity());
    if (const auto* phone = dynamic_cast<const PhoneUMTSProxyC*>(&device))
        SetUseUmts(phone->getPreferredNetType() == PhoneUmtsBaseC::NET_UMTS);
}

void ConfigRS232ModelC::TakeDefaults()
{
    if (m_spDevice) {
        const CCF::ITF::DeviceProxyPtrT fresh = CCF::ITF::NewDevice(m_spDevice->getTypeCode());
        takeSettings(dynamic_cast<const RS232ProxyC&>(*fresh));
    } else {
        m_oSettings = {};
    }
    Modified();
}

bool ConfigRS232ModelC::SaveData() { return m_spDevice ? saveToDevice() : saveToPort(); }

bool ConfigRS232ModelC::saveToDevice()
{
    m_spDevice->setName(GetName());
    m_spDevice->setPortSettings(m_oSettings);
    if (auto* const internet = dynamic_cast<PhoneProxyC*>(m_spDevice.ptr()))
        internet->setGprsCmdValidity(GetGPRSSupport());
    auto* const phone = dynamic_cast<PhoneUMTSProxyC*>(m_spDevice.ptr());
    if (phone && GetUseUmts() != (phone->getPreferredNetType() == PhoneUmtsBaseC::NET_UMTS)) {
        phone->setPreferredNetType(GetUseUmts() ? PhoneUmtsBaseC::NET_UMTS : PhoneUmtsBaseC::NET_GSM);
        phone->setSpeedValue(GetUseUmts() ? UMTS_SPEED : GSM_SPEED);
    }
    auto* const devices = CMN::CommonSystemAccessorC::getCommonConfigurator()->getDeviceCollection();
    if (!m_bNew)
        return m_spDevice->activateChanges() == RC_OK;
    m_bNew = !devices || devices->insert(m_spDevice) != RC_OK;
    return !m_bNew;
}

bool ConfigRS232ModelC::saveToPort()
{
    CCF::PortDeviceConfigC ports;
    return ports.get(GetConfigSetProxy()) == RC_OK && ports.setPortSettings(m_uiPort, m_oSettings) == RC_OK &&
           ports.activate(GetConfigSetProxy(), true) == RC_OK;
}

// The page

ConfigRS232ControllerC::ConfigRS232ControllerC(ConfigRS232ModelC* model)
{
    SetModel(model);
    AddDialog(0, new ConfigRS232DialogC(model), true);
    SetFunctionKey(KEY_F1, STORE_KEY_TOK);
    if (dynamic_cast<PhoneProxyC*>(model->GetDevice()))
        SetFunctionKey(KEY_F4, AT_COMMANDS_KEY_TOK);
    if (model->IsRawPort() ||
        model->GetDevice()->getGenerator() == CCF::ITF::DeviceProxyC::CREATED_BY_FACTORY)
        SetFunctionKey(KEY_F5, DEFAULTS_KEY_TOK);
}

void ConfigRS232ControllerC::OnF4Pressed()
{
    // Which commands there are depends on the entry about the internet: so the page is taken over first.
    GetActiveDialog()->UpdateData();
    GUI::ControllerC* const commands =
        ControllerFactoryContainerC::Instance()->CreateController(CTL_GSM_COMMAND_LINE, 0, this);
    if (commands && UTL_CHECK(commands->SetModel(GetModel())))
        AddController(1, commands, true);
}

void ConfigRS232ControllerC::OnActiveControllerClosed(long id, long) { DestroyController(id); }

void ConfigRS232ControllerC::OnF5Pressed()
{
    model().TakeDefaults();
    GetActiveDialog()->RefreshControls();
}

// The connection only

RS232ConnConfigDlgC::RS232ConnConfigDlgC(CCF::ITF::RS232ProxyC* device) : m_spDevice(device)
{
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleTok(RS232_CONNECTION_TITLE_TOK);
    SetHelpTok(SERIAL_CONNECTION_HELP_TOK);
    AddCtrl(NewShownText(P_DEVICE_TOK, StringC(0, V_DEV_MGNT_RS232_TOK)));
    InsertEmptyLineHalf();
    m_upBluetooth = std::make_unique<BluetoothCtrlC>(this);
    SetFunctionKey(KEY_F1, CONT_TOK);
}

RS232ConnConfigDlgC::~RS232ConnConfigDlgC() = default;

void RS232ConnConfigDlgC::OnDialogActivated()
{
    m_upBluetooth->SetProxy(m_spDevice);
    StandardDialogC::OnDialogActivated();
}

void RS232ConnConfigDlgC::OnF1Pressed()
{
    if (!m_upBluetooth->Store())
        return;
    if (m_spDevice->activateChanges() == RC_OK)
        Close(EC_KEY_CONT);
    else
        ShowMsgTok(NOT_STORED_TOK);
}

}  // namespace FWK

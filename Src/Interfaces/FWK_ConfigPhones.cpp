#include "Interfaces/FWK_ConfigPhones.h"

#include "DeviceLock.h"
#include "Interfaces/DeviceLines.h"
#include "PartnerKinds.h"
#include "PhoneDialogs.h"

#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_StatusController.h"
#include "Interfaces/FWK_BluetoothCtrl.h"
#include "Interfaces/FWK_PartnerCtrl.h"
#include "Settings/FWK_ConfigWizardCmd.h"
#include "Settings/FWK_NewComboLine.h"

#include "CPI_Results.h"
#include "CVT_Converter.h"
#include "GUI_Desktop.h"
#include "Tokens/Interfaces.h"

#include <cmath>
#include <optional>

namespace FWK {

using CCF::ITF::PhoneCdmaProxyC;
using CCF::ITF::PhoneProxyC;
using CCF::ITF::PhoneUSProxyC;
using CDV::COM::PhoneBaseC;
using GUI::BaseCtrlC;

namespace {

constexpr unsigned short APN_PART = 17;
constexpr unsigned short NUMBER_LENGTH = 20;
/** The ids of data rates are hundreds of bits a second. */
constexpr unsigned long RATE_UNIT = 100;

constexpr ChoiceT RATES[] = {{RATE_AUTOMATIC_TOK, 0}, {BAUD_2400_TOK, 24},   {BAUD_4800_TOK, 48},
                             {BAUD_9600_TOK, 96},     {RATE_14400_TOK, 144}, {RATE_28800_TOK, 288},
                             {BAUD_38400_TOK, 384},   {RATE_48000_TOK, 480}, {BAUD_56000_TOK, 560}};
constexpr ChoiceT CONNECTION_ELEMENTS[] = {{NON_TRANSPARENT_TOK, PhoneBaseC::CE_NON_TRANSPARENT},
                                           {TRANSPARENT_TOK, PhoneBaseC::CE_TRANSPARENT}};

template <class Get>
auto get(Get getter)
{
    return [getter](ConfInterfDeviceGsmModelC& model) { return std::invoke(getter, model.GetDeviceProxy()); };
}

template <class Set>
auto set(Set setter)
{
    return [setter](ConfInterfDeviceGsmModelC& model, const auto& value) {
        std::invoke(setter, model.GetDeviceProxy(), value);
    };
}

class ConfInterfDeviceGsmDlgC : public DevicePageC<ConfInterfDeviceGsmModelC> {
public:
    explicit ConfInterfDeviceGsmDlgC(ConfInterfDeviceGsmModelC* model);

    GUI::InputValidationC::ResultT ValidateInput(BaseCtrlC*& bad) override;

    /** Null while the phone serves the internet. */
    StnToDialCtrlC* GetStation() const { return m_upStation.get(); }

private:
    void addDialling();
    void lockAll();

    std::unique_ptr<BluetoothCtrlC> m_upBluetooth;
    std::unique_ptr<StnToDialCtrlC> m_upStation;
    GUI::ComboLineCtrlC* m_poAutoConnect = nullptr;
};

ConfInterfDeviceGsmDlgC::ConfInterfDeviceGsmDlgC(ConfInterfDeviceGsmModelC* model) : DevicePageC(model)
{
    PhoneProxyC& phone = model->GetDeviceProxy();
    SetTitleStr(phone.getName());
    SetHelpTok(PHONE_HELP_TOK);
    AddShown(T_DEV_MGNT_TYPE_TOK, &ConfInterfDeviceGsmModelC::GetPhoneType);
    if (phone.getCapabilities() & (PhoneProxyC::CAP_SERIAL_BLUETOOTH | PhoneProxyC::CAP_BLUETOOTH_BRIDGE)) {
        m_upBluetooth = std::make_unique<BluetoothCtrlC>(this);
        AddField([this, &phone] { m_upBluetooth->SetProxy(&phone); }, [] {});
    }
    InsertEmptyLineHalf();
    if (phone.isGprsMode())
        AddLongText(P_APN_TOK, APN_PART, 2, get(&PhoneProxyC::getApn), set(&PhoneProxyC::setApn));
    else
        addDialling();
    if (AreDevicesLocked()) {
        lockAll();
        ShowMsgTok(LOCKED_BY_SURVEY_TOK);
    }
}

void ConfInterfDeviceGsmDlgC::addDialling()
{
    using StationsT = PartnerKindT<CCF::ITF::StationProxyC>;
    const bool isGsm = model().GetDeviceProxy().getPhoneType() == PhoneBaseC::PT_GSM;
    m_upStation = std::make_unique<StnToDialCtrlC>(
        this, isGsm ? std::vector{StationsT::Protocol()} : std::vector<PartnerDetailT<StationsT::RecordT>>{});
    m_upStation->SetOwner(model().GetDeviceProxy().getName());
    AddField([this] { m_upStation->SetSelected(model().GetDeviceProxy().getStationName()); },
             [this] { model().GetDeviceProxy().setStationName(m_upStation->GetSelectedName()); });
    InsertEmptyLineHalf();
    m_poAutoConnect =
        AddYesNo(P_AUTO_CONNECT_TOK, get(&PhoneProxyC::getAutoConnect), set(&PhoneProxyC::setAutoConnect));
    constexpr long REFERENCE = 1;
    if (AskConfigSet(CMD_ASK_REAL_TIME_MODE, model().GetConfigSetProxy(), 0) == REFERENCE)
        m_poAutoConnect->SetCtrlState(BaseCtrlC::CS_Disabled);
    if (isGsm) {
        AddChoice(
            NET_DATA_RATE_TOK, RATES,
            [](ConfInterfDeviceGsmModelC& phone) {
                return phone.GetDeviceProxy().getSpeedValue() / RATE_UNIT;
            },
            [](ConfInterfDeviceGsmModelC& phone, unsigned long rate) {
                phone.GetDeviceProxy().setSpeedValue(rate * RATE_UNIT);
            })
            ->SetEmptyAllowed(true);
        AddChoice(CONNECTION_ELEMENT_TOK, CONNECTION_ELEMENTS, get(&PhoneProxyC::getConnectionElement),
                  set(&PhoneProxyC::setConnectionElement));
    }
}

void ConfInterfDeviceGsmDlgC::lockAll()
{
    forEachChild([](GUI::WidgetC& line) {
        if (auto* control = dynamic_cast<GUI::ComboLineCtrlC*>(&line))
            control->SetCtrlState(BaseCtrlC::CS_Disabled);
    });
    if (m_upBluetooth)
        m_upBluetooth->SetCtrlState(BaseCtrlC::CS_Disabled);
}

GUI::InputValidationC::ResultT ConfInterfDeviceGsmDlgC::ValidateInput(BaseCtrlC*& bad)
{
    const auto result = DevicePageC::ValidateInput(bad);
    return result != GUI::InputValidationC::RES_Valid || !m_upBluetooth || m_upBluetooth->Store()
               ? result
               : GUI::InputValidationC::RES_Invalid;
}

/** Where the instrument is, or nothing. */
std::optional<SDI::PositionC> CurrentPosition()
{
    constexpr unsigned short NONE = 65535;
    auto* const status = StatusController();
    const unsigned short handle = status ? status->getPositionHandleLast(0) : NONE;
    SDI::PositionC position;
    if (handle == NONE || status->getPosition(handle, &position, nullptr) != RC_OK)
        return {};
    try {
        CVT::ActiveCoordSysC().Convert2WGS84CartesianPosition(position, position);
    } catch (const CVT::ErrorC&) {
        return {};
    }
    return position;
}

double Distance(const SDI::PositionC& a, const SDI::PositionC& b)
{
    return std::hypot(a.GetOrd1() - b.GetOrd1(), a.GetOrd2() - b.GetOrd2(), a.GetOrd3() - b.GetOrd3());
}

/** Empty when no station has coordinates. */
StringC NearestStation(const SDI::PositionC& here)
{
    StringC nearest;
    double smallest = 0;
    CCF::ITF::StationProxyIteratorC stations(PartnerKindT<CCF::ITF::StationProxyC>::Collection());
    for (auto station = stations.first(); station; station = stations.next()) {
        const double distance = Distance(here, PositionOf(*station->getData()));
        if (station->getData()->coordinatesAvailable && (nearest.IsEmpty() || distance < smallest)) {
            nearest = station->recordName();
            smallest = distance;
        }
    }
    return nearest;
}

// Registration

/** Numbers by which a network knows a phone. The user has them from the provider. */
class RegistrationDialogC : public PhoneInputDialogC {
protected:
    RegistrationDialogC() : PhoneInputDialogC(REGISTRATION_TITLE_TOK, PHONE_REGISTRATION_HELP_TOK) {}

    /** The numbers are the phone's secret: who looks at the screen does not read them. */
    GUI::ComboLineCtrlC* AddSecret(unsigned short label, unsigned short length)
    {
        GUI::ComboLineCtrlC* const line = AddText(label, length);
        line->GetStringInputCtrl()->SetPwdMode(true);
        return line;
    }
};

class ConfInterfDeviceCdmaRegDlgC : public RegistrationDialogC {
public:
    explicit ConfInterfDeviceCdmaRegDlgC(PhoneCdmaProxyC& phone)
        : m_oPhone(phone), m_aLines{AddSecret(P_CDMA_REG_PROG_CODE_TOK, NUMBER_LENGTH),
                                    AddText(P_CDMA_REG_MY_PHONE_NO_TOK, NUMBER_LENGTH),
                                    AddText(P_CDMA_REG_MOBILE_ID_NO_TOK, NUMBER_LENGTH)}
    {
        StringC texts[3];
        m_oPhone.getServiceProgrammingCode(texts[0]);
        m_oPhone.getMobileDirectoryNumber(texts[1]);
        m_oPhone.getMobileIdentificationNumber(texts[2]);
        for (std::size_t line = 0; line < m_aLines.size(); ++line)
            m_aLines[line]->GetStringInputCtrl()->SetString(texts[line]);
    }

    void OnF1Pressed() override
    {
        for (GUI::ComboLineCtrlC* line : m_aLines) {
            if (TextOf(line).IsEmpty()) {
                ShowMessage(MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0, line->GetTextCtrl()->GetTextStr()));
                line->SetFocus();
                return;
            }
        }
        ShowMessage(MsgDefC(MSG_PHONE_REGISTRATION_STARTS));
        const GUI::HourGlasC hourGlass;
        if (m_oPhone.registerDevice(TextOf(m_aLines[0]), TextOf(m_aLines[1]), TextOf(m_aLines[2])) == RC_OK)
            Close(EC_KEY_CONT);
        else
            ShowMessage(MsgDefC(MSG_PHONE_REGISTRATION_FAILED));
    }

private:
    PhoneCdmaProxyC& m_oPhone;
    std::array<GUI::ComboLineCtrlC*, 3> m_aLines;
};

struct TdmaNumberT {
    unsigned short label;
    unsigned short length;
    /** Null for the key, which the phone does not give away. */
    long (PhoneUSProxyC::*get)(StringC&) const;
    long (PhoneUSProxyC::*set)(const StringC&);
};

constexpr TdmaNumberT TDMA_NUMBERS[] = {
    {P_TDMA_MIN_TOK, 19, &PhoneUSProxyC::getTAMIN, &PhoneUSProxyC::setTAMIN},
    {P_TDMA_SID_TOK, 19, &PhoneUSProxyC::getTASID, &PhoneUSProxyC::setTASID},
    {P_TDMA_KEY_TOK, 26, nullptr, &PhoneUSProxyC::setTAAKEY},
    {P_TDMA_OVERLOAD_CLASS_TOK, 19, &PhoneUSProxyC::getTAAOLC, &PhoneUSProxyC::setTAAOLC},
    {P_TDMA_BAND_TOK, 19, &PhoneUSProxyC::getTABAND, &PhoneUSProxyC::setTABAND},
    {P_TDMA_CHANNEL_1_TOK, 19, &PhoneUSProxyC::getTAIPCH, &PhoneUSProxyC::setTAIPCH},
    {P_TDMA_OPERATOR_TOK, 19, &PhoneUSProxyC::getTASOC, &PhoneUSProxyC::setTASOC},
    {P_TDMA_CHANNEL_2_TOK, 19, &PhoneUSProxyC::getTASPCH, &PhoneUSProxyC::setTASPCH},
};
/** So many of these numbers are enough for most phones. */
constexpr std::size_t BASIC_NUMBERS = 2;

class ConfInterfDeviceTdmaRegDlgC : public OBS::CommandC, public RegistrationDialogC {
public:
    explicit ConfInterfDeviceTdmaRegDlgC(PhoneUSProxyC& phone)
        : m_oPhone(phone), m_poMode(NewComboLine(GUI::IC_ComboBox, REGISTRATION_MODE_TOK)),
          m_oModeObserver(this, &ConfInterfDeviceTdmaRegDlgC::OnComboBoxChanged)
    {
        constexpr ChoiceT MODES[] = {{REGISTRATION_BASIC_TOK, 0}, {REGISTRATION_FULL_TOK, 1}};
        FillChoice(*m_poMode->GetComboBoxInputCtrl(), MODES);
        m_poMode->GetComboBoxInputCtrl()->SetSelectedId(0);
        AddCtrl(m_poMode);
        for (const TdmaNumberT& number : TDMA_NUMBERS) {
            m_aLines.push_back(number.get ? AddText(number.label, number.length)
                                          : AddSecret(number.label, number.length));
            m_aBefore.push_back(numberOf(number));
            m_aLines.back()->GetStringInputCtrl()->SetString(m_aBefore.back());
        }
        showLines();
        m_oModeObserver.Attach(m_poMode->GetSubject());
    }

    void OnF1Pressed() override
    {
        const GUI::HourGlasC hourGlass;
        bool told = isFull();
        for (std::size_t line = 0; line < m_aLines.size(); ++line) {
            const StringC text = TextOf(m_aLines[line]);
            // An empty line leaves the phone what it has.
            if (text.IsEmpty() || text == m_aBefore[line])
                continue;
            if (!std::exchange(told, true))
                ShowMessage(MsgDefC(MSG_PHONE_VALUES_FROM_PROVIDER));
            if (std::invoke(TDMA_NUMBERS[line].set, m_oPhone, text) != RC_OK) {
                ShowMessage(MsgDefC(MSG_PHONE_REGISTRATION_FAILED));
                m_aLines[line]->SetFocus();
                return;
            }
            m_aBefore[line] = text;
        }
        Close(EC_KEY_CONT);
    }

private:
    StringC numberOf(const TdmaNumberT& number) const
    {
        StringC text;
        if (number.get)
            std::invoke(number.get, m_oPhone, text);
        return text;
    }

    bool isFull() const { return m_poMode->GetComboBoxInputCtrl()->GetSelectedId() == 1; }

    void showLines()
    {
        for (std::size_t line = BASIC_NUMBERS; line < m_aLines.size(); ++line)
            m_aLines[line]->SetInvisible(!isFull());
    }

    void OnComboBoxChanged(unsigned short code, unsigned long)
    {
        if (code == BaseCtrlC::NTF_SELECTION_CHANGED) {
            showLines();
            if (isFull())
                ShowMessage(MsgDefC(MSG_PHONE_ASK_PROVIDER));
        }
    }

    PhoneUSProxyC& m_oPhone;
    GUI::ComboLineCtrlC* m_poMode;
    std::vector<GUI::ComboLineCtrlC*> m_aLines;
    std::vector<StringC> m_aBefore;
    OBS::ObserverC m_oModeObserver;
};

template <class Phone>
StringC Ask(const Phone& phone, long (Phone::*question)(StringC&) const)
{
    StringC answer;
    (phone.*question)(answer);
    return answer;
}

}  // namespace

StringC ConfInterfDeviceGsmModelC::GetPhoneType() const
{
    return Ask(*m_spPhone, &PhoneProxyC::getTAManufacturer) + L" " +
           Ask(*m_spPhone, &PhoneProxyC::getTAModelId);
}

// The pages

ConfInterfDeviceGsmControllerC::ConfInterfDeviceGsmControllerC(PhoneProxyC* phone)
{
    SetModel(new ConfInterfDeviceGsmModelC(phone));
}

void ConfInterfDeviceGsmControllerC::OnInitController()
{
    const GUI::HourGlasC hourGlass;
    phone().refresh();
    auto* const page = new ConfInterfDeviceGsmDlgC(static_cast<ConfInterfDeviceGsmModelC*>(GetModel()));
    AddDialog(DLG_PHONE, page, true);
    // The keys belong to the page, not to this controller: the further pages have keys of their own.
    const bool free = !AreDevicesLocked();
    const PhoneBaseC::PhoneTypeT type = phone().getPhoneType();
    if (!phone().isGprsMode())
        page->SetFunctionKey(KEY_F2, FKDef(NEAREST_KEY_TOK, this, free));
    if (type == PhoneBaseC::PT_GSM || type == PhoneBaseC::PT_TDMA)
        page->SetFunctionKey(KEY_F3, FKDef(CODES_KEY_TOK, this, free));
    if (type == PhoneBaseC::PT_CDMA || type == PhoneBaseC::PT_TDMA) {
        page->SetFunctionKey(KEY_SHIFT_F2, FKDef(INFORMATION_KEY_TOK, this));
        page->SetFunctionKey(KEY_SHIFT_F3, FKDef(REGISTRATION_KEY_TOK, this, free));
    }
    page->SetFunctionKey(KEY_SHIFT_F4, FKDef(COMMAND_KEY_TOK, this));
}

void ConfInterfDeviceGsmControllerC::OnF1Pressed()
{
    if (AreDevicesLocked())
        Close(EC_KEY_CONT);
    else
        ConfigControllerC::OnF1Pressed();
}

bool ConfInterfDeviceGsmControllerC::StoreConfigData() { return phone().activateChanges() == RC_OK; }

void ConfInterfDeviceGsmControllerC::OnF2Pressed()
{
    const std::optional<SDI::PositionC> here = CurrentPosition();
    if (!here) {
        ShowMessage(MsgDefC(MSG_NO_POSITION));
        return;
    }
    const StringC station = NearestStation(*here);
    auto* const page = static_cast<ConfInterfDeviceGsmDlgC*>(GetDialog(DLG_PHONE));
    if (station.IsEmpty())
        page->ShowMsgTok(NO_STATION_WITH_COORDINATES_TOK);
    else
        page->GetStation()->SetSelected(station);
}

void ConfInterfDeviceGsmControllerC::OnF3Pressed()
{
    AddDialog(DLG_CODES, new ConfInterfPhoneCodesDialogC(phone()), true);
}

void ConfInterfDeviceGsmControllerC::OnSHF4Pressed()
{
    AddDialog(DLG_COMMAND, new ConfInterfSendCmdDialogC(phone()), true);
}

ConfInterfDeviceCdmaControllerC::ConfInterfDeviceCdmaControllerC(PhoneCdmaProxyC* phone)
    : ConfInterfDeviceGsmControllerC(phone)
{
}

void ConfInterfDeviceCdmaControllerC::OnSHF2Pressed()
{
    const auto& cdma = static_cast<const PhoneCdmaProxyC&>(phone());
    AddDialog(
        DLG_INFORMATION,
        new PhoneInformationDialogC(
            {{MANUFACTURER_TOK, "Manufactor:", Ask(phone(), &PhoneProxyC::getTAManufacturer)},
             {PHONE_MODEL_TOK, "Model:", Ask(phone(), &PhoneProxyC::getTAModelId)},
             {SERIAL_NUMBER_ESN_TOK, "ESN No.:", Ask(cdma, &PhoneCdmaProxyC::getElectronicSerialNumber)}},
            "CDMA Info.log"),
        true);
}

void ConfInterfDeviceCdmaControllerC::OnSHF3Pressed()
{
    AddDialog(DLG_REGISTRATION, new ConfInterfDeviceCdmaRegDlgC(static_cast<PhoneCdmaProxyC&>(phone())),
              true);
}

ConfInterfDeviceTdmaControllerC::ConfInterfDeviceTdmaControllerC(PhoneUSProxyC* phone)
    : ConfInterfDeviceGsmControllerC(phone)
{
}

void ConfInterfDeviceTdmaControllerC::OnSHF2Pressed()
{
    const auto& tdma = static_cast<const PhoneUSProxyC&>(phone());
    AddDialog(DLG_INFORMATION,
              new PhoneInformationDialogC(
                  {{MANUFACTURER_TOK, "Manufactor:", Ask(phone(), &PhoneProxyC::getTAManufacturer)},
                   {PHONE_MODEL_TOK, "Model:", Ask(tdma, &PhoneUSProxyC::getTAModelIdAndDesc)},
                   {SERIAL_NUMBER_ESN_TOK, "ESN No.:", Ask(tdma, &PhoneUSProxyC::getTAESN)},
                   {KRD_NUMBER_TOK, "KRD No.:", Ask(tdma, &PhoneUSProxyC::getTAKRD)}},
                  "TDMA Info.log"),
              true);
}

void ConfInterfDeviceTdmaControllerC::OnSHF3Pressed()
{
    AddDialog(DLG_REGISTRATION, new ConfInterfDeviceTdmaRegDlgC(static_cast<PhoneUSProxyC&>(phone())), true);
}

}  // namespace FWK

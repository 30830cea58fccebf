/*
 * Lets the user set the channel of a radio on a dialog page, with further lines for Satelline and
 * ArWest radios. RefreshControls reads the channel, fills the channel line and calls ShowRadio,
 * where the derived pages fill their own lines. ActivateChannel goes the other way: SetChannel,
 * which the derived pages extend, sends the settings, and activateChanges then puts them into
 * effect. m_oChannel links the two paths: it holds the channel last read from or accepted by the
 * radio and is empty while the radio does not answer. From the base page the user can also go on
 * to a scan for reference stations.
 */
#include "Interfaces/FWK_ConfigRadios.h"

#include "DeviceLock.h"
#include "Interfaces/DeviceLines.h"

#include "Framework/FWK_CommandIds.h"
#include "Interfaces/FWK_ConfigScanRefStation.h"
#include "Interfaces/FWK_DeviceManagement.h"
#include "Settings/FWK_ConfigWizardCmd.h"
#include "Settings/FWK_NewComboLine.h"
#include "Settings/FWK_RealTimeModel.h"

#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_Application.h"
#include "GUI_Desktop.h"
#include "Tokens/Interfaces.h"
#include "UTL_Log.h"

namespace FWK {

using CCF::ITF::ArWestRadioProxyC;
using CCF::ITF::RadioProxyC;
using CCF::ITF::Sat3ASRadioProxyC;
using GUI::BaseCtrlC;
using OperationModeT = ArWestRadioProxyC::OperationModeT;
using OptionT = CCF::ITF::Sat3ASRxoTxoDevDataC;

namespace {

constexpr short DEFAULT_CHANNEL = 1;

// The order here is the order in the combo box. Code that picks options goes by the value and not
// by the number in the token: the text of option 4 belongs to PC_OPTION5.
constexpr ChoiceT PROTOCOLS[] = {{V_PROTOCOL_OPTION1_TOK, OptionT::PC_OPTION1},
                                 {V_PROTOCOL_OPTION2_TOK, OptionT::PC_OPTION2},
                                 {V_PROTOCOL_OPTION4_TOK, OptionT::PC_OPTION5},
                                 {V_PROTOCOL_OPTION3_TOK, OptionT::PC_OPTION3}};
// The ids carry meaning: isAutomatic tests for 0, and ShowRadio selects by "channel != 0", which
// gives 0 or 1.
constexpr ChoiceT CHANNEL_CHOICES[] = {{CHANNEL_CHOSEN_TOK, 1}, {CHANNEL_AUTOMATIC_TOK, 0}};
// For a radio of type ArWestRxoRadioProxyC: the same rover modes as below, without the base modes.
constexpr ChoiceT RECEIVER_MODES[] = {{RADIO_ROVER_TOK, CDV::COM::ArWestControllerC::OM_ROVER},
                                      {MODE_ROVER_FAST_TOK, CDV::COM::ArWestControllerC::OM_ROVER_FAST}};
constexpr ChoiceT OPERATION_MODES[] = {{RADIO_ROVER_TOK, CDV::COM::ArWestControllerC::OM_ROVER},
                                       {MODE_BASE_TOK, CDV::COM::ArWestControllerC::OM_BASE},
                                       {MODE_ROVER_FAST_TOK, CDV::COM::ArWestControllerC::OM_ROVER_FAST},
                                       {MODE_BASE_FAST_TOK, CDV::COM::ArWestControllerC::OM_BASE_FAST}};

short ChoiceOf(const GUI::ComboLineCtrlC* line) { return line->GetComboBoxInputCtrl()->GetSelectedId(); }

}  // namespace

ConfigRadioChannelDlgC::ConfigRadioChannelDlgC(RadioProxyC* radio)
    : m_spRadio(radio), m_oChannelObserver(this, &ConfigRadioChannelDlgC::OnChannelChanged),
      m_oScanObserver(this, &ConfigRadioChannelDlgC::OnScanRefStationClosed)
{
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleTok(RADIO_CHANNEL_TITLE_TOK);
    SetHelpTok(RADIO_HELP_TOK);
    m_poType = NewShownText(RADIO_TYPE_TOK, DevicesModelC::GetDeviceTypeAsString(radio));
    AddCtrl(m_poType);
    m_poChannel = AddLine(GUI::IC_Integer, STATUS_CHANNEL_TOK);
    m_oChannelObserver.Attach(m_poChannel->GetSubject());
    SetFunctionKey(KEY_F1, CONT_TOK);
    constexpr long REFERENCE = 1;
    // In real-time mode 1 the scan key is not set at all. The constructor does not ask the radio
    // for its channel; that waits for RefreshControls.
    if (AskConfigSet(CMD_ASK_REAL_TIME_MODE, {}, 0) != REFERENCE)
        SetFunctionKey(KEY_F5, FKDef(STATION_SCAN_KEY_TOK, this, !AreDevicesLocked()));
}

GUI::ComboLineCtrlC* ConfigRadioChannelDlgC::AddLine(GUI::InputControlT kind, unsigned short label)
{
    auto* const line = NewComboLine(kind, label);
    AddCtrl(line);
    return line;
}

// Writes the port's short name, a colon and the text; a port without a short name gets the text
// alone. The channel on the line is handed to the format for whatever token comes in.
void ConfigRadioChannelDlgC::tell(unsigned short token)
{
    const StringC port = DevicesModelC::GetPortShortName(m_spRadio->getPortNum());
    ShowMsgStr((port.IsEmpty() ? port : port + L": ") +
               StringC().Format(StringC(0, token), int(GetUserSelectedChannel())));
}

void ConfigRadioChannelDlgC::RefreshControls()
{
    const GUI::HourGlasC hourGlass;
    short channel = 0;
    const bool isRead = m_spRadio->getChannel(channel) == RC_OK;
    // An empty m_oChannel makes OnChannelChanged ignore edits and makes ActivateChannel read the
    // radio again before it sends anything.
    m_oChannel = isRead ? std::optional(channel) : std::nullopt;
    // With a silent radio only the type line stays visible, so no outdated values are on show.
    // When the radio answers, this makes all lines visible again, also those that ShowRadio then
    // has to hide.
    forEachChild([this, isRead](GUI::WidgetC& line) {
        if (auto* control = dynamic_cast<GUI::ComboLineCtrlC*>(&line); control && control != m_poType)
            control->SetInvisible(!isRead);
    });
    if (isRead) {
        // The channel line must be filled before ShowRadio, because the ArWest page derives its
        // selection mode from the value on that line.
        m_poChannel->GetIntegerInputCtrl()->SetRange(m_spRadio->getMinChannel(), m_spRadio->getMaxChannel());
        m_poChannel->GetIntegerInputCtrl()->SetLong(channel);
        ShowRadio();
    } else {
        tell(RADIO_SILENT_TOK);
    }
    // This has to follow ShowRadio: the ArWest page sets the state of the channel line there and
    // would otherwise open it for input again despite the lock.
    if (AreDevicesLocked()) {
        forEachChild([](GUI::WidgetC& line) {
            if (auto* control = dynamic_cast<GUI::ComboLineCtrlC*>(&line))
                control->SetCtrlState(BaseCtrlC::CS_FocusUnable);
        });
        // Without this condition the lock message would replace the one about the silent radio.
        if (isRead)
            ShowMsgTok(LOCKED_BY_SURVEY_TOK);
    }
    StandardDialogC::RefreshControls();
}

short ConfigRadioChannelDlgC::GetUserSelectedChannel() const
{
    return static_cast<short>(m_poChannel->GetIntegerInputCtrl()->GetLong());
}

long ConfigRadioChannelDlgC::SetChannel() { return m_spRadio->setChannel(GetUserSelectedChannel()); }

// Returns true only if the radio has both taken and activated the settings; the callers close the
// page or go on to the scan on that result. The user gets a message for success, refusal and
// silence alike.
bool ConfigRadioChannelDlgC::ActivateChannel()
{
    const GUI::HourGlasC hourGlass;
    // The channel was never read, so the lines hold nothing worth sending. Try to read it now and
    // leave it to the user to confirm what then appears.
    if (!m_oChannel) {
        RefreshControls();
        return false;
    }
    if (m_poChannel->Validate() != GUI::InputValidationC::RES_Valid) {
        tell(CHANNEL_NOT_SET_TOK);
        return false;
    }
    // SetChannel may send several settings. They are activated once, together, and not at all if
    // one of them failed.
    long result = SetChannel();
    if (result == RC_OK)
        result = m_spRadio->activateChanges();
    // Set after both calls have succeeded, so after a failure it still holds the earlier channel,
    // which OnChannelChanged puts back on the line.
    if (result == RC_OK)
        m_oChannel = GetUserSelectedChannel();
    tell(result == RC_OK                    ? CHANNEL_SET_TOK
         : result == CPI::RCE::RC_NO_ANSWER ? RADIO_SILENT_TOK
                                            : CHANNEL_NOT_SET_TOK);
    return result == RC_OK;
}

/** When the radio refuses the channel, the line shows again the one that it has; channel 1 when the radio
 * looks for one itself. */
void ConfigRadioChannelDlgC::OnChannelChanged(unsigned short code, unsigned long)
{
    // Leaving the line without a change causes no radio traffic: with 5 in m_oChannel and 5 on the
    // line the method ends here.
    if (code != BaseCtrlC::NTF_EDIT_END || !m_oChannel || *m_oChannel == GetUserSelectedChannel())
        return;
    // Other lines can depend on the channel, such as the Satelline frequency, so they are read
    // again.
    if (ActivateChannel())
        ShowRadio();
    else
        m_poChannel->GetIntegerInputCtrl()->SetLong(std::max(*m_oChannel, DEFAULT_CHANNEL));
}

// While the devices are locked nothing is sent and the key merely leaves the page. Otherwise a
// failed activation keeps the page open, with the message from ActivateChannel.
void ConfigRadioChannelDlgC::OnF1Pressed()
{
    if (AreDevicesLocked())
        Close(EC_KEY_QUIT);
    else if (ActivateChannel())
        Close(EC_KEY_CONT);
}

void ConfigRadioChannelDlgC::OnF5Pressed()
{
    // The scan must listen on the channel that the user sees, so that channel has to be active
    // first.
    if (!ActivateChannel())
        return;
    // The message names this channel, but in the scan the user may go on to others.
    ShowMsgStr(StringC());
    // The scan's controller accepts no other model than the rover options; they start from the
    // current real-time input settings.
    CCF::RtmeInConfigC input;
    UTL_CHECK(input.get() == RC_OK);
    auto* const options = new ConfigAddRoverOptionsModelC;
    options->SetConfigData(input);
    auto* const scan =
        new ConfigScanRefStationControllerC(ConfigScanRefStationControllerC::FROM_RADIO, m_spRadio.ptr());
    scan->SetPort(m_spRadio->getPortNum());
    scan->SetModel(options);
    auto* const application = new GUI::SingleControllerAppC;
    application->SetController(scan);
    // Attached before the scan becomes the active application, so that its closing is not missed.
    m_oScanObserver.Attach(application->GetOnApplicationClosedSubject());
    GUI::AppMgntC::SetActiveApp(application);
}

// Satelline

Sat3ASRxoTxoConfigRadioDlgC::Sat3ASRxoTxoConfigRadioDlgC(Sat3ASRadioProxyC* radio)
    : ConfigRadioChannelDlgC(radio), m_oRadio(*radio),
      m_poFrequency(AddLine(GUI::IC_Value, STATUS_FREQUENCY_TOK)),
      m_oProtocolObserver(this, &Sat3ASRxoTxoConfigRadioDlgC::OnPacCrestCheckboxChange)
{
    // The user cannot enter a frequency: ShowRadio reads it from the radio for the current
    // channel.
    m_poFrequency->SetCtrlState(BaseCtrlC::CS_FocusUnable);
    m_poFrequency->GetValueInputCtrl()->SetGenericUnit(L"MHz");
    m_poFrequency->GetValueInputCtrl()->SetDecimalPlaces(4);
    SetFunctionKey(KEY_SHIFT_F5, FKDef(DEFAULTS_KEY_TOK, this, !AreDevicesLocked()));
}

// Creates the two protocol lines the first time the radio reports its compatibility options. Later
// calls return at once, so the lines are not added twice. Until then m_poProtocol is null, and the
// other methods test it on behalf of both lines.
void Sat3ASRxoTxoConfigRadioDlgC::addProtocol()
{
    bool option3 = false;
    bool option5 = false;
    if (m_poProtocol || !m_oRadio.getCompatibilityOptions(option3, option5))
        return;
    m_poUseWithPacCrest = AddLine(GUI::IC_ComboBox, USE_WITH_PACCREST_TOK);
    FillChoice(*m_poUseWithPacCrest->GetComboBoxInputCtrl(), YES_NO_CHOICES);
    m_oProtocolObserver.Attach(m_poUseWithPacCrest->GetSubject());
    m_poProtocol = AddLine(GUI::IC_ComboBox, RADIO_PROTOCOL_TOK);
    // Options 1 and 2 are offered in all cases, the other two if the radio reports them. With
    // option3 false and option5 true the list is PC_OPTION1, PC_OPTION2, PC_OPTION5.
    for (const ChoiceT& protocol : PROTOCOLS)
        if ((protocol.value != OptionT::PC_OPTION3 || option3) &&
            (protocol.value != OptionT::PC_OPTION5 || option5))
            m_poProtocol->GetComboBoxInputCtrl()->AddItemTok(protocol.text, 0, protocol.value);
}

void Sat3ASRxoTxoConfigRadioDlgC::ShowRadio()
{
    double frequency = 0;
    m_oRadio.getChanFreq(frequency);
    m_poFrequency->GetValueInputCtrl()->SetValueStd(frequency);
    addProtocol();
    if (!m_poProtocol)
        return;
    ProtocolT protocol = OptionT::OWN;
    m_oRadio.getCompatibilityMode(protocol);
    m_poUseWithPacCrest->GetComboBoxInputCtrl()->SetSelectedId(protocol != OptionT::OWN);
    // OWN is not in the list, so selecting it fails and PC_OPTION1 is preselected, ready for a
    // user who switches the first line to yes.
    if (!m_poProtocol->GetComboBoxInputCtrl()->SetSelectedId(protocol))
        m_poProtocol->GetComboBoxInputCtrl()->SetSelectedId(OptionT::PC_OPTION1);
    // Called directly so that the protocol line fits the answer just set; RefreshControls may have
    // made it visible before.
    OnPacCrestCheckboxChange(0, 0);
}

void Sat3ASRxoTxoConfigRadioDlgC::OnPacCrestCheckboxChange(unsigned short, unsigned long)
{
    m_poProtocol->SetInvisible(ChoiceOf(m_poUseWithPacCrest) != 1);
}

// A protocol on the hidden line does not count: unless the answer is yes, the result is OWN.
auto Sat3ASRxoTxoConfigRadioDlgC::getProtocol() const -> ProtocolT
{
    return m_poProtocol && ChoiceOf(m_poUseWithPacCrest) == 1 ? ProtocolT(ChoiceOf(m_poProtocol))
                                                              : OptionT::OWN;
}

long Sat3ASRxoTxoConfigRadioDlgC::SetChannel()
{
    // The protocol goes first. If the radio refuses it, the channel is not sent and
    // ActivateChannel reports the failure.
    const long result = m_oRadio.setCompatibilityMode(getProtocol());
    return result == RC_OK ? ConfigRadioChannelDlgC::SetChannel() : result;
}

// Puts the page back to the radio's own protocol and channel 1 and sends this at once, without
// waiting for CONT. ShowRadio then reads the frequency that goes with the channel.
void Sat3ASRxoTxoConfigRadioDlgC::OnSHF5Pressed()
{
    if (m_poProtocol)
        m_poUseWithPacCrest->GetComboBoxInputCtrl()->SetSelectedId(0);
    GetChannelLine()->GetIntegerInputCtrl()->SetLong(DEFAULT_CHANNEL);
    ActivateChannel();
    ShowRadio();
}

// ArWest

ArWestConfigRadioDlgC::ArWestConfigRadioDlgC(ArWestRadioProxyC* radio)
    : ConfigRadioChannelDlgC(radio), m_oRadio(*radio),
      m_poSelectionMode(NewComboLine(GUI::IC_ComboBox, CHANNEL_CHOICE_TOK))
{
    FillChoice(*m_poSelectionMode->GetComboBoxInputCtrl(), CHANNEL_CHOICES);
    InsertBeforeCtrl(GetChannelLine(), m_poSelectionMode);
    m_oObservers.Attach(m_poSelectionMode->GetSubject(), this,
                        &ArWestConfigRadioDlgC::OnSelectionModeChanged);
    // On such instruments the lines for operation mode and repeater are never created, which is
    // why the other methods test m_poOperationMode before they use either of them.
    if (CPI::HasProperty(CPI::PROP_REDUCED_GNSS))
        return;
    const bool receiver = dynamic_cast<CCF::ITF::ArWestRxoRadioProxyC*>(radio);
    m_poOperationMode = AddLine(GUI::IC_ComboBox, OPERATION_MODE_TOK);
    FillChoice(*m_poOperationMode->GetComboBoxInputCtrl(),
               receiver ? ChoicesT(RECEIVER_MODES) : OPERATION_MODES);
    m_poTxRepeater = AddLine(GUI::IC_ComboBox, TX_REPEATER_TOK);
    FillChoice(*m_poTxRepeater->GetComboBoxInputCtrl(), YES_NO_CHOICES);
    m_oObservers.Attach(m_poOperationMode->GetSubject(), this,
                        &ArWestConfigRadioDlgC::OnOperationModeChanged);
}

bool ArWestConfigRadioDlgC::isAutomatic() const { return ChoiceOf(m_poSelectionMode) == 0; }

void ArWestConfigRadioDlgC::ShowRadio()
{
    // RefreshControls has just put the radio's channel on the line: 0 selects automatic, any other
    // channel selects the chosen one.
    m_poSelectionMode->GetComboBoxInputCtrl()->SetSelectedId(GetUserSelectedChannel() != 0);
    // Sets the state and range of the channel line for the mode just selected.
    OnSelectionModeChanged(0, 0);
    if (m_poOperationMode) {
        OperationModeT mode = CDV::COM::ArWestControllerC::OM_ROVER;
        bool repeats = false;
        m_oRadio.getOperationMode(mode);
        m_oRadio.getTxRepeater(repeats);
        m_poOperationMode->GetComboBoxInputCtrl()->SetSelectedId(mode);
        m_poTxRepeater->GetComboBoxInputCtrl()->SetSelectedId(repeats);
        OnOperationModeChanged(0, 0);
    }
}

void ArWestConfigRadioDlgC::OnSelectionModeChanged(unsigned short, unsigned long)
{
    GetChannelLine()->SetCtrlState(isAutomatic() ? BaseCtrlC::CS_Disabled : BaseCtrlC::CS_ReadWrite);
    // Channel 0 tells the radio to look for a channel itself.
    GetChannelLine()->GetIntegerInputCtrl()->SetRange(isAutomatic() ? 0 : DEFAULT_CHANNEL,
                                                      m_oRadio.getMaxChannel());
    if (isAutomatic()) {
        // The line itself carries the choice to the radio: SetChannel of the base class sends this
        // 0 like any other channel.
        GetChannelLine()->GetIntegerInputCtrl()->SetLong(0);
    } else if (GetUserSelectedChannel() == 0) {
        // Until CONT the radio still has the channel from before: show that one.
        short channel = 0;
        m_oRadio.getChannel(channel);
        // If the radio is still on 7, going to automatic and back shows 7 again. If it is on 0,
        // std::max(0, 1) gives 1, the lowest value in the range just set.
        GetChannelLine()->GetIntegerInputCtrl()->SetLong(std::max(channel, DEFAULT_CHANNEL));
    }
}

/** A base hears no other reference station. */
void ArWestConfigRadioDlgC::OnOperationModeChanged(unsigned short, unsigned long)
{
    const bool base = ChoiceOf(m_poOperationMode) == CDV::COM::ArWestControllerC::OM_BASE;
    m_poTxRepeater->SetInvisible(!base);
    // The lock is tested here as well, since changing from base to rover would otherwise enable
    // the key on locked devices.
    base || AreDevicesLocked() ? DisableFunctionKey(KEY_F5) : EnableFunctionKey(KEY_F5);
}

// Sends channel, operation mode and repeater in this order and stops at the first failure, whose
// code goes back to ActivateChannel.
long ArWestConfigRadioDlgC::SetChannel()
{
    long result = ConfigRadioChannelDlgC::SetChannel();
    if (result == RC_OK && m_poOperationMode)
        result = m_oRadio.setOperationMode(OperationModeT(ChoiceOf(m_poOperationMode)));
    if (result == RC_OK && m_poOperationMode)
        result = m_oRadio.setTxRepeater(ChoiceOf(m_poTxRepeater) == 1);
    return result;
}

}  // namespace FWK

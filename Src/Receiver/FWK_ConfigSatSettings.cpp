/*
 * Lets the user choose which satellites and signals the receiver tracks, with a separate small
 * page for SBAS. Both pages edit the settings object of a model, and the controller writes it to
 * the configuration set. Storing is the delicate part: the old settings are compared with the new
 * ones, and if the format of the corrections no longer carries all that is tracked, the change is
 * either refused or the corrections are switched off. SbasName also serves other pages, which name
 * the SBAS entry by mode.
 */
#include "Receiver/FWK_ConfigSatSettings.h"

#include "ReceiverLock.h"
#include "SatTracking.h"

#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_PageFactory.h"
#include "Settings/FWK_RealTimeModel.h"
#include "Settings/FWK_SettingsPage.h"

#include "CDV_MeasEngine.h"
#include "CPI_Properties.h"
#include "Tokens/Receiver.h"
#include "UTL_Log.h"

namespace FWK {

using CPI::HasProperty;
using SettingsT = CCF::SatSettingsConfigC;

namespace {

constexpr ChoiceT L2C_MODES[] = {{L2C_ALWAYS_TOK, SettingsT::L2C_FORCED},
                                 {L2C_AUTOMATIC_TOK, SettingsT::L2C_AUTOMATIC}};
constexpr ChoiceT BEEPS[] = {{BEEP_TOK, true}, {NO_BEEP_TOK, false}};
// The values serve as ids of the entries: automatic is 0, by user is 1. ShowStates relies on that
// when it compares the selected id with 0.
constexpr ChoiceT HEALTH_MODES[] = {{HEALTH_AUTOMATIC_TOK, false}, {HEALTH_BY_USER_TOK, true}};
// The position is the SBAS mode, so a name must stand at the index of its mode. The list on the
// SBAS page ends at the first mode without a name.
constexpr const wchar_t* SBAS_NAMES[] = {L"Automatic SBAS", L"WAAS",       L"EGNOS", L"MSAS",
                                         L"EGNOS(Test)",    L"WAAS(Test)", L"GAGAN"};
constexpr unsigned long MESSAGE_SECONDS = 5;

const SettingsPageFactoryC<ConfigSatSettingsControllerC, CTL_CONFIG_SATELLITES, CMD_CONFIG_SATELLITES,
                           MENU_SATELLITES_TOK>
    s_page;

class ConfigSatSettingsDlgC : public SettingsPageC<ConfigSatSettingsModelC> {
public:
    ConfigSatSettingsDlgC(ConfigSatSettingsModelC* model, GUI::FunctionKeyI& controller);

    /** Resets the receiver, which then has neither satellites nor a position for a while: not possible during
     * a survey. */
    void OnSHF4Pressed() override;

private:
    void addSignals();
    void ShowStates() override;

    // Receives F4, which opens a further page. SHIFT F4 is handled by the page itself.
    GUI::FunctionKeyI& m_oController;
    /** Null on small instruments. */
    GUI::ComboLineCtrlC* m_poHealth = nullptr;
};

ConfigSatSettingsDlgC::ConfigSatSettingsDlgC(ConfigSatSettingsModelC* model, GUI::FunctionKeyI& controller)
    : SettingsPageC(model), m_oController(controller)
{
    constexpr double LOWEST = -20;
    constexpr double HIGHEST = 89;
    SettingsT& settings = model->m_oSettings;
    SetTitleTok(MENU_SATELLITES_TOK);
    SetHelpTok(RECEIVER_SATELLITES_HELP_TOK);
    if (HasProperty(CPI::PROP_GLONASS))
        AddFlag(GLONASS_TOK, settings.trackedSystems, SettingsT::GLONASS);
    // GLONASS and Galileo are flags in the same field trackedSystems. Galileo is withheld on
    // reduced GNSS even if its property is present.
    if (HasProperty(CPI::PROP_GALILEO) && !HasProperty(CPI::PROP_REDUCED_GNSS))
        AddFlag(GALILEO_TOK, settings.trackedSystems, SettingsT::GALILEO);
    InsertEmptyLineHalf();
    addSignals();
    GUI::EditValueCtrlC* const angle =
        AddNumber(GUI::IC_Value, CUT_OFF_ANGLE_TOK, LOWEST, HIGHEST, settings,
                  &SettingsT::getMinTrackElevAngle, &SettingsT::setMinTrackElevAngle)
            ->GetValueInputCtrl();
    angle->SetGenericUnit(L"°");
    angle->SetDecimalPlaces(0);
    if (!HasProperty(CPI::PROP_REDUCED_GNSS)) {
        AddChoice(LOSS_OF_LOCK_TOK, BEEPS, settings.lossOfLockBeep);
        m_poHealth = AddChoice(HEALTH_TOK, HEALTH_MODES, settings.healthMode);
        // The line stays visible but locked. ShowStates takes this state as the sign not to offer
        // F4.
        if (IsTotalStation())
            m_poHealth->SetCtrlState(GUI::BaseCtrlC::CS_Disabled);
    }
}

void ConfigSatSettingsDlgC::addSignals()
{
    SettingsT& settings = model().m_oSettings;
    // On reduced GNSS the L2C line needs a second property besides PROP_L2C_LINE, while the L5
    // line below is never shown there.
    if (HasProperty(CPI::PROP_L2C_LINE) &&
        (!HasProperty(CPI::PROP_REDUCED_GNSS) || HasProperty(CPI::PROP_L2C_LINE_REDUCED)))
        AddChoice(L2C_TOK, L2C_MODES, settings.l2cTracking);
    if (!HasProperty(CPI::PROP_REDUCED_GNSS) && HasProperty(CPI::PROP_L5)) {
        AddYesNo(L5_TOK, settings.l5Tracking);
        InsertEmptyLineHalf();
    }
}

void ConfigSatSettingsDlgC::ShowStates()
{
    SetFunctionKey(KEY_SHIFT_F4, FKDef(RESET_RECEIVER_KEY_TOK, this, !IsReceiverInUse()));
    // Null on reduced GNSS and locked on total stations; in both cases F4 is left unset. Otherwise
    // the key is there, but active only while the health is set by the user.
    if (m_poHealth && m_poHealth->GetCtrlState() == GUI::BaseCtrlC::CS_ReadWrite) {
        const bool byUser = m_poHealth->GetComboBoxInputCtrl()->GetSelectedId() != 0;
        SetFunctionKey(KEY_F4, FKDef(SATELLITE_HEALTH_KEY_TOK, &m_oController, byUser));
    }
}

void ConfigSatSettingsDlgC::OnSHF4Pressed()
{
    constexpr int WHOLE_RECEIVER = 8;
    auto* const engine = CDV::MEC::MeasEngControllerC::getInstance();
    // Without a measuring engine nothing is called, and the user gets the same message as after a
    // failed reset.
    const bool begins = engine && UTL_CHECK(engine->resetGPSSubsystem(WHOLE_RECEIVER) == RC_OK);
    ShowMsgTok(begins ? RECEIVER_SEARCHES_ANEW_TOK : RECEIVER_NOT_RESET_TOK);
}

class ConfigSBAS_TrackingDlgC : public SettingsPageC<ConfigSatSettingsModelC> {
public:
    explicit ConfigSBAS_TrackingDlgC(ConfigSatSettingsModelC* model);

private:
    void ShowStates() override
    {
        if (IsReceiverInUse())
            m_poSystem->SetCtrlState(GUI::BaseCtrlC::CS_Disabled);
    }

    GUI::ComboLineCtrlC* m_poSystem;
};

/** The entries are numbered by mode, from 1 on; 0 is off. */
ConfigSBAS_TrackingDlgC::ConfigSBAS_TrackingDlgC(ConfigSatSettingsModelC* model)
    : SettingsPageC(model),
      m_poSystem(AddChoice(
          SBAS_TOK, {}, model->m_oSettings,
          [](const SettingsT& settings) { return settings.sbasTracking ? settings.sbasMode + 1 : 0; },
          [](SettingsT& settings, int entry) {
              settings.sbasTracking = entry != 0;
              // Switching off leaves the mode as it was; entry 0 would otherwise turn into mode
              // -1. Entry 3 becomes mode 2, "EGNOS", and the function above turns it back into 3.
              if (entry != 0)
                  settings.sbasMode = SettingsT::eWAASMode(entry - 1);
          }))
{
    SetTitleTok(SBAS_TITLE_TOK);
    SetHelpTok(SBAS_HELP_TOK);
    GUI::ComboBoxCtrlC& box = *m_poSystem->GetComboBoxInputCtrl();
    int mode = SettingsT::WAAS_MODE_AUTOMATIC;
    // Instruments that track SBAS satellites by default cannot switch them off.
    if (!CCF::SensorTypePropertiesC().isSbasDefault()) {
        box.AddItemTok(NONE_CHOICE_TOK, 0, 0);
        // Where SBAS can be switched off, the list starts with that entry and goes on with WAAS,
        // so the automatic mode is not offered.
        mode = SettingsT::WAAS_MODE_WAAS;
    }
    // Ends when SbasName returns an empty text. The last name, "GAGAN", has mode 6 and gets entry
    // 7.
    for (; !SbasName(mode).IsEmpty(); ++mode)
        box.AddItemStr(SbasName(mode), static_cast<short>(mode + 1));
}

/** Whether the format of the corrections carries all satellite systems and signals that are tracked. */
bool SupportsCorrections(const SettingsT& settings, const ConfigRealTimeModeModelC& mode)
{
    // Corrections from satellites have no message; they serve the same systems as the own format.
    CDV::REL::eRtmeMsg message = CDV::REL::RTME_OWN;
    ConfigRealTimeModeModelC::GetCDVRELRtmeMsgType(mode.GetRealTimeData(), message);
    // Without corrections there is nothing to lose, so any satellite settings will do.
    return mode.GetRealTimeMode() == RTM_None || settings.IsFullySupported(message);
}

}  // namespace

// Gives an empty text for a mode outside the table, on which the loop of the SBAS page depends.
// std::ssize is signed, so the comparison with an int holds no surprise for negative modes.
StringC SbasName(int mode) { return mode >= 0 && mode < std::ssize(SBAS_NAMES) ? SBAS_NAMES[mode] : L""; }

ConfigSatSettingsControllerC::ConfigSatSettingsControllerC()
{
    AddDialog(0, new ConfigSatSettingsDlgC(&model(), *this), true);
}

// On reduced GNSS the page has no lines for the beep and the health, so they get fixed values
// here. L2C is left to the user only if its line can be shown.
void ConfigSatSettingsControllerC::SetFixedDefaults()
{
    if (HasProperty(CPI::PROP_REDUCED_GNSS)) {
        SettingsT& settings = model().m_oSettings;
        settings.mmtFlag = 0;
        settings.lossOfLockBeep = true;
        settings.healthMode = false;
        settings.sbasTracking = false;
        if (!HasProperty(CPI::PROP_L2C_LINE_REDUCED))
            settings.l2cTracking = SettingsT::L2C_AUTOMATIC;
    }
}

bool ConfigSatSettingsControllerC::StoreConfigData()
{
    SettingsT before;
    // The configuration set still holds the old settings here, whereas the model already has the
    // new ones. This must be read before the base class stores.
    before.get(model().GetConfigSetProxy());
    ConfigRealTimeModeModelC mode;
    mode.SetConfigSetProxy(model().GetConfigSetProxy());
    mode.LoadConfigData();
    // True only if the old settings fitted the format and the new ones do not. Corrections that
    // lacked signals before are left running.
    const bool endsCorrections =
        SupportsCorrections(before, mode) && !SupportsCorrections(model().m_oSettings, mode);
    // The user could not switch the corrections on again before the end of the survey.
    if (endsCorrections && IsReceiverInUse()) {
        // Nothing has been stored at this point, so refusing leaves the configuration set
        // unchanged.
        ShowMessage(MsgDefC(MSG_FORMAT_LACKS_SIGNALS));
        return false;
    }
    // The satellites are stored first, so the corrections stay on if this fails.
    if (!ConfigModelPageC::StoreConfigData())
        return false;
    if (endsCorrections) {
        // Switching the corrections off clears the access to the NTRIP caster. It is put back, for the time
        // when the user switches them on again.
        CCF::NtripConfigC access;
        // Has to be read before the mode is stored below, as that is what clears it.
        access.get(model().GetConfigSetProxy());
        mode.SetRealTimeMode(RTM_None);
        if (!mode.StoreConfigData() || access.activate(model().GetConfigSetProxy()) != RC_OK)
            return false;
        GUI::DesktopC::Instance()->MessageShow(CORRECTIONS_OFF_TOK, 0, MESSAGE_SECONDS);
    }
    return true;
}

void ConfigSatSettingsControllerC::OnF4Pressed()
{
    // The page for the satellite health works on the same model, so it opens only once the entries
    // have been taken over.
    if (TakeOver(*GetActiveDialog()))
        AddController(0, new ConfigSatTrackingTabbedControllerC(this, &model()), true);
}

void ConfigSatSettingsControllerC::OnActiveControllerClosed(long id, long) { DestroyController(id); }

// No configuration set is given here. Whoever opens the page hands it to the model, as the page
// for the real-time mode does.
ConfigSBAS_TrackingCtrlC::ConfigSBAS_TrackingCtrlC()
{
    AddDialog(0, new ConfigSBAS_TrackingDlgC(&model()), true);
}

}  // namespace FWK

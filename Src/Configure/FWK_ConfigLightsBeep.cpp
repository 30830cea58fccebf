/*
 * Lets the user set the lights, beeps, touch screen and text entry of the keyboard and display,
 * and toggles the screen light or touch screen straight from a command. The pages edit the model's
 * m_oSettings, which has the remote keyboard's type; without that keyboard the model converts from
 * and to the local type when it loads and stores. The light and slider lines store each change as
 * a trial, and the controller puts back the copy it took on activation if the page is left
 * unconfirmed. Each toggle loads a model of its own, changes one value and stores it.
 */
#include "Configure/FWK_ConfigLightsBeep.h"

#include "Settings/Toggled.h"

#include "Framework/FWK_Messages.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_PageFactory.h"
#include "Settings/FWK_SettingsPage.h"

#include "CCF_Configurator.h"
#include "CCF_Storing.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_KeyLayers.h"
#include "Tokens/Configure.h"
#include "Tokens/Gui.h"
#include "UTL_Log.h"

namespace FWK {

using CPI::HasProperty;
using SettingsT = CCF::RemoteKeyboardDisplayConfigC;

namespace {

constexpr std::uint32_t LIGHT_OFF = 0;
constexpr std::uint32_t LIGHT_ON = 1;

constexpr ChoiceT ON_OFF[] = {{CHOICE_ON_TOK, true}, {CHOICE_OFF_TOK, false}};
constexpr ChoiceT BEEPS[] = {{CHOICE_OFF_TOK, 0}, {BEEP_SOFT_TOK, 1}, {BEEP_LOUD_TOK, 2}};
// Off has to stay the first entry, because the display page cuts it away with subspan(1) on
// screens that need their light. The numbers are what is stored, not minutes: the choice of two
// minutes is stored as 3.
constexpr ChoiceT SCREEN_LIGHTS[] = {{CHOICE_OFF_TOK, LIGHT_OFF},
                                     {LIGHT_ALWAYS_TOK, LIGHT_ON},
                                     {LIGHT_1_MINUTE_TOK, 2},
                                     {LIGHT_2_MINUTES_TOK, 3},
                                     {LIGHT_5_MINUTES_TOK, 4}};
// The order of the lines differs from that of the stored numbers: the second line stores 2, the
// third stores 1.
constexpr ChoiceT KEY_LIGHTS[] = {
    {CHOICE_OFF_TOK, LIGHT_OFF}, {LIGHT_AS_SCREEN_TOK, 2}, {LIGHT_ALWAYS_TOK, LIGHT_ON}};
constexpr ChoiceT ALPHA_MODES[] = {{ALPHA_FUNCTION_KEYS_TOK, SettingsT::ALPHA_FUNCTION_KEYS},
                                   {ALPHA_NUMBER_KEYS_TOK, SettingsT::ALPHA_NUMBER_KEYS}};
constexpr ChoiceT HEATINGS[] = {{CHOICE_OFF_TOK, 0}, {HEATING_AUTOMATIC_TOK, 1}};

const SettingsPageFactoryC<ConfLightsBeepControllerC, CTL_CONFIG_LIGHTS_BEEPS, CMD_CONFIG_LIGHTS_BEEPS,
                           LIGHTS_BEEPS_MENU_TOK>
    s_page;

// Decides both which type the model loads and stores and whether the page with the beeps exists.
// The two must go by the same answer, since Copy does not carry beep1 and beep2.
bool HasRemoteKeyboard() { return CCF::SensorTypePropertiesC().hasRemoteKeyboard(); }

/** Colour screens cannot be read without their light. */
bool CanSwitchLightOff() { return !HasProperty(CPI::PROP_COLOUR_SCREEN); }

/** Copies the settings that both keyboards have. */
void Copy(const auto& from, auto& to)
{
    to.brightness = from.brightness;
    to.contrast = from.contrast;
    to.heating = from.heating;
    to.keyIllumination = from.keyIllumination;
    to.screenIllumination = from.screenIllumination;
    to.touchScreenOn = from.touchScreenOn;
    to.screenBeep = from.screenBeep;
    // The cast narrows the assignment to the KeyboardTextT part, so the fields outside that part
    // are copied by name above. One that is forgotten there would be lost on loading and on
    // storing without a remote keyboard.
    static_cast<CCF::KeyboardTextT&>(to) = from;
}

class ConfDisplayDlgC : public SettingsPageC<ConfLightsBeepModelC> {
public:
    explicit ConfDisplayDlgC(ConfLightsBeepModelC* model);

    /** Asks the firmware to calibrate the screen; it then has the user touch crosses. */
    void OnF5Pressed() override
    {
        CMN::CommonSystemAccessorC::getCommonConfigurator()->setRxInTouchScreenCalibMode(true);
    }

private:
    GUI::ComboLineCtrlC* addSlider(unsigned short label, long low, long high, std::uint16_t& value)
    {
        GUI::ComboLineCtrlC* const line = AddLine(GUI::IC_Slider, label);
        GUI::SliderCtrlC* const slider = line->GetSliderInputCtrl();
        // Both lambdas hold a reference to the setting, not a copy, so `value` must live as long
        // as the page uses it. The callers pass members of the model's settings.
        AddField([slider, low, high, &value] { slider->SetValues(value, low, high); },
                 [slider, &value] { value = static_cast<std::uint16_t>(slider->GetValue()); });
        return line;
    }

    /** Each change of the line shows on the screen at once, but is not written to the disk. So after a loss
     * of power the screen is as the user could read it before. */
    void showAtOnce(GUI::ComboLineCtrlC* line)
    {
        WhenChanged(line, [this] {
            UpdateData();
            // As a local object this lasts until the lambda ends and so covers the store below; it
            // must not be narrowed to a scope that ends earlier.
            const CCF::TrialC trial;
            UTL_CHECK(model().StoreConfigData());
        });
    }

    void ShowStates() override
    {
        if (m_poTouchScreen) {
            const bool isOn = m_poTouchScreen->GetComboBoxInputCtrl()->GetSelectedId() != 0;
            SetFunctionKey(KEY_F5, FKDef(CALIBRATE_KEY_TOK, this, isOn));
        }
    }

    GUI::ComboLineCtrlC* m_poTouchScreen = nullptr;
};

ConfDisplayDlgC::ConfDisplayDlgC(ConfLightsBeepModelC* model) : SettingsPageC(model)
{
    SettingsT& settings = model->m_oSettings;
    if (model->IsTouchScreenAvailable()) {
        m_poTouchScreen = AddChoice(TOUCH_SCREEN_TOK, ON_OFF, settings.touchScreenOn);
        AddChoice(SCREEN_BEEP_TOK, BEEPS, settings.screenBeep);
        InsertEmptyLineHalf();
    }
    const ChoicesT lights = SCREEN_LIGHTS;
    // Cutting off the first entry does not renumber the others: on a colour screen the list begins
    // with the permanent light, which still stores 1.
    showAtOnce(AddChoice(SCREEN_LIGHT_TOK, CanSwitchLightOff() ? lights : lights.subspan(1),
                         settings.screenIllumination));
    if (!HasProperty(CPI::PROP_SECOND_BRAND) && !HasProperty(CPI::PROP_NO_KEY_LIGHT))
        showAtOnce(AddChoice(KEY_LIGHT_TOK, KEY_LIGHTS, settings.keyIllumination));
    InsertEmptyLineHalf();
    // The instrument gets a line for either brightness or contrast with heating. The setting
    // without a line keeps the value it was loaded with.
    if (HasProperty(CPI::PROP_TWO_SENSOR_MODES)) {
        showAtOnce(addSlider(BRIGHTNESS_TOK, 1, 5, settings.brightness));
    } else {
        showAtOnce(addSlider(CONTRAST_TOK, 0, 100, settings.contrast));
        AddChoice(HEATING_TOK, HEATINGS, settings.heating);
    }
}

class ConfBeepsDlgC : public SettingsPageC<ConfLightsBeepModelC> {
public:
    explicit ConfBeepsDlgC(ConfLightsBeepModelC* model) : SettingsPageC(model)
    {
        AddChoice(KEY_BEEP_TOK, BEEPS, model->m_oSettings.beep1);
        AddChoice(MESSAGE_BEEP_TOK, BEEPS, model->m_oSettings.beep2);
    }
};

/** How texts are typed: repeated keys, letters and signs. */
class ConfTextDlgC : public SettingsPageC<ConfLightsBeepModelC> {
public:
    explicit ConfTextDlgC(ConfLightsBeepModelC* model) : SettingsPageC(model)
    {
        SetHelpTok(TEXT_ENTRY_HELP_TOK);
        constexpr double MS_PER_SECOND = 1000;
        SettingsT& settings = model->m_oSettings;
        // The user enters seconds while the setting holds milliseconds, with MS_PER_SECOND as the
        // factor between them: 0.5 stands for a stored 500. The limits are in seconds too, so 100
        // to 1000 can be stored.
        GUI::EditValueCtrlC* const delay =
            AddNumber(GUI::IC_Value, P_KEY_RPT_DELAY_TOK, 0.1, 1, settings.keyRepeatDelay, MS_PER_SECOND)
                ->GetValueInputCtrl();
        delay->SetGenericUnit(StringC(0, SECONDS_UNIT_TOK));
        delay->SetDecimalPlaces(1);
        InsertEmptyLineHalf();
        m_poMode = AddChoice(P_ALPHA_MODE_TOK, ALPHA_MODES, settings.alphaMode);
        m_poLayer = AddChoice(P_DEFLT_ANUM_TOK, {}, settings.defaultLayer);
        const bool few =
            HasProperty(CPI::PROP_SECOND_BRAND) && !HasProperty(CPI::PROP_SECOND_BRAND_FULL_MENUS);
        // An empty name marks the end of the layers. With `few` set the loop stops after layers 0
        // and 1, even if further ones have names. The layer number serves as the id of the item.
        for (short layer = 0; !GUI::GetButtonLayer(layer).IsEmpty() && (!few || layer < 2); ++layer)
            m_poLayer->GetComboBoxInputCtrl()->AddItemStr(GUI::GetButtonLayer(layer), layer);
    }

private:
    void ShowStates() override
    {
        m_poLayer->SetCtrlState(
            StateIf(m_poMode->GetComboBoxInputCtrl()->GetSelectedId() == SettingsT::ALPHA_FUNCTION_KEYS));
    }

    GUI::ComboLineCtrlC* m_poMode;
    GUI::ComboLineCtrlC* m_poLayer;
};

/** Only a remote keyboard has beeps of its own. */
GUI::DialogC* NewPages(ConfLightsBeepModelC* model)
{
    auto* const tabs = new GUI::TabbedDialogC;
    tabs->SetCaptionTok(CONFIG_CAPTION_TOK);
    tabs->SetTitleTok(LIGHTS_BEEPS_MENU_TOK);
    tabs->SetHelpTok(LIGHTS_HELP_TOK);
    tabs->AddPage(new ConfDisplayDlgC(model), DISPLAY_TAB_TOK);
    if (HasRemoteKeyboard())
        tabs->AddPage(new ConfBeepsDlgC(model), BEEPS_TAB_TOK);
    tabs->AddPage(new ConfTextDlgC(model), TT_TEXT_TOK);
    return tabs;
}

// Toggles

class ToggleScreenIllumFactoryC : public FunctionCommandFactoryC<ToggleScreenIllum, CMD_TOGGLE_SCREEN_LIGHT,
                                                                 SCREEN_LIGHT_TOK, LIGHT_ON_TOK> {
public:
    unsigned short GetMenuTok() const override { return GetScreenIllumMenuTok(); }
    // The toggle can store LIGHT_OFF, which would leave a colour screen unreadable, so the command
    // is withheld there.
    bool IsAvailable() const override { return CanSwitchLightOff(); }
};

class ToggleTouchScreenFactoryC : public FunctionCommandFactoryC<ToggleTouchScreen, CMD_TOGGLE_TOUCH_SCREEN,
                                                                 TOUCH_SCREEN_TOK, TOUCH_ON_TOK> {
public:
    unsigned short GetMenuTok() const override { return GetTouchScreenMenuTok(); }
};

const ToggleScreenIllumFactoryC s_toggleScreenIllum;
const ToggleTouchScreenFactoryC s_toggleTouchScreen;

/** `change` switches the setting and returns the text of its new state. */
template <class Change>
void Toggle(ConfLightsBeepModelC& model, Change change)
{
    // The change has to run first, as it alters the settings that are stored next. The refresh and
    // the message follow even if storing fails; `stored` tells ShowToggled which it was.
    const unsigned short text = change(model.m_oSettings);
    const bool stored = UTL_CHECK(model.StoreConfigData());
    GUI::RefreshActualDialog();
    ShowToggled(stored, text);
}

}  // namespace

bool ConfLightsBeepModelC::LoadConfigData()
{
    const auto load = [this](auto& item) {
        if (item.get(GetConfigSetProxy()) != RC_OK)
            return false;
        item.getTouchScreenAvailability(m_bTouchScreen);
        return true;
    };
    if (HasRemoteKeyboard())
        return load(m_oSettings);
    // Reading into a temporary object and copying after success leaves m_oSettings untouched when
    // the load fails.
    CCF::KeyboardDisplayConfigC own;
    const bool loaded = load(own);
    if (loaded)
        Copy(own, m_oSettings);
    return loaded;
}

bool ConfLightsBeepModelC::StoreConfigData()
{
    if (HasRemoteKeyboard())
        return m_oSettings.activate(GetConfigSetProxy()) == RC_OK;
    CCF::KeyboardDisplayConfigC own;
    Copy(m_oSettings, own);
    return own.activate(GetConfigSetProxy()) == RC_OK;
}

ConfLightsBeepControllerC::ConfLightsBeepControllerC()
{
    // The pages have lines only for what the instrument has: this is known once the settings are loaded.
    model().LoadConfigData();
    AddDialog(0, NewPages(&model()), true);
}

void ConfLightsBeepControllerC::SetFixedDefaults()
{
    // The page leaves out the Off line on a colour screen, so a stored LIGHT_OFF would match none
    // of its choices. Timed values such as 3 stay as they are.
    if (!CanSwitchLightOff() && model().m_oSettings.screenIllumination == LIGHT_OFF)
        model().m_oSettings.screenIllumination = LIGHT_ON;
}

void ConfLightsBeepControllerC::OnControllerActivated()
{
    // This copy serves twice: Accept compares the heating with it, and OnControllerClosed returns
    // to it.
    m_oBefore = model().m_oSettings;
    ConfigModelPageC::OnControllerActivated();
}

bool ConfLightsBeepControllerC::Accept()
{
    if (!TakeOver(*GetActiveDialog()))
        return false;
    // The question comes up when heating goes from off to on: 0 before and 1 now asks, 1 before
    // and 1 now does not. Any answer but yes sets the heating back to 0, shows that on the page
    // and still goes on to accept the other settings.
    if (model().m_oSettings.heating != 0 && m_oBefore.heating == 0 &&
        ShowMessage(MsgDefC(MSG_HEATING_NEEDS_POWER)) != GUI::MessageDialogC::MR_YES) {
        model().m_oSettings.heating = 0;
        GetActiveDialog()->RefreshControls();
    }
    return ConfigModelPageC::Accept();
}

void ConfLightsBeepControllerC::OnControllerClosed(long code)
{
    if (code != EC_KEY_CONT && model().IsModified()) {
        // showAtOnce has written nothing to the disk, so taking it back does not either.
        const CCF::TrialC trial;
        model().m_oSettings = m_oBefore;
        UTL_CHECK(model().StoreConfigData());
    }
}

void ToggleScreenIllum()
{
    ConfLightsBeepModelC model;
    if (model.LoadConfigData()) {
        Toggle(model, [](SettingsT& settings) {
            // Any value but LIGHT_OFF counts as on. Starting from 3, the first toggle stores 0 and
            // the next one stores 1, so a timed light comes back as a permanent one.
            settings.screenIllumination = settings.screenIllumination == LIGHT_OFF ? LIGHT_ON : LIGHT_OFF;
            return settings.screenIllumination == LIGHT_OFF ? LIGHT_OFF_TOK : LIGHT_ON_TOK;
        });
    }
}

void ToggleTouchScreen()
{
    ConfLightsBeepModelC model;
    if (model.LoadConfigData() && model.IsTouchScreenAvailable()) {
        Toggle(model, [](SettingsT& settings) {
            settings.touchScreenOn = !settings.touchScreenOn;
            return settings.touchScreenOn ? TOUCH_ON_TOK : TOUCH_OFF_TOK;
        });
    }
}

unsigned short GetScreenIllumMenuTok()
{
    ConfLightsBeepModelC model;
    if (!model.LoadConfigData())
        return TOGGLE_NOT_AVAILABLE_TOK;
    // The text names what the command will do, the opposite of the present state, whereas the
    // message after a toggle names the state reached.
    return model.m_oSettings.screenIllumination == LIGHT_OFF ? LIGHT_ON_TOK : LIGHT_OFF_TOK;
}

unsigned short GetTouchScreenMenuTok()
{
    ConfLightsBeepModelC model;
    if (!model.LoadConfigData() || !model.IsTouchScreenAvailable())
        return TOGGLE_NOT_AVAILABLE_TOK;
    return model.m_oSettings.touchScreenOn ? TOUCH_OFF_TOK : TOUCH_ON_TOK;
}

}  // namespace FWK

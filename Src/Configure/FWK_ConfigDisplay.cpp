/*
 * Lets the user look at the display masks of each sensor, edit them, and set the update rate of
 * positions. The model holds a set of masks per sensor and loads and stores them together with the
 * rate. The controller shows one page per sensor, in tabs if there are two, and F3 opens an editor
 * on the chosen mask. Pages and editors refer to the model's sensors and masks directly, so an
 * edit shows on the page once the editor has closed.
 */
#include "Configure/FWK_ConfigDisplay.h"

#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Framework/FWK_SystemState.h"
#include "Settings/FWK_PageFactory.h"
#include "Settings/FWK_SettingsPage.h"

#include "CCF_Items.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "Tokens/Configure.h"
#include "UTL_Log.h"

namespace FWK {

using SensorT = ConfigDisplayModelC::SensorT;

namespace {

constexpr long DLG_PAGE = 1;
constexpr long CTL_EDITOR = 1;

const StandInControllerFactoryC<ConfigDisplayTabbedControllerC, CTL_ID_DISPLAY_MASK> s_controller;
const ControllerCommandFactoryC<ConfigDisplayTabbedControllerC, CMD_CONFIG_DISPLAY, 1, MENU_DISPLAY_TOK,
                                MENU_DISPLAY_TOK>
    s_command;

struct RateT {
    const wchar_t* text;
    short milliseconds;
};
// The number is the time between two updates, so a smaller one means a faster rate.
constexpr RateT RATES[] = {{L"0.05s", 50}, {L"0.1s", 100}, {L"0.2s", 200}, {L"0.5s", 500}, {L"1.0s", 1000}};

/** Bluetooth is too slow for the fastest rates. An add-on that brings the positions over it answers 1 to
 * CMD_ASK_BLUETOOTH_LIMIT. */
std::uint32_t Limited(std::uint32_t rate)
{
    constexpr std::uint32_t FASTEST_BY_BLUETOOTH = 200;
    // Slow enough rates return before the question is asked, and no answer counts as 0. With the
    // answer 1, a rate of 50 or 100 becomes 200 and the user is told; 200, 500 and 1000 stay as
    // they are.
    if (rate >= FASTEST_BY_BLUETOOTH || AskCommand(CMD_ASK_BLUETOOTH_LIMIT).value_or(0) != 1)
        return rate;
    Tell(BLUETOOTH_RATE_TOK);
    return FASTEST_BY_BLUETOOTH;
}

/** Lets the user choose one of a sensor's masks; shows its name, and whether the survey offers it. */
class ConfigDisplayDialogC : public SettingsPageC<ConfigDisplayModelC> {
public:
    ConfigDisplayDialogC(ConfigDisplayModelC& settings, const SensorT& sensor)
        : SettingsPageC(&settings), m_oSensor(sensor),
          m_poMasks(AddChoice(MASK_CHOICE_TOK, {})->GetComboBoxInputCtrl())
    {
        SetTitleTok(DISPLAY_TITLE_TOK);
        SetHelpTok(DISPLAY_HELP_TOK);
        // The ids count from 0, as the masks array does, while the text counts from 1: id 0 reads
        // as number 1.
        for (short mask = 0; mask < ConfigDisplayModelC::MASKS; ++mask)
            m_poMasks->AddItemStr(StringC().Format("%s %d", StringC(0, MASK_TOK), mask + 1), mask);
        m_poMasks->SetSelectedId(0);
        // Which page is looked at is no setting that ESC would drop.
        WhenChanged(m_poMasks, [this] { m_poMasks->SetChangedByUser(false); });
        // The name and the flag are fetched through chosen() when they are needed, so they follow
        // the selected mask and any edit of it.
        AddShown(NAME_TOK, [this] { return chosen().GetMaskName(); });
        AddShown(MASK_IS_OFFERED_TOK,
                 [this] { return StringC(0, chosen().GetVisibleFlag() ? YES_CHOICE_TOK : NO_CHOICE_TOK); });
        // The rate belongs to satellite positions, so a total station's page has no line for it.
        if (sensor.platform == GUI::SP_GPS && !CPI::HasProperty(CPI::PROP_NO_UPDATE_RATE)) {
            InsertEmptyLine();
            GUI::ComboLineCtrlC* const rates = AddChoice(
                UPDATE_RATE_TOK, {}, &ConfigDisplayModelC::GetUpdateRate,
                [](ConfigDisplayModelC& model, std::uint32_t rate) { model.SetUpdateRate(Limited(rate)); });
            for (const auto& [text, milliseconds] : RATES)
                rates->GetComboBoxInputCtrl()->AddItemStr(text, milliseconds);
        }
    }

    const SensorT& GetSensor() const { return m_oSensor; }
    int GetSelectedMask() const { return m_poMasks->GetSelectedId(); }

private:
    const ConfigMaskC& chosen() const
    {
        return m_oSensor.masks[std::size_t(GetSelectedMask())]->GetMaskConfig();
    }

    // Refers to an element of the model's vector, so that vector must not grow or shrink while the
    // page exists.
    const SensorT& m_oSensor;
    GUI::ComboBoxCtrlC* m_poMasks;
};

/** Also finds a name that another mask has got on these pages and that is not stored yet. */
class MaskEditorC : public EditMaskControllerC {
public:
    MaskEditorC(GUI::ControllerC* parent, const SensorT& sensor)
        : EditMaskControllerC(parent, sensor.platform), m_oSensor(sensor)
    {
    }

protected:
    bool IsMaskNameUsed(const StringC& name) const override
    {
        return std::ranges::any_of(m_oSensor.masks, [&](const auto& mask) {
            // The edited mask is left out by its address, so that keeping its own name is no
            // clash. Only masks of the same sensor are compared; the other sensor may use the same
            // name.
            return mask.get() != GetModel() && mask->GetMaskConfig().GetMaskName().Compare(name, false) == 0;
        });
    }

private:
    const SensorT& m_oSensor;
};

}  // namespace

// The settings

ConfigDisplayModelC::ConfigDisplayModelC()
{
    // A total station has its own masks, and those for GPS too if it has two sensor modes; any
    // other instrument has just GPS. The total station comes first, which decides the order of the
    // tabs.
    if (IsTotalStation())
        m_vSensors.push_back({GUI::SP_TPS, {}});
    if (!IsTotalStation() || CPI::HasProperty(CPI::PROP_TWO_SENSOR_MODES))
        m_vSensors.push_back({GUI::SP_GPS, {}});
    // Filled once the vector has its final size; the mask number and the platform tell each model
    // which mask it stands for.
    for (SensorT& sensor : m_vSensors) {
        for (int mask = 0; mask < MASKS; ++mask) {
            sensor.masks[size_t(mask)] =
                UTL::RefPtrC<ConfigMaskModelC>(new ConfigMaskModelC(mask, sensor.platform));
        }
    }
}

bool ConfigDisplayModelC::LoadConfigData()
{
    bool loaded = true;
    for (const SensorT& sensor : m_vSensors)
        for (const auto& mask : sensor.masks)
            loaded = mask->GetMaskConfig().LoadConfigMaskDef(GetConfigSetProxy()) && loaded;
    CCF::PositionConfigC position;
    loaded = position.get(GetConfigSetProxy()) == RC_OK && loaded;
    SetUpdateRate(position.updateRate);
    return loaded;
}

bool ConfigDisplayModelC::StoreConfigData()
{
    for (const SensorT& sensor : m_vSensors) {
        // Masks without changes are skipped. The first failure ends the storing, and masks saved
        // before it stay saved.
        for (const auto& mask : sensor.masks)
            if (mask->IsModified() && !mask->GetMaskConfig().SaveConfigMaskDef(GetConfigSetProxy()))
                return false;
    }
    CCF::PositionConfigC position;
    // Read first, so that activating writes back the other position settings as they were and
    // changes just the rate.
    position.get(GetConfigSetProxy());
    const auto rateBefore = std::exchange(position.updateRate, GetUpdateRate());
    // An unchanged rate is not activated again.
    if (rateBefore != GetUpdateRate() && position.activate(GetConfigSetProxy(), true) != RC_OK)
        return false;
    // Observers hear of the change only when there is no configuration set proxy, and only after
    // everything has been stored.
    if (!GetConfigSetProxy())
        SendUpdateNotification();
    return true;
}

void ConfigDisplayModelC::SendUpdateNotification() { GetConfigSubject()->Notify(NC_DISPLAY_MASKS_CHANGED); }

// The page

ConfigDisplayTabbedControllerC::ConfigDisplayTabbedControllerC()
{
    const auto& sensors = model().GetSensors();
    // Both layouts use the id DLG_PAGE, so the rest of the controller can reach the page or the
    // tabs the same way.
    if (sensors.size() == 1) {
        AddDialog(DLG_PAGE, new ConfigDisplayDialogC(model(), sensors.front()), true);
    } else {
        auto* const tabs = new GUI::TabbedDialogC;
        tabs->SetCaptionTok(CONFIG_CAPTION_TOK);
        tabs->SetTitleTok(DISPLAY_TITLE_TOK);
        for (const SensorT& sensor : sensors) {
            tabs->AddPage(new ConfigDisplayDialogC(model(), sensor),
                          sensor.platform == GUI::SP_TPS ? TT_TOTAL_STATION_TOK : TT_ROAMER_TOK);
        }
        AddDialog(DLG_PAGE, tabs, true);
    }
    SetFunctionKey(KEY_F3, MASK_KEY_TOK, this);
}

void ConfigDisplayTabbedControllerC::OnInitController()
{
    ConfigModelPageC::OnInitController();
    // Here the page is only passed through: the first mask's editor opens at once, and
    // OnActiveControllerClosed leaves the page when the editor closes.
    if (CPI::HasProperty(CPI::PROP_REDUCED_GNSS))
        edit(model().GetSensors().front(), 0);
}

void ConfigDisplayTabbedControllerC::OnF3Pressed()
{
    // With a single sensor the dialog is the page itself and the cast gives null; with tabs the
    // active one tells which sensor is meant.
    auto* const tabs = dynamic_cast<GUI::TabbedDialogC*>(GetDialog(DLG_PAGE));
    const auto& page =
        static_cast<const ConfigDisplayDialogC&>(tabs ? *tabs->GetActivePageDialog() : *GetDialog(DLG_PAGE));
    GetDialog(DLG_PAGE)->UpdateData();
    edit(page.GetSensor(), page.GetSelectedMask());
}

void ConfigDisplayTabbedControllerC::edit(const SensorT& sensor, int mask)
{
    auto* const editor = new MaskEditorC(this, sensor);
    // The editor gets the model's own mask, not a copy, so StoreConfigData later finds the changes
    // there.
    editor->SetModel(sensor.masks[size_t(mask)].get());
    AddController(CTL_EDITOR, editor, true);
}

void ConfigDisplayTabbedControllerC::OnActiveControllerClosed(long id, long code)
{
    DestroyController(id);
    GetDialog(DLG_PAGE)->RefreshControls();
    // As the editor was opened without the user asking for the page, confirming it also confirms
    // the page, and any other code closes the page with that code.
    if (CPI::HasProperty(CPI::PROP_REDUCED_GNSS))
        code == EC_KEY_CONT ? OnF1Pressed() : void(Close(code));
}

}  // namespace FWK

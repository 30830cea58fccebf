/*
 * Asks whether to work with the total station or with GNSS, and whether to ask again at the next
 * start. Both answers lie under one key of the user settings: the controller writes them on F1,
 * and the dialog reads them for its message and its proposal. If the chosen sensor is not the
 * running one, F1 then switches the sensor mode, otherwise it closes the page. GetSensorAtStart
 * uses the stored sensor when the question is switched off.
 */
#include "Start/FWK_ConfigInstrSelection.h"

#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "Framework/FWK_Sensor.h"
#include "GUI_Desktop.h"
#include "GUI_Input.h"
#include "GUI_SubSystem.h"
#include "OS.h"
#include "RSC_BitmapManager.h"
#include "Start/FWK_MainMenu.h"
#include "Tokens/Start.h"

namespace FWK {

namespace {

enum LineT : long { LINE_SENSOR_HEADING = 1, LINE_SENSOR, LINE_STARTUP_HEADING, LINE_STARTUP };

constexpr const char* SENSOR_VALUE = "sensor";
constexpr int PICTURE_TPS = 397;
constexpr int PICTURE_GNSS = 398;
constexpr short PICTURE_X = 2;
constexpr short PICTURE_Y = 4;

// Any text other than the one for TPS counts as GNSS.
GUI::SensorPlatformT platformOf(unsigned short sensorTok)
{
    return sensorTok == INSTR_SEL_TPS_TOK ? GUI::SP_TPS : GUI::SP_GPS;
}

int pictureOf(GUI::SensorPlatformT platform) { return platform == GUI::SP_TPS ? PICTURE_TPS : PICTURE_GNSS; }

/** What the user has chosen last; nothing before the first time. */
std::optional<GUI::SensorPlatformT> GetChosenSensor()
{
    OS::UserSettingC setting;
    unsigned long chosen = 0;
    // A missing key and a missing value both mean that nothing has been chosen.
    if (!setting.open(INSTR_SELECTION_KEY) || !setting.readNumber(SENSOR_VALUE, chosen))
        return {};
    return GUI::SensorPlatformT(chosen);
}

}  // namespace

// The stored choice counts on instruments with two sensor modes when the question is switched off;
// without a stored choice the usual sensor remains. If usual is SP_TPS and SP_GPS was chosen last,
// the result is SP_GPS.
GUI::SensorPlatformT GetSensorAtStart(GUI::SensorPlatformT usual)
{
    if (!CPI::HasProperty(CPI::PROP_TWO_SENSOR_MODES) || IsShowAtStartupSet())
        return usual;
    return GetChosenSensor().value_or(usual);
}

// Falls back to NO_BITMAP and returns false when there is no manager or it reports 0xFFFF as width
// or height. NO_BITMAP itself is accepted without asking the manager. The last two arguments are
// ignored, because DrawBitmap uses a fixed place.
bool BitmapDrawCtrlC::SetBitmap(int bitmap, bool show, short, short)
{
    constexpr unsigned short UNKNOWN = 0xFFFF;
    m_bShow = show;
    const RSC::BitmapManagerC* const manager = RSC::BitmapManagerC::Instance();
    const auto index = static_cast<RSC::BitmapManagerC::BitmapIndex>(bitmap);
    const bool known = bitmap == NO_BITMAP || (manager && manager->GetWidth(index) != UNKNOWN &&
                                               manager->GetHeight(index) != UNKNOWN);
    m_iBitmap = known ? bitmap : NO_BITMAP;
    return known;
}

void BitmapDrawCtrlC::DrawBitmap()
{
    if (m_bShow && m_iBitmap != NO_BITMAP)
        Bitmap(PICTURE_X, PICTURE_Y, m_iBitmap, false);
}

// The picture comes last, so that neither clearing nor the base class can paint over it.
void BitmapDrawCtrlC::Draw()
{
    Clear();
    DrawCtrlC::Draw();
    DrawBitmap();
}

InstrSelectionDialogC::InstrSelectionDialogC()
    : m_oSensorObserver(this, &InstrSelectionDialogC::OnSensorSelected)
{
    SetCaptionTok(INSTR_SEL_CAPTION_TOK);
    SetTitleTok(INSTR_SEL_TITLE_TOK);
    SetHelpTok(CHOOSE_INSTRUMENT_HELP_TOK);
    // Whoever has chosen once works on with that sensor, unless he wants to be asked.
    const auto chosen = GetChosenSensor();
    // Before the first choice this proposes No, even if the setting asks for the question.
    BuildControls(IsShowAtStartupSet() && chosen);
    if (AppMainMenuC::HasInstrumentConfig())
        SetFunctionKey(KEY_F2, FKDef(CONF_TOK, this));
    // The line must exist by now, and because the observer is attached after it, the preselection
    // does not reach OnSensorSelected.
    m_oSensorObserver.Attach(m_poSensor->GetSubject());
    // Whoever goes on with yesterday's work may believe that it is proposed.
    if (!chosen)
        ShowMsgStr(StringC(0, INSTR_SEL_LATER_TOK));
    else if (*chosen != platformOf(GetSelectedSensorTok()))
        ShowMsgStr(
            StringC().Format(StringC(0, INSTR_SEL_LAST_TOK), StringC(0, GetSelectedSensorTok()),
                             StringC(0, *chosen == GUI::SP_TPS ? INSTR_SEL_TPS_TOK : INSTR_SEL_GNSS_TOK)));
}

// Adds the lines from top to bottom and keeps pointers to the two choices, from which the answers
// are read later.
void InstrSelectionDialogC::BuildControls(bool showAtStartup)
{
    const auto addHeading = [this](long id, unsigned short text) {
        auto* const heading = new GUI::TextCtrlC(0, 0, GUI::SCREEN_WIDTH, text);
        heading->SetId(id);
        AddCtrl(heading);
    };
    const auto addChoice = [this](long id, unsigned short first, unsigned short second,
                                  unsigned short selected) {
        auto* const line = new GUI::ComboLineCtrlC(GUI::IC_ComboBox, id);
        line->SetAutoColon(false);
        line->SetColonPosition(0);
        GUI::ComboBoxCtrlC& box = *line->GetComboBoxInputCtrl();
        box.AddItemTok(first, 0);
        box.AddItemTok(second, 0);
        box.SetSelectedTok(selected);
        AddCtrl(line);
        return line;
    };
    InsertEmptyLine();
    addHeading(LINE_SENSOR_HEADING, INSTR_SEL_SENSOR_TOK);
    // Proposes the other sensor: GNSS on a total station, otherwise TPS.
    m_poSensor = addChoice(LINE_SENSOR, INSTR_SEL_TPS_TOK, INSTR_SEL_GNSS_TOK,
                           IsTotalStation() ? INSTR_SEL_GNSS_TOK : INSTR_SEL_TPS_TOK);
    ShowPicture(pictureOf(platformOf(GetSelectedSensorTok())));
    InsertEmptyLine();
    addHeading(LINE_STARTUP_HEADING, INSTR_SEL_START_UP_TOK);
    m_poStartup = addChoice(LINE_STARTUP, YES_CHOICE_TOK, NO_CHOICE_TOK,
                            showAtStartup ? YES_CHOICE_TOK : NO_CHOICE_TOK);
}

void InstrSelectionDialogC::ShowPicture(int bitmap)
{
    // Holds the former picture until the end, so it is deleted after the new one has been drawn.
    const std::unique_ptr<GUI::DrawCtrlC> old(RemoveMap());
    auto* const picture = new BitmapDrawCtrlC;
    picture->SetFrame(false);
    picture->SetBitmap(bitmap);
    AddMap(picture);
    ShowMap(true);
    picture->Draw();
}

unsigned short InstrSelectionDialogC::GetSelectedSensorTok() const
{
    return m_poSensor->GetComboBoxInputCtrl()->GetSelectedTok();
}

unsigned short InstrSelectionDialogC::GetSelectedShowAtStartupTok() const
{
    return m_poStartup->GetComboBoxInputCtrl()->GetSelectedTok();
}

// Changes the picture with the selection and leaves F2 enabled only if the selected sensor is the
// running one. Other events of the line are ignored.
void InstrSelectionDialogC::OnSensorSelected(unsigned short event, unsigned long)
{
    if (event != GUI::BaseCtrlC::NTF_SELECTION_CHANGED)
        return;
    const GUI::SensorPlatformT chosen = platformOf(GetSelectedSensorTok());
    ShowPicture(pictureOf(chosen));
    if (chosen == GUI::SubSystemC::GetPlatform())
        EnableFunctionKey(KEY_F2);
    else
        DisableFunctionKey(KEY_F2);
}

// The configuration opens only if the main menu is the active application; the icons, hidden when
// the page was activated, come back either way.
void InstrSelectionDialogC::OnF2Pressed()
{
    if (auto* menu = dynamic_cast<AppMainMenuC*>(GUI::AppMgntC::GetActiveApp()))
        menu->ActivateInstrumentConfigController();
    GUI::DesktopC::Instance()->ShowIcons();
}

// The power key closes the page without storing the answers. The result is true for other keys,
// too.
bool InstrSelectionDialogC::OnKeyPress(wchar_t key, bool pressed)
{
    if (pressed && key == GUI::KEYCODE_POWER)
        DialogC::Close(EC_KEY_QUIT);
    return true;
}

ConfigInstrSelectionControllerC::ConfigInstrSelectionControllerC() : m_poDialog(new InstrSelectionDialogC)
{
    AddDialog(0, m_poDialog, true);
    SetFunctionKey(KEY_F1, FKDef(CONT_TOK, this));
    SetFunctionKey(KEY_SHIFT_F6, FKDef(StringC(), this));
}

void ConfigInstrSelectionControllerC::OnControllerActivated()
{
    ControllerC::OnControllerActivated();
    GUI::DesktopC::Instance()->HideIcons();
}

// Undoes the hiding done in OnControllerActivated, whatever the exit code.
void ConfigInstrSelectionControllerC::OnControllerClosed(long exitCode)
{
    ControllerC::OnControllerClosed(exitCode);
    GUI::DesktopC::Instance()->ShowIcons();
}

void ConfigInstrSelectionControllerC::StoreShowAtStartup()
{
    WriteShowAtStartup(m_poDialog->GetSelectedShowAtStartupTok() == YES_CHOICE_TOK);
}

// Uses create and not open, because the key may not exist yet; if that fails, nothing is written.
void ConfigInstrSelectionControllerC::WriteShowAtStartup(bool show)
{
    OS::UserSettingC setting;
    if (setting.create(INSTR_SELECTION_KEY))
        setting.writeNumber(INSTR_SELECTION_VALUE, show);
}

// Both answers are written before the switch, since that ends this page.
void ConfigInstrSelectionControllerC::OnF1Pressed()
{
    StoreShowAtStartup();
    const GUI::SensorPlatformT chosen = platformOf(m_poDialog->GetSelectedSensorTok());
    if (OS::UserSettingC setting; setting.create(INSTR_SELECTION_KEY))
        setting.writeNumber(SENSOR_VALUE, chosen);
    // The change of the sensor ends this page, too. If the page closed before, the instrument would begin
    // with the former sensor.
    if (chosen != GUI::SubSystemC::GetPlatform())
        OAL::GuiFrameworkNotificatorC::SwitchGpsOptoMode(chosen);
    else
        Close(EC_KEY_QUIT);
}

// Leaves both stored answers as they were, unlike F1.
void ConfigInstrSelectionControllerC::OnSHF6Pressed() { Close(EC_KEY_QUIT); }

}  // namespace FWK

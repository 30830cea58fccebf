/*
 * Runs the main application from start-up to the icon menu. The application asks for the PIN if
 * the lock demands it, then offers the choice of sensor if that is set, and finally shows the main
 * menu. Each of these pages is a controller; when one closes, OnActiveControllerClosed decides
 * which comes next. The icon menu numbers its items anew for each layout and gives every icon a
 * command object. The commands at the end serve icons and keys, and reach the main menu through
 * the active application.
 */
#include "Start/FWK_MainMenu.h"

#include "CMN_Accessor.h"
#include "CMN_Pin.h"
#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Framework/FWK_System.h"
#include "Framework/MenuHelpers.h"
#include "GUI_Desktop.h"
#include "GUI_Input.h"
#include "GUI_SubSystem.h"
#include "OS.h"
#include "RSC_Beep.h"
#include "RSC_BitmapManager.h"
#include "Start/FWK_ConfigInstrSelection.h"
#include "Start/FWK_ConfigMenus.h"
#include "Start/FWK_KeyMenus.h"
#include "Start/FWK_ManagementMenus.h"
#include "Start/FWK_PinPuk.h"
#include "Start/FWK_UtiMenu.h"
#include "Survey/FWK_Survey.h"
#include "Tokens/Start.h"
#include "UTL_Clock.h"
#include "UTL_Log.h"

namespace FWK {

using CPI::HasProperty;
using BitmapT = RSC::BitmapManagerC;

namespace {

constexpr unsigned long CMD_SECOND_BRAND_SURVEY = 10005;

// Gives null while another application is in front, so callers must check the result.
AppMainMenuC* activeMainMenu() { return dynamic_cast<AppMainMenuC*>(GUI::AppMgntC::GetActiveApp()); }

/** Number of the page with the settings of the sensor at work. */
unsigned long instrumentConfig() { return IsTotalStation() ? CTL_CONFIG_REMOTE_INSTR : CTL_CONFIG_HALO; }

/** Only the main menu runs, on an instrument with two sensor modes. */
bool canChooseSensor()
{
    return GUI::AppMgntC::GetNumberOfRunningApplications() < 2 && HasProperty(CPI::PROP_TWO_SENSOR_MODES);
}

}  // namespace

// Tells whether the choice of sensor comes up at start. If the setting cannot be opened the answer
// is yes; if it opens but the number is missing or 0, the answer is no.
bool IsShowAtStartupSet()
{
    if (!HasProperty(CPI::PROP_TWO_SENSOR_MODES) || HasProperty(CPI::PROP_NO_INSTRUMENT_SELECTION))
        return false;
    OS::UserSettingC setting;
    if (!setting.open(INSTR_SELECTION_KEY))
        return true;
    unsigned long show = 0;
    return setting.readNumber(INSTR_SELECTION_VALUE, show) && show != 0;
}

AppMainMenuC::AppMainMenuC()
{
    // Added before the PIN is asked for, because ShowMenu only activates this controller and does
    // not create it.
    AddController(CTL_GRAPHICAL_MAIN_MENU, new GraphicalMainMenuControllerC(this));
    if (!AskForPin())
        ShowAfterPin();
}

// Returns true when the PIN page has been activated, and the caller must then show nothing else.
// On false the caller goes on with ShowAfterPin.
bool AppMainMenuC::AskForPin()
{
    CMN::PinControllerC* const controller =
        CMN::CommonSystemAccessorC::getCommonSystemController()->getPinController();
    CMN::PIN_DATA_T data;
    if (!controller || controller->getStatus(data) != CPI::RC_OK ||
        (data.status != CMN::PIN_DATA_T::PIN_REQUIRED && data.status != CMN::PIN_DATA_T::BLOCKED))
        return false;
    // The controller is kept and used again, since closing the page leads back here for as long as
    // the lock still demands a PIN.
    if (!GetController(CTL_PIN_PUK))
        AddController(CTL_PIN_PUK, new PinPukControllerC);
    return UTL_CHECK(SetActiveController(CTL_PIN_PUK));
}

void AppMainMenuC::ShowAfterPin()
{
    // The choice is skipped while the sensor is being switched, and the menu follows directly.
    if (IsShowAtStartupSet() && !IsSwitchingOptoGps())
        ShowInstrumentSelection();
    else
        ShowMenu();
}

void AppMainMenuC::ShowMenu()
{
    UTL_CHECK(SetActiveController(CTL_GRAPHICAL_MAIN_MENU));
    AnnounceStart();
}

// ShowMenu calls this each time, but std::exchange returns the old value while setting the flag.
// The first call finds false and posts the event, and later calls find true and do nothing.
void AppMainMenuC::AnnounceStart()
{
    // Announced in an event of its own, so that the menu is on the screen before anything else begins.
    if (!std::exchange(m_bStartAnnounced, true))
        UTL::CallQueueC::Post([] { GetSystemStartSubject()->Notify(0); });
}

void AppMainMenuC::ShowInstrumentSelection()
{
    // Without a choice to offer, the platform is set to the total station and the menu appears at
    // once. A caller can therefore not count on the selection page being active afterwards.
    if (HasProperty(CPI::PROP_NO_INSTRUMENT_SELECTION)) {
        GUI::SubSystemC::SetPlatform(GUI::SP_TPS);
        ShowMenu();
        return;
    }
    if (!GetController(CTL_CONFIG_INSTR_SEL))
        AddController(CTL_CONFIG_INSTR_SEL, new ConfigInstrSelectionControllerC);
    UTL_CHECK(SetActiveController(CTL_CONFIG_INSTR_SEL));
}

bool AppMainMenuC::HasInstrumentConfig()
{
    return ControllerFactoryContainerC::Instance()->GetFactory(instrumentConfig());
}

void AppMainMenuC::ActivateInstrumentConfigController()
{
    if (!HasInstrumentConfig())
        return;
    // Each sensor has its own controller number, so the settings pages of both can exist side by
    // side, each created when first needed.
    const long id = IsTotalStation() ? CTL_CONFIG_REMOTE_INSTR : CTL_CONFIG_HALO;
    if (!GetController(id))
        AddController(id, ControllerFactoryContainerC::Instance()->CreateController(instrumentConfig()));
    SetActiveController(id);
}

void AppMainMenuC::OnActiveControllerClosed(long id, long exitCode)
{
    switch (id) {
    case CTL_PIN_PUK:
        // However the user has left the entry of the PIN, only the lock itself tells whether the instrument
        // is open.
        if (!AskForPin())
            ShowAfterPin();
        // Must not fall through to ShowMenu below, which would replace the PIN page or the choice
        // of sensor just activated.
        return;
    case CTL_CONFIG_REMOTE_INSTR:
    case CTL_CONFIG_HALO:
        // Back returns to the choice of sensor, the step before the settings. Any other way of
        // closing them leads to the main menu.
        if (exitCode == EC_KEY_BACK) {
            ShowInstrumentSelection();
            return;
        }
        break;
    case CTL_CONFIG_INSTR_SEL:
        // Destroyed here, so the next ShowInstrumentSelection creates a fresh page. The settings
        // pages are kept instead.
        DestroyController(CTL_CONFIG_INSTR_SEL);
        break;
    default:
        break;
    }
    ShowMenu();
}

// Passes the wish to leave on to the dialogs of this application. Other exit codes leave them
// open.
void AppMainMenuC::OnPreviousAppClosed(long exitCode)
{
    if (exitCode != EC_KEY_CONT && exitCode != EC_KEY_QUIT)
        return;
    // Closes one dialog after the other until none is active. The loop relies on Close making the
    // dialog inactive.
    while (GUI::DialogC* dialog = GetActiveDialog())
        dialog->Close(exitCode);
}

GraphicalMainMenuControllerC::GraphicalMainMenuControllerC(GUI::ApplicationC* application)
    : ControllerC(application)
{
    AddDialog(0, new GraphicalMainMenuC, true);
    // The same two properties as in IsShowAtStartupSet: the key appears where there is a choice of
    // sensor.
    if (HasProperty(CPI::PROP_TWO_SENSOR_MODES) && !HasProperty(CPI::PROP_NO_INSTRUMENT_SELECTION))
        SetFunctionKey(KEY_SHIFT_F2, FKDef(INSTRUMENT_MODE_KEY_TOK, this));
}

void GraphicalMainMenuControllerC::OnSHF2Pressed() { InstrModeSelCommand().Execute(); }

GraphicalMainMenuC::GraphicalMainMenuC()
{
    GUI::DesktopC::Instance()->ShowIcons();
    if (HasProperty(CPI::PROP_REDUCED_GNSS)) {
        CPI::SystemArchiveC archive(0, SYS_MAIN_MENU_LAYOUT);
        // Preset so that a failed load counts as the normal layout. Only LAYOUT_REDUCED is taken
        // over from the archive; any other stored number leaves the layout as it is.
        unsigned long stored = LAYOUT_NORMAL;
        if (archive.Load())
            archive >> stored;
        if (stored == LAYOUT_REDUCED)
            m_eLayout = LAYOUT_REDUCED;
    }
    // Stands after the archive has been read, so that the four icons win over a stored layout.
    if (HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY))
        m_eLayout = LAYOUT_FOUR_ICONS;

    const CCF::SensorTypePropertiesC properties;
    if (properties.hasNuthatchFullFeaturesNafta() || properties.hasNuthatchRoboticsFeatures())
        SetFunctionKey(KEY_F6, FKDef(INSTRUMENT_OPTIONS_KEY_TOK, this));
    SetFunctionKey(KEY_SHIFT_F6, FKDef(StringC(), this));

    SetMenuCaption(*this);
    SetTitleTok(MAIN_MENU_TITLE_TOK);
    SetHelpTok(HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY) ? REDUCED_MAIN_MENU_HELP_TOK : MAIN_MENU_HELP_TOK);
    BuildMainMenuDialog();
}

// Stores the layout for the next start, under the same property that the constructor checks before
// it reads the archive.
GraphicalMainMenuC::~GraphicalMainMenuC()
{
    if (!HasProperty(CPI::PROP_REDUCED_GNSS))
        return;
    CPI::SystemArchiveC archive(0, SYS_MAIN_MENU_LAYOUT);
    archive << m_eLayout;
    archive.Store();
}

// Items are numbered from 1 in the order they are added, so one icon has different numbers in
// different layouts. Management is item 3 in the normal and reduced layouts but item 1 with four
// icons. The normal layout ends at 6, the reduced one at 3.
void GraphicalMainMenuC::BuildMainMenuDialog()
{
    ClearItems();
    short item = 0;
    const auto add = [this, &item](int bitmap, unsigned short text, std::unique_ptr<UTL::CommandI> command) {
        AddItem(bitmap, text, 0, std::move(command), ++item);
    };
    if (m_eLayout != LAYOUT_FOUR_ICONS) {
        AddSurvey(++item);
        add(BitmapT::MAIN_PROGRAMS, PROGRAMS_TITLE_TOK, std::make_unique<ProgramsCommandC>());
    }
    add(BitmapT::MAIN_MANAGEMENT, MENU_MANAGEMENT_TOK, std::make_unique<ManagementCommandC>());
    if (m_eLayout != LAYOUT_REDUCED) {
        add(BitmapT::MAIN_TRANSFER, MENU_TRANSFER_TOK, std::make_unique<TransferCommandC>());
        add(BitmapT::MAIN_CONFIGURATION, MENU_CONFIGURATION_TOK, std::make_unique<ConfigurationCommandC>());
        add(BitmapT::MAIN_UTILITIES, MENU_UTILITIES_TOK, std::make_unique<UtilitiesCommandC>());
    }
    if (HasProperty(CPI::PROP_REDUCED_GNSS) && m_eLayout != LAYOUT_FOUR_ICONS) {
        // The label names the layout the key leads to, not the one shown. It is set anew on every
        // build because ShowLayout changes the layout.
        StringC label(0, m_eLayout == LAYOUT_REDUCED ? ALL_ICONS_KEY_TOK : FEWER_ICONS_KEY_TOK);
        label.ToUpper();
        SetFunctionKey(KEY_SHIFT_F4, FKDef(label, this));
    }
}

// Adds the survey icon for the brand at hand. If the survey is not offered the icon is disabled
// and not left out, so the numbers of the following items stay the same.
void GraphicalMainMenuC::AddSurvey(short item)
{
    const CommandFactoryContainerC& commands = *CommandFactoryContainerC::Instance();
    if (HasProperty(CPI::PROP_SECOND_BRAND)) {
        const bool offered = commands.GetFactory(CMD_SECOND_BRAND_SURVEY);
        AddItem(BitmapT::MAIN_SURVEY_GNSS, SECOND_BRAND_SURVEY_TOK, 0,
                std::make_unique<NumberedCommandC>(CMD_SECOND_BRAND_SURVEY), item);
        if (!offered)
            DisableItem(item);
        return;
    }
    auto survey = std::make_unique<SurveyCommandC>();
    // Has to be worked out before the command is moved into the item, because the pointer is empty
    // afterwards.
    const bool offered = survey->CanExecute() && commands.GetFactory(CMD_SURVEY);
    AddItem(HasProperty(CPI::PROP_REDUCED_GNSS) ? BitmapT::MAIN_SURVEY_GNSS : BitmapT::MAIN_SURVEY,
            SURVEY_TOK, 0, std::move(survey), item);
    if (!offered)
        DisableItem(item);
}

// Tries to keep the marked item across the rebuild. Coming from item 5 of the normal layout, the
// reduced one has just three items, so the mark goes to item 1 when SetSelected refuses.
void GraphicalMainMenuC::ShowLayout(LayoutT layout)
{
    const short marked = GetSelected();
    m_eLayout = layout;
    BuildMainMenuDialog();
    if (!SetSelected(marked))
        SetSelected(1);
}

void GraphicalMainMenuC::ShowReducedMode()
{
    if (HasProperty(CPI::PROP_REDUCED_GNSS))
        ShowLayout(LAYOUT_REDUCED);
}

void GraphicalMainMenuC::ShowNormalMode() { ShowLayout(LAYOUT_NORMAL); }

// Handles the pressing of the power key and returns false for it, whatever the user answers. Other
// keys, and the release of the power key, return true.
bool GraphicalMainMenuC::OnKeyPress(wchar_t key, bool pressed)
{
    if (key != GUI::KEYCODE_POWER || !pressed)
        return true;
    GUI::StopFirmwareI* const power = GUI::SubSystemC::GetStopFirmwareHandler();
    if (ShowMessage(MsgDefC(MSG_SWITCH_OFF)) == GUI::MessageDialogC::MR_YES && power)
        power->Stop(0);
    return false;
}

// The icon for the sensor mode is set while the main menu is on the screen, and OnHide sets it
// back to 0.
void GraphicalMainMenuC::OnShow()
{
    GraphMenuDialogC::OnShow();
    if (!HasProperty(CPI::PROP_TWO_SENSOR_MODES))
        return;
    constexpr unsigned long GNSS_MODE = 2;
    constexpr unsigned long TPS_MODE = 1;
    GUI::DesktopC::Instance()->IconStatusSet(ICON_INSTRUMENT_MODE, IsGnss() ? GNSS_MODE : TPS_MODE);
}

void GraphicalMainMenuC::OnHide()
{
    if (HasProperty(CPI::PROP_TWO_SENSOR_MODES))
        GUI::DesktopC::Instance()->IconStatusSet(ICON_INSTRUMENT_MODE, 0);
    GraphMenuDialogC::OnHide();
}

void GraphicalMainMenuC::OnF6Pressed()
{
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_INSTRUMENT_OPTIONS);
}

// Switches between the normal and the reduced layout. With four icons neither branch applies and
// the key does nothing.
void GraphicalMainMenuC::OnSHF4Pressed()
{
    if (m_eLayout == LAYOUT_REDUCED)
        ShowNormalMode();
    else if (m_eLayout == LAYOUT_NORMAL)
        ShowReducedMode();
}

void GraphicalMainMenuC::OnSHF6Pressed()
{
    GUI::StopFirmwareI* const power = GUI::SubSystemC::GetStopFirmwareHandler();
    // Switches off without the question that the power key asks. In the normal layout the key has
    // no effect.
    if (m_eLayout != LAYOUT_NORMAL && power)
        power->Stop(0);
}

long SurveyCommandC::Execute()
{
    // Asks the survey command itself, which can refuse although CanExecute below, a mere check of
    // the property, said yes. The user then hears a beep and reads the reason.
    if (const auto survey = CommandFactoryContainerC::Instance()->CreateCommandObject(CMD_SURVEY);
        survey && survey->CanExecute()) {
        survey->Execute();
        return 0;
    }
    RSC::Beep(RSC::BEEP_REFUSED);
    Tell(SURVEY_REFUSED_TOK);
    return -1;
}

bool SurveyCommandC::CanExecute() const { return HasProperty(CPI::PROP_SURVEY); }

long ProgramsCommandC::Execute()
{
    // Goes through the command of the PROG key, so the icon is bound by the same conditions and
    // shows the same refusals.
    ProgKeyCommandC key;
    return key.CanExecute() ? key.Execute() : -1;
}

long InstrModeSelCommand::Execute()
{
    // With just the main menu running the page for the choice is shown; otherwise a survey in
    // front switches its own mode. If neither fits, nothing happens and the result is still 0.
    if (canChooseSensor()) {
        if (AppMainMenuC* menu = activeMainMenu())
            menu->ShowInstrumentSelection();
    } else if (auto* const survey = dynamic_cast<SurveyC*>(GUI::AppMgntC::GetActiveApp())) {
        // Only a survey that was begun from a menu changes the sensor, not one inside another program.
        constexpr unsigned long MOST_APPLICATIONS = 3;
        if (GUI::AppMgntC::GetNumberOfRunningApplications() <= MOST_APPLICATIONS)
            survey->SwitchSurveyMode();
    }
    return 0;
}

long InstrModeConfCommand::Execute()
{
    AppMainMenuC* const menu = activeMainMenu();
    if (!menu || !canChooseSensor() || !AppMainMenuC::HasInstrumentConfig())
        return 0;
    // Must be fetched before the settings page is activated, because GetActiveController would
    // then no longer give the selection page. The result is null if another page was active, and
    // nothing is closed in that case.
    auto* const selection = dynamic_cast<ConfigInstrSelectionControllerC*>(menu->GetActiveController());
    menu->ActivateInstrumentConfigController();
    if (selection)
        selection->Close(EC_KEY_QUIT);
    return 0;
}

}  // namespace FWK

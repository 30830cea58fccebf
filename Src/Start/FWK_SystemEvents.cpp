#include "Start/FWK_SystemEvents.h"

#include "Framework/FWK_Announcements.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_Autostart.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ConfigCommand.h"
#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_System.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/DatabaseErrors.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Start/FWK_MainMenu.h"

#include "BSS_Hardware.h"
#include "CCF_Configurator.h"
#include "CCF_Items.h"
#include "CCF_Storing.h"
#include "CMN_Accessor.h"
#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "CSC_Survey.h"
#include "GUI_Config.h"
#include "GUI_Desktop.h"
#include "GUI_SubSystem.h"
#include "RSC_Beep.h"
#include "Tokens/Start.h"
#include "Tokens/common.h"
#include "UTL_Clock.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

constexpr unsigned long LOG_POWER = 296;

/** What the power supply reports. */
enum PowerT {
    POWER_EXTREMELY_LOW = 1,
    POWER_EMPTY = 2,
    POWER_WAS_CUT = 3,
    POWER_SUPPLY = 6,
    POWER_NORMAL = 7
};

struct PowerWarningT {
    unsigned long message;
    AboutT about;
    const char* note;
};

/** The warnings by PowerT; a report without a message is no warning. */
constexpr PowerWarningT POWER_WARNINGS[] = {
    {MSG_BATTERY_LOW, ABOUT_BATTERY,
     "Battery power is getting low. The Instrument may turn off unexpectedly."},
    {MSG_BATTERY_VERY_LOW, ABOUT_BATTERY,
     "Battery power is extremely low. Instrument will soon be shut down."},
    {MSG_BATTERY_EMPTY, ABOUT_BATTERY, "Battery is now empty. The instrument will be shut down."},
    {0, ABOUT_NEWS, ""},
    {MSG_EXTERNAL_POWER_TO_CHECK, ABOUT_NEWS, ""},
    {MSG_BATTERY_TO_CHECK, ABOUT_NEWS, ""},
    {MSG_POWER_SUPPLY, ABOUT_POWER_SUPPLY, ""},
};

BSS::HAL::HardwareControllerC* Hardware() { return CMN::CommonSystemAccessorC::getCommonHWController(); }

/** The name of the command, as its menu shows it. */
StringC NameOf(unsigned long commandId)
{
    const CommandFactoryI* const factory = CommandFactoryContainerC::Instance()->GetFactory(commandId);
    return factory && factory->GetMenuTok() != CommandFactoryI::NO_TEXT
               ? StringC(factory->GetApplId(), factory->GetMenuTok())
               : StringC(0, A_PROGRAM_TOK);
}

void NoteBeginning(unsigned long commandId)
{
    CPI::SystemArchiveC note(0, SYS_BEGINNING);
    note << commandId;
    UTL_CHECK(note.Store());
}

/** Opens what the instrument begins with. A note of the command is kept until its page is shown: if the
 * instrument breaks down before, the next start finds the note. */
void BeginWith(unsigned long commandId)
{
    NoteBeginning(commandId);
    CommandFactoryContainerC::Instance()->ExecuteCommand(commandId);
    // The command opens its page only when this handler has returned. The second call after that finds the
    // page on the screen, and removes the note.
    UTL::CallQueueC::Post([] { UTL::CallQueueC::Post([] { NoteBeginning(CMD_NOTHING); }); });
}

/** Whether the last start was broken off by the command that it began with. Then this start leaves the
 * command out, so that the user can choose something else. */
bool WasBeginningBrokenOff()
{
    CPI::SystemArchiveC note(0, SYS_BEGINNING);
    unsigned long commandId = CMD_NOTHING;
    if (note.Load())
        note >> commandId;
    if (commandId == CMD_NOTHING)
        return false;
    NoteBeginning(CMD_NOTHING);
    Tell(StringC().Format(StringC(0, BEGINNING_FAILED_TOK), NameOf(commandId)));
    return true;
}

bool WasSurveying()
{
    CPI::SystemArchiveC archive(0, SYS_SURVEY_RUNNING);
    bool running = false;
    if (archive.Load())
        archive >> running;
    return running;
}

/** The last point, from which the survey goes on, is in the job and has a position on the earth. */
bool HasLastPoint()
{
    CPI::SystemArchiveC archive(0, SYS_LAST_POINT_ID);
    StringC id;
    if (archive.Load())
        archive >> id;
    JobHelperC job;
    if (id.IsEmpty() || !job.Open(JobHelperC::JUT_MeasJob))
        return false;
    bool found = false;
    const auto look = [&] {
        const auto point = DBCommonFunctionsC::CheckIfTechPointExistsRef(id, DBCommonFunctionsC::ALL_CLASSES,
                                                                         job.GetDatabase(), false);
        GMP::Point3DC place;
        found = point.IsInDB() && DBCommonFunctionsC::GetPoint3dFromTechPointRef(
                                      point, place, SDI::CoordinateReferenceSystemC::DATUM_WGS84, false);
    };
    return TransactionManagerC::Read(look, false) && found;
}

void TellOfPowerCut()
{
    LogMessage("Detected illegal power-down of sensor.");
    Tell(POWER_WAS_CUT_TOK);
}

/** After a power cut the survey goes on by itself. When it cannot, the user is told of the cut. */
bool ResumeSurvey()
{
    auto* hardware = Hardware();
    if (!hardware || !hardware->isIrregularShutdown())
        return false;
    const bool resume =
        CommandFactoryContainerC::Instance()->GetFactory(CMD_SURVEY) && WasSurveying() && HasLastPoint();
    resume ? BeginWith(CMD_SURVEY) : TellOfPowerCut();
    hardware->resetIrregularShutdown();
    return resume;
}

void RestoreJobs()
{
    auto& system = *AppSystemInfoC::Instance();
    system.GetMeasJobDatabase(false);
    system.GetDataJobDatabase(false);
    bool created = false;
    system.SetPZ90TransformationSet(created);
}

/** An unexpected error ends the program in which it occurs. It may be an error of a job, as a worn memory
 * causes it, or one of the program itself. */
bool EndFailedProgram(const std::exception& error)
{
    static bool s_bTelling = false;
    const auto* const ofJob = dynamic_cast<const ODM::DbErrorC*>(&error);
    const GUI::ApplicationC* const program = GUI::AppMgntC::GetActiveApp();
    StringC text = ofJob ? DBErrorMsgInfoC(*ofJob).GetMessageA()
                         : StringC().Format(StringC(0, PROGRAM_FAILED_TOK),
                                            NameOf(program ? program->GetType() : CMD_NOTHING));
    if (ofJob)
        LogError(*ofJob, "Program ended by an error of the database (%d)\n");
    else
        UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "Program ended by an error: %s\n",
                                 error.what());
    // When all programs close, the user learns why from whoever closes them.
    if (SystemStateC::Instance()->ShutDownApplIsActive())
        return true;
    if (!GUI::AppMgntC::IsOnlyOneLeft())
        text += L" " + StringC(0, PROGRAM_CLOSED_TOK);
    GUI::AppMgntC::CloseTop(EC_KEY_QUIT);
    if (!std::exchange(s_bTelling, true))
        OBS::Later([text] {
            ShowMessageBox(MsgInfoC::eMsgTypeWarning, MSG_OTHER, MsgInfoC(text));
            s_bTelling = false;
        });
    return true;
}

void AnnounceOfSatellites(unsigned long number, unsigned short token, AboutT about)
{
    Announce(MsgDefC(GUI::MessageDialogC::MT_ALERT, number, 0, token, GUI::MessageDialogC::MR_OK), about);
}

}  // namespace

void FwkApplicationEventProcessC::Attach()
{
    using SelfT = FwkApplicationEventProcessC;
    m_oObservers.Attach(GetSystemStartSubject(), this, &SelfT::OnSystemStart);
    if (auto* hardware = Hardware())
        m_oObservers.Attach(hardware->getPowerSubject(), this, &SelfT::OnBatteryWarning);
    if (auto* configurator = CMN::CommonSystemAccessorC::getCommonConfigurator()) {
        m_oObservers.Attach(configurator->getNewConfigSubject(), this, &SelfT::OnNewConfig);
        m_oObservers.Attach(configurator->getConfigSetArchiveSubject(), this, &SelfT::OnArchiveChanged);
        m_oObservers.Attach(configurator->getSystemArchiveSubject(), this, &SelfT::OnArchiveChanged);
    }
    m_oObservers.Attach(CCF::GetNotStoredSubject(), this, &SelfT::OnSettingsNotStored);
    m_oMemory.Attach();
    m_oReceiver.Attach();
    OBS::SetErrorHandler(EndFailedProgram);
}

void FwkApplicationEventProcessC::Detach()
{
    OBS::SetErrorHandler(nullptr);
    m_oReceiver.Detach();
    m_oMemory.Detach();
    m_oObservers.DetachAll();
}

void FwkApplicationEventProcessC::OnSystemStart(unsigned short, unsigned long)
{
    const GUI::HourGlasC hourGlass;
    GUI::DesktopC::Instance()->LanguageChange();
    OAL::GuiFrameworkNotificatorC::FirmwareStarted();
    RestoreJobs();
    m_oMemory.CheckDevices();
    if (CCF::WereSettingsDamaged())
        Announce(MsgDefC(GUI::MessageDialogC::MT_ALERT, MSG_SETTINGS_DAMAGED, 0, SETTINGS_DAMAGED_TOK,
                         GUI::MessageDialogC::MR_OK),
                 ABOUT_NEWS, [](unsigned long) {
                     // The message is also closed when the sensor is changed: then the user may not have read
                     // it.
                     if (!GUI::SubSystemC::ESCPending())
                         CCF::NoteDamageIsKnown();
                 });
    if (WasBeginningBrokenOff())
        Hardware()->resetIrregularShutdown();
    else if (!ResumeSurvey())
        AutostartC::Execute();
}

void FwkApplicationEventProcessC::OnBatteryWarning(unsigned short kind, unsigned long)
{
    UTL::LogManagementC::Log(__FILE__, __LINE__, LOG_POWER,
                             "FwkApplicationEventProcessC::OnBatteryWarning: %d\n", kind);
    if (kind == POWER_WAS_CUT && !WasSurveying()) {
        TellOfPowerCut();
        Hardware()->resetIrregularShutdown();
    }
    if (kind == POWER_NORMAL)
        Withdraw(ABOUT_BATTERY);
    if (kind >= std::size(POWER_WARNINGS) || !POWER_WARNINGS[kind].message ||
        (kind == POWER_SUPPLY && !CPI::HasProperty(CPI::PROP_SERIES_203)))
        return;
    LogMessage(POWER_WARNINGS[kind].note);
    Announce(MsgDefC(POWER_WARNINGS[kind].message), POWER_WARNINGS[kind].about);
}

void FwkApplicationEventProcessC::OnNewConfig(unsigned short item, unsigned long)
{
    if (item == CCF::NEW_CONFIG_SET) {
        GUI::ConfigC::Instance()->Load();
        BindHotkeys();
    }
    GetConfigSubject()->NotifySync(0, item);
}

void FwkApplicationEventProcessC::OnArchiveChanged(unsigned short record, unsigned long)
{
    if (record == SET_UNITS_FORMATS)
        GUI::ConfigC::Instance()->Load();
    else if (record == SET_HOTKEYS_TOTAL_STATION || record == SET_HOTKEYS_GNSS || record == SET_EXTRA_HOTKEY)
        BindHotkeys();
    GetConfigSubject()->NotifySync(record);
}

/** Tells the user also when the page that stored the settings goes on without them, as one that only
 * remembers how it was used last. */
void FwkApplicationEventProcessC::OnSettingsNotStored(unsigned short, unsigned long)
{
    Tell(SETTINGS_NOT_STORED_TOK);
}

void FwkSystemEventProcessC::Attach()
{
    using SelfT = FwkSystemEventProcessC;
    auto* system = CMN::CommonSystemAccessorC::getCommonSystemController();
    if (auto* survey = system ? system->getSurveyController() : nullptr) {
        m_oObservers.Attach(survey->getLessFiveSatTrackedSubject(), this, &SelfT::OnLessFiveSatTracked);
        m_oObservers.Attach(survey->getWaasResetSubject(), this, &SelfT::OnWaasReset);
    }
    if (auto* hardware = Hardware())
        m_oObservers.Attach(hardware->getPowerSubject(), this, &SelfT::OnBatteryWarning);
}

void FwkSystemEventProcessC::OnLessFiveSatTracked(unsigned short enough, unsigned long)
{
    // Whoever measures with the total station would press OK in place of ALL.
    if (AskCommand(CMD_ASK_GNSS_MODE) == 0)
        return;
    if (enough) {
        // A box would take the key STOP: nobody has to answer good news.
        Withdraw(ABOUT_SATELLITES);
        Tell(ENOUGH_SATELLITES_TOK);
        return;
    }
    // Whoever holds the pole does not look at the screen.
    CCF::SatSettingsConfigC settings;
    settings.get();
    if (settings.lossOfLockBeep)
        RSC::Beep(RSC::BEEP_WARNING);
    AnnounceOfSatellites(MSG_FEW_SATELLITES, FEW_SATELLITES_TOK, ABOUT_SATELLITES);
}

void FwkSystemEventProcessC::OnWaasReset(unsigned short, unsigned long)
{
    AnnounceOfSatellites(MSG_SBAS_RESET, SBAS_RESET_TOK, ABOUT_NEWS);
}

void FwkSystemEventProcessC::OnBatteryWarning(unsigned short kind, unsigned long)
{
    UTL::LogManagementC::Log(__FILE__, __LINE__, LOG_POWER, "FwkSystemEventProcessC::OnBatteryWarning: %d\n",
                             kind);
    if (kind == POWER_EXTREMELY_LOW || kind == POWER_EMPTY)
        SubSystemC::Instance()->SetBatteryIsExtremlyLow(true);
    else if (kind == POWER_NORMAL)
        SubSystemC::Instance()->SetBatteryIsExtremlyLow(false);
}

void AutostartC::Execute()
{
    const unsigned long commandId = GetCommandId();
    if (commandId == PROGRAMS_MENU) {
        ProgramsCommandC().Execute();
    } else if (commandId != CMD_NOTHING) {
        SystemStateC::Instance()->EnableBeginPanel(false);
        BeginWith(commandId);
        // The program opens only when this handler has returned: until then begin panels stay switched off.
        UTL::CallQueueC::Post([] { SystemStateC::Instance()->EnableBeginPanel(true); });
    }
}

}  // namespace FWK

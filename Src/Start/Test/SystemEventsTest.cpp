/*
 * Raises events at the simulated instrument, such as a pulled card, shrinking memory, a lost
 * solution or a failing program, and checks which box, line of text or beep follows and which
 * applications are left. The first fixture attaches the event process alone, so each test opens
 * for itself what is to run; the autostart tests build the whole system, because they are about
 * the start. A message box waits inside the step that opened it, so its handler is given to the
 * driver before that step. Events are handled later than they are raised, which is why a Settle or
 * Wait stands between most events and their checks.
 */
#include "Configure/FWK_ConfigLanguage.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_Autostart.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ConfigCommand.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/DatabaseErrors.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_ModelFiles.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Points/FWK_PointsOfId.h"

#include "../../Framework/Test/InstrumentTest.h"
#include "BSS_Files.h"
#include "BSS_Hardware.h"
#include "CCF_Configurator.h"
#include "CCF_Items.h"
#include "CCF_Storing.h"
#include "CCF_Version.h"
#include "CMN_Accessor.h"
#include "CMN_Pin.h"
#include "CPI_Archive.h"
#include "GUI_Config.h"
#include "ODM/CoordinateSystem.h"
#include "RSC_Beep.h"
#include "RunningSystem.h"
#include "SIM_Memory.h"
#include "SIM_Power.h"
#include "SIM_Receiver.h"
#include "Tokens/Jobs.h"
#include "Tokens/Start.h"
#include "Tokens/common.h"
#include "UTL_Files.h"

#include <fstream>

namespace FWK {

namespace {

using BSS::HAL::MEM_CARD;

constexpr unsigned long PLUMB_LINE = 12500;

/** The events are followed, but no menu and no other application runs. */
class SystemEventsTest : public InstrumentTest {
protected:
    SystemEventsTest() { events.Attach(); }
    // The system information is one object for the whole test program; without this the next test
    // would begin with the job of this one.
    ~SystemEventsTest() override { AppSystemInfoC::Cleanup(); }

    static StringC messageLine() { return GUI::DesktopC::Instance()->GetMessageText(); }

    // Sets the free space as a share of the card. The added byte makes up for rounding down, 19
    // percent of 1000 bytes gives 191, and keeps the result above 0, which is a case of its own
    // with another message.
    void setFree(double percent)
    {
        memory.setSpace(MEM_CARD, std::uint64_t(double(memory.size(MEM_CARD)) * percent / 100) + 1);
    }

    SIM::MemoryC& memory = instrument.memory();
    FwkApplicationEventProcessC events;
};

TEST_F(SystemEventsTest, EachLevelOfFreeSpaceWarnsOnceUntilThereIsMoreAgain)
{
    // The steps run in this order and depend on each other. 17 is silent because 19 has already
    // warned for the same level; 14, 9, 4 and 3 each reach a new one. 30 lies above them all and
    // arms the warnings again, so 18 is told although 19 was before. The final drop to 0.5 is
    // expected to be silent.
    const std::pair<double, MessagesT> steps[] = {
        {25, {}},
        {19, {MSG_MEMORY_LOW}},
        {17, {}},
        {14, {MSG_MEMORY_LOW}},
        {9, {MSG_MEMORY_LOW}},
        {4, {MSG_MEMORY_LOW}},
        {3, {MSG_MEMORY_LOW}},
        {30, {}},
        {18, {MSG_MEMORY_LOW}},
        {0.5, {}},
    };
    for (const auto& [percent, messages] : steps)
        EXPECT_EQ(told(messages.size(), [&] { setFree(percent); }), messages) << percent;
    // No space at all is told apart from little space, even right after the silent step before.
    EXPECT_EQ(told(1, [&] { memory.setSpace(MEM_CARD, 0); }), MessagesT{MSG_MEMORY_FULL});
}

/** The user comes back to the latest state, not to a pile of old ones. */
TEST_F(SystemEventsTest, SpaceThatShrinksBehindAWarningIsToldAfterIt)
{
    // Two boxes are expected. While the first, for 19 percent, is open, the space falls to 14 and
    // then to 8. The second must speak of 8, and none of 14.
    std::vector<StringC> texts;
    driver.AtModal([&] {
        texts.push_back(driver.Screen().box->text);
        setFree(14);
        setFree(8);
        OBS::Settle();
    });
    driver.AtModal([&] {
        texts.push_back(driver.Screen().box->text);
        driver.F(1);
    });
    setFree(19);
    // Long enough for a third box to come up, if there were one; it would find no handler.
    driver.Wait(10'000);
    ASSERT_EQ(texts.size(), 2u);
    EXPECT_NE(texts[0].Find(L"19"), -1);
    EXPECT_NE(texts[1].Find(L"8"), -1);
}

TEST_F(SystemEventsTest, SettingsThatWereNotStoredAreToldWhoeverWantedThem)
{
    CCF::GetNotStoredSubject()->notify(0);
    OBS::Settle();
    EXPECT_EQ(messageLine(), StringC(0, SETTINGS_NOT_STORED_TOK));
}

// Refuses to be closed. When the card goes this must not count, as the page may be working on a
// job that lies there.
class StubbornPageC : public GUI::DialogC {
    bool ConfirmClose(bool) override { return false; }
};

TEST_F(SystemEventsTest, PulledCardClosesWhatRuns)
{
    // Puts an application at the bottom which has to outlive the pulled card; it is the one that
    // is counted at the end.
    run(CMD_NOTHING);
    const auto open = [](GUI::DialogC* page) {
        auto* application = new GUI::SingleDialogAppC;
        application->SetType(CMD_JOBS);
        application->SetDialog(page);
        GUI::AppMgntC::SetActiveApp(application);
        OBS::Settle();
    };
    AppSystemInfoC::Instance();
    open(new StubbornPageC);
    run(CMD_EXPORT);
    // A page that no application holds.
    auto* const free = new GUI::DialogC;
    // No application owns this page, so it has to delete itself when it is closed.
    free->SetAutoDelete(true);
    free->SetTitleStr(L"Free");
    free->Show();
    OBS::Settle();
    // One message, however much had to be closed: the stubborn page, the export and the free page.
    EXPECT_EQ(told(1, [&] { memory.pullCard(); }), MessagesT{MSG_CARD_REMOVED});
    EXPECT_NE(driver.Screen().title, L"Free");
    EXPECT_EQ(GUI::AppMgntC::GetNumberOfRunningApplications(), 1u);
    EXPECT_FALSE(SystemStateC::Instance()->ShutDownApplIsActive());

    // A question is open: it ends without an answer of the user.
    EXPECT_EQ(told(0, [&] { memory.insertCard(); }), MessagesT{});
    open(new GUI::DialogC);
    MessagesT numbers;
    // Two handlers for two boxes. The first meets the question, pulls the card and presses
    // nothing; the second meets the message about the card and closes it.
    driver.AtModal([&] {
        memory.pullCard();
        OBS::Settle();
    });
    driver.AtModal([&] {
        numbers.push_back(driver.Screen().box->number);
        driver.F(1);
    });
    // The question comes back as NO although no key was pressed. The caller thus goes on as if the
    // user had declined, and nothing gets formatted.
    EXPECT_EQ(ShowMessage(MsgDefC(MSG_FORMAT_NEW_CARD)), GUI::MessageDialogC::MR_NO);
    OBS::Settle();
    EXPECT_EQ(numbers, MessagesT{MSG_CARD_REMOVED});
    EXPECT_EQ(GUI::AppMgntC::GetNumberOfRunningApplications(), 1u);

    // Nothing works on the card: a word in the message line is enough.
    EXPECT_EQ(told(0, [&] { memory.insertCard(); }), MessagesT{});
    // Only the application at the bottom is left, so there is nothing to close and no box is
    // needed.
    memory.pullCard();
    OBS::Settle();
    EXPECT_EQ(messageLine(), StringC(0, CARD_REMOVED_TOK));
}

TEST_F(SystemEventsTest, ProgramDoesNotOpenWhenTheCardGoesDuringItsWarning)
{
    EXPECT_EQ(told(1, [&] { memory.setSpace(MEM_CARD, 0); }), MessagesT{MSG_MEMORY_FULL});
    // The command first warns that the memory is full, and the card goes while this box is open.
    // The command must look again afterwards: it reports false and opens nothing.
    driver.AtModal([&] {
        memory.pullCard();
        OBS::Settle();
    });
    EXPECT_FALSE(CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_DATA_MANAGEMENT));
    OBS::Settle();
    EXPECT_FALSE(GUI::AppMgntC::IsAppRunning(CMD_DATA_MANAGEMENT));
}

/** Notes on its way out whether its job is still there. */
class JobPageC : public GUI::DialogC {
public:
    // Keeps a reference, so the vector has to outlive the page.
    explicit JobPageC(std::vector<bool>& hadJob) : m_vHadJob(hadJob) { m_oJob.Open(JobHelperC::JUT_MeasJob); }

    // True means that the page was closed while its job was still open, which is the order the
    // tests ask for.
    void OnDialogClosed(long) override { m_vHadJob.push_back(m_oJob.IsOpen()); }
    // Stands for a card that fails in the middle of the work; the error leaves the handler
    // uncaught.
    void OnF1Pressed() override { throw ODM::DbErrorC(ODM::DbErrorC::EK_Storage, "disk I/O error"); }

private:
    JobHelperC m_oJob;
    std::vector<bool>& m_vHadJob;
};

// Hands itself to the application management, which is why the tests create it with new and keep
// no pointer.
class JobProgramC : public GUI::SingleDialogAppC {
public:
    JobProgramC(unsigned long command, GUI::DialogC* page)
    {
        SetType(command);
        SetDialog(page);
        // F1 leads to the OnF1Pressed of the page, which is where the pages of these tests throw.
        page->SetFunctionKey(KEY_F1, FKDef(StringC(L"FAIL"), page));
        GUI::AppMgntC::SetActiveApp(this);
        OBS::Settle();
    }
};

/** Whatever the program is: who holds a job is closed before the job is. */
TEST_F(SystemEventsTest, JobsCloseAfterThePagesThatHoldThem)
{
    run(CMD_NOTHING);
    std::vector<bool> hadJob;
    // Three unlike commands on top of each other, so that the closing cannot depend on a list of
    // programs known to use jobs.
    for (const unsigned long command : {CMD_CONFIG_CODING, CMD_STATUS_LOGGING, CMD_SURVEY})
        new JobProgramC(command, new JobPageC(hadJob));
    // Back before the last page has heard of it.
    const auto pullForAMoment = [this] {
        // Both happen without a Settle in between. The card is in again when the first event is
        // handled, and the pages must be closed nevertheless, since their job was interrupted.
        memory.pullCard();
        memory.insertCard();
    };
    EXPECT_EQ(told(1, pullForAMoment), MessagesT{MSG_CARD_REMOVED});
    // Three entries, all true: each page was closed, and each still had its job at that moment.
    EXPECT_EQ(hadJob, std::vector<bool>(3, true));
    EXPECT_TRUE(GUI::AppMgntC::IsOnlyOneLeft());
}

TEST_F(SystemEventsTest, CardPulledBehindAMessageClosesTheProgramThatItLedTo)
{
    run(CMD_NOTHING);
    std::vector<bool> hadJob;
    driver.AtModal([this] { memory.pullCard(); });
    // Box and program belong to one handler: the card goes while the box is open, and the program
    // opens only after that. It must be closed too, although it did not run when the card was
    // pulled.
    OBS::Handle([&] {
        GUI::MessageDialogC().Execute();
        new JobProgramC(CMD_SURVEY, new JobPageC(hadJob));
    });
    OBS::Settle();
    EXPECT_EQ(hadJob, std::vector{true});
    EXPECT_TRUE(GUI::AppMgntC::IsOnlyOneLeft());
}

TEST_F(SystemEventsTest, ErrorOfAJobEndsTheProgramThatMetIt)
{
    run(CMD_NOTHING);
    // Lies beneath the failing program and must be in front afterwards: the error ends one program
    // and not all of them.
    run(CMD_CALCULATOR);
    std::vector<bool> hadJob;
    new JobProgramC(CMD_SURVEY, new JobPageC(hadJob));
    EXPECT_EQ(told(1, [this] { driver.F(1); }), MessagesT{MSG_OTHER});
    EXPECT_EQ(hadJob, std::vector{true});
    EXPECT_TRUE(GUI::AppMgntC::IsAppActive(CMD_CALCULATOR));
}

// Throws something other than a database error, so that the general way of ending a program is
// tested.
struct FailingPageC : GUI::DialogC {
    void OnF1Pressed() override { throw std::runtime_error("of its own"); }
};

TEST_F(SystemEventsTest, ErrorOfAProgramEndsItByName)
{
    run(CMD_NOTHING);
    run(CMD_CALCULATOR);
    new JobProgramC(CMD_SURVEY, new FailingPageC);
    StringC text;
    // Set before the second F1 below, which is the one that makes the page throw.
    driver.AtModal([&] {
        text = driver.Screen().box->text;
        driver.F(1);
    });
    driver.F(1);
    driver.Wait(1000);
    // The name comes from the command that the program was given as its type, here CMD_SURVEY.
    EXPECT_EQ(text, L"Survey met an unexpected error. The program was closed.");
    EXPECT_TRUE(GUI::AppMgntC::IsAppActive(CMD_CALCULATOR));
}

TEST_F(SystemEventsTest, JobOnTheCardComesBackWithIt)
{
    run(CMD_NOTHING);
    auto& system = *AppSystemInfoC::Instance();
    // Opens the job on the card, so that there is one to lose and to come back to.
    ASSERT_TRUE(system.GetMeasJobDatabase(false));
    memory.pullCard();
    OBS::Settle();
    ASSERT_TRUE(system.GetMeasJobDatabase(false));
    // The instrument is not left without a job: the default job in the internal memory takes over,
    // and the message line says so.
    EXPECT_EQ(system.GetMeasJobDevice(), AppSystemInfoC::MEM_Internal);
    EXPECT_EQ(messageLine(), StringC().Format(StringC(0, OTHER_JOB_TOK), L"Default (internal memory)"));

    // Work on the job that stands in for it is not disturbed.
    run(CMD_JOBS);
    memory.insertCard();
    OBS::Settle();
    // The card is in, but the jobs page is open, so the job is not changed beneath it. That
    // happens when the page closes.
    EXPECT_EQ(system.GetMeasJobDevice(), AppSystemInfoC::MEM_Internal);
    GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
    OBS::Settle();
    ASSERT_TRUE(system.GetMeasJobDatabase(false));
    EXPECT_EQ(system.GetMeasJobDevice(), AppSystemInfoC::MEM_Card);
}

/** Whoever had forgotten the card does not look for his points in the job that lies on it. */
TEST_F(SystemEventsTest, PointsStoredWithoutTheCardAreToldWhenItIsBack)
{
    using SDI::PositionC;
    run(CMD_NOTHING);
    auto& system = *AppSystemInfoC::Instance();
    ASSERT_TRUE(system.GetMeasJobDatabase(false));
    const StringC told = StringC().Format(StringC(0, POINTS_WITHOUT_CARD_TOK), L"Default (internal memory)");
    // Stores a point of the given class in whatever job is current. The class is what the test
    // varies: a reference point must not cause the notice, a measured one must.
    const auto store = [](PositionC::CoordinateClassEnumT kind) {
        PositionC place({}, {1, 2, 3});
        place.SetCoordinateClass(kind);
        EXPECT_TRUE(TransactionManagerC::Write([&] {
            auto* const job = AppSystemInfoC::Instance()->GetMeasJobDatabase(false);
            auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
            point->SetAbstractPoint(NamedPoint(job, L"Kerb1"));
            point->SetPosition(place);
        }));
    };
    // Returns what the message line says after the card is in and its job is current again.
    const auto putCardBack = [&] {
        memory.insertCard();
        OBS::Settle();
        EXPECT_TRUE(system.GetMeasJobDatabase(false));
        EXPECT_EQ(system.GetMeasJobDevice(), AppSystemInfoC::MEM_Card);
        return messageLine();
    };
    // The job is fetched at once, so that the one in the internal memory is open before something
    // is stored.
    const auto pullCard = [&] {
        memory.pullCard();
        OBS::Settle();
        EXPECT_TRUE(system.GetMeasJobDatabase(false));
    };
    pullCard();
    store(PositionC::CLASS_REFERENCE);
    EXPECT_NE(putCardBack(), told) << "a survey makes its station by itself";

    pullCard();
    store(PositionC::CLASS_MEASURED);
    // Off and on without the card
    JobManagementControllerC::ResetDatabase(JM_Measurement);
    // Opening the job again must not wipe out the fact that a measured point was stored without
    // the card.
    ASSERT_TRUE(system.GetMeasJobDatabase(false));
    EXPECT_EQ(putCardBack(), told);

    // The point of the round before still lies in the internal job, but it has been told once and
    // nothing was added since.
    pullCard();
    EXPECT_NE(putCardBack(), told) << "nothing new";
}

/** Whoever reads that a file of the coordinate system is missing puts the card back before he answers. */
TEST_F(SystemEventsTest, SystemComesBackWithTheCardThatHoldsItsModel)
{
    auto& system = *AppSystemInfoC::Instance();
    run(CMD_NOTHING);
    memory.pullCard();
    OBS::Settle();
    ASSERT_TRUE(system.GetMeasJobDatabase(false));
    // Pulling the card has made the internal job current. It is noted here and chosen again with
    // the card in, so that later only the model, and not the job, is lost with the card.
    const ODM::DbDatabaseInfoC job = system.GetMeasJobDbInfo();
    memory.insertCard();
    OBS::Settle();
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&job, AppSystemInfoC::MEM_Internal, JM_Measurement));

    std::ofstream model(UTL::HostPath(GetGeoidModelDirectory(MODEL_FILES_CARD) + "City.gem"),
                        std::ios::binary);
    // Header and values have to agree: a size of 2 by 2 means four floats, which is 16 bytes where
    // a float has four.
    model << "MODEL 1\ntype geoid\narea 0 0 1 1\nsize 2 2\n\n" << std::string(4 * sizeof(float), '\0');
    // Closed by hand, since the data must be in the file before the system is put in force and
    // looks for it.
    model.close();
    using SystemC = ODM::DbTransformationSetC;
    SystemC city;
    auto* systems = system.GetCoordSysDatabase();
    // The coordinate system itself lies in the database of the instrument and names only the file
    // of its model, which is on the card.
    TransactionManagerC::Write([&] {
        auto* set = SystemC::CreateTransformationSet(
            systems, SystemC(SystemC::TSK_Classic3D, L"City", 0, {}, 0, SystemC::RDK_None));
        set->SetGeoidModel(ODM::DbGeoidModelC::CreateGeoidModel(
            systems, ODM::DbGeoidModelC(L"City", "City.gem", {}, {}, 0)));
        city = *set;
    });
    // Asked anew at each call, because the set in force changes while the test runs.
    const auto inForce = [&] { return system.GetCurrentTransformationSet()->GetName(); };
    system.SetCurrentTransformationSet(&city, true);
    ASSERT_EQ(inForce(), L"City");

    memory.pullCard();
    OBS::Settle();
    // Used when the job is fetched below. During the box WGS84 is in force; the card goes back in
    // before F1 closes the box, so the answer comes at a time when the file is there again.
    driver.AtModal([&] {
        EXPECT_EQ(driver.Screen().box->number, 1701UL);
        EXPECT_EQ(inForce(), L"WGS84");
        memory.insertCard();
        OBS::Settle();
        driver.F(1);
    });
    ASSERT_TRUE(system.GetMeasJobDatabase(false));
    OBS::Settle();
    // Fetched a second time after the events of the returned card are handled; only then is City
    // expected back.
    ASSERT_TRUE(system.GetMeasJobDatabase(false));
    EXPECT_EQ(inForce(), L"City");
}

TEST_F(SystemEventsTest, DamagedJobIsNotCalledMissing)
{
    run(CMD_NOTHING);
    auto& system = *AppSystemInfoC::Instance();
    // Put together while the job is still open, as its name is read from the open database.
    const std::string path = AppSystemInfoC::GetDatabasePath(AppSystemInfoC::MEM_Card, ODM::DbJobC::JK_Job) +
                             system.GetMeasJobDatabase(false)->GetDBName() + ".xcf";
    // Closes the job, so that the file can be overwritten and is read afresh at the next access.
    JobManagementControllerC::ResetDatabase(JM_Measurement);
    std::ofstream(UTL::HostPath(path)) << "no job any more";
    ASSERT_TRUE(system.GetMeasJobDatabase(false));
    EXPECT_EQ(messageLine(), StringC().Format(StringC(0, DAMAGED_JOB_TOK), L"Default"));
    // The damaged file must stay where it is. The instrument works with another job, but does not
    // remove or replace the one that it could not read.
    EXPECT_TRUE(UTL::FileExists(path));
}

TEST_F(SystemEventsTest, NewCardIsFormattedWhenTheUserWants)
{
    constexpr int YES = 4;
    constexpr int NO = 6;
    for (const int key : {NO, YES}) {
        memory.pullCard();
        unsigned long number = 0;
        answer(key, &number);
        // Puts in a card that is not formatted, which is what brings the question up.
        memory.insertCard(false);
        OBS::Settle();
        EXPECT_EQ(number, MSG_FORMAT_NEW_CARD);
        // After NO the card is still unformatted, after YES no longer. NO comes first, and each
        // pass begins by pulling the card.
        EXPECT_EQ(memory.isUnformatted(MEM_CARD), key == NO);
    }
}

/** The answer would format the card that is in by then. */
TEST_F(SystemEventsTest, QuestionAboutACardGoesWithIt)
{
    run(CMD_NOTHING);
    memory.pullCard();
    OBS::Settle();
    // Opened by the unformatted card below. While the question is open another card, a formatted
    // one, takes its place; no key is pressed, so the box has to go by itself.
    driver.AtModal([&] {
        EXPECT_EQ(driver.Screen().box->number, MSG_FORMAT_NEW_CARD);
        memory.pullCard();
        memory.insertCard();
        OBS::Settle();
    });
    memory.insertCard(false);
    driver.Wait(1000);
    EXPECT_FALSE(driver.Screen().box);
    EXPECT_TRUE(GUI::AppMgntC::IsOnlyOneLeft());
}

TEST_F(SystemEventsTest, ChangesOfTheSolutionAreToldOrHeard)
{
    std::vector<int> beeps;
    // Records the beeps in a local vector, which is why the beeper is taken away again at the end
    // of the test.
    RSC::SetBeeper([&](int kind) { beeps.push_back(kind); });
    // The three numbers that a report of the receiver carries.
    struct TypeT {
        unsigned short kind;
        unsigned long coordinateClass;
        unsigned long subClass;
    };
    constexpr TypeT NONE{0, 0, 0};
    constexpr TypeT NAVIGATED{3, 40, 0};
    constexpr TypeT CODE{3, 35, 2};
    constexpr TypeT FLOAT{3, 35, 3};
    constexpr TypeT FIXED{3, 35, 4};
    // A token of 0 means that the message line has to stay empty.
    struct CaseT {
        TypeT before;
        TypeT now;
        unsigned short token;
        std::size_t beeps;
    };
    // A lost code or fixed solution is told, also when fixed only falls back to float. Reaching
    // fixed is heard as one beep and not written. Losing float, staying fixed and the first
    // navigated position after none are silent.
    const CaseT cases[] = {
        {CODE, NAVIGATED, CODE_SOLUTION_LOST_TOK, 0},
        {FIXED, NAVIGATED, FIXED_SOLUTION_LOST_TOK, 0},
        {FIXED, FLOAT, FIXED_SOLUTION_LOST_TOK, 0},
        {FLOAT, FIXED, 0, 1},
        {FLOAT, NAVIGATED, 0, 0},
        {FIXED, FIXED, 0, 0},
        {NONE, NAVIGATED, 0, 0},
        {NONE, FIXED, 0, 1},
    };
    const auto report = [this](const TypeT& type) {
        // Class and subclass share one number, the class in the upper part: for FIXED this is 35
        // times 65,536 plus 4, so 2,293,764.
        instrument.receiver().subjects.positionType.notify(type.kind,
                                                           type.coordinateClass << 16 | type.subClass);
        OBS::Settle();
    };
    for (const CaseT& each : cases) {
        // Back to no solution first, so that a case does not depend on the one before.
        report(NONE);
        report(each.before);
        // The report of the earlier state may have written or beeped itself; only what follows the
        // second one counts.
        GUI::DesktopC::Instance()->MessageShow(StringC(), 0);
        beeps.clear();
        report(each.now);
        EXPECT_EQ(messageLine(), each.token ? StringC(0, each.token) : StringC());
        EXPECT_EQ(beeps.size(), each.beeps);
    }
    RSC::SetBeeper(nullptr);
}

TEST_F(SystemEventsTest, TroubleWithTheReferenceAndThePortsIsTold)
{
    auto& subjects = instrument.receiver().subjects;
    // The 4 sent with each event is the port that appears in the text. Event 2 is a connection
    // made, 1 a connection lost. The two subjects for a bad reference position lead to the same
    // text.
    const std::tuple<BSS::TSK::SubjectC*, unsigned short, StringC> cases[] = {
        {&subjects.badRefPos, 0, StringC(0, BAD_REFERENCE_POSITION_TOK)},
        {&subjects.measEngineConnection, 2, L"Port 4 is connected."},
        {&subjects.measEngineConnection, 1, L"Port 4 is no longer connected."},
        {&subjects.badRefOutPos, 0, StringC(0, BAD_REFERENCE_POSITION_TOK)}};
    for (const auto& [subject, event, text] : cases) {
        subject->notify(event, 4);
        OBS::Settle();
        EXPECT_EQ(messageLine(), text);
    }
    EXPECT_EQ(told(1, [&] { subjects.cmrMsgCheck.notify(0); }), MessagesT{MSG_REFERENCE_MESSAGE});
    EXPECT_EQ(told(0, [&] { subjects.cmrMsgCheck.notify(0); }), MessagesT{}) << "once is enough";
}

TEST_F(SystemEventsTest, MessagesOfTheReferenceNetworkAreShownOneAfterTheOtherWhenTheUserWantsThem)
{
    using InputT = CCF::RtmeInConfigItemC;
    // The plus turns the enumerator into an int, so that both values in the list have one type.
    // The first pass is the one without messages wanted.
    for (const int wanted : {0, +InputT::INFO_MESSAGES_SHOW}) {
        CCF::RtmeInConfigC input;
        input.items[0].useDevice = 1;
        input.items[0].port = 1;
        input.items[0].informationMessages = std::uint8_t(wanted);
        ASSERT_EQ(input.activate(true), CPI::RC_OK);
        driver.Wait(2000);
        std::vector<StringC> texts;
        // No handler is set up when no message is wanted; the empty list of texts then shows that
        // no box came.
        for (int box = 0; box < (wanted ? 2 : 0); ++box) {
            driver.AtModal([&] {
                texts.push_back(driver.Screen().box->text);
                driver.F(1);
            });
        }
        instrument.receiver().corrections().send("Maintenance at 12:00");
        // Sent without a pause after the first, so the second has to wait until the first box is
        // closed.
        instrument.receiver().corrections().send("Back at 13:00");
        driver.Wait(1000);
        // Stops the test before the texts are read by index below.
        ASSERT_EQ(texts.size(), wanted ? 2u : 0u);
        if (wanted) {
            EXPECT_GE(texts[0].Find(L"Maintenance at 12:00"), 0);
            EXPECT_GE(texts[1].Find(L"Back at 13:00"), 0);
        }
    }
}

TEST_F(SystemEventsTest, ReceiverWithOldFirmwareIsNoticed)
{
    // The main number decides first: for kind 3, 5.99 is too old although 99 is more than 97, and
    // for kind 1, 2.0 is new enough although 0 is less than 68. The first good versions are 6.97
    // and 1.68.
    const std::tuple<int, SDI::VersionInfoC, bool> cases[] = {
        {3, {6, 96}, true}, {3, {6, 97}, false}, {3, {5, 99}, true}, {1, {1, 67}, true},
        {1, {0, 99}, true}, {1, {1, 68}, false}, {1, {2, 0}, false},
    };
    for (const auto& [kind, version, old] : cases) {
        instrument.receiver().firmware = {std::uint8_t(kind), version};
        const MessagesT expected = old ? MessagesT{MSG_RECEIVER_TOO_OLD} : MessagesT{};
        EXPECT_EQ(
            told(expected.size(),
                 [] {
                     // The version is set before this call, since the notice only says that there
                     // is one to read.
                     CMN::CommonSystemAccessorC::getCommonConfigurator()->getRxVersionInfoSubject()->notify(
                         1);
                 }),
            expected)
            << kind << " " << version.getVersionNumber() << "." << version.getRelease();
    }
}

TEST_F(SystemEventsTest, HotkeysFollowTheConfigurationSet)
{
    const auto firstHotkey = [] {
        OBS::Settle();
        return GUI::DesktopC::Instance()->GetHotkeyCommand(0);
    };
    CCF::InfoConfigC active;
    ASSERT_EQ(active.get(), RC_OK);
    CCF::InfoConfigC other = active;
    std::wcscpy(other.m_szConfigName, L"Other");
    // Copied before the hotkeys are changed, so Other keeps the old ones and the switch at the end
    // has something to show.
    ASSERT_EQ(CMN::CommonSystemAccessorC::getCommonConfigurator()->copyUserConfig(active, other, false),
              RC_OK);

    ConfigHotkeyCommandC hotkeys(SET_HOTKEYS_GNSS, true);
    const unsigned long before = hotkeys.GetCommandId(0);
    hotkeys.SetCommandId(0, CMD_JOBS);
    ASSERT_TRUE(hotkeys.SaveConfigCommandDef());
    // Saving is enough: the desktop follows by itself as soon as the events are handled.
    EXPECT_EQ(firstHotkey(), CMD_JOBS);
    // Those of the other sensor do not count here.
    ASSERT_TRUE(ConfigHotkeyCommandC(SET_HOTKEYS_TOTAL_STATION, true).SaveConfigCommandDef());
    EXPECT_EQ(firstHotkey(), CMD_JOBS);
    EXPECT_EQ(AppSystemInfoC::SetCurrentConfigurationSet(L"Other", true, false),
              AppSystemInfoC::CSA_Activated);
    EXPECT_EQ(firstHotkey(), before);
}

// Does without the event process of the other fixture, as the tests build a whole system where
// they need one.
class AutostartTest : public InstrumentTest {};

TEST_F(AutostartTest, ConfigurationSetStartsItsProgram)
{
    // An id with no program behind it, such as 59999, must lead to the main menu and not to an
    // empty screen.
    const std::pair<unsigned long, StringC> cases[] = {
        {CMD_NOTHING, L"Main menu"},
        {AutostartC::PROGRAMS_MENU, L"Programs"},
        {59999, L"Main menu"},
        {PLUMB_LINE, L"Plumb line"},
    };
    for (const auto& [command, title] : cases) {
        ASSERT_TRUE(AutostartC::SetCommandId(command));
        const RunningSystemC system;
        EXPECT_EQ(driver.Screen().title, title) << command;
        EXPECT_TRUE(SystemStateC::Instance()->ShowBeginPanel(GUI::AppMgntC::GetActiveApp()));
    }
}

constexpr unsigned long WATCHER = 59001;

/** What would be left of the start if the instrument ended now. */
unsigned long noted()
{
    // Reads the record afresh; if there is none, the result is CMD_NOTHING, the same as for a
    // start that went through.
    CPI::SystemArchiveC note(0, SYS_BEGINNING);
    unsigned long command = CMD_NOTHING;
    if (note.Load())
        note >> command;
    return command;
}

// Looks at the record twice, when the command runs and when its page is shown. The results are
// static, because the test has no access to the command or the page that the start creates.
struct WatcherC : UTL::CommandI {
    struct PageC : GUI::DialogC {
        PageC() { SetTitleStr(L"Watcher"); }
        void OnShow() override { s_shown = noted(); }
    };
    long Execute() override
    {
        s_begun = noted();
        auto* const application = new GUI::SingleDialogAppC;
        application->SetDialog(new PageC);
        return GUI::AppMgntC::SetActiveApp(application);
    }
    static inline unsigned long s_begun = 0, s_shown = 0;
};
// Registered for the whole run of the test program, and so before any system is built.
const CommandFactoryC<WatcherC, WATCHER> s_watcher;

/** Or nobody could choose another one. */
TEST_F(AutostartTest, ProgramThatEndedTheInstrumentIsLeftOutTheNextTime)
{
    ASSERT_TRUE(AutostartC::SetCommandId(WATCHER));
    {
        const RunningSystemC system;
        EXPECT_EQ(driver.Screen().title, L"Watcher");
        EXPECT_EQ(WatcherC::s_begun, WATCHER);
        EXPECT_EQ(WatcherC::s_shown, WATCHER);
        // The record is there while the program starts and is cleared once the start is through.
        // Something left in it thus means that the start was broken off.
        EXPECT_EQ(noted(), CMD_NOTHING);
    }
    // Written by hand, as if the instrument had ended during the start of the program.
    CPI::SystemArchiveC brokenOff(0, SYS_BEGINNING);
    brokenOff << WATCHER;
    ASSERT_TRUE(brokenOff.Store());
    // The first start leaves the program out and shows the main menu. It also clears the record,
    // so the second start opens the program again: the choice is skipped once and not lost.
    for (const wchar_t* title : {L"Main menu", L"Watcher"}) {
        const RunningSystemC system;
        EXPECT_EQ(driver.Screen().title, title);
    }
}

TEST_F(AutostartTest, UnitsOfTheConfigurationSetHoldFromTheStart)
{
    GUI::ConfigC& units = *GUI::ConfigC::Instance();
    units.SetUnitDistance(GUI::ConfigC::UD_IntFoot);
    ASSERT_TRUE(units.Store());
    // Changed but not stored. Only reading the configuration set at the start can bring the feet
    // back.
    units.SetUnitDistance(GUI::ConfigC::UD_Metre);
    const RunningSystemC system;
    EXPECT_EQ(units.GetUnitDistance(), GUI::ConfigC::UD_IntFoot);
}

/** Whoever has forgotten the PIN has to understand what helps. */
TEST_F(AutostartTest, PinIsAskedForInTheLanguageOfTheUser)
{
    std::string german;
    CDT::FIL::PathMapC::getPath(BSS::HAL::MEM_SYSTEM, CDT::FIL::PATH_LANGUAGE, german);
    // A language is a folder with one text file for each part of the program; a single text is
    // enough for this test.
    german = UTL::HostPath(german + "de.lng");
    std::filesystem::create_directories(german);
    std::ofstream(german + "/Start.txt") << "0\t8649\tPIN_TITLE_TOK\tPIN eingeben\n";
    ASSERT_TRUE(RememberLanguage("de"));
    ASSERT_EQ(CMN::CommonSystemAccessorC::getCommonSystemController()->getPinController()->activateCode(1234),
              0);
    // The PIN is asked for at the next start, so the instrument is started again on the same
    // folder.
    SIM::InstrumentC::start(SIM::EDITION_GNSS, folder.path());
    {
        const RunningSystemC system;
        EXPECT_EQ(driver.Screen().title, L"PIN eingeben");
    }
    // The language manager is shared by all tests, and later ones expect English titles.
    RSC::LangManagerC::getInstance()->setCurrentLang("en");
}

TEST_F(AutostartTest, PowerCutOutsideASurveyIsTold)
{
    instrument.power().cut();
    SIM::InstrumentC::start(SIM::EDITION_GNSS, folder.path());
    const RunningSystemC system;
    EXPECT_EQ(GUI::DesktopC::Instance()->GetMessageText(), StringC(0, POWER_WAS_CUT_TOK));
    // Told once: the mark of the power cut is cleared by the start that has reported it.
    EXPECT_FALSE(CMN::CommonSystemAccessorC::getCommonHWController()->isIrregularShutdown());
}

}  // namespace

}  // namespace FWK

/*
 * Operates a simulated instrument by its keys and its clock, and checks what the screen says and
 * what the job holds afterwards. SurveyTest loads the library of the sensors and opens the main
 * menu; the fixtures for other editions and for the total station build on its helpers begin,
 * points and expectBoxes. An answer to a message box has to be queued before the key that raises
 * the box. Waiting is part of what is tested, as points store themselves and messages change with
 * time. Open lines and several settings live in process-wide objects, which is why tests close or
 * restore them.
 */
#include "../../../Src/Framework/Test/InstrumentTest.h"

#include "DataManagement/FWK_AveragePages.h"
#include "DataManagement/FWK_DataManagement.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_ChildrenCommand.h"
#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ConfigCommand.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_LineIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_FilterAccessors.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_LineworkFlag.h"
#include "Jobs/FWK_LineworkMarks.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Points/FWK_DelLastPoint.h"
#include "Points/FWK_LineworkHelper.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/FeatureDeleting.h"
#include "Settings/FWK_CodingSettings.h"
#include "Settings/FWK_ConfigCoding.h"
#include "Settings/FWK_ConfigGpsQualityControl.h"
#include "Settings/FWK_DeviceOnPort.h"
#include "Start/FWK_KeyMenus.h"
#include "Start/FWK_SystemEvents.h"
#include "Survey/FWK_Survey.h"
#include "Survey/FWK_Tapsets.h"
#include "Survey/GPM_SetupMeasurementGPS.h"
#include "Survey/GPM_SurveyController.h"

#include "BSS_Time.h"
#include "CCF_Configurator.h"
#include "CCF_Items.h"
#include "CCF_Phones.h"
#include "CMN_Accessor.h"
#include "CPI_Archive.h"
#include "CPI_Sensor.h"
#include "GUI_ComboLine.h"
#include "GUI_Input.h"
#include "GUI_StandardDialog.h"
#include "ODM/Codes.h"
#include "ODM/Points.h"
#include "ODM/TotalStation.h"
#include "ODM/UsedIds.h"
#include "OS.h"
#include "RSC_Beep.h"
#include "RSC_BitmapManager.h"
#include "SIM_Memory.h"
#include "SIM_Power.h"
#include "SIM_Receiver.h"
#include "SIM_TotalStation.h"

#include <numbers>
#include <regex>

namespace {

using namespace FWK;
using SDI::PositionC;

// The common end of both questions below. The boxes are compared as whole texts, so a change of
// wording has to be made here as well as in the program.
constexpr const wchar_t* YES_ALSO =
    L"YES also if it was set up anew over the same mark. Then measure two earlier points under "
    L"new ids, too: the office joins both "
    L"places by them.";

// Expected after a restart, when the instrument cannot know whether it was moved. The station may
// also be a pattern such as STN%d that a test formats later, so the text around it must have no
// percent sign of its own.
StringC MovedFrom(const StringC& station)
{
    return L"Has the total station been moved from " + station + L" since its last point in this job? " +
           YES_ALSO;
}

/** Where the instrument has noticed it itself. */
StringC CarriedFrom(const StringC& station)
{
    return L"The total station was tilted as when it is carried. Has it been moved from " + station + L"? " +
           YES_ALSO;
}

/** The survey with the library of the sensors, as the instrument has it. */
class SurveyTest : public InstrumentTest {
protected:
    // The library is loaded in the initialiser list, before the body opens the main menu, from
    // where the tests start the survey. EXPECT stands in the body because ASSERT returns from its
    // function and cannot be used in a constructor.
    explicit SurveyTest(SIM::EditionT edition = SIM::EDITION_GNSS)
        : InstrumentTest(edition), sensors(OS::executableDirectory() + "SensorAppsQ7_VC8.dll")
    {
        EXPECT_TRUE(sensors) << sensors.GetError();
        run(MAIN_MENU);
        driver.Wait(3000);
    }
    // The desktop is stopped while the library is still loaded: the member sensors is destroyed
    // after this body has run. The quality control is a process-wide object in which some tests
    // switch on limits, and those must not reach the next test.
    ~SurveyTest() override
    {
        GUI::DesktopTaskC().stop(BSS::TSK::STOP_NORMAL);
        ConfigGpsQualityControlC::Cleanup();
    }

    // Opens the survey and passes its first page with F1. Boxes that come on the way need their
    // answers queued before the call, which is why several tests run it inside expectBoxes. Where
    // the page before is switched off, a test has to start the command itself.
    void begin()
    {
        // ASSERT leaves this helper alone: the test that called it runs on after a failure.
        ASSERT_TRUE(CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_SURVEY));
        OBS::Settle();
        driver.F(1);
        driver.Wait(2000);
    }

    static constexpr unsigned int PHONE_PORT = 4;

    // Sets up the phone as the source of corrections without connecting it. The tests that use it
    // therefore read that there are no corrections and which key connects.
    static void receiveByPhone()
    {
        CCF::RtmeInConfigC input;
        input.get();
        input.items[0].useDevice = true;
        input.items[0].port = PHONE_PORT;
        input.activate(true);
    }

    // The number of digits says when a code is complete without ENTER. With one digit a typed 1
    // takes effect at once; with two, a 1 waits for a second digit, for ENTER or for F1.
    static void switchOnQuickCoding(unsigned short digits = 1)
    {
        ConfigCodingModelC coding;
        coding.SetQuickCodeSetting(CQC_On);
        coding.SetDigits(digits);
        EXPECT_TRUE(coding.SaveData());
    }

    using CodeC = ODM::DbCodeDescriptorC;

    // Opens a write transaction of its own. It may also be called inside another one, as the test
    // about a line begun by the wrong code does.
    static void addCode(const StringC& id, const StringC& quickCode = {},
                        CodeC::IntendedUseKindT use = CodeC::IUK_PointCode)
    {
        EXPECT_TRUE(TransactionManagerC::Write([&] { createCode(id, quickCode, use); }));
    }

    /** Under the quick code 1; it asks for its girth, or only has one. */
    static void addTree(bool asks = true, const std::vector<StringC>& attributes = {L"Girth"})
    {
        // The code and its attributes are created in one transaction, so the job never holds the
        // tree without the attributes that the test relies on.
        EXPECT_TRUE(TransactionManagerC::Write([&] {
            auto* const tree = createCode(L"TREE", L"1", CodeC::IUK_PointCode);
            for (const StringC& name : attributes) {
                auto* const attribute = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(
                    AppSystemInfoC::Instance()->GetMeasJobDatabase(false));
                attribute->SetCodeDescriptor(tree);
                attribute->SetAttrDescrName(name);
                attribute->SetValueType(ODM::DbVariantC::VT_WString);
                // A mandatory value makes the program ask when the point is stored, so such tests
                // need an answer in the queue. Otherwise the value may stay empty, and the program
                // merely remarks on it.
                if (asks)
                    attribute->ModifyCodeAttrDescrStatus(ODM::DbCodeAttributeDescriptorC::CAS_Mandatory, 0);
            }
        }));
    }

    // Without a place the point lies in a default reference system, and its position cannot be
    // compared with a measured one. Tests about distances pass a place of the job. The class is
    // set on the copy, whatever the caller had in it, so each such point is a control point at
    // first.
    static void addKnownPoint(const StringC& id, PositionC place = {{}, {1, 2, 3}})
    {
        JobHelperC job;
        ODM::DbDatabaseC* const database = job.Open(JobHelperC::JUT_MeasJob);
        EXPECT_TRUE(TransactionManagerC::Write([&] {
            auto* const known = ODM::DbTechnicalPointC::CreateTechnicalPoint(database);
            known->SetAbstractPoint(NamedPoint(database, id));
            place.SetCoordinateClass(PositionC::CLASS_CONTROL);
            known->SetPosition(place);
        }));
    }

    /** Up to the point that waits to be stored. */
    void occupy()
    {
        // Leaves the point measured but not stored: the next F1 stores it, and in between a test
        // can change the id, the height or the code. It fits neither settings under which points
        // store themselves nor the total station, where F1 does everything at once.
        driver.F(1);
        driver.Wait(5000);
        driver.F(1);
        driver.Wait(200);
        EXPECT_EQ(firstKey(), L"STORE");
    }

    /** So long after the last key a point has stored itself, and F1 begins the next one. */
    static constexpr long HANDS_REST = 5000;

    /** A point is occupied for three seconds from now on, and stores itself. */
    static void storeByItself()
    {
        CCF::OccupationConfigC settings;
        settings.get();
        settings.autoStop = settings.autoStore = true;
        // Nothing says when: the time decides.
        settings.realTimeStopCriterion = settings.postProcessingStopCriterion = CCF::NO_INDICATOR;
        // In milliseconds. Tests wait 10'000 after F1, which covers these three seconds as well as
        // the rest of the hands.
        settings.timeStop = 3000;
        settings.activate(true);
    }

    // The text on F1 shows the state: OCCUPY before a point, STOP during one, STORE while it
    // waits, and ALL when the total station is measuring.
    std::wstring firstKey() const { return driver.Screen().keys[0].text.Str(); }

    // Takes corrections from port 1 and gives the receiver 20 seconds to fix its position. Tests
    // on the total station edition connect a device to that port first.
    void switchOnCorrections()
    {
        CCF::RtmeInConfigC input;
        input.get();
        input.items[0].useDevice = true;
        input.items[0].port = 1;
        input.activate(true);
        driver.Wait(20'000);
    }

    // The id may have wildcards: * finds everything. A mean is a point of its own under the same
    // id, so two measurements that are averaged count as three. Points marked as deleted are not
    // found. If the job cannot be opened the result is empty.
    static std::vector<ODM::DbTechnicalPointRefC> points(const StringC& id)
    {
        std::vector<ODM::DbTechnicalPointRefC> found;
        JobHelperC job;
        if (job.Open(JobHelperC::JUT_MeasJob)) {
            TransactionManagerC::Read([&] {
                const ODM::DbTechPointIdFilterC ofId(id, true);
                ODM::DbTechnicalPointIteratorC each;
                ODM::DbTechnicalPointExtentC(job.GetDatabase()).Select(&ofId, nullptr, each);
                for (; each.Not_done(); each.Advance())
                    found.push_back(each.GetElement());
            });
        }
        return found;
    }

    // Works only while the survey was opened under CMD_SURVEY, as begin does: the application is
    // looked up by that number. Tests that put the controller into a program of their own go to
    // its model directly.
    static EnteredCodeC& entered()
    {
        const auto* const survey =
            dynamic_cast<const GUI::ApplicationC*>(GUI::AppMgntC::GetApplication(CMD_SURVEY));
        return static_cast<SurveyModelC*>(survey->GetController(SurveyC::CTL_Survey)->GetModel())
            ->GetEnteredCode();
    }

    // Numbers of function keys as the boxes have them. Zero is no function key and stands for the
    // ESC key, which answerNext presses in another way.
    static constexpr int YES = 4, NO = 6, ESC = 0;
    using BoxesT = std::vector<std::pair<StringC, int>>;

    /** Expects these questions, one after the other, and presses the key of each. */
    void expectBoxes(const BoxesT& boxes, const std::function<void()>& act)
    {
        // Stored in reverse, so that the next question is at the back and can be taken off
        // cheaply. The list is shared with the handlers because one whose box never came may still
        // be queued when this function has returned.
        const auto left = std::make_shared<BoxesT>(boxes.rbegin(), boxes.rend());
        answerNext(left);
        // The first handler waits already. Whatever act presses may raise a box before it returns,
        // and the box must find its answer.
        act();
        driver.Wait(2000);
        // Whatever is left are questions that did not come. With three expected and one seen, the
        // message says that two did not.
        EXPECT_TRUE(left->empty()) << left->size() << " did not come";
    }

    /** Off and on. */
    void switchOffAndOn(const BoxesT& boxes)
    {
        // Stands for a restart without ending the process. Tests that merely close the survey and
        // open it again skip the steps below, and expect fewer questions.
        GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
        OBS::Settle();
        // Nothing that the process knows is left.
        MeasJob()->SetSpecificParameter("StationKnown", {});
        // The job is closed and the open lines are forgotten, so what the survey offers to go on
        // with has to come from the stored job.
        JobManagementControllerC::ResetDatabase(JM_Measurement);
        LinesAreasManagerC::Cleanup();
        expectBoxes(boxes, [this] { begin(); });
    }

    /** The total station on its tripod. */
    void carry()
    {
        // A tilt of 1 counts as being carried, while the 0.05 of a later test counts as adjusting.
        // It ends upright because a tilted instrument refuses to measure.
        constexpr double OVER_THE_SHOULDER = 1;
        instrument.totalStation().tilt(OVER_THE_SHOULDER);
        instrument.totalStation().tilt(0);
    }

    static constexpr unsigned long MAIN_MENU = 1;

    // Loaded before the main menu opens and, like any member, released after the body of the
    // destructor and before the base class goes.
    OS::LibraryC sensors;

private:
    void answerNext(const std::shared_ptr<BoxesT>& left)
    {
        // Text and key are copied and taken off the list first. The list then names the boxes
        // still to come, both for the handler queued below and for the count in expectBoxes.
        driver.AtModal([this, left] {
            const auto [text, key] = left->back();
            left->pop_back();
            EXPECT_EQ(driver.Screen().box->text, text);
            // Queued before the key is pressed: the key may raise the next box before it returns,
            // and nobody would answer that one.
            if (!left->empty())
                answerNext(left);
            key == ESC ? driver.Key(GUI::KEYCODE_ESC) : driver.F(key);
        });
    }

    // Needs an open write transaction, which the callers provide. The pointer is good for further
    // settings within it, as addTree uses it for the attributes.
    static CodeC* createCode(const StringC& id, const StringC& quickCode, CodeC::IntendedUseKindT use)
    {
        auto* const code = CodeC::CreateCodeDescriptor(AppSystemInfoC::Instance()->GetMeasJobDatabase(false));
        code->SetCodeId(id);
        code->SetWcharShortCut(quickCode);
        code->SetIntendedUse(use);
        return code;
    }
};

TEST_F(SurveyTest, PointIsOccupiedStoppedAndStored)
{
    begin();
    occupy();
    // Stopping alone stores nothing.
    EXPECT_TRUE(points(L"Point*").empty());
    // The height of the antenna may be entered late: it moves the point on the ground.
    driver.Key(GUI::KEYCODE_DOWN);
    // The point waits at this moment, so the height is entered after the measurement.
    type(L"2.000");
    driver.F(1);
    const auto stored = points(L"Point0001");
    ASSERT_EQ(stored.size(), 1U);
    EXPECT_EQ(firstKey(), L"OCCUPY");
    SDI::GPSMeasDataC data;
    SDI::GPSAntHeightC antenna;
    // The height has to reach the stored raw measurement, too, not just the position: an office
    // that computes the point again would otherwise use the old one.
    ASSERT_TRUE(stored[0]->GetGPSMeasData(data) && data.GetAntHeight(antenna));
    EXPECT_FLOAT_EQ(antenna.GetVertAntHeight(), 2);
    driver.F(1);
    // F1 comes before there is a position, and a box asks about it. The handler merely lets time
    // pass and presses no key. The position that arrives meanwhile has to end the question by
    // itself, and the point then waits for STORE.
    driver.AtModal([this] { driver.Wait(1500); });
    driver.F(1);
    EXPECT_EQ(firstKey(), L"STORE") << "a position has arrived";
}

// Keeps two things apart: the position of the moment, which disappears with the satellites, and
// that of the point being measured, which must come back with STOP. The time of the occupation
// runs on regardless.
TEST_F(SurveyTest, WithoutSatellitesTheTimeGoesOnAndNoPositionIsShown)
{
    // The test makes the program itself to keep hold of the model. A survey opened with begin
    // would be reached by way of the application.
    auto* const survey = new GPM::SurveyControllerGpsC;
    const GPM::SurveyModelC& shown = *survey->GetModel();
    auto* const program = new GUI::SingleControllerAppC;
    program->SetController(survey);
    GUI::AppMgntC::SetActiveApp(program);
    driver.Wait(2000);
    driver.F(1);
    driver.Wait(10'000);
    EXPECT_GT(shown.GetStaticEpochs(), 5U);
    const auto before = shown.GetMeasData().GetOccupationTime();
    EXPECT_GT(before.GetTotal(), 5000);
    // The whole sky: 7 is more than the 6.28 of a full circle, and 2 more than the 1.57 of the
    // zenith.
    instrument.receiver().blockSky(0, 7, 2);
    answer(1);
    driver.Wait(10'000);
    // Exactly the time waited, so the seconds without satellites are counted in full.
    EXPECT_EQ((shown.GetMeasData().GetOccupationTime() - before).GetTotal(), 10'000);
    EXPECT_EQ(shown.GetPosition().GetNumOfDimensions(), 0);
    driver.F(1);
    EXPECT_EQ(firstKey(), L"STORE");
    EXPECT_EQ(shown.GetPosition().GetNumOfDimensions(), 3) << "of the point that waits";
    driver.F(1);
    driver.Wait(2000);
    EXPECT_EQ(points(L"Point0001").size(), 1U);
    // Once the point is stored the live position is shown again, and there is none.
    EXPECT_EQ(shown.GetPosition().GetNumOfDimensions(), 0);
}

// The settings name an antenna that the instrument does not know. Opening the survey must raise
// one message rather than go by another antenna in silence.
TEST_F(SurveyTest, AntennaThatTheInstrumentDoesNotHaveIsTold)
{
    CCF::AntennaConfigC settings;
    settings.antennaName = L"West";
    settings.activate(true);
    EXPECT_EQ(told(1, [this] { begin(); }).size(), 1U);
}

// A height without its decimal point is refused, however often F1 is pressed. The refused text
// stays in its line for correction, and the measured point goes on waiting.
TEST_F(SurveyTest, NoPointIsStoredWithAnotherHeightThanTheOneEntered)
{
    begin();
    occupy();
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"2000");
    // Twice, because a second press must not pass over what the first one has refused.
    for (int press = 0; press < 2; ++press)
        driver.F(1);
    EXPECT_TRUE(points(L"Point*").empty());
    EXPECT_EQ(driver.Screen().lines[1].value, L"2000");
    EXPECT_EQ(driver.Screen().pageMessage, L"Antenna height must be from -100.000 to 100.000 m.");
    // Typed without ENTER before it: the refused line is still open, and the new text takes the
    // place of the old.
    driver.Type(L"2.000");
    driver.F(1);
    EXPECT_EQ(points(L"Point0001").size(), 1U);
}

TEST_F(SurveyTest, WhoeverComesBackToAJobReadsThatTheAntennaHasAnotherHeight)
{
    // Reads the settings first and changes the height alone. They are what the next survey begins
    // with, while the job keeps the height of its last point.
    const auto set = [](float height) {
        CCF::AntennaConfigC antenna;
        EXPECT_EQ(antenna.get(), CPI::RC_OK);
        antenna.defaultAntennaHeight = height;
        EXPECT_EQ(antenna.activate(true), CPI::RC_OK);
    };
    const auto said = [this] { return driver.Screen().pageMessage; };
    set(2);
    begin();
    EXPECT_EQ(said(), L"Without corrections points are metres off: see Configure, Interfaces.")
        << "the job has no points yet";
    entered().Type(L"MH");
    occupy();
    driver.F(1);
    set(1.5F);
    GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
    OBS::Settle();
    begin();
    EXPECT_EQ(said(), L"Going on with MH.") << "it was changed while the job was in use";
    const BoxesT goesOn = {{L"Go on with MH?", YES}};
    // Behind a restart the height in the settings, 1.5 m, is compared with that of the last point,
    // 2 m. Once the settings say 2 m again, nothing is told.
    switchOffAndOn(goesOn);
    EXPECT_EQ(said(), L"Going on with MH. Antenna height 1.500 m in place of 2.000 m.");
    set(2);
    switchOffAndOn(goesOn);
    EXPECT_EQ(said(), L"Going on with MH.");
}

// The settings opened from a page must show the tab that goes with this page. The two pages are
// visited one after the other to show that the first choice does not stick.
TEST_F(SurveyTest, SettingsOpenedFromTheAutoPointsAreTheirs)
{
    begin();
    const auto tab = [this] { return driver.Screen().tabs[driver.Screen().tab].text; };
    // Goes on until the tab is found, but at most nine times, so that a missing tab ends in a
    // failure and not in an endless loop.
    for (int page = 0; page < 9 && tab() != L"Auto points"; ++page)
        driver.F(6);
    for (const wchar_t* const expected : {L"Auto points", L"Code block"}) {
        driver.F(2, true);
        EXPECT_EQ(tab(), expected);
        driver.F(6, true);
        // Past the map, which has settings of its own
        driver.F(6);
        driver.F(6);
    }
}

// The code was chosen from the list of a job that is then deleted while the survey waits behind
// its first page. Going on with it would mean a code that the new job does not have.
TEST_F(SurveyTest, ChosenCodeGoesWithTheJobThatIsDeleted)
{
    addCode(L"KERB");
    begin();
    driver.F(6);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    driver.Type(L"K");
    driver.F(1);
    EXPECT_EQ(driver.Screen().lines[1].value, L"KERB");
    // Queued for the question that ESC raises on leaving the survey. The second answer below
    // belongs to the question about deleting the job.
    answer(4);
    driver.Key(GUI::KEYCODE_ESC);
    // The survey waits behind the page that begins it, where the user deletes its job.
    driver.Enter();
    answer(4);
    driver.F(4);
    driver.F(1);
    driver.F(1);
    driver.Wait(1000);
    EXPECT_EQ(driver.Screen().lines[1].value, L"<None>");
}

TEST_F(SurveyTest, LineOfAnotherJobIsNotOneToGoOnWith)
{
    // Made without begin so that the model can be prepared before the survey is activated: at
    // activation it has to notice that its line does not exist in this job.
    auto* const survey = new GPM::SurveyControllerGpsC;
    GPM::SurveyModelC& model = *survey->GetModel();
    // Left with a code that leads back to a line, whose job was changed then.
    model.SetLineAreaId(L"Line0001");
    model.SetCodeChangedSinceLastMeas(true);
    auto* const program = new GUI::SingleControllerAppC;
    program->SetController(survey);
    GUI::AppMgntC::SetActiveApp(program);
    driver.Wait(2000);
    EXPECT_TRUE(model.GetLineAreaId().IsEmpty());
}

TEST_F(SurveyTest, WhoHasLookedIntoAnotherJobIsAskedWhetherTheLineGoesOn)
{
    // Lines are remembered for each job. Two jobs get a wall each; whoever returns to either is
    // asked about the line of that job, and the answer given in one must not touch the other.
    ConfigCodingModelC coding;
    coding.SetLinework(CL_On);
    EXPECT_TRUE(coding.SaveData());
    // The code is created anew for each job, since the codes belong to the job that is open.
    const auto beginWall = [this] {
        addCode(L"WALL", {}, CodeC::IUK_LineCode);
        entered().Type(L"WALL");
        occupy();
        driver.F(1);
    };
    // The survey waits behind the page that begins it, where the user chooses its job.
    const auto leaveForJobs = [this] {
        answer(YES);
        driver.Key(GUI::KEYCODE_ESC);
        driver.Enter();
    };
    begin();
    beginWall();
    leaveForJobs();
    // Makes a second job beside the first one, named Other, and passes its pages with F1.
    driver.F(2);
    type(L"Other");
    for (int page = 0; page < 3; ++page)
        driver.F(1);
    driver.Wait(2000);
    beginWall();
    // F5 puts the decision off: the line neither goes on nor is it ended by the answer.
    constexpr int LATER = 5;
    for (const auto& [job, key] : {std::pair(L"Default", YES), {L"Other", LATER}, {L"Default", YES}}) {
        leaveForJobs();
        driver.Type(job);
        driver.F(1);
        expectBoxes({{L"Go on with Line0001 (WALL)? NO ends it.", key}}, [this] { driver.F(1); });
        EXPECT_EQ(MeasJob()->GetJobObject()->GetName(), job);
        StringC told;
        // Runs for the case LATER alone. For the others told stays empty, so the comparison below
        // expects that nothing is found. In that case two points are stored: the first closes the
        // line, and the second is told to have no code.
        for (int point = 0; key == LATER && point < 2; ++point) {
            occupy();
            driver.F(1);
            told = driver.Screen().pageMessage;
            driver.Wait(5000);
        }
        EXPECT_EQ(told.Find(L", without code") > 0, key == LATER) << "the first one has closed the line";
    }
    EXPECT_EQ(entered().GetText(), L"WALL");
    // The manager of the open lines serves the whole process; a wall left open would go on in the
    // next test.
    LinesAreasManagerC::Instance()->CloseAllLines();
}

// The auto points open a line under a code. The line in which the user chooses the linework
// belongs to the survey, and has to follow what happens to that line elsewhere.
TEST_F(SurveyTest, LineworkFollowsALoggedLineThatIsClosed)
{
    ConfigCodingModelC coding;
    coding.SetLinework(CL_On);
    EXPECT_TRUE(coding.SaveData());
    addCode(L"KERB", {}, CodeC::IUK_LineCode);
    auto* const survey = new GPM::SurveyControllerGpsC;
    auto* const program = new GUI::SingleControllerAppC;
    program->SetController(survey);
    GUI::AppMgntC::SetActiveApp(program);
    switchOnCorrections();
    // Leads to the page of the auto points, where a code is chosen and logging is started.
    for (int page = 0; page < 3; ++page)
        driver.F(6);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    driver.Type(L"K");
    driver.F(1);
    driver.F(1);
    driver.Wait(2000);
    // A control of its own on the model of the survey: it shows what a page with this line would
    // show, although the page in front is another one.
    const std::unique_ptr<GUI::ComboLineCtrlC> linework(
        ComboLineFactoryContainerC::Instance()->CreateComboLineCtrl(LINE_LINEWORK, survey->GetModel()));
    survey->GetModel()->GetEnteredCode().Type(L"KERB");
    driver.Wait(100);
    // Survey and auto points now have the same code, so the open line is one to continue.
    EXPECT_EQ(linework->GetComboBoxInputCtrl()->GetSelectedId(), LWF_Continue);
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_CLOSE_LINES_AREAS);
    driver.Wait(100);
    EXPECT_EQ(linework->GetComboBoxInputCtrl()->GetSelectedId(), LWF_None) << "the next point begins a line";
}

// Reopening a line is a choice for the next point that can be taken back by other events. The
// message about it has to appear, to outlast a change of code, and to go when the choice does.
TEST_F(SurveyTest, WhoReopensTheLastLineReadsWhichItIs)
{
    ConfigCodingModelC coding;
    coding.SetLinework(CL_On);
    EXPECT_TRUE(coding.SaveData());
    addCode(L"KERB", {}, CodeC::IUK_LineCode);
    addCode(L"TREE");
    begin();
    driver.F(6);
    driver.Key(GUI::KEYCODE_DOWN);
    // Returns what the page says right after the choice. The short wait lets the message appear.
    const auto choose = [this](const wchar_t* code) {
        driver.Enter();
        driver.Type(code);
        driver.F(1);
        driver.Wait(100);
        return driver.Screen().pageMessage;
    };
    // The second code ends the line of the first, so that there is a last line to reopen.
    for (const wchar_t* const code : {L"KERB", L"TREE"}) {
        choose(code);
        occupy();
        driver.F(1);
        driver.Wait(5000);
    }
    const StringC joins = L"The point stored next joins Line0001 (KERB).";
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    // Typing into the open list looks for the entry with this text, and the return at the end
    // takes it.
    driver.Type(L"Reopen last line\r");
    driver.Wait(100);
    EXPECT_EQ(driver.Screen().pageMessage, joins);
    driver.Key(GUI::KEYCODE_UP);
    EXPECT_EQ(choose(L"KERB"), joins);
    EXPECT_EQ(choose(L"TREE"), joins) << "whatever the code is";
    auto* const open = LinesAreasManagerC::Instance();
    // The same line is opened again, but by the manager and not by the choice of the user. The
    // promise for the next point is therefore void.
    open->OpenLine(GetLastUsedFeature(DMF_Lines));
    driver.Wait(100);
    EXPECT_EQ(driver.Screen().pageMessage, L"") << "as an auto point does: the choice is gone";
    open->CloseAllLines();
    driver.Wait(100);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    driver.Type(L"Reopen last line\r");
    driver.Wait(100);
    // With the lines closed and the choice made again, the point is stored, and the message has to
    // name the line that it joined.
    occupy();
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage.Find(L"Line0001 (KERB) goes on at its end."), 0);
}

// Whether the warning is due depends on what the code would do by itself: go on with the line,
// begin another, or do nothing to it. The steps below pass through these cases with one and the
// same kerb.
TEST_F(SurveyTest, WhoChoosesAnotherCodeThanThatOfTheOpenedLineReadsThatThePointJoinsIt)
{
    const StringC joins = L"The point stored next joins Line0001 (KERB).";
    addCode(L"KERB", {}, CodeC::IUK_LineCode);
    addCode(L"WALL", {}, CodeC::IUK_LineCode);
    addCode(L"TREE");
    addCode(L"POST");
    const auto setLinework = [](ConfigLineworkT linework) {
        ConfigCodingModelC coding;
        coding.SetLinework(linework);
        EXPECT_TRUE(coding.SaveData());
    };
    setLinework(CL_On);
    begin();
    driver.F(6);
    driver.Key(GUI::KEYCODE_DOWN);
    const auto choose = [this](const wchar_t* code) {
        driver.Enter();
        driver.Type(code);
        driver.F(1);
        driver.Wait(100);
        return driver.Screen().pageMessage;
    };
    const auto store = [this] {
        occupy();
        driver.F(1);
        driver.Wait(5000);
        return driver.Screen().pageMessage;
    };
    choose(L"KERB");
    store();
    auto* const open = LinesAreasManagerC::Instance();
    // Kept from here on, so that the same line can be opened again however many others are made.
    const auto kerb = GetLastUsedFeature(DMF_Lines);
    EXPECT_EQ(choose(L"TREE"), L"") << "it closes the kerb";
    store();
    open->OpenLine(kerb);
    EXPECT_EQ(choose(L"KERB"), L"") << "the code fits";
    // WALL is the code of a line, so the point would begin a wall of its own and leave the kerb
    // alone.
    EXPECT_EQ(choose(L"WALL"), L"") << "it begins another line";
    EXPECT_EQ(choose(L"TREE"), joins);
    open->CloseAllLines();
    driver.Wait(100);
    EXPECT_EQ(driver.Screen().pageMessage, L"") << "not any more";
    open->OpenLine(kerb);
    choose(L"KERB");
    // Changes which kind of points the line accepts. While it takes offset points alone, a
    // surveyed point does not join it, and a warning would be wrong.
    const auto take = [&](ODM::DbFeatureC::StoredPointKindT kind) {
        EXPECT_TRUE(TransactionManagerC::Write([&] { kerb->SetStoredPointKind(kind); }));
    };
    take(ODM::DbFeatureC::SPK_Offset1);
    EXPECT_EQ(choose(L"TREE"), L"") << "it takes only offset points";
    take(ODM::DbFeatureC::SPK_All);
    choose(L"KERB");
    EXPECT_EQ(choose(L"TREE"), joins);
    // Storing a point with the other code raises a question, and with YES the point is in the kerb
    // after all.
    answer(4);
    EXPECT_GT(store().Find(L"in Line0001"), 0);
    setLinework(CL_Off);
    EXPECT_EQ(choose(L"POST"), joins) << "without linework no code closes it";
    EXPECT_GT(store().Find(L"in Line0001"), 0);
}

// How far the user has walked between STOP and STORE is told when it can be known. Without
// corrections the positions scatter, so a short way is kept quiet, and a long one is told.
TEST_F(SurveyTest, WhoHasForgottenToStoreReadsHowFarAwayThePointIs)
{
    const auto storeElsewhere = [this](double way) {
        driver.Wait(30'000);
        occupy();
        // Moves after STOP and before STORE. The point keeps the place where it was measured.
        instrument.receiver().moveTo(SIM::Shift(instrument.receiver().place(), way, 0, 0));
        driver.Wait(5000);
        driver.F(1);
        const StringC told = driver.Screen().pageMessage;
        driver.Wait(HANDS_REST);
        return told;
    };
    switchOnCorrections();
    begin();
    // The way of 28 m is compared by its first digit, as the receiver scatters a little.
    EXPECT_EQ(storeElsewhere(28).Find(L"Stored: Point0001, measured 2"), 0);
    instrument.receiver().corrections().link = false;
    driver.Wait(60'000);
    // Two metres are less than the error of a position without corrections. The 70 m of the next
    // case are clearly more.
    EXPECT_EQ(storeElsewhere(2).Find(L"Stored: Point0002, not fixed, "), 0) << "nobody knows";
    const StringC told = storeElsewhere(70);
    EXPECT_EQ(told.Find(L"Stored: Point0003, not fixed, measured "), 0) << told.ToNarrow();
    EXPECT_GT(told.Find(L" m away"), 0) << told.ToNarrow();
}

// The warning belongs to the occupation: it comes when the pole leaves during it, returns behind
// other messages, goes into the text of the stored point, and must not pass over to the next one.
TEST_F(SurveyTest, WhoTakesThePoleAwayBeforeStopIsToldAsLongAsThePointIsMeasured)
{
    const StringC moved = L"The pole moved before STOP: measure that point again.";
    // Each walk begins where the one before has ended, so the ways add up.
    const auto walk = [this](double north) {
        instrument.receiver().moveTo(SIM::Shift(instrument.receiver().place(), north, 0, 0));
        driver.Wait(3000);
    };
    begin();
    driver.F(1);
    driver.Wait(5000);
    // Three metres, which without corrections could be scatter alone.
    walk(3);
    EXPECT_TRUE(driver.Screen().message.IsEmpty()) << "without corrections";
    driver.F(1);
    driver.F(1);

    switchOnCorrections();
    driver.Wait(30'000);
    driver.F(1);
    driver.Wait(60'000);
    // Five centimetres lie within what a hand-held pole moves, so no warning may come.
    walk(0.05);
    EXPECT_TRUE(driver.Screen().message.IsEmpty()) << "no hand holds a pole still";
    walk(3);
    EXPECT_EQ(driver.Screen().message, moved);
    driver.F(6);
    EXPECT_EQ(driver.Screen().message, moved);
    // Another message may cover the warning for its four seconds. Six seconds later the warning
    // has to be back by itself.
    GUI::DesktopC::Instance()->MessageShow(L"News.", 4);
    EXPECT_EQ(driver.Screen().message, L"News.");
    driver.Wait(6000);
    EXPECT_EQ(driver.Screen().message, moved);
    // With another application in front the warning disappears, and it comes back when that one is
    // closed.
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_DATA_MANAGEMENT);
    driver.Wait(2000);
    EXPECT_TRUE(driver.Screen().message.IsEmpty()) << "it is about the survey";
    driver.Key(GUI::KEYCODE_ESC);
    driver.Wait(2000);
    EXPECT_EQ(driver.Screen().message, moved);

    driver.Key(GUI::KEYCODE_ESC);
    EXPECT_EQ(driver.Screen().message, L"Stop the occupation first.");
    driver.F(1);
    // From STOP on, the page has the warning together with the waiting point, so the line for
    // messages need not say it a second time.
    EXPECT_EQ(driver.Screen().pageMessage, L"Point0002 waits to be stored. " + moved);
    EXPECT_NE(driver.Screen().message, moved);
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage.Find(L"Stored: Point0002, pole moved, "), 0)
        << driver.Screen().pageMessage.ToNarrow();
    driver.Wait(HANDS_REST);
    driver.F(1);
    driver.Wait(5000);
    EXPECT_TRUE(driver.Screen().message.IsEmpty()) << "the next point";
    // The pole moves 3 m before STOP and 20 m after it. The point lies somewhere between the first
    // two places, hence 20 to 23 m from here, and both remarks have to fit into the message.
    walk(3);
    driver.F(1);
    walk(20);
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage.Find(L"Stored: Point0003, measured 2"), 0)
        << driver.Screen().pageMessage.ToNarrow();
    EXPECT_NE(driver.Screen().pageMessage.Find(L" m from here, pole moved, "), -1);
}

// The warning comes and goes with two conditions: a point is being measured, and the position is
// not fixed. Each is switched on and off in turn.
TEST_F(SurveyTest, WhoMeasuresWhileCorrectionsAreLostIsToldWhileHeStandsThere)
{
    const StringC ofMetres = L"Not fixed: this point may be metres off.";
    // A minute is enough for the receiver to lose its fix or to find it again after the change.
    const auto connect = [this](bool isCorrected) {
        instrument.receiver().corrections().link = isCorrected;
        driver.Wait(60'000);
    };
    switchOnCorrections();
    begin();
    driver.Wait(30'000);
    driver.F(1);
    driver.Wait(10'000);
    EXPECT_TRUE(driver.Screen().message.IsEmpty());
    driver.F(1);
    driver.F(1);
    driver.Wait(HANDS_REST);

    // The corrections are gone but no point is being measured, so there is nothing to warn of yet.
    connect(false);
    EXPECT_TRUE(driver.Screen().message.IsEmpty()) << "nothing is measured";
    driver.F(1);
    driver.Wait(2000);
    EXPECT_EQ(driver.Screen().message, ofMetres);
    driver.F(1);
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage.Find(L"Stored: Point0002, not fixed, "), 0);
    driver.Wait(HANDS_REST);
    EXPECT_TRUE(driver.Screen().message.IsEmpty());
    driver.F(1);
    driver.Wait(2000);
    // The link is back for just six seconds. The position improves before it is fixed, and this
    // between-state must still count as not fixed.
    instrument.receiver().corrections().link = true;
    driver.Wait(6000);
    EXPECT_EQ(driver.Screen().message, ofMetres) << "better than a metre, but not fixed";
    connect(true);
    EXPECT_TRUE(driver.Screen().message.IsEmpty()) << "the fix has come back";
}

// Digits are pressed during the occupation and while the point waits, although no code has the
// quick code 3. They must end neither in the line of the id nor in that of the height.
TEST_F(SurveyTest, QuickCodeThatComesTooEarlyBecomesNeitherIdNorHeight)
{
    switchOnQuickCoding();
    begin();
    driver.F(1);
    // ENTER usually opens the focused line. Behind a quick code it belongs to the code, so the
    // second 3 must not be typed into the id.
    driver.Type(L"3\r3\r");
    driver.Wait(5000);
    driver.F(1);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Type(L"3");
    driver.F(1);
    EXPECT_EQ(points(L"Point0001").size(), 1U);
    EXPECT_EQ(driver.Screen().lines[1].value, L"0.000");
}

// Whoever types 1.8 without ENTER before it believes that he has entered the height. The point
// would then store itself with the wrong one, so it has to wait until the user has seen the
// message.
TEST_F(SurveyTest, HeightTypedAsAQuickCodeKeepsThePointWithAMessageThatStays)
{
    switchOnQuickCoding();
    storeByItself();
    begin();
    driver.F(1);
    driver.Type(L"1.8\r");
    answer(1);
    // Long enough for a point to store itself under these settings, which it must not do here.
    driver.Wait(10'000);
    EXPECT_EQ(firstKey(), L"STORE");
    driver.F(1);
    EXPECT_EQ(points(L"Point0001").size(), 1U);
}

// There are two ways out of the question for a required value. With ESC the user refuses, and the
// point is given up. When the box is closed from outside, nobody has decided, and the point goes
// on waiting.
TEST_F(SurveyTest, PointWhoseRequiredValuesAreRefusedIsMeasuredAnew)
{
    switchOnQuickCoding();
    addTree();
    addCode(L"POLE", L"2");
    switchOnCorrections();
    begin();
    // The quick code begins the occupation by itself; the first F1 stops it and the second stores.
    const auto measure = [this](const StringC& code) {
        driver.Type(code);
        driver.Wait(5000);
        driver.F(1);
        driver.Wait(1000);
        driver.F(1);
    };
    // ESC answers the question for the girth, which TREE requires.
    driver.AtModal([this] { driver.Key(GUI::KEYCODE_ESC); });
    measure(L"1");
    EXPECT_EQ(firstKey(), L"OCCUPY");
    EXPECT_EQ(driver.Screen().pageMessage, L"The point is not stored. Measure it again.");
    measure(L"2");
    // One point in all: the POLE is stored, and of the refused tree nothing is left.
    EXPECT_EQ(points(L"Point*").size(), 1U);
    // As when the card is pulled: nobody has refused anything.
    driver.AtModal([] { GUI::ForceModalDialogClose(); });
    measure(L"1");
    EXPECT_EQ(firstKey(), L"STORE");
    EXPECT_EQ(driver.Screen().pageMessage, L"Point0002 is measured and waits to be stored.");
}

// With raw data logged, a point is worth more than its live position. Refusing the required value
// therefore leads to another question, whether to give the point up.
TEST_F(SurveyTest, WhetherAPointWithRawDataIsGivenUpTheUserDecides)
{
    switchOnQuickCoding();
    addTree();
    switchOnCorrections();
    CCF::RawDataLogConfigC settings;
    settings.get();
    settings.loggingMode = 1;
    settings.activate(true);
    begin();
    driver.Type(L"1");
    driver.Wait(20'000);
    driver.F(1);
    for (const bool drops : {false, true}) {
        // Two boxes, one above the other: the outer handler answers the one for the girth with
        // ESC. It first queues the inner handler, as ESC raises the second box.
        driver.AtModal([&] {
            driver.AtModal([&] { drops ? driver.F(6) : driver.Key(GUI::KEYCODE_ESC); });
            driver.Key(GUI::KEYCODE_ESC);
        });
        driver.F(1);
        EXPECT_EQ(firstKey(), drops ? L"OCCUPY" : L"STORE");
        driver.Type(L"1");
        // A quick code shows what state is left. When the point was dropped it begins a new one;
        // while the point waits it does nothing.
        EXPECT_EQ(firstKey(), drops ? L"STOP" : L"STORE") << "it is not for the point that waits";
    }
}

TEST_F(SurveyTest, GroundIsAsHighWhereverTheAntennaHeightWasEntered)
{
    switchOnCorrections();
    constexpr double CENTIMETRES = 0.08;
    // The antenna stands 2.36 m above the ground: 2.00 m are entered, and 0.36 m come from the
    // chosen antenna itself.
    const double ground = instrument.receiver().place().height - 2.36;
    for (const bool isTyped : {false, true}) {
        CCF::AntennaConfigC antenna;
        antenna.antennaName = L"Halo Tripod";
        // In the first round the height is in the settings, in the second it is typed while the
        // point waits. Both ways must give the same ground.
        antenna.defaultAntennaHeight = isTyped ? 0.0F : 2.0F;
        antenna.activate(true);
        begin();
        occupy();
        if (isTyped) {
            driver.Key(GUI::KEYCODE_DOWN);
            type(L"2.000");
        }
        driver.F(1);
        const auto stored = points(isTyped ? L"Point0002" : L"Point0001");
        ASSERT_EQ(stored.size(), 1U);
        EXPECT_NEAR(stored[0]->GetPosition().GetOrd3(), ground, CENTIMETRES) << isTyped;
        GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
        OBS::Settle();
    }
}

// Three measurements of one point. The first two agree and form a mean; the third is 3 m higher
// and is left out, and the page with the measurements comes up for a decision.
TEST_F(SurveyTest, SecondMeasurementOfAPointIsAveraged)
{
    switchOnCorrections();
    begin();
    occupy();
    driver.F(1);
    occupy();
    // F2 takes the id of the nearest point, so the second measurement goes to Point0001 and no
    // Point0002 arises.
    driver.F(2);
    driver.F(1);
    EXPECT_EQ(points(L"Point0001").size(), 3U) << "two measurements and their mean";
    EXPECT_TRUE(points(L"Point0002").empty());

    // A third one lies elsewhere.
    SIM::PlaceT place = instrument.receiver().place();
    place.height += 3;
    instrument.receiver().moveTo(place);
    driver.Wait(2000);
    occupy();
    driver.F(2);
    driver.F(1);
    driver.Wait(500);
    // One more than before: the third measurement is stored, while the mean stays a single point.
    EXPECT_EQ(points(L"Point0001").size(), 4U);
    EXPECT_TRUE(driver.Screen().list) << "the measurements are shown";
    EXPECT_TRUE(LockDeleteLastPointFncExecuteC::IsLocked());
    // Whoever types has gone on to the next point.
    driver.Key(GUI::KEYCODE_DOWN);
    // Typing belongs to the next point. It closes the list of measurements, and with it the lock
    // that kept the last point from being deleted.
    type(L"1.8");
    driver.Key(GUI::KEYCODE_UP);
    driver.Type(L"P9");
    EXPECT_FALSE(driver.Screen().list);
    EXPECT_FALSE(LockDeleteLastPointFncExecuteC::IsLocked())
        << "who sees there that it is wrong may delete it";
    occupy();
    driver.F(1);
    ASSERT_EQ(points(L"P9").size(), 1U);
}

// The page of the measurements has STORE on its first key as well. After the doubtful measurement
// is deleted there, this key must merely leave the page and not begin another point.
TEST_F(SurveyTest, StoreBehindADeletedMeasurementOccupiesNothing)
{
    switchOnCorrections();
    begin();
    occupy();
    driver.F(1);
    instrument.receiver().moveTo(SIM::Shift(instrument.receiver().place(), 0, 0, 3));
    driver.Wait(2000);
    type(L"Point0001");
    occupy();
    driver.F(1);
    driver.Wait(2000);
    // The answer is for the question that F4 raises before it deletes.
    answer(4);
    driver.F(4);
    driver.Wait(2000);
    ASSERT_TRUE(driver.Screen().list);
    EXPECT_EQ(firstKey(), L"STORE");
    driver.F(1);
    driver.Wait(2000);
    EXPECT_EQ(firstKey(), L"OCCUPY");
    EXPECT_EQ(points(L"Point0001").size(), 1U);
}

// The user asks for a new solution although there is one. STORE may not be offered until the
// receiver has found it, five seconds are too short for this, and the point that comes of it must
// be fixed.
TEST_F(SurveyTest, PoleHeldStillMakesTheReceiverSolveItsAmbiguitiesAnew)
{
    switchOnCorrections();
    begin();
    driver.F(4, true);
    driver.Key(GUI::KEYCODE_DOWN);
    // The solution is fixed, but the user doubts it.
    constexpr int YES = 4;
    answer(YES);
    driver.F(1);
    driver.Wait(5000);
    EXPECT_EQ(firstKey(), L"STOP") << "it has to be found first";
    driver.Wait(15'000);
    EXPECT_EQ(firstKey(), L"STORE");
    driver.F(1);
    const auto stored = points(L"Point0001");
    ASSERT_EQ(stored.size(), 1U);
    EXPECT_EQ(stored[0]->GetPosition().GetCoordinateSubClass(), PositionC::SUBCLASS_GNSS_FIXED);
    occupy();
    driver.F(1);
    EXPECT_EQ(points(L"Point0002").size(), 1U);
}

// The id of the known point is shown while the receiver initialises on it. When this fails, the id
// has to give way to the next free one; the measurement that follows would otherwise be taken for
// the known point.
TEST_F(SurveyTest, FailedInitialisationDoesNotLeaveTheIdOfItsKnownPoint)
{
    constexpr int YES = 4;
    constexpr unsigned long NOT_SOLVED = 1655, BROKEN_OFF = 1714;
    constexpr struct {
        unsigned long message;
        // The second case builds on the first: its known point is the Point0001 that the first one
        // has stored, so the next free id is Point0002.
        const wchar_t *known, *next;
    } CASES[] = {{NOT_SOLVED, L"Base", L"Point0001"}, {BROKEN_OFF, L"Point0001", L"Point0002"}};
    switchOnCorrections();
    begin();
    for (const auto& [message, known, next] : CASES) {
        driver.F(4, true);
        answer(YES);
        // The third entry of the menu leads to the known points.
        driver.Type("3");
        driver.F(1);
        EXPECT_EQ(driver.Screen().lines[0].value, known);
        // Otherwise the antenna is elsewhere.
        if (message == BROKEN_OFF)
            instrument.receiver().reset();
        EXPECT_EQ(told(1, [] {}), MessagesT{message});
        driver.Wait(40'000);
        occupy();
        driver.F(1);
        // Still one, so nothing was added under the id of the known point.
        EXPECT_EQ(points(known).size(), 1U);
        EXPECT_EQ(points(next).size(), 1U);
    }
}

// The initialisation succeeds here, but the user gives the point up. Its id must not stay for the
// next measurement, which would be averaged into the known point.
TEST_F(SurveyTest, KnownPointThatIsNotStoredAgainDoesNotLeaveItsId)
{
    constexpr int YES = 4;
    switchOnCorrections();
    begin();
    occupy();
    driver.F(1);
    driver.F(4, true);
    answer(YES);
    driver.Type("3");
    driver.F(1);
    EXPECT_EQ(driver.Screen().lines[0].value, L"Point0001");
    driver.Wait(20'000);
    EXPECT_EQ(firstKey(), L"STORE");
    // F6 declines to keep the waiting point when ESC asks about it.
    driver.AtModal([&] { driver.F(6); });
    driver.Key(GUI::KEYCODE_ESC);
    occupy();
    driver.F(1);
    EXPECT_EQ(points(L"Point0002").size(), 1U);
}

TEST_F(SurveyTest, WhoFindsNoKnownPointIsNotToldOfItsPosition)
{
    // The corrections are set up, but no station has come into the job yet.
    instrument.receiver().corrections().stations.clear();
    switchOnCorrections();
    begin();
    // With no station in the job there is no known point, so the list that opens is empty. F1 in
    // it has nothing to take, and must lead back to the menu without saying anything about a
    // position.
    driver.F(4, true);
    driver.Type("3");
    ASSERT_TRUE(driver.Screen().list);
    driver.F(1);
    EXPECT_FALSE(driver.Screen().list) << "the menu is shown again, and no message";
}

// The name of the reference station has not arrived yet. The user may wait for it or leave without
// it.
TEST_F(SurveyTest, WhoLeavesMayWaitForTheNameOfTheReferenceStation)
{
    instrument.receiver().corrections().stations.front().name.clear();
    switchOnCorrections();
    begin();
    for (const int leaves : {NO, YES}) {
        unsigned long number = 0;
        // Two boxes come, in this order: whether to leave at all, and then that the reference is
        // incomplete. Only the answer to the second one differs between the rounds.
        answer(YES);
        answer(leaves, &number);
        driver.F(6, true);
        EXPECT_EQ(number, MSG_REFERENCE_INCOMPLETE);
        EXPECT_EQ(firstKey() == L"OCCUPY", leaves == NO);
    }
}

// The third measurement goes to the id Point0001, and the id that follows in the row exists
// already. The message has to say so, beside which measurement was left out.
TEST_F(SurveyTest, AfterAMeanOutsideTheLimitsTheNextIdIsSaidToExist)
{
    switchOnCorrections();
    begin();
    for (int point = 0; point < 2; ++point) {
        occupy();
        driver.F(1);
    }
    SIM::PlaceT place = instrument.receiver().place();
    place.height += 3;
    instrument.receiver().moveTo(place);
    driver.Wait(2000);
    type(L"Point0001");
    occupy();
    driver.F(1);
    driver.Wait(5000);
    ASSERT_TRUE(driver.Screen().list) << "the measurements are shown";
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage,
              L"Left out: last measurement of Point0001. Next: Point0002 or new id");
}

// Before the measurement the page can only guess that the row V1, V2, V3 is being measured again.
// With the position known at STOP, the guess is dropped if V2 lies elsewhere, and a new id is
// shown before anything is stored.
TEST_F(SurveyTest, PageShowsTheIdThatThePointWillGet)
{
    switchOnCorrections();
    begin();
    for (const wchar_t* const id : {L"V1", L"V2", L"V3", L"V1"}) {
        type(id);
        occupy();
        driver.F(1);
    }
    // V2 was measured where the receiver stood before, so it is now 2.2 m away.
    instrument.receiver().moveTo(SIM::Shift(instrument.receiver().place(), 2.2, 0, 0));
    driver.Wait(2000);
    EXPECT_EQ(driver.Screen().lines[0].value, L"V2") << "the whole row may be measured again";
    occupy();
    EXPECT_EQ(driver.Screen().lines[0].value, L"V4");
    EXPECT_EQ(driver.Screen().message.Find(L"V2 is 2 m"), 0);
    type(L"V2");
    driver.F(1);
    EXPECT_TRUE(points(L"V4").empty()) << "the user knows better";
}

/** A place from a map is some metres off. */
TEST_F(SurveyTest, NearTakesBackTheIdThatThePageHasGivenUpAndTheRowGoesOn)
{
    // The row P1 to P3 is known from a map. The position decides which id the page proposes, NEAR
    // overrules it, and a failed attempt to store must not lose that choice.
    switchOnCorrections();
    begin();
    const SIM::PlaceT start = instrument.receiver().place();
    // Each place is counted from the start, so the order of the measurements does not add up.
    const auto measure = [&](double north) {
        instrument.receiver().moveTo(SIM::Shift(start, north, 0, 0));
        driver.Wait(2000);
        occupy();
    };
    measure(0);
    driver.F(1);
    constexpr double EARTH_RADIUS = 6378137;
    const PositionC first = points(L"Point0001").at(0)->GetPosition();
    for (const auto& [id, north] : {std::pair(L"P1", 0), {L"P2", 10}, {L"P3", 20}}) {
        PositionC peg = first;
        // Latitudes are in radians: 10 m to the north are 10 / 6378137, about 0.0000016.
        peg.SetCoords({peg.GetOrd1() + north / EARTH_RADIUS, peg.GetOrd2(), peg.GetOrd3()});
        addKnownPoint(id, peg);
    }
    type(L"P1");
    measure(0);
    driver.F(1);
    // Two metres from P2 are too much to take its id silently, so P4 is proposed and NEAR is named
    // as the other choice.
    measure(12);
    EXPECT_EQ(driver.Screen().pageMessage, L"P4 waits to be stored. NEAR takes P2.");
    driver.F(2);
    // A full card makes storing fail. The point goes on waiting with the id that NEAR has given
    // it.
    instrument.memory().setSpace(BSS::HAL::MEM_CARD, 0);
    EXPECT_FALSE(told(2, [this] { driver.F(1); }).empty());
    instrument.memory().setSpace(BSS::HAL::MEM_CARD, 400 << 20);
    EXPECT_EQ(driver.Screen().keys[10].text, L"RUN") << "the other id comes back until the point is stored";
    driver.F(1);
    // After P2 the row goes on with P3, which lies exactly here. Each of the two then has its
    // listed place and one measurement.
    measure(20);
    driver.F(1);
    EXPECT_EQ(points(L"P2").size(), 2U);
    EXPECT_EQ(points(L"P3").size(), 2U);
    EXPECT_TRUE(points(L"P4").empty());
}

// A new point beside an old one is usual and needs no remark. It is different when the user seems
// to have meant the known point. The list of measurements below feels for this border.
TEST_F(SurveyTest, WhoMissesAKnownPointRightBehindAnotherReadsItsId)
{
    switchOnCorrections();
    begin();
    const SIM::PlaceT start = instrument.receiver().place();
    std::pair<StringC, StringC> told;
    // Returns whether the message behind the point says that another one is near. Both texts, at
    // STOP and after storing, are kept in told for closer checks.
    const auto measure = [&](double north, bool isNear) {
        instrument.receiver().moveTo(SIM::Shift(start, north, 0, 0));
        driver.Wait(2000);
        if (isNear)
            driver.F(2);
        occupy();
        told.first = driver.Screen().pageMessage;
        driver.F(1);
        told.second = driver.Screen().pageMessage;
        return told.second.Find(L"away") > 0;
    };
    type(L"T101");
    // Measures the row T101 to T104, 10 m apart.
    for (const double tree : {0, 10, 20, 30})
        EXPECT_FALSE(measure(tree, false)) << tree;
    // Without a quality the place of T102 looks like one from a map, which may be some metres off.
    EXPECT_TRUE(TransactionManagerC::Write([] {
        const auto fromMap = points(L"T102").at(0);
        PositionC place = fromMap->GetPosition();
        place.SetQuality({});
        fromMap->SetPosition(place);
    }));
    EXPECT_FALSE(measure(0, true));
    // The row stands behind T101 again, and T102 is 2 m away: near enough for a place from a map.
    EXPECT_TRUE(measure(12, false));
    EXPECT_EQ(told.first.Find(L"T105 waits to be stored. T102 is "), 0) << told.first.ToNarrow();
    EXPECT_GT(told.first.Find(L" away. NEAR takes T102."), 0) << told.first.ToNarrow();
    EXPECT_EQ(told.second.Find(L"Stored: T105"), 0) << told.second.ToNarrow();
    EXPECT_GT(told.second.Find(L". T102 is "), 0) << told.second.ToNarrow();
    EXPECT_FALSE(measure(8, false)) << "new points lie beside others all the time";
    EXPECT_FALSE(measure(0, true));
    // Also 2 m from its neighbour, but that one was measured and its place can be relied on.
    EXPECT_FALSE(measure(22, false)) << "T103 was measured, and lies elsewhere";
    EXPECT_FALSE(measure(0, true));
    // Half a metre from the measured T104 is told, since here the user may well have aimed at it.
    EXPECT_TRUE(measure(30.5, false));
    EXPECT_FALSE(measure(50, false));
    EXPECT_FALSE(measure(50, true));
    EXPECT_FALSE(measure(30, false)) << "a new point was measured twice";
    constexpr double EARTH_RADIUS = 6378137;
    // Control points at 70 and 80 m. Two metres away nothing is said, half a metre away the
    // program asks whether it is P1.
    for (const auto& [id, north] : {std::pair(L"P1", 70), {L"P2", 80}}) {
        PositionC peg = points(L"T101").at(0)->GetPosition();
        peg.SetCoords({peg.GetOrd1() + north / EARTH_RADIUS, peg.GetOrd2(), peg.GetOrd3()});
        addKnownPoint(id, peg);
    }
    EXPECT_FALSE(measure(72, false));
    EXPECT_TRUE(measure(70.5, false)) << "nobody means to have a control point twice";
    EXPECT_GT(told.second.Find(L" m away. Is it P1?"), 0) << told.second.ToNarrow();
}

/** The question costs nobody a key: only F4 does something else while it stands there. */
TEST_F(SurveyTest, TheRowOfAnOldListGoesOnAndLiesWhereItIsMeasured)
{
    // The list has estimated places that are off by half a metre to four metres. A row that is
    // followed takes over the listed ids; a point out of turn gets a new one, and the user is
    // asked.
    switchOnCorrections();
    storeByItself();
    begin();
    const SIM::PlaceT start = instrument.receiver().place();
    const auto measure = [&](double north) {
        instrument.receiver().moveTo(SIM::Shift(start, north, 0, 0));
        driver.Wait(2000);
        driver.F(1);
        const size_t before = points(L"*").size();
        // Ends as soon as the number of points grows, so that the message is read before it
        // changes. The limit of 100 times 200 ms is 20 seconds.
        for (int tick = 0; points(L"*").size() == before && tick < 100; ++tick)
            driver.Wait(200);
        return driver.Screen().pageMessage;
    };
    measure(0);
    constexpr double EARTH_RADIUS = 6378137;
    const PositionC first = points(L"Point0001").at(0)->GetPosition();
    // Compared with the places measured below, K1 is 0.5 m off, K2 is 4 m off and K4 half a metre.
    for (const auto& [id, north] : {std::pair(L"K1", 10.5), {L"K2", 24.0}, {L"K3", 31.0}, {L"K4", 48.0}}) {
        PositionC place({first.GetCRS()}, {first.GetOrd1() + north / EARTH_RADIUS, first.GetOrd2(), 300});
        addKnownPoint(id, place);
        // A second step because addKnownPoint makes a control point of whatever it gets.
        EXPECT_TRUE(TransactionManagerC::Write([&, id = id] {
            place.SetCoordinateClass(PositionC::CLASS_ESTIMATED);
            points(id).at(0)->SetPosition(place);
        }));
    }
    type(L"K1");
    EXPECT_EQ(measure(10), L"Stored: K1, antenna height 0. Next: K2 or new id");
    // K2 is listed at 24 and measured at 20: in an estimated list, and in the expected order, 4 m
    // are still accepted.
    EXPECT_EQ(measure(20), L"Stored: K2, antenna height 0. Next: K3 or new id");
    // He has passed K3 by.
    EXPECT_GT(measure(48.5).Find(L"Is it K4?"), 0);
    // F4 is YES: the point stored as K5 gets the id of the missed one afterwards.
    driver.F(4);
    EXPECT_EQ(driver.Screen().pageMessage, L"K5 is K4 now.");
    for (const wchar_t* const id : {L"K1", L"K2", L"K4"})
        EXPECT_EQ(DBCommonFunctionsC::GetMain(id, MeasJob())->GetCoordinateClass(), PositionC::CLASS_MEASURED)
            << id;
    type(L"X1");
    measure(100);
    // K3 is listed at 31, so these points lie 3.5 and 2.5 m from it.
    for (const double north : {34.5, 28.5})
        EXPECT_GT(measure(north).Find(L"Is it K3?"), 0) << "also behind a new point, and again";
    type(L"K3");
    StringC question;
    driver.AtModal([&] {
        question = driver.Screen().box->text;
        driver.F(6);
    });
    // At 60 the point is 29 m from the listed K3, which no estimate explains. The program asks,
    // even though the id was typed on purpose.
    instrument.receiver().moveTo(SIM::Shift(start, 60, 0, 0));
    driver.Wait(2000);
    driver.F(1);
    driver.Wait(20'000);
    EXPECT_EQ(question.Find(L"K3 exists, 2"), 0) << "no map is so wrong";
    EXPECT_EQ(points(L"K3").size(), 1U);
    // The same point, now with YES. It is stored, and the message tells the 29 m.
    driver.AtModal([this] { driver.F(4); });
    driver.F(1);
    EXPECT_GT(driver.Screen().pageMessage.Find(L"It hides an earlier point: Δ position 29"), 0);
}

TEST_F(SurveyTest, YesGivesThePointTheIdOfTheMissedOneAndTheRowGoesOn)
{
    // The code has a value that is not required, so no box interrupts the points that store
    // themselves.
    addTree(false);
    switchOnCorrections();
    storeByItself();
    begin();
    const SIM::PlaceT start = instrument.receiver().place();
    const auto measure = [&](double north) {
        instrument.receiver().moveTo(SIM::Shift(start, north, 0, 0));
        driver.Wait(2000);
        driver.F(1);
        const size_t before = points(L"*").size();
        // Stops at the first new point, or after 20 seconds.
        for (int tick = 0; points(L"*").size() == before && tick < 100; ++tick)
            driver.Wait(200);
        return driver.Screen().pageMessage;
    };
    const auto answer = [&] { return driver.Screen().keys[KEY_F4].text; };
    const auto firstId = [&] { return driver.Screen().lines[0].value; };
    measure(0);
    constexpr double EARTH_RADIUS = 6378137;
    const PositionC first = points(L"Point0001").at(0)->GetPosition();
    // Pegs of a list, 10 m apart, at places that are known exactly.
    for (const auto& [id, north] :
         {std::pair(L"P1", 0), {L"P2", 10}, {L"P3", 20}, {L"P4", 30}, {L"P5", 40}}) {
        PositionC peg = first;
        peg.SetCoords({peg.GetOrd1() + north / EARTH_RADIUS, peg.GetOrd2(), peg.GetOrd3()});
        addKnownPoint(id, peg);
    }
    type(L"P1");
    measure(0);
    EXPECT_TRUE(answer().IsEmpty());

    // P2 is 1.5 m away. The point is stored at once under a new id, and the question may be
    // ignored: the next id is already shown.
    EXPECT_EQ(measure(11.5), L"Stored: P6, antenna height 0. Is it P2?");
    EXPECT_EQ(points(L"P6").size(), 1U);
    EXPECT_EQ(firstId(), L"P7");

    EXPECT_GT(measure(20.5).Find(L" m away. Is it P3?"), 0);
    EXPECT_EQ(answer(), L"YES");
    // Any move to another line ends the question. F4 then has its usual meaning, and the point
    // keeps its id P7.
    driver.Key(GUI::KEYCODE_DOWN);
    EXPECT_TRUE(answer().IsEmpty());
    driver.F(4);
    EXPECT_EQ(points(L"P7").size(), 1U);
    driver.Key(GUI::KEYCODE_UP);

    const auto tree = DBCommonFunctionsC::GetCode(L"TREE", CodeC::IUK_PointCode, false, MeasJob(), false);
    // Gives P4 the code TREE before it is measured, without a value for the girth.
    EXPECT_TRUE(TransactionManagerC::Write([&] {
        tree->CreateCodeInstance()->SetOwner(points(L"P4").at(0)->GetAbstractPoint(),
                                             ODM::DbCodeInstanceC::COT_AbstractPoint);
    }));
    entered().Select(tree);
    // The value is entered for the point that is stored as P8. With YES it has to come along to
    // P4, where none was stored before.
    entered().SetValue({ODM::DbVariantC::VT_WString, StringC(L"333")}, 0);
    EXPECT_GT(measure(30.5).Find(L" m away. Is it P4?"), 0);
    driver.F(4);
    EXPECT_EQ(AttributeText(StoredValues(*CodeOf(points(L"P4").at(0))).at(0)), L"333");
    EXPECT_EQ(driver.Screen().pageMessage.Find(L"P8 is P4 now."), 0);
    EXPECT_EQ(points(L"P4").size(), 2U);
    // No point stays behind under the id given up.
    EXPECT_TRUE(points(L"P8").empty());
    EXPECT_EQ(firstId(), L"P5") << "the row goes on";

    entered().Type({});
    // Whoever has looked only at what he has measured is asked, too.
    EXPECT_TRUE(TransactionManagerC::Write([] {
        DMPointFilterAccessorC stored(FilterAccessorC::CreateFilterSettings(MeasJob()));
        stored.SetPointFilter(FilterChoicesC::PF_CoordinateClass);
        stored.SetCoordinateClass(32);
    }));
    const StringC last = measure(41.5);
    EXPECT_EQ(last, L"Stored: P8, antenna height 0. Is it P5?");
    // The first F1 behind a point that has stored itself repeats the message and starts nothing,
    // so the question can still be answered.
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage, last + L" Press OCCUPY again for the next.");
    // Its place cannot be compared: the next point gets this id wherever it lies.
    addKnownPoint(L"P6");
    driver.F(4);
    EXPECT_EQ(points(L"P5").size(), 2U);
    // P5 was followed by P6, which exists but cannot be compared, so the user has to hear that the
    // next id is taken.
    EXPECT_GT(driver.Screen().pageMessage.Find(L"Next exists: P6"), 0);

    // The id of another known point was typed.
    type(L"P3");
    EXPECT_EQ(measure(10), L"Stored: P3, antenna height 0. Is it P2?");
    // The wrong id had been typed. YES moves the measurement to P2, and P3 has its listed place
    // alone again.
    driver.F(4);
    EXPECT_EQ(points(L"P2").size(), 2U);
    EXPECT_EQ(points(L"P3").size(), 1U);

    // Inspected again, it lies where it was measured.
    for (const auto& [id, north, isAsked] : {std::tuple(L"New1", 29.1, false), {L"New2", 30.5, true}}) {
        type(id);
        EXPECT_EQ(measure(north).Find(L"Is it P4?") > 0, isAsked) << id;
    }
    driver.F(4);
    // The listed place, two measurements and their mean.
    EXPECT_EQ(points(L"P4").size(), 4U) << "with the mean";
    type(L"Far1");
    // Two points far away end the row, and P5 is recognised all the same by where it was measured.
    measure(200);
    measure(210);
    EXPECT_GT(measure(41.5).Find(L"Is it P5?"), 0) << "behind new points, and far from the listed place";

    // As when it is measured under its id, it keeps its code, unless another one was chosen for it.
    addCode(L"PEG");
    const auto peg = DBCommonFunctionsC::GetCode(L"PEG", CodeC::IUK_PointCode, false, MeasJob(), false);
    // Both points have the code PEG. In the first round TREE is left over from a point measured in
    // between, so the old code stays; in the second it was chosen for this very point and replaces
    // PEG.
    for (const auto& [id, north, isChosen] : {std::tuple(L"Peg1", 50, false), {L"Peg2", 60, true}}) {
        PositionC place = first;
        place.SetCoords({place.GetOrd1() + north / EARTH_RADIUS, place.GetOrd2(), place.GetOrd3()});
        addKnownPoint(id, place);
        EXPECT_TRUE(TransactionManagerC::Write([&, id = id] {
            peg->CreateCodeInstance()->SetOwner(points(id).at(0)->GetAbstractPoint(),
                                                ODM::DbCodeInstanceC::COT_AbstractPoint);
        }));
        entered().Type({});
        entered().Select(tree);
        if (!isChosen)
            measure(200);
        type(StringC(L"New") + id);
        EXPECT_GT(measure(north + 0.5).Find(StringC(L"Is it ") + id), 0);
        // The question which of the two codes is to count. F1 accepts what the box proposes.
        driver.AtModal([this] { driver.F(1); });
        driver.F(4);
        EXPECT_EQ(points(id).size(), 2U);
        EXPECT_EQ(CodeOf(points(id).at(0))->GetDescriptor(), isChosen ? tree : peg);
    }

    // An old plan may have two points mixed up.
    instrument.receiver().moveTo(SIM::Shift(start, 40, 0, 0));
    driver.Wait(2000);
    // NEAR finds P5 at its listed place of 40, but it was measured at 41.5. The message tells this
    // contradiction.
    driver.F(2);
    EXPECT_GT(driver.Screen().message.Find(L"It was measured"), 0) << driver.Screen().message.ToNarrow();
}

// A line that goes on where a new one was meant shows itself by one leap that is far longer than
// its other sides.
TEST_F(SurveyTest, WhoJoinsTheNextDitchToTheLastOneReadsHowFarTheLineJumps)
{
    switchOnCorrections();
    begin();
    const SIM::PlaceT start = instrument.receiver().place();
    // Measures a line through these places and collects what the messages say behind its name. An
    // empty result means that no leap was told.
    const auto jumps = [&](std::initializer_list<double> corners) {
        CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_NEW_LINE_QUICK);
        driver.Wait(5000);
        StringC all;
        for (const double north : corners) {
            instrument.receiver().moveTo(SIM::Shift(start, north, 0, 0));
            driver.Wait(2000);
            occupy();
            driver.F(1);
            const StringC told = driver.Screen().pageMessage;
            // The rest begins behind the name. Any name of four digits has the same length, so the
            // text for Line0001 serves for the second line, too.
            const int line = told.Find(L", in Line");
            all += line < 0 ? L"" : told.Mid(line + StringC(L", in Line0001").GetLength());
        }
        return all;
    };
    // The sides are 14, 16, 84 and 16 m: one stands out.
    EXPECT_EQ(jumps({0, 14, 30, 114, 130}), L", 84 m on");
    // Sides of 50, 54, 46 and 60 m are long but alike, so none is remarkable.
    EXPECT_EQ(jumps({0, 50, 104, 150, 210}), L"") << "posts of a fence";
}

// The listed points have no place that could be compared. When the row proposes the id of one, the
// program cannot tell whether it is meant and gives a hint; a typed id needs none.
TEST_F(SurveyTest, ANewPointIsSaidToGetTheIdOfAListedOneThatNobodyCanCompare)
{
    switchOnCorrections();
    for (const wchar_t* const id : {L"G1", L"G2", L"G3"})
        addKnownPoint(id);
    begin();
    const auto waiting = [this] {
        occupy();
        const StringC told = driver.Screen().pageMessage;
        driver.F(1);
        driver.Wait(2000);
        return told;
    };
    type(L"G1");
    EXPECT_EQ(waiting(), L"G1 waits to be stored.");
    EXPECT_EQ(waiting(), L"G2 waits to be stored. New point? Type a new id.");
    type(L"G3");
    EXPECT_EQ(waiting(), L"G3 waits to be stored.") << "who types it means it";
    // G4 is not in the list, so it is a new point anyway.
    EXPECT_EQ(waiting(), L"G4 waits to be stored.");
}

// Two messages compete when the survey opens: that the row would go on with G2, and that Tree is
// measured but not stored. The second one concerns data that could be lost.
TEST_F(SurveyTest, BehindAPowerCutAWaitingPointMattersMoreThanTheNextOneOfTheList)
{
    switchOnCorrections();
    for (const wchar_t* const id : {L"G1", L"G2"})
        addKnownPoint(id);
    begin();
    type(L"G1");
    occupy();
    driver.F(1);
    type(L"Tree");
    occupy();
    GUI::DesktopTaskC().stop(BSS::TSK::STOP_NORMAL);
    begin();
    EXPECT_EQ(driver.Screen().pageMessage, L"Tree is measured and waits to be stored.");
}

// The id is typed but not ended with ENTER when the power goes. The open entry has to be taken
// over as it stands, or the waiting point would come back under the old id.
TEST_F(SurveyTest, SwitchingOffEndsTheEntryForAPointThatWaits)
{
    switchOnCorrections();
    begin();
    occupy();
    driver.Type(L"Oak");
    GUI::DesktopTaskC().stop(BSS::TSK::STOP_NORMAL);
    begin();
    EXPECT_EQ(driver.Screen().lines[0].value, L"Oak");
    EXPECT_EQ(driver.Screen().pageMessage, L"Oak is measured and waits to be stored.");
}

// In a job that forms no means, a second P2 would hide the first. Behind P1 measured again the row
// must therefore pass on to a free id.
TEST_F(SurveyTest, WithoutMeansNewPointsFollowOneThatWasMeasuredAgain)
{
    switchOnCorrections();
    begin();
    JobHelperC job;
    ODM::DbDatabaseC* const database = job.Open(JobHelperC::JUT_MeasJob);
    EXPECT_TRUE(TransactionManagerC::Write(
        [&] { database->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_None); }));
    for (const wchar_t* const id : {L"P1", L"P2", L"P1"}) {
        type(id);
        occupy();
        driver.F(1);
    }
    EXPECT_EQ(driver.Screen().pageMessage.Find(L"exists"), -1) << "the new place would hide it";
}

// Replacing a point may move a corner of a line. The question has to say so before the user
// decides, and a second one asks whether the open line runs back.
TEST_F(SurveyTest, WhoReplacesAPointHearsWhichLineFollowsIt)
{
    switchOnCorrections();
    begin();
    JobHelperC job;
    ODM::DbDatabaseC* const database = job.Open(JobHelperC::JUT_MeasJob);
    EXPECT_TRUE(TransactionManagerC::Write(
        [&] { database->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_None); }));
    std::vector<std::wstring> asked;
    // The receiver goes 20 m further north each time, so each id used twice lies elsewhere the
    // second time. The number of questions says how many answers to queue; the first question is
    // returned.
    const auto measure = [&](const StringC& id, int questions = 0) {
        instrument.receiver().moveTo(SIM::Shift(instrument.receiver().place(), 20, 0, 0));
        driver.Wait(2000);
        type(id);
        occupy();
        asked.clear();
        for (int i = 0; i < questions; ++i)
            driver.AtModal([&] {
                asked.push_back(driver.Screen().box->text.Str());
                driver.F(4);
            });
        driver.F(1);
        return asked.empty() ? L"" : asked.front();
    };
    measure(L"1");
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_NEW_LINE_QUICK);
    driver.Wait(5000);
    for (const wchar_t* const corner : {L"2", L"3", L"4"})
        measure(corner);
    // Point 1 was measured before the line was opened, so the first question names no line.
    EXPECT_TRUE(measure(L"1", 2).ends_with(L" m from here. Replace it?"));
    EXPECT_TRUE(measure(L"2", 2).ends_with(L" m from here, in Line0001. Replace it?"));
    EXPECT_EQ(asked.back(), L"Does Line0001 run back to 2?");
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_NEW_LINE_QUICK);
    driver.Wait(5000);
    // Point 2 becomes a corner of the new line as well, which makes it two lines for the question
    // after.
    measure(L"2", 1);
    EXPECT_TRUE(measure(L"2", 1).ends_with(L" m from here, in 2 lines or areas. Replace it?"));
}

// A measurement without corrections cannot move a point that was measured with them. Whoever
// stores it far away would see no change, so the program asks, whether the job forms means or not.
TEST_F(SurveyTest, WithoutCorrectionsAMovedPointIsSaidToStay)
{
    switchOnCorrections();
    begin();
    JobHelperC job;
    ODM::DbDatabaseC* const database = job.Open(JobHelperC::JUT_MeasJob);
    StringC question;
    const auto measure = [&](const StringC& id, double north, bool isCorrected) {
        instrument.receiver().corrections().link = isCorrected;
        instrument.receiver().moveTo(SIM::Shift(instrument.receiver().place(), north, 0, 0));
        driver.Wait(20'000);
        type(id);
        occupy();
        question = {};
        driver.AtModal([&] {
            question = driver.Screen().box->text;
            driver.F(6);
        });
        driver.F(1);
        return std::wstring(question.Str());
    };
    for (const auto mode : {ODM::DbJobC::AM_None, ODM::DbJobC::AM_Limits}) {
        EXPECT_TRUE(TransactionManagerC::Write([&] { database->GetJobObject()->SetAveragingMode(mode); }));
        // Each mode gets ids of its own, so that the second round does not find the points of the
        // first.
        const StringC id = StringC().Format(L"Post%d", mode);
        EXPECT_EQ(measure(id, 0, true), L"");
        EXPECT_EQ(measure(id, 3, false), L"") << "a poor measurement may lie there";
        // Forty metres cannot be explained by poor positions. Three metres in the line before
        // could, and were stored without a question.
        EXPECT_TRUE(
            measure(id, 40, false)
                .ends_with(L" m from here, and stays there without corrections. Store this all the same?"));
        EXPECT_EQ(driver.Screen().pageMessage, L"Not stored yet: enter another id.");
        EXPECT_EQ(points(id).size(), 2U);
        const StringC other = StringC().Format(L"Other%d", mode);
        // The refused point was not lost: it still waits, and another id lets it be stored.
        type(other);
        driver.F(1);
        EXPECT_EQ(points(other).size(), 1U);
    }
}

/** Without corrections no job forms means. */
TEST_F(SurveyTest, WithoutCorrectionsASecondThingUnderAnIdIsAskedAbout)
{
    begin();
    // A1 is measured twice 5 m apart, which may be the same thing. B1 is measured 90 m apart,
    // which cannot.
    for (const auto& [id, north, isAsked] : {std::tuple(L"A1", 5, false), {L"B1", 90, true}}) {
        for (const int way : {0, north}) {
            instrument.receiver().moveTo(SIM::Shift(instrument.receiver().place(), way, 0, 0));
            driver.Wait(5000);
            type(id);
            occupy();
            StringC question;
            // The answer is queued only where a box is expected. An unexpected question would meet
            // no handler, and a leftover handler would answer a later box.
            if (way > 0 && isAsked)
                driver.AtModal([&] {
                    question = driver.Screen().box->text;
                    driver.F(NO);
                });
            driver.F(1);
            EXPECT_EQ(question.Find(L" m from here. Replace it?") > 0, way > 0 && isAsked);
        }
        // After NO the first measurement is alone. Without a question both are stored, and no mean
        // is formed.
        EXPECT_EQ(points(id).size(), isAsked ? 1U : 2U);
    }
}

// The receiver is kept from fixing, and wide limits let both measurements into the mean. The
// remark on the quality must stand in the message of the single point and in that of the mean.
TEST_F(SurveyTest, EachMeasurementSaysWhatItLacks)
{
    switchOnCorrections();
    instrument.receiver().corrections().best = SIM::SOLUTION_FLOAT;
    begin();
    JobHelperC job;
    ODM::DbDatabaseC* const database = job.Open(JobHelperC::JUT_MeasJob);
    EXPECT_TRUE(TransactionManagerC::Write([&] {
        database->GetJobObject()->SetAvgLimitPos(5);
        database->GetJobObject()->SetAvgLimitHgt(5);
    }));
    occupy();
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage.Find(L"Stored: Point0001, not fixed, "), 0);
    occupy();
    driver.F(2);
    driver.F(1);
    const StringC message = driver.Screen().message;
    EXPECT_EQ(message.Find(L"Stored: Point0001, not fixed, "), 0) << message.ToNarrow();
    EXPECT_NE(message.Find(L"Mean of 2, "), -1) << message.ToNarrow();
}

// The settings end the survey after each point, so its page cannot show the message any more. It
// has to stand in the line for messages, also when the second point hides the first.
TEST_F(SurveyTest, SurveyThatEndsAfterItsPointLeavesWhatWasToldOfIt)
{
    JobHelperC job;
    ODM::DbDatabaseC* const database = job.Open(JobHelperC::JUT_MeasJob);
    EXPECT_TRUE(TransactionManagerC::Write(
        [&] { database->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_None); }));
    CCF::OccupationConfigC settings;
    settings.get();
    settings.endSurvey = CCF::OccupationConfigC::AUTO_SURVEY_END;
    settings.activate(true);
    for (const wchar_t* told : {L"Stored: Point0001, ±", L" m. It hides an earlier point."}) {
        begin();
        type(L"Point0001");
        occupy();
        driver.F(1);
        // Another key text shows that the page of the survey is no longer in front.
        EXPECT_NE(firstKey(), L"OCCUPY") << "the survey has ended";
        EXPECT_NE(driver.Screen().message.Find(told), -1);
    }
}

// A long id leaves little room in the message. The line that the point has joined must be named,
// and the distance to the known place, which a poor position makes doubtful anyway, is left out.
TEST_F(SurveyTest, LineCountsMoreThanHowFarAPoorPositionIsFromTheKnownOne)
{
    begin();
    occupy();
    driver.F(1);
    addKnownPoint(L"Benchmark-2041", points(L"Point0001").at(0)->GetPosition());
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_NEW_LINE_QUICK);
    driver.Wait(5000);
    type(L"Benchmark-2041");
    occupy();
    driver.F(1);
    const std::wstring told = driver.Screen().pageMessage.Str();
    EXPECT_TRUE(told.starts_with(L"Stored: Benchmark-2041, ±") &&
                told.ends_with(L" m, in Line0001. The old place stays."))
        << StringC(told.c_str()).ToNarrow();
}

// The drawing of the map is compared as a whole, before and after ten seconds of walking. Any
// difference will do; what has moved is not examined.
TEST_F(SurveyTest, MapShowsWhereTheReceiverGoes)
{
    begin();
    for (int page = 0; page < 4; ++page)
        driver.F(6);
    driver.Wait(2000);
    const auto before = driver.Screen().drawings;
    ASSERT_EQ(before.size(), 1U);
    instrument.receiver().walk(1.4, 0);
    driver.Wait(10'000);
    EXPECT_FALSE(driver.Screen().drawings == before);
}

// Several things want to be said when the survey opens, and the page has room for little. Which of
// them are told depends on the length of the code and on whether the phone connects by itself.
TEST_F(SurveyTest, WhoHasToConnectReadsItWhenTheSurveyOpens)
{
    addCode(L"MH");
    addCode(L"A code of twenty-six letters");
    begin();
    entered().Type(L"MH");
    occupy();
    driver.F(1);
    receiveByPhone();
    // Restarts, answers the question about the code with this key, and returns what the page says
    // then.
    const auto said = [this](int key, const wchar_t* code = L"MH") {
        switchOffAndOn({{StringC(L"Go on with ") + code + L"?", key}});
        return driver.Screen().pageMessage;
    };
    EXPECT_EQ(said(YES), L"Going on with MH. No corrections: press SHIFT, then CONNCT.");
    GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
    OBS::Settle();
    // Opened again without a restart, the survey asks nothing but gives the same advice.
    begin();
    EXPECT_EQ(driver.Screen().pageMessage, L"Going on with MH. No corrections: press SHIFT, then CONNCT.");
    EXPECT_EQ(said(NO), L"No code is chosen. No corrections: press SHIFT, then CONNCT.");
    entered().Type(L"A code of twenty-six letters");
    occupy();
    driver.F(1);
    EXPECT_EQ(said(YES, L"A code of twenty-six letters"), L"No corrections: press SHIFT, then CONNCT.")
        << "it counts more";
    const auto phone = DeviceOn(PHONE_PORT);
    // A phone that connects by itself needs no key, so the advice goes and the code has the room
    // again.
    dynamic_cast<CCF::ITF::PhoneProxyC&>(*phone).setAutoConnect(true);
    EXPECT_EQ(phone->activateChanges(), CPI::RC_OK);
    EXPECT_EQ(said(YES, L"A code of twenty-six letters"), L"Going on with A code of twenty-six letters.");
}

// The map has no page message, so the advice has to appear in the line for messages there. On the
// way to it the pages are checked not to raise another message.
TEST_F(SurveyTest, MapSaysThatThePhoneBringsNoCorrectionsYet)
{
    receiveByPhone();
    begin();
    for (int page = 0; page < 4; ++page) {
        EXPECT_LT(driver.Screen().message.Find(L"new V"), 0);
        driver.F(6);
    }
    EXPECT_EQ(driver.Screen().message, L"No corrections: press SHIFT, then CONNCT.");
}

// There are three ways to answer when the quality is too poor: ESC goes back to the waiting point,
// NO gives it up, and YES stores it regardless.
TEST_F(SurveyTest, PointOverTheLimitIsStoredOnlyWhenTheUserAgrees)
{
    auto& control = *ConfigGpsQualityControlC::Instance();
    control.SetCQControl(ConfigGpsQualityControlC::CQ_PositionAndHeight);
    control.Store();
    begin();
    unsigned long message = 0;
    constexpr int NO = 6, YES = 4;
    GUI::ConfigC::Instance()->SetUnitDistance(GUI::ConfigC::UD_USFoot);
    for (const int key : {NO, YES}) {
        occupy();
        driver.AtModal([this] {
            // The limit of 0.05 m is shown in the unit of the user: 0.05 / 0.3048 is 0.164 ft.
            EXPECT_GE(driver.Screen().box->text.Find(L"limit of 0.164 ft"), 0);
            driver.Key(GUI::KEYCODE_ESC);
        });
        driver.F(1);
        EXPECT_EQ(firstKey(), L"STORE") << "back to the point that waits";
        answer(key, &message);
        driver.F(1);
        EXPECT_EQ(message, MSG_QUALITY_EXCEEDED);
        EXPECT_EQ(firstKey(), L"OCCUPY");
        EXPECT_EQ(points(L"Point*").size(), key == YES ? 1U : 0U);
    }
    // The units belong to the whole process, and later tests read metres.
    GUI::ConfigC::Instance()->SetUnitDistance(GUI::ConfigC::UD_Metre);
}

// One measured point after the other is kept from being stored: by a full card, by a card pulled
// out, by closing the application and by a power cut. Each time it must be offered again with
// STORE, under its own id.
TEST_F(SurveyTest, MeasuredPointWaitsUntilItCanBeStored)
{
    // Attached so that pulling the card is noticed, which closes the survey in the middle of the
    // occupation.
    MemoryEventsC memory;
    memory.Attach();
    begin();
    occupy();
    instrument.memory().setSpace(BSS::HAL::MEM_CARD, 0);
    EXPECT_FALSE(told(2, [this] { driver.F(1); }).empty());
    EXPECT_EQ(firstKey(), L"STORE");
    // There is room again: 400 << 20 bytes are 400 MiB.
    instrument.memory().setSpace(BSS::HAL::MEM_CARD, 400 << 20);

    // The card goes in the middle of the next occupation and comes back.
    driver.F(1);
    driver.F(1);
    driver.Wait(5000);
    EXPECT_EQ(told(1, [this] { instrument.memory().pullCard(); }), MessagesT{MSG_CARD_REMOVED});
    instrument.memory().insertCard();
    driver.Wait(1000);
    EXPECT_EQ(points(L"Point*").size(), 1U);
    // The second point was never stopped by hand. What had been measured until the card went must
    // be waiting when the survey opens.
    begin();
    EXPECT_EQ(firstKey(), L"STORE");
    driver.F(1);
    EXPECT_EQ(points(L"Point0002").size(), 1U);
    EXPECT_EQ(firstKey(), L"OCCUPY");

    // Closed in an occupation, by a card that has nothing to do with it: nobody has been asked.
    driver.F(1);
    driver.Wait(5000);
    GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
    OBS::Settle();
    EXPECT_TRUE(points(L"Point0003").empty());
    begin();
    EXPECT_EQ(firstKey(), L"STORE");
    driver.F(1);
    EXPECT_EQ(points(L"Point0003").size(), 1U);
    GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
    OBS::Settle();

    // The power ends while a point waits. The next ones get the template and antenna that were chosen since.
    begin();
    occupy();
    GUI::DesktopTaskC().stop(BSS::TSK::STOP_NORMAL);
    CCF::IdGeneratorConfigC templates;
    templates.get();
    // From now on surveyed points are named like auto points. The waiting one keeps its id
    // Point0004, and the next is Auto0001.
    templates.SetUniqueIdSurveyPoint(templates.GetUniqueIdAutoPoint());
    templates.activate(true);
    CCF::AntennaConfigC antenna;
    antenna.get();
    antenna.defaultAntennaHeight = 1.5F;
    antenna.activate(true);
    begin();
    EXPECT_EQ(firstKey(), L"STORE");
    // The height of the waiting point is still the one it was measured with, although the settings
    // say 1.5 m by now. The new height shows once the point is stored.
    EXPECT_EQ(driver.Screen().lines[1].value, L"0.000");
    driver.F(1);
    EXPECT_EQ(points(L"Point0004").size(), 1U);
    EXPECT_EQ(driver.Screen().lines[0].value, L"Auto0001");
    EXPECT_EQ(driver.Screen().lines[1].value, L"1.500");
}

// Id, height and code are changed after the measurement. They must outlast a try to leave as well
// as a power cut, and still be in the point that is stored in the end.
TEST_F(SurveyTest, PointThatWaitsKeepsWhatWasEnteredForIt)
{
    ConfigCodingModelC coding;
    coding.SetCodingMethod(CCM_Typed);
    EXPECT_TRUE(coding.SaveData());
    switchOnCorrections();
    begin();
    occupy();
    type(L"Tower7");
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"1.800");
    driver.F(6);
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"SPIRE");
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"Old");
    // ESC leads back to it, and the power ends.
    driver.AtModal([this] { driver.Key(GUI::KEYCODE_ESC); });
    driver.Key(GUI::KEYCODE_ESC);
    EXPECT_EQ(firstKey(), L"STORE");
    GUI::DesktopTaskC().stop(BSS::TSK::STOP_NORMAL);
    begin();
    driver.F(1);
    const auto stored = points(L"Tower7");
    ASSERT_EQ(stored.size(), 1U);
    // The position has to be that of the antenna less the height typed late, 1.8 m.
    EXPECT_NEAR(stored[0]->GetPosition().GetOrd3(), instrument.receiver().place().height - 1.8, 0.08);
    const auto code = DBCommonFunctionsC::GetCodeDescriptor(stored[0]);
    ASSERT_FALSE(code.IsNull());
    EXPECT_EQ(code->GetCodeId(), L"SPIRE");
}

/** As a program of an add-on that surveys with the receiver. */
class StakeOutC : public GPM::SurveyControllerGpsC {
public:
    // Shows where an add-on can put something of its own into a point: the status is set first,
    // and then the base class stores the point.
    class ResultsC : public GPM::MeasResultsC {
        bool StoreMeasData(ODM::DbTechnicalPointC* point, bool repeated) override
        {
            // The first argument has the bits to set and the second those to clear, so other marks
            // of the point remain.
            point->ModifyStatus(STAKED_OUT, 0);
            return GPM::MeasResultsC::StoreMeasData(point, repeated);
        }
    };
    static constexpr unsigned long STAKED_OUT = 0x400, COMMAND = 12'345;
    static constexpr unsigned VERSION = 42;

    StakeOutC()
    {
        // The results take the place of those of the base class before the survey runs. The
        // observer is a member and so exists already when it is attached here.
        SetMeasResults(new ResultsC);
        m_oPositions.Attach(GPM::SurveyControllerGpsC::GetModel()->GetPositionSubject());
    }
    ODM::DbApplicationRefC CreateApplicationRecord() override
    {
        return CreateApplication(L"StakeOut", 3, COMMAND, {VERSION, 0});
    }

    // The type is what the framework finds the program by, so it is set before the program becomes
    // the active one.
    static void Begin()
    {
        auto* const program = new GUI::SingleControllerAppC;
        program->SetType(COMMAND);
        program->SetController(new StakeOutC);
        GUI::AppMgntC::SetActiveApp(program);
    }

    // Static, since the test has no pointer to the controller. It shows that the observer was
    // called, whatever the number.
    inline static int s_iPositions = 0;

private:
    void OnPosition(unsigned short, unsigned long) { ++s_iPositions; }

    OBS::ObserverC m_oPositions{this, &StakeOutC::OnPosition};
};

// The survey and another program each have their own points. One that waits for the survey may not
// come up in the other, yet its id is taken there, as it will still be stored.
TEST_F(SurveyTest, ProgramThatSurveysBringsWhatIsItsOwn)
{
    begin();
    occupy();
    GUI::DesktopTaskC().stop(BSS::TSK::STOP_NORMAL);

    StakeOutC::Begin();
    driver.Wait(2000);
    EXPECT_EQ(firstKey(), L"OCCUPY") << "the point waits for the survey";
    occupy();
    EXPECT_GT(StakeOutC::s_iPositions, 0);
    driver.F(1);
    const auto stored = points(L"Point0002");
    ASSERT_EQ(stored.size(), 1U) << "the id of the other one is not free";
    EXPECT_TRUE(stored[0]->GetStatus() & StakeOutC::STAKED_OUT);
    // The version comes from CreateApplicationRecord of the program, not from the survey beneath
    // it.
    EXPECT_EQ(stored[0]->GetCreatorApplication()->GetVersion().getVersionNumber(), StakeOutC::VERSION);
    GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
    OBS::Settle();
    begin();
    EXPECT_EQ(firstKey(), L"STORE");
    driver.F(1);
    EXPECT_EQ(points(L"Point0001").size(), 1U);
}

// An id taken from the nearest point, or marked as meant for one point, interrupts the row. After
// that point the row goes on with Tower7, as if nothing had been between.
TEST_F(SurveyTest, IdOfTheNearestPointIsForOnePointOnly)
{
    begin();
    occupy();
    driver.F(1);
    type(L"Tower7");
    driver.F(2);
    EXPECT_EQ(driver.Screen().lines[0].value, L"Point0001");
    occupy();
    driver.F(1);
    EXPECT_EQ(driver.Screen().lines[0].value, L"Tower7");
    // The borrowed id is not used this time. Leaving for the first page and coming back has to
    // drop it, too.
    driver.F(2);
    constexpr int YES = 4;
    answer(YES);
    driver.Key(GUI::KEYCODE_ESC);
    driver.F(1);
    driver.Wait(2000);
    EXPECT_EQ(driver.Screen().lines[0].value, L"Tower7");

    // So is one that was typed before the key that says so.
    driver.Type(L"Gate");
    // The key is pressed while the entry is still open, so it has to take over what was typed so
    // far.
    driver.F(5, true);
    EXPECT_EQ(driver.Screen().lines[0].value, L"Gate");
    occupy();
    driver.F(1);
    EXPECT_EQ(driver.Screen().lines[0].value, L"Tower7");
}

// A point is renamed in the data management while the survey is about to measure it again. The id
// on the page has to follow, before the measurement as well as while it waits.
TEST_F(SurveyTest, MeasurementGoesWithThePointThatGetsAnotherId)
{
    begin();
    occupy();
    driver.F(1);
    driver.F(2);
    for (const wchar_t* id : {L"Tower7", L"Tower8"}) {
        ASSERT_TRUE(CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_DATA_MANAGEMENT));
        OBS::Settle();
        driver.F(3);
        driver.Type(id);
        driver.F(1);
        driver.Key(GUI::KEYCODE_ESC);
        // Shown right after coming back, so the survey has heard of the new name by itself.
        EXPECT_EQ(driver.Screen().lines[0].value, id);
        // Then once more, while it waits to be stored
        if (firstKey() == L"OCCUPY")
            occupy();
    }
    driver.F(1);
    EXPECT_EQ(points(L"Tower8").size(), 2U);
    // Two in all: the first measurement was renamed twice, and the second was stored under the
    // last name. No point is left under an old one.
    EXPECT_EQ(points(L"*").size(), 2U);
}

// First the occupation ends and stores itself by time; then it is set to begin at a full minute.
TEST_F(SurveyTest, OccupationFollowsTheSettings)
{
    storeByItself();
    begin();
    driver.F(1);
    driver.Wait(10'000);
    const size_t stored = points(L"Point0001").size();
    EXPECT_EQ(stored, 1U);
    EXPECT_EQ(firstKey(), L"OCCUPY");

    GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
    constexpr long MINUTE = 60'000;
    BSS::TIM::YmdhmsC now;
    now.getCurrentTime();
    // Goes on to the start of the next minute: at 42 s past, 60'000 - 42'000 leaves 18 s to wait.
    // The survey then opens early in a minute, and the timed beginning is still ahead when F1 is
    // pressed.
    driver.Wait(MINUTE - now.getMs() % MINUTE);
    CCF::OccupationConfigC settings;
    settings.get();
    settings.autoOccupy = CCF::OccupationConfigC::TIMED_AUTO_OCCUPY;
    settings.activate(true);
    begin();
    driver.F(1);
    EXPECT_EQ(firstKey(), L"STOP");
    // It waits for the next minute.
    EXPECT_EQ(told(1, [this] { driver.F(1); }), MessagesT{1715});
    EXPECT_EQ(firstKey(), L"OCCUPY");
}

// A point may store itself only when the user is done with it. An open entry, another page with
// entries, a refused value or an id taken meanwhile have to hold it back.
TEST_F(SurveyTest, PointThatStoresItselfWaitsForTheHandsOnIt)
{
    storeByItself();
    begin();
    driver.F(1);
    driver.Type(L"Tower");
    int warnings = 0;
    // Counts the warnings alone, as other tones may sound as well. The beeper is reset right
    // after, because the counter belongs to this test.
    RSC::SetBeeper([&](int kind) { warnings += kind == RSC::BEEP_WARNING; });
    driver.Wait(10'000);
    RSC::SetBeeper(nullptr);
    EXPECT_TRUE(points(L"*").empty());
    EXPECT_EQ(driver.Screen().pageMessage, L"A measured point waits to be stored.") << "ENTER is missing";
    EXPECT_EQ(warnings, 1) << "he may have walked on";
    driver.Type(L"7");
    driver.Wait(2000);
    EXPECT_EQ(driver.Screen().pageMessage, L"") << "he is typing";
    driver.Enter();
    driver.Wait(HANDS_REST);
    EXPECT_EQ(points(L"Tower7").size(), 1U);

    // Zero stands for a page that has no command: it is opened by a key of the survey.
    enum { PAGE_OF_THE_SURVEY };
    size_t stored = 1;
    for (const auto& [page, waits] : {std::pair<unsigned long, bool>(PAGE_OF_THE_SURVEY, true),
                                      {CMD_NEW_LINE, true},
                                      {CMD_CALCULATOR, true},
                                      {CMD_DATA_MANAGEMENT, true},
                                      {CMD_STATUS_POSITION, false}}) {
        driver.F(1);
        if (page == PAGE_OF_THE_SURVEY)
            driver.F(2, true);
        else
            CommandFactoryContainerC::Instance()->ExecuteCommand(page);
        driver.Wait(10'000);
        // The status page takes no entries, so the point stores itself beneath it. On the other
        // pages it waits until they are left.
        EXPECT_EQ(points(L"*").size(), waits ? stored : stored + 1) << page;
        driver.Key(GUI::KEYCODE_ESC);
        driver.Wait(HANDS_REST);
        // After the pause the count has grown by one in either case, so nothing was stored twice.
        EXPECT_EQ(points(L"*").size(), ++stored) << page;
    }

    // A height that the line has refused, although the user went on to another line
    driver.F(1);
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"9999");
    driver.Key(GUI::KEYCODE_UP);
    driver.Wait(10'000);
    // Leaving the line does not settle the height 9999, and the point goes on waiting until 1.8 is
    // typed.
    EXPECT_EQ(points(L"*").size(), stored);
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"1.8");
    driver.Wait(HANDS_REST);
    EXPECT_EQ(points(L"*").size(), ++stored);
    driver.Key(GUI::KEYCODE_UP);

    // An id that another point got meanwhile: the user has to read that this one waits.
    driver.F(1);
    type(L"Gate7");
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_DATA_MANAGEMENT);
    // Creates a point under the very id that was just typed for the waiting one.
    driver.F(2);
    driver.Type(L"Gate7");
    for (const wchar_t* const value : {L"50", L"14", L"300"}) {
        driver.Key(GUI::KEYCODE_DOWN);
        type(value);
    }
    driver.F(1);
    ASSERT_EQ(points(L"Gate7").size(), 1U);
    driver.Wait(10'000);
    EXPECT_EQ(told(1,
                   [this] {
                       driver.Key(GUI::KEYCODE_ESC);
                       driver.Wait(HANDS_REST);
                   }),
              MessagesT{0});
    // Nothing may be stored by itself under an id that has come to mean another point. The box has
    // to be read, and the point waits on.
    EXPECT_EQ(firstKey(), L"STORE");
}

// The point may store itself in the moment in which the user reaches for STOP. His two presses
// must not begin another point at the old place.
TEST_F(SurveyTest, WhoWantedToEndWhatHasStoredItselfBeginsNoOtherPointThere)
{
    storeByItself();
    begin();
    driver.F(1);
    // Stops within 200 ms of the storing, as the presses must follow closely. Ten seconds are the
    // limit.
    for (int tick = 0; points(L"*").empty() && tick < 50; ++tick)
        driver.Wait(200);
    // Whoever is used to STOP and STORE presses both.
    for (int press = 0; press < 2; ++press) {
        driver.F(1);
        EXPECT_EQ(driver.Screen().pageMessage.Find(L"Stored: Point0001, ±"), 0);
        EXPECT_NE(driver.Screen().pageMessage.Find(L" m. Press OCCUPY again for the next."), -1);
        EXPECT_EQ(firstKey(), L"OCCUPY");
        // Shorter than the time in which a press still counts as meant for the point before.
        driver.Wait(300);
    }
    driver.Wait(200);
    driver.F(1);
    EXPECT_EQ(firstKey(), L"STOP") << "he has read that he is to press again";
}

// One press measures in an instant. What the user does while the receiver still computes, such as
// typing the next id or walking on, must not change that point.
TEST_F(SurveyTest, WhoMeasuresAtOnceTypesTheNextIdAndWalksOnAtOnce)
{
    switchOnCorrections();
    for (const bool storesItself : {false, true}) {
        CCF::OccupationConfigC settings;
        settings.get();
        settings.pointOccupation = CCF::OccupationConfigC::INSTANTANEOUS_OCCUPATION;
        settings.autoStore = storesItself;
        settings.activate(true);
        begin();
        // The receiver has its next position after a while.
        driver.Wait(300);
        const StringC id = driver.Screen().lines[0].value;
        const SIM::PlaceT here = instrument.receiver().place();
        // Whoever is used to STORE presses it, too.
        for (int press = 0; press < 2; ++press)
            driver.F(1);
        driver.Type(id + L"A\r");
        instrument.receiver().moveTo(SIM::Shift(here, 5, 0, 0));
        driver.Wait(2000);
        const auto stored = points(id);
        ASSERT_EQ(stored.size(), 1U) << storesItself;
        const PositionC place = stored[0]->GetPosition();
        // The stored place is the one where F1 was pressed, not the one 5 m further on.
        EXPECT_LT(SIM::Distance({place.GetOrd1(), place.GetOrd2()}, here), 0.1) << storesItself;
        EXPECT_EQ(points(L"Point*").size(), storesItself ? 2U : 1U);
        GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
        OBS::Settle();
    }
}

// Intervals of 900 ms are shorter than a second. The guard against presses that come too often
// must not swallow these, as each is meant for a new point.
TEST_F(SurveyTest, WhoWalksOnTakesAPointEachSecond)
{
    switchOnCorrections();
    CCF::OccupationConfigC settings;
    settings.get();
    settings.pointOccupation = CCF::OccupationConfigC::INSTANTANEOUS_OCCUPATION;
    settings.autoStore = true;
    settings.activate(true);
    begin();
    for (int point = 0; point < 3; ++point) {
        driver.F(1);
        driver.Wait(900);
    }
    EXPECT_EQ(points(L"Point*").size(), 3U);
}

// The first point is measured at rest, and its message is as short as can be. During the second
// the antenna rises 5 m, so the scatter is large and has to be told.
TEST_F(SurveyTest, PointWhoseAntennaWasOnItsWayTellsHowPoorItIs)
{
    switchOnCorrections();
    begin();
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"2");
    occupy();
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage, L"Stored: Point0001");
    driver.F(1);
    for (int step = 0; step < 5; ++step) {
        SIM::PlaceT place = instrument.receiver().place();
        place.height += 1;
        instrument.receiver().moveTo(place);
        driver.Wait(2000);
    }
    driver.F(1);
    driver.Wait(200);
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage.Find(L"Stored: Point0002, "), 0);
}

// Follows one survey in which an area and a line are opened by hand, and checks what each point
// says about them. The places matter: some corners are chosen so that an outline crosses itself.
TEST_F(SurveyTest, PointNamesWhatTheUserHasLeftOpen)
{
    switchOnCorrections();
    begin();
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"2");
    const auto open = [this](int command) {
        CommandFactoryContainerC::Instance()->ExecuteCommand(command);
        driver.Wait(5000);
    };
    // Steps count from the place before, not from a fixed start.
    const auto corner = [this](double north, double east) {
        instrument.receiver().moveTo(SIM::Shift(instrument.receiver().place(), north, east, 0));
        driver.Wait(2000);
        occupy();
        driver.F(1);
        return driver.Screen().pageMessage;
    };
    EXPECT_EQ(corner(0, 0), L"Stored: Point0001");
    open(CMD_NEW_AREA_QUICK);
    const auto area = LinesAreasManagerC::Instance()->GetOnlyOpen(DMF_Areas);
    EXPECT_EQ(corner(0, 0), L"Stored: Point0002, in Area0001");
    EXPECT_EQ(corner(10, 0), L"Stored: Point0003, in Area0001");
    const std::wstring size = corner(0, 20).Str();
    EXPECT_TRUE(size.starts_with(L"Stored: Point0004, in Area0001: ")) << StringC(size.c_str()).ToNarrow();
    // The corners so far are 0/0, 10/0 and 10/20, a triangle of 10 x 20 / 2 = 100 square metres.
    // The number stands behind the last colon.
    EXPECT_NEAR(std::stod(size.substr(size.rfind(L':') + 1)), 100, 3);
    // Exactly the length of a comma, the word in and one name of eight characters. Together with a
    // second name it is 23, which fits into 24.
    constexpr int ROOM_FOR_NAME = 13;
    TransactionManagerC::Read(
        [&] { EXPECT_EQ(WhatIsJoined(points(L"Point0004").at(0), ROOM_FOR_NAME), L", in Area0001"); });
    // The new corner lies at 15/10. From there the outline returns to 0/0 and cuts the side
    // between Point0003 and Point0004 at 10/6.7.
    EXPECT_EQ(corner(5, -10), L"Stored: Point0005, in Area0001, not between Point0003 and Point0004")
        << "its outline crosses itself";
    open(CMD_NEW_LINE_QUICK);
    EXPECT_EQ(corner(0, 0), L"Stored: Point0006, in Line0001");
    // Makes the line look as if a code had opened it. It must still be named, as the code cannot
    // be read on this page.
    LinesAreasManagerC::Instance()->NoteOpenedByCode(LinesAreasManagerC::Instance()->GetOnlyOpen(DMF_Lines));
    EXPECT_EQ(corner(0, 5), L"Stored: Point0007, in Line0001") << "not every page shows the code";
    LinesAreasManagerC::Instance()->OpenArea(area);
    EXPECT_EQ(corner(0, 0), L"Stored: Point0008, in Area0001, Line0001") << "a common border";
    TransactionManagerC::Read([&] {
        const auto last = points(L"Point0008").at(0);
        EXPECT_EQ(WhatIsJoined(last, 24), L", in Area0001, Line0001");
        EXPECT_EQ(WhatIsJoined(last, ROOM_FOR_NAME), L"") << "one name would hide the other";
    });
    LinesAreasManagerC::Instance()->CloseArea(area);
    driver.Key(GUI::KEYCODE_UP);
    type(L"Point0006");
    driver.AtModal([this] { driver.F(4); });
    // Leads 5 m back to the place of Point0006, so the line returns to one of its corners.
    const StringC back = corner(0, -5);
    EXPECT_GT(back.Find(L". Line0001 runs back."), 0);
    EXPECT_EQ(back.Find(L"in Line0001"), -1) << "named twice, it takes the room of the difference";
    // Opens the page of the mean and closes it again. The remark about the corner must still be
    // told afterwards.
    driver.F(2, true);
    driver.F(1);
    EXPECT_EQ(driver.Screen().message, L"Line0001 has Point0006 twice.")
        << "also behind the page of the mean";
    open(CMD_NEW_LINE_QUICK);
    type(L"Point0006");
    EXPECT_EQ(corner(0, 0).Find(L"runs back"), -1) << "a line that begins at a known point";
    EXPECT_EQ(points(L"Point0006").size(), 4U) << "three measurements and their mean";
    open(CMD_NEW_AREA_QUICK);
    type(L"Z1");
    StringC told;
    // The corners are 0/0, 10/0, 0/10, 10/10 and 0/5, so the side from Z4 to Z5 cuts the one from
    // Z2 to Z3.
    for (const auto& [north, east] : {std::pair(0, 0), {10, 0}, {-10, 10}, {10, 0}, {-10, -5}})
        told = corner(north, east);
    EXPECT_EQ(told, L"Stored: Z5, Area0002 crosses itself, not between Z2 and Z3");
}

// Points are joined in the order in which they are measured. A corner that was forgotten and is
// measured later ends up at the end of the line, and the message says between which points it
// belongs.
TEST_F(SurveyTest, WhoMeasuresAMissedCornerReadsThatTheLineDoesNotRunThroughItThere)
{
    ConfigCodingModelC coding;
    coding.SetLinework(CL_On);
    EXPECT_TRUE(coding.SaveData());
    addCode(L"KERB", {}, CodeC::IUK_LineCode);
    addCode(L"TREE");
    switchOnCorrections();
    begin();
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"2");
    driver.F(6);
    driver.Key(GUI::KEYCODE_DOWN);
    const auto choose = [this](const wchar_t* code) {
        driver.Enter();
        driver.Type(code);
        driver.F(1);
        driver.Wait(5000);
    };
    const SIM::PlaceT start = instrument.receiver().place();
    const auto corner = [&](double north, double east) {
        instrument.receiver().moveTo(SIM::Shift(start, north, east, 0));
        driver.Wait(5000);
        occupy();
        driver.F(1);
        driver.Wait(100);
        return driver.Screen().pageMessage;
    };
    choose(L"KERB");
    // A kerb that cuts a corner, comes back round and has sides up to 40 m. None of these points
    // may be taken for a forgotten one.
    for (const auto& [north, east] : {std::pair(0, 0), {0, 20}, {20, 40}, {40, 40}, {40, 0}})
        EXPECT_EQ(corner(north, east).Find(L"not b"), -1) << north << L" " << east;
    // At 0/40 lies the corner that was cut off between 0/20 and 20/40.
    EXPECT_EQ(corner(0, 40), L"Stored: Point0006, in Line0001, not between Point0002 and Point0003");
    choose(L"TREE");
    corner(10, 10);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    driver.Type(L"Reopen last line\r");
    // The line goes on at its end, Point0006, while 45/20 lies beside the side that begins at
    // Point0004.
    EXPECT_EQ(corner(45, 20), L"Line0001 (KERB) goes on at its end. Stored: Point0008, not behind Point0004");
    auto* const lines = LinesAreasManagerC::Instance();
    const auto line = lines->GetOnlyOpen(DMF_Lines);
    // With an area and the line open together, the message has to name both. The remark on the
    // order gives way for lack of room.
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_NEW_AREA_QUICK);
    lines->OpenLine(line);
    driver.Wait(5000);
    driver.Enter();
    driver.Type(L"End line\r");
    EXPECT_EQ(corner(60, 20), L"Stored: Point0009, in Area0001, Line0001") << "the size of areas comes first";
}

// After STOP the page must say that the point is not stored yet, and this text has to stand its
// ground beside other remarks.
TEST_F(SurveyTest, WhoBelievesThatStopStoresThePointIsToldThatItWaits)
{
    begin();
    // Thirty times, because positions without corrections scatter differently each time, and none
    // of them may be taken for a moved pole.
    for (int point = 0; point < 30; ++point) {
        const StringC id = driver.Screen().lines[0].value;
        occupy();
        EXPECT_EQ(driver.Screen().pageMessage, id + L" waits to be stored.")
            << "also where positions scatter by metres";
        driver.F(1);
        driver.Wait(1000);
    }
    switchOnCorrections();
    driver.F(1);
    driver.Wait(3000);
    // Moves 8 m in the middle of the occupation, so that the mean position lies between the
    // places.
    instrument.receiver().moveTo(SIM::Shift(instrument.receiver().place(), 8, 0, 0));
    driver.Wait(3000);
    driver.F(1);
    EXPECT_NE(driver.Screen().pageMessage.Find(L" waits to be stored. The pole moved before STOP"), -1)
        << "between both places";
    driver.F(1);
    driver.F(1);
    driver.Wait(3000);
    // A message that has just appeared must not hide that the point waits, nor be lost itself, so
    // both are told in one text.
    GUI::DesktopC::Instance()->MessageShow(L"Five satellites or more are tracked again.", 4);
    driver.F(1);
    EXPECT_GT(driver.Screen().pageMessage.Find(L"again. Point0032 waits to be stored."), 0)
        << "whoever has waited for this news presses STOP at once";
}

// Storing can be set off by the clock and by a key. When both come together, or a question stands
// between them, the point may still be stored just once.
TEST_F(SurveyTest, PointThatStoresItselfIsStoredOnce)
{
    storeByItself();
    begin();
    // The entry stays open, so that the point waits beyond its time instead of storing itself.
    const auto measureWhileTyping = [this] {
        driver.F(1);
        driver.Type(L"Tower7");
        driver.Wait(10'000);
    };
    measureWhileTyping();
    // The second one would leave the survey.
    for (int press = 0; press < 2; ++press)
        driver.Key(GUI::KEYCODE_ESC);
    driver.Wait(HANDS_REST);
    EXPECT_EQ(points(L"*").size(), 1U);

    auto& control = *ConfigGpsQualityControlC::Instance();
    control.SetCQControl(ConfigGpsQualityControlC::CQ_PositionAndHeight);
    control.Store();
    measureWhileTyping();
    int asked = 0;
    driver.AtModal([&] {
        ++asked;
        // The clock runs on while the question about the quality stands. It must not store the
        // point beneath the box or ask a second time.
        driver.Wait(1000);
        driver.F(4);
    });
    driver.F(1);
    driver.Wait(1000);
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(points(L"*").size(), 2U);
    EXPECT_EQ(points(L"Tower7").size(), 1U);
}

// F1 is pressed again before there is a position, and a question comes up. While nobody answers
// it, the occupation runs its course and the point stores itself. The user must read this
// afterwards.
TEST_F(SurveyTest, PointThatStoresItselfWhileAQuestionStandsIsToldAfterwards)
{
    storeByItself();
    begin();
    driver.F(1);
    int asked = 0;
    driver.AtModal([&] {
        ++asked;
        // No key is pressed. Five seconds are enough for the occupation of three.
        driver.Wait(5000);
    });
    driver.F(1);
    driver.Wait(1000);
    EXPECT_EQ(asked, 1) << "stop without a position?";
    EXPECT_EQ(driver.Screen().pageMessage.Find(L"Stored: Point0001"), 0);
}

// Each key shows that the user is still at work, so each has to begin the time of rest anew.
TEST_F(SurveyTest, PointThatStoresItselfGetsAllLinesFilledInOneAfterTheOther)
{
    storeByItself();
    begin();
    driver.F(1);
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_DATA_MANAGEMENT);
    driver.Wait(10'000);
    const std::function<void()> steps[] = {
        [this] { driver.Key(GUI::KEYCODE_ESC); },
        [this] { driver.Type(L"Tower7"); },
        [this] { driver.Enter(); },
        [this] { driver.Key(GUI::KEYCODE_DOWN); },
        [this] { driver.Type(L"2"); },
        [this] { driver.Enter(); },
        [this] { driver.F(6); },
        [this] { driver.F(6); },
    };
    for (const auto& step : steps) {
        step();
        // Two seconds are less than the five of HANDS_REST. The steps last 16 s together, far
        // longer than this, so a clock that was not set back would have stored the point.
        driver.Wait(2000);
        EXPECT_TRUE(points(L"*").empty()) << "step " << &step - steps;
    }
    driver.Wait(HANDS_REST);
    EXPECT_EQ(points(L"Tower7").size(), 1U);
}

// The question names the last point. If another one were stored while it stands, YES could delete
// the wrong one. The new point has to wait until the question is answered.
TEST_F(SurveyTest, PointThatStoresItselfChangesNothingUnderAQuestion)
{
    storeByItself();
    begin();
    driver.F(1);
    driver.Wait(10'000);
    ASSERT_EQ(points(L"Point0001").size(), 1U);
    driver.F(1);
    driver.AtModal([this] {
        // Long enough for the second point to be due.
        driver.Wait(10'000);
        EXPECT_TRUE(points(L"Point0002").empty());
        constexpr int YES = 4;
        driver.F(YES);
    });
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_DELETE_LAST_POINT);
    driver.Wait(HANDS_REST);
    // The point that the question was about is gone, and the other is stored after it.
    EXPECT_TRUE(points(L"Point0001").empty());
    EXPECT_EQ(points(L"Point0002").size(), 1U);
}

// Imitates a record that a setup left behind when the power went, and starts the instrument again
// on the same folder.
TEST_F(SurveyTest, PointOfASetupComesBackAfterAPowerCut)
{
    begin();
    occupy();
    driver.F(1);
    GUI::DesktopTaskC().stop(BSS::TSK::STOP_NORMAL);
    AppSystemInfoC::Cleanup();
    // Says that a survey was running, so that the next start goes straight into it, without the
    // begin panel.
    CPI::SystemArchiveC running(0, SYS_SURVEY_RUNNING);
    running << true;
    running.Store();
    CPI::SystemArchiveC point(0, SYS_LAST_POINT_ID);
    // The version has to be set before the values, and these must be written in the order in which
    // this version is read.
    point.SetVersionNumber(2);
    point << L"Point0001" << 1 << 0.5 << 0.5 << 0.5 << 1 << 2 << 3 << 1.7;
    point.Store();
    instrument.power().cut();

    // The same folder as before, so that the records written above are found.
    SIM::InstrumentC::start(SIM::EDITION_GNSS, folder.path());
    run(MAIN_MENU);
    ASSERT_TRUE(CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_SURVEY));
    driver.Wait(2000);
    const GUI::ScreenT screen = driver.Screen();
    EXPECT_EQ(firstKey(), L"OCCUPY") << "there is no begin panel";
    EXPECT_EQ(screen.lines[0].value, L"Point0001");
}

/** Editions with fewer pages and keys. */
class SurveyEditionTest : public SurveyTest, public testing::WithParamInterface<SIM::EditionT> {
protected:
    // The parameter is the edition. What the editions have in common is tested with the same
    // steps; where keys differ, the tests look at the text on F1.
    SurveyEditionTest() : SurveyTest(GetParam()) {}
};

// On a receiver the point has to be occupied before F1 stores it. On the total station, and
// wherever F1 does not say OCCUPY, one press is enough.
TEST_P(SurveyEditionTest, StoresPoints)
{
    begin();
    if (firstKey() == L"OCCUPY")
        occupy();
    driver.F(1);
    // The editions begin their ids with different words, so only the number is looked for.
    EXPECT_EQ(points(L"*0001").size(), 1U) << driver.Screen().title.ToNarrow();
    constexpr int YES = 4;
    answer(YES);
    driver.F(6, true);
    EXPECT_TRUE(GUI::AppMgntC::IsAppActive(MAIN_MENU));
}

// Two measurements without a mean and a control point give three cases. The second point of P1
// hides the first, while the known place of K7 stays in force over the new measurement.
TEST_P(SurveyEditionTest, SaysWhichOfTwoPointsOfAnIdIsShown)
{
    addKnownPoint(L"K7");
    begin();
    for (const auto& [id, hidden] : {std::pair(L"P1", L""),
                                     {L"P1", L". It hides an earlier point."},
                                     {L"K7", L". The old place stays."}}) {
        type(id);
        if (firstKey() == L"OCCUPY")
            occupy();
        driver.F(1);
        const StringC message = driver.Screen().pageMessage;
        EXPECT_EQ(message.Find(StringC(L"Stored: ") + id), 0) << message.ToNarrow();
        EXPECT_TRUE(message.Str().ends_with(hidden)) << message.ToNarrow();
        // A full stop with a space begins a second sentence, which may be there only when
        // something is hidden.
        EXPECT_EQ(message.Find(L". ") == -1, StringC(hidden).IsEmpty()) << message.ToNarrow();
        driver.Wait(2000);
    }
}

// After NO the point is not stored under the id, but it is not lost, either: it takes the next id
// that is typed.
TEST_P(SurveyEditionTest, ASecondThingUnderOneIdIsNotStoredWithoutAQuestion)
{
    begin();
    const auto measure = [this] {
        driver.Wait(2000);
        type(L"V1");
        if (firstKey() == L"OCCUPY")
            occupy();
        driver.F(1);
    };
    measure();
    // Both simulated devices walk, although an edition measures with one of them. The steps can
    // thus be the same for each.
    instrument.receiver().walk(1.4, 0);
    instrument.totalStation().walk(1.4, 0);
    driver.Wait(60'000);
    instrument.receiver().walk(0, 0);
    instrument.totalStation().walk(0, 0);
    answer(NO);
    measure();
    ASSERT_EQ(points(L"V1").size(), 1U);
    driver.Wait(2000);
    type(L"V2");
    driver.F(1);
    EXPECT_EQ(points(L"V2").size(), 1U) << "the measured point has waited";
    // The second time the user agrees, so V1 gets its second measurement.
    answer(YES);
    measure();
    EXPECT_GT(points(L"V1").size(), 1U);
}

TEST_P(SurveyEditionTest, NewPointsFollowOneThatWasMeasuredAgain)
{
    begin();
    // The empty id at the end means that the one proposed on the page is taken. It has to be P3,
    // as P2 exists.
    for (const wchar_t* const id : {L"P1", L"P2", L"P1", L""}) {
        if (*id)
            type(id);
        if (firstKey() == L"OCCUPY")
            occupy();
        driver.F(1);
        driver.Wait(2000);
    }
    EXPECT_EQ(points(L"P2").size(), 1U) << "the new place would hide it";
    EXPECT_EQ(points(L"P3").size(), 1U);
}

TEST_P(SurveyEditionTest, CodesDrawLinesWhereNobodyCanSwitchThemOn)
{
    // These editions have no setting for linework, so it has to be on from the start.
    EXPECT_EQ(CodingSettings().GetLinework(), CL_On);
    begin();
    StringC help;
    // Collects the text of the help page while it is open, since F1 closes it again.
    driver.AtModal([&] {
        for (const auto& line : driver.Screen().texts)
            help += line.text + L" ";
        driver.F(1);
    });
    driver.F(1, true);
    EXPECT_GE(help.Find(L"same code"), 0) << "says how the next line begins";
}

// The hint that a value can be entered further down is given once. Whoever has read it and still
// leaves the value empty is not to be told each time.
TEST_P(SurveyEditionTest, SaysOnceThatTheValuesOfACodeStandOutOfSight)
{
    const bool isReceiver = GetParam() != SIM::EDITION_REDUCED_TOTAL_STATION;
    addTree(false);
    begin();
    if (!isReceiver) {
        driver.F(6);
        driver.F(6);
    }
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Key(GUI::KEYCODE_DOWN);
    // The arrow key moves in the open list: down reaches TREE, and up goes back to no code.
    const auto choose = [this](wchar_t key, const StringC& code) {
        driver.Enter();
        driver.Key(key);
        driver.F(1);
        driver.Wait(100);
        EXPECT_EQ(driver.Screen().lines.at(2).value, code);
        return driver.Screen().pageMessage;
    };
    // The total station shows the line of the value on its page of codes, so there is nothing to
    // point out.
    EXPECT_EQ(choose(GUI::KEYCODE_DOWN, L"TREE"), isReceiver ? L"Girth can be entered further down." : L"");
    EXPECT_EQ(choose(GUI::KEYCODE_UP, L"<None>"), L"");
    EXPECT_EQ(choose(GUI::KEYCODE_DOWN, L"TREE"), L"") << "some leave it empty on purpose";
}

TEST_P(SurveyEditionTest, SaysSoAlsoOfACodeThatGoesOnAfterAStart)
{
    addTree(false);
    begin();
    const bool isReceiver = firstKey() == L"OCCUPY";
    // The map has no lines of values.
    const auto turn = [&](int pages) {
        for (int i = 0; i < pages; ++i)
            driver.F(6);
    };
    // To a page where the value cannot be seen. The code is chosen there, as it would be by a
    // quick code.
    turn(2);
    entered().Type(L"TREE");
    driver.Wait(100);
    turn(isReceiver ? 1 : 2);
    if (isReceiver)
        occupy();
    driver.F(1);
    driver.Wait(2000);
    BoxesT boxes = {{L"Go on with TREE?", YES}};
    // The question of the move comes before that of the code, and receivers do not ask it.
    if (!isReceiver)
        boxes.insert(boxes.begin(), {MovedFrom(L"STN1"), NO});
    switchOffAndOn(boxes);
    EXPECT_EQ(entered().GetText(), L"TREE");
    EXPECT_EQ(driver.Screen().pageMessage,
              isReceiver ? L"Girth can be entered further down." : L"Going on with TREE.");
}

// A value typed right behind a point may be meant for that point but counts for the next one. The
// user is told so once, and not when the value belongs to a point that is being measured.
TEST_P(SurveyEditionTest, SaysOnceThatAValueEnteredBehindAPointIsForTheNextOne)
{
    addTree(false);
    begin();
    const bool isReceiver = firstKey() == L"OCCUPY";
    for (int page = 0; page < 2 && !isReceiver; ++page)
        driver.F(6);
    entered().Type(L"TREE");
    driver.Wait(100);
    const auto girth = [this](const StringC& value) {
        // Goes down until the line is in sight, at most nine lines, and enters the value there.
        for (int lines = 0; lines < 9 && !isShown(L"Girth"); ++lines)
            driver.Key(GUI::KEYCODE_DOWN);
        enter(L"Girth", value);
        driver.Wait(100);
        return driver.Screen().pageMessage;
    };
    const auto measure = [&] {
        if (isReceiver)
            occupy();
        driver.F(1);
        driver.Wait(5000);
    };
    EXPECT_EQ(girth(L"28"), L"") << "no point was stored yet";
    if (isReceiver) {
        driver.F(1);
        driver.Wait(5000);
        EXPECT_EQ(girth(L"29"), L"") << "of the point that is being measured";
        driver.F(1);
        driver.Wait(200);
    }
    driver.F(1);
    driver.Wait(5000);
    openLine(L"Girth");
    // Left open on purpose: measuring has to end the entry, and 30 then belongs to the point being
    // stored. The value after it is the first that is truly entered behind a point.
    driver.Type(L"30");
    measure();
    EXPECT_EQ(girth(L"31"), L"Girth 31 is for the next point.") << "F1 has ended the entry before";
    EXPECT_EQ(girth(L"32"), L"") << "others always enter it first";
}

// Twenty metres is possible but unlikely as the height of a pole, so it is repeated with the
// point. Five metres is accepted without a remark.
TEST_P(SurveyEditionTest, AHeightThatNoPoleHasStandsBehindThePoint)
{
    begin();
    const bool isReceiver = firstKey() == L"OCCUPY";
    for (const auto& [height, isTold] : {std::pair(L"20", true), {L"5", false}}) {
        enter(isReceiver ? L"Antenna height" : L"Reflector height", height);
        if (isReceiver)
            occupy();
        driver.F(1);
        driver.Wait(100);
        const StringC told = driver.Screen().pageMessage;
        EXPECT_EQ(told.Find(isReceiver ? L", antenna height 20.000 m" : L", reflector height 20.000 m") > 0,
                  isTold)
            << told.ToNarrow();
        driver.Wait(5000);
    }
}

// What counts as lacking depends on the points before. A value that has been given lately is
// expected again, and one that was never in use, or has been left out for a while, is not.
TEST_P(SurveyEditionTest, SaysThatAPointLacksTheValueOfItsCode)
{
    addTree(false, {L"Girth", L"Remark"});
    begin();
    // Enters the values in the order of the attributes, stores a point, and returns the name of
    // the value that the message finds lacking, or nothing.
    const auto lackedBy = [&](const std::vector<const wchar_t*>& values) {
        for (size_t i = 0; i < values.size(); ++i)
            entered().SetValue({ODM::DbVariantC::VT_WString, StringC(values[i])}, i);
        if (firstKey() == L"OCCUPY")
            occupy();
        driver.F(1);
        driver.Wait(100);
        const StringC told = driver.Screen().pageMessage;
        driver.Wait(5000);
        for (const wchar_t* const name : {L"Girth", L"Remark"})
            if (told.Find(StringC(L", without ") + name) > 0)
                return StringC(name);
        return StringC();
    };
    EXPECT_EQ(lackedBy({}), L"") << "it has no code";
    entered().Type(L"TREE");
    driver.Wait(100);
    EXPECT_EQ(lackedBy({L"28", L"old"}), L"");
    GUI::DesktopC& desktop = *GUI::DesktopC::Instance();
    // A message that stays for a minute stands in the way. The remark about the value has to be
    // told nevertheless.
    desktop.MessageShow(L"Other code: lines closed. Choose theirs to go on.", 60000);
    EXPECT_EQ(lackedBy({}), L"Girth") << "the advice gives way";
    desktop.MessageShow({}, 0);
    EXPECT_EQ(lackedBy({}), L"Girth") << "the first value tells most";
    EXPECT_EQ(lackedBy({L"28"}), L"") << "some note the others now and then";
    EXPECT_EQ(lackedBy({L"28", L"old"}), L"");
    EXPECT_EQ(lackedBy({L"28", L"old"}), L"");
    // Two points in a row had the remark, so it is expected now. It is reported as lacking twice,
    // and the third time leaving it out is taken for a decision.
    EXPECT_EQ(lackedBy({L"28"}), L"Remark") << "the last ones have it";
    EXPECT_EQ(lackedBy({L"28"}), L"Remark") << "the second one in a row is no decision yet";
    EXPECT_EQ(lackedBy({L"28"}), L"");
}

// A quick code stores a point while a line is open that was begun by hand. The message has to
// begin with the lines being closed, and to come up in each edition.
TEST_P(SurveyEditionTest, WhereThereIsNoDataNoMessageNamesIt)
{
    addCode(L"TREE", L"1");
    addCode(L"KERB", L"2", CodeC::IUK_LineCode);
    ConfigCodingModelC coding;
    coding.SetQuickCodeSetting(CQC_On);
    EXPECT_TRUE(coding.SaveData());
    begin();
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_NEW_LINE_QUICK);
    if (firstKey() == L"OCCUPY")
        occupy();
    driver.F(1);
    driver.Wait(2000);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Type(L"1");
    // Where F1 says ALL, the quick code has measured and stored at once. A receiver has only begun
    // and needs STOP and STORE.
    if (firstKey() != L"ALL") {
        driver.Wait(5000);
        driver.F(1);
        driver.F(1);
    }
    EXPECT_EQ(driver.Screen().pageMessage.Find(L"Other code: lines closed."), 0)
        << driver.Screen().pageMessage.ToNarrow();
}

// Choosing End either closes the line at once or makes the next point its last. Which one applies
// depends on how many corners there are and on whether a point waits to become one.
TEST_P(SurveyEditionTest, ALineEndsWithTheCornersThatItHas)
{
    addCode(L"KERB", L"2", CodeC::IUK_LineCode);
    begin();
    const bool isReceiver = firstKey() == L"OCCUPY";
    if (!isReceiver) {
        driver.F(6);
        driver.F(6);
    }
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    driver.Key(GUI::KEYCODE_DOWN);
    driver.F(1);
    const auto& open = *LinesAreasManagerC::Instance();
    const auto focused = [this] {
        const auto& lines = driver.Screen().lines;
        const auto line = std::ranges::find_if(lines, [](const auto& each) { return each.focus; });
        return line == lines.end() ? GUI::ScreenT::LineT() : *line;
    };
    // Without an expected answer no handler is queued. With one, the text of the question is
    // checked before the key is pressed.
    const auto end = [&](int answer) {
        for (int i = 0; i < 9 && focused().label != L"Linework"; ++i)
            driver.Key(GUI::KEYCODE_DOWN);
        driver.Enter();
        driver.Type(L"End");
        if (answer)
            driver.AtModal([this, answer] {
                EXPECT_EQ(driver.Screen().box->text, L"End Line0001 without a further point?");
                driver.F(answer);
            });
        driver.Enter();
        return driver.Screen().pageMessage;
    };
    const StringC oneMore = L"The point stored next is its last. To begin a new one, choose Begin line.";
    const auto measure = [&] {
        if (isReceiver)
            occupy();
        driver.F(1);
        driver.Wait(2000);
    };
    const auto goOn = [this] {
        driver.Enter();
        driver.Type(L"Continue");
        driver.Enter();
    };
    measure();
    EXPECT_EQ(end(0), oneMore) << "one corner is no line";
    goOn();
    measure();
    // Two corners make a line, so the program asks. After NO the line stays open for one more
    // point.
    EXPECT_EQ(end(NO), oneMore);
    EXPECT_EQ(open.GetOpenLinesCount(), 1);
    goOn();
    // The receiver has a point waiting, the total station a measured distance. Either will be the
    // last corner, so no question is needed.
    isReceiver ? occupy() : driver.F(2);
    EXPECT_EQ(end(0), oneMore) << "the one that waits";
    goOn();
    // Stores what waits, which is on F1 for the receiver and on F3 for the total station.
    driver.F(isReceiver ? 1 : 3);
    EXPECT_EQ(end(YES), L"");
    EXPECT_EQ(open.GetOpenLinesCount(), 0);
    EXPECT_EQ(focused().value, L"New line") << "the code begins it";
}

// Two receivers and one total station. A failure shows the number of the edition in this order.
INSTANTIATE_TEST_SUITE_P(All, SurveyEditionTest,
                         testing::Values(SIM::EDITION_SMALL_GNSS, SIM::EDITION_SECOND_BRAND,
                                         SIM::EDITION_REDUCED_TOTAL_STATION));

class TotalStationSurveyTest : public SurveyTest {
protected:
    TotalStationSurveyTest() : SurveyTest(SIM::EDITION_TOTAL_STATION) {}

    // The editions differ in their pages, so it turns them until something is drawn, at most nine
    // times.
    void openMap()
    {
        begin();
        for (int page = 0; page < 9 && driver.Screen().drawings.empty(); ++page)
            driver.F(6);
    }
    // On the total station F1 measures and stores in one step, F2 only measures, and F3 stores
    // what F2 has measured.
    static constexpr int ALL = 1, DIST = 2, STORE = 3;

    // Exactly one, so a symbol drawn twice also counts as an error. It needs the map in front:
    // without a drawing at(0) throws.
    bool isSeen(int bitmap) const
    {
        const GUI::ScreenT screen = driver.Screen();
        return std::ranges::count(screen.drawings.at(0).strokes, bitmap, &GUI::ScreenT::StrokeT::bitmap) == 1;
    }

    // Reads what is set up first, so that the devices on other ports stay as they are.
    static void connect(const StringC& device)
    {
        CCF::PortDeviceConfigC devices;
        devices.get();
        auto* const all = CMN::CommonSystemAccessorC::getCommonConfigurator()->getDeviceCollection();
        devices.setDeviceActiveOnPort(all->findByName(device), 1);
        devices.activate(true);
    }
};

// The message that a line was opened is still there when the point is stored. It must not be taken
// for having told the user what the point has joined.
TEST_F(TotalStationSurveyTest, NamesTheLineAlsoWhileTheScreenStillSaysSomethingElse)
{
    addKnownPoint(L"K7");
    begin();
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_NEW_LINE_QUICK);
    type(L"K7");
    EXPECT_FALSE(driver.Screen().message.IsEmpty()) << "that the line is open";
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage, L"Stored: K7, in Line0001. The old place stays.");
}

// A known point keeps its place, however often it is measured. The message says so, and compares
// the places as far as their heights allow.
TEST_F(TotalStationSurveyTest, SaysThatAnotherPointHidesAMean)
{
    addKnownPoint(L"K7");
    begin();
    for (const wchar_t* const told : {L"Stored: K7. The old place stays.",
                                      L"Stored: K7. Mean of 2, 0.004 m from it. The old place stays."}) {
        type(L"K7");
        driver.F(1);
        EXPECT_EQ(driver.Screen().pageMessage, told);
        driver.Wait(2000);
    }
    using CrsT = SDI::CoordinateReferenceSystemC;
    // The point is measured at 1050/1000/301, and the known ones lie at 1055.004 with 303. That
    // gives 5.00 m and a height of 301 - 303 = -2.00, which is told only where both heights are of
    // the same kind.
    for (const auto& [id, height, distance, end] :
         {std::tuple(L"Bolt1", CrsT::HEIGHT_ORTHOMETRIC, L"Δ 5.00", L" m, height -2.00"),
          {L"Pin1", CrsT::HEIGHT_ELLIPSOIDAL, L"Δ 5.00", L" m, height not compared."},
          {L"Nail1", CrsT::HEIGHT_NONE, L"Δ position 5.00", L" m."}}) {
        addKnownPoint(id, {{CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, height}, {1055.004, 1000, 303}});
        type(id);
        driver.F(1);
        const StringC told = driver.Screen().pageMessage;
        EXPECT_EQ(told.Find(StringC(L"Stored: ") + id + L". The old place stays: " + distance), 0)
            << told.ToNarrow();
        EXPECT_GT(told.Find(end), 0) << told.ToNarrow();
        driver.Wait(2000);
    }
}

// Presses the keys in several orders that must not yield a second point: a distance measured
// before the survey was left is gone, and so is one whose target was lost.
TEST_F(TotalStationSurveyTest, PointsHaveTheirStationAndMeasurement)
{
    begin();
    driver.F(1);
    driver.F(2);
    answer(4);
    driver.Key(GUI::KEYCODE_ESC);
    answer(6);
    driver.F(1);
    driver.F(3);
    driver.F(2);
    instrument.totalStation().loseTarget();
    driver.Wait(1000);
    driver.F(1);
    driver.F(3);
    const auto stored = points(L"Point*");
    ASSERT_EQ(stored.size(), 1U);
    // The simulated reflector stands 50 m north of the station at 1000/1000/300 and one metre
    // higher.
    EXPECT_NEAR(stored[0]->GetPosition().GetOrd1(), 1050, 0.01);
    EXPECT_NEAR(stored[0]->GetPosition().GetOrd3(), 301, 0.01);
    ASSERT_EQ(points(L"STN1").size(), 1U);

    ODM::DbOptoMeasurementRefC measurement;
    SDI::OptoMeasDataC data;
    bool more = false;
    JobHelperC job;
    ASSERT_TRUE(DBCommonFunctionsC::GetOptoMeasurmentForTechPnt(job.Open(JobHelperC::JUT_MeasJob), stored[0],
                                                                measurement, data, more));
    // Without the setup an office could not compute the point again.
    EXPECT_FALSE(measurement->GetOptoInstrumentSetup().IsNull());
}

// The inclination tells that the instrument was carried. The program asks when the survey opens,
// and only if there are points that a move would concern.
TEST_F(TotalStationSurveyTest, AsksWhetherItWasCarriedOnSinceTheSurveyWasLeft)
{
    // Leaves by the shifted F6, for which the first answer is queued, and opens the survey again.
    // A key of zero means that no question is expected, and then asked has to stay empty.
    const auto reopen = [this](int key, const StringC& question) {
        driver.AtModal([this] { driver.F(YES); });
        driver.F(6, true);
        StringC asked;
        if (key)
            driver.AtModal([&, key] {
                asked = driver.Screen().box->text;
                driver.F(key);
            });
        begin();
        EXPECT_EQ(asked, question);
    };
    const StringC moved = CarriedFrom(L"STN1");
    begin();
    // No point has been measured and nothing was tilted. In the next case there is a point, but
    // still no tilt.
    reopen(0, L"");
    driver.F(1);
    reopen(0, L"");
    carry();
    reopen(NO, moved);
    EXPECT_EQ(points(L"STN*").size(), 1U) << "it stands where it stood";

    // Another page above the survey does not end it, a pulled card does.
    ASSERT_TRUE(CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_DATA_MANAGEMENT));
    OBS::Settle();
    driver.Esc();
    EXPECT_EQ(firstKey(), L"ALL");
    MemoryEventsC memory;
    memory.Attach();
    EXPECT_EQ(told(1, [this] { instrument.memory().pullCard(); }), MessagesT{MSG_CARD_REMOVED});
    instrument.memory().insertCard();
    driver.Wait(1000);
    StringC asked;
    driver.AtModal([&] {
        asked = driver.Screen().box->text;
        driver.F(NO);
    });
    begin();
    EXPECT_EQ(asked, moved);
    EXPECT_EQ(firstKey(), L"ALL") << "there is no second question";
    reopen(0, L"");

    // After a start, whoever has slipped is asked again while no point is there.
    switchOffAndOn({{MovedFrom(L"STN1"), NO}});
    // NO may have been a slip, so the question is repeated until a point has been measured from
    // there.
    reopen(NO, MovedFrom(L"STN1"));
    driver.F(1);
    reopen(0, L"");

    carry();
    reopen(YES, moved);
    EXPECT_EQ(driver.Screen().pageMessage, L"Now from STN2: lines begin anew, nothing fits earlier points.");
    ASSERT_EQ(points(L"STN2").size(), 1U);
    // The next station lies 1000 m further east, in the second coordinate.
    EXPECT_EQ(points(L"STN2")[0]->GetPosition().GetOrd2(), points(L"STN1")[0]->GetPosition().GetOrd2() + 1000)
        << "its points do not lie over those of the first one";
}

/** Two rooms would lie on top of each other. */
TEST_F(TotalStationSurveyTest, AsksBeforeTheNextPointWhenItWasCarriedOnDuringTheSurvey)
{
    const StringC MOVED = CarriedFrom(L"STN1");
    auto& station = instrument.totalStation();
    // Hides the helper of the fixture: here the instrument is really put up 9 m away, so that a
    // measurement from there would give other coordinates.
    const auto carry = [&] {
        const auto from = station.station();
        station.moveTo({from.north, from.east + 9, from.height}, station.instrumentHeight());
    };
    // Returns the press as a function, as expectBoxes and told run it themselves. The wait keeps
    // it from counting as a second press of the key before.
    const auto press = [this](int key) {
        return [this, key] {
            driver.Wait(2000);
            driver.F(key);
        };
    };
    const auto count = [] { return points(L"Point*").size(); };
    begin();
    carry();
    // Nothing depends on the first station yet, so carrying it raises no question.
    press(ALL)();
    EXPECT_EQ(count(), 1U) << "nothing was measured from the former place";
    constexpr double ADJUSTED = 0.05;
    // Tilting it slightly while levelling is no reason to ask.
    station.tilt(ADJUSTED);
    station.tilt(0);
    press(ALL)();
    EXPECT_EQ(count(), 2U);

    carry();
    press(STORE)();
    EXPECT_EQ(driver.Screen().pageMessage, L"Measure the distance first.");
    // A tilted instrument cannot measure at all, so this is told before anybody is asked about a
    // move.
    station.tilt(2 * ADJUSTED);
    EXPECT_EQ(told(1, press(ALL)), MessagesT{MSG_NOT_LEVEL});
    station.tilt(0);
    // ESC leaves the question open, and nothing is measured. The same question therefore comes
    // again with the next key, and NO settles it.
    expectBoxes({{MOVED, ESC}}, press(ALL));
    EXPECT_EQ(count(), 2U);
    expectBoxes({{MOVED, NO}}, press(DIST));
    press(STORE)();
    press(ALL)();
    EXPECT_EQ(count(), 4U) << "asked once";
    EXPECT_EQ(points(L"STN*").size(), 1U);

    // While the receiver measures
    instrument.receiver().attachAntenna(true);
    driver.Wait(2000);
    driver.F(5);
    // Carried while the receiver has its turn. The question comes as soon as the total station is
    // to measure.
    carry();
    driver.F(5);
    expectBoxes({{MOVED, YES}}, press(ALL));
    EXPECT_EQ(driver.Screen().pageMessage,
              L"Stored: Point0005. Now from STN2: lines begin anew, nothing fits earlier points.");
    // The first station lies at 1000 and the second at 2000, so 1500 tells their points apart.
    EXPECT_GT(points(L"Point0005").at(0)->GetPosition().GetOrd2(), 1500);

    // Once the survey is left, its opening asks, and nobody else.
    answer(YES);
    driver.F(6, true);
    carry();
    expectBoxes({{CarriedFrom(L"STN2"), YES}}, [this] { begin(); });
    press(ALL)();
    EXPECT_EQ(count(), 6U);
    // STN1, the STN2 of the receiver's turn, and the one made at this opening.
    EXPECT_EQ(points(L"STN*").size(), 3U);
}

/** Otherwise he would measure the rest of his wall without a line. */
TEST_F(TotalStationSurveyTest, SaysThatALineOpenedByHandEndsWithItsStation)
{
    // The line has no code that would begin it anew at the next station. It is closed by the move,
    // and the message has to say that lines begin anew.
    begin();
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_NEW_LINE_QUICK);
    driver.F(ALL);
    driver.Wait(2000);
    auto& station = instrument.totalStation();
    station.moveTo({1000, 1009, 300}, station.instrumentHeight());
    expectBoxes({{CarriedFrom(L"STN1"), YES}}, [this] { driver.F(ALL); });
    EXPECT_EQ(driver.Screen().pageMessage,
              L"Stored: Point0002. Now from STN2: lines begin anew, nothing fits earlier points.");
    EXPECT_EQ(LinesAreasManagerC::Instance()->GetOpenLinesCount(), 0);
}

// The area was opened by its code, and the code stays. So the first point from the next station
// begins a second area, and the message has to tell that the room is not one piece.
TEST_F(TotalStationSurveyTest, WhoMovesInTheMiddleOfARoomReadsThatItsWallEndsThere)
{
    ConfigCodingModelC coding;
    coding.SetLinework(CL_On);
    EXPECT_TRUE(coding.SaveData());
    addCode(L"ROOM", {}, CodeC::IUK_AreaCode);
    begin();
    entered().Type(L"ROOM");
    driver.F(ALL);
    driver.Wait(2000);
    auto& station = instrument.totalStation();
    station.moveTo({1000, 1009, 300}, station.instrumentHeight());
    expectBoxes({{CarriedFrom(L"STN1"), YES}}, [this] { driver.F(ALL); });
    EXPECT_EQ(driver.Screen().pageMessage,
              L"A new area is open. Stored: Point0002, in Area0002. STN2 fits no earlier points.");
    LinesAreasManagerC::Instance()->CloseAllAreas();
}

/** The very same manhole would seem to be a kilometre away. */
TEST_F(TotalStationSurveyTest, WhoIsAskedForTheCodeReadsNoDistanceBetweenStationsThatDoNotFit)
{
    // Chooses a code and measures MH7 with it. Under the next station the same id gets another
    // code, which raises the question for the code.
    const auto measure = [this](const wchar_t* code) {
        entered().Select(DBCommonFunctionsC::GetCode(code, CodeC::IUK_PointCode, false, MeasJob(), false));
        type(L"MH7");
        driver.F(1);
        driver.Wait(2000);
    };
    addCode(L"MH");
    addCode(L"GULLY");
    begin();
    measure(L"MH");
    switchOffAndOn({{MovedFrom(L"STN1"), YES}, {L"Go on with MH?", YES}});
    StringC asked;
    driver.AtModal([&] {
        asked = driver.Screen().lines[0].value;
        driver.F(1);
    });
    measure(L"GULLY");
    // The line has the id alone. A distance would come from the 1000 m that were put between the
    // stations.
    EXPECT_EQ(asked, L"MH7");
}

/** Poles stand along the edge of a field, and he presses STORE at each question. */
TEST_F(TotalStationSurveyTest, ALineBeginsAtAKnownObjectWhichKeepsItsCode)
{
    // For each case: the code that the object has, the code chosen when it is measured again,
    // whether linework is on, the code that it must have afterwards, and the question after a
    // restart.
    struct CaseT {
        const wchar_t* present;
        const wchar_t* chosen;
        ConfigLineworkT linework;
        const wchar_t* stored;
        const wchar_t* goesOn;
    };
    for (const wchar_t* const code : {L"POLE", L"LAMP", L"FENCE", L"EDGE", L"FIELD"})
        addCode(code);
    const auto codeOf = [](const wchar_t* code) {
        return DBCommonFunctionsC::GetCode(code, CodeC::IUK_PointCode, false, MeasJob(), false);
    };
    // The codes are those of points, but the flag lets them draw lines or areas. POLE and LAMP
    // stay without it.
    EXPECT_TRUE(TransactionManagerC::Write([&] {
        codeOf(L"FENCE")->SetStringableFlag(CodeC::SF_Lines);
        codeOf(L"EDGE")->SetStringableFlag(CodeC::SF_Lines);
        codeOf(L"FIELD")->SetStringableFlag(CodeC::SF_Areas);
    }));
    StringC id;
    const auto measure = [&](const wchar_t* code) {
        entered().Select(codeOf(code));
        type(id);
        driver.F(1);
        driver.Wait(2000);
    };
    begin();
    for (const auto& [present, chosen, linework, stored, goesOn] :
         {CaseT{L"POLE", L"EDGE", CL_On, L"POLE", L"Go on with Line0001 (EDGE)? NO ends it."},
          {L"POLE", L"FIELD", CL_On, L"POLE", L"Go on with Area0001 (FIELD)? NO ends it."},
          {L"POLE", L"LAMP", CL_On, L"LAMP", L"Go on with LAMP?"},
          {L"FENCE", L"EDGE", CL_On, L"EDGE", L"Go on with Line0003 (EDGE)? NO ends it."},
          {L"POLE", L"EDGE", CL_Off, L"EDGE", L"Go on with EDGE?"}}) {
        SCOPED_TRACE(StringC(present).ToNarrow() + " " + StringC(chosen).ToNarrow());
        ConfigCodingModelC coding;
        coding.SetLinework(linework);
        EXPECT_TRUE(coding.SaveData());
        // Grows in each round, from P1 to P1P1 and so on, so that each case has a new point.
        id += L"P1";
        measure(present);
        // For the question which code is to count; F1 is pressed without changing anything.
        driver.AtModal([this] { driver.F(1); });
        measure(chosen);
        EXPECT_EQ(DBCommonFunctionsC::GetCodeDescriptor(points(id).front()), codeOf(stored));
        switchOffAndOn({{MovedFrom(L"STN1"), NO}, {goesOn, YES}});
        EXPECT_EQ(entered().GetText(), chosen);
        driver.F(1);
        driver.Wait(2000);
        // Known object and next point are the two corners of the line. It shows that the object
        // has joined although it kept its own code.
        if (StringC(goesOn).Find(L"NO ends it") > 0)
            EXPECT_EQ(ODM::DbFeaturePointsC(MeasJob()).GetAll().back().points.size(), 2U);
        LinesAreasManagerC::Instance()->CloseAllLines();
        LinesAreasManagerC::Instance()->CloseAllAreas();
    }
}

// The manhole ends the kerb. After a move the old kerb cannot go on, so choosing its code must
// open a new line at once.
TEST_F(TotalStationSurveyTest, ALineCutByAnotherCodeIsOverAtTheNextStation)
{
    addCode(L"MH");
    addCode(L"KERB", {}, CodeC::IUK_LineCode);
    ConfigCodingModelC coding;
    coding.SetLinework(CL_On);
    EXPECT_TRUE(coding.SaveData());
    begin();
    const auto measure = [this](const wchar_t* code) {
        entered().Type(code);
        driver.F(1);
        driver.Wait(2000);
        return driver.Screen().pageMessage;
    };
    for (const wchar_t* const code : {L"KERB", L"KERB", L"MH"})
        measure(code);
    switchOffAndOn({{MovedFrom(L"STN1"), YES}, {L"Go on with MH?", YES}});
    EXPECT_EQ(measure(L"KERB").Find(L"A new line is open."), 0) << "without a question";
    LinesAreasManagerC::Instance()->CloseAllLines();
}

// Gathers the lines of two pages by their labels, so the order of the lines does not matter here.
TEST_F(TotalStationSurveyTest, EachLineShowsItsPartOfTheMeasurement)
{
    begin();
    // From the station at 1000/1000/300 these are 30 m north and 40 m east, hence 50 m away, and
    // 10 m up.
    instrument.totalStation().aim({1030, 1040, 310}, 1.3);
    driver.F(2);
    std::map<StringC, std::wstring> shown;
    for (int page = 0; page < 2; ++page, driver.F(6))
        for (const auto& line : driver.Screen().lines)
            shown[line.label] = line.value.Str();
    for (const auto& [label, metres] : {std::pair(L"Horizontal distance", 50),
                                        {L"Height difference", 10},
                                        {L"Easting", 1040},
                                        {L"Northing", 1030},
                                        {L"Height", 310}})
        EXPECT_NEAR(std::stod(shown.at(label)), metres, 0.01) << StringC(label).ToNarrow();
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage, L"Stored: Point0001");
    // The loop has turned on to the third page, whose last line must be the second note, with
    // nothing further below.
    EXPECT_EQ(driver.Screen().lines.back().label, L"Note 2");
    EXPECT_FALSE(driver.Screen().moreBelow) << "the line Linework is hidden";
}

// Both directions of the tilt have to be refused, not just the positive one.
TEST_F(TotalStationSurveyTest, NothingIsMeasuredWhileItStandsTilted)
{
    begin();
    for (const double tilt : {0.01, -0.01}) {
        instrument.totalStation().tilt(tilt);
        EXPECT_EQ(told(1, [this] { driver.F(1); }), MessagesT{MSG_NOT_LEVEL});
    }
    EXPECT_TRUE(points(L"Point*").empty());
}

// The advice stays until the user has done what it asks for. Once the distance is measured, both
// places for messages must be empty.
TEST_F(TotalStationSurveyTest, TellsWhatIsMissingAsLongAsItIs)
{
    switchOnQuickCoding();
    begin();
    EXPECT_EQ(driver.Screen().pageMessage.Find(L"It stands at"), 0) << "not only that quick coding is on";
    driver.F(3);
    EXPECT_EQ(driver.Screen().pageMessage, L"Measure the distance first.");
    driver.F(2);
    EXPECT_EQ(driver.Screen().pageMessage + driver.Screen().message, L"") << "measured";
}

// Measuring and storing sound separately. With the flags at zero neither does, while the point is
// measured all the same.
TEST_F(TotalStationSurveyTest, BeepsAsTheSettingsOfTheOccupationSay)
{
    int beeps = 0;
    RSC::SetBeeper([&](int) { ++beeps; });
    begin();
    driver.F(2);
    EXPECT_EQ(beeps, 1) << "measured";
    driver.F(3);
    EXPECT_EQ(beeps, 2) << "stored";
    CCF::TandemOccupationConfigC settings;
    settings.beepFlags = 0;
    settings.activate(true);
    driver.Wait(2000);
    driver.F(1);
    EXPECT_EQ(points(L"Point*").size(), 2U);
    EXPECT_EQ(beeps, 2);
    // The beeper keeps a reference to the counter of this test, so it is taken back before the
    // test ends.
    RSC::SetBeeper(nullptr);
}

// The station may be deleted outside the survey. It has to be noticed at the next opening, and a
// new station made before anything is measured.
TEST_F(TotalStationSurveyTest, NothingIsMeasuredFromADeletedStation)
{
    GUI::ConfigC& units = *GUI::ConfigC::Instance();
    units.SetUnitDistance(GUI::ConfigC::UD_USFoot);
    begin();
    // 1000 m are 3281 ft and 300 m are 984 ft.
    EXPECT_EQ(driver.Screen().pageMessage,
              L"It stands at 3281 ft, 3281 ft, 984 ft. Points from another place never fit these.");
    units.SetUnitDistance(GUI::ConfigC::UD_Metre);
    driver.F(1);
    GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
    OBS::Settle();
    // As a GNSS instrument lets the user do it.
    const auto station = points(L"STN1").at(0);
    EXPECT_TRUE(
        TransactionManagerC::Write([&] { station->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0); }));
    EXPECT_TRUE(points(L"STN*").empty());
    begin();
    EXPECT_EQ(points(L"STN*").size(), 1U);
}

// Takes setup and station away behind the back of the running survey, as if they had never been
// stored. The next point has to bring both along.
TEST_F(TotalStationSurveyTest, StationThatTheMemoryRefusedComesWithTheNextPoint)
{
    begin();
    JobHelperC job;
    ODM::DbDatabaseC* const database = job.Open(JobHelperC::JUT_MeasJob);
    EXPECT_TRUE(TransactionManagerC::Write([&] {
        ODM::DbApplicationRefC survey = ODM::DbApplicationExtentC(database).SelectElement(nullptr);
        survey->SetInstrumentSetup({});
        points(L"STN1").at(0)->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0);
    }));
    driver.F(1);
    EXPECT_EQ(points(L"Point*").size(), 1U);
    EXPECT_EQ(points(L"STN*").size(), 1U);
}

// A program has set up the station, and its backsight is not known yet. Points are turned once the
// backsight is; another setup that is made while the survey waits must be taken over with the
// distance already measured.
TEST_F(TotalStationSurveyTest, MeasuresWithTheSetupOfAProgram)
{
    constexpr double EAST = std::numbers::pi / 2;
    constexpr int YES = 4;
    using CrsT = SDI::CoordinateReferenceSystemC;
    const CrsT grid{CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_ORTHOMETRIC};
    JobHelperC job;
    ODM::DbDatabaseC* const database = job.Open(JobHelperC::JUT_MeasJob);
    // Uses the named point if there is one, as Church is added twice: first without a position,
    // and later with one.
    const auto add = [&](const StringC& id, const PositionC& position) {
        auto named = DBCommonFunctionsC::GetAbstractPoint(id, database);
        if (named.IsNull()) {
            named = ODM::DbAbstractPointC::CreateAbstractPoint(database);
            named->SetPointId(id);
        }
        const ODM::DbTechnicalPointRefC point = ODM::DbTechnicalPointC::CreateTechnicalPoint(database);
        point->SetAbstractPoint(named);
        point->SetPosition(position);
        point->SetCoordinateClass(PositionC::CLASS_CONTROL);
        return point;
    };
    const auto expectAt = [](const StringC& id, double north, double east) {
        constexpr double NOISE = 0.01;
        const auto stored = points(id);
        ASSERT_EQ(stored.size(), 1U) << id.ToNarrow();
        EXPECT_NEAR(stored[0]->GetPosition().GetOrd1(), north, NOISE) << id.ToNarrow();
        EXPECT_NEAR(stored[0]->GetPosition().GetOrd2(), east, NOISE) << id.ToNarrow();
        // The telescope is 0.7 m below the reflector.
        EXPECT_NEAR(stored[0]->GetPosition().GetOrd3(), 50 + 1.5 + 0.7 - 1.3, NOISE) << id.ToNarrow();
    };
    SDI::OptoSetupDataC data;
    data.SetSetupMethod(SDI::OptoSetupDataC::SETUP_UNKNOWN_BACKSIGHT);
    data.SetInstrumentHeight(1.5);
    ASSERT_TRUE(TransactionManagerC::Write([&] {
        const ODM::DbOptoInstrumentSetupRefC setup =
            ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(database);
        setup->SetStationTechPoint(add(L"Pillar", {grid, {2000, 3000, 50}}));
        const ODM::DbApplicationRefC program =
            ODM::DbApplicationC::CreateApplication(database, L"Setup", 0, CMD_SETUP);
        program->SetInstrumentSetup(setup);
        // The mark as an unknown backsight and the link to the program are what the later check
        // finds it by.
        const auto backsight = add(L"Church", {});
        backsight->ModifyStatus(ODM::DbTechnicalPointC::ST_UnknownBacksight, 0);
        backsight->SetCreatorApplication(program);
        auto* const measurement = ODM::DbOptoMeasurementC::CreateOptoMeasurement(database);
        measurement->SetApplication(program);
        measurement->SetOptoInstrumentSetup(setup);
        measurement->SetResultTechPoint(backsight);
    }));
    ChildrenCommandC::OfTotalStation()->SetSystemRamSetupData(data);
    EXPECT_EQ(ChildrenCommandC::OfTotalStation()->GetSystemRamSetupData(), data);

    begin();
    EXPECT_LT(driver.Screen().message.Find(L"new V"), 0);
    driver.F(1);
    // Without a backsight the direction counts as north, so 50 m are added to the first
    // coordinate.
    expectAt(L"Point0001", 2050, 3000);
    // The church stands in the east.
    ODM::DbTechnicalPointRefC church;
    ASSERT_TRUE(TransactionManagerC::Write([&] { church = add(L"Church", {grid, {2000, 4000, 0}}); }));
    driver.F(2);
    answer(YES);
    // Church lies straight to the east, so everything turns by a quarter circle. The point stored
    // before moves from 2050/3000 to 2000/3050, and so does the distance that waits.
    DBCommonFunctionsC::CheckUnknownBacksightPoint(database, church, true);
    expectAt(L"Point0001", 2000, 3050);
    driver.F(3);
    expectAt(L"Point0002", 2000, 3050);
    EXPECT_NEAR(ChildrenCommandC::OfTotalStation()->GetSystemRamSetupData().GetDeltaAzimuthCorrection(), EAST,
                1e-9);

    // What programs hear of the sensor
    unsigned short measurement = 0;
    PositionC live;
    // Tries the numbers of measurements until one has a position. It ends when the counter runs
    // over to zero, so it cannot loop for ever.
    while (!CPI::Sensor()->GetPosition(measurement, live) && ++measurement != 0)
        ;
    EXPECT_NEAR(live.GetOrd1(), 2000, 0.01);
    EXPECT_NEAR(live.GetOrd2(), 3050, 0.01);
    EXPECT_NEAR(live.GetOrd3(), 50.9, 0.01);

    // A setup on another pillar, made while the survey waits beneath.
    driver.F(6);
    driver.F(2);
    // Another program in front, while a distance measured from the old setup still waits in the
    // survey.
    run(CMD_SETUP);
    ODM::DbOptoInstrumentSetupRefC setup;
    ASSERT_TRUE(TransactionManagerC::Write([&] {
        setup = ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(database);
        PositionC pillar(grid, {5000, 5000, 50});
        // Together these give 0.5, as 0.3 squared and 0.4 squared make 0.25. The point cannot be
        // better than that.
        pillar.SetQuality({0.3, 0.4});
        setup->SetStationTechPoint(add(L"Pillar2", pillar));
        setup->SetOptoSetupData(data);
    }));
    GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
    OBS::Settle();
    const StringC east = driver.Screen().lines[2].value;
    driver.F(3);
    expectAt(L"Point0003", 5050, 5000);
    // What the page showed before STORE is what is stored, to the millimetre.
    EXPECT_EQ(StringC().Format(L"%.3f", points(L"Point0003").at(0)->GetPosition().GetOrd2()), east);
    EXPECT_NEAR(points(L"Point0003").at(0)->GetPosition().GetCQ(PositionC::CQ_BOTH), 0.5, 0.01)
        << "no better than its station";
    EXPECT_EQ(
        ODM::DbApplicationRefC(points(L"Point0003").at(0)->GetCreatorApplication())->GetInstrumentSetup(),
        setup);
}

// The reflector is drawn once a distance exists. Moving the map pushes symbols out of sight, and
// the shifted F4 or opening the survey anew brings them back.
TEST_F(TotalStationSurveyTest, MapShowsStationAndReflector)
{
    using BitmapT = RSC::BitmapManagerC;
    openMap();
    EXPECT_TRUE(isSeen(BitmapT::P_STATION1));
    EXPECT_FALSE(isSeen(BitmapT::BE_ROVER));
    driver.F(2);
    EXPECT_TRUE(isSeen(BitmapT::BE_ROVER));
    driver.F(3);
    EXPECT_EQ(driver.Screen().pageMessage, L"Stored: Point0001. Reflector height 1.300 m.");
    for (int step = 0; step < 5; ++step)
        driver.Key(GUI::KEYCODE_LEFT);
    EXPECT_FALSE(isSeen(BitmapT::BE_ROVER));
    driver.F(4, true);
    EXPECT_TRUE(isSeen(BitmapT::BE_ROVER));
    for (int step = 0; step < 5; ++step)
        driver.Key(GUI::KEYCODE_LEFT);
    EXPECT_FALSE(isSeen(BitmapT::P_STATION1));
    GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
    OBS::Settle();
    answer(6);
    openMap();
    EXPECT_TRUE(isSeen(BitmapT::P_STATION1)) << "wherever it was left";
}

// The job has a system of a receiver without a projection. The local coordinates of the total
// station cannot be converted with it, and the map has to show them as they are.
TEST_F(TotalStationSurveyTest, MapShowsLocalCoordinatesInAJobOfAReceiver)
{
    using SetT = ODM::DbTransformationSetC;
    ODM::DbDatabaseC* const systems = AppSystemInfoC::Instance()->GetCoordSysDatabase();
    SetT wgs84;
    ASSERT_TRUE(TransactionManagerC::Write([&] {
        auto* const set = SetT::CreateTransformationSet(
            systems, SetT(SetT::TSK_WGS84, L"WGS84", ODM::CS_PREDEFINED, {}, 0, SetT::RDK_None));
        set->SetReferenceEllipsoid(ODM::DbEllipsoidExtentC(systems).SelectElement(nullptr));
        wgs84 = *set;
    }));
    JobHelperC job;
    ASSERT_TRUE(job.Open(JobHelperC::JUT_MeasJob));
    // Set for the whole system before the map opens, so that it finds this one in force.
    AppSystemInfoC::Instance()->SetCurrentTransformationSet(&wgs84, true);
    openMap();
    EXPECT_TRUE(isSeen(RSC::BitmapManagerC::P_STATION1));
    driver.F(1);
    EXPECT_TRUE(isSeen(RSC::BitmapManagerC::P_MEAS));
}

// A distance is valid for the direction in which it was measured. When the telescope turns, it has
// to disappear, or STORE would join an old distance to a new direction.
TEST_F(TotalStationSurveyTest, DistanceBelongsToItsSight)
{
    const auto values = [this] {
        std::vector<std::wstring> shown;
        for (const auto& line : driver.Screen().lines)
            shown.push_back(line.value.Str());
        return shown;
    };
    begin();
    constexpr size_t HORIZONTAL = 2, DISTANCE = 4;
    instrument.totalStation().aim({1000, 1050, 301}, 1.3);
    driver.Wait(500);
    // Angles are shown in gon, 400 to the circle: east is 100 and south is 200.
    EXPECT_EQ(values()[HORIZONTAL], L"100.000");
    EXPECT_EQ(values()[DISTANCE], L"");

    driver.F(2);
    driver.Wait(500);
    EXPECT_NE(values()[DISTANCE], L"");
    instrument.totalStation().aim({950, 1000, 301}, 1.3);
    driver.Wait(500);
    EXPECT_EQ(values()[HORIZONTAL], L"200.000");
    EXPECT_EQ(values()[DISTANCE], L"");
    driver.F(3);
    // The key was pressed with the distance gone, so nothing may be stored.
    EXPECT_TRUE(points(L"Point*").empty());
}

// A good height is kept for the next survey. A refused one is neither kept nor dropped, but stays
// in its line while another application is in front.
TEST_F(TotalStationSurveyTest, NextSurveyBeginsWithTheHeightOfTheReflector)
{
    begin();
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"1.8");
    driver.F(6);
    EXPECT_EQ(driver.Screen().lines[1].value, L"1.800") << "on the next page too";
    GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
    OBS::Settle();
    begin();
    EXPECT_EQ(driver.Screen().lines[1].value, L"1.800");
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"2000");
    run(CMD_DATA_MANAGEMENT);
    GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
    OBS::Settle();
    EXPECT_EQ(driver.Screen().lines[1].value, L"2000") << "refused, it stays to be put right";
}

// A typed value may land in the wrong line. The message of the point names what was replaced, so
// that a slip is seen before the user walks on.
TEST_F(TotalStationSurveyTest, WhatAnEntryReplacesIsToldBesideThePoint)
{
    begin();
    const auto measure = [this](const wchar_t* typed) {
        // Here the return opens or ends a line, so the text holds several entries, one behind the
        // other.
        driver.Type(typed);
        driver.F(1);
        driver.Wait(100);
        const GUI::ScreenT screen = driver.Screen();
        EXPECT_TRUE(screen.message.IsEmpty() || screen.isMessageLater) << "else the page covers it";
        driver.Wait(5000);
        return std::pair(screen.pageMessage, screen.message);
    };
    using ToldT = std::pair<StringC, StringC>;
    // The second entry goes into the same line as the first: 1.6 was meant as a height and has
    // become the id in place of 101.
    EXPECT_EQ(measure(L"101\r1.6"), ToldT(L"Stored: 1.6, not 101", L"Point id 1.6 in place of 101."));
    EXPECT_EQ(driver.Screen().pageMessage, L"Stored: 1.6, not 101") << "it stays until the next key";
    EXPECT_EQ(measure(L"102\r1.8\r102").first, L"Stored: 102") << "he has corrected it himself";
    EXPECT_EQ(measure(L"").first, L"Stored: 103");
    driver.Key(GUI::KEYCODE_DOWN);
    EXPECT_EQ(measure(L"1.5").second, L"Reflector height 1.500 m in place of 1.300 m.");
    EXPECT_EQ(measure(L"20").second, L"Reflector height 20.000 m in place of 1.500 m.");
    // To three decimals 20.0004 and 20 read alike, so a message about the change would only
    // confuse.
    EXPECT_EQ(measure(L"20.0004").second, L"") << "both look the same";
    measure(L"0");
    EXPECT_EQ(measure(L"12").second, L"Reflector height 12.000 m in place of 0.000 m.");
    EXPECT_EQ(measure(L"").second, L"");
}

// Tells what the survey goes on with under many conditions. It looks for the last new point and
// its line; later checks and corrections of codes must not lead it astray.
TEST_F(TotalStationSurveyTest, SurveyGoesOnWhereTheLastOneHasStopped)
{
    ConfigCodingModelC coding;
    coding.SetLinework(CL_On);
    EXPECT_TRUE(coding.SaveData());
    addCode(L"WALL", {}, CodeC::IUK_LineCode);
    addCode(L"TREE");
    // The number of corners of each line or area in the job, so a new line shows as a new entry.
    const auto corners = [] {
        std::vector<std::size_t> counts;
        for (const auto& line : ODM::DbFeaturePointsC(MeasJob()).GetAll())
            counts.push_back(line.points.size());
        return counts;
    };
    using CountsT = std::vector<std::size_t>;
    // The mark StationAsked keeps the question about the move away, which is tested elsewhere.
    // With isAsked it is cleared, and the question may come.
    const auto leave = [](bool isAsked = false) {
        GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
        OBS::Settle();
        MeasJob()->SetSpecificParameter("StationAsked", isAsked ? L"" : L"1");
    };
    const auto reopen = [&](bool isAsked = false) {
        leave(isAsked);
        begin();
    };
    // Unlike reopen, this forgets the open job and its lines, so that the survey has to ask before
    // it goes on.
    const auto restart = [&](int key, const StringC& question) {
        leave();
        JobManagementControllerC::ResetDatabase(JM_Measurement);
        LinesAreasManagerC::Cleanup();
        driver.AtModal([&, key, question] {
            EXPECT_EQ(driver.Screen().box->text, question);
            driver.F(key);
        });
        begin();
    };
    // Replaces the code of a stored point and marks it as corrected, as an edit in the data
    // management would.
    const auto giveCode = [this](const wchar_t* id, const wchar_t* code) {
        EXPECT_TRUE(TransactionManagerC::Write([&] {
            const auto tree =
                DBCommonFunctionsC::GetCode(code, CodeC::IUK_PointCode, false, MeasJob(), false);
            StoreCode({tree, {}, CodeToStoreT::CF_Replace}, points(id).front(), 0);
            NoteCorrected(CodeOf(points(id).front()));
        }));
    };
    begin();
    entered().Type(L"TREE");
    type(L"T1");
    driver.F(1);
    driver.Wait(2000);
    entered().Type(L"WALL");
    type(L"EG-01");
    driver.F(1);
    driver.Wait(2000);
    driver.F(1);
    // The first round corrects nothing. In the second a corner gets the code TREE, yet the wall
    // goes on, because it was the line that the user was drawing.
    for (const wchar_t* const correctedTo : {L"", L"TREE"}) {
        if (*correctedTo)
            giveCode(L"EG-02", correctedTo);
        reopen();
        EXPECT_EQ(driver.Screen().pageMessage, L"Going on with Line0001 (WALL).") << correctedTo;
        EXPECT_EQ(entered().GetText(), L"WALL");
    }
    driver.F(1);
    restart(4, L"Go on with Line0001 (WALL)? NO ends it.");
    EXPECT_EQ(entered().GetText(), L"WALL");
    driver.F(1);
    // One line with four corners, EG-01 to EG-04, so neither reopening nor the restart has cut it.
    EXPECT_EQ(corners(), CountsT{4});
    EXPECT_EQ(points(L"EG-0*").size(), 4U);
    driver.Wait(2000);
    // T1 is measured again as a check. It is no new point, so the wall stays what the survey
    // offers to go on with.
    type(L"T1");
    answer(6);
    driver.F(1);
    EXPECT_EQ(points(L"T1").size(), 3U) << "with the mean";

    // A point is checked next morning.
    restart(6, L"Go on with Line0001 (WALL)? NO ends it.");
    EXPECT_EQ(driver.Screen().pageMessage, L"No code is chosen.") << "the next wall needs it";
    for (int opened = 0; opened < 2; ++opened) {
        EXPECT_EQ(entered().GetText(), L"") << "also when the survey is opened again";
        reopen();
    }
    // After NO there is no code, and this point must not be joined to the wall.
    driver.F(1);
    EXPECT_EQ(corners(), CountsT{4});

    entered().Type(L"TREE");
    driver.Wait(2000);
    driver.F(1);
    restart(4, L"Go on with TREE?");
    EXPECT_EQ(entered().GetText(), L"TREE");
    // A choice made after the last point counts more than the code of that point, also the choice
    // to have none.
    for (const auto* const chosen : {L"WALL", L""}) {
        entered().Type(chosen);
        reopen();
        EXPECT_EQ(entered().GetText(), chosen) << "chosen since the last point";
    }

    // Carried on while it is switched on: the code stays, and begins another line.
    entered().Type(L"WALL");
    driver.F(1);
    std::size_t lines = corners().size();
    // The move is answered once by way of the first page and once from the main menu. Either way
    // the code is kept, and the next point adds exactly one line.
    for (const bool byMainMenu : {false, true}) {
        carry();
        answer(4);
        driver.Key(GUI::KEYCODE_ESC);
        answer(4);
        if (byMainMenu)
            reopen(true);
        else
            driver.F(1);
        EXPECT_EQ(driver.Screen().pageMessage.Find(L"Now from STN"), 0);
        driver.Wait(2000);
        EXPECT_EQ(entered().GetText(), L"WALL") << byMainMenu;
        driver.F(1);
        EXPECT_EQ(corners().size(), ++lines) << byMainMenu;
    }

    // A line that only the wrong code has begun
    LinesAreasManagerC::Instance()->CloseAllLines();
    driver.Wait(2000);
    // Both changes go into one transaction, so the code can draw lines as soon as it exists.
    EXPECT_TRUE(TransactionManagerC::Write([this] {
        addCode(L"FENCE");
        DBCommonFunctionsC::GetCode(L"FENCE", CodeC::IUK_PointCode, false, MeasJob(), false)
            ->SetStringableFlag(CodeC::SF_Lines);
    }));
    entered().Type(L"FENCE");
    type(L"L1");
    driver.F(1);
    // The only corner gets another code, so the fence was a mistake as a whole, and no line is
    // left to go on with.
    giveCode(L"L1", L"TREE");
    reopen();
    EXPECT_EQ(driver.Screen().pageMessage, L"Going on with TREE.");
    EXPECT_EQ(LinesAreasManagerC::Instance()->GetOpenLinesCount(), 0);

    // Trees measured along a line that was opened by hand are no corrected corners.
    driver.Wait(2000);
    // This line was opened by hand, where any code may stand at a corner. The tree is thus no
    // correction, and its code goes on.
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_FUNC_REOPEN_LAST_LINE_QUICK_ID);
    entered().Type(L"TREE");
    answer(YES);
    driver.F(1);
    reopen();
    EXPECT_EQ(entered().GetText(), L"TREE");
    LinesAreasManagerC::Instance()->CloseAllLines();
}

// The last corner of the fence was really the first of the wall. Once it is corrected and taken
// out of the fence, the survey has to go on with its new code.
TEST_F(TotalStationSurveyTest, WhoTakesTheFirstPointOfTheWallOutOfTheFenceGoesOnWithTheWall)
{
    ConfigCodingModelC coding;
    coding.SetLinework(CL_On);
    EXPECT_TRUE(coding.SaveData());
    const auto codeOf = [](const wchar_t* code) {
        return DBCommonFunctionsC::GetCode(code, CodeC::IUK_PointCode, false, MeasJob(), false);
    };
    for (const wchar_t* const code : {L"FENCE", L"WALL"}) {
        addCode(code);
        EXPECT_TRUE(TransactionManagerC::Write([&] { codeOf(code)->SetStringableFlag(CodeC::SF_Lines); }));
    }
    // Marks the station as asked about, so that no question interferes with the next opening.
    const auto quit = [] {
        GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
        OBS::Settle();
        MeasJob()->SetSpecificParameter("StationAsked", L"1");
    };
    // A line whose only corner is taken out has no other code.
    for (const auto& [corners, goesOn, open] :
         {std::tuple(3, L"Going on with WALL.", 0), {1, L"Going on with Line0002 (WALL).", 1}}) {
        begin();
        entered().Type(L"FENCE");
        for (int i = 0; i < corners; ++i) {
            instrument.totalStation().aim({1010. + 10 * i, 1020, 300}, 1.3);
            driver.Wait(2000);
            driver.F(1);
        }
        // Found as the last entry, since the points come in the order in which they were stored.
        const auto last = points(L"Point*").back();
        quit();
        EXPECT_TRUE(TransactionManagerC::Write([&] {
            StoreCode({codeOf(L"WALL"), {}, CodeToStoreT::CF_Replace}, last, 0);
            NoteCorrected(CodeOf(last));
        }));
        GUI::AppMgntC::SetActiveApp(new DataManagementAppC);
        OBS::Settle();
        driver.F(6);
        driver.F(3);
        while (driver.Screen().tabs.at(driver.Screen().tab).text != L"Points")
            driver.F(6);
        // F4 takes the marked corner out, after its question is answered, and F1 accepts the
        // changed line.
        answer(4);
        driver.F(4);
        driver.F(1);
        quit();
        begin();
        EXPECT_EQ(driver.Screen().pageMessage, goesOn);
        EXPECT_EQ(LinesAreasManagerC::Instance()->GetOpenLinesCount(), open);
        quit();
    }
}

// A corner that exists already is measured once more behind the last new one. Which area to go on
// with must then follow from the last new point and the area that it belongs to.
TEST_F(TotalStationSurveyTest, AfterAStartTheAreaGoesOnBehindACorrectedCorner)
{
    ConfigCodingModelC coding;
    coding.SetLinework(CL_On);
    EXPECT_TRUE(coding.SaveData());
    begin();
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_NEW_AREA_QUICK);
    const auto measure = [this](const wchar_t* id, double north) {
        instrument.totalStation().aim({north, 1020, 300}, 1.3);
        driver.Wait(2000);
        type(id);
        driver.F(1);
    };
    const auto askedAfterStart = [this] {
        GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
        OBS::Settle();
        MeasJob()->SetSpecificParameter("StationAsked", L"1");
        JobManagementControllerC::ResetDatabase(JM_Measurement);
        LinesAreasManagerC::Cleanup();
        StringC asked;
        driver.AtModal([&] {
            asked = driver.Screen().box->text;
            driver.F(NO);
        });
        begin();
        return asked;
    };
    measure(L"A1", 1010);
    measure(L"A2", 1020);
    measure(L"A3", 1030);
    measure(L"A4", 1040);
    measure(L"A2", 1020);
    // A4 is the last new point and belongs to this area, and A2 was only checked.
    EXPECT_EQ(askedAfterStart(), L"Go on with Area0001? NO ends it.");
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_NEW_AREA_QUICK);
    measure(L"A1", 1010);
    measure(L"A2", 1020);
    measure(L"A3", 1030);
    measure(L"A2", 1020);
    // The second area has none but known points. The last new one, A4, is in the first area, so
    // there is nothing to ask about.
    EXPECT_EQ(askedAfterStart(), L"") << "the last new point is in another area than the corrected one";
    LinesAreasManagerC::Instance()->CloseAllAreas();
}

// Corners are removed in the data management before the restart. An area that was still open goes
// on as long as enough of it is left; one that was closed, or has lost its only corner, leaves
// just the code.
TEST_F(TotalStationSurveyTest, AfterAStartTheAreaGoesOnWithoutTheCornersThatWereTakenOut)
{
    ConfigCodingModelC coding;
    coding.SetLinework(CL_On);
    EXPECT_TRUE(coding.SaveData());
    addCode(L"PITCH");
    EXPECT_TRUE(TransactionManagerC::Write([] {
        DBCommonFunctionsC::GetCode(L"PITCH", CodeC::IUK_PointCode, false, MeasJob(), false)
            ->SetStringableFlag(CodeC::SF_Areas);
    }));
    begin();
    struct CaseT {
        int corners;
        int above;  // corners that were measured after the one taken out
        int takenOut;
        bool isClosed;
        const wchar_t* goesOn;
    };
    // In the second case the corner before the last is removed, in the sixth the last two. The
    // third takes away the only corner there is.
    for (const auto& [corners, above, takenOut, isClosed, goesOn] :
         {CaseT{4, 0, 1, false, L"Area0001 (PITCH)"},
          {4, 1, 1, false, L"Area0002 (PITCH)"},
          // The user did not want to go on with the area before.
          {1, 0, 1, false, L"PITCH"},
          {4, 0, 1, true, L"PITCH"},
          {4, 1, 1, true, L"PITCH"},
          {4, 0, 2, false, L"Area0006 (PITCH)"}}) {
        SCOPED_TRACE(StringC(goesOn).ToNarrow() + ", " + std::to_string(above));
        entered().Type(L"PITCH");
        for (int i = 0; i < corners; ++i) {
            instrument.totalStation().aim({1010. + 10 * i, 1020, 300}, 1.3);
            driver.Wait(2000);
            driver.F(1);
        }
        if (isClosed)
            LinesAreasManagerC::Instance()->CloseAllAreas();
        GUI::AppMgntC::SetActiveApp(new DataManagementAppC);
        OBS::Settle();
        driver.F(6);
        driver.F(6);
        driver.F(3);
        while (driver.Screen().tabs.at(driver.Screen().tab).text != L"Points")
            driver.F(6);
        // Moves the mark away from the last corner, which is where the list begins.
        for (int i = 0; i < above; ++i)
            driver.Key(GUI::KEYCODE_DOWN);
        for (int i = 0; i < takenOut; ++i) {
            answer(4);
            driver.F(4);
        }
        driver.F(1);
        GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
        OBS::Settle();
        // A name in brackets means that a line or area is offered, and such questions end with the
        // words about NO. The question for a mere code has no such end.
        switchOffAndOn(
            {{MovedFrom(L"STN1"), NO},
             {StringC(L"Go on with ") + goesOn + (StringC(goesOn).Find(L"(") > 0 ? L"? NO ends it." : L"?"),
              NO}});
    }

    // The corner that it shares with the area beside was added there behind the last one.
    const auto measureTwo = [this] {
        entered().Type(L"PITCH");
        for (int i = 0; i < 2; ++i) {
            instrument.totalStation().aim({1010. + 10 * i, 1040, 300}, 1.3);
            driver.Wait(2000);
            driver.F(1);
        }
    };
    measureTwo();
    LinesAreasManagerC::Instance()->CloseAllAreas();
    // The cases above have stored 21 points and measureTwo two more, so this is the second corner
    // of the area beside.
    constexpr auto END_BESIDE = L"Point0023";
    struct AddedT {
        const wchar_t* corner;
        bool isClosed;
        const wchar_t* goesOn;
    };
    for (const auto& [corner, isClosed, goesOn] : {AddedT{L"Point0001", false, L"Area0008 (PITCH)"},
                                                   {END_BESIDE, false, L"Area0009 (PITCH)"},
                                                   {L"Point0001", true, L"PITCH"}}) {
        SCOPED_TRACE(StringC(goesOn).ToNarrow());
        measureTwo();
        // Puts an existing point into the open area without measuring it, so the last corner of
        // the area is no longer its newest point.
        EXPECT_TRUE(TransactionManagerC::Write(
            [added = points(corner).at(0)] { MeasResultsC::AddPointToOpenAreas(added, MeasJob(), false); }));
        if (isClosed)
            LinesAreasManagerC::Instance()->CloseAllAreas();
        switchOffAndOn(
            {{MovedFrom(L"STN1"), NO},
             {StringC(L"Go on with ") + goesOn + (StringC(goesOn).Find(L"(") > 0 ? L"? NO ends it." : L"?"),
              NO}});
    }
}

// Editing the height stores another place for the last corner. This must not look like a new point
// of the wall, which the user had closed.
TEST_F(TotalStationSurveyTest, AfterAStartALineIsOverAlsoWhenItsLastCornerWasLevelled)
{
    ConfigCodingModelC coding;
    coding.SetLinework(CL_On);
    EXPECT_TRUE(coding.SaveData());
    addCode(L"WALL", {}, CodeC::IUK_LineCode);
    begin();
    entered().Type(L"WALL");
    for (const double east : {1010., 1020.}) {
        instrument.totalStation().aim({east, 1020, 300}, 1.3);
        driver.F(1);
        driver.Wait(2000);
    }
    LinesAreasManagerC::Instance()->CloseAllLines();
    GUI::AppMgntC::SetActiveApp(new DataManagementAppC);
    OBS::Settle();
    driver.F(2);
    driver.Type(L"Point0002");
    for (int i = 0; i < 3; ++i)
        driver.Key(GUI::KEYCODE_DOWN);
    driver.Type(L"300.5");
    driver.F(1);
    GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
    OBS::Settle();
    // Only the question of the move is expected: the wall is over, and no code is offered.
    switchOffAndOn({{MovedFrom(L"STN1"), NO}});
}

// A line that was opened by hand may still be empty when the instrument is switched off. It has to
// be offered first, before the line or the code of the last point.
TEST_F(TotalStationSurveyTest, AfterAStartTheLineOpenedByHandComesFirst)
{
    ConfigCodingModelC coding;
    coding.SetLinework(CL_On);
    EXPECT_TRUE(coding.SaveData());
    addCode(L"TREE");
    addCode(L"WALL", {}, CodeC::IUK_LineCode);
    const StringC MOVED = MovedFrom(L"STN1");
    const auto measure = [this] {
        driver.F(1);
        driver.Wait(2000);
    };
    const auto run = [](unsigned long command) {
        CommandFactoryContainerC::Instance()->ExecuteCommand(command);
        OBS::Settle();
    };
    // Counts different points, so a corner that stands in the outline twice counts once. An
    // unknown name gives zero.
    const auto corners = [](const wchar_t* id) {
        const auto feature = DBCommonFunctionsC::CheckIfFeatureExistsRef(id, MeasJob(), false);
        for (const auto& each : ODM::DbFeaturePointsC(MeasJob()).GetAll())
            if (each.feature == feature.GetUniqueId())
                return std::set(each.points.begin(), each.points.end()).size();
        return std::size_t();
    };
    begin();
    entered().Type(L"TREE");
    measure();
    run(CMD_NEW_AREA_QUICK);
    // Both offers are declined in turn: first the area, then the code of the last point. Declining
    // must not delete the area, as the next restart offers it again.
    switchOffAndOn({{MOVED, NO}, {L"Go on with Area0001? NO ends it.", NO}, {L"Go on with TREE?", NO}});
    switchOffAndOn({{MOVED, NO}, {L"Go on with Area0001? NO ends it.", YES}});
    EXPECT_EQ(driver.Screen().pageMessage, L"Going on with Area0001 (TREE).");
    EXPECT_EQ(entered().GetText(), L"TREE") << "as if nobody had stopped";
    GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
    OBS::Settle();
    expectBoxes({{MOVED, NO}}, [this] { begin(); });
    EXPECT_EQ(entered().GetText(), L"TREE") << "also when he has left the survey since";
    switchOffAndOn({{MOVED, NO}, {L"Go on with Area0001? NO ends it.", YES}});
    measure();
    // Its first corner, after three restarts with the area still empty.
    EXPECT_EQ(corners(L"Area0001"), 1U);

    entered().Type(L"WALL");
    measure();
    run(CMD_NEW_AREA_QUICK);
    switchOffAndOn({{MOVED, NO}, {L"Go on with Area0002? NO ends it.", YES}});
    // The code of a line cannot be kept here: the next point would open a wall beside the area
    // that the user has agreed to.
    EXPECT_EQ(entered().GetText(), L"") << "a wall would begin beside the area";
    LinesAreasManagerC::Instance()->CloseAllAreas();
    run(CMD_NEW_LINE_QUICK);
    switchOffAndOn({{MOVED, NO}, {L"Go on with Line0002 (WALL)? NO ends it.", NO}});
    entered().Type(L"WALL");
    measure();
    LinesAreasManagerC::Instance()->OpenLine(
        DBCommonFunctionsC::CheckIfFeatureExistsRef(L"Line0001", MeasJob(), false));
    // The wall of his last point was open beside it.
    switchOffAndOn({{MOVED, NO},
                    {L"Go on with Line0003 (WALL)? NO ends it.", YES},
                    {L"Go on with Line0001 (WALL)? NO ends it.", YES}});
    EXPECT_EQ(driver.Screen().pageMessage, L"Going on with Line0003 (WALL), Line0001 (WALL).");
    measure();
    EXPECT_EQ(corners(L"Line0001"), 2U);
    EXPECT_EQ(corners(L"Line0003"), 2U);

    // While linework is off, no point can have the code of a line.
    coding.SetLinework(CL_Off);
    // With linework off the code cannot be given to a point, so the line goes on without one.
    EXPECT_TRUE(coding.SaveData());
    LinesAreasManagerC::Instance()->CloseAllLines();
    LinesAreasManagerC::Instance()->OpenLine(
        DBCommonFunctionsC::CheckIfFeatureExistsRef(L"Line0001", MeasJob(), false));
    switchOffAndOn({{MOVED, NO}, {L"Go on with Line0001 (WALL)? NO ends it.", YES}});
    EXPECT_EQ(entered().GetText(), L"");
    measure();
    EXPECT_EQ(corners(L"Line0001"), 3U);
    coding.SetLinework(CL_On);
    EXPECT_TRUE(coding.SaveData());

    // No line leads on from the former station, but an empty one can begin at the next.
    LinesAreasManagerC::Instance()->OpenLine(
        DBCommonFunctionsC::CheckIfFeatureExistsRef(L"Line0001", MeasJob(), false));
    LinesAreasManagerC::Instance()->OpenLine(
        DBCommonFunctionsC::CheckIfFeatureExistsRef(L"Line0002", MeasJob(), false));
    // Line0001 has corners from the old station and cannot lead on from the new one. Line0002 is
    // still empty and fits any station, so it alone is offered.
    switchOffAndOn({{MOVED, YES}, {L"Go on with Line0002 (WALL)? NO ends it.", YES}});
    measure();
    EXPECT_EQ(corners(L"Line0001"), 3U);
    EXPECT_EQ(corners(L"Line0002"), 1U);
    LinesAreasManagerC::Instance()->CloseAllLines();

    // Each corner has the code, also behind a start between two pitches.
    addCode(L"PITCH");
    EXPECT_TRUE(TransactionManagerC::Write([] {
        DBCommonFunctionsC::GetCode(L"PITCH", CodeC::IUK_PointCode, false, MeasJob(), false)
            ->SetStringableFlag(CodeC::SF_Areas);
    }));
    entered().Type(L"PITCH");
    measure();
    run(CMD_NEW_AREA_QUICK);
    // PITCH draws areas, and the area opened by hand is to have the same code at each corner. So
    // the code stays, unlike that of the wall before.
    switchOffAndOn({{MovedFrom(L"STN2"), NO}, {L"Go on with Area0004? NO ends it.", YES}});
    EXPECT_EQ(entered().GetText(), L"PITCH");
    measure();
    EXPECT_EQ(corners(L"Area0004"), 1U);
    LinesAreasManagerC::Instance()->CloseAllAreas();
}

// After a move the code may go on, but its line may not. A value that numbers the line has to be
// dropped with it, while a value that describes a tree stays.
TEST_F(TotalStationSurveyTest, FromTheNextStationACodeGoesOnWithoutItsLine)
{
    ConfigCodingModelC coding;
    coding.SetLinework(CL_On);
    // Makes the first value of a code decide which line a point belongs to.
    coding.SetStringAttrib(1);
    coding.SetAttributesSetting(CAT_LastUsed);
    EXPECT_TRUE(coding.SaveData());
    addTree(false);
    addCode(L"WALL", {}, CodeC::IUK_LineCode);
    EXPECT_TRUE(TransactionManagerC::Write([] {
        auto* const number = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(MeasJob());
        number->SetCodeDescriptor(
            DBCommonFunctionsC::GetCode(L"WALL", CodeC::IUK_LineCode, false, MeasJob(), false));
        number->SetValueType(ODM::DbVariantC::VT_WString);
    }));
    const auto countLines = [] { return ODM::DbFeaturePointsC(MeasJob()).GetAll().size(); };
    const ODM::DbVariantC none;
    begin();
    int station = 1;
    for (const StringC code : {L"WALL", L"TREE"})
        for (const int answer : {YES, NO}) {
            SCOPED_TRACE(code.ToNarrow() + (answer == YES ? ", YES" : ", NO"));
            // The number of the station serves as the value, so each round has one of its own.
            const ODM::DbVariantC value(ODM::DbVariantC::VT_WString, StringC().Format(L"%d", station));
            entered().Type(code);
            entered().SetValue(value, 0);
            driver.F(1);
            driver.Wait(2000);
            const auto lines = countLines();
            switchOffAndOn({{MovedFrom(StringC().Format(L"STN%d", station)), YES},
                            {L"Go on with " + code + L"?", answer}});
            // Each round moves on by one station, whatever the answer about the code is.
            const StringC now = StringC().Format(
                L"Now from STN%d: lines begin anew, nothing fits earlier points.", ++station);
            EXPECT_EQ(driver.Screen().pageMessage, answer == YES ? now : L"No code. " + now);
            EXPECT_EQ(entered().GetText(), answer == YES ? code : StringC());
            if (answer == YES)
                EXPECT_EQ(entered().GetValues().at(0), code == L"WALL" ? none : value)
                    << "its number would lead back to the former line";
            driver.F(1);
            driver.Wait(2000);
            // A new line arises only in the one case where the code draws lines and the user goes
            // on with it.
            EXPECT_EQ(countLines(), lines + (answer == YES && code == L"WALL"));
        }
    LinesAreasManagerC::Instance()->CloseAllLines();
}

/** Whoever wants to look at the page before may have carried the instrument on. */
TEST_F(TotalStationSurveyTest, EscLeadsBackFromTheQuestionOfTheMove)
{
    // ESC at the question is no answer. It leads back to the first page, nothing is changed in the
    // job, and the same question has to come again.
    const StringC MOVED = MovedFrom(L"STN1"), CARRIED = CarriedFrom(L"STN1");
    constexpr auto STILL =
        L"STN2 has no points yet. Is the instrument still on STN1, or moved from there or set up anew?";
    constexpr int STILL_THERE = 3;
    const auto cont = [this] { driver.F(1); };
    const auto quit = [this] {
        driver.AtModal([this] { driver.F(YES); });
        driver.F(6, true);
    };
    addCode(L"MH");
    addCode(L"GULLY");
    begin();
    entered().Type(L"MH");
    driver.F(1);
    driver.Wait(2000);
    entered().Type(L"GULLY");
    quit();
    carry();
    // Carried after the survey was left, so the question comes at the opening and not with a
    // measurement.
    expectBoxes({{CARRIED, ESC}}, [this] { begin(); });
    EXPECT_EQ(driver.Screen().title, L"Begin survey");
    expectBoxes({{CARRIED, ESC}}, cont);
    expectBoxes({{CARRIED, NO}}, cont);
    EXPECT_EQ(firstKey(), L"ALL");
    // The code chosen after the last point outlasts two escapes and the answer NO.
    EXPECT_EQ(entered().GetText(), L"GULLY") << "chosen for the next point";
    EXPECT_EQ(points(L"STN*").size(), 1U);

    switchOffAndOn({{MOVED, ESC}});
    // The question that was escaped from comes again and is now answered with YES, which makes a
    // second station.
    expectBoxes({{MOVED, YES}, {L"Go on with MH?", YES}}, cont);
    EXPECT_EQ(points(L"STN*").size(), 2U);
    quit();
    expectBoxes({{STILL, ESC}}, [this] { begin(); });
    EXPECT_EQ(driver.Screen().title, L"Begin survey");
    EXPECT_EQ(points(L"STN*").size(), 2U);
    // The third answer says that the move was none. STN2 is removed, and one station is left.
    expectBoxes({{STILL, STILL_THERE}, {L"Go on with MH?", YES}}, cont);
    EXPECT_EQ(points(L"STN*").size(), 1U);

    // Where a program measures already, the survey opens without the page before.
    quit();
    carry();
    // With no page before the survey there is nowhere to go back to, so ESC has to close the
    // survey altogether.
    SystemStateC::Instance()->EnableBeginPanel(false);
    expectBoxes({{CARRIED, ESC}}, [] {
        CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_SURVEY);
        OBS::Settle();
    });
    EXPECT_FALSE(GUI::AppMgntC::GetApplication(CMD_SURVEY));
    // The state belongs to the system and is put back for the tests that follow.
    SystemStateC::Instance()->EnableBeginPanel(true);
}

/** While nothing was measured from the next station. */
TEST_F(TotalStationSurveyTest, MoveThatWasNoneIsTakenBack)
{
    // As long as nothing was measured from the new station, a wrong YES can be corrected. Line,
    // code and station must then be as they were before.
    const StringC MOVED = MovedFrom(L"STN1");
    constexpr auto STILL =
        L"STN2 has no points yet. Is the instrument still on STN1, or moved from there or set up anew?";
    constexpr int STILL_THERE = 3, WAS_MOVED = 5;
    constexpr auto GO_ON = L"Go on with Line0001 (WALL)? NO ends it.";
    ConfigCodingModelC coding;
    coding.SetLinework(CL_On);
    EXPECT_TRUE(coding.SaveData());
    addCode(L"WALL", {}, CodeC::IUK_LineCode);
    begin();
    entered().Type(L"WALL");
    driver.F(1);
    driver.Wait(2000);
    std::size_t count = 1;
    bool byMainMenu = true;
    // Leaves the survey either to the main menu or to its first page, and opens it again from
    // there. The first handler answers the question about leaving.
    const auto reopen = [&](const BoxesT& boxes) {
        driver.AtModal([this] { driver.F(YES); });
        byMainMenu ? driver.F(6, true) : driver.Key(GUI::KEYCODE_ESC);
        expectBoxes(boxes, [&] { byMainMenu ? begin() : driver.F(1); });
    };
    // Four rounds: with and without a restart, and by either way of leaving.
    for (const bool wasOff : {true, false})
        for (const bool isMenu : {true, false}) {
            byMainMenu = isMenu;
            SCOPED_TRACE((wasOff ? "off, " : "on, ") + std::string(byMainMenu ? "main menu" : "begin panel"));
            if (wasOff) {
                switchOffAndOn({{MOVED, YES}, {L"Go on with WALL?", isMenu ? YES : NO}});
            } else {
                carry();
                reopen({{CarriedFrom(L"STN1"), YES}});
            }
            EXPECT_EQ(points(L"STN*").size(), 2U);
            // The move is confirmed. The survey must keep the STN2 that it has and not make a
            // third station.
            reopen({{STILL, WAS_MOVED}});
            EXPECT_EQ(driver.Screen().pageMessage,
                      L"Now from STN2: lines begin anew, nothing fits earlier points.");
            EXPECT_EQ(points(L"STN*").size(), 2U) << "it is the same one";
            reopen({{STILL, STILL_THERE}, {GO_ON, YES}});
            EXPECT_EQ(points(L"STN*").size(), 1U);
            EXPECT_EQ(entered().GetText(), L"WALL");
            driver.F(1);
            driver.Wait(2000);
            const auto lines = ODM::DbFeaturePointsC(MeasJob()).GetAll();
            ASSERT_EQ(lines.size(), 1U);
            // The wall grows by one corner in each round, so it was never cut.
            EXPECT_EQ(lines[0].points.size(), ++count);
            EXPECT_LT(points(L"Point*").back()->GetPosition().GetOrd2(), 1500);
        }

    byMainMenu = true;
    carry();
    reopen({{CarriedFrom(L"STN1"), YES}});
    driver.AtModal([this] { driver.F(YES); });
    driver.F(6, true);
    // The keys of the usual answers do nothing in this box. Whoever is used to pressing YES has to
    // read the choice first.
    driver.AtModal([&] {
        for (const int key : {YES, NO, 1})
            driver.F(key);
        EXPECT_EQ(driver.Screen().box->text, STILL) << "nobody answers it without a look";
        driver.F(WAS_MOVED);
    });
    begin();
    EXPECT_EQ(points(L"STN*").size(), 2U);
    reopen({{STILL, STILL_THERE}, {GO_ON, NO}});
    EXPECT_EQ(driver.Screen().pageMessage, L"No code is chosen.") << "that it is back counts less";

    // What the receiver has begun at the next station goes on there.
    carry();
    // The receiver measures a corner from the next station, although the total station has no
    // point there. When the move is confirmed, the line that this corner has begun must stay open.
    reopen({{CarriedFrom(L"STN1"), YES}});
    entered().Type(L"WALL");
    instrument.receiver().attachAntenna(true);
    driver.Wait(20'000);
    driver.F(5);
    driver.Wait(2000);
    occupy();
    driver.F(1);
    driver.F(5);
    const auto isOpen = [] {
        return !LinesAreasManagerC::Instance()->GetFirstOpen(LinesAreasManagerC::OPENER_POINTS).IsNull();
    };
    ASSERT_TRUE(isOpen());
    reopen({{STILL, WAS_MOVED}});
    EXPECT_TRUE(isOpen());
    LinesAreasManagerC::Instance()->CloseAllLines();
}

/** Whoever finds his points elsewhere deletes them. */
TEST_F(TotalStationSurveyTest, MoveThatWasNoneIsTakenBackWhenItsPointsAreDeleted)
{
    // A pattern: the number of the station is filled in for each question.
    const StringC MOVED = MovedFrom(L"STN%d");
    constexpr int STILL_THERE = 3;
    const auto measure = [this] {
        driver.F(1);
        driver.Wait(2000);
    };
    const auto remove = [](const StringC& id) {
        EXPECT_EQ(DBCommonFunctionsC::DeleteTechPoint(MeasJob(), points(id).at(0), false),
                  DBCommonFunctionsC::OD_Deleted);
    };
    begin();
    measure();
    // Each round moves on and measures a point, so there are three stations with one point each.
    for (const int station : {1, 2}) {
        switchOffAndOn({{StringC().Format(MOVED, station), YES}});
        measure();
    }
    remove(L"Point0002");
    switchOffAndOn({{StringC().Format(MOVED, 3), NO}});
    remove(L"Point0003");
    // STN2 has lost its point as well as STN3, so the question goes back to STN1, the last one
    // that still has points.
    switchOffAndOn(
        {{L"STN3 has no points yet. Is the instrument still on STN1, or moved from there or set up anew?",
          STILL_THERE}});
    EXPECT_EQ(driver.Screen().pageMessage, L"Again from STN1.");
    EXPECT_EQ(points(L"STN*").size(), 1U);
    measure();
    EXPECT_LT(points(L"Point*").back()->GetPosition().GetOrd2(), 1500);

    // A known point is never taken back: the survey does not ask.
    addKnownPoint(L"K1");
    // A setup on a known point, as a program makes it. Such a station was not made up by the
    // survey and may not be removed by it.
    EXPECT_TRUE(TransactionManagerC::Write([] {
        ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(MeasJob())->SetStationTechPoint(
            points(L"K1").at(0));
    }));
    measure();
    switchOffAndOn({{MovedFrom(L"K1"), YES}});
    measure();
    remove(L"Point0003");
    remove(L"Point0004");
    GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
    OBS::Settle();
    // There are again no points from the last station, but no box may come up.
    begin();
    EXPECT_FALSE(driver.Screen().box);
    EXPECT_EQ(points(L"K1").size(), 1U);
}

// Both measurements agree within the limits, so the page need not change. The message names the
// mean, and one key offers the page of the measurements.
TEST_F(TotalStationSurveyTest, PointMeasuredAgainIsAveragedInSight)
{
    begin();
    driver.F(1);
    type(L"Point0001");
    driver.F(1);
    EXPECT_EQ(driver.Screen().message, L"Stored: Point0001. Mean of 2, 0.002 m from it.");
    EXPECT_EQ(driver.Screen().keys[7].text, L"AVGE");
}

// The first measurement had the wrong reflector height. The second is correct but is the one left
// out, so the program has to say that an older one can be deleted instead.
TEST_F(TotalStationSurveyTest, WhoCorrectsAPointIsToldToDeleteTheOldMeasurement)
{
    begin();
    driver.F(1);
    const double wrong = points(L"Point0001").at(0)->GetPosition().GetOrd3();
    type(L"Point0001");
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"2.300");
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage,
              L"Outside the limits: ! is left out. If an older one is wrong, mark it and press DELETE.");
    driver.Wait(2000);
    driver.F(1);
    EXPECT_EQ(driver.Screen().message, L"Left out: last measurement of Point0001.");
    // Opens the measurements again. The key UP then marks the older one, which is deleted after
    // the question.
    driver.F(2, true);
    driver.Wait(4000);
    driver.Key(GUI::KEYCODE_UP);
    constexpr int YES = 4;
    answer(YES);
    driver.F(4);
    EXPECT_LT(driver.Screen().message.Find(L"new V"), 0);
    ASSERT_EQ(points(L"Point0001").size(), 1U);
    // The pole was entered as 2.3 m instead of 1.3 m, so the ground lies one metre lower.
    EXPECT_NEAR(points(L"Point0001")[0]->GetPosition().GetOrd3(), wrong - 1, 0.02);
}

// After the second measurement is deleted, the page of the mean has nothing left to decide.
// Neither STORE nor ESC on it may begin a new measurement.
TEST_F(TotalStationSurveyTest, KeyThatLeavesTheMeanBehindADeletionMeasuresNothing)
{
    begin();
    driver.F(1);
    instrument.totalStation().aim({1020, 1030, 300}, 1.3);
    // Both keys are tried in turn with the same point, so that each round ends with its first
    // measurement alone.
    for (const bool stores : {true, false}) {
        driver.Wait(2000);
        type(L"Point0001");
        driver.F(1);
        driver.Wait(2000);
        answer(YES);
        driver.F(4);
        driver.Wait(2000);
        ASSERT_TRUE(driver.Screen().list);
        EXPECT_EQ(driver.Screen().list->rows.size(), 1U);
        EXPECT_EQ(firstKey(), L"STORE");
        stores ? driver.F(1) : driver.Esc();
        driver.Wait(2000);
        EXPECT_EQ(firstKey(), L"ALL");
        EXPECT_EQ(points(L"Point0001").size(), 1U);
        EXPECT_TRUE(points(L"Point0002").empty());
    }
}

// The old place is poor and the new one good, so the point would move to where the wrong id was
// typed. The message has to give the distance, here 12.5 m.
TEST_F(TotalStationSurveyTest, WhoMovesAPointByAMistypedIdIsToldSo)
{
    const auto measure = [this](double north) {
        instrument.totalStation().aim({north, 1030, 300}, 1.3);
        driver.Wait(2000);
        driver.F(1);
        driver.Wait(2000);
    };
    begin();
    measure(1010);
    // Lowers the quality of the stored point afterwards, as the simulated measurement itself would
    // be too good.
    EXPECT_TRUE(TransactionManagerC::Write([] {
        constexpr float POOR = 0.03F;
        const auto known = points(L"Point0001").at(0);
        PositionC place = known->GetPosition();
        place.SetQuality({POOR, POOR});
        known->SetPosition(place);
    }));
    type(L"Point0001");
    measure(1022.5);
    const StringC told = driver.Screen().pageMessage;
    EXPECT_EQ(told.Find(L"Outside the limits: ! is left out. Point0001 moves 12."), 0) << told.ToNarrow();
    // The page of the measurements is closed. The way is told again, as the user might have passed
    // over it.
    driver.F(1);
    EXPECT_EQ(driver.Screen().message.Find(L"Point0001 moves 12."), 0) << driver.Screen().message.ToNarrow();
}

// Deleting a measurement takes away the place alone. Code and values belong to the point and still
// come from the mistake, which the user has to correct by himself.
TEST_F(TotalStationSurveyTest, ValuesOfADeletedMistakeAreSaidToStay)
{
    addTree(false);
    begin();
    const auto measure = [this](const wchar_t* girth, double north) {
        instrument.totalStation().aim({north, 1030, 300}, 1.3);
        entered().Type(L"TREE");
        entered().SetValue({ODM::DbVariantC::VT_WString, StringC(girth)}, 0);
        driver.Wait(2000);
        driver.F(1);
        driver.Wait(2000);
    };
    measure(L"28", 1010);
    type(L"Point0001");
    // For the question about the code that the point already has; F1 leaves it as it stands.
    answer(1);
    measure(L"99", 1022.5);
    answer(YES);
    driver.F(4);
    EXPECT_EQ(
        driver.Screen().pageMessage.Find(L"Point0001 still has the code and values of that measurement."), 0)
        << driver.Screen().pageMessage.ToNarrow();
}

// The second measurement has a wrong height. The third repeats the first, so two agree and one
// does not, and the message has to tell of the odd one.
TEST_F(TotalStationSurveyTest, WhoRepeatsAWrongCheckReadsThatAnEarlierMeasurementIsElsewhere)
{
    begin();
    driver.F(1);
    for (const bool isRepeated : {false, true}) {
        type(L"Point0001");
        if (!isRepeated) {
            driver.Key(GUI::KEYCODE_DOWN);
            type(L"2.300");
        }
        driver.F(1);
        driver.Wait(2000);
        if (!isRepeated)
            driver.F(1);
        // Leads back to the first line, so that the next id is typed into the right one.
        driver.Key(GUI::KEYCODE_PAGE_UP);
    }
    EXPECT_EQ(driver.Screen().message.Find(L"Stored: Point0001. Mean of 2 of 3, another is "), 0)
        << driver.Screen().message.ToNarrow();
}

/** It may also be the next corner under a wrong id: that is on the line once its id is corrected. */
TEST_F(TotalStationSurveyTest, ACornerMeasuredAgainElsewhereStandsOnceInItsLineOrArea)
{
    // Absolute places are aimed at, independent of the point before.
    const auto measure = [this](const StringC& id, double north, double east) {
        instrument.totalStation().aim({north, east, 300}, 1.3);
        driver.Wait(2000);
        type(id);
        driver.F(1);
        driver.Wait(2000);
    };
    // Joins the ids of the corners in their order, so that a comparison of texts checks the number
    // and the order at once.
    const auto corners = [] {
        std::string ids;
        TransactionManagerC::Read([&] {
            const auto features = ODM::DbFeaturePointsC(MeasJob()).GetAll();
            for (const unsigned long corner : features.back().points)
                ids += DBCommonFunctionsC::GetPointId(
                           ODM::DbTechnicalPointExtentC(MeasJob()).CreateRefForUniqueId(corner))
                           .ToNarrow();
        });
        return ids;
    };
    begin();
    for (const auto& [command, run] : {std::pair(CMD_NEW_LINE_QUICK, L"1"), {CMD_NEW_AREA_QUICK, L"2"}}) {
        CommandFactoryContainerC::Instance()->ExecuteCommand(command);
        driver.Wait(5000);
        std::string expected;
        for (const auto& [id, north] : {std::pair(L"A", 1010), {L"B", 1013}, {L"C", 1020}}) {
            measure(StringC(id) + run, north, 1030);
            expected += StringC(StringC(id) + run).ToNarrow();
        }
        // B is measured again 10 m further east. Its corner exists, so the line must not get
        // another one.
        measure(StringC(L"B") + run, 1010, 1040);
        EXPECT_EQ(corners(), expected);
        driver.F(1);
        EXPECT_EQ(driver.Screen().message, StringC().Format(L"Left out: last measurement of B%ls.", run));

        // It was the next one, which is seen one point later.
        const auto measured = points(StringC(L"B") + run);
        // Found by its place: the corners lie at 1030 and the slip at 1040, on either side of
        // 1035.
        const auto slip = std::ranges::find_if(
            measured, [](const auto& one) { return one->GetPosition().GetOrd2() > 1035; });
        ASSERT_NE(slip, measured.end());
        measure(StringC(L"E") + run, 1000, 1040);
        EXPECT_TRUE(TransactionManagerC::Write([&] {
            (*slip)->SetAbstractPoint(NamedPoint(MeasJob(), StringC(L"D") + run));
            // The slip gets its right id D after E was measured. It has to be put in before E,
            // where it was measured, and B stays where it was.
            TakeCornersAlong(*slip, StringC(L"B") + run, MeasJob());
        }));
        for (const wchar_t* const id : {L"D", L"E"})
            expected += StringC(StringC(id) + run).ToNarrow();
        EXPECT_EQ(corners(), expected);
        LinesAreasManagerC::Instance()->CloseAllLines();
        LinesAreasManagerC::Instance()->CloseAllAreas();
    }
}

// The second measurement is half a metre off and does not enter the mean. The point itself becomes
// a corner of the area all the same, and both facts have to be told.
TEST_F(TotalStationSurveyTest, APointThatTheMeanLeavesOutIsSaidToBeInTheOpenArea)
{
    const auto measure = [this](const wchar_t* id, double north, double east) {
        instrument.totalStation().aim({north, east, 300}, 1.3);
        driver.Wait(2000);
        type(id);
        driver.F(1);
        driver.Wait(2000);
    };
    begin();
    measure(L"BARN1", 1013, 1020);
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_NEW_AREA_QUICK);
    driver.Wait(5000);
    measure(L"A1", 1010, 1030);
    measure(L"BARN1", 1013.5, 1020);
    driver.F(1);
    EXPECT_EQ(driver.Screen().message, L"Stored: BARN1, in Area0001. Left out: last measurement of BARN1.");
    LinesAreasManagerC::Instance()->CloseAllAreas();
}

TEST_F(TotalStationSurveyTest, ACornerMeasuredAgainWithinASplineIsToldToBeInItsAreaTwice)
{
    // Returning to the first corner usually closes an area. Within a spline that corner has to be
    // stored again, and other corners that come twice are worth a remark.
    constexpr int YES = 4;
    const auto measure = [this](const wchar_t* id, double north, double east) {
        instrument.totalStation().aim({north, east, 300}, 1.3);
        driver.Wait(2000);
        type(id);
        driver.F(1);
        driver.Wait(2000);
        return driver.Screen().pageMessage;
    };
    begin();
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_NEW_AREA_QUICK);
    driver.Wait(5000);
    measure(L"C1", 1010, 1020);
    ASSERT_TRUE(TransactionManagerC::Write([] {
        // Makes the first corner the beginning of a spline, as the choice in the linework line
        // would.
        NoteBending(*LinesAreasManagerC::Instance()->GetOnlyOpen(DMF_Areas), {LWF_BeginSpline, 0});
    }));
    measure(L"C2", 1010, 1030);
    measure(L"C3", 1020, 1030);
    EXPECT_EQ(measure(L"C1", 1010, 1020).Find(L"twice"), -1) << "the spline ends where it has begun";
    // Three corners and the first one again, as the curve needs its end.
    EXPECT_EQ(ODM::DbFeaturePointsC(MeasJob()).GetAll().back().points.size(), 4U);
    ASSERT_TRUE(TransactionManagerC::Write(
        [] { MeasJob()->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_None); }));
    answer(YES);
    EXPECT_EQ(measure(L"C2", 1013, 1030).Find(L"Stored: C2. Area0001 has C2 twice."), 0) << "without means";
    LinesAreasManagerC::Instance()->CloseAllAreas();
}

// A station set up by the survey itself has made-up coordinates, so its points cannot be compared
// with those of another. A setup made by a program on known points can.
TEST_F(TotalStationSurveyTest, StationsThatDoNotFitAreNamedWhereTheirPointsMeet)
{
    const auto measure = [this](const StringC& id) {
        driver.Wait(5000);
        type(id);
        driver.F(1);
        return driver.Screen().pageMessage;
    };
    addTree(false);
    begin();
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_NEW_AREA_QUICK);
    driver.Wait(5000);
    EXPECT_EQ(measure(L"A1"), L"Stored: A1, in Area0001");
    struct StationT {
        const wchar_t* id;
        double east;
        bool isOfProgram;
        const wchar_t* cornerAgain;
    };
    // Two stations, 1000 and 2000 m east of STN1. Only the first was made up, and it alone may be
    // blamed for not fitting.
    for (const StationT& station :
         {StationT{L"Hill", 2000, false, L"Hill does not fit STN1: a new id (EDIT) keeps both."},
          {L"Pillar", 3000, true, L"If an older one is wrong, mark it and press DELETE."}}) {
        // Builds the setup in the job directly, as the survey would do it after a move, but with
        // an id and a method of the test's choosing.
        ASSERT_TRUE(TransactionManagerC::Write([&] {
            JobHelperC helper;
            ODM::DbDatabaseC* const job = helper.Open(JobHelperC::JUT_MeasJob);
            PositionC place = points(L"STN1").at(0)->GetPosition();
            place.SetCoords({place.GetOrd1(), station.east, place.GetOrd3()});
            const ODM::DbTechnicalPointRefC ground = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
            ground->SetAbstractPoint(NamedPoint(job, station.id));
            ground->SetPosition(place);
            SDI::OptoSetupDataC data;
            // The method is zero for a station of the survey and one for that of a program; this
            // number is what tells them apart.
            data.SetSetupMethod(SDI::OptoSetupDataC::SetupMethodT{station.isOfProgram});
            const ODM::DbOptoInstrumentSetupRefC setup =
                ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(job);
            setup->SetStationTechPoint(ground);
            setup->SetOptoSetupData(data);
        }));
        EXPECT_EQ(measure(L"A1"), StringC(L"Outside the limits: ! is left out. ") + station.cornerAgain);
        driver.Wait(2000);
        driver.F(1);
        const StringC id = station.id;
        const StringC first = measure(id + L"1");
        EXPECT_EQ(first == L"Stored: " + id + L"1. Area0001 has points from STN1, which do not fit.",
                  !station.isOfProgram)
            << first.ToNarrow();
        entered().Type(L"TREE");
        // The message has to hold two remarks: the lacking value and that the size of the area is
        // wrong.
        EXPECT_EQ(measure(id + L"Corner2") ==
                      L"Stored: " + id + L"Corner2, without Girth, in Area0001: size wrong",
                  !station.isOfProgram)
            << "it hides no other remark: " << driver.Screen().pageMessage.ToNarrow();
        entered().Type({});
        if (station.isOfProgram)
            continue;
        EXPECT_EQ(measure(L"A1"), StringC(L"Outside the limits: ! is left out. ") + station.cornerAgain)
            << "two from there do not outvote the first one";
        driver.Wait(2000);
        // The user takes the new measurement into the mean by hand. The message has to say which
        // station now decides.
        driver.F(2);
        answer(1);
        driver.F(1);
        EXPECT_EQ(measure(L"A1"), L"Stored: A1, now by Hill, which does not fit STN1.")
            << "the user has chosen that one";
    }
    LinesAreasManagerC::Instance()->CloseAllAreas();
}

// A station with made-up coordinates cannot fit positions of the receiver. An area with points of
// both gets a remark, once for each change of the sensor.
TEST_F(TotalStationSurveyTest, AreaOfBothSensorsSaysThatAStationWithoutSetupDoesNotFit)
{
    instrument.receiver().attachAntenna(true);
    begin();
    // Without a projection the points of both sensors could not meet.
    ODM::DbTransformationSetRefC utm;
    // The projection makes the positions of the receiver comparable with local ones. Without it no
    // remark could be expected.
    ASSERT_TRUE(TransactionManagerC::Write([&utm] {
        using SystemC = ODM::DbTransformationSetC;
        auto* const systems = AppSystemInfoC::Instance()->GetCoordSysDatabase();
        CVT::UtmPrjParamC zone;
        zone.SetZoneNumber(33);
        utm = SystemC::CreateTransformationSet(systems,
                                               SystemC(SystemC::TSK_Classic3D, L"UTM 33", 0, {}, 0, {}));
        utm->SetReferenceEllipsoid(ODM::DbEllipsoidC::CreateEllipsoid(
            systems, ODM::DbEllipsoidC(L"UTM 33", 6378137, 1 / 298.257223563, 0, 0)));
        utm->SetProjection(
            ODM::DbProjectionC::CreateProjection(systems, ODM::DbProjectionC(L"UTM 33", 0, 0, zone)));
    }));
    AppSystemInfoC::Instance()->SetCurrentTransformationSet(utm.Ptr(), true);
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_NEW_AREA_QUICK);
    driver.Wait(5000);
    // Changes the sensor first if the other one is in turn, which the text on F1 shows. Returns
    // whether the remark was told.
    const auto measure = [this](bool isGnss) {
        driver.Wait(5000);
        if ((firstKey() == L"OCCUPY") != isGnss) {
            driver.F(5);
            driver.Wait(2000);
        }
        if (isGnss)
            occupy();
        driver.F(1);
        EXPECT_EQ(driver.Screen().pageMessage.Find(L"Stored: "), 0);
        return driver.Screen().pageMessage.Find(L" Area0001: GNSS does not fit STN1.") > 0;
    };
    constexpr bool GNSS = true, SIGHTED = false;
    // The area has points of one sensor so far, so there is nothing that could fail to fit.
    EXPECT_FALSE(measure(GNSS));
    for (const bool sensor : {SIGHTED, GNSS}) {
        EXPECT_TRUE(measure(sensor));
        EXPECT_FALSE(measure(sensor)) << "it is said once";
    }
    ASSERT_TRUE(TransactionManagerC::Write([] {
        JobHelperC job;
        const auto setup = SetupInForce(job.Open(JobHelperC::JUT_MeasJob));
        SDI::OptoSetupDataC ofProgram = setup->GetOptoSetupData();
        // From here on the setup counts as made on known points, so both sensors are taken to fit
        // and no remark may come.
        ofProgram.SetSetupMethod(SDI::OptoSetupDataC::SetupMethodT{1});
        setup->SetOptoSetupData(ofProgram);
    }));
    for (const bool sensor : {SIGHTED, GNSS})
        EXPECT_FALSE(measure(sensor)) << "set up on known points";
    LinesAreasManagerC::Instance()->CloseAllAreas();
}

// Three remarks want room behind the stored point. That the known place stays in force matters
// most, so the one about the next id has to be left out.
TEST_F(TotalStationSurveyTest, ThatAPointIsHiddenIsNotCutOutOfTheMessage)
{
    using CrsT = SDI::CoordinateReferenceSystemC;
    for (const wchar_t* const id : {L"Point0101", L"Point0102"})
        addKnownPoint(id,
                      {{CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_ORTHOMETRIC}, {900, 900, 200}});
    begin();
    type(L"Point0101");
    driver.F(1);
    driver.Wait(2000);
    EXPECT_EQ(driver.Screen().lines[0].value, L"Point0102");
    EXPECT_GT(driver.Screen().pageMessage.Find(L"The old place stays: "), 0);
    EXPECT_EQ(driver.Screen().pageMessage.Find(L"Next"), -1);
}

// A known point is checked while a line is open. Whether the point is in the line has to be told,
// and the difference is cut down where there is no room for both.
TEST_F(TotalStationSurveyTest, CheckedPointIsSaidToBeInTheOpenLine)
{
    using CrsT = SDI::CoordinateReferenceSystemC;
    for (const wchar_t* const id : {L"Nail0101", L"Nail0201", L"Nail0202"})
        addKnownPoint(
            id, {{CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_ORTHOMETRIC}, {1055.004, 1000, 303}});
    begin();
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_NEW_LINE_QUICK);
    driver.Wait(5000);
    const auto measure = [this](const wchar_t* id) {
        type(id);
        driver.F(1);
        const StringC told = driver.Screen().pageMessage;
        driver.Wait(2000);
        return told;
    };
    const StringC told = measure(L"Nail0101");
    // The point is measured at 1050 and 301, so it is 5.00 m from the known one and 2 m lower.
    EXPECT_EQ(told.Find(L"Stored: Nail0101, in Line0001. The old place stays: Δ 5.00"), 0) << told.ToNarrow();
    EXPECT_GT(told.Find(L", height -2.00"), 0) << "whoever checks the reflector height needs it";
    // Sighted at the very same place as the point before, but under another id. It does not become
    // a corner, and the longer text leaves no room for the height.
    const StringC leftOut = measure(L"Nail0201");
    EXPECT_EQ(leftOut.Find(L"Stored: Nail0201, not in Line0001. The old place stays: Δ 5.00"), 0)
        << "its id may be a mistake: " << leftOut.ToNarrow();
    EXPECT_EQ(leftOut.Find(L"height"), -1) << "the message line would be cut";
    LinesAreasManagerC::Instance()->CloseAllLines();
    EXPECT_EQ(measure(L"Nail0202").Find(L"Line0001"), -1);
}

TEST_F(TotalStationSurveyTest, LineOfAKnownPointCountsMoreThanTheNextIdTheMeanAndWhatFits)
{
    using CrsT = SDI::CoordinateReferenceSystemC;
    // The known points lie where the reflector stands, to within 4 mm. The last one is 0.2 m
    // higher, which is inside the limit of 0.5 m set below.
    const auto addAt = [this](const wchar_t* id, CrsT::HeightKindT height, double up = 0) {
        addKnownPoint(id, {{CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, height}, {1050.004, 1000, 301 + up}});
    };
    for (const wchar_t* const id : {L"Pin1", L"Pin2"})
        addAt(id, CrsT::HEIGHT_ELLIPSOIDAL);
    for (const wchar_t* const id : {L"Bolt1", L"Boundary-NW-0301"})
        addAt(id, CrsT::HEIGHT_ORTHOMETRIC);
    addAt(L"Boundary-NW-0501", CrsT::HEIGHT_ORTHOMETRIC, 0.2);
    begin();
    JobHelperC job;
    ODM::DbDatabaseC* const database = job.Open(JobHelperC::JUT_MeasJob);
    EXPECT_TRUE(TransactionManagerC::Write([&] { database->GetJobObject()->SetAvgLimitHgt(0.5); }));
    const auto measure = [this](const wchar_t* id) {
        type(id);
        driver.F(1);
        const StringC told = driver.Screen().pageMessage;
        driver.Wait(4000);
        return told;
    };
    // Measured before the line is opened, so that it is averaged when it is measured again as a
    // corner.
    measure(L"Bolt1");
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_NEW_LINE_QUICK);
    driver.Wait(5000);
    // For each point the beginning of its message. A short id leaves room for the line and the
    // distance, a long one for the line alone, and a suspicious height pushes even the line out.
    for (const auto& [id, told] : {std::pair(L"Pin1", L", in Line0001. The old place stays: Δ 0.00"),
                                   {L"Bolt1", L", in Line0001. The old place stays: Δ 0.00"},
                                   {L"Boundary-NW-0301", L", in Line0001. The old place stays."},
                                   // The reflector height may be wrong.
                                   {L"Boundary-NW-0501", L". The old place stays: Δ 0.00"}}) {
        const StringC message = measure(id);
        EXPECT_EQ(message.Find(StringC(L"Stored: ") + id + told), 0) << message.ToNarrow();
    }
    LinesAreasManagerC::Instance()->CloseAllLines();
}

// The page with the lines of the code shows which code is in force. On other pages a code left
// over from before could go unnoticed, so the message names it.
TEST_F(TotalStationSurveyTest, CodeThatThePageDoesNotShowIsNamed)
{
    addCode(L"GULLY");
    begin();
    const auto measure = [this] {
        driver.F(1);
        driver.Wait(5000);
        return driver.Screen().pageMessage;
    };
    EXPECT_EQ(measure(), L"Stored: Point0001");
    entered().Type(L"GULLY");
    EXPECT_EQ(measure(), L"Stored: Point0002, code GULLY");
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_NEW_LINE_QUICK);
    driver.Wait(5000);
    EXPECT_EQ(measure(), L"Stored: Point0003, code GULLY, in Line0001");
    for (int page = 0; page < 2; ++page)
        driver.F(6);
    EXPECT_EQ(driver.Screen().tabs[driver.Screen().tab].text, L"Code");
    EXPECT_EQ(measure(), L"Stored: Point0004, in Line0001");
}

// Within one survey the row would go on with LW2 by itself. After a break the program does not
// take this for granted: it proposes a new id and explains how to get the other.
TEST_F(TotalStationSurveyTest, AfterABreakWhoGoesOnToTheNextKnownPointReadsItsId)
{
    begin();
    driver.F(1);
    const PositionC place = points(L"Point0001").at(0)->GetPosition();
    for (const wchar_t* const id : {L"LW1", L"LW2"})
        addKnownPoint(id, place);
    driver.Wait(2000);
    type(L"LW1");
    driver.F(1);
    driver.AtModal([this] { driver.F(YES); });
    driver.F(6, true);
    begin();
    EXPECT_EQ(driver.Screen().pageMessage, L"LW1 was the last point. For LW2 type its id.");
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage.Find(L"Stored: Point0002"), 0)
        << driver.Screen().pageMessage.ToNarrow();
    // The known LW2 lies just here, so the new point is told to be close to it.
    EXPECT_GT(driver.Screen().pageMessage.Find(L" m away."), 0) << driver.Screen().pageMessage.ToNarrow();
}

// With F1 the total station measures and stores at once, so the id of the row cannot be checked
// before. When the position does not fit V2, the program has to ask.
TEST_F(TotalStationSurveyTest, PointStoredAtOnceHasTheIdThatThePageShowsUnlessTheUserWantsANewOne)
{
    begin();
    for (const wchar_t* const id : {L"V1", L"V2", L"V3", L"V1"}) {
        type(id);
        driver.F(1);
        driver.Wait(2000);
    }
    EXPECT_GT(driver.Screen().pageMessage.Find(L"Next: V2 or new id"), 0);
    instrument.totalStation().walk(1.4, 0);
    const auto measure = [this](unsigned short answer) {
        driver.Wait(4000);
        driver.AtModal([&] {
            EXPECT_GT(
                driver.Screen().box->text.Find(L"from here. Measure it again? With NO it is a new point."),
                0);
            // The position was taken before the question. Walking on while the box stands must not
            // change what is stored.
            driver.Wait(3000);  // the reflector is carried on
            driver.F(answer);
        });
        driver.F(1);
    };
    measure(4);
    // The old measurement, the new one and their mean.
    EXPECT_EQ(points(L"V2").size(), 3) << "with the mean";
    EXPECT_LT(driver.Screen().message.Find(L"new V"), 0);
    driver.F(1);
    EXPECT_EQ(driver.Screen().lines.at(0).value, L"V3") << "the row goes on";
    measure(6);
    // NO makes it a new point and ends the row, so V3 is not proposed any more.
    EXPECT_EQ(driver.Screen().pageMessage, L"Stored: V4");
    EXPECT_EQ(points(L"V3").size(), 1);
    driver.Wait(4000);
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage, L"Stored: V5") << "asked once";
}

// F2 only looks at where the reflector is. The id of the row is given up when something is stored,
// not when a distance has been measured somewhere on the way.
TEST_F(TotalStationSurveyTest, WhoOnlyLooksTakesNoIdAwayFromTheNextPoint)
{
    begin();
    const auto aim = [this](double north) {
        instrument.totalStation().aim({north, 1020, 300}, 1.3);
        driver.Wait(4000);
    };
    for (const auto& [id, north] :
         {std::pair(L"F1", 1010.), {L"F2", 1014.}, {L"F3", 1018.}, {L"F1", 1010.}}) {
        aim(north);
        type(id);
        driver.F(1);
    }
    const auto shown = [this] { return driver.Screen().lines.at(0).value; };
    driver.Wait(4000);
    // The reflector stands at F1, 4 m from F2. The page still shows F2 but says that STORE would
    // take a new id.
    driver.F(2);
    EXPECT_EQ(shown(), L"F2");
    driver.Wait(10'000);
    EXPECT_EQ(driver.Screen().pageMessage, L"F2 is 4 m away: STORE takes a new id.") << "as long as it waits";
    aim(1014);
    // Measured at its own place this time, so F2 is taken again.
    driver.F(1);
    EXPECT_EQ(points(L"F2").size(), 3) << "with the mean";

    aim(1040);
    driver.F(2);
    expectBoxes({}, [this] { driver.F(3); });
    EXPECT_EQ(points(L"F4").size(), 1) << "whoever no longer looks measures the next point, too";

    aim(1014);
    type(L"F2");
    driver.F(1);
    aim(1040);
    driver.F(2);
    EXPECT_EQ(shown(), L"F3");
    // Changing to the receiver and back while a distance waits ends the row. Both pages have to
    // show the same new id.
    for (const char* const sensor : {"receiver", "total station"}) {
        driver.F(5);
        driver.Wait(1000);
        EXPECT_EQ(shown(), L"F5") << sensor;
    }
    driver.F(3);
    EXPECT_EQ(points(L"F5").size(), 1);
    EXPECT_EQ(points(L"F3").size(), 1);
}

// Without means the new place replaces the old one. The message compares them and names position,
// height or both, as far as they differ noticeably.
TEST_F(TotalStationSurveyTest, WithoutAMeanTheUserHearsWhichPointIsHidden)
{
    JobHelperC job;
    ODM::DbDatabaseC* const database = job.Open(JobHelperC::JUT_MeasJob);
    EXPECT_TRUE(TransactionManagerC::Write(
        [&] { database->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_None); }));
    begin();
    // Places differ by some millimetres each time.
    const auto measure = [this](double north, double pole) {
        instrument.totalStation().aim({north, 1020, 300}, pole);
        driver.Wait(2000);
        type(L"Point0001");
        driver.F(1);
        return std::regex_replace(driver.Screen().pageMessage.Str(), std::wregex(L"(\\.\\d)\\d\\d m"),
                                  L"$1 m");
    };
    // Each case is compared with the one before. With a pole of 0.75 m the reflector is 0.55 m too
    // low, so the height seems to fall by this much, and in the last case it rises again.
    for (const auto& [north, pole, told] :
         {std::tuple(1010.0, 1.3, L"Stored: Point0001"),
          {1010.0, 1.3, L"Stored: Point0001. It hides an earlier point."},
          {1010.55, 1.3, L"Stored: Point0001. It hides an earlier point: Δ position 0.5 m."},
          {1010.55, 0.75, L"Stored: Point0001. It hides an earlier point: Δ height -0.5 m."},
          {1010.0, 1.3, L"Stored: Point0001. It hides an earlier point: Δ 0.5 m, height +0.5 m."}})
        EXPECT_EQ(measure(north, pole), told);
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_NEW_LINE_QUICK);
    driver.Wait(5000);
    EXPECT_EQ(measure(1010.0, 1.3), L"Stored: Point0001, in Line0001. It hides an earlier point.");
    EXPECT_EQ(measure(1010.55, 0.75),
              L"Stored: Point0001, in Line0001. It hides an earlier point: Δ 0.5 m, height -0.5 m.");
    driver.AtModal([this] { driver.F(4); });
    // From 1010.55 to 1015 are 4.45 m. So far away a different height is to be expected, and it is
    // not told.
    EXPECT_EQ(measure(1015.0, 1.3),
              L"Stored: Point0001, in Line0001. It hides an earlier point: Δ position 4.4 m.")
        << "another place has another height";
}

// The row may go on with S2, as a control point keeps its place when it is measured. S3 is an
// ordinary point that would be replaced, so the row passes over it to S4.
TEST_F(TotalStationSurveyTest, WithoutMeansOnlyAControlPointIsProposedAgain)
{
    using CrsT = SDI::CoordinateReferenceSystemC;
    for (const wchar_t* const id : {L"S1", L"S2"})
        addKnownPoint(id,
                      {{CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_ORTHOMETRIC}, {1050, 1000, 301}});
    JobHelperC job;
    ODM::DbDatabaseC* const database = job.Open(JobHelperC::JUT_MeasJob);
    EXPECT_TRUE(TransactionManagerC::Write(
        [&] { database->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_None); }));
    begin();
    for (const auto& [id, next] : {std::pair(L"S3", L"S4"), {L"S1", L"S2"}, {L"S2", L"S4"}}) {
        driver.Wait(2000);
        type(id);
        driver.F(1);
        EXPECT_EQ(driver.Screen().lines.at(0).value, next) << "the next place would hide S3";
    }
}

// Three areas are made, and then corners of earlier ones are measured again. This also makes them
// corners of the open area, which the user may not have intended.
TEST_F(TotalStationSurveyTest, WhoChecksACornerReadsThatTheOpenAreaRunsThereToo)
{
    begin();
    const auto measure = [this](const wchar_t* id) {
        driver.Wait(5000);
        type(id);
        driver.F(1);
        return driver.Screen().pageMessage;
    };
    for (const wchar_t* const id : {L"P10", L"P20", L"P30"}) {
        CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_NEW_AREA_QUICK);
        // The second character of the id is the number of the area: P20 belongs to Area0002.
        EXPECT_EQ(measure(id), StringC().Format(L"Stored: %ls, in Area000%lc", id, id[1]));
    }
    // P30 is already the corner of the open area, so it gets no remark of that kind, unlike P10
    // after it.
    EXPECT_EQ(measure(L"P30").Find(L"Stored: P30, in Area0003. Mean of 2, "), 0) << "its own corner";
    EXPECT_EQ(measure(L"P10").Find(L"Stored: P10, now also in Area0003. Mean of 2, "), 0);
    driver.F(2, true);
    driver.AtModal([this] {
        EXPECT_EQ(driver.Screen().box->text.Find(L"Delete the last measurement?"), 0);
        driver.F(4);
    });
    driver.F(4);
    driver.F(1);
    // Deleting the check removes the measurement, but the point has become a corner and remains
    // one.
    EXPECT_EQ(driver.Screen().pageMessage, L"P10 stays, in Area0003.") << "only the check is deleted";

    JobHelperC job;
    ODM::DbDatabaseC* const database = job.Open(JobHelperC::JUT_MeasJob);
    EXPECT_TRUE(TransactionManagerC::Write(
        [&] { database->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_None); }));
    EXPECT_EQ(measure(L"P20"), L"Stored: P20, now also in Area0003. It hides an earlier point.");
}

// Twenty presses within two seconds make one point. After a pause the next press has to count
// again.
TEST_F(TotalStationSurveyTest, ImpatientHandsMeasureOnePoint)
{
    begin();
    for (int press = 0; press < 20; ++press) {
        driver.F(1);
        driver.Wait(100);
    }
    ASSERT_EQ(points(L"Point*").size(), 1U);
    // The later presses must not have disturbed the measurement, either.
    EXPECT_LT(points(L"Point0001")[0]->GetPosition().GetCQ(PositionC::CQ_BOTH), 0.01);
    EXPECT_EQ(driver.Screen().pageMessage.Find(L"Stored: Point0001"), 0);
    driver.Wait(1000);
    driver.F(1);
    EXPECT_EQ(points(L"Point*").size(), 2U);
}

// Ids made of date and time do not count upwards in a row. The next one may look like the last as
// long as the clock shows the same time, and that is no reason for a remark.
TEST_F(TotalStationSurveyTest, NextIdOfDateAndTimeIsNotSaidToExist)
{
    ASSERT_TRUE(CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_CONFIG_ID_TEMPLATES));
    OBS::Settle();
    driver.Enter();
    driver.Type(L"Time");
    driver.F(1);
    driver.F(1);
    begin();
    driver.F(1);
    const StringC message = driver.Screen().pageMessage;
    EXPECT_EQ(message.Find(L"Stored: "), 0) << message.ToNarrow();
    EXPECT_EQ(message.Find(L"exists"), -1) << message.ToNarrow();
}

// A complete quick code measures by itself, without ENTER or F1. The keys that users press out of
// habit must then do no harm.
TEST_F(TotalStationSurveyTest, QuickCodeMeasuresItsPoint)
{
    switchOnQuickCoding();
    addCode(L"TREE", L"1");
    addCode(L"POLE", L"2");
    addCode(L"WET", L"3", CodeC::IUK_FreeCode);
    addCode(L"DRY", L"4", CodeC::IUK_FreeCode);
    begin();
    driver.Key(GUI::KEYCODE_DOWN);
    // The same code again at once is a key pressed twice, another one another point. ENTER ends shorter
    // codes, and whoever presses it always opens no line. Later it opens one, and why is told.
    driver.Type(L"1\r2\r3\r44\r");
    driver.Wait(1000);
    driver.Enter();
    // ENTER a second after the code is no longer part of it. It has opened the line, and the
    // message explains why.
    EXPECT_EQ(driver.Screen().pageMessage,
              L"Stored: Point0004, code POLE. No ENTER needed: it opened a line.");
    driver.Type(L"1.31\r");
    EXPECT_EQ(driver.Screen().lines[1].value, L"1.310");
    const auto stored = points(L"Point*");
    // One point for each code. The free codes 3 and 4 leave the POLE of the point before in force,
    // and the second 4 right behind the first is taken for a key pressed twice.
    ASSERT_EQ(stored.size(), 4U);
    for (const auto& [point, code] : {std::pair(0, L"TREE"), {1, L"POLE"}, {2, L"POLE"}, {3, L"POLE"}})
        EXPECT_EQ(DBCommonFunctionsC::GetCodeDescriptor(stored[size_t(point)])->GetCodeId(), code);
    driver.Wait(2000);
    driver.Key(GUI::KEYCODE_UP);
    driver.Key(GUI::KEYCODE_BACKSPACE);
    // The last character of the proposed id is replaced by 4, so the next code measures Point0004
    // again and a mean is formed.
    type(L"4");
    driver.Type(L"2");
    EXPECT_EQ(driver.Screen().message, L"Stored: Point0004. Mean of 2, 0.007 m from it.");
    driver.Wait(5000);
    EXPECT_EQ(driver.Screen().pageMessage, L"Stored: Point0004. Mean of 2, 0.007 m from it.");
    instrument.totalStation().loseTarget();
    driver.Wait(2000);
    // Without a reflector the code fails. The ENTER behind it must not open a line and so wipe out
    // the reason.
    driver.Type(L"1\r");
    EXPECT_EQ(driver.Screen().pageMessage.Find(L"No reflector"), 0) << "ENTER leaves what is told";
}

// With two digits, a first digit waits for its second. How long it counts depends on what the user
// does in between: going to another line or waiting ends it.
TEST_F(TotalStationSurveyTest, QuickCodeInPartCountsAsLongAsItIsShown)
{
    switchOnQuickCoding(2);
    addCode(L"TREE", L"1");
    addCode(L"POLE", L"22");
    begin();
    driver.Type(L"1");
    driver.Key(GUI::KEYCODE_DOWN);
    // The return belongs to the 1 that is no longer shown, or opens the line; either way 1.5 must
    // arrive as the height.
    driver.Type(L"\r1.5\r");
    EXPECT_EQ(driver.Screen().lines[1].value, L"1.500");
    driver.Type(L"2");
    driver.Key(GUI::KEYCODE_UP);
    // The two digits were typed in different lines, so they do not make the code 22.
    driver.Type(L"2");
    EXPECT_TRUE(points(L"Point*").empty());
    driver.Wait(4000);
    driver.Type(L"2.0");
    driver.Key(GUI::KEYCODE_UP);
    driver.Wait(1500);
    // For the message that the typed digits raise. The 22 right behind it must not measure with a
    // height that the user may have meant to change.
    answer(1);
    driver.Type(L"22");
    EXPECT_TRUE(points(L"Point*").empty()) << "it may be the height of the reflector";
    driver.Wait(4000);
    driver.Type(L"2");
    driver.Type(L"21");
    // F1 ends the half-typed code and measures once, although more digits came before it.
    driver.F(1);
    EXPECT_EQ(points(L"Point*").size(), 1U) << "a key pressed twice";
    driver.Wait(2000);
    driver.F(1);
    driver.Wait(2000);
    driver.Type(L"22");
    driver.Wait(2000);
    // A lone 1 is dropped by the change of line. F1 then measures with the code POLE of the point
    // before and not with TREE.
    driver.Type(L"1");
    driver.Key(GUI::KEYCODE_DOWN);
    driver.F(1);
    const auto stored = points(L"Point*");
    ASSERT_EQ(stored.size(), 4U);
    for (const auto& [point, code] : {std::pair(0, L"POLE"), {1, L"TREE"}, {2, L"POLE"}, {3, L"POLE"}})
        EXPECT_EQ(DBCommonFunctionsC::GetCodeDescriptor(stored[size_t(point)])->GetCodeId(), code);
}

// After a refusal the point is not stored, but the distance is still good. STORE must be able to
// use it, even when the reflector has gone meanwhile.
TEST_F(TotalStationSurveyTest, PointWhoseRequiredValuesAreRefusedKeepsItsDistance)
{
    switchOnQuickCoding();
    addTree();
    begin();
    driver.AtModal([this] { driver.Key(GUI::KEYCODE_ESC); });
    driver.Type(L"1");
    EXPECT_EQ(driver.Screen().pageMessage, L"Quick code 1. Not stored: Point0001");
    instrument.totalStation().loseTarget();
    driver.AtModal([this] {
        // Typed into the box that asks for the girth; F1 accepts it and the point is stored.
        driver.Type(L"2.1");
        driver.F(1);
    });
    driver.F(3);
    EXPECT_EQ(points(L"Point0001").size(), 1U);
}

// The page of the measurements comes up behind a quick code. The next code has to close it and
// measure, while an ENTER must be told apart: does it belong to the code, or open the line of the
// id?
TEST_F(TotalStationSurveyTest, QuickCodeClosesThePageOfAMeanAndMeasures)
{
    switchOnQuickCoding(2);
    addCode(L"TREE", L"12");
    begin();
    driver.F(1);
    driver.Wait(2000);
    driver.Enter();
    driver.Type(L"Point0001\r");
    instrument.totalStation().aim({1010, 1010, 300}, 1.3);
    driver.Wait(2000);
    driver.Type(L"12");
    ASSERT_TRUE(driver.Screen().list) << "the measurements are shown";
    // It belongs to the code.
    driver.Enter();
    driver.Wait(2000);
    // Leaves the page and stores the next point in one go.
    driver.Type(L"12");
    EXPECT_EQ(points(L"Point0002").size(), 1U);

    instrument.totalStation().aim({1030, 1010, 300}, 1.3);
    driver.Wait(2000);
    driver.Type(L"\rPoint0001\r12");
    ASSERT_TRUE(driver.Screen().list);
    driver.Wait(1000);
    // A second after the code ENTER counts by itself. It opens the id, and 1234 is typed there
    // instead of being taken for two codes.
    driver.Type(L"\r1234\r");
    EXPECT_EQ(driver.Screen().lines[0].value, L"1234") << "later ENTER opens the id";

    instrument.totalStation().aim({1050, 1010, 300}, 1.3);
    driver.Wait(2000);
    driver.Type(L"\rPoint0001\r");
    // Stored by F1 and not by a code, so the ENTER that follows has no code to belong to.
    driver.F(1);
    ASSERT_TRUE(driver.Screen().list);
    driver.Type(L"\r1256\r");
    EXPECT_EQ(driver.Screen().lines[0].value, L"1256") << "so does ENTER right behind F1";
}

// A number without a code may be a height that has missed its line. Measuring at once would use
// the old height, so the first F1 only tells the user.
TEST_F(TotalStationSurveyTest, HeightTypedAsAQuickCodeKeepsThePointFromBeingMeasured)
{
    switchOnQuickCoding(2);
    addCode(L"CODE85", L"85");
    addCode(L"CODE3", L"3");
    begin();
    const StringC unknown = L"No code has this quick code. To type into a line, press ENTER first.";
    // Neither 1.85 nor its digits 85 may be taken for a code, although 85 is one, and 2 and 1.8
    // have none.
    for (const wchar_t* const typed : {L"1.85", L"2", L"1.8"}) {
        driver.Type(typed);
        driver.F(1);
        EXPECT_EQ(driver.Screen().pageMessage, unknown) << typed;
        driver.Wait(2000);
    }
    EXPECT_TRUE(points(L"Point*").empty());
    driver.F(1);
    EXPECT_EQ(points(L"Point*").size(), 1U) << "who has read it goes on";
    driver.Wait(2000);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Type(L"2");
    // The code 2 is unknown, so F1 stores nothing. Then the 2 is entered properly and becomes the
    // height of Point0002.
    driver.F(1);
    driver.Wait(2000);
    driver.Enter();
    driver.Type(L"2");
    driver.F(1);
    ASSERT_EQ(points(L"Point0002").size(), 1U);
    EXPECT_EQ(driver.Screen().lines[1].value, L"2.000");
    driver.Wait(2000);
    driver.Type(L"3");
    driver.F(1);
    ASSERT_EQ(points(L"Point0003").size(), 1U);
    EXPECT_EQ(DBCommonFunctionsC::GetCodeDescriptor(points(L"Point0003")[0])->GetCodeId(), L"CODE3")
        << "F1 ends the code as ENTER does";
    driver.Wait(2000);
    driver.Type(L"1.5\r");
    driver.Wait(2000);
    // The same holds when a complete code follows: 85 is valid, but the height 1.5 before it was
    // not taken over. A message comes in place of the measurement.
    answer(1);
    driver.Type(L"85");
    EXPECT_EQ(points(L"Point*").size(), 3U) << "the next code must not measure with the old height either";
    driver.F(1);
    EXPECT_EQ(points(L"Point*").size(), 4U);
}

// A line opened by hand is closed by the first point with a code of another kind. The point must
// not seem to belong to it, so the message begins with this.
TEST_F(TotalStationSurveyTest, PointWithAnotherCodeSaysThatItClosesTheLines)
{
    ConfigCodingModelC coding;
    coding.SetQuickCodeSetting(CQC_On);
    coding.SetLinework(CL_On);
    EXPECT_TRUE(coding.SaveData());
    addCode(L"TREE", L"1");
    begin();
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_NEW_LINE_QUICK);
    driver.F(1);
    driver.Wait(2000);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Type(L"1");
    EXPECT_EQ(driver.Screen().pageMessage,
              L"Other code: lines closed. Choose theirs to go on. Stored: Point0002");
}

// Two remarks share one message here: the lines are closed, and the girth is lacking. The advice
// on how to go on is dropped to make room for the second one.
TEST_F(TotalStationSurveyTest, PointThatClosesTheLinesAlsoSaysWhichValueItLacks)
{
    ConfigCodingModelC coding;
    coding.SetQuickCodeSetting(CQC_On);
    coding.SetLinework(CL_On);
    EXPECT_TRUE(coding.SaveData());
    addTree(false);
    begin();
    entered().Type(L"TREE");
    entered().SetValue({ODM::DbVariantC::VT_WString, StringC(L"28")}, 0);
    driver.F(1);
    driver.Wait(5000);
    // Takes the code away, so that the line is opened and the next point stored without one.
    entered().Select(ODM::DbCodeDescriptorRefC());
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_NEW_LINE_QUICK);
    driver.F(1);
    driver.Wait(5000);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Type(L"1");
    EXPECT_EQ(driver.Screen().pageMessage, L"Other code: lines closed. Stored: Point0003, without Girth");
}

// The total station and the receiver share one survey. Changing over keeps the row of ids, and
// without an antenna the receiver may be chosen but cannot measure.
TEST_F(TotalStationSurveyTest, ReceiverOnTheInstrumentTakesTurns)
{
    begin();
    const auto change = [this] {
        CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_CHANGE_SURVEY_MODE);
        driver.Wait(2000);
    };
    change();
    EXPECT_EQ(firstKey(), L"OCCUPY");
    EXPECT_EQ(told(1, [this] { driver.F(1); }), MessagesT{MSG_NO_GNSS_ANTENNA});

    instrument.receiver().attachAntenna(true);
    driver.Wait(2000);
    occupy();
    driver.F(1);
    EXPECT_EQ(points(L"Point0001").size(), 1U);
    change();
    driver.F(1);
    EXPECT_EQ(points(L"Point0002").size(), 1U) << "the ids go on";

    // Each survey has a key to the other one.
    driver.F(5);
    driver.Wait(2000);
    EXPECT_EQ(firstKey(), L"OCCUPY");
    driver.F(5);
    EXPECT_EQ(firstKey(), L"ALL");
}

// The antenna is taken off in the middle of an occupation. What was measured until then is worth
// keeping, so the point has to wait for STORE.
TEST_F(TotalStationSurveyTest, PointIsKeptWhenTheReceiverLosesItsAntenna)
{
    begin();
    instrument.receiver().attachAntenna(true);
    driver.Wait(20'000);
    driver.F(5);
    driver.Wait(2000);
    driver.F(1);
    driver.Wait(10'000);
    unsigned long number = 0;
    driver.AtModal([&] {
        number = driver.Screen().box->number;
        // The message stands for five seconds before it is answered, and the survey goes on
        // beneath it meanwhile.
        driver.Wait(5000);
        driver.F(1);
    });
    instrument.receiver().attachAntenna(false);
    driver.Wait(2000);
    EXPECT_EQ(number, MSG_NO_GNSS_ANTENNA);
    EXPECT_EQ(firstKey(), L"STORE") << "also when the message was not read at once";
    driver.F(1);
    EXPECT_EQ(points(L"Point0001").size(), 1U);
}

// Points are set to stop and store themselves. One that was ended by a fault has to wait for the
// user instead, who decides whether it is good enough.
TEST_F(TotalStationSurveyTest, PointCutShortByALostAntennaIsNotStoredByItself)
{
    CCF::OccupationConfigC settings;
    settings.get();
    settings.autoStop = settings.autoStore = 1;
    settings.activate(true);
    begin();
    for (const bool isSkyBlocked : {false, true}) {
        instrument.receiver().attachAntenna(true);
        driver.Wait(20'000);
        if (!isSkyBlocked)
            driver.F(5);
        driver.Wait(2000);
        driver.F(1);
        driver.Wait(3000);
        if (isSkyBlocked) {
            // The lost satellites raise a message of their own before the antenna goes. Both have
            // to be answered.
            driver.AtModal([&] { driver.F(1); });
            instrument.receiver().blockSky(0, 2 * std::numbers::pi, 2);
            driver.Wait(2000);
        }
        driver.AtModal([&] { driver.F(1); });
        instrument.receiver().attachAntenna(false);
        driver.Wait(2000);
        EXPECT_EQ(firstKey(), L"STORE");
        EXPECT_EQ(driver.Screen().pageMessage, L"A measured point waits to be stored.");
        // None in the first round, and in the second just the one that F1 has stored at the end of
        // the first.
        EXPECT_EQ(points(L"Point*").size(), isSkyBlocked);
        driver.F(1);
    }
}

// The entry of the menu has the name of the other sensor, which changes with each turn. It is
// disabled while there is no antenna or while a point is being occupied.
TEST_F(TotalStationSurveyTest, UserMenuNamesTheSensorToWhichItChanges)
{
    ConfigMenuCommandC menu(SET_USER_MENU_TOTAL_STATION, true);
    menu.SetCommandId(0, CMD_CHANGE_SURVEY_MODE);
    ASSERT_TRUE(menu.SaveConfigCommandDef());
    const auto entry = [this] {
        UserKeyCommandC().Execute();
        OBS::Settle();
        return driver.Screen().items.at(0);
    };
    EXPECT_FALSE(entry().enabled) << "nothing to change";
    driver.Esc();
    instrument.receiver().attachAntenna(true);
    begin();
    for (const auto& [sensor, key] : {std::pair(L"GNSS", L"OCCUPY"), {L"Total station", L"ALL"}}) {
        EXPECT_EQ(entry().text, sensor);
        driver.Type(L"1");
        driver.Wait(2000);
        EXPECT_EQ(firstKey(), key);
    }
    driver.F(5);
    driver.Wait(2000);
    driver.F(1);
    EXPECT_FALSE(entry().enabled) << "a point is being occupied";
    driver.Esc();
    StringC refusal;
    driver.AtModal([&] {
        refusal = driver.Screen().box->text;
        driver.F(1);
    });
    // Called past the menu, the command has to refuse by itself, and the occupation goes on.
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_CHANGE_SURVEY_MODE);
    EXPECT_EQ(refusal, L"This works only in the survey, between two points.");
    EXPECT_EQ(firstKey(), L"STOP");
}

// The receiver logs auto points on its own page. When the total station takes over they stop,
// although the user is looking at another page, so he has to be told.
TEST_F(TotalStationSurveyTest, AutoPointsThatEndWithTheTurnOfTheReceiverAreTold)
{
    instrument.receiver().attachAntenna(true);
    begin();
    driver.F(5);
    driver.Wait(2000);
    for (int page = 0; page < 3; ++page)
        driver.F(6);
    driver.F(1);
    EXPECT_EQ(firstKey(), L"STOP");
    driver.F(6);
    driver.F(6);
    driver.F(5);
    EXPECT_EQ(firstKey(), L"ALL");
    EXPECT_EQ(driver.Screen().message, L"Auto points have stopped.");
}

// One position is local and the other from satellites, with no projection between them. They
// cannot be averaged, and the difference must not be called an error.
TEST_F(TotalStationSurveyTest, MeasurementsOfBothSensorsThatCannotBeComparedAreNotCalledWrong)
{
    connect(L"Satelline 3AS");
    instrument.receiver().attachAntenna(true);
    switchOnCorrections();
    begin();
    driver.F(1);
    driver.F(5);
    driver.Wait(2000);
    type(L"Point0001");
    occupy();
    driver.F(1);
    EXPECT_FALSE(driver.Screen().list);
    // The mean has one of the two measurements. The page for deciding between them does not come
    // up.
    EXPECT_EQ(driver.Screen().pageMessage,
              L"Stored: Point0001, antenna height 0. Mean of 1 of 2 measurements.");
}

// A text that arrives at the port becomes a note of the point. The settings say which port and
// which note, and the device has to be connected there.
TEST_F(TotalStationSurveyTest, TakesNotesFromADevice)
{
    CCF::AsciiInputConfigC device;
    device.useDevice = true;
    device.port = 1;
    device.m_aAnnotations[0].accept = true;
    ASSERT_EQ(device.activate(true), CPI::RC_OK);
    connect(L"RS232");
    begin();
    instrument.receiver().sendText(1, "12.7 m");
    driver.F(6);
    driver.F(6);
    EXPECT_EQ(driver.Screen().lines[5].value, L"12.7 m");
}

// The ids are counted by the page in front. On each change the other sensor has to take over what
// is shown, be it proposed or typed.
TEST_F(TotalStationSurveyTest, ReceiverGoesOnWithTheIdThatIsShown)
{
    instrument.receiver().attachAntenna(true);
    begin();
    const auto shownId = [this] { return driver.Screen().lines[0].value; };
    const auto change = [this] {
        driver.F(5);
        driver.Wait(2000);
    };
    driver.F(1);
    change();
    EXPECT_EQ(shownId(), L"Point0002") << "not the point that was stored last";
    type(L"Tree7");
    change();
    EXPECT_EQ(shownId(), L"Tree7");
    driver.F(1);
    change();
    EXPECT_EQ(shownId(), L"Tree8");
}

// An id that was marked as meant for one point keeps this mark when the receiver takes over. After
// the point the row goes on where it was.
TEST_F(TotalStationSurveyTest, ReceiverTakesOverAnIdForOnePoint)
{
    instrument.receiver().attachAntenna(true);
    begin();
    driver.F(1);
    driver.F(5, true);
    type(L"Gate");
    driver.F(5);
    driver.Wait(2000);
    EXPECT_EQ(driver.Screen().keys[10].text, L"RUN");
    occupy();
    driver.F(1);
    EXPECT_EQ(points(L"Gate").size(), 1U);
    EXPECT_EQ(driver.Screen().lines[0].value, L"Point0002");
}

// Both sensors have pages of their own for the code, with a different number of lines before it.
// Text and value have to be the same on each.
TEST_F(TotalStationSurveyTest, CodeIsKeptWhileTheReceiverTakesItsTurn)
{
    const auto codeOf = [](const StringC& id) {
        const auto stored = points(id);
        const auto code = stored.empty() ? nullptr : DBCommonFunctionsC::GetCodeDescriptor(stored[0]);
        return code.IsNull() ? StringC() : code->GetCodeId();
    };
    const auto change = [this] {
        driver.F(5);
        driver.Wait(2000);
    };
    ConfigCodingModelC coding;
    coding.SetCodingMethod(CCM_Typed);
    EXPECT_TRUE(coding.SaveData());
    instrument.receiver().attachAntenna(true);
    begin();
    driver.F(6);
    driver.F(6);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"TREE");
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"Elm");
    const auto shown = [this](size_t line) { return driver.Screen().lines[line].value; };
    change();
    driver.F(6);
    EXPECT_EQ(shown(1), L"TREE");
    EXPECT_EQ(shown(2), L"Elm");
    change();
    EXPECT_EQ(shown(2), L"TREE");
    EXPECT_EQ(shown(3), L"Elm");
    driver.F(1);
    EXPECT_EQ(codeOf(L"Point0001"), L"TREE");
    change();
    occupy();
    driver.F(1);
    EXPECT_EQ(codeOf(L"Point0002"), L"TREE");
    JobHelperC job;
    // The code was typed once and shown on both pages. It must not have been created a second
    // time.
    EXPECT_EQ(ODM::DbCodeDescriptorExtentC(job.Open(JobHelperC::JUT_MeasJob)).Cardinality(), 1)
        << "both pages mean the same code";
}

TEST_F(TotalStationSurveyTest, KeysOfACodeBlockMeasure)
{
    // Switches on the blocks of codes and lets their keys measure, which has to be stored before
    // the survey opens and reads it.
    const UTL::RefPtrC<TapsetsConfigModelC> settings(new TapsetsConfigModelC);
    settings->SetTapsetsAvailable(true);
    settings->SetMeasurePointAvailable(true);
    EXPECT_TRUE(settings->StoreConfigData());
    {
        addCode(L"TREE");
        JobHelperC job;
        ODM::DbDatabaseC* const database = job.Open(JobHelperC::JUT_MeasJob);
        TapsetBlockCollectionC blocks;
        EXPECT_TRUE(blocks.Read(database));
        TapsetElementC tree;
        tree.SetCodeName(L"TREE");
        tree.SetIntendedUseKind(ODM::DbCodeDescriptorC::IUK_PointCode);
        blocks.SetTapsetToCodeBlock(0, 0, tree);
    }
    begin();
    // Behind the three pages of lines
    for (int page = 0; page < 3; ++page)
        driver.F(6);
    EXPECT_EQ(driver.Screen().tabs[driver.Screen().tab].text, L"Code block");
    driver.Key(GUI::KEYCODE_DOWN);
    // The focus is on the key with TREE, and ENTER both chooses the code and measures.
    driver.Enter();
    const auto stored = points(L"Point0001");
    ASSERT_EQ(stored.size(), 1U);
    EXPECT_EQ(DBCommonFunctionsC::GetCodeDescriptor(stored[0])->GetCodeId(), L"TREE");
    // F3 has the codes of the key.
    driver.F(2);
    // The distance was measured with F2. F3 is taken by the keys of the block here, so STORE has
    // to be reached in another way.
    driver.F(3, true);
    EXPECT_EQ(points(L"Point0002").size(), 1U);
}

// A program can register a page under a number of its own, and the survey shows it between the
// begin panel and the first point.
TEST_F(SurveyTest, AProgramMayShowAPageBeforeTheSurvey)
{
    struct PageC : GUI::ControllerC {
        PageC()
        {
            AddDialog(0, new GUI::StandardDialogC, true);
            SetTitleStr(L"Check the tripod");
            SetFunctionKey(KEY_F1, {StringC(L"CONT"), this});
        }
        void OnF1Pressed() override { Close(EC_KEY_CONT); }
    };
    // The page exists for the survey as long as this object does, so it has to live through the
    // whole test.
    const ControllerFactoryC<PageC, CTL_BEFORE_SURVEY> page;
    begin();
    EXPECT_EQ(driver.Screen().title, L"Check the tripod");
    // ESC leads back one step, to the begin panel, and not out of the survey.
    driver.Esc();
    EXPECT_EQ(driver.Screen().title, L"Begin survey");
    driver.F(1);
    driver.F(1);
    EXPECT_EQ(firstKey(), L"OCCUPY");
}

/** The application that sets up a total station with its GNSS antenna. */
struct SetupC : GPM::SetupMeasurmentGPSC {
    // Hands the setup over to the class, which keeps the single instance. Tests get a reference,
    // which is good until the instance is cleared or ends by itself.
    static GPM::SetupMeasurmentGPSC& Make()
    {
        const UTL::RefPtrC<FWK::SurveyModelC> values(new FWK::SurveyModelC);
        auto* const model = new GPM::SurveyModelC(values.get());
        model->SetPointId(L"Setup");
        auto setup = std::make_unique<SetupC>();
        setup->SetSurveyModel(model);
        SetInstance(std::move(setup));
        return *GetInstance();
    }
};

// A setup goes on measuring behind other applications. When the logging is ended from outside, the
// point has to be stored, and the setup has to clear itself away.
TEST_F(TotalStationSurveyTest, SetupIsMeasuredBehindOtherApplications)
{
    instrument.receiver().attachAntenna(true);
    driver.Wait(2000);
    auto& setup = SetupC::Make();
    setup.ActivateMeasurement();
    ASSERT_TRUE(setup.StartOccupation());
    SensorManagerC::SetBackGroundLoggingStatus(true);
    // The logging in the background was announced before, so this leaves the sensor running.
    setup.DeactivateMeasurement();
    driver.Wait(5000);
    EXPECT_TRUE(points(L"Setup").empty());
    SensorManagerC::StopBackgroundLogging();
    OBS::Settle();
    EXPECT_EQ(points(L"Setup").size(), 1U);
    EXPECT_FALSE(GPM::SetupMeasurmentGPSC::GetInstance());
    // Nothing needs the sensor any more, and leaving it on would drain the battery.
    EXPECT_FALSE(SensorManagerC::IsActivated());
}

// Here the program itself stops the occupation. It keeps the instance, stores the point when it
// likes, and has to clear it in the end.
TEST_F(TotalStationSurveyTest, SetupKeepsItsPositionWhenItsProgramStopsItInTheBackground)
{
    instrument.receiver().attachAntenna(true);
    driver.Wait(2000);
    auto& setup = SetupC::Make();
    setup.ActivateMeasurement();
    ASSERT_TRUE(setup.StartOccupation());
    SensorManagerC::SetBackGroundLoggingStatus(true);
    setup.DeactivateMeasurement();
    driver.Wait(5000);
    EXPECT_TRUE(setup.StopOccupation());
    OBS::Settle();
    EXPECT_FALSE(SensorManagerC::IsActivated());
    EXPECT_TRUE(setup.Store());
    EXPECT_EQ(points(L"Setup").size(), 1U);
    GPM::SetupMeasurmentGPSC::ClearInstance();
}

// A setup in the background and the survey in front both take ids from the same row. Neither may
// use the one that the other holds for a point not stored yet.
TEST_F(TotalStationSurveyTest, SetupInTheBackgroundLeavesTheSurveyItsId)
{
    instrument.receiver().attachAntenna(true);
    driver.Wait(2000);
    auto& setup = SetupC::Make();
    // Gives the setup the first free id in place of the fixed name Setup.
    setup.GetIdGenerator()->GenerateFirstPointId();
    setup.ActivateMeasurement();
    ASSERT_TRUE(setup.StartOccupation());
    SensorManagerC::SetBackGroundLoggingStatus(true);
    setup.DeactivateMeasurement();
    begin();
    driver.F(1);
    driver.Wait(5000);
    SensorManagerC::StopBackgroundLogging();
    OBS::Settle();
    for (const wchar_t* id : {L"Point0001", L"Point0002"})
        EXPECT_EQ(points(id).size(), 1U) << StringC(id).ToNarrow();
}

// The total station edition has settings for two antennas. Opening the page of the other one must
// not change by which antenna the receiver computes its heights.
TEST_F(TotalStationSurveyTest, ReceiverGoesByItsOwnAntennaWhicheverPageIsOpened)
{
    connect(L"Satelline 3AS");
    instrument.receiver().attachAntenna(true);
    switchOnCorrections();
    CCF::AntennaConfigC rover;
    rover.antennaName = L"Halo Tripod";
    rover.activate(true);
    begin();
    driver.F(5);
    std::vector<double> heights;
    for (const wchar_t* id : {L"Point0001", L"Point0002"}) {
        occupy();
        driver.F(1);
        ASSERT_EQ(points(id).size(), 1U);
        heights.push_back(points(id)[0]->GetPosition().GetOrd3());
        // Opened between the two points, and left with F1, so that its settings are accepted
        // before the second one is measured.
        ASSERT_TRUE(CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_CONFIG_TANDEM_ANTENNA));
        driver.F(1);
    }
    EXPECT_NEAR(heights[0], heights[1], 0.1);
}

}  // namespace

/*
 * Drives the filter dialog and its neighbouring lists and pickers by simulated keys, then checks
 * the visible rows, the stored settings or the raised message. A typical test fills the job inside
 * write(), opens the list, enters the filter dialog with F(5, true), sets lines with choose() and
 * enter(), and accepts with F(1). The text from rows() puts one row in brackets and the others
 * after it in display order, so a single comparison covers content, sorting and position. An
 * expected message has to be prepared with answer() before the key that raises it.
 */
#include "DataTest.h"

#include "DataManagement/FWK_DataPickers.h"
#include "DataManagement/FWK_FilterDialog.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "PointEntry/FWK_SurveyModel.h"

#include "GUI_StandardDialog.h"
#include "Tokens/common.h"

namespace FWK {

using FilterDialogTest = DataTest;

TEST_F(FilterDialogTest, ChosenFilterCountsAtOnceAndForNewJobs)
{
    write([&] {
        addPoint(L"A1", PointT::CLASS_CONTROL);
        addPoint(L"A2", PointT::CLASS_CONTROL);
        addPoint(L"B1", PointT::CLASS_CONTROL);
    });
    openData();
    driver.F(5, true);
    choose(L"Sort by", L"Id, Z to A");
    choose(L"Filter by", L"Id with * and ?");
    enter(L"Id with * and ?", L"A*");
    // A* drops B1, and the falling order puts A2 before A1.
    driver.F(1);
    EXPECT_EQ(rows(), "[A2] A1");

    // These settings are loaded without naming the job, so they show that the choice also went
    // into the configuration, not just into the open job.
    DMFilterConfigSetC defaults;
    defaults.LoadConfig();
    EXPECT_EQ(defaults.GetPointFilterSettings().GetPointFilter(), FilterChoicesC::PF_IdWildcard);
    EXPECT_EQ(defaults.GetPointFilterSettings().GetSortOrder(), FilterChoicesC::PSO_IdFalling);
}

TEST_F(FilterDialogTest, FilterSetAboveCountsInTheListBelow)
{
    write([&] {
        addPoint(L"A1", PointT::CLASS_CONTROL);
        addPoint(L"B1", PointT::CLASS_CONTROL);
    });
    // This list is active before the filter changes and stays beneath the one opened next. It must
    // therefore pick up a filter that was set while it was covered.
    auto* below = new GUI::SingleControllerAppC;
    below->SetController(new DataManagementControllerC(&job));
    GUI::AppMgntC::SetActiveApp(below);
    openData();
    driver.F(5, true);
    choose(L"Filter by", L"Id with * and ?");
    enter(L"Id with * and ?", L"A*");
    driver.F(1);
    driver.Esc();
    OBS::Settle();
    EXPECT_EQ(GUI::AppMgntC::GetActiveApp(), below);
    EXPECT_EQ(rows(), "[A1]");
}

TEST_F(FilterDialogTest, ShowsPointsByClassInstrumentAndCoordinates)
{
    // The two points differ in class, instrument group and coordinate system, so one pair serves
    // all the cases below.
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL);
        SDI::PositionC measured({SDI::CoordinateReferenceSystemC::SYSTEM_ELLIPSOIDAL,
                                 SDI::CoordinateReferenceSystemC::DATUM_WGS84,
                                 SDI::CoordinateReferenceSystemC::HEIGHT_ELLIPSOIDAL},
                                {0.8, 0.2, 500});
        measured.SetInstrumentGroup(PointT::GROUP_GNSS);
        addPoint(L"B", PointT::CLASS_MEASURED, measured);
    });
    // The cases share one job and run in sequence. The third expects A although the first switched
    // control points off, so just the kind of filter chosen last may count.
    constexpr struct {
        const wchar_t* filter;
        const wchar_t* line;
        const wchar_t* choice;
        const char* shown;
    } CASES[] = {{L"Class", L"Control", L"No", "[B]"},
                 {L"Instrument", L"Instrument", L"GNSS", "[B]"},
                 {L"Coordinates", L"Coordinates", L"Local", "[A]"},
                 {L"Coordinates", L"Coordinates", L"WGS84", "[B]"}};
    for (const auto& [filter, line, choice, shown] : CASES) {
        openData();
        driver.F(5, true);
        choose(L"Filter by", filter);
        choose(line, choice);
        driver.F(1);
        EXPECT_EQ(rows(), shown);
    }
}

TEST_F(FilterDialogTest, ShowsThePointsOfTheAreaThatIsChosen)
{
    write([&] {
        addLine(L"Path");
        // Path keeps the geometry it was created with while Yard becomes an area, so the chooser
        // further down must offer Yard alone.
        const auto yard = addLine(L"Yard");
        yard->SetGeometry(GMP::RefCountPtrC<GMP::GeometryC>(new GMP::Area2DC));
        // The points join the area as C, A, D at (0, 0), (10, 10) and (0, 20). The expected rows
        // keep that order, which sorting by id would turn into A C D. B belongs to no area and
        // must vanish.
        for (const auto& [id, east] : {std::pair(L"C", 0), {L"A", 10}, {L"D", 20}})
            LinesAreasManagerC::AddPointToArea(addPoint(id, PointT::CLASS_CONTROL, grid(east % 20, east)),
                                               yard, &job, false);
        addPoint(L"B", PointT::CLASS_CONTROL);
    });
    openData();
    driver.F(5, true);
    choose(L"Filter by", L"Points of an area");
    // Down moves from the filter kind to the line below it, and Enter opens the list of areas
    // there.
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    EXPECT_EQ(rows(), "[Yard]");
    driver.Enter();
    driver.F(1);
    EXPECT_EQ(rows(), "[C] A D");
}

TEST_F(FilterDialogTest, CodesSwitchedOffHideWhatHasThem)
{
    using CodeC = ODM::DbCodeDescriptorC;
    using OwnerT = ODM::DbCodeInstanceC;
    write([&] {
        for (const wchar_t* number : {L"1", L"2"}) {
            const auto add = [&](const StringC& code, CodeC::IntendedUseKindT kind) {
                return addCode(code + number, kind)->CreateCodeInstance();
            };
            // The point, the line and the area of one round share an id, which is why the same
            // [X2] is expected in all three lists.
            const StringC id = StringC(L"X") + number;
            addPoint(id, PointT::CLASS_CONTROL);
            add(L"TREE", CodeC::IUK_PointCode)->SetOwner(points[id], OwnerT::COT_AbstractPoint);
            add(L"WALL", CodeC::IUK_LineCode)->SetOwner(addLine(id), OwnerT::COT_Feature);
            const auto area = addLine(id);
            area->SetGeometry(GMP::RefCountPtrC<GMP::Area2DC>(new GMP::Area2DC).get());
            add(L"LAWN", CodeC::IUK_AreaCode)->SetOwner(area, OwnerT::COT_Feature);
        }
    });
    openData();
    // The order of the codes matters: F(6) at the end of a round moves on to the next list, from
    // points to lines to areas.
    for (const char* codes : {"[TREE1] TREE2", "[WALL1] WALL2", "[LAWN1] LAWN2"}) {
        driver.F(5, true);
        choose(L"Filter by", L"Code");
        driver.F(4);
        EXPECT_EQ(rows(), codes);
        // Switches off the bracketed code, the one ending in 1. The first F(1) then leaves the
        // codes and the second accepts the filter, which hides X1.
        driver.F(5);
        driver.F(1);
        driver.F(1);
        EXPECT_EQ(rows(), "[X2]");
        driver.F(6);
    }
    openData();
    EXPECT_EQ(rows(), "[X2]") << "the job keeps it";
}

TEST_F(FilterDialogTest, ProgramsLetTheUserFilterTheCodesOfTheMeasurementJob)
{
    auto* const measJob = AppSystemInfoC::Instance()->GetMeasJobDatabase(false);
    ODM::DbCodeDescriptorRefC tree;
    write([&] {
        // The loop overwrites tree, so TREE has to come last for the final check to look at the
        // right code. ROCK gives the typed text something to choose between.
        for (const wchar_t* id : {L"ROCK", L"TREE"}) {
            tree = ODM::DbCodeDescriptorC::CreateCodeDescriptor(measJob);
            tree->SetCodeId(id);
            tree->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_PointCode);
        }
    });
    auto* application = new GUI::SingleControllerAppC;
    application->SetController(ControllerFactoryContainerC::Instance()->CreateController(CTL_CODE_FILTER));
    GUI::AppMgntC::SetActiveApp(application);
    OBS::Settle();
    driver.Type(L"TREE");
    driver.F(5);
    driver.F(1);
    EXPECT_TRUE(tree->GetStatus() & ODM::DbCodeDescriptorC::ST_OffInFilter);
}

TEST_F(FilterDialogTest, RefusesWhatWouldHideEverything)
{
    // Leaves the stored filter without a point class, which the second refusal below relies on.
    filterPoints([](auto& stored) { stored.SetCoordinateClass(0); });
    openData();
    driver.F(5, true);
    // The job has no line to pick, so accepting must fail. The dialog stays open afterwards, and
    // the next choice continues in it.
    choose(L"Filter by", L"Points of a line");
    unsigned long refused = 0;
    answer(1, &refused);
    driver.F(1);
    EXPECT_EQ(refused, MSG_CHOOSE_ONE);

    choose(L"Filter by", L"Class");
    answer(1, &refused);
    driver.F(1);
    EXPECT_EQ(refused, MSG_CHOOSE_POINT_CLASS);

    // The class of means is no choice in a job without them.
    write([this] { job.GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_None); });
    // The stored class set is not empty this time, yet it holds nothing the dialog can offer in
    // this job, so it has to be refused like the empty one.
    filterPoints([](auto& stored) { stored.SetCoordinateClass(16); });
    open(new DMFilterControllerC(&job));
    choose(L"Filter by", L"Class");
    answer(1, &refused);
    driver.F(1);
    EXPECT_EQ(refused, MSG_CHOOSE_POINT_CLASS);

    choose(L"Filter by", L"Time");
    enter(L"End date", L"01.01.2001");
    answer(1, &refused);
    driver.F(1);
    EXPECT_EQ(refused, MSG_TIME_ORDER);
    // Refused input must not reach the job: its filter kind is still none after all the attempts.
    EXPECT_EQ(DMPointFilterAccessorC(static_cast<const ODM::DbDatabaseC*>(&job)).GetPointFilter(),
              FilterChoicesC::PF_None);
}

TEST_F(FilterDialogTest, OnlyWhoSeesALongListWaitsUntilItIsSorted)
{
    // Being constexpr, the count can be read in the lambda without a capture.
    constexpr int MANY = 1501;
    write([this] {
        for (int i = 0; i < MANY; ++i)
            addPoint(StringC().Format(L"%d", i), PointT::CLASS_CONTROL);
    });
    openData();
    driver.F(5, true);
    unsigned long question = 0;
    answer(4, &question);
    driver.F(1);
    EXPECT_EQ(question, MSG_MANY_POINTS);

    // With settings of its own the dialog has no long list to show afterwards, so the same 1501
    // points must raise no question.
    DMPointFilterSettingC ofExport;
    open(new DMFilterControllerC(&job, DMSettingsC::PV_Points, &ofExport));
    driver.F(1);
    EXPECT_TRUE(driver.Screen().list) << "it closes without a question";
}

TEST_F(FilterDialogTest, ResetForgetsWhatWasStakedOut)
{
    ODM::DbTechnicalPointRefC point;
    write([&] {
        point = addPoint(L"A", PointT::CLASS_CONTROL);
        point->ModifyStatus(ODM::DbTechnicalPointC::ST_StakedOut, 0);
    });
    openData();
    driver.F(5, true);
    driver.F(5);
    // The answer must be ready before F(4), which asks before it clears the staked out status.
    answer(4);
    driver.F(4);
    EXPECT_FALSE(point->GetStatus() & ODM::DbTechnicalPointC::ST_StakedOut);
}

TEST_F(FilterDialogTest, PickerKeepsItsPointUnlessAnotherIsChosen)
{
    write([&] {
        addPoint(L"A", PointT::CLASS_CONTROL);
        addPoint(L"B", PointT::CLASS_CONTROL);
    });
    auto* page = new GUI::StandardDialogC;
    auto* picker = new DataManagementPointCtrlC(&job);
    page->AddCtrl(picker);
    auto* application = new GUI::SingleDialogAppC;
    application->SetDialog(page);
    GUI::AppMgntC::SetActiveApp(application);
    OBS::Settle();
    ASSERT_TRUE(picker->SelectedPoint(L"A", false));

    // Escape has to be tried first: it must leave A in place although B was typed, whereas Enter
    // changes the selection to B for good.
    for (const auto& [key, chosen] : {std::pair<wchar_t, StringC>(GUI::KEYCODE_ESC, L"A"),
                                      std::pair<wchar_t, StringC>(GUI::KEYCODE_ENTER, L"B")}) {
        driver.Enter();
        // Two ids of one letter, a space and a pair of brackets make five characters, whichever
        // row is marked.
        EXPECT_EQ(rows().GetLength(), 5) << "the chooser is open";
        driver.Type(L"B");
        driver.Key(key);
        EXPECT_EQ(picker->GetSelectedPointStr(false), chosen);
    }
}

TEST_F(FilterDialogTest, PickerMeasuresItsPoint)
{
    // A minimal survey: it carries a real SurveyModelC for the picker to read and closes with the
    // continue code on F1, without measuring anything.
    struct MeasuringC : GUI::ControllerC {
        MeasuringC()
        {
            SetModel(new SurveyModelC);
            AddDialog(0, new GUI::StandardDialogC, true);
            SetFunctionKey(KEY_F1, CONT_TOK);
        }
        void OnF1Pressed() override { Close(EC_KEY_CONT); }
    };
    // Not used by name again, but it has to live until F(5) has opened the survey under this id.
    const ControllerFactoryC<MeasuringC, CTL_ID_SURVEY> survey;
    ODM::DbTechnicalPointRefC measured;
    write([&] { measured = addPoint(L"A", PointT::CLASS_CONTROL); });
    auto* page = new GUI::StandardDialogC;
    auto* picker = new DataManagementPointCtrlC(&job);
    page->AddCtrl(picker);
    picker->SurveyOnF5(page, SurveyModelC::SM_EndSurvey, true);
    auto* application = new GUI::SingleDialogAppC;
    application->SetDialog(page);
    GUI::AppMgntC::SetActiveApp(application);
    OBS::Settle();
    driver.F(5);
    // B is created while the survey is already open, so the picker can learn of it just through
    // the model.
    write([&] { measured = addPoint(L"B", PointT::CLASS_MEASURED); });
    // The casts are unchecked. They hold because controller 2 of the combo box is the survey
    // opened by F(5), whose constructor sets a SurveyModelC.
    auto* model =
        static_cast<SurveyModelC*>(static_cast<DataManagementComboBoxC*>(picker->GetComboBoxDynInputCtrl())
                                       ->GetController(2)
                                       ->GetModel());
    // Masking first lets the model carry further modifier bits without failing the check.
    EXPECT_EQ(model->GetSurveyModifier() & SurveyModelC::SM_EndSurvey, SurveyModelC::SM_EndSurvey);
    // The point must be in the model before F(1) closes the survey, since the picker takes its
    // result from there.
    model->SetPointRef(measured);
    driver.F(1);
    EXPECT_EQ(picker->GetSelectedPointStr(false), L"B");
}

}  // namespace FWK

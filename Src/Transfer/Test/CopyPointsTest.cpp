/*
 * Tests the copying of points between two jobs by pressing the keys of the page and reading the
 * target job afterwards. The fixture makes a job on the card and one in the internal memory; most
 * tests copy from the first to the second. A test fills the jobs, opens the page, registers what
 * to do at the next message box and only then presses the key that starts copying. Replies to
 * boxes that follow are prepared inside that handler. Results are checked by the east ordinates in
 * the target, which tell the points apart, or by the text shown.
 */
#include "../../../Platform/JobDb/Test/PowerCut.h"
#include "../../Framework/Test/InstrumentTest.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_FilterAccessors.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Points/FWK_PointWords.h"
#include "Transfer/FWK_CpyPntsBtwnJobs.h"

#include "BSS_Files.h"
#include "ODM/TotalStation.h"
#include "SIM_Memory.h"
#include "UTL_Files.h"

#include <numbers>

namespace FWK {

namespace {

using SDI::PositionC;

class CopyPointsTest : public InstrumentTest {
protected:
    // The order of the devices fixes the indexes used by all tests: jobs[0] lies on the card and
    // jobs[1] in the internal memory.
    CopyPointsTest()
    {
        for (const auto device : {AppSystemInfoC::MEM_Card, AppSystemInfoC::MEM_Internal}) {
            ODM::DbDatabaseInfoC info;
            JobManagementControllerC::CreateDefaultJob(&info, device);
            jobs.push_back(std::make_unique<JobHelperC>());
            jobs.back()->Open(info, device, ODM::DbJobC::JK_Job);
        }
    }

    // Adds a technical point at north 100 and height 5. An id that the job has already gets a
    // further technical point under the same abstract point, which is how a test builds several
    // measurements of one point.
    void add(int job, const StringC& id, PositionC::CoordinateClassEnumT pointClass, double east)
    {
        ODM::DbDatabaseC* const database = jobs[job]->GetDatabase();
        TransactionManagerC::Write([&] {
            auto name = DBCommonFunctionsC::GetAbstractPoint(id, database);
            if (name.IsNull()) {
                name = ODM::DbAbstractPointC::CreateAbstractPoint(database);
                name->SetPointId(id);
            }
            auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(database);
            PositionC position({3, 1, 1}, {100, east, 5});
            position.SetCoordinateClass(pointClass);
            point->SetPosition(position);
            // Every point is one later than the one before, across both jobs, so no two share a
            // time unless a test sets it: the first gets 45001, the next 45002.
            point->SetTimeStamp(++time);
            point->SetAbstractPoint(name);
        });
    }

    /** The middle of the zone lies 15 degrees east. */
    static void giveUtm(ODM::DbDatabaseC* job)
    {
        TransactionManagerC::Write([&] {
            CVT::UtmPrjParamC zone;
            zone.SetZoneNumber(33);
            using SystemC = ODM::DbTransformationSetC;
            // The record of the job's system is overwritten in place and keeps its ellipsoid, so
            // the job must still have a system when this is called.
            const auto system = FirstRecordByName<SystemC>(job);
            SystemC utm(SystemC::TSK_Classic3D, L"UTM 33", 0, {}, 0, {});
            utm.SetReferenceEllipsoid(system->GetReferenceEllipsoid());
            utm.SetProjection(
                ODM::DbProjectionC::CreateProjection(job, ODM::DbProjectionC(L"UTM 33", 0, 0, zone)));
            *system = utm;
        });
    }

    /** Other programs make jobs without a system. */
    static void loseSystem(const ODM::DbDatabaseC* job)
    {
        TransactionManagerC::Write(
            [job] { FirstRecordByName<ODM::DbTransformationSetC>(job).DeleteObject(); });
    }

    /** With the job of the internal memory as target. */
    auto* openPage()
    {
        // The page is returned for tests that close it themselves.
        auto* const page = open(new CpyPntsBtwnJobsControllerC);
        driver.Key(GUI::KEYCODE_DOWN);
        driver.Enter();
        driver.F(6);
        driver.F(1);
        return page;
    }

    /** East ordinates of the points that are not deleted. */
    static std::vector<double> eastingsIn(const ODM::DbDatabaseC* job)
    {
        // The values are sorted so that a test can compare them with a plain list, whatever the
        // order in which the job yields its points. Several points of one id each count.
        std::vector<double> all;
        TransactionManagerC::Read([&] {
            ODM::DbTechnicalPointIteratorC place;
            const ODM::DbTechnicalPointExtentC points(job);
            for (points.SetupIterator(place); place.Not_done(); place.Advance())
                all.push_back(place.GetElement()->GetPosition().GetOrd2());
        });
        std::ranges::sort(all);
        return all;
    }
    std::vector<double> eastings() { return eastingsIn(jobs[1]->GetDatabase()); }

    std::vector<std::unique_ptr<JobHelperC>> jobs;
    double time = 45000;
};

}  // namespace

// A choice for all points must end with the copy in which it was made. The same page copies twice,
// with opposite answers, and has to ask again the second time.
TEST_F(CopyPointsTest, AnswerForAllHoldsForOneClass)
{
    for (const double place : {1.0, 2.0, 3.0})
        add(0, StringC().Format("C%g", place), PositionC::CLASS_CONTROL, place);
    for (const double place : {1.0, 2.0})
        add(1, StringC().Format("C%g", place), PositionC::CLASS_CONTROL, 10 * place);

    auto* const page = openPage();
    // Runs one copy and returns what the target holds then. The handler notes the question,
    // prepares the reply to the report and presses the key under test.
    const auto copy = [&](int key) {
        unsigned long question = 0;
        unsigned long result = 0;
        driver.AtModal([&] {
            question = driver.Screen().box->number;
            EXPECT_EQ(driver.Screen().box->text.Find(L"C1 exists already, at another place."), 0);
            // The reply is for the box after this one, and its number lands in result, which shows
            // that the report followed without another question.
            answer(4, &result);
            driver.F(key);
        });
        driver.F(1);
        EXPECT_EQ(question, MSG_OVERWRITE_POINT);
        EXPECT_EQ(result, MSG_POINTS_COPIED);
        return eastings();
    };
    constexpr int NO_ALL = 5, YES_ALL = 3;
    // C3 is new and comes in at 3, while C1 and C2 keep 10 and 20. With YES for all they then move
    // to 1 and 2.
    EXPECT_EQ(copy(NO_ALL), (std::vector<double>{3, 10, 20}));
    EXPECT_EQ(copy(YES_ALL), (std::vector<double>{1, 2, 3}));
    page->Close(EC_KEY_QUIT);
}

// C1 differs by 1 cm and C2 by 18 m, so the two could lead to different questions. One NO for all,
// given at the first, has to cover both.
TEST_F(CopyPointsTest, WhoKeepsAllControlPointsIsNotAskedForThoseAtOtherPlaces)
{
    for (const auto& [job, first, second] : {std::tuple(0, 1.0, 2.0), {1, 1.01, 20.0}}) {
        add(job, L"C1", PositionC::CLASS_CONTROL, first);
        add(job, L"C2", PositionC::CLASS_CONTROL, second);
    }
    openPage();
    constexpr int NO_ALL = 5, YES = 4;
    driver.AtModal([&] {
        // Only one further reply is prepared, so none is left for a separate question about C2.
        answer(YES);
        driver.F(NO_ALL);
    });
    driver.F(1);
    // Both control points of the target keep their places.
    EXPECT_EQ(eastings(), (std::vector{1.01, 20.0}));
}

// C1 is new to the target and goes in without a question; C2 stands elsewhere there and brings up
// the box in which the space runs out.
TEST_F(CopyPointsTest, WhoRunsOutOfSpaceLearnsHowManyPointsAreThere)
{
    for (const wchar_t* id : {L"C1", L"C2"})
        add(0, id, PositionC::CLASS_CONTROL, 1);
    add(1, L"C2", PositionC::CLASS_CONTROL, 20);
    openPage();
    constexpr int YES = 4;
    driver.AtModal([&] {
        // The storage turns full while the question is open, so the failure strikes after the user
        // has agreed to overwrite C2.
        UTL::SetStorageState([](const std::string&, std::uint64_t) { return UTL::STORAGE_FULL; });
        answer(1);
        driver.F(YES);
    });
    driver.F(1);
    // The state is set outside the fixture and would otherwise reach into later tests.
    UTL::SetStorageState(nullptr);
    EXPECT_EQ(driver.Screen().pageMessage, L"Stopped. Copied: 1.");
    // C1 has arrived at 1, and C2 still stands at 20 because its overwriting did not go through.
    EXPECT_EQ(eastings(), (std::vector{1.0, 20.0}));
}

// The target has a setup with station S and backsight B. S is the same in both jobs and B lies 1 m
// off, so overwriting moves the backsight alone and the report must name only B.
TEST_F(CopyPointsTest, WhoMovesABacksightIsToldToSetUpAgain)
{
    for (const auto& [job, backsight] : {std::pair(0, 21.0), {1, 20.0}}) {
        add(job, L"S", PositionC::CLASS_CONTROL, 1);
        add(job, L"B", PositionC::CLASS_CONTROL, backsight);
    }
    ODM::DbDatabaseC* const target = jobs[1]->GetDatabase();
    TransactionManagerC::Write([&] {
        auto* const setup = ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(target);
        // The setup refers to the technical points themselves, so both must be in the target
        // before it is made.
        setup->SetStationTechPoint(DBCommonFunctionsC::GetMain(L"S", target));
        setup->SetBackSideTechPoint(DBCommonFunctionsC::GetMain(L"B", target));
    });
    openPage();
    constexpr int YES = 4;
    StringC told;
    driver.AtModal([&] {
        // The warning appears only after the question has been answered, so its handler is
        // registered inside the first one, before YES is pressed.
        driver.AtModal([&] {
            told = driver.Screen().box->text;
            answer(YES);
            driver.F(1);
        });
        driver.F(YES);
    });
    driver.F(1);
    EXPECT_TRUE(told.Str().ends_with(L": B. Set up the total station again.")) << told.ToNarrow();
}

// Opening the filter from the page and leaving it again must not write another sort order into the
// source job.
TEST_F(CopyPointsTest, LookAtTheFilterLeavesTheOrderOfTheJob)
{
    open(new CpyPntsBtwnJobsControllerC);
    driver.F(4);
    driver.F(1);
    const ODM::DbDatabaseC* const source = jobs[0]->GetDatabase();
    EXPECT_EQ(DMPointFilterAccessorC(source).GetSortOrder(), FilterChoicesC::PSO_TimeFalling);
}

TEST_F(CopyPointsTest, WithoutAnyJobTheUserLearnsThatNothingIsCopied)
{
    // The helpers let go of their jobs before the card is pulled and the database is removed
    // beneath them.
    jobs.clear();
    instrument.memory().pullCard();
    OBS::Settle();
    UTL::Remove(
        UTL::HostPath(AppSystemInfoC::GetDatabasePath(AppSystemInfoC::MEM_Internal, ODM::DbJobC::JK_Job)));
    // With the card gone, the databases removed and no space left, there is neither a job to open
    // nor room for a new one.
    instrument.memory().setSpace(BSS::HAL::MEM_INTERNAL, 0);
    open(new CpyPntsBtwnJobsControllerC);
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage, L"The job cannot be opened.");
}

// The source has no system and the target uses City with a projection. The typed number 1 would be
// kept and so mean another place, which needs the user's consent.
TEST_F(CopyPointsTest, AsksBeforeNumbersMeanAnotherPlace)
{
    add(0, L"C1", PositionC::CLASS_CONTROL, 1);
    TransactionManagerC::Write([&] {
        CVT::UtmPrjParamC zone;
        zone.SetZoneNumber(33);
        ODM::DbDatabaseC* const target = jobs[1]->GetDatabase();
        // Only projection and name of the target's system change here; the question must show that
        // name.
        FirstRecordByName<ODM::DbTransformationSetC>(target)->SetProjection(
            ODM::DbProjectionC::CreateProjection(target, ODM::DbProjectionC(L"UTM 33", 0, 0, zone)));
        FirstRecordByName<ODM::DbTransformationSetC>(target)->SetName(L"City");
    });
    loseSystem(jobs[0]->GetDatabase());
    openPage();
    constexpr int NO = 6, YES = 4;
    driver.AtModal([&] {
        EXPECT_NE(driver.Screen().box->text.Find(L"coordinates of WGS84, the other job uses City"), -1);
        driver.F(NO);
    });
    driver.F(1);
    // NO leaves the target without any point, and the page stays ready for a second attempt.
    EXPECT_TRUE(eastings().empty());
    driver.AtModal([&] {
        answer(YES);
        driver.F(YES);
    });
    driver.F(1);
    // After YES the number comes over as it was typed, without being converted.
    EXPECT_EQ(eastings(), std::vector<double>{1});
}

// The counterpart of the test before: the target keeps its default system, so a source without one
// gives no cause to ask. Only the reply to the report is prepared, none for a question.
TEST_F(CopyPointsTest, AJobWithoutASystemIsCopiedIntoTheDefaultOneWithoutAQuestion)
{
    add(0, L"C1", PositionC::CLASS_CONTROL, 1);
    loseSystem(jobs[0]->GetDatabase());
    openPage();
    constexpr int COPY_MORE = 4;
    answer(COPY_MORE);
    driver.F(1);
    EXPECT_EQ(eastings(), std::vector<double>{1});
}

// The jobs change roles here: the one in the internal memory is the source and has the UTM system,
// the card is the target. The page is therefore opened without openPage.
TEST_F(CopyPointsTest, APlaceInTheFilterMeansTheSystemOfTheSource)
{
    ODM::DbDatabaseC* const source = jobs[1]->GetDatabase();
    giveUtm(source);
    // An east of 500000 is the middle of the zone, so this point has the longitude of M, which is
    // given in degrees below.
    add(1, L"C1", PositionC::CLASS_CONTROL, 500000);
    add(1, L"M", PositionC::CLASS_MEASURED, 1);
    TransactionManagerC::Write([&] {
        // Pi / 12 is 15 degrees, and latitude 0 is north 0 in the zone. C1 lies at north 100,
        // about 100 m from M and so within the radius of 200 m, but only if both are compared in
        // the system of the source.
        PositionC place({2, 0, 1}, {0, std::numbers::pi / 12, 5});
        place.SetCoordinateClass(PositionC::CLASS_MEASURED);
        DBCommonFunctionsC::GetMain(L"M", source)->SetPosition(place);
    });
    FilterAccessorC::Change(source, [&](ODM::DbGenericResultC* values) {
        DMPointFilterAccessorC filter(values);
        filter.SetPointFilter(FilterChoicesC::PF_Radius);
        filter.SetPointIdRadius(DBCommonFunctionsC::GetMain(L"M", source));
        filter.SetRadius(200);
    });
    open(new CpyPntsBtwnJobsControllerC);
    driver.Enter();
    driver.F(6);
    driver.F(1);
    std::string question;
    driver.AtModal([&] {
        question = driver.Screen().box->text.ToNarrow();
        driver.F(6);
    });
    driver.F(1);
    // The question concerns typed coordinates, so it can come only if the filter has let C1
    // through.
    EXPECT_NE(question.find("mean another place there"), std::string::npos) << question;
}

// Two measurements and their mean belong to one id. All three must arrive, each once, and the
// copied measurement must say that it is a copy.
TEST_F(CopyPointsTest, MeasurementsOfAMeanComeOnceAndSayThatTheyAreCopies)
{
    for (const double place : {1.0, 1.002})
        add(0, L"M", PositionC::CLASS_MEASURED, place);
    add(0, L"M", PositionC::CLASS_AVERAGED, 1.001);
    openPage();
    answer(4);
    driver.F(1);
    EXPECT_EQ(eastings().size(), 3u) << "two measurements and their mean";
    const auto copy = DBCommonFunctionsC::CheckIfTechPointExistsRef(
        L"M", DBCommonFunctionsC::MapCC2CCF(PositionC::CLASS_MEASURED), jobs[1]->GetDatabase(), false);
    // The position is read again at each call, because the second copy below may change the same
    // record.
    const auto sourceOfCopy = [&] { return copy->GetPosition().GetCoordinateSourcePos(); };
    EXPECT_EQ(SourceText(sourceOfCopy()), L"Copied");

    // One that was measured there is none, whatever comes to it.
    TransactionManagerC::Write([&] {
        auto* const target = jobs[1]->GetDatabase();
        // Creator, source and averaging status now make the record look like a point measured in
        // the target. A second copy may bring the averaging status of the source, but not the mark
        // of a copy.
        copy->SetCreatorApplication(ODM::DbApplicationC::CreateApplication(target, L"", 0, 1));
        PositionC position = copy->GetPosition();
        position.SetCoordinateSourcePos(PositionC::SOURCE_TPS_OFFSET_1);
        copy->SetPosition(position);
        copy->ModifyAveragingStatus(ODM::DbTechnicalPointC::AS_Always, 0);
    });
    driver.AtModal([&] {
        answer(4);
        driver.F(4);
    });
    driver.F(1);
    EXPECT_EQ(copy->GetAveragingStatus(), 0) << "as in the other job";
    EXPECT_EQ(sourceOfCopy(), PositionC::SOURCE_TPS_OFFSET_1);
}

// The line grows by one corner per round. With K1 alone the report is silent about it; with K2 it
// has two corners and the report must say that lines stay behind.
TEST_F(CopyPointsTest, WhoCopiesADayWithLinesReadsThatTheyStayBehind)
{
    auto* const source = jobs[0]->GetDatabase();
    ODM::DbFeatureRefC line;
    TransactionManagerC::Write([&] {
        line = ODM::DbFeatureC::CreateFeature(source);
        line->SetFeatureType(ODM::DbFeatureC::FT_Ordinary);
        line->SetGeometry(GMP::RefCountPtrC<GMP::Polyline2DC>(new GMP::Polyline2DC).get());
    });
    openPage();
    // With its first corner alone the line was opened by mistake.
    for (const auto& [id, told] : {std::pair(L"K1", L"Copied: 1, not copied: 0."),
                                   {L"K2", L"Lines and areas stay behind. Copied: 1, not copied: 1."}}) {
        // The point must exist in the source before it can become a corner, and K1 is already in
        // the target when the second round copies.
        add(0, id, PositionC::CLASS_MEASURED, 1);
        TransactionManagerC::Write([&, id = id] {
            LinesAreasManagerC::AddPointToLine(DBCommonFunctionsC::GetMain(id, source), line, source, false);
        });
        StringC report;
        driver.AtModal([&] {
            report = driver.Screen().box->text;
            driver.F(4);
        });
        driver.F(1);
        EXPECT_EQ(report.Find(told), 0) << report.ToNarrow();
    }
}

// M1 lies in the same place in both jobs, M2 and M3 lie 49 m apart, and the source points alone
// carry a code. The report must group the points by what differs and put the counts last.
TEST_F(CopyPointsTest, WhoCopiesReadsWhichPointsAreNotAsInTheSource)
{
    auto* const source = jobs[0]->GetDatabase();
    ODM::DbCodeDescriptorRefC tree;
    TransactionManagerC::Write([&] {
        tree = ODM::DbCodeDescriptorC::CreateCodeDescriptor(source);
        tree->SetCodeId(L"TREE");
        tree->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_PointCode);
    });
    for (const wchar_t* const id : {L"M1", L"M2", L"M3"}) {
        add(0, id, PositionC::CLASS_MEASURED, 1);
        TransactionManagerC::Write([&] {
            // Each point gets its own instance of the one code, owned by the abstract point, so
            // the code belongs to the id and not to a single measurement.
            tree->CreateCodeInstance()->SetOwner(DBCommonFunctionsC::GetAbstractPoint(id, source),
                                                 ODM::DbCodeInstanceC::COT_AbstractPoint);
        });
    }
    add(1, L"M1", PositionC::CLASS_MEASURED, 1);
    for (const wchar_t* const id : {L"M2", L"M3"})
        add(1, id, PositionC::CLASS_MEASURED, 50);
    openPage();
    constexpr int YES_ALL = 3, YES = 4;
    StringC report;
    driver.AtModal([&] {
        // The report comes after the question, so it is read by an inner handler that must be in
        // place before YES for all is pressed.
        driver.AtModal([&] {
            report = driver.Screen().box->text;
            driver.F(YES);
        });
        driver.F(YES_ALL);
    });
    driver.F(1);
    // The first point of a group is named and the others are counted: M2 and M3 give "M2 and 1
    // more". M1 is in neither group, though it is among the three copied.
    EXPECT_EQ(report.Find(L"Code unchanged in the target job: M2 and 1 more. "
                          L"Outside the limits of the mean: M2 and 1 more. Copied: 3, not copied: 0."),
              0)
        << report.ToNarrow();
}

// Points measured from a station fit the target only if the instrument stood at the same place.
// The test copies one new point per case and changes time, setup method or station in between to
// see when the report warns.
TEST_F(CopyPointsTest, WhoCopiesDaysWithoutASetupReadsThatTheyFitOnlyFromOnePlace)
{
    ODM::DbTechnicalPointRefC stations[2];
    for (const int job : {0, 1}) {
        add(job, L"STN1", PositionC::CLASS_REFERENCE, 1000);
        stations[job] = DBCommonFunctionsC::GetMain(L"STN1", jobs[job]->GetDatabase());
        TransactionManagerC::Write([&] {
            PositionC place = stations[job]->GetPosition();
            // The stations must belong to the total station group, and the changed position has to
            // be written back to the point.
            place.SetInstrumentGroup(PositionC::GROUP_TPS);
            stations[job]->SetPosition(place);
        });
    }
    auto* const source = jobs[0]->GetDatabase();
    ODM::DbOptoInstrumentSetupRefC setup;
    ODM::DbApplicationRefC survey;
    // The survey ties a point to its setup: points name it as creator, and it names the setup with
    // the station.
    TransactionManagerC::Write([&] {
        setup = ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(source);
        setup->SetStationTechPoint(stations[0]);
        survey = ODM::DbApplicationC::CreateApplication(source, L"Survey", 0, 0);
        survey->SetInstrumentSetup(setup);
    });
    openPage();
    // Adds one point of the current survey, copies and returns what the report says before its
    // counts. It refers to survey, so a later assignment changes the creator of the following
    // points.
    const auto copy = [&](const StringC& id) {
        add(0, id, PositionC::CLASS_MEASURED, 1);
        TransactionManagerC::Write(
            [&] { DBCommonFunctionsC::GetMain(id, source)->SetCreatorApplication(survey); });
        StringC report;
        driver.AtModal([&] {
            report = driver.Screen().box->text;
            driver.F(4);
        });
        driver.F(1);
        // The blank before the counts stays in the result. A report that begins with the counts
        // has no such blank: Find gives -1, Left gets 0, and the result is empty.
        return report.Left(report.Find(L" Copied: ") + 1);
    };
    EXPECT_EQ(copy(L"Tree1"), L"The new points fit only if the instrument stood at the same place. ");
    const double day = stations[1]->GetTimeStamp();
    // The two stations were added one after the other and so differ in time. With equal times they
    // pass for the same station, and no warning is due.
    TransactionManagerC::Write([&] { stations[1]->SetTimeStamp(stations[0]->GetTimeStamp()); });
    EXPECT_EQ(copy(L"Tree2"), L"") << "the station came with a copy of the job";
    TransactionManagerC::Write([&] {
        // The old time is put back first, so that the missing warning for Tree3 can come only from
        // the setup method.
        stations[1]->SetTimeStamp(day);
        SDI::OptoSetupDataC ofProgram;
        ofProgram.SetSetupMethod(SDI::OptoSetupDataC::SetupMethodT{1});
        setup->SetOptoSetupData(ofProgram);
    });
    EXPECT_EQ(copy(L"Tree3"), L"") << "set up on known points";
    add(0, L"STN2", PositionC::CLASS_REFERENCE, 2000);
    TransactionManagerC::Write([&] {
        const auto next = ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(source);
        next->SetStationTechPoint(DBCommonFunctionsC::GetMain(L"STN2", source));
        // A new survey with a setup of no method on STN2, which the target does not have, makes
        // the report name that station.
        survey = ODM::DbApplicationC::CreateApplication(source, L"Survey", 0, 0);
        survey->SetInstrumentSetup(next);
    });
    EXPECT_EQ(copy(L"Tree4"), L"STN2: without a setup, places and heights do not fit other stations. ");
}

// P3 is added first, yet the first question is about P1, which shows the order by id. P2 lies 2 mm
// from the one in the target and may join it; P1 and P4 lie 49 m away and must not join after NO.
TEST_F(CopyPointsTest, PointsComeByIdAndJoinOthersElsewhereOnlyWhenTheUserAgrees)
{
    for (const wchar_t* id : {L"P3", L"P1", L"P2"})
        add(0, id, PositionC::CLASS_MEASURED, 1);
    add(1, L"P1", PositionC::CLASS_MEASURED, 50);
    add(1, L"P2", PositionC::CLASS_MEASURED, 1.002);
    // This P4 is a reference point in the source and a measured one in the target, so it tests a
    // meeting of different classes.
    add(0, L"P4", PositionC::CLASS_REFERENCE, 1);
    add(1, L"P4", PositionC::CLASS_MEASURED, 50);
    openPage();
    constexpr int NO = 6;
    std::string question;
    driver.AtModal([&] {
        question = driver.Screen().box->text.ToNarrow();
        // These replies wait for the boxes after the one about P1, which the key itself answers.
        answer(NO);
        answer(NO);
        // The test works on the job in use: it cannot be changed now.
        answer(1);
        driver.F(NO);
    });
    driver.F(1);
    EXPECT_EQ(question.find("P1 exists already, at another place. YES adds a measurement"), 0u);
    std::string stored;
    ODM::DbTechnicalPointIteratorC place;
    const ODM::DbTechnicalPointExtentC points(jobs[1]->GetDatabase());
    for (points.SetupIterator(place); place.Not_done(); place.Advance())
        stored += DBCommonFunctionsC::GetPointId(place.GetElement()).ToNarrow() + " ";
    // The first three are what the target had. Then come the copy of P2, its mean and the new P3;
    // P1 and P4 have gained nothing.
    EXPECT_EQ(stored, "P1 P2 P4 P2 P2 P3 ") << "with the mean of P2, and P4 as it was measured here";
}

// The source has positions in degrees and the target has grid coordinates in UTM, so equal places
// have quite different numbers. Only the point that is truly elsewhere may lead to a question.
TEST_F(CopyPointsTest, PlacesAreComparedInTheSystemOfTheTarget)
{
    constexpr double DEGREE = std::numbers::pi / 180;
    ODM::DbDatabaseC* const target = jobs[1]->GetDatabase();
    giveUtm(target);
    // One lies where the target has it.
    const PositionC measured({2, 0, 1}, {0, 15 * DEGREE, 5});
    for (const wchar_t* id : {L"HERE", L"ELSEWHERE"}) {
        // The point is first made in the usual way and then gets latitude 0 and longitude 15
        // degrees, which is north 0 and east 500000 in the target.
        add(0, id, PositionC::CLASS_MEASURED, 1);
        TransactionManagerC::Write([&] {
            auto place = measured;
            place.SetCoordinateClass(PositionC::CLASS_MEASURED);
            DBCommonFunctionsC::GetMain(id, jobs[0]->GetDatabase())->SetPosition(place);
        });
    }
    add(1, L"HERE", PositionC::CLASS_CONTROL, 500000);
    add(1, L"ELSEWHERE", PositionC::CLASS_CONTROL, 600000);
    loseSystem(jobs[0]->GetDatabase());
    // A levelled point lies where the source has that in its own system.
    add(0, L"LEVEL", PositionC::CLASS_MEASURED, 1);
    TransactionManagerC::Write([&] {
        const auto place = DBCommonFunctionsC::GetMain(L"HERE", jobs[0]->GetDatabase())->GetPosition();
        DBCommonFunctionsC::GetMain(L"LEVEL", jobs[0]->GetDatabase())->SetPosition(place);
    });
    // LEVEL now has a measured place and a control point that counts for its height only. The 77
    // is therefore no place to be copied.
    add(0, L"LEVEL", PositionC::CLASS_CONTROL, 77);
    TransactionManagerC::Write([&] {
        const auto levelled = DBCommonFunctionsC::GetMain(L"LEVEL", jobs[0]->GetDatabase());
        PositionC place = levelled->GetPosition();
        place.SetCoordinateSubClass(PositionC::SUBCLASS_HEIGHT_ONLY);
        levelled->SetPosition(place);
    });
    TransactionManagerC::Write([&] {
        for (const wchar_t* id : {L"HERE", L"ELSEWHERE"}) {
            const auto there = DBCommonFunctionsC::GetMain(id, target);
            PositionC place = there->GetPosition();
            // Points are added at north 100, but latitude 0 means north 0. Without this step HERE
            // would lie 100 m off and be asked about as well.
            place.SetCoords({0, place.GetOrd2(), 5});
            there->SetPosition(place);
        }
    });
    openPage();
    std::string question;
    constexpr int NO = 6, YES = 4;
    driver.AtModal([&] {
        question = driver.Screen().box->text.ToNarrow();
        answer(YES);
        driver.F(NO);
    });
    driver.F(1);
    EXPECT_EQ(question.find("ELSEWHERE exists already, at another place."), 0u);
    EXPECT_EQ(eastings().size(), 4u);
    // LEVEL arrives with its measured place converted to the grid, hence the tolerance of 1 mm.
    EXPECT_NEAR(DBCommonFunctionsC::GetMain(L"LEVEL", target)->GetPosition().GetOrd2(), 500000, 1e-3);
}

// City gets an ellipsoid of its own, so the typed numbers of BM1 would mean another place in it.
// The job may change its system only after YES.
TEST_F(CopyPointsTest, AJobWithTypedPointsGetsAnotherSystemOnlyWhenTheUserKnowsWhatItMeans)
{
    auto* const systems = AppSystemInfoC::Instance()->GetCoordSysDatabase();
    TransactionManagerC::Write([&] {
        using SystemC = ODM::DbTransformationSetC;
        auto* const city =
            SystemC::CreateTransformationSet(systems, SystemC(SystemC::TSK_Classic3D, L"City", 0, {}, 0, {}));
        city->SetReferenceEllipsoid(ODM::DbEllipsoidC::CreateEllipsoid(
            systems, ODM::DbEllipsoidC(L"City", 6'378'000, 1 / 300.0, 0, 0)));
    });
    // The system is read from the job at each call, so the checks see what was stored and not what
    // the page shows.
    const auto systemOf = [&](int job) {
        ODM::DbTransformationSetC system;
        jobs[size_t(job)]->GetJobTrfSet(system);
        return system.GetName();
    };
    add(0, L"BM1", PositionC::CLASS_CONTROL, 5);
    // What the lists hide is in the job all the same.
    FilterAccessorC::Change(jobs[0]->GetDatabase(), [](ODM::DbGenericResultC* values) {
        DMPointFilterAccessorC filter(values);
        // BM1 does not match the pattern. If the page looked only at filtered points, it would
        // find no typed one and would not ask.
        filter.SetPointFilter(FilterChoicesC::PF_IdWildcard);
        filter.SetPointIdWildcard(L"TREE*");
    });
    open(new CpyPntsBtwnJobsControllerC);
    // Chooses City on the page and answers the question with the given key, checking each time
    // that the question was asked.
    const auto chooseCity = [&](int key) {
        driver.F(6);
        driver.Type(L"City");
        std::string question;
        driver.AtModal([&] {
            question = driver.Screen().box->text.ToNarrow();
            driver.F(key);
        });
        driver.F(1);
        EXPECT_NE(question.find("mean another place in City"), std::string::npos) << question;
    };
    // NO must leave the system of the job alone; the same choice is then made again with YES.
    chooseCity(6);
    EXPECT_NE(systemOf(0), L"City");
    chooseCity(4);
    EXPECT_EQ(systemOf(0), L"City");
    EXPECT_EQ(driver.Screen().message, jobs[0]->GetDatabase()->GetJobObject()->GetName() +
                                           L" now uses City. Typed coordinates keep their numbers.");
}

// The file of the target is followed during a copy and then rebuilt as it would be after a loss of
// power at various moments. Each state must hold either the old points with the old line or all
// the copies with the line drawn through them, never a mixture.
TEST_F(CopyPointsTest, LossOfPowerLeavesTheTargetWithoutTheCopiesOrWithThemAndItsLines)
{
    constexpr double POINTS = 20;
    for (double place = 1; place <= POINTS; ++place)
        add(0, StringC().Format("C%g", place), PositionC::CLASS_CONTROL, place);
    for (const double place : {1.0, 2.0})
        add(1, StringC().Format("C%g", place), PositionC::CLASS_CONTROL, 100 * place);
    ODM::DbDatabaseC* const target = jobs[1]->GetDatabase();
    TransactionManagerC::Write([&] {
        const GMP::RefCountPtrC<GMP::Polyline2DC> shape(new GMP::Polyline2DC);
        auto* const kerb = ODM::DbFeatureC::CreateFeature(target);
        kerb->SetGeometry(shape.get());
        // The line runs from C1 at 100 to C2 at 200, so it is 100 m long. After the copy they lie
        // at 1 and 2, and it is 1 m long.
        for (const wchar_t* id : {L"C1", L"C2"})
            LinesAreasManagerC::AddPointToLine(DBCommonFunctionsC::GetMain(id, target), kerb, target, false);
    });
    const std::string name = target->GetDBName();

    openPage();
    const std::string folder =
        AppSystemInfoC::GetDatabasePath(AppSystemInfoC::MEM_Internal, ODM::DbJobC::JK_Job);
    // Recording starts only here, so the preparation of the jobs is not among the moments at which
    // power fails.
    ODM::PowerCutC power(UTL::HostPath(folder + "\\" + name + ".xcf"));
    driver.AtModal([&] {
        answer(6);
        // The test works on the job in use: it cannot be changed now.
        answer(1);
        driver.F(3);
    });
    driver.F(1);
    // From here on the user has been told of the copy, so a loss of power must no longer undo it.
    power.Confirm();
    // Page, helpers and the measurement database are released in turn, so that nothing still uses
    // the job when its cut states are opened below.
    GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
    OBS::Settle();
    jobs.clear();
    JobManagementControllerC::ResetDatabase(JM_Measurement);

    ODM::DbConnectionC connection;
    connection.Connect(folder);
    int without = 0;
    int with = 0;
    power.Cut(60, [&](int confirmed) {
        ODM::DbDatabaseC cut;
        cut.UseConnection(&connection);
        cut.Open(name, ODM::DbDatabaseC::AS_Write);
        const std::vector<double> eastings = eastingsIn(&cut);
        // The ordinates are sorted, so the last one is 20 after the copy and 200 before it.
        const bool isCopied = eastings.back() == POINTS;
        // A copied state must have all 20 points, C1 and C2 replaced and not doubled. The old
        // state is accepted only for a cut before the confirmation.
        EXPECT_TRUE(isCopied ? eastings.size() == POINTS : !confirmed) << eastings.size();
        ODM::DbFeatureIteratorC lines;
        const ODM::DbFeatureExtentC features(&cut);
        features.SetupIterator(lines);
        const auto kerb = lines.GetElement();
        const double length = dynamic_cast<const GMP::SegmentCollectionC&>(*kerb->GetGeometry()).GetLength();
        // The line must match the points found in the same state, which fails if the two were
        // stored separately.
        EXPECT_NEAR(length, isCopied ? 1 : 100, 1e-6);
        ++(isCopied ? with : without);
    });
    // Both outcomes must have occurred; otherwise the cuts would all lie on one side of the copy
    // and prove nothing about the moment between.
    EXPECT_GT(without, 0);
    EXPECT_GT(with, 0);
}

}  // namespace FWK

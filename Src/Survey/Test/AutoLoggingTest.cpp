/*
 * Tests auto logging at three levels: the engine alone with positions from a table, the points
 * beside the way, and the page with its keys on a simulated receiver. AutoLoggingTest sets the
 * conditions on which the other fixtures build. OffsetTest writes a way into the job and reads the
 * offset points back, while GpsAutoLoggingTest presses keys, lets time pass and reads messages,
 * points and lines. Open lines are kept by one shared manager: tests that open some call its
 * Cleanup at the end, and others call it in between, too, to act out a restart of the instrument.
 */
#include "Survey/GPM_AutoLogging.h"

#include "../../Jobs/Test/JobTest.h"

#include "Coding/FWK_CodeToStore.h"
#include "Coding/FWK_CodesIterator.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_LineIds.h"
#include "Framework/FWK_System.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_LineworkMarks.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/NewFeatures.h"
#include "Settings/FWK_ConfigCoding.h"
#include "Status/FWK_IconStatus.h"
#include "Survey/FWK_EditAutoMask.h"

#include "CMN_Accessor.h"
#include "CSC_Survey.h"
#include "ODM/UsedIds.h"
#include "SIM_Memory.h"
#include "SIM_Receiver.h"

using namespace FWK;

namespace {

using ConfigT = AutoPntsConfigModelC;

/** Takes positions and times from the test, and notes which it stores. */
class ScriptedEngineC : public AutoLogEngineC {
public:
    // Time in milliseconds, north and height in metres. East is 0 throughout.
    struct MeasurementT {
        unsigned long time;
        double north;
        double height = 0;
    };

    // Without a point id Start would refuse, so the survey gets one here.
    explicit ScriptedEngineC(ConfigT* settings) : AutoLogEngineC(settings, new SurveyModelC)
    {
        points().SetPointId(L"A1");
    }

    /** Numbers of the measurements that became points. */
    std::vector<unsigned short> measure(const std::vector<MeasurementT>& measurements)
    {
        // The answer holds what this call stored, while the engine remembers its last point from
        // earlier calls. The engine knows a measurement by its number alone, an index into the
        // newest list: so the list is replaced before the first number is passed on.
        stored.clear();
        m_vMeasurements = measurements;
        for (unsigned short i = 0; i < measurements.size(); ++i)
            OnNewMeasurement(i);
        return stored;
    }

    using enum AutoLogEngineC::StoreResultT;
    // What Store answers. With SR_Refused the engine goes on and may take the next measurement,
    // with SR_Failed it ends.
    StoreResultT answer = SR_Stored;
    std::vector<unsigned short> stored;

protected:
    // Events from outside are ignored, so that nothing but measure feeds the engine.
    void OnMeasEvent(unsigned short, unsigned long) override {}
    bool GetPosition(unsigned short measurement, SDI::PositionC& position) const override
    {
        const MeasurementT& measured = m_vMeasurements[measurement];
        position = {{SDI::CoordinateReferenceSystemC::SYSTEM_GRID,
                     SDI::CoordinateReferenceSystemC::DATUM_LOCAL,
                     SDI::CoordinateReferenceSystemC::HEIGHT_ORTHOMETRIC},
                    {measured.north, 0, measured.height}};
        return true;
    }
    unsigned long GetMeasTime(unsigned short measurement) const override
    {
        return m_vMeasurements[measurement].time;
    }
    StoreResultT Store(unsigned short measurement, const SDI::PositionC&) override
    {
        // No point gets into the job: the number is noted, and the engine is told that it worked.
        // A refused measurement leaves no trace here.
        if (answer == SR_Stored)
            stored.push_back(measurement);
        return answer;
    }

private:
    std::vector<MeasurementT> m_vMeasurements;
};

class AutoLoggingTest : public JobTest {
protected:
    // The limits that the tables below count with: 5 s, 10 m of way, 2 m of height, and for stop
    // and go 3 s within 0.5 m. The check of the quality is off; tests that need it switch it on
    // themselves.
    void set(ConfigT::AutoLogConditionT condition)
    {
        settings->SetAutoLogCondition(condition);
        settings->SetAutoLogTimeDiff(5000);
        settings->SetAutoLogDistDiff(10);
        settings->SetAutoLogHeightDiff(2);
        settings->SetAutoLogStationaryLimit(0.5);
        settings->SetAutoLogStationaryTime(3000);
        settings->SetMonitoringCQMode(false);
    }

    const UTL::RefPtrC<ConfigT> settings{new ConfigT};
};

using NumbersT = std::vector<unsigned short>;

}  // namespace

// By time, 3000 is passed over though it comes first, and 5000, 10,000 and the 5000 after the
// clock went back are stored: whole multiples of the interval. By distance, 9.9 m are too few even
// with 5 m of height, 10 m are enough, and 19 is just 9 m from the last point. By height, 50 m of
// way do not count, and 2 m down do. With both, 2.5 m of height bring the second point and 11 m of
// way the third.
TEST_F(AutoLoggingTest, TheConditionSaysWhichMeasurementsBecomePoints)
{
    // Stop and go stores the first place once. The stand at 20 m begins at 10,000, so at 13,000
    // the 3000 ms are just reached and the point comes with 13,100; at 20,000 it is still the same
    // stand. A week has 604,800,000 ms: from 604,799,000 to 0 only one second passes, but a plain
    // unsigned difference would be huge and look like a long stand. On request the first position
    // is stored, and later ones wait for the user.
    const struct {
        ConfigT::AutoLogConditionT condition;
        std::vector<ScriptedEngineC::MeasurementT> measurements;
        NumbersT stored;
    } cases[] = {
        {ConfigT::ALC_Time, {{3000, 0}, {5000, 0}, {8000, 0}, {10'000, 0}, {5000, 0}}, {1, 3, 4}},
        {ConfigT::ALC_Distance, {{0, 0}, {1, 9.9, 5}, {2, 10}, {3, 19}, {4, 20.1}}, {0, 2, 4}},
        {ConfigT::ALC_Height, {{0, 0}, {1, 50}, {2, 50, -2}}, {0, 2}},
        {ConfigT::ALC_DistanceOrHeight, {{0, 0}, {1, 1, 2.5}, {2, 12, 2.5}}, {0, 1, 2}},
        {ConfigT::ALC_StopAndGo,
         {{0, 0}, {9000, 0.1}, {10'000, 20}, {13'000, 20.1}, {13'100, 20.1}, {20'000, 20.2}},
         {0, 4}},
        // In full walk a GPS week ends.
        {ConfigT::ALC_StopAndGo, {{604'798'000, 0}, {604'799'000, 20}, {0, 20.4}, {1000, 20.8}}, {0}},
        {ConfigT::ALC_OnRequest, {{0, 0}, {9000, 50}}, {0}},
    };
    for (const auto& [condition, measurements, stored] : cases) {
        set(condition);
        // A new engine for each case, so that no point of the case before counts as the last one.
        ScriptedEngineC engine(settings.get());
        EXPECT_TRUE(engine.Start(false));
        EXPECT_EQ(engine.measure(measurements), stored) << "condition " << condition;
        // A second engine cannot start while one is running, so this one makes room for the next
        // case.
        engine.Stop(false);
    }
}

TEST_F(AutoLoggingTest, APointOnRequestLeavesTheLineAsItWas)
{
    set(ConfigT::ALC_Distance);
    ScriptedEngineC engine(settings.get());
    engine.Start(false);
    // The first position becomes a point without being asked for. Distances count from here.
    EXPECT_EQ(engine.measure({{0, 0}}), NumbersT{0});
    engine.StoreNextPosition();
    // The request stores the position at 6 m. The one at 10 m is due as well, because the distance
    // still counts from 0; counted from 6 it would be 4 m and nothing would be stored.
    EXPECT_EQ(engine.measure({{1, 6}, {2, 10}}), (NumbersT{0, 1}));
    engine.StoreNextPosition();
    engine.answer = engine.SR_Refused;
    // The refusal uses up the request. At 12 m nothing is due by distance either, 2 m behind the
    // last point.
    EXPECT_EQ(engine.measure({{3, 12}}), NumbersT());
    engine.answer = engine.SR_Stored;
    EXPECT_EQ(engine.measure({{4, 12}}), NumbersT()) << "the user asked for the place before";
}

// Every case runs twice with the same positions, once without and once with a refusal between the
// two stored points. Without one there is no gap, however long the way. With one, the way between
// the points counts if the condition would have stored points on it: 80 m in a minute do, 15 m in
// 12 s do not.
TEST_F(AutoLoggingTest, AGapIsWherePoorPositionsCostPointsOfTheWay)
{
    // By time a gap needs both: 80 m within a single interval of 5 s cost no point, and a minute
    // on the spot with 1 m of way leaves nothing out. By height, the way alone does not tell
    // whether points are lacking, so 80 m give no gap.
    const struct {
        const char* what;
        ConfigT::AutoLogConditionT condition;
        ScriptedEngineC::MeasurementT next;
        double gap;
    } cases[] = {
        {"a minute of the way", ConfigT::ALC_Distance, {60'000, 80}, 80},
        {"a few steps more than usual", ConfigT::ALC_Distance, {12'000, 15}, 0},
        {"a minute of the way, by time", ConfigT::ALC_Time, {60'000, 80}, 80},
        {"the user stood still", ConfigT::ALC_Time, {60'000, 1}, 0},
        {"no point was due meanwhile", ConfigT::ALC_Time, {5000, 80}, 0},
        {"level ground needs no points", ConfigT::ALC_Height, {60'000, 80, 2.5}, 0},
    };
    for (const auto& [what, condition, next, gap] : cases)
        for (const bool isPoor : {false, true}) {
            set(condition);
            ScriptedEngineC engine(settings.get());
            engine.Start(false);
            engine.measure({{0, 0}});
            if (isPoor) {
                engine.answer = engine.SR_Refused;
                // The place is due but refused. The same measurement comes again below and is
                // stored, which ends the gap.
                engine.measure({next});
                engine.answer = engine.SR_Stored;
            }
            EXPECT_EQ(engine.measure({next}), NumbersT{0}) << what;
            EXPECT_NEAR(engine.GetGaps().length, isPoor ? gap : 0, 0.001) << what;
            engine.Stop(false);
        }
}

// Start answers false while another engine is logging, though the second one has done nothing
// itself. After Stop the place is free again.
TEST_F(AutoLoggingTest, EachPlaceIsStoredByOneSurvey)
{
    set(ConfigT::ALC_Distance);
    ScriptedEngineC first(settings.get());
    ScriptedEngineC second(settings.get());
    EXPECT_TRUE(first.Start(false));
    EXPECT_FALSE(second.Start(false));
    first.Stop(false);
    EXPECT_TRUE(second.Start(false));
}

TEST_F(AutoLoggingTest, LoggingNeedsAnIdAndEndsWhenAPointCannotBeStored)
{
    set(ConfigT::ALC_Distance);
    ScriptedEngineC engine(settings.get());
    SurveyModelC& points = *engine.GetAutoLogModel()->GetPointDescModel();
    points.SetPointId({});
    // One message is expected, and the engine must not be running afterwards: the next Start with
    // an id succeeds.
    EXPECT_EQ(told(1, [&] { EXPECT_FALSE(engine.Start(false)); }), MessagesT{66});
    points.SetPointId(L"A1");
    EXPECT_TRUE(engine.Start(false));
    // An engine that is running refuses a second Start, too.
    EXPECT_FALSE(engine.Start(false));
    // While points are logged, the lines for codes and annotations take no focus. The restriction
    // is replaced when logging ends, also when it ends by itself as below.
    EXPECT_EQ(points.GetAccessRestriction(),
              SurveyModelC::AR_CodesNoFocus | SurveyModelC::AR_AnnotationsNoFocus);
    // Unlike a refusal, a failure stops the engine at once, without a call of Stop.
    engine.answer = engine.SR_Failed;
    engine.measure({{0, 0}});
    EXPECT_FALSE(engine.IsRunning());
    EXPECT_EQ(points.GetAccessRestriction(), SurveyModelC::AR_AutoPointsHidden);
}

namespace {

// Each test gives a way and gets the offset points as one text, so that ids, places and order are
// compared together.
class OffsetTest : public AutoLoggingTest {
protected:
    /** Metres. */
    double uncertain = 0;
    /** Of the points beside the way. */
    StringC code;

    /** The way as (north, east); answers the points beside it. */
    std::string follow(const std::vector<std::pair<double, double>>& way, double right)
    {
        // To the right is positive, to the left negative. The offset of -1 in height turns the 5 m
        // of each measured point into 4.0 in the expected texts.
        AutoLogOffsetC offset(AutoLogOffsetModelC::OT_First);
        offset.GetModel()->SetOffsetEnabled(true);
        offset.GetModel()->SetHorizontalOffset(right);
        offset.GetModel()->SetHeightOffset(-1);
        offset.GetModel()->SetPointCodeName(code);
        ODM::DbDatabaseC* const job = AppSystemInfoC::Instance()->GetMeasJobDatabase(false);
        int number = 0;
        for (const auto& [north, east] : way) {
            ODM::DbTechnicalPointRefC point;
            // Each point is written before it is passed on, since AddMeasPoint gets a reference to
            // a point of the job. The ids A1, A2 and so on follow the order of the way.
            write([&] {
                auto* const named = ODM::DbAbstractPointC::CreateAbstractPoint(job);
                named->SetPointId(StringC().Format(L"A%d", ++number));
                auto* const measured = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
                measured->SetAbstractPoint(named);
                SDI::PositionC position = grid(north, east, 5);
                // The tests of corners leave the factor at 0; the one of standing still sets it,
                // since there the size of a step must be compared with the uncertainty.
                position.SetQuality({{1, 0, 0, 1, 0, 1}, uncertain, SDI::CoordinateQualityC::QUALITY_FULL});
                measured->SetPosition(position);
                point = measured;
            });
            EXPECT_TRUE(offset.AddMeasPoint(point));
        }
        // Where a corner lies depends on the leg behind it. The last point has none, so its offset
        // point needs Finalize.
        EXPECT_TRUE(offset.Finalize());
        return offsets(job);
    }

    static std::string offsets(ODM::DbDatabaseC* job)
    {
        std::string text;
        const ODM::DbTechnicalPointExtentC points(job);
        ODM::DbTechnicalPointIteratorC place;
        for (points.SetupIterator(place); place.Not_done(); place.Advance()) {
            const auto point = place.GetElement();
            const SDI::PositionC& position = point->GetPosition();
            // Leaves out the points of the way itself, which lie in the same job but have another
            // source. Points of the test's own making without this source do not show up either.
            if (position.GetCoordinateSourcePos() == 82) {
                text += StringC()
                            .Format(L"%s %.1f %.1f %.1f; ", point->GetAbstractPoint()->GetPointId(),
                                    position.GetOrd1(), position.GetOrd2(), position.GetOrd3())
                            .ToNarrow();
            }
        }
        return text;
    }
};

}  // namespace

TEST_F(OffsetTest, PointsLieBesideAStraightWay)
{
    // The way leads north, so 2 m to the right are 2 m east. A2 lies where A1 does: the step
    // between them has no direction, and there is one offset point for both.
    EXPECT_EQ(follow({{0, 0}, {0, 0}, {10, 0}, {20, 0}}, 2),
              "A1OS1 0.0 2.0 4.0; A3OS1 10.0 2.0 4.0; A4OS1 20.0 2.0 4.0; ");
}

TEST_F(OffsetTest, AtACornerTheLinesBesideTheWayMeet)
{
    // 2 m to the left: beside the leg north that is east -2, beside the leg east it is north 12,
    // and the lines meet at (12, -2). In the same way A3 gives (12, 8) and A4 (18, 8). The last
    // point has no second leg and lies square to its only one.
    EXPECT_EQ(follow({{5, 0}, {10, 0}, {10, 10}, {20, 10}, {20, 0}}, -2),
              "A1OS1 5.0 -2.0 4.0; A2OS1 12.0 -2.0 4.0; A3OS1 12.0 8.0 4.0; A4OS1 18.0 8.0 4.0; "
              "A5OS1 18.0 0.0 4.0; ");
}

TEST_F(OffsetTest, WhoTurnsBackGetsNoCornerFarAway)
{
    // The legs run almost against each other. Their lines at 1 m to the right would meet near
    // north -100, some 200 m from the turning point, so A2 gets its point square to the first leg
    // instead. The 43 characters end within the third id: that A3 gets a point is checked, but not
    // where.
    EXPECT_EQ(follow({{0, 0}, {100, 0}, {0, 1}}, 1).substr(0, 43),
              "A1OS1 0.0 1.0 4.0; A2OS1 100.0 1.0 4.0; A3O");
}

TEST_F(OffsetTest, WhoStandsStillHasNoDirection)
{
    uncertain = 0.02;
    // The steps from A2 to A3 and from A3 to A4 are 3 to 4 cm long, which with this uncertainty
    // may be no movement at all. Taken as legs they would throw points to odd sides, so A3 and A4
    // get none, and the line goes straight on to A5.
    EXPECT_EQ(follow({{0, 0}, {10, 0}, {10, 0.03}, {9.98, 0}, {20, 0}}, 2),
              "A1OS1 0.0 2.0 4.0; A2OS1 10.0 2.0 4.0; A5OS1 20.0 2.0 4.0; ");
}

TEST_F(OffsetTest, ThoseOfAnEarlierWayStayAlone)
{
    auto* const job = AppSystemInfoC::Instance()->GetMeasJobDatabase(false);
    // The id is already in use 500 m away. The new point must not become a second measurement of
    // that one.
    write([&] {
        auto* const earlier = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
        earlier->SetAbstractPoint(NamedPoint(job, L"A1OS1"));
        earlier->SetPosition(grid(500, 0, 5));
    });
    // The new point gets "(1)" behind its id. The earlier one is not in the text, as it has
    // another source.
    EXPECT_EQ(follow({{0, 0}, {10, 0}}, 2), "A1OS1(1) 0.0 2.0 4.0; A2OS1 10.0 2.0 4.0; ");
}

TEST_F(OffsetTest, PointsGetTheCodeThatWasChosenForThem)
{
    ODM::DbDatabaseC* const job = AppSystemInfoC::Instance()->GetMeasJobDatabase(false);
    write([&] {
        auto* const edge = ODM::DbCodeDescriptorC::CreateCodeDescriptor(job);
        edge->SetCodeId(L"EDGE");
        edge->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_PointCode);
    });
    // follow passes the code to the offset before the first point.
    code = L"EDGE";
    follow({{0, 0}, {10, 0}}, 2);
    // A1 belongs to the way and must stay without a code; the two points beside it have the chosen
    // one.
    for (const auto& [id, expected] : {std::pair(L"A1", L""), {L"A1OS1", L"EDGE"}, {L"A2OS1", L"EDGE"}}) {
        const auto has = DBCommonFunctionsC::GetCodeDescriptor(DBCommonFunctionsC::GetMain(id, job));
        EXPECT_EQ(has.Ptr() ? has->GetCodeId() : StringC(), expected) << StringC(id).ToNarrow();
    }
    // The code is remembered for offset points alone. If it also became the last code of measured
    // points, it would be proposed for them next.
    CodeConfigSetC last;
    last.LoadTempConfig();
    EXPECT_EQ(last.GetLastStoredAutoLogOffset1PointCode(), L"EDGE");
    EXPECT_EQ(last.GetLastStoredPointCode(), L"") << "nobody has measured a point with it";
}

TEST_F(OffsetTest, OnlyLinesMeantForThemTakeThem)
{
    using ODM::DbFeatureC;
    auto* const open = LinesAreasManagerC::Instance();
    // Two lines keep their usual kind and two take offset points. They are opened in different
    // hands: logged for the auto points, drawn and edge for the user, shared for both.
    ODM::DbFeatureRefC logged, drawn, edge, shared;
    write([&] {
        logged = CreateFeature(DMF_Lines, L"Logged", 1, {});
        drawn = CreateFeature(DMF_Lines, L"Drawn", 2, {});
        edge = CreateFeature(DMF_Lines, L"Edge", 3, {});
        shared = CreateFeature(DMF_Lines, L"Shared edge", 4, {});
        edge->SetStoredPointKind(DbFeatureC::SPK_Offset1);
        shared->SetStoredPointKind(DbFeatureC::SPK_Offset1);
    });
    // Between WorkFor and ShowUser the manager opens lines for the auto points; behind ShowUser it
    // is the user's turn again. Without that call the loop below would open its lines for the auto
    // points as well.
    open->WorkFor(LinesAreasManagerC::OPENER_AUTO_POINTS);
    open->OpenLine(logged);
    open->OpenLine(shared);
    open->ShowUser();
    for (const auto& line : {drawn, edge, shared})
        open->OpenLine(line);
    follow({{0, 0}, {10, 0}}, 2);
    const auto corners = [](const ODM::DbFeatureRefC& line) {
        const auto shape = line->GetGeometry();
        return dynamic_cast<const GMP::SegmentCollectionC&>(*shape).vertices().size();
    };
    // Lines of the usual kind get none of the offset points, whoever opened them.
    EXPECT_EQ(corners(logged) + corners(drawn), 0u) << "they would run to and fro";
    EXPECT_EQ(corners(edge), 2u);
    // Open for both, the line still gets each of the two points once, not four corners.
    EXPECT_EQ(corners(shared), 2u);
    // The three that the user has opened. The count would differ if the offset had left the
    // manager working for the auto points.
    EXPECT_EQ(open->GetOpenLinesCount(), 3) << "for the user nothing has changed";
    LinesAreasManagerC::Cleanup();
}

TEST_F(OffsetTest, IdsAreMadeFromThoseOfTheLine)
{
    AutoLogOffsetModelC model(AutoLogOffsetModelC::OT_Second);
    EXPECT_EQ(model.MakePointId(L"A1"), L"A1OS2");
    // An id has room for 16 characters. With the three of OS2 there are 19, so the first three of
    // the point's id are dropped: its end tells neighbouring points apart.
    EXPECT_EQ(model.MakePointId(L"0123456789ABCDEF"), L"3456789ABCDEFOS2");
    model.SetPointIdAddOnKind(AutoLogOffsetModelC::AO_Prefix);
    // The prefix takes the same room, and again the front of the id gives way.
    EXPECT_EQ(model.MakePointId(L"0123456789ABCDEF"), L"OS23456789ABCDEF");
    EXPECT_TRUE(model.StoreSettings());
    // A new model of the same kind finds the prefix, so StoreSettings has kept it beyond the life
    // of the first one.
    EXPECT_EQ(AutoLogOffsetModelC(AutoLogOffsetModelC::OT_Second).MakePointId(L"A1"), L"OS2A1");
}

TEST_F(OffsetTest, PanelRefusesTheIdsOfTheOtherKind)
{
    set(ConfigT::ALC_Distance);
    ScriptedEngineC engine(settings.get());
    engine.ShowOffsetPanel(AutoLogOffsetModelC::OT_Second);
    OBS::Settle();
    // With the offset switched off the panel has a single tab. The second one comes as soon as it
    // is on.
    EXPECT_EQ(driver.Screen().tabs.size(), 1u);
    driver.Enter();
    type(L"Y");
    EXPECT_EQ(driver.Screen().tabs.size(), 2u) << "now they can have a code";
    // Down to the line with the identifier.
    for (int i = 0; i < 3; ++i)
        driver.Key(GUI::KEYCODE_DOWN);
    // OS1 is what the first kind of offset adds to its ids; if both used it, their points would
    // get the same ids. The refused panel stays open, so R can be typed into the same line.
    for (const wchar_t* identifier : {L"OS1", L"R"}) {
        type(identifier);
        const bool isTaken = identifier == StringC(L"OS1");
        // The flag serves as the number of messages expected: one for OS1, none for R.
        EXPECT_EQ(told(isTaken, [&] { driver.F(1); }), isTaken ? MessagesT{1096} : MessagesT());
    }
    const AutoLogOffsetModelC stored(AutoLogOffsetModelC::OT_Second);
    EXPECT_TRUE(stored.GetOffsetEnabled());
    EXPECT_EQ(stored.GetPointIdIdentifier(), L"R");
}

namespace {

// An owner that does nothing, for tests that look at the engine and the page alone. Its
// application record is null.
struct SurveyC : GPM::AutoLogSurveyI {
    void ShowConfigPanel() override {}
    void QuitSurvey() override {}
    ODM::DbApplicationRefC GetApplicationRecord() const override { return {}; }
};

class GpsAutoLoggingTest : public AutoLoggingTest {
protected:
    // Unless a test chooses otherwise, a point is due every 5 s: the waiting times below are
    // counted by that.
    GpsAutoLoggingTest() { set(ConfigT::ALC_Time); }

    void change(const std::function<void(ConfigT&)>& change)
    {
        change(*settings);
        OBS::Settle();
    }

    // Called again, it puts a new page on the same engine and the same survey. Tests use that for
    // a user who comes back to the page, and together with other calls for a restart.
    void showPage()
    {
        auto* const application = new GUI::SingleDialogAppC;
        application->SetDialog(new AutoLogPageC(&engine, survey.get()));
        GUI::AppMgntC::SetActiveApp(application);
        OBS::Settle();
    }

    /** Ids of the points in the job. */
    static std::string points()
    {
        std::string text;
        const ODM::DbTechnicalPointExtentC points(AppSystemInfoC::Instance()->GetMeasJobDatabase(false));
        ODM::DbTechnicalPointIteratorC place;
        for (points.SetupIterator(place); place.Not_done(); place.Advance())
            text += place.GetElement()->GetAbstractPoint()->GetPointId().ToNarrow() + " ";
        return text;
    }

    /** For each auto point, whether it has an offset point 2, and E when that has a code. */
    static std::string withOffsets()
    {
        std::string text;
        const std::string ids = points();
        TransactionManagerC::Read([&] {
            // The numbers are tried from 1 until one is lacking. The blank in the pattern ends the
            // id; without it Auto0001OS2 would pass for Auto0001.
            for (int i = 1; ids.find(StringC().Format(L"Auto%04d ", i).ToNarrow()) != std::string::npos;
                 ++i) {
                const auto beside =
                    DBCommonFunctionsC::GetMain(StringC().Format(L"Auto%04dOS2", i), MeasJob());
                text += beside.IsNull() ? '-' : CodeOf(beside).Ptr() ? 'E' : 'o';
            }
        });
        return text;
    }

    const UTL::RefPtrC<SurveyModelC> plain{new SurveyModelC};
    const UTL::RefPtrC<GPM::SurveyModelC> survey{new GPM::SurveyModelC(plain.get())};
    // Declared before the engine, which gets its address: members are destroyed in reverse order,
    // so the owner outlives it.
    SurveyC owner;
    GPM::GpsAutoLogEngineC engine{settings.get(), &owner};
};

}  // namespace

TEST_F(GpsAutoLoggingTest, PointsAreStoredEveryFiveSeconds)
{
    const auto isIconOn = [] {
        return (GUI::DesktopC::Instance()->IconStatusGet(ICON_LOGGING) & 0x0F00) != 0;
    };
    // The icons are kept by a shared instance, made here and given up at the end of the test.
    CommonIconStatusC::Instance();
    showPage();
    driver.F(1);
    EXPECT_TRUE(engine.IsRunning() && isIconOn());
    // The same key starts and stops, and its text tells which of them comes next.
    EXPECT_EQ(driver.Screen().keys[KEY_F1].text, L"STOP");
    // 15 s at one point every 5 s make three.
    driver.Wait(15'000);
    EXPECT_EQ(engine.GetAutoLogModel()->GetPointDescModel()->GetAutoStoredPointsCount(), 3u);
    driver.F(1);
    EXPECT_FALSE(isIconOn());
    // As long again after STOP, and the job still has three points. The page already proposes the
    // fourth id.
    driver.Wait(15'000);
    EXPECT_EQ(points(), "Auto0001 Auto0002 Auto0003 ");
    EXPECT_EQ(driver.Screen().lines[0].value, L"Auto0004");
    CommonIconStatusC::Cleanup();
}

TEST_F(GpsAutoLoggingTest, PositionsOverTheLimitArePassedOver)
{
    // By distance the first position would be stored at once, so an empty job shows that the
    // quality alone holds it back.
    change([](ConfigT& changed) {
        changed.SetAutoLogCondition(ConfigT::ALC_Distance);
        changed.SetMonitoringCQMode(true);
        changed.Set3DCQLimit(5);
    });
    showPage();
    driver.F(1);
    driver.Wait(5000);
    EXPECT_EQ(driver.Screen().message, L"Quality over the limit: no auto points are stored.");
    // A poor position is refused and does not end logging. With the wider limit the next one is
    // stored, without another press of the key.
    EXPECT_TRUE(engine.IsRunning());
    EXPECT_EQ(points(), "");
    change([](ConfigT& changed) { changed.Set3DCQLimit(100); });
    driver.Wait(5000);
    // One point: the receiver stays where it is, and no second one is due by distance.
    EXPECT_EQ(points(), "Auto0001 ");
}

TEST_F(GpsAutoLoggingTest, APointOnRequestLiesWhereTheUserAskedForIt)
{
    change([](ConfigT& changed) {
        changed.SetAutoLogCondition(ConfigT::ALC_OnRequest);
        changed.SetMonitoringCQMode(true);
        changed.Set3DCQLimit(100);
    });
    showPage();
    SIM::ReceiverC& receiver = instrument.receiver();
    // During an occupation F1 is accepted, but the first point has to wait until the receiver
    // moves again. It is the one point that the job has at the end.
    receiver.setStatic(true);
    driver.F(1);
    EXPECT_EQ(driver.Screen().message, L"Auto points begin when the occupation ends.");
    receiver.setStatic(false);
    driver.Wait(2000);
    const auto ask = [this] {
        driver.F(3);
        driver.Wait(2000);
        return driver.Screen().message;
    };
    // Too strict a limit, so the request is refused with a message. The limit goes back up before
    // the next request, which has to fail for its own reason.
    change([](ConfigT& changed) { changed.Set3DCQLimit(0.005); });
    EXPECT_EQ(ask(), L"Quality over the limit: no auto points are stored.");
    change([](ConfigT& changed) { changed.Set3DCQLimit(100); });

    // Four satellites make a position without a height.
    std::vector<double> elevations;
    for (const auto& satellite : receiver.sky())
        if (satellite.tracked)
            elevations.push_back(satellite.elevation);
    // Sorted from the highest down. An elevation halfway between the fourth and the fifth hides
    // all but the four highest satellites.
    std::ranges::sort(elevations, std::greater());
    receiver.blockSky(0, 7, (elevations.at(3) + elevations.at(4)) / 2);
    driver.Wait(2000);
    EXPECT_EQ(ask(), L"No height here: the point is not stored.");
    receiver.openSky();
    driver.Wait(5000);
    receiver.setStatic(true);
    EXPECT_EQ(ask(), L"Stop the occupation first.");
    receiver.setStatic(false);
    // Good positions come again, and still there is one point: none of the three refused requests
    // is made up for later at another place.
    driver.Wait(5000);
    EXPECT_EQ(points(), "Auto0001 ");
}

TEST_F(GpsAutoLoggingTest, WhoStandsStillGetsOnePoint)
{
    change([](ConfigT& changed) {
        changed.SetAutoLogCondition(ConfigT::ALC_StopAndGo);
        // With 10 m all positions of this minute count as one stand, and 1 s is soon over. The
        // wait is long enough for many more points if the stand were not remembered.
        changed.SetAutoLogStationaryLimit(10);
        changed.SetAutoLogStationaryTime(1000);
    });
    showPage();
    driver.F(1);
    driver.Wait(60'000);
    EXPECT_EQ(points(), "Auto0001 ");
}

TEST_F(GpsAutoLoggingTest, TheCodeStaysWhenThePageGetsOtherLines)
{
    ODM::DbCodeDescriptorC* code = nullptr;
    write([&] {
        code = ODM::DbCodeDescriptorC::CreateCodeDescriptor(
            AppSystemInfoC::Instance()->GetMeasJobDatabase(false));
        code->SetCodeId(L"KERB");
        code->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_PointCode);
    });
    showPage();
    // The code is entered in the model and must arrive in the second line of the page. That is
    // checked before the lines change, or the comparison at the end would prove nothing.
    engine.GetAutoLogModel()->GetPointDescModel()->SetCodeValue(CodesIteratorC::CreateUniqueString(code),
                                                                code->GetIntendedUse());
    OBS::Settle();
    const auto shownCode = [this] { return driver.Screen().lines[1].value; };
    EXPECT_EQ(shownCode(), L"KERB");
    // Tells the page that the choice of its lines was changed, whereupon it sets them up anew. The
    // new code line has to show the same code.
    GetConfigSubject()->NotifySync(SET_DISPLAY_MASK_GNSS + EditAutoMaskControllerC::AUTO_MASK);
    OBS::Settle();
    EXPECT_EQ(shownCode(), L"KERB");
}

TEST_F(GpsAutoLoggingTest, LoggingThatBeginsByItselfAfterAStartHasNoCode)
{
    ODM::DbCodeDescriptorRefC path;
    write([&] {
        path = ODM::DbCodeDescriptorC::CreateCodeDescriptor(
            AppSystemInfoC::Instance()->GetMeasJobDatabase(false));
        path->SetCodeId(L"PATH");
        path->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_PointCode);
    });
    EnteredCodeC& entered = engine.GetAutoLogModel()->GetPointDescModel()->GetEnteredCode();
    // Acts out a start: a fresh set of last codes is saved, the entered code is taken away, and a
    // new page may propose one.
    const auto codeAfterStart = [&] {
        CodeConfigSetC().SaveTempConfig();
        entered.Select(ODM::DbCodeDescriptorRefC());
        showPage();
        return entered.GetText();
    };
    // The first walk gives the job points with the code PATH, from which a later proposal can
    // come.
    showPage();
    entered.Select(path);
    driver.F(1);
    driver.Wait(10'000);
    driver.F(1);
    EXPECT_EQ(codeAfterStart(), L"PATH");
    // The same job and the same start, but now logging would begin without a key. The points must
    // not take a code that nobody has confirmed.
    change([](ConfigT& changed) { changed.SetAutoStartMode(true); });
    EXPECT_EQ(codeAfterStart(), L"");
}

TEST_F(GpsAutoLoggingTest, WhoStartsAgainLearnsThatTheLineGoesOn)
{
    ConfigCodingModelC coding;
    coding.SetLinework(CL_On);
    EXPECT_TRUE(coding.SaveData());
    ODM::DbCodeDescriptorRefC path;
    write([&] {
        path = ODM::DbCodeDescriptorC::CreateCodeDescriptor(
            AppSystemInfoC::Instance()->GetMeasJobDatabase(false));
        path->SetCodeId(L"PATH");
        path->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_PointCode);
        // With this flag a point code draws lines, so that the points join by their code.
        path->SetStringableFlag(ODM::DbCodeDescriptorC::SF_Lines);
    });
    showPage();
    EnteredCodeC& entered = engine.GetAutoLogModel()->GetPointDescModel()->GetEnteredCode();
    // The answer is what the page said while logging was still going on. What it says after STOP
    // is read from the screen behind the call.
    const auto walk = [this] {
        driver.F(1);
        driver.Wait(10'000);
        const StringC told = driver.Screen().pageMessage;
        driver.F(1);
        return told;
    };
    const StringC staysOpen = L"Line0001 stays open. For a new one, choose another code and back.";
    entered.Select(path);
    // The first walk begins Line0001, so there is nothing to tell at its start. At STOP the user
    // learns that it stays open.
    EXPECT_EQ(walk(), L"");
    EXPECT_EQ(driver.Screen().pageMessage, staysOpen);
    EXPECT_EQ(walk(), L"Going on with Line0001. For a new one, choose another code and back.");
    EXPECT_EQ(driver.Screen().pageMessage, staysOpen);
    // Another choice and back begins a new line, Line0002, although the code is the same.
    entered.Select(ODM::DbCodeDescriptorRefC());
    entered.Select(path);
    EXPECT_EQ(walk(), L"") << "a new line";
    entered.Select(ODM::DbCodeDescriptorRefC());
    EXPECT_EQ(walk(), L"");
    EXPECT_EQ(driver.Screen().pageMessage, L"") << "no line";

    // This begins Line0003.
    entered.Select(path);
    walk();
    // The user measures a corner of it, and draws it, too.
    auto& open = *LinesAreasManagerC::Instance();
    // Now the line of the auto points is open for the user as well. Choosing the code again no
    // longer begins a new one, in either pass of the loop, so the message names another way to get
    // one.
    open.WorkFor(LinesAreasManagerC::OPENER_POINTS);
    open.Join(LinesAreasManagerC::OPENER_AUTO_POINTS);
    open.ShowUser();
    for (int i = 0; i < 2; ++i) {
        entered.Select(ODM::DbCodeDescriptorRefC());
        entered.Select(path);
        EXPECT_EQ(walk(), L"Going on with Line0003. For a new one, close it in Data (USER).");
    }
    open.CloseAllLines();
    EXPECT_EQ(walk(), L"") << "a new line";
    open.CloseAllLines();
    // The survey is opened again.
    entered.Select(ODM::DbCodeDescriptorRefC());
    // Takes back that the user has just chosen to have no code, as when the survey is opened anew.
    // He is told of the lacking code at the first start and not at the second.
    entered.SetNewString(false);
    for (const wchar_t* const told : {L"No code is chosen.", L""}) {
        driver.F(1);
        EXPECT_EQ(driver.Screen().message, told);
        driver.Wait(10'000);
        driver.F(1);
    }
    LinesAreasManagerC::Cleanup();
}

TEST_F(GpsAutoLoggingTest, WhoStartsFarAwaySaysWhetherTheirAreaGoesOn)
{
    ConfigCodingModelC coding;
    coding.SetLinework(CL_On);
    EXPECT_TRUE(coding.SaveData());
    ODM::DbCodeDescriptorRefC lawn;
    auto& open = *LinesAreasManagerC::Instance();
    write([&] {
        lawn = ODM::DbCodeDescriptorC::CreateCodeDescriptor(MeasJob());
        lawn->SetCodeId(L"LAWN");
        lawn->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_AreaCode);
        auto* const owner = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(MeasJob());
        owner->SetCodeDescriptor(lawn);
        owner->SetValueType(ODM::DbVariantC::VT_WString);
    });
    // The corners are a dash, and a bar where the area was ended.
    const auto drawn = [] {
        std::string text;
        TransactionManagerC::Read([&] {
            for (const auto& [id, corners] : ODM::DbFeaturePointsC(MeasJob()).GetAll()) {
                const auto area = ODM::DbFeatureExtentC(MeasJob()).CreateRefForUniqueId(id);
                text += StoredValues(*CodeOf(area)).front().GetWStringVal().ToNarrow() + " ";
                for (const unsigned long corner : corners) {
                    const auto point = ODM::DbTechnicalPointExtentC(MeasJob()).CreateRefForUniqueId(corner);
                    if (const char mark = MarkOf(point) == LWF_CloseArea ? '|' : '-'; text.back() != mark)
                        text += mark;
                }
                text += "; ";
            }
        });
        return text;
    };
    showPage();
    SIM::ReceiverC& receiver = instrument.receiver();
    EnteredCodeC& entered = engine.GetAutoLogModel()->GetPointDescModel()->GetEnteredCode();
    // Choosing none first makes it a new choice of the same code, which begins an area of its own.
    const auto choose = [&] {
        entered.Select(ODM::DbCodeDescriptorRefC());
        entered.Select(lawn, {{ODM::DbVariantC::VT_WString, L"Smit"}});
    };
    const auto openByHand = [&] { open.OpenArea(open.GetFirstOpen(LinesAreasManagerC::OPENER_AUTO_POINTS)); };
    // With this setting the first attribute, the owner, tells areas of one code apart.
    const auto tellApart = [&] {
        coding.SetStringAttrib(1);
        EXPECT_TRUE(coding.SaveData());
    };
    const auto loseSky = [&] {
        receiver.blockSky(0, 7, 2);
        driver.Wait(30'000);
    };
    // The place is kept in radians: 200 m to the north add 200 / 6378137, some 0.00003. The wait
    // gives the receiver time to report the new place.
    const auto moveOn = [&](double way) {
        constexpr double RADIUS = 6378137;
        SIM::PlaceT place = receiver.place();
        place.latitude += way / RADIUS;
        receiver.moveTo(place);
        driver.Wait(2000);
    };
    // On request no point is stored after the first, so the last corner lies 200 m behind the
    // place where logging stopped. The start that follows is compared with this place, not with
    // the corner, and nobody is asked.
    const auto stopFarFromCorner = [&] {
        change([](ConfigT& changed) { changed.SetAutoLogCondition(ConfigT::ALC_OnRequest); });
        driver.F(1);
        driver.Wait(2000);
        moveOn(200);
        driver.F(1);
        change([](ConfigT& changed) { changed.SetAutoLogCondition(ConfigT::ALC_Time); });
    };
    // Here the engine is stopped directly, as when the survey is left. The stop 200 m away counts
    // as well: back at the old place the user is asked.
    const auto leaveSurveyFarAway = [&] {
        driver.F(1);
        moveOn(200);
        driver.Wait(10'000);
        engine.Stop(false);
        moveOn(-200);
    };
    // The keys that answer. UNASKED stands for no question at all, and STOP is the key that ends
    // logging while the question is still open.
    constexpr int UNASKED = 0, STOP = 1, YES = 4, NO = 6;
    // The cases build on each other: each starts from the areas and the place that the one before
    // left behind, so their order matters. 45 m are near enough to go on unasked, 200 m are not.
    // NO ends the area, shown by the bar, and begins another with the same owner. Nobody is asked
    // where the place is unknown, where the code was chosen again, where the owner leads to the
    // area, or where the user opened it himself.
    const struct {
        const char* name;
        double way;
        std::function<void()> before;
        int answer;
        std::string drawn;
    } cases[] = {
        {"the first start", 0, choose, UNASKED, "Smit -; "},
        {"over the bridge", 45, [] {}, UNASKED, "Smit -; "},
        {"where he stopped", 0, stopFarFromCorner, UNASKED, "Smit -; "},
        {"the other half", 200, [] {}, YES, "Smit -; "},
        {"back where he stopped before", 0, leaveSurveyFarAway, YES, "Smit -; "},
        {"read only at the end", 200, [] {}, STOP, "Smit -; "},
        {"the next field", 200, [] {}, NO, "Smit -|; Smit -; "},
        {"no place is known", 200, loseSky, UNASKED, "Smit -|; Smit -; "},
        {"another code and back", 200, choose, UNASKED, "Smit -|; Smit -|; Smit -; "},
        {"its owner leads to it", 200, tellApart, UNASKED, "Smit -|; Smit -|; Smit -; "},
        {"opened by hand", 200, openByHand, UNASKED, "Smit -|; Smit -|; Smit -; "},
    };
    for (const auto& [name, way, before, answer, expected] : cases) {
        // The move comes first, so that each preparation starts from the new place.
        moveOn(way);
        before();
        // Set before the key that brings the question. The box is answered while that F(1) is
        // still at work, so the references in the lambda are valid.
        if (answer != UNASKED)
            driver.AtModal([&, key = answer] {
                EXPECT_EQ(driver.Screen().box->text, L"Go on with Area0001 (LAWN)?");
                driver.Wait(10'000);
                // While the question stands, the sky is lost for 30 s and the receiver moves 40 m,
                // which makes the one gap told below. STOP does not answer the question: it comes
                // again when logging has ended, and YES then keeps the points in the area.
                if (key == STOP) {
                    loseSky();
                    moveOn(40);
                    receiver.openSky();
                    driver.Wait(10'000);
                    driver.AtModal([this] {
                        EXPECT_FALSE(engine.IsRunning());
                        driver.F(YES);
                    });
                }
                driver.F(key);
            });
        driver.F(1);
        if (answer == STOP) {
            const StringC told = driver.Screen().pageMessage;
            // The length of the gap is not fixed, so the text is compared before and behind it.
            EXPECT_TRUE(told.Find(L"Auto points have stopped. 1 gap, ") == 0 &&
                        told.Find(L" m. Area0001 stays open.") >= 0)
                << told.ToNarrow();
        }
        // Gives back the sky that a preparation may have taken, or no points would come for the
        // drawing.
        receiver.openSky();
        driver.Wait(10'000);
        // After STOP the engine is not running any more, and F1 would start it again.
        if (engine.IsRunning())
            driver.F(1);
        EXPECT_EQ(drawn(), expected) << name;
    }
    LinesAreasManagerC::Cleanup();
}

TEST_F(GpsAutoLoggingTest, WhoStartsWithoutACodeReadsWhichLineTheyDoNotJoin)
{
    ConfigCodingModelC coding;
    coding.SetLinework(CL_On);
    EXPECT_TRUE(coding.SaveData());
    ODM::DbCodeDescriptorRefC path;
    write([&] {
        path = ODM::DbCodeDescriptorC::CreateCodeDescriptor(
            AppSystemInfoC::Instance()->GetMeasJobDatabase(false));
        path->SetCodeId(L"PATH");
        path->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_LineCode);
    });
    showPage();
    EnteredCodeC& entered = engine.GetAutoLogModel()->GetPointDescModel()->GetEnteredCode();
    // The message is read straight after the key, before the walk of 10 s can change it.
    const auto start = [this] {
        driver.F(1);
        const StringC told = driver.Screen().message;
        driver.Wait(10'000);
        driver.F(1);
        return told;
    };
    // The mark is set in the survey of measured points. Auto points leave it alone, and the user
    // is told that it still waits.
    survey->SetLineworkValue(LWF_BeginLine, true);
    EXPECT_EQ(start(), L"Begin line waits for a measured point: auto points draw none.");
    entered.Select(path);
    EXPECT_EQ(start(), L"") << "this code draws by itself";
    survey->SetLineworkValue(LWF_None, true);
    auto& open = *LinesAreasManagerC::Instance();
    // Taken while the code has just drawn it, to be opened again below in different hands.
    const auto line = open.GetFirstOpen(LinesAreasManagerC::OPENER_AUTO_POINTS);
    ASSERT_TRUE(line.IsInDB());
    open.CloseAllLines();
    entered.Select(ODM::DbCodeDescriptorRefC());
    start();

    // Opened by the user himself, the line takes auto points even without a code, so there is
    // nothing to tell at the first or the second start.
    open.OpenLine(line);
    EXPECT_EQ(start(), L"") << "opened by hand, it takes them";
    EXPECT_EQ(start(), L"") << "and goes on with them";
    open.CloseAllLines();

    // Opened for measured points alone, the line does not take the auto points without its code,
    // and the message names that code.
    open.WorkFor(LinesAreasManagerC::OPENER_POINTS);
    open.OpenLine(line);
    open.ShowUser();
    EXPECT_EQ(start(), L"Without its code auto points do not join Line0001 (PATH).");
    // The line gets the value 2 for a new attribute, which the setting below uses to tell lines
    // apart. The message then has to name both: PATH 2.
    write([&] {
        auto* const number = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(MeasJob());
        number->SetCodeDescriptor(path);
        number->SetValueType(ODM::DbVariantC::VT_Long);
        StoreCode({path, {{ODM::DbVariantC::VT_Long, 2L}}, CodeToStoreT::CF_Replace}, line, 0);
    });
    coding.SetStringAttrib(1);
    EXPECT_TRUE(coding.SaveData());
    EXPECT_EQ(start(), L"Without its code auto points do not join Line0001 (PATH 2).");
    // Of two things to tell, the occupation comes first, since nothing is logged until it ends.
    instrument.receiver().setStatic(true);
    EXPECT_EQ(start(), L"Auto points begin when the occupation ends.");
    instrument.receiver().setStatic(false);
    // A line meant for measured points takes no auto points by any code. The hint to the code
    // would be of no use and is left out.
    write([&] { line->SetStoredPointKind(ODM::DbFeatureC::SPK_Measured); });
    EXPECT_EQ(start(), L"") << "with its code they do not join it either";
    LinesAreasManagerC::Cleanup();
}

TEST_F(GpsAutoLoggingTest, WhoStartsWithACodeThatDrawsNothingReadsItOnce)
{
    std::vector<ODM::DbCodeDescriptorRefC> codes;
    write([&] {
        for (const wchar_t* const name : {L"GROUND", L"TRENCH"}) {
            codes.emplace_back(ODM::DbCodeDescriptorC::CreateCodeDescriptor(MeasJob()));
            codes.back()->SetCodeId(name);
            codes.back()->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_PointCode);
        }
    });
    showPage();
    EnteredCodeC& entered = engine.GetAutoLogModel()->GetPointDescModel()->GetEnteredCode();
    const auto start = [this] {
        driver.F(1);
        const StringC told = driver.Screen().message;
        driver.Wait(10'000);
        driver.F(1);
        return told;
    };
    // Without a code nobody expects a line, so nothing is told.
    EXPECT_EQ(start(), L"") << "plain points";
    auto& open = *LinesAreasManagerC::Instance();
    write([&] { open.OpenLine(CreateFeature(DMF_Lines, L"Path", 0, {})); });
    entered.Select(codes[1]);
    // This start tells nothing, so it does not use up the message: it still comes below.
    EXPECT_EQ(start(), L"") << "the open line takes them";
    open.CloseAllLines();
    entered.Select(codes[0]);
    // The message belongs to the first start with a code and without a line. The second code is in
    // the same position and gets no message, since the user knows by now.
    EXPECT_EQ(start(), L"No line is open: the points draw none.");
    entered.Select(codes[1]);
    EXPECT_EQ(start(), L"");
    LinesAreasManagerC::Cleanup();
}

TEST_F(GpsAutoLoggingTest, WhoStopsLearnsHowManyPointsAreNotFixed)
{
    CCF::RtmeInConfigC corrections;
    corrections.get();
    showPage();
    // Without a device for corrections nobody expects fixed positions, and the message would come
    // at every stop. With one it does come, and here none of the points is fixed, so both numbers
    // are the same.
    for (const bool isSetUp : {false, true}) {
        corrections.items[0].useDevice = isSetUp;
        corrections.activate(true);
        driver.F(1);
        driver.Wait(10'000);
        driver.F(1);
        const auto count = engine.GetAutoLogModel()->GetPointDescModel()->GetAutoStoredPointsCount();
        EXPECT_GT(count, 0u);
        EXPECT_EQ(driver.Screen().pageMessage,
                  isSetUp ? StringC().Format(L"Not fixed: %lu of %lu points.", count, count) : StringC());
    }
    // The job has none of the points that the receiver stores: those found there are of the walk before.
    CMN::CommonSystemAccessorC::getCommonSystemController()->getSurveyController()->activateSurvey();
    change([](ConfigT& changed) { changed.SetAutoLogStoreKind(ConfigT::SK_Receiver); });
    ASSERT_TRUE(settings->StoreConfigData());
    driver.F(1);
    driver.Wait(15'000);
    driver.F(1);
    EXPECT_GT(engine.GetAutoLogModel()->GetPointDescModel()->GetAutoStoredPointsCount(), 0u);
    // The points of the receiver were counted but are not in the job. A search there would find
    // those of the last walk and tell of them instead.
    EXPECT_EQ(driver.Screen().pageMessage, L"");
}

TEST_F(GpsAutoLoggingTest, WhoStopsLearnsOfTheGapsInTheirWay)
{
    showPage();
    // At 1.4 m/s, 30 s without sky are some 42 m of way. Without movement there would be no gap to
    // tell of.
    instrument.receiver().walk(1.4, 0);
    for (const auto& [gaps, told] : {std::pair(0, L""), {1, L"1 gap, "}, {2, L"2 gaps, "}}) {
        driver.F(1);
        driver.Wait(10'000);
        for (int i = 0; i < gaps; ++i) {
            instrument.receiver().blockSky(0, 7, 2);
            driver.Wait(30'000);
            instrument.receiver().openSky();
            driver.Wait(30'000);
        }
        driver.F(1);
        const StringC message = driver.Screen().pageMessage;
        // The length differs from walk to walk, so only the beginning is compared. An empty
        // beginning fits any message, which is why the next line also checks that there is none
        // without gaps.
        EXPECT_EQ(message.Left(StringC(told).GetLength()), told) << message.ToNarrow();
        EXPECT_EQ(message.IsEmpty(), gaps == 0) << message.ToNarrow();
    }
    // The receiver does not tell of gaps in what it stores: those known are of the walk before.
    CMN::CommonSystemAccessorC::getCommonSystemController()->getSurveyController()->activateSurvey();
    change([](ConfigT& changed) { changed.SetAutoLogStoreKind(ConfigT::SK_Receiver); });
    ASSERT_TRUE(settings->StoreConfigData());
    driver.F(1);
    driver.Wait(15'000);
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage, L"");
}

TEST_F(GpsAutoLoggingTest, AfterAStartTheUserSaysWhetherTheirAreaGoesOn)
{
    ConfigCodingModelC coding;
    coding.SetLinework(CL_On);
    EXPECT_TRUE(coding.SaveData());
    ODM::DbCodeDescriptorRefC lawn;
    write([&] {
        lawn = ODM::DbCodeDescriptorC::CreateCodeDescriptor(MeasJob());
        lawn->SetCodeId(L"LAWN");
        lawn->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_AreaCode);
        auto* const owner = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(MeasJob());
        owner->SetCodeDescriptor(lawn);
        owner->SetAttrDescrName(L"Owner");
        owner->SetValueType(ODM::DbVariantC::VT_WString);
    });
    EnteredCodeC& entered = engine.GetAutoLogModel()->GetPointDescModel()->GetEnteredCode();
    const auto walk = [this] {
        driver.F(1);
        driver.Wait(10'000);
        driver.F(1);
    };
    // Forgets the open lines, the last codes and the choice of the user, as a restart does, and
    // answers the code that the new page proposes. An area can be opened by hand in between,
    // before the page looks.
    const auto restart = [&](const ODM::DbFeatureRefC& openedByHand = {}) {
        LinesAreasManagerC::Cleanup();
        if (!openedByHand.IsNull())
            LinesAreasManagerC::Instance()->OpenArea(openedByHand);
        CodeConfigSetC().SaveTempConfig();
        entered.Select(ODM::DbCodeDescriptorRefC());
        entered.SetNewString(false);
        showPage();
        return entered.GetText();
    };
    // The question is left standing for 10 s, in which points are logged. Whether they join is
    // decided by the answer, so none of them may be lost.
    const auto answer = [this](int key) {
        driver.AtModal([this, key] {
            EXPECT_EQ(driver.Screen().box->text, L"Go on with Area0001 (LAWN)?");
            driver.Wait(10'000);
            driver.F(key);
        });
    };
    const auto enter = [&](const StringC& owner) {
        entered.SetValue({ODM::DbVariantC::VT_WString, owner}, 0);
    };
    std::vector<ODM::DbFeatureRefC> areas;
    // Also fills areas, which the steps below use: after a change to the areas it has to be called
    // before areas is read.
    const auto owners = [&] {
        std::string text;
        areas.clear();
        TransactionManagerC::Read([&] {
            for (const auto& [id, corners] : ODM::DbFeaturePointsC(MeasJob()).GetAll()) {
                areas.push_back(ODM::DbFeatureExtentC(MeasJob()).CreateRefForUniqueId(id));
                text += StoredValues(*CodeOf(areas.back())).front().GetWStringVal().ToNarrow() + ";";
            }
        });
        return text;
    };
    const auto corners = [] {
        return static_cast<int>(ODM::DbFeaturePointsC(MeasJob()).GetAll().at(0).points.size());
    };
    constexpr int YES = 4, NO = 6;
    showPage();
    entered.Select(lawn);
    enter(L"Smit");
    walk();
    EXPECT_EQ(restart(), L"LAWN");
    enter(L"Smit.");
    answer(YES);
    // Started, answered and stopped at once. The owner that was entered has to reach the area with
    // the answer, for no later point would carry it there.
    driver.F(1);
    driver.F(1);
    EXPECT_EQ(owners(), "Smit.;") << "no further point came";
    const auto bend = [&] { return BendingOf(*areas.front()).bend; };
    // Leaves a spline open at the last corner. Going on with the area must not end it: the user
    // has not done so.
    write([&] { NoteBending(*areas.front(), {LWF_BeginSpline, corners() - 1}); });
    EXPECT_EQ(restart(), L"LAWN");
    enter(L"Smith");
    answer(YES);
    walk();
    EXPECT_EQ(owners(), "Smith;") << "what was entered before the question";
    TransactionManagerC::Read([&] { EXPECT_EQ(bend(), LWF_BeginSpline) << "nobody has ended it"; });
    write([&] { NoteBending(*areas.front(), {}); });
    const std::string logged = points();
    // The area has as many corners as the job has points. Those logged while the question stood
    // are among them.
    EXPECT_EQ(ODM::DbFeaturePointsC(MeasJob()).GetAll().at(0).points.size(), std::ranges::count(logged, ' '))
        << "also those of the time before the answer";
    const auto require = [&](unsigned long set, unsigned long clear) {
        write([&] { AttributesOf(*lawn).front()->ModifyCodeAttrDescrStatus(set, clear); });
    };
    // The value is now required but not entered again. As the area already has one, the start asks
    // nothing beyond whether to go on, and the owner stays.
    require(ODM::DbCodeAttributeDescriptorC::CAS_Mandatory, 0);
    EXPECT_EQ(restart(), L"LAWN");
    answer(YES);
    walk();
    EXPECT_EQ(owners(), "Smith;") << "asks for no value that the area has";
    require(0, ODM::DbCodeAttributeDescriptorC::CAS_Mandatory);
    EXPECT_EQ(restart(), L"LAWN");
    answer(NO);
    walk();
    // The second entry is empty: the new area does not inherit the owner of the first.
    EXPECT_EQ(owners(), "Smith;;") << "another area has an owner of its own";
    // Here the user himself chose to have no code, and a new page respects that. SetNewString
    // below takes the choice back, and the same page then proposes LAWN.
    entered.Select(ODM::DbCodeDescriptorRefC());
    showPage();
    EXPECT_EQ(entered.GetText(), L"") << "whoever wants none looked at another page";
    // The survey is opened again.
    entered.SetNewString(false);
    showPage();
    EXPECT_EQ(entered.GetText(), L"LAWN");
    walk();
    EXPECT_EQ(owners(), "Smith;;");
    const ConfigMaskC lines(0, SET_DISPLAY_MASK_GNSS + EditAutoMaskControllerC::AUTO_MASK, GUI::SP_GPS, true);
    ConfigMaskC without = lines;
    // Takes the code line off the page. A proposed code would then go to the points unseen, so
    // none is made.
    for (int place = 0; place < ConfigMaskC::LINES; ++place)
        if (without.GetComboLineId(place) == LINE_POINT_CODE_AUTO)
            without.SetComboLineId(place, LINE_EMPTY);
    EXPECT_TRUE(without.SaveConfigMaskDef());
    EXPECT_EQ(restart(), L"") << "nobody would see it";
    EXPECT_TRUE(lines.SaveConfigMaskDef());
    // With an area opened by hand the points join without a code, and a proposal would be in the
    // way.
    EXPECT_EQ(restart(areas.front()), L"") << "the next points join what was opened by hand";
    walk();
    showPage();
    EXPECT_EQ(entered.GetText(), L"") << "and have no code there";
    LinesAreasManagerC::Instance()->CloseAllAreas();
    // The proposal comes from what is still unfinished. Once the areas are closed there is nothing
    // to go on with.
    EXPECT_EQ(restart(), L"") << "what was ended does not go on";
    LinesAreasManagerC::Cleanup();
}

TEST_F(GpsAutoLoggingTest, AfterAStartTheyHaveTheStringOfTheLineThatGoesOn)
{
    ConfigCodingModelC coding;
    coding.SetLinework(CL_On);
    // The first attribute, String, tells lines of this code apart; the second, Slope, does not.
    coding.SetStringAttrib(1);
    EXPECT_TRUE(coding.SaveData());
    ODM::DbCodeDescriptorRefC bank;
    write([&] {
        bank = ODM::DbCodeDescriptorC::CreateCodeDescriptor(MeasJob());
        bank->SetCodeId(L"BANK");
        bank->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_PointCode);
        bank->SetStringableFlag(ODM::DbCodeDescriptorC::SF_Lines);
        for (const wchar_t* const name : {L"String", L"Slope"}) {
            auto* const attribute = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(MeasJob());
            attribute->SetCodeDescriptor(bank);
            attribute->SetAttrDescrName(name);
            attribute->SetValueType(ODM::DbVariantC::VT_WString);
        }
    });
    EnteredCodeC& entered = engine.GetAutoLogModel()->GetPointDescModel()->GetEnteredCode();
    const ODM::DbVariantC west{ODM::DbVariantC::VT_WString, L"W"};
    showPage();
    entered.Select(bank, {west, {ODM::DbVariantC::VT_WString, L"steep"}});
    driver.F(1);
    driver.Wait(10'000);
    driver.F(1);
    LinesAreasManagerC::Cleanup();
    // As after a restart: the code is there, but both values are empty, so the string does not
    // lead to the line.
    entered.Select(bank, EnteredCodeC::ValuesT(2));
    driver.AtModal([this] {
        EXPECT_EQ(driver.Screen().box->text, L"Go on with Line0001 (BANK)?");
        driver.Wait(10'000);
        driver.F(4);
    });
    driver.F(1);
    // YES takes the string from the line, without which the points would begin another one. The
    // slope stays empty, since it describes the single point.
    EXPECT_EQ(entered.GetValues().front(), west);
    EXPECT_EQ(AttributeText(entered.GetValues().back()), L"") << "each place has its own";
    driver.Wait(10'000);
    driver.F(1);
    // One line in the job: the second walk has joined that of the first.
    EXPECT_EQ(ODM::DbFeaturePointsC(MeasJob()).GetAll().size(), 1u);
    LinesAreasManagerC::Cleanup();
}

TEST_F(GpsAutoLoggingTest, AfterAStartTheyJoinTheUsersLineOfTheirCodeUnasked)
{
    ConfigCodingModelC coding;
    coding.SetLinework(CL_On);
    EXPECT_TRUE(coding.SaveData());
    ODM::DbCodeDescriptorRefC wall, gate;
    write([&] {
        wall = ODM::DbCodeDescriptorC::CreateCodeDescriptor(MeasJob());
        wall->SetCodeId(L"WALL");
        wall->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_PointCode);
        wall->SetStringableFlag(ODM::DbCodeDescriptorC::SF_Lines);
        gate = ODM::DbCodeDescriptorC::CreateCodeDescriptor(MeasJob());
        gate->SetCodeId(L"GATE");
        gate->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_PointCode);
    });
    const auto walk = [this] {
        driver.F(1);
        driver.Wait(20'000);
        driver.F(1);
    };
    const auto lines = [] { return ODM::DbFeaturePointsC(MeasJob()).GetAll(); };
    EnteredCodeC& entered = engine.GetAutoLogModel()->GetPointDescModel()->GetEnteredCode();
    showPage();
    entered.Select(wall);
    walk();
    // Nothing is open for the auto points any more. From here on only the code can lead them to a
    // line.
    LinesAreasManagerC::Cleanup();
    // The user's wall ends at a gate.
    write([&] {
        // The first two logged points become corners of the user's line, too: the first keeps
        // WALL, the second gets GATE. The line counts as one of WALL although its last point has
        // another code.
        const auto logged = lines().at(0).points;
        const auto users = CreateFeature(DMF_Lines, L"Line0002", 0, {});
        auto& open = *LinesAreasManagerC::Instance();
        open.WorkFor(LinesAreasManagerC::OPENER_POINTS);
        open.OpenLine(users);
        for (const size_t corner : {0, 1}) {
            const auto point =
                ODM::DbTechnicalPointExtentC(MeasJob()).CreateRefForUniqueId(logged.at(corner));
            StoreCode({corner ? gate : wall, {}, CodeToStoreT::CF_Replace}, point, 0);
            LinesAreasManagerC::AddPointToLine(point, users, MeasJob(), false);
        }
        open.ShowUser();
    });
    const size_t before = lines().at(0).points.size();
    // No answer is prepared, because no question may come. The line of the first walk keeps its
    // corners, and the user's grows beyond its two.
    walk();
    ASSERT_EQ(lines().size(), 2U);
    EXPECT_EQ(lines()[0].points.size(), before);
    EXPECT_GT(lines()[1].points.size(), 2U);
    LinesAreasManagerC::Cleanup();
}

TEST_F(GpsAutoLoggingTest, AFullCardStopsItWithASingleMessage)
{
    showPage();
    driver.F(1);
    constexpr int CARD = 1;
    // No room at all on the card, so the first point already fails.
    instrument.memory().setSpace(CARD, 0);
    // A message would fail here: it waits until nobody types.
    driver.Type(L"7");
    driver.Wait(2000);
    // The box stays for 20 s, four times the interval of the points. If logging went on behind it,
    // a second message would come in this time.
    driver.AtModal([this] {
        driver.Wait(20'000);
        driver.F(1);
    });
    driver.Wait(30'000);
    EXPECT_FALSE(engine.IsRunning());
    EXPECT_EQ(points(), "");
}

TEST_F(GpsAutoLoggingTest, ItStopsBeforeTheBatteryIsEmptyAndSaysSo)
{
    showPage();
    driver.F(1);
    // Set while logging is running. In the 10 s that follow two points would be due, but the
    // engine stops before it stores one.
    SubSystemC::Instance()->SetBatteryIsExtremlyLow(true);
    driver.Wait(10'000);
    // The state is shared by all pages, so it is set back before anything is checked.
    SubSystemC::Instance()->SetBatteryIsExtremlyLow(false);
    EXPECT_FALSE(engine.IsRunning());
    EXPECT_EQ(points(), "");
    EXPECT_EQ(driver.Screen().pageMessage, L"Auto points have stopped.");
}

TEST_F(GpsAutoLoggingTest, TheUserLearnsThatThereIsNoPosition)
{
    change([](ConfigT& changed) { changed.SetAutoLogCondition(ConfigT::ALC_OnRequest); });
    showPage();
    driver.F(1);
    driver.Wait(2000);
    // Behind the first point, which is stored unasked. The request then finds no position: the
    // user gets one message, and the job keeps its one point.
    instrument.receiver().blockSky(0, 7, 2);
    EXPECT_EQ(told(1,
                   [&] {
                       driver.F(3);
                       driver.Wait(3000);
                   }),
              MessagesT{1651});
    EXPECT_EQ(points(), "Auto0001 ");
}

TEST_F(GpsAutoLoggingTest, TheRecorderOfTheReceiverLogsWithoutCodesAndNotes)
{
    CMN::CommonSystemAccessorC::getCommonSystemController()->getSurveyController()->activateSurvey();
    change([](ConfigT& changed) { changed.SetAutoLogStoreKind(ConfigT::SK_Receiver); });
    ASSERT_TRUE(settings->StoreConfigData());
    showPage();
    // F4 is off, since the receiver stores plain points. It comes back when the application stores
    // them again.
    EXPECT_FALSE(driver.Screen().keys[KEY_F4].enabled);
    driver.F(1);
    driver.Wait(15'000);
    EXPECT_GT(engine.GetAutoLogModel()->GetPointDescModel()->GetAutoStoredPointsCount(), 1u);
    // Changing who stores the points ends logging, or one line would have points from both.
    change([](ConfigT& changed) { changed.SetAutoLogStoreKind(ConfigT::SK_Application); });
    EXPECT_FALSE(engine.IsRunning()) << "who stores the points is no matter of the middle of a line";
    EXPECT_TRUE(driver.Screen().keys[KEY_F4].enabled);
}

TEST_F(GpsAutoLoggingTest, TheKeyOfAnOffsetTellsWhetherItIsOn)
{
    showPage();
    // Opens the panel of the second offset, switches it on and leaves with F1. The mark must
    // appear at its key and not at that of the first.
    driver.F(5);
    driver.Enter();
    type(L"Y");
    driver.F(1);
    EXPECT_EQ(driver.Screen().keys[KEY_F4].text, L"OFST1");
    EXPECT_EQ(driver.Screen().keys[KEY_F5].text, L"✓ OFST2");
    // The offset itself stays on. The mark goes because it has no effect as long as the receiver
    // stores the points.
    change([](ConfigT& changed) { changed.SetAutoLogStoreKind(ConfigT::SK_Receiver); });
    EXPECT_EQ(driver.Screen().keys[KEY_F5].text, L"OFST2") << "the receiver stores no offsets";
}

TEST_F(GpsAutoLoggingTest, AfterAStartOffsetPointsGoOnAsBefore)
{
    write([] {
        auto* const edge = ODM::DbCodeDescriptorC::CreateCodeDescriptor(MeasJob());
        edge->SetCodeId(L"EDGE");
        edge->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_PointCode);
        // A line that takes points of the second offset, open from the beginning. Its corners are
        // counted at the end.
        const auto bank = CreateFeature(DMF_Lines, L"Bank", 0, {});
        bank->SetStoredPointKind(ODM::DbFeatureC::SPK_Offset2);
        LinesAreasManagerC::Instance()->OpenLine(bank);
    });
    AutoLogOffsetModelC& offset = *engine.GetOffset(AutoLogOffsetModelC::OT_Second);
    offset.SetHorizontalOffset(-2);
    offset.SetHeightOffset(-1);
    instrument.receiver().walk(10, 0);
    showPage();
    const auto walk = [this] {
        driver.F(1);
        driver.Wait(10'000);
        driver.F(1);
        return withOffsets();
    };
    // Two points in 10 s, both without an offset point. There is nothing to go on with, so no
    // question comes.
    EXPECT_EQ(walk(), "--") << "there were none before";
    offset.SetOffsetEnabled(true);
    offset.SetPointCodeName(L"EDGE");
    EXPECT_EQ(walk(), "--EE");
    // Switched off, without a code and with other distances, while the last points of the job
    // still have offset points 2 m to the left with the code EDGE.
    offset.SetOffsetEnabled(false);
    offset.SetPointCodeName({});
    offset.SetCode({});
    // Those of another job.
    offset.SetHorizontalOffset(3);
    offset.SetHeightOffset(0);
    LinesAreasManagerC::Cleanup();
    driver.AtModal([this] {
        EXPECT_EQ(driver.Screen().box->text, L"Go on with offset points 2.000 m to the left?");
        driver.Wait(10'000);
        // Prepared before the first answer, because that answer brings the second question: first
        // the offset points, then the line that they had joined.
        driver.AtModal([this] {
            EXPECT_EQ(driver.Screen().box->text, L"Go on with Bank (EDGE)?");
            driver.F(4);
        });
        driver.F(4);
    });
    // Two points while the question stood and two of the walk: all four get an offset point, the
    // first two afterwards.
    EXPECT_EQ(walk(), "--EEEEEE") << "he walked on before he looked";
    EXPECT_EQ(walk(), "--EEEEEEEE");
    // Both distances come back from the job in place of the 3 and 0 that were set in between.
    EXPECT_EQ(offset.GetHorizontalOffset(), -2);
    EXPECT_EQ(offset.GetHeightOffset(), -1);
    // The offset points of the three walks: 2, 4 and 2. The bank has every one of them.
    EXPECT_EQ(ODM::DbFeaturePointsC(MeasJob()).GetAll().at(0).points.size(), 8u);
    LinesAreasManagerC::Cleanup();
}

TEST_F(GpsAutoLoggingTest, WhoWantsNoMoreOffsetPointsIsAskedOnce)
{
    AutoLogOffsetModelC& offset = *engine.GetOffset(AutoLogOffsetModelC::OT_Second);
    instrument.receiver().walk(10, 0);
    showPage();
    offset.SetOffsetEnabled(true);
    const auto walk = [this] {
        driver.F(1);
        driver.Wait(10'000);
        driver.F(1);
    };
    walk();
    offset.SetOffsetEnabled(false);
    driver.AtModal([this] {
        driver.Wait(10'000);
        // STOP ends logging but answers nothing, so the question comes once more. Prepared before
        // the key, as the second box opens while the first is being left.
        driver.AtModal([this] {
            EXPECT_FALSE(engine.IsRunning()) << "he has not read the question, and presses STOP";
            driver.F(6);
        });
        driver.F(1);
    });
    driver.F(1);
    // No answer is prepared for this start: after NO the question must not come again. The two
    // points of the pause and the two of this walk have no offset points.
    walk();
    EXPECT_EQ(withOffsets(), "oo----");
}

TEST_F(GpsAutoLoggingTest, WhoGivesOffsetPointsTheCodeOfAnEdgeReadsThatItDrawsNone)
{
    ODM::DbFeatureRefC edge;
    write([&] {
        for (const wchar_t* id : {L"EDGE", L"TREE"}) {
            auto* const code = ODM::DbCodeDescriptorC::CreateCodeDescriptor(MeasJob());
            code->SetCodeId(id);
            code->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_PointCode);
            // EDGE draws lines by its code, TREE does not.
            code->SetStringableFlag(id == StringC(L"EDGE") ? ODM::DbCodeDescriptorC::SF_Lines : 0);
        }
        edge = CreateFeature(DMF_Lines, L"Edge", 0, {});
        edge->SetStoredPointKind(ODM::DbFeatureC::SPK_Offset1);
    });
    showPage();
    // Switched on first, as the panel has a tab for the code only then.
    engine.GetOffset(AutoLogOffsetModelC::OT_First)->SetOffsetEnabled(true);
    // The hint comes in one case: linework is on, the code would draw a line, and no line for
    // offset points is open. If one of these is lacking, the user misses nothing.
    const struct {
        ConfigLineworkT linework;
        const wchar_t* code;
        bool hasLine;
        StringC told;
    } cases[] = {
        {CL_On, L"EDGE", false, L"Offset points draw no line by code: open one that takes them."},
        {CL_On, L"TREE", false, {}},
        {CL_On, L"EDGE", true, {}},
        {CL_On, L"TREE", true, {}},
        {CL_Off, L"EDGE", false, {}},
    };
    for (const auto& [linework, code, hasLine, told] : cases) {
        ConfigCodingModelC coding;
        coding.SetLinework(linework);
        EXPECT_TRUE(coding.SaveData());
        LinesAreasManagerC::Cleanup();
        if (hasLine)
            LinesAreasManagerC::Instance()->OpenLine(edge);
        driver.Wait(5000);
        // F4 opens the panel of the first offset, F6 goes to the tab with the code, and F1 stores
        // what was typed.
        driver.F(4);
        driver.F(6);
        driver.Enter();
        type(code);
        driver.F(1);
        EXPECT_EQ(engine.GetOffset(AutoLogOffsetModelC::OT_First)->GetPointCodeName(), code);
        EXPECT_EQ(driver.Screen().message, told) << StringC(code).ToNarrow();
    }
    LinesAreasManagerC::Cleanup();
}

TEST_F(GpsAutoLoggingTest, AfterAStartTheUserSaysWhetherALineOpenedByHandGoesOn)
{
    constexpr int YES = 4, NO = 6;
    showPage();
    const auto walk = [this] {
        driver.F(1);
        driver.Wait(10'000);
        driver.F(1);
    };
    const auto restart = [this] {
        LinesAreasManagerC::Cleanup();
        showPage();
    };
    const auto answer = [this](int key) {
        driver.AtModal([this, key] {
            EXPECT_EQ(driver.Screen().box->text, L"Go on with Edge?");
            driver.Wait(10'000);
            driver.F(key);
        });
    };
    // The newest line is the last one, so in the second pass the line of the first does not count.
    const auto corners = [] { return ODM::DbFeaturePointsC(MeasJob()).GetAll().back().points.size(); };
    const auto logged = [] {
        const std::string ids = points();
        return static_cast<size_t>(std::ranges::count(ids, ' '));
    };
    // The line was opened by hand and has no code, so the question must come whether linework by
    // code is on or off.
    for (const auto linework : {CL_Off, CL_On}) {
        ConfigCodingModelC coding;
        coding.SetLinework(linework);
        EXPECT_TRUE(coding.SaveData());
        const size_t before = logged();
        ODM::DbFeatureRefC edge;
        write([&] { edge = CreateFeature(DMF_Lines, L"Edge", 0, {}); });
        LinesAreasManagerC::Instance()->OpenLine(edge);
        walk();
        walk();
        // The points logged before this pass are taken off. Both walks have joined the line
        // without a question.
        EXPECT_EQ(corners(), logged() - before) << "nobody is asked while it is open";
        restart();
        answer(YES);
        walk();
        EXPECT_EQ(corners(), logged() - before) << "also those of the time before the answer";
        const auto& open = *LinesAreasManagerC::Instance();
        // Before the restart it was open for measured points as well, and after YES it is so
        // again.
        EXPECT_EQ(open.GetFirstOpen(LinesAreasManagerC::OPENER_POINTS), edge) << "as it was";
        restart();
        answer(NO);
        // Taken before the walk that answers NO. If points of this walk or the next joined the
        // line, the number would have grown.
        const size_t whole = corners();
        walk();
        restart();
        // A second restart without a prepared answer: the NO holds beyond it.
        walk();
        EXPECT_EQ(corners(), whole) << "the user is asked once";
    }
    LinesAreasManagerC::Cleanup();
}

TEST_F(GpsAutoLoggingTest, AHedgeThatGoesOnTakesNoTreesMeasuredBesideIt)
{
    constexpr int YES = 4;
    showPage();
    ODM::DbFeatureRefC hedge;
    ODM::DbCodeDescriptorRefC tree;
    write([&] {
        auto* const code = ODM::DbCodeDescriptorC::CreateCodeDescriptor(MeasJob());
        code->SetCodeId(L"TREE");
        code->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_PointCode);
        tree = code;
        hedge = CreateFeature(DMF_Lines, L"Hedge", 0, {});
    });
    LinesAreasManagerC::Instance()->OpenLine(hedge);
    driver.F(1);
    driver.Wait(10'000);
    driver.F(1);
    // After YES the hedge is open for the auto points in each case. For measured points it
    // depends: with linework on and TREE entered, the trees would become corners of the hedge, so
    // it stays closed for them. Without a code, or with linework off, it is open as before.
    const struct {
        ConfigLineworkT linework;
        ODM::DbCodeDescriptorRefC code;
        bool isTaken;
    } cases[] = {{CL_On, tree, false}, {CL_On, {}, true}, {CL_Off, tree, true}};
    for (const auto& [linework, code, isTaken] : cases) {
        ConfigCodingModelC coding;
        coding.SetLinework(linework);
        EXPECT_TRUE(coding.SaveData());
        LinesAreasManagerC::Cleanup();
        // This is the code for measured points. That of the auto points belongs to the engine's
        // own survey and is not touched.
        survey->GetEnteredCode().Select(code);
        showPage();
        driver.AtModal([this] { driver.F(YES); });
        driver.F(1);
        driver.Wait(10'000);
        driver.F(1);
        const auto& open = *LinesAreasManagerC::Instance();
        EXPECT_EQ(open.GetFirstOpen(LinesAreasManagerC::OPENER_AUTO_POINTS), hedge);
        EXPECT_EQ(open.GetFirstOpen(LinesAreasManagerC::OPENER_POINTS) == hedge, isTaken);
    }
    LinesAreasManagerC::Cleanup();
}

TEST_F(GpsAutoLoggingTest, ADemonstrationReplaysTheWayOfAJob)
{
    createJob("TestData");
    // A second database in the same file system connection. points reads the measurement job, so
    // the W points replayed from here do not show up in the result.
    ODM::DbDatabaseC way;
    way.UseConnection(&connection);
    way.Open("TestData", ODM::DbDatabaseC::AS_Write);
    write([&] {
        // Four places, 20 m and one second apart. With the condition of 10 m each place that is
        // replayed is due.
        for (int second = 0; second < 4; ++second) {
            SDI::PositionC position = grid(20 * second, 0, 400);
            position.SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
            position.SetQuality({{1e-4, 0, 0, 1e-4, 0, 1e-4}, 1, SDI::CoordinateQualityC::QUALITY_FULL});
            auto* const named = ODM::DbAbstractPointC::CreateAbstractPoint(&way);
            named->SetPointId(StringC().Format(L"W%d", second));
            auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(&way);
            point->SetAbstractPoint(named);
            point->SetPosition(position);
            SDI::GPSMeasDataC data;
            data.SetTime({2400, 1000ul * static_cast<unsigned long>(second)});
            point->SetGPSMeasData(data);
        }
    });
    set(ConfigT::ALC_Distance);
    // The switch is static, so it is turned off again below, before other tests run.
    TestDataEngineC::Enable(true);
    showPage();
    driver.F(1);
    // A little over three seconds: the replay keeps to the times of the points, and three of the
    // four have become auto points when F1 stops it.
    driver.Wait(3100);
    driver.F(1);
    TestDataEngineC::Enable(false);
    EXPECT_EQ(points(), "Auto0001 Auto0002 Auto0003 ");
}

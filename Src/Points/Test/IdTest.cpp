/*
 * Checks how ids for points, lines and areas are proposed, counted on and given up, and how a
 * measured point that is not stored yet keeps its id. An IdGeneratorC reads the job and the
 * current template and writes its proposal to a model, where the test reads it or types over it.
 * GenerateFirstPointId() begins, GenerateNextPointIdBeforeStore() may still correct the id shown,
 * and GenerateNextPointIdAfterStore() moves on. What decides in many tests is whether an id was
 * proposed or typed by the user. The waiting point tests use the same job, since an id that waits
 * is not free either.
 */
#include "PointTest.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LineworkFlag.h"
#include "Points/FWK_IdGenerator.h"
#include "Points/FWK_IdInc.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/WaitingPoints.h"

#include "BSS_Time.h"
#include "GUI_ComboLine.h"
#include "UTL_Files.h"

#include <filesystem>

namespace FWK {

namespace {

// IDIncC counts on the number at the end of an id by a given increment. If that is not possible,
// Inc() returns false and the id keeps its old value.
TEST(IdIncTest, CountsTheNumberAtTheEnd)
{
    struct CaseT {
        const wchar_t* id;
        unsigned increment;
        const wchar_t* next;
    };
    // Leading zeros are kept as long as they last: 0099 becomes 0100, but A99 grows to A100. An id
    // without a number gets one. ABCDEFGHIJKLMN99 has 16 characters already and would need 17 for
    // 100. In the last case 1 + 4294967295 is 2 to the power of 32, just more than 32 bits hold,
    // and must not come out as a small number.
    constexpr CaseT CASES[] = {
        {L"PT0099", 1, L"PT0100"},
        {L"PT0099", 5, L"PT0104"},
        {L"A99", 1, L"A100"},
        {L"ABC", 1, L"ABC1"},
        {L"1234567899", 1, L"1234567900"},
        // No room, or the digits before would have to change.
        {L"ABCDEFGHIJKLMN99", 1, nullptr},
        {L"1999999999", 1, nullptr},
        {L"A1", 4294967295, nullptr},
    };
    for (const CaseT& test : CASES) {
        SCOPED_TRACE(StringC(test.id).ToNarrow());
        IDIncC id;
        ASSERT_TRUE(id.SetID(test.id));
        id.SetInc(test.increment);
        EXPECT_EQ(id.Inc(), test.next != nullptr);
        EXPECT_EQ(id.GetID(), test.next ? test.next : test.id);
    }
    IDIncC id;
    // 16 characters, the longest id that is accepted: the one with 17 below is refused and leaves
    // this one in place. With four digits there is room from 99 to 9999, which is 9900 steps of 1.
    // Without an increment the count is 0 rather than a division by zero.
    id.SetID(L"ABCDEFGHIJKL0099");
    EXPECT_EQ(id.GetIncCountMax(), 0u) << "by nothing";
    id.SetInc(1);
    EXPECT_EQ(id.GetIncCountMax(), 9900u);
    EXPECT_FALSE(id.SetID(L"ABCDEFGHIJKL00991"));
    EXPECT_EQ(id.GetID(), L"ABCDEFGHIJKL0099");
}

// Gives the tests a job from PointTest and a model in which the generators show their ids.
class IdGeneratorTest : public PointTest {
protected:
    // Shared by the generators of a test, so it holds what the last of them has written.
    SurveyModelC model;
};

// The proposal follows the points in the job: the start of the template in an empty job, then the
// id behind the latest point. An id such as Pointer, which has no number, does not count.
TEST_F(IdGeneratorTest, PointsGoOnFromTheJob)
{
    IdGeneratorC ids(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
    ids.GenerateFirstPointId();
    EXPECT_EQ(model.GetPointId(), L"Point0001");

    addPoint(L"Point0001");
    addPoint(L"Point0007");
    addPoint(L"Pointer");
    IdGeneratorC later(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
    later.GenerateFirstPointId();
    EXPECT_EQ(model.GetPointId(), L"Point0008") << "Point0002 may be deleted, and lead to ids in use";

    const auto first = addPoint(L"Point0002");
    addPoint(L"Point0003");
    write([&] {
        // A further measurement of Point0002: a copy that shares the abstract point and is now the
        // latest in the job. Point0002 is followed by Point0003 already, so the search runs on to
        // Point0004.
        auto* again = ODM::DbTechnicalPointC::CreateTechnicalPoint(job, *first);
        again->SetAbstractPoint(first->GetAbstractPoint());
        again->SetTimeStamp(++time);
    });
    IdGeneratorC last(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
    last.GenerateFirstPointId();
    EXPECT_EQ(model.GetPointId(), L"Point0004") << "after the latest that is not followed";
}

// An id counts for the template if it has the same beginning and a number behind it. BM7 does not
// begin like 1, PointB7 has another letter before its number, and BM has no number.
TEST_F(IdGeneratorTest, TypedIdsAreNotTakenForThoseOfTheTemplate)
{
    struct CaseT {
        const wchar_t* first;
        CPI::eIdTemplateIncType type;
        const wchar_t* typed;
        const wchar_t* next;
    };
    // The points of earlier rounds stay in the job. In the third round BM7 is still there from the
    // first, but BM1 is added later and leads to BM2.
    for (const CaseT& test : {CaseT{L"1", CPI::ID_TEMPLATE_NUMERIC, L"BM7", L"2"},
                              {L"Point1", CPI::ID_TEMPLATE_NUMERIC, L"PointB7", L"Point2"},
                              {L"BM1", CPI::ID_TEMPLATE_NUMERIC, L"BM", L"BM2"},
                              {L"A01", CPI::ID_TEMPLATE_ALPHANUMERIC, L"BM8", L"A02"}}) {
        useTemplate(
            CMN::CommonSystemAccessorC::getCommonConfigurator()->getIdGeneratorCollection()->CreateNew(
                test.first, test.type, 1, CPI::ID_TEMPLATE_RUNNING, 0));
        addPoint(test.first);
        addPoint(test.typed);
        IdGeneratorC ids(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
        ids.GenerateFirstPointId();
        EXPECT_EQ(model.GetPointId(), test.next);
    }
}

// Control points come with numbers given elsewhere. A survey must not go on behind them, even if
// they fit the template as 35-017 does for 35-101.
TEST_F(IdGeneratorTest, SurveyDoesNotGoOnWithTheNumbersOfTheOffice)
{
    for (const auto& [first, official] : {std::pair(L"1001", L"4501233"), {L"35-101", L"35-017"}}) {
        useTemplate(
            CMN::CommonSystemAccessorC::getCommonConfigurator()->getIdGeneratorCollection()->CreateNew(
                first, CPI::ID_TEMPLATE_NUMERIC, 1, CPI::ID_TEMPLATE_RUNNING, 0));
        addPoint(official, grid(10, 20), PositionC::CLASS_CONTROL);
        IdGeneratorC survey(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
        survey.GenerateFirstPointId();
        EXPECT_EQ(model.GetPointId(), first);
    }
    // With the job as third argument the generator does count control points, so 35-017 leads to
    // 35-018.
    IdGeneratorC data(CPI::ID_TEMPLATE_SURVEY_POINTS, &model, job);
    data.GenerateFirstPointId();
    EXPECT_EQ(model.GetPointId(), L"35-018") << "the next one on the sheet";
}

// Covers the choice between a new point and one that is measured again. Going through a row once
// more, the next id of the row is proposed even if it is in use. Whether it is kept is decided
// before the store, by place, code and what the user typed.
TEST_F(IdGeneratorTest, GapIsNotFilledAfterAPointWasMeasuredAgain)
{
    const auto first = addPoint(L"Point0001");
    addPoint(L"Point0003");
    write([&] {
        auto* again = ODM::DbTechnicalPointC::CreateTechnicalPoint(job, *first);
        again->SetAbstractPoint(first->GetAbstractPoint());
    });
    IdGeneratorC ids(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
    ids.GenerateFirstPointId();
    EXPECT_EQ(model.GetPointId(), L"Point0004");

    // Typing an id that is in use begins such a row: the next one is Point0002 and not Point0004.
    model.SetPointId(L"Point0001");
    EXPECT_TRUE(ids.GenerateNextPointIdAfterStore());
    EXPECT_EQ(model.GetPointId(), L"Point0002") << "a row may be measured again";
    // Point0002 was free until now, so storing it was not a repeated measurement. The row ends,
    // and the next id has to be one that is free behind Point0003.
    const auto second = addPoint(L"Point0002");
    EXPECT_TRUE(ids.GenerateNextPointIdAfterStore());
    EXPECT_EQ(model.GetPointId(), L"Point0004") << "a new point leads to a new one";

    // Point0002 is kept if the new place is near enough. Without a code 0.9 m is near and 1.1 m is
    // not, unless the user typed the id. With a code 0.3 m is too far and 0.1 m is not, but a
    // control point is allowed the 0.3 m. A height difference of 2 m does not matter. For a
    // control point with a measurement 2 m away, being near one of the two is enough: 20.1 and
    // 22.1 fit, 23.1 does not.
    const struct {
        double east, above;
        const wchar_t* code;
        bool isTyped;
        const wchar_t* next;
        PositionC::CoordinateClassEnumT known = PositionC::CLASS_MEASURED;
        double measured = 20;
    } cases[] = {{20.9, 0, L"", false, L"Point0002"},
                 {21.1, 0, L"", false, L"Point0004"},
                 {21.1, 0, L"", true, L"Point0002"},
                 {20, 2, L"", false, L"Point0002"},
                 {20.3, 0, L"GULLY", false, L"Point0004"},
                 {20.1, 2, L"GULLY", false, L"Point0002"},
                 {20.3, 0, L"GULLY", false, L"Point0002", PositionC::CLASS_CONTROL},
                 // Its list is two metres off, or the measurement is.
                 {22.1, 0, L"", false, L"Point0002", PositionC::CLASS_CONTROL, 22},
                 {20.1, 0, L"", false, L"Point0002", PositionC::CLASS_CONTROL, 22},
                 {23.1, 0, L"", false, L"Point0004", PositionC::CLASS_CONTROL, 22}};
    // A mean that takes nearly everything does not make two trees one.
    write([&] { job->GetJobObject()->SetAvgLimitPos(10); });
    // The second measurement of Point0002. The cases move it, while the first one stays in its
    // place and changes its class.
    ODM::DbTechnicalPointRefC again;
    write([&] {
        again = ODM::DbTechnicalPointC::CreateTechnicalPoint(job, *second);
        again->SetAbstractPoint(second->GetAbstractPoint());
    });
    for (const auto& test : cases) {
        SCOPED_TRACE(test.east);
        write([&] {
            second->SetCoordinateClass(test.known);
            again->SetPosition(grid(10, test.measured));
            again->SetCoordinateClass(PositionC::CLASS_MEASURED);
        });
        // Begins the row anew, so that Point0002 is the proposal in each case, whatever the case
        // before has led to.
        model.SetPointId(L"Point0001");
        EXPECT_TRUE(ids.GenerateNextPointIdAfterStore());
        ids.UpdateModel();
        // The same id as shown, but now entered by the user, who thereby decides against the
        // distance.
        if (test.isTyped)
            model.SetPointId(test.next);
        model.SetStandardCodeValue(test.code);
        const PositionC ground = grid(10, test.east);
        // Takes the ground height at the new place and adds the difference of the case, since
        // grid() is given two ordinates only.
        model.SetPosition({ground.GetCRS(), {10, test.east, ground.GetOrd3() + test.above}});
        EXPECT_TRUE(ids.GenerateNextPointIdBeforeStore(nullptr));
        EXPECT_EQ(model.GetPointId(), test.next) << "place and code decide";
    }
    model.SetStandardCodeValue({});
    model.SetPointId(L"Point0001");
    EXPECT_TRUE(ids.GenerateNextPointIdAfterStore());
    // At 30 the proposal gives way to Point0004. At 20 the place would fit Point0002 again, but by
    // then the page shows Point0004, and the point must be stored under what the user has seen.
    for (const int east : {30, 20}) {
        model.SetPosition(grid(10, east));
        EXPECT_TRUE(ids.GenerateNextPointIdBeforeStore(nullptr));
        EXPECT_EQ(model.GetPointId(), L"Point0004") << "no point joins another than the page has shown";
    }
}

// If the repeated measurement turns out to be a slip, the row it began has to end. The user then
// gets a free id instead of Point0002, which is in use.
TEST_F(IdGeneratorTest, WhoHasNotMeasuredAPointAgainAfterAllGoesOnWithNewOnes)
{
    const auto first = addPoint(L"Point0001");
    addPoint(L"Point0002");
    IdGeneratorC ids(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
    ids.GenerateFirstPointId();
    // The order matters: the deletion leaves the job as it was, while the second round leaves
    // Point0003 behind. That is why the free id is Point0003 first and then Point0004.
    for (const bool isDeleted : {true, false}) {
        ODM::DbTechnicalPointRefC slip;
        write([&] {
            slip = ODM::DbTechnicalPointC::CreateTechnicalPoint(job, *first);
            slip->SetAbstractPoint(first->GetAbstractPoint());
        });
        model.SetPointId(L"Point0001");
        EXPECT_TRUE(ids.GenerateNextPointIdAfterStore());
        EXPECT_EQ(model.GetPointId(), L"Point0002");
        if (isDeleted) {
            // No generator is called here. The deletion alone has to change the id that the model
            // shows.
            DBCommonFunctionsC::DeleteTechPoint(job, slip, false);
        } else {
            // Moves the slip to an id of its own. The job is written first, because FollowPoint()
            // makes the generator look for a free id, and Point0003 must count as used by then.
            write([&] { slip->SetAbstractPoint(NamedPoint(job, L"Point0003")); });
            IdGeneratorC::FollowPoint(job, L"Point0003", L"Point0003");
        }
        EXPECT_EQ(model.GetPointId(), isDeleted ? L"Point0003" : L"Point0004");
    }
}

// When a point is renamed, an id that the user typed for it changes along. A proposed id stays, as
// it is meant for the next new point.
TEST_F(IdGeneratorTest, OnlyAnIdThatTheUserEnteredFollowsItsPoint)
{
    const auto first = addPoint(L"Point0001");
    write([&] {
        auto* again = ODM::DbTechnicalPointC::CreateTechnicalPoint(job, *first);
        again->SetAbstractPoint(first->GetAbstractPoint());
    });
    const auto second = addPoint(L"Point0002");
    IdGeneratorC ids(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
    model.SetPointId(L"Point0001");
    EXPECT_TRUE(ids.GenerateNextPointIdAfterStore());
    EXPECT_EQ(model.GetPointId(), L"Point0002");
    // Renames in two steps, as a page would: first the point in the job, then the ids that are
    // shown.
    const auto rename = [&](const wchar_t* from, const wchar_t* to) {
        write([&] { second->SetAbstractPoint(NamedPoint(job, to)); });
        IdGeneratorC::FollowPoint(job, from, to);
    };
    rename(L"Point0002", L"Gate");
    EXPECT_EQ(model.GetPointId(), L"Point0002") << "a new point is no gate";
    model.SetPointId(L"Gate");
    rename(L"Gate", L"Door");
    EXPECT_EQ(model.GetPointId(), L"Door");
}

// Auto points are new points without exception, so they fill gaps and pass each id in use: with 1
// and 3 taken the next is 2, and after that 4.
TEST_F(IdGeneratorTest, AutoPointsPassIdsInUse)
{
    addPoint(L"Auto0001");
    addPoint(L"Auto0003");
    IdGeneratorC ids(CPI::ID_TEMPLATE_AUTO_POINTS, &model);
    ids.GenerateFirstPointId();
    EXPECT_EQ(model.GetPointId(), L"Auto0002");
    addPoint(L"Auto0002");
    EXPECT_TRUE(ids.GenerateNextPointIdAfterStore());
    EXPECT_EQ(model.GetPointId(), L"Auto0004");

    // In a survey an entered id that is in use means a repeated measurement. For auto points it
    // does not, and the id is passed.
    model.SetPointId(L"Auto0001");
    EXPECT_TRUE(ids.GenerateNextPointIdBeforeStore(nullptr));
    EXPECT_EQ(model.GetPointId(), L"Auto0004") << "also one that stands on their page";
}

// Ids may be used while the model is in the individual mode. Coming back, the generator has to
// look again instead of showing its old proposal Point0001.
TEST_F(IdGeneratorTest, WhoComesBackToTheTemplateGetsAFreeId)
{
    IdGeneratorC ids(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
    ids.GenerateFirstPointId();
    // Auto points of the same template go on meanwhile.
    ids.TogglePointIdMode();
    addPoint(L"Point0001");
    addPoint(L"Point0002");
    ids.TogglePointIdMode();
    EXPECT_EQ(model.GetPointId(), L"Point0003");

    // A store in the individual mode leads back to the running ids, where Point0003 is used by
    // now. The next change to the individual mode begins with the running id, not with T7 or a T8
    // behind it.
    ids.TogglePointIdMode();
    model.SetPointId(L"T7");
    addPoint(L"T7");
    addPoint(L"Point0003");
    EXPECT_TRUE(ids.GenerateNextPointIdAfterStore());
    EXPECT_EQ(model.GetPointId(), L"Point0004");
    ids.TogglePointIdMode();
    EXPECT_EQ(model.GetPointId(), L"Point0004") << "T7 lies elsewhere";
}

// The user typed an id that was free, and another point took it before the store. Keeping it would
// join two different points, so the id of the template comes back.
TEST_F(IdGeneratorTest, NewIdOfTheUsersOwnIsGivenUpWhenAnotherPointGotIt)
{
    IdGeneratorC ids(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
    ids.GenerateFirstPointId();
    // Runs once with the running ids and once in the individual mode, with a new id each time
    // because the first one is in use afterwards.
    for (const bool isIndividual : {false, true}) {
        const StringC typed = isIndividual ? L"P4" : L"P3";
        if (isIndividual)
            ids.TogglePointIdMode();
        model.SetPointId(typed);
        EXPECT_FALSE(ids.GiveUpLostId());
        addPoint(typed);
        EXPECT_TRUE(ids.GiveUpLostId());
        EXPECT_EQ(model.GetPointId(), L"Point0001");
        // Typed again while it is in use, the id counts as a wanted repetition and is not given
        // up.
        model.SetPointId(typed);
        EXPECT_FALSE(ids.GiveUpLostId()) << "now the user knows what lies there";
        // Leaves the typed id, so that the next round begins from the template as the first one
        // did.
        model.SetPointId(L"Point0001");
    }
}

// A change of the template while an id is entered must wait until that id is stored. This holds
// for a new id, for one in use and for the individual mode.
TEST_F(IdGeneratorTest, EnteredIdStaysWhenTheTemplatesAreSet)
{
    addPoint(L"BM7");
    CDT::IDG::IdGeneratorC entry;
    std::int32_t first = 0;
    // Fetches the handle of the template that is set now, so each round can begin with it again.
    CMN::CommonSystemAccessorC::getCommonConfigurator()->getIdGeneratorCollection()->GetCurrent(
        CPI::ID_TEMPLATE_SURVEY_POINTS, entry, &first);
    for (const auto& [id, isIndividual] : {std::pair(L"KK7", false), {L"BM7", false}, {L"BM7", true}}) {
        useTemplate(first);
        IdGeneratorC ids(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
        ids.GenerateFirstPointId();
        if (isIndividual)
            ids.TogglePointIdMode();
        model.SetPointId(id);
        useTemplate(CCF::IDG::HANDLE_TIME_AND_DATE);
        EXPECT_EQ(model.GetPointId(), id);
        EXPECT_TRUE(ids.GenerateNextPointIdAfterStore());
        EXPECT_TRUE(model.IsPointIdTimeAndDateView()) << "the next one follows the template";
        // Otherwise the id typed in this round would still stand in the model when the next one
        // begins.
        model.SetPointId({});
    }
}

// With an increment of 0 there is no next id. By hand this is allowed and means the same point
// again, but auto points need a new id each time and have to stop.
TEST_F(IdGeneratorTest, WithoutAnIncrementOnlyAutoPointsEnd)
{
    auto* const templates = CMN::CommonSystemAccessorC::getCommonConfigurator()->getIdGeneratorCollection();
    const auto handle = templates->CreateNew(L"A1", CPI::ID_TEMPLATE_NUMERIC, 0, CPI::ID_TEMPLATE_RUNNING, 0);
    CDT::IDG::IdGeneratorC entry;
    templates->GetAt(handle, entry);
    // useTemplate() serves the survey points. For the auto points the same template is entered in
    // the configuration by its unique id.
    CCF::UniqueIdT id;
    entry.GetUniqueGeneratorId(id);
    CCF::IdGeneratorConfigC item;
    item.get();
    item.SetUniqueIdAutoPoint(id);
    item.activate(true);
    useTemplate(handle);
    IdGeneratorC byHand(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
    byHand.GenerateFirstPointId();
    // A model of its own, so the two generators do not overwrite each other's id.
    PointIdModelC logged;
    IdGeneratorC automatic(CPI::ID_TEMPLATE_AUTO_POINTS, &logged);
    automatic.GenerateFirstPointId();
    EXPECT_EQ(logged.GetPointId(), L"A1");
    addPoint(L"A1");
    EXPECT_TRUE(byHand.GenerateNextPointIdAfterStore());
    EXPECT_EQ(model.GetPointId(), L"A1");
    // Closes the message that the auto points cannot go on.
    answer(1);
    EXPECT_FALSE(automatic.GenerateNextPointIdAfterStore());
}

// The proposal Point0001 is made before the row is written, so a single step has to pass 250 ids
// in use. A limit on the number of tries would show here.
TEST_F(IdGeneratorTest, LongRowsArePassedAtOnce)
{
    IdGeneratorC ids(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
    ids.GenerateFirstPointId();
    constexpr int LAST = 250;
    for (int i = 1; i <= LAST; ++i)
        addPoint(StringC().Format("Point%04d", i));
    EXPECT_TRUE(ids.GenerateNextPointIdAfterStore());
    EXPECT_EQ(model.GetPointId(), L"Point0251");
}

// A proposed id that was used meanwhile is replaced just before the store. The same id entered by
// the user is kept, although it is in use as well.
TEST_F(IdGeneratorTest, ProposedIdGivesWayWhenItWasUsedMeanwhile)
{
    IdGeneratorC ids(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
    ids.GenerateFirstPointId();
    addPoint(L"Point0001");
    EXPECT_TRUE(ids.GenerateNextPointIdBeforeStore(nullptr));
    EXPECT_EQ(model.GetPointId(), L"Point0002");

    model.SetPointId(L"Point0001");
    EXPECT_TRUE(ids.GenerateNextPointIdBeforeStore(nullptr));
    EXPECT_EQ(model.GetPointId(), L"Point0001") << "the user measures it again";
}

// A program may send the ids to another model or fetch them directly, and the model given at the
// start must stay untouched.
TEST_F(IdGeneratorTest, ProgramTakesIdsWithAnotherModelOrWithout)
{
    PointIdModelC other;
    IdGeneratorC ids(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
    ids.SetPointIdModel(&other);
    ids.GenerateFirstPointId();
    EXPECT_EQ(other.GetPointId(), L"Point0001");
    EXPECT_EQ(model.GetPointId(), L"");

    // Without a model GenerateFirstPointId() ends in a message. GetNextPtID() still works and
    // gives Point0002, and after Cancel() the current id is Point0001, so the step was taken back.
    ids.SetPointIdModel(nullptr);
    unsigned long message = 0;
    answer(1, &message);
    ids.GenerateFirstPointId();
    EXPECT_EQ(message, MSG_NO_NEXT_ID) << "there is nowhere to show it";
    StringC id;
    EXPECT_TRUE(ids.GetNextPtID(id));
    EXPECT_EQ(id, L"Point0002");
    ids.Cancel();
    EXPECT_TRUE(ids.GetCurrentPtID(id, nullptr));
    EXPECT_EQ(id, L"Point0001");
}

// While its observers are detached, the generator does not react to a new template. It catches up
// when they are attached again.
TEST_F(IdGeneratorTest, IdsThatNobodySeesFollowTheTemplateLater)
{
    IdGeneratorC ids(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
    ids.GenerateFirstPointId();
    ids.DetachObservers();
    useTemplate(CMN::CommonSystemAccessorC::getCommonConfigurator()->getIdGeneratorCollection()->CreateNew(
        L"A01", CPI::ID_TEMPLATE_ALPHANUMERIC, 1, CPI::ID_TEMPLATE_RUNNING, 0));
    EXPECT_EQ(model.GetPointId(), L"Point0001");
    ids.ReAttachObservers();
    EXPECT_EQ(model.GetPointId(), L"A01");
}

// A point that was measured but not stored is kept outside the model, so that it survives the
// program. The tests write it with one WaitingPointC and find it with another that is made for the
// same job and program.
class WaitingPointTest : public IdGeneratorTest {
protected:
    // What is kept is found again by job and program, so the tests use one number throughout.
    static constexpr unsigned long PROGRAM = 12600;

    // Keeps a point with this id, occupied at the current test time. The object that writes it is
    // gone at once, and what a test finds later does not come from it.
    void wait(const StringC& id)
    {
        survey->SetPointId(id);
        survey->SetOccupyTimeStamp(time);
        GPM::WaitingPointC(*survey, job, PROGRAM).Keep();
    }

    // Declared before survey, which is built on it: members are initialised in the order of their
    // declaration.
    const UTL::RefPtrC<SurveyModelC> values{new SurveyModelC};
    const UTL::RefPtrC<GPM::SurveyModelC> survey{new GPM::SurveyModelC(values.get())};
};

// Auto0001 is not in the job, yet it is taken: the waiting point will be stored under it.
TEST_F(WaitingPointTest, AutoPointsLeaveItItsId)
{
    IdGeneratorC ids(CPI::ID_TEMPLATE_AUTO_POINTS, &model);
    ids.GenerateFirstPointId();
    wait(L"Auto0001");
    EXPECT_TRUE(ids.GenerateNextPointIdBeforeStore(nullptr));
    EXPECT_EQ(model.GetPointId(), L"Auto0002");
}

// The survey passes the id of a waiting point as well. If a stored point gets the id in spite of
// this, the waiting one has lost it.
TEST_F(WaitingPointTest, ItsIdIsNotFree)
{
    addPoint(L"Point0001");
    wait(L"Point0002");
    IdGeneratorC ids(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
    ids.GenerateFirstPointId();
    EXPECT_EQ(model.GetPointId(), L"Point0003");
    EXPECT_FALSE(GPM::WaitingPointC(*survey, job, PROGRAM).HasLostId());

    // The user may type it all the same, or copy an older point. Then the one that waits takes the id shown.
    time -= 1000;
    addPoint(L"Point0002");
    GPM::WaitingPointC waiting(*survey, job, PROGRAM);
    ASSERT_TRUE(waiting.IsLeft() && waiting.HasLostId());
    // Show() brings back the waiting point, but not its lost id. The free id that the model shows
    // at that moment stays.
    survey->SetPointId(L"Point0003");
    waiting.Show();
    EXPECT_EQ(survey->GetPointId(), L"Point0003");
}

// The point was in the job before the other began to wait, so it is a repeated measurement and not
// a loss. By the time stamps alone the stored point would be the later of the two, as the clock
// was set back by 1 in between.
TEST_F(WaitingPointTest, PointMeasuredAgainKeepsItsId)
{
    addPoint(L"Point0001");
    time -= 1;
    wait(L"Point0001");
    EXPECT_FALSE(GPM::WaitingPointC(*survey, job, PROGRAM).HasLostId()) << "local time may have gone back";
}

// The power may fail after the store and before the kept copy is removed. A stored point of the
// same id with the same measurement data shows that nothing is left to store.
TEST_F(WaitingPointTest, IsNotStoredAgainWhenThePowerWentJustBehindTheStore)
{
    SDI::GPSMeasDataC data;
    data.SetTime({2400, 1000});
    survey->SetMeasData(data);
    wait(L"Point0001");
    EXPECT_TRUE(GPM::WaitingPointC(*survey, job, PROGRAM).IsLeft());
    const auto stored = addPoint(L"Point0001");
    write([&] { stored->SetGPSMeasData(data); });
    EXPECT_FALSE(GPM::WaitingPointC(*survey, job, PROGRAM).IsLeft());
}

// A waiting repetition belongs to a stored point and takes over its new name. Point0002 is not in
// the job, so a change of that name does not concern the one that waits.
TEST_F(WaitingPointTest, GoesWithItsPointToAnotherId)
{
    addPoint(L"Point0001");
    wait(L"Point0001");
    IdGeneratorC::FollowPoint(job, L"Point0001", L"Tower");
    EXPECT_EQ(GPM::WaitingPointC(*survey, job, PROGRAM).GetLeftId(), L"Tower");

    wait(L"Point0002");
    IdGeneratorC::FollowPoint(job, L"Point0002", L"Tower");
    EXPECT_EQ(GPM::WaitingPointC(*survey, job, PROGRAM).GetLeftId(), L"Point0002") << "it is a new point";
}

// Keep() is called once, before the values are entered. What is entered afterwards has to be kept
// without a second call.
TEST_F(WaitingPointTest, WhatIsEnteredLaterWaitsWithIt)
{
    survey->SetPointId(L"Point0001");
    GPM::WaitingPointC waiting(*survey, job, PROGRAM);
    waiting.Keep();
    survey->SetAtmosPressure(990);
    survey->OnWeatherChanged();
    survey->SetLineworkValue(LWF_BeginLine, true);
    // Lets the program run on after both entries, before a second model reads them.
    run(1);
    const UTL::RefPtrC<GPM::SurveyModelC> later(new GPM::SurveyModelC(values.get()));
    // Gives the new model a different value first, so that BeginLine can only come from the
    // waiting point.
    later->SetLineworkValue(LWF_None, false);
    // The control exists before Show(), as on an open page. The value is read after
    // LineworkModelUpdate(), so it must have reached the control too.
    const std::unique_ptr<GUI::ComboLineCtrlC> linework(
        ComboLineFactoryContainerC::Instance()->CreateComboLineCtrl(LINE_LINEWORK, later.get()));
    GPM::WaitingPointC(*later, job, PROGRAM).Show();
    EXPECT_EQ(later->GetAtmosPressure(), 990);
    later->LineworkModelUpdate();
    EXPECT_EQ(later->GetLineworkValue(), LWF_BeginLine) << "the page shows it";
}

// A default that the user merely saw must not come back as an entry, because it could then replace
// the value that a known point has.
TEST_F(WaitingPointTest, AValueThatNobodyHasEnteredIsNotEnteredLater)
{
    using ODM::DbVariantC;
    ODM::DbCodeDescriptorRefC hide;
    // A point code with one text attribute, whose default is "good".
    write([&] {
        hide = ODM::DbCodeDescriptorC::CreateCodeDescriptor(job);
        hide->SetCodeId(L"HIDE");
        hide->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_PointCode);
        auto* const state = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(job);
        state->SetCodeDescriptor(hide);
        state->SetAttrDescrName(L"State");
        state->SetValueType(DbVariantC::VT_WString);
        state->SetDefault(L"good");
        state->ModifyCodeAttrDescrStatus(ODM::DbCodeAttributeDescriptorC::CAS_Default, 0);
    });
    EnteredCodeC& entered = survey->GetEnteredCode();
    // Nothing typed, another value, and the default typed by hand. The last two count as entered,
    // although "good" looks the same as the default.
    for (const wchar_t* const typed : {L"", L"rotten", L"good"}) {
        entered.Select(hide);
        if (*typed)
            entered.SetValue({DbVariantC::VT_WString, StringC(typed)}, 0);
        wait(L"Point0001");
        // Empties the selection, so what is found afterwards was brought back by Show().
        entered.Select(ODM::DbCodeDescriptorRefC());
        GPM::WaitingPointC(*survey, job, PROGRAM).Show();
        EXPECT_EQ(entered.GetValues().front().GetWStringVal(), *typed ? typed : L"good");
        EXPECT_EQ(entered.GetEntered().size(), *typed ? 1u : 0u) << "a known point keeps its own";
    }
}

// The note was awaited when the point was kept, and since then the device was switched off. Show()
// must leave the state of now, or the page would wait for a note that does not come.
TEST_F(WaitingPointTest, AwaitsNothingFromADeviceSwitchedOffMeanwhile)
{
    survey->SetAnnotationControl(0, SurveyModelC::AC_Awaited);
    wait(L"Point0001");
    survey->SetAnnotationControl(0, 0);
    GPM::WaitingPointC(*survey, job, PROGRAM).Show();
    EXPECT_EQ(survey->GetAnnotationControl(0), 0U) << "the user types the note";
}

// A waiting point belongs to one job. Neither the same name in another memory nor the same name
// and place with another creation time may be taken for it.
TEST_F(WaitingPointTest, WaitsInItsOwnJob)
{
    wait(L"Point0001");
    ODM::DbConnectionC connection;
    connection.Connect(AppSystemInfoC::GetDatabasePath(AppSystemInfoC::MEM_Internal, ODM::DbJobC::JK_Job));
    // The copy has the same name and content as the job. What tells the two apart is where they
    // lie.
    std::filesystem::copy_file(UTL::HostPath(job->GetConnection()->GetAddress() + job->GetDBName() + ".xcf"),
                               UTL::HostPath(connection.GetAddress() + job->GetDBName() + ".xcf"));
    ODM::DbDatabaseC copy;
    copy.UseConnection(&connection);
    copy.Open(job->GetDBName(), ODM::DbDatabaseC::AS_Write);
    EXPECT_FALSE(GPM::WaitingPointC(*survey, &copy, PROGRAM).IsLeft()) << "the copy in the other memory";
    EXPECT_TRUE(GPM::WaitingPointC(*survey, job, PROGRAM).IsLeft());

    // Name and place stay the same here, and the creation time alone makes it another job.
    write([&] { job->GetJobObject()->SetCreationTime(time); });
    EXPECT_FALSE(GPM::WaitingPointC(*survey, job, PROGRAM).IsLeft()) << "a job of this name on another card";
}

// An id typed in the running mode sets where the row goes on, whereas one typed in the individual
// mode is an exception. Typed as proposed, Point0041 moves the row on to Point0042, and Church
// leaves it there.
TEST_F(IdGeneratorTest, TheIdAfterAStoreFollowsTheOneTyped)
{
    IdGeneratorC ids(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
    ids.GenerateFirstPointId();
    model.SetPointId(L"Point0040");
    EXPECT_TRUE(ids.GenerateNextPointIdAfterStore());
    EXPECT_EQ(model.GetPointId(), L"Point0041");

    // An individual id in between. Left as proposed it is the running one.
    for (const auto& [typed, next] : {std::pair(L"Point0041", L"Point0042"), {L"Church", L"Point0042"}}) {
        EXPECT_TRUE(ids.TogglePointIdMode());
        EXPECT_EQ(model.GetPointIdMode(), CPI::ID_TEMPLATE_INDIVIDUAL);
        model.SetPointId(typed);
        EXPECT_TRUE(ids.GenerateNextPointIdAfterStore());
        EXPECT_EQ(model.GetPointIdMode(), CPI::ID_TEMPLATE_RUNNING);
        EXPECT_EQ(model.GetPointId(), next);
    }

    // T7 is the latest point of the survey, so its row goes on with T8, also for a new generator.
    // T9 is a control point and does not move the row to T10.
    addPoint(L"Point0040");
    addPoint(L"T7");
    addPoint(L"T9", grid(10, 20), PositionC::CLASS_CONTROL);
    model.SetPointId(L"T7");
    EXPECT_TRUE(ids.GenerateNextPointIdAfterStore());
    IdGeneratorC later(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
    later.GenerateFirstPointId();
    EXPECT_EQ(model.GetPointId(), L"T8") << "also in the next survey";
    // Now a point of the template is the latest again, and a new generator returns to that row.
    addPoint(L"Point0041");
    IdGeneratorC back(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
    back.GenerateFirstPointId();
    EXPECT_EQ(model.GetPointId(), L"Point0042");
    // A new template ends the row at once, without a new generator.
    useTemplate(CMN::CommonSystemAccessorC::getCommonConfigurator()->getIdGeneratorCollection()->CreateNew(
        L"A01", CPI::ID_TEMPLATE_NUMERIC, 1, CPI::ID_TEMPLATE_RUNNING, 0));
    EXPECT_EQ(model.GetPointId(), L"A01");
}

// The template has 16 characters, so behind 99 there is no room for 100. The id must then stay
// empty, as starting again at 98 would lead to ids in use.
TEST_F(IdGeneratorTest, TemplateThatIsUsedUpDoesNotBeginAnew)
{
    useTemplate(CMN::CommonSystemAccessorC::getCommonConfigurator()->getIdGeneratorCollection()->CreateNew(
        L"ABCDEFGHIJKLMN98", CPI::ID_TEMPLATE_NUMERIC, 1, CPI::ID_TEMPLATE_RUNNING, 0));
    addPoint(L"ABCDEFGHIJKLMN98");
    IdGeneratorC ids(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
    ids.GenerateFirstPointId();
    EXPECT_EQ(model.GetPointId(), L"ABCDEFGHIJKLMN99");
    addPoint(L"ABCDEFGHIJKLMN99");
    answer(1);
    EXPECT_FALSE(ids.GenerateNextPointIdAfterStore());
    EXPECT_TRUE(model.GetPointId().IsEmpty());

    IdGeneratorC later(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
    later.GenerateFirstPointId();
    // Passing the empty id from the model to the generator and back must not bring an old one to
    // light.
    later.UpdateDataFromModel();
    later.UpdateModel();
    EXPECT_TRUE(model.GetPointId().IsEmpty());
}

// Lines go on at the first gap behind their beginning: 1, 2 and 3 lead to 4 although 8 exists,
// where survey points would take 9. A missing first id is not filled, so areas 2 and 3 lead to 4.
TEST_F(IdGeneratorTest, LinesTakeTheEndOfTheUnbrokenRun)
{
    for (const wchar_t* id : {L"Line0001", L"Line0002", L"Line0003", L"Line0008"})
        addLine(id);
    IdGeneratorC ids(CPI::ID_TEMPLATE_LINES, &model);
    ids.GenerateFirstPointId();
    EXPECT_EQ(model.GetPointId(), L"Line0004");

    addArea(L"Area0002");
    addArea(L"Area0003");
    IdGeneratorC areas(CPI::ID_TEMPLATE_AREAS, &model);
    areas.GenerateFirstPointId();
    EXPECT_EQ(model.GetPointId(), L"Area0004") << "the first one is gone";
}

// Two generators work on the same ids with different models. A proposal that was used on one page
// is replaced on the other, but an id that the user typed there stays.
TEST_F(IdGeneratorTest, OthersShowTheIdThatIsFreeNow)
{
    PointIdModelC other;
    IdGeneratorC survey(CPI::ID_TEMPLATE_SURVEY_POINTS, &other);
    survey.GenerateFirstPointId();
    // The check stands at the beginning of a round, after the new generator was made. It therefore
    // shows what the round before has left in the other model.
    for (const wchar_t* const shown : {L"Point0001", L"Point0002"}) {
        IdGeneratorC ids(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
        EXPECT_EQ(other.GetPointId(), shown) << "nobody has used it";
        ids.GenerateFirstPointId();
        addPoint(model.GetPointId());
        ids.GenerateNextPointIdAfterStore();
    }
    EXPECT_EQ(other.GetPointId(), L"Point0003");

    other.SetPointId(L"Tree7");
    IdGeneratorC(CPI::ID_TEMPLATE_SURVEY_POINTS, &model).GenerateFirstPointId();
    EXPECT_EQ(other.GetPointId(), L"Tree7") << "the user typed it";

    // The row that the user began goes on.
    addPoint(L"Tree7");
    EXPECT_TRUE(survey.GenerateNextPointIdAfterStore());
    EXPECT_EQ(other.GetPointId(), L"Tree8");
    {
        // A page opened over the survey stores Tree8. When the page is closed, the survey below
        // must show Tree9.
        const IdGeneratorC page(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
        addPoint(L"Tree8");
    }
    EXPECT_EQ(other.GetPointId(), L"Tree9");
}

// With this template there is no id before the measurement. It is made just before the store and
// cleared after it.
TEST_F(IdGeneratorTest, DateAndTimeAreThoseOfTheMeasurement)
{
    IdGeneratorC ids(CPI::ID_TEMPLATE_SURVEY_POINTS, &model);
    useTemplate(CCF::IDG::HANDLE_TIME_AND_DATE);
    EXPECT_TRUE(model.IsPointIdTimeAndDateView());
    EXPECT_TRUE(model.GetPointId().IsEmpty());
    // The first 13 characters of such an id, as in yymmdd-hhmmss. The width is fixed and the
    // largest unit comes first, so comparing the texts compares the times.
    const auto now = [] {
        BSS::TIM::YmdhmsC moment;
        moment.getCurrentTime();
        return StringC().Format(L"%02d%02d%02d-%02d%02d%02d", moment.getYear() % 100, moment.getMonth(),
                                moment.getDay(), moment.getHour(), moment.getMinute(), moment.getSecond());
    };
    const StringC before = now();
    EXPECT_TRUE(ids.GenerateNextPointIdBeforeStore(nullptr));
    EXPECT_EQ(model.GetPointId().GetLength(), 16);
    EXPECT_GE(model.GetPointId().Left(13), before);
    EXPECT_LE(model.GetPointId().Left(13), now());
    EXPECT_TRUE(ids.GenerateNextPointIdAfterStore());
    EXPECT_TRUE(model.GetPointId().IsEmpty()) << "a point that waits must not take it along";

    // The same moment twice would give the same id. The second time the last of the 16 characters
    // becomes 1, which keeps the ids apart.
    const SDI::GPSTimeC moment(2300, 5000);
    EXPECT_TRUE(ids.GenerateNextPointIdBeforeStore(&moment));
    const StringC first = model.GetPointId();
    addPoint(first);
    EXPECT_TRUE(ids.GenerateNextPointIdBeforeStore(&moment));
    EXPECT_EQ(model.GetPointId(), first.Left(15) + L"1") << "in the hour that comes twice";
}

// The id is made of the code and the text. Without a text a number follows the code, chosen as for
// lines: CURB0002 is there and CURB0004 too, so CURB0003 is next, and CURBLINE has no number. WALL
// has no lines yet and begins with 0001. ABCDEFGHIJ and KLMNOPQRST would make 20 characters, more
// than the 16 allowed, so the text stays whole and ~ stands for the code.
TEST_F(IdGeneratorTest, CodeAndStringMakeAnId)
{
    useTemplate(CCF::IDG::HANDLE_CODE_STRING);
    addLine(L"CURB0004");
    addLine(L"CURBLINE");
    addLine(L"CURB0002");
    IdGeneratorC ids(CPI::ID_TEMPLATE_LINES, &model);
    struct CaseT {
        const wchar_t* code;
        const wchar_t* text;
        const wchar_t* id;
    };
    for (const CaseT& test :
         {CaseT{L"CURB", L"12", L"CURB12"}, CaseT{L"WALL", L"", L"WALL0001"},
          CaseT{L"CURB", L"", L"CURB0003"}, CaseT{L"ABCDEFGHIJ", L"KLMNOPQRST", L"~KLMNOPQRST"}}) {
        // Has to come before GenerateFirstPointId(), which builds the id from this code and text.
        ids.SetCodeBase(test.code, test.text);
        ids.GenerateFirstPointId();
        EXPECT_EQ(model.GetPointId(), test.id);
    }
}

}  // namespace

}  // namespace FWK

/*
 * Presses keys on the point pages of a test job and checks which code and values each id has
 * afterwards and which message the screen shows. The fixture stores two points and two codes; a
 * test adds its own data inside write, opens a page with edit, or with a model and controller,
 * fills its lines and confirms with F1. Replies are registered with answer or AtModal before the
 * key that raises the question. The result is read back through codeOf, which asks the job and not
 * the page. Within a test, later steps often build on codes and settings that earlier ones left.
 */
#include "DataTest.h"

#include "Coding/FWK_CodeToStore.h"
#include "DataManagement/FWK_PointPages.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Points/FWK_AverageHelper.h"
#include "Settings/FWK_CodingSettings.h"

#include "ODM/UsedIds.h"

namespace FWK {

namespace {

using CodeC = ODM::DbCodeDescriptorC;

constexpr const wchar_t* KEPT = L"Lines and areas keep their points. EDIT there changes them.";

/** Points A and B, which may have the code OAK with a length, or ELM. */
class PointCodeTest : public DataTest {
protected:
    PointCodeTest()
    {
        write([this] {
            for (const wchar_t* id : {L"A", L"B"})
                addPoint(id, PointT::CLASS_CONTROL, grid(1, 2, 3));
            for (const wchar_t* id : {L"ELM", L"OAK"})
                codes[id] = addCode(id, CodeC::IUK_PointCode);
            // Only OAK gets an attribute, so a point with ELM reads back as plain "ELM", while one
            // with OAK has a place for a length even when none was typed.
            auto* length = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(&job);
            length->SetCodeDescriptor(codes[L"OAK"]);
            length->SetAttrDescrName(L"Length");
            length->SetValueType(ODM::DbVariantC::VT_Long);
        });
    }

    // Filled by the constructor alone. ASH, which some tests add to the job, is not entered here,
    // so codes[L"ASH"] would insert an empty reference instead of finding it.
    std::map<StringC, ODM::DbCodeDescriptorRefC> codes;

    /** "OAK 7" */
    StringC codeOf(const StringC& id) const
    {
        // Goes by the main point of the id, so with several measurements under one id this tells
        // what the id has, not what a particular measurement brought.
        const auto code = CodeOf(DBCommonFunctionsC::GetMain(id, &job));
        if (!code.Ptr())
            return L"none";
        StringC text = code->GetDescriptor()->GetCodeId();
        // A value without text still adds its space: OAK with no length gives "OAK ", and with the
        // values 7 and 8 "OAK 7 8". Tests that do not care about the values compare Left(3).
        for (const auto& value : StoredValues(*code))
            text += L" " + AttributeText(value);
        return text;
    }

    /** The line L, which may end at another point. Needs a transaction. */
    void addLineFromA(unsigned long end = 0)
    {
        // With end left at 0 the second corner names no point, and A is the only point of the job
        // in the line.
        const GMP::RefCountPtrC<GMP::LineC> side(new GMP::LineC);
        const unsigned long point = DBCommonFunctionsC::GetMain(L"A", &job).GetUniqueId();
        side->SetFromPoint(GMP::Point3DC(GMP::VertexC(1, 2, 3, point)));
        side->SetToPoint(GMP::Point3DC(GMP::VertexC(4, 5, 6, end)));
        const GMP::RefCountPtrC<GMP::Polyline2DC> shape(new GMP::Polyline2DC);
        shape->AddSegment(side);
        addLine(L"L")->SetGeometry(shape.get());
    }

    /** Opens the page that begins with this line. */
    void edit(const StringC& id, const StringC& firstLine)
    {
        openData();
        driver.Type(id);
        driver.F(3);
        turnTo(firstLine);
    }
    void turnTo(const StringC& firstLine)
    {
        // The label is checked before the key, so nothing is pressed if the page is already right.
        // After five turns the loop gives up without a failure of its own; the lines entered next
        // then meet another page.
        for (int page = 0; driver.Screen().lines[0].label != firstLine && page < 5; ++page)
            driver.F(6);
    }
};

// Two measurements get the same id by mistake, and one is then renamed or deleted. The last row is
// the special one: the measurement that brought ELM is deleted, yet the id keeps ELM although the
// other came without a code.
TEST_F(PointCodeTest, AfterASlipInTheIdEachPointHasTheCodeItCameWith)
{
    enum WayT { RENAME_SECOND, DELETE_SECOND, DELETE_FIRST };
    struct CaseT {
        const wchar_t *first, *second;
        WayT way;
        // The deleting rows leave renamed empty, since they have no corrected id to look at.
        const wchar_t *left, *renamed;
    };
    constexpr int NO = 6;
    write([&] { job.GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_None); });
    const CaseT cases[] = {{L"none", L"ELM", RENAME_SECOND, L"none", L"ELM"},
                           {L"ELM", L"none", RENAME_SECOND, L"ELM", L"none"},
                           {L"none", L"ELM", DELETE_SECOND, L"none", L""},
                           {L"none", L"ELM", DELETE_FIRST, L"ELM", L""},
                           {L"ELM", L"none", DELETE_FIRST, L"ELM", L""}};
    for (const CaseT& one : cases) {
        // The index comes from the address within the array, so the loop must take each case by
        // reference; a copy would make the subtraction meaningless.
        SCOPED_TRACE(&one - cases);
        // Each case has ids of its own, M0 and XM0, then M1 and XM1, so that no code is left over
        // from the case before.
        const StringC id = StringC().Format("M%d", int(&one - cases)), corrected = L"X" + id;
        ODM::DbTechnicalPointRefC measured[2];
        for (int i = 0; i < 2; ++i) {
            write([&] {
                measured[i] = addPoint(id, PointT::CLASS_MEASURED, grid(10 + 40 * i, 0));
                // Must be read after the point has its id and before StoreCode: later it would be
                // true because of the code that this very measurement brings.
                const bool hadCode = !CodeOf(measured[i]).IsNull();
                const bool hasCode = StringC(i ? one.second : one.first) != L"none";
                if (hasCode)
                    StoreCode({codes[L"ELM"], {}, CodeToStoreT::CF_Replace}, measured[i], 0);
                // Called for measurements without a code too, since the pair true and false is
                // what records that the id had a code which this one did not bring.
                NoteWhoseCode(measured[i], &job, hadCode, hasCode);
            });
        }
        if (one.way == RENAME_SECOND) {
            edit(id, L"Point id");
            enter(L"Point id", corrected);
            answer(NO);
            driver.F(1);
            driver.Esc();
            EXPECT_EQ(codeOf(corrected), one.renamed);
        } else {
            // The comparison serves as index: true is 1, the second measurement, and false is 0,
            // the first.
            DBCommonFunctionsC::DeleteTechPoint(&job, measured[one.way == DELETE_SECOND], false);
        }
        EXPECT_EQ(codeOf(id), one.left);
    }
}

// Covers a correction to a fresh id, S2, and one to the id of a control point, A. Both times the
// measurement had put ELM in place of what its id had, and the page must say that the old id keeps
// it.
TEST_F(PointCodeTest, WhoCorrectsAnIdReadsWhoseValuesTheMeasurementHasReplaced)
{
    constexpr int NO = 6;
    constexpr int YES = 4;
    write([&] { job.GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_None); });
    for (const bool isInLog : {false, true}) {
        const StringC id = isInLog ? L"R201" : L"S1";
        write([&] {
            addPoint(id, isInLog ? PointT::CLASS_CONTROL : PointT::CLASS_MEASURED, grid(10, 0));
            const auto wrong = addPoint(id, PointT::CLASS_MEASURED, grid(50, 0));
            wrong->SetTimeStamp(20);
            StoreCode({codes[L"ELM"], {}, CodeToStoreT::CF_Replace}, wrong, 0);
            // Follows StoreCode on the same measurement, in one transaction, so that the job knows
            // whose code stands under the id when the id is corrected.
            NoteReplacedCode(wrong);
        });
        openData();
        driver.Type(id);
        // R201 is a control point with a measurement under the same id. The extra key comes before
        // F3 so that the page opens for the measurement.
        if (isInLog)
            driver.F(4, true);
        driver.F(3);
        enter(L"Point id", isInLog ? L"A" : L"S2");
        answer(isInLog ? YES : NO);
        driver.F(1);
        EXPECT_EQ(driver.Screen().pageMessage, id + L" still has the code and values of that measurement.");
        // A is at grid(1, 2, 3) and the measurement at grid(50, 0). They differ by 49 and 2, which
        // makes about 49.04 m, shown as 49.
        EXPECT_EQ(driver.Screen().message, isInLog ? L"The control point A hides the measured one, 49 m away."
                                                   : L"New id: S2 in place of S1.");
    }
}

// One long session whose parts depend on their order: A gets its length before D is made after it,
// the line L appears only halfway, and ELM may form lines only at the end. Moving a part changes
// the messages that the others expect.
TEST_F(PointCodeTest, APointHasTheCodeThatItsPageShowed)
{
    edit(L"A", L"Point code");
    chooseHere(L"OAK");
    enter(L"Length", L"7");
    driver.F(1);
    EXPECT_EQ(codeOf(L"A"), L"OAK 7");

    edit(L"A", L"Point code");
    enter(L"Length", L"12");
    driver.F(1);
    EXPECT_EQ(codeOf(L"A"), L"OAK 12") << "nothing was asked";
    EXPECT_EQ(driver.Screen().message, L"");

    // OAK was the last code chosen, on the page of A. Renaming B to C must not hand it on, so C
    // stays without a code.
    edit(L"B", L"Point id");
    enter(L"Point id", L"C");
    driver.F(1);
    EXPECT_EQ(codeOf(L"C"), L"none") << "the code of the point before is nobody's choice";

    edit(L"A", L"Point id");
    enter(L"Easting", L"5");
    driver.F(1);
    driver.F(2);
    enter(L"Point id", L"D");
    enter(L"Easting", L"8");
    enter(L"Northing", L"9");
    driver.F(1);
    // The new point takes over the code of A but not its length 12, which leaves the space with
    // nothing behind it.
    EXPECT_EQ(codeOf(L"D"), L"OAK ");
    EXPECT_EQ(driver.Screen().message, L"D has the code OAK. EDIT changes it.");

    // Until here A was in no line, so changing its length gave no message. From now on A is a
    // corner of L, and OAK is a code for lines.
    write([this] {
        addLineFromA();
        codes[L"OAK"]->SetStringableFlag(CodeC::SF_Lines);
    });
    ConfigCodingModelC coding = CodingSettings();
    coding.SetLinework(CL_On);
    // With 0 the changed length says nothing about lines and the message stays empty. With 1 the
    // length counts as the name of a line, so the same kind of edit brings KEPT.
    for (const unsigned short string : {0, 1}) {
        coding.SetStringAttrib(string);
        ASSERT_TRUE(coding.SaveData());
        // Lets the message of the step before disappear. Without the wait, an old text could be
        // taken for the answer to the next F1.
        driver.Wait(5000);
        edit(L"A", L"Point code");
        enter(L"Length", string ? L"1" : L"2");
        driver.F(1);
        EXPECT_EQ(driver.Screen().message, string ? KEPT : L"") << "the value names another line";
    }
    edit(L"A", L"Point code");
    driver.Enter();
    // Two rows above OAK in the list is the entry for no code, as the check after F1 shows.
    // Another code added to the list could change this distance.
    for (int row = 0; row < 2; ++row)
        driver.Key(GUI::KEYCODE_UP);
    driver.Enter();
    driver.F(1);
    EXPECT_EQ(codeOf(L"A"), L"none");
    EXPECT_EQ(driver.Screen().message, L"L keeps the point, but loses its Length.");

    driver.Wait(5000);
    // ELM comes first and must leave the message empty, which the check at the top of the second
    // pass confirms. OAK is flagged for lines, so it ends with KEPT although C is in none.
    for (const wchar_t* const code : {L"ELM", L"OAK"}) {
        EXPECT_EQ(driver.Screen().message, L"");
        edit(L"C", L"Point code");
        driver.Type(code);
        driver.F(1);
        driver.F(1);
        EXPECT_EQ(codeOf(L"C").Left(3), code);
    }
    EXPECT_EQ(driver.Screen().message, KEPT) << "no line takes it in";

    // Has to wait until the pass with ELM above is over, because a flagged ELM would bring a
    // message there.
    write([this] { codes[L"ELM"]->SetStringableFlag(CodeC::SF_Lines); });
    edit(L"A", L"Point code");
    chooseHere(L"OAK");
    // A lost its code above, so it first gets OAK with a length again; only then can the change to
    // ELM show what becomes of a line whose point had values.
    enter(L"Length", L"7");
    driver.F(1);
    driver.Wait(5000);
    edit(L"A", L"Point code");
    chooseHere(L"ELM");
    driver.F(1);
    EXPECT_EQ(driver.Screen().message, L"L is now ELM. " + StringC(KEPT)) << "with its values";
}

// The second measurement replaced OAK with ELM under the wrong id. When the first one is moved, it
// arrives with ELM, what the id has now, and not with the OAK that it once brought.
TEST_F(PointCodeTest, TheFirstOfTwoThingsUnderOneIdTakesTheValuesOfTheSecondAlong)
{
    constexpr int YES = 4;
    for (const auto& [wrong, id, told] :
         {std::tuple(L"H30", L"H31", L"New id: H31 in place of H30. Check code and values of both."),
          {L"H40", L"A", L"The control point A hides the measured one, 9 m away."}}) {
        // The init-capture is needed because a structured binding cannot be captured directly in
        // C++17.
        write([&, wrong = wrong] {
            for (const auto& [code, east] : {std::pair(L"OAK", 0.0), {L"ELM", 0.02}}) {
                const auto point = addPoint(wrong, PointT::CLASS_MEASURED, grid(10, east));
                point->SetTimeStamp(20 + east);
                StoreCode({codes[code], {}, CodeToStoreT::CF_Replace}, point, 0);
                // True for the second measurement alone, which is 2 cm from the first and 0.02
                // later: this is the one whose code replaced another.
                if (east > 0)
                    NoteReplacedCode(point);
            }
            // Runs after both measurements are stored, so that the page opened by the id has the
            // list from which one of them is picked.
            AverageHelperC::UpdateAverageOf(wrong, &job);
        });
        edit(wrong, L"Point id");
        for (int page = 0; !driver.Screen().list && page < 5; ++page)
            driver.F(6);
        // The list opens on the later measurement, so one row up is the first, whose id is
        // corrected here.
        driver.Key(GUI::KEYCODE_UP);
        driver.F(3);
        enter(L"Point id", id);
        if (StringC(id) == L"A")
            answer(YES);
        driver.F(1);
        EXPECT_EQ(codeOf(id), L"ELM");
        // For H40 the measurement is at 10 and 0 and A at 1 and 2. The differences 9 and 2 make
        // about 9.2 m, shown as 9.
        EXPECT_EQ(driver.Screen().message, told);
        driver.Wait(5000);
    }
}

// A length typed under the wrong id may belong to either point. Both therefore end with it, and
// the message asks for a check; in the last row nothing was typed, so that sentence is missing.
TEST_F(PointCodeTest, WhoPutsTwoIdsRightIsToldToCheckTheValuesTypedUnderTheWrongOne)
{
    constexpr int YES = 4;
    struct CaseT {
        const wchar_t *wrong, *right, *typed, *told;
        // Whether the right id already exists as an estimated point. If so, it is at 50, exactly
        // where the measurement is.
        bool isListed;
    };
    constexpr CaseT CASES[] = {
        {L"T11", L"T12", L"7", L"New id: T12 in place of T11. Check code and values of both.", true},
        {L"T21", L"T22", L"7", L"New id: T22 in place of T21. Check code and values of both.", false},
        {L"T31", L"T32", L"", L"New id: T32 in place of T31.", true}};
    for (const auto& [wrong, right, typed, told, isListed] : CASES) {
        write([&, wrong = wrong, right = right, isListed = isListed] {
            const auto list = [this](const wchar_t* id, double north) {
                StoreCode({codes[L"OAK"], {}, CodeToStoreT::CF_Replace},
                          addPoint(id, PointT::CLASS_ESTIMATED, grid(north, 0)), 0);
            };
            list(wrong, 10);
            if (isListed)
                list(right, 50);
            addPoint(wrong, PointT::CLASS_MEASURED, grid(50, 0));
        });
        // Looks at the first character, so an empty text skips the page. The measurement then
        // keeps OAK just as it was listed.
        if (*typed) {
            edit(wrong, L"Point code");
            enter(L"Length", typed);
            driver.F(1);
        }
        edit(wrong, L"Point id");
        enter(L"Point id", right);
        // Only an id that is already there raises the question, so no reply is registered for T22.
        if (isListed)
            answer(YES);
        driver.F(1);
        EXPECT_EQ(driver.Screen().message, told);
        // The wrong id is checked as well, because its estimated point remains after the
        // measurement has gone: both read "OAK 7", or "OAK " where nothing was typed.
        for (const wchar_t* const id : {wrong, right})
            EXPECT_EQ(codeOf(id), StringC(L"OAK ") + typed);
        driver.Wait(5000);
    }
}

// The same correction has two outcomes. T2 has its own length 40 and must keep it, while the id
// New has nothing and gets the 30 that the page of the measurement showed.
TEST_F(PointCodeTest, AMeasurementWithoutCodeBringsNoValuesToTheListedPointThatItIs)
{
    constexpr int YES = 4;
    write([&] {
        for (const auto& [id, north, length] : {std::tuple(L"T1", 10.0, 30L), {L"T2", 50.0, 40L}})
            StoreCode({codes[L"OAK"],
                       {ODM::DbVariantC(ODM::DbVariantC::VT_Long, length)},
                       CodeToStoreT::CF_Replace},
                      addPoint(id, PointT::CLASS_ESTIMATED, grid(north, 0)), 0);
        // True and false say that T1 had a code already and that this measurement brought none. It
        // lies at 50, the place of T2.
        NoteWhoseCode(addPoint(L"T1", PointT::CLASS_MEASURED, grid(50, 0)), &job, true, false);
    });
    edit(L"T1", L"Point id");
    enter(L"Point id", L"T2");
    answer(YES);
    driver.F(1);
    EXPECT_EQ(driver.Screen().message, L"New id: T2 in place of T1.");
    EXPECT_EQ(codeOf(L"T1") + L", " + codeOf(L"T2"), L"OAK 30, OAK 40");

    // This one is at 90, away from both listed points, and so can only become a new point.
    write([&] { NoteWhoseCode(addPoint(L"T1", PointT::CLASS_MEASURED, grid(90, 0)), &job, true, false); });
    edit(L"T1", L"Point id");
    enter(L"Point id", L"New");
    driver.F(1);
    EXPECT_EQ(codeOf(L"T1") + L", " + codeOf(L"New"), L"OAK 30, OAK 30") << "as its page showed";
}

/** The page of the mean closes at once. */
TEST_F(PointCodeTest, WhoGivesAMeasurementItsRightIdReadsWhereItsValuesStay)
{
    constexpr int YES = 4;
    write([this] {
        // The position also serves as time, which makes the measurement of Wrong at 50 later than
        // the one at 10.
        const auto store = [this](const wchar_t* id, double north, const wchar_t* girth) {
            const auto point = addPoint(id, PointT::CLASS_MEASURED, grid(north, 0));
            point->SetTimeStamp(north);
            StoreCode(
                {codes[L"OAK"], {{ODM::DbVariantC::VT_WString, StringC(girth)}}, CodeToStoreT::CF_Replace},
                point, 0);
            return point;
        };
        store(L"Right", 50, L"3");
        store(L"Wrong", 10, L"4");
        // The second measurement put 5 in place of 4, which is noted so that the page can tell
        // that these values remain under Wrong.
        NoteReplacedCode(store(L"Wrong", 50, L"5"));
        AverageHelperC::UpdateAverageOf(L"Wrong", &job);
    });
    edit(L"Wrong", L"Point id");
    for (int page = 0; !driver.Screen().list && page < 5; ++page)
        driver.F(6);
    // No row is chosen first, so the page is that of the later measurement, which lies exactly
    // where Right is.
    driver.F(3);
    enter(L"Point id", L"Right");
    answer(YES);
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage, L"Wrong still has the code and values of that measurement.");
}

TEST_F(PointCodeTest, CoordinatesTypedForAMeasuredPointLeaveItsCodeMarked)
{
    write([this] {
        addPoint(L"M", PointT::CLASS_MEASURED, grid(10, 0));
        StoreCode({codes[L"ELM"], {}, CodeToStoreT::CF_Replace}, DBCommonFunctionsC::GetMain(L"M", &job), 0);
    });
    edit(L"A", L"Point code");
    chooseHere(L"OAK");
    driver.F(1);
    // Goes on to a new point, which starts with the OAK just chosen for A. The id M typed next
    // already has ELM, and that must win over a code that was only carried along.
    driver.F(2);
    for (const auto& [line, value] : {std::pair(L"Point id", L"M"), {L"Easting", L"8"}, {L"Northing", L"9"}})
        enter(line, value);
    // The handler is registered before the key because the question opens while F1 is still being
    // handled; it is answered from inside.
    driver.AtModal([this] { driver.F(1); });
    driver.F(1);
    EXPECT_EQ(codeOf(L"M"), L"ELM") << "nobody has chosen that of the point before";
}

// The line L has no code of its own at first and follows the point at its end. Changing A, where
// it starts, says nothing, while changing B renames it.
TEST_F(PointCodeTest, ALineThatGetsItsNameFromItsCornersIsSaidToHaveAnother)
{
    write([this] {
        addLineFromA(DBCommonFunctionsC::GetMain(L"B", &job).GetUniqueId());
        addCode(L"ASH", CodeC::IUK_PointCode);
        for (const wchar_t* id : {L"A", L"B"})
            StoreCode({codes[L"ELM"], {}, CodeToStoreT::CF_Replace}, DBCommonFunctionsC::GetMain(id, &job),
                      0);
    });
    // Waits before each edit, so that an empty message means that nothing was said. The code is
    // compared whole, which works because ELM and ASH have no values.
    const auto change = [this](const StringC& id, const StringC& code) {
        driver.Wait(5000);
        edit(id, L"Point code");
        chooseHere(code);
        driver.F(1);
        EXPECT_EQ(codeOf(id), code);
        return driver.Screen().message;
    };
    EXPECT_EQ(change(L"A", L"ASH"), L"") << "its last corner names it";
    EXPECT_EQ(change(L"B", L"ASH"), L"L is now ASH.");
    edit(L"B", L"Point id");
    enter(L"Point id", L"C");
    // Turns on within the same page set without F1, so the new id and the new code are stored
    // together and both appear in one message.
    turnTo(L"Point code");
    chooseHere(L"ELM");
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage, L"New id: C in place of B. L is now ELM.");
    write([this] {
        // L is the only line in the job, so the first entry among the line points leads to it.
        const ODM::DbFeatureRefC line = ODM::DbFeatureExtentC(&job).CreateRefForUniqueId(
            ODM::DbFeaturePointsC(&job).GetAll().front().feature);
        // From here the line has a code itself, and the last change of its corner no longer
        // touches its name.
        StoreCode({codes[L"ELM"], {}, CodeToStoreT::CF_Replace}, line, 0);
    });
    EXPECT_EQ(change(L"C", L"ASH"), L"") << "it has a code of its own";
}

TEST_F(PointCodeTest, ALineThatOnlyAWrongCodeHasBegunIsNamed)
{
    write([this] {
        // Both ends are A, so the line has no point but this one.
        addLineFromA(DBCommonFunctionsC::GetMain(L"A", &job).GetUniqueId());
        codes[L"OAK"]->SetStringableFlag(CodeC::SF_Lines);
    });
    const auto line = ODM::DbFeatureExtentC(&job).CreateRefForUniqueId(
        ODM::DbFeaturePointsC(&job).GetAll().front().feature);
    for (const bool isByCode : {false, true}) {
        // The first pass leaves A with ELM. Storing OAK again gives both passes the same start,
        // and the only difference is the note below.
        write([this] {
            StoreCode({codes[L"OAK"], {}, CodeToStoreT::CF_Replace}, DBCommonFunctionsC::GetMain(L"A", &job),
                      0);
        });
        driver.Wait(5000);
        edit(L"A", L"Point code");
        chooseHere(L"ELM");
        // The note is kept by a shared instance. The pass without it therefore runs first, and the
        // note is made before F1 stores the new code.
        if (isByCode)
            LinesAreasManagerC::Instance()->NoteOpenedByCode(line);
        driver.F(1);
        EXPECT_EQ(driver.Screen().message,
                  isByCode ? L"L has only this point. Delete it under Lines or Areas if it is not wanted."
                           : L"L is now ELM. " + StringC(KEPT));
    }
}

// B is in no line and gets a code after having none; whether KEPT appears depends on the code and
// on the linework setting. A, a corner of L, is tried afterwards with other expectations.
TEST_F(PointCodeTest, APointThatHadNoCodeIsSaidToBeInNoLineOfItsNewOne)
{
    write([this] {
        addLineFromA();
        StoreCode({codes[L"ELM"], {}, CodeToStoreT::CF_Replace}, DBCommonFunctionsC::GetMain(L"A", &job), 0);
        codes[L"OAK"]->SetStringableFlag(CodeC::SF_Lines);
        addCode(L"ASH", CodeC::IUK_PointCode);
    });
    // Each case leaves a code behind, and the next has to start from a point without one.
    const auto removeCode = [this](const StringC& id) {
        write([&] {
            StoreCode({{}, {}, CodeToStoreT::CF_Remove}, DBCommonFunctionsC::GetMain(id, &job), 0);
        });
    };
    struct CaseT {
        const wchar_t* code;
        ConfigLineworkT linework;
        // OAK is flagged for lines, which counts only with linework on. ELM is not flagged, but
        // the point where L starts has it, and with linework off this is enough for KEPT. ASH has
        // neither.
        const wchar_t* told;
    };
    constexpr CaseT CASES[] = {
        {L"OAK", CL_On, KEPT}, {L"OAK", CL_Off, L""}, {L"ELM", CL_Off, KEPT}, {L"ASH", CL_On, L""}};
    for (const auto& [code, linework, told] : CASES) {
        ConfigCodingModelC coding = CodingSettings();
        coding.SetLinework(linework);
        ASSERT_TRUE(coding.SaveData());
        driver.Wait(5000);
        removeCode(L"B");
        edit(L"B", L"Point code");
        chooseHere(code);
        driver.F(1);
        EXPECT_EQ(codeOf(L"B").Left(3), code);
        EXPECT_EQ(driver.Screen().message, told) << StringC(code).ToNarrow() << " " << linework;
    }
    // Linework is still on, as the last case above saved it.
    for (const auto& [code, told] : {std::pair(L"OAK", L""), {L"ASH", KEPT}}) {
        removeCode(L"A");
        driver.Wait(5000);
        edit(L"A", L"Point code");
        chooseHere(code);
        driver.F(1);
        EXPECT_EQ(driver.Screen().message, told) << "it is in a line";
        EXPECT_TRUE(WasCorrected(CodeOf(DBCommonFunctionsC::GetMain(L"A", &job))));
    }
}

// ELM is chosen on the page and not yet confirmed when one of the two measurements is deleted from
// the list. Deleting must not reset the page, so the final F1 still stores ELM.
TEST_F(PointCodeTest, ACodeJustChosenStaysWhenAMeasurementIsDeletedBesideIt)
{
    write([&] {
        for (const double time : {1, 2})
            addPoint(L"M", PointT::CLASS_MEASURED, grid(10, time / 100))->SetTimeStamp(time);
    });
    AverageHelperC::UpdateAverageOf(L"M", &job);
    edit(L"M", L"Point code");
    chooseHere(L"ELM");
    while (!driver.Screen().list)
        driver.F(6);
    answer(4);
    driver.F(4);
    driver.F(1);
    EXPECT_EQ(codeOf(L"M"), L"ELM");
}

// ELM is stored through the first measurement only, but it belongs to the id P. The two
// measurements are renamed in turn, to B and to Q, and each takes ELM along.
TEST_F(PointCodeTest, ACodeGoesAlongAndEndsWithThePointsOfItsId)
{
    std::vector<ODM::DbTechnicalPointRefC> measured;
    write([&] {
        for (int i = 0; i < 2; ++i)
            measured.push_back(addPoint(L"P", PointT::CLASS_NAVIGATED));
        StoreCode({codes[L"ELM"], {}, CodeToStoreT::CF_Replace}, measured[0], 1);
    });
    EXPECT_EQ(DBCommonFunctionsC::DeleteTechPoint(&job, DBCommonFunctionsC::GetMain(L"B", &job), false),
              DBCommonFunctionsC::OD_Deleted);
    // B has left its name in the job, Q has never been there.
    const wchar_t* ids[] = {L"B", L"Q"};
    for (size_t i = 0; i < measured.size(); ++i) {
        auto* model = new DMPointEditModelC;
        model->SetDatabase(&job);
        model->SetTechnicalPointRef(measured[i]);
        open(new DMPointEditControllerC(model));
        enter(L"Point id", ids[i]);
        driver.F(1);
        EXPECT_EQ(codeOf(ids[i]), L"ELM");
    }
    // With its last measurement gone P has no main point to ask, so the check goes through the
    // abstract point that remains for the name.
    EXPECT_TRUE(CodeOf(DBCommonFunctionsC::GetAbstractPoint(L"P", &job)).IsNull());
}

// The question comes only if both sides have a code and the codes differ. Where one side has none,
// the code of the other is kept without asking.
TEST_F(PointCodeTest, WhoComesToAnIdWithAnotherCodeIsAsked)
{
    struct CaseT {
        const wchar_t* there;
        const wchar_t* comes;
        bool isAsked;
        const wchar_t* then;
    };
    constexpr CaseT CASES[] = {{L"", L"ELM", false, L"ELM"},
                               {L"ELM", L"", false, L"ELM"},
                               {L"ELM", L"ELM", false, L"ELM"},
                               {L"OAK", L"ELM", true, L"OAK "}};
    StringC id = L"P0";
    for (const CaseT& each : CASES) {
        // Gives each case a fresh id, P00, then P000, with XP00 and XP000 for the point that
        // comes.
        id += L"0";
        auto* model = new DMPointEditModelC;
        model->SetDatabase(&job);
        write([&] {
            const auto add = [&](const StringC& name, const StringC& code) {
                const auto point = addPoint(name, PointT::CLASS_NAVIGATED);
                if (!code.IsEmpty())
                    StoreCode({codes[code], {}, CodeToStoreT::CF_Replace}, point, 1);
                return point;
            };
            add(id, each.there);
            model->SetTechnicalPointRef(add(L"X" + id, each.comes));
        });
        open(new DMPointEditControllerC(model));
        enter(L"Point id", id);
        bool isAsked = false;
        answer(4);
        if (each.isAsked) {
            driver.AtModal([&] {
                isAsked = true;
                // The first entry is for what comes, as the next test shows by pressing F1 alone.
                // One down keeps OAK, which was there.
                driver.Key(GUI::KEYCODE_DOWN);
                driver.F(1);
            });
        }
        driver.F(1);
        EXPECT_EQ(isAsked, each.isAsked);
        EXPECT_EQ(codeOf(id), each.then);
    }
}

TEST_F(PointCodeTest, APointTakesItsValuesAlongToTheIdOfThePointThatItIs)
{
    write([this] {
        auto* state = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(&job);
        state->SetCodeDescriptor(codes[L"OAK"]);
        state->SetAttrDescrName(L"State");
        state->SetValueType(ODM::DbVariantC::VT_Long);
        state->SetDefault(ODM::DbVariantC(ODM::DbVariantC::VT_Long, 8L));
        state->ModifyCodeAttrDescrStatus(ODM::DbCodeAttributeDescriptorC::CAS_Default, 0);
    });
    struct CaseT {
        std::array<long, 2> there, comes;
        /** What the question shows first; empty where none comes. */
        const wchar_t* asked;
        // Merged value by value. In the last row 5, 6 meets 7, 8: the chosen 7 replaces 5, but 8
        // is only the default and leaves 6 alone. In the third row 5, 0 meets 0, 8: nothing
        // competes, so 5 8 results unasked.
        const wchar_t* then;
    };
    // 0 is no value, and 8 the default.
    constexpr CaseT CASES[] = {{{0, 0}, {7, 8}, L"", L"OAK 7 8"},
                               {{5, 6}, {0, 0}, L"", L"OAK 5 6"},
                               {{5, 0}, {0, 8}, L"", L"OAK 5 8"},
                               {{5, 6}, {7, 0}, L"New values", L"OAK 7 6"},
                               {{5, 6}, {7, 8}, L"New values", L"OAK 7 6"}};
    StringC id = L"P0";
    for (const CaseT& each : CASES) {
        id += L"0";
        auto* model = new DMPointEditModelC;
        model->SetDatabase(&job);
        write([&] {
            const auto add = [&](const StringC& name, const std::array<long, 2>& numbers) {
                const auto point = addPoint(name, PointT::CLASS_NAVIGATED);
                // Values go by position, length first and state second, so a missing one is stored
                // as an empty variant; leaving it out would move the state into the place of the
                // length.
                EnteredCodeC::ValuesT values;
                for (const long number : numbers)
                    values.push_back(number ? ODM::DbVariantC(ODM::DbVariantC::VT_Long, number)
                                            : ODM::DbVariantC());
                StoreCode({codes[L"OAK"], values, CodeToStoreT::CF_Replace}, point, 1);
                return point;
            };
            add(id, each.there);
            model->SetTechnicalPointRef(add(L"X" + id, each.comes));
        });
        open(new DMPointEditControllerC(model));
        enter(L"Point id", id);
        StringC asked;
        answer(4);
        if (*each.asked) {
            driver.AtModal([&] {
                asked = driver.Screen().title;
                driver.F(1);
            });
        }
        driver.F(1);
        EXPECT_EQ(asked, each.asked);
        EXPECT_EQ(codeOf(id), each.then);
    }
}

}  // namespace

}  // namespace FWK

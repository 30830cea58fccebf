/*
 * Checks how a typed code becomes a code of the job: whether an existing one is taken or a new one
 * added, of which kind it is and which attribute values it carries. Many tests open a code page on
 * the simulated instrument, type into it and read the database back; others work on EnteredCodeC
 * directly, without a page. addUsedCode() prepares a code with a history, and stored() flattens
 * the code instances of a database into one string for comparison.
 */
#include "../../Jobs/Test/JobTest.h"

#include "Coding/FWK_CodesControllerConfig.h"
#include "Coding/FWK_CodesStore.h"
#include "Coding/FWK_StdCode.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Settings/FWK_ConfigCoding.h"

#include "UTL_Files.h"

using namespace FWK;

namespace {

using CodeC = ODM::DbCodeDescriptorC;

class TypedCodesTest : public JobTest {
protected:
    /** In this job, with a height that was 7 last; needs a transaction. */
    static void addUsedCode(ODM::DbDatabaseC* database, const StringC& id, CodeC::IntendedUseKindT kind)
    {
        auto* code = CodeC::CreateCodeDescriptor(database);
        code->SetCodeId(id);
        code->SetIntendedUse(kind);
        // Code and attribute both record earlier use: the code by this time, the attribute by its
        // value 7 and the flag CAS_LastUsed. Tests that recall the last code expect this 7 back.
        code->SetLastUsageTime(40000);
        auto* height = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(database);
        height->SetCodeDescriptor(code);
        height->SetAttrDescrName(L"Height");
        height->SetValueType(ODM::DbVariantC::VT_Long);
        height->SetLastUsedValue({ODM::DbVariantC::VT_Long, 7L});
        height->ModifyCodeAttrDescrStatus(ODM::DbCodeAttributeDescriptorC::CAS_LastUsed, 0);
    }

    /** Codes of the job with the values of what they were stored on. */
    static StringC stored(const ODM::DbDatabaseC& database)
    {
        // A slash precedes each value, even an empty one, and nothing separates the instances. Two
        // NOTE codes with the value 5 read NOTE:/5NOTE:/5, and eight empty attributes show as
        // eight slashes.
        StringC text;
        const ODM::DbCodeInstanceExtentC instances(&database);
        ODM::DbCodeInstanceIteratorC place;
        for (instances.SetupIterator(place); place.Not_done(); place.Advance()) {
            text += place.GetElement()->GetDescriptor()->GetCodeId() + L":";
            for (const auto& value : StoredValues(*place.GetElement()))
                text += L"/" + AttributeText(value);
        }
        return text;
    }
};

}  // namespace

TEST_F(TypedCodesTest, ANewCodeReplacesThatOfThePointOnlyWhenTheUserWantsIt)
{
    ODM::DbTechnicalPointRefC point;
    write([&] { point = addPoint(L"P1", SDI::PositionC::CLASS_MEASURED); });
    BaseStdCodeControllerC* page = nullptr;
    // OAK is typed and stored on P1, ELM is typed and left unstored. The page of the second round
    // stays open for the question below.
    for (const wchar_t* code : {L"OAK", L"ELM"}) {
        page = open(new BaseStdCodeControllerC(nullptr, &job, DLG_EditedPointCode, false, false));
        page->GetSurveyModel()->SetPointId(L"P1", false);
        type(code);
        if (code == StringC(L"OAK"))
            EXPECT_TRUE(page->Store(point));
    }
    // Set up beforehand, because the question opens inside CheckForMismatch(), which does not
    // return until it is answered.
    driver.AtModal([this] { driver.F(6, true); });
    EXPECT_FALSE(page->GetCodesStoreObject()->CheckForMismatch());
    // Three characters are compared, as the attribute values follow the name.
    EXPECT_EQ(stored(job).Left(3), L"OAK");
}

TEST_F(TypedCodesTest, ACodeThatTheJobLacksIsAddedOnceWithAttributesToFillIn)
{
    ODM::DbTechnicalPointRefC point;
    write([&] { point = addPoint(L"P1", SDI::PositionC::CLASS_MEASURED); });
    // In the second round the job already has OAK from the first. It must be taken again, with the
    // new height in place of the old one.
    for (const wchar_t* height : {L"12", L"13"}) {
        auto* page = open(new BaseStdCodeControllerC(nullptr, &job, DLG_EditedPointCode, false, false));
        type(L"OAK");
        EXPECT_TRUE(driver.Screen().message.IsEmpty()) << "it may have been a slip the first time, too";
        driver.Key(GUI::KEYCODE_DOWN);
        type(height);
        EXPECT_TRUE(page->CheckAndStoreNewAttributes());
        EXPECT_TRUE(page->Store(point));
        // One instance with eight attributes, the first of them filled: OAK:/13/////// after the
        // second round.
        EXPECT_EQ(stored(job), L"OAK:/" + StringC(height) + L"///////");
    }
    auto* page = open(new BaseStdCodeControllerC(nullptr, &job, DLG_EditedPointCode, false, false));
    type(L"<None>");
    // The entry for no code is a valid answer: TakeCode() succeeds, but the reference in it is
    // null.
    EXPECT_TRUE(page->TakeCode() && page->GetCurrentCodeRef().IsNull());
    // One code and eight attributes after two rounds. Adding OAK twice would have made it 2 and
    // 16.
    EXPECT_EQ(ODM::DbCodeDescriptorExtentC(&job).Cardinality(), 1u);
    EXPECT_EQ(ODM::DbCodeAttributeDescriptorExtentC(&job).Cardinality(), 8u);
}

TEST_F(TypedCodesTest, ANewCodeIsOfTheKindThatTheUserChoseNotOfThatBeforeIt)
{
    write([this] {
        addCode(L"OAK", CodeC::IUK_PointCode);
        addCode(L"WALL", CodeC::IUK_LineCode);
    });
    ConfigCodingModelC settings;
    settings.SetLinework(CL_On);
    EXPECT_TRUE(settings.SaveData());
    EnteredCodeC entered;
    entered.SetDatabase(&job);
    struct StepT {
        const wchar_t* code;
        CodeC::IntendedUseKindT kind;
        bool isChosen = false;
    };
    // ELM is new and follows a line code, yet becomes a point code, as nobody chose otherwise.
    // FENCE is new and becomes a line code because that kind was chosen for HEDGE. After OAK, an
    // existing point code, that choice no longer holds for ASH.
    constexpr StepT STEPS[] = {
        {L"WALL", CodeC::IUK_LineCode},        {L"ELM", CodeC::IUK_PointCode},
        {L"HEDGE", CodeC::IUK_LineCode, true}, {L"WALL", CodeC::IUK_LineCode},
        {L"FENCE", CodeC::IUK_LineCode},       {L"OAK", CodeC::IUK_PointCode},
        {L"ASH", CodeC::IUK_PointCode},
    };
    for (const StepT& step : STEPS) {
        // The kind is set after the text, as a choice made for the code that stands in the line.
        entered.Type(step.code);
        if (step.isChosen)
            entered.SetKind(step.kind);
        EXPECT_EQ(entered.Create()->GetIntendedUse(), step.kind) << StringC(step.code).ToNarrow();
    }
    // Pages of points and lines in the job draw nothing.
    for (const auto& [dialog, other, kind] : {std::tuple(DLG_EditedPointCode, L"WALL", CodeC::IUK_PointCode),
                                              std::tuple(DLG_LineCode, L"OAK", CodeC::IUK_LineCode)}) {
        // The name exists in the job, but with the other kind. The kind of the page decides, so
        // WALL comes back as a point code here and OAK as a line code.
        auto* page = open(new BaseStdCodeControllerC(nullptr, &job, dialog, false, false));
        type(other);
        const auto code = page->TakeCode();
        ASSERT_TRUE(code && code->code.Ptr());
        EXPECT_EQ(code->code->GetIntendedUse(), kind);
    }
    write([this] {
        addCode(L"KERB", CodeC::IUK_LineCode);
        addCode(L"KERB", CodeC::IUK_PointCode)->ModifyStatus(CodeC::ST_CameWithPoint, 0);
    });
    // Both names now stand for a line code and a point code. The line code has to win, whether the
    // point code came from a page, as for WALL, or with a point, as for KERB.
    for (const wchar_t* line : {L"WALL", L"KERB"}) {
        entered.Type(line);
        EXPECT_EQ(entered.GetKind(), CodeC::IUK_LineCode)
            << "it still draws after a point in the job has it, too";
    }
}

TEST_F(TypedCodesTest, ACodeForWhichThereWasNoRoomIsStoredOnceThereIs)
{
    EnteredCodeC entered;
    entered.SetDatabase(&job);
    entered.Type(L"OAK");
    // Replaces the storage check for the whole process, hence the reset to null before the second
    // attempt.
    UTL::SetStorageState([](const std::string&, std::uint64_t) { return UTL::STORAGE_FULL; });
    // Answers the message about the full storage and has to be ready before TakeCode() brings it
    // up.
    answer(1);
    EXPECT_FALSE(TakeCode(entered, true));
    UTL::SetStorageState(nullptr);
    // Nothing is typed again: the failed attempt must have left the text in entered.
    const auto code = TakeCode(entered, true);
    // A code object alone is not enough; after the failure before, it has to be one that is really
    // in the database.
    ASSERT_TRUE(code && code->code.IsInDB());
    EXPECT_EQ(code->code->GetCodeId(), L"OAK");
}

TEST_F(TypedCodesTest, ANewCodeOfSeveralPagesIsAddedOnce)
{
    EnteredCodeC survey;
    EnteredCodeC autoPoints;
    for (const wchar_t* text : {L"OAK", L"ELM"}) {
        // Both entries hold the text before either creates the code, like two pages open at the
        // same time.
        for (EnteredCodeC* entered : {&survey, &autoPoints}) {
            entered->SetDatabase(&job);
            entered->Type(text);
        }
        // OAK is unknown until one of the two entries adds it. ELM gets into the job after both
        // were typed, so both have to find it there rather than add their own.
        if (text == StringC(L"ELM"))
            write([&] { addUsedCode(&job, text, CodeC::IUK_PointCode); });
        EXPECT_EQ(survey.Create(), autoPoints.Create());
    }
    // ELM from addUsedCode() has Height as its single attribute; a code made from typed text would
    // have eight.
    EXPECT_EQ(survey.GetValues().size(), 1u) << "those of the codelist that came meanwhile";
}

TEST_F(TypedCodesTest, ACodeOfTheCodelistComesWithItsOwnAttributes)
{
    // WALL has one named attribute. ROCK carries the mark of a code that came with a point, so the
    // page below treats it as it does the unknown HEDGE: no message and general attributes.
    write([&] {
        auto* attribute = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(&job);
        attribute->SetCodeDescriptor(addCode(L"WALL", CodeC::IUK_LineCode));
        attribute->SetAttrDescrName(L"Height");
        attribute->SetValueType(ODM::DbVariantC::VT_Long);
        addCode(L"ROCK", CodeC::IUK_LineCode)->ModifyStatus(CodeC::ST_CameWithPoint, 0);
    });
    auto* page = open(new BaseStdCodeControllerC(nullptr, &job, DLG_LineCode, false, false));
    // Until a known code is typed, the page shows the general attributes.
    EXPECT_TRUE(isShown(L"Attribute 1"));
    type(L"WALL");
    EXPECT_TRUE(isShown(L"Height") && !isShown(L"Attribute 1"));
    EXPECT_EQ(driver.Screen().message, L"The codelist has this code.");
    EXPECT_EQ(page->GetCurrentCode(), L"WALL");
    for (const wchar_t* other : {L"ROCK", L"HEDGE"}) {
        type(other);
        EXPECT_TRUE(driver.Screen().message.IsEmpty()) << other;
    }
    EXPECT_TRUE(isShown(L"Attribute 1") && !isShown(L"Height"));

    page = new BaseStdCodeControllerC(nullptr, &job, DLG_LineCode, false, false);
    // Entered before the page opens, so for the page this code was not typed by the user.
    page->GetEnteredCode().Type(L"WALL");
    open(page);
    EXPECT_EQ(driver.Screen().keys[KEY_F2].text, L"+ATTR") << "its owner put the code there";
}

TEST_F(TypedCodesTest, TheCodesUsedLastAreTakenWithTheirValuesInPlaceOfTypingOne)
{
    // The three share one usage time. A page can tell them apart by kind alone, so a mix-up would
    // show as a wrong name.
    write([this] {
        addUsedCode(&job, L"OAK", CodeC::IUK_PointCode);
        addUsedCode(&job, L"WALL", CodeC::IUK_LineCode);
        addUsedCode(&job, L"PLOT", CodeC::IUK_AreaCode);
    });
    for (const auto& [type, expected] :
         {std::pair(DLG_EditedPointCode, L"OAK"), {DLG_LineCode, L"WALL"}, {DLG_AreaCode, L"PLOT"}}) {
        auto* page = open(new BaseStdCodeControllerC(nullptr, &job, type, false, false));
        // F4 and F1 take the last code without a single typed character.
        driver.F(4);
        driver.F(1);
        const auto code = page->TakeCode();
        ASSERT_TRUE(code && code->code.Ptr());
        EXPECT_EQ(code->code->GetCodeId(), expected);
        EXPECT_EQ(AttributeText(code->values[0]), L"7");
    }
}

TEST_F(TypedCodesTest, AFreeCodeWithAttributesOfItsOwnAsksForThem)
{
    // Free codes go into the measurement job, not into the job of the fixture.
    ODM::DbDatabaseC& measJob = *AppSystemInfoC::Instance()->GetMeasJobDatabase(false);
    write([&] { addUsedCode(&measJob, L"NOTE", CodeC::IUK_FreeCode); });
    open(new StdFreeCodeControllerC);
    type(L"NOTE");
    // Leaving at the attributes stores nothing and goes back to the code, which is why NOTE is
    // typed again on the same page.
    driver.Esc();
    EXPECT_EQ(stored(measJob), L"");
    type(L"NOTE");
    // The code has an attribute of its own, so this text goes there and not into the code.
    type(L"5");
    driver.F(1);
    EXPECT_EQ(stored(measJob), L"NOTE:/5");
    open(new StdFreeCodeControllerC);
    // F4 and F1 repeat the last code with the value 5 it was stored with, though addUsedCode() had
    // set 7.
    driver.F(4);
    driver.F(1);
    EXPECT_EQ(stored(measJob), L"NOTE:/5NOTE:/5");
    open(new StdFreeCodeControllerC);
    driver.F(4);
    // F3 in place of F1 opens the values of the last code for a change, so that 6 is stored under
    // the same code.
    driver.F(3);
    type(L"6");
    driver.F(1);
    EXPECT_EQ(stored(measJob), L"NOTE:/5NOTE:/5NOTE:/6");
}

TEST_F(TypedCodesTest, FreeCodesAreStoredAsTheyAreTyped)
{
    open(new StdFreeCodeControllerC);
    type(L"NOTE");
    driver.F(1);
    // An unknown free code is stored at once, with eight empty attributes and no question asked.
    EXPECT_EQ(stored(*AppSystemInfoC::Instance()->GetMeasJobDatabase(false)), L"NOTE:////////");
}

TEST_F(TypedCodesTest, TheSettingsSayHowTheCodeOfAPointIsEntered)
{
    ODM::DbDatabaseC* const measJob = AppSystemInfoC::Instance()->GetMeasJobDatabase(false);
    write([&] { CodeC::CreateCodeDescriptor(measJob)->SetCodeId(L"OAK"); });
    write([&] {
        ODM::DbCodeDescriptorExtentC(measJob).SelectElement(nullptr)->SetIntendedUse(CodeC::IUK_PointCode);
    });
    CodeConfigSetC last;
    last.SetLastStoredPointCode(L"OAK");
    // Saved before entry is created, so that the code is there whenever entry looks for the last
    // one.
    last.SaveTempConfig();
    CodesControllerConfigC entry;
    // Before a page was opened there is nothing to store: both calls succeed, and no change by the
    // user is reported.
    EXPECT_TRUE(entry.CheckAndStore() && entry.Store({}) && !entry.ChangedByUser());
    open(entry.GetCodeController({}, true));
    // The last stored point code is offered in the first line.
    EXPECT_EQ(driver.Screen().lines[0].value, L"OAK");
    EXPECT_TRUE(entry.CheckAndStore());

    ConfigCodingModelC settings;
    settings.SetCodingMethod(CCM_Typed);
    EXPECT_TRUE(settings.SaveData());
    // The same entry object is asked again after the change of method. It must go by the settings
    // as they are now and give the page for typing.
    open(entry.GetCodeController({}, true));
    EXPECT_TRUE(isShown(L"Attribute 1"));
}

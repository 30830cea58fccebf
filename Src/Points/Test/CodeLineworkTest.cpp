/*
 * Stores points with codes and checks which lines and areas they join, begin or end, which code
 * and values stay, and what the user is asked or told. Points of the user go through store();
 * logged ones go through logNext(), with a model of their own but the same open lines. Replies are
 * queued before the call that raises the question, since that call waits for them. Shapes read
 * "A-B"; a single point is repeated, areas return to their first corner, and points inside a curve
 * stand in brackets. Lines stay open between steps, so loops often close them first.
 */
#include "StoreTest.h"

#include "Coding/FWK_CodeToStore.h"
#include "Coding/FWK_CodesController.h"
#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LineworkMarks.h"
#include "Jobs/OpenedByHand.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Points/FWK_DelLastPoint.h"
#include "Points/FWK_FeatureVertices.h"
#include "Points/FWK_LineworkHelper.h"
#include "Points/FeatureDeleting.h"
#include "Points/NewFeatures.h"
#include "Settings/FWK_CodingSettings.h"

#include "GUI_ComboLine.h"
#include "GUI_StandardDialog.h"
#include "Tokens/Points.h"

namespace FWK {

namespace {

using CodeT = ODM::DbCodeDescriptorC;
using ODM::DbVariantC;

/** Codes with one attribute, which tells strings apart. */
class CodeLineworkTest : public StoreTest {
protected:
    // KERB and LAWN belong to the line or area itself. WALL draws lines too, but is a point code
    // and stays on the points. TREE draws nothing and is the usual code that interrupts the
    // others.
    CodeLineworkTest()
    {
        write([this] {
            add(L"KERB", CodeT::IUK_LineCode);
            add(L"LAWN", CodeT::IUK_AreaCode);
            add(L"TREE", CodeT::IUK_PointCode);
            add(L"WALL", CodeT::IUK_PointCode)->SetStringableFlag(CodeT::SF_Lines);
        });
        ConfigCodingModelC settings;
        settings.SetLinework(CL_On);
        // Counted from 1: the first attribute tells strings apart, and 0 means that none does.
        // SetCodeAttributeValue() counts the same attributes from 0.
        settings.SetStringAttrib(1);
        EXPECT_TRUE(settings.SaveData());
    }

    // Has to run inside write(). Each code gets a first attribute called String, so chooseCode()
    // can set the value at index 0 for whatever was added here.
    CodeT* add(const StringC& id, CodeT::IntendedUseKindT use)
    {
        auto* code = CodeT::CreateCodeDescriptor(job);
        code->SetCodeId(id);
        code->SetIntendedUse(use);
        auto* attribute = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(job);
        attribute->SetCodeDescriptor(code);
        attribute->SetAttrDescrName(L"String");
        attribute->SetValueType(DbVariantC::VT_Long);
        codes[id] = code;
        return code;
    }

    /** As the user does on the page. */
    void chooseCode(const StringC& id, long string)
    {
        // The code comes first, because the value is set for the code that is selected at that
        // moment.
        model->GetEnteredCode().Select(codes[id]);
        model->SetCodeAttributeValue(DbVariantC(DbVariantC::VT_Long, string), 0);
    }

    /** A second attribute. */
    void addStone(const StringC& id, unsigned short status = 0)
    {
        // It becomes the second attribute of a code that add() has made, so enterStone() reaches
        // it at index 1 and it is the last of the stored values.
        write([&] {
            auto* attribute = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(job);
            attribute->SetCodeDescriptor(codes[id]);
            attribute->SetAttrDescrName(L"Stone");
            attribute->SetValueType(DbVariantC::VT_WString);
            attribute->ModifyCodeAttrDescrStatus(status, 0);
        });
    }
    void enterStone(const StringC& stone)
    {
        model->SetCodeAttributeValue(DbVariantC(DbVariantC::VT_WString, stone), 1);
    }
    std::string stoneOf(const StringC& line) const
    {
        // For features that have a code themselves, such as a kerb or a lawn. The lines of a wall
        // mostly have none, and then there is nothing to dereference.
        return StoredValues(*CodeOf(feature(line))).back().GetWStringVal().ToNarrow();
    }

    StringC codeOf(const StringC& feature) const
    {
        // The qualified name is needed because the parameter hides the function feature(). A
        // feature without a code gives an empty string.
        const auto code = DBCommonFunctionsC::GetCodeDescriptor(StoreTest::feature(feature));
        return code.IsNull() ? StringC() : code->GetCodeId();
    }

    /** While others are occupied. */
    void logNext(const StringC& id)
    {
        // Each logged point lies 10 m east of the one before, so no two of them are at the same
        // place. The own model keeps the code and values on the page of the user untouched, and
        // the source is what marks the point as an auto point.
        PositionC position = grid(50, east += 10);
        position.SetCoordinateClass(PositionC::CLASS_MEASURED);
        logged->SetPointId(id);
        logged->SetPosition(position);
        log.SetModel(logged.get());
        log.SetApplicationSource(PositionC::SOURCE_GNSS_AUTO_POINT);
        EXPECT_TRUE(log.Store());
    }

    /** A page with the line "Linework" alone, while no attribute tells lines apart. */
    GUI::DialogC& showLinework()
    {
        // Starts from the stored settings, so nothing but the string attribute changes. From here
        // on the number given to chooseCode() no longer separates lines of the same code.
        ConfigCodingModelC settings = CodingSettings();
        settings.SetStringAttrib(0);
        EXPECT_TRUE(settings.SaveData());
        auto* const page = new GUI::StandardDialogC;
        page->AddCtrl(
            ComboLineFactoryContainerC::Instance()->CreateComboLineCtrl(LINE_LINEWORK, model.get()));
        auto* const application = new GUI::SingleDialogAppC;
        application->SetDialog(page);
        GUI::AppMgntC::SetActiveApp(application);
        // The page has to be active and its observers done before a test types into it or reads
        // its message.
        OBS::Settle();
        return *page;
    }

    // The function keys of the message box with these answers.
    static constexpr int YES = 4, NO = 6;

    /** The next point is asked whether this line goes on behind another code. */
    void answerCut(const StringC& line, int key)
    {
        // Has to be called before the store() that asks. The last character of the expected text
        // is dropped: "Line0001 (KERB)" is looked for as "Line0001 (KERB", which also matches
        // "Line0001 (KERB 1)". The position must be above 0, as the name stands inside a sentence.
        driver.AtModal([this, line, key] {
            // Its string may stand behind the code.
            EXPECT_GT(driver.Screen().box->text.Find(line.Left(line.GetLength() - 1)), 0) << line.ToNarrow();
            driver.F(key);
        });
    }

    /** By the first letters. Answers what the page then says. */
    StringC chooseLinework(const wchar_t* letters)
    {
        // Needs the page of showLinework(). The first Enter opens the list, the letters pick the
        // entry and the second Enter takes it.
        driver.Enter();
        driver.Type(letters);
        driver.Enter();
        return driver.Screen().pageMessage;
    }

    std::map<StringC, ODM::DbCodeDescriptorRefC> codes;
    // What auto points are stored with. Its code changes only when a test selects one here,
    // whatever the user chooses on his page.
    const UTL::RefPtrC<SurveyModelC> logged{new SurveyModelC};

private:
    MeasResultsC log;
    double east = 100;
};

TEST_F(CodeLineworkTest, PointsJoinTheLineOfTheirCodeAndString)
{
    struct StepT {
        const wchar_t* code;
        long string;
        const char* kerb1;
        const char* kerb2;
        const char* lawn;
    };
    // One step for each of the points A to G. C has the string 2 and begins a second kerb, D
    // returns to the first, F is a tree that joins nothing, and G finds the second kerb again
    // behind lawn and tree. A null code leaves the page as it is.
    constexpr StepT STEPS[] = {
        {L"KERB", 1, "A-A", "none", "none"},   {nullptr, 0, "A-B", "none", "none"},
        {L"KERB", 2, "A-B", "C-C", "none"},    {L"KERB", 1, "A-B-D", "C-C", "none"},
        {L"LAWN", 1, "A-B-D", "C-C", "E-E-E"}, {L"TREE", 1, "A-B-D", "C-C", "E-E-E"},
        {L"KERB", 2, "A-B-D", "C-G", "E-E-E"},
    };
    wchar_t id[] = L"A";
    for (const StepT& step : STEPS) {
        SCOPED_TRACE(StringC(id).ToNarrow());
        if (step.code)
            chooseCode(step.code, step.string);
        // The letter gives the place: "A" is 65, hence 650 north and 5 * (65 % 3) = 10 east. The
        // corners thus do not lie on one straight line.
        EXPECT_TRUE(store(id, 10 * id[0], 5 * (id[0] % 3)));
        EXPECT_EQ(shapeOf(L"Line0001"), step.kerb1);
        EXPECT_EQ(shapeOf(L"Line0002"), step.kerb2);
        EXPECT_EQ(shapeOf(L"Area0001"), step.lawn);
        ++id[0];
    }
    EXPECT_EQ(codeOf(L"Line0002"), L"KERB");
    EXPECT_EQ(codeOf(L"Area0001"), L"LAWN");
}

TEST_F(CodeLineworkTest, WhoEntersAValueForEachPointReadsThatTheLineHasOne)
{
    addStone(L"KERB");
    chooseCode(L"KERB", 1);
    int number = 0;
    // Granite is the first value of the line and replaces nothing. At the third point nothing is
    // typed, and that is no change either. Slate replaces granite for the points before as well,
    // so only there must the message come.
    for (const auto& [stone, isReplaced] :
         {std::pair(L"", false), {L"granite", false}, {L"", false}, {L"slate", true}}) {
        ++number;
        if (*stone)
            enterStone(stone);
        // Empties the message area first, or the text of an earlier point could be taken for the
        // answer to this one.
        Tell(StringC());
        EXPECT_TRUE(store(StringC().Format(L"%d", number), 0, 10 * number));
        EXPECT_EQ(GUI::DesktopC::Instance()->GetMessageText().Find(
                      L"Line0001 (KERB) has one value for all its points, the last.") >= 0,
                  isReplaced)
            << GUI::DesktopC::Instance()->GetMessageText().ToNarrow();
    }
    EXPECT_EQ(stoneOf(L"Line0001"), "slate");

    // The line gets its values, slate among them, before it has a point. Marble then replaces
    // slate, but no earlier point is affected and so nothing is told.
    write([&] {
        const auto values = StoredValues(*CodeOf(feature(L"Line0001")));
        StoreCode({codes[L"KERB"], values, CodeToStoreT::CF_Replace}, ODM::DbFeatureRefC(addLine(L"Ready")),
                  1);
    });
    OpenAlone(feature(L"Ready"), DMF_Lines, LINE_OPENED_TOK);
    enterStone(L"marble");
    Tell(StringC());
    EXPECT_TRUE(store(L"5", 0, 50));
    EXPECT_EQ(stoneOf(L"Ready"), "marble");
    EXPECT_EQ(GUI::DesktopC::Instance()->GetMessageText().Find(L"one value"), -1) << "its first point";
}

TEST_F(CodeLineworkTest, WhoEntersAnotherValueForHisNextAreaReadsThatTheOpenOneGoesOn)
{
    struct CaseT {
        std::vector<long> corners;
        long next;
        const wchar_t* told;
    };
    constexpr long NONE = 0;
    GUI::DialogC& page = showLinework();
    write([this] { add(L"PLOT", CodeT::IUK_PointCode)->SetStringableFlag(CodeT::SF_Areas); });
    int count = 0;
    // The hint is for a user who typed a value at the first corner only, then typed another one:
    // he probably means the next area. Whoever types a value at each corner, the same or a
    // different one, has none to expect, nor does one with two corners or with an unchanged value.
    for (const auto& [corners, next, told] :
         {CaseT{{1, 2, 3}, 4, L""},
          {{NONE, NONE, NONE}, 1, L""},
          {{1, 1}, 2, L""},
          {{1, 1, 1}, 1, L""},
          {{1, NONE, NONE}, 2, L"Area0005 goes on, unless you choose Begin area under Linework."},
          {{1, 1, 1}, 2, L""}}) {
        CloseAll();
        model->GetEnteredCode().Select(codes[L"PLOT"]);
        for (const long value : corners) {
            if (value != NONE)
                chooseCode(L"PLOT", value);
            ++count;
            // The count runs on through the cases and gives new ids. Each case draws one area, so
            // the fifth one is Area0005.
            EXPECT_TRUE(store(StringC().Format(L"%d", count), 10 * count, 10 * (count % 2)));
        }
        OBS::Settle();
        page.ShowMsgStr({});
        chooseCode(L"PLOT", next);
        // Asks for the hint directly, with the new value on the page and no point stored yet.
        results.TellOfArea();
        EXPECT_EQ(page.pageMessage(), told) << count;
    }
}

/** Ids that count up by themselves may have taken the one that stands in the plan. */
TEST_F(CodeLineworkTest, WhoIsAskedForTheCodeOfAnotherObjectSeesHowFarItIs)
{
    write([this] { add(L"GULLY", CodeT::IUK_PointCode); });
    // Listed two metres beside the place where it is measured
    addPoint(L"MH3", grid(0, -2), PositionC::CLASS_CONTROL);
    // The distance counts from the earlier measurement, not from the listed place: MH3 is listed 2
    // m away and measured 0.2 m beside its first measurement, so no distance is shown. At 40 m it
    // is, together with the way out to another id.
    for (const auto& [id, east, shown] :
         {std::tuple(L"MH1", 0.2, L"MH1"), {L"MH2", 40.0, L"MH2, 40 m away"}, {L"MH3", 0.2, L"MH3"}}) {
        chooseCode(L"GULLY", 1);
        EXPECT_TRUE(store(id, 0, 0));
        chooseCode(L"TREE", 1);
        StringC asked, told;
        driver.AtModal([&] {
            asked = driver.Screen().lines[0].value;
            told = driver.Screen().pageMessage;
            driver.F(1);
        });
        store(id, 0, east);
        EXPECT_EQ(asked, shown);
        EXPECT_EQ(told.Find(L" Another point? ESC, then its id.") > 0, asked != id);
    }
}

TEST_F(CodeLineworkTest, APointThatKeepsItsCodeKeepsItsValuesAndWhatWasTypedIsNamed)
{
    write([this] {
        add(L"BENCH", CodeT::IUK_PointCode);
        add(L"BIN", CodeT::IUK_PointCode);
    });
    addStone(L"BENCH", ODM::DbCodeAttributeDescriptorC::CAS_ChoiceList);
    addStone(L"BIN");
    // BENCH takes its second value from a list, BIN takes any text. The point B is stored as a
    // bench first, and each case below measures it again with the bin.
    write([this] {
        for (const wchar_t* const stone : {L"granite", L"slate", L"basalt"})
            AttributesOf(*codes[L"BENCH"])[1]->AddChoiceListItem({DbVariantC::VT_WString, StringC(stone)});
    });
    chooseCode(L"BENCH", 7);
    enterStone(L"granite");
    EXPECT_TRUE(store(L"B", 0, 0));
    EnteredCodeC& entered = model->GetEnteredCode();
    struct CaseT {
        const wchar_t* typed;
        bool keeps;
        /** On the page that asks. */
        const wchar_t* lost;
        const wchar_t* stored;
        const wchar_t* told;
    };
    // Null stands for LAST, which brings the values of the bin before.
    for (const auto& [typed, keeps, lost, stored, told] :
         {CaseT{L"", true, L"", L"BENCH 7 granite", L""},
          {L"granite", true, L"", L"BENCH 7 granite", L""},
          {L"slate", true, L"Stone slate", L"BENCH 7 granite", L"Stone slate not stored."},
          {nullptr, true, L"", L"BENCH 7 granite", L""},
          {L"iron", false, L"Stone iron", L"BIN 3 iron", L""}}) {
        // Measuring A first makes basalt the value used last, so a page that fills in values has
        // something to fill in.
        chooseCode(L"BIN", 3);
        enterStone(L"basalt");
        EXPECT_TRUE(store(L"A", 0, 50));
        entered.Select(codes[L"BIN"], {DbVariantC(DbVariantC::VT_Long, 3L), DbVariantC()});
        // Marks the empty values as stored, so that what is typed next counts as entered for this
        // point and the rest does not.
        entered.SetStored();
        if (!typed)
            entered.SetInitialValues(true);
        else if (*typed)
            enterStone(typed);
        StringC shown;
        // The Down key picks the code that the point has, Up the one on the page. F5 opens the
        // page of values, whose own handler therefore has to be queued before that key.
        driver.AtModal([&, keeps = keeps, lost = lost] {
            const auto last = driver.Screen().lines.back();
            EXPECT_EQ(last.label == L"Not stored" ? StringC(last.value) : StringC(), lost);
            driver.Key(keeps ? GUI::KEYCODE_DOWN : GUI::KEYCODE_UP);
            driver.AtModal([&] {
                shown = driver.Screen().lines.back().value;
                driver.F(1);
            });
            driver.F(5);
            driver.F(1);
        });
        GUI::DesktopC::Instance()->GetCurrentPage()->ShowMsgStr({});
        EXPECT_TRUE(store(L"B", 0, 0));
        const auto code = CodeOf(results.GetTechPointRef());
        const auto values = StoredValues(*code);
        EXPECT_EQ(code->GetDescriptor()->GetCodeId() + L" " + AttributeText(values[0]) + L" " +
                      AttributeText(values[1]),
                  stored);
        EXPECT_EQ(shown, AttributeText(values[1])) << "ATTRIB shows what is stored";
        OBS::Settle();
        EXPECT_EQ(driver.Screen().pageMessage, told);
    }
}

TEST_F(CodeLineworkTest, AWallThatBeginsAtATreeHasItsCodeItselfUntilACornerTellsIt)
{
    addStone(L"WALL");
    for (const auto& [id, east] : {std::pair(L"T1", 0.0), {L"T2", 20.0}}) {
        model->GetEnteredCode().Select(codes[L"TREE"]);
        EXPECT_TRUE(store(id, 0, east));
    }
    // F1 takes the marked choice and so leaves the tree its code. Where the question about the
    // line follows, its answer has to be queued before F1 is pressed, because it comes up within
    // that key.
    const auto keep = [this](const StringC& id, double at, bool isAsked) {
        driver.AtModal([this, isAsked] {
            if (isAsked)
                driver.AtModal([this] { driver.F(YES); });
            driver.F(1);
        });
        GUI::DesktopC::Instance()->GetCurrentPage()->ShowMsgStr({});
        EXPECT_TRUE(store(id, 0, at));
        OBS::Settle();
        return driver.Screen().pageMessage;
    };
    chooseCode(L"WALL", 7);
    enterStone(L"slate");
    // The point stays a tree and cannot carry the values of the wall, so the line gets code and
    // values itself and nothing is lost.
    EXPECT_LT(keep(L"T1", 0, false).Find(L"not stored"), 0);
    const StringC line = L"Line0001";
    EXPECT_EQ(codeOf(line), L"WALL");
    EXPECT_EQ(stoneOf(line), "slate");
    // The line already has slate, and T2 keeps its code as well, so brick has no place to go and
    // is named as not stored.
    enterStone(L"brick");
    EXPECT_GE(keep(L"T2", 20, true).Find(L"Stone brick not stored."), 0);
    EXPECT_EQ(stoneOf(line), "slate");
    enterStone(L"slate");
    // W1 is the first corner with the code of the wall. From then on the corner tells the code,
    // and the copy on the line is removed.
    EXPECT_TRUE(store(L"W1", 0, 40));
    EXPECT_EQ(codeOf(line), L"") << "who corrects the corner corrects the wall";
}

TEST_F(CodeLineworkTest, WhoIsAskedForTheCodeOfAListedLampReadsThatTheLineRunsThere)
{
    addPoint(L"W1", grid(0, 0), PositionC::CLASS_CONTROL);
    for (const auto& [id, east] : {std::pair(L"L1", 20), {L"L2", 60}}) {
        addPoint(id, grid(0, east), PositionC::CLASS_CONTROL);
        // The lamps get their code through their main point without having been measured, as
        // points of a list have it.
        write([&, id = id] {
            StoreCode({codes[L"TREE"], {}, CodeToStoreT::CF_Replace}, DBCommonFunctionsC::GetMain(id, job),
                      0);
        });
    }
    chooseCode(L"WALL", 1);
    EXPECT_TRUE(store(L"W1", 0, 0));
    const auto told = [this](const wchar_t* id, double east, bool isAsked) {
        StringC text;
        driver.AtModal([&, isAsked] {
            text = driver.Screen().pageMessage;
            if (isAsked)
                driver.AtModal([this] { driver.F(YES); });
            driver.F(1);
        });
        EXPECT_TRUE(store(id, 0, east));
        return text;
    };
    // W1 is listed as well, and from one listed point to the next the line runs without a
    // question; the page with the codes can say so. Behind the new corners W2 and W3 a question
    // follows, and that sentence must be missing.
    EXPECT_EQ(told(L"L1", 20, false), L"The point has another code: choose one. It is a corner either way.");
    EXPECT_EQ(shapeOf(L"Line0001"), "W1-L1");
    for (const auto& [corner, lamp, east] : {std::tuple(L"W2", L"L1", 20), {L"W3", L"L2", 60}}) {
        EXPECT_TRUE(store(corner, 0, 40));
        EXPECT_EQ(told(lamp, east, true), L"The point has another code: choose one.") << "a question follows";
    }
}

TEST_F(CodeLineworkTest, TheFirstValuesOfAKnownPointAreAskedAboutOnlyWhenItLiesElsewhere)
{
    // Both trees are stored without a value first. At 0.2 m the value 1 is simply added. At 40 m
    // it may be another tree, so the page comes up before the values are written.
    for (const auto& [id, east, shown] :
         {std::tuple(L"T1", 0.2, L""), {L"T2", 40.0, L"T2, 40 m away: Another point? ESC, then its id."}}) {
        model->GetEnteredCode().Select(codes[L"TREE"]);
        EXPECT_TRUE(store(id, 0, 0));
        chooseCode(L"TREE", 1);
        StringC asked;
        if (east > 1) {
            driver.AtModal([&] {
                asked = driver.Screen().lines[0].value + L": " + driver.Screen().pageMessage;
                // F5 shows the side of the point, which has no values, and says what storing it
                // would mean. F5 once more goes back, so F1 stores the entered value.
                driver.F(5);
                EXPECT_EQ(driver.Screen().pageMessage,
                          L"The point has no values: STORE leaves it without any.");
                driver.F(5);
                driver.F(1);
            });
        }
        EXPECT_TRUE(store(id, 0, east));
        EXPECT_EQ(asked, shown);
        EXPECT_EQ(AttributeText(StoredValues(*CodeOf(results.GetTechPointRef()))[0]), L"1");
    }
}

TEST_F(CodeLineworkTest, WhoMeasuresACornerAgainWithAnotherCodeReadsTheNewNameOfItsArea)
{
    write([this] {
        add(L"POST", CodeT::IUK_PointCode);
        add(L"GATE", CodeT::IUK_PointCode);
    });
    open().OpenArea(addArea(L"Paddock"));
    chooseCode(L"TREE", 1);
    for (const auto& [id, north, east] : {std::tuple(L"A", 0, 0), {L"B", 0, 50}, {L"C", 50, 50}})
        EXPECT_TRUE(store(id, north, east));
    CloseAll();
    EXPECT_EQ(shapeOf(L"Paddock"), "A-B-C-A");
    // Answers the message after the point was measured again. F1 in the question gives it the new
    // code, which the expectation inside confirms.
    const auto measureAgain = [this](const StringC& id, double north, double east, const StringC& code) {
        chooseCode(code, 1);
        driver.AtModal([this] { driver.F(1); });
        Tell(StringC());
        EXPECT_TRUE(store(id, north, east));
        EXPECT_EQ(CodeOf(results.GetTechPointRef())->GetDescriptor(), codes[code]);
        return GUI::DesktopC::Instance()->GetMessageText();
    };
    // The area takes its name from the code of its last corner. A new code at B, the second of
    // three, changes nothing; at C it does, though the area was closed long before.
    EXPECT_EQ(measureAgain(L"B", 0, 50, L"POST").Find(L"is now"), -1) << "its last corner names it";
    EXPECT_GE(measureAgain(L"C", 50, 50, L"GATE").Find(L"Paddock is now GATE."), 0);
}

TEST_F(CodeLineworkTest, WhatACodeDrawsIsPutRightInItsJob)
{
    struct StepT {
        const wchar_t* linework;
        const char* line;
        const char* area;
    };
    // Each step may first change what TREE draws, then stores the next point without choosing the
    // code again. "Begin line" lets B begin one, "No" leaves the finished line alone but keeps D
    // and E out of it, and "Begin area" begins one at F.
    constexpr StepT STEPS[] = {{nullptr, "none", "none"}, {L"Begin line", "B-B", "none"},
                               {nullptr, "B-C", "none"},  {L"No", "B-C", "none"},
                               {nullptr, "B-C", "none"},  {L"Begin area", "B-C", "F-F-F"}};
    // Opens the codes of the job, finds the code by typing, edits it with F3, and stores with F1.
    const auto putRight = [this](const wchar_t* code, const wchar_t* linework) {
        InstrumentTest::open(new CodesControllerC(job));
        driver.Type(code);
        driver.F(3);
        choose(L"Linework", linework);
        driver.F(1);
    };
    chooseCode(L"TREE", 1);
    wchar_t id[] = L"A";
    for (const StepT& step : STEPS) {
        SCOPED_TRACE(StringC(id).ToNarrow());
        if (step.linework)
            putRight(L"TREE", step.linework);
        EXPECT_TRUE(store(id, 10 * id[0], 5 * (id[0] % 3)));
        EXPECT_EQ(shapeOf(L"Line0001"), step.line);
        EXPECT_EQ(shapeOf(L"Area0001"), step.area);
        ++id[0];
    }
    // Logged points have their own model, in which the wall stays selected. The change of the code
    // in the job has to reach them too: 3 is no corner.
    logged->GetEnteredCode().Select(codes[L"WALL"]);
    logNext(L"1");
    logNext(L"2");
    putRight(L"WALL", L"No");
    logNext(L"3");
    EXPECT_EQ(shapeOf(L"Line0002"), "1-2") << "auto points, too";
}

TEST_F(CodeLineworkTest, ALineBegunByHandIsDrawnAsItsCodeWhichMayHaveNoStyle)
{
    constexpr int CHOSEN = 2, OF_CODE = 1;
    SDI::DisplayAttributesC chosen, ofCode;
    chosen.SetLineStyle(CHOSEN);
    ofCode.SetLineStyle(OF_CODE);
    write([&] {
        codes[L"KERB"]->SetDisplayAttributes(ofCode);
        add(L"DITCH", CodeT::IUK_LineCode);
    });
    // Both lines are made with the chosen style 2. A point of KERB gives its line the style 1 of
    // that code. DITCH has no style, and the one that was chosen must survive.
    for (const auto& [code, style] : {std::pair(L"KERB", OF_CODE), {L"DITCH", CHOSEN}}) {
        write([&] {
            const auto line = addLine(code);
            line->SetDisplayAttributes(chosen);
            OpenAlone(line, DMF_Lines, LINE_OPENED_TOK);
        });
        chooseCode(code, 1);
        store(StringC(L"A") + code, 0, 0);
        EXPECT_EQ(codeOf(code), code);
        EXPECT_EQ(feature(code)->GetDisplayAttributes().GetLineStyle(), style);
    }
}

TEST_F(CodeLineworkTest, WhoGoesBackToALineByItsNumberLeavesItsOtherValues)
{
    // The same steps for a line code and an area code. Strings 1 and 2 have different stones, and
    // returning to a string must not carry over the stone that was used last for the other one.
    for (const auto& [code, lines] :
         {std::pair(L"KERB", std::array{L"Line0001", L"Line0002"}), {L"LAWN", {L"Area0001", L"Area0002"}}}) {
        SCOPED_TRACE(StringC(code).ToNarrow());
        addStone(code);
        const auto stones = [&, &lines = lines] {
            std::string text;
            for (const wchar_t* line : lines)
                text += stoneOf(line) + " ";
            return text;
        };
        const StringC name = code;
        chooseCode(code, 1);
        enterStone(L"slate");
        store(name + L"1", 0, 0);
        chooseCode(code, 2);
        enterStone(L"basalt");
        store(name + L"2", 0, 10);
        // Only the number is entered. Basalt was used last, yet the first line keeps slate, since
        // the user has not typed a stone for it.
        chooseCode(code, 1);
        store(name + L"3", 0, 20);
        EXPECT_EQ(stones(), "slate basalt ");
        chooseCode(L"TREE", 1);
        store(name + L"4", 0, 30);
        chooseCode(code, 2);
        store(name + L"5", 0, 40);
        EXPECT_EQ(stones(), "slate basalt ");

        chooseCode(code, 1);
        // ShowLine() brings the values of the found line to the page. Basalt typed after that is a
        // decision for this line and replaces slate.
        results.ShowLine();
        EXPECT_EQ(model->GetEnteredCode().GetValues().back().GetWStringVal(), L"slate");
        enterStone(L"basalt");
        store(name + L"6", 0, 50);
        EXPECT_EQ(stones(), "basalt basalt ");
    }
}

TEST_F(CodeLineworkTest, WhoGoesBackToAWallByItsNumberGoesOnWithTheValuesOfItsLastPoint)
{
    addStone(L"WALL");
    ConfigCodingModelC settings;
    // Loads what the fixture has stored. Saving a fresh model instead would reset linework and the
    // string attribute.
    settings.LoadData();
    // The last point of the first wall had slate, the one stored last had basalt. With the setting
    // for last used values the wall goes on with its own slate; with the defaults the new point
    // has no stone.
    for (const auto& [begins, stone] : {std::pair(CAT_LastUsed, L"slate"), {CAT_Default, L""}}) {
        SCOPED_TRACE(begins);
        settings.SetAttributesSetting(begins);
        EXPECT_TRUE(settings.SaveData());
        const StringC name = StringC().Format(L"%d", begins);
        chooseCode(L"WALL", 1);
        enterStone(L"slate");
        store(name + L"A", 0, 0);
        chooseCode(L"WALL", 2);
        enterStone(L"basalt");
        store(name + L"B", 0, 10);
        chooseCode(L"WALL", 1);
        results.ShowLine();
        store(name + L"C", 0, 20);
        EXPECT_EQ(StoredValues(*CodeOf(results.GetTechPointRef())).back().GetWStringVal(), stone);
    }
}

TEST_F(CodeLineworkTest, WhatIsEnteredForALineCountsHoweverThePointComesToIt)
{
    addStone(L"KERB");
    chooseCode(L"KERB", 1);
    enterStone(L"slate");
    store(L"A", 0, 0);
    // The line is closed and opened by hand with its code still on the page, so the point joins it
    // as an opened line and not by its string. Granite has to reach the line all the same.
    write([this] {
        CloseAll();
        open().OpenLine(feature(L"Line0001"));
    });
    enterStone(L"granite");
    store(L"B", 0, 10);
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B");
    EXPECT_EQ(stoneOf(L"Line0001"), "granite");

    write([] { CloseAll(); });
    // The logged model gets a copy of code, string and granite. When b is logged after C, it still
    // carries granite, but nobody has entered that for b, and the line keeps the basalt of C.
    logged->GetEnteredCode().Select(codes[L"KERB"], model->GetEnteredCode().GetValues());
    logNext(L"a");
    enterStone(L"basalt");
    store(L"C", 0, 20);
    logNext(L"b");
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B-a-C-b");
    EXPECT_EQ(stoneOf(L"Line0001"), "basalt");
}

TEST_F(CodeLineworkTest, WhatIsFilledInForALoggedPointLeavesTheValuesOfItsLine)
{
    ConfigCodingModelC settings = CodingSettings();
    settings.SetAttributesSetting(CAT_LastUsed);
    EXPECT_TRUE(settings.SaveData());
    addStone(L"KERB", ODM::DbCodeAttributeDescriptorC::CAS_Mandatory);
    // The logged point has the string of the first line but no stone, which is mandatory. What the
    // last used values fill in, basalt from the other line, must not be written to the line that
    // it joins.
    logged->GetEnteredCode().Select(codes[L"KERB"], {DbVariantC(DbVariantC::VT_Long, 1L), DbVariantC()});
    chooseCode(L"KERB", 1);
    enterStone(L"slate");
    store(L"A", 0, 0);
    chooseCode(L"KERB", 2);
    enterStone(L"basalt");
    store(L"B", 0, 10);
    write([this] {
        CloseAll();
        open().OpenLine(feature(L"Line0001"));
    });
    logNext(L"a");
    EXPECT_EQ(shapeOf(L"Line0001"), "A-a");
    EXPECT_EQ(stoneOf(L"Line0001"), "slate");
}

TEST_F(CodeLineworkTest, WhoGivesUpReopeningALineHasEnteredNoneOfItsValues)
{
    // Switches between asking for mandatory values at each point and asking only where one is
    // missing. That page is where the user gives up below.
    const auto confirm = [](ConfigMandatoryAttributeT when) {
        ConfigCodingModelC settings = CodingSettings();
        settings.SetMandatorySetting(when);
        EXPECT_TRUE(settings.SaveData());
    };
    addStone(L"KERB", ODM::DbCodeAttributeDescriptorC::CAS_Mandatory);
    chooseCode(L"KERB", 1);
    enterStone(L"slate");
    store(L"A", 0, 0);
    chooseCode(L"KERB", 2);
    enterStone(L"basalt");
    store(L"B", 0, 10);
    write([] { CloseAll(); });
    confirm(CMA_Always);
    // The point would go on with Line0002, the last one, whose basalt comes to the page. F6 with
    // shift leaves that page and nothing is stored.
    driver.AtModal([this] { driver.F(6, true); });
    EXPECT_FALSE(store(L"C", 0, 20, LWF_ReopenLastLine));
    confirm(CMA_WithoutValue);
    // With the string 1 the point joins the first line. Had the basalt of the abandoned line
    // counted as entered, it would now replace slate.
    model->SetCodeAttributeValue(DbVariantC(DbVariantC::VT_Long, 1L), 0);
    store(L"C", 0, 20);
    EXPECT_EQ(shapeOf(L"Line0001"), "A-C");
    EXPECT_EQ(stoneOf(L"Line0001"), "slate");

    confirm(CMA_Always);
    // Two pages come up one after the other: first the list, where Line0002 is typed, then that of
    // the values, which the user leaves.
    driver.AtModal([this] {
        driver.Type(L"Line0002");
        driver.F(1);
    });
    driver.AtModal([this] { driver.F(6, true); });
    EXPECT_FALSE(store(L"D", 0, 30, LWF_ReopenChosenLine));
    confirm(CMA_WithoutValue);
    model->SetCodeAttributeValue(DbVariantC(DbVariantC::VT_Long, 2L), 0);
    store(L"D", 0, 30);
    EXPECT_EQ(shapeOf(L"Line0002"), "B-D") << "the number entered then counts";
}

TEST_F(CodeLineworkTest, WhoBeginsALineGetsOneThoughAnotherHasTheCode)
{
    struct CaseT {
        const wchar_t* code;
        std::array<const wchar_t*, 3> lines;
        const char* ownCode;
    };
    // All six lines are in one job, so the names of the second case go on with Line0004. A kerb
    // has its code itself; the line of a wall has an empty one.
    constexpr CaseT CASES[] = {{L"KERB", {L"Line0001", L"Line0002", L"Line0003"}, "KERB"},
                               {L"WALL", {L"Line0004", L"Line0005", L"Line0006"}, ""}};
    for (const auto& [code, lines, ownCode] : CASES) {
        SCOPED_TRACE(StringC(code).ToNarrow());
        const auto storeNext = [&, name = StringC(code)](int number, LineworkFlagT linework = LWF_None) {
            EXPECT_TRUE(store(name.Left(1) + StringC().Format(L"%d", number), 0, 10 * number, linework));
        };
        const auto shape = [&](size_t line) {
            std::string text = shapeOf(lines[line]);
            // Takes the first letter of the code out of the ids: "K1-K2" becomes "1-2", and both
            // cases can share the expected shapes.
            std::erase(text, static_cast<char>(code[0]));
            return text;
        };
        // Points 1 and 2 are a finished line, 3 begins the second. Behind the tree 6 returns to
        // the second, the one used last, not to the ended first. At 8 the user asks for a new
        // line, which must win over the second one with the same code and string.
        chooseCode(code, 1);
        storeNext(1, LWF_BeginLine);
        storeNext(2, LWF_EndLine);
        storeNext(3, LWF_BeginLine);
        storeNext(4);
        chooseCode(L"TREE", 1);
        storeNext(5);
        chooseCode(code, 1);
        storeNext(6);
        EXPECT_EQ(shape(0), "1-2");
        EXPECT_EQ(shape(1), "3-4-6") << "the one used last goes on, and no other";
        chooseCode(L"TREE", 1);
        storeNext(7);
        chooseCode(code, 1);
        storeNext(8, LWF_BeginLine);
        EXPECT_EQ(codeOf(lines[2]).ToNarrow(), ownCode);
        storeNext(9);
        EXPECT_EQ(shape(2), "8-9");
    }
}

TEST_F(CodeLineworkTest, ALineOpenedByTheUserWaitsForTheNextPointWhateverItsCode)
{
    chooseCode(L"KERB", 1);
    store(L"A", 0, 0);
    for (const wchar_t* code : {L"TREE", L"KERB", L"WALL"}) {
        SCOPED_TRACE(StringC(code).ToNarrow());
        // The lawn closes what the round before had open, so each code meets only the line that is
        // opened by hand now.
        chooseCode(L"LAWN", 1);
        store(L"X", 0, 5);
        chooseCode(code, 1);
        write([&] {
            CloseAll();
            open().OpenLine(addLine(StringC(L"By hand ") + code));
        });
        store(code, 0, 10);
        EXPECT_EQ(shapeOf(StringC(L"By hand ") + code), (StringC(code) + L"-" + code).ToNarrow());
    }
    // Of the three only KERB is a line code and passes to the line. The first kerb has the same
    // code and string, yet the line opened by hand comes before it and it stays with its single
    // point.
    EXPECT_EQ(codeOf(L"By hand KERB"), L"KERB");
    EXPECT_EQ(shapeOf(L"Line0001"), "A-A");
}

TEST_F(CodeLineworkTest, AutoPointsAndOthersGoOnWithTheirOwnLines)
{
    // Without a number nothing but the order tells which line is whose.
    logged->GetEnteredCode().Select(codes[L"WALL"]);
    logNext(L"a");
    chooseCode(L"TREE", 1);
    store(L"A", 0, 0);
    logNext(L"b");
    store(L"B", 0, 10);
    logNext(L"c");
    EXPECT_EQ(shapeOf(L"Line0001"), "a-b-c") << "trees beside a wall are no corners of it";

    model->GetEnteredCode().Select(codes[L"KERB"]);
    store(L"C", 0, 20);
    logNext(L"d");
    store(L"D", 0, 30);
    logNext(L"e");
    EXPECT_EQ(shapeOf(L"Line0001"), "a-b-c-d-e");
    EXPECT_EQ(shapeOf(L"Line0002"), "C-D");
    EXPECT_EQ(codeOf(L"Line0001"), L"");

    // With the same code they draw one line.
    model->GetEnteredCode().Select(codes[L"WALL"]);
    // The user now chooses the code of the logged line. E and F join it between the logged points,
    // and no second wall begins.
    store(L"E", 0, 40);
    logNext(L"f");
    store(L"F", 0, 50);
    EXPECT_EQ(shapeOf(L"Line0001"), "a-b-c-d-e-E-f-F");
    // F is the last corner that the user brought. When he changes to trees the logging goes on
    // with g, so F must not have been marked as an end.
    const auto last = results.GetTechPointRef();
    model->GetEnteredCode().Select(codes[L"TREE"]);
    store(L"G", 0, 60);
    logNext(L"g");
    EXPECT_EQ(shapeOf(L"Line0001"), "a-b-c-d-e-E-f-F-g");
    EXPECT_NE(MarkOf(last), LWF_EndLine) << "the line does not end where the user leaves it";
}

TEST_F(CodeLineworkTest, CurvesAlsoBeginAndEndWhereTheCodeIsChosen)
{
    chooseCode(L"KERB", 1);
    store(L"A", 0, 0);
    chooseCode(L"KERB", 2);
    // The curve begins at B and has C in the middle. D belongs to the other string and comes in
    // between, yet E has to complete the curve: "B(C)E".
    store(L"B", 0, 10, LWF_ThreePointCurve);
    store(L"C", 5, 20, LWF_Continue);
    chooseCode(L"KERB", 1);
    store(L"D", 5, 30, LWF_Continue);
    chooseCode(L"KERB", 2);
    store(L"E", 0, 40, LWF_Continue);
    EXPECT_EQ(shapeOf(L"Line0002"), "B(C)E");
    chooseCode(L"KERB", 1);
    store(L"F", 0, 50, LWF_EndLine);
    EXPECT_EQ(shapeOf(L"Line0001"), "A-D-F");
    // F ended the first line, and choosing string 1 had closed the second.
    EXPECT_EQ(open().GetOpenLinesCount(), 0);
}

TEST_F(CodeLineworkTest, CurvesAndSplinesGoOnThoughOthersAreDrawnInBetween)
{
    struct StepT {
        const wchar_t* ofLine;
        LineworkFlagT curve;
        const wchar_t* ofArea;
        LineworkFlagT spline;
    };
    // Each row stores a point of the kerb and then one of the lawn, so every step interrupts the
    // other feature. The curve runs from B through C to D, the spline from b to e.
    constexpr StepT STEPS[] = {
        {L"A", LWF_None, L"a", LWF_None},      {L"B", LWF_ThreePointCurve, L"b", LWF_BeginSpline},
        {L"C", LWF_Continue, L"c", LWF_None},  {L"D", LWF_None, L"d", LWF_Continue},
        {L"E", LWF_None, L"e", LWF_EndSpline}, {L"F", LWF_None, L"f", LWF_None},
    };
    for (const StepT& step : STEPS) {
        chooseCode(L"KERB", 1);
        // Odd letters lie 5 m further north than even ones. The three points of the curve thus do
        // not lie on a straight line.
        EXPECT_TRUE(store(step.ofLine, 5 * (step.ofLine[0] % 2), 10 * step.ofLine[0], step.curve));
        chooseCode(L"LAWN", 1);
        EXPECT_TRUE(store(step.ofArea, 5 * (step.ofArea[0] % 2), 10 * step.ofArea[0], step.spline));
    }
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B(C)D-E-F");
    EXPECT_EQ(shapeOf(L"Area0001"), "a-b(c)(d)e-f-a");
}

TEST_F(CodeLineworkTest, WhoGoesBackToASplineByItsNumberCanEndIt)
{
    const std::unique_ptr<GUI::ComboLineCtrlC> line(
        ComboLineFactoryContainerC::Instance()->CreateComboLineCtrl(LINE_LINEWORK, model.get()));
    char id = 'A';
    // Works through the control on the page: ShowLine() first updates what can be chosen for the
    // line of this string, then the wanted entry must be there to be selected.
    const auto storeNext = [&](const wchar_t* code, long string, LineworkFlagT linework = LWF_None) {
        chooseCode(code, string);
        results.ShowLine();
        if (linework != LWF_None) {
            EXPECT_TRUE(line->GetComboBoxInputCtrl()->SetSelectedId(linework)) << id;
        }
        EXPECT_TRUE(store(StringC(std::wstring(1, static_cast<wchar_t>(id))), 5 * (id % 2), 10 * id));
        ++id;
    };
    for (const auto& [spline, other] : {std::pair(L"KERB", L"KERB"), {L"LAWN", L"TREE"}}) {
        for (const auto linework : {LWF_None, LWF_BeginSpline, LWF_None, LWF_EndSpline, LWF_None}) {
            storeNext(spline, 1, linework);
            storeNext(other, 2);
        }
    }
    EXPECT_EQ(shapeOf(L"Line0001"), "A-C(E)G-I");
    EXPECT_EQ(shapeOf(L"Area0001"), "K-M(O)Q-S-K");
}

TEST_F(CodeLineworkTest, WhoReopensALineThatEndsInASplineGoesOnWithIt)
{
    chooseCode(L"KERB", 1);
    store(L"A", 0, 0, LWF_BeginSpline);
    // The line still has a spline open at its end, so the page offers to go on with it.
    store(L"B", 5, 10, LWF_ReopenLastLine);
    EXPECT_EQ(model->GetLineworkValue(), LWF_ContinueSpline);
    // Closing the line by hand also ends the spline. When it is reopened, the next point goes on
    // with a plain line.
    open().CloseAllLines();
    store(L"C", 0, 20, LWF_ReopenLastLine);
    EXPECT_EQ(model->GetLineworkValue(), LWF_Continue) << "closed by hand";
}

TEST_F(CodeLineworkTest, BesideLoggedPointsTheUserDrawsAsWithoutThem)
{
    logged->GetEnteredCode().Select(codes[L"WALL"]);
    logNext(L"a");
    EXPECT_EQ(open().GetOpenLinesCount(), 1) << "what is logged can be closed while nothing else is open";
    chooseCode(L"KERB", 1);
    // Logs a point of the other line after each point of the kerb. GetOnlyOpen() has to name the
    // line of the user before and after that, as if nothing were being logged.
    const auto storeAndLog = [&](const wchar_t* id, double north, LineworkFlagT linework) {
        EXPECT_TRUE(store(id, north, 10 * id[0], linework));
        const auto kerb = open().GetOnlyOpen(DMF_Lines);
        logNext(StringC(L"a") + id);
        EXPECT_EQ(open().GetOnlyOpen(DMF_Lines), kerb);
    };
    storeAndLog(L"B", 0, LWF_None);
    storeAndLog(L"C", 0, LWF_ThreePointCurve);
    storeAndLog(L"D", 5, LWF_Continue);
    storeAndLog(L"E", 0, LWF_Continue);
    // Ending and reopening must refer to the kerb too, although a logged point was stored after
    // its last corner but one.
    EXPECT_TRUE(store(L"F", 0, 700, LWF_EndLine));
    EXPECT_TRUE(store(L"G", 0, 710, LWF_ReopenLastLine));
    logNext(L"g");
    EXPECT_EQ(shapeOf(L"Line0002"), "B-C(D)E-F-G");

    // The line opened by hand takes H, the next point of the user. The point h is logged in
    // between and returns to the wall.
    write([&] {
        CloseAll();
        open().OpenLine(addLine(L"By hand"));
    });
    logNext(L"h");
    EXPECT_TRUE(store(L"H", 0, 720));
    EXPECT_EQ(shapeOf(L"By hand"), "H-H");

    // Without a code the points of the user draw nothing, and the logged ones still find their
    // line.
    model->GetEnteredCode().Select(ODM::DbCodeDescriptorRefC());
    for (const wchar_t* id : {L"I", L"J"}) {
        EXPECT_TRUE(store(id, 0, 10 * id[0]));
        logNext(StringC(L"a") + id);
    }
    EXPECT_EQ(shapeOf(L"Line0001"), "a-aB-aC-aD-aE-g-h-aI-aJ");

    chooseCode(L"KERB", 2);
    EXPECT_TRUE(store(L"K", 0, 750));
    // The logged line is deleted while it is in use. The next logged point must cope with that,
    // and the kerb is what remains counted as open.
    EXPECT_TRUE(DeleteFeature(feature(L"Line0001"), job));
    logNext(L"k");
    EXPECT_EQ(open().GetOpenLinesCount(), 1);
}

TEST_F(CodeLineworkTest, WhoEndsHisLineHearsItThoughAnotherIsBeingLogged)
{
    // Keeps the smallest count that the observers were told. It starts at 9, above what can be
    // open here.
    struct TellerC : OBS::CommandC {
        void OnChange(unsigned short count, unsigned long) { fewest = std::min(fewest, count); }
        unsigned short fewest = 9;
    } teller;
    logged->GetEnteredCode().Select(codes[L"WALL"]);
    logNext(L"a");
    chooseCode(L"TREE", 1);
    store(L"A", 0, 0, LWF_BeginLine);
    // Attached only now, so the counts told while the line began do not matter. The user ends his
    // line and has to be told 0 at some moment, although the count is 1 again afterwards because
    // the logged line is still open.
    OBS::ObserverC observer(&teller, &TellerC::OnChange);
    observer.Attach(open().GetOpenLinesCountSubject());
    store(L"B", 0, 10, LWF_EndLine);
    EXPECT_EQ(teller.fewest, 0) << "the page would end the logged one next";
    EXPECT_EQ(open().GetOpenLinesCount(), 1);
}

TEST_F(CodeLineworkTest, WhoEndsALineBeginsANewOneThoughOneOfItsCodeWasLogged)
{
    // First round: Xa and Xb are logged as Line0001, X1 and X2 join and end it, and X3 begins
    // Line0002. In the second round the kerb is Line0003 and the logged wall Line0004, so the new
    // one is Line0005.
    for (const auto& [before, line] : {std::pair(L"", L"Line0002"), {L"KERB", L"Line0005"}}) {
        SCOPED_TRACE(StringC(before).ToNarrow());
        const StringC name = StringC(L"X") + before;
        if (*before) {
            model->GetEnteredCode().Select(codes[before]);
            store(name + L"0", 0, 0);
        }
        logged->GetEnteredCode().Select(codes[L"WALL"]);
        logNext(name + L"a");
        logNext(name + L"b");
        model->GetEnteredCode().Select(codes[L"WALL"]);
        store(name + L"1", 0, 10);
        store(name + L"2", 0, 20, LWF_EndLine);
        store(name + L"3", 0, 30);
        store(name + L"4", 0, 40, LWF_EndLine);
        EXPECT_EQ(shapeOf(line), (name + L"3-" + name + L"4").ToNarrow());
    }
    EXPECT_EQ(shapeOf(L"Line0001"), "Xa-Xb-X1-X2") << "both draw one line";
}

TEST_F(CodeLineworkTest, ALineThatTheUserEndsHasEndedForLoggedPointsToo)
{
    for (const wchar_t* code : {L"WALL", L"KERB"}) {
        const StringC name = code;
        SCOPED_TRACE(name.ToNarrow());
        model->GetEnteredCode().Select(codes[name]);
        logged->GetEnteredCode().Select(codes[name]);
        store(name + L"1", 0, 0);
        logNext(name + L"2");
        // Remembered while it is open, since after the end there is no open line from which to
        // take its name.
        const auto byPoint = open().GetOnlyOpen(DMF_Lines);
        store(name + L"3", 0, 10, LWF_EndLine);
        EXPECT_EQ(open().GetOpenLinesCount(), 0);
        // The line was ended by point 3, so 4 has to begin a new one even though it is logged. It
        // is then ended with the key instead, and 7 must not join it either.
        logNext(name + L"4");
        store(name + L"5", 0, 20);
        logNext(name + L"6");
        const auto byKey = open().GetOnlyOpen(DMF_Lines);
        open().CloseAllLines();
        EXPECT_EQ(open().GetOpenLinesCount(), 0);
        logNext(name + L"7");
        EXPECT_EQ(shapeOf(byPoint->GetFeatureId()), (name + L"1-" + name + L"2-" + name + L"3").ToNarrow());
        EXPECT_EQ(shapeOf(byKey->GetFeatureId()), (name + L"4-" + name + L"5-" + name + L"6").ToNarrow());
    }
}

TEST_F(CodeLineworkTest, LoggedPointsWithoutACodeLeaveALineWhoseLastCornerHasNone)
{
    for (const wchar_t* code : {L"KERB", L"WALL", L"TREE"}) {
        const StringC name = code;
        SCOPED_TRACE(name.ToNarrow());
        model->GetEnteredCode().Select(codes[name]);
        store(name + L"1", 0, 0, LWF_BeginLine);
        // The line was begun on purpose with each of the three codes, also with TREE, which draws
        // nothing by itself.
        const auto line = open().GetOnlyOpen(DMF_Lines);
        // The survey was left and begun again.
        model->GetEnteredCode().Select(ODM::DbCodeDescriptorRefC());
        model->SetCodeChangedSinceLastMeas(false);
        store(name + L"2", 0, 10);
        logNext(name + L"3");
        EXPECT_EQ(shapeOf(line->GetFeatureId()), (name + L"1-" + name + L"2").ToNarrow());
    }
}

TEST_F(CodeLineworkTest, ALineOpenedAndClosedAgainByHandBringsNoTreeIntoTheWall)
{
    chooseCode(L"WALL", 1);
    store(L"A", 0, 0);
    chooseCode(L"WALL", 2);
    store(L"B", 0, 10);
    // Opening and closing the first wall leaves no trace. If the user were still taken for one who
    // has opened something by hand, the tree C would become a corner of the second wall.
    open().OpenLine(feature(L"Line0001"));
    open().CloseLine(feature(L"Line0001"));
    chooseCode(L"TREE", 1);
    store(L"C", 0, 20);
    EXPECT_EQ(shapeOf(L"Line0002"), "B-B");
}

TEST_F(CodeLineworkTest, WhatTheUserHasOpenedTakesTheNextPointOfAnotherCodeAlone)
{
    // In both rounds a kerb is begun, then a wall, and the kerb is opened again by hand. The third
    // point goes to the kerb alone, with its own code as well as with that of a tree, which is
    // asked about.
    for (const wchar_t* code : {L"KERB", L"TREE"}) {
        const StringC name = code;
        SCOPED_TRACE(name.ToNarrow());
        model->GetEnteredCode().Select(codes[L"KERB"]);
        store(name + L"1", 0, 0, LWF_BeginLine);
        const auto kerb = open().GetOnlyOpen(DMF_Lines);
        model->GetEnteredCode().Select(codes[L"WALL"]);
        // In the second round the job already has Line0002, a wall that was cut by the kerb, so
        // its code first asks whether it goes on. NO begins Line0004.
        if (name == L"TREE")
            answerCut(L"Line0002 (WALL)", NO);
        store(name + L"2", 0, 10);
        const auto wall = open().GetOnlyOpen(DMF_Lines);
        open().OpenLine(kerb);
        model->GetEnteredCode().Select(codes[name]);
        if (name == L"TREE")
            answerCut(L"Line0003 (KERB)", YES);
        store(name + L"3", 0, 20);
        EXPECT_EQ(shapeOf(kerb->GetFeatureId()), (name + L"1-" + name + L"3").ToNarrow());
        EXPECT_EQ(shapeOf(wall->GetFeatureId()), (name + L"2-" + name + L"2").ToNarrow());
    }
}

TEST_F(CodeLineworkTest, OfLinesOpenedByHandOnlyThatOfTheCodeGoesOnAndThoseWithoutOne)
{
    showLinework();
    const auto measure = [&](const wchar_t* code, const wchar_t* id, double east) {
        chooseCode(code, 1);
        results.ShowLine();
        EXPECT_TRUE(store(id, 0, east));
        OBS::Settle();
    };
    measure(L"KERB", L"A", 0);
    measure(L"WALL", L"B", 10);
    measure(L"TREE", L"C", 20);
    const auto openAll = [&] {
        write([&] {
            for (const wchar_t* line : {L"Line0001", L"Line0002", L"Plot"})
                open().OpenLine(feature(line));
        });
    };
    write([&] { addLine(L"Plot"); });
    openAll();
    // Three lines are open: a kerb, a wall and one without a code. The point of KERB joins the
    // first and the last, while the wall is closed and named in the message.
    measure(L"KERB", L"D", 30);
    EXPECT_EQ(driver.Screen().message, L"Other code: Line0002 (WALL) closed.");
    EXPECT_EQ(shapeOf(L"Line0001"), "A-D");
    EXPECT_EQ(shapeOf(L"Line0002"), "B-B");
    EXPECT_EQ(shapeOf(L"Plot"), "D-D");
    // The wall was closed by another code, so its own code asks about it. NO begins Line0003,
    // which the question about G then names.
    answerCut(L"Line0002 (WALL)", NO);
    measure(L"WALL", L"E", 40);

    open().OpenLine(feature(L"Line0001"));
    measure(L"KERB", L"F", 50);
    answerCut(L"Line0003 (WALL)", NO);
    measure(L"WALL", L"G", 60);

    open().CloseAllLines();
    openAll();
    // TREE draws nothing and therefore cannot choose among the open lines. After one YES the point
    // becomes a corner of all of them.
    answerCut(L"Line0001 (KERB)", YES);
    measure(L"TREE", L"H", 70);
    EXPECT_EQ(shapeOf(L"Line0001"), "A-D-F-H") << "a code that draws nothing does not choose";
    EXPECT_EQ(shapeOf(L"Line0002"), "B-H");
}

TEST_F(CodeLineworkTest, AProgramAboveTheSurveyDrawsItsOwnLines)
{
    using ProgramC = LinesAreasManagerC::ProgramC;
    // Lists what the program on top sees as open, in the order of the manager.
    const auto openIds = [] {
        std::string ids;
        ODM::DbFeatureRefC line;
        for (bool more = open().GetOpenLineFirst(line); more; more = open().GetOpenLineNext(line))
            ids += line->GetFeatureId().ToNarrow() + " ";
        return ids;
    };
    logged->GetEnteredCode().Select(codes[L"WALL"]);
    logNext(L"a");
    chooseCode(L"KERB", 1);
    store(L"A", 0, 0);
    // Line0001 is logged, Line0002 is the one of the user. A program that logs sees the former;
    // one that does not sees neither.
    for (const bool isLogging : {true, false}) {
        SCOPED_TRACE(isLogging);
        auto program = std::make_unique<ProgramC>(isLogging);
        EXPECT_EQ(openIds(), isLogging ? "Line0001 " : "");
        // A second program starts above the first and opens a line. The lower one is destroyed
        // first, which must not disturb the line of the upper one; after both are gone the survey
        // has its kerb back.
        auto above = std::make_unique<ProgramC>(false);
        open().OpenLine(feature(L"Line0001"));
        // Not in the order in which they began.
        program.reset();
        EXPECT_EQ(openIds(), "Line0001 ");
        above.reset();
        EXPECT_EQ(openIds(), "Line0002 ");
    }
    logNext(L"b");
    store(L"B", 0, 10);
    EXPECT_EQ(shapeOf(L"Line0001"), "a-b");
    EXPECT_EQ(shapeOf(L"Line0002"), "A-B");

    // A line that the user opened beforehand waits for the next point, so the program does see it.
    // Closed there, by itself or with all others, it must not come back in the survey beneath.
    for (const StringC id : {L"By hand", L"Another"}) {
        write([&] { OpenAlone(addLine(id), DMF_Lines, LINE_OPENED_TOK); });
        {
            const ProgramC program(false);
            EXPECT_EQ(openIds(), id.ToNarrow() + " ") << "he has opened it for the next point";
            id == L"By hand" ? open().CloseLine(feature(id)) : open().CloseAllLines();
        }
        EXPECT_EQ(openIds(), "Line0001 ") << "closed in the program, it is closed";
    }
}

TEST_F(CodeLineworkTest, AfterAStartTheJobNamesWhatWasOpenedForTheNextPoint)
{
    struct CaseT {
        StringC since;
        bool isNamed;
        // What happens between opening the line and the restart. Cleanup() stands for the restart:
        // it drops what is open in memory, so only the job can still name the line.
        std::function<void(const ODM::DbFeatureRefC& line)> act;
    };
    // A point uses the line up, closing or deleting it withdraws it, and a program or a mere
    // restart changes nothing. An auto point that is logged right after opening uses it up, but
    // one logged after a restart does not.
    const CaseT CASES[] = {
        {L"Nothing", true, [](const auto&) {}},
        {L"Opened again", true, [](const auto& line) { open().OpenAgain(DMF_Lines, line); }},
        {L"Closed", false, [](const auto& line) { open().CloseLine(line); }},
        {L"Deleted", false, [this](const auto& line) { DeleteFeature(line, job); }},
        {L"A point", false, [this](const auto&) { store(L"P1", 0, 0); }},
        {L"An auto point", false, [this](const auto&) { logNext(L"a1"); }},
        {L"A program", true, [](const auto&) { const LinesAreasManagerC::ProgramC program(false); }},
        {L"A start", true, [](const auto&) { LinesAreasManagerC::Cleanup(); }},
        {L"A start and a point", false,
         [this](const auto&) {
             LinesAreasManagerC::Cleanup();
             store(L"P2", 0, 10);
         }},
        {L"A start and an auto point", true,
         [this](const auto&) {
             LinesAreasManagerC::Cleanup();
             logNext(L"a2");
         }},
    };
    for (const auto linework : {CL_On, CL_Off}) {
        ConfigCodingModelC settings = CodingSettings();
        settings.SetLinework(linework);
        EXPECT_TRUE(settings.SaveData());
        for (const auto& [since, isNamed, act] : CASES) {
            // A common point first, so there is a last point that the job can refer to even when
            // the case stores none.
            store(L"Before", 0, 20);
            ODM::DbFeatureRefC line;
            write([&] { line = addLine(since + (linework == CL_On ? L"" : L", linework off")); });
            open().OpenLine(line);
            act(line);
            LinesAreasManagerC::Cleanup();
            TransactionManagerC::Read([&] {
                const unsigned long last = results.GetTechPointRef().GetUniqueId();
                // The size is compared with a bool: exactly one line is named, or none.
                EXPECT_EQ(GetOpenedByHand(job, last).size(), isNamed) << since.ToNarrow();
            });
        }
    }
}

TEST_F(CodeLineworkTest, LoggedPointsGoOnWithTheLineOfTheirCode)
{
    for (const auto& [code, line] : {std::pair(L"WALL", L"Line0001"), {L"KERB", L"Line0002"}}) {
        const StringC name = code;
        model->GetEnteredCode().Select(codes[name]);
        logged->GetEnteredCode().Select(codes[name]);
        // The user stores the first and the last point, and two are logged in between. With the
        // same code all four make one line, both for a point code and for a line code.
        store(name + L"1", 0, 0);
        logNext(name + L"2");
        logNext(name + L"3");
        store(name + L"4", 0, 10);
        EXPECT_EQ(shapeOf(line), (name + L"1-" + name + L"2-" + name + L"3-" + name + L"4").ToNarrow());
    }
}

TEST_F(CodeLineworkTest, LoggedPointsGoBackToTheirLineThoughTheUserHasDrawnAnotherOfTheirCode)
{
    // Chooses the code for the logged points as if anew. Without the flag the points would simply
    // go on, and the search for a line with this code would not be tested.
    const auto chooseForLogged = [this] {
        logged->GetEnteredCode().Select(codes[L"KERB"], {DbVariantC(DbVariantC::VT_Long, 1L)});
        logged->SetCodeChangedSinceLastMeas(true);
    };
    chooseForLogged();
    logNext(L"a");
    chooseCode(L"KERB", 1);
    // Begins a line of his own on purpose, since the same code and string would otherwise join the
    // logged one. The logged code must then find Line0001 again, although Line0002 was used later.
    store(L"A", 0, 0, LWF_BeginLine);
    store(L"B", 0, 10);
    chooseCode(L"TREE", 1);
    store(L"C", 0, 20);
    logNext(L"b");
    chooseForLogged();
    logNext(L"c");
    EXPECT_EQ(shapeOf(L"Line0001"), "a-b-c");
    EXPECT_EQ(shapeOf(L"Line0002"), "A-B");
}

TEST_F(CodeLineworkTest, AutoPointsGoOnWithTheirLineBesideOneForOffsetPoints)
{
    ODM::DbFeatureRefC bank;
    write([&] { bank = addLine(L"Bank"); });
    open().OpenLine(bank);
    model->GetEnteredCode().Select(codes[L"WALL"]);
    store(L"A", 0, 0);
    // Changed only after A has been stored. From here on the bank asks for another kind of point
    // than the logged ones are, so these have to draw a line of their own.
    write([&] { bank->SetStoredPointKind(ODM::DbFeatureC::SPK_Offset1); });
    logged->GetEnteredCode().Select(codes[L"WALL"]);
    for (const wchar_t* const point : {L"a", L"b", L"c"})
        logNext(point);
    EXPECT_EQ(shapeOf(L"Line0001"), "a-b-c") << "both are drawn with the same code";
}

TEST_F(CodeLineworkTest, WhatTheUserOpensBesideLoggedPointsIsHis)
{
    ODM::DbFeatureRefC old;
    write([&] { old = addLine(L"Old"); });
    logged->GetEnteredCode().Select(codes[L"WALL"]);
    logNext(L"a");
    logNext(L"b");
    // Opened after two points were logged, and next comes a point of the user. The line is his
    // from then on, and c returns to the wall.
    open().OpenLine(old);
    store(L"A", 0, 0);
    logNext(L"c");
    store(L"B", 0, 10);
    EXPECT_EQ(shapeOf(L"Old"), "A-B");
    EXPECT_EQ(shapeOf(L"Line0001"), "a-b-c");

    // A new one ends his, and only his.
    for (const auto& [line, first, last] : {std::tuple(L"New", L"C", L"D"), {L"Newer", L"E", L"F"}}) {
        // Opening a line alone closes the others of the user but not the logged one, which
        // collects Ca and Ea on the way.
        write([&, id = StringC(line)] { OpenAlone(addLine(id), DMF_Lines, LINE_OPENED_TOK); });
        store(first, 0, 20);
        logNext(StringC(first) + L"a");
        store(last, 0, 30);
        EXPECT_EQ(shapeOf(line), (StringC(first) + L"-" + last).ToNarrow());
        open().CloseAllLines();
    }
    EXPECT_EQ(shapeOf(L"Line0001"), "a-b-c-Ca-Ea");
}

TEST_F(CodeLineworkTest, WhoOnlyLogsGoesOnWithTheLineThatHeMakes)
{
    for (const wchar_t* code : {L"", L"WALL"}) {
        const StringC id = StringC(L"New") + code;
        SCOPED_TRACE(id.ToNarrow());
        if (*code)
            logged->GetEnteredCode().Select(codes[code]);
        // There is no point of the user at all, so the line that he opens is meant for the logged
        // ones, with or without a code. The second line of a round ends the first.
        for (const wchar_t* number : {L"1", L"2"}) {
            write([&] { OpenAlone(addLine(id + number), DMF_Lines, LINE_OPENED_TOK); });
            logNext(id + L"a" + number);
            logNext(id + L"b" + number);
            EXPECT_EQ(shapeOf(id + number), (id + L"a" + number + L"-" + id + L"b" + number).ToNarrow());
        }
    }
}

TEST_F(CodeLineworkTest, ANewLineLeavesTheAreaBeingLogged)
{
    logged->GetEnteredCode().Select(codes[L"LAWN"]);
    logNext(L"a");
    chooseCode(L"KERB", 1);
    store(L"A", 0, 0);
    // A new line replaces the kerb of the user. The area is of another kind and belongs to the
    // logged points, so b still becomes its corner.
    write([&] { OpenAlone(addLine(L"New"), DMF_Lines, LINE_OPENED_TOK); });
    store(L"B", 0, 10);
    logNext(L"b");
    EXPECT_EQ(shapeOf(L"Area0001"), "a-b-a");
    EXPECT_EQ(shapeOf(L"New"), "B-B");
}

TEST_F(CodeLineworkTest, ANewLineIsForLoggedPointsOnlyWhenTheyHaveNoOtherCode)
{
    struct CaseT {
        const wchar_t* code;
        const wchar_t* loggedCode;
        const char* shape;
    };
    // "a" is the logged point and "A" that of the user. Both join when the logged one has no code
    // or the same one. With another code it stays out, and a line without a code takes only the
    // coded logged point.
    constexpr CaseT CASES[] = {
        {L"KERB", L"", "a-A"}, {L"KERB", L"WALL", "A-A"}, {L"", L"WALL", "a-a"}, {L"KERB", L"KERB", "a-A"}};
    int number = 0;
    for (const auto& [code, loggedCode, shape] : CASES) {
        SCOPED_TRACE(++number);
        const StringC end = StringC().Format(L"%d", number);
        LinesAreasManagerC::Cleanup();
        // For an empty name the map makes a null entry, which selects no code.
        model->GetEnteredCode().Select(codes[code]);
        store(L"X" + end, 0, 0);
        write([&, id = StringC(code)] {
            CloseAll();
            const auto line = addLine(L"New" + end);
            EnteredCodeC entered;
            entered.Select(codes[id]);
            if (!id.IsEmpty())
                StoreCode(*TakeCode(entered, true), line, 0);
            open().OpenLine(line);
        });
        // An empty entry leaves the logged code as it was, so the case without one has to come
        // first, before another case has selected a code.
        if (*loggedCode)
            logged->GetEnteredCode().Select(codes[loggedCode]);
        logNext(L"a" + end);
        store(L"A" + end, 0, 10);
        std::string text = shapeOf(L"New" + end);
        std::erase(text, static_cast<char>('0' + number));
        EXPECT_EQ(text, shape);
    }
}

TEST_F(CodeLineworkTest, PointCodesStringLines)
{
    chooseCode(L"WALL", 7);
    EXPECT_TRUE(store(L"A", 0, 0));
    OBS::Settle();
    EXPECT_TRUE(store(L"B", 0, 5));
    // The tree closes the wall, and D finds it again by code and string although the line itself
    // has no code: its corners tell.
    chooseCode(L"TREE", 1);
    EXPECT_TRUE(store(L"C", 0, 10));
    chooseCode(L"WALL", 7);
    EXPECT_TRUE(store(L"D", 0, 20));
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B-D");
    EXPECT_EQ(codeOf(L"Line0001"), L"") << "it stays on the points";
    EXPECT_EQ(DBCommonFunctionsC::GetCodeDescriptor(results.GetTechPointRef())->GetCodeId(), L"WALL");

    // One that got a code in Data goes on, too.
    write([this] { StoreCode({codes[L"KERB"], {}, CodeToStoreT::CF_Replace}, feature(L"Line0001"), 0); });
    chooseCode(L"TREE", 1);
    EXPECT_TRUE(store(L"H", 0, 25));
    chooseCode(L"WALL", 7);
    EXPECT_TRUE(store(L"I", 0, 30));
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B-D-I");

    // So does one that had only its first point then.
    chooseCode(L"WALL", 8);
    EXPECT_TRUE(store(L"J", 60, 0));
    write([this] { StoreCode({codes[L"KERB"], {}, CodeToStoreT::CF_Replace}, feature(L"Line0002"), 0); });
    chooseCode(L"TREE", 1);
    EXPECT_TRUE(store(L"K", 60, 5));
    chooseCode(L"WALL", 8);
    EXPECT_TRUE(store(L"L", 60, 10));
    EXPECT_EQ(shapeOf(L"Line0002"), "J-L");

    // Whoever types -0 means 0.
    for (const auto& [id, code, string] :
         {std::tuple(L"E", L"WALL", -0.0), {L"F", L"TREE", 0.0}, {L"G", L"WALL", 0.0}}) {
        chooseCode(code, 1);
        model->SetCodeAttributeValue(DbVariantC(DbVariantC::VT_Double, string), 0);
        EXPECT_TRUE(store(id, 30, id[0]));
    }
    EXPECT_EQ(shapeOf(L"Line0003"), "E-G");
}

TEST_F(CodeLineworkTest, OtherStringsDoNotJoinALineOfTheSameId)
{
    // This template names a line after code and string. Code 10 with string 11 and code 101 with
    // string 1 both give "1011", so the name alone cannot tell which line is meant.
    useTemplate(CCF::IDG::HANDLE_CODE_STRING);
    write([this] {
        for (const wchar_t* id : {L"10", L"101"})
            add(id, CodeT::IUK_PointCode)->SetStringableFlag(CodeT::SF_Lines);
    });
    chooseCode(L"10", 11);
    EXPECT_TRUE(store(L"A", 0, 0));
    chooseCode(L"TREE", 1);
    EXPECT_TRUE(store(L"B", 0, 5));
    chooseCode(L"10", 11);
    EXPECT_TRUE(store(L"C", 0, 10));
    EXPECT_EQ(shapeOf(L"1011"), "A-C");

    chooseCode(L"101", 1);
    // The name is taken by the other code. The user agrees to enter one and types "Wall"; later
    // the same code and string have to find the line under that name.
    answer(1);
    driver.AtModal([this] {
        type(L"Wall");
        driver.F(1);
    });
    EXPECT_TRUE(store(L"D", 50, 0));
    chooseCode(L"TREE", 1);
    EXPECT_TRUE(store(L"E", 50, 5));
    chooseCode(L"101", 1);
    EXPECT_TRUE(store(L"F", 50, 10));
    EXPECT_EQ(shapeOf(L"1011"), "A-C");
    EXPECT_EQ(shapeOf(L"Wall"), "D-F");

    // Whose only point was wrong goes on with its line.
    chooseCode(L"10", 12);
    EXPECT_TRUE(store(L"G", 90, 0));
    // The only corner of 1012 is deleted and its code ended. The line has kept its name, and the
    // same string goes on with it.
    write([this] {
        const auto wrong = results.GetTechPointRef();
        wrong->ModifyStatus(ODM::DbTechnicalPointC::ST_Deleted, 0);
        EndCodeWithoutPoints(wrong->GetAbstractPoint(), job);
    });
    chooseCode(L"TREE", 1);
    EXPECT_TRUE(store(L"H", 90, 5));
    chooseCode(L"10", 12);
    EXPECT_TRUE(store(L"I", 90, 10));
    EXPECT_EQ(shapeOf(L"1012"), "G-I");
}

TEST_F(CodeLineworkTest, NoPointIsStoredWithoutItsCodeWhenLineworkIsOff)
{
    chooseCode(L"KERB", 1);
    // A fresh model has linework switched off. The line code could then neither draw nor stay on
    // the point, so storing is refused instead of dropping the code silently.
    ConfigCodingModelC settings;
    EXPECT_TRUE(settings.SaveData());
    EXPECT_FALSE(store(L"A", 0, 0));
    chooseCode(L"TREE", 1);
    EXPECT_TRUE(store(L"A", 0, 0));

    chooseCode(L"KERB", 1);
    // For an auto point the rule is turned round: a point without its code is better than no
    // point.
    results.SetApplicationSource(PositionC::SOURCE_GNSS_AUTO_POINT);
    EXPECT_TRUE(store(L"B", 0, 0)) << "nobody may be there who could choose another code";
    EXPECT_TRUE(DBCommonFunctionsC::GetCodeDescriptor(results.GetTechPointRef()).IsNull());
}

TEST_F(CodeLineworkTest, ALineOpenedAgainTakesNoCodeAwayThatItDoesNotBring)
{
    write([this] { addLine(L"Bare"); });
    const auto codeOfPoint = [this] {
        return CodeOf(results.GetTechPointRef())->GetDescriptor()->GetCodeId();
    };
    chooseCode(L"TREE", 5);
    // The last line has no code, so reopening it brings none, and the tree must not lose the one
    // that was entered.
    EXPECT_TRUE(store(L"A", 0, 0, LWF_ReopenLastLine));
    EXPECT_EQ(shapeOf(L"Bare"), "A-A");
    EXPECT_EQ(codeOfPoint(), L"TREE");

    chooseCode(L"WALL", 1);
    EXPECT_TRUE(store(L"B", 0, 10));
    chooseCode(L"KERB", 6);
    // The point has another code than the line: the user leaves the question, then measures on.
    driver.AtModal([this] { driver.F(6, true); });
    EXPECT_FALSE(store(L"A", 0, 0, LWF_ReopenLastLine));
    // Reopening would have brought the code of the wall to the page. As the user gave up, his own
    // code and its value have to be back.
    EXPECT_EQ(model->GetEnteredCode().GetText(), L"KERB");
    EXPECT_EQ(model->GetEnteredCode().GetValues().front().GetLongVal(), 6);
    // This time the reopening goes through, and the wall brings its code to the point instead of
    // the kerb on the page.
    EXPECT_TRUE(store(L"C", 0, 20, LWF_ReopenLastLine));
    EXPECT_EQ(codeOfPoint(), L"WALL");
}

TEST_F(CodeLineworkTest, ALineOpenedAgainRunsThroughTheTreeThatWasEnteredAndGoesOn)
{
    for (const auto& [code, line] : {std::pair(L"KERB", L"Line0001"), {L"WALL", L"Line0002"}}) {
        SCOPED_TRACE(StringC(code).ToNarrow());
        const StringC name = code;
        chooseCode(code, 1);
        store(name + L"1", 0, 0);
        write([] { CloseAll(); });
        // A tree is entered and the line reopened at it. The point keeps TREE with its value 7
        // while the page changes to the code of the line, so point 3 goes on without a new choice.
        chooseCode(L"TREE", 7);
        store(name + L"2", 0, 10, LWF_ReopenLastLine);
        const auto tree = CodeOf(results.GetTechPointRef());
        ASSERT_TRUE(tree.Ptr());
        EXPECT_EQ(tree->GetDescriptor()->GetCodeId(), L"TREE");
        EXPECT_EQ(StoredValues(*tree).front().GetLongVal(), 7);
        EXPECT_EQ(model->GetEnteredCode().GetText(), code);
        store(name + L"3", 0, 20);
        EXPECT_EQ(shapeOf(line), (name + L"1-" + name + L"2-" + name + L"3").ToNarrow());
    }
}

TEST_F(CodeLineworkTest, TheCorrectedCodeOfAnOpenLineStaysUntilTheUserEntersAnother)
{
    const auto string = [this] { return StoredValues(*CodeOf(feature(L"Line0001"))).front().GetLongVal(); };
    chooseCode(L"KERB", 1);
    EXPECT_TRUE(store(L"A", 0, 0));
    // Corrects the string of the line from 1 to 7 while the page still has 1. Storing B must
    // neither write the 1 back nor begin another line, and choosing 7 afterwards finds the line.
    write([this] {
        EnteredCodeC corrected;
        corrected.Select(codes[L"KERB"], {DbVariantC(DbVariantC::VT_Long, 7L)});
        auto code = TakeCode(corrected, true);
        StoreCode(*code, feature(L"Line0001"), 0);
    });
    EXPECT_TRUE(store(L"B", 0, 10));
    EXPECT_EQ(string(), 7);
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B");
    chooseCode(L"KERB", 7);
    EXPECT_TRUE(store(L"C", 0, 20));
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B-C");
}

/** Whoever deletes a point with the wrong code does not see that its line stays. */
TEST_F(CodeLineworkTest, ALineThatACodeBeganByMistakeIsForNoOther)
{
    // Begins a line with its only point and deletes that point. The line stays in the job without
    // corners.
    const auto slip = [this](long string) {
        chooseCode(L"WALL", string);
        EXPECT_TRUE(store(L"Slip", 0, 0));
        DBCommonFunctionsC::DeleteTechPoint(job, results.GetTechPointRef(), false);
    };
    chooseCode(L"WALL", 1);
    EXPECT_TRUE(store(L"A", 0, 0));
    slip(2);
    // The empty line must not count as the one used last, or the next reopening would lead to it.
    EXPECT_EQ(GetLastUsedFeature(DMF_Lines), feature(L"Line0001"));
    chooseCode(L"WALL", 1);
    EXPECT_TRUE(store(L"B", 0, 10));
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B");

    // Each of these slips leaves an empty line behind, Line0003 and Line0004. Trees do not join
    // the former. E still has the code and string of the slip just before it and goes on with the
    // latter.
    slip(2);
    chooseCode(L"TREE", 5);
    EXPECT_TRUE(store(L"C", 0, 20));
    EXPECT_TRUE(store(L"D", 0, 30));
    slip(2);
    EXPECT_TRUE(store(L"E", 0, 40));
    EXPECT_EQ(shapeOf(L"Line0002"), "");
    EXPECT_EQ(shapeOf(L"Line0003"), "");
    EXPECT_EQ(shapeOf(L"Line0004"), "E-E") << "the same code goes on with it";

    slip(3);
    // Another slip lies in between, and the user opens the empty Line0002 on purpose. Then a tree
    // may join it as well.
    write([this] { OpenAlone(feature(L"Line0002"), DMF_Lines, LINE_OPENED_TOK); });
    chooseCode(L"TREE", 5);
    EXPECT_TRUE(store(L"F", 0, 10));
    EXPECT_EQ(shapeOf(L"Line0002"), "F-F") << "opened by hand it is for any";
}

TEST_F(CodeLineworkTest, TheUserSeesWhetherHisLineGoesOn)
{
    const std::unique_ptr<GUI::ComboLineCtrlC> line(
        ComboLineFactoryContainerC::Instance()->CreateComboLineCtrl(LINE_LINEWORK, model.get()));
    // Chooses a code as the user would and answers what the control then shows, without storing a
    // point.
    const auto shown = [&](const wchar_t* code, long string) {
        chooseCode(code, string);
        results.ShowLine();
        return line->GetComboBoxInputCtrl()->GetSelectedId();
    };
    EXPECT_EQ(shown(L"WALL", 1), LWF_None);
    EXPECT_TRUE(store(L"A", 0, 0));
    EXPECT_EQ(line->GetComboBoxInputCtrl()->GetSelectedId(), LWF_Continue);
    EXPECT_EQ(shown(L"WALL", 2), LWF_None);
    // A choice that makes sense for a new line stays when the string changes from 2 to 3, since
    // both would begin one. For string 1 it shows that the line goes on.
    EXPECT_TRUE(line->GetComboBoxInputCtrl()->SetSelectedId(LWF_BeginSpline));
    EXPECT_EQ(shown(L"WALL", 3), LWF_BeginSpline) << "the new line can begin so";
    EXPECT_TRUE(line->GetComboBoxInputCtrl()->SetSelectedId(LWF_None));
    EXPECT_EQ(shown(L"WALL", 1), LWF_Continue);
    EXPECT_TRUE(line->GetComboBoxInputCtrl()->SetSelectedId(LWF_EndLine));
    EXPECT_EQ(shown(L"TREE", 1), LWF_None);
    // With the tree there is nothing to end or to bend, so these entries cannot be selected. The
    // choice made for the wall is kept and returns with its code.
    for (const auto lost : {LWF_ThreePointCurve, LWF_BeginSpline, LWF_EndLine})
        EXPECT_FALSE(line->GetComboBoxInputCtrl()->SetSelectedId(lost)) << "the tree closes the line";
    EXPECT_EQ(shown(L"WALL", 1), LWF_EndLine) << "he has only looked at the tree";
    EXPECT_TRUE(line->GetComboBoxInputCtrl()->SetSelectedId(LWF_Continue));
    EXPECT_EQ(shown(L"TREE", 1), LWF_None);
    // Opened by hand, the line is meant for any code that draws nothing, so TREE now shows that it
    // goes on. KERB draws its own line and does not.
    open().OpenAgain(DMF_Lines, feature(L"Line0001"));
    results.ShowLine();
    EXPECT_EQ(line->GetComboBoxInputCtrl()->GetSelectedId(), LWF_Continue);
    EXPECT_EQ(shown(L"KERB", 1), LWF_None) << "that draws another line";
    EXPECT_EQ(shown(L"TREE", 1), LWF_Continue);
    answerCut(L"Line0001 (WALL)", YES);
    EXPECT_TRUE(store(L"B", 0, 10));
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B");
    chooseCode(L"WALL", 1);
    EXPECT_TRUE(store(L"C", 0, 20));
    // Nothing is open any more, yet code and string still lead to the line, and the control has to
    // say so.
    write([] { CloseAll(); });
    results.ShowLine();
    EXPECT_EQ(line->GetComboBoxInputCtrl()->GetSelectedId(), LWF_Continue) << "the next point joins it, too";

    // Without a string attribute the code alone decides. The user has not drawn a kerb, but one is
    // being logged, and his points would join that.
    ConfigCodingModelC settings = CodingSettings();
    settings.SetStringAttrib(0);
    EXPECT_TRUE(settings.SaveData());
    write([] { CloseAll(); });
    logged->GetEnteredCode().Select(codes[L"KERB"]);
    logNext(L"a");
    EXPECT_EQ(shown(L"WALL", 1), LWF_None);
    EXPECT_EQ(shown(L"KERB", 1), LWF_Continue) << "with the one that was logged";
}

TEST_F(CodeLineworkTest, WhoEndsALineIsToldThatItTakesOneMorePoint)
{
    showLinework();
    chooseCode(L"WALL", 1);
    EXPECT_TRUE(store(L"A", 0, 0));
    EXPECT_EQ(chooseLinework(L"End"),
              L"The point stored next is its last. To begin a new one, choose Begin line.");
    // At this moment nothing but the start of a curve can be chosen, so the page says at which of
    // its points to choose it.
    EXPECT_EQ(chooseLinework(L"Curve"), L"Choose a curve at the first of its three points.");
    chooseCode(L"LAWN", 1);
    EXPECT_TRUE(store(L"B", 0, 10));
    EXPECT_EQ(chooseLinework(L"Close"),
              L"The point stored next is its last. To begin a new one, choose Begin area.");
    chooseLinework(L"Continue");
    chooseCode(L"WALL", 1);
    results.ShowLine();
    // The lawn is open, but the chosen wall will close it anyway. A message about the last point
    // of the area would be misleading.
    EXPECT_EQ(chooseLinework(L"Close"), L"") << "the code ends the area before";
}

TEST_F(CodeLineworkTest, WhoBeginsWhatTheCodeDoesNotDrawIsTold)
{
    showLinework();
    const auto choose = [&](const wchar_t* code, const wchar_t* linework) {
        chooseCode(code, 1);
        // Another entry is taken first, so the one that matters is a fresh choice even if it was
        // selected before.
        chooseLinework(L"Reopen a line");
        return chooseLinework(linework);
    };
    const wchar_t* const forArea = L"WALL draws lines: for an area, choose another code.";
    EXPECT_EQ(choose(L"WALL", L"Begin area"), forArea);
    EXPECT_EQ(choose(L"WALL", L"Begin line"), L"");
    EXPECT_EQ(choose(L"LAWN", L"Begin line"), L"LAWN draws areas: for a line, choose another code.");
    EXPECT_EQ(choose(L"LAWN", L"Begin area"), L"");
    // TREE has no linework of its own that could contradict the choice, so there is nothing to
    // warn about.
    EXPECT_EQ(choose(L"TREE", L"Begin area"), L"") << "it draws nothing, and the choice counts";
    chooseCode(L"WALL", 1);
    EXPECT_TRUE(store(L"A", 0, 0));
    EXPECT_EQ(choose(L"WALL", L"Begin area"), forArea) << "such an area would end with its first corner";
    // With linework off the code draws nothing, and the same choice no longer conflicts with it.
    ConfigCodingModelC settings = CodingSettings();
    settings.SetLinework(CL_Off);
    EXPECT_TRUE(settings.SaveData());
    EXPECT_EQ(choose(L"WALL", L"Begin area"), L"");
}

TEST_F(CodeLineworkTest, AWallThatEndsAtAKerbGoesOnAsAWall)
{
    showLinework();
    write([this] { add(L"EDGE", CodeT::IUK_PointCode)->SetStringableFlag(CodeT::SF_Lines); });
    const auto measure = [this](const wchar_t* code, const wchar_t* id, double east) {
        chooseCode(code, 1);
        EXPECT_TRUE(store(id, 0, east));
        return results.GetTechPointRef();
    };
    const auto corner = measure(L"EDGE", L"A", 0);
    measure(L"WALL", L"B", 10);
    // Adds the corner of the edge to the wall, which then reads "B-A" and ends at a point with
    // another code.
    write([&] { LinesAreasManagerC::AddPointToLine(corner, feature(L"Line0002"), job, false); });
    measure(L"TREE", L"C", 20);
    OBS::Settle();
    answerCut(L"Line0001 (EDGE)", NO);
    measure(L"EDGE", L"E", 0);
    // The wall is recognised by its own code although its last corner says EDGE. It is offered to
    // WALL, while the question for EDGE was about Line0001.
    answerCut(L"Line0002 (WALL)", YES);
    measure(L"WALL", L"F", 25);
    LinesAreasManagerC::Instance()->OpenLine(feature(L"Line0002"));
    measure(L"WALL", L"D", 30);
    EXPECT_EQ(shapeOf(L"Line0002"), "B-A-F-D") << "opened by hand";
}

/** A gully on the way closes the kerb: mostly it goes on behind it. */
TEST_F(CodeLineworkTest, WhoComesBackToTheCodeOfACutLineIsAskedWhetherItGoesOn)
{
    struct CaseT {
        const wchar_t* code;
        /** Measured on the way; else the user has only looked at its code. */
        bool isMeasured;
        int answer;
        const char* drawn;
    };
    ConfigCodingModelC settings = CodingSettings();
    settings.SetStringAttrib(0);
    EXPECT_TRUE(settings.SaveData());
    int count = 0;
    // The question comes whether the tree was measured or its code only looked at. After YES both
    // further points join, after NO the line keeps A and B.
    for (const auto& [code, isMeasured, key, drawn] : {CaseT{L"WALL", true, YES, "A-B-C-D"},
                                                       {L"WALL", true, NO, "A-B"},
                                                       {L"KERB", true, YES, "A-B-C-D"},
                                                       {L"KERB", false, YES, "A-B-C-D"},
                                                       {L"KERB", false, NO, "A-B"},
                                                       {L"LAWN", true, YES, "A-B-C-D-A"}}) {
        SCOPED_TRACE(++count);
        const double north = 100 * count;
        const auto measure = [&](const wchar_t* id, double east) {
            // The points lie on a curve: B at 1 north and 10 east, C at 4 and 20. The distance is
            // sqrt(3 * 3 + 10 * 10) = 10.4, hence "10 m away" in the question.
            EXPECT_TRUE(store(StringC().Format(L"%ls%d", id, count), north + east * east, 10 * east));
            return results.GetTechPointRef();
        };
        model->GetEnteredCode().Select(codes[code]);
        measure(L"A", 0);
        const auto line = LinesAreasManagerC::Instance()->GetFirstOpen(LinesAreasManagerC::OPENER_POINTS);
        measure(L"B", 1);
        model->GetEnteredCode().Select(codes[L"TREE"]);
        if (isMeasured)
            measure(L"T", 5);
        model->GetEnteredCode().Select(codes[code]);
        const bool isArea = line->GetGeometryType() == GMP::GeometryBaseC::GT_AREA;
        // The question tells the distance for lines and leaves it out for areas. The blank at the
        // end is there to be dropped by answerCut().
        answerCut(line->GetFeatureId() + L" (" + code + (isArea ? L")? " : L"), which ends 10 m away? "),
                  key);
        measure(L"C", 2);
        measure(L"D", 3);
        std::string shape = shapeOf(line->GetFeatureId());
        std::erase_if(shape, [](char letter) { return std::isdigit(letter); });
        EXPECT_EQ(shape, drawn);
        CloseAll();
    }
}

/** It was measured by mistake. */
TEST_F(CodeLineworkTest, ACutLineIsStillOfferedWhenTheUserHasTakenOutItsLastCorner)
{
    enum HowT { REMOVED, DELETED, REMOVED_AND_ENDED };
    struct CaseT {
        const wchar_t* code;
        LineworkFlagT begins;
        const wchar_t* corners;
        HowT how;
        const char* drawn;
    };
    write([this] { add(L"POST", CodeT::IUK_PointCode); });
    ConfigCodingModelC settings = CodingSettings();
    settings.SetStringAttrib(0);
    EXPECT_TRUE(settings.SaveData());
    int count = 0;
    // In the letters S is the stray corner, the last one. It is taken out of the line or deleted
    // as a point after a tree was measured, and the line must still be offered. In the last case
    // the user has gone on to X and closed the line himself, so no question may come.
    for (const auto& [code, begins, corners, how, drawn] :
         {CaseT{L"WALL", LWF_None, L"ABS", REMOVED, "A-B-Y-Z"},
          {L"WALL", LWF_None, L"AS", DELETED, "A-Y-Z"},
          {L"KERB", LWF_None, L"ABS", DELETED, "A-B-Y-Z"},
          {L"LAWN", LWF_None, L"ABCDES", REMOVED, "A-B-C-D-E-Y-Z-A"},
          {L"POST", LWF_BeginLine, L"ABS", REMOVED, "A-B-Y-Z"},
          {L"POST", LWF_BeginLine, L"ABS", DELETED, "A-B-Y-Z"},
          {L"WALL", LWF_None, L"ABS", REMOVED_AND_ENDED, "A-B-X"}}) {
        SCOPED_TRACE(++count);
        double east = 0;
        const auto measure = [&](wchar_t id, LineworkFlagT linework = LWF_None) {
            east += 10;
            EXPECT_TRUE(store(StringC().Format(L"%lc%d", id, count), 100 * count + east * east / 500, east,
                              linework));
        };
        model->GetEnteredCode().Select(codes[code]);
        // The linework flag goes with the first corner only. POST draws nothing by itself and
        // needs it to begin a line.
        for (const wchar_t* id = corners; *id; ++id)
            measure(*id, id == corners ? begins : LWF_None);
        const auto stray = results.GetTechPointRef();
        const auto line = open().GetFirstOpen(LinesAreasManagerC::OPENER_POINTS);
        model->GetEnteredCode().Select(codes[L"TREE"]);
        measure(L'T');
        write([&] {
            if (how == DELETED) {
                DBCommonFunctionsC::DeleteTechPoint(job, stray, false);
                return;
            }
            // Follows the corners of the line, takes out the last one and writes the rest back.
            // The point itself stays in the job.
            FeatureVerticesC vertices(StringC(code) == L"LAWN" ? DMF_Areas : DMF_Lines, job);
            vertices.Follow(*line);
            vertices.Reset();
            vertices.Delete();
            vertices.StoreIn(*ODM::DbFeatureRefC(line));
        });
        // Puts the line to use again, adds X and closes it by hand. The tree after that comes too
        // late to cut it.
        if (how == REMOVED_AND_ENDED) {
            open().OpenLine(line);
            model->GetEnteredCode().Select(codes[code]);
            measure(L'X');
            CloseAll();
            model->GetEnteredCode().Select(codes[L"TREE"]);
            measure(L'U');
        }
        model->GetEnteredCode().Select(codes[code]);
        if (how != REMOVED_AND_ENDED)
            answerCut(line->GetFeatureId() + L" (" + code + L")", YES);
        measure(L'Y');
        measure(L'Z');
        std::string shape = shapeOf(line->GetFeatureId());
        std::erase_if(shape, [](char letter) { return std::isdigit(letter); });
        EXPECT_EQ(shape, drawn);
        CloseAll();
    }
}

TEST_F(CodeLineworkTest, ACutLineAlsoGoesOnBehindACheckAndToAKnownMark)
{
    ConfigCodingModelC settings = CodingSettings();
    settings.SetStringAttrib(0);
    EXPECT_TRUE(settings.SaveData());
    const auto measure = [this](const wchar_t* code, const wchar_t* id, double east) {
        if (code)
            model->GetEnteredCode().Select(codes[code]);
        EXPECT_TRUE(store(id, 0, east));
    };
    measure(L"TREE", L"Mark", 50);
    measure(L"KERB", L"A", 0);
    measure(nullptr, L"B", 10);
    measure(L"TREE", L"T", 15);
    // B is the last corner and is measured again with the code of the line. That looks like a
    // check, so the question is about a new line, and NO leaves everything as it was.
    driver.AtModal([this] {
        EXPECT_EQ(driver.Screen().box->text, L"Does a new line begin at B?");
        driver.F(NO);
    });
    measure(L"KERB", L"B", 10);
    // The check must not have used up the cut line: the next new point is still asked about it.
    // The same holds for the known tree Mark, where the line may end.
    answerCut(L"Line0001 (KERB)", YES);
    measure(nullptr, L"C", 20);
    measure(L"TREE", L"U", 30);
    answerCut(L"Line0001 (KERB)", YES);
    measure(L"KERB", L"Mark", 50);
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B-C-Mark");

    measure(L"TREE", L"V", 60);
    answerCut(L"Line0001 (KERB)", NO);
    measure(L"KERB", L"D", 100);
    measure(nullptr, L"E", 110);
    const auto answerCorner = [this](const StringC& question, int key) {
        driver.AtModal([this, question, key] {
            EXPECT_EQ(driver.Screen().box->text, question);
            driver.F(key);
        });
    };
    constexpr int GO_ON = 5;
    measure(L"TREE", L"W", 115);
    // C is a corner of the first line, while the second was cut by a tree. Three answers are
    // possible: a new line there, no line, or GO ON, which adds C to the second line.
    answerCorner(L"Does a new line begin at C? GO ON adds it to Line0002 (KERB).", GO_ON);
    measure(L"KERB", L"C", 20);
    EXPECT_EQ(shapeOf(L"Line0002"), "D-E-C");
    measure(L"TREE", L"X", 70);
    // At B the user answers YES instead, and Line0003 begins there.
    answerCorner(L"Does a new line begin at B? GO ON adds it to Line0002 (KERB).", YES);
    measure(L"KERB", L"B", 10);
    measure(nullptr, L"F", 12);
    EXPECT_EQ(shapeOf(L"Line0003"), "B-F");
}

/** He may end his line with this very point. */
TEST_F(CodeLineworkTest, WhoHasOnlyLookedAtAnotherCodeGoesOnWithAllThatIsOpen)
{
    ConfigCodingModelC settings = CodingSettings();
    settings.SetStringAttrib(0);
    EXPECT_TRUE(settings.SaveData());
    model->GetEnteredCode().Select(codes[L"KERB"]);
    EXPECT_TRUE(store(L"A", 0, 0));
    // Begins a second line with the same code. Opening the first one again by hand makes C a
    // corner of both.
    EXPECT_TRUE(store(L"B", 0, 10, LWF_BeginLine));
    open().OpenLine(feature(L"Line0001"));
    EXPECT_TRUE(store(L"C", 5, 20));
    double east = 20;
    for (const auto& [id, linework] :
         {std::pair(L"D", LWF_None), {L"E", LWF_ThreePointCurve}, {L"F", LWF_None}, {L"G", LWF_EndLine}}) {
        // Changes to the tree and back without storing. The question names Line0002, but YES holds
        // for both lines, with the curve at E and the end at G.
        model->GetEnteredCode().Select(codes[L"TREE"]);
        model->GetEnteredCode().Select(codes[L"KERB"]);
        answerCut(L"Line0002 (KERB)", YES);
        east += 10;
        EXPECT_TRUE(store(id, east * east / 50, east, linework));
    }
    EXPECT_EQ(shapeOf(L"Line0001"), "A-C-D-E(F)G");
    EXPECT_EQ(shapeOf(L"Line0002"), "B-C-D-E(F)G");
    EXPECT_EQ(open().GetOpenLinesCount(), 0);
}

/** Where nobody has measured a gully, the line gets them, too. */
TEST_F(CodeLineworkTest, ValuesEnteredForACutLineStayWhenItGoesOn)
{
    for (const int attribute : {0, 1}) {
        ConfigCodingModelC settings = CodingSettings();
        settings.SetStringAttrib(static_cast<unsigned short>(attribute));
        EXPECT_TRUE(settings.SaveData());
        for (const wchar_t* const code : {L"KERB", L"WALL"}) {
            SCOPED_TRACE(StringC(code).ToNarrow() + std::to_string(attribute));
            // The codes stay in the job for the second pass, where another call would add a third
            // attribute.
            if (attribute == 0)
                addStone(code);
            const auto measure = [&](const wchar_t* id, double east) {
                EXPECT_TRUE(store(StringC().Format(L"%ls%ls%d", code, id, attribute), 0, east));
            };
            chooseCode(code, 1);
            measure(L"A", 0);
            const auto line = open().GetFirstOpen(LinesAreasManagerC::OPENER_POINTS);
            chooseCode(L"TREE", 1);
            measure(L"T", 10);
            model->GetEnteredCode().Select(codes[code]);
            // Empties the string and types only the stone, so nothing on the page tells which line
            // is meant. The question does.
            model->SetCodeAttributeValue({}, 0);
            enterStone(L"slate");
            answerCut(line->GetFeatureId() + L" (" + code + L")", YES);
            measure(L"B", 20);
            // The line of a kerb has the values itself; for a wall they are on the point just
            // stored. Slate was typed and stays, and with a string attribute the missing 1 comes
            // from the line.
            const auto own = CodeOf(line);
            const auto values = StoredValues(*(own.Ptr() ? own : CodeOf(results.GetTechPointRef())));
            EXPECT_EQ(values.back().GetWStringVal(), L"slate");
            EXPECT_TRUE(attribute == 0 || values.front() == DbVariantC(DbVariantC::VT_Long, 1L))
                << "its string";
            CloseAll();
        }
    }
}

TEST_F(CodeLineworkTest, WhoGivesUpAPointThatWouldGoOnWithACutLineHasChosenNothing)
{
    ConfigCodingModelC settings = CodingSettings();
    settings.SetStringAttrib(0);
    EXPECT_TRUE(settings.SaveData());
    addStone(L"WALL", ODM::DbCodeAttributeDescriptorC::CAS_Mandatory);
    chooseCode(L"WALL", 1);
    enterStone(L"slate");
    EXPECT_TRUE(store(L"A", 0, 0));
    chooseCode(L"TREE", 1);
    EXPECT_TRUE(store(L"B", 0, 10));
    settings.SetMandatorySetting(CMA_Always);
    EXPECT_TRUE(settings.SaveData());
    chooseCode(L"WALL", 1);
    // The user agrees to go on with the wall, then leaves the page of the mandatory values.
    // Nothing is stored.
    answerCut(L"Line0001 (WALL)", YES);
    driver.AtModal([this] { driver.F(6, true); });
    EXPECT_FALSE(store(L"C", 0, 20));
    chooseCode(L"TREE", 1);
    // Stores with the linework that the page has now. If the YES were still in force, the tree
    // would become a corner of the wall.
    EXPECT_TRUE(store(L"C", 0, 20, static_cast<LineworkFlagT>(model->GetLineworkValue())));
    EXPECT_EQ(shapeOf(L"Line0001"), "A-A") << "a tree after all";
}

/** Of two edges taken in turn, the last one is always the other. */
TEST_F(CodeLineworkTest, WhatCouldNotBeStoredAsksAgainWhetherItsLineGoesOn)
{
    // Fails at the very end, when everything is written, as a full card would. The transaction has
    // to be undone, and with it what the answer had set on the page.
    struct FailingC : MeasResultsC {
        void OnStoreFinished() override { throw ODM::DbErrorC(ODM::DbErrorC::EK_DeviceFull, "full"); }
    } failing;
    failing.SetModel(model.get());
    const auto fail = [&](const wchar_t* asked, int key, double north, double east) {
        // Puts the point into the shared model without storing it. The queue then holds the answer
        // to the question and F1 for the error message, in this order.
        measure(L"X", north, east, static_cast<LineworkFlagT>(model->GetLineworkValue()));
        answerCut(asked, key);
        driver.AtModal([this] { driver.F(1); });
        EXPECT_FALSE(failing.Store());
        EXPECT_EQ(model->GetLineworkValue(), LWF_Continue);
    };
    ConfigCodingModelC settings = CodingSettings();
    settings.SetStringAttrib(0);
    EXPECT_TRUE(settings.SaveData());
    const auto choose = [this](const wchar_t* code) { model->GetEnteredCode().Select(codes[code]); };
    choose(L"KERB");
    EXPECT_TRUE(store(L"A", 0, 0));
    choose(L"WALL");
    EXPECT_TRUE(store(L"B", 10, 0));
    choose(L"KERB");
    fail(L"Line0001 (KERB)", YES, 0, 10);
    // The same point is asked about again, because the YES of the failed attempt no longer counts.
    answerCut(L"Line0001 (KERB)", YES);
    EXPECT_TRUE(store(L"C", 0, 10));
    EXPECT_EQ(shapeOf(L"Line0001"), "A-C");

    choose(L"LAWN");
    EXPECT_TRUE(store(L"D", 0, 0));
    EXPECT_TRUE(store(L"E", 0, 5));
    EXPECT_TRUE(store(L"F", 5, 5));
    // Without a tree in between, the distance raises the question: the point is far from a lawn of
    // 5 by 5 m. NO would begin a second area, and that must not survive the failure.
    fail(L"Area0001 (LAWN)", NO, 50, 50);
    choose(L"TREE");
    EXPECT_TRUE(store(L"G", 50, 50, static_cast<LineworkFlagT>(model->GetLineworkValue())));
    EXPECT_EQ(shapeOf(L"Area0002"), "none") << "a tree after all";
}

/** Two beds in a row, with one code. */
TEST_F(CodeLineworkTest, WhoHasGotFarAwayFromHisAreaIsAskedWhetherItGoesOn)
{
    ConfigCodingModelC settings = CodingSettings();
    settings.SetStringAttrib(0);
    EXPECT_TRUE(settings.SaveData());
    write([this] { add(L"BED", CodeT::IUK_PointCode)->SetStringableFlag(CodeT::SF_Areas); });
    // D and E are 25 m apart, while the bed is 10 by 15 m. NO completes the first area and begins
    // another with E, YES draws one area through all six corners.
    for (const auto& [code, key, first, second] :
         {std::tuple(L"LAWN", NO, "A-B-C-D-A", "E-F-E"), {L"BED", YES, "A-B-C-D-E-F-A", "A-B-C-D-E-F-A"}}) {
        SCOPED_TRACE(StringC(code).ToNarrow());
        const auto measure = [&](const wchar_t* id, double north, double east) {
            EXPECT_TRUE(store(StringC(code) + id, north, east));
        };
        model->GetEnteredCode().Select(codes[code]);
        measure(L"A", 0, 0);
        // The area now open. After NO this is the second one, after YES still the first, so the
        // last two expected shapes are equal there.
        const auto present = [] {
            return LinesAreasManagerC::Instance()
                ->GetFirstOpen(LinesAreasManagerC::OPENER_POINTS)
                ->GetFeatureId();
        };
        const StringC area = present();
        measure(L"B", 0, 10);
        measure(L"C", 15, 10);
        measure(L"D", 15, 0);
        answerCut(area + L" (" + code + L")", key);
        measure(L"E", 40, 0);
        measure(L"F", 40, 10);
        const auto shape = [&](const StringC& id) {
            std::string corners = shapeOf(id);
            // The ids begin with the code, for instance "LAWNA". The loop takes each of them out
            // until the corners alone are left.
            for (size_t at; (at = corners.find(StringC(code).ToNarrow())) != std::string::npos;)
                corners.erase(at, StringC(code).GetLength());
            return corners;
        };
        EXPECT_EQ(shape(area), first);
        EXPECT_EQ(shape(present()), second);
        CloseAll();
    }
}

/** A plot that begins with a notch. */
TEST_F(CodeLineworkTest, AnAreaWithANumberGoesOnHoweverFarItsNextCornerLies)
{
    // The fixture uses the first attribute as string. D lies 39 m from C, with sides of 1 m
    // before, but the number 1 says that it is the same area.
    chooseCode(L"LAWN", 1);
    EXPECT_TRUE(store(L"A", 0, 0));
    EXPECT_TRUE(store(L"B", 0, 1));
    EXPECT_TRUE(store(L"C", 1, 1));
    EXPECT_TRUE(store(L"D", 1, 40));
    EXPECT_EQ(shapeOf(L"Area0001"), "A-B-C-D-A");
}

TEST_F(CodeLineworkTest, BehindATreeAHouseFarFromTheLastOneBeginsWithoutAQuestion)
{
    ConfigCodingModelC settings = CodingSettings();
    settings.SetStringAttrib(0);
    EXPECT_TRUE(settings.SaveData());
    const auto choose = [this](const wchar_t* code) { model->GetEnteredCode().Select(codes[code]); };
    choose(L"LAWN");
    EXPECT_TRUE(store(L"A", 0, 0));
    EXPECT_TRUE(store(L"B", 0, 10));
    EXPECT_TRUE(store(L"C", 10, 10));
    choose(L"TREE");
    EXPECT_TRUE(store(L"D", 15, 5));
    choose(L"LAWN");
    // The first house is complete with three corners, and E is about 22 m from its last one. With
    // a tree in between that is enough to begin the next house.
    EXPECT_TRUE(store(L"E", 30, 0));
    EXPECT_TRUE(store(L"F", 30, 10));
    EXPECT_EQ(shapeOf(L"Area0002"), "E-F-E");
    choose(L"TREE");
    EXPECT_TRUE(store(L"G", 35, 5));
    choose(L"LAWN");
    // The second house has only E and F when the tree comes. It cannot be finished, so H is asked
    // about even though it lies 30 m away.
    answerCut(L"Area0002 (LAWN)", YES);
    EXPECT_TRUE(store(L"H", 60, 10));
    EXPECT_EQ(shapeOf(L"Area0002"), "E-F-H-E") << "two corners are no house";
}

/** It was opened only to look into it, or with a lamp on the way. */
TEST_F(CodeLineworkTest, WhoChoosesThePlainCodeOfALampBesideAReopenedLineIsAskedWhetherItRunsThere)
{
    int count = 0;
    // The count goes into the ids, the string of the kerb and the number of the line, so the
    // second round draws Line0002.
    for (const auto& [key, shape] : {std::pair(NO, "A-B"), {YES, "A-B-T"}}) {
        SCOPED_TRACE(++count);
        const auto measure = [&](const wchar_t* id, double east) {
            EXPECT_TRUE(store(StringC().Format(L"%ls%d", id, count), 0, east));
        };
        chooseCode(L"KERB", count);
        measure(L"A", 0);
        measure(L"B", 10);
        const auto kerb = open().GetFirstOpen(LinesAreasManagerC::OPENER_POINTS);
        CloseAll();
        open().OpenLine(kerb);
        chooseCode(L"TREE", 1);
        const StringC question =
            StringC().Format(L"Is TREE T%d a corner of Line000%d (KERB %d)?", count, count, count);
        driver.AtModal([&, key] {
            EXPECT_EQ(driver.Screen().box->text, question);
            driver.F(key);
        });
        measure(L"T", 20);
        std::string corners = shapeOf(kerb->GetFeatureId());
        std::erase_if(corners, [](char letter) { return std::isdigit(letter); });
        EXPECT_EQ(corners, shape);
        // After NO the line is closed, after YES it stays open. The comparison turns that into 0
        // or 1.
        EXPECT_EQ(open().GetOpenLinesCount(), key == YES);
        CloseAll();
    }
}

TEST_F(CodeLineworkTest, TheLineThatItsCodeAsksAboutIsTheLastOneThatOnlyAnotherCodeClosed)
{
    struct StepT {
        const wchar_t* code;
        const wchar_t* asked;
        const wchar_t* linework = nullptr;
    };
    // Each NO begins a new feature, so the numbers grow: the walls are Line0001, 3, 4, 5 and 6.
    // Line0004 was ended by the user and is not asked about; the others were closed by another
    // code. The last MAST has been refused already, and there is nothing left to ask about.
    constexpr StepT STEPS[] = {
        {L"WALL", L""},
        {L"TREE", L""},
        {L"KERB", L""},
        {L"WALL", L"Line0001 (WALL)"},
        {L"TREE", L""},
        {L"WALL", L"Line0003 (WALL)"},
        {L"WALL", L"", L"End"},
        {L"TREE", L""},
        {L"WALL", L""},
        {L"LAWN", L""},
        {L"TREE", L""},
        {L"LAWN", L"Area0001 (LAWN)"},
        {L"WALL", L"Line0005 (WALL)"},
        {L"KERB", L"Line0002 (KERB)"},
        // Codes that draw nothing: their lines and areas are begun under Linework.
        {L"MAST", L"", L"Begin line"},
        {L"TREE", L"", L"Begin area"},
        {L"MAST", L"Line0008 (MAST)"},
        {L"TREE", L"Area0003 (TREE)"},
        {L"MAST", L""},
    };
    showLinework();
    write([this] { add(L"MAST", CodeT::IUK_PointCode); });
    int count = 0;
    for (const auto& [code, asked, linework] : STEPS) {
        SCOPED_TRACE(++count);
        // Only "End" begins with E. It belongs to the line that is in use, so the code is not
        // chosen again before it.
        const bool ends = linework && *linework == L'E';
        if (!ends)
            chooseCode(code, 1);
        results.ShowLine();
        if (linework)
            chooseLinework(linework);
        if (*asked)
            answerCut(asked, NO);
        EXPECT_TRUE(store(StringC().Format(L"%d", count), 0, 10 * count));
        OBS::Settle();
    }

    chooseCode(L"KERB", 1);
    // Line0007 is refused, and the new line loses its only point. Neither of them may be offered
    // when the kerb is chosen after the next tree.
    answerCut(L"Line0007 (KERB)", NO);
    EXPECT_TRUE(store(L"slip", 0, 0));
    DBCommonFunctionsC::DeleteTechPoint(job, results.GetTechPointRef(), false);
    for (const wchar_t* const code : {L"TREE", L"KERB"}) {
        chooseCode(code, 1);
        EXPECT_TRUE(store(code, 0, 0));
    }
}

TEST_F(CodeLineworkTest, AfterAStartTheUserIsAskedWhetherWhatAutoPointsDrewGoesOn)
{
    showLinework();
    for (const auto& [code, line] : {std::pair(L"LAWN", L"Area0001 (LAWN)"), {L"WALL", L"Line0001 (WALL)"}}) {
        logged->GetEnteredCode().Select(codes[code]);
        logNext(StringC(code) + L"1");
        logNext(StringC(code) + L"2");
        // The restart forgets which lines were being logged. The user then finds a line with his
        // code that nobody has ended, and has to decide.
        LinesAreasManagerC::Cleanup();
        chooseCode(code, 1);
        answerCut(line, YES);
        EXPECT_TRUE(store(code, 0, 0));
        CloseAll();
    }
    // Here everything is closed before the restart. The job has to remember that, as no answer is
    // queued for a question.
    logNext(L"A");
    CloseAll();
    LinesAreasManagerC::Cleanup();
    chooseCode(L"WALL", 1);
    EXPECT_TRUE(store(L"B", 0, 0)) << "the user has ended it";
}

TEST_F(CodeLineworkTest, ValuesEnteredForAPointStayWhenItReopensItsLine)
{
    ConfigCodingModelC settings = CodingSettings();
    settings.SetStringAttrib(0);
    EXPECT_TRUE(settings.SaveData());
    addStone(L"WALL");
    chooseCode(L"WALL", 1);
    enterStone(L"slate");
    store(L"A", 0, 0);
    chooseCode(L"TREE", 1);
    store(L"B", 0, 10);
    // Selects the code without a string and types only the stone. Basalt was entered for this
    // point and stays, while the string comes from the reopened line.
    model->GetEnteredCode().Select(codes[L"WALL"]);
    enterStone(L"basalt");
    store(L"C", 0, 20, LWF_ReopenLastLine);
    EXPECT_EQ(shapeOf(L"Line0001"), "A-C");
    const auto values = StoredValues(*CodeOf(results.GetTechPointRef()));
    EXPECT_EQ(values.back().GetWStringVal(), L"basalt");
    EXPECT_EQ(values.front(), DbVariantC(DbVariantC::VT_Long, 1L)) << "not entered for this point";
}

/** The survey beneath goes on with what it had open, whatever was drawn above it. */
TEST_F(CodeLineworkTest, LineworkIsTheSameBehindAProgram)
{
    const std::unique_ptr<GUI::ComboLineCtrlC> line(
        ComboLineFactoryContainerC::Instance()->CreateComboLineCtrl(LINE_LINEWORK, model.get()));
    GUI::ComboBoxCtrlC& linework = *line->GetComboBoxInputCtrl();
    const auto draw = [&](const StringC& id, double east, LineworkFlagT flag) {
        EXPECT_TRUE(linework.SetSelectedId(flag));
        EXPECT_TRUE(store(id, 0, east));
    };
    for (const StringC code : {L"TREE", L"WALL"}) {
        chooseCode(code, 1);
        draw(code + L"1", 0, LWF_BeginLine);
        draw(code + L"2", 10, LWF_Continue);
        {
            // Lives until the end of the block. The program draws with other linework flags, and a
            // second program above it refreshes the page; neither may change what the survey shows
            // afterwards.
            const LinesAreasManagerC::ProgramC program(false);
            draw(code + L"3", 20, LWF_BeginLine);
            draw(code + L"4", 30, LWF_BeginSpline);
            const LinesAreasManagerC::ProgramC above(false);
            results.ShowLine();
        }
        results.ShowLine();
        EXPECT_EQ(linework.GetSelectedId(), LWF_Continue) << code.ToNarrow();
    }
}

TEST_F(CodeLineworkTest, AMeasurementUnderAWrongIdTakesItsCodeAlong)
{
    EXPECT_TRUE(store(L"A", 0, 0));
    const auto first = results.GetTechPointRef();
    chooseCode(L"TREE", 5);
    // The point is measured 30 m away with a code that the first measurement never had. The code
    // therefore belongs to the second one alone, and goes with it.
    EXPECT_TRUE(store(L"A", 0, 30));
    EXPECT_FALSE(SharesCode(first));
    DBCommonFunctionsC::DeleteTechPoint(job, results.GetTechPointRef(), false);
    EXPECT_TRUE(CodeOf(first).IsNull());
}

TEST_F(CodeLineworkTest, ValuesThatAWrongMeasurementHasReplacedAreToldToBeGone)
{
    const wchar_t* const gone = L"A still has the code and values of that measurement.";
    struct CaseT {
        long girth;
        bool deletesSecond;
        const wchar_t* told;
    };
    // Girth 7 replaces the 5 of the first measurement, and deleting the second does not bring the
    // 5 back: that is told. Deleting the first instead loses nothing, and with an equal girth
    // nothing was replaced.
    for (const CaseT& one : {CaseT{7, true, gone}, {7, false, L""}, {5, true, L""}}) {
        SCOPED_TRACE(StringC().Format(L"%ld %d", one.girth, one.deletesSecond).ToNarrow());
        chooseCode(L"TREE", 5);
        EXPECT_TRUE(store(L"A", 0, 0));
        const auto first = results.GetTechPointRef();
        chooseCode(L"TREE", one.girth);
        // A question comes up only where the values differ.
        if (one.girth != 5)
            answer(1);
        EXPECT_TRUE(store(L"A", 0, 30));
        const auto second = results.GetTechPointRef();
        GUI::DesktopC::Instance()->MessageShow({}, 0);
        if (one.deletesSecond) {
            answer(YES);
            DeleteLastPoint();
        } else {
            DBCommonFunctionsC::DeleteTechPoint(job, first, false);
        }
        EXPECT_EQ(GUI::DesktopC::Instance()->GetMessageText(), one.told);
        // Deletes the other measurement as well, so the next case begins with an unused id.
        DBCommonFunctionsC::DeleteTechPoint(job, one.deletesSecond ? first : second, false);
    }
}

TEST_F(CodeLineworkTest, ACodeWhoseMeasurementIsDeletedBelongsToTheNextOne)
{
    chooseCode(L"TREE", 5);
    EXPECT_TRUE(store(L"A", 0, 0));
    const auto first = results.GetTechPointRef();
    // The second measurement is made without a code, so the code stays with the first. When that
    // is deleted, the second is what remains of the point and takes the code over.
    model->GetEnteredCode().Select(ODM::DbCodeDescriptorRefC());
    EXPECT_TRUE(store(L"A", 0, 0));
    EXPECT_FALSE(SharesCode(results.GetTechPointRef()));
    DBCommonFunctionsC::DeleteTechPoint(job, first, false);
    EXPECT_TRUE(SharesCode(results.GetTechPointRef()));
}

TEST_F(CodeLineworkTest, WhoLeavesAPointItsCodeGoesOnWithHisOwn)
{
    chooseCode(L"TREE", 5);
    EXPECT_TRUE(store(L"A", 0, 0));
    chooseCode(L"WALL", 1);
    EXPECT_TRUE(store(L"B", 0, 10));
    // Two questions follow each other: Down and F1 leave the point its TREE, F4 then says that the
    // wall runs there. The page keeps WALL for the points after it.
    driver.AtModal([this] {
        driver.Key(GUI::KEYCODE_DOWN);
        driver.F(1);
    });
    driver.AtModal([this] { driver.F(4); });
    EXPECT_TRUE(store(L"A", 0, 0));
    EXPECT_EQ(CodeOf(results.GetTechPointRef())->GetDescriptor()->GetCodeId(), L"TREE");
    EXPECT_EQ(model->GetEnteredCode().GetText(), L"WALL");
    EXPECT_TRUE(store(L"C", 0, 20));
    EXPECT_EQ(StoredValues(*CodeOf(results.GetTechPointRef())).front().GetLongVal(), 1);
    EXPECT_EQ(shapeOf(L"Line0001"), "B-A-C") << "the wall ends at a tree";

    // Chosen just before a corner of the first wall is measured again, which keeps its values.
    chooseCode(L"WALL", 2);
    driver.AtModal([this] { driver.F(1); });
    EXPECT_TRUE(store(L"B", 0, 10));
    EXPECT_TRUE(store(L"D", 0, 30));
    EXPECT_TRUE(store(L"E", 0, 40));
    EXPECT_EQ(shapeOf(L"Line0001"), "B-A-C");
    EXPECT_EQ(shapeOf(L"Line0002"), "B-D-E");

    // Whoever begins a line at such a point has it there.
    driver.AtModal([this] {
        driver.Key(GUI::KEYCODE_DOWN);
        driver.F(1);
    });
    EXPECT_TRUE(store(L"A", 0, 0, LWF_BeginLine));
    EXPECT_TRUE(store(L"F", 0, 50));
    write([] { CloseAll(); });
    EXPECT_TRUE(store(L"G", 0, 60, LWF_ReopenLastLine));
    EXPECT_EQ(shapeOf(L"Line0003"), "A-F-G");
    EXPECT_EQ(CodeOf(results.GetTechPointRef())->GetDescriptor()->GetCodeId(), L"WALL");
}

TEST_F(CodeLineworkTest, WhoChecksAMarkSaysWhetherTheOpenLineRunsThere)
{
    constexpr int BACK = 0;
    write([this] { add(L"DRAIN", CodeT::IUK_PointCode)->SetStringableFlag(CodeT::SF_Lines); });
    StringC asked;
    // Measures a known mark and answers what comes up. A point code that differs from that of the
    // mark raises the question about the code first, so its handler has to be queued first.
    const auto check = [&](const wchar_t* mark, double north, int answer, bool hasOtherCode) {
        if (hasOtherCode)
            driver.AtModal([this] {
                driver.Key(GUI::KEYCODE_DOWN);
                driver.F(1);
            });
        driver.AtModal([&, answer] {
            asked = driver.Screen().box->text;
            answer == BACK ? driver.Key(GUI::KEYCODE_ESC) : driver.F(answer);
        });
        return store(mark, north, 0);
    };
    chooseCode(L"TREE", 5);
    EXPECT_TRUE(store(L"T", 0, 0));
    chooseCode(L"WALL", 1);
    EXPECT_TRUE(store(L"W", 100, 0));
    EXPECT_TRUE(store(L"V", 110, 0));
    constexpr struct {
        const wchar_t* code;
        const wchar_t* name;
        bool isOfPoints;
    } CASES[] = {{L"KERB", L"Line0002", false}, {L"DRAIN", L"Line0003", true}, {L"LAWN", L"Area0001", false}};
    // For a kerb, a string of points and an area alike: NO leaves the shape as it was, the way
    // back stores no point at all, and YES adds the corner. The mark keeps its own code and the
    // page that of the line.
    for (const auto& [code, name, isOfPoints] : CASES) {
        chooseCode(code, 1);
        EXPECT_TRUE(store(StringC(name) + L"a", 0, 10));
        EXPECT_TRUE(store(StringC(name) + L"b", 10, 10));
        const std::string before = shapeOf(name);
        EXPECT_TRUE(check(L"T", 0, NO, isOfPoints));
        EXPECT_EQ(asked, StringC().Format(L"Does %s (%s) run to T, too?", name, code));
        EXPECT_EQ(shapeOf(name), before);
        const unsigned long points = countPoints();
        EXPECT_FALSE(check(L"T", 0, BACK, isOfPoints)) << "it waits";
        EXPECT_EQ(countPoints(), points);
        EXPECT_TRUE(store(StringC(name) + L"c", 20, 10));
        const std::string after = shapeOf(name);
        // The text of an area ends with its first corner, so a new corner changes the middle of it
        // and the old text is no longer its beginning.
        EXPECT_TRUE(after.starts_with(before) || *name == L'A') << after;
        EXPECT_EQ(after.find("T"), std::string::npos);
        EXPECT_TRUE(check(L"W", 100, YES, isOfPoints));
        EXPECT_EQ(asked, StringC().Format(L"Does %s (%s) run to W, too?", name, code));
        EXPECT_NE(shapeOf(name).find("-W"), std::string::npos);
        EXPECT_EQ(CodeOf(results.GetTechPointRef())->GetDescriptor()->GetCodeId(), L"WALL");
        EXPECT_EQ(model->GetEnteredCode().GetText(), code);
        if (!isOfPoints)
            EXPECT_TRUE(store(L"W", 100, 0)) << "it is the last corner already";
    }
    chooseCode(L"KERB", 1);
    EXPECT_TRUE(store(L"both", 30, 10));
    // Two lines are open, so the question speaks of all of them, and NO must keep both away from
    // the mark.
    open().OpenLine(feature(L"Line0003"));
    EXPECT_TRUE(store(L"end", 40, 10));
    EXPECT_TRUE(check(L"T", 0, NO, false));
    EXPECT_EQ(asked, L"Do all open lines run to T, too?");
    for (const wchar_t* const line : {L"Line0002", L"Line0003"})
        EXPECT_TRUE(shapeOf(line).ends_with("-end"));

    open().CloseAllLines();
    // Neither line nor points have a code here. The question then names the line alone, without
    // brackets.
    model->GetEnteredCode().Select(ODM::DbCodeDescriptorRefC());
    EXPECT_TRUE(store(L"plain", 50, 10, LWF_BeginLine));
    EXPECT_TRUE(store(L"plain2", 60, 10));
    EXPECT_TRUE(check(L"T", 0, NO, false));
    EXPECT_EQ(asked, L"Does Line0004 run to T, too?") << "a line without codes";
    EXPECT_EQ(shapeOf(L"Line0004"), "plain-plain2");
}

TEST_F(CodeLineworkTest, AListedMarkFarFromANewCornerIsAskedAboutWhenItIsFirstMeasured)
{
    struct CornerT {
        const wchar_t* id;
        double east;
    };
    struct CaseT {
        std::vector<CornerT> corners;
        const wchar_t* asked;
        const char* shape;
    };
    int count = 0;
    // M1 and M3 both lie 70 m behind the corner before them. The first line had a side of 10 m, so
    // that is suspicious; the third had one of 40 m. M2 is 25 m away and passes. N4 and O4 follow
    // a listed corner and come without a question, however far.
    for (const auto& [corners, mark, shape] :
         {CaseT{{{L"a1", 0}, {L"b1", 10}, {L"M1", 80}, {L"c1", 20}}, L"M1", "a1-b1-c1"},
          {{{L"a2", 0}, {L"b2", 10}, {L"M2", 35}}, L"", "a2-b2-M2"},
          {{{L"a3", 0}, {L"b3", 40}, {L"M3", 110}}, L"", "a3-b3-M3"},
          {{{L"a4", 0}, {L"M4", 10}, {L"N4", 80}, {L"O4", 250}}, L"", "a4-M4-N4-O4"}}) {
        SCOPED_TRACE(shape);
        const double north = 1000 * ++count;
        for (const auto& [id, east] : corners)
            if (std::iswupper(*id))
                addPoint(id, grid(north, east), PositionC::CLASS_CONTROL);
        chooseCode(L"KERB", count);
        for (const auto& [id, east] : corners) {
            StringC asked;
            if (StringC(id) == mark)
                driver.AtModal([&] {
                    asked = driver.Screen().box->text;
                    driver.F(NO);
                });
            EXPECT_TRUE(store(id, north, east));
            EXPECT_EQ(asked, StringC(id) == mark ? L"Does Line0001 (KERB) run to M1, too?" : L"");
        }
        EXPECT_EQ(shapeOf(StringC().Format(L"Line%04d", count)), shape);
    }
}

TEST_F(CodeLineworkTest, AListedThingWithItsOwnCodeIsNoCornerUnlessTheUserSaysSo)
{
    // The first letter of the name, L or A, is added to the ids, so the line and the area have
    // lamps of their own, 1000 m apart.
    for (const auto& [code, name, north] :
         {std::tuple(L"KERB", L"Line0001", 0), {L"LAWN", L"Area0001", 1000}}) {
        const StringC number = StringC(name).Left(1);
        for (const wchar_t* const id : {L"T", L"U", L"V"}) {
            addPoint(id + number, grid(north, 20), PositionC::CLASS_ESTIMATED);
            write([&, id = id] {
                StoreCode({codes[L"TREE"], {}, CodeToStoreT::CF_Replace},
                          DBCommonFunctionsC::GetMain(id + number, MeasJob()), 0);
            });
        }
        chooseCode(code, 1);
        EXPECT_TRUE(store(L"a" + number, north, 0));
        EXPECT_TRUE(store(L"b" + number, north + 10, 10));
        // Behind a listed corner the next one comes without a question.
        for (const auto& [id, answer] : {std::pair(L"T", NO), {L"U", YES}, {L"V", 0}}) {
            StringC asked;
            if (answer)
                driver.AtModal([&, key = answer] {
                    asked = driver.Screen().box->text;
                    driver.F(key);
                });
            EXPECT_TRUE(store(id + number, north, 20 + 0.5 * answer));
            EXPECT_EQ(asked, answer
                                 ? StringC().Format(L"Does %s (%s) run to %s%s, too?", name, code, id, number)
                                 : StringC());
        }
        const std::string n = number.ToNarrow();
        EXPECT_EQ(shapeOf(name).find("T" + n), std::string::npos);
        EXPECT_NE(shapeOf(name).find("b" + n + "-U" + n + "-V" + n), std::string::npos);
        open().CloseAllLines();
        open().CloseAllAreas();
    }
}

TEST_F(CodeLineworkTest, WhoChecksAMarkSaysWhetherTheLineOfTheAutoPointsRunsThere)
{
    model->GetEnteredCode().Select(codes[L"TREE"]);
    EXPECT_TRUE(store(L"T", 0, 0));
    constexpr struct {
        const wchar_t* code;
        const wchar_t* name;
        int answer;
        const char* shape;
    } CASES[] = {{L"WALL", L"Line0001", NO, "a1-b1-c1"},
                 {L"WALL", L"Line0002", YES, "a2-b2-T-c2"},
                 {L"KERB", L"Line0003", NO, "a3-b3-c3"},
                 {L"KERB", L"Line0004", YES, "a4-b4-T-c4"}};
    for (const auto& [code, name, answer, shape] : CASES) {
        SCOPED_TRACE(shape);
        const StringC number = StringC(name).Right(1);
        // Both codes are chosen before the points are logged.
        model->GetEnteredCode().Select(codes[code]);
        logged->GetEnteredCode().Select(codes[code]);
        logNext(L"a" + number);
        logNext(L"b" + number);
        if (codes[code]->GetIntendedUse() == CodeT::IUK_PointCode)
            driver.AtModal([this] { driver.F(1); });
        StringC asked;
        // The line in question was drawn by logged points alone, but as the user has the same
        // code, his check of T concerns it. Both answers have to hold for the point c that
        // follows.
        driver.AtModal([&, key = answer] {
            asked = driver.Screen().box->text;
            driver.F(key);
        });
        EXPECT_TRUE(store(L"T", 0, 0));
        EXPECT_EQ(asked, StringC().Format(L"Does %s (%s) run to T, too?", name, code));
        EXPECT_TRUE(store(L"c" + number, 0, 10));
        EXPECT_EQ(shapeOf(name), shape);
        open().CloseAllLines();
    }
}

TEST_F(CodeLineworkTest, WhoChoosesALineSeesItsCodeThoughItEndsAtAnother)
{
    write([this] { add(L"DRAIN", CodeT::IUK_PointCode)->SetStringableFlag(CodeT::SF_Lines); });
    for (const auto& [code, north] : {std::pair(L"WALL", 0), {L"DRAIN", 100}}) {
        chooseCode(code, 1);
        EXPECT_TRUE(store(code, north, 0));
        EXPECT_TRUE(store(StringC(code) + L"2", north, 10));
    }
    // The drain runs to the first corner of the wall, which keeps its code. Its last corner
    // therefore says WALL, while the line is still a drain.
    driver.AtModal([this] {
        driver.Key(GUI::KEYCODE_DOWN);  // the corner stays a wall
        driver.F(1);
    });
    answer(4);
    EXPECT_TRUE(store(L"WALL", 0, 0));
    EXPECT_EQ(shapeOf(L"Line0002"), "DRAIN-DRAIN2-WALL");

    std::map<StringC, StringC> shown;
    StringC marked;
    const auto choose = [&](const wchar_t* code) {
        chooseCode(code, 1);
        // Reads the list of lines, the name in the first column and the code in the second,
        // remembers the marked row and leaves without choosing. Nothing is stored, hence the
        // false.
        driver.AtModal([&] {
            const auto list = driver.Screen().list;
            for (const auto& row : list->rows)
                shown[row.cells[0].text] = row.cells[1].text;
            marked = list->rows.at(std::size_t(list->selected)).cells[0].text;
            driver.Key(GUI::KEYCODE_ESC);
        });
        EXPECT_FALSE(store(L"A", 100, 20, LWF_ReopenChosenLine));
        return marked;
    };
    EXPECT_EQ(choose(L"WALL"), L"Line0001") << "the last with this code";
    EXPECT_EQ(choose(L"TREE"), L"Line0002") << "the last of all";
    EXPECT_EQ(shown[L"Line0001"], L"WALL");
    EXPECT_EQ(shown[L"Line0002"], L"DRAIN");

    // Takes back the wish to reopen a line. The points below should meet the question about the
    // line of their code instead.
    model->SetLineworkValue(LWF_None, true);
    showLinework();
    for (const auto& [code, line] :
         {std::pair(L"TREE", L""), {L"WALL", L"Line0001 (WALL)"}, {L"DRAIN", L"Line0002 (DRAIN)"}}) {
        chooseCode(code, 1);
        if (*line)
            answerCut(line, NO);
        EXPECT_TRUE(store(StringC(code) + L"3", 200, 0));
    }
}

TEST_F(CodeLineworkTest, WhoReopensALineFindsThatOfTheStringOnThePage)
{
    for (const auto& [code, string] : {std::pair(L"WALL", 1), {L"WALL", 2}, {L"KERB", 1}}) {
        chooseCode(code, string);
        EXPECT_TRUE(store(StringC().Format(L"%ls%d", code, string), 0, 10 * string));
    }
    // The marked line is the one with code and string of the page. Neither a wall with string 3
    // nor a tree has drawn one, so the last line of all is marked.
    for (const auto& [code, string, line] : {std::tuple(L"WALL", 1, L"Line0001"),
                                             {L"WALL", 2, L"Line0002"},
                                             {L"WALL", 3, L"Line0003"},
                                             {L"TREE", 1, L"Line0003"}}) {
        chooseCode(code, string);
        StringC marked;
        driver.AtModal([&] {
            const auto list = driver.Screen().list;
            marked = list->rows.at(std::size_t(list->selected)).cells[0].text;
            driver.Key(GUI::KEYCODE_ESC);
        });
        EXPECT_FALSE(store(L"A", 100, 20, LWF_ReopenChosenLine));
        EXPECT_EQ(marked, line);
    }
}

/** Two walls with a kerb beside the first one, all ended. */
TEST_F(CodeLineworkTest, WhoReopensALineReadsWhichLiesBesideTheMeasuredPoint)
{
    ConfigCodingModelC settings = CodingSettings();
    settings.SetStringAttrib(0);
    EXPECT_TRUE(settings.SaveData());
    int number = 0;
    // Gives three parallel lines from 0 to 40 north: the kerb Line0001 at 3 east, the walls
    // Line0002 at 0 and Line0003 at 12.
    for (const auto& [code, east] : {std::pair(L"KERB", 3), {L"WALL", 0}, {L"WALL", 12}}) {
        chooseCode(code, 1);
        for (const int north : {0, 40}) {
            ++number;
            EXPECT_TRUE(store(StringC().Format(L"%d", number), north, east,
                              north == 0 ? LWF_BeginLine : LWF_Continue));
        }
        open().CloseAllLines();
    }
    struct CaseT {
        const wchar_t* code;
        double north, east;
        const wchar_t* told;
    };
    // The last wall is marked, so the hint is about a nearer one. At 43 north and -4 east the wall
    // ends 3 m before and 4 m beside, hence 5.0. With WALL the kerb does not count, even when it
    // is nearer; with TREE each line does.
    for (const auto& [code, north, east, told] : {CaseT{L"WALL", 20, 2, L"Line0002 (WALL) is 2.0 m away."},
                                                  {L"WALL", 20, 0.3, L"Line0002 (WALL) is 0.3 m away."},
                                                  {L"WALL", 43, -4, L"Line0002 (WALL) is 5.0 m away."},
                                                  {L"WALL", 20, 5, L""},   // nearly as far from both
                                                  {L"WALL", 20, 11, L""},  // beside the marked one
                                                  {L"KERB", 20, 0, L""},   // the only kerb is marked
                                                  {L"TREE", 20, 4, L"Line0001 (KERB) is 1.0 m away."}}) {
        SCOPED_TRACE(StringC(code).ToNarrow() + " " + std::to_string(east));
        chooseCode(code, 1);
        driver.AtModal([&, expected = StringC(told)] {
            EXPECT_EQ(driver.Screen().pageMessage, expected);
            driver.Key(GUI::KEYCODE_ESC);
        });
        EXPECT_FALSE(store(L"A", north, east, LWF_ReopenChosenLine));
    }
}

/** Both kerbs of a road in a zigzag, with one code. */
TEST_F(CodeLineworkTest, WhoReopensALineFindsAnotherThanTheOpenOne)
{
    int number = 0;
    // Stores the next point and answers which line the list had marked, or nothing when no list
    // came up.
    const auto measure = [&](LineworkFlagT linework = LWF_Continue) {
        StringC marked;
        if (linework == LWF_ReopenChosenLine)
            driver.AtModal([&] {
                const auto list = driver.Screen().list;
                marked = list->rows.at(std::size_t(list->selected)).cells[0].text;
                driver.F(1);
            });
        ++number;
        EXPECT_TRUE(store(StringC().Format(L"%d", number), 0, 10 * number, linework));
        return marked;
    };
    chooseCode(L"KERB", 1);
    measure();
    measure(LWF_BeginLine);
    // Points go from side to side, so the list has to mark the line with this code that is not in
    // use: 1, 2, then 1 again.
    for (const wchar_t* const line : {L"Line0001", L"Line0002", L"Line0001"})
        EXPECT_EQ(measure(LWF_ReopenChosenLine), line);
    // Begins a third line and deletes its only point. Behind a look at the tree the list must pass
    // over the empty line and mark the first one.
    measure(LWF_BeginLine);
    DBCommonFunctionsC::DeleteTechPoint(job, results.GetTechPointRef(), false);
    chooseCode(L"TREE", 1);
    chooseCode(L"KERB", 1);
    EXPECT_EQ(measure(LWF_ReopenChosenLine), L"Line0001") << "the third one has lost its only point";

    chooseCode(L"WALL", 1);
    measure();
    EXPECT_EQ(measure(LWF_ReopenChosenLine), L"Line0001") << "it brings its code along";
}

TEST_F(CodeLineworkTest, WhoPutsACornerRightSaysWhetherTheOpenLineRunsThere)
{
    // Without averaging the last measurement stands for the point, so measuring B again moves it.
    write([this] { job->GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_None); });
    StringC asked;
    const auto correct = [&](double north, int answer) {
        driver.AtModal([&, answer] {
            asked = driver.Screen().box->text;
            driver.F(answer);
        });
        return store(L"B", north, 50);
    };
    chooseCode(L"KERB", 1);
    for (const auto& [corner, north] : {std::pair(L"A", 0), {L"B", 100}, {L"C", 200}})
        EXPECT_TRUE(store(corner, north, 0));
    // B is moved by 20 m. As a corner of the kerb already, it raises the question whether the line
    // runs back; NO changes only the place of the point. The second measurement lies 0.1 m from
    // the first and is asked about all the same.
    EXPECT_TRUE(correct(120, NO));
    EXPECT_EQ(asked, L"Does Line0001 (KERB) run back to B?");
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B-C");
    EXPECT_TRUE(correct(120.1, YES)) << "it is where it was";
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B-C-B");

    chooseCode(L"LAWN", 1);
    // The letter itself serves as easting, 68 for D and 69 for E.
    for (const wchar_t* const corner : {L"D", L"E"})
        EXPECT_TRUE(store(corner, 0, *corner));
    // The area has no corner at B yet, so the words differ: the question is whether it runs there,
    // too.
    EXPECT_TRUE(correct(140, NO));
    EXPECT_EQ(asked, L"Does Area0001 (LAWN) run to B, too?");
    EXPECT_EQ(shapeOf(L"Area0001").find("B"), std::string::npos);
    EXPECT_TRUE(correct(160, YES));
    EXPECT_NE(shapeOf(L"Area0001").find("B"), std::string::npos);

    addPoint(L"rough", grid(180, 20), PositionC::CLASS_CONTROL);
    EXPECT_TRUE(store(L"rough", 185, 20)) << "known roughly, and measured for the first time";
    EXPECT_NE(shapeOf(L"Area0001").find("rough"), std::string::npos);
}

TEST_F(CodeLineworkTest, WhoChecksACornerOfAClosedLineSaysWhetherItRunsBackThere)
{
    chooseCode(L"WALL", 1);
    for (const auto& [corner, north] : {std::pair(L"A", 0), {L"B", 100}, {L"C", 200}, {L"D", 300}})
        EXPECT_TRUE(store(corner, north, 0));
    const auto check = [&](const wchar_t* corner, double north, int answer) {
        StringC asked;
        driver.AtModal([&, answer] {
            asked = driver.Screen().box->text;
            driver.F(answer);
        });
        EXPECT_TRUE(store(corner, north, 0));
        return asked;
    };
    // The line is closed, and only its code could open it again. At the inner corners B and C that
    // would draw a line backwards, so the user is asked first.
    CloseAll();
    chooseCode(L"WALL", 1);
    EXPECT_EQ(check(L"B", 100, NO), L"Does Line0001 (WALL) run back to B?");
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B-C-D");
    CloseAll();
    EXPECT_EQ(check(L"C", 200, NO), L"Does Line0001 (WALL) run back to C?") << "the code has stayed";

    chooseCode(L"WALL", 1);
    // D is the last corner. Measuring it again and going on from there is the usual way to
    // continue, and no question comes.
    EXPECT_TRUE(store(L"D", 300, 0)) << "it goes on behind its last corner";
    EXPECT_TRUE(store(L"E", 400, 0));
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B-C-D-E");
    chooseCode(L"WALL", 1);
    EXPECT_EQ(check(L"B", 100, YES), L"Does Line0001 (WALL) run back to B?");
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B-C-D-E-B");
}

TEST_F(CodeLineworkTest, WhoChecksACornerWithItsCodeSaysWhetherAnotherAreaBeginsThere)
{
    ConfigCodingModelC settings = CodingSettings();
    settings.SetStringAttrib(0);
    EXPECT_TRUE(settings.SaveData());
    chooseCode(L"TREE", 1);
    EXPECT_TRUE(store(L"T", 90, 90));
    for (const wchar_t* const code : {L"LAWN", L"WALL"}) {
        const StringC first = StringC(code) + L"1", second = StringC(code) + L"2";
        // The first letter tells the two codes apart: L stands for the lawn and the word area.
        const StringC question = StringC().Format(L"Does a new %ls begin at %ls?",
                                                  *code == L'L' ? L"area" : L"line", first.Str().c_str());
        // Counts the features of the job in a reading transaction. The tests below compare with
        // the number from before, since the first code leaves its areas behind.
        const auto count = [] {
            size_t features = 0;
            TransactionManagerC::Read([&] { features = ODM::DbFeatureExtentC(MeasJob()).Cardinality(); });
            return features;
        };
        const size_t before = count();
        const auto check = [&](int answer) {
            StringC asked;
            driver.AtModal([&, answer] {
                asked = driver.Screen().box->text;
                driver.F(answer);
            });
            EXPECT_TRUE(store(first, 0, 0));
            EXPECT_EQ(asked, question);
            return count() - before;
        };
        chooseCode(code, 1);
        EXPECT_TRUE(store(first, 0, 0));
        EXPECT_TRUE(store(second, 0, 10));
        CloseAll();
        chooseCode(code, 1);
        EXPECT_EQ(check(NO), 1U);
        // After a check nothing may count as entered, or the next corner would get a value that
        // was meant for the checked one.
        EXPECT_EQ(model->GetEnteredCode().GetEntered().size(), 0U) << "the next corner keeps its own value";
        model->SetCodeAttributeValue(DbVariantC(DbVariantC::VT_Long, 1), 0);
        EXPECT_EQ(check(NO), 1U) << "he goes on checking";
        const auto answer = [&] {
            EXPECT_EQ(driver.Screen().box->text,
                      StringC().Format(L"Does a new %ls begin at T?", *code == L'L' ? L"area" : L"line"));
            driver.F(NO);
        };
        // The tree T keeps its code. For a wall the question about the code comes first, so the
        // answer to the second one is queued inside the handler of the first.
        driver.AtModal([&] {
            if (*code == L'L')
                return answer();
            driver.AtModal(answer);
            driver.F(1);
        });
        EXPECT_TRUE(store(L"T", 90, 90)) << "at a tree, too";
        EXPECT_EQ(CodeOf(results.GetTechPointRef())->GetDescriptor(), codes[L"TREE"]);
        EXPECT_EQ(count() - before, 1U);
        // The refusals held for known points only. A new point with the same code begins the
        // second feature, and YES at the known corner the third.
        EXPECT_TRUE(store(StringC(code) + L"3", 50, 10));
        EXPECT_EQ(count() - before, 2U) << "a new point begins the next one";
        CloseAll();
        chooseCode(code, 1);
        EXPECT_EQ(check(YES), 3U);
    }
}

TEST_F(CodeLineworkTest, WhoDeletesTheOnlyCornerWithTheNameOfAnAreaReadsThat)
{
    write([this] { add(L"PLOT", CodeT::IUK_PointCode)->SetStringableFlag(CodeT::SF_Areas); });
    addStone(L"PLOT");
    chooseCode(L"PLOT", 1);
    enterStone(L"granite");
    // Granite is typed for A alone and emptied after each corner. A is thus the only point that
    // can name the area.
    for (const wchar_t* const corner : {L"A", L"B", L"C"}) {
        EXPECT_TRUE(store(corner, *corner, *corner % 2 * 10));
        enterStone({});
    }
    // Only the loss of A takes the stone with it, and only there may the question say so. F6
    // answers no, so B is asked about with all corners still there.
    for (const auto& [corner, lost] : {std::pair(L"A", L" Its Stone goes with it."), {L"B", L""}}) {
        StringC asked;
        driver.AtModal([&] {
            asked = driver.Screen().box->text;
            driver.F(6);
        });
        DBCommonFunctionsC::DeleteTechPoint(job, DBCommonFunctionsC::GetMain(corner, job), true);
        EXPECT_EQ(asked,
                  StringC().Format(L"Delete point %ls? Area0001 loses a corner.%ls To correct it, measure "
                                   L"it again first.",
                                   corner, lost));
    }
}

TEST_F(CodeLineworkTest, WhoHasSaidWhereTheLineRunsIsNotAsked)
{
    const auto keepCode = [this] {
        driver.Key(GUI::KEYCODE_DOWN);
        driver.F(1);
    };
    // T, U and V are trees, "none" is a known point without a code. All lie at the same place, so
    // distances play no part until T is measured 70 m off.
    for (const wchar_t* const tree : {L"T", L"U"}) {
        chooseCode(L"TREE", 5);
        EXPECT_TRUE(store(tree, 0, 0));
    }
    EXPECT_TRUE(store(L"V", 0, 0));
    model->GetEnteredCode().Select(ODM::DbCodeDescriptorRefC());
    EXPECT_TRUE(store(L"none", 0, 0));

    // The kerb begins at a mark, passes a point without a code and is ended at a mark by the flag.
    // In each case the user has said enough, and no answer is queued.
    chooseCode(L"KERB", 1);
    EXPECT_TRUE(store(L"T", 0, 0)) << "he has just chosen the code";
    EXPECT_TRUE(store(L"B", 0, 10));
    EXPECT_TRUE(store(L"none", 0, 0)) << "it is no mark with a code of its own";
    EXPECT_TRUE(store(L"U", 0, 0, LWF_EndLine));
    EXPECT_EQ(shapeOf(L"Line0001"), "T-B-none-U");

    chooseCode(L"KERB", 5);
    // S begins another kerb. T is then stored 70 m from its place, which points to a mistyped id,
    // so the line leaves it out without asking.
    EXPECT_TRUE(store(L"S", 60, 0));
    EXPECT_TRUE(store(L"T", 70, 0)) << "it is another point with a mistaken id: the mean shows it next";
    EXPECT_EQ(shapeOf(L"Line0002"), "S-S") << "until its id is corrected";

    // T and U keep TREE and the line may run from one mark to the next without a question. At V
    // the Up key chooses WALL, and a point that gets the code of the line is a corner anyway.
    chooseCode(L"WALL", 1);
    driver.AtModal(keepCode);
    EXPECT_TRUE(store(L"T", 0, 0));
    // Only the code that was chosen for this point is marked before the present one.
    driver.AtModal([this] { driver.F(1); });
    EXPECT_TRUE(store(L"U", 0, 0)) << "the line only runs from mark to mark";
    EXPECT_TRUE(store(L"C", 0, 20));
    driver.AtModal([this] {
        driver.Key(GUI::KEYCODE_UP);
        driver.F(1);
    });
    EXPECT_TRUE(store(L"V", 0, 0)) << "the tree gets the new code";
    EXPECT_EQ(shapeOf(L"Line0003"), "T-U-C-V");

    chooseCode(L"LAWN", 1);
    EXPECT_TRUE(store(L"T", 0, 0));
    EXPECT_TRUE(store(L"D", 0, 30));
    EXPECT_TRUE(store(L"E", 30, 30));
    // T is the first corner of the area and does not become a corner twice.
    EXPECT_TRUE(store(L"T", 0, 0)) << "it is a corner already";
    {
        // Message boxes answer by themselves within this block, so there is nobody to ask. U joins
        // the area in that case.
        const SuppressMessageBoxC silence(true, GUI::MessageDialogC::MR_NONE, false);
        EXPECT_TRUE(store(L"U", 0, 0)) << "for the firmware";
    }
    EXPECT_EQ(shapeOf(L"Area0001"), "T-D-E-U-T");

    // The kerb was ended at U. Opened by hand it takes F and then V, a mark with another code,
    // without a question.
    write([this] { OpenAlone(feature(L"Line0001"), DMF_Lines, LINE_OPENED_TOK); });
    chooseCode(L"KERB", 1);
    EXPECT_TRUE(store(L"F", 0, 40));
    EXPECT_TRUE(store(L"V", 0, 0));
    EXPECT_EQ(shapeOf(L"Line0001"), "T-B-none-U-F-V") << "opened by hand";
}

TEST_F(CodeLineworkTest, WhatIsEnteredAfterAQuickCodeCounts)
{
    write([this] { add(L"POLE", CodeT::IUK_PointCode); });
    // Quick coding has picked TREE, and then a code is entered on the page, first the same one and
    // then POLE. The entered code and value win both times; the status is 1 only where it agrees
    // with the quick code. The reference has to be empty after storing, or it would be used for
    // the next point as well.
    for (const wchar_t* id : {L"TREE", L"POLE"}) {
        *model->GetQuickCodeDescriptorRef() = codes[L"TREE"];
        chooseCode(id, 5);
        EXPECT_TRUE(store(id, 0, 0));
        const auto code = CodeOf(results.GetTechPointRef());
        EXPECT_EQ(code->GetDescriptor()->GetCodeId(), id);
        EXPECT_EQ(StoredValues(*code).front().GetLongVal(), 5);
        EXPECT_EQ(code->GetCodeInstStatus(), StringC(id) == L"TREE") << "picked by quick coding";
        EXPECT_TRUE(model->GetQuickCodeDescriptorRef()->IsNull());
    }
}

TEST_F(CodeLineworkTest, HowAnotherLineOrAreaBeginsIsToldOnlyWhereTheCodeGoesOn)
{
    // The hint about another line makes sense where the next point with this code would join. It
    // is left out when the string tells lines apart, and for a code that was chosen by quick
    // coding.
    for (const auto& [code, isQuick, string, told] :
         {std::tuple(L"WALL", false, 0, L"A new line is open. For another one, choose Begin line."),
          {L"WALL", false, 1, L"A new line is open."},
          {L"KERB", true, 0, L"A new line is open."},
          {L"LAWN", false, 0, L"A new area is open. For another one, choose Begin area."},
          {L"LAWN", false, 1, L"A new area is open."}}) {
        ConfigCodingModelC settings = CodingSettings();
        settings.SetStringAttrib(static_cast<unsigned short>(string));
        EXPECT_TRUE(settings.SaveData());
        if (isQuick)
            *model->GetQuickCodeDescriptorRef() = codes[code];
        // With a string attribute the value is 2, which has not been used before with this code.
        // So a new line begins without a question about an older one.
        chooseCode(code, 1 + string);
        EXPECT_TRUE(store(StringC().Format(L"%ls%d", code, string), 0, 10));
        EXPECT_EQ(driver.Screen().message, told);
        driver.Wait(5000);
    }
}

TEST_F(CodeLineworkTest, WhoChangesTheCodeIsToldThatLinesAreClosedUnlessTheirCodeLeadsBack)
{
    // Draws with the code, changes to a tree and answers whether the message about closed lines
    // came. Nothing may be open after that in either case.
    const auto tellsAfter = [this](const wchar_t* code, unsigned short attribute) {
        ConfigCodingModelC settings = CodingSettings();
        settings.SetStringAttrib(attribute);
        EXPECT_TRUE(settings.SaveData());
        chooseCode(code, 1);
        EXPECT_TRUE(store(StringC().Format(L"%ls%d", code, attribute), 0, 0));
        driver.Wait(5000);
        chooseCode(L"TREE", 1);
        EXPECT_TRUE(store(L"B", 0, 10));
        EXPECT_EQ(open().GetOpenLinesCount() + open().GetOpenAreasCount(), 0);
        return driver.Screen().message == L"Other code: lines closed. Choose theirs to go on.";
    };
    for (const wchar_t* const code : {L"KERB", L"LAWN", L"WALL"}) {
        SCOPED_TRACE(StringC(code).ToNarrow());
        // With the first attribute as string, code and number lead back to the line and nothing
        // needs to be told. A second attribute does not exist on these codes, so setting 2 acts as
        // if there were none. By then an older line is asked about, and NO refuses it.
        EXPECT_TRUE(tellsAfter(code, 0));
        EXPECT_FALSE(tellsAfter(code, 1));
        answer(NO);
        EXPECT_TRUE(tellsAfter(code, 2)) << "it does not have this attribute";
    }
}

TEST_F(CodeLineworkTest, WhoseCodeDrewBeforeLineworkWasSwitchedOffIsToldOnce)
{
    for (const wchar_t* const code : {L"WALL", L"TREE"}) {
        chooseCode(code, 1);
        EXPECT_TRUE(store(code, 0, 10));
    }
    write([this] { add(L"EDGE", CodeT::IUK_PointCode)->SetStringableFlag(CodeT::SF_Lines); });
    auto* const page = new GUI::StandardDialogC;
    auto* const application = new GUI::SingleDialogAppC;
    application->SetDialog(page);
    GUI::AppMgntC::SetActiveApp(application);
    // Changes the setting, empties the message and lets the page look at the code. No point is
    // stored here.
    const auto told = [&](const wchar_t* code, ConfigLineworkT linework = CL_Off) {
        ConfigCodingModelC settings = CodingSettings();
        settings.SetLinework(linework);
        EXPECT_TRUE(settings.SaveData());
        page->ShowMsgStr({});
        chooseCode(code, 1);
        results.ShowLine();
        return page->pageMessage();
    };
    // With linework on there is nothing to tell. When it is off, TREE and EDGE have drawn nothing
    // in this job and stay silent, WALL has drawn a line and is named once, and the second time it
    // is silent as well.
    EXPECT_EQ(told(L"WALL", CL_On), L"");
    EXPECT_EQ(told(L"TREE"), L"");
    EXPECT_EQ(told(L"EDGE"), L"") << "it may never have been meant to draw";
    EXPECT_EQ(told(L"WALL"), L"WALL draws nothing: linework is off.");
    EXPECT_EQ(told(L"TREE"), L"");
    EXPECT_EQ(told(L"WALL"), L"");
}

TEST_F(CodeLineworkTest, FreeQuickCodeLeavesThePointItsCodeAndLine)
{
    write([this] { add(L"CAR", CodeT::IUK_FreeCode); });
    chooseCode(L"KERB", 1);
    EXPECT_TRUE(store(L"A", 0, 0));
    *model->GetQuickCodeDescriptorRef() = codes[L"CAR"];
    // The quick code is a free code and is stored as an object beside the point. B keeps the kerb
    // that is on the page and becomes its second corner.
    EXPECT_TRUE(store(L"B", 0, 10));
    EXPECT_EQ(shapeOf(L"Line0001"), "A-B");
    EXPECT_EQ(ODM::DbFreeCodeExtentC(job).Cardinality(), 1);
}

TEST_F(CodeLineworkTest, ProgramReadsTheCodeOfALineByItsIdOrOfTheOnlyOpenOne)
{
    // One line has a code, the other has none. The code is attached directly, without a point.
    const auto kerb = addLine(L"Kerb"), bare = addLine(L"Bare");
    write([&] { codes[L"KERB"]->CreateCodeInstance()->SetOwner(kerb, ODM::DbCodeInstanceC::COT_Feature); });
    model->SetCodeType(CodeT::IUK_LineCode);
    const auto codeOfLine = [this](const StringC& id) {
        model->SetLineAreaId(id);
        // Reads the code for the id that was just set. An empty id stands for the open line, and
        // the kind of code must stay that of a line whatever is found.
        model->RefreshCode(nullptr);
        EXPECT_EQ(model->GetCodeType(), CodeT::IUK_LineCode);
        return model->GetEnteredCode().GetText();
    };
    EXPECT_EQ(codeOfLine(L""), L"");
    EXPECT_EQ(codeOfLine(L"Kerb"), L"KERB");
    EXPECT_EQ(codeOfLine(L"Bare"), L"");
    open().OpenLine(kerb);
    EXPECT_EQ(codeOfLine(L""), L"KERB");
    // With two lines open an empty id no longer tells which one is meant, so no code is shown.
    open().OpenLine(bare);
    EXPECT_EQ(codeOfLine(L""), L"");
}

}  // namespace

}  // namespace FWK

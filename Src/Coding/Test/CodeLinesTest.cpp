/*
 * Tests the lines of a page that show and enter codes, attributes and linework. A test writes
 * codes to the job, sets the coding options, shows the lines it needs, and then types or chooses
 * as a user would. Results are read from the screen and from the survey model, since both have to
 * agree. Lines already on the page must follow changes to settings, codelist, stored points and
 * open lines, so several tests make such a change without showing the page again.
 */
#include "../../PointEntry/Test/LinesPage.h"

#include "Coding/FWK_CodesStore.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_LineworkFlag.h"
#include "Jobs/FWK_PointSources.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Settings/FWK_ConfigCoding.h"

using namespace FWK;

namespace {

using CodeC = ODM::DbCodeDescriptorC;

class CodeLinesTest : public LinesTest {
protected:
    // The manager is shared by the whole program, and a line left open would change the linework
    // choices of the next test.
    ~CodeLinesTest() override { LinesAreasManagerC::Cleanup(); }

    template <class Work>
    static void write(const Work& work)
    {
        EXPECT_TRUE(TransactionManagerC::Write(work));
    }

    // Makes a code with a single text attribute whose default is "as usual"; tests recognise by
    // this text that nothing else was entered. It creates database objects, so it is called within
    // write().
    CodeC* addCode(const StringC& id, CodeC::IntendedUseKindT kind, const StringC& attribute) const
    {
        auto* const code = CodeC::CreateCodeDescriptor(job);
        code->SetCodeId(id);
        code->SetDescription(id + L" described");
        code->SetIntendedUse(kind);
        auto* const descriptor = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(job);
        descriptor->SetCodeDescriptor(code);
        descriptor->SetAttrDescrName(attribute);
        descriptor->SetValueType(ODM::DbVariantC::VT_WString);
        descriptor->SetDefault(L"as usual");
        descriptor->ModifyCodeAttrDescrStatus(ODM::DbCodeAttributeDescriptorC::CAS_Default, 0);
        return code;
    }

    static void typeCodes()
    {
        ConfigCodingModelC settings;
        settings.SetCodingMethod(CCM_Typed);
        settings.SetLinework(CL_On);
        EXPECT_TRUE(settings.SaveData());
    }

    /** Entries of the choice in focus. */
    std::string choices(unsigned short id)
    {
        driver.Enter();
        std::string text;
        for (const StringC& choice : line(id).choices)
            text += (text.empty() ? "" : ", ") + choice.ToNarrow();
        // Esc closes the list again, so looking at the choices changes nothing.
        driver.Esc();
        return text;
    }

    ODM::DbDatabaseC* const job = AppSystemInfoC::Instance()->GetMeasJobDatabase(false);
};

}  // namespace

TEST_F(CodeLinesTest, TheKindOfATypedCodeIsChosen)
{
    // The same name stands for two codes, which the kind alone tells apart: the point code has
    // Height, the area code has Owner.
    write([&] {
        addCode(L"WALL", CodeC::IUK_PointCode, L"Height");
        addCode(L"WALL", CodeC::IUK_AreaCode, L"Owner");
    });
    show({LINE_CODE_TYPE});
    EXPECT_EQ(line(LINE_CODE_TYPE).state, GUI::BaseCtrlC::CS_FocusUnable) << "codes are chosen from a list";
    typeCodes();
    // The typed method has a line for the kind and lines for attributes, so the page is shown
    // again after the setting has changed.
    show({LINE_POINT_CODE, LINE_CODE_TYPE, LINE_ATTRIBUTE_1, LINE_POINT_CODE_DESCRIPTION});
    type(L"WALL");
    EXPECT_EQ(line(LINE_ATTRIBUTE_1).label, L"Height");
    EXPECT_EQ(value(LINE_POINT_CODE_DESCRIPTION), L"WALL described");
    // Goes from the code to its kind, since choices() and chooseHere() work on the line in focus.
    driver.Key(GUI::KEYCODE_DOWN);
    EXPECT_EQ(choices(LINE_CODE_TYPE), "Point code, Line code, Area code");
    chooseHere(L"A");
    EXPECT_EQ(value(LINE_CODE_TYPE), L"Area code");
    EXPECT_EQ(line(LINE_ATTRIBUTE_1).label, L"Owner");
    EXPECT_EQ(survey->GetCodeType(), CodeC::IUK_AreaCode);
    // WALL does not exist as a line code. The text stays as a typed code with general attribute
    // names, and no message may appear.
    chooseHere(L"L");
    EXPECT_EQ(line(LINE_ATTRIBUTE_1).label, L"Attribute 1") << "no line has this code";
    EXPECT_TRUE(driver.Screen().message.IsEmpty());
}

TEST_F(CodeLinesTest, CodesOfLinesAreOfferedAsSoonAsLineworkIsOn)
{
    write([&] { addCode(L"WALL", CodeC::IUK_LineCode, L"Height"); });
    show({LINE_POINT_CODE});
    // Off comes a second time to check that the line code also goes away again. The page is shown
    // once, before the loop.
    for (const auto linework : {CL_Off, CL_On, CL_Off}) {
        ConfigCodingModelC settings;
        settings.SetLinework(linework);
        EXPECT_TRUE(settings.SaveData());
        driver.Enter();
        ASSERT_TRUE(driver.Screen().list);
        // The job has a single code, and it is for lines: <None> and WALL make 2 rows with
        // linework on, and <None> alone makes 1 with it off.
        EXPECT_EQ(driver.Screen().list->rows.size(), linework == CL_On ? 2u : 1u) << "with <None>";
        driver.F(3);
        // The comparison works both ways: with linework off, this message must not appear.
        EXPECT_EQ(driver.Screen().pageMessage == L"Choose a code first.", linework == CL_On);
        driver.Esc();
    }
}

TEST_F(CodeLinesTest, AttributesOpenedFromTheListBeginWithThoseOfTheLine)
{
    ODM::DbCodeDescriptorRefC code;
    write([&] { code = addCode(L"TREE", CodeC::IUK_PointCode, L"Girth"); });
    survey->GetEnteredCode().Select(code);
    // Differs from the default "as usual", so that the check below can tell a kept value from a
    // fresh one.
    survey->GetEnteredCode().SetValue({ODM::DbVariantC::VT_WString, L"thick"}, 0);
    show({LINE_POINT_CODE});
    driver.Enter();
    // F3 opens the attributes from the list, and F1 accepts them without a change.
    driver.F(3);
    driver.F(1);
    EXPECT_EQ(survey->GetEnteredCode().GetValues()[0].GetWStringVal(), L"thick");
    EXPECT_TRUE(survey->GetEnteredCode().GetEntered().contains(0)) << "no line puts its own in this place";
}

TEST_F(CodeLinesTest, WhatWasTypedForThePointStaysWhenItsCodeIsCorrected)
{
    ODM::DbCodeDescriptorRefC code;
    write([&] {
        addCode(L"BUSH", CodeC::IUK_PointCode, L"Girth");
        addCode(L"SLIDE", CodeC::IUK_PointCode, L"Fault");
        addCode(L"FENCE", CodeC::IUK_LineCode, L"Fault");
        code = addCode(L"SWING", CodeC::IUK_PointCode, L"Fault");
    });
    ConfigCodingModelC settings;
    // FENCE is a line code and is offered only with linework on.
    settings.SetLinework(CL_On);
    EXPECT_TRUE(settings.SaveData());
    show({LINE_POINT_CODE});
    // "rust" was typed for the Fault of SWING. It stays for SWING itself and for SLIDE, a point
    // code that has Fault too. BUSH has another attribute and FENCE is of another kind, so both
    // begin with their default.
    for (const auto& [chosen, value] : {std::pair(L"SWING", L"rust"),
                                        {L"SLIDE", L"rust"},
                                        {L"BUSH", L"as usual"},
                                        {L"FENCE", L"as usual"}}) {
        // Each round starts again from SWING with "rust", whatever the round before has chosen.
        survey->GetEnteredCode().Select(code);
        survey->GetEnteredCode().SetValue({ODM::DbVariantC::VT_WString, L"rust"}, 0);
        driver.Enter();
        type(chosen);
        driver.F(1);
        EXPECT_EQ(survey->GetEnteredCode().GetText(), chosen);
        EXPECT_EQ(survey->GetEnteredCode().GetValues()[0].GetWStringVal(), value);
    }
}

TEST_F(CodeLinesTest, TheOpenListOfCodesShowsThoseOfAnotherCodelist)
{
    show({LINE_POINT_CODE});
    driver.Enter();
    // Written while the list is open. The notification has to refresh its rows without closing it.
    write([&] { addCode(L"WALL", CodeC::IUK_PointCode, L"Height"); });
    AppSystemInfoC::Instance()->GetSubject()->Notify(AppSystemInfoC::NC_ON_CODELIST_CHANGED, 0);
    // Lets the pending notifications arrive before the screen is read.
    OBS::Settle();
    ASSERT_TRUE(driver.Screen().list);
    EXPECT_EQ(driver.Screen().list->rows.size(), 2u) << "with <None>";
}

TEST_F(CodeLinesTest, AnotherValueIsAnotherStringOnlyOfACodeThatDraws)
{
    ConfigCodingModelC settings;
    settings.SetLinework(CL_On);
    // Makes the first attribute the one whose value tells strings apart.
    settings.SetStringAttrib(1);
    EXPECT_TRUE(settings.SaveData());
    for (const bool draws : {false, true}) {
        ODM::DbCodeDescriptorRefC code;
        write([&] {
            auto* const added = addCode(draws ? L"FENCE" : L"TREE", CodeC::IUK_PointCode, L"Girth");
            // Both are point codes with the same attribute; the drawing flag is what differs.
            added->SetStringableFlag(draws ? CodeC::SF_Lines : 0);
            code = added;
        });
        survey->GetEnteredCode().Select(code);
        // Cleared after the selection, so that a change seen below comes from the typed value.
        survey->SetCodeChangedSinceLastMeas(false);
        show({LINE_ATTRIBUTE_1});
        type(L"0.5");
        EXPECT_EQ(survey->GetCodeChangedSinceLastMeas(), draws);
    }
}

TEST_F(CodeLinesTest, NumberOrWordTypedBehindEnterIsANewOneInATextToo)
{
    ODM::DbCodeDescriptorRefC code;
    write([&] { code = addCode(L"KERB", CodeC::IUK_PointCode, L"Number"); });
    survey->GetEnteredCode().Select(code);
    show({LINE_ATTRIBUTE_1});
    // The right arrow first goes into the text, so the letter continues it and does not replace
    // it.
    constexpr wchar_t GOES_ON[] = {GUI::KEYCODE_RIGHT, L'e', 0};
    // Text typed behind Enter replaces a value of its own sort: 2 replaces 1, and Buche replaces
    // Eiche. A different sort is appended, so A and 2 give A2, and 12 and a give 12a. A leading
    // blank or the right arrow also continues the old text.
    for (const auto& [before, typed, after] : {std::tuple(L"1", L"2", L"2"),
                                               {L"A", L"2", L"A2"},
                                               {L"12", L"a", L"12a"},
                                               {L"12", L" b", L"12 b"},
                                               {L"Eiche", L"Buche", L"Buche"},
                                               {L"Eich", GOES_ON, L"Eiche"},
                                               {L"Aesculus", L" hippocastanum", L"Aesculus hippocastanum"}}) {
        type(before);
        driver.Enter();
        type(typed);
        EXPECT_EQ(value(LINE_ATTRIBUTE_1), after);
    }
}

TEST_F(CodeLinesTest, ARefusedValueStaysWhileAnotherIsEntered)
{
    write([&] {
        auto* const oak = addCode(L"OAK", CodeC::IUK_PointCode, L"State");
        auto* const girth = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(job);
        girth->SetCodeDescriptor(oak);
        girth->SetValueType(ODM::DbVariantC::VT_Double);
        girth->ModifyCodeAttrDescrStatus(ODM::DbCodeAttributeDescriptorC::CAS_Range, 0);
        // The upper limit is 9.5, so of the values typed below 3 is accepted and 12 is refused.
        girth->SetRangeTo({ODM::DbVariantC::VT_Double, 9.5});
        survey->GetEnteredCode().Select(oak);
    });
    // The girth is the second attribute of OAK, behind the State that addCode() made.
    constexpr unsigned short GIRTH = LINE_ATTRIBUTE_1 + 1;
    show({GIRTH, LINE_ATTRIBUTE_1});
    type(L"3");
    type(L"12");
    driver.Key(GUI::KEYCODE_DOWN);
    // Entering the other attribute updates the page, and the refused 12 must neither vanish nor
    // fall back to the accepted 3.
    type(L"old");
    EXPECT_EQ(value(GIRTH), L"12") << "not that of the tree before";
    // Starting anew clears the refused text as well; this attribute has no default to show
    // instead.
    survey->GetEnteredCode().SetInitialValues(false);
    EXPECT_EQ(value(GIRTH), L"");
}

TEST_F(CodeLinesTest, TheLastFreeCodeIsShownWithItsValues)
{
    write([&] { addCode(L"NOTE", CodeC::IUK_FreeCode, L"Weather"); });
    show({LINE_FREE_CODE, LINE_FREE_CODE_DESCRIPTION, LINE_INFO_1, LINE_INFO_1 + 1});
    // No free code has been stored yet, so the line shows dashes and the attributes have general
    // labels.
    EXPECT_EQ(value(LINE_FREE_CODE), L"-----");
    EXPECT_EQ(line(LINE_INFO_1).label, L"Info 1");
    // The job has one code, so no condition is needed to find it.
    const auto code = ODM::DbCodeDescriptorExtentC(job).SelectElement(nullptr);
    EXPECT_TRUE(CodesStoreC(job, nullptr, false).Store(code.Ptr(), nullptr, false, false, true));
    // The first pass checks the page that was open while the code was stored, the second one a
    // page that was shown afterwards.
    for (int page = 0; page < 2; ++page) {
        EXPECT_EQ(value(LINE_FREE_CODE), L"NOTE");
        EXPECT_EQ(value(LINE_FREE_CODE_DESCRIPTION), L"NOTE described");
        EXPECT_EQ(line(LINE_INFO_1).label + L": " + value(LINE_INFO_1), L"Weather: as usual");
        // NOTE has one attribute, so the second line has nothing to show.
        EXPECT_EQ(line(LINE_INFO_1 + 1).label, L"-----");
        show({LINE_FREE_CODE, LINE_FREE_CODE_DESCRIPTION, LINE_INFO_1, LINE_INFO_1 + 1});
    }
}

TEST_F(CodeLinesTest, AutoPointsHaveTheirLastCodeBeforeTheirPageIsShown)
{
    // Clears the entered code and then merely creates the line, without a page. Whatever is
    // selected afterwards was put there by the creation.
    const auto proposed = [this] {
        survey->GetEnteredCode().Select(ODM::DbCodeDescriptorRefC());
        const std::unique_ptr<GUI::ComboLineCtrlC> line(
            ComboLineFactoryContainerC::Instance()->CreateComboLineCtrl(LINE_POINT_CODE_AUTO, survey.get()));
        return survey->GetEnteredCode().GetText();
    };
    // Stores a named point with a measured position of the given source. Without a code the point
    // gets no code instance.
    const auto store = [this](const StringC& id, SDI::PositionC::CoordinateSourceEnumT source, CodeC* code) {
        auto* const named = ODM::DbAbstractPointC::CreateAbstractPoint(job);
        named->SetPointId(id);
        auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
        point->SetAbstractPoint(named);
        SDI::PositionC position;
        position.SetCoordinateSourcePos(source);
        point->SetPosition(position);
        if (code)
            code->CreateCodeInstance()->SetOwner(named, ODM::DbCodeInstanceC::COT_AbstractPoint);
    };
    CodeC* fence = nullptr;
    write([&] {
        fence = addCode(L"FENCE", CodeC::IUK_PointCode, L"Height");
        store(L"Auto1", SDI::PositionC::SOURCE_GNSS_AUTO_POINT, fence);
        // Tree is stored after Auto1 but is not an auto point, so its code must not be proposed.
        store(L"Tree", SOURCE_GNSS_SURVEY, addCode(L"TREE", CodeC::IUK_PointCode, L"Girth"));
    });
    EXPECT_EQ(proposed(), L"FENCE") << "the instrument was off since";
    // The last auto point now has no code, and the one of Auto1 before it must not be used
    // instead.
    write([&] { store(L"Auto2", SDI::PositionC::SOURCE_GNSS_AUTO_POINT, nullptr); });
    EXPECT_EQ(proposed(), L"");
    CodeConfigSetC last;
    // A code kept in the configuration comes before what the points tell: Auto2 is still the last
    // one and has none.
    last.SetLastStoredAutoPointCode(L"FENCE");
    last.SaveTempConfig();
    EXPECT_EQ(proposed(), L"FENCE");
}

TEST_F(CodeLinesTest, TheFreeCodeToRecordIsChosenByTheUserOrTheProgram)
{
    write([&] {
        addCode(L"NOTE", CodeC::IUK_FreeCode, L"Weather");
        addCode(L"ROAD", CodeC::IUK_FreeCode, L"Surface");
    });
    show({LINE_FREE_CODE_SELECTION});
    driver.Enter();
    type(L"ROAD");
    EXPECT_EQ(value(LINE_FREE_CODE_SELECTION), L"ROAD");
    EXPECT_EQ(survey->GetFreeCodeValue(), L"ROAD");
    // Now the change comes from the model, and the line has to follow it without handing back the
    // old choice.
    survey->SetFreeCodeValue(L"NOTE");
    OBS::Settle();
    EXPECT_EQ(value(LINE_FREE_CODE_SELECTION), L"NOTE");
    EXPECT_EQ(survey->GetFreeCodeValue(), L"NOTE");
}

TEST_F(CodeLinesTest, LineworkOffersWhatOpenLinesAndAreasAllow)
{
    show({LINE_LINEWORK});
    EXPECT_EQ(value(LINE_LINEWORK), L"-----");
    // Nothing is open, so there is nothing to continue or end, and the last line or area can be
    // reopened.
    EXPECT_EQ(choices(LINE_LINEWORK), "Begin line, Begin area, Reopen last line, Reopen last area, "
                                      "Reopen a line, Reopen an area, -----");
    ODM::DbFeatureRefC fence;
    ODM::DbTechnicalPointRefC point;
    write([&] {
        const GMP::RefCountPtrC<GMP::Polyline2DC> shape(new GMP::Polyline2DC);
        fence = ODM::DbFeatureC::CreateFeature(job);
        fence->SetFeatureType(ODM::DbFeatureC::FT_Ordinary);
        fence->SetGeometry(shape.get());
        point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
    });
    // The page stays as it is. Opening the line changes the proposal to Continue and the choices
    // to those for an open line.
    LinesAreasManagerC::Instance()->OpenLine(fence);
    EXPECT_EQ(value(LINE_LINEWORK), L"Continue");
    // Brings the value of the survey model up to date, which is then compared with the one on the
    // page.
    survey->LineworkModelUpdate();
    EXPECT_EQ(survey->GetLineworkValue(), LWF_Continue);
    EXPECT_EQ(choices(LINE_LINEWORK), "Begin line, Begin area, Reopen a line, Reopen an area, Continue, "
                                      "Curve of 3 points, Begin spline, End line");
    survey->SetLineworkValue(LWF_EndLine, true);
    EXPECT_EQ(value(LINE_LINEWORK), L"End line");
    {
        // While this object lives, changes to the open lines count as logging. The block ends its
        // life before the page is checked.
        const LinesAreasManagerC::LoggingC logging;
        LinesAreasManagerC::Instance()->CloseAllLines();
        // The same line is closed and opened, which would otherwise propose Continue again in
        // place of End line.
        LinesAreasManagerC::Instance()->OpenLine(fence);
    }
    EXPECT_EQ(value(LINE_LINEWORK), L"End line") << "a logged point takes no choice away";

    auto* const open = LinesAreasManagerC::Instance();
    open->CloseAllLines();
    // The line is now opened on behalf of the auto points, and ShowUser() then turns back to the
    // lines of the user.
    open->WorkFor(LinesAreasManagerC::OPENER_AUTO_POINTS);
    open->OpenLine(fence);
    open->ShowUser();
    EXPECT_EQ(value(LINE_LINEWORK), L"-----") << "points of the user do not go on with what is logged";
    // The open line can still be ended, but dashes stand where Continue was.
    EXPECT_EQ(choices(LINE_LINEWORK), "Begin line, Begin area, Reopen a line, Reopen an area, -----, "
                                      "Curve of 3 points, Begin spline, End line");
    // Opened for the user this time, the same line is continued again.
    open->OpenLine(fence);
    EXPECT_EQ(value(LINE_LINEWORK), L"Continue");
}

/*
 * Drives the tapset page with simulated keys and checks which code and attribute value end up in
 * the survey model, and which keys end up in the job. The fixture writes codes and keys to the
 * job. show() stores the settings and opens a page on them and on the survey model, and the tests
 * then press keys. Results come from that model, from the screen, or from the blocks after they
 * are read again. Settings and survey outlast a page, so one test can open several pages in turn.
 */
#include "Survey/FWK_Tapsets.h"

#include "../../Framework/Test/InstrumentTest.h"

#include "Coding/FWK_CodesIterator.h"
#include "Framework/FWK_LineIds.h"
#include "Framework/FWK_SensorManager.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Settings/FWK_ConfigCoding.h"

#include "GUI_Controller.h"
#include "GUI_Desktop.h"
#include "GUI_Input.h"

using namespace FWK;

namespace {

using CodeC = ODM::DbCodeDescriptorC;

/** A survey with the codes OAK, ELM and FIR on three keys, each with a number. The focus is on the first. */
class TapsetsTest : public InstrumentTest {
protected:
    TapsetsTest()
    {
        ConfigCodingModelC coding;
        // With linework off a key gives its code without its string, so the tests that look at
        // strings need it on.
        coding.SetLinework(CL_On);
        coding.SetStringAttrib(1);
        EXPECT_TRUE(coding.SaveData());
        ODM::DbDatabaseC* const job = AppSystemInfoC::Instance()->GetMeasJobDatabase(false);
        EXPECT_TRUE(TransactionManagerC::Write([&] {
            for (const wchar_t* id : {L"OAK", L"ELM", L"FIR"}) {
                auto* code = CodeC::CreateCodeDescriptor(job);
                code->SetCodeId(id);
                code->SetIntendedUse(CodeC::IUK_PointCode);
                auto* attribute = ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(job);
                attribute->SetCodeDescriptor(code);
                attribute->SetAttrDescrName(L"Number");
                attribute->SetValueType(ODM::DbVariantC::VT_WString);
                // The default differs from the A007 that the keys carry. A test can so tell
                // whether a value came from the code or from the key.
                attribute->SetDefault(L"A7");
            }
        }));
        EXPECT_TRUE(blocks.Read(job));
        blocks.SetStringAttribIndex(1, blocks.GetBlocks());
        TapsetElementC element;
        element.SetIntendedUseKind(CodeC::IUK_PointCode);
        size_t key = 0;
        for (const wchar_t* id : {L"OAK", L"ELM", L"FIR"}) {
            element.SetCodeName(id);
            element.SetStringAttribute(L"A007");
            // OAK goes to key 0, ELM to key 1 and FIR to key 2 of block 0. The tests use these
            // indexes.
            blocks.SetTapsetToCodeBlock(0, key++, element);
        }
    }

    void show(TapsetsConfigModelC::FocusMethodT method, unsigned short keys = 3)
    {
        // The settings have to be stored and the keys set before the page opens. The survey is the
        // same for every page, so a code chosen on an earlier page is still in it when the next
        // one opens.
        settings->SetFocusMethod(method);
        settings->SetNumberOfElements(keys);
        EXPECT_TRUE(settings->StoreConfigData());
        auto* controller = new GUI::ControllerC;
        controller->AddDialog(0, new TapsetsDlgC(settings.get(), survey.get()), true);
        open(controller);
        // Leads from the line above the keys to the first key, which gives its code to the survey.
        driver.Key(GUI::KEYCODE_DOWN);
    }

    StringC code() const
    {
        StringC unique;
        CodeC::IntendedUseKindT kind;
        // The survey knows its code by a unique string, which is turned back into the id that the
        // tests compare. They expect an empty text where no code is chosen.
        survey->GetCodeValue(unique, kind);
        const auto* job = AppSystemInfoC::Instance()->GetMeasJobDatabase(true);
        return CodesIteratorC::CreateCodeIdFromUniqueString(unique, job);
    }

    /** Codes of the points that are stored one after the other. */
    StringC storePoints(int count)
    {
        // The first code is read before a point is stored, so eight codes take seven stored
        // points.
        StringC codes = code();
        for (int i = 1; i < count; ++i) {
            // The change of the point reference is what moves the focus on, and an empty reference
            // will do. The code is read after things have settled, when the page has had its
            // chance to react.
            survey->SetPointRef({});
            OBS::Settle();
            codes += L" " + code();
        }
        return codes;
    }

    // What a page changes is seen here after another Read(), so the tests read again before they
    // compare.
    TapsetBlockCollectionC blocks;
    const UTL::RefPtrC<TapsetsConfigModelC> settings{new TapsetsConfigModelC};
    const UTL::RefPtrC<SurveyModelC> survey{new SurveyModelC};
};

}  // namespace

TEST_F(TapsetsTest, TheFocusGoesOnWithEachPoint)
{
    // Eight points lead past both ends of the three keys. Back and forth uses an end key twice in
    // a row, as in keys 1 2 3 3 2 1 1 2, while around goes from the third straight to the first.
    const std::pair<TapsetsConfigModelC::FocusMethodT, const wchar_t*> cases[] = {
        {TapsetsConfigModelC::FM_Stay, L"OAK OAK OAK OAK OAK OAK OAK OAK"},
        {TapsetsConfigModelC::FM_BackAndForth, L"OAK ELM FIR FIR ELM OAK OAK ELM"},
        {TapsetsConfigModelC::FM_Around, L"OAK ELM FIR OAK ELM FIR OAK ELM"},
    };
    for (const auto& [method, codes] : cases) {
        // The new page begins on the first key again, wherever the method before it had ended.
        show(method);
        EXPECT_EQ(storePoints(8).ToNarrow(), StringC(codes).ToNarrow());
    }
}

TEST_F(TapsetsTest, ArrowsLeadAlongTheKeys)
{
    show(TapsetsConfigModelC::FM_Stay);
    for (const wchar_t* next : {L"ELM", L"FIR"}) {
        driver.Key(GUI::KEYCODE_RIGHT);
        EXPECT_EQ(code(), next);
    }
    // From FIR the first arrow leads back to ELM and the second to the line above the keys. There
    // the third finds no key to go to, and the survey keeps ELM.
    for (const wchar_t key : {GUI::KEYCODE_LEFT, GUI::KEYCODE_UP, GUI::KEYCODE_RIGHT})
        driver.Key(key);
    EXPECT_EQ(code(), L"ELM") << "no key stands beside the line above them";

    // Three codes on four keys leave one key without a code. The typed 12 begins an entry on OAK,
    // and the arrow both ends it and moves on to the empty key. The survey must then have the code
    // of the key that was reached, which is none.
    show(TapsetsConfigModelC::FM_Stay, 4);
    driver.Type(L"12");
    driver.Key(GUI::KEYCODE_DOWN);
    EXPECT_EQ(code(), L"") << "the entry that the arrow ended belongs to the key above";
}

TEST_F(TapsetsTest, AMarkTellsTheCodeWhileAnotherLineHasTheFocus)
{
    show(TapsetsConfigModelC::FM_Stay);
    // Counts from 0, so key(1) is the text of ELM.
    const auto key = [this](size_t index) { return driver.Screen().items.at(index).text; };
    driver.Key(GUI::KEYCODE_RIGHT);
    EXPECT_EQ(key(1), L"ELM");
    // The focus leaves the keys, and from now on the mark has to tell which of them gave the code.
    driver.Key(GUI::KEYCODE_UP);
    EXPECT_EQ(key(1), L"✓ ELM");
    // Takes the code away from the survey without a key press. The mark must go although the focus
    // has not moved.
    survey->GetEnteredCode().Select(ODM::DbCodeDescriptorRefC());
    OBS::Settle();
    EXPECT_EQ(key(1), L"ELM");
}

TEST_F(TapsetsTest, TheLineBelowNineKeysIsInSight)
{
    // Set before show(), which stores it together with the method and the number of keys.
    settings->SetShowInfoControlType(LINE_QUALITY_BOTH);
    show(TapsetsConfigModelC::FM_Stay, 9);
    // Takes as much room as the tabs of the survey.
    GUI::DesktopC::Instance()->GetCurrentPage()->ShowMsgStr(L"told");
    OBS::Settle();
    EXPECT_TRUE(isShown(L"Quality 3D"));
}

TEST_F(TapsetsTest, KeysCountTheNumberOfTheirString)
{
    show(TapsetsConfigModelC::FM_Stay);
    // F4 counts up and F5 counts down. A007 becomes A8, without its leading zeros, and two steps
    // down lead over A7 to A6.
    driver.F(4);
    EXPECT_EQ(survey->GetCodeAttributeValue().GetWStringVal(), L"A8");
    driver.F(5);
    driver.F(5);
    EXPECT_EQ(survey->GetCodeAttributeValue().GetWStringVal(), L"A6");
    // The new number must be in the stored key too, and not just in the survey.
    EXPECT_TRUE(blocks.Read(AppSystemInfoC::Instance()->GetMeasJobDatabase(false)));
    EXPECT_EQ(blocks.GetBlocks()[0].GetElements()[0].GetStringAttribute(), L"A6");
}

TEST_F(TapsetsTest, WithoutLineworkKeysLeaveTheAttributeAlone)
{
    ConfigCodingModelC coding;
    // Loaded first, so that saving changes the linework and keeps the string attribute that the
    // fixture chose.
    ASSERT_TRUE(coding.LoadData());
    for (const auto& [linework, text] : {std::pair(CL_Off, L""), std::pair(CL_On, L"A007")}) {
        coding.SetLinework(linework);
        ASSERT_TRUE(coding.SaveData());
        show(TapsetsConfigModelC::FM_Stay);
        driver.Key(GUI::KEYCODE_RIGHT);
        // The arrow led to ELM. Without linework its value is empty, neither the A007 of the key
        // nor the default A7. The second round shows that the key still has its string.
        EXPECT_EQ(survey->GetEnteredCode().GetValues().at(0).GetWStringVal(), text);
    }
}

TEST_F(TapsetsTest, NumbersOnKeysCountAsNumbers)
{
    // The iterator is not moved on, so GetElement() gives the first attribute of the job. The
    // fixture created the one of OAK first, and OAK is on the key that is counted here.
    ODM::DbCodeAttributeDescriptorIteratorC place;
    ODM::DbCodeAttributeDescriptorExtentC(AppSystemInfoC::Instance()->GetMeasJobDatabase(false))
        .SetupIterator(place);
    TapsetElementC element = blocks.GetBlocks()[0].GetElements()[0];
    struct CaseT {
        ODM::DbVariantC::ValueTypeT type;
        const wchar_t* text;
        const wchar_t* next;
    };
    // Counting the last digits alone would turn 2.9 into 2.10 and -5 into -6. As numbers they
    // become 3.0 and -4. The last case stays as it is, where one more would need a ninth digit.
    for (const CaseT& each :
         {CaseT{ODM::DbVariantC::VT_Double, L"2.9", L"3.0"}, CaseT{ODM::DbVariantC::VT_Long, L"-5", L"-4"},
          CaseT{ODM::DbVariantC::VT_Long, L"99999999", L"99999999"}}) {
        EXPECT_TRUE(TransactionManagerC::Write([&] { place.GetElement()->SetValueType(each.type); }));
        element.SetStringAttribute(each.text);
        blocks.SetTapsetToCodeBlock(0, 0, element);
        // A new page for each case, opened after both the type and the string have changed.
        show(TapsetsConfigModelC::FM_Stay);
        driver.F(4);
        EXPECT_TRUE(blocks.Read(AppSystemInfoC::Instance()->GetMeasJobDatabase(false)));
        EXPECT_EQ(blocks.GetBlocks()[0].GetElements()[0].GetStringAttribute(), each.next);
    }
}

TEST_F(TapsetsTest, AKeyTakesAnotherCodeFromTheList)
{
    show(TapsetsConfigModelC::FM_Stay);
    // F3 opens the list for the key in focus, the typed text finds the code there and F1 takes it.
    driver.F(3);
    driver.Type(L"FIR");
    driver.F(1);
    EXPECT_EQ(code(), L"FIR");
    EXPECT_TRUE(blocks.Read(AppSystemInfoC::Instance()->GetMeasJobDatabase(false)));
    const TapsetElementC& element = blocks.GetBlocks()[0].GetElements()[0];
    EXPECT_EQ(element.GetCodeName(), L"FIR");
    // The new code brings its default along, and the A007 that the key had with OAK is gone.
    EXPECT_EQ(element.GetStringAttribute(), L"A7");
}

TEST_F(TapsetsTest, APointThatIsBeingMeasuredKeepsItsCode)
{
    settings->SetMeasurePointAvailable(true);
    show(TapsetsConfigModelC::FM_Stay);
    SensorManagerC sensor(GUI::SP_GPS);
    // The measurement begins after the page has taken OAK from the first key. Neither the arrow to
    // ELM nor ENTER on it may change that code now, and a message has to tell the user why.
    sensor.SetMeasurementState(true);
    driver.Key(GUI::KEYCODE_RIGHT);
    driver.Enter();
    EXPECT_EQ(code(), L"OAK");
    EXPECT_FALSE(driver.Screen().pageMessage.IsEmpty());
}

TEST_F(TapsetsTest, OnlyTheUserLetsAKeyGiveItsCode)
{
    show(TapsetsConfigModelC::FM_Stay);
    const auto* job = AppSystemInfoC::Instance()->GetMeasJobDatabase(true);
    const auto elm = DBCommonFunctionsC::GetCode(L"ELM", CodeC::IUK_PointCode, false, job, false);
    // Neither the string of a key nor the default of a code, so it can have come from this choice
    // alone.
    const ODM::DbVariantC string(ODM::DbVariantC::VT_WString, L"mine");
    // Another page covers this one, and the code is chosen there.
    driver.F(3);
    survey->GetEnteredCode().Select(elm, {string});
    // The page is back with its focus still on OAK. Its return must not give that code again, as
    // it would replace the one chosen meanwhile.
    driver.Key(GUI::KEYCODE_ESC);
    EXPECT_EQ(code(), L"ELM");

    settings->SetMeasurePointAvailable(true);
    SensorManagerC sensor(GUI::SP_GPS);
    sensor.SetMeasurementState(true);
    // A refused tap must leave the value alone as well as the code.
    driver.Tap(102L);
    EXPECT_EQ(driver.Screen().pageMessage, L"Stop and store this point first.");
    EXPECT_EQ(code(), L"ELM");
    EXPECT_EQ(survey->GetEnteredCode().GetValues().front(), string);
    sensor.SetMeasurementState(false);
    // With the measurement over, a key press of the user counts again and OAK replaces ELM.
    driver.Key(GUI::KEYCODE_DOWN);
    EXPECT_EQ(code(), L"OAK");
}

TEST_F(TapsetsTest, AKeyKeepsItsCodeWhileTheJobDoesNotOfferIt)
{
    const auto setLinework = [](ConfigLineworkT linework) {
        ConfigCodingModelC coding;
        // Loaded first, so that the other coding settings are saved as they were.
        coding.LoadData();
        coding.SetLinework(linework);
        EXPECT_TRUE(coding.SaveData());
    };
    EXPECT_TRUE(TransactionManagerC::Write([] {
        auto* kerb = CodeC::CreateCodeDescriptor(AppSystemInfoC::Instance()->GetMeasJobDatabase(false));
        kerb->SetCodeId(L"KERB");
        kerb->SetIntendedUse(CodeC::IUK_LineCode);
    }));
    TapsetElementC element;
    element.SetCodeName(L"KERB");
    element.SetIntendedUseKind(CodeC::IUK_LineCode);
    blocks.SetTapsetToCodeBlock(0, 0, element);
    // KERB is a line code, which the job does not offer without linework. The key then gives no
    // code. It is not set again before the second page, so KERB can come back only if the key kept
    // it.
    setLinework(CL_Off);
    show(TapsetsConfigModelC::FM_Stay);
    EXPECT_EQ(code(), L"");
    setLinework(CL_On);
    show(TapsetsConfigModelC::FM_Stay);
    EXPECT_EQ(code(), L"KERB");
}

TEST_F(TapsetsTest, AKeyLeavesAFixedValueAsItIs)
{
    using AttributeC = ODM::DbCodeAttributeDescriptorC;
    ODM::DbCodeAttributeDescriptorIteratorC place;
    ODM::DbCodeAttributeDescriptorExtentC(AppSystemInfoC::Instance()->GetMeasJobDatabase(false))
        .SetupIterator(place);
    // Again the first attribute of the job, the one of OAK on key 0.
    EXPECT_TRUE(TransactionManagerC::Write(
        [&] { place.GetElement()->ModifyCodeAttrDescrStatus(AttributeC::CAS_Fixed, 0); }));
    TapsetElementC element = blocks.GetBlocks()[0].GetElements()[0];
    // If the key wrote its own string over the fixed value, the survey would have an empty text in
    // place of A7.
    element.SetStringAttribute(L"");
    blocks.SetTapsetToCodeBlock(0, 0, element);
    show(TapsetsConfigModelC::FM_Stay);
    EXPECT_EQ(code(), L"OAK");
    EXPECT_EQ(survey->GetEnteredCode().GetValues().front().GetWStringVal(), L"A7");
}

TEST_F(TapsetsTest, SettingsAreStoredWhenTheirPageCloses)
{
    settings->SetFocusMethod(TapsetsConfigModelC::FM_BackAndForth);
    settings->SetNumberOfElements(5);
    EXPECT_TRUE(settings->StoreConfigData());
    auto* page = open(new TapsetsConfigPageControllerC);
    // ENTER opens the line in focus, the arrow goes to the neighbouring choice and ENTER takes it.
    const auto chooseNext = [this](wchar_t key) {
        driver.Enter();
        driver.Key(key);
        driver.Enter();
    };
    chooseNext(GUI::KEYCODE_UP);
    for (int line = 0; line < 4; ++line)
        driver.Key(GUI::KEYCODE_DOWN);
    chooseNext(GUI::KEYCODE_UP);
    chooseNext(GUI::KEYCODE_DOWN);
    page->Close(EC_KEY_CONT);
    OBS::Settle();
    // Reads the stored settings again, so that the checks do not just see what was set on this
    // object above.
    settings->LoadConfigData();
    EXPECT_TRUE(settings->GetTapsetsAvailable());
    EXPECT_EQ(settings->GetFocusMethod(), TapsetsConfigModelC::FM_BackAndForth);
    EXPECT_EQ(settings->GetNumberOfElements(), 5);
}

TEST_F(TapsetsTest, KeysThatACodelistBringsAreThereAtOnce)
{
    show(TapsetsConfigModelC::FM_Stay);
    TapsetElementC element = blocks.GetBlocks()[0].GetElements()[1];
    // Puts ELM in place of FIR on the third key while the page is open. The page learns of it from
    // the notification below.
    blocks.SetTapsetToCodeBlock(0, 2, element);
    AppSystemInfoC::Instance()->GetSubject()->Notify(AppSystemInfoC::NC_ON_CODELIST_CHANGED);
    OBS::Settle();
    // Changes the first key and so makes the page store its keys. A page that still held the old
    // ones could bring FIR back.
    driver.F(4);
    EXPECT_TRUE(blocks.Read(AppSystemInfoC::Instance()->GetMeasJobDatabase(false)));
    EXPECT_EQ(blocks.GetBlocks()[0].GetElements()[2], element) << "the key changed on the page leaves them";
}

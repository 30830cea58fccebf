/*
 * Sends simulated keys, typing and touches to the pages for codes, code groups and the code
 * filter, then checks the screen and the records in the database behind it. Tests change records
 * inside write(), often while a page is open, show a page with open() and act on it through
 * driver. Expected lists are written as one string, with brackets round the marked row. An answer
 * to a message box is prepared with answer() or driver.AtModal() before the key that raises the
 * box.
 */
#include "Coding/FWK_CodeFilter.h"
#include "Coding/FWK_CodeGroups.h"
#include "Coding/FWK_CodePickers.h"
#include "Coding/FWK_CodesController.h"
#include "Coding/FWK_TapsetsCodeBlock.h"
#include "CodingTest.h"
#include "Framework/FWK_MessageIds.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Settings/FWK_CodingSettings.h"

using namespace FWK;

namespace {

using CodeC = ODM::DbCodeDescriptorC;
using AttributeC = ODM::DbCodeAttributeDescriptorC;

class CodePagesTest : public CodingTest {
protected:
    CodePagesTest()
    {
        // Both codes belong to Trees and Roads stays empty, so a test can hide or delete one group
        // without touching the codes of the other. OAK is a point code and KERB a line code, which
        // lets tests reuse either name for the other kind.
        write([this] {
            const auto trees = addGroup(L"Trees");
            addGroup(L"Roads");
            addCode(L"OAK", CodeC::IUK_PointCode, trees);
            addCode(L"KERB", CodeC::IUK_LineCode, trees);
        });
    }

    // Searches with a probe that has nothing but its id set, and a criterion that compares that id
    // alone. The kind plays no part, so the result is ambiguous where a point code and a line code
    // share a name. An unknown id gives an empty reference, which callers test with IsInDB().
    ODM::DbCodeDescriptorRefC code(const StringC& id)
    {
        CodeC probe;
        probe.SetCodeId(id);
        const ODM::DbCodeDescriptorSortCriterionC byId(ODM::SO_Ascending, CodeC::SC_CodeId);
        ODM::DbCodeDescriptorIteratorC place;
        const bool found = ODM::DbCodeDescriptorExtentC(&codelist).Find(place, probe, &byId);
        return found ? place.GetElement() : ODM::DbCodeDescriptorRefC();
    }

    // Reads the stored status, where 0 means switched on, so a change still pending on an open
    // page does not show here. The group must exist, because the record found is used without a
    // check.
    bool isActive(const StringC& group)
    {
        return FindRecordByName<ODM::DbCodeGroupC>(&codelist, group)->GetStatus() == 0;
    }
};

}  // namespace

TEST_F(CodePagesTest, NewCodeTakesOverAllButTheDescription)
{
    // The pattern gets a description, so that the empty second line on the new page proves that
    // this field is left out, not that there was nothing to take over.
    write([this] { code(L"OAK")->SetDescription(L"Old oak"); });
    auto* codes = open(new CodesControllerC(&codelist));
    EXPECT_EQ(rows(), L"[OAK] KERB");
    // No code begins with NUT. The letters typed in the list become the name of the new code,
    // while the marked OAK supplies the group and the intended use.
    driver.Type(L"NUT");
    driver.F(2);
    EXPECT_EQ(driver.Screen().lines[0].value, L"NUT");
    EXPECT_EQ(driver.Screen().lines[1].value, L"");
    EXPECT_EQ(driver.Screen().lines[2].value, L"Trees");
    // On the page of the new code this key adds an attribute. The last line of the screen is then
    // its value and the line before that its name.
    driver.F(2);
    type(L"Height");
    open(new CodeGroupsControllerC(&codelist));
    driver.Esc();
    EXPECT_TRUE(driver.Screen().lines.back().focus) << "its value is next, also after a look at another page";
    driver.F(3);
    EXPECT_FALSE(driver.Screen().lines.back().focus) << "NAMES leads back to its name";
    driver.Type(L"Girth");
    // A point 5 below the upper edge of the value line lies within that line, and the short drag
    // there, from 200 to 210, stands for a touch.
    const auto y = static_cast<short>(driver.Screen().lines.back().rect.y + 5);
    driver.Drag({200, y}, {210, y});
    EXPECT_EQ(std::next(driver.Screen().lines.rbegin())->cursor, -1) << "a finger on the value ends the name";
    driver.F(1);
    EXPECT_EQ(rows(), L"OAK KERB [NUT]");

    const auto nut = code(L"NUT");
    ASSERT_TRUE(nut.IsInDB());
    EXPECT_EQ(nut->GetCodeGroup()->GetName(), L"Trees");
    EXPECT_EQ(nut->GetIntendedUse(), CodeC::IUK_PointCode);
    // The attribute was called Height first and Girth afterwards. A count of 1 shows that the
    // second name replaced the first and did not add another attribute.
    EXPECT_EQ(nut->GetCodeAttributeDescriptorSet()->Count(), 1u);

    // The reference keeps the model for the checks after F(1), which ends the page that owns the
    // controller.
    const UTL::RefPtrC<CodesModelC> chosen(static_cast<CodesModelC*>(codes->GetModel()));
    driver.F(1);
    EXPECT_EQ(chosen->GetCodeId(), L"NUT");
    EXPECT_TRUE(chosen->IsModified());
}

TEST_F(CodePagesTest, ANewCodeWithoutAPatternIsInTheUsualGroupOrInOneThatIsSeen)
{
    write([this] { addGroup(L"Alpha", false); });
    // Alpha is first by name but switched off, so the first pass expects Roads, the next one by
    // name. The write at the end of that pass adds Default, which the second pass then prefers to
    // Roads.
    for (const wchar_t* group : {L"Roads", L"Default"}) {
        open(new PointCodesControllerC(&codelist));
        driver.F(2);
        EXPECT_EQ(driver.Screen().lines[2].value, group);
        write([this] { addGroup(L"Default"); });
    }
}

TEST_F(CodePagesTest, AnEditedCodeWithoutAGroupStaysInTheList)
{
    // Were the edit page to put ASH into the first group by name, that would be Alpha, which is
    // switched off, and the code would vanish from the list as soon as it is stored.
    write([this] {
        addGroup(L"Alpha", false);
        addCode(L"ASH", CodeC::IUK_PointCode);
    });
    open(new CodesControllerC(&codelist));
    driver.Type(L"ASH");
    driver.F(3);
    driver.F(1);
    EXPECT_EQ(rows(), L"OAK KERB [ASH]");
}

TEST_F(CodePagesTest, LettersLeadToTheCodeInEveryOrderOfTheList)
{
    write([this] {
        for (const wchar_t* id : {L"Zoo", L"ash", L"101", L"20"})
            addCode(id, CodeC::IUK_PointCode);
    });
    // By id, numbers compare by value, so 20 precedes 101, and case does not count, so ash
    // precedes KERB. No code has been used yet, and the second order is the reverse of creation:
    // 20 was added last and OAK first.
    const std::pair<int, const wchar_t*> ORDERS[] = {{CodeC::SC_CodeId, L"20 101 ash KERB OAK Zoo"},
                                                     {CodeC::SC_LastUsageTime, L"20 101 ash Zoo KERB OAK"}};
    for (const auto& [order, codes] : ORDERS) {
        write([&] { codelist.GetJobObject()->SetCodeDescriptorSorting(order); });
        open(new CodesControllerC(&codelist));
        for (const wchar_t* id : {L"Zoo", L"ash", L"101", L"KERB"}) {
            driver.Type(StringC(id).Left(1));
            // Puts the brackets round the code looked for: with Zoo in the first order, the
            // expected text is "20 101 ash KERB OAK [Zoo]".
            std::wstring expected = codes;
            expected.replace(expected.find(id), std::wcslen(id), L"[" + std::wstring(id) + L"]");
            EXPECT_EQ(rows(), StringC(expected));
            // An arrow key ends the search by letters. Without it the next letter would join the
            // last one, and Z followed by a would be looked up as Za.
            driver.Key(GUI::KEYCODE_UP);
        }
    }
}

TEST_F(CodePagesTest, SmallLettersLeadToTheWholeCodeBeforeALongerOne)
{
    write([this] { addCode(L"OAK2", CodeC::IUK_PointCode); });
    open(new CodesControllerC(&codelist));
    driver.Type(L"oak");
    EXPECT_EQ(rows(), L"[OAK] KERB OAK2");
    // Continues the search begun above, so the letters are now oak2. Before that, both codes began
    // with oak, and the one that matches in full was marked.
    driver.Type(L"2");
    EXPECT_EQ(rows(), L"OAK KERB [OAK2]");
}

TEST_F(CodePagesTest, NoOtherCodeIsTakenForTheOneTyped)
{
    // This list has OAK, which shares its first letter with OLIVE. Enter must neither choose that
    // near match nor fall back on the row marked before.
    open(new PointCodesControllerC(&codelist));
    driver.Type(L"OLIVE");
    driver.Enter();
    EXPECT_EQ(driver.Screen().pageMessage,
              L"No code in this list begins with OLIVE. Mark one with an arrow key.");
}

TEST_F(CodePagesTest, LettersLeadToTheCodeOfTheCodelistBeforeOneThatCameWithAPoint)
{
    // Both codes have the same name, and the one that came with a point was added first. A search
    // that stopped at the first match would mark the third row, not the fourth.
    write([this] {
        addCode(L"WALL", CodeC::IUK_PointCode)->ModifyStatus(CodeC::ST_CameWithPoint, 0);
        addCode(L"WALL", CodeC::IUK_LineCode);
    });
    open(new CodesControllerC(&codelist));
    driver.Type(L"WALL");
    EXPECT_EQ(rows(), L"OAK KERB WALL [WALL]");
}

TEST_F(CodePagesTest, CodeIsStoredOnlyWithANameOfItsOwn)
{
    open(new CodesControllerC(&codelist));
    driver.F(2);
    // The new code takes over the kind of OAK, a point code, which is why OAK is refused here
    // while KERB, a line code, is accepted further down.
    const std::pair<const wchar_t*, unsigned long> CASES[] = {{L"", MSG_NR_NO_PARAMETER_ENTERED},
                                                              {L"<None>", MSG_NAME_NOT_ALLOWED},
                                                              {L"OAK", MSG_NR_ALREADY_EXISTS}};
    for (const auto& [name, message] : CASES) {
        type(name);
        // Starts at 0 in each pass, so a message left over from the pass before cannot satisfy the
        // check. The refused page stays open, and the next name replaces the one typed.
        unsigned long number = 0;
        answer(1, &number);
        driver.F(1);
        EXPECT_EQ(number, message);
    }
    // A point may have the same code as a line.
    type(L"KERB");
    driver.F(2);
    driver.Enter();
    // One backspace for each of the 11 characters of the name proposed for the attribute, which
    // leaves it empty. A nameless attribute holds back the whole code, though the code's own name
    // is valid.
    for (size_t i = 0; i < std::wcslen(L"Attribute 1"); ++i)
        driver.Key(GUI::KEYCODE_BACKSPACE);
    driver.Enter();
    unsigned long number = 0;
    answer(1, &number);
    driver.F(1);
    EXPECT_EQ(number, MSG_NR_NO_PARAMETER_ENTERED);
    type(L"Height");
    driver.F(1);
    EXPECT_EQ(rows(), L"OAK KERB [KERB]");
}

TEST_F(CodePagesTest, WhoRenamesACodeOfACodelistReadsWhichOneJobsKeep)
{
    open(new CodesControllerC(&codelist));
    driver.F(3);
    type(L"NUT");
    driver.F(1);
    EXPECT_EQ(driver.Screen().message, L"A job that has OAK already keeps its own.");
}

TEST_F(CodePagesTest, WhoChoosesInAJobThatACodeDrawsIsAskedForLinework)
{
    constexpr int YES = 4, NO = 6;
    // Makes one code in the given database and returns the linework setting as it is afterwards.
    // An answer for the question has to be prepared before the call, since the question comes
    // while the code is being stored.
    const auto make = [this](ODM::DbDatabaseC* where, const wchar_t* name, const wchar_t* linework) {
        open(new CodesControllerC(where));
        driver.F(2);
        type(name);
        choose(L"Linework", linework);
        driver.F(1);
        EXPECT_TRUE(selected() == name);
        return CodingSettings().GetLinework();
    };
    EXPECT_EQ(make(&codelist, L"WALL", L"Begin line"), CL_Off) << "the office asks for no linework";
    const auto said = [this] { return driver.Screen().message; };
    EXPECT_EQ(said(), L"WALL draws nothing until linework is on: Configure, Survey, Coding.");
    answer(NO);
    EXPECT_EQ(make(MeasJob(), L"WALL", L"Begin line"), CL_Off);
    EXPECT_EQ(said(), L"WALL draws nothing until linework is on: Configure, Survey, Coding.");
    // This answer is not used up by KERB, which raises no question because WALL proposes its
    // linework. It waits for LAWN, whose area is chosen by hand, and that is where linework goes
    // on.
    answer(YES);
    EXPECT_EQ(make(MeasJob(), L"KERB", L"Begin line"), CL_Off) << "WALL, the code before it, proposes that";
    EXPECT_EQ(said(), L"Once linework is on, points with KERB form a line, like WALL.");
    EXPECT_EQ(make(MeasJob(), L"LAWN", L"Begin area"), CL_On);
    EXPECT_EQ(said(), L"") << "it is on";
}

TEST_F(CodePagesTest, WhetherANewCodeDrawsLikeTheMarkedOneIsAsked)
{
    ConfigCodingModelC settings;
    settings.SetLinework(CL_On);
    // Linework is on from the start, so the question whether to switch it on cannot come between
    // the ones tested here.
    EXPECT_TRUE(settings.SaveData());
    open(new CodesControllerC(MeasJob()));
    constexpr int YES = 4, NO = 6, ESC = 7;
    // Stores a code and returns the text of the question asked, or an empty text if key is 0 and
    // no handler is set. The marked code is the pattern, so each call depends on the one before
    // it. ESC is a value of this test, not a function key, and is turned into driver.Esc().
    const auto make = [this](const wchar_t* name, const wchar_t* line, const wchar_t* value, int key = 0) {
        driver.F(2);
        type(name);
        if (line)
            choose(line, value);
        StringC question;
        if (key)
            driver.AtModal([&, key] {
                question = driver.Screen().box->text;
                key == ESC ? driver.Esc() : driver.F(key);
            });
        driver.F(1);
        EXPECT_TRUE(selected() == name);
        return question;
    };
    const auto find = [](const wchar_t* name, CodeC::IntendedUseKindT kind) {
        return DBCommonFunctionsC::GetCode(name, kind, false, MeasJob(), false);
    };
    // LAWN, OAK and FENCE have their use chosen by hand, and ELM follows a code that draws
    // nothing, so none of them needs an answer. WALL is the first to follow a drawing code, FENCE,
    // without a choice of its own.
    make(L"LAWN", L"Linework", L"Begin area");
    make(L"OAK", L"Linework", L"No");
    make(L"ELM", nullptr, nullptr);
    make(L"FENCE", L"Code type", L"Line code");
    EXPECT_EQ(make(L"WALL", nullptr, nullptr, YES),
              L"Do points with WALL form a line, like those with FENCE?");
    EXPECT_TRUE(find(L"WALL", CodeC::IUK_LineCode).Ptr());
    make(L"OAK", nullptr, nullptr);
    EXPECT_TRUE(find(L"OAK", CodeC::IUK_LineCode).Ptr()) << "there is a point code OAK: NO would double it";
    // The marked code is now the line code OAK. Leaving the question with Esc counts like NO here,
    // and TREE becomes a point code.
    make(L"TREE", nullptr, nullptr, ESC);
    EXPECT_TRUE(find(L"TREE", CodeC::IUK_PointCode).Ptr());
    make(L"BED", L"Linework", L"Begin area");
    EXPECT_EQ(make(L"POND", nullptr, nullptr, NO), L"Do points with POND form an area, like those with BED?");
    EXPECT_EQ(find(L"POND", CodeC::IUK_PointCode)->GetStringableFlag(), 0);
    GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
    OBS::Settle();
    open(new CodesControllerC(&codelist));
    make(L"LAWN", L"Linework", L"Begin area");
    make(L"SPRINKLER", nullptr, nullptr);
    EXPECT_EQ(driver.Screen().message, L"Points with SPRINKLER form an area, like those with LAWN.")
        << "the office makes many codes in a row";
    GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
    OBS::Settle();
    open(new CodesControllerC(MeasJob()));
    make(L"HEDGE", L"Code type", L"Line code");
    driver.F(2);
    type(L"RAIL");
    // Ends the loop of the box without a key. RAIL then keeps what it took over from HEDGE and is
    // a line code, unlike after NO or Esc.
    driver.AtModal([] { GUI::SubSystemC::EndLoop(); });
    driver.F(1);
    EXPECT_TRUE(find(L"RAIL", CodeC::IUK_LineCode).Ptr()) << "switched off: nobody has answered";
}

TEST_F(CodePagesTest, KeysFollowTheCodeThatGetsAnotherName)
{
    TapsetBlockCollectionC blocks;
    TapsetElementC oak;
    oak.SetCodeName(L"OAK");
    oak.SetIntendedUseKind(CodeC::IUK_PointCode);
    EXPECT_TRUE(blocks.Read(&codelist));
    EXPECT_TRUE(blocks.SetTapsetToCodeBlock(0, 0, oak));
    open(new CodesControllerC(&codelist));
    driver.F(3);
    type(L"BUSH");
    driver.F(1);
    // Read again, because the collection was filled before the rename. The first key of the first
    // block must now name BUSH, or it would point to a code that is gone.
    EXPECT_TRUE(blocks.Read(&codelist));
    EXPECT_EQ(blocks.GetBlocks()[0].GetElements()[0].GetCodeName(), L"BUSH");
}

TEST_F(CodePagesTest, AnEditedCodeKeepsWhatOthersChangeMeanwhile)
{
    open(new CodesControllerC(&codelist));
    driver.F(3);
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"Quercus");
    // The name changes in the database while the edit page still shows OAK. Storing must write the
    // description alone: writing back all fields would undo the new name.
    write([this] { code(L"OAK")->SetCodeId(L"Oak tree"); });
    driver.F(1);
    ASSERT_TRUE(code(L"Oak tree").IsInDB());
    EXPECT_EQ(code(L"Oak tree")->GetDescription(), L"Quercus");

    driver.F(3);
    write([this] { code(L"Oak tree").DeleteObject(); });
    driver.F(1);
    EXPECT_EQ(driver.Screen().title, L"Edit code") << "a deleted one does not come back";
    driver.Esc();
    EXPECT_EQ(rows(), L"[KERB]");
}

TEST_F(CodePagesTest, DefaultValueOfAnAttributeComesAndGoes)
{
    write([this] {
        auto* height = AttributeC::CreateCodeAttributeDescriptor(&codelist);
        height->SetCodeDescriptor(code(L"OAK"));
        height->SetAttrDescrName(L"Height");
        height->SetValueType(ODM::DbVariantC::VT_Long);
    });
    const auto attribute = ODM::DbCodeAttributeDescriptorExtentC(&codelist).SelectElement(nullptr);
    open(new CodesControllerC(&codelist));
    // Five backspaces clear the longest value left in the field, 12-14. After a refusal the page
    // is still open, so this can be called again without setDefault().
    const auto enterValue = [this](const StringC& text) {
        driver.Enter();
        for (int i = 0; i < 5; ++i)
            driver.Key(GUI::KEYCODE_BACKSPACE);
        type(text);
        driver.F(1);
    };
    const auto setDefault = [&](const StringC& text) {
        driver.F(3);
        // Pressed often enough to reach the last line, which holds the value of the attribute.
        for (int line = 0; line < 10; ++line)
            driver.Key(GUI::KEYCODE_DOWN);
        enterValue(text);
    };
    setDefault(L"25");
    EXPECT_EQ(attribute->GetDefault().GetLongVal(), 25);
    EXPECT_EQ(attribute->GetCodeAttrDescrStatus(), AttributeC::CAS_Default);
    unsigned long refused = 0;
    answer(1, &refused);
    setDefault(L"12-14");
    EXPECT_EQ(refused, MSG_NR_NO_PARAMETER_ENTERED);
    enterValue(L"");
    EXPECT_EQ(attribute->GetCodeAttrDescrStatus(), 0);
    // With the range 1 to 900, 2000 is refused with a message on the page and 900 is stored, so
    // the upper limit itself belongs to the range.
    write([&] {
        attribute->ModifyCodeAttrDescrStatus(AttributeC::CAS_Range, 0);
        attribute->SetRangeFrom({ODM::DbVariantC::VT_Long, 1});
        attribute->SetRangeTo({ODM::DbVariantC::VT_Long, 900});
    });
    setDefault(L"2000");
    EXPECT_EQ(driver.Screen().message, L"Height must be from 1 to 900.");
    enterValue(L"900");
    EXPECT_EQ(attribute->GetDefault().GetLongVal(), 900);
    EXPECT_EQ(rows(), L"[OAK] KERB");
}

TEST_F(CodePagesTest, GroupsAreSwitchedOnlyWithContAndNotAllOff)
{
    open(new CodeGroupsControllerC(&codelist));
    EXPECT_EQ(rows(), L"[Roads] Trees");
    driver.F(5);
    EXPECT_TRUE(isActive(L"Roads"));
    driver.F(1);
    EXPECT_FALSE(isActive(L"Roads"));

    open(new CodeGroupsControllerC(&codelist));
    // Roads is off and Trees on at this point. The key first switches all groups off, which F(1)
    // refuses to store, and pressed again it switches all of them on.
    driver.F(6);
    unsigned long number = 0;
    answer(1, &number);
    driver.F(1);
    EXPECT_EQ(number, MSG_NO_GROUP_ACTIVE);
    EXPECT_TRUE(isActive(L"Trees"));
    driver.F(6);
    driver.F(1);
    EXPECT_TRUE(isActive(L"Roads"));
}

TEST_F(CodePagesTest, CodesPassTheFilterAsTheyWereSwitchedWhenTheUserWentOn)
{
    write([this] {
        addCode(L"ELM", CodeC::IUK_PointCode, FindRecordByName<ODM::DbCodeGroupC>(&codelist, L"Roads"));
    });
    // Gives each row as name and switch, such as "OAK:On ". This is the state on the page, whereas
    // passes() reads the flag stored with the code, and the two differ until the page is
    // confirmed.
    const auto switches = [this] {
        StringC text;
        const auto screen = driver.Screen();
        for (const auto& row : screen.list->rows)
            text += row.cells[0].text + L":" + row.cells[1].text + L" ";
        return text;
    };
    const auto passes = [this](const StringC& id) {
        return !(code(id)->GetStatus() & CodeC::ST_OffInFilter);
    };

    open(new CodeFilterControllerC(&codelist));
    EXPECT_EQ(switches(), L"OAK:On ELM:On ");
    driver.F(5);
    driver.F(5, true);
    driver.Enter();
    type(L"Code");
    driver.F(1);
    EXPECT_EQ(switches(), L"ELM:On OAK:Off ") << "in the new order, switched as before";
    EXPECT_EQ(rows(), L"ELM [OAK]");
    // Opens the groups and switches Roads off, which hides ELM. OAK is then the one code in view
    // and is off, so storing is refused although the hidden ELM is still on.
    driver.F(4);
    driver.F(5);
    driver.F(1);
    EXPECT_EQ(switches(), L"OAK:Off ") << "its group hides the other one";
    unsigned long number = 0;
    answer(1, &number);
    driver.F(1);
    EXPECT_EQ(number, MSG_NO_CODE_ON);
    driver.F(6, true);
    EXPECT_TRUE(passes(L"OAK"));

    const auto* filter = open(new CodeFilterControllerC(&codelist));
    const UTL::RefPtrC<GUI::ModelC> model(filter->GetModel());
    // Roads was stored as off above, so the same keys now switch it on again and both codes are
    // back in the list.
    driver.F(4);
    driver.F(5);
    driver.F(1);
    driver.F(6);
    EXPECT_EQ(switches(), L"ELM:Off OAK:Off ");
    driver.F(6);
    EXPECT_EQ(switches(), L"ELM:On OAK:On ");
    driver.F(5);
    EXPECT_FALSE(model->IsModified());
    driver.F(1);
    EXPECT_TRUE(model->IsModified());
    EXPECT_TRUE(!passes(L"OAK") && passes(L"ELM") && passes(L"KERB"));
}

TEST_F(CodePagesTest, TheChosenGroupStaysChosenUnderItsNewName)
{
    open(new CodesControllerC(&codelist));
    driver.F(3);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    EXPECT_EQ(rows(), L"Roads [Trees]");
    driver.F(3);
    type(L"Woods");
    driver.F(1);
    EXPECT_EQ(rows(), L"Roads [Woods]");
    driver.Esc();
    // The edit page took the group before it was renamed. One line with Woods shows that its group
    // line follows the record and not the old name.
    EXPECT_EQ(std::ranges::count(driver.Screen().lines, L"Woods", &GUI::ScreenT::LineT::value), 1);
}

TEST_F(CodePagesTest, GroupWithTheCodeThatIsEditedClosesItsPage)
{
    open(new CodesControllerC(&codelist));
    driver.F(3);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    EXPECT_EQ(rows(), L"Roads [Trees]");
    // Confirms the deletion of Trees, which takes OAK and KERB with it. OAK is the code being
    // edited, so choosing Roads next has nothing to go back to: the edit page closes and the empty
    // list offers no key for editing.
    answer(4);
    driver.F(4);
    EXPECT_EQ(rows(), L"[Roads]");
    driver.F(1);
    EXPECT_EQ(rows(), L"");
    EXPECT_EQ(driver.Screen().title, L"Codes");
    EXPECT_EQ(key(3), L"");
}

/*
 * Drives whole pages by keys, taps and typed text, and compares what the screen then shows. Most
 * tests fill a dialog with controls whose values are their ids, call show(), send input, and read
 * the result as one string with the focus in brackets. Other tests count started commands or
 * collect notifications to see that an action arrived exactly as often as expected. Controls are
 * configured mostly before show(); changes made to a page already shown are followed by
 * OBS::Settle() where the test waits for them to take effect.
 */
#include "PageFixture.h"

#include "GUI_AssemblyDialog.h"
#include "GUI_EditButton.h"
#include "GUI_Group.h"
#include "GUI_Icon.h"
#include "GUI_MenuDialog.h"
#include "GUI_TabbedDialog.h"
#include "SIM_Instrument.h"
#include "Tokens/common.h"

namespace GUI {
namespace {

class StandardDialogTest : public PageTest {
protected:
    static ComboLineCtrlC* makeLine(long id, BaseCtrlC::CtrlStateT state = BaseCtrlC::CS_ReadWrite)
    {
        auto* const line = new ComboLineCtrlC(IC_String, id);
        // The id doubles as the text, so the string from lines() reads as the list of ids in
        // sight.
        line->GetStringInputCtrl()->SetString(std::to_wstring(id));
        line->SetCtrlState(state);
        return line;
    }

    /** Values of the lines in sight, the focus in brackets. */
    std::wstring lines()
    {
        std::wstring text;
        for (const ScreenT::LineT& line : driver.Screen().lines)
            text += line.focus ? L"[" + line.value.Str() + L"] " : line.value.Str() + L" ";
        return text;
    }

    // Made anew for every test. A test that shows another dialog instead has to delete this one
    // itself.
    StandardDialogC* const page = new StandardDialogC;
};

TEST_F(StandardDialogTest, PageScrollsUnderItsFixedPartWithTheFocus)
{
    page->AddCtrlFix(makeLine(1));
    for (long id = 2; id <= 15; ++id)
        page->AddCtrl(makeLine(id, id < 14 ? BaseCtrlC::CS_ReadWrite : BaseCtrlC::CS_FocusUnable));
    show(page);
    EXPECT_EQ(lines(), L"[1] 2 3 4 5 6 7 8 9 10 ");
    for (int i = 0; i < 10; ++i)
        driver.Key(KEYCODE_DOWN);
    EXPECT_EQ(lines(), L"1 3 4 5 6 7 8 9 10 [11] ");
    // Two presses bring the focus to 13, the last line that accepts it. The other two have no line
    // to go to and can only scroll.
    for (int i = 0; i < 4; ++i)
        driver.Key(KEYCODE_DOWN);
    EXPECT_EQ(lines(), L"1 7 8 9 10 11 12 [13] 14 15 ") << "what is left to read comes into sight";
    driver.Key(KEYCODE_PAGE_UP);
    driver.Key(KEYCODE_PAGE_UP);
    EXPECT_TRUE(lines().starts_with(L"[1] 2 3 "));
    driver.Tap(SCREEN_WIDTH - 9, KEYS_TOP - 10);
    EXPECT_TRUE(lines().ends_with(L"[10] ")) << "the value reaches close to the arrow";
    driver.Tap(SCREEN_WIDTH - 3, KEYS_TOP - 6);
    EXPECT_TRUE(lines().ends_with(L"14 15 ")) << "the arrow leads on";
    driver.Tap(SCREEN_WIDTH - 3, TABS_TOP - 6);
    EXPECT_TRUE(lines().ends_with(L"14 15 ")) << "above it stands the title";
    // The arrows scroll without moving the focus: it was set on 10 by the tap and is still there
    // when the top is back in sight.
    driver.Tap(SCREEN_WIDTH - 3, TABS_TOP + 6);
    driver.Tap(SCREEN_WIDTH - 3, TABS_TOP + 6);
    EXPECT_EQ(lines(), L"1 2 3 4 5 6 7 8 9 [10] ") << "and the mark stays";
    // From 10, three presses reach 13 and nine are left over. They must not be stored up, because
    // the first press of Up below already has to land on 12.
    for (int i = 0; i < 12; ++i)
        driver.Key(KEYCODE_DOWN);
    for (int line = 12; line > 0; --line) {
        driver.Key(KEYCODE_UP);
        EXPECT_NE(lines().find(L"[" + std::to_wstring(line) + L"]"), std::wstring::npos) << line;
    }
}

TEST_F(StandardDialogTest, WhatIsTypedIsSeenWhereverThePageWasScrolled)
{
    constexpr long LINES = 30;
    for (long id = 1; id <= LINES; ++id)
        page->AddCtrl(makeLine(id, id == 1 ? BaseCtrlC::CS_ReadWrite : BaseCtrlC::CS_FocusUnable));
    show(page);
    for (long i = 0; i < LINES; ++i)
        driver.Key(KEYCODE_DOWN);
    EXPECT_EQ(lines().find(L'['), std::wstring::npos);
    // Typing goes to the focused line though it is out of sight; the page scrolls back to it, and
    // the x replaces its old value 1.
    driver.Type(L"x");
    EXPECT_TRUE(lines().starts_with(L"[x] 2 "));
}

TEST_F(StandardDialogTest, LeafingSkipsNoLineWhereverTheMarkStands)
{
    constexpr long LINES = 40;
    for (long id = 1; id <= LINES; ++id)
        page->AddCtrl(makeLine(id));
    show(page);
    // Ids run in page order, so the first and last id in sight describe the scrolled range.
    const auto inSight = [this] {
        const auto lines = driver.Screen().lines;
        return std::pair(lines.front().id, lines.back().id);
    };
    for (int steps = 0; steps < 10; ++steps) {
        while (inSight().first > 1)
            driver.Key(KEYCODE_PAGE_UP);
        driver.Tap(1);
        for (int i = 0; i < steps; ++i)
            driver.Key(KEYCODE_DOWN);
        while (inSight().second < LINES) {
            const long last = inSight().second;
            driver.Key(KEYCODE_PAGE_DOWN);
            // If 10 was the last line in sight, the next screen may start at 11 at the latest;
            // overlap is allowed, a gap is not.
            EXPECT_LE(inSight().first, last + 1) << steps;
        }
        while (inSight().first > 1) {
            const long first = inSight().first;
            driver.Key(KEYCODE_PAGE_UP);
            EXPECT_GE(inSight().second, first - 1) << steps;
        }
    }
}

TEST_F(StandardDialogTest, InvisibleLinesTakeNoRoomAndNoFocus)
{
    ComboLineCtrlC* const first = makeLine(1);
    page->AddCtrl(first);
    page->AddCtrl(makeLine(2));
    WindowC* const blank = page->InsertEmptyLineHalf();
    ComboLineCtrlC* const last = makeLine(3);
    page->AddCtrl(last);
    show(page);
    const short top = lineOf(3)->rect.y;

    first->SetInvisible();
    OBS::Settle();
    EXPECT_EQ(lines(), L"[2] 3 ");
    EXPECT_EQ(lineOf(3)->rect.y, top - DialogC::GetDefaultCtrlHeight());
    // A removed control belongs to the caller again, hence the delete. The same holds for the line
    // that ReplaceCtrl() takes out below.
    EXPECT_TRUE(page->RemoveCtrl(blank));
    delete blank;

    ComboLineCtrlC* const other = makeLine(4);
    EXPECT_TRUE(page->ReplaceCtrl(last, other));
    EXPECT_FALSE(page->IsCtrlAdded(last));
    // The line is no longer on the page, so there is nothing to replace.
    EXPECT_FALSE(page->ReplaceCtrl(last, last));
    delete last;
    other->SetFocus();
    other->SetCtrlState(BaseCtrlC::CS_FocusUnable);
    OBS::Settle();
    EXPECT_EQ(lines(), L"[2] 4 ");
}

TEST_F(StandardDialogTest, FirstBadLineThatCanBeEditedIsGivenBack)
{
    ComboLineCtrlC* const shown = makeLine(1, BaseCtrlC::CS_FocusUnable);
    ComboLineCtrlC* const hidden = makeLine(2);
    ComboLineCtrlC* const bad = makeLine(3);
    hidden->SetInvisible();
    // All three are empty and thus bad, but 1 cannot take the focus and 2 is invisible, which
    // leaves 3 as the one to report.
    for (ComboLineCtrlC* line : {shown, hidden, bad}) {
        line->GetStringInputCtrl()->SetEmpty();
        page->AddCtrl(line);
    }
    show(page);
    BaseCtrlC* found = nullptr;
    EXPECT_EQ(page->ValidateInput(found), InputValidationC::RES_Invalid);
    EXPECT_EQ(found, bad);
}

TEST_F(StandardDialogTest, ArrowKeysReachEveryButtonOfAGroup)
{
    auto* const group = new GroupCtrlC(0, 0, 285, 114);
    EditButtonCtrlC* buttons[6];
    for (short i = 0; i < 6; ++i) {
        // Three columns 95 apart and two rows 39 apart: button 4 stands at x 10 + 95 = 105 and y 5
        // + 39 = 44, in the middle of the second row.
        buttons[i] =
            new EditButtonCtrlC(static_cast<short>(10 + i % 3 * 95), static_cast<short>(5 + i / 3 * 39), 85,
                                EditButtonCtrlC::BM_Code, true);
        buttons[i]->SetId(100 + i);
        group->AddControl(buttons[i]);
    }
    group->FitHeight();
    page->AddCtrl(makeLine(1));
    page->AddCtrl(group);
    page->AddCtrl(makeLine(2));
    show(page);
    NotesC notes(buttons[4]->GetSubject());
    driver.Key(KEYCODE_DOWN);
    EXPECT_TRUE(buttons[0]->HasFocus());
    // Down goes from button 0 to 3 just below it, Right from there to 4.
    for (const wchar_t key : {KEYCODE_DOWN, KEYCODE_RIGHT})
        driver.Key(key);
    EXPECT_TRUE(buttons[4]->HasFocus());
    driver.Enter();
    driver.Type(L"7");
    driver.Enter();
    EXPECT_EQ(buttons[4]->GetSecondLineStr().Str(), L"7");
    // The data of each notification is the id of the button, 100 + 4.
    EXPECT_EQ(notes.take(), "100(104) 5(104) 6(104) ");
    driver.Key(KEYCODE_LEFT);
    EXPECT_TRUE(buttons[3]->HasFocus());
    driver.Tap(105);
    EXPECT_TRUE(buttons[5]->HasFocus());
    // Button 5 is in the bottom row, so Down leaves the group for the next line.
    driver.Key(KEYCODE_DOWN);
    EXPECT_TRUE(lineOf(2)->focus);
}

TEST_F(StandardDialogTest, CodingLineLetsNameAndValueBeTyped)
{
    auto* const line = new CodingComboLineCtrlC(IC_String, 1);
    page->AddCtrl(line);
    show(page);
    driver.Type(L"oak");
    driver.Enter();
    // Typing went to the value first; Left leads from there to the name.
    driver.Key(KEYCODE_LEFT);
    driver.Type(L"Kind");
    driver.Enter();
    EXPECT_EQ(line->GetAttributeCtrl()->GetString().Str(), L"Kind");
    EXPECT_EQ(line->GetStringInputCtrl()->GetString().Str(), L"oak");
    // Ending the name has moved the focus on to the value, so this replaces oak. Name and value
    // come as two entries of the screen, which is why only ash is in brackets.
    driver.Type(L"ash");
    driver.Enter();
    EXPECT_EQ(lines(), L"Kind [ash] ");
}

TEST_F(StandardDialogTest, TypedTextOutlivesAPageOnTop)
{
    page->AddCtrl(makeLine(1));
    auto* const application = new SingleDialogAppC;
    show(page);
    driver.Type(L"typed");
    driver.Enter();
    // The second application shows an empty page above the first; Esc closes it and uncovers the
    // typed text.
    application->SetDialog(new StandardDialogC);
    AppMgntC::SetActiveApp(application);
    OBS::Settle();
    EXPECT_EQ(lines(), L"");
    driver.Esc();
    EXPECT_EQ(lines(), L"[typed] ");
}

TEST_F(StandardDialogTest, TextBoxWrapsAtWordsAndScrolls)
{
    constexpr size_t WIDTH = 45;
    // Two halves of 22 and a blank fill the 45 columns exactly, so c wraps. The 50 letters b have
    // no blank to break at and are cut into 45 and 5.
    const std::wstring half(WIDTH / 2, L'a'), endless(WIDTH + 5, L'b');
    auto* const box =
        new TextBoxCtrlC(0, 0, 320, 34, 65535, half + L" " + half + L" c " + endless + L"\nend");
    page->AddCtrl(box);
    show(page);
    const auto shown = [&] { return driver.Screen().texts[0].text.Str(); };
    EXPECT_EQ(shown(), half + L" " + half + L"\nc");
    driver.Key(KEYCODE_PAGE_DOWN);
    EXPECT_EQ(shown(), endless.substr(0, WIDTH) + L"\nbbbbb");
    // The box shows two of the five wrapped rows. The second page holds rows 3 and 4; the third
    // stops at the end with rows 4 and 5, so bbbbb is seen twice.
    driver.Key(KEYCODE_PAGE_DOWN);
    EXPECT_EQ(shown(), L"bbbbb\nend");
}

/** Writes into a record what it was filled with. */
class RecordPageC : public StandardDialogC {
public:
    // The member line is created by its initializer before this body runs, so it can be added
    // here.
    explicit RecordPageC(double& record) : m_dRecord(record) { AddCtrl(line); }
    void RefreshControls() override { line->GetDistanceInputCtrl()->SetValueStd(m_dRecord); }
    void UpdateData() override { m_dRecord = line->GetDistanceInputCtrl()->GetValueStd(); }

    ComboLineCtrlC* const line = new ComboLineCtrlC(IC_Distance);

private:
    double& m_dRecord;
};

TEST_F(StandardDialogTest, TabNeverOpenedWritesBackExactlyWhatWasThere)
{
    double first = 1.23456789012345, second = 9.87654321098765;
    auto* const tabs = new TabbedDialogC;
    tabs->AddPage(new RecordPageC(first), 65535);
    tabs->AddPage(new RecordPageC(second), 65535);
    show(tabs);
    // Writes back both pages though only one was in front. The comparisons below are exact, so any
    // rounding on the way through the control would show.
    tabs->UpdateData();
    EXPECT_EQ(first, 1.23456789012345);
    EXPECT_EQ(second, 9.87654321098765);
    delete page;
}

TEST_F(StandardDialogTest, LayoutsShowTheirPartOfThePool)
{
    auto* const assembly = new AssemblyDialogC;
    for (long id = 1; id <= 3; ++id)
        EXPECT_TRUE(assembly->AddCtrlToPool(makeLine(id), std::to_wstring(id)));
    // A name already in the pool is refused.
    EXPECT_FALSE(assembly->AddCtrlToPool(assembly->GetCtrlFromPool(L"1"), L"1"));
    DlgLayoutDefC all(0), few(1);
    // A name the pool does not know is passed over, and 3 still follows 2.
    for (const wchar_t* name : {L"1", L"2", L"unknown", L"3"})
        all.AddCtrl(name);
    few.AddEmptyLine();
    few.AddCtrl(L"3");
    assembly->AddLayout(all);
    assembly->AddLayout(few);
    // Only layouts 0 and 1 were added.
    EXPECT_FALSE(assembly->ActivateLayout(2));
    assembly->ActivateLayout(0);
    show(assembly);
    EXPECT_EQ(lines(), L"[1] 2 3 ");
    driver.Type(L"typed");
    driver.Enter();
    assembly->ActivateLayout(1);
    OBS::Settle();
    EXPECT_EQ(lines(), L"[3] ");
    // The controls stay in the pool while another layout is shown, so the typed text is back, and
    // the focus remains on 3.
    assembly->ActivateLayout(0);
    EXPECT_EQ(lines(), L"typed 2 [3] ");
    // The pool gives the control back for deletion, and it also vanishes from the layout in use.
    delete assembly->RemoveCtrlFromPool(L"2");
    EXPECT_EQ(lines(), L"typed [3] ");
    delete page;
}

/** Counts how often it is started. */
class CountingCommandC : public UTL::CommandI {
public:
    CountingCommandC(int& count, bool can = true) : m_iCount(count), m_bCan(can) {}
    long Execute() override { return ++m_iCount, 0; }
    bool CanExecute() const override { return m_bCan; }

private:
    int& m_iCount;
    bool m_bCan;
};

class MenuTest : public PageTest {};

TEST_F(MenuTest, EveryWayOfChoosingReachesEnabledEntriesOnly)
{
    class TextMenuC : public MenuDialogC {
    public:
        void OnSelectionDone() override { chosen += std::to_string(GetSelected()) + " "; }
        std::string chosen;
    };
    auto* const menu = new TextMenuC;
    show(menu);
    // The menu has no entries yet, so this key must choose nothing.
    driver.F(1);
    // AddItemStr() returns the id of the new entry, or -1 if the id is taken; without an id this
    // entry gets 0.
    EXPECT_EQ(menu->AddItemStr(L"Jobs", 5), 5);
    EXPECT_EQ(menu->AddItemStr(L"Codes", 5), -1);
    EXPECT_EQ(menu->AddItemStr(L"Codes"), 0);
    menu->AddItemStr(L"Sets", 8);
    menu->DisableMenuItem(8);
    NotesC notes(menu->GetSubject());

    // F1 chooses 5, Down and Enter choose 0. A typed digit counts positions, not ids: 1 is the
    // first entry, 5, and 3 is the disabled 8. Tapping 8 does nothing either, tapping 0 chooses
    // it, which makes 5 0 5 0.
    driver.F(1);
    driver.Key(KEYCODE_DOWN);
    driver.Enter();
    driver.Type(L"1");
    driver.Type(L"3");
    driver.Tap(8);
    driver.Tap(0);
    EXPECT_EQ(menu->chosen, "5 0 5 0 ");
    EXPECT_EQ(notes.take(), "1(5) 1(0) 1(5) 1(0) ");
    EXPECT_FALSE(menu->SetSelected(77));
}

TEST_F(MenuTest, TilesRunTheirCommandAndRememberTheLast)
{
    const UTL::TemporaryFolderC folder;
    SIM::InstrumentC::start(SIM::EDITION_GNSS, folder.path());
    int started = 0;
    const auto open = [&] {
        auto* const menu = new GraphMenuDialogC;
        menu->KeepState(402, 0);
        // Only entry 2 gets a command that cannot execute, so typing its digit starts nothing.
        for (short id = 1; id <= 4; ++id)
            EXPECT_EQ(menu->AddItem(356, 6222, 0, std::make_unique<CountingCommandC>(started, id != 2), id),
                      GraphMenuDialogC::MR_Ok);
        show(menu);
        return menu;
    };
    open();
    driver.Type(L"2");
    EXPECT_EQ(started, 0);
    driver.Key(KEYCODE_RIGHT);
    driver.Enter();
    EXPECT_EQ(started, 1);
    driver.Esc();
    // This is a new menu object, so the selection 3 can only come from the state kept under the
    // same KeepState() arguments.
    EXPECT_EQ(open()->GetSelected(), 3);
}

TEST_F(MenuTest, IconAndItsLabelAreOneTile)
{
    int started = 0;
    auto* const page = new GeneralDialogC;
    auto* const icon = new IconC(25, 53, 240);
    icon->SetId(1);
    icon->SetCommand(std::make_unique<CountingCommandC>(started));
    page->AddControl(icon);
    page->AddControl(new TextCtrlC(3, 108, 108, 65535, -1, L"1 Survey"));
    show(page);
    EXPECT_TRUE(icon->IsSelected());
    EXPECT_EQ(driver.Screen().items[0].text.Str(), L"1 Survey");
    driver.Enter();
    // This point is left of the icon, which begins at x 25, and inside the label, so the second
    // start shows that the label answers for the icon.
    driver.Tap(8, 115);
    EXPECT_EQ(started, 2);
    // An unknown bitmap is refused.
    EXPECT_FALSE(icon->ChangeBitmap(5000));
    icon->SetCtrlState(BaseCtrlC::CS_Disabled);
    driver.Tap(1);
    EXPECT_EQ(started, 2);
}

/** Behind the help the page has its entries and its focus as before. The key HELP is there only with a text.
 */
TEST_F(PageTest, HelpLeadsBackToWhereTheUserWas)
{
    auto& page = *new StandardDialogC;
    auto* const line = new ComboLineCtrlC(IC_String, 1);
    page.AddCtrl(line);
    auto* const choice = new ComboLineCtrlC(IC_ComboBox, 2);
    page.AddCtrl(choice);
    for (const wchar_t* const pole : {L"Pole", L"Tripod"})
        choice->GetComboBoxInputCtrl()->AddItemStr(pole);
    choice->GetComboBoxInputCtrl()->SetSelectedIndex(0);
    page.SetTitleStr(L"Antenna");
    show(&page);
    EXPECT_EQ(driver.Screen().keys[KEY_SHIFT_F1].text, L"");
    // Without a help text the key does nothing, and the page stays in front.
    driver.F(1, true);
    EXPECT_EQ(driver.Screen().title, L"Antenna");

    page.SetHelpTok(BOX_HELP_TOK);
    // No Enter follows: the entry has to be still open when the help comes up.
    driver.Type(L"AB");
    EXPECT_EQ(driver.Screen().keys[KEY_SHIFT_F1].text, StringC(0, HELP_TOK));
    for (const bool withKey : {true, false}) {
        // The steps are handed over before the key that opens the help, since they run while it is
        // up. It is left once by F1 and once by Esc.
        driver.AtModal([&] {
            const ScreenT screen = driver.Screen();
            EXPECT_EQ(screen.title, L"Antenna");
            EXPECT_EQ(screen.texts.at(0).text, StringC(0, BOX_HELP_TOK));
            withKey ? driver.F(1) : driver.Esc();
        });
        driver.F(1, true);
        EXPECT_EQ(valueOf(1), L"AB");
        EXPECT_TRUE(line->HasFocus());
    }
    // Had the help ended the entry, C would replace AB instead of being added to it.
    driver.Type(L"C");
    EXPECT_EQ(valueOf(1), L"ABC") << "the entry was not ended";

    driver.Key(KEYCODE_DOWN);
    driver.Enter();
    // Moves the mark in the open list from Pole, index 0, to Tripod, index 1. The choice is not
    // confirmed, so the last Esc brings Pole back.
    driver.Key(KEYCODE_DOWN);
    driver.AtModal([this] { driver.Esc(); });
    driver.F(1, true);
    EXPECT_EQ(lineOf(2)->choice, 1) << "the list is still open";
    driver.Esc();
    EXPECT_EQ(valueOf(2), L"Pole");
}

}  // namespace
}  // namespace GUI

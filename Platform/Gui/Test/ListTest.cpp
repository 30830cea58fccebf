/*
 * Checks lists and choice boxes as the user meets them: which rows stand on the screen, what keys
 * and taps select, and what observers hear. NumbersC is a source of entries that counts its calls
 * and its living objects; a dynamic list or box has no selection of its own but uses the position
 * of such an iterator, which is why moving either moves both. Plain lists and boxes hold their
 * entries themselves and know them by id. The tests act through the driver, read the screen back
 * and compare the notes, written as code and sender's id.
 */
#include "PageFixture.h"

#include "GUI_Controller.h"
#include "GUI_ListDyn.h"
#include "GUI_PlaceIterator.h"
#include "GUI_TabbedDialog.h"
#include "GUI_TableDialog.h"
#include "Tokens/Gui.h"
#include "UTL_Clock.h"

namespace GUI {
namespace {

/** Entries "000000", "000001" and so on; counts what is asked of it. */
class NumbersC : public ListIteratorC {
public:
    // Counts the living objects, so that a test can see when the last holder has deleted its
    // iterator.
    explicit NumbersC(long count) : m_lCount(count) { ++alive; }
    ~NumbersC() override { --alive; }

    // Moves only if there is a next entry; at the end it returns false and the place stays valid.
    // The call is counted in either case.
    bool Advance() override { return ++calls, m_lPlace + 1 < m_lCount && ++m_lPlace; }
    bool StepBack() override { return ++calls, m_lPlace > 0 && (--m_lPlace, true); }
    bool Reset(bool toLast) override
    {
        ++calls;
        m_lPlace = toLast ? m_lCount - 1 : 0;
        return true;
    }
    bool IsAtBegin() override { return m_lPlace == 0; }
    bool IsAtEnd() override { return m_lPlace + 1 >= m_lCount; }
    bool IsEmpty() override { return m_lCount == 0; }
    const StringC& GetElementStr() override
    {
        ++calls;
        // Formats into a member because a reference is returned. The text is valid until the next
        // call, so whoever needs two entries at once has to copy the first.
        return m_sText.Format(L"%06ld", m_lPlace);
    }
    // With nearest the text is filled up with zeros to six digits, so 05 finds 050000 and 00004
    // finds 000040. Without it just a full entry matches. A search that fails leaves the place
    // where it was, and the lists rely on that to keep their selection.
    bool Search(const StringC& text, bool nearest) override
    {
        ++calls;
        StringC full = text;
        while (nearest && full.GetLength() < 6)
            full += L'0';
        long place = 0;
        if (full.Scan(L"%ld", place) != 1 || place >= m_lCount || full.GetLength() != 6)
            return false;
        m_lPlace = place;
        return true;
    }
    bool IsDeletable() override { return true; }
    bool Delete() override
    {
        // The entry behind the deleted one moves up to its place. If the last was deleted, the
        // place goes back by one: of 20 entries at place 19, 19 remain and the place becomes 18.
        // An emptied list ends at 0.
        --m_lCount;
        m_lPlace = std::min(m_lPlace, std::max(m_lCount - 1, 0l));
        return true;
    }

    int calls = 0;
    static inline int alive = 0;

private:
    long m_lCount;
    long m_lPlace = 0;
    StringC m_sText;
};

class NumberListC : public ListDynCtrlC {
public:
    using ListDynCtrlC::ListDynCtrlC;

    // Makes two views of the columns: number 0 with the name alone, number 1 with name and length.
    // The tests switch between them by key, by tap and by SetConfig.
    void InitTable() override
    {
        ListConfigColsC name, both;
        name.AddCol(ListConfigColsC::CW_AUTO, ListConfigColsC::AL_LEFT, 1);
        both.AddCol(ListConfigColsC::CW_16, ListConfigColsC::AL_LEFT, 1);
        both.AddCol(ListConfigColsC::CW_AUTO, ListConfigColsC::AL_RIGHT, 2);
        AddColStr(L"Name", 1);
        AddColStr(L"Length", 2);
        AddColConfig(name, true);
        AddColConfig(both, true);
    }
    bool GetRow(ListIteratorC* iterator, RowC* row) override
    {
        // Counts the rows asked for, as a measure of the work done for one picture.
        ++rows;
        return row->SetItemStr(1, iterator->GetElementStr()) && row->SetItemStr(2, L"6");
    }

    int rows = 0;
};

class ListTest : public PageTest {
protected:
    // Wraps the list into a page of its own, since the fixture shows pages and not single
    // controls.
    void show(ListMultiColCtrlC* list)
    {
        auto* const page = new TableDialogC;
        page->AddTable(list);
        PageTest::show(page);
    }

    /** The first cells of the visible rows, the selected one in brackets. */
    std::wstring rows()
    {
        // Works on one picture of the screen, so the rows and the selection belong together. A
        // list must be on the screen; if no row is selected, no brackets appear.
        const ScreenT screen = driver.Screen();
        std::wstring text;
        for (size_t i = 0; i < screen.list->rows.size(); ++i) {
            const std::wstring& cell = screen.list->rows[i].cells[0].text.Str();
            text += static_cast<int>(i) == screen.list->selected ? L"[" + cell + L"] " : cell + L" ";
        }
        return text;
    }
};

TEST_F(ListTest, LongListAsksForVisibleRowsOnly)
{
    auto* const numbers = new NumbersC(100000);
    auto* const list = new NumberListC(numbers);
    show(list);
    constexpr int VISIBLE = 9, SCREENS = 3;
    // Sets both counters to zero, acts and then reads the screen, so painting is included. The
    // limits are 4 * 9 = 36 rows and 144 calls, far below the 100000 entries, and a list that
    // walked through its entries would break them at once.
    const auto cheap = [&](const std::function<void()>& act) {
        numbers->calls = list->rows = 0;
        act();
        const std::wstring shown = rows();
        EXPECT_LE(list->rows, (SCREENS + 1) * VISIBLE);
        EXPECT_LE(numbers->calls, (SCREENS + 1) * 4 * VISIBLE);
        return shown;
    };

    EXPECT_EQ(cheap([] {}), L"[000000] 000001 000002 000003 000004 000005 000006 000007 000008 ");
    // Up from the first row goes round to the last, which must not cost a walk through the list
    // either.
    EXPECT_EQ(cheap([&] { driver.Key(KEYCODE_UP); }),
              L"099991 099992 099993 099994 099995 099996 099997 099998 [099999] ");
    EXPECT_NE(cheap([&] { driver.Type(L"05"); }).find(L"[050000]"), std::wstring::npos);
    EXPECT_EQ(list->GetSearchStr().Str(), L"05");
    // The pause ends the search. Without it the next keys would join the old ones to 0505 and lead
    // to 050500.
    UTL::ClockC::Advance(5000);
    EXPECT_NE(cheap([&] { driver.Type(L"05"); }).find(L"[050000]"), std::wstring::npos) << "typed anew";
    // Moves the selection by the nine visible rows, from 050000 to 050009, and ends the search.
    EXPECT_EQ(cheap([&] { driver.Key(KEYCODE_PAGE_DOWN); }),
              L"050001 050002 050003 050004 050005 050006 050007 050008 [050009] ");
    EXPECT_TRUE(list->GetSearchStr().IsEmpty());

    // No time passes here: the function key itself must end the search, else 0307 would be looked
    // for.
    driver.Type(L"03");
    driver.F(4);
    EXPECT_NE(cheap([&] { driver.Type(L"07"); }).find(L"[070000]"), std::wstring::npos)
        << "the key was for the one found";
}

TEST_F(ListTest, WhatNothingBeginsLikeLeavesTheChoice)
{
    struct NamesC : PlaceIteratorC {
        const StringC& GetElementStr() override { return m_aNames[GetPlace()]; }
        size_t GetCount() const override { return std::size(m_aNames); }
        const StringC m_aNames[3] = {L"Mill", L"Road", L"Road 5"};
    };
    auto* const list = new NumberListC(new NamesC);
    show(list);
    EXPECT_TRUE(list->SetSelectedStr(L"Road", false));
    // No name begins with 102. The selection stays at Road, but the typed text is kept, so that a
    // page for a new entry can offer it as the name.
    driver.Type(L"102");
    EXPECT_EQ(rows(), L"Mill [Road] Road 5 ");
    EXPECT_EQ(list->GetSearchStr().Str(), L"102") << "the name of a new one";
    UTL::ClockC::Advance(5000);
    // No name begins like this either, but Road 5 comes closest, and capitals do not matter.
    driver.Type(L"road 4");
    EXPECT_EQ(rows(), L"Mill Road [Road 5] ") << "the nearest";
    UTL::ClockC::Advance(5000);
    driver.Type(L"mills");
    EXPECT_EQ(rows(), L"[Mill] Road Road 5 ");
    // The blank at the end is dropped, and of the 18 characters of the second text the first 15
    // remain.
    for (const auto& [typed, name] :
         {std::pair(L"Mill ", L"Mill"), {L"Boundary stones 17", L"Boundary stones"}}) {
        UTL::ClockC::Advance(5000);
        driver.Type(typed);
        EXPECT_EQ(list->GetSearchStr(), name) << "as it could be typed on the page of the new one";
    }
}

TEST_F(ListTest, EmptyListSaysSoUnlessItsPageKnowsMore)
{
    show(new NumberListC(new NumbersC(0)));
    ASSERT_EQ(driver.Screen().texts.size(), 1U);
    EXPECT_EQ(driver.Screen().texts[0].text, StringC(0, EMPTY_LIST_TOK));
    // Once the page itself says that the list is empty, the list must not say it a second time.
    DesktopC::Instance()->GetCurrentWindow()->ShowMsgTok(EMPTY_LIST_TOK);
    EXPECT_TRUE(driver.Screen().texts.empty());
}

TEST_F(ListTest, SelectionIsThePositionOfASharedIterator)
{
    auto* const numbers = new NumbersC(20);
    auto* const list = new NumberListC(numbers);
    list->SetNoneOption(true);
    show(list);
    NotesC notes(list->GetSubject());

    // Moves the iterator behind the list's back. The list follows without being told, because it
    // asks the iterator for its position.
    numbers->Search(L"000010", false);
    EXPECT_EQ(list->GetSelectedStr(false).Str(), L"000010");
    EXPECT_FALSE(list->SetSelectedStr(L"x", false));
    EXPECT_EQ(list->GetSelectedStr(false).Str(), L"000010");
    EXPECT_EQ(notes.take(), "") << "set by program";

    EXPECT_TRUE(list->SetSelectedStr(L"000000", false));
    // With the none option there is a row above the first entry. Nothing is selected then, and the
    // iterator has to remember that as well as its place.
    driver.Key(KEYCODE_UP);
    EXPECT_TRUE(numbers->IsNoneSelected());
    EXPECT_EQ(list->GetSelectedStr(true).Str(), L"");
    EXPECT_TRUE(rows().starts_with(L"[<None>] 000000 "));
    driver.Key(KEYCODE_DOWN);
    driver.Enter();
    // Up and down give a 9 each for the moved selection, Enter gives the 2 for accepting. What the
    // program set before is not among them.
    EXPECT_EQ(notes.take(), "9(0) 9(0) 2(0) ");

    EXPECT_TRUE(list->DeleteSelectedItem());
    // Nine rows are visible and the none row takes one of them, so the eight entries 000000 to
    // 000007 are left.
    EXPECT_TRUE(rows().ends_with(L"000007 ")) << rows().size();
}

TEST_F(ListTest, TapSelectsAndSecondTapAccepts)
{
    auto* const list = new NumberListC(new NumbersC(5));
    show(list);
    NotesC notes(list->GetSubject());
    const RectT third = driver.Screen().list->rows[2].rect;
    // The first tap on a row selects it and notes 9; the second finds it selected and accepts it
    // with 2.
    driver.Tap(100, third.y + 5);
    EXPECT_EQ(notes.take(), "9(0) ");
    EXPECT_EQ(rows(), L"000000 000001 [000002] 000003 000004 ");
    driver.Tap(100, third.y + 5);
    EXPECT_EQ(notes.take(), "2(0) ");

    driver.Key(KEYCODE_RIGHT);
    EXPECT_EQ(list->GetConfig(), 1);
    EXPECT_EQ(driver.Screen().list->headings.size(), 2u);
    EXPECT_EQ(driver.Screen().list->headings.front().text, L"\u2039 Name");
    // There is no view 7. The call is refused and the current view stays, so a wrong number can't
    // leave the list without columns.
    EXPECT_FALSE(list->SetConfig(7));
    EXPECT_EQ(list->GetConfig(), 1);
    // Hits the heading, not a row. In the second view this leads back to the first, whose heading
    // then carries the mark for going forward.
    driver.Tap(100, list->GetSize().y + 5);
    EXPECT_EQ(list->GetConfig(), 0);
    EXPECT_EQ(driver.Screen().list->headings.back().text, L"Name \u203a");
}

TEST_F(ListTest, ArrowsAtTheEdgeLeadToFurtherRows)
{
    auto* const list = new NumberListC(new NumbersC(20));
    show(list);
    const RectT frame = driver.Screen().list->rect;
    const auto tap = [&](int fromRight, int y) {
        driver.Tap(static_cast<short>(frame.x + frame.width - fromRight), static_cast<short>(y));
        return rows();
    };
    const int up = frame.y + 6, down = frame.y + frame.height - 6;
    // Of 20 entries 9 are visible. The first tap brings 000009 to the top, the second reaches the
    // end, and a third finds nothing further down. The tap 12 from the edge must work like the one
    // 3 from it, because a finger is not that exact.
    EXPECT_TRUE(tap(3, down).starts_with(L"[000009] 000010 "));
    EXPECT_TRUE(tap(12, down).ends_with(L" 000019 ")) << "also with a finger";
    EXPECT_TRUE(tap(3, down).ends_with(L"[000018] 000019 "));
    driver.Key(KEYCODE_DOWN);
    // A message leaves the list hardly more room than its rows need.
    DesktopC::Instance()->GetCurrentWindow()->ShowMsgTok(EMPTY_LIST_TOK);
    const RectT last = driver.Screen().list->rows.back().rect;
    NotesC notes(list->GetSubject());
    // Row 000019 is selected and reaches down to where the arrow is. Taken as a tap on the row
    // this would accept the entry and note a 2; it has to count as an arrow that leads nowhere.
    tap(3, last.y + last.height - 1);
    EXPECT_EQ(notes.take(), "") << "once too often";
    for (int taps = 0; taps < 4; ++taps)
        tap(3, up);
    EXPECT_TRUE(rows().starts_with(L"000000 ")) << rows().size();
    EXPECT_EQ(list->GetConfig(), 0);
}

TEST_F(ListTest, MarksInTheHeadingsLeadToFurtherColumns)
{
    auto* const list = new NumberListC(new NumbersC(20));
    show(list);
    ListConfigColsC length;
    length.AddCol(ListConfigColsC::CW_AUTO, ListConfigColsC::AL_RIGHT, 2);
    // Adds a third view while the list is already shown, so the marks must take it into account
    // from the next picture on.
    list->AddColConfig(length, true);
    const RectT frame = driver.Screen().list->rect;
    const int forward = frame.x + frame.width - 9, back = frame.x + 9;
    // The steps build on each other. In view 0 there is nothing to go back to, so a tap at the
    // left leads to view 1 as well; from view 2, the last, the tap at the right leads round to 0.
    for (const auto& [x, view] :
         {std::pair(forward, 1), {forward, 2}, {back, 1}, {back, 0}, {back, 1}, {forward, 2}, {forward, 0}}) {
        driver.Tap(static_cast<short>(x), static_cast<short>(frame.y + 6));
        EXPECT_EQ(list->GetConfig(), view);
    }
}

TEST_F(ListTest, RowsOfAPlainListKeepTheirIds)
{
    auto* const list = new ListMultiColCtrlC;
    ListConfigColsC columns;
    columns.AddCol(ListConfigColsC::CW_AUTO, ListConfigColsC::AL_LEFT, 1);
    list->AddColStr(L"Name", 1);
    list->AddColConfig(columns, true);
    show(list);
    EXPECT_EQ(list->GetSelectedId(), ListMultiColCtrlC::NOTHING_SELECTED);
    // Enter in a list without rows must do nothing.
    driver.Enter();
    for (const unsigned short id : {7, 3, 9}) {
        EXPECT_TRUE(list->AddRow(id));
        list->SetCellStr(1, id, std::to_wstring(id));
    }
    // Ids are unique, so a second row 3 is refused. The row with id 5 is put before row 3, not at
    // the end.
    EXPECT_FALSE(list->AddRow(3));
    RowC* const row = list->CreateRow();
    row->SetItemStr(1, L"5");
    EXPECT_TRUE(list->InsertItem(*row, 3, 5));
    EXPECT_EQ(rows(), L"[7] 5 3 9 ");

    // The selection belongs to the id and not to the position: sorting takes row 3 to the top and
    // it stays selected.
    list->SetSelectedId(3);
    EXPECT_TRUE(list->SetSortMode(ListMultiColCtrlC::SM_Rising));
    EXPECT_EQ(rows(), L"[3] 5 7 9 ");
    // When the selected row goes, the next one is selected, here 5; behind the last there is none,
    // so removing 9 selects 7 before it.
    list->RemoveItem(3);
    EXPECT_EQ(list->GetSelectedId(), 5);
    list->SetSelectedId(9);
    list->RemoveItem(9);
    EXPECT_EQ(list->GetSelectedId(), 7);
    list->DestroyAll();
    EXPECT_EQ(rows(), L"");
}

TEST_F(ListTest, AFullListIsSortedAndFindsItsRows)
{
    // Anything that looks at all rows for each new one runs into the time limit of the tests.
    constexpr unsigned short FULL = ListMultiColCtrlC::NOTHING_SELECTED;
    auto* const list = new ListMultiColCtrlC;
    ListConfigColsC columns;
    columns.AddCol(ListConfigColsC::CW_AUTO, ListConfigColsC::AL_LEFT, 1);
    list->AddColConfig(columns, true);
    list->SetSortMode(ListMultiColCtrlC::SM_Falling);
    show(list);
    for (unsigned short id = 0; id < FULL; ++id) {
        ASSERT_TRUE(list->AddRow(id));
        // Filled up to five digits, so that the order of the texts is that of the numbers.
        list->SetCellStr(1, id, StringC().Format(L"%05u", unsigned(id)));
    }
    EXPECT_FALSE(list->AddRow(FULL));
    list->SetSelectedId(2);
    EXPECT_TRUE(rows().ends_with(L"00003 [00002] 00001 00000 "));
    list->RemoveItem(1);
    // Row 1 is gone, so down leads from 2 to 0, the last in falling order. One more goes round to
    // the top, where the highest id stands.
    driver.Key(KEYCODE_DOWN);
    EXPECT_EQ(list->GetSelectedId(), 0);
    driver.Key(KEYCODE_DOWN);
    EXPECT_EQ(list->GetSelectedId(), FULL - 1);
}

TEST_F(ListTest, LettersFindANameWhateverItsCapitals)
{
    auto* const list = new ListMultiColCtrlC;
    ListConfigColsC columns;
    columns.AddCol(ListConfigColsC::CW_AUTO, ListConfigColsC::AL_LEFT, 1);
    list->AddColConfig(columns, true);
    list->SetSortMode(ListMultiColCtrlC::SM_Rising);
    show(list);
    unsigned short id = 0;
    // Entered unsorted and with names that differ in capitals, in an accent or in a number behind
    // them, so that neither the order of entry nor a plain comparison of characters gives the
    // right result.
    for (const wchar_t* name :
         {L"Zoo", L"net 10", L"alpha", L"Net", L"Äcker", L"net", L"Mill", L"Mill 2", L"net 9"}) {
        list->AddRow(id);
        list->SetCellStr(1, id++, name);
    }
    constexpr struct {
        // If several names begin alike, the one spelled exactly as typed wins: net and Net each
        // find themselves, and MILL finds Mill and not Mill 2. An accent need not be typed. This
        // must hold in either order of sorting.
        const wchar_t *typed, *found;
    } NAMES[] = {{L"ALP", L"alpha"}, {L"ac", L"Äcker"}, {L"net", L"net"},
                 {L"Net", L"Net"},   {L"z", L"Zoo"},    {L"MILL", L"Mill"}};
    for (const auto order : {ListMultiColCtrlC::SM_Falling, ListMultiColCtrlC::SM_Rising}) {
        list->SetSortMode(order);
        for (const auto& [typed, found] : NAMES) {
            // Ends the search of the round before, whose letters would otherwise be joined with
            // the new ones.
            driver.Key(KEYCODE_UP);
            driver.Type(typed);
            EXPECT_EQ(list->GetCellStr(1, list->GetSelectedId()).Str(), found);
        }
    }
    list->SetSelectedId(2);
    // Äcker is sorted like an A, and net 9 stands before net 10, because numbers count by their
    // value.
    EXPECT_EQ(rows(), L"Äcker [alpha] Mill Mill 2 Net net net 9 net 10 Zoo ");
}

/** A choice of numbers with a page of its own, shown by a sub-controller of the box. */
class NumberBoxC : public ComboBoxDynCtrlC, public ControllerC {
public:
    ListIteratorC* CreateIterator() override { return new NumbersC(50); }
    // Gives the box its first choice, so 000003 is shown before the user has done anything.
    void InitIterator(ListIteratorC* iterator) override { iterator->Search(L"000003"); }

    TableDialogC* OpenTable(unsigned short) override
    {
        auto* const page = new TableDialogC;
        // The list gets the box's own iterator and not a new one. Moving through the page
        // therefore already moves the choice, and nothing has to be copied when the page closes.
        auto* const list = new NumberListC(ComboBoxDynCtrlC::GetIterator());
        page->AddTable(list);
        auto* const chooser = new ControllerC;
        chooser->AddDialog(0, page, true);
        // The page can run as an application of its own or beneath the box as a sub-controller;
        // the tests expect the same result from both.
        if (asApplication)
            chooser->Run();
        else
            AddController(0, chooser, true);
        return page;
    }

    bool asApplication = false;
};

class ComboBoxDynTest : public PageTest {
protected:
    ComboBoxDynTest()
    {
        line->SetInputCtrl(box, IC_ComboBoxDyn);
        page->AddCtrl(line);
        show(page);
    }

    StandardDialogC* const page = new StandardDialogC;
    ComboLineCtrlC* const line = new ComboLineCtrlC(IC_None, 1);
    NumberBoxC* const box = new NumberBoxC;
    // Attached to the line, so it must be declared after it.
    NotesC notes{line->GetSubject()};
};

TEST_F(ComboBoxDynTest, ShowsWhatWasChosenInItsPage)
{
    EXPECT_EQ(valueOf(1), L"000003");
    driver.Enter();
    ASSERT_TRUE(driver.Screen().list);
    driver.Key(KEYCODE_DOWN);
    // The iterator has moved already, but observers are not told before the page is closed.
    EXPECT_EQ(notes.take(), "");
    // Closed by the program and not through the driver, so Settle has to work off what this leaves
    // to do. Closing with this code notes a 3 before the 1; after Esc the 1 stands alone.
    box->GetActiveController()->Close(EC_KEY_CONT);
    OBS::Settle();
    EXPECT_EQ(valueOf(1), L"000004");
    EXPECT_EQ(notes.take(), "3(1) 1(1) ");
    EXPECT_TRUE(line->GetChangedByUser());
}

TEST_F(ComboBoxDynTest, TypedCharacterSearchesInThePage)
{
    // The first character opens the page and must not get lost on the way: all five arrive in the
    // search and lead to 000040.
    driver.Type(L"00004");
    EXPECT_EQ(driver.Screen().list->search.Str(), L"00004");
    driver.Esc();
    EXPECT_EQ(valueOf(1), L"000040") << "the iterator is the choice, whatever the code";
    EXPECT_EQ(notes.take(), "1(1) ");
}

TEST_F(ComboBoxDynTest, PageMayBeAnApplicationOfItsOwn)
{
    box->asApplication = true;
    driver.Type(L"00004");
    driver.Esc();
    EXPECT_EQ(valueOf(1), L"000040");
    EXPECT_EQ(notes.take(), "1(1) ");
}

TEST_F(ComboBoxDynTest, UnlistedTextLeavesNothingSelectedUntilAChoice)
{
    // The iterator always stands somewhere, so the box has to know by itself that nothing is
    // selected. Looking into the page and leaving with Esc doesn't change that; closing it with
    // EC_KEY_CONT takes the entry where the iterator stands.
    EXPECT_FALSE(box->SetSelectedStr(L"x", false));
    EXPECT_EQ(valueOf(1), L"");
    EXPECT_EQ(line->Validate(), InputValidationC::RES_NothingSelected);
    driver.Enter();
    driver.Esc();
    EXPECT_EQ(valueOf(1), L"");
    EXPECT_FALSE(line->GetChangedByUser());
    EXPECT_EQ(notes.take(), "1(1) ");

    driver.Enter();
    box->GetActiveController()->Close(EC_KEY_CONT);
    OBS::Settle();
    EXPECT_EQ(valueOf(1), L"000003");

    // Choosing none is a choice: the text is empty as before, but the line is now valid.
    box->SetNoneOption();
    EXPECT_TRUE(box->SetSelectedStr(L"<None>", false));
    EXPECT_EQ(box->GetSelectedStr(true).Str(), L"");
    EXPECT_EQ(line->Validate(), InputValidationC::RES_Valid);
}

TEST_F(ComboBoxDynTest, IteratorGoesWithItsLastHolder)
{
    // Opening and closing the page must neither leave a second iterator behind nor delete the
    // shared one, which the box still needs. It goes when the line is removed together with its
    // box.
    const int before = NumbersC::alive;
    driver.Enter();
    driver.Esc();
    EXPECT_EQ(NumbersC::alive, before);
    page->RemoveAllCtrls();
    EXPECT_EQ(NumbersC::alive, before - 1);
}

class ComboBoxTest : public PageTest {
protected:
    ComboBoxTest()
    {
        // The entries get the ids 0, 1 and 2 in this order; the tests below refer to them.
        for (const wchar_t* text : {L"Tree", L"House", L"Hut"})
            box.AddItemStr(text);
        page->AddCtrl(line);
        show(page);
    }

    StandardDialogC* const page = new StandardDialogC;
    ComboLineCtrlC* const line = new ComboLineCtrlC(IC_ComboBox, 1);
    ComboBoxCtrlC& box = *line->GetComboBoxInputCtrl();
    NotesC notes{line->GetSubject()};
};

TEST_F(ComboBoxTest, NothingIsSelectedUntilItIsSetOrChosen)
{
    EXPECT_EQ(box.GetSelectedId(), -1);
    EXPECT_EQ(line->Validate(), InputValidationC::RES_NothingSelected);
    EXPECT_FALSE(box.SetSelectedStr(L"Barn"));

    driver.Enter();
    EXPECT_EQ(lineOf(1)->choices.size(), 3u);
    // Moves the mark in the open list only. Esc drops it, so the box is still without a choice and
    // nobody is notified.
    driver.Key(KEYCODE_DOWN);
    driver.Esc();
    EXPECT_EQ(valueOf(1), L"");
    EXPECT_EQ(notes.take(), "");

    // Typing opens the list and looks for the beginning of an entry; hu fits Hut but not House.
    driver.Type(L"hu");
    driver.Enter();
    EXPECT_EQ(valueOf(1), L"Hut");
    EXPECT_EQ(notes.take(), "1(1) ");

    EXPECT_TRUE(box.RemoveItem(2));
    EXPECT_EQ(valueOf(1), L"Tree") << "the selected entry is gone";
}

TEST_F(ComboBoxTest, ASecondTapAtTheSamePlaceLeavesTheChoice)
{
    for (short selected : {0, 1, 2}) {
        box.SetSelectedId(selected);
        driver.Tap(1);
        const ScreenT::LineT open = *lineOf(1);
        EXPECT_EQ(open.choices.size(), 3u);
        // The list opens over its line with the selected entry where the line was. A quick second
        // tap therefore meets that entry, and the choice stays the same whether the tap is passed
        // over or chooses.
        driver.Tap(static_cast<short>(open.choicesRect.x + 5), static_cast<short>(open.rect.y + 8));
        EXPECT_EQ(box.GetSelectedId(), selected);
        // A tap that comes late chooses, and closes the list.
        if (!lineOf(1)->choices.empty())
            driver.Esc();
    }
    EXPECT_EQ(notes.take(), "");
}

TEST_F(ComboBoxTest, AShorterListIsSeenWhole)
{
    for (short id = 3; id < 30; ++id)
        box.AddItemStr(std::to_wstring(id), id);
    // Opening at entry 29 scrolls the list far down. That position must not survive SetEmpty, or
    // the two new entries would lie above the visible part.
    box.SetSelectedId(29);
    driver.Enter();
    driver.Esc();
    box.SetEmpty();
    box.AddItemStr(L"J17");
    box.AddItemStr(L"J18");
    box.SetSelectedId(1);
    driver.Enter();
    EXPECT_EQ(lineOf(1)->choices, (std::vector<StringC>{L"J17", L"J18"}));
}

TEST_F(ComboBoxTest, LongListScrollsAndItsEntriesAreTapped)
{
    for (short id = 3; id < 30; ++id)
        box.AddItemStr(std::to_wstring(id), id);
    box.SetSelectedId(29);
    driver.Tap(1);
    const ScreenT::LineT open = *lineOf(1);
    EXPECT_EQ(open.choices.back().Str(), L"29");
    EXPECT_TRUE(open.moreAbove && !open.moreBelow);
    const auto tapUpperArrow = [&] {
        // The wait sets each tap apart from the one before, so that it is not taken for a second
        // tap at the same place.
        driver.Wait(1000);
        driver.Tap(static_cast<short>(open.choicesRect.x + open.choicesRect.width - 5),
                   static_cast<short>(open.choicesRect.y + 5));
    };
    // Two taps more than it takes to the first entry.
    for (int taps = 0; taps < 4; ++taps)
        tapUpperArrow();
    EXPECT_EQ(lineOf(1)->choices.front(), L"Tree") << "the arrow leads on";
    driver.Key(KEYCODE_DOWN);
    EXPECT_EQ(lineOf(1)->choice, 0);
    // The first entry is marked and lies beneath the arrow. A tap there must not choose it, even
    // though there is nothing more to scroll to.
    tapUpperArrow();
    driver.Esc();
    EXPECT_EQ(notes.take(), "") << "and chooses nothing, also not what is marked";
    driver.Enter();
    // The old picture still holds: 29 is selected as before, so the list has opened at the same
    // place with the same entries.
    driver.Tap(static_cast<short>(open.choicesRect.x + 5), static_cast<short>(open.choicesRect.y + 20));
    EXPECT_EQ(valueOf(1), open.choices[1].Str());
    EXPECT_TRUE(lineOf(1)->choices.empty());
    EXPECT_EQ(notes.take(), "1(1) ");
}

TEST_F(PageTest, AnOpenListIsTappedAlsoWhereItLiesOverTheTabs)
{
    auto* const tabs = new TabbedDialogC;
    auto* const page = new StandardDialogC;
    auto* const line = new ComboLineCtrlC(IC_ComboBox, 1);
    for (const wchar_t* text : {L"Time", L"Distance"})
        line->GetComboBoxInputCtrl()->AddItemStr(text);
    // With the second entry selected the first lies above the line and so over the tabs.
    line->GetComboBoxInputCtrl()->SetSelectedId(1);
    page->AddCtrl(line);
    tabs->AddPage(page, 65535);
    tabs->SetTabStr(0, L"A tab as wide as the whole screen, so that it lies beneath");
    show(tabs);
    driver.Tap(1);
    const RectT list = lineOf(1)->choicesRect;
    // Makes sure that the tap really falls into the area of the tabs; otherwise the test would
    // pass without showing anything.
    ASSERT_LT(list.y + 5, PAGE_TOP);
    driver.Tap(static_cast<short>(list.x + 5), static_cast<short>(list.y + 5));
    EXPECT_EQ(valueOf(1), L"Time");
}

TEST_F(ComboBoxTest, EntriesKeepIdsThroughSortingAndNewTexts)
{
    box.SetSelectedId(0);
    // Id 1 is taken, so House gets the new text and the count stays 3. Without an id the lowest
    // free one is given: 3 for Yard in spite of the 40, then 4 for Bench. Position 99 does not
    // exist and gives -1.
    EXPECT_EQ(box.AddItemStr(L"Alley", 1), 1);
    EXPECT_EQ(box.GetItemCount(), 3);
    EXPECT_EQ(box.AddItemStr(L"Wall", 40), 40);
    EXPECT_EQ(box.AddItemStr(L"Yard"), 3);
    EXPECT_EQ(box.InsertItemStr(99, L"nowhere"), -1);
    EXPECT_EQ(box.InsertItemStr(1, L"Bench"), 4);
    EXPECT_EQ(box.GetItemId(1), 4);
    EXPECT_TRUE(box.SetSortMode(ComboBoxCtrlC::SM_ByText));
    EXPECT_EQ(box.GetItemId(0), 1);
    // Sorting has moved Tree to another position, but the choice goes by its id 0.
    EXPECT_EQ(valueOf(1), L"Tree");

    // Enter now just notifies with code 4 and leaves it to the observer to offer a choice.
    box.DisableAutoOpenList();
    driver.Enter();
    EXPECT_EQ(notes.take(), "4(1) ");
}

TEST_F(ComboBoxTest, NumbersInSortedEntriesCountByTheirValue)
{
    box.SetEmpty();
    box.SetSortMode(ComboBoxCtrlC::SM_ByText);
    for (const wchar_t* entry : {L"Line 10 b", L"Line", L"Line 2", L"Line 10 a", L"Area 3"})
        box.AddItemStr(entry);
    std::vector<StringC> entries;
    for (int index = 0; index < box.GetItemCount(); ++index)
        entries.push_back(box.GetItemStr(index));
    EXPECT_EQ(entries, (std::vector<StringC>{L"Area 3", L"Line", L"Line 2", L"Line 10 a", L"Line 10 b"}));
}

TEST_F(ComboBoxTest, PaletteEntriesAndColoursMatch)
{
    for (const short index : {9, 27, 45, 82, 190, 202, 197, 13, 59, 102, 8, 145, 7, 188, 15, 0})
        EXPECT_EQ(GetColorVal(GetColor(index)), index);
}

}  // namespace
}  // namespace GUI

/*
 * Keeps rows of cells under unique ids, shows as many as fit below a heading line, and handles
 * selection, search, sorting and a choice of column views. The selection is an index into m_vItems
 * plus a flag for an extra row on top that stands for no selection. m_oPlaces finds the index of
 * an id and has to be renewed whenever rows shift. Changes only mark the order as stale; sort()
 * restores it before rows are drawn, tapped or reached by key. Drawing and taps both get their
 * rows from window(), so they agree on what is visible.
 */
#include "GUI_List.h"

#include "Control/Selection.h"
#include "GUI_Dialog.h"
#include "GUI_Input.h"
#include "GUI_Reading.h"
#include "Stage/Loop.h"
#include "Tokens/Gui.h"
#include "UTL_Files.h"
#include "UTL_Names.h"

namespace GUI {

namespace {

constexpr short HEADING_HEIGHT = 14;
constexpr short ROW_HEIGHT = 17;
/** Pixels right of the texts, where the arrows stand that turn the page. */
constexpr short MARGIN = 6;

/** The next view that the user can step to; -1 when there is none in this direction. */
int NextOffered(const auto& views, int from, int direction)
{
    int index = from + direction;
    while (index >= 0 && index < std::ssize(views) && !views[static_cast<size_t>(index)].offered)
        index += direction;
    // Running off the front has already left -1 in index; only running off the end needs turning
    // into it.
    return index < std::ssize(views) ? index : -1;
}

}  // namespace

bool RowC::SetItemStr(int column, const StringC& text)
{
    m_mCells[column].text = text;
    return true;
}

StringC RowC::GetItemStr(int column) const
{
    const auto cell = m_mCells.find(column);
    return cell == m_mCells.end() ? StringC() : cell->second.text;
}

bool RowC::SetItemAddOn(int column, int addOn)
{
    m_mCells[column].mark = addOn;
    return true;
}

ScreenT::ListT::CellT RowC::cell(int column) const
{
    const auto cell = m_mCells.find(column);
    return cell == m_mCells.end() ? ScreenT::ListT::CellT() : cell->second;
}

// A width of 0 is allowed and stands for an automatic column, which shares the room that the fixed
// ones leave.
bool ListConfigColsC::AddCol(int width, int align, int column)
{
    if (width < 0 || (align != AL_LEFT && align != AL_RIGHT))
        return false;
    m_vCols.push_back({width, align, column});
    return true;
}

bool ListMultiColCtrlC::AddColTok(unsigned short token, unsigned long application, int column)
{
    m_mHeadings[column] = {token, application};
    return true;
}

bool ListMultiColCtrlC::AddColStr(const StringC& text, int column)
{
    m_mHeadings[column] = text;
    return true;
}

bool ListMultiColCtrlC::AddColConfig(const ListConfigColsC& config, bool offered)
{
    m_vViews.push_back({config, offered});
    // The first offered view becomes the current one. A view that isn't offered can't be reached
    // by stepping, but SetConfig still accepts it.
    if (m_iConfig < 0 && offered)
        m_iConfig = static_cast<int>(m_vViews.size()) - 1;
    return true;
}

bool ListMultiColCtrlC::EnableColConfig(int index)
{
    if (index < 0 || index >= static_cast<int>(m_vViews.size()))
        return false;
    m_vViews[static_cast<size_t>(index)].offered = true;
    return true;
}

bool ListMultiColCtrlC::SetConfig(int index)
{
    if (index < 0 || index >= static_cast<int>(m_vViews.size()))
        return false;
    m_iConfig = index;
    return true;
}

// Names the column that sorting and searching go by: the leftmost one of the current view, so
// another view can mean another key.
int ListMultiColCtrlC::firstColumn() const
{
    if (m_iConfig >= 0 && !m_vViews[static_cast<size_t>(m_iConfig)].config.cols().empty())
        return m_vViews[static_cast<size_t>(m_iConfig)].config.cols().front().column;
    return m_mHeadings.empty() ? 0 : m_mHeadings.begin()->first;
}

bool ListMultiColCtrlC::shows(int column) const
{
    return m_iConfig < 0 || std::ranges::count(m_vViews[static_cast<size_t>(m_iConfig)].config.cols(), column,
                                               &ListConfigColsC::ColT::column) > 0;
}

bool ListMultiColCtrlC::AddRow(unsigned short id) { return AddItem({}, id); }

// Hands out one and the same row each time, emptied. The caller fills it and passes it to AddItem
// or InsertItem, which store a copy, before asking for the next.
RowC* ListMultiColCtrlC::CreateRow()
{
    m_oNewRow = {};
    return &m_oNewRow;
}

bool ListMultiColCtrlC::AddItem(const RowC& row, unsigned short id)
{
    return insertAt(m_vItems.size(), row, id);
}

bool ListMultiColCtrlC::InsertItem(const RowC& row, unsigned short before, unsigned short id)
{
    const int at = m_oPlaces.Find(before);
    return at >= 0 && insertAt(static_cast<size_t>(at), row, id);
}

// Refuses an id that is already in use, and the one reserved for no selection, because rows are
// found by their id alone.
bool ListMultiColCtrlC::insertAt(size_t at, const RowC& row, unsigned short id)
{
    if (id == NOTHING_SELECTED || m_oPlaces.Find(id) >= 0)
        return false;
    m_vItems.insert(m_vItems.begin() + static_cast<long>(at), {id, row});
    m_oPlaces.Renew(m_vItems, at);
    // Keeps the same row selected when one is put before it: with index 1 selected, an insertion
    // at 0 makes it 2. In an empty list the index goes from -1 to 0, so a list with rows has a
    // valid index.
    if (m_iSelected < 0 || static_cast<int>(at) <= m_iSelected)
        m_iSelected = std::min(m_iSelected + 1, static_cast<int>(m_vItems.size()) - 1);
    m_bSorted = false;
    return true;
}

bool ListMultiColCtrlC::RemoveItem(unsigned short id)
{
    // Sorting first makes sure that the row which inherits the selection is the neighbour in
    // sorted order.
    sort();
    const int index = m_oPlaces.Find(id);
    if (index < 0)
        return false;
    m_vItems.erase(m_vItems.begin() + index);
    m_oPlaces.Forget(id);
    m_oPlaces.Renew(m_vItems, static_cast<size_t>(index));
    // When the selected row itself goes, the next one moves up under the same index. Only at the
    // end does the index step back: with 5 rows and index 4 removed it becomes 3, and after the
    // only row it becomes -1.
    if (m_iSelected > index || m_iSelected == static_cast<int>(m_vItems.size()))
        --m_iSelected;
    return true;
}

void ListMultiColCtrlC::DestroyAll()
{
    m_vItems.clear();
    m_oPlaces = {};
    m_iSelected = -1;
    m_iPlace = 0;
    clearSearch();
}

unsigned short ListMultiColCtrlC::GetItemCount() { return static_cast<unsigned short>(m_vItems.size()); }

bool ListMultiColCtrlC::SetCellStr(int column, unsigned short id, const StringC& text)
{
    const int index = m_oPlaces.Find(id);
    if (index < 0)
        return false;
    m_vItems[static_cast<size_t>(index)].row.SetItemStr(column, text);
    // Only marked here, so that filling many cells costs one sort later and not one for each cell.
    m_bSorted = false;
    return true;
}

bool ListMultiColCtrlC::SetCellTok(int column, unsigned short id, unsigned short token,
                                   unsigned long application)
{
    return SetCellStr(column, id, StringC(application, token));
}

StringC ListMultiColCtrlC::GetCellStr(int column, unsigned short id) const
{
    const int index = m_oPlaces.Find(id);
    return index < 0 ? StringC() : m_vItems[static_cast<size_t>(index)].row.GetItemStr(column);
}

unsigned short ListMultiColCtrlC::GetSelectedId() const
{
    return m_iSelected < 0 || m_bNoneSelected ? NOTHING_SELECTED
                                              : m_vItems[static_cast<size_t>(m_iSelected)].id;
}

bool ListMultiColCtrlC::SetSelectedId(unsigned short id)
{
    const bool none = id == NOTHING_SELECTED && m_bNoneOption;
    const int index = m_oPlaces.Find(id);
    if (!none && index < 0)
        return false;
    // Even when nothing is selected the index points at the first row, or is -1 in an empty list,
    // because sort() uses it without asking.
    m_iSelected = none ? std::min<int>(0, static_cast<int>(m_vItems.size()) - 1) : index;
    m_bNoneSelected = none;
    clearSearch();
    return true;
}

StringC ListMultiColCtrlC::GetSearchStr() const
{
    constexpr long LONGEST_NAME = 16;
    // The second Trim is for a cut at 16 characters that falls just behind a blank.
    return UTL::Trim(UTL::Trim(m_sSearch).Left(LONGEST_NAME));
}

bool ListMultiColCtrlC::SetSortMode(int mode)
{
    if (mode != SM_AsAdded && mode != SM_Rising && mode != SM_Falling)
        return false;
    m_eSortMode = mode;
    m_bSorted = false;
    return true;
}

void ListMultiColCtrlC::sort()
{
    // The flag is set even if there is nothing to do, so the question isn't asked again before the
    // next change.
    if (std::exchange(m_bSorted, true) || m_eSortMode == SM_AsAdded || m_vItems.empty())
        return;
    // The index loses its meaning when rows change places, so the selection is carried over by id.
    const unsigned short selected = m_vItems[static_cast<size_t>(m_iSelected)].id;
    const auto text = [column = firstColumn()](const ItemT& item) { return item.row.GetItemStr(column); };
    // Swapping the arguments, rather than reversing a rising list, lets rows with equal names keep
    // their order in both modes.
    const auto isAfter = [](const StringC& a, const StringC& b) { return UTL::IsNameBefore(b, a); };
    if (m_eSortMode == SM_Rising)
        std::ranges::stable_sort(m_vItems, UTL::IsNameBefore, text);
    else
        std::ranges::stable_sort(m_vItems, isAfter, text);
    m_oPlaces.Renew(m_vItems);
    m_iSelected = m_oPlaces.Find(selected);
}

// Brings order and selection into a consistent state and has to come before selectedRow() or
// step(). In an empty list that offers the extra row, that row becomes the selected one.
bool ListMultiColCtrlC::hasRows()
{
    sort();
    m_bNoneSelected = m_bNoneOption && (m_bNoneSelected || m_vItems.empty());
    return m_bNoneOption || !m_vItems.empty();
}

RowC ListMultiColCtrlC::selectedRow()
{
    return m_bNoneSelected ? NoneRow(firstColumn()) : m_vItems[static_cast<size_t>(m_iSelected)].row;
}

// Moves the selection by up to that many rows and returns how far it got, with its sign: walk(3)
// with one row below gives 1. It stops at the ends.
int ListMultiColCtrlC::walk(int rows)
{
    int made = 0;
    while (made < std::abs(rows) && step(rows > 0))
        ++made;
    return rows > 0 ? made : -made;
}

// Tries the step and takes it back. A failed step leaves the selection alone, so in either case it
// ends where it was.
bool ListMultiColCtrlC::canStep(bool forward) { return step(forward) && step(!forward); }

ListMultiColCtrlC::WindowT ListMultiColCtrlC::window()
{
    WindowT window;
    if (!hasRows())
        return window;
    // Walks from the selected row to the last visible one, then up to the first, and back to the selected
    // row. `place` counts from the selected row.
    const int count = visibleRows();
    const int last = walk(count - 1 - std::min(m_iPlace, count - 1));
    int place = last;
    for (window.moreBelow = canStep(true);;) {
        window.rows.push_back(selectedRow());
        if (static_cast<int>(window.rows.size()) == count || !step(false))
            break;
        --place;
    }
    // Example with 5 visible rows, place 3 and index 1 selected in a long list: the walk ends at
    // index 2 and finds only 3 rows. The place becomes 1, and the second pass reaches index 4 and
    // fills the window.
    if (window.moreBelow && static_cast<int>(window.rows.size()) < count) {
        // There are fewer rows above the selected one than there were when it got its place on the screen: it
        // moves up.
        m_iPlace = -place;
        walk(-place);
        return this->window();
    }
    window.moreAbove = canStep(false);
    // The rows were gathered from the bottom upwards.
    std::ranges::reverse(window.rows);
    window.selected = -place;
    walk(-place);
    return window;
}

// The extra row lies above index 0 and is marked by the flag alone. Stepping up onto it leaves the
// index at 0, and stepping down from it leads to the first real row. A step that fails changes
// nothing.
bool ListMultiColCtrlC::step(bool forward)
{
    if (m_bNoneSelected) {
        if (!forward || m_vItems.empty())
            return false;
        m_bNoneSelected = false;
        m_iSelected = 0;
        return true;
    }
    if (!forward && m_iSelected == 0 && m_bNoneOption)
        return m_bNoneSelected = true;
    const int next = m_iSelected + (forward ? 1 : -1);
    if (next < 0 || next >= static_cast<int>(m_vItems.size()))
        return false;
    m_iSelected = next;
    return true;
}

void ListMultiColCtrlC::jump(bool toLast)
{
    m_bNoneSelected = !toLast && m_bNoneOption;
    m_iSelected = toLast || m_vItems.empty() ? static_cast<int>(m_vItems.size()) - 1 : 0;
}

// Without a match the selection stays where it was.
bool ListMultiColCtrlC::searchNearest(const StringC& text)
{
    const int column = firstColumn();
    const int found = FindTyped(text, static_cast<int>(m_vItems.size()), [this, column](int index) {
        return m_vItems[static_cast<size_t>(index)].row.GetItemStr(column);
    });
    if (found < 0)
        return false;
    m_iSelected = found;
    m_bNoneSelected = false;
    return true;
}

int ListMultiColCtrlC::visibleRows() const
{
    // At least one row is assumed, so a very low list still works. A height of 100 leaves 86 below
    // the heading and gives 5 rows.
    return std::max((GetSize().height - HEADING_HEIGHT) / ROW_HEIGHT, 1);
}

// Needs a current view, as m_iConfig is used as an index unchecked. In a frame 200 wide, columns
// of 60, 0 and 0 become 60, 70 and 70, while two columns of 160 shrink to 100 each.
std::vector<RectT> ListMultiColCtrlC::columnRects() const
{
    const std::vector<ListConfigColsC::ColT>& cols = m_vViews[static_cast<size_t>(m_iConfig)].config.cols();
    const RectT& frame = GetSize();
    int fixed = 0, automatic = 0;
    for (const ListConfigColsC::ColT& col : cols) {
        fixed += col.width;
        automatic += col.width == 0;
    }
    const int rest = automatic ? std::max(frame.width - fixed, 0) / automatic : 0;
    // Columns that want more than there is become narrower together.
    const double scale = std::min(1.0, double(frame.width) / std::max(fixed + rest * automatic, 1));
    std::vector<RectT> rects;
    // Kept as a fraction, so that the rounding of single columns doesn't add up towards the right.
    double x = frame.x;
    for (const ListConfigColsC::ColT& col : cols) {
        const double width = (col.width ? col.width : rest) * scale;
        rects.push_back({static_cast<short>(x), frame.y, static_cast<short>(width), HEADING_HEIGHT});
        x += width;
    }
    return rects;
}

void ListMultiColCtrlC::writeTo(ScreenT& screen)
{
    ScreenT::ListT list;
    list.rect = GetSize();
    list.search = m_sSearch;
    list.view = m_iConfig;
    list.focus = HasFocus();
    if (m_iConfig >= 0) {
        const std::vector<ListConfigColsC::ColT>& cols =
            m_vViews[static_cast<size_t>(m_iConfig)].config.cols();
        const std::vector<RectT> rects = columnRects();
        for (size_t i = 0; i < cols.size(); ++i) {
            const auto heading = m_mHeadings.find(cols[i].column);
            list.headings.push_back({heading == m_mHeadings.end() ? StringC() : heading->second.shown(),
                                     rects[i], cols[i].align == ListConfigColsC::AL_RIGHT});
        }
        if (!cols.empty()) {
            // Arrows in the outer headings tell that there are further views on that side. In a
            // view with one column both names mean the same heading, which then gets both arrows.
            StringC &first = list.headings.front().text, &last = list.headings.back().text;
            if (NextOffered(m_vViews, m_iConfig, -1) >= 0)
                first = first.IsEmpty() ? L"\u2039" : L"\u2039 " + first;
            if (NextOffered(m_vViews, m_iConfig, 1) >= 0)
                last += last.IsEmpty() ? L"\u203a" : L" \u203a";
        }
        const WindowT shown = window();
        // Remembered for the next drawing, so that the selected row stays on its line while rows
        // around it change.
        m_iPlace = std::max(shown.selected, 0);
        list.selected = shown.selected;
        list.moreAbove = shown.moreAbove;
        list.moreBelow = shown.moreBelow;
        short y = static_cast<short>(list.rect.y + HEADING_HEIGHT);
        for (const RowC& row : shown.rows) {
            ScreenT::ListT::RowT line;
            for (const ListConfigColsC::ColT& col : cols)
                line.cells.push_back(row.cell(col.column));
            line.rect = {list.rect.x, y, list.rect.width, ROW_HEIGHT};
            list.rows.push_back(line);
            y = static_cast<short>(y + ROW_HEIGHT);
        }
        // A message for the whole page takes precedence over the note that the list is empty.
        if (list.rows.empty() && screen.pageMessage.IsEmpty()) {
            constexpr int CENTRED = 1;
            const RectT firstRow{list.rect.x, y, list.rect.width, ROW_HEIGHT};
            screen.texts.push_back({0, StringC(0, EMPTY_LIST_TOK), firstRow, CENTRED, false});
        }
    }
    screen.list = list;
}

void ListMultiColCtrlC::move(int rows)
{
    const int moved = walk(rows);
    // Only a single step goes round the end; a whole page stops there. Going up from the top
    // selects the last row and puts it on the bottom line.
    if (moved == 0 && std::abs(rows) == 1) {
        // Past the end the list begins anew.
        jump(rows < 0);
        m_iPlace = rows < 0 ? visibleRows() - 1 : 0;
    } else {
        // Inside the window the marker moves; at its edge the place stays and the rows scroll
        // instead. With 5 visible rows, a step down from place 4 leaves 4.
        m_iPlace = std::clamp(m_iPlace + moved, 0, visibleRows() - 1);
    }
    clearSearch();
    GetSubject()->Notify(NTF_ROW_MOVED);
}

bool ListMultiColCtrlC::stepConfig(int direction)
{
    const int index = NextOffered(m_vViews, m_iConfig, direction);
    return index >= 0 && SetConfig(index);
}

bool ListMultiColCtrlC::type(wchar_t key)
{
    if (!m_bSearch)
        return false;
    // After a pause, or after a function key that has used the row found, the next letter begins a new
    // search.
    const bool isAnew =
        UTL::ClockC::Ticks() - m_llTyped >= BETWEEN_KEYS || LoopC::instance().isBehindFunctionKey();
    // Backspace corrects the search text even after a pause, where a letter would start a new one.
    const bool goesOn = !isAnew || key == KEYCODE_BACKSPACE;
    StringC text = goesOn ? m_sSearch : StringC();
    m_llTyped = UTL::ClockC::Ticks();
    if (key == KEYCODE_BACKSPACE)
        text = text.Left(text.GetLength() - 1);
    else
        text += key;
    if (!text.IsEmpty() && searchNearest(text))
        GetSubject()->Notify(NTF_ROW_MOVED);
    // The text is kept even if no row matches it. Storing it after the notification means that an
    // observer who changes the selection, and so clears the search, doesn't wipe out what was
    // typed.
    m_sSearch = text;
    return true;
}

bool ListMultiColCtrlC::handleKey(wchar_t key)
{
    // Called for empty lists and for all keys, because it also sorts: the keys must act on the
    // order that the user sees.
    const bool isEmpty = !hasRows();
    switch (key) {
    case KEYCODE_UP:
    case KEYCODE_DOWN:
        if (!isEmpty)
            move(key == KEYCODE_UP ? -1 : 1);
        return !isEmpty;
    case KEYCODE_PAGE_UP:
    case KEYCODE_PAGE_DOWN:
        if (!isEmpty)
            move(key == KEYCODE_PAGE_UP ? -visibleRows() : visibleRows());
        return !isEmpty;
    case KEYCODE_LEFT:
        return stepConfig(-1);
    case KEYCODE_RIGHT:
        return stepConfig(1);
    case KEYCODE_ENTER:
        if (!isEmpty)
            GetSubject()->Notify(NTF_ROW_ACCEPTED);
        return !isEmpty;
    case KEYCODE_BACKSPACE:
        // With no search text Backspace is left to the caller as unused.
        return !m_sSearch.IsEmpty() && type(key);
    default:
        return IsCharacterKey(key) && type(key);
    }
}

void ListMultiColCtrlC::turnPage(int direction)
{
    walk(direction * visibleRows());
    clearSearch();
    GetSubject()->Notify(NTF_ROW_MOVED);
}

void ListMultiColCtrlC::handleTap(PointT point)
{
    const WindowT shown = window();
    // A tap in the heading also gives 0 here, as the division rounds towards zero, so the heading
    // has to be told apart by isHeading and not by a negative row.
    const int row = (point.y - GetSize().y - HEADING_HEIGHT) / ROW_HEIGHT;
    const bool isHeading = point.y < GetSize().y + HEADING_HEIGHT;
    const bool isBelowRows = row >= static_cast<int>(shown.rows.size());
    const bool isAtBottom = point.y >= GetSize().y + GetSize().height - ROW_HEIGHT;
    // The place for a tap on the arrow is narrow where the end of a row or the mark of further columns stands
    // beside it.
    const bool isAlone = isHeading ? std::ranges::count(m_vViews, true, &ViewT::offered) < 2 : isBelowRows;
    const bool isArrowPlace = (shown.moreAbove || shown.moreBelow) && (isHeading || isAtBottom) &&
                              point.x >= GetSize().x + GetSize().width - (isAlone ? ROW_HEIGHT : MARGIN);
    if (isArrowPlace) {
        // At the end of the list a further tap on the arrow does nothing: it must not select the row beside
        // it.
        if (isHeading ? shown.moreAbove : shown.moreBelow)
            turnPage(isHeading ? -1 : 1);
    } else if (isHeading) {
        const bool isBack = point.x < GetSize().x + ROW_HEIGHT;
        // The left end of the heading steps back and the rest of it steps forward. Where there is
        // no further view, the loop goes back to the first one offered, so repeated taps go round.
        if (!(isBack && stepConfig(-1)) && !stepConfig(1))
            while (stepConfig(-1))
                ;
    } else if (row == shown.selected) {
        // The row is meant, and no longer what was typed before.
        clearSearch();
        LoopC::press(KEYCODE_ENTER);
    } else if (!isBelowRows) {
        // Goes through move() like the keys, so a tap two lines above the selected row is a move
        // by -2, with the same notification.
        move(row - shown.selected);
    }
}

}  // namespace GUI

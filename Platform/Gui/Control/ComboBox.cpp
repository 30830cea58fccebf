/*
 * Keeps the entries of a choice and lets keys, typed letters and taps pick one from a list laid
 * over the value. The selection is an index, so changes to the entries save the selected id and
 * look it up again in m_oPlaces, which has to be renewed whenever entries move. m_iMarked is -1
 * while the list is closed: openList and mark set it, and endEdit closes the list and passes an
 * accepted entry to choose. The last part adds a palette of 256 colours and a choice built on it.
 */
#include "GUI_ComboBox.h"

#include "Control/Selection.h"
#include "GUI_Dialog.h"
#include "GUI_Input.h"
#include "GUI_Reading.h"
#include "Stage/Loop.h"
#include "UTL_Clock.h"
#include "UTL_Names.h"

namespace GUI {

namespace {

constexpr short ENTRY_HEIGHT = 17;

/** How many entries of an open list have room above the value, and how many below it. */
int RoomAbove(const RectT& value) { return std::max((value.y - TABS_TOP) / ENTRY_HEIGHT, 0); }
// The row of the value itself is taken off; visibleEntries adds it once.
int RoomBelow(const RectT& value) { return std::max((KEYS_TOP - value.y) / ENTRY_HEIGHT - 1, 0); }

/** The open list; there is never more than one. */
struct {
    int rowsAbove = 0;
    /** From this time on, as ClockC::Ticks counts, the user has seen the list. */
    long long seen = 0;
} s_oOpen;

/** Whether an entry stands before another one in a sorted choice. */
auto orderOf(int mode)
{
    return [mode](const auto& a, const auto& b) {
        return mode == ComboBoxCtrlC::SM_ById ? a.id < b.id : UTL::IsNameBefore(a.shown(), b.shown());
    };
}

}  // namespace

// An id of -1 asks for a free one, and an id already in use replaces its entry. Answers the id, or
// -1 on failure.
short ComboBoxCtrlC::insert(int at, ItemT item)
{
    // The place is negative when the entry to insert before does not exist.
    if (at < 0 || item.id < -1)
        return -1;
    if (item.id == -1)
        item.id = static_cast<short>(m_oPlaces.GetFree());
    if (item.id < 0)
        return -1;
    // Remembered by id, because the index may point to another entry afterwards.
    const short selected = GetSelectedId();
    if (const int old = m_oPlaces.Find(item.id); old >= 0) {
        m_vItems[static_cast<size_t>(old)] = item;
        sort();
    } else {
        // In a sorted list the new entry goes behind its equals, the same order that the stable
        // sort gives.
        const auto place = m_eSortMode == SM_AsAdded
                               ? m_vItems.begin() + at
                               : std::ranges::upper_bound(m_vItems, item, orderOf(m_eSortMode));
        const auto added = m_vItems.insert(place, item);
        // Entries before the new one keep their index, so only the rest is renewed.
        m_oPlaces.Renew(m_vItems, static_cast<size_t>(added - m_vItems.begin()));
    }
    m_iSelected = m_oPlaces.Find(selected);
    return item.id;
}

short ComboBoxCtrlC::AddItemTok(unsigned short token, unsigned long application, short id)
{
    return insert(GetItemCount(), {{token, application}, id});
}

short ComboBoxCtrlC::AddItemStr(const StringC& text, short id) { return insert(GetItemCount(), {text, id}); }

short ComboBoxCtrlC::InsertItemTok(short before, unsigned short token, unsigned long application, short id)
{
    return insert(m_oPlaces.Find(before), {{token, application}, id});
}

short ComboBoxCtrlC::InsertItemStr(short before, const StringC& text, short id)
{
    return insert(m_oPlaces.Find(before), {text, id});
}

bool ComboBoxCtrlC::RemoveItem(short id)
{
    const int index = m_oPlaces.Find(id);
    if (index < 0)
        return false;
    // Closes an open list, whose mark could point to another entry after the removal.
    m_iMarked = -1;
    const short selected = GetSelectedId();
    m_vItems.erase(m_vItems.begin() + index);
    m_oPlaces.Forget(id);
    m_oPlaces.Renew(m_vItems, static_cast<size_t>(index));
    // When the selected entry itself goes, the first one takes over, or none when the list is
    // empty.
    m_iSelected = selected != id ? m_oPlaces.Find(selected) : m_vItems.empty() ? -1 : 0;
    return true;
}

void ComboBoxCtrlC::SetEmpty()
{
    m_vItems.clear();
    m_oPlaces = {};
    m_iSelected = -1;
    m_iMarked = -1;
}

short ComboBoxCtrlC::GetItemId(int index) const
{
    return index >= 0 && index < GetItemCount() ? m_vItems[static_cast<size_t>(index)].id : short(-1);
}

StringC ComboBoxCtrlC::GetItemStr(int index) const
{
    return index >= 0 && index < GetItemCount() ? m_vItems[static_cast<size_t>(index)].shown() : StringC();
}

bool ComboBoxCtrlC::SetSelectedIndex(int index)
{
    if (index < 0 || index >= GetItemCount())
        return false;
    m_iSelected = index;
    return true;
}

bool ComboBoxCtrlC::SetSelectedId(short id) { return SetSelectedIndex(m_oPlaces.Find(id)); }

bool ComboBoxCtrlC::SetSelectedStr(const StringC& text)
{
    // A text that is not found gives the number of entries as index, which SetSelectedIndex
    // refuses.
    return SetSelectedIndex(
        static_cast<int>(std::ranges::find(m_vItems, text, &ItemT::shown) - m_vItems.begin()));
}

bool ComboBoxCtrlC::SetSelectedTok(unsigned short token)
{
    // NO_TOKEN means that there is no token, so it must not select an entry.
    return token != WordsT::NO_TOKEN &&
           SetSelectedIndex(
               static_cast<int>(std::ranges::find(m_vItems, token, &ItemT::token) - m_vItems.begin()));
}

short ComboBoxCtrlC::GetSelectedId() const { return GetItemId(m_iSelected); }

StringC ComboBoxCtrlC::GetSelectedStr() const { return GetItemStr(m_iSelected); }

unsigned short ComboBoxCtrlC::GetSelectedTok() const
{
    return IsEmpty() ? WordsT::NO_TOKEN : m_vItems[static_cast<size_t>(m_iSelected)].token;
}

bool ComboBoxCtrlC::SetSortMode(int mode)
{
    if (mode != SM_AsAdded && mode != SM_ById && mode != SM_ByText)
        return false;
    m_eSortMode = mode;
    const short selected = GetSelectedId();
    sort();
    m_iSelected = m_oPlaces.Find(selected);
    return true;
}

void ComboBoxCtrlC::sort()
{
    if (m_eSortMode != SM_AsAdded)
        std::ranges::stable_sort(m_vItems, orderOf(m_eSortMode));
    m_oPlaces.Renew(m_vItems);
}

InputValidationC::ResultT ComboBoxCtrlC::Validate()
{
    return IsEmpty() && !GetEmptyAllowed() ? RES_NothingSelected : RES_Valid;
}

void ComboBoxCtrlC::writeValue(ScreenT::LineT& line)
{
    line.value = GetSelectedStr();
    line.list = true;
    // A closed list shows only its value.
    if (m_iMarked < 0)
        return;
    const int end = m_iFirst + visibleEntries();
    for (int index = m_iFirst; index < end; ++index)
        line.choices.push_back(GetItemStr(index));
    // Counted from the first entry in sight, not from the first of all.
    line.choice = m_iMarked - m_iFirst;
    line.choicesRect = listRect();
    line.moreAbove = m_iFirst > 0;
    line.moreBelow = end < GetItemCount();
}

int ComboBoxCtrlC::visibleEntries() const
{
    const int above = RoomAbove(valueRect()), below = RoomBelow(valueRect());
    return std::min<int>(GetItemCount(), above + 1 + below);
}

RectT ComboBoxCtrlC::listRect() const
{
    RectT rect = valueRect();
    const int entries = visibleEntries();
    // Entries without room below must go above: with 10 entries and room for 3 below the value, at
    // least 10 - 1 - 3 = 6 stand above it.
    const int most = RoomAbove(rect), least = std::min(std::max(entries - 1 - RoomBelow(rect), 0), most);
    rect.y = static_cast<short>(rect.y - std::clamp(s_oOpen.rowsAbove, least, most) * ENTRY_HEIGHT);
    rect.height = static_cast<short>(entries * ENTRY_HEIGHT);
    return rect;
}

void ComboBoxCtrlC::mark(int index)
{
    const int entries = visibleEntries();
    m_iMarked = index;
    // Scrolls only as far as the entry needs to come into sight: with 5 rows beginning at 0,
    // marking entry 7 moves the beginning to 3.
    m_iFirst = std::clamp(m_iFirst, index - entries + 1, index);
    // The list may have become shorter since it was scrolled.
    m_iFirst = std::clamp(m_iFirst, 0, GetItemCount() - entries);
}

void ComboBoxCtrlC::openList()
{
    // Without automatic opening, the list stays closed here and only the wish is reported.
    if (!m_bAutoOpen) {
        notify(NTF_LIST_WANTED);
    } else if (!m_vItems.empty()) {
        // The list opens with the chosen entry over the value, as far as the screen has room: so an
        // accidental second tap chooses the same entry.
        const int selected = std::max(m_iSelected, 0);
        // Puts as many entries before the selected one as cannot go below the value.
        m_iFirst = selected - std::max(visibleEntries() - 1 - RoomBelow(valueRect()), 0);
        mark(selected);
        // Read after mark, which may have moved the beginning: with all 10 entries in sight, room
        // for 3 below and entry 8 selected, it goes from 2 to 0, and 8 rows stand above.
        s_oOpen.rowsAbove = selected - m_iFirst;
        s_oOpen.seen = UTL::ClockC::Ticks() + TIME_TO_READ;
    }
}

void ComboBoxCtrlC::choose(int index)
{
    m_iMarked = -1;
    // Choosing the same entry again closes the list without a change or a notification.
    if (index == m_iSelected)
        return;
    m_iSelected = index;
    SetChangedByUser(true);
    notify(NTF_SELECTION_CHANGED);
}

void ComboBoxCtrlC::endEdit(bool accept)
{
    m_sSearch.clear();
    // The mark is cleared even when nothing is accepted, so the list closes in any case.
    const int marked = std::exchange(m_iMarked, -1);
    // Whoever switches off with the list open has not chosen yet.
    if (accept && marked >= 0 && !LoopC::instance().isEnding())
        choose(marked);
}

void ComboBoxCtrlC::search(wchar_t character)
{
    // A further letter narrows the search. When that finds nothing, the letter begins a new search.
    for (const std::wstring& start : {m_sSearch + character, std::wstring(1, character)}) {
        const int found = FindTyped(start, GetItemCount(), [this](int index) { return GetItemStr(index); });
        if (found < 0)
            continue;
        // Kept only after a match, so a letter that finds nothing leaves the search as it was.
        // After "b", an "e" looks for "be" and then for "e" alone.
        m_sSearch = start;
        mark(found);
        return;
    }
}

bool ComboBoxCtrlC::handleKey(wchar_t key)
{
    if (GetCtrlState() != CS_ReadWrite)
        return false;
    // While closed, only Enter and characters are taken; other keys go back to the caller.
    if (m_iMarked < 0) {
        if (key == KEYCODE_ENTER || IsCharacterKey(key))
            openList();
        else
            return false;
        // The list may have stayed closed, being empty or not opening by itself. A character that
        // opens it also begins the search.
        if (m_iMarked >= 0 && key != KEYCODE_ENTER)
            search(key);
        return true;
    }
    const int last = GetItemCount() - 1;
    switch (key) {
    case KEYCODE_ENTER:
    case KEYCODE_ESC:
        endEdit(key == KEYCODE_ENTER);
        return true;
    case KEYCODE_UP:
        // Single steps go round at the ends, while the page keys stop there.
        mark(m_iMarked > 0 ? m_iMarked - 1 : last);
        return true;
    case KEYCODE_DOWN:
        mark(m_iMarked < last ? m_iMarked + 1 : 0);
        return true;
    case KEYCODE_PAGE_UP:
        mark(std::max(m_iMarked - visibleEntries(), 0));
        return true;
    case KEYCODE_PAGE_DOWN:
        mark(std::min(m_iMarked + visibleEntries(), last));
        return true;
    default:
        // The open list keeps every key, also those that do nothing in it.
        if (IsCharacterKey(key))
            search(key);
        return true;
    }
}

void ComboBoxCtrlC::handleTap(PointT point)
{
    if (GetCtrlState() != CS_ReadWrite)
        return;
    if (m_iMarked < 0) {
        openList();
        return;
    }
    // A second tap on the value that comes before the user has seen the list is not meant for an entry.
    if (valueRect().Contains(point) && UTL::ClockC::Ticks() < s_oOpen.seen)
        return;
    const RectT list = listRect();
    if (list.Contains(point)) {
        const int row = (point.y - list.y) / ENTRY_HEIGHT, entries = visibleEntries();
        // The first and last rows lead to further entries only while some lie beyond them.
        const bool isUp = row == 0 && m_iFirst > 0;
        const bool isDown = row + 1 == entries && m_iFirst + entries < GetItemCount();
        const int way = isUp ? -entries : isDown ? entries : 0;
        // The arrows take a square at the right end of the first and last rows, and only when not
        // all entries are in sight.
        const bool isArrowPlace = point.x >= list.x + list.width - ENTRY_HEIGHT &&
                                  (row == 0 || row + 1 == entries) && entries < GetItemCount();
        // A tap on an arrow in the corner never chooses another entry, not even when the list ends there.
        if (isArrowPlace && (way || m_iFirst + row != m_iSelected)) {
            // Moves by one page and leaves mark and selection alone, so the list stays open.
            m_iFirst = std::clamp(m_iFirst + way, 0, GetItemCount() - entries);
            return;
        }
        mark(m_iFirst + row);
    }
    // Reached by a tap on an entry and also by one outside the list, which accepts the entry
    // marked so far.
    endEdit(true);
}

namespace {

/** Size of the palette: 16 basic colours, a cube of 6 by 6 by 6 colours, then 24 greys. */
constexpr short PALETTE = 256;
constexpr unsigned long BASIC[] = {0x000000, 0x000080, 0x008000, 0x008080, 0x800000, 0x800080,
                                   0x808000, 0xC0C0C0, 0x808080, 0x0000FF, 0x00FF00, 0x00FFFF,
                                   0xFF0000, 0xFF00FF, 0xFFFF00, 0xFFFFFF};
constexpr short CUBE_BEGIN = 16;
constexpr short GREY_BEGIN = 232;

constexpr unsigned long rgb(unsigned long red, unsigned long green, unsigned long blue)
{
    return red << 16 | green << 8 | blue;
}

constexpr unsigned long cubeLevel(int step)
{
    // The levels are 0, 95, 135, 175, 215 and 255; the first step is larger than the others.
    return step ? 55ul + 40ul * static_cast<unsigned long>(step) : 0;
}

unsigned long distance(unsigned long a, unsigned long b)
{
    unsigned long sum = 0;
    for (const int shift : {0, 8, 16}) {
        // Signed, because either colour may have the larger part; squaring then removes the sign.
        const long difference = static_cast<long>(a >> shift & 0xFF) - static_cast<long>(b >> shift & 0xFF);
        sum += static_cast<unsigned long>(difference * difference);
    }
    return sum;
}

}  // namespace

unsigned long GetColor(short index)
{
    // An index outside the palette gives 0.
    if (index < 0 || index >= PALETTE)
        return 0;
    if (index < CUBE_BEGIN)
        return BASIC[index];
    if (index >= GREY_BEGIN) {
        // The greys run from 8 to 238 in steps of 10.
        const auto grey = static_cast<unsigned long>(8 + 10 * (index - GREY_BEGIN));
        return rgb(grey, grey, grey);
    }
    // The place counts 36 for each step of red, 6 for green and 1 for blue: index 196 is place
    // 180, thus full red alone.
    const int place = index - CUBE_BEGIN;
    return rgb(cubeLevel(place / 36), cubeLevel(place / 6 % 6), cubeLevel(place % 6));
}

short GetColorVal(unsigned long colour)
{
    short nearest = 0;
    // Equal distances keep the lower index: 0x000000 gives 0, although entry 16 has the same
    // colour.
    for (short index = 1; index < PALETTE; ++index)
        if (distance(GetColor(index), colour) < distance(GetColor(nearest), colour))
            nearest = index;
    return nearest;
}

namespace {

/** A choice of colours. The ids are entries of the palette, and each entry shows a sample of its colour. */
class ColourBoxC : public ComboBoxCtrlC {
public:
    void writeValue(ScreenT::LineT& line) override
    {
        // Has to run first, since it fills the choices that the colours are matched to one by one.
        ComboBoxCtrlC::writeValue(line);
        if (!IsEmpty())
            line.colour = static_cast<long>(GetColor(GetSelectedId()));
        for (int i = 0; i < static_cast<int>(line.choices.size()); ++i)
            line.choiceColours.push_back(GetColor(GetItemId(firstInSight() + i)));
    }
};

}  // namespace

ComboBoxCtrlC* ColourPaletteComboBox()
{
    auto* const box = new ColourBoxC;
    // The id is the palette index, from which writeValue gets the colour; the text is the same for
    // all entries.
    for (short index = 0; index < PALETTE; ++index)
        box->AddItemStr(L"==================", index);
    return box;
}

}  // namespace GUI

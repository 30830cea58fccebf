#include "GUI_ComboBox.h"

#include "GUI_Dialog.h"
#include "GUI_Input.h"

#include <cwchar>
#include <cwctype>

namespace GUI {

namespace {

constexpr short ENTRY_HEIGHT = 17;

bool beginsWith(const StringC& text, const std::wstring& start)
{
    return text.Left(static_cast<long>(start.size())).Compare(start, false) == 0;
}

/** Numbers count by their value: 2 stands before 10. */
bool isBefore(const StringC& a, const StringC& b)
{
    const wchar_t* left = a.c_str();
    const wchar_t* right = b.c_str();
    while (*left && *right) {
        if (std::iswdigit(*left) && std::iswdigit(*right)) {
            wchar_t* leftEnd = nullptr;
            wchar_t* rightEnd = nullptr;
            const auto leftNumber = std::wcstoull(left, &leftEnd, 10);
            const auto rightNumber = std::wcstoull(right, &rightEnd, 10);
            if (leftNumber != rightNumber)
                return leftNumber < rightNumber;
            left = leftEnd;
            right = rightEnd;
        } else if (*left != *right) {
            return *left < *right;
        } else {
            ++left, ++right;
        }
    }
    return !*left && *right;
}

}  // namespace

short ComboBoxCtrlC::insert(int at, ItemT item)
{
    if (at < 0 || item.id < -1)
        return -1;
    if (item.id == -1)
        item.id = static_cast<short>(m_oPlaces.GetFree());
    if (item.id < 0)
        return -1;
    const short selected = GetSelectedId();
    if (const int old = m_oPlaces.Find(item.id); old >= 0) {
        m_vItems[static_cast<size_t>(old)] = item;
    } else {
        m_vItems.insert(m_vItems.begin() + at, item);
        m_oPlaces.Renew(m_vItems, static_cast<size_t>(at));
    }
    sort();
    m_iSelected = m_oPlaces.Find(selected);
    return item.id;
}

short ComboBoxCtrlC::AddItemTok(unsigned short token, unsigned long application, short id)
{
    return insert(GetItemCount(), {id, token, application, {}});
}

short ComboBoxCtrlC::AddItemStr(const StringC& text, short id)
{
    return insert(GetItemCount(), {id, 65535, 0, text});
}

short ComboBoxCtrlC::InsertItemTok(short before, unsigned short token, unsigned long application, short id)
{
    return insert(m_oPlaces.Find(before), {id, token, application, {}});
}

short ComboBoxCtrlC::InsertItemStr(short before, const StringC& text, short id)
{
    return insert(m_oPlaces.Find(before), {id, 65535, 0, text});
}

bool ComboBoxCtrlC::RemoveItem(short id)
{
    const int index = m_oPlaces.Find(id);
    if (index < 0)
        return false;
    m_iMarked = -1;
    const short selected = GetSelectedId();
    m_vItems.erase(m_vItems.begin() + index);
    m_oPlaces.Forget(id);
    m_oPlaces.Renew(m_vItems, static_cast<size_t>(index));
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
    return SetSelectedIndex(
        static_cast<int>(std::ranges::find(m_vItems, text, &ItemT::shown) - m_vItems.begin()));
}

bool ComboBoxCtrlC::SetSelectedTok(unsigned short token)
{
    return token != 65535 && SetSelectedIndex(static_cast<int>(
                                 std::ranges::find(m_vItems, token, &ItemT::token) - m_vItems.begin()));
}

short ComboBoxCtrlC::GetSelectedId() const { return GetItemId(m_iSelected); }

StringC ComboBoxCtrlC::GetSelectedStr() const { return GetItemStr(m_iSelected); }

unsigned short ComboBoxCtrlC::GetSelectedTok() const
{
    return m_iSelected < 0 ? 65535 : m_vItems[static_cast<size_t>(m_iSelected)].token;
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
    if (m_eSortMode == SM_AsAdded)
        return;
    if (m_eSortMode == SM_ById)
        std::ranges::stable_sort(m_vItems, {}, &ItemT::id);
    else
        std::ranges::stable_sort(m_vItems, isBefore, &ItemT::shown);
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
    if (m_iMarked < 0)
        return;
    const int end = m_iFirst + visibleEntries();
    for (int index = m_iFirst; index < end; ++index)
        line.choices.push_back(GetItemStr(index));
    line.choice = m_iMarked - m_iFirst;
    line.choicesRect = listRect();
    line.moreAbove = m_iFirst > 0;
    line.moreBelow = end < GetItemCount();
}

int ComboBoxCtrlC::visibleEntries() const
{
    constexpr int MOST = (KEYS_TOP - TABS_TOP) / ENTRY_HEIGHT;
    return std::min<int>(GetItemCount(), MOST);
}

RectT ComboBoxCtrlC::listRect() const
{
    // Over the value, and up from there as far as the entries need.
    RectT rect = valueRect();
    rect.height = static_cast<short>(visibleEntries() * ENTRY_HEIGHT);
    rect.y = std::min(rect.y, static_cast<short>(KEYS_TOP - rect.height));
    return rect;
}

void ComboBoxCtrlC::mark(int index)
{
    m_iMarked = index;
    m_iFirst = std::clamp(m_iFirst, index - visibleEntries() + 1, index);
}

void ComboBoxCtrlC::openList()
{
    if (!m_bAutoOpen)
        notify(NTF_LIST_WANTED);
    else if (!m_vItems.empty())
        mark(std::max(m_iSelected, 0));
}

void ComboBoxCtrlC::choose(int index)
{
    m_iMarked = -1;
    if (index == m_iSelected)
        return;
    m_iSelected = index;
    SetChangedByUser(true);
    notify(NTF_SELECTION_CHANGED);
}

void ComboBoxCtrlC::endEdit(bool accept)
{
    m_sSearch.clear();
    const int marked = std::exchange(m_iMarked, -1);
    if (accept && marked >= 0)
        choose(marked);
}

void ComboBoxCtrlC::search(wchar_t character)
{
    // A further letter narrows the search; one that leads nowhere begins a new one.
    for (const std::wstring& start : {m_sSearch + character, std::wstring(1, character)}) {
        const auto found = std::ranges::find_if(
            m_vItems, [&start](const ItemT& item) { return beginsWith(item.shown(), start); });
        if (found == m_vItems.end())
            continue;
        m_sSearch = start;
        mark(static_cast<int>(found - m_vItems.begin()));
        return;
    }
}

bool ComboBoxCtrlC::handleKey(wchar_t key)
{
    if (GetCtrlState() != CS_ReadWrite)
        return false;
    if (m_iMarked < 0) {
        if (key == KEYCODE_ENTER || IsCharacterKey(key))
            openList();
        else
            return false;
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
    if (listRect().Contains(point))
        mark(m_iFirst + (point.y - listRect().y) / ENTRY_HEIGHT);
    endEdit(true);
}

namespace {

/** The 16 basic colours, a cube of 6 by 6 by 6, then 24 greys. */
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
    return step ? 55ul + 40ul * static_cast<unsigned long>(step) : 0;
}

unsigned long distance(unsigned long a, unsigned long b)
{
    unsigned long sum = 0;
    for (const int shift : {0, 8, 16}) {
        const long difference = static_cast<long>(a >> shift & 0xFF) - static_cast<long>(b >> shift & 0xFF);
        sum += static_cast<unsigned long>(difference * difference);
    }
    return sum;
}

}  // namespace

unsigned long GetColor(short index)
{
    if (index < 0 || index >= PALETTE)
        return 0;
    if (index < CUBE_BEGIN)
        return BASIC[index];
    if (index >= GREY_BEGIN) {
        const auto grey = static_cast<unsigned long>(8 + 10 * (index - GREY_BEGIN));
        return rgb(grey, grey, grey);
    }
    const int place = index - CUBE_BEGIN;
    return rgb(cubeLevel(place / 36), cubeLevel(place / 6 % 6), cubeLevel(place % 6));
}

short GetColorVal(unsigned long colour)
{
    short nearest = 0;
    for (short index = 1; index < PALETTE; ++index)
        if (distance(GetColor(index), colour) < distance(GetColor(nearest), colour))
            nearest = index;
    return nearest;
}

namespace {

/** Its ids are palette entries, its texts samples of them. */
class ColourBoxC : public ComboBoxCtrlC {
public:
    void writeValue(ScreenT::LineT& line) override
    {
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
    for (short index = 0; index < PALETTE; ++index)
        box->AddItemStr(L"==================", index);
    return box;
}

}  // namespace GUI

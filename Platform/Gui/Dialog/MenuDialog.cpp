#include "GUI_MenuDialog.h"

#include "CPI_Archive.h"
#include "GUI_Input.h"
#include "Tokens/common.h"

namespace GUI {

namespace {

constexpr int DIGITS = 9;

/** A menu with more entries has a second column of lines, or a third row of tiles. */
constexpr int MOST_WITH_ROOM = 6;

}  // namespace

MenuBaseC::MenuBaseC(FormT form) : m_eForm(form) { SetFunctionKey(KEY_F1, CONT_TOK); }

int MenuBaseC::columns() const
{
    if (HasTiles())
        return 3;
    return count() > MOST_WITH_ROOM ? 2 : 1;
}

int MenuBaseC::rows() const
{
    if (!HasTiles())
        return 6;
    return count() > MOST_WITH_ROOM ? 3 : 2;
}

int MenuBaseC::indexOf(short id) const
{
    const auto item = std::ranges::find(m_vItems, id, &ItemT::id);
    return item == m_vItems.end() ? -1 : static_cast<int>(item - m_vItems.begin());
}

short MenuBaseC::add(ItemT item)
{
    if (item.id == -1)
        while (indexOf(++item.id) >= 0)
            ;
    else if (item.id < 0 || indexOf(item.id) >= 0)
        return -1;
    m_vItems.push_back(std::move(item));
    return m_vItems.back().id;
}

bool MenuBaseC::disable(short id)
{
    const int index = indexOf(id);
    if (index >= 0)
        m_vItems[static_cast<size_t>(index)].enabled = false;
    return index >= 0;
}

short MenuBaseC::GetSelected() const
{
    return m_vItems.empty() ? short(-1) : m_vItems[static_cast<size_t>(m_iSelected)].id;
}

bool MenuBaseC::SetSelected(short id)
{
    const int index = indexOf(id);
    if (index >= 0)
        m_iSelected = index;
    return index >= 0;
}

void MenuBaseC::OnDialogActivated()
{
    const auto enabled = std::ranges::find(m_vItems, true, &ItemT::enabled);
    if (enabled != m_vItems.end() && !m_vItems[static_cast<size_t>(m_iSelected)].enabled)
        m_iSelected = static_cast<int>(enabled - m_vItems.begin());
    GeneralDialogC::OnDialogActivated();
}

RectT MenuBaseC::rectOf(int index) const
{
    const RectT room = GetSize();
    const int place = index % pageSize();
    const int width = room.width / columns(), height = room.height / rows();
    return {static_cast<short>(room.x + place % columns() * width),
            static_cast<short>(room.y + place / columns() * height), static_cast<short>(width),
            static_cast<short>(height)};
}

void MenuBaseC::writeTo(ScreenT& screen)
{
    GeneralDialogC::writeTo(screen);
    const int first = m_iSelected / pageSize() * pageSize();
    for (int index = first; index < std::min(first + pageSize(), count()); ++index) {
        const ItemT& item = m_vItems[static_cast<size_t>(index)];
        ScreenT::ItemT shown;
        shown.id = item.id;
        shown.text = item.shown();
        shown.digit = index < DIGITS ? index + 1 : 0;
        shown.bitmap = item.bitmap;
        shown.rect = rectOf(index);
        shown.enabled = item.enabled;
        shown.selected = index == m_iSelected;
        screen.items.push_back(shown);
    }
}

void MenuBaseC::moveTo(int index)
{
    if (index >= 0 && index < count())
        m_iSelected = index;
}

void MenuBaseC::press(int index)
{
    if (index < 0 || index >= count() || !m_vItems[static_cast<size_t>(index)].enabled)
        return;
    m_iSelected = index;
    choose(m_vItems[static_cast<size_t>(index)]);
}

void MenuBaseC::OnF1Pressed() { press(m_iSelected); }

bool MenuBaseC::handleKey(wchar_t key)
{
    switch (key) {
    case KEYCODE_ENTER:
        press(m_iSelected);
        return true;
    case KEYCODE_UP:
        moveTo(m_iSelected - columns());
        return true;
    case KEYCODE_DOWN:
        moveTo(m_iSelected + columns());
        return true;
    case KEYCODE_LEFT:
    case KEYCODE_RIGHT:
        if (columns() == 1)
            return false;
        moveTo(m_iSelected + (key == KEYCODE_LEFT ? -1 : 1));
        return true;
    case KEYCODE_PAGE_UP:
        moveTo(std::max(m_iSelected - pageSize(), 0));
        return true;
    case KEYCODE_PAGE_DOWN:
        moveTo(std::min(m_iSelected + pageSize(), count() - 1));
        return true;
    default:
        if (key < L'1' || key > L'9')
            return GeneralDialogC::handleKey(key);
        press(key - L'1');
        return true;
    }
}

void MenuBaseC::handleTap(PointT point)
{
    const int first = m_iSelected / pageSize() * pageSize();
    for (int index = first; index < std::min(first + pageSize(), count()); ++index)
        if (rectOf(index).Contains(point)) {
            press(index);
            return;
        }
}

short MenuDialogC::AddItemTok(unsigned short token, unsigned long application, short id)
{
    ItemT item;
    item.id = id;
    item.token = token;
    item.application = application;
    return add(std::move(item));
}

short MenuDialogC::AddItemStr(const StringC& text, short id)
{
    ItemT item;
    item.id = id;
    item.text = text;
    return add(std::move(item));
}

void MenuDialogC::choose(ItemT& item)
{
    m_oSubject.Notify(1, static_cast<unsigned long>(item.id));
    OnSelectionDone();
}

GraphMenuDialogC::ResultT GraphMenuDialogC::AddItem(int bitmap, unsigned short token,
                                                    unsigned long application,
                                                    std::unique_ptr<UTL::CommandI> command, short id)
{
    ItemT item;
    item.id = id;
    item.token = token;
    item.application = application;
    item.bitmap = bitmap;
    item.command = std::move(command);
    return add(std::move(item)) < 0 ? MR_Failed : MR_Ok;
}

void GraphMenuDialogC::KeepState(unsigned long key, unsigned long application)
{
    m_ulStateKey = key;
    m_ulStateOwner = application;
}

void GraphMenuDialogC::OnPreShow()
{
    CPI::TemporaryArchiveC archive(m_ulStateOwner, m_ulStateKey);
    short selected = -1;
    if (m_ulStateKey && archive.Load())
        archive >> selected;
    SetSelected(selected);
}

void GraphMenuDialogC::OnHide()
{
    if (!m_ulStateKey)
        return;
    CPI::TemporaryArchiveC archive(m_ulStateOwner, m_ulStateKey);
    archive.SetVersionNumber(1);
    archive << GetSelected();
    archive.Store();
}

void GraphMenuDialogC::choose(ItemT& item)
{
    if (!item.command)
        OnSelectionDone();
    else if (item.command->CanExecute())
        item.command->Execute();
}

}  // namespace GUI

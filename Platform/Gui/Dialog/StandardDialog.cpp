#include "GUI_StandardDialog.h"

#include "../Stage/Stage.h"
#include "GUI_ComboLine.h"
#include "GUI_Input.h"
#include "GUI_MessageDialog.h"
#include "Tokens/Gui.h"

namespace GUI {

namespace {

constexpr short MAP_WIDTH = 130;
/** Pixels between the title and the first line. */
constexpr short TOP_MARGIN = 3;

/** A thin line across the page. */
class SeparatorC : public WindowC {
public:
    void writeTo(ScreenT& screen) override
    {
        ScreenT::LineT line;
        line.kind = ScreenT::LineT::SEPARATOR;
        line.rect = GetSize();
        screen.lines.push_back(line);
    }
};

}  // namespace

StandardDialogC::~StandardDialogC() = default;

bool StandardDialogC::insert(LinesT& lines, size_t at, WidgetC* line)
{
    if (!line || IsCtrlAdded(line))
        return false;
    line->setParent(this);
    if (auto* const comboLine = dynamic_cast<ComboLineCtrlC*>(line))
        comboLine->setUsualColonPosition(m_nColonPosition);
    lines.emplace(lines.begin() + static_cast<long>(at), line);
    return true;
}

StandardDialogC::PlaceT StandardDialogC::placeOf(const WidgetC* line)
{
    for (LinesT* lines : {&m_vFixed, &m_vLines}) {
        const auto found = std::ranges::find(*lines, line, &std::unique_ptr<WidgetC>::get);
        if (found != lines->end())
            return {lines, static_cast<size_t>(found - lines->begin())};
    }
    return {};
}

bool StandardDialogC::AddCtrl(WidgetC* line) { return insert(m_vLines, m_vLines.size(), line); }

bool StandardDialogC::AddCtrlFix(WidgetC* line) { return insert(m_vFixed, m_vFixed.size(), line); }

bool StandardDialogC::InsertBeforeCtrl(WidgetC* before, WidgetC* line)
{
    const PlaceT place = placeOf(before);
    return place.lines && insert(*place.lines, place.index, line);
}

bool StandardDialogC::ReplaceCtrl(WidgetC* old, WidgetC* line)
{
    if (old == line)
        return IsCtrlAdded(line);
    const PlaceT place = placeOf(old);
    if (!place.lines || !insert(*place.lines, place.index, line))
        return false;
    const bool hadFocus = focused() == old;
    takeChild(*old).release();
    if (hadFocus)
        setFocusTo(line);
    return true;
}

bool StandardDialogC::RemoveCtrl(WidgetC* line) { return line && takeChild(*line).release(); }

void StandardDialogC::RemoveAllCtrls()
{
    for (LinesT* lines : {&m_vFixed, &m_vLines})
        while (!lines->empty())
            takeChild(*lines->back());
}

bool StandardDialogC::IsCtrlAdded(const WidgetC* line) const
{
    return const_cast<StandardDialogC*>(this)->placeOf(line).lines;
}

WindowC* StandardDialogC::InsertEmptyLine(short height)
{
    WindowC* const line = emptyLine(height);
    AddCtrl(line);
    return line;
}

WindowC* StandardDialogC::InsertEmptyLineFix(short height)
{
    WindowC* const line = emptyLine(height);
    AddCtrlFix(line);
    return line;
}

WindowC* StandardDialogC::InsertEmptyLineBeforeCtrl(WidgetC* before, short height)
{
    if (!IsCtrlAdded(before))
        return nullptr;
    WindowC* const line = emptyLine(height);
    InsertBeforeCtrl(before, line);
    return line;
}

WindowC* StandardDialogC::InsertHorizontalLineSeparator()
{
    constexpr short HEIGHT = 5;
    auto* const line = new SeparatorC;
    line->setRect({0, 0, 0, HEIGHT});
    AddCtrl(line);
    return line;
}

WindowC* StandardDialogC::emptyLine(short height)
{
    auto* const line = new WindowC;
    line->setRect({0, 0, 0, height ? height : GetDefaultCtrlHeight()});
    return line;
}

bool StandardDialogC::SetColonPosLong(short position)
{
    if (position < 0 || position >= SCREEN_WIDTH)
        return false;
    m_nColonPosition = position;
    return true;
}

bool StandardDialogC::ActivateComboBoxDynCtrls()
{
    bool activated = true;
    forEachChild([&activated](WidgetC& child) {
        const auto* const line = dynamic_cast<ComboLineCtrlC*>(&child);
        auto* const choice = line ? dynamic_cast<ActivateSelectionI*>(line->GetInputCtrl()) : nullptr;
        activated = activated && (!choice || (choice->ValidateActivate() && choice->Activate()));
    });
    return activated;
}

bool StandardDialogC::AddMap(DrawCtrlC* drawing)
{
    if (!drawing)
        return false;
    drawing->setParent(this);
    m_upMap.reset(drawing);
    return true;
}

DrawCtrlC* StandardDialogC::RemoveMap()
{
    if (m_upMap)
        m_upMap->setParent(nullptr);
    return m_upMap.release();
}

InputValidationC::ResultT StandardDialogC::ValidateInput(BaseCtrlC*& bad)
{
    InputValidationC::ResultT result = InputValidationC::RES_Valid;
    // The message names a line by its label. A line without one belongs to the line above, whose label is
    // taken.
    StringC label;
    forEachChild([&](WidgetC& child) {
        auto* const control = dynamic_cast<BaseCtrlC*>(&child);
        auto* const input = dynamic_cast<InputValidationC*>(&child);
        if (result != InputValidationC::RES_Valid || !control || !input || control->IsInvisible())
            return;
        if (auto* const line = dynamic_cast<ComboLineCtrlC*>(control);
            line && !line->GetTextCtrl()->GetTextStr().IsEmpty())
            label = line->GetTextCtrl()->GetTextStr();
        if (control->GetCtrlState() != BaseCtrlC::CS_ReadWrite)
            return;
        result = input->Validate();
        if (result != InputValidationC::RES_Valid) {
            bad = control;
            ShowMsgStr(input->IsEmpty() ? StringC().Format(StringC(0, EMPTY_ENTRY_TOK), label)
                                        : input->refusal(label));
        }
    });
    return result;
}

int StandardDialogC::stack(const LinesT& lines, RectT room, int top)
{
    for (const auto& line : lines) {
        if (!line->isVisible())
            continue;
        const short height = line->GetSize().height ? line->GetSize().height : GetDefaultCtrlHeight();
        const bool inView = top >= room.y && top + height <= room.y + room.height;
        // A line scrolled out of sight keeps its place, so that the focus can move to it, but has no width:
        // it is neither seen nor tapped.
        line->setRect({inView ? room.x : static_cast<short>(room.x + room.width / 2), static_cast<short>(top),
                       inView ? room.width : short(0), height});
        top += height;
    }
    return top;
}

void StandardDialogC::arrange(const RectT& room)
{
    DialogC::arrange(room);
    RectT lines = room;
    lines.y = static_cast<short>(lines.y + TOP_MARGIN);
    lines.height = static_cast<short>(lines.height - TOP_MARGIN);
    if (m_upMap && m_bShowMap) {
        lines.width = static_cast<short>(room.width - MAP_WIDTH);
        m_upMap->setRect({lines.width, room.y, MAP_WIDTH, room.height});
    }
    // A message below the lines, or a line that appears above, does not push the marked one out of sight.
    const bool wasSeen = focused() && focused()->GetSize().width > 0;
    const int top = stack(m_vFixed, lines, lines.y);
    m_oScrolling = {lines.x, static_cast<short>(top), lines.width,
                    static_cast<short>(lines.y + lines.height - top)};

    const int bottom = stack(m_vLines, m_oScrolling, top - m_iScroll) + m_iScroll;
    m_iScrollMax = std::max(bottom - (m_oScrolling.y + m_oScrolling.height), 0);
    int scroll = std::min(m_iScroll, m_iScrollMax);
    if ((focused() != std::exchange(m_poLastFocus, focused()) || wasSeen) &&
        placeOf(focused()).lines == &m_vLines) {
        const RectT rect = focused()->GetSize();
        const int above = m_oScrolling.y - rect.y;
        const int below = rect.y + rect.height - (m_oScrolling.y + m_oScrolling.height);
        scroll = std::clamp(m_iScroll + (above > 0 ? -above : std::max(below, 0)), 0, m_iScrollMax);
    }
    if (scroll != std::exchange(m_iScroll, scroll))
        stack(m_vLines, m_oScrolling, top - m_iScroll);
}

void StandardDialogC::writeTo(ScreenT& screen)
{
    for (const LinesT* lines : {&m_vFixed, &m_vLines}) {
        const size_t first = screen.lines.size();
        for (const auto& line : *lines)
            if (line->isVisible() && line->GetSize().width > 0)
                line->writeTo(screen);
        for (size_t i = first; i < screen.lines.size(); ++i)
            screen.lines[i].fixed = lines == &m_vFixed;
    }
    screen.moreAbove = m_iScroll > 0;
    screen.moreBelow = m_iScroll < m_iScrollMax;
    if (m_upMap && m_bShowMap)
        m_upMap->writeTo(screen);
}

bool StandardDialogC::scrollBy(int pixels)
{
    const int scroll = std::clamp(m_iScroll + pixels, 0, m_iScrollMax);
    const bool isMoved = scroll != std::exchange(m_iScroll, scroll);
    stack(m_vLines, m_oScrolling, m_oScrolling.y - m_iScroll);
    return isMoved;
}

bool StandardDialogC::moveFocus(int dx, int dy)
{
    const std::weak_ptr<void> alive = life();
    // Moves among the places without scrolling: lines scrolled up lie beneath the fixed ones, and the focus
    // would pass them over.
    stack(m_vLines, m_oScrolling, m_oScrolling.y);
    const bool isMoved = DialogC::moveFocus(dx, dy);
    if (alive.expired())
        return true;
    stack(m_vLines, m_oScrolling, m_oScrolling.y - m_iScroll);
    // Past the last line that takes the focus, the page scrolls to what is left to read.
    return isMoved || (dy && scrollBy(dy * GetDefaultCtrlHeight()));
}

bool StandardDialogC::handleKey(wchar_t key)
{
    // Typing scrolls the page back to the marked line, so that the user sees what is typed.
    if (key == KEYCODE_ENTER || key == KEYCODE_BACKSPACE || IsCharacterKey(key)) {
        m_poLastFocus = nullptr;
        GUI::arrange(StageC::instance().active());
    }
    const std::weak_ptr<void> alive = life();
    if (DialogC::handleKey(key) || alive.expired())
        return true;
    if (key != KEYCODE_PAGE_UP && key != KEYCODE_PAGE_DOWN)
        return false;
    const int direction = key == KEYCODE_PAGE_UP ? -1 : 1;
    // One line less than there is room for: the line at the edge may be cut off and is shown again.
    const int way = m_oScrolling.height - GetDefaultCtrlHeight();
    const int before = focused() ? focused()->GetSize().y : 0;
    const auto moved = [&] { return focused() ? std::abs(focused()->GetSize().y - before) : 0; };
    while (DialogC::moveFocus(0, direction) && moved() < way)
        ;
    if (moved() > way)
        DialogC::moveFocus(0, -direction);
    scrollBy(direction * way);
    return true;
}

/** A tap on an arrow in the right margin scrolls the page. The mark stays on its line, for which the next
 * typing is meant. */
void StandardDialogC::handleTap(PointT point)
{
    constexpr short ARROW = 12, BESIDE_VALUE = 6;
    const RectT room = GetSize();
    const bool isOnLine = std::ranges::any_of(
        focusable(), [point](const WidgetC* line) { return line->GetSize().Contains(point); });
    const short width = isOnLine ? BESIDE_VALUE : ARROW;
    const auto x = static_cast<short>(room.x + room.width - width);
    const auto bottom = static_cast<short>(room.y + room.height - ARROW);
    const bool isUp = RectT{x, room.y, width, ARROW}.Contains(point);
    const bool isDown = RectT{x, bottom, width, ARROW}.Contains(point);
    const WidgetC* const edited = editing();
    // At the end of the page a further tap on the arrow does nothing: it must not open the line beside it.
    if (m_iScrollMax > 0 && (isUp || isDown) && !(edited && edited->covers(point)))
        scrollBy((isUp ? -1 : 1) * (m_oScrolling.height - GetDefaultCtrlHeight()));
    else
        DialogC::handleTap(point);
}

void StandardDialogC::forEachChild(const std::function<void(WidgetC&)>& visit)
{
    std::vector<std::pair<WidgetC*, std::weak_ptr<void>>> widgets;
    for (const LinesT* lines : {&m_vFixed, &m_vLines})
        for (const auto& line : *lines)
            widgets.emplace_back(line.get(), line->life());
    if (m_upMap)
        widgets.emplace_back(m_upMap.get(), m_upMap->life());
    for (const auto& [widget, life] : widgets)
        if (!life.expired())
            visit(*widget);
}

std::unique_ptr<WidgetC> StandardDialogC::takeChild(WidgetC& child)
{
    if (&child == m_upMap.get())
        return std::unique_ptr<WidgetC>(RemoveMap());
    const PlaceT place = placeOf(&child);
    if (!place.lines)
        return nullptr;
    if (focused() == &child)
        setFocusTo(nullptr);
    std::unique_ptr<WidgetC> line = std::move((*place.lines)[place.index]);
    place.lines->erase(place.lines->begin() + static_cast<long>(place.index));
    line->setParent(nullptr);
    return line;
}

long StandardDialogModalC::Execute(WindowC*, bool) { return RunModal(*this); }

}  // namespace GUI

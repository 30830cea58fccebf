#include "Loop.h"

#include <algorithm>

#include "GUI_MessageDialog.h"
#include "Keys.h"
#include "Stage.h"
#include "UTL_Clock.h"

namespace GUI {

namespace {

/** How long the loop sleeps when a source must be asked, and when everything wakes it. */
constexpr long long SOURCE_WAIT = 5;
constexpr long long LONGEST_WAIT = 1000;

/** Where an element of that id lies on the screen; outside when there is none. */
PointT placeOf(long id)
{
    const ScreenT screen = DesktopC::Instance()->GetScreen();
    const auto middle = [](const RectT& rect) {
        return PointT{static_cast<short>(rect.x + rect.width / 2),
                      static_cast<short>(rect.y + rect.height / 2)};
    };
    for (const auto& line : screen.lines)
        if (line.id == id)
            return middle(line.rect);
    for (const auto& item : screen.items)
        if (item.id == id)
            return middle(item.rect);
    for (const auto& drawing : screen.drawings)
        if (drawing.id == id)
            return middle(drawing.rect);
    return {-1, -1};
}

bool endsEdit(const InputEventC& event)
{
    return event.kind == InputEventC::FUNCTION_KEY || event.kind == InputEventC::TAP;
}

}  // namespace

LoopC& LoopC::instance()
{
    static LoopC& s_loop = *new LoopC;
    return s_loop;
}

void LoopC::put(const InputEventC& event)
{
    {
        std::lock_guard lock(m_oMutex);
        m_vQueue.push_back(event);
    }
    UTL::CallQueueC::Wake();
}

bool LoopC::fetch(InputEventC& event)
{
    std::lock_guard lock(m_oMutex);
    if (m_vQueue.empty())
        return false;
    event = m_vQueue.front();
    m_vQueue.pop_front();
    return true;
}

bool LoopC::isPending(InputEventC::KindT kind, long value)
{
    if (m_fSource)
        m_fSource();
    std::lock_guard lock(m_oMutex);
    return std::any_of(m_vQueue.begin(), m_vQueue.end(),
                       [&](const InputEventC& event) { return event.kind == kind && event.value == value; });
}

void LoopC::drop(InputEventC::KindT kind, long value)
{
    std::lock_guard lock(m_oMutex);
    std::erase_if(m_vQueue,
                  [&](const InputEventC& event) { return event.kind == kind && event.value == value; });
}

void LoopC::run()
{
    while (!m_bEnding)
        step();
    m_bEnding = false;
}

void LoopC::end()
{
    m_bEnding = true;
    UTL::CallQueueC::Wake();
}

void LoopC::step(DialogC* modal)
{
    UTL::CallQueueC::Run();
    OBS::Handle([] {});
    DesktopC::Instance()->Publish();
    if (modal && !modal->isOpen())
        return;
    if (modal && m_bEnding) {
        ForceModalDialogClose();
        return;
    }
    InputEventC event{InputEventC::KEY};
    if (fetch(event)) {
        handle(event);
        return;
    }
    if (m_fSource && m_fSource())
        return;
    if (modal && answerModal) {
        if (!answerModal())
            ForceModalDialogClose();
        return;
    }
    if (!m_bEnding)
        UTL::CallQueueC::Wait(m_fSource ? SOURCE_WAIT : LONGEST_WAIT);
}

void LoopC::handle(const InputEventC& given)
{
    InputEventC event = given;
    if (event.kind == InputEventC::TAP_ID)
        event = {InputEventC::TAP, 0, placeOf(event.value)};
    const DialogC* const page = StageC::instance().active().page;
    WidgetC* const edit = page && endsEdit(event) ? const_cast<DialogC*>(page)->editing() : nullptr;
    if (edit && !(event.kind == InputEventC::TAP && edit->GetSize().Contains(event.point))) {
        OBS::Handle([edit] { edit->endEdit(true); });
        if (StageC::instance().active().page != page)
            return;
    }
    OBS::Handle([this, &event] { deliver(event); });
    DesktopC::Instance()->Publish();
}

void LoopC::deliver(const InputEventC& event)
{
    DesktopC& desktop = *DesktopC::Instance();
    switch (event.kind) {
    case InputEventC::KEY:
        deliverKey(static_cast<wchar_t>(event.value));
        break;
    case InputEventC::FUNCTION_KEY:
        deliverFunctionKey(static_cast<FncKeys>(event.value));
        break;
    case InputEventC::FIX_KEY:
        desktop.pressFixKey(static_cast<FixKeys>(event.value));
        break;
    case InputEventC::CALCULATOR:
        desktop.pressCalculator();
        break;
    case InputEventC::HOTKEY:
        desktop.pressHotkey(static_cast<int>(event.value));
        break;
    case InputEventC::ICON:
        desktop.pressIcon(static_cast<Icons>(event.value));
        break;
    default:
        deliverTap(event.point);
    }
}

void LoopC::deliverKey(wchar_t key)
{
    const ViewC view = StageC::instance().active();
    if (!view.page)
        return;
    DialogC& page = *view.page;
    const std::weak_ptr<void> alive = page.life();
    page.ShowMsgStr(StringC());
    if (page.OnKeyPress(key, true) && !alive.expired() && !page.handleKey(key) && !alive.expired() &&
        view.frame && (key == KEYCODE_LEFT || key == KEYCODE_RIGHT))
        view.frame->turnPage(key == KEYCODE_LEFT ? -1 : 1);
    if (!alive.expired())
        page.OnKeyPress(key, false);
}

void LoopC::deliverFunctionKey(FncKeys key)
{
    const ViewC view = StageC::instance().active();
    if (!view.page)
        return;
    view.page->ShowMsgStr(StringC());
    if (auto* box = dynamic_cast<MessageDialogC*>(view.page)) {
        box->pressKey(key);
        return;
    }
    if (const FunctionKeyEventI::KeyC* defined = definitionOf(view, key)) {
        if (!defined->hidden && defined->definition.active && defined->definition.receiver)
            defined->definition.receiver->press(key);
        return;
    }
    if (key == KEY_F6 && turnsPages(view))
        view.frame->turnPage(1);
    else if (key == KEY_SHIFT_F6 && view.controller)
        view.controller->OnSHF6Pressed();
    else if (key == KEY_SHIFT_F6)
        view.page->OnSHF6Pressed();
}

void LoopC::deliverTap(PointT point)
{
    const ViewC view = StageC::instance().active();
    if (!view.page || point.x < 0)
        return;
    if (point.y >= KEYS_TOP) {
        constexpr int KEY_WIDTH = 49;
        deliverFunctionKey(static_cast<FncKeys>(std::min(point.x / KEY_WIDTH, 5)));
        return;
    }
    const int tab = view.frame ? view.frame->tabAt(point) : -1;
    if (tab >= 0) {
        view.frame->SelectPage(tab);
        return;
    }
    const std::weak_ptr<void> alive = view.page->life();
    view.page->OnMouseClick(true, true, point);
    if (!alive.expired())
        view.page->handleTap(point);
}

void InputC::Key(wchar_t code)
{
    LoopC::instance().put({InputEventC::KEY, code});
}

void InputC::F(int number, bool shift)
{
    LoopC::instance().put({InputEventC::FUNCTION_KEY, number - 1 + (shift ? KEY_SHIFT_F1 : KEY_F1)});
}

void InputC::FixKey(FixKeys key)
{
    LoopC::instance().put({InputEventC::FIX_KEY, key});
}

void InputC::Calculator()
{
    LoopC::instance().put({InputEventC::CALCULATOR});
}

void InputC::Type(const StringC& text)
{
    for (const wchar_t character : text.Str())
        Key(character);
}

void InputC::Tap(short x, short y)
{
    LoopC::instance().put({InputEventC::TAP, 0, {x, y}});
}

void InputC::Tap(long id)
{
    LoopC::instance().put({InputEventC::TAP_ID, id});
}

void InputC::Hotkey(int number)
{
    LoopC::instance().put({InputEventC::HOTKEY, number});
}

void InputC::Icon(Icons icon)
{
    LoopC::instance().put({InputEventC::ICON, icon});
}

void InputC::SetSource(std::function<bool()> source)
{
    LoopC::instance().setSource(std::move(source));
}

}  // namespace GUI

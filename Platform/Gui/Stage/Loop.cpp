#include "Loop.h"

#include <algorithm>

#include "GUI_Help.h"
#include "GUI_MessageDialog.h"
#include "GUI_Reading.h"
#include "Keys.h"
#include "Stage.h"
#include "Tokens/Gui.h"
#include "UTL_Clock.h"

namespace GUI {

namespace {

/** Milliseconds. Everything that happens wakes the loop; the limit only keeps a forgotten Wake from stopping
 * the loop for good. */
constexpr long long LONGEST_WAIT = 10'000;

/** Pixels that a function key takes on the bar. Right of F1 to F6 the bar shows SHIFT. */
constexpr short KEY_WIDTH = 49;

/** Where the element with this id lies on the screen; a place outside when there is none. */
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

/** What the event stands for: some hotkeys are function keys, and so are taps on their labels; a tap on an
 * element has a place. */
InputEventC meaningOf(InputEventC event)
{
    constexpr unsigned long F1_COMMAND = 13;
    constexpr unsigned long F6_COMMAND = 18;
    const auto pressFunctionKey = [&event](long key) {
        event.kind = InputEventC::FUNCTION_KEY;
        event.value = key;
    };
    if (event.kind == InputEventC::TAP_ID) {
        event.kind = InputEventC::TAP;
        event.point = event.release = placeOf(event.value);
    }
    if (event.kind == InputEventC::HOTKEY) {
        const unsigned long id = DesktopC::Instance()->GetHotkeyCommand(static_cast<int>(event.value));
        if (id >= F1_COMMAND && id <= F6_COMMAND)
            pressFunctionKey(static_cast<long>(id - F1_COMMAND));
    } else if (event.kind == InputEventC::TAP && event.point.y >= KEYS_TOP) {
        if (const int key = event.point.x / KEY_WIDTH; event.point.x >= 0 && key <= KEY_F6)
            pressFunctionKey(key);
    }
    return event;
}

/** Whether the event is the key PAGE, which does the same on every page and so need not be read. */
bool isPageKey(const InputEventC& event)
{
    const InputEventC key = meaningOf(event);
    return key.kind == InputEventC::FUNCTION_KEY && key.value == KEY_F6 &&
           turnsPages(StageC::instance().active());
}

void clearMessage(const ViewC& view)
{
    if (view.page)
        view.page->ShowMsgStr(StringC());
    if (view.frame)
        view.frame->ShowMsgStr(StringC());
}

/** Whoever reads the help finds an open list or a half typed entry as he left it. */
bool endsEdit(const ViewC& view, const InputEventC& event)
{
    if (event.kind == InputEventC::FUNCTION_KEY)
        return event.value != KEY_SHIFT_F1 || helpOf(view).IsEmpty();
    return event.kind == InputEventC::TAP;
}

/** Ends an open entry. False when the entry was refused and the old value is back: no key may use the old
 * value before the user has seen it. */
bool endEdit(WidgetC& edit)
{
    auto* const input = dynamic_cast<InputValidationC*>(&edit);
    const auto isValid = [input, alive = edit.life()] {
        return !input || alive.expired() || input->Validate() == InputValidationC::RES_Valid;
    };
    bool wasValid = true;
    OBS::Handle([&] {
        edit.endEdit(true);
        wasValid = isValid();
    });
    return wasValid || !isValid();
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
        m_vQueue.back().time = UTL::ClockC::Ticks();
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

bool LoopC::askSource(bool awaited)
{
    const bool before = std::exchange(m_bAwaited, awaited);
    const bool brought = m_fSource && m_fSource();
    m_bAwaited = before;
    return brought;
}

template <class Predicate>
void LoopC::forgetNew(const Predicate& isForgotten)
{
    const auto count = [this] {
        std::lock_guard lock(m_oMutex);
        return static_cast<std::ptrdiff_t>(m_vQueue.size());
    };
    const std::ptrdiff_t before = count();
    askSource(false);
    std::lock_guard lock(m_oMutex);
    for (auto event = m_vQueue.begin() + before; event != m_vQueue.end(); ++event)
        event->isForgotten = isForgotten(*event);
}

bool LoopC::isPending(InputEventC::KindT kind, long value)
{
    const auto isAskedFor = [&](const InputEventC& event) {
        return event.kind == kind && event.value == value && !event.isForgotten;
    };
    forgetNew([&](const InputEventC& event) {
        return !isAskedFor(event) && !(event.kind == InputEventC::KEY && event.value == KEYCODE_ESC);
    });
    std::lock_guard lock(m_oMutex);
    return std::any_of(m_vQueue.begin(), m_vQueue.end(), isAskedFor);
}

void LoopC::drop(InputEventC::KindT kind, long value)
{
    std::lock_guard lock(m_oMutex);
    std::erase_if(m_vQueue,
                  [&](const InputEventC& event) { return event.kind == kind && event.value == value; });
}

void LoopC::forget()
{
    m_bEnding = false;
    reader.forget();
    std::lock_guard lock(m_oMutex);
    m_vQueue.clear();
}

void LoopC::run()
{
    while (!m_bEnding)
        step();
}

void LoopC::end()
{
    m_bEnding = true;
    UTL::CallQueueC::Wake();
}

void LoopC::step(DialogC* modal)
{
    // Once a modal dialog has closed, its loop does nothing more.
    const auto goOn = [modal] { return !modal || modal->isOpen(); };
    OBS::Guard([&] { UTL::CallQueueC::Run(goOn); });
    if (!goOn())
        return;
    OBS::Handle([] {});
    DesktopC::Instance()->Publish();
    if (!goOn())
        return;
    if (m_bEnding) {
        if (modal)
            ForceModalDialogClose();
        return;
    }
    InputEventC event{InputEventC::KEY};
    if (fetch(event)) {
        m_llFree = UTL::ClockC::Ticks();
        const InputEventC meant = meaningOf(event);
        if (reader.hasRead(meant)) {
            if (!ReaderC::isTyped(meant))
                m_sMissed = {};
            reader.setAtWork(true);
            handle(event);
        } else {
            tellTooEarly(meant);
        }
        // The handler was at work for so long that function keys, hotkeys and taps were pressed without
        // seeing what they would do: these do not count. Letters and PAGE may come ahead.
        if (UTL::ClockC::Ticks() - m_llFree >= TIME_TO_READ)
            forgetNew([](const InputEventC& pressed) {
                return pressed.kind != InputEventC::KEY && !isPageKey(pressed);
            });
        return;
    }
    if (askSource(true))
        return;
    m_llFree = UTL::ClockC::Ticks();
    reader.setAtWork(false);
    if (modal && answerModal) {
        if (!answerModal())
            ForceModalDialogClose();
        return;
    }
    UTL::CallQueueC::Wait(LONGEST_WAIT);
}

void LoopC::tellTooEarly(const InputEventC& event)
{
    const ViewC view = StageC::instance().active();
    const ScreenT screen = DesktopC::Instance()->GetScreen();
    const bool isTyped = ReaderC::isTyped(event);
    if (event.kind == InputEventC::FUNCTION_KEY)
        m_sMissed = screen.keys[static_cast<size_t>(event.value)].text;
    // Another message of the page stays, unless the user was typing: then the entry would have cleared it
    // anyway.
    if (!view.page || screen.box || (!screen.pageMessage.IsEmpty() && !isTyped))
        return;
    clearMessage(view);
    const StringC text =
        m_sMissed.IsEmpty()
            ? StringC(0, TOO_EARLY_TOK)
            : StringC().Format(StringC(0, isTyped ? ENTRY_TOO_EARLY_TOK : KEY_TOO_EARLY_TOK), m_sMissed);
    view.page->ShowMsgStr(isTyped || screen.message.IsEmpty() ? text : text + L" " + screen.message);
}

void LoopC::handle(const InputEventC& given)
{
    const InputEventC event = meaningOf(given);
    m_llFillingIn = UTL::ClockC::Ticks() + BETWEEN_KEYS;
    m_llTyping = ReaderC::isTyped(event) ? m_llFillingIn : 0;
    m_bBehindFunctionKey = std::exchange(m_bFunctionKey, event.kind == InputEventC::FUNCTION_KEY);
    if (WaitGivesWayC::IsLocked() && StageC::instance().isWaiting()) {
        StageC::instance().modal()->handleKey(KEYCODE_ESC);
        UTL::CallQueueC::Post([event] { instance().handle(event); });
        return;
    }
    const ViewC view = StageC::instance().active();
    arrange(view);
    const std::weak_ptr<void> alive = view.page ? view.page->life() : std::weak_ptr<void>();
    const auto isOnTop = [&] { return !alive.expired() && StageC::instance().active().page == view.page; };
    WidgetC* const edit = view.page && endsEdit(view, event) ? view.page->editing() : nullptr;
    const bool isWithin = edit && event.kind == InputEventC::TAP && edit->covers(event.point);
    if (!edit || ((isWithin || endEdit(*edit)) && isOnTop()))
        OBS::Handle([this, &event] { deliver(event); });
    // The release of a key is an event of its own; it does not reach the page that the key opened.
    if (event.kind == InputEventC::KEY && isOnTop())
        OBS::Handle([&] { askPage(view, static_cast<wchar_t>(event.value), false); });
    // F1 ends the filling in of a page, unless it has led to another one.
    if (event.kind == InputEventC::FUNCTION_KEY && event.value == KEY_F1 && isOnTop())
        m_llFillingIn = 0;
    DesktopC::Instance()->Publish();
}

void LoopC::deliver(const InputEventC& event)
{
    DesktopC& desktop = *DesktopC::Instance();
    const ViewC view = StageC::instance().active();
    // The message about a key that came too early outlasts the typing behind it: the point before may not be
    // stored, and the user must read so before giving the next id.
    if (m_sMissed.IsEmpty())
        clearMessage(view);
    switch (event.kind) {
    case InputEventC::KEY:
        deliverKey(view, static_cast<wchar_t>(event.value));
        break;
    case InputEventC::FUNCTION_KEY:
        deliverFunctionKey(view, static_cast<FncKeys>(event.value));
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
        deliverTap(view, event.point, event.release);
    }
}

bool LoopC::askPage(const ViewC& view, wchar_t key, bool pressed)
{
    const std::weak_ptr<void> alive = view.page->life();
    return view.page->OnKeyPress(key, pressed) && !alive.expired() &&
           (!view.frame || view.frame->OnKeyPress(key, pressed)) && !alive.expired();
}

void LoopC::deliverKey(const ViewC& view, wchar_t key)
{
    if (!view.page)
        return;
    const std::weak_ptr<void> alive = view.page->life();
    if (!askPage(view, key, true) || view.page->handleKey(key) || alive.expired() || !view.frame)
        return;
    if (key == KEYCODE_LEFT || key == KEYCODE_RIGHT)
        view.frame->turnPage(key == KEYCODE_LEFT ? -1 : 1);
}

void LoopC::press(wchar_t key) { deliverKey(StageC::instance().active(), key); }

void LoopC::deliverFunctionKey(const ViewC& view, FncKeys key)
{
    if (!view.page)
        return;
    if (view.page->handleFunctionKey(key))
        return;
    if (const FunctionKeyEventI::KeyC* defined = definitionOf(view, key)) {
        if (!defined->hidden && defined->definition.active && defined->definition.receiver)
            defined->definition.receiver->press(key);
        return;
    }
    if (key == KEY_F6 && turnsPages(view))
        view.frame->turnPage(1);
    else if (const StringC help = key == KEY_SHIFT_F1 ? helpOf(view) : StringC(); !help.IsEmpty())
        ShowHelp(titleOf(view), help);
    else if (key == KEY_SHIFT_F6 && view.controller)
        view.controller->OnSHF6Pressed();
    else if (key == KEY_SHIFT_F6)
        view.page->OnSHF6Pressed();
}

void LoopC::deliverTap(const ViewC& view, PointT point, PointT release)
{
    if (!view.page || point.x < 0 || point.y >= KEYS_TOP)
        return;
    // An open list may lie over the tabs.
    WidgetC* const edit = view.page->editing();
    const bool isOnTabs = view.frame && !(edit && edit->covers(point));
    if (const int tab = isOnTabs ? view.frame->tabAt(point) : -1; tab >= 0) {
        view.frame->SelectPage(tab);
        return;
    }
    const std::weak_ptr<void> alive = view.page->life();
    view.page->OnMouseClick(true, true, point);
    if (!alive.expired())
        view.page->OnMouseClick(true, false, release);
    if (!alive.expired() && release == point)
        view.page->handleTap(point);
}

void InputC::Key(wchar_t code) { LoopC::instance().put({InputEventC::KEY, code}); }

void InputC::F(int number, bool shift)
{
    LoopC::instance().put({InputEventC::FUNCTION_KEY, number - 1 + (shift ? KEY_SHIFT_F1 : KEY_F1)});
}

void InputC::FixKey(FixKeys key) { LoopC::instance().put({InputEventC::FIX_KEY, key}); }

void InputC::Calculator() { LoopC::instance().put({InputEventC::CALCULATOR}); }

void InputC::Type(const StringC& text)
{
    for (const wchar_t character : text.Str())
        Key(character);
}

void InputC::PressAgain(const StringC& keys)
{
    // Posted, as the page for which the keys are meant is shown only after the running handler.
    for (const wchar_t key : keys.Str())
        UTL::CallQueueC::Post([key] { LoopC::instance().handle({InputEventC::KEY, key}); });
}

void InputC::Tap(short x, short y) { LoopC::instance().put({InputEventC::TAP, 0, {x, y}}); }

void InputC::Drag(PointT from, PointT to) { LoopC::instance().put({InputEventC::TAP, 0, from, to}); }

void InputC::Tap(long id) { LoopC::instance().put({InputEventC::TAP_ID, id}); }

void InputC::Hotkey(int number) { LoopC::instance().put({InputEventC::HOTKEY, number}); }

void InputC::Icon(Icons icon) { LoopC::instance().put({InputEventC::ICON, icon}); }

void InputC::SetSource(std::function<bool()> source) { LoopC::instance().setSource(std::move(source)); }

void SetRead(bool byPerson) { LoopC::instance().reader.setPerson(byPerson); }

bool IsFillingIn() { return LoopC::instance().isFillingIn(); }

bool InputC::IsAwaited() { return LoopC::instance().isAwaited(); }

bool InputC::IsTyping() { return LoopC::instance().isTyping(); }

}  // namespace GUI

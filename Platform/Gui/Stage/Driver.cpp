/*
 * Plays input events straight into LoopC::handle, past the queue and its check for keys pressed
 * too early, and settles outstanding work before and after each event. Modal dialogs are answered
 * from a list: when LoopC::step finds no more input for one, it calls answerNext, which runs the
 * next function stored by AtModal. The answers have to be stored before the event that opens the
 * dialog, and they are shared by all drivers, as is the failure handler.
 */
#include "GUI_Driver.h"

#include <deque>

#include "GUI_Dialog.h"
#include "Loop.h"
#include "OBS_Later.h"
#include "UTL_Clock.h"
#include "UTL_Log.h"

namespace GUI {

namespace {

std::deque<std::function<void()>> s_answers;
std::function<void(const StringC&)> s_fail;

bool answerNext()
{
    if (s_answers.empty()) {
        const ScreenT screen = DesktopC::Instance()->GetScreen();
        const StringC text = screen.box ? screen.box->text : screen.title;
        if (s_fail)
            s_fail(text);
        else
            UTL::Check(false, ("an answer to: " + text.ToNarrow()).c_str(), __FILE__, __LINE__);
        // False makes LoopC::step force the dialog to close.
        return false;
    }
    const std::function<void()> answer = std::move(s_answers.front());
    // Removed before it runs, as an answer may open another modal dialog, whose loop then takes
    // the next one.
    s_answers.pop_front();
    answer();
    return true;
}

void handle(const InputEventC& event)
{
    OBS::Settle();
    LoopC::instance().handle(event);
    OBS::Settle();
}

}  // namespace

DriverC::DriverC()
{
    LoopC::instance().answerModal = answerNext;
    OBS::Settle();
}

DriverC::~DriverC()
{
    LoopC::instance().answerModal = nullptr;
    s_answers.clear();
}

void DriverC::Key(wchar_t code) { handle({InputEventC::KEY, code}); }

void DriverC::F(int number, bool shift)
{
    // F(3) gives KEY_F1 + 2, and with shift KEY_SHIFT_F1 + 2.
    handle({InputEventC::FUNCTION_KEY, number - 1 + (shift ? KEY_SHIFT_F1 : KEY_F1)});
}

void DriverC::FixKey(FixKeys key) { handle({InputEventC::FIX_KEY, key}); }

void DriverC::Type(const StringC& text)
{
    for (const wchar_t character : text.Str())
        Key(character);
}

void DriverC::Tap(short x, short y) { handle({InputEventC::TAP, 0, {x, y}}); }

void DriverC::Drag(PointT from, PointT to) { handle({InputEventC::TAP, 0, from, to}); }

void DriverC::Tap(long id) { handle({InputEventC::TAP_ID, id}); }

void DriverC::Hotkey(int number) { handle({InputEventC::HOTKEY, number}); }

void DriverC::Icon(Icons icon) { handle({InputEventC::ICON, icon}); }

void DriverC::Wait(long milliseconds)
{
    UTL::ClockC::Advance(milliseconds);
    OBS::Settle();
}

ScreenT DriverC::Screen() const
{
    ScreenT screen = DesktopC::Instance()->GetScreen();
    for (const ScreenT::LineT& line : screen.lines)
        UTL_CHECK(line.rect.height > 0);
    return screen;
}

void DriverC::AtModal(std::function<void()> answer) { s_answers.push_back(std::move(answer)); }

void DriverC::SetFailure(std::function<void(const StringC&)> fail) { s_fail = std::move(fail); }

}  // namespace GUI

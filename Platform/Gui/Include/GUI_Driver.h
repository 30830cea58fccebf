#pragma once

#include <functional>

#include "GUI_Input.h"

namespace GUI {

/**
 * Works the user interface in a test: each call is one event, handled and settled before it returns.
 * While a driver lives, a modal dialog that nobody answers fails the test and ends as by ESC.
 */
class DriverC {
public:
    DriverC();
    DriverC(const DriverC&) = delete;
    DriverC& operator=(const DriverC&) = delete;
    ~DriverC();

    void Key(wchar_t code);
    void Enter() { Key(KEYCODE_ENTER); }
    void Esc() { Key(KEYCODE_ESC); }
    void F(int number, bool shift = false);
    void FixKey(FixKeys key);
    void Type(const StringC& text);
    void Tap(short x, short y);
    void Drag(PointT from, PointT to);
    void Tap(long id);
    void Hotkey(int number);
    void Icon(Icons icon);
    /** Moves the stopped clock on and makes the calls that fall due. */
    void Wait(long milliseconds);

    /** The screen as it is now. A line without height, which nobody could see, fails a check. */
    ScreenT Screen() const;

    /** Keeps the function for the next modal dialog that waits for input. It is called then, and ends the
     * dialog with driver calls. */
    void AtModal(std::function<void()> answer);

    /** How a test framework learns of a modal dialog without an answer. */
    static void SetFailure(std::function<void(const StringC& text)> fail);
};

}  // namespace GUI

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
    /** Moves the stopped clock on, with all that falls due. */
    void Wait(long milliseconds);

    /** A line without room, which nobody would see, fails the check. */
    ScreenT Screen() const;

    /** Kept: the next modal dialog that waits for input calls it, and it ends the dialog with driver calls.
     */
    void AtModal(std::function<void()> answer);

    /** How a test framework learns of a modal dialog without an answer. */
    static void SetFailure(std::function<void(const StringC& text)> fail);
};

}  // namespace GUI

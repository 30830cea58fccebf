#pragma once

#include <functional>

#include "GUI_Desktop.h"
#include "GUI_FunctionKey.h"
#include "GUI_Screen.h"

namespace GUI {

/** Key codes beyond the characters typed. */
enum KeyCodeT : wchar_t {
    KEYCODE_ENTER = 13,
    KEYCODE_ESC = 27,
    KEYCODE_BACKSPACE = 8,
    KEYCODE_PAGE_UP = 604,
    KEYCODE_PAGE_DOWN = 605,
    KEYCODE_UP = 606,
    KEYCODE_DOWN = 607,
    KEYCODE_LEFT = 608,
    KEYCODE_RIGHT = 609,
    KEYCODE_PAGE_MODE = 612,
    KEYCODE_POWER = 680
};

/** A character typed, not one of the codes above. */
constexpr bool IsCharacterKey(wchar_t key)
{
    constexpr wchar_t FIRST_CODE = 600, LAST_CODE = 699, DELETE = 127;
    return key >= L' ' && key != DELETE && (key < FIRST_CODE || key > LAST_CODE);
}

/** What the user does, put into the input queue. May be called from any thread. */
class InputC {
public:
    static void Key(wchar_t code);
    /** 1 to 6. */
    static void F(int number, bool shift = false);
    static void FixKey(FixKeys key);
    static void Calculator();
    static void Type(const StringC& text);
    /** Presses keys on behalf of the user, before any that the user presses next: for a handler that opens a
     * page and passes on what was typed. */
    static void PressAgain(const StringC& keys);
    static void Tap(short x, short y);
    /** A finger moves over the screen. */
    static void Drag(PointT from, PointT to);
    /** Taps the line, entry or widget of that id. */
    static void Tap(long id);
    static void Hotkey(int number);
    static void Icon(Icons icon);

    /** Sets where inputs come from. Every loop, also that of a modal dialog, calls the source when the queue
     * is empty; the source answers true when it has put something in. */
    static void SetSource(std::function<bool()> source);
    /** Whether the loop waits for an input. False while a handler at work calls the source only to see
     * whether the user wants to break it off. */
    static bool IsAwaited();
    /** Whether the user is typing and more keys may follow, which a message box that opens now would swallow.
     */
    static bool IsTyping();
};

}  // namespace GUI

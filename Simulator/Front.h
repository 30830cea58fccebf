#pragma once

#include <optional>

#include "Button.h"
#include "HeldKey.h"
#include "Status.h"

/** The instrument's front: its screen and its keys. */
class FrontC {
public:
    static constexpr double WIDTH = 352;
    static constexpr double HEIGHT = 406;

    explicit FrontC(HeldKeyC& keys);
    FrontC(const FrontC&) = delete;
    FrontC& operator=(const FrontC&) = delete;

    void paint(BrushC& brush, const GUI::ScreenT& screen, const StatusT& status) const;

    /** A mouse button or a finger goes down at this place. False when there is neither a key nor the screen.
     */
    bool press(double x, double y);
    /** The mouse button or finger is lifted at this place: a touch of the screen ends as a tap or as a drag.
     */
    void release(double x, double y);

    /** The keyboard's SHIFT shows and reaches the second row of function keys as long as it is held. */
    void holdShift(bool held);
    /** Presses a function key. It does what the bar above it says, whichever SHIFT was pressed. */
    void pressFunctionKey(int number);

private:
    void addKey(const PlaceT& place, const StringC& label, std::function<void()> action, unsigned glyph = 0);
    void addFunctionKeys();
    void addCharacters();
    void addControlKeys();
    void addSideKey();
    void paintKey(BrushC& brush, const ButtonT& key) const;
    bool isShifted() const { return m_bShift || m_bShiftHeld; }

    HeldKeyC& m_oHeld;
    std::vector<ButtonT> m_vKeys;
    const ButtonT* m_poPressed = nullptr;
    /** SHIFT of the front is on. Letters and BACKSPACE leave it on, other keys switch it off. */
    bool m_bShift = false;
    /** SHIFT of the keyboard is held. */
    bool m_bShiftHeld = false;
    /** Where the screen is being touched. */
    std::optional<GUI::PointT> m_oTouch;
};

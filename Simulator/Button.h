#pragma once

#include <functional>
#include <vector>

#include "Brush.h"

/** Something to press beside the screen. */
struct ButtonT {
    PlaceT place;
    /** Shown on a button without a glyph. */
    StringC label;
    unsigned glyph = 0;
    std::function<void()> action;
    /** The button is lit while this answers true. */
    std::function<bool()> isOn = nullptr;
    /** Whether the instrument in use has this button; null when all have it. */
    bool (*isThere)() = nullptr;

    bool isShown() const { return !isThere || isThere(); }
    bool contains(double x, double y) const
    {
        return isShown() && x >= place.x && x < place.right() && y >= place.y && y < place.bottom();
    }
};

/** The button at this place, null when there is none. */
inline const ButtonT* buttonAt(const std::vector<ButtonT>& buttons, double x, double y)
{
    for (const ButtonT& button : buttons)
        if (button.contains(x, y))
            return &button;
    return nullptr;
}

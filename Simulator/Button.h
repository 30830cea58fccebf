#pragma once

#include <functional>
#include <vector>

#include "Brush.h"

/** Something to press beside the screen. */
struct ButtonT {
    PlaceT place;
    /** The glyph counts when there is one. */
    StringC label;
    unsigned glyph = 0;
    std::function<void()> action;
    /** Lit while it holds. */
    std::function<bool()> isOn = nullptr;
    /** Whether the instrument has it; null: all have. */
    bool (*isThere)() = nullptr;

    bool isShown() const { return !isThere || isThere(); }
    bool contains(double x, double y) const
    {
        return isShown() && x >= place.x && x < place.right() && y >= place.y && y < place.bottom();
    }
};

/** Null when nothing lies there. */
inline const ButtonT* buttonAt(const std::vector<ButtonT>& buttons, double x, double y)
{
    for (const ButtonT& button : buttons)
        if (button.contains(x, y))
            return &button;
    return nullptr;
}

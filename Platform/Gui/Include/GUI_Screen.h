#pragma once

#include <array>
#include <optional>
#include <vector>

#include "StringC.h"

namespace GUI {

struct PointT {
    short x = 0;
    short y = 0;
    bool operator==(const PointT&) const = default;
};

/** Left, top, width, height on a screen of 320 by 240. */
struct RectT {
    short x = 0;
    short y = 0;
    short width = 0;
    short height = 0;

    bool Contains(PointT point) const
    {
        return point.x >= x && point.x < x + width && point.y >= y && point.y < y + height;
    }
    bool operator==(const RectT&) const = default;
};

inline constexpr short SCREEN_WIDTH = 320;
inline constexpr short SCREEN_HEIGHT = 240;

/** Top edges of the parts of a page. Where there are no tabs or no message line, the lines take their room.
 */
inline constexpr short TITLE_TOP = 22;
inline constexpr short TABS_TOP = 38;
inline constexpr short PAGE_TOP = 52;
inline constexpr short MESSAGE_TOP = 204;
inline constexpr short KEYS_TOP = 218;

/** The way that the middle of a slider's knob can take, within the rectangle of the value. The number stands
 * to the right of it. */
constexpr RectT SliderWay(const RectT& value, bool hasNumber)
{
    constexpr short EDGE = 8;
    const int behind = hasNumber ? 38 : 14;
    return {static_cast<short>(value.x + EDGE), value.y, static_cast<short>(value.width - EDGE - behind),
            value.height};
}

/** Everything the user sees, as one plain value. The simulator paints it, tests read it. */
struct ScreenT {
    struct TabT {
        StringC text;
        RectT rect;
        bool operator==(const TabT&) const = default;
    };

    /** A line of a page: label and value, a heading (no value) or a separator. */
    struct LineT {
        enum KindT { VALUE, HEADING, SEPARATOR };
        KindT kind = VALUE;
        long id = 0;
        StringC label;
        /** Pixels from the left edge of the line to the value. */
        short colon = 0;
        StringC value;
        StringC unit;
        /** The value is chosen from a list. */
        bool list = false;
        /** BaseCtrlC::CtrlStateT; the value stands in a box in state 3. */
        int state = 0;
        bool focus = false;
        bool warning = false;
        /** Place of the cursor while the value is edited, else -1. */
        int cursor = -1;
        /** The open list of a choice lies over the page: its visible entries, one below the other, and the
         * marked one among them. */
        std::vector<StringC> choices;
        int choice = -1;
        RectT choicesRect;
        bool moreAbove = false;
        bool moreBelow = false;
        /** Red, green and blue of the value and of the entries where they are samples of a colour. */
        long colour = -1;
        std::vector<unsigned long> choiceColours;
        /** Place of a slider between its ends, 0 to 1; -1 for other values. */
        double slider = -1;
        /** The line stands in the upper part of the page, which does not scroll. */
        bool fixed = false;
        RectT rect;
        bool operator==(const LineT&) const = default;
    };

    struct ListT {
        struct HeadingT {
            StringC text;
            RectT rect;
            bool right = false;
            bool operator==(const HeadingT&) const = default;
        };
        struct CellT {
            StringC text;
            /** TextCtrlC::AddOnT: a mark beside the text. */
            int mark = 0;
            bool operator==(const CellT&) const = default;
        };
        struct RowT {
            std::vector<CellT> cells;
            RectT rect;
            bool operator==(const RowT&) const = default;
        };
        RectT rect;
        std::vector<HeadingT> headings;
        /** The visible rows only. */
        std::vector<RowT> rows;
        /** Index of the selected row among the visible ones, -1 none. */
        int selected = -1;
        bool moreAbove = false;
        bool moreBelow = false;
        StringC search;
        /** Number of the column view shown. */
        int view = 0;
        bool focus = false;
        bool operator==(const ListT&) const = default;
    };

    /** An entry of a menu, as a row or as a tile with a picture. */
    struct ItemT {
        long id = 0;
        StringC text;
        /** The digit key that chooses the entry, 0 none. */
        int digit = 0;
        /** RSC::BitmapManagerC::BitmapIndex, 490 none. */
        int bitmap = 490;
        RectT rect;
        /** A button among the lines of a page, not an entry of a menu. */
        bool button = false;
        bool enabled = true;
        bool selected = false;
        bool operator==(const ItemT&) const = default;
    };

    /** Free text at a place. */
    struct TextT {
        long id = 0;
        StringC text;
        RectT rect;
        /** 0 left, 1 centred, 2 right. */
        int align = 0;
        bool enabled = true;
        /** Several lines with a frame, wrapped to the width. */
        bool box = false;
        bool operator==(const TextT&) const = default;
    };

    /** One recorded command of a drawing, in pixels of its frame. A BITMAP is painted at each of the points.
     */
    struct StrokeT {
        enum KindT { LINE, CIRCLE, DISC, ARC, ELLIPSE, POLYGON, BITMAP, TEXT, XOR_RECT };
        KindT kind = LINE;
        std::vector<PointT> points;
        short width = 1;
        int pattern = 0;
        /** Palette entries of line and filling. */
        int colour = 0;
        int fill = -1;
        int bitmap = 490;
        StringC text;
        int font = 0;
        double from = 0;
        double to = 0;
        bool operator==(const StrokeT&) const = default;
    };
    struct DrawingT {
        long id = 0;
        RectT rect;
        bool frame = true;
        std::vector<StrokeT> strokes;
        bool operator==(const DrawingT&) const = default;
    };

    struct KeyT {
        StringC text;
        bool enabled = false;
        bool operator==(const KeyT&) const = default;
    };

    /** A message over the page. Its answers are the function keys. */
    struct BoxT {
        /** MessageDialogC::MessageTypeT. */
        int type = 0;
        StringC title;
        unsigned long number = 0;
        StringC text;
        RectT rect;
        bool operator==(const BoxT&) const = default;
    };

    StringC caption;
    StringC title;
    bool hourglass = false;
    /** Words of the status icons; none while the icons are hidden. */
    std::vector<unsigned long> icons;
    /** Message of the desktop, and that of the page, which counts more. */
    StringC message;
    StringC pageMessage;
    /** The message of the desktop came when the page said this already: both should be read. */
    bool isMessageLater = false;
    std::vector<TabT> tabs;
    int tab = -1;
    std::vector<LineT> lines;
    /** There are more lines above or below the visible ones. */
    bool moreAbove = false;
    bool moreBelow = false;
    std::optional<ListT> list;
    std::vector<ItemT> items;
    std::vector<TextT> texts;
    std::vector<DrawingT> drawings;
    /** F1 to F6, then SHIFT+F1 to SHIFT+F6. */
    std::array<KeyT, 12> keys;
    std::optional<BoxT> box;

    bool operator==(const ScreenT&) const = default;
};

}  // namespace GUI

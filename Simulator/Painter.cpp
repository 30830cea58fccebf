/*
 * Paints one whole screen of the instrument, as described by a ScreenT and a StatusT, on a cairo
 * target. paintScreen makes a ScreenPainterC for a single call; it refers to both without copying
 * them, so they must outlive it. The order in paint() is the layering, because what comes later
 * covers what is there: first the page, then the bars around it, then open choices, message box
 * and hourglass, and last the function keys. Values and table cells go through partThousands,
 * which parts the digits of plain numbers and leaves other text alone.
 */
#include "Painter.h"

#include "Brush.h"
#include "Drawing.h"
#include "GUI_MessageDialog.h"
#include "GUI_TextCtrl.h"
#include "Pictures.h"
#include "RSC_BitmapManager.h"
#include "StatusBar.h"

namespace {

using GUI::ScreenT;

constexpr double MARGIN = 6;
constexpr double WIDTH = GUI::SCREEN_WIDTH;
constexpr double HEIGHT = GUI::SCREEN_HEIGHT;
constexpr double LINE_TEXT = 9.6;
constexpr double SMALL_TEXT = 8;

class ScreenPainterC {
public:
    ScreenPainterC(cairo_t* target, const ScreenT& screen, const StatusT& status)
        : m_oBrush(target), m_oScreen(screen), m_oStatus(status)
    {
    }

    void paint()
    {
        m_oBrush.fill({0, 0, WIDTH, HEIGHT}, look::PAPER);
        for (const auto& text : m_oScreen.texts)
            paintText(text);
        for (const auto& line : m_oScreen.lines)
            paintLine(line);
        paintPageArrows();
        for (const auto& drawing : m_oScreen.drawings)
            paintDrawing(m_oBrush, drawing);
        for (const auto& item : m_oScreen.items)
            paintItem(item);
        if (m_oScreen.list)
            paintList(*m_oScreen.list);
        // The bars come after the page, so a line, item or row that reaches beyond the page's
        // window disappears below them. Painted earlier, they would be covered by it.
        paintStatusBar(m_oBrush, m_oScreen, m_oStatus);
        paintTitle();
        paintTabs();
        paintMessage();
        // Needs its own loop after everything on the page: an open list of choices lies over the
        // lines and items below its own line, and those would otherwise be painted on top of it.
        for (const auto& line : m_oScreen.lines)
            if (!line.choices.empty())
                paintChoices(line);
        if (m_oScreen.box)
            paintBox(*m_oScreen.box);
        if (m_oScreen.hourglass)
            paintHourglass();
        paintKeys();
    }

private:
    void paintTitle()
    {
        constexpr double TITLE_HEIGHT = GUI::TABS_TOP - GUI::TITLE_TOP;
        m_oBrush.fill({0, GUI::TITLE_TOP, WIDTH, TITLE_HEIGHT}, look::ACCENT);
        double x = MARGIN;
        // The brush answers the width it has painted, so the title follows 4 behind the caption. A
        // caption gets a third of the screen at most; without one the title starts at the margin.
        if (!m_oScreen.caption.IsEmpty())
            x += 4 + m_oBrush.text({x, GUI::TITLE_TOP, WIDTH / 3, TITLE_HEIGHT}, m_oScreen.caption,
                                   {LINE_TEXT, REGULAR, look::ON_ACCENT});
        m_oBrush.text({x, GUI::TITLE_TOP, WIDTH - x - MARGIN, TITLE_HEIGHT}, m_oScreen.title,
                      {LINE_TEXT, BOLD, look::WHITE});
    }

    void paintTabs()
    {
        if (m_oScreen.tabs.empty())
            return;
        m_oBrush.fill({0, GUI::TABS_TOP, WIDTH, GUI::PAGE_TOP - GUI::TABS_TOP}, look::TABS);
        for (size_t i = 0; i < m_oScreen.tabs.size(); ++i) {
            const PlaceT place(m_oScreen.tabs[i].rect);
            const bool active = static_cast<int>(i) == m_oScreen.tab;
            if (active)
                m_oBrush.fill(place, look::PAPER);
            m_oBrush.text(place.inset(3), m_oScreen.tabs[i].text,
                          {SMALL_TEXT, active ? BOLD : REGULAR, active ? look::ACCENT : look::INK, CENTRE});
        }
    }

    void paintText(const ScreenT::TextT& text)
    {
        const PlaceT place(text.rect);
        const ColourT ink = text.enabled ? look::INK : look::OFF;
        if (!text.box) {
            m_oBrush.text(place.inset(MARGIN), text.text,
                          {LINE_TEXT, REGULAR, ink, static_cast<AlignT>(text.align)});
            return;
        }
        constexpr double ROW = 17;
        m_oBrush.frame(place, look::EDIT_LINE, 1.5);
        const double width = place.width - 10;
        // Tables in files have their columns by blanks: all rows are as large as the widest one can be.
        BrushC::StyleT style{7.2, REGULAR, ink, LEFT, PANGO_ELLIPSIZE_END, "monospace"};
        // Rows are measured with this unchanged style and not with the shrinking one, so each
        // result counts from 7.2. When three rows fit at 7.2, 6.5 and 7.0, all are painted at 6.5
        // and their columns stay aligned.
        const BrushC::StyleT usual = style;
        std::vector<std::wstring> rows;
        std::wistringstream all(text.text.Str());
        for (std::wstring row; std::getline(all, row); rows.push_back(row))
            style.size = std::min(style.size, m_oBrush.fit(row, usual, width).size);
        double y = place.y;
        for (const std::wstring& row : rows) {
            m_oBrush.text({place.x + 5, y, width, ROW}, row, style);
            y += ROW;
        }
    }

    void paintLine(const ScreenT::LineT& line)
    {
        const PlaceT place(line.rect);
        if (line.kind == ScreenT::LineT::SEPARATOR) {
            m_oBrush.fill({place.x + MARGIN, place.y + place.height / 2, place.width - 2 * MARGIN, 0.6},
                          look::EDIT_LINE);
            return;
        }
        const bool off = line.state == 0;
        if (line.kind == ScreenT::LineT::HEADING) {
            m_oBrush.text(place.inset(MARGIN), line.label, {LINE_TEXT, BOLD, off ? look::OFF : look::INK});
            return;
        }
        const PlaceT value = valuePlace(line, place);
        m_oBrush.text({place.x + MARGIN, place.y, value.x - place.x - MARGIN - 4, place.height}, line.label,
                      {LINE_TEXT, REGULAR, off ? look::OFF : look::LABEL});
        paintValue(line, value.inset(0, 1.2));
    }

    /** The value and the list from which it is chosen are equally wide. */
    static PlaceT valuePlace(const ScreenT::LineT& line, const PlaceT& rows)
    {
        // Left and width come from the line, and just the vertical part from rows. With x 0, width
        // 300 and colon 120 the value starts at 120 and is 174 wide; with colon 0 the margin
        // counts instead, which gives 6 and 288.
        const double left = line.rect.x + std::max<double>(line.colon, MARGIN);
        return {left, rows.y, line.rect.x + line.rect.width - MARGIN - left, rows.height};
    }

    void paintValue(const ScreenT::LineT& line, const PlaceT& place)
    {
        // A line that is to be read from afar is higher, and so are its letters.
        const double size = LINE_TEXT * line.rect.height / GUI::DialogC::GetDefaultCtrlHeight();
        // A cursor of 0 or more means that the text is being edited. Then the ground stays light
        // and the frame turns strong, since paintEdit writes in dark ink; a line with the focus
        // but no cursor is filled and written in white.
        const bool editing = line.cursor >= 0;
        const bool filled = line.focus && !editing;
        if (filled)
            m_oBrush.fill(place, look::ACCENT, 1.5);
        else if (line.state == 3)
            m_oBrush.frame(place, editing ? look::ACCENT : look::EDIT_LINE, 1.5, editing ? 1.3 : 0.6);
        const ColourT ink = filled            ? look::WHITE
                            : line.state == 0 ? look::OFF
                            : line.warning    ? look::ALERT
                                              : look::INK;
        PlaceT room = place.inset(4.5);
        if (line.slider >= 0)
            paintSlider(room, line, filled);
        // What stands to the right of the value is placed from the right edge inwards, and each
        // part narrows the room for the next. From a room of 91 the arrow of a list takes 10, a
        // unit 7 wide takes 12 and the warning 11, which leaves 58 for the value.
        const auto takeRight = [&room](double width) { room.width -= width; };
        if (line.list && line.state == 3) {
            m_oBrush.icon(room.right() - 3, place.y + place.height / 2, glyph::DOWN, 8,
                          filled ? look::ON_ACCENT : look::LABEL);
            takeRight(10);
        }
        if (!line.unit.IsEmpty())
            takeRight(5 + m_oBrush.text(room, line.unit,
                                        {8.6, REGULAR, filled ? look::ON_ACCENT : look::LABEL, RIGHT}));
        if (line.warning) {
            m_oBrush.icon(room.right() - 4, place.y + place.height / 2, glyph::WARNING, 9, ink);
            takeRight(11);
        }
        // A colour of 0 or more is shown as a patch instead of text, even while editing. Otherwise
        // thousands are parted just for a value that has a unit and is not in state 3; one without
        // a unit may be a code, and one in state 3 stays as it was entered.
        if (line.colour >= 0)
            m_oBrush.fill(room.inset(0, 4), colour(static_cast<unsigned>(line.colour)), 1);
        else if (editing)
            paintEdit(room, line);
        else
            m_oBrush.text(room,
                          line.state == 3 || line.unit.IsEmpty() ? line.value : partThousands(line.value),
                          {size, BOLD, ink});
    }

    /** The text moves to the left until the cursor is in sight. */
    void paintEdit(const PlaceT& room, const ScreenT::LineT& line)
    {
        constexpr BrushC::StyleT STYLE{LINE_TEXT, BOLD, look::INK, LEFT};
        const double cursor = m_oBrush.widthOf(line.value.Left(line.cursor), STYLE);
        // In a room 80 wide a cursor at 95 gives 16: the text starts 16 left of the room and the
        // cursor stands at 79, just inside the right edge. While the cursor fits, nothing is
        // hidden.
        const double hidden = std::max(cursor + 1 - room.width, 0.0);
        // The text gets its full width, so that the brush does not shorten it; the clip cuts off
        // what reaches out of the room. Save and restore have to enclose the clip, or it would go
        // on cutting what is painted later.
        const double width = m_oBrush.widthOf(line.value, STYLE) + 1;
        cairo_t* const target = m_oBrush.target();
        cairo_save(target);
        m_oBrush.clip(room);
        m_oBrush.text({room.x - hidden, room.y, width, room.height}, line.value, STYLE);
        m_oBrush.fill({room.x + cursor - hidden, room.y + 2.5, 0.8, room.height - 5}, look::ACCENT);
        cairo_restore(target);
    }

    void paintSlider(PlaceT& room, const ScreenT::LineT& line, bool filled)
    {
        constexpr double KNOB = 7;
        GUI::RectT value = line.rect;
        // SliderWay gets the value's part of the line, without the label before the colon.
        value.x = static_cast<short>(value.x + line.colon);
        value.width = static_cast<short>(value.width - line.colon);
        // Half a knob more at both ends lets the middle of the knob, not its edge, run over the
        // way. For a way of 100 this gives 107, and a slider of 0.5 puts the knob's left edge at
        // 50 and its middle at 53.5, which is half of 107.
        const PlaceT way = PlaceT(GUI::SliderWay(value, !line.value.IsEmpty())).inset(-KNOB / 2);
        const double middle = room.y + room.height / 2;
        const double x = way.x + line.slider * (way.width - KNOB);
        m_oBrush.fill({way.x, middle - 0.8, way.width, 1.6}, filled ? look::ON_ACCENT : look::EDIT_LINE, 0.8);
        m_oBrush.fill({x, middle - KNOB / 2, KNOB, KNOB}, filled ? look::WHITE : look::ACCENT, KNOB / 2);
        // Hands the caller what is left to the right of the way, where the value's text goes.
        room = {way.right() + 4, room.y, room.right() - way.right() - 4, room.height};
    }

    /** The arrows in the corners of a page or list that is longer than its window. Both are always painted:
     * one that leads no further is paler. */
    void paintArrows(const PlaceT& place, const auto& shown, bool upperOnMarked = false,
                     bool lowerOnMarked = false)
    {
        // Serves the screen, a list and a line with open choices alike, as each of them has
        // moreAbove and moreBelow. Something that fits its window gets no arrows.
        if (!shown.moreAbove && !shown.moreBelow)
            return;
        const auto ink = [](bool leadsOn, bool onMarked) {
            return !leadsOn ? look::OFF : onMarked ? look::WHITE : look::LABEL;
        };
        m_oBrush.icon(place.right() - 6, place.y + 6, glyph::UP, 8, ink(shown.moreAbove, upperOnMarked));
        m_oBrush.icon(place.right() - 6, place.bottom() - 6, glyph::DOWN, 8,
                      ink(shown.moreBelow, lowerOnMarked));
    }

    /** The place with some of the margin, so that arrows stand beside the texts. */
    static PlaceT inMargin(const PlaceT& place) { return {place.x, place.y, place.width + 3, place.height}; }

    void paintPageArrows()
    {
        // Either text makes paintMessage cover the strip above the keys, later than this. The
        // lower arrow therefore has to move up whenever one of them is set, or it would vanish
        // below the message.
        const bool message = !m_oScreen.message.IsEmpty() || !m_oScreen.pageMessage.IsEmpty();
        const double top = m_oScreen.tabs.empty() ? GUI::TABS_TOP : GUI::PAGE_TOP;
        const double bottom = message ? GUI::MESSAGE_TOP : GUI::KEYS_TOP;
        paintArrows(inMargin({0, top, WIDTH, bottom - top}), m_oScreen);
    }

    void paintChoices(const ScreenT::LineT& line)
    {
        const PlaceT place = valuePlace(line, PlaceT(line.choicesRect));
        // Relies on paint() to call this for lines with choices, since the height is divided by
        // their number.
        const double row = place.height / static_cast<double>(line.choices.size());
        m_oBrush.fill({place.x + 1, place.y + 2, place.width, place.height}, look::INK, 2, 0.18);
        m_oBrush.fill(place, look::PAPER, 2);
        for (size_t i = 0; i < line.choices.size(); ++i) {
            const bool marked = static_cast<int>(i) == line.choice;
            const PlaceT entry(place.x, place.y + static_cast<double>(i) * row, place.width, row);
            if (marked)
                m_oBrush.fill(entry.inset(1.2, 1.2), look::ACCENT, 1.5);
            // Leaves room for the arrows on the right.
            const PlaceT room(entry.x + 5, entry.y, entry.width - 17, row);
            // An entry with a colour shows a patch in place of its text; entries beyond the end of
            // choiceColours show their text.
            if (i < line.choiceColours.size())
                m_oBrush.fill(room.inset(0, 4.5), colour(static_cast<unsigned>(line.choiceColours[i])), 1);
            else
                m_oBrush.text(room, line.choices[i],
                              {LINE_TEXT, marked ? BOLD : REGULAR, marked ? look::WHITE : look::INK});
        }
        m_oBrush.frame(place, look::ACCENT, 2, 0.8);
        // The arrows lie on the first and the last entry, so they turn white when that one is
        // marked. Of five choices, index 4 is the last: 4 + 1 == 5.
        paintArrows(place, line, line.choice == 0, line.choice + 1 == std::ssize(line.choices));
    }

    void paintItem(const ScreenT::ItemT& item)
    {
        const PlaceT place(item.rect);
        const ColourT ink = !item.enabled ? look::OFF : item.selected ? look::WHITE : look::INK;
        if (item.selected)
            m_oBrush.fill(place.inset(2, 1), item.enabled ? look::ACCENT : look::SOFT_LINE, 3);
        else if (item.button)
            m_oBrush.frame(place.inset(2, 1), look::EDIT_LINE, 3);
        // A button stays a button even if it has a bitmap; the bitmap decides between tile and
        // menu row for the others.
        if (item.button)
            m_oBrush.text(place.inset(MARGIN), item.text, {LINE_TEXT, MEDIUM, ink, CENTRE});
        else if (item.bitmap != RSC::BitmapManagerC::NO_BITMAP)
            paintTile(item, place, ink);
        else
            paintMenuRow(item, place, ink);
    }

    ColourT quietInk(const ScreenT::ItemT& item) const
    {
        return !item.enabled ? look::OFF : item.selected ? look::ON_ACCENT : look::LABEL;
    }

    static StringC digitOf(const ScreenT::ItemT& item)
    {
        return item.digit ? StringC().Format("%d", item.digit) : StringC();
    }

    void paintMenuRow(const ScreenT::ItemT& item, const PlaceT& place, ColourT ink)
    {
        constexpr double DIGIT_WIDTH = 12;
        // The name starts behind the digit's column even when there is no digit, so the names of
        // all rows line up.
        const double x = place.x + MARGIN + 3;
        m_oBrush.text({x, place.y, DIGIT_WIDTH, place.height}, digitOf(item),
                      {SMALL_TEXT, REGULAR, quietInk(item)});
        m_oBrush.text({x + DIGIT_WIDTH, place.y, place.right() - x - DIGIT_WIDTH - MARGIN, place.height},
                      item.text, {10, MEDIUM, ink});
    }

    void paintTile(const ScreenT::ItemT& item, const PlaceT& place, ColourT ink)
    {
        const ColourT picture = item.enabled && !item.selected ? look::ACCENT : ink;
        if (item.text.IsEmpty()) {
            paintPicture(m_oBrush, place.inset(3, 3), item.bitmap, picture);
            return;
        }
        constexpr double TEXT_HEIGHT = 16;
        constexpr double GAP = 3;
        // Leaves one gap above the picture, one between picture and text, and one below. A tile 50
        // high gets a picture of 25 that starts at 3; at 60 there would be 35, so the limit of 34
        // holds and the start moves to 3.5.
        const double size = std::min(34.0, place.height - TEXT_HEIGHT - 3 * GAP);
        const double top = place.y + (place.height - size - GAP - TEXT_HEIGHT) / 2;
        paintPicture(m_oBrush, {place.x, top, place.width, size}, item.bitmap, picture);

        const StringC digit = digitOf(item);
        const BrushC::StyleT digitStyle{SMALL_TEXT, REGULAR, quietInk(item), LEFT};
        const BrushC::StyleT textStyle{LINE_TEXT, BOLD, ink, LEFT};
        const double digitWidth = digit.IsEmpty() ? 0 : m_oBrush.widthOf(digit, digitStyle) + GAP;
        // The 0.1 keeps rounding from shortening a text that just fits. Digit and text are then
        // centred together as one group, and a long text is cut so that 10 of the tile's width
        // stay free.
        const double textWidth =
            std::min(m_oBrush.widthOf(item.text, textStyle) + 0.1, place.width - digitWidth - 10);
        const double x = place.x + (place.width - digitWidth - textWidth) / 2;
        const double y = top + size + GAP;
        m_oBrush.text({x, y, digitWidth, TEXT_HEIGHT}, digit, digitStyle);
        m_oBrush.text({x + digitWidth, y, textWidth, TEXT_HEIGHT}, item.text, textStyle);
    }

    void paintList(const ScreenT::ListT& list)
    {
        const PlaceT place(list.rect);
        if (!list.headings.empty())
            m_oBrush.fill({place.x, place.y, place.width, double(list.headings.front().rect.height)},
                          look::HEADINGS);
        for (const auto& heading : list.headings)
            m_oBrush.text(PlaceT(heading.rect).inset(MARGIN), heading.text,
                          {7.4, BOLD, look::LABEL, heading.right ? RIGHT : LEFT});
        for (size_t i = 0; i < list.rows.size(); ++i)
            paintRow(list, list.rows[i], static_cast<int>(i) == list.selected);
        // When the rows leave no room below, the lower arrow stands on the last row.
        const bool isOnMarked = !list.rows.empty() && list.selected + 1 == std::ssize(list.rows) &&
                                PlaceT(list.rows.back().rect).bottom() > place.bottom() - 6;
        // The 6 in the test above is the distance at which paintArrows sets the middle of the
        // lower arrow from the bottom. Both have to change together, or the arrow gets the wrong
        // colour on a marked row.
        paintArrows(inMargin(place), list, false, isOnMarked);
        if (!list.search.IsEmpty())
            paintSearch(place, list.search);
    }

    /** What the user has typed to find a row. */
    void paintSearch(const PlaceT& list, const StringC& search)
    {
        constexpr BrushC::StyleT STYLE{SMALL_TEXT, BOLD, look::NOTICE_INK, LEFT};
        const double width = std::min(m_oBrush.widthOf(search, STYLE) + 0.1, list.width / 2);
        // The box ends 14 before the right edge of the list and 2 above its bottom, which leaves
        // the corner with the lower arrow free. Long input is held to half the list's width.
        const PlaceT place(list.right() - width - 26, list.bottom() - 15, width + 12, 13);
        m_oBrush.fill(place, look::NOTICE, 2);
        m_oBrush.text(place.inset(6), search, STYLE);
    }

    void paintRow(const ScreenT::ListT& list, const ScreenT::ListT::RowT& row, bool selected)
    {
        const PlaceT place(row.rect);
        if (selected)
            m_oBrush.fill(place, look::ACCENT);
        else
            m_oBrush.fill({place.x, place.bottom() - 0.5, place.width, 0.5}, look::SOFT_LINE);
        const ColourT ink = selected ? look::WHITE : look::INK;
        for (size_t i = 0; i < row.cells.size(); ++i) {
            const bool headed = i < list.headings.size();
            // A cell takes its column's left edge and width from the heading, but its height from
            // the row. A cell beyond the last heading gets the width of the whole row and stands
            // on the left.
            const PlaceT column(headed ? list.headings[i].rect : row.rect);
            PlaceT cell = PlaceT(column.x, place.y, column.width, place.height).inset(MARGIN);
            // markOf answers 0 for no mark. The mark takes 11 from the right of the cell before
            // the text is placed, so they do not overlap.
            if (const unsigned mark = markOf(row.cells[i])) {
                m_oBrush.icon(cell.right() - 4, place.y + place.height / 2, mark, 9, ink);
                cell.width -= 11;
            }
            const bool right = headed && list.headings[i].right;
            const StringC& text = row.cells[i].text;
            // Only numbers with decimals get their thousands parted: others may be codes.
            const bool measured =
                right && std::wstring_view(text.Str()).find(L'.') != std::wstring_view::npos;
            m_oBrush.text(cell, measured ? partThousands(text) : text,
                          {LINE_TEXT, selected ? BOLD : REGULAR, ink, right ? RIGHT : LEFT});
        }
    }

    static unsigned markOf(const ScreenT::ListT::CellT& cell)
    {
        return cell.mark == GUI::TextCtrlC::AO_StakedOut       ? glyph::DONE
               : cell.mark == GUI::TextCtrlC::AO_HasAttributes ? glyph::NOTE
                                                               : 0;
    }

    void paintMessage()
    {
        const StringC& text = m_oScreen.pageMessage.IsEmpty() ? m_oScreen.message : m_oScreen.pageMessage;
        if (text.IsEmpty())
            return;
        const PlaceT place(0, GUI::MESSAGE_TOP, WIDTH, GUI::KEYS_TOP - GUI::MESSAGE_TOP);
        m_oBrush.fill(place, look::NOTICE);
        const PlaceT room = place.inset(MARGIN);
        // What was added last, such as that the next id exists, has to be read.
        BrushC::StyleT style{8.6, MEDIUM, look::NOTICE_INK, LEFT, PANGO_ELLIPSIZE_MIDDLE};
        const double free = room.width - m_oBrush.text(room, text, style);
        constexpr double GAP = 8;
        // The page's message comes first, and the other one joins it on the right if it fits with
        // its gap. With 120 free, a message of 110 needs 118 and is shown; one of 115 needs 123
        // and is left out.
        if (m_oScreen.isMessageLater && m_oBrush.widthOf(m_oScreen.message, style) + GAP <= free) {
            style.align = RIGHT;
            m_oBrush.text(room, m_oScreen.message, style);
        }
    }

    void paintBox(const ScreenT::BoxT& box)
    {
        constexpr double HEAD = 18;
        constexpr double EDGE = 10;
        constexpr BrushC::StyleT TEXT{LINE_TEXT, REGULAR, look::INK, LEFT};
        using TypeT = GUI::MessageDialogC;
        const ColourT head = box.type == TypeT::MT_INFORMATION || box.type == TypeT::MT_HELP ? look::ACCENT
                             : box.type == TypeT::MT_PLAIN                                   ? look::KEY
                                                                                             : look::ALERT;
        m_oBrush.fill({0, 0, WIDTH, GUI::KEYS_TOP}, look::INK, 0, 0.5);
        const PlaceT given(box.rect);
        // Width and style must be the same as in the paragraph below, otherwise the text breaks
        // differently and no longer fits the height of the box.
        const double textHeight = m_oBrush.heightOf(box.text, given.width - 2 * EDGE, TEXT);
        const double height = HEAD + textHeight + 2 * EDGE;
        // The box is as high as its text needs and is centred on the given place: 40 of text make
        // 78, and in a place 100 high at 60 it starts at 71. A very high box stops one head above
        // the title bar and grows downwards from there.
        const double y = std::max(given.y + (given.height - height) / 2, GUI::TITLE_TOP - HEAD);
        const PlaceT place(given.x, y, given.width, height);
        m_oBrush.fill({place.x, place.y + 2.5, place.width, height}, look::INK, 4, 0.35);
        m_oBrush.fill(place, head, 4);
        m_oBrush.fill({place.x + 1, y + HEAD, place.width - 2, height - HEAD - 1}, look::WHITE, 3);
        // The white body has round corners, but it should meet the coloured head in a straight
        // line. This strip fills its two upper corners and leaves the lower ones round.
        m_oBrush.fill({place.x + 1, y + HEAD, place.width - 2, 4}, look::WHITE);
        const StringC number = box.number ? StringC().Format("%lu", box.number) : StringC();
        m_oBrush.text({place.x + EDGE, y, place.width - 60, HEAD}, box.title, {LINE_TEXT, BOLD, look::WHITE});
        m_oBrush.text({place.right() - 50 - EDGE, y, 50, HEAD}, number, {8.6, REGULAR, look::WHITE, RIGHT});
        m_oBrush.paragraph({place.x + EDGE, y + HEAD + EDGE, place.width - 2 * EDGE, textHeight}, box.text,
                           TEXT);
    }

    void paintHourglass()
    {
        constexpr double SIZE = 44;
        const PlaceT place((WIDTH - SIZE) / 2, (GUI::TITLE_TOP + GUI::KEYS_TOP - SIZE) / 2, SIZE, SIZE);
        m_oBrush.fill(place, look::INK, 8, 0.88);
        m_oBrush.icon(place.x + SIZE / 2, place.y + SIZE / 2, glyph::HOURGLASS, 26, look::NOTICE);
    }

    void paintKeys()
    {
        // Six keys at this distance end near 297 on a screen 320 wide. The rest belongs to the
        // shift sign, whose middle at 309 is about halfway between there and the edge.
        constexpr double PITCH = 49.4;
        constexpr double KEYS_HEIGHT = HEIGHT - GUI::KEYS_TOP;
        m_oBrush.fill({0, GUI::KEYS_TOP, WIDTH, KEYS_HEIGHT}, look::KEY_BAR);
        for (size_t i = 0; i < 6; ++i) {
            const ScreenT::KeyT& key = m_oScreen.keys[i];
            const PlaceT place(1 + static_cast<double>(i) * PITCH, GUI::KEYS_TOP + 1.4, PITCH - 1.2,
                               KEYS_HEIGHT - 2.8);
            m_oBrush.fill(place, key.text.IsEmpty() || !key.enabled ? look::NO_KEY : look::KEY, 1.2);
            // A single sign, such as a plus, would be lost at the size of words.
            const double size = key.text.GetLength() == 1 ? 13 : 8;
            m_oBrush.text(place.inset(2), key.text,
                          {size, BOLD, key.enabled ? look::WHITE : look::OFF, CENTRE});
        }
        m_oBrush.icon(WIDTH - 11, GUI::KEYS_TOP + KEYS_HEIGHT / 2, glyph::SHIFT, 11, look::WHITE);
    }

    BrushC m_oBrush;
    const ScreenT& m_oScreen;
    const StatusT& m_oStatus;
};

}  // namespace

void paintScreen(cairo_t* target, const GUI::ScreenT& screen, const StatusT& status)
{
    ScreenPainterC(target, screen, status).paint();
}

StringC partThousands(const StringC& text)
{
    constexpr wchar_t THIN_BLANK = L'\u2005';
    std::wstring number = text.Str();
    const size_t first = number.find_first_of(L"0123456789");
    const size_t point = std::min(number.find(L'.'), number.size());
    // Just digits and points may follow the first digit, and nothing but one sign may precede it.
    // "12:30" and "N1234" therefore come back unchanged, as does a text without digits, for which
    // first is npos and fails the test against 1.
    const bool plain = number.find_first_not_of(L"0123456789.", first) == std::wstring::npos && first <= 1 &&
                       (first == 0 || number[0] == L'-' || number[0] == L'+');
    if (!plain)
        return text;
    // Goes from the point to the left, so an inserted blank does not shift the places still to
    // come. "1234567.89" gets blanks at 4 and then at 1 and becomes "1 234 567.89". Counting from
    // first leaves out the sign, so "-123" gets no blank after its minus. Decimals are not parted.
    for (size_t place = point; place > first + 3; place -= 3)
        number.insert(place - 3, 1, THIN_BLANK);
    return number;
}

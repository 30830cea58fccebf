#include "Painter.h"

#include "Brush.h"
#include "GUI_MessageDialog.h"
#include "Icons.h"

namespace {

using GUI::RectT;
using GUI::ScreenT;

constexpr double MARGIN = 6;
constexpr double WIDTH = GUI::SCREEN_WIDTH;
constexpr double HEIGHT = GUI::SCREEN_HEIGHT;
constexpr double LINE_TEXT = 9.6;
constexpr double SMALL_TEXT = 8;
constexpr double UNIT_WIDTH = 26;

class ScreenPainterC {
public:
    ScreenPainterC(cairo_t* target, const ScreenT& screen, const StatusT& status)
        : m_oBrush(target), m_oScreen(screen), m_oStatus(status)
    {
    }

    void paint()
    {
        m_oBrush.fill(0, 0, WIDTH, HEIGHT, look::PAPER);
        paintStatus();
        paintTitle();
        paintTabs();
        for (const auto& text : m_oScreen.texts)
            paintText(text);
        for (const auto& line : m_oScreen.lines)
            paintLine(line);
        for (const auto& item : m_oScreen.items)
            paintItem(item);
        if (m_oScreen.list)
            paintList(*m_oScreen.list);
        for (const auto& drawing : m_oScreen.drawings)
            paintDrawing(drawing);
        for (const auto& line : m_oScreen.lines)
            if (!line.choices.empty())
                paintChoices(line);
        paintMessage();
        if (m_oScreen.box)
            paintBox(*m_oScreen.box);
        paintKeys();
    }

private:
    void paintStatus()
    {
        m_oBrush.fill(0, 0, WIDTH, GUI::TITLE_TOP, look::INK);
        constexpr double MIDDLE = GUI::TITLE_TOP / 2.0;
        double x = 12;
        const auto item = [&](unsigned glyph, const StringC& text, ColourT colour) {
            m_oBrush.icon(x, MIDDLE, glyph, 11, colour);
            x += 9 + m_oBrush.text(x + 8, 0, 60, GUI::TITLE_TOP, text, {9, REGULAR, colour, LEFT}) + 16;
        };
        if (m_oScreen.hourglass) {
            m_oBrush.icon(x, MIDDLE, glyph::HOURGLASS, 12, look::NOTICE);
        } else if (!m_oScreen.icons.empty()) {
            item(glyph::POSITION, m_oStatus.solution, m_oStatus.good ? look::GOOD : look::WHITE);
            item(glyph::SATELLITES, StringC().Format("%d", m_oStatus.satellites), look::WHITE);
            if (m_oStatus.age >= 0)
                item(glyph::CORRECTIONS, StringC().Format("%.1f s", m_oStatus.age), look::WHITE);
            item(m_oStatus.card ? glyph::CARD : glyph::NO_CARD,
                 m_oStatus.card ? StringC().Format("%d %%", m_oStatus.memory) : StringC("-"), look::WHITE);
        }
        const StringC battery = StringC().Format("%d %%", m_oStatus.battery);
        const double width =
            m_oBrush.text(WIDTH - 50, 0, 44, GUI::TITLE_TOP, battery, {9, REGULAR, look::WHITE, RIGHT});
        m_oBrush.icon(WIDTH - MARGIN - width - 7, MIDDLE, glyph::BATTERY, 11,
                      m_oStatus.battery <= 10 ? look::NOTICE : look::WHITE);
        m_oBrush.text(WIDTH - 100, 0, 100 - MARGIN - width - 18, GUI::TITLE_TOP, m_oStatus.time,
                      {9, REGULAR, look::WHITE, RIGHT});
    }

    void paintTitle()
    {
        constexpr double TITLE_HEIGHT = GUI::TABS_TOP - GUI::TITLE_TOP;
        m_oBrush.fill(0, GUI::TITLE_TOP, WIDTH, TITLE_HEIGHT, look::ACCENT);
        double x = MARGIN;
        if (!m_oScreen.caption.IsEmpty())
            x += 4 + m_oBrush.text(x, GUI::TITLE_TOP, WIDTH / 2, TITLE_HEIGHT, m_oScreen.caption,
                                   {LINE_TEXT, REGULAR, colour(0xC9DFE7), LEFT});
        m_oBrush.text(x, GUI::TITLE_TOP, WIDTH - x - MARGIN, TITLE_HEIGHT, m_oScreen.title,
                      {LINE_TEXT, BOLD, look::WHITE, LEFT});
    }

    void paintTabs()
    {
        if (m_oScreen.tabs.empty())
            return;
        m_oBrush.fill(0, GUI::TABS_TOP, WIDTH, GUI::PAGE_TOP - GUI::TABS_TOP, look::TABS);
        for (size_t i = 0; i < m_oScreen.tabs.size(); ++i) {
            const auto& [text, rect] = m_oScreen.tabs[i];
            const bool active = static_cast<int>(i) == m_oScreen.tab;
            if (active)
                m_oBrush.fill(rect.x, rect.y, rect.width, rect.height, look::PAPER);
            m_oBrush.text(rect.x + 2, rect.y, rect.width - 4, rect.height, text,
                          {SMALL_TEXT, active ? BOLD : REGULAR, active ? look::ACCENT : look::INK, CENTRE});
        }
    }

    void paintText(const ScreenT::TextT& text)
    {
        const RectT& rect = text.rect;
        const ColourT ink = text.enabled ? look::INK : look::GREY;
        if (text.box) {
            m_oBrush.frame(rect.x, rect.y, rect.width, rect.height, look::SOFT_LINE, 2);
            m_oBrush.paragraph(rect.x + 4, rect.y + 3, rect.width - 8, text.text, {9, REGULAR, ink, LEFT});
            return;
        }
        m_oBrush.text(rect.x + (text.align == LEFT ? MARGIN : 0), rect.y, rect.width - MARGIN, rect.height,
                      text.text, {LINE_TEXT, REGULAR, ink, static_cast<AlignT>(text.align)});
    }

    void paintLine(const ScreenT::LineT& line)
    {
        const RectT& rect = line.rect;
        if (line.kind == ScreenT::LineT::SEPARATOR) {
            m_oBrush.fill(rect.x + MARGIN, rect.y + rect.height / 2.0, rect.width - 2 * MARGIN, 0.6,
                          look::SOFT_LINE);
            return;
        }
        const bool grey = line.state == 0;
        const double colon = line.colon > 0 ? line.colon : MARGIN;
        const double labelWidth = line.colon > 0 ? colon - MARGIN - 3 : 0;
        if (line.kind == ScreenT::LineT::HEADING) {
            m_oBrush.text(rect.x + MARGIN, rect.y, rect.width - 2 * MARGIN, rect.height, line.label,
                          {LINE_TEXT, BOLD, grey ? look::GREY : look::INK, LEFT});
            return;
        }
        m_oBrush.text(rect.x + MARGIN, rect.y, labelWidth, rect.height, line.label,
                      {LINE_TEXT, REGULAR, grey ? look::GREY : look::LABEL, LEFT});
        paintValue(line, rect.x + colon, rect.width - colon - MARGIN);
    }

    void paintValue(const ScreenT::LineT& line, double x, double width)
    {
        const double y = line.rect.y + 1.5;
        const double height = line.rect.height - 3.0;
        const bool editing = line.cursor >= 0;
        const bool filled = line.focus && !editing;
        if (filled)
            m_oBrush.fill(x, y, width, height, look::ACCENT, 1.5);
        else if (line.state == 3)
            m_oBrush.frame(x, y, width, height, editing ? look::ACCENT : colour(0xC4D0D7), 1.5,
                           editing ? 1.2 : 0.6);
        const ColourT ink = line.colour >= 0  ? colour(static_cast<unsigned>(line.colour))
                            : filled          ? look::WHITE
                            : line.state == 0 ? look::GREY
                            : line.warning    ? look::ALERT
                                              : look::INK;
        if (line.slider >= 0)
            m_oBrush.fill(x + line.slider * (width - 4), y, 4, height, filled ? look::WHITE : look::ACCENT,
                          1.5);
        const double room = width - 8 - (line.unit.IsEmpty() ? 0 : UNIT_WIDTH);
        m_oBrush.text(x + 4, y, room, height, line.value, {LINE_TEXT, BOLD, ink, LEFT});
        if (!line.unit.IsEmpty())
            m_oBrush.text(x + width - UNIT_WIDTH - 4, y, UNIT_WIDTH, height, line.unit,
                          {SMALL_TEXT + 0.6, REGULAR, filled ? colour(0xC9DFE7) : look::LABEL, RIGHT});
        if (editing) {
            const double at = m_oBrush.widthOf(line.value.Left(line.cursor), {LINE_TEXT, BOLD, ink, LEFT});
            m_oBrush.fill(x + 4 + std::min(at, room), y + 2, 0.9, height - 4, look::ACCENT);
        }
    }

    void paintChoices(const ScreenT::LineT& line)
    {
        const RectT& rect = line.choicesRect;
        const double width = rect.width - MARGIN;
        const double row = double(rect.height) / static_cast<double>(line.choices.size());
        m_oBrush.fill(rect.x + 1, rect.y + 2, width, rect.height, look::INK, 2, 0.18);
        m_oBrush.fill(rect.x, rect.y, width, rect.height, look::PAPER, 2);
        m_oBrush.frame(rect.x, rect.y, width, rect.height, look::ACCENT, 2, 0.8);
        for (size_t i = 0; i < line.choices.size(); ++i) {
            const bool marked = static_cast<int>(i) == line.choice;
            const double top = rect.y + static_cast<double>(i) * row;
            const ColourT ink = i < line.choiceColours.size()
                                    ? colour(static_cast<unsigned>(line.choiceColours[i]))
                                : marked ? look::WHITE
                                         : look::INK;
            if (marked)
                m_oBrush.fill(rect.x + 1, top + 1, width - 2, row - 2, look::ACCENT, 1.5);
            m_oBrush.text(rect.x + 5, top, width - 18, row, line.choices[i],
                          {LINE_TEXT, marked ? BOLD : REGULAR, ink, LEFT});
        }
        const double right = rect.x + width - 7;
        if (line.moreAbove)
            m_oBrush.icon(right, rect.y + 8, glyph::UP, 10, look::LABEL);
        if (line.moreBelow)
            m_oBrush.icon(right, rect.y + rect.height - 8, glyph::DOWN, 10, look::LABEL);
    }

    void paintItem(const ScreenT::ItemT& item)
    {
        const RectT& rect = item.rect;
        const ColourT ink = item.selected ? look::WHITE : item.enabled ? look::INK : look::GREY;
        const ColourT quiet = item.selected ? colour(0xC9DFE7) : item.enabled ? look::LABEL : look::GREY;
        const ColourT fill = item.enabled ? look::ACCENT : colour(0x7D8D97);
        const StringC digit = item.digit ? StringC().Format("%d", item.digit) : StringC();
        const unsigned glyph = glyphOf(item.bitmap);
        if (item.selected)
            m_oBrush.fill(rect.x + 2, rect.y + 1, rect.width - 4, rect.height - 2, fill, 3);
        if (!glyph) {
            m_oBrush.text(rect.x + MARGIN + 2, rect.y, 12, rect.height, digit,
                          {SMALL_TEXT, REGULAR, quiet, LEFT});
            m_oBrush.text(rect.x + MARGIN + 14, rect.y, rect.width - 30, rect.height, item.text,
                          {LINE_TEXT + 0.4, MEDIUM, ink, LEFT});
            return;
        }
        const double middle = rect.x + rect.width / 2.0;
        const double textTop = rect.y + rect.height * 0.66;
        m_oBrush.icon(middle, rect.y + rect.height * 0.4, glyph, 34,
                      item.selected  ? look::WHITE
                      : item.enabled ? look::ACCENT
                                     : look::GREY);
        const double digitWidth =
            digit.IsEmpty() ? 0 : m_oBrush.widthOf(digit, {SMALL_TEXT, REGULAR, quiet, LEFT}) + 3;
        const double width = std::min<double>(m_oBrush.widthOf(item.text, {LINE_TEXT, BOLD, ink, LEFT}),
                                              rect.width - digitWidth - 8);
        const double left = middle - (width + digitWidth) / 2;
        m_oBrush.text(left, textTop, digitWidth, 16, digit, {SMALL_TEXT, REGULAR, quiet, LEFT});
        m_oBrush.text(left + digitWidth, textTop, width + 1, 16, item.text, {LINE_TEXT, BOLD, ink, LEFT});
    }

    void paintList(const ScreenT::ListT& list)
    {
        if (!list.headings.empty()) {
            const RectT& first = list.headings.front().rect;
            m_oBrush.fill(list.rect.x, first.y, list.rect.width, first.height, colour(0xEDF3F6));
        }
        for (const auto& heading : list.headings)
            m_oBrush.text(heading.rect.x + MARGIN, heading.rect.y, heading.rect.width - 1.5 * MARGIN,
                          heading.rect.height, heading.text,
                          {7.4, BOLD, look::LABEL, heading.right ? RIGHT : LEFT});
        for (size_t i = 0; i < list.rows.size(); ++i)
            paintRow(list, list.rows[i], static_cast<int>(i) == list.selected);
        const double right = list.rect.x + list.rect.width - 6;
        if (list.moreAbove)
            m_oBrush.icon(right, list.rect.y + 20, glyph::UP, 10, look::LABEL);
        if (list.moreBelow)
            m_oBrush.icon(right, list.rect.y + list.rect.height - 6, glyph::DOWN, 10, look::LABEL);
        if (!list.search.IsEmpty())
            m_oBrush.text(list.rect.x, list.rect.y + list.rect.height - 14, list.rect.width - 20, 13,
                          list.search, {SMALL_TEXT, BOLD, look::ACCENT, RIGHT});
    }

    void paintRow(const ScreenT::ListT& list, const ScreenT::ListT::RowT& row, bool selected)
    {
        if (selected)
            m_oBrush.fill(row.rect.x, row.rect.y, row.rect.width, row.rect.height, look::ACCENT);
        else
            m_oBrush.fill(row.rect.x, row.rect.y + row.rect.height - 0.5, row.rect.width, 0.5,
                          look::SOFT_LINE);
        for (size_t i = 0; i < row.cells.size(); ++i) {
            const bool headed = i < list.headings.size();
            const RectT place = headed ? list.headings[i].rect : row.rect;
            m_oBrush.text(place.x + MARGIN, row.rect.y, place.width - 1.5 * MARGIN, row.rect.height,
                          row.cells[i].text,
                          {LINE_TEXT, selected ? BOLD : REGULAR, selected ? look::WHITE : look::INK,
                           headed && list.headings[i].right ? RIGHT : LEFT});
        }
    }

    void paintDrawing(const ScreenT::DrawingT& drawing)
    {
        cairo_t* const target = m_oBrush.target();
        const RectT& rect = drawing.rect;
        cairo_save(target);
        cairo_rectangle(target, rect.x, rect.y, rect.width, rect.height);
        cairo_clip(target);
        cairo_translate(target, rect.x, rect.y);
        for (const auto& stroke : drawing.strokes)
            paintStroke(stroke, rect);
        cairo_restore(target);
        if (drawing.frame)
            m_oBrush.frame(rect.x, rect.y, rect.width, rect.height, look::SOFT_LINE);
    }

    static ColourT paletteOf(int entry)
    {
        // Entry 15 erases; the other low ones are shades of ink.
        return entry == 15 ? look::PAPER : entry == 0 ? look::INK : look::ACCENT;
    }

    void paintStroke(const ScreenT::StrokeT& stroke, const RectT& rect)
    {
        cairo_t* const target = m_oBrush.target();
        const auto at = [&stroke](size_t i) {
            return i < stroke.points.size() ? stroke.points[i] : GUI::PointT();
        };
        const ColourT ink = paletteOf(stroke.colour);
        cairo_set_source_rgb(target, ink.red, ink.green, ink.blue);
        cairo_set_line_width(target, stroke.width);
        switch (stroke.kind) {
        case ScreenT::StrokeT::BITMAP: {
            const unsigned glyph = glyphOf(stroke.bitmap);
            const double size = std::min(rect.width, rect.height) * 0.7;
            if (glyph)
                m_oBrush.icon(rect.width / 2.0, rect.height / 2.0, glyph, size, look::ACCENT);
            return;
        }
        case ScreenT::StrokeT::TEXT:
            m_oBrush.text(at(0).x, at(0).y, rect.width - at(0).x, 12, stroke.text,
                          {SMALL_TEXT, REGULAR, ink, LEFT});
            return;
        case ScreenT::StrokeT::CIRCLE:
        case ScreenT::StrokeT::DISC:
        case ScreenT::StrokeT::ARC: {
            constexpr double TURN = 6.28318530717958647692;
            const bool arc = stroke.kind == ScreenT::StrokeT::ARC;
            cairo_new_path(target);
            cairo_arc(target, at(0).x, at(0).y, at(1).x, arc ? stroke.from : 0, arc ? stroke.to : TURN);
            break;
        }
        default:
            cairo_new_path(target);
            for (const GUI::PointT& point : stroke.points)
                cairo_line_to(target, point.x, point.y);
        }
        if (stroke.kind == ScreenT::StrokeT::DISC || stroke.kind == ScreenT::StrokeT::POLYGON)
            cairo_fill(target);
        else
            cairo_stroke(target);
    }

    void paintMessage()
    {
        const StringC& text = m_oScreen.pageMessage.IsEmpty() ? m_oScreen.message : m_oScreen.pageMessage;
        if (text.IsEmpty())
            return;
        constexpr double MESSAGE_HEIGHT = GUI::KEYS_TOP - GUI::MESSAGE_TOP;
        m_oBrush.fill(0, GUI::MESSAGE_TOP, WIDTH, MESSAGE_HEIGHT, look::NOTICE);
        m_oBrush.text(MARGIN, GUI::MESSAGE_TOP, WIDTH - 2 * MARGIN, MESSAGE_HEIGHT, text,
                      {8.6, MEDIUM, look::NOTICE_INK, LEFT});
    }

    void paintBox(const ScreenT::BoxT& box)
    {
        m_oBrush.fill(0, 0, WIDTH, GUI::KEYS_TOP, look::INK, 0, 0.48);
        constexpr double HEAD = 18;
        const double x = box.rect.x;
        const double width = box.rect.width;
        const double textHeight =
            m_oBrush.paragraph(0, 0, width - 18, box.text, {LINE_TEXT, REGULAR, look::INK, LEFT}, false);
        const double height = HEAD + textHeight + 20;
        const double y = std::max(4.0, std::min<double>(box.rect.y, GUI::KEYS_TOP - height - 6));
        using TypeT = GUI::MessageDialogC;
        const bool calm =
            box.type == TypeT::MT_INFORMATION || box.type == TypeT::MT_HELP || box.type == TypeT::MT_PLAIN;
        const ColourT head = calm ? look::ACCENT : look::ALERT;
        m_oBrush.fill(x, y + 2, width, height, look::INK, 4, 0.35);
        m_oBrush.fill(x, y, width, height, head, 4);
        m_oBrush.fill(x + 1, y + HEAD, width - 2, height - HEAD - 1, look::WHITE, 3);
        m_oBrush.fill(x + 1, y + HEAD, width - 2, 6, look::WHITE);
        m_oBrush.text(x + 8, y, width - 60, HEAD, box.title, {LINE_TEXT, BOLD, look::WHITE, LEFT});
        m_oBrush.text(x + width - 50, y, 42, HEAD, StringC().Format("%lu", box.number),
                      {8.6, REGULAR, colour(0xF6E2D4), RIGHT});
        m_oBrush.paragraph(x + 9, y + HEAD + 9, width - 18, box.text, {LINE_TEXT, REGULAR, look::INK, LEFT});
    }

    void paintKeys()
    {
        constexpr double KEYS_HEIGHT = HEIGHT - GUI::KEYS_TOP;
        constexpr double PITCH = 49.4;
        m_oBrush.fill(0, GUI::KEYS_TOP, WIDTH, KEYS_HEIGHT, look::KEY_BAR);
        for (int i = 0; i < 6; ++i) {
            const ScreenT::KeyT& key = m_oScreen.keys[static_cast<size_t>(i)];
            const double x = 1 + i * PITCH;
            const bool shown = !key.text.IsEmpty();
            m_oBrush.fill(x, GUI::KEYS_TOP + 1.5, PITCH - 1.2, KEYS_HEIGHT - 3,
                          shown ? look::KEY : colour(0x2A3A46), 1.2);
            m_oBrush.text(x + 1.5, GUI::KEYS_TOP, PITCH - 4.2, KEYS_HEIGHT, key.text,
                          {8, BOLD, key.enabled ? look::WHITE : colour(0x8496A2), CENTRE});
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

/*
 * Writes a screen as lines of plain text, from the title at the top to the function keys at the
 * bottom. Texts, lines and entries of the page are first described one by one and then sorted by
 * their place, while the list, the message box and the messages follow in a fixed order.
 * Throughout, "> " marks what has the focus or is selected, and "(off)" what is disabled. The
 * screen is only read.
 */
#include "ScreenText.h"

#include <map>

namespace {

using GUI::ScreenT;

std::string mark(bool marked) { return marked ? "> " : "  "; }

// Fills up with blanks but never cuts: a text longer than the width stays whole and pushes the
// rest of its line to the right. Blanks are added before the conversion, so the width counts
// characters of the StringC.
std::string padded(const StringC& text, int width)
{
    StringC result = text;
    while (result.GetLength() < width)
        result += L' ';
    return result.ToNarrow();
}

std::string describeLine(const ScreenT::LineT& line)
{
    constexpr int LABEL_WIDTH = 24;
    if (line.kind == ScreenT::LineT::SEPARATOR)
        return "  ----\n";
    if (line.kind == ScreenT::LineT::HEADING)
        return "  " + line.label.ToNarrow() + "\n";
    std::string text = mark(line.focus) + padded(line.label, LABEL_WIDTH) + " ";
    const std::string value = line.value.ToNarrow();
    text += line.state == 3 ? "[" + value + "]" : value;
    if (!line.unit.IsEmpty())
        text += " " + line.unit.ToNarrow();
    if (line.state == 0)
        text += " (off)";
    text += "\n";
    // Choices stand below their line, one to a row. The index is compared as an int, so a negative
    // choice marks none.
    for (size_t i = 0; i < line.choices.size(); ++i)
        text += "    " + mark(static_cast<int>(i) == line.choice) + line.choices[i].ToNarrow() + "\n";
    return text;
}

std::string describeItem(const ScreenT::ItemT& item)
{
    return mark(item.selected) + (item.digit ? std::to_string(item.digit) + " " : "") + item.text.ToNarrow() +
           (item.enabled ? "\n" : " (off)\n");
}

/** Texts, lines and entries from the top to the bottom, as they are read. */
std::string describePage(const ScreenT& screen)
{
    using PlaceT = std::pair<short, short>;
    // Sorted by y, then by x. Parts at the same place are all kept, in the order of their adding;
    // a map would drop the later ones.
    std::multimap<PlaceT, std::string> parts;
    const auto add = [&parts](const GUI::RectT& rect, std::string text) {
        parts.emplace(PlaceT(rect.y, rect.x), std::move(text));
    };
    for (const auto& text : screen.texts)
        add(text.rect, "  " + text.text.ToNarrow() + "\n");
    for (const auto& line : screen.lines)
        add(line.rect, describeLine(line));
    for (const auto& item : screen.items)
        add(item.rect, describeItem(item));
    std::string page;
    for (const auto& [place, text] : parts)
        page += text;
    return page;
}

std::string describeList(const ScreenT::ListT& list)
{
    std::string text = "  ";
    for (const auto& heading : list.headings)
        text += padded(heading.text, heading.rect.width / 8) + " ";
    text += "\n";
    for (size_t i = 0; i < list.rows.size(); ++i) {
        text += mark(static_cast<int>(i) == list.selected);
        for (size_t cell = 0; cell < list.rows[i].cells.size(); ++cell) {
            // Cells beyond the last heading get width 0 and so no padding; a heading 80 wide gives
            // 10 characters.
            const int width = cell < list.headings.size() ? list.headings[cell].rect.width / 8 : 0;
            text += padded(list.rows[i].cells[cell].text, width) + " ";
        }
        text += "\n";
    }
    return text;
}

std::string describeKeys(const ScreenT& screen)
{
    std::string text;
    for (size_t i = 0; i < screen.keys.size(); ++i) {
        if (screen.keys[i].text.IsEmpty())
            continue;
        // The name comes from the index, so empty keys that are skipped do not shift the others:
        // index 2 is F3, index 8 is SF3.
        const std::string name = (i < 6 ? "F" : "SF") + std::to_string(i % 6 + 1);
        text += (text.empty() ? "" : "  ") + name + " " + screen.keys[i].text.ToNarrow();
        if (!screen.keys[i].enabled)
            text += " (off)";
    }
    return text + "\n";
}

}  // namespace

std::string describe(const GUI::ScreenT& screen)
{
    std::string text = screen.caption.IsEmpty() ? "" : screen.caption.ToNarrow() + " | ";
    text += screen.title.ToNarrow() + "\n";
    for (size_t i = 0; i < screen.tabs.size(); ++i) {
        const std::string tab = screen.tabs[i].text.ToNarrow();
        text += (i ? "  " : "") + (static_cast<int>(i) == screen.tab ? "[" + tab + "]" : tab);
    }
    text += screen.tabs.empty() ? "" : "\n";
    text += describePage(screen);
    if (screen.list)
        text += describeList(*screen.list);
    if (screen.box) {
        const std::string number = screen.box->number ? " " + std::to_string(screen.box->number) : "";
        text += "== " + screen.box->title.ToNarrow() + number + ": " + screen.box->text.ToNarrow() + "\n";
    }
    for (const StringC& message : {screen.pageMessage, screen.message})
        if (!message.IsEmpty())
            text += "-- " + message.ToNarrow() + "\n";
    return text + describeKeys(screen);
}

#include "GUI_Help.h"

#include "GUI_Input.h"
#include "GUI_MessageDialog.h"
#include "Tokens/common.h"

#include <cwctype>

namespace GUI {

namespace {

constexpr double ROW_WIDTH = 300;
constexpr short ROW_HEIGHT = 14;
constexpr short TOP_MARGIN = 5;

/** Pixels that a character takes in the font of the screen, rather a little more, so that no row is too long.
 */
double WidthOf(wchar_t character)
{
    constexpr std::wstring_view NARROW = L"fijlrtI.,:;!'()/ ", WIDE = L"mwMW";
    return NARROW.find(character) != NARROW.npos                ? 3
           : WIDE.find(character) != WIDE.npos                  ? 8.3
           : std::iswupper(static_cast<std::wint_t>(character)) ? 6.8
                                                                : 5.7;
}

/** Where the first row ends: between words, or where the text begins a new line. */
size_t EndOfRow(std::wstring_view text)
{
    size_t space = 0;
    double width = 0;
    for (size_t place = 0; place < text.size(); ++place) {
        if (text[place] == L'\n')
            return place;
        if (text[place] == L' ')
            space = place;
        width += WidthOf(text[place]);
        if (width > ROW_WIDTH)
            return space ? space : place;
    }
    return text.size();
}

std::vector<StringC> RowsOf(const StringC& text)
{
    std::vector<StringC> rows;
    std::wstring_view rest = text.Str();
    while (!rest.empty()) {
        const size_t end = EndOfRow(rest);
        rows.emplace_back(std::wstring(rest.substr(0, end)));
        const bool breaks = end < rest.size() && (rest[end] == L' ' || rest[end] == L'\n');
        rest.remove_prefix(end + breaks);
    }
    return rows;
}

class HelpDialogC : public DialogC {
public:
    HelpDialogC(const StringC& title, const StringC& text) : m_vRows(RowsOf(text))
    {
        SetCaptionTok(BOX_HELP_TOK);
        SetTitleStr(title);
        SetFunctionKey(KEY_F1, BOX_OK_TOK);
    }

    void OnF1Pressed() override { Close(EC_KEY_BACK); }

    void arrange(const RectT& room) override
    {
        setRect(room);
        m_uVisible = static_cast<size_t>((room.height - TOP_MARGIN) / ROW_HEIGHT);
        m_uFirst = std::min(m_uFirst, last());
    }

    void writeTo(ScreenT& screen) override
    {
        const RectT room = GetSize();
        const size_t end = std::min(m_uFirst + m_uVisible, m_vRows.size());
        for (size_t row = m_uFirst; row < end; ++row) {
            const auto top =
                static_cast<short>(room.y + TOP_MARGIN + static_cast<short>(row - m_uFirst) * ROW_HEIGHT);
            screen.texts.push_back({static_cast<long>(row), m_vRows[row], {0, top, room.width, ROW_HEIGHT}});
        }
        screen.moreAbove = m_uFirst > 0;
        screen.moreBelow = end < m_vRows.size();
    }

    bool handleKey(wchar_t key) override
    {
        const size_t page = m_uVisible - 1;
        if (key == KEYCODE_UP || key == KEYCODE_PAGE_UP)
            m_uFirst -= std::min(m_uFirst, key == KEYCODE_UP ? 1 : page);
        else if (key == KEYCODE_DOWN || key == KEYCODE_PAGE_DOWN)
            m_uFirst = std::min(m_uFirst + (key == KEYCODE_DOWN ? 1 : page), last());
        else if (key == KEYCODE_ESC || key == KEYCODE_ENTER)
            Close(EC_KEY_BACK);
        return true;
    }

private:
    /** The first row when the text is scrolled to its end. */
    size_t last() const { return m_vRows.size() - std::min(m_uVisible, m_vRows.size()); }

    std::vector<StringC> m_vRows;
    size_t m_uFirst = 0;
    size_t m_uVisible = 1;
};

}  // namespace

void ShowHelp(const StringC& title, const StringC& text)
{
    HelpDialogC page(title, text);
    RunModal(page);
}

}  // namespace GUI

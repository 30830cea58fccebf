#include "GUI_Help.h"

#include "GUI_Input.h"
#include "GUI_MessageDialog.h"
#include "Tokens/common.h"

namespace GUI {

namespace {

constexpr size_t CHARACTERS_PER_ROW = 60;
constexpr short ROW_HEIGHT = 15;

/** Breaks between words; each line of the text begins a row. */
std::vector<StringC> RowsOf(const StringC& text)
{
    std::vector<StringC> rows;
    std::wstring rest = text.Str();
    while (!rest.empty()) {
        const size_t line = std::min(rest.find(L'\n'), rest.size());
        size_t end = line;
        if (line > CHARACTERS_PER_ROW) {
            end = rest.rfind(L' ', CHARACTERS_PER_ROW);
            if (end == std::wstring::npos || end == 0)
                end = CHARACTERS_PER_ROW;
        }
        rows.emplace_back(rest.substr(0, end));
        const bool breaks = end < rest.size() && (rest[end] == L' ' || rest[end] == L'\n');
        rest.erase(0, end + breaks);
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
        m_uVisible = static_cast<size_t>(room.height / ROW_HEIGHT);
        m_uFirst = std::min(m_uFirst, last());
    }

    void writeTo(ScreenT& screen) override
    {
        const RectT room = GetSize();
        const size_t end = std::min(m_uFirst + m_uVisible, m_vRows.size());
        for (size_t row = m_uFirst; row < end; ++row) {
            const auto top = static_cast<short>(room.y + static_cast<short>(row - m_uFirst) * ROW_HEIGHT);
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

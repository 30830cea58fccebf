/*
 * Puts texts on the screen: one control hands over its words as they are, the other breaks its
 * text into rows and shows the part that fits. The text box keeps its first visible row and column
 * as the scroll position. rows() works out the rows anew from the text and the current width at
 * each call, and the scroll methods limit the position by them. Keys move the position, and
 * writeTo() cuts out the visible part.
 */
#include "GUI_TextCtrl.h"

#include "GUI_Input.h"

#include <sstream>

namespace GUI {

namespace {

constexpr short LINE_HEIGHT = 17;

}  // namespace

// The string counts only when there is no token. The unnamed number is not used.
TextCtrlC::TextCtrlC(short x, short y, short width, unsigned short token, long, const StringC& text)
    : BaseCtrlC(x, y, width), m_oWords(token == WordsT::NO_TOKEN ? WordsT(text) : WordsT(token, 0))
{
    BaseCtrlC::SetCtrlState(CS_FocusUnable);
}

bool TextCtrlC::SetTextTok(unsigned short token, unsigned long application)
{
    m_oWords = {token, application};
    return true;
}

bool TextCtrlC::SetTextStr(const StringC& text)
{
    m_oWords = text;
    return true;
}

bool TextCtrlC::SetAlign(int align)
{
    // The test relies on AL_LEFT being the smallest and AL_RIGHT the largest value of the
    // alignments.
    if (align < AL_LEFT || align > AL_RIGHT)
        return false;
    m_iAlign = align;
    return true;
}

bool TextCtrlC::SetAttribute(int attribute)
{
    m_iAttribute = attribute;
    return true;
}

short TextCtrlC::GetMaxCharacterWidth(int font)
{
    return font == FONT_MICRO ? 5 : font == FONT_SMALL ? 7 : 9;
}

void TextCtrlC::writeTo(ScreenT& screen)
{
    ScreenT::TextT text;
    text.id = GetId();
    text.text = GetTextStr();
    text.rect = GetSize();
    text.align = m_iAlign;
    text.enabled = GetCtrlState() != CS_Disabled;
    screen.texts.push_back(text);
}

TextBoxCtrlC::TextBoxCtrlC(short x, short y, short width, short height, unsigned short token,
                           const StringC& text)
    : BaseCtrlC(x, y, width, height), m_sText(token == WordsT::NO_TOKEN ? text : StringC(0, token))
{
    BaseCtrlC::SetCtrlState(CS_ReadOnly);
}

bool TextBoxCtrlC::SetTextStr(const StringC& text)
{
    m_sText = text;
    ScrollToBeginning();
    return true;
}

void TextBoxCtrlC::EnableWrap(bool wrap)
{
    m_bWrap = wrap;
    // Wrapped rows are never wider than the box, so an offset to the side must not remain. The
    // number of rows changes as well, which is why scrollTo() limits the row again.
    m_iColumn = 0;
    scrollTo(m_iRow);
}

int TextBoxCtrlC::columns() const
{
    // A box 150 wide has 150 / 7 = 21 columns. With 0 columns, the wrapping loop in rows() would
    // not shorten a row that begins with a letter and would never end.
    return std::max(GetSize().width / TextCtrlC::GetMaxCharacterWidth(TextCtrlC::FONT_SMALL), 1);
}

int TextBoxCtrlC::visibleRows() const { return std::max(GetSize().height / LINE_HEIGHT, 1); }

std::vector<StringC> TextBoxCtrlC::rows() const
{
    std::vector<StringC> rows;
    std::wistringstream text(m_sText.Str());
    const auto width = static_cast<size_t>(columns());
    // An empty text gives no rows, and a line break at the very end adds none.
    for (std::wstring row; std::getline(text, row);) {
        while (m_bWrap && row.size() > width) {
            // A blank exactly at the width still counts, as it is not shown. With 10 columns,
            // "read the manual" breaks at place 8 into "read the" and "manual".
            const size_t blank = row.rfind(L' ', width);
            // Without a blank, or with one only at the very beginning, the row is cut at the full
            // width.
            const size_t end = blank == std::wstring::npos || blank == 0 ? width : blank;
            rows.push_back(row.substr(0, end));
            // The blank at the break is dropped, but a cut within a word must not lose a letter.
            row.erase(0, end == width && row[end] != L' ' ? end : end + 1);
        }
        rows.push_back(row);
    }
    return rows;
}

void TextBoxCtrlC::scrollTo(int row)
{
    m_iRow = std::clamp(row, 0, std::max(static_cast<int>(rows().size()) - visibleRows(), 0));
}

void TextBoxCtrlC::ScrollToBeginning()
{
    m_iRow = 0;
    m_iColumn = 0;
}

// The number of rows lies beyond the last allowed position, and scrollTo() brings it back so that
// the last rows fill the box.
void TextBoxCtrlC::ScrollToEnd() { scrollTo(static_cast<int>(rows().size())); }

void TextBoxCtrlC::ScrollLineUp(int lines) { scrollTo(m_iRow - lines); }

void TextBoxCtrlC::ScrollLineDown(int lines) { scrollTo(m_iRow + lines); }

void TextBoxCtrlC::ScrollScreenLeft() { m_iColumn = std::max(m_iColumn - columns() / 2, 0); }

void TextBoxCtrlC::ScrollScreenRight()
{
    int longest = 0;
    for (const StringC& row : rows())
        longest = std::max(longest, row.GetLength());
    // Moves by half a box and stops when the end of the longest row is in view: with 21 columns
    // and 50 letters the offsets are 10, 20 and 29.
    m_iColumn = std::min(m_iColumn + columns() / 2, std::max(longest - columns(), 0));
}

void TextBoxCtrlC::writeTo(ScreenT& screen)
{
    ScreenT::TextT text;
    text.id = GetId();
    text.rect = GetSize();
    text.enabled = GetCtrlState() != CS_Disabled;
    text.box = true;
    const std::vector<StringC> all = rows();
    const size_t first = static_cast<size_t>(m_iRow);
    const size_t last = std::min(all.size(), first + static_cast<size_t>(visibleRows()));
    for (size_t row = first; row < last; ++row)
        text.text += (row > first ? L"\n" : L"") + all[row].Mid(m_iColumn);
    screen.texts.push_back(text);
}

bool TextBoxCtrlC::handleKey(wchar_t key)
{
    const auto before = std::pair(m_iRow, m_iColumn);
    switch (key) {
    case KEYCODE_UP:
        ScrollLineUp();
        break;
    case KEYCODE_DOWN:
        ScrollLineDown();
        break;
    case KEYCODE_PAGE_UP:
        ScrollLineUp(visibleRows());
        break;
    case KEYCODE_PAGE_DOWN:
        ScrollLineDown(visibleRows());
        break;
    case KEYCODE_LEFT:
        ScrollScreenLeft();
        break;
    case KEYCODE_RIGHT:
        ScrollScreenRight();
        break;
    default:
        break;
    }
    // A key that cannot scroll the text any further moves the focus to the next control.
    return before != std::pair(m_iRow, m_iColumn);
}

}  // namespace GUI

#pragma once

#include "GUI_BaseCtrl.h"
#include "GUI_Words.h"

namespace GUI {

/** A text at a place, or the label of a line. */
class TextCtrlC : public BaseCtrlC {
public:
    /** A mark beside the text. */
    enum AddOnT { AO_None = 0, AO_StakedOut = 1, AO_HasAttributes = 5 };
    enum AlignT { AL_LEFT = 0, AL_CENTRE = 1, AL_RIGHT = 2 };
    enum AttributeT { AT_Plain = 0, AT_OutOfLimit = 4 };
    enum FontT { FONT_MICRO = 0, FONT_SMALL = 2, FONT_NORMAL = 4 };

    TextCtrlC() : TextCtrlC(0, 0, 0) {}
    /** The text counts when there is no token. */
    TextCtrlC(short x, short y, short width, unsigned short token = WordsT::NO_TOKEN, long = -1,
              const StringC& text = {});

    bool SetTextTok(unsigned short token, unsigned long application = 0);
    /** 65535 when the text was set as it is. */
    unsigned short GetTextTok() const { return m_oWords.token; }
    bool SetTextStr(const StringC& text);
    StringC GetTextStr() const { return m_oWords.shown(); }

    bool SetAlign(int align);
    bool SetAttribute(int attribute);
    int GetAttribute() const { return m_iAttribute; }

    /** Pixels. */
    static short GetMaxCharacterWidth(int font);

    void writeTo(ScreenT& screen) override;

private:
    WordsT m_oWords;
    int m_iAlign = AL_LEFT;
    int m_iAttribute = AT_Plain;
};

/** Several lines of text in a frame, to scroll through. */
class TextBoxCtrlC : public BaseCtrlC {
public:
    TextBoxCtrlC(short x, short y, short width, short height, unsigned short token = WordsT::NO_TOKEN,
                 const StringC& text = {});

    bool SetTextStr(const StringC& text);
    const StringC& GetTextStr() const { return m_sText; }

    /** Without wrapping, long lines are read by scrolling sideways. */
    void EnableWrap(bool wrap);
    void EnableHScroll(bool scroll) { EnableWrap(!scroll); }

    void ScrollToBeginning();
    void ScrollToEnd();
    void ScrollLineUp(int lines = 1);
    void ScrollLineDown(int lines = 1);
    void ScrollScreenLeft();
    void ScrollScreenRight();

    void writeTo(ScreenT& screen) override;
    bool handleKey(wchar_t key) override;

private:
    std::vector<StringC> rows() const;
    int columns() const;
    int visibleRows() const;
    void scrollTo(int row);

    StringC m_sText;
    bool m_bWrap = true;
    int m_iRow = 0;
    int m_iColumn = 0;
};

}  // namespace GUI

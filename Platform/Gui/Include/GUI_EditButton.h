#pragma once

#include "GUI_Edit.h"

namespace GUI {

/** A button with one or two lines of text. ENTER or a tap notifies NTF_BUTTON_PRESSED; typing changes the
 * second line. */
class EditButtonCtrlC : public EditStringCtrlC {
public:
    enum ButtonModeT { BM_Plain = 0, BM_Small = 1, BM_Code = 2 };

    EditButtonCtrlC(short x, short y, short width, ButtonModeT mode, bool secondLine);

    bool SetFirstLineStr(const StringC& text);
    const StringC& GetFirstLineStr() const { return m_sFirst; }
    bool SetSecondLineStr(const StringC& text) { return SetString(text); }
    StringC GetSecondLineStr() const { return GetString(); }
    bool GetShowSecondLine() const { return m_bSecondLine; }

    void writeTo(ScreenT& screen) override;
    bool handleKey(wchar_t key) override;
    void handleTap(PointT point) override;

private:
    StringC m_sFirst;
    bool m_bSecondLine;
};

}  // namespace GUI

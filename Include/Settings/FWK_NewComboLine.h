#pragma once

#include "GUI_ComboLine.h"

#include <functional>

namespace FWK {

/** A new line with its label. It belongs to the caller until a page takes it. */
inline GUI::ComboLineCtrlC* NewComboLine(GUI::InputControlT kind, unsigned short label, long id = 0)
{
    auto* const line = new GUI::ComboLineCtrlC(kind, id);
    line->GetTextCtrl()->SetTextTok(label);
    return line;
}

/** A text that the user only reads. */
inline GUI::ComboLineCtrlC* NewShownText(unsigned short label, const StringC& text = {}, long id = 0)
{
    GUI::ComboLineCtrlC* const line = NewComboLine(GUI::IC_String, label, id);
    line->GetStringInputCtrl()->SetString(text);
    line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    return line;
}

/** The same, asked for whenever it is painted: it follows units, formats and language that change while the
 * page is open. */
inline GUI::ComboLineCtrlC* NewFollowingText(unsigned short label, std::function<StringC()> text, long id = 0)
{
    class TextC : public GUI::EditStringCtrlC {
    public:
        explicit TextC(std::function<StringC()> text) : m_fText(std::move(text)) {}

    private:
        StringC shownText() const override { return m_fText(); }

        std::function<StringC()> m_fText;
    };
    GUI::ComboLineCtrlC* const line = NewShownText(label, StringC(), id);
    line->SetInputCtrl(new TextC(std::move(text)), GUI::IC_String);
    return line;
}

}  // namespace FWK

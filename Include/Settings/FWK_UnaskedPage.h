#pragma once

#include "GUI_Input.h"
#include "GUI_Reading.h"
#include "Tokens/Settings.h"
#include "UTL_Clock.h"

namespace FWK {

/** A question that opens by itself when the user stores a point, such as that about another code. Many users
 * type the id of the next point at once and have not seen the page. What they type is ignored, and from then
 * on F1 to F6 do not answer the question until the user has moved the mark with an arrow: otherwise a key
 * meant for the next point would give this one a wrong code. */
template <class PageT>
class UnaskedPageC : public PageT {
public:
    bool OnKeyPress(wchar_t key, bool pressed) override
    {
        if (!pressed)
            return true;
        const long long now = UTL::ClockC::Ticks();
        const bool isText = GUI::IsCharacterKey(key);
        const bool movesMark = key == GUI::KEYCODE_UP || key == GUI::KEYCODE_DOWN;
        // The keys right behind the typed id, such as DOWN to the next line, are meant for the next point
        // too.
        if (isText || now < m_llUnseen) {
            m_bIgnored = true;
            m_llUnseen = now + GUI::TIME_TO_LOOK_UP;
            this->ShowMsgTok(ARROW_BEFORE_ANSWER_TOK);
            return false;
        }
        // Whoever moves the mark after a pause has seen the page.
        m_bIgnored &= !movesMark;
        return true;
    }
    bool handleFunctionKey(FncKeys key) override
    {
        if (!m_bIgnored || key >= KEY_SHIFT_F1)
            return PageT::handleFunctionKey(key);
        m_llUnseen = 0;
        this->ShowMsgTok(ARROW_BEFORE_ANSWER_TOK);
        return true;
    }

private:
    bool m_bIgnored = false;
    /** Until this time arrows are meant for the next point, too: the user has not looked up since typing. */
    long long m_llUnseen = 0;
};

}  // namespace FWK

#pragma once

#include "GUI_Input.h"
#include "GUI_Reading.h"
#include "Tokens/Settings.h"
#include "UTL_Clock.h"

namespace FWK {

/** STORE opens it by itself, and the point waits for its answer: whoever types the next id at once has not
 * seen it. Until the mark is moved no key answers for them: later points would lack what was typed. */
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
        // What follows the next id without a look belongs to it, such as the way to the next code.
        if (isText || now < m_llUnseen) {
            m_bIgnored = true;
            m_llUnseen = now + GUI::TIME_TO_LOOK_UP;
            this->ShowMsgTok(ARROW_BEFORE_ANSWER_TOK);
            return false;
        }
        // Whoever moves the mark has seen it.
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
    /** Until then what is pressed belongs to the next point. */
    long long m_llUnseen = 0;
};

}  // namespace FWK

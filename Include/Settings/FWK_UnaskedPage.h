#pragma once

#include <utility>

#include "GUI_Input.h"
#include "Tokens/Settings.h"

namespace FWK {

/** STORE opens it by itself, and nothing is typed there: whoever types the next id at once has not seen it.
 * The F1 that was to use the id would only answer the page, and each further one do what the one before was
 * meant for. */
template <class PageT>
class UnaskedPageC : public PageT {
public:
    bool OnKeyPress(wchar_t key, bool pressed) override
    {
        if (pressed && GUI::IsCharacterKey(key)) {
            m_bTyped = true;
            this->ShowMsgTok(NOTHING_TYPED_HERE_TOK);
        }
        return true;
    }
    bool handleFunctionKey(FncKeys key) override
    {
        if (!std::exchange(m_bTyped, false) || key != KEY_F1)
            return PageT::handleFunctionKey(key);
        this->ShowMsgTok(NOTHING_TYPED_HERE_TOK);
        return true;
    }

private:
    bool m_bTyped = false;
};

}  // namespace FWK

#pragma once

#include "StringC.h"

namespace GUI {

/** Words on the screen: a text of the language files, in the language that the screen has by then, or one as
 * it is, which counts more. */
struct WordsT {
    static constexpr unsigned short NO_TOKEN = 65535;

    WordsT() = default;
    WordsT(unsigned short token, unsigned long application) : token(token), application(application) {}
    WordsT(const StringC& text) : text(text) {}

    StringC shown() const { return text.IsEmpty() ? StringC(application, token) : text; }

    unsigned short token = NO_TOKEN;
    unsigned long application = 0;
    StringC text;
};

}  // namespace GUI

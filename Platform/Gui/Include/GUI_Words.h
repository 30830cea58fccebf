#pragma once

#include "StringC.h"

namespace GUI {

/** Words on the screen: a text of the text files, shown in the language of the moment, or a fixed text. Where
 * both are given, the fixed text counts. */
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

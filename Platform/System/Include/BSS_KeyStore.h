#pragma once

#include "StringC.h"

#include <string>

namespace BSS::UTI {

/** Encrypts passwords before they are stored. The key belongs to the instrument: its texts mean nothing
 * elsewhere. */
class KeyStoreC {
public:
    /** A text that shows nothing of the given one; empty stays empty. */
    static std::string protect(const std::string& text);
    /** Empty when the text was protected on another instrument. An unprotected text comes back as it is. */
    static std::string reveal(const std::string& text);
    static bool isProtected(const std::string& text);
};

}  // namespace BSS::UTI

#pragma once

#include "StringC.h"

#include <string>

namespace BSS::UTI {

/** Encrypts passwords before they are stored. Each instrument has a key of its own, so the encrypted texts
 * mean nothing on another one. */
class KeyStoreC {
public:
    /** The encrypted text; an empty text stays empty. */
    static std::string protect(const std::string& text);
    /** Empty when the text was protected on another instrument. An unprotected text comes back as it is. */
    static std::string reveal(const std::string& text);
    static bool isProtected(const std::string& text);
};

}  // namespace BSS::UTI

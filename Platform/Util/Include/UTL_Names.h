#pragma once

#include "StringC.h"

namespace UTL {

/** A name without capitals and accents, as people look for it. */
StringC PlainName(const StringC& name);

/** The text without capitals. */
StringC SmallLetters(const StringC& text);

/** The order of names in lists: capitals and accents decide only between names that are the same without
 * them, and numbers count by their value. */
bool IsNameBefore(const StringC& a, const StringC& b);

}  // namespace UTL

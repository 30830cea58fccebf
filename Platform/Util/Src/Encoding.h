#pragma once

#include <string>
#include <string_view>

namespace UTL {

/** Text that is not UTF-8 is read as Windows writes it in Western Europe, so that old files stay readable. */
std::wstring FromUtf8(std::string_view text);
std::string ToUtf8(std::wstring_view text);

/** Length of the longest front part of UTF-8 text that fits and ends on a whole character. */
size_t FittingBytes(std::string_view text, size_t most);

/** Letter case of Unicode, whatever the process's locale. */
wchar_t ToLower(wchar_t character);
wchar_t ToUpper(wchar_t character);

}  // namespace UTL

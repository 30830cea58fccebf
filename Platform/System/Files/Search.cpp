#include "Files/Search.h"

#include "StringC.h"
#include "UTL_Files.h"

#include <algorithm>
#include <filesystem>
#include <utility>

namespace {

std::wstring upperCase(const std::string& text)
{
    StringC upper(text);
    upper.ToUpper();
    return upper.Str();
}

bool fits(const std::wstring& name, const std::wstring& pattern)
{
    std::size_t at = 0, in = 0;
    std::size_t star = std::wstring::npos, starAt = 0;
    while (at < name.size()) {
        if (in < pattern.size() && pattern[in] == L'*') {
            star = in++;
            starAt = at;
        } else if (in < pattern.size() && (pattern[in] == L'?' || pattern[in] == name[at])) {
            ++in;
            ++at;
        } else if (star != std::wstring::npos) {
            // The name does not fit from here: the last star takes one character more.
            in = star + 1;
            at = ++starAt;
        } else {
            return false;
        }
    }
    return pattern.find_first_not_of(L'*', in) == std::wstring::npos;
}

}  // namespace

bool FitsPattern(const std::string& name, const std::string& pattern)
{
    return fits(upperCase(name), upperCase(pattern));
}

std::vector<std::string> SearchFolder(const std::string& folder, const std::string& pattern)
{
    const std::wstring wanted = upperCase(pattern == "*.*" ? "*" : pattern);
    std::vector<std::pair<std::wstring, std::string>> found;
    for (std::string& path : UTL::ListFolder(folder)) {
        std::wstring name = upperCase(std::filesystem::path(path).filename());
        // Computers leave such files on a card, as long as a spreadsheet has a list open or beside every
        // copy.
        if (!name.starts_with(L'.') && fits(name, wanted))
            found.emplace_back(std::move(name), std::move(path));
    }
    std::ranges::sort(found);
    std::vector<std::string> paths;
    for (auto& match : found)
        paths.push_back(std::move(match.second));
    return paths;
}

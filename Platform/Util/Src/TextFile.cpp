/*
 * Opens a text file and gives its content as UTF-8 without a byte order mark. The first bytes
 * decide the way: UTF-16 is read whole, converted by fromUtf16 and served from memory, while other
 * files are read straight from disk. Null means that the file could not be opened.
 */
#include "UTL_TextFile.h"

#include "Encoding.h"

#include <fstream>
#include <sstream>

namespace UTL {

namespace {

// high is the place of the high byte within a unit: 0 for big endian, 1 for little endian. An odd
// byte at the end is left out.
std::string fromUtf16(const std::string& bytes, size_t high)
{
    const auto unitAt = [&](size_t at) {
        return char32_t(static_cast<unsigned char>(bytes[at + high])) << 8 |
               static_cast<unsigned char>(bytes[at + 1 - high]);
    };
    const auto isHalf = [](char32_t unit, char32_t first) { return (unit & 0xFC00) == first; };
    std::string text;
    for (size_t at = 0; at + 1 < bytes.size(); at += 2) {
        char32_t character = unitAt(at);
        if (isHalf(character, 0xD800) && at + 3 < bytes.size() && isHalf(unitAt(at + 2), 0xDC00)) {
            at += 2;
            // Two halves make one character: D83D and DE00 give 0x10000 + (0x3D << 10 | 0x200) =
            // 0x1F600.
            character = 0x10000 + ((character & 0x3FF) << 10 | (unitAt(at) & 0x3FF));
        }
        const auto wide = static_cast<wchar_t>(character);
        text += ToUtf8({&wide, 1});
    }
    return text;
}

}  // namespace

std::unique_ptr<std::istream> OpenTextFile(const std::string& hostPath)
{
    auto file = std::make_unique<std::ifstream>(hostPath, std::ios::binary);
    if (!file->is_open())
        return nullptr;
    std::string mark(3, ' ');
    file->read(mark.data(), std::streamsize(mark.size()));
    // A file of fewer than three bytes has set eofbit and failbit, and seekg would fail without
    // this. The spaces in mark keep their places then and match no byte order mark.
    file->clear();
    const bool isBigEndian = mark.starts_with("\xFE\xFF");
    if (!isBigEndian && !mark.starts_with("\xFF\xFE")) {
        file->seekg(mark == "\xEF\xBB\xBF" ? std::streamoff(mark.size()) : 0);
        return file;
    }
    file->seekg(2);
    std::string bytes;
    // The last block is usually short: read() fails, but gcount() still tells how many bytes came.
    for (char block[4096]; file->read(block, sizeof block) || file->gcount() > 0;)
        bytes.append(block, size_t(file->gcount()));
    auto text = std::make_unique<std::istringstream>(fromUtf16(bytes, isBigEndian ? 0 : 1));
    // An error of a worn card is passed on to whoever reads the text.
    text->clear(file->rdstate() & std::ios::badbit);
    return text;
}

}  // namespace UTL

#include "FormatFile.h"

#include "UTL_Files.h"
#include "UTL_Log.h"
#include "UTL_TextFile.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>

namespace PRF {

namespace {

constexpr int WIDTH_MAX = 200;
constexpr int DECIMALS_MAX = 15;

/** In these a millimetre has three more decimals. */
bool IsLarge(MAT::DistanceUnitT unit) { return unit == MAT::DIST_KILOMETRE || unit == MAT::DIST_US_MILE; }

/** A negative width puts the blanks to the right. */
void AppendPadded(std::string_view value, int length, int width, std::string& text)
{
    const auto blanks = static_cast<size_t>(std::max(std::abs(width) - length, 0));
    text.append(width < 0 ? 0 : blanks, ' ').append(value).append(width < 0 ? blanks : 0, ' ');
}

void AppendNumber(double number, const FormatFileC::BlockT::PieceT& piece, const ThingT& thing,
                  std::string& text)
{
    int decimals = piece.decimals;
    for (int i = 0; i < piece.field->number.metres; ++i) {
        number = MAT::ConvertDist(number, thing.unit, MAT::DIST_METRE);
        decimals += IsLarge(thing.unit) ? 3 : 0;
    }
    char digits[400];
    const char* const end =
        std::to_chars(digits, std::end(digits), number, std::chars_format::fixed, decimals).ptr;
    const std::string_view value(digits, static_cast<size_t>(end - digits));
    AppendPadded(value, static_cast<int>(value.size()), piece.width, text);
}

/** The character that parts a field from its neighbours; 0 when it stands in running text. */
char SeparatorOf(const std::vector<FormatFileC::BlockT::PieceT>& pieces, size_t field)
{
    constexpr std::string_view SEPARATORS = ",;\t";
    const std::string_view before = field > 0 ? std::string_view(pieces[field - 1].text) : "";
    const std::string_view after = field + 1 < pieces.size() ? std::string_view(pieces[field + 1].text) : "";
    if (!after.empty() && SEPARATORS.find(after.front()) != std::string_view::npos)
        return after.front();
    return !before.empty() && SEPARATORS.find(before.back()) != std::string_view::npos ? before.back() : '\0';
}

/** As office programs write it: a separator within the text would make two fields of it. */
StringC Quoted(const StringC& words, char separator)
{
    constexpr wchar_t QUOTE = L'"';
    const std::wstring& text = words.Str();
    if (!separator ||
        (text.find(static_cast<wchar_t>(separator)) == std::wstring::npos && !text.starts_with(QUOTE)))
        return words;
    std::wstring quoted(1, QUOTE);
    for (const wchar_t character : text)
        quoted.append(character == QUOTE ? 2 : 1, character);
    return quoted + QUOTE;
}

/** False when it stays blank. */
bool AppendField(const FormatFileC::BlockT::PieceT& piece, char separator, const ThingT& thing,
                 std::string& text)
{
    const ValueT value = piece.field->read(thing);
    if (const auto* const found = std::get_if<StringC>(&value)) {
        const StringC words = Quoted(*found, separator);
        AppendPadded(words.ToNarrow(), words.GetLength(), piece.width, text);
    } else if (const auto* number = std::get_if<double>(&value))
        AppendNumber(*number, piece, thing, text);
    else
        AppendPadded({}, 0, piece.width, text);
    return !std::holds_alternative<std::monostate>(value);
}

/** 0 when there is none, and never so large that it is no longer seen to be too large. */
int Number(const std::string& text)
{
    return static_cast<int>(std::clamp(std::strtol(text.c_str(), nullptr, 10), -1000L, 1000L));
}

}  // namespace

unsigned FormatFileC::BlockT::Write(const ThingT& thing, std::string& text) const
{
    unsigned blank = NO_PLACE;
    for (size_t i = 0; i < pieces.size(); ++i)
        if (!pieces[i].field)
            text += pieces[i].text;
        else if (!AppendField(pieces[i], SeparatorOf(pieces, i), thing, text))
            blank |= pieces[i].field->place;
    return blank;
}

ResultT FormatFileC::Read(const std::string& path)
{
    const auto file = UTL::OpenTextFile(UTL::HostPath(path));
    if (!file)
        return PRF_NO_FORMAT_FILE;
    int number = 1;
    for (std::string line; std::getline(*file, line); ++number) {
        if (!file->eof())
            line += '\n';
        if (!readLine(line)) {
            UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "%s:%d: unknown: %s", path, number,
                                     line);
            return PRF_UNKNOWN_FIELD;
        }
    }
    return m_aBlocks.empty() ? PRF_NO_BLOCK : PRF_OK;
}

bool FormatFileC::readLine(const std::string& line)
{
    // No text has it, and destroyed files are full of it.
    if (line.find('\0') != std::string::npos)
        return false;
    if (line[0] == '#')
        return true;
    if (line[0] == '[') {
        const size_t end = line.find(']');
        return end != std::string::npos && readBlock(std::string_view(line).substr(1, end - 1));
    }
    if (m_aBlocks.empty())
        return line.find_first_not_of(" \t\r\n") == std::string::npos;
    for (size_t at = 0; at < line.size();) {
        const size_t brace = line.find('{', at);
        last().pieces.push_back({StringC(line.substr(at, brace - at)).ToNarrow()});
        if (brace == std::string::npos)
            return true;
        if (line.compare(brace, 2, "{{") == 0) {
            last().pieces.push_back({"{"});
            at = brace + 2;
            continue;
        }
        const size_t end = line.find('}', brace);
        if (end == std::string::npos || !readField(std::string_view(line).substr(brace + 1, end - brace - 1)))
            return false;
        at = end + 1;
    }
    return true;
}

bool FormatFileC::readBlock(std::string_view name)
{
    const BlockNameT* const found = FindBlock(name);
    if (!found || (found->IsInner() && (m_aBlocks.empty() || !found->BelongsTo(m_aBlocks.back().name->kind))))
        return false;
    (found->IsInner() ? m_aBlocks.back().inner : m_aBlocks).push_back({found, {}, {}});
    return true;
}

bool FormatFileC::readField(std::string_view text)
{
    BlockT& block = last();
    const size_t colon = text.find(':');
    BlockT::PieceT piece;
    piece.field = FindField(*block.name, text.substr(0, colon));
    if (!piece.field)
        return false;
    piece.decimals = piece.field->number.decimals;
    if (colon != std::string_view::npos) {
        const std::string layout(text.substr(colon + 1));
        piece.width = Number(layout);
        if (const size_t dot = layout.find('.'); dot != std::string::npos)
            piece.decimals = Number(layout.substr(dot + 1));
    }
    block.pieces.push_back(piece);
    return std::abs(piece.width) <= WIDTH_MAX && 0 <= piece.decimals && piece.decimals <= DECIMALS_MAX;
}

}  // namespace PRF

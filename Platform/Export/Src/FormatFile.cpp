#include "FormatFile.h"

#include "UTL_Files.h"
#include "UTL_Log.h"
#include "UTL_TextFile.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <optional>

namespace PRF {

namespace {

constexpr int WIDTH_MAX = 200;
constexpr int DECIMALS_MAX = 15;
constexpr std::string_view ATTRIBUTE = "attribute ";
const StringC ALL = L"*";

/** The field of an attribute. It has no reader, since its value is found by the name of the attribute. */
constexpr FieldT ONE_ATTRIBUTE{{}, {}, {AS_TYPED}};

/** True for units in which a millimetre needs three more decimals than in metres. */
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
    int decimals = piece.decimals == AS_LENGTHS ? thing.lengthDecimals : piece.decimals;
    for (int i = 0; i < piece.field->number.metres; ++i) {
        number = MAT::ConvertDist(number, thing.unit, MAT::DIST_METRE);
        decimals += IsLarge(thing.unit) ? 3 : 0;
    }
    char digits[400];
    const char* const end =
        decimals == AS_TYPED
            ? std::to_chars(digits, std::end(digits), number, std::chars_format::fixed).ptr
            : std::to_chars(digits, std::end(digits), number, std::chars_format::fixed, decimals).ptr;
    const std::string_view value(digits, static_cast<size_t>(end - digits));
    AppendPadded(value, static_cast<int>(value.size()), piece.width, text);
}

char SeparatorBetween(std::string_view before, std::string_view after)
{
    constexpr std::string_view SEPARATORS = ",;\t";
    if (!after.empty() && SEPARATORS.find(after.front()) != std::string_view::npos)
        return after.front();
    return !before.empty() && SEPARATORS.find(before.back()) != std::string_view::npos ? before.back() : '\0';
}

/** Puts a text into quotes, as office programs do, when it has a separator, a line end or a quote in it:
 * other programs would otherwise read two fields, or several as one. Some spreadsheets take each separator
 * for one, whichever the file has. */
StringC Quoted(const StringC& words, char separator)
{
    constexpr wchar_t QUOTE = L'"';
    const std::wstring& text = words.Str();
    if (!separator || text.find_first_of(L",;\t\"\r\n") == std::wstring::npos)
        return words;
    std::wstring quoted(1, QUOTE);
    for (const wchar_t character : text)
        quoted.append(character == QUOTE ? 2 : 1, character);
    return quoted + QUOTE;
}

void AppendValue(const ValueT& value, const FormatFileC::BlockT::PieceT& piece, const ThingT& thing,
                 std::string& text)
{
    if (const auto* const found = std::get_if<StringC>(&value)) {
        const StringC words = Quoted(*found, piece.separator);
        AppendPadded(words.ToNarrow(), words.GetLength(), piece.width, text);
    } else if (const auto* number = std::get_if<double>(&value))
        AppendNumber(*number, piece, thing, text);
    else
        AppendPadded({}, 0, piece.width, text);
}

/** Joins two notes with a semicolon: two measurements of a point may each have a note of the same number. */
ValueT Together(const ValueT& first, const ValueT& second)
{
    const auto* const before = std::get_if<StringC>(&first);
    const auto* const after = std::get_if<StringC>(&second);
    return before && after && *before != *after ? ValueT(*before + L"; " + *after) : second;
}

/** The number that the text begins with, or 0. Numbers above 1000 become 1000, which is still too large for
 * every limit. */
int Number(const std::string& text)
{
    return static_cast<int>(std::clamp(std::strtol(text.c_str(), nullptr, 10), -1000L, 1000L));
}

}  // namespace

unsigned FormatFileC::BlockT::Write(const ThingT& thing, std::string& text) const
{
    unsigned blank = NO_PLACE;
    std::optional<std::vector<AttributeT>> attributes;
    const auto valueOf = [&](const StringC& attribute) -> ValueT {
        if (name->kind == BLOCK_ONCE)
            return attribute;
        if (!attributes)
            attributes = AttributesOf(thing);
        ValueT value;
        for (const AttributeT& found : *attributes)
            if (found.name == attribute)
                value = Together(value, found.value);
        return value;
    };
    for (const PieceT& piece : pieces) {
        if (!piece.field) {
            text += piece.text;
            continue;
        }
        // A field without a reader stands for an attribute. Its name cannot tell that, since it may be empty.
        const ValueT value = piece.field->read ? piece.field->read(thing) : valueOf(piece.attribute);
        AppendValue(value, piece, thing, text);
        if (std::holds_alternative<std::monostate>(value))
            blank |= piece.field->place;
    }
    return blank;
}

void FormatFileC::BlockT::SpreadAttributes(const std::vector<StringC>& names)
{
    std::vector<PieceT> spread;
    // An attribute may be called like a field, such as the height of a tree. Its column gets another heading,
    // since many programs would read two columns of one name as one.
    const auto headingOf = [this](const StringC& attribute, const std::string& separator) {
        const std::string field = separator + attribute.ToNarrow() + separator;
        const bool isTaken = !attribute.IsEmpty() && std::ranges::any_of(pieces, [&](const PieceT& piece) {
            // The mark of UTF-8, without which some spreadsheets misread letters, is no part of a heading.
            const std::string text = piece.text.substr(piece.text.starts_with("\xEF\xBB\xBF") ? 3 : 0);
            return (separator + text + separator).find(field) != std::string::npos;
        });
        return isTaken ? attribute + L" 2" : attribute;
    };
    for (const PieceT& piece : pieces) {
        if (piece.attribute != ALL) {
            spread.push_back(piece);
            continue;
        }
        for (const StringC& attribute : names) {
            if (&attribute != &names.front())
                spread.push_back({std::string(1, piece.separator ? piece.separator : ' ')});
            spread.push_back(piece);
            spread.back().attribute =
                name->kind == BLOCK_ONCE ? headingOf(attribute, std::string(1, piece.separator)) : attribute;
        }
        // Without attributes the separator before their column goes, too.
        if (names.empty() && spread.back().text.ends_with(piece.separator))
            spread.back().text.pop_back();
    }
    pieces = std::move(spread);
    for (BlockT& block : inner)
        block.SpreadAttributes(names);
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

void FormatFileC::SpreadAttributes(const ODM::DbDatabaseC& job)
{
    if (!m_bAsksForAllAttributes)
        return;
    const std::vector<StringC> names = NamesOfAttributes(job);
    for (BlockT& block : m_aBlocks)
        block.SpreadAttributes(names);
}

bool FormatFileC::readLine(const std::string& line)
{
    // No text has zero bytes, but destroyed files are full of them.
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
        if (end == std::string::npos || !readField(std::string_view(line).substr(brace + 1, end - brace - 1),
                                                   std::string_view(line).substr(end + 1)))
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

bool FormatFileC::readField(std::string_view text, std::string_view after)
{
    BlockT& block = last();
    const size_t colon = text.find(':');
    const std::string_view name = text.substr(0, colon);
    BlockT::PieceT piece;
    const BlockNameT& owner = *m_aBlocks.back().name;
    piece.field = FindField(*block.name, owner, name);
    if (name.starts_with(ATTRIBUTE) && name.size() > ATTRIBUTE.size() &&
        (block.name->kind == BLOCK_ONCE || FindField(*block.name, owner, "code"))) {
        piece.field = &ONE_ATTRIBUTE;
        piece.attribute = std::string(name.substr(ATTRIBUTE.size()));
        m_bAsksForAllAttributes |= piece.attribute == ALL;
    }
    if (!piece.field)
        return false;
    piece.separator = SeparatorBetween(block.pieces.back().text, after);
    piece.decimals = piece.field->number.decimals;
    if (colon != std::string_view::npos) {
        const std::string layout(text.substr(colon + 1));
        piece.width = Number(layout);
        if (const size_t dot = layout.find('.'); dot != std::string::npos) {
            piece.decimals = Number(layout.substr(dot + 1));
            if (piece.decimals < 0)
                return false;
        }
    }
    block.pieces.push_back(piece);
    return std::abs(piece.width) <= WIDTH_MAX && piece.decimals <= DECIMALS_MAX;
}

}  // namespace PRF

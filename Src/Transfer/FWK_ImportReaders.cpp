#include "Transfer/FWK_ImportReaders.h"

#include "Framework/FWK_Sensor.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Points/FWK_PointsOfId.h"
#include "Programs/FWK_JobOutput.h"

#include "MAT.h"
#include "UTL_Files.h"
#include "UTL_TextFile.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace FWK::ImportToJobFun {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;
using SDI::PositionC;

/** A longer line holds no point. */
constexpr size_t LONGEST_LINE = 1 << 12;
constexpr double HIGHEST = 20000;
/** The largest number that can be typed as a coordinate. */
constexpr double FURTHEST = 9999999999;
constexpr char DIGITS[] = "0123456789";

/** Cuts the id or code to what a job can keep, and answers the whole one. */
StringC shorten(StringC& id)
{
    StringC whole = PointIdOf(id);
    id = PointIdOf(whole.Left(DBCommonFunctionsC::POINT_ID_LENGTH));
    return whole;
}

std::string trimmed(const std::string& text)
{
    constexpr char BLANKS[] = " \t";
    const size_t first = text.find_first_not_of(BLANKS);
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(BLANKS) + 1 - first);
}

/** A sign, digits and one decimal point: a dash alone stands for a value that is missing. */
std::optional<double> numberOf(const std::string& text)
{
    std::string number = trimmed(text);
    const bool isNegative = number.starts_with('-');
    if (isNegative || number.starts_with('+'))
        number.erase(0, 1);
    const bool isNumber = number.find_first_not_of("0123456789.") == std::string::npos &&
                          number.find_first_of(DIGITS) != std::string::npos &&
                          std::count(number.begin(), number.end(), '.') <= 1;
    if (!isNumber)
        return std::nullopt;
    double value = 0;
    // from_chars always expects a decimal point; strtod would go by the language of the system.
    const char* const end = number.data() + number.size();
    if (std::from_chars(number.data(), end, value).ec != std::errc())
        return std::nullopt;
    return isNegative ? -value : value;
}

/** The number that the text would be with a decimal point in place of its comma. */
std::optional<double> numberWithComma(const std::string& text)
{
    std::string number = trimmed(text);
    const size_t comma = number.find(',');
    // A comma at the end separates fields: the user has chosen the space that follows it.
    if (comma == std::string::npos || comma + 1 == number.size())
        return std::nullopt;
    number[comma] = '.';
    return numberOf(number);
}

/** Takes the next field out of the record. In quotes it may hold the separator, and quotes twice. */
std::string takeField(const std::string& record, size_t& begin, char separator)
{
    std::string text;
    size_t end = begin + 1;
    if (record[begin] == '"')
        for (; end < record.size() && (record[end] != '"' || record[++end] == '"'); ++end)
            text += record[end];
    if (record[end - 1] != '"' || (end < record.size() && record[end] != separator)) {
        end = std::min(record.find(separator, begin), record.size());
        text = record.substr(begin, end - begin);
    }
    begin = end + 1;
    return text;
}

/** More decimals than anybody measures: such numbers are written for degrees. */
bool hasManyDecimals(const std::string& number, MAT::DistanceUnitT unit)
{
    const bool isLarge = unit == MAT::DIST_KILOMETRE || unit == MAT::DIST_US_MILE;
    const size_t MOST = isLarge ? 7 : 4;
    const size_t point = number.find_first_of(".,");
    return point != std::string::npos && number.size() - point - 1 > MOST;
}

/** False when the record has characters that stand only in files of other kinds. */
bool isText(const std::string& record)
{
    return std::ranges::none_of(record, [](unsigned char character) {
        return character < ' ' && character != '\t' && character != '\n';
    });
}

/** What is left of a point whose values cannot be trusted: the user is told which it is. */
ImportedPointT idAlone(const ImportedPointT& point)
{
    ImportedPointT left;
    left.pointId = point.pointId;
    return left;
}

/** False when a value is impossible: then nothing of the record can be trusted. */
bool isWithinLimits(const ImportedPointT& point)
{
    return std::abs(point.height.value_or(0)) <= HIGHEST && std::abs(point.easting.value_or(0)) <= FURTHEST &&
           std::abs(point.northing.value_or(0)) <= FURTHEST;
}

}  // namespace

std::unique_ptr<DataFileReaderBaseC> DataFileReaderBaseC::Create(const ImportToJobModelC& model)
{
    if (model.GetDataFileType() == IDT_RSF)
        return std::make_unique<RsfFileReaderC>(model);
    return std::make_unique<AsciiFileReaderC>(model);
}

bool DataFileReaderBaseC::openDataFile(const std::string& path)
{
    m_upFile = UTL::OpenTextFile(UTL::HostPath(path));
    if (!m_upFile)
        return false;
    const std::streamoff begin = m_upFile->tellg();
    m_dSize = std::max(1.0, static_cast<double>(m_upFile->seekg(0, std::ios::end).tellg()));
    m_upFile->seekg(begin);
    return true;
}

bool DataFileReaderBaseC::readLine(std::string& line)
{
    // A destroyed file may be one single line. After so many characters the function returns, so that the
    // user can cancel the import.
    constexpr int AT_ONCE = 1 << 20;
    line.assign(std::exchange(m_bWithinLine, false) ? LONGEST_LINE : 0, ' ');
    int count = 0;
    // Lines from serial devices end with a carriage return alone.
    for (char character = 0; m_upFile->get(character);) {
        ++m_dRead;
        if (character == '\r' && m_upFile->peek() == '\n')
            m_upFile->ignore();
        if (character == '\r' || character == '\n') {
            ++m_ulLinesRead;
            return true;
        }
        if (line.size() < LONGEST_LINE)
            line += character;
        else if (++count == AT_ONCE)
            return m_bWithinLine = true;
    }
    m_ulLinesRead += !line.empty();
    return !line.empty();
}

bool DataFileReaderBaseC::readRecord(std::string& record)
{
    do {
        if (!readLine(record))
            return false;
    } while (record.empty());
    return true;
}

std::optional<ImportedPointT> DataFileReaderBaseC::getNextPoint()
{
    std::string record;
    if (!readRecord(record))
        return std::nullopt;
    // With a line for each field, the record holds several.
    m_ulLine =
        m_ulLinesRead + 1 - std::max(1ul, static_cast<unsigned long>(std::ranges::count(record, '\n')));
    ImportedPointT point = record.size() < LONGEST_LINE && isText(record) ? parse(record) : ImportedPointT();
    if (!isWithinLimits(point))
        point = idAlone(point);
    if (point.easting && m_oModel.GetEastingImport() == 1)
        point.easting = -*point.easting;
    point.wholeId = shorten(point.pointId);
    point.wholeCode = shorten(point.code);
    return point;
}

PositionC DataFileReaderBaseC::PositionOf(const ImportedPointT& point) const
{
    const bool hasPlace = point.HasPlace();
    const CrsT::HeightKindT height =
        m_oModel.GetHeightType() ? CrsT::HEIGHT_ELLIPSOIDAL : CrsT::HEIGHT_ORTHOMETRIC;
    PositionC position(
        CrsT(hasPlace ? CrsT::SYSTEM_GRID : CrsT::SYSTEM_HEIGHT_ONLY, CrsT::DATUM_LOCAL,
             point.height ? height : CrsT::HEIGHT_NONE),
        {hasPlace ? *point.northing : 0, hasPlace ? *point.easting : 0, point.height.value_or(0)});
    position.SetCoordinateSubClass(!hasPlace      ? PositionC::SUBCLASS_HEIGHT_ONLY
                                   : point.height ? PositionC::SUBCLASS_FULL
                                                  : PositionC::SUBCLASS_POSITION_ONLY);
    position.SetCoordinateClass(m_oModel.GetEstimated() ? PositionC::CLASS_ESTIMATED
                                                        : PositionC::CLASS_CONTROL);
    position.SetCoordinateSourcePos(PositionC::CoordinateSourceEnumT(Source()));
    position.SetCoordinateSourceHgt(PositionC::CoordinateSourceEnumT(Source()));
    position.SetInstrumentGroup(IsGnss() ? PositionC::GROUP_GNSS : PositionC::GROUP_TPS);
    return position;
}

// Text with separators

bool AsciiFileReaderC::openDataFile(const std::string& path)
{
    if (!DataFileReaderBaseC::openDataFile(path))
        return false;
    std::string line;
    for (int i = 0; i < Model().GetHeaderLineNr(); ++i) {
        readLine(line);
        // A title such as "Points of site 12" has an id and a height.
        const ImportedPointT point = parse(line);
        m_ulPointsInHeader += point.IsUsable() && point.HasPlace();
    }
    return true;
}

bool AsciiFileReaderC::readRecord(std::string& record)
{
    if (Model().GetDelimiter() != ImportToJobModelC::DEL_LINE_FEED)
        return DataFileReaderBaseC::readRecord(record);
    record.clear();
    std::string line;
    for (int i = 0; i < Model().GetLineNrPerPt(); ++i) {
        if (!readLine(line))
            return i > 0;
        record += line + '\n';
    }
    return Model().GetLineNrPerPt() > 0;
}

ImportedPointT AsciiFileReaderC::parse(const std::string& record) const
{
    constexpr char DELIMITERS[] = {',', ' ', '\t', ';', '\n'};
    const unsigned char kind = Model().GetDelimiter();
    const char delimiter = kind < std::size(DELIMITERS) ? DELIMITERS[kind] : ',';
    const bool skipsSpaces = kind == ImportToJobModelC::DEL_SPACE && Model().GetMultiSpace();

    const MAT::DistanceUnitT unit = UnitOfFiles();
    ImportedPointT point;
    bool isMisread = false;
    bool isFine = false;
    bool hasPoint = delimiter == ',';
    bool hasComma = false;
    constexpr double HALF_A_CIRCLE = 180;
    bool isWithinACircle = true;
    int field = 0;
    for (size_t begin = 0; begin < record.size();) {
        if (skipsSpaces)
            begin = std::min(record.find_first_not_of(' ', begin), record.size());
        if (begin == record.size())
            break;
        const std::string text = takeField(record, begin, delimiter);
        ++field;

        const auto distance = [&] {
            std::optional<double> value = numberOf(text);
            hasPoint |= value && text.find('.') != std::string::npos;
            if (!value && (value = numberWithComma(text)))
                hasComma = true;
            // Digits that are no number, as in degrees: the rest of the record would make another point of
            // it.
            isMisread |= !value && text.find_first_of(DIGITS) != std::string::npos;
            return value ? std::optional(MAT::ConvertDist(*value, MAT::DIST_METRE, unit)) : std::nullopt;
        };
        const auto coordinate = [&] {
            isFine |= hasManyDecimals(trimmed(text), unit);
            const double value = numberOf(text).value_or(numberWithComma(text).value_or(0));
            isWithinACircle &= std::abs(value) <= HALF_A_CIRCLE;
            return distance();
        };
        if (field == Model().GetPtIdPos())
            point.pointId = text;
        else if (field == Model().GetCodePos())
            point.code = text;
        else if (field == Model().GetEastingPos())
            point.easting = coordinate();
        else if (field == Model().GetNorthingPos())
            point.northing = coordinate();
        else if (field == Model().GetHeightPos())
            point.height = distance();
    }
    // Between other separators a single comma is the decimal sign of most of Europe. Beside numbers with a
    // decimal point it separates thousands.
    point.hasDecimalComma = hasPoint && hasComma;
    point.mayBeDegrees = isFine && isWithinACircle && point.HasPlace();
    // A remark between the points is one field, and no point that the user could miss.
    if (field == 1)
        return {};
    return isMisread ? idAlone(point) : point;
}

// Words

namespace {

struct WordT {
    int kind = 0;
    std::string text;
    std::optional<double> value;
};

constexpr int WORD_POINT_ID = 11, WORD_CODE = 71, WORD_EASTING = 81, WORD_NORTHING = 82, WORD_HEIGHT = 83;

/** The value of a distance in metres. The unit is a digit that says what one count is, in metres or feet; a
 * word with another unit has no value. */
std::optional<double> distanceOf(const WordT& word, wchar_t unit, MAT::DistanceUnitT feet)
{
    const std::optional<double> counts = numberOf(word.text);
    if (!counts)
        return std::nullopt;
    const auto inMetres = [feet](double value) { return MAT::ConvertDist(value, MAT::DIST_METRE, feet); };
    switch (unit) {
    case L'0':
        return *counts / 1000;
    case L'1':
        return inMetres(*counts / 1000);
    case L'6':
        return *counts / 10000;
    case L'7':
        return inMetres(*counts / 10000);
    case L'8':
        return *counts / 100000;
    default:
        return std::nullopt;
    }
}

/** Reads one word. Its kind is 0 when the text holds no whole word. */
WordT wordOf(const std::wstring& text, size_t digits, MAT::DistanceUnitT feet)
{
    constexpr size_t UNIT = 5, SIGN = 6, DATA = 7;
    constexpr int LAST_KIND = 98;
    WordT word;
    const std::optional<double> kind = numberOf(StringC(text.substr(0, 2)).ToNarrow());
    if (text.size() < DATA + digits || !kind || *kind > LAST_KIND)
        return word;
    word.kind = static_cast<int>(*kind);
    word.text = StringC(text.substr(DATA, digits)).ToNarrow();
    const wchar_t unit = text[UNIT] == L' ' || text[UNIT] == L'.' ? L'0' : text[UNIT];
    word.value = distanceOf(word, unit, feet);
    if (word.value && text[SIGN] == L'-')
        word.value = -*word.value;
    word.text.erase(0, std::min(word.text.find_first_not_of('0'), word.text.size()));
    return word;
}

}  // namespace

ImportedPointT RsfFileReaderC::parse(const std::string& record) const
{
    const bool isLong = record.starts_with('*');
    const size_t digits = isLong ? 16 : 8;
    const size_t step = digits + 8;
    const MAT::DistanceUnitT feet = Model().GetIsUsFeet() ? MAT::DIST_US_FOOT : MAT::DIST_INT_FOOT;
    // Places count letters, and in UTF-8 some have two bytes.
    const std::wstring letters = StringC(record).Str();
    ImportedPointT point;
    for (size_t at = isLong; at < letters.size(); at += step) {
        const WordT word = wordOf(letters.substr(at, step), digits, feet);
        if (word.kind == 0)
            break;
        if (word.kind == WORD_POINT_ID)
            point.pointId = trimmed(word.text);
        else if (word.kind == WORD_CODE)
            point.code = word.text;
        else if (word.kind == WORD_EASTING)
            point.easting = word.value;
        else if (word.kind == WORD_NORTHING)
            point.northing = word.value;
        else if (word.kind == WORD_HEIGHT)
            point.height = word.value;
    }
    if (Model().GetSwitchWi())
        std::swap(point.easting, point.northing);
    return point;
}

}  // namespace FWK::ImportToJobFun

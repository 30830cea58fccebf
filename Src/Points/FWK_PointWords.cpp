/*
 * Turns the numeric codes of a point (class, subclass, instrument group and source) into words to
 * show. Constant tables pair a code with a text token, and one template looks the code up and
 * builds the string from the token it finds. A code without an entry still gives a text, so
 * callers need no error path. Satellite subclasses have several tables with the same codes, and
 * the satellite systems in use decide which one is read.
 */
#include "Points/FWK_PointWords.h"

#include "Jobs/FWK_PointSources.h"

#include "Tokens/Points.h"

#include <algorithm>
#include <iterator>

namespace FWK {

namespace {

using SDI::PositionC;

// The value is a plain int so that constants of different enums fit into one table type and share
// one lookup.
struct WordT {
    int value;
    unsigned short token;
};

constexpr WordT CLASSES[] = {
    {PositionC::CLASS_CONTROL, CONTROL_CLASS_TOK},     {PositionC::CLASS_ADJUSTED, ADJUSTED_CLASS_TOK},
    {PositionC::CLASS_REFERENCE, REFERENCE_TOK},       {PositionC::CLASS_AVERAGED, AVERAGED_CLASS_TOK},
    {PositionC::CLASS_MEASURED, MEASURED_CLASS_TOK},   {PositionC::CLASS_NAVIGATED, NAVIGATED_CLASS_TOK},
    {PositionC::CLASS_ESTIMATED, ESTIMATED_CLASS_TOK}, {PositionC::CLASS_NONE, NO_CLASS_TOK},
};

constexpr WordT SUB_CLASSES[] = {
    {PositionC::SUBCLASS_TPS, TOTAL_STATION_TOK},
    {PositionC::SUBCLASS_HEIGHT_ONLY, HEIGHT_ONLY_TOK},
    {PositionC::SUBCLASS_POSITION_ONLY, POSITION_ONLY_TOK},
    {PositionC::SUBCLASS_FULL, POSITION_AND_HEIGHT_TOK},
};

/** A row for GPS with GLONASS, one for GPS alone, and one for unknown satellites. */
constexpr WordT GNSS_SUB_CLASSES[][3] = {
    {{PositionC::SUBCLASS_GNSS_CODE, GPS_GLONASS_CODE_TOK},
     {PositionC::SUBCLASS_GNSS_FLOAT, GPS_GLONASS_FLOAT_TOK},
     {PositionC::SUBCLASS_GNSS_FIXED, GPS_GLONASS_FIXED_TOK}},
    {{PositionC::SUBCLASS_GNSS_CODE, GPS_CODE_TOK},
     {PositionC::SUBCLASS_GNSS_FLOAT, GPS_FLOAT_TOK},
     {PositionC::SUBCLASS_GNSS_FIXED, GPS_FIXED_TOK}},
    {{PositionC::SUBCLASS_GNSS_CODE, GNSS_CODE_TOK},
     {PositionC::SUBCLASS_GNSS_FLOAT, GNSS_FLOAT_TOK},
     {PositionC::SUBCLASS_GNSS_FIXED, GNSS_FIXED_TOK}},
};

// Both GNSS groups share a word, so the text does not tell them apart.
constexpr WordT INSTRUMENTS[] = {
    {PositionC::GROUP_TPS, TOTAL_STATION_TOK},
    {PositionC::GROUP_GNSS_OTHER, GNSS_TOK},
    {PositionC::GROUP_GNSS, GNSS_TOK},
};

/** Programs have numbers of their own. Those that are not listed here show as others. */
constexpr WordT SOURCES[] = {
    {SOURCE_GNSS_SURVEY, SOURCE_GNSS_SURVEY_TOK},
    {SOURCE_GNSS_INSTANTANEOUS, SOURCE_GNSS_INSTANTANEOUS_TOK},
    {PositionC::SOURCE_GNSS_AUTO_POINT, SOURCE_GNSS_AUTO_TOK},
    {PositionC::SOURCE_GNSS_OFFSET_1, SOURCE_GNSS_OFFSET_TOK},
    {PositionC::SOURCE_GNSS_OFFSET_2, SOURCE_GNSS_OFFSET_TOK},
    {SOURCE_TPS_SURVEY, SOURCE_TPS_SURVEY_TOK},
    {PositionC::SOURCE_TPS_AUTO_POINT, SOURCE_TPS_AUTO_TOK},
    {PositionC::SOURCE_TPS_OFFSET_1, SOURCE_TPS_OFFSET_TOK},
    {PositionC::SOURCE_TPS_OFFSET_2, SOURCE_TPS_OFFSET_TOK},
    {SOURCE_TYPED, SOURCE_TYPED_TOK},
    {SOURCE_ASCII_IMPORT, SOURCE_ASCII_IMPORT_TOK},
    {SOURCE_OTHER_IMPORT, SOURCE_OTHER_IMPORT_TOK},
    {SOURCE_COPIED, SOURCE_COPIED_TOK},
};

// Searches from the front, so the first entry wins if a value is listed twice. For example,
// SOURCE_TPS_OFFSET_2 ends at its own entry and gives the same token as SOURCE_TPS_OFFSET_1. A
// value that is not found gives the token in other.
template <size_t count>
StringC TextOf(const WordT (&words)[count], int value, unsigned short other = NOT_AVAILABLE_TOK)
{
    const auto word = std::ranges::find(words, value, &WordT::value);
    return StringC(0, word == std::end(words) ? other : word->token);
}

}  // namespace

StringC ClassText(PositionC::CoordinateClassEnumT coordinateClass)
{
    return TextOf(CLASSES, coordinateClass);
}

StringC SubClassText(PositionC::CoordinateSubClassEnumT subClass, bool gps, bool glonass)
{
    // Without GPS the row for unknown satellites is taken, whatever glonass says. GPS alone gives
    // row 1, GPS with GLONASS row 0.
    const auto& words = GNSS_SUB_CLASSES[!gps ? 2 : glonass ? 0 : 1];
    // The three rows list the same codes and differ in their tokens, so the row chosen above is
    // enough to tell whether the subclass is a satellite one. A new code has to go into each row.
    const bool isGnss = std::ranges::find(words, int(subClass), &WordT::value) != std::end(words);
    return isGnss ? TextOf(words, subClass) : TextOf(SUB_CLASSES, subClass);
}

StringC InstrumentText(PositionC::InstrumentGroupKindT instrument) { return TextOf(INSTRUMENTS, instrument); }

// A source without an entry is a program of its own, so it reads as others and not as not
// available.
StringC SourceText(PositionC::CoordinateSourceEnumT source) { return TextOf(SOURCES, source, OTHERS_TOK); }

}  // namespace FWK

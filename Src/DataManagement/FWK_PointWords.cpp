/*
 * Turns the class, subclass and instrument group of a position into words for display. Each of the
 * three public functions passes its own table to one shared search, which makes the text from the
 * token beside the value. A value without a row yields the text of NOT_AVAILABLE_TOK, so callers
 * get a text for unlisted values too.
 */
#include "DataManagement/FWK_PointWords.h"

#include "Tokens/DataManagement.h"
#include "Tokens/common.h"

#include <algorithm>
#include <iterator>

namespace FWK {

namespace {

using SDI::PositionC;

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
    {PositionC::SUBCLASS_GNSS_CODE, GNSS_CODE_TOK},
    {PositionC::SUBCLASS_GNSS_FLOAT, GNSS_FLOAT_TOK},
    {PositionC::SUBCLASS_GNSS_FIXED, GNSS_FIXED_TOK},
    {PositionC::SUBCLASS_HEIGHT_ONLY, HEIGHT_ONLY_TOK},
    {PositionC::SUBCLASS_POSITION_ONLY, POSITION_ONLY_TOK},
    {PositionC::SUBCLASS_FULL, POSITION_AND_HEIGHT_TOK},
};

constexpr WordT INSTRUMENTS[] = {
    {PositionC::GROUP_TPS, TOTAL_STATION_TOK},
    {PositionC::GROUP_GNSS_OTHER, GNSS_TOK},
    {PositionC::GROUP_GNSS, GNSS_TOK},
};

// Taking the array by reference lets count be deduced, so std::end works for tables of different
// length.
template <size_t count>
StringC TextOf(const WordT (&words)[count], int value)
{
    // With GROUP_GNSS_OTHER the first row of INSTRUMENTS fails and the second matches, which gives
    // GNSS_TOK.
    const auto word = std::ranges::find(words, value, &WordT::value);
    return StringC(0, word == std::end(words) ? NOT_AVAILABLE_TOK : word->token);
}

}  // namespace

StringC ClassText(PositionC::CoordinateClassEnumT coordinateClass)
{
    return TextOf(CLASSES, coordinateClass);
}

StringC SubClassText(PositionC::CoordinateSubClassEnumT subClass)
{
    return TextOf(SUB_CLASSES, subClass);
}

StringC InstrumentText(PositionC::InstrumentGroupKindT instrument)
{
    return TextOf(INSTRUMENTS, instrument);
}

}  // namespace FWK

/*
 * Answers the size of a picture from a constant table in which neighbouring numbers of equal size
 * share one row. Both getters use the same binary search, and a number in a gap between rows gives
 * UNKNOWN.
 */
#include "RSC_BitmapManager.h"

namespace RSC {

namespace {

struct SizeRangeT {
    int first, last;
    unsigned short width, height;
};

constexpr unsigned short SYMBOL = 11;

// In rising order.
constexpr SizeRangeT SIZES[] = {
    {191, 192, SYMBOL, SYMBOL}, {195, 207, 15, 15}, {208, 225, 30, 9},  {226, 226, 15, 15},
    {230, 235, SYMBOL, SYMBOL}, {236, 241, 64, 54}, {246, 246, 40, 18}, {247, 247, 11, 21},
    {248, 261, SYMBOL, SYMBOL}, {262, 262, 13, 18}, {270, 277, 24, 24}, {279, 280, SYMBOL, SYMBOL},
    {281, 283, 24, 24},         {284, 284, 3, 3},   {285, 285, 11, 21}, {296, 296, 11, 21},
    {336, 365, 48, 40},         {366, 366, 64, 54}, {367, 373, 48, 40}, {374, 375, SYMBOL, SYMBOL},
    {397, 398, 110, 140},       {409, 410, 13, 7},  {411, 412, 48, 40}, {419, 422, SYMBOL, SYMBOL},
    {489, 489, 48, 40},
};

const SizeRangeT* find(int index)
{
    // Finds the first row whose last number is not below the index, which needs rising rows
    // without overlap. 200 finds 195 to 207 and is inside; 193 finds the same row but lies before
    // its start, so the answer is null.
    const auto range = std::ranges::lower_bound(SIZES, index, {}, &SizeRangeT::last);
    return range != std::end(SIZES) && range->first <= index ? range : nullptr;
}

}  // namespace

BitmapManagerC* BitmapManagerC::Instance()
{
    static BitmapManagerC instance;
    return &instance;
}

unsigned short BitmapManagerC::GetWidth(int index) const
{
    const SizeRangeT* range = find(index);
    return range ? range->width : UNKNOWN;
}

unsigned short BitmapManagerC::GetHeight(int index) const
{
    const SizeRangeT* range = find(index);
    return range ? range->height : UNKNOWN;
}

}  // namespace RSC

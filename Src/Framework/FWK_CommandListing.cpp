/*
 * Sorts command ids into classes such as programs, functions and configuration by searching a
 * fixed table of number ranges. Callers share one listing object.
 */
#include "Framework/FWK_CommandListing.h"

namespace FWK {

namespace {

// Both ends belong to the range.
struct RangeT {
    unsigned long first;
    unsigned long last;
    unsigned long commandClass;
};

/** The first range that holds the number decides, so single numbers come before the ranges around them. */
constexpr RangeT RANGES[] = {
    {3, 3, COMMANDS_PROGRAMS},          {29, 29, COMMANDS_CONFIGURATION},
    {602, 602, COMMANDS_CONFIGURATION}, {608, 608, COMMANDS_CONFIGURATION},
    {740, 740, COMMANDS_PROGRAMS},      {1, 48, COMMANDS_FUNCTIONS},
    {780, 781, COMMANDS_FUNCTIONS},     {200, 247, COMMANDS_CONFIGURATION},
    {800, 818, COMMANDS_CONFIGURATION}, {400, 417, COMMANDS_STATUS},
    {830, 836, COMMANDS_STATUS},        {600, 608, COMMANDS_MANAGEMENT},
    {850, 851, COMMANDS_MANAGEMENT},    {700, 700, COMMANDS_EXPORT},
    {870, 871, COMMANDS_EXPORT},        {720, 720, COMMANDS_IMPORT},
    {890, 891, COMMANDS_IMPORT},        {741, 742, COMMANDS_TOOLS},
    {910, 930, COMMANDS_TOOLS},         {10000, ~0ul, COMMANDS_PROGRAMS},
};

}  // namespace

CommandListingC* CommandListingC::Instance()
{
    static CommandListingC listing;
    return &listing;
}

UTL::CommandListingI::CommandTypeT CommandListingC::GetCommandType(unsigned long commandId)
{
    // Id 608 meets its single entry before the range 600 to 608 and is COMMANDS_CONFIGURATION,
    // while 607 goes on to that range and is COMMANDS_MANAGEMENT. Id 750 lies in no range and gets
    // 0, a class without any bits.
    for (const RangeT& range : RANGES)
        if (range.first <= commandId && commandId <= range.last)
            return range.commandClass;
    return 0;
}

}  // namespace FWK

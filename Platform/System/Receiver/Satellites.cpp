/*
 * Translates the codes of satellite systems and signals into array places, and keeps the
 * satellites used for each system and signal as bits of a 64-bit field. The lookups search short
 * code lists, where the position of a code is its place. Status queries use these places to fill
 * and read their tables.
 */
#include "CSC_Satellites.h"

#include "UTL_Log.h"

#include <algorithm>
#include <bit>
#include <limits>

namespace {

// The list has a gap: code 4 has place 3, and code 3 has none.
constexpr std::uint8_t SYSTEMS[] = {0, 1, 2, 4};

/** Codes of the signals in the order of their places. */
constexpr std::uint8_t GPS_SIGNALS[] = {0, 2, 4, 5};
constexpr std::uint8_t GLONASS_SIGNALS[] = {1, 2};
constexpr std::uint8_t GALILEO_SIGNALS[] = {0, 1, 2, 3};

template <std::size_t COUNT>
int placeOf(std::uint8_t code, const std::uint8_t (&codes)[COUNT])
{
    const auto place = std::ranges::find(codes, code);
    return place == std::end(codes) ? -1 : place - codes;
}

}  // namespace

// The -1 of an unknown system turns into 65535 here, so callers find it by comparing with the
// number of systems, as GetSatStat() does.
unsigned short POS_UTI_GetIndexSystemArray(std::uint8_t system) { return placeOf(system, SYSTEMS); }

int POS_UTI_GetIndexForFrequency(std::uint8_t system, std::uint8_t signal)
{
    switch (system) {
    case 0:
        return placeOf(signal, GPS_SIGNALS);
    case 1:
        return placeOf(signal, GLONASS_SIGNALS);
    case 2:
        return placeOf(signal, GALILEO_SIGNALS);
    default:
        return -1;
    }
}

void SYS_panicRel(const char* text) { UTL::Check(false, text, __FILE__, __LINE__); }

std::uint64_t POS_GNSSAVAILABILITY::GetBitFieldUsedSats(std::uint8_t signal, std::uint8_t system) const
{
    // A system or signal out of range gives 0, the same as no satellite used.
    return system < std::size(m_aUsed) && signal < SIGNALS ? m_aUsed[system][signal] : 0;
}

void POS_GNSSAVAILABILITY::AddSatellite(std::uint8_t signal, std::uint8_t system, std::uint8_t number)
{
    // Satellite 5 sets bit 5, the value 32. The number must be below 64, and system and signal
    // must lie within the array.
    m_aUsed[system][signal] |= std::uint64_t(1) << number;
}

int POS::GPSMeasDataC::getNumberOfSatsUsedFreqGroup(std::uint8_t group, std::uint8_t system) const
{
    return std::popcount(GetBitFieldUsedSats(group, system));
}

// NaN marks a direction that is not known, since 0 would be a real one: north, at the horizon.
CSC::SatStatT::SatStatT()
    : elevation(std::numeric_limits<float>::quiet_NaN()), azimuth(std::numeric_limits<float>::quiet_NaN())
{
}

const CSC::SatStatT* CSC::SatelliteStatusT::GetSatStat(std::uint8_t system, std::uint8_t number, int) const
{
    const unsigned short place = POS_UTI_GetIndexSystemArray(system);
    // Satellite numbers begin at 1, places at 0.
    return place < SYSTEMS && number >= 1 && number <= SATELLITES ? &satellites[place][number - 1] : nullptr;
}

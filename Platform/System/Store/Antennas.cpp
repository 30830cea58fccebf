#include "CCF_Antennas.h"

#include "CPI_Results.h"
#include "SIM_Instrument.h"
#include "Store/Store.h"
#include "UTL_Files.h"

#include <cmath>
#include <cstring>

bool CDT::FIL::AntennaT::isPossible() const
{
    const auto isWithin = [](float offset, float most) { return std::abs(offset) <= most; };
    return name[0] != 0 && isWithin(secondOffset, HORIZONTAL_OFFSET_MAX) && secondOffset >= 0 &&
           isWithin(verticalOffset, VERTICAL_OFFSET_MAX) && isWithin(firstPhaseOffset, PHASE_OFFSET_MAX) &&
           isWithin(secondPhaseOffset, PHASE_OFFSET_MAX);
}

namespace CCF::ANT {

using CDT::FIL::AntennaT;
using SIM::Store;
using SIM::TableT;

namespace {

struct DefaultAntennaT {
    const char* name;
    std::uint8_t typeCode;
    const char* igsText;
    float verticalOffset;
};

constexpr std::uint8_t NO_ANTENNA = 0;
constexpr std::uint8_t TANDEM = 27;
constexpr float TRIPOD_OFFSET = 0.36F;  // from the height hook to the antenna

constexpr DefaultAntennaT DEFAULTS[] = {
    {"None", NO_ANTENNA, "", 0},
    {"Halo Pole", 24, "HALO", 0},
    {"Halo Tripod", 25, "HALO", TRIPOD_OFFSET},
    {"Halo Pillar", 26, "HALO", 0},
    {"Halo 2 Pole", 31, "HALO 2", 0},
    {"Halo 2 Tripod", 32, "HALO 2", TRIPOD_OFFSET},
    {"Halo 2 Pillar", 33, "HALO 2", 0},
    {"Tandem", TANDEM, "TANDEM", 0},
    {"Small Pole", 35, "SMALL", 0},
    {"Small Tripod", 36, "SMALL", TRIPOD_OFFSET},
    {"Small Pillar", 37, "SMALL", 0},
    {"Compact Pole", 45, "COMPACT", 0},
    {"Compact Tripod", 46, "COMPACT", TRIPOD_OFFSET},
    {"Compact Pillar", 47, "COMPACT", 0},
};

AntennaT makeDefault(const DefaultAntennaT& antenna)
{
    AntennaT data;
    data.typeCode = antenna.typeCode;
    data.creator = AntennaT::CREATED_BY_SYSTEM;
    data.verticalOffset = antenna.verticalOffset;
    UTL::AsciiToUnicode(antenna.name, data.name);
    UTL::UnicodeToAscii(antenna.igsText, data.igsText);
    // The mount is the last word of the name; it makes the combination unique.
    const char* const mount = std::strrchr(antenna.name, ' ');
    UTL::UnicodeToAscii(mount ? mount + 1 : "", data.igsSecondText);
    return data;
}

}  // namespace

AntennaProxyCollectionC::AntennaProxyCollectionC()
{
    if (Store().select(TableT::Antennas).empty())
        addDefaultAntennas(false);
}

bool AntennaProxyCollectionC::isAvailable(const char* igsText, const char* igsSecondText,
                                          std::uint8_t igsNumber) const
{
    AntennaProxyIteratorC antennas(this);
    for (auto antenna = antennas.first(); antenna; antenna = antennas.next()) {
        const AntennaT& data = antenna->getAntennaInformation();
        if (std::strcmp(data.igsText, igsText) == 0 && std::strcmp(data.igsSecondText, igsSecondText) == 0 &&
            data.igsNumber == igsNumber)
            return true;
    }
    return false;
}

bool AntennaProxyCollectionC::bIsMMTSupportedAntenna(const AntennaProxyC* antenna) const
{
    return antenna && antenna->getAntennaInformation().typeCode != NO_ANTENNA;
}

long AntennaProxyCollectionC::addDefaultAntennas(bool replace)
{
    const bool hasTandem = SIM::InstrumentC::Instance().edition() == SIM::EDITION_TOTAL_STATION;
    long result = RC_OK;
    for (const DefaultAntennaT& antenna : DEFAULTS) {
        if (antenna.typeCode == TANDEM && !hasTandem)
            continue;
        const AntennaProxyPtrT found = findByName(antenna.name);
        // An antenna that the user made stays, even when it has the name of a default one.
        if (found && (!replace || found->getData()->creator != AntennaT::CREATED_BY_SYSTEM))
            continue;
        const AntennaProxyPtrT record = found ? found : AntennaProxyPtrT(new AntennaProxyC);
        *record->getData() = makeDefault(antenna);
        if (const long done = found ? change(record) : insert(record); done != RC_OK)
            result = done;
    }
    return result;
}

}  // namespace CCF::ANT

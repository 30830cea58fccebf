#include "CCF_Antennas.h"

#include "CPI_Results.h"
#include "SIM_Instrument.h"
#include "Store/Store.h"
#include "UTL_Files.h"

#include <cstring>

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

SIM::KeyT place(std::int64_t id)
{
    return {TableT::Antennas, id, ""};
}

AntennaT read(const std::string& text)
{
    AntennaT data;
    FieldsC::read(text, data);
    return data;
}

/** Id of the antenna with this name, 0 for none. */
std::int64_t idOf(const StringC& name)
{
    for (const auto& [key, text] : Store().select(TableT::Antennas))
        if (name == read(text).name)
            return key.number;
    return 0;
}

}  // namespace

AntennaProxyCollectionC::AntennaProxyCollectionC()
{
    if (Store().select(TableT::Antennas).empty())
        addDefaultAntennas(false);
}

AntennaProxyPtrT AntennaProxyCollectionC::at(std::int64_t id) const
{
    const std::string* text = Store().find(place(id));
    if (!text)
        return {};
    AntennaProxyPtrT antenna = new AntennaProxyC;
    antenna->m_lId = id;
    antenna->m_oData = read(*text);
    return antenna;
}

AntennaProxyPtrT AntennaProxyCollectionC::findByName(const StringC& name) const
{
    return at(idOf(name));
}

AntennaProxyPtrT AntennaProxyCollectionC::first() const
{
    const auto antennas = Store().select(TableT::Antennas);
    return antennas.empty() ? AntennaProxyPtrT() : at(antennas.begin()->first.number);
}

AntennaProxyPtrT AntennaProxyCollectionC::next(const AntennaProxyPtrT& antenna) const
{
    for (const auto& [key, text] : Store().select(TableT::Antennas))
        if (antenna && key.number > antenna->m_lId)
            return at(key.number);
    return {};
}

AntennaProxyPtrT AntennaProxyCollectionC::clone(const AntennaProxyPtrT& antenna) const
{
    AntennaProxyPtrT copy = new AntennaProxyC;
    if (antenna)
        copy->m_oData = antenna->m_oData;
    return copy;
}

long AntennaProxyCollectionC::insert(const AntennaProxyPtrT& antenna)
{
    if (!antenna || !antenna->m_oData.name[0])
        return RC_IVPARAM;
    if (antenna->m_lId != 0 || idOf(antenna->m_oData.name) != 0)
        return CPI::RCE::RC_NOTOK;
    const std::int64_t id = Store().freeNumber(TableT::Antennas);
    if (!Store().write(place(id), FieldsC::write("", antenna->m_oData)))
        return CPI::RCE::RC_FAILED;
    antenna->m_lId = id;
    return RC_OK;
}

long AntennaProxyCollectionC::change(const AntennaProxyPtrT& antenna)
{
    const std::string* stored = antenna ? Store().find(place(antenna->m_lId)) : nullptr;
    if (!stored)
        return CPI::RC_NA;
    const std::int64_t sameName = idOf(antenna->m_oData.name);
    const bool taken = sameName != 0 && sameName != antenna->m_lId;
    if (!taken && Store().write(place(antenna->m_lId), FieldsC::write(*stored, antenna->m_oData)))
        return RC_OK;
    antenna->m_oData = read(*stored);
    return taken ? CPI::RCE::RC_NOTOK : CPI::RCE::RC_FAILED;
}

long AntennaProxyCollectionC::remove(const AntennaProxyPtrT& antenna)
{
    if (!antenna || !Store().find(place(antenna->m_lId)))
        return CPI::RC_NA;
    if (!Store().write({{place(antenna->m_lId), std::nullopt}}))
        return CPI::RCE::RC_FAILED;
    antenna->m_lId = 0;
    return RC_OK;
}

bool AntennaProxyCollectionC::isAvailable(const char* igsText, const char* igsSecondText,
                                          std::uint8_t igsNumber) const
{
    for (const auto& [key, text] : Store().select(TableT::Antennas)) {
        const AntennaT data = read(text);
        if (std::strcmp(data.igsText, igsText) == 0 && std::strcmp(data.igsSecondText, igsSecondText) == 0 &&
            data.igsNumber == igsNumber)
            return true;
    }
    return false;
}

bool AntennaProxyCollectionC::bIsMMTSupportedAntenna(const AntennaProxyC* antenna) const
{
    return antenna && antenna->m_oData.typeCode != NO_ANTENNA;
}

long AntennaProxyCollectionC::addDefaultAntennas(bool replace)
{
    SIM::StoreC::ChangesT changes;
    std::int64_t free = Store().freeNumber(TableT::Antennas);
    const bool hasTandem = SIM::InstrumentC::Instance().edition() == SIM::EDITION_TOTAL_STATION;
    for (const DefaultAntennaT& antenna : DEFAULTS) {
        if (antenna.typeCode == TANDEM && !hasTandem)
            continue;
        std::int64_t id = idOf(antenna.name);
        // An antenna of the user's stays, even when it took the name.
        if (id != 0 && (!replace || read(*Store().find(place(id))).creator != AntennaT::CREATED_BY_SYSTEM))
            continue;
        id = id != 0 ? id : free++;
        changes[place(id)] = FieldsC::write("", makeDefault(antenna));
    }
    return Store().write(changes) ? RC_OK : CPI::RCE::RC_FAILED;
}

}  // namespace CCF::ANT

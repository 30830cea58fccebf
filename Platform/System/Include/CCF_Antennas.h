#pragma once

#include "BSS_SmartPtr.h"
#include "CCF_Fields.h"

#include <cstdint>
#include <vector>

namespace CDT::FIL {

/** An antenna, as measurements and the antenna pages know it. Lengths are metres. */
struct AntennaT {
    enum { NO_SECOND_PHASE_OFFSET = 1 };
    enum { CREATED_BY_USER = 0, CREATED_BY_SYSTEM = 1 };

    std::uint8_t flags = 0;
    wchar_t name[31] = L"";
    char igsSecondText[32] = "";
    std::uint8_t typeCode = 0;
    char igsText[32] = "";
    std::uint8_t igsNumber = 0;
    std::uint8_t creator = CREATED_BY_USER;
    float verticalOffset = 0;
    float secondOffset = 0;
    /** Bits 1 to 3 belong to the correction data. */
    std::uint8_t secondFlags = 0;
    float firstPhaseOffset = 0;
    float secondPhaseOffset = 0;
    /** Phase corrections by elevation and azimuth; empty without. */
    std::vector<float> correctionData;

    STORED_FIELDS(flags, name, igsSecondText, typeCode, igsText, igsNumber, creator, verticalOffset,
                  secondOffset, secondFlags, firstPhaseOffset, secondPhaseOffset, correctionData)
};

}  // namespace CDT::FIL

namespace CCF::ANT {

/** One antenna of the collection, or a new one on its way there. */
class AntennaProxyC : public BSS::UTI::RefCounterC {
public:
    const CDT::FIL::AntennaT& getAntennaInformation() const { return m_oData; }
    /** To be changed in place; the collection's insert or change then keeps it. */
    CDT::FIL::AntennaT* getData() { return &m_oData; }

private:
    friend class AntennaProxyCollectionC;

    /** Place in the collection, 0 while it is outside. */
    std::int64_t m_lId = 0;
    CDT::FIL::AntennaT m_oData;
};

using AntennaProxyPtrT = BSS::UTI::SmartPtrC<AntennaProxyC>;

/** The instrument's antennas, in the order in which they were added. A long is 0 when the call is done. */
class AntennaProxyCollectionC {
public:
    /** With the default antennas when there are none. */
    AntennaProxyCollectionC();

    /** Null when no antenna has exactly this name. */
    AntennaProxyPtrT findByName(const StringC& name) const;
    AntennaProxyPtrT first() const;
    /** Null after the last. */
    AntennaProxyPtrT next(const AntennaProxyPtrT& antenna) const;

    /** A copy that is no part of the collection until it is inserted. */
    AntennaProxyPtrT clone(const AntennaProxyPtrT& antenna) const;
    /** 0x0200001A when the name is taken. */
    long insert(const AntennaProxyPtrT& antenna);
    /** 0x0200001A when the name is taken; the proxy then has its old values again. */
    long change(const AntennaProxyPtrT& antenna);
    long remove(const AntennaProxyPtrT& antenna);

    /** Whether an antenna has this IGS combination. */
    bool isAvailable(const char* igsText, const char* igsSecondText, std::uint8_t igsNumber) const;
    bool bIsMMTSupportedAntenna(const AntennaProxyC* antenna) const;

    /** Puts back every default antenna that is missing; with true those that were changed too. */
    long addDefaultAntennas(bool replace);

private:
    AntennaProxyPtrT at(std::int64_t id) const;
};

}  // namespace CCF::ANT

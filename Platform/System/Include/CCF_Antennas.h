#pragma once

#include "CCF_Records.h"

#include <cstdint>
#include <vector>

namespace CDT::FIL {

/** An antenna, as measurements and the antenna pages know it. Lengths are metres. */
struct AntennaT {
    enum { NO_SECOND_PHASE_OFFSET = 1 };
    enum { CREATED_BY_USER = 0, CREATED_BY_SYSTEM = 1 };
    /** Largest offsets in metres. Only the horizontal one cannot be negative. */
    static constexpr float HORIZONTAL_OFFSET_MAX = 1, VERTICAL_OFFSET_MAX = 100, PHASE_OFFSET_MAX = 0.5F;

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

    /** Whether the antenna has a name and possible offsets; only a damaged file holds others. */
    bool isPossible() const;

    STORED_FIELDS(flags, name, igsSecondText, typeCode, igsText, igsNumber, creator, verticalOffset,
                  secondOffset, secondFlags, firstPhaseOffset, secondPhaseOffset, correctionData)
};

}  // namespace CDT::FIL

namespace CCF::ANT {

class AntennaProxyC : public RecordC {
public:
    const CDT::FIL::AntennaT& getAntennaInformation() const { return m_oData; }
    /** Whether both are the same antenna of the collection, even if one has got another name since. */
    bool isSameAntenna(const AntennaProxyC* other) const { return other && isSameRecord(*other); }
    CDT::FIL::AntennaT* getData() { return &m_oData; }

    StringC recordName() const override { return m_oData.name; }
    void exchange(FieldsC& fields) override { m_oData.exchange(fields); }

private:
    CDT::FIL::AntennaT m_oData;
};

using AntennaProxyPtrT = BSS::UTI::SmartPtrC<AntennaProxyC>;

class AntennaProxyCollectionC : public RecordCollectionC<AntennaProxyC> {
public:
    /** Adds the default antennas when the instrument has no antennas. */
    AntennaProxyCollectionC();

    /** A copy that is no part of the collection until it is inserted. */
    AntennaProxyPtrT clone(const AntennaProxyPtrT& antenna) const { return copy(antenna); }

    /** Whether an antenna has this IGS combination. */
    bool isAvailable(const char* igsText, const char* igsSecondText, std::uint8_t igsNumber) const;
    bool bIsMMTSupportedAntenna(const AntennaProxyC* antenna) const;

    /** Puts back every default antenna that is missing; with `replace` also those that were changed. */
    long addDefaultAntennas(bool replace);
};

using AntennaProxyIteratorC = RecordIteratorC<AntennaProxyCollectionC>;

}  // namespace CCF::ANT

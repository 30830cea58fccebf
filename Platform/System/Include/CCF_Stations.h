#pragma once

#include "CCF_Records.h"

#include <cstdint>

namespace CDT::FIL {

struct StationHeaderT {
    wchar_t wszName[17] = L"";
    char szTelephoneNumber[22] = "";

    STORED_FIELDS(wszName, szTelephoneNumber)
};

struct HostHeaderT {
    wchar_t wszHostName[34] = L"";
    wchar_t wszDnsName[35] = L"";
    /** First byte of the dotted form first in memory; 0 for none. */
    std::uint32_t ipAddress = 0;
    std::uint16_t ipPort = 0;

    STORED_FIELDS(wszHostName, wszDnsName, ipAddress, ipPort)
};

}  // namespace CDT::FIL

namespace CCF::ITF {

/** A reference station that a phone dials. */
struct StationDataC {
    CDT::FIL::StationHeaderT header;
    /** 0 to 2. */
    std::uint8_t protocolType = 0;
    std::uint8_t coordinatesAvailable = 0;
    /** Second, first and third ordinate, WGS84 cartesian. */
    double coordinateA = 0;
    double coordinateB = 0;
    double coordinateC = 0;

    STORED_FIELDS(header, protocolType, coordinatesAvailable, coordinateA, coordinateB, coordinateC)
};

/** A host that a NET port connects to. */
struct HostDataC {
    CDT::FIL::HostHeaderT header;
    std::uint8_t coordinatesAvailable = 0;

    STORED_FIELDS(header, coordinatesAvailable)
};

class StationProxyC : public RecordC {
public:
    const CDT::FIL::StationHeaderT& getStationInformation() const { return m_oData.header; }
    StationDataC* getData() { return &m_oData; }

    StringC recordName() const override { return m_oData.header.wszName; }
    void exchange(FieldsC& fields) override { m_oData.exchange(fields); }

private:
    StationDataC m_oData;
};

class HostProxyC : public RecordC {
public:
    const CDT::FIL::HostHeaderT& getHostInformation() const { return m_oData.header; }
    HostDataC* getData() { return &m_oData; }

    StringC recordName() const override { return m_oData.header.wszHostName; }
    void exchange(FieldsC& fields) override { m_oData.exchange(fields); }

private:
    HostDataC m_oData;
};

class StationProxyCollectionC : public RecordCollectionC<StationProxyC> {
public:
    /** An empty station that is no part of the collection until it is inserted. */
    PtrT generateNew() const { return new StationProxyC; }
};

class HostProxyCollectionC : public RecordCollectionC<HostProxyC> {
public:
    /** An empty host that is no part of the collection until it is inserted. */
    PtrT generateNew() const { return new HostProxyC; }
};

using StationProxyIteratorC = RecordIteratorC<StationProxyCollectionC>;
using HostProxyIteratorC = RecordIteratorC<HostProxyCollectionC>;

}  // namespace CCF::ITF

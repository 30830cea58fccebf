#pragma once

#include "BSS_Files.h"
#include "StringC.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <vector>

/** Copies objects from one memory device to another.
 *
 * Most objects are files. Configuration sets, antennas, stations and hosts are files only on the card and the
 * internal memory; on the system memory they are the settings that the instrument works with. */
namespace CDT {

enum class ObjectT {
    Codelist,
    Job,
    Configuration,
    Geoid,
    Cscs,
    Format,
    Station,
    Host,
    Corvel2Config,
    Antenna,
    SystemRam
};

/** One object on one device. */
class TransferFileElementC {
public:
    StringC objectName;
    std::string fileName;
    /** Bytes. */
    std::uint32_t size = 0;
    DeviceType device = BSS::HAL::MEM_NONE;
};

template <ObjectT KIND>
class TransferElementC : public TransferFileElementC {
};

/** What the antenna pages ask of an antenna before it is transferred. */
template <>
class TransferElementC<ObjectT::Antenna> : public TransferFileElementC {
public:
    std::uint8_t typeCode = 0;
    std::uint8_t flag = 0;
};

/** All settings of the instrument but its PIN. */
template <>
class TransferElementC<ObjectT::SystemRam> : public TransferFileElementC {
public:
    explicit TransferElementC(DeviceType device);

    bool bIsAvailable;
};

using TransferCodelistElementC = TransferElementC<ObjectT::Codelist>;
using TransferJobElementC = TransferElementC<ObjectT::Job>;
using TransferConfigurationElementC = TransferElementC<ObjectT::Configuration>;
using TransferGeoidElementC = TransferElementC<ObjectT::Geoid>;
using TransferCscsElementC = TransferElementC<ObjectT::Cscs>;
using TransferFormatElementC = TransferElementC<ObjectT::Format>;
using TransferStationElementC = TransferElementC<ObjectT::Station>;
using TransferHostElementC = TransferElementC<ObjectT::Host>;
using TransferCorvel2ConfigElementC = TransferElementC<ObjectT::Corvel2Config>;
using TransferAntennaElementC = TransferElementC<ObjectT::Antenna>;
using TransferSystemRamElementC = TransferElementC<ObjectT::SystemRam>;

/** The objects of one kind on a device. All stations are one object, and so are all hosts. */
template <ObjectT KIND>
class TransferListC : public std::vector<TransferElementC<KIND>> {
public:
    /** RC_NOTOK and an empty list when the device has none. */
    long CreateList(int device);
};

using CodelistTransferListC = TransferListC<ObjectT::Codelist>;
using JobTransferListC = TransferListC<ObjectT::Job>;
using ConfigurationTransferListC = TransferListC<ObjectT::Configuration>;
using GeoidTransferListC = TransferListC<ObjectT::Geoid>;
using CscsTransferListC = TransferListC<ObjectT::Cscs>;
using FormatTransferListC = TransferListC<ObjectT::Format>;
using StationTransferListC = TransferListC<ObjectT::Station>;
using HostTransferListC = TransferListC<ObjectT::Host>;
using Corvel2ConfigTransferListC = TransferListC<ObjectT::Corvel2Config>;
using AntennaTransferListC = TransferListC<ObjectT::Antenna>;

/** Each call answers 0 when the object is on the target; else the target is as it was. 0x03400001: the target
 * has an object of this name, and overwrite is false. 0x03400002: no room. */
class TransferC {
public:
    long transferCodelistElement(const TransferCodelistElementC& source,
                                 const TransferCodelistElementC& target, bool overwrite);
    long transferJobElement(const TransferJobElementC& source, int device, bool overwrite);
    /** 0x02000011: the file holds no configuration set. */
    long transferConfigurationElement(const TransferConfigurationElementC& source, int device, bool overwrite,
                                      void* = nullptr, void* = nullptr);
    long transferGeoidElement(const TransferGeoidElementC& source, const TransferGeoidElementC& target,
                              bool overwrite);
    long transferCscsElement(const TransferCscsElementC& source, const TransferCscsElementC& target,
                             bool overwrite);
    long transferFormatElement(const TransferFormatElementC& source, const TransferFormatElementC& target,
                               bool overwrite);
    long transferSystemRamElement(const TransferSystemRamElementC& source, int device, bool overwrite);
    long transferStationElement(const TransferStationElementC& source, const TransferStationElementC& target,
                                bool overwrite);
    long transferHostElement(const TransferHostElementC& source, const TransferHostElementC& target,
                             bool overwrite);
    long transferCorvel2ConfigElement(const TransferCorvel2ConfigElementC& source,
                                      const TransferCorvel2ConfigElementC& target, bool overwrite);
    long transferAntennaElement(const TransferAntennaElementC& source, int device, bool overwrite);
};

class FormatDeviceC {
public:
    /** Empties the device and makes its folders again. Its databases must be closed. */
    long formatDevice(int device, bool quick, bool);
};

class DatControllerC {
public:
    TransferC* getTransfer() { return &m_oTransfer; }
    FormatDeviceC* getFormatDevice() { return &m_oFormatDevice; }

private:
    TransferC m_oTransfer;
    FormatDeviceC m_oFormatDevice;
};

}  // namespace CDT

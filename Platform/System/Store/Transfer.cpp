#include "CDT_Transfer.h"

#include "CCF_Antennas.h"
#include "CCF_Configurator.h"
#include "CCF_Stations.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "SIM_Instrument.h"
#include "SIM_Memory.h"
#include "Store/ConfigSets.h"
#include "UTL_Files.h"

#include <algorithm>
#include <nlohmann/json.hpp>

namespace CDT {

using BSS::HAL::MEM_SYSTEM;
using FilePathMapC = BSS::HAL::PathMapC;
using SIM::ConfigSetsC;
using SIM::Store;
using SIM::StoreC;
using SIM::TableT;

namespace {

// ----------------------------------------------------------------------------------------------------- files

/** Folder of the objects of a kind; for settings, of the files that carry them. */
int pathOf(ObjectT kind)
{
    switch (kind) {
    case ObjectT::Codelist:
        return FIL::PATH_CODELIST;
    case ObjectT::Job:
        return FIL::PATH_JOB;
    case ObjectT::Configuration:
        return FIL::PATH_CONFIG;
    case ObjectT::Geoid:
        return FIL::PATH_GEOID;
    case ObjectT::Cscs:
        return FIL::PATH_CSCS;
    case ObjectT::Format:
        return FIL::PATH_FORMAT;
    case ObjectT::Corvel2Config:
        return FIL::PATH_RADIO;
    default:
        return FIL::PATH_DATA;
    }
}

/** The file's path on the device; empty when the device is not there. */
std::string place(ObjectT kind, int device, const std::string& file)
{
    std::string folder;
    FIL::PathMapC::getPath(device, pathOf(kind), folder);
    return folder.empty() ? folder : folder + file;
}

bool isFile(const std::string& path)
{
    return FilePathMapC::fileAccess(path, FilePathMapC::ACCESS_FILE) == RC_OK;
}

/** The target keeps its old file until the new one is whole. */
long copyFile(const std::string& from, int device, const std::string& to, bool overwrite)
{
    BSS::HAL::FileSearchC search;
    BSS::HAL::FILEINFO source;
    if (to.empty() || FilePathMapC::findFirstFile(from, search, source) != RC_OK)
        return CPI::RCE::RC_NOTOK;
    if (!overwrite && isFile(to))
        return CPI::RCE::RC_TRANSFER_EXISTS;
    if (source.size > SIM::InstrumentC::Instance().memory().free(device))
        return CPI::RCE::RC_TRANSFER_NO_SPACE;
    return FilePathMapC::copyFile(from, to, true);
}

std::vector<TransferFileElementC> filesOn(ObjectT kind, int device)
{
    std::vector<TransferFileElementC> files;
    const std::string extension = FIL::PathMapC::getFileExtension(pathOf(kind));
    BSS::HAL::FileSearchC search;
    BSS::HAL::FILEINFO file;
    for (long result = FilePathMapC::findFirstFile(place(kind, device, "*." + extension), search, file);
         result == RC_OK; result = FilePathMapC::findNextFile(search, file)) {
        TransferFileElementC& element = files.emplace_back();
        element.objectName = StringC(FilePathMapC::parseFilePath(file.name).name);
        element.fileName = file.name;
        element.size = std::uint32_t(file.size);
        element.device = DeviceType(device);
    }
    return files;
}

/** Of the file name only the last part counts: the folder follows from the kind. */
std::string fileOf(ObjectT kind, const TransferFileElementC& element)
{
    const FilePathMapC::PartsT parts = FilePathMapC::parseFilePath(element.fileName);
    if (!parts.name.empty())
        return parts.extension.empty() ? parts.name : parts.name + "." + parts.extension;
    return element.objectName.ToNarrow() + "." + FIL::PathMapC::getFileExtension(pathOf(kind));
}

long transferFile(ObjectT kind, const TransferFileElementC& source, int device, bool overwrite)
{
    const std::string file = fileOf(kind, source);
    return copyFile(place(kind, source.device, file), device, place(kind, device, file), overwrite);
}

// -------------------------------------------------------------------------------------------------- settings

/** What the files on the card and the internal memory carry of the settings. */
struct CarriedT {
    ObjectT kind;
    const char* file;
    std::vector<TableT> tables;
};

const CarriedT STATIONS{ObjectT::Station, "Stations.fil", {TableT::Stations}};
const CarriedT HOSTS{ObjectT::Host, "Hosts.fil", {TableT::Hosts}};
const CarriedT ANTENNAS{ObjectT::Antenna, "Antennas.fil", {TableT::Antennas}};
const CarriedT SYSTEM_RAM{ObjectT::SystemRam,
                          "System.ram",
                          {TableT::Items, TableT::Records, TableT::Antennas, TableT::Templates,
                           TableT::Devices, TableT::Stations, TableT::Hosts, TableT::Instrument,
                           TableT::UserSettings}};

CCF::CommonConfiguratorC& configurator()
{
    return *SIM::InstrumentC::Instance().service<CCF::CommonConfiguratorC>();
}

/** Each fills its table with default entries when it is made. */
void makeCollections()
{
    configurator().getAntennaCollection();
    configurator().getIdGeneratorCollection();
    configurator().getDeviceCollection();
}

StoreC::ValuesT readFile(const std::string& path)
{
    return StoreC::readFile(UTL::HostPath(path)).value_or(StoreC::ValuesT());
}

long writeFile(const StoreC::ValuesT& values, int device, const std::string& path)
{
    const std::string scratch = FilePathMapC::getDRamDiskPath() + std::string("Transfer.db");
    if (!StoreC::writeFile(UTL::HostPath(scratch), values))
        return CPI::RCE::RC_FAILED;
    const long result = copyFile(scratch, device, path, true);
    FilePathMapC::removeFile(scratch);
    return result;
}

StoreC::ValuesT valuesOn(int device, const CarriedT& carried)
{
    StoreC::ValuesT values;
    if (device == MEM_SYSTEM) {
        makeCollections();
        for (const TableT table : carried.tables)
            for (const auto& value : Store().select(table))
                values.insert(value);
        return values;
    }
    values = readFile(place(carried.kind, device, carried.file));
    std::erase_if(values, [&](const auto& value) {
        return std::ranges::find(carried.tables, value.first.table) == carried.tables.end();
    });
    return values;
}

/** Puts the values in the place of all that the device has in these tables. */
long replaceOn(int device, const CarriedT& carried, const StoreC::ValuesT& values)
{
    if (device != MEM_SYSTEM)
        return writeFile(values, device, place(carried.kind, device, carried.file));
    StoreC::ChangesT changes;
    for (const auto& [key, text] : valuesOn(MEM_SYSTEM, carried))
        changes[key] = std::nullopt;
    for (const auto& [key, text] : values)
        changes[key] = text;
    for (const auto& [key, text] : values) {
        if (key.table == TableT::Hosts) {
            CCF::ITF::HostProxyC host;
            CCF::FieldsC::read(text, host);
            SIM::FollowHost(host.recordName(), text, changes);
        }
    }
    return Store().write(changes) ? RC_OK : CPI::RCE::RC_FAILED;
}

std::uint32_t sizeOf(const StoreC::ValuesT& values)
{
    std::size_t size = 0;
    for (const auto& [key, text] : values)
        size += key.name.size() + text.size();
    return std::uint32_t(size);
}

long transferAll(const CarriedT& carried, int source, int device, bool overwrite)
{
    const StoreC::ValuesT values = valuesOn(source, carried);
    if (values.empty())
        return CPI::RCE::RC_NOTOK;
    if (!overwrite && !valuesOn(device, carried).empty())
        return CPI::RCE::RC_TRANSFER_EXISTS;
    return replaceOn(device, carried, values);
}

/** Stations or hosts: one object, when there are any. */
std::vector<TransferFileElementC> wholeOn(const CarriedT& carried, int device)
{
    const StoreC::ValuesT values = valuesOn(device, carried);
    if (values.empty())
        return {};
    TransferFileElementC element;
    element.objectName = carried.file;
    element.fileName = carried.file;
    element.size = sizeOf(values);
    element.device = DeviceType(device);
    return {element};
}

FIL::AntennaT asAntenna(const std::string& text)
{
    FIL::AntennaT antenna;
    CCF::FieldsC::read(text, antenna);
    return antenna;
}

// -------------------------------------------------------------------------------------------- configuration

/** Records that all sets share, and the field by which a set refers to one. */
constexpr std::pair<TableT, const char*> SHARED[] = {
    {TableT::Antennas, "name"}, {TableT::Templates, "m_oUniqueId"}, {TableT::Devices, "name"}};

std::string referenceTo(const std::string& record, const char* field)
{
    const auto fields = nlohmann::json::parse(record, nullptr, false);
    return fields.is_object() && fields.contains(field) ? fields[field].dump() : record;
}

/** The set with what it refers to: on another instrument it would measure without its antenna. */
StoreC::ValuesT wholeSet(const StringC& name)
{
    const StoreC::ValuesT set = ConfigSetsC::take(name);
    StoreC::ValuesT whole = set;
    for (const auto& [table, field] : SHARED)
        for (const auto& [key, record] : Store().select(table)) {
            const std::string reference = ':' + referenceTo(record, field);
            const auto refers = [&](const auto& value) {
                return value.second.find(reference) != std::string::npos;
            };
            if (std::ranges::any_of(set, refers))
                whole[key] = record;
        }
    return whole;
}

/** Adds the shared records that the set brings and the instrument lacks. What it has stays as it is. */
bool addShared(const StoreC::ValuesT& set)
{
    makeCollections();
    StoreC::ChangesT changes;
    for (const auto& [table, field] : SHARED) {
        std::set<std::string> known;
        for (const auto& [key, record] : Store().select(table))
            known.insert(referenceTo(record, field));
        std::int64_t number = Store().freeNumber(table);
        for (const auto& [key, record] : set)
            if (key.table == table && known.insert(referenceTo(record, field)).second)
                changes[{table, number++, ""}] = record;
    }
    return Store().write(changes);
}

/** A file name for the set: letters and digits of its name, and a number when another set has them too. */
std::string newSetFile(const StringC& name, int device)
{
    std::string begin;
    for (const char character : name.ToNarrow())
        begin += std::isalnum(static_cast<unsigned char>(character)) ? character : '_';
    std::string file = begin + ".xfg";
    for (int number = 2; isFile(place(ObjectT::Configuration, device, file)); ++number)
        file = begin + "_" + std::to_string(number) + ".xfg";
    return file;
}

/** Files that hold no set are left out. */
std::vector<TransferFileElementC> setsOn(int device)
{
    if (device != MEM_SYSTEM) {
        std::vector<TransferFileElementC> files = filesOn(ObjectT::Configuration, device);
        for (TransferFileElementC& file : files)
            file.objectName =
                ConfigSetsC::nameOf(readFile(place(ObjectT::Configuration, device, file.fileName)));
        std::erase_if(files, [](const TransferFileElementC& file) { return file.objectName.IsEmpty(); });
        return files;
    }
    std::vector<TransferFileElementC> sets;
    CCF::ConfigSetListC infos;
    configurator().getConfigSetList(infos, 2);
    for (const CCF::InfoConfigC& info : infos) {
        TransferFileElementC& element = sets.emplace_back();
        element.objectName = info.m_szConfigName;
        element.fileName = element.objectName.ToNarrow();
        element.size = sizeOf(ConfigSetsC::take(element.objectName));
        element.device = MEM_SYSTEM;
    }
    return sets;
}

}  // namespace

// ----------------------------------------------------------------------------------------------------- lists

template <ObjectT KIND>
long TransferListC<KIND>::CreateList(int device)
{
    std::vector<TransferFileElementC> found;
    if constexpr (KIND == ObjectT::Configuration)
        found = setsOn(device);
    else if constexpr (KIND == ObjectT::Station)
        found = wholeOn(STATIONS, device);
    else if constexpr (KIND == ObjectT::Host)
        found = wholeOn(HOSTS, device);
    else
        found = filesOn(KIND, device);
    this->clear();
    for (TransferFileElementC& element : found)
        static_cast<TransferFileElementC&>(this->emplace_back()) = std::move(element);
    return this->empty() ? CPI::RCE::RC_NOTOK : RC_OK;
}

template class TransferListC<ObjectT::Codelist>;
template class TransferListC<ObjectT::Job>;
template class TransferListC<ObjectT::Configuration>;
template class TransferListC<ObjectT::Geoid>;
template class TransferListC<ObjectT::Cscs>;
template class TransferListC<ObjectT::Format>;
template class TransferListC<ObjectT::Station>;
template class TransferListC<ObjectT::Host>;
template class TransferListC<ObjectT::Corvel2Config>;

template <>
long TransferListC<ObjectT::Antenna>::CreateList(int device)
{
    clear();
    for (const auto& [key, text] : valuesOn(device, ANTENNAS)) {
        const FIL::AntennaT antenna = asAntenna(text);
        TransferAntennaElementC& element = emplace_back();
        element.objectName = antenna.name;
        element.fileName = ANTENNAS.file;
        element.size = std::uint32_t(text.size());
        element.device = DeviceType(device);
        element.typeCode = antenna.typeCode;
        element.flag = antenna.flags;
    }
    return empty() ? CPI::RCE::RC_NOTOK : RC_OK;
}

TransferSystemRamElementC::TransferElementC(DeviceType from)
{
    const StoreC::ValuesT values = valuesOn(from, SYSTEM_RAM);
    bIsAvailable = !values.empty();
    objectName = SYSTEM_RAM.file;
    fileName = SYSTEM_RAM.file;
    size = sizeOf(values);
    device = from;
}

// -------------------------------------------------------------------------------------------------- transfer

long TransferC::transferCodelistElement(const TransferCodelistElementC& source,
                                        const TransferCodelistElementC& target, bool overwrite)
{
    return transferFile(ObjectT::Codelist, source, target.device, overwrite);
}

long TransferC::transferJobElement(const TransferJobElementC& source, int device, bool overwrite)
{
    return transferFile(ObjectT::Job, source, device, overwrite);
}

long TransferC::transferGeoidElement(const TransferGeoidElementC& source, const TransferGeoidElementC& target,
                                     bool overwrite)
{
    return transferFile(ObjectT::Geoid, source, target.device, overwrite);
}

long TransferC::transferCscsElement(const TransferCscsElementC& source, const TransferCscsElementC& target,
                                    bool overwrite)
{
    return transferFile(ObjectT::Cscs, source, target.device, overwrite);
}

long TransferC::transferFormatElement(const TransferFormatElementC& source,
                                      const TransferFormatElementC& target, bool overwrite)
{
    return transferFile(ObjectT::Format, source, target.device, overwrite);
}

long TransferC::transferCorvel2ConfigElement(const TransferCorvel2ConfigElementC& source,
                                             const TransferCorvel2ConfigElementC& target, bool overwrite)
{
    return transferFile(ObjectT::Corvel2Config, source, target.device, overwrite);
}

long TransferC::transferStationElement(const TransferStationElementC& source,
                                       const TransferStationElementC& target, bool overwrite)
{
    return transferAll(STATIONS, source.device, target.device, overwrite);
}

long TransferC::transferHostElement(const TransferHostElementC& source, const TransferHostElementC& target,
                                    bool overwrite)
{
    return transferAll(HOSTS, source.device, target.device, overwrite);
}

long TransferC::transferConfigurationElement(const TransferConfigurationElementC& source, int device,
                                             bool overwrite, void*, void*)
{
    const StoreC::ValuesT values =
        source.device == MEM_SYSTEM
            ? wholeSet(source.objectName)
            : readFile(place(ObjectT::Configuration, source.device, fileOf(ObjectT::Configuration, source)));
    const StringC name = ConfigSetsC::nameOf(values);
    if (name.IsEmpty())
        return CPI::RCE::RC_CONFIG_REFUSED;

    const std::vector<TransferFileElementC> sets = setsOn(device);
    const auto same = std::ranges::find(sets, name, &TransferFileElementC::objectName);
    if (same != sets.end() && !overwrite)
        return CPI::RCE::RC_TRANSFER_EXISTS;
    if (device == MEM_SYSTEM)
        return addShared(values) ? ConfigSetsC::put(values) : CPI::RCE::RC_FAILED;
    const std::string file = same != sets.end() ? same->fileName : newSetFile(name, device);
    return writeFile(values, device, place(ObjectT::Configuration, device, file));
}

long TransferC::transferAntennaElement(const TransferAntennaElementC& source, int device, bool overwrite)
{
    const auto hasName = [&](const auto& value) { return source.objectName == asAntenna(value.second).name; };
    const StoreC::ValuesT from = valuesOn(source.device, ANTENNAS);
    const auto antenna = std::ranges::find_if(from, hasName);
    if (antenna == from.end())
        return CPI::RCE::RC_NOTOK;

    StoreC::ValuesT to = valuesOn(device, ANTENNAS);
    const auto same = std::ranges::find_if(to, hasName);
    if (same != to.end() && !overwrite)
        return CPI::RCE::RC_TRANSFER_EXISTS;
    if (same != to.end())
        same->second = antenna->second;
    else
        to[{TableT::Antennas, to.empty() ? 1 : std::prev(to.end())->first.number + 1, ""}] = antenna->second;
    return replaceOn(device, ANTENNAS, to);
}

long TransferC::transferSystemRamElement(const TransferSystemRamElementC& source, int device, bool overwrite)
{
    const StoreC::ValuesT values = valuesOn(source.device, SYSTEM_RAM);
    if (!ConfigSetsC::haveActive(values))
        return CPI::RCE::RC_NOTOK;
    if (device != MEM_SYSTEM)
        return transferAll(SYSTEM_RAM, source.device, device, overwrite);
    // The instrument always has settings: that they are replaced is no question of its own.
    const long result = replaceOn(MEM_SYSTEM, SYSTEM_RAM, values);
    if (result == RC_OK)
        ConfigSetsC::announceActive();
    return result;
}

long FormatDeviceC::formatDevice(int device, bool, bool)
{
    return SIM::InstrumentC::Instance().memory().format(device) ? RC_OK : CPI::RCE::RC_NOTOK;
}

}  // namespace CDT

CDT::DatControllerC* CSC::CommonSystemControllerC::getDatController()
{
    return SIM::InstrumentC::Instance().service<CDT::DatControllerC>();
}

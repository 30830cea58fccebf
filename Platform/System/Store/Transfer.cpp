/*
 * Lists objects on the instrument and on devices such as a card, and moves them between the two.
 * Codelists, jobs, geoids and the like are plain files, copied as they stand. Stations, hosts,
 * antennas and the whole system settings are tables: valuesOn() reads them from the store or from
 * a file, and replaceOn() puts them into either. A configuration set travels with the shared
 * records that it names; wholeSet() collects these on the way out, and takeShared() merges them on
 * the way in and renames them on a clash. MEM_SYSTEM as device means the store of the instrument
 * itself.
 */
#include "CDT_Transfer.h"

#include "BSS_KeyStore.h"
#include "CCF_Antennas.h"
#include "CCF_Configurator.h"
#include "CCF_Devices.h"
#include "CCF_IdTemplates.h"
#include "CCF_Stations.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "SIM_Instrument.h"
#include "SIM_Memory.h"
#include "Store/ConfigSets.h"
#include "UTL_Clock.h"
#include "UTL_Files.h"

#include <algorithm>
#include <filesystem>
#include <functional>
#include <nlohmann/json.hpp>
#include <ranges>

namespace CDT {

using BSS::HAL::MEM_SYSTEM;
using FilePathMapC = BSS::HAL::PathMapC;
using SIM::ConfigSetsC;
using SIM::Store;
using SIM::StoreC;
using SIM::TableT;

namespace {

// ----------------------------------------------------------------------------------------------------- files

/** Folder of the objects of a kind. */
int pathOf(ObjectT kind)
{
    // Stations, hosts and antennas have no folder here; a CarriedT names their file instead.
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
        return 0;
    }
}

/** The file's path on the device; empty when the device is not there. */
std::string place(ObjectT kind, int device, const std::string& file)
{
    std::string folder;
    FIL::PathMapC::getPath(device, pathOf(kind), folder);
    // An empty path makes copyFile() refuse, while a bare file name would point to some other
    // place.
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
    // The whole size has to be free even when a file is replaced, as old and new lie side by side
    // for a time.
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
    // Without a file name, the object name and the extension of the kind make one.
    return element.objectName.ToNarrow() + "." + FIL::PathMapC::getFileExtension(pathOf(kind));
}

long transferFile(ObjectT kind, const TransferFileElementC& source, int device, bool overwrite)
{
    const std::string file = fileOf(kind, source);
    return copyFile(place(kind, source.device, file), device, place(kind, device, file), overwrite);
}

// -------------------------------------------------------------------------------------------------- settings

/** A file on the card or the internal memory that holds settings, and their tables. */
struct CarriedT {
    const char* file;
    std::vector<TableT> tables;
};

const CarriedT STATIONS{"Stations.fil", {TableT::Stations}};
const CarriedT HOSTS{"Hosts.fil", {TableT::Hosts}};
const CarriedT ANTENNAS{"Antennas.fil", {TableT::Antennas}};
// Lock and Temporary are missing: the PIN stays on the instrument when settings are saved, and
// replaceOn() leaves it alone when they are restored.
const CarriedT SYSTEM_RAM{"System.ram",
                          {TableT::Items, TableT::Records, TableT::Antennas, TableT::Templates,
                           TableT::Devices, TableT::Stations, TableT::Hosts, TableT::Instrument,
                           TableT::UserSettings}};

CCF::CommonConfiguratorC& configurator()
{
    return *SIM::InstrumentC::Instance().service<CCF::CommonConfiguratorC>();
}

/** Makes the collections, each of which fills an empty table with its default entries. */
void makeCollections()
{
    configurator().getAntennaCollection();
    configurator().getIdGeneratorCollection();
    configurator().getDeviceCollection();
}

StoreC::ValuesT readFile(const std::string& path)
{
    // A missing or damaged file looks like one without values, so callers have a single case to
    // refuse.
    return StoreC::readFile(UTL::HostPath(path)).value_or(StoreC::ValuesT());
}

/** Where the file of these settings lies on a device; empty when the device is not there. */
std::string place(const CarriedT& carried, int device)
{
    std::string folder;
    FIL::PathMapC::getPath(device, FIL::PathMapC::findFolder(carried.file), folder);
    return folder.empty() ? folder : folder + carried.file;
}

long writeFile(const StoreC::ValuesT& values, int device, const std::string& path)
{
    // StoreC::writeFile() removes its target before it writes, so it gets a scratch file.
    // copyFile() then checks the space and keeps the old target until the new file is whole.
    const std::string scratch = FilePathMapC::getDRamDiskPath() + std::string("Transfer.db");
    if (!StoreC::writeFile(UTL::HostPath(scratch), values))
        return CPI::RCE::RC_FAILED;
    const long result = copyFile(scratch, device, path, true);
    FilePathMapC::removeFile(scratch);
    return result;
}

FIL::AntennaT asAntenna(const std::string& text)
{
    FIL::AntennaT antenna;
    CCF::FieldsC::read(text, antenna);
    return antenna;
}

StoreC::ValuesT valuesOn(int device, const CarriedT& carried)
{
    StoreC::ValuesT values;
    if (device == MEM_SYSTEM) {
        // The default entries have to be in the store before it is read, or a new instrument would
        // show empty tables.
        makeCollections();
        for (const TableT table : carried.tables)
            for (const auto& value : Store().select(table))
                values.insert(value);
        return values;
    }
    values = readFile(place(carried, device));
    // A file may hold other tables than the wanted ones, or antennas with impossible values. Both
    // are dropped here, before they can get into the store.
    std::erase_if(values, [&](const auto& value) {
        const TableT table = value.first.table;
        return std::ranges::find(carried.tables, table) == carried.tables.end() ||
               (table == TableT::Antennas && !asAntenna(value.second).isPossible());
    });
    return values;
}

template <class Record>
StringC nameOf(const std::string& text)
{
    Record record;
    CCF::FieldsC::read(text, record);
    return record.recordName();
}

/** Puts the values in the place of all that the device has in these tables. */
long replaceOn(int device, const CarriedT& carried, const StoreC::ValuesT& values)
{
    if (device != MEM_SYSTEM)
        return writeFile(values, device, place(carried, device));
    StoreC::ChangesT changes;
    // Ports whose host is not among the new values lose it, and phones lose their station.
    std::map<StringC, std::string> hosts;
    std::set<StringC> stations;
    // What the instrument has in these tables is first marked for removal; a new value with the
    // same key then replaces the mark. With stations 1 and 2 here and just 1 in `values`, 1 is
    // written and 2 is removed.
    for (const auto& [key, text] : valuesOn(MEM_SYSTEM, carried)) {
        changes[key] = std::nullopt;
        // An empty text stands for a host that is gone. The second loop replaces it where the new
        // values have a host of that name, and the ports then get the new host information.
        if (key.table == TableT::Hosts)
            hosts[nameOf<CCF::ITF::HostProxyC>(text)] = "";
        else if (key.table == TableT::Stations)
            stations.insert(nameOf<CCF::ITF::StationProxyC>(text));
    }
    for (const auto& [key, text] : values) {
        changes[key] = text;
        if (key.table == TableT::Hosts)
            hosts[nameOf<CCF::ITF::HostProxyC>(text)] = text;
        else if (key.table == TableT::Stations)
            stations.erase(nameOf<CCF::ITF::StationProxyC>(text));
    }
    // Comes after both loops, as FollowHost() looks for the network item in `changes` first: with
    // System.ram that item may itself be among the new values.
    for (const auto& [name, text] : hosts)
        SIM::FollowHost(name, text, changes);
    // The names left in `stations` are missing from the new values, so phones that use them get an
    // empty name.
    for (const StringC& name : stations)
        SIM::FollowStation(name, {}, changes);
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
    // Nothing to send is an error, since replaceOn() without values would empty the tables of the
    // target.
    if (values.empty())
        return CPI::RCE::RC_NOTOK;
    if (!overwrite && !valuesOn(device, carried).empty())
        return CPI::RCE::RC_TRANSFER_EXISTS;
    return replaceOn(device, carried, values);
}

/** All stations, or all hosts, of the device as one object; nothing when it has none. */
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

// -------------------------------------------------------------------------------------------- configuration

using JsonT = nlohmann::json;

/** A kind of records that all configuration sets share, such as antennas. */
struct SharedT {
    TableT table;
    /** The field by which sets and other records know a record. */
    JsonT::json_pointer identity;
    /** The fields in which a set, or a record of a kind further down in SHARED, names such a record. */
    std::vector<std::string_view> references;
};

// The order matters. A device can name a station, so takeShared() settles the names of stations
// first and then compares devices that already carry them. wholeSet() goes backwards for the same
// reason: a device has to be in the set before the stations that devices name are collected.
const SharedT SHARED[] = {
    {TableT::Stations, "/header/wszName"_json_pointer, {"stationName"}},
    {TableT::Devices, "/name"_json_pointer, {"device"}},
    {TableT::Antennas, "/name"_json_pointer, {"antennaName", "referenceAntennaName"}},
    {TableT::Templates,
     "/m_oUniqueId"_json_pointer,
     {"surveyPoint", "autoPoint", "auxilPoint", "lines", "areas"}},
};

using ReferenceVisitorT = std::function<void(JsonT& reference)>;

void visitReferences(JsonT& value, const SharedT& shared, const ReferenceVisitorT& visit)
{
    if (!value.is_structured())
        return;
    // The keys of an array are indices, so just the members of objects are compared with the
    // reference names. A member that matches goes to the visitor as a whole and is not searched
    // further; the others are searched in turn.
    for (const auto& member : value.items())
        if (value.is_object() &&
            std::ranges::find(shared.references, member.key()) != shared.references.end())
            visit(member.value());
        else
            visitReferences(member.value(), shared, visit);
}

/** Visits the names of shared records in the items of the set and in the shared records that came with it.
 * What the visitor changes there is kept. */
void visitReferences(StoreC::ValuesT& set, const SharedT& shared, const ReferenceVisitorT& visit)
{
    for (auto& [key, text] : set) {
        // The table Records is passed over: its value stays null, which has no members to visit,
        // so the text remains as it is.
        JsonT value = key.table != TableT::Records ? JsonT::parse(text, nullptr, false) : JsonT();
        const JsonT before = value;
        visitReferences(value, shared, visit);
        if (value != before)
            text = value.dump();
    }
}

/** The set with the shared records that it names: on another instrument it would lack its antenna without
 * them. */
StoreC::ValuesT wholeSet(const StringC& name)
{
    CCF::InfoConfigC info;
    UTL::AsciiToUnicode(name.ToNarrow().c_str(), info.m_szConfigName);
    StoreC::ValuesT whole = ConfigSetsC::take(info);
    // An unknown name ends here; whole.begin() below needs at least one value.
    if (whole.empty())
        return whole;
    // A set does not name the templates and devices that it has had from the beginning, and on another
    // instrument they may be others: so they are written into it.
    const std::int64_t set = whole.begin()->first.number;
    // try_emplace() adds the item where the set has none and leaves a stored one as it is.
    whole.try_emplace({TableT::Items, set, CCF::IdGeneratorConfigC::NAME},
                      CCF::FieldsC::write("", CCF::IdGeneratorConfigC()));
    whole.try_emplace({TableT::Items, set, CCF::PortDeviceConfigC::NAME},
                      CCF::FieldsC::write("", CCF::PortDeviceConfigC()));
    for (const SharedT& shared : std::views::reverse(SHARED)) {
        // Holds JSON values and not strings, because the identity of a template can be an object.
        std::set<JsonT> wanted;
        visitReferences(whole, shared, [&wanted](const JsonT& reference) { wanted.insert(reference); });
        // What is added here is searched in the rounds that follow: a device taken in brings its
        // stationName, and the round for stations then adds that station.
        for (const auto& [key, text] : Store().select(shared.table)) {
            const JsonT record = JsonT::parse(text, nullptr, false);
            if (record.contains(shared.identity) && wanted.contains(record[shared.identity]))
                whole[key] = text;
        }
    }
    return whole;
}

/** The record without its name, and without what differs from one instrument to another: who made it, and
 * encrypted secrets. Records of the same content are taken for the same. */
JsonT contentOf(JsonT record, const SharedT& shared)
{
    // With the name blanked, two records that differ just in name compare as equal. takeShared()
    // uses this to find a template that is here under another identity.
    record[shared.identity] = nullptr;
    for (const char* const maker : {"creator", "generator"})
        record.erase(maker);
    // Protected texts become empty on both sides of the comparison, so records that differ just in
    // them count as the same, and the instrument keeps its own.
    for (JsonT& field : record)
        if (field.is_string() && BSS::UTI::KeyStoreC::isProtected(field.get<std::string>()))
            field = "";
    return record;
}

/** The name with a number behind it; for a template a new identity. */
JsonT numbered(const JsonT& identity, int number, std::int64_t place)
{
    constexpr int NAME_LENGTH = 16;
    // The clock and the place in the table make the new identity; `number` plays no part here.
    if (!identity.is_string())
        return {{"high", std::uint32_t(UTL::ClockC::Now())}, {"low", std::uint32_t(place)}};
    const StringC suffix = StringC().Format(L"(%d)", number);
    const StringC name(identity.get<std::string>());
    // The name is cut so that it still fits with its suffix: "Reflector Large1" with number 1
    // becomes "Reflector Lar(1)", again 16 characters.
    return (name.Left(NAME_LENGTH - suffix.GetLength()) + suffix).ToNarrow();
}

/**
 * Adds the shared records that the set brings and the instrument lacks. What the instrument has stays as it
 * is: when it has another record of the same name, the new one gets a free name, and the set then names that.
 */
StoreC::ChangesT takeShared(StoreC::ValuesT& set)
{
    makeCollections();
    StoreC::ChangesT changes;
    for (const SharedT& shared : SHARED) {
        // The content of the records by their identity. It grows with the records added below, so
        // two different records from the set cannot end up under one name either.
        std::map<JsonT, JsonT> contents;
        for (const auto& [key, text] : Store().select(shared.table)) {
            const JsonT record = JsonT::parse(text, nullptr, false);
            if (record.contains(shared.identity))
                contents[record[shared.identity]] = contentOf(record, shared);
        }
        // Leads from the name in the set to the name on this instrument; both are equal where
        // nothing clashed.
        std::map<JsonT, JsonT> namesHere;
        // Counted on by hand below, since the store does not know the new records until the
        // changes are written.
        std::int64_t place = Store().freeNumber(shared.table);
        for (const auto& [key, text] : set) {
            JsonT record = JsonT::parse(text, nullptr, false);
            if (key.table != shared.table || !record.contains(shared.identity))
                continue;
            const JsonT name = record[shared.identity];
            const JsonT content = contentOf(record, shared);
            JsonT& here = namesHere[name];
            // True while `here` belongs to a record of different content. The lambda holds a
            // reference, so the loop below tests the new name each time.
            const auto isOther = [&] { return contents.contains(here) && contents[here] != content; };
            here = name;
            // Users never see the identity of a template: any that counts in the same way will do.
            const auto same = std::ranges::find(contents, content, &std::pair<const JsonT, JsonT>::second);
            if (isOther() && !name.is_string() && same != contents.end())
                here = same->first;
            // Stops at a free name or at a record of the same content. If "Pole" is another
            // antenna here, "Pole(1)" is tried; if that one has the content of the new record, it
            // is used, otherwise "Pole(2)" follows.
            for (int number = 1; isOther(); ++number)
                here = numbered(name, number, place);
            // emplace() fails when the instrument already has the same record under this name.
            // Then nothing is added, and the set just refers to the one that is here.
            if (contents.emplace(here, content).second) {
                record[shared.identity] = here;
                // Where the name had to change, the maker is set to 0; a record that keeps its
                // name keeps its maker, too.
                if (here != name)
                    for (const char* const maker : {"creator", "generator"})
                        if (record.contains(maker))
                            record[maker] = 0;
                changes[{shared.table, place++, ""}] = record.dump();
            }
        }
        // Runs at the end of each kind, before the next kind is read from `set`: a device whose
        // station was renamed then carries the new name when its content is compared.
        visitReferences(set, shared, [&namesHere](JsonT& reference) {
            if (const auto here = namesHere.find(reference); here != namesHere.end())
                reference = here->second;
        });
    }
    return changes;
}

/** A file name for the set: letters and digits of its name, and a number when another set has them too. */
std::string newSetFile(const StringC& name, int device)
{
    std::string begin;
    // The cast is needed because isalnum() is undefined for negative values, which a char beyond
    // ASCII may have.
    for (const char character : name.ToNarrow())
        begin += std::isalnum(static_cast<unsigned char>(character)) ? character : '_';
    std::string file = begin + ".xfg";
    // "Site A-1" gives Site_A_1.xfg, and if that file exists, Site_A_1_2.xfg is tried next.
    for (int number = 2; isFile(place(ObjectT::Configuration, device, file)); ++number)
        file = begin + "_" + std::to_string(number) + ".xfg";
    return file;
}

/** Names of the sets in files. Each file is read again only when it has changed: a card may hold hundreds. */
class KnownSetsC {
public:
    StringC nameIn(const std::string& hostPath)
    {
        std::error_code error;
        const StampT stamp{std::filesystem::last_write_time(hostPath, error),
                           std::filesystem::file_size(hostPath, error)};
        // A new path gets an empty entry here. The name is kept even when it is empty, so a file
        // without a set is not read again until it changes.
        auto& [known, name] = m_aKnown[hostPath];
        // When the stamp cannot be had, the file is read again, whatever is remembered.
        if (error || known != stamp) {
            known = stamp;
            name = ConfigSetsC::nameOf(StoreC::readFile(hostPath).value_or(StoreC::ValuesT()));
        }
        return name;
    }

private:
    using StampT = std::pair<std::filesystem::file_time_type, std::uintmax_t>;

    std::map<std::string, std::pair<StampT, StringC>> m_aKnown;
};

/** The configuration sets on a device. Files that hold none are left out. */
std::vector<TransferFileElementC> setsOn(int device)
{
    if (device != MEM_SYSTEM) {
        std::vector<TransferFileElementC> files = filesOn(ObjectT::Configuration, device);
        const std::string folder = UTL::HostPath(place(ObjectT::Configuration, device, ""));
        auto& known = *SIM::InstrumentC::Instance().service<KnownSetsC>();
        // The name of the set comes from inside the file and may differ from the file name.
        for (TransferFileElementC& file : files)
            file.objectName = known.nameIn(folder + "/" + file.fileName);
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
        // Counts the set alone; the shared records that wholeSet() adds for a transfer are not
        // included.
        element.size = sizeOf(ConfigSetsC::take(info));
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
    // Just the common base part is filled; members that an element type adds keep their initial
    // values.
    for (TransferFileElementC& element : found)
        static_cast<TransferFileElementC&>(this->emplace_back()) = std::move(element);
    return this->empty() ? CPI::RCE::RC_NOTOK : RC_OK;
}

// The body above is visible in this file alone, so a new kind of list needs a line here to link.
// Antennas have their own version below.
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
    // Antennas are listed one by one though they share a file; transferAntennaElement() finds the
    // wanted one by its objectName.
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
    // Of the target the device alone counts: the copy keeps the file name of the source. The other
    // transfers of plain files work in the same way.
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
    // Moves the whole table, whatever the elements name, as stations are listed as one object.
    // Hosts go the same way.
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
    StoreC::ValuesT values =
        source.device == MEM_SYSTEM
            ? wholeSet(source.objectName)
            : readFile(place(ObjectT::Configuration, source.device, fileOf(ObjectT::Configuration, source)));
    // No name means that no set was found, be it an unknown set or a file that could not be read.
    const StringC name = ConfigSetsC::nameOf(values);
    if (name.IsEmpty())
        return CPI::RCE::RC_CONFIG_REFUSED;

    const std::vector<TransferFileElementC> sets = setsOn(device);
    const auto same = std::ranges::find(sets, name, &TransferFileElementC::objectName);
    if (same != sets.end() && !overwrite)
        return CPI::RCE::RC_TRANSFER_EXISTS;
    if (device == MEM_SYSTEM) {
        // Has to come before put(): it also changes the names inside `values` where a shared
        // record got another one here.
        const StoreC::ChangesT shared = takeShared(values);
        return ConfigSetsC::put(values, shared);
    }
    // A set to overwrite stays in the file where it was found, whose name need not follow from
    // that of the set. A new file would leave two sets of the same name on the device.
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

    // The whole table of the target is read, since replaceOn() removes what it is not given.
    StoreC::ValuesT to = valuesOn(device, ANTENNAS);
    const auto same = std::ranges::find_if(to, hasName);
    if (same != to.end() && !overwrite)
        return CPI::RCE::RC_TRANSFER_EXISTS;
    // An antenna of the same name is replaced under its own number; a new one goes behind the
    // last, so after number 4 comes 5. An empty target begins with 1.
    if (same != to.end())
        same->second = antenna->second;
    else
        to[{TableT::Antennas, to.empty() ? 1 : std::prev(to.end())->first.number + 1, ""}] = antenna->second;
    return replaceOn(device, ANTENNAS, to);
}

long TransferC::transferSystemRamElement(const TransferSystemRamElementC& source, int device, bool overwrite)
{
    const StoreC::ValuesT values = valuesOn(source.device, SYSTEM_RAM);
    // Checked before the store is touched, because a restore removes what the instrument has in
    // these tables.
    if (!ConfigSetsC::haveActive(values))
        return CPI::RCE::RC_NOTOK;
    if (device != MEM_SYSTEM)
        return transferAll(SYSTEM_RAM, source.device, device, overwrite);
    // `overwrite` does not count: the instrument always has settings, and the user wants to replace them.
    const long result = replaceOn(MEM_SYSTEM, SYSTEM_RAM, values);
    // The announcement waits for a successful write; after a failure the old settings still hold.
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

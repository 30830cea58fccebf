/*
 * Keeps antennas, stations, hosts and devices as JSON texts in the store and hands them out as
 * record objects. A record is made from its text, edited by the caller and given back to insert(),
 * change() or remove(). Items and devices mention stations, hosts and devices by name, so a change
 * there has to reach them as well; addConsequences() gathers what follows, and one write then
 * holds everything together. FollowHost() and FollowStation() do this work for callers outside the
 * collections, too.
 */
#include "CCF_Antennas.h"
#include "CCF_Devices.h"
#include "CCF_Items.h"
#include "CCF_Phones.h"
#include "CCF_Stations.h"
#include "CPI_Results.h"
#include "Store/ConfigSets.h"

#include <nlohmann/json.hpp>

namespace CCF {

using SIM::Store;
using SIM::TableT;

namespace {

// The general value is the antennas table, so AntennaProxyC needs no specialisation. A new record
// type without one would read and write antennas.
template <class Record>
constexpr TableT TABLE = TableT::Antennas;
template <>
constexpr TableT TABLE<ITF::StationProxyC> = TableT::Stations;
template <>
constexpr TableT TABLE<ITF::HostProxyC> = TableT::Hosts;
template <>
constexpr TableT TABLE<ITF::DeviceProxyC> = TableT::Devices;

template <class Record>
SIM::KeyT place(std::int64_t id)
{
    return {TABLE<Record>, id, ""};
}

/** A record with the values of this text. It is no part of the collection. */
template <class Record>
BSS::UTI::SmartPtrC<Record> made(const std::string& text)
{
    BSS::UTI::SmartPtrC<Record> record = new Record;
    FieldsC::read(text, *record);
    return record;
}

/** Each type of device has a class of its own. */
template <>
ITF::DeviceProxyPtrT made(const std::string& text)
{
    // The type code is needed before the right class can be made, so the text is read twice: first
    // into a plain device, then into the object from NewDevice().
    ITF::DeviceProxyC base;
    FieldsC::read(text, base);
    ITF::DeviceProxyPtrT device = ITF::NewDevice(base.getTypeCode());
    FieldsC::read(text, *device);
    return device;
}

/** Adds what else has to change in the settings when a record changes. */
template <class Record>
void addConsequences(const std::string&, const Record&, SIM::StoreC::ChangesT&)
{
}

/** Configuration sets know their devices by name, so a new name has to get into all of them. */
template <>
void addConsequences(const std::string& before, const ITF::DeviceProxyC& device,
                     SIM::StoreC::ChangesT& changes)
{
    ITF::DeviceProxyC old;
    FieldsC::read(before, old);
    if (old.getName() == device.getName())
        return;
    for (const std::int64_t set : SIM::ConfigSetsC::all()) {
        const SIM::KeyT place{TableT::Items, set, PortDeviceConfigC::NAME};
        const std::string* stored = Store().find(place);
        const std::string text = stored ? *stored : "";
        PortDeviceConfigC item;
        FieldsC::read(text, item);
        if (item.getPortToDevice(old.getName()) != ITF::NO_PORT) {
            item.renameDevice(old.getName(), device.getName());
            changes[place] = FieldsC::write(text, item);
        }
    }
}

template <>
void addConsequences(const std::string& before, const ITF::StationProxyC& station,
                     SIM::StoreC::ChangesT& changes)
{
    ITF::StationProxyC old;
    FieldsC::read(before, old);
    SIM::FollowStation(old.recordName(), station.recordName(), changes);
}

template <>
void addConsequences(const std::string& before, const ITF::HostProxyC& host, SIM::StoreC::ChangesT& changes)
{
    ITF::HostProxyC old;
    FieldsC::read(before, old);
    SIM::FollowHost(old.recordName(), FieldsC::write(before, host), changes);
}

/** The stored text with those fields of `after` that differ from `before`. */
std::string withChanges(const std::string& stored, const std::string& before, const std::string& after)
{
    using nlohmann::json;
    const auto parsed = [](const std::string& text) {
        json fields = json::parse(text, nullptr, false);
        return fields.is_object() ? fields : json::object();
    };
    json fields = parsed(stored);
    const json old = parsed(before);
    const json changed = parsed(after);
    // Only what the caller changed goes over the stored fields. With stored {a:1, b:2}, before
    // {a:1, b:1} and after {a:5, b:1} the result is {a:5, b:2}: b was changed elsewhere and stays.
    // A field missing from `after` is not removed.
    for (const auto& [name, value] : changed.items())
        if (!old.contains(name) || old[name] != value)
            fields[name] = value;
    // With this handler dump() replaces invalid UTF-8; by default it would throw.
    return fields.dump(-1, ' ', false, json::error_handler_t::replace);
}

}  // namespace

template <class Record>
auto RecordCollectionC<Record>::after(std::int64_t id) const -> PtrT
{
    // Numbers have gaps after removals, so this takes the first key from id + 1 upwards: with
    // records 1 and 4, after(1) gives 4.
    const auto rest = Store().selectFrom(TABLE<Record>, id + 1);
    if (rest.empty())
        return {};
    const auto& [key, text] = rest.front();
    const PtrT record = made<Record>(text);
    record->m_lId = key.number;
    record->take(text);
    return record;
}

template <class Record>
auto RecordCollectionC<Record>::findByName(const StringC& name) const -> PtrT
{
    PtrT record = after(0);
    while (record && record->recordName() != name)
        record = after(record);
    return record;
}

template <class Record>
auto RecordCollectionC<Record>::copy(const PtrT& record) const -> PtrT
{
    return made<Record>(record ? FieldsC::write("", *record) : "");
}

template <class Record>
long RecordCollectionC<Record>::insert(const PtrT& record)
{
    if (!record || record->recordName().IsEmpty())
        return RC_IVPARAM;
    // A number other than 0 marks a record that already has its place in the store; change() is
    // the way for it.
    if (record->m_lId != 0 || findByName(record->recordName()))
        return CPI::RCE::RC_NOTOK;
    const std::int64_t id = Store().freeNumber(TABLE<Record>);
    const std::string text = FieldsC::write("", *record);
    if (!Store().write(place<Record>(id), text))
        return CPI::RCE::RC_FAILED;
    record->m_lId = id;
    record->take(text);
    return RC_OK;
}

template <class Record>
long RecordCollectionC<Record>::change(const PtrT& record)
{
    const std::string* stored = record ? Store().find(place<Record>(record->m_lId)) : nullptr;
    if (!stored)
        return CPI::RC_NA;
    // Copied, because the write below may end the life of the text that `stored` points to.
    const std::string before = *stored;
    // m_sText is the base from which the caller's edits are measured, so changes that reached the
    // store in the meantime survive.
    const std::string text = withChanges(before, record->m_sText, FieldsC::write(record->m_sText, *record));
    // The record takes in the merged text first, so that the name check and the consequences see
    // the values that are to be stored.
    FieldsC::read(text, *record);
    const PtrT sameName = findByName(record->recordName());
    const bool taken = sameName && sameName->m_lId != record->m_lId;
    if (!taken) {
        SIM::StoreC::ChangesT changes{{place<Record>(record->m_lId), text}};
        addConsequences(before, *record, changes);
        if (Store().write(changes)) {
            record->take(text);
            return RC_OK;
        }
    }
    record->take(before);
    return taken ? CPI::RCE::RC_NOTOK : CPI::RCE::RC_FAILED;
}

template <class Record>
long RecordCollectionC<Record>::remove(const PtrT& record)
{
    if (!record || !Store().find(place<Record>(record->m_lId)))
        return CPI::RC_NA;
    SIM::StoreC::ChangesT changes{{place<Record>(record->m_lId), std::nullopt}};
    // Phones that name the station get an empty name in the same write as the removal.
    if constexpr (std::is_same_v<Record, ITF::StationProxyC>)
        SIM::FollowStation(record->recordName(), {}, changes);
    if (!Store().write(changes))
        return CPI::RCE::RC_FAILED;
    // Back at 0, the record counts as new for insert().
    record->m_lId = 0;
    return RC_OK;
}

// The bodies above are visible in this file alone, so another record type needs a line here to
// link.
template class RecordCollectionC<ANT::AntennaProxyC>;
template class RecordCollectionC<ITF::StationProxyC>;
template class RecordCollectionC<ITF::HostProxyC>;
template class RecordCollectionC<ITF::DeviceProxyC>;

}  // namespace CCF

void SIM::FollowHost(const StringC& before, const std::string& host, StoreC::ChangesT& changes)
{
    const KeyT place{TableT::Items, 0, CCF::NetConfigC::NAME};
    const auto changed = changes.find(place);
    // A pending change wins over the store, so that several calls on the same `changes` add up:
    // the second host starts from the network item that the first one has changed. A pending
    // removal gives null, and nothing is left to follow.
    const std::string* const stored = changed == changes.end() ? Store().find(place)
                                      : changed->second        ? &*changed->second
                                                               : nullptr;
    if (!stored)
        return;
    CCF::NetConfigC network;
    CCF::ITF::HostProxyC now;
    CCF::FieldsC::read(*stored, network);
    CCF::FieldsC::read(host, now);
    // An empty `host` text stands for a host that is gone; its ports then get the information of a
    // record read from that text.
    for (CCF::NetPortConfigT& port : network.ports)
        if (port.hostName == before)
            port.setHost(now.getHostInformation());
    changes[place] = CCF::FieldsC::write(*stored, network);
}

void SIM::FollowStation(const StringC& before, const StringC& now, StoreC::ChangesT& changes)
{
    if (before == now)
        return;
    for (const auto& [place, text] : Store().select(TableT::Devices)) {
        const CCF::ITF::DeviceProxyPtrT device = CCF::made<CCF::ITF::DeviceProxyC>(text);
        auto* const phone = dynamic_cast<CCF::ITF::PhoneProxyC*>(device.ptr());
        if (phone && phone->getStationName() == before) {
            phone->setStationName(now);
            changes[place] = CCF::FieldsC::write(text, *phone);
        }
    }
}

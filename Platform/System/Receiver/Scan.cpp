/*
 * Lists the reference stations that can be heard on a port, and reads the source tables of NTRIP
 * casters. After start(), a posted call rebuilds the list, notifies the observers and posts itself
 * again until stop() cancels it; clients then fetch the list by getRtmeInScanInfoList(). The
 * configurator's functions at the end reach the controller as a service of the instrument and turn
 * the text of a caster's table into records.
 */
#include "CDV_Scan.h"

#include "CCF_Configurator.h"
#include "CCF_Items.h"
#include "CPI_Results.h"
#include "SIM_Devices.h"
#include "SIM_Instrument.h"
#include "SIM_Receiver.h"
#include "UTL_Clock.h"
#include "UTL_Files.h"

#include <algorithm>
#include <sstream>

namespace CDV::REL {

namespace {

constexpr int PERIOD = 1000;
constexpr std::uint32_t LATENCY = 250;

template <std::size_t SIZE>
void assign(char (&field)[SIZE], const std::string& text)
{
    UTL::UnicodeToAscii(text, field);
}

// An empty text leaves the character at its former value.
void assign(char& field, const std::string& text)
{
    if (!text.empty())
        field = text[0];
}

/** Takes the fields of a source table's line one after the other. */
void readFields(const std::string& line, auto&... fields)
{
    // The fields are filled in the order of the arguments. The text is cleared each time because
    // getline() leaves it unchanged once the line is used up; a short line would otherwise repeat
    // its last field.
    std::istringstream texts(line);
    std::string text;
    ((text.clear(), std::getline(texts, text, ';'), assign(fields, text)), ...);
}

}  // namespace

void ScanControllerC::start(std::uint8_t port)
{
    // Cancels a call that is still pending. Without it a second start() would leave two chains
    // running, and stop() would know only the later one.
    stop();
    m_ucPort = port;
    m_aHeard.clear();
    listen();
}

void ScanControllerC::stop() { UTL::CallQueueC::Cancel(m_ulNext); }

void ScanControllerC::listen()
{
    // The call holds a pointer to this controller, so stop() must come before the controller goes
    // away.
    m_ulNext = UTL::CallQueueC::PostAt(UTL::ClockC::Ticks() + PERIOD, [this] {
        SIM::ReceiverC& receiver = SIM::InstrumentC::Instance().receiver();
        m_aHeard.clear();
        for (const SIM::ReferenceStationT& station : receiver.corrections().stations) {
            // The limit also protects getRtmeInScanInfoList(), which copies the list into an array
            // of STATIONS_MAX without checking.
            if (!receiver.corrections().link || m_aHeard.size() == STATIONS_MAX)
                break;
            if (SIM::InstrumentC::Instance().devices().carries(m_ucPort, station))
                m_aHeard.push_back(
                    {station.id, station.format, LATENCY, 0, BSS::TIM::GpsC(receiver.lastTime())});
        }
        // Observers are told only when the list is complete, once for each place. An empty list
        // notifies nobody.
        for (std::size_t place = 0; place < m_aHeard.size(); ++place)
            m_oScanInfo.notify(place);
        listen();
    });
}

long ScanControllerC::getRtmeInScanInfoList(RtmeInScanInfoT (&list)[STATIONS_MAX], std::uint8_t& count) const
{
    // Entries of the caller's array from count onwards keep their old content.
    std::ranges::copy(m_aHeard, list);
    count = m_aHeard.size();
    return RC_OK;
}

std::vector<NtripSourceT> ReadSourceTable(const std::string& text)
{
    std::vector<NtripSourceT> sources;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        // Only lines of type STR describe a stream; casters, networks and the end mark are passed
        // over.
        if (!line.starts_with("STR;"))
            continue;
        NtripSourceT& source = sources.emplace_back();
        // Dropping four characters removes the type and its semicolon. The order of the arguments
        // must follow the order of the fields in the table.
        readFields(line.substr(4), source.mountpoint, source.identifier, source.format, source.formatDetails,
                   source.carrier, source.system, source.network, source.country, source.latitude,
                   source.longitude, source.nmea, source.solution, source.generator, source.compression,
                   source.authentication, source.fee, source.bitrate, source.misc);
    }
    return sources;
}

}  // namespace CDV::REL

namespace CCF {

CDV::REL::ScanControllerC* CommonConfiguratorC::getRtmeScanController()
{
    return SIM::InstrumentC::Instance().service<CDV::REL::ScanControllerC>();
}

long CommonConfiguratorC::startRealtimeScanController(std::uint8_t port)
{
    getRtmeScanController()->start(port);
    return RC_OK;
}

long CommonConfiguratorC::stopRealtimeScanController()
{
    getRtmeScanController()->stop();
    return RC_OK;
}

long CommonConfiguratorC::requestNtripSourceTable(std::vector<CDV::REL::NtripSourceT>& sources,
                                                  const ConfigSetProxyPtrT& proxy)
{
    RtmeInConfigC input;
    input.get(proxy);
    NtripConfigC casters;
    casters.get(proxy);
    // The first input item chooses the port whose caster is asked; without any item it is port 0.
    const std::uint8_t port = input.items.empty() ? 0 : input.items[0].port;
    const auto table = SIM::InstrumentC::Instance().receiver().corrections().sourceTable(casters[port]);
    // On failure the caller's sources stay as they were.
    if (!table)
        return CPI::RCE::RC_FAILED;
    sources = CDV::REL::ReadSourceTable(*table);
    return RC_OK;
}

}  // namespace CCF

/*
 * Creates, replaces and destroys the one instrument of the process. Instance() builds it on first
 * use from environment variables, while start() puts a new one with a given edition and folder in
 * its place. Parts are built in a fixed order, memory and power first, and are taken down in
 * reverse after the services that may use them.
 */
#include "SIM_Instrument.h"

#include "CPI_Properties.h"
#include "Instrument/Editions.h"
#include "SIM_Devices.h"
#include "SIM_Memory.h"
#include "SIM_Network.h"
#include "SIM_Power.h"
#include "SIM_Receiver.h"
#include "SIM_TotalStation.h"
#include "UTL_Text.h"

#include <unistd.h>

#include <cstdlib>
#include <filesystem>

namespace SIM {

namespace {

EditionT editionFromEnvironment()
{
    const char* name = std::getenv("INSTRUMENT_EDITION");
    // Only the first letter counts, and it must be a capital: "Small" selects the small GNSS
    // edition, but "small" falls through to the default, as does an empty value.
    switch (name ? *name : 'G') {
    case 'T':
        return EDITION_TOTAL_STATION;
    case 'S':
        return EDITION_SMALL_GNSS;
    case 'B':
        return EDITION_SECOND_BRAND;
    case 'R':
        return EDITION_REDUCED_TOTAL_STATION;
    default:
        return EDITION_GNSS;
    }
}

bool isTotalStation(EditionT edition)
{
    return edition == EDITION_TOTAL_STATION || edition == EDITION_REDUCED_TOTAL_STATION;
}

/** Positions of the batteries. */
constexpr int EXTERNAL = 1;
constexpr int INTERNAL = 3;

/** Folder of an instrument that was not told where to keep its data. It is removed at the end of the
 * process. */
const std::string& forgetfulDirectory()
{
    struct FolderT {
        FolderT()
        {
            path = (std::filesystem::temp_directory_path() / "instrument-XXXXXX").string();
            // mkdtemp writes the final name over the six X, so it needs the string's own writable
            // buffer.
            path = mkdtemp(path.data());
        }
        ~FolderT()
        {
            // With an error code remove_all reports trouble without throwing a filesystem error,
            // which would end the process if it left a destructor.
            std::error_code ignored;
            std::filesystem::remove_all(path, ignored);
        }
        std::string path;
    };
    static const FolderT folder;
    return folder.path;
}

/** Stays set until the last part of the instrument is destroyed: parts still ask for the instrument
 * meanwhile. */
InstrumentC* s_poInstrument = nullptr;

struct EndOfProcessT {
    ~EndOfProcessT() { delete s_poInstrument; }
} s_endOfProcess;

}  // namespace

InstrumentC& InstrumentC::Instance()
{
    if (!s_poInstrument) {
        const char* directory = std::getenv("INSTRUMENT_DATA");
        s_poInstrument =
            new InstrumentC(editionFromEnvironment(), directory ? directory : forgetfulDirectory());
    }
    return *s_poInstrument;
}

InstrumentC& InstrumentC::start(EditionT edition, const std::string& dataDirectory)
{
    // The old instrument must be gone before the new one is built: its destructor clears
    // s_poInstrument and takes back the file hooks, which would undo what the new one had just
    // set. The directory must therefore not refer to a string inside the old instrument.
    delete s_poInstrument;
    s_poInstrument = new InstrumentC(edition, dataDirectory);
    return *s_poInstrument;
}

// s_poInstrument is still null while this runs, so a part must not call Instance() from its
// constructor: that would begin another instrument.
InstrumentC::InstrumentC(EditionT edition, const std::string& dataDirectory)
    : m_eEdition(edition), m_ePlatform(isTotalStation(edition) ? PLATFORM_TOTAL_STATION : PLATFORM_GNSS),
      m_sDataDirectory(dataDirectory), m_aProperties(propertiesOf(edition))
{
    UTL::TextsC::SetSmallInstrument(hasProperty(CPI::PROP_REDUCED_GNSS));
    std::filesystem::create_directories(dataDirectory);
    m_poMemory =
        std::make_unique<MemoryC>(dataDirectory, m_aProperties.contains(CPI::PROP_CARD_IS_INTERNAL_MEMORY));
    m_poPower = std::make_unique<PowerC>(
        dataDirectory, std::vector<PowerC::BatteryT>{{.position = EXTERNAL}, {.position = INTERNAL}});
    // Done before the remaining parts are built, so that they do not start with half-written
    // files.
    if (m_poPower->isIrregularShutdown())
        m_poMemory->removeUnfinished();
    m_poNetwork = std::make_unique<NetworkC>();
    m_poDevices = std::make_unique<DevicesC>();
    m_poReceiver = std::make_unique<ReceiverC>();
    m_poTotalStation = std::make_unique<TotalStationC>();
}

InstrumentC::~InstrumentC()
{
    // The service at the end of the list goes first, while the parts below still exist.
    while (!m_aServices.empty()) {
        // The service leaves the list before it is destroyed: what it calls meanwhile must not find it any
        // more.
        const std::shared_ptr<void> last = std::move(m_aServices.back().second);
        m_aServices.pop_back();
    }
    // Reset by hand and not left to the members' own destruction, which would come after the
    // pointer is cleared.
    m_poTotalStation.reset();
    m_poReceiver.reset();
    m_poDevices.reset();
    m_poNetwork.reset();
    m_poPower.reset();
    m_poMemory.reset();
    s_poInstrument = nullptr;
}

void InstrumentC::setProperty(int number, bool has)
{
    if (has)
        m_aProperties.insert(number);
    else
        m_aProperties.erase(number);
    // The texts hold this setting outside the instrument and must be told again. The memory got
    // its card property when it was built and does not follow a change here.
    UTL::TextsC::SetSmallInstrument(hasProperty(CPI::PROP_REDUCED_GNSS));
}

}  // namespace SIM

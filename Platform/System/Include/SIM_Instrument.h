#pragma once

#include "BSS_Task.h"

#include <memory>
#include <set>
#include <string>
#include <typeindex>
#include <utility>
#include <vector>

/** The instrument itself: its state and its surroundings, all simulated. The simulator and the tests change
 * them here, in the headers SIM_. Applications use the other headers, whose classes read and command the
 * instrument; CMN::CommonSystemAccessorC is the way to most of them:
 *
 * BSS_  memory devices, files, network, time, events
 * CCF_  settings, ports and the devices on them
 * CSC_  status of the receiver, survey, requests of the firmware
 * CDV_  what comes from the receiver and the reference station
 * CDT_  copying between memory devices
 * LOD_  add-on applications and firmware files
 * CPI_  records, id templates, what this model has, the total-station sensor
 */
namespace SIM {

class DevicesC;
class MemoryC;
class NetworkC;
class PowerC;
class ReceiverC;
class TotalStationC;

enum EditionT {
    EDITION_GNSS,
    EDITION_TOTAL_STATION,
    EDITION_SMALL_GNSS,
    EDITION_SECOND_BRAND,
    EDITION_REDUCED_TOTAL_STATION
};

/** Which sensor the user interface serves. */
enum PlatformT { PLATFORM_TOTAL_STATION = 0, PLATFORM_GNSS = 1 };

/** What ends the user-interface loop of the host. */
enum EndT { END_STOP = 0, END_POWER_OFF = 1, END_REBOOT = 2, END_SWITCH_PLATFORM = 3 };

class InstrumentC {
public:
    /** The instrument of this process, made on first use from the variables INSTRUMENT_EDITION (G, T, S, B or
       R) and INSTRUMENT_DATA of the environment. */
    static InstrumentC& Instance();

    /** Puts a new instrument in place of the one there was. Nothing that belonged to the old one may be used
     * after. */
    static InstrumentC& start(EditionT edition, const std::string& dataDirectory);

    ~InstrumentC();

    EditionT edition() const { return m_eEdition; }
    PlatformT platform() const { return m_ePlatform; }

    /** Host path of the folder that holds all that outlasts the power-off. */
    const std::string& dataDirectory() const { return m_sDataDirectory; }

    bool hasProperty(int number) const { return m_aProperties.contains(number); }

    /** For tests, before the user interface starts. */
    void setProperty(int number, bool has);

    MemoryC& memory() { return *m_poMemory; }
    PowerC& power() { return *m_poPower; }
    NetworkC& network() { return *m_poNetwork; }
    DevicesC& devices() { return *m_poDevices; }
    ReceiverC& receiver() { return *m_poReceiver; }
    TotalStationC& totalStation() { return *m_poTotalStation; }

    /** Asks the host to end the user interface. The platform counts for END_SWITCH_PLATFORM only: the host
       then starts the user interface again for it. */
    void requestEnd(EndT reason, PlatformT platform = PLATFORM_TOTAL_STATION)
    {
        m_oEnd.notify(reason, platform);
    }

    /** Event: EndT, data: PlatformT. */
    BSS::TSK::SubjectC* getEndSubject() { return &m_oEnd; }

    /** The host calls it between stopping and starting the user interface. */
    void switchPlatform(PlatformT platform) { m_ePlatform = platform; }

    /** The one object of this class that goes with the instrument, made on first use; null when it is
     * withheld. */
    template <class T>
    T* service()
    {
        if (m_aWithheld.contains(typeid(T)))
            return nullptr;
        for (const auto& [type, service] : m_aServices)
            if (type == typeid(T))
                return static_cast<T*>(service.get());
        auto service = std::make_shared<T>();
        m_aServices.emplace_back(typeid(T), service);
        return service.get();
    }

    /** Takes a service away, for tests. An item of the configuration can then neither be read nor activated.
     */
    template <class T>
    void withhold()
    {
        m_aWithheld.insert(typeid(T));
    }
    bool isWithheld(std::type_index type) const { return m_aWithheld.contains(type); }

private:
    InstrumentC(EditionT edition, const std::string& dataDirectory);

    EditionT m_eEdition;
    PlatformT m_ePlatform;
    std::string m_sDataDirectory;
    std::set<int> m_aProperties;
    BSS::TSK::SubjectC m_oEnd;

    std::unique_ptr<MemoryC> m_poMemory;
    std::unique_ptr<PowerC> m_poPower;
    std::unique_ptr<NetworkC> m_poNetwork;
    std::unique_ptr<DevicesC> m_poDevices;
    std::unique_ptr<ReceiverC> m_poReceiver;
    std::unique_ptr<TotalStationC> m_poTotalStation;

    /** In the order in which they were made: each may use the earlier ones to its end. */
    std::vector<std::pair<std::type_index, std::shared_ptr<void>>> m_aServices;
    std::set<std::type_index> m_aWithheld;
};

}  // namespace SIM

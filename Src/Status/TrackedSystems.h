#pragma once

#include "CCF_Items.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "UTL_Log.h"

namespace FWK {

/** Satellite systems as the receiver numbers them. */
enum SatelliteSystemT : std::uint8_t { SAT_GPS = 0, SAT_GLONASS = 1, SAT_GALILEO = 2, SAT_COMPASS = 4 };

/** What the receiver tracks beside GPS on its first two signals. */
struct TrackedSystemsT {
    bool glonass;
    bool galileo;
    bool l5;

    explicit TrackedSystemsT(const CCF::SatSettingsConfigC& settings)
        : glonass(CPI::HasProperty(CPI::PROP_GLONASS) &&
                  settings.trackedSystems & CCF::SatSettingsConfigC::GLONASS),
          galileo(CPI::HasProperty(CPI::PROP_GALILEO) &&
                  settings.trackedSystems & CCF::SatSettingsConfigC::GALILEO),
          l5(CPI::HasProperty(CPI::PROP_L5) && settings.l5Tracking)
    {
    }

    int count() const { return 1 + glonass + galileo; }
    bool has(std::uint8_t system) const
    {
        return system == SAT_GPS || (system == SAT_GLONASS && glonass) || (system == SAT_GALILEO && galileo);
    }
};

/** Reads the tracked systems from a configuration set; without a proxy from the active one. */
inline TrackedSystemsT ReadTrackedSystems(const CCF::ConfigSetProxyPtrT& set = {})
{
    CCF::SatSettingsConfigC settings;
    UTL_CHECK(settings.get(set) == CPI::RC_OK);
    return TrackedSystemsT(settings);
}

/** "G05"; U stands before the satellites of unknown systems. */
inline StringC SatelliteName(std::uint8_t system, int number)
{
    const char letter = system == SAT_GPS       ? 'G'
                        : system == SAT_GLONASS ? 'R'
                        : system == SAT_GALILEO ? 'E'
                        : system == SAT_COMPASS ? 'C'
                                                : 'U';
    return StringC().Format("%c%02d", letter, number);
}

}  // namespace FWK

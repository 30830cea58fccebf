/*
 * Decides what each edition of the instrument can do. Three base sets of property numbers are
 * combined with a few extras per edition, and the instrument takes a copy of the result when it is
 * built. Later questions go to that copy, so they see changes made by setProperty. The two
 * keyboard questions at the end depend on the edition instead and are not affected by such
 * changes.
 */
#include "Instrument/Editions.h"

namespace SIM {

namespace {

using namespace CPI;

// Base of the larger GNSS edition and the full total station. What only one of them has, such as
// PROP_COLOUR_SCREEN, must stay out of here and be added in propertiesOf.
const PropertiesT FULL = {PROP_VIEWER_ON_CARD,
                          PROP_TRANSFER_ANY_FILE,
                          PROP_CONFIG_SETS,
                          PROP_LINES_PAGE,
                          PROP_AREAS_PAGE,
                          PROP_POINT_AVERAGING,
                          PROP_ID_TEMPLATES,
                          PROP_SCAN_ALL_FORMATS,
                          PROP_COORDINATE_SYSTEM_LINE,
                          PROP_IP_PARAMETERS,
                          PROP_RAW_DATA_MENU,
                          PROP_GLONASS,
                          PROP_GALILEO,
                          PROP_L5,
                          PROP_SLOPE_DISTANCES,
                          PROP_L2C_LINE,
                          PROP_NTRIP,
                          PROP_AUTO_COORDINATE_SYSTEMS,
                          PROP_CODING_MENU,
                          PROP_INSTRUMENT_ID,
                          PROP_CONFIG_WIZARD,
                          PROP_OFFICE_TRANSFER,
                          PROP_SBAS_KEY,
                          PROP_FULL_OCCUPATION_PAGE,
                          PROP_CODELISTS,
                          PROP_CHANGE_HOTKEYS,
                          PROP_CONFIG_SETS_MENU,
                          PROP_MAP_PAGES,
                          PROP_ANTENNAS_2046,
                          PROP_ANTENNAS_2048,
                          PROP_SURVEY,
                          PROP_FORMAT_OWN,
                          PROP_FORMAT_OWN_4G,
                          PROP_FORMAT_CMR,
                          PROP_FORMAT_RTCM3,
                          PROP_FORMAT_RTCM_1_2,
                          PROP_FORMAT_RTCM_9_2,
                          PROP_FORMAT_RTCM_18_19,
                          PROP_FORMAT_RTCM_20_21};

// Base of the small GNSS edition and the second brand. PROP_CARD_IS_INTERNAL_MEMORY makes MemoryC
// run without its internal device, and PROP_REDUCED_GNSS switches the texts to those of a small
// instrument.
const PropertiesT SMALL = {PROP_VIEWER_ON_CARD,  PROP_COLOUR_SCREEN,
                           PROP_GRAPHICAL_MENUS, PROP_CARD_IS_INTERNAL_MEMORY,
                           PROP_REDUCED_GNSS,    PROP_COORDINATE_SYSTEM_LINE,
                           PROP_GLONASS,         PROP_L2C_LINE,
                           PROP_NTRIP,           PROP_AUTO_COORDINATE_SYSTEMS,
                           PROP_CODING_MENU,     PROP_CONFIG_WIZARD,
                           PROP_OFFICE_TRANSFER, PROP_REDUCED_PORT_KEYS,
                           PROP_CODELISTS,       PROP_CHANGE_HOTKEYS,
                           PROP_MAP_PAGES,       PROP_SURVEY,
                           PROP_FORMAT_OWN,      PROP_FORMAT_OWN_4G,
                           PROP_FORMAT_CMR,      PROP_FORMAT_RTCM3,
                           PROP_SCAN_ALL_FORMATS};

// Stands alone and is not derived from FULL: a property added there does not reach this edition
// unless it is listed here as well.
const PropertiesT REDUCED = {
    PROP_VIEWER_ON_CARD,       PROP_TRANSFER_ANY_FILE, PROP_LINES_PAGE,           PROP_AREAS_PAGE,
    PROP_JOBS_AND_EXPORT_ONLY, PROP_SLOPE_DISTANCES,   PROP_CODING_MENU,          PROP_CODELISTS,
    PROP_REFLECTORS,           PROP_MAP_PAGES,         PROP_NO_COORDINATE_SYSTEMS};

// The set is taken by value, so the shared base stays unchanged. A number that is already in it is
// simply kept once.
PropertiesT with(PropertiesT properties, std::initializer_list<int> more)
{
    properties.insert(more);
    return properties;
}

}  // namespace

PropertiesT propertiesOf(EditionT edition)
{
    switch (edition) {
    case EDITION_GNSS:
        return with(FULL, {PROP_COLOUR_SCREEN, PROP_HOST_NAMES});
    case EDITION_TOTAL_STATION:
        return with(FULL, {PROP_TWO_SENSOR_MODES, PROP_REFLECTORS});
    case EDITION_SMALL_GNSS:
        return with(SMALL, {PROP_L2C_LINE_REDUCED});
    case EDITION_SECOND_BRAND:
        return with(SMALL, {PROP_SECOND_BRAND});
    case EDITION_REDUCED_TOTAL_STATION:
        return REDUCED;
    }
    // Reached only for a value that is none of the editions above; such an instrument has no
    // properties.
    return {};
}

}  // namespace SIM

bool CPI::HasProperty(int number) { return SIM::InstrumentC::Instance().hasProperty(number); }

bool CCF::SensorTypePropertiesC::hasAdditionalHotkey() const
{
    // The reduced total station answers false here, although it runs on the same platform.
    return SIM::InstrumentC::Instance().edition() == SIM::EDITION_TOTAL_STATION;
}

bool CCF::SensorTypePropertiesC::hasRemoteKeyboard() const
{
    const SIM::EditionT edition = SIM::InstrumentC::Instance().edition();
    return edition == SIM::EDITION_SMALL_GNSS || edition == SIM::EDITION_SECOND_BRAND;
}

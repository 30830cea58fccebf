/*
 * Provides three commands that flip a unit setting between two values, with menu texts to match.
 * The toggles go through changeUnits, which loads the settings, lets a small function alter them,
 * stores them and refreshes the dialog. The factories read the current setting separately to
 * choose the menu text, so their idea of the usual value has to agree with that of the toggles.
 */
#include "Config/FWK_ConfigUnitsFormats.h"

#include "RememberedDecimals.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"

#include "Tokens/Config.h"

namespace FWK {

using GUI::ConfigC;

namespace {

/** The text of the menu says what the command changes to. */
template <void (*toggle)(), unsigned long commandId, unsigned short listTok, unsigned short usualTok,
          unsigned short otherTok, auto Get>
class ToggleUnitFactoryC : public FunctionCommandFactoryC<toggle, commandId, listTok, usualTok> {
public:
    unsigned short GetMenuTok() const override
    {
        // Matches the toggles as long as metre and north azimuth have the value 0: then 0 offers
        // the other choice and any other value offers the usual one.
        return (ConfigC::Instance()->*Get)() == 0 ? otherTok : usualTok;
    }
};

const ToggleUnitFactoryC<ToggleMetreUsFt, CMD_TOGGLE_METRE_US_FOOT, METRE_US_FOOT_TOK, USE_METRE_TOK,
                         USE_US_FOOT_TOK, &ConfigC::GetUnitDistance>
    s_metreUsFoot;
const ToggleUnitFactoryC<ToggleMetreIntFt, CMD_TOGGLE_METRE_INT_FOOT, METRE_INT_FOOT_TOK, USE_METRE_TOK,
                         USE_INT_FOOT_TOK, &ConfigC::GetUnitDistance>
    s_metreIntFoot;
const ToggleUnitFactoryC<ToggleDirecRef, CMD_TOGGLE_DIRECTION_REFERENCE, AZIMUTH_BEARING_TOK, USE_AZIMUTH_TOK,
                         USE_BEARING_TOK, &ConfigC::GetFormatAngleHoriz>
    s_directionReference;

template <class Change>
void changeUnits(Change change)
{
    UnitsFormatsModelC units;
    // After a failed load nothing is stored, so settings that were not read cannot overwrite the
    // stored ones.
    if (!UTL_CHECK(units.LoadConfigData())) {
        return;
    }
    change(units);
    UTL_CHECK(units.StoreConfigData());
    GUI::RefreshActualDialog();
}

// Any unit but metre goes to metre, whichever foot is passed: from US foot, ToggleMetreIntFt gives
// metre, and a second call gives the international foot.
void toggleMetre(ConfigC::UnitDistanceT foot)
{
    changeUnits([foot](UnitsFormatsModelC& units) {
        // Looks at the old unit, so it has to run before SetUnitDistance.
        if (!HasDecimals(units.GetUnitDistance())) {
            DecimalsT decimals;
            decimals.Load();
            units.SetDecimalPlacesDistance(decimals.distance);
        }
        units.SetUnitDistance(units.GetUnitDistance() == ConfigC::UD_Metre ? foot : ConfigC::UD_Metre);
    });
}

}  // namespace

void ToggleMetreUsFt()
{
    toggleMetre(ConfigC::UD_USFoot);
}

void ToggleMetreIntFt()
{
    toggleMetre(ConfigC::UD_IntFoot);
}

void ToggleDirecRef()
{
    changeUnits([](UnitsFormatsModelC& units) {
        units.SetFormatAngleHoriz(units.GetFormatAngleHoriz() == ConfigC::FAH_NorthAzimuth
                                      ? ConfigC::FAH_Bearing
                                      : ConfigC::FAH_NorthAzimuth);
    });
}

}  // namespace FWK

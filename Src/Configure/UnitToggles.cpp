/*
 * Commands that switch the distance unit or the direction reference without opening a page. Each
 * toggle hands a small function to ChangeUnits, which loads the settings, lets it switch the
 * value, stores them, redraws the dialog and shows the text the function returned. The factories
 * at the top tie the toggles to their commands and choose the menu text from the unit in force.
 */
#include "Configure/FWK_ConfigUnitsFormats.h"

#include "RememberedDecimals.h"
#include "Settings/Toggled.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"

#include "Tokens/Configure.h"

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
        // Relies on the usual unit having the value 0. In metres, US feet are offered; in any
        // other unit, metres are.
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

/** `change` switches the unit and returns the text of the new one. */
template <class Change>
void ChangeUnits(Change change)
{
    UnitsFormatsModelC units;
    // When loading fails, nothing is changed, stored or shown.
    if (!UTL_CHECK(units.LoadConfigData()))
        return;
    const unsigned short text = change(units);
    const bool stored = UTL_CHECK(units.StoreConfigData());
    GUI::RefreshActualDialog();
    ShowToggled(stored, text);
}

void ToggleMetre(ConfigC::UnitDistanceT foot, unsigned short footTok)
{
    ChangeUnits([foot, footTok](UnitsFormatsModelC& units) {
        // Asked before the unit changes, because it is about the old one. Feet and inches have no
        // decimals to carry over, so the remembered ones are used.
        if (!HasDecimals(units.GetUnitDistance())) {
            DecimalsT decimals;
            decimals.Load();
            units.SetDecimalPlacesDistance(decimals.distance);
        }
        // Only metres lead to feet. Any other unit goes to metres first, so the command for
        // international feet turns US feet into metres.
        const bool toFoot = units.GetUnitDistance() == ConfigC::UD_Metre;
        units.SetUnitDistance(toFoot ? foot : ConfigC::UD_Metre);
        return toFoot ? footTok : USE_METRE_TOK;
    });
}

}  // namespace

void ToggleMetreUsFt() { ToggleMetre(ConfigC::UD_USFoot, USE_US_FOOT_TOK); }

void ToggleMetreIntFt() { ToggleMetre(ConfigC::UD_IntFoot, USE_INT_FOOT_TOK); }

void ToggleDirecRef()
{
    ChangeUnits([](UnitsFormatsModelC& units) {
        const bool toBearing = units.GetFormatAngleHoriz() == ConfigC::FAH_NorthAzimuth;
        units.SetFormatAngleHoriz(toBearing ? ConfigC::FAH_Bearing : ConfigC::FAH_NorthAzimuth);
        return toBearing ? USE_BEARING_TOK : USE_AZIMUTH_TOK;
    });
}

}  // namespace FWK

#pragma once

#include "Settings/FWK_ConfigController.h"

#include "GUI_Config.h"

namespace FWK {

/** Units and formats of one configuration set. */
class UnitsFormatsModelC : public ConfigModelC, public GUI::ConfigC {
public:
    /** False when the units cannot be read; they then stay as they were. */
    bool LoadConfigData() { return Load(GetConfigSetProxy()); }
    /** Units of the active set show on every page at once. */
    virtual bool StoreConfigData();
};

/** The page behind "Units and formats". */
class UnitsFormatsControllerC : public ConfigModelPageC<UnitsFormatsModelC> {
public:
    UnitsFormatsControllerC();
};

// Each changes the active set and what is on the screen.
void ToggleMetreUsFt();
void ToggleMetreIntFt();
/** Changes between azimuths from north and bearings. */
void ToggleDirecRef();

}  // namespace FWK

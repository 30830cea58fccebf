#pragma once

#include "Framework/FWK_CommandFactory.h"

#include "GUI_Dialog.h"

/** What the menus of this room share. */
namespace FWK {

/** The instrument's name above a menu: by the series of the total station, or of the GNSS instrument. */
unsigned short TpsCaptionTok();
unsigned short GnssCaptionTok();

/** The caption of most menus: by the sensor at work. */
void SetMenuCaption(GUI::DialogC& menu);

/** A title followed by the name of the active configuration set. */
void SetConfigSetTitle(GUI::DialogC& menu, unsigned short title);

}  // namespace FWK

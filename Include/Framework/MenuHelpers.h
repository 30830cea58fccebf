#pragma once

#include "Framework/FWK_CommandFactory.h"

#include "GUI_Dialog.h"

/** What the menus of several rooms share. */
namespace FWK {

/** The caption of most menus: the sensor at work. */
void SetMenuCaption(GUI::DialogC& menu);

/** A title followed by the name of the active configuration set. */
void SetConfigSetTitle(GUI::DialogC& menu, unsigned short title);

}  // namespace FWK

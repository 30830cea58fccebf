#pragma once

#include "GUI_Dialog.h"
#include "GUI_Model.h"

namespace GUI {

/** A page for the map of its model. */
class MapDialogC : public GeneralDialogC, public ModelHandlerC {};

class MapDialogBaseC : public MapDialogC {};

}  // namespace GUI

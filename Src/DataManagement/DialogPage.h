#pragma once

#include "GUI_Controller.h"

namespace FWK {

/** A dialog behind a tab. */
class DialogPageC : public GUI::ControllerC {
public:
    explicit DialogPageC(GUI::DialogC* dialog) { AddDialog(0, dialog, true); }
    bool CanRun(GUI::WhereToRunFlagT where) override { return where & GUI::RUN_IN_TABS; }
};

}  // namespace FWK

#pragma once

#include "Framework/FWK_MessageInfo.h"

#include "GUI_Desktop.h"
#include "ODM/Object.h"

namespace FWK {

/** ESC ends a long selection. */
class EscapeTesterC : public ODM::DbAbortTesterI {
public:
    bool TestForAbort() override { return SystemStateModifierC::TakePendingESC(); }
};

/** Also shows the hourglass while it lives. */
class BaseDbIteratorAbortTesterC : public EscapeTesterC {
    GUI::HourGlasC m_oHourglass;
};

}  // namespace FWK

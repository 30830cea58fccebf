#pragma once

#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_SystemState.h"

#include "GUI_Desktop.h"
#include "ODM/Object.h"

namespace FWK {

/** ESC ends a long selection. */
class EscapeTesterC : public ODM::DbAbortTesterI {
public:
    bool TestForAbort() override
    {
        const bool pending = SystemStateC::Instance()->IsESCPending();
        if (pending)
            SystemStateModifierC::RemoveAllPendingESC();
        return pending;
    }
};

/** Also shows the hourglass while it lives. */
class BaseDbIteratorAbortTesterC : public EscapeTesterC {
    GUI::HourGlasC m_oHourglass;
};

}  // namespace FWK

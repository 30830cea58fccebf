#pragma once

#include "OBS_Observer.h"
#include "ODM/Codes.h"

namespace FWK {

/** Knows the free code that was stored last in the measurement job, for the lines that show it. */
class FreeCodeCtrlHandlerC : public OBS::CommandC {
public:
    /** Notified to the lines: another free code is the last one now. */
    static constexpr unsigned short NC_SHOW_FREE_CODE = 100;
    /** On the subject of AppSystemInfoC: a free code has been stored. */
    static constexpr unsigned short NC_ON_FREE_CODE_STORED = 101;

    explicit FreeCodeCtrlHandlerC(OBS::SubjectC* lines);
    /** Null when the job has none. */
    const ODM::DbCodeInstanceRefC& GetLast() const { return m_oLast; }

private:
    void OnSystemEvent(unsigned short code, unsigned long data);

    OBS::SubjectC* m_poLines;
    ODM::DbCodeInstanceRefC m_oLast;
    OBS::ObserverC m_oObserver;
};

}  // namespace FWK

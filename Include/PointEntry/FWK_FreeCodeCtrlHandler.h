#pragma once

#include "OBS_Observer.h"

namespace FWK {

/**
 * Hands the free code that was stored last in the measurement job to the lines that show it: notification 100
 * with an ODM::DbCodeInstanceRefC*, null when there is none.
 */
class FreeCodeCtrlHandlerC : public OBS::CommandC {
public:
    static constexpr unsigned short NC_SHOW_FREE_CODE = 100;
    /** On the subject of AppSystemInfoC: a free code has been stored. */
    static constexpr unsigned short NC_ON_FREE_CODE_STORED = 101;

    explicit FreeCodeCtrlHandlerC(OBS::SubjectC* lines);
    /** Without a job nothing happens. */
    void ShowLast() const;

private:
    void OnSystemEvent(unsigned short code, unsigned long data);

    OBS::SubjectC* m_poLines;
    OBS::ObserverC m_oObserver;
};

}  // namespace FWK

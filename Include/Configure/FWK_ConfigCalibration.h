#pragma once

#include "GUI_Controller.h"
#include "UTL_RefCounter.h"

namespace FWK {

/** Calibrates the touch screen when the firmware asks for it: the user touches crosses, and the firmware is
 * told how that ended. */
class ConfDisplayCalibrationControllerC : public GUI::ControllerC {
public:
    enum CalibrationResultT { CR_Failed = 0, CR_Aborted = 1, CR_Done = 2 };

    ConfDisplayCalibrationControllerC();

    void OnControllerClosed(long code) override;
    /** Reports the result to the firmware (in Transfer/FWK_FirmwareExchangeManager.cpp). */
    void EndCalibration();

    UTL_FIELD(CalibrationResultT, CalibrationResult, CR_Failed)
};

}  // namespace FWK

#pragma once

#include "GUI_Controller.h"
#include "UTL_RefCounter.h"

namespace FWK {

/** Has the user touch the screen where it shows crosses, for the firmware, which hears how it ended. */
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

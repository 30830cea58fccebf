#pragma once

#include "GUI_Application.h"

/**
 * A worked example of applications, controllers, dialogs and models: points whose coordinates come from
 * invented measurements. Nothing is stored.
 */
class SampleApp1C : public GUI::ApplicationC {
public:
    SampleApp1C();

    /** F1 shows date and time, F2 coordinates. */
    void OnF1Pressed() override;
    void OnF2Pressed() override;
    void OnSHF6Pressed() override { Close(EC_KEY_QUIT); }
};

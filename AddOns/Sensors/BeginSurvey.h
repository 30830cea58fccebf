#pragma once

#include "Programs/FWK_BeginPanel.h"

/** The begin panel of a survey: job, codelist and configuration set. */
class BeginSurveyControllerC : public FWK::BeginPanelControllerC {
public:
    BeginSurveyControllerC() { AddDialog(0, new FWK::BeginPanelDialogBaseC(this), true); }

    void OnF1Pressed() override
    {
        BeginPanelControllerC::OnF1Pressed();
        if (Activate())
            Close(EC_KEY_CONT);
    }
};

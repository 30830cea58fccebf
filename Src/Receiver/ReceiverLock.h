#pragma once

#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_SensorManager.h"

#include "GUI_Application.h"
#include "GUI_BaseCtrl.h"

namespace FWK {

/** The receiver keeps its settings while a survey measures with it. */
inline bool IsReceiverInUse()
{
    constexpr long SURVEY_MEASURES = 2;
    const auto* const survey = GUI::AppMgntC::GetApplication(CMD_SURVEY);
    return (survey && survey->GetActiveControllerID() == SURVEY_MEASURES) ||
           SensorManagerC::IsActivated(GUI::SP_GPS);
}

}  // namespace FWK

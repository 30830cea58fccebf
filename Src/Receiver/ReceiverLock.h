#pragma once

#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_SensorManager.h"

#include "GUI_Application.h"
#include "GUI_BaseCtrl.h"

namespace FWK {

/** Whether the receiver has to keep its settings: while a survey measures with it, and on the page that an
 * add-on may put before the survey (CTL_BEFORE_SURVEY). Whether a survey is running at all, SystemStateC
 * tells. */
inline bool IsReceiverInUse()
{
    constexpr long SURVEY_MEASURES = 2;
    const auto* const survey = GUI::AppMgntC::GetApplication(CMD_SURVEY);
    return (survey && survey->GetActiveControllerID() == SURVEY_MEASURES) ||
           SensorManagerC::IsActivated(GUI::SP_GPS);
}

}  // namespace FWK

/*
 * Extends the survey model with the occupation settings of the configuration set. On construction
 * the settings are read, ModifierOf turns them into bits, and SetSurveyModifier of the base
 * filters and stores these.
 */
#include "PointEntry/GPM_SurveyModel.h"

#include "Settings/FWK_TandemItem.h"

#include "CCF_Items.h"
#include "CPI_Results.h"

namespace GPM {

namespace {

// Takes the settings by value, so the changes below stay local. An instantaneous occupation with
// autoStop and autoStore both 1 yields SM_Instantaneous and SM_AutoStore, without SM_AutoStop.
unsigned long ModifierOf(CCF::OccupationConfigC settings)
{
    using ConfigC = CCF::OccupationConfigC;
    // These settings mean nothing for an instantaneous occupation; the page of settings shows them grey.
    if (settings.pointOccupation == ConfigC::INSTANTANEOUS_OCCUPATION) {
        settings.endSurvey = ConfigC::MANUAL_SURVEY_END;
        settings.autoOccupy = ConfigC::NO_AUTO_OCCUPY;
        settings.autoStop = 0;
    }
    using ModelC = FWK::SurveyModelC;
    const struct {
        bool chosen;
        unsigned long bit;
    } choices[] = {
        {settings.endSurvey == ConfigC::AUTO_SURVEY_END, ModelC::SM_EndSurvey},
        {settings.endSurvey == ConfigC::AUTO_SURVEY_END_AND_OFF, ModelC::SM_EndSurveyAndOff},
        {settings.autoOccupy == ConfigC::AUTO_OCCUPY, ModelC::SM_AutoOccupy},
        {settings.autoOccupy == ConfigC::TIMED_AUTO_OCCUPY, ModelC::SM_OccupyAtTime},
        {settings.autoStop == 1, ModelC::SM_AutoStop},
        {settings.autoStore == 1, ModelC::SM_AutoStore},
        {settings.pointOccupation == ConfigC::INSTANTANEOUS_OCCUPATION, ModelC::SM_Instantaneous},
        {settings.pointOccupation == 2, ModelC::SM_NextEpoch},
    };
    unsigned long modifier = 0;
    for (const auto& choice : choices)
        modifier |= choice.chosen ? choice.bit : 0;
    return modifier;
}

}  // namespace

SurveyModelC::SurveyModelC(const FWK::SurveyModelC* survey) : FWK::SurveyModelC(survey)
{
    // The modifier lies in the state shared with the given survey, so loading it here replaces it
    // for that model too.
    LoadSurveyModifierFromConfig();
}

void SurveyModelC::LoadSurveyModifierFromConfig()
{
    CCF::OccupationConfigC settings;
    const bool read =
        FWK::GetItem<CCF::TandemOccupationConfigC>(settings, GetHaloUsage() != HU_Receiver, {}) == RC_OK;
    // If the settings cannot be read, all modifiers are cleared, while the beep settings stay as
    // they were.
    SetSurveyModifier(read ? ModifierOf(settings) : 0);
    if (read) {
        SetBeepOnStop(settings.beepFlags & CCF::OccupationConfigC::BEEP_ON_STOP);
        SetBeepOnStore(settings.beepFlags & CCF::OccupationConfigC::BEEP_ON_STORE);
    }
}

}  // namespace GPM

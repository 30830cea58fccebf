#include "Survey/GPM_SetupMeasurementGPS.h"

#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_SystemState.h"

#include "CCF_Configurator.h"
#include "CCF_Items.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_Application.h"
#include "Tokens/Survey.h"

namespace GPM {

namespace {

bool HasReceiverSurvey() { return CPI::HasProperty(CPI::PROP_TWO_SENSOR_MODES); }

/** Puts the item of the active set into force; false when it cannot be read. */
template <class Item>
bool Use()
{
    Item item;
    return item.get() == RC_OK && item.activate(true) == RC_OK;
}

void UseRawDataOfReceiver()
{
    if (HasReceiverSurvey()) {
        Use<CCF::RawDataLogConfigC>();
        FWK::GetConfigSubject()->Notify(0, CCF::RawDataLogConfigC::EVENT);
    }
}

void UseSettingsOfReceiver()
{
    if (HasReceiverSurvey()) {
        Use<CCF::AntennaConfigC>();
        UseRawDataOfReceiver();
    }
}

}  // namespace

void SetupMeasurmentGPSC::SetInstance(std::unique_ptr<SetupMeasurmentGPSC> instance)
{
    ClearInstance();
    s_upInstance = std::move(instance);
}

void SetupMeasurmentGPSC::ClearInstance()
{
    if (s_upInstance) {
        FWK::SensorManagerC::SetBackGroundLoggingStatus(false);
        s_upInstance.reset();
    }
}

void SetupMeasurmentGPSC::SetSurveyModel(SurveyModelC* survey)
{
    MeasurementGpsC::SetSurveyModel(survey);
    survey->LoadSurveyModifierFromConfig();
}

void SetupMeasurmentGPSC::UpdateDisplay(SurveyStateT state)
{
    if (m_poUpdate)
        m_poUpdate->Notify(0, state);
}

void SetupMeasurmentGPSC::ActivateMeasurement()
{
    if (HasReceiverSurvey())
        Use<CCF::TandemRawDataLogConfigC>();
    MeasurementGpsC::ActivateMeasurement();
}

void SetupMeasurmentGPSC::DeactivateMeasurement()
{
    MeasurementGpsC::DeactivateMeasurement();
    if (!FWK::SensorManagerC::IsBackGroundLogging())
        UseSettingsOfReceiver();
}

bool SetupMeasurmentGPSC::StopOccupation()
{
    // The occupation stops first: when nothing is logged in the background the receiver may go off.
    const bool stopped = MeasurementGpsC::StopOccupation();
    FWK::SensorManagerC::SetBackGroundLoggingStatus(false);
    return stopped;
}

bool SetupMeasurmentGPSC::AbortOccupation()
{
    const bool aborted = MeasurementGpsC::AbortOccupation();
    FWK::SensorManagerC::SetBackGroundLoggingStatus(false);
    return aborted;
}

/** Raw data that are logged for the office are not judged in the field. */
bool SetupMeasurmentGPSC::CheckCQLimit(const SDI::PositionC& position)
{
    CCF::TandemRawDataLogConfigC logging;
    const auto* const properties =
        CMN::CommonSystemAccessorC::getCommonConfigurator()->getSensorTypeProperties();
    const bool isForOffice = logging.get() == RC_OK && logging.loggingMode == 1 &&
                             properties->hasRawDataLogging(0) && !FWK::SensorManagerC::IsBackGroundLogging();
    return isForOffice || MeasurementGpsC::CheckCQLimit(position);
}

void SetupMeasurmentGPSC::StopLogging()
{
    if (EndOccupation())
        finishInBackground();
    else
        AbortOccupation();
}

void SetupMeasurmentGPSC::OnOccupationDone(unsigned short reason, unsigned long data)
{
    const bool wasInBackground = FWK::SensorManagerC::IsBackGroundLogging();
    MeasurementGpsC::OnOccupationDone(reason, data);
    if (wasInBackground) {
        UseSettingsOfReceiver();
        finishInBackground();
    } else if (!GUI::AppMgntC::IsAppRunning(FWK::CMD_SETUP)) {
        // The antenna stays that of the total station until the measurement ends. While the setup program
        // runs, its settings for raw data stay, too.
        UseRawDataOfReceiver();
    }
}

void SetupMeasurmentGPSC::finishInBackground()
{
    if (FWK::SensorManagerC::IsBackGroundLogging()) {
        ShowMsgLine(OCCUPATION_ENDED_TOK);
        FWK::SensorManagerC::SetBackGroundLoggingStatus(false);
    }
    const bool isDone = GetSurveyState() != SS_Occupied || (m_bClearance && Store());
    if (isDone && m_bClearance && s_upInstance.get() == this) {
        // Deleted only later, as this function of the measurement is still running.
        OBS::Later([] { ClearInstance(); });
    }
}

}  // namespace GPM

void FWK::SensorManagerC::StopBackgroundLogging()
{
    if (auto* const measurement = IsBackGroundLogging() ? GPM::SetupMeasurmentGPSC::GetInstance() : nullptr)
        measurement->StopLogging();
    SetBackGroundLoggingStatus(false);
}

/*
 * Stores a point that the firmware has occupied in the measurement job, along the same path as a
 * GNSS survey. The answer opens the job, checks the request, builds a survey model from position
 * and measurement data and lets the results object store it. The constructor of FirmwareSurveyC
 * tells the job and then activates the sensor.
 */
#include "FirmwareRequests.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_EditCoordinateCtrl.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_PointSources.h"
#include "Points/FWK_PointsOfId.h"
#include "Survey/GPM_MeasResults.h"
#include "Survey/GPM_Measurement.h"

#include "GUI_Edit.h"

namespace FWK {

using namespace CPI::RCE;
using SDI::PositionC;

namespace {

/** The application under which the firmware's points stand in the job. */
constexpr unsigned long DOMAIN_FIRMWARE = 3, APPLICATION_FIRMWARE = 10001;

}  // namespace

FirmwareSurveyC::FirmwareSurveyC()
{
    GPM::MeasurementGpsC::TellJob();
    m_oSensor.Activate();
}

void Answer(CSC::AXC::ExchangePointOccupationC& request)
{
    // Only the firmware hears of a refusal: an answer does not wait for the user.
    const SuppressMessageBoxC silence(true, GUI::MessageDialogC::MR_NONE, false);
    // Failure is assumed until the point is stored, so a job that does not open and a refused
    // Store both report RC_FAILED. Unusable input gets RC_IVPARAM instead.
    request.result = RC_FAILED;
    if (!JobHelperC().Open(JobHelperC::JUT_MeasJob))
        return;
    const StringC pointId = PointIdOf(request.pointId);
    // A position without dimensions has no ordinates to work with, and a point needs an id to be
    // filed under.
    if (request.position.GetNumOfDimensions() == 0 || pointId.IsEmpty()) {
        request.result = RC_IVPARAM;
        return;
    }
    // The firmware took its own antenna height off; the one of the measurement counts.
    SDI::GPSAntHeightC height;
    request.data.GetAntHeight(height);
    PositionC position = request.position;
    SDI::CoordinatePointC place = position.GetCoords();
    place.SetOrd3(place.GetOrd3() - request.antennaHeight + height.GetVertAntHeight());
    position.SetCoords(place);
    // The check comes after the height has been changed, so it judges the position that would be
    // stored.
    if (!IsOnEarth(position)) {
        request.result = RC_IVPARAM;
        return;
    }

    const UTL::RefPtrC<SurveyModelC> values(new SurveyModelC);
    const UTL::RefPtrC<GPM::SurveyModelC> survey(new GPM::SurveyModelC(values.get()));
    survey->SetPointId(pointId, true);
    survey->SetPosition(position);
    survey->SetMeasData(request.data);

    // The results take their point from the model, which is complete by now; source, averaging,
    // time and application must be set before Store.
    GPM::MeasResultsC results;
    results.SetModel(survey.get());
    results.SetApplicationSource(SOURCE_GNSS_SURVEY);
    results.SetPointAveragingAllowed(true);
    results.SetTimeStamp(GUI::EditTimeCtrlC::GetActualTime());
    results.SetApplication(GPM::MeasurementGpsC::CreateApplication(L"ApplSurvey", DOMAIN_FIRMWARE,
                                                                   APPLICATION_FIRMWARE, {9, 0}));
    if (results.Store()) {
        results.ShowPointStoreMessage();
        request.result = RC_OK;
    }
}

}  // namespace FWK

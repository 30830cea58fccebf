/*
 * Makes commands and controllers known to the framework through objects at namespace scope, which
 * exist from loading the library until it is unloaded. The description, the begin panel and the
 * settings are registered on either platform. Of the two sets of sensor factories, For creates the
 * one that fits the platform and leaves the other pointer null.
 */
#include "BeginSurvey.h"
#include "TotalStation.h"
#include "TotalStationSurvey.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Survey/FWK_Survey.h"
#include "Survey/GPM_SurveyController.h"

#include "CPI_Sensor.h"
#include "GUI_SubSystem.h"
#include "LOD_Apps.h"

/**
 * What the sensors of the instrument add to it. All of it comes and goes with the library, which is loaded
 * anew when the instrument changes between total station and GNSS.
 */
namespace {

using namespace FWK;

constexpr unsigned short NO_TEXT = 65535;

LOD::APP::DescriptionT Describe()
{
    LOD::APP::DescriptionT description;
    description.id = 10;
    description.type = LOD::APP::DescriptionT::TYPE_LIBRARY;
    description.displayName = "Sensors";
    description.version = LOD::APP::VersionC(1, 0);
    return description;
}

const LOD::APP::RegistrationC s_registration(Describe());

template <class Command, unsigned long commandId>
using QuestionC = CommandFactoryC<Command, commandId, 0, NO_TEXT, NO_TEXT>;

const ControllerFactoryC<BeginSurveyControllerC, CTL_BEGIN_PANEL> s_beginPanel;
const ControllerFactoryC<GPM::SurveyConfigControllerGpsC, CTL_SURVEY_CONFIG> s_settings;

struct GnssC {
    ControllerFactoryC<GPM::SurveyControllerGpsC, CTL_ID_SURVEY> survey;
};

struct TotalStationC {
    ControllerFactoryC<TotalStationSurveyC, CTL_ID_SURVEY> survey;
    QuestionC<TotalStationCommandC, CMD_CHILDREN> station;
    QuestionC<StationOnMapC, CMD_ASK_STATION> stationOnMap;
    QuestionC<HasGnssAntennaC, CMD_ASK_GNSS_ANTENNA> gnssAntenna;
    // One class answers both questions, so the answers cannot differ.
    QuestionC<HasGnssAntennaC, CMD_ASK_TANDEM> tandem;
    QuestionC<GnssModeC<true>, CMD_GNSS_MODE_ON> gnssOn;
    QuestionC<GnssModeC<false>, CMD_GNSS_MODE_OFF> gnssOff;
    QuestionC<IsGnssModeOnC, CMD_ASK_GNSS_MODE> isGnssOn;
    QuestionC<RemoteBatteriesC, CMD_STATUS_REMOTE_BATTERY> remoteBatteries;
    GPM::ChangeSurveyModeCmdFactoryC changeSurveyMode;

    // The pointer leads to a function of this library, so the destructor has to take it back
    // before the code goes.
    TotalStationC() { CPI::SensorC::SetPlacing(&PlaceBySetup); }
    ~TotalStationC() { CPI::SensorC::SetPlacing(nullptr); }
};

template <class Sensor>
std::unique_ptr<const Sensor> For(GUI::SensorPlatformT platform)
{
    // Compared once, while the library is being loaded: another platform takes effect with the
    // next loading.
    return GUI::SubSystemC::GetPlatform() == platform ? std::make_unique<const Sensor>() : nullptr;
}

const auto s_gnss = For<GnssC>(GUI::SP_GPS);
const auto s_totalStation = For<TotalStationC>(GUI::SP_TPS);

}  // namespace

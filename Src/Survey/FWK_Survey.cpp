/*
 * Runs the survey application for a GNSS receiver or a total station, and the command that
 * switches a total station survey to the receiver and back. The constructor creates the survey
 * controller, then resumes an interrupted survey, shows the begin panel or goes straight to the
 * survey. After that, OnActiveControllerClosed picks the next controller from the id and code of
 * the one that closed. The survey controller's model is shared: resuming fills it, the
 * before-survey controller works on it, and the receiver's survey model is built from it.
 */
#include "Survey/FWK_Survey.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandListing.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Refusal.h"
#include "Framework/FWK_Sensor.h"
#include "Framework/FWK_SensorManager.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/DatabaseErrors.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Programs/FWK_BeginPanel.h"
#include "Survey/GPM_SurveyController.h"

#include "BSS_Hardware.h"
#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "CVT_Converter.h"
#include "GUI_Desktop.h"
#include "Tokens/Survey.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

const ApplicationCommandFactoryC<SurveyC, CMD_SURVEY, COMMANDS_PROGRAMS, L_SURVEY_TOK, SURVEY_TOK, 0,
                                 SurveyExecuteTesterC>
    s_command;

GUI::ControllerC* Create(unsigned long id)
{
    return ControllerFactoryContainerC::Instance()->CreateController(id);
}

SurveyModelC* ModelOf(const GUI::ControllerC* survey)
{
    return survey ? dynamic_cast<SurveyModelC*>(survey->GetModel()) : nullptr;
}

}  // namespace

SurveyC::SurveyC()
{
    SetApplicationNumber(IsGnss() ? APP_Gnss : APP_TotalStation);
    SetCaptionTok(SURVEY_CAPTION_TOK);
    if (CPI::HasProperty(CPI::PROP_TWO_SENSOR_MODES)) {
        m_oApplications.Attach(GUI::AppMgntC::GetAppStartSubject(), this, &SurveyC::OnApplicationsChanged);
        m_oApplications.Attach(GUI::AppMgntC::GetAppCloseSubject(), this, &SurveyC::OnApplicationsChanged);
    }
    ResetRtmeConfigOnReferenceStation();
    // Must come before resumes() and addBeginPanel(): both look up the model of CTL_Survey, and
    // without it resuming fails.
    if (GUI::ControllerC* const survey = Create(CTL_ID_SURVEY))
        AddController(CTL_Survey, survey);
    // When addBeginPanel() succeeds, no controller is activated here; the survey then waits until
    // the begin panel is closed with EC_KEY_CONT.
    if (resumes() || !addBeginPanel())
        SetActiveController(CTL_Survey);
}

void SurveyC::OnApplicationsChanged(unsigned short, unsigned long)
{
    CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_APPLICATIONS_CHANGED);
}

void SurveyC::OnPreviousAppClosed(long) { SetCaptionTok(SURVEY_CAPTION_TOK); }

void SurveyC::ResetRtmeConfigOnReferenceStation()
{
    if (CMN::CommonSystemAccessorC::getCommonConfigurator()->isReferenceConfigured())
        CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_REFERENCE_TO_ROVER);
}

// True only if a GNSS survey was running at an irregular shutdown and its last point could be
// restored. On false the constructor goes on to the begin panel as in a normal start.
bool SurveyC::resumes()
{
    const auto* const hardware = CMN::CommonSystemAccessorC::getCommonHWController();
    if (!IsGnss() || !hardware || !hardware->isIrregularShutdown())
        return false;
    CPI::SystemArchiveC record(0, SYS_SURVEY_RUNNING);
    // Stays false if the record can't be loaded, so a missing record means a normal start.
    bool wasRunning = false;
    if (record.Load())
        record >> wasRunning;
    return wasRunning && InitPwrFailReference();
}

bool SurveyC::addBeginPanel()
{
    JobHelperC job;
    // The order matters: no job is opened when the begin panel isn't wanted. If either test fails,
    // the constructor activates the survey directly.
    if (!SystemStateC::Instance()->ShowBeginPanel(this) || !job.Open(JobHelperC::JUT_MeasJob))
        return false;
    auto* const panel = dynamic_cast<BeginPanelControllerC*>(Create(CTL_BEGIN_PANEL));
    if (!panel)
        return false;
    if (auto* const settings = dynamic_cast<AppConfigControllerC*>(Create(CTL_SURVEY_CONFIG))) {
        m_oConfigModel.SetModel(settings->GetModel());
        UTL_CHECK(panel->AddConfigPanelController(settings));
    }
    panel->SetTitleTok(0, BEGIN_SURVEY_TITLE_TOK);
    AddController(CTL_BeginPanel, panel, true);
    GUI::ControllerC* const before = IsGnss() ? Create(CTL_BEFORE_SURVEY) : nullptr;
    if (before) {
        // Shares the survey's own model, so what is set before the survey is already there when
        // CTL_Survey becomes active.
        before->SetModel(ModelOf(GetController(CTL_Survey)));
        AddController(CTL_BeforeSurvey, before);
    }
    return true;
}

AppConfigModelC* SurveyC::GetConfigModel() const
{
    // The cast is unchecked. It relies on addBeginPanel() setting this model only from an
    // AppConfigControllerC.
    return static_cast<AppConfigModelC*>(m_oConfigModel.GetModel());
}

// The survey of the sensor and that of the receiver

void SurveyC::addGpsSurvey()
{
    const SurveyModelC* const values = ModelOf(GetController(CTL_Survey));
    // An existing receiver survey is kept, so switching back and forth does not build it again
    // from the total station's values.
    if (!values || GetController(CTL_SurveyGps) || !CPI::HasProperty(CPI::PROP_TWO_SENSOR_MODES))
        return;
    auto* const model = new GPM::SurveyModelC(values);
    // F5 closes the receiver's survey with EC_KEY_BACK, which OnActiveControllerClosed turns into
    // a return to CTL_Survey.
    model->SetSurveyExitFunctionKeyOnF5(FKDef(TOTAL_STATION_KEY_TOK, nullptr), EC_KEY_BACK);
    auto* const survey = new GPM::SurveyControllerGpsC(model);
    // The ids of the receiver's points go on where those of the total station are.
    survey->SetManagePntId(true);
    AddController(CTL_SurveyGps, survey);
}

void SurveyC::OnActiveControllerClosed(long id, long code)
{
    // Tested first, so that any code from the receiver's survey, EC_KEY_BACK included, leads back
    // to the total station and never reaches goBack().
    if (id == CTL_SurveyGps) {
        SetActiveController(CTL_Survey);
    } else if (id == CTL_Survey && code == EC_SWITCH_TO_GNSS) {
        addGpsSurvey();
        // If addGpsSurvey() added nothing, the total station's survey is activated again.
        SetActiveController(GetController(CTL_SurveyGps) ? CTL_SurveyGps : CTL_Survey);
    } else if (id != CTL_BeginPanel && code == EC_KEY_BACK) {
        goBack();
    } else if (id != CTL_Survey && code == EC_KEY_CONT) {
        ResetRtmeConfigOnReferenceStation();
        // In the begin panel another configuration set may have been chosen.
        if (auto* const survey = dynamic_cast<GPM::SurveyModelC*>(ModelOf(GetController(CTL_Survey))))
            survey->LoadSurveyModifierFromConfig();
        // With a before-survey controller, EC_KEY_CONT leads from the begin panel to
        // CTL_BeforeSurvey, and its own EC_KEY_CONT then leads to CTL_Survey. Without one, the
        // begin panel leads straight to the survey.
        SetActiveController(id == CTL_BeginPanel && GetController(CTL_BeforeSurvey) ? CTL_BeforeSurvey
                                                                                    : CTL_Survey);
    } else {
        Close(code);
    }
}

void SurveyC::goBack()
{
    if (GetController(CTL_BeginPanel) && SystemStateC::Instance()->ShowBeginPanel(this)) {
        SetActiveController(CTL_BeginPanel);
        // Removed so that the next switch builds the receiver's survey afresh from the values then
        // in the total station's model.
        DestroyController(CTL_SurveyGps);
    } else {
        Close(EC_KEY_BACK);
    }
}

void SurveyC::SwitchSurveyMode()
{
    const GUI::HourGlasC hourGlass;
    // Switching only closes the active controller; the code passed selects the branch in
    // OnActiveControllerClosed. With any other controller active, nothing happens.
    const long active = GetActiveControllerID();
    if (active == CTL_SurveyGps)
        GetController(CTL_SurveyGps)->Close(EC_KEY_BACK);
    else if (active == CTL_Survey)
        GetController(CTL_Survey)->Close(EC_SWITCH_TO_GNSS);
}

bool SurveyC::InitPwrFailReference()
{
    auto* const survey = dynamic_cast<GPM::SurveyModelC*>(ModelOf(GetController(CTL_Survey)));
    CPI::SystemArchiveC record(0, SYS_LAST_POINT_ID);
    JobHelperC job;
    if (!survey || !record.Load() || !job.Open(JobHelperC::JUT_MeasJob))
        return false;
    constexpr int VERSION_WITH_HEIGHT = 2;
    StringC pointId;
    unsigned long number = 0;
    double value = 0;
    // Fields come out in the order they were stored. Only the point id is used; the seven reads
    // into number and value just move on to the height that follows in version 2.
    record >> pointId >> number >> value >> value >> value >> number >> number >> number;
    if (int version = 0; record.GetVersionNumber(version) && version == VERSION_WITH_HEIGHT) {
        SDI::GPSAntHeightC antenna = survey->GetStaticAntHeight();
        float height = 0;
        bool isSlope = false;
        // Fetches isSlope so that it can be handed back unchanged; the height read here is
        // replaced by the stored one.
        antenna.GetHeight(height, isSlope);
        record >> height;
        antenna.SetHeight(height, isSlope);
        survey->SetStaticAntHeight(antenna);
    }
    // The lambda returns nothing, so this flag reports whether it got to its end; Read()'s result
    // alone would not show a missing point or a failed conversion.
    bool taken = false;
    const bool read = TransactionManagerC::Read(
        [&] {
            const auto point = DBCommonFunctionsC::CheckIfTechPointExistsRef(
                pointId, DBCommonFunctionsC::ALL_CLASSES, job.GetDatabase(), false);
            SDI::PositionC position;
            if (point.IsNull())
                return;
            try {
                // Converted before the model is touched, so id, position and reference are set
                // together or not at all.
                CVT::ActiveCoordSysC().Convert2WGS84EllipsoidalPosition(point->GetPosition(), position);
            } catch (const CVT::ErrorC&) {
                return;
            }
            survey->SetPointId(pointId, true);
            survey->SetPosition(position);
            survey->SetPointRef(point);
            taken = true;
        },
        false);
    return read && taken;
}

bool SurveyExecuteTesterC::CanExecute() const
{
    if (!DefaultExecuteTesterC::CanExecute())
        return false;
    // Only a total station is refused during a running measurement; for GNSS this test is skipped.
    if (!IsGnss() && SensorManagerC::IsMeasurementRunning())
        return Refuse(*this, MsgDefC(MSG_NOT_NOW));
    // On a write-protected card no first job can be made: what is measured would have no place.
    AppSystemInfoC& system = *AppSystemInfoC::Instance();
    // With messages disabled the command is allowed without looking for a job database.
    if (MessagesDisabled() || system.GetMeasJobDatabase(false))
        return true;
    TellDeviceNotUsable(system.GetMeasJobDevice());
    return false;
}

}  // namespace FWK

namespace GPM {

namespace {

/** The survey of a total station; null when none runs. */
FWK::SurveyC* TotalStationSurvey()
{
    auto* const survey = dynamic_cast<FWK::SurveyC*>(GUI::AppMgntC::GetApplication(FWK::CMD_SURVEY));
    return survey && survey->GetApplicationNumber() == FWK::SurveyC::APP_TotalStation ? survey : nullptr;
}

/** The user sees the survey, or the user menu that was opened above it. */
bool IsInSight(const GUI::ApplicationC* survey)
{
    using GUI::AppMgntC;
    // With the user menu active, the application beneath it is compared, so the switch can also be
    // called from that menu.
    return survey ==
           (AppMgntC::IsAppActive(FWK::APP_USER_MENU) ? AppMgntC::GetAppBeneath() : AppMgntC::GetActiveApp());
}

}  // namespace

void ChangeSurveyMode()
{
    if (auto* const survey = TotalStationSurvey())
        survey->SwitchSurveyMode();
}

bool ChangeSurveyModeExecTester::CanExecute() const
{
    if (!DefaultExecuteTesterC::CanExecute())
        return false;
    const auto* const survey = TotalStationSurvey();
    // 0 stands for no survey in sight; this works as long as neither CTL_Survey nor CTL_SurveyGps
    // is 0.
    const long active = survey && IsInSight(survey) ? survey->GetActiveControllerID() : 0;
    const bool canSwitch = CPI::HasProperty(CPI::PROP_TWO_SENSOR_MODES) &&
                           !FWK::SensorManagerC::IsMeasurementRunning() &&
                           (active == FWK::SurveyC::CTL_Survey || active == FWK::SurveyC::CTL_SurveyGps);
    return canSwitch || FWK::Refuse(*this, FWK::MsgDefC(GUI::MessageDialogC::MT_ALERT, FWK::MSG_NOT_NOW, 0,
                                                        ONLY_BETWEEN_POINTS_TOK, GUI::MessageDialogC::MR_OK));
}

unsigned short ChangeSurveyModeCmdFactoryC::GetMenuTok() const
{
    const auto* const survey = TotalStationSurvey();
    // The menu names the target of the switch, not the current mode. With no total station survey
    // running it offers GNSS.
    const bool isGnss = survey && survey->GetActiveControllerID() == FWK::SurveyC::CTL_SurveyGps;
    return isGnss ? SWITCH_TO_TOTAL_STATION_TOK : SWITCH_TO_GNSS_TOK;
}

}  // namespace GPM

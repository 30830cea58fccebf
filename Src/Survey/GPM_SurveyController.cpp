#include "Survey/GPM_SurveyController.h"

#include "MissedId.h"
#include "NearestPoint.h"
#include "QualityText.h"

#include "DataManagement/FWK_AveragePages.h"
#include "Framework/FWK_Announcements.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_StatusController.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_FilterAccessors.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_PointSources.h"
#include "Jobs/FWK_SourceJob.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/WaitingPoints.h"
#include "Points/WayBetween.h"
#include "Survey/FWK_Survey.h"

#include "CCF_Antennas.h"
#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_Application.h"
#include "MAT.h"
#include "Tokens/Survey.h"
#include "Tokens/common.h"
#include "UTL_Log.h"

namespace GPM {

namespace {

using ConfigT = FWK::AutoPntsConfigModelC;

constexpr unsigned long DOMAIN_SURVEY = 3;

const FWK::ControllerFactoryC<SurveyControllerGpsC, FWK::CTL_SURVEY_GNSS> s_controller;

using FWK::Tell;

/** The part of an id before its last number: ids that are counted one after the other share it. */
std::wstring RowOf(const StringC& id)
{
    return id.Str().substr(0, id.Str().find_last_not_of(L"0123456789") + 1);
}

CCF::CommonConfiguratorC& Configurator() { return *CMN::CommonSystemAccessorC::getCommonConfigurator(); }

/** Settings that come from elsewhere may name an antenna that this instrument does not have. */
void TellUnknownAntenna()
{
    CDT::FIL::AntennaT antenna;
    const auto* const status = FWK::StatusController();
    if (status && status->getActiveAntenna(antenna) != CPI::RC_OK)
        FWK::Announce(FWK::MsgDefC(GUI::MessageDialogC::MT_ALERT, 0, 0, NO_SUCH_ANTENNA_TOK,
                                   GUI::MessageDialogC::MR_OK),
                      FWK::ABOUT_NEWS);
}

/** How far the antenna is from the measured place; 0 while it may still stand there. */
double DistanceTo(const SDI::PositionC& measured)
{
    // The scatter of the positions is three times their mean error at most, and no hand holds a pole still.
    constexpr double SCATTER = 3, UNSTEADY = 0.1;
    auto* const status = FWK::StatusController();
    SDI::PositionC now;
    SDI::GPSMeasDataC data;
    SDI::OptoMeasDataC way;
    if (FWK::TestDataEngineC::IsEnabled() ||
        status->getPosition(status->getPositionHandleLast(0), &now, &data) != RC_OK ||
        MAT::Inverse(way, measured, now) == MAT::IMPOSSIBLE)
        return 0;
    const double distance = way.GetHorizontalDistance();
    return distance > UNSTEADY + SCATTER * now.GetCQ(SDI::PositionC::CQ_POSITION) ? distance : 0;
}

/** Whether the antenna was at several places while it measured the position: fixed positions lie so far apart
 * only then. */
bool HasMoved(const SDI::PositionC& measured)
{
    constexpr float WORST_FIXED = 0.1F;
    const float quality = measured.GetCQ(SDI::PositionC::CQ_BOTH);
    return measured.GetCoordinateSubClass() == SDI::PositionC::SUBCLASS_GNSS_FIXED &&
           std::isfinite(quality) && quality >= WORST_FIXED;
}

/** Letters: of a longer text the message line leaves out the middle. */
constexpr int SHOWN = 84;

/** How the measured point gets the id of the one that the user is told of: that one lies beside it, or the
 * page has given up its id, and it is not far, as a place from a map may be. */
StringC WayToKnown(const SurveyModelC& survey, const StringC& givenUp, const StringC& beside)
{
    if (givenUp.IsEmpty() && beside.IsEmpty())
        return {};
    NearestPointT nearest;
    FWK::TransactionManagerC::Read([&] { nearest = FindPointBeside(FWK::MeasJob(), survey.GetPosition()); },
                                   false);
    if (nearest.id.IsEmpty() || (beside.IsEmpty() && nearest.id != givenUp))
        return {};
    return L" " +
           (CPI::HasProperty(CPI::PROP_REDUCED_GNSS)
                ? StringC().Format(StringC(0, FOR_TYPE_ID_TOK), nearest.id)
                : StringC().Format(StringC(0, KEY_TAKES_TOK), StringC(0, NEAREST_KEY_TOK), nearest.id));
}

/** Whoever stores with the second key elsewhere walks on now, and would measure the next point on the way:
 * this tells both. */
StringC WhatWaits(const SurveyModelC& survey, const StringC& givenUp, bool isUnchecked)
{
    const StringC& id = survey.GetPointId();
    const bool hasMoved = HasMoved(survey.GetPosition());
    // Date and time become an id when the point is stored. Whoever goes on to a new point believes that the
    // proposed id is free; a point that has to be measured again needs the room.
    const unsigned short waits =
        isUnchecked && !hasMoved ? STOPPED_POINT_EXISTS_TOK : STOPPED_POINT_WAITS_TOK;
    StringC text =
        id.IsEmpty() ? StringC(0, MEASURED_POINT_WAITS_TOK) : StringC().Format(StringC(0, waits), id);
    // How far the antenna is from a mean of both places would sound as if the point were that good.
    if (hasMoved)
        return text + L" " + StringC(0, MOVED_BEFORE_STOP_TOK);
    const double distance = survey.GetMeasData().IsInstantaneous() ? 0 : DistanceTo(survey.GetPosition());
    if (distance != 0)
        text += L" " + StringC().Format(StringC(0, ENDED_AWAY_TOK), DistanceText(distance));
    const StringC beside = FWK::WhatLiesBeside(survey);
    if (!beside.IsEmpty())
        text += L" " + beside;
    const StringC key = WayToKnown(survey, givenUp, beside);
    const int length = (GUI::DesktopC::Instance()->GetMessageText() + text + key).GetLength();
    return length < SHOWN ? text + key : text;
}

StringC HeightText(const SDI::GPSAntHeightC& antenna)
{
    float height = 0;
    bool isSlope = false;
    antenna.GetHeight(height, isSlope);
    return GUI::EditDistanceCtrlC::Value2String(height, 100, 8);
}

/** The antenna height of the point that the user has measured last with a receiver; empty for none. Auto
 * points have a height of their own. */
StringC HeightAtLastPoint(const ODM::DbDatabaseC* job)
{
    using FWK::DBCommonFunctionsC;
    using SDI::PositionC;
    const ODM::DbTechPointCoordinateClassFilterC measured(
        DBCommonFunctionsC::MapCC2CCF(PositionC::CLASS_MEASURED) |
        DBCommonFunctionsC::MapCC2CCF(PositionC::CLASS_NAVIGATED));
    const ODM::DbTechnicalPointSortCriterionC latest(ODM::SO_Descending, ODM::DbTechnicalPointC::SC_UniqueId);
    ODM::DbTechnicalPointIteratorC place;
    ODM::DbTechnicalPointExtentC(job).Select(&measured, &latest, place);
    for (; place.Not_done(); place.Advance()) {
        const auto source = place.GetElement()->GetPosition().GetCoordinateSourcePos();
        SDI::GPSMeasDataC data;
        SDI::GPSAntHeightC antenna;
        // Points that were copied from another job do not have it.
        if ((source == FWK::SOURCE_GNSS_SURVEY || source == FWK::SOURCE_GNSS_INSTANTANEOUS) &&
            place.GetElement()->GetGPSMeasData(data) && data.GetAntHeight(antenna))
            return HeightText(antenna);
    }
    return {};
}

/** Until the next key, also when the page is still to be shown. */
void Say(const StringC& text, FWK::SurveyTabbedDlgC& pages)
{
    for (GUI::DialogC* const each : {static_cast<GUI::DialogC*>(&pages), pages.GetActivePageDialog()})
        each->ShowMsgStr(text);
}

/** Whoever comes back to his job may find the height that somebody else has entered for another one. Said
 * once while the job is in use: whoever changes the height himself knows it. Answers whether it was said now.
 */
bool TellOtherHeight(const SurveyModelC& survey, ODM::DbDatabaseC* job, FWK::SurveyTabbedDlgC& pages)
{
    // Never destroyed: at the end of the process the job has gone before.
    static FWK::JobHelperC& s_compared = *new FWK::JobHelperC;
    if (s_compared.GetDatabase() == job)
        return false;
    UTL_CHECK(s_compared.AttachDatabase(job));
    StringC before;
    FWK::TransactionManagerC::Read([&] { before = HeightAtLastPoint(job); });
    const StringC now = HeightText(survey.GetStaticAntHeight());
    if (before.IsEmpty() || before == now)
        return false;
    const StringC text = StringC().Format(StringC(0, OTHER_ANTENNA_HEIGHT_TOK), now, before);
    // Whoever begins the first point at once reads it while he measures.
    Tell(text);
    // Beside the code with which the survey goes on. Of a line that is too long, the end stays.
    const StringC said = pages.GetActivePageDialog()->pageMessage();
    Say(said.IsEmpty() ? text : said + L" " + text, pages);
    return true;
}

/** Whoever had corrections yesterday does not expect that he has to connect again, and his first points would
 * be metres off. This counts more than the code with which the survey goes on. */
void TellNotConnected(FWK::SurveyTabbedDlgC& pages)
{
    constexpr int LETTERS_IN_LINE = 84;
    const StringC said = pages.GetActivePageDialog()->pageMessage(), text(0, LACKS_CORRECTIONS_TOK);
    const bool isAlone = said.IsEmpty() || said.GetLength() + text.GetLength() >= LETTERS_IN_LINE;
    Say(isAlone ? text : said + L" " + text, pages);
}

SDI::VersionInfoC SystemVersion()
{
    CCF::CommonVersionC versions;
    Configurator().getVersion(versions);
    return versions.system;
}

}  // namespace

SurveyBaseControllerGpsC::SurveyBaseControllerGpsC(MeasurementGpsC& measurement, SurveyModelC* survey)
    : m_oMeasurement(measurement)
{
    if (!survey) {
        const UTL::RefPtrC<FWK::SurveyModelC> values(new FWK::SurveyModelC);
        survey = new SurveyModelC(values.get());
    }
    SetModel(survey);
    m_oMeasurement.SetSurveyModel(survey);
}

SurveyBaseControllerGpsC::~SurveyBaseControllerGpsC() = default;

// The survey begins and ends

void SurveyBaseControllerGpsC::OnInitController()
{
    PointSurveyC::OnInitController();
    GetSurveyDialog()->SetHelpTok(SURVEY_HELP_TOK);
}

void SurveyBaseControllerGpsC::OnControllerActivated()
{
    const GUI::HourGlasC hourGlass;
    openJob();
    m_upWaiting = std::make_unique<WaitingPointC>(*GetModel(), m_oJob.GetDatabase(),
                                                  program() ? program()->GetType() : 0);
    m_oObservers.Attach(GetModel()->GetPositionSubject(), this, &SurveyBaseControllerGpsC::OnMeasPosChanged);
    takeConfigModel();
    followConfig();
    results().SetPointAveragingAllowed(true);
    results().SetApplication(CreateApplicationRecord());
    // The ids go on from what another survey showed, or the user typed.
    followId();
    m_oObservers.Attach(GetSurveyDialog()->GetQuickCodeSubject(), this,
                        &SurveyBaseControllerGpsC::OnValidQuickCode);
    m_oPhone.SetAutoConnectMode(FWK::ConnectGsmC::GCM_Auto);
    m_oPhone.UseRealTimeConfigForPort();
    m_oMeasurement.ActivateMeasurement();
    if (m_upWaiting->IsLeft())
        showWaiting();
    startAutoLogging();
    FWK::CommandFactoryContainerC::Instance()->ExecuteCommand(FWK::CMD_APPLICATIONS_CHANGED);
    ControllerC::OnControllerActivated();
    TellUnknownAntenna();
    // Behind the question with which line or code the survey goes on. A point that waits has its own height.
    OBS::Later([this, life = GetLife()] {
        if (life.expired() || !m_oJob.IsOpen() || m_bShowsLeft ||
            !dynamic_cast<const FWK::SurveyC*>(program()) ||
            TellOtherHeight(*GetModel(), m_oJob.GetDatabase(), *GetSurveyDialog()))
            return;
        if (GetFunctionKey(KEY_SHIFT_F3).GetLabel() == StringC(0, CONNECT_KEY_TOK))
            TellNotConnected(*GetSurveyDialog());
        else if (!Configurator().isRtmeInConfigured() &&
                 GetSurveyDialog()->GetActivePageDialog()->pageMessage().IsEmpty())
            // A new instrument measures to some metres, and no other page says how that ends.
            Say(StringC(0, NO_CORRECTIONS_SET_UP_TOK), *GetSurveyDialog());
    });
}

ODM::DbApplicationRefC SurveyBaseControllerGpsC::CreateApplicationRecord()
{
    return MeasurementGpsC::CreateApplication(L"ApplSurvey", DOMAIN_SURVEY, FWK::SurveyC::APP_Gnss,
                                              SystemVersion());
}

void SurveyBaseControllerGpsC::OnControllerClosed(long code)
{
    m_oObservers.DetachAll();
    if (m_upAutoLog && m_upAutoLog->IsRunning()) {
        m_upAutoLog->Stop(false);
        // A user who changes to the other sensor was not asked whether to leave: he has to hear that logging
        // has stopped.
        if (!isWholeSurvey())
            Tell(AUTO_POINTS_STOPPED_TOK);
    }
    {
        // An occupation still runs only when the survey is closed by force, as when the battery is empty or a
        // card was pulled: its point waits for the next survey.
        const SuppressMessageBoxC silence(true, GUI::MessageDialogC::MR_OK, true);
        m_oMeasurement.EndOccupation();
    }
    if (GetModel()->GetSurveyModifier() & SurveyModelC::SM_HangUp && m_oPhone.IsBusy())
        m_oPhone.Disconnect();
    m_oPhone.SetControledFk(KEY_SHIFT_F3, nullptr);
    m_oPhone.SetAutoConnectMode(FWK::ConnectGsmC::GCM_Manual);
    m_oMeasurement.DeactivateMeasurement();
    PointSurveyC::OnControllerClosed(code);
}

/** True when this is the survey of a GNSS instrument. Else it goes back to a total station or another
 * program, which uses the receiver only for a while. */
bool SurveyBaseControllerGpsC::isWholeSurvey() const
{
    return program() && program()->GetApplicationNumber() == FWK::SurveyC::APP_Gnss;
}

bool SurveyBaseControllerGpsC::ConfirmClose(bool ask)
{
    if (!ask || !MapControllerC::ConfirmClose(ask))
        return !ask;
    switch (m_oMeasurement.GetSurveyState()) {
    case SS_Occupying:
        Tell(StringC(0, STOP_FIRST_TOK));
        return false;
    case SS_Occupied: {
        // The point is about to store itself: there is nothing to ask.
        if (m_oMeasurement.StoresItself())
            return false;
        const unsigned long answer = FWK::ShowMessage(FWK::MsgDefC(FWK::MSG_STORE_POINT));
        if (answer == GUI::MessageDialogC::MR_YES)
            m_oMeasurement.Store();
        else if (answer == GUI::MessageDialogC::MR_NO)
            m_oMeasurement.DiscardPoint();
        return false;
    }
    default:
        break;
    }
    if ((isWholeSurvey() &&
         FWK::ShowMessage(FWK::MsgDefC(FWK::MSG_LEAVE_SURVEY)) != GUI::MessageDialogC::MR_YES) ||
        !MeasurementGpsC::CheckCompleteReferenceData())
        return false;
    // An id for the next point alone is forgotten: the next survey goes on with the running ids.
    leave();
    return true;
}

// Map

void SurveyBaseControllerGpsC::ShowOnMap(bool hasPosition)
{
    if (GetMapDialog())
        GetMapDialog()->GetTrackLayer()->ShowTrackingObject(FWK::TrackLayerC::ROVER, hasPosition);
}

void SurveyBaseControllerGpsC::OnMapSHF4Pressed()
{
    GMP::Point3DC place;
    if (FWK::DBCommonFunctionsC::MapPosition2GeoPoint(GetModel()->GetPosition(), place))
        Center(place);
}

void SurveyBaseControllerGpsC::OnMeasPosChanged(unsigned short, unsigned long)
{
    showOnMap(GetModel()->GetPosition());
    tellIfPoor();
}

void SurveyBaseControllerGpsC::tellIfPoor()
{
    constexpr unsigned long WHILE_IT_RUNS = 3600;
    constexpr float METRES = 1;
    const SDI::PositionC mean = m_oMeasurement.GetMeanSoFar();
    const bool isOccupying = m_oMeasurement.GetSurveyState() == SS_Occupying;
    // It stays true when the mean gets better again at the second place.
    m_bMoved = isOccupying && (m_bMoved || HasMoved(mean));
    // Without corrections all points are like this, and the survey has said so. Whoever waits until the line
    // goes believes that the fix has come.
    m_bOfMetres = isOccupying && FWK::IsNotFixed(mean) &&
                  (m_bOfMetres || mean.GetCQ(SDI::PositionC::CQ_BOTH) >= METRES) &&
                  Configurator().isRtmeInConfigured();
    const StringC moved(0, MOVED_BEFORE_STOP_TOK), ofMetres(0, METRES_BEFORE_STOP_TOK);
    GUI::DesktopC& desktop = *GUI::DesktopC::Instance();
    const StringC told = desktop.GetMessageText();
    const StringC text = desktop.GetCurrentPage() != GetSurveyDialog()->GetActivePageDialog() ? StringC()
                         : m_bMoved                                                           ? moved
                         : m_bOfMetres                                                        ? ofMetres
                                                                                              : StringC();
    if (told == text || !(told.IsEmpty() || told == moved || told == ofMetres))
        return;
    if (text.IsEmpty())
        Tell(text);
    else
        desktop.MessageShow(text, WHILE_IT_RUNS);
}

// Points that wait

void SurveyBaseControllerGpsC::KeepPoint(bool waits)
{
    waits ? m_upWaiting->Keep() : m_upWaiting->Forget();
    // The point of a former survey came with its antenna heights; the next one has those of the settings.
    if (!waits && std::exchange(m_bShowsLeft, false))
        m_oMeasurement.ResetAntennaHeights();
}

void SurveyBaseControllerGpsC::showWaiting()
{
    // The settings may have begun an occupation.
    m_oMeasurement.AbortOccupation();
    m_oMeasurement.SetSurveyState(SS_Occupied);
    const StringC measuredAs = m_upWaiting->GetLeftId();
    const StringC proposed = GetModel()->GetPointId();
    m_upWaiting->Show();
    m_bShowsLeft = true;
    // The waiting point keeps its id, but the next ids follow the template. If that has changed, the id is
    // for this point alone.
    if (GetManagePntId() && !GetModel()->GetPointId().IsEmpty() &&
        RowOf(GetModel()->GetPointId()) != RowOf(proposed))
        GetModel()->SetPointIdMode(CPI::ID_TEMPLATE_INDIVIDUAL);
    followId();
    const StringC& id = GetModel()->GetPointId();
    // Date and time become an id when the point is stored.
    StringC text = id.IsEmpty()               ? StringC(0, MEASURED_POINT_WAITS_TOK)
                   : m_upWaiting->HasLostId() ? StringC().Format(StringC(0, ID_LOST_TOK), measuredAs, id)
                                              : StringC().Format(StringC(0, POINT_WAITS_TOK), id);
    // Lines that were open before a power cut are closed now: the user has to know that the point joins none.
    const auto* const open = FWK::LinesAreasManagerC::Instance();
    if (m_oJob.IsOpen() && open->GetOpenLinesCount() + open->GetOpenAreasCount() == 0 &&
        !ODM::DbFeatureExtentC(m_oJob.GetDatabase()).IsEmpty())
        text += L" " + StringC(0, NO_OPEN_LINE_TOK);
    GetSurveyDialog()->ShowMsgStr(text);
}

// Settings

/** Follows the settings that the begin panel has shown, if the survey began with one. */
void SurveyBaseControllerGpsC::takeConfigModel()
{
    GUI::ModelHandlerC& settings = *GetConfigModelHandler();
    const auto* const survey = dynamic_cast<const FWK::SurveyC*>(program());
    if (auto* const shown = survey ? dynamic_cast<SurveyConfigModelC*>(survey->GetConfigModel()) : nullptr)
        settings.SetModel(shown);
    else if (!dynamic_cast<SurveyConfigModelC*>(settings.GetModel()))
        settings.SetModel(SurveyConfigControllerGpsC().GetModel());
}

void SurveyBaseControllerGpsC::followConfig()
{
    updateTapsetsPage();
    updateAutoLogPage();
    m_oObservers.Attach(config().GetAutoPntsConfigModel()->GetSubject(), this,
                        &SurveyBaseControllerGpsC::OnAutoPntsConfigChanged);
    m_oObservers.Attach(config().GetTapsetsConfigModel()->GetConfigSubject(), this,
                        &SurveyBaseControllerGpsC::OnTapsetsConfigChanged);
}

void SurveyBaseControllerGpsC::updateTapsetsPage()
{
    GetSurveyDialog()->UpdateTapsetsPage(config().GetTapsetsConfigModel(), m_oJob.IsOpen());
}

void SurveyBaseControllerGpsC::OnTapsetsConfigChanged(unsigned short, unsigned long)
{
    const bool wasThere = GetSurveyDialog()->GetTapsetsPage();
    updateTapsetsPage();
    // Whoever has just switched the code blocks on wants to see their page.
    if (!wasThere)
        GetSurveyDialog()->SelectTapsetsPage();
}

void SurveyBaseControllerGpsC::updateAutoLogPage()
{
    auto* const settings = config().GetAutoPntsConfigModel();
    if (!settings->IsAutoLogAvailable()) {
        GetSurveyDialog()->RemoveAutoLogPage();
        m_upAutoLog.reset();
    } else if (!m_upAutoLog) {
        m_upAutoLog = std::make_unique<GpsAutoLogEngineC>(settings, this);
        GetSurveyDialog()->AddAutoLogPage(new FWK::AutoLogPageC(m_upAutoLog.get(), GetModel(), GUI::SP_GPS));
    }
}

void SurveyBaseControllerGpsC::startAutoLogging()
{
    if (m_upAutoLog && !FWK::AutoLogModelC::IsAnyRunning() &&
        config().GetAutoPntsConfigModel()->IsAutoStartEnabled())
        UTL_CHECK(m_upAutoLog->Start(false));
}

void SurveyBaseControllerGpsC::OnAutoPntsConfigChanged(unsigned short change, unsigned long)
{
    if (change == ConfigT::NC_ON_AUTO_LOG_AVAILABLE_CHANGED) {
        updateAutoLogPage();
        GetSurveyDialog()->SelectAutoLogPage();
    }
    if (change == ConfigT::NC_ON_AUTO_LOG_AVAILABLE_CHANGED ||
        change == ConfigT::NC_ON_AUTO_LOG_AUTO_START_CHANGED)
        startAutoLogging();
}

void SurveyBaseControllerGpsC::ShowConfigPanel()
{
    if (!GetController(CTL_SurveyConfig))
        AddController(CTL_SurveyConfig, new SurveyConfigControllerGpsC(&config()));
    const bool isAutoPage = dynamic_cast<FWK::AutoLogPageC*>(GetSurveyDialog()->GetActivePageDialog());
    static_cast<SurveyConfigControllerGpsC*>(GetController(CTL_SurveyConfig))->BeginAtAutoPoints(isAutoPage);
    SetActiveController(CTL_SurveyConfig);
}

// Keys

void SurveyBaseControllerGpsC::ShowState(SurveyStateT state)
{
    tellIfPoor();
    ResetFunctionKeys();
    if (state == SS_Inactive)
        return;
    setKey(KEY_F1, state == SS_Ready ? OCCUPY_KEY_TOK : state == SS_Occupying ? STOP_KEY_TOK : STORE_KEY_TOK);
    const unsigned short averaging = FWK::AveragingKeyTok(results());
    setKey(KEY_SHIFT_F2, averaging ? averaging : CONF_TOK);
    for (auto [key, exit] : {std::pair(KEY_F4, GetModel()->GetSurveyExitFunctionKeyOnF4()),
                             std::pair(KEY_F5, GetModel()->GetSurveyExitFunctionKeyOnF5())}) {
        if (!exit.IsEmpty()) {
            exit.receiver = this;
            exit.active &= state != SS_Occupying;
            SetFunctionKey(key, exit);
        }
    }
    if (!CPI::HasProperty(CPI::PROP_REDUCED_GNSS)) {
        const bool isIndividual = GetModel()->GetPointIdMode() == CPI::ID_TEMPLATE_INDIVIDUAL;
        setKey(KEY_F2, NEAREST_KEY_TOK);
        setKey(KEY_SHIFT_F5, isIndividual ? RUNNING_ID_KEY_TOK : INDIVIDUAL_ID_KEY_TOK);
        if (Configurator().isRtmeInConfigured())
            setKey(KEY_SHIFT_F4, INITIALISE_KEY_TOK);
    }
    if (state == SS_Ready)
        setKey(KEY_SHIFT_F6, QUIT_TOK);
    m_oPhone.SetControledFk(KEY_SHIFT_F3, this);
}

void SurveyBaseControllerGpsC::OnF1Pressed()
{
    if (m_oMeasurement.GetSurveyState() != SS_Ready || !m_oMeasurement.HasJustStoredItself()) {
        goOn();
        return;
    }
    // F1 has emptied the message line: what it said of the stored point comes back.
    GUI::DesktopC::Instance()->GetCurrentWindow()->ShowMsgStr(m_sTold);
    FWK::TellMore(StringC().Format(StringC(0, OCCUPY_AGAIN_TOK), StringC(0, OCCUPY_KEY_TOK)));
    m_oMeasurement.NoteTold();
}

void SurveyBaseControllerGpsC::goOn()
{
    switch (m_oMeasurement.GetSurveyState()) {
    case SS_Ready:
        if (GetSurveyDialog()->AcceptsEntries())
            m_oMeasurement.StartOccupation();
        break;
    case SS_Occupying:
        if (!GetSurveyDialog()->EndsQuickCode())
            m_oMeasurement.StopOccupation();
        break;
    case SS_Occupied:
        m_oMeasurement.Store();
        break;
    default:
        break;
    }
}

void SurveyBaseControllerGpsC::OnF2Pressed()
{
    if (!m_oJob.IsOpen())
        return;
    if (GetModel()->GetPosition().GetNumOfDimensions() < 2) {
        Tell(StringC(0, NO_POSITION_YET_TOK));
        return;
    }
    const GUI::HourGlasC hourGlass;
    try {
        FWK::TransactionManagerC transaction;
        transaction.BeginRead();
        const NearestPointT nearest = FindNearestPoint(m_oJob.GetDatabase(), GetModel()->GetPosition());
        StringC text(0, NO_POINT_NEAR_TOK);
        if (!nearest.id.IsEmpty()) {
            // The id of the nearest point is for the next point alone; after it the ids go on where they
            // were.
            useIdOnce(nearest.id);
            text.Format(StringC(0, NEAREST_POINT_TOK), nearest.id, DistanceText(nearest.distance));
            // In the list of an old plan two points may be mixed up.
            const auto measured = FWK::PointsOfIdC(nearest.id, m_oJob.GetDatabase()).GetMeasured();
            const StringC way = measured.IsNull()
                                    ? StringC()
                                    : FWK::WayBetween(measured->GetPosition(), GetModel()->GetPosition());
            if (!way.IsEmpty())
                text += L". " + StringC().Format(StringC(0, WAS_MEASURED_AWAY_TOK), way);
        }
        // Only points that pass the filter of the list of points were searched: the message says so.
        FWK::DMPointFilterSettingC filter;
        filter = FWK::DMPointFilterAccessorC(m_oJob.GetDatabase());
        Tell(FWK::ReportFiltered(filter, FWK::MsgDefC(GUI::MessageDialogC::MT_INFORMATION, 0, text, 0))
                 .GetMsgText());
    } catch (const ODM::DbErrorC& error) {
        ShowMessageBox(FWK::MsgInfoC::eMsgTypeWarning, FWK::MSG_NEAREST_POINT_NOT_FOUND,
                       FWK::DBErrorMsgInfoC(error));
    }
}

void SurveyBaseControllerGpsC::OnF4Pressed() { exitWith(GetModel()->GetSurveyExitCodeF4()); }

void SurveyBaseControllerGpsC::OnF5Pressed() { exitWith(GetModel()->GetSurveyExitCodeF5()); }

void SurveyBaseControllerGpsC::exitWith(long code)
{
    // First the user says what becomes of a point that waits.
    Close(code, m_oMeasurement.GetSurveyState() == SS_Occupied);
}

void SurveyBaseControllerGpsC::OnSHF2Pressed()
{
    FWK::AveragingKeyTok(results()) ? ShowPointAveragingPanel() : ShowConfigPanel();
}

void SurveyBaseControllerGpsC::OnSHF3Pressed()
{
    m_oPhone.IsBusy() ? m_oPhone.Disconnect() : m_oPhone.Connect();
}

void SurveyBaseControllerGpsC::OnSHF4Pressed()
{
    AddController(CTL_InitMenu, new InitMenuPanelControllerC, true);
}

void SurveyBaseControllerGpsC::OnActiveControllerClosed(long id, long code)
{
    if (id == CTL_InitMenu) {
        if (code == EC_KEY_CONT)
            initialise();
        DestroyController(id);
        return;
    }
    PointSurveyC::OnActiveControllerClosed(id, code);
    if (id == CTL_PointAveraging && code == EC_KEY_CONT)
        m_oMeasurement.HandleEndSurvey();
}

void SurveyBaseControllerGpsC::initialise()
{
    const auto& menu = static_cast<const InitMenuPanelControllerC&>(*GetController(CTL_InitMenu));
    switch (menu.GetInitMode()) {
    case SurveyInitMenuC::IM_Kinematic:
        m_oMeasurement.InitAmbKinematic();
        break;
    case SurveyInitMenuC::IM_Static:
        m_oMeasurement.InitAmbStatic();
        break;
    case SurveyInitMenuC::IM_KnownPoint: {
        // A point that waits keeps its id.
        const bool isReady = m_oMeasurement.GetSurveyState() == SS_Ready;
        if (isReady)
            useIdOnce(menu.GetInitPointID());
        m_oMeasurement.InitAmbKnownPnt(menu.GetInitPosition(), menu.GetUniqueID());
        if (isReady && m_oMeasurement.GetSurveyState() == SS_Ready)
            forgetIdForOnce();
        break;
    }
    }
}

// Storing

/** What the user does not expect of the stored point: that it is not fixed, or good to some metres only, as
 * without corrections; that its antenna did not stand still, or not on a pole; that it has no height. */
static StringC WhatPositionLacks(const SurveyModelC& survey)
{
    constexpr int WITH_HEIGHT = 3;
    const SDI::PositionC& position = survey.GetPosition();
    const StringC quality = QualityText(position, SDI::PositionC::CQ_BOTH);
    if (HasMoved(position))
        return StringC().Format(StringC(0, POLE_MOVED_TOK), quality);
    const bool isRealTime = Configurator().isRtmeInConfigured();
    const bool isFixed = position.GetCoordinateSubClass() == SDI::PositionC::SUBCLASS_GNSS_FIXED;
    const bool isKnown = std::isfinite(position.GetCQ(SDI::PositionC::CQ_BOTH));
    const bool isOnGround = isRealTime && survey.GetStaticAntHeight().GetVertAntHeight() == 0;
    if (isFixed && isKnown && position.GetNumOfDimensions() == WITH_HEIGHT)
        return isOnGround ? StringC(0, ANTENNA_HEIGHT_0_TOK) : StringC();
    if (!isFixed && isRealTime)
        return StringC().Format(StringC(0, NOT_FIXED_TOK), quality);
    // Behind an id the figure alone would look like a height. Words would push out what follows them.
    return !isFixed && isKnown ? L"±" + quality : quality;
}

/** Whoever has forgotten STORE at the last point, and presses it at the next one, gives that one's code to
 * the last. How far he is from there; empty within a few metres, which he may have walked meanwhile. */
static StringC WayFromWaiting(const SDI::PositionC& stored)
{
    constexpr double WALKED = 5;
    SDI::PositionC here;
    SDI::OptoMeasDataC way;
    const auto* const receiver = FWK::StatusController();
    if (!receiver || receiver->getPosition(receiver->getPositionHandleLast(1), &here, nullptr) != 0 ||
        MAT::Inverse(way, stored, here) == MAT::IMPOSSIBLE || way.GetHorizontalDistance() < WALKED)
        return {};
    return FWK::WayBetween(stored, here);
}

StringC SurveyBaseControllerGpsC::WhatPointLacks() const
{
    const SDI::PositionC& stored = GetModel()->GetPosition();
    const StringC lacks = WhatPositionLacks(*GetModel());
    if (const StringC way = WayFromWaiting(stored); !way.IsEmpty()) {
        const bool isNotFixed = FWK::IsNotFixed(stored);
        // Of a long text the message line leaves out the middle.
        if (isNotFixed && !HasMoved(stored) && Configurator().isRtmeInConfigured())
            return StringC().Format(StringC(0, NOT_FIXED_AWAY_TOK), way);
        // "Pole moved" alone would sound as if it were the pole held here.
        const StringC measured = StringC().Format(StringC(0, MEASURED_AWAY_TOK), way);
        return HasMoved(stored) || isNotFixed ? measured + L", " + lacks : measured;
    }
    const SDI::GPSAntHeightC& antenna = GetModel()->GetStaticAntHeight();
    if (antenna.GetVertAntHeight() <= LONGEST_POLE)
        return lacks;
    return lacks + (lacks.IsEmpty() ? L"" : L", ") +
           StringC().Format(StringC(0, HIGH_ANTENNA_TOK), HeightText(antenna));
}

bool SurveyBaseControllerGpsC::PreparePoint()
{
    const StringC shownId = GetModel()->GetPointId();
    if (!prepareStore())
        return false;
    // The waiting point is noted with its new id: should the power go right after the storing, this id tells
    // that it is stored.
    if (GetModel()->GetPointId() != shownId)
        KeepPoint(true);
    results().SetApplicationSource(GetModel()->GetMeasData().IsInstantaneous()
                                       ? FWK::SOURCE_GNSS_INSTANTANEOUS
                                       : FWK::SOURCE_GNSS_SURVEY);
    return true;
}

void SurveyBaseControllerGpsC::FinishPoint()
{
    if (GetManagePntId() && !m_sGivenUp.IsEmpty() && GetModel()->GetPointId() == m_sGivenUp) {
        // NEAR has taken back the id that the page had given up: the ids go on behind it.
        GetModel()->SetPointIdMode(CPI::ID_TEMPLATE_RUNNING);
        followId();
    }
    finishStore();
    const auto* const page = GUI::DesktopC::Instance()->GetCurrentPage();
    const auto& stored = results().GetTechPointRef();
    const bool ends =
        GetModel()->GetSurveyModifier() & (SurveyModelC::SM_EndSurvey | SurveyModelC::SM_EndSurveyAndOff);
    const bool isAsked = !ends && asksWhetherIs(FWK::WhatItMayBe(m_sGivenUp, stored));
    if (const StringC next = isAsked ? StringC() : FWK::WhatComesBehind(m_sGivenUp, stored);
        !next.IsEmpty() && page && (page->pageMessage() + next).GetLength() < SHOWN)
        FWK::TellMore(next);
    m_sTold = page ? page->pageMessage() : StringC();
    if (GetActiveControllerID() != CTL_PointAveraging)
        m_oMeasurement.HandleEndSurvey();
}

// The survey with the instrument's receiver

SurveyControllerGpsC::SurveyControllerGpsC(SurveyModelC* survey) : SurveyBaseControllerGpsC(*this, survey) {}

SurveyControllerGpsC::~SurveyControllerGpsC()
{
    const SuppressMessageBoxC silence(true, GUI::MessageDialogC::MR_OK, true);
    EndOccupation();
}

void SurveyControllerGpsC::OnPointWaits(bool waits)
{
    const StringC proposed = GetSurveyModel()->GetPointId();
    // An id of date and time is made when the point is stored.
    if (waits && GetManagePntId() && !GetSurveyModel()->IsPointIdTimeAndDateView())
        GetIdGenerator()->GenerateNextPointIdBeforeStore(nullptr);
    if (waits)
        m_sGivenUp = proposed != GetSurveyModel()->GetPointId() ? proposed : StringC();
    KeepPoint(waits);
    if (!waits)
        return;
    GUI::DialogC& page = *GetSurveyDialog()->GetActivePageDialog();
    // Replaces the message that there is no antenna, which sounds as if nothing were measured.
    if (!IsMeasEngineAttached())
        page.ShowMsgStr(StringC(0, MEASURED_POINT_WAITS_TOK));
    else if (!(GetModel()->GetSurveyModifier() & SurveyModelC::SM_AutoStore) &&
             page.pageMessage().IsEmpty()) {
        // News, such as that there are no corrections, would be hidden by this message. A point that has to
        // be measured again needs the room.
        const StringC news =
            HasMoved(GetModel()->GetPosition()) ? StringC() : GUI::DesktopC::Instance()->GetMessageText();
        page.ShowMsgStr(
            (news.IsEmpty() ? news : news + L" ") +
            WhatWaits(*GetModel(), m_sGivenUp, GetManagePntId() && GetIdGenerator()->IsProposedUnchecked()));
    }
}

void SurveyControllerGpsC::CloseSurvey(bool switchOff)
{
    // What the message line says of the point would go with the page: Tell keeps it.
    if (const GUI::DialogC* const page = GUI::DesktopC::Instance()->GetCurrentPage();
        page && !page->pageMessage().IsEmpty())
        FWK::Tell(page->pageMessage());
    Close(switchOff ? EC_KEY_QUIT : EC_KEY_CONT);
    GUI::StopFirmwareI* const power = GUI::SubSystemC::GetStopFirmwareHandler();
    if (switchOff && power)
        power->Stop(0);
}

}  // namespace GPM

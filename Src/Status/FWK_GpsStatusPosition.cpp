#include "Status/FWK_GpsStatusPosition.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Sensor.h"
#include "Framework/FWK_StatusController.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Settings/FWK_ConfigWizardCmd.h"

#include "CVT_Converter.h"
#include "MAT.h"
#include "Tokens/Gui.h"
#include "Tokens/Status.h"
#include "UTL_Log.h"

namespace FWK {

using GUI::BaseCtrlC;
using SDI::PositionC;

namespace {

/** Milliseconds between two positions shown. */
constexpr unsigned long PERIOD = 200;

const ControllerCommandFactoryC<GPSStatusPositionControllerC, CMD_STATUS_POSITION, 1, POSITION_TITLE_TOK,
                                POSITION_TITLE_TOK>
    s_command;

StringC LocalTimeOf(const SDI::GPSTimeC& time)
{
    BSS::TIM::ModJulC local{BSS::TIM::GpsC(time)};
    return UTL_CHECK(local.toTimeBase(BSS::TIM::TIMEBASE_LOCAL))
               ? GUI::EditTimeCtrlC::Time2String(local.getDays(), true)
               : StringC();
}

/** The distance straight through the earth. Nothing when a height is missing, or when the coordinate system
 * in force has no way to WGS84. */
std::optional<double> DistanceBetween(const PositionC& from, const PositionC& to)
{
    constexpr int WITH_HEIGHT = 3;
    if (from.GetNumOfDimensions() != WITH_HEIGHT || to.GetNumOfDimensions() != WITH_HEIGHT)
        return {};
    try {
        const CVT::ActiveCoordSysC system;
        PositionC a;
        PositionC b;
        system.Convert2WGS84CartesianPosition(from, a);
        system.Convert2WGS84CartesianPosition(to, b);
        return std::hypot(b.GetOrd1() - a.GetOrd1(), b.GetOrd2() - a.GetOrd2(), b.GetOrd3() - a.GetOrd3());
    } catch (const CVT::ErrorC&) {
        return {};
    }
}

void ShowDistance(GUI::ComboLineCtrlC* line, std::optional<double> metres)
{
    if (metres)
        line->GetDistanceInputCtrl()->SetValueStd(*metres);
    else
        ShowNothing(line);
}

}  // namespace

// Controller

GPSStatusPositionControllerC::GPSStatusPositionControllerC()
    : MapControllerC(-1, nullptr, nullptr, ML_Points | ML_Features | ML_Tracks | ML_Static),
      m_oObserver(this, &GPSStatusPositionControllerC::OnRefreshDialog)
{
}

void GPSStatusPositionControllerC::OnInitController()
{
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    m_eMode = static_cast<RealTimeModeT>(AskConfigSet(CMD_ASK_REAL_TIME_MODE, {}, RTM_None));
    AddDialog(0, new StatusPositionTabbedDlgC(this), true);
}

void GPSStatusPositionControllerC::OnControllerActivated()
{
    m_oSensor.ActivateStatusMode();
    m_oRate.reset();
    m_oRate.setRate(PERIOD);
    CSC::CommonStatusControllerC* const status = StatusController();
    if (status) {
        m_oObserver.AttachHandle(status->getUserPositionSubject());
        const unsigned short last = status->getPositionHandleLast(1);
        OnRefreshDialog(last, last == CSC::CommonStatusControllerC::NO_POSITION);
    }
    ControllerC::OnControllerActivated();
}

void GPSStatusPositionControllerC::OnControllerClosed(long)
{
    m_oObserver.Detach();
    m_oSensor.Deactivate();
}

void GPSStatusPositionControllerC::OnRefreshDialog(unsigned short handle, unsigned long data)
{
    const CSC::CommonStatusControllerC& status = *StatusController();
    if (data != 0) {
        m_bValid = false;
    } else {
        PositionC position;
        SDI::GPSMeasDataC measured;
        if (status.getPosition(handle, &position, &measured) != CPI::RC_OK)
            return;
        const SDI::GPSTimeC time = measured.GetTime() + measured.GetOccupationTime();
        if (!m_oRate.isNextSample(time.GetTotal()))
            return;
        m_oPosition = position;
        m_oData = measured;
        m_sLocalTime = LocalTimeOf(time);
        m_bValid = true;
    }
    int kind = 0;
    m_bReferenceValid = IsRover() && status.getRefPosition(m_oReference, kind) == CPI::RC_OK;
    GetDialog(0)->RefreshControls();
}

StatusPositionTabbedDlgC::StatusPositionTabbedDlgC(GPSStatusPositionControllerC* controller)
{
    SetCaptionTok(STATUS_CAPTION_TOK);
    SetTitleTok(POSITION_TITLE_TOK);
    SetHelpTok(POSITION_HELP_TOK);
    AddPage(new StatusPositionDlgC(controller), TT_POSITION_TOK);
    if (controller->IsRover())
        AddPage(new StatusBaselineDlgC(controller), TT_BASELINE_TOK);
    // A reference station stands still: it has no page for the speed.
    if (!controller->IsRtmeOutConfigured() && !IsTotalStation())
        AddPage(new StatusSpeedDlgC(controller), TT_SPEED_TOK);
    if (controller->IsRover()) {
        auto* const map = new StatusMapDlgC(controller);
        AddPage(map, T_DM_MAP_TOK);
        controller->SetMapDialog(map);
    }
}

// Pages

PositionPageC::PositionPageC(const GPSStatusPositionControllerC* controller)
    : StatusPageC(POSITION_TITLE_TOK), m_poSource(controller)
{
}

void PositionPageC::AddQuality()
{
    m_poPlaceQuality = AddLine(POSITION_QUALITY_TOK, GUI::IC_Distance);
    m_poHeightQuality = AddLine(HEIGHT_QUALITY_TOK, GUI::IC_Distance);
}

void PositionPageC::ShowQuality(bool isKnown)
{
    const auto show = [&](GUI::ComboLineCtrlC* line, PositionC::CQKindT kind) {
        float quality = 0;
        const bool has = isKnown && Source().GetPosition().CalculateCQ(kind, quality);
        ShowDistance(line, has ? std::optional<double>(quality) : std::nullopt);
    };
    show(m_poPlaceQuality, PositionC::CQ_POSITION);
    show(m_poHeightQuality, PositionC::CQ_HEIGHT);
}

void PositionPageC::HideQuality(bool hide)
{
    m_poPlaceQuality->SetInvisible(hide);
    m_poHeightQuality->SetInvisible(hide);
}

StatusPositionDlgC::StatusPositionDlgC(const GPSStatusPositionControllerC* controller)
    : PositionPageC(controller)
{
    m_poTime = AddLine(POSITION_TIME_TOK);
    m_poLatency = AddLine(POSITION_LATENCY_TOK, GUI::IC_Value);
    m_poLatency->GetValueInputCtrl()->SetGenericUnit(StringC(0, SECONDS_UNIT_TOK));
    m_poLatency->GetValueInputCtrl()->SetDecimalPlaces(2);
    InsertEmptyLineHalf();
    m_oCoordinates.SetCtrlState(BaseCtrlC::CS_FocusUnable);
    m_oCoordinates.AddToDialog(this);
    InsertEmptyLineHalf();
    m_poHdop = AddLine(HDOP_TOK, GUI::IC_Floating);
    m_poVdop = AddLine(VDOP_TOK, GUI::IC_Floating);
    m_poHdop->GetFloatInputCtrl()->SetDecimalPlaces(1);
    m_poVdop->GetFloatInputCtrl()->SetDecimalPlaces(1);
    AddQuality();
}

void StatusPositionDlgC::RefreshControls()
{
    const bool isValid = Source().IsMeasValid();
    const bool isNavigated = Source().GetPosition().GetCoordinateClass() == PositionC::CLASS_NAVIGATED;
    m_poHdop->SetInvisible(!isNavigated);
    m_poVdop->SetInvisible(!isNavigated);
    HideQuality(isNavigated);
    ShowDilutions(isValid);
    ShowQuality(isValid);
    if (!isValid) {
        ShowNothing(m_poTime);
        ShowNothing(m_poLatency);
        m_oCoordinates.SetEmpty();
        return;
    }
    ShowText(m_poTime, Source().GetLocalTime());
    m_poLatency->GetValueInputCtrl()->SetValueStd(Source().GetMeasData().GetLatency() / 1000.0);
    m_oCoordinates.SetPositionData(Source().GetPosition(), !std::exchange(m_bViewChosen, true));
}

void StatusPositionDlgC::ShowDilutions(bool isKnown)
{
    SDI::GPSDOPsC dilutions;
    if (isKnown && Source().GetMeasData().GetDOPs(dilutions)) {
        m_poHdop->GetFloatInputCtrl()->SetDouble(dilutions.GetHDOP());
        m_poVdop->GetFloatInputCtrl()->SetDouble(dilutions.GetVDOP());
    } else {
        ShowNothing(m_poHdop);
        ShowNothing(m_poVdop);
    }
}

StatusBaselineDlgC::StatusBaselineDlgC(const GPSStatusPositionControllerC* controller)
    : PositionPageC(controller)
{
    m_oDifference.AddToDialog(this);
    InsertEmptyLineHalf();
    m_poLength = AddLine(BASELINE_LENGTH_TOK, GUI::IC_Distance);
    InsertEmptyLineHalf();
    AddQuality();
}

void StatusBaselineDlgC::RefreshControls()
{
    const PositionC& rover = Source().GetPosition();
    const PositionC& reference = Source().GetRefPosition();
    const bool isValid = Source().IsMeasValid();
    // A navigated position is computed without the reference station, so it has no baseline.
    const bool hasBaseline =
        isValid && Source().IsRefPosValid() && rover.GetCoordinateClass() != PositionC::CLASS_NAVIGATED;
    ShowDistance(m_poLength, hasBaseline ? DistanceBetween(reference, rover) : std::nullopt);
    if (hasBaseline)
        m_oDifference.SetPositionsData(rover, reference, !std::exchange(m_bViewChosen, true));
    else
        m_oDifference.SetEmpty();
    ShowQuality(isValid);
}

StatusSpeedDlgC::StatusSpeedDlgC(const GPSStatusPositionControllerC* controller) : PositionPageC(controller)
{
    m_poHorizontal = AddLine(HORIZONTAL_SPEED_TOK, GUI::IC_Velocity);
    m_poDirection = AddLine(TRAVEL_DIRECTION_TOK, GUI::IC_AngleHz);
    const bool isMagnetic = GUI::ConfigC::Instance()->GetNorthDirectionBase() == GUI::ConfigC::NDB_Magnetic;
    m_poDirection->GetTextCtrl()->SetTextStr(StringC(0, TRAVEL_DIRECTION_TOK) + L", " +
                                             StringC(0, isMagnetic ? MAGNETIC_TOK : TRUE_TOK));
    InsertEmptyLineHalf();
    m_poVertical = AddLine(VERTICAL_SPEED_TOK, GUI::IC_Velocity);
}

void StatusSpeedDlgC::RefreshControls()
{
    SDI::VelocityC speed;
    if (!Source().IsMeasValid() || !Source().GetMeasData().GetVelocity(speed)) {
        for (GUI::ComboLineCtrlC* line : {m_poHorizontal, m_poDirection, m_poVertical})
            ShowNothing(line);
        return;
    }
    const double horizontal = std::hypot(speed.GetNorth(), speed.GetEast());
    m_poHorizontal->GetVelocityInputCtrl()->SetValueStd(horizontal);
    m_poVertical->GetVelocityInputCtrl()->SetValueStd(speed.GetUp());
    if (horizontal == 0) {
        ShowNothing(m_poDirection);
        return;
    }
    const GUI::ConfigC& units = *GUI::ConfigC::Instance();
    double bearing = MAT::SwitchMathSurveyAngle(std::atan2(speed.GetNorth(), speed.GetEast()));
    if (units.GetNorthDirectionBase() == GUI::ConfigC::NDB_Magnetic)
        bearing -= units.GetDeclinationMagnetic();
    MAT::AdjustAngle(bearing);
    m_poDirection->GetAngleHzInputCtrl()->SetValueStd(bearing);
}

// Map

StatusMapDlgC::StatusMapDlgC(const GPSStatusPositionControllerC* controller)
    : MapDialogC(controller->GetMapModel()), m_poSource(controller)
{
    SetFunctionKey(KEY_SHIFT_F4, CENTRE_KEY_TOK);
}

std::optional<GMP::Point3DC> StatusMapDlgC::PlaceOfRover() const
{
    GMP::Point3DC place;
    if (!m_poSource->IsMeasValid() ||
        !DBCommonFunctionsC::MapPosition2GeoPoint(m_poSource->GetPosition(), place))
        return {};
    return place;
}

void StatusMapDlgC::RefreshControls()
{
    if (TrackLayerC* const tracks = GetTrackLayer()) {
        if (const auto place = PlaceOfRover()) {
            tracks->MoveRover(*place);
        } else if (!m_poSource->IsMeasValid() && tracks->GetTrackedObjectCount() > 0) {
            // The track of the rover begins anew with the next position.
            tracks->RemoveTrackingObject(TrackLayerC::ROVER);
        }
    }
    MapDialogC::RefreshControls();
}

void StatusMapDlgC::OnSHF4Pressed()
{
    if (const auto place = PlaceOfRover())
        Center(*place);
}

}  // namespace FWK

#include "Status/FWK_GpsStatusSurveyRealTime.h"

#include "SensorNames.h"

#include "Framework/FWK_StatusController.h"
#include "Receiver/FWK_AntennaManagement.h"

#include "CCF_Antennas.h"
#include "CCF_Configurator.h"
#include "Tokens/Status.h"

namespace FWK {

using GUI::BaseCtrlC;

StatusRTReferenceDlgC::StatusRTReferenceDlgC(ConfigRealTimeModeModelC* model)
    : RealTimePageC(REAL_TIME_TITLE_TOK, model)
{
    m_poName = AddLine(STATION_NAME_TOK);
    m_poId = AddLine(STATION_ID_TOK, GUI::IC_Integer);
    m_poAntennaHeight = AddLine(STATION_ANTENNA_HEIGHT_TOK, GUI::IC_Distance);
    m_poAntennaHeight->GetDistanceInputCtrl()->SetDecimalPlaces(3);
    m_poCoordinatesOf = AddLine(STATION_COORDINATES_OF_TOK);
    m_oCoordinates.SetCtrlState(BaseCtrlC::CS_FocusUnable);
    m_oCoordinates.AddToDialog(this);
    m_poAntenna = AddLine(STATION_ANTENNA_TOK);
    m_poSensor = AddLine(STATION_RECEIVER_TOK);
    if (IsRover() && Model().GetInput().referenceNetwork == CCF::SERVICE_WEAVE)
        m_poFurtherStations = AddLine(P_NO_OF_AUX_REF_TOK, GUI::IC_Integer);
}

StringC StatusRTReferenceDlgC::translateSensorTypeInString(CDV::REL::eRefSensorType sensor)
{
    const auto name = std::ranges::find(SENSOR_NAMES, static_cast<int>(sensor), &SensorNameT::sensor);
    return name != std::end(SENSOR_NAMES) ? name->name : "unknown";
}

bool StatusRTReferenceDlgC::Read(StationT& station) const
{
    const CSC::CommonStatusControllerC* const status = StatusController();
    if (!status)
        return false;
    const long result =
        IsRover() ? status->getCurrentRtmeInStationInfo(station.data, station.sensor, station.antenna,
                                                        sizeof(station.antenna))
                  : status->getCurrentRtmeOutStationInfo(Model().GetRefNo(), station.data, station.sensor,
                                                         station.antenna, sizeof(station.antenna));
    return result == CPI::RC_OK;
}

StringC StatusRTReferenceDlgC::AntennaOf(const StationT& station) const
{
    const StringC sent(station.antenna);
    const int format = Model().GetRealTimeData();
    if (!IsRover())
        return sent;
    // These formats describe the antenna, which may be known here by a better name.
    CDT::FIL::AntennaT described;
    if (station.data.antennaHeightKnown && format >= RTD_Talvex && format <= RTD_Rtcm3 &&
        StatusController()->getReferenceParameters(described, nullptr) == CPI::RC_OK) {
        const auto known =
            CMN::CommonSystemAccessorC::getCommonConfigurator()->getAntennaCollection()->findByName(
                described.name);
        if (known && known->getData()->typeCode == described.typeCode)
            return ShownAntennaName(described);
    }
    return sent.IsEmpty() ? StringC(0, STATION_UNKNOWN_TOK) : sent;
}

void StatusRTReferenceDlgC::RefreshControls()
{
    StationT station;
    if (Read(station))
        ShowStation(station);
    else
        ShowNoStation();
}

void StatusRTReferenceDlgC::ShowStation(const StationT& station)
{
    constexpr std::uint16_t ID_BITS = 0x1FFF;
    const CDV::REL::RtmeInReferenceStationT& data = station.data;
    ShowText(m_poName, StringC(data.name));
    m_poId->GetIntegerInputCtrl()->SetLong(data.id & ID_BITS);
    if (data.antennaHeightKnown || !IsRover())
        m_poAntennaHeight->GetDistanceInputCtrl()->SetValueStd(data.antennaHeight);
    else
        ShowNothing(m_poAntennaHeight);
    ShowText(m_poCoordinatesOf, data.coordinatesKind == 0 ? STATION_MARKER_TOK : STATION_PHASE_CENTRE_TOK);
    using CrsT = SDI::CoordinateReferenceSystemC;
    m_oCoordinates.SetPositionData(
        {CrsT(CrsT::SYSTEM_CARTESIAN, CrsT::DATUM_WGS84, CrsT::HEIGHT_ELLIPSOIDAL), {data.x, data.y, data.z}},
        !std::exchange(m_bViewChosen, true));
    ShowText(m_poAntenna, AntennaOf(station));
    ShowText(m_poSensor, translateSensorTypeInString(station.sensor));
    if (!m_poFurtherStations)
        return;
    std::uint16_t stations = 0;
    if (StatusController()->getRtmeInNumAuxStations(stations) == CPI::RC_OK)
        m_poFurtherStations->GetIntegerInputCtrl()->SetLong(stations);
    else
        ShowNothing(m_poFurtherStations);
}

void StatusRTReferenceDlgC::ShowNoStation()
{
    for (GUI::ComboLineCtrlC* line : {m_poName, m_poId, m_poAntennaHeight, m_poCoordinatesOf, m_poAntenna,
                                      m_poSensor, m_poFurtherStations})
        if (line)
            ShowNothing(line);
    m_oCoordinates.SetEmpty();
}

}  // namespace FWK

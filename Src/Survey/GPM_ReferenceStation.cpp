/*
 * Stores the reference station in the measurement job and reports to the status controller which
 * point it became. A notification, or the constructor for a station already known, leads to
 * OnRefStationData, which reads the station, settles its point id, writes the record and passes on
 * the outcome. CheckComplete stores nothing: it asks the user when the station has no name.
 */
#include "Survey/GPM_ReferenceStation.h"

#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_StatusController.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobHelper.h"
#include "Points/FWK_PointsOfId.h"
#include "Points/FWK_UnknownBsPoint.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"

namespace GPM {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;
using StationT = ODM::DbGpsReferenceStationC;

constexpr unsigned short EVENT_NO_CHANGE = 1;
/** Handed over in place of a unique id, it lets a station that the job knows keep its point id. */
constexpr unsigned long KEEP_POINT_ID = 255;
// Keeps the low 13 bits, 0 to 8191: an id of 8197 gives 5, hence the point id "GPS-Ref 05".
constexpr unsigned NUMBER_BITS = 0x1FFF;

bool AreCorrectionsConfigured()
{
    return CMN::CommonSystemAccessorC::getCommonConfigurator()->isRtmeInConfigured();
}

StationT RecordOf(const CDV::REL::RefStationDataT& data)
{
    StationT station;
    station.SetReferenceId(data.id);
    station.SetReferencePositionType(StationT::ReferencePositionTypeT(data.coordinatesKind));
    station.SetMeasuringPoint(StationT::ReferencePositionTypeT(data.measuringPoint));
    station.SetCoordinateReferenceSystem(
        {CrsT::SYSTEM_CARTESIAN, CrsT::DATUM_WGS84, CrsT::HEIGHT_ELLIPSOIDAL});
    station.SetCoordinates({data.x, data.y, data.z});
    station.SetAntennaHeight(data.antennaHeight);
    station.SetAntennaName(data.antennaName);
    station.SetAntennaType(data.antennaType);
    station.SetAntennaMeasType(data.antennaMeasurementType);
    station.ModifyStatus(data.status, 0);
    return station;
}

}  // namespace

ReferenceStationC::ReferenceStationC()
{
    m_oObserver.AttachHandle(FWK::StatusController()->getRefStationDataSubject());
    // Data that came before the observer was attached are fetched here; code 0 passes the
    // handler's test for no change.
    if (AreCorrectionsConfigured())
        OnRefStationData(0, 0);
}

void ReferenceStationC::OnRefStationData(unsigned short code, unsigned long)
{
    SDI::PositionC position;
    CDV::REL::RefStationDataT data;
    if (code == EVENT_NO_CHANGE || FWK::StatusController()->getRefStationData(position, data) != RC_OK)
        return;
    // A name that fills its whole array has no closing zero, so the length is bounded by the
    // array.
    StringC pointId = FWK::PointIdOf(std::string(data.name, strnlen(data.name, std::size(data.name))));
    unsigned long uniqueId = 0;
    if (pointId.IsEmpty()) {
        pointId.Format(L"GPS-Ref %02d", data.id & NUMBER_BITS);
        uniqueId = KEEP_POINT_ID;
    }
    FWK::JobHelperC job;
    // The database is used only once the job is open; if either step fails, the station counts as
    // not stored.
    const bool isStored = job.Open(FWK::JobHelperC::JUT_MeasJob) &&
                          FWK::DBCommonFunctionsC::ManageGpsReferenceStation(
                              position, RecordOf(data), job.GetDatabase(), pointId, uniqueId);
    // Without a record in this job the receiver gets 0: it may still have the number from another job.
    FWK::StatusController()->setReferenceDbInfo(data.stationNumber, isStored ? uniqueId : 0,
                                                pointId.ToNarrow().c_str());
}

bool ReferenceStationC::CheckComplete()
{
    SDI::PositionC position;
    CDV::REL::RefStationDataT data;
    // The name is read only after the data have arrived. Without corrections or data, or with a
    // name, there is nothing to ask.
    if (!AreCorrectionsConfigured() || FWK::StatusController()->getRefStationData(position, data) != RC_OK ||
        data.name[0] != 0)
        return true;
    FWK::UnknownBsPointCheckLockC lock;
    lock.Activate();
    return FWK::ShowMessage(FWK::MsgDefC(FWK::MSG_REFERENCE_INCOMPLETE)) != GUI::MessageDialogC::MR_NO;
}

}  // namespace GPM

/*
 * Ties the simulated total station to the setups kept in the job. The instrument measures in its
 * own local plane; Station gives its place by the setup in force, or in the local plane when there
 * is none, and PlaceBySetup carries a measured position from one to the other. CreateSetup stores
 * a setup with a new station point, and GoBackToSetup deletes setups until a former one is in
 * force again. The setup is read anew from the job whenever it is needed; the only state kept here
 * is the flag for GNSS mode.
 */
#include "TotalStation.h"

#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_MessageInfo.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_SetupInForce.h"
#include "Jobs/FWK_TransactionManager.h"

#include "GUI_Edit.h"
#include "MAT.h"
#include "ODM/Points.h"
#include "SIM_Instrument.h"
#include "SIM_Receiver.h"
#include "Tokens/Sensors.h"

using SDI::PositionC;

namespace {

/** Radians. */
constexpr double INCLINATION_LIMIT = 0.1 * 3.14159265358979323846 / 180;

bool s_bGnssMode = false;

/** The station without a setup: in the plane coordinates in which the instrument is simulated. */
StationT LocalStation()
{
    using CrsT = SDI::CoordinateReferenceSystemC;
    const auto& place = TotalStation().station();
    StationT station;
    // The ordinates go north, east, height, so the second one is the easting that CreateStation
    // shifts.
    station.ground = {{CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_ORTHOMETRIC},
                      {place.north, place.east, place.height}};
    station.setup.SetInstrumentHeight(TotalStation().instrumentHeight());
    return station;
}

StringC StationId(int number) { return StringC().Format(L"STN%d", number); }

ODM::DbTechnicalPointC* CreateStation(ODM::DbDatabaseC* job)
{
    // Added to the easting once for each number below the station's own: STN1 stays at the
    // simulated place, STN3 lies 2000 further east.
    constexpr double APART = 1000;
    int number = 1;
    // Takes the lowest free number: with STN1 and STN3 in the job the new station becomes STN2.
    while (!FWK::DBCommonFunctionsC::GetAbstractPoint(StationId(number), job).IsNull())
        ++number;
    auto* const named = ODM::DbAbstractPointC::CreateAbstractPoint(job);
    named->SetPointId(StationId(number));
    auto* const station = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
    station->SetAbstractPoint(named);
    PositionC position = LocalStation().ground;
    // Without a setup nobody knows how two stations lie to each other: their points do not lie over each
    // other.
    position.SetCoords({position.GetOrd1(), position.GetOrd2() + APART * (number - 1), position.GetOrd3()});
    position.SetCoordinateClass(PositionC::CLASS_REFERENCE);
    position.SetCoordinateSubClass(PositionC::SUBCLASS_FULL);
    position.SetInstrumentGroup(PositionC::GROUP_TPS);
    station->SetPosition(position);
    station->SetTimeStamp(GUI::EditTimeCtrlC::GetActualTime());
    return station;
}

}  // namespace

SIM::TotalStationC& TotalStation() { return SIM::InstrumentC::Instance().totalStation(); }

StationT Station()
{
    const auto setup = TotalStationCommandC().GetOptoInstrumentSetupRef();
    // Stays the answer when no setup is in force. Otherwise both parts are replaced together, so
    // that ground and instrument height belong to the same setup.
    StationT station = LocalStation();
    if (!setup.IsNull()) {
        FWK::TransactionManagerC::Read([&] {
            station = {FWK::PlaceOfSetup(setup->GetStationTechPoint()->GetPosition()),
                       setup->GetOptoSetupData()};
        });
    }
    return station;
}

// Works out the sight from the local station to the measured point, then lays it off from the
// station of the setup, with the azimuth correction of that setup.
PositionC PlaceBySetup(const PositionC& measured)
{
    const StationT local = LocalStation();
    const StationT station = Station();
    SDI::OptoMeasDataC sight;
    MAT::Inverse(sight, local.ground, measured);
    // The setup may hold another instrument height than the simulation has now. With 1.6 in the
    // setup and 1.5 in the simulation the height difference grows by 0.1; without a setup the two
    // are equal and cancel out.
    sight.SetHeightDiff(sight.GetHeightDiff() + station.setup.GetInstrumentHeight() -
                        local.setup.GetInstrumentHeight());
    PositionC place = measured;
    MAT::Traverse(station.ground, sight, place, station.setup.GetDeltaAzimuthCorrection(),
                  station.setup.GetInstrumentHeight());
    return place;
}

ODM::DbOptoInstrumentSetupRefC CreateSetup(ODM::DbDatabaseC* job)
{
    auto* const setup = ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(job);
    setup->SetOptoSetupData(LocalStation().setup);
    setup->SetStationTechPoint(CreateStation(job));
    return setup;
}

namespace {

void DeleteSetup(ODM::DbDatabaseC* job, ODM::DbOptoInstrumentSetupRefC setup)
{
    // Applications let go of the setup first, or they would refer to an object that is gone.
    ODM::DbApplicationIteratorC application;
    const ODM::DbApplicationExtentC applications(job);
    for (applications.SetupIterator(application); application.Not_done(); application.Advance())
        if (application.GetElement()->GetInstrumentSetup() == setup)
            application.GetElement()->SetInstrumentSetup({});
    // Fetched before the setup is deleted, because the station is reached through it.
    ODM::DbTechnicalPointRefC station = setup->GetStationTechPoint();
    setup.DeleteObject();
    // Lines that the user has drawn there lose their corner. Then the id is free for the next station.
    if (FWK::DBCommonFunctionsC::DeleteTechPoint(job, station, false) == FWK::DBCommonFunctionsC::OD_Deleted)
        station.DeleteObject();
}

}  // namespace

bool GoBackToSetup(ODM::DbDatabaseC* job, const ODM::DbOptoInstrumentSetupRefC& former)
{
    // Each deletion changes which setup is in force, so it is asked for again every time. With
    // setups A, B and C made in that order and A as the former one, C goes, then B, and the loop
    // stops at A. A null former one clears them all.
    return FWK::TransactionManagerC::Write([&] {
        for (auto last = FWK::SetupInForce(job); !last.IsNull() && !(last == former);
             last = FWK::SetupInForce(job))
            DeleteSetup(job, last);
    });
}

ODM::DbInstrumentInfoRefC TotalStationCommandC::GetInstrumentInfoRef()
{
    FWK::JobHelperC helper;
    ODM::DbDatabaseC* const asked = GetInstrumentInfoQueryJob();
    ODM::DbDatabaseC* const job = asked ? asked : helper.Open(FWK::JobHelperC::JUT_MeasJob);
    ODM::DbInstrumentInfoRefC instrument;
    if (job) {
        // Writes even for a lookup, because the first request in a job creates the record. Without
        // a job nothing is created.
        FWK::TransactionManagerC::Write([&] {
            instrument = ODM::DbInstrumentInfoExtentC(job).SelectElement(nullptr);
            if (instrument.IsNull())
                instrument = ODM::DbInstrumentInfoC::CreateInstrumentInfo(job);
        });
    }
    return instrument;
}

ODM::DbOptoInstrumentSetupRefC TotalStationCommandC::GetOptoInstrumentSetupRef()
{
    FWK::JobHelperC job;
    return FWK::SetupInForce(job.Open(FWK::JobHelperC::JUT_MeasJob));
}

void TotalStationCommandC::SetSystemRamSetupData(const SDI::OptoSetupDataC& data)
{
    // Without a setup the data are dropped, and Station goes on giving the simulated values.
    const auto setup = GetOptoInstrumentSetupRef();
    if (!setup.IsNull())
        FWK::TransactionManagerC::Write([&] { setup->SetOptoSetupData(data); });
}

StringC StationOnMapC::GetStationID() const
{
    const auto setup = TotalStationCommandC().GetOptoInstrumentSetupRef();
    return setup.IsNull() ? StringC() : FWK::DBCommonFunctionsC::GetPointId(setup->GetStationTechPoint());
}

bool TotalStationCommandC::CheckCompensator(bool tell)
{
    // Tilt counts in both directions and the limit itself still passes. 0.1 degree is about
    // 0.00175 radians, so 0.001 is level and -0.002 is not.
    const bool isLevel = std::abs(TotalStation().inclination()) <= INCLINATION_LIMIT;
    if (!isLevel && tell) {
        ShowMessageBox(FWK::MsgInfoC::eMsgTypeWarning, FWK::MSG_NOT_LEVEL,
                       FWK::MsgInfoC(StringC(0, NOT_LEVEL_TOK)));
    }
    return isLevel;
}

long RemoteBatteriesC::Execute()
{
    // The remote instrument is simulated with one battery in.
    inUse = 1;
    batteries[0] = {true, 80};
    return 0;
}

long HasGnssAntennaC::Execute() { return SIM::InstrumentC::Instance().receiver().hasAntenna(); }

void SetGnssMode(bool on) { s_bGnssMode = on; }

bool IsGnssMode() { return s_bGnssMode; }

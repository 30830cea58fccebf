#include "TotalStation.h"

#include "Framework/FWK_MessageInfo.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_TransactionManager.h"

#include "GUI_Edit.h"
#include "MAT.h"
#include "ODM/Points.h"
#include "SIM_Instrument.h"
#include "SIM_Receiver.h"
#include "Tokens/Sensors.h"

using SDI::PositionC;

namespace {

constexpr unsigned long BOX_NOT_LEVEL = 1740;
/** Radians. */
constexpr double INCLINATION_LIMIT = 0.1 * 3.14159265358979323846 / 180;
/** The instrument stands where it stood. */
constexpr double SAME_PLACE = 0.01;

bool s_bGnssMode = false;

/** The first or the last one that was stored; null when there is none. */
template <class Object>
ODM::RefC<Object> FindOne(const ODM::DbDatabaseC* job, ODM::SortorderEnumT order)
{
    const ODM::SortCriterionC<Object> byId(order, 0);
    return ODM::ExtentC<Object>(job).SelectElement(nullptr, &byId);
}

bool IsHere(const ODM::DbOptoInstrumentSetupRefC& setup)
{
    const auto point = setup.IsNull() ? ODM::DbTechnicalPointRefC() : setup->GetStationTechPoint();
    return !point.IsNull() && !(point->GetStatus() & ODM::DbTechnicalPointC::ST_Deleted) &&
           MAT::SamePosition(point->GetPosition(), StationPosition(), PositionC::CQ_BOTH, 0, SAME_PLACE,
                             SAME_PLACE) == MAT::WITH_HEIGHT;
}

StringC FreeStationId(const ODM::DbDatabaseC* job)
{
    StringC id;
    int number = 0;
    do {
        id.Format(L"STN%d", ++number);
    } while (!FWK::DBCommonFunctionsC::GetAbstractPoint(id, job).IsNull());
    return id;
}

ODM::DbTechnicalPointC* CreateStation(ODM::DbDatabaseC* job)
{
    const StringC id = FreeStationId(job);
    auto* const named = ODM::DbAbstractPointC::CreateAbstractPoint(job);
    named->SetPointId(id);
    auto* const station = ODM::DbTechnicalPointC::CreateTechnicalPoint(job);
    station->SetAbstractPoint(named);
    PositionC position = StationPosition();
    position.SetCoordinateClass(PositionC::CLASS_REFERENCE);
    position.SetCoordinateSubClass(PositionC::SUBCLASS_FULL);
    position.SetInstrumentGroup(PositionC::GROUP_TPS);
    station->SetPosition(position);
    station->SetTimeStamp(GUI::EditTimeCtrlC::GetActualTime());
    return station;
}

}  // namespace

SIM::TotalStationC& TotalStation() { return SIM::InstrumentC::Instance().totalStation(); }

PositionC StationPosition()
{
    using CrsT = SDI::CoordinateReferenceSystemC;
    const auto& station = TotalStation().station();
    return {{CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, CrsT::HEIGHT_ORTHOMETRIC},
            {station.north, station.east, station.height}};
}

ODM::DbOptoInstrumentSetupRefC SetupInJob(const ODM::DbDatabaseC* job)
{
    const auto last = FindOne<ODM::DbOptoInstrumentSetupC>(job, ODM::SO_Descending);
    return IsHere(last) ? last : ODM::DbOptoInstrumentSetupRefC();
}

ODM::DbOptoInstrumentSetupRefC CreateSetup(ODM::DbDatabaseC* job)
{
    auto* const setup = ODM::DbOptoInstrumentSetupC::CreateOptoInstrumentSetup(job);
    SDI::OptoSetupDataC data;
    data.SetInstrumentHeight(TotalStation().instrumentHeight());
    setup->SetOptoSetupData(data);
    setup->SetStationTechPoint(CreateStation(job));
    return setup;
}

ODM::DbInstrumentInfoRefC TotalStationCommandC::GetInstrumentInfoRef()
{
    FWK::JobHelperC helper;
    ODM::DbDatabaseC* const asked = GetInstrumentInfoQueryJob();
    ODM::DbDatabaseC* const job = asked ? asked : helper.Open(FWK::JobHelperC::JUT_MeasJob);
    ODM::DbInstrumentInfoRefC instrument;
    if (job) {
        FWK::TransactionManagerC::Write([&] {
            instrument = FindOne<ODM::DbInstrumentInfoC>(job, ODM::SO_Ascending);
            if (instrument.IsNull())
                instrument = ODM::DbInstrumentInfoC::CreateInstrumentInfo(job);
        });
    }
    return instrument;
}

ODM::DbOptoInstrumentSetupRefC TotalStationCommandC::GetOptoInstrumentSetupRef()
{
    FWK::JobHelperC job;
    ODM::DbOptoInstrumentSetupRefC setup;
    if (job.Open(FWK::JobHelperC::JUT_MeasJob)) {
        FWK::TransactionManagerC::Read(
            [&] { setup = FindOne<ODM::DbOptoInstrumentSetupC>(job.GetDatabase(), ODM::SO_Descending); });
    }
    return setup;
}

StringC StationOnMapC::GetStationID() const
{
    const auto setup = TotalStationCommandC().GetOptoInstrumentSetupRef();
    StringC id;
    FWK::TransactionManagerC::Read([&] {
        if (IsHere(setup))
            id = setup->GetStationTechPoint()->GetAbstractPoint()->GetPointId();
    });
    return id;
}

bool TotalStationCommandC::CheckCompensator(bool tell)
{
    const bool isLevel = std::abs(TotalStation().inclination()) <= INCLINATION_LIMIT;
    if (!isLevel && tell) {
        ShowMessageBox(FWK::MsgInfoC::eMsgTypeWarning, BOX_NOT_LEVEL,
                       FWK::MsgInfoC(StringC(0, NOT_LEVEL_TOK)));
    }
    return isLevel;
}

long RemoteBatteriesC::Execute()
{
    // It stands beside the instrument and has one battery in.
    inUse = 1;
    batteries[0] = {true, 80};
    return 0;
}

long HasGnssAntennaC::Execute() { return SIM::InstrumentC::Instance().receiver().hasAntenna(); }

void SetGnssMode(bool on) { s_bGnssMode = on; }

bool IsGnssMode() { return s_bGnssMode; }

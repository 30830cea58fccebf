#pragma once

#include "Framework/FWK_ChildrenCommand.h"
#include "Map/FWK_SurveyPointLayer.h"
#include "Status/FWK_BatteryStatus.h"

#include "ODM/TotalStation.h"
#include "SIM_TotalStation.h"

/** The simulated total station of this instrument. */
SIM::TotalStationC& TotalStation();

struct StationT {
    /** The place on the ground under the instrument, in the grid of the job. */
    SDI::PositionC ground;
    SDI::OptoSetupDataC setup;
};
/** The station from which all measured points are computed: that of the setup in force in the job in use.
 * Without a setup it has local coordinates. */
StationT Station();

/** Turns a position that was measured from the local coordinates into the one that the setup in force gives.
 */
SDI::PositionC PlaceBySetup(const SDI::PositionC& measured);

/** Makes a setup at the local coordinates, and its station point. To be called in a transaction that writes.
 */
ODM::DbOptoInstrumentSetupRefC CreateSetup(ODM::DbDatabaseC* job);
/** Deletes the setups made since the former one, and their station points: the former one is in force again.
 * Nothing that was measured from them may be left. False when the memory refuses; the user was told. */
bool GoBackToSetup(ODM::DbDatabaseC* job, const ODM::DbOptoInstrumentSetupRefC& former);

/** What the rest of the system asks of the total station. */
class TotalStationCommandC : public FWK::ChildrenCommandC {
public:
    long Execute() override { return 0; }
    ODM::DbInstrumentInfoRefC GetInstrumentInfoRef() override;
    ODM::DbOptoInstrumentSetupRefC GetOptoInstrumentSetupRef() override;
    /** The job keeps these data, as a part of the setup. */
    SDI::OptoSetupDataC GetSystemRamSetupData() override { return Station().setup; }
    void SetSystemRamSetupData(const SDI::OptoSetupDataC& data) override;
    SDI::PositionC GetOptoStationPosition() override { return Station().ground; }
    bool CheckCompensator(bool tell) override;
};

/** Where the maps show the instrument. */
class StationOnMapC : public FWK::MapCommandC {
public:
    StringC GetStationID() const override;
    SDI::PositionC GetStationPosition() const override { return Station().ground; }
};

class RemoteBatteriesC : public FWK::RemoteInstrumentBatteryStatusCmdC {
public:
    long Execute() override;
};

/** Answers 1 while the GNSS antenna is on the instrument. */
class HasGnssAntennaC : public UTL::CommandI {
public:
    long Execute() override;
};

// GNSS mode: the receiver takes the place of the total station

void SetGnssMode(bool on);
bool IsGnssMode();

template <bool on>
class GnssModeC : public UTL::CommandI {
public:
    long Execute() override
    {
        SetGnssMode(on);
        return 0;
    }
};

class IsGnssModeOnC : public UTL::CommandI {
public:
    long Execute() override { return IsGnssMode(); }
};

#pragma once

#include "Framework/FWK_ChildrenCommand.h"
#include "Map/FWK_SurveyPointLayer.h"
#include "Status/FWK_BatteryStatus.h"

#include "ODM/TotalStation.h"
#include "SIM_TotalStation.h"

/** The instrument's own total station. */
SIM::TotalStationC& TotalStation();

struct StationT {
    /** Under the instrument, in the grid of the job. */
    SDI::PositionC ground;
    SDI::OptoSetupDataC setup;
};
/** By the setup in force of the job in use, which all that is measured is computed from. Without one it gets
 * local coordinates. */
StationT Station();

/** What was measured from the local coordinates, as the setup in force has it. */
SDI::PositionC PlaceBySetup(const SDI::PositionC& measured);

/** At the local coordinates, with its station point; needs a transaction that writes. */
ODM::DbOptoInstrumentSetupRefC CreateSetup(ODM::DbDatabaseC* job);

/** What the rest of the system asks of the total station. */
class TotalStationCommandC : public FWK::ChildrenCommandC {
public:
    long Execute() override { return 0; }
    ODM::DbInstrumentInfoRefC GetInstrumentInfoRef() override;
    ODM::DbOptoInstrumentSetupRefC GetOptoInstrumentSetupRef() override;
    /** The job keeps them, with the setup. */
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

/** 1 while the GNSS antenna is on the instrument. */
class HasGnssAntennaC : public UTL::CommandI {
public:
    long Execute() override;
};

// The receiver takes the place of the total station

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

#pragma once

#include "ODM/TotalStation.h"
#include "SDI_Measurement.h"
#include "SDI_Position.h"
#include "UTL_Command.h"

#include <memory>

namespace FWK {

/**
 * The way to the total-station side of the instrument: command CMD_CHILDREN, made by a sensor application.
 * Without it, or with an object of another class, callers go on as these neutral answers say.
 */
class ChildrenCommandC : public UTL::CommandI {
public:
    /** The one of this instrument, ready to be asked; null without a total station. */
    static std::unique_ptr<ChildrenCommandC> OfTotalStation();

    /** 0 when there is a total station; only then its setup may be asked. */
    long Execute() override { return 1; }

    /** The instrument as that job knows it. */
    ODM::DbInstrumentInfoRefC GetJobInstrumentInfoRef(ODM::DbDatabaseC* job)
    {
        m_poQueryJob = job;
        auto instrument = GetInstrumentInfoRef();
        m_poQueryJob = nullptr;
        return instrument;
    }

    /** Null references without a setup. */
    virtual ODM::DbInstrumentInfoRefC GetInstrumentInfoRef() { return {}; }
    virtual ODM::DbOptoInstrumentSetupRefC GetOptoInstrumentSetupRef() { return {}; }

    /** Of the setup in force, which is the one stored last in the job in use: store yours first. */
    virtual SDI::OptoSetupDataC GetSystemRamSetupData() { return {}; }
    virtual void SetSystemRamSetupData(const SDI::OptoSetupDataC&) {}

    virtual SDI::PositionC GetOptoStationPosition() { return {}; }

    /** A setup has begun in the job (null: in any) and is not finished. */
    virtual bool HasOpenSetupSession(ODM::DbDatabaseC*) { return false; }

    /** Set the correction of distances, for the given or the own station; false when that failed. */
    virtual bool ComputeOptoAutoGeometricPPM(const SDI::PositionC&) { return true; }
    virtual bool ComputeOptoAutoGeometricPPM() { return true; }

    /** Whether the instrument stands upright enough to measure; true lets it tell the user why not. */
    virtual bool CheckCompensator(bool) { return true; }

    /** State of the automatic target recognition. */
    virtual unsigned short GetOptoAutState() const { return 0; }

    virtual bool IsSensorConnected() { return true; }

protected:
    /** The job that GetInstrumentInfoRef is asked about; null: the one in use. */
    ODM::DbDatabaseC* GetInstrumentInfoQueryJob() const { return m_poQueryJob; }

private:
    ODM::DbDatabaseC* m_poQueryJob = nullptr;
};

}  // namespace FWK

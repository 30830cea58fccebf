#pragma once

#include "ODM/TotalStation.h"
#include "SDI_Measurement.h"
#include "SDI_Position.h"
#include "UTL_Command.h"

#include <memory>

namespace FWK {

/**
 * Questions about the total station. The add-on library of its sensor registers a derived class as the
 * command CMD_CHILDREN. Without it, callers go on as if they had the neutral answers of this class.
 */
class ChildrenCommandC : public UTL::CommandI {
public:
    /** The command of this instrument, to be asked at once; null without a total station. */
    static std::unique_ptr<ChildrenCommandC> OfTotalStation();

    /** 0 when there is a total station; only then its setup may be asked. */
    long Execute() override { return 1; }

    /** The record of the total station in the given job; null: in the job in use. */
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

    /** Data of the setup in force: the one stored last in the job in use. A program stores its setup in the
     * job before it sets the data here. */
    virtual SDI::OptoSetupDataC GetSystemRamSetupData() { return {}; }
    virtual void SetSystemRamSetupData(const SDI::OptoSetupDataC&) {}

    virtual SDI::PositionC GetOptoStationPosition() { return {}; }

    /** Whether a setup has begun in the job (null: in any) and is not finished. */
    virtual bool HasOpenSetupSession(ODM::DbDatabaseC*) { return false; }

    /** Compute the geometric correction of distances (ppm), for the given station or for the instrument's
     * own, and set it. False when that fails. */
    virtual bool ComputeOptoAutoGeometricPPM(const SDI::PositionC&) { return true; }
    virtual bool ComputeOptoAutoGeometricPPM() { return true; }

    /** Whether the instrument stands upright enough to measure. With true the command tells the user when it
     * does not. */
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

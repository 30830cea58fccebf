#pragma once

#include "ODM/Database.h"
#include "ODM/TotalStation.h"

namespace FWK {

/**
 * Brings a job in line with a total-station setup whose place or orientation is known anew. The update is
 * stored as a whole or not at all.
 */
class SetupUpdateHelperC {
public:
    /** What UpdateSetup answers. */
    enum ResultT : long { RES_Updated = 0, RES_Failed = 6 };

    SetupUpdateHelperC(ODM::DbDatabaseC* job, const ODM::DbOptoInstrumentSetupRefC& setup)
        : m_poJob(job), m_oSetup(setup)
    {
    }
    virtual ~SetupUpdateHelperC() = default;

    /** Where the instrument stands, and the angle in radians that, added to a measured horizontal angle,
     * gives its azimuth. */
    void SetUpdateParameter(const SDI::PositionC& station, double orientationCorrection);

    virtual long UpdateSetup() = 0;

    // What the job has of the setup

    std::vector<ODM::DbOptoMeasurementRefC> GetMeasurmentsUsingSetup() const;
    /** The offset points that were stored beside auto points. */
    std::vector<ODM::DbTechnicalPointRefC> GetAutoLogOffsetPoints() const;

protected:
    /** Job, setup and place are known. */
    bool CanUpdate() const;

    ODM::DbDatabaseC* m_poJob;
    ODM::DbOptoInstrumentSetupRefC m_oSetup;
    SDI::PositionC m_oStation;
    double m_dCorrection = 0;
};

/**
 * Computes the measured points again, and moves with them the offset points, the means and the lines and
 * areas that were begun during the setup. The setup itself stays: the caller gives it its new orientation.
 */
class UnknownBacksightUpdaterC : public SetupUpdateHelperC {
public:
    using SetupUpdateHelperC::SetupUpdateHelperC;
    /** The point with known coordinates that gave the orientation: it stays where it is. */
    void SetKnownPoint(const ODM::DbTechnicalPointRefC& point) { m_oKnown = point; }
    /** Setups made later follow when they stand on points that have moved, or aim at them. */
    long UpdateSetup() override;
    /** Updates this setup alone. Needs a transaction that writes. */
    void Recompute();

private:
    ODM::DbTechnicalPointRefC m_oKnown;
};

/**
 * For add-on applications: after a resection the distances get the new scale and the angles the orientation
 * correction, then everything is computed again.
 */
class ResectionUpdaterC : public UnknownBacksightUpdaterC {
public:
    using UnknownBacksightUpdaterC::UnknownBacksightUpdaterC;

    /**
     * Uses only the current corrections, and the job must have them on record. The former ones are taken from
     * each measurement.
     */
    virtual long UpdateSetup(const SDI::OptoCorrectionDataC& former, const SDI::OptoCorrectionDataC& current);

private:
    using UnknownBacksightUpdaterC::UpdateSetup;

    void correct(ODM::DbOptoMeasurementC& measurement, const SDI::OptoCorrectionDataC& current);
    /** The record of the job with these values, made when there is none. */
    ODM::DbOptoCorrectionRefC recordOf(const SDI::OptoCorrectionDataC& corrections);

    std::vector<ODM::DbOptoCorrectionRefC> m_voRecords;
};

}  // namespace FWK

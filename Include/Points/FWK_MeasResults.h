#pragma once

#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "PointEntry/FWK_SurveyModel.h"
#include "Points/FWK_AverageHelper.h"

namespace FWK {

/**
 * One measurement on its way into the measurement job. Who measures gives it the survey model, the
 * application and the time, and calls Store; afterwards it tells what was written and how the point was
 * averaged.
 */
class MeasResultsC : public GUI::ModelHandlerC {
public:
    using SensorPlatformT = AppSystemInfoC::SensorPlatformT;
    using AveragingStateT = ODM::DbJobC::AveragingModeEnumT;
    using CoordinateSourceT = SDI::PositionC::CoordinateSourceEnumT;

    /** Stores points of the instrument's own sensor. */
    MeasResultsC() = default;

    /**
     * Writes the point with all that belongs to it: measurement, notes, code, lines and areas. All of it or
     * nothing. The user may be asked for the rest of the code; they are told of errors.
     */
    virtual bool Store();
    /** Who goes back to a line or area by its code sees before what it has, and can end its spline. */
    void ShowLine() const;

    // What was written last; null before

    const ODM::DbTechnicalPointRefC& GetTechPointRef() const { return m_oPoint; }
    const ODM::DbPointResultRefC& GetPointResultRef() const { return m_oResult; }
    /** The last store was refused because another one was not finished. */
    bool IsStoreBusy() const { return m_bStoreBusy; }
    /** The last store was refused because the user did not fill in what the code requires. */
    bool IsTakenBack() const { return m_bTakenBack; }

    // What goes with the point

    const ODM::DbApplicationRefC& GetApplication() const { return m_oApplication; }
    virtual void SetApplication(const ODM::DbApplicationRefC& application);
    /** Days. */
    virtual double GetTimeStamp() const { return m_dTimeStamp; }
    virtual void SetTimeStamp(double days) { m_dTimeStamp = days; }
    /** Of a code stored with the point; 0 is now. */
    UTL_FIELD(double, TimeStampCode, 0)
    UTL_FIELD(CoordinateSourceT, ApplicationSource, {})
    UTL_FIELD(SensorPlatformT, SensorType, AppSystemInfoC::GetInstrumentType())
    unsigned long GetTechPntStatus() const { return m_ulStatus; }
    void ModifyTechPntStatus(unsigned long set, unsigned long clear)
    {
        m_ulStatus = (m_ulStatus | set) & ~clear;
    }
    unsigned short GetAveragingStatus() const { return m_unAveragingStatus; }
    void ModifyAveragingStatus(unsigned short set, unsigned short clear)
    {
        m_unAveragingStatus = static_cast<unsigned short>((m_unAveragingStatus | set) & ~clear);
    }

    /** A setup that waits for this point is oriented by it. */
    void EnableUnknownBsPointCheck(bool enable) { m_bBacksightCheck = enable; }
    /** Store asks RunValidations first. */
    virtual void SetLockCheck(bool check) { m_bLockCheck = check; }

    // Averaging with earlier measurements of the point id

    /** Nothing changes while there is no measurement job. */
    void SetPointAveragingAllowed(bool allowed);
    bool IsPointAveragingAllowed() const { return m_spAverage != nullptr; }
    /** Null while it is not allowed. */
    AverageHelperC* GetAverageHelper() const { return m_spAverage.get(); }
    /** Of the last point; AM_None when it was not averaged. */
    AveragingStateT GetPointAveragingState() const { return m_eAveraging; }
    void SetPointAveragingState(AveragingStateT state);
    bool HasPointAveragingStateChanged() const { return m_bAveragingChanged; }
    /** The point lies too far from the mean. */
    bool IsPointAveragingOutOfLimit() const { return m_bOutOfLimit; }

    /** Tells in the message line that the point is stored, unless averaging has more to say. */
    virtual bool ShowPointStoreMessage();

    // Each open line or area takes the point if it is of its kind. Without a job, that of measurements.
    static LinesAreasManagerC::AddResultT AddPointToOpenLines(const ODM::DbTechnicalPointRefC& point,
                                                              const ODM::DbDatabaseC* job, bool messages);
    static LinesAreasManagerC::AddResultT AddPointToOpenAreas(const ODM::DbTechnicalPointRefC& point,
                                                              const ODM::DbDatabaseC* job, bool messages);

protected:
    SurveyModelC* GetModel() const { return static_cast<SurveyModelC*>(ModelHandlerC::GetModel()); }

    // For the measurements of a sensor, in the transaction of the store

    /** Writes what else the sensor knows of the point; false lets the store fail. */
    virtual bool StoreMeasData(ODM::DbTechnicalPointC*, bool /*repeated*/) { return true; }
    /** Fills the note of kind 2; false when there is none. */
    virtual bool WriteSeismicRecord(StringC&) { return false; }
    virtual void OnStoreFinished() {}

    virtual bool RunValidations() { return true; }

private:
    friend class PointStoreC;

    /** With the point: the mean of the id, and what the pages show of it. */
    void average(bool isFurther);

    ODM::DbTechnicalPointRefC m_oPoint;
    ODM::DbPointResultRefC m_oResult;
    ODM::DbApplicationRefC m_oApplication;
    double m_dTimeStamp = 0;
    unsigned long m_ulStatus = 0;
    unsigned short m_unAveragingStatus = 0;
    /** Copies share it. */
    std::shared_ptr<AverageHelperC> m_spAverage;
    AveragingStateT m_eAveraging = ODM::DbJobC::AM_None;
    bool m_bOutOfLimit = false;
    bool m_bAveragingChanged = false;
    bool m_bStoreBusy = false;
    bool m_bTakenBack = false;
    bool m_bBacksightCheck = true;
    bool m_bLockCheck = false;
};

}  // namespace FWK

#pragma once

#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "PointEntry/FWK_SurveyModel.h"
#include "Points/FWK_AverageHelper.h"

namespace FWK {

/**
 * One measurement on its way into the measurement job. Whoever measures gives it the survey model, the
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
    /** Shows on the page the line or area with which the entered code goes on: its values, and under Linework
     * what the next point can do there, such as end its spline. */
    void ShowLine() const;
    /** Tells the user, who has entered a value, that the open area goes on all the same, where he may expect
     * another. */
    void TellOfArea() const;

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
    /** The time of a code that is stored with the point; 0 is now. */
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

    /** When the point is stored, the user is asked whether it shall orient the setups that aimed at it before
     * its coordinates were known. */
    void EnableUnknownBsPointCheck(bool enable) { m_bBacksightCheck = enable; }
    /** With `check` Store first asks RunValidations whether the point may be stored. */
    virtual void SetLockCheck(bool check) { m_bLockCheck = check; }

    // Averaging with earlier measurements of the point id

    /** Nothing changes while there is no measurement job. */
    void SetPointAveragingAllowed(bool allowed);
    bool IsPointAveragingAllowed() const { return m_spAverage != nullptr; }
    /** Null while it is not allowed. */
    AverageHelperC* GetAverageHelper() const { return m_spAverage.get(); }
    /** How the last point was averaged; AM_None when it was not. */
    AveragingStateT GetPointAveragingState() const { return m_eAveraging; }
    void SetPointAveragingState(AveragingStateT state);
    bool HasPointAveragingStateChanged() const { return m_bAveragingChanged; }
    /** The point lies too far from the mean. */
    bool IsPointAveragingOutOfLimit() const { return m_bOutOfLimit; }

    /** Tells in the message line that the point is stored, unless averaging has more to say. */
    virtual bool ShowPointStoreMessage();

    // Add the point to each open line or area that takes such points, as its page says. Without a job, that
    // of measurements.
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

    /** Computes the mean of the point id, in the transaction of the store, and notes what the pages show of
     * it. */
    void average(bool isFurther);

    ODM::DbTechnicalPointRefC m_oPoint;
    ODM::DbPointResultRefC m_oResult;
    ODM::DbApplicationRefC m_oApplication;
    double m_dTimeStamp = 0;
    unsigned long m_ulStatus = 0;
    unsigned short m_unAveragingStatus = 0;
    /** Shared with the copies of this object. */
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

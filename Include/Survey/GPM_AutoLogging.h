#pragma once

#include "PointEntry/GPM_SurveyModel.h"
#include "Survey/FWK_AutoLogging.h"
#include "Survey/FWK_TestDataEngine.h"
#include "Survey/GPM_AnnotationInput.h"
#include "Survey/GPM_MeasResults.h"

#include "BSS_Time.h"
#include "GUI_Timer.h"

namespace GPM {

/** What the engine that stores auto points needs of its survey. */
class AutoLogSurveyI {
public:
    virtual ~AutoLogSurveyI() = default;
    /** The settings of the survey. */
    virtual void ShowConfigPanel() = 0;
    virtual void QuitSurvey() = 0;
    /** The record of the program to which the auto points belong. */
    virtual ODM::DbApplicationRefC GetApplicationRecord() const = 0;
    /** Makes the object that writes an auto point. A program that stores more with each point overrides this,
     * too: SetMeasResults is only for measured points. */
    virtual std::unique_ptr<MeasResultsC> CreateAutoPointResults() const
    {
        return std::make_unique<MeasResultsC>();
    }
};

/**
 * Stores the positions of the receiver as points, or lets the receiver's own recorder do so, as the settings
 * say. Positions that are not good enough are passed over.
 */
class GpsAutoLogEngineC : public FWK::AutoLogEngineC {
public:
    /** The survey must outlast the engine. */
    GpsAutoLogEngineC(FWK::AutoPntsConfigModelC* settings, AutoLogSurveyI* survey);
    ~GpsAutoLogEngineC() override;

    bool Start(bool resume) override;
    void Stop(bool keepOffsets) override;
    void StoreNextPosition() override;
    void ShowConfigPanel() override { m_oSurvey.ShowConfigPanel(); }
    void QuitSurvey() override { m_oSurvey.QuitSurvey(); }
    ODM::DbApplicationRefC GetApplication() const override { return m_oSurvey.GetApplicationRecord(); }

protected:
    BSS::TSK::SubjectC* GetMeasEventSubject() const override;
    void OnMeasEvent(unsigned short handle, unsigned long error) override;
    bool GetPosition(unsigned short handle, SDI::PositionC& position) const override;
    unsigned long GetMeasTime(unsigned short handle) const override;
    StoreResultT Store(unsigned short handle, const SDI::PositionC& position) override;
    void OnConfigChanged(unsigned short change, unsigned long data) override;

private:
    /** False when the measurement has no position. While the points of a job are replayed, the handle does
     * not matter. */
    bool read(unsigned short handle, SDI::PositionC& position, SDI::GPSMeasDataC& data) const;
    SDI::GPSMeasDataC measData(unsigned short handle) const;
    void takePosition(unsigned short handle);
    void OnTestData(unsigned short, unsigned long) { takePosition(0); }

    bool startRecorder();
    void stopRecorder();
    void showRecorderState();

    bool isGoodEnough(const SDI::PositionC& position) const;
    /** Called for each position that is not good enough, so that the message line says so as long as the
     * quality stays bad. */
    void onQualityExceeded();
    /** Beeps, but not so often that the beeps cannot be told apart. */
    void beep(BSS::TIM::RateC& rate) const;
    void OnTimer(unsigned short, unsigned long);
    void OnRecorderEvent(unsigned short event, unsigned long);

    AutoLogSurveyI& m_oSurvey;
    AnnotationInputC m_oNotes;
    /** Gives positions in place of the receiver, for demonstrations. */
    FWK::TestDataEngineC m_oTestData;
    GUI::TimerC m_oTimer;
    BSS::TIM::RateC m_oPointBeeps;
    BSS::TIM::RateC m_oQualityBeeps;
    bool m_bRecorderLogs = false;
    /** The last position was not good enough. */
    bool m_bQualityExceeded = false;
    OBS::ObserverListC m_oObservers;
};

}  // namespace GPM

#pragma once

#include "Framework/FWK_SensorManager.h"
#include "Points/FWK_IdGenerator.h"
#include "Survey/FWK_TestDataEngine.h"
#include "Survey/GPM_AnnotationInput.h"
#include "Survey/GPM_MeasResults.h"

#include "BSS_Time.h"
#include "CCF_Items.h"
#include "CSC_Occupation.h"
#include "GUI_MessageDialog.h"
#include "GUI_Timer.h"

namespace GPM {

class ReferenceStationC;

/**
 * Measures points with the receiver. While it is active the positions reach the survey model; F1 leads on
 * through the states of SurveyStateT: the point is occupied, the occupation stops and its position waits in
 * the model until it is stored.
 *
 * A derived class shows the states and decides what belongs to a stored point.
 */
class MeasurementGpsC : public OBS::CommandC {
public:
    MeasurementGpsC();
    MeasurementGpsC(const MeasurementGpsC&) = delete;
    MeasurementGpsC& operator=(const MeasurementGpsC&) = delete;
    ~MeasurementGpsC() override;

    virtual void SetSurveyModel(SurveyModelC* survey);
    SurveyModelC* GetSurveyModel() const { return m_spSurvey.get(); }
    /** Writes the points. */
    MeasResultsC& GetMeasResults() { return *m_upResults; }
    /**
     * A program that stores more with a point sets an object of its own, which writes in the transaction of
     * the point. The measurement owns it. For auto points such an object comes from CreateAutoPointResults.
     */
    void SetMeasResults(MeasResultsC* results);
    /** For the ids of the points, made on first use. */
    FWK::IdGeneratorC* GetIdGenerator();
    bool TogglePointIdMode() { return m_upIds && m_upIds->TogglePointIdMode(); }
    /** True when the point has no id: the user is told, and led to the input. */
    bool IsPointIdEmpty() { return !FWK::HasPointId(*m_spSurvey); }

    /** Switches the sensor on; the occupation begins at once when the settings say so. */
    virtual void ActivateMeasurement();
    /** Ends the measurement, and forgets a point that was measured and not stored, unless its occupation goes
     * on in the background. */
    virtual void DeactivateMeasurement();
    /** With true each occupation makes a reference station of the instrument instead of measuring a point. */
    void EnableReferenceMode(bool enable) { m_bReference = enable; }
    /** The next point begins with the antenna heights of the configuration set. */
    void ResetAntennaHeights();

    SurveyStateT GetSurveyState() const { return m_spSurvey ? m_spSurvey->GetSurveyState() : SS_Inactive; }
    void SetSurveyState(SurveyStateT state);
    /** What the running occupation would give if it ended now; empty before its first position. */
    SDI::PositionC GetMeanSoFar() const;

    // Each answers whether it was done; if not, the user knows why.

    virtual bool StartOccupation();
    /** Occupies whatever the settings say: with `autoStop` for this time in milliseconds, else until it is
     * stopped. */
    bool StartOccupation(unsigned long duration, bool autoStop);
    /** The state changes when the occupation has ended. */
    virtual bool StopOccupation();
    /** Gives the occupation up; the caller sets the state. */
    virtual bool AbortOccupation();
    /** Stores the point that waits. If that fails, the point goes on waiting, unless the user has given it
     * up: for its quality, or by leaving the page of the values that its code requires. */
    virtual bool Store();
    /** False when the point is worse than the limit of the quality control and the user does not take it:
     * either they refuse it, and it is given up, or they go back, and it waits. */
    virtual bool CheckCQLimit(const SDI::PositionC& position);
    /** Ends a running occupation with the positions that it has. Answers whether a point waits then. */
    bool EndOccupation();
    /** The point that waits is stored as soon as the user has nothing more to enter for it. */
    bool StoresItself() const { return m_bStoresItself; }
    /** True for a moment after a point has stored itself: whoever presses F1 now may have meant to stop the
     * occupation or to store the point, not to begin the next one. */
    bool HasJustStoredItself() const;
    /** Notes that the user is being told that the point has stored itself. As soon as they can have read it,
     * F1 is for the next point. */
    void NoteTold();
    /** Gives up the point that waits, as the user does not want it. */
    void DiscardPoint();
    /** Notes in the raw data that the occupation came to nothing. */
    virtual bool SaveCanceledPointToMdb();

    // Solve the ambiguities anew

    virtual void InitAmbKinematic();
    /** Nothing happens while a point is measured or waits; the user is told. The same holds for
     * InitAmbKnownPnt. */
    virtual void InitAmbStatic();
    /** Solves them on a point whose position is known; the position is WGS84. */
    virtual void InitAmbKnownPnt(const SDI::PositionC& position, unsigned long pointUniqueId);

    /** After a stored point: closes the survey if the settings say so. Answers whether they do. */
    virtual bool HandleEndSurvey();
    /** False when data of the reference station are missing and the user wants to wait for them. */
    static bool CheckCompleteReferenceData();

    /** Tells the receiver which job is measured: its recorder notes the points in a text file with the name
     * of the job's file. */
    static void TellJob();

    /** The record of an application to which points belong; null after an error, of which the user was told.
     */
    static ODM::DbApplicationRefC CreateApplication(const StringC& name, unsigned long domain,
                                                    unsigned long number, const SDI::VersionInfoC& version);
    /** The instrument has a receiver that measures. */
    static bool IsMeasEngineAttached();

protected:
    virtual void UpdateDisplay(SurveyStateT state) = 0;
    virtual SurveyModelC::HaloUsageT GetHaloUsage() const { return SurveyModelC::HU_Receiver; }
    virtual void OnOccupationDone(unsigned short reason, unsigned long);
    /** Called with true when positions begin to arrive, and with false when there are none any more. */
    virtual void OnPosStateChanged(bool) {}
    /** True while the user is entering something for the point: it does not store itself before they have
     * finished. */
    virtual bool IsBeingEntered() const { return false; }
    /** Called with true when a measured point begins to wait, and with false when it is stored or given
     * up. */
    virtual void OnPointWaits(bool) {}
    /** The initialisation on a known point failed, or the point measured with it was given up. */
    virtual void OnInitialisationFailed() {}
    /** The point is about to be stored; false keeps it waiting. Another point may have got its id
     * meanwhile. */
    virtual bool OnStoring() { return !m_upIds || m_upIds->GenerateNextPointIdBeforeStore(nullptr); }
    /** The point is stored, and the next one can be measured. */
    virtual void OnStored() {}
    virtual void CloseSurvey(bool /*switchOff*/) {}
    virtual void ShowMsgLine(unsigned short token);

    /** Drops all that belongs to the last point: the next one can be measured. */
    void BecomeReady();

private:
    using OccupationC = CSC::SVY::OccupationC;

    bool canOccupy();
    std::unique_ptr<OccupationC> createOccupation() const;
    std::unique_ptr<OccupationC> createReference() const;
    bool begin(std::unique_ptr<OccupationC> occupation, const SDI::GPSTimeC& time);
    void beginInitialisation(std::unique_ptr<OccupationC> occupation);
    void dropOccupation();
    bool isTimed() const;
    /** When the occupation is to begin; an empty time means at once. Nothing when the chosen time is over. */
    std::optional<SDI::GPSTimeC> timeOfStart() const;
    void proposeStartTime();
    void showOccupation(SDI::GPSMeasDataC& data) const;
    /** Tells the user what keeps the occupation from a result: poor satellites, a later start time, no raw
     * data. */
    void tellWhatKeepsIt();
    bool takeResult();
    /** Stores the point that waits if the settings say so and the user is not entering anything. Only one
     * attempt is made: what fails then is left to the user. */
    void storeByItself();
    void giveUp(unsigned long message, unsigned short text);
    /** Corrects the measured position for an antenna height that was entered after the occupation: the height
     * entered last counts. */
    void correctHeight();

    /** Puts the antenna of this survey into force: the receiver takes its height off all positions. */
    void useAntenna() const;
    /** Takes over only those antenna heights that have changed in the configuration set since the last call:
     * a height that the user has entered stays. */
    void readAntennaHeights();
    bool isTandem() const;
    bool hasRawData() const;
    /** The point was not stored, as the user has left the page of the values that its code requires. True
     * when it is stored after all. */
    bool finishRefused();
    bool checkCompensator(bool tell);

    void OnMeasDataUpdate(unsigned short, unsigned long);
    void OnTimerTick(unsigned short, unsigned long);
    void OnConfigChanged(unsigned short code, unsigned long item);
    void OnPositionType(unsigned short code, unsigned long data);
    void OnDopLimit(unsigned short, unsigned long);
    void OnHaloDetectionChanged(unsigned short code, unsigned long data);
    void OnPeriodicInclineValidation(unsigned short, unsigned long) { checkCompensator(true); }

    UTL::RefPtrC<SurveyModelC> m_spSurvey;
    std::unique_ptr<MeasResultsC> m_upResults = std::make_unique<MeasResultsC>();
    std::unique_ptr<FWK::IdGeneratorC> m_upIds;
    FWK::SensorManagerC m_oSensor{GUI::SP_GPS};
    FWK::TestDataEngineC m_oTestData;
    std::unique_ptr<OccupationC> m_upOccupation;
    bool m_bReference = false;
    bool m_bStoresItself = false;
    /** Until this moment the user may not know that the point has stored itself. */
    long long m_llUnnoticed = 0;
    /** The antenna as it was when the configuration set was read last. */
    std::optional<CCF::AntennaConfigC> m_oAntenna;

    // While it is active
    std::unique_ptr<AnnotationInputC> m_upNotes;
    std::unique_ptr<ReferenceStationC> m_upReferenceStation;
    OBS::ObserverListC m_oActive;
    GUI::TimerC m_oTick;
    GUI::TimerC m_oInclineTimer;
    BSS::TIM::RateC m_oSamples;
    bool m_bHasPosition = false;
    bool m_bInclineBusy = false;

    /** The question whether to stop without a result; null while it is not open. */
    GUI::MessageDialogC* m_poStopQuestion = nullptr;
    OBS::ObserverC m_oDoneObserver{this, &MeasurementGpsC::OnOccupationDone};
    OBS::ObserverListC m_oObservers;
};

}  // namespace GPM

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
     * For programs that store more with a point, in its transaction. The measurement owns it. Auto points
     * have theirs from CreateAutoPointResults.
     */
    void SetMeasResults(MeasResultsC* results);
    /** For the ids of the points, made on first use. */
    FWK::IdGeneratorC* GetIdGenerator();
    bool TogglePointIdMode() { return m_upIds && m_upIds->TogglePointIdMode(); }
    /** The user is told, and led to the input. */
    bool IsPointIdEmpty() { return !FWK::HasPointId(*m_spSurvey); }

    /** Switches the sensor on; the occupation begins at once when the settings say so. */
    virtual void ActivateMeasurement();
    /** What was measured and not stored is given up. */
    virtual void DeactivateMeasurement();
    /** Occupations make a reference station of the instrument. */
    void EnableReferenceMode(bool enable) { m_bReference = enable; }
    /** The next point begins with those of the configuration set. */
    void ResetAntennaHeights();

    SurveyStateT GetSurveyState() const { return m_spSurvey ? m_spSurvey->GetSurveyState() : SS_Inactive; }
    void SetSurveyState(SurveyStateT state);

    // Each answers whether it is done; the user knows why not.

    virtual bool StartOccupation();
    /** Without the settings: for this time in milliseconds, or without an end. */
    bool StartOccupation(unsigned long duration, bool autoStop);
    /** The state changes when the occupation has ended. */
    virtual bool StopOccupation();
    /** Gives it up; the state is left to the caller. */
    virtual bool AbortOccupation();
    /** Stores the point that waits. One that could not be stored goes on waiting, unless the user refused the
     * values that its code requires. */
    virtual bool Store();
    /** The user may refuse a point that is worse than the limit of the quality control: then it is given up.
     * False also when they go back and let it wait. */
    virtual bool CheckCQLimit(const SDI::PositionC& position);
    /** Ends a running occupation with what it has. Whether a point waits then. */
    bool EndOccupation();
    /** The point that waits is stored as soon as the user has nothing more to enter for it. */
    bool StoresItself() const { return m_bStoresItself; }
    /** After an occupation that ended by itself, too: whoever presses F1 now may have meant to end it. */
    bool HasJustStoredItself() const;
    /** The user has been told: as soon as he can have read it, F1 is for the next point. */
    void NoteTold();
    /** The point that waits is not wanted. */
    void DiscardPoint();
    /** Notes in the raw data that the occupation came to nothing. */
    virtual bool SaveCanceledPointToMdb();

    // Solve the ambiguities anew

    virtual void InitAmbKinematic();
    /** Nothing happens while a point is measured or waits; the user is told. The same for a known point. */
    virtual void InitAmbStatic();
    /** On a point with a known position, WGS84. */
    virtual void InitAmbKnownPnt(const SDI::PositionC& position, unsigned long pointUniqueId);

    /** After a stored point the survey may end by the settings. True when it does. */
    virtual bool HandleEndSurvey();
    /** The data of the reference station have come in, or the user does without. */
    static bool CheckCompleteReferenceData();

    /** Tells the receiver which job is measured: its recorder writes points beside it. */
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
    /** There are positions now, or none any more. */
    virtual void OnPosStateChanged(bool) {}
    /** The user is entering something for the point: what stores itself waits until they have. */
    virtual bool IsBeingEntered() const { return false; }
    /** A measured point waits to be stored; then it is stored, or not wanted. */
    virtual void OnPointWaits(bool) {}
    /** The receiver could not solve its ambiguities on the known point, or its point is not wanted. */
    virtual void OnInitialisationFailed() {}
    /** The point is about to be stored; false keeps it waiting. Another one may have got its id meanwhile. */
    virtual bool OnStoring() { return !m_upIds || m_upIds->GenerateNextPointIdBeforeStore(nullptr); }
    /** It is stored, and the next one can be measured. */
    virtual void OnStored() {}
    virtual void CloseSurvey(bool /*switchOff*/) {}
    virtual void ShowMsgLine(unsigned short token);

    /** Ready for the next point. */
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
    /** Null when the start time is over; the user was told. */
    std::optional<SDI::GPSTimeC> timeOfStart() const;
    void proposeStartTime();
    void showOccupation(SDI::GPSMeasDataC& data) const;
    /** What the user has to know of the occupation that they have begun. */
    void tellWhatKeepsIt();
    bool takeResult();
    /** By the settings, and once. */
    void storeByItself();
    void giveUp(unsigned long message, unsigned short text);
    /** The height entered last counts, also when it came after the occupation. */
    void correctHeight();

    /** The receiver takes that of this survey off its heights. */
    void useAntenna() const;
    /** Takes over what has changed since: an entered height stays. */
    void readAntennaHeights();
    bool isTandem() const;
    bool hasRawData() const;
    /** The user has left the page of the values that its code requires. True when the point is stored all the
     * same. */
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
    /** Until then the user may not know that the point has stored itself. */
    long long m_llUnnoticed = 0;
    /** As the configuration set had it last. */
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

    /** Asks whether to stop without a result, as long as it is open. */
    GUI::MessageDialogC* m_poStopQuestion = nullptr;
    OBS::ObserverC m_oDoneObserver{this, &MeasurementGpsC::OnOccupationDone};
    OBS::ObserverListC m_oObservers;
};

}  // namespace GPM

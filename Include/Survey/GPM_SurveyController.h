#pragma once

#include "Interfaces/FWK_ConnectGsm.h"
#include "Survey/FWK_PointSurvey.h"
#include "Survey/GPM_AutoLogging.h"
#include "Survey/GPM_Measurement.h"
#include "Survey/GPM_SurveyConfig.h"
#include "Survey/GPM_SurveyInit.h"

/**
 * A survey with the receiver, from the key to the job:
 *
 * - SurveyTabbedDlgC shows the pages. F1 comes to SurveyBaseControllerGpsC, which takes the next step.
 * - MeasurementGpsC occupies the point, stops, and puts the position into the SurveyModelC.
 * - PointSurveyC looks before the storing whether job, id and entries are there; WaitingPointC keeps the
 *   point until it is stored.
 * - MeasResultsC writes the point with its code and adds it to the open lines and areas.
 * - PointSurveyC tells the user what became of the point and goes on to the next id.
 *
 * Beside all this, GpsAutoLogEngineC stores auto points.
 */
namespace GPM {

class WaitingPointC;

/**
 * Leads the user through a survey with the receiver: F1 occupies a point, stops and stores it. A derived
 * class brings the measurement.
 *
 * A point that is measured and cannot be stored waits: on the screen, and when the survey is closed by force,
 * for the next survey in its job.
 */
class SurveyBaseControllerGpsC : public FWK::PointSurveyC, public AutoLogSurveyI {
public:
    /** Further sub-controllers. */
    enum IdT : long { CTL_InitMenu = 2, CTL_SurveyConfig = 3 };

    SurveyModelC* GetModel() const { return static_cast<SurveyModelC*>(ControllerC::GetModel()); }
    /** Null while the settings offer no auto points. */
    GpsAutoLogEngineC* GetAutoLogEngine() const { return m_upAutoLog.get(); }

    /** Holds the SurveyConfigModelC that the survey follows. The survey puts in that of its begin panel;
     * without a begin panel, and while the handler is empty, that of the active configuration set. */
    virtual GUI::ModelHandlerC* GetConfigModelHandler() { return &m_oConfig; }
    /** Makes the record of this survey in the measurement job; its points belong to it. Null after an error,
     * of which the user was told. */
    virtual ODM::DbApplicationRefC CreateApplicationRecord();

    void ShowConfigPanel() override;

    void OnInitController() override;
    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    bool ConfirmClose(bool ask) override;
    void OnActiveControllerClosed(long id, long code) override;
    /** Moves the map so that the receiver is in its middle. */
    void OnMapSHF4Pressed() override;

    void OnF1Pressed() override;
    void OnF2Pressed() override;
    void OnF4Pressed() override;
    void OnF5Pressed() override;
    void OnSHF2Pressed() override;
    void OnSHF3Pressed() override;
    void OnSHF4Pressed() override;

protected:
    /** The measurement must outlast the controller. */
    SurveyBaseControllerGpsC(MeasurementGpsC& measurement, SurveyModelC* survey);
    ~SurveyBaseControllerGpsC() override;

    /** Shows the function keys that belong to the state. */
    void ShowState(SurveyStateT state);
    /** Before the measurement stores the point: false when something is missing; the user was told. */
    bool PreparePoint();
    /** After the measurement has stored the point: the user hears of it, and the next point begins. */
    void FinishPoint();
    /** With true the measured point waits, and is kept for the next survey in the job. With false it was
     * stored or given up. */
    void KeepPoint(bool waits);
    void ShowOnMap(bool hasPosition);

    /** The id that the page showed until the point on the screen turned out to lie elsewhere. */
    StringC m_sGivenUp;

private:
    void QuitSurvey() override { Close(EC_KEY_QUIT, true); }
    ODM::DbApplicationRefC GetApplicationRecord() const override
    {
        return m_oMeasurement.GetMeasResults().GetApplication();
    }

    FWK::IdGeneratorC& ids() override { return *m_oMeasurement.GetIdGenerator(); }
    FWK::MeasResultsC& results() override { return m_oMeasurement.GetMeasResults(); }
    void showKeys() override { ShowState(m_oMeasurement.GetSurveyState()); }
    StringC WhatPointLacks() const override;
    void takeConfigModel();
    SurveyConfigModelC& config()
    {
        return static_cast<SurveyConfigModelC&>(*GetConfigModelHandler()->GetModel());
    }
    void followConfig();
    void updateAutoLogPage();
    void startAutoLogging();
    void updateTapsetsPage();
    void setKey(FncKeys key, unsigned short token) { SetFunctionKey(key, token, this); }
    bool isWholeSurvey() const;
    void exitWith(long code);
    void showWaiting();
    void initialise();

    void OnAutoPntsConfigChanged(unsigned short change, unsigned long);
    void OnTapsetsConfigChanged(unsigned short, unsigned long);
    void OnValidQuickCode(unsigned short, unsigned long) { goOn(); }
    /** Takes the next step with the point: occupies it, stops the occupation or stores the point. */
    void goOn();
    void OnMeasPosChanged(unsigned short, unsigned long);
    /** Says while a point is measured that it will be no good. Whoever has forgotten STOP sees only the
     * quality of the place where he stands now, and behind STORE nobody stands there any more. */
    void tellIfPoor();

    MeasurementGpsC& m_oMeasurement;
    /** Made when the survey is activated. The destructor of SurveyControllerGpsC may still end an occupation
     * and leave its point here. */
    std::unique_ptr<WaitingPointC> m_upWaiting;
    /** What the message line said of the point stored last. */
    StringC m_sTold;
    /** The antenna has moved since the running occupation began. */
    bool m_bMoved = false;
    /** The running occupation has begun some metres off, and has no fix yet. */
    bool m_bOfMetres = false;
    /** The point on the screen was left by a former survey. */
    bool m_bShowsLeft = false;
    /** The phone that brings the corrections. */
    FWK::ConnectGsmC m_oPhone;
    GUI::ModelHandlerC m_oConfig;
    std::unique_ptr<GpsAutoLogEngineC> m_upAutoLog;
    OBS::ObserverListC m_oObservers;
};

/** The survey of points with the receiver. */
class SurveyControllerGpsC : public MeasurementGpsC, public SurveyBaseControllerGpsC {
public:
    /** With null the survey makes a model of its own. */
    explicit SurveyControllerGpsC(SurveyModelC* survey = nullptr);
    /** Ends a running occupation: the instrument may be switched off in the middle of it. */
    ~SurveyControllerGpsC() override;

    /** Both base classes have a GetLife: observers of a derived class use this one. */
    std::weak_ptr<void> GetLife() const { return SurveyBaseControllerGpsC::GetLife(); }

protected:
    void UpdateDisplay(SurveyStateT state) override { ShowState(state); }
    void OnPosStateChanged(bool hasPosition) override { ShowOnMap(hasPosition); }
    bool IsBeingEntered() const override { return isBeingEntered(); }
    void OnPointWaits(bool waits) override;
    /** Forgets the id of the known point: what is measured next is another point. */
    void OnInitialisationFailed() override { forgetIdForOnce(); }
    bool OnStoring() override { return PreparePoint(); }
    void OnStored() override { FinishPoint(); }
    void CloseSurvey(bool switchOff) override;
};

}  // namespace GPM

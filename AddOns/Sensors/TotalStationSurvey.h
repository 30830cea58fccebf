#pragma once

#include "Framework/FWK_SensorManager.h"
#include "Survey/FWK_PointSurvey.h"
#include "Survey/FWK_Survey.h"
#include "Survey/GPM_AnnotationInput.h"

#include "ODM/TotalStation.h"

/** The survey model of the total station: what it measured last. */
class TotalStationModelC : public FWK::SurveyModelC {
public:
    TotalStationModelC();

    /** Whether there is a measurement in this sight: once the telescope has turned, there is none. */
    bool HasMeasurement() const override;
    const SDI::OptoMeasDataC& GetMeasurement() const { return m_oMeasurement; }
    /** Takes the measurement, and computes the point from it, the station and the height of the reflector. */
    void SetMeasurement(const SDI::OptoMeasDataC& measurement);
    /** Computes the point anew, by the setup in force now. */
    void ComputePoint();

    double GetReflectorHeight() const { return m_dReflectorHeight; }
    /** Keeps the height for the next survey, too. */
    void SetReflectorHeight(double height);

private:
    SDI::OptoMeasDataC m_oMeasurement;
    double m_dReflectorHeight = 1.3;
};

/** Where the instrument stands when a survey begins: where it stood, on the next station, or still on the
 * former one, as the move was none. NOT_SAID: the user has gone back from the question. */
enum MoveT { STAYS, HAS_MOVED, IS_BACK, NOT_SAID };

/** Stores the measurement with the point. */
class TotalStationResultsC : public FWK::MeasResultsC {
protected:
    bool StoreMeasData(ODM::DbTechnicalPointC* point, bool repeated) override;
};

/** Measures to the reflector and stores points: both at once, or one after the other. */
class TotalStationSurveyC : public FWK::PointSurveyC {
public:
    TotalStationSurveyC();

    void OnInitController() override;
    void OnControllerActivated() override;
    void OnControllerClosed(long code) override;
    bool ConfirmClose(bool ask) override;

    void OnF1Pressed() override;
    void OnF2Pressed() override;
    void OnF3Pressed() override;
    /** Shows the mean of the point stored last. */
    void OnSHF2Pressed() override { ShowPointAveragingPanel(); }
    void OnSHF3Pressed() override { OnF3Pressed(); }
    /** Ends this survey, and the receiver goes on. */
    void OnF5Pressed() override { Close(FWK::SurveyC::EC_SWITCH_TO_GNSS); }

    /** Centres on the reflector or on the station, whichever the map keeps in sight. */
    void OnMapSHF4Pressed() override;

private:
    TotalStationModelC& model() const { return static_cast<TotalStationModelC&>(*GetModel()); }
    FWK::IdGeneratorC& ids() override;
    FWK::MeasResultsC& results() override { return m_oResults; }
    void showKeys() override;
    StringC WhatPointLacks() const override;
    StringC WhatPageHides() const override;
    /** A quick code measures and stores its point at once. */
    void OnQuickCode(unsigned short, unsigned long) { OnF1Pressed(); }
    /** Whether this press of F1 only repeats the last one: a key pressed twice by accident, or held, measures
     * once. */
    bool isRepeated();
    /** isStoredNext: by the same key. */
    bool measure(bool isStoredNext);
    /** How far the measured point lies from the one that has the proposed id; empty when it gets this id. */
    StringC wayToProposed();
    /** Behind a point measured again the page shows the next id, which is in use, and a point that lies
     * elsewhere gets a free one: stored without a question, it would not have the id that the page shows.
     * False when the user goes back: the point waits. */
    bool askForProposedId();
    /** What was measured last. The telescope may have turned on while a question waited. */
    bool store();
    /** Asks whether the instrument was carried on, once it was tilted as if it were, and goes on from the
     * next station. False when the user goes back. */
    bool followMove();
    /** Makes the survey follow the setup in force: another one may have been made meanwhile, or this one was
     * oriented anew. False when there is none. */
    bool followSetup();
    ODM::DbApplicationRefC createApplication(MoveT move);
    /** The application that has closed may have corrected the station or made another setup: the point is
     * computed anew. */
    void OnOtherClosed(unsigned short, unsigned long);

    UTL::RefPtrC<FWK::TapsetsConfigModelC> m_spCodeBlock{new FWK::TapsetsConfigModelC};
    FWK::SensorManagerC m_oSensor{GUI::SP_TPS};
    TotalStationResultsC m_oResults;
    /** From the beginning of the survey to its end. */
    std::unique_ptr<GPM::AnnotationInputC> m_upNotes;
    std::unique_ptr<FWK::IdGeneratorC> m_upIds;
    /** While this survey is closed only until the receiver has measured: what the job said of the question
     * for the station. */
    StringC m_sAsked;
    /** When F1 was pressed last, and when it stored a point last, as ClockC::Ticks counts. */
    long long m_llPressed = 0;
    long long m_llMeasured = 0;
    /** The id that was proposed after the point stored last. While the page still shows it, the user has
     * entered no other one. */
    StringC m_sNextId;
    /** What the page told of the point stored last. */
    StringC m_sTold;
    OBS::ObserverC m_oQuickCodeObserver{this, &TotalStationSurveyC::OnQuickCode};
    OBS::ObserverC m_oOthersClosed{this, &TotalStationSurveyC::OnOtherClosed};
};

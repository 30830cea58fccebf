#pragma once

#include "PointEntry/FWK_SurveyModel.h"

namespace GPM {

/** Where the measurement of a point stands; the state decides what F1 does next. */
enum SurveyStateT : unsigned {
    /** No measurement is active. */
    SS_Inactive = 0,
    SS_Ready = 1,
    SS_Occupying = 2,
    /** The point waits to be stored. */
    SS_Occupied = 3
};

/**
 * The survey model of a GNSS survey. It shares the values of the survey that it is made from and adds those
 * of the receiver. Only the GNSS measurement changes the survey state.
 */
class SurveyModelC : public FWK::SurveyModelC {
public:
    /** Begins with what the occupation settings say. */
    explicit SurveyModelC(const FWK::SurveyModelC* survey);

    /** Takes the occupation settings of the active configuration set, of the antenna that the model uses,
     * over into survey modifier and beeps. Settings that cannot be read leave the beeps as they are. */
    void LoadSurveyModifierFromConfig();

    UTL_FIELD(SurveyStateT, SurveyState, SS_Inactive)
    bool HasMeasurement() const override { return GetSurveyState() >= SS_Occupying; }
    /** The occupation solves the ambiguities and gives no point. */
    UTL_FIELD(bool, InitOccupation, false)
    UTL_FIELD(bool, BeepOnStop, false)
    UTL_FIELD(bool, BeepOnStore, false)

    // Progress of the occupation. Whoever changes it calls OnOccupationChanged or OnTimeChanged.

    OBS::SubjectC* GetOccupationSubject() { return &m_oOccupationSubject; }
    void OnOccupationChanged() { m_oOccupationSubject.NotifySync(NC_ON_VALUE_CHANGED); }

    /** When a timed occupation begins, in local time. */
    UTL_FIELD(SDI::GPSTimeC, StartTime, {})
    OBS::SubjectC* GetTimeSubject() { return &m_oTimeSubject; }
    void OnTimeChanged() { m_oTimeSubject.NotifySync(NC_ON_VALUE_CHANGED); }

    unsigned long GetStaticEpochs() const { return m_oStaticEpochs.value; }
    void SetStaticEpochs(unsigned long epochs) { m_oStaticEpochs.set(epochs); }
    OBS::SubjectC* GetStaticEpochsSubject() { return &m_oStaticEpochs.subject; }

    /** Milliseconds. */
    unsigned short GetLatency() const { return m_oLatency.value; }
    void SetLatency(unsigned short latency) { m_oLatency.set(latency); }
    OBS::SubjectC* GetLatencySubject() { return &m_oLatency.subject; }

    // Antenna heights: while a point is occupied, and between the points

    const SDI::GPSAntHeightC& GetStaticAntHeight() const { return m_oStaticAntHeight.value; }
    void SetStaticAntHeight(const SDI::GPSAntHeightC& height) { m_oStaticAntHeight.set(height); }
    OBS::SubjectC* GetStaticAntHeightSubject() { return &m_oStaticAntHeight.subject; }

    const SDI::GPSAntHeightC& GetMovingAntHeight() const { return m_oMovingAntHeight.value; }
    void SetMovingAntHeight(const SDI::GPSAntHeightC& height) { m_oMovingAntHeight.set(height); }
    OBS::SubjectC* GetMovingAntHeightSubject() { return &m_oMovingAntHeight.subject; }

    // Weather: hPa, percent and °C

    UTL_FIELD(double, AtmosPressure, 1013)
    UTL_FIELD(double, RelHumidity, 0)
    UTL_FIELD(double, TempDry, 20)
    UTL_FIELD(double, TempWet, 20)
    OBS::SubjectC* GetWeatherSubject() { return &m_oWeatherSubject; }
    void OnWeatherChanged() { m_oWeatherSubject.Notify(NC_ON_VALUE_CHANGED); }
    /** The weather is stored with each point. */
    UTL_FIELD(bool, AtmosDataIncluded, false)

private:
    template <class T>
    struct ObservedT {
        void set(const T& wanted)
        {
            value = wanted;
            subject.Notify(NC_ON_VALUE_CHANGED);
        }

        T value{};
        OBS::SubjectC subject;
    };

    ObservedT<unsigned long> m_oStaticEpochs;
    ObservedT<unsigned short> m_oLatency;
    ObservedT<SDI::GPSAntHeightC> m_oStaticAntHeight;
    ObservedT<SDI::GPSAntHeightC> m_oMovingAntHeight;
    OBS::SubjectC m_oOccupationSubject;
    OBS::SubjectC m_oTimeSubject;
    OBS::SubjectC m_oWeatherSubject;
};

}  // namespace GPM

#pragma once

#include "Survey/GPM_Measurement.h"

namespace GPM {

/**
 * A total station finds its own place with a GNSS antenna. The occupation may go on behind other applications
 * until it ends by itself or StopLogging ends it; then its point is stored. There is at most one such
 * measurement.
 */
class SetupMeasurmentGPSC : public MeasurementGpsC {
public:
    /** The one measurement of this kind; null while there is none. */
    static SetupMeasurmentGPSC* GetInstance() { return s_upInstance.get(); }
    static void ClearInstance();

    /** Notified with 0 and the new state; may be null. */
    void SetUpdateSubject(OBS::SubjectC* subject) { m_poUpdate = subject; }
    /** A subject that only the application of the setup uses; may be null. */
    void SetStoreSubject(OBS::SubjectC* subject) { m_poStore = subject; }
    /** Whether an occupation that ends in the background stores its point and deletes this measurement. */
    void AllowClearance(bool allow) { m_bClearance = allow; }

    void SetSurveyModel(SurveyModelC* survey) override;
    void ActivateMeasurement() override;
    void DeactivateMeasurement() override;
    bool StopOccupation() override;
    bool AbortOccupation() override;
    bool CheckCQLimit(const SDI::PositionC& position) override;

    /** Ends the logging in the background. */
    void StopLogging();

protected:
    /** For the application of the setup, which makes the one instance. */
    SetupMeasurmentGPSC() = default;
    static void SetInstance(std::unique_ptr<SetupMeasurmentGPSC> instance);

    void UpdateDisplay(SurveyStateT state) override;
    SurveyModelC::HaloUsageT GetHaloUsage() const override { return SurveyModelC::HU_OnTotalStation; }
    void OnOccupationDone(unsigned short reason, unsigned long data) override;
    OBS::SubjectC* GetStoreSubject() const { return m_poStore; }

private:
    /** Stores the point that waits and deletes this measurement, if AllowClearance says so. */
    void finishInBackground();

    static inline std::unique_ptr<SetupMeasurmentGPSC> s_upInstance;

    OBS::SubjectC* m_poUpdate = nullptr;
    OBS::SubjectC* m_poStore = nullptr;
    bool m_bClearance = true;
};

}  // namespace GPM

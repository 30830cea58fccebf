#pragma once

#include "OBS_Observer.h"
#include "SDI_Measurement.h"
#include "SDI_Position.h"

#include <memory>

namespace FWK {

/**
 * Positions without a receiver, for demonstrations: the points of the job "TestData" on the card, one after
 * the other and over and over. Surveys take them in place of those of the receiver while this is enabled,
 * until it is disabled. All engines see the same position at the same time.
 */
class TestDataEngineC : public OBS::CommandC {
public:
    static void Enable(bool enable);
    static bool IsEnabled();

    /** False when it runs already, or the job is missing or has no points. */
    bool Start();
    void Stop();
    bool IsRunning() const { return m_spSession != nullptr; }

    /** False, and nothing is changed, while no engine runs. */
    bool GetPosition(SDI::PositionC& position, SDI::GPSMeasDataC& data) const;
    /** Notified with 0 when there is a new position. */
    OBS::SubjectC* GetSubject() { return &m_oSubject; }

private:
    class TestSessionC;

    void OnNewData(unsigned short, unsigned long) { m_oSubject.Notify(0); }

    std::shared_ptr<TestSessionC> m_spSession;
    OBS::SubjectC m_oSubject;
    OBS::ObserverC m_oObserver{this, &TestDataEngineC::OnNewData};
};

}  // namespace FWK

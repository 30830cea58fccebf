#pragma once

#include "GUI_Desktop.h"
#include "GUI_SubSystem.h"
#include "OBS_Observer.h"

#include <optional>

namespace FWK {

/**
 * Claims a sensor of the instrument for as long as it lives. The sensor works while anybody claims it. Each
 * manager counts once, however often Activate is called.
 */
class SensorManagerC {
public:
    using SensorPlatformT = GUI::SensorPlatformT;

    explicit SensorManagerC(SensorPlatformT platform = GUI::SubSystemC::GetPlatform()) : m_ePlatform(platform)
    {
    }
    SensorManagerC(const SensorManagerC&) = delete;
    SensorManagerC& operator=(const SensorManagerC&) = delete;
    virtual ~SensorManagerC();

    /** Switches the sensor on, with its icons. */
    void Activate();
    /** Icons and mode of the sensor only, for pages that show its state. */
    void ActivateStatusMode();
    /** Ends what Activate and ActivateStatusMode began. */
    void Deactivate();
    /** Whether this manager's claim is the newest one. Only the number of claims is compared, so this holds
     * as long as the newest claim ends first. */
    bool IsActivatedLast() const;

    void SetMeasurementState(bool running);

    /** Whether a survey is running: a program measures with the sensor, or a long GNSS measurement goes on in
     * the background. Status pages do not count. */
    static bool IsActivated();
    static bool IsActivated(SensorPlatformT platform);
    /** Whether a point is being measured at this moment. A measurement in the background does not count. */
    static bool IsMeasurementRunning();
    static bool IsMeasurementRunning(SensorPlatformT platform);
    /** Whether the GNSS antenna on a total station is in use. */
    static bool IsTandemActivated();

    enum NotificationT : unsigned short { NC_ON_GNSS_RUNNING = 1, NC_ON_TPS_RUNNING = 2 };
    /** Notifies when a measurement begins or ends. The data is how many are running with that sensor. */
    static OBS::SubjectC* GetSubject();

    // A long GNSS measurement goes on behind other applications and is stored in the measurement job

    static bool IsBackGroundLogging();
    static void SetBackGroundLoggingStatus(bool on);
    /** Defined in Survey/GPM_SetupMeasurementGPS.cpp. */
    static void StopBackgroundLogging();

private:
    void enterMode();
    void leaveMode();

    SensorPlatformT m_ePlatform;
    bool m_bActivated = false;
    bool m_bRunning = false;
    /** How many claims there were, of both sensors, when this manager made its own. */
    int m_iStamp = 0;
    /** Set from ActivateStatusMode to Deactivate. */
    std::optional<GUI::MeasIconsSwitcherC> m_oIcons;
    /** The command that brings back the mode from before. */
    std::optional<unsigned long> m_oModeBefore;
};

}  // namespace FWK

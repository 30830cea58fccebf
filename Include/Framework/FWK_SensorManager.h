#pragma once

#include "GUI_Desktop.h"
#include "GUI_SubSystem.h"
#include "OBS_Observer.h"

#include <optional>

namespace FWK {

/**
 * Claims a sensor of the instrument for as long as it lives. The sensor works while anybody claims it. Each
 * manager counts once, however often it is asked.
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
    /** Ends both. */
    void Deactivate();
    /** Nobody has claimed a sensor since. */
    bool IsActivatedLast() const;

    void SetMeasurementState(bool running);

    static bool IsActivated();
    static bool IsActivated(SensorPlatformT platform);
    static bool IsMeasurementRunning();
    static bool IsMeasurementRunning(SensorPlatformT platform);
    /** The GNSS antenna on a total station is in use. */
    static bool IsTandemActivated();

    enum NotificationT : unsigned short { NC_ON_GNSS_RUNNING = 1, NC_ON_TPS_RUNNING = 2 };
    /** Tells of measurements that begin and end; the data is how many run. */
    static OBS::SubjectC* GetSubject();

    // A long GNSS measurement goes on behind other applications and is stored in the measurement job

    static bool IsBackGroundLogging();
    static void SetBackGroundLoggingStatus(bool on);
    /** In Survey/GPM_SetupMeasurementGPS.cpp. */
    static void StopBackgroundLogging();

private:
    void enterMode();
    void leaveMode();

    SensorPlatformT m_ePlatform;
    bool m_bActivated = false;
    bool m_bRunning = false;
    /** Claims of all sensors when this one came. */
    int m_iStamp = 0;
    /** Only in status mode. */
    std::optional<GUI::MeasIconsSwitcherC> m_oIcons;
    /** The command that brings back the mode from before. */
    std::optional<unsigned long> m_oModeBefore;
};

}  // namespace FWK

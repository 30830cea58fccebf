#pragma once

namespace FWK {

/** What the sensors do while no page shows them. */
class SensorManagerC {
public:
    /** A long GNSS measurement goes on behind other applications and is stored in the measurement job. */
    static bool IsBackGroundLogging() { return s_bBackground; }
    static void SetBackGroundLoggingStatus(bool on) { s_bBackground = on; }
    static void StopBackgroundLogging() { SetBackGroundLoggingStatus(false); }

private:
    static inline bool s_bBackground = false;
};

}  // namespace FWK

#pragma once

#include "BSS_Task.h"
#include "OBS_Observer.h"
#include "OS.h"

#include <vector>

namespace FWK {

/**
 * Runs the user interface on the platform that this library drives alone, and returns when it has stopped. On
 * the instruments the task tree does that (ComponentC); the call then only notes that the system runs.
 */
unsigned int StartSystem(void*);

/** Asks the running user interface to stop; from any thread. */
bool StopSystem();

bool IsSystemRunning();

/** Set by the host while the instrument changes between total station and GNSS: nobody is asked for a PIN
 * then. */
void SetSwitchingOptoGps(bool switching);
bool IsSwitchingOptoGps();

/** Notified once, code 0, when the start is through and the main menu stands. */
OBS::SubjectC* GetSystemStartSubject();

/** What the whole system notes about itself. */
class SubSystemC {
public:
    static SubSystemC* Instance();

    bool GetBatteryIsExtremlyLow() const { return m_bBatteryIsExtremelyLow; }
    void SetBatteryIsExtremlyLow(bool low) { m_bBatteryIsExtremelyLow = low; }

private:
    bool m_bBatteryIsExtremelyLow = false;
};

/** The root of the applications in the task tree. Loads the add-on libraries before its tasks start. */
class ComponentC : public BSS::TSK::SysComponentContainerC {
public:
    void init(BSS::TSK::StartModeT mode) override;

    /** After its tasks have stopped: nothing that an add-on library made may be left. */
    void cleanup(BSS::TSK::StopModeT mode) override;

private:
    void LoadAddOns();

    std::vector<OS::LibraryC> m_vecAddOns;
};

}  // namespace FWK

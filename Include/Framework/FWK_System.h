#pragma once

#include "BSS_Task.h"
#include "OBS_Observer.h"
#include "OS.h"

#include <vector>

namespace FWK {

/**
 * Where this library is the whole system (platform SP_LIBRARY): runs the user interface and returns when it
 * has stopped. On the instruments the task tree runs it (ComponentC); there this call only notes that the
 * system runs.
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

/** Tells all rooms whether the battery is nearly empty. */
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

    /** Unloads the add-on libraries after the tasks have stopped. Nothing that such a library made may be
     * left then. */
    void cleanup(BSS::TSK::StopModeT mode) override;

private:
    void LoadAddOns();

    std::vector<OS::LibraryC> m_vecAddOns;
};

}  // namespace FWK

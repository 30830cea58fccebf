#pragma once

#include "GUI_Desktop.h"
#include "GUI_FunctionKey.h"
#include "OBS_Observer.h"

namespace GUI {
class ApplicationC;
}

namespace FWK {

/** Lives as long as a begin panel is open. */
using BeginPanelOpenC = GUI::ScopeLockC<struct BeginPanelTagT>;

/** What runs now and what may be changed now. */
class SystemStateC {
public:
    static SystemStateC* Instance();
    static void Cleanup();

    SystemStateC(const SystemStateC&) = delete;
    SystemStateC& operator=(const SystemStateC&) = delete;

    bool IsGuiInEditMode() const;
    bool IsSensorActivated() const;
    bool IsMeasurementRunning() const;
    bool IsMessageDialogActive() const;
    bool IsModalDialogActive() const;
    bool IsBeginPanelActive() const;
    bool IsESCPending() const;
    bool IsFunctionKeyPending(FncKeys key) const;
    bool IsSpecialKeyPending(FixKeys key) const;

    /** The measurement job stays as it is while jobs are managed or an application program runs. */
    bool MeasJobLocked() const;

    /** The configuration set stays as it is while an application program runs. */
    bool ConfigSetLocked() const;
    bool DataJobLocked() const { return ConfigSetLocked(); }

    /** Whether the application (may be null) is to begin with its begin panel: only the first program does.
     */
    bool ShowBeginPanel(const GUI::ApplicationC* application) const;
    void EnableBeginPanel(bool enable) { m_bBeginPanelEnabled = enable; }

    /** True while the applications are closed for a shutdown or restart. */
    bool ShutDownApplIsActive() const { return m_bShutDownActive; }
    void SetApplShutDownActive(bool active) { m_bShutDownActive = active; }

private:
    SystemStateC() = default;

    bool m_bBeginPanelEnabled = true;
    bool m_bShutDownActive = false;
};

/** Notifies of changed configuration values, code 0 with the code of the item as data. */
OBS::SubjectC* GetConfigSubject();
/** Also of that subject, data 0: display masks of the active configuration set changed. */
inline constexpr unsigned short NC_DISPLAY_MASKS_CHANGED = 4000;

/** For add-on applications among themselves. */
OBS::SubjectC* GetApplicationSubject();

}  // namespace FWK

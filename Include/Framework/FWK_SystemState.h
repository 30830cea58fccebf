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

/**
 * What runs now and what may be changed now.
 *
 * "Is a survey running?" has several answers. Take the first one unless you mean one of the others:
 *
 *     IsSensorActivated      a program surveys, whoever made it; for one sensor SensorManagerC::IsActivated
 *     IsMeasurementRunning   a point is being measured at this moment
 *     ConfigSetLocked        any application program is open, even one that measures nothing
 *     IsAppRunning           of GUI::AppMgntC, with CMD_SURVEY: the instrument's own survey program is open,
 *                            perhaps still on its begin panel
 *     IsReceiverInUse        in Src/Receiver/ReceiverLock.h: settings of the receiver may not change now
 *     SYS_SURVEY_RUNNING     a record for the start after a power cut; it says nothing about now
 */
class SystemStateC {
public:
    static SystemStateC* Instance();
    static void Cleanup();

    SystemStateC(const SystemStateC&) = delete;
    SystemStateC& operator=(const SystemStateC&) = delete;

    bool IsGuiInEditMode() const;
    /** Whether a survey is running, or a long GNSS measurement in the background. */
    bool IsSensorActivated() const;
    /** Whether a point is being measured at this moment. */
    bool IsMeasurementRunning() const;
    bool IsMessageDialogActive() const;
    bool IsModalDialogActive() const;
    bool IsBeginPanelActive() const;
    bool IsESCPending() const;
    bool IsFunctionKeyPending(FncKeys key) const;
    bool IsSpecialKeyPending(FixKeys key) const;

    /** The measurement job stays as it is while jobs are managed or an application program runs. */
    bool MeasJobLocked() const;

    /** The configuration set stays as it is while an application program is open, whether it surveys or not.
     */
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

/** Notifies of changed settings. The code is the number of a changed record, or 0 for an item of CCF_Items.h:
 * then the data is the event of the item, or CCF::NEW_CONFIG_SET when another set is active. */
OBS::SubjectC* GetConfigSubject();
/** Another code of GetConfigSubject, with data 0: the display masks of the active configuration set have
 * changed. */
inline constexpr unsigned short NC_DISPLAY_MASKS_CHANGED = 4000;

/** For add-on applications among themselves. */
OBS::SubjectC* GetApplicationSubject();

}  // namespace FWK

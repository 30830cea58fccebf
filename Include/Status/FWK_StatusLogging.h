#pragma once

#include "Status/FWK_StatusPage.h"

#include "GUI_TabbedDialog.h"
#include "OBS_Observer.h"

namespace FWK {

/** Whether raw data are logged, and how many observations there are by now. */
class StatusLoggingGeneralDlgC : public StatusPageC {
public:
    StatusLoggingGeneralDlgC();

    void RefreshControls() override;

private:
    GUI::ComboLineCtrlC* m_poLogging;
    GUI::ComboLineCtrlC* m_poOccupation;
    GUI::ComboLineCtrlC* m_poInOccupation;
    GUI::ComboLineCtrlC* m_poInAll;
};

/** How often the reference station logs. */
class StatusLoggingReferenceDlgC : public ValuesPageC {
public:
    StatusLoggingReferenceDlgC();
};

class StatusLoggingTabbedDlgC : public GUI::TabbedDialogC {
public:
    StatusLoggingTabbedDlgC();

    /** Does nothing unless corrections are taken in. */
    void AddReferencePage();
};

/** Raw-data logging. The page closes when the antenna is set up or taken up: a new measurement begins. */
class StatusLoggingControllerC : public OBS::CommandC, public StatusPageControllerC {
public:
    StatusLoggingControllerC();

private:
    void OnStateChange(unsigned short, unsigned long) { Close(EC_KEY_CONT); }

    OBS::ObserverC m_oStatic;
};

}  // namespace FWK

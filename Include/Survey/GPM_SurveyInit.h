#pragma once

#include "GUI_Controller.h"
#include "GUI_MenuDialog.h"
#include "OBS_Observer.h"
#include "SDI_Position.h"

namespace GPM {

/** How the receiver solves its ambiguities anew. */
class SurveyInitMenuC : public GUI::MenuDialogC {
public:
    enum InitModeT { IM_Kinematic = 1, IM_Static = 2, IM_KnownPoint = 3 };

    SurveyInitMenuC();
};

/** Lets the user choose how the receiver solves its ambiguities anew, and for the known point the point from
 * the job. Closed with CONT it answers what was chosen. */
class InitMenuPanelControllerC : public OBS::CommandC, public GUI::ControllerC {
public:
    InitMenuPanelControllerC();

    /** Disables this way in the menu. False when the menu does not have it. */
    bool DisableInitMode(SurveyInitMenuC::InitModeT mode);

    SurveyInitMenuC::InitModeT GetInitMode() const { return m_eMode; }
    // The known point that was chosen; its position is WGS84, ellipsoidal.
    const SDI::PositionC& GetInitPosition() const { return m_oPosition; }
    const StringC& GetInitPointID() const { return m_sPointId; }
    unsigned long GetUniqueID() const { return m_ulUniqueId; }

    void OnF1Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    void OnSelectionDone(unsigned short, unsigned long);
    /** A new initialisation loses a fixed solution: the user is asked before. */
    static bool mayBegin();
    bool takePoint();

    SurveyInitMenuC::InitModeT m_eMode = SurveyInitMenuC::IM_Kinematic;
    SDI::PositionC m_oPosition;
    StringC m_sPointId;
    unsigned long m_ulUniqueId = 0;
    OBS::ObserverC m_oObserver{this, &InitMenuPanelControllerC::OnSelectionDone};
};

}  // namespace GPM

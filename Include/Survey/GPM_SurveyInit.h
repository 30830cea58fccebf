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

/** Lets the user choose, and the known point from the job. Closed with CONT it has all that is needed. */
class InitMenuPanelControllerC : public OBS::CommandC, public GUI::ControllerC {
public:
    InitMenuPanelControllerC();

    /** False when there is no such entry. */
    bool DisableInitMode(SurveyInitMenuC::InitModeT mode);

    SurveyInitMenuC::InitModeT GetInitMode() const { return m_eMode; }
    // Of the known point; the position is WGS84, ellipsoidal
    const SDI::PositionC& GetInitPosition() const { return m_oPosition; }
    const StringC& GetInitPointID() const { return m_sPointId; }
    unsigned long GetUniqueID() const { return m_ulUniqueId; }

    void OnF1Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    void OnSelectionDone(unsigned short, unsigned long);
    /** A fixed solution would be lost: the user is asked. */
    static bool mayBegin();
    bool takePoint();

    SurveyInitMenuC::InitModeT m_eMode = SurveyInitMenuC::IM_Kinematic;
    SDI::PositionC m_oPosition;
    StringC m_sPointId;
    unsigned long m_ulUniqueId = 0;
    OBS::ObserverC m_oObserver{this, &InitMenuPanelControllerC::OnSelectionDone};
};

}  // namespace GPM

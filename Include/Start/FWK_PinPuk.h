#pragma once

#include "Framework/FWK_Announcements.h"

#include "GUI_ComboLine.h"
#include "GUI_Controller.h"
#include "GUI_Desktop.h"
#include "GUI_StandardDialog.h"

namespace FWK {

/** The lock screen of the start. It stays until the code is right; no key starts anything meanwhile. */
class PinPukControllerC : public GUI::ControllerC {
public:
    explicit PinPukControllerC(GUI::ApplicationC* = nullptr);

    void OnControllerActivated() override;
    void OnControllerClosed(long exitCode) override;
    bool ConfirmClose(bool) override;

private:
    std::optional<GUI::LockCmdExecuteC> m_oLock;
    std::optional<AnnouncementsHeldC> m_oOthers;
};

/** Entry of the PIN or, once that is blocked, of the PUK beside the instrument's serial number. */
class PinPukDlgC : public GUI::StandardDialogC {
public:
    PinPukDlgC();

    bool ConfirmClose(bool) override;
    void OnF4Pressed() override;
    void onEnter() override { OnF4Pressed(); }

private:
    void BuildPinPukInputDialog();
    GUI::ComboLineCtrlC* AddLine(unsigned short label);
    void CheckPin();
    void CheckPuk();

    bool m_bPuk = false;
    GUI::ComboLineCtrlC* m_poCode = nullptr;
};

}  // namespace FWK

#pragma once

#include "GUI_Application.h"
#include "GUI_Controller.h"
#include "GUI_MenuDialog.h"

namespace FWK {

/**
 * The application that the instrument shows when no other runs. At the start it first asks for the PIN of a
 * locked instrument, then for the sensor to work with; when the menu stands it announces the system start.
 */
class AppMainMenuC : public GUI::ApplicationC {
public:
    enum ControllerT {
        CTL_GRAPHICAL_MAIN_MENU = 0,
        CTL_CONFIG_INSTR_SEL = 1,
        CTL_PIN_PUK = 2,
        CTL_CONFIG_REMOTE_INSTR = 3,
        CTL_CONFIG_HALO = 4
    };

    AppMainMenuC();

    void ShowInstrumentSelection();
    /** Whether the sensor at work has a page of its own: that of the remote instrument, or of the GNSS
     * antenna.
     */
    static bool HasInstrumentConfig();
    /** Opens that page. */
    void ActivateInstrumentConfigController();

    void OnActiveControllerClosed(long id, long exitCode) override;
    /** An application left with CONT or QUIT leads back to the menu itself. */
    void OnPreviousAppClosed(long exitCode) override;

private:
    /** False when the instrument is not locked. */
    bool AskForPin();
    void ShowMenu();
    void ShowAfterPin();
    void AnnounceStart();

    bool m_bStartAnnounced = false;
};

/** Whether the user wants to choose the sensor at each start. */
bool IsShowAtStartupSet();

class GraphicalMainMenuControllerC : public GUI::ControllerC {
public:
    explicit GraphicalMainMenuControllerC(GUI::ApplicationC* application);

    /** The main menu cannot be closed: it is what the user sees when no program runs. */
    bool ConfirmClose(bool) override { return false; }
    void OnSHF2Pressed() override;
};

/** The icons of the main menu. Small GNSS instruments can hide the last three. */
class GraphicalMainMenuC : public GUI::GraphMenuDialogC {
public:
    enum LayoutT : unsigned long { LAYOUT_NORMAL = 2, LAYOUT_REDUCED = 3, LAYOUT_FOUR_ICONS = 4 };

    GraphicalMainMenuC();
    ~GraphicalMainMenuC() override;

    void ShowReducedMode();
    void ShowNormalMode();

    bool ConfirmClose(bool) override { return false; }
    bool OnKeyPress(wchar_t key, bool pressed) override;
    void OnShow() override;
    void OnHide() override;
    void OnF6Pressed() override;
    void OnSHF4Pressed() override;
    void OnSHF6Pressed() override;

private:
    void BuildMainMenuDialog();
    void AddSurvey(short item);
    void ShowLayout(LayoutT layout);

    LayoutT m_eLayout = LAYOUT_NORMAL;
};

/** Starts the survey, or beeps and says that it cannot. */
class SurveyCommandC : public UTL::CommandI {
public:
    long Execute() override;
    bool CanExecute() const override;
};

/** Opens the menu of the programs under the rules of the key PROG. */
class ProgramsCommandC : public UTL::CommandI {
public:
    long Execute() override;
};

/** Chooses the sensor from the main menu, or changes it in a running survey. */
class InstrModeSelCommand : public UTL::CommandI {
public:
    long Execute() override;
};

/** Opens the settings of the sensor at work from the main menu. */
class InstrModeConfCommand : public UTL::CommandI {
public:
    long Execute() override;
};

}  // namespace FWK

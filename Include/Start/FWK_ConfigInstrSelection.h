#pragma once

#include "GUI_Controller.h"
#include "GUI_StandardDialog.h"
#include "GUI_SubSystem.h"
#include "OBS_Observer.h"

namespace FWK {

/** Where the user's wish to see the selection at each start is kept. */
inline constexpr char INSTR_SELECTION_KEY[] = "SOFTWARE\\Talvex Meridane\\Kestrix";
inline constexpr char INSTR_SELECTION_VALUE[] = "bShowAtStartup";

/** The sensor with which the instrument begins: the one chosen last when it does not ask, else its usual one.
 */
GUI::SensorPlatformT GetSensorAtStart(GUI::SensorPlatformT usual);

/** A picture in a page. */
class BitmapDrawCtrlC : public GUI::DrawCtrlC {
public:
    static constexpr int NO_BITMAP = 490;

    /** False for an unknown picture; none is shown then. */
    virtual bool SetBitmap(int bitmap, bool show = true, short = 0, short = 0);
    virtual void DrawBitmap();
    void Draw() override;

private:
    int m_iBitmap = NO_BITMAP;
    bool m_bShow = true;
};

/** The page on which the user chooses the sensor. It proposes the one that is not at work. */
class InstrSelectionDialogC : public OBS::CommandC, public GUI::StandardDialogC {
public:
    InstrSelectionDialogC();

    unsigned short GetSelectedSensorTok() const;
    unsigned short GetSelectedShowAtStartupTok() const;

    void OnSensorSelected(unsigned short event, unsigned long data);
    /** Opens the settings of the sensor at work. */
    void OnF2Pressed() override;
    bool OnKeyPress(wchar_t key, bool pressed) override;

private:
    void BuildControls(bool showAtStartup);
    void ShowPicture(int bitmap);

    GUI::ComboLineCtrlC* m_poSensor = nullptr;
    GUI::ComboLineCtrlC* m_poStartup = nullptr;
    OBS::ObserverC m_oSensorObserver;
};

/** Lets the user choose the sensor to work with. CONT switches to it. */
class ConfigInstrSelectionControllerC : public GUI::ControllerC {
public:
    ConfigInstrSelectionControllerC();

    void OnControllerActivated() override;
    void OnControllerClosed(long exitCode) override;
    void OnF1Pressed() override;
    void OnSHF6Pressed() override;

    void StoreShowAtStartup();
    void WriteShowAtStartup(bool show);

private:
    InstrSelectionDialogC* m_poDialog;
};

}  // namespace FWK

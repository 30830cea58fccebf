#pragma once

#include "GUI_TabbedDialog.h"
#include "Survey/FWK_AutoLogOffset.h"

namespace FWK {

class AutoLogEngineC;
class CodeEntryControllerC;

/** The settings of offset points and, while no points are being logged, the page of their code. */
class AutoLogOffsetControllerC : public OBS::CommandC, public GUI::TabbedControllerC {
public:
    /** The engine must outlast the pages. */
    AutoLogOffsetControllerC(AutoLogEngineC* engine, AutoLogOffsetModelC::OffsetTypeT type);

    void OnControllerActivated() override;
    void OnF1Pressed() override;
    /** Opens the settings of the other kind of offset points. */
    void OnF2Pressed() override;

private:
    /** Takes over and stores what was entered; false when something is wrong: the user was told. */
    bool accept();
    bool acceptCode();
    /** The page of the code is there only while offset points are switched on. */
    void OnSwitch(unsigned short, unsigned long) { showCodePage(); }
    void showCodePage();
    void createCodePage();
    bool isCodePageShown() const { return GetTabbedDialog()->GetPageCount() > 1; }

    AutoLogEngineC& m_oEngine;
    AutoLogOffsetModelC& m_oModel;
    /** Null until offsets are switched on. */
    CodeEntryControllerC* m_poCodes = nullptr;
    OBS::ObserverC m_oSwitchObserver;
};

}  // namespace FWK

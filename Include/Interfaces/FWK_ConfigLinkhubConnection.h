#pragma once

#include "CCF_Gateways.h"
#include "GUI_StandardDialog.h"
#include "OBS_Observer.h"

#include <array>

namespace FWK {

/** The profile of a communication gateway, and the way on which it reaches the reference station. */
class LinkhubConnConfigDlgC : public OBS::CommandC, public GUI::StandardDialogC {
public:
    /** continueWithout: the user may go on although the gateway does not answer. */
    LinkhubConnConfigDlgC(CCF::ITF::LinkhubProxyC* gateway, bool continueWithout);

    void RefreshControls() override;
    void OnF1Pressed() override;

private:
    using SelectionT = CCF::ITF::LinkhubProxyC::SelectionT;

    GUI::ComboLineCtrlC* addLine(GUI::InputControlT kind, unsigned short label);
    SelectionT getSelection() const;
    /** Shows only the line of the chosen way. */
    void OnRefSelectChanged(unsigned short, unsigned long);
    void OnProfileChanged(unsigned short, unsigned long);
    bool store();

    BSS::UTI::SmartPtrC<CCF::ITF::LinkhubProxyC> m_spGateway;
    bool m_bContinueWithout;
    bool m_bAnswers = false;
    GUI::ComboLineCtrlC* m_poProfile;
    GUI::ComboLineCtrlC* m_poProfileNo;
    GUI::ComboLineCtrlC* m_poSelection;
    /** The line of each way, by SelectionT; null for a way without one. */
    std::array<GUI::ComboLineCtrlC*, 5> m_aWays{};
    OBS::ObserverListC m_oObservers;
};

}  // namespace FWK

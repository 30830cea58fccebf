/*
 * Combo box lines with two choices, where SwitchCtrlC builds the line and the derived classes
 * supply the texts. The item values are 1 for on or yes and 0 for off or no, independent of the
 * wording.
 */
#include "PointEntry/FWK_SwitchCtrls.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"

#include "Tokens/PointEntry.h"

namespace FWK {

namespace {

const ComboLineFactoryC<OnOffCtrlC, LINE_ON_OFF, ON_OFF_LINE_TOK> s_onOff;
const ComboLineFactoryC<YesNoCtrlC, LINE_YES_NO, YES_NO_LINE_TOK> s_yesNo;

}  // namespace

SwitchCtrlC::SwitchCtrlC(unsigned short lineId, unsigned short label, unsigned short on, unsigned short off)
    : ComboLineCtrlC(GUI::IC_ComboBox)
{
    SetType(lineId);
    GetTextCtrl()->SetTextTok(label);
    GetComboBoxInputCtrl()->AddItemTok(on, 0, 1);
    GetComboBoxInputCtrl()->AddItemTok(off, 0, 0);
}

// The same text serves as the label of the line and as its first choice.
OnOffCtrlC::OnOffCtrlC() : SwitchCtrlC(LINE_ON_OFF, SWITCH_ON_TOK, SWITCH_ON_TOK, SWITCH_OFF_TOK) {}

YesNoCtrlC::YesNoCtrlC(unsigned short label) : SwitchCtrlC(LINE_YES_NO, label, YES_CHOICE_TOK, NO_CHOICE_TOK)
{
}

}  // namespace FWK

#pragma once

#include "GUI_ComboLine.h"
#include "Tokens/common.h"

namespace FWK {

/** A line with two choices, 1 and 0. It needs no model. */
class SwitchCtrlC : public GUI::ComboLineCtrlC {
public:
    bool IsOn() const { return GetComboBoxInputCtrl()->GetSelectedId() == 1; }

protected:
    SwitchCtrlC(unsigned short lineId, unsigned short label, unsigned short on, unsigned short off);
};

/** On and Off. */
class OnOffCtrlC : public SwitchCtrlC {
public:
    OnOffCtrlC();
};

/** Yes and No. */
class YesNoCtrlC : public SwitchCtrlC {
public:
    explicit YesNoCtrlC(unsigned short label = YES_CHOICE_TOK);
};

}  // namespace FWK

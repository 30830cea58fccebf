#pragma once

#include "Coding/FWK_EditButtonCodesCtrl.h"
#include "Survey/FWK_Tapsets.h"

#include "GUI_Group.h"

namespace FWK {

/** The keys of a code block, three in a row. */
class TapsetsCodeBlockCtrlC : public GUI::GroupCtrlC {
public:
    /** Id of the first key; the others follow. */
    static constexpr long FIRST_KEY = 100;

    TapsetsCodeBlockCtrlC(const TapsetsConfigModelC& settings, SurveyModelC* survey, GUI::DialogC* page);

    const std::vector<EditButtonCodesCtrlC*>& GetKeys() const { return m_vpoKeys; }
    /** After a point was stored: the focus goes on to the next key as the settings say. Nothing happens when
     * no key has the focus. */
    void MoveFocus();

private:
    /** The next key when the focus goes back and forth. The keys at both ends keep it for two points. */
    int nextBackAndForth(int key, int step);

    std::vector<EditButtonCodesCtrlC*> m_vpoKeys;
    TapsetsConfigModelC::FocusMethodT m_eMethod;
    TapsetsConfigModelC::FocusDirectionT m_eDirection;
    int m_iLastKey = -1;
    /** -1 while the focus goes back against the direction of the settings, else 1. */
    int m_iTurn = 1;
};

}  // namespace FWK

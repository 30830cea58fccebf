#pragma once

#include "Coding/FWK_EditButtonCodesCtrl.h"
#include "Survey/FWK_Tapsets.h"

#include "GUI_Group.h"

namespace FWK {

/** The keys of a code block, three in a row. */
class TapsetsCodeBlockCtrlC : public OBS::CommandC, public GUI::GroupCtrlC {
public:
    /** Id of the first key; the others follow. */
    static constexpr long FIRST_KEY = 100;

    TapsetsCodeBlockCtrlC(const TapsetsConfigModelC& settings, SurveyModelC* survey, GUI::DialogC* page);

    const std::vector<EditButtonCodesCtrlC*>& GetKeys() const { return m_vpoKeys; }
    /** After a point was stored: the focus goes on to the next key as the settings say. Nothing happens when
     * no key has the focus. */
    void MoveFocus();

    /** Looks which key has the code of the next point. While another line has the focus, a mark tells it: on
     * the way there each key that the arrow passed has given its code. */
    void FindCurrent();
    void writeTo(GUI::ScreenT& screen) override;

private:
    /** The next key when the focus goes back and forth. The keys at both ends keep it for two points. */
    int nextBackAndForth(int key, int step);
    void OnCodeEntered(unsigned short, unsigned long) { FindCurrent(); }

    std::vector<EditButtonCodesCtrlC*> m_vpoKeys;
    TapsetsConfigModelC::FocusMethodT m_eMethod;
    TapsetsConfigModelC::FocusDirectionT m_eDirection;
    /** Id of the key with the code of the next point, 0 without one. */
    long m_lCurrent = 0;
    OBS::ObserverC m_oCodeObserver{this, &TapsetsCodeBlockCtrlC::OnCodeEntered};
    int m_iLastKey = -1;
    /** -1 while the focus goes back against the direction of the settings, else 1. */
    int m_iTurn = 1;
};

}  // namespace FWK

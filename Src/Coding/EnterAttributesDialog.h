#pragma once

#include "Coding/FWK_CodeCtrls.h"
#include "Coding/FWK_CodeDialogs.h"
#include "MeasCtrl/FWK_AttributeCtrl.h"

namespace FWK {

/** A code, the values of its attributes, and below them attributes that the user adds. */
class EnterAttributesDialogC : public OBS::CommandC, public BaseEditCodeDialogC {
public:
    /** With values, the present code of the owner comes with them. */
    EnterAttributesDialogC(CodeModelC* model, DlgT type, SurveyModelC* survey,
                           const std::vector<ODM::DbVariantC>& presentValues, bool showPointId);

    CodesComboBoxC& GetCodeBox() const { return *m_poCodeBox; }
    /** Null unless it is shown. */
    GUI::ComboLineCtrlC* GetPointIdLine() const { return m_poPointId; }
    size_t GetAttributeLineCount() const { return m_vpoAttributes.size(); }
    /** False when two attributes have the same name; the user was told. */
    bool CheckAttributeNames();

    void RefreshControls() override;
    void UpdateData() override;

private:
    void showCode();
    void OnCodeSelected(unsigned short code, unsigned long data);
    void OnCodelistChanged(unsigned short code, unsigned long data);

    DlgT m_eType;
    UTL::RefPtrC<SurveyModelC> m_spSurvey;
    StringC m_sPresentCode;
    std::vector<ODM::DbVariantC> m_vPresentValues;
    GUI::ComboLineCtrlC* m_poPointId = nullptr;
    CodesComboBoxC* m_poCodeBox;
    GUI::ComboLineCtrlC* m_poDescription;
    std::vector<AttributeCtrlC*> m_vpoAttributes;
    OBS::ObserverC m_oCodeObserver;
    OBS::ObserverC m_oSystemObserver;
};

}  // namespace FWK

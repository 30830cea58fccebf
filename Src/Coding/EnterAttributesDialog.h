#pragma once

#include "CodeValuesDialog.h"

namespace FWK {

/** The code is one of the codelist; on the pages of points, lines and areas the user chooses it. */
class EnterAttributesDialogC : public CodeValuesDialogC {
public:
    /** With values, the present code of the owner comes with them. */
    EnterAttributesDialogC(CodeModelC* model, DlgT type, SurveyModelC* survey,
                           const std::vector<ODM::DbVariantC>& presentValues, bool showPointId);

    CodesComboBoxC& GetCodeInput() const override { return *m_poCodeBox; }

    void RefreshControls() override;
    void UpdateData() override;

private:
    void showCode() override;
    void OnCodeSelected(unsigned short code, unsigned long data);
    void OnCodelistChanged(unsigned short code, unsigned long data);

    StringC m_sPresentCode;
    std::vector<ODM::DbVariantC> m_vPresentValues;
    CodesComboBoxC* m_poCodeBox;
    OBS::ObserverC m_oCodeObserver;
    OBS::ObserverC m_oSystemObserver;
};

}  // namespace FWK

#pragma once

#include "CodeValuesDialog.h"

namespace FWK {

/** The code is typed. One that the user made this way has attributes for texts of any kind. */
class BaseStdCodeDialogC : public CodeValuesDialogC {
public:
    BaseStdCodeDialogC(CodeModelC* model, DlgT type, SurveyModelC* survey, bool showPointId);

    StdCodeEditStringCtrlC& GetCodeInput() const override { return *m_poCode; }
    /** Whether the codelist has a code with attributes of its own for what is typed. */
    bool IsCodeOfCodelist() const;

    void UpdateData() override;

private:
    void showCode() override;
    void OnCodeTyped(unsigned short code, unsigned long data);

    StdCodeEditStringCtrlC* m_poCode;
    StringC m_sShownCode;
    OBS::ObserverC m_oCodeObserver;
};

}  // namespace FWK

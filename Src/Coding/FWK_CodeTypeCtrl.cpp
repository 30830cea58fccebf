#include "CodeKinds.h"

#include "Coding/FWK_CodeCtrls.h"
#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "PointEntry/FWK_MeasCtrlBase.h"
#include "Settings/FWK_CodingSettings.h"

namespace FWK {

namespace {

using ODM::DbCodeDescriptorC;

/** Whether the code belongs to a point, a line or an area. It is chosen where codes are typed and linework is
 * on; elsewhere the code says it. */
class CodeTypeCtrlC : public MeasCtrlBaseC {
public:
    CodeTypeCtrlC();

private:
    OBS::SubjectC* valueSubject(SurveyModelC& model) const override { return &model.GetEnteredCode(); }
    void showValue() override;
    void storeValue() override;
    void OnConfigurationChanged(unsigned short, unsigned long);

    OBS::ObserverC m_oConfigObserver;
};

const ComboLineFactoryC<CodeTypeCtrlC, LINE_CODE_TYPE, CODE_TYPE_TOK> s_codeType;

CodeTypeCtrlC::CodeTypeCtrlC()
    : MeasCtrlBaseC(GUI::IC_String, LINE_CODE_TYPE,
                    {SurveyModelC::AR_CodesDisabled, SurveyModelC::AR_CodesNoFocus}),
      m_oConfigObserver(this, &CodeTypeCtrlC::OnConfigurationChanged)
{
    m_oConfigObserver.Attach(ConfigCodingModelC::GetConfigChangedSubject());
    OnConfigurationChanged(0, 0);
}

void CodeTypeCtrlC::OnConfigurationChanged(unsigned short, unsigned long)
{
    const ConfigCodingModelC settings = CodingSettings();
    const bool chosen = settings.GetCodingMethod() == CCM_Typed && settings.GetLinework() == CL_On;
    SetInputInputControlType(chosen ? GUI::IC_ComboBox : GUI::IC_String);
    if (chosen)
        for (const CodeKindT& kind : CODE_KINDS)
            if (kind.kind != DbCodeDescriptorC::IUK_FreeCode)
                GetComboBoxInputCtrl()->AddItemTok(kind.name, 0, kind.kind);
    allow(chosen ? CS_ReadWrite : CS_FocusUnable);
    showValue();
}

void CodeTypeCtrlC::showValue()
{
    const auto kind = GetSurveyModel() ? GetSurveyModel()->GetCodeType() : DbCodeDescriptorC::IUK_None;
    if (auto* const choice = GetComboBoxInputCtrl()) {
        // Without a code, the next new one that the user types becomes a point code.
        choice->SetSelectedId(kind == DbCodeDescriptorC::IUK_None ? DbCodeDescriptorC::IUK_PointCode : kind);
        return;
    }
    const CodeKindT* const known = FindCodeKind(kind);
    GetStringInputCtrl()->SetString(StringC(0, known ? known->name : NOT_AVAILABLE_TOK));
}

void CodeTypeCtrlC::storeValue()
{
    const auto kind =
        static_cast<DbCodeDescriptorC::IntendedUseKindT>(GetComboBoxInputCtrl()->GetSelectedId());
    GetSurveyModel()->GetEnteredCode().SetKind(kind);
    TellIfInCodelist(GetSurveyModel()->GetEnteredCode().GetCode());
}

}  // namespace

}  // namespace FWK

/*
 * Lines for choosing or typing the code of a point and for showing its description. A user's entry
 * goes from GuiCtrlMessage into the survey model, and a change in the model comes back through
 * ModelMessage, which brings the input into line with it. The input is made for the current
 * measurement job, so buildInput replaces it when the job or its codelist changes. The description
 * line listens to code change notices and does not write to the model.
 */
#include "MeasCtrl/FWK_PointCodeCtrl.h"

#include "Coding/FWK_CodeChangedSubject.h"
#include "Coding/FWK_CodeConfigSet.h"
#include "Coding/FWK_CodeCtrls.h"
#include "Config/FWK_ConfigCoding.h"
#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_DBCommonFunctions.h"

#include "Tokens/Coding.h"
#include "Tokens/MeasCtrl.h"

namespace FWK {

namespace {

using ODM::DbCodeDescriptorC;

constexpr LineRestrictionT RESTRICTION = {SurveyModelC::AR_CodesDisabled, SurveyModelC::AR_CodesNoFocus};

// Three line ids share one class. The id decides in the constructor whether the code is typed,
// whether the last code is wanted and which label is shown.
const TypedComboLineFactoryC<PointCodeCtrlC, LINE_POINT_CODE, POINT_CODE_LINE_TOK> s_code;
const TypedComboLineFactoryC<PointCodeCtrlC, LINE_POINT_CODE_AUTO, AUTO_POINT_CODE_LINE_TOK> s_autoCode;
const TypedComboLineFactoryC<PointCodeCtrlC, LINE_POINT_CODE_SELECTION, POINT_CODE_LINE_TOK> s_selection;
const ComboLineFactoryC<PointCodeDescrCtrlC, LINE_POINT_CODE_DESCRIPTION, POINT_CODE_DESCRIPTION_LINE_TOK>
    s_description;

CodesIteratorConfigSetC OfferedCodes(const ODM::DbDatabaseC* job)
{
    using ConfigC = CodesIteratorConfigSetC;
    const bool withLinework = CodeConfigSetC::GetLinework() == CL_On;
    ConfigC config;
    config.LoadSortCriterion(job);
    config.SetActiveGroupsOnly(true);
    config.SetNoneOption(true);
    config.SetIntendedUseFilter(withLinework ? ConfigC::IUF_Linework : ConfigC::IUF_PointCodes);
    config.SetDialogType(withLinework ? ConfigC::CD_LineworkCodes : ConfigC::CD_PointCodes);
    return config;
}

bool IsTyped(unsigned short lineId)
{
    // Read once, when the line is constructed: buildInput uses the answer kept in m_bTyped, even
    // after a change of job. The selection line is a choice list whatever the coding method is.
    ConfigCodingModelC settings;
    settings.LoadData();
    return settings.GetCodingMethod() == CCM_1 && lineId != LINE_POINT_CODE_SELECTION;
}

}  // namespace

PointCodeCtrlC::PointCodeCtrlC(unsigned short lineId)
    : MeasCtrlBaseC(GUI::IC_String, lineId, RESTRICTION), m_bTyped(IsTyped(lineId)),
      m_bLastCodeWanted(lineId == LINE_POINT_CODE_AUTO),
      m_oSystemObserver(this, &PointCodeCtrlC::OnSystemEvent)
{
    GetTextCtrl()->SetTextTok(lineId == LINE_POINT_CODE_AUTO ? AUTO_POINT_CODE_TOK : POINT_CODE_CHOICE_TOK);
    m_oSystemObserver.Attach(AppSystemInfoC::Instance()->GetSubject());
    buildInput();
}

// m_poInput is cleared first because it points to the input that is about to be replaced. It stays
// null without a job, which is what the other methods test. During construction there is no model
// yet, so SetModel hands it to the input later.
void PointCodeCtrlC::buildInput()
{
    ODM::DbDatabaseC* const job = AppSystemInfoC::Instance()->GetMeasJobDatabase(false);
    m_poInput = nullptr;
    if (!job) {
        SetInputInputControlType(GUI::IC_String);
    } else if (m_bTyped) {
        auto* const field = new StdCodeEditStringCtrlC(job);
        SetInputCtrl(field, GUI::IC_String);
        SetEmptyAllowed(true);
        m_poInput = field;
    } else {
        auto* const box = new CodesComboBoxC(job, OfferedCodes(job));
        SetInputCtrl(box, GUI::IC_ComboBoxDyn);
        m_poInput = box;
    }
    if (m_poInput) {
        m_poInput->SelectCode({});
    }
    if (m_poInput && GetSurveyModel()) {
        m_poInput->SetSurveyModel(GetSurveyModel());
    }
    updateState();
}

bool PointCodeCtrlC::SetModel(GUI::ModelC* model)
{
    const bool fits = MeasCtrlBaseC::SetModel(model);
    if (fits && m_poInput) {
        m_poInput->SetSurveyModel(GetSurveyModel());
    }
    return fits;
}

void PointCodeCtrlC::OnSystemEvent(unsigned short code, unsigned long)
{
    if (code == AppSystemInfoC::NC_ON_MEAS_JOB_CHANGED || code == AppSystemInfoC::NC_ON_CODELIST_CHANGED) {
        buildInput();
    }
}

void PointCodeCtrlC::OnPreShow()
{
    MeasCtrlBaseC::OnPreShow();
    // The exchange comes last, so the wish for the last code is used up only when an input and a
    // model exist. After that it is false, and showing the line again leaves the user's code
    // alone.
    if (!m_poInput || !GetSurveyModel() || !std::exchange(m_bLastCodeWanted, false)) {
        return;
    }
    CodeConfigSetC last;
    last.LoadTempConfig();
    const auto code =
        DBCommonFunctionsC::GetCode(last.GetLastStoredAutoPointCode(), DbCodeDescriptorC::IUK_PointCode,
                                    false, AppSystemInfoC::Instance()->GetMeasJobDatabase(false), false);
    if (!code.IsNull()) {
        GetSurveyModel()->SetCodeValue(CodesIteratorC::CreateUniqueString(code), code->GetIntendedUse());
    }
}

void PointCodeCtrlC::ModelMessage(unsigned short message, unsigned long)
{
    if (!m_poInput) {
        return;
    }
    if (message == SurveyModelC::NC_ON_STANDARD_CODE_VALUE_CHANGED) {
        // The cast holds because buildInput creates a StdCodeEditStringCtrlC whenever m_bTyped is
        // set and there is a job, and without a job m_poInput is null.
        if (m_bTyped) {
            static_cast<StdCodeEditStringCtrlC*>(m_poInput)->TypeCode(
                GetSurveyModel()->GetStandardCodeValue());
        }
        return;
    }
    StringC text;
    DbCodeDescriptorC::IntendedUseKindT kind;
    GetSurveyModel()->GetCodeValue(text, kind);
    const ODM::DbCodeDescriptorRefC code = DBCommonFunctionsC::GetCode(
        text, kind, true, AppSystemInfoC::Instance()->GetMeasJobDatabase(false), true);
    // Only a difference is announced. After a user's choice the model reports a code that is
    // already selected, and the round ends here. The notice carries a bare pointer, so it is sent
    // synchronously while the local reference still holds the code.
    if (m_poInput->GetSelectedCode() != code.Ptr()) {
        GetSurveyModel()->GetCodeChangedSubject()->NotifySync(CE_SelectCode,
                                                              reinterpret_cast<unsigned long>(code.Ptr()));
    }
}

void PointCodeCtrlC::GuiCtrlMessage(unsigned short, unsigned long)
{
    if (!m_poInput || !GetSurveyModel() || !GetChangedByUser()) {
        return;
    }
    // The flag stands for one entry of the user. It is cleared before the model is written, so
    // messages that come without a new entry stop at the check above.
    SetChangedByUser(false);
    if (m_bTyped) {
        GetSurveyModel()->SetStandardCodeValue(GetStringInputCtrl()->GetString());
        return;
    }
    const DbCodeDescriptorC* const code = m_poInput->GetSelectedCode();
    // An empty selection is written too, as an empty text with IUK_None, so the model does not
    // keep the former code.
    GetSurveyModel()->SetCodeValue(code ? CodesIteratorC::CreateUniqueString(code) : StringC(),
                                   code ? code->GetIntendedUse() : DbCodeDescriptorC::IUK_None);
    GetSurveyModel()->SetCodeChangedSinceLastMeas(true);
}

// The no-focus mask of 0 matches no restriction, so apart from AR_CodesDisabled only isEditable
// can close this line.
PointCodeDescrCtrlC::PointCodeDescrCtrlC()
    : MeasCtrlBaseC(GUI::IC_String, LINE_POINT_CODE_DESCRIPTION, {SurveyModelC::AR_CodesDisabled, 0})
{
    GetTextCtrl()->SetTextTok(CODE_DESCRIPTION_TOK);
    SetEmptyAllowed(true);
    updateState();
}

void PointCodeDescrCtrlC::UtilCtrlMessage(unsigned short event, unsigned long data)
{
    // The data is the address of the descriptor, or 0, which empties the line.
    if (event == CE_CodeChanged) {
        const auto* const code = reinterpret_cast<const DbCodeDescriptorC*>(data);
        GetStringInputCtrl()->SetString(code ? code->GetDescription() : StringC());
    }
}

}  // namespace FWK

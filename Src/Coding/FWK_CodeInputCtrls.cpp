#include "PointEntry/FWK_MeasCtrlBase.h"

#include "Coding/FWK_CodeCtrls.h"
#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "PointEntry/FWK_CodeChangedSubject.h"
#include "Settings/FWK_ConfigCoding.h"

#include "Tokens/Coding.h"

namespace FWK {

namespace {

using ODM::DbCodeDescriptorC;
using ConfigC = CodesIteratorConfigSetC;

ODM::DbDatabaseC* MeasJob() { return AppSystemInfoC::Instance()->GetMeasJobDatabase(false); }

/** An input for a code of the measurement job. It goes with the job; without one it cannot be entered. */
class JobCodeCtrlC : public MeasCtrlBaseC {
public:
    bool SetModel(GUI::ModelC* model) override
    {
        const bool fits = MeasCtrlBaseC::SetModel(model);
        if (fits && m_poInput)
            m_poInput->SetSurveyModel(GetSurveyModel());
        return fits;
    }

protected:
    JobCodeCtrlC(unsigned short lineId, const LineRestrictionT& restriction)
        : MeasCtrlBaseC(GUI::IC_String, lineId, restriction),
          m_oSystemObserver(this, &JobCodeCtrlC::OnSystemEvent)
    {
        m_oSystemObserver.Attach(AppSystemInfoC::Instance()->GetSubject());
    }

    /** Null without a measurement job. */
    CodeInputC* input() const { return m_poInput; }
    /** Puts an input for codes of the job into the line. */
    virtual CodeInputC* createInput(ODM::DbDatabaseC* job) = 0;
    void buildInput();

    CodeInputC* putChoice(ODM::DbDatabaseC* job, ConfigC::IntendedUseFilterT kinds,
                          ConfigC::eCodesDialogT table);

private:
    void OnSystemEvent(unsigned short code, unsigned long)
    {
        if (code == AppSystemInfoC::NC_ON_MEAS_JOB_CHANGED || code == AppSystemInfoC::NC_ON_CODELIST_CHANGED)
            buildInput();
    }

    CodeInputC* m_poInput = nullptr;
    OBS::ObserverC m_oSystemObserver;
};

void JobCodeCtrlC::buildInput()
{
    ODM::DbDatabaseC* const job = MeasJob();
    m_poInput = nullptr;
    if (job) {
        m_poInput = createInput(job);
        m_poInput->SelectCode({});
    } else {
        SetInputInputControlType(GUI::IC_String);
    }
    if (m_poInput && GetSurveyModel())
        m_poInput->SetSurveyModel(GetSurveyModel());
    allow(m_poInput ? CS_ReadWrite : CS_FocusUnable);
}

CodeInputC* JobCodeCtrlC::putChoice(ODM::DbDatabaseC* job, ConfigC::IntendedUseFilterT kinds,
                                    ConfigC::eCodesDialogT table)
{
    ConfigC config;
    config.LoadSortCriterion(job);
    config.SetActiveGroupsOnly(true);
    config.SetNoneOption(true);
    config.SetIntendedUseFilter(kinds);
    config.SetDialogType(table);
    auto* const box = new CodesComboBoxC(job, config);
    SetInputCtrl(box, GUI::IC_ComboBoxDyn);
    return box;
}

bool IsTyped(unsigned short lineId)
{
    ConfigCodingModelC settings;
    settings.LoadData();
    return settings.GetCodingMethod() == CCM_1 && lineId != LINE_POINT_CODE_SELECTION;
}

/** The code of the next point: a choice or, where the coding settings say so, a typed text. */
class PointCodeCtrlC : public JobCodeCtrlC {
public:
    explicit PointCodeCtrlC(unsigned short lineId)
        : JobCodeCtrlC(lineId, {SurveyModelC::AR_CodesDisabled, SurveyModelC::AR_CodesNoFocus}),
          m_bTyped(IsTyped(lineId)), m_bLastCodeWanted(lineId == LINE_POINT_CODE_AUTO)
    {
        buildInput();
    }

    /** The line for automatic points begins with the code that they had last. */
    void OnPreShow() override;

private:
    OBS::SubjectC* valueSubject(SurveyModelC& model) const override { return model.GetPointCodeSubject(); }
    CodeInputC* createInput(ODM::DbDatabaseC* job) override;
    void ModelMessage(unsigned short code, unsigned long data) override;
    void GuiCtrlMessage(unsigned short code, unsigned long data) override;

    bool m_bTyped;
    bool m_bLastCodeWanted;
};

const TypedComboLineFactoryC<PointCodeCtrlC, LINE_POINT_CODE, POINT_CODE_LINE_TOK> s_code;
const TypedComboLineFactoryC<PointCodeCtrlC, LINE_POINT_CODE_AUTO, AUTO_POINT_CODE_LINE_TOK> s_autoCode;
const TypedComboLineFactoryC<PointCodeCtrlC, LINE_POINT_CODE_SELECTION, POINT_CODE_LINE_TOK> s_selection;

CodeInputC* PointCodeCtrlC::createInput(ODM::DbDatabaseC* job)
{
    if (m_bTyped) {
        auto* const field = new StdCodeEditStringCtrlC(job);
        SetInputCtrl(field, GUI::IC_String);
        SetEmptyAllowed(true);
        return field;
    }
    return CodeConfigSetC::GetLinework() == CL_On
               ? putChoice(job, ConfigC::IUF_Linework, ConfigC::CD_LineworkCodes)
               : putChoice(job, ConfigC::IUF_PointCodes, ConfigC::CD_PointCodes);
}

void PointCodeCtrlC::OnPreShow()
{
    JobCodeCtrlC::OnPreShow();
    if (!input() || !GetSurveyModel() || !std::exchange(m_bLastCodeWanted, false) ||
        input()->GetSelectedCode())
        return;
    CodeConfigSetC last;
    last.LoadTempConfig();
    const auto code = DBCommonFunctionsC::GetCode(last.GetLastStoredAutoPointCode(),
                                                  DbCodeDescriptorC::IUK_PointCode, false, MeasJob(), false);
    if (!code.IsNull())
        GetSurveyModel()->SetCodeValue(CodesIteratorC::CreateUniqueString(code), code->GetIntendedUse());
}

void PointCodeCtrlC::ModelMessage(unsigned short message, unsigned long)
{
    if (!input())
        return;
    if (message == SurveyModelC::NC_ON_STANDARD_CODE_VALUE_CHANGED) {
        if (m_bTyped)
            static_cast<StdCodeEditStringCtrlC*>(input())->TypeCode(GetSurveyModel()->GetStandardCodeValue());
        return;
    }
    StringC text;
    DbCodeDescriptorC::IntendedUseKindT kind;
    GetSurveyModel()->GetCodeValue(text, kind);
    const ODM::DbCodeDescriptorRefC code = DBCommonFunctionsC::GetCode(text, kind, true, MeasJob(), true);
    if (input()->GetSelectedCode() != code.Ptr()) {
        GetSurveyModel()->GetCodeChangedSubject()->NotifySync(CE_SelectCode,
                                                              reinterpret_cast<unsigned long>(code.Ptr()));
    }
}

void PointCodeCtrlC::GuiCtrlMessage(unsigned short, unsigned long)
{
    if (!input() || !GetSurveyModel() || !takeChangeByUser())
        return;
    if (m_bTyped) {
        GetSurveyModel()->SetStandardCodeValue(GetStringInputCtrl()->GetString());
        return;
    }
    const DbCodeDescriptorC* const code = input()->GetSelectedCode();
    GetSurveyModel()->SetCodeValue(code ? CodesIteratorC::CreateUniqueString(code) : StringC(),
                                   code ? code->GetIntendedUse() : DbCodeDescriptorC::IUK_None);
    GetSurveyModel()->SetCodeChangedSinceLastMeas(true);
}

/** The free code that is to be recorded. */
class FreeCodeSelectionCtrlC : public JobCodeCtrlC {
public:
    FreeCodeSelectionCtrlC()
        : JobCodeCtrlC(LINE_FREE_CODE_SELECTION,
                       {SurveyModelC::AR_FreeCodeDisabled, SurveyModelC::AR_FreeCodeNoFocus})
    {
        buildInput();
    }

private:
    OBS::SubjectC* valueSubject(SurveyModelC& model) const override { return model.GetFreeCodeCtrlSubject(); }
    CodeInputC* createInput(ODM::DbDatabaseC* job) override
    {
        return putChoice(job, ConfigC::IUF_FreeCodes, ConfigC::CD_ChooseFreeCode);
    }
    StringC chosen() const
    {
        const DbCodeDescriptorC* const code = input()->GetSelectedCode();
        return code ? code->GetCodeId() : StringC();
    }

    void ModelMessage(unsigned short message, unsigned long) override
    {
        const StringC& wanted = GetSurveyModel()->GetFreeCodeValue();
        if (message == SurveyModelC::NC_ON_VALUE_CHANGED && input() && chosen() != wanted) {
            input()->SelectCode(
                DBCommonFunctionsC::GetCode(wanted, DbCodeDescriptorC::IUK_FreeCode, false, MeasJob(), true));
        }
    }
    /** The input keeps the mark of the change: the code store asks for it. */
    void GuiCtrlMessage(unsigned short message, unsigned long) override
    {
        if (message == NTF_SELECTION_CHANGED && input() && GetSurveyModel() && GetChangedByUser())
            GetSurveyModel()->SetFreeCodeValue(chosen());
    }
};

const ComboLineFactoryC<FreeCodeSelectionCtrlC, LINE_FREE_CODE_SELECTION, FREE_CODE_LINE_TOK> s_freeCode;

/** What the code of the point means. */
class PointCodeDescrCtrlC : public MeasCtrlBaseC {
public:
    PointCodeDescrCtrlC()
        : MeasCtrlBaseC(GUI::IC_String, LINE_POINT_CODE_DESCRIPTION, {SurveyModelC::AR_CodesDisabled})
    {
        SetEmptyAllowed(true);
        allow(CS_FocusUnable);
    }

private:
    void UtilCtrlMessage(unsigned short event, unsigned long data) override
    {
        if (event == CE_CodeChanged) {
            const auto* const code = reinterpret_cast<const DbCodeDescriptorC*>(data);
            GetStringInputCtrl()->SetString(code ? code->GetDescription() : StringC());
        }
    }
};

const ComboLineFactoryC<PointCodeDescrCtrlC, LINE_POINT_CODE_DESCRIPTION, POINT_CODE_DESCRIPTION_LINE_TOK>
    s_description;

}  // namespace

}  // namespace FWK

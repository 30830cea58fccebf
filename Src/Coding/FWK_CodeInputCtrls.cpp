#include "PointEntry/FWK_MeasCtrlBase.h"

#include "Coding/FWK_CodeCtrls.h"
#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_PointSources.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Settings/FWK_CodingSettings.h"

#include "Tokens/Coding.h"

namespace FWK {

namespace {

using ODM::DbCodeDescriptorC;
using ConfigC = CodesIteratorConfigSetC;

/** A line for a code of the measurement job. It gets a new input with each job; without a job nothing can be
 * entered. */
class JobCodeCtrlC : public MeasCtrlBaseC {
public:
    bool SetModel(GUI::ModelC* model) override
    {
        const bool fits = MeasCtrlBaseC::SetModel(model);
        if (fits && m_poInput)
            m_poInput->SetEnteredCode(enteredCode());
        return fits;
    }

protected:
    JobCodeCtrlC(unsigned short lineId, const LineRestrictionT& restriction)
        : MeasCtrlBaseC(GUI::IC_String, lineId, restriction),
          m_oSystemObserver(this, &JobCodeCtrlC::OnSystemEvent)
    {
        m_oSystemObserver.Attach(AppSystemInfoC::Instance()->GetSubject());
    }

    /** The entered code that the input shows; null without a survey model. */
    virtual EnteredCodeC* enteredCode() = 0;
    /** Puts an input for codes of the job into the line. */
    virtual CodeInputC* createInput(ODM::DbDatabaseC* job) = 0;
    void buildInput();

    CodeInputC* putChoice(ODM::DbDatabaseC* job, ConfigC::IntendedUseFilterT kinds,
                          ConfigC::eCodesDialogT table);

private:
    void OnSystemEvent(unsigned short code, unsigned long)
    {
        if (code == AppSystemInfoC::NC_ON_MEAS_JOB_CHANGED)
            buildInput();
        else if (auto* const choice = dynamic_cast<CodesComboBoxC*>(GetComboBoxDynInputCtrl());
                 choice && code == AppSystemInfoC::NC_ON_CODELIST_CHANGED)
            choice->Refresh();
    }
    /** The input writes into the entered code by itself. */
    void GuiCtrlMessage(unsigned short, unsigned long) override {}

    /** Null without a measurement job. */
    CodeInputC* m_poInput = nullptr;
    OBS::ObserverC m_oSystemObserver;
};

void JobCodeCtrlC::buildInput()
{
    ODM::DbDatabaseC* const job = MeasJob();
    m_poInput = job ? createInput(job) : nullptr;
    if (!job)
        SetInputInputControlType(GUI::IC_String);
    else if (EnteredCodeC* const code = enteredCode())
        m_poInput->SetEnteredCode(code);
    allow(job ? CS_ReadWrite : CS_FocusUnable);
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
    box->SetForNewPoint(true);
    SetInputCtrl(box, GUI::IC_ComboBoxDyn);
    return box;
}

bool IsTyped(unsigned short lineId)
{
    return CodingSettings().GetCodingMethod() == CCM_Typed && lineId != LINE_POINT_CODE_SELECTION;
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
    bool SetModel(GUI::ModelC* model) override;

private:
    EnteredCodeC* enteredCode() override
    {
        return GetSurveyModel() ? &GetSurveyModel()->GetEnteredCode() : nullptr;
    }
    CodeInputC* createInput(ODM::DbDatabaseC* job) override;

    bool m_bTyped;
    bool m_bLastCodeWanted;
};

const TypedComboLineFactoryC<PointCodeCtrlC, LINE_POINT_CODE, POINT_CODE_LINE_TOK> s_code;
const TypedComboLineFactoryC<PointCodeCtrlC, LINE_POINT_CODE_AUTO, AUTO_POINT_CODE_LINE_TOK> s_autoCode;
const TypedComboLineFactoryC<PointCodeCtrlC, LINE_POINT_CODE_SELECTION, POINT_CODE_LINE_TOK> s_selection;

CodeInputC* PointCodeCtrlC::createInput(ODM::DbDatabaseC* job)
{
    if (m_bTyped) {
        auto* const field = new StdCodeEditStringCtrlC;
        SetInputCtrl(field, GUI::IC_String);
        SetEmptyAllowed(true);
        return field;
    }
    return putChoice(job, ConfigC::IUF_Linework, ConfigC::CD_LineworkCodes);
}

/** The id of the code that the last auto point of the job has; empty without one. */
StringC CodeOfLastAutoPoint(const ODM::DbDatabaseC* job)
{
    StringC id;
    TransactionManagerC::Read([&] {
        const auto point = LastAutoPoint(job);
        if (const auto code = point.IsNull() ? ODM::DbCodeInstanceRefC() : CodeOf(point); code.Ptr())
            id = code->GetDescriptor()->GetCodeId();
    });
    return id;
}

bool PointCodeCtrlC::SetModel(GUI::ModelC* model)
{
    const bool fits = JobCodeCtrlC::SetModel(model);
    EnteredCodeC* const entered = enteredCode();
    if (!entered || !MeasJob() || !std::exchange(m_bLastCodeWanted, false) || !entered->GetText().IsEmpty())
        return fits;
    // Here, and not when the line is shown first: logging may have begun by itself before that.
    CodeConfigSetC last;
    last.LoadTempConfig();
    // What was stored last is known only until the instrument is switched off; the job knows it afterwards.
    const StringC& known = last.GetLastStoredAutoPointCode();
    entered->Select(DBCommonFunctionsC::GetCode(known.IsEmpty() ? CodeOfLastAutoPoint(MeasJob()) : known,
                                                DbCodeDescriptorC::IUK_PointCode, false, MeasJob(), false));
    return fits;
}

/** The free code that is to be recorded. */
class FreeCodeSelectionCtrlC : public JobCodeCtrlC {
public:
    FreeCodeSelectionCtrlC()
        : JobCodeCtrlC(LINE_FREE_CODE_SELECTION,
                       {SurveyModelC::AR_FreeCodeDisabled, SurveyModelC::AR_FreeCodeNoFocus}),
          m_oChoiceObserver(this, &FreeCodeSelectionCtrlC::OnChosen)
    {
        m_oChoiceObserver.Attach(&m_oChoice);
        buildInput();
    }

private:
    EnteredCodeC* enteredCode() override { return &m_oChoice; }
    OBS::SubjectC* valueSubject(SurveyModelC& model) const override { return model.GetFreeCodeCtrlSubject(); }
    CodeInputC* createInput(ODM::DbDatabaseC* job) override
    {
        return putChoice(job, ConfigC::IUF_FreeCodes, ConfigC::CD_ChooseFreeCode);
    }

    void showValue() override
    {
        const StringC& wanted = GetSurveyModel()->GetFreeCodeValue();
        if (m_oChoice.GetText() != wanted) {
            m_oChoice.Select(
                DBCommonFunctionsC::GetCode(wanted, DbCodeDescriptorC::IUK_FreeCode, false, MeasJob(), true));
        }
    }
    void OnChosen(unsigned short, unsigned long)
    {
        if (GetSurveyModel() && GetSurveyModel()->GetFreeCodeValue() != m_oChoice.GetText())
            GetSurveyModel()->SetFreeCodeValue(m_oChoice.GetText());
    }

    EnteredCodeC m_oChoice;
    OBS::ObserverC m_oChoiceObserver;
};

const ComboLineFactoryC<FreeCodeSelectionCtrlC, LINE_FREE_CODE_SELECTION, FREE_CODE_LINE_TOK> s_freeCode;

/** The description of the point's code. */
class PointCodeDescrCtrlC : public MeasCtrlBaseC {
public:
    PointCodeDescrCtrlC()
        : MeasCtrlBaseC(GUI::IC_String, LINE_POINT_CODE_DESCRIPTION, {SurveyModelC::AR_CodesDisabled})
    {
        SetEmptyAllowed(true);
        allow(CS_FocusUnable);
    }

private:
    OBS::SubjectC* valueSubject(SurveyModelC& model) const override { return &model.GetEnteredCode(); }
    void showValue() override
    {
        const auto* const code = GetSurveyModel()->GetEnteredCode().GetCode().Ptr();
        GetStringInputCtrl()->SetString(code ? code->GetDescription() : StringC());
    }
};

const ComboLineFactoryC<PointCodeDescrCtrlC, LINE_POINT_CODE_DESCRIPTION, POINT_CODE_DESCRIPTION_LINE_TOK>
    s_description;

}  // namespace

}  // namespace FWK

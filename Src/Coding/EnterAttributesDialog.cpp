/*
 * Lets the user pick a code from a box and enter the values of its attributes. The box leads:
 * RefreshControls selects the code of the model in it, a change of its selection makes showCode
 * rebuild the attribute lines, and UpdateData writes the selection back to the model. A changed
 * codelist reloads the box and tries to keep the selection. The code and values present at the
 * start are kept apart, so that they reappear when the user returns to that code.
 */
#include "EnterAttributesDialog.h"

#include "Framework/FWK_LineIds.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "PointEntry/FWK_CodeValues.h"

#include "Tokens/Coding.h"

namespace FWK {

namespace {

using ConfigC = CodesIteratorConfigSetC;

// What depends on the kind of code: the filter for the list, the type of list that opens, and the
// label of the code line.
struct KindT {
    unsigned long codes;
    ConfigC::eCodesDialogT table;
    unsigned short label;
};
constexpr KindT FREE_CODE = {ConfigC::IUF_FreeCodes, ConfigC::CD_FreeCodes, FREE_CODE_CHOICE_TOK};
constexpr KindT POINT_CODE = {ConfigC::IUF_PointCodes, ConfigC::CD_PointCodesWithAttributes,
                              POINT_CODE_CHOICE_TOK};
constexpr KindT LINE_CODE = {ConfigC::IUF_LineCodes, ConfigC::CD_LineCodesWithAttributes,
                             LINE_CODE_CHOICE_TOK};
constexpr KindT AREA_CODE = {ConfigC::IUF_AreaCodes, ConfigC::CD_AreaCodesWithAttributes,
                             AREA_CODE_CHOICE_TOK};

// Whatever is no page of points, lines or areas counts as one of free codes.
const KindT& KindOf(DlgT type)
{
    const bool ofPoints = type == DLG_PointCodeValues || type == DLG_LastPointCodeValues ||
                          type == DLG_PointCode || type == DLG_EditedPointCode;
    return ofPoints              ? POINT_CODE
           : IsPageOfLines(type) ? LINE_CODE
           : IsPageOfAreas(type) ? AREA_CODE
                                 : FREE_CODE;
}

/** Whether the code is chosen on the page, too. */
bool IsChoice(DlgT type)
{
    return type == DLG_PointCode || type == DLG_LineCode || type == DLG_AreaCode ||
           type == DLG_EditedPointCode || type == DLG_LoggedFreeCode;
}

ConfigC CodesOf(DlgT type, const ODM::DbDatabaseC* database)
{
    // Linework widens or changes only the filter of the point code page. The list type and the
    // label remain those of point codes.
    const bool withLinework = type == DLG_PointCode && CodeConfigSetC::GetLinework() == CL_On;
    ConfigC config;
    config.LoadSortCriterion(database);
    config.SetActiveGroupsOnly(IsChoice(type));
    config.SetIntendedUseFilter(withLinework ? ConfigC::IUF_Linework : KindOf(type).codes);
    config.SetDialogType(KindOf(type).table);
    config.SetNoneOption(IsChoice(type) && type != DLG_LoggedFreeCode);
    return config;
}

/** The second page of each pair is for codes used last, and so is the one for logged codes. */
AttributeCtrlC::InitialValueT InitialValue(DlgT type)
{
    const bool lastUsed = type == DLG_LastFreeCodeValues || type == DLG_LastPointCodeValues ||
                          type == DLG_LastLineCodeValues || type == DLG_LastAreaCodeValues ||
                          type == DLG_LastChosenFreeCodeValues || type == DLG_LoggedFreeCode;
    return lastUsed ? AttributeCtrlC::IV_LastUsed : AttributeCtrlC::IV_AsConfigured;
}

}  // namespace

// The unique string is copied at the start because UpdateData later overwrites the one in the
// model, and showCode still has to recognise the first code.
EnterAttributesDialogC::EnterAttributesDialogC(CodeModelC* model, DlgT type, SurveyModelC* survey,
                                               const std::vector<ODM::DbVariantC>& presentValues,
                                               bool showPointId)
    : CodeValuesDialogC(model, type, survey, showPointId), m_sPresentCode(model->GetUniqueString()),
      m_vPresentValues(presentValues),
      m_poCodeBox(new CodesComboBoxC(model->GetDatabase(), CodesOf(type, model->GetDatabase()))),
      m_oCodeObserver(this, &EnterAttributesDialogC::OnCodeSelected),
      m_oSystemObserver(this, &EnterAttributesDialogC::OnCodelistChanged)
{
    m_poCodeBox->SetSurveyModel(survey);
    addCodeLines(m_poCodeBox, GUI::IC_ComboBoxDyn, KindOf(type).label, IsChoice(type));
    m_oCodeObserver.Attach(m_poCodeBox->GetSubject());
    m_oSystemObserver.Attach(AppSystemInfoC::Instance()->GetSubject());
}

void EnterAttributesDialogC::RefreshControls()
{
    // The unique string goes first, and the code id is tried only if the model has none. When the
    // id is empty or not found, no code is selected.
    if (!model().GetUniqueString().IsEmpty())
        m_poCodeBox->SetSelectedStr(model().GetUniqueString(), true);
    else if (model().GetCodeId().IsEmpty() || !m_poCodeBox->SetSelectedStr(model().GetCodeId(), false))
        m_poCodeBox->SelectCode({});
    // Must follow the selection above, which came from the model and is not to count as a choice
    // by the user.
    m_poCodeBox->SetChangedByUser(false);
    CodeValuesDialogC::RefreshControls();
}

void EnterAttributesDialogC::showCode()
{
    const ODM::DbCodeDescriptorC* const code = m_poCodeBox->GetSelectedCode();
    // Only a page with a choice can return to the code it began with. The comparison is by unique
    // string, not by the code id.
    const bool isPresent = IsChoice(m_eType) && m_poCodeBox->GetSelectedStr(true) == m_sPresentCode;
    std::vector<AttributeCtrlC*> lines;
    // Without a code the list is empty, and showAttributes then gets no lines.
    for (const auto& attribute : code ? AttributesOf(*code) : AttributesT()) {
        const size_t index = lines.size();
        auto* line =
            new AttributeCtrlC(static_cast<unsigned short>(LINE_ATTRIBUTE_1 + index), InitialValue(m_eType));
        line->SetModel(m_spSurvey.get());
        line->SetAttributeDescriptor(attribute);
        // The present code shows what is stored, also where that is nothing: with three attributes
        // and two present values, the third line is emptied and does not offer an initial value as
        // if it were stored.
        if (isPresent)
            line->SetValue(index < m_vPresentValues.size() ? m_vPresentValues[index] : ODM::DbVariantC());
        lines.push_back(line);
    }
    showAttributes(lines);
    // A code without attributes still gets a line where the user can add one, but not while the
    // code itself is being chosen.
    if (code && lines.empty() && !IsChoice(m_eType))
        AddNewAttributeLine(0, 1);
    m_poCodeBox->ShowHeldValues();
}

void EnterAttributesDialogC::OnCodeSelected(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_SELECTION_CHANGED)
        showCode();
}

void EnterAttributesDialogC::OnCodelistChanged(unsigned short code, unsigned long)
{
    if (code == AppSystemInfoC::NC_ON_CODELIST_CHANGED) {
        // The selection has to be read before the refresh and is then looked up again by its
        // unique string. If the code has gone from the list, no code is selected.
        const StringC selected = m_poCodeBox->GetSelectedStr(true);
        m_poCodeBox->GetCodes().Refresh();
        if (selected.IsEmpty() || !m_poCodeBox->SetSelectedStr(selected, true))
            m_poCodeBox->SelectCode({});
    }
}

void EnterAttributesDialogC::UpdateData()
{
    model().SetUniqueString(m_poCodeBox->GetSelectedStr(true));
    // Without a code the model gets an empty code id, not the text that the box shows for none.
    model().SetCodeId(m_poCodeBox->IsNoneSelected() ? StringC() : m_poCodeBox->GetSelectedStr(false));
    BaseEditCodeDialogC::UpdateData();
}

}  // namespace FWK

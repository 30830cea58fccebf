#include "EnterAttributesDialog.h"

#include "Coding/FWK_CodeValues.h"
#include "Framework/FWK_LineIds.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_AppSystemInfo.h"

#include "Tokens/Coding.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

using ConfigC = CodesIteratorConfigSetC;

constexpr long LINE_CODE = 1;
constexpr long LINE_DESCRIPTION = 3;
constexpr long LINE_FIRST_VALUE = 6;

struct KindT {
    unsigned long codes;
    ConfigC::eCodesDialogT table;
    unsigned short label;
};
constexpr KindT FREE_CODE = {ConfigC::IUF_FreeCodes, ConfigC::CD_FreeCodes, FREE_CODE_CHOICE_TOK};
constexpr KindT POINT_CODE = {ConfigC::IUF_PointCodes, ConfigC::CD_PointCodesWithAttributes,
                              POINT_CODE_CHOICE_TOK};
constexpr KindT LINE_CODE_KIND = {ConfigC::IUF_LineCodes, ConfigC::CD_LineCodesWithAttributes,
                                  LINE_CODE_CHOICE_TOK};
constexpr KindT AREA_CODE_KIND = {ConfigC::IUF_AreaCodes, ConfigC::CD_AreaCodesWithAttributes,
                                  AREA_CODE_CHOICE_TOK};

const KindT& KindOf(DlgT type)
{
    switch (type) {
    case DLG_PointCodeValues:
    case DLG_LastPointCodeValues:
    case DLG_PointCode:
    case DLG_EditedPointCode:
        return POINT_CODE;
    case DLG_LineCodeValues:
    case DLG_LastLineCodeValues:
    case DLG_LineCode:
        return LINE_CODE_KIND;
    case DLG_AreaCodeValues:
    case DLG_LastAreaCodeValues:
    case DLG_AreaCode:
        return AREA_CODE_KIND;
    default:
        return FREE_CODE;
    }
}

/** Whether the code is chosen on the page, too. */
bool IsChoice(DlgT type)
{
    return type == DLG_PointCode || type == DLG_LineCode || type == DLG_AreaCode ||
           type == DLG_EditedPointCode || type == DLG_LoggedFreeCode;
}

ConfigC CodesOf(DlgT type, const ODM::DbDatabaseC* database)
{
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

EnterAttributesDialogC::EnterAttributesDialogC(CodeModelC* model, DlgT type, SurveyModelC* survey,
                                               const std::vector<ODM::DbVariantC>& presentValues,
                                               bool showPointId)
    : BaseEditCodeDialogC(model), m_eType(type), m_spSurvey(survey), m_sPresentCode(model->GetUniqueString()),
      m_vPresentValues(presentValues),
      m_poCodeBox(new CodesComboBoxC(model->GetDatabase(), CodesOf(type, model->GetDatabase()))),
      m_poDescription(new GUI::ComboLineCtrlC(GUI::IC_String, LINE_DESCRIPTION)),
      m_oCodeObserver(this, &EnterAttributesDialogC::OnCodeSelected),
      m_oSystemObserver(this, &EnterAttributesDialogC::OnCodelistChanged)
{
    using CtrlT = GUI::BaseCtrlC;
    if (showPointId) {
        m_poPointId = new GUI::ComboLineCtrlC(GUI::IC_String);
        m_poPointId->GetTextCtrl()->SetTextTok(POINT_ID_TOK);
        m_poPointId->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditCtrlC::AC_Id);
        AddCtrl(m_poPointId);
        InsertEmptyLine();
    }
    m_poCodeBox->SetSurveyModel(survey);
    auto* code = new GUI::ComboLineCtrlC(GUI::IC_None, LINE_CODE);
    code->SetInputCtrl(m_poCodeBox, GUI::IC_ComboBoxDyn);
    code->GetTextCtrl()->SetTextTok(KindOf(type).label);
    code->SetCtrlState(IsChoice(type) ? CtrlT::CS_ReadWrite : CtrlT::CS_FocusUnable);
    AddCtrl(code);
    m_poDescription->GetTextCtrl()->SetTextTok(CODE_DESCRIPTION_TOK);
    m_poDescription->SetCtrlState(CtrlT::CS_FocusUnable);
    AddCtrl(m_poDescription);
    InsertEmptyLineHalf();
    m_oCodeObserver.Attach(m_poCodeBox->GetSubject());
    m_oSystemObserver.Attach(AppSystemInfoC::Instance()->GetSubject());
}

void EnterAttributesDialogC::RefreshControls()
{
    if (m_poPointId) {
        m_poPointId->GetStringInputCtrl()->SetString(m_spSurvey->GetPointId());
    }
    if (!model().GetUniqueString().IsEmpty()) {
        m_poCodeBox->SetSelectedStr(model().GetUniqueString(), true);
    } else if (model().GetCodeId().IsEmpty() || !m_poCodeBox->SetSelectedStr(model().GetCodeId(), false)) {
        m_poCodeBox->SelectCode({});
    }
    m_poCodeBox->SetChangedByUser(false);
    showCode();
}

/** The lines for its attributes. */
void EnterAttributesDialogC::showCode()
{
    for (auto* line : std::exchange(m_vpoAttributes, {})) {
        line->Destroy();
    }
    model().GetAttributes().clear();
    const ODM::DbCodeDescriptorC* const code = m_poCodeBox->GetSelectedCode();
    m_poDescription->GetStringInputCtrl()->SetString(code ? code->GetDescription() : StringC());
    const bool isPresent = IsChoice(m_eType) && m_poCodeBox->GetSelectedStr(true) == m_sPresentCode;
    for (const auto& attribute : code ? AttributesOf(*code) : AttributesT()) {
        const size_t index = m_vpoAttributes.size();
        auto* line =
            new AttributeCtrlC(static_cast<unsigned short>(LINE_ATTRIBUTE_1 + index), InitialValue(m_eType));
        line->SetId(LINE_FIRST_VALUE + static_cast<long>(index));
        line->SetModel(m_spSurvey.get());
        line->SetAttributeDescriptor(attribute);
        if (isPresent) {
            line->SetValue(index < m_vPresentValues.size() ? m_vPresentValues[index] : ODM::DbVariantC());
        }
        m_vpoAttributes.push_back(line);
        AddCtrl(line);
    }
    BaseEditCodeDialogC::RefreshControls();
    if (code && m_vpoAttributes.empty() && !IsChoice(m_eType)) {
        AddNewAttributeLine(0, 1);
    }
    m_poCodeBox->ShowHeldValues();
}

void EnterAttributesDialogC::OnCodeSelected(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_SELECTION_CHANGED) {
        showCode();
    }
}

void EnterAttributesDialogC::OnCodelistChanged(unsigned short code, unsigned long)
{
    if (code == AppSystemInfoC::NC_ON_CODELIST_CHANGED) {
        const StringC selected = m_poCodeBox->GetSelectedStr(true);
        m_poCodeBox->GetCodes().Refresh();
        if (selected.IsEmpty() || !m_poCodeBox->SetSelectedStr(selected, true)) {
            m_poCodeBox->SelectCode({});
        }
    }
}

void EnterAttributesDialogC::UpdateData()
{
    model().SetUniqueString(m_poCodeBox->GetSelectedStr(true));
    model().SetCodeId(m_poCodeBox->IsNoneSelected() ? StringC() : m_poCodeBox->GetSelectedStr(false));
    BaseEditCodeDialogC::UpdateData();
}

bool EnterAttributesDialogC::CheckAttributeNames()
{
    std::vector<StringC> names;
    for (const auto* line : m_vpoAttributes) {
        names.push_back(const_cast<AttributeCtrlC*>(line)->GetTextCtrl()->GetTextStr());
    }
    const auto& attributes = model().GetAttributes();
    for (size_t i = 0; i < attributes.size(); ++i) {
        if (std::ranges::find(names, attributes[i].name) != names.end()) {
            const StringC attribute = StringC(0, ATTRIBUTE_TOK) + L" " + attributes[i].name;
            ShowMessage(MsgDefC(MSG_NR_ALREADY_EXISTS, 0, attribute));
            SetFocusAttributeLine(i);
            return false;
        }
        names.push_back(attributes[i].name);
    }
    return true;
}

}  // namespace FWK

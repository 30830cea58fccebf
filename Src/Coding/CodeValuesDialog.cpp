#include "CodeValuesDialog.h"

#include "Framework/FWK_Messages.h"
#include "PointEntry/FWK_CodeChangedSubject.h"

#include "CPI_Properties.h"
#include "Tokens/Coding.h"

namespace FWK {

namespace {

constexpr long LINE_CODE = 1;
constexpr long LINE_DESCRIPTION = 3;
constexpr long LINE_STYLE = 4;
constexpr long LINE_COLOUR = 5;
constexpr long LINE_FIRST_VALUE = 6;

}  // namespace

bool IsPageOfLines(DlgT type)
{
    return type == DLG_LineCodeValues || type == DLG_LastLineCodeValues || type == DLG_LineCode;
}

bool IsPageOfAreas(DlgT type)
{
    return type == DLG_AreaCodeValues || type == DLG_LastAreaCodeValues || type == DLG_AreaCode;
}

CodeValuesDialogC::CodeValuesDialogC(CodeModelC* model, DlgT type, SurveyModelC* survey, bool showPointId)
    : BaseEditCodeDialogC(model), m_eType(type), m_spSurvey(survey)
{
    if (showPointId) {
        m_poPointId = new GUI::ComboLineCtrlC(GUI::IC_String);
        m_poPointId->GetTextCtrl()->SetTextTok(IsPageOfLines(type)   ? LINE_ID_TOK
                                               : IsPageOfAreas(type) ? AREA_ID_TOK
                                                                     : POINT_ID_TOK);
        m_poPointId->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditCtrlC::AC_Id);
        AddCtrl(m_poPointId);
        InsertEmptyLine();
    }
}

void CodeValuesDialogC::addCodeLines(GUI::InputCtrlC* input, GUI::InputControlT kind, unsigned short label,
                                     bool editable)
{
    using CtrlT = GUI::BaseCtrlC;
    auto* code = new GUI::ComboLineCtrlC(GUI::IC_None, LINE_CODE);
    code->SetInputCtrl(input, kind);
    code->GetTextCtrl()->SetTextTok(label);
    code->SetCtrlState(editable ? CtrlT::CS_ReadWrite : CtrlT::CS_FocusUnable);
    AddCtrl(code);
    m_poDescription = new GUI::ComboLineCtrlC(GUI::IC_String, LINE_DESCRIPTION);
    m_poDescription->GetTextCtrl()->SetTextTok(CODE_DESCRIPTION_TOK);
    m_poDescription->SetCtrlState(CtrlT::CS_FocusUnable);
    AddCtrl(m_poDescription);
    if (IsPageOfLines(m_eType) || IsPageOfAreas(m_eType)) {
        m_poStyle = new LineTypeCtrlC;
        m_poStyle->SetId(LINE_STYLE);
        m_poStyle->SetModel(m_spSurvey.get());
        AddCtrl(m_poStyle);
        if (CPI::HasProperty(CPI::PROP_COLOUR_SCREEN)) {
            m_poColour = new LineColourCtrlC;
            m_poColour->SetId(LINE_COLOUR);
            m_poColour->SetModel(m_spSurvey.get());
            AddCtrl(m_poColour);
        }
    }
    InsertEmptyLineHalf();
}

SDI::DisplayAttributesC CodeValuesDialogC::GetDisplayAttributes() const
{
    SDI::DisplayAttributesC attributes =
        m_poStyle ? m_poStyle->GetDisplayAttributes() : SDI::DisplayAttributesC();
    if (m_poColour)
        attributes.SetColour(m_poColour->GetDisplayAttributes().GetColour());
    return attributes;
}

void CodeValuesDialogC::RefreshControls()
{
    if (m_poPointId)
        m_poPointId->GetStringInputCtrl()->SetString(m_spSurvey->GetPointId());
    showCode();
}

/** In place of those of another code. */
void CodeValuesDialogC::showAttributes(const std::vector<AttributeCtrlC*>& lines, bool withDescription)
{
    for (auto* line : m_vpoAttributes)
        line->Destroy();
    m_vpoAttributes = lines;
    model().GetAttributes().clear();
    const ODM::DbCodeDescriptorC* const code = GetCodeInput().GetSelectedCode();
    m_poDescription->GetStringInputCtrl()->SetString(code ? code->GetDescription() : StringC());
    m_poDescription->SetInvisible(!withDescription);
    m_spSurvey->GetCodeChangedSubject()->NotifySync(CE_ShowStyle, reinterpret_cast<unsigned long>(code));
    for (size_t i = 0; i < lines.size(); ++i) {
        lines[i]->SetId(LINE_FIRST_VALUE + static_cast<long>(i));
        AddCtrl(lines[i]);
    }
    BaseEditCodeDialogC::RefreshControls();
}

bool CodeValuesDialogC::CheckAttributeNames()
{
    std::vector<StringC> names;
    for (auto* line : m_vpoAttributes)
        names.push_back(line->GetTextCtrl()->GetTextStr());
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

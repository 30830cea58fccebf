/*
 * Runs the page on which a code and the values of its attributes are entered, with the code either
 * typed or picked from a list. The entered code in the survey model is the shared state: the input
 * and the attribute lines work on that model, and the page observes the entered code and rebuilds
 * its lines when the code changes. For a stored point it also remembers values by attribute name
 * and carries them over to a corrected code. Before storing, TakeEntries checks the entries and
 * adds the user's own attributes to the entered code.
 */
#include "CodeValuesDialog.h"

#include "CodeKinds.h"

#include "Coding/FWK_CodeToStore.h"
#include "Framework/FWK_LineIds.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_NewComboLine.h"

#include "CPI_Properties.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

using ConfigC = CodesIteratorConfigSetC;
using ODM::DbCodeDescriptorC;

constexpr long LINE_CODE = 1;
constexpr long LINE_DESCRIPTION = 3;
constexpr long LINE_STYLE = 4;
constexpr long LINE_COLOUR = 5;
constexpr long LINE_FIRST_VALUE = 6;

// KindOf answers one of four kinds and CODE_KINDS has an entry for each, so the pointer is not
// null. A fifth kind would need an entry there first.
const CodeKindT& TraitsOf(DlgT type) { return *FindCodeKind(KindOf(type)); }

/** Whether the code is chosen on the page, too. */
bool IsChoice(DlgT type)
{
    return type == DLG_PointCode || type == DLG_LineCode || type == DLG_AreaCode ||
           type == DLG_EditedPointCode || type == DLG_LoggedFreeCode;
}

ConfigC CodesOf(DlgT type, const ODM::DbDatabaseC* database)
{
    // With linework on, the page for point codes filters by IUF_Linework instead of its own kind,
    // but keeps the list type of point codes. The page for an edited point is not affected.
    const bool withLinework = type == DLG_PointCode && CodeConfigSetC::GetLinework() == CL_On;
    ConfigC config;
    config.LoadSortCriterion(database);
    config.SetActiveGroupsOnly(IsChoice(type));
    config.SetIntendedUseFilter(withLinework ? ConfigC::IUF_Linework
                                             : DBCommonFunctionsC::MapCIU2CIUF(KindOf(type)));
    config.SetDialogType(TraitsOf(type).list);
    // The user may choose no code on the pages with a choice, except for a logged free code.
    config.SetNoneOption(IsChoice(type) && type != DLG_LoggedFreeCode);
    return config;
}

}  // namespace

// Pages that are not listed count as pages of free codes, so a new page for points, lines or areas
// has to be added here.
DbCodeDescriptorC::IntendedUseKindT KindOf(DlgT type)
{
    switch (type) {
    case DLG_PointCodeValues:
    case DLG_LastPointCodeValues:
    case DLG_PointCode:
    case DLG_EditedPointCode:
        return DbCodeDescriptorC::IUK_PointCode;
    case DLG_LineCodeValues:
    case DLG_LastLineCodeValues:
    case DLG_LineCode:
        return DbCodeDescriptorC::IUK_LineCode;
    case DLG_AreaCodeValues:
    case DLG_LastAreaCodeValues:
    case DLG_AreaCode:
        return DbCodeDescriptorC::IUK_AreaCode;
    default:
        return DbCodeDescriptorC::IUK_FreeCode;
    }
}

// An attribute that has a name is reported as a duplicate without another look, so call this only
// for one that a check has turned down.
void TellBadName(const CodeAttributeT& attribute)
{
    if (attribute.name.IsEmpty())
        ShowMessage(MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0, StringC(0, ATTRIBUTE_TOK)));
    else
        ShowMessage(MsgDefC(MSG_NR_ALREADY_EXISTS, 0, Named(ATTRIBUTE_TOK, attribute.name)));
}

// The order matters: addCodeLines places the input made before it, and showAttributes fills the
// description line that addCodeLines makes. The observers are attached last, when all the lines
// exist that OnCodeChanged uses.
CodeValuesDialogC::CodeValuesDialogC(CodeModelC* model, DlgT type, SurveyModelC* survey, bool typed,
                                     bool showPointId)
    : BaseEditCodeDialogC(model), m_eType(type), m_bTyped(typed), m_spSurvey(survey),
      m_oCodeObserver(this, &CodeValuesDialogC::OnCodeChanged),
      m_oSystemObserver(this, &CodeValuesDialogC::OnSystemEvent)
{
    SetHelpTok(type == DLG_StandardFreeCode ? FREE_CODE_HELP_TOK : CODE_VALUES_HELP_TOK);
    if (showPointId)
        addPointId();
    m_poInput = createInput();
    addCodeLines();
    showAttributes();
    // What is noted here switches on the carrying over of values, since OnCodeChanged does it only
    // while m_oOfPoint has entries. A stored code without attributes leaves the map empty, as for
    // a new point.
    if (type == DLG_EditedPointCode && survey->GetEnteredCode().GetCode().Ptr())
        noteValues();
    m_oCodeObserver.Attach(&survey->GetEnteredCode());
    m_oSystemObserver.Attach(AppSystemInfoC::Instance()->GetSubject());
}

void CodeValuesDialogC::addPointId()
{
    m_poPointId = NewComboLine(GUI::IC_String, TraitsOf(m_eType).idLabel);
    m_poPointId->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditCtrlC::AC_Id);
    AddCtrl(m_poPointId);
    InsertEmptyLine();
}

// Both kinds of input get the same survey model, so the rest of the page need not know which one
// it has. A typed code may be left empty except on the page for a standard free code.
GUI::InputCtrlC* CodeValuesDialogC::createInput()
{
    if (m_bTyped) {
        auto* const field = new StdCodeEditStringCtrlC;
        field->SetSurveyModel(m_spSurvey.get());
        field->SetEmptyAllowed(m_eType != DLG_StandardFreeCode);
        return field;
    }
    auto* const box = new CodesComboBoxC(model().GetDatabase(), CodesOf(m_eType, model().GetDatabase()));
    box->SetSurveyModel(m_spSurvey.get());
    return box;
}

void CodeValuesDialogC::addCodeLines()
{
    using CtrlT = GUI::BaseCtrlC;
    auto* code = NewComboLine(GUI::IC_None, TraitsOf(m_eType).name, LINE_CODE);
    code->SetInputCtrl(m_poInput, m_bTyped ? GUI::IC_String : GUI::IC_ComboBoxDyn);
    // A code from the list can be changed only on the pages with a choice. On the others it is
    // shown and cannot get the focus.
    code->SetCtrlState(m_bTyped || IsChoice(m_eType) ? CtrlT::CS_ReadWrite : CtrlT::CS_FocusUnable);
    AddCtrl(code);
    m_poDescription = NewShownText(CODE_DESCRIPTION_TOK, {}, LINE_DESCRIPTION);
    AddCtrl(m_poDescription);
    if (IsOfLinesOrAreas(KindOf(m_eType))) {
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

std::optional<SDI::DisplayAttributesC> CodeValuesDialogC::GetDisplayAttributes() const
{
    if (!m_poStyle)
        return {};
    // The line style gives the basis, and the colour replaces its colour only where there is a
    // line for it.
    SDI::DisplayAttributesC attributes = m_poStyle->GetDisplayAttributes();
    if (m_poColour)
        attributes.SetColour(m_poColour->GetDisplayAttributes().GetColour());
    return attributes;
}

bool CodeValuesDialogC::HasOwnAttributes() const
{
    // Relies on the order of the enumerators: the origins that come after CO_Typed are those with
    // attributes of their own.
    return OriginOf(m_spSurvey->GetEnteredCode().GetCode()) > CO_Typed;
}

void CodeValuesDialogC::RefreshControls()
{
    if (m_poPointId)
        m_poPointId->GetStringInputCtrl()->SetString(m_spSurvey->GetPointId());
    BaseEditCodeDialogC::RefreshControls();
}

void CodeValuesDialogC::OnCodeChanged(unsigned short change, unsigned long attribute)
{
    // The lines must be rebuilt before keepValues, which goes through the lines of the new code.
    // For a changed value, attribute counts from 1, so 2 means m_vpoAttributes[1], and 0 stands
    // for all values at once.
    if (change != EnteredCodeC::NC_VALUES_CHANGED) {
        showAttributes();
        if (!m_oOfPoint.empty())
            keepValues();
    } else if (!m_oOfPoint.empty() && attribute > 0) {
        m_oOfPoint[m_vpoAttributes[attribute - 1]->GetTextCtrl()->GetTextStr()] =
            m_spSurvey->GetEnteredCode().GetValues()[attribute - 1];
    } else if (!m_oOfPoint.empty()) {
        // DFLT and LAST replace all values.
        noteValues();
    }
}

/** Notes the values shown. Defaults are not noted: nobody has entered them. */
void CodeValuesDialogC::noteValues()
{
    const EnteredCodeC::ValuesT& values = m_spSurvey->GetEnteredCode().GetValues();
    for (size_t i = 0; i < std::min(values.size(), m_vpoAttributes.size()); ++i) {
        auto& line = *m_vpoAttributes[i];
        // A default is noted as an empty value, which keepValues passes over. So with a default of
        // 3, a 3 gives way to the default of the next code, while a 4 is carried over.
        const bool isDefault = values[i] == InitialAttributeValue(*line.GetAttributeDescriptor(), false);
        m_oOfPoint[line.GetTextCtrl()->GetTextStr()] = isDefault ? ODM::DbVariantC() : values[i];
    }
}

/** Whoever corrects the code of a stored point keeps its values, where the new code has them, too. Values
 * that were entered with the code stay, as those from the list of codes used last. */
void CodeValuesDialogC::keepValues()
{
    EnteredCodeC& entered = m_spSurvey->GetEnteredCode();
    // Carries over only into a code that still has its usual values and no entries. Anything else
    // was given together with the code and must not be replaced.
    if (!entered.GetCode().Ptr() || !entered.GetEntered().empty() ||
        entered.GetValues() != UsualValues(*entered.GetCode()))
        return;
    for (size_t i = 0; i < m_vpoAttributes.size(); ++i) {
        auto& line = *m_vpoAttributes[i];
        ODM::DbCodeAttributeInstanceC kept;
        kept.SetCodeAttributeDescriptor(line.GetAttributeDescriptor());
        // The name decides, not the position: if Type is the second attribute of the old code and
        // the first of the new one, its value moves to the first line. A name that was not noted
        // gets an empty entry in the map and is skipped below.
        kept.SetAttributeValue(m_oOfPoint[line.GetTextCtrl()->GetTextStr()]);
        // A fixed attribute keeps its value, and a noted value that the new descriptor does not
        // allow, such as one out of its range, is dropped.
        if (!line.IsFixed() && !AttributeText(kept.GetAttributeValue()).IsEmpty() &&
            kept.CheckComplianceWithDescriptor() == ODM::DbCodeAttributeInstanceC::CC_Okay)
            entered.SetValue(kept.GetAttributeValue(), i);
    }
}

/** Puts lines for the attributes of the entered code in place of those of the former code. */
void CodeValuesDialogC::showAttributes()
{
    // The member is emptied before the first line is destroyed, so it does not hold pointers to
    // destroyed lines in the meantime.
    for (auto* line : std::exchange(m_vpoAttributes, {}))
        line->Destroy();
    // Attributes that the user added belong to the former code and go with it.
    model().GetAttributes().clear();
    const DbCodeDescriptorC* const code = m_spSurvey->GetEnteredCode().GetCode().Ptr();
    m_poDescription->GetStringInputCtrl()->SetString(code ? code->GetDescription() : StringC());
    m_poDescription->SetInvisible(m_bTyped && !HasOwnAttributes());
    // A typed text without a code gets a fixed number of lines, and a list without a selection
    // gets none.
    const size_t count = code       ? AttributesOf(*code).size()
                         : m_bTyped ? EnteredCodeC::TYPED_CODE_ATTRIBUTES
                                    : 0;
    for (size_t i = 0; i < count; ++i) {
        auto* line = new AttributeCtrlC(static_cast<unsigned short>(LINE_ATTRIBUTE_1 + i), m_bTyped);
        line->SetModel(m_spSurvey.get());
        line->SetId(LINE_FIRST_VALUE + static_cast<long>(i));
        m_vpoAttributes.push_back(line);
        AddCtrl(line);
    }
    // Calls the base class and not the override of this page, which would also set the point id
    // line again from the survey model.
    BaseEditCodeDialogC::RefreshControls();
    // A code without attributes gets one line for an attribute of the user's own. The attributes
    // were cleared above, so the new one is at the front.
    if (code && count == 0 && !m_bTyped && !IsChoice(m_eType) && AddNewAttributeLine(0, 1))
        model().GetAttributes().front().state = CodeAttributeT::AS_Offered;
}

/** Codes may have come into the job. */
void CodeValuesDialogC::OnSystemEvent(unsigned short event, unsigned long)
{
    // On a page with a typed code the input is no box, and the event has no effect.
    if (auto* const box = dynamic_cast<CodesComboBoxC*>(m_poInput);
        box && event == AppSystemInfoC::NC_ON_CODELIST_CHANGED)
        box->Refresh();
}

void CodeValuesDialogC::UpdateData()
{
    const EnteredCodeC& entered = m_spSurvey->GetEnteredCode();
    // The model is filled from the entered code and not from the input, so this works alike for
    // typed and chosen codes.
    model().SetUniqueString(CodesIteratorC::CreateUniqueString(entered.GetCode()));
    model().SetCodeId(entered.GetText());
    BaseEditCodeDialogC::UpdateData();
}

AttributeCtrlC* CodeValuesDialogC::FindBadValue() const
{
    const auto bad =
        std::ranges::find_if(m_vpoAttributes, [](AttributeCtrlC* line) { return IsRefused(*line); });
    return bad == m_vpoAttributes.end() ? nullptr : *bad;
}

bool CodeValuesDialogC::TakeEntries()
{
    // Values are checked before names, and AddAttributes runs only after both checks, so a refused
    // entry adds nothing to the entered code.
    if (auto* const bad = FindBadValue()) {
        Tell(bad->refusal(bad->GetTextCtrl()->GetTextStr()));
        bad->SetFocus();
        return false;
    }
    return CheckAttributeNames() && AddAttributes(m_spSurvey->GetEnteredCode(), model().GetAttributes());
}

bool CodeValuesDialogC::CheckAttributeNames()
{
    // Starts with the names of the code's own attributes and grows with each added one that
    // passes. If the code has Height and the user adds Type and then Height, Type passes and the
    // second line is refused and gets the focus.
    std::vector<StringC> names;
    for (auto* line : m_vpoAttributes)
        names.push_back(line->GetTextCtrl()->GetTextStr());
    const auto& attributes = model().GetAttributes();
    for (size_t i = 0; i < attributes.size(); ++i) {
        if (attributes[i].name.IsEmpty() || std::ranges::find(names, attributes[i].name) != names.end()) {
            TellBadName(attributes[i]);
            SetFocusAttributeLine(i);
            return false;
        }
        names.push_back(attributes[i].name);
    }
    return true;
}

}  // namespace FWK

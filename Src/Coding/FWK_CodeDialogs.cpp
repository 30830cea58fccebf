/*
 * Pages on which a code and its attributes are edited. RefreshControls brings the code model into
 * the lines and UpdateData takes the lines back; the derived page handles the code's own lines and
 * then calls the base class for the attributes. Attribute line i belongs to attribute i of the
 * model, so the two lists have to keep the same order and length. The base class also remembers
 * whether the cursor enters attribute lines at the name or at the value.
 */
#include "Coding/FWK_CodeDialogs.h"

#include "CodeKinds.h"

#include "Coding/FWK_CodeGroups.h"
#include "PointEntry/FWK_CodeValues.h"
#include "PointEntry/FWK_LineStyleCtrl.h"
#include "Settings/FWK_NewComboLine.h"

#include "CPI_Properties.h"
#include "ODM/Database.h"

namespace FWK {

namespace {

using ODM::DbCodeDescriptorC;

// Attribute lines count their ids up from LINE_FirstAttribute, so the ids of the other lines have
// to stay below it.
enum LineT : long {
    LINE_Code = 1,
    LINE_Description = 2,
    LINE_CodeGroup = 3,
    LINE_CodeType = 4,
    LINE_Stringable = 5,
    LINE_LineStyle = 6,
    LINE_Colour = 7,
    LINE_FirstAttribute = 100
};

constexpr unsigned short TEXT_LENGTH = 16;

/** Whether the page offers this kind for a code. On instruments of the second brand, pages for codes of any
 * kind offer lines and areas only when the stored code is one of them. */
bool Offers(DlgT page, const CodeKindT& kind, DbCodeDescriptorC::IntendedUseKindT stored)
{
    // The comparison relies on the order of DlgT: the pages for a new code of one kind must lie
    // between these two values. Such a page offers its own kind and no other.
    if (page >= DLG_NewFreeCode && page <= DLG_NewAreaCode)
        return page == kind.newCode;
    if (IsOfLinesOrAreas(kind.kind) && CPI::HasProperty(CPI::PROP_SECOND_BRAND))
        return page == DLG_EditCode && IsOfLinesOrAreas(stored);
    // Free codes are missing only on the page for new linework codes.
    return kind.kind != DbCodeDescriptorC::IUK_FreeCode || page != DLG_NewLineworkCode;
}

GUI::ComboLineCtrlC* TextLine(LineT id, unsigned short label)
{
    auto* line = NewComboLine(GUI::IC_String, label, id);
    line->GetStringInputCtrl()->SetCharsCountMax(TEXT_LENGTH);
    return line;
}

/** The id of the chosen entry. A code may have a value that the line does not offer: then nothing is chosen,
 * and the value stays as it is. */
template <class Number>
Number ChosenId(const GUI::ComboLineCtrlC& line, Number before)
{
    const short id = line.GetComboBoxInputCtrl()->GetSelectedId();
    return id < 0 ? before : static_cast<Number>(id);
}

GUI::EditCtrlC& EditOf(const GUI::ComboLineCtrlC& line)
{
    // The cast to a reference throws if the line holds no edit control, so lines with a choice
    // list must not come here.
    return dynamic_cast<GUI::EditCtrlC&>(*line.GetInputCtrl());
}

StringC ValueOf(const GUI::CodingComboLineCtrlC& line)
{
    const auto* const box = line.GetComboBoxInputCtrl();
    const StringC value = box ? box->GetSelectedStr() : EditOf(line).GetString();
    // Reverses what addLine does with an empty value. If NO_VALUE came back as text, UpdateData
    // would take an untouched line for a typed one.
    return box && value == NO_VALUE ? StringC() : value;
}

/** An attribute for numbers gets a line that takes no texts. */
void ShowValue(GUI::CodingComboLineCtrlC& line, const StringC& text, ODM::DbVariantC::ValueTypeT type)
{
    if (type == ODM::DbVariantC::VT_Long) {
        line.SetInputInputControlType(GUI::IC_Integer);
        line.GetIntegerInputCtrl()->SetLong(AttributeValue(text, type).GetLongVal());
    } else if (type == ODM::DbVariantC::VT_Double) {
        line.SetInputInputControlType(GUI::IC_FlexFloating);
        line.GetFlexFloatInputCtrl()->SetDouble(AttributeValue(text, type).GetDoubleVal());
    } else {
        line.GetStringInputCtrl()->SetString(text);
    }
    // The numeric controls have been given a number even for an empty text. Emptying them
    // afterwards keeps "no value" apart from a value such as 0.
    if (text.IsEmpty())
        EditOf(line).SetEmpty();
    // Set last, because the branches for numbers change the type of the input control.
    EditOf(line).SetCharsCountMax(TEXT_LENGTH);
}

}  // namespace

// Attributes

GUI::CodingComboLineCtrlC* BaseEditCodeDialogC::addLine(const CodeAttributeT& attribute)
{
    auto* line = new GUI::CodingComboLineCtrlC;
    line->GetAttributeCtrl()->SetCharsCountMax(TEXT_LENGTH);
    line->GetAttributeCtrl()->SetString(attribute.name);
    // For the message about a value that is refused.
    line->GetTextCtrl()->SetTextStr(attribute.name);
    // An attribute without a descriptor has no choice list and no number type, so its value is
    // edited as text.
    const auto* const descriptor = attribute.descriptor.Ptr();
    if (descriptor &&
        descriptor->GetCodeAttrDescrStatus() & ODM::DbCodeAttributeDescriptorC::CAS_ChoiceList) {
        line->SetInputInputControlType(GUI::IC_ComboBox);
        FillChoiceList(*line->GetComboBoxInputCtrl(), *descriptor);
        line->GetComboBoxInputCtrl()->SetSelectedStr(attribute.value.IsEmpty() ? NO_VALUE : attribute.value);
    } else {
        ShowValue(*line, attribute.value,
                  descriptor ? descriptor->GetValueType() : ODM::DbVariantC::VT_WString);
    }
    // Must come before push_back, while the size is still the index of the new line: with two
    // lines present, the third gets id 102 and index 2.
    line->SetId(LINE_FirstAttribute + static_cast<long>(m_vpoLines.size()));
    line->SetEmptyAllowed(true);
    m_vpoLines.push_back(line);
    AddCtrl(line);
    return line;
}

bool BaseEditCodeDialogC::AddNewAttributeLine(size_t others, size_t limit)
{
    // The attributes counted in others take part in both the limit and the number in the name.
    // With two lines here and three others, the new name ends in 6, and a limit of 5 refuses it.
    const size_t count = m_vpoLines.size() + others;
    if (count >= limit)
        return false;
    const StringC name = StringC(0, ATTRIBUTE_NAME_TOK) + StringC().Format(L" %d", count + 1);
    // The attribute goes to the end of the model and its line to the end of the lines, so both get
    // the same index.
    m_poModel->GetAttributes().push_back({name, {}, CodeAttributeT::AS_New, {}});
    addLine(m_poModel->GetAttributes().back());
    SetFocusAttributeLine(m_vpoLines.size() - 1);
    return true;
}

bool BaseEditCodeDialogC::canBeRenamed(size_t index) const
{
    // Where names are kept, an attribute added on the page can still be named, as its state is
    // AS_New.
    return !m_bKeepNames || m_poModel->GetAttributes()[index].state == CodeAttributeT::AS_New;
}

void BaseEditCodeDialogC::leadFocus(bool toNames)
{
    // The chosen way is remembered even if some lines cannot follow it. With names kept, a stored
    // attribute is entered at its value while a new one beside it is entered at its name.
    m_bInNames = toNames;
    for (size_t i = 0; i < m_vpoLines.size(); ++i)
        m_vpoLines[i]->SetFocusNavigation(toNames && canBeRenamed(i));
    showWay();
}

const GUI::CodingComboLineCtrlC* BaseEditCodeDialogC::lineToRename() const
{
    // Null when the focus is on no attribute line or on one whose name is fixed. F3 is then hidden
    // and does nothing.
    for (size_t i = 0; i < m_vpoLines.size(); ++i)
        if (m_vpoLines[i]->HasFocus() && canBeRenamed(i))
            return m_vpoLines[i];
    return nullptr;
}

void BaseEditCodeDialogC::showWay()
{
    // The key says where F3 leads, not where the cursor is.
    if (const auto* const line = lineToRename())
        SetFunctionKey(KEY_F3, line->isInName() ? TO_VALUES_KEY_TOK : TO_NAMES_KEY_TOK);
    else
        HideFunctionKey(KEY_F3);
}

void BaseEditCodeDialogC::SetFocusAttributeLine(size_t index)
{
    // The way is set before the focus so that the cursor lands in the name. While the window is
    // not visible, or if the line refuses the focus, the line becomes the one that gets the focus
    // first.
    leadFocus(true);
    if (!IsWindowVisible() || !m_vpoLines[index]->SetFocus())
        SetInitialFocusCtrl(m_vpoLines[index]->GetId());
}

void BaseEditCodeDialogC::RefreshControls()
{
    // The member is already empty while the old lines are destroyed, so a focus handler called
    // meanwhile cannot reach them. It also makes addLine count ids from LINE_FirstAttribute again.
    for (auto* line : std::exchange(m_vpoLines, {}))
        line->Destroy();
    for (const CodeAttributeT& attribute : m_poModel->GetAttributes())
        addLine(attribute);
    // The new lines have not been told yet where the cursor enters them.
    leadFocus(m_bInNames);
    StandardDialogC::RefreshControls();
}

void BaseEditCodeDialogC::UpdateData()
{
    for (size_t i = 0; i < m_vpoLines.size(); ++i) {
        CodeAttributeT& attribute = m_poModel->GetAttributes()[i];
        const StringC name = m_vpoLines[i]->GetAttributeCtrl()->GetString();
        const StringC value = ValueOf(*m_vpoLines[i]);
        // Compared before the model is overwritten below. An attribute that was merely offered
        // becomes a new one only if its name or value was changed; untouched, it stays an offer.
        // New and edited attributes keep their state.
        const bool isTyped = name != attribute.name || value != attribute.value;
        if (isTyped && attribute.state == CodeAttributeT::AS_Stored)
            attribute.state = CodeAttributeT::AS_Edited;
        else if (isTyped && attribute.state == CodeAttributeT::AS_Offered)
            attribute.state = CodeAttributeT::AS_New;
        attribute.name = name;
        attribute.value = value;
    }
    StandardDialogC::UpdateData();
}

void BaseEditCodeDialogC::OnChildFocusGot(long) { showWay(); }

/** The cursor enters the next line at its name or its value, as F3 has set it. Not called when another page
 * covers this one, so that the user comes back to where the cursor was. */
void BaseEditCodeDialogC::OnChildFocusLost(long) { leadFocus(m_bInNames); }

void BaseEditCodeDialogC::OnF3Pressed()
{
    if (const auto* const line = lineToRename())
        leadFocus(!line->isInName());
}

void BaseEditCodeDialogC::OnMouseClick(bool, bool, GUI::PointT point)
{
    // A click left of the colon leads to the names, any other to the values. For a line at x = 10
    // with its colon at 80, the border lies at 90: a click at 60 means names, one at 95 values.
    for (const auto* line : m_vpoLines)
        if (line->GetSize().Contains(point))
            leadFocus(point.x < line->GetSize().x + line->GetColonPosition());
}

// The code itself

EditCodeDialogC::EditCodeDialogC(CodeModelC* model, DlgT type)
    : BaseEditCodeDialogC(model), m_eType(type), m_poCode(TextLine(LINE_Code, CODE_TOK)),
      m_poDescription(TextLine(LINE_Description, CODE_DESCRIPTION_TOK)),
      m_poCodeGroup(NewComboLine(GUI::IC_None, CODE_GROUP_TOK, LINE_CodeGroup)),
      m_poCodeType(NewComboLine(GUI::IC_ComboBox, CODE_TYPE_TOK, LINE_CodeType)),
      m_poStringable(NewComboLine(GUI::IC_ComboBox, STRINGABLE_TOK, LINE_Stringable)),
      m_poLineStyle(NewComboLine(GUI::IC_ComboBox, LINE_STYLE_TOK, LINE_LineStyle)),
      m_oCodeTypeObserver(this, &EditCodeDialogC::OnKindChanged),
      m_oStringableObserver(this, &EditCodeDialogC::OnKindChanged),
      m_oCodeGroupsObserver(this, &EditCodeDialogC::OnCodeGroupsChanged)
{
    SetCaptionTok(MANAGEMENT_CAPTION_TOK);
    SetTitleTok(type == DLG_EditCode ? EDIT_CODE_TITLE_TOK : NEW_CODE_TITLE_TOK);
    SetHelpTok(CPI::HasProperty(CPI::PROP_SECOND_BRAND) ? EDIT_POINT_CODE_HELP_TOK : EDIT_CODE_HELP_TOK);

    // UpdateData casts the input control of this line back to CodeGroupsComboBoxC, so no other
    // type may be put in here.
    m_poCodeGroup->SetInputCtrl(new CodeGroupsComboBoxC(model->GetDatabase()), GUI::IC_ComboBoxDyn);
    for (auto* line : {m_poDescription, m_poCodeGroup, m_poLineStyle})
        line->SetEmptyAllowed(true);
    if (CPI::HasProperty(CPI::PROP_COLOUR_SCREEN)) {
        m_poColour = NewComboLine(GUI::IC_None, COLOUR_TOK, LINE_Colour);
        m_poColour->SetInputCtrl(CreateColourBox(), GUI::IC_ComboBox);
        m_poColour->SetEmptyAllowed(true);
    }
    fillChoices();
    // The colour line must have been made by now, since lines() leaves it out while the pointer is
    // null.
    for (auto* line : lines())
        AddCtrl(line);
    // Attached after the choices have been filled, so that filling them does not call the
    // handlers.
    m_oCodeTypeObserver.Attach(m_poCodeType->GetSubject());
    m_oStringableObserver.Attach(m_poStringable->GetSubject());
    m_oCodeGroupsObserver.Attach(m_poCodeGroup->GetSubject());
}

std::vector<GUI::ComboLineCtrlC*> EditCodeDialogC::lines() const
{
    std::vector lines = {m_poCode,     m_poDescription, m_poCodeGroup,
                         m_poCodeType, m_poStringable,  m_poLineStyle};
    if (m_poColour)
        lines.push_back(m_poColour);
    return lines;
}

void EditCodeDialogC::fillChoices()
{
    auto* const stringable = m_poStringable->GetComboBoxInputCtrl();
    // The ids are the values of the stringable flag, with 0 for a code that is not stringable.
    // RefreshControls selects by them, and showLinesOfKind takes an id above 0 as a code that
    // draws.
    stringable->AddItemTok(NOT_STRINGABLE_TOK, 0, 0);
    stringable->AddItemTok(STRINGABLE_TO_LINES_TOK, 0, DbCodeDescriptorC::SF_Lines);
    stringable->AddItemTok(STRINGABLE_TO_AREAS_TOK, 0, DbCodeDescriptorC::SF_Areas);
    FillLineStyles(*m_poLineStyle->GetComboBoxInputCtrl());
}

void EditCodeDialogC::RefreshControls()
{
    auto* const kinds = m_poCodeType->GetComboBoxInputCtrl();
    // The kinds offered depend on the stored kind, so the list is built anew each time. The first
    // kind is selected before that of the model, which therefore has the last word.
    kinds->SetEmpty();
    for (const CodeKindT& kind : CODE_KINDS)
        if (Offers(m_eType, kind, model().GetStoredCodeType()))
            kinds->AddItemTok(kind.name, 0, kind.kind);
    kinds->SetSelectedIndex(0);
    kinds->SetSelectedId(model().GetCodeType());

    m_poCode->GetStringInputCtrl()->SetString(model().GetCodeId());
    m_poDescription->GetStringInputCtrl()->SetString(model().GetDescription());
    if (!model().GetCodeGroupName().IsEmpty())
        m_poCodeGroup->GetComboBoxDynInputCtrl()->SetSelectedStr(model().GetCodeGroupName(), false);
    m_poStringable->GetComboBoxInputCtrl()->SetSelectedId(static_cast<short>(model().GetStringableFlag()));
    m_poLineStyle->GetComboBoxInputCtrl()->SetSelectedId(static_cast<short>(model().GetLineStyle()));
    if (m_poColour)
        m_poColour->GetComboBoxInputCtrl()->SetSelectedId(model().GetColourIndex());
    // Both calls follow the filling above: setStates counts the kinds in the list, and
    // showLinesOfKind reads the selected kind and stringable flag.
    setStates();
    showLinesOfKind();
    BaseEditCodeDialogC::RefreshControls();
}

void EditCodeDialogC::setStates()
{
    using CtrlT = GUI::BaseCtrlC;
    const bool inJob =
        m_eType == DLG_EditCode && model().GetDatabase()->GetJobObject()->GetKind() == ODM::DbJobC::JK_Job;
    // The code's own lines are mostly fixed in a job, so the page starts at the first attribute if
    // there is one.
    if (inJob) {
        keepNames();
        if (!model().GetAttributes().empty())
            SetInitialFocusCtrl(LINE_FirstAttribute);
    }
    // Whether a point code draws is often seen only in the field.
    const bool keepsDrawing = inJob && model().GetStoredCodeType() != DbCodeDescriptorC::IUK_PointCode;
    const bool secondBrand = CPI::HasProperty(CPI::PROP_SECOND_BRAND);
    const bool kindIsFixed = m_poCodeType->GetComboBoxInputCtrl()->GetItemCount() == 1 ||
                             (secondBrand && IsOfLinesOrAreas(model().GetStoredCodeType()));
    for (auto* line : lines()) {
        const bool isStyle = line == m_poLineStyle || line == m_poColour;
        // The lines for drawing follow keepsDrawing and the others inJob. For a point code edited
        // in a job, code, description, group and type are fixed while stringable, style and colour
        // stay open; for a line code all are fixed. The second brand never lets style and colour
        // be changed.
        const bool fixed = (isStyle || line == m_poStringable ? keepsDrawing : inJob) ||
                           (line == m_poCodeType && kindIsFixed) || (secondBrand && isStyle);
        line->SetCtrlState(fixed ? CtrlT::CS_FocusUnable : CtrlT::CS_ReadWrite);
    }
}

DbCodeDescriptorC::IntendedUseKindT EditCodeDialogC::codeType() const
{
    // The ids in this list are the kinds themselves, as RefreshControls has added them.
    return static_cast<DbCodeDescriptorC::IntendedUseKindT>(
        m_poCodeType->GetComboBoxInputCtrl()->GetSelectedId());
}

void EditCodeDialogC::showLinesOfKind()
{
    const bool canBeStringable =
        codeType() == DbCodeDescriptorC::IUK_PointCode && !CPI::HasProperty(CPI::PROP_SECOND_BRAND);
    // A point code has a style and a colour only once it is stringable to lines or areas; choosing
    // "not stringable" hides both again. UpdateData reads hidden lines as well.
    const bool isDrawn = IsOfLinesOrAreas(codeType()) ||
                         (canBeStringable && m_poStringable->GetComboBoxInputCtrl()->GetSelectedId() > 0);
    m_poStringable->SetInvisible(!canBeStringable);
    m_poLineStyle->SetInvisible(!isDrawn);
    if (m_poColour)
        m_poColour->SetInvisible(!isDrawn);
}

void EditCodeDialogC::OnKindChanged(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_SELECTION_CHANGED)
        showLinesOfKind();
}

/** The page closes when the user has deleted its code, together with the group, in the table of groups. */
void EditCodeDialogC::OnCodeGroupsChanged(unsigned short, unsigned long)
{
    // A null code belongs to a page for a new code, which has nothing to lose and stays open.
    if (!model().GetCode().IsNull() && !model().GetCode().IsInDB())
        Close(EC_KEY_CONT);
}

void EditCodeDialogC::UpdateData()
{
    model().SetCodeId(m_poCode->GetStringInputCtrl()->GetString());
    model().SetDescription(m_poDescription->GetStringInputCtrl()->GetString());
    auto* const groups = static_cast<CodeGroupsComboBoxC*>(m_poCodeGroup->GetComboBoxDynInputCtrl());
    model().SetCodeGroup(groups->GetSelectedGroup());
    model().SetCodeGroupName(groups->GetSelectedStr(false));
    model().SetCodeType(codeType());
    // ChosenId gives back the model's own value when nothing is selected, so a style or flag that
    // the list does not offer survives the page.
    model().SetStringableFlag(ChosenId(*m_poStringable, model().GetStringableFlag()));
    model().SetLineStyle(ChosenId(*m_poLineStyle, model().GetLineStyle()));
    if (m_poColour)
        model().SetColourIndex(ChosenId(*m_poColour, model().GetColourIndex()));
    BaseEditCodeDialogC::UpdateData();
}

}  // namespace FWK

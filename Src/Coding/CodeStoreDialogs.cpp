/*
 * Builds the pages that question the user before a code is stored: for mandatory values, for the
 * choice between two codes, and for the choice between sets of values. The two choice pages work
 * on one CodeChoiceT that the caller passes in and must keep alive. They write each choice into it
 * at once, so the result stands there when the page closes. The page for mandatory values keeps
 * entries in its own lines and writes to the caller's values only when STORE succeeds.
 */
#include "CodeStoreDialogs.h"

#include "Framework/FWK_LineIds.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_NewComboLine.h"

#include "Tokens/Coding.h"

namespace FWK {

namespace {

constexpr long LINE_NEW_CODE = 99;
constexpr long LINE_OLD_CODE = 100;

// An empty text is shown as NO_VALUE, so callers may pass one. The line is returned because
// addChoice still has to set its id and state.
GUI::ComboLineCtrlC* AddText(GUI::StandardDialogC& page, unsigned short label, const StringC& text)
{
    auto* line = NewShownText(label, text.IsEmpty() ? StringC(NO_VALUE) : text);
    page.AddCtrl(line);
    return line;
}

void AddCode(GUI::StandardDialogC& page, const ODM::DbCodeDescriptorC& code)
{
    const bool isFree = code.GetIntendedUse() == ODM::DbCodeDescriptorC::IUK_FreeCode;
    AddText(page, isFree ? FREE_CODE_CHOICE_TOK : CODE_TOK, code.GetCodeId());
    AddText(page, CODE_DESCRIPTION_TOK, code.GetDescription());
}

// A list that is not empty still counts as having nothing when all its elements are of type
// VT_None.
bool HasAny(const EnteredCodeC::ValuesT& values)
{
    return std::ranges::any_of(
        values, [](const auto& value) { return value.GetValueType() != ODM::DbVariantC::VT_None; });
}

/** The lines of the code's attributes with these values. */
std::vector<AttributeCtrlC*> AddAttributes(GUI::StandardDialogC& page, const ODM::DbCodeDescriptorC& code,
                                           const EnteredCodeC::ValuesT& values)
{
    std::vector<AttributeCtrlC*> lines;
    for (const auto& attribute : AttributesOf(code)) {
        const auto index = static_cast<unsigned short>(lines.size());
        auto* line = new AttributeCtrlC(LINE_ATTRIBUTE_1 + index);
        line->SetAttributeDescriptor(attribute);
        // The list of values may be shorter than the attributes: with three attributes and two
        // values, the third line gets an empty variant.
        line->SetValue(index < values.size() ? values[index] : ODM::DbVariantC());
        lines.push_back(line);
        page.AddCtrl(line);
    }
    return lines;
}

}  // namespace

MandatoryAttributesDialogC::MandatoryAttributesDialogC(EnteredCodeC::ValuesT* values,
                                                       const ODM::DbCodeDescriptorC& code)
    : m_poValues(values)
{
    SetTitleTok(MANDATORY_ATTRIBUTES_TITLE_TOK);
    SetCaptionTok(CODING_CAPTION_TOK);
    SetHelpTok(REQUIRED_ATTRIBUTES_HELP_TOK);
    ShowMsgTok(ENTER_MANDATORY_TOK);
    SetFunctionKey(KEY_F1, STORE_KEY_TOK);
    SetFunctionKey(KEY_F4, LAST_USED_KEY_TOK);
    SetFunctionKey(KEY_F5, DEFAULTS_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    AddCode(*this, code);
    InsertEmptyLineHalf();
    m_vpoLines = AddAttributes(*this, code, *values);
    // The focus starts on the first gap, and without a gap it stays where the page puts it.
    if (const AttributeCtrlC* const line = findMissing())
        SetInitialFocusCtrl(line->GetId());
}

AttributeCtrlC* MandatoryAttributesDialogC::findMissing() const
{
    const auto missing = std::ranges::find_if(m_vpoLines, [](const AttributeCtrlC* line) {
        return line->IsMandatory() && line->GetValue() == ODM::DbVariantC();
    });
    return missing == m_vpoLines.end() ? nullptr : *missing;
}

void MandatoryAttributesDialogC::OnF1Pressed()
{
    // Nothing is written while a mandatory value is missing. Each press of STORE leads to the next
    // gap, as findMissing starts from the first line again.
    if (AttributeCtrlC* const line = findMissing()) {
        line->SetFocus();
        ShowMsgTok(ENTER_MANDATORY_TOK);
        return;
    }
    if (!TakeOver(*this))
        return;
    // The elements are assigned by attribute index and the list does not grow here, so the
    // caller's values must already have an element for each attribute.
    for (const AttributeCtrlC* line : m_vpoLines)
        (*m_poValues)[line->GetAttributeIndex()] = line->GetValue();
    Close(EC_KEY_CONT);
}

void MandatoryAttributesDialogC::showInitialValues(bool lastUsed)
{
    for (AttributeCtrlC* line : m_vpoLines) {
        const auto& attribute = *line->GetAttributeDescriptor();
        // LAST keeps what was entered for this point, DFLT takes it back.
        const auto value = line->GetValue();
        // With a default of 5 and a last used value of 7, LAST turns an empty line or a 5 into 7
        // and leaves an entered 6 alone. DFLT puts 5 in all three cases.
        if (!lastUsed || value == ODM::DbVariantC() || value == InitialAttributeValue(attribute, false))
            line->SetValue(InitialAttributeValue(attribute, lastUsed));
    }
}

CodesMismatchDialogC::CodesMismatchDialogC(CodeChoiceT* choice) : m_poChoice(choice)
{
    SetTitleTok(OTHER_CODE_TITLE_TOK);
    SetCaptionTok(CODING_CAPTION_TOK);
    SetHelpTok(OTHER_CODE_HELP_TOK);
    ShowMsgTok(HasAny(choice->oldValues) ? CHOOSE_CODE_WITH_VALUES_TOK : CHOOSE_CODE_TOK);
    SetFunctionKey(KEY_F1, STORE_KEY_TOK);
    SetFunctionKey(KEY_F5, ATTRIBUTES_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    AddText(*this, POINT_ID_TOK, choice->pointId);
    // The id is what OnChildFocusGot compares, so both code lines need their own. They are
    // read-only rather than CS_FocusUnable, because the focus on them is the choice.
    const auto addChoice = [this](long id, unsigned short label, const ODM::DbCodeDescriptorC& code) {
        InsertEmptyLine();
        auto* line = AddText(*this, label, code.GetCodeId());
        line->SetId(id);
        line->SetCtrlState(GUI::BaseCtrlC::CS_ReadOnly);
        AddText(*this, CODE_DESCRIPTION_TOK, code.GetDescription());
        return line;
    };
    addChoice(LINE_NEW_CODE, NEW_CODE_TITLE_TOK, *choice->newCode);
    auto* const present = addChoice(LINE_OLD_CODE, PRESENT_CODE_TOK, *choice->oldCode);
    if (!choice->lostWithOld.IsEmpty())
        AddText(*this, NOT_WITH_OLD_CODE_TOK, choice->lostWithOld);
    // Shows a choice that was already made for the present code, by giving its line the focus.
    if (choice->keepOld)
        present->SetFocus();
}

// The focus on anything but the line of the present code means the new code.
void CodesMismatchDialogC::OnChildFocusGot(long id) { m_poChoice->keepOld = id == LINE_OLD_CODE; }

void CodesMismatchDialogC::OnF5Pressed()
{
    // The second page reads the same choice, so it shows the values of the code marked at this
    // moment. QUIT there ends this page too, while any other key leads back to the choice.
    AttributesMismatchDialogC values(m_poChoice, false);
    if (values.Execute(this) == EC_KEY_QUIT)
        Close(EC_KEY_QUIT);
}

AttributesMismatchDialogC::AttributesMismatchDialogC(CodeChoiceT* choice, bool choose)
    : m_poChoice(choice), m_bChoose(choose)
{
    SetCaptionTok(CODING_CAPTION_TOK);
    SetHelpTok(OTHER_CODE_HELP_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

void AttributesMismatchDialogC::setTexts()
{
    if (!m_bChoose) {
        SetTitleTok(ATTRIBUTES_TITLE_TOK);
        SetFunctionKey(KEY_F1, CONT_TOK);
        return;
    }
    // The values of the page are offered as a third set only when they differ from the new ones.
    // Otherwise F5 would show the same values twice.
    const bool hasPage = m_poChoice->pageValues != m_poChoice->newValues;
    SetTitleTok(m_poChoice->keepOld    ? PRESENT_VALUES_TITLE_TOK
                : m_poChoice->takePage ? PAGE_VALUES_TITLE_TOK
                                       : NEW_VALUES_TITLE_TOK);
    // Whoever only looks at the present values would store them in place of what he has just entered.
    ShowMsgTok(m_poChoice->onlyAdds && !m_poChoice->keepOld            ? OTHER_POINT_TOK
               : m_poChoice->keepOld && !HasAny(m_poChoice->oldValues) ? KEEPS_NO_VALUES_TOK
                                                                       : CHOOSE_VALUES_TOK);
    SetFunctionKey(KEY_F1, STORE_KEY_TOK);
    // The key names the set that the next F5 brings, so these cases must follow the order in
    // OnF5Pressed.
    SetFunctionKey(KEY_F5, m_poChoice->keepOld && hasPage                ? PAGE_KEY_TOK
                           : m_poChoice->keepOld || m_poChoice->takePage ? NEW_VALUES_KEY_TOK
                                                                         : PRESENT_VALUES_KEY_TOK);
}

void AttributesMismatchDialogC::RefreshControls()
{
    setTexts();
    // The lines are built anew each time, since F5 may bring another set of values.
    RemoveAllCtrls();
    const ODM::DbCodeDescriptorC& code = m_poChoice->shownCode();
    if (m_bChoose) {
        AddText(*this, POINT_ID_TOK, m_poChoice->pointId);
        InsertEmptyLineHalf();
    }
    AddCode(*this, code);
    if (!m_bChoose) {
        const auto group = code.GetCodeGroup();
        AddText(*this, CODE_GROUP_TOK, group.IsNull() ? StringC() : group->GetName());
    }
    InsertEmptyLineHalf();
    // The values are only there to be compared. Nothing on this page reads them back from the
    // lines.
    for (auto* line : AddAttributes(*this, code, m_poChoice->shownValues()))
        line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
}

void AttributesMismatchDialogC::OnF5Pressed()
{
    if (m_bChoose) {
        // New ones, old ones, and those of the page, where they are others.
        const bool wasOld = m_poChoice->keepOld;
        // Starting from the new values, the first F5 sets keepOld, the second clears it and sets
        // takePage if the page has other values, and the third clears takePage. Without other
        // values the second press is already back at the new ones. The former keepOld is kept in
        // wasOld, because takePage depends on it after the change.
        m_poChoice->keepOld = !wasOld && !m_poChoice->takePage;
        m_poChoice->takePage = wasOld && m_poChoice->pageValues != m_poChoice->newValues;
        RefreshControls();
    }
}

}  // namespace FWK

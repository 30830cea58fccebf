/*
 * Lines for the attribute values of the entered code, each bound to one attribute index. When the
 * code changes, showValue takes the descriptor at this index, builds an input that fits its type
 * and fills in the value; a change of values alone refreshes only the value. In the other
 * direction storeValue reads the input as a variant and hands it to the survey model. Descriptor,
 * input and value must be set in this order, because each step depends on the one before.
 */
#include "PointEntry/FWK_AttributeCtrl.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Framework/FWK_Messages.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Settings/FWK_CodingSettings.h"

#include "GUI_Desktop.h"
#include "Tokens/PointEntry.h"

namespace FWK {

namespace {

using ODM::DbCodeAttributeDescriptorC;
using ODM::DbVariantC;

constexpr unsigned short TYPED_CODE_TEXT_LENGTH = 16;
/** The field would lose the last digits of a greater number. */
constexpr long GREATEST_NUMBER = 9'000'000'000'000'000;

/** Names of the lines, by attribute. */
constexpr unsigned short NAMES[] = {
    ATTRIBUTE_1_LINE_TOK,  ATTRIBUTE_2_LINE_TOK,  ATTRIBUTE_3_LINE_TOK,  ATTRIBUTE_4_LINE_TOK,
    ATTRIBUTE_5_LINE_TOK,  ATTRIBUTE_6_LINE_TOK,  ATTRIBUTE_7_LINE_TOK,  ATTRIBUTE_8_LINE_TOK,
    ATTRIBUTE_9_LINE_TOK,  ATTRIBUTE_10_LINE_TOK, ATTRIBUTE_11_LINE_TOK, ATTRIBUTE_12_LINE_TOK,
    ATTRIBUTE_13_LINE_TOK, ATTRIBUTE_14_LINE_TOK, ATTRIBUTE_15_LINE_TOK, ATTRIBUTE_16_LINE_TOK,
    ATTRIBUTE_17_LINE_TOK, ATTRIBUTE_18_LINE_TOK, ATTRIBUTE_19_LINE_TOK, ATTRIBUTE_20_LINE_TOK,
};

const ComboLineFactoriesC<AttributeCtrlC, LINE_ATTRIBUTE_1, NAMES> s_lines;

// Lets a typed character begin a new value instead of being added to the shown one: 7 typed on
// 12.5 starts anew, 7 typed on A1 does not.
class ValueInputC : public GUI::EditStringCtrlC {
    bool beginsAnew(wchar_t character) const override
    {
        return !isMoved() && BeginsOtherValue(GetString(), character);
    }
};

/** Shows a number as choice lists and messages do: a slope of 0.0025 must not read 0.003. */
class NumberInputC : public GUI::EditFloatingCtrlC {
    StringC textOf(double number) const override
    {
        // AttributeText works with six decimals, so -0.0000001 is printed as -0.000000 and
        // shortened to -0. The sign is dropped here.
        const StringC text = AttributeText({DbVariantC::VT_Double, number});
        return text == L"-0" ? StringC(L"0") : text;
    }
};

bool AreCodesTyped() { return CodingSettings().GetCodingMethod() == CCM_Typed; }

}  // namespace

AttributeCtrlC::AttributeCtrlC(unsigned short lineId, bool free)
    : MeasCtrlBaseC(GUI::IC_String, lineId, {SurveyModelC::AR_CodesDisabled, SurveyModelC::AR_CodesNoFocus}),
      m_unIndex(static_cast<unsigned short>(lineId - LINE_ATTRIBUTE_1)), m_bFree(free || AreCodesTyped())
{
    // Gives the line a label and a text input before there is a model.
    SetAttributeDescriptor({});
}

bool AttributeCtrlC::hasStatus(unsigned short bit) const
{
    // Without a descriptor no bit counts as set, so callers need no null test of their own.
    return m_oAttribute.Ptr() && m_oAttribute->GetCodeAttrDescrStatus() & bit;
}

// The attribute

void AttributeCtrlC::SetAttributeDescriptor(const ODM::DbCodeAttributeDescriptorRefC& attribute)
{
    m_oAttribute = attribute;
    // Without a descriptor the line is open only for a code that is still to be created: free
    // entry, an index below TYPED_CODE_ATTRIBUTES and no code in the model. Index 0 is then
    // labelled with the attribute name and 1, the same pattern that CreateTypedCode uses for the
    // names it stores.
    const bool isOfNewCode = attribute.IsNull() && m_bFree &&
                             m_unIndex < EnteredCodeC::TYPED_CODE_ATTRIBUTES &&
                             (!GetSurveyModel() || GetSurveyModel()->GetEnteredCode().GetCode().IsNull());
    if (attribute.Ptr())
        GetTextCtrl()->SetTextStr(attribute->GetAttrDescrName());
    else if (isOfNewCode)
        GetTextCtrl()->SetTextStr(StringC(0, ATTRIBUTE_NAME_TOK) + StringC().Format(L" %d", m_unIndex + 1));
    else
        GetTextCtrl()->SetTextStr(NO_VALUE);
    buildInput();
    allow(isOfNewCode || (attribute.Ptr() && !IsFixed()) ? CS_ReadWrite : CS_FocusUnable);
}

void AttributeCtrlC::buildInput()
{
    const auto* const attribute = m_oAttribute.Ptr();
    // The choice list is tested before the type, since its items can be numbers or texts. GetValue
    // turns the chosen text back into the attribute's type.
    if (hasStatus(DbCodeAttributeDescriptorC::CAS_ChoiceList)) {
        SetInputInputControlType(GUI::IC_ComboBox);
        FillChoiceList(*GetComboBoxInputCtrl(), *attribute);
    } else if (attribute && attribute->GetValueType() == DbVariantC::VT_Long) {
        SetInputInputControlType(GUI::IC_Integer);
        GetIntegerInputCtrl()->SetRange(-GREATEST_NUMBER, GREATEST_NUMBER);
        if (hasStatus(DbCodeAttributeDescriptorC::CAS_Range)) {
            GetIntegerInputCtrl()->SetRange(attribute->GetRangeFrom().GetLongVal(),
                                            attribute->GetRangeTo().GetLongVal());
        }
    } else if (attribute && attribute->GetValueType() == DbVariantC::VT_Double) {
        SetInputCtrl(new NumberInputC, GUI::IC_Floating);
        if (hasStatus(DbCodeAttributeDescriptorC::CAS_Range)) {
            GetFloatInputCtrl()->SetRange(attribute->GetRangeFrom().GetDoubleVal(),
                                          attribute->GetRangeTo().GetDoubleVal());
        }
    } else {
        SetInputCtrl(new ValueInputC, GUI::IC_String);
        // A typed code keeps this limit once the job has it. Otherwise a text that was cut at first would be
        // entered whole the next time, count as another value and begin another line.
        const auto* const survey = GetSurveyModel();
        if (!attribute || (survey && OriginOf(survey->GetEnteredCode().GetCode()) == CO_Typed))
            GetStringInputCtrl()->SetCharsCountMax(TYPED_CODE_TEXT_LENGTH);
    }
    SetEmptyAllowed(!IsMandatory());
}

// Its value

DbVariantC AttributeCtrlC::GetValue() const
{
    // buildInput makes a choice list only on a status bit of the descriptor, so m_oAttribute is
    // not null here. NO_VALUE and an empty selection both mean that there is no value.
    if (const auto* choice = GetComboBoxInputCtrl()) {
        const StringC text = choice->GetSelectedStr();
        return text.IsEmpty() || text == NO_VALUE ? DbVariantC()
                                                  : AttributeValue(text, m_oAttribute->GetValueType());
    }
    if (IsEmpty())
        return {};
    if (const auto* number = GetIntegerInputCtrl())
        return {DbVariantC::VT_Long, number->GetLong()};
    if (const auto* number = GetFloatInputCtrl())
        return {DbVariantC::VT_Double, number->GetDouble()};
    return {DbVariantC::VT_WString, GetStringInputCtrl()->GetString()};
}

void AttributeCtrlC::SetValue(const DbVariantC& wanted)
{
    // A fixed attribute shows its default whatever is asked for. The number fields below are
    // emptied first, so a value of another type, or none, does not leave the former number
    // standing.
    const DbVariantC value = IsFixed() ? m_oAttribute->GetDefault() : wanted;
    const DbVariantC::ValueTypeT type = value.GetValueType();
    if (auto* choice = GetComboBoxInputCtrl()) {
        // Index 0 is the NO_VALUE entry from FillChoiceList. Selecting it first drops the former
        // choice.
        choice->SetSelectedIndex(0);
        choice->SetSelectedStr(AttributeText(value));
    } else if (auto* integer = GetIntegerInputCtrl()) {
        integer->SetEmpty();
        if (type == DbVariantC::VT_Long)
            integer->SetLong(value.GetLongVal());
    } else if (auto* floating = GetFloatInputCtrl()) {
        floating->SetEmpty();
        if (type == DbVariantC::VT_Double)
            floating->SetDouble(value.GetDoubleVal());
    } else {
        GetStringInputCtrl()->SetString(type == DbVariantC::VT_WString ? value.GetWStringVal() : StringC());
    }
}

// The entered code

void AttributeCtrlC::showValue()
{
    const auto& code = GetSurveyModel()->GetEnteredCode().GetCode();
    const auto attributes = code.Ptr() ? AttributesOf(*code) : AttributesT();
    // Attributes are matched by index. With a code of 3 attributes the line with index 3 gets a
    // null descriptor, and since a code is present, SetAttributeDescriptor closes it.
    SetAttributeDescriptor(m_unIndex < attributes.size() ? attributes[m_unIndex]
                                                         : ODM::DbCodeAttributeDescriptorRefC());
    showEnteredValue();
}

void AttributeCtrlC::showEnteredValue()
{
    const auto& values = GetSurveyModel()->GetEnteredCode().GetValues();
    SetValue(m_unIndex < values.size() ? values[m_unIndex] : DbVariantC());
}

void AttributeCtrlC::ModelMessage(unsigned short change, unsigned long attribute)
{
    // The second argument counts attributes from 1, and 0 stands for all of them: the line with
    // index 2 answers to 0 and 3. Any other change can bring other attributes, so the input is
    // built again.
    if (change != EnteredCodeC::NC_VALUES_CHANGED)
        showValue();
    // The lines of the other attributes stay as they are: one of them may hold a refused entry that the user
    // has yet to correct.
    else if (attribute == 0 || attribute == m_unIndex + 1u)
        showEnteredValue();
}

/** Tells the limits when a value is refused: without them the user could not fill in a mandatory
 * attribute. */
void AttributeCtrlC::GuiCtrlMessage(unsigned short code, unsigned long data)
{
    // Asked before the base class handles the message, so that the answer is about the entry as
    // the user left it.
    const bool isRefused = GetChangedByUser() && Validate() != RES_Valid;
    MeasCtrlBaseC::GuiCtrlMessage(code, data);
    if (isRefused && hasStatus(DbCodeAttributeDescriptorC::CAS_Range))
        Tell(refusal(GetTextCtrl()->GetTextStr()));
}

void AttributeCtrlC::storeValue()
{
    // The user is told of a replacement only if GetTyped lists this attribute and both texts have
    // content. Texts are compared, so 2.50 entered over 2.5 in a number field is no change. The
    // former text must be taken before the model gets the new value.
    const EnteredCodeC& entered = GetSurveyModel()->GetEnteredCode();
    const StringC typed = AttributeText(GetValue());
    const StringC before = entered.GetTyped().contains(m_unIndex) && m_unIndex < entered.GetValues().size()
                               ? AttributeText(entered.GetValues()[m_unIndex])
                               : StringC();
    if (!typed.IsEmpty() && !before.IsEmpty() && typed != before)
        TellReplaced(GetTextCtrl()->GetTextStr() + L" " + typed, before);
    GetSurveyModel()->SetCodeAttributeValue(GetValue(), m_unIndex);
}

}  // namespace FWK

#include "Coding/FWK_EditButtonCodesCtrl.h"

#include "Coding/FWK_CodePickers.h"
#include "Coding/FWK_CodesIterator.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "PointEntry/FWK_CodeValues.h"
#include "Settings/FWK_CodingSettings.h"

#include "Tokens/common.h"
#include "UTL_Clock.h"

namespace FWK {

namespace {

using ODM::DbCodeAttributeDescriptorC;
using ODM::DbVariantC;

constexpr long CTL_CODES = 0;
constexpr unsigned short DIGITS = 9;
constexpr unsigned short TEXT_LENGTH = 16;
constexpr long GREATEST_NUMBER = 99999999;

/** The attribute whose values tell lines of one code apart; null when the code has none. */
ODM::DbCodeAttributeDescriptorRefC StringAttributeOf(const ODM::DbCodeDescriptorRefC& code)
{
    const size_t number = CodingSettings().GetStringAttrib();
    const AttributesT attributes = code.IsNull() ? AttributesT() : AttributesOf(*code);
    return number > 0 && number <= attributes.size() ? attributes[number - 1]
                                                     : ODM::DbCodeAttributeDescriptorRefC();
}

/** As StringAttributeOf, but null also when the key has no say in the value: the codelist fixes it, or the
 * key does not show it because linework is off. */
ODM::DbCodeAttributeDescriptorRefC FreeStringAttributeOf(const ODM::DbCodeDescriptorRefC& code)
{
    const auto attribute = StringAttributeOf(code);
    const bool isFixed =
        !attribute.IsNull() && attribute->GetCodeAttrDescrStatus() & DbCodeAttributeDescriptorC::CAS_Fixed;
    return isFixed || CodingSettings().GetLinework() != CL_On ? ODM::DbCodeAttributeDescriptorRefC()
                                                              : attribute;
}

/** Where the digits at its end begin. */
size_t BeginOfNumber(const std::wstring& text)
{
    const size_t last = text.find_last_not_of(L"0123456789");
    return last == std::wstring::npos ? 0 : last + 1;
}

}  // namespace

ODM::DbCodeDescriptorRefC FindCodeOf(const TapsetElementC& element)
{
    const auto* job = MeasJob();
    return job && !element.GetCodeName().IsEmpty()
               ? DBCommonFunctionsC::GetCode(element.GetCodeName(), element.GetIntendedUseKind(), false, job,
                                             true)
               : ODM::DbCodeDescriptorRefC();
}

StringC InitialStringAttribute(const ODM::DbCodeDescriptorRefC& code)
{
    const auto attribute = StringAttributeOf(code);
    return attribute.IsNull() || CodingSettings().GetAttributesSetting() != CAT_Default
               ? StringC()
               : AttributeText(attribute->GetDefault());
}

EditButtonCodesCtrlC::EditButtonCodesCtrlC(short x, short y, short width, bool withValue,
                                           SurveyModelC* survey, GUI::DialogC* page)
    : EditButtonCtrlC(x, y, width, BM_Code, withValue), m_spSurvey(survey), m_poPage(page)
{
    SetEmptyAllowed(true);
}

void EditButtonCodesCtrlC::ShowElement(const TapsetElementC& element)
{
    const bool isEmpty = element.GetCodeName().IsEmpty();
    SetFirstLineStr(isEmpty ? StringC(NO_VALUE) : element.GetCodeName());
    SetSecondLineStr(element.GetStringAttribute());
    m_eKind = element.GetIntendedUseKind();
    allowTyping();
}

TapsetElementC EditButtonCodesCtrlC::GetElement() const
{
    TapsetElementC element;
    if (m_eKind != ODM::DbCodeDescriptorC::IUK_None) {
        element.SetCodeName(GetFirstLineStr());
        element.SetIntendedUseKind(m_eKind);
        element.SetStringAttribute(GetSecondLineStr());
    }
    return element;
}

// The survey

DbVariantC EditButtonCodesCtrlC::value(DbVariantC::ValueTypeT type) const
{
    return GetSecondLineStr().IsEmpty() ? DbVariantC() : AttributeValue(GetSecondLineStr(), type);
}

bool EditButtonCodesCtrlC::HasCodeOfSurvey() const
{
    const EnteredCodeC& entered = m_spSurvey->GetEnteredCode();
    const ODM::DbCodeDescriptorRefC code = FindCodeOf(GetElement());
    const auto string = FreeStringAttributeOf(code);
    const size_t number = CodingSettings().GetStringAttrib();
    return entered.GetCode() == code &&
           (string.IsNull() || (number <= entered.GetValues().size() &&
                                entered.GetValues()[number - 1] == value(string->GetValueType())));
}

void EditButtonCodesCtrlC::ApplyCodeToSurvey()
{
    const ODM::DbCodeDescriptorRefC code = FindCodeOf(GetElement());
    if (m_spSurvey->GetEnteredCode().GetCode() != code)
        m_spSurvey->GetEnteredCode().Select(code);
    const auto string = FreeStringAttributeOf(code);
    if (!string.IsNull()) {
        m_spSurvey->SetCodeAttributeValue(
            value(string->GetValueType()),
            static_cast<unsigned short>(CodingSettings().GetStringAttrib() - 1));
    }
}

// Focus and keys

void EditButtonCodesCtrlC::allowTyping()
{
    constexpr unsigned short BOUND = DbCodeAttributeDescriptorC::CAS_ChoiceList |
                                     DbCodeAttributeDescriptorC::CAS_Range |
                                     DbCodeAttributeDescriptorC::CAS_Fixed;
    const auto string = StringAttributeOf(FindCodeOf(GetElement()));
    const bool isEditable = !string.IsNull() && !(string->GetCodeAttrDescrStatus() & BOUND);
    SetCtrlState(isEditable ? CS_ReadWrite : CS_ReadOnly);
    if (isEditable) {
        m_eValueType = string->GetValueType();
        SetAllowedCharsDef(m_eValueType == DbVariantC::VT_WString ? AC_Text
                           : m_eValueType == DbVariantC::VT_Long  ? AC_NumInt
                                                                  : AC_NumReal);
        SetCharsCountMax(longest());
    }
}

void EditButtonCodesCtrlC::OnFocusGot()
{
    EditButtonCtrlC::OnFocusGot();
    UpdateFunctionKeys();
    if (!SystemStateC::Instance()->IsMeasurementRunning()) {
        ApplyCodeToSurvey();
        return;
    }
    // Posted as an event of its own: if the tap is refused during the measurement, the focus has gone back by
    // then, and the survey keeps its code.
    UTL::CallQueueC::Post([this, alive = life()] {
        if (!alive.expired() && HasFocus())
            ApplyCodeToSurvey();
    });
}

void EditButtonCodesCtrlC::OnFocusLost()
{
    EditButtonCtrlC::OnFocusLost();
    for (const FncKeys key : {KEY_F3, KEY_F4, KEY_F5})
        m_poPage->SetFunctionKey(key, FKDef());
}

void EditButtonCodesCtrlC::UpdateFunctionKeys()
{
    const bool steps = canStep();
    m_poPage->SetFunctionKey(KEY_F3, FKDef(CODES_KEY_TOK, this));
    m_poPage->SetFunctionKey(KEY_F4, steps ? FKDef(ADD_TOK, this) : FKDef());
    m_poPage->SetFunctionKey(KEY_F5, steps ? FKDef(SUBTRACT_TOK, this) : FKDef());
}

unsigned short EditButtonCodesCtrlC::longest() const
{
    return m_eValueType == DbVariantC::VT_WString ? TEXT_LENGTH : DIGITS;
}

bool EditButtonCodesCtrlC::canStep() const
{
    const std::wstring text = GetSecondLineStr().Str();
    const size_t digits = text.size() - BeginOfNumber(text);
    const bool isNumber = m_eValueType != DbVariantC::VT_WString;
    return GetShowSecondLine() && GetCtrlState() == CS_ReadWrite && digits <= DIGITS &&
           (isNumber || digits > 0 || text.empty());
}

/** The value after a step up or down. A text counts on with the number at its end (A007 becomes A8), a real
 * number with its last digit (2.9 becomes 3.0). Empty when there is no next value. */
StringC EditButtonCodesCtrlC::stepped(long delta) const
{
    const std::wstring text = GetSecondLineStr().Str();
    const size_t begin = m_eValueType == DbVariantC::VT_WString ? BeginOfNumber(text) : 0;
    const size_t point = m_eValueType == DbVariantC::VT_Double ? text.find(L'.') : std::wstring::npos;
    const auto decimals = static_cast<int>(point == std::wstring::npos ? 0 : text.size() - point - 1);
    const double number = AttributeValue(text.substr(begin), DbVariantC::VT_Double).GetDoubleVal() +
                          static_cast<double>(delta) * std::pow(10, -decimals);
    // A number typed below 0 counts up all the same.
    if (delta > 0 ? number > GREATEST_NUMBER : number < 0)
        return {};
    return text.substr(0, begin) + StringC().Format(L"%.*f", decimals, number).Str();
}

void EditButtonCodesCtrlC::step(long delta)
{
    const StringC next = canStep() ? stepped(delta) : StringC();
    if (!next.IsEmpty() && next.GetLength() <= longest()) {
        SetSecondLineStr(next);
        ApplyCodeToSurvey();
        GetSubject()->Notify(NTF_ELEMENT_CHANGED, static_cast<unsigned long>(GetId()));
    }
}

// Choosing a code

void EditButtonCodesCtrlC::OnF3Pressed()
{
    ODM::DbDatabaseC* const job = MeasJob();
    if (!job)
        return;
    auto* list = new PointCodesControllerC(job, false, CodingSettings().GetLinework());
    const ODM::DbCodeDescriptorRefC code = FindCodeOf(GetElement());
    if (!code.IsNull()) {
        static_cast<CodesModelC*>(list->GetModel())
            ->SetUniqueString(CodesIteratorC::CreateUniqueString(code));
    }
    AddController(CTL_CODES, list, true);
}

void EditButtonCodesCtrlC::OnActiveControllerClosed(long id, long)
{
    const auto& codes = static_cast<const CodesModelC&>(*GetController(id)->GetModel());
    if (codes.IsModified())
        takeCode(CodesIteratorC::CreateRefFromUniqueString(codes.GetUniqueString(), MeasJob()));
    DestroyController(id);
}

void EditButtonCodesCtrlC::takeCode(const ODM::DbCodeDescriptorRefC& code)
{
    TapsetElementC element;
    if (!code.IsNull()) {
        element.SetCodeName(code->GetCodeId());
        element.SetIntendedUseKind(code->GetIntendedUse());
        element.SetStringAttribute(InitialStringAttribute(code));
    }
    ShowElement(element);
    ApplyCodeToSurvey();
    GetSubject()->Notify(NTF_ELEMENT_CHANGED, static_cast<unsigned long>(GetId()));
}

}  // namespace FWK

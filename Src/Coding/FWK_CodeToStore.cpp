#include "Coding/FWK_CodeToStore.h"

#include "CodeKinds.h"
#include "CodeStoreDialogs.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_CodeOf.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_CodeValues.h"
#include "PointEntry/FWK_FreeCodeCtrlHandler.h"
#include "Settings/FWK_CodingSettings.h"

#include "GUI_Desktop.h"

namespace FWK {

namespace {

using ODM::DbCodeAttributeDescriptorC;
using ODM::DbCodeDescriptorC;
using ODM::DbCodeInstanceC;
using ODM::DbVariantC;
using SDI::PositionC;

using AskingC = GUI::ScopeLockC<struct CodeQuestionTagT>;

bool HasValue(const DbVariantC& value) { return value.GetValueType() != DbVariantC::VT_None; }

/** False when the user quits. */
bool Ask(GUI::StandardDialogModalC& question)
{
    const AskingC asking;
    return question.Execute(GUI::DesktopC::Instance()->GetCurrentWindow()) == EC_KEY_CONT;
}

bool IsToBeConfirmed(const EnteredCodeC& entered)
{
    const ConfigCodingModelC coding = CodingSettings();
    return coding.GetMandatorySetting() == CMA_Always ||
           (coding.GetMandatorySetting() == CMA_CodeChanged && entered.GetNewString());
}

/**
 * Fills in mandatory values that are missing: with the usual ones and, where there are none, by asking the
 * user. With confirm, the user also confirms those that are there. Only values that the user was asked for
 * count as entered.
 */
bool CompleteValues(EnteredCodeC& proposed, const DbCodeDescriptorC& code, EnteredCodeC::ValuesT& values,
                    bool confirm, bool* refused)
{
    const AttributesT attributes = AttributesOf(code);
    const EnteredCodeC::ValuesT usual = UsualValues(code);
    // The code may have got more attributes since its values were entered.
    const size_t entered = values.size();
    values.resize(attributes.size());
    bool hasMandatory = false;
    bool isMissing = false;
    for (size_t i = 0; i < attributes.size(); ++i) {
        const bool isMandatory =
            attributes[i]->GetCodeAttrDescrStatus() & DbCodeAttributeDescriptorC::CAS_Mandatory;
        if (i >= entered || (isMandatory && !HasValue(values[i])))
            values[i] = usual[i];
        hasMandatory = hasMandatory || isMandatory;
        isMissing = isMissing || (isMandatory && !HasValue(values[i]));
    }
    if (!isMissing && !(hasMandatory && confirm)) {
        proposed.KeepValues(values);
        return true;
    }
    MandatoryAttributesDialogC question(&values, code);
    const bool isComplete = Ask(question);
    if (refused)
        *refused = question.IsRefused();
    return isComplete;
}

/** What the point has, with the values that were entered for it: whoever comes back to a tree enters only its
 * new girth. What else the page shows, such as the values of the tree before, does not count here, nor do
 * lines that are emptied: LAST and DFLT do that, too. */
EnteredCodeC::ValuesT WithEntered(const CodeToStoreT& code, const std::set<size_t>& entered,
                                  EnteredCodeC::ValuesT stored)
{
    const AttributesT attributes = AttributesOf(*code.code);
    for (size_t i = 0; i < std::min({attributes.size(), stored.size(), code.values.size()}); ++i) {
        const auto status = attributes[i]->GetCodeAttrDescrStatus();
        const bool isMissing = status & DbCodeAttributeDescriptorC::CAS_Mandatory && !HasValue(stored[i]);
        const bool isEntered = entered.contains(i) && HasValue(code.values[i]);
        if (isEntered || isMissing || status & DbCodeAttributeDescriptorC::CAS_Fixed)
            stored[i] = code.values[i];
    }
    return stored;
}

/** Whether the point keeps each value that it has, and gets only those that were entered for it or are those
 * of the codelist. A required value may also be that of the tree before. */
bool OnlyAdds(const EnteredCodeC::ValuesT& values, const EnteredCodeC::ValuesT& stored,
              const std::set<size_t>& entered, const DbCodeDescriptorC& code)
{
    const EnteredCodeC::ValuesT defaults = InitialValues(code, false);
    if (values.size() != stored.size() || values.size() != defaults.size())
        return false;
    for (size_t i = 0; i < values.size(); ++i)
        if (values[i] != stored[i] &&
            (HasValue(stored[i]) || !(entered.contains(i) || values[i] == defaults[i])))
            return false;
    return true;
}

/** Indices of the values that were entered for the point. So count those of the codelist that the page shows
 * where the point came with a list of the office and has no line for them: nobody has emptied one there. A
 * code that was entered has a time, and may lack an attribute that is newer. Nobody has looked for its value
 * yet. */
std::set<size_t> EnteredFor(const DbCodeInstanceC& present, const CodeToStoreT& code,
                            std::set<size_t> entered)
{
    if (present.GetLastEditTime() != 0)
        return entered;
    const AttributesT attributes = AttributesOf(*code.code);
    const auto stored = ValuesOf(present);
    for (size_t i = 0; i < std::min(attributes.size(), code.values.size()); ++i) {
        const bool wasThere = std::ranges::any_of(
            stored, [&](const auto& value) { return value->GetCodeAttributeDescriptor() == attributes[i]; });
        if (!wasThere && HasValue(code.values[i]) &&
            code.values[i] == InitialAttributeValue(*attributes[i], false))
            entered.insert(i);
    }
    return entered;
}

/** Names the values that were typed for the point while the page had another code, unless it has them. Only
 * the user knows whether the girth of the entered tree is that of the present one. */
StringC TypedInVain(const EnteredCodeC& entered, const DbCodeDescriptorC& present,
                    const EnteredCodeC::ValuesT& stored)
{
    const ConfigCodingModelC coding = CodingSettings();
    // What tells lines of one code apart belongs to the entered code, which stays on the page.
    const bool hasString = coding.GetLinework() == CL_On && entered.GetCode()->GetStringableFlag();
    const AttributesT typed = AttributesOf(*entered.GetCode()), own = AttributesOf(present);
    StringC inVain;
    for (const size_t i : entered.GetTyped()) {
        const StringC value = i < entered.GetValues().size() ? AttributeText(entered.GetValues()[i]) : L"";
        if (i >= typed.size() || value.IsEmpty() || (hasString && i + 1 == coding.GetStringAttrib()))
            continue;
        const StringC name = typed[i]->GetAttrDescrName();
        bool isStored = false;
        for (size_t j = 0; j < std::min(own.size(), stored.size()); ++j)
            isStored |= own[j]->GetAttrDescrName() == name && AttributeText(stored[j]) == value;
        if (!isStored)
            inVain += (inVain.IsEmpty() ? L"" : L", ") + name + L" " + value;
    }
    return inVain;
}

void WriteCode(const CodeToStoreT& code, const ODM::DbCodeInstanceRefC& present, const ODM::DbRefAnyC& owner,
               DbCodeInstanceC::CodeOwnerTypeT type, double time)
{
    if (code.fate == CodeToStoreT::CF_Keep)
        return;
    DeleteCode(present);
    if (code.fate == CodeToStoreT::CF_Remove)
        return;
    DbCodeInstanceC* const instance = code.code->CreateCodeInstance();
    instance->SetOwner(owner, type);
    instance->SetLastEditTime(time);
    instance->ModifyCodeInstStatus(code.isQuick, 0);
    code.code->SetLastUsageTime(time);
    const AttributesT attributes = AttributesOf(*code.code);
    for (size_t i = 0; i < attributes.size(); ++i) {
        constexpr unsigned short KNOWN = DbCodeAttributeDescriptorC::CAS_LastUsed;
        const DbVariantC value = i < code.values.size() ? code.values[i] : DbVariantC();
        attributes[i]->SetLastUsedValue(value);
        attributes[i]->ModifyCodeAttrDescrStatus(HasValue(value) ? KNOWN : 0, HasValue(value) ? 0 : KNOWN);
        auto* attribute = attributes[i]->CreateAttributeInstance();
        attribute->SetCodeInstance(instance);
        attribute->SetAttributeValue(value);
    }
}

/** Notes the code as the one stored last, which pages and lists then propose. */
void RememberCode(const CodeToStoreT& code, void (CodeConfigSetC::*set)(const StringC&))
{
    CodeConfigSetC last;
    last.LoadTempConfig();
    (last.*set)(code.code.Ptr() ? code.code->GetCodeId() : StringC());
    last.SaveTempConfig();
}

}  // namespace

bool IsCodeQuestionOpen() { return AskingC::IsLocked(); }

bool HasNewAttribute(const std::vector<CodeAttributeT>& attributes)
{
    return std::ranges::any_of(
        attributes, [](const auto& attribute) { return attribute.state != CodeAttributeT::AS_Offered; });
}

bool AddAttributes(EnteredCodeC& entered, const std::vector<CodeAttributeT>& attributes)
{
    const ODM::DbCodeDescriptorRefC code = entered.GetCode();
    if (!code.Ptr() || !HasNewAttribute(attributes))
        return true;
    EnteredCodeC::ValuesT values = entered.GetValues();
    std::set<size_t> typed = entered.GetEntered();
    const bool isStored = TransactionManagerC::Write([&] {
        values.resize(AttributesOf(*code).size());
        for (const CodeAttributeT& attribute : attributes) {
            if (attribute.state == CodeAttributeT::AS_Offered)
                continue;
            auto* descriptor =
                DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(entered.GetDatabase());
            descriptor->SetCodeDescriptor(code);
            descriptor->SetAttrDescrName(attribute.name);
            descriptor->SetValueType(DbVariantC::VT_WString);
            descriptor->SetDefault(attribute.value);
            typed.insert(values.size());
            values.push_back(attribute.value.IsEmpty() ? DbVariantC()
                                                       : DbVariantC(DbVariantC::VT_WString, attribute.value));
        }
    });
    if (isStored)
        entered.Select(code, values, typed);
    return isStored;
}

std::optional<CodeToStoreT> TakeCode(EnteredCodeC& entered, bool onlyMissing, bool* refused)
{
    CodeToStoreT code{entered.Create(), entered.GetValues()};
    if (!code.code.Ptr())
        return entered.GetText().IsEmpty() ? std::optional(CodeToStoreT()) : std::nullopt;
    if (!CompleteValues(entered, *code.code, code.values, !onlyMissing && IsToBeConfirmed(entered), refused))
        return {};
    code.fate = CodeToStoreT::CF_Replace;
    for (size_t i = 0; i < code.values.size(); ++i)
        if (i >= entered.GetValues().size() || entered.GetValues()[i] != code.values[i])
            entered.SetValue(code.values[i], i);
    return code;
}

bool CanPointsHave(const DbCodeDescriptorC& code)
{
    return !IsOfLinesOrAreas(code.GetIntendedUse()) || CodingSettings().GetLinework() == CL_On;
}

void TellNeedsLinework(const DbCodeDescriptorC& code)
{
    if (GUI::DialogC* const page = GUI::DesktopC::Instance()->GetCurrentPage())
        page->ShowMsgStr(StringC().Format(StringC(0, CODE_NEEDS_LINEWORK_TOK), code.GetCodeId()));
}

bool ChooseCode(CodeToStoreT& code, const EnteredCodeC& entered, const StringC& pointId,
                const StringC& shownId, bool draws, StringC* typedInVain)
{
    ODM::DbCodeInstanceRefC present;
    TransactionManagerC::Read(
        [&] { present = CodeOf(DBCommonFunctionsC::GetAbstractPoint(pointId, entered.GetDatabase())); });
    const auto old = present.IsInDB() ? present->GetDescriptor() : ODM::DbCodeDescriptorRefC();
    if (!old.Ptr()) {
        if (code.code.Ptr())
            code.fate = CodeToStoreT::CF_Replace;
        return true;
    }
    if (!code.code.Ptr()) {
        code.fate = CodeToStoreT::CF_Keep;
        return true;
    }
    // The code of a line or area does not go to the point.
    if (code.code->GetIntendedUse() != DbCodeDescriptorC::IUK_PointCode)
        return true;
    const EnteredCodeC::ValuesT stored = StoredValues(*present);
    const std::set<size_t> ofPoint = EnteredFor(*present, code, entered.GetEntered());
    // Whoever comes back to a tree enters its new girth only: what the page leaves empty stays.
    const bool hasEntered = old == code.code && !ofPoint.empty();
    const bool isLeftEmpty = !hasEntered && code.values != stored;
    // Where the id belongs to a point elsewhere, he is asked all the same.
    if (old == code.code && (hasEntered || shownId.IsEmpty()))
        for (size_t i = 0; i < std::min(stored.size(), code.values.size()); ++i)
            if (!HasValue(code.values[i]) && !ofPoint.contains(i))
                code.values[i] = stored[i];
    CodeChoiceT choice{
        shownId.IsEmpty() ? pointId : shownId, code.code.Ptr(), old.Ptr(), code.values, stored, code.values};
    if (old->GetCodeId() != code.code->GetCodeId()) {
        // Whoever checks a lamp while the page still has the code of the kerb does not mean that code. Nor
        // does he when a wall has not begun at the corner checked before, and its code waits.
        const bool waits = code.code->GetStringableFlag() && !code.isQuick && !entered.IsChanged();
        // An edge that begins at a pole takes no pole away.
        choice.keepOld = !entered.GetNewString() || waits || (draws && !old->GetStringableFlag());
        // What was typed for a line may go to the line.
        if (typedInVain && !(code.code->GetStringableFlag() && CodingSettings().GetLinework() == CL_On))
            choice.lostWithOld = TypedInVain(entered, *old, stored);
        CodesMismatchDialogC question(&choice);
        constexpr auto CLASSES = DBCommonFunctionsC::MapCC2CCF;
        const auto measured = CLASSES(PositionC::CLASS_MEASURED) | CLASSES(PositionC::CLASS_NAVIGATED);
        const auto* const job = entered.GetDatabase();
        if (!shownId.IsEmpty())
            question.ShowMsgStr(question.pageMessage() + L" " + StringC(0, OTHER_POINT_TOK));
        // Whether a line runs to a point measured before, he is asked next.
        else if (draws && !DBCommonFunctionsC::CheckIfTechPointExists(pointId, measured, job, false))
            question.ShowMsgStr(question.pageMessage() + L" " + StringC(0, CORNER_EITHER_WAY_TOK));
        if (!Ask(question))
            return false;
        if (typedInVain && choice.keepOld)
            *typedInVain = TypedInVain(entered, *old, stored);
    } else if (choice.newValues != choice.oldValues) {
        const EnteredCodeC::ValuesT values = WithEntered(code, ofPoint, stored);
        choice.keepOld = !hasEntered || values == stored;
        if (!choice.keepOld)
            choice.newValues = values;
        choice.onlyAdds =
            !choice.keepOld && values == choice.pageValues && OnlyAdds(values, stored, ofPoint, *code.code);
        // Values that only come along need no answer, unless they may be meant for another object.
        if (!choice.onlyAdds || !shownId.IsEmpty()) {
            AttributesMismatchDialogC question(&choice, true);
            if (!Ask(question))
                return false;
        }
    } else {
        choice.keepOld = isLeftEmpty;
    }
    // Only this point keeps its old code: the entered one stays on the page for the next points.
    if (choice.keepOld)
        code = {old, choice.oldValues};
    else
        code = {code.code, choice.shownValues(), CodeToStoreT::CF_Replace, code.isQuick};
    return true;
}

void StoreCode(const CodeToStoreT& code, const ODM::DbTechnicalPointRefC& point, double time)
{
    const auto named = point->GetAbstractPoint();
    if (code.fate != CodeToStoreT::CF_Keep)
        ForgetWhoseCode(point);
    WriteCode(code, CodeOf(named), named, DbCodeInstanceC::COT_AbstractPoint, time);
    switch (point->GetPosition().GetCoordinateSourcePos()) {
    case PositionC::SOURCE_GNSS_AUTO_POINT:
    case PositionC::SOURCE_TPS_AUTO_POINT:
        return RememberCode(code, &CodeConfigSetC::SetLastStoredAutoPointCode);
    case PositionC::SOURCE_GNSS_OFFSET_1:
    case PositionC::SOURCE_TPS_OFFSET_1:
        return RememberCode(code, &CodeConfigSetC::SetLastStoredAutoLogOffset1PointCode);
    case PositionC::SOURCE_GNSS_OFFSET_2:
    case PositionC::SOURCE_TPS_OFFSET_2:
        return RememberCode(code, &CodeConfigSetC::SetLastStoredAutoLogOffset2PointCode);
    default:
        return RememberCode(code, &CodeConfigSetC::SetLastStoredPointCode);
    }
}

void StoreCode(const CodeToStoreT& code, const ODM::DbFeatureRefC& feature, double time)
{
    WriteCode(code, CodeOf(feature), feature, DbCodeInstanceC::COT_Feature, time);
    // A code that nobody gave a look leaves the one that the user chose.
    const auto look = code.code.Ptr() ? code.code->GetDisplayAttributes() : SDI::DisplayAttributesC();
    if (code.fate != CodeToStoreT::CF_Keep && look != SDI::DisplayAttributesC())
        feature->SetDisplayAttributes(look);
    // Lines of logged points do not count: a line that is begun by hand gets the code of the last one that
    // the user drew. It cannot have a code of points.
    const bool isOfPoints =
        code.code.Ptr() && code.code->GetIntendedUse() == DbCodeDescriptorC::IUK_PointCode;
    if (LinesAreasManagerC::LoggingC::IsLocked() || isOfPoints)
        return;
    RememberCode(code, feature->GetGeometryType() == GMP::GeometryBaseC::GT_AREA
                           ? &CodeConfigSetC::SetLastStoredAreaCode
                           : &CodeConfigSetC::SetLastStoredLineCode);
}

ODM::DbFreeCodeRefC StoreFreeCode(const CodeToStoreT& code, const ODM::DbFreeCodeRefC& edited,
                                  ODM::DbDatabaseC* job, double time)
{
    ODM::DbFreeCodeRefC owner = edited;
    if (!owner.IsInDB()) {
        owner = ODM::DbFreeCodeC::CreateFreeCode(job);
        owner->SetTimeStamp(time);
    }
    WriteCode(code, CodeOf(owner), owner, DbCodeInstanceC::COT_FreeCode, time);
    RememberCode(code, &CodeConfigSetC::SetLastStoredFreeCode);
    AppSystemInfoC::Instance()->GetSubject()->Notify(FreeCodeCtrlHandlerC::NC_ON_FREE_CODE_STORED);
    return owner;
}

double TimeOfQuickCode(double occupied, double stored)
{
    constexpr double MOMENT = 1.0 / 864000;
    if (CodingSettings().GetRecCode() != CRC_BeforePoint)
        return stored + MOMENT;
    return (occupied != 0 ? occupied : stored) - MOMENT;
}

}  // namespace FWK

/*
 * Reads codes with their attributes and turns attribute values into text and back. AttributesOf
 * sets the order, and StoredValues and InitialValues return one value for each attribute in that
 * order, so an index means the same attribute in descriptors and values. AttributeText and
 * AttributeValue work as a pair for choice lists, whose items are shown as text.
 */
#include "PointEntry/FWK_CodeValues.h"

#include "Jobs/FWK_NamedRecords.h"
#include "Settings/FWK_CodingSettings.h"

#include "Tokens/PointEntry.h"

namespace FWK {

using ODM::DbCodeAttributeDescriptorC;
using ODM::DbVariantC;

namespace {

StringC GroupOf(const ODM::DbCodeDescriptorC& code)
{
    const auto group = code.GetCodeGroup();
    return group.Ptr() ? group->GetName() : StringC();
}

}  // namespace

AttributesT AttributesOf(const ODM::DbCodeDescriptorC& code)
{
    AttributesT attributes;
    if (const auto* set = code.GetCodeAttributeDescriptorSet()) {
        ODM::DbCodeAttributeDescriptorIteratorC place;
        for (set->SetupIterator(place); place.Not_done(); place.Advance())
            attributes.push_back(place.GetElement());
    }
    return attributes;
}

/** The groups of two typed codes are not compared: the name of their group depends on the language. */
bool IsDescribedAlike(const ODM::DbCodeDescriptorC& a, const ODM::DbCodeDescriptorC& b)
{
    return a.GetDescription() == b.GetDescription() && a.GetWcharShortCut() == b.GetWcharShortCut() &&
           (a.GetStatus() & b.GetStatus() & ODM::DbCodeDescriptorC::ST_TypedIn || GroupOf(a) == GroupOf(b));
}

// The typed bit wins over the one for codes that came with a point. EnteredCodeC compares the
// results by size, so the order of the enumerators matters too.
CodeOriginT OriginOf(const ODM::DbCodeDescriptorRefC& code)
{
    if (!code.Ptr())
        return CO_None;
    if (code->GetStatus() & ODM::DbCodeDescriptorC::ST_TypedIn)
        return CO_Typed;
    return code->GetStatus() & ODM::DbCodeDescriptorC::ST_CameWithPoint ? CO_WithPoint : CO_Codelist;
}

// Creates a group when both searches fail, which is why CreateTypedCode calls it inside a write
// transaction. Typed codes that have no group are passed over.
ODM::DbCodeGroupRefC GroupOfTypedCodes(ODM::DbDatabaseC* job)
{
    // The group is looked up by its codes first, because its name may be in another language.
    ODM::DbCodeDescriptorIteratorC code;
    const ODM::DbCodeDescriptorExtentC codes(job);
    for (codes.SetupIterator(code); code.Not_done(); code.Advance())
        if (OriginOf(code.GetElement()) == CO_Typed)
            if (const auto group = code.GetElement()->GetCodeGroup(); !group.IsNull())
                return group;
    const StringC name(0, DEFAULT_CODE_GROUP_TOK);
    auto group = FindRecordByName<ODM::DbCodeGroupC>(job, name);
    if (group.IsNull()) {
        group = ODM::DbCodeGroupC::CreateCodeGroup(job);
        group->SetName(name);
    }
    return group;
}

std::vector<DbVariantC> StoredValues(const ODM::DbCodeInstanceC& instance)
{
    std::vector<DbVariantC> values;
    const auto stored = ValuesOf(instance);
    // Goes through the attributes, not the stored values, so that each keeps its place: with
    // attributes A, B, C and stored values for C and A the result is A, an empty value, C.
    for (const auto& attribute : AttributesOf(*instance.GetDescriptor())) {
        const auto found = std::ranges::find_if(
            stored, [&](const auto& value) { return value->GetCodeAttributeDescriptor() == attribute; });
        values.push_back(found == stored.end() ? DbVariantC() : (*found)->GetAttributeValue());
    }
    return values;
}

std::vector<DbVariantC> InitialValues(const ODM::DbCodeDescriptorC& code, bool lastUsed)
{
    std::vector<DbVariantC> values;
    for (const auto& attribute : AttributesOf(code))
        values.push_back(InitialAttributeValue(*attribute, lastUsed));
    return values;
}

std::vector<DbVariantC> UsualValues(const ODM::DbCodeDescriptorC& code)
{
    return InitialValues(code, CodingSettings().GetAttributesSetting() == CAT_LastUsed);
}

StringC AttributeText(const DbVariantC& value)
{
    switch (value.GetValueType()) {
    case DbVariantC::VT_None:
        return {};
    case DbVariantC::VT_Long:
        return StringC().Format(L"%ld", value.GetLongVal());
    case DbVariantC::VT_Double: {
        // The format prints six decimals, and the search for the last character other than 0 stops
        // at the point at the latest. 12.500000 becomes 12.5, and 100.000000 becomes 100 with its
        // own zeros kept.
        const std::wstring text = StringC().Format(L"%lf", value.GetDoubleVal()).Str();
        const size_t last = text.find_last_not_of(L'0');
        return text.substr(0, text[last] == L'.' ? last : last + 1);
    }
    case DbVariantC::VT_WString:
        return value.GetWStringVal();
    default:
        return L"Wrong VariantType";
    }
}

// A letter begins another value only after a letter: B does so on Oak but not on Oak1. A digit,
// point, comma or sign does so when the shown text has only digits and points or is empty, so 7
// begins anew on 12.5 but not on A1. Characters from 0x80 up count as letters whatever iswalpha
// says.
bool BeginsOtherValue(const StringC& shown, wchar_t character)
{
    constexpr wchar_t BEYOND_ASCII = 0x80;
    const auto isLetter = [](wchar_t one) { return one >= BEYOND_ASCII || std::iswalpha(one); };
    if (isLetter(character))
        return !shown.IsEmpty() && isLetter(shown.Str().back());
    return std::wstring_view(L"0123456789.,+-").find(character) != std::wstring_view::npos &&
           shown.Str().find_first_not_of(L"0123456789.") == std::wstring::npos;
}

DbVariantC AttributeValue(const StringC& text, DbVariantC::ValueTypeT type)
{
    if (type == DbVariantC::VT_Long) {
        long number = 0;
        text.Scan(L"%ld", number);
        return {type, number};
    }
    if (type == DbVariantC::VT_Double) {
        double number = 0;
        text.Scan(L"%lf", number);
        return {type, number};
    }
    return {DbVariantC::VT_WString, text};
}

// A fixed value comes first, whatever the setting. With lastUsed, an attribute without a last
// value stays empty and does not fall back to its default.
DbVariantC InitialAttributeValue(const DbCodeAttributeDescriptorC& attribute, bool lastUsed)
{
    const unsigned short status = attribute.GetCodeAttrDescrStatus();
    if (status & DbCodeAttributeDescriptorC::CAS_Fixed)
        return attribute.GetDefault();
    if (lastUsed)
        return status & DbCodeAttributeDescriptorC::CAS_LastUsed ? attribute.GetLastUsedValue()
                                                                 : DbVariantC();
    return status & DbCodeAttributeDescriptorC::CAS_Default ? attribute.GetDefault() : DbVariantC();
}

void FillChoiceList(GUI::ComboBoxCtrlC& box, const DbCodeAttributeDescriptorC& attribute)
{
    // This entry must stay the first, because AttributeCtrlC::SetValue selects index 0 to clear
    // the choice. The items use AttributeText as SetValue does, so 2.50 is listed as 2.5 and
    // looked up by the same text.
    box.AddItemStr(NO_VALUE);
    DbVariantC item;
    for (bool more = attribute.GetFirstChoiceListItem(item); more;
         more = attribute.GetNextChoiceListItem(item))
        box.AddItemStr(AttributeText(item));
}

}  // namespace FWK

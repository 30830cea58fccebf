/*
 * Turns attribute values into text for the user, and typed text back into values of a wanted type.
 */
#include "CodeValues.h"

namespace FWK {

using ODM::DbVariantC;

StringC AttributeText(const DbVariantC& value)
{
    switch (value.GetValueType()) {
    case DbVariantC::VT_None:
        return {};
    case DbVariantC::VT_Long:
        return StringC().Format(L"%ld", value.GetLongVal());
    case DbVariantC::VT_Double:
        return StringC().Format(L"%lf", value.GetDoubleVal());
    case DbVariantC::VT_WString:
        return value.GetWStringVal();
    default:
        return L"Wrong VariantType";
    }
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
    // Types other than long and double end here, so an empty text becomes a string value and not a
    // variant of type VT_None.
    return {DbVariantC::VT_WString, text};
}

}  // namespace FWK

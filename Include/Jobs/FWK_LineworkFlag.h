#pragma once

#include "ODM/GenericResult.h"

namespace FWK {

/**
 * What a measured point does to lines and areas. The page shows it under Linework, the survey model has it as
 * linework value, and the stored point as its mark. Reopening is always marked as that of the last line or
 * area, even when the user has chosen another one.
 */
enum LineworkFlagT : unsigned short {
    LWF_None = 0,
    LWF_BeginLine = 1,
    LWF_ThreePointCurve = 2,
    LWF_ReopenChosenLine = 3,
    LWF_ReopenLastLine = 4,
    LWF_EndLine = 5,
    LWF_Continue = 6,
    LWF_BeginSpline = 7,
    LWF_EndSpline = 8,
    LWF_ContinueSpline = 9,
    LWF_BeginArea = 10,
    LWF_ReopenChosenArea = 11,
    LWF_ReopenLastArea = 12,
    LWF_CloseArea = 13
};

/** The mark of a point, in its generic result. */
class LineworkFlagAccessorC : public ODM::DbGenericResultAccessorC {
public:
    using DbGenericResultAccessorC::DbGenericResultAccessorC;

    LineworkFlagT GetLineworkFlagEnum() const
    {
        ODM::DbVariantC flag;
        return GetVariant(FLAG, flag) ? static_cast<LineworkFlagT>(flag.GetUCharVal()) : LWF_None;
    }
    void SetLineworkFlagEnum(LineworkFlagT flag) { set(FLAG, {ODM::DbVariantC::VT_UChar, int{flag}}); }

    /** The sign that the coding settings had for the mark when the point was stored. */
    StringC GetLineworkFlagString() const
    {
        ODM::DbVariantC text;
        return GetVariant(TEXT, text) ? text.GetWStringVal() : StringC();
    }
    void SetLineworkFlagString(const StringC& text) { set(TEXT, {ODM::DbVariantC::VT_WString, text}); }

    StringC GetAccessorName() const override { return L"LineworkFlag"; }
    void InitDefaults() override
    {
        SetLineworkFlagString({});
        SetLineworkFlagEnum(LWF_None);
    }

private:
    static constexpr wchar_t TEXT[] = L"_LineworkFlag";
    static constexpr wchar_t FLAG[] = L"_LineworkFlagE";

    void set(const wchar_t* key, const ODM::DbVariantC& value)
    {
        if (AssertPointer("linework flag"))
            FW_setVariantIntern(key, value);
    }
};

}  // namespace FWK

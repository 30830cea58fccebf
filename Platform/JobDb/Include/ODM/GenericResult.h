#pragma once

#include <map>
#include <variant>

#include "API.h"
#include "ODM/Object.h"

namespace ODM {

/** One value with its type. A getter of another type answers the converted number, else 0 or an empty text.
 */
class DbVariantC {
public:
    enum ValueTypeT {
        VT_None = 0,
        VT_UChar = 2,
        VT_Short = 3,
        VT_UShort = 4,
        VT_Long = 5,
        VT_ULong = 6,
        VT_Double = 8,
        VT_WString = 9,
        VT_Boolean = 11,
        VT_TechPointRef = 12
    };
    enum PhysicalQuantityKindT { PQK_None = 0 };

    DbVariantC() = default;
    template <class Number, std::enable_if_t<std::is_arithmetic_v<Number>, int> = 0>
    DbVariantC(ValueTypeT type, Number value, int = PQK_None) : m_eType(type)
    {
        setNumber(static_cast<std::conditional_t<std::is_floating_point_v<Number>, double, long>>(value));
    }
    DbVariantC(ValueTypeT type, const StringC& value, int = PQK_None);
    DbVariantC(ValueTypeT type, const DbTechnicalPointRefC& value, int = PQK_None);

    ValueTypeT GetValueType() const { return m_eType; }

    unsigned char GetUCharVal() const { return static_cast<unsigned char>(whole()); }
    short GetShortVal() const { return static_cast<short>(whole()); }
    unsigned short GetUShortVal() const { return static_cast<unsigned short>(whole()); }
    long GetLongVal() const { return whole(); }
    unsigned long GetULongVal() const { return static_cast<unsigned long>(whole()); }
    double GetDoubleVal() const;
    StringC GetWStringVal() const;
    bool GetBooleanVal() const { return GetDoubleVal() != 0; }
    DbTechnicalPointRefC GetTechPointRefVal() const;

    friend bool operator==(const DbVariantC& a, const DbVariantC& b)
    {
        return a.m_eType == b.m_eType && a.m_oValue == b.m_oValue;
    }

private:
    void setNumber(double value);
    void setNumber(long value);
    long whole() const;

    ValueTypeT m_eType = VT_None;
    std::variant<std::monostate, long, double, StringC, DbRefAnyC> m_oValue;
};

/** Named values that an application keeps with an object. Setting a value changes the stored object to which
 * the values belong; a copy of them belongs to none. */
class DbGenericResultC : public API::BaseC {
public:
    explicit DbGenericResultC(const StringC& name = {}, unsigned long number = 15000);
    DbGenericResultC(const DbGenericResultC& other);
    DbGenericResultC& operator=(const DbGenericResultC& other);

    void SetVariant(const StringC& key, const DbVariantC& value);
    void FW_setVariantIntern(const StringC& key, const DbVariantC& value) { SetVariant(key, value); }
    /** Null when there is no such value. */
    const DbVariantC* GetVariant(const StringC& key) const;

    virtual StringC GetAccessorName() const { return m_sName; }
    virtual void InitDefaults() {}

    std::unique_ptr<DbGenericResultC> Clone() const { return std::make_unique<DbGenericResultC>(*this); }

private:
    friend struct ResultBytesC;
    friend class DbResultOwnerC;

    StringC m_sName;
    std::map<StringC, DbVariantC> m_aoValues;
    DbObjectC* m_poOwner = nullptr;
};

/** An object with a generic result. There is only one for each object, whatever name is asked for. */
class DbResultOwnerC : public DbObjectC {
public:
    /** Makes the result at the first call. It is stored as soon as a value is set. */
    DbGenericResultC* GetGenericResult(const StringC& name = {});
    /** Null when the object has no result yet; makes none. */
    DbGenericResultC* PeekGenericResult() const { return own(); }
    void SetGenericResult(const DbGenericResultC& result);

private:
    template <class T>
    friend struct Columns;

    DbGenericResultC* own() const;

    CopiedC<DbGenericResultC> m_oResult;
};

/** Reads and writes the values of the generic result to which it is attached. */
class DbGenericResultAccessorC : public API::BaseC {
public:
    explicit DbGenericResultAccessorC(DbGenericResultC* result = nullptr) : m_poResult(result) {}

    void Attach(DbGenericResultC* result) { m_poResult = result; }
    void AttachOptoMeasResult(const DbOptoMeasurementRefC& measurement);
    /** The point may be a free one. */
    void AttachTechPointGenResult(const DbTechnicalPointRefC& point);

    bool IsAttached() const { return m_poResult; }
    /** False when there is no such value; `value` then stays as it was. */
    bool GetVariant(const StringC& key, DbVariantC& value) const;
    /** Nothing happens when nothing is attached. */
    void FW_setVariantIntern(const StringC& key, const DbVariantC& value);
    /** Logs a failed check with the text when nothing is attached; answers whether something is. */
    bool AssertPointer(const char* text) const;

    virtual StringC GetAccessorName() const { return {}; }
    virtual void InitDefaults() {}

private:
    DbGenericResultC* m_poResult;
};

/** The four annotations of a technical point, numbered from 0. */
class DbTechnicalPointGenResultAccessorC : public DbGenericResultAccessorC {
public:
    using DbGenericResultAccessorC::DbGenericResultAccessorC;

    enum AnnotationKindT { AK_Text = 0, AK_Kind1 = 1, AK_Kind2 = 2 };
    enum ReturnCodeT { RARC_OK = 0, RARC_NoAnnotation = 1 };

    ReturnCodeT GetPointAnnotation(int number, StringC& text, AnnotationKindT& kind) const;
    ReturnCodeT SetPointAnnotation(int number, const StringC& text, int kind);
};

/** Something the application keeps with the job, found by its identifier. */
class DbJobAttachmentC : public DbResultOwnerC {
    ODM_OBJECT(JobAttachment)

    enum SortCriterionEnumT { SC_UniqueId = 0, SC_Identifier = 1 };

    ODM_FIELD(StringC, Identifier, {})
    ODM_FIELD(long, Kind, 0)
};

}  // namespace ODM

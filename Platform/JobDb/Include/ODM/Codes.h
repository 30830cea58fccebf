#pragma once

#include "ODM/GenericResult.h"
#include "SDI_Measurement.h"

namespace ODM {

class DbCodeGroupC : public DbObjectC {
    ODM_OBJECT(CodeGroup)

    enum SortCriterionEnumT { SC_UniqueId = 0, SC_Name = 1 };
    enum StatusT : unsigned long { ST_Deactivated = 1 };

    ODM_FIELD(StringC, Name, {})
    ODM_BITS(unsigned long, Status)
};

/** A code of the codelist. */
class DbCodeDescriptorC : public DbObjectC {
    ODM_OBJECT(CodeDescriptor)

    enum SortCriterionEnumT {
        SC_UniqueId = 0,
        SC_CodeId = 1,
        SC_Description = 2,
        SC_LastUsageTime = 3,
        SC_ShortCut = 4,
        SC_Creation = 5
    };
    enum IntendedUseKindT {
        IUK_None = 0,
        IUK_1 = 1,
        IUK_FreeCode = 2,
        IUK_PointCode = 3,
        IUK_LineCode = 4,
        IUK_AreaCode = 5,
        IUK_6 = 6
    };
    /** ST_CameWithPoint: the code came with a point from another job or a file, where its name and quick
     * code may mean something else. */
    enum StatusT : unsigned long { ST_TypedIn = 1, ST_OffInFilter = 2, ST_CameWithPoint = 4 };
    enum StringableT : unsigned short { SF_Lines = 1, SF_Areas = 2 };

    ODM_FIELD(StringC, CodeId, {})
    ODM_FIELD(StringC, Description, {})
    ODM_REFERENCE(DbCodeGroupC, CodeGroup)
    ODM_FIELD(IntendedUseKindT, IntendedUse, IUK_None)
    ODM_FIELD(unsigned short, StringableFlag, 0)
    ODM_FIELD(SDI::DisplayAttributesC, DisplayAttributes, {})
    ODM_FIELD(StringC, WcharShortCut, {})
    ODM_FIELD(double, LastModificationTime, 0)
    ODM_FIELD(double, LastUsageTime, 0)
    ODM_BITS(unsigned long, Status)

    /** Null for a free code that is no copy of a stored one. */
    DbCodeAttributeDescriptorSetC* GetCodeAttributeDescriptorSet() const;
    /** Stores an instance of this code that has no owner yet. */
    DbCodeInstanceC* CreateCodeInstance(bool = false) const;

private:
    mutable PartC<DbCodeAttributeDescriptorSetC> m_oAttributes;
};

/** An attribute that the instances of a code have. */
class DbCodeAttributeDescriptorC : public DbObjectC {
    ODM_OBJECT(CodeAttributeDescriptor)

    enum SortCriterionEnumT { SC_UniqueId = 0, SC_Creation = 1 };
    enum CodeAttrDescrStatusT : unsigned short {
        CAS_ChoiceList = 1,
        CAS_Range = 2,
        CAS_Mandatory = 4,
        CAS_Fixed = 0x10,
        CAS_Default = 0x40,
        CAS_LastUsed = 0x80
    };

    ODM_REFERENCE(DbCodeDescriptorC, CodeDescriptor)
    ODM_FIELD(StringC, AttrDescrName, {})
    ODM_FIELD(DbVariantC, Default, {})
    void SetDefault(const StringC& text) { SetDefault(DbVariantC(DbVariantC::VT_WString, text)); }
    ODM_FIELD(DbVariantC, LastUsedValue, {})
    ODM_FIELD(DbVariantC, RangeFrom, {})
    ODM_FIELD(DbVariantC, RangeTo, {})
    ODM_FIELD(DbVariantC::ValueTypeT, ValueType, DbVariantC::VT_None)
    ODM_BITS(unsigned short, CodeAttrDescrStatus)

    /** False when the list is empty, or at its end. */
    bool GetFirstChoiceListItem(DbVariantC& item) const;
    bool GetNextChoiceListItem(DbVariantC& item) const;
    void AddChoiceListItem(const DbVariantC& item);

    /** Stores an attribute with this descriptor that has no code instance yet. */
    DbCodeAttributeInstanceC* CreateAttributeInstance(bool = false) const;

private:
    std::vector<DbVariantC> m_ChoiceList;
    mutable size_t m_uNextItem = 0;
};

/** A code on a point or feature, or a free one. */
class DbCodeInstanceC : public DbObjectC {
    ODM_OBJECT(CodeInstance)

    enum SortCriterionEnumT { SC_UniqueId = 0, SC_Creation = 1, SC_Owner = 2, SC_LastEditTime = 3 };
    enum CodeOwnerTypeT { COT_None = 0, COT_AbstractPoint = 1, COT_FreeCode = 2, COT_Feature = 3 };

    ODM_REFERENCE(DbCodeDescriptorC, Descriptor)
    DbRefAnyC GetOwner() const { return Present(m_Owner); }
    CodeOwnerTypeT GetOwnerType() const { return m_OwnerType; }
    void SetOwner(const DbRefAnyC& owner, CodeOwnerTypeT type);
    ODM_FIELD(double, LastEditTime, 0)
    ODM_BITS(unsigned long, CodeInstStatus)

    /** Null for a free instance that is no copy of a stored one. */
    DbCodeAttributeInstanceSetC* GetCodeAttributeInstanceSet() const;

private:
    DbRefAnyC m_Owner;
    CodeOwnerTypeT m_OwnerType = COT_None;
    mutable PartC<DbCodeAttributeInstanceSetC> m_oAttributes;
};

/** The value of one attribute. */
class DbCodeAttributeInstanceC : public DbObjectC {
    ODM_OBJECT(CodeAttributeInstance)

    enum SortCriterionEnumT { SC_UniqueId = 0, SC_CodeInstance = 1 };
    enum ComplianceT { CC_Okay = 0, CC_Type = 1, CC_Range = 2, CC_ChoiceList = 3, CC_Missing = 4 };

    ODM_REFERENCE(DbCodeAttributeDescriptorC, CodeAttributeDescriptor)
    ODM_REFERENCE(DbCodeInstanceC, CodeInstance)
    ODM_FIELD(DbVariantC, AttributeValue, {})

    /** 0 when the descriptor allows the value. */
    ComplianceT CheckComplianceWithDescriptor() const;
};

/** A code that belongs to a moment, not to a point or feature. */
class DbFreeCodeC : public DbObjectC {
    ODM_OBJECT(FreeCode)

    enum SortCriterionEnumT { SC_UniqueId = 0 };

    ODM_FIELD(double, TimeStamp, 0)

    /** Null for a free object that is no copy of a stored one. */
    DbCodeInstanceSetC* GetCodeInstanceSet() const;

private:
    mutable PartC<DbCodeInstanceSetC> m_oCodeInstances;
};

/** Codes of some intended uses: the mask has the bit 1 << use for each of them. A mask with the bit 2 passes
 * all codes. */
class DbCodeDescrIntendedUseFilterC : public DbCodeDescriptorFilterC {
public:
    explicit DbCodeDescrIntendedUseFilterC(unsigned long mask, bool = false) : m_uMask(mask) {}
    ODM_FILTER(DbCodeDescrIntendedUseFilterC)

private:
    unsigned long m_uMask;
};

/** Codes of the groups added; the group null stands for codes without group. */
class DbCodeDescrGroupFilterC : public DbCodeDescriptorFilterC {
public:
    explicit DbCodeDescrGroupFilterC(const DbCodeGroupRefC& group = {}, bool = false)
    {
        AppendCodeGroup(group);
    }
    ODM_FILTER(DbCodeDescrGroupFilterC)

    void AppendCodeGroup(const DbCodeGroupRefC& group);
    /** With true, passes instead all codes that are in none of the groups added. */
    void SetExclude(bool exclude) { m_bExclude = exclude; }

private:
    std::vector<unsigned long> m_auGroups;
    bool m_bExclude = false;
};

class DbCodeInstParentFilterC : public DbCodeInstanceFilterC {
public:
    DbCodeInstParentFilterC(const DbRefAnyC& owner, DbCodeInstanceC::CodeOwnerTypeT type);
    ODM_FILTER(DbCodeInstParentFilterC)

private:
    unsigned long m_uOwner;
    DbCodeInstanceC::CodeOwnerTypeT m_eType;
};

class DbCodeAttributeDescriptorParentFilterC : public DbCodeAttributeDescriptorFilterC {
public:
    explicit DbCodeAttributeDescriptorParentFilterC(const DbCodeDescriptorRefC& code);
    ODM_FILTER(DbCodeAttributeDescriptorParentFilterC)

private:
    unsigned long m_uCode;
};

class DbCodeAttributeInstanceParentFilterC : public DbCodeAttributeInstanceFilterC {
public:
    explicit DbCodeAttributeInstanceParentFilterC(const DbCodeInstanceRefC& instance);
    ODM_FILTER(DbCodeAttributeInstanceParentFilterC)

private:
    unsigned long m_uInstance;
};

}  // namespace ODM

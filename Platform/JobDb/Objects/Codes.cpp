/*
 * Maps codes, their attributes, their instances and free codes to database tables, and turns the
 * choices held in filters into SQL conditions. A descriptor creates instances that point back to
 * it, and an attribute instance later checks its value against its own descriptor. An instance
 * stores its owner as a link plus an owner type, and the type decides which class the link is read
 * as. The Columns specialisations give the table, sort keys and indexes of a class and pair its
 * members with column names. Filters and owned sets use the same names as plain strings, so a
 * renamed column has to be changed there too.
 */
#include "ODM/Codes.h"

#include <algorithm>

#include "Store/Belonging.h"
#include "Store/Table.h"

namespace ODM {

// The string is the column in which Columns<DbCodeAttributeDescriptorC> stores the link to the
// code.
DbCodeAttributeDescriptorSetC* DbCodeDescriptorC::GetCodeAttributeDescriptorSet() const
{
    return SetOf(m_oAttributes, *this, "descriptor");
}

DbCodeInstanceC* DbCodeDescriptorC::CreateCodeInstance(bool) const
{
    DbCodeInstanceC instance;
    // The link is set before CreateBeside() gets the instance, so the new record names its code
    // from the start. The owner is left to SetOwner().
    instance.SetDescriptor(this);
    return CreateBeside(instance);
}

// Rewinds the list position and reads from there, so an empty list gives false at once. The
// position is kept in the descriptor itself, even though the method is const: two loops over the
// same descriptor at the same time would move each other on.
bool DbCodeAttributeDescriptorC::GetFirstChoiceListItem(DbVariantC& item) const
{
    m_uNextItem = 0;
    return GetNextChoiceListItem(item);
}

bool DbCodeAttributeDescriptorC::GetNextChoiceListItem(DbVariantC& item) const
{
    // At the end the item keeps its former value and the position stays put. With three items,
    // three calls return true and the fourth returns false.
    if (m_uNextItem >= m_ChoiceList.size())
        return false;
    item = m_ChoiceList[m_uNextItem++];
    return true;
}

void DbCodeAttributeDescriptorC::AddChoiceListItem(const DbVariantC& item)
{
    mark_modified();
    // Items keep the order in which they were added, and duplicates are kept as well.
    m_ChoiceList.push_back(item);
}

DbCodeAttributeInstanceC* DbCodeAttributeDescriptorC::CreateAttributeInstance(bool) const
{
    DbCodeAttributeInstanceC instance;
    // Ties the new record to its attribute descriptor alone. The code instance it belongs to and
    // its value are not set here.
    instance.SetCodeAttributeDescriptor(this);
    return CreateBeside(instance);
}

// The type has to fit the owner, because ownerClass() below picks the class of the stored link
// from the type alone.
void DbCodeInstanceC::SetOwner(const DbRefAnyC& owner, CodeOwnerTypeT type)
{
    mark_modified();
    m_Owner = owner.Loose();
    m_OwnerType = type;
}

DbCodeAttributeInstanceSetC* DbCodeInstanceC::GetCodeAttributeInstanceSet() const
{
    return SetOf(m_oAttributes, *this, "code_instance");
}

// Runs the checks in a fixed order and returns the first one that fails: missing value, wrong
// type, out of range, not in the list. The later checks rely on the earlier ones.
DbCodeAttributeInstanceC::ComplianceT DbCodeAttributeInstanceC::CheckComplianceWithDescriptor() const
{
    const DbCodeAttributeDescriptorRefC reference = GetCodeAttributeDescriptor();
    // Without a descriptor there are no rules that the value could break.
    if (!reference.Ptr())
        return CC_Okay;
    const DbCodeAttributeDescriptorC& descriptor = *reference;
    const DbVariantC& value = m_AttributeValue;
    const bool isText = value.GetValueType() == DbVariantC::VT_WString;
    // An empty text counts as no value. This is tested before the type, so an optional attribute
    // left empty passes whatever type its descriptor asks for.
    if (value.GetValueType() == DbVariantC::VT_None || (isText && value.GetWStringVal().IsEmpty()))
        return descriptor.GetCodeAttrDescrStatus() & DbCodeAttributeDescriptorC::CAS_Mandatory ? CC_Missing
                                                                                               : CC_Okay;
    // Must come before the range check, which picks the text or the number getter by the type of
    // the value.
    if (value.GetValueType() != descriptor.GetValueType())
        return CC_Type;
    if (descriptor.GetCodeAttrDescrStatus() & DbCodeAttributeDescriptorC::CAS_Range) {
        // Text is compared in string order, all other types as double.
        const auto isBelow = [&](const DbVariantC& a, const DbVariantC& b) {
            return isText ? a.GetWStringVal() < b.GetWStringVal() : a.GetDoubleVal() < b.GetDoubleVal();
        };
        // Both ends belong to the range. With a range from 1 to 5 the value 5 passes, as it is
        // neither below 1 nor above 5, while 5.5 gives CC_Range.
        if (isBelow(value, descriptor.GetRangeFrom()) || isBelow(descriptor.GetRangeTo(), value))
            return CC_Range;
    }
    if (descriptor.GetCodeAttrDescrStatus() & DbCodeAttributeDescriptorC::CAS_ChoiceList) {
        DbVariantC item;
        bool isListed = false;
        // Runs through the whole list even after a match, and isListed keeps an earlier hit. If
        // the list is empty, no value complies. The loop moves the list position of the shared
        // descriptor.
        for (bool more = descriptor.GetFirstChoiceListItem(item); more;
             more = descriptor.GetNextChoiceListItem(item))
            isListed = isListed || item == value;
        if (!isListed)
            return CC_ChoiceList;
    }
    return CC_Okay;
}

DbCodeInstanceSetC* DbFreeCodeC::GetCodeInstanceSet() const
{
    // The owner type is part of the condition because the owner column also holds ids of features
    // and points, which come from other tables.
    return SetOf<DbCodeInstanceC>(
        m_oCodeInstances, *this,
        std::make_unique<DbCodeInstParentFilterC>(DbRefAnyC(this), DbCodeInstanceC::COT_FreeCode));
}

void DbCodeDescrIntendedUseFilterC::AppendTo(QueryC& query) const
{
    constexpr unsigned long ALL = 2;
    // The stored use is a bit number in the mask. Mask 5 (binary 101) accepts the uses 0 and 2. A
    // mask that contains the bit ALL adds no condition, so mask 2 selects every use and not just
    // use 1.
    if (!(m_uMask & ALL))
        query.where("(?>>intended_use) & 1", {std::int64_t(m_uMask)});
}

void DbCodeDescrGroupFilterC::AppendCodeGroup(const DbCodeGroupRefC& group)
{
    // A null reference is not skipped but enters the list as id 0.
    m_auGroups.push_back(group.Ptr() ? group->GetUniqueId() : 0);
}

void DbCodeDescrGroupFilterC::AppendTo(QueryC& query) const
{
    // With the groups 3 and 7 the condition keeps the codes in either of them, or, if m_bExclude
    // is set, those in neither.
    query.where(std::string("code_group ") + (m_bExclude ? "NOT IN " : "IN ") + QueryC::ListOf(m_auGroups));
}

// Keeps the id of the owner, not the reference, so the filter reads nothing from the owner when
// the query is built. A null owner becomes 0.
DbCodeInstParentFilterC::DbCodeInstParentFilterC(const DbRefAnyC& owner, DbCodeInstanceC::CodeOwnerTypeT type)
    : m_uOwner(owner.Ptr() ? owner->GetUniqueId() : 0), m_eType(type)
{
}

void DbCodeInstParentFilterC::AppendTo(QueryC& query) const
{
    query.where("owner_type=?", {std::int64_t(m_eType)});
    query.whereOwner("owner", m_uOwner);
}

DbCodeAttributeDescriptorParentFilterC::DbCodeAttributeDescriptorParentFilterC(
    const DbCodeDescriptorRefC& code)
    : m_uCode(code.Ptr() ? code->GetUniqueId() : 0)
{
}

// The same column that GetCodeAttributeDescriptorSet() names for its set.
void DbCodeAttributeDescriptorParentFilterC::AppendTo(QueryC& query) const
{
    query.whereOwner("descriptor", m_uCode);
}

DbCodeAttributeInstanceParentFilterC::DbCodeAttributeInstanceParentFilterC(const DbCodeInstanceRefC& instance)
    : m_uInstance(instance.Ptr() ? instance->GetUniqueId() : 0)
{
}

void DbCodeAttributeInstanceParentFilterC::AppendTo(QueryC& query) const
{
    query.whereOwner("code_instance", m_uInstance);
}

template <>
struct Columns<DbCodeGroupC> {
    static TraitsC traits()
    {
        return {.table = "code_group",
                .keys = {{DbCodeGroupC::SC_Name, {InNameOrder("name")}}},
                .isLasting = true};
    }
    // The object type is a template parameter, so one list of columns can serve both const and
    // changeable objects.
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& group)
    {
        column("name", group.m_Name);
        column("status", group.m_Status);
    }
};
ODM_TABLE(DbCodeGroupC)

template <>
struct Columns<DbCodeDescriptorC> {
    // For a code without instances max(id) is NULL. Such codes tie on the first expression, and
    // last_usage_time then puts them in order. The index on code_instance(descriptor) helps the
    // subquery find its rows.
    static TraitsC traits()
    {
        return {.table = "code_descriptor",
                .keys = {{DbCodeDescriptorC::SC_CodeId, {InNameOrder("code_id")}},
                         {DbCodeDescriptorC::SC_Description, {"description"}},
                         // The code used last is the one whose instance was stored last, since a clock may
                         // have been set back. The time decides in codelists, which have no instances.
                         {DbCodeDescriptorC::SC_LastUsageTime,
                          {"(SELECT max(id) FROM code_instance WHERE descriptor=t.id)", "last_usage_time"}},
                         {DbCodeDescriptorC::SC_ShortCut, {"short_cut"}}},
                .indexes = {"(code_id)"},
                .isLasting = true};
    }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& code)
    {
        column("code_id", code.m_CodeId);
        column("description", code.m_Description);
        column("code_group", code.m_CodeGroup);
        // Used as a shift count by DbCodeDescrIntendedUseFilterC, so it has to be a bit number and
        // not a mask.
        column("intended_use", code.m_IntendedUse);
        column("stringable", code.m_StringableFlag);
        column("display", code.m_DisplayAttributes);
        column("short_cut", code.m_WcharShortCut);
        column("last_modification_time", code.m_LastModificationTime);
        column("last_usage_time", code.m_LastUsageTime);
        column("status", code.m_Status);
    }
};
ODM_TABLE(DbCodeDescriptorC)

template <>
struct Columns<DbCodeAttributeDescriptorC> {
    static TraitsC traits()
    {
        return {.table = "code_attribute_descriptor", .indexes = {"(descriptor)"}, .isLasting = true};
    }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& attribute)
    {
        column("descriptor", attribute.m_CodeDescriptor);
        column("name", attribute.m_AttrDescrName);
        column("default_value", attribute.m_Default);
        column("last_used_value", attribute.m_LastUsedValue);
        column("range_from", attribute.m_RangeFrom);
        column("range_to", attribute.m_RangeTo);
        column("value_type", attribute.m_ValueType);
        column("status", attribute.m_CodeAttrDescrStatus);
        column("choice_list", attribute.m_ChoiceList);
    }
};
ODM_TABLE(DbCodeAttributeDescriptorC)

template <>
struct Columns<DbCodeInstanceC> {
    // The two indexes serve the search for the instances of an owner and that for the instances of
    // a code.
    static TraitsC traits()
    {
        return {.table = "code_instance",
                .keys = {{DbCodeInstanceC::SC_Owner, {"owner_type", "owner"}},
                         {DbCodeInstanceC::SC_LastEditTime, {"last_edit_time"}}},
                .indexes = {"(owner_type, owner)", "(descriptor)"}};
    }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& instance)
    {
        column("descriptor", instance.m_Descriptor);
        // Has to be visited before the owner: when a record is read, the lambda below needs the
        // owner type already in place.
        column("owner_type", instance.m_OwnerType);
        column.link("owner", instance.m_Owner,
                    [&]() -> const ClassC& { return ownerClass(instance.m_OwnerType); });
        column("last_edit_time", instance.m_LastEditTime);
        column("status", instance.m_CodeInstStatus);
    }

private:
    static const ClassC& ownerClass(DbCodeInstanceC::CodeOwnerTypeT type)
    {
        switch (type) {
        case DbCodeInstanceC::COT_FreeCode:
            return ClassOf<DbFreeCodeC>();
        case DbCodeInstanceC::COT_Feature:
            return ClassOf<DbFeatureC>();
        // Any type other than the two above is taken as a point.
        default:
            return ClassOf<DbAbstractPointC>();
        }
    }
};
ODM_TABLE(DbCodeInstanceC)

template <>
struct Columns<DbCodeAttributeInstanceC> {
    static TraitsC traits()
    {
        return {.table = "code_attribute_instance",
                .keys = {{DbCodeAttributeInstanceC::SC_CodeInstance, {"code_instance"}}},
                .indexes = {"(code_instance)"}};
    }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& attribute)
    {
        column("descriptor", attribute.m_CodeAttributeDescriptor);
        column("code_instance", attribute.m_CodeInstance);
        column("value", attribute.m_AttributeValue);
    }
};
ODM_TABLE(DbCodeAttributeInstanceC)

template <>
struct Columns<DbFreeCodeC> {
    // A free code holds no link to its codes. They are found from the other side, through the
    // owner columns of code_instance.
    static TraitsC traits() { return {.table = "free_code", .indexes = {"(time_stamp)"}}; }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& code)
    {
        column("time_stamp", code.m_TimeStamp);
    }
};
ODM_TABLE(DbFreeCodeC)

}  // namespace ODM

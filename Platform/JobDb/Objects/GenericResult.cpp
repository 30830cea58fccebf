/*
 * Holds named results as typed values under text keys, and lets objects such as points carry one
 * of them. A value is brought into the range of its type when it is set, and converted when it is
 * read. The object that carries a result makes it on demand and enters itself as its owner, so
 * that a later write to the result marks that object as modified. Accessors attach to the result
 * of a measurement or point and pass reads and writes on to it. Point annotations are pairs of
 * such keys, one for the text and one for its kind.
 */
#include "ODM/GenericResult.h"

#include <cmath>

#include "ODM/Points.h"
#include "ODM/TotalStation.h"
#include "Store/Table.h"
#include "UTL_Log.h"

namespace ODM {

// A text given with a type other than VT_WString is dropped, so type and content cannot contradict
// each other.
DbVariantC::DbVariantC(ValueTypeT type, const StringC& value, int) : m_eType(type)
{
    if (type == VT_WString)
        m_oValue = value;
}

DbVariantC::DbVariantC(ValueTypeT type, const DbTechnicalPointRefC& value, int) : m_eType(type)
{
    if (type == VT_TechPointRef)
        m_oValue = value.Loose();
}

void DbVariantC::setNumber(double value)
{
    // Adding 0 turns -0 into 0: searches compare bytes, in which the two differ.
    if (m_eType == VT_Double)
        m_oValue = value + 0.0;
    else
        setNumber(std::lround(value));
}

// Narrows the number to the type, so that reading gives what such a type can hold: 300 as VT_UChar
// becomes 44. The narrowed number is kept as a long, which lets whole() read all integer types
// alike. Text and reference types ignore the number.
void DbVariantC::setNumber(long value)
{
    switch (m_eType) {
    case VT_UChar:
        m_oValue = long(static_cast<unsigned char>(value));
        break;
    case VT_Short:
        m_oValue = long(static_cast<short>(value));
        break;
    case VT_UShort:
        m_oValue = long(static_cast<unsigned short>(value));
        break;
    case VT_Long:
    case VT_ULong:
        m_oValue = value;
        break;
    case VT_Boolean:
        m_oValue = long(value != 0);
        break;
    case VT_Double:
        m_oValue = static_cast<double>(value);
        break;
    default:
        break;
    }
}

// Fractions are rounded away from zero at the half, so 2.5 gives 3 and -2.5 gives -3. Infinity and
// NaN have no whole number and give 0, as do texts and references.
long DbVariantC::whole() const
{
    if (const double* number = std::get_if<double>(&m_oValue))
        return std::isfinite(*number) ? std::lround(*number) : 0;
    const long* number = std::get_if<long>(&m_oValue);
    return number ? *number : 0;
}

double DbVariantC::GetDoubleVal() const
{
    const double* number = std::get_if<double>(&m_oValue);
    return number ? *number : static_cast<double>(whole());
}

StringC DbVariantC::GetWStringVal() const
{
    const StringC* text = std::get_if<StringC>(&m_oValue);
    return text ? *text : StringC();
}

DbTechnicalPointRefC DbVariantC::GetTechPointRefVal() const
{
    const DbRefAnyC* reference = std::get_if<DbRefAnyC>(&m_oValue);
    return reference ? DbTechnicalPointRefC(*reference) : DbTechnicalPointRefC();
}

DbGenericResultC::DbGenericResultC(const StringC& name, unsigned long) : m_sName(name) {}

DbGenericResultC::DbGenericResultC(const DbGenericResultC& other)
    : API::BaseC(other), m_sName(other.m_sName), m_aoValues(other.m_aoValues)
{
}

// The owner is not taken over: this result still belongs to its own object, and it is that object
// which gets marked as modified.
DbGenericResultC& DbGenericResultC::operator=(const DbGenericResultC& other)
{
    if (m_poOwner)
        m_poOwner->mark_modified();
    m_sName = other.m_sName;
    m_aoValues = other.m_aoValues;
    return *this;
}

void DbGenericResultC::SetVariant(const StringC& key, const DbVariantC& value)
{
    if (m_poOwner)
        m_poOwner->mark_modified();
    m_aoValues[key] = value;
}

// Points to the stored entry itself, or is null for an unknown key. Copy the value if it must
// outlast a change of the result.
const DbVariantC* DbGenericResultC::GetVariant(const StringC& key) const
{
    const auto found = m_aoValues.find(key);
    return found == m_aoValues.end() ? nullptr : &found->second;
}

DbGenericResultC* DbResultOwnerC::own() const
{
    // The owner is set here and not when the result is made: results are also copied, or read from the file.
    if (m_oResult)
        m_oResult->m_poOwner = const_cast<DbResultOwnerC*>(this);
    return m_oResult.get();
}

// The name counts just for the call that makes the result; an existing one keeps its name. Making
// an empty result does not mark the owner as modified, but SetVariant on it does.
DbGenericResultC* DbResultOwnerC::GetGenericResult(const StringC& name)
{
    if (!m_oResult)
        m_oResult = std::make_unique<DbGenericResultC>(name);
    return own();
}

// Replaces the result object, so pointers from GetGenericResult and accessors attached to the old
// one must be fetched anew.
void DbResultOwnerC::SetGenericResult(const DbGenericResultC& result)
{
    mark_modified();
    m_oResult = std::make_unique<DbGenericResultC>(result);
}

// A null reference detaches the accessor, after which GetVariant finds nothing and writes have no
// effect.
void DbGenericResultAccessorC::AttachOptoMeasResult(const DbOptoMeasurementRefC& measurement)
{
    Attach(measurement.Ptr() ? measurement->GetGenericResult() : nullptr);
}

void DbGenericResultAccessorC::AttachTechPointGenResult(const DbTechnicalPointRefC& point)
{
    Attach(point.Ptr() ? point->GetGenericResult() : nullptr);
}

// Leaves the value as it was when the key is missing or nothing is attached.
bool DbGenericResultAccessorC::GetVariant(const StringC& key, DbVariantC& value) const
{
    const DbVariantC* found = m_poResult ? m_poResult->GetVariant(key) : nullptr;
    if (found)
        value = *found;
    return found;
}

void DbGenericResultAccessorC::FW_setVariantIntern(const StringC& key, const DbVariantC& value)
{
    if (m_poResult)
        m_poResult->SetVariant(key, value);
}

bool DbGenericResultAccessorC::AssertPointer(const char* text) const
{
    if (!m_poResult)
        UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_FAILED_CHECK, "%s", text);
    return m_poResult;
}

namespace {

constexpr int ANNOTATIONS = 4;

StringC annotationKey(const char* what, int number)
{
    return StringC(what) + StringC(std::to_string(number));
}

}  // namespace

// The text must be taken out before the kind is looked up, because both lookups use the same
// variable. An annotation without a stored kind counts as AK_Text.
DbTechnicalPointGenResultAccessorC::ReturnCodeT
DbTechnicalPointGenResultAccessorC::GetPointAnnotation(int number, StringC& text, AnnotationKindT& kind) const
{
    DbVariantC value;
    if (!GetVariant(annotationKey("ANNOTATION_", number), value))
        return RARC_NoAnnotation;
    text = value.GetWStringVal();
    kind = GetVariant(annotationKey("ANNOTATION_KIND_", number), value) ? AnnotationKindT(value.GetUCharVal())
                                                                        : AK_Text;
    return RARC_OK;
}

// Numbers run from 0 to 3. An empty text is stored as well, so GetPointAnnotation then returns
// RARC_OK and not RARC_NoAnnotation.
DbTechnicalPointGenResultAccessorC::ReturnCodeT
DbTechnicalPointGenResultAccessorC::SetPointAnnotation(int number, const StringC& text, int kind)
{
    if (number < 0 || number >= ANNOTATIONS || !IsAttached())
        return RARC_NoAnnotation;
    FW_setVariantIntern(annotationKey("ANNOTATION_", number), {DbVariantC::VT_WString, text});
    FW_setVariantIntern(annotationKey("ANNOTATION_KIND_", number), {DbVariantC::VT_UChar, kind});
    return RARC_OK;
}

template <>
struct Columns<DbJobAttachmentC> {
    static TraitsC traits()
    {
        return {.table = "job_attachment",
                .keys = {{DbJobAttachmentC::SC_Identifier, {"identifier"}}},
                .isLasting = true};
    }
    template <class Visitor, class Object>
    static void visit(Visitor& column, Object& attachment)
    {
        column("identifier", attachment.m_Identifier);
        column("kind", attachment.m_Kind);
        column("result", attachment.m_oResult);
    }
};
ODM_TABLE(DbJobAttachmentC)

}  // namespace ODM

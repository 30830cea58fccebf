/*
 * Turns values that may refer to objects into the bytes of one column and back: variants, generic
 * results and the parameter sets of projections and transformations. Most go through a small
 * helper whose visit names the stored fields, for API::ToBytes and API::FromBytes alike. On the
 * way out FileEntryC::IdIn replaces a reference by a unique id, and on the way in file.link makes
 * a reference of the id again. FromStored answers false for bytes it cannot decode, which
 * RowReaderC reports as a damaged record.
 */
#include "Store/Values.h"

#include "ODM/CoordinateSystem.h"
#include "ODM/Points.h"
#include "Store/FileEntry.h"

namespace ODM {

/** A variant as it is stored: a point is a unique id. */
class VariantBytesC {
public:
    // Needed for reading, where an empty helper is made first and then filled from the bytes.
    VariantBytesC() = default;
    VariantBytesC(const DbVariantC& value, const FileEntryC* file)
        : m_eType(value.GetValueType()), m_sText(value.GetWStringVal())
    {
        // Sets the one number that belongs to the type. A double of 2.5 goes to m_dNumber and
        // m_lNumber stays 0; the text is fetched for each type, but visit passes it on only for
        // VT_WString.
        if (m_eType == DbVariantC::VT_Double)
            m_dNumber = value.GetDoubleVal();
        else if (m_eType == DbVariantC::VT_TechPointRef)
            m_lNumber = FileEntryC::IdIn(file, value.GetTechPointRefVal());
        else
            m_lNumber = value.GetLongVal();
    }

    DbVariantC value(FileEntryC& file) const
    {
        // The reverse of the constructor. Types without a case of their own were kept as a long
        // and come back as one.
        switch (m_eType) {
        case DbVariantC::VT_None:
            return {};
        case DbVariantC::VT_Double:
            return {m_eType, m_dNumber};
        case DbVariantC::VT_WString:
            return {m_eType, m_sText};
        case DbVariantC::VT_TechPointRef:
            return {m_eType, DbTechnicalPointRefC(
                                 file.link(&ClassOf<DbTechnicalPointC>(), static_cast<unsigned>(m_lNumber)))};
        default:
            return {m_eType, m_lNumber};
        }
    }

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        // The type must come first: on reading it is filled by this call and then decides which
        // field follows. VT_None consists of the type alone.
        visitor(m_eType);
        if (m_eType == DbVariantC::VT_WString)
            visitor(m_sText);
        else if (m_eType == DbVariantC::VT_Double)
            visitor(m_dNumber);
        else if (m_eType != DbVariantC::VT_None)
            visitor(m_lNumber);
    }

private:
    DbVariantC::ValueTypeT m_eType = DbVariantC::VT_None;
    long m_lNumber = 0;
    double m_dNumber = 0;
    StringC m_sText;
};

/** A generic result as it is stored. */
struct ResultBytesC {
    ResultBytesC() = default;
    ResultBytesC(const DbGenericResultC& result, const FileEntryC* file) : name(result.m_sName)
    {
        // The two lists run in parallel: keys[i] belongs to values[i].
        for (const auto& [key, value] : result.m_aoValues) {
            keys.push_back(key);
            values.emplace_back(value, file);
        }
    }

    // Replaces the whole content of the result, so entries that are not in the bytes disappear. If
    // the lists differ in length the shorter one counts: three keys and two values give two
    // entries.
    void fill(DbGenericResultC& result, FileEntryC& file) const
    {
        result.m_sName = name;
        result.m_aoValues.clear();
        for (size_t i = 0; i < std::min(keys.size(), values.size()); ++i)
            result.m_aoValues[keys[i]] = values[i].value(file);
    }

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        visitor(name, keys, values);
    }

    StringC name;
    std::vector<StringC> keys;
    std::vector<VariantBytesC> values;
};

namespace {

/** A hybrid parameter set as it is stored: by the unique ids of its two transformations. */
struct HybridBytesC {
    unsigned long location = 0;
    unsigned long height = 0;
    CVT::HeightKindT heightKind = {};

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        // This order is the stored format, shared by ToStored and DbHybrid3dTrfParamC::ToBytes;
        // with another order, existing rows would be misread.
        visitor(location, height, heightKind);
    }
};

/** The kind of a parameter set stands before its bytes; without a set there are none. */
template <class Parameters>
std::string withKind(const Parameters& parameters, const std::string& bytes)
{
    // The kind takes exactly one byte, so ten bytes of parameters become eleven. The readers take
    // it from bytes[0] and the rest from substr(1).
    return static_cast<char>(parameters.GetKind()) + bytes;
}

}  // namespace

std::string ToStored(const DbVariantC& value, const FileEntryC* file)
{
    return API::ToBytes(VariantBytesC(value, file));
}

bool FromStored(const std::string& bytes, DbVariantC& value, FileEntryC& file)
{
    VariantBytesC read;
    const bool isGood = API::FromBytes(bytes, read);
    // Assigned even if decoding failed, with whatever was read until then; the caller has to look
    // at the answer before using the value.
    value = read.value(file);
    return isGood;
}

std::string ToStored(const std::vector<DbVariantC>& values, const FileEntryC* file)
{
    std::vector<VariantBytesC> written;
    for (const DbVariantC& value : values)
        written.emplace_back(value, file);
    return API::ToBytes(written);
}

bool FromStored(const std::string& bytes, std::vector<DbVariantC>& values, FileEntryC& file)
{
    std::vector<VariantBytesC> read;
    const bool isGood = API::FromBytes(bytes, read);
    values.clear();
    for (const VariantBytesC& value : read)
        values.push_back(value.value(file));
    return isGood;
}

std::string ToStored(const CopiedC<DbGenericResultC>& result, const FileEntryC* file)
{
    return result ? API::ToBytes(ResultBytesC(*result, file)) : std::string();
}

bool FromStored(const std::string& bytes, CopiedC<DbGenericResultC>& result, FileEntryC& file)
{
    ResultBytesC read;
    // No bytes mean that there is no result, which is not damage.
    const bool isGood = bytes.empty() || API::FromBytes(bytes, read);
    // When an object is read again its result is filled, not replaced: accessors may point to it.
    if (!result && !bytes.empty())
        result = std::make_unique<DbGenericResultC>();
    // With empty bytes an existing result is emptied but stays at its address, since read then
    // holds no name and no entries.
    if (result)
        read.fill(*result, file);
    return isGood;
}

std::string ToStored(const CopiedC<CVT::PrjParamC>& parameters, const FileEntryC*)
{
    return parameters ? withKind(*parameters, parameters->ToBytes()) : std::string();
}

bool FromStored(const std::string& bytes, CopiedC<CVT::PrjParamC>& parameters, FileEntryC&)
{
    parameters =
        bytes.empty() ? nullptr : CVT::PrjParamC::FromBytes(CVT::ProjectionKindT(bytes[0]), bytes.substr(1));
    // A null set is right only for empty bytes. If there were bytes, null means that FromBytes
    // could not make a set of them.
    return bytes.empty() || parameters;
}

std::string ToStored(const CopiedC<CVT::TrfParamC>& parameters, const FileEntryC* file)
{
    // The cast of a null pointer gives null as well, so a missing set also takes the branch below
    // and is stored as an empty string.
    const auto* hybrid = dynamic_cast<const DbHybrid3dTrfParamC*>(parameters.get());
    if (!hybrid)
        return parameters ? withKind(*parameters, parameters->ToBytes()) : std::string();
    // Does not use the ToBytes of the set, which knows no file; here IdIn gets the file for which
    // the ids are meant.
    return withKind(*hybrid,
                    API::ToBytes(HybridBytesC{FileEntryC::IdIn(file, hybrid->GetLocationTransformation()),
                                              FileEntryC::IdIn(file, hybrid->GetHeightTransformation()),
                                              hybrid->GetHeightKind()}));
}

bool FromStored(const std::string& bytes, CopiedC<CVT::TrfParamC>& parameters, FileEntryC& file)
{
    // All kinds but the hybrid are left to TrfParamC::FromBytes. It is given no file, so it could
    // not link the two transformations of a hybrid.
    if (bytes.empty() || bytes[0] != CVT::TRF_HYBRID_3D) {
        parameters = bytes.empty()
                         ? nullptr
                         : CVT::TrfParamC::FromBytes(CVT::TransformationKindT(bytes[0]), bytes.substr(1));
        return bytes.empty() || parameters;
    }
    HybridBytesC read;
    const bool isGood = API::FromBytes(bytes.substr(1), read);
    const auto link = [&](unsigned long id) {
        return DbTransformationRefC(file.link(&ClassOf<DbTransformationC>(), static_cast<unsigned>(id)));
    };
    // Made under its own type because the setters are needed first; afterwards it is handed over
    // as a TrfParamC.
    auto hybrid = std::make_unique<DbHybrid3dTrfParamC>();
    hybrid->SetLocationTransformation(link(read.location));
    hybrid->SetHeightTransformation(link(read.height));
    hybrid->SetHeightKind(read.heightKind);
    parameters = std::unique_ptr<CVT::TrfParamC>(std::move(hybrid));
    return isGood;
}

std::string DbHybrid3dTrfParamC::ToBytes() const
{
    // A reference to no stored object becomes 0.
    const auto id = [](const DbTransformationRefC& reference) {
        return reference.IsInDB() ? reference->GetUniqueId() : 0;
    };
    return API::ToBytes(HybridBytesC{id(m_oLocation), id(m_oHeight), m_HeightKind});
}

}  // namespace ODM

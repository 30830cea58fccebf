#pragma once

#include "API_Bytes.h"
#include "CVT_Parameters.h"
#include "ODM/GenericResult.h"

namespace ODM {

/** Values that are neither one number nor one text are stored as the bytes of one column. */
template <class T>
std::string ToStored(const T& value, const FileEntryC*)
{
    return API::ToBytes(value);
}
template <class T>
bool FromStored(const std::string& bytes, T& value, FileEntryC&)
{
    return API::FromBytes(bytes, value);
}

// Values that refer to objects: a reference is stored as the object's unique id.
std::string ToStored(const DbVariantC& value, const FileEntryC* file);
bool FromStored(const std::string& bytes, DbVariantC& value, FileEntryC& file);
std::string ToStored(const std::vector<DbVariantC>& values, const FileEntryC* file);
bool FromStored(const std::string& bytes, std::vector<DbVariantC>& values, FileEntryC& file);
std::string ToStored(const CopiedC<DbGenericResultC>& result, const FileEntryC* file);
bool FromStored(const std::string& bytes, CopiedC<DbGenericResultC>& result, FileEntryC& file);
std::string ToStored(const CopiedC<CVT::TrfParamC>& parameters, const FileEntryC* file);
bool FromStored(const std::string& bytes, CopiedC<CVT::TrfParamC>& parameters, FileEntryC& file);

std::string ToStored(const CopiedC<CVT::PrjParamC>& parameters, const FileEntryC* file);
bool FromStored(const std::string& bytes, CopiedC<CVT::PrjParamC>& parameters, FileEntryC& file);

}  // namespace ODM

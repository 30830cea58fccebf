#pragma once

#include "ODM/GenericResult.h"
#include "StringC.h"

namespace FWK {

/** Where nothing stands or was chosen. */
inline constexpr wchar_t NO_VALUE[] = L"-----";

/** A value of an attribute as the user reads it; empty without one. */
StringC AttributeText(const ODM::DbVariantC& value);

/** What the user typed as a value of that type; a text that is no number gives 0. */
ODM::DbVariantC AttributeValue(const StringC& text, ODM::DbVariantC::ValueTypeT type);

}  // namespace FWK

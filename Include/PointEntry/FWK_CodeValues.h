#pragma once

#include "Jobs/FWK_CodeOf.h"

#include "GUI_ComboBox.h"

namespace FWK {

/** Where nothing stands or was chosen. */
inline constexpr wchar_t NO_VALUE[] = L"-----";

using AttributesT = std::vector<ODM::DbCodeAttributeDescriptorRefC>;
/** In their order. */
AttributesT AttributesOf(const ODM::DbCodeDescriptorC& code);
/** Of two codes with one name in two jobs: otherwise it may mean something else there. */
bool IsDescribedAlike(const ODM::DbCodeDescriptorC& a, const ODM::DbCodeDescriptorC& b);

/** How a code came into its job. Of several with one name that of the last of these origins is meant. */
enum CodeOriginT { CO_None, CO_Typed, CO_WithPoint, CO_Codelist };
/** CO_None for null. */
CodeOriginT OriginOf(const ODM::DbCodeDescriptorRefC& code);

/** For a code that has nothing but its name, typed or read from a file. Made when the job has none; needs a
 * transaction. */
ODM::DbCodeGroupRefC GroupOfTypedCodes(ODM::DbDatabaseC* job);

// One value for each attribute of the code, in their order

std::vector<ODM::DbVariantC> StoredValues(const ODM::DbCodeInstanceC& instance);
std::vector<ODM::DbVariantC> InitialValues(const ODM::DbCodeDescriptorC& code, bool lastUsed);
/** The initial ones that the coding settings want. */
std::vector<ODM::DbVariantC> UsualValues(const ODM::DbCodeDescriptorC& code);

/** A value of an attribute as the user reads it; empty without one. */
StringC AttributeText(const ODM::DbVariantC& value);

/** While digits choose codes, ENTER comes first: 2 typed into kerb 1 would make it kerb 12, and Lime behind
 * Oak is another tree. What begins no number or word goes on: house 12 becomes 12a, 12 b or 12/3. */
bool BeginsOtherValue(const StringC& shown, wchar_t character);

/** What the user typed as a value of that type; a text that is no number gives 0. */
ODM::DbVariantC AttributeValue(const StringC& text, ODM::DbVariantC::ValueTypeT type);

/** For a value that was refused: from where to where the attribute goes. */
void TellLimits(const ODM::DbCodeAttributeDescriptorC& attribute);

/** What an attribute begins with: the value used last or the default, as far as it has one. */
ODM::DbVariantC InitialAttributeValue(const ODM::DbCodeAttributeDescriptorC& attribute, bool lastUsed);

/** The values that the attribute allows, after an entry for none. */
void FillChoiceList(GUI::ComboBoxCtrlC& box, const ODM::DbCodeAttributeDescriptorC& attribute);

}  // namespace FWK

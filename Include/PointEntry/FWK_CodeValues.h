#pragma once

#include "Jobs/FWK_CodeOf.h"

#include "GUI_ComboBox.h"

namespace FWK {

/** Shown in place of a missing text or value; in choices, the entry for none. */
inline constexpr wchar_t NO_VALUE[] = L"-----";

using AttributesT = std::vector<ODM::DbCodeAttributeDescriptorRefC>;
/** The attributes of the code, in the order in which the pages show them. */
AttributesT AttributesOf(const ODM::DbCodeDescriptorC& code);
/** Whether two codes of the same name, from two jobs, agree in description, quick code and group. If they do
 * not, the name may mean something else in the other job. */
bool IsDescribedAlike(const ODM::DbCodeDescriptorC& a, const ODM::DbCodeDescriptorC& b);

/** How a code came into its job. When a job has several codes of one name, the code whose origin stands last
 * in this list counts. */
enum CodeOriginT { CO_None, CO_Typed, CO_WithPoint, CO_Codelist };
/** CO_None for null. */
CodeOriginT OriginOf(const ODM::DbCodeDescriptorRefC& code);

/** The group of codes that have nothing but a name because they were typed or read from a file. It is created
 * when the job has none; that needs a transaction. */
ODM::DbCodeGroupRefC GroupOfTypedCodes(ODM::DbDatabaseC* job);

// These answer one value for each attribute of the code, in the order of AttributesOf.

std::vector<ODM::DbVariantC> StoredValues(const ODM::DbCodeInstanceC& instance);
std::vector<ODM::DbVariantC> InitialValues(const ODM::DbCodeDescriptorC& code, bool lastUsed);
/** The initial values that the coding settings ask for: the values used last, or the defaults. */
std::vector<ODM::DbVariantC> UsualValues(const ODM::DbCodeDescriptorC& code);

/** A value of an attribute as the user reads it; empty without one. */
StringC AttributeText(const ODM::DbVariantC& value);

/**
 * Whether a character typed right after ENTER begins a new value, or goes on with the value shown. Where
 * digits choose codes, ENTER comes before a new value, too: so a digit replaces a number (1 does not become
 * 12), and a letter replaces a word. Anything else goes on: 12 becomes 12a, 12 b or 12/3.
 */
bool BeginsOtherValue(const StringC& shown, wchar_t character);

/** What the user typed as a value of that type; a text that is no number gives 0. */
ODM::DbVariantC AttributeValue(const StringC& text, ODM::DbVariantC::ValueTypeT type);

/** What an attribute begins with: the value used last or the default, as far as it has one. */
ODM::DbVariantC InitialAttributeValue(const ODM::DbCodeAttributeDescriptorC& attribute, bool lastUsed);

/** Fills the box with an entry for no value, followed by the values that the attribute allows. */
void FillChoiceList(GUI::ComboBoxCtrlC& box, const ODM::DbCodeAttributeDescriptorC& attribute);

}  // namespace FWK

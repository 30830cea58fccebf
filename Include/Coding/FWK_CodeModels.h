#pragma once

#include "GUI_Model.h"
#include "ODM/Codes.h"

#include <set>
#include <vector>

namespace FWK {

/** Close code of a page that has changed a stored code, in place of making a new one. */
inline constexpr long EC_CHANGED = -1;

/** The pages for one code, by what they are for. */
enum DlgT {
    DLG_NewCode = 0,
    DLG_EditCode = 1,
    DLG_NewFreeCode = 2,
    DLG_NewPointCode = 3,
    DLG_NewLineCode = 4,
    DLG_NewAreaCode = 5,

    // Attribute values of the code that a list stands on; the second of each pair is for the codes used last
    DLG_FreeCodeValues = 6,
    DLG_LastFreeCodeValues = 7,
    DLG_PointCodeValues = 8,
    DLG_LastPointCodeValues = 9,
    DLG_LineCodeValues = 10,
    DLG_LastLineCodeValues = 11,
    DLG_AreaCodeValues = 12,
    DLG_LastAreaCodeValues = 13,

    // Pages on which the code is chosen too
    DLG_PointCode = 14,
    DLG_LineCode = 15,
    DLG_AreaCode = 16,
    DLG_StandardFreeCode = 17,
    DLG_LoggedFreeCode = 18,

    /** A code for a point, line or area. */
    DLG_NewLineworkCode = 19,
    DLG_ChosenFreeCodeValues = 20,
    DLG_LastChosenFreeCodeValues = 21,
    /** The code of a point that is being edited. */
    DLG_EditedPointCode = 22
};

/** An attribute of a code that is being edited. */
struct CodeAttributeT {
    /** AS_Offered is an attribute that the page shows for a code without any; it becomes a new one when the
     * user fills it in. */
    enum StateT { AS_Stored = 0, AS_New = 1, AS_Edited = 2, AS_Offered = 3 };

    StringC name;
    /** Default value. */
    StringC value;
    StateT state = AS_Stored;
    /** Null for a new attribute. */
    ODM::DbCodeAttributeDescriptorRefC descriptor;
};

/** A code with everything that the pages for one code show and change. */
class CodeModelC : public GUI::ModelC {
public:
    /** Tells the code from all others of the job; CodesIteratorC::CreateUniqueString makes it. */
    UTL_FIELD(StringC, UniqueString, {})
    UTL_FIELD(StringC, CodeId, {})
    UTL_FIELD(StringC, Description, {})
    UTL_FIELD(StringC, CodeGroupName, {})
    UTL_FIELD(ODM::DbCodeDescriptorC::IntendedUseKindT, CodeType, ODM::DbCodeDescriptorC::IUK_PointCode)
    UTL_FIELD(unsigned short, StringableFlag, 0)
    UTL_FIELD(unsigned short, LineStyle, 0)
    /** Index of the palette. */
    UTL_FIELD(unsigned char, ColourIndex, 0)

    // As the database has them
    UTL_FIELD(StringC, StoredCodeId, {})
    UTL_FIELD(ODM::DbCodeDescriptorC::IntendedUseKindT, StoredCodeType, ODM::DbCodeDescriptorC::IUK_PointCode)
    bool IsRenamed() const { return m_CodeId != m_StoredCodeId || m_CodeType != m_StoredCodeType; }

    UTL_FIELD(ODM::DbDatabaseC*, Database, nullptr)
    UTL_FIELD(ODM::DbCodeDescriptorRefC, Code, {})
    UTL_FIELD(ODM::DbCodeGroupRefC, CodeGroup, {})
    UTL_FIELD(ODM::DbFreeCodeRefC, FreeCode, {})

    /** In the order in which the page shows them. */
    std::vector<CodeAttributeT>& GetAttributes() { return m_vAttributes; }

private:
    std::vector<CodeAttributeT> m_vAttributes;
};

/** The code that the user takes from a list, on the way to whoever opened the list. */
class CodesModelC : public GUI::ModelC {
public:
    UTL_FIELD(StringC, UniqueString, {})
    UTL_FIELD(StringC, CodeId, {})
    UTL_FIELD(ODM::DbDatabaseC*, Database, nullptr)
    /** Values of the code that is entered when the list opens. For that code, the page behind ATTRIB begins
     * with them. */
    UTL_FIELD(std::vector<ODM::DbVariantC>, PresentValues, {})
    /** Attribute values that were entered for the chosen code, or used last with it. Empty when it gets its
     * usual ones. */
    UTL_FIELD(std::vector<ODM::DbVariantC>, AttributeValues, {})
    /** Indices of the values that the user has entered. */
    UTL_FIELD(std::set<size_t>, Entered, {})
    /** For a free code that is stored from the list; 0 is now. */
    UTL_FIELD(double, FreeCodeTime, 0)
};

}  // namespace FWK

#pragma once

#include "Coding/FWK_CodesController.h"
#include "Settings/FWK_ConfigCoding.h"

#include "GUI_Dialog.h"

namespace FWK {

/**
 * The codes of one kind, from which the user takes one, perhaps with the values of its attributes (F3). F4
 * opens the same codes by their last use.
 */
class CodePickerControllerC : public CodesBaseControllerC {
public:
    void OnControllerActivated() override;
    void OnActiveControllerClosed(long id, long code) override;
    void OnF1Pressed() override;
    void OnF3Pressed() override;
    void OnF4Pressed() override;

protected:
    /** What differs from kind to kind. */
    struct KindT {
        unsigned long codes;
        unsigned short title;
        unsigned short lastUsedTitle;
        DlgT newCode;
        /** The page for the values. The next number in DlgT is the same page for codes used last. */
        DlgT values;
    };
    static const KindT FREE_CODES;
    static const KindT POINT_CODES;
    static const KindT LINEWORK_CODES;
    static const KindT LINE_CODES;
    static const KindT AREA_CODES;

    /** With lastUsed only the codes that were used, the latest first. */
    CodePickerControllerC(ODM::DbDatabaseC* database, const KindT& kind,
                          CodesIteratorConfigSetC::eCodesDialogT dialogType, bool noAttributes,
                          bool lastUsed = false);

private:
    void setCaption();
    void UpdateButtons() override;
    DlgT valuesPage() const;
    void takeChoice(const StringC& uniqueString, const StringC& codeId,
                    const std::vector<ODM::DbVariantC>& values);
    void storeFreeCode();

    const KindT* m_poKind;
    CodesIteratorConfigSetC::eCodesDialogT m_eDialogType;
    bool m_bNoAttributes;
    bool m_bLastUsed;
};

bool IsAnyCodeUsed(ODM::DbDatabaseC* database, ODM::DbCodeDescriptorC::IntendedUseKindT kind);

/** With CD_StoreFreeCode the chosen code is stored as a free code at once, and the model holds the unique id
 * of that free code. */
class FreeCodesControllerC : public CodePickerControllerC {
public:
    explicit FreeCodesControllerC(
        ODM::DbDatabaseC* database = nullptr,
        CodesIteratorConfigSetC::eCodesDialogT dialogType = CodesIteratorConfigSetC::CD_StoreFreeCode)
        : CodePickerControllerC(database, FREE_CODES, dialogType, false)
    {
    }

    void SetCaptionTok(unsigned short token) { GetDialog(0)->SetCaptionTok(token); }
};

class PointCodesControllerC : public CodePickerControllerC {
public:
    /** With linework, the list also offers the codes of lines and areas. */
    explicit PointCodesControllerC(ODM::DbDatabaseC* database = nullptr, bool noAttributes = false,
                                   ConfigLineworkT linework = CL_Off)
        : CodePickerControllerC(database, linework == CL_On ? LINEWORK_CODES : POINT_CODES,
                                linework == CL_On ? CodesIteratorConfigSetC::CD_LineworkCodes
                                                  : CodesIteratorConfigSetC::CD_PointCodes,
                                noAttributes)
    {
    }
};

class LineCodesControllerC : public CodePickerControllerC {
public:
    explicit LineCodesControllerC(ODM::DbDatabaseC* database = nullptr, bool noAttributes = false)
        : CodePickerControllerC(database, LINE_CODES, CodesIteratorConfigSetC::CD_LineCodes, noAttributes)
    {
    }
};

class AreaCodesControllerC : public CodePickerControllerC {
public:
    explicit AreaCodesControllerC(ODM::DbDatabaseC* database = nullptr, bool noAttributes = false)
        : CodePickerControllerC(database, AREA_CODES, CodesIteratorConfigSetC::CD_AreaCodes, noAttributes)
    {
    }
};

// The codes used last, the latest first

/** The chosen code is stored as a free code. */
class LastFreeCodesControllerC : public CodePickerControllerC {
public:
    explicit LastFreeCodesControllerC(ODM::DbDatabaseC* database = nullptr, bool noAttributes = false)
        : CodePickerControllerC(database, FREE_CODES, CodesIteratorConfigSetC::CD_StoreFreeCode, noAttributes,
                                true)
    {
    }
};

class LastPointCodesControllerC : public CodePickerControllerC {
public:
    explicit LastPointCodesControllerC(ODM::DbDatabaseC* database = nullptr, bool noAttributes = false,
                                       ConfigLineworkT linework = CL_Off)
        : CodePickerControllerC(database, linework == CL_On ? LINEWORK_CODES : POINT_CODES,
                                CodesIteratorConfigSetC::CD_LastUsed, noAttributes, true)
    {
    }
};

class LastLineCodesControllerC : public CodePickerControllerC {
public:
    explicit LastLineCodesControllerC(ODM::DbDatabaseC* database = nullptr, bool noAttributes = false)
        : CodePickerControllerC(database, LINE_CODES, CodesIteratorConfigSetC::CD_LastUsed, noAttributes,
                                true)
    {
    }
};

class LastAreaCodesControllerC : public CodePickerControllerC {
public:
    explicit LastAreaCodesControllerC(ODM::DbDatabaseC* database = nullptr, bool noAttributes = false)
        : CodePickerControllerC(database, AREA_CODES, CodesIteratorConfigSetC::CD_LastUsed, noAttributes,
                                true)
    {
    }
};

}  // namespace FWK

#pragma once

#include "Coding/FWK_CodeEntry.h"

namespace FWK {

/** Close code when the values of a chosen code were entered. */
inline constexpr long EC_ATTRIBUTES_ENTERED = 996;

/**
 * The values of the selected code of a list, of a free code, or of the code that the user chooses for a
 * point, line or area. The type of the page says which. A page that is no tab closes when the values are
 * entered.
 */
class EnterAttributsControllerC : public CodeEntryControllerC {
public:
    /** For the tabs of other applications; SetupController follows. */
    EnterAttributsControllerC() : CodeEntryControllerC(nullptr, nullptr, true) {}
    /** The present code is the one that the owner has; null when it has none. */
    EnterAttributsControllerC(GUI::ControllerC* parent, ODM::DbDatabaseC* database, DlgT type,
                              const ODM::DbCodeInstanceRefC* present = nullptr, bool showPointId = false,
                              bool inTabbedDialog = false);

    void SetupController(DlgT type, const ODM::DbCodeInstanceRefC* present, bool showPointId);
    /** The code with which the page begins. */
    void SetDefaultCode(const StringC& codeId);

    void OnF1Pressed() override;

private:
    bool isFreeCode() const;

    DlgT m_eType = DLG_EditedPointCode;
};

}  // namespace FWK

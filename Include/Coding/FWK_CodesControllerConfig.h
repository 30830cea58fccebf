#pragma once

#include "Coding/FWK_CodeModels.h"

#include "ODM/Points.h"

namespace GUI {
class ControllerC;
}

namespace FWK {

class CodeEntryControllerC;

/** The page for the code of a point as the coding settings want it: with a choice or with a typed code.
 * Without a page there is nothing to store, and each step of storing succeeds. */
class CodesControllerConfigC {
public:
    virtual ~CodesControllerConfigC() = default;

    /** Creates the page, which then belongs to the caller. Where codes are chosen, it begins with the code of
     * the point; with useLastCode, a point without a code begins with the code stored last. */
    virtual GUI::ControllerC* GetCodeController(const ODM::DbTechnicalPointRefC& point, bool useLastCode,
                                                GUI::ControllerC* parent = nullptr, bool showPointId = false);
    /** Works with a page from the factory of controllers; false when that is no page for codes. */
    bool AcceptController(GUI::ControllerC* controller, DlgT type, const ODM::DbTechnicalPointRefC& point);

    bool IsControllerValid() const { return m_poPage; }
    bool ChangedByUser() const;

    // In this order; false when the user has to go on with the entries.
    bool CheckAndStore() const;
    bool CheckMissmatch(const StringC& pointId) const;
    /** Says for which point the code is. The point keeps its own code until Store replaces it. */
    void AttachPoint(const ODM::DbTechnicalPointRefC& point) const;
    bool Store(const ODM::DbTechnicalPointRefC& point) const;

private:
    CodeEntryControllerC* m_poPage = nullptr;
};

}  // namespace FWK

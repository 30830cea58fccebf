#pragma once

#include "Coding/FWK_CodeEntry.h"

namespace FWK {

/**
 * The user types the code of a point, line or area, in place of choosing it. A code that the job does not
 * have is added to it with eight attributes.
 */
class BaseStdCodeControllerC : public CodeEntryControllerC {
public:
    BaseStdCodeControllerC(GUI::ControllerC* parent, ODM::DbDatabaseC* database, DlgT type,
                           bool showPointId = false, bool inTabbedDialog = true);

    /** Offers the keys that fit the code, which the owner of the page may have put there. */
    void OnControllerActivated() override;
    /** Shows the values used last or, while the typed code has no attributes of its own, the list of the
     * codes used last. */
    void OnF4Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

protected:
    virtual void OnCodeEntered(unsigned short code, unsigned long data);

private:
    void UpdateButtons();

    OBS::ObserverC m_oCodeObserver;
};

/** The user types a free code, and the page stores it. A code with attributes of its own gets a page for
 * them. */
class StdFreeCodeControllerC : public BaseStdCodeControllerC {
public:
    StdFreeCodeControllerC();

    void OnF1Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    void OnCodeEntered(unsigned short code, unsigned long data) override;
};

}  // namespace FWK

#pragma once

#include "Points/FWK_FeatureListIterator.h"

#include "GUI_ComboLine.h"
#include "GUI_StandardDialog.h"
#include "GUI_TableDialog.h"

/** What the user is asked about lines and areas while points are stored. */
namespace FWK {

/** Asks for the id of a new line or area. With EC_KEY_CONT it is one that the job does not have yet. */
class DMFeatureNameModalDialogC : public GUI::StandardDialogModalC {
public:
    DMFeatureNameModalDialogC(DMFeatureTypeT type, ODM::DbDatabaseC* job);

    StringC GetFeatureName() const { return m_poName->GetStringInputCtrl()->GetString(); }

    void OnF1Pressed() override;

private:
    DMFeatureTypeT m_eType;
    ODM::DbDatabaseC* m_poJob;
    GUI::ComboLineCtrlC* m_poName;
};

/** Lets the user choose a line or area of the measurement job, with EC_KEY_CONT. */
class DataManagementFeatureModalDlgC : public GUI::TableDialogModalC, public OBS::CommandC {
public:
    explicit DataManagementFeatureModalDlgC(DMFeatureTypeT type);

    /** Null in an empty list. */
    ODM::DbFeatureRefC GetSelectedFeatureRef() const;

    void OnF1Pressed() override { Close(EC_KEY_CONT); }

private:
    void OnListEvent(unsigned short code, unsigned long data);

    OBS::ObserverC m_oListObserver;
};

/** False when the id is empty or taken; the user was told. */
bool IsNewFeatureId(const StringC& id, DMFeatureTypeT type, const ODM::DbDatabaseC* job);

}  // namespace FWK

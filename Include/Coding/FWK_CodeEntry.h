#pragma once

#include "Coding/FWK_CodesStore.h"
#include "Coding/FWK_EditCode.h"

namespace FWK {

class CodeValuesDialogC;

/**
 * A code and the values of its attributes, for a point, line or area. The owner of the page calls
 * CheckAndStoreNewAttributes and then Store.
 */
class CodeEntryControllerC : public OBS::CommandC, public BaseEditCodeControllerC {
public:
    ~CodeEntryControllerC() override;

    void SetCaptionTok(unsigned short token);
    /** Marked as modified when a changed code is stored. */
    void SetDMModel(GUI::ModelC* model) { m_spOwnerModel = UTL::RefPtrC<GUI::ModelC>(model); }
    /** In place of the page's own; it stays with the caller. */
    void SetCodesStore(CodesStoreC* store);
    CodesStoreC* GetCodesStoreObject() const { return m_poStore; }
    SurveyModelC* GetSurveyModel() const { return m_spSurvey.get(); }

    StringC GetCurrentCode();
    /** Null when none is chosen. */
    ODM::DbCodeDescriptorRefC GetCurrentCodeRef() const;
    bool ChangedByUser();
    long GetDialogExitCode() const { return m_poStore ? m_poStore->GetDialogExitCode() : EC_KEY_BACK; }

    // False when something is missing; the user was told and can go on.

    /** Adds the attributes that the user made to the code. */
    virtual bool CheckAndStoreNewAttributes();
    bool Store(const ODM::DbTechnicalPointRefC& point);
    bool Store(bool isLine, const ODM::DbFeatureRefC& feature);

    bool CanRun(GUI::WhereToRunFlagT where) override { return where & GUI::RUN_IN_TABS && m_bInTabs; }
    void OnF2Pressed() override;
    void OnF4Pressed() override { m_poStore->NotifyLastUsed(); }
    void OnF5Pressed() override { m_poStore->NotifyDefault(true); }

protected:
    CodeEntryControllerC(GUI::ControllerC* parent, ODM::DbDatabaseC* database, bool inTabbedDialog);

    /** The survey model and the store, for which the page is built. */
    void prepare();
    void setPage(CodeValuesDialogC* page);
    BaseEditCodeDialogC& page() const override;
    CodeValuesDialogC& codePage() const { return *m_poDialog; }
    /** What was entered goes to the store: with defineOnly the new attributes alone. */
    bool storeEntries(bool defineOnly);

private:
    bool storeForOwner();
    void OnParentPointId(unsigned short code, unsigned long data);
    void OnPointIdTyped(unsigned short code, unsigned long data);

    bool m_bInTabs;
    UTL::RefPtrC<SurveyModelC> m_spSurvey;
    UTL::RefPtrC<GUI::ModelC> m_spOwnerModel;
    std::unique_ptr<CodesStoreC> m_upOwnStore;
    CodesStoreC* m_poStore = nullptr;
    CodeValuesDialogC* m_poDialog = nullptr;
    OBS::ObserverC m_oParentObserver;
    OBS::ObserverC m_oPointIdObserver;
};

}  // namespace FWK

#pragma once

#include "Coding/FWK_CodesStore.h"
#include "Coding/FWK_EditCode.h"

namespace FWK {

class CodeValuesDialogC;

/** A code and the values of its attributes, for a point, line or area. The owner of the page stores it. */
class CodeEntryControllerC : public OBS::CommandC, public BaseEditCodeControllerC {
public:
    ~CodeEntryControllerC() override;

    void SetCaptionTok(unsigned short token);
    SurveyModelC* GetSurveyModel() const { return m_spSurvey.get(); }
    EnteredCodeC& GetEnteredCode() const { return m_spSurvey->GetEnteredCode(); }
    StringC GetCurrentCode() const { return GetEnteredCode().GetText(); }
    /** Null when none is chosen. */
    ODM::DbCodeDescriptorRefC GetCurrentCodeRef() const { return GetEnteredCode().GetCode(); }
    bool ChangedByUser();

    /**
     * The code for the owner of the page to store. It is marked to be kept when the user changed nothing, and
     * to be removed when the entry was emptied. Nothing when an entry is missing or wrong: the user was told,
     * and the page stays open.
     */
    std::optional<CodeToStoreT> TakeCode();

    // For add-on applications that store with the page itself, in this order. False when something is
    // missing.

    /** Stores through this object in place of the page's own. It still belongs to the caller. */
    void SetCodesStore(CodesStoreC* store);
    CodesStoreC* GetCodesStoreObject() const { return m_poStore; }
    long GetDialogExitCode() const { return m_poStore ? m_poStore->GetDialogExitCode() : EC_KEY_BACK; }
    /** Marked as modified when a changed code is stored. */
    void SetDMModel(GUI::ModelC* model) { m_spOwnerModel = UTL::RefPtrC<GUI::ModelC>(model); }
    bool CheckAndStoreNewAttributes() { return TakeCode().has_value(); }
    bool Store(const ODM::DbTechnicalPointRefC& point);
    bool Store(bool isLine, const ODM::DbFeatureRefC& feature);

    bool CanRun(GUI::WhereToRunFlagT where) override { return where & GUI::RUN_IN_TABS && m_bInTabs; }
    void OnF2Pressed() override;
    void OnF4Pressed() override { showInitialValues(true); }
    void OnF5Pressed() override { showInitialValues(false); }

protected:
    CodeEntryControllerC(GUI::ControllerC* parent, ODM::DbDatabaseC* database, bool inTabbedDialog);

    /** Creates the survey model that the page shows; to call before the page is made. */
    void prepare();
    void setPage(CodeValuesDialogC* page);
    BaseEditCodeDialogC& page() const override;
    CodeValuesDialogC& codePage() const { return *m_poDialog; }
    /** Stores the entered code in the free code of the model or, without one, in a new free code with this
     * time; 0 is now. False when something is missing. */
    bool storeFreeCode(double time);

private:
    /** Whether a code is entered; if not, the user is told to choose one. */
    bool hasCode();
    void showInitialValues(bool lastUsed);
    bool storeForOwner();
    bool isTakenAway();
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

#pragma once

#include "Coding/FWK_CodesStore.h"
#include "Coding/FWK_EditCode.h"

namespace FWK {

class EnterAttributesDialogC;

/** Close code when the values of a chosen code were entered. */
inline constexpr long EC_ATTRIBUTES_ENTERED = 996;

/**
 * A code with the values of its attributes: of the selected code of a list, of a free code, or as a page of a
 * point, line or area on which the code is chosen too. The type of the page says which. Alone it closes when
 * the values are entered; the owner of a page calls CheckAndStoreNewAttributes and Store.
 */
class EnterAttributsControllerC : public OBS::CommandC, public BaseEditCodeControllerC {
public:
    /** For the tabs of other applications; SetupController follows. */
    EnterAttributsControllerC();
    /** The present code is the one that the owner has; null when it has none. */
    EnterAttributsControllerC(GUI::ControllerC* parent, ODM::DbDatabaseC* database, DlgT type,
                              const ODM::DbCodeInstanceRefC* present = nullptr, bool showPointId = false,
                              bool inTabbedDialog = false);
    ~EnterAttributsControllerC() override;

    void SetupController(DlgT type, const ODM::DbCodeInstanceRefC* present, bool showPointId);
    void SetCaptionTok(unsigned short token);
    /** The code with which the page begins. */
    void SetDefaultCode(const StringC& codeId) { GetCodeModel().SetCodeId(codeId); }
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

    /** Adds the attributes that the user made to the code, and stores a free code. */
    bool CheckAndStoreNewAttributes();
    bool Store(const ODM::DbTechnicalPointRefC& point);
    bool Store(bool isLine, const ODM::DbFeatureRefC& feature);

    bool CanRun(GUI::WhereToRunFlagT where) override { return where & GUI::RUN_IN_TABS && m_bInTabs; }
    void OnF1Pressed() override;
    void OnF2Pressed() override;
    void OnF4Pressed() override { m_poStore->NotifyLastUsed(); }
    void OnF5Pressed() override { m_poStore->NotifyDefault(true); }

protected:
    BaseEditCodeDialogC& page() const override;

private:
    bool isFreeCode() const;
    bool storeForOwner();
    void OnParentPointId(unsigned short code, unsigned long data);
    void OnPointIdTyped(unsigned short code, unsigned long data);

    DlgT m_eType = DLG_EditedPointCode;
    bool m_bInTabs;
    UTL::RefPtrC<SurveyModelC> m_spSurvey;
    UTL::RefPtrC<GUI::ModelC> m_spOwnerModel;
    std::unique_ptr<CodesStoreC> m_upOwnStore;
    CodesStoreC* m_poStore = nullptr;
    EnterAttributesDialogC* m_poDialog = nullptr;
    OBS::ObserverC m_oParentObserver;
    OBS::ObserverC m_oPointIdObserver;
};

}  // namespace FWK

#pragma once

#include "Configure/FWK_ConfigManagementApp.h"
#include "Settings/FWK_ConfigController.h"
#include "Settings/FWK_RecordListPage.h"

namespace FWK {

/** Which pages the user wants to see on the way through a configuration set. */
class ConfWizardModelC : public ConfigModelC {
public:
    /** True: only the pages that a survey needs. */
    UTL_FIELD(bool, Reduced, false)

    bool LoadConfigData();
    bool StoreConfigData();
};

/** The first page on the way through a configuration set. From here the user also reaches the list of all
 * others. */
class ConfWizardControllerC : public ConfigModelPageC<ConfWizardModelC> {
public:
    ConfWizardControllerC();

    /** The set that the pages edit; without one it is the active set. */
    void SetConfigSetModel(ConfigSetModelC* set) { m_spSet = UTL::RefPtrC<ConfigSetModelC>(set); }

    /** The list of the pages. */
    void OnF6Pressed() override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    UTL::RefPtrC<ConfigSetModelC> m_spSet = new ConfigSetModelC;
};

/** The pages of a configuration set in a list, to open any of them directly. The model is the set. */
class QuickAccessControllerC : public GUI::ControllerC {
public:
    /** Owns the flow. Its first page, from which the list is opened, is not in the list. */
    explicit QuickAccessControllerC(ConfigPanelFlowC* flow);

    void OnInitController() override;
    /** Stores the set. */
    void OnF1Pressed() override;
    /** Opens the marked page. */
    void OnF3Pressed() override;
    /** Marks the page behind the one that has closed. */
    void OnActiveControllerClosed(long id, long code) override;

private:
    struct EntryT {
        long controller;
        unsigned short name;
    };

    std::unique_ptr<ConfigPanelFlowC> m_upFlow;
    RecordListPageC<EntryT>* m_poPages;
};

}  // namespace FWK

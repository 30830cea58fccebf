#pragma once

#include "Configure/FWK_ConfigSets.h"
#include "Settings/FWK_RecordListPage.h"

#include "GUI_Controller.h"

namespace FWK {

/**
 * The configuration sets, from which the user chooses the one to work with, creates, edits and deletes them.
 * Opened from a combo box, the list only leaves the choice in its model.
 */
class ConfigSetManagementControllerC : public GUI::ControllerC {
public:
    /** Codes beside those of the keys: the set, a new one or the marked one, is active now, and the user
     * wants to edit it. */
    enum CloseT : long { CLOSE_NEW = 1000, CLOSE_EDIT = 1001 };

    explicit ConfigSetManagementControllerC(bool inComboBox = false);

    /** Refuses anything but a ConfigSetModelC. */
    bool SetModel(GUI::ModelC* model) override;

    void OnControllerActivated() override;
    void OnActiveControllerClosed(long id, long code) override;

    void OnF1Pressed() override;
    void OnF2Pressed() override;
    void OnF3Pressed() override;
    void OnF4Pressed() override;
    void OnSHF4Pressed() override;
    void OnSHF5Pressed() override;

private:
    ConfigSetModelC& model() const { return static_cast<ConfigSetModelC&>(*GetModel()); }
    /** Takes the marked set into the model; false when none is marked. */
    bool selectMarked();
    /** Tells the user when the selected set cannot be used. */
    bool activate();
    bool remove(const CCF::InfoConfigC& set);
    /** Shows the sets as they are now and marks the one of this name. */
    void fill(const StringC& name);
    void showUserDefaultKey();

    RecordListPageC<CCF::InfoConfigC>* m_poTable;
};

}  // namespace FWK

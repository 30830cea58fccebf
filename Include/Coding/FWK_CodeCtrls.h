#pragma once

#include "Coding/FWK_CodesIterator.h"
#include "Survey/FWK_SurveyModel.h"

#include "GUI_ComboBoxDyn.h"
#include "GUI_Controller.h"

namespace FWK {

/**
 * A choice of a code; the table of codes opens for it. It tells the page of the chosen code, answers when the
 * code store asks for it, and keeps attribute values that came with it until a line shows them (CodeEventT).
 */
class CodesComboBoxC : public GUI::ComboBoxDynCtrlC, public GUI::ControllerC, public OBS::CommandC {
public:
    using ValuesT = std::vector<ODM::DbVariantC>;

    CodesComboBoxC(ODM::DbDatabaseC* database, const CodesIteratorConfigSetC& config);

    void SetSurveyModel(SurveyModelC* model);
    CodesIteratorC& GetCodes() { return static_cast<CodesIteratorC&>(*GetIterator()); }
    /** Null when none is chosen. */
    ODM::DbCodeDescriptorC* GetSelectedCode();
    /** Without telling anyone; false when the list does not have it, and none is selected then. */
    bool SelectCode(const ODM::DbCodeDescriptorRefC& code);
    /** Hands the values that came with the code to the lines, and forgets them. */
    void ShowHeldValues();

    GUI::ListIteratorC* CreateIterator() override { return new CodesIteratorC(m_poDatabase, &m_oConfig); }
    GUI::TableDialogC* OpenTable(unsigned short key) override;
    void OnActiveControllerClosed(long id, long code) override;

private:
    GUI::ControllerC* createTable() const;
    void selectNone();
    void tellPage(unsigned short event, const void* data) const;
    void announce();
    void takeFromJob(ODM::DbDatabaseC* database);
    void OnSelectionChanged(unsigned short code, unsigned long data);
    void OnCodeEvent(unsigned short event, unsigned long data);

    ODM::DbDatabaseC* m_poDatabase;
    CodesIteratorConfigSetC m_oConfig;
    UTL::RefPtrC<SurveyModelC> m_spSurvey;
    ValuesT m_vValues;
    /** The user took a code from the table, which the page does not know yet. */
    bool m_bTaken = false;
    OBS::ObserverC m_oSelectionObserver;
    OBS::ObserverC m_oCodeObserver;
};

}  // namespace FWK

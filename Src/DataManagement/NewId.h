#pragma once

#include "Points/FWK_IdGenerator.h"

#include "GUI_StandardDialog.h"

namespace FWK {

/** The id of a point, line or area that the user creates: the next one of its template, or as typed. SHIFT+F5
 * on its page changes between running ids and an individual id, which is used once. */
class NewIdC : public OBS::CommandC {
public:
    /** Begins with the wanted id, if there is one. */
    NewIdC(CPI::eIdTemplateCategory category, ODM::DbDatabaseC* job, const StringC& wanted);

    /** Labels of the line, for running and for individual ids. Only lines and areas need them. */
    void SetPrompts(unsigned short running, unsigned short individual);
    /** Creates the line in which the user sees and types the id, and offers SHIFT+F5 on the page. */
    GUI::ComboLineCtrlC* CreateLine(GUI::StandardDialogC& page);
    /** Sets the id as if the user had typed it, also where ids are made of date and time. */
    void SetId(const StringC& id);
    const StringC& GetId() const { return m_spId->GetPointId(); }

    /** Changes between running and individual ids. An id that was typed stays. The line of an individual id
     * gets the focus, so that the user can type it at once. */
    void ChangeMode(GUI::StandardDialogC& page);
    /** An id made of date and time becomes that of now. */
    void OnStoring() { m_oIds.GenerateNextPointIdBeforeStore(nullptr); }
    /** Uses up what the template proposed. An id of the user's own leaves the template where it is. */
    void OnStored();

private:
    void showKey(GUI::StandardDialogC& page) const;
    void OnFocus(unsigned short, unsigned long) { m_poLine->SetFocus(); }

    UTL::RefPtrC<PointIdModelC> m_spId;
    IdGeneratorC m_oIds;
    GUI::ComboLineCtrlC* m_poLine = nullptr;
    OBS::ObserverC m_oFocusObserver{this, &NewIdC::OnFocus};
};

}  // namespace FWK

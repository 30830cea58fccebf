#pragma once

#include "Points/FWK_IdGenerator.h"

#include "GUI_StandardDialog.h"

namespace FWK {

/**
 * The id of a point, line or area that the user creates: the next one of its template, or as typed.
 * SHIFT+F5 of its page changes between ids that go on and one that is used once.
 */
class NewIdC : public OBS::CommandC {
public:
    /** Begins with the wanted id, if there is one. */
    NewIdC(CPI::eIdTemplateCategory category, ODM::DbDatabaseC* job, const StringC& wanted);

    /** Of what the line asks; other than of points. */
    void SetPrompts(unsigned short running, unsigned short individual);
    /** The line in which the user sees and types it, with the key on the page. */
    GUI::ComboLineCtrlC* CreateLine(GUI::StandardDialogC& page);
    /** As if it was typed, also where ids are made of date and time. */
    void SetId(const StringC& id);
    const StringC& GetId() const { return m_spId->GetPointId(); }

    /** An id that was typed stays. Who names the id now is led to its line. */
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

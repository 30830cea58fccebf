#pragma once

#include "Coding/FWK_CodesIterator.h"
#include "PointEntry/FWK_CodeValues.h"
#include "PointEntry/FWK_SurveyModel.h"

#include "GUI_ComboBoxDyn.h"
#include "GUI_Controller.h"
#include "GUI_Edit.h"

#include <cwctype>

namespace FWK {

/** Tells the user when the codelist has the typed code, so that a typing error shows. Any other message on
 * the page stays. */
void TellIfInCodelist(const ODM::DbCodeDescriptorRefC& code);

/** Shows the entered code of a survey model, and lets the user enter another one. */
class CodeInputC : public OBS::CommandC {
public:
    void SetSurveyModel(SurveyModelC* model);
    /** Shows and changes a code that belongs to no survey model; the code must outlast the input. */
    void SetEnteredCode(EnteredCodeC* code);
    /** Null for none. */
    ODM::DbCodeDescriptorC* GetSelectedCode() const { return entered().GetCode().Ptr(); }

protected:
    CodeInputC();

    EnteredCodeC& entered() const { return *m_poEntered; }
    virtual void showCode() = 0;

private:
    void OnCodeChanged(unsigned short change, unsigned long data);

    UTL::RefPtrC<SurveyModelC> m_spSurvey;
    EnteredCodeC* m_poEntered;
    OBS::ObserverC m_oCodeObserver;
};

/** A choice of a code; the table of codes opens for it. It also shows a code that the table leaves out. */
class CodesComboBoxC : public GUI::ComboBoxDynCtrlC, public GUI::ControllerC, public CodeInputC {
public:
    CodesComboBoxC(ODM::DbDatabaseC* database, const CodesIteratorConfigSetC& config);

    CodesIteratorC& GetCodes() { return static_cast<CodesIteratorC&>(*GetIterator()); }
    /** To call when the codes of the job have changed. */
    void Refresh();
    /** The code is for a point that is not stored yet: what the user has typed for it stays when he corrects
     * the code. */
    UTL_FIELD(bool, ForNewPoint, false)

    GUI::ListIteratorC* CreateIterator() override { return new CodesIteratorC(m_poDatabase, &m_oConfig); }
    GUI::TableDialogC* OpenTable(unsigned short key) override;
    void OnActiveControllerClosed(long id, long code) override;
    void writeValue(GUI::ScreenT::LineT& line) override;

private:
    GUI::ControllerC* createTable() const;
    void showCode() override;

    ODM::DbDatabaseC* m_poDatabase;
    CodesIteratorConfigSetC m_oConfig;
};

/** A field in which the user types a code. */
class StdCodeEditStringCtrlC : public GUI::EditStringCtrlC, public CodeInputC {
public:
    StdCodeEditStringCtrlC();

private:
    void showCode() override { SetString(entered().GetText()); }
    bool beginsAnew(wchar_t character) const override
    {
        // No code begins with a punctuation mark, so one typed after ENTER goes on: 101 becomes 101-2 or
        // 101.2.
        return !isMoved() && !std::iswpunct(character) && BeginsOtherValue(GetString(), character);
    }
    void OnInputChanged(unsigned short code, unsigned long data);

    OBS::ObserverC m_oInputObserver;
};

}  // namespace FWK

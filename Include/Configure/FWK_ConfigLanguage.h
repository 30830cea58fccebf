#pragma once

#include "Settings/FWK_ConfigController.h"
#include "Settings/FWK_RecordListPage.h"

#include "GUI_ComboLine.h"
#include "OBS_Observer.h"
#include "RSC_LangManager.h"

namespace FWK {

/** The languages on the instrument. CONT takes the marked one; all but the default one can be deleted. */
class LanguageConfigControllerC : public ConfigControllerC {
public:
    LanguageConfigControllerC();

    void OnF1Pressed() override;
    void OnF4Pressed() override;

private:
    void fill();

    RecordListPageC<RSC::LanguagePtrT>* m_poLanguages;
};

/** The language as a line of another page. Its list is the page of the languages: what is chosen there is
 * used at once. */
class LanguageComboLineC : public OBS::CommandC, public GUI::ComboLineCtrlC {
public:
    LanguageComboLineC();

    /** The language in use. */
    RSC::LanguagePtrT GetSelectedLanguage() const;
    void OnPreShow() override;

private:
    void OnListWanted(unsigned short code, unsigned long);
    void OnListClosed(unsigned short, unsigned long) { OnPreShow(); }

    OBS::ObserverC m_oWantedObserver{this, &LanguageComboLineC::OnListWanted};
    OBS::ObserverC m_oClosedObserver{this, &LanguageComboLineC::OnListClosed};
};

/**
 * Shows all texts in a loaded language, at once or, when it needs another font, from the next start on. False
 * when that is not possible.
 */
bool UseLanguage(const RSC::LanguageC& language);

/** Notes the language, by name or code, with which the instrument begins the next time. */
bool RememberLanguage(const std::string& language);

/** At the start: takes the language that was chosen last, when it is still there. */
void RestoreLanguage();

}  // namespace FWK

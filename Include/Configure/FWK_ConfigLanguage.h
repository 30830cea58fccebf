#pragma once

#include "Settings/FWK_ConfigController.h"

#include "GUI_List.h"
#include "OBS_Observer.h"
#include "RSC_LangManager.h"

namespace FWK {

/** The languages on the instrument. CONT takes the marked one; all but the default one can be deleted. */
class LanguageConfigControllerC : public ConfigControllerC, public OBS::CommandC {
public:
    LanguageConfigControllerC();

    void OnF1Pressed() override;
    void OnF4Pressed() override;

private:
    void fill();
    /** Null when none is marked. */
    RSC::LanguagePtrT marked() const;
    void updateDeleteKey();
    void OnListEvent(unsigned short code, unsigned long);

    GUI::ListMultiColCtrlC* m_poList;
    std::vector<RSC::LanguagePtrT> m_vLanguages;
    OBS::ObserverC m_oObserver;
};

/**
 * Shows all texts in a loaded language, from the next start on when it needs another font. False when it is
 * refused.
 */
bool UseLanguage(const RSC::LanguageC& language);

/** The instrument begins with this language the next time. By its name or code. */
bool RememberLanguage(const std::string& language);

/** At the start: takes the language that was chosen last, when it is still there. */
void RestoreLanguage();

}  // namespace FWK

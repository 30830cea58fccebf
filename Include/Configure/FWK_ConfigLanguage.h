#pragma once

#include "Settings/FWK_ConfigController.h"
#include "Settings/FWK_RecordListPage.h"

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

/**
 * Shows all texts in a loaded language, from the next start on when it needs another font. The choice made
 * last counts. False when it is refused.
 */
bool UseLanguage(const RSC::LanguageC& language);

/** The instrument begins with this language the next time. By its name or code. */
bool RememberLanguage(const std::string& language);

/** At the start: takes the language that was chosen last, when it is still there. */
void RestoreLanguage();

}  // namespace FWK

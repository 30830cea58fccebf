/*
 * Lists the loaded languages, switches between them and remembers the choice for the next start.
 * The list page and the combo line both rely on the language manager for the current language and
 * keep no choice of their own. UseLanguage makes the switch and writes the record that
 * RestoreLanguage reads back.
 */
#include "Configure/FWK_ConfigLanguage.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_Records.h"
#include "Settings/FWK_Form.h"
#include "Settings/FWK_PageFactory.h"

#include "CPI_Results.h"
#include "GUI_Application.h"
#include "Tokens/Configure.h"

namespace FWK {

using RSC::LanguageC;
using RSC::LanguagePtrT;

namespace {

// Used for writing and for reading the record, so both stay in step.
constexpr unsigned long RECORD_VERSION = 1;

const SettingsPageFactoryC<LanguageConfigControllerC, CTL_CONFIG_LANGUAGE, CMD_CONFIG_LANGUAGE,
                           MENU_LANGUAGE_TOK>
    s_page;

RSC::LangManagerC& Manager() { return *RSC::LangManagerC::getInstance(); }

bool IsInUse(const LanguageC& language) { return language.getState() == LanguageC::STATE_IN_USE; }

}  // namespace

LanguageConfigControllerC::LanguageConfigControllerC()
    : m_poLanguages(new RecordListPageC<LanguagePtrT>(
          *this, CONFIG_CAPTION_TOK, MENU_LANGUAGE_TOK,
          {{P_LANGUAGE_TOK, GUI::ListConfigColsC::CW_AUTO,
            [](const LanguagePtrT& language) { return StringC(language->getName()); }}}))
{
    m_poLanguages->SetHelpTok(LANGUAGE_HELP_TOK);
    AddDialog(0, m_poLanguages, true);
    SetFunctionKey(KEY_F4, DELETE_KEY_TOK);
    // Set before fill(), so it is in place when the list first gets its entries. The default
    // language and the one in use cannot be deleted.
    m_poLanguages->OnMarked = [this] {
        const LanguagePtrT* const marked = m_poLanguages->GetMarked();
        marked && !(*marked)->isDefault() && !IsInUse(**marked) ? EnableFunctionKey(KEY_F4)
                                                                : DisableFunctionKey(KEY_F4);
    };
    fill();
}

void LanguageConfigControllerC::fill()
{
    std::vector<LanguagePtrT> languages;
    Manager().getLoadedLangs(languages);
    m_poLanguages->Show(languages, [](const LanguagePtrT& language) { return IsInUse(*language); });
}

void LanguageConfigControllerC::OnF1Pressed()
{
    const LanguagePtrT* const marked = m_poLanguages->GetMarked();
    if (marked && UseLanguage(**marked))
        Close(EC_KEY_CONT);
    else
        m_poLanguages->ShowMsgTok(LANGUAGE_REFUSED_TOK);
}

void LanguageConfigControllerC::OnF4Pressed()
{
    // Relies on F4 being enabled only while a language is marked, so the pointer is not tested
    // here.
    const LanguagePtrT language = *m_poLanguages->GetMarked();
    if (DeleteWhenWanted(Named(LANGUAGE_SUBJECT_TOK, StringC(language->getName())),
                         [&] { return Manager().unloadLang(language) == RC_OK; }))
        fill();
}

LanguageComboLineC::LanguageComboLineC() : ComboLineCtrlC(GUI::IC_ComboBox, 4651)
{
    GetTextCtrl()->SetTextTok(P_LANGUAGE_TOK);
    // The box holds just the current language; a wish for the list opens the language page
    // instead, in OnListWanted.
    GetComboBoxInputCtrl()->DisableAutoOpenList();
    m_oWantedObserver.Attach(GetComboBoxInputCtrl()->GetSubject());
}

LanguagePtrT LanguageComboLineC::GetSelectedLanguage() const { return Manager().getCurrentLang(); }

void LanguageComboLineC::OnPreShow()
{
    GUI::ComboBoxCtrlC& box = *GetComboBoxInputCtrl();
    // Emptied at each showing, so that the name follows a change of language and old entries do
    // not pile up.
    box.SetEmpty();
    box.AddItemStr(StringC(GetSelectedLanguage()->getName()), 0);
    box.SetSelectedId(0);
    ComboLineCtrlC::OnPreShow();
}

void LanguageComboLineC::OnListWanted(unsigned short code, unsigned long)
{
    if (code != NTF_LIST_WANTED)
        return;
    auto* const languages = new GUI::SingleControllerAppC;
    languages->SetController(new LanguageConfigControllerC);
    // Attached before the application becomes active, so that its closing is not missed.
    m_oClosedObserver.Attach(languages->GetOnApplicationClosedSubject());
    GUI::AppMgntC::SetActiveApp(languages);
}

bool UseLanguage(const LanguageC& language)
{
    const bool isNow = IsInUse(language);
    // Two languages that both use an embedded font cannot be swapped while running, so the new one
    // is only remembered and takes effect at the next start. If just one of them uses such a font,
    // the switch happens now.
    const bool isLater =
        !isNow && !(language.isEmbeddedFontUsed() && Manager().getCurrentLang()->isEmbeddedFontUsed());
    if (!isNow && !isLater && Manager().setCurrentLang(language.getName()) != RC_OK)
        return false;
    // Also note the language that is in use now: another one may have been waiting for the next start.
    if (!RememberLanguage(language.getName()) && isLater)
        return false;
    if (isLater)
        ShowMessage(MsgDefC(MSG_LANGUAGE_AFTER_START));
    else
        GUI::DesktopC::Instance()->LanguageChange();
    return true;
}

bool RememberLanguage(const std::string& language)
{
    CPI::SystemArchiveC record(0, SYS_LANGUAGE);
    return WriteRecord(record, RECORD_VERSION, StringC(language));
}

void RestoreLanguage()
{
    CPI::SystemArchiveC record(0, SYS_LANGUAGE);
    StringC language;
    constexpr unsigned long SECONDS = 10;
    // Without a readable record the current language stays and nothing is shown; the message
    // appears only if the remembered language cannot be set.
    if (ReadRecord(record, RECORD_VERSION, language) &&
        Manager().setCurrentLang(language.ToNarrow()) != RC_OK)
        GUI::DesktopC::Instance()->MessageShow(StringC().Format(StringC(0, LANGUAGE_NOT_READ_TOK), language),
                                               SECONDS);
}

}  // namespace FWK

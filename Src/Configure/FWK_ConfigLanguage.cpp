#include "Configure/FWK_ConfigLanguage.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_Messages.h"

#include "CPI_Archive.h"
#include "CPI_Results.h"
#include "GUI_TableDialog.h"
#include "Tokens/Configure.h"
#include "UTL_Log.h"

namespace FWK {

using RSC::LanguageC;
using RSC::LanguagePtrT;

namespace {

constexpr int COLUMN_NAME = 0;
constexpr unsigned long RECORD_VERSION = 1;

const ControllerFactoryC<LanguageConfigControllerC, CTL_CONFIG_LANGUAGE> s_controller;
const ControllerCommandFactoryC<LanguageConfigControllerC, CMD_CONFIG_LANGUAGE, 1, MENU_LANGUAGE_TOK,
                                MENU_LANGUAGE_TOK>
    s_command;

RSC::LangManagerC& manager() { return *RSC::LangManagerC::getInstance(); }

}  // namespace

LanguageConfigControllerC::LanguageConfigControllerC()
    : m_poList(new GUI::ListMultiColCtrlC), m_oObserver(this, &LanguageConfigControllerC::OnListEvent)
{
    GUI::ListConfigColsC view;
    view.AddCol(GUI::ListConfigColsC::CW_AUTO, GUI::ListConfigColsC::AL_LEFT, COLUMN_NAME);
    m_poList->AddColTok(P_LANGUAGE_TOK, 0, COLUMN_NAME);
    m_poList->AddColConfig(view, true);
    m_oObserver.Attach(m_poList->GetSubject());

    auto* const page = new GUI::TableDialogC;
    page->SetCaptionTok(CONFIG_CAPTION_TOK);
    page->SetTitleTok(MENU_LANGUAGE_TOK);
    page->AddTable(m_poList);
    AddDialog(0, page, true);
    SetFunctionKey(KEY_F4, DELETE_KEY_TOK);
    fill();
}

void LanguageConfigControllerC::fill()
{
    m_poList->DestroyAll();
    manager().getLoadedLangs(m_vLanguages);
    for (unsigned short id = 0; id < m_vLanguages.size(); ++id) {
        m_poList->AddRow(id);
        m_poList->SetCellStr(COLUMN_NAME, id, m_vLanguages[id]->getName());
        if (m_vLanguages[id]->getState() == LanguageC::STATE_IN_USE)
            m_poList->SetSelectedId(id);
    }
    updateDeleteKey();
}

LanguagePtrT LanguageConfigControllerC::marked() const
{
    const unsigned short id = m_poList->GetSelectedId();
    return id < m_vLanguages.size() ? m_vLanguages[id] : LanguagePtrT();
}

void LanguageConfigControllerC::updateDeleteKey()
{
    const LanguagePtrT language = marked();
    if (language && !language->isDefault() && language->getState() != LanguageC::STATE_IN_USE)
        EnableFunctionKey(KEY_F4);
    else
        DisableFunctionKey(KEY_F4);
}

void LanguageConfigControllerC::OnListEvent(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_ROW_ACCEPTED)
        OnF1Pressed();
    else
        updateDeleteKey();
}

void LanguageConfigControllerC::OnF1Pressed()
{
    const LanguagePtrT language = marked();
    if (!language)
        return;
    if (language->getState() != LanguageC::STATE_IN_USE && !UseLanguage(*language)) {
        GetActiveDialog()->ShowMsgTok(LANGUAGE_REFUSED_TOK);
        return;
    }
    Close(EC_KEY_CONT);
}

void LanguageConfigControllerC::OnF4Pressed()
{
    const LanguagePtrT language = marked();
    const StringC what = StringC(0, LANGUAGE_SUBJECT_TOK) + L" " + StringC(language->getName());
    if (ShowMessage(MsgDefC(MSG_DELETE, 0, what)) != GUI::MessageDialogC::MR_YES)
        return;
    if (manager().unloadLang(language) != RC_OK)
        ShowMessage(MsgDefC(MSG_NOT_DELETED, 0, what));
    fill();
}

bool UseLanguage(const LanguageC& language)
{
    if (!language.isEmbeddedFontUsed() || !manager().getCurrentLang()->isEmbeddedFontUsed())
        ShowMessage(MsgDefC(MSG_LANGUAGE_AFTER_START));
    else if (manager().setCurrentLang(language.getName()) == RC_OK)
        GUI::DesktopC::Instance()->LanguageChange();
    else
        return false;
    UTL_CHECK(RememberLanguage(language.getName()));
    return true;
}

bool RememberLanguage(const std::string& language)
{
    CPI::SystemArchiveC record(0, SYS_LANGUAGE);
    record.SetVersionNumber(RECORD_VERSION);
    record << StringC(language);
    return record.Store();
}

void RestoreLanguage()
{
    CPI::SystemArchiveC record(0, SYS_LANGUAGE);
    StringC language;
    if (record.Load() && (record >> language).good())
        manager().setCurrentLang(language.ToNarrow());
}

}  // namespace FWK

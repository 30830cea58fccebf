/*
 * Carries configuration controllers through loading once, taking over a page and storing changes,
 * and tells the user when storing failed or changes were dropped. AcceptPage runs the store path:
 * it validates the page, asks IsToBeStored and calls SaveChanges. AskConfigSet stands apart and
 * gets an answer about a set from a command.
 */
#include "Settings/FWK_ConfigController.h"

#include "Framework/FWK_CommandFactory.h"
#include "Settings/FWK_ConfigWizardCmd.h"
#include "Settings/FWK_Form.h"

#include "Tokens/Settings.h"
#include "Tokens/common.h"

namespace FWK {

bool ConfigControllerI::IsToBeStored(bool force) const
{
    const auto* const page = dynamic_cast<const GUI::ModelHandlerC*>(this);
    // The force argument replaces only m_bStoreEnabled; an unmodified model is not stored even
    // then.
    return page && page->GetModel() && page->GetModel()->IsModified() && (m_bStoreEnabled || force);
}

// Returns false for nothing to store as well as for a failure, so AcceptPage asks IsToBeStored
// first.
bool ConfigControllerI::SaveChanges(bool force)
{
    if (!IsToBeStored(force))
        return false;
    SetFixedDefaults();
    return StoreConfigData();
}

void ConfigControllerI::LoadOnce()
{
    // The flag is set before loading: a failed load is not repeated.
    if (!std::exchange(m_bLoaded, true)) {
        LoadConfigData();
        SetFixedDefaults();
    }
}

bool ConfigControllerI::AcceptPage(GUI::DialogC& page)
{
    if (!TakeOver(page))
        return false;
    if (!IsToBeStored(false) || SaveChanges(false))
        return true;
    page.ShowMsgTok(SET_CONFIG_FAILED_TOK);
    return false;
}

void ConfigControllerI::TellDropped(GUI::DialogC& page)
{
    auto* const tabs = dynamic_cast<GUI::TabbedDialogC*>(&page);
    // Without tabs the loop runs once, over the page itself.
    for (int tab = 0; tab < (tabs ? tabs->GetPageCount() : 1); ++tab)
        for (GUI::WidgetC* const each : (tabs ? tabs->GetDialogAtTabIndex(tab) : &page)->focusable())
            if (const auto* line = dynamic_cast<GUI::ComboLineCtrlC*>(each); line && line->GetChangedByUser())
                return Tell(CHANGES_DROPPED_TOK);
}

long AskConfigSet(unsigned long commandId, const CCF::ConfigSetProxyPtrT& proxy, long otherwise)
{
    const auto command = CommandFactoryContainerC::Instance()->CreateCommandObject(commandId);
    if (auto* const question = dynamic_cast<ConfigWizardCmdC*>(command.get()))
        question->SetConfigSetProxy(proxy);
    else if (!command || command->GetCommandType() != UTL::CommandI::TYPE_PLAIN)
        return otherwise;
    // A plain command of an add-on does not know the set: it gives one answer for all sets.
    return command->Execute();
}

}  // namespace FWK

#include "Framework/FWK_SubMenu.h"

#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "Framework/FWK_CommandFactory.h"
#include "Tokens/Framework.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

constexpr unsigned short NO_TEXT = 0xFFFF;

}  // namespace

std::function<void()> RunCommand(unsigned long command)
{
    return [command] { CommandFactoryContainerC::Instance()->ExecuteCommand(command); };
}

MenuStateC::MenuStateC(GUI::MenuDialogC* menu, unsigned long application, unsigned long key)
    : m_poMenu(menu), m_ulApplication(application), m_ulKey(key)
{
}

void MenuStateC::LoadLastSelected() const
{
    CPI::TemporaryArchiveC archive(m_ulApplication, m_ulKey);
    short selected = 0;
    if (!m_poMenu || !archive.Load())
        return;
    archive >> selected;
    if (archive.good())
        m_poMenu->SetSelected(selected);
}

void MenuStateC::StoreLastSelected() const
{
    if (!m_poMenu)
        return;
    CPI::TemporaryArchiveC archive(m_ulApplication, m_ulKey);
    archive.SetVersionNumber(1);
    archive << m_poMenu->GetSelected();
    archive.Store();
}

SubMenuC::SubMenuC(MenuStateKeyT state, KeysT keys) : m_oState(this, 0, state)
{
    if (keys == KEYS_QUIT)
        SetFunctionKey(KEY_SHIFT_F6, FKDef(QUIT_TOK, this));
}

void SubMenuC::AddEntry(short item, unsigned short text, std::function<void()> action)
{
    if (UTL_CHECK(AddItemTok(text, 0, item) == item))
        m_mActions[item] = std::move(action);
}

void SubMenuC::AddCommand(short item, unsigned short text, unsigned long command)
{
    AddEntry(item, text, RunCommand(command));
    if (!CommandFactoryContainerC::Instance()->GetFactory(command))
        DisableMenuItem(item);
}

void SubMenuC::AddOptionalCommand(short item, unsigned short text, unsigned long command)
{
    if (CommandFactoryContainerC::Instance()->GetFactory(command))
        AddCommand(item, text, command);
}

void SubMenuC::AddCommandByName(short item, unsigned long command, unsigned short otherName)
{
    const CommandFactoryI* const factory = CommandFactoryContainerC::Instance()->GetFactory(command);
    if (factory && factory->GetMenuTok() != NO_TEXT) {
        if (UTL_CHECK(AddItemTok(factory->GetMenuTok(), factory->GetApplId(), item) == item))
            m_mActions[item] = RunCommand(command);
    } else if (otherName != NO_TEXT) {
        AddCommand(item, otherName, command);
    }
}

void SubMenuC::OnSelectionDone()
{
    // The action may close this menu: it must not run from a map that goes with it.
    const auto found = m_mActions.find(GetSelected());
    if (found == m_mActions.end())
        return;
    const std::function<void()> action = found->second;
    action();
}

void SubMenuC::OnDialogActivated()
{
    m_oState.LoadLastSelected();
    MenuDialogC::OnDialogActivated();
    if (m_mActions.empty())
        ShowMsgTok(EMPTY_MENU_TOK);
}

void SubMenuC::OnHide()
{
    m_oState.StoreLastSelected();
    MenuDialogC::OnHide();
}

void SubMenuC::OnSHF6Pressed() { Close(EC_KEY_QUIT); }

SubMenuAppC::SubMenuAppC(GUI::DialogC* menu) { AddDialog(0, menu, true); }

void SubMenuAppC::OnPreviousAppClosed(long exitCode)
{
    if (exitCode == EC_KEY_CONT || exitCode == EC_KEY_QUIT)
        Close(exitCode);
}

void SubMenuAppC::OpenSubMenuDialog(GUI::DialogC* dialog)
{
    if (!dialog)
        return;
    ++m_lNested;
    AddDialog(m_lNested, dialog, true);
}

}  // namespace FWK

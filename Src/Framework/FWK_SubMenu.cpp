/*
 * Builds menus whose entries run stored actions. Plain entries and commands alike go through
 * place, which adds the item and files its action under the id that add returned; OnSelectionDone
 * looks the action up by the selected id. MenuStateC keeps the last selection in a temporary
 * archive, loaded when the menu is activated and stored when it is hidden. SubMenuAppC holds such
 * a menu together with the dialogs opened from it.
 */
#include "Framework/FWK_SubMenu.h"

#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "Framework/FWK_CommandFactory.h"
#include "Tokens/Framework.h"
#include "UTL_Log.h"

namespace FWK {

std::function<void()> RunCommand(unsigned long command)
{
    // The command number is captured by value, and the factory container is asked only when the
    // action runs.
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
    // A failed read leaves the menu's present selection alone.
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

SubMenuC::SubMenuC(MenuStateKeyT state, FormT form) : MenuDialogC(form), m_oState(this, 0, state) {}

SubMenuC::FormT SubMenuC::GraphicalForm()
{
    return CPI::HasProperty(CPI::PROP_GRAPHICAL_MENUS) ? FORM_TILES : FORM_LINES;
}

void SubMenuC::AddQuitKey() { SetFunctionKey(KEY_SHIFT_F6, FKDef(QUIT_TOK, this)); }

short SubMenuC::place(unsigned short text, unsigned long application, TileT tile,
                      std::function<void()> action)
{
    ItemT item;
    item.id = -1;
    item.token = text;
    item.application = application;
    if (HasTiles()) {
        // In a menu with tiles an entry without a picture is left out, and -1 tells the caller so.
        if (!tile.picture)
            return -1;
        item.bitmap = tile.picture;
        // A text given with the tile replaces the entry's own and is looked up under application
        // 0, not under that of the command.
        if (tile.text != CommandFactoryI::NO_TEXT) {
            item.token = tile.text;
            item.application = 0;
        }
    }
    const short id = add(std::move(item));
    m_mActions[id] = std::move(action);
    return id;
}

short SubMenuC::AddEntry(unsigned short text, std::function<void()> action, TileT tile)
{
    return place(text, 0, tile, std::move(action));
}

short SubMenuC::AddCommand(unsigned long command, TileT tile)
{
    const CommandFactoryI* const factory = CommandFactoryContainerC::Instance()->GetFactory(command);
    return factory && factory->GetMenuTok() != CommandFactoryI::NO_TEXT
               ? place(factory->GetMenuTok(), factory->GetApplId(), tile, RunCommand(command))
               : short(-1);
}

short SubMenuC::AddCommandWhenPossible(unsigned long command, TileT tile)
{
    const short id = AddCommand(command, tile);
    // An id of 0 or more means that AddCommand found the factory, so it is used here without a
    // test for null.
    if (id >= 0 && !CommandFactoryContainerC::Instance()->GetFactory(command)->SilentQueryCanExecute())
        DisableMenuItem(id);
    return id;
}

short SubMenuC::AddCommandAs(unsigned short text, unsigned long command)
{
    return CommandFactoryContainerC::Instance()->GetFactory(command) ? AddEntry(text, RunCommand(command))
                                                                     : short(-1);
}

void SubMenuC::OnSelectionDone()
{
    // The action may close this menu, and m_mActions goes with it: a copy is run.
    const auto found = m_mActions.find(GetSelected());
    if (found == m_mActions.end())
        return;
    const std::function<void()> action = found->second;
    action();
}

void SubMenuC::OnDialogActivated()
{
    // The selection is restored before the base class activates the dialog.
    m_oState.LoadLastSelected();
    MenuDialogC::OnDialogActivated();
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
    // Raised before use, so each nested dialog gets a number of its own.
    ++m_lNested;
    AddDialog(m_lNested, dialog, true);
}

}  // namespace FWK

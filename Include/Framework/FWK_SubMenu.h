#pragma once

#include <functional>
#include <map>

#include "Framework/FWK_CommandFactory.h"
#include "GUI_Application.h"
#include "GUI_MenuDialog.h"

namespace FWK {

/** Temporary-archive records that keep the chosen entry of each menu. */
enum MenuStateKeyT : unsigned long {
    MENU_STATE_PROG = 400,
    MENU_STATE_MANAGEMENT = 402,
    MENU_STATE_CONFIG = 403,
    MENU_STATE_CONFIG_SURVEY = 404,
    MENU_STATE_CONFIG_INSTRUMENT = 405,
    MENU_STATE_CONFIG_GENERAL = 406,
    MENU_STATE_TRANSFER = 407,
    MENU_STATE_STATUS = 408,
    MENU_STATE_USER = 409,
    MENU_STATE_UTILITIES = 410,
    MENU_STATE_TRANSFER_OBJECTS = 411,
    MENU_STATE_UPLOAD = 412,
    MENU_STATE_CONFIG_TANDEM = 417,
    MENU_STATE_STATUS_TANDEM = 418,
    MENU_STATE_STATUS_SURVEY = 420,
    MENU_STATE_IMPORT = 421,
    MENU_STATE_EXPORT = 422
};

/** Brings a menu back with the entry chosen last, until the instrument is switched off. */
class MenuStateC {
public:
    MenuStateC(GUI::MenuDialogC* menu, unsigned long application, unsigned long key);

    void LoadLastSelected() const;
    void StoreLastSelected() const;

    void SetArchiveKey(unsigned long key) { m_ulKey = key; }
    unsigned long GetArchiveKey() const { return m_ulKey; }
    unsigned long GetAppId() const { return m_ulApplication; }

private:
    GUI::MenuDialogC* m_poMenu;
    unsigned long m_ulApplication;
    unsigned long m_ulKey;
};

/** What an entry shows in a menu of tiles. Entries without a picture are left out there. */
struct TileT {
    int picture = 0;
    /** Words short enough for the tile; without them the tile has those of the line. */
    unsigned short text = CommandFactoryI::NO_TEXT;
};

/** Base of the menus: an entry carries what it does, and the chosen entry is remembered. */
class SubMenuC : public GUI::MenuDialogC {
public:
    void OnSelectionDone() override;
    void OnDialogActivated() override;
    void OnHide() override;
    /** Leads back to the main menu. */
    void OnSHF6Pressed() override;

    bool IsEmpty() const { return m_mActions.empty(); }

protected:
    explicit SubMenuC(MenuStateKeyT state, FormT form = FORM_LINES);

    /** The form of menus with pictures on this instrument. */
    static FormT GraphicalForm();

    /** The key that leads back to the main menu. */
    void AddQuitKey();

    /** These answer the id of the entry, -1 when it is left out. */
    short AddEntry(unsigned short text, std::function<void()> action, TileT tile = {});
    /** Adds an entry that runs the command, under the menu text of the command. It is left out while no
     * library offers the command. */
    short AddCommand(unsigned long command, TileT tile = {});
    /** The same; grey while the command cannot start. */
    short AddCommandWhenPossible(unsigned long command, TileT tile = {});
    /** The same under another text. */
    short AddCommandAs(unsigned short text, unsigned long command);

private:
    short place(unsigned short text, unsigned long application, TileT tile, std::function<void()> action);

    std::map<short, std::function<void()>> m_mActions;
    MenuStateC m_oState;
};

/** Base of the applications whose only content is a menu, with further menus on top of it. */
class SubMenuAppC : public GUI::ApplicationC {
public:
    /** When an application that was opened from the menu closes with CONT or QUIT, the menu closes too. */
    void OnPreviousAppClosed(long exitCode) override;

    /** Shows a dialog on top of the menu; null is ignored. */
    void OpenSubMenuDialog(GUI::DialogC* dialog);

protected:
    explicit SubMenuAppC(GUI::DialogC* menu);

private:
    long m_lNested = 0;
};

/** An action that runs a command. */
std::function<void()> RunCommand(unsigned long command);

/** An action that shows a menu of class Menu on top of the active application, when that is one of class App.
 */
template <class App, class Menu>
void OpenNestedMenu()
{
    if (auto* application = dynamic_cast<App*>(GUI::AppMgntC::GetActiveApp()))
        application->OpenSubMenuDialog(new Menu);
}

/** An action that makes an application of that class the active one. */
template <class App>
void StartApp()
{
    GUI::AppMgntC::SetActiveApp(new App);
}

/** The same as a command, for icons and keys. */
template <class App>
class StartAppCommandC : public UTL::CommandI {
public:
    StartAppCommandC() : CommandI(0, TYPE_FUNCTION) {}

    long Execute() override
    {
        StartApp<App>();
        return 0;
    }
};

}  // namespace FWK

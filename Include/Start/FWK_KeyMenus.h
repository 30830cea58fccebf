#pragma once

#include "Framework/FWK_ConfigCommand.h"
#include "Framework/FWK_SubMenu.h"

namespace FWK {

/** Opens the user menu, from anywhere (key USER). */
class UserKeyCommandC : public UTL::CommandI {
public:
    long Execute() override;
    /** Tells the user why not. */
    bool CanExecute() const override;
};

/** Opens the menu of the application programs, from anywhere (key PROG). */
class ProgKeyCommandC : public UTL::CommandI {
public:
    long Execute() override;
    /** Tells the user why not. */
    bool CanExecute() const override;
};

/** The commands that the user put into the menu of the key. */
class UserMenuC : public OBS::CommandC, public SubMenuC {
public:
    UserMenuC();
    ~UserMenuC() override;

    /** User menus that exist now. */
    static unsigned short GetInstanceCount();

    void OnSelectionDone() override;
    void OnF2Pressed() override;
    void OnF3Pressed() override;

private:
    /** Builds the menu anew: a command that could not run beside the closed application may be possible
     * now. */
    void OnApplicationClosed(unsigned short code, unsigned long type);

    ConfigMenuCommandC m_oCommands;
    OBS::ObserverC m_oCloseObserver{this, &UserMenuC::OnApplicationClosed};
};

/** Survey and the other built-in programs, then the add-on applications. */
class ProgMenuC : public SubMenuC {
public:
    ProgMenuC();
    ~ProgMenuC() override;

    /** Program menus that exist now. */
    static unsigned short GetInstanceCount();

    void OnSelectionDone() override;
    void OnSHF6Pressed() override;

protected:
    /** Adds a command under the index, and raises the index. A command that nobody has registered is left
     * out. */
    void AddMenuEntry(unsigned long commandId, short& index, bool enable);

private:
    void AddBuiltInPrograms(short& index);

    std::vector<unsigned long> m_vCommands;
};

class AppUserMenuC : public SubMenuAppC {
public:
    AppUserMenuC();
};

class AppProgMenuC : public SubMenuAppC {
public:
    AppProgMenuC();
};

}  // namespace FWK

/*
 * Opens and runs the menus behind the keys USER and PROG. The two key commands first ask mayOpen,
 * which refuses with a message or silently, and then make a new application around a fresh menu.
 * The user menu shows the commands of its slots and builds them anew when an application closes.
 * The program menu lists built-in programs first and then loaded applications, and remembers their
 * command numbers in the order of its items, so that a chosen item leads straight to its command.
 */
#include "Start/FWK_KeyMenus.h"

#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_CommandListing.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Framework/FWK_SystemState.h"
#include "Framework/MenuHelpers.h"
#include "GUI_Desktop.h"
#include "Start/FWK_AddOnApplications.h"
#include "Start/FWK_ConfigMenus.h"
#include "Start/FWK_StatusMenus.h"
#include "Tokens/Start.h"
#include "UTL_Log.h"

namespace FWK {

using CPI::HasProperty;

namespace {

// Programs of the sensor applications.
constexpr unsigned long CMD_PROGRAM_GNSS = 10069;
constexpr unsigned long CMD_PROGRAM_REDUCED_1 = 13000;
constexpr unsigned long CMD_PROGRAM_REDUCED_2 = 13050;

constexpr unsigned long CLASS_CONFIGURATION = 2;
constexpr unsigned long CLASSES_BUT_FUNCTIONS = 254;
constexpr unsigned long MOST_APPLICATIONS = 4;

// Numbers of living menu objects, raised in the constructors and lowered in the destructors;
// GetInstanceCount() hands them out.
unsigned short s_userMenus = 0;
unsigned short s_progMenus = 0;

// Returns false so that mayOpen can show the reason and give its answer in one statement.
bool refuse(unsigned long message)
{
    ShowMessage(MsgDefC(message));
    return false;
}

/** Programs that are damaged, or do not fit this instrument, are not loaded and missing in the menu. */
void TellNotLoaded()
{
    auto& manager = *CMN::CommonSystemAccessorC::getCommonLoader()->getAppLoadManager();
    for (const auto& [application, result] : manager.takeLeftOut())
        TellNotStarted(*application, result);
}

/** Whether the key USER or PROG may open its menu now. `further` is a condition of one key only; null for
 * none. */
bool mayOpen(unsigned long menu, bool (*further)())
{
    const auto running = [](unsigned long classes) {
        return GUI::AppMgntC::GetNumberOfRunningCmdTypes(classes, CommandListingC::Instance());
    };
    // The checks run from here downwards and the first that fails decides the message. If a
    // configuration runs among four applications, the user reads about the configuration. Edit
    // mode is refused without a message.
    if (SystemStateC::Instance()->IsGuiInEditMode())
        return false;
    if (running(CLASS_CONFIGURATION) > 0)
        return refuse(MSG_CONFIGURATION_RUNS);
    if (GUI::AppMgntC::IsAppRunning(CMD_CHECK_AND_ADJUST))
        return refuse(MSG_NOT_NOW);
    // With three such applications running the menu still opens; the fourth blocks it.
    if (running(CLASSES_BUT_FUNCTIONS) >= MOST_APPLICATIONS)
        return refuse(MSG_TOO_MANY_RUNNING);
    if ((further && !further()) || GUI::LockCmdExecuteC::IsLocked())
        return refuse(MSG_NOT_NOW);
    // If this very menu is already in front, the key does nothing and no message appears.
    return !GUI::AppMgntC::IsAppActive(menu);
}

}  // namespace

long UserKeyCommandC::Execute()
{
    GUI::AppMgntC::SetActiveApp(new AppUserMenuC);
    return 0;
}

bool UserKeyCommandC::CanExecute() const { return mayOpen(APP_USER_MENU, nullptr); }

long ProgKeyCommandC::Execute()
{
    GUI::AppMgntC::SetActiveApp(new AppProgMenuC);
    // Comes after the menu has been made active, so the messages about programs left out follow
    // the opening of the menu.
    TellNotLoaded();
    return 0;
}

bool ProgKeyCommandC::CanExecute() const
{
    // The lambda captures nothing, which is what lets it be passed as a plain function pointer.
    return mayOpen(APP_PROG_MENU, [] {
        return !GUI::AppMgntC::IsAppRunning(CMD_DATA_MANAGEMENT) &&
               !SystemStateC::Instance()->IsMeasurementRunning();
    });
}

// The set of commands is chosen by the sensor at work during construction and stays the same for
// the life of the menu.
UserMenuC::UserMenuC()
    : SubMenuC(MENU_STATE_USER),
      m_oCommands(IsTotalStation() ? SET_USER_MENU_TOTAL_STATION : SET_USER_MENU_GNSS, true)
{
    ++s_userMenus;
    if (!HasProperty(CPI::PROP_REDUCED_GNSS))
        SetFunctionKey(KEY_F2, FKDef(CONF_TOK, this));
    SetFunctionKey(KEY_F3, FKDef(STATUS_KEY_TOK, this));
    SetMenuCaption(*this);
    SetConfigSetTitle(*this, USER_TITLE_TOK);
    SetHelpTok(HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY) ? REDUCED_USER_MENU_HELP_TOK : USER_MENU_HELP_TOK);
    m_oCommands.BuildMenu(*this);
    m_oCloseObserver.Attach(GUI::AppMgntC::GetAppCloseSubject());
}

// The items must be cleared first, because BuildMenu would otherwise add the commands to those
// already shown.
void UserMenuC::OnApplicationClosed(unsigned short, unsigned long)
{
    ClearItems();
    m_oCommands.BuildMenu(*this);
}

UserMenuC::~UserMenuC() { --s_userMenus; }

unsigned short UserMenuC::GetInstanceCount() { return s_userMenus; }

void UserMenuC::OnSelectionDone()
{
    const short slot = GetSelected();
    // Only slots from 0 to SLOTS - 1 have a command number to ask for; any other selection is
    // ignored.
    if (slot < 0 || slot >= ConfigCommandC::SLOTS)
        return;
    const auto command =
        CommandFactoryContainerC::Instance()->CreateCommandObject(m_oCommands.GetCommandId(slot));
    // Whether the command may run is asked again at the moment of choice, since the state can have
    // changed after the menu was built.
    if (!command || !command->CanExecute())
        return;
    command->Execute();
    // A function has done its work, and the menu closes. A command that opened a page comes back to the menu.
    if (command->GetCommandType() == UTL::CommandI::TYPE_FUNCTION &&
        GUI::AppMgntC::IsAppActive(APP_USER_MENU))
        Close(EC_KEY_CONT);
}

void UserMenuC::OnF2Pressed() { StartApp<AppConfigureSubMenuC>(); }

void UserMenuC::OnF3Pressed()
{
    if (HasProperty(CPI::PROP_SECOND_BRAND))
        CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_STATUS_SYSTEM_INFO);
    else
        StartApp<AppStatusSubMenuC>();
}

ProgMenuC::ProgMenuC() : SubMenuC(MENU_STATE_PROG)
{
    const GUI::HourGlasC hourglass;
    ++s_progMenus;
    SetFunctionKey(KEY_SHIFT_F6, FKDef(QUIT_TOK, this));
    SetMenuCaption(*this);
    SetTitleTok(PROGRAMS_TITLE_TOK);
    SetHelpTok(PROGRAMS_MENU_HELP_TOK);

    // Number of the next item, handed on by reference. It equals the size of m_vCommands after
    // each successful entry.
    short index = 0;
    AddBuiltInPrograms(index);
    std::vector<BSS::UTI::SmartPtrC<LOD::APP::ApplicationC>> loaded;
    UTL_CHECK(CMN::CommonSystemAccessorC::getCommonLoader()->getAppLoadManager()->getLoadedApps(loaded) == 0);
    // Both ends belong to the hidden range: 14000 and 14099 are left out, 13999 and 14100 can
    // appear.
    constexpr unsigned long FIRST_HIDDEN = 14000;
    constexpr unsigned long LAST_HIDDEN = 14099;
    for (const auto& application : loaded) {
        const unsigned long id = application->getAppId();
        // A loaded application whose number is already in the list, for example as a built-in
        // program, is not shown a second time.
        const bool isListed = std::ranges::find(m_vCommands, id) != m_vCommands.end();
        if (application->getType() != LOD::APP::DescriptionT::TYPE_LIBRARY && !isListed &&
            (id < FIRST_HIDDEN || id > LAST_HIDDEN))
            AddMenuEntry(id, index, true);
    }
    if (index == 0)
        ShowMsgTok(NO_PROGRAMS_TOK);
}

ProgMenuC::~ProgMenuC() { --s_progMenus; }

unsigned short ProgMenuC::GetInstanceCount() { return s_progMenus; }

// The survey comes first, except on the reduced GNSS instrument. There it is held back and follows
// the two reduced programs if GNSS is at work.
void ProgMenuC::AddBuiltInPrograms(short& index)
{
    const bool reduced = HasProperty(CPI::PROP_REDUCED_GNSS);
    const auto add = [this, &index](std::initializer_list<unsigned long> commands) {
        for (const unsigned long command : commands)
            AddMenuEntry(command, index, true);
    };
    if (!reduced)
        add({CMD_SURVEY});
    // The inner if needs its own else. Without it the last else would belong to the inner
    // condition and no longer to IsGnss().
    if (IsGnss())
        if (reduced)
            add({CMD_PROGRAM_REDUCED_1, CMD_PROGRAM_REDUCED_2, CMD_SURVEY});
        else
            add({CMD_PROGRAM_GNSS});
    else if (IsTotalStation() && !HasProperty(CPI::PROP_PLAIN_EDITION))
        add({CMD_SETUP});
}

// A command without a factory, or an item that did not get the expected number, is skipped without
// raising the index. Item n therefore stays tied to m_vCommands[n].
void ProgMenuC::AddMenuEntry(unsigned long commandId, short& index, bool enable)
{
    const CommandFactoryI* const factory = CommandFactoryContainerC::Instance()->GetFactory(commandId);
    if (!factory || !UTL_CHECK(AddItemTok(factory->GetMenuTok(), factory->GetApplId(), index) == index))
        return;
    UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "Menu %d -> %d\n", index,
                             factory->GetApplId());
    // A disabled program is still recorded below, otherwise the items after it would start the
    // wrong commands.
    if (!enable || !factory->SilentQueryCanExecute())
        DisableMenuItem(index);
    m_vCommands.push_back(commandId);
    ++index;
}

void ProgMenuC::OnSelectionDone()
{
    // The cast turns a negative selection such as -1 into a huge number, so the one comparison
    // below catches both ends.
    const auto chosen = static_cast<size_t>(GetSelected());
    if (chosen < m_vCommands.size())
        CommandFactoryContainerC::Instance()->ExecuteCommand(m_vCommands[chosen]);
}

void ProgMenuC::OnSHF6Pressed()
{
    constexpr long ONLY_THIS_MENU = -1;
    Close(ONLY_THIS_MENU);
}

// The type set here is what mayOpen and UserMenuC::OnSelectionDone look for when they ask whether
// the user menu is active.
AppUserMenuC::AppUserMenuC() : SubMenuAppC(new UserMenuC) { SetType(APP_USER_MENU); }

AppProgMenuC::AppProgMenuC() : SubMenuAppC(new ProgMenuC) { SetType(APP_PROG_MENU); }

}  // namespace FWK

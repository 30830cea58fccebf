/*
 * Holds the commands that the user menu and the hotkeys carry, one per slot. The slots come from a
 * stored record or, failing that, from factory lists chosen by sensor and instrument properties.
 * BuildMenu turns them into menu entries and UpdateHotkeys hands them to the desktop. Ids whose
 * program is not registered are set aside on loading and written back on saving, so the user's
 * choice is not lost.
 */
#include "Framework/FWK_ConfigCommand.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Sensor.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "GUI_Desktop.h"
#include "GUI_MenuDialog.h"
#include "Tokens/Framework.h"

#include <algorithm>

namespace FWK {

namespace {

// The menu shows these first slots, although the same class has room for the twelve hotkeys of a
// total station.
constexpr int MENU_SLOTS = 9;
// The factory hotkeys of a total station fill keys 0 to 11, so this index comes right after them.
constexpr int EXTRA_HOTKEY = 12;

void DoNothing() {}

// Gives the empty slot a factory of its own, so that IsOffered accepts CMD_NOTHING and BuildMenu
// can show a gap as a disabled entry.
FunctionCommandFactoryC<DoNothing, CMD_NOTHING, NO_COMMAND_TOK, NO_COMMAND_MENU_TOK> s_nothing;

using ListT = std::array<unsigned long, ConfigCommandC::SLOTS>;

// The numbers without a name belong to programs that the sensor applications bring.
constexpr ListT USER_MENU_TOTAL_STATION = {
    CMD_JOBS, CMD_DATA_MANAGEMENT, 234, 207, 3, 11, CMD_IMPORT, CMD_EXPORT, CMD_CONFIG_HOTKEYS_USER_MENU};
constexpr ListT USER_MENU_JOBS_ONLY = {CMD_CONFIG_LIGHTS_BEEPS,
                                       CMD_INSTRUMENT_OPTIONS,
                                       CMD_JOBS,
                                       234,
                                       CMD_CHECK_AND_ADJUST,
                                       CMD_EXPORT,
                                       CMD_CONFIG_INTERFACES,
                                       CMD_CONFIG_UNITS_FORMATS,
                                       CMD_STATUS_BATTERY};
constexpr ListT USER_MENU_GNSS = {
    CMD_JOBS,   CMD_DATA_MANAGEMENT,         CMD_SURVEY, 10005, 10030, 10020, CMD_IMPORT,
    CMD_EXPORT, CMD_CONFIG_HOTKEYS_USER_MENU};
constexpr ListT USER_MENU_SECOND_BRAND = {
    CMD_JOBS,   CMD_DATA_MANAGEMENT, CMD_SURVEY, 10005, CMD_STATUS_SATELLITES, CMD_STATUS_POSITION,
    CMD_IMPORT, CMD_EXPORT};
constexpr ListT HOTKEYS_TOTAL_STATION = {CMD_FREE_CODE,
                                         CMD_DATA_MANAGEMENT,
                                         CMD_REFLECTORS,
                                         1,
                                         20,
                                         26,
                                         CMD_STANDARD_FREE_CODE,
                                         CMD_DATA_LOG,
                                         414,
                                         29,
                                         CMD_CONFIG_LIGHTS_BEEPS,
                                         CMD_INSTRUMENT_OPTIONS};
constexpr ListT HOTKEYS_GNSS = {CMD_FREE_CODE,         CMD_DATA_MANAGEMENT, CMD_STATUS_SATELLITES,
                                CMD_STATUS_POSITION,   CMD_STATUS_BATTERY,  CMD_TOGGLE_TOUCH_SCREEN,
                                CMD_STANDARD_FREE_CODE};
// Slots that a list leaves out are zero, here all of them. CMD_NOTHING has to be 0 for this to
// mean empty, and for the test of m_aMissing in SaveConfigCommandDef.
constexpr ListT NO_COMMANDS = {};

const ListT& FactoryUserMenu()
{
    if (IsTotalStation()) {
        return CPI::HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY) ? USER_MENU_JOBS_ONLY
                                                                : USER_MENU_TOTAL_STATION;
    }
    return CPI::HasProperty(CPI::PROP_SECOND_BRAND) ? USER_MENU_SECOND_BRAND : USER_MENU_GNSS;
}

const ListT& FactoryHotkeys()
{
    if (IsTotalStation())
        return HOTKEYS_TOTAL_STATION;
    return CPI::HasProperty(CPI::PROP_SECOND_BRAND) ? NO_COMMANDS : HOTKEYS_GNSS;
}

StringC MenuText(unsigned long commandId)
{
    const auto* registry = CommandFactoryContainerC::Instance();
    unsigned short token = registry->GetMenuTok(commandId);
    // The command stays the same on these instruments; it just gets another menu text.
    if (token == LIGHTS_BEEPS_MENU_TOK && CPI::HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY))
        token = LIGHTS_MENU_TOK;
    return StringC(registry->GetApplicationId(commandId), token);
}

bool IsOffered(unsigned long commandId)
{
    return CommandFactoryContainerC::Instance()->GetFactory(commandId);
}

// Creates the command merely to get at its tester and drops it again without executing it. A
// command without a tester can run.
bool CanRunNow(unsigned long commandId)
{
    const auto command = CommandFactoryContainerC::Instance()->CreateCommandObject(commandId);
    const auto tester = command ? command->CreateExecuteTester() : nullptr;
    // The question is asked while a menu is being built, so a refusal must not bring up a message.
    if (tester)
        tester->SetMessagesDisabled(true);
    return command && (!tester || tester->CanExecute());
}

/** Total stations may have one more hotkey. It works as F1 until the user chooses a command for it. */
void BindExtraHotkey()
{
    auto* configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    if (!configurator || !configurator->getSensorTypeProperties()->hasAdditionalHotkey())
        return;
    unsigned long command = CMD_PRESS_F1;
    CPI::ConfigSetArchiveC archive(0, SET_EXTRA_HOTKEY);
    // If nothing was loaded, the F1 default set above stays.
    if (archive.Load())
        archive >> command;
    GUI::DesktopC::Instance()->SetHotkeyCommand(EXTRA_HOTKEY, command);
}

}  // namespace

ConfigCommandC::ConfigCommandC(unsigned long record, bool load) : m_ulRecord(record)
{
    if (load)
        LoadConfigCommandDef();
}

bool ConfigCommandC::LoadConfigCommandDef(const CCF::ConfigSetProxyPtrT& proxy)
{
    CPI::ConfigSetArchiveC archive(0, m_ulRecord);
    archive.SetConfigSetProxy(proxy);
    // On these instruments the total station menu cannot be changed: a stored record is passed
    // over and the factory list used.
    const bool fixed =
        m_ulRecord == SET_USER_MENU_TOTAL_STATION && CPI::HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY);
    if (fixed || !archive.Load())
        return LoadFactoryDefaults();
    for (int slot = 0; slot < SLOTS; ++slot) {
        unsigned long command = CMD_NOTHING;
        archive >> command;
        // Suppose slot 3 holds 10005 and that program is not registered. Then m_aCommands[3]
        // becomes CMD_NOTHING and m_aMissing[3] becomes 10005. At most one of the two is set for a
        // slot.
        const bool isOffered = IsOffered(command);
        m_aCommands[slot] = isOffered ? command : CMD_NOTHING;
        m_aMissing[slot] = isOffered ? CMD_NOTHING : command;
    }
    return true;
}

bool ConfigCommandC::SaveConfigCommandDef(const CCF::ConfigSetProxyPtrT& proxy) const
{
    CPI::ConfigSetArchiveC archive(0, m_ulRecord);
    archive.SetConfigSetProxy(proxy);
    if (!archive.SetVersionNumber(1))
        return false;
    // A missing id takes precedence over the empty command in its slot, so 10005 from such a slot
    // is stored again and works once its program is registered.
    for (int slot = 0; slot < SLOTS; ++slot)
        archive << (m_aMissing[slot] ? m_aMissing[slot] : m_aCommands[slot]);
    return archive.Store();
}

bool ConfigCommandC::LoadFactoryDefaults()
{
    // Ids left from an earlier load would otherwise be saved in place of the defaults.
    m_aMissing = {};
    switch (m_ulRecord) {
    case SET_USER_MENU_TOTAL_STATION:
    case SET_USER_MENU_GNSS:
        // Programs that this instrument lacks leave no gap, so that each entry has the key of its slot.
        m_aCommands = NO_COMMANDS;
        // If 10005 is not registered, 10030 moves from slot 4 of USER_MENU_GNSS to slot 3 and the
        // rest follow. The array was cleared first, so the freed slots at the end are empty.
        std::ranges::copy_if(FactoryUserMenu(), m_aCommands.begin(), IsOffered);
        return true;
    case SET_HOTKEYS_TOTAL_STATION:
    case SET_HOTKEYS_GNSS:
        // Hotkeys are not closed up as the menu is, because a missing program must not move the
        // other commands to different keys.
        m_aCommands = FactoryHotkeys();
        return true;
    default:
        // Other records have no factory list, and m_aCommands keeps its contents.
        return false;
    }
}

void ConfigMenuCommandC::BuildMenu(GUI::MenuDialogC& menu) const
{
    // Empty slots at the end are cut off, those in between stay. With commands in slots 0, 1 and
    // 4, used ends at 5 and slots 2 and 3 appear as disabled entries.
    int used = MENU_SLOTS;
    while (used > 0 && GetCommandId(used - 1) == CMD_NOTHING)
        --used;
    for (int slot = 0; slot < used; ++slot) {
        const unsigned long command = GetCommandId(slot);
        if (!IsOffered(command))
            continue;
        const StringC text = MenuText(command);
        // The slot number serves as the item's id, so a chosen item leads straight back to its
        // slot even when an earlier one was skipped.
        menu.AddItemStr(text, short(slot));
        if (command == CMD_NOTHING || text.IsEmpty() || !CanRunNow(command))
            menu.DisableMenuItem(short(slot));
    }
    if (used == 0)
        menu.ShowMsgTok(EMPTY_USER_MENU_TOK);
}

// Empty slots are passed on as well, so that a key whose command was taken away is updated too.
void ConfigHotkeyCommandC::UpdateHotkeys() const
{
    for (int key = 0; key < SLOTS; ++key)
        GUI::DesktopC::Instance()->SetHotkeyCommand(key, GetCommandId(key));
}

void BindHotkeys()
{
    // The temporary object loads its record in the constructor and is needed no longer than this
    // statement.
    ConfigHotkeyCommandC(IsTotalStation() ? SET_HOTKEYS_TOTAL_STATION : SET_HOTKEYS_GNSS, true)
        .UpdateHotkeys();
    if (IsTotalStation())
        BindExtraHotkey();
}

}  // namespace FWK

/*
 * Lets the user assign commands to the hotkeys, to the hotkeys with shift and to the entries of
 * the user menu. The choices come from the registered command factories, filtered and sorted by
 * name, and each line reads and writes one slot of a command table in the model. An extra hotkey,
 * where the instrument has one, is kept in an archive record of its own beside the two tables. The
 * controller can also put back the factory defaults, which changes the model and refreshes the
 * page without storing.
 */
#include "Configure/FWK_ConfigMenuHotkeys.h"

#include "CommandPicker.h"
#include "Framework/FWK_HWOptionsCmd.h"
#include "Framework/FWK_Sensor.h"
#include "Settings/FWK_PageFactory.h"
#include "Settings/FWK_SettingsPage.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "Tokens/Configure.h"
#include "UTL_Names.h"

namespace FWK {

using CPI::HasProperty;

namespace {

const SettingsPageFactoryC<ConfigMenuHotkeysControllerC, CTL_CONFIG_HOTKEYS_USER_MENU,
                           CMD_CONFIG_HOTKEYS_USER_MENU, MENU_HOTKEYS_TOK>
    s_page;

bool HasExtraHotkey()
{
    const auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    return configurator && CCF::SensorTypePropertiesC().hasAdditionalHotkey();
}

// Keys that press a function key

template <FncKeys key>
class FunctionKeyPressC : public UTL::CommandI {
public:
    // The key is looked up at the moment of execution, so the command acts on whatever the desktop
    // has defined for it just then. Without a definition, an active state or a receiver, nothing
    // is pressed, and the result is 0 all the same.
    long Execute() override
    {
        const FKDef* const definition = GUI::DesktopC::Instance()->FKDefinitionGet(key);
        if (definition && definition->active && definition->receiver)
            definition->receiver->press(key);
        return 0;
    }
};

template <FncKeys key, unsigned long commandId, unsigned short text>
using FunctionKeyFactoryT = CommandFactoryC<FunctionKeyPressC<key>, commandId, 0, text, text>;

const FunctionKeyFactoryT<KEY_F1, CMD_PRESS_F1, PRESS_F1_TOK> s_pressF1;
const FunctionKeyFactoryT<KEY_F2, CMD_PRESS_F2, PRESS_F2_TOK> s_pressF2;
const FunctionKeyFactoryT<KEY_F3, CMD_PRESS_F3, PRESS_F3_TOK> s_pressF3;
const FunctionKeyFactoryT<KEY_F4, CMD_PRESS_F4, PRESS_F4_TOK> s_pressF4;
const FunctionKeyFactoryT<KEY_F5, CMD_PRESS_F5, PRESS_F5_TOK> s_pressF5;
const FunctionKeyFactoryT<KEY_F6, CMD_PRESS_F6, PRESS_F6_TOK> s_pressF6;

// The commands

/** Further commands of status, management and transfer have numbers between these. They have menus of their
 * own and are not offered here. */
constexpr unsigned long LAST_COMMAND = 760;
constexpr unsigned long FIRST_PROGRAM = 10000;

bool IsAssignable(unsigned long id, bool functionKeys)
{
    // The range test needs the ids from CMD_PRESS_F1 to CMD_PRESS_F6 to be consecutive, with no
    // other command between them.
    const bool isFunctionKey = id >= CMD_PRESS_F1 && id <= CMD_PRESS_F6;
    // Both limits are included: 760 and 10000 pass this first test, 761 and 9999 do not. The
    // function key commands are further held back when `functionKeys` is false, as for the user
    // menu.
    return (id <= LAST_COMMAND || id >= FIRST_PROGRAM) && (functionKeys || !isFunctionKey) &&
           HWOptionsCmdC::IsOffered(id);
}

/** By their texts, the empty command first. */
std::vector<CommandT> AssignableCommands(bool functionKeys)
{
    std::vector<CommandT> commands;
    for (const auto& [id, factory] : CommandFactoryContainerC::Instance()->GetFactoryVector())
        if (IsAssignable(id, functionKeys) && factory->IsAvailable() &&
            factory->GetListTok() != CommandFactoryI::NO_TEXT)
            commands.push_back({id, StringC(factory->GetApplId(), factory->GetListTok())});
    // Testing b first makes the empty command come before every other one, yet not before itself.
    // std::ranges::sort needs that, as an element must not be less than itself.
    std::ranges::sort(commands, [](const CommandT& a, const CommandT& b) {
        return b.id != CMD_NOTHING && (a.id == CMD_NOTHING || UTL::IsNameBefore(a.text, b.text));
    });
    return commands;
}

// The pages

/** A line for each key or entry, with all commands to choose from. */
class CommandsPageC : public SettingsPageC<ConfigMenuHotkeysModelC> {
public:
    /** The title is that of the list of commands. */
    CommandsPageC(ConfigMenuHotkeysModelC* model, unsigned short title, short colonPosition,
                  bool functionKeys)
        : SettingsPageC(model), m_unTitle(title), m_vCommands(AssignableCommands(functionKeys))
    {
        SetColonPosLong(colonPosition);
        SetHelpTok(title == USER_MENU_TAB_TOK ? USER_MENU_CHOICE_HELP_TOK : HOT_KEYS_HELP_TOK);
    }

    /** The last lines, as many as `fixed` says, cannot be changed. */
    void AddCommands(ConfigCommandC& commands, int firstSlot, std::span<const unsigned short> labels,
                     std::size_t fixed = 0)
    {
        // The lambdas of each line keep a reference to `commands` but a copy of `slot`, so the
        // table must outlive the page's use of it while every line keeps its own number.
        for (std::size_t i = 0; i < labels.size(); ++i) {
            const int slot = firstSlot + static_cast<int>(i);
            GUI::ComboLineCtrlC* const line = AddCommand(
                labels[i], [&commands, slot] { return commands.GetCommandId(slot); },
                [&commands, slot](unsigned long id) { commands.SetCommandId(slot, id); });
            // With six labels and `fixed` at 2, the lines at i = 4 and 5 are disabled; with
            // `fixed` at 0 the condition does not hold for any line.
            if (i + fixed >= labels.size())
                line->SetCtrlState(GUI::BaseCtrlC::CS_Disabled);
        }
    }

    GUI::ComboLineCtrlC* AddCommand(unsigned short label, std::function<unsigned long()> get,
                                    std::function<void(unsigned long)> set);

private:
    unsigned short m_unTitle;
    std::vector<CommandT> m_vCommands;
};

/** A command that is not offered stays until the user chooses another one. */
GUI::ComboLineCtrlC* CommandsPageC::AddCommand(unsigned short label, std::function<unsigned long()> get,
                                               std::function<void(unsigned long)> set)
{
    GUI::ComboLineCtrlC* const line = AddLine(GUI::IC_ComboBox, label);
    auto* const box = new CmdComboBoxDynCtrlC(m_vCommands, m_unTitle);
    line->SetInputCtrl(box, GUI::IC_ComboBoxDyn);
    if (!HasProperty(CPI::PROP_CHANGE_HOTKEYS))
        line->SetCtrlState(GUI::BaseCtrlC::CS_Disabled);
    AddField(
        [box, get] {
            // If the stored command is not in the list, the box is reset rather than moved to a
            // wrong entry.
            if (!box->GetCommands().GoToCommand(get()))
                box->GetCommands().Reset(false);
            // Clears the mark after the box has been set by the program. The other lambda writes
            // only marked boxes, so a line the user has not touched cannot overwrite its slot, not
            // even one whose command is missing from the list.
            box->SetChangedByUser(false);
        },
        [box, set] {
            if (box->GetChangedByUser())
                set(box->GetCommands().GetCommandId());
        });
    return line;
}

constexpr unsigned short HOTKEYS[] = {HOTKEY_F7_TOK,  HOTKEY_F8_TOK,  HOTKEY_F9_TOK,
                                      HOTKEY_F10_TOK, HOTKEY_F11_TOK, HOTKEY_F12_TOK};
constexpr unsigned short MENU_ENTRIES[] = {USER_ENTRY_1_TOK, USER_ENTRY_2_TOK, USER_ENTRY_3_TOK,
                                           USER_ENTRY_4_TOK, USER_ENTRY_5_TOK, USER_ENTRY_6_TOK,
                                           USER_ENTRY_7_TOK, USER_ENTRY_8_TOK, USER_ENTRY_9_TOK};
constexpr short HOTKEY_COLON = 50;
constexpr short MENU_COLON = 24;

CommandsPageC* NewHotkeysPage(ConfigMenuHotkeysModelC* model)
{
    auto* const page = new CommandsPageC(model, HOTKEYS_TAB_TOK, HOTKEY_COLON, true);
    page->AddCommands(model->GetHotkeys(), 0, HOTKEYS);
    if (HasExtraHotkey()) {
        // This line bypasses the command table and goes to the model's own value, since the extra
        // hotkey has no slot there.
        page->AddCommand(
            EXTRA_HOTKEY_TOK, [model] { return model->GetExtraHotkey(); },
            [model](unsigned long id) { model->SetExtraHotkey(id); });
    }
    return page;
}

CommandsPageC* NewShiftHotkeysPage(ConfigMenuHotkeysModelC* model)
{
    auto* const page = new CommandsPageC(model, HOTKEYS_TAB_TOK, HOTKEY_COLON, true);
    // On a total station the last two keys always have lights and instrument options.
    const std::size_t fixed = IsTotalStation() ? 2 : 0;
    // The keys with shift follow the plain ones in the same table, so F7 to F12 use slots 6 to 11
    // here and 0 to 5 on the other page. With `fixed` at 2, slots 10 and 11 are locked. Another
    // entry in HOTKEYS would shift all slots with shift.
    page->AddCommands(model->GetHotkeys(), int(std::size(HOTKEYS)), HOTKEYS, fixed);
    return page;
}

CommandsPageC* NewUserMenuPage(ConfigMenuHotkeysModelC* model)
{
    auto* const page = new CommandsPageC(model, USER_MENU_TAB_TOK, MENU_COLON, false);
    page->AddCommands(model->GetUserMenu(), 0, MENU_ENTRIES);
    return page;
}

GUI::TabbedDialogC* NewPages(ConfigMenuHotkeysModelC* model)
{
    // Either property removes both hotkey pages, whatever the tests below say. The user menu does
    // not depend on it.
    const bool menuOnly = HasProperty(CPI::PROP_NO_HELP) || HasProperty(CPI::PROP_NO_HOTKEY_PAGES);
    auto* const pages = new GUI::TabbedDialogC;
    pages->SetCaptionTok(CONFIG_CAPTION_TOK);
    pages->SetTitleTok(MENU_HOTKEYS_TOK);
    if (!menuOnly && !HasProperty(CPI::PROP_SECOND_BRAND))
        pages->AddPage(NewHotkeysPage(model), HOTKEYS_TAB_TOK);
    if (!menuOnly && !HasProperty(CPI::PROP_REDUCED_GNSS))
        pages->AddPage(NewShiftHotkeysPage(model), SHIFT_HOTKEYS_TAB_TOK);
    if (!HasProperty(CPI::PROP_PLAIN_EDITION))
        pages->AddPage(NewUserMenuPage(model), USER_MENU_TAB_TOK);
    return pages;
}

}  // namespace

bool ConfigMenuHotkeysModelC::LoadConfigData()
{
    CPI::ConfigSetArchiveC record(0, SET_EXTRA_HOTKEY);
    record.SetConfigSetProxy(GetConfigSetProxy());
    // A record that cannot be loaded leaves the extra hotkey as it was and does not count as a
    // failure of the whole load.
    if (record.Load())
        record >> m_ExtraHotkey;
    // The result is kept in a variable so that the hotkeys are loaded even if the user menu fails.
    // Putting both calls into one && expression with the menu first would skip them.
    const bool menu = m_oUserMenu.LoadConfigCommandDef(GetConfigSetProxy());
    return m_oHotkeys.LoadConfigCommandDef(GetConfigSetProxy()) && menu;
}

bool ConfigMenuHotkeysModelC::StoreConfigData()
{
    // Unlike loading, this stops at the first failure: if the user menu cannot be saved, neither
    // the hotkeys nor the extra hotkey are written.
    if (!m_oUserMenu.SaveConfigCommandDef(GetConfigSetProxy()) ||
        !m_oHotkeys.SaveConfigCommandDef(GetConfigSetProxy()))
        return false;
    // Without the extra key there is nothing more to write, and that counts as success.
    if (!HasExtraHotkey())
        return true;
    CPI::ConfigSetArchiveC record(0, SET_EXTRA_HOTKEY);
    record.SetConfigSetProxy(GetConfigSetProxy());
    record.SetVersionNumber(1);
    record << m_ExtraHotkey;
    return record.Store();
}

void ConfigMenuHotkeysModelC::LoadFactoryDefaults()
{
    m_oUserMenu.LoadFactoryDefaults();
    m_oHotkeys.LoadFactoryDefaults();
    m_ExtraHotkey = CMD_PRESS_F1;
}

ConfigMenuHotkeysControllerC::ConfigMenuHotkeysControllerC()
{
    AddDialog(0, NewPages(&model()), true);
    if (!HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY))
        SetFunctionKey(KEY_F5, DEFAULTS_KEY_TOK);
}

void ConfigMenuHotkeysControllerC::OnF5Pressed()
{
    // The refresh has to follow the change of the model, as the lines fetch their commands from
    // there. It also clears their marks of user changes, so a choice made before F5 does not
    // overwrite the default.
    model().LoadFactoryDefaults();
    GetActiveDialog()->RefreshControls();
}

}  // namespace FWK

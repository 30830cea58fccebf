/*
 * Assigns commands to hotkeys and to the user menu, and checks the stored assignments by loading
 * them apart from the page. Commands are chosen from a list by typing their names, so the tests
 * also check that the names are unique and that the list leaves out what the instrument lacks. The
 * last test runs the commands that press function keys on an open page.
 */
#include "../../Settings/Test/ConfigTest.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ConfigCommand.h"

#include "GUI_Controller.h"

namespace FWK {

namespace {

/** From the page with all commands. */
class ConfigKeysTest : public ConfigTest {
protected:
    void chooseCommand(const StringC& key, const StringC& command)
    {
        openLine(key);
        driver.Type(command);
        driver.F(1);
        EXPECT_EQ(value(key), command);
    }
};

TEST_F(ConfigKeysTest, HotkeyStartsTheCommandThatWasChosen)
{
    start(CMD_CONFIG_HOTKEYS_USER_MENU);
    chooseCommand(L"F9", L"Calculator");
    driver.F(1);
    ConfigHotkeyCommandC hotkeys(SET_HOTKEYS_GNSS, true);
    // Keys are counted from 0, so F9 has index 2. Index 0 was not touched and keeps its command.
    EXPECT_EQ(hotkeys.GetCommandId(2), CMD_CALCULATOR);
    EXPECT_EQ(hotkeys.GetCommandId(0), CMD_FREE_CODE);

    start(CMD_CONFIG_HOTKEYS_USER_MENU);
    // F5 brings back the default commands, again stored only by F1.
    driver.F(5);
    EXPECT_EQ(value(L"F9"), L"Satellites");
    driver.F(1);
    // The object still holds what it loaded before the page was stored.
    hotkeys.LoadConfigCommandDef();
    EXPECT_EQ(hotkeys.GetCommandId(2), CMD_STATUS_SATELLITES);
}

/** The list is sorted: equal names would follow each other. */
TEST_F(ConfigTest, CommandsForKeysHaveNamesOfTheirOwn)
{
    start(CMD_CONFIG_HOTKEYS_USER_MENU);
    openLine(L"F7");
    for (int page = 0; page < 20; ++page) {
        const auto list = driver.Screen().list;
        ASSERT_TRUE(list);
        const auto same =
            std::ranges::adjacent_find(list->rows, {}, [](const auto& row) { return row.cells[0].text; });
        // The text after the check is only built when it fails, so the end of the rows is not read
        // when all names differ.
        EXPECT_EQ(same, list->rows.end()) << same->cells[0].text.ToNarrow();
        driver.Key(GUI::KEYCODE_PAGE_DOWN);
    }
}

TEST_F(ConfigTest, KeysGetOnlyCommandsThatTheInstrumentHas)
{
    start(CMD_CONFIG_HOTKEYS_USER_MENU);
    openLine(L"F7");
    for (const wchar_t* const missing : {L"Screen light", L"GNSS antenna"}) {
        driver.Type(missing);
        const auto list = *driver.Screen().list;
        const StringC marked = list.rows[std::size_t(list.selected)].cells[0].text;
        // Typing moves the mark to a fitting name. If the command were offered, the marked name
        // would begin with the typed text.
        EXPECT_NE(marked.Left(StringC(missing).GetLength()), missing);
    }
}

TEST_F(ConfigKeysTest, CommandThatIsNotOfferedStaysOnItsKey)
{
    ConfigMenuCommandC menu(SET_USER_MENU_GNSS, true);
    // The list does not offer this command, so it is stored directly.
    menu.SetCommandId(2, CMD_PRESS_F2);
    ASSERT_TRUE(menu.SaveConfigCommandDef());
    start(CMD_CONFIG_HOTKEYS_USER_MENU);
    driver.F(6);
    driver.F(6);
    // Changing the neighbouring key makes the page store the menu. Key 4 has index 3, and index 2
    // must come through unchanged.
    chooseCommand(L"4", L"Calculator");
    driver.F(1);
    menu.LoadConfigCommandDef();
    EXPECT_EQ(menu.GetCommandId(2), CMD_PRESS_F2);
    EXPECT_EQ(menu.GetCommandId(3), CMD_CALCULATOR);
}

TEST_F(ConfigTest, HotkeyPressesAFunctionKeyOfThePage)
{
    start(CMD_CONFIG_INSTRUMENT_ID);
    type(L"AB");
    // F5 replaces the typed AB by the default id.
    start(CMD_PRESS_F5);
    EXPECT_EQ(value(L"Instrument id"), L"0001");
    start(CMD_PRESS_F2);
    // F1 still reaches the page after F2 and closes it, which leaves no application open.
    start(CMD_PRESS_F1);
    EXPECT_EQ(GUI::AppMgntC::GetActiveApp(), nullptr);
}

}  // namespace

}  // namespace FWK

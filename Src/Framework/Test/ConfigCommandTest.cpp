/*
 * Checks which commands a configurable list of hotkeys or menu entries holds, depending on what
 * was stored and on the instrument's properties and platform. A list built with true reads its
 * entries, so a test that stores one builds a second list to see what comes back.
 */
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ConfigCommand.h"

#include "CPI_Properties.h"
#include "GUI_MenuDialog.h"
#include "InstrumentTest.h"

#include <algorithm>

namespace FWK {

namespace {

class ConfigCommandTest : public InstrumentTest {};

TEST_F(ConfigCommandTest, UnknownCommandsOfAStoredListBecomeEmpty)
{
    ConfigHotkeyCommandC list(SET_HOTKEYS_GNSS, false);
    list.SetCommandId(0, CMD_NOTHING);
    // Saving succeeds with a number that no command has; a list built afterwards shows CMD_NOTHING
    // in slot 1 instead of 59999.
    list.SetCommandId(1, 59999);
    ASSERT_TRUE(list.SaveConfigCommandDef());
    EXPECT_EQ(ConfigHotkeyCommandC(SET_HOTKEYS_GNSS, true).GetCommandId(1), CMD_NOTHING);
}

TEST_F(ConfigCommandTest, FactoryListsFollowTheInstrument)
{
    EXPECT_EQ(ConfigHotkeyCommandC(SET_HOTKEYS_GNSS, true).GetCommandId(2), CMD_STATUS_SATELLITES);
    EXPECT_EQ(ConfigMenuCommandC(SET_USER_MENU_GNSS, true).GetCommandId(0), CMD_JOBS);
    EXPECT_FALSE(ConfigCommandC(SET_CODING, false).LoadFactoryDefaults());

    // Nothing is stored in this test, so the property alone turns slot 2 from
    // CMD_STATUS_SATELLITES into CMD_NOTHING.
    instrument.setProperty(CPI::PROP_SECOND_BRAND, true);
    EXPECT_EQ(ConfigHotkeyCommandC(SET_HOTKEYS_GNSS, true).GetCommandId(2), CMD_NOTHING);

    GUI::SubSystemC::SetPlatform(GUI::SP_TPS);
    EXPECT_EQ(ConfigHotkeyCommandC(SET_HOTKEYS_TOTAL_STATION, true).GetCommandId(7), CMD_DATA_LOG);
}

/** The key of an entry is the number of its slot, whether the list was ever stored or not. */
TEST_F(ConfigCommandTest, UserMenuHasNoGapsForProgramsThatAreMissing)
{
    const ConfigMenuCommandC list(SET_USER_MENU_GNSS, true);
    EXPECT_EQ(list.GetCommandId(3), CMD_IMPORT);
    ASSERT_TRUE(list.SaveConfigCommandDef());
    GUI::MenuDialogC menu;
    // Built from a second list after the save above, so the six enabled items hold for the stored
    // form.
    ConfigMenuCommandC(SET_USER_MENU_GNSS, true).BuildMenu(menu);
    GUI::ScreenT screen;
    menu.writeTo(screen);
    ASSERT_EQ(screen.items.size(), 6U);
    EXPECT_TRUE(std::ranges::all_of(screen.items, [](const auto& item) { return item.enabled; }));
}

/** The instrument for jobs and export only has a fixed user menu. */
TEST_F(ConfigCommandTest, StoredUserMenuIsIgnoredWhereItIsFixed)
{
    GUI::SubSystemC::SetPlatform(GUI::SP_TPS);
    instrument.setProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY, true);
    ASSERT_TRUE(ConfigMenuCommandC(SET_USER_MENU_TOTAL_STATION, false).SaveConfigCommandDef());
    EXPECT_EQ(ConfigMenuCommandC(SET_USER_MENU_TOTAL_STATION, true).GetCommandId(0), CMD_CONFIG_LIGHTS_BEEPS);
}

}  // namespace

}  // namespace FWK

/*
 * Offers a test menu under CMD_TEST_MENU that leads to the status menu, the map view configuration
 * and two dialog samples. The constructor gives each entry a number, and OnSelectionDone reads it
 * back through GetSelected to choose what to open.
 */
#include "Start/FWK_TestMenu.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/MenuHelpers.h"
#include "GUI_MessageDialog.h"
#include "Map/FWK_MapViewConfig.h"
#include "Start/FWK_StatusMenus.h"
#include "Tokens/Start.h"
#include "Tools/DemoMenu.h"

namespace FWK {

namespace {

enum ItemT : short { ITEM_STATUS = 1, ITEM_MAP_VIEW, ITEM_DIALOG, ITEM_SAMPLES };

// Nothing refers to this object by name. Its construction registers the command, so it must stay
// although it looks idle.
const CommandFactoryC<StartAppCommandC<AppTestMenuC>, CMD_TEST_MENU> s_command;

}  // namespace

TestMenuC::TestMenuC()
{
    SetMenuCaption(*this);
    SetTitleTok(MAIN_MENU_TITLE_TOK);
    AddItemTok(MENU_STATUS_TOK, 0, ITEM_STATUS);
    AddItemStr("MapView Test", ITEM_MAP_VIEW);
    AddItemStr("Dialog Test", ITEM_DIALOG);
    AddItemStr("Sample Applications", ITEM_SAMPLES);
}

void TestMenuC::OnSelectionDone()
{
    // A selection that matches none of the four numbers does nothing.
    if (GetSelected() == ITEM_STATUS)
        StartApp<AppStatusSubMenuC>();
    else if (GetSelected() == ITEM_MAP_VIEW)
        StartController(new MVConfigControllerC, CMD_NOTHING);
    else if (GetSelected() == ITEM_DIALOG)
        OpenNestedMenu<AppTestMenuC, GUI::StartDialog>();
    else if (GetSelected() == ITEM_SAMPLES)
        OpenNestedMenu<AppTestMenuC, StartMenuDialog>();
}

AppTestMenuC::AppTestMenuC() : SubMenuAppC(new TestMenuC) {}

}  // namespace FWK

#include "Start/FWK_ManagementMenus.h"

#include "CPI_Properties.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/MenuHelpers.h"
#include "GUI_SubSystem.h"
#include "Start/FWK_GraphMenu.h"
#include "Tokens/Start.h"

namespace FWK {

using CPI::HasProperty;

ManagementSubMenuC::ManagementSubMenuC() : SubMenuC(MENU_STATE_MANAGEMENT, KEYS_QUIT)
{
    SetMenuCaption(*this);
    SetTitleTok(MANAGEMENT_TITLE_TOK);

    AddCommand(1, MENU_JOBS_TOK, CMD_JOBS);
    if (HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY))
        return;
    AddCommand(2, MENU_DATA_TOK, CMD_DATA_MANAGEMENT);
    if (HasProperty(CPI::PROP_CODELISTS))
        AddCommand(3, MENU_CODELISTS_TOK, CMD_CODELISTS);
    if (HasProperty(CPI::PROP_COORDINATE_SYSTEM_LINE))
        AddCommand(6, L_MENU_TRANSFER_COORD_SYS_TOK, CMD_COORDINATE_SYSTEMS);
    if (HasProperty(CPI::PROP_CONFIG_SETS_MENU))
        AddCommand(4, MENU_CONFIG_SETS_TOK, CMD_CONFIG_SETS);
    if (GUI::SubSystemC::GetPlatform() == GUI::SP_GPS)
        AddCommand(5, MENU_ANTENNAS_TOK, CMD_ANTENNAS);
    else if (GUI::SubSystemC::GetPlatform() == GUI::SP_TPS && HasProperty(CPI::PROP_REFLECTORS))
        AddOptionalCommand(5, MENU_REFLECTORS_TOK, CMD_REFLECTORS);
}

ExportImportSubMenuC::ExportImportSubMenuC() : SubMenuC(MENU_STATE_TRANSFER, KEYS_QUIT)
{
    SetCaptionTok(GUI::SubSystemC::GetPlatform() == GUI::SP_TPS ? TpsCaptionTok() : GNSS_CAPTION_TOK);
    SetTitleTok(TRANSFER_TITLE_TOK);

    AddCommand(1, MENU_EXPORT_TOK, CMD_EXPORT);
    if (HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY))
        return;
    AddCommand(2, MENU_IMPORT_TOK, CMD_IMPORT);
    if (!HasProperty(CPI::PROP_NO_HELP) && !HasProperty(CPI::PROP_NO_POINT_COPY))
        AddCommandByName(3, CMD_COPY_POINTS, MENU_COPY_POINTS_TOK);
}

AppManagementSubMenuC::AppManagementSubMenuC()
    : SubMenuAppC(NewMenu<GraphMenuManagementC, ManagementSubMenuC>())
{
}

AppTransferSubMenuC::AppTransferSubMenuC() : SubMenuAppC(NewMenu<GraphMenuConvertC, ExportImportSubMenuC>())
{
}

}  // namespace FWK

/*
 * Builds two submenus, one for managing jobs and related data, one for exporting, importing and
 * copying, and wraps each in an application that opens it. The work is done in the constructors:
 * each sets caption, title and help, then adds its commands one after another, asking the
 * properties and, for management, the sensor type. The choice is made once, at construction, so a
 * property that changes later has no effect on a menu already built.
 */
#include "Start/FWK_ManagementMenus.h"

#include "CPI_Properties.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Sensor.h"
#include "Framework/MenuHelpers.h"
#include "RSC_BitmapManager.h"
#include "Tokens/Start.h"

namespace FWK {

using CPI::HasProperty;
using PictureT = RSC::BitmapManagerC;

ManagementSubMenuC::ManagementSubMenuC() : SubMenuC(MENU_STATE_MANAGEMENT, GraphicalForm())
{
    AddQuitKey();
    SetMenuCaption(*this);
    SetTitleTok(MANAGEMENT_TITLE_TOK);
    SetHelpTok(HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY) ? REDUCED_MANAGE_MENU_HELP_TOK
                                                           : MANAGE_MENU_HELP_TOK);

    AddCommand(CMD_JOBS, {PictureT::MENU_JOB_MGMT});
    // With this property the menu ends here, with the jobs command alone. An entry that both forms
    // need must be added above this return.
    if (HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY))
        return;
    AddCommand(CMD_DATA_MANAGEMENT);
    if (HasProperty(CPI::PROP_CODELISTS))
        AddCommand(CMD_CODELISTS, {PictureT::MENU_CODELIST_MGMT});
    if (HasProperty(CPI::PROP_COORDINATE_SYSTEM_LINE))
        AddCommand(CMD_COORDINATE_SYSTEMS, {PictureT::MENU_COORD_SYS_MGMT, L_GMENU_MANAGE_COORD_SYS_TOK});
    if (HasProperty(CPI::PROP_CONFIG_SETS_MENU))
        AddCommand(CMD_CONFIG_SETS);
    // A total station gets its reflectors only with the property, and a sensor of neither type
    // gets no entry here.
    if (IsGnss())
        AddCommand(CMD_ANTENNAS);
    else if (IsTotalStation() && HasProperty(CPI::PROP_REFLECTORS))
        AddCommandAs(MENU_REFLECTORS_TOK, CMD_REFLECTORS);
}

ExportImportSubMenuC::ExportImportSubMenuC() : SubMenuC(MENU_STATE_TRANSFER, GraphicalForm())
{
    AddQuitKey();
    SetMenuCaption(*this);
    SetTitleTok(TRANSFER_TITLE_TOK);
    SetHelpTok(HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY) ? REDUCED_TRANSFER_MENU_HELP_TOK
                                                           : TRANSFER_MENU_HELP_TOK);

    AddCommand(CMD_EXPORT, {PictureT::MENU_EXPORT_JOB, L_GMENU_CONVERT_EXP_DATA_TOK});
    if (HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY))
        return;
    AddCommand(CMD_IMPORT, {PictureT::MENU_IMPORT_JOB, L_GMENU_CONVERT_IMP_ASCII_RSF_TOK});
    // Either property alone is enough to leave the copying out.
    if (!HasProperty(CPI::PROP_NO_HELP) && !HasProperty(CPI::PROP_NO_POINT_COPY))
        AddCommand(CMD_COPY_POINTS, {PictureT::MENU_COPY_BETW_JOBS, L_GMENU_CONVERT_COPY_PTS_TOK});
}

AppManagementSubMenuC::AppManagementSubMenuC() : SubMenuAppC(new ManagementSubMenuC) {}

AppTransferSubMenuC::AppTransferSubMenuC() : SubMenuAppC(new ExportImportSubMenuC) {}

}  // namespace FWK

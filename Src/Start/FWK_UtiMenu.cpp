/*
 * Builds the utilities menu and its submenus for transferring objects and for loading system
 * files. The constructors query the instrument's properties once and add only the entries that
 * fit, so a menu has to be built anew to show a changed property. In both submenus OnSelectionDone
 * checks the memory card first and passes the selection to SubMenuC only when the check succeeds.
 * The application classes at the end wrap the menus so that StartApp can open them.
 */
#include "Start/FWK_UtiMenu.h"

#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ExecuteTester.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Framework/MenuHelpers.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "RSC_BitmapManager.h"
#include "Tokens/Start.h"
#include "Tools/FWK_FileViewer.h"

namespace FWK {

using CPI::HasProperty;
using PictureT = RSC::BitmapManagerC;

namespace {

/** False when the user gives up. */
bool waitForCard()
{
    while (!(AppSystemInfoC::GetAvailableDevices() & AppSystemInfoC::MEM_Card))
        if (ShowMessage(MsgDefC(MSG_NO_MEMORY_DEVICE)) == GUI::MessageDialogC::MR_GIVE_UP)
            return false;
    return true;
}

}  // namespace

UtilitiesSubMenuC::UtilitiesSubMenuC() : SubMenuC(MENU_STATE_UTILITIES, GraphicalForm())
{
    AddQuitKey();
    SetMenuCaption(*this);
    SetTitleTok(UTILITIES_TITLE_TOK);
    SetHelpTok(TOOLS_MENU_HELP_TOK);

    AddCommand(CMD_FORMAT_MEMORY, {PictureT::MENU_FORMAT, L_GMENU_TOOLS_FORMAT_TOK});
    AddEntry(TRANSFER_OBJECTS_TITLE_TOK, StartApp<AppUtiTransferObjSubMenuC>,
             {PictureT::MENU_TRANSFER_OBJ, L_GMENU_TOOLS_TRANSFER_TOK});
    AddEntry(UPLOAD_TITLE_TOK, StartApp<AppUtiUploadSysFileSubMenuC>,
             {PictureT::MENU_SYSTEM_FILES, L_GMENU_TOOLS_SYS_FILES_TOK});
    if (!HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY)) {
        AddCommand(CMD_CALCULATOR, {PictureT::MENU_CALCULATOR});
        AddEntry(L_FV_APPLICATION_NAME_TOK, StartFileViewer, {PictureT::MENU_FILE_VIEWER});
    }
    const bool full = !HasProperty(CPI::PROP_NO_HELP);
    const bool twoModes = HasProperty(CPI::PROP_TWO_SENSOR_MODES) && IsTotalStation();
    // An instrument with PROP_NO_HELP gets this entry in any case. Otherwise it is left out for a
    // GNSS receiver and for a total station with two sensor modes, and a plain total station keeps
    // it.
    if (!full || (!IsGnss() && !twoModes))
        AddCommandAs(L_CHECK_AND_ADJUST_TOK, CMD_CHECK_AND_ADJUST);
    if (full && HasProperty(CPI::PROP_OFFICE_TRANSFER))
        AddCommand(CMD_FTP_CLIENT);
}

UtiTransferObjSubMenuC::UtiTransferObjSubMenuC() : SubMenuC(MENU_STATE_TRANSFER_OBJECTS)
{
    SetCaptionTok(TOOLS_CAPTION_TOK);
    SetTitleTok(TRANSFER_OBJECTS_TITLE_TOK);
    SetHelpTok(TRANSFER_OBJECTS_MENU_HELP_TOK);
    // Such an instrument gets this single entry, and none of the conditions below are looked at.
    if (HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY)) {
        AddCommand(CMD_TRANSFER_FORMAT_FILES);
        return;
    }
    const bool plain = HasProperty(CPI::PROP_PLAIN_EDITION);
    AddCommand(CMD_TRANSFER_CODELISTS);
    if (HasProperty(CPI::PROP_CONFIG_SETS))
        AddCommand(CMD_TRANSFER_CONFIG_SETS);
    if (!HasProperty(CPI::PROP_NO_HELP) && !plain && !HasProperty(CPI::PROP_NO_COORDINATE_SYSTEMS)) {
        AddCommand(CMD_TRANSFER_COORDINATE_SYSTEMS);
        AddCommand(CMD_TRANSFER_GEOID_FILES);
        AddCommand(CMD_TRANSFER_CSCS_FILES);
    }
    AddCommand(CMD_TRANSFER_FORMAT_FILES);
    if (HasProperty(CPI::PROP_VIEWER_ON_CARD) && HasProperty(CPI::PROP_TRANSFER_ANY_FILE))
        AddCommand(CMD_TRANSFER_JOBS);
    // AddCommand returns the item it has added, which is disabled at once: the entry is listed but
    // cannot be chosen.
    if (!plain)
        DisableMenuItem(AddCommand(CMD_TRANSFER_SYSTEM_RAM));
    // Leaves before the receiver settings and the FTP entry, so these need no test of their own
    // for this property.
    if (HasProperty(CPI::PROP_NO_HELP))
        return;
    // The comparison with 1 is false when nobody answers. A missing answer therefore adds no
    // receiver settings, while HasBluetoothIcon takes it for a 1.
    if (IsGnss() || HasProperty(CPI::PROP_TWO_SENSOR_MODES) || AskCommand(CMD_ASK_TANDEM) == 1)
        AddSettingsOfReceiver();
    if (HasProperty(CPI::PROP_REDUCED_GNSS) && HasProperty(CPI::PROP_OFFICE_TRANSFER))
        AddCommand(CMD_FTP_CLIENT);
}

// All entries here need coordinate systems. With PROP_REDUCED_GNSS but without PROP_NTRIP, for
// example, an edition that is not plain gets the antennas but neither GSM stations nor hosts. The
// PZ90 entry depends on GLONASS and not on the edition.
void UtiTransferObjSubMenuC::AddSettingsOfReceiver()
{
    const bool coordinates = !HasProperty(CPI::PROP_NO_COORDINATE_SYSTEMS);
    if (!HasProperty(CPI::PROP_PLAIN_EDITION) && coordinates) {
        if (!HasProperty(CPI::PROP_REDUCED_GNSS) || HasProperty(CPI::PROP_NTRIP)) {
            AddCommand(CMD_TRANSFER_GSM_STATIONS);
            AddCommand(CMD_TRANSFER_HOSTS);
        }
        AddCommand(CMD_TRANSFER_ANTENNAS);
    }
    if (HasProperty(CPI::PROP_GLONASS) && coordinates)
        AddCommand(CMD_TRANSFER_PZ90);
}

void UtiTransferObjSubMenuC::OnSelectionDone()
{
    // The submenu opens without a card. Only the choice of an entry needs one, and without it the
    // selection is dropped.
    if (MemoryCardExecTesterC().IsMemoryCardAvailable())
        SubMenuC::OnSelectionDone();
}

UtiUploadSysFileSubMenuC::UtiUploadSysFileSubMenuC() : SubMenuC(MENU_STATE_UPLOAD)
{
    SetCaptionTok(TOOLS_CAPTION_TOK);
    SetTitleTok(UPLOAD_TITLE_TOK);
    SetHelpTok(LOAD_MENU_HELP_TOK);
    if (CCF::SensorTypePropertiesC().isApplicationLoadingEnabled())
        AddCommand(CMD_UPLOAD_APPLICATIONS);
    AddCommand(CMD_UPLOAD_LANGUAGES);
    AddCommand(CMD_UPLOAD_FIRMWARE);
}

void UtiUploadSysFileSubMenuC::OnSelectionDone()
{
    // The order matters: a machine automation sensor passes on the first test and is never asked
    // for a card. For others, giving up in waitForCard drops the selection.
    if (CCF::SensorTypePropertiesC().isMachineAutomationSensor() || waitForCard())
        SubMenuC::OnSelectionDone();
}

AppUtilitiesSubMenuC::AppUtilitiesSubMenuC() : SubMenuAppC(new UtilitiesSubMenuC) {}

AppUtiTransferObjSubMenuC::AppUtiTransferObjSubMenuC() : SubMenuAppC(new UtiTransferObjSubMenuC) {}

AppUtiUploadSysFileSubMenuC::AppUtiUploadSysFileSubMenuC() : SubMenuAppC(new UtiUploadSysFileSubMenuC) {}

}  // namespace FWK

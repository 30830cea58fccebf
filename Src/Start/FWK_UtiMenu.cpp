#include "Start/FWK_UtiMenu.h"

#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ExecuteTester.h"
#include "Framework/FWK_Messages.h"
#include "Framework/MenuHelpers.h"
#include "GUI_SubSystem.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Start/FWK_GraphMenu.h"
#include "Tokens/Start.h"
#include "Tools/FWK_FileViewer.h"

namespace FWK {

using CPI::HasProperty;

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

UtilitiesSubMenuC::UtilitiesSubMenuC() : SubMenuC(MENU_STATE_UTILITIES, KEYS_QUIT)
{
    SetMenuCaption(*this);
    SetTitleTok(UTILITIES_TITLE_TOK);

    const bool full = !HasProperty(CPI::PROP_NO_HELP);
    AddCommand(1, L_FORMAT_MEMORY_DEVICE_TOK, CMD_FORMAT_MEMORY);
    AddEntry(2, L_TRANSFER_OBJECT_TOK, StartApp<AppUtiTransferObjSubMenuC>);
    AddEntry(4, L_UPLOAD_SYSTEM_FILES_TOK, StartApp<AppUtiUploadSysFileSubMenuC>);
    if (!HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY)) {
        AddCommand(5, L_CALCULATOR_TOK, CMD_CALCULATOR);
        AddEntry(6, L_FV_APPLICATION_NAME_TOK, StartFileViewer);
    }
    const bool twoModes =
        HasProperty(CPI::PROP_TWO_SENSOR_MODES) && AppSystemInfoC::GetInstrumentType() == GUI::SP_TPS;
    if (!full || (GUI::SubSystemC::GetPlatform() != GUI::SP_GPS && !twoModes))
        AddOptionalCommand(10, L_CHECK_AND_ADJUST_TOK, CMD_CHECK_AND_ADJUST);
    if (full && HasProperty(CPI::PROP_OFFICE_TRANSFER))
        AddCommand(3, L_OFFICE_TRANSFER_TOK, CMD_FTP_CLIENT);
}

UtiTransferObjSubMenuC::UtiTransferObjSubMenuC() : SubMenuC(MENU_STATE_TRANSFER_OBJECTS, KEYS_PLAIN)
{
    SetCaptionTok(TOOLS_CAPTION_TOK);
    SetTitleTok(TRANSFER_OBJECTS_TITLE_TOK);
    if (HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY)) {
        AddCommand(6, L_MENU_TRANSFER_FORMAT_FILE_TOK, CMD_TRANSFER_FORMAT_FILES);
        return;
    }
    const bool plain = HasProperty(CPI::PROP_PLAIN_EDITION);
    AddCommand(1, L_MENU_TRANSFER_CODELISTS_TOK, CMD_TRANSFER_CODELISTS);
    if (HasProperty(CPI::PROP_CONFIG_SETS))
        AddCommand(2, L_MENU_TRANSFER_CONFIG_SETS_TOK, CMD_TRANSFER_CONFIG_SETS);
    if (!HasProperty(CPI::PROP_NO_HELP) && !plain && !HasProperty(CPI::PROP_NO_COORDINATE_SYSTEMS)) {
        AddCommand(3, L_MENU_TRANSFER_COORD_SYS_TOK, CMD_TRANSFER_COORDINATE_SYSTEMS);
        AddCommand(4, L_MENU_TRANSFER_GEOID_FLD_FILE_TOK, CMD_TRANSFER_GEOID_FILES);
        AddCommand(5, L_MENU_TRANSFER_CSCS_FLD_FILE_TOK, CMD_TRANSFER_CSCS_FILES);
    }
    AddCommand(6, L_MENU_TRANSFER_FORMAT_FILE_TOK, CMD_TRANSFER_FORMAT_FILES);
    if (HasProperty(CPI::PROP_VIEWER_ON_CARD) && HasProperty(CPI::PROP_TRANSFER_ANY_FILE))
        AddCommand(7, L_MENU_TRANSFER_ANY_FILE_TOK, CMD_TRANSFER_JOBS);
    if (!plain) {
        AddCommand(8, L_MENU_TRANSFER_SYSTEM_RAM_TOK, CMD_TRANSFER_SYSTEM_RAM);
        DisableMenuItem(8);
    }
    if (HasProperty(CPI::PROP_NO_HELP))
        return;
    if (GUI::SubSystemC::GetPlatform() == GUI::SP_GPS || HasProperty(CPI::PROP_TWO_SENSOR_MODES) ||
        AskCommand(CMD_ASK_TANDEM) == 1)
        AddSettingsOfReceiver();
    if (HasProperty(CPI::PROP_REDUCED_GNSS) && HasProperty(CPI::PROP_OFFICE_TRANSFER))
        AddCommand(14, L_OFFICE_TRANSFER_TOK, CMD_FTP_CLIENT);
}

void UtiTransferObjSubMenuC::AddSettingsOfReceiver()
{
    const bool coordinates = !HasProperty(CPI::PROP_NO_COORDINATE_SYSTEMS);
    if (!HasProperty(CPI::PROP_PLAIN_EDITION) && coordinates) {
        if (!HasProperty(CPI::PROP_REDUCED_GNSS) || HasProperty(CPI::PROP_NTRIP)) {
            AddCommand(9, L_MENU_TRANSFER_MODEM_GSM_STNS_TOK, CMD_TRANSFER_GSM_STATIONS);
            AddCommand(10, L_MENU_TRANSFER_IP_HOSTS_TOK, CMD_TRANSFER_HOSTS);
        }
        AddCommand(11, L_MENU_TRANSFER_ANTENNA_REC_TOK, CMD_TRANSFER_ANTENNAS);
    }
    if (HasProperty(CPI::PROP_GLONASS) && coordinates)
        AddCommand(13, L_PZ90_TRANSFORMATION_TOK, CMD_TRANSFER_PZ90);
}

void UtiTransferObjSubMenuC::OnSelectionDone()
{
    if (MemoryCardExecTesterC().IsMemoryCardAvailable())
        SubMenuC::OnSelectionDone();
}

UtiUploadSysFileSubMenuC::UtiUploadSysFileSubMenuC() : SubMenuC(MENU_STATE_UPLOAD, KEYS_PLAIN)
{
    SetCaptionTok(TOOLS_CAPTION_TOK);
    SetTitleTok(UPLOAD_TITLE_TOK);
    if (CCF::SensorTypePropertiesC().isApplicationLoadingEnabled())
        AddCommand(1, L_MENU_UPLOAD_APP_PROGRAMS_TOK, CMD_UPLOAD_APPLICATIONS);
    AddCommand(2, L_MENU_UPLOAD_SYS_LANGUAGES_TOK, CMD_UPLOAD_LANGUAGES);
    AddCommand(3, L_MENU_UPLOAD_SYS_FIRMWARE_TOK, CMD_UPLOAD_FIRMWARE);
}

void UtiUploadSysFileSubMenuC::OnSelectionDone()
{
    if (CCF::SensorTypePropertiesC().isMachineAutomationSensor() || waitForCard())
        SubMenuC::OnSelectionDone();
}

AppUtilitiesSubMenuC::AppUtilitiesSubMenuC() : SubMenuAppC(NewMenu<GraphMenuUtilitiesC, UtilitiesSubMenuC>())
{
}

AppUtiTransferObjSubMenuC::AppUtiTransferObjSubMenuC() : SubMenuAppC(new UtiTransferObjSubMenuC) {}

AppUtiUploadSysFileSubMenuC::AppUtiUploadSysFileSubMenuC() : SubMenuAppC(new UtiUploadSysFileSubMenuC) {}

}  // namespace FWK

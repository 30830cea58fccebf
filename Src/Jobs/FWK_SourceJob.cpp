/*
 * Opens another job to read from and tells the user why if that fails. A sound file is opened
 * directly; from a damaged one, openRest salvages what it can into a temporary folder and attaches
 * that copy to the job. The connection, the copy and the job depend on each other, so Close takes
 * them down in reverse, and Open starts with it.
 */
#include "Jobs/FWK_SourceJob.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/DatabaseErrors.h"
#include "Jobs/FWK_DatabasePlace.h"
#include "Jobs/FWK_FilterSettings.h"
#include "Jobs/FWK_JobManagement.h"

#include "BSS_Files.h"
#include "GUI_Desktop.h"
#include "Tokens/Jobs.h"
#include "UTL_Files.h"

namespace FWK {

using BSS::HAL::PathMapC;
using GUI::MessageDialogC;

ODM::DbDatabaseC* SourceJobC::Open(const ODM::DbDatabaseInfoC& info, AppSystemInfoC::eDevicesT device,
                                   ODM::DbJobC::KindT kind)
{
    Close();
    m_bInPart = false;
    const std::string folder = AppSystemInfoC::GetDatabasePath(device, kind);
    const std::string path = PathOfDatabase(folder, info.GetDatabaseName());
    // The lambda ends the hourglass before any message appears. Its result counts only if the file
    // exists, since that is asked first below.
    const bool isDamaged = [&path] {
        const GUI::HourGlasC hourGlass;
        return ODM::IsDamaged(path);
    }();
    if (!UTL::FileExists(path))
        TellDeviceNotUsable(device);
    else if (isDamaged)
        openRest(folder, info, kind);
    else if (!m_oJob.Open(info, device, kind))
        ShowMessage(MsgDefC(MSG_JOB_VERSION));
    return GetDatabase();
}

void SourceJobC::openRest(const std::string& folder, const ODM::DbDatabaseInfoC& info,
                          ODM::DbJobC::KindT kind)
{
    const std::string& file = info.GetDatabaseName();
    const StringC name = NameOfDatabase(folder, file);
    const auto refuse = [&name](unsigned short text) {
        ShowMessage(MsgDefC(MessageDialogC::MT_ALERT, 0, 0, text, MessageDialogC::MR_OK, name));
    };
    std::optional<ODM::LossC> loss;
    try {
        const GUI::HourGlasC hourGlass;
        // Connecting comes first, because the address of the connection is the folder Salvage
        // writes to.
        m_oConnection.Connect(std::string(PathMapC::getDRamDiskPath()) + "Rest");
        loss = ODM::Salvage(PathOfDatabase(folder, file), PathOfDatabase(m_oConnection.GetAddress(), file),
                            kind);
        if (loss) {
            m_oRest.UseConnection(&m_oConnection);
            m_oRest.Open(info, ODM::DbDatabaseC::AS_Write);
        }
    } catch (const ODM::DbErrorC& error) {
        // The hourglass has already gone with the try block. The connection and its folder may
        // remain and are cleaned up by the next Close.
        LogError(error);
        refuse(NO_ROOM_FOR_REST_TOK);
        return;
    }
    if (!loss)
        refuse(NOTHING_LEFT_TOK);
    else if (m_oJob.AttachDatabase(&m_oRest))
        m_bInPart = TellLoss(name, *loss);
}

// The job goes before the database attached to it, and the database before its files are deleted.
// The folder must be removed before Disconnect, as its address comes from the connection.
void SourceJobC::Close()
{
    m_oJob.Close();
    m_oRest.Close();
    if (m_oConnection.IsConnected())
        PathMapC::removeDir(m_oConnection.GetAddress());
    m_oConnection.Disconnect();
}

// Returns whether anything is missing. Without lost points or other records no message is shown.
bool TellLoss(const StringC& name, const ODM::LossC& loss)
{
    if (!loss.points && !loss.others)
        return false;
    ShowMessage(MsgDefC(MessageDialogC::MT_ALERT, 0, 0,
                        loss.isLeast ? JOB_IN_SMALL_PART_TOK : JOB_IN_PART_TOK, MessageDialogC::MR_OK, name,
                        loss.points, loss.others));
    return true;
}

// Despite the name, the remark is put in front of the text of the report.
static MsgDefC ReportBehind(unsigned short remark, MsgDefC report)
{
    report.SetMsgText(StringC(0, remark) + L" " + report.GetMsgText());
    return report;
}

MsgDefC ReportInPart(MsgDefC report) { return ReportBehind(DATA_MISSING_TOK, std::move(report)); }

MsgDefC ReportFiltered(const DMPointFilterSettingC& filter, MsgDefC report)
{
    // Both filters have to let everything through; either one alone is enough to add the remark.
    const bool showsAll = filter.GetPointFilter() <= FilterChoicesC::PF_None &&
                          filter.GetStakeOutFilter() == FilterChoicesC::SOF_All;
    return showsAll ? report : ReportBehind(FILTER_IS_ON_TOK, std::move(report));
}

}  // namespace FWK

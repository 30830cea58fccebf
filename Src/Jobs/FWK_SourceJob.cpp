#include "Jobs/FWK_SourceJob.h"

#include "Framework/FWK_Messages.h"
#include "Jobs/DatabaseErrors.h"
#include "Jobs/FWK_DatabasePlace.h"
#include "Jobs/FWK_JobManagement.h"

#include "BSS_Files.h"
#include "GUI_Desktop.h"
#include "Tokens/Jobs.h"

namespace FWK {

using BSS::HAL::PathMapC;

ODM::DbDatabaseC* SourceJobC::Open(const ODM::DbDatabaseInfoC& info, AppSystemInfoC::eDevicesT device,
                                   ODM::DbJobC::KindT kind)
{
    Close();
    std::optional<ODM::LossC> loss;
    {
        const GUI::HourGlasC hourGlass;
        const auto connection = JobManagementControllerC::CreateConnection(device, kind);
        const std::string path =
            connection ? PathOfDatabase(connection->GetAddress(), info.GetDatabaseName()) : "";
        if (!ODM::IsDamaged(path))
            return m_oJob.Open(info, device, kind);
        try {
            m_oConnection.Connect(std::string(PathMapC::getDRamDiskPath()) + "Rest");
            loss =
                ODM::Salvage(path, PathOfDatabase(m_oConnection.GetAddress(), info.GetDatabaseName()), kind);
            if (!loss)
                return nullptr;
            m_oRest.UseConnection(&m_oConnection);
            m_oRest.Open(info, ODM::DbDatabaseC::AS_Write);
        } catch (const ODM::DbErrorC& error) {
            LogError(error);
            return nullptr;
        }
        if (!m_oJob.AttachDatabase(&m_oRest))
            return nullptr;
    }
    TellLoss(m_oRest.GetJobObject()->GetName(), *loss);
    return GetDatabase();
}

void SourceJobC::Close()
{
    m_oJob.Close();
    m_oRest.Close();
    if (m_oConnection.IsConnected())
        PathMapC::removeDir(m_oConnection.GetAddress());
    m_oConnection.Disconnect();
}

void TellLoss(const StringC& name, const ODM::LossC& loss)
{
    using GUI::MessageDialogC;
    if (loss.points || loss.others)
        ShowMessage(MsgDefC(MessageDialogC::MT_ALERT, 0, 0, JOB_IN_PART_TOK, MessageDialogC::MR_OK, name,
                            loss.points, loss.others));
}

}  // namespace FWK

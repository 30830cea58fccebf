#include "Points/FWK_DelLastPoint.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Refusal.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_TransactionManager.h"

#include "GUI_Desktop.h"
#include "Tokens/Points.h"

namespace FWK {

namespace {

class DeleteLastPointExecuteTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override
    {
        if (!GUI::AppMgntC::IsAppRunning(CMD_DATA_MANAGEMENT) && !LockDeleteLastPointFncExecuteC::IsLocked())
            return DefaultExecuteTesterC::CanExecute();
        return Refuse(*this, MsgDefC(MSG_NOT_NOW));
    }
};

const FunctionCommandFactoryC<DeleteLastPoint, CMD_DELETE_LAST_POINT, LIST_DELETE_LAST_POINT_TOK,
                              MENU_DELETE_LAST_POINT_TOK, 0, DeleteLastPointExecuteTesterC>
    s_command;

/** The point that was stored last. Means do not count: they come and go with their measurements. */
ODM::DbTechnicalPointRefC LastPointOf(const ODM::DbDatabaseC* job)
{
    const unsigned long others =
        DBCommonFunctionsC::ALL_CLASSES & ~DBCommonFunctionsC::MapCC2CCF(SDI::PositionC::CLASS_AVERAGED);
    const ODM::DbTechPointCoordinateClassFilterC filter(others);
    // The newest point is that with the highest unique id: the clock may have been set back.
    const ODM::DbTechnicalPointSortCriterionC latest(ODM::SO_Descending, ODM::DbTechnicalPointC::SC_UniqueId);
    return ODM::DbTechnicalPointExtentC(job).SelectElement(&filter, &latest);
}

}  // namespace

void DeleteLastPoint()
{
    JobHelperC helper;
    auto* job = helper.Open(JobHelperC::JUT_MeasJob);
    ODM::DbTechnicalPointRefC last;
    if (!job || !TransactionManagerC::Read([&] { last = LastPointOf(job); }))
        return;
    if (last.IsNull()) {
        Tell(NO_POINT_TO_DELETE_TOK);
        return;
    }
    // With a station, all that was measured from it would be deleted.
    if (last->GetCoordinateClass() == SDI::PositionC::CLASS_REFERENCE) {
        ShowMessage(MsgDefC(MSG_NOT_DELETED_REFERENCE, 0, StringC(0, REFERENCE_CLASS_TOK)));
        return;
    }
    auto& desktop = *GUI::DesktopC::Instance();
    const StringC before = desktop.GetMessageText();
    if (DBCommonFunctionsC::DeleteTechPoint(job, last, true) != DBCommonFunctionsC::OD_Deleted)
        return;
    // The screen may still say that the point was stored.
    if (desktop.GetMessageText() == before)
        desktop.MessageShow({}, 0);
    if (auto* const page = desktop.GetCurrentWindow())
        page->ShowMsgStr({});
}

}  // namespace FWK

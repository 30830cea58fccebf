/*
 * Creates lines and areas, with a page or at once, closes all of them and reopens the last one
 * used, each as a command. Both kinds share the same helpers and are told apart by the feature
 * type. Quick creation settles id and code first, writes both feature and code in one transaction,
 * and only then opens the feature and tells the lists. LinesAreasManagerC knows what is open, and
 * DataManagementNotifyC passes changes on to the lists.
 */
#include "DataManagement/FWK_LinesAreasFunctions.h"

#include "Framework/FWK_Refusal.h"
#include "Points/FWK_LineworkHelper.h"
#include "Points/NewFeatures.h"

#include "Coding/FWK_CodeToStore.h"
#include "DataManagement/FWK_DataManagementModel.h"
#include "DataManagement/FWK_FeaturePages.h"
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_LinesAreasManager.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_LineStyleCtrl.h"
#include "Points/FWK_FeatureDialogs.h"

#include "Tokens/DataManagement.h"

namespace FWK {

namespace {

using CodeT = ODM::DbCodeDescriptorC;

// The type is a template argument because the factories below take the tester as a class, not as
// an object.
template <DMFeatureTypeT type>
class CreateFeatureExecuteTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override
    {
        // The pointer to the job becomes the answer: without a job the command does not start.
        // While the type is locked, the job is not even asked for.
        if (!LockLinesAreasFunctionsExecuteC::IsLocked(type))
            return MeasJob();
        return Refuse(*this, MsgDefC(MSG_NOT_NOW));
    }
};
using CreateNewLineExecuteTesterC = CreateFeatureExecuteTesterC<DMF_Lines>;
using CreateNewAreaExecuteTesterC = CreateFeatureExecuteTesterC<DMF_Areas>;

// The objects are not used by name; they tie a function to its command, texts and tester. The
// quick command shares the tester of the one with a page, so one lock stops both.
const FunctionCommandFactoryC<CreateNewLine, CMD_NEW_LINE, LIST_NEW_LINE_TOK, MENU_NEW_LINE_TOK, 0,
                              CreateNewLineExecuteTesterC>
    s_newLine;
const FunctionCommandFactoryC<CreateNewArea, CMD_NEW_AREA, LIST_NEW_AREA_TOK, MENU_NEW_AREA_TOK, 0,
                              CreateNewAreaExecuteTesterC>
    s_newArea;
const FunctionCommandFactoryC<CreateNewLineQuick, CMD_NEW_LINE_QUICK, LIST_NEW_LINE_QUICK_TOK,
                              MENU_NEW_LINE_QUICK_TOK, 0, CreateNewLineExecuteTesterC>
    s_newLineQuick;
const FunctionCommandFactoryC<CreateNewAreaQuick, CMD_NEW_AREA_QUICK, LIST_NEW_AREA_QUICK_TOK,
                              MENU_NEW_AREA_QUICK_TOK, 0, CreateNewAreaExecuteTesterC>
    s_newAreaQuick;
// These can always start.
const FunctionCommandFactoryC<CloseAllLinesAreas, CMD_CLOSE_LINES_AREAS, LIST_CLOSE_LINES_AREAS_TOK,
                              MENU_CLOSE_LINES_AREAS_TOK, 0, UTL::ExecuteTesterI>
    s_closeAll;
const FunctionCommandFactoryC<ReOpenLastUsedLine, CMD_FUNC_REOPEN_LAST_LINE_QUICK_ID, LIST_REOPEN_LINE_TOK,
                              MENU_REOPEN_LINE_TOK, 0, UTL::ExecuteTesterI>
    s_reopenLine;
const FunctionCommandFactoryC<ReOpenLastUsedArea, CMD_REOPEN_LAST_AREA, LIST_REOPEN_AREA_TOK,
                              MENU_REOPEN_AREA_TOK, 0, UTL::ExecuteTesterI>
    s_reopenArea;

void CreateNewFeature(DMFeatureTypeT type)
{
    // Tested here too, because the public functions can be called without the tester of the
    // command.
    if (!MeasJob())
        return;
    auto* application = new GUI::SingleControllerAppC;
    // The quick command may also end up here, and its page then runs under the same type as that
    // of the ordinary command.
    application->SetType(type == DMF_Areas ? CMD_NEW_AREA : CMD_NEW_LINE);
    application->SetCaptionTok(DATA_MANAGEMENT_CAPTION_TOK);
    application->SetController(new DMFeatureNewControllerC(type));
    GUI::AppMgntC::SetActiveApp(application);
}

/** The code that was stored last on such a line or area; nothing when the user gives no mandatory value. */
std::optional<CodeToStoreT> TakeLastCode(DMFeatureTypeT type, ODM::DbDatabaseC* job)
{
    CodeConfigSetC record;
    record.LoadTempConfig();
    EnteredCodeC entered;
    entered.SetDatabase(job);
    entered.Select(type == DMF_Areas ? DBCommonFunctionsC::GetCode(record.GetLastStoredAreaCode(),
                                                                   CodeT::IUK_AreaCode, false, job, false)
                                     : DBCommonFunctionsC::GetCode(record.GetLastStoredLineCode(),
                                                                   CodeT::IUK_LineCode, false, job, false));
    return TakeCode(entered, false);
}

void CreateNewFeatureQuick(DMFeatureTypeT type)
{
    auto* job = MeasJob();
    if (!job)
        return;
    // If the proposed id cannot be used for a new feature, the page opens instead, where the user
    // can go on.
    const StringC id = NextFeatureId(type);
    if (!IsNewFeatureId(id, type, job)) {
        CreateNewFeature(type);
        return;
    }
    // Asked before the transaction, so that none is open while the user enters values. An empty
    // result ends the creation. A result whose code is null does not: the feature is then stored
    // without a code and takes its look from the line style control.
    const auto code = TakeLastCode(type, job);
    if (!code)
        return;
    ODM::DbFeatureRefC feature;
    const bool stored = TransactionManagerC::Write([&] {
        // One time for both, so that the feature and its code carry the same one.
        const double now = GUI::EditTimeCtrlC::GetActualTime();
        feature = CreateFeature(type, id, now,
                                code->code.Ptr() ? code->code->GetDisplayAttributes()
                                                 : LineTypeCtrlC().GetDisplayAttributes());
        if (code->code.Ptr())
            StoreCode(*code, feature, now);
    });
    // If writing fails, nothing is opened and no list hears of the id.
    if (stored) {
        OpenAlone(feature, type, type == DMF_Areas ? AREA_OPENED_TOK : LINE_OPENED_TOK);
        TellListsOfNew(type, id);
    }
}

void ReOpenLastUsedFeature(DMFeatureTypeT type)
{
    const auto feature = GetLastUsedFeature(type);
    if (feature.IsNull())
        return Tell(type == DMF_Areas ? NO_AREA_TO_OPEN_TOK : NO_LINE_TO_OPEN_TOK);
    const unsigned short opened = type == DMF_Areas ? AREA_REOPENED_TOK : LINE_REOPENED_TOK;
    auto* open = LinesAreasManagerC::Instance();
    // A line or area that the user has open already just goes on. One that is only open for logged points is
    // opened for the user below.
    if (open->GetShown() == LinesAreasManagerC::OPENER_POINTS &&
        (open->IsLineOpen(feature) || open->IsAreaOpen(feature))) {
        open->OpenAgain(type, feature);
        return TellOfFeatures(opened, feature);
    }
    OpenAlone(feature, type, opened);
    auto* lists = DataManagementNotifyC::Instance();
    // Both lists are told, because opening one feature alone can also change what is open of the
    // other kind. Reopening line L7 sends L7 to the list of lines and an empty id to that of
    // areas.
    lists->UpdateList(lists->NC_UPDATE_LINE_LIST, type == DMF_Lines ? feature->GetFeatureId() : StringC());
    lists->UpdateList(lists->NC_UPDATE_AREA_LIST, type == DMF_Areas ? feature->GetFeatureId() : StringC());
}

}  // namespace

// The public functions take no arguments, as the factories need, and only fix the type.
void CreateNewLine() { CreateNewFeature(DMF_Lines); }

void CreateNewArea() { CreateNewFeature(DMF_Areas); }

void CreateNewLineQuick() { CreateNewFeatureQuick(DMF_Lines); }

void CreateNewAreaQuick() { CreateNewFeatureQuick(DMF_Areas); }

void CloseAllLinesAreas()
{
    auto* open = LinesAreasManagerC::Instance();
    auto* lists = DataManagementNotifyC::Instance();
    // Asked before the lines are closed. After that, with nothing open, the user would see the areas that are
    // being logged, which go on.
    const bool hasAreas = open->GetOpenAreasCount() > 0;
    // Each list is updated only if something of its kind was open: with two lines and no area,
    // only the list of lines is told.
    if (open->GetOpenLinesCount() > 0) {
        open->CloseAllLines();
        lists->UpdateList(lists->NC_UPDATE_LINE_LIST, {});
    }
    if (hasAreas) {
        open->CloseAllAreas();
        lists->UpdateList(lists->NC_UPDATE_AREA_LIST, {});
    }
    // Told even when nothing was open, so the user gets an answer to the key each time.
    Tell(LINES_AREAS_CLOSED_TOK);
}

void ReOpenLastUsedLine() { ReOpenLastUsedFeature(DMF_Lines); }

void ReOpenLastUsedArea() { ReOpenLastUsedFeature(DMF_Areas); }

}  // namespace FWK

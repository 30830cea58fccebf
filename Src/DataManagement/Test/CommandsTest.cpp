/*
 * Runs commands by their ids through the command factories, as menus and keys would, and checks
 * which lines, areas and points exist or are open afterwards. Replies to questions are arranged
 * with answer() before the command that asks.
 */
#include "../../Points/Test/PointTest.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Jobs/FWK_CodeConfigSet.h"
#include "Jobs/FWK_DBCommonFunctions.h"

namespace FWK {

namespace {

class CommandsTest : public PointTest {
protected:
    CommandsTest() { run(1); }

    // Settling lets pending notifications take effect, so a check right after the call sees their
    // results.
    static bool execute(unsigned long command)
    {
        const bool done = CommandFactoryContainerC::Instance()->ExecuteCommand(command);
        OBS::Settle();
        return done;
    }
    static bool canExecute(unsigned long command)
    {
        return CommandFactoryContainerC::Instance()->GetFactory(command)->SilentQueryCanExecute();
    }

    ODM::DbFeatureRefC feature(const StringC& id) const
    {
        return DBCommonFunctionsC::CheckIfFeatureExistsRef(id, job, false);
    }
    bool hasPoint(const StringC& id) const
    {
        return DBCommonFunctionsC::CheckIfTechPointExists(id, DBCommonFunctionsC::ALL_CLASSES, job, false);
    }

    // What answer() takes to agree to a question or to decline it.
    static constexpr int YES = 4;
    static constexpr int NO = 6;
};

TEST_F(CommandsTest, LinesAndAreasBeginCloseAndGoOn)
{
    write([this] {
        auto* code = ODM::DbCodeDescriptorC::CreateCodeDescriptor(job);
        code->SetCodeId(L"KERB");
        code->SetIntendedUse(ODM::DbCodeDescriptorC::IUK_LineCode);
    });
    // The quick command opens no page to choose a code on. It takes the code that was stored last,
    // which must exist in the job by then.
    CodeConfigSetC last;
    last.SetLastStoredLineCode(L"KERB");
    last.SaveTempConfig();

    EXPECT_TRUE(execute(CMD_NEW_LINE_QUICK));
    const auto line = feature(L"Line0001");
    ASSERT_TRUE(open().IsLineOpen(line));
    EXPECT_EQ(DBCommonFunctionsC::GetCodeDescriptor(line)->GetCodeId(), L"KERB");
    EXPECT_TRUE(execute(CMD_NEW_AREA_QUICK));
    // Beginning an area has closed the line.
    EXPECT_FALSE(open().IsLineOpen(line));
    EXPECT_TRUE(open().IsAreaOpen(feature(L"Area0001")));

    EXPECT_TRUE(execute(CMD_CLOSE_LINES_AREAS));
    EXPECT_EQ(open().GetOpenAreasCount(), 0);
    // Brings back the line although the area was closed after it.
    EXPECT_TRUE(execute(CMD_FUNC_REOPEN_LAST_LINE_QUICK_ID));
    EXPECT_TRUE(open().IsLineOpen(line));
}

TEST_F(CommandsTest, OnePageForNewLinesIsEnough)
{
    EXPECT_TRUE(execute(CMD_NEW_LINE));
    EXPECT_FALSE(canExecute(CMD_NEW_LINE_QUICK));
    EXPECT_TRUE(canExecute(CMD_NEW_AREA_QUICK));
    // The page of the first command is still open, so the second one is refused with a message. F1
    // then stores the line and makes the command possible again.
    EXPECT_EQ(told(1, [] { EXPECT_FALSE(execute(CMD_NEW_LINE)); }), MessagesT{MSG_NOT_NOW});
    driver.F(1);
    EXPECT_TRUE(open().IsLineOpen(feature(L"Line0001")));
    EXPECT_TRUE(canExecute(CMD_NEW_LINE));
}

TEST_F(CommandsTest, ANewLineHasTheIdThatItsPageShows)
{
    // Ids would be made from date and time here, yet the typed ones must be stored.
    useTemplate(CCF::IDG::HANDLE_TIME_AND_DATE);
    execute(CMD_DATA_MANAGEMENT);
    driver.F(6);
    driver.Type(L"Fence");
    driver.F(2);
    driver.F(1);
    EXPECT_TRUE(open().IsLineOpen(feature(L"Fence")));

    driver.F(2);
    driver.F(5, true);
    driver.Type(L"Wall");
    driver.F(1);
    EXPECT_TRUE(open().IsLineOpen(feature(L"Wall"))) << "INDIV leads to the id";
}

TEST_F(CommandsTest, LastPointIsDeletedAfterAQuestion)
{
    // Stored first, so it becomes the last point once B and A are gone. It is a reference point
    // and must survive the command.
    PositionC station = grid(1, 1);
    station.SetInstrumentGroup(PositionC::GROUP_TPS);
    addPoint(L"R", station, PositionC::CLASS_REFERENCE);
    addPoint(L"A");
    addPoint(L"B");
    answer(NO);
    execute(CMD_DELETE_LAST_POINT);
    EXPECT_TRUE(hasPoint(L"B"));
    // This message names a point that is about to go; it must not remain on the page after the
    // deletion.
    GUI::DesktopC::Instance()->GetCurrentWindow()->ShowMsgStr(L"Stored: B");
    for (const wchar_t* id : {L"B", L"A"}) {
        answer(YES);
        execute(CMD_DELETE_LAST_POINT);
        EXPECT_FALSE(hasPoint(id));
    }
    EXPECT_EQ(driver.Screen().pageMessage, L"");
    EXPECT_EQ(told(1, [] { execute(CMD_DELETE_LAST_POINT); }), MessagesT{MSG_NOT_DELETED_REFERENCE});
    EXPECT_TRUE(hasPoint(L"R"));
}

}  // namespace

}  // namespace FWK

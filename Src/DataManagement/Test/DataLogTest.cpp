/*
 * Drives the log of a job, which lists points, lines and free codes from the newest to the oldest.
 * The rows are compared as one text in which brackets mark the selected entry.
 */
#include "DataTest.h"

#include "DataManagement/FWK_DataLog.h"

namespace FWK {

namespace {

class DataLogTest : public DataTest {
protected:
    DataLogTest()
    {
        // The time stamps 10, 11 and 12 fix the order as L, B, A.
        write([this] {
            addCode(L"TREE", ODM::DbCodeDescriptorC::IUK_FreeCode);
            addPoint(L"A", PointT::CLASS_CONTROL)->SetTimeStamp(10);
            addPoint(L"B", PointT::CLASS_CONTROL)->SetTimeStamp(11);
            addLine(L"L")->SetCreationTime(12);
        });
        auto* application = new GUI::SingleControllerAppC;
        application->SetController(new DataLogControllerC(&job));
        GUI::AppMgntC::SetActiveApp(application);
        OBS::Settle();
    }
};

}  // namespace

TEST_F(DataLogTest, FreeCodeGoesBetweenTwoPoints)
{
    EXPECT_EQ(rows(), "[L] B A");
    driver.Key(GUI::KEYCODE_DOWN);
    driver.F(2);
    driver.F(1);
    EXPECT_EQ(rows(), "L B [TREE] A");
    ODM::DbFreeCodeRefC stored = ODM::DbFreeCodeExtentC(&job).SelectElement(nullptr);
    // Halfway between A at 10 and B at 11, which is what sorts the code in between them.
    EXPECT_EQ(stored->GetTimeStamp(), 10.5);

    // The code vanishes while its page is open. Storing must not bring it back, and B is selected
    // afterwards.
    driver.F(3);
    write([&] { stored.DeleteObject(); });
    driver.F(1);
    driver.Esc();
    EXPECT_EQ(rows(), "L [B] A") << "deleted meanwhile";
}

TEST_F(DataLogTest, DeletingLeavesTheNeighbourSelected)
{
    driver.Key(GUI::KEYCODE_DOWN);
    answer(4);
    driver.F(4);
    EXPECT_EQ(rows(), "[L] A");
    answer(4);
    driver.F(4);
    EXPECT_EQ(rows(), "[A]");
    answer(4);
    driver.F(4);
    EXPECT_EQ(rows(), "");
    // An empty list offers no deletion: the label of F4, at index 3, is empty.
    EXPECT_TRUE(driver.Screen().keys[3].text.IsEmpty());
}

TEST_F(DataLogTest, AveragesAreShownWhileTheJobAverages)
{
    write([&] {
        job.GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_Limits);
        addPoint(L"M", PointT::CLASS_AVERAGED)->SetTimeStamp(9);
    });
    OBS::Settle();
    EXPECT_EQ(rows(), "[L] B A M");
    // Without averaging M disappears, while the new measurement C shows up last with its stamp of
    // 8.
    write([&] {
        job.GetJobObject()->SetAveragingMode(ODM::DbJobC::AM_None);
        addPoint(L"C", PointT::CLASS_MEASURED)->SetTimeStamp(8);
    });
    OBS::Settle();
    EXPECT_EQ(rows(), "[L] B A C");
}

TEST_F(DataLogTest, EditedPointStaysSelected)
{
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    enter(L"Point id", L"C");
    driver.F(1);
    // A was renamed to C, and the selection follows the point and not its former id.
    EXPECT_EQ(rows(), "L B [C]");
}

}  // namespace FWK

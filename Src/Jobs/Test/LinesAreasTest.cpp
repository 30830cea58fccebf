/*
 * Checks how points are added to lines and areas, and how the set of open lines and areas behaves.
 * The first tests drive the manager's static methods and compare the resulting corners as a string
 * of point ids. The later ones open and close features through open() and look at the marks left
 * on points, the notifications sent and what is still open after the measuring job changes. Each
 * test starts from the same four points, one empty line and one area.
 */
#include "../../Points/Test/PointTest.h"

#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_LineworkFlag.h"

#include "UTL_Files.h"

#include <filesystem>

namespace FWK {

namespace {

using ManagerC = LinesAreasManagerC;

class LinesAreasTest : public PointTest {
protected:
    static LineworkFlagT markOf(const ODM::DbTechnicalPointRefC& point)
    {
        return LineworkFlagAccessorC(point->GetGenericResult()).GetLineworkFlagEnum();
    }

    // A to D go round a square of side 10, and the expected shapes below are spelled with these
    // ids.
    const ODM::DbTechnicalPointRefC a = addPoint(L"A", grid(0, 0));
    const ODM::DbTechnicalPointRefC b = addPoint(L"B", grid(0, 10));
    const ODM::DbTechnicalPointRefC c = addPoint(L"C", grid(10, 10));
    const ODM::DbTechnicalPointRefC d = addPoint(L"D", grid(10, 0));
    const ODM::DbFeatureRefC line = addLine(L"Line");
    const ODM::DbFeatureRefC area = addArea(L"Area");
};

TEST_F(LinesAreasTest, PointsJoinLinesAndAreas)
{
    struct StepT {
        const ODM::DbTechnicalPointRefC& point;
        const char* line;
        const char* area;
    };
    // A single point already forms a segment from itself to itself, so the line reads "A-A". The
    // second point replaces that end, giving "A-B" and not "A-A-B". The area repeats its first
    // point at the end.
    for (const StepT& step :
         {StepT{a, "A-A", "A-A-A"}, StepT{b, "A-B", "A-B-A"}, StepT{c, "A-B-C", "A-B-C-A"}}) {
        EXPECT_EQ(ManagerC::AddPointToLine(step.point, line, job, true), ManagerC::AR_Added);
        EXPECT_EQ(ManagerC::AddPointToArea(step.point, area, job, true), ManagerC::AR_Added);
        EXPECT_EQ(shapeOf(line), step.line);
        EXPECT_EQ(shapeOf(area), step.area);
    }
    // C was the last point added, and the line takes its modification time from that point.
    EXPECT_EQ(line->GetModificationTime(), c->GetTimeStamp());
    // Index 0 puts D behind the first corner, not in front of it.
    EXPECT_EQ(ManagerC::InsertPointInLine(d, line, job, 0, true), ManagerC::AR_Added);
    EXPECT_EQ(shapeOf(line), "A-D-B-C");
    // Index 3 puts D behind C and before the closing A.
    EXPECT_EQ(ManagerC::InsertPointInArea(d, area, job, 3, true), ManagerC::AR_Added);
    EXPECT_EQ(shapeOf(area), "A-B-C-D-A");

    const auto geometry = area->GetGeometry();
    // The string shows A twice, but the closing corner is not counted again, so the result is
    // four.
    EXPECT_EQ(ManagerC::GetNumberOfPointsInFeature(DMF_Areas,
                                                   static_cast<GMP::SegmentCollectionC*>(geometry.get())),
              4u);
    EXPECT_FALSE(ManagerC::HasNonLinkedPoints(area));
}

TEST_F(LinesAreasTest, WhatDoesNotFitStaysOut)
{
    const auto nowhere = addPoint(L"N", {});
    // A point without coordinates is turned down with its own result, while a feature of the wrong
    // kind or a null point is a failure.
    EXPECT_EQ(ManagerC::AddPointToLine(nowhere, line, job, true), ManagerC::AR_NotAdded);
    EXPECT_EQ(ManagerC::AddPointToLine(a, area, job, true), ManagerC::AR_Failure);
    EXPECT_EQ(ManagerC::AddPointToLine({}, line, job, true), ManagerC::AR_Failure);
    {
        // While the lock lives, the call still reports success but the line does not change. The
        // shape is compared after the block and is still empty.
        const ManagerC::PointAddingLockC lock;
        EXPECT_EQ(ManagerC::AddPointToLine(a, line, job, true), ManagerC::AR_Added);
    }
    EXPECT_EQ(shapeOf(line), "");
}

TEST_F(LinesAreasTest, ArcsCountTheirMidPoint)
{
    GMP::Polyline2DC shape;
    ManagerC::AddPointToSegmentCollection(a, job, &shape, DMF_Lines, true);
    ManagerC::AddPointToSegmentCollection(b, job, &shape, DMF_Lines, true);
    // The arc starts at B, where the segment A-B ends. B counts once and the middle point C counts
    // too: A, B, C and D make four.
    EXPECT_EQ(ManagerC::Add3PtCurveToSegmentCollection(b, c, d, job, &shape, DMF_Lines, true),
              ManagerC::AR_Added);
    EXPECT_EQ(ManagerC::GetNumberOfPointsInFeature(DMF_Lines, &shape), 4u);
}

TEST_F(LinesAreasTest, BeginningAndEndAreMarked)
{
    for (const auto& point : {a, b})
        ManagerC::AddPointToLine(point, line, job, true);
    // The first point is marked as soon as it joins; the end mark comes with closing the line.
    EXPECT_EQ(markOf(a), LWF_BeginLine);
    for (const auto& point : {c, d, b})
        ManagerC::AddPointToArea(point, area, job, true);
    open().OpenLine(line);
    open().CloseLine(line);
    // B ends both the line and the area, and holds one mark at a time. This has to be checked
    // before the areas are closed, which replaces the mark.
    EXPECT_EQ(markOf(b), LWF_EndLine);
    EXPECT_EQ(markOf(c), LWF_BeginArea);
    open().OpenArea(area);
    open().CloseAllAreas();
    EXPECT_EQ(markOf(b), LWF_CloseArea);
}

TEST_F(LinesAreasTest, EachIsOpenOnceAndInItsOrder)
{
    struct TellerC : OBS::CommandC {
        void OnChange(unsigned short count, unsigned long event)
        {
            told += std::to_string(count) + ":" + std::to_string(event) + " ";
        }
        std::string told;
    } teller;
    // Declared after the teller it points to, so it is destroyed before it. It is attached before
    // anything is opened, so the record is complete.
    OBS::ObserverC observer(&teller, &TellerC::OnChange);
    observer.Attach(open().GetOpenLinesCountSubject());

    const auto second = addLine(L"Second");
    // The line is not open yet, so this changes no count and sends nothing.
    open().CloseLine(line);
    open().OpenLine(line);
    open().OpenLine(second);
    // Opening it again neither adds an entry nor moves the line behind the second one.
    open().OpenLine(line);
    ODM::DbFeatureRefC found;
    EXPECT_TRUE(open().GetOpenLineFirst(found));
    EXPECT_EQ(found, line);
    EXPECT_TRUE(open().GetOpenLineNext(found));
    // At the end of the list the call returns false and leaves the last line found in place.
    EXPECT_FALSE(open().GetOpenLineNext(found));
    EXPECT_EQ(found, second);
    open().CloseLine(line);
    open().CloseAllLines();
    // Each entry is the count and then the event, 1 after opening and 2 after closing. Two lines
    // open, then one closes and the rest follow: 1:1, 2:1, 1:2, 0:2.
    EXPECT_EQ(teller.told, "1:1 2:1 1:2 0:2 ");
}

TEST_F(LinesAreasTest, OpenOnesStayWithTheirJob)
{
    open().OpenLine(line);
    open().OpenArea(area);
    write([this] { job->GetJobObject()->SetName(L"Renamed"); });
    AppSystemInfoC::Instance()->GetSubject()->NotifySync(AppSystemInfoC::NC_ON_MEAS_JOB_CHANGED);
    // The new name alone does not make it another job.
    EXPECT_TRUE(open().IsLineOpen(line));

    // The copy on the other device has the line too, and takes the next point.
    ODM::DbDatabaseInfoC info = AppSystemInfoC::Instance()->GetMeasJobDbInfo();
    const auto fileOn = [&info](AppSystemInfoC::eDevicesT device) {
        return UTL::HostPath(AppSystemInfoC::GetDatabasePath(device, ODM::DbJobC::JK_Job)) + "/" +
               info.GetDatabaseName() + ".xcf";
    };
    // Throws when the target exists, so the internal memory must not hold a file of this name yet.
    std::filesystem::copy_file(fileOn(AppSystemInfoC::MEM_Card), fileOn(AppSystemInfoC::MEM_Internal));
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&info, AppSystemInfoC::MEM_Internal, JM_Measurement));
    const auto copied = open().GetOnlyOpen(DMF_Lines);
    ASSERT_TRUE(copied.IsInDB());
    // The open line is now the record in the copied job, not the one on the card.
    EXPECT_FALSE(copied == line);

    // Another line of that id.
    write([&copied] { copied->SetCreationTime(copied->GetCreationTime() + 1); });
    AppSystemInfoC::Instance()->GetSubject()->NotifySync(AppSystemInfoC::NC_ON_MEAS_JOB_CHANGED);
    // The id is unchanged, but a different creation time is enough for the line to count as
    // another one.
    EXPECT_EQ(open().GetOpenLinesCount(), 0);

    // Asks for the measuring job in force, which has been the copy since SetDatabase.
    const auto other = [] {
        auto* record = AppSystemInfoC::Instance()->GetMeasJobDatabase(false)->GetJobObject();
        record->SetCreationTime(record->GetCreationTime() + 1);
    };
    write(other);
    AppSystemInfoC::Instance()->GetSubject()->NotifySync(AppSystemInfoC::NC_ON_MEAS_JOB_CHANGED);
    // The lines were already gone above, so this shows that the area closes too once the job
    // itself counts as another.
    EXPECT_EQ(open().GetOpenLinesCount() + open().GetOpenAreasCount(), 0);
}

}  // namespace

}  // namespace FWK

/*
 * Tests how much of a job can be rescued when part of its file is destroyed. The constructor
 * writes a job with points, codes, lines and a coordinate system, closes it and keeps the bytes of
 * the file. The test then overwrites one page at a time in a fresh copy of those bytes, salvages
 * the result into a second job and compares what arrived with the reported loss.
 */
#include "ODM/Salvage.h"

#include <fstream>
#include <random>

#include "JobTest.h"

namespace ODM {

/** A job whose pages are destroyed one after the other. */
class SalvageTest : public JobTest {
protected:
    static constexpr int POINTS = 100, LINES = 5, PAGE = 4096;

    SalvageTest()
    {
        {
            WriteC write;
            job.GetJobObject()->SetName("Mill Road");
            DbTransformationSetC* const system = DbTransformationSetC::CreateTransformationSet(&job);
            system->SetReferenceEllipsoid(DbEllipsoidC::CreateEllipsoid(&job));
            system->SetProjection(DbProjectionC::CreateProjection(&job));
            DbCodeDescriptorC* const code = DbCodeDescriptorC::CreateCodeDescriptor(&job);
            code->SetCodeId("TREE");
            // The values of a point all follow from its number, so that salvage() can tell whether
            // they still belong together: point 7 is "P7" at 1007, 7.
            for (int i = 0; i < POINTS; ++i)
                code->CreateCodeInstance()->SetOwner(
                    addPoint("P" + std::to_string(i), i, 35, 1000 + i, i)->GetAbstractPoint(),
                    DbCodeInstanceC::COT_AbstractPoint);
            for (int i = 0; i < LINES; ++i)
                DbFeatureC::CreateFeature(&job)->SetGeometry(line(i));
        }
        // Closed before reading, so that the bytes kept are those of the finished file.
        job.Close();
        std::ifstream file(hostPath("SITE"), std::ios::binary);
        whole.assign(std::istreambuf_iterator<char>(file), {});
    }

    /** The higher the number, the longer the line: long ones fill pages of their own. */
    static GMP::RefCountPtrC<GMP::GeometryC> line(int number)
    {
        GMP::RefCountPtrC<GMP::Polyline2DC> polyline = new GMP::Polyline2DC;
        for (int i = 0; i < 80 * number; ++i) {
            GMP::RefCountPtrC<GMP::SegmentC> segment = new GMP::LineC;
            segment->SetFromPoint({double(i), double(number), 1});
            segment->SetToPoint({double(i + 1), double(number), 1});
            polyline->AddSegment(segment);
        }
        polyline->SetSpatialReference(new GMP::UnknownCoordinateSystemC(3));
        return polyline;
    }

    // Replaces the whole file. The temporary stream is closed at the end of the statement, so the
    // bytes are written before anyone opens the file.
    void damage(const std::string& bytes) const
    {
        std::ofstream(hostPath("SITE"), std::ios::binary) << bytes;
    }

    /** Salvages the job and counts what has come through. Each point must still have its own place and id. */
    std::optional<LossC> salvage()
    {
        // The target is the same in each round, so whatever an earlier round left there, including
        // its "NEW" point, must be replaced.
        const std::optional<LossC> loss =
            Salvage("\\card\\jobs\\SITE.xcf", "\\card\\jobs\\REST.xcf", DbJobC::JK_Job);
        // Reset before the early return, so that a failed salvage does not show the counts of the
        // round before.
        points = lines = codes = 0;
        if (!loss)
            return loss;
        EXPECT_FALSE(IsDamaged("\\card\\jobs\\REST.xcf"));
        job.Open("REST", DbDatabaseC::AS_Write);
        for (const DbTechnicalPointRefC& point : all<DbTechnicalPointC>()) {
            const double place = point->GetPosition().GetOrd2();
            EXPECT_EQ(point->GetPosition().GetOrd1(), 1000 + place);
            EXPECT_EQ(point->GetAbstractPoint()->GetPointId(), "P" + std::to_string(int(place)));
            ++points;
        }
        // A coordinate system without one of its parts would give wrong coordinates.
        for (const DbTransformationSetRefC& system : all<DbTransformationSetC>())
            EXPECT_TRUE(system->GetReferenceEllipsoid().IsInDB() && system->GetProjection().IsInDB());
        // A feature that came through without its geometry does not count as a line.
        for (const DbFeatureRefC& feature : all<DbFeatureC>())
            lines += feature->GetGeometry() != nullptr;
        codes = all<DbCodeInstanceC>().size();
        name = job.GetJobObject()->GetName();
        {
            // The rescued job must also accept new objects. The point is added after counting, as
            // it would fail the checks above.
            WriteC write;
            addPoint("NEW");
        }
        job.Close();
        return loss;
    }

    std::string whole;
    unsigned long points = 0, lines = 0, codes = 0;
    StringC name;
};

TEST_F(SalvageTest, OneLostPageTakesOnlyWhatStoodOnIt)
{
    EXPECT_FALSE(IsDamaged("\\card\\jobs\\SITE.xcf"));
    // The undamaged file comes first: everything must come through before losses mean anything.
    ASSERT_TRUE(salvage());
    EXPECT_EQ(std::tuple(points, lines, codes), std::tuple(POINTS, LINES, POINTS));
    // The fixed seed gives the same damage in each run.
    std::mt19937 random(3);
    unsigned long most = 0;
    for (std::size_t page = 0; page < whole.size() / PAGE; ++page) {
        SCOPED_TRACE(page);
        std::string damaged = whole;
        // Pages 0, 3, 6 and so on are zeroed, the others filled with random bytes. Page 2 covers
        // bytes 8192 to 12287.
        for (int i = 0; i < PAGE; ++i)
            damaged[page * PAGE + i] = page % 3 ? static_cast<char>(random()) : '\0';
        damage(damaged);
        EXPECT_TRUE(IsDamaged("\\card\\jobs\\SITE.xcf"));
        const std::optional<LossC> loss = salvage();
        ASSERT_TRUE(loss);
        // Points must be accounted for exactly: if 93 arrive, the loss must say 7. For lines,
        // codes and the job name it is enough that some other loss is reported.
        EXPECT_EQ(points + loss->points, POINTS);
        EXPECT_TRUE(loss->others || (lines == LINES && codes == POINTS));
        EXPECT_TRUE(name == "Mill Road" || loss->others);
        most = std::max(most, loss->points);
    }
    // At least one page must have cost points, or the damage would have proved nothing, and no
    // single page may cost 30 or more of the 100.
    EXPECT_GT(most, 0);
    EXPECT_LT(most, 30);
}

}  // namespace ODM

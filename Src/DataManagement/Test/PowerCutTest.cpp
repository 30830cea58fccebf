/*
 * Checks that an edit or a deletion reaches the job file whole or not at all, wherever among its
 * writes the power fails. Each test types up to the last key and gives only that key to cut, which
 * keeps the contents from before, lets the work finish, and compares what every cut leaves with
 * both ends. The file is read directly with SQLite, past the classes of the job.
 */
#include "../../../Platform/JobDb/Test/PowerCut.h"
#include "DataTest.h"

#include "Jobs/FWK_LinesAreasManager.h"

#include "UTL_Files.h"

namespace FWK {

namespace {

constexpr int YES = 4;
constexpr size_t EVERYWHERE = SIZE_MAX;

/** Every row of every table. */
std::string contentsOf(const std::string& path)
{
    // Captures nothing, so that it converts to the plain function pointer SQLite wants; the target
    // comes in as the first argument. Returning 0 lets the query go on.
    const auto append = [](void* text, int count, char** values, char**) {
        for (int i = 0; i < count; ++i)
            *static_cast<std::string*>(text) += std::string(values[i] ? values[i] : "NULL") + "|";
        return 0;
    };
    sqlite3* file = nullptr;
    EXPECT_EQ(sqlite3_open(path.c_str(), &file), SQLITE_OK);
    std::string tables;
    EXPECT_EQ(
        sqlite3_exec(file, "SELECT name FROM sqlite_master WHERE type='table'", append, &tables, nullptr),
        SQLITE_OK);
    std::string contents;
    // The names arrive as "a|b|", each closed by a bar, so the search ends after the last one.
    for (size_t from = 0, to; (to = tables.find('|', from)) != std::string::npos; from = to + 1) {
        const std::string all = "SELECT * FROM \"" + tables.substr(from, to - from) + "\"";
        EXPECT_EQ(sqlite3_exec(file, all.c_str(), append, &contents, nullptr), SQLITE_OK);
    }
    sqlite3_close(file);
    return contents;
}

class DataPowerCutTest : public DataTest {
protected:
    DataPowerCutTest()
    {
        write([&] {
            // The measurements are 10 m apart, at 10 and 20; the wide limits let them share the
            // mean at 15.
            job.GetJobObject()->SetAvgLimitPos(100);
            job.GetJobObject()->SetAvgLimitHgt(100);
            const auto mean = addPoint(L"P", PointT::CLASS_AVERAGED, grid(15, 0));
            for (const double north : {10, 20})
                addPoint(L"P", PointT::CLASS_MEASURED, grid(north, 0));
            const auto corner = addPoint(L"A", PointT::CLASS_CONTROL, grid(0, 0));
            const auto line = addLine(L"Kerb");
            for (const auto& point : {corner, mean})
                LinesAreasManagerC::AddPointToLine(point, line, &job, false);
        });
        openData();
    }

    /** The power goes at each write of the work: the job is as before it, or as after it. */
    template <class Work>
    void cut(const Work& work)
    {
        const std::string path = UTL::HostPath(connection.GetAddress()) + "/Field.xcf";
        const std::string old = contentsOf(path);
        // Must exist before the work starts, to know the writes that it makes.
        ODM::PowerCutC power(path);
        work();
        GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
        OBS::Settle();
        job.Close();
        const std::string now = contentsOf(path);
        // Were both the same, each cut would match and prove nothing.
        ASSERT_NE(old, now);
        int before = 0;
        int after = 0;
        power.Cut(EVERYWHERE, [&](int) {
            const std::string left = contentsOf(path);
            before += left == old;
            after += left == now;
            ASSERT_TRUE(left == old || left == now) << "half of it after " << before + after << " writes";
        });
        // Both states must turn up, which shows that the cuts reached from before the change to
        // after it.
        EXPECT_GT(before, 0);
        EXPECT_GT(after, 0);
    }
};

TEST_F(DataPowerCutTest, PointIsEditedOrAsItWas)
{
    driver.Type(L"A");
    driver.F(3);
    enter(L"Point id", L"B");
    enter(L"Northing", L"7");
    cut([this] { driver.F(1); });
}

TEST_F(DataPowerCutTest, PointIsDeletedWithItsMeasurementsOrThere)
{
    driver.Type(L"P");
    // Registered outside the work, because the question opens during F4.
    answer(YES);
    cut([this] { driver.F(4); });
}

}  // namespace

}  // namespace FWK

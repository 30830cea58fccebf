#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <atomic>
#include <random>
#include <thread>

#include "JobTest.h"

namespace ODM {

class KillTest : public JobTest {
protected:
    using ClockT = std::chrono::steady_clock;

    KillTest() { job.Close(); }
    ~KillTest() override { munmap(confirmed, SHARED); }

    template <class Work>
    static ClockT::duration timeOf(Work work)
    {
        const auto start = ClockT::now();
        work();
        return ClockT::now() - start;
    }

    /** Runs the work in a process of its own, and kills it at a random moment within the longest time. */
    template <class Prepare, class Work>
    void killWhile(ClockT::duration longest, Prepare prepare, Work work)
    {
        *isWorking = false;
        const pid_t child = fork();
        if (child == 0) {
            prepare();
            *isWorking = true;
            work();
            _exit(0);
        }
        while (!*isWorking)
            std::this_thread::yield();
        std::this_thread::sleep_for(longest * std::uniform_real_distribution(0.0, 1.0)(random));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
    }

    /** Stores one point and one line of this number. Once they are committed, the number is confirmed. */
    void store(int number)
    {
        const std::string id = "P" + std::to_string(number);
        {
            WriteC write;
            addPoint(id, number, 35, number);
            DbFeatureC::CreateFeature(&job)->SetFeatureId(id);
        }
        *confirmed = number;
    }

    static constexpr size_t SHARED = 4096;
    void* shared = mmap(nullptr, SHARED, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    std::atomic<int>* confirmed = new (shared) std::atomic<int>(0);
    std::atomic<bool>* isWorking = new (confirmed + 1) std::atomic<bool>(false);
    std::mt19937 random{5};
};

TEST_F(KillTest, ConfirmedWorkIsThereAndNothingHalfWritten)
{
    job.Open("SITE", DbDatabaseC::AS_Write);
    auto aFew = 3 * timeOf([&] { store(1); });
    job.Close();
    constexpr int ENOUGH = 20;
    const auto end = ClockT::now() + std::chrono::seconds(5);
    for (int round = 0; round < 250 && (*confirmed <= ENOUGH || ClockT::now() < end); ++round) {
        const int before = *confirmed;
        killWhile(
            aFew, [&] { job.Open("SITE", DbDatabaseC::AS_Write); },
            [&] {
                for (;;)
                    store(*confirmed + 1);
            });
        job.Open("SITE", DbDatabaseC::AS_Write);
        const int points = static_cast<int>(DbTechnicalPointExtentC(&job).Cardinality());
        // The process may have been killed between its last commit and the confirmation.
        ASSERT_TRUE(points == *confirmed || points == *confirmed + 1) << points << " of " << *confirmed;
        ASSERT_EQ(DbAbstractPointExtentC(&job).Cardinality(), points);
        ASSERT_EQ(DbFeatureExtentC(&job).Cardinality(), points);
        // Nothing was stored in the time: on a busy machine the next process gets more.
        if (points == before)
            aFew = aFew * 5 / 4;
        *confirmed = points;
        job.Close();
    }
    EXPECT_GT(*confirmed, ENOUGH);
    job.Open("SITE", DbDatabaseC::AS_Write);
    int number = 0;
    for (const DbTechnicalPointRefC& point :
         all<DbTechnicalPointC>(nullptr, DbTechnicalPointC::SC_TimeStamp)) {
        ASSERT_EQ(point->GetPosition().GetOrd1(), ++number);
        ASSERT_EQ(point->GetAbstractPoint()->GetPointId(), "P" + std::to_string(number));
    }
}

TEST_F(KillTest, ADatabaseIsMadeWholeOrNotAtAll)
{
    // The longest time follows the speed of the machine, so that about half of the databases are made.
    auto longest = 2 * timeOf([&] { create("FIRST"); });
    int made = 0;
    for (int round = 0; round < 30; ++round) {
        const std::string name = "JOB" + std::to_string(round);
        killWhile(
            longest, [] {}, [&] { create(name); });
        if (std::filesystem::exists(hostPath(name))) {
            job.Open(name, DbDatabaseC::AS_Write);
            EXPECT_EQ(job.GetJobObject()->GetName(), name);
            job.Close();
            ++made;
            longest = longest * 4 / 5;
        } else {
            create(name);
            longest = longest * 5 / 4;
        }
    }
    EXPECT_GT(made, 0);
}

}  // namespace ODM

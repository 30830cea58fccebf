/*
 * Checks queued notification, conversion between time forms and time bases, the zone table and
 * sample thinning. The subject only queues what it is told, so its callbacks wait for the call
 * queue to run; the time tests work on plain values.
 */
#include "BSS_Task.h"
#include "BSS_Time.h"
#include "UTL_Clock.h"
#include "UTL_Test.h"

using namespace BSS;

namespace {

TEST(Subject, EndedObjectIsNotToldOfWhatWasOnItsWay)
{
    auto occupation = std::make_unique<TSK::SubjectC>();
    std::vector<int> heard;
    TSK::ConnectionT second;
    const TSK::ConnectionT first = occupation->connect([&](unsigned short event, unsigned long data) {
        heard.push_back(event * 10 + data);
        // The first delivery drops the other listener and the subject itself, so -1, the queued 34
        // and the late -2 must stay unheard; 1 * 10 + 2 leaves 12 alone.
        second.reset();
        occupation.reset();
    });
    second = occupation->connect([&](unsigned short, unsigned long) { heard.push_back(-1); });

    occupation->notify(1, 2);
    occupation->notify(3, 4);
    const TSK::ConnectionT late =
        occupation->connect([&](unsigned short, unsigned long) { heard.push_back(-2); });
    EXPECT_TRUE(heard.empty());

    UTL::CallQueueC::Run();
    EXPECT_EQ(heard, std::vector{12});
}

TEST(Time, PointInTimeKeepsItsPlaceThroughAllForms)
{
    TIM::YmdhmsC time(2024, 2, 29, 23, 59, 50);
    ASSERT_TRUE(time.toTimeBase(TIM::TIMEBASE_GPS));
    // GPS is 18 s ahead of UTC here, so 23:59:50 on the leap day becomes 00:00:08 on 1 March.
    EXPECT_EQ(time.getMonth() * 100 + time.getDay(), 301);
    EXPECT_EQ(time.getMinute() * 100 + time.getSecond(), 8);

    ASSERT_TRUE(time.toTimeBase(TIM::TIMEBASE_LOCAL));
    EXPECT_EQ(time.getHour() * 100 + time.getMinute(), 59) << "an hour ahead in the usual zone";
    ASSERT_TRUE(time.toTimeBase(TIM::TIMEBASE_GPS));

    TIM::GpsTimeC week(time);
    EXPECT_EQ(week.getWeek(), 2303);
    EXPECT_EQ(week.getMsOfWeek(), 5 * 86'400'000ul + 8000);
    ASSERT_TRUE(week.toTimeBase(TIM::TIMEBASE_UTC));
    EXPECT_DOUBLE_EQ(TIM::ModJulC(week).getDays(), 60369 + 86390 / 86400.0);
    EXPECT_EQ(TIM::ModJulC(TIM::ModJulC(week).getDays()), week);

    EXPECT_EQ(TIM::ModJulC().getDays(), 0);
    EXPECT_FALSE(TIM::GpsTimeC().toTimeBase(TIM::TIMEBASE_UTC));
}

TEST(Time, ZonesFollowTheirLabels)
{
    // Half-hour zones have labels too, so minutes cannot be computed from the label: 13 gives
    // -150, 14 gives -120.
    for (const auto& [zone, minutes] : {std::pair(0, -780),
                                        {9, -270},
                                        {13, -150},
                                        {14, -120},
                                        {16, 0},
                                        {17, 60},
                                        {19, 150},
                                        {28, 420},
                                        {29, 480},
                                        {37, 780}})
        EXPECT_EQ(TIM::TimeZoneC::getTimeShift(zone), minutes) << zone;
}

TEST(Time, RateTakesOneSampleAPeriod)
{
    TIM::RateC rate;
    rate.setRate(200);
    std::vector<int> taken;
    // 399 is 199 after the sample at 200 and is skipped; the step back to 50 is taken at once.
    for (int time : {0, 100, 200, 399, 450, 50, 100})
        if (rate.isNextSample(time))
            taken.push_back(time);
    EXPECT_EQ(taken, (std::vector{0, 200, 450, 50}));
}

}  // namespace

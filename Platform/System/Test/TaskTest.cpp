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

} // namespace

/*
 * Tests the order in which notifications and put-off work run, and what happens when observers or
 * subjects disappear during a call. Each ListenerC appends its letter and the event code to a
 * shared string, so the expected text shows who was called and when.
 */
#include "OBS_Observer.h"

#include <string>

#include "UTL_Test.h"

namespace {

class ListenerC : public OBS::CommandC {
public:
    explicit ListenerC(std::string& calls, char name = 'a')
        : m_sCalls(calls), m_cName(name), m_oObserver(this, &ListenerC::OnEvent)
    {
    }

    void attach(OBS::SubjectC* subject) { m_oObserver.Attach(subject); }
    OBS::ObserverC& observer() { return m_oObserver; }

    std::function<void()> also;

private:
    void OnEvent(unsigned short code, unsigned long)
    {
        m_sCalls += m_cName + std::to_string(code);
        if (also)
            also();
    }

    std::string& m_sCalls;
    char m_cName;
    OBS::ObserverC m_oObserver;
};

TEST(ObserverTest, NotifyCallsAfterTheHandlerAndNotifySyncInsideIt)
{
    std::string calls;
    OBS::SubjectC subject;
    ListenerC listener(calls);
    listener.attach(&subject);
    OBS::Handle([&] {
        subject.Notify(1);
        subject.NotifySync(2);
        calls += "|";
    });
    // Notify(1) waits for the end of the event, while NotifySync(2) writes "a2" before the bar.
    EXPECT_EQ(calls, "a2|a1");
}

TEST(ObserverTest, AnObserverMayDeleteTheNextOneAndTheSubject)
{
    std::string calls;
    auto subject = std::make_unique<OBS::SubjectC>();
    ListenerC first(calls, 'a');
    auto second = std::make_unique<ListenerC>(calls, 'b');
    ListenerC third(calls, 'c');
    for (ListenerC* listener : {&first, second.get(), &third})
        listener->attach(subject.get());
    first.also = [&] {
        second.reset();
        subject.reset();
    };
    OBS::Handle([&] {
        subject->Notify(1);
        subject->Notify(2);
    });
    // The first handler destroys the second listener and the subject. The walk goes on over its
    // copy of the list, skips "b" and reaches "c"; the work of Notify(2) then finds the list gone.
    EXPECT_EQ(calls, "a1c1");
}

TEST(ObserverTest, AttachingAgainNeverDoublesTheCallsAndACopyIsBoundToNothing)
{
    std::string calls;
    OBS::SubjectC one;
    OBS::SubjectC other;
    ListenerC listener(calls);
    listener.attach(&one);
    listener.attach(&other);
    listener.attach(&other);
    OBS::ObserverC copy(listener.observer());
    copy.Attach(&other);
    one.NotifySync(1);
    other.NotifySync(2);
    // The second attach left the first subject, the third changed nothing, and the attached copy
    // adds no call.
    EXPECT_EQ(calls, "a2");
    listener.observer().SetUpdateMode(true);
    other.Notify(3);
    EXPECT_EQ(calls, "a2a3");
    OBS::Settle();
    // The put-off pass of Notify(3) runs only now and skips the slot, because it is immediate.
    EXPECT_EQ(calls, "a2a3");
}

TEST(LaterTest, RunsInTheOrderAskedForWithWhatItAsksForBehindIt)
{
    std::string calls;
    OBS::Handle([&] {
        OBS::Later([&] {
            calls += "1";
            OBS::Later([&] { calls += "3"; });
        });
        OBS::Later([&] { calls += "2"; });
        calls += "0";
    });
    // "3" is queued while "1" runs, when "2" is already waiting.
    EXPECT_EQ(calls, "0123");
}

TEST(LaterTest, ANestedLoopRunsItsOwnWorkAndLeavesTheRestToTheHandlerBeneath)
{
    std::string calls;
    OBS::Handle([&] {
        OBS::Later([&] { calls += "outer"; });
        {
            const OBS::NestedLoopC nested;
            OBS::Handle([&] {
                OBS::Later([&] { calls += "inner "; });
                OBS::LaterAt(0, [&] { calls += " beneath"; });
            });
            OBS::Later([&] { calls += " left"; });
        }
        calls += "handler ";
    });
    // " beneath" goes straight to level 0, behind "outer". " left" is asked for outside an event
    // of the nested level, so it stays queued until the loop closes and hands it down, behind
    // both.
    EXPECT_EQ(calls, "inner handler outer beneath left");
}

}  // namespace

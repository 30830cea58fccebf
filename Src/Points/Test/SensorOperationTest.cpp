/*
 * Checks how sensor operations and procedures built from them start, finish, repeat and stop. A
 * fake sensor hands out a result and notifies its subject; the order attached to it takes that
 * result and lets the base class decide what follows. A listener on the operation under test turns
 * the notifications into one line of text, which the tests compare. Orders share one sensor, so an
 * answer goes to whichever of them is running.
 */
#include "Points/FWK_SensorOperation.h"

#include <gtest/gtest.h>

namespace FWK {

namespace {

/** The sensor answers every order with the next of its results. */
class SensorC {
public:
    void answer(SensorOperationI::OpResult result)
    {
        // Set before the notification, since the order reads it while being notified.
        next = result;
        subject.NotifySync(ANSWER);
    }

    static constexpr unsigned short ANSWER = 7;
    OBS::SubjectC subject;
    SensorOperationI::OpResult next{};
};

class OrderC : public SensorOperationI {
public:
    OrderC(unsigned long id, SensorC& sensor) : SensorOperationI(id), m_roSensor(sensor)
    {
        SetExecutionId(SensorC::ANSWER);
    }

private:
    // Attached at the start and not in the constructor, so an order that waits its turn in a
    // procedure hears nothing yet.
    void OnStart() override { GetObserver()->Attach(&m_roSensor.subject); }
    void ProcessSensorNotification(unsigned short code, unsigned long data) override
    {
        // The result must be in place before the base class handles the code, because that call
        // ends the operation.
        if (IsStarted())
            SetResult(m_roSensor.next);
        SensorOperationI::ProcessSensorNotification(code, data);
    }

    SensorC& m_roSensor;
};

/** Writes down what an operation tells, as "start 1, success 1". */
class ListenerC : public OBS::CommandC {
public:
    explicit ListenerC(SensorOperationI& operation) { m_oObserver.Attach(operation.GetSubject()); }
    std::string heard()
    {
        // Lets pending notifications arrive first. The text is then emptied, so the next call
        // returns only what came since.
        OBS::Settle();
        return std::exchange(m_sHeard, {});
    }

private:
    void hear(unsigned short code, unsigned long id)
    {
        // The code is the index: code 1 with id 5 becomes "start 5".
        constexpr const char* WORDS[] = {"", "start ", "success ", "fail ", "stop "};
        m_sHeard += (m_sHeard.empty() ? "" : ", ") + std::string(WORDS[code]) + std::to_string(id);
    }

    std::string m_sHeard;
    // Declared after the text it writes to, so it is destroyed first.
    OBS::ObserverC m_oObserver{this, &ListenerC::hear};
};

constexpr auto OK = SensorOperationI::OR_Success;
constexpr auto BAD = SensorOperationI::OR_Failure;

}  // namespace

TEST(SensorOperationTest, ProcedureGoesOnAsItsRequirementSays)
{
    struct CaseT {
        SensorProcedureC::OperationsRequirement requirement;
        std::vector<SensorOperationI::OpResult> answers;
        const char* heard;
    };
    for (const auto& [requirement, answers, heard] :
         {CaseT{SensorProcedureC::REQ_All,
                {OK, OK, OK},
                "start 1, success 1, start 2, success 2, start 3, success 3"},
          CaseT{SensorProcedureC::REQ_All, {OK, BAD, OK}, "start 1, success 1, start 2, fail 2"},
          CaseT{SensorProcedureC::REQ_First, {BAD, OK, OK}, "start 1, start 2, success 2"},
          CaseT{SensorProcedureC::REQ_First, {BAD, BAD, BAD}, "start 1, start 2, start 3, fail 3"}}) {
        SensorC sensor;
        SensorProcedureC procedure(requirement);
        // The inner procedure has the same requirement but never shows up itself: the listener
        // hears the ids of the orders.
        auto* inner = new SensorProcedureC(requirement);
        procedure.Add(inner);
        inner->Add(new OrderC(1, sensor));
        inner->Add(new OrderC(2, sensor));
        procedure.Add(new OrderC(3, sensor));
        ListenerC listener(procedure);
        procedure.Start();
        // Answers may outlast the procedure. With REQ_All and a failure at order 2, the third
        // answer must add nothing. With REQ_First, a failure is told only when no order is left to
        // try.
        for (const auto answer : answers)
            sensor.answer(answer);
        EXPECT_EQ(listener.heard(), heard);
        EXPECT_FALSE(procedure.IsStarted());
    }
}

TEST(SensorOperationTest, StoppedOperationHearsNoMoreAndARepeatedOneStartsAgain)
{
    SensorC sensor;
    OrderC order(5, sensor);
    ListenerC listener(order);
    order.Start();
    order.Start();
    // A code other than ANSWER must not finish the order, and the second Start and Stop must stay
    // silent.
    sensor.subject.NotifySync(SensorC::ANSWER + 1);
    order.Stop();
    order.Stop();
    sensor.answer(OK);
    EXPECT_EQ(listener.heard(), "start 5, stop 5");

    order.SetOperationMode(SensorOperationI::OM_Repeat);
    order.Start();
    // In repeat mode the failure is not told; the order starts again, hence "start 5" twice before
    // the success.
    sensor.answer(BAD);
    sensor.answer(OK);
    EXPECT_EQ(listener.heard(), "start 5, start 5, success 5");
}

TEST(SensorOperationTest, StoppedProcedureTellsWhatWasRunning)
{
    SensorC sensor;
    SensorProcedureC procedure;
    procedure.Add(new OrderC(1, sensor));
    procedure.Add(new OrderC(2, sensor));
    ListenerC listener(procedure);
    procedure.Start();
    sensor.answer(OK);
    procedure.Stop();
    sensor.answer(OK);
    EXPECT_EQ(listener.heard(), "start 1, success 1, start 2, stop 2");
    // GetResult also hands back the id of the order concerned: 2, the one that was running when
    // the procedure stopped.
    unsigned long operation = 0;
    EXPECT_EQ(procedure.GetResult(operation), SensorOperationI::OR_Stopped);
    EXPECT_EQ(operation, 2UL);
}

TEST(SensorOperationTest, EmptyProcedureFailsAtOnce)
{
    SensorProcedureC procedure;
    ListenerC listener(procedure);
    procedure.Start();
    // No order ever starts, so the failure carries id 0 and no "start" comes before it.
    EXPECT_EQ(listener.heard(), "fail 0");
    EXPECT_EQ(procedure.GetState(), SensorOperationI::OS_Empty);
}

}  // namespace FWK

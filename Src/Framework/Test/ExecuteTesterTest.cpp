/*
 * Checks whether a command may start, given what already runs, a measurement, the space left and
 * the card, and which message the user gets. The tests go through check(), which asks the tester
 * twice, first with messages and then with them disabled, and expects the same verdict both times.
 */
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ExecuteTester.h"
#include "Framework/FWK_MessageIds.h"
#include "Framework/FWK_SensorManager.h"

#include "BSS_Hardware.h"
#include "CMN_Accessor.h"
#include "InstrumentTest.h"
#include "SIM_Memory.h"

namespace FWK {

namespace {

using BSS::HAL::MEM_CARD;
using BSS::HAL::MEM_INTERNAL;

constexpr unsigned long PROGRAM = 12500;
constexpr unsigned long NO_MESSAGE = 0;

class ExecuteTesterTest : public InstrumentTest {
protected:
    struct ExpectedT {
        bool allowed;
        /** What the user is told; an unexpected message fails the test. */
        unsigned long message = NO_MESSAGE;
    };

    void check(unsigned long commandId, const ExpectedT& expected, int key = 1)
    {
        DefaultExecuteTesterC tester;
        tester.SetCommandId(commandId);
        unsigned long message = NO_MESSAGE;
        // An answer is lined up only for an expected message, since one left over would wait for a
        // later box. A box that nobody expected finds no answer and fails the test.
        if (expected.message != NO_MESSAGE)
            answer(key, &message);
        EXPECT_EQ(tester.CanExecute(), expected.allowed);
        EXPECT_EQ(message, expected.message);
        tester.SetMessagesDisabled(true);
        EXPECT_EQ(tester.CanExecute(), expected.allowed) << "asked silently";
    }

    SIM::MemoryC& memory = instrument.memory();
};

TEST_F(ExecuteTesterTest, RunningApplicationsRefuseOthers)
{
    struct CaseT {
        std::vector<unsigned long> running;
        unsigned long command;
        ExpectedT expected;
    };
    // The last command in the running list is the one on the screen. Three running applications
    // leave room for a fourth, while four refuse the next. CMD_JOBS is refused without a word when
    // it is itself on the screen, and with MSG_RUNS_ALREADY when CMD_EXPORT lies over it; 10024
    // meets 10021 in the same way.
    const CaseT cases[] = {
        {{}, CMD_TOGGLE_GSM_CONNECT, {true}},
        {{CMD_CONFIG_ANTENNA}, CMD_JOBS, {false, MSG_CONFIGURATION_RUNS}},
        {{CMD_CHECK_AND_ADJUST}, CMD_TOGGLE_GSM_CONNECT, {false, MSG_NOT_NOW}},
        {{CMD_STATUS_BATTERY, CMD_JOBS, CMD_EXPORT}, CMD_CODELISTS, {true}},
        {{CMD_STATUS_BATTERY, CMD_JOBS, CMD_EXPORT, CMD_CODELISTS},
         CMD_CALCULATOR,
         {false, MSG_TOO_MANY_RUNNING}},
        {{CMD_DATA_MANAGEMENT}, PROGRAM, {false, MSG_NOT_NOW}},
        {{CMD_DATA_MANAGEMENT}, CMD_JOBS, {true}},
        {{CMD_JOBS}, CMD_JOBS, {false}},
        {{CMD_JOBS, CMD_EXPORT}, CMD_JOBS, {false, MSG_RUNS_ALREADY}},
        {{PROGRAM}, 10030, {false, MSG_NOT_NOW}},
        {{10021}, 10024, {false}},
        {{10021, CMD_JOBS}, 10024, {false, MSG_RUNS_ALREADY}},
    };
    for (const auto& [running, command, expected] : cases) {
        for (const unsigned long id : running)
            run(id);
        SCOPED_TRACE(testing::Message() << command << " with " << testing::PrintToString(running));
        check(command, expected);
        // Ends the applications of this case; otherwise they would count among the running ones of
        // the next.
        GUI::DesktopTaskC().stop(BSS::TSK::STOP_NORMAL);
    }
}

TEST_F(ExecuteTesterTest, NoProgramBeginsDuringAMeasurement)
{
    constexpr unsigned long BESIDE_MEASUREMENT = 15004;
    SensorManagerC sensor;
    sensor.SetMeasurementState(true);
    check(PROGRAM, {false, MSG_NOT_NOW});
    check(BESIDE_MEASUREMENT, {true});
    check(CMD_JOBS, {true});
    sensor.SetMeasurementState(false);
    check(PROGRAM, {true});
}

TEST_F(ExecuteTesterTest, ProgramWarnsWhenItsDeviceIsNearlyFull)
{
    struct CaseT {
        int percent;
        unsigned long command;
        ExpectedT expected;
    };
    // At 10 percent the warning already comes, at 11 not yet. It does not forbid the program, and
    // CMD_JOBS passes without it even at 0.
    const CaseT cases[] = {{11, PROGRAM, {true}},
                           {10, PROGRAM, {true, MSG_MEMORY_LOW}},
                           {0, PROGRAM, {true, MSG_MEMORY_LOW}},
                           {0, CMD_JOBS, {true}}};
    for (const auto& [percent, command, expected] : cases) {
        SCOPED_TRACE(percent);
        // Adding 99 rounds up, so the space does not fall below the percentage: 11 percent of 1050
        // gives 11649 / 100 = 116, not 115.
        memory.setSpace(MEM_CARD, (memory.size(MEM_CARD) * percent + 99) / 100);
        check(command, expected);
    }
}

/** The job lies in the internal memory: the full card does not matter. */
TEST_F(ExecuteTesterTest, ProgramLooksAtTheDeviceOfTheJob)
{
    memory.setSpace(MEM_CARD, 0);
    CMN::CommonSystemAccessorC::getCommonHWController()->getMemDeviceController()->setActiveDevice(
        MEM_INTERNAL);
    check(PROGRAM, {true});
}

TEST_F(ExecuteTesterTest, WithoutACardTheUserChooses)
{
    constexpr unsigned long NO_CARD = 1185;
    memory.pullCard();
    // F5 goes on without the card. Below, F6 gives up, and F4 is accepted once the card is in.
    check(PROGRAM, {true, NO_CARD}, 5);

    DefaultExecuteTesterC tester;
    tester.SetCommandId(PROGRAM);
    answer(6);
    EXPECT_FALSE(tester.CanExecute()) << "given up";
    driver.AtModal([this] {
        memory.insertCard();
        driver.F(4);
    });
    EXPECT_TRUE(tester.CanExecute()) << "inserted";
}

}  // namespace

}  // namespace FWK

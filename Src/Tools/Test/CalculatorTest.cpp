/*
 * Tests the calculator on two levels. The first three tests work on the model alone: a case is a
 * list of steps, run feeds them in, and the values and the last result are compared. The others
 * open the calculator by its command, press keys through the driver and read the screen. Both
 * modes are covered, the stack of values (RPN) and the standard one, where an operator waits for
 * its second value.
 */
#include "../../Framework/Test/InstrumentTest.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"
#include "Tools/FWK_Calculator.h"

#include "GUI_CalculatorDataExchange.h"
#include "GUI_Input.h"

namespace FWK {

namespace {

using ModelT = CalculatorModelC;

/** What is done: a number typed, or F1 to F6 of a page from 1. */
struct StepT {
    double number = 0;
    int page = 0;
    int key = 0;
};
constexpr StepT Type(double number) { return {number}; }
constexpr StepT Key(int page, int key) { return {0, page, key}; }
// These names stand for places on the pages. When a key moves to another page, only its entry here
// has to follow.
constexpr StepT ADD = Key(1, 1), DIVIDE = Key(1, 4), CLEAR_X = Key(1, 6), SAMPLE = Key(2, 1),
                REMOVE = Key(2, 2), MEAN = Key(2, 3), DEVIATION = Key(2, 4), SINE = Key(3, 1),
                TANGENT = Key(3, 3), PI = Key(4, 3), POLAR = Key(5, 1), RECTANGULAR = Key(5, 2),
                SQUARE = Key(5, 4), POWER = Key(5, 6), LOG = Key(6, 1), STORE = Key(7, 1), RECALL = Key(7, 2),
                EXCHANGE = Key(7, 3), PREVIOUS = Key(7, 4);

struct CaseT {
    const char* what;
    std::vector<StepT> steps;
    double x;
    double y = 0;
    // The result of the last step only; results of earlier steps are not checked.
    ModelT::ResultT last = ModelT::RES_Done;
};

class CalculatorTest : public InstrumentTest {
protected:
    static ModelT::ResultT run(ModelT& model, const std::vector<StepT>& steps)
    {
        ModelT::ResultT last = ModelT::RES_Done;
        int page = 1;
        for (const StepT& step : steps) {
            if (!step.key) {
                last = model.Enter(step.number);
                continue;
            }
            // TurnPage takes the distance, not the target. From page 1, SINE turns by 3 - 1 = 2
            // pages, and Press counts from 0, so it gets 0. This needs a model that begins on page
            // 1, which is why each case has a new one.
            model.TurnPage(step.page - page);
            page = step.page;
            last = model.Press(step.key - 1);
        }
        return last;
    }
};

}  // namespace

TEST_F(CalculatorTest, StackOfValues)
{
    // Here x is level 1, the value entered last, and y is level 2. Where the result is an error,
    // both hold what they held before the key: 3 divided by 0 leaves 0 and 3.
    const CaseT cases[] = {
        {"results leave the rest of the stack", {Type(1), Type(2), Type(3), ADD}, 5, 1},
        {"an angle stays", {Type(30), SINE}, 0.5, 30},
        {"an argument that is used up goes", {Type(7), Type(100), LOG}, 2, 7},
        {"nothing is divided by 0", {Type(3), Type(0), DIVIDE}, 0, 3, ModelT::RES_NoResult},
        {"no tangent of a right angle", {Type(90), TANGENT}, 90, 0, ModelT::RES_NoResult},
        {"no root of a negative power", {Type(-8), Type(0.5), POWER}, 0.5, -8, ModelT::RES_NoResult},
        {"too large", {Type(1), Type(ModelT::LARGEST), ADD}, ModelT::LARGEST, 1, ModelT::RES_OutOfRange},
        {"angles of a full turn", {Type(-1), Type(0), POLAR}, 1, 270},
        {"coordinates of an angle and a distance", {Type(30), Type(2), RECTANGULAR}, std::sqrt(3), 1},
        {"exchanged", {Type(1), Type(2), EXCHANGE}, 1, 2},
        {"a cleared value takes nothing else along", {Type(1), Type(2), Type(3), CLEAR_X, ADD}, 2, 1},
        {"memory", {Type(5), STORE, Key(7, 6), RECALL}, 5, 0},
        {"mean of what is left",
         {Type(2), SAMPLE, Type(4), SAMPLE, Type(9), SAMPLE, Type(9), REMOVE, MEAN},
         3,
         6},
        {"deviation", {Type(2), SAMPLE, Type(4), SAMPLE, DEVIATION}, std::sqrt(2), 6},
        {"millimetres beside millions",
         {Type(5539110.319), SAMPLE, Type(5539110.322), SAMPLE, Type(5539110.323), SAMPLE, Type(7), SAMPLE,
          Type(5539110.321), SAMPLE, Type(5539110.319), SAMPLE, Type(7), REMOVE, DEVIATION},
         0.00178885438,
         27695551.604},
        {"no mean of nothing", {Type(2), MEAN}, 2, 0, ModelT::RES_NoResult},
    };
    for (const CaseT& test : cases) {
        SCOPED_TRACE(test.what);
        const UTL::RefPtrC<ModelT> model(new ModelT);
        EXPECT_EQ(run(*model, test.steps), test.last);
        EXPECT_NEAR(model->GetLevel(1), test.x, 1e-7);
        EXPECT_NEAR(model->GetLevel(2), test.y, 1e-7);
    }
    const UTL::RefPtrC<ModelT> inGon(new ModelT);
    inGon->GetConfigModel()->SetAngleUnit(CalculatorConfigureModelC::ANGLE_GON);
    // A right angle is 100 gon, so the sine is 1. The cases above count in degrees, where 30 gives
    // 0.5.
    run(*inGon, {Type(100), SINE});
    EXPECT_NEAR(inGon->GetLevel(1), 1, 1e-9);
}

TEST_F(CalculatorTest, OperatorWaitsForItsSecondValue)
{
    // Only the input is compared in this test. The second 0 in some cases is y, given just to
    // reach the expected result behind it.
    const CaseT cases[] = {
        {"typed", {Type(2), ADD, Type(3)}, 5},
        {"a constant counts as typed", {Type(2), ADD, PI}, 2 + 3.141592653589793},
        {"the last operator counts", {Type(6), ADD, DIVIDE, Type(3)}, 2},
        {"a chain", {Type(2), ADD, Type(3), ADD, Type(4)}, 9},
        {"nothing is divided by 0", {Type(6), DIVIDE, Type(0)}, 0, 0, ModelT::RES_NoResult},
        {"the value before", {Type(2), Type(3), POWER}, 8},
        {"coordinates there and back", {Type(3), Type(4), POLAR, RECTANGULAR, PREVIOUS}, 3},
        {"too large", {Type(100000), SQUARE}, 100000, 0, ModelT::RES_OutOfRange},
    };
    for (const CaseT& test : cases) {
        SCOPED_TRACE(test.what);
        const UTL::RefPtrC<ModelT> model(new ModelT);
        model->GetConfigModel()->SetModeOfCalculation(CalculatorConfigureModelC::MODE_STANDARD);
        EXPECT_EQ(run(*model, test.steps), test.last);
        EXPECT_NEAR(model->GetInput(), test.x, 1e-9);
    }
}

TEST_F(CalculatorTest, SecondsOfAnAngleStandInItsLine)
{
    const UTL::RefPtrC<ModelT> model(new ModelT);
    model->GetConfigModel()->SetModeOfCalculation(CalculatorConfigureModelC::MODE_STANDARD);
    // 0.5125 degrees are 30.75 minutes, and 0.75 minutes are 45 seconds, hence 12.3045.
    run(*model, {Type(12.5125), Key(4, 1)});
    EXPECT_EQ(model->GetFormula(1), L"→DMS (12.5125) = 12.3045");
}

TEST_F(CalculatorTest, EntryThatIsNoValueIsToldAndChangesNothing)
{
    ASSERT_TRUE(CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_CALCULATOR));
    OBS::Settle();
    // The calculator stays open between the two rounds, so the second one also changes the mode of
    // a calculator in use.
    for (const wchar_t* mode : {L"RPN", L"Standard"}) {
        SCOPED_TRACE(StringC(mode).ToNarrow());
        driver.F(2, true);
        driver.Type(mode);
        driver.F(1);
        type(L"2.5");
        driver.Type(L"1..5");
        // The two bad entries end in different ways, one with ENTER and one with a function key,
        // and each has a message of its own.
        EXPECT_EQ(told(1, [this] { driver.Enter(); }), MessagesT{MSG_NR_NO_PARAMETER_ENTERED});
        driver.Type(L"99999999999");
        EXPECT_EQ(told(1, [this] { driver.F(5); }), MessagesT{MSG_VALUE_RANGE});
        // Neither the refused entries nor the key pressed on the second one may have touched the
        // 2.5.
        EXPECT_EQ(driver.Screen().lines.back().value, L"2.50000");
    }
    EXPECT_EQ(driver.Screen().title, L"Calculator");
}

TEST_F(CalculatorTest, ValueOfALineOutlivesAChangeOfMode)
{
    GUI::EditFloatingCtrlC line;
    line.SetDouble(1.8);
    GUI::CalculatorDataExchangeC::offer(&line);
    ASSERT_TRUE(CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_CALCULATOR));
    OBS::Settle();
    driver.F(2, true);
    driver.Type(L"Standard");
    driver.F(1);
    // Changing the mode must not cost the value that came from the line. The key after this hands
    // it back.
    EXPECT_EQ(driver.Screen().lines.back().value, L"1.80000");
    driver.F(4, true);
    EXPECT_EQ(line.GetDouble(), 1.8);
}

TEST_F(CalculatorTest, MoreDecimalsAreTakenThanAreShown)
{
    ASSERT_TRUE(CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_CALCULATOR));
    OBS::Settle();
    driver.F(2, true);
    // Two steps down lead to the number of decimals, which becomes 0.
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Type(L"0");
    driver.F(1);
    type(L"1.5");
    driver.Type(L"2.5");
    driver.F(1);
    // 1.5 + 2.5 is 4. Had the entries been rounded up as they are shown, 2 + 3 would give 5.
    EXPECT_EQ(driver.Screen().lines.back().value, L"4");

    type(L"100.54");
    driver.Type(L"100.5");
    driver.F(3);
    // 100.54 * 100.5 is 10104.27. Taking the second entry for the first one again would give
    // 10108.
    EXPECT_EQ(driver.Screen().lines.back().value, L"10104") << "not 100.54 again";
}

TEST_F(CalculatorTest, WorkedWithTheKeys)
{
    ASSERT_TRUE(CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_CALCULATOR));
    OBS::Settle();
    const auto lines = [this] {
        std::vector<StringC> values;
        for (const auto& line : driver.Screen().lines)
            values.push_back(line.value);
        return values;
    };
    type(L"2");
    type(L"3");
    driver.Type(L"4");
    driver.Esc();
    // ESC drops only the 4, which was typed but not entered, so the 3 is last again and F1 adds 2
    // and 3.
    EXPECT_EQ(lines().back(), L"3.00000");
    driver.F(1);
    EXPECT_EQ(lines().back(), L"5.00000");
    // ENTER doubles the value, and a digit begins another one.
    driver.Enter();
    driver.F(1);
    EXPECT_EQ(lines().back(), L"10.00000");
    driver.Enter();
    driver.Type(L"4");
    driver.F(3);
    // The 4 takes the place of the copy that ENTER made, so this is 10 * 4.
    EXPECT_EQ(lines().back(), L"40.00000");
    driver.Key(GUI::KEYCODE_LEFT);
    // Going left from the first page leads round to the last one, whose first key is STORE.
    EXPECT_EQ(driver.Screen().keys[0].text, StringC(L"STO"));

    driver.F(2, true);
    driver.Enter();
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    driver.F(1);
    EXPECT_EQ(driver.Screen().title, L"Calculator");
    driver.Esc();
    ASSERT_TRUE(CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_CALCULATOR));
    OBS::Settle();
    EXPECT_EQ(driver.Screen().title, L"Calculator") << "the mode is kept";
}

}  // namespace FWK

/*
 * Drives the demo start menu by its keys and checks what the opened pages show or leave behind.
 * The fixture sets the menu as dialog of the active application; a test then types the number of
 * an entry and works on the page behind it.
 */
#include "../../Framework/Test/InstrumentTest.h"

#include "Tools/DemoMenu.h"

#include "CPI_Sensor.h"

namespace {

class DemoTest : public InstrumentTest {
protected:
    DemoTest()
    {
        auto* const application = new GUI::SingleDialogAppC;
        application->SetDialog(new StartMenuDialog);
        GUI::AppMgntC::SetActiveApp(application);
        OBS::Settle();
    }
};

}  // namespace

TEST_F(DemoTest, MeasuredPointIsHandedBack)
{
    driver.Type("1");
    driver.F(2);
    driver.F(3);
    driver.Type("P1");
    driver.F(4);
    const StringC easting = driver.Screen().lines[4].value;
    driver.F(6);
    EXPECT_EQ(driver.Screen().title, L"Coordinate Management");
    EXPECT_EQ(driver.Screen().lines[0].value, L"P1");
    EXPECT_EQ(driver.Screen().lines[1].value, easting);
}

TEST_F(DemoTest, LinesOfASurveyStandWithoutAJob)
{
    driver.Type("3");
    std::vector<StringC> values;
    for (const auto& line : driver.Screen().lines)
        values.push_back(line.value);
    ASSERT_GE(values.size(), 6U);
    EXPECT_EQ(values[0], L"point001");
    EXPECT_EQ(values[5], L"house") << "no codelist knows it";
    driver.F(6, true);
}

TEST_F(DemoTest, EngineOfASurveyGoesOn)
{
    driver.Type("2");
    EXPECT_TRUE(CPI::Sensor()->IsActive());
    driver.F(1);
    EXPECT_FALSE(CPI::Sensor()->IsActive());
    // Switched on past the page: after the second F1 and the last key it must still run.
    CPI::Sensor()->Activate();
    driver.F(1);
    driver.F(6, true);
    EXPECT_TRUE(CPI::Sensor()->IsActive());
}

/*
 * Checks how the units and formats survive storing and loading, and what loading makes of missing,
 * short or senseless records. Each test works on a simulated instrument that keeps its data in a
 * temporary folder.
 */
#include "GUI_Config.h"

#include "CPI_Archive.h"
#include "PageFixture.h"
#include "SIM_Instrument.h"

namespace GUI {
namespace {

class ConfigTest : public PageTest {
protected:
    ConfigTest() { SIM::InstrumentC::start(SIM::EDITION_GNSS, m_oFolder.path()); }

    UTL::TemporaryFolderC m_oFolder;
    ConfigC config;
};

TEST_F(ConfigTest, SetWithoutUnitsGivesTheFirstOfEach)
{
    // Values other than the defaults, so that the metre and the 3 places below must come from
    // Load.
    config.SetUnitDistance(ConfigC::UD_USMile);
    config.SetDecimalPlacesDistance(0);
    EXPECT_TRUE(config.Load());
    EXPECT_EQ(config.GetUnitDistance(), ConfigC::UD_Metre);
    EXPECT_EQ(config.GetDecimalPlacesDistance(), 3);
}

TEST_F(ConfigTest, StoredUnitsComeBackAndAChangedOrderIsTold)
{
    config.SetUnitDistance(ConfigC::UD_USFoot);
    config.SetResolutionAngle(ConfigC::RA_TenthSecond);
    config.SetFormatGeod(ConfigC::FGE_LongitudeFirst);
    config.SetDeclinationMagnetic(-0.0123456789);
    ASSERT_TRUE(config.Store());

    ConfigC other;
    NotesC notes(other.GetCoordOrderSubject());
    ASSERT_TRUE(other.Load());
    // The second Load finds the order already changed and must stay silent.
    ASSERT_TRUE(other.Load());
    OBS::Settle();
    EXPECT_EQ(notes.take(), "0(0) ") << "told once, with the change";
    EXPECT_EQ(other.GetUnitDistance(), ConfigC::UD_USFoot);
    EXPECT_EQ(other.GetResolutionAngle(), ConfigC::RA_TenthSecond);
    EXPECT_EQ(other.GetDeclinationMagnetic(), -0.0123456789);
}

TEST_F(ConfigTest, DamagedRecordLeavesAllAsItWas)
{
    CPI::ConfigSetArchiveC record(0, 116);
    // The record ends after one value. Load must refuse it as a whole and not keep what it could
    // read.
    record << 3;
    ASSERT_TRUE(record.Store());
    EXPECT_FALSE(config.Load());
    EXPECT_EQ(config.GetUnitDistance(), ConfigC::UD_Metre);
}

TEST_F(ConfigTest, ChoicesThatDoNotExistCountAsNotThere)
{
    CPI::ConfigSetArchiveC record(0, 116);
    record << 100000 << int(ConfigC::UA_Mil) << -1;
    // Fills up the 16 choices; behind them come the places for distance and angle and the
    // declination. 99 places fall back to 3, while the valid 2 beside them is kept.
    for (int choice = 3; choice < 16; ++choice)
        record << 0;
    record << 99 << 2 << 0.5;
    ASSERT_TRUE(record.Store());
    ASSERT_TRUE(config.Load());
    EXPECT_EQ(config.GetUnitDistance(), ConfigC::UD_Metre);
    EXPECT_EQ(config.GetUnitAngle(), ConfigC::UA_Mil);
    EXPECT_EQ(config.GetResolutionAngle(), ConfigC::RA_1Second);
    EXPECT_EQ(config.GetDecimalPlacesDistance(), 3);
    EXPECT_EQ(config.GetDecimalPlacesAngle(), 2);
    EXPECT_EQ(config.GetDeclinationMagnetic(), 0.5);
}

}  // namespace
}  // namespace GUI

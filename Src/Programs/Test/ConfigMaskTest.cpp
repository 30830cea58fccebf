#include "Programs/FWK_ConfigMask.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"

#include "../../Framework/Test/InstrumentTest.h"
#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "UTL_Text.h"

#include <fstream>

namespace FWK {

namespace {

constexpr unsigned short FIRST_LINE = 900, SECOND_LINE = 901;

template <unsigned short id>
class LineC : public GUI::ComboLineCtrlC {
public:
    LineC() : ComboLineCtrlC(GUI::IC_String) { GetTextCtrl()->SetTextStr(StringC().Format("%d", id)); }
};

class ConfigMaskTest : public InstrumentTest {
protected:
    using InstrumentTest::InstrumentTest;

    /** Writes a mask as it stands in the configuration set. */
    static void store(unsigned long number, unsigned long version, const std::vector<int>& lines,
                      const wchar_t* name = L"Mine")
    {
        CPI::ConfigSetArchiveC record(0, number);
        record.SetVersionNumber(version);
        record << true << name << 2;
        for (size_t place = 0; place < ConfigMaskC::LINES; ++place)
            record << (place < lines.size() ? lines[place] : 0);
        ASSERT_TRUE(record.Store());
    }

    const ComboLineFactoryC<LineC<FIRST_LINE>, FIRST_LINE, 1> first;
    const ComboLineFactoryC<LineC<SECOND_LINE>, SECOND_LINE, 1> second;
};

class TotalStationMaskTest : public ConfigMaskTest {
protected:
    TotalStationMaskTest() : ConfigMaskTest(SIM::EDITION_TOTAL_STATION) {}
};

TEST_F(ConfigMaskTest, InstrumentsBeginWithMasksOfTheirOwn)
{
    const auto names = [](GUI::SensorPlatformT platform) {
        std::vector<std::string> names;
        for (int number = -1; number <= 5; ++number)
            names.push_back(DisplayMaskDialogC::GetMaskName(number, 0, platform).ToNarrow());
        return names;
    };
    using NamesT = std::vector<std::string>;
    EXPECT_EQ(names(GUI::SP_GPS), (NamesT{"", "Survey", "Code", "Notes", "Point", "Auto", ""}));
    EXPECT_EQ(names(GUI::SP_TPS), (NamesT{"", "Survey", "Coords", "Code", "Full", "Auto", ""}));
    EXPECT_TRUE(DisplayMaskDialogC::IsMaskVisible(2, 0));
    EXPECT_FALSE(DisplayMaskDialogC::IsMaskVisible(3, 0));

    instrument.setProperty(CPI::PROP_REDUCED_GNSS, true);
    EXPECT_EQ(names(GUI::SP_GPS), (NamesT{"", "Survey", "", "", "", "Auto", ""}));
    ConfigMaskC mask(0, SET_DISPLAY_MASK_GNSS, true);
    EXPECT_EQ(mask.GetComboLineId(5), LINE_EMPTY);
    instrument.setProperty(CPI::PROP_SECOND_BRAND, true);
    ASSERT_TRUE(mask.LoadFactoryDefaults());
    EXPECT_EQ(mask.GetComboLineId(5), LINE_LINEWORK);
}

TEST_F(ConfigMaskTest, PageShowsTheStoredLines)
{
    store(SET_DISPLAY_MASK_GNSS + 1, 2, {FIRST_LINE, 999, SECOND_LINE, 1, 0, 1}, L"TooLong");
    auto* const page = new DisplayMaskDialogC(1, 0, nullptr);
    page->InsertHorizontalLineSeparator();
    page->Show();
    OBS::Settle();
    const auto screen = driver.Screen();
    EXPECT_EQ(page->GetCaptionStr(), L"TooLon");
    ASSERT_EQ(screen.lines.size(), 3u);
    const auto& [one, two, end] = std::tie(screen.lines[0], screen.lines[1], screen.lines[2]);
    EXPECT_EQ(one.label, L"900");
    EXPECT_TRUE(one.fixed);
    EXPECT_EQ(two.label, L"901");
    EXPECT_EQ(two.id, 3);
    EXPECT_FALSE(two.fixed) << "the unknown line is the second fixed one, an empty one";
    EXPECT_EQ(two.rect.y - one.rect.y, 2 * page->GetDefaultCtrlHeight());
    EXPECT_EQ(end.rect.y - two.rect.y, page->GetDefaultCtrlHeight()) << "gaps at the end are left out";
    page->Hide();
    delete page;
}

TEST_F(ConfigMaskTest, NamesOfTheFactoryFollowTheLanguage)
{
    ConfigMaskC mask(0, SET_DISPLAY_MASK_GNSS, true);
    mask.SetMaskName(mask.GetMaskName());
    mask.SetFixLinesNo(2);
    ASSERT_TRUE(mask.SaveConfigMaskDef());
    const UTL::TemporaryFolderC language;
    std::ofstream(language.path() + "/Programs.txt") << "0\t4530\tMASK_SURVEY_GNSS_TOK\tMessung\n";
    ASSERT_TRUE(UTL::TextsC::SetLanguage(language.path()));
    EXPECT_EQ(DisplayMaskDialogC::GetMaskName(0, 0), L"Messung");
    UTL::TextsC::SetLanguage({});
}

TEST_F(ConfigMaskTest, RecordsThatCannotBeUsedGiveWayToDefaults)
{
    store(SET_DISPLAY_MASK_GNSS, 1, {FIRST_LINE});
    EXPECT_EQ(DisplayMaskDialogC::GetMaskName(0, 0), L"Survey");
    CPI::ConfigSetArchiveC broken(0, SET_DISPLAY_MASK_GNSS + 1);
    broken.SetVersionNumber(2);
    broken << true << L"Half" << 1 << 150;
    ASSERT_TRUE(broken.Store());
    EXPECT_EQ(DisplayMaskDialogC::GetMaskName(1, 0), L"Code");
}

TEST_F(TotalStationMaskTest, OlderMasksAreRead)
{
    store(SET_DISPLAY_MASK_TOTAL_STATION, 1, {FIRST_LINE});
    EXPECT_EQ(DisplayMaskDialogC::GetMaskName(0, 0), L"Mine");
}

TEST_F(ConfigMaskTest, AMaskIsWrittenIntoNoOtherRecord)
{
    const auto save = [](GUI::SensorPlatformT platform, unsigned long record) {
        const bool saved = ConfigMaskC(0, record, platform, false).SaveConfigMaskDef();
        EXPECT_EQ(CPI::ConfigSetArchiveC(0, record).Load(), saved) << record;
        return saved;
    };
    EXPECT_FALSE(save(GUI::SP_TPS, SET_DISPLAY_MASK_TOTAL_STATION - 1));
    EXPECT_FALSE(save(GUI::SP_GPS, SET_DISPLAY_MASK_GNSS - 1));
    EXPECT_FALSE(save(GUI::SP_GPS, SET_DISPLAY_MASK_GNSS + 5));
    EXPECT_FALSE(save(GUI::SP_GPS, 0));
    EXPECT_TRUE(save(GUI::SP_GPS, SET_DISPLAY_MASK_GNSS));
    EXPECT_TRUE(save(GUI::SP_GPS, SET_DISPLAY_MASK_GNSS + 4));
    EXPECT_EQ(DisplayMaskDialogC::GetMaskNumber(L"Nobody"), -1);
    EXPECT_EQ(DisplayMaskDialogC::GetMaskNumber(L""), -1);
    EXPECT_EQ(DisplayMaskDialogC::DetermineConfigKey(-1, GUI::SP_GPS), 0u);
    EXPECT_EQ(DisplayMaskDialogC::DetermineConfigKey(0, GUI::SP_LIBRARY), 0u);
}

}  // namespace

}  // namespace FWK

/*
 * Checks which names and lines a display mask has, and when its stored record is used or replaced
 * by defaults. store() writes records by hand in the layout the masks read, so tests can also
 * produce old versions and unknown lines. DisplayMaskDialogC turns such a record into a page,
 * whose lines are then read from the screen. Instrument properties and the coding settings change
 * the result, so tests set them before they open a page.
 */
#include "Programs/FWK_ConfigMask.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_TransactionManager.h"
#include "PointEntry/FWK_SurveyModel.h"
#include "Settings/FWK_ConfigCoding.h"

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
    // The label is the line's own number, so a test can tell from the screen which stored entry it
    // sees.
    LineC() : ComboLineCtrlC(GUI::IC_String) { GetTextCtrl()->SetTextStr(StringC().Format("%d", id)); }
};

class ConfigMaskTest : public InstrumentTest {
protected:
    using InstrumentTest::InstrumentTest;

    /** Writes a mask as it stands in the configuration set. */
    static void store(unsigned long number, unsigned long version, const std::vector<int>& lines,
                      const wchar_t* name = L"Mine")
    {
        // The record number is the base of the platform plus the mask number:
        // SET_DISPLAY_MASK_GNSS + 1 holds mask 1.
        CPI::ConfigSetArchiveC record(0, number);
        record.SetVersionNumber(version);
        // The order is part of the format: a flag, the name, the number of fixed lines, then the
        // line numbers.
        record << true << name << 2;
        // The list is filled up with 0 to ConfigMaskC::LINES entries, so a test names just the
        // lines it needs and the record still has its full length.
        for (size_t place = 0; place < ConfigMaskC::LINES; ++place)
            record << (place < lines.size() ? lines[place] : 0);
        // A failed assertion leaves only this function; the calling test goes on.
        ASSERT_TRUE(record.Store());
    }

    // These factories make 900 and 901 known line numbers while the fixture lives. Nothing here
    // makes 999, which serves as the unknown line.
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
        // Runs one past either end of the masks 0 to 4, so the first and last of the seven names
        // must be empty.
        for (int number = -1; number <= 5; ++number)
            names.push_back(DisplayMaskDialogC::GetMaskName(number, 0, platform).ToNarrow());
        return names;
    };
    using NamesT = std::vector<std::string>;
    EXPECT_EQ(names(GUI::SP_GPS), (NamesT{"", "Survey", "Code", "Notes", "Point", "Auto", ""}));
    EXPECT_EQ(names(GUI::SP_TPS), (NamesT{"", "Survey", "Coords", "Code", "Full", "Auto", ""}));
    EXPECT_TRUE(DisplayMaskDialogC::IsMaskVisible(2, 0));
    // A name does not make a mask visible: mask 3 has one on both platforms.
    EXPECT_FALSE(DisplayMaskDialogC::IsMaskVisible(3, 0));

    instrument.setProperty(CPI::PROP_REDUCED_GNSS, true);
    // The reduced instrument keeps masks 0 and 4; the numbers between them lose their names but
    // are not moved up.
    EXPECT_EQ(names(GUI::SP_GPS), (NamesT{"", "Survey", "", "", "", "Auto", ""}));
}

TEST_F(ConfigMaskTest, LineworkAppearsWithTheFirstCodeThatDraws)
{
    using CodeT = ODM::DbCodeDescriptorC;
    ODM::DbDatabaseC* const job = AppSystemInfoC::Instance()->GetMeasJobDatabase(false);
    ODM::DbCodeDescriptorRefC tree, kerb;
    ASSERT_TRUE(TransactionManagerC::Write([&] {
        for (auto* const code : {&tree, &kerb}) {
            *code = ODM::DbCodeDescriptorRefC(CodeT::CreateCodeDescriptor(job));
            (*code)->SetCodeId(code == &tree ? L"TREE" : L"KERB");
            (*code)->SetIntendedUse(CodeT::IUK_PointCode);
        }
        // Only the kerb draws lines. It also gets one attribute, which the string setting is
        // compared with further down.
        kerb->SetStringableFlag(CodeT::SF_Lines);
        ODM::DbCodeAttributeDescriptorC::CreateCodeAttributeDescriptor(job)->SetCodeDescriptor(kerb);
    }));
    const UTL::RefPtrC<SurveyModelC> survey(new SurveyModelC);
    std::unique_ptr<DisplayMaskDialogC> page;
    const auto open = [&](int mask) {
        page = std::make_unique<DisplayMaskDialogC>(mask, 0, survey.get());
        page->Show();
        OBS::Settle();
    };
    const auto isShownWith = [&](const ODM::DbCodeDescriptorRefC& code, ConfigLineworkT linework, unsigned short strings) {
        ConfigCodingModelC coding;
        coding.SetLinework(linework);
        coding.SetStringAttrib(strings);
        EXPECT_TRUE(coding.SaveData());
        // The settings are saved before the code changes. Clearing the code first makes setting it
        // a real change even when the same one comes again, as the kerb does three times in a row.
        survey->SetCodeDescriptorRef({});
        survey->SetCodeDescriptorRef(code);
        OBS::Settle();
        return isShown(L"Linework");
    };
    open(1);
    // Measured while Linework is still hidden, to prove later that its appearance moves nothing
    // below it.
    const int below = line(L"Quality 3D").rect.y;
    EXPECT_FALSE(isShown(L"Linework"));
    EXPECT_FALSE(isShownWith(tree, CL_On, 0));
    EXPECT_FALSE(isShownWith(kerb, CL_Off, 0));
    EXPECT_FALSE(isShownWith(kerb, CL_On, 1)) << "a number tells lines of one code apart";
    EXPECT_TRUE(isShownWith(kerb, CL_On, 0));
    EXPECT_EQ(line(L"Quality 3D").rect.y, below) << "no other line moves";
    // The same tree was refused at the start. Once a drawing code has brought the line up, it
    // stays on this page.
    EXPECT_TRUE(isShownWith(tree, CL_On, 0)) << "a tree may stand between two corners";
    page->Hide();

    // Opens a new page each time, so what an earlier page had brought up does not count.
    const auto isShownOn = [&](int mask) {
        open(mask);
        const bool isShownThere = isShown(L"Linework");
        page->Hide();
        return isShownThere;
    };
    EXPECT_FALSE(isShownOn(1));
    EXPECT_TRUE(TransactionManagerC::Write([&] { ODM::DbFeatureC::CreateFeature(job); }));
    EXPECT_TRUE(isShownOn(1)) << "another one may begin with a tree, too";
    survey->SetCodeDescriptorRef(kerb);
    EXPECT_TRUE(isShownOn(1)) << "the survey is opened again";
    ConfigCodingModelC coding;
    coding.SetLinework(CL_On);
    // The setting picks an attribute by number. The kerb has one, so 1 finds it and hides the
    // line, while 2 finds none and the line stays.
    for (const unsigned short strings : {1, 2}) {
        coding.SetStringAttrib(strings);
        EXPECT_TRUE(coding.SaveData());
        EXPECT_EQ(isShownOn(1), strings == 2) << "the code has one attribute";
    }
    survey->SetCodeDescriptorRef({});
    // Here the mask itself lists the line, so it appears although no code is set.
    store(SET_DISPLAY_MASK_GNSS + 1, 2, {LINE_POINT_ID, LINE_LINEWORK});
    EXPECT_TRUE(isShownOn(1)) << "the user has put it there";
    instrument.setProperty(CPI::PROP_REDUCED_GNSS, true);
    // Mask 0 is asked because the reduced instrument has no mask 1.
    EXPECT_FALSE(isShownOn(0));
    instrument.setProperty(CPI::PROP_SECOND_BRAND, true);
    EXPECT_TRUE(isShownOn(0));
}

TEST_F(ConfigMaskTest, PageShowsTheStoredLines)
{
    // The entries test one rule each: 900 and 901 are known, 999 is not, and the 1, 0, 1 at the
    // end are gaps. The name is one character too long and is cut to six.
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
    // The id is the place in the stored list counted from one, so the unknown second entry still
    // uses up 2.
    EXPECT_EQ(two.id, 3);
    EXPECT_FALSE(two.fixed) << "the unknown line is the second fixed one, an empty one";
    // Two heights apart means that the unknown entry keeps an empty row between its neighbours.
    // The separator follows one height below 901, so the closing gaps take no room.
    EXPECT_EQ(two.rect.y - one.rect.y, 2 * page->GetDefaultCtrlHeight());
    EXPECT_EQ(end.rect.y - two.rect.y, page->GetDefaultCtrlHeight()) << "gaps at the end are left out";
    // The test owns the page and takes it off the screen before deleting it.
    page->Hide();
    delete page;
}

TEST_F(ConfigMaskTest, NamesOfTheFactoryFollowTheLanguage)
{
    ConfigMaskC mask(0, SET_DISPLAY_MASK_GNSS, true);
    // Stores the factory name unchanged. The record then exists, yet the name must still come from
    // the texts of the language.
    mask.SetMaskName(mask.GetMaskName());
    mask.SetFixLinesNo(2);
    ASSERT_TRUE(mask.SaveConfigMaskDef());
    const UTL::TemporaryFolderC language;
    // The temporary stream closes at the end of the statement, so the file is complete before
    // SetLanguage() reads it.
    std::ofstream(language.path() + "/Programs.txt") << "0\t4530\tMASK_SURVEY_GNSS_TOK\tMessung\n";
    ASSERT_TRUE(UTL::TextsC::SetLanguage(language.path()));
    EXPECT_EQ(DisplayMaskDialogC::GetMaskName(0, 0), L"Messung");
    // The language is shared by the whole process, so it is reset before the folder goes away.
    UTL::TextsC::SetLanguage({});
}

TEST_F(ConfigMaskTest, RecordsThatCannotBeUsedGiveWayToDefaults)
{
    // Version 1 is refused for GNSS, while the total station test below reads the same version.
    store(SET_DISPLAY_MASK_GNSS, 1, {FIRST_LINE});
    EXPECT_EQ(DisplayMaskDialogC::GetMaskName(0, 0), L"Survey");
    CPI::ConfigSetArchiveC broken(0, SET_DISPLAY_MASK_GNSS + 1);
    broken.SetVersionNumber(2);
    // Ends after one line entry. The readable name Half must not survive either: the whole mask
    // falls back to its default.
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
    // Besides returning the result, checks that the record exists exactly when saving succeeded,
    // so a refusal leaves nothing behind.
    const auto save = [](GUI::SensorPlatformT platform, unsigned long record) {
        const bool saved = ConfigMaskC(0, record, platform, false).SaveConfigMaskDef();
        EXPECT_EQ(CPI::ConfigSetArchiveC(0, record).Load(), saved) << record;
        return saved;
    };
    EXPECT_FALSE(save(GUI::SP_TPS, SET_DISPLAY_MASK_TOTAL_STATION - 1));
    EXPECT_FALSE(save(GUI::SP_GPS, SET_DISPLAY_MASK_GNSS - 1));
    // The five GNSS masks take the records from the base to base + 4, so + 5 is the first one
    // outside.
    EXPECT_FALSE(save(GUI::SP_GPS, SET_DISPLAY_MASK_GNSS + 5));
    EXPECT_FALSE(save(GUI::SP_GPS, 0));
    EXPECT_TRUE(save(GUI::SP_GPS, SET_DISPLAY_MASK_GNSS));
    EXPECT_TRUE(save(GUI::SP_GPS, SET_DISPLAY_MASK_GNSS + 4));
    EXPECT_EQ(DisplayMaskDialogC::GetMaskNumber(L"Nobody"), -1);
    EXPECT_EQ(DisplayMaskDialogC::GetMaskNumber(L""), -1);
    // The failure values fit together: an unknown name gives mask -1, that gives key 0, and record
    // 0 is refused above.
    EXPECT_EQ(DisplayMaskDialogC::DetermineConfigKey(-1, GUI::SP_GPS), 0u);
    EXPECT_EQ(DisplayMaskDialogC::DetermineConfigKey(0, GUI::SP_LIBRARY), 0u);
}

}  // namespace

}  // namespace FWK

#include "Programs/FWK_AppConfig.h"

#include "Framework/FWK_Messages.h"
#include "Framework/FWK_SystemState.h"
#include "Programs/FWK_ConfigMask.h"

#include "../../Framework/Test/InstrumentTest.h"
#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "GUI_MessageDialog.h"
#include "LOD_Apps.h"
#include "Tokens/common.h"
#include "UTL_Files.h"

#include <fstream>

namespace FWK {

namespace {

constexpr unsigned long APPLICATION = 12600;

/** An application with one value, a display mask and a log file. */
struct SettingsC : AppConfigModelC {
    int length = 0;
};

struct PageC : GUI::StandardDialogC {
    explicit PageC(SettingsC* settings)
        : settings(settings), length(new GUI::ComboLineCtrlC(GUI::IC_Integer, 1)),
          mask(new DisplayMaskCtrlC(settings))
    {
        mask->SetId(2);
        AddCtrl(new GUI::ComboLineCtrlC(GUI::IC_String, 3));  // may be empty
        AddCtrl(length);
        AddCtrl(mask);
    }
    void RefreshControls() override
    {
        length->GetIntegerInputCtrl()->SetLong(settings->length);
        StandardDialogC::RefreshControls();
    }
    void UpdateData() override
    {
        const auto entered = length->GetIntegerInputCtrl()->GetLong();
        if (entered != settings->length) {
            settings->length = static_cast<int>(entered);
            settings->Modified();
        }
    }
    SettingsC* settings;
    GUI::ComboLineCtrlC* length;
    DisplayMaskCtrlC* mask;
};

struct PagesC : AppConfigControllerC {
    explicit PagesC(SettingsC* settings) : AppConfigControllerC(APPLICATION)
    {
        SetModel(settings);
        LoadConfigData();
        GetTabbedDialog()->AddPage(new PageC(settings), 65535);
        log = new AppConfigLogPageC(settings);
        GetTabbedDialog()->AddPage(log, 65535);
    }
    void ReadModel(unsigned long, CPI::ConfigSetArchiveC* record) override
    {
        SettingsC& settings = static_cast<SettingsC&>(*GetModel());
        settings.length = 10;
        if (record)
            *record >> settings.length;
    }
    void UpdateModel(unsigned long, CPI::ConfigSetArchiveC* record) override
    {
        *record << static_cast<SettingsC&>(*GetModel()).length;
    }
    bool StoreConfigData() override { return !full && AppConfigControllerC::StoreConfigData(); }

    AppConfigLogPageC* log;
    bool full = false;
};

class AppConfigTest : public InstrumentTest {
protected:
    PagesC* open()
    {
        auto* const pages = new PagesC(settings.get());
        auto* const application = new GUI::SingleControllerAppC;
        application->SetType(APPLICATION);
        application->SetController(pages);
        GUI::AppMgntC::SetActiveApp(application);
        OBS::Settle();
        return pages;
    }
    static bool isOpen() { return GUI::AppMgntC::IsAppRunning(APPLICATION); }

    int stored()
    {
        const UTL::RefPtrC<SettingsC> fresh(new SettingsC);
        const PagesC pages(fresh.get());
        return fresh->length;
    }

    UTL::RefPtrC<SettingsC> settings{new SettingsC};
};

TEST_F(AppConfigTest, ValuesAreStoredWithContOnly)
{
    open();
    EXPECT_EQ(driver.Screen().lines[1].value, L"10");
    enter(1, L"2..5");
    driver.F(6);
    driver.F(1);
    EXPECT_TRUE(isOpen());
    EXPECT_EQ(driver.Screen().tab, 0) << "what is refused is shown";
    enter(1, L"25");
    driver.F(1);
    EXPECT_FALSE(isOpen());
    EXPECT_EQ(stored(), 25);

    open();
    driver.F(5);
    EXPECT_EQ(driver.Screen().lines[1].value, L"10");
    driver.Esc();
    EXPECT_FALSE(isOpen());
    EXPECT_EQ(settings->length, 25) << "the application goes on with what is stored";
    EXPECT_EQ(stored(), 25);

    open();
    driver.F(5);
    driver.F(1);
    EXPECT_EQ(stored(), 10);

    GUI::DialogC* const page = open()->GetTabbedDialog()->GetDialogAtTabIndex(0);
    enter(1, L"2..5");
    dynamic_cast<PageC&>(*page).length->SetCtrlState(GUI::BaseCtrlC::CS_ReadOnly);
    driver.F(1);
    EXPECT_FALSE(isOpen()) << "nobody can put right what cannot be edited";
}

TEST_F(AppConfigTest, FailedStoreIsNotReportedAsDone)
{
    PagesC* const pages = open();
    pages->full = true;
    enter(1, L"25");
    driver.F(1);
    EXPECT_TRUE(isOpen());
    EXPECT_EQ(driver.Screen().message, StringC(0, SETTINGS_NOT_STORED_TOK));
    EXPECT_EQ(driver.Screen().pageMessage, StringC()) << "nothing is asked of the line that is empty";
    pages->full = false;
    driver.F(1);
    EXPECT_FALSE(isOpen());
    EXPECT_EQ(stored(), 25);

    open()->full = true;
    enter(1, L"30");
    driver.F(1);
    driver.Esc();
    EXPECT_EQ(settings->length, 25) << "the application goes on with what is stored";
}

TEST_F(AppConfigTest, RecordsAreReadWithCare)
{
    const auto read = [this](unsigned long version, const wchar_t* logFile, bool whole) {
        CPI::ConfigSetArchiveC record(APPLICATION, 0);
        record.SetVersionNumber(version);
        record << 25 << true << logFile;
        if (whole)
            record << L"A.frt";
        EXPECT_TRUE(record.Store());
        settings = UTL::RefPtrC<SettingsC>(new SettingsC);
        const PagesC pages(settings.get());
        return settings->length;
    };
    EXPECT_EQ(read(1, L"A.log", true), 25);
    EXPECT_EQ(settings->GetLogFileName(), L"A.log");
    EXPECT_EQ(settings->GetFormatFileName(), L"A.frt");
    for (const wchar_t* name : {L"..", L"..\\A.log", L"Jobs/A.xcf", L"C:A.log"}) {
        EXPECT_EQ(read(1, name, true), 25);
        EXPECT_EQ(settings->GetLogFileName(), L"") << name;
    }
    EXPECT_EQ(read(2, L"A.log", true), 10) << "of another version";
    EXPECT_EQ(read(1, L"A.log", false), 10) << "ends too early";
    EXPECT_FALSE(settings->IsLogFileGenEnabled());
}

TEST_F(AppConfigTest, LogFileNeedsBothFiles)
{
    const auto shown = [this] {
        unsigned long number = 0;
        answer(1, &number);
        driver.F(1);
        EXPECT_TRUE(isOpen());
        EXPECT_EQ(driver.Screen().tab, 1);
        return number;
    };
    const auto write = [](const StringC& folder, const char* name) {
        std::ofstream(UTL::HostPath(folder.ToNarrow() + name)) << "[head]\n";
    };
    open();
    driver.F(6);
    driver.Tap(AppConfigLogPageC::LINE_USE);
    driver.Key(GUI::KEYCODE_UP);
    driver.Enter();
    EXPECT_EQ(driver.Screen().lines[0].value, L"Yes");
    EXPECT_EQ(shown(), MSG_NR_NO_PARAMETER_ENTERED);

    // A log replaces its file: none is proposed.
    write(settings->GetLogFilePath(), "POINTS.txt");
    driver.F(6);
    driver.F(6);
    EXPECT_EQ(shown(), MSG_NR_NO_PARAMETER_ENTERED);
    driver.Enter();
    driver.Enter();
    EXPECT_EQ(shown(), MSG_NO_FORMAT_FILE);

    write(settings->GetFormatFilePath(), "POINTS.frt");
    driver.F(6);
    driver.F(6);
    driver.F(1);
    EXPECT_FALSE(isOpen());
    EXPECT_EQ(settings->GetLogFileName(), L"POINTS.txt");
    EXPECT_EQ(settings->GetFormatFileName(), L"POINTS.frt");
}

TEST_F(AppConfigTest, DisplayMaskIsEditedWhereItIsChosen)
{
    struct ChangesT : OBS::CommandC, std::vector<unsigned short> {
        void take(unsigned short code, unsigned long) { push_back(code); }
    } changes;
    GetConfigSubject()->Attach({&changes, &ChangesT::take}, changes.GetLife());

    open();
    driver.Tap(2);
    EXPECT_EQ(driver.Screen().keys[KEY_F3].text, L"") << "no mask is chosen";
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    EXPECT_EQ(settings->GetComboBoxDisplayMask(), L"Survey");
    driver.F(3);
    for (int character = 0; character < ConfigMaskC::NAME_LENGTH; ++character)
        driver.Key(GUI::KEYCODE_BACKSPACE);
    for (const auto& [name, number] : {std::pair(L"", MSG_NR_NO_PARAMETER_ENTERED),
                                       {L"code", MSG_NR_ALREADY_EXISTS},
                                       {L"Auto", MSG_NR_ALREADY_EXISTS}}) {
        type(name);
        unsigned long shown = 0;
        answer(1, &shown);
        driver.F(1);
        EXPECT_EQ(shown, number);
    }
    type(L"Mine");
    driver.F(1);

    EXPECT_EQ(driver.Screen().lines[2].value, L"Mine");
    EXPECT_EQ(settings->GetComboBoxDisplayMask(), L"Mine");
    EXPECT_EQ(DisplayMaskDialogC::GetMaskName(0, 0), L"Mine");
    EXPECT_EQ(changes, std::vector<unsigned short>{NC_DISPLAY_MASKS_CHANGED});
    driver.Tap(1);
    EXPECT_EQ(driver.Screen().keys[KEY_F3].text, L"") << "the line has lost the focus";
}

/** The user gives pages other names, and each language has names of its own. */
TEST_F(AppConfigTest, SurveyPageIsKeptUnderItsNewName)
{
    struct SurveyC : PagesC {
        using PagesC::PagesC;
        void ReadModel(unsigned long key, CPI::ConfigSetArchiveC* record) override
        {
            PagesC::ReadModel(key, record);
            StringC mask;
            if (record)
                *record >> mask;
            GetModel()->SetDisplayMask(mask);
        }
        void UpdateModel(unsigned long key, CPI::ConfigSetArchiveC* record) override
        {
            PagesC::UpdateModel(key, record);
            *record << GetModel()->GetDisplayMask();
        }
    } pages(settings.get());
    const auto rename = [](int number, const StringC& name) {
        ConfigMaskC mask(0, DisplayMaskDialogC::DetermineConfigKey(number, GUI::SP_GPS), true);
        mask.SetMaskName(name);
        EXPECT_TRUE(mask.SaveConfigMaskDef());
    };
    settings->SetDisplayMask(L"Survey");
    ASSERT_TRUE(pages.StoreConfigData());
    rename(0, L"Mine");
    // Another page takes the old name.
    rename(1, L"Survey");
    for (const wchar_t* name : {L"Mine", L"Ours"}) {
        rename(0, name);
        pages.LoadConfigData();
        EXPECT_EQ(settings->GetDisplayMask(), name);
    }
}

TEST_F(AppConfigTest, LoadersVersionHolds)
{
    LOD::APP::DescriptionT description;
    description.id = APPLICATION;
    description.version = LOD::APP::VersionC(2, 5);
    description.articleNumber = "4711";
    description.releaseDate = 61042;
    const LOD::APP::RegistrationC application(description);
    open();
    settings->SetAppVersion({1, 0});
    settings->SetAppSerialNo(1);
    EXPECT_EQ(settings->GetAppVersion(), SDI::VersionInfoC(2, 5));
    EXPECT_EQ(settings->GetAppSerialNo(), 4711u);
    driver.F(5, true);
    const auto texts = driver.Screen().texts;
    ASSERT_EQ(texts.size(), 3u);
    EXPECT_EQ(texts[1].text, L"V2.05 / 02.01.2026");
    EXPECT_EQ(texts[2].text, L"Serial number 4711");
    driver.Esc();
}

TEST_F(AppConfigTest, SmallInstrumentsKeepWhatTheyHave)
{
    settings->SetLogFileName(L"A.log");
    settings->SetDisplayMask(L"Mine");
    instrument.setProperty(CPI::PROP_REDUCED_GNSS, true);
    instrument.setProperty(CPI::PROP_SECOND_BRAND, true);
    settings->SetLogFileGen(true);
    settings->SetLogFileName(L"B.log");
    settings->SetDisplayMask(L"Other");
    EXPECT_FALSE(settings->IsLogFileGenEnabled());
    EXPECT_EQ(settings->GetLogFileName(), L"A.log");
    EXPECT_EQ(settings->GetDisplayMask(), L"Mine");
    settings->SetLogFileName(L"");
    settings->SetDisplayMask(L"");
    EXPECT_EQ(settings->GetLogFileName(), L"");
    EXPECT_EQ(settings->GetComboBoxDisplayMask(), L"");
}

}  // namespace

}  // namespace FWK

/*
 * Checks the simulator without a window, from single parts up to whole runs. The smaller tests
 * call option reading, key scripts, held keys, data folders and the screen description directly.
 * The painting tests draw on cairo surfaces in memory and judge what the calls return or the
 * pixels themselves. The tests on HeadlessTest start an instrument with a script of keys and
 * search the text that the run prints. Such starts share one process and often one data folder, so
 * a later start meets what an earlier one stored, and their order matters. Where a test needs time
 * to pass without waiting, it moves UTL::ClockC forward.
 */
#include "../../Src/Framework/Test/InstrumentTest.h"

#include <gtest/gtest.h>

#include <fstream>

#include "Brush.h"
#include "DataFolder.h"
#include "Front.h"
#include "Headless.h"
#include "HeldKey.h"
#include "KeyScript.h"
#include "Painter.h"
#include "Pictures.h"
#include "ScreenText.h"
#include "StatusBar.h"
#include "UTL_Clock.h"
#include "UTL_Test.h"

namespace {

TEST(OptionsTest, RefusesWhatItDoesNotKnowByName)
{
    // Turns the outcome into text: the message of the exception, or an empty string if the
    // arguments were accepted. Another type of exception is not caught here and fails the test.
    const auto complaint = [](std::vector<const char*> arguments) {
        // The list has to look like argv, where the name of the program comes before the first
        // option.
        arguments.insert(arguments.begin(), "instrument");
        try {
            readOptions(static_cast<int>(arguments.size()), arguments.data());
        } catch (const std::invalid_argument& error) {
            return std::string(error.what());
        }
        return std::string();
    };
    EXPECT_EQ(complaint({"--keys", "F1", "--picture", "a.png", "--instrument", "total-station"}), "");
    EXPECT_NE(complaint({"--instrument", "sextant"}).find("sextant"), std::string::npos);
    EXPECT_NE(complaint({"--colour"}).find("--colour"), std::string::npos);
    EXPECT_NE(complaint({"--keys"}).find("--keys"), std::string::npos);
    // The same picture option passes above, where keys go with it; alone it must be refused.
    EXPECT_NE(complaint({"--picture", "a.png"}), "");
}

TEST(KeyScriptTest, KnowsEveryKeyAndNamesAnUnknownOne)
{
    // A quote before a word keeps the space in 'type:North field' within that word, whereas the
    // apostrophe inside O'Neil is an ordinary letter and must not open a quotation.
    EXPECT_NO_THROW(KeyScriptC(
        "F1 SF6 SF12 ENTER ESC UP DOWN LEFT RIGHT PGUP PGDN USER PROG 0 9 'type:North field' tap:12,40 "
        "wait:0.5 type:O'Neil card:out card:in free:20 charge:3 power:cut"));
    // Near misses of valid words: a number just outside its range (F13, SF0, free:101), the wrong
    // case, a missing coordinate, a negative or empty time, two digits in one word, an unknown
    // state of the card and a quote that is never closed.
    for (const char* word :
         {"F13", "SF0", "enter", "tap:1", "wait:-1", "wait:", "10", "card:up", "free:101", "'type:open"}) {
        try {
            KeyScriptC script(word);
            ADD_FAILURE() << word;
        } catch (const std::invalid_argument& error) {
            // The comparison adds 0 or 1 to the pointer and so skips an opening quote: for
            // 'type:open the message must contain type:open.
            const std::string_view name(word + (*word == '\''));
            EXPECT_NE(std::string(error.what()).find(name), std::string::npos);
        }
    }
}

class HeldKeyTest : public InstrumentTest {
protected:
    // Makes a new page the one of the active application. HeldKeyTest uses a second call to change
    // the page while a key is still held.
    static void show(const wchar_t* title)
    {
        auto* const page = new GUI::DialogC;
        page->SetTitleStr(title);
        auto* const application = new GUI::SingleDialogAppC;
        application->SetDialog(page);
        GUI::AppMgntC::SetActiveApp(application);
        OBS::Settle();
    }
};

// The key goes down on one page and is never released. After a second it repeats there, but once
// another page is shown the same second must bring nothing, or one long press would also act on
// the page it opened.
TEST_F(HeldKeyTest, RepeatsOnItsOwnPageOnly)
{
    constexpr long long HELD = 1000;
    show(L"Menu");
    HeldKeyC keys;
    keys.press(L'1');
    UTL::ClockC::Advance(HELD);
    EXPECT_TRUE(keys.poll());
    // A wait of 10 seconds must shrink to at most 100 ms while a key is held. WindowC::limitWait
    // relies on this, as no event arrives when a repetition is due.
    EXPECT_LE(keys.limit(10'000), 100) << "nothing else may wake the window";
    show(L"What it opened");
    UTL::ClockC::Advance(HELD);
    EXPECT_FALSE(keys.poll());
}

TEST_F(HeldKeyTest, TheLabelsOfTheFunctionKeysHaveNoGaps)
{
    // The screen lies in the middle of the front's width, so half the difference is the border at
    // its left. The test uses the same border above the screen.
    constexpr double EDGE = (FrontC::WIDTH - GUI::SCREEN_WIDTH) / 2;
    HeldKeyC keys;
    FrontC front(keys);
    // Tries each column of the screen, 10 units above its lower edge, so that even a gap of one
    // unit between two labels shows. The loop after it tries the first column outside on either
    // side, which must not count as a hit.
    for (int x = 0; x < GUI::SCREEN_WIDTH; ++x)
        EXPECT_TRUE(front.press(EDGE + x, EDGE + GUI::SCREEN_HEIGHT - 10)) << x;
    for (const double beside : {EDGE - 1, EDGE + GUI::SCREEN_WIDTH})
        EXPECT_FALSE(front.press(beside, EDGE + GUI::SCREEN_HEIGHT - 10)) << beside;
}

TEST(PainterTest, NumbersShrinkButNoFigureIsCut)
{
    cairo_surface_t* const surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, 10, 10);
    cairo_t* const target = cairo_create(surface);
    {
        // The block ends the life of the brush before the cairo context it paints with is
        // destroyed.
        BrushC brush(target);
        const BrushC::StyleT style;
        // Numbers shrink as far as they must: the one of 27 characters becomes smaller but stays
        // whole. Other text shrinks too, as the 16 characters of "Ridge road km 12" do, but the
        // long road name is also cut. A cut number would pass for another, valid one.
        const struct {
            const char* text;
            bool smaller, cut;
        } cases[] = {{"P0007", false, false},
                     {"4331297.03812345", true, false},
                     {"-1234567890123456789.123456", true, false},
                     {"1234567890.12345678 %", true, false},
                     {"Ridge road km 12", true, false},
                     {"Ridge road, from the bridge to the tunnel", true, true}};
        for (const auto& [text, smaller, cut] : cases) {
            constexpr double WIDTH = 72;
            const BrushC::FitT fit = brush.fit(text, style, WIDTH);
            EXPECT_EQ(fit.size < style.size, smaller) << text;
            EXPECT_EQ(fit.cut, cut) << text;
            // What was announced by fit must also hold when painting: the result of text may
            // exceed the width by no more than a tolerance of 0.1.
            EXPECT_LE(brush.text({0, 0, WIDTH, 10}, text, style), WIDTH + 0.1) << text;
        }
    }
    cairo_destroy(target);
    cairo_surface_destroy(surface);
}

TEST(PainterTest, PaintsThePicturesThatGuideToAPoint)
{
    cairo_surface_t* const surface = cairo_image_surface_create(CAIRO_FORMAT_RGB24, 10, 10);
    cairo_t* const target = cairo_create(surface);
    {
        BrushC brush(target);
        // Three single numbers and the 28 from 199 to 226 make 31 pictures. Only the result of
        // paintPicture is checked, not how a picture looks, so a surface of 10 by 10 is enough.
        std::vector<int> pictures{195, 409, 410};
        for (int bitmap = 199; bitmap <= 226; ++bitmap)
            pictures.push_back(bitmap);
        for (const int bitmap : pictures)
            EXPECT_TRUE(paintPicture(brush, {0, 0, 10, 10}, bitmap, look::INK)) << bitmap;
    }
    cairo_destroy(target);
    cairo_surface_destroy(surface);
}

TEST(PainterTest, NewsStandBesideWhatThePageSaysIfThereIsRoom)
{
    // The first two cases differ only in whether the news came after the page's own message, the
    // first and third only in the length of the news. So each condition is tested alone: the news
    // must be the later one and must fit beside the other text.
    const struct {
        const wchar_t *page, *news;
        bool isLater, isPainted;
    } cases[] = {{L"Stored: Point0001", L"The fixed solution is lost.", true, true},
                 {L"Stored: Point0001", L"The fixed solution is lost.", false, false},
                 {L"Stored: Point0001",
                  L"The position of the reference station is not correct, nor its height.", true, false}};
    for (const auto& [page, news, isLater, isPainted] : cases) {
        cairo_surface_t* const surface =
            cairo_image_surface_create(CAIRO_FORMAT_RGB24, GUI::SCREEN_WIDTH, GUI::SCREEN_HEIGHT);
        cairo_t* const target = cairo_create(surface);
        GUI::ScreenT screen;
        screen.pageMessage = page;
        screen.message = news;
        screen.isMessageLater = isLater;
        paintScreen(target, screen, {});
        // Cairo asks for a flush before the pixels of a surface are read directly, as drawing may
        // still be pending.
        cairo_surface_flush(surface);
        // Points to the row halfway between the top of the message area and that of the keys. The
        // halving comes before the multiplication by the stride, so the result is the start of a
        // whole row.
        const unsigned char* const middle =
            cairo_image_surface_get_data(surface) +
            (GUI::MESSAGE_TOP + GUI::KEYS_TOP) / 2 * cairo_image_surface_get_stride(surface);
        // RGB24 keeps each pixel in 32 bits, so the right half of the row can be compared as
        // integers. If one differs from the first, something is painted there; a plain background
        // has one value throughout.
        const auto* const right = reinterpret_cast<const std::uint32_t*>(middle) + GUI::SCREEN_WIDTH / 2;
        EXPECT_EQ(std::any_of(right, right + GUI::SCREEN_WIDTH / 2, [&](auto dot) { return dot != *right; }),
                  isPainted)
            << news;
        cairo_destroy(target);
        cairo_surface_destroy(surface);
    }
}

TEST(PainterTest, PartsThousandsOfNumbersOnly)
{
    const struct {
        const wchar_t *text, *parted;
    } cases[] = {{L"386", L"386"},
                 {L"1204", L"1\u2005204"},
                 {L"-4331297.0381", L"-4\u2005331\u2005297.0381"},
                 {L"2026-12-18", L"2026-12-18"},
                 {L"P12345", L"P12345"},
                 {L"", L""}};
    for (const auto& [text, parted] : cases)
        EXPECT_EQ(partThousands(text), StringC(parted));
}

TEST(StatusBarTest, KnowsTheIconsThatAreShown)
{
    GUI::ScreenT screen;
    EXPECT_EQ(statusIconAt(screen, 300, 10), std::nullopt);
    // With every word at 0 the battery and the memory are still found, but Bluetooth is not: at
    // the same place, x 185, it appears only once its word is set below.
    screen.icons.assign(ICON_COUNT, 0);
    EXPECT_EQ(statusIconAt(screen, 300, 10), ICON_BATTERY);
    EXPECT_EQ(statusIconAt(screen, 300, 40), std::nullopt);
    EXPECT_EQ(statusIconAt(screen, 150, 10), ICON_MEMORY);
    EXPECT_EQ(statusIconAt(screen, 185, 10), std::nullopt);
    screen.icons[ICON_BLUETOOTH] = 0x80;
    EXPECT_EQ(statusIconAt(screen, 185, 10), ICON_BLUETOOTH);
}

TEST(StatusBarTest, LooksDifferentWhereTheIconsTellMore)
{
    // Paints the bar with a single icon word set and returns the raw pixels. The rest of the
    // status is the same in both calls, so a difference can only come from that word.
    const auto painted = [](Icons icon, unsigned long word) {
        GUI::ScreenT screen;
        screen.icons.assign(ICON_COUNT, 0);
        screen.icons[icon] = word;
        StatusT status;
        status.card = status.internalMemory = 50;
        cairo_surface_t* const surface =
            cairo_image_surface_create(CAIRO_FORMAT_RGB24, GUI::SCREEN_WIDTH, GUI::TITLE_TOP);
        cairo_t* const target = cairo_create(surface);
        {
            BrushC brush(target);
            paintStatusBar(brush, screen, status);
        }
        cairo_destroy(target);
        cairo_surface_flush(surface);
        // The bytes are copied before the surface that owns them is destroyed. The length is given
        // because pixels may contain zero bytes, at which a plain C string would end.
        const std::string pixels(reinterpret_cast<const char*>(cairo_image_surface_get_data(surface)),
                                 static_cast<size_t>(cairo_image_surface_get_stride(surface)) *
                                     GUI::TITLE_TOP);
        cairo_surface_destroy(surface);
        return pixels;
    };
    const struct {
        const char* what;
        Icons icon;
        unsigned long one, other;
    } cases[] = {{"job in the internal memory, on the card", ICON_MEMORY, 1, 11},
                 {"quick coding on, off", ICON_QUICK_CODE, 3, 4},
                 {"Bluetooth device waited for, connected", ICON_BLUETOOTH, 0x01, 0x90},
                 {"raw data logged, automatic points", ICON_LOGGING, 0x1000, 0x0200},
                 {"automatic points without, with raw data", ICON_LOGGING, 0x0200, 0x1200}};
    // Compared inside EXPECT_TRUE, because EXPECT_NE would print both strings of pixels when it
    // fails.
    for (const auto& [what, icon, one, other] : cases)
        EXPECT_TRUE(painted(icon, one) != painted(icon, other)) << what;
}

// While the first object lives, a second one for the same folder must throw; after the block the
// folder can be taken again. The third gets a folder of its own, which lasts only as long as the
// object, so its path is copied out to be checked afterwards.
TEST(DataFolderTest, BelongsToOneInstrumentAtATime)
{
    const UTL::TemporaryFolderC folder;
    std::string fresh;
    {
        const DataFolderC first(folder.path() + "/new");
        EXPECT_THROW(DataFolderC second(folder.path() + "/new"), std::runtime_error);
        const DataFolderC third("");
        fresh = third.path();
        EXPECT_TRUE(std::filesystem::exists(fresh));
    }
    EXPECT_NO_THROW(DataFolderC again(folder.path() + "/new"));
    EXPECT_FALSE(std::filesystem::exists(fresh));
    // The path leads through /dev/null, which is not a folder, so nothing can be created beneath
    // it.
    EXPECT_THROW(DataFolderC file("/dev/null/x"), std::runtime_error);
}

TEST(ScreenTextTest, TellsWhatAPersonSees)
{
    GUI::ScreenT screen;
    screen.caption = "Survey";
    screen.title = "North field";
    screen.tabs = {{"Point", {}}, {"Code", {}}};
    // Tabs count from 0, so this is Code, which the description puts in brackets.
    screen.tab = 1;
    GUI::ScreenT::LineT line;
    line.label = "Antenna height";
    line.value = "2.000";
    line.unit = "m";
    line.state = 3;
    line.focus = true;
    screen.lines = {line};
    screen.pageMessage = "Point P0006 stored";
    // The keys count from 0 too, with the shifted ones after F1 to F6: index 0 is F1 and index 11
    // is SF6. The second member tells whether the key is on; if not, "(off)" follows its label.
    screen.keys[0] = {"STORE", true};
    screen.keys[11] = {"QUIT", false};
    EXPECT_EQ(describe(screen), "Survey | North field\n"
                                "Point  [Code]\n"
                                "> Antenna height           [2.000] m\n"
                                "-- Point P0006 stored\n"
                                "F1 STORE  SF6 QUIT (off)\n");
}

class HeadlessTest : public testing::Test {
protected:
    ~HeadlessTest() override
    {
        // So that what was typed into this instrument holds up nothing in the next one.
        UTL::ClockC::Advance(10'000);
        UTL::ClockC::Release();
    }

    // Runs one start of the instrument to the end of its keys and returns what it printed. The
    // check of the exit code does not leave the function when it fails, so the capture is still
    // ended and the next start can begin its own.
    static std::string screenAfter(const std::string& keys, const std::string& data, SIM::EditionT edition)
    {
        testing::internal::CaptureStdout();
        OptionsT options;
        options.keys = keys;
        options.data = data;
        options.edition = edition;
        EXPECT_EQ(runWithoutWindow(options), 0);
        return testing::internal::GetCapturedStdout();
    }

    // GoogleTest makes a new fixture for each test, so the folder lasts through the starts of one
    // test but is not shared with another.
    UTL::TemporaryFolderC m_oFolder;
};

TEST_F(HeadlessTest, StartsPressesKeysAndKeepsItsMemory)
{
    EXPECT_NE(screenAfter("5 2", m_oFolder.path(), SIM::EDITION_GNSS).find("Instrument settings"),
              std::string::npos);
    // The start as GNSS before this one used the same folder, yet has not answered the question:
    // the total station still asks which instrument to use.
    const std::string selection = screenAfter("", m_oFolder.path(), SIM::EDITION_TOTAL_STATION);
    EXPECT_NE(selection.find("Choose the instrument"), std::string::npos);
    screenAfter("ENTER UP ENTER F1", m_oFolder.path(), SIM::EDITION_TOTAL_STATION);
    // What was chosen once holds at the next start. MODE proposes the other sensor: CONT starts the user
    // interface again for it.
    EXPECT_NE(
        screenAfter("SF2", m_oFolder.path(), SIM::EDITION_TOTAL_STATION).find("Used last: Total station."),
        std::string::npos);
    const std::string menu = screenAfter("SF2 F1", m_oFolder.path(), SIM::EDITION_TOTAL_STATION);
    EXPECT_NE(menu.find("GNSS | Main menu"), std::string::npos) << menu;
}

TEST_F(HeadlessTest, EachSensorBeginsWithItsOwnCoordinateSystem)
{
    // All calls work on the same folder, so the second set of keys begins with the sensor and the
    // job that the first one left.
    const auto screen = [this](const char* keys) {
        return screenAfter(keys, m_oFolder.path(), SIM::EDITION_TOTAL_STATION);
    };
    EXPECT_NE(screen("F1 1").find("WGS84"), std::string::npos) << "the first job";
    // file_size throws if there is no file, so this also demands that the log exists.
    EXPECT_GT(std::filesystem::file_size(m_oFolder.path() + "/log.txt"), 0) << "of the sensor changed to";
    EXPECT_NE(screen("SF2 F1 3 4").find("<None>"), std::string::npos);
}

TEST_F(HeadlessTest, FormattedSystemMemoryHasTheDeliveredFilesAtOnce)
{
    // The job has a coordinate system with the delivered geoid model.
    screenAfter("3 4 F2 type:U ENTER DOWN DOWN ENTER F1 DOWN DOWN ENTER DOWN F1 F1 F1", m_oFolder.path(),
                SIM::EDITION_GNSS);
    // The keys format the memory and then, after two ESC, open a list in the same run. The
    // delivered format must be in it without another start, and the geoid file that the job uses
    // must be back as well.
    const std::string exported = screenAfter("6 1 F5 F4 F4 ESC ESC 4 1", m_oFolder.path(), SIM::EDITION_GNSS);
    EXPECT_NE(exported.find("[POINTS.frt]"), std::string::npos) << exported;
    EXPECT_TRUE(std::filesystem::exists(m_oFolder.path() + "/System/Gps/Geoid/EGM96.gem"));

    // The power was cut before the formatting had ended: the next start ends it.
    std::ofstream(m_oFolder.path() + "/System/formatting.part");
    // The file made above is empty: its presence alone marks the formatting as unfinished. This
    // start has to complete it before the list is opened, or the format would be missing from the
    // screen.
    const std::string finished = screenAfter("4 1", m_oFolder.path(), SIM::EDITION_GNSS);
    EXPECT_NE(finished.find("[POINTS.frt]"), std::string::npos) << finished;
}

TEST_F(HeadlessTest, DamagedSettingsAreToldUntilTheUserKnows)
{
    screenAfter("", m_oFolder.path(), SIM::EDITION_GNSS);
    // From here the instrument at work is one in another folder, so the settings file damaged next
    // is not the one in use.
    SIM::InstrumentC::start(SIM::EDITION_GNSS, m_oFolder.path() + "/elsewhere");
    std::fstream settings(m_oFolder.path() + "/settings.db", std::ios::in | std::ios::out | std::ios::binary);
    // Overwrites bytes 8192 to 12287. Opened for reading and writing, the file keeps its other
    // content, so it is damaged in the middle rather than replaced.
    settings.seekp(8192) << std::string(4096, 'x');
    settings.close();
    const auto isTold = [this](const char* keys) {
        return screenAfter(keys, m_oFolder.path(), SIM::EDITION_GNSS).find("settings were damaged") !=
               std::string::npos;
    };
    // Four starts in a fixed order: the message returns as long as no key answers it, F1 takes it
    // away within its own run, and the last start shows that this was remembered.
    EXPECT_TRUE(isTold(""));
    EXPECT_TRUE(isTold(""));
    EXPECT_FALSE(isTold("F1"));
    EXPECT_FALSE(isTold(""));
}

TEST(DataFolderTest, AnotherVersionBringsItsFormatsAndLeavesThoseOfTheUser)
{
    const UTL::TemporaryFolderC memory;
    const std::filesystem::path program = memory.path() + "/program", used = memory.path() + "/Convert";
    const auto write = [](const std::filesystem::path& file, const char* text) {
        std::filesystem::create_directories(file.parent_path());
        std::ofstream(file) << text;
    };
    // A missing file reads as empty text, so in the joined strings below it would leave a gap and
    // fail the comparison.
    const auto read = [&](const char* name) {
        std::ostringstream text;
        text << std::ifstream(used / name).rdbuf();
        return text.str();
    };
    // Delivered holds what the former version brought. JOB equals its copy there and may be
    // renewed, LIST differs and so belongs to the user, and WGS84 has a copy but is gone from the
    // folder in use, which means that the user deleted it.
    for (const char* name : {"JOB.frt", "LIST.frt", "WGS84.frt"})
        write(used / "Delivered" / name, "1");
    write(used / "JOB.frt", "1");
    write(used / "LIST.frt", "mine");
    for (const char* name : {"JOB.frt", "LIST.frt", "TABLE.frt", "POINTS.frt", "WGS84.frt"})
        write(program / name, "2");
    renewFormats(program, used);
    EXPECT_FALSE(std::filesystem::exists(used / "WGS84.frt"));
    EXPECT_EQ(read("JOB.frt") + " " + read("LIST.frt") + " " + read("TABLE.frt"), "2 mine 2");

    // Now the user changes and deletes files that the last renewal itself brought. They stay
    // changed and deleted under version 3 only if that renewal also recorded what it delivered.
    write(used / "TABLE.frt", "mine, too");
    std::filesystem::remove(used / "POINTS.frt");
    for (const char* name : {"JOB.frt", "LIST.frt", "TABLE.frt", "POINTS.frt"})
        write(program / name, "3");
    // The second pass has nothing new to bring and must leave the same result: a renewal may not
    // take the user's files for delivered ones at the next start.
    for (int start = 0; start < 2; ++start) {
        renewFormats(program, used);
        EXPECT_EQ(read("JOB.frt") + " " + read("LIST.frt") + " " + read("TABLE.frt"), "3 mine mine, too");
        EXPECT_FALSE(std::filesystem::exists(used / "POINTS.frt"));
    }
}

TEST_F(HeadlessTest, TouchScreenIsSwitchedWithItsKey)
{
    // The same keys run twice on one memory. The first F12 switches the touch screen off, so the
    // tap does nothing and the main menu stays. The setting outlasts the run, so the second F12
    // switches it on again and the tap leaves the menu.
    const std::string keys = "F12 wait:5 tap:240,170";
    const std::string off = screenAfter(keys, m_oFolder.path(), SIM::EDITION_GNSS);
    EXPECT_NE(off.find("Main menu"), std::string::npos) << off;
    EXPECT_NE(off.find("Touch screen off"), std::string::npos) << off;
    const std::string on = screenAfter(keys, m_oFolder.path(), SIM::EDITION_GNSS);
    EXPECT_EQ(on.find("Main menu"), std::string::npos) << on;
}

TEST_F(HeadlessTest, AfterAStartWhoGoesBackToACodeIsAskedWhetherItsLineGoesOn)
{
    // Begins with a space because it is appended to other scripts; without it the last word before
    // and F1 would become one unknown word.
    const std::string measure = " F1 wait:2 F1 F1 wait:1";
    // Code A draws a line, which code B closes.
    const std::string drawA =
        "5 1 3 DOWN DOWN DOWN DOWN ENTER DOWN ENTER F1 1 F1 F6 DOWN ENTER F2 type:A DOWN "
        "DOWN DOWN DOWN ENTER DOWN ENTER F1 F1" +
        measure;
    const std::string drawB = " ENTER F2 type:B F1 F4 F1" + measure;
    screenAfter(drawA + drawB, m_oFolder.path(), SIM::EDITION_GNSS);
    // What the program remembers is that of another instrument.
    const UTL::TemporaryFolderC other;
    // This run measures once more than the first, in a folder of its own. If the question below
    // relied on values left in the process instead of the stored job, it would meet those of this
    // instrument.
    screenAfter(drawA + measure + drawB, other.path(), SIM::EDITION_GNSS);
    const std::string screen = screenAfter("1 F1 wait:1 F4 wait:1 F6 DOWN ENTER UP F1 F1 wait:2 F1 F1",
                                           m_oFolder.path(), SIM::EDITION_GNSS);
    EXPECT_NE(screen.find("Go on with Line0001 (A)?"), std::string::npos) << screen;

    // A point without a code comes first next morning.
    const UTL::TemporaryFolderC later;
    screenAfter(drawA, later.path(), SIM::EDITION_GNSS);
    // Here code B was never used. The point measured first after the start has no code, and
    // choosing A afterwards must still lead to the question about the line from the run before.
    const std::string asked =
        screenAfter("1 F1 wait:1 F5 wait:1" + measure + " F6 DOWN ENTER DOWN F1 F1 wait:2 F1 F1",
                    later.path(), SIM::EDITION_GNSS);
    EXPECT_NE(asked.find("Go on with Line0001 (A)? With NO another one begins."), std::string::npos) << asked;
}

}  // namespace

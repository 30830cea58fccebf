/*
 * Tests the utilities: formatting, strings, text tables, numbers, reference counts, clock and call
 * queue, paths, files and the log. Much of what they touch is shared by the process, such as the
 * small wording, the held clock, the path roots and the open log. Tests that change it set it back
 * before they end, because others run after them. Files are made in temporary folders.
 */
#include "UTL_Test.h"

#include <cmath>
#include <fstream>
#include <limits>
#include <random>
#include <thread>

#include "../Src/Encoding.h"
#include "CTT.h"
#include "UTL_Clock.h"
#include "UTL_Files.h"
#include "UTL_RefCounter.h"
#include "Unit.h"

namespace {

class FormatTest : public UTL::TestC {};

// Calls FormatText directly, since each row of the table brings its values as a list.
StringC formatted(const StringC& format, std::initializer_list<UTL::FormatValueC> values)
{
    return UTL::FormatText(format.c_str(), values);
}

TEST_F(FormatTest, FillsEveryKindOfPlace)
{
    const StringC name(L"Größe");
    // The value need not have the type its place asks for: %d rounds 2.5000001 to 3, %s takes
    // numbers, and a text given to %d appears as it is. A star takes its width from the values, so
    // {5, 42} gives 00042. Unknown places such as %q stay in the text.
    const struct {
        StringC format;
        std::initializer_list<UTL::FormatValueC> values;
        StringC result;
    } cases[] = {
        {"%d %s", {7, "Survey"}, "7 Survey"},
        {"%ld", {std::int32_t(-1)}, "-1"},
        {"%lu", {std::int32_t(-1)}, "4294967295"},
        {"%X", {255}, "FF"},
        {"%0*d", {5, 42}, "00042"},
        {"%-6d|%+d", {12, 3}, "12    |+3"},
        {"%d", {2.5000001}, "3"},
        {"%.3lf m", {12}, "12.000 m"},
        {"%7.3f%2d", {1.5, 4}, "  1.500 4"},
        {"%S and %s", {name, "Maß"}, L"Größe and Maß"},
        {"%-7.3s|", {name}, L"Grö    |"},
        {"%s %s", {0.1, 12}, "0.1 12"},
        {"%d", {"%s"}, "%s"},
        {"%c%c", {L'ü', 'a'}, L"üa"},
        {"100 %% %q %", {}, "100 % %q %"},
    };
    for (const auto& test : cases)
        EXPECT_EQ(formatted(test.format, test.values), test.result) << test.result.ToNarrow();
}

TEST_F(FormatTest, ATextMayBeItsOwnFormatAndAPlaceWithoutValueShows)
{
    StringC text("%s and %s");
    // The target is also the format, so it must not be overwritten while it is being read. The %s
    // inside the value "A%s" must stay and not take the next value.
    text.Format(text, "A%s", "B");
    EXPECT_EQ(text, StringC("A%s and B"));

    // A place without a value shows a question mark and counts as one failed check, which the test
    // announces below.
    text.Format("%s and %s", "A");
    EXPECT_EQ(text, StringC("A and ?"));
    expectFailedChecks(1);
}

TEST_F(FormatTest, ScanReadsNumbersBetweenPlainText)
{
    // Starts at 9, so that the test sees whether Scan has written to the variables.
    int hours = 9;
    double seconds = 9;
    EXPECT_EQ(StringC("12:34.5").Scan("%d:%lf", hours, seconds), 2);
    EXPECT_EQ(hours, 12);
    EXPECT_EQ(seconds, 34.5);
    EXPECT_EQ(StringC("x").Scan("%d", hours), 0);
    // A place that cannot be read is set to 0; the 12 from the first call does not remain.
    EXPECT_EQ(hours, 0);
}

class StringTest : public UTL::TestC {};

TEST_F(StringTest, PartsStayWithinTheText)
{
    const StringC text("Point0001");
    EXPECT_EQ(text.Left(5), StringC("Point"));
    EXPECT_EQ(text.Left(50), text);
    EXPECT_EQ(text.Right(4), StringC("0001"));
    EXPECT_EQ(text.Right(50), text);
    EXPECT_EQ(text.Mid(5, 2), StringC("00"));
    // Start and count outside the text give an empty text and do not throw.
    EXPECT_EQ(text.Mid(50, 2), StringC());
    EXPECT_EQ(text.Mid(-3, -1), StringC());
    // The index equal to the length is allowed and gives the closing zero.
    EXPECT_EQ(text[9], L'\0');
    EXPECT_EQ(text.Find("000"), 5);
    EXPECT_EQ(text.Find(L'1', 9), -1);
    EXPECT_EQ(UTL::Trim(" \t a b \t"), StringC("a b"));
    EXPECT_EQ(UTL::Trim(" \t "), StringC());
}

// Sorting wide strings must give the same order as sorting their UTF-8 bytes. The letters include
// one above U+FFFF next to U+FFFD, since UTF-16 units would sort these two the other way round.
TEST_F(StringTest, OrderIsThatOfTheUtf8Bytes)
{
    // The fixed seed gives the same names in each run, so a failure can be repeated.
    std::mt19937 random(1);
    const std::wstring letters = L"aAzZ09äÖ_αΩ\U0001F600\uFFFD";
    std::vector<StringC> names(1000);
    // The limit is drawn anew in each round. Names have zero to five letters, and many are short,
    // empty or equal.
    for (StringC& name : names)
        for (unsigned i = 0; i < random() % 6; ++i)
            name += letters[random() % letters.size()];
    std::sort(names.begin(), names.end());
    EXPECT_TRUE(std::is_sorted(names.begin(), names.end(), [](const StringC& a, const StringC& b) {
        return a.ToNarrow() < b.ToNarrow();
    }));
    EXPECT_EQ(StringC(L"MÜLLER").Compare(L"müller", false), 0);
    EXPECT_NE(StringC(L"MÜLLER").Compare(L"müller"), 0);
}

TEST_F(StringTest, EightBitTextIsUtf8ElseOfWindowsAndFieldsEndOnWholeCharacters)
{
    EXPECT_EQ(StringC("\xC3\xBC"), StringC(L"ü"));
    // FC cannot begin a character in UTF-8, so the text is read as Windows text, where it is ü.
    EXPECT_EQ(StringC("M\xFCller"), StringC(L"Müller"));
    // These bytes would encode half of a surrogate pair, which UTF-8 forbids. They are therefore
    // read singly and give three characters.
    EXPECT_EQ(StringC("\xED\xA0\x80").GetLength(), 3);
    EXPECT_EQ(StringC("\x80 \x8A\x8E\x9A\x9E \x9F"), StringC(L"€ ŠŽšž Ÿ"));
    EXPECT_EQ(StringC(L"a\U0001F600").ToNarrow(), "a\xF0\x9F\x98\x80");

    char field[17];
    // The field has room for 16 bytes and the closing zero. Each ä takes two bytes, so exactly
    // eight of them fit.
    UTL::UnicodeToAscii(L"ääääääääääääääää", field);
    EXPECT_EQ(std::string(field), StringC(L"ääääääää").ToNarrow());
    // The a shifts the rest by one byte: a and seven ä take 15 bytes, and an eighth ä would be cut
    // in half. The field ends before it.
    UTL::UnicodeToAscii(L"aääääääääääääää", field);
    EXPECT_EQ(std::string(field).size(), 15U);
    // Room for three characters and the closing zero.
    wchar_t wide[4];
    UTL::AsciiToUnicode("abcdef", wide);
    EXPECT_EQ(StringC(wide), StringC("abc"));
}

class TextsTest : public UTL::TestC {};

TEST_F(TextsTest, AllTextFilesLoadAndAreFoundByToken)
{
    EXPECT_EQ(StringC(0, 6222), StringC("CONT"));
    // 0 and 0xFFFFFFFF both mean the system, so they must find the same text. 65535 is the token
    // for no text and gives an empty one.
    EXPECT_EQ(StringC(0xFFFFFFFF, 6222), StringC("CONT"));
    EXPECT_EQ(StringC(0, 65535), StringC());
}

TEST(MissingTextTest, ShowsItsNumberAndIsRemembered)
{
    StringC text;
    EXPECT_FALSE(text.LoadTxt(77, 4711));
    EXPECT_EQ(text, StringC("[77:4711]"));
    // LoadTxt has noted the pair at the end of the list. Asking again through getToken adds no
    // second entry.
    EXPECT_EQ(UTL::TextsC::Missing().back(), std::pair(77UL, static_cast<unsigned short>(4711)));
    EXPECT_STREQ(UTL::TokenAccessorBridgeC::getToken(77, 4711), L"");
}

TEST_F(TextsTest, AddOnFilesBringTheirOwnTextsWithoutBadRows)
{
    UTL::TemporaryFolderC folder;
    const std::string file = folder.path() + "/AddOn.txt";
    // Only the first row is good. The second repeats its key, the third has an unknown escape and
    // the fourth has no tabs, which makes the three failed checks below.
    std::ofstream(file)
        << "10500\t1\tNAME_TOK\tStaking\\nout\n10500\t1\tOTHER_TOK\tTwice\n10500\t2\tBAD_TOK\ta\\b\nno row\n";
    EXPECT_TRUE(UTL::TextsC::Load(file));
    expectFailedChecks(3);
    EXPECT_EQ(StringC(10500, 1), StringC("Staking\nout"));
    const wchar_t* const kept = UTL::TextsC::Find(10500, 1);
    UTL::TextsC::Unload(file);
    // The pointer was taken before Unload and must still be readable, because callers keep such
    // pointers.
    EXPECT_STREQ(kept, L"Staking\nout");
}

TEST_F(TextsTest, SmallInstrumentsHaveWordsOfTheirOwn)
{
    UTL::TemporaryFolderC folder;
    const std::string file = folder.path() + "/AddOn.txt";
    // Covers the three forms of braces: a word for each kind of instrument, a part only for full
    // ones, which needs no bar, and a part only for small ones, which begins with the bar.
    std::ofstream(file) << "10501\t1\tCOPY_TOK\tCopy it to the {card|memory}{ with CARD}{|, then F1}.\n";
    EXPECT_TRUE(UTL::TextsC::Load(file));
    EXPECT_EQ(StringC(10501, 1), StringC("Copy it to the card with CARD."));
    UTL::TextsC::SetSmallInstrument(true);
    EXPECT_EQ(StringC(10501, 1), StringC("Copy it to the memory, then F1."));
    // The setting belongs to the process and would change the wordings in later tests.
    UTL::TextsC::SetSmallInstrument(false);
    UTL::TextsC::Unload(file);
}

TEST(NumbersTest, DegreesMinutesSecondsReturnTheAngle)
{
    constexpr double RADIANS = 3.14159265358979323846 / 180;
    // Half a second below zero checks that the sign survives when degrees and minutes are 0. The
    // value just under 60 seconds checks the border of a minute.
    for (const double degrees : {6.0, -0.5 / 3600, 59.99999999 / 3600, 12.5})
        EXPECT_NEAR(Unit::DMS2Rad(Unit::Rad2DMS(degrees * RADIANS)), degrees * RADIANS, 1e-15) << degrees;
    // Goes through the whole minutes from 1°0' to 1°59'. Their binary fractions may lie just below
    // the minute, and the result must still not show 60 seconds of the one before.
    for (int minute = 0; minute < 60; ++minute)
        EXPECT_NEAR(Unit::Rad2DMS((1 + minute / 60.0) * RADIANS), 1 + minute / 100.0, 1e-11);
    EXPECT_DOUBLE_EQ(Unit::Rad2DMS(59.99999999 / 3600 * RADIANS, 2), 0.01);
    // Rounded to one decimal, 59.9999 seconds become 60 and must carry through the minutes into
    // the degrees.
    EXPECT_DOUBLE_EQ(Unit::Rad2DMS((12 + 59.0 / 60 + 59.9999 / 3600) * RADIANS, 1), 13);
}

TEST(NumbersTest, ComparesMeasuredNumbersAndDays)
{
    // A millisecond is about 1.16e-8 days, more than the tolerance of 1e-9, so such times still
    // differ.
    EXPECT_FALSE(CTT::Equal(61396.0, 61396.0 + 0.001 / 86400));
    EXPECT_TRUE(CTT::IsGreaterEqual(0.01F, 0.01F));
    EXPECT_TRUE(CTT::EqualIngoreDigits(1.2344, 1.2348, 3));
    EXPECT_TRUE(CTT::IsMultiple(0.1, 0.3));
    EXPECT_TRUE(CTT::IsMultiple(90, -180));
    EXPECT_FALSE(CTT::IsMultiple(90, 90.3));
    // Day 0 of the count is 17 November 1858. Days begin at midnight, so noon adds 0.5.
    EXPECT_DOUBLE_EQ(Unit::GetMjd(1858, 11, 17), 0);
    EXPECT_DOUBLE_EQ(Unit::GetMjd(2000, 1, 1, 12), 51544.5);
    // Takes the whole days of the first number and the fraction of the second: 51544 and 0.25.
    EXPECT_DOUBLE_EQ(Unit::BuildDateTime(51544.9, 60000.25), 51544.25);
    EXPECT_FALSE(Unit::ValidateDateTime(std::nan("")));
}

// Counts destroyed objects in a variable of the test. A copy refers to the same variable, so both
// objects add to one number.
struct CountedC : UTL::RefCounterC {
    explicit CountedC(int& gone) : gone(gone) {}
    ~CountedC() override { ++gone; }
    int& gone;
};

TEST(RefCounterTest, GoesWithItsLastHolderAndACopyCountsAnew)
{
    int gone = 0;
    {
        UTL::RefPtrC<CountedC> first(new CountedC(gone));
        const UTL::RefPtrC<UTL::RefCounterC> second = first;
        // The copied object must start with a count of its own. If it took over the holders of the
        // first one, it would never be destroyed and gone would stay below 2.
        const UTL::RefPtrC<CountedC> copy(new CountedC(*first));
        // second still holds the first object, so nothing may go yet.
        first = nullptr;
        EXPECT_EQ(gone, 0);
    }
    EXPECT_EQ(gone, 2);
}

// Holds the clock for the length of a test, so that time moves by Advance alone and the expected
// ticks are exact. The destructor releases it for the tests that follow.
class ClockTest : public testing::Test {
protected:
    ClockTest() { UTL::ClockC::Hold(); }
    ~ClockTest() override { UTL::ClockC::Release(); }
};

TEST_F(ClockTest, CallsComeInOrderOfTimeAndACancelledOneNever)
{
    std::string calls;
    const long long now = UTL::ClockC::Ticks();
    // Posted first but due last, so the order of posting must not decide.
    const auto second = UTL::CallQueueC::PostAt(now + 20, [&] { calls += "2"; });
    UTL::CallQueueC::PostAt(now + 10, [&] {
        calls += "1";
        // During a call the clock shows the time the call was due, not the end of the advance.
        EXPECT_EQ(UTL::ClockC::Ticks(), now + 10);
        // The first call cancels the one due at 20 and posts another for 15. That one is still
        // within the 30 ticks and must run in the same Advance, which gives "13".
        UTL::CallQueueC::Cancel(second);
        UTL::CallQueueC::PostAt(now + 15, [&] { calls += "3"; });
    });
    UTL::CallQueueC::PostAt(now + 100, [&] { calls += "late"; });
    UTL::ClockC::Advance(30);
    EXPECT_EQ(calls, "13");
    EXPECT_EQ(UTL::ClockC::Ticks(), now + 30);
    // Brings the time to now + 100, so that the last call runs here. It refers to a local variable
    // and must not stay in the queue after the test.
    UTL::ClockC::Advance(70);
}

TEST_F(ClockTest, WhatACallPostsWaitsForTheNextRun)
{
    int calls = 0;
    // The inner call is posted while Run is working and must wait for the next Run. A call that
    // posts itself again can thus not keep one Run busy for ever.
    UTL::CallQueueC::Post([&] { UTL::CallQueueC::Post([&] { ++calls; }); });
    UTL::CallQueueC::Run();
    EXPECT_EQ(calls, 0);
    UTL::CallQueueC::Run();
    EXPECT_EQ(calls, 1);
}

// Now is the time that can be set, while Ticks measures how much has passed. Set moves only the
// first, Advance both.
TEST_F(ClockTest, SettingTheTimeLeavesTheTicks)
{
    const long long ticks = UTL::ClockC::Ticks();
    UTL::ClockC::Set(1000);
    EXPECT_EQ(UTL::ClockC::Now(), 1000);
    UTL::ClockC::Advance(5);
    EXPECT_EQ(UTL::ClockC::Now(), 1005);
    EXPECT_EQ(UTL::ClockC::Ticks(), ticks + 5);
}

TEST(CallQueueTest, KeepsTheOrderOfEveryThread)
{
    constexpr int CALLS = 10000;
    // Filled only by the calls, which run on this thread, so it needs no lock although two threads
    // post.
    std::vector<int> made[2];
    const auto post = [&](int thread) {
        for (int i = 0; i < CALLS; ++i)
            UTL::CallQueueC::Post([&made, thread, i] { made[thread].push_back(i); });
    };
    std::thread first(post, 0);
    std::thread second(post, 1);
    // Runs until each posted call has arrived; a lost one would keep the loop from ending.
    while (made[0].size() + made[1].size() < 2 * CALLS) {
        UTL::CallQueueC::Wait(100);
        UTL::CallQueueC::Run();
    }
    first.join();
    second.join();
    // The numbers were posted in rising order for each thread. How the two threads mix is left
    // open.
    for (const auto& calls : made)
        EXPECT_TRUE(std::is_sorted(calls.begin(), calls.end()) && calls.size() == CALLS);
}

// Sets up a folder that plays the root "card", with one file and a link that leads out of it. An
// empty answer from the root function means that there is no such root.
class PathTest : public testing::Test {
protected:
    PathTest()
    {
        std::filesystem::create_directories(m_oFolder.path() + "/card/JDF");
        std::ofstream(m_oFolder.path() + "/card/JDF/A.xcf") << "job";
        std::filesystem::create_symlink("/etc", m_oFolder.path() + "/card/out");
        UTL::SetRoots([this](const std::string& root) {
            return root == "card" && m_bCard ? m_oFolder.path() + "/card" : std::string();
        });
    }
    // The root function refers to this object and must be removed before its members go.
    ~PathTest() override { UTL::SetRoots(nullptr); }

    UTL::TemporaryFolderC m_oFolder;
    bool m_bCard = true;
};

TEST_F(PathTest, FindsFilesInAnyWritingAndNeverLeavesItsRoot)
{
    const std::string job = m_oFolder.path() + "/card/JDF/A.xcf";
    // Either slash, doubled slashes, a single dot and other letter cases lead to the same file,
    // given with the letters it has on disk.
    for (const char* path : {"\\Card\\JDF\\A.xcf", "/card//jdf/A.XCF", "\\CARD\\.\\jdf\\a.xcf"})
        EXPECT_EQ(UTL::HostPath(path), job) << path;
    // Refused are steps above the root, drive letters, a colon within a part, a link that leads
    // outside, an unknown root and an empty path. Each gives an empty result.
    for (const char* path :
         {"\\Card\\..\\..\\x", "C:\\x", "\\Card\\C:x", "\\Card\\out\\passwd", "\\Other\\x", ""})
        EXPECT_EQ(UTL::HostPath(path), "") << path;
    EXPECT_TRUE(UTL::FileExists("\\Card\\JDF\\."));
    EXPECT_FALSE(UTL::FileExists("\\Card\\JDF\\B.xcf"));
    // The same path must no longer be found once the root function gives no folder for the card.
    m_bCard = false;
    EXPECT_FALSE(UTL::FileExists("\\Card\\JDF\\A.xcf"));
}

TEST(CopyFileTest, CopyOfAWriteProtectedFileCanBeWritten)
{
    using std::filesystem::perms;
    UTL::TemporaryFolderC folder;
    const std::string from = folder.path() + "/from";
    const std::string to = folder.path() + "/to";
    std::ofstream(from) << "job";
    std::filesystem::permissions(from, perms::owner_read);
    // CopyFile returns an error code, so false means success.
    EXPECT_FALSE(UTL::CopyFile(from, to));
    // A plain copy would take over the permissions of the source, and the owner could not write to
    // it.
    EXPECT_EQ(std::filesystem::status(to).permissions() & perms::owner_write, perms::owner_write);
}

/** The journal would be played back into the database that gets the name. */
TEST(CopyFileTest, JournalOfALostDatabaseGoesWhenItsNameIsGivenAgain)
{
    const UTL::TemporaryFolderC folder;
    const std::string source = folder.path() + "/source";
    const std::string target = folder.path() + "/target";
    // Three ways in which a file gets its name. The order matters: the first one makes the source
    // that the other two need.
    const std::function<std::error_code()> ways[] = {
        [&] { return UTL::WriteFile(source, "new"); },
        [&] { return UTL::CopyFile(source, target); },
        [&] { return UTL::Publish(source, target); },
    };
    for (const auto& give : ways) {
        std::ofstream(source + "-journal") << "old";
        std::ofstream(target + "-journal") << "old";
        EXPECT_FALSE(give());
        // Exactly one journal may remain: that of the name just given goes, the other one stays.
        // Both are made anew in each round.
        EXPECT_NE(std::filesystem::exists(source + "-journal"), std::filesystem::exists(target + "-journal"));
    }
}

TEST(SplitPathTest, PartsOfAPath)
{
    std::string drive, directory, name, extension;
    UTL::SplitPath("\\Card\\Gps.old\\Geoid.v2.gem", drive, directory, name, extension);
    // The dot in the folder does not begin an extension, and of the two dots in the file name the
    // last one counts.
    EXPECT_EQ(directory, "\\Card\\Gps.old\\");
    EXPECT_EQ(name, "Geoid.v2");
    EXPECT_EQ(extension, ".gem");
    // A drive without a slash behind it, forward slashes and a file without an extension.
    UTL::SplitPath("A:Gps.old/file", drive, directory, name, extension);
    EXPECT_EQ(drive + "|" + directory + "|" + name + "|" + extension, "A:|Gps.old/|file|");
}

TEST(LogTest, KeepsEarlyLinesAndBeginsAnewWhenFull)
{
    UTL::TemporaryFolderC folder;
    const std::string file = folder.path() + "/log";
    // Logged before the file is opened, so the line has to wait in the queue.
    UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "early %d\n", 1);
    ASSERT_TRUE(UTL::LogManagementC::Open(file));
    std::string first;
    std::ifstream stream(file);
    std::getline(stream, first);
    // Lines of earlier tests may stand before it in the queue, so the test looks for the line
    // instead of expecting it first.
    while (first.find("early 1") == std::string::npos && std::getline(stream, first))
        ;
    EXPECT_NE(first.find("early 1"), std::string::npos);
    // 30 lines of 100000 characters make about 3 million, more than the 2097152 at which the log
    // changes files. One change leaves the .old file and a new one below the limit.
    for (int i = 0; i < 30; ++i)
        UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "%s", std::string(100000, 'x'));
    EXPECT_TRUE(std::filesystem::exists(file + ".old"));
    EXPECT_LT(std::filesystem::file_size(file), 2100000U);
    // Closes the log before the temporary folder goes; later lines are queued again.
    UTL::LogManagementC::Cleanup();
}

}  // namespace

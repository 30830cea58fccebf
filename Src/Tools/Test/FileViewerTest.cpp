/*
 * Checks the file viewer on a card that the fixture fills with a text, a binary file, a very large
 * file, a folder and a job. Some tests browse with the keys from StartFileViewer, others open one
 * file with ViewFile, and the last one asks the application for its state.
 */
#include "../../Framework/Test/InstrumentTest.h"

#include "Framework/FWK_Messages.h"
#include "Tools/FWK_FileViewer.h"

#include "UTL_Files.h"

#include <fstream>

namespace FWK {

namespace {

class FileViewerTest : public InstrumentTest {
protected:
    FileViewerTest()
    {
        write("A.TXT", "Süd 1\r\nsecond line\n");
        write("B.BIN", "GIF89a\x40\x01");
        // These are 512000 letters of plain text, so nothing but the size can keep the file from
        // being shown.
        write("C.TXT", std::string(500 * 1024, 'x'));
        write("DATA/D.TXT", "deep");
        write("JDF/JOB.XCF", "a job");
    }

    static std::string pathOf(const std::string& name) { return UTL::HostPath("\\card") + "/" + name; }
    static void write(const std::string& name, const std::string& text)
    {
        std::filesystem::create_directories(std::filesystem::path(pathOf(name)).parent_path());
        // Binary mode keeps \r\n and zero bytes as they are given, on any host.
        std::ofstream(pathOf(name), std::ios::binary) << text;
    }
};

}  // namespace

TEST_F(FileViewerTest, FilesAreReadAndDeleted)
{
    StartFileViewer();
    OBS::Settle();
    ASSERT_TRUE(select("A.TXT"));
    driver.F(3);
    // \r\n has become one line end, and the one after the last line adds no empty line.
    EXPECT_EQ(driver.Screen().texts.front().text, L"Süd 1\nsecond line");
    driver.F(1);
    EXPECT_EQ(selected(), "A.TXT");

    unsigned long message = 0;
    for (const auto& [name, number] :
         {std::pair("B.BIN", MSG_FILE_NOT_SHOWN), {"C.TXT", MSG_FILE_TOO_LARGE}}) {
        ASSERT_TRUE(select(name));
        answer(1, &message);
        driver.F(1);
        EXPECT_EQ(message, number);
        EXPECT_EQ(selected(), name);
    }

    // The loop has left C.TXT selected, so this is the file that F4 deletes.
    answer(4, &message);
    driver.F(4);
    EXPECT_EQ(message, MSG_DELETE);
    EXPECT_FALSE(std::filesystem::exists(pathOf("C.TXT")));
}

TEST_F(FileViewerTest, TextOfASpreadsheet)
{
    // UTF-16 with the high byte first: two bytes of mark and five letters of two bytes make 12.
    // The length must be given, as the text would otherwise end at its first zero byte. \0001 is a
    // zero byte followed by the digit 1.
    write("F.TXT", std::string("\xFE\xFF\0S\0\xFC\0d\0\t\0001", 12));
    ViewFile("\\card", "F.TXT");
    OBS::Settle();
    EXPECT_EQ(driver.Screen().texts.front().text, L"Süd\t1");
}

TEST_F(FileViewerTest, LinesEndWithAnyOfTheUsualCharacters)
{
    // \r\n counts as one end, not two, and the last \r opens no fifth line.
    write("G.TXT", "1\r2\r\n3\n4\r");
    ViewFile("\\card", "G.TXT");
    OBS::Settle();
    EXPECT_EQ(driver.Screen().texts.front().text, L"1\n2\n3\n4");
}

TEST_F(FileViewerTest, LongLinesAreBrokenBetweenLetters)
{
    // In UTF-8 the first ü takes bytes 240 and 241. The line is broken after 240 letters, which is
    // behind this ü; a break after 240 bytes would cut it in two.
    write("E.TXT", std::string(239, 'x') + "üüü");
    ViewFile("\\card", "E.TXT");
    OBS::Settle();
    EXPECT_TRUE(driver.Screen().texts.front().text.Str().ends_with(L"xü\nüü"));
}

TEST_F(FileViewerTest, JobsAreNotDeletedHere)
{
    StartFileViewer();
    OBS::Settle();
    // Also after a way through another folder.
    ASSERT_TRUE(select("JDF"));
    driver.F(1);
    driver.Key(GUI::KEYCODE_ESC);
    EXPECT_EQ(selected(), "JDF");
    driver.F(1);
    ASSERT_TRUE(select("JOB.XCF"));
    driver.F(4);
    EXPECT_TRUE(std::filesystem::exists(pathOf("JDF/JOB.XCF")));
    // The first ESC leaves the folder, the second one the viewer.
    driver.Key(GUI::KEYCODE_ESC);
    driver.Key(GUI::KEYCODE_ESC);
    EXPECT_FALSE(GUI::AppMgntC::IsAppRunning(910));
}

TEST_F(FileViewerTest, OneFile)
{
    const std::pair<const char*, long> cases[] = {{"A.TXT", FileViewerApplicationC::STATE_READY},
                                                  {"B.BIN", FileViewerApplicationC::STATE_NO_TEXT},
                                                  {"C.TXT", FileViewerApplicationC::STATE_TOO_LARGE},
                                                  // Reading it fails, as on a worn card.
                                                  {"DATA", FileViewerApplicationC::STATE_NO_TEXT},
                                                  {"E.TXT", FileViewerApplicationC::STATE_NO_FILE}};
    // DATA exists, but as a folder. E.TXT must not exist, so the last case needs a card without
    // the files of the other tests.
    for (const auto& [name, state] : cases)
        EXPECT_EQ(FileViewerApplicationC("\\card", name, FileViewerApplicationC::MODE_FILE).GetResultState(),
                  state)
            << name;
}

}  // namespace FWK

/*
 * Works the combo line of the log files with keys against real files on the host. The fixture
 * fills the folder of the line and puts it on a page. Tests then compare three things: the rows of
 * the open list, the chosen file and what exists on disk.
 */
#include "../../Framework/Test/InstrumentTest.h"

#include "Framework/FWK_Messages.h"
#include "Programs/FWK_UtiLogFiles.h"

#include "GUI_StandardDialog.h"
#include "UTL_Files.h"

#include <fstream>

namespace FWK {

namespace {

class FileManagementTest : public InstrumentTest {
protected:
    // The line is made first because pathOf() asks its file model for the folder. The files are
    // written before the page becomes active. The extra folder must not appear among the names.
    FileManagementTest() : m_poLine(new LogFilesComboLineCtrlC)
    {
        std::filesystem::create_directories(pathOf("folder"));
        for (const char* const name : {"A.TXT", "B.TXT", "C.TXT"})
            std::ofstream(pathOf(name)) << "log";
        auto* const page = new GUI::StandardDialogC;
        page->AddCtrl(m_poLine);
        auto* const application = new GUI::SingleDialogAppC;
        application->SetDialog(page);
        GUI::AppMgntC::SetActiveApp(application);
        OBS::Settle();
    }

    std::string pathOf(const StringC& name) const
    {
        return UTL::HostPath(m_poLine->GetFileComboBox()->GetFileModel().GetPath()) + "/" + name.ToNarrow();
    }

    // Needs an open list. Each name is followed by a space, so the expected texts end with one.
    std::string names() const
    {
        std::string all;
        const GUI::ScreenT::ListT list = *driver.Screen().list;
        for (const auto& row : list.rows)
            all += row.cells.front().text.ToNarrow() + " ";
        return all;
    }

    StringC chosen() const { return m_poLine->GetFileComboBox()->GetSelectedStr(); }

    LogFilesComboLineCtrlC* m_poLine;
};

}  // namespace

TEST_F(FileManagementTest, FilesAreTakenAndDeleted)
{
    driver.Key(GUI::KEYCODE_ENTER);
    EXPECT_EQ(names(), "A.TXT B.TXT C.TXT ");
    driver.Key(GUI::KEYCODE_DOWN);
    driver.F(1);
    EXPECT_EQ(chosen(), L"B.TXT");

    driver.Key(GUI::KEYCODE_ENTER);
    // An answer is set before the key that raises the question. With 6 the file stays, with 4 it
    // is deleted.
    answer(6);
    driver.F(4);
    EXPECT_EQ(names(), "A.TXT B.TXT C.TXT ");
    answer(4);
    driver.F(4);
    EXPECT_EQ(names(), "A.TXT C.TXT ");
    EXPECT_FALSE(std::filesystem::exists(pathOf("B.TXT")));
    // The deleted file is not chosen any more, though the user takes no other.
    driver.Key(GUI::KEYCODE_ESC);
    EXPECT_EQ(chosen(), L"");
}

TEST_F(FileManagementTest, TypedNameTakesItsFileOrNone)
{
    driver.Type("B.TXT");
    driver.F(1);
    EXPECT_EQ(chosen(), L"B.TXT");
    std::ofstream(pathOf("Site_2026-05-12_A.txt")) << "log";
    // Both names share their beginning with a file, C.TXT and the Site file, and differ later. A
    // partial match must not be taken, and Esc keeps B.TXT.
    for (const StringC typed : {L"C2", L"Site_2026-05-12_B.txt"}) {
        driver.Type(typed);
        driver.F(1);
        EXPECT_EQ(driver.Screen().pageMessage,
                  L"No file in this list begins with " + typed + L". Mark one with an arrow key.");
        driver.Key(GUI::KEYCODE_ESC);
        EXPECT_EQ(chosen(), L"B.TXT");
    }
}

TEST_F(FileManagementTest, NewFileGetsANameOfItsOwn)
{
    driver.Key(GUI::KEYCODE_ENTER);
    driver.F(2);
    driver.Type("A.TXT");
    unsigned long message = 0;
    answer(1, &message);
    driver.F(1);
    EXPECT_EQ(message, MSG_NR_ALREADY_EXISTS);
    // The refused name leaves the entry open, so the new name is typed straight over it.
    driver.Type("SITE.TXT");
    driver.F(1);
    EXPECT_EQ(names(), "A.TXT B.TXT C.TXT SITE.TXT ");
    EXPECT_TRUE(std::filesystem::exists(pathOf("SITE.TXT")));
    // The first F1 made the file and went back to the list; this one takes it.
    driver.F(1);
    EXPECT_EQ(chosen(), L"SITE.TXT");
}

}  // namespace FWK

/*
 * Runs the FTP client against a server in the same process that serves a temporary folder. The
 * fixture stores the settings, start opens the page and connect also logs in with F1. The tests
 * then select entries in the lists of the card or of the server, transfer them, and compare the
 * files on both sides and the message on the page. Two tests need no connection: they check how
 * files are grouped in the list and which folder a file belongs to.
 */
#include "../../../Platform/System/Test/FtpServer.h"
#include "../../Framework/Test/InstrumentTest.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"
#include "FtpInstallation.h"
#include "Jobs/FWK_JobManagement.h"
#include "Tools/FWK_FtpClientConfig.h"

#include "BSS_Zip.h"
#include "CPI_Archive.h"
#include "UTL_Files.h"

#include <filesystem>

namespace fs = std::filesystem;

namespace FWK {

namespace {

void write(const fs::path& path, const std::string& text)
{
    fs::create_directories(path.parent_path());
    std::ofstream(path, std::ios::binary) << text;
}

std::string read(const std::string& path)
{
    // A file that cannot be opened gives an empty text, so a comparison with the expected content
    // fails as it should.
    std::ifstream file(UTL::HostPath(path), std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Attribute 16 marks a folder.
BSS::HAL::FILEINFO file(const std::string& name, std::uint64_t size = 1000, unsigned attribute = 0)
{
    return {name, attribute, size, {}, {}};
}

class FtpClientTest : public InstrumentTest {
protected:
    FtpClientTest()
    {
        FtpClientConfigModelC settings;
        settings.SetHostName("127.0.0.1");
        settings.SetPort(m_oServer.port());
        settings.SetUserId("surveyor");
        settings.SetPassword("secret");
        settings.Store();
    }

    void start()
    {
        // Goes through the command, as the menu does, so its registration is tested along with the
        // page.
        CommandFactoryContainerC::Instance()->CreateCommandObject(CMD_FTP_CLIENT)->Execute();
        OBS::Settle();
    }

    void connect()
    {
        start();
        driver.F(1);
    }

    StringC said() const { return driver.Screen().pageMessage; }

    // The folder must be declared before the server, which gets its path when it is built and is
    // destroyed before the folder. Both exist when the constructor asks for the port.
    UTL::TemporaryFolderC m_oRemote;
    FtpServerC m_oServer{m_oRemote.path()};
};

}  // namespace

TEST_F(FtpClientTest, JobsAndCodelistsAreOneEntry)
{
    FtpClientBrowserFileListIteratorC files;
    // A has its .xcf and the marks x01 to x03 and becomes a job of 4 * 1000 bytes, 3.9KB. B lacks
    // x01 and becomes a codelist of 3000 bytes, 2.9KB. C lacks x03, so its files stay single. One
    // byte less than a megabyte is still given in KB, as 1024.0KB.
    files.SetFiles({file("zeta.txt", 1024 * 1024), file("A.xcf"), file("A.x01"), file("A.x02"), file("A.x03"),
                    file("A.txt", 1024 * 1024 - 1), file("B.xcf"), file("B.x02"), file("B.x03"),
                    file("C.xcf"), file("C.x01"), file("C.x02"), file("a very long name of a file.txt", 0),
                    file("..", 0, 16), file("sub", 0, 16)});
    std::string all;
    do {
        all += files.GetElementStr().ToNarrow() + "|" + files.GetSizeStr().ToNarrow() + "\n";
    } while (files.Advance());
    // The way up and the folder come first although they were added last, then the job and the
    // codelist, then the other files in the order given. A long name is shortened in its middle,
    // so its ending stays readable.
    EXPECT_EQ(all, "..|\n\\sub|\nJob: A|3.9KB\nCode: B|2.9KB\nzeta.txt|1.0MB\nA.txt|1024.0KB\nC.xcf|1.0KB\n"
                   "C.x01|1.0KB\nC.x02|1.0KB\na very long name ….txt|0.0KB\n");
}

TEST_F(FtpClientTest, EachFileHasItsPlace)
{
    // An empty folder means that the file has no place. This holds for unknown endings and for a
    // name that carries a path, even if its ending is known. Large and small letters make no
    // difference.
    const std::pair<const char*, const char*> cases[] = {
        {"Almanac.sys", "\\Card\\Gps\\"},
        {"List.ant", "\\Card\\Gps\\"},
        {"List.abc", ""},
        {"Tunnel.app", "\\Card\\System\\Appl\\"},
        {"sensor.FW", "\\Card\\System\\"},
        {"System.ram", "\\Card\\System\\"},
        {"readme.ASC", "\\Card\\Data\\"},
        {"points.txt", "\\Card\\Data\\"},
        {"egm.gem", "\\Card\\Gps\\Geoid\\"},
        {"Trfset.dat", "\\Card\\JDF\\"},
        {"debug.def", "\\Card\\DBG\\"},
        {"notes.pdf", ""},
        {"..\\x.fw", ""},
        {"set.xfg", "\\Card\\Config\\"},
    };
    for (const auto& [name, folder] : cases) {
        EXPECT_EQ(GetFtpDownloadTargetPath(BSS::HAL::MEM_CARD, name),
                  *folder ? folder + std::string(name) : "")
            << name;
    }
}

TEST_F(FtpClientTest, ServerIsAskedForAndKeptWithoutItsPassword)
{
    CPI::ConfigSetArchiveC record(0, SET_FTP_CLIENT);
    StringC address, user, password;
    ASSERT_TRUE(record.Load());
    // The fields must be read in the order in which they were stored. The record is read past the
    // model, because the model gives back the readable password.
    record >> address >> user >> password;
    EXPECT_EQ(user, L"surveyor");
    EXPECT_EQ(password.ToNarrow().find("secret"), std::string::npos);

    FtpClientConfigModelC settings;
    settings.Load();
    EXPECT_EQ(settings.GetPassword(), L"secret");
    // Without an address the first F1 ends in a message; with the address typed in, the wrong
    // password is what the server refuses.
    settings.SetHostName({});
    settings.SetPassword("wrong");
    settings.Store();

    start();
    unsigned long message = 0;
    answer(1, &message);
    driver.F(1);
    EXPECT_EQ(message, MSG_NR_NO_PARAMETER_ENTERED);
    driver.Type("127.0.0.1");
    answer(1, &message);
    driver.F(1);
    EXPECT_EQ(message, MSG_FTP_LOGIN_REFUSED);
    // The page is back, and the next try may succeed.
    for (int i = 0; i < 4; ++i)
        driver.Key(GUI::KEYCODE_DOWN);
    // The four steps down lead from the address to the password, which now replaces the wrong one.
    driver.Type("secret");
    driver.F(1);
    EXPECT_TRUE(driver.Screen().list);
}

TEST_F(FtpClientTest, JobTravelsToTheServerAndBack)
{
    ODM::DbDatabaseInfoC info;
    JobManagementControllerC::CreateDefaultJob(&info, AppSystemInfoC::MEM_Card);
    JobManagementControllerC::SetDatabase(&info, AppSystemInfoC::MEM_Card, JM_Measurement);
    const std::string name = info.GetDatabaseName();
    connect();
    ASSERT_TRUE(select("\\JDF"));
    driver.Key(GUI::KEYCODE_ENTER);
    ASSERT_TRUE(select("Job: Default"));
    driver.F(1);
    EXPECT_EQ(said(), L"Transfer complete.");
    // The archive is named after folder and job, as in JDF_Default.zip for a job Default. It is
    // packed in the folder Transfer of the card and must be gone from there after sending.
    EXPECT_TRUE(fs::exists(m_oRemote.path() + "/JDF_" + name + ".zip"));
    EXPECT_FALSE(UTL::FileExists("\\Card\\Transfer\\JDF_" + name + ".zip"));

    const std::string job = "\\Card\\JDF\\" + name + ".xcf";
    // Stands in for the job on the card, so that the content tells whether the download has
    // replaced it.
    write(UTL::HostPath(job), "not the job");
    // What stands there already stays, unless the user says otherwise; then nothing counts as installed.
    driver.F(6);
    ASSERT_TRUE(select("JDF_" + name + ".zip"));
    unsigned long message = 0;
    // F6 is the no, F4 the yes.
    answer(6, &message);
    driver.F(1);
    EXPECT_EQ(message, MSG_REPLACE);
    EXPECT_EQ(said(), L"Not all is installed. The rest is in the folder Transfer.");
    EXPECT_EQ(read(job), "not the job");
    EXPECT_TRUE(UTL::FileExists("\\Card\\Transfer\\JDF_" + name + "\\" + name + ".xcf"));

    // One answer more than in the first try, whose unpacked folder still stands in Transfer.
    answer(4);
    answer(4);
    driver.F(1);
    EXPECT_EQ(said(), L"Transfer complete.");
    // A database file of SQLite begins with these six letters, so the real job is back.
    EXPECT_EQ(read(job).substr(0, 6), "SQLite");
    EXPECT_FALSE(UTL::FileExists("\\Card\\Transfer\\JDF_" + name));
    // The job in use must be open again after its file was exchanged.
    EXPECT_TRUE(JobManagementControllerC::GetDatabase(JM_Measurement, true)->GetAccessStatus());
}

TEST_F(FtpClientTest, AnArchiveIsUnpackedAndInstalledByHand)
{
    write(UTL::HostPath("\\Card\\Data") + "/points.txt", "points");
    connect();
    ASSERT_TRUE(select("\\Data"));
    driver.Key(GUI::KEYCODE_ENTER);
    ASSERT_TRUE(select("points.txt"));
    driver.F(1);
    ASSERT_TRUE(fs::exists(m_oRemote.path() + "/points.zip"));

    // Without the file on the card, the text read at the end can come from the archive alone.
    fs::remove(UTL::HostPath("\\Card\\Data\\points.txt"));
    // The copy lands inside Transfer only if this folder exists; otherwise a file named Transfer
    // would result. It is made before the folder is opened, so that its list shows the archive.
    fs::copy(m_oRemote.path() + "/points.zip", UTL::HostPath("\\Card\\Transfer"));
    ASSERT_TRUE(select(".."));
    driver.Key(GUI::KEYCODE_ENTER);
    ASSERT_TRUE(select("\\Transfer"));
    driver.Key(GUI::KEYCODE_ENTER);
    ASSERT_TRUE(select("points.zip"));
    driver.F(2);
    EXPECT_EQ(said(), L"Unpacked.");
    ASSERT_TRUE(select("points.txt"));
    driver.F(3);
    EXPECT_EQ(said(), L"Installed.");
    EXPECT_EQ(read("\\Card\\Data\\points.txt"), "points");
}

TEST_F(FtpClientTest, WhatOthersSentMeanwhileIsNotReplacedWithoutAQuestion)
{
    write(UTL::HostPath("\\Card\\Data") + "/points.txt", "mine");
    connect();
    // Written after the login: a list of the server fetched at login does not know this file, so
    // the client has to look again before it sends.
    write(m_oRemote.path() + "/points.zip", "theirs");
    ASSERT_TRUE(select("\\Data"));
    driver.Key(GUI::KEYCODE_ENTER);
    ASSERT_TRUE(select("points.txt"));
    unsigned long message = 0;
    answer(6, &message);
    driver.F(1);
    EXPECT_EQ(message, MSG_REPLACE);
    // Six bytes are the length of "theirs"; an archive would be longer.
    EXPECT_EQ(fs::file_size(m_oRemote.path() + "/points.zip"), 6u);
}

TEST_F(FtpClientTest, WhatHasNoPlaceIsKept)
{
    write(m_oRemote.path() + "/site/points.txt", "points");
    write(m_oRemote.path() + "/site/deep/notes.pdf", "notes");
    // Together with the three marks this file is shown as one job.
    write(m_oRemote.path() + "/BRIDGE.xcf", "job");
    for (const char* const mark : {"/BRIDGE.x01", "/BRIDGE.x02", "/BRIDGE.x03"})
        write(m_oRemote.path() + mark, "mark");
    connect();
    driver.F(6);
    ASSERT_TRUE(select("\\site"));
    driver.F(1);
    EXPECT_EQ(said(), L"Not all is installed. The rest is in the folder Transfer.");
    // The text goes to its usual folder without the folder site, while the file without a place
    // keeps its whole path below Transfer.
    EXPECT_EQ(read("\\Card\\Data\\points.txt"), "points");
    EXPECT_EQ(read("\\Card\\Transfer\\site\\deep\\notes.pdf"), "notes");

    // A job that does not arrive as a whole is not installed.
    ASSERT_TRUE(select("Job: BRIDGE"));
    // Removed after the list has shown the job as complete, so the transfer fails at one of its
    // files.
    fs::remove(m_oRemote.path() + "/BRIDGE.x02");
    unsigned long message = 0;
    answer(1, &message);
    driver.F(1);
    EXPECT_EQ(message, MSG_FTP_REFUSED);
    EXPECT_FALSE(UTL::FileExists("\\Card\\JDF\\BRIDGE.xcf"));
}

TEST_F(FtpClientTest, EachFileOfAFolderGoesWhereTheInstrumentLooksForIt)
{
    // The content of a file is its path on the server, which tells two files of the same name
    // apart. Folders decide before endings: TRFSET.DAT alone would go to JDF, but from Gps it
    // keeps its subfolder. Beside Tunnel.app even a .txt goes to Appl, and common.txt goes to Lang
    // or Data depending on its folder.
    const std::pair<const char*, const char*> cases[] = {
        {"/Gps/Pz90/TRFSET.DAT", "\\Card\\Gps\\Pz90\\TRFSET.DAT"},
        {"/Gps/Antennas.fil", "\\Card\\Gps\\Antennas.fil"},
        {"/Config/Radio/north.rcf", "\\Card\\Config\\Radio\\north.rcf"},
        {"/Tunnel/Tunnel.app", "\\Card\\System\\Appl\\Tunnel.app"},
        {"/Tunnel/TunnelQ7_VC8.dll", "\\Card\\System\\Appl\\TunnelQ7_VC8.dll"},
        {"/Tunnel/Tunnel.txt", "\\Card\\System\\Appl\\Tunnel.txt"},
        {"/de.lng/common.txt", "\\Card\\System\\Lang\\de.lng\\common.txt"},
        {"/site/common.txt", "\\Card\\Data\\common.txt"},
    };
    // Must survive, although a file of the same name arrives.
    write(UTL::HostPath("\\Card\\JDF") + "/TRFSET.DAT", "coordinate systems");
    for (const auto& [remote, local] : cases)
        write(m_oRemote.path() + remote, remote);
    connect();
    driver.F(6);
    for (const char* const folder : {"\\Gps", "\\Config", "\\Tunnel", "\\de.lng", "\\site"}) {
        ASSERT_TRUE(select(folder));
        driver.F(1);
        EXPECT_EQ(said(), L"Transfer complete.") << folder;
    }
    // Compared after the last folder has come, so a later transfer that overwrote an earlier file
    // would show.
    for (const auto& [remote, local] : cases)
        EXPECT_EQ(read(local), remote);
    EXPECT_EQ(read("\\Card\\JDF\\TRFSET.DAT"), "coordinate systems");
}

TEST_F(FtpClientTest, LostConnectionComesBack)
{
    write(m_oRemote.path() + "/site/points.txt", "points");
    connect();
    driver.F(6);
    driver.Key(GUI::KEYCODE_ENTER);
    ASSERT_TRUE(select("points.txt"));
    // The list is already on the screen; the client must log in again by itself to fetch the file.
    m_oServer.disconnect();
    driver.F(1);
    EXPECT_EQ(read("\\Card\\Data\\points.txt"), "points");

    // ESC asks before it ends the connection: a no keeps the application running.
    answer(6);
    driver.Key(GUI::KEYCODE_ESC);
    EXPECT_TRUE(GUI::AppMgntC::IsAppRunning(CMD_FTP_CLIENT));
    answer(4);
    driver.Key(GUI::KEYCODE_ESC);
    EXPECT_FALSE(GUI::AppMgntC::IsAppRunning(CMD_FTP_CLIENT));
}

}  // namespace FWK

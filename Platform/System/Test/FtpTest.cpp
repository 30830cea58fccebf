/*
 * Runs the FTP client against a real server thread on this machine and compares the files at both
 * ends, then packs and unpacks zip archives on the simulated card. The common rule is that a
 * transfer or archive succeeds as a whole or leaves the former files as they were, with nothing
 * named ".unfinished" behind. Paths that begin with \\Card belong to the instrument, and
 * UTL::HostPath turns them into paths of this machine. The server talks to one client at a time,
 * so a test has to quit one client before another can log in.
 */
#include "BSS_Ftp.h"
#include "BSS_Zip.h"
#include "CPI_Results.h"
#include "FtpServer.h"
#include "SIM_Memory.h"
#include "SIM_Test.h"

#include <zip.h>

namespace fs = std::filesystem;
using namespace BSS::FTP;

namespace {

// Takes a path of this machine and makes the folders above it. The stream is closed at the end of
// the statement, so the text is on disk when this returns.
void write(const fs::path& path, const std::string& text)
{
    fs::create_directories(path.parent_path());
    std::ofstream(path, std::ios::binary) << text;
}

// Takes a path of the instrument, unlike write(). A file that can't be opened reads as empty text.
std::string read(const std::string& path)
{
    std::ifstream file(UTL::HostPath(path), std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

class FtpTest : public SIM::TestC {
protected:
    // Fills the folder after the server has begun to listen, which does no harm since nobody is
    // connected yet.
    FtpTest()
    {
        write(m_oRemote.path() + "/a.txt", "the first file");
        write(m_oRemote.path() + "/site 1/b.txt", "another");
        write(m_oRemote.path() + "/site 1/deep/c.txt", "a third");
        fs::create_directory(m_oRemote.path() + "/site 1/empty");
    }

    // Gives the client its server and logs in. Tests also call it again to start over.
    FtpFcRC login(const char* password = "secret")
    {
        m_oClient.Init("127.0.0.1", "me", password, m_oServer.port());
        return m_oClient.Login();
    }

    // Puts a listing into one comparable line: folders end in "/", files in ":" and their size, as
    // in "a.txt:14 site 1/ ". The set sorts the names, since the server's order is unspecified.
    std::string names()
    {
        std::vector<BSS::HAL::FILEINFO> files;
        EXPECT_EQ(m_oClient.Dir(files), FTP_OK) << m_oClient.GetLastResponse();
        std::set<std::string> sorted;
        for (const BSS::HAL::FILEINFO& file : files)
            sorted.insert(file.name + (file.attribute ? "/" : ":" + std::to_string(file.size)));
        std::string all;
        for (const std::string& name : sorted)
            all += name + " ";
        return all;
    }

    // The order of these three counts: the server needs the folder's path, and on destruction the
    // client goes first, then the server with its thread, then the folder.
    UTL::TemporaryFolderC m_oRemote;
    FtpServerC m_oServer{m_oRemote.path()};
    FtpFullClientC m_oClient;
};

}  // namespace

TEST_F(FtpTest, FilesAndFoldersTravelBothWays)
{
    m_oServer.m_sGreeting = "421 too many users";
    EXPECT_EQ(login(), FTP_REFUSED);
    m_oServer.m_sGreeting = "220 ready";
    EXPECT_EQ(login("wrong"), FTP_LOGIN_REFUSED);
    ASSERT_EQ(login(), FTP_OK);
    EXPECT_EQ(names(), "a.txt:14 site 1/ ");
    EXPECT_EQ(m_oClient.DownloadFile("\\Card\\a.txt", "a.txt"), FTP_OK);
    EXPECT_EQ(read("\\Card\\a.txt"), "the first file");
    EXPECT_EQ(m_oClient.DownloadDir("\\Card\\", "site 1"), FTP_OK) << m_oClient.GetLastResponse();
    EXPECT_EQ(read("\\Card\\site 1\\deep\\c.txt"), "a third");

    EXPECT_EQ(m_oClient.ChDir("site 1"), FTP_OK);
    // The server lists no dot entries, so "../" is added by the client, and only below the root.
    EXPECT_EQ(names(), "../ b.txt:7 deep/ empty/ ");
    EXPECT_EQ(m_oClient.UploadFile("\\Card\\a.txt"), FTP_OK);
    // After a lost connection it goes on where it was.
    m_oServer.disconnect();
    std::string folder;
    // Either outcome is allowed: the client may notice the loss and say so, or connect again by
    // itself. The next listing must show "site 1" all the same, though the server starts each
    // connection at "/".
    if (m_oClient.Pwd(folder) != FTP_OK)
        EXPECT_EQ(m_oClient.Login(), FTP_OK);
    EXPECT_EQ(names(), "../ a.txt:14 b.txt:7 deep/ empty/ ");
    EXPECT_EQ(m_oClient.ChDir("empty"), FTP_OK);
    EXPECT_EQ(names(), "../ ");
    EXPECT_EQ(m_oClient.ChDir("nowhere"), FTP_REFUSED);
    // The refused folder has changed nothing, so two steps lead from "empty" over "site 1" to the
    // root.
    EXPECT_EQ(m_oClient.Cdup(), FTP_OK);
    EXPECT_EQ(m_oClient.Cdup(), FTP_OK);
    EXPECT_EQ(names(), "a.txt:14 site 1/ ");

    m_oClient.Quit();
    EXPECT_FALSE(m_oClient.IsConnected());
    // After Quit() the client doesn't connect again by itself.
    EXPECT_EQ(m_oClient.Pwd(folder), FTP_CONNECTION_LOST);
}

TEST_F(FtpTest, ListingsOfAllUsualServersAreRead)
{
    // Pairs of a line from a server and what names() has to make of it. One space separates the
    // date from the name, so a second one belongs to the name " lead". A group may be absent or
    // have two words, a link counts as a folder without its target, and a total is no entry.
    const std::pair<const char*, const char*> cases[] = {
        {"-rw-r--r--+ 1 user group 5 Dec 24 10:00 a b", "a b:5 "},
        {"drwxr-xr-x. 2 user 4096 Dec 24  2025  lead", " lead/ "},
        {"-rw-r--r-- 1 user domain users 2048 2026-12-24 10:00 x", "x:2048 "},
        {"lrwxrwxrwx 1 0 10 7 Dec 24 10:00 here -> /there", "here/ "},
        {"12-24-26  10:00AM       <DIR>          Site 1", "Site 1/ "},
        {"12-24-2026  10:00                 1234 a b.txt", "a b.txt:1234 "},
        {"total 12", ""},
    };
    for (const auto& [line, expected] : cases) {
        m_oServer.m_sListing = std::string(line) + "\r\n";
        ASSERT_EQ(login(), FTP_OK);
        EXPECT_EQ(names(), expected) << line;
    }
    // Lines in forms that the client doesn't read. It has to refuse the listing, because an empty
    // result would look like an empty folder.
    for (const char* const line :
         {"SITE.TXT;1 5/9 24-DEC-2026 10:00", "-rw-r--r-- 1 user group 5 24 Dec 10:00 a b.txt",
          "12/24/2026  10:00 AM  1234 b.txt"}) {
        m_oServer.m_sListing = std::string(line) + "\r\n";
        ASSERT_EQ(login(), FTP_OK);
        std::vector<BSS::HAL::FILEINFO> files;
        EXPECT_EQ(m_oClient.Dir(files), FTP_REFUSED) << "neither empty nor with other names: " << line;
    }
}

TEST_F(FtpTest, HostileServerChangesNothing)
{
    const std::string entry = "-rw-r--r-- 1 user group 5 Dec 23 10:00 ";
    // Adds three lines to the real ones: two names that lead out of the folder, one with each kind
    // of slash, and one of 2000 characters. The listing succeeds without them.
    for (const std::string& name : {std::string("../x.fw"), std::string("..\\x.fw"), std::string(2000, 'n')})
        m_oServer.m_sForged += entry + name + "\r\n";
    ASSERT_EQ(login(), FTP_OK);
    EXPECT_EQ(names(), "a.txt:14 site 1/ ");
    // The same names are refused when they are asked for directly, without a listing.
    EXPECT_EQ(m_oClient.DownloadFile("\\Card\\x", "../x.fw"), FTP_REFUSED);
    EXPECT_EQ(m_oClient.DownloadDir("\\Card\\Data\\", ".."), FTP_REFUSED);

    // The old texts tell afterwards whether a failed download touched the files.
    write(UTL::HostPath("\\Card\\a.txt"), "old");
    write(UTL::HostPath("\\Card\\site 1\\b.txt"), "old");
    // The server now sends 7 of the 14 bytes and reports the transfer as broken off.
    m_oServer.m_bBreaksOff = true;
    EXPECT_EQ(m_oClient.DownloadFile("\\Card\\a.txt", "a.txt"), FTP_REFUSED);
    ASSERT_EQ(m_oClient.Login(), FTP_OK);
    EXPECT_EQ(m_oClient.DownloadDir("\\Card\\", "site 1"), FTP_REFUSED);
    ASSERT_EQ(m_oClient.Login(), FTP_OK);
    m_oServer.m_bBreaksOff = false;
    // This time the server sends everything, but 14 bytes don't fit into 5, and the result names
    // the card instead of the server.
    instrument().memory().setSpace(BSS::HAL::MEM_CARD, 5);
    EXPECT_EQ(m_oClient.DownloadFile("\\Card\\a.txt", "a.txt"), FTP_NOT_STORED);
    EXPECT_EQ(read("\\Card\\a.txt"), "old");
    EXPECT_EQ(read("\\Card\\site 1\\b.txt"), "old");
    // Partial downloads are collected under these names, for a single file and for a whole folder.
    EXPECT_FALSE(UTL::FileExists("\\Card\\a.txt.unfinished"));
    EXPECT_FALSE(UTL::FileExists("\\Card\\site 1.unfinished"));
}

TEST_F(FtpTest, UploadsAreWholeOrLeaveWhatWasThere)
{
    // One kind of trouble for each case, with defaults that mean none. The text in "refused" goes
    // to the server's m_sRefused, and "result" is what the upload has to return.
    struct CaseT {
        const char* what;
        const char* refused;
        std::size_t room = SIZE_MAX;
        std::size_t lostAfter = SIZE_MAX;
        bool isStopped = false;
        FtpFcRC result = FTP_OK;
    };
    constexpr std::size_t SOME = 100'000;
    // A refused rename or a refused long name must not fail the upload. With "STOR" the 16
    // characters of "a.txt.unfinished" are too many while "a.txt" fits, so the client has to do
    // without the temporary name.
    const CaseT cases[] = {{"replaces at the end", ""},
                           {"renames over nothing", "RNTO"},
                           {"renames nothing", "RNFR"},
                           {"takes short names", "STOR"},
                           {"takes nothing", "STOR+", SIZE_MAX, SIZE_MAX, false, FTP_REFUSED},
                           {"is full", "", SOME, SIZE_MAX, false, FTP_REFUSED},
                           {"is lost", "", SIZE_MAX, SOME, false, FTP_CONNECTION_LOST},
                           {"is told to stop", "", SIZE_MAX, SIZE_MAX, true, FTP_BROKEN_OFF}};
    // Far larger than SOME, so the limits are reached in the middle of the upload.
    const std::string now(5'000'000, 'n');
    write(UTL::HostPath("\\Card\\a.txt"), now);
    const std::string remote = m_oRemote.path() + "/a.txt";
    for (const CaseT& test : cases) {
        SCOPED_TRACE(test.what);
        write(remote, "old");
        m_oServer.m_sRefused = test.refused;
        bool isToStop = test.isStopped;
        // Once something has come, and only once.
        FtpFullClientC client([&] {
            // For a file that doesn't exist file_size() sets the error and returns the largest
            // number, which is above 0, so the error has to be checked too, and after the call.
            // The exchange answers yes once, which lets the client's clearing up go through.
            std::error_code error;
            return isToStop && fs::file_size(remote + ".unfinished", error) > 0 && !error &&
                   std::exchange(isToStop, false);
        });
        client.Init("127.0.0.1", "me", "secret", m_oServer.port());
        ASSERT_EQ(client.Login(), FTP_OK);
        m_oServer.m_nRoom = test.room;
        m_oServer.m_nLostAfter = test.lostAfter;
        EXPECT_EQ(client.UploadFile("\\Card\\a.txt"), test.result) << client.GetLastResponse();
        std::ifstream file(remote, std::ios::binary);
        const std::string there(std::istreambuf_iterator<char>(file), {});
        // Compared within EXPECT_TRUE, so that a failure prints the size and not five million
        // characters.
        EXPECT_TRUE(there == (test.result == FTP_OK ? now : "old")) << there.size();
        // The client could not remove its partial file over the lost connection; after the next
        // login it has to be gone.
        if (test.result == FTP_CONNECTION_LOST)
            EXPECT_EQ(client.Login(), FTP_OK);
        EXPECT_FALSE(fs::exists(remote + ".unfinished"));
    }

    // A folder that takes nothing says nothing about the next one.
    write(remote, "old");
    // The same client is used for both uploads, as the point is what it remembers from the first.
    ASSERT_EQ(login(), FTP_OK);
    m_oServer.m_sRefused = "STOR+";
    EXPECT_EQ(m_oClient.UploadFile("\\Card\\a.txt"), FTP_REFUSED);
    m_oServer.m_sRefused = "";
    m_oServer.m_nLostAfter = SOME;
    EXPECT_EQ(m_oClient.UploadFile("\\Card\\a.txt"), FTP_CONNECTION_LOST);
    // Still the 3 bytes of "old". Had the client taken the refusal as a reason to write straight
    // to "a.txt", the lost connection would have left a cut file there.
    EXPECT_EQ(fs::file_size(remote), 3u);
}

TEST_F(FtpTest, NobodyWaitsForEver)
{
    ASSERT_EQ(login(), FTP_OK);
    m_oServer.m_bEndless = true;
    std::vector<BSS::HAL::FILEINFO> files;
    // The server repeats the listing without end, so the client has to give up by itself.
    EXPECT_EQ(m_oClient.Dir(files, "site 1"), FTP_CONNECTION_LOST);
    std::string folder;
    ASSERT_EQ(m_oClient.Login(), FTP_OK);
    EXPECT_EQ(m_oClient.Pwd(folder), FTP_OK);
    // The listing of "site 1" failed, so the current folder must not have moved there.
    EXPECT_EQ(folder, "/") << "the page still shows this one";
    // Frees the server for the next client.
    m_oClient.Quit();

    bool isToBreakOff = false;
    // The client asks this function whether to stop. The flag is off during the login and on for
    // the listing.
    FtpFullClientC client([&isToBreakOff] { return isToBreakOff; });
    client.Init("127.0.0.1", "me", "secret", m_oServer.port());
    ASSERT_EQ(client.Login(), FTP_OK);
    isToBreakOff = true;
    EXPECT_EQ(client.Dir(files), FTP_BROKEN_OFF);
    isToBreakOff = false;
    m_oServer.m_bEndless = false;
    // Works without a new login, and leaves the file on the card that is uploaded below.
    EXPECT_EQ(client.DownloadFile("\\Card\\a.txt", "a.txt"), FTP_OK) << "it connects again";

    m_oServer.m_bSilent = true;
    const fs::path part = m_oRemote.path() + "/a.txt.unfinished";
    bool isStopped = false;
    FtpFullClientC impatient([&] {
        // Says stop once, when all 14 bytes have arrived and only the server's final reply is
        // outstanding. After that it says no, so the partial file can still be deleted.
        return !isStopped &&
               (isStopped =
                    fs::exists(part) && fs::file_size(part) == fs::file_size(UTL::HostPath("\\Card\\a.txt")));
    });
    impatient.Init("127.0.0.1", "me", "secret", m_oServer.port());
    // Without this the login below would wait for the server, which still talks to this client.
    client.Quit();
    ASSERT_EQ(impatient.Login(), FTP_OK);
    EXPECT_EQ(impatient.UploadFile("\\Card\\a.txt"), FTP_BROKEN_OFF);
    EXPECT_FALSE(fs::exists(part));
}

TEST(FtpConnectionTest, NoServer)
{
    FtpFullClientC client;
    // An empty server name is already refused by Init(), before anything is connected.
    EXPECT_EQ(client.Init("", "me", "", 21), FTP_NO_SERVER);
    // Relies on nothing listening on port 1 of this machine.
    client.Init("127.0.0.1", "me", "", 1);
    EXPECT_EQ(client.Login(), FTP_NO_SERVER);
    EXPECT_FALSE(client.IsConnected());
}

using ZipTest = SIM::TestC;

TEST_F(ZipTest, ArchivesAreWholeOrRefused)
{
    using BSS::ZIP::ZipJobC;
    BSS::ZIP::ZipControllerC zip;
    write(UTL::HostPath("\\Card\\Data") + "/a.txt", "text");
    write(UTL::HostPath("\\Card\\Data") + "/deep/b.txt", "more");
    // The folder is the base of the names in the archive, so the second file is found under deep
    // again when unpacked elsewhere.
    ZipJobC pack(ZipJobC::KIND_PACK, "\\Card\\Data\\", "\\Card\\all.zip");
    pack.AddFileToZip("\\Card\\Data\\a.txt");
    pack.AddFileToZip("\\Card\\Data\\deep\\b.txt");
    ASSERT_EQ(zip.CheckInNewJob(pack), RC_OK);
    const std::string archive = read("\\Card\\all.zip");
    // Adds a file that doesn't exist to the same job. The job must fail as a whole and leave the
    // archive of the first run byte for byte.
    pack.AddFileToZip("\\Card\\Data\\missing");
    EXPECT_NE(zip.CheckInNewJob(pack), RC_OK);
    EXPECT_EQ(read("\\Card\\all.zip"), archive);

    const ZipJobC unpack(ZipJobC::KIND_UNPACK, "\\Card\\New\\", "\\Card\\all.zip");
    ASSERT_EQ(zip.CheckInNewJob(unpack), RC_OK);
    EXPECT_EQ(read("\\Card\\New\\deep\\b.txt"), "more");

    // Names that lead out of the target folder: directly, after a detour through "deep", with a
    // backslash, and as an absolute path.
    for (const char* const name : {"../x", "deep/../../x", "..\\x", "/x"}) {
        const std::string evil = UTL::HostPath("\\Card\\evil.zip");
        zip_t* const made = zip_open(evil.c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
        // A harmless entry comes first, so the archive has to be refused because of its second
        // one. The data is read when the archive is closed, and string literals last until then.
        zip_file_add(made, "good", zip_source_buffer(made, "1", 1, 0), 0);
        zip_file_add(made, name, zip_source_buffer(made, "2", 1, 0), 0);
        ASSERT_EQ(zip_close(made), 0);
        EXPECT_NE(zip.CheckInNewJob({ZipJobC::KIND_UNPACK, "\\Card\\New\\", "\\Card\\evil.zip"}), RC_OK)
            << name;
        // From \\Card\\New the names with ".." would end up here.
        EXPECT_FALSE(UTL::FileExists("\\Card\\x")) << name;
        // The folder unpacked before must outlive the refused archive.
        EXPECT_EQ(read("\\Card\\New\\deep\\b.txt"), "more") << name;
    }
    // The two files hold 4 bytes each, and 8 don't fit into 6.
    instrument().memory().setSpace(BSS::HAL::MEM_CARD, 6);
    EXPECT_NE(zip.CheckInNewJob(unpack), RC_OK);
    EXPECT_FALSE(UTL::FileExists("\\Card\\New.unfinished"));
}

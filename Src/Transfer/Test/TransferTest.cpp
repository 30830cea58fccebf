/*
 * Runs the transfer and upload pages on a simulated instrument and compares what the screen shows
 * with what then lies on the card, in the internal memory and among the system files. A test puts
 * its files or records in place, opens a page, registers the replies to the boxes it expects, and
 * only then presses the key that starts the copy, because the boxes come up while that key is
 * being handled. F1 copies the chosen object and F3 copies the whole list; in the questions F4
 * agrees and F6 declines. Message numbers start at 0, so a box that never appeared fails the
 * comparison.
 */
#include "../../Framework/Test/InstrumentTest.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Messages.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_JobModels.h"
#include "Jobs/FWK_NamedRecords.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Transfer/FWK_UtiTransfer.h"
#include "Transfer/FWK_UtiUpload.h"

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>

#include "BSS_Files.h"
#include "CCF_Items.h"
#include "CPI_Results.h"
#include "ODM/Points.h"
#include "SIM_Memory.h"
#include "Tokens/common.h"
#include "UTL_Files.h"

namespace FWK {

namespace {

using namespace BSS::HAL;

class TransferTest : public InstrumentTest {
protected:
    // The file name is appended without a separator, so the folder from getPath has to end in one.
    // An empty file name therefore gives the folder itself, which the job tests use to empty it.
    // HostPath turns the result into a path that the standard library can open.
    static std::string pathOn(int device, int folder, const std::string& file)
    {
        std::string path;
        CDT::FIL::PathMapC::getPath(device, folder, path);
        return UTL::HostPath(path + file);
    }

    // A file that is missing or cannot be opened reads as an empty string, so a comparison with a
    // text such as "old" also proves that the file is there.
    static std::string read(const std::string& path)
    {
        std::ostringstream text;
        text << std::ifstream(path).rdbuf();
        return text.str();
    }
};

// Counts the starts of loaded programs. It is outside the tests because the command factory takes
// a plain function as its template argument, and such a function cannot capture a local variable.
int s_iStarted = 0;
void StartProgram() { ++s_iStarted; }

}  // namespace

// The card has A and B, the system only an older A. Declining the question for A has to leave the
// old text in place; agreeing while copying the whole list has to bring over both files.
TEST_F(TransferTest, OneObjectOrAllReplaceOthersOnlyAfterAQuestion)
{
    for (const char* name : {"A.frt", "B.frt"})
        std::ofstream(pathOn(MEM_CARD, CDT::FIL::PATH_FORMAT, name)) << "new";
    const std::string a = pathOn(MEM_SYSTEM, CDT::FIL::PATH_FORMAT, "A.frt");
    const std::string b = pathOn(MEM_SYSTEM, CDT::FIL::PATH_FORMAT, "B.frt");
    std::ofstream(a) << "old";

    unsigned long message = 0;
    open(new UtiTransferFormatFileCntrlC);
    answer(6, &message);
    driver.F(1);
    EXPECT_EQ(message, MSG_REPLACE);
    EXPECT_EQ(read(a), "old");

    // One reply is enough for two files: B does not exist on the system yet, so only A leads to a
    // question.
    answer(4);
    driver.F(3);
    EXPECT_EQ(read(a), "new");
    EXPECT_EQ(read(b), "new");
}

// Source and target depend on each other. When the source changes, the target has to give way, and
// when the source is set back, the earlier target has to return, even if a file was chosen in
// between.
TEST_F(TransferTest, TargetComesBackWithTheFormerSource)
{
    for (const char* name : {"A.frt", "B.frt"})
        std::ofstream(pathOn(MEM_SYSTEM, CDT::FIL::PATH_FORMAT, name)) << "new";
    open(new UtiTransferFormatFileCntrlC);
    // Opens the list of the first line, moves two entries and confirms, then returns the target
    // shown in the second line. The first line must have the focus when this is called.
    const auto chooseSource = [this](unsigned short key) {
        driver.Enter();
        driver.Key(key);
        driver.Key(key);
        driver.Enter();
        return driver.Screen().lines[1].value;
    };
    const StringC target = driver.Screen().lines[1].value;
    EXPECT_NE(chooseSource(GUI::KEYCODE_DOWN), target);
    EXPECT_EQ(chooseSource(GUI::KEYCODE_UP), target);

    chooseSource(GUI::KEYCODE_DOWN);
    using namespace GUI;
    // Two steps down lead to the line of the file, where the next entry is picked; two steps up
    // bring the focus back to the source, where chooseSource expects it.
    for (const auto key :
         {KEYCODE_DOWN, KEYCODE_DOWN, KEYCODE_ENTER, KEYCODE_DOWN, KEYCODE_ENTER, KEYCODE_UP, KEYCODE_UP})
        driver.Key(key);
    EXPECT_EQ(chooseSource(KEYCODE_UP), target) << "a file was chosen there";

    open(new UtiTransferFormatFileCntrlC);
    for (const auto key :
         {KEYCODE_ENTER, KEYCODE_DOWN, KEYCODE_ENTER, KEYCODE_ENTER, KEYCODE_DOWN, KEYCODE_ENTER})
        driver.Key(key);
    const StringC shown = driver.Screen().lines[1].value;
    // Opening another page and leaving it with Esc copies nothing, so the target on the page below
    // must be the same as before.
    open(new UtiTransferJobFileCntrlC);
    driver.Esc();
    EXPECT_EQ(driver.Screen().lines[1].value, shown) << "the user has only looked elsewhere";
}

// The last direction of copying is kept in the settings, and a configuration set carries settings
// with it. Loading a set that was saved while copies went to the card must not make this
// instrument propose that direction again; CopySet takes care of it.
TEST_F(TransferTest, SetFromAnotherInstrumentDoesNotTurnTheCopiesRound)
{
    std::ofstream(pathOn(MEM_SYSTEM, CDT::FIL::PATH_FORMAT, "A.frt")) << "new";
    const auto copy = [this](GUI::ControllerC* page, unsigned short key) {
        open(page);
        driver.Enter();
        driver.Key(key);
        driver.Key(key);
        driver.Enter();
        answer(4);
        driver.F(1);
    };
    // Opens a new page for each query, so that the value comes from the stored choice and not from
    // the state of a page that is still open. The first line is the source.
    const auto proposed = [this] {
        open(new UtiTransferFormatFileCntrlC);
        return driver.Screen().lines.front().value;
    };
    const StringC card = proposed();
    copy(new UtiTransferFormatFileCntrlC, GUI::KEYCODE_DOWN);
    EXPECT_NE(proposed(), card) << "the office goes on like this";
    // The set goes to the card while the stored direction is still from system to card. The next
    // copy turns the direction round, and the set that then comes back brings the old one along.
    // Without the restoring in CopySet, the last comparison would see the old direction.
    copy(new UtiTransferConfigSetsCntrlC, GUI::KEYCODE_DOWN);
    copy(new UtiTransferFormatFileCntrlC, GUI::KEYCODE_UP);
    copy(new UtiTransferConfigSetsCntrlC, GUI::KEYCODE_UP);
    EXPECT_EQ(proposed(), card) << "here copies come from the card";
}

TEST_F(TransferTest, WriteProtectedTargetIsNamedAsTheReason)
{
    namespace fs = std::filesystem;
    std::ofstream(pathOn(MEM_CARD, CDT::FIL::PATH_FORMAT, "A.frt")) << "new";
    const fs::path formats = fs::path(pathOn(MEM_SYSTEM, CDT::FIL::PATH_FORMAT, "A.frt")).parent_path();
    open(new UtiTransferFormatFileCntrlC);
    // Sets the same permissions on the test folder, the parent of the format folder and the format
    // folder itself. 0555 still allows listing and entering them, so the page can look for files,
    // but creating one there fails.
    const auto protect = [&](fs::perms permissions) {
        for (const fs::path& place : {fs::path(folder.path()), formats.parent_path(), formats})
            fs::permissions(place, permissions);
    };
    protect(fs::perms(0555));
    // Nothing is write-protected for the super-user.
    const uid_t user = geteuid();
    // Only the effective user changes, so a process started as root can take its identity back
    // later. Under an ordinary user nothing is switched, as the permissions already hold for it.
    ASSERT_EQ(user == 0 ? seteuid(65534) : 0, 0);
    StringC text;
    // The text has to be taken while the box is up, since the key pressed at the end of the
    // handler closes it.
    driver.AtModal([&] {
        text = driver.Screen().box->text;
        driver.F(1);
    });
    driver.F(1);
    EXPECT_NE(text.Find(L"write-protected"), -1) << text.ToNarrow();
    // The user is restored before the permissions, because only the owner or the super-user may
    // change them. Both have to be undone, or the folders could not be cleared and later tests
    // would run as another user.
    ASSERT_EQ(seteuid(user), 0);
    protect(fs::perms(0755));
}

// Copies the job in use from the card to the internal memory. The copy must keep the name of the
// job, and the source has to be open for measuring afterwards.
TEST_F(TransferTest, JobsKeepTheirNamesAndThoseInUseStayOpen)
{
    ODM::DbDatabaseInfoC info;
    JobManagementControllerC::CreateDefaultJob(&info, AppSystemInfoC::MEM_Card);
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&info, AppSystemInfoC::MEM_Card, JM_Measurement));

    // It is whole without the files that mark it.
    const std::string mark = pathOn(MEM_CARD, CDT::FIL::PATH_JOB, info.GetDatabaseName() + ".x01");
    std::filesystem::remove(mark);
    // A directory now stands where a mark file is expected. CopyDatabase takes its result from the
    // database file alone, so trouble with a mark must not turn the success message into a
    // failure.
    std::filesystem::create_directory(mark);

    open(new UtiTransferJobFileCntrlC);
    driver.F(1);
    EXPECT_EQ(driver.Screen().message, L"Copied.");
    JobHelperC jobs;
    ODM::DbDatabaseInfoC copy;
    ASSERT_TRUE(jobs.GetFirstDatabaseInfo(copy, AppSystemInfoC::MEM_Internal, ODM::DbJobC::JK_Job));
    EXPECT_EQ(copy.GetJobName(), info.GetJobName());
    EXPECT_TRUE(JobManagementControllerC::GetDatabase(JM_Measurement, true)->GetAccessStatus());
}

// Both jobs on the card carry the same job name and differ only in their file names, so the test
// has to look for the file in the internal memory to see which one was copied.
TEST_F(TransferTest, OfTwoJobsWithOneNameTheChosenOneIsCopied)
{
    ODM::DbDatabaseInfoC info;
    JobManagementControllerC::CreateDefaultJob(&info, AppSystemInfoC::MEM_Card);
    // From another instrument, beside the first one since a PC has renamed its file.
    std::filesystem::copy_file(pathOn(MEM_CARD, CDT::FIL::PATH_JOB, info.GetDatabaseName() + ".xcf"),
                               pathOn(MEM_CARD, CDT::FIL::PATH_JOB, "Second.xcf"));
    open(new UtiTransferJobFileCntrlC);
    using namespace GUI;
    // Two steps down reach the line of the job, and one step down in its list picks the second
    // entry.
    for (const auto key : {KEYCODE_DOWN, KEYCODE_DOWN, KEYCODE_ENTER, KEYCODE_DOWN, KEYCODE_ENTER})
        driver.Key(key);
    driver.F(1);
    EXPECT_TRUE(std::filesystem::exists(pathOn(MEM_INTERNAL, CDT::FIL::PATH_JOB, "Second.xcf")));
}

// The job page stays open below the format page while a job is created. When Esc brings it back,
// it has to read its list again instead of offering what it found at first.
TEST_F(TransferTest, JobMadeMeanwhileCanBeCopied)
{
    const auto offered = [this] { return driver.Screen().lines.back().value; };
    ODM::DbDatabaseInfoC info;
    open(new UtiTransferJobFileCntrlC);
    const StringC before = offered();
    open(new UtiTransferFormatFileCntrlC);
    JobManagementControllerC::CreateDefaultJob(&info, AppSystemInfoC::MEM_Card);
    driver.Key(GUI::KEYCODE_ESC);
    EXPECT_NE(offered(), before);
    EXPECT_EQ(offered(), info.GetJobName());
}

/** As any other that the user takes: who works with the job hears of it. */
TEST_F(TransferTest, CopyThatReplacesTheJobInUseIsUsedAnew)
{
    ODM::DbDatabaseInfoC info;
    // The same default job is created on both devices, so the later copy meets a job of its own
    // name on the card, which is the one in use.
    for (const auto device : {AppSystemInfoC::MEM_Internal, AppSystemInfoC::MEM_Card})
        JobManagementControllerC::CreateDefaultJob(&info, device);
    ASSERT_TRUE(JobManagementControllerC::SetDatabase(&info, AppSystemInfoC::MEM_Card, JM_Measurement));
    // Counts instead of setting a flag, so that a second notice for a single copy would show up
    // too. The comparison adds 1 for the awaited code and 0 for others.
    struct : OBS::CommandC {
        void hear(unsigned short code, unsigned long)
        {
            changes += code == AppSystemInfoC::NC_ON_MEAS_JOB_CHANGED;
        }
        int changes = 0;
    } listener;
    // The struct has no name, hence decltype. The listener is declared before the observer that
    // points to it, and so is destroyed after it.
    OBS::ObserverC observer(&listener, &decltype(listener)::hear);
    observer.Attach(AppSystemInfoC::Instance()->GetSubject());
    const auto copy = [&] {
        open(new UtiTransferJobFileCntrlC);
        driver.Enter();
        driver.Key(GUI::KEYCODE_DOWN);
        driver.Enter();
        unsigned long message = 0;
        answer(4, &message);
        driver.F(1);
        EXPECT_EQ(message, MSG_REPLACE);
    };
    copy();
    // Replacing the job in use closes it and opens it again; those who listen should hear of that
    // as one change, not two.
    EXPECT_EQ(listener.changes, 1);
    EXPECT_TRUE(JobManagementControllerC::GetDatabase(JM_Measurement, true));
}

/** Whoever copies a job each evening answers YES by habit. */
TEST_F(TransferTest, QuestionNamesAPointThatOnlyTheReplacedJobHas)
{
    ODM::DbDatabaseInfoC info;
    JobManagementControllerC::CreateDefaultJob(&info, AppSystemInfoC::MEM_Card);
    // Adds one point to the job on the given device. ASSERT_TRUE leaves only this lambda when it
    // fails, and the test goes on after the call.
    const auto measure = [&info](AppSystemInfoC::eDevicesT device, const wchar_t* id, double time) {
        JobHelperC job;
        ASSERT_TRUE(job.Open(info, device, ODM::DbJobC::JK_Job));
        ASSERT_TRUE(TransactionManagerC::Write([&] {
            ODM::DbAbstractPointC named;
            named.SetPointId(id);
            auto* const point = ODM::DbTechnicalPointC::CreateTechnicalPoint(job.GetDatabase());
            point->SetAbstractPoint(ODM::DbAbstractPointC::CreateAbstractPoint(job.GetDatabase(), named));
            SDI::PositionC position;
            // PointLostBy looks only at measured and navigated points of the job to be replaced,
            // so a point without this class would never be named.
            position.SetCoordinateClass(SDI::PositionC::CLASS_MEASURED);
            point->SetPosition(position);
            // The time, not the id, decides whether a point counts as the same in both jobs.
            point->SetTimeStamp(time);
        }));
    };
    // The parameter hides the answer method of the fixture, so the boxes are handled through
    // AtModal here. A call with 6 meets two boxes, and the other one is answered with F4. The text
    // returned is that of the box answered with the given key.
    const auto copy = [&](unsigned short answer) {
        StringC question;
        open(new UtiTransferJobFileCntrlC);
        if (answer == 6)
            driver.AtModal([&] { driver.F(4); });
        driver.AtModal([&] {
            question = driver.Screen().box->text;
            driver.F(answer);
        });
        driver.F(1);
        return question;
    };
    measure(AppSystemInfoC::MEM_Card, L"P1", 60000);
    open(new UtiTransferJobFileCntrlC);
    driver.F(1);

    measure(AppSystemInfoC::MEM_Card, L"P2", 60001);
    // The card has the times 60000 and 60001, the internal job only 60000. Nothing would be lost,
    // so the question names no point.
    EXPECT_EQ(copy(4).Find(L"such as"), -1) << "the job there is an old copy";
    // Work goes on in the copy while the card is missing, then on the card, with the same ids.
    measure(AppSystemInfoC::MEM_Internal, L"P3", 60002);
    measure(AppSystemInfoC::MEM_Card, L"P3", 60003);
    // That point is then copied beside the one that only the copy has.
    measure(AppSystemInfoC::MEM_Internal, L"P4", 60003);
    // The card now has 60000, 60001 and 60003, the internal job 60000 to 60003. Going back from
    // the latest, 60003 is found on the card although it belongs to P4 here and to P3 there; 60002
    // is not, so P3 with that time is named.
    EXPECT_NE(copy(6).Find(L"such as P3 (" + GUI::EditDateCtrlC::Date2String(60002)), -1);
    // With the time 60002 on the card as well, all four times are there. The ids of the last two
    // points are swapped between the jobs, which makes no difference.
    measure(AppSystemInfoC::MEM_Card, L"P4", 60002);
    EXPECT_EQ(copy(4).Find(L"such as"), -1) << "copied over, it is in both";
}

// Names of jobs, not names of files, decide what is replaced. Two jobs that would get the same
// file have to live side by side, while a second copy of the same job has to ask.
TEST_F(TransferTest, OnlyAJobOfTheSameNameGivesWay)
{
    const auto make = [](const wchar_t* name, AppSystemInfoC::eDevicesT device) {
        JobModelC model;
        model.SetDevice(device);
        model.GetDbInfo().SetJobName(name);
        EXPECT_TRUE(JobManagementControllerC::CreateNewJob(&model, {}, {}, name));
    };
    // Their files have one name.
    make(L"Brücke", AppSystemInfoC::MEM_Card);
    make(L"Straße", AppSystemInfoC::MEM_Internal);
    using JobsT = std::multimap<StringC, StringC>;
    // A multimap keeps two jobs of one name apart, so an unwanted duplicate shows in the
    // comparison. The comment was set to the original name, which tells whose content stands under
    // a name.
    const auto jobs = [] {
        JobsT comments;
        JobHelperC helper;
        ODM::DbDatabaseInfoC info;
        for (bool more = helper.GetFirstDatabaseInfo(info, AppSystemInfoC::MEM_Internal, ODM::DbJobC::JK_Job);
             more; more = helper.GetNextDatabaseInfo(info))
            comments.emplace(info.GetJobName(), info.GetComment());
        return comments;
    };
    open(new UtiTransferJobFileCntrlC);
    driver.F(1);
    EXPECT_EQ(jobs(), (JobsT{{L"Brücke", L"Brücke"}, {L"Straße", L"Straße"}}));

    unsigned long message = 0;
    open(new UtiTransferJobFileCntrlC);
    answer(4, &message);
    driver.F(1);
    EXPECT_EQ(message, MSG_REPLACE);
    // Agreeing replaces the job of that name, so the number of jobs stays at two.
    EXPECT_EQ(jobs().size(), 2u);

    // One of which nothing can be read is listed by its file, which may have the name of a job.
    std::filesystem::remove_all(pathOn(MEM_CARD, CDT::FIL::PATH_JOB, ""));
    std::filesystem::create_directory(pathOn(MEM_CARD, CDT::FIL::PATH_JOB, ""));
    make(L"Bridge", AppSystemInfoC::MEM_Internal);
    std::ofstream(pathOn(MEM_CARD, CDT::FIL::PATH_JOB, "Bridge.xcf")) << "no job any more";
    open(new UtiTransferJobFileCntrlC);
    answer(1, &message);
    driver.F(1);
    // The unreadable file is listed as Bridge, the name of a sound internal job. The copy has to
    // fail, and that job must still be there with its own comment.
    EXPECT_EQ(message, MSG_TRANSFER_FAILED);
    EXPECT_EQ(jobs(), (JobsT{{L"Brücke", L"Brücke"}, {L"Straße", L"Straße"}, {L"Bridge", L"Bridge"}}));
}

// The page is opened without a card. The card goes in while a box is up, and the page has to
// notice it without being opened anew.
TEST_F(TransferTest, CardThatIsPutInLaterCanBeTheTarget)
{
    ODM::DbDatabaseInfoC info;
    JobManagementControllerC::CreateDefaultJob(&info, AppSystemInfoC::MEM_Internal);
    instrument.memory().pullCard();
    open(new UtiTransferJobFileCntrlC);
    driver.AtModal([&] {
        instrument.memory().insertCard();
        driver.F(4);
    });
    driver.F(1);
    driver.F(1);
    JobHelperC jobs;
    EXPECT_TRUE(jobs.GetFirstDatabaseInfo(info, AppSystemInfoC::MEM_Card, ODM::DbJobC::JK_Job));
}

TEST_F(TransferTest, CoordinateSystemsGoToTheCard)
{
    ODM::DbDatabaseC* const systems = AppSystemInfoC::Instance()->GetCoordSysDatabase();
    EXPECT_TRUE(TransactionManagerC::Write([&] {
        ODM::DbGeoidModelC geoid;
        geoid.SetName(L"Hills");
        ODM::DbTransformationSetC system;
        system.SetName(L"Site");
        // The geoid model is only a record here, with no file behind it. The system can be copied
        // together with the record, but the missing file has to be reported.
        CreateRecord(systems, system)->SetGeoidModel(CreateRecord(systems, geoid));
    }));

    open(new UtiTransferCoordSystemsCntrlC);
    driver.Enter();
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    unsigned long message = 0;
    answer(1, &message);
    driver.F(3);
    EXPECT_EQ(message, MSG_MODEL_FILE_NOT_COPIED);

    // The choice is remembered, and the card has the systems now. WGS84 is the same there.
    open(new UtiTransferCoordSystemsCntrlC);
    answer(6, &message);
    driver.F(3);
    EXPECT_EQ(message, MSG_REPLACE);
    // Both systems are offered again. Site exists on the card and the question is declined; WGS84
    // passes without a question, because CopySystem never treats a default system as a conflict.
    // That gives one copied out of two.
    EXPECT_EQ(driver.Screen().message, L"Copied: 1 of 2.");
}

// The card gets Site without residual distribution, then the system's own Site is changed to
// multiquadric and made current. Copying Site back has to change the system in force, not just the
// record in the database.
TEST_F(TransferTest, ASystemFromTheCardReachesTheJobInUse)
{
    using SystemC = ODM::DbTransformationSetC;
    auto& info = *AppSystemInfoC::Instance();
    ODM::DbTransformationSetRefC site;
    const auto write = [](auto work) { EXPECT_TRUE(TransactionManagerC::Write(work)); };
    write([&] {
        site = CreateRecord(info.GetCoordSysDatabase(),
                            SystemC(SystemC::TSK_Classic3D, L"Site", 0, {}, 0, SystemC::RDK_None));
    });
    const auto copyFrom = [this](unsigned short key) {
        open(new UtiTransferCoordSystemsCntrlC);
        driver.Enter();
        driver.Key(key);
        driver.Key(key);
        driver.Enter();
        driver.F(3);
    };
    copyFrom(GUI::KEYCODE_DOWN);
    write([&] { site->SetResidualDistributionKind(SystemC::RDK_Multiquadric); });
    info.SetCurrentTransformationSet(site.Ptr(), true);

    // As after the card was out.
    EndUseOfJobs();
    answer(4);
    // With the jobs closed, CopySystem has to open the measurement job before it copies. If the
    // job were opened only later, it would bring its own multiquadric Site back over the copy.
    copyFrom(GUI::KEYCODE_UP);
    EXPECT_TRUE(info.GetMeasJobDatabase(false));
    EXPECT_EQ(info.GetCurrentTransformationSet()->GetResidualDistributionKind(), SystemC::RDK_None);
}

TEST_F(TransferTest, DamagedTransformationReplacesNoGoodOne)
{
    bool isNew = false;
    AppSystemInfoC::Instance()->SetPZ90TransformationSet(isNew);
    const std::string good = pathOn(MEM_SYSTEM, CDT::FIL::PATH_PZ90, "TRFSET.DAT");
    const std::string brought = pathOn(MEM_CARD, CDT::FIL::PATH_PZ90, "TRFSET.DAT");
    std::filesystem::create_directories(std::filesystem::path(brought).parent_path());
    const std::string before = read(good);
    std::ofstream(brought) << "half a file";
    unsigned long message = 0;
    open(new UtiTransferPZ90TrafoCntrlC);
    answer(1, &message);
    driver.F(1);
    // ListPz90 leaves out a damaged file, so the page finds nothing to offer and the good file is
    // never touched.
    EXPECT_EQ(message, MSG_NOTHING_ON_CARD);
    EXPECT_EQ(read(good), before);

    // The damaged file is still on the card, and without overwrite_existing the copy would throw.
    // With a sound file there, the page gets as far as the question.
    std::filesystem::copy(good, brought, std::filesystem::copy_options::overwrite_existing);
    open(new UtiTransferPZ90TrafoCntrlC);
    answer(4, &message);
    driver.F(1);
    EXPECT_EQ(message, MSG_REPLACE);
}

// The target already exists, yet the only box is the failure. CopyModel checks the source before
// it looks at the target, so nobody is asked to replace a good model with half a file.
TEST_F(TransferTest, DamagedModelReplacesNoGoodOne)
{
    const auto copy = [this](GUI::ControllerC* page, int folder, const char* file) {
        const std::string good = pathOn(MEM_SYSTEM, folder, file);
        for (const std::string& path : {good, pathOn(MEM_CARD, folder, file)})
            std::filesystem::create_directories(std::filesystem::path(path).parent_path());
        std::ofstream(good) << "good";
        std::ofstream(pathOn(MEM_CARD, folder, file)) << "MODEL 1\nhalf a file";
        unsigned long message = 0;
        open(page);
        answer(1, &message);
        driver.F(1);
        EXPECT_EQ(message, MSG_TRANSFER_FAILED) << file;
        EXPECT_EQ(read(good), "good") << file;
    };
    copy(new UtiTransferGeoidFldFileCntrlC, CDT::FIL::PATH_GEOID, "Land.gem");
    copy(new UtiTransferCSCSFldFileCntrlC, CDT::FIL::PATH_CSCS, "Land.csc");
}

// The id 0815 goes out to the card, is changed to 4711 on the instrument, and has to be 0815 again
// once the settings are back. Each direction has a question of its own.
TEST_F(TransferTest, AllSettingsGoToTheCardAndBack)
{
    const auto setId = [](const wchar_t* id) {
        CCF::InstIdConfigC item;
        // The item is filled with the current values before the id is changed and the item is
        // activated.
        item.get();
        item.id = id;
        EXPECT_EQ(item.activate(true), CPI::RC_OK);
    };
    const auto copy = [this](unsigned short key, unsigned long question) {
        open(new UtiTransferSystemRamCntrlC);
        driver.Enter();
        driver.Key(key);
        driver.Key(key);
        driver.Enter();
        unsigned long message = 0;
        answer(4, &message);
        driver.F(1);
        EXPECT_EQ(message, question);
    };
    setId(L"0815");
    copy(GUI::KEYCODE_DOWN, MSG_TRANSFER_SYSTEM_OUT);
    setId(L"4711");
    copy(GUI::KEYCODE_UP, MSG_TRANSFER_SYSTEM_IN);
    CCF::InstIdConfigC item;
    item.get();
    EXPECT_EQ(item.id, L"0815");
}

TEST_F(TransferTest, LoadedProgramsStandBesideImportAndExport)
{
    const FunctionCommandFactoryC<StartProgram, 14000, CONT_TOK, CONT_TOK> import;
    const FunctionCommandFactoryC<StartProgram, 14099, CONT_TOK, CONT_TOK> exporting;
    // The counter outlives a test, so it is set back in case the test is run repeatedly in one
    // process.
    s_iStarted = 0;
    for (const auto& [command, title] :
         {std::pair(CMD_IMPORT, "Points into a job"), {CMD_EXPORT, "Points of a job"}}) {
        CommandFactoryContainerC::Instance()->ExecuteCommand(command);
        OBS::Settle();
        driver.Type("2");
        driver.Type("1");
        EXPECT_EQ(driver.Screen().title, title);
    }
    // One start from the import menu and one from the export menu.
    EXPECT_EQ(s_iStarted, 2);
}

TEST_F(TransferTest, FirmwareIsLoadedWhenItFitsAndRestartsTheInstrumentWhenItHasTo)
{
    struct CaseT {
        const char* type;
        unsigned long message;
        bool restarts;
    };
    // The type is the first word in the firmware file. A message of 0 means that nothing more is
    // shown after the question, as for 350.
    const CaseT cases[] = {{"100", MSG_FIRMWARE_LOADED, true},
                           {"350", 0, false},
                           {"370", MSG_FIRMWARE_LOADED, false},
                           {"312", MSG_FILE_WRONG_TYPE, false},
                           {"390", MSG_FILE_WRONG_TYPE, false}};
    bool isRestarted = false;
    const auto listener = instrument.getEndSubject()->connect(
        [&](unsigned short reason, unsigned long) { isRestarted = reason == SIM::END_REBOOT; });
    const std::string file = pathOn(MEM_CARD, CDT::FIL::PATH_SYSTEM, "receiver.fw");
    std::filesystem::create_directories(std::filesystem::path(file).parent_path());
    for (const auto& [type, expected, restarts] : cases) {
        SCOPED_TRACE(type);
        // The temporary stream is closed at the end of the statement, so the file is complete
        // before the page reads it. Each round overwrites the file of the round before.
        std::ofstream(file) << type << " 9 1";
        isRestarted = false;
        unsigned long question = 0, message = 0;
        GUI::AppMgntC::SetActiveApp(new UtiUploadSysFirmwareAppC);
        OBS::Settle();
        answer(4, &question);
        // Without an expected message no second reply is registered, as no box would use it up.
        if (expected)
            answer(1, &message);
        driver.F(1);
        EXPECT_EQ(question, MSG_LOAD_FIRMWARE);
        EXPECT_EQ(message, expected);
        EXPECT_EQ(isRestarted, restarts);
        // Only a file of the wrong type leaves the page open; in the other cases it has ended by
        // itself.
        EXPECT_EQ(GUI::AppMgntC::GetActiveApp() != nullptr, expected == MSG_FILE_WRONG_TYPE);
    }
}

TEST_F(TransferTest, LanguageIsLoadedAndUsed)
{
    for (const char* language : {"de.lng", "fr.lng"}) {
        const std::string folder = pathOn(MEM_CARD, CDT::FIL::PATH_LANGUAGE, language);
        std::filesystem::create_directories(folder);
        std::ofstream(folder + "/common.txt") << "0\t6222\tCONT_TOK\tWEITER\n";
        // The comparison gives 0 for de and 1 for fr, so the versions are 7.0 and 7.1. The second
        // one is shown as v7.01 further down.
        std::ofstream(folder + "/language.json")
            << R"({"major": 7, "minor": )" << int(language[0] == 'f') << "}";
    }
    unsigned long message = 0;
    // Loads the chosen language and replies to the question whether to use it: 4 switches to it, 6
    // only stores it.
    const auto load = [&](int answerKey) {
        message = 0;
        answer(answerKey, &message);
        driver.F(1);
        EXPECT_EQ(message, MSG_USE_LOADED_LANGUAGE);
    };

    GUI::AppMgntC::SetActiveApp(new UtiUploadSystemLangAppC);
    load(4);
    EXPECT_EQ(StringC(0, 6222), L"WEITER");

    GUI::AppMgntC::SetActiveApp(new UtiUploadSystemLangAppC);
    driver.Enter();
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Enter();
    EXPECT_EQ(driver.Screen().lines.back().value, L"v7.01");
    load(6);
    // There is no room for a fourth one, but for a new version of the third.
    GUI::AppMgntC::SetActiveApp(new UtiUploadSystemLangAppC);
    load(6);

    // German is in use, so deleting it leaves three languages in the list. French was only stored,
    // and its removal leaves two.
    for (const auto& [language, left] : {std::pair("de", 3U), {"fr", 2U}}) {
        open(new LangFileNamesDlgControllerC);
        driver.Type(language);
        answer(4);
        driver.F(4);
        EXPECT_EQ(driver.Screen().list->rows.size(), left) << language << ": the one in use stays";
    }
    // The manager is shared by the whole process, so later tests would otherwise run in German.
    RSC::LangManagerC::getInstance()->setCurrentLang("en");
}

// Moving through the list and pressing F1 must not switch the language. The name is kept as a
// string to compare it with the one read afterwards.
TEST_F(TransferTest, ListOfLoadedLanguagesLeavesTheLanguageAlone)
{
    open(new LangFileNamesDlgControllerC);
    const std::string before = RSC::LangManagerC::getInstance()->getCurrentLang()->getName();
    driver.Key(GUI::KEYCODE_DOWN);
    driver.F(1);
    EXPECT_EQ(RSC::LangManagerC::getInstance()->getCurrentLang()->getName(), before);
}

}  // namespace FWK

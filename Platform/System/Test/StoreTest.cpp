/*
 * Checks that settings, records, antennas, devices, codes and point ids survive what can happen to
 * an instrument: restarts, a killed process, damaged or read-only files. The usual path is to
 * write through an item's activate() or an archive's Store(), call restart(), and read back into
 * an emptied object. Sets of settings are edited through a proxy, whose edits reach the others
 * when it is stored or activated. Events are collected by EarC, which first runs the queue that
 * delivers them. Tests that touch the file itself first start the instrument in another folder, so
 * that the file is not in use.
 */
#include "Store/Store.h"
#include "BSS_KeyStore.h"
#include "CCF_Antennas.h"
#include "CCF_Configurator.h"
#include "CCF_Devices.h"
#include "CCF_IdTemplates.h"
#include "CCF_Items.h"
#include "CCF_Storing.h"
#include "CMN_Pin.h"
#include "CPI_Archive.h"
#include "CPI_Results.h"
#include "SIM_Test.h"

#include <sqlite3.h>
#include <sys/wait.h>

#include <fstream>
#include <functional>
#include <thread>

namespace {

using CCF::CommonConfiguratorC;

// Gives the tests the configurator and the path of the settings file in their own folder.
class StoreTest : public SIM::TestC {
protected:
    // Static, so that lambdas without this can call it. The service is looked up at each call and
    // thus belongs to the instrument that runs now, not to one from before a restart.
    static CommonConfiguratorC& configurator()
    {
        return *SIM::InstrumentC::Instance().service<CommonConfiguratorC>();
    }

    std::filesystem::path file() const { return std::filesystem::path(folder()) / "settings.db"; }
};

/** Hears the events of a subject. */
class EarC {
public:
    // The callback holds this, so an ear must stay where it was made: a copy or a moved one would
    // leave the callback with the old address.
    explicit EarC(BSS::TSK::SubjectC* subject)
        : m_oConnection(
              subject->connect([this](unsigned short event, unsigned long) { m_aEvents.push_back(event); }))
    {
    }

    /** The events since the last call. */
    std::vector<int> heard()
    {
        // Events wait in a queue. Without running it, those of the last step would be missing here
        // and turn up in the next call.
        UTL::CallQueueC::Run();
        // Hands the events over and leaves an empty list, so that each call tells just what is
        // new.
        return std::exchange(m_aEvents, {});
    }

private:
    std::vector<int> m_aEvents;
    // Declared after the vector: the vector exists before the first event can come, and the
    // connection is destroyed first.
    BSS::TSK::ConnectionT m_oConnection;
};

// The name alone identifies a set for the calls that copy, load or delete one.
CCF::InfoConfigC named(const wchar_t* name)
{
    CCF::InfoConfigC info;
    std::wcscpy(info.m_szConfigName, name);
    return info;
}

// An empty proxy stands for the active set; otherwise the value comes from the set that the proxy
// holds.
StringC instrumentId(const CCF::ConfigSetProxyPtrT& proxy = {})
{
    CCF::InstIdConfigC item;
    item.get(proxy);
    return item.id;
}

// Returns nothing, as ASSERT_EQ requires. A failure leaves this function, and the test goes on.
void setInstrumentId(const wchar_t* id, const CCF::ConfigSetProxyPtrT& proxy = {})
{
    CCF::InstIdConfigC item;
    item.id = id;
    ASSERT_EQ(item.activate(proxy, true), RC_OK);
}

// ------------------------------------------------------------------------------------------------- archives

TEST_F(StoreTest, ArchiveReadsByValue)
{
    // Values are written with one type and read with another. What counts is the value, not the
    // width it was stored with.
    CPI::ConfigSetArchiveC written(0, 7);
    written.SetVersionNumber(4);
    written << 70'000L << -5 << true << 0xFFFF'FFFF'FFFF'FFFFULL << 0.1 << StringC(L"Größe") << "abcdef";
    ASSERT_TRUE(written.Store());
    restart();

    CPI::ConfigSetArchiveC archive(0, 7);
    ASSERT_TRUE(archive.Load());
    std::uint16_t version = 0;
    std::int32_t big = 0;
    std::int8_t negative = 0;
    bool flag = false;
    std::uint64_t all = 0;
    float real = 0;
    // Room for three characters and the terminator: Größe becomes Grö, and abcdef becomes abc.
    // Shortening a text is not an error, as good() still holds afterwards.
    wchar_t wide[4];
    char narrow[4];
    archive >> big >> negative >> flag >> all >> real >> wide >> narrow;
    EXPECT_TRUE(archive.GetVersionNumber(version) && archive.good());
    EXPECT_EQ(version, 4);
    EXPECT_EQ(big, 70'000);
    EXPECT_EQ(negative, -5);
    EXPECT_TRUE(flag);
    EXPECT_EQ(all, ~std::uint64_t(0));
    EXPECT_EQ(real, 0.1F);
    EXPECT_STREQ(wide, L"Grö");
    EXPECT_STREQ(narrow, "abc");

    // The archive has no more values. The target keeps what it had, and the failure shows in
    // good().
    archive >> big;
    EXPECT_EQ(big, 70'000) << "read past the end";
    EXPECT_FALSE(archive.good());
}

TEST_F(StoreTest, ArchiveLeavesWhatDoesNotFit)
{
    CPI::SystemArchiveC archive(0, 1);
    // None of the four suits its target: 70'000 is above the 65'535 of 16 bits, -1 has no place in
    // an unsigned type, a text is no number, and 1.5 is not whole.
    archive << 70'000 << -1 << "text" << 1.5;
    std::uint16_t small = 3;
    std::uint32_t positive = 3;
    // The targets begin with 3 and have to end with it, so a caller's default outlives a value
    // that does not fit.
    double number = 3;
    long whole = 3;
    archive >> small >> positive >> number >> whole;
    EXPECT_EQ(small, 3);
    EXPECT_EQ(positive, 3U);
    EXPECT_EQ(number, 3);
    EXPECT_EQ(whole, 3);
    EXPECT_FALSE(archive.good());

    CPI::SystemArchiveC damaged(0, 2);
    // Not a number at all, and a choice far beyond the last one.
    damaged << std::numeric_limits<double>::quiet_NaN() << 250;
    // LAST is the bound given to Read(): 250 is not below it, so the choice stays SECOND.
    enum ChoiceT { FIRST, SECOND, LAST } choice = SECOND;
    (damaged >> number).Read(choice, LAST);
    EXPECT_EQ(number, 3);
    EXPECT_EQ(choice, SECOND);
}

TEST_F(StoreTest, ArchivesLiveWhereTheyBelong)
{
    // The archives are temporaries used up in one expression, hence the rvalue references.
    const auto store = [](CPI::ArchiveC&& archive, int value) { return (archive << value).Store(); };
    const auto load = [](CPI::ArchiveC&& archive) {
        int value = 0;
        // The comma yields the value after it was read; -1 means there was nothing to load.
        return archive.Load() ? (archive >> value, value) : -1;
    };
    // Three kinds of archive under the same pair of numbers. They must not overwrite each other,
    // so each gets a value of its own.
    ASSERT_TRUE(store(CPI::ConfigSetArchiveC(0, 101), 1));
    ASSERT_TRUE(store(CPI::SystemArchiveC(0, 101), 2));
    ASSERT_TRUE(store(CPI::TemporaryArchiveC(0, 101), 3));
    EXPECT_EQ(load(CPI::TemporaryArchiveC(0, 101)), 3);

    restart();
    EXPECT_EQ(load(CPI::ConfigSetArchiveC(0, 101)), 1);
    EXPECT_EQ(load(CPI::SystemArchiveC(0, 101)), 2);
    // The temporary one was there a moment ago and is gone after the restart; the other two
    // remain.
    EXPECT_EQ(load(CPI::TemporaryArchiveC(0, 101)), -1);
}

// The event carries the second number of the key. It is sent for keys whose first number is 0, so
// the record under 22001 passes in silence.
TEST_F(StoreTest, OnlyTheSystemsRecordsAreAnnounced)
{
    EarC set(configurator().getConfigSetArchiveSubject());
    EarC system(configurator().getSystemArchiveSubject());
    CPI::ConfigSetArchiveC(0, 101).Store();
    CPI::ConfigSetArchiveC(22001, 101).Store();
    CPI::SystemArchiveC(0, 500).Store();
    EXPECT_EQ(set.heard(), std::vector{101});
    EXPECT_EQ(system.heard(), std::vector{500});
}

// ----------------------------------------------------------------------------------------------------- items

TEST_F(StoreTest, ItemsKeepEveryFieldOverAPowerCut)
{
    // Changes fields deep inside arrays, a flag, a text and a negative angle, so that a forgotten
    // or wrongly sized field shows.
    CCF::AsciiInputConfigC ascii;
    ascii.useDevice = true;
    std::strcpy(ascii.m_aAnnotations[3].szMsgID, "@T");
    ASSERT_EQ(ascii.activate(true), RC_OK);
    CCF::NtripConfigC ntrip;
    std::strcpy(ntrip[12].password, "pass word");
    ASSERT_EQ(ntrip.activate(true), RC_OK);
    CCF::SatSettingsConfigC satellites;
    satellites.SetSatHealth(1, 24, CCF::SatSettingsConfigC::SAT_HEALTH_UNHEALTHY);
    satellites.setMinTrackElevAngle(-20);
    ASSERT_EQ(satellites.activate(true), RC_OK);
    restart();

    // Emptied before it is read, or the old values in memory would hide a field that was not
    // stored. The other two items are treated likewise.
    ascii = {};
    ASSERT_EQ(ascii.get(), RC_OK);
    EXPECT_TRUE(ascii.useDevice);
    EXPECT_STREQ(ascii.m_aAnnotations[3].szMsgID, "@T");
    ntrip = {};
    ASSERT_EQ(ntrip.get(), RC_OK);
    EXPECT_STREQ(ntrip[12].password, "pass word");
    satellites = {};
    ASSERT_EQ(satellites.get(), RC_OK);
    EXPECT_EQ(satellites.GetSatHealth(1, 24), CCF::SatSettingsConfigC::SAT_HEALTH_UNHEALTHY);
    EXPECT_EQ(satellites.getMinTrackElevAngle(), -20);

    // Joins the bytes of all entries in the folder, not just the settings file, since a password
    // could also be left in a file beside it.
    std::stringstream bytes;
    for (const auto& entry : std::filesystem::directory_iterator(folder()))
        bytes << std::ifstream(entry.path(), std::ios::binary).rdbuf();
    EXPECT_EQ(bytes.str().find("pass word"), std::string::npos) << "password in the clear";
}

TEST_F(StoreTest, TrialEndsWithTheNextStartOrWhenItIsStored)
{
    // A value activated while the TrialC object lives is a trial: it holds at once but is not kept
    // over a start.
    const auto tryOut = [] {
        const CCF::TrialC trial;
        setInstrumentId(L"TRIED");
    };
    setInstrumentId(L"KNOWN");
    tryOut();
    EXPECT_EQ(instrumentId(), L"TRIED");
    restart();
    EXPECT_EQ(instrumentId(), L"KNOWN");
    tryOut();
    // The value is the same as the one being tried. It still has to be written, because until now
    // it was there on trial; a check for equal values alone would lose it.
    setInstrumentId(L"TRIED");
    restart();
    EXPECT_EQ(instrumentId(), L"TRIED");
}

// Items of a new set have defaults, with one exception: automatic logging does not exist until it
// is activated once.
TEST_F(StoreTest, NewSetHasEveryItemButAutoLogging)
{
    CCF::RawDataAutoLogConfigC autoLog;
    autoLog.time = 77;
    // The item is not there, which is told apart from an error, and the 77 set before stays
    // untouched.
    EXPECT_EQ(autoLog.get(), CPI::RC_NA);
    EXPECT_EQ(autoLog.time, 77U);
    ASSERT_EQ(autoLog.activate(true), RC_OK);
    EXPECT_EQ(autoLog.get(), RC_OK);

    CCF::TandemOccupationConfigC tandem;
    tandem.timeStop = 1;
    EXPECT_EQ(tandem.get(), RC_OK);
    // Here the default is there and replaces the 1 from before.
    EXPECT_EQ(tandem.timeStop, 180'000U);
}

// An instrument may lack an item. Both directions then fail, and the caller's object is left
// alone.
TEST_F(StoreTest, WithheldItemFailsAndStaysAsItWas)
{
    instrument().withhold<CCF::InstIdConfigC>();
    CCF::InstIdConfigC item;
    item.id = L"LOST";
    EXPECT_NE(item.activate(true), RC_OK);
    EXPECT_NE(item.get(), RC_OK);
    EXPECT_EQ(item.id, L"LOST");
    // The new start has the item again. It shows its default, so the refused value was not stored
    // on the side.
    restart();
    EXPECT_EQ(instrumentId(), L"0001");
}

// The time settings belong to the whole system, not to a set. Discarding the proxy they were
// activated through must not take them back.
TEST_F(StoreTest, SystemItemsIgnoreTheProxy)
{
    CCF::ConfigSetProxyPtrT proxy;
    configurator().createConfigSetProxy(proxy);
    CCF::TimeConfigC time;
    time.timeZone = 3;
    ASSERT_EQ(time.activate(proxy, true), RC_OK);
    configurator().discardConfigSet(proxy);
    time = {};
    time.get();
    EXPECT_EQ(time.timeZone, 3U);
}

// ------------------------------------------------------------------------------------------------------ sets

TEST_F(StoreTest, EditsOfAProxyCountOnlyWhenStored)
{
    EarC ear(configurator().getNewConfigSubject());
    CCF::ConfigSetProxyPtrT proxy;
    ASSERT_EQ(configurator().createConfigSetProxy(proxy), RC_OK);
    // Visible through the proxy at once, while the active set keeps its 0001.
    setInstrumentId(L"EDIT", proxy);
    EXPECT_EQ(instrumentId(proxy), L"EDIT");
    EXPECT_EQ(instrumentId(), L"0001");
    configurator().discardConfigSet(proxy);
    // Storing after discarding succeeds but has nothing to write, so the value stays and no event
    // is sent.
    EXPECT_EQ(configurator().storeConfigSet(proxy), RC_OK);
    EXPECT_EQ(instrumentId(), L"0001");
    EXPECT_EQ(ear.heard(), std::vector<int>());

    CCF::SatSettingsConfigC satellites;
    satellites.mmtFlag = 1;
    satellites.activate(proxy, true);
    CCF::AntennaConfigC().activate(proxy, true);
    EXPECT_EQ(configurator().storeConfigSet(proxy), RC_OK);
    // Two items were edited in the proxy, and storing it announces each with an event of its own.
    EXPECT_EQ(ear.heard(), (std::vector{2111, 2119}));
}

// Editing a set that is not active must go unnoticed by those who use the active one, until the
// set is activated.
TEST_F(StoreTest, InactiveSetIsStoredInSilenceAndActivatedWhole)
{
    setInstrumentId(L"OLD");
    ASSERT_EQ(configurator().copyUserConfig(named(L"Default"), named(L"Second"), false), RC_OK);
    EarC ear(configurator().getNewConfigSubject());

    CCF::ConfigSetProxyPtrT proxy;
    configurator().createConfigSetProxy(proxy);
    // Loads the copy into the proxy. It still has OLD, the value at the time of copying.
    ASSERT_EQ(proxy->load(named(L"Second")), RC_OK);
    EXPECT_EQ(instrumentId(proxy), L"OLD");
    setInstrumentId(L"NEW", proxy);
    ASSERT_EQ(configurator().storeConfigSet(proxy), RC_OK);
    EXPECT_EQ(ear.heard(), std::vector<int>());
    EXPECT_EQ(instrumentId(), L"OLD");

    ASSERT_EQ(proxy->activate(2), RC_OK);
    // One event for the whole set instead of one for each item: listeners have to read everything
    // again.
    EXPECT_EQ(ear.heard(), std::vector<int>{CCF::NEW_CONFIG_SET});
    EXPECT_EQ(instrumentId(), L"NEW");
    CCF::InfoConfigC info;
    // Without a proxy this is the active set, so its name tells that the change of sets took
    // place.
    info.get();
    EXPECT_STREQ(info.m_szConfigName, L"Second");
}

TEST_F(StoreTest, SetsCannotBeLostOrDoubled)
{
    // The active set cannot be deleted, a set cannot be copied onto itself, and a copy needs a
    // name. A source that does not exist gives a different code, RC_NA.
    EXPECT_EQ(configurator().deleteUserConfig(named(L"Default"), false), CPI::RCE::RC_NOTOK);
    EXPECT_EQ(configurator().copyUserConfig(named(L"Default"), named(L"Default"), false), CPI::RCE::RC_NOTOK);
    EXPECT_EQ(configurator().copyUserConfig(named(L"Default"), named(L""), false), CPI::RCE::RC_NOTOK);
    EXPECT_EQ(configurator().copyUserConfig(named(L"Nothing"), named(L"New"), false), CPI::RC_NA);

    CCF::ConfigSetProxyPtrT proxy;
    configurator().createConfigSetProxy(proxy);
    ASSERT_EQ(configurator().copyUserConfig(named(L"Default"), named(L"New"), false), RC_OK);
    // The proxy holds the set, which is then deleted behind its back.
    proxy->load(named(L"New"));
    ASSERT_EQ(configurator().deleteUserConfig(named(L"New"), false), RC_OK);
    EXPECT_EQ(proxy->activate(2), CPI::RC_NA) << "a set that is gone must not come back as a part";
}

TEST_F(StoreTest, UserDefaultSetComesBackAsItWas)
{
    setInstrumentId(L"MINE");
    CCF::InfoConfigC info = named(L"Default");
    // The argument works both ways: it names the set, and afterwards its kind says what the set
    // has become.
    ASSERT_EQ(configurator().convertConfig2UserDefault(info, false), RC_OK);
    EXPECT_EQ(info.setKind, CCF::InfoConfigC::USER_DEFAULT_SET);
    setInstrumentId(L"ELSE");
    ASSERT_EQ(configurator().restoreUserDefaultConfig(), RC_OK);
    EXPECT_EQ(instrumentId(), L"MINE");

    // This goes back to the defaults, not to the user's own set, hence 0001 and not MINE.
    ASSERT_EQ(configurator().createDefaultConfig(), RC_OK);
    EXPECT_EQ(instrumentId(), L"0001");
    ASSERT_EQ(configurator().convertUserDefault2NormalConfig(info), RC_OK);
    // Turned back into a normal set, it can no longer be restored as the user's default.
    EXPECT_EQ(configurator().restoreUserDefaultConfig(), CPI::RC_NA);
}

// -------------------------------------------------------------------------------------------------- the disk

using ReportT = std::function<void()>;

// Adds an instrument in a second process that can be killed at a chosen moment, as a stand for a
// power cut.
class KilledTest : public StoreTest {
protected:
    /** The work runs on the instrument in a process of its own, which is killed so long after the report.
       Then the instrument starts here again. */
    void killDuring(int microseconds, const std::function<void(const ReportT& report)>& work)
    {
        // The child sends one byte through this pipe as its report.
        int channel[2];
        ASSERT_EQ(pipe(channel), 0);
        // An SQLite connection must not be carried over a fork, so the parent opens another folder
        // first and the child opens the file for itself.
        SIM::InstrumentC::start(SIM::EDITION_GNSS, folder() + "/elsewhere");  // lets the file go
        const pid_t child = fork();
        if (child == 0) {
            SIM::InstrumentC::start(SIM::EDITION_GNSS, folder());
            work([&] { EXPECT_EQ(write(channel[1], "x", 1), 1); });
            // If the work ends without a report, this closes the last writing end and the parent
            // reads 0 bytes.
            close(channel[1]);
            // The child waits for its end here. If it returned, it would go on with the rest of
            // the test as a second copy.
            pause();
        }
        // The parent gives up its own writing end. Otherwise read() would wait for ever when the
        // child dies without reporting.
        close(channel[1]);
        char reported = 0;
        EXPECT_EQ(read(channel[0], &reported, 1), 1);
        std::this_thread::sleep_for(std::chrono::microseconds(microseconds));
        // SIGKILL cannot be caught, so no destructor and no orderly close runs in the child.
        kill(child, SIGKILL);
        // Waits until the process is really gone and its locks on the file with it, before the
        // instrument starts on the same folder.
        waitpid(child, nullptr, 0);
        close(channel[0]);
        SIM::InstrumentC::start(SIM::EDITION_GNSS, folder());
    }
};

TEST_F(KilledTest, ConfirmedValuesStay)
{
    // No pause after the report: what was confirmed must already be in the file and must not
    // depend on later work.
    killDuring(0, [](const ReportT& report) {
        setInstrumentId(L"KEPT");
        CPI::ConfigSetArchiveC archive(0, 7);
        archive << 42;
        if (archive.Store())
            report();
    });
    CPI::ConfigSetArchiveC archive(0, 7);
    int value = 0;
    ASSERT_TRUE(archive.Load());
    archive >> value;
    EXPECT_EQ(value, 42);
    EXPECT_EQ(instrumentId(), L"KEPT");
}

TEST_F(KilledTest, ChangeIsThereWholeOrNotAtAll)
{
    // An item and a record change together again and again. Whenever the process ends, both are of the same
    // change.
    unsigned last = 0;
    // The kill falls 0, 997, 1994 and so on up to 19'940 microseconds after the report, which
    // spreads it over different moments of a change.
    for (int microseconds = 0; microseconds < 20'000; microseconds += 997) {
        killDuring(microseconds, [&last](const ReportT& report) {
            CCF::ConfigSetProxyPtrT proxy;
            configurator().createConfigSetProxy(proxy);
            // Has no end of its own; the kill ends it. The child works on its own copy of last, so
            // the parent's value stays until the check below.
            for (unsigned change = last + 1;; ++change) {
                CCF::PositionConfigC position;
                position.updateRate = change;
                position.activate(proxy, true);
                CPI::ConfigSetArchiveC archive(0, 9);
                // Ties the record to the proxy, so that it waits there with the item and both go
                // out in one activate().
                archive.SetConfigSetProxy(proxy);
                // The same number stands before and after a long text. A record that was written
                // in part would show two different ones.
                archive << change << std::string(5000, 'x') << change;
                archive.Store();
                ASSERT_EQ(proxy->activate(2), RC_OK);
                // Reports after the first change is confirmed, so the parent may count on at least
                // that one.
                if (change == last + 1)
                    report();
            }
        });
        CCF::PositionConfigC position;
        position.get();
        CPI::ConfigSetArchiveC archive(0, 9);
        ASSERT_TRUE(archive.Load());
        unsigned first = 0;
        unsigned second = 0;
        StringC text;
        archive >> first >> text >> second;
        // At least one new change was reported before the kill. The record may be newer than that,
        // but not older.
        ASSERT_GT(first, last) << "a confirmed change is gone";
        // The item and the record come from the same change.
        ASSERT_EQ(first, position.updateRate);
        ASSERT_EQ(first, second);
        // The next round counts on from here, so an old state that came back would be noticed.
        last = first;
    }
}

// Overwrites part of the file twice. Each time the instrument has to start with defaults, put the
// damaged file aside and work with a new one.
TEST_F(StoreTest, DamagedFileIsKeptAsideAndBegunAnew)
{
    setInstrumentId(L"GONE");
    const auto damage = [this](std::streamoff place) {
        // Lets go of the file before it is damaged, so that the change happens while nothing has
        // it open.
        SIM::InstrumentC::start(SIM::EDITION_GNSS, folder() + "/elsewhere");
        // Opened for reading and writing, because writing alone would empty the file and leave
        // nothing damaged to find.
        std::fstream stream(file(), std::ios::binary | std::ios::in | std::ios::out);
        stream.seekp(place);
        stream << std::string(3000, 'x');
    };
    int kept = 0;
    // Once at the very beginning, where SQLite has its header, and once further in, where the
    // header is still whole.
    for (const std::streamoff place : {0, 4096}) {
        damage(place);
        SIM::InstrumentC::start(SIM::EDITION_GNSS, folder());
        EXPECT_EQ(instrumentId(), L"0001");
        // The files put aside are numbered, .damaged1 and .damaged2, so the second does not
        // replace the first.
        EXPECT_TRUE(std::filesystem::exists(file().string() + ".damaged" + std::to_string(++kept)));
        // The new file must not just exist but also keep a value over a start.
        setInstrumentId(L"NEW");
        restart();
        EXPECT_EQ(instrumentId(), L"NEW");
    }
}

// A single read error is not a damaged file. The test lets the first read fail, then the second
// and so on, until a round passes without reaching the failing one.
TEST_F(StoreTest, OneReadThatFailsLosesNothing)
{
    setInstrumentId(L"KEPT");
    SIM::InstrumentC::start(SIM::EDITION_GNSS, folder() + "/elsewhere");
    // Static, because the function given to SQLite is a plain pointer and cannot capture anything.
    static int s_lLeft;
    static decltype(&pread64) s_pRead;
    sqlite3_vfs* const system = sqlite3_vfs_find(nullptr);
    s_pRead = reinterpret_cast<decltype(s_pRead)>(system->xGetSystemCall(system, "pread64"));
    const auto readOrFail = [](int descriptor, void* bytes, size_t size, off64_t place) {
        // Counts down with each read and fails the one that meets 0. With 2, the first two pass,
        // the third fails, and the counter is below 0 for the rest.
        return s_lLeft-- == 0 ? (errno = EIO, -1) : s_pRead(descriptor, bytes, size, place);
    };
    // The plus turns the lambda into a function pointer, which the cast needs.
    system->xSetSystemCall(system, "pread64", reinterpret_cast<sqlite3_syscall_ptr>(+readOrFail));
    int reads = 0;
    // Also stops at the first failed expectation, since the rounds might otherwise go on without
    // end.
    for (bool hasFailed = true; hasFailed && !HasFailure(); ++reads) {
        SCOPED_TRACE(reads);
        s_lLeft = reads;
        SIM::StoreC store(folder());
        // Below 0 means that the failing read was reached. Setting -1 switches the failures off
        // for the checks that follow, where each further read counts away from 0.
        hasFailed = std::exchange(s_lLeft, -1) < 0;
        // No record of damage may be there after a mere read error, and the store has to accept a
        // write.
        EXPECT_FALSE(store.find({SIM::TableT::Instrument, 0, "damage"}));
        EXPECT_TRUE(store.write({SIM::TableT::Instrument, 0, "reads"}, std::to_string(reads)));
    }
    // A null pointer gives SQLite its own function back; the tests after this one share the same
    // process.
    system->xSetSystemCall(system, "pread64", nullptr);
    // Shows that the replaced function was used at all. Without this, a loop that ends at once
    // would pass.
    EXPECT_GT(reads, 10);
    SIM::InstrumentC::start(SIM::EDITION_GNSS, folder());
    EXPECT_EQ(instrumentId(), L"KEPT");
}

TEST_F(StoreTest, FileMadeToHarmDoesNone)
{
    const std::string made = folder() + "/made.db";
    const auto host = [](std::int64_t number) { return SIM::KeyT{SIM::TableT::Hosts, number, ""}; };
    // Whoever goes through the hosts would never end, and whoever copies a value would end the instrument.
    constexpr int DEEP = 200'000;
    // One ordinary record, one nested 200'000 deep, and one with the largest possible number,
    // after which there is no next.
    ASSERT_TRUE(SIM::StoreC::writeFile(made, {{host(1), "{}"},
                                              {host(2), std::string(DEEP, '[') + std::string(DEEP, ']')},
                                              {host(std::numeric_limits<std::int64_t>::max()), "{}"}}));
    const auto read = SIM::StoreC::readFile(made);
    ASSERT_TRUE(read);
    // The ordinary record alone is left; the other two are dropped, and the file as a whole is
    // still accepted.
    EXPECT_TRUE(*read == SIM::StoreC::ValuesT({{host(1), "{}"}})) << read->size();

    // A view without end would hang whoever lists the sets of a card.
    sqlite3* database = nullptr;
    sqlite3_open(made.c_str(), &database);
    // Puts a view under the name of the table. Its rows are the same, but reading must refuse
    // anything that is not a real table.
    EXPECT_EQ(sqlite3_exec(database,
                           "ALTER TABLE hosts RENAME TO own; CREATE VIEW hosts AS SELECT * FROM own", nullptr,
                           nullptr, nullptr),
              SQLITE_OK);
    // Closed before the file is read again, so that this connection cannot disturb the result.
    sqlite3_close(database);
    EXPECT_FALSE(SIM::StoreC::readFile(made));
}

// ---------------------------------------------------------------------------------------------- other things

TEST_F(StoreTest, SettingsThatCannotBeWrittenHoldAllTheSame)
{
    // One change more than the defaults, so that the copy without its journal would differ.
    setInstrumentId(L"HERE");
    const std::size_t count = std::ranges::distance(SIM::Store().select(SIM::TableT::Items));
    const UTL::TemporaryFolderC readOnly;
    // With the journal: the last change stands there only.
    for (const char* name : {"settings.db", "settings.db-wal"}) {
        const std::filesystem::path copy = std::filesystem::path(readOnly.path()) / name;
        std::filesystem::copy_file(std::filesystem::path(folder()) / name, copy);
        // Read-only for everybody, the owner included.
        std::filesystem::permissions(copy, std::filesystem::perms(0444));
    }
    // The folder as well, since SQLite puts files of its own beside the database.
    std::filesystem::permissions(readOnly.path(), std::filesystem::perms(0555));
    // To the owner of the machine every file is open.
    constexpr uid_t NOBODY = 65534;
    const uid_t user = geteuid();
    // Permissions do not bind root, so the test would prove nothing there. Another user takes over
    // for the part that follows.
    if (user == 0)
        ASSERT_EQ(seteuid(NOBODY), 0);
    {
        // The inner block closes the store before the user is changed back.
        SIM::StoreC store(readOnly.path());
        // Reading works from the copy and its journal: as many items as in the original.
        EXPECT_EQ(std::ranges::distance(store.select(SIM::TableT::Items)), count);
        EarC ear(CCF::GetNotStoredSubject());
        EXPECT_FALSE(store.write({SIM::TableT::Items, 1, "x"}, "new"));
        // The write that failed is reported once, so that somebody can tell the user.
        EXPECT_EQ(ear.heard().size(), 1u);
    }
    // For a user other than root this changes nothing. It must come before the permissions, which
    // belong to the first user.
    ASSERT_EQ(seteuid(user), 0);
    // Files can be removed from a folder only if it is writable, and the temporary folder has to
    // be cleared.
    std::filesystem::permissions(readOnly.path(), std::filesystem::perms(0755));
}

TEST_F(StoreTest, KeyStoreRevealsOnlyItsOwn)
{
    const std::string text = BSS::UTI::KeyStoreC::protect("geheim");
    EXPECT_TRUE(BSS::UTI::KeyStoreC::isProtected(text));
    restart();
    // The key was kept over the restart, or the text could not be read now.
    EXPECT_EQ(BSS::UTI::KeyStoreC::reveal(text), "geheim");

    std::string changed = text;
    // Picks a character that differs from the present one in either case, so the text is really
    // changed. A changed text gives an empty result, not a garbled one.
    changed.back() = changed.back() == '0' ? '1' : '0';
    EXPECT_EQ(BSS::UTI::KeyStoreC::reveal(changed), "");
    // The key is readable and writable for its owner and closed to everyone else.
    EXPECT_EQ(std::filesystem::status(file().parent_path() / "settings.key").permissions(),
              std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
    // Another folder has another key, and a text from elsewhere stays closed there.
    SIM::InstrumentC::start(SIM::EDITION_GNSS, folder() + "/another");
    EXPECT_EQ(BSS::UTI::KeyStoreC::reveal(text), "");
}

// Walks through the states of the code: none, unlocked, required after a start, blocked after five
// wrong entries, and free again with the PUK.
TEST_F(StoreTest, FiveWrongPinsBlockUntilThePuk)
{
    // Fetched at each use, because a restart replaces the service.
    const auto pin = [] { return SIM::InstrumentC::Instance().service<CMN::PinControllerC>(); };
    const auto status = [&pin] {
        CMN::PIN_DATA_T data;
        pin()->getStatus(data);
        return data.status;
    };
    std::uint8_t wrong = 0;
    EXPECT_EQ(status(), CMN::PIN_DATA_T::NO_PIN);
    // A number of three digits is refused as a code.
    EXPECT_NE(pin()->activateCode(999), RC_OK);
    ASSERT_EQ(pin()->activateCode(4711), RC_OK);
    EXPECT_EQ(status(), CMN::PIN_DATA_T::UNLOCKED);

    restart();
    EXPECT_EQ(status(), CMN::PIN_DATA_T::PIN_REQUIRED);
    // Before the code was entered it cannot be switched off, or the question could be avoided.
    EXPECT_NE(pin()->deactivateCode(), RC_OK);
    EXPECT_NE(pin()->check(0, wrong), RC_OK);
    EXPECT_EQ(pin()->check(4711, wrong), RC_OK);
    // The right code sets the count of wrong entries back to 0, so the loop below begins with 1.
    EXPECT_EQ(wrong, 0);

    for (int entry = 1; entry <= 5; ++entry) {
        EXPECT_NE(pin()->check(4712, wrong), RC_OK);
        EXPECT_EQ(wrong, entry);
        // The count has to outlast a restart. Otherwise switching off and on after each entry
        // would give any number of tries.
        restart();
    }
    EXPECT_EQ(status(), CMN::PIN_DATA_T::BLOCKED);
    // Once blocked, the right code is refused as well, and so are setting a new one and switching
    // it off.
    EXPECT_NE(pin()->check(4711, wrong), RC_OK);
    // An empty or a null PUK must be refused without harm.
    EXPECT_NE(pin()->checkPUK(""), RC_OK);
    EXPECT_NE(pin()->checkPUK(nullptr), RC_OK);
    EXPECT_NE(pin()->activateCode(1234), RC_OK);
    EXPECT_NE(pin()->deactivateCode(), RC_OK);
    EXPECT_EQ(pin()->checkPUK(SIM::ownersPuk().c_str()), RC_OK);
    EXPECT_EQ(status(), CMN::PIN_DATA_T::UNLOCKED);
    EXPECT_EQ(pin()->deactivateCode(), RC_OK);
    EXPECT_EQ(status(), CMN::PIN_DATA_T::NO_PIN);
}

TEST_F(StoreTest, AntennaNamesStayUnique)
{
    CCF::ANT::AntennaProxyCollectionC& collection = *configurator().getAntennaCollection();
    const CCF::ANT::AntennaProxyPtrT pole = collection.findByName(L"Halo Pole");
    ASSERT_TRUE(pole);
    EXPECT_EQ(pole->getAntennaInformation().typeCode, 24);
    EXPECT_FALSE(collection.findByName(L"Tandem")) << "only on a total station";

    // The clone still has the name of its source, so it cannot be inserted until it is renamed.
    const CCF::ANT::AntennaProxyPtrT mine = collection.clone(pole);
    EXPECT_EQ(collection.insert(mine), CPI::RCE::RC_NOTOK);
    std::wcscpy(mine->getData()->name, L"Mine");
    EXPECT_EQ(collection.insert(mine), RC_OK);

    std::wcscpy(mine->getData()->name, L"None");
    // The refused change also resets the proxy, which shows the stored name again.
    EXPECT_EQ(collection.change(mine), CPI::RCE::RC_NOTOK);
    EXPECT_STREQ(mine->getAntennaInformation().name, L"Mine");

    collection.remove(pole);
    restart();
    // The restart has replaced the collection, so the reference from before must not be used any
    // more.
    CCF::ANT::AntennaProxyCollectionC& again = *configurator().getAntennaCollection();
    EXPECT_FALSE(again.findByName(L"Halo Pole"));
    EXPECT_TRUE(again.findByName(L"Mine"));
    // Brings back the default antenna that was removed and leaves the user's own in place.
    EXPECT_EQ(again.addDefaultAntennas(true), RC_OK);
    EXPECT_TRUE(again.findByName(L"Halo Pole"));
    int count = 0;
    CCF::ANT::AntennaProxyIteratorC antennas(&again);
    for (auto antenna = antennas.first(); antenna; antenna = antennas.next())
        ++count;
    // The user's own antenna is among them: 13 others and one named Mine.
    EXPECT_EQ(count, 14);
}

// Two proxies are taken from one record and changed one after the other. A change carries over the
// fields that its holder has edited, not a whole old copy.
TEST_F(StoreTest, TwoWhoChangeARecordKeepWhatTheOtherHasChanged)
{
    CCF::ANT::AntennaProxyCollectionC& collection = *configurator().getAntennaCollection();
    const CCF::ANT::AntennaProxyPtrT first = collection.findByName(L"Halo Pole");
    const CCF::ANT::AntennaProxyPtrT second = collection.findByName(L"Halo Pole");
    std::wcscpy(first->getData()->name, L"Mine");
    first->getData()->verticalOffset = 1;
    EXPECT_EQ(collection.change(first), RC_OK);
    second->getData()->secondOffset = 2;
    // This proxy still had the old name and offset. Writing the whole of it would undo the first
    // change; instead it takes that over and adds its own field.
    EXPECT_EQ(collection.change(second), RC_OK);
    EXPECT_EQ(second->recordName(), L"Mine");
    const CCF::ANT::AntennaProxyPtrT stored = collection.findByName(L"Mine");
    ASSERT_TRUE(stored);
    EXPECT_EQ(stored->getAntennaInformation().verticalOffset, 1);
    EXPECT_EQ(stored->getAntennaInformation().secondOffset, 2);
    // The first proxy does not know of the 2. Its own edit is newer and wins.
    first->getData()->secondOffset = 3;
    EXPECT_EQ(collection.change(first), RC_OK);
    EXPECT_EQ(collection.findByName(L"Mine")->getAntennaInformation().secondOffset, 3);
}

// A device is assigned to a port set by set, and the assignment holds when the device is renamed.
TEST_F(StoreTest, DevicesKeepTheirPortsInAllSets)
{
    using CCF::ITF::NO_PORT;
    auto& devices = *configurator().getDeviceCollection();
    const auto phone = devices.findByName(L"GSM phone");
    ASSERT_TRUE(phone);
    EXPECT_EQ(phone->getPortNum(), 4U);
    // Copied while the phone is still on port 4, for comparison after it has moved in the active
    // set.
    ASSERT_EQ(configurator().copyUserConfig(named(L"Default"), named(L"Second"), false), RC_OK);

    CCF::PortDeviceConfigC ports;
    ports.get();
    EXPECT_EQ(ports.setDeviceActiveOnPort(phone, 5), RC_IVPARAM) << "no such port on this instrument";
    ASSERT_EQ(ports.setDeviceActiveOnPort(phone, 1), RC_OK);
    ASSERT_EQ(ports.activate(true), RC_OK);
    // Moving the phone to port 1 frees port 4 and pushes out the device that was on port 1. A port
    // has one device, and the phone has one port.
    EXPECT_FALSE(ports.getDeviceOnPort(4));
    EXPECT_EQ(ports.getPortToDevice(devices.findByName(L"RS232")), NO_PORT)
        << "port 1 has another device now";

    phone->setName(L"My phone");
    ASSERT_EQ(phone->activateChanges(), RC_OK);
    EXPECT_EQ(phone->getPortNum(), 1U);
    CCF::ConfigSetProxyPtrT second;
    configurator().createConfigSetProxy(second);
    second->load(named(L"Second"));
    ports.get(second);
    // The second set still finds the phone on port 4, although it was renamed after the copy was
    // made.
    EXPECT_EQ(ports.getPortToDevice(phone), 4U);
    phone->setName(L"Modem");
    EXPECT_EQ(phone->activateChanges(), CPI::RCE::RC_NOTOK);
    // The name was refused, and the proxy has the last accepted one again.
    EXPECT_EQ(phone->getName(), L"My phone");
}

// ------------------------------------------------------------------------------------------------- point ids

TEST_F(StoreTest, TemplatesCountTheirIds)
{
    struct CaseT {
        const wchar_t* id;
        CPI::eIdTemplateIncType type;
        int increment;
        const wchar_t* next;  // empty: none left
    };
    // Numbers may grow, 9999 to 10000, but not beyond sixteen characters or below 0, and they must
    // stand at the end. Letters carry within their own kind: in AbZ9 the 9 becomes 0, Z becomes A
    // and b becomes c. A hyphen stops the carry, so A-zz has no successor.
    const CaseT cases[] = {
        {L"Point0001", CPI::ID_TEMPLATE_NUMERIC, 1, L"Point0002"},
        {L"Point9999", CPI::ID_TEMPLATE_NUMERIC, 1, L"Point10000"},
        {L"P0010", CPI::ID_TEMPLATE_NUMERIC, -10, L"P0000"},
        {L"P0000", CPI::ID_TEMPLATE_NUMERIC, -1, L""},
        {L"9999999999999999", CPI::ID_TEMPLATE_NUMERIC, 1, L""},
        {L"7Point", CPI::ID_TEMPLATE_NUMERIC, 1, L""},
        {L"AbZ9", CPI::ID_TEMPLATE_ALPHANUMERIC, 1, L"AcA0"},
        {L"A-zz", CPI::ID_TEMPLATE_ALPHANUMERIC, 1, L""},
        {L"BA", CPI::ID_TEMPLATE_ALPHANUMERIC, -1, L"AZ"},
    };
    auto& collection = *configurator().getIdGeneratorCollection();
    // One generator serves all cases. It has to notice each time that another template was put in
    // use.
    CPI::IdTemplateGeneratorC generator(CPI::ID_TEMPLATE_SURVEY_POINTS);
    for (const CaseT& test : cases) {
        const std::int32_t handle =
            collection.CreateNew(test.id, test.type, test.increment, CPI::ID_TEMPLATE_RUNNING, 1);
        CDT::IDG::IdGeneratorC entry;
        ASSERT_TRUE(collection.GetAt(handle, entry));
        CCF::UniqueIdT unique;
        entry.GetUniqueGeneratorId(unique);
        CCF::IdGeneratorConfigC used;
        // Makes the new template the one that survey points take their ids from.
        used.SetUniqueIdSurveyPoint(unique);
        ASSERT_EQ(used.activate(true), RC_OK);

        wchar_t id[18];
        ASSERT_TRUE(generator.GetNextId(id));
        EXPECT_STREQ(id, test.id) << "a new template begins with its own id";
        // True is expected exactly if the case names a next id. Otherwise the buffer has to be
        // empty, not left with the last id.
        EXPECT_EQ(generator.GetNextId(id), *test.next != 0);
        EXPECT_STREQ(id, test.next);
    }
}

TEST_F(StoreTest, RunningIdsFollowWhatWasUsed)
{
    wchar_t id[18];
    // Looked up at each use, since the restarts below replace the service.
    const auto generator = [] {
        return SIM::InstrumentC::Instance().service<CPI::IdTemplateCategoriesC>()->GetIdTemplateGenerator(
            CPI::ID_TEMPLATE_AUTO_POINTS);
    };
    ASSERT_TRUE(generator()->GetNextId(id));
    // Gives the id back: the running one is still Auto0001, and no number is lost.
    generator()->Cancel();
    generator()->GetCurrentRunningId(id);
    EXPECT_STREQ(id, L"Auto0001");

    ASSERT_TRUE(generator()->SetNewId(L"Auto0041"));
    ASSERT_TRUE(generator()->GetNextId(id));
    // The id that was set counts as used, so the next is one higher.
    EXPECT_STREQ(id, L"Auto0042");
    // An individual id stands outside the count. After the restart the running id is still
    // Auto0042.
    ASSERT_TRUE(generator()->SetNewId(L"Special", CPI::ID_TEMPLATE_INDIVIDUAL));
    restart();
    generator()->GetCurrentRunningId(id);
    EXPECT_STREQ(id, L"Auto0042");
    // Seventeen characters, one more than an id may have.
    EXPECT_FALSE(generator()->SetNewId(L"12345678901234567"));

    // Each template goes on where it was.
    const auto use = [](std::uint32_t handle) {
        // Switches the template for automatic points. Its count is kept with the template: Point
        // goes to 0007 in between, and Auto is found again at 0042.
        CCF::IdGeneratorConfigC used;
        used.SetUniqueIdAutoPoint({0, handle});
        EXPECT_EQ(used.activate(true), RC_OK);
    };
    use(CCF::TEMPLATE_POINT);
    ASSERT_TRUE(generator()->SetNewId(L"Point0007"));
    restart();
    use(CCF::TEMPLATE_AUTO);
    generator()->GetCurrentRunningId(id);
    EXPECT_STREQ(id, L"Auto0042");

    ASSERT_TRUE(generator()->SetNewIdFromDatabase(L""));
    ASSERT_TRUE(generator()->GetNextId(id));
    EXPECT_STREQ(id, L"Auto0001");
}

}  // namespace

/*
 * Drives the antenna list and the antenna page by simulated keys and compares what the screen
 * shows with what the configuration stores. Many tests first put a known antenna in use, then
 * create, rename, delete or choose one, and read the stored settings back through the fixture's
 * helpers. A choice passes through two stages when the list is opened from a page: F1 in the list
 * hands the antenna to the page, and F1 on the page stores it. Answers to messages are set up
 * before the key that raises them.
 */
#include "../../Settings/Test/ConfigTest.h"

#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Receiver/FWK_AntennaComboLine.h"

#include "CCF_Items.h"

#include <csignal>
#include <sys/resource.h>

namespace FWK {

namespace {

class AntennaTest : public ConfigTest {
protected:
    using ConfigTest::ConfigTest;

    // Returns a snapshot read into a fresh object, so it has to be called again after each step
    // that may store something. A failed read is reported but does not end the test.
    static CCF::AntennaConfigC used()
    {
        CCF::AntennaConfigC settings;
        EXPECT_EQ(settings.get(), RC_OK);
        return settings;
    }

    // Asks the collection itself and not the list on the screen, so a stale list cannot hide a
    // missing antenna.
    static bool exists(const StringC& name)
    {
        return !configurator().getAntennaCollection()->findByName(name).isNull();
    }

    /** Makes the antenna with this name the one in use. */
    void use(const StringC& name)
    {
        start(CMD_ANTENNAS);
        select(name);
        driver.F(1);
        // A failing ASSERT_EQ leaves only this helper. The calling test goes on, and its later
        // failures may then merely follow from the wrong antenna.
        ASSERT_EQ(used().antennaName, name);
    }
};

class SmallAntennaTest : public AntennaTest {
protected:
    SmallAntennaTest() : AntennaTest(SIM::EDITION_SMALL_GNSS) {}
};

TEST_F(AntennaTest, AnotherAntennaBeginsWithItsUsualHeight)
{
    use(L"Halo Pole");
    EXPECT_FLOAT_EQ(used().defaultAntennaHeight, 2);
    start(CMD_CONFIG_ANTENNA);
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"1.8");
    driver.F(1);
    EXPECT_FLOAT_EQ(used().defaultAntennaHeight, 1.8F);
    // Taking the antenna that is in use already must not bring back its usual 2 m over the 1.8 m
    // of the user. Only the change to the tripod below replaces the height, with 0.
    use(L"Halo Pole");
    EXPECT_FLOAT_EQ(used().defaultAntennaHeight, 1.8F);
    use(L"Halo Tripod");
    EXPECT_FLOAT_EQ(used().defaultAntennaHeight, 0);
    EXPECT_EQ(driver.Screen().message, L"Halo Tripod is in use now. Antenna height: 0.000 m");
}

TEST_F(AntennaTest, AntennaChosenInTheListOfAPageIsStoredWithThePage)
{
    use(L"Halo Tripod");
    start(CMD_CONFIG_ANTENNA);
    driver.Enter();
    select(L"Halo Pole");
    // This F1 only closes the list. The page shows the pole and its 2.000 m, while the tripod
    // remains stored until F1 is pressed on the page itself.
    driver.F(1);
    EXPECT_EQ(used().antennaName, L"Halo Tripod");
    EXPECT_EQ(value(L"Antenna"), L"Halo Pole");
    EXPECT_EQ(value(L"Antenna height"), L"2.000");
    driver.Enter();
    select(L"None");
    // Quitting the list drops the selection, so None never reaches the page.
    driver.F(6, true);
    EXPECT_EQ(value(L"Antenna"), L"Halo Pole");
    driver.F(1);
    EXPECT_EQ(used().antennaName, L"Halo Pole");
}

TEST_F(AntennaTest, OnlyAChoiceInTheListChangesTheHeights)
{
    use(L"Halo Pole");
    start(CMD_ANTENNAS);
    driver.F(2);
    type(L"Mine");
    driver.F(1);
    driver.F(1);
    start(CMD_CONFIG_ANTENNA);
    driver.Key(GUI::KEYCODE_DOWN);
    type(L"1.5");
    driver.Key(GUI::KEYCODE_UP);

    // The antenna is renamed in the list, which is then left by Esc with another line selected.
    // The page has to follow the new name but keep the 1.500 that was typed.
    driver.Enter();
    driver.F(3);
    type(L"Ours");
    driver.F(1);
    driver.Key(GUI::KEYCODE_DOWN);
    driver.Esc();
    EXPECT_EQ(value(L"Antenna"), L"Ours");
    EXPECT_EQ(value(L"Antenna height"), L"1.500");

    // Now the entry is taken with F1, which counts as a choice and replaces 1.500 by 0.000, even
    // though the name on the page was the same before.
    driver.Enter();
    driver.F(1);
    EXPECT_EQ(value(L"Antenna height"), L"0.000");
}

TEST_F(AntennaTest, RenamedAntennaStaysInUse)
{
    use(L"Halo Pole");
    start(CMD_ANTENNAS);
    driver.F(2);
    unsigned long asked = 0;
    // The name is still empty, so F1 is refused. The page stays open, and the same field then
    // accepts Mine.
    answer(1, &asked);
    driver.F(1);
    EXPECT_EQ(asked, MSG_NR_NO_PARAMETER_ENTERED);
    type(L"Mine");
    driver.F(1);
    driver.F(1);
    EXPECT_EQ(used().antennaName, L"Mine");

    start(CMD_ANTENNAS);
    driver.F(3);
    type(L"Halo Pole");
    answer(1, &asked);
    driver.F(1);
    EXPECT_EQ(asked, MSG_NR_ALREADY_EXISTS);
    type(L"Ours");
    // One F1 closes the edit page only. Nothing is chosen in the list afterwards, so the name in
    // use must have followed the rename by itself.
    driver.F(1);
    EXPECT_EQ(used().antennaName, L"Ours");
    EXPECT_FALSE(exists(L"Mine"));
    EXPECT_TRUE(exists(L"Halo Pole"));
}

TEST_F(AntennaTest, SeveralAntennasCanBeginAsCopiesOfOne)
{
    start(CMD_ANTENNAS);
    for (const wchar_t* const name : {L"First", L"Second"}) {
        // A new antenna starts from the selected one, so None has to be selected again in each
        // round to make both copies of the same antenna.
        select(L"None");
        driver.F(2);
        type(name);
        driver.F(1);
        EXPECT_TRUE(exists(name));
    }
    unsigned long message = 0;
    answer(1, &message);
    driver.F(2);
    type(L"Second");
    driver.F(1);
    EXPECT_EQ(message, MSG_NR_ALREADY_EXISTS);
}

TEST_F(AntennaTest, DeletedAntennaIsReplacedByItsNeighbour)
{
    use(L"Halo Pole");
    start(CMD_ANTENNAS);
    answer(4);
    driver.F(4);
    EXPECT_FALSE(exists(L"Halo Pole"));
    EXPECT_EQ(used().antennaName, L"Halo Tripod");
    // The deleted Halo Pole comes back by this key, so the deletion of such an antenna is not
    // final.
    driver.F(5, true);
    EXPECT_TRUE(exists(L"Halo Pole"));
}

TEST_F(AntennaTest, AntennaThatCannotBeDeletedStaysInUse)
{
    use(L"Halo Pole");
    start(CMD_ANTENNAS);
    // A write beyond the file size limit raises SIGXFSZ, which ends the process by default.
    // Ignored, it lets the write fail with an error that the program can handle.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit space{};
    getrlimit(RLIMIT_FSIZE, &space);
    // Only the soft limit becomes 0. The hard limit keeps its value, because a process without
    // privileges could not raise it again afterwards.
    const rlimit none{0, space.rlim_max};
    setrlimit(RLIMIT_FSIZE, &none);
    answer(4);
    answer(1);
    driver.F(4);
    // The limit holds for the whole process, so it is lifted before the checks, which may have to
    // write their results to a file.
    setrlimit(RLIMIT_FSIZE, &space);
    EXPECT_EQ(driver.Screen().pageMessage, L"") << "nothing took its place";
    EXPECT_TRUE(exists(L"Halo Pole"));
    EXPECT_EQ(used().antennaName, L"Halo Pole");
}

TEST_F(AntennaTest, TheListAndThePageOfAnAntennaFollowWhatIsDoneOnTopOfThem)
{
    const auto makeMine = [this] {
        start(CMD_ANTENNAS);
        driver.F(2);
        type(L"Mine");
        driver.F(1);
    };
    // Leaves the list or edit page that is open underneath untouched while Mine disappears, then
    // quits the page so that the older one is on top again.
    const auto deleteOnTop = [this] {
        start(CMD_CONFIG_ANTENNA);
        driver.Enter();
        select(L"Mine");
        answer(4);
        driver.F(4);
        EXPECT_FALSE(exists(L"Mine"));
        driver.F(1);
        driver.F(6, true);
    };
    makeMine();
    deleteOnTop();
    // The list underneath had Mine selected. F1 must take an antenna that still exists.
    driver.F(1);
    EXPECT_TRUE(exists(used().antennaName)) << used().antennaName.ToNarrow();

    makeMine();
    // This time the edit page of Mine lies underneath. Storing it must report the deletion and not
    // create the antenna anew.
    driver.F(3);
    deleteOnTop();
    driver.F(1);
    EXPECT_EQ(driver.Screen().message, L"Mine was deleted meanwhile.");
    EXPECT_FALSE(exists(L"Mine"));
}

TEST_F(AntennaTest, DeletedAntennaIsReplacedWhereverItIsUsed)
{
    // The item is passed by value and serves to pick the kind of settings, so one lambda reads
    // both the GNSS and the tandem antenna of a named set.
    const auto antennaOf = [](const StringC& name, auto item) {
        ConfigSetModelC set;
        EXPECT_TRUE(set.SetSelectedInfoConfig(name));
        item.get(set.GetSelectedConfigSet());
        return item.antennaName;
    };
    use(L"Halo Pole");
    CCF::InfoConfigC other;
    std::wcscpy(other.m_szConfigName, L"Other");
    ASSERT_EQ(configurator().copyUserConfig(ConfigSetModelC().GetSelectedInfoConfig(), other, false), RC_OK);
    CCF::TandemAntennaConfigC tandem;
    tandem.antennaName = L"Halo Pole";
    ASSERT_EQ(tandem.activate(true), RC_OK);

    start(CMD_ANTENNAS);
    answer(4);
    driver.F(4);
    EXPECT_EQ(antennaOf(L"Other", CCF::AntennaConfigC()), L"Halo Tripod");
    EXPECT_EQ(antennaOf(L"Default", CCF::TandemAntennaConfigC()), L"Halo Tripod");

    // A reference station's antenna is not replaced by a neighbour, since that would give the base
    // a wrong antenna. It becomes unknown, and the page says so.
    CCF::RtmeInConfigC corrections;
    corrections.items.front().referenceAntennaName = L"Halo Pillar";
    ASSERT_EQ(corrections.activate(true), RC_OK);
    driver.Key(GUI::KEYCODE_UP);
    answer(4);
    driver.F(4);
    EXPECT_EQ(driver.Screen().pageMessage, L"The antenna of the reference station is unknown now.");

    // New sets begin with this one.
    select(L"None");
    answer(1);
    driver.F(4);
    EXPECT_TRUE(exists(L"None"));
}

TEST_F(AntennaTest, AntennaRenamedWhileItsSetIsEditedKeepsItsNewName)
{
    start(CMD_ANTENNAS);
    driver.F(2);
    type(L"Mine");
    driver.F(1);
    driver.F(1);
    start(CMD_CONFIG_WIZARD);
    driver.F(6);
    driver.Type(L"Ant");
    driver.F(3);
    driver.F(1);
    driver.Type(L"Ant");
    driver.F(3);
    driver.Enter();
    driver.F(3);
    type(L"Ours");
    driver.F(1);
    driver.Esc();
    driver.Esc();
    // The set was opened with Mine in it. Storing it after the rename must not bring the old name
    // back.
    driver.F(1);
    EXPECT_EQ(used().antennaName, L"Ours");
}

TEST_F(AntennaTest, MultipathFilterIsGivenUpOnlyWithTheUsersConsent)
{
    CCF::SatSettingsConfigC satellites;
    satellites.mmtFlag = 1;
    ASSERT_EQ(satellites.activate(true), RC_OK);
    use(L"Halo Pole");
    start(CMD_ANTENNAS);
    select(L"None");
    // Answer 6 refuses and leaves the list open, so F1 can be repeated with answer 4, which agrees
    // and clears the filter's flag as well.
    answer(6);
    driver.F(1);
    EXPECT_EQ(used().antennaName, L"Halo Pole");
    answer(4);
    driver.F(1);
    EXPECT_EQ(used().antennaName, L"None");
    ASSERT_EQ(satellites.get(), RC_OK);
    EXPECT_EQ(satellites.mmtFlag, 0);
}

TEST_F(AntennaTest, ProgramsOpenTheListForTheAntennaOfATotalStation)
{
    use(L"Halo Pole");
    const auto open = [] {
        auto* const model = new AntennaMgtModelC;
        model->setAntUsage(AntennaMgtModelC::USAGE_TANDEM);
        auto* const antennas = new AntennaMgtApplC;
        antennas->SetModel(model);
        GUI::AppMgntC::SetActiveApp(antennas);
        OBS::Settle();
        EXPECT_TRUE(GUI::AppMgntC::IsAppActive(CMD_ANTENNAS));
    };
    const auto ofTotalStation = [] {
        CCF::TandemAntennaConfigC settings;
        EXPECT_EQ(settings.get(), RC_OK);
        return StringC(settings.antennaName);
    };
    open();
    select(L"Halo Pillar");
    driver.F(2);
    type(L"Mine");
    driver.F(1);
    driver.F(1);
    EXPECT_FALSE(GUI::AppMgntC::GetActiveApp());
    EXPECT_EQ(ofTotalStation(), L"Mine");
    EXPECT_EQ(used().antennaName, L"Halo Pole");

    open();
    driver.F(3);
    type(L"Ours");
    driver.F(1);
    // Esc discards the selected None, yet the rename to Ours has already reached the tandem
    // settings.
    select(L"None");
    driver.Esc();
    EXPECT_FALSE(GUI::AppMgntC::GetActiveApp());
    EXPECT_EQ(ofTotalStation(), L"Ours");
}

TEST_F(AntennaTest, ListDoesNotOpenWhileAProgramMayMeasure)
{
    run(CMD_SURVEY);
    unsigned long message = 0;
    answer(1, &message);
    EXPECT_FALSE(CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_ANTENNAS));
    EXPECT_EQ(message, MSG_NOT_NOW);
    EXPECT_FALSE(GUI::AppMgntC::IsAppRunning(CMD_ANTENNAS));
}

TEST_F(AntennaTest, ReferenceAntennaMayBeUnknown)
{
    const AntennaComboLineC line(AntennaMgtModelC::USAGE_GNSS, AntennaMgtModelC::KIND_REFERENCE);
    EXPECT_TRUE(line.SetAntenna(L"Small Pole"));
    EXPECT_EQ(line.GetAntennaName(), L"Small Pole");
    // An empty name is valid and means an unknown antenna, so GetAntenna gives null. A name that
    // is not found returns false and also leaves the line empty.
    EXPECT_TRUE(line.SetAntenna(L""));
    EXPECT_FALSE(line.GetAntenna());
    EXPECT_FALSE(line.SetAntenna(L"No such antenna"));
    EXPECT_EQ(line.GetAntennaName(), L"");
}

TEST_F(SmallAntennaTest, SmallInstrumentsOfferTheirOwnAntennas)
{
    const AntennaComboLineC line;
    EXPECT_TRUE(line.SetAntenna(L"Small Pole"));
    EXPECT_FALSE(line.SetAntenna(L"Halo Pole"));
}

}  // namespace

}  // namespace FWK

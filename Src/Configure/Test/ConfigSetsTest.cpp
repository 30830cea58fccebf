/*
 * Takes the configuration sets through their life: copying, editing page by page, choosing,
 * marking as default, resetting and deleting. The tests work from the list of sets, from the
 * wizard or from a line on a page of their own, and use the instrument id as the probe: it starts
 * as 0001, and W1 in the store shows that the changes of a set were kept. Changes made on the
 * pages wait until the whole set is stored, so many checks look at the stored id both before and
 * after that moment. A question is answered by calling answer ahead of the key that raises it.
 */
#include "../../Settings/Test/ConfigTest.h"

#include "Configure/FWK_ConfigSets.h"
#include "Configure/FWK_InterfaceCheck.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MessageIds.h"

#include "CCF_Items.h"
#include "GUI_Controller.h"
#include "GUI_StandardDialog.h"

namespace FWK {

namespace {

class ConfigSetsTest : public ConfigTest {
protected:
    /** With raw data, no page on the way asks a question. */
    ConfigSetsTest()
    {
        CCF::RawDataLogConfigC logging;
        logging.loggingMode = 1;
        EXPECT_EQ(logging.activate(true), RC_OK);
    }

    static StringC active() { return AppSystemInfoC::GetCurrentConfigurationSet(); }

    // Each name is followed by a blank, the last one too, so two sets read "A B ".
    static StringC sets()
    {
        StringC names;
        for (const auto& set : ConfigSetModelC::GetConfigSets())
            names += StringC(set.m_szConfigName) + L" ";
        return names;
    }

    static StringC instrumentId()
    {
        CCF::InstIdConfigC item;
        item.get();
        return item.id;
    }

    /** Through the pages of the set. */
    void toInstrumentId()
    {
        // Ends at the page wanted. Reaching the list of sets means the pages ran out, and the
        // assertion then leaves the loop, which would otherwise go on for ever; it returns from
        // this helper only, not from the test.
        while (driver.Screen().title != L"Instrument id") {
            ASSERT_NE(driver.Screen().title, L"Configuration sets");
            driver.F(1);
        }
    }

    static void addSet(const wchar_t* name)
    {
        // The copy is made from the set that a new model has selected, and it does not become the
        // active one.
        CCF::InfoConfigC set;
        std::wcscpy(set.m_szConfigName, name);
        ASSERT_EQ(configurator().copyUserConfig(ConfigSetModelC().GetSelectedInfoConfig(), set, false),
                  RC_OK);
    }
};

TEST_F(ConfigSetsTest, NewSetIsACopyThatIsEditedPageByPage)
{
    start(CMD_CONFIG_SETS);
    driver.F(2);
    unsigned long message = 0;
    // Two names are refused before one is taken: the empty one with message 66, and Default, which
    // exists already, with 65. The page stays open both times, so typing simply goes on.
    answer(1, &message);
    driver.F(1);
    EXPECT_EQ(message, 66UL);
    type(L"Default");
    answer(1, &message);
    driver.F(1);
    EXPECT_EQ(message, 65UL);
    type(L"Winter");
    driver.F(1);
    EXPECT_EQ(active(), L"Winter");

    toInstrumentId();
    type(L"W1");
    // W1 has been entered, but the stored id has to stay 0001 on each page that follows, until the
    // last F1 leads back to the list.
    while (driver.Screen().title != L"Configuration sets") {
        EXPECT_EQ(instrumentId(), L"0001");
        driver.F(1);
    }
    EXPECT_EQ(instrumentId(), L"W1");
    EXPECT_EQ(driver.Screen().message, L"The configuration set is stored.");
}

TEST_F(ConfigSetsTest, UserWhoQuitsDecidesOnTheChanges)
{
    start(CMD_CONFIG_SETS);
    // Key 6 drops the changes and key 4 stores them. Dropping has to come first, since 0001 could
    // not be expected once W1 is stored.
    for (const auto& [key, id] : {std::pair(6, L"0001"), std::pair(4, L"W1")}) {
        driver.F(3);
        toInstrumentId();
        type(L"W1");
        answer(key);
        driver.F(6, true);
        EXPECT_EQ(instrumentId(), id);
        EXPECT_EQ(driver.Screen().message,
                  key == 4 ? L"The configuration set is stored." : L"The settings stay as they were.");
    }
}

TEST_F(ConfigSetsTest, PageWithABadEntryStaysWhenItsSetIsToBeStored)
{
    start(CMD_CONFIG_SETS);
    driver.F(3);
    toInstrumentId();
    // Four backspaces empty the entry 0001. The user then agrees to store, but the page with the
    // empty id stays open, and the same way out works after W1 is typed.
    for (int digit = 0; digit < 4; ++digit)
        driver.Key(GUI::KEYCODE_BACKSPACE);
    driver.Enter();
    answer(4);
    driver.F(6, true);
    EXPECT_EQ(driver.Screen().title, L"Instrument id");
    EXPECT_EQ(value(L"Instrument id"), L"");
    type(L"W1");
    answer(4);
    driver.F(6, true);
    EXPECT_EQ(instrumentId(), L"W1");
}

TEST_F(ConfigSetsTest, PageOpenedFromTheListIsStoredWithTheSet)
{
    start(CMD_CONFIG_WIZARD);
    driver.F(6);
    driver.Type(L"Instr");
    driver.F(3);
    type(L"W1");
    driver.F(1);
    // F1 closed the page that was opened from the list, yet nothing is stored so far.
    EXPECT_EQ(instrumentId(), L"0001");
    // The changes wait while the user looks at the page before.
    driver.Esc();
    driver.F(6);
    driver.F(1);
    EXPECT_EQ(instrumentId(), L"W1");
    EXPECT_EQ(driver.Screen().message, L"The configuration set is stored.");
}

TEST_F(ConfigSetsTest, LessImportantPagesCanBeLeftOut)
{
    start(CMD_CONFIG_WIZARD);
    choose(L"Pages", L"Most important");
    std::vector<StringC> titles;
    // The title is read after each F1, so the first page, where the choice is made, is not in the
    // list. The limit of 20 titles ends the loop if the wizard never does.
    for (driver.F(1); GUI::AppMgntC::IsAppRunning(CMD_CONFIG_WIZARD) && titles.size() < 20; driver.F(1))
        titles.push_back(driver.Screen().title);
    EXPECT_EQ(titles, (std::vector<StringC>{L"Point id templates", L"Coding and linework", L"Antenna",
                                            L"Real-time corrections", L"Units and formats"}));
    start(CMD_CONFIG_WIZARD);
    EXPECT_EQ(value(L"Pages"), L"Most important");
}

TEST_F(ConfigSetsTest, RoverKeepsTheAutomaticStopOfTheSameWay)
{
    start(CMD_CONFIG_WIZARD);
    for (; GUI::AppMgntC::IsAppRunning(CMD_CONFIG_WIZARD); driver.F(1)) {
        if (driver.Screen().title == L"Real-time corrections")
            choose(L"Mode", L"Rover");
        else if (driver.Screen().title == L"Point occupation")
            choose(L"Auto stop", L"Yes");
    }
    CCF::OccupationConfigC occupation;
    occupation.get();
    EXPECT_TRUE(occupation.autoStop);
}

TEST_F(ConfigSetsTest, ProgramWarnsOfASetForOtherInterfaces)
{
    // Takes the place of the real check: the result is 1 without a proxy and 0 with one, so it
    // depends on whether a set was handed over.
    struct CheckC : CommonInterFaceCheckC {
        long Execute() override { return !m_spProxy; }
    };
    const CommandFactoryC<CheckC, CMD_CHECK_INTERFACES> check;
    addSet(L"A");
    // Refusing with 6 keeps Default and agreeing with 4 brings A. The refusal goes first because A
    // would be active already after the other answer.
    for (const auto& [key, expected] : {std::pair(6, L"Default"), std::pair(4, L"A")}) {
        unsigned long message = 0;
        answer(key, &message);
        AppSystemInfoC::SetCurrentConfigurationSet(L"A", true, true);
        EXPECT_EQ(message, MSG_OTHER_INTERFACES);
        EXPECT_EQ(active(), expected);
    }
}

TEST_F(ConfigSetsTest, NeighbourTakesThePlaceOfADeletedSet)
{
    addSet(L"A");
    addSet(L"B");
    start(CMD_CONFIG_SETS);
    // Three cases: deleting the active Default makes A active, deleting B leaves A active, and A,
    // as the last set, is not deleted but answered with message 1057.
    driver.Type(L"Def");
    answer(4);
    driver.F(4);
    EXPECT_EQ(sets(), L"A B ");
    EXPECT_EQ(active(), L"A");
    driver.Type(L"B");
    answer(4);
    driver.F(4);
    EXPECT_EQ(active(), L"A");
    unsigned long message = 0;
    answer(1, &message);
    driver.F(4);
    EXPECT_EQ(message, 1057UL);
    EXPECT_EQ(sets(), L"A ");
}

TEST_F(ConfigSetsTest, UserDefaultSetIsMarkedAndReleased)
{
    start(CMD_CONFIG_SETS);
    // Shifted F4 comes after the six plain keys, at index 6 + 4 - 1 = 9. Its text names what the
    // next press does.
    const auto key = [this] { return driver.Screen().keys[9].text; };
    EXPECT_EQ(key(), L"MY DFLT");
    driver.F(4, true);
    EXPECT_EQ(key(), L"NO DFLT");
    driver.F(4, true);
    EXPECT_EQ(key(), L"MY DFLT");
}

TEST_F(ConfigSetsTest, SetsOfTheInstrumentComeBackWhenTheUserWantsThem)
{
    const StringC before = instrumentId();
    start(CMD_CONFIG_SETS);
    // Each round first stores 4711. Answer 6 leaves it there; answer 4 brings back the id that was
    // read at the start.
    for (const auto& [key, expected] : {std::pair(6, StringC(L"4711")), {4, before}}) {
        CCF::InstIdConfigC item;
        item.get();
        item.id = L"4711";
        EXPECT_EQ(item.activate(true), RC_OK);
        answer(key);
        driver.F(5, true);
        EXPECT_EQ(instrumentId(), expected);
    }
    EXPECT_EQ(driver.Screen().pageMessage, L"");
    // Marks the set as the user's default. The same reset, which showed no page message before,
    // now has to name the MY DFLT key.
    driver.F(4, true);
    answer(4);
    driver.F(5, true);
    EXPECT_NE(driver.Screen().pageMessage.Find(L"MY DFLT"), -1)
        << "the instrument did not come with this set";
}

TEST_F(ConfigSetsTest, ChosenSetIsPutIntoForceByItsPage)
{
    addSet(L"A");
    auto* const page = new GUI::StandardDialogC;
    auto* const controller = new GUI::ControllerC;
    page->AddCtrl(new ConfigSetComboLineC);
    controller->AddDialog(0, page, true);
    open(controller);
    EXPECT_EQ(value(L"Configuration set"), L"Default");
    choose(L"Configuration set", L"A");
    // Choosing a name changes the line alone; the page's ActivateComboBoxDynCtrls makes the set
    // active.
    EXPECT_EQ(active(), L"Default");
    EXPECT_TRUE(page->ActivateComboBoxDynCtrls());
    EXPECT_EQ(active(), L"A");

    start(CMD_CONFIG_SETS);
    answer(4);
    driver.F(5, true);
    EXPECT_EQ(driver.Screen().pageMessage, L"The settings of A are in use now.");
}

}  // namespace

}  // namespace FWK

/*
 * Runs settings pages through loading, refusal and storing, and also drives the page of the
 * instrument ID. The page template appends a letter to the test's own string in each overridden
 * hook, so a test can compare the order of calls as text, such as LF and then FS. Other checks
 * press keys through the driver and read back the screen or the stored item.
 */
#include "ConfigTest.h"

#include "Configure/FWK_ConfigInstrID.h"
#include "Framework/FWK_CommandIds.h"
#include "Settings/FWK_ConfigController.h"
#include "Settings/FWK_ConfigWizardCmd.h"

#include "CCF_Items.h"
#include "GUI_StandardDialog.h"
#include "Tokens/Settings.h"
#include "Tokens/common.h"

namespace FWK {

namespace {

/** Notes what becomes of it: L load, F fixed defaults, S store. */
template <class Controller = GUI::ControllerC>
class NotingPageC : public ConfigPageC<Controller> {
public:
    // this-> is needed because the base class depends on the template parameter. The string is
    // held by reference, so it must outlive the page.
    explicit NotingPageC(std::string& notes) : m_sNotes(notes) { this->SetModel(new ConfigModelC); }

    // Answer to a store; S is noted even when it is false.
    bool accepted = true;

protected:
    void SetFixedDefaults() override { m_sNotes += 'F'; }
    bool LoadConfigData() override
    {
        m_sNotes += 'L';
        return true;
    }
    bool StoreConfigData() override
    {
        m_sNotes += 'S';
        return accepted;
    }

private:
    std::string& m_sNotes;
};

TEST_F(ConfigTest, SettingsAreStoredWhenChangedAndAllowed)
{
    // Unchanged settings are not stored even when forced. Force overcomes a disabled store, but
    // not a missing change.
    struct {
        bool modified, enabled, force, stored;
    } const cases[] = {{false, true, true, false},
                       {true, false, false, false},
                       {true, false, true, true},
                       {true, true, false, true}};
    for (const auto& [modified, enabled, force, stored] : cases) {
        std::string notes;
        NotingPageC<> page(notes);
        page.GetModel()->Modified(modified);
        page.EnableConfigStore(enabled);
        EXPECT_EQ(page.SaveChanges(force), stored);
        EXPECT_EQ(notes, stored ? "FS" : "");
    }
}

TEST_F(ConfigTest, PageLoadsOnceAndStaysWhenItsSettingsAreRefused)
{
    std::string notes;
    auto* const page = new NotingPageC<>(notes);
    page->AddDialog(0, new GUI::StandardDialogC, true);
    open(page);
    page->Run();
    // One L after both open and Run: the settings are loaded once.
    EXPECT_EQ(notes, "LF");
    page->GetModel()->Modified();
    page->accepted = false;
    driver.F(1);
    EXPECT_EQ(driver.Screen().pageMessage, StringC(0, SET_CONFIG_FAILED_TOK));
    page->accepted = true;
    driver.F(1);
    // LF from loading, FS from the refused store and FS from the accepted one.
    EXPECT_EQ(notes, "LFFSFS");
    EXPECT_EQ(GUI::AppMgntC::GetActiveApp(), nullptr);
}

TEST_F(ConfigTest, TabbedPageStoresLikeAnyOther)
{
    std::string notes;
    auto* const page = new NotingPageC<GUI::TabbedControllerC>(notes);
    auto* const tab = new GUI::ControllerC;
    tab->AddDialog(0, new GUI::StandardDialogC, true);
    ASSERT_TRUE(page->AddPage(tab, 0, CONFIG_SET_TOK));
    open(page)->GetModel()->Modified();
    driver.F(1);
    EXPECT_EQ(notes, "LFFS");
    EXPECT_EQ(GUI::AppMgntC::GetActiveApp(), nullptr);
}

TEST_F(ConfigTest, QuestionsWithoutAnAnswerGetTheDefault)
{
    EXPECT_EQ(AskConfigSet(CMD_REFERENCE_TO_ROVER, {}, 7), 7);
}

TEST_F(ConfigTest, InstrumentIdIsEnteredAndPutBack)
{
    // Reads into a fresh item on each call, so the stored value is compared and not what the page
    // holds.
    const auto stored = [] {
        CCF::InstIdConfigC item;
        item.get();
        return item.id;
    };
    start(CMD_CONFIG_INSTRUMENT_ID);
    type(L"A-B_12");
    driver.F(1);
    // The hyphen is dropped and the 2 is one character too many, so A-B_12 becomes AB_1.
    EXPECT_EQ(stored(), L"AB_1");
    EXPECT_EQ(driver.Screen().message, L"At most 4 characters.");
    driver.Wait(5000);

    start(CMD_CONFIG_INSTRUMENT_ID);
    driver.Esc();
    // Leaving without a change gives no message; after typing 7, Esc tells that the change is
    // dropped.
    EXPECT_EQ(driver.Screen().message, L"");
    start(CMD_CONFIG_INSTRUMENT_ID);
    type(L"7");
    driver.Esc();
    EXPECT_EQ(driver.Screen().message, StringC(0, CHANGES_DROPPED_TOK));
    EXPECT_EQ(stored(), L"AB_1");

    start(CMD_CONFIG_INSTRUMENT_ID);
    driver.F(5);
    driver.F(6, true);
    EXPECT_EQ(stored(), L"0001");
}

}  // namespace

}  // namespace FWK

/*
 * Checks how codelists are listed, chosen, made, renamed and deleted, and how the codes of a
 * chosen one get into the job. The fixture leaves a closed codelist on the card, and the tests
 * work on it through the same commands and keys as a user. Several open a second management page
 * over the first to change records behind its back, while others damage a file, pull the card or
 * refuse writes. Results are read from the screen, the settings and the job itself.
 */
#include "Coding/FWK_CodelistComboLine.h"
#include "Coding/FWK_CodelistManagement.h"
#include "CodingTest.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MessageIds.h"
#include "Jobs/FWK_DatabasePlace.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_JobManagement.h"
#include "Settings/FWK_CodingSettings.h"
#include "Settings/FWK_EachConfigSet.h"

#include "GUI_StandardDialog.h"
#include "SIM_Memory.h"
#include "UTL_Files.h"
#include "UTL_Text.h"

#include <fstream>

using namespace FWK;

namespace {

using ManagementC = CodelistManagementControllerC;

class CodelistTest : public CodingTest {
protected:
    static constexpr int YES = 4, NO = 6;

    CodelistTest()
    {
        // The codelist and its one group are both called Trees; the lists in these tests show the
        // codelist. It is closed afterwards, so that the pages open it themselves and a test may
        // overwrite its file.
        write([this] { addCode(L"OAK", ODM::DbCodeDescriptorC::IUK_PointCode, addGroup(L"Trees")); });
        codelist.Close();
    }

    static void openCodelists()
    {
        EXPECT_TRUE(CommandFactoryContainerC::Instance()->ExecuteCommand(CMD_CODELISTS));
        OBS::Settle();
    }

    /** Above the page that is shown, as a hot key does. */
    static void openOnTop()
    {
        // A separate application with its own controller leaves the page below as it is, including
        // text not yet stored. The tests return to that page with driver.Esc().
        auto* const application = new GUI::SingleControllerAppC;
        application->SetController(new ManagementC(nullptr, true));
        GUI::AppMgntC::SetActiveApp(application);
        OBS::Settle();
        OBS::Settle();
    }

    /** The job takes one more code, which draws lines, and the user answers the question for linework. */
    void takeDrawingCode(const StringC& id, int answerKey = 0)
    {
        codelist.Open("Trees", ODM::DbDatabaseC::AS_Write);
        write([&] {
            addCode(id, ODM::DbCodeDescriptorC::IUK_PointCode)
                ->SetStringableFlag(ODM::DbCodeDescriptorC::SF_Lines);
        });
        codelist.Close();
        openCodelists();
        select(L"Trees");
        // The first answer accepts the choice of the codelist, the second is for linework. They
        // must be prepared in this order and before F(1); with answerKey 0 no question for
        // linework is expected.
        answer(1);
        if (answerKey)
            answer(answerKey);
        driver.F(1);
    }

    static unsigned long codesInJob()
    {
        auto* job = AppSystemInfoC::Instance()->GetMeasJobDatabase(false);
        return ODM::DbCodeDescriptorExtentC(job).Cardinality();
    }
};

}  // namespace

TEST_F(CodelistTest, ChosenCodelistIsCurrentAndItsCodesComeIntoTheJob)
{
    EXPECT_EQ(ManagementC::GetCurrentCodelistInfo(), nullptr);
    // The card with the job was out, and another job stood in for it.
    AppSystemInfoC::Instance()->GetMeasJobDatabase(false);
    instrument.memory().pullCard();
    EndUseOfJobs();
    AppSystemInfoC::Instance()->GetMeasJobDatabase(false);
    instrument.memory().insertCard();
    // Gives up the job that stood in, so that the next use finds the one on the card again.
    EndUseOfJobs();
    openCodelists();
    EXPECT_EQ(rows(), L"[<None>] Trees");
    driver.Key(GUI::KEYCODE_DOWN);
    answer(1);
    driver.F(1);
    EXPECT_EQ(ManagementC::GetCurrentCodelistName(), L"Trees");
    EXPECT_EQ(codesInJob(), 1u);

    CodelistManagementConfigSetC ofSet;
    ofSet.m_sName = L"Trees";
    // Enters Trees in each configuration set. After the rename each of them must name Oaks, or it
    // would refer to a codelist that no longer exists.
    ForEachConfigSet([&](const CCF::ConfigSetProxyPtrT& set) { ofSet.Store(set); });
    openCodelists();
    driver.F(3);
    type(L"Oaks");
    driver.F(1);
    ForEachConfigSet([&](const CCF::ConfigSetProxyPtrT& set) {
        ofSet.Load(set);
        EXPECT_EQ(ofSet.m_sName, L"Oaks");
    });
    EXPECT_EQ(ManagementC::GetCurrentCodelistName(), L"Oaks") << "it stays current under its new name";
    driver.F(6, true);

    openCodelists();
    EXPECT_EQ(rows(), L"<None> [Oaks]");
    StringC question;
    // F(4) inside the box confirms, while the F(4) below asks for the deletion. The handler comes
    // first because the box opens during that key.
    driver.AtModal([&] {
        question = driver.Screen().box->text;
        driver.F(4);
    });
    driver.F(4);
    EXPECT_EQ(question, L"The configuration set Default uses codelist Oaks. Delete it all the same?");
    EXPECT_EQ(rows(), L"[<None>]");
    EXPECT_EQ(ManagementC::GetCurrentCodelistName(), L"<None>");
}

TEST_F(CodelistTest, WhoTakesCodesThatDrawIsAskedForLineworkOnce)
{
    takeDrawingCode(L"DRAIN", NO);
    EXPECT_EQ(CodingSettings().GetLinework(), CL_Off);
    // No answer for linework is prepared this time, since the refusal above still holds. The
    // message names DRAIN, which the codelist had before KERB.
    takeDrawingCode(L"KERB");
    EXPECT_EQ(driver.Screen().message,
              L"DRAIN draws nothing until linework is on: Configure, Survey, Coding.");
}

TEST_F(CodelistTest, LineworkIsSwitchedOnWithTheFirstCodesThatDraw)
{
    takeDrawingCode(L"DRAIN", YES);
    EXPECT_EQ(CodingSettings().GetLinework(), CL_On);
    takeDrawingCode(L"KERB");
    EXPECT_EQ(driver.Screen().message, L"");
}

/** From the page that edits a job, and from the one that makes it. */
TEST_F(CodelistTest, JobIsStoredWithTheCodelistChosenForItOrNotAtAll)
{
    const auto* job = AppSystemInfoC::Instance()->GetMeasJobDatabase(false);
    // The folder of the jobs, in which the stored files are looked up below without relying on
    // what the page shows.
    const std::string jobs = job->GetConnection()->GetAddress();
    for (const unsigned long command : {CMD_EDIT_JOB, CMD_JOBS}) {
        const StringC name = command == CMD_JOBS ? L"New" : L"Edited";
        ASSERT_TRUE(CommandFactoryContainerC::Instance()->ExecuteCommand(command));
        OBS::Settle();
        if (command == CMD_JOBS)
            driver.F(2);
        type(name);
        driver.F(6);
        driver.Enter();
        driver.Key(GUI::KEYCODE_DOWN);
        driver.F(1);
        bool isStored = false;
        refuseEachWrite([&] {
            // The block runs again while writes are refused. Once a job with the new name has been
            // found, no further run may follow, so a failed attempt must not leave such a job
            // behind.
            ASSERT_FALSE(isStored);
            answer(1);
            driver.F(1);
            for (const auto& [file, jobName] : NamesOfDatabases(jobs)) {
                if (jobName != name)
                    continue;
                isStored = true;
                JobHelperC stored;
                ASSERT_TRUE(stored.Open(file.c_str(), AppSystemInfoC::MEM_Card, ODM::DbJobC::JK_Job));
                // The count of 1 is the code OAK from the chosen codelist. A job stored under its
                // name but without that code would fail here.
                ASSERT_EQ(ODM::DbCodeDescriptorExtentC(stored.GetDatabase()).Cardinality(), 1u);
            }
        });
        EXPECT_TRUE(isStored);
    }
}

TEST_F(CodelistTest, DamagedCodelistIsStillListedAndSaysWhyItDoesNotOpen)
{
    // The contents are replaced but the file stays, so the codelist keeps its row. The damage is
    // reported when the user chooses it.
    std::ofstream(UTL::HostPath(PathOfDatabase(connection.GetAddress(), "Trees"))) << "damaged";
    openCodelists();
    EXPECT_EQ(rows(), L"[<None>] Trees");
    driver.Key(GUI::KEYCODE_DOWN);
    unsigned long number = 0;
    answer(1, &number);
    driver.F(1);
    EXPECT_EQ(number, MSG_JOB_CONTENTS);
}

TEST_F(CodelistTest, NewCodelistIsCreatedOnceAlsoWhenItsCodesComeFirst)
{
    openCodelists();
    driver.F(2);
    type(L"Trees");
    unsigned long number = 0;
    answer(1, &number);
    driver.F(4);
    EXPECT_EQ(number, MSG_NR_ALREADY_EXISTS);

    type(L"Roads");
    // Going on to the codes already creates Roads, which is why the name Trees was refused at this
    // same key. Esc on the way back neither removes it nor adds a second one.
    driver.F(4);
    driver.F(2);
    type(L"KERB");
    driver.F(1);
    EXPECT_EQ(rows(), L"[KERB]");
    driver.Esc();
    driver.Esc();
    EXPECT_EQ(rows(), L"<None> [Roads] Trees");
}

TEST_F(CodelistTest, NewCodelistIsStoredOrTheUserLearnsThatItIsNot)
{
    openCodelists();
    driver.F(2);
    type(L"Roads");
    refuseEachWrite([&] {
        unsigned long number = 0;
        answer(1, &number);
        driver.F(1);
        // Both sides must agree: no message and back in the list, or a message and still on the
        // page. With number 0 on the page for a new codelist, the user would not learn of the
        // failure, and the check fails.
        EXPECT_EQ(number == 0, driver.Screen().title == L"Codelists") << number;
    });
    EXPECT_EQ(rows(), L"<None> [Roads] Trees");
}

TEST_F(CodelistTest, AnEditedCodelistAndItsListFollowWhatIsDoneOnTopOfThem)
{
    openCodelists();
    driver.Key(GUI::KEYCODE_DOWN);
    openOnTop();
    driver.Key(GUI::KEYCODE_DOWN);
    driver.F(3);
    type(L"Plants");
    driver.F(1);
    driver.Esc();
    EXPECT_EQ(rows(), L"<None> [Plants]");

    driver.F(3);
    driver.Key(GUI::KEYCODE_DOWN);
    // The description is typed but not stored when the codelist is renamed on top. F(1) must then
    // keep both changes: the name Bushes from above and this text from below.
    type(L"Of the park");
    openOnTop();
    driver.Key(GUI::KEYCODE_DOWN);
    driver.F(3);
    type(L"Bushes");
    driver.F(1);
    driver.Esc();
    driver.F(1);
    EXPECT_EQ(rows(), L"<None> [Bushes]");
    driver.F(3);
    EXPECT_EQ(driver.Screen().lines[1].value, L"Of the park");

    // The edit page opened for the last check is still there. Its codelist is deleted on top, so
    // F(1) has no record to store to and reports that.
    openOnTop();
    driver.Key(GUI::KEYCODE_DOWN);
    answer(4);
    driver.F(4);
    driver.Esc();
    driver.F(1);
    EXPECT_EQ(driver.Screen().message, L"Bushes was deleted meanwhile.");
}

TEST_F(CodelistTest, EntryForNoneFollowsTheLanguage)
{
    openCodelists();
    const UTL::TemporaryFolderC language;
    std::ofstream(language.path() + "/common.txt") << "0\t6368\tNONE_TOK\t<Keine>\n";
    ASSERT_TRUE(UTL::TextsC::SetLanguage(language.path()));
    // The list is already open, so it has to take up the new text for its first entry without
    // being opened again.
    GUI::DesktopC::Instance()->LanguageChange();
    EXPECT_EQ(rows(), L"[<Keine>] Trees");
    // Goes back to the built-in texts, since the language would otherwise stay set for later tests
    // that expect <None>.
    UTL::TextsC::SetLanguage({});
}

TEST_F(CodelistTest, ChoiceOfACodelistFollowsTheTableThatItOpens)
{
    auto* page = new GUI::StandardDialogC;
    page->AddCtrl(new CodelistComboLineC);
    auto* application = new GUI::SingleDialogAppC;
    application->SetDialog(page);
    GUI::AppMgntC::SetActiveApp(application);
    OBS::Settle();
    EXPECT_EQ(driver.Screen().lines[0].value, L"<None>");

    driver.Enter();
    driver.Key(GUI::KEYCODE_DOWN);
    driver.F(1);
    EXPECT_EQ(driver.Screen().lines[0].value, L"Trees");
    // Choosing in the line only notes the codelist. Its codes enter the job with
    // ActivateComboBoxDynCtrls() below, which asks first and finds the codelist under its new
    // name.
    EXPECT_EQ(codesInJob(), 0u);

    openOnTop();
    driver.Key(GUI::KEYCODE_DOWN);
    driver.F(3);
    type(L"Bushes");
    driver.F(1);
    driver.Esc();
    EXPECT_EQ(driver.Screen().lines[0].value, L"Bushes") << "it has another name now";

    answer(4);
    EXPECT_TRUE(page->ActivateComboBoxDynCtrls());
    EXPECT_EQ(codesInJob(), 1u);
}

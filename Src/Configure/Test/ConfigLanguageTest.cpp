/*
 * Drives the language page and the language line by simulated key presses, with a German language
 * that the fixture writes to the memory card. A test picks Deutsch with the down key, confirms
 * with F1, and then reads a soft key's text or asks the language manager what is current. The
 * tests share that manager, so the fixture's destructor puts English back.
 */
#include "../../Settings/Test/ConfigTest.h"

#include "Configure/FWK_ConfigLanguage.h"
#include "Framework/FWK_CommandIds.h"

#include "BSS_Files.h"
#include "GUI_Controller.h"
#include "GUI_StandardDialog.h"
#include "UTL_Files.h"

#include <csignal>
#include <fstream>

#include <sys/resource.h>

namespace FWK {

namespace {

/** An instrument that also speaks German. */
class LanguageTest : public ConfigTest {
protected:
    LanguageTest()
    {
        std::string languages;
        CDT::FIL::PathMapC::getPath(BSS::HAL::MEM_CARD, CDT::FIL::PATH_LANGUAGE, languages);
        BSS::HAL::PathMapC::makeDir(languages + "de.lng");
        const std::string host = UTL::HostPath(languages + "de.lng");
        std::ofstream(host + "/common.txt") << "0\t6222\tCONT_TOK\tWEITER\n";
        std::ofstream(host + "/language.json") << R"({"name": "Deutsch", "major": 7, "minor": 5})";
        // The files have to be there before this. loadLang then finds the language by the name in
        // language.json, not by its directory de.lng.
        RSC::LangManagerC::cleanup();
        EXPECT_EQ(manager().loadLang("Deutsch"), RC_OK);
    }

    ~LanguageTest() override { manager().setCurrentLang("en"); }

    static RSC::LangManagerC& manager() { return *RSC::LangManagerC::getInstance(); }
    StringC key(int number) const { return driver.Screen().keys[std::size_t(number - 1)].text; }
};

TEST_F(LanguageTest, ChosenLanguageIsThereAtOnceAndAfterTheNextStart)
{
    start(CMD_CONFIG_LANGUAGE);
    EXPECT_EQ(key(1), L"CONT");
    driver.Key(GUI::KEYCODE_DOWN);
    driver.F(1);
    start(CMD_CONFIG_LANGUAGE);
    EXPECT_EQ(key(1), L"WEITER");
    driver.F(6, true);

    // This plays the restart: English is current again until RestoreLanguage brings in the stored
    // choice.
    RSC::LangManagerC::cleanup();
    EXPECT_EQ(manager().getCurrentLang()->getName(), "English");
    RestoreLanguage();
    EXPECT_EQ(manager().getCurrentLang()->getName(), "Deutsch");
}

TEST_F(LanguageTest, LanguageThatWaitsForTheNextStartCanBeTakenBack)
{
    // Deutsch is only remembered here, not spoken. F1 on the untouched page confirms English,
    // which replaces it.
    EXPECT_TRUE(RememberLanguage("Deutsch"));
    start(CMD_CONFIG_LANGUAGE);
    driver.F(1);
    RestoreLanguage();
    EXPECT_EQ(manager().getCurrentLang()->getName(), "English");
}

TEST_F(LanguageTest, LanguageThatCannotBeStoredIsSpokenAllTheSame)
{
    start(CMD_CONFIG_LANGUAGE);
    driver.Key(GUI::KEYCODE_DOWN);
    // No file takes anything.
    std::signal(SIGXFSZ, SIG_IGN);
    // With SIGXFSZ ignored, a write beyond the limit fails with an error instead of ending the
    // process. Only the soft limit drops to 0; the hard one stays, so that the usual limit can be
    // set again.
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    const rlimit full{0, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    driver.F(1);
    setrlimit(RLIMIT_FSIZE, &usual);
    start(CMD_CONFIG_LANGUAGE);
    EXPECT_EQ(key(1), L"WEITER");
}

TEST_F(LanguageTest, PagesOfProgramsOfferItAsALine)
{
    auto* const page = new GUI::StandardDialogC;
    page->AddCtrl(new LanguageComboLineC);
    auto* const controller = new GUI::ControllerC;
    controller->AddDialog(0, page, true);
    open(controller);
    EXPECT_EQ(value(L"Language"), L"English");
    driver.Enter();
    driver.Key(GUI::KEYCODE_DOWN);
    driver.F(1);
    EXPECT_EQ(value(L"Language"), L"Deutsch");
}

TEST_F(LanguageTest, OnlyLanguagesNotInUseAreDeleted)
{
    start(CMD_CONFIG_LANGUAGE);
    EXPECT_FALSE(driver.Screen().keys[3].enabled);
    driver.Key(GUI::KEYCODE_DOWN);
    EXPECT_TRUE(driver.Screen().keys[3].enabled);
    // Prepared before F4, the key that raises the question.
    answer(4);
    driver.F(4);
    EXPECT_EQ(driver.Screen().list->rows.size(), 1U);
    EXPECT_FALSE(driver.Screen().keys[3].enabled);
}

}  // namespace

}  // namespace FWK

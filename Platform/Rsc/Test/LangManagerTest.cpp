#include "RSC_LangManager.h"

#include "BSS_Files.h"
#include "CPI_Results.h"
#include "SIM_Instrument.h"
#include "SIM_Memory.h"
#include "UTL_Files.h"
#include "UTL_Test.h"

#include <fstream>

namespace {

/** An instrument with the language "de" on its card. */
class LangManagerTest : public UTL::TestC {
protected:
    void SetUp() override
    {
        SIM::InstrumentC::start(SIM::EDITION_GNSS, m_oFolder.path());
        std::string folder;
        ASSERT_EQ(CDT::FIL::PathMapC::getPath(BSS::HAL::MEM_CARD, CDT::FIL::PATH_LANGUAGE, folder), RC_OK);
        ASSERT_EQ(BSS::HAL::PathMapC::makeDir(folder + "de.lng"), RC_OK);
        const std::string host = UTL::HostPath(folder + "de.lng");
        // As an office program writes it
        std::ofstream(host + "/common.txt") << "\xEF\xBB\xBF"
                                            << "0\t6222\tCONT_TOK\tWEITER\r\n"
                                            << "0\t6224\tQUIT_TOK\t\r\n";
        // Nested so deeply that a copy of it would end the program
        constexpr int DEEP = 200'000;
        std::ofstream(host + "/language.json") << R"({"name": "Deutsch", "major": 7, "minor": 5, "more": )"
                                               << std::string(DEEP, '[') << std::string(DEEP, ']') << '}';
        RSC::LangManagerC::cleanup();
    }

    void TearDown() override
    {
        manager()->setCurrentLang("en");
        UTL::TestC::TearDown();
    }

    static RSC::LangManagerC* manager() { return RSC::LangManagerC::getInstance(); }

    static std::string loaded()
    {
        std::vector<RSC::LanguagePtrT> languages;
        manager()->getLoadedLangs(languages);
        std::string names;
        for (const RSC::LanguagePtrT& language : languages)
            names += language->getName() + " ";
        return names;
    }

    UTL::TemporaryFolderC m_oFolder;
};

TEST_F(LangManagerTest, LanguageWithoutTextsIsNotLoaded)
{
    std::string folder;
    CDT::FIL::PathMapC::getPath(BSS::HAL::MEM_CARD, CDT::FIL::PATH_LANGUAGE, folder);
    std::ofstream(UTL::HostPath(folder + "de.lng") + "/common.txt") << "no texts";
    EXPECT_EQ(manager()->loadLang("Deutsch"), CPI::RCE::RC_LOADER_DAMAGED);
    EXPECT_EQ(loaded(), "English ");
}

TEST_F(LangManagerTest, LanguageThatDoesNotFitIsNotLoaded)
{
    SIM::InstrumentC::Instance().memory().setSpace(BSS::HAL::MEM_SYSTEM, 0);
    EXPECT_EQ(manager()->loadLang("Deutsch"), CPI::RCE::RC_LOADER_NO_MEMORY);
    EXPECT_EQ(loaded(), "English ");
}

TEST_F(LangManagerTest, LoadedLanguageReplacesTheTextsItHas)
{
    EXPECT_EQ(loaded(), "English ");
    ASSERT_EQ(manager()->loadLang("Deutsch"), RC_OK);
    EXPECT_EQ(loaded(), "English Deutsch ");

    constexpr unsigned long INSTRUMENT = 0, ADD_ON = 4711;
    std::vector<RSC::LanguagePtrT> languages;
    manager()->getSupportedLangs(INSTRUMENT, languages);
    EXPECT_EQ(languages.size(), 2u);
    manager()->getSupportedLangs(ADD_ON, languages);
    EXPECT_EQ(languages.size(), 1u) << "it has no German texts";

    ASSERT_EQ(manager()->setCurrentLang("Deutsch"), RC_OK);
    EXPECT_EQ(StringC(0, 6222).Str(), L"WEITER");
    EXPECT_EQ(StringC(0, 20200).Str(), L"m") << "stays English";
    EXPECT_EQ(StringC(0, 6224).Str(), L"QUIT") << "not translated yet";
    EXPECT_EQ(manager()->getCurrentLang()->getCode(), "de");
    EXPECT_EQ(manager()->getCurrentLang()->getState(), RSC::LanguageC::STATE_IN_USE);

    EXPECT_NE(manager()->setCurrentLang("fr"), RC_OK);
    EXPECT_EQ(manager()->getCurrentLang()->getCode(), "de");
    EXPECT_NE(manager()->unloadLang("Deutsch"), RC_OK) << "in use";

    ASSERT_EQ(manager()->setCurrentLang(manager()->getDefaultLang()), RC_OK);
    EXPECT_EQ(StringC(0, 6222).Str(), L"CONT");
    EXPECT_EQ(manager()->unloadLang("Deutsch"), RC_OK);
    EXPECT_EQ(loaded(), "English ");
    EXPECT_NE(manager()->unloadLang("English"), RC_OK);
}

TEST_F(LangManagerTest, CopyOfTheEnglishTextsIsALanguageOfItsOwn)
{
    std::string folder;
    CDT::FIL::PathMapC::getPath(BSS::HAL::MEM_CARD, CDT::FIL::PATH_LANGUAGE, folder);
    BSS::HAL::PathMapC::makeDir(folder + "en.lng");
    std::ofstream(UTL::HostPath(folder + "en.lng") + "/common.txt") << "0\t6222\tCONT_TOK\tGO ON\n";
    ASSERT_EQ(manager()->loadLang("en"), RC_OK);
    std::vector<RSC::LanguagePtrT> languages;
    manager()->getLoadedLangs(languages);
    ASSERT_EQ(languages.size(), 2u);
    ASSERT_EQ(manager()->setCurrentLang(languages[1]), RC_OK);
    EXPECT_EQ(StringC(0, 6222).Str(), L"GO ON");
    EXPECT_EQ(manager()->setCurrentLang(languages[0]), RC_OK);
    EXPECT_EQ(StringC(0, 6222).Str(), L"CONT");
}

}  // namespace

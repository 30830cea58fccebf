#include <gtest/gtest.h>

#include "GUI_Driver.h"
#include "Headless.h"
#include "KeyScript.h"
#include "Painter.h"
#include "ScreenText.h"
#include "UTL_Clock.h"
#include "UTL_Test.h"

namespace {

TEST(OptionsTest, RefusesWhatItDoesNotKnowByName)
{
    const auto complaint = [](std::vector<const char*> arguments) {
        arguments.insert(arguments.begin(), "instrument");
        try {
            readOptions(static_cast<int>(arguments.size()), arguments.data());
        } catch (const std::invalid_argument& error) {
            return std::string(error.what());
        }
        return std::string();
    };
    EXPECT_EQ(complaint({"--keys", "F1", "--picture", "a.png", "--instrument", "total-station"}), "");
    EXPECT_NE(complaint({"--instrument", "sextant"}).find("sextant"), std::string::npos);
    EXPECT_NE(complaint({"--colour"}).find("--colour"), std::string::npos);
    EXPECT_NE(complaint({"--keys"}).find("--keys"), std::string::npos);
    EXPECT_NE(complaint({"--picture", "a.png"}), "");
}

TEST(KeyScriptTest, KnowsEveryKeyAndNamesAnUnknownOne)
{
    EXPECT_NO_THROW(
        KeyScriptC("F1 SF6 ENTER ESC UP DOWN LEFT RIGHT PGUP PGDN USER PROG 0 9 'type:North field' tap:12,40 "
                   "wait:0.5"));
    for (const char* word : {"F7", "SF0", "enter", "tap:1", "wait:-1", "wait:", "10"}) {
        try {
            KeyScriptC script(word);
            ADD_FAILURE() << word;
        } catch (const std::invalid_argument& error) {
            EXPECT_NE(std::string(error.what()).find(word), std::string::npos);
        }
    }
}

TEST(ScreenTextTest, TellsWhatAPersonSees)
{
    GUI::ScreenT screen;
    screen.caption = "Survey";
    screen.title = "North field";
    screen.tabs = {{"Point", {}}, {"Code", {}}};
    screen.tab = 1;
    GUI::ScreenT::LineT line;
    line.label = "Antenna height";
    line.value = "2.000";
    line.unit = "m";
    line.state = 3;
    line.focus = true;
    screen.lines = {line};
    screen.pageMessage = "Point P0006 stored";
    screen.keys[0] = {"STORE", true};
    screen.keys[11] = {"QUIT", false};
    EXPECT_EQ(describe(screen), "Survey | North field\n"
                                "Point  [Code]\n"
                                "> Antenna height           [2.000] m\n"
                                "-- Point P0006 stored\n"
                                "F1 STORE  SF6 QUIT (off)\n");
}

class HeadlessTest : public testing::Test {
protected:
    ~HeadlessTest() override { UTL::ClockC::Release(); }

    static std::string screenAfter(const std::string& keys, const std::string& data, SIM::EditionT edition)
    {
        testing::internal::CaptureStdout();
        OptionsT options;
        options.keys = keys;
        options.data = data;
        options.edition = edition;
        EXPECT_EQ(runWithoutWindow(options), 0);
        return testing::internal::GetCapturedStdout();
    }

    UTL::TemporaryFolderC m_oFolder;
};

TEST_F(HeadlessTest, StartsPressesKeysAndKeepsItsMemory)
{
    EXPECT_NE(screenAfter("5 2", m_oFolder.path(), SIM::EDITION_GNSS).find("Instrument settings"),
              std::string::npos);
    const std::string selection = screenAfter("", m_oFolder.path(), SIM::EDITION_TOTAL_STATION);
    EXPECT_NE(selection.find("Choose the instrument"), std::string::npos);
    // The other sensor is proposed: CONT starts the user interface again for it.
    const std::string menu =
        screenAfter("DOWN ENTER DOWN ENTER F1", m_oFolder.path(), SIM::EDITION_TOTAL_STATION);
    EXPECT_NE(menu.find("GNSS | Main menu"), std::string::npos) << menu;
}

}  // namespace

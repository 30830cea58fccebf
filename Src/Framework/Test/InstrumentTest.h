#pragma once

#include "Jobs/FWK_AppSystemInfo.h"

#include "GUI_Application.h"
#include "GUI_Dialog.h"
#include "GUI_Driver.h"
#include "GUI_SubSystem.h"
#include "SIM_Instrument.h"
#include "UTL_Clock.h"
#include "UTL_Files.h"
#include "UTL_Test.h"

#include <algorithm>

/** A fresh instrument whose user interface is worked as a user does. The time stands still. */
class InstrumentTest : public UTL::TestC {
protected:
    using LineT = GUI::ScreenT::LineT;

    explicit InstrumentTest(SIM::EditionT edition = SIM::EDITION_GNSS)
        : instrument(SIM::InstrumentC::start(edition, folder.path()))
    {
        UTL::ClockC::Hold();
        // What an earlier test has told is no longer on the screen.
        UTL::ClockC::Advance(10'000);
        GUI::SubSystemC::SetPlatform(GUI::SensorPlatformT(instrument.platform()));
        GUI::DriverC::SetFailure(
            [](const StringC& text) { ADD_FAILURE() << "not answered: " << text.ToNarrow(); });
    }

    ~InstrumentTest() override
    {
        GUI::DesktopTaskC().stop(BSS::TSK::STOP_NORMAL);
        FWK::AppSystemInfoC::Cleanup();
    }

    /** Puts an application with an empty page on the screen, as if this command had started it. */
    static void run(unsigned long commandId)
    {
        auto* application = new GUI::SingleDialogAppC;
        application->SetType(commandId);
        application->SetDialog(new GUI::DialogC);
        GUI::AppMgntC::SetActiveApp(application);
        OBS::Settle();
    }

    /** Opens the pages in an application of their own. */
    template <class Controller>
    static Controller* open(Controller* controller)
    {
        auto* application = new GUI::SingleControllerAppC;
        application->SetController(controller);
        GUI::AppMgntC::SetActiveApp(application);
        OBS::Settle();
        return controller;
    }

    // Each line of a page goes by its label or by its id.
    /** An empty one when the page does not show it. */
    LineT line(const StringC& label) const { return lineWith(label, &LineT::label); }
    LineT line(long id) const { return lineWith(id, &LineT::id); }
    bool isShown(const auto& name) const { return line(name).rect.height > 0; }

    /** Of a line that the page must show. */
    StringC value(const auto& name) const
    {
        EXPECT_TRUE(isShown(name)) << testing::PrintToString(name);
        return line(name).value;
    }

    /** With a finger: its choice opens, or its value can be typed. */
    void openLine(const auto& name)
    {
        ASSERT_TRUE(isShown(name)) << testing::PrintToString(name);
        driver.Tap(line(name).id);
    }

    /** Into the line in focus. */
    void type(const StringC& text)
    {
        driver.Type(text);
        driver.Enter();
    }

    void enter(const auto& name, const StringC& text)
    {
        openLine(name);
        type(text);
    }

    /** Takes the entry from the choice of the line. */
    void choose(const auto& name, const StringC& entry)
    {
        openLine(name);
        const auto marked = [&] {
            const LineT open = line(name);
            return open.choice < 0 ? StringC() : open.choices[std::size_t(open.choice)];
        };
        for (int tries = 0; tries < 50 && marked() != entry; ++tries)
            driver.Key(GUI::KEYCODE_DOWN);
        driver.Enter();
        EXPECT_EQ(value(name), entry);
    }

    /** Takes the row from the table that the line opens. */
    void chooseRow(const auto& name, const StringC& row)
    {
        openLine(name);
        driver.Type(row);
        driver.F(1);
    }

    /** Takes the entry that begins so from the choice in focus. */
    void chooseHere(const StringC& beginning)
    {
        driver.Enter();
        type(beginning);
    }

    /** The first column of the table on the screen; the selected row stands in brackets. */
    StringC rows() const
    {
        StringC text;
        const auto list = driver.Screen().list;
        for (std::size_t i = 0; list && i < list->rows.size(); ++i) {
            const StringC& cell = list->rows[i].cells[0].text;
            text += (i ? L" " : L"") + (int(i) == list->selected ? L"[" + cell + L"]" : cell);
        }
        return text;
    }

    /** The first column of the selected row. */
    StringC selected() const
    {
        const auto list = driver.Screen().list;
        return list && list->selected >= 0 ? list->rows[std::size_t(list->selected)].cells[0].text : L"";
    }

    /** Goes to the row that begins with this cell; false when the table has none. */
    bool select(const StringC& cell)
    {
        for (int pages = 0; pages < 5; ++pages)
            driver.Key(GUI::KEYCODE_PAGE_UP);
        for (int tries = 0; tries < 40 && selected() != cell; ++tries)
            driver.Key(GUI::KEYCODE_DOWN);
        return selected() == cell;
    }

    /** The next message is answered with this function key; answers its number. */
    void answer(int key, unsigned long* number = nullptr)
    {
        driver.AtModal([this, key, number] {
            if (number)
                *number = driver.Screen().box->number;
            driver.F(key);
        });
    }

    using MessagesT = std::vector<unsigned long>;

    /** The numbers of the messages that come while this happens and in the ten seconds after, each answered
     * with F1. More than expected fail the test. */
    template <class Happening>
    MessagesT told(std::size_t expected, const Happening& happening)
    {
        MessagesT numbers;
        for (std::size_t i = 0; i < expected; ++i) {
            driver.AtModal([&] {
                numbers.push_back(driver.Screen().box->number);
                driver.F(1);
            });
        }
        happening();
        driver.Wait(10'000);
        return numbers;
    }

    /** The work is done again and again. Each time the memory refuses a later write to a job, the last time
     * none. */
    template <class Work>
    static void refuseEachWrite(const Work& work)
    {
        for (int before = 0, left = -1; left < 0; ++before) {
            left = before;
            UTL::SetStorageState([&left](const std::string&, std::uint64_t) {
                return left-- == 0 ? UTL::STORAGE_GONE : UTL::STORAGE_READY;
            });
            work();
            UTL::SetStorageState(nullptr);
        }
    }

    UTL::TemporaryFolderC folder;
    SIM::InstrumentC& instrument;
    GUI::DriverC driver;

private:
    template <class Name>
    LineT lineWith(const Name& name, Name LineT::*member) const
    {
        OBS::Settle();
        const auto lines = driver.Screen().lines;
        const auto found = std::ranges::find(lines, name, member);
        return found == lines.end() ? LineT() : *found;
    }
};

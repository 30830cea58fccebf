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

/** A fresh instrument whose user interface is worked as a user does. The time stands still. */
class InstrumentTest : public UTL::TestC {
protected:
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
};

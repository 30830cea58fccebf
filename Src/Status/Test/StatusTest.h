/*
 * Gives the tests of status pages the texts of the tabs and ways to change the settings of the
 * receiver. The settings are read, changed in a few fields and activated again, so that the other
 * fields keep their values.
 */
#pragma once

#include "../../Framework/Test/InstrumentTest.h"

#include "CCF_Items.h"
#include "SIM_Receiver.h"

/** Reads the lines of status pages. */
class StatusTest : public InstrumentTest {
protected:
    using InstrumentTest::InstrumentTest;

    std::vector<std::wstring> tabs() const
    {
        std::vector<std::wstring> texts;
        for (const auto& tab : driver.Screen().tabs)
            texts.push_back(tab.text.Str());
        return texts;
    }

    static void trackGalileo()
    {
        CCF::SatSettingsConfigC satellites;
        satellites.get();
        /* Adds Galileo to the systems that are tracked already. */
        satellites.trackedSystems |= CCF::SatSettingsConfigC::GALILEO;
        satellites.activate(true);
    }

    /** Corrections come in over a cable, with this network. */
    static void switchOnCorrections(std::uint8_t network = CCF::SERVICE_NONE)
    {
        CCF::RtmeInConfigC input;
        input.get();
        input.items[0].useDevice = 1;
        input.items[0].port = 1;
        input.items[0].referenceNetwork = network;
        input.activate(true);
    }
};

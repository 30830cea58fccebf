/*
 * Base for tests of settings, which runs a command by its number and gives access to the common
 * configurator.
 */
#pragma once

#include "../../Framework/Test/InstrumentTest.h"

#include "Framework/FWK_CommandFactory.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"

namespace FWK {

/** Opens pages of settings as the menus do. */
class ConfigTest : public InstrumentTest {
protected:
    using InstrumentTest::InstrumentTest;

    // EXPECT records a failed command but lets the test go on.
    void start(unsigned long commandId)
    {
        EXPECT_TRUE(CommandFactoryContainerC::Instance()->ExecuteCommand(commandId));
        OBS::Settle();
    }

    static CCF::CommonConfiguratorC& configurator()
    {
        return *CMN::CommonSystemAccessorC::getCommonConfigurator();
    }
};

}  // namespace FWK

/*
 * Gives tests a fixture that opens pages by their id and looks up or changes the device on a port.
 * The helpers for ports read the stored configuration at each call, so they see what a page has
 * saved and not what it still holds.
 */
#pragma once

#include "../../Settings/Test/ConfigTest.h"

#include "Framework/FWK_ControllerFactory.h"

#include "CCF_Devices.h"
#include "SIM_Devices.h"

namespace FWK {

/** Opens the pages of ports and devices as other pages do. */
class InterfacesTest : public ConfigTest {
protected:
    using ConfigTest::ConfigTest;

    GUI::ControllerC* openPage(unsigned long controllerId, GUI::ModelC* model = nullptr)
    {
        GUI::ControllerC* const page =
            ControllerFactoryContainerC::Instance()->CreateController(controllerId);
        // The model has to be set before the page opens. With null the page keeps its own.
        if (model)
            page->SetModel(model);
        return open(page);
    }

    template <class Device = CCF::ITF::DeviceProxyC>
    static BSS::UTI::SmartPtrC<Device> device(const StringC& name)
    {
        // A device of another type gives null, so ask for a type that fits the name.
        return dynamic_cast<Device*>(configurator().getDeviceCollection()->findByName(name).ptr());
    }

    static StringC deviceOn(unsigned int port)
    {
        CCF::PortDeviceConfigC ports;
        ports.get();
        const auto found = ports.getDeviceOnPort(port);
        // A free port gives an empty name.
        return found ? found->getName() : StringC();
    }

    static void put(const StringC& name, unsigned int port)
    {
        CCF::PortDeviceConfigC ports;
        ports.get();
        ports.setDeviceActiveOnPort(device(name), port);
        EXPECT_EQ(ports.activate(true), RC_OK);
    }
};

}  // namespace FWK

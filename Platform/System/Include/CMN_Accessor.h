#pragma once

#include "BSS_Task.h"

#include <string>

namespace BSS::HAL {
class CommonNvRamControllerC;
class EFIControllerC;
class HardwareControllerC;
class MemDeviceControllerC;
}  // namespace BSS::HAL

namespace CCF {
class CommonConfiguratorC;
}

namespace CDT {
class DatControllerC;
}

namespace CSC {
class CommonStatusControllerC;
class CommonSystemControllerC;
}  // namespace CSC

namespace CSC::AXC {
class ZuzExchangeControllerC;
}

namespace CSC::SVY {
class SurveyControllerC;
}

namespace LOD {
class CommonLoaderC;
class CommonUploadC;
}  // namespace LOD

namespace CDT::LOG {

/** The system's message log. */
class MessageLoggerC {
public:
    /** Adds the text as a line with its time. */
    void logMessage(const char* text);
};

}  // namespace CDT::LOG

namespace CMN {

class PinControllerC;

namespace DBG {

/** Keys and commands of a developer's page. This instrument has none of its own. */
class DbgConfiguratorC {
public:
    static constexpr int KEYS = 11;

    /** At most 6 characters. */
    const char* getKeyLabel(int) const { return ""; }

    std::string command(int, const std::string&) const { return "not available"; }
};

}  // namespace DBG

/** The way to the services of the system. Each may be missing: callers test for null. */
class CommonSystemAccessorC {
public:
    static CCF::CommonConfiguratorC* getCommonConfigurator();
    static CSC::CommonSystemControllerC* getCommonSystemController();
    static BSS::HAL::HardwareControllerC* getCommonHWController();
    static LOD::CommonLoaderC* getCommonLoader();
    static LOD::CommonUploadC* getCommonUploadInstance();
    static CDT::LOG::MessageLoggerC* getMessageLogger();
    static CSC::AXC::ZuzExchangeControllerC* getZuzExchangeController();
    static DBG::DbgConfiguratorC* getDebugConfigurator();
};

class SubSystemC {
public:
    /** Asks the host to end the user interface. */
    void stop(BSS::TSK::StopModeT mode);
};

class SubSysFactoryC {
public:
    SubSystemC* getSubSystem();
};

class SubSysFactoryContainerC {
public:
    static SubSysFactoryContainerC* getInstance();

    /** Only number 0 exists. */
    SubSysFactoryC* getSubSysFactory(int number);
};

}  // namespace CMN

namespace CSC {

class CommonSystemControllerC {
public:
    CommonStatusControllerC* getCommonStatusController();
    SVY::SurveyControllerC* getSurveyController();
    CMN::PinControllerC* getPinController();
    CDT::DatControllerC* getDatController();

    /** A trace line with the time, to see how long something takes. */
    void idLoggerWithTime(unsigned long id);
};

}  // namespace CSC

namespace OAL {

/** What the user interface tells the host. */
class GuiFrameworkNotificatorC {
public:
    /** The user interface is ready. */
    static void FirmwareStarted();

    /** Asks the host to end the user interface and to start it for this platform. */
    static void SwitchGpsOptoMode(int platform);
};

}  // namespace OAL

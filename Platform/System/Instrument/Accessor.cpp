/*
 * Joins the interfaces the application calls to the simulated instrument behind them. Most getters
 * ask the running instrument for a service of the wanted type through one helper, and log calls go
 * to named logs. Calls that would stop the device or switch its platform become a request to end
 * the instrument, with the reason.
 */
#include "CMN_Accessor.h"

#include "BSS_Hardware.h"
#include "BSS_Time.h"
#include "CCF_Configurator.h"
#include "CMN_Pin.h"
#include "CSC_Status.h"
#include "CSC_Survey.h"
#include "LOD_Apps.h"
#include "SIM_Instrument.h"
#include "UTL_Log.h"

namespace {

// Nothing is cached here, so after InstrumentC::start the next call reaches the new instrument,
// while a pointer kept from before still comes from the old one. The first call may itself start
// an instrument, because Instance() creates one when there is none.
template <class T>
T* service()
{
    return SIM::InstrumentC::Instance().service<T>();
}

}  // namespace

namespace CMN {

CCF::CommonConfiguratorC* CommonSystemAccessorC::getCommonConfigurator()
{
    return service<CCF::CommonConfiguratorC>();
}

CSC::CommonSystemControllerC* CommonSystemAccessorC::getCommonSystemController()
{
    return service<CSC::CommonSystemControllerC>();
}

BSS::HAL::HardwareControllerC* CommonSystemAccessorC::getCommonHWController()
{
    return service<BSS::HAL::HardwareControllerC>();
}

// The loader comes from its own class, not through service().
LOD::CommonLoaderC* CommonSystemAccessorC::getCommonLoader()
{
    return LOD::CommonLoaderC::getCommonLoaderInstance();
}

LOD::CommonUploadC* CommonSystemAccessorC::getCommonUploadInstance() { return service<LOD::CommonUploadC>(); }

CDT::LOG::MessageLoggerC* CommonSystemAccessorC::getMessageLogger()
{
    return service<CDT::LOG::MessageLoggerC>();
}

DBG::DbgConfiguratorC* CommonSystemAccessorC::getDebugConfigurator()
{
    return service<DBG::DbgConfiguratorC>();
}

// The mode makes no difference to the request.
void SubSystemC::stop(BSS::TSK::StopModeT) { SIM::InstrumentC::Instance().requestEnd(SIM::END_STOP); }

SubSystemC* SubSysFactoryC::getSubSystem() { return service<SubSystemC>(); }

SubSysFactoryContainerC* SubSysFactoryContainerC::getInstance() { return service<SubSysFactoryContainerC>(); }

SubSysFactoryC* SubSysFactoryContainerC::getSubSysFactory(int number)
{
    // Just number 0 has a factory; callers must expect null for other numbers.
    return number == 0 ? service<SubSysFactoryC>() : nullptr;
}

}  // namespace CMN

namespace CDT::LOG {

void MessageLoggerC::logMessage(const char* text)
{
    // The text is passed as an argument, so a percent sign in it is not read as a format.
    UTL::LogManagementC::Log("messages", 0, UTL::LOG_TRACE, "%s", text);
}

}  // namespace CDT::LOG

namespace CSC {

CommonStatusControllerC* CommonSystemControllerC::getCommonStatusController()
{
    return service<CommonStatusControllerC>();
}

SVY::SurveyControllerC* CommonSystemControllerC::getSurveyController()
{
    return service<SVY::SurveyControllerC>();
}

CMN::PinControllerC* CommonSystemControllerC::getPinController() { return service<CMN::PinControllerC>(); }

void CommonSystemControllerC::idLoggerWithTime(unsigned long id)
{
    UTL::LogManagementC::Log("timing", 0, UTL::LOG_TRACE, "%lu at %lu ms", id,
                             BSS::TIM::SysTimeC::getSysTime());
}

}  // namespace CSC

namespace OAL {

void GuiFrameworkNotificatorC::FirmwareStarted()
{
    UTL::LogManagementC::Log("host", 0, UTL::LOG_TRACE, "The user interface is ready");
}

void GuiFrameworkNotificatorC::SwitchGpsOptoMode(int platform)
{
    // The number is cast as it stands, so it must be a value of PlatformT.
    SIM::InstrumentC::Instance().requestEnd(SIM::END_SWITCH_PLATFORM, SIM::PlatformT(platform));
}

}  // namespace OAL

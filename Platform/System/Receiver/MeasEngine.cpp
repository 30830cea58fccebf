/*
 * Forwards to the simulated instrument: it supplies the controller, and its receiver carries out
 * the reset, which is reported as successful.
 */
#include "CDV_MeasEngine.h"

#include "CPI_Results.h"
#include "SIM_Instrument.h"
#include "SIM_Receiver.h"

namespace CDV::MEC {

MeasEngControllerC* MeasEngControllerC::getInstance()
{
    return SIM::InstrumentC::Instance().service<MeasEngControllerC>();
}

long MeasEngControllerC::resetGPSSubsystem(int)
{
    SIM::InstrumentC::Instance().receiver().reset();
    return RC_OK;
}

}  // namespace CDV::MEC

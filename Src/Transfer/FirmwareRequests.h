#pragma once

#include "CSC_Exchange.h"
#include "Jobs/FWK_AppSystemInfo.h"

namespace FWK {

// Each fills the answer into the request; the result tells whether it could be done.

// Lists
void Answer(CSC::AXC::ExchangeSystemInformationC& request);
void Answer(CSC::AXC::ExchangeJobFileListC& request);

// Jobs, coordinate systems and their parts
void Answer(CSC::AXC::ExchangeDatabaseActionC& request);

/** Requests number memory devices by their bits; other numbers are none. */
inline AppSystemInfoC::eDevicesT DeviceOf(unsigned number)
{
    return number < 4 ? AppSystemInfoC::eDevicesT(1 << number) : AppSystemInfoC::MEM_None;
}

}  // namespace FWK

#pragma once

#include "CCF_Ports.h"

namespace FWK {

/**
 * The ports of these kinds (EditPortDeviceCtrlC::PortKindsT) that this instrument offers to the page of this
 * number (InterfaceT), those for devices first.
 */
CCF::ITF::PortListC OfferedPorts(unsigned long kinds, unsigned short interface);

}  // namespace FWK

#pragma once

#include "CMN_Accessor.h"
#include "CSC_Status.h"

namespace FWK {

/** The state of the receiver; null while the system does not offer it. */
inline CSC::CommonStatusControllerC* StatusController()
{
    auto* const system = CMN::CommonSystemAccessorC::getCommonSystemController();
    return system ? system->getCommonStatusController() : nullptr;
}

}  // namespace FWK

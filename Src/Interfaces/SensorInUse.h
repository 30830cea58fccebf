#pragma once

#include "PointServices/FWK_SensorManager.h"

#include "GUI_SubSystem.h"

namespace FWK {

/** While the receiver works, the devices that bring its corrections stay as they are. */
template <class Manager = SensorManagerC>
bool IsReceiverInUse()
{
    if constexpr (requires { Manager::IsActivated(GUI::SP_GPS); }) {
        return Manager::IsActivated(GUI::SP_GPS);
    } else {
        return Manager::IsBackGroundLogging();
    }
}

}  // namespace FWK

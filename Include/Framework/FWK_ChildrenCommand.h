#pragma once

#include "UTL_Command.h"

namespace FWK {

/**
 * The way to the total-station side of the instrument: command CMD_CHILDREN, made by a sensor application.
 * Without it, or with an object of another class, callers go on as these neutral answers say.
 */
class ChildrenCommandC : public UTL::CommandI {
public:
    /** 0 when there is a total station to ask. */
    long Execute() override { return 1; }

    /** Sets the correction of distances for the station; false when that failed. */
    virtual bool ComputeOptoAutoGeometricPPM() { return true; }

    /** Whether the instrument stands upright enough to measure; with message the user hears why not. */
    virtual bool CheckCompensator(bool message) { return (void)message, true; }

    /** State of the automatic target recognition. */
    virtual unsigned short GetOptoAutState() const { return 0; }

    virtual bool IsSensorConnected() { return true; }
};

}  // namespace FWK

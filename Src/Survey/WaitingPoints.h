#pragma once

#include "SDI_Measurement.h"
#include "SDI_Position.h"

#include <optional>

namespace GPM {

/** A point that was measured and is not stored yet. It outlasts its survey, and the power-off. */
struct WaitingPointT {
    /** Name of the database. */
    std::string job;
    StringC id;
    SDI::PositionC position;
    SDI::GPSMeasDataC data;

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        visitor(job, id, position, data);
    }
};

std::optional<WaitingPointT> FindWaitingPoint(const std::string& job);
/** In place of the one that its job had. */
void KeepWaitingPoint(const WaitingPointT& point);
void ForgetWaitingPoint(const std::string& job);

}  // namespace GPM

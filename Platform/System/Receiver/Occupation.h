#pragma once

#include "CSC_Occupation.h"
#include "SIM_Receiver.h"

#include <cstdint>

namespace CSC::SVY {

struct CollectedT {
    void add(const SIM::EpochT& epoch);

    /** GPS time in milliseconds: of its start, and of its first and last epoch. */
    std::int64_t start = 0;
    std::int64_t first = 0;
    std::int64_t last = 0;

    unsigned long epochs = 0;
    int fewestSatellites = 0;
    unsigned long observations = 0;

    SIM::SolutionT worst = SIM::SOLUTION_FIXED;
    SIM::SolutionT latest = SIM::SOLUTION_NONE;
    double weights = 0;
    /** The weighted mean so far, and the measurement data as they were at the first epoch. */
    SDI::PositionC position;
    SDI::GPSMeasDataC data;
    double belowAntenna = 0;
};

}  // namespace CSC::SVY

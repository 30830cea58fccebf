#pragma once

#include "CSC_Occupation.h"
#include "SIM_Receiver.h"

#include <array>
#include <cstdint>

namespace CSC::SVY {

struct CollectedT {
    void add(const SIM::EpochT& epoch);

    /** GPS times in milliseconds: the start of the occupation, its first and its last epoch, and the last
     * epoch of the receiver, with or without a position. */
    std::int64_t start = 0;
    std::int64_t first = 0;
    std::int64_t last = 0;
    std::int64_t previous = 0;

    unsigned long epochs = 0;
    unsigned long observations = 0;
    /** Milliseconds with positions from four satellites, from five, six, seven, and from eight or more. */
    std::array<std::int64_t, 5> times{};

    // The mean of the best positions: a worse position does not count, and a better one begins the mean anew

    SIM::SolutionT solution = SIM::SOLUTION_NONE;
    unsigned long positions = 0;
    double weights = 0;
    SDI::MeanErrorC placeError;
    SDI::MeanErrorC heightError;
    SDI::PositionC position;
    SDI::GPSMeasDataC data;
    double belowAntenna = 0;

private:
    void beginMean(const SIM::EpochT& epoch);
};

}  // namespace CSC::SVY

#pragma once

namespace CDV::MEC {

/** The measurement engine of the receiver. */
class MeasEngControllerC {
public:
    /** Null when the instrument has none. */
    static MeasEngControllerC* getInstance();

    /** Restarts the engine: satellites and position are lost for a while. */
    long resetGPSSubsystem(int);
};

}  // namespace CDV::MEC

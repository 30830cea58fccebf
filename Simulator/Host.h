#pragma once

#include <string>

#include "SIM_Instrument.h"

/**
 * Switches the simulated instrument on, runs its user interface until it is switched off, and starts it again
 * when the user restarts it or changes to its other sensor.
 */
class HostC {
public:
    HostC(SIM::EditionT edition, const std::string& dataFolder);
    ~HostC();

    void run();

    /** Ends the instrument that runs and goes on with another one. */
    void change(SIM::EditionT edition);

    /** Ends the instrument that runs, and starts no other one. */
    void end();

private:
    void runOnce();

    SIM::EditionT m_eEdition;
    std::string m_sFolder;
    SIM::EndT m_eEnd = SIM::END_STOP;
    int m_iPlatform = 0;
    bool m_bChange = false;
    bool m_bEnded = false;
};

#pragma once

#include "SIM_Instrument.h"
#include "UTL_Clock.h"
#include "UTL_Test.h"

namespace SIM {

/** Gives each test a new instrument in a folder of its own and a clock that only moves when the test says so.
 */
class TestC : public UTL::TestC {
protected:
    explicit TestC(EditionT edition = EDITION_GNSS)
    {
        UTL::ClockC::Hold();
        InstrumentC::start(edition, m_oFolder.path());
    }

    InstrumentC& instrument() { return InstrumentC::Instance(); }
    const std::string& folder() const { return m_oFolder.path(); }

    /** The same instrument after it was switched off and on again. */
    void restart() { InstrumentC::start(instrument().edition(), m_oFolder.path()); }

    /** Makes the calls that are due. */
    void settle() { UTL::ClockC::Advance(0); }

private:
    UTL::TemporaryFolderC m_oFolder;
};

}  // namespace SIM

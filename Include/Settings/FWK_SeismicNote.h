#pragma once

#include "Framework/FWK_ArchiveRecords.h"

#include "CPI_Archive.h"

namespace FWK {

/** Whether the note is taken by the seismic record: while that is on, the last note of a point is not the
 * user's. Asks the active configuration set, or that of the proxy. Notes count from 0. */
inline bool IsSeismicNote(std::size_t note, const CCF::ConfigSetProxyPtrT& proxy = {})
{
    constexpr std::size_t LAST = 3;
    CPI::ConfigSetArchiveC record(0, SET_SEISMIC_RECORDING);
    record.SetConfigSetProxy(proxy);
    bool isOn = false;
    if (note == LAST && record.Load())
        record >> isOn;
    return isOn;
}

}  // namespace FWK

#pragma once

#include "Framework/FWK_ArchiveRecords.h"

#include "CPI_Archive.h"
#include "GUI_Config.h"
#include "UTL_Log.h"

namespace FWK {

inline bool HasDecimals(GUI::ConfigC::UnitDistanceT unit)
{
    return unit != GUI::ConfigC::UD_IntFootInch && unit != GUI::ConfigC::UD_USFootInch;
}

/** Decimals that come back with the next unit that has some. */
struct DecimalsT {
    unsigned char distance = 4;
    unsigned char angle = 3;

    void Load()
    {
        CPI::SystemArchiveC record(0, SYS_DECIMALS);
        if (record.Load())
            record >> distance >> angle;
    }

    void Store() const
    {
        CPI::SystemArchiveC record(0, SYS_DECIMALS);
        record.SetVersionNumber(1);
        record << distance << angle;
        UTL_CHECK(record.Store());
    }
};

}  // namespace FWK

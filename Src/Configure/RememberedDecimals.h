#pragma once

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_Records.h"

#include "GUI_Config.h"
#include "UTL_Log.h"

namespace FWK {

inline bool HasDecimals(GUI::ConfigC::UnitDistanceT unit)
{
    return unit != GUI::ConfigC::UD_IntFootInch && unit != GUI::ConfigC::UD_USFootInch;
}

/** The decimals that the user chose last. Inches, and degrees with minutes, have none: the next unit with
 * decimals gets these back. */
struct DecimalsT {
    static constexpr unsigned long VERSION = 1;
    static constexpr unsigned char MOST_DISTANCE = 4;
    static constexpr unsigned char MOST_ANGLE = 5;

    unsigned char distance = 4;
    unsigned char angle = 3;

    void Load()
    {
        CPI::SystemArchiveC record(0, SYS_DECIMALS);
        if (record.Load())
            record.Read(distance, MOST_DISTANCE).Read(angle, MOST_ANGLE);
    }

    void Store() const
    {
        CPI::SystemArchiveC record(0, SYS_DECIMALS);
        UTL_CHECK(WriteRecord(record, VERSION, distance, angle));
    }
};

}  // namespace FWK

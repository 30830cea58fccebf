#pragma once

#include "SDI_Position.h"
#include "StringC.h"

namespace FWK {

// What the pages call the properties of a position.

StringC ClassText(SDI::PositionC::CoordinateClassEnumT coordinateClass);
/** Of a GNSS measurement with the satellite systems that it used, as far as they are known. */
StringC SubClassText(SDI::PositionC::CoordinateSubClassEnumT subClass, bool gps, bool glonass);
StringC InstrumentText(SDI::PositionC::InstrumentGroupKindT instrument);
/** How the coordinates came into the job. */
StringC SourceText(SDI::PositionC::CoordinateSourceEnumT source);

}  // namespace FWK

#pragma once

#include "CVT_Converter.h"
#include "ODM/Points.h"

#include <functional>

namespace FWK {

// What new and edited points have in common when they are stored. Writing needs a transaction.

/** Bit of the class in filters. */
unsigned long Bit(SDI::PositionC::CoordinateClassEnumT coordinateClass);
/** Several points of such a class can share an id. */
bool IsMeasured(SDI::PositionC::CoordinateClassEnumT coordinateClass);

/** Lists show a control point alone, and not the measurements of its id. */
void TellIfHidden(const StringC& id, const ODM::DbDatabaseC* job);
/** The total station stands on the point or took its direction from it. */
bool IsSetUpWith(const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job);

/** True for a height that would hide where the point of the id lies; the user was told what it needs. */
bool RefusesHeight(const SDI::PositionC& position, const SDI::PositionC& present);

/** Jobs keep places in the grid or as WGS84 latitude and longitude. Throws CVT::ErrorC. */
SDI::PositionC Storable(const SDI::PositionC& entered);
/** Takes the coordinates over, with what follows from them. False when the conversion failed; the user was
 * told why. */
bool Convert(SDI::PositionC& position, const std::function<SDI::PositionC()>& conversion);
/** A missing projection is told as any other reason here. */
void TellConversionError(const CVT::ErrorC& error);

}  // namespace FWK

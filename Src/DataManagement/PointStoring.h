#pragma once

#include "CVT_Converter.h"
#include "ODM/Points.h"

#include <functional>

namespace FWK {

// What new and edited points have in common when they are stored. Writing needs a transaction.

/** Bit of the class in filters. */
unsigned long Bit(SDI::PositionC::CoordinateClassEnumT coordinateClass);
/** Whether several points of this class can share an id, as measurements do. */
bool IsMeasured(SDI::PositionC::CoordinateClassEnumT coordinateClass);

/** How far from its control point an id was measured; empty when that is one place. */
StringC WayToMeasured(const StringC& id, const ODM::DbDatabaseC* job);
/** Tells the user when the id has a control point and measurements: lists show the control point alone. */
void TellIfHidden(const StringC& id, const ODM::DbDatabaseC* job);
/** Tells the user of a GNSS instrument that a point typed in the grid has no place yet, as the job has no
 * projection. Whoever types a list of control points first, such as for the grid of a site, hears it at the
 * first one only; in a job that began with points of the receiver each one is told. */
void TellIfNowhere(const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job);
/** Whether the total station stands on the point, or was oriented with it. */
bool IsSetUpWith(const ODM::DbTechnicalPointRefC& point, const ODM::DbDatabaseC* job);

/** True when only a height was entered that would hide the place where the point of this id lies, as without
 * a projection. The user was told what is missing. */
bool RefusesHeight(const SDI::PositionC& position, const SDI::PositionC& present);

/** Whether easting and northing look like latitude and longitude in degrees, as they do for an import: small,
 * with more decimals than anybody measures. */
bool MayBeDegrees(const SDI::PositionC& entered);
/** The entered position in a form that jobs keep: in the grid, or as latitude and longitude. Throws
 * CVT::ErrorC. */
SDI::PositionC Storable(const SDI::PositionC& entered);
/** Puts the converted coordinates into the position, with the quality and subclass that follow from them.
 * False when the conversion failed; the user was told why. */
bool Convert(SDI::PositionC& position, const std::function<SDI::PositionC()>& conversion);
/** Tells the user that a conversion has failed. A missing projection gets no message of its own here. */
void TellConversionError(const CVT::ErrorC& error);

}  // namespace FWK

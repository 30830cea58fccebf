#pragma once

#include "ODM/Points.h"
#include "SDI_Position.h"

namespace FWK {

/** Where a point came from. Auto points and the offset points beside them have their numbers in
 * SDI::PositionC, and programs have numbers of their own. */
using PointSourceT = SDI::PositionC::CoordinateSourceEnumT;

inline constexpr PointSourceT SOURCE_GNSS_SURVEY{50};
inline constexpr PointSourceT SOURCE_GNSS_INSTANTANEOUS{51};
inline constexpr PointSourceT SOURCE_TPS_SURVEY{80};
inline constexpr PointSourceT SOURCE_TYPED{140};
inline constexpr PointSourceT SOURCE_ASCII_IMPORT{150};
inline constexpr PointSourceT SOURCE_OTHER_IMPORT{151};
inline constexpr PointSourceT SOURCE_COPIED{154};

/** Whether the instrument logged the point by itself. */
constexpr bool IsAutoPoint(PointSourceT source)
{
    return source == SDI::PositionC::SOURCE_GNSS_AUTO_POINT ||
           source == SDI::PositionC::SOURCE_TPS_AUTO_POINT;
}

/** Whether the point was computed beside an auto point. */
constexpr bool IsOffsetPoint(PointSourceT source)
{
    using SDI::PositionC;
    return source == PositionC::SOURCE_GNSS_OFFSET_1 || source == PositionC::SOURCE_GNSS_OFFSET_2 ||
           source == PositionC::SOURCE_TPS_OFFSET_1 || source == PositionC::SOURCE_TPS_OFFSET_2;
}

/** Whether the receiver has measured the position without a fix. */
inline bool IsNotFixed(const SDI::PositionC& position)
{
    using SDI::PositionC;
    const auto kind = position.GetCoordinateSubClass();
    return position.GetCoordinateClass() == PositionC::CLASS_NAVIGATED ||
           kind == PositionC::SUBCLASS_GNSS_CODE || kind == PositionC::SUBCLASS_GNSS_FLOAT;
}

/** The auto point that the job has stored last; null when none is among its latest points. Needs a
 * transaction. */
ODM::DbTechnicalPointRefC LastAutoPoint(const ODM::DbDatabaseC* job);

}  // namespace FWK

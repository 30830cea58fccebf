#pragma once

#include "SDI_Measurement.h"

/** Survey mathematics. Azimuths clockwise from north, metres, radians. */
namespace MAT {

enum DistanceUnitT { DIST_METRE, DIST_KILOMETRE, DIST_US_MILE, DIST_US_FOOT, DIST_INT_FOOT };
enum AngleUnitT { ANGLE_RADIAN, ANGLE_GON, ANGLE_DEGREE, ANGLE_DMS, ANGLE_MIL };
/** These two choices have no effect: distances are always computed in the system of the first position. */
enum DistanceKindT { DISTANCE_GRID };
enum ComputeOnT { COMPUTE_ON_GRID };

/** What Inverse, Traverse and SamePosition answer. */
enum ResultT {
    IMPOSSIBLE = 0,
    PLACE_ONLY = 10,
    WITH_HEIGHT = 11,
    SAME_PLACE = 14,
    PLACE_DIFFERS = 15,
    HEIGHT_DIFFERS = 16
};

double ConvertDist(double value, DistanceUnitT target, DistanceUnitT source);
double ConvertAngle(double value, AngleUnitT target, AngleUnitT source);

/** Brings the angle into [low, high); false for what is no number. */
bool AdjustAngle(double& angle, double low = 0, double high = 6.28318530717958647692);

/** Turns a mathematical angle into an azimuth, and an azimuth into a mathematical
 * angle; from 0 to a full turn. */
double SwitchMathSurveyAngle(double angle);

/** With PLACE_ONLY heightDiff is 0 and says nothing: so between a typed height and one of the receiver while
 * there is no geoid model. */
int Inverse(double& azimuth, double& zenith, double& slope, double& horizontal, double& heightDiff,
            const SDI::PositionC& from, const SDI::PositionC& to, int distanceKind = 0, double = 0,
            double = 0, int computeOn = 0);
int Inverse(SDI::OptoMeasDataC& data, const SDI::PositionC& from, const SDI::PositionC& to,
            int distanceKind = 0, double = 0, int computeOn = 0);

int Traverse(SDI::PositionC& to, const SDI::PositionC& from, double distance, double azimuth, bool height,
             double heightDiff, int distanceKind = 0);
/** Computes the point that was measured from the station. Without a horizontal distance answers
 * 0 and leaves `to` unchanged. */
int Traverse(const SDI::PositionC& station, const SDI::OptoMeasDataC& data, SDI::PositionC& to,
             double correction, double instrumentHeight);

/** Answers 0, or 1 when the lines are parallel or cannot be brought into one system. A positive
 * offset moves a line to its right. */
int IntersectLineLine(SDI::PositionC& to, const SDI::PositionC& first, double azimuth1, double offset1,
                      const SDI::PositionC& second, double azimuth2, double offset2, double extension = 0,
                      int distanceKind = 0);

/** Compares two positions. The kind is a CQKindT and says whether place, height or both count. Tolerances
 * are in metres in every system. */
int SamePosition(const SDI::PositionC& a, const SDI::PositionC& b, int kind, int rule, double placeTolerance,
                 double heightTolerance);

/**
 * True when somebody has moved between two measured positions. Somebody who stands still also gets positions
 * that lie a centimetre apart, or a metre without corrections: only a distance clearly longer than the two
 * are uncertain counts as a way. The kind of quality says whether heights count.
 */
bool IsWay(const SDI::PositionC& from, const SDI::PositionC& to, SDI::PositionC::CQKindT kind);

/** Finds the place at the end of a geodesic. Returns 0. */
int GaussMB1(double latitude, double longitude, double azimuth, double distance, double semiMajorAxis,
             double flattening, double& toLatitude, double& toLongitude);

/** True when in the active grid ordinate 2 grows to the left of ordinate 1. */
bool IsLeftHandedSystem(const SDI::PositionC& position);

}  // namespace MAT

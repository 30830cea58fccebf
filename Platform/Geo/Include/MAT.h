#pragma once

#include "SDI_Measurement.h"

/** Survey mathematics. Azimuths clockwise from north, metres, radians. */
namespace MAT {

enum DistanceUnitT { DIST_METRE, DIST_KILOMETRE, DIST_US_MILE, DIST_US_FOOT, DIST_INT_FOOT };
enum AngleUnitT { ANGLE_RADIAN, ANGLE_GON, ANGLE_DEGREE, ANGLE_DMS, ANGLE_MIL };
/** Taken and without effect: distances are computed in the system of the first position. */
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

/** Between mathematical and survey angles, in a full turn. */
double SwitchMathSurveyAngle(double angle);

int Inverse(double& azimuth, double& zenith, double& slope, double& horizontal, double& heightDiff,
            const SDI::PositionC& from, const SDI::PositionC& to, int distanceKind = 0, double = 0,
            double = 0, int computeOn = 0);
int Inverse(SDI::OptoMeasDataC& data, const SDI::PositionC& from, const SDI::PositionC& to,
            int distanceKind = 0, double = 0, int computeOn = 0);

int Traverse(SDI::PositionC& to, const SDI::PositionC& from, double distance, double azimuth, bool height,
             double heightDiff, int distanceKind = 0);
/** From a measurement; 0 and `to` unchanged without a horizontal distance. */
int Traverse(const SDI::PositionC& station, const SDI::OptoMeasDataC& data, SDI::PositionC& to,
             double correction, double instrumentHeight);

/** 0 met, 1 parallel. A positive offset moves the line to its right. */
int IntersectLineLine(SDI::PositionC& to, const SDI::PositionC& first, double azimuth1, double offset1,
                      const SDI::PositionC& second, double azimuth2, double offset2, double extension = 0,
                      int distanceKind = 0);

/** Kind as PositionC::CalculateCQ; tolerances in metres in every system. */
int SamePosition(const SDI::PositionC& a, const SDI::PositionC& b, int kind, int rule, double placeTolerance,
                 double heightTolerance);

/**
 * Whether somebody went from one place to the other. Between two measurements of one who stands still there
 * is always a centimetre, or a metre without corrections: a way is clearly longer than both are uncertain.
 * The kind of quality says whether heights count.
 */
bool IsWay(const SDI::PositionC& from, const SDI::PositionC& to, SDI::PositionC::CQKindT kind);

/** Direct geodesic; 0 when done. */
int GaussMB1(double latitude, double longitude, double azimuth, double distance, double semiMajorAxis,
             double flattening, double& toLatitude, double& toLongitude);

/** In the active grid ordinate 2 grows to the left of ordinate 1. */
bool IsLeftHandedSystem(const SDI::PositionC& position);

}  // namespace MAT

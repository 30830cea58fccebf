#pragma once

#include "GMP_Geometry.h"
#include "ODM/Codes.h"
#include "ODM/Features.h"
#include "ODM/Points.h"
#include "ODM/TotalStation.h"

namespace FWK {

/**
 * Looks things up in a job and deletes them with all that belongs to them.
 *
 * Each operation runs in a transaction of its own, or joins the one that is active; then it throws a database
 * error on to its caller. A missing job, an empty id or a null reference finds nothing.
 *
 * What deletes is in Points/FWK_DBDeleting.cpp, the check of backsights in Points/FWK_UnknownBsPoint.cpp.
 */
class DBCommonFunctionsC {
public:
    /** A longer id is never found. */
    static constexpr int POINT_ID_LENGTH = 16;
    static constexpr unsigned long ALL_CLASSES = 255;

    // Look-ups

    /** The point that stands for all points of its id; an averaged one only while the job averages. */
    static ODM::DbTechnicalPointRefC GetMain(const StringC& pointId, const ODM::DbDatabaseC* job);

    /** The first point of the id in one of the classes (bits of MapCC2CCF); tells the user when there is one.
     */
    static ODM::DbTechnicalPointRefC CheckIfTechPointExistsRef(const StringC& pointId, unsigned long classes,
                                                               const ODM::DbDatabaseC* job, bool showMessage);
    static bool CheckIfTechPointExists(const StringC& pointId, unsigned long classes,
                                       const ODM::DbDatabaseC* job, bool showMessage);

    /** The line or area of the id; tells the user when there is one. */
    static ODM::DbFeatureRefC CheckIfFeatureExistsRef(const StringC& featureId, const ODM::DbDatabaseC* job,
                                                      bool showMessage);

    /** Whether anything of this kind carries a code. */
    static bool CheckCodeExists(const ODM::DbDatabaseC* job, ODM::DbCodeInstanceC::CodeOwnerTypeT ownerType);

    /** Empty for a point that is gone. */
    static StringC GetPointId(const ODM::DbTechnicalPointRefC& point);

    /** Only within a transaction of the caller; finds points marked deleted too. */
    static ODM::DbAbstractPointRefC GetAbstractPoint(const StringC& pointId, const ODM::DbDatabaseC* job);

    static ODM::DbCodeDescriptorRefC GetCodeDescriptor(const ODM::DbFeatureRefC& feature);
    static ODM::DbCodeDescriptorRefC GetCodeDescriptor(const ODM::DbTechnicalPointRefC& point);

    /**
     * A code by its code id or, byUniqueString, by the text that tells codes apart. With checkLinework line
     * and area codes are found only while linework is on. The unique id is 0 when nothing was found.
     */
    static ODM::DbCodeDescriptorRefC GetCode(const StringC& code,
                                             ODM::DbCodeDescriptorC::IntendedUseKindT intendedUse,
                                             bool byUniqueString, const ODM::DbDatabaseC* job,
                                             bool checkLinework, unsigned long* uniqueId = nullptr);

    static bool HasOptoInstrumentSetup(const ODM::DbDatabaseC* job);

    /** The first total-station measurement that gave the point, and whether there are more. */
    static bool GetOptoMeasurmentForTechPnt(const ODM::DbDatabaseC* job,
                                            const ODM::DbTechnicalPointRefC& point,
                                            ODM::DbOptoMeasurementRefC& measurement, SDI::OptoMeasDataC& data,
                                            bool& more);

    /** Bits of the filters for intended uses and coordinate classes. */
    static unsigned long MapCIU2CIUF(ODM::DbCodeDescriptorC::IntendedUseKindT intendedUse);
    static unsigned long MapCC2CCF(SDI::PositionC::CoordinateClassEnumT coordinateClass);

    // Deleting

    enum ObjectDeleteT {
        OD_Deleted = 0,
        /** It must not be deleted, or an error stopped it; the user was told. Nothing has changed. */
        OD_Refused = 1,
        OD_Declined = 2,
    };

    /**
     * Marks the point deleted, with what depends on it: its codes, averages, and for the station of a setup
     * the setup and its measurements. Without ask nothing but refusals is shown.
     */
    static ObjectDeleteT DeleteTechPoint(ODM::DbDatabaseC* job, const ODM::DbTechnicalPointRefC& point,
                                         bool ask);
    /** Closes an open line or area before. */
    static ObjectDeleteT DeleteLineArea(const ODM::DbDatabaseC* job, const ODM::DbFeatureRefC& feature);
    static ObjectDeleteT DeleteFreeCode(const ODM::DbDatabaseC* job, const ODM::DbFreeCodeRefC& freeCode);

    // Reference stations

    /**
     * Keeps the received reference station in the job: updates the record that matches, or makes one with its
     * point. pointId is the wanted id; with a uniqueId other than 0 a known station keeps its own. Afterwards
     * they are the ids of its point and of its record. False, and nothing has changed, after a database error
     * and for a station that does not know its place yet.
     */
    static bool ManageGpsReferenceStation(const SDI::PositionC& position,
                                          const ODM::DbGpsReferenceStationC& station, ODM::DbDatabaseC* job,
                                          StringC& pointId, unsigned long& uniqueId);

    /**
     * For a point that was just given coordinates: setups that wait for them can be oriented by it. The user
     * is asked at once, or when the running handler has returned; then they may look at the setups first.
     */
    static void CheckUnknownBacksightPoint(ODM::DbDatabaseC* job, const ODM::DbTechnicalPointRefC& point,
                                           bool atOnce);

    // Positions and geometry points

    static bool GetPosition(SDI::PositionC& position, const ODM::DbTechnicalPointRefC& point);

    /** Each height with whether the active coordinate system gives it; 0 when it does not. */
    static void GetHeightsOfPos(const SDI::PositionC& position, double& orthometric, bool& orthometricValid,
                                double& ellipsoidal, bool& ellipsoidalValid);
    static void GetHeightsOfGeoPoint(const GMP::Point3DC* point, double& orthometric, bool& orthometricValid,
                                     double& ellipsoidal, bool& ellipsoidalValid);

    /** The point from which the geometry point was made. */
    static ODM::DbTechnicalPointRefC GetTechPointRefFromPoint3DC(const GMP::Point3DC* point,
                                                                 const ODM::DbDatabaseC* job);

    /** Takes ordinates and reference system over; a missing ordinate becomes a quiet NaN. */
    static bool MapPosition2GeoPoint(const SDI::PositionC& position, GMP::Point3DC& point);
    /** The same; the vertex carries the unique id of the point. */
    static bool MapTechPoint2GeoPoint(const ODM::DbTechnicalPointRefC& techPoint, GMP::Point3DC& point);

    /** Converts a point that is to join the shape into the coordinate system of the shape. The first point
     * gives the shape its system. */
    static bool ProjectIntoShape(GMP::Point3DC& point, GMP::GeometryC& shape);

    /**
     * Converts the point's position to WGS84 latitude and longitude, or to the local grid. False when that
     * failed: the geometry point then has the position as it is stored.
     */
    static bool GetPoint3dFromTechPointRef(const ODM::DbTechnicalPointRefC& techPoint, GMP::Point3DC& point,
                                           SDI::CoordinateReferenceSystemC::GeodeticDatumKindT datum,
                                           bool showMessages);

    /** Lays the line or area through its points as they lie now; needs a transaction. */
    static void RebuildFeature(const ODM::DbFeatureRefC& feature, const ODM::DbDatabaseC* job);
};

/** The message for a kind of CVT::ErrorC. */
void TellWhyNotConverted(int errorKind);

}  // namespace FWK

#pragma once

#include "CVT_Converter.h"
#include "MAT.h"
#include "ODM/Fwd.h"

#include <functional>
#include <string>
#include <vector>

/**
 * Writes a job as a text file, the way a format file says:
 *
 *     # a comment
 *     [head]
 *     Job {job}, {date}
 *     [point]
 *     {id:-16}{east:12.3}{north:12.3}{height:9.3} {code}
 *
 * Blocks are written in their order, and the lines of a block once for each of its objects: those of the
 * point block for each point. Behind the colon of a field stand width and decimals; a negative width leaves
 * the blanks to the right. A missing value gives blanks, "{{" a brace.
 *
 * Blocks and their fields, lengths and angles in the units of the controller, lat and lon in degrees:
 *
 *     head, foot            job, description, creator, system, unit, angleunit, date, time (of the export);
 *                           all other blocks have these fields, too
 *     point                 id, code, class, cq, east, north, height, lat, lon, ellheight; station: from which
 *                           a total station has measured it; date and time when the point was stored
 *     line, area            id, code, length, area, points; date and time when the line or area was stored;
 *                           remark: what is wrong with its size, mostly blank
 *     vertex                the fields of a point; line: the id of the line or area; segment: whether a line,
 *                           arc or spline leads to the vertex
 *     freecode              code; date and time of the code
 *     attribute             name, value
 *     setup                 station, instrumentheight, orientation; remark: what its points do not fit, mostly
 *                           blank
 *     target, measurement   id, station, hz, v, slope, horizontal, heightdiff, reflector
 *
 * Some blocks belong to the block above them and are written for each of its objects: vertices to a line or
 * area, attributes to a point, line, area or free code, targets to the setup that they oriented. They have
 * the fields of that block, too. Free codes stand between the points, by time, when their block comes right
 * behind that of the points.
 *
 * Attributes can also stand in columns wherever there is a code, with their names in the head:
 *
 *     {attribute Width}     the attribute of this name
 *     {attribute *}         every attribute that a code of the job has, each in a column of its own
 *
 * The notes of a point count as its attributes "Note 1" to "Note 4". When only one measurement of each point
 * is written, it has the notes of all of them.
 *
 * With a geoid model the field "height" is orthometric, and blank for an ellipsoidal height outside the area
 * of the model.
 */
namespace PRF {

enum ResultT {
    PRF_OK = 0,
    /** The job cannot be read. */
    PRF_NO_JOB = 1,
    /** The file cannot be written, or the device did not take all of the text. */
    PRF_NOT_WRITTEN = 2,
    PRF_NO_FORMAT_FILE = 3,
    /** A line of the format file is wrong, such as one with an unknown field; the log has the line. */
    PRF_UNKNOWN_FIELD = 4,
    PRF_NO_BLOCK = 5,
    /** The file does not fit on its memory device. */
    PRF_NO_SPACE = 6,
    /** The function given to SetGoOn has stopped the export. */
    PRF_STOPPED = 7
};

class FormatFileC;
class JobReaderC;
class OutputC;

/** What the points of a line or area tell about it. */
struct DrawnByPointsT {
    /** The name of the code with which they have drawn it; empty when none has a code. */
    StringC code;
    /** That code as it stands at each point whose values can be those of the line or area, in their order. */
    std::vector<ODM::DbCodeInstanceRefC> atPoints;
};

using CodeByPointsT = std::function<DrawnByPointsT(const ODM::DbFeatureC&)>;
using RemarkT = std::function<StringC(const ODM::DbFeatureC&)>;
using SetupRemarkT = std::function<StringC(const ODM::DbOptoInstrumentSetupC&)>;

class ControllerC {
public:
    /** The coordinate system in which points are written. Without one, coordinates are blank unless the point
     * was stored in the system that the field wants. */
    void SetCoordSys(const CVT::TransformationSetC& set);
    /** The unit of lengths, metres unless set. */
    void SetLengthUnit(MAT::DistanceUnitT unit) { m_eUnit = unit; }
    /** Decimals of lengths for which the format file names none; 3 unless set. */
    void SetLengthDecimals(int decimals) { m_iLengthDecimals = decimals; }
    /** The unit of angles, degrees unless set. */
    void SetAngleUnit(MAT::AngleUnitT unit) { m_eAngleUnit = unit; }
    /** With true, the text goes behind what the file has already, not in its place. */
    void SetAppending(bool append) { m_bAppend = append; }
    /** Asked after each object whether to go on; `part` is the part of the points that is written, from 0 to
     * 1, and 0 in all other blocks. */
    void SetGoOn(std::function<bool(double part)> goOn) { m_fGoOn = std::move(goOn); }

    /** Asked for the code of a line or area that has none itself. It brings the attributes of the first point
     * that none of the others contradicts: a number that tells lines apart is often entered only there.
     * Without the function the fields stay blank. */
    void SetCodeByPoints(CodeByPointsT codeOf) { m_fCodeByPoints = std::move(codeOf); }
    /** Asked for the remark on a line or area. Without the function the field stays blank. */
    void SetRemark(RemarkT remarkOn) { m_fRemark = std::move(remarkOn); }
    /** The same for a setup of the total station. */
    void SetSetupRemark(SetupRemarkT remarkOn) { m_fSetupRemark = std::move(remarkOn); }

    /** Which points, lines and areas are written: without a filter all. The
     * caller keeps the filters alive. */
    void SetPointsFilter(const ODM::DbTechnicalPointFilterListC* filters) { m_poPoints = filters; }
    void SetLinesFilter(const ODM::DbFeatureFilterListC* filters) { m_poLines = filters; }
    void SetAreasFilter(const ODM::DbFeatureFilterListC* filters) { m_poAreas = filters; }
    /** With true, measurements that oriented a station stand only under its setup. */
    void SetExportSetupMeasOnlyInSetup(bool only) { m_bTargetsOnlyInSetup = only; }

    /**
     * Writes the job. Paths are those of the instrument. The file appears whole or not at all; after a
     * failure an older file is still there. Without an output file the text goes to the device that the
     * active configuration set has for it. `order` is that of the points.
     */
    ResultT Printf(const ODM::DbDatabaseC* job, const std::string& formatFile, const std::string& outputFile,
                   const ODM::DbTechnicalPointSortCriterionC* order = nullptr);

    /** Writes only what this run of an application has stored: its points, lines, areas and measurements. */
    ResultT Printf(const ODM::DbDatabaseC* job, const ODM::DbApplicationRefC& run,
                   const std::string& formatFile, const std::string& outputFile);

    unsigned long GetNumberOfExpPoints() const { return m_ulPoints; }
    /** Points whose coordinates are blank in the file, since the coordinate system does
     * not lead to the wanted ones. */
    unsigned long GetNumberWithoutPlace() const { return m_ulWithoutPlace; }
    /** Other points whose height is blank: they have none, or no geoid model leads to the wanted kind. */
    unsigned long GetNumberWithoutHeight() const { return m_ulWithoutHeight; }

    /** True when latitudes and longitudes are among the blank coordinates. */
    bool LacksLatitudes() const { return m_bLacksLatitudes; }
    /** True when some heights of a column count from sea level and others from the ellipsoid: there is no
     * geoid model to bring them together. */
    bool HasHeightsOfBothKinds() const { return m_bHeightsOfBothKinds; }
    /** True when all heights of a column count from the ellipsoid. */
    bool HasEllipsoidalHeights() const { return m_bEllipsoidalHeights; }

private:
    /** False when the function given to SetGoOn has stopped it. */
    bool write(const ODM::DbDatabaseC& job, const FormatFileC& format, OutputC& output,
               const JobReaderC& reader);

    CVT::ConverterC m_oConverter;
    StringC m_sSystem;
    MAT::DistanceUnitT m_eUnit = MAT::DIST_METRE;
    MAT::AngleUnitT m_eAngleUnit = MAT::ANGLE_DEGREE;
    int m_iLengthDecimals = 3;
    std::function<bool(double)> m_fGoOn;
    CodeByPointsT m_fCodeByPoints;
    RemarkT m_fRemark;
    SetupRemarkT m_fSetupRemark;
    const ODM::DbTechnicalPointFilterListC* m_poPoints = nullptr;
    const ODM::DbFeatureFilterListC* m_poLines = nullptr;
    const ODM::DbFeatureFilterListC* m_poAreas = nullptr;
    const ODM::DbApplicationRefC* m_poRun = nullptr;
    bool m_bTargetsOnlyInSetup = false;
    bool m_bAppend = false;
    unsigned long m_ulPoints = 0;
    unsigned long m_ulWithoutPlace = 0;
    unsigned long m_ulWithoutHeight = 0;
    bool m_bLacksLatitudes = false;
    bool m_bHeightsOfBothKinds = false;
    bool m_bEllipsoidalHeights = false;
};

}  // namespace PRF

#pragma once

#include "CVT_Converter.h"
#include "MAT.h"
#include "ODM/Fwd.h"

#include <functional>
#include <string>

/**
 * Writes a job as a text file, the way a format file says:
 *
 *     # a comment
 *     [head]
 *     Job {job}, {date}
 *     [point]
 *     {id:-16}{east:12.3}{north:12.3}{height:9.3} {code}
 *
 * The lines of a block are written once for each of its things, and the blocks in their order. Behind the
 * colon stand width and decimals, a negative width leaves the blanks to the right. A missing value gives
 * blanks, "{{" a brace.
 *
 * Blocks and their fields, lengths and angles in the units of the controller, lat and lon in degrees:
 *
 *     head, foot            (everywhere:) job, description, creator, system, unit, angleunit, date, time
 *     point                 id, code, class, cq, east, north, height, lat, lon, ellheight, its date and time
 *     line, area            id, code, length, area, points, its date and time
 *     vertex                of the line or area above it: as a point; line, the id of that one; segment, the
 *                           line, arc or spline to it
 *     freecode              code, its date and time; right behind the points it stands between them, by time
 *     attribute             of the point, line, area or free code above it: name, value
 *     setup                 station, instrumentheight, orientation
 *     target, measurement   id, station, hz, v, slope, horizontal, heightdiff, reflector
 *
 * What belongs to a block above it knows the fields of that one, too. Attributes can also stand in columns
 * wherever there is a code, with their names in the head:
 *
 *     {attribute Width}     the one of this name
 *     {attribute *}         each that a code of the job has, in a column of its own
 *
 * The notes of a point count as its attributes "Note 1" to "Note 4". Where only one point of each id is
 * written, it has those of all its measurements.
 *
 * With a geoid model all heights are orthometric, and blank where it does not reach. Targets belong to the
 * setup above them: what was measured to orient it.
 */
namespace PRF {

enum ResultT {
    PRF_OK = 0,
    /** The job cannot be read. */
    PRF_NO_JOB = 1,
    /** The file cannot be written, or the device did not take all of the text. */
    PRF_NOT_WRITTEN = 2,
    PRF_NO_FORMAT_FILE = 3,
    /** The format file has a block or field that there is not; the log tells which. */
    PRF_UNKNOWN_FIELD = 4,
    PRF_NO_BLOCK = 5,
    /** The file does not fit on its memory device. */
    PRF_NO_SPACE = 6,
    /** By who was asked whether to go on. */
    PRF_STOPPED = 7
};

class FormatFileC;
class JobReaderC;
class OutputC;

class ControllerC {
public:
    /** In which the points are written. Without one they are written as far as they have such coordinates. */
    void SetCoordSys(const CVT::TransformationSetC& set);
    /** Metres without. */
    void SetLengthUnit(MAT::DistanceUnitT unit) { m_eUnit = unit; }
    /** Where the format file does not say how many; 3 without. */
    void SetLengthDecimals(int decimals) { m_iLengthDecimals = decimals; }
    /** Degrees without. */
    void SetAngleUnit(MAT::AngleUnitT unit) { m_eAngleUnit = unit; }
    /** The text goes behind what the file has already, not in its place. */
    void SetAppending(bool append) { m_bAppend = append; }
    /** Asked now and then with the part of the points that is written, from 0 to 1. */
    void SetGoOn(std::function<bool(double part)> goOn) { m_fGoOn = std::move(goOn); }

    /** What is written of the points, lines and areas; all of them without a filter. Kept by the caller. */
    void SetPointsFilter(const ODM::DbTechnicalPointFilterListC* filters) { m_poPoints = filters; }
    void SetLinesFilter(const ODM::DbFeatureFilterListC* filters) { m_poLines = filters; }
    void SetAreasFilter(const ODM::DbFeatureFilterListC* filters) { m_poAreas = filters; }
    /** Measurements that oriented a station stand only under its setup. */
    void SetExportSetupMeasOnlyInSetup(bool only) { m_bTargetsOnlyInSetup = only; }

    /**
     * Paths are those of the instrument. The file appears whole or not at all; after a failure an older one
     * is still there. Without an output file the text goes to the device that the active configuration set
     * has for it. The order is that of the points.
     */
    ResultT Printf(const ODM::DbDatabaseC* job, const std::string& formatFile, const std::string& outputFile,
                   const ODM::DbTechnicalPointSortCriterionC* order = nullptr);

    /** Only what this run of an application stored: its points, lines, areas and measurements. */
    ResultT Printf(const ODM::DbDatabaseC* job, const ODM::DbApplicationRefC& run,
                   const std::string& formatFile, const std::string& outputFile);

    unsigned long GetNumberOfExpPoints() const { return m_ulPoints; }
    /** Points whose coordinates are blank in the file: the system has no way to those it wants. */
    unsigned long GetNumberWithoutPlace() const { return m_ulWithoutPlace; }
    /** Others whose height is blank: they have none, or no geoid model leads to the kind wanted. */
    unsigned long GetNumberWithoutHeight() const { return m_ulWithoutHeight; }

    /** Among the coordinates that are blank are latitudes and longitudes. */
    bool LacksLatitudes() const { return m_bLacksLatitudes; }
    /** In one column some heights count from sea level and others from the ellipsoid: there is no geoid model
     * to bring them together. */
    bool HasHeightsOfBothKinds() const { return m_bHeightsOfBothKinds; }

private:
    /** False when it was stopped. */
    bool write(const ODM::DbDatabaseC& job, const FormatFileC& format, OutputC& output,
               const JobReaderC& reader);

    CVT::ConverterC m_oConverter;
    StringC m_sSystem;
    MAT::DistanceUnitT m_eUnit = MAT::DIST_METRE;
    MAT::AngleUnitT m_eAngleUnit = MAT::ANGLE_DEGREE;
    int m_iLengthDecimals = 3;
    std::function<bool(double)> m_fGoOn;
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
};

}  // namespace PRF

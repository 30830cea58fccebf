#pragma once

#include "CVT_Converter.h"
#include "ODM/Fwd.h"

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
 * Blocks: head, point, foot. Fields everywhere: job, system, date, time. Of a point: id, code, class, cq,
 * east, north, height, lat, lon, ellheight, and its own date and time. Metres and degrees.
 */
namespace PRF {

enum ResultT {
    PRF_OK = 0,
    /** The job cannot be read. */
    PRF_NO_JOB = 1,
    PRF_NO_FORMAT_FILE = 3,
    /** The format file has a block or field that there is not; the log tells which. */
    PRF_UNKNOWN_FIELD = 4,
    PRF_NO_BLOCK = 5,
    PRF_NOT_WRITTEN = 6
};

class ControllerC {
public:
    /** In which the points are written. Without one they are written as far as they have such coordinates. */
    void SetCoordSys(const CVT::TransformationSetC& set);

    /**
     * Writes what one run of an application stored. Paths are those of the instrument. The file appears whole
     * or not at all; after a failure an older one is still there.
     */
    ResultT Printf(const ODM::DbDatabaseC* job, const ODM::DbApplicationRefC& run,
                   const std::string& formatFile, const std::string& outputFile);

    /** Writes the points that pass the filters, in this order. */
    ResultT Printf(const ODM::DbDatabaseC* job, const ODM::DbTechnicalPointFilterListC& filters,
                   const ODM::DbTechnicalPointSortCriterionC& order, const std::string& formatFile,
                   const std::string& outputFile);

    unsigned long GetNumberOfExpPoints() const { return m_ulPoints; }

private:
    /** Hands each point that is to be written to the function. */
    using PointsT = std::function<void(const std::function<void(const ODM::DbTechnicalPointC&)>&)>;
    ResultT write(const ODM::DbDatabaseC* job, const PointsT& points, const std::string& formatFile,
                  const std::string& outputFile);

    CVT::ConverterC m_oConverter;
    StringC m_sSystem;
    unsigned long m_ulPoints = 0;
};

}  // namespace PRF

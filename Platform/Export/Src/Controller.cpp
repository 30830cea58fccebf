#include "PRF_Controller.h"

#include "BSS_Files.h"
#include "CPI_Results.h"
#include "FormatFile.h"
#include "ODM/TotalStation.h"
#include "ODM/Transaction.h"
#include "UTL_Files.h"
#include "UTL_Log.h"

#include <fstream>

namespace PRF {

namespace {

/** An old file is replaced once the new one is complete. */
bool WriteFile(const std::string& path, const std::string& text)
{
    const std::string part = path + ".part";
    std::ofstream file(UTL::HostPath(part), std::ios::binary);
    file << text;
    file.close();
    if (file && BSS::HAL::PathMapC::renameFile(part, path, true) == CPI::RC_OK) {
        return true;
    }
    BSS::HAL::PathMapC::removeFile(part);
    return false;
}

}  // namespace

void ControllerC::SetCoordSys(const CVT::TransformationSetC& set)
{
    m_sSystem = set.GetName();
    try {
        m_oConverter.SetTransformationSet(set);
    } catch (const CVT::ErrorC& error) {
        // The rest of the system is ready; what needs the file stays blank.
        UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "%s", error.what());
    }
}

ResultT ControllerC::Printf(const ODM::DbDatabaseC* job, const ODM::DbApplicationRefC& run,
                            const std::string& formatFile, const std::string& outputFile)
{
    const auto ofRun = [&](const auto& write) {
        ODM::DbTechnicalPointIteratorC points;
        ODM::DbTechnicalPointExtentC(job).SetupIterator(points);
        for (; points.Not_done(); points.Advance()) {
            const auto point = points.GetElement();
            if (point->GetCreatorApplication() == run) {
                write(*point);
            }
        }
    };
    return write(job, ofRun, formatFile, outputFile);
}

ResultT ControllerC::Printf(const ODM::DbDatabaseC* job, const ODM::DbTechnicalPointFilterListC& filters,
                            const ODM::DbTechnicalPointSortCriterionC& order, const std::string& formatFile,
                            const std::string& outputFile)
{
    const auto filtered = [&](const auto& write) {
        ODM::DbTechnicalPointIteratorC points;
        ODM::DbTechnicalPointExtentC(job).Select(&filters, &order, points);
        for (; points.Not_done(); points.Advance()) {
            write(*points.GetElement());
        }
    };
    return write(job, filtered, formatFile, outputFile);
}

ResultT ControllerC::write(const ODM::DbDatabaseC* job, const PointsT& points, const std::string& formatFile,
                           const std::string& outputFile)
{
    m_ulPoints = 0;
    FormatFileC format;
    if (const ResultT result = format.Read(formatFile); result != PRF_OK) {
        return result;
    }
    StringC text;
    try {
        ODM::DbTransactionC reading;
        reading.Begin(false, true);
        for (const auto& block : format.GetBlocks()) {
            ThingT thing{*job, m_oConverter, m_sSystem};
            if (!IsBlockOfPoints(block.name)) {
                text += block.Write(thing);
                continue;
            }
            m_ulPoints = 0;
            points([&](const ODM::DbTechnicalPointC& point) {
                thing.point = &point;
                text += block.Write(thing);
                ++m_ulPoints;
            });
        }
    } catch (const ODM::DbErrorC& error) {
        UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "%s", error.GetErrorString());
        return PRF_NO_JOB;
    }
    return WriteFile(outputFile, text.ToNarrow()) ? PRF_OK : PRF_NOT_WRITTEN;
}

}  // namespace PRF

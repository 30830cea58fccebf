#include "PRF_Controller.h"

#include "BSS_Files.h"
#include "CCF_Devices.h"
#include "CCF_Items.h"
#include "CPI_Results.h"
#include "FormatFile.h"
#include "JobReader.h"
#include "ODM/Transaction.h"
#include "UTL_Files.h"
#include "UTL_Log.h"

namespace PRF {

namespace {

/** Beside an old file, which stays until the new one is complete. */
bool HasSpace(const std::string& path, size_t size)
{
    using namespace BSS::HAL;
    for (const int device : {MEM_INTERNAL, MEM_CARD, MEM_SYSTEM}) {
        std::uint64_t space = 0;
        if (path.starts_with(PathMapC::getRootPath(device)) &&
            MemDeviceControllerC().getAvailableSpace64(device, space) == CPI::RC_OK)
            return size <= space;
    }
    return true;
}

/** An old file is replaced once the new one is complete. */
ResultT WriteFile(const std::string& path, const std::string& text)
{
    if (!HasSpace(path, text.size()))
        return PRF_NO_SPACE;
    const std::string host = UTL::HostPath(path);
    return host.empty() || UTL::WriteFile(host, text) ? PRF_NOT_WRITTEN : PRF_OK;
}

/** To the device on the port that the configuration set has for exported points. */
ResultT SendToPort(const std::string& text)
{
    constexpr std::size_t BLOCK = 4096;
    CCF::ExportJobConfigC target;
    CCF::PortDeviceConfigC ports;
    if (target.get() != CPI::RC_OK || target.items.empty() || !target.items.front().useDevice ||
        ports.get() != CPI::RC_OK)
        return PRF_NOT_WRITTEN;
    const CCF::ITF::DeviceProxyPtrT device = ports.getDeviceOnPort(target.items.front().port);
    for (std::size_t sent = 0; device && sent < text.size(); sent += BLOCK) {
        const auto* const block = reinterpret_cast<const std::uint8_t*>(text.data() + sent);
        const auto count = static_cast<std::uint16_t>(std::min(BLOCK, text.size() - sent));
        if (device->sendCommand(block, count) != CPI::RC_OK)
            return PRF_NOT_WRITTEN;
    }
    return device ? PRF_OK : PRF_NOT_WRITTEN;
}

/** False when the job cannot be read. */
template <class Reading>
bool ReadJob(const Reading& reading)
{
    try {
        ODM::DbTransactionC transaction;
        transaction.Begin(false, true);
        reading();
        return true;
    } catch (const ODM::DbErrorC& error) {
        UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, "%s", error.GetErrorString());
        return false;
    }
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
    std::vector<unsigned long> stored;
    const bool isRead = ReadJob([&] {
        ODM::DbTechnicalPointIteratorC points;
        ODM::DbTechnicalPointExtentC(job).SetupIterator(points);
        for (; points.Not_done(); points.Advance())
            if (points.GetElement()->GetCreatorApplication() == run)
                stored.push_back(points.GetElement()->GetUniqueId());
    });
    if (!isRead)
        return PRF_NO_JOB;
    ODM::DbTechnicalPointFilterListC ofRun;
    ofRun.AppendFilter(ODM::ReferencesFilterC<ODM::DbTechnicalPointC>(stored));
    ControllerC controller(*this);
    controller.SetPointsFilter(&ofRun);
    const ResultT result = controller.Printf(job, formatFile, outputFile);
    m_ulPoints = controller.GetNumberOfExpPoints();
    m_ulWithoutPlace = controller.GetNumberWithoutPlace();
    return result;
}

ResultT ControllerC::Printf(const ODM::DbDatabaseC* job, const std::string& formatFile,
                            const std::string& outputFile, const ODM::DbTechnicalPointSortCriterionC* order)
{
    m_ulPoints = 0;
    m_ulWithoutPlace = 0;
    FormatFileC format;
    if (const ResultT result = format.Read(formatFile); result != PRF_OK)
        return result;
    StringC text;
    const ThingT all{*job, m_oConverter, m_sSystem, m_eUnit};
    const JobReaderC reader{{m_poPoints, order}, {m_poLines, m_poAreas}, m_bTargetsOnlyInSetup};
    const bool isRead = ReadJob([&] {
        for (const auto& block : format.GetBlocks()) {
            unsigned long written = 0;
            unsigned long lacking = 0;
            reader.ForEach(block.name->kind, all, [&](const ThingT& thing) {
                text += block.Write(thing);
                lacking += block.LacksPlace(thing);
                for (const auto& inner : block.inner)
                    reader.ForEach(inner.name->kind, thing,
                                   [&](const ThingT& part) { text += inner.Write(part); });
                ++written;
            });
            if (block.name->kind == BLOCK_POINT) {
                m_ulPoints = written;
                m_ulWithoutPlace = lacking;
            }
        }
    });
    if (!isRead)
        return PRF_NO_JOB;
    const std::string bytes = text.ToNarrow();
    return outputFile.empty() ? SendToPort(bytes) : WriteFile(outputFile, bytes);
}

}  // namespace PRF

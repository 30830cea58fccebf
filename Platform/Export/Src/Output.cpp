/*
 * Writes the exported text to a file or sends it to the device on a port; an empty path chooses
 * the port. A file grows under an unfinished name and replaces the older one only in finish(),
 * while a port sends each text at once and can't take it back. The constructors report no errors:
 * these show in the results of write() and finish().
 */
#include "Output.h"

#include "CCF_Devices.h"
#include "CCF_Items.h"
#include "CPI_Results.h"
#include "UTL_Files.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

namespace PRF {

namespace {

bool EndsWithinLine(const std::string& hostPath)
{
    // Seeking fails in an empty file, which therefore counts as ending with a whole line.
    std::ifstream file(hostPath, std::ios::binary);
    return file.seekg(-1, std::ios::end) && file.get() != '\n';
}

/** Writes a file. An older file of that name stays until the new one is complete. */
class FileC : public OutputC {
public:
    FileC(const std::string& path, bool append) : m_sPath(UTL::HostPath(path))
    {
        std::error_code error;
        const bool grows = append && std::filesystem::exists(m_sPath, error);
        if (grows)
            error = UTL::CopyFile(m_sPath, m_sPart);
        // After a failed copy the file stays closed, so that finish() fails instead of replacing
        // the older file by one without its old lines.
        if (!error)
            m_oFile.open(m_sPart, std::ios::binary | (grows ? std::ios::app : std::ios::trunc));
        if (grows && EndsWithinLine(m_sPart))
            m_oFile << "\r\n";
    }
    ~FileC() override
    {
        // Without a successful finish() the text is dropped here and the older file stays as it
        // was.
        m_oFile.close();
        UTL::Remove(m_sPart);
    }

private:
    ResultT write(const std::string& text) override
    {
        const UTL::StorageT state = UTL::GetStorageState(m_sPart, text.size());
        if (state == UTL::STORAGE_FULL)
            return PRF_NO_SPACE;
        return state == UTL::STORAGE_READY && m_oFile << text ? PRF_OK : PRF_NOT_WRITTEN;
    }

    ResultT finish() override
    {
        // Closing writes out what is still buffered, so the stream must be checked after it, not
        // before.
        m_oFile.close();
        return m_oFile && !UTL::Publish(m_sPart, m_sPath) ? PRF_OK : PRF_NOT_WRITTEN;
    }

    std::string m_sPath;
    // Made from m_sPath and so must be declared after it.
    std::string m_sPart = UTL::Unfinished(m_sPath);
    std::ofstream m_oFile;
};

/** True when an NTRIP caster is at the other end of the device: it sends corrections and takes no text. */
bool IsCaster(const CCF::ITF::DeviceProxyC& device)
{
    CCF::NtripConfigC casters;
    casters.get();
    return dynamic_cast<const CCF::ITF::CnnctDevProxyC*>(&device) &&
           casters[std::uint8_t(device.getPortNum())].casterType != CCF::NtripConfigItemC::CASTER_NONE;
}

class PortC : public OutputC {
public:
    PortC()
    {
        CCF::ExportJobConfigC target;
        CCF::PortDeviceConfigC ports;
        // Only the first item of the configuration counts. In all other cases the device stays
        // null, which write() and finish() treat like a lost connection.
        if (target.get() == CPI::RC_OK && !target.items.empty() && target.items.front().useDevice &&
            ports.get() == CPI::RC_OK)
            m_poDevice = ports.getDeviceOnPort(target.items.front().port);
        if (m_poDevice && IsCaster(*m_poDevice))
            m_poDevice = {};
    }

private:
    ResultT write(const std::string& text) override
    {
        constexpr std::size_t LONGEST = 4096;
        // The count must fit into 16 bits, so 10000 bytes go out as 4096, 4096 and 1808. The
        // connection is checked before each block, since it may break in between.
        for (std::size_t sent = 0; sent < text.size(); sent += LONGEST) {
            const auto* const block = reinterpret_cast<const std::uint8_t*>(text.data() + sent);
            const auto count = static_cast<std::uint16_t>(std::min(LONGEST, text.size() - sent));
            // A phone that is not connected would take the text for commands.
            if (!m_poDevice || !m_poDevice->isConnected() ||
                m_poDevice->sendCommand(block, count) != CPI::RC_OK)
                return PRF_NOT_WRITTEN;
        }
        return PRF_OK;
    }
    ResultT finish() override { return m_poDevice && m_poDevice->isConnected() ? PRF_OK : PRF_NOT_WRITTEN; }

    CCF::ITF::DeviceProxyPtrT m_poDevice;
};

}  // namespace

std::unique_ptr<OutputC> OutputC::Open(const std::string& path, bool append)
{
    if (path.empty())
        return std::make_unique<PortC>();
    return std::make_unique<FileC>(path, append);
}

}  // namespace PRF

#pragma once

#include <string>
#include <vector>

namespace BSS::ZIP {

/** An archive to make or to unpack. */
class ZipJobC {
public:
    enum KindT { KIND_PACK = 1, KIND_UNPACK = 2 };

    ZipJobC(KindT kind, const std::string& rootPath, const std::string& archivePath)
        : m_eKind(kind), m_sRootPath(rootPath), m_sArchivePath(archivePath)
    {
    }

    /** Adds a file from below the root folder. Its name in the archive is the path from there. */
    void AddFileToZip(const std::string& path) { m_asFiles.push_back(path); }

private:
    friend class ZipControllerC;

    KindT m_eKind;
    /** The folder that is packed from or unpacked into, with "\" at its end. */
    std::string m_sRootPath;
    std::string m_sArchivePath;
    std::vector<std::string> m_asFiles;
};

class ZipControllerC {
public:
    /**
     * Does the job at once; 0 is done. Packing replaces the archive, unpacking replaces the whole root
     * folder, either in one step at its end: after a failure all is as it was. An archive is refused when
     * there is no room for it, or when a name in it leads out of the root folder.
     */
    long CheckInNewJob(const ZipJobC& job);

private:
    static long pack(const ZipJobC& job);
    static long unpack(const ZipJobC& job);
};

}  // namespace BSS::ZIP

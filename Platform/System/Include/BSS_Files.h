#pragma once

#include "BSS_Task.h"
#include "BSS_Time.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace BSS::HAL {

enum MemDeviceType { MEM_INTERNAL = 0, MEM_CARD = 1, MEM_SYSTEM = 2, MEM_APPLICATION = 3, MEM_NONE = 255 };

/** The memory devices. Other numbers than those of the four devices answer false or RC_NA. */
class MemDeviceControllerC {
public:
    bool isAvailable(int device) const;
    bool isAvailableUnformatted(int device) const;

    /** Nobody holds a claim on the device. */
    bool isDeviceReleased(int device) const;

    long getSpace64(int device, std::uint64_t& bytes) const;
    long getAvailableSpace64(int device, std::uint64_t& bytes) const;

    /** As getAvailableSpace64, at most 4294967295. */
    long getAvailableSpace(int device, std::uint32_t& bytes) const;

    /** Free bytes above a reserve of 1 MB: 0 means that nothing more may be stored. */
    long getAvailableSpaceSecondLimit(int device, std::uint32_t& bytes) const;

    /** Claims are counted; each needs its release. */
    long claimDeviceAccess(int device);
    long releaseDeviceAccess(int device);
    long flush(int device);

    /** The device of the measurement job, or MEM_NONE. */
    void setActiveDevice(int device) { m_lActive = device; }
    int getActiveDevice() const { return m_lActive; }

    /** Event 0: card removed; any other: inserted. */
    TSK::SubjectC* getDeviceSubject();

    /** The free share changed: bit 1 card, bit 2 internal memory. */
    TSK::SubjectC* getSpaceSubject();

    /** Both: look again. */
    TSK::SubjectC* getCardChangeSubject();
    TSK::SubjectC* getCardStatusSubject();

    /** Event 0: the card is released; 1: in use. */
    TSK::SubjectC* getAccessStatusSubject();

private:
    int m_lActive = MEM_NONE;
};

/** What a file search found. */
struct FILEINFO {
    static constexpr unsigned DIRECTORY = 0x10;

    std::string name;
    unsigned attribute = 0;
    std::uint64_t size = 0;
    TIM::YmdhmsC created;
    TIM::YmdhmsC modified;
};

/** A running file search. */
class FileSearchC {
private:
    friend class PathMapC;
    std::vector<FILEINFO> m_aFound;
    std::size_t m_ulNext = 0;
};

/** File functions for instrument paths: "\" or "/", any letter case, never beyond their device. 0 is done. */
class PathMapC {
public:
    /** Roots, each with "\" at its end. */
    static const char* getInternalMemoryPath() { return "\\Internal\\"; }
    static const char* getCFCardPath() { return "\\Card\\"; }
    static const char* getTrueFFsPath() { return "\\System\\"; }
    static const char* getRamDiskPath() { return getTrueFFsPath(); }

    /** Root of a device by its number; empty for any other number. */
    static const char* getRootPath(int device);

    /** Scratch folder, emptied at every start. */
    static const char* getDRamDiskPath() { return "\\Temp\\"; }

    /** Size of the card in bytes. */
    static std::uint64_t getCFCardSpace();

    /** RC_NOTOK when it exists already. Makes missing folders above it too. */
    static long makeDir(const std::string& path);

    /** Removes the contents too. */
    static long removeDir(const std::string& path);

    /** A missing file is no error. */
    static long removeFile(const std::string& path);

    /** Both: without overwrite RC_NOTOK when the target exists. A target that is replaced is whole at any
     * moment. */
    static long renameFile(const std::string& from, const std::string& to, bool overwrite = false);
    static long copyFile(const std::string& from, const std::string& to, bool overwrite);

    static long setFileWriteable(const std::string& path);

    enum AccessT { ACCESS_FILE = 0, ACCESS_DIRECTORY = 10 };
    static long fileAccess(const std::string& path, int access);

    /** A path whose last part may hold "*" and "?"; "*.*" matches every name. Found are files and folders in
       the order of their names, letter case ignored. */
    static long findFirstFile(const std::string& pattern, FileSearchC& search, FILEINFO& found);
    static long findNextFile(FileSearchC& search, FILEINFO& found);

    /** Always allowed. */
    static long findClose(FileSearchC& search);

    struct PartsT {
        std::string directory;
        std::string name;
        std::string extension;
    };

    /** Folder with its separator, name without extension, extension without its dot. */
    static PartsT parseFilePath(const std::string& path);
};

}  // namespace BSS::HAL

namespace CDT {

using DeviceType = BSS::HAL::MemDeviceType;

namespace FIL {

enum PathIdT {
    PATH_CONFIG = 100,
    PATH_GEOID = 102,
    PATH_JOB = 105,
    PATH_COORDINATE_SYSTEMS = 106,
    PATH_CODELIST = 107,
    PATH_RSF = 109,
    PATH_CSCS = 113,
    PATH_APPLICATION = 119,
    PATH_LANGUAGE = 121,
    PATH_FORMAT = 123,
    PATH_PZ90 = 125,
    PATH_ZIP = 131,
    PATH_TRANSFER = 132,
    PATH_COORDINATE_SYSTEM_DATABASE = 155,
    PATH_GPS = 156,
    PATH_DATA = 157,
    PATH_RADIO = 159,
    PATH_SYSTEM = 200,
    PATH_DEBUG = 201
};

/** The folders of each device. */
class PathMapC {
public:
    /** Instrument path of the folder with "\" at its end; the folder exists then. RC_NA when the device is
       not there or the id has no folder; the path is then empty. */
    static long getPath(int device, int id, std::string& path);
    static long getPath(int device, int id, char* path, std::size_t size);

    template <std::size_t SIZE>
    static long getPath(int device, int id, char (&path)[SIZE])
    {
        return getPath(device, id, path, SIZE);
    }

    /** The id of the folder in which the instrument looks for files of this name, 0 when it has no use for
       them. Where that may be several, it is the one called like the folder in which the file comes. */
    static int findFolder(const std::string& file, const std::string& comesIn = {});

    /** Without a dot; empty when the id has none. */
    static const char* getFileExtension(int id);
};

}  // namespace FIL
}  // namespace CDT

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

    /** A device is claimed while a program or an open job uses it: the card should stay in then. Claims are
     * counted, so each needs its release. */
    long claimDeviceAccess(int device);
    long releaseDeviceAccess(int device);
    long flush(int device);

    /** The device of the measurement job, or MEM_NONE. */
    void setActiveDevice(int device) { m_lActive = device; }
    int getActiveDevice() const { return m_lActive; }

    /** Event 0: card removed; any other: inserted. */
    TSK::SubjectC* getDeviceSubject();

    /** Event when the free share of a device has changed: 1 card, 2 internal memory, 3 both. */
    TSK::SubjectC* getSpaceSubject();

    /** Both only say that the card may have changed: ask for its state again. */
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

/** File functions for instrument paths such as "\Card\Data\Site.txt". Separators are "\" or "/", letter case
 * does not matter, and no path leads out of its device. A long is 0 when the call is done. */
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

    /** RC_NOTOK when the folder exists already. Makes missing folders above it too. */
    static long makeDir(const std::string& path);

    /** Removes the contents too. */
    static long removeDir(const std::string& path);

    /** A missing file is no error. */
    static long removeFile(const std::string& path);

    /** Renaming and copying: RC_NOTOK when the target exists and overwrite is false. A loss of power leaves
     * the old target or the new one, never half a file. */
    static long renameFile(const std::string& from, const std::string& to, bool overwrite = false);
    static long copyFile(const std::string& from, const std::string& to, bool overwrite);

    static long setFileWriteable(const std::string& path);

    enum AccessT { ACCESS_FILE = 0, ACCESS_DIRECTORY = 10 };
    static long fileAccess(const std::string& path, int access);

    /** A path whose last part may hold "*" and "?"; "*.*" matches every name. Found are files and folders in
       the order of their names, letter case ignored. */
    static long findFirstFile(const std::string& pattern, FileSearchC& search, FILEINFO& found);
    static long findNextFile(FileSearchC& search, FILEINFO& found);

    /** Ends a search before its last file. It never fails, and a search that has ended does not need it. */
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

/** Where the instrument keeps which files: the folders of each device, by their PathIdT. */
class PathMapC {
public:
    /** Gives the instrument path of the folder, with "\" at its end, and makes the folder when it is missing.
     * RC_NA and an empty path when the device is not there or the id has no folder. */
    static long getPath(int device, int id, std::string& path);
    static long getPath(int device, int id, char* path, std::size_t size);

    template <std::size_t SIZE>
    static long getPath(int device, int id, char (&path)[SIZE])
    {
        return getPath(device, id, path, SIZE);
    }

    /** The id of the folder in which the instrument looks for files of this name; 0 when it has no use for
     * them. Some names belong into one of several folders: then `comesIn`, the name of the folder in which
     * the file arrives, decides. */
    static int findFolder(const std::string& file, const std::string& comesIn = {});

    /** Without a dot; empty when the id has none. */
    static const char* getFileExtension(int id);
};

}  // namespace FIL
}  // namespace CDT

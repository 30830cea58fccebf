#pragma once

#include "BSS_Files.h"
#include "UTL_Files.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <functional>
#include <string>

namespace SIM {

/** The memory devices: a folder of the host for each. */
class MemoryC {
public:
    static constexpr int DEVICES = 4;

    /** A built-in card is the only memory for jobs and data, and stays where it is. */
    explicit MemoryC(const std::string& dataDirectory, bool isCardBuiltIn = false);
    MemoryC(const MemoryC&) = delete;
    MemoryC& operator=(const MemoryC&) = delete;
    ~MemoryC();

    /** The files on the card cannot be reached from this moment on. */
    void pullCard();

    /** An unformatted card has to be formatted before its files can be reached. */
    void insertCard(bool formatted = true);

    /** Leaves so many bytes free on the device; what is stored later takes them. */
    void setSpace(int device, std::uint64_t bytes);

    bool isPresent(int device) const { return isDevice(device) && m_aDevices[device].present; }
    bool isUnformatted(int device) const { return isPresent(device) && !m_aDevices[device].formatted; }

    std::uint64_t size(int device) const { return m_aDevices[device].size; }
    std::uint64_t free(int device) const;
    /** The free share as it was a few seconds ago: counting it takes longer with each file. */
    int freePercent(int device) const { return std::max(m_aDevices[device].freePercent, 0); }

    /** Removes all files; the system memory keeps the default coordinate systems. When a loss of power breaks
     * this off, the next start finishes it. */
    bool format(int device);

    /** Removes what a loss of power has left of files that were being written. */
    void removeUnfinished();

    int claims(int device) const { return isDevice(device) ? m_aDevices[device].claims : 0; }

    /** Claims the device with 1, releases it with -1. False for a release without a claim. */
    bool claim(int device, int change);

    struct {
        BSS::TSK::SubjectC device, space, cardChange, cardStatus, access;
    } subjects;

    /** Called when a device has been formatted: brings back the files that came with the instrument, before
     * anybody looks for them. */
    std::function<void()> deliver;

private:
    struct DeviceT {
        const char* name;
        std::uint64_t size;
        /** Bytes that are taken although no file of ours has them, so that setSpace can fill a device. */
        std::uint64_t taken = 0;
        bool present = true;
        bool formatted = true;
        int claims = 0;
        /** The free share as it was announced last. */
        int freePercent = 100;
        /** Bytes that may still be written before the files on the device are counted again. */
        std::uint64_t unclaimed = 0;
    };

    static bool isDevice(int device) { return device >= 0 && device < DEVICES; }

    std::string folder(int device) const { return m_sDirectory + m_aDevices[device].name; }
    /** A file that exists while the device is being formatted. It lies on the device itself, because a card
     * may go on in another instrument. */
    std::string formattingMark(int device) const { return folder(device) + "/formatting.part"; }
    void finishFormatting(int device);
    bool empty(int device);
    std::uint64_t used(int device) const;
    std::string findRoot(const std::string& root) const;
    UTL::StorageT storageState(const std::string& file, std::uint64_t growth);
    void announceCard(bool inserted);
    void watchSpace();
    void announceSpace();

    std::string m_sDirectory;
    bool m_bCardBuiltIn;
    std::array<DeviceT, DEVICES> m_aDevices;
    unsigned long m_ulWatch = 0;
};

}  // namespace SIM

#pragma once

#include <filesystem>
#include <string>

/** Puts into the memory what a new instrument brings: the geoid model of the region in which it starts, and
 * formats for text files. A folder that is missing comes back. */
void deliverFiles(const std::filesystem::path& memory);

/**
 * Brings the formats for text files up to date with this version of the program: those that are new, and
 * those that are still as they were delivered before. What the user has changed or removed stays so. If it is
 * interrupted, it goes on at the next start.
 */
void renewFormats(const std::filesystem::path& delivered, const std::filesystem::path& folder);

/** The instrument's memory: the folder asked for, or a fresh one that goes with the program. */
class DataFolderC {
public:
    /** Throws std::runtime_error with a sentence for the user when nothing can be stored there. */
    explicit DataFolderC(const std::string& wanted);
    DataFolderC(const DataFolderC&) = delete;
    DataFolderC& operator=(const DataFolderC&) = delete;
    ~DataFolderC();

    const std::string& path() const { return m_sPath; }

private:
    void take();

    std::string m_sPath;
    bool m_bFresh;
    /** Held while the program runs, so that no second instrument writes into the same memory. */
    int m_iLock = -1;
};

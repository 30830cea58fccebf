#pragma once

#include <filesystem>
#include <string>

/** A new instrument brings the geoid model of the region in which it starts, and formats for text files. One
 * that lacks these folders gets them again. */
void deliverFiles(const std::filesystem::path& memory);

/**
 * Another version of the program may bring other formats: the folder gets those that are new, and those that
 * are still as they were delivered before. What the user has changed or removed stays so. Interrupted, it
 * goes on at the next start.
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

#pragma once

#include "BSS_Files.h"
#include "CPI_Results.h"

namespace CPI {

class FileInfoC {
public:
    const std::string& GetName() const { return m_oInfo.name; }
    unsigned long GetSize() const { return m_oInfo.size; }

    /** 16 is a directory. */
    unsigned GetAttribute() const { return m_oInfo.attribute; }

    /** Modified Julian dates in local time. */
    double GetCreationTime() const;
    double GetModificationTime() const;

private:
    friend class FileIteratorC;
    BSS::HAL::FILEINFO m_oInfo;
};

/** Walks a folder. "." and ".." come first. */
class FileIteratorC {
public:
    /** The last part of the mask may hold "*" and "?". RC_NA when nothing matches. */
    long FindFirst(const std::string& mask, FileInfoC& info);
    long FindNext(FileInfoC& info);

private:
    std::vector<BSS::HAL::FILEINFO> m_aFound;
    std::size_t m_ulNext = 0;
};

}  // namespace CPI

#include "Files/HostFile.h"

#include <fcntl.h>
#include <unistd.h>

#include <cstdio>
#include <filesystem>

#include "ODM/Transaction.h"

namespace ODM {

bool Exists(const std::string& hostPath)
{
    std::error_code error;
    return std::filesystem::exists(hostPath, error);
}

unsigned long SizeOf(const std::string& hostPath)
{
    std::error_code error;
    const auto size = std::filesystem::file_size(hostPath, error);
    return error ? 0 : size;
}

void Publish(const std::string& unfinished, const std::string& hostPath)
{
    // The journal of a lost file with this name would be played back into the new one.
    std::remove((hostPath + "-journal").c_str());
    std::error_code error;
    std::filesystem::rename(unfinished, hostPath, error);
    if (error)
        throw DbErrorC(DbErrorC::EK_Storage, error.message());
    const int directory = open(std::filesystem::path(hostPath).parent_path().c_str(), O_RDONLY | O_DIRECTORY);
    if (directory >= 0) {
        fsync(directory);
        close(directory);
    }
}

}  // namespace ODM

/*
 * Answers questions about host files without throwing on file system errors, which count as absent
 * or 0; only a failed publish throws, as EK_Storage.
 */
#include "Files/HostFile.h"

#include <filesystem>

#include "ODM/Transaction.h"
#include "UTL_Files.h"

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
    // On an error file_size gives the largest possible number, not 0.
    return error ? 0 : size;
}

void Publish(const std::string& unfinished, const std::string& hostPath)
{
    if (const std::error_code error = UTL::Publish(unfinished, hostPath))
        throw DbErrorC(DbErrorC::EK_Storage, error.message());
}

}  // namespace ODM

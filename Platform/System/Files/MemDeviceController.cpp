/*
 * Answers questions about the memory devices by asking the simulated instrument's memory anew in
 * each call, so no state of a device is kept here. Sizes are given only for devices that are
 * present and formatted; otherwise the result is RC_NA and the caller's variable stays untouched.
 * The 32-bit calls build on the 64-bit one and limit its value. Observers get pointers to subjects
 * that belong to the memory object, so they must not delete them.
 */
#include "BSS_Files.h"

#include "CPI_Results.h"
#include "SIM_Instrument.h"
#include "SIM_Memory.h"

#include <algorithm>
#include <limits>

namespace BSS::HAL {

namespace {

constexpr std::uint64_t RESERVE = 1 << 20;

SIM::MemoryC& memory() { return SIM::InstrumentC::Instance().memory(); }

// Limits instead of wrapping: 5368709120 free bytes become 4294967295, where a plain conversion
// would leave 1073741824.
std::uint32_t cut(std::uint64_t bytes)
{
    return std::min<std::uint64_t>(bytes, std::numeric_limits<std::uint32_t>::max());
}

}  // namespace

bool MemDeviceControllerC::isAvailable(int device) const
{
    // An unformatted device can be present, but has no usable space and so does not count as
    // available.
    return memory().isPresent(device) && !memory().isUnformatted(device);
}

bool MemDeviceControllerC::isAvailableUnformatted(int device) const { return memory().isUnformatted(device); }

bool MemDeviceControllerC::isDeviceReleased(int device) const { return memory().claims(device) == 0; }

long MemDeviceControllerC::getSpace64(int device, std::uint64_t& bytes) const
{
    if (!isAvailable(device))
        return CPI::RC_NA;
    bytes = memory().size(device);
    return RC_OK;
}

long MemDeviceControllerC::getAvailableSpace64(int device, std::uint64_t& bytes) const
{
    if (!isAvailable(device))
        return CPI::RC_NA;
    bytes = memory().free(device);
    return RC_OK;
}

long MemDeviceControllerC::getAvailableSpace(int device, std::uint32_t& bytes) const
{
    std::uint64_t free = 0;
    const long result = getAvailableSpace64(device, free);
    if (result == RC_OK)
        bytes = cut(free);
    return result;
}

long MemDeviceControllerC::getAvailableSpaceSecondLimit(int device, std::uint32_t& bytes) const
{
    std::uint64_t free = 0;
    const long result = getAvailableSpace64(device, free);
    // Subtracting at most `free` keeps the unsigned value from wrapping below 0: 300000 free bytes
    // give 0, and 5242880 give 4194304. The reserve comes off before the cut, so large devices
    // still report the full 32-bit limit.
    if (result == RC_OK)
        bytes = cut(free - std::min(free, RESERVE));
    return result;
}

long MemDeviceControllerC::claimDeviceAccess(int device)
{
    // Claim and release are the same call with +1 and -1; isDeviceReleased answers true once the
    // count is back at 0.
    return memory().claim(device, 1) ? RC_OK : CPI::RC_NA;
}

long MemDeviceControllerC::releaseDeviceAccess(int device)
{
    return memory().claim(device, -1) ? RC_OK : CPI::RC_NA;
}

long MemDeviceControllerC::flush(int device) { return isAvailable(device) ? RC_OK : CPI::RC_NA; }

TSK::SubjectC* MemDeviceControllerC::getDeviceSubject() { return &memory().subjects.device; }

TSK::SubjectC* MemDeviceControllerC::getSpaceSubject() { return &memory().subjects.space; }

TSK::SubjectC* MemDeviceControllerC::getCardChangeSubject() { return &memory().subjects.cardChange; }

TSK::SubjectC* MemDeviceControllerC::getCardStatusSubject() { return &memory().subjects.cardStatus; }

TSK::SubjectC* MemDeviceControllerC::getAccessStatusSubject() { return &memory().subjects.access; }

}  // namespace BSS::HAL

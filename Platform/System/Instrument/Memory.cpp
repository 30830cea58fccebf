/*
 * Simulates the storage devices as folders below the data directory, each with a limited size.
 * Hooks given to the file functions translate device names to folders and decide whether a file
 * may grow. Card changes, claims and free space are announced through subjects, and a repeating
 * call on the queue looks for changes in space. Formatting leaves a mark until it is finished, so
 * that it can be completed after a loss of power.
 */
#include "SIM_Memory.h"

#include "UTL_Clock.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

namespace fs = std::filesystem;

namespace SIM {

namespace {

constexpr std::uint64_t MEGABYTE = 1 << 20;
constexpr int WATCH_PERIOD = 5000;
/** Space is given out in pieces of this size: a smaller rest holds nothing. */
constexpr std::uint64_t CLUSTER = 4096;
/** Stands for the free percentage when not a byte is left: 0 percent may still be some. */
constexpr int FULL = -1;

constexpr char SCRATCH_FOLDER[] = "Temp";

std::uint64_t sizeOf(const fs::path& folder)
{
    std::uint64_t size = 0;
    std::error_code error;
    for (fs::recursive_directory_iterator file(folder, error), end; !error && file != end;
         file.increment(error)) {
        // Has its own error code, so that a file deleted during the count does not end the loop.
        // Its size would be reported as the largest possible number, hence the 0 below.
        std::error_code vanished;
        if (file->is_regular_file(vanished)) {
            const std::uint64_t bytes = file->file_size(vanished);
            size += vanished ? 0 : bytes;
        }
    }
    return size;
}

std::string lowerCase(std::string text)
{
    // std::tolower is undefined for negative values, so each character goes in as unsigned.
    std::ranges::transform(text, text.begin(), [](unsigned char c) { return std::tolower(c); });
    return text;
}

}  // namespace

MemoryC::MemoryC(const std::string& dataDirectory, bool isCardBuiltIn)
    : m_sDirectory(fs::weakly_canonical(dataDirectory).string() + "/"),
      m_bCardBuiltIn(isCardBuiltIn), m_aDevices{{{"Internal", 512 * MEGABYTE},
                                                 {"Card", 512 * MEGABYTE},
                                                 {"System", 64 * MEGABYTE},
                                                 {"Application", 128 * MEGABYTE}}}
{
    fs::remove_all(m_sDirectory + SCRATCH_FOLDER);
    fs::create_directories(m_sDirectory + SCRATCH_FOLDER);
    // With a built-in card there is no separate internal memory.
    m_aDevices[BSS::HAL::MEM_INTERNAL].present = !isCardBuiltIn;
    for (int device = 0; device < DEVICES; ++device) {
        if (!isPresent(device))
            continue;
        fs::create_directories(folder(device));
        finishFormatting(device);
    }
    // Both hooks keep a pointer to this object, so the destructor has to replace them and cancel
    // the waiting call.
    UTL::SetRoots([this](const std::string& root) { return findRoot(root); });
    UTL::SetStorageState(
        [this](const std::string& file, std::uint64_t growth) { return storageState(file, growth); });
    announceSpace();
    watchSpace();
}

MemoryC::~MemoryC()
{
    UTL::CallQueueC::Cancel(m_ulWatch);
    UTL::SetRoots([](const std::string&) { return std::string(); });
    UTL::SetStorageState(nullptr);
}

void MemoryC::pullCard()
{
    if (m_aDevices[BSS::HAL::MEM_CARD].present && !m_bCardBuiltIn) {
        m_aDevices[BSS::HAL::MEM_CARD].present = false;
        announceCard(false);
    }
}

void MemoryC::insertCard(bool formatted)
{
    DeviceT& card = m_aDevices[BSS::HAL::MEM_CARD];
    if (!card.present) {
        card.present = true;
        card.formatted = formatted;
        // The card may come from an instrument that lost its power while it formatted the card or wrote
        // files.
        finishFormatting(BSS::HAL::MEM_CARD);
        UTL::RemoveUnfinished(folder(BSS::HAL::MEM_CARD));
        announceCard(true);
    }
}

void MemoryC::setSpace(int device, std::uint64_t bytes)
{
    DeviceT& changed = m_aDevices[device];
    // Free space is set by pretending that the rest is taken. With 512 MB in size and 100 MB used,
    // asking for 50 gives needed = 150 and taken = 362. Asking for 600 makes the device grow to
    // 700 MB with nothing taken, and it keeps that size.
    const std::uint64_t needed = used(device) + bytes;
    changed.size = std::max(changed.size, needed);
    changed.taken = changed.size - needed;
    announceSpace();
}

std::uint64_t MemoryC::free(int device) const
{
    const std::uint64_t full = used(device) + m_aDevices[device].taken;
    // The minimum keeps the unsigned difference from wrapping round when more is stored than the
    // device holds.
    const std::uint64_t rest = m_aDevices[device].size - std::min(full, m_aDevices[device].size);
    // The devices are folders of the host, so its disk limits them, too.
    std::error_code error;
    // If the host cannot tell its space, available is the largest possible number and the device's
    // own rest decides.
    const std::uint64_t left = std::min<std::uint64_t>(rest, fs::space(folder(device), error).available);
    return left < CLUSTER ? 0 : left;
}

bool MemoryC::format(int device)
{
    // The mark is created and flushed before anything is deleted: if the power fails in between,
    // finishFormatting finds it and empties the device again.
    if (!isPresent(device) || !std::ofstream(formattingMark(device)) || UTL::Flush(folder(device)))
        return false;
    const bool done = empty(device);
    m_aDevices[device].formatted = true;
    // Space set aside by setSpace is given back, too.
    m_aDevices[device].taken = 0;
    if (deliver)
        deliver();
    announceSpace();
    return done;
}

void MemoryC::removeUnfinished()
{
    for (int device = 0; device < DEVICES; ++device)
        UTL::RemoveUnfinished(folder(device));
}

void MemoryC::finishFormatting(int device)
{
    if (fs::exists(formattingMark(device)))
        empty(device);
}

bool MemoryC::empty(int device)
{
    bool done = true;
    // Inside this method the name means the lambda, not the method. It spares the mark as well as
    // one chosen path, and goes on after a failure, which only done remembers.
    const auto empty = [&, mark = formattingMark(device)](const fs::path& folder, const fs::path& kept) {
        std::error_code error;
        for (const std::string& path : UTL::ListFolder(folder))
            if (path != kept && path != mark) {
                fs::remove_all(path, error);
                done = done && !error;
            }
    };
    const fs::path root = folder(device);
    // The system device keeps JDF and, within it, Default; everything else goes. On other devices
    // the path is empty and nothing but the mark is spared.
    const fs::path jobs = device == BSS::HAL::MEM_SYSTEM ? root / "JDF" : fs::path();
    empty(root, jobs);
    if (!jobs.empty())
        empty(jobs, jobs / "Default");
    // The deletions are flushed before the mark goes, so that it does not vanish ahead of them.
    UTL::Flush(root);
    // While the mark stays, the next start empties the device again.
    return !UTL::Remove(formattingMark(device)) && done;
}

bool MemoryC::claim(int device, int change)
{
    // Claims are counted, and a change that would bring the count below zero is refused as a
    // whole.
    if (!isDevice(device) || m_aDevices[device].claims + change < 0)
        return false;
    const bool before = m_aDevices[device].claims;
    m_aDevices[device].claims += change;
    const bool after = m_aDevices[device].claims;
    // Listeners hear only of the first claim and the last release: going from 1 to 2 is silent,
    // from 1 to 0 notifies false.
    if (device == BSS::HAL::MEM_CARD && before != after)
        subjects.access.notify(after);
    return true;
}

std::uint64_t MemoryC::used(int device) const { return sizeOf(folder(device)); }

// The name must arrive in lower case. An unknown name and a device that is absent or unformatted
// both give an empty string.
std::string MemoryC::findRoot(const std::string& root) const
{
    if (root == lowerCase(SCRATCH_FOLDER))
        return m_sDirectory + SCRATCH_FOLDER;
    for (int device = 0; device < DEVICES; ++device)
        if (root == lowerCase(m_aDevices[device].name))
            return isPresent(device) && !isUnformatted(device) ? folder(device) : std::string();
    return {};
}

UTL::StorageT MemoryC::storageState(const std::string& file, std::uint64_t growth)
{
    for (int device = 0; device < DEVICES; ++device) {
        DeviceT& concerned = m_aDevices[device];
        // The slash keeps a folder whose name merely begins like the device's from matching.
        if (!file.starts_with(folder(device) + "/"))
            continue;
        if (!concerned.present)
            return UTL::STORAGE_GONE;
        // Measuring walks through the whole folder, so the result is used up before it is measured
        // again. With 10000 bytes free, a growth of 1000 leaves 9000 unclaimed, and the next 1000
        // needs no measuring.
        if (growth > concerned.unclaimed)
            concerned.unclaimed = free(device);
        if (growth > concerned.unclaimed)
            return UTL::STORAGE_FULL;
        concerned.unclaimed -= growth;
        break;
    }
    return UTL::STORAGE_READY;
}

void MemoryC::announceCard(bool inserted)
{
    subjects.device.notify(inserted);
    subjects.cardChange.notify(inserted);
    subjects.cardStatus.notify(inserted);
}

void MemoryC::watchSpace()
{
    // Each call posts the next one and renews m_ulWatch, so the destructor cancels the one that is
    // still waiting.
    m_ulWatch = UTL::CallQueueC::PostAt(UTL::ClockC::Ticks() + WATCH_PERIOD, [this] {
        announceSpace();
        watchSpace();
    });
}

void MemoryC::announceSpace()
{
    for (DeviceT& device : m_aDevices)
        device.unclaimed = 0;
    unsigned short changed = 0;
    for (const auto& [device, bit] :
         {std::pair(BSS::HAL::MEM_CARD, 1), std::pair(BSS::HAL::MEM_INTERNAL, 2)}) {
        const std::uint64_t left = free(device);
        // Whole percents are rounded down: 5 MB of 512 give 500 / 512 = 0. The separate value for
        // a full device makes the step from there to nothing left count as a change.
        const int percent = left ? left * 100 / m_aDevices[device].size : FULL;
        if (isPresent(device) && percent != m_aDevices[device].freePercent) {
            m_aDevices[device].freePercent = percent;
            changed |= bit;
        }
    }
    // The bits tell which devices changed: 1 for the card, 2 for the internal memory, 3 for both.
    // Without a change nobody is notified.
    if (changed) {
        subjects.space.notify(changed);
        subjects.cardStatus.notify(changed);
    }
}

}  // namespace SIM

/*
 * Keeps the waiting points of all jobs as one list in a single system record, written as
 * hexadecimal text. Nothing stays in memory between calls: each loads the whole list, and a change
 * stores it whole again.
 */
#include "WaitingPoints.h"

#include "Framework/FWK_ArchiveRecords.h"

#include "API_Bytes.h"
#include "CPI_Archive.h"
#include "UTL_Log.h"

#include <charconv>

namespace GPM {

namespace {

constexpr int HEX = 16;

struct PointsT {
    std::vector<WaitingPointT> points;

    template <class Visitor>
    void visit(Visitor& visitor)
    {
        visitor(points);
    }
};

/** Records hold texts. */
std::string ToText(const std::string& bytes)
{
    std::string text;
    for (const char byte : bytes) {
        char digits[3];
        // Two digits and the closing zero fill the buffer. Without the cast a negative char would
        // be widened: E9 would print as ffffffe9 and be cut to ff.
        std::snprintf(digits, sizeof digits, "%02x", static_cast<unsigned char>(byte));
        text += digits;
    }
    return text;
}

std::string FromText(const std::string& text)
{
    std::string bytes;
    // Takes pairs of digits, so 0a gives 10. A single digit at the end is dropped.
    for (size_t i = 0; i + 1 < text.size(); i += 2) {
        unsigned char byte = 0;
        std::from_chars(text.data() + i, text.data() + i + 2, byte, HEX);
        bytes += static_cast<char>(byte);
    }
    return bytes;
}

PointsT Load()
{
    CPI::SystemArchiveC record(0, FWK::SYS_WAITING_POINTS);
    StringC text;
    PointsT waiting;
    // Without a record the list is empty, which is no error.
    if (record.Load()) {
        record >> text;
        UTL_CHECK(API::FromBytes(FromText(text.ToNarrow()), waiting));
    }
    return waiting;
}

void Store(const PointsT& waiting)
{
    CPI::SystemArchiveC record(0, FWK::SYS_WAITING_POINTS);
    record << StringC(ToText(API::ToBytes(waiting)));
    UTL_CHECK(record.Store());
}

}  // namespace

std::optional<WaitingPointT> FindWaitingPoint(const std::string& job)
{
    const PointsT waiting = Load();
    const auto found = std::ranges::find(waiting.points, job, &WaitingPointT::job);
    return found == waiting.points.end() ? std::nullopt : std::optional(*found);
}

void KeepWaitingPoint(const WaitingPointT& point)
{
    PointsT waiting = Load();
    // Removed before the new one is added, so that a job has one point at most.
    std::erase_if(waiting.points, [&](const WaitingPointT& other) { return other.job == point.job; });
    waiting.points.push_back(point);
    Store(waiting);
}

void ForgetWaitingPoint(const std::string& job)
{
    PointsT waiting = Load();
    // The record is written only if a point was removed.
    if (std::erase_if(waiting.points, [&](const WaitingPointT& point) { return point.job == job; }) > 0)
        Store(waiting);
}

}  // namespace GPM

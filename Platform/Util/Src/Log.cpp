/*
 * Collects the log messages of the process and writes them to one file. Write builds the text with
 * UTC time, category and source place, then hands it to FileC::add, which writes it if a file is
 * open and queues it otherwise. Open writes the queue out; after Cleanup new lines are queued
 * again. Failed checks are also kept in memory, with or without an open file, and one mutex guards
 * the whole state.
 */
#include "UTL_Log.h"

#include <chrono>
#include <cstdio>
#include <ctime>
#include <deque>
#include <filesystem>
#include <fstream>
#include <mutex>

#include "Encoding.h"

namespace UTL {

namespace {

constexpr size_t MOST_BYTES = 2 * 1024 * 1024;
constexpr size_t MOST_EARLY_LINES = 10000;

class FileC {
public:
    static FileC& instance()
    {
        // Never destroyed: libraries log while they unload.
        static FileC& s_file = *new FileC;
        return s_file;
    }

    bool open(const std::string& file)
    {
        std::lock_guard lock(m_oMutex);
        m_sFile = file;
        m_oStream.close();
        m_oStream.clear();
        m_oStream.open(file, std::ios::app | std::ios::binary);
        // The exchange leaves the queue empty, so a later open does not write the same lines
        // again.
        for (const std::string& line : std::exchange(m_oEarly, {}))
            write(line);
        return m_oStream.is_open();
    }

    void close()
    {
        std::lock_guard lock(m_oMutex);
        m_oStream.close();
    }

    void add(const std::string& line, bool failed)
    {
        std::lock_guard lock(m_oMutex);
        if (failed)
            m_vFailed.push_back(line);
        if (m_oStream.is_open()) {
            write(line);
            return;
        }
        m_oEarly.push_back(line);
        // Past 10000 waiting lines the oldest one goes, so the queue holds the latest.
        if (m_oEarly.size() > MOST_EARLY_LINES)
            m_oEarly.pop_front();
    }

    std::vector<std::string> failed()
    {
        std::lock_guard lock(m_oMutex);
        return m_vFailed;
    }

private:
    // The caller holds the mutex, which must not be locked a second time here. The flush hands
    // each line to the system at once, so that it outlives a crash of the process.
    void write(const std::string& line)
    {
        m_oStream << line << '\n' << std::flush;
        // tellp() gives -1 on a failed stream. Without the max the cast would turn that into a
        // huge size and start a change of files.
        if (static_cast<size_t>(std::max<std::streamoff>(m_oStream.tellp(), 0)) < MOST_BYTES)
            return;
        std::error_code error;
        m_oStream.close();
        // Takes the place of an earlier .old file, so the log does not grow beyond two files. An
        // error does not throw; the file is then emptied all the same.
        std::filesystem::rename(m_sFile, m_sFile + ".old", error);
        m_oStream.open(m_sFile, std::ios::trunc | std::ios::binary);
    }

    std::mutex m_oMutex;
    std::string m_sFile;
    std::ofstream m_oStream;
    std::deque<std::string> m_oEarly;
    std::vector<std::string> m_vFailed;
};

std::string timeNow()
{
    const auto now = std::chrono::system_clock::now();
    const std::time_t seconds = std::chrono::system_clock::to_time_t(now);
    const auto part =
        std::chrono::duration_cast<std::chrono::milliseconds>(now.time_since_epoch()).count() % 1000;
    std::tm utc{};
    gmtime_r(&seconds, &utc);
    char day[32];
    std::strftime(day, sizeof day, "%Y-%m-%d %H:%M:%S", &utc);
    char text[48];
    std::snprintf(text, sizeof text, "%s.%03d", day, static_cast<int>(part));
    return text;
}

}  // namespace

bool LogManagementC::Open(const std::string& file) { return FileC::instance().open(file); }

void LogManagementC::Cleanup() { FileC::instance().close(); }

std::vector<std::string> LogManagementC::FailedChecks() { return FileC::instance().failed(); }

void LogManagementC::Write(const char* source, int line, unsigned long category, const std::wstring& text)
{
    std::string message = ToUtf8(text);
    // FileC::write adds the line end itself; one more from the caller would leave an empty line.
    while (!message.empty() && message.back() == '\n')
        message.pop_back();
    const std::string place = std::filesystem::path(source).filename().string() + ":" + std::to_string(line);
    FileC::instance().add(timeNow() + " " + std::to_string(category) + " " + place + " " + message,
                          category == LOG_FAILED_CHECK);
}

bool Check(bool holds, const char* expression, const char* source, int line)
{
    if (!holds)
        LogManagementC::Log(source, line, LOG_FAILED_CHECK, L"Assert with Expression: '%s'\n", expression);
    return holds;
}

}  // namespace UTL

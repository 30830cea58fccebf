#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <string>

#include "StringC.h"
#include "UTL_Log.h"
#include "UTL_Text.h"

/** Writes a text as the message of a failed comparison shows it. */
inline void PrintTo(const StringC& text, std::ostream* stream) { *stream << '"' << text.ToNarrow() << '"'; }

/** What the tests of every room share. */
namespace UTL {

/** A folder of its own below the system's temporary one; it goes with the object. */
class TemporaryFolderC {
public:
    TemporaryFolderC()
    {
        std::string name = (std::filesystem::temp_directory_path() / "instrument-XXXXXX").string();
        m_sPath = mkdtemp(name.data());
    }
    TemporaryFolderC(const TemporaryFolderC&) = delete;
    TemporaryFolderC& operator=(const TemporaryFolderC&) = delete;
    ~TemporaryFolderC()
    {
        std::error_code error;
        std::filesystem::remove_all(m_sPath, error);
    }

    const std::string& path() const { return m_sPath; }

private:
    std::string m_sPath;
};

/** Fails when the test asked for a text that is not there, or when a check failed that it did not expect. */
class TestC : public testing::Test {
protected:
    /** The test means to make this many checks fail. */
    void expectFailedChecks(size_t count) { m_uExpected += count; }

    void TearDown() override
    {
        const std::vector<std::string> failed = LogManagementC::FailedChecks();
        EXPECT_EQ(failed.size() - m_uFailedBefore, m_uExpected)
            << "last: " << (failed.empty() ? "" : failed.back());
        const auto missing = TextsC::Missing();
        for (size_t i = m_uMissingBefore; i < missing.size(); ++i)
            ADD_FAILURE() << "no text " << missing[i].first << ":" << missing[i].second;
    }

private:
    size_t m_uExpected = 0;
    size_t m_uFailedBefore = LogManagementC::FailedChecks().size();
    size_t m_uMissingBefore = TextsC::Missing().size();
};

}  // namespace UTL

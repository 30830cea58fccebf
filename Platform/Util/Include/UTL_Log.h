#pragma once

#include <string>
#include <vector>

#include "StringC.h"

namespace UTL {

enum LogCategoryT : unsigned long { LOG_TRACE = 4, LOG_FAILED_CHECK = 0x80000000 };

/** The developer log. Lines written before Open are kept and written then. Usable from any thread. */
class LogManagementC {
public:
    /** Opens the log in a host file. At 2 MB the file is renamed to ".old" and begun anew. */
    static bool Open(const std::string& file);
    /** Closes the file; later calls are harmless. */
    static void Cleanup();

    template <class... Values>
    static void Log(const char* source, int line, unsigned long category, const StringC& format,
                    const Values&... values)
    {
        Write(source, line, category, FormatText(format.c_str(), {FormatValueC(values)...}));
    }

    /** The lines of failed checks since the start. */
    static std::vector<std::string> FailedChecks();

private:
    static void Write(const char* source, int line, unsigned long category, const std::wstring& text);
};

/** Logs the failed check when the value is false; answers the value. */
bool Check(bool holds, const char* expression, const char* source, int line);

}  // namespace UTL

/** Answers whether the expression holds; if not, the log tells so. */
#define UTL_CHECK(expression) UTL::Check(bool(expression), #expression, __FILE__, __LINE__)

#pragma once

#include "UTL_Log.h"

#include <string>

namespace BSS::DBG {

/** Lines of one part of the system in the developer log. May be a global object. */
class DbgLogFileC {
public:
    explicit DbgLogFileC(const char* name) : m_sName(name) {}

    /** A printf format with checked values. */
    template <class... Values>
    void logPrintf(const char* format, const Values&... values) const
    {
        UTL::LogManagementC::Log(m_sName.c_str(), 0, UTL::LOG_TRACE, format, values...);
    }

    /** The first argument is the level of the line; lines of every level are kept. */
    template <class... Values>
    void logPrintf(int, const char* format, const Values&... values) const
    {
        logPrintf(format, values...);
    }

private:
    std::string m_sName;
};

}  // namespace BSS::DBG

/*
 * Holds the charge of each battery and tells subscribers when the warning level of the fullest one
 * changes. A marker file exists while the object lives, so that the next start can tell whether
 * the last run ended without its clean-up.
 */
#include "SIM_Power.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

namespace SIM {

namespace {

/** Events of the power subject. Those for a low charge go up as the charge goes down. */
enum WarningT { WARNING_LOW = 0, WARNING_EXTREMELY_LOW = 1, WARNING_EMPTY = 2, WARNING_NONE = 7 };

WarningT warningAt(int charge)
{
    return charge > 10  ? WARNING_NONE
           : charge > 3 ? WARNING_LOW
           : charge > 0 ? WARNING_EXTREMELY_LOW
                        : WARNING_EMPTY;
}

}  // namespace

// The marker is looked for in the initialiser list, before the body creates it; the other way
// round, each start would seem irregular.
PowerC::PowerC(const std::string& dataDirectory, std::vector<BatteryT> batteries)
    : m_sRunningFile(dataDirectory + "/running"), m_aBatteries(std::move(batteries)),
      m_lWarning(WARNING_NONE), m_bIrregular(std::filesystem::exists(m_sRunningFile))
{
    std::ofstream mark(m_sRunningFile);
}

PowerC::~PowerC()
{
    // With m_bCut set the marker stays, and the next start finds it.
    if (!m_bCut) {
        std::error_code ignored;
        std::filesystem::remove(m_sRunningFile, ignored);
    }
}

int PowerC::active() const
{
    return std::ranges::max_element(m_aBatteries, {}, &BatteryT::charge) - m_aBatteries.begin();
}

void PowerC::setCharge(int battery, int percent)
{
    m_aBatteries.at(battery).charge = std::clamp(percent, 0, 100);
    subjects.battery.notify(0);
    // The fullest battery decides: charges of 2 and 50 give no warning, and when the 50 falls to
    // 10 the level becomes WARNING_LOW.
    const int warning = warningAt(m_aBatteries[active()].charge);
    if (warning != m_lWarning) {
        m_lWarning = warning;
        subjects.power.notify(warning);
    }
}

}  // namespace SIM

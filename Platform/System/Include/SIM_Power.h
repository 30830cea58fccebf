#pragma once

#include "BSS_Task.h"

#include <string>
#include <vector>

namespace SIM {

/** Batteries, and whether the power was cut while the instrument ran. */
class PowerC {
public:
    struct BatteryT {
        /** Place in the instrument, from 1. */
        int position;
        int charge = 85;
    };

    PowerC(const std::string& dataDirectory, std::vector<BatteryT> batteries);
    PowerC(const PowerC&) = delete;
    PowerC& operator=(const PowerC&) = delete;
    ~PowerC();

    const std::vector<BatteryT>& batteries() const { return m_aBatteries; }

    /** Index of the battery in use: the fullest one. */
    int active() const;

    /** In percent. Warnings follow the battery in use. */
    void setCharge(int battery, int percent);

    /** The instrument ends as by a loss of power, which its next start finds out. */
    void cut() { m_bCut = true; }
    bool isCut() const { return m_bCut; }

    bool isIrregularShutdown() const { return m_bIrregular; }
    void resetIrregularShutdown() { m_bIrregular = false; }

    struct {
        BSS::TSK::SubjectC power, battery;
    } subjects;

private:
    /** A file that exists while the instrument runs. A start that finds it follows a loss of power. */
    std::string m_sRunningFile;
    std::vector<BatteryT> m_aBatteries;
    int m_lWarning;
    bool m_bIrregular;
    bool m_bCut = false;
};

}  // namespace SIM

#pragma once

#include "Jobs/FWK_JobHelper.h"

#include "ODM/Salvage.h"

namespace FWK {

class DMPointFilterSettingC;
class MsgDefC;

/**
 * A job out of which data are taken, into another job or a file. Of a damaged one this is a copy in memory
 * that holds what can still be read; the user learns how much is missing.
 */
class SourceJobC {
public:
    SourceJobC() = default;
    SourceJobC(const SourceJobC&) = delete;
    SourceJobC& operator=(const SourceJobC&) = delete;
    ~SourceJobC() { Close(); }

    /** Null when it cannot be opened, or when nothing of it can be read; the user was told. */
    ODM::DbDatabaseC* Open(const ODM::DbDatabaseInfoC& info, AppSystemInfoC::eDevicesT device,
                           ODM::DbJobC::KindT kind);
    void Close();
    ODM::DbDatabaseC* GetDatabase() const { return m_oJob.GetDatabase(); }
    /** Of a damaged one data are missing. Stays so when it is closed. */
    bool IsInPart() const { return m_bInPart; }

private:
    void openRest(const std::string& folder, const ODM::DbDatabaseInfoC& info, ODM::DbJobC::KindT kind);

    ODM::DbConnectionC m_oConnection;
    ODM::DbDatabaseC m_oRest;
    JobHelperC m_oJob;
    bool m_bInPart = false;
};

/** What of a damaged job or codelist is missing in what was made of it; false and silent when that is
 * nothing. */
bool TellLoss(const StringC& name, const ODM::LossC& loss);

/** The report of what was done with such data does not sound as if they were all there. */
MsgDefC ReportInPart(MsgDefC report);
/** Nor when the filter may have left points out: it stays on after the day for which it was set. */
MsgDefC ReportFiltered(const DMPointFilterSettingC& filter, MsgDefC report);

}  // namespace FWK

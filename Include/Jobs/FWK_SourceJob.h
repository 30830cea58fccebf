#pragma once

#include "Jobs/FWK_JobHelper.h"

#include "ODM/Salvage.h"

namespace FWK {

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

    /** Null when it cannot be opened, or when nothing of it can be read. */
    ODM::DbDatabaseC* Open(const ODM::DbDatabaseInfoC& info, AppSystemInfoC::eDevicesT device,
                           ODM::DbJobC::KindT kind);
    void Close();
    ODM::DbDatabaseC* GetDatabase() const { return m_oJob.GetDatabase(); }

private:
    ODM::DbConnectionC m_oConnection;
    ODM::DbDatabaseC m_oRest;
    JobHelperC m_oJob;
};

/** What of a damaged job or codelist is missing in what was made of it; silent when that is nothing. */
void TellLoss(const StringC& name, const ODM::LossC& loss);

}  // namespace FWK

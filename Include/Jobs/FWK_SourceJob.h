#pragma once

#include "Jobs/FWK_JobHelper.h"

#include "ODM/Salvage.h"

namespace FWK {

class DMPointFilterSettingC;
class MsgDefC;

/**
 * A job from which data are taken into another job or a file. For a damaged job this is a copy in memory with
 * what can still be read; the user learns how much is missing.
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
    /** The job was damaged, and data are missing. This is known also after Close. */
    bool IsInPart() const { return m_bInPart; }

private:
    void openRest(const std::string& folder, const ODM::DbDatabaseInfoC& info, ODM::DbJobC::KindT kind);

    ODM::DbConnectionC m_oConnection;
    ODM::DbDatabaseC m_oRest;
    JobHelperC m_oJob;
    bool m_bInPart = false;
};

/** Tells the user what is missing in data that were taken from a damaged job or codelist. False, without a
 * message, when nothing is missing. */
bool TellLoss(const StringC& name, const ODM::LossC& loss);

/** Puts before the report of what was done with data from a damaged job that some are missing. */
MsgDefC ReportInPart(MsgDefC report);
/** The same while a filter is on, which the user may have forgotten: points may be missing. */
MsgDefC ReportFiltered(const DMPointFilterSettingC& filter, MsgDefC report);

}  // namespace FWK

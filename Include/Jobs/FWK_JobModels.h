#pragma once

#include "Jobs/FWK_AppSystemInfo.h"

#include "GUI_Model.h"

namespace FWK {

class DatabaseListIteratorC;

/** A job that is being created or edited. */
class JobModelC : public GUI::ModelC {
public:
    ODM::DbDatabaseInfoC& GetDbInfo() { return m_oDbInfo; }
    void SetDbInfo(const ODM::DbDatabaseInfoC& info) { m_oDbInfo = info; }

    /** Name, people, comment and averaging settings. */
    ODM::DbJobC* GetJob() { return &m_oJob; }
    void SetJob(const ODM::DbJobC* job)
    {
        if (job)
            m_oJob = *job;
    }

    /** The coordinate system chosen for the job. */
    ODM::DbTransformationSetC* GetTransformationSet() { return &m_oTrfSet; }
    void SetTransformationSet(const ODM::DbTransformationSetC& set) { m_oTrfSet = set; }

    /** The job from which a new one takes its settings. */
    ODM::DbDatabaseInfoC* GetTemplateDbInfo() { return &m_oTemplate; }
    void SetTemplateDbInfo(const ODM::DbDatabaseInfoC& info) { m_oTemplate = info; }

    /** Where the codes come from; null when nothing was chosen. */
    ODM::DbDatabaseInfoC* GetCodelistDbInfo()
    {
        return m_oCodelist.GetDatabaseName().empty() ? nullptr : &m_oCodelist;
    }
    void SetCodelistDbInfo(const ODM::DbDatabaseInfoC* info)
    {
        m_oCodelist = info ? *info : ODM::DbDatabaseInfoC();
    }

    UTL_FIELD(AppSystemInfoC::eDevicesT, Device, AppSystemInfoC::GetDefaultDevice())
    UTL_FIELD(StringC, NameBeforeEdit, {})
    UTL_FIELD(unsigned long, CodeCount, 0)
    /** The database and the list of jobs while the job is edited. Neither belongs to the model. */
    ODM::DbDatabaseC* GetJobDatabase() const { return m_poJobDatabase; }
    void SetJobDatabase(ODM::DbDatabaseC* database) { m_poJobDatabase = database; }
    DatabaseListIteratorC* GetJobList() const { return m_poJobList; }
    void SetJobList(DatabaseListIteratorC* jobs) { m_poJobList = jobs; }

    bool IsNameChanged() const { return m_bNameChanged; }
    void SetNameChanged(bool changed) { m_bNameChanged = changed; }
    bool IsAverageWeightingUsed() const { return m_bWeighting; }
    void SetAverageWeightingUsed(bool used) { m_bWeighting = used; }
    bool IsJobInUse() const { return m_bInUse; }
    void SetJobInUse(bool inUse) { m_bInUse = inUse; }

private:
    ODM::DbDatabaseInfoC m_oDbInfo;
    ODM::DbJobC m_oJob;
    ODM::DbTransformationSetC m_oTrfSet;
    ODM::DbDatabaseInfoC m_oTemplate;
    ODM::DbDatabaseInfoC m_oCodelist;
    ODM::DbDatabaseC* m_poJobDatabase = nullptr;
    DatabaseListIteratorC* m_poJobList = nullptr;
    bool m_bNameChanged = false;
    bool m_bWeighting = true;
    bool m_bInUse = false;
};

/** The job that the user chooses from a list, on the way between the list and who asked for it. */
class JobsModelC : public GUI::ModelC {
public:
    /** Empty when no job is chosen. */
    ODM::DbDatabaseInfoC* GetDbInfo() { return &m_oDbInfo; }
    const ODM::DbDatabaseInfoC* GetDbInfo() const { return &m_oDbInfo; }
    void SetDbInfo(const ODM::DbDatabaseInfoC* info) { m_oDbInfo = info ? *info : ODM::DbDatabaseInfoC(); }

    UTL_FIELD(AppSystemInfoC::eDevicesT, Device, AppSystemInfoC::GetDefaultDevice())
    UTL_FIELD(StringC, JobName, {})
    /** What was chosen before the user was asked. */
    UTL_FIELD(AppSystemInfoC::eDevicesT, StartDevice, AppSystemInfoC::GetDefaultDevice())
    UTL_FIELD(StringC, StartJobName, {})
    UTL_FIELD(StringC, DtmLayerName, {})
    /** Data are to be taken out of the job: a damaged one can be chosen, too. */
    UTL_FIELD(bool, ForSource, false)

private:
    ODM::DbDatabaseInfoC m_oDbInfo;
};

}  // namespace FWK

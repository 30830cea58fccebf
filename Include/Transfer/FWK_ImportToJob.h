#pragma once

#include "Jobs/FWK_JobHelper.h"
#include "Transfer/FWK_ImportReaders.h"

#include <array>
#include <optional>

namespace FWK::ImportToJobFun {

/**
 * Writes the points of a data file into a job, as control points with their codes. What the job has already
 * is replaced only when the user agrees, once for a point or for all of them.
 */
class ImportDataFromFileToJobC {
public:
    enum ResultT { RES_Done, RES_Cancelled, RES_Failed };

    /** Opens the job. */
    ImportDataFromFileToJobC(const StringC& databaseName, AppSystemInfoC::eDevicesT device);

    /**
     * Reads to the end of the file. What was written before the user cancelled, or an error stopped the
     * import, stays in the job and is counted.
     */
    ResultT process(DataFileReaderBaseC& reader, unsigned long& imported, unsigned long& skipped);

    const ODM::DbDatabaseInfoC& GetDatabaseInfo() const { return m_oJob.GetDatabaseInfo(); }

private:
    enum QuestionT { Q_MEASURED, Q_CONTROL_POINT, Q_OTHER_CODE, QUESTIONS };

    template <class... Values>
    bool Ask(QuestionT question, const Values&... values);

    /** False when the user keeps what is in the job. */
    bool AddPoint(const ImportedPointT& point, const SDI::PositionC& position);
    void AddCode(const ImportedPointT& point);
    ODM::DbCodeDescriptorRefC CodeFor(const StringC& codeId);
    ODM::DbCodeGroupRefC GroupForNewCodes();

    JobHelperC m_oJob;
    ODM::DbDatabaseC* m_poDatabase;
    /** Answers that hold for all further points. */
    std::array<std::optional<bool>, QUESTIONS> m_aoForAll;
    bool m_bCancelled = false;
    /** Not yet checked for setups that wait for them. */
    std::vector<ODM::DbTechnicalPointRefC> m_voWritten;
};

/** Imports the file of the model into its job, which becomes the measurement job. */
ImportDataFromFileToJobC::ResultT ImportDataFileToJob(const ImportToJobModelC& model, unsigned long& imported,
                                                      unsigned long& skipped);

}  // namespace FWK::ImportToJobFun

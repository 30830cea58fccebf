#pragma once

#include "Jobs/FWK_JobHelper.h"
#include "Transfer/FWK_ImportReaders.h"
#include "Transfer/FWK_ListWriting.h"

#include <array>
#include <map>

namespace FWK::ImportToJobFun {

/**
 * Writes the points of a data file into a job, as control points with their codes. What the job has already
 * is replaced only when the user agrees, once for a point or for all of them.
 */
class ImportDataFromFileToJobC {
public:
    enum ResultT {
        RES_Done,
        RES_Cancelled,
        /** The job could not be written, or the file could not be read to its end. */
        RES_Failed
    };

    /** Opens the job. */
    ImportDataFromFileToJobC(const StringC& databaseName, AppSystemInfoC::eDevicesT device);

    /** Whatever ends it before the end of the file: what was written until then stays in the job, and is counted.
     */
    ResultT process(DataFileReaderBaseC& reader, unsigned long& imported, unsigned long& skipped);

    const ODM::DbDatabaseInfoC& GetDatabaseInfo() const { return m_oJob.GetDatabaseInfo(); }

private:
    enum QuestionT { Q_MEASURED, Q_CONTROL_POINT, Q_OTHER_CODE, QUESTIONS };

    /** What the job has of a point id. */
    struct PresentT {
        ODM::DbAbstractPointRefC name;
        ODM::DbTechnicalPointRefC controlPoint;
        /** In which it has the point beside that one; null if none. */
        const char* otherClass = nullptr;
    };

    struct CodeT {
        ODM::DbCodeDescriptorRefC descriptor;
        /** Those that get a value without the user being asked. */
        std::vector<ODM::DbCodeAttributeDescriptorRefC> attributes;
    };

    template <class... Values>
    bool Ask(QuestionT question, const Values&... values);

    /** False when the user keeps what is in the job. */
    bool Add(const ImportedPointT& point, const SDI::PositionC& position);
    PresentT Find(const StringC& pointId) const;
    bool MayAdd(const StringC& pointId, const PresentT& present);
    /** Whether the point is to get the code of the file. */
    bool TakesCode(const ImportedPointT& point, const PresentT& present);
    void AddCode(const StringC& codeId, const ODM::DbAbstractPointRefC& name);
    /** The code of the job, made when there is none. */
    const CodeT& CodeFor(const StringC& codeId);
    ODM::DbCodeGroupRefC GroupForNewCodes() const;

    JobHelperC m_oJob;
    ODM::DbDatabaseC* m_poDatabase;
    ListWritingC m_oWriting;
    /** Answers that hold for all further points. */
    std::array<std::optional<bool>, QUESTIONS> m_aoForAll;
    std::map<StringC, CodeT> m_oCodes;
    /** Stations may have been set up with points that were still to come. */
    bool m_bHasSetups = false;
    /** Written and not yet checked for that. */
    std::vector<ODM::DbTechnicalPointRefC> m_voBacksights;
};

/** Imports the file of the model into its job, which becomes the measurement job. */
ImportDataFromFileToJobC::ResultT ImportDataFileToJob(const ImportToJobModelC& model, unsigned long& imported,
                                                      unsigned long& skipped);

}  // namespace FWK::ImportToJobFun

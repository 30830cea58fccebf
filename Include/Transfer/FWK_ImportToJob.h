#pragma once

#include "Jobs/FWK_JobHelper.h"
#include "Points/FWK_PointsOfId.h"
#include "Transfer/FWK_ImportReaders.h"
#include "Transfer/FWK_PointsWriting.h"

#include <array>
#include <map>
#include <unordered_map>

namespace FWK::ImportToJobFun {

/**
 * Writes the points of a data file into a job, as control points with their codes. What the job has already
 * is replaced only when the user agrees, once for a point or for all of them.
 */
class ImportDataFromFileToJobC : private PointsWritingC {
public:
    enum ResultT {
        RES_Done,
        RES_Cancelled,
        /** The job could not be written, or the file could not be read to its end. */
        RES_Failed
    };

    /** Opens the job. */
    ImportDataFromFileToJobC(const StringC& databaseName, AppSystemInfoC::eDevicesT device);

    /** Writes all points of the file. Whatever ends it earlier: the points written until then stay in the job
     * and are counted. */
    ResultT process(DataFileReaderBaseC& reader, unsigned long& imported, unsigned long& skipped);

    /** Why points were left out without a question; empty when none were. */
    StringC GetReason() const;

    /** Heights of the file are in the job now. */
    bool HasHeights() const { return m_bHasHeights; }

    const ODM::DbDatabaseInfoC& GetDatabaseInfo() const { return m_oJob.GetDatabaseInfo(); }

private:
    enum QuestionT {
        Q_MEASURED,
        Q_ELSEWHERE,
        Q_OTHER_OBJECT,
        Q_CONTROL_POINT,
        Q_CONTROL_ELSEWHERE,
        Q_OTHER_CODE,
        Q_DEGREES,
        QUESTIONS
    };

    struct CodeT {
        ODM::DbCodeDescriptorRefC descriptor;
        /** The attributes that get a value without the user being asked. */
        std::vector<ODM::DbCodeAttributeDescriptorRefC> attributes;
    };

    std::optional<double> WriteNext() override;
    /** Lines and areas follow the points that have moved. */
    void Complete() override;

    /** The ids or the codes of a file: for each name as the job can keep it, the whole name from which it was
     * cut. Both are hashes, as there may be a million. */
    struct NamesT {
        std::unordered_map<size_t, size_t> wholes;
        bool isToldOf = false;
    };
    /** False when the name, as the job can keep it, already belongs to another whole name of the file. */
    bool IsOwn(const StringC& name, const StringC& whole, NamesT& names);

    template <class... Values>
    bool Ask(QuestionT question, const Values&... values);

    /** Writes the point. False when it is left out, as when the user keeps what is in the job. */
    bool Add(const ImportedPointT& point);
    /** Whether the point may join what the job has of its id, or replace it. `shown` is the point that lists
     * show for the id until now, null when the id is new. */
    bool MayAdd(const StringC& pointId, const PointsOfIdC& present, const SDI::PositionC& position,
                const ODM::DbTechnicalPointRefC& shown);
    /** Whether the point is to get the code of the file. */
    bool TakesCode(const ImportedPointT& point, const PointsOfIdC& present);
    void AddCode(const StringC& codeId, const ODM::DbAbstractPointRefC& name);
    /** The code of the job, made when there is none. */
    const CodeT& CodeFor(const StringC& codeId);
    ODM::DbCodeGroupRefC GroupForNewCodes();

    JobHelperC m_oJob;
    ODM::DbDatabaseC* m_poDatabase;
    DataFileReaderBaseC* m_poReader = nullptr;
    /** Answers that hold for all further points. */
    std::array<std::optional<bool>, QUESTIONS> m_aoForAll;
    std::map<StringC, CodeT> m_oCodes;
    ODM::DbCodeGroupRefC m_oGroup;
    NamesT m_oIdsOfFile;
    NamesT m_oCodesOfFile;
    /** The first id and the first code that were left out, as they stand in the file: cut to what a job can
     * keep, they are the same as others of the file. */
    StringC m_sAmbiguous;
    /** Some line of the file is a point. */
    bool m_bHasPoints = false;
    /** Some line would be a point if it had decimal points. */
    bool m_bNeedsDecimalPoint = false;
    bool m_bHasHeights = false;
    /** A point was left out, as the file has only its height: without a projection this height would hide the
     * place that the point has in the job. */
    bool m_bNeedsProjection = false;
    /** The job has only latitudes and longitudes, and the imported points none. */
    bool m_bIsOffMap = false;
    /** The imported points that take the place of former ones, by the unique id of the former point: lines
     * and areas are moved to them. */
    std::map<unsigned long, ODM::DbTechnicalPointRefC> m_oMoved;
};

/** Imports the file of the model into its job, which becomes the measurement job. The reason is that of
 * GetReason, heights those of HasHeights. */
ImportDataFromFileToJobC::ResultT ImportDataFileToJob(const ImportToJobModelC& model, unsigned long& imported,
                                                      unsigned long& skipped, StringC* reason = nullptr,
                                                      bool* hasHeights = nullptr);

}  // namespace FWK::ImportToJobFun

#pragma once

#include "LineAreaSelection.h"

#include "Coding/FWK_CodeToStore.h"
#include "Jobs/FWK_JobHelper.h"
#include "Points/FWK_LineworkHelper.h"
#include "Points/FWK_MeasResults.h"

namespace FWK {

/** Stores one measurement. */
class PointStoreC {
public:
    explicit PointStoreC(MeasResultsC& results);
    bool Store();

private:
    bool hasRoom() const;
    /** Asks for what is missing before anything is written. */
    bool prepare();
    bool takeFreeCode();
    bool takeCode();

    /** All in one transaction. */
    bool write();
    bool writeAll();
    void keepValuesOf(const ODM::DbFeatureRefC& line);
    void writeCode();
    void writePoint();
    void writeSetupStatus();
    void writeResult();
    void writeNotes();

    void finish();
    void showNextCode();

    MeasResultsC& m_oResults;
    SurveyModelC& m_oModel;
    JobHelperC m_oJob;
    LineworkHelperC m_oLinework;
    /** Logged without the user. */
    bool m_bIsAutoPoint;
    CodeToStoreT m_oCode;
    /** Entered for this point alone: the next ones have that of a line that is opened again. */
    bool m_bHasOwnCode = false;
    /** Stored beside the point. */
    std::optional<CodeToStoreT> m_oFreeCode;
    LineAreaSelectionC m_oSelection;
    /** The id has been measured before. */
    bool m_bIsFurther = false;
};

}  // namespace FWK

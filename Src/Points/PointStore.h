#pragma once

#include "LineAreaSelection.h"

#include "Coding/FWK_CodesStore.h"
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
    void takeQuickCode();
    /** Asks for what is missing before anything is written. */
    bool prepare();

    /** All in one transaction. */
    bool write();
    bool writeAll();
    ODM::DbAbstractPointRefC namedPoint();
    void writePoint();
    void writeSetupStatus();
    void writeResult();
    void writeNotes();

    void finish();

    MeasResultsC& m_oResults;
    SurveyModelC& m_oModel;
    JobHelperC m_oJob;
    CodesStoreC m_oCodes;
    LineworkHelperC m_oLinework;
    /** Logged without the user. */
    bool m_bIsAutoPoint;
    ODM::DbCodeDescriptorRefC m_oFreeCode;
    /** The id has been measured before. */
    bool m_bIsFurther = false;
};

}  // namespace FWK

#pragma once

#include "LineAreaSelection.h"

#include "Coding/FWK_CodeToStore.h"
#include "Jobs/FWK_JobHelper.h"
#include "Points/FWK_LineworkHelper.h"
#include "Points/FWK_MeasResults.h"

#include <functional>

namespace FWK {

/** Stores one measurement with its notes and its code, and lets it join lines and areas. LineAreaSelectionC
 * tells who decides which ones. */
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
    StringC idElsewhere() const;
    bool isElsewhere() const;
    bool isMarkFor(const ODM::DbFeatureRefC& line) const;
    bool isFarMark() const;
    bool isThingBeside() const;
    StringC nameWithWay(const ODM::DbFeatureRefC& feature, const ODM::DbTechnicalPointRefC& end) const;
    bool askToGoOn();
    ODM::DbFeatureRefC findCut();
    unsigned long askToBeginOrGoOn(const StringC& question, const ODM::DbFeatureRefC& cut);
    bool askOfMark();

    /** All in one transaction. */
    bool write();
    bool writeAll();
    void keepValuesOf(const ODM::DbFeatureRefC& line);
    void writeCodeOfLine(double time);
    void writeCode();
    /** With orNavigated also without corrections. */
    bool wasMeasured(bool orNavigated = false) const;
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
    /** The instrument has logged the point by itself. */
    bool m_bIsAutoPoint;
    CodeToStoreT m_oCode;
    /** That of the page: a known point may keep its own. */
    CodeToStoreT m_oPageCode;
    /** The line has its code itself, and needs it no longer. */
    bool m_bCornerTells = false;
    /** Values that were typed for the point, which keeps another code. */
    StringC m_sTypedInVain;
    /** The point keeps the code that the user has entered, even when it opens a line again. The next points
     * then get the code of that line. */
    bool m_bHasOwnCode = false;
    /** A free code, chosen by quick coding, that is stored beside the point. */
    std::optional<CodeToStoreT> m_oFreeCode;
    LineAreaSelectionC m_oSelection;
    /** The point id has been measured before. */
    bool m_bIsFurther = false;
    /** The user wants the open lines to stay as they are. */
    bool m_bIsBesideLines = false;
    /** Nor does a new one begin: its code waits for the next point. */
    bool m_bBeginsNothing = false;
    /** The open area is complete, and another one begins. */
    bool m_bBeginsArea = false;
    /** He was asked whether a line or area goes on with this point. */
    bool m_bIsAsked = false;
    /** Set when the point gets another code than it had: what NamesBefore answers. */
    std::function<StringC()> m_fRenamed;
};

}  // namespace FWK

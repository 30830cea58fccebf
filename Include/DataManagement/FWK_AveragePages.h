#pragma once

#include "Points/FWK_AverageHelper.h"

#include "GMP_Geometry.h"
#include "GUI_Controller.h"

namespace FWK {

class AveragePointListCtrlC;
class MeasResultsC;
class PointIdModelC;

/**
 * Tells the user that the point just stored was averaged, what the new measurement lacks, and that another
 * point hides it in the lists, if one does. True when the measurements differ too much: then the user should
 * see them.
 */
bool TellAveraging(const MeasResultsC& results, const StringC& lacks, const StringC& hidden = {});

/** Such as "T104 moves 12.593 m." when the last measurement counts more than the earlier ones, and the limits
 * leave those out; mostly empty. */
StringC HowPointMoves(const AverageHelperC& average);

/** To call after a point was stored. Tells the user when the id proposed for the next point exists in the
 * job: the next point would join that one. */
void TellIfExists(const PointIdModelC& next);

/** Names the lines and areas that the stored point has joined, an area with its size from three corners on:
 * the page may not show the code, and the user may have forgotten what is open. Where that has more letters
 * than there is room for, without the size, then only how many more there are, then empty. Needs a
 * transaction. */
StringC WhatIsJoined(const ODM::DbTechnicalPointRefC& stored, int letters);

/** Says when the stored point is the first one of a line or area that does not fit its others: from another
 * station, or from the other sensor while the total station has no setup; mostly empty. Needs a
 * transaction. */
StringC WhatDoesNotFit(const ODM::DbTechnicalPointRefC& stored);

/** Whether the corners of the line or area come from two stations of a total station, and nobody knows how
 * these lie to each other: then its length and size are wrong. Needs a transaction. */
bool HasUnfitStations(const GMP::GeometryC& shape, const ODM::DbDatabaseC* job);

/** Text of the key that leads to the measurements of the point just stored; 0 when the point has no mean. */
unsigned short AveragingKeyTok(const MeasResultsC& results);

/** Whether the point just stored still has a mean. When the mean was deleted, no key leads to it any more. */
bool StillHasMean(MeasResultsC& results);

/** The page with the measurements of the point just stored, for the survey to show. Null when they have no
 * mean any more. */
GUI::ControllerC* CreateAveragePage(MeasResultsC& results);

/**
 * The measurements of a point id and how far they lie from their mean. The user decides which of them take
 * part; the job has that choice once UpdateData has stored it. Edited and deleted measurements change the job
 * at once. The pages close when a new id ends the mean. When a deletion does, they stay until the user leaves
 * them: he goes on to press STORE, and in the survey beneath that key measures a point.
 *
 * Behind a tab F1 belongs to the tabbed controller, which asks ValidateInput and then calls UpdateData.
 */
class AverageControllerC : public GUI::ControllerC {
public:
    AverageControllerC(ODM::DbDatabaseC* job, const StringC& pointId);

    AverageHelperC* GetAverageHelper() { return &m_oAverage; }
    /** The user has changed which measurements take part, and that is not stored yet. */
    bool IsChanged() const { return m_bChanged; }
    /** False when the user has taken all measurements out of the mean; the user was told. */
    bool ValidateInput() const { return m_oAverage.ValidateUseFlags(true); }
    bool UpdateData();
    /** The job has changed: shows the measurements that the point has now. */
    void Follow(const StringC& pointId);

    void OnInitController() override;
    void OnActiveControllerClosed(long id, long code) override;

    void OnF1Pressed() override;
    void OnF2Pressed() override;
    void OnF3Pressed() override;
    void OnF4Pressed() override;
    void OnSHF5Pressed() override;

private:
    /** The user has typed on. If the survey has opened this page, the page closes, and the survey gets the
     * keys for the next point. */
    void goOn(const StringC& keys);
    void recalculate();
    void onJobChanged();

    AverageHelperC m_oAverage;
    AveragePointListCtrlC* m_poList = nullptr;
    bool m_bChanged = false;
};

}  // namespace FWK

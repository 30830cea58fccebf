#pragma once

#include "Points/FWK_AverageHelper.h"

#include "GUI_Controller.h"

namespace FWK {

class AveragePointListCtrlC;
class MeasResultsC;
class PointIdModelC;

/** Tells the user of the mean of the point just stored, what the new measurement lacks, and that another point
 * hides it, if one does. True when it does not fit the others: then they should see them. */
bool TellAveraging(const MeasResultsC& results, const StringC& lacks, const StringC& hidden = {});

/** Goes on from what was told of the stored point. */
void TellMore(const StringC& sentence);

/** After a point was stored: the next one has the id of a point that the job has, and would join it. */
void TellIfExists(const PointIdModelC& next);

/** Text of the key that leads to them; 0 when the point just stored has no mean. */
unsigned short AveragingKeyTok(const MeasResultsC& results);

/** When it was deleted, no key leads to it any more. */
bool StillHasMean(MeasResultsC& results);

/** The measurements of the point just stored, for the survey to show. Null when they have no mean any more.
 */
GUI::ControllerC* CreateAveragePage(MeasResultsC& results);

/**
 * The measurements of a point id and how far they lie from their mean. The user decides which of them take
 * part; the job has that choice once UpdateData has stored it. Edited and deleted measurements change the job
 * at once. The pages close when no mean is left.
 *
 * Behind a tab F1 belongs to the tabbed controller, which asks ValidateInput and then calls UpdateData.
 */
class AverageControllerC : public GUI::ControllerC {
public:
    AverageControllerC(ODM::DbDatabaseC* job, const StringC& pointId);

    AverageHelperC* GetAverageHelper() { return &m_oAverage; }
    /** The choice is not stored yet. */
    bool IsChanged() const { return m_bChanged; }
    /** Some measurement has to take part; the user is told. */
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
    /** The page of the survey closes, and these keys are for the next point. */
    void goOn(const StringC& keys);
    void recalculate();
    void onJobChanged();

    AverageHelperC m_oAverage;
    AveragePointListCtrlC* m_poList = nullptr;
    bool m_bChanged = false;
};

}  // namespace FWK

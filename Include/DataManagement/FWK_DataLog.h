#pragma once

#include "Jobs/FWK_CommonDbListIterator.h"
#include "Jobs/FWK_JobChanges.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_SystemOfJob.h"

#include "GUI_Controller.h"
#include "GUI_ListDyn.h"
#include "ODM/MixedLog.h"

namespace FWK {

/** Everything that was stored in a job, the latest first: points, free codes, lines and areas. */
class DataLogListIteratorC : public CommonDbListIteratorC {
public:
    explicit DataLogListIteratorC(ODM::DbDatabaseC* job) { SetIterator(job, &m_oIterator); }

    bool SetupIterator() override;
    /** The log is neither filtered nor sorted. */
    void SetFilter(ODM::DbAnyFilterC*) override {}
    void SetSorting(ODM::DbAnySortCriterionC*) override {}

    /** Reads the job again and stands on the object, or on the first one. */
    void Select(const ODM::DbRefAnyC& object);

    const StringC& GetElementStr() override;
    const ODM::DbMixedLogIteratorC& GetCurrent() const { return m_oIterator; }
    /** When the current entry was stored, in days; 0 when there is none. */
    double GetTime() const;

private:
    ODM::DbMixedLogIteratorC m_oIterator;
    StringC m_sElement;
};

/** The log as a table. Free codes can be put between its entries. */
class DataLogControllerC : public GUI::ControllerC {
public:
    /** Without a job, the log shows the measurement job. */
    explicit DataLogControllerC(ODM::DbDatabaseC* job = nullptr);

    void OnControllerActivated() override;
    void OnActiveControllerClosed(long id, long code) override;
    void OnF1Pressed() override { Close(EC_KEY_CONT); }
    void OnF2Pressed() override;
    void OnF3Pressed() override;
    void OnF4Pressed() override;

private:
    DataLogListIteratorC& log() const { return static_cast<DataLogListIteratorC&>(*m_poList->GetIterator()); }
    void refreshKeys();
    /** Reads the job again and stands on the same entry, or on its neighbour when it was deleted. */
    void readAgain();
    double timeForFreeCode();

    JobHelperC m_oJob;
    ODM::DbDatabaseC* m_poJob;
    SystemOfJobC m_oSystem;
    GUI::ListDynCtrlC* m_poList;
    JobChangesC m_oChanges;
};

}  // namespace FWK

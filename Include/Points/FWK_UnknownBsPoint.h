#pragma once

#include "Jobs/FWK_JobHelper.h"
#include "Points/FWK_PointListIterator.h"

#include "GUI_Model.h"
#include "GUI_TabbedDialog.h"
#include "OBS_Observer.h"

namespace FWK {

/** A point that was just given coordinates, and the setups that wait for it. */
class UnknownBsPointModelC : public GUI::ModelC {
public:
    UnknownBsPointModelC(ODM::DbDatabaseC* job, const ODM::DbTechnicalPointRefC& point);

    /** Null once the job is closed. */
    ODM::DbDatabaseC* GetDatabase() const { return m_oJob.GetDatabase(); }
    const ODM::DbTechnicalPointRefC& GetNewRefPnt() const { return m_oPoint; }
    const StringC& GetPointID() const { return m_sPointId; }
    /** The point as each setup aimed at it, without known coordinates. */
    PointListIteratorC* GetPointListIterator();

private:
    JobHelperC m_oJob;
    ODM::DbTechnicalPointRefC m_oPoint;
    StringC m_sPointId;
    UTL::RefPtrC<PointListIteratorC> m_spBacksights;
};

/**
 * The setups of a total station that aimed at a point of the same id before its coordinates were known. They
 * can be oriented by it now, and with them all that was measured from them.
 *
 * The pages show these setups. The list is the first one; what else shows them is added in OnInitController
 * and works on the same model.
 */
class UnknownBsPointControllerC : public GUI::TabbedControllerC {
public:
    UnknownBsPointControllerC(ODM::DbDatabaseC* job, const ODM::DbTechnicalPointRefC& point);
    UnknownBsPointModelC* GetModel() const
    {
        return static_cast<UnknownBsPointModelC*>(ControllerC::GetModel());
    }

    /**
     * Asks whether to correct the setups, if there are any, and does it. False when the user wants to see
     * them first; a simple query does not offer that.
     */
    bool CheckUnknownBsPoint(bool simpleQuery);

    /** Whether the id may be used: no setup of the measurement job waits for it, or the user agrees. */
    static bool CheckUnknownBsPointExists(const StringC& pointId);

    void OnInitController() override;
    /** Asks once more whether to correct the setups. */
    bool ConfirmClose(bool) override { return CheckUnknownBsPoint(false); }
    void OnF1Pressed() override;
};

/** Checks each point that is stored once the store is done. */
class UnknownBsPointCheckManagerC : public OBS::CommandC {
public:
    /** Made on first use. */
    static UnknownBsPointCheckManagerC* Instance();
    static void CleanUp();

    /** The average takes the place of the point when there is one. */
    void CheckPoint(ODM::DbDatabaseC* job, const ODM::DbTechnicalPointRefC& point,
                    const ODM::DbTechnicalPointRefC& average);

private:
    friend class UnknownBsPointCheckLockC;

    void OnUnknownBsPointCheck(unsigned short, unsigned long);

    JobHelperC m_oJob;
    ODM::DbTechnicalPointRefC m_oPoint;
    ODM::DbTechnicalPointRefC m_oAverage;
    OBS::SubjectC m_oCheck;
    OBS::ObserverC m_oCheckObserver{this, &UnknownBsPointCheckManagerC::OnUnknownBsPointCheck};
};

/** While it is active no point is checked. The last point stored meanwhile is checked afterwards. */
class UnknownBsPointCheckLockC {
public:
    UnknownBsPointCheckLockC() = default;
    UnknownBsPointCheckLockC(const UnknownBsPointCheckLockC&) = delete;
    UnknownBsPointCheckLockC& operator=(const UnknownBsPointCheckLockC&) = delete;
    ~UnknownBsPointCheckLockC() { Deactivate(); }

    void Activate();
    void Deactivate();

private:
    bool m_bActive = false;
};

}  // namespace FWK

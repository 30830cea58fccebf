#pragma once

#include "Jobs/FWK_TransactionManager.h"

#include "GUI_LongWork.h"
#include "ODM/Points.h"

#include <optional>

namespace FWK {

/** Writes a long list of points into a job. Many points reach the disk at a time; a power cut or an error
 * leaves no point half written. */
class PointsWritingC {
public:
    enum ResultT {
        WR_Done,
        /** The user has cancelled, or nobody can answer a question any more. What was written stays. */
        WR_Cancelled,
        /** After an error of which the user was told. What was stored before stays. */
        WR_Failed
    };

    virtual ~PointsWritingC() = default;

    ResultT Run(ODM::DbDatabaseC* job);
    /** How many points have reached the disk. */
    unsigned long GetWritten() const { return m_oStored.written; }
    unsigned long GetLeft() const { return m_oStored.left; }

protected:
    /** Writes the next point, or leaves it. Answers the part that is done, from 0 to 1, and nothing at the
     * end. */
    virtual std::optional<double> WriteNext() = 0;
    /** Called before the written points are stored: does what they still need, such as moving the lines and
     * areas that follow them. */
    virtual void Complete() {}

    void CountWritten(const ODM::DbTechnicalPointRefC& point);
    void CountLeft() { ++m_oNow.left; }
    bool IsCancelled() const { return m_oWork.IsCancelled(); }

    /**
     * Asks the user. This has to be done before anything of a point is written: the points before it are
     * stored first, since an answer may take its time. The user answers for one point, or for all of its
     * sort: then the answer stands in forAll and counts from there on. ESC is a no for this point alone.
     */
    bool Ask(unsigned long number, const StringC& text, std::optional<bool>& forAll);

private:
    struct CountsT {
        unsigned long written = 0;
        unsigned long left = 0;
    };

    /** A point that the total station is set up with, as it was shown before. */
    struct SetUpWithT {
        StringC id;
        SDI::PositionC::CQKindT counts;
        SDI::PositionC place;
        bool isWritten = false;
    };

    ResultT write(ODM::DbDatabaseC* job);
    void store();
    void rememberSetup(const ODM::DbDatabaseC* job);
    /** Tells the user when points of the setup in force have moved: its orientation still is that of their
     * former places. */
    void tellToSetUpAgain(ODM::DbDatabaseC* job);

    GUI::LongWorkC m_oWork;
    TransactionManagerC m_oTransaction;
    CountsT m_oNow;
    CountsT m_oStored;
    /** The job has station setups: a backsight may wait for coordinates that come only now. */
    bool m_bHasSetups = false;
    /** Points that are written, but not yet looked up among the backsights of the setups. */
    std::vector<ODM::DbTechnicalPointRefC> m_voPoints;
    std::vector<SetUpWithT> m_vSetUpWith;
};

}  // namespace FWK

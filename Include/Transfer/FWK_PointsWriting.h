#pragma once

#include "Jobs/FWK_TransactionManager.h"

#include "GUI_LongWork.h"
#include "ODM/Points.h"

#include <optional>

namespace FWK {

/**
 * Writes a long list of points into a job. Many of them reach the disk at a time; a power cut or an error
 * leaves whole ones.
 */
class PointsWritingC {
public:
    enum ResultT {
        WR_Done,
        /** By the user, or with a question that nobody can answer any more. What was written stays. */
        WR_Cancelled,
        /** After an error of which the user was told. What was stored before stays. */
        WR_Failed
    };

    virtual ~PointsWritingC() = default;

    ResultT Run(ODM::DbDatabaseC* job);
    /** On the disk. */
    unsigned long GetWritten() const { return m_oStored.written; }
    unsigned long GetLeft() const { return m_oStored.left; }

protected:
    /** Writes the next point, or leaves it. Answers the part that is done, from 0 to 1, and nothing at the
     * end. */
    virtual std::optional<double> WriteNext() = 0;
    /** What points written one by one still need to be whole; they are stored then. */
    virtual void Complete() {}

    void CountWritten(const ODM::DbTechnicalPointRefC& point);
    void CountLeft() { ++m_oNow.left; }
    bool IsCancelled() const { return m_oWork.IsCancelled(); }

    /**
     * Asked before anything of a point is written: those before it are stored first, since an answer may take
     * its time. The user answers for one point, or for all of its sort: then the answer stands in forAll and
     * counts from there on. ESC is a no for this point alone.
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
    /** The orientation still is that of the former places. */
    void tellToSetUpAgain(ODM::DbDatabaseC* job);

    GUI::LongWorkC m_oWork;
    TransactionManagerC m_oTransaction;
    CountsT m_oNow;
    CountsT m_oStored;
    /** Stations may have been set up with points that were still to come. */
    bool m_bHasSetups = false;
    /** Written and not yet looked up there. */
    std::vector<ODM::DbTechnicalPointRefC> m_voPoints;
    std::vector<SetUpWithT> m_vSetUpWith;
};

}  // namespace FWK

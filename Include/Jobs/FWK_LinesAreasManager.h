#pragma once

#include "Framework/FWK_UseLock.h"

#include "GMP_Geometry.h"
#include "OBS_Observer.h"
#include "ODM/Features.h"
#include "ODM/Points.h"

#include <array>
#include <optional>

namespace FWK {

enum DMFeatureTypeT { DMF_Lines = 0, DMF_Areas = 1 };

/**
 * The lines and areas of the measurement job that are open: each point that is stored joins them. Another job
 * begins without any.
 *
 * It also lays the shapes of lines and areas through points.
 */
class LinesAreasManagerC : public OBS::CommandC {
public:
    /** Made on first use. */
    static LinesAreasManagerC* Instance();
    static void Cleanup();

    /** Points that are occupied and points that are logged each have their own lines and areas. What the user
     * opens is his; he sees and closes his own, and while he has none, those that are being logged. */
    enum OpenerT { OPENER_POINTS, OPENER_AUTO_POINTS };
    OpenerT GetShown() const;

    // What is open, in the order of opening

    short GetOpenLinesCount() const { return count(DMF_Lines); }
    short GetOpenAreasCount() const { return count(DMF_Areas); }
    /** Null unless exactly one is open. */
    ODM::DbFeatureRefC GetOnlyOpen(DMFeatureTypeT type) const { return GetOnlyOpen(type, GetShown()); }
    ODM::DbFeatureRefC GetOnlyOpen(DMFeatureTypeT type, OpenerT opener) const;
    /** Of lines, then of areas; or null. */
    ODM::DbFeatureRefC GetFirstOpen(OpenerT opener) const;
    bool IsLineOpen(const ODM::DbFeatureRefC& line) const { return isOpen(DMF_Lines, line); }
    bool IsAreaOpen(const ODM::DbFeatureRefC& area) const { return isOpen(DMF_Areas, area); }

    // A walk; false at the end.
    bool GetOpenLineFirst(ODM::DbFeatureRefC& line) { return first(DMF_Lines, line); }
    bool GetOpenLineNext(ODM::DbFeatureRefC& line) { return next(DMF_Lines, line); }
    bool GetOpenAreaFirst(ODM::DbFeatureRefC& area) { return first(DMF_Areas, area); }
    bool GetOpenAreaNext(ODM::DbFeatureRefC& area) { return next(DMF_Areas, area); }

    void OpenLine(const ODM::DbFeatureRefC& line) { open(DMF_Lines, line); }
    void OpenArea(const ODM::DbFeatureRefC& area) { open(DMF_Areas, area); }
    // The last point is marked as the end. Closed one by one they are so for all points.
    void CloseLine(const ODM::DbFeatureRefC& line) { close(DMF_Lines, line); }
    void CloseArea(const ODM::DbFeatureRefC& area) { close(DMF_Areas, area); }
    void CloseAllLines() { closeAll(DMF_Lines); }
    void CloseAllAreas() { closeAll(DMF_Areas); }
    /** Before another one is opened: what is being logged beside it goes on. */
    void CloseOwn();
    /** One that a code has begun, or gone back to, until the user opens it by hand; perhaps closed again. */
    void NoteOpenedByCode(const ODM::DbFeatureRefC& feature) { m_oOpen.byCode.add(feature); }
    bool IsOpenedByCode(const ODM::DbFeatureRefC& feature) const { return m_oOpen.byCode.has(feature); }

    // Storing a point

    /** Until the end only these are open. */
    void WorkFor(OpenerT opener);
    /** These points go on with what is open for the others. */
    void Join(OpenerT others);
    /** The same with what the user has opened since the last point, unless it is only his. Alone, it is not
     * his any more. */
    void TakeNew(bool alone);
    /** What the user has opened by hand, and measured no point since. */
    std::vector<ODM::DbFeatureRefC> GetNew() const;
    /** He wants to go on with one that is open already. */
    void OpenAgain(DMFeatureTypeT type, const ODM::DbFeatureRefC& feature);
    /** The next point is for that alone: the user's others are closed. */
    void KeepNew();
    /** At the end: open is what the user sees. */
    void ShowUser();
    /** While it lives a point is being logged: what is open then is not for the user. */
    class LoggingC : public UseLockC<LoggingC> {};

    /** While it lives a program surveys, perhaps above another survey. It begins only with what the user has
     * just opened by hand; at its end the same is open as before, but for what he has closed. */
    class ProgramC {
    public:
        /** What is being logged beneath it goes on. */
        explicit ProgramC(bool isLogging);
        ProgramC(const ProgramC&) = delete;
        ProgramC& operator=(const ProgramC&) = delete;
        ~ProgramC();

        static bool IsAny() { return !Instance()->m_oOpen.beneath.empty(); }
    };

    // Told at once of each change, with the number of open ones and as data what happened.
    static constexpr unsigned long NC_ON_LINE_OPEN = 1;
    static constexpr unsigned long NC_ON_LINE_CLOSE = 2;
    static constexpr unsigned long NC_ON_AREA_OPEN = 3;
    static constexpr unsigned long NC_ON_AREA_CLOSE = 4;
    OBS::SubjectC* GetOpenLinesCountSubject() { return &m_aKinds[DMF_Lines].subject; }
    OBS::SubjectC* GetOpenAreasCountSubject() { return &m_aKinds[DMF_Areas].subject; }

private:
    struct FeaturesT {
        std::vector<ODM::DbFeatureRefC> features;
        /** When they were made: in another file of the job another one may have the id. */
        std::vector<double> created;

        bool has(const ODM::DbFeatureRefC& feature) const;
        void add(const ODM::DbFeatureRefC& feature);
        void remove(const ODM::DbFeatureRefC& feature);
        /** Names the same ones in another file of their job. */
        void renew(const ODM::DbDatabaseC* job);
    };
    /** By type. */
    using OwnT = std::array<FeaturesT, 2>;
    /** By opener. */
    using AllT = std::array<OwnT, 2>;
    struct BeneathT {
        const ProgramC* program;
        AllT own;
        FeaturesT opened;
        bool isLogging;
    };
    struct OpenT {
        AllT own;
        /** Of the surveys beneath each program, the lowest first. */
        std::vector<BeneathT> beneath;
        /** Whose point is being stored. */
        std::optional<OpenerT> storing;
        /** By hand, since the user's last point; perhaps closed again. */
        FeaturesT opened;
        FeaturesT byCode;
        /** In the place of what is being logged, which he saw as his, or of nothing. The next point tells whose
         * it is. */
        bool isForLogged = false;

        /** Also beneath. */
        template <class Work>
        void forEachOwn(const Work& work);
    };

public:
    /** Brings back what was open, for a store that fails after it has opened or closed something. */
    class StateC {
    public:
        StateC() : m_oOpen(Instance()->m_oOpen) {}
        void Restore() const;

    private:
        const OpenT m_oOpen;
    };

    // Shapes

    enum AddResultT {
        /** There is no such line or area, or an error of which the user was told. */
        AR_Failure = 0,
        /** Also while a PointAddingLockC keeps all shapes as they are. */
        AR_Added = 1,
        /** The point has no place in the shape; with messages the user was told why. */
        AR_NotAdded = 2
    };
    class PointAddingLockC : public UseLockC<PointAddingLockC> {};

    /** Told with 0 after a point was added to a shape, or the points of a stored one have changed. */
    OBS::SubjectC* GetPointsAddedSubject() { return &m_oPointsAdded; }

    // Into a stored line or area. The position counts points: the new one comes after that many and one more.
    static AddResultT AddPointToLine(const ODM::DbTechnicalPointRefC& point, const ODM::DbFeatureRefC& line,
                                     const ODM::DbDatabaseC* job, bool messages);
    static AddResultT AddPointToArea(const ODM::DbTechnicalPointRefC& point, const ODM::DbFeatureRefC& area,
                                     const ODM::DbDatabaseC* job, bool messages);
    static AddResultT InsertPointInLine(const ODM::DbTechnicalPointRefC& point,
                                        const ODM::DbFeatureRefC& line, const ODM::DbDatabaseC* job,
                                        unsigned long position, bool messages);
    static AddResultT InsertPointInArea(const ODM::DbTechnicalPointRefC& point,
                                        const ODM::DbFeatureRefC& area, const ODM::DbDatabaseC* job,
                                        unsigned long position, bool messages);

    // Into a shape alone. With setBeginFlag its first point is marked as the beginning, in the job.
    static AddResultT AddPointToSegmentCollection(const ODM::DbTechnicalPointRefC& point,
                                                  const ODM::DbDatabaseC* job, GMP::SegmentCollectionC* shape,
                                                  DMFeatureTypeT type, bool messages,
                                                  bool setBeginFlag = true);
    static AddResultT InsertPointInSegmentCollection(const ODM::DbTechnicalPointRefC& point,
                                                     const ODM::DbDatabaseC* job,
                                                     GMP::SegmentCollectionC* shape, unsigned long position,
                                                     DMFeatureTypeT type, bool messages,
                                                     bool setBeginFlag = true);
    /** An arc from the last point of the shape; an empty one begins with start. */
    static AddResultT Add3PtCurveToSegmentCollection(const ODM::DbTechnicalPointRefC& start,
                                                     const ODM::DbTechnicalPointRefC& mid,
                                                     const ODM::DbTechnicalPointRefC& end,
                                                     const ODM::DbDatabaseC* job,
                                                     GMP::SegmentCollectionC* shape, DMFeatureTypeT type,
                                                     bool messages, bool = false);

    /** With which the line or area goes on; null when its shape has none. */
    static ODM::DbTechnicalPointRefC GetLastPoint(const ODM::DbFeatureRefC& feature,
                                                  const ODM::DbDatabaseC* job);
    static bool OnePoint(DMFeatureTypeT type, const GMP::SegmentCollectionC* shape);
    static unsigned long GetNumberOfPointsInFeature(DMFeatureTypeT type,
                                                    const GMP::SegmentCollectionC* shape);
    /** Some vertex stands for no point of the job, or there is no shape. */
    static bool HasNonLinkedPoints(const ODM::DbFeatureRefC& feature);

private:
    struct KindT {
        size_t place = 0;
        OBS::SubjectC subject;
    };
    /** By it a job is known again: a renamed one by its file, a copy by its name. */
    struct JobT {
        StringC name;
        std::string file;
        double created = 0;

        bool isSame(const JobT& other) const
        {
            return created == other.created && (name == other.name || file == other.file);
        }
    };

    LinesAreasManagerC();

    const FeaturesT& shown(DMFeatureTypeT type) const { return m_oOpen.own[GetShown()][type]; }
    short count(DMFeatureTypeT type) const { return static_cast<short>(shown(type).features.size()); }
    bool isOpen(DMFeatureTypeT type, const ODM::DbFeatureRefC& feature) const
    {
        return shown(type).has(feature);
    }
    bool first(DMFeatureTypeT type, ODM::DbFeatureRefC& feature);
    bool next(DMFeatureTypeT type, ODM::DbFeatureRefC& feature);

    OwnT newOnes() const;
    /** What is not among them has ended. */
    void replace(OpenerT opener, const OwnT& by);
    void open(DMFeatureTypeT type, const ODM::DbFeatureRefC& feature);
    void close(DMFeatureTypeT type, const ODM::DbFeatureRefC& feature);
    void closeAll(DMFeatureTypeT type);
    /** Tells of what the change opens and closes for the user. */
    template <class Work>
    void change(const Work& work);
    static std::optional<JobT> measurementJob();
    void OnMeasJobChanged(unsigned short code, unsigned long data);

    static AddResultT addToFeature(DMFeatureTypeT type, const ODM::DbTechnicalPointRefC& point,
                                   const ODM::DbFeatureRefC& feature, const ODM::DbDatabaseC* job,
                                   unsigned long position, bool messages);

    OpenT m_oOpen;
    std::array<KindT, 2> m_aKinds;
    OBS::SubjectC m_oPointsAdded;
    /** Nothing before the first job is known. */
    std::optional<JobT> m_oJob;
    OBS::ObserverC m_oJobObserver;
};

}  // namespace FWK

#pragma once

#include "Framework/FWK_UseLock.h"

#include "GMP_Geometry.h"
#include "OBS_Observer.h"
#include "ODM/Features.h"
#include "ODM/Points.h"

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

    // What is open, in the order of opening

    short GetOpenLinesCount() const { return static_cast<short>(m_oLines.features.size()); }
    short GetOpenAreasCount() const { return static_cast<short>(m_oAreas.features.size()); }
    /** Null unless exactly one is open. */
    ODM::DbFeatureRefC GetOnlyOpen(DMFeatureTypeT type) const;
    bool IsLineOpen(const ODM::DbFeatureRefC& line) const { return m_oLines.has(line); }
    bool IsAreaOpen(const ODM::DbFeatureRefC& area) const { return m_oAreas.has(area); }

    // A walk; false at the end.
    bool GetOpenLineFirst(ODM::DbFeatureRefC& line) { return m_oLines.first(line); }
    bool GetOpenLineNext(ODM::DbFeatureRefC& line) { return m_oLines.next(line); }
    bool GetOpenAreaFirst(ODM::DbFeatureRefC& area) { return m_oAreas.first(area); }
    bool GetOpenAreaNext(ODM::DbFeatureRefC& area) { return m_oAreas.next(area); }

    void OpenLine(const ODM::DbFeatureRefC& line) { open(m_oLines, line); }
    void OpenArea(const ODM::DbFeatureRefC& area) { open(m_oAreas, area); }
    // The last point is marked as the end.
    void CloseLine(const ODM::DbFeatureRefC& line) { close(m_oLines, line); }
    void CloseArea(const ODM::DbFeatureRefC& area) { close(m_oAreas, area); }
    void CloseAllLines() { closeAll(m_oLines); }
    void CloseAllAreas() { closeAll(m_oAreas); }

    /** Points that are occupied and points that are logged each have their own lines and areas. The user sees
     * and changes those of the occupied ones; when these have none, those that are being logged. */
    enum OpenerT { OPENER_POINTS, OPENER_AUTO_POINTS };
    OpenerT GetOpener() const { return m_eOpener; }
    /** Of the other kind's lines and areas: none, those that all draw, or what the user has opened since the
     * last point, unless the own ones are open. */
    enum ShareT { SHARE_NONE, SHARE_ALL, SHARE_NEW };
    /** Before a point is stored: its own are open then, and what it shares. */
    void ReturnTo(OpenerT opener, ShareT share);
    /** After it. */
    void ShowUser();
    /** While it lives a point is being logged: what is open then is not for the user. */
    class LoggingC : public UseLockC<LoggingC> {};

    // Told at once of each change, with the number of open ones and as data what happened.
    static constexpr unsigned long NC_ON_LINE_OPEN = 1;
    static constexpr unsigned long NC_ON_LINE_CLOSE = 2;
    static constexpr unsigned long NC_ON_AREA_OPEN = 3;
    static constexpr unsigned long NC_ON_AREA_CLOSE = 4;
    OBS::SubjectC* GetOpenLinesCountSubject() { return &m_oLines.subject; }
    OBS::SubjectC* GetOpenAreasCountSubject() { return &m_oAreas.subject; }

private:
    struct FeaturesT {
        std::vector<ODM::DbFeatureRefC> features;
        /** When they were made: in another file of the job another one may have the id. */
        std::vector<double> created;

        /** Names the same ones in another file of their job; false when some are not there. */
        bool renew(const ODM::DbDatabaseC* job);
        void remove(const ODM::DbFeatureRefC& feature);
    };
    struct OwnT {
        FeaturesT lines;
        FeaturesT areas;

        bool isEmpty() const { return lines.features.empty() && areas.features.empty(); }
    };

public:
    /** Brings back what was open, for a store that fails after it has opened or closed something. */
    class StateC {
    public:
        StateC();
        void Restore() const;

    private:
        OwnT m_oOpen;
        OwnT m_oOthers;
        OpenerT m_eOpener;
        bool m_bByUser;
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

    /** Told with 0 after a point was added to a shape. */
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
    struct OpenT : FeaturesT {
        explicit OpenT(DMFeatureTypeT kind) : type(kind) {}

        DMFeatureTypeT type;
        size_t place = 0;
        OBS::SubjectC subject;

        bool has(const ODM::DbFeatureRefC& feature) const;
        bool first(ODM::DbFeatureRefC& feature);
        bool next(ODM::DbFeatureRefC& feature);
        void tell(bool opened);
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

    void open(OpenT& kind, const ODM::DbFeatureRefC& feature);
    void close(OpenT& kind, const ODM::DbFeatureRefC& feature);
    void closeAll(OpenT& kind);
    void show(const OwnT& own);
    void changeOver();
    static std::optional<JobT> measurementJob();
    void OnMeasJobChanged(unsigned short code, unsigned long data);

    static AddResultT addToFeature(DMFeatureTypeT type, const ODM::DbTechnicalPointRefC& point,
                                   const ODM::DbFeatureRefC& feature, const ODM::DbDatabaseC* job,
                                   unsigned long position, bool messages);

    OpenT m_oLines{DMF_Lines};
    OpenT m_oAreas{DMF_Areas};
    OpenerT m_eOpener = OPENER_POINTS;
    /** Of the other opener. */
    OwnT m_oOthers;
    /** The user has changed what is open since the last point. */
    bool m_bByUser = false;
    OBS::SubjectC m_oPointsAdded;
    /** Nothing before the first job is known. */
    std::optional<JobT> m_oJob;
    OBS::ObserverC m_oJobObserver;
};

}  // namespace FWK

#pragma once

#include "Framework/FWK_UseLock.h"

#include "GMP_Geometry.h"
#include "OBS_Observer.h"
#include "ODM/Features.h"
#include "ODM/Points.h"

#include <array>
#include <optional>

namespace FWK {

/** A feature is a line or an area. */
enum DMFeatureTypeT { DMF_Lines = 0, DMF_Areas = 1 };

/**
 * The lines and areas of the measurement job that are open: each point that is stored joins them.
 * Points/LineAreaSelection.h tells which ones are open for a point. When another job becomes the measurement
 * job, none are open there.
 *
 * It also lays the shapes of lines and areas through points.
 */
class LinesAreasManagerC : public OBS::CommandC {
public:
    /** Made on first use. */
    static LinesAreasManagerC* Instance();
    static void Cleanup();

    /** The user's points (OPENER_POINTS) and the auto points, which the instrument logs by itself, each have
     * their own open lines and areas. What the user opens by hand is for his points. He sees and closes his
     * own; while he has none, he sees and closes those of the auto points. */
    enum OpenerT { OPENER_POINTS, OPENER_AUTO_POINTS };
    OpenerT GetShown() const;

    // What is open, in the order of opening

    short GetOpenLinesCount() const { return count(DMF_Lines); }
    short GetOpenAreasCount() const { return count(DMF_Areas); }
    /** Null unless exactly one is open. */
    ODM::DbFeatureRefC GetOnlyOpen(DMFeatureTypeT type) const { return GetOnlyOpen(type, GetShown()); }
    ODM::DbFeatureRefC GetOnlyOpen(DMFeatureTypeT type, OpenerT opener) const;
    /** The first open line, without one the first open area, else null. */
    ODM::DbFeatureRefC GetFirstOpen(OpenerT opener) const;
    bool IsLineOpen(const ODM::DbFeatureRefC& line) const { return isOpen(DMF_Lines, line); }
    bool IsAreaOpen(const ODM::DbFeatureRefC& area) const { return isOpen(DMF_Areas, area); }

    // Go through the open lines or areas; false when there is no further one.
    bool GetOpenLineFirst(ODM::DbFeatureRefC& line) { return first(DMF_Lines, line); }
    bool GetOpenLineNext(ODM::DbFeatureRefC& line) { return next(DMF_Lines, line); }
    bool GetOpenAreaFirst(ODM::DbFeatureRefC& area) { return first(DMF_Areas, area); }
    bool GetOpenAreaNext(ODM::DbFeatureRefC& area) { return next(DMF_Areas, area); }

    void OpenLine(const ODM::DbFeatureRefC& line) { open(DMF_Lines, line); }
    void OpenArea(const ODM::DbFeatureRefC& area) { open(DMF_Areas, area); }
    // Closing marks the last point as the end of the line or area. CloseLine and CloseArea close for the
    // user's points and for auto points. So do CloseAllLines and CloseAllAreas, but while a point is stored
    // they close only for points of its kind.
    void CloseLine(const ODM::DbFeatureRefC& line) { close(DMF_Lines, line); }
    void CloseArea(const ODM::DbFeatureRefC& area) { close(DMF_Areas, area); }
    void CloseAllLines() { closeAll(DMF_Lines); }
    void CloseAllAreas() { closeAll(DMF_Areas); }
    /** Called before another line or area is opened: closes those of the user, but not those of the auto
     * points. While an auto point is stored it is the other way round. */
    void CloseOwn();
    /** A code has opened this line or area, not the user. That is remembered until he opens it by hand, also
     * while it is closed. */
    void NoteOpenedByCode(const ODM::DbFeatureRefC& feature) { m_oOpen.byCode.add(feature); }
    bool IsOpenedByCode(const ODM::DbFeatureRefC& feature) const { return m_oOpen.byCode.has(feature); }

    // Storing a point

    /** Called before a point of this opener is stored: until ShowUser only the lines and areas for such
     * points count as open. */
    void WorkFor(OpenerT opener);
    /** The point being stored, and the next ones of its kind, join what is open for the others. What was open
     * for its own kind ends. */
    void Join(OpenerT others);
    /** An auto point joins the line or area that the user has opened by hand since his last point, but not
     * one that he opened for his own points alone (see isForLogged). With alone it is then open only for auto
     * points. */
    void TakeNew(bool alone);
    /** What the user has opened by hand since he measured his last point, and not closed again. */
    std::vector<ODM::DbFeatureRefC> GetNew() const;
    /** The user opens a line or area by hand that is open already. It counts as just opened, and takes his
     * next point. */
    void OpenAgain(DMFeatureTypeT type, const ODM::DbFeatureRefC& feature);
    /** Closes the user's lines and areas, except those that he has just opened by hand. */
    void KeepNew();
    /** This line or area counts no longer as just opened by hand: KeepNew closes it, too. */
    void LeaveNew(const ODM::DbFeatureRefC& feature) { m_oOpen.opened.remove(feature); }
    /** Called once the point is stored: what the user sees counts as open again. */
    void ShowUser();
    /** Lives while an auto point is stored. The lines and areas that the auto point opens and closes are not
     * the user's: his pages do not follow them. */
    class LoggingC : public UseLockC<LoggingC> {};

    /** Lives while a program surveys, perhaps above another survey. The program begins only with those lines
     * and areas that the user has just opened by hand. At its end the same are open as before, except those
     * that he has closed. */
    class ProgramC {
    public:
        /** isLogging: auto points are being logged beneath the program, and go on with their lines and
         * areas. */
        explicit ProgramC(bool isLogging);
        ProgramC(const ProgramC&) = delete;
        ProgramC& operator=(const ProgramC&) = delete;
        ~ProgramC();

        static bool IsAny() { return !Instance()->m_oOpen.beneath.empty(); }
    };

    // The subjects tell of each change at once. The code is the number of lines or areas that are open now,
    // the data is one of these constants.
    static constexpr unsigned long NC_ON_LINE_OPEN = 1;
    static constexpr unsigned long NC_ON_LINE_CLOSE = 2;
    static constexpr unsigned long NC_ON_AREA_OPEN = 3;
    static constexpr unsigned long NC_ON_AREA_CLOSE = 4;
    OBS::SubjectC* GetOpenLinesCountSubject() { return &m_aKinds[DMF_Lines].subject; }
    OBS::SubjectC* GetOpenAreasCountSubject() { return &m_aKinds[DMF_Areas].subject; }

private:
    struct FeaturesT {
        std::vector<ODM::DbFeatureRefC> features;
        /** When each of them was made. In another file of the same job, another line may have the same unique
         * id. */
        std::vector<double> created;

        bool has(const ODM::DbFeatureRefC& feature) const;
        void add(const ODM::DbFeatureRefC& feature);
        void remove(const ODM::DbFeatureRefC& feature);
        /** Refers to the same lines and areas in this file of their job, and drops those that it does not
         * have. */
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
        /** What was open when each running program began, the first program first. */
        std::vector<BeneathT> beneath;
        /** Whose point is being stored; none between two stores. */
        std::optional<OpenerT> storing;
        /** Opened by hand since the user's last point, and perhaps closed again. */
        FeaturesT opened;
        FeaturesT byCode;
        /** The next auto point may join what the user has opened by hand: the auto points had nothing open,
         * or he saw their line as his own and opened this one in its place. The next point decides who goes
         * on with it. */
        bool isForLogged = false;

        /** Calls the work for each opener, also for what was open beneath the programs. */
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

    /** Tells, with code 0, that a point was added to a shape, or that the points of a stored line or area
     * have changed. */
    OBS::SubjectC* GetPointsAddedSubject() { return &m_oPointsAdded; }

    // Put a point into a stored line or area. Position 0 is behind its first point, 1 behind the second one.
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

    // Put a point into a shape, and store only a mark: with setBeginFlag the first point of the shape is
    // marked in the job as the beginning.
    static AddResultT AddPointToSegmentCollection(const ODM::DbTechnicalPointRefC& point,
                                                  const ODM::DbDatabaseC* job, GMP::SegmentCollectionC* shape,
                                                  DMFeatureTypeT type, bool messages,
                                                  bool setBeginFlag = true);
    static AddResultT InsertPointInSegmentCollection(const ODM::DbTechnicalPointRefC& point,
                                                     const ODM::DbDatabaseC* job,
                                                     GMP::SegmentCollectionC* shape, unsigned long position,
                                                     DMFeatureTypeT type, bool messages,
                                                     bool setBeginFlag = true);
    /** Adds an arc from the last point of the shape through mid to end. An empty shape begins with start. */
    static AddResultT Add3PtCurveToSegmentCollection(const ODM::DbTechnicalPointRefC& start,
                                                     const ODM::DbTechnicalPointRefC& mid,
                                                     const ODM::DbTechnicalPointRefC& end,
                                                     const ODM::DbDatabaseC* job,
                                                     GMP::SegmentCollectionC* shape, DMFeatureTypeT type,
                                                     bool messages, bool = false);

    /** The point from which the line or area goes on; null when it has no points. */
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
    /** Tells whether another job has become the measurement job. A renamed job is still the same, by its
     * file, and so is a copy, by its name. */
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
    /** Tells the job what is open for the user's next point, while he has opened any of it by hand. */
    void noteNew();
    /** From now on these are open for the opener; what else was open for him ends. */
    void replace(OpenerT opener, const OwnT& by);
    void open(DMFeatureTypeT type, const ODM::DbFeatureRefC& feature);
    void close(DMFeatureTypeT type, const ODM::DbFeatureRefC& feature);
    void closeAll(DMFeatureTypeT type);
    /** Does the work and tells the subjects what it has opened or closed for the user. */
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
    /** The job of the open lines and areas; none until one is known. */
    std::optional<JobT> m_oJob;
    OBS::ObserverC m_oJobObserver;
    /** What the job was told of since it came into use, by unique id. */
    std::vector<unsigned long> m_aNoted;
};

}  // namespace FWK

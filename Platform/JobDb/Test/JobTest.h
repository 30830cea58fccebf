/*
 * Gives the database tests a job to work on: a temporary folder stands in for the root "card", a
 * connection points at its jobs directory, and the constructor creates "SITE" there and opens it
 * for writing. A test opens a WriteC scope, stores points with addPoint, and reads them back
 * through all and ids, which run a filter and a sort criterion over the job's extent. Changes are
 * committed when the WriteC scope ends, so checks of what was kept belong after it.
 */
#pragma once

#include <string>

#include "ODM/Codes.h"
#include "ODM/CoordinateSystem.h"
#include "ODM/Database.h"
#include "ODM/Features.h"
#include "ODM/Points.h"
#include "ODM/TotalStation.h"
#include "ODM/Transaction.h"
#include "UTL_Files.h"
#include "UTL_Test.h"

namespace ODM {

/** A scope for writes that a test means to keep. */
class WriteC {
public:
    WriteC() { m_oTransaction.Begin(true, false); }
    // Destructors are noexcept by default, so without noexcept(false) an error thrown by Commit
    // would end the process instead of reaching the test.
    ~WriteC() noexcept(false) { m_oTransaction.Commit(); }

private:
    DbTransactionC m_oTransaction;
};

/** A job "SITE" in a folder of its own, open for writing. */
class JobTest : public UTL::TestC {
protected:
    JobTest()
    {
        // The root has to be mapped before Connect, whose path "\card\jobs" begins with it. Any
        // other root name gives an empty string.
        UTL::SetRoots(
            [this](const std::string& root) { return root == "card" ? folder.path() : std::string(); });
        connection.Connect("\\card\\jobs");
        create("SITE");
        job.UseConnection(&connection);
        job.Open("SITE", DbDatabaseC::AS_Write);
    }

    // The same place as the connection's path, seen from the host: "SITE" becomes jobs/SITE.xcf in
    // the temporary folder.
    std::string hostPath(const std::string& name) const { return folder.path() + "/jobs/" + name + ".xcf"; }

    void create(const std::string& name)
    {
        DbDatabaseInfoC info;
        info.SetDatabaseName(name);
        info.SetJobName(name);
        connection.CreateDatabase(info);
    }

    /** Stores a measured point or, when the job has a point of this id, a further measurement of it. */
    DbTechnicalPointC* addPoint(const StringC& id, double time = 0, int coordinateClass = 35,
                                double north = 0, double east = 0)
    {
        // Looking the id up first lets several measurements share one abstract point:
        // addPoint("A", 1) and addPoint("A", 2) give two technical points but one "A".
        DbAbstractPointRefC point = pointOf(id);
        if (!point.Ptr()) {
            point = DbAbstractPointC::CreateAbstractPoint(&job);
            point->SetPointId(id);
        }
        DbTechnicalPointC* measured = DbTechnicalPointC::CreateTechnicalPoint(&job);
        measured->SetAbstractPoint(point);
        measured->SetTimeStamp(time);
        measured->SetPosition(gridPosition(north, east));
        measured->SetCoordinateClass(SDI::PositionC::CoordinateClassEnumT(coordinateClass));
        return measured;
    }

    static SDI::PositionC gridPosition(double north, double east)
    {
        return {{SDI::CoordinateReferenceSystemC::SYSTEM_GRID, SDI::CoordinateReferenceSystemC::DATUM_LOCAL,
                 SDI::CoordinateReferenceSystemC::HEIGHT_ELLIPSOIDAL},
                {north, east, 0}};
    }

    // Walks through all abstract points and returns the first match, or an empty reference when
    // there is none.
    DbAbstractPointRefC pointOf(const StringC& id) const
    {
        for (const DbAbstractPointRefC& point : all<DbAbstractPointC>())
            if (point->GetPointId() == id)
                return point;
        return {};
    }

    /** The objects of a selection in its order. */
    template <class T>
    std::vector<RefC<T>> all(const FilterC<T>* filter = nullptr, int criterion = 0,
                             int order = SO_Ascending) const
    {
        std::vector<RefC<T>> found;
        const SortCriterionC<T> sort(order, criterion);
        const ExtentC<T> extent(&job);
        IteratorC<T> objects;
        for (extent.Select(filter, &sort, objects); objects.Not_done(); objects.Advance())
            found.push_back(objects.GetElement());
        return found;
    }

    /** The point ids of a selection in its order. */
    std::vector<std::string> ids(const DbTechnicalPointFilterC* filter = nullptr,
                                 int criterion = DbTechnicalPointC::SC_PointId,
                                 int order = SO_Ascending) const
    {
        // A point measured twice appears twice here, since technical points are listed and not
        // abstract ones.
        std::vector<std::string> found;
        for (const DbTechnicalPointRefC& point : all(filter, criterion, order))
            found.push_back(point->GetAbstractPoint()->GetPointId().ToNarrow());
        return found;
    }

    // Returns the kind of the DbErrorC that the call throws, or 0 when it returns normally.
    // Exceptions of other types pass through.
    template <class Call>
    static long errorOf(Call call)
    {
        try {
            call();
        } catch (const DbErrorC& error) {
            return error.GetKind();
        }
        return 0;
    }

    // Members are destroyed in reverse order: the job goes before the connection it uses, and the
    // folder last.
    UTL::TemporaryFolderC folder;
    DbConnectionC connection;
    DbDatabaseC job;
};

using IdsT = std::vector<std::string>;

}  // namespace ODM

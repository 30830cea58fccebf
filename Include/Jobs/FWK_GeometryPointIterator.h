#pragma once

#include "Jobs/FWK_JobHelper.h"

#include "GMP_Geometry.h"
#include "GUI_PlaceIterator.h"
#include "ODM/Points.h"

namespace FWK {

/**
 * The vertices of a shape by their point ids, to be listed and edited. The shape belongs to the caller and
 * must outlast the list. An operation that answers false has changed nothing.
 */
class GeometryPointIteratorC : public GUI::PlaceIteratorC {
public:
    GeometryPointIteratorC(GMP::MultipointC* shape, ODM::DbDatabaseC* job);

    /** By point id, exactly. */
    bool Search(const StringC& text, bool nearest = false) override;
    /** By index. */
    bool SearchUnique(const StringC& text, bool nearest = false) override;
    const StringC& GetElementStr() override;
    const StringC& GetUniqueStr() override;
    bool IsDeletable() override { return true; }
    bool Delete() override { return RemovePoint(); }

    bool GetCurrentGeometryPoint(GMP::Point3DC& point) const { return m_poShape->GetPoint(place(), point); }
    bool UpdateCurrentGeometryPoint(const GMP::Point3DC& point);
    void EnablePoint(bool enable) { m_poShape->EnablePoint(enable, place(), 1); }
    bool IsPointEnabled() const { return m_poShape->IsEnabled(place()); }

    /** Puts the point before the current vertex. The first point gives an empty shape its coordinate
     * system. */
    bool InsertPoint(const ODM::DbTechnicalPointRefC& point);
    bool RemovePoint();
    /** Takes out the vertices whose points are gone from the job or marked deleted. */
    void RemoveDeletedPoints();

    /** The point behind the current vertex; null when there is none. */
    ODM::DbTechnicalPointRefC GetCurrentPointRef() const { return pointAt(place()); }
    ODM::DbTechnicalPointC* GetCurrentPoint() const { return GetCurrentPointRef().Ptr(); }
    /** Whether a vertex has the point's id. */
    bool CheckIfPointAlreadyInList(const ODM::DbTechnicalPointRefC& point) const;

protected:
    std::size_t GetCount() const override { return std::size_t(count()); }

private:
    int count() const { return m_poShape->GetPointCount(); }
    int place() const { return int(GetPlace()); }
    ODM::DbTechnicalPointRefC pointAt(int index) const;
    StringC idAt(int index) const;

    GMP::MultipointC* m_poShape;
    JobHelperC m_oJob;
    StringC m_sElement;
    StringC m_sUnique;
};

}  // namespace FWK

#pragma once

#include "Jobs/FWK_JobHelper.h"

#include "GMP_Geometry.h"
#include "GUI_ListIterator.h"
#include "ODM/Points.h"

namespace FWK {

/**
 * The vertices of a shape by their point ids, to be listed and edited. The shape belongs to the caller and
 * must outlast the list. An operation that answers false has changed nothing.
 */
class GeometryPointIteratorC : public GUI::ListIteratorC {
public:
    GeometryPointIteratorC(GMP::MultipointC* shape, ODM::DbDatabaseC* job);

    bool Advance() override;
    bool StepBack() override;
    bool Reset(bool toLast = false) override;
    bool IsAtBegin() override { return m_iIndex == 0; }
    bool IsAtEnd() override { return m_iIndex + 1 >= count(); }
    bool IsEmpty() override { return count() == 0; }
    /** By point id, exactly. */
    bool Search(const StringC& text, bool nearest = false) override;
    /** By index. */
    bool SearchUnique(const StringC& text, bool nearest = false) override;
    const StringC& GetElementStr() override;
    const StringC& GetUniqueStr() override;
    unsigned short GetItemCount() override { return static_cast<unsigned short>(count()); }
    bool IsDeletable() override { return true; }
    bool Delete() override { return RemovePoint(); }

    bool GetCurrentGeometryPoint(GMP::Point3DC& point) const { return m_poShape->GetPoint(m_iIndex, point); }
    bool UpdateCurrentGeometryPoint(const GMP::Point3DC& point);
    void EnablePoint(bool enable) { m_poShape->EnablePoint(enable, m_iIndex, 1); }
    bool IsPointEnabled() const { return m_poShape->IsEnabled(m_iIndex); }

    /** Before the current vertex. The first point gives an empty shape its coordinate system. */
    bool InsertPoint(const ODM::DbTechnicalPointRefC& point);
    bool RemovePoint();
    /** Takes out the vertices whose points are gone from the job or marked deleted. */
    void RemoveDeletedPoints();

    /** The point behind the current vertex; null when there is none. */
    ODM::DbTechnicalPointRefC GetCurrentPointRef() const { return pointAt(m_iIndex); }
    ODM::DbTechnicalPointC* GetCurrentPoint() const { return GetCurrentPointRef().Ptr(); }
    /** Whether a vertex has the point's id. */
    bool CheckIfPointAlreadyInList(const ODM::DbTechnicalPointRefC& point) const;

private:
    int count() const { return m_poShape->GetPointCount(); }
    ODM::DbTechnicalPointRefC pointAt(int index) const;
    StringC idAt(int index) const;

    GMP::MultipointC* m_poShape;
    JobHelperC m_oJob;
    int m_iIndex = 0;
    StringC m_sElement;
    StringC m_sUnique;
};

}  // namespace FWK

/*
 * Presents the vertices of a multipoint shape as a list of technical points and edits the shape in
 * place. A vertex is addressed by its index, from which the stored point and its id are looked up
 * on demand. Removing vertices shifts the later indexes, so the current place is brought back into
 * range afterwards.
 */
#include "Jobs/FWK_GeometryPointIterator.h"

#include "Jobs/FWK_DBCommonFunctions.h"

#include "UTL_Log.h"

namespace FWK {

GeometryPointIteratorC::GeometryPointIteratorC(GMP::MultipointC* shape, ODM::DbDatabaseC* job)
    : m_poShape(shape)
{
    UTL_CHECK(m_oJob.AttachDatabase(job));
}

ODM::DbTechnicalPointRefC GeometryPointIteratorC::pointAt(int index) const
{
    GMP::Point3DC vertex;
    return m_poShape->GetPoint(index, vertex)
               ? DBCommonFunctionsC::GetTechPointRefFromPoint3DC(&vertex, m_oJob.GetDatabase())
               : ODM::DbTechnicalPointRefC();
}

StringC GeometryPointIteratorC::idAt(int index) const
{
    return DBCommonFunctionsC::GetPointId(pointAt(index));
}

const StringC& GeometryPointIteratorC::GetElementStr()
{
    m_sElement = idAt(place());
    return m_sElement;
}

const StringC& GeometryPointIteratorC::GetUniqueStr()
{
    // The index serves as the unique text because a point may occur twice in a shape, and its id
    // would then stand for both vertices.
    m_sUnique.Format(L"%d", place());
    return m_sUnique;
}

bool GeometryPointIteratorC::Search(const StringC& text, bool nearest)
{
    // A nearest search finds nothing, as the vertices stand in shape order and are not sorted by
    // id.
    for (int index = 0; index < count() && !nearest; ++index)
        if (idAt(index) == text)
            return GoTo(std::size_t(index));
    return false;
}

bool GeometryPointIteratorC::SearchUnique(const StringC& text, bool nearest)
{
    int index = -1;
    // Negative numbers are turned away before the cast, which would make a huge index of -1.
    return !nearest && text.Scan(L"%d", index) == 1 && index >= 0 && GoTo(std::size_t(index));
}

bool GeometryPointIteratorC::UpdateCurrentGeometryPoint(const GMP::Point3DC& point)
{
    return GMP::SUCCEEDED(m_poShape->UpdatePoint(place(), point));
}

bool GeometryPointIteratorC::InsertPoint(const ODM::DbTechnicalPointRefC& point)
{
    GMP::Point3DC vertex;
    if (!DBCommonFunctionsC::MapTechPoint2GeoPoint(point, vertex))
        return false;
    // The vertex is brought into the coordinate system of the shape before it is inserted; if that
    // fails, the shape stays unchanged.
    return DBCommonFunctionsC::ProjectIntoShape(vertex, *m_poShape) &&
           GMP::SUCCEEDED(m_poShape->InsertPoint(place(), vertex));
}

bool GeometryPointIteratorC::RemovePoint()
{
    if (IsEmpty() || GMP::FAILED(m_poShape->RemovePoints(place())))
        return false;
    KeepInside();
    return true;
}

void GeometryPointIteratorC::RemoveDeletedPoints()
{
    // Goes backwards because a removal moves the later vertices down: once 3 is taken out, the old
    // 4 stands at 3 and has been checked already, while 0 to 2 have not moved.
    for (int index = count() - 1; index >= 0; --index) {
        const auto point = pointAt(index);
        const bool isGone = !point.IsInDB() || (point->GetStatus() & ODM::DbTechnicalPointC::ST_Deleted);
        if (isGone)
            UTL_CHECK(GMP::SUCCEEDED(m_poShape->RemovePoints(index)));
    }
    KeepInside();
}

bool GeometryPointIteratorC::CheckIfPointAlreadyInList(const ODM::DbTechnicalPointRefC& point) const
{
    const StringC id = DBCommonFunctionsC::GetPointId(point);
    for (int index = 0; index < count() && !point.IsNull(); ++index)
        if (pointAt(index).IsInDB() && idAt(index) == id)
            return true;
    return false;
}

}  // namespace FWK

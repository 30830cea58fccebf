#include "Jobs/FWK_GeometryPointIterator.h"

#include "Jobs/FWK_DBCommonFunctions.h"

#include "UTL_Log.h"

namespace FWK {

GeometryPointIteratorC::GeometryPointIteratorC(GMP::MultipointC* shape, ODM::DbDatabaseC* job)
    : m_poShape(shape)
{
    UTL_CHECK(m_oJob.AttachDatabase(job));
}

bool GeometryPointIteratorC::Advance()
{
    if (IsAtEnd())
        return false;
    ++m_iIndex;
    return true;
}

bool GeometryPointIteratorC::StepBack()
{
    if (IsAtBegin())
        return false;
    --m_iIndex;
    return true;
}

bool GeometryPointIteratorC::Reset(bool toLast)
{
    m_iIndex = toLast ? std::max(count() - 1, 0) : 0;
    return true;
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
    m_sElement = idAt(m_iIndex);
    return m_sElement;
}

const StringC& GeometryPointIteratorC::GetUniqueStr()
{
    m_sUnique.Format(L"%d", m_iIndex);
    return m_sUnique;
}

bool GeometryPointIteratorC::Search(const StringC& text, bool nearest)
{
    for (int index = 0; index < count() && !nearest; ++index) {
        if (idAt(index) == text) {
            m_iIndex = index;
            return true;
        }
    }
    return false;
}

bool GeometryPointIteratorC::SearchUnique(const StringC& text, bool nearest)
{
    int index = -1;
    if (nearest || text.Scan(L"%d", index) != 1 || index < 0 || index >= count())
        return false;
    m_iIndex = index;
    return true;
}

bool GeometryPointIteratorC::UpdateCurrentGeometryPoint(const GMP::Point3DC& point)
{
    return GMP::SUCCEEDED(m_poShape->UpdatePoint(m_iIndex, point));
}

bool GeometryPointIteratorC::InsertPoint(const ODM::DbTechnicalPointRefC& point)
{
    GMP::Point3DC vertex;
    if (!DBCommonFunctionsC::MapTechPoint2GeoPoint(point, vertex))
        return false;
    return DBCommonFunctionsC::ProjectIntoShape(vertex, *m_poShape) &&
           GMP::SUCCEEDED(m_poShape->InsertPoint(m_iIndex, vertex));
}

bool GeometryPointIteratorC::RemovePoint()
{
    if (IsEmpty() || GMP::FAILED(m_poShape->RemovePoints(m_iIndex)))
        return false;
    m_iIndex = std::min(m_iIndex, std::max(count() - 1, 0));
    return true;
}

void GeometryPointIteratorC::RemoveDeletedPoints()
{
    for (int index = count() - 1; index >= 0; --index) {
        const auto point = pointAt(index);
        const bool isGone = !point.IsInDB() || (point->GetStatus() & ODM::DbTechnicalPointC::ST_Deleted);
        if (isGone)
            UTL_CHECK(GMP::SUCCEEDED(m_poShape->RemovePoints(index)));
    }
    m_iIndex = std::min(m_iIndex, std::max(count() - 1, 0));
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

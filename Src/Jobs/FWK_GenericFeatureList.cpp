/*
 * Lists the features of a job by id in a table, with a triangle count for terrain shapes. The
 * iterator selects, searches, counts and deletes features in the database, and opens the
 * measurement job if it is given none. The control asks the iterator for the current feature when
 * it fills a row, and keeps the counts in a map by unique id. That map is emptied when the
 * database changes or the list is refreshed.
 */
#include "Jobs/FWK_GenericFeatureList.h"

#include "Framework/FWK_ListView.h"
#include "Jobs/FWK_ListReading.h"
#include "Tokens/Jobs.h"

#include "GMP_Geometry.h"
#include "GUI_Desktop.h"

namespace FWK {

namespace {

using ODM::DbFeatureC;

constexpr unsigned long TERRAIN = 1 << GMP::GeometryBaseC::GT_TERRAIN;

// Shared by Select and Find, so that a search runs in the same order as the list.
const ODM::DbFeatureSortCriterionC BY_ID(ODM::SO_Ascending, DbFeatureC::SC_FeatureId);

StringC CountTriangles(const DbFeatureC& feature)
{
    return feature.GetGeometryType() == GMP::GeometryBaseC::GT_TERRAIN
               ? StringC().Format(L"%d", feature.GetTriangleCount())
               : StringC();
}

}  // namespace

GenericFeatureListIteratorC::GenericFeatureListIteratorC(DbFeatureC::_FeatureTypeT type,
                                                         ODM::DbDatabaseC* database)
    : m_eType(type)
{
    SetDatabase(database ? database : m_oJob.Open(JobHelperC::JUT_MeasJob));
}

std::unique_ptr<ODM::DbFeatureFilterC> GenericFeatureListIteratorC::createFilter() const
{
    // Without a feature type the list is chosen by shape. The filter takes a mask with one bit per
    // geometry type, here the terrain bit alone.
    if (m_eType == DbFeatureC::FT_None)
        return std::make_unique<ODM::DbFeatureGeometryTypeFilterC>(TERRAIN);
    return std::make_unique<ODM::DbFeatureTypeFilterC>(m_eType);
}

bool GenericFeatureListIteratorC::SetupIterator()
{
    const GUI::HourGlasC hourglass(true);
    return IsInitialized() && ReadForList([this] {
               ODM::DbFeatureExtentC(GetDatabase()).Select(createFilter().get(), &BY_ID, m_oIterator);
               return Reset(false);
           });
}

bool GenericFeatureListIteratorC::Search(const StringC& text, bool nearest)
{
    return IsInitialized() && ReadForList([&] {
               // A temporary feature that carries only the id serves as the search key. A nearest
               // search accepts the first id at or after it: among A1, A5 and A9, the text A3
               // stops at A5.
               DbFeatureC probe;
               probe.SetFeatureId(text);
               const auto compare = nearest ? ODM::CT_AtOrAfter : ODM::CT_Equal;
               const bool found =
                   ODM::DbFeatureExtentC(GetDatabase()).Find(m_oIterator, probe, &BY_ID, compare);
               UpdateState();
               return found;
           });
}

const StringC& GenericFeatureListIteratorC::GetElementStr()
{
    const auto* feature = GetCurrentFeature();
    // Kept in a member because a reference is returned; the next call overwrites it.
    m_sElement = feature ? feature->GetFeatureId() : StringC();
    return m_sElement;
}

unsigned short GenericFeatureListIteratorC::GetItemCount()
{
    // The item count has 16 bits: 70000 features are reported as 65535, where a plain cast would
    // give 4464.
    return static_cast<unsigned short>(std::min(SizeOfExtent(), 65535ul));
}

unsigned long GenericFeatureListIteratorC::SizeOfExtent() const
{
    return IsInitialized() ? ReadForList([this] {
        return ODM::DbFeatureExtentC(GetDatabase()).Cardinality(createFilter().get());
    })
                           : 0;
}

bool GenericFeatureListIteratorC::Delete()
{
    // Taken before the deletion because EnsureValidEntry needs it afterwards, whether or not the
    // feature could be deleted.
    auto feature = GetCurrentFeatureRef();
    const bool deleted = feature.IsInDB() && TransactionManagerC::Write([&] { feature.DeleteObject(); });
    EnsureValidEntry(feature);
    UpdateState();
    return deleted;
}

unsigned long GenericFeatureListIteratorC::GetFeatureRelationCount() const
{
    return IsInitialized() ? ReadForList([this] {
        const ODM::DbFeatureRelationParentFilterC parts(GetCurrentFeatureRef());
        return ODM::DbFeatureRelationExtentC(GetDatabase()).Cardinality(&parts);
    })
                           : 0;
}

GenericFeatureListCtrlC::GenericFeatureListCtrlC(DbFeatureC::_FeatureTypeT type,
                                                 GenericFeatureListIteratorC* iterator)
    : GUI::ListDynCtrlC(iterator), m_eType(type)
{
}

GenericFeatureListIteratorC* GenericFeatureListCtrlC::features()
{
    return static_cast<GenericFeatureListIteratorC*>(GetIterator());
}

void GenericFeatureListCtrlC::SetDatabase(ODM::DbDatabaseC* database)
{
    // Remembered for a later CreateIterator. The cached counts go because unique ids belong to one
    // database and another may use the same numbers.
    m_poDatabase = database;
    m_msTriangles.clear();
    features()->SetDatabase(database);
}

void GenericFeatureListCtrlC::Refresh(bool)
{
    m_msTriangles.clear();
    features()->Refresh();
}

ODM::DbFeatureRefC GenericFeatureListCtrlC::GetSelectedFeatureRef()
{
    return features()->GetCurrentFeatureRef();
}

void GenericFeatureListCtrlC::InitTable()
{
    AddColTok(P_DB_TABLE_NAME_TOK, 0, colName);
    AddColTok(P_LAYER_TABLE_TRIANGLES_TOK, 0, colNrTriangles);
    AddView(*this, {{ListColsT::CW_17, ListColsT::AL_LEFT, colName},
                    {ListColsT::CW_10, ListColsT::AL_RIGHT, colNrTriangles}});
}

GUI::ListIteratorC* GenericFeatureListCtrlC::CreateIterator()
{
    return new GenericFeatureListIteratorC(m_eType, m_poDatabase);
}

bool GenericFeatureListCtrlC::GetRow(GUI::ListIteratorC* iterator, GUI::RowC* row)
{
    return ReadForList([&] {
        const auto* list = dynamic_cast<const GenericFeatureListIteratorC*>(iterator);
        const auto* feature = list ? list->GetCurrentFeature() : nullptr;
        if (!feature)
            return false;
        // Triangles are counted once per feature, when its row is first filled. Shapes other than
        // terrain get an empty text, which is cached as well.
        const auto [triangles, isNew] = m_msTriangles.try_emplace(feature->GetUniqueId());
        if (isNew)
            triangles->second = CountTriangles(*feature);
        return row->SetItemStr(colName, feature->GetFeatureId()) &&
               row->SetItemStr(colNrTriangles, triangles->second);
    });
}

}  // namespace FWK

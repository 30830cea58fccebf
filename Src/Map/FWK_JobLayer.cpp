/*
 * Keeps a layer's objects in step with the job's database. Events only note what changed and ask
 * for a redraw; Update then reads everything or just the noted objects, through Forget and Read of
 * the derived layer.
 */
#include "Map/FWK_JobLayer.h"

#include "Jobs/FWK_TransactionManager.h"

#include "GUI_Desktop.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

/** Beyond that many changed objects reading everything once is quicker. */
constexpr size_t FEW = 20;

}  // namespace

void JobLayerC::SetDatabase(ODM::DbDatabaseC* database)
{
    // Has to be compared before the new database is attached.
    m_bRead = m_bRead && database == GetDatabase();
    if (GetDatabase())
        GetDatabase()->DeregisterObserver(this);
    UTL_CHECK(m_oJob.AttachDatabase(database));
    if (GetDatabase())
        GetDatabase()->RegisterObserver(this);
    Reload();
}

void JobLayerC::OnDatabaseEvent(const ODM::DbDatabaseEventC& event)
{
    if (event.GetEventKind() == ODM::DbDatabaseEventC::EVK_DatabaseGone) {
        m_bRead = false;
    } else if (event.GetClassId() == m_eObjects) {
        for (const ODM::DbObjectC* state : {event.GetObjectA(), event.GetOriginalObject()})
            if (state && m_sChanged.size() <= FEW)
                m_sChanged.insert(KeyOf(*state));
    } else {
        return;
    }
    if (GetMapView())
        GetMapView()->Draw();
}

void JobLayerC::Update()
{
    const GMP::SpatialReferencePtrT reference = GetSpatialReference();
    // Without a reference on either side this is false, and everything is read.
    const bool sameMap = m_spReadFor && reference && m_spReadFor->IsEqual(*reference);
    bool all = !m_bRead || !sameMap || m_sChanged.size() > FEW || !GetDatabase();
    if (GetDatabase() && std::exchange(m_bLooks, false)) {
        std::string name;
        TransactionManagerC::Read([&] { name = GetSelectionName(); }, false);
        all = all || name.empty() || name != m_sSelectionName;
        m_sSelectionName = name;
    }
    // Emptied before reading, so changes reported meanwhile wait for the next Update.
    const std::set<unsigned long> changed = std::exchange(m_sChanged, {});
    if (all) {
        // The hourglass comes only the first time: later, the map shows what it had until the objects are
        // read.
        const GUI::HourGlasC hourGlass(!m_bRead && GetDatabase());
        Forget(nullptr);
        // Must be set before Read, as ToMap projects into it.
        m_spReadFor = reference;
        m_bRead = !GetDatabase() || TransactionManagerC::Read([this] { Read(nullptr); }, false);
        return;
    }
    for (const unsigned long key : changed) {
        Forget(&key);
        // Read stands first so that the remaining keys are read even after a failure; a failure
        // makes the next Update read everything.
        m_bRead = TransactionManagerC::Read([&] { Read(&key); }, false) && m_bRead;
    }
}

bool JobLayerC::ToMap(GMP::GeometryC& shape) const
{
    const GMP::SpatialReferencePtrT& own = shape.GetSpatialReference();
    return !own || !m_spReadFor || own->IsEqual(*m_spReadFor) || GMP::SUCCEEDED(shape.Project(m_spReadFor));
}

}  // namespace FWK

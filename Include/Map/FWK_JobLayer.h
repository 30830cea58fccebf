#pragma once

#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_Selection.h"

#include "GUI_MapView.h"

#include <set>

namespace FWK {

/**
 * Shows objects of a job. It keeps what it has read, so that moving the map or coming back to it costs no
 * reading; what changes in the job meanwhile is read again and drawn.
 */
class JobLayerC : public GUI::LayerC, private ODM::DatabaseObserverI {
public:
    /** Null shows nothing. */
    virtual void SetDatabase(ODM::DbDatabaseC* database);
    ODM::DbDatabaseC* GetDatabase() const { return m_oJob.GetDatabase(); }
    /** Filters or what they depend on may have changed: the next drawing looks. */
    void Reload() { m_bLooks = true; }

    void OnMapActivated() override { Reload(); }

protected:
    explicit JobLayerC(ODM::DomainClassIDEnumT objects) : m_eObjects(objects) {}

    /** Brings what was read up to date. */
    void Update();
    /** All that passes the filters, or only what has this key. In a transaction. */
    virtual void Read(const unsigned long* key) = 0;
    /** Forgets what was read; null: all. */
    virtual void Forget(const unsigned long* key) = 0;
    /** Names what Read would take. While it stays the same, nothing has to be read again; an empty name never
     * does. In a transaction. */
    virtual std::string GetSelectionName() const { return {}; }
    /** What changes together. */
    virtual unsigned long KeyOf(const ODM::DbObjectC& object) const { return object.GetUniqueId(); }

    /** Into the coordinates of the map; false when nothing connects the two. */
    bool ToMap(GMP::GeometryC& shape) const;

private:
    void OnDatabaseEvent(const ODM::DbDatabaseEventC& event) override;

    ODM::DomainClassIDEnumT m_eObjects;
    JobHelperC m_oJob;
    bool m_bRead = false;
    bool m_bLooks = true;
    std::string m_sSelectionName;
    /** The reference of the map when it was read. */
    GMP::SpatialReferencePtrT m_spReadFor;
    std::set<unsigned long> m_sChanged;
};

}  // namespace FWK

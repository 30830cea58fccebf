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
    /** To call when filters, or what they depend on, may have changed: the next drawing finds out whether the
     * job has to be read again. */
    void Reload() { m_bLooks = true; }

    void OnMapActivated() override { Reload(); }

protected:
    explicit JobLayerC(ODM::DomainClassIDEnumT objects) : m_eObjects(objects) {}

    /** Brings what was read up to date. */
    void Update();
    /** Reads all objects that pass the filters or, with a key, only those that have it. Called in a
     * transaction. */
    virtual void Read(const unsigned long* key) = 0;
    /** Forgets what was read; null: all. */
    virtual void Forget(const unsigned long* key) = 0;
    /** A name for the objects that Read would find now. While the name stays the same, they need not be read
     * again; an empty name says that they always have to be. Called in a transaction. */
    virtual std::string GetSelectionName() const { return {}; }
    /** Objects with the same key are read again when one of them changes. */
    virtual unsigned long KeyOf(const ODM::DbObjectC& object) const { return object.GetUniqueId(); }

    /** Converts a shape into the coordinates of the map; false when there is no way from its system to that
     * of the map. */
    bool ToMap(GMP::GeometryC& shape) const;

private:
    void OnDatabaseEvent(const ODM::DbDatabaseEventC& event) override;

    ODM::DomainClassIDEnumT m_eObjects;
    JobHelperC m_oJob;
    bool m_bRead = false;
    bool m_bLooks = true;
    std::string m_sSelectionName;
    /** The coordinate system that the map had when the objects were read. */
    GMP::SpatialReferencePtrT m_spReadFor;
    std::set<unsigned long> m_sChanged;
};

}  // namespace FWK

/*
 * Walks a database iterator for a list and keeps a state telling whether the current entry is the
 * first, the last, the only one or inside. Stepping past either end returns false and puts the
 * iterator back on the entry at that end. In fast mode a forward step skips the state and may
 * leave the iterator beyond the end.
 */
#include "Jobs/FWK_CommonDbListIterator.h"

#include "ODM/Transaction.h"

namespace FWK {

void CommonDbListIteratorC::SetIterator(ODM::DbDatabaseC* database, ODM::DbIterator_Ref_BaseC* iterator)
{
    m_poIterator = iterator;
    m_poDatabase = database;
    SetupIterator();
}

bool CommonDbListIteratorC::hasNeighbour(bool forward) const
{
    // Steps a copy, so the list's own iterator stays where it is.
    ODM::DbIterator_Ref_BaseC place = *m_poIterator;
    if (!place.Not_done())
        return false;
    forward ? place.Advance() : place.StepBack();
    return place.Not_done();
}

void CommonDbListIteratorC::UpdateState()
{
    if (!IsInitialized()) {
        m_eState = IT_None;
    } else if (!m_poIterator->Not_done()) {
        // The iterator had run off the list: it restarts at the first entry, where only a
        // following neighbour needs looking for.
        m_poIterator->Reset(false);
        m_eState = m_poIterator->Not_done() ? (hasNeighbour(true) ? IT_First : IT_Only) : IT_Empty;
    } else {
        // Each missing neighbour sets its bit; an entry without any gets both.
        const int ends = (hasNeighbour(false) ? 0 : IT_First) | (hasNeighbour(true) ? 0 : IT_Last);
        m_eState = ends ? IT_State(ends) : IT_Inside;
    }
}

bool CommonDbListIteratorC::Reset(bool toLast)
{
    if (!IsInitialized())
        return false;
    try {
        m_poIterator->Reset(toLast);
        if (!m_bFast)
            UpdateState();
    } catch (const ODM::DbErrorC&) {
        m_eState = IT_Empty;
    }
    return m_poIterator->Not_done();
}

bool CommonDbListIteratorC::step(bool forward)
{
    try {
        forward ? m_poIterator->Advance() : m_poIterator->StepBack();
        if (m_poIterator->Not_done()) {
            if (!m_bFast || !forward)
                UpdateState();
            return true;
        }
        if (m_bFast && forward)
            return false;
    } catch (const ODM::DbErrorC&) {
        // Beyond the end: as below.
    }
    // A failed step forward returns to the last entry, a failed step back to the first.
    Reset(forward);
    return false;
}

bool CommonDbListIteratorC::Advance() { return IsInitialized() && (m_bFast || !IsAtEnd()) && step(true); }

bool CommonDbListIteratorC::StepBack() { return IsInitialized() && !IsAtBegin() && step(false); }

void CommonDbListIteratorC::EnsureValidEntry(const ODM::DbRefAnyC& entry)
{
    if (!IsInitialized() || entry.IsNull() || entry.IsInDB())
        return;
    try {
        // The entry is no longer in the database, so the list moves to the one before it, or to
        // the start if that fails.
        m_poIterator->StepBack();
    } catch (const ODM::DbErrorC&) {
        Reset(false);
    }
}

}  // namespace FWK

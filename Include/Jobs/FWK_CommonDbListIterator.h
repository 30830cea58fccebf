#pragma once

#include "GUI_ListIterator.h"
#include "ODM/Database.h"
#include "ODM/Filters.h"

namespace FWK {

/**
 * Base of the lists that show records of a job. A derived list has the database iterator as a member and
 * selects into it; this base moves it and knows whether it stands on the first or last entry. Errors of the
 * database while moving leave the list at its end.
 */
class CommonDbListIteratorC : public GUI::ListIteratorC {
public:
    enum IT_State { IT_None = 0, IT_First = 1, IT_Last = 2, IT_Only = 3, IT_Empty = 7, IT_Inside = 8 };

    /** Going forward, a fast list takes only one step for each entry, and does not know whether it stands on
     * its first or last one. */
    explicit CommonDbListIteratorC(bool fast = false) : m_bFast(fast) {}
    /** Keeps the mode only: a derived copy attaches its own iterator. */
    CommonDbListIteratorC(const CommonDbListIteratorC& other) : GUI::ListIteratorC(), m_bFast(other.m_bFast)
    {
    }
    CommonDbListIteratorC& operator=(const CommonDbListIteratorC&) = delete;

    /** Selects anew. */
    void SetIterator(ODM::DbDatabaseC* database, ODM::DbIterator_Ref_BaseC* iterator);
    ODM::DbDatabaseC* GetDatabase() const { return m_poDatabase; }
    ODM::DbIterator_Ref_BaseC* GetIterator() const { return m_poIterator; }
    IT_State GetState() const { return m_eState; }

    bool Advance() override;
    bool StepBack() override;
    bool Reset(bool toLast = false) override;
    bool IsAtBegin() override { return m_eState & IT_First; }
    bool IsAtEnd() override { return m_eState & IT_Last; }
    bool IsEmpty() override { return m_eState == IT_Empty; }

    /** Selects the records and stands on the first. */
    virtual bool SetupIterator() = 0;
    /** The list takes over filter and order, and uses them from the next SetupIterator on. */
    virtual void SetFilter(ODM::DbAnyFilterC* filter) = 0;
    virtual void SetSorting(ODM::DbAnySortCriterionC* criterion) = 0;

protected:
    bool IsInitialized() const { return m_poDatabase && m_poIterator; }
    bool GetFastMode() const { return m_bFast; }
    void SetFastMode(bool fast) { m_bFast = fast; }
    /** To be called after the derived list has moved the iterator itself. */
    virtual void UpdateState();
    /** To be called after a deletion: steps back from an entry that is gone. */
    void EnsureValidEntry(const ODM::DbRefAnyC& entry);

private:
    /** Whether there is a neighbour in this direction. */
    bool hasNeighbour(bool forward) const;
    bool step(bool forward);

    ODM::DbDatabaseC* m_poDatabase = nullptr;
    ODM::DbIterator_Ref_BaseC* m_poIterator = nullptr;
    IT_State m_eState = IT_None;
    bool m_bFast;
};

}  // namespace FWK

#pragma once

#include "GUI_ListIterator.h"

namespace GUI {

/** Walks entries by their place, from 0 on. The derived class keeps the entries, and says how many there are.
 */
class PlaceIteratorC : public ListIteratorC {
public:
    bool Advance() override { return GoTo(m_uPlace + 1); }
    bool StepBack() override { return !IsAtBegin() && GoTo(m_uPlace - 1); }
    bool Reset(bool toLast = false) override
    {
        m_uPlace = 0;
        return !IsEmpty() && GoTo(toLast ? GetCount() - 1 : 0);
    }
    bool IsAtBegin() override { return m_uPlace == 0; }
    bool IsAtEnd() override { return m_uPlace + 1 >= GetCount(); }
    bool IsEmpty() override { return GetCount() == 0; }
    unsigned short GetItemCount() override { return static_cast<unsigned short>(GetCount()); }

protected:
    virtual std::size_t GetCount() const = 0;
    /** Place of the current entry; 0 while there is none. */
    std::size_t GetPlace() const { return m_uPlace; }
    /** False when there is no such entry; the position then stays. */
    bool GoTo(std::size_t place)
    {
        const bool isThere = place < GetCount();
        m_uPlace = isThere ? place : m_uPlace;
        return isThere;
    }
    /** To be called after entries have come or gone: an iterator that stands behind the last one goes back to
     * it. */
    void KeepInside() { m_uPlace = std::min(m_uPlace, std::max<std::size_t>(GetCount(), 1) - 1); }

private:
    std::size_t m_uPlace = 0;
};

}  // namespace GUI

#pragma once

#include "StringC.h"
#include "UTL_RefCounter.h"

namespace GUI {

/**
 * Walks the entries of a list. Lists and combo boxes may share an iterator: its position is the selection of
 * all of them. A text that the iterator gives back is good until the next call.
 */
class ListIteratorC : public UTL::RefCounterC {
public:
    /** Both move the position by one entry. At the end they answer false, and the position stays. */
    virtual bool Advance() = 0;
    virtual bool StepBack() = 0;
    /** Goes to the first entry, or to the last. */
    virtual bool Reset(bool toLast = false) = 0;
    virtual bool IsAtBegin() = 0;
    /** Whether the position is on the last entry. */
    virtual bool IsAtEnd() = 0;
    virtual bool IsEmpty() = 0;

    /** Goes to the entry with this text; without one the position stays, and the answer is false. With
     * `nearest` the first entry counts that does not come before the text. */
    virtual bool Search(const StringC& text, bool nearest = false);
    virtual bool SearchUnique(const StringC& text, bool nearest = false) { return Search(text, nearest); }

    virtual const StringC& GetElementStr() = 0;
    /** A text that tells apart entries with the same shown text. */
    virtual const StringC& GetUniqueStr() { return GetElementStr(); }

    /** Number of entries, as far as 16 bits hold it; 0 from an iterator that does not count them. */
    virtual unsigned short GetItemCount() { return 0; }
    virtual ListIteratorC* Clone() { return nullptr; }

    virtual bool IsDeletable() { return false; }
    /** Deletes the current entry. */
    virtual bool Delete() { return false; }

    /** Mark of the extra entry "none", which lists and combo boxes add. */
    bool SelectNone(bool none = true)
    {
        m_bNone = none;
        return true;
    }
    bool IsNoneSelected() const { return m_bNone; }

private:
    bool m_bNone = false;
};

}  // namespace GUI

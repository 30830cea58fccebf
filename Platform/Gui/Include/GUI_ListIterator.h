#pragma once

#include "StringC.h"
#include "UTL_RefCounter.h"

namespace GUI {

/**
 * Walks the entries of a list. Lists and combo boxes hold it counted; its position is the selection of all of
 * them. A text it gives back is good until its next call.
 */
class ListIteratorC : public UTL::RefCounterC {
public:
    /** False at the end; the position stays. */
    virtual bool Advance() = 0;
    virtual bool StepBack() = 0;
    /** To the first entry, or to the last. */
    virtual bool Reset(bool toLast = false) = 0;
    virtual bool IsAtBegin() = 0;
    /** On the last entry. */
    virtual bool IsAtEnd() = 0;
    virtual bool IsEmpty() = 0;

    /** Without a match the position stays. Nearest: the first entry that does not come before the text. */
    virtual bool Search(const StringC& text, bool nearest = false);
    virtual bool SearchUnique(const StringC& text, bool nearest = false) { return Search(text, nearest); }

    virtual const StringC& GetElementStr() = 0;
    /** Tells entries with the same text apart. */
    virtual const StringC& GetUniqueStr() { return GetElementStr(); }

    /** For the reader only: 16 bits. */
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

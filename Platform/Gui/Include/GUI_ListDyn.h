#pragma once

#include "GUI_List.h"
#include "GUI_ListIterator.h"

namespace GUI {

/**
 * A list whose rows come from an iterator, asked for the visible ones only. The selected row is the
 * iterator's position; others may move the same iterator, and the list follows.
 */
class ListDynCtrlC : public ListMultiColCtrlC {
public:
    explicit ListDynCtrlC(ListIteratorC* iterator = nullptr) : m_spIterator(iterator) {}

    /** Called once before first use, unless the list has columns already: adds the columns. */
    virtual void InitTable() {}
    /** Makes the iterator at first need, unless one was given. Null for a list without entries. */
    virtual ListIteratorC* CreateIterator() { return nullptr; }
    /** Called once for each iterator: may move it to the entry that is selected first. */
    virtual void InitIterator(ListIteratorC*) {}
    virtual ListIteratorC* GetIterator();
    /** Fills the row of the entry on which the iterator stands; false: no row. The base shows its text. */
    virtual bool GetRow(ListIteratorC* iterator, RowC* row);
    /** Asks the iterator to delete the entry; false when it cannot. */
    virtual bool DeleteSelectedItem();

    bool SetIterator(ListIteratorC* iterator);
    /** Shows what the iterator has now. */
    virtual void Refresh(bool = true) {}

    /** Selects the entry with exactly this text, also the extra entry. False when there is none; the
     * selection then stays. */
    bool SetSelectedStr(const StringC& text, bool unique);
    /** The unique text of the extra entry is empty. */
    StringC GetSelectedStr(bool unique);
    bool IsNoneSelected();

    unsigned short GetItemCount() override;

    void OnPreShow() override;
    void writeTo(ScreenT& screen) override;

protected:
    bool hasRows() override;
    RowC selectedRow() override;
    bool step(bool forward) override;
    void jump(bool toLast) override;
    bool searchNearest(const StringC& text) override;

private:
    void prepareTable();
    /** The iterator, made and placed at first need; null when there are no entries. */
    ListIteratorC* entries();

    UTL::RefPtrC<ListIteratorC> m_spIterator;
    bool m_bTableReady = false;
    bool m_bIteratorReady = false;
};

}  // namespace GUI

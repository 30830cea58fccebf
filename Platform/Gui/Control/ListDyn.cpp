/*
 * Drives a list whose selection is the place where its iterator stands, so moving the iterator
 * moves the selection. The iterator is created on demand and initialised at the first call of
 * entries(), while the columns are set up before the list is shown or drawn. selectedRow(), step()
 * and jump() use the iterator without a test for null, so entries(), for instance through
 * hasRows(), must have supplied one before.
 */
#include "GUI_ListDyn.h"

#include "Control/Selection.h"

namespace GUI {

ListIteratorC* ListDynCtrlC::GetIterator()
{
    if (!m_spIterator)
        m_spIterator = CreateIterator();
    return m_spIterator.get();
}

ListIteratorC* ListDynCtrlC::entries()
{
    ListIteratorC* const iterator = GetIterator();
    // The member takes whatever GetIterator() returned, because selectedRow(), step() and jump()
    // read the member directly.
    m_spIterator = iterator;
    // The flag is set before InitIterator() runs, so a nested call of entries() does not
    // initialise again. Without an iterator it stays false, and a later one still gets its turn.
    if (iterator && !std::exchange(m_bIteratorReady, true))
        InitIterator(iterator);
    return iterator;
}

void ListDynCtrlC::prepareTable()
{
    // Columns that exist already are kept. The flag is used up even then, so InitTable() does not
    // run later if they disappear.
    if (!std::exchange(m_bTableReady, true) && GetColCount() == 0)
        InitTable();
}

bool ListDynCtrlC::SetIterator(ListIteratorC* iterator)
{
    if (iterator == m_spIterator.get())
        return true;
    m_spIterator = iterator;
    // The new iterator has to pass through InitIterator() at the next entries(). Setting the same
    // one again returns above and keeps its state and the typed search.
    m_bIteratorReady = false;
    clearSearch();
    return true;
}

bool ListDynCtrlC::GetRow(ListIteratorC* iterator, RowC* row)
{
    return row->SetItemStr(firstColumn(), iterator->GetElementStr());
}

bool ListDynCtrlC::DeleteSelectedItem()
{
    ListIteratorC* const iterator = entries();
    const bool gone = iterator && !iterator->IsEmpty() && !iterator->IsNoneSelected() &&
                      iterator->IsDeletable() && iterator->Delete();
    // The letters of the search have led to the entry that is gone.
    if (gone)
        clearSearch();
    return gone;
}

bool ListDynCtrlC::SetSelectedStr(const StringC& text, bool unique)
{
    if (!SelectStr(entries(), text, unique, hasNoneOption()))
        return false;
    clearSearch();
    return true;
}

StringC ListDynCtrlC::GetSelectedStr(bool unique) { return SelectedStr(entries(), unique); }

bool ListDynCtrlC::IsNoneSelected()
{
    const ListIteratorC* const iterator = entries();
    return iterator && iterator->IsNoneSelected();
}

unsigned short ListDynCtrlC::GetItemCount()
{
    ListIteratorC* const iterator = entries();
    return iterator ? iterator->GetItemCount() : 0;
}

void ListDynCtrlC::OnPreShow()
{
    prepareTable();
    entries();
    // The old search has led to the page from which the user comes back. The next letters begin a new one.
    clearSearch();
}

void ListDynCtrlC::writeTo(ScreenT& screen)
{
    prepareTable();
    ListMultiColCtrlC::writeTo(screen);
}

bool ListDynCtrlC::hasRows()
{
    ListIteratorC* const iterator = entries();
    if (!iterator)
        return false;
    const bool isEmpty = iterator->IsEmpty();
    // Without real entries the extra entry is the only one that can be marked, so the list still
    // counts as having a row.
    if (isEmpty && hasNoneOption())
        iterator->SelectNone(true);
    return !isEmpty || hasNoneOption();
}

RowC ListDynCtrlC::selectedRow()
{
    RowC row;
    if (m_spIterator->IsNoneSelected())
        return NoneRow(firstColumn());
    GetRow(m_spIterator.get(), &row);
    return row;
}

bool ListDynCtrlC::step(bool forward)
{
    ListIteratorC& iterator = *m_spIterator;
    if (iterator.IsNoneSelected()) {
        // From "none" the only way leads forward, to the first entry, and only if there is one.
        if (!forward || iterator.IsEmpty())
            return false;
        iterator.Reset();
        return iterator.SelectNone(false);
    }
    if (forward ? iterator.Advance() : iterator.StepBack())
        return true;
    // A step back from the first entry ends at "none" where the list has it. A step forward from
    // the last one fails.
    return !forward && hasNoneOption() && iterator.SelectNone(true);
}

void ListDynCtrlC::jump(bool toLast)
{
    m_spIterator->Reset(toLast);
    m_spIterator->SelectNone(!toLast && hasNoneOption());
}

bool ListDynCtrlC::searchNearest(const StringC& text)
{
    ListIteratorC* const iterator = entries();
    if (!iterator || iterator->IsEmpty() || !SearchTyped(*iterator, text))
        return false;
    // While "none" is marked it counts as the selection wherever the iterator stands, so the mark
    // has to go once an entry is found.
    iterator->SelectNone(false);
    return true;
}

}  // namespace GUI

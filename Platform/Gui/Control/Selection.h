#pragma once

#include "GUI_List.h"
#include "GUI_ListIterator.h"

/** What lists and dynamic choices have in common: the selection is where their iterator stands. */
namespace GUI {

/** The text of the entry, or of the extra entry "none"; empty without entries. */
StringC SelectedStr(ListIteratorC* iterator, bool unique);

/** Exact search; finds the extra entry too when there is one. False leaves the iterator as it was. */
bool SelectStr(ListIteratorC* iterator, const StringC& text, bool unique, bool hasNone);

RowC NoneRow(int column);

}  // namespace GUI

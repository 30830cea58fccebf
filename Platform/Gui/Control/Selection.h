#pragma once

#include <functional>

#include "GUI_List.h"
#include "GUI_ListIterator.h"

namespace GUI {

/** How typed letters find an entry in any list: the entry with exactly this name, else the one whose name
 * differs in capitals and accents only, else the first whose name begins with the letters. Answers its index,
 * -1 when there is none. */
int FindTyped(const StringC& text, int count, const std::function<StringC(int)>& nameAt);

/** The same for an iterator. When no name begins with the letters, it goes to the next name in the order of
 * the list, if that has the same first letter. Else it stays, and the answer is false: typing OTHERS must not
 * lead from OTHER on to SITE. */
bool SearchTyped(ListIteratorC& iterator, const StringC& text);

}  // namespace GUI

/** What lists and dynamic choices have in common: the selection is where their iterator stands. */
namespace GUI {

/** The text of the entry, or of the extra entry "none"; empty without entries. */
StringC SelectedStr(ListIteratorC* iterator, bool unique);

/** Exact search; finds the extra entry too when there is one. False leaves the iterator as it was. */
bool SelectStr(ListIteratorC* iterator, const StringC& text, bool unique, bool hasNone);

RowC NoneRow(int column);

}  // namespace GUI

#pragma once

#include <functional>

#include "GUI_List.h"
#include "GUI_ListIterator.h"

namespace GUI {

/** How letters find an entry in any list: the name typed, else the same one whatever its capitals and
 * accents, else the first one that begins so. -1 when there is none. */
int FindTyped(const StringC& text, int count, const std::function<StringC(int)>& nameAt);

/** The same for an iterator, which goes to the nearest entry when none begins so. It stays where it is, and
 * the result is false, when not even the first letter of that fits: who opens a list by a letter keeps the
 * choice, and OTHERS does not lead from OTHER to SITE. */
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

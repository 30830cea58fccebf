#include "Control/Selection.h"

#include "Tokens/common.h"

namespace GUI {

StringC SelectedStr(ListIteratorC* iterator, bool unique)
{
    if (!iterator)
        return {};
    if (iterator->IsNoneSelected())
        return unique ? StringC() : StringC(0, NONE_TOK);
    if (iterator->IsEmpty())
        return {};
    return unique ? iterator->GetUniqueStr() : iterator->GetElementStr();
}

bool SelectStr(ListIteratorC* iterator, const StringC& text, bool unique, bool hasNone)
{
    if (!iterator)
        return false;
    const bool none = hasNone && (text == StringC(0, NONE_TOK) || (unique && text.IsEmpty()));
    if (!none && !(unique ? iterator->SearchUnique(text) : iterator->Search(text)))
        return false;
    iterator->SelectNone(none);
    return true;
}

RowC NoneRow(int column)
{
    RowC row;
    row.SetItemStr(column, StringC(0, NONE_TOK));
    return row;
}

}  // namespace GUI

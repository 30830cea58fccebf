#include "Control/Selection.h"

#include <algorithm>
#include <array>

#include "GUI_PlaceIterator.h"
#include "Tokens/common.h"
#include "UTL_Names.h"

namespace GUI {

int FindTyped(const StringC& text, int count, const std::function<StringC(int)>& nameAt)
{
    const StringC start = UTL::PlainName(text);
    int whole = -1;
    int found = -1;
    for (int index = 0; index < count; ++index) {
        const StringC name = nameAt(index);
        if (name == text)
            return index;
        if (whole < 0 && UTL::PlainName(name) == start)
            whole = index;
        if (found < 0 && UTL::PlainName(name.Left(text.GetLength())) == start)
            found = index;
    }
    return whole < 0 ? found : whole;
}

namespace {

void goTo(ListIteratorC& iterator, int place)
{
    for (iterator.Reset(); place > 0; --place)
        iterator.Advance();
}

/** Looks through all entries, which is quick for a list in memory. */
bool searchInMemory(PlaceIteratorC& iterator, const StringC& text)
{
    int next = 0;
    const int found = FindTyped(text, iterator.GetItemCount(), [&](int) {
        next++ == 0 ? iterator.Reset() : iterator.Advance();
        return iterator.GetElementStr();
    });
    if (found >= 0)
        goTo(iterator, found);
    return found >= 0;
}

/** A database finds exact letters only, so it is asked for each way in which people write the name: first as
 * typed, then with the capitals and small letters of the entry that the letters before have found. A whole
 * name comes before longer ones, OAK before OAK2. Where digits are sorted by their value, 100 is the first
 * name that begins with 10 and comes far behind it: so zeros are tried, too. */
bool searchInDatabase(ListIteratorC& iterator, const StringC& text)
{
    const long before = text.GetLength() - 1;
    const StringC known = iterator.GetElementStr().Left(before);
    const StringC small = UTL::PlainName(text);
    StringC capitals = text;
    capitals.ToUpper();
    const StringC ways[] = {text,
                            known + capitals.Right(1),
                            known + UTL::SmallLetters(text).Right(1),
                            known + small.Right(1),
                            capitals,
                            small,
                            capitals.Left(1) + small.Right(before)};
    for (const StringC& way : ways)
        if (UTL::PlainName(way) == small && iterator.Search(way))
            return true;
    const auto leadsTo = [&](const StringC& start) {
        return iterator.Search(start, true) &&
               UTL::PlainName(iterator.GetElementStr().Left(text.GetLength())) == small;
    };
    return std::ranges::any_of(ways, leadsTo) ||
           std::ranges::any_of(std::array{text + L"0", text + L"00", text + L"000"}, leadsTo);
}

}  // namespace

bool SearchTyped(ListIteratorC& iterator, const StringC& text)
{
    const StringC marked = iterator.GetUniqueStr();
    auto* const inMemory = dynamic_cast<PlaceIteratorC*>(&iterator);
    if (inMemory ? searchInMemory(*inMemory, text) : searchInDatabase(iterator, text))
        return true;
    if (iterator.Search(text, true) &&
        UTL::PlainName(iterator.GetElementStr().Left(1)) == UTL::PlainName(text.Left(1)))
        return true;
    iterator.SearchUnique(marked);
    return false;
}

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

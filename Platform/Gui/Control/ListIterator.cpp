/*
 * Searches a list step by step from its first entry, for an equal name or for the first that does
 * not lie before the text.
 */
#include "GUI_ListIterator.h"

#include "UTL_Names.h"

namespace GUI {

bool ListIteratorC::Search(const StringC& text, bool nearest)
{
    if (IsEmpty())
        return false;
    long place = 0;
    while (StepBack())
        ++place;
    do {
        if (nearest ? !UTL::IsNameBefore(GetElementStr(), text) : GetElementStr() == text)
            return true;
    } while (Advance());
    // All names lie before the text, so the last entry is the nearest.
    if (nearest)
        return true;
    Reset();
    while (place-- > 0)
        Advance();
    return false;
}

}  // namespace GUI

/*
 * Lets the user pick one entry from a list that an iterator supplies, created when first needed. A
 * key or tap opens the table of entries, and the choice before opening is kept so that closing can
 * tell whether the user changed it. The close arrives through the closed subject of a newly
 * started application, or by a call to pagesClosed. Reading the selection goes through entries(),
 * which initialises the iterator first.
 */
#include "GUI_ComboBoxDyn.h"

#include "Control/Selection.h"
#include "GUI_Application.h"
#include "GUI_Dialog.h"
#include "GUI_Input.h"
#include "Stage/Loop.h"
#include "UTL_Clock.h"

namespace GUI {

ComboBoxDynCtrlC::ComboBoxDynCtrlC(short x, short y, short width, ListIteratorC* iterator)
    : InputCtrlC(x, y, width), m_spIterator(iterator)
{
}

ComboBoxDynCtrlC::~ComboBoxDynCtrlC() = default;

ListIteratorC* ComboBoxDynCtrlC::GetIterator()
{
    if (!m_spIterator)
        m_spIterator = CreateIterator();
    return m_spIterator.get();
}

ListIteratorC* ComboBoxDynCtrlC::entries()
{
    ListIteratorC* const iterator = GetIterator();
    m_spIterator = iterator;
    // The flag is set only once an iterator exists, so a null result leaves the initialisation to
    // a later call.
    if (iterator && !std::exchange(m_bInitialised, true))
        InitIterator(iterator);
    return iterator;
}

bool ComboBoxDynCtrlC::IsCharacterSearchKey(unsigned short key) const { return IsCharacterKey(key); }

bool ComboBoxDynCtrlC::SetSelectedStr(const StringC& text, bool unique)
{
    // A failed search also clears the selected flag, so the box then reads as empty.
    return m_bSelected = SelectStr(entries(), text, unique, m_bNoneOption);
}

StringC ComboBoxDynCtrlC::GetSelectedStr(bool unique)
{
    return m_bSelected ? SelectedStr(entries(), unique) : StringC();
}

bool ComboBoxDynCtrlC::IsNoneSelected()
{
    const ListIteratorC* const iterator = m_bSelected ? entries() : nullptr;
    return iterator && iterator->IsNoneSelected();
}

InputValidationC::ResultT ComboBoxDynCtrlC::Validate()
{
    return IsEmpty() && !GetEmptyAllowed() ? RES_NothingSelected : RES_Valid;
}

bool ComboBoxDynCtrlC::IsEmpty() const
{
    // The cast is needed because reading the text may create and initialise the iterator.
    return const_cast<ComboBoxDynCtrlC*>(this)->GetSelectedStr(false).IsEmpty();
}

void ComboBoxDynCtrlC::writeValue(ScreenT::LineT& line)
{
    line.value = GetSelectedStr(false);
    line.list = true;
}

bool ComboBoxDynCtrlC::handleKey(wchar_t key)
{
    const bool searches = IsCharacterSearchKey(static_cast<unsigned short>(key));
    if (GetCtrlState() != CS_ReadWrite || (key != KEYCODE_ENTER && !searches))
        return false;
    open(searches ? static_cast<unsigned short>(key) : 0);
    return true;
}

void ComboBoxDynCtrlC::handleTap(PointT)
{
    if (GetCtrlState() == CS_ReadWrite)
        open(0);
}

void ComboBoxDynCtrlC::open(unsigned short key)
{
    m_oBefore = choice();
    const ApplicationC* const before = AppMgntC::GetActiveApp();
    OpenTable(key);
    ApplicationC* const application = AppMgntC::GetActiveApp();
    const auto* const host = dynamic_cast<AppBaseC*>(this);
    // A changed active application means the table runs there, so its closing is observed.
    // Otherwise the control must have open pages of its own, or nothing was opened and the key is
    // dropped.
    if (application && application != before)
        application->GetOnApplicationClosedSubject()->Attach({this, &ComboBoxDynCtrlC::applicationClosed},
                                                             life());
    else if (!host || host->open().empty())
        return;
    // The key comes as an event of its own, when the page has come to life.
    if (key)
        UTL::CallQueueC::Post([key] { LoopC::instance().handle({InputEventC::KEY, key}); });
}

void ComboBoxDynCtrlC::applicationClosed(unsigned short, unsigned long code)
{
    pagesClosed(static_cast<long>(code));
}

void ComboBoxDynCtrlC::pagesClosed(long code)
{
    // Confirming takes the current entry even if nothing was selected before.
    if (!m_bSelected && code == EC_KEY_CONT)
        m_bSelected = true;
    if (choice() != m_oBefore)
        SetChangedByUser(true);
    // The new choice becomes the base for the next comparison.
    m_oBefore = choice();
    if (code == EC_KEY_CONT)
        notify(NTF_ENTRY_TAKEN);
    notify(NTF_SELECTION_CHANGED);
}

}  // namespace GUI

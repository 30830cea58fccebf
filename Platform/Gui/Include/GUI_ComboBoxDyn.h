#pragma once

#include "GUI_AppBase.h"
#include "GUI_BaseCtrl.h"
#include "GUI_ListIterator.h"

namespace GUI {

class TableDialogC;

/**
 * A choice from entries that an iterator walks. The user chooses on a page of its own, which OpenTable opens.
 * When this page has closed, with any code, the box shows the entry on which the iterator stands and notifies
 * NTF_SELECTION_CHANGED: also for the same entry, whose values may have changed. Only a box in which nothing
 * was selected stays empty, unless the user closed the page with CONT. After CONT, NTF_ENTRY_TAKEN comes
 * before: whoever resets other lines after a choice has to wait for it.
 */
class ComboBoxDynCtrlC : public InputCtrlC, public ActivateSelectionI {
public:
    ComboBoxDynCtrlC(short x = 0, short y = 0, short width = 0, ListIteratorC* iterator = nullptr);
    ~ComboBoxDynCtrlC() override;

    /** Called at first need, unless the constructor got an iterator; null: no entries. */
    virtual ListIteratorC* CreateIterator() { return nullptr; }
    /** Called once: may move the iterator to the entry that is selected first. */
    virtual void InitIterator(ListIteratorC*) {}
    virtual ListIteratorC* GetIterator();

    /** Makes the page with the entries active, as an application or as a sub-controller of the box. `key` is
     * the character with which the user opened the list, 0 if none; the page gets it when it has come to
     * life. */
    virtual TableDialogC* OpenTable(unsigned short key) = 0;
    virtual bool IsCharacterSearchKey(unsigned short key) const;

    /** Whether the choice begins with the extra entry "none". */
    void SetNoneOption(bool none = true) { m_bNoneOption = none; }
    bool HasNoneOption() const { return m_bNoneOption; }

    /** Selects the entry with this text, also the extra one. Without such an entry nothing is selected, and
     * the answer is false. */
    bool SetSelectedStr(const StringC& text, bool unique);
    /** Empty while nothing is selected; the unique text of the extra entry is empty too. */
    StringC GetSelectedStr(bool unique);
    bool IsNoneSelected();
    /** Nothing is selected until an entry is set or chosen. */
    void SetEmpty() { m_bSelected = false; }

    ResultT Validate() override;
    bool IsEmpty() const override;

    void OnPreShow() override { entries(); }
    void writeValue(ScreenT::LineT& line) override;
    bool handleKey(wchar_t key) override;
    void handleTap(PointT point) override;
    void pagesClosed(long code) override;

private:
    /** The iterator, made and placed at first need; null when there are no entries. */
    ListIteratorC* entries();
    void open(unsigned short key);
    void applicationClosed(unsigned short, unsigned long code);

    struct ChoiceT {
        StringC unique;
        bool none = false;
        bool operator==(const ChoiceT&) const = default;
    };
    ChoiceT choice() { return {GetSelectedStr(true), IsNoneSelected()}; }

    UTL::RefPtrC<ListIteratorC> m_spIterator;
    bool m_bInitialised = false;
    bool m_bNoneOption = false;
    bool m_bSelected = true;
    /** What was chosen when the entries were opened. */
    ChoiceT m_oBefore;
};

}  // namespace GUI

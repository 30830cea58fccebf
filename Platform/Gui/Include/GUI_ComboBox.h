#pragma once

#include "GUI_BaseCtrl.h"
#include "GUI_Places.h"
#include "GUI_Words.h"

namespace GUI {

/** A choice from a list of entries, each with an id. Nothing is selected until it is set or chosen. */
class ComboBoxCtrlC : public InputCtrlC {
public:
    enum SortModeT { SM_AsAdded = 0, SM_ById = 1, SM_ByText = 3 };

    using InputCtrlC::InputCtrlC;

    /** All answer the id of the entry, -1 when refused. An entry without an id gets the lowest free one. When
     * the id is taken, the entry that has it gets the new text. */
    short AddItemTok(unsigned short token, unsigned long application, short id = -1);
    short AddItemStr(const StringC& text, short id = -1);
    short InsertItemTok(short before, unsigned short token, unsigned long application, short id = -1);
    short InsertItemStr(short before, const StringC& text, short id = -1);

    /** When the selected entry goes, the first one is selected. */
    bool RemoveItem(short id);
    void SetEmpty();
    unsigned short GetItemCount() const { return static_cast<unsigned short>(m_vItems.size()); }
    /** In the order shown; -1 beyond the end. */
    short GetItemId(int index) const;
    StringC GetItemStr(int index) const;

    /** All four select an entry. For one that is not listed they answer false, and the selection stays. */
    bool SetSelectedId(short id);
    bool SetSelectedStr(const StringC& text);
    bool SetSelectedTok(unsigned short token);
    bool SetSelectedIndex(int index);

    /** -1, an empty text and 65535 while nothing is selected. */
    short GetSelectedId() const;
    StringC GetSelectedStr() const;
    unsigned short GetSelectedTok() const;

    bool SetSortMode(int mode);
    bool SetSearchMode(int) { return true; }
    /** ENTER, a letter or a tap then notifies NTF_LIST_WANTED in place of opening the list. */
    void DisableAutoOpenList() { m_bAutoOpen = false; }

    ResultT Validate() override;
    bool IsEmpty() const override { return m_iSelected < 0; }

    void writeValue(ScreenT::LineT& line) override;
    bool handleKey(wchar_t key) override;
    void handleTap(PointT point) override;
    bool isEditing() const override { return m_iMarked >= 0; }
    bool covers(PointT point) const override { return listRect().Contains(point); }
    void endEdit(bool accept) override;

protected:
    /** Index of the first entry that the open list shows. */
    int firstInSight() const { return m_iFirst; }

private:
    struct ItemT : WordsT {
        short id;
    };

    short insert(int at, ItemT item);
    void sort();
    void openList();
    void mark(int index);
    /** Number of entries that the open list shows. */
    int visibleEntries() const;
    RectT listRect() const;
    void choose(int index);
    void search(wchar_t character);

    std::vector<ItemT> m_vItems;
    PlacesC m_oPlaces;
    int m_iSelected = -1;
    /** Entry marked in the open list, -1 while it is closed. */
    int m_iMarked = -1;
    int m_iFirst = 0;
    int m_eSortMode = SM_AsAdded;
    bool m_bAutoOpen = true;
    std::wstring m_sSearch;
};

/** Red, green and blue of an entry of the palette. */
unsigned long GetColor(short index);
/** Index of the palette entry nearest to the colour. */
short GetColorVal(unsigned long colour);

/** A new choice with the palette entries 0 to 255; the caller owns it. */
ComboBoxCtrlC* ColourPaletteComboBox();

}  // namespace GUI

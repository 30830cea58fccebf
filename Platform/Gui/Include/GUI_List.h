#pragma once

#include <map>
#include <optional>
#include <vector>

#include "GUI_BaseCtrl.h"
#include "GUI_FunctionKey.h"
#include "GUI_Places.h"
#include "GUI_TextCtrl.h"
#include "GUI_Words.h"

namespace GUI {

/** One row of a list: texts by column. */
class RowC {
public:
    bool SetItemStr(int column, const StringC& text);
    StringC GetItemStr(int column) const;
    /** A mark beside the text: TextCtrlC::AddOnT. */
    bool SetItemAddOn(int column, int addOn);

    ScreenT::ListT::CellT cell(int column) const;

private:
    std::map<int, ScreenT::ListT::CellT> m_mCells;
};

/** One view of a list: its columns from left to right. */
class ListConfigColsC {
public:
    /** Widths in pixels, named by the number of characters; the CW_AUTO columns share the rest. */
    enum WidthT {
        CW_AUTO = 0,
        CW_2 = 18,
        CW_3 = 27,
        CW_4 = 36,
        CW_5 = 45,
        CW_6 = 54,
        CW_7 = 63,
        CW_8 = 72,
        CW_9 = 81,
        CW_10 = 90,
        CW_11 = 99,
        CW_12 = 108,
        CW_13 = 117,
        CW_14 = 126,
        CW_15 = 135,
        CW_16 = 144,
        CW_17 = 153,
        CW_18 = 162,
        CW_19 = 171,
        CW_20 = 180,
        CW_21 = 189,
        CW_22 = 198
    };
    enum AlignT { AL_LEFT = 0, AL_RIGHT = 2 };

    struct ColT {
        int width;
        int align;
        int column;
    };

    bool AddCol(int width, int align, int column);
    const std::vector<ColT>& cols() const { return m_vCols; }

private:
    std::vector<ColT> m_vCols;
};

/** Rows of several columns with headings. The user steps through its views with LEFT and RIGHT. */
class ListMultiColCtrlC : public BaseCtrlC, public FunctionKeyEventI {
public:
    enum SortModeT { SM_AsAdded = 0, SM_Rising = 3, SM_Falling = 4 };
    static constexpr unsigned short NOTHING_SELECTED = 65535;

    ListMultiColCtrlC(short x = 0, short y = 0, short width = 0, short height = 0)
        : BaseCtrlC(x, y, width, height)
    {
    }

    bool AddColTok(unsigned short token, unsigned long application, int column);
    bool AddColStr(const StringC& text, int column);
    /** Adds a view. With LEFT and RIGHT the user reaches only views that are offered, here or by
     * EnableColConfig. */
    bool AddColConfig(const ListConfigColsC& config, bool offered);
    bool EnableColConfig(int index);
    /** Shows this view. False for an unknown one; the old view then stays. */
    bool SetConfig(int index);
    /** -1 while the list has no view. */
    int GetConfig() const { return m_iConfig; }
    int GetColCount() const { return static_cast<int>(m_mHeadings.size()); }

    /** Adds an empty row, which keeps its id wherever it moves. False when the id is taken. */
    bool AddRow(unsigned short id);
    /** A row to fill and to hand to AddItem or InsertItem, which copy it; good until the next call. */
    RowC* CreateRow();
    bool AddItem(const RowC& row, unsigned short id);
    bool InsertItem(const RowC& row, unsigned short before, unsigned short id);
    /** When the selected row goes, the next one is selected, else the one before. */
    bool RemoveItem(unsigned short id);
    void DestroyAll();
    virtual unsigned short GetItemCount();

    bool SetCellStr(int column, unsigned short id, const StringC& text);
    bool SetCellTok(int column, unsigned short id, unsigned short token, unsigned long application);
    StringC GetCellStr(int column, unsigned short id) const;

    /** Id of the selected row. NOTHING_SELECTED when there is none, and on the extra entry "none". */
    unsigned short GetSelectedId() const;
    bool SetSelectedId(unsigned short id);

    /** Whether the list begins with the extra entry "none". */
    void SetNoneOption(bool none) { m_bNoneOption = none; }
    /** Sorts the rows by the text of the first column. */
    bool SetSortMode(int mode);
    void DisableSearch() { m_bSearch = false; }
    /** What the user typed to search the list, fit to be the name of a new entry: at most 16 characters,
     * without blanks around it. Empty once the selection has been moved or set in another way. */
    StringC GetSearchStr() const;
    /** The same, however long: names of files may be. */
    const StringC& GetWholeSearchStr() const { return m_sSearch; }

    enum ConfigKeyT { CNF_KEY_ANUM_INPUT_STATE_CODING = 503, CNF_KEY_ANUM_INPUT_STATE_DATA = 504 };
    bool SetConfigKey(int, int) { return true; }
    bool ActivateConfigKey(bool) { return true; }

    void writeTo(ScreenT& screen) override;
    bool handleKey(wchar_t key) override;
    void handleTap(PointT point) override;

protected:
    /** False when there is nothing to select. */
    virtual bool hasRows();
    virtual RowC selectedRow();
    /** Moves the selection to the next row or to the one before; false at the end. The extra entry lies
     * before the first one. */
    virtual bool step(bool forward);
    virtual void jump(bool toLast);
    virtual bool searchNearest(const StringC& text);

    bool hasNoneOption() const { return m_bNoneOption; }
    /** The leftmost column of the view, whose text is searched and sorted. */
    int firstColumn() const;
    /** Whether the view has the column. */
    bool shows(int column) const;
    void clearSearch() { m_sSearch = {}; }

private:
    struct ItemT {
        unsigned short id;
        RowC row;
    };
    struct ViewT {
        ListConfigColsC config;
        bool offered;
    };
    /** The visible rows and the place of the selected one among them. */
    struct WindowT {
        std::vector<RowC> rows;
        int selected = -1;
        bool moreAbove = false;
        bool moreBelow = false;
    };

    bool insertAt(size_t at, const RowC& row, unsigned short id);
    /** Called wherever the order of the rows matters: sorts once for all rows added since the last time. */
    void sort();

    /** Moves the selection by so many rows, as far as there are any; answers by how many it has moved. */
    int walk(int rows);
    bool canStep(bool forward);
    WindowT window();
    int visibleRows() const;
    std::vector<RectT> columnRects() const;

    // What the user does
    void move(int rows);
    /** Moves the selection by a page of rows; it keeps its place on the screen. */
    void turnPage(int direction);
    bool stepConfig(int direction);
    bool type(wchar_t key);

    std::map<int, WordsT> m_mHeadings;
    std::vector<ViewT> m_vViews;
    int m_iConfig = -1;
    std::vector<ItemT> m_vItems;
    PlacesC m_oPlaces;
    RowC m_oNewRow;
    /** Index of the selected row; -1 nothing or the extra entry. */
    int m_iSelected = -1;
    bool m_bNoneSelected = false;
    bool m_bNoneOption = false;
    int m_eSortMode = SM_AsAdded;
    bool m_bSorted = false;
    bool m_bSearch = true;
    StringC m_sSearch;
    /** When the last character of the search was typed, as ClockC::Ticks counts. */
    long long m_llTyped = 0;
    /** Place of the selected row among the visible ones, kept while the list moves beneath it. */
    int m_iPlace = 0;
};

}  // namespace GUI

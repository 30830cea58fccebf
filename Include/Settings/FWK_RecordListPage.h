#pragma once

#include "Framework/FWK_ListPage.h"

#include <functional>

namespace FWK {

/** A page with a list of records. */
template <class Record>
class RecordListPageC : public ListPageC {
public:
    using ColsT = GUI::ListConfigColsC;

    struct ColumnT {
        unsigned short heading;
        int width;
        std::function<StringC(const Record&)> text;
        int align = ColsT::AL_LEFT;
    };

    /** FIRST_AND_ONE is for columns that do not all fit beside each other: the first column stands beside one
     * of the others, and LEFT and RIGHT step through these. */
    enum ViewT { ALL_COLUMNS, FIRST_AND_ONE };

    RecordListPageC(GUI::FunctionKeyI& controller, unsigned short caption, unsigned short title,
                    std::vector<ColumnT> columns, ViewT view = ALL_COLUMNS)
        : ListPageC(controller, new GUI::ListMultiColCtrlC), m_vColumns(std::move(columns))
    {
        SetCaptionTok(caption);
        SetTitleTok(title);
        std::vector<int> all;
        for (int column = 0; column < std::ssize(m_vColumns); ++column) {
            GetTable()->AddColTok(m_vColumns[column].heading, 0, column);
            all.push_back(column);
            if (view == FIRST_AND_ONE && column > 0)
                addView({0, column});
        }
        if (view == ALL_COLUMNS)
            addView(all);
        GetTable()->SetConfig(0);
    }

    /** Fills the list and marks the last record that fulfils the condition. */
    void Show(std::vector<Record> records, const std::function<bool(const Record&)>& isMarked)
    {
        m_vRecords = std::move(records);
        GetTable()->DestroyAll();
        for (unsigned short id = 0; id < m_vRecords.size(); ++id) {
            GUI::RowC& row = *GetTable()->CreateRow();
            for (int column = 0; column < std::ssize(m_vColumns); ++column)
                row.SetItemStr(column, m_vColumns[column].text(m_vRecords[id]));
            if (!GetTable()->AddItem(row, id))
                break;
            if (isMarked(m_vRecords[id]))
                GetTable()->SetSelectedId(id);
        }
        OnMarked();
    }

    const std::vector<Record>& GetRecords() const { return m_vRecords; }

    /** The marked record; null when none is marked. */
    const Record* GetMarked() const
    {
        const unsigned short row = GetTable()->GetSelectedId();
        return row < m_vRecords.size() ? &m_vRecords[row] : nullptr;
    }

private:
    void addView(const std::vector<int>& columns)
    {
        ColsT view;
        for (const int column : columns)
            view.AddCol(m_vColumns[column].width, m_vColumns[column].align, column);
        GetTable()->AddColConfig(view, true);
    }

    std::vector<ColumnT> m_vColumns;
    std::vector<Record> m_vRecords;
};

}  // namespace FWK

#pragma once

#include "GUI_TableDialog.h"
#include "OBS_Observer.h"

#include <functional>

namespace FWK {

/** A page with a list of records. ENTER or a tap on the marked one is F1 of its controller. */
template <class Record>
class RecordListPageC : public GUI::TableDialogC {
public:
    struct ColumnT {
        unsigned short heading;
        int width;
        std::function<StringC(const Record&)> text;
        int align = GUI::ListConfigColsC::AL_LEFT;
    };

    RecordListPageC(GUI::FunctionKeyI& controller, unsigned short caption, unsigned short title,
                    std::vector<ColumnT> columns)
        : m_oController(controller), m_vColumns(std::move(columns))
    {
        SetCaptionTok(caption);
        SetTitleTok(title);
        AddTable(new GUI::ListMultiColCtrlC);
        GUI::ListConfigColsC view;
        for (int column = 0; column < std::ssize(m_vColumns); ++column) {
            GetTable()->AddColTok(m_vColumns[column].heading, 0, column);
            view.AddCol(m_vColumns[column].width, m_vColumns[column].align, column);
        }
        GetTable()->AddColConfig(view, true);
        GetTable()->GetSubject()->Attach({this, &RecordListPageC::OnTable}, life());
    }

    /** Marks the last one that fulfils the condition. */
    void Show(std::vector<Record> records, const std::function<bool(const Record&)>& isMarked)
    {
        m_vRecords = std::move(records);
        GetTable()->DestroyAll();
        for (unsigned short row = 0; row < m_vRecords.size(); ++row) {
            GetTable()->AddRow(row);
            for (int column = 0; column < std::ssize(m_vColumns); ++column)
                GetTable()->SetCellStr(column, row, m_vColumns[column].text(m_vRecords[row]));
            if (isMarked(m_vRecords[row]))
                GetTable()->SetSelectedId(row);
        }
        OnMarked();
    }

    /** Null when none is marked. */
    const Record* GetMarked() const
    {
        const unsigned short row = GetTable()->GetSelectedId();
        return row < m_vRecords.size() ? &m_vRecords[row] : nullptr;
    }

    /** Another one is marked: for keys that depend on it. */
    std::function<void()> OnMarked = [] {};

private:
    void OnTable(unsigned short code, unsigned long)
    {
        code == GUI::BaseCtrlC::NTF_ROW_ACCEPTED ? m_oController.OnF1Pressed() : OnMarked();
    }

    GUI::FunctionKeyI& m_oController;
    std::vector<ColumnT> m_vColumns;
    std::vector<Record> m_vRecords;
};

}  // namespace FWK

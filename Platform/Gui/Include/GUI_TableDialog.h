#pragma once

#include "GUI_Dialog.h"
#include "GUI_List.h"

namespace GUI {

/** A page with one list. */
class TableDialogC : public DialogC {
public:
    ~TableDialogC() override;

    /** The dialog owns the list; an earlier one is deleted. */
    bool AddTable(ListMultiColCtrlC* list);
    ListMultiColCtrlC* GetTable() const { return m_upList.get(); }

    void arrange(const RectT& room) override;
    void forEachChild(const std::function<void(WidgetC&)>& visit) override;
    std::unique_ptr<WidgetC> takeChild(WidgetC& child) override;

private:
    std::unique_ptr<ListMultiColCtrlC> m_upList;
};

/** A page that runs inside the calling handler until it has closed. It belongs to the caller. */
class TableDialogModalC : public TableDialogC {
public:
    /** Answers the exit code. */
    long Execute(WindowC* parent = nullptr, bool guiLock = true);
};

}  // namespace GUI

#pragma once

#include "GUI_ComboLine.h"
#include "GUI_Dialog.h"
#include "GUI_Draw.h"

namespace GUI {

/** Lines from top to bottom: a fixed part above, then one that scrolls. The dialog owns its lines. */
class StandardDialogC : public DialogC {
public:
    ~StandardDialogC() override;

    bool AddCtrl(WidgetC* line);
    /** Adds a line to the upper part, which does not scroll. */
    bool AddCtrlFix(WidgetC* line);
    bool InsertBeforeCtrl(WidgetC* before, WidgetC* line);
    /** Both take a line out without deleting it: it belongs to the caller again. */
    bool ReplaceCtrl(WidgetC* old, WidgetC* line);
    bool RemoveCtrl(WidgetC* line);
    /** Removes all lines and deletes them. */
    void RemoveAllCtrls();
    bool IsCtrlAdded(const WidgetC* line) const;

    /** Height 0 stands for the height of a line. All answer the new empty line, which can be removed like any
     * other. */
    WindowC* InsertEmptyLine(short height = 0);
    WindowC* InsertEmptyLineHalf() { return InsertEmptyLine(GetDefaultCtrlHeight() / 2); }
    WindowC* InsertEmptyLineFix(short height = 0);
    WindowC* InsertEmptyLineHalfFix() { return InsertEmptyLineFix(GetDefaultCtrlHeight() / 2); }
    WindowC* InsertEmptyLineBeforeCtrl(WidgetC* line, short height = 0);
    WindowC* InsertHorizontalLineSeparator();

    /** Pixels from the left edge to the values, for the lines added after the call. */
    bool SetColonPosLong(short position);

    /** Asks each dynamic choice in turn for ValidateActivate and Activate; false at the first refusal, and
     * the rest is not asked. */
    bool ActivateComboBoxDynCtrls();

    /** A drawing beside the lines. The dialog owns it until RemoveMap hands it back. */
    bool AddMap(DrawCtrlC* drawing);
    void ShowMap(bool show) { m_bShowMap = show; }
    DrawCtrlC* RemoveMap();

    InputValidationC::ResultT ValidateInput(BaseCtrlC*& bad) override;

    void arrange(const RectT& room) override;
    void writeTo(ScreenT& screen) override;
    bool handleKey(wchar_t key) override;
    void handleTap(PointT point) override;
    void forEachChild(const std::function<void(WidgetC&)>& visit) override;
    std::unique_ptr<WidgetC> takeChild(WidgetC& child) override;

protected:
    bool moveFocus(int dx, int dy) override;
    static WindowC* emptyLine(short height);

private:
    using LinesT = std::vector<std::unique_ptr<WidgetC>>;
    struct PlaceT {
        LinesT* lines = nullptr;
        size_t index = 0;
    };

    bool insert(LinesT& lines, size_t at, WidgetC* line);
    PlaceT placeOf(const WidgetC* line);
    /** Gives the lines their places from the top on; answers where the last one ends. */
    static int stack(const LinesT& lines, RectT room, int top);
    bool scrollBy(int pixels);

    LinesT m_vFixed;
    LinesT m_vLines;
    short m_nColonPosition = 126;
    /** How far the lines are scrolled up, in pixels. */
    int m_iScroll = 0;
    int m_iScrollMax = 0;
    RectT m_oScrolling;
    const WidgetC* m_poLastFocus = nullptr;
    std::unique_ptr<DrawCtrlC> m_upMap;
    bool m_bShowMap = false;
};

/** A page that runs inside the calling handler until it has closed. It belongs to the caller. */
class StandardDialogModalC : public StandardDialogC {
public:
    /** Answers the exit code. */
    long Execute(WindowC* parent = nullptr, bool guiLock = true);
};

}  // namespace GUI

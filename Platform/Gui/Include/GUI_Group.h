#pragma once

#include "GUI_BaseCtrl.h"

namespace GUI {

/** Controls at places of their own inside one line of a page; the arrow keys move the focus among them. */
class GroupCtrlC : public BaseCtrlC {
public:
    using BaseCtrlC::BaseCtrlC;
    ~GroupCtrlC() override;

    /** The group owns the control; its place counts from the corner of the group. */
    bool AddControl(BaseCtrlC* control);
    /** As high as its controls need. */
    bool FitHeight();

    void writeTo(ScreenT& screen) override;
    void forEachChild(const std::function<void(WidgetC&)>& visit) override;
    std::unique_ptr<WidgetC> takeChild(WidgetC& child) override;

private:
    std::vector<std::unique_ptr<BaseCtrlC>> m_vControls;
};

}  // namespace GUI

#pragma once

#include "GUI_BaseCtrl.h"

namespace GUI {

/** Controls at places of their own inside one line of a page; the arrow keys move the focus among them. */
class GroupCtrlC : public BaseCtrlC {
public:
    GroupCtrlC(short x, short y, short width, short height) : BaseCtrlC(x, y, width, height) {}
    ~GroupCtrlC() override;

    /** The group owns the control; its place counts from the corner of the group. */
    bool AddControl(BaseCtrlC* control);
    /** Makes the group as high as its controls need. */
    bool FitHeight();

    void setRect(const RectT& rect) override;
    void writeTo(ScreenT& screen) override;
    /** The focus stands on its controls, not on the group. */
    bool canTakeFocus() const override { return false; }
    void handleTap(PointT point) override;
    void forEachChild(const std::function<void(WidgetC&)>& visit) override;
    std::unique_ptr<WidgetC> takeChild(WidgetC& child) override;

private:
    struct MemberT {
        std::unique_ptr<BaseCtrlC> control;
        RectT place;
    };
    static RectT moved(RectT place, const RectT& group);

    std::vector<MemberT> m_vControls;
};

}  // namespace GUI

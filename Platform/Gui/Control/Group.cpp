/*
 * Holds controls that are placed relative to a common frame and owns them. The place of each is
 * kept as it was given, and its position on the screen is worked out anew from it whenever the
 * frame changes. Drawing and taps are passed on to the visible members.
 */
#include "GUI_Group.h"

#include "GUI_Dialog.h"

namespace GUI {

GroupCtrlC::~GroupCtrlC() = default;

// Takes ownership of the control. Its rectangle at this moment counts as relative to the group, so
// it must be read before setRect overwrites it.
bool GroupCtrlC::AddControl(BaseCtrlC* control)
{
    if (!control)
        return false;
    const RectT place = control->GetSize();
    control->setParent(this);
    control->setRect(moved(place, GetSize()));
    m_vControls.push_back({std::unique_ptr<BaseCtrlC>(control), place});
    return true;
}

// Measures the members by their relative places, so the group's own position has no influence. An
// empty group gets height 0 and returns false.
bool GroupCtrlC::FitHeight()
{
    int bottom = 0;
    for (const MemberT& member : m_vControls)
        bottom = std::max(bottom, member.place.y + member.place.height);
    RectT rect = GetSize();
    rect.height = static_cast<short>(bottom);
    setRect(rect);
    return bottom > 0;
}

RectT GroupCtrlC::moved(RectT place, const RectT& group)
{
    place.x = static_cast<short>(place.x + group.x);
    place.y = static_cast<short>(place.y + group.y);
    // A group that is scrolled out of sight has no width, and then its controls have none either.
    if (group.width == 0)
        place.width = 0;
    return place;
}

void GroupCtrlC::setRect(const RectT& rect)
{
    BaseCtrlC::setRect(rect);
    for (const MemberT& member : m_vControls)
        member.control->setRect(moved(member.place, rect));
}

void GroupCtrlC::writeTo(ScreenT& screen)
{
    forEachChild([&screen](WidgetC& child) {
        if (child.isVisible())
            child.writeTo(screen);
    });
}

void GroupCtrlC::handleTap(PointT point)
{
    for (const MemberT& member : m_vControls) {
        BaseCtrlC& control = *member.control;
        if (!control.isVisible() || !control.GetSize().Contains(point))
            continue;
        // The control has the focus before it handles the tap. Where controls overlap, the one
        // added first gets it.
        control.SetFocus();
        control.handleTap(point);
        return;
    }
}

void GroupCtrlC::forEachChild(const std::function<void(WidgetC&)>& visit)
{
    for (const MemberT& member : m_vControls)
        visit(*member.control);
}

std::unique_ptr<WidgetC> GroupCtrlC::takeChild(WidgetC& child)
{
    const auto member = std::ranges::find_if(
        m_vControls, [&child](const MemberT& each) { return each.control.get() == &child; });
    if (member == m_vControls.end())
        return nullptr;
    // The pointer has to leave the entry before erase, which would otherwise destroy the control.
    // From here on the caller owns it.
    std::unique_ptr<WidgetC> control = std::move(member->control);
    m_vControls.erase(member);
    control->setParent(nullptr);
    return control;
}

}  // namespace GUI

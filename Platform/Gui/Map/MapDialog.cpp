/*
 * Shows a map view on a page and turns keys and icons into moving, zooming and fitting it.
 * OnPreShow hands the view its frame and the places covered by controls; only then does OnShow
 * activate it, because activation may already shift the map to keep a point in sight. Changes go
 * to the view, which draws into its display, and writeTo copies the strokes from there into the
 * screen value.
 */
#include "GUI_MapDialog.h"

#include "GUI_Controller.h"
#include "GUI_Icon.h"
#include "GUI_Input.h"
#include "GUI_TabbedDialog.h"
#include "RSC_BitmapManager.h"

namespace GUI {

namespace {

constexpr double ZOOM_STEP = 2;

// Wraps a function as a command for an icon. The functions used here capture the dialog, so a
// command must not be executed after the dialog is gone.
class ViewCommandC : public UTL::CommandI {
public:
    explicit ViewCommandC(std::function<void()> action) : m_fAction(std::move(action)) {}
    long Execute() override
    {
        m_fAction();
        return 0;
    }

private:
    std::function<void()> m_fAction;
};

}  // namespace

MapDialogC::MapDialogC(MapModelC* model)
{
    SetModel(model);
    // The icons stand at y = 84, 112 and 140. MapViewC::BringIntoSight keeps a strip on the right
    // free for them, so its width has to suit X.
    constexpr short X = 294, Y = 84, PITCH = 28;
    const auto addSign = [this](int row, int bitmap, std::function<void()> action) {
        auto* const icon = new IconC(X, static_cast<short>(Y + row * PITCH), bitmap);
        // Without the focus on an icon, the arrow keys still reach the map.
        icon->SetCtrlState(BaseCtrlC::CS_FocusUnable);
        icon->SetCommand(std::make_unique<ViewCommandC>(std::move(action)));
        AddControl(icon);
    };
    addSign(0, RSC::BitmapManagerC::FIT_ALL, [this] { Fit(); });
    addSign(1, RSC::BitmapManagerC::ZOOM_IN, [this] { m_oView.Zoom(ZOOM_STEP); });
    addSign(2, RSC::BitmapManagerC::ZOOM_OUT, [this] { m_oView.Zoom(1 / ZOOM_STEP); });
}

// The tabs can belong to the dialog or to its controller; in both cases the map begins below them.
// It is worked out at each call, so a page put behind tabs later gets the right height.
RectT MapDialogC::frame() const
{
    const auto* const controller = dynamic_cast<const ControllerC*>(owner());
    const short top = tabs() || (controller && controller->tabs()) ? PAGE_TOP : TABS_TOP;
    return {0, top, SCREEN_WIDTH, static_cast<short>(KEYS_TOP - top)};
}

void MapDialogC::arrange(const RectT&)
{
    // A message lies over the map for a while instead of pushing it together.
    setRect(frame());
}

void MapDialogC::OnPreShow()
{
    GeneralDialogC::OnPreShow();
    m_oView.GetScreenDisplay()->GetDisplayTransformation()->SetFrame(frame());
    // Gathered anew at each showing, so that the map keeps its texts clear of the controls. These
    // are screen rectangles; the view subtracts the origin of the frame itself.
    std::vector<RectT> covered;
    forEachChild([&covered](WidgetC& control) { covered.push_back(control.GetSize()); });
    m_oView.SetCovered(covered);
}

void MapDialogC::OnShow()
{
    GeneralDialogC::OnShow();
    m_oView.Activate(true);
}

void MapDialogC::OnHide()
{
    m_oView.Activate(false);
    GeneralDialogC::OnHide();
}

void MapDialogC::Fit() { m_oView.Fit(); }

// A point that is empty or cannot be projected leaves the map as it is. Success also lets the view
// follow its point again after a move by hand.
void MapDialogC::Center(const GMP::Point3DC& point, bool redraw)
{
    if (GMP::SUCCEEDED(m_oView.Center(point)) && redraw)
        m_oView.Draw();
}

// Moves by a third of the frame: 106 pixels for a width of 320. Afterwards the view no longer
// follows its point until it is centred or fitted.
void MapDialogC::Move(int right, int down)
{
    constexpr int PARTS = 3;
    m_oView.Move(right * frame().width / PARTS, down * frame().height / PARTS);
}

// Takes two opposite corners in device pixels, in either order. Two equal points have no extent
// and are ignored.
void MapDialogC::Windowing(const PointT& from, const PointT& to)
{
    const DisplayTransformationC& view = *m_oView.GetScreenDisplay()->GetDisplayTransformation();
    GMP::EnvelopeC window;
    window.Add(from.x, from.y);
    window.Add(to.x, to.y);
    if (window.GetWidth() > 0 || window.GetHeight() > 0)
        m_oView.SetFilterExtent(view.DevEnvelopeToMapEnvelope(window));
}

// Needs a model, which handleKey checks first. The position is in pixels of the frame and stops at
// its edge: from 3, a step of 8 to the left ends at 0.
void MapDialogC::moveFocusPos(int right, int down)
{
    constexpr double STEP = 8;
    const GMP::Point3DC& old = GetMapModel()->GetFocusPos();
    GetMapModel()->SetFocusPos({std::clamp<double>(old.GetX() + right * STEP, 0, frame().width),
                                std::clamp<double>(old.GetY() + down * STEP, 0, frame().height)});
}

bool MapDialogC::handleKey(wchar_t key)
{
    // In focus mode the arrows move the cross, otherwise the map. The key counts as taken even at
    // the edge, so arrows do not go on to the base class.
    const auto move = [this](int right, int down) {
        GetMapModel() && GetMapModel()->GetFocusMode() ? moveFocusPos(right, down) : Move(right, down);
        return true;
    };
    switch (key) {
    case KEYCODE_LEFT:
        return move(-1, 0);
    case KEYCODE_RIGHT:
        return move(1, 0);
    case KEYCODE_UP:
        return move(0, -1);
    case KEYCODE_DOWN:
        return move(0, 1);
    case KEYCODE_PAGE_UP:
    case KEYCODE_PAGE_DOWN:
        m_oView.Zoom(key == KEYCODE_PAGE_UP ? ZOOM_STEP : 1 / ZOOM_STEP);
        return true;
    case KEYCODE_ENTER:
        OnEnterKeyPressed();
        return true;
    default:
        return GeneralDialogC::handleKey(key);
    }
}

void MapDialogC::writeTo(ScreenT& screen)
{
    constexpr int ACCENT = 6;
    constexpr short ARM = 12;
    // The crosses are added to this drawing only and not to the display, so they can move without
    // the layers being drawn again.
    ScreenT::DrawingT drawing{GetId(), frame(), false, m_oView.GetScreenDisplay()->GetStrokes()};
    const auto cross = [&drawing](PointT at) {
        const auto line = [&](short dx, short dy) {
            // The reference is valid only until the next stroke is added, so a line is completed
            // before another begins.
            ScreenT::StrokeT& stroke = drawing.strokes.emplace_back();
            stroke.points = {{static_cast<short>(at.x - dx), static_cast<short>(at.y - dy)},
                             {static_cast<short>(at.x + dx), static_cast<short>(at.y + dy)}};
            stroke.colour = ACCENT;
            stroke.width = 2;
        };
        line(ARM, 0);
        line(0, ARM);
    };
    if (const MapModelC* const model = GetMapModel(); model && model->GetFocusMode())
        cross({static_cast<short>(model->GetFocusPos().GetX()),
               static_cast<short>(model->GetFocusPos().GetY())});
    if (m_oView.GetWindowingState() == MapViewC::WS_FirstCorner)
        cross(m_oView.GetWindowingStartPoint());
    screen.drawings.push_back(std::move(drawing));
    GeneralDialogC::writeTo(screen);
}

}  // namespace GUI

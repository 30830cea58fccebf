/*
 * Turns touches on the map into taps, drags, corners of a window and picked positions, and decides
 * which part of the map is seen and in which coordinate system. A tap sets the focus position in
 * the model and notifies the observers, who do the selecting. Activating the dialog asks for an
 * extent, the next OnPreShow() fetches it from the job or works one out, and OnHide() stores it
 * again. Two flags steer this: m_bExtentWanted asks for one fetch, and m_bHasExtent says that the
 * view has a valid part worth storing or converting.
 */
#include "Map/FWK_MapDialog.h"

#include "Framework/FWK_SensorManager.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Jobs/FWK_FilterAccessors.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Map/FWK_MapViewConfig.h"

#include "GUI_Icon.h"
#include "RSC_BitmapManager.h"
#include "Tokens/Map.h"
#include "Tokens/common.h"
#include "UTL_Log.h"

#include <numbers>

namespace FWK {

namespace {

using BitmapT = RSC::BitmapManagerC;
using ViewT = GUI::MapViewC;

// Indexed by icon and then by state, so rows and columns must keep the order of IconNumber and
// IconState. Only the window icon has a picture of its own in the third column.
constexpr int PICTURES[3][3] = {
    {BitmapT::TOUCH_ARROW, BitmapT::TOUCH_ARROW_ACT, BitmapT::TOUCH_ARROW_ACT},
    {BitmapT::TOUCH_WINDOW, BitmapT::TOUCH_WINDOW_ACT, BitmapT::TOUCH_WINDOW_GREY},
    {BitmapT::TOUCH_STATION, BitmapT::TOUCH_STATION_ACT, BitmapT::TOUCH_STATION_ACT}};

constexpr long REFUSED = -1;

/** Behind the window icon: the next two taps are the corners of the part to show. A second tap on the icon
 * ends that. */
class TouchWindowingC : public UTL::CommandI {
public:
    explicit TouchWindowingC(MapDialogC& map) : m_oMap(map) {}
    long Execute() override
    {
        ViewT& view = *m_oMap.GetMapView();
        // tap() looks at positioning and focus mode first, so a window armed during these would
        // never get its corners.
        if (view.GetPositioningState() || m_oMap.GetModel()->GetFocusMode())
            return REFUSED;
        // WS_FirstCorner counts as running too, so a tap on the icon between the two corners also
        // ends the windowing.
        const bool arm = view.GetWindowingState() == ViewT::WS_None;
        view.SetWindowingState(arm ? ViewT::WS_Armed : ViewT::WS_None);
        m_oMap.SetIconState(MapDialogC::eWindow, arm ? MapDialogC::IS_Active : MapDialogC::IS_Normal);
        return 0;
    }

private:
    MapDialogC& m_oMap;
};

/** Behind the station icon: the next tap picks a position. A second tap on the icon ends that. */
class TouchStationC : public UTL::CommandI {
public:
    explicit TouchStationC(MapDialogC& map) : m_oMap(map) {}
    long Execute() override
    {
        ViewT& view = *m_oMap.GetMapView();
        // The counterpart to the test in TouchWindowingC: only one of the two icons can wait for a
        // tap.
        if (view.GetWindowingState() != ViewT::WS_None)
            return REFUSED;
        const bool pick = !view.GetPositioningState();
        view.SetPositioningState(pick);
        m_oMap.SetIconState(MapDialogC::eStation, pick ? MapDialogC::IS_Active : MapDialogC::IS_Normal);
        return 0;
    }

private:
    MapDialogC& m_oMap;
};

// The rectangle takes Y before X. An extent with X from 100 to 300 and Y from 50 to 80 becomes the
// corners (50, 100) and (80, 300). The extent must have a spatial reference.
SDI::RectangleC RectangleOf(const GMP::EnvelopeC& extent)
{
    return {{extent.GetMinY(), extent.GetMinX(), 0},
            {extent.GetMaxY(), extent.GetMaxX(), 0},
            extent.GetSpatialReference()->GetCoordinateReferenceSystem()};
}

/** The coordinate system in which the map is shown. That is the given one, except for points of a total
 * station that cannot be converted into it, as without a projection: these only have a place in a grid of
 * their own. */
GMP::SpatialReferencePtrT ReferenceToSee(const GMP::SpatialReferencePtrT& reference,
                                         const ODM::DbDatabaseC* job)
{
    MapCommandC* station = nullptr;
    const auto command = MapCommandC::Ask(station);
    GMP::Point3DC place;
    // The given reference holds as soon as one condition fails. The order counts at the end: the
    // station position must first have filled place before Project() can show whether it fits the
    // reference.
    if (!station || station->GetStationID().IsEmpty() || SensorManagerC::IsActivated(GUI::SP_GPS) ||
        job != MeasJob() || MapConfigC::Instance()->GetDatumView() != MapConfigC::DV_LocalGrid ||
        !DBCommonFunctionsC::MapPosition2GeoPoint(station->GetStationPosition(), place) ||
        GMP::SUCCEEDED(place.Project(reference)))
        return reference;
    return new GMP::UnknownCoordinateSystemC(SDI::CoordinateReferenceSystemC::SYSTEM_GRID);
}

}  // namespace

MapDialogC::MapDialogC(MapModelC* model) : GUI::MapDialogC(model) { SetHelpTok(MAP_HELP_TOK); }

void MapDialogC::SetDatabase(ODM::DbDatabaseC* database)
{
    UTL_CHECK(GetModel()->SetDatabase(database));
    if (GetSurveyPointLayer())
        GetSurveyPointLayer()->SetDatabase(database);
    if (GetFeatureLayer())
        GetFeatureLayer()->SetDatabase(database);
    // The view still shows the old job. Clearing m_bHasExtent keeps SetInitialRect() from storing
    // that part in the new job and makes the next showing start afresh.
    m_bExtentWanted = true;
    m_bHasExtent = false;
}

// Touch icons

void MapDialogC::SetIconState(IconNumber icon, IconState state)
{
    if (m_apoIcons[icon])
        m_apoIcons[icon]->ChangeBitmap(PICTURES[icon][state]);
}

void MapDialogC::addIcon(IconNumber number, short y)
{
    // An icon is made once and then only hidden or shown. Its command has been moved out of
    // m_aupCommands by then, so going on would make a second one.
    if (m_apoIcons[number])
        return;
    std::unique_ptr<UTL::CommandI>& command = m_aupCommands[number];
    // A command that a program has put there beforehand takes precedence over the standard ones.
    if (!command && number == eWindow)
        command = std::make_unique<TouchWindowingC>(*this);
    else if (!command)
        command = std::make_unique<TouchStationC>(*this);
    auto* const icon = new GUI::IconC(2, y, PICTURES[number][IS_Normal]);
    icon->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    icon->SetCommand(std::move(command));
    AddControl(icon);
    m_apoIcons[number] = icon;
}

void MapDialogC::showIcons()
{
    // The three places start at 94, 122 and 150; a missing arrow or station icon leaves its place
    // free.
    constexpr short TOP = 94;
    constexpr short PITCH = 28;
    const bool shown = MapConfigC::Instance()->GetConfigItemVisibility(MapConfigC::CI_TouchIcons);
    if (shown) {
        // Only for a program's own command: the sign that shows the whole map is there in any case.
        if (m_aupCommands[eArrow])
            addIcon(eArrow, TOP);
        addIcon(eWindow, TOP + PITCH);
        if (GetModel()->GetShowStationIcon())
            addIcon(eStation, TOP + 2 * PITCH);
    }
    for (GUI::IconC* const icon : m_apoIcons)
        if (icon)
            icon->SetInvisible(!shown);
    // A windowing does not survive a new showing, so the icon goes back too, to its off state if
    // the focus mode is on.
    GetMapView()->SetWindowingState(ViewT::WS_None);
    SetIconState(eWindow, GetModel()->GetFocusMode() ? IS_Off : IS_Normal);
}

bool MapDialogC::CheckTouchIconClicked(GUI::PointT point)
{
    // Looks at all visible child controls and not just the touch icons, so a press on any of them
    // is kept from the map.
    bool hit = false;
    forEachChild([&](GUI::WidgetC& control) {
        hit = hit || (control.isVisible() && control.GetSize().Contains(point));
    });
    return hit;
}

// Taps and drags

void MapDialogC::OnMouseClick(bool left, bool pressed, GUI::PointT point)
{
    if (!left)
        return;
    if (pressed) {
        // Forgets a press whose release never came. A press outside the frame or on a control
        // leaves this empty, and its release then does nothing.
        m_oPressed.reset();
        if (frame().Contains(point) && !CheckTouchIconClicked(point))
            m_oPressed = point;
        return;
    }
    constexpr double LONGEST_TAP = 10;
    // Up to 10 units between press and release still count as a tap: 6 across and 8 down is
    // exactly 10 and a tap, 8 and 8 is about 11.3 and a drag.
    if (const auto from = std::exchange(m_oPressed, std::nullopt))
        std::hypot(point.x - from->x, point.y - from->y) > LONGEST_TAP ? drag(*from, point) : tap(point);
}

void MapDialogC::drag(GUI::PointT from, GUI::PointT to)
{
    // The map moves in one of eight directions, with what was under the finger.
    constexpr double EIGHTH = std::numbers::pi / 4;
    // Rounds the angle to a multiple of 45 degrees; the length of the drag plays no part. A drag
    // by (20, -18) has about -42 degrees, which becomes -45, so cosine and sine round to 1 and -1
    // and the call is Move(-1, 1).
    const double sector = std::round(std::atan2(to.y - from.y, to.x - from.x) / EIGHTH) * EIGHTH;
    Move(-int(std::lround(std::cos(sector))), -int(std::lround(std::sin(sector))));
}

void MapDialogC::tap(GUI::PointT screen)
{
    // From here on the point is relative to the frame, as the focus position and the window
    // corners need it.
    const GUI::PointT point{short(screen.x - frame().x), short(screen.y - frame().y)};
    const auto select = [this, point](bool byTap) {
        // Has to be set before the notice, since the observers read the place from the model.
        GetModel()->SetFocusPos({double(point.x), double(point.y)});
        GetSubject()->Notify(NC_SELECT, byTap);
    };
    if (GetMapView()->GetPositioningState() || GetModel()->GetFocusMode()) {
        select(!GetModel()->GetFocusMode());
    } else if (GetMapView()->GetWindowingState() == ViewT::WS_None) {
        select(true);
    } else if (GetMapView()->GetWindowingState() == ViewT::WS_Armed) {
        GetMapView()->SetWindowingStartPoint(point);
        GetMapView()->SetWindowingState(ViewT::WS_FirstCorner);
    } else {
        // The second corner: shows the window between the two points and ends the mode.
        Windowing(GetMapView()->GetWindowingStartPoint(), point);
        GetMapView()->SetWindowingState(ViewT::WS_None);
        SetIconState(eWindow, IS_Normal);
    }
}

void MapDialogC::OnEnterKeyPressed()
{
    // The 0 marks a selection without a tap, which the map controller follows only in focus mode.
    // During a windowing, the key cancels it.
    if (GetMapView()->GetWindowingState() == ViewT::WS_None) {
        GetSubject()->Notify(NC_SELECT, 0);
    } else {
        GetMapView()->SetWindowingState(ViewT::WS_None);
        SetIconState(eWindow, IS_Normal);
    }
}

// The part of the map that is seen

void MapDialogC::OnDialogActivated()
{
    m_bExtentWanted = true;
    GUI::MapDialogC::OnDialogActivated();
}

void MapDialogC::OnPreShow()
{
    showIcons();
    GUI::MapDialogC::OnPreShow();
    BeginWithInitialRect();
    // Checked after the extent is set, when the coordinate system of the view is settled. The user
    // is told if the rover has no place in it.
    GMP::Point3DC user = GetTrackLayer() ? GetTrackLayer()->GetRover() : GMP::Point3DC();
    if (!user.IsEmpty() && GMP::FAILED(user.Project(GetMapView()->GetSpatialReference())))
        ShowMsgTok(NOT_ON_MAP_TOK);
}

void MapDialogC::BeginWithInitialRect()
{
    // Takes the request and clears it in one step, so showing the page again without activating it
    // keeps the part that the user has moved to.
    if (!std::exchange(m_bExtentWanted, false))
        return;
    // Must be read first, as GetInitialRect() sets m_bHasExtent.
    const bool opens = !m_bHasExtent;
    // Only now is it clear which sensor measures, and from where.
    if (opens)
        GetMapView()->SetSpatialReference(
            ReferenceToSee(GetMapView()->GetSpatialReference(), GetModel()->GetDatabase()));
    GetInitialRect();
    // Only when the job is first shown, and after the extent is set, which would otherwise undo
    // it.
    if (opens && GetSurveyPointLayer())
        GetMapView()->BringIntoSight(GetSurveyPointLayer()->GetStationPlace());
}

void MapDialogC::OnHide()
{
    SetInitialRect();
    GUI::MapDialogC::OnHide();
}

bool MapDialogC::isWGS84()
{
    const GMP::SpatialReferencePtrT& reference = GetMapView()->GetSpatialReference();
    return reference && reference->GetSystemKind() == SDI::CoordinateReferenceSystemC::SYSTEM_ELLIPSOIDAL;
}

void MapDialogC::SetInitialRect()
{
    const ODM::DbDatabaseC* const job = GetModel()->GetDatabase();
    // Without a valid extent there is nothing worth keeping, and a job that is not open for
    // writing cannot take it.
    if (!m_bHasExtent || !job || !GetMapView()->GetSpatialReference() ||
        job->GetAccessStatus() != ODM::DbDatabaseC::AS_Write)
        return;
    const SDI::RectangleC seen = RectangleOf(GetMapView()->GetFilterExtent());
    TransactionManagerC::Write(
        [&] {
            // A job keeps one rectangle for each kind of system, because angles and grid
            // coordinates cannot stand in for each other.
            if (ODM::DbJobC* const record = job->GetJobObject())
                isWGS84() ? record->SetInitialRectangleWGS84(seen) : record->SetInitialRectangleLocal(seen);
        },
        false);
}

void MapDialogC::GetInitialRect()
{
    SDI::RectangleC seen;
    TransactionManagerC::Read(
        [&] {
            const ODM::DbDatabaseC* const job = GetModel()->GetDatabase();
            if (const ODM::DbJobC* const record = job ? job->GetJobObject() : nullptr)
                seen = isWGS84() ? record->GetInitialRectangleWGS84() : record->GetInitialRectangleLocal();
        },
        false);
    const SDI::CoordinatePointC& low = seen.GetBottomLeft();
    const SDI::CoordinatePointC& high = seen.GetTopRight();
    // A rectangle without width or height counts as not stored. Y comes first in it, so the
    // corners (50, 100) and (80, 300) give the extent 100, 50, 300, 80. If the view has an extent
    // already, it is kept when the job has none.
    if (high.GetOrd1() > low.GetOrd1() && high.GetOrd2() > low.GetOrd2())
        GetMapView()->SetFilterExtent({low.GetOrd2(), low.GetOrd1(), high.GetOrd2(), high.GetOrd1()}, false);
    else if (!m_bHasExtent)
        showFirst();
    m_bHasExtent = true;
}

void MapDialogC::ChangeReference(const GMP::SpatialReferencePtrT& wanted)
{
    ViewT& view = *GetMapView();
    // Before the first extent the wanted system is set as it is; BeginWithInitialRect() then looks
    // at the station once the sensor is known.
    const GMP::SpatialReferencePtrT reference =
        m_bHasExtent ? ReferenceToSee(wanted, GetModel()->GetDatabase()) : wanted;
    const GMP::SpatialReferencePtrT old = view.GetSpatialReference();
    const bool isOther = m_bHasExtent && old && reference && !old->IsEqual(*reference);
    // Has to be found out before the system changes, for comparison afterwards. If no points were
    // in sight before, their absence later is no reason to move the map.
    const bool showed = isOther && showsPoints();
    if (isOther && GMP::SUCCEEDED(view.ChangeVisibleExtentSpatialReference(reference))) {
        // Points in local coordinates keep these in the new system, and may now lie outside of the part that
        // is seen.
        if (showed && !showsPoints())
            showFirst();
        return;
    }
    // Reached without a change, without an extent, or when the seen part could not be converted.
    // In the last case the extent is void, and the rectangle of the new system is fetched.
    view.SetSpatialReference(reference);
    if (isOther) {
        m_bHasExtent = false;
        GetInitialRect();
    }
}

// True when at least one place of the point layer lies in the part that is seen; false without
// such a layer.
bool MapDialogC::showsPoints()
{
    const GMP::EnvelopeC seen = GetMapView()->GetFilterExtent();
    bool shows = false;
    if (GetSurveyPointLayer())
        GetSurveyPointLayer()->ForEachPlace(
            [&](const GMP::VertexC& place) { shows = shows || seen.Contains(place.GetX(), place.GetY()); });
    return shows;
}

/** Shows the part with the surveyed points: given ones, such as that of a reference station, may lie far from
 * them. */
void MapDialogC::showFirst()
{
    constexpr double HALF_SIDE = 117;
    constexpr double HALF_SIDE_ANGLE = 1.836734693877551e-05;
    // The unit follows the system of the view: an angle for WGS84, a length otherwise. Around a
    // user at (1000, 2000) in a grid, the part reaches from 883 to 1117 and from 1883 to 2117.
    const double half = isWGS84() ? HALF_SIDE_ANGLE : HALF_SIDE;
    ViewT& view = *GetMapView();
    const GMP::EnvelopeC surveyed =
        GetSurveyPointLayer() ? GetSurveyPointLayer()->GetSurveyedExtent(half) : GMP::EnvelopeC();
    if (!surveyed.IsEmpty()) {
        view.Fit(surveyed);
        return;
    }
    GMP::Point3DC user = GetTrackLayer() ? GetTrackLayer()->GetRover() : GMP::Point3DC();
    MapCommandC* station = nullptr;
    const auto command = MapCommandC::Ask(station);
    // The station is asked only when there is no rover. If neither gives a place that fits the
    // view's system, the whole map is fitted.
    if (user.IsEmpty() && station)
        DBCommonFunctionsC::MapPosition2GeoPoint(station->GetStationPosition(), user);
    if (user.IsEmpty() || GMP::FAILED(user.Project(view.GetSpatialReference())))
        view.Fit();
    else
        view.SetFilterExtent(
            {user.GetX() - half, user.GetY() - half, user.GetX() + half, user.GetY() + half});
}

StringC MapDialogC::GetAddFilterText() const
{
    ODM::DbDatabaseC* const job = GetModel()->GetDatabase();
    if (!job)
        return {};
    // One active filter among points, lines and areas is enough for the mark. The text brings its
    // own leading space, so it can be appended to a title directly, and is empty otherwise.
    const bool filtered = PointListIteratorC::HidesPoints(DMPointFilterAccessorC(job)) ||
                          DMLineFilterAccessorC(job).GetFilter() || DMAreaFilterAccessorC(job).GetFilter();
    return filtered ? L" " + StringC(0, FILTER_MARK_TOK) : StringC();
}

}  // namespace FWK

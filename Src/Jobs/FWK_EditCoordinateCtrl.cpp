/*
 * Lets the user enter and view one position in four coordinate views, with two place lines and a
 * height line shown out of five. For display, m_oSource is converted into m_oShown, which fills
 * the lines. An entry goes the other way: the lines are read into m_oShown, which is then brought
 * into the system of m_oSet, the position last handed in, and kept as m_oSource. The view and
 * height kind decide the labels, ranges and function keys. The difference control reuses this path
 * but supplies its own conversion and labels.
 */
#include "Jobs/FWK_EditCoordinateCtrl.h"

#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_DBCommonFunctions.h"
#include "Settings/FWK_Form.h"
#include "Tokens/Jobs.h"

#include "CPI_Properties.h"
#include "CVT_Converter.h"
#include "GUI_StandardDialog.h"

#include <cmath>
#include <numbers>

namespace FWK {

namespace {

using CrsT = SDI::CoordinateReferenceSystemC;
using SDI::PositionC;
using SetT = ODM::DbTransformationSetC;

constexpr int NO_ERROR = 0;
// Serves both as the range of the height line outside the cartesian view and as the height limit
// in IsOnEarth.
constexpr double HEIGHT_MAX = 20000;
constexpr double GRID_MAX = 9999999999;
constexpr double CARTESIAN_MAX = 200000000;

/** The coordinate system of a view, and how positions get there. */
struct ViewT {
    CrsT::CoordSystemKindT system;
    CrsT::GeodeticDatumKindT datum;
    void (CVT::ConverterC::*convert)(PositionC, PositionC&) const;
};

// Indexed by ViewCoordSysT, so the rows must keep the order of that enumeration: local grid, local
// geodetic, WGS84 geodetic, WGS84 cartesian. The label tables of both controls rely on the same
// order.
constexpr ViewT VIEWS[] = {
    {CrsT::SYSTEM_GRID, CrsT::DATUM_LOCAL, &CVT::ConverterC::Convert2LocalGridPosition},
    {CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_LOCAL, &CVT::ConverterC::Convert2LocalEllipsoidalPosition},
    {CrsT::SYSTEM_ELLIPSOIDAL, CrsT::DATUM_WGS84, &CVT::ConverterC::Convert2WGS84EllipsoidalPosition},
    {CrsT::SYSTEM_CARTESIAN, CrsT::DATUM_WGS84, &CVT::ConverterC::Convert2WGS84CartesianPosition},
};

void SetSystemKind(PositionC& position, CrsT::CoordSystemKindT kind)
{
    CrsT system = position.GetCRS();
    system.SetSystemKind(kind);
    position.SetCRS(system);
}

void SetHeightKind(PositionC& position, CrsT::HeightKindT kind)
{
    CrsT system = position.GetCRS();
    system.SetHeightKind(kind);
    position.SetCRS(system);
}

// Positions for which this holds have their lines locked in refreshStates, unless a fixed
// dimension decides instead.
bool IsMeasured(const PositionC& position)
{
    return position.GetCoordinateClass() >= PositionC::CLASS_REFERENCE &&
           position.GetCoordinateClass() != PositionC::CLASS_ESTIMATED;
}

void SetValue(const GUI::ComboLineCtrlC& line, double value)
{
    // The cast is unchecked, so the input control of the line must really be an EditUnitCtrlC.
    // GetValue relies on the same.
    static_cast<GUI::EditUnitCtrlC*>(line.GetInputCtrl())->SetValueStd(value);
}

double GetValue(const GUI::ComboLineCtrlC& line)
{
    // An empty line reads as 0, like a typed zero. Code that must tell them apart asks IsEmpty or
    // looks at the system and height kind that readLines sets.
    return line.IsEmpty() ? 0 : static_cast<const GUI::EditUnitCtrlC*>(line.GetInputCtrl())->GetValueStd();
}

void Clear(const GUI::ComboLineCtrlC& line) { static_cast<GUI::EditCtrlC*>(line.GetInputCtrl())->SetEmpty(); }

SetT::KindT KindOfSystem() { return AppSystemInfoC::Instance()->GetCurrentTransformationSet()->GetKind(); }

/** A total station without coordinate system has only its own grid. */
bool IsAloneWithItsGrid() { return IsTotalStation() && KindOfSystem() == SetT::TSK_None; }

// True when the system describes a place; a bare height or an unknown system cannot be converted
// to another view.
bool HasPlace(const CrsT& system)
{
    return system.GetSystemKind() != CrsT::SYSTEM_NONE && system.GetSystemKind() != CrsT::SYSTEM_HEIGHT_ONLY;
}

}  // namespace

// Tests the point as a whole by converting it to WGS84 latitude, longitude and height. Cartesian X
// 1000, Y 0, Z 0 is within the range of each line, yet lies thousands of kilometres below the
// surface and is refused. A point that cannot be converted is refused too.
bool IsOnEarth(const PositionC& position)
{
    constexpr double POLE = std::numbers::pi / 2, TURN = 2 * std::numbers::pi;
    PositionC place = position;
    try {
        CVT::ConverterC().Convert2WGS84EllipsoidalPosition(place, place);
        // Longitudes may be counted from -360 to 360 degrees. The height is tested only when there
        // is a third dimension.
        return std::abs(place.GetOrd1()) <= POLE && std::abs(place.GetOrd2()) <= TURN &&
               (place.GetNumOfDimensions() < 3 || std::abs(place.GetOrd3()) <= HEIGHT_MAX);
    } catch (const CVT::ErrorC&) {
        return false;
    }
}

// Brings an entry into the system of a stored position: a grid stays a grid, and any other target
// that needs a conversion becomes WGS84 latitude and longitude. Without a place on either side the
// entry is returned unchanged. Conversion errors pass to the caller.
PositionC ConvertLike(const PositionC& entered, const CrsT& stored)
{
    const CrsT& own = entered.GetCRS();
    if (!HasPlace(own) || !HasPlace(stored))
        return entered;
    const CVT::ActiveCoordSysC active;
    PositionC position = entered;
    const bool isSame =
        own.GetSystemKind() == stored.GetSystemKind() && own.GetDatumKind() == stored.GetDatumKind();
    // Cartesian entries are converted even when the stored system is cartesian as well, because
    // the height steps below need a height as third ordinate.
    if (!isSame || own.GetSystemKind() == CrsT::SYSTEM_CARTESIAN) {
        if (stored.GetSystemKind() == CrsT::SYSTEM_GRID)
            active.Convert2LocalGridPosition(entered, position);
        else
            active.Convert2WGS84EllipsoidalPosition(entered, position);
    }
    if (stored.GetHeightKind() == CrsT::HEIGHT_ELLIPSOIDAL)
        active.Transform2EllipsHgt(position);
    else if (stored.GetHeightKind() == CrsT::HEIGHT_ORTHOMETRIC)
        active.Transform2OrthoHgt(position);
    // If the conversion lost a dimension, for example the height, the entry as typed is worth more
    // than the converted position.
    return position.GetNumOfDimensions() < entered.GetNumOfDimensions() ? entered : position;
}

EditCoordinateCtrlC::EditCoordinateCtrlC()
    : m_oEditObserver(this, &EditCoordinateCtrlC::OnEditChanged),
      m_oOrderObserver(this, &EditCoordinateCtrlC::OnCoordOrderChanged),
      m_oSystemObserver(this, &EditCoordinateCtrlC::OnSystemChanged)
{
    // The order follows LineT, with the height last; FollowPosition relies on this when it takes
    // the lines before LINE_HEIGHT as the place.
    constexpr GUI::InputControlT KINDS[] = {GUI::IC_Distance, GUI::IC_Distance, GUI::IC_Latitude,
                                            GUI::IC_Longitude, GUI::IC_Distance};
    for (int index = 0; index < LINE_COUNT; ++index) {
        m_apoLines[index] = new GUI::ComboLineCtrlC(KINDS[index]);
        m_apoLines[index]->SetEmptyAllowed(true);
        m_oEditObserver.Attach(m_apoLines[index]->GetSubject());
    }
    m_aeShown = chooseLines();
    m_oOrderObserver.Attach(GUI::ConfigC::Instance()->GetCoordOrderSubject());
    m_oSystemObserver.Attach(AppSystemInfoC::Instance()->GetSubject());
}

EditCoordinateCtrlC::~EditCoordinateCtrlC()
{
    for (int index = 0; index < LINE_COUNT; ++index) {
        const bool isShown = index == LINE_HEIGHT || index == m_aeShown[0] || index == m_aeShown[1];
        // The lines shown in a dialog are left to that dialog; the ones not shown still belong to
        // this object. Without a dialog that means all five.
        if (!m_poDialog || !isShown)
            delete m_apoLines[index];
    }
}

// The page

void EditCoordinateCtrlC::addTo(GUI::StandardDialogC* dialog,
                                bool (GUI::StandardDialogC::*add)(GUI::WidgetC*))
{
    if (m_poDialog)
        return;
    m_poDialog = dialog;
    // The order settings or the view may have changed since the constructor ran, so the choice is
    // made anew. The height goes in last because placeLines later inserts the place lines before
    // it.
    m_aeShown = chooseLines();
    for (const LineT shown : {m_aeShown[0], m_aeShown[1], LINE_HEIGHT})
        (dialog->*add)(&line(shown));
    RefreshLines();
}

void EditCoordinateCtrlC::AddToDialog(GUI::StandardDialogC* dialog)
{
    addTo(dialog, &GUI::StandardDialogC::AddCtrl);
}

void EditCoordinateCtrlC::AddToDialogFix(GUI::StandardDialogC* dialog)
{
    // Without coordinate systems nothing is added and m_poDialog stays null, so RemoveFromDialog
    // then returns false.
    if (!CPI::HasProperty(CPI::PROP_NO_COORDINATE_SYSTEMS))
        addTo(dialog, &GUI::StandardDialogC::AddCtrlFix);
}

bool EditCoordinateCtrlC::RemoveFromDialog()
{
    if (!m_poDialog)
        return false;
    // The keys must go while m_poDialog is still set, since refreshKeys does nothing without a
    // dialog.
    m_poDialog->HideFunctionKey(KEY_F2);
    m_poDialog->HideFunctionKey(KEY_SHIFT_F2);
    for (const LineT shown : {m_aeShown[0], m_aeShown[1], LINE_HEIGHT})
        m_poDialog->RemoveCtrl(&line(shown));
    m_poDialog = nullptr;
    return true;
}

// Gives the two place lines in display order. The grid setting does not apply to cartesian
// coordinates, which stay X before Y, while both geodetic views follow the latitude and longitude
// setting.
EditCoordinateCtrlC::LinePairT EditCoordinateCtrlC::chooseLines() const
{
    const auto* settings = GUI::ConfigC::Instance();
    switch (m_eView) {
    case VCS_LocalGrid:
        if (settings->GetFormatGrid() == GUI::ConfigC::FGR_Ordinate2First)
            return {LINE_SECOND, LINE_FIRST};
        [[fallthrough]];
    case VCS_WGS84Cartesian:
        return {LINE_FIRST, LINE_SECOND};
    default:
        if (settings->GetFormatGeod() == GUI::ConfigC::FGE_LongitudeFirst)
            return {LINE_LONGITUDE, LINE_LATITUDE};
        return {LINE_LATITUDE, LINE_LONGITUDE};
    }
}

void EditCoordinateCtrlC::placeLines()
{
    const LinePairT wanted = chooseLines();
    // Leaving early keeps the controls in the dialog untouched, and with them the focus.
    if (wanted == m_aeShown)
        return;
    if (m_poDialog) {
        // The focus is noted before the lines are removed and is restored by place, not by
        // meaning: from northing in the first place it moves to latitude if that now comes first.
        // Both old lines go before the new ones are inserted, because a mere swap of order uses
        // the same two controls again.
        const bool hadFocus[] = {line(m_aeShown[0]).HasFocus(), line(m_aeShown[1]).HasFocus()};
        for (const LineT old : m_aeShown)
            m_poDialog->RemoveCtrl(&line(old));
        for (const LineT shown : wanted)
            m_poDialog->InsertBeforeCtrl(&line(LINE_HEIGHT), &line(shown));
        for (int place = 0; place < 2; ++place)
            if (hadFocus[place])
                line(wanted[place]).SetFocus();
    }
    m_aeShown = wanted;
}

unsigned short EditCoordinateCtrlC::LabelOf(LineT line) const
{
    const bool ellipsoidal = m_eHeightKind == CrsT::HEIGHT_ELLIPSOIDAL;
    const unsigned short height = IsAloneWithItsGrid() ? HEIGHT_TOK
                                  : ellipsoidal        ? ELLIPSOIDAL_HEIGHT_TOK
                                                       : ORTHOMETRIC_HEIGHT_TOK;
    // Rows are views and columns are lines. A 0 stands where the view does not use the line.
    const unsigned short labels[][LINE_COUNT] = {
        {NORTHING_TOK, EASTING_TOK, 0, 0, height},
        {0, 0, LOCAL_LATITUDE_TOK, LOCAL_LONGITUDE_TOK, height},
        {0, 0, P_WGS84_LAT_TOK, P_WGS84_LONG_TOK, WGS84_HEIGHT_TOK},
        {WGS84_X_TOK, WGS84_Y_TOK, 0, 0, WGS84_Z_TOK},
    };
    return labels[m_eView][line];
}

void EditCoordinateCtrlC::RefreshLines()
{
    // Comes first because the texts below are set on the lines in m_aeShown.
    placeLines();
    const bool cartesian = m_eView == VCS_WGS84Cartesian;
    const auto limit = [this](LineT where, double range) {
        line(where).GetDistanceInputCtrl()->SetRangeStd(-range, range);
    };
    limit(LINE_FIRST, cartesian ? CARTESIAN_MAX : GRID_MAX);
    limit(LINE_SECOND, cartesian ? CARTESIAN_MAX : GRID_MAX);
    // In the cartesian view this line holds Z, which can be millions of metres, so the height
    // limit would be far too narrow.
    limit(LINE_HEIGHT, cartesian ? CARTESIAN_MAX : HEIGHT_MAX);
    for (const LineT shown : {m_aeShown[0], m_aeShown[1], LINE_HEIGHT})
        line(shown).GetTextCtrl()->SetTextTok(LabelOf(shown));
    refreshStates();
    refreshKeys();
}

// Only the local views let the user choose the height kind; WGS84 geodetic heights are
// ellipsoidal, and cartesian coordinates have no height of their own.
bool EditCoordinateCtrlC::HasHeightKey() const
{
    return m_eView == VCS_LocalGrid || m_eView == VCS_LocalGeodetic;
}

void EditCoordinateCtrlC::refreshKeys()
{
    if (!m_poDialog || CPI::HasProperty(CPI::PROP_NO_COORDINATE_SYSTEMS))
        return;
    // Neither key is offered for a bare height or for a given position of class CLASS_NONE.
    const bool fixed = m_oShown.GetCRS().GetSystemKind() == CrsT::SYSTEM_HEIGHT_ONLY ||
                       (!m_bEmpty && m_oShown.GetCoordinateClass() == PositionC::CLASS_NONE);
    const bool alone = IsAloneWithItsGrid();
    // nextView returns the view it was given when there is no other one, so equality means that
    // the key would do nothing.
    const bool hasOtherView = !holdsPosition() || nextView(m_eView) != m_eView;
    if (fixed || (alone && !m_bEmpty) || !hasOtherView)
        m_poDialog->HideFunctionKey(KEY_F2);
    else
        m_poDialog->SetFunctionKey(KEY_F2, FKDef(COORDINATES_KEY_TOK, this));
    if (fixed || alone || !HasHeightKey()) {
        m_poDialog->HideFunctionKey(KEY_SHIFT_F2);
    } else {
        const bool ellipsoidal = m_eHeightKind == CrsT::HEIGHT_ELLIPSOIDAL;
        m_poDialog->SetFunctionKey(KEY_SHIFT_F2,
                                   FKDef(ellipsoidal ? ORTHOMETRIC_KEY_TOK : ELLIPSOIDAL_KEY_TOK, this));
    }
}

void EditCoordinateCtrlC::OnCoordOrderChanged(unsigned short, unsigned long) { RefreshLines(); }

void EditCoordinateCtrlC::OnSystemChanged(unsigned short code, unsigned long)
{
    // The position is converted anew from m_oSource, because the values on show were computed with
    // the previous system.
    if (code == AppSystemInfoC::NC_ON_COORDSYSTEM_CHANGED)
        showAgain();
}

// States

bool EditCoordinateCtrlC::SetCtrlState(GUI::BaseCtrlC::CtrlStateT state)
{
    m_eState = state;
    refreshStates();
    return true;
}

bool EditCoordinateCtrlC::SetCtrlStateDependDimension(const PositionC& position, unsigned char dimension)
{
    // A dimension of 0 means that the position's own number of dimensions counts. If that is 0
    // too, the fixed dimension is switched off and refreshStates goes by the normal rules.
    m_uFixedDimension = dimension ? dimension : static_cast<unsigned char>(position.GetNumOfDimensions());
    refreshStates();
    return true;
}

void EditCoordinateCtrlC::refreshStates()
{
    constexpr auto LOCKED = GUI::BaseCtrlC::CS_FocusUnable;
    constexpr auto FREE = GUI::BaseCtrlC::CS_ReadWrite;
    // A fixed dimension frees just the part that is absent: with 1 there is a height and the place
    // can be entered, with 2 there is a place and the height can be entered, with 3 everything is
    // locked. It takes precedence over m_eState and over measured positions.
    if (m_uFixedDimension) {
        setStates(m_uFixedDimension == 1 ? FREE : LOCKED, m_uFixedDimension == 2 ? FREE : LOCKED);
    } else {
        const auto state = IsMeasured(m_oShown) ? LOCKED : m_eState;
        setStates(state, state);
    }
}

void EditCoordinateCtrlC::setStates(GUI::BaseCtrlC::CtrlStateT place, GUI::BaseCtrlC::CtrlStateT height)
{
    // Lines not on show get the state as well, so a later change of view brings them up correctly.
    for (int index = 0; index < LINE_COUNT; ++index)
        m_apoLines[index]->SetCtrlState(index == LINE_HEIGHT ? height : place);
}

bool EditCoordinateCtrlC::SetFocus() { return line(m_aeShown[0]).SetFocus(); }

bool EditCoordinateCtrlC::HasFocus() const
{
    return line(m_aeShown[0]).HasFocus() || line(m_aeShown[1]).HasFocus() || line(LINE_HEIGHT).HasFocus();
}

void EditCoordinateCtrlC::SetHemisphere(LatitudeSignT latitude, LongitudeSignT longitude)
{
    line(LINE_LATITUDE).GetLatitudeInputCtrl()->SetHemisphere(latitude);
    line(LINE_LONGITUDE).GetLongitudeInputCtrl()->SetHemisphere(longitude);
}

void EditCoordinateCtrlC::GetHemisphere(LatitudeSignT& latitude, LongitudeSignT& longitude) const
{
    latitude = line(LINE_LATITUDE).GetLatitudeInputCtrl()->GetHemisphere();
    longitude = line(LINE_LONGITUDE).GetLongitudeInputCtrl()->GetHemisphere();
}

// Conversion

void EditCoordinateCtrlC::keepError(const CVT::ErrorC& error) { m_iError = error.GetKind(); }

// Converts with the active coordinate system and keeps the kind of error for ShowConversionError.
// A bare height cannot be converted: it is copied and succeeds just for the view that viewOf gives
// it, and otherwise fails with m_iError still at NO_ERROR.
bool EditCoordinateCtrlC::ConvertPosition(const PositionC& from, PositionC& to, ViewCoordSysT view)
{
    m_iError = NO_ERROR;
    const CrsT system = from.GetCRS();
    if (system.GetSystemKind() == CrsT::SYSTEM_HEIGHT_ONLY) {
        to = from;
        return view == viewOf(from);
    }
    try {
        (CVT::ActiveCoordSysC().*VIEWS[view].convert)(from, to);
        return true;
    } catch (const CVT::ErrorC& error) {
        // Without a projection the local system has only one kind of coordinates.
        if (error.GetKind() == CVT::ErrorC::NO_PROJECTION && system.GetDatumKind() == CrsT::DATUM_LOCAL &&
            system.GetSystemKind() == VIEWS[view].system) {
            to = from;
            return true;
        }
        keepError(error);
        return false;
    }
}

// Changes the position in place. Cartesian coordinates carry no height kind, so there is nothing
// to do and the call succeeds.
bool EditCoordinateCtrlC::ConvertHeight(PositionC& position, HeightKindT heightKind)
{
    if (position.GetCRS().GetSystemKind() == CrsT::SYSTEM_CARTESIAN ||
        position.GetCRS().GetHeightKind() == heightKind)
        return true;
    try {
        const CVT::ActiveCoordSysC active;
        const bool done = heightKind == CrsT::HEIGHT_ELLIPSOIDAL ? active.Transform2EllipsHgt(position)
                                                                 : active.Transform2OrthoHgt(position);
        // The transformation can fail by returning false instead of throwing; setting the error
        // here gives ShowConversionError a reason to tell.
        if (!done)
            m_iError = CVT::ErrorC::GEOID_AREA;
        return done;
    } catch (const CVT::ErrorC& error) {
        keepError(error);
        return false;
    }
}

void EditCoordinateCtrlC::ShowConversionError() const { TellWhyNotConverted(m_iError); }

EditCoordinateCtrlC::ViewCoordSysT EditCoordinateCtrlC::viewOf(const PositionC& position) const
{
    const bool isWGS84 = position.GetCRS().GetDatumKind() == CrsT::DATUM_WGS84;
    switch (position.GetCRS().GetSystemKind()) {
    case CrsT::SYSTEM_CARTESIAN:
        return VCS_WGS84Cartesian;
    case CrsT::SYSTEM_ELLIPSOIDAL:
        return isWGS84 ? VCS_WGS84Geodetic : VCS_LocalGeodetic;
    case CrsT::SYSTEM_GRID:
        return VCS_LocalGrid;
    // A bare height has no place to judge by, so the datum decides: WGS84 goes to the geodetic
    // view, anything else to the grid.
    case CrsT::SYSTEM_HEIGHT_ONLY:
        return isWGS84 ? VCS_WGS84Geodetic : VCS_LocalGrid;
    default:
        return m_eView;
    }
}

// Gives the view that F2 leads to, depending on what the current transformation set can convert.
// Returning the same view means that there is no other.
EditCoordinateCtrlC::ViewCoordSysT EditCoordinateCtrlC::nextView(ViewCoordSysT view) const
{
    const SetT& set = *AppSystemInfoC::Instance()->GetCurrentTransformationSet();
    switch (set.GetKind()) {
    case SetT::TSK_None:
    case SetT::TSK_WGS84:
        // These systems cannot convert between WGS84 and local coordinates.
        if (holdsPosition() && m_oSource.GetCRS().GetDatumKind() == CrsT::DATUM_LOCAL)
            return view;
        if (view == VCS_WGS84Cartesian)
            return holdsPosition() ? VCS_WGS84Geodetic : VCS_LocalGrid;
        return view == VCS_WGS84Geodetic ? VCS_WGS84Cartesian : VCS_WGS84Geodetic;
    case SetT::TSK_OneStep:
    case SetT::TSK_TwoStep:
        // The local geodetic view is left out of this round: grid, WGS84 geodetic, WGS84
        // cartesian, grid.
        return view == VCS_LocalGrid       ? VCS_WGS84Geodetic
               : view == VCS_WGS84Geodetic ? VCS_WGS84Cartesian
                                           : VCS_LocalGrid;
    default:
        // Without a projection the grid cannot be turned into local latitude and longitude, so
        // that view is skipped. Otherwise the round follows the enumeration and starts again after
        // the cartesian view.
        if (view == VCS_LocalGrid && set.GetProjection().IsNull())
            return VCS_WGS84Geodetic;
        return view == VCS_WGS84Cartesian ? VCS_LocalGrid : ViewCoordSysT(view + 1);
    }
}

bool EditCoordinateCtrlC::Convert(ViewCoordSysT view, PositionC& shown)
{
    // Starting from m_oSource and not from m_oShown keeps rounding from adding up when the user
    // switches views repeatedly.
    return ConvertPosition(m_oSource, shown, view);
}

void EditCoordinateCtrlC::useView(ViewCoordSysT view, const PositionC& shown)
{
    m_eView = view;
    m_oShown = shown;
    // The height kind of the converted position is kept where the view can show it. Otherwise a
    // local view falls back to orthometric and a WGS84 view to ellipsoidal. HasHeightKey reads
    // m_eView, which must therefore be set already.
    if (shown.GetCRS().GetHeightKind() != CrsT::HEIGHT_NONE && view != VCS_WGS84Geodetic)
        m_eHeightKind = shown.GetCRS().GetHeightKind();
    else
        m_eHeightKind = HasHeightKey() ? CrsT::HEIGHT_ORTHOMETRIC : CrsT::HEIGHT_ELLIPSOIDAL;
    RefreshLines();
    ShowPosition();
}

void EditCoordinateCtrlC::SetPositionData(const PositionC& position, bool chooseView)
{
    // m_oSet remembers what was handed in, for comparison and as the target system of entries;
    // m_oSource may move away from it as the user types.
    m_oSet = m_oSource = position;
    m_bEmpty = false;
    if (chooseView)
        showInUsualView();
    else
        SetViewType(m_eView, m_eHeightKind);
}

// Tries the grid first, then the view of the position's own system. If both fail, the position is
// marked as having no system instead of showing values under a wrong label.
void EditCoordinateCtrlC::showInUsualView()
{
    PositionC shown;
    ViewCoordSysT view = VCS_LocalGrid;
    if (!Convert(view, shown)) {
        view = viewOf(m_oSource);
        if (!Convert(view, shown)) {
            shown = m_oSource;
            SetSystemKind(shown, CrsT::SYSTEM_NONE);
        }
    }
    useView(view, shown);
}

void EditCoordinateCtrlC::showAgain()
{
    // A position without a system cannot be converted, so just labels, states and keys are brought
    // up to date.
    if (m_oSource.GetCRS().GetSystemKind() == CrsT::SYSTEM_NONE)
        RefreshLines();
    else if (!SetViewType(m_eView, m_eHeightKind))
        showInUsualView();
}

// Takes over a position that changed elsewhere without losing what the user has typed. If the user
// changed the height to 12.5 and the new position is 100, 200, 10 in the same system, the result
// is 100, 200, 12.5. An edited place is kept in the same way, with its system.
void EditCoordinateCtrlC::FollowPosition(const PositionC& position)
{
    if (m_bEmpty) {
        SetPositionData(position, true);
        return;
    }
    if (position == m_oSet)
        return;
    const bool height = line(LINE_HEIGHT).GetChangedByUser();
    const bool place = std::any_of(m_apoLines.begin(), m_apoLines.begin() + LINE_HEIGHT,
                                   [](const auto* control) { return control->GetChangedByUser(); });
    const PositionC& withHeight = height ? m_oSource : position;
    PositionC now = position;
    if (place) {
        now.SetCRS(m_oSource.GetCRS());
        now.SetCoords(m_oSource.GetCoords());
    }
    // Must follow SetCRS above, which also brings the height kind of the source. Kind and value of
    // the height have to come from the same position.
    SetHeightKind(now, withHeight.GetCRS().GetHeightKind());
    now.SetCoords({now.GetOrd1(), now.GetOrd2(), withHeight.GetOrd3()});
    m_oSet = position;
    m_oSource = now;
    showAgain();
}

// Sets the view even when the position cannot be fully converted; false then means that the place
// or the height is not shown. Only the refused combination of WGS84 geodetic with another height
// kind leaves everything as it was.
bool EditCoordinateCtrlC::SetViewType(ViewCoordSysT view, HeightKindT heightKind)
{
    if (view == VCS_WGS84Geodetic && heightKind != CrsT::HEIGHT_ELLIPSOIDAL)
        return false;
    m_eView = view;
    m_eHeightKind = heightKind;
    bool complete = true;
    if (holdsPosition()) {
        complete = Convert(view, m_oShown);
        if (!complete) {
            m_oShown = m_oSource;
            SetSystemKind(m_oShown, CrsT::SYSTEM_NONE);
        } else if (m_oSource.GetNumOfDimensions() != 2 && !ConvertHeight(m_oShown, heightKind)) {
            // The place is still good, so just the height is dropped: without a matching kind,
            // isHeightShown leaves its line empty.
            SetHeightKind(m_oShown, CrsT::HEIGHT_NONE);
            complete = false;
        }
        ShowPosition();
    }
    RefreshLines();
    return complete;
}

void EditCoordinateCtrlC::GetViewType(ViewCoordSysT& view, HeightKindT& heightKind) const
{
    view = m_eView;
    // With no position set, both WGS84 views report ellipsoidal heights, whatever kind was last
    // chosen.
    heightKind = m_bEmpty && m_eView >= VCS_WGS84Geodetic ? CrsT::HEIGHT_ELLIPSOIDAL : m_eHeightKind;
}

void EditCoordinateCtrlC::OnF2Pressed()
{
    // Validate has already told the user what is wrong, so the view stays until the entry is
    // corrected.
    if (GetChangedByUser() && !IsEmpty() && Validate() != RES_Valid)
        return;
    if (!holdsPosition()) {
        const ViewCoordSysT next = nextView(m_eView);
        SetViewType(next, next == VCS_LocalGrid ? CrsT::HEIGHT_ORTHOMETRIC : CrsT::HEIGHT_ELLIPSOIDAL);
        return;
    }
    constexpr int OTHER_VIEWS = 3;
    ViewCoordSysT next = nextView(m_eView);
    // Views that cannot be reached are skipped, and the round ends when it is back at the current
    // view. The user is told the reason for the first failure, not for the following ones.
    for (int attempt = 0; attempt < OTHER_VIEWS && next != m_eView; ++attempt) {
        PositionC shown;
        if (Convert(next, shown)) {
            useView(next, shown);
            return;
        }
        if (attempt == 0)
            ShowConversionError();
        next = nextView(next);
    }
}

void EditCoordinateCtrlC::OnSHF2Pressed()
{
    if (GetChangedByUser() && tellBadEntry())
        return;
    const HeightKindT wanted =
        m_eHeightKind == CrsT::HEIGHT_ELLIPSOIDAL ? CrsT::HEIGHT_ORTHOMETRIC : CrsT::HEIGHT_ELLIPSOIDAL;
    const auto& height = line(LINE_HEIGHT);
    // Works on a copy, so a failed conversion leaves the shown position and its height kind as
    // they are.
    PositionC shown = m_oShown;
    // The number stays and its meaning changes: 12.5 typed as orthometric becomes 12.5
    // ellipsoidal. The new kind is set before takeLines, which reads the lines under
    // m_eHeightKind. A height of a given position is converted further below instead.
    if (height.IsEmpty() || (m_bEmpty && height.GetDistanceInputCtrl()->isTyped())) {
        // A typed height is one of the kind that its label names.
        m_eHeightKind = wanted;
        takeLines();
        if (m_bHeightHidden)
            ShowPosition();
    } else if (GetChangedByUser() && Validate() != RES_Valid) {
        return;
    } else if (Convert(m_eView, shown) && ConvertHeight(shown, wanted)) {
        m_eHeightKind = wanted;
        m_oShown = shown;
        ShowPosition();
    } else {
        ShowConversionError();
    }
    RefreshLines();
}

// Values

bool EditCoordinateCtrlC::isHeightShown() const
{
    const int dimensions = m_oShown.GetNumOfDimensions();
    if (m_eView == VCS_WGS84Cartesian)
        return dimensions > 1;
    // One dimension is a bare height and three are place and height. A height of another kind than
    // the label names must not appear under it.
    return dimensions != 2 && dimensions != 0 && m_oShown.GetCRS().GetHeightKind() == m_eHeightKind;
}

void EditCoordinateCtrlC::ShowPosition()
{
    const bool hasPlace = m_oShown.GetNumOfDimensions() > 1;
    const LinePairT ordinates = m_eView == VCS_LocalGrid || m_eView == VCS_WGS84Cartesian
                                    ? LinePairT{LINE_FIRST, LINE_SECOND}
                                    : LinePairT{LINE_LATITUDE, LINE_LONGITUDE};
    const std::tuple<LineT, bool, double> values[] = {
        {ordinates[0], hasPlace, m_oShown.GetOrd1()},
        {ordinates[1], hasPlace, m_oShown.GetOrd2()},
        {LINE_HEIGHT, isHeightShown(), m_oShown.GetOrd3()},
    };
    for (const auto& [where, isThere, value] : values)
        if (isThere)
            SetValue(line(where), value);
        else
            Clear(line(where));
    // Remembers that the source has a height which the empty line does not show, so that
    // GetPositionData can carry it along. A cartesian third ordinate is no height and does not
    // count.
    m_bHeightHidden = m_eView != VCS_WGS84Cartesian && !isHeightShown() &&
                      m_oSource.GetNumOfDimensions() == 3 &&
                      m_oSource.GetCRS().GetSystemKind() != CrsT::SYSTEM_CARTESIAN;
}

// Builds m_oShown from the lines. It starts with the full system of the view and narrows it by
// what is empty, because the ordinates alone cannot tell an empty line from a zero.
void EditCoordinateCtrlC::readLines()
{
    const bool isGeodetic = m_eView == VCS_LocalGeodetic || m_eView == VCS_WGS84Geodetic;
    const auto& first = line(isGeodetic ? LINE_LATITUDE : LINE_FIRST);
    const auto& second = line(isGeodetic ? LINE_LONGITUDE : LINE_SECOND);
    const auto& height = line(LINE_HEIGHT);

    CrsT system(VIEWS[m_eView].system, VIEWS[m_eView].datum, m_eHeightKind);
    if (missingLine()) {
        system.SetSystemKind(CrsT::SYSTEM_NONE);
        system.SetHeightKind(CrsT::HEIGHT_NONE);
    } else if (first.IsEmpty() && second.IsEmpty()) {
        system.SetSystemKind(CrsT::SYSTEM_HEIGHT_ONLY);
    } else if (height.IsEmpty()) {
        system.SetHeightKind(CrsT::HEIGHT_NONE);
    }
    // A typed height replaces the hidden one. This has to be settled before GetPositionData merges
    // the hidden height below.
    m_bHeightHidden = height.IsEmpty() && m_bHeightHidden;
    m_oShown.SetCRS(system);
    m_oShown.SetCoords({GetValue(first), GetValue(second), GetValue(height)});
    m_oShown = GetPositionData();
}

PositionC EditCoordinateCtrlC::GetPositionData() const
{
    PositionC position = m_oShown;
    // The hidden height is added only to a complete place in the current view, with its own kind,
    // which can differ from the kind on the label.
    if (m_bHeightHidden && position.GetCRS().GetSystemKind() == VIEWS[m_eView].system) {
        SetHeightKind(position, m_oSource.GetCRS().GetHeightKind());
        position.SetCoords({position.GetOrd1(), position.GetOrd2(), m_oSource.GetOrd3()});
    }
    return position;
}

// Makes the typed values the new source, in the system of the position handed in where that is
// possible.
void EditCoordinateCtrlC::takeLines()
{
    readLines();
    m_oSource = m_oShown;
    // With no place to go by, the system of this entry is adopted. If it has a place, later
    // entries in another view are converted to it: after a first entry in the grid, a WGS84 entry
    // becomes a grid position.
    if (!HasPlace(m_oSet.GetCRS())) {
        m_oSet.SetCRS(m_oShown.GetCRS());
        return;
    }
    try {
        m_oSource = ConvertLike(m_oShown, m_oSet.GetCRS());
    } catch (const CVT::ErrorC&) {
        // The position stays as it was typed. The error is told when it is stored.
    }
}

void EditCoordinateCtrlC::OnEditChanged(unsigned short code, unsigned long)
{
    if (code == GUI::BaseCtrlC::NTF_EDIT_END) {
        // The position is updated first, because refreshKeys and the observers that are notified
        // last may read it.
        takeLines();
        refreshKeys();
        m_oSubject.Notify(GUI::BaseCtrlC::NTF_EDIT_END, 0);
    }
}

// Returns the first line that still needs a value, or null when the entry is complete. A given
// position of class CLASS_NONE is never asked to be completed.
GUI::ComboLineCtrlC* EditCoordinateCtrlC::missingLine() const
{
    if (!m_bEmpty && m_oShown.GetCoordinateClass() == PositionC::CLASS_NONE)
        return nullptr;
    auto& first = line(m_aeShown[0]);
    auto& second = line(m_aeShown[1]);
    auto& height = line(LINE_HEIGHT);
    // A height alone is a valid entry, so an empty first line counts as missing only if the height
    // is empty too or the second line is filled. With all lines empty the user is sent to the
    // first.
    if (first.IsEmpty() && (height.IsEmpty() || !second.IsEmpty()))
        return &first;
    if (second.IsEmpty() && !first.IsEmpty())
        return &second;
    const bool needsHeight = m_bHeightMandatory || m_eView == VCS_WGS84Cartesian;
    return height.IsEmpty() && needsHeight ? &height : nullptr;
}

GUI::InputValidationC::ResultT EditCoordinateCtrlC::Validate()
{
    if (auto* missing = missingLine()) {
        AskFor(*missing);
        return RES_Invalid;
    }
    return tellBadEntry() ? RES_Invalid : RES_Valid;
}

// Tells the user about the first line with a refused value and then, for changed cartesian
// coordinates, about a point that is not on Earth. The ranges of the single lines cannot find the
// latter, since X, Y and Z have to fit together.
bool EditCoordinateCtrlC::tellBadEntry()
{
    for (const LineT shown : {m_aeShown[0], m_aeShown[1], LINE_HEIGHT}) {
        if (IsRefused(line(shown))) {
            AskFor(line(shown));
            return true;
        }
    }
    if (m_eView == VCS_WGS84Cartesian && GetChangedByUser() && !IsEmpty() &&
        !IsOnEarth(
            {{CrsT::SYSTEM_CARTESIAN, CrsT::DATUM_WGS84, CrsT::HEIGHT_ELLIPSOIDAL},
             {GetValue(line(LINE_FIRST)), GetValue(line(LINE_SECOND)), GetValue(line(LINE_HEIGHT))}})) {
        ShowMessageBox(MsgInfoC::eMsgTypeError, MSG_NR_NO_PARAMETER_ENTERED,
                       MsgInfoC(StringC(0, NOT_ON_EARTH_MSG_TOK)));
        line(LINE_FIRST).SetFocus();
        return true;
    }
    return false;
}

bool EditCoordinateCtrlC::IsEmpty() const
{
    return line(m_aeShown[0]).IsEmpty() && line(m_aeShown[1]).IsEmpty() && line(LINE_HEIGHT).IsEmpty();
}

// Forgets the position but keeps the view and the height kind for the next entry.
void EditCoordinateCtrlC::SetEmpty()
{
    m_bEmpty = true;
    m_oShown = m_oSource = m_oSet = PositionC();
    ShowPosition();
    RefreshLines();
}

void EditCoordinateCtrlC::SetEmptyAllowed(bool allowed)
{
    for (auto* control : m_apoLines)
        control->SetEmptyAllowed(allowed);
}

bool EditCoordinateCtrlC::GetEmptyAllowed() const
{
    return line(m_aeShown[0]).GetEmptyAllowed() && line(m_aeShown[1]).GetEmptyAllowed() &&
           line(LINE_HEIGHT).GetEmptyAllowed();
}

void EditCoordinateCtrlC::SetChangedByUser(bool changed)
{
    for (auto* control : m_apoLines)
        control->SetChangedByUser(changed);
}

bool EditCoordinateCtrlC::GetChangedByUser() const
{
    // Looks at all five lines, so an edit still counts after a change of view has taken its line
    // off the page. SetChangedByUser resets the same five.
    return std::ranges::any_of(m_apoLines, &GUI::ComboLineCtrlC::GetChangedByUser);
}

// Differences

EditCoordDifferenceCtrlC::EditCoordDifferenceCtrlC()
{
    SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    // Called here because a call from the base constructor could not reach the labels of this
    // class.
    RefreshLines();
}

unsigned short EditCoordDifferenceCtrlC::LabelOf(LineT line) const
{
    constexpr unsigned short LABELS[][LINE_COUNT] = {
        {NORTHING_DIFFERENCE_TOK, EASTING_DIFFERENCE_TOK, 0, 0, HEIGHT_DIFFERENCE_LINE_TOK},
        {0, 0, LATITUDE_DIFFERENCE_TOK, LONGITUDE_DIFFERENCE_TOK, HEIGHT_DIFFERENCE_LINE_TOK},
        {0, 0, WGS84_LATITUDE_DIFFERENCE_TOK, WGS84_LONGITUDE_DIFFERENCE_TOK, WGS84_HEIGHT_DIFFERENCE_TOK},
        {WGS84_X_DIFFERENCE_TOK, WGS84_Y_DIFFERENCE_TOK, 0, 0, WGS84_Z_DIFFERENCE_TOK},
    };
    return LABELS[GetView()][line];
}

void EditCoordDifferenceCtrlC::SetPositionsData(const PositionC& first, const PositionC& second,
                                                bool chooseView)
{
    // Must be set first: SetPositionData converts at once, and Convert needs both positions.
    m_oSecond = second;
    SetPositionData(first, chooseView);
}

// Converts both positions into the view and puts first minus second into shown. If either cannot
// be converted, the view fails as it does for a single position.
bool EditCoordDifferenceCtrlC::Convert(ViewCoordSysT view, PositionC& shown)
{
    PositionC second;
    if (!ConvertPosition(GetSource(), shown, view) || !ConvertPosition(m_oSecond, second, view))
        return false;
    // All three cartesian coordinates depend on the height.
    if (view == VCS_WGS84Cartesian && (shown.GetNumOfDimensions() < 3 || second.GetNumOfDimensions() < 3)) {
        // Returning true keeps the cartesian view available, although no difference can be given
        // in it.
        SetSystemKind(shown, CrsT::SYSTEM_NONE);
        return true;
    }
    // Heights of different kinds must not be subtracted. If the second cannot be brought to the
    // kind of the first, the height difference alone is dropped.
    if (!ConvertHeight(second, shown.GetCRS().GetHeightKind()))
        SetHeightKind(shown, CrsT::HEIGHT_NONE);
    // For 179 and -179 degrees the plain difference is 358 degrees; the remainder of a full turn
    // makes it -2. Grid and cartesian ordinates are lengths and stay as they are.
    double ord2 = shown.GetOrd2() - second.GetOrd2();
    // Across the 180th meridian the shorter way counts.
    if (shown.GetCRS().GetSystemKind() == CrsT::SYSTEM_ELLIPSOIDAL)
        ord2 = std::remainder(ord2, 2 * std::numbers::pi);
    shown.SetCoords({shown.GetOrd1() - second.GetOrd1(), ord2, shown.GetOrd3() - second.GetOrd3()});
    return true;
}

}  // namespace FWK

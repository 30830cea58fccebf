/*
 * Joins a label and an exchangeable input control into one line of a page. The line owns the
 * input, gives it its own id and state, and passes keys, taps, validation and edit calls on to it.
 * Notifications of the input are forwarded to the line's subject, so observers attach to the line
 * and survive a change of input. Without an input the line is a heading that takes no focus and
 * counts as valid. The coding variant adds a name in front of the value and tracks which of the
 * two has the focus.
 */
#include "GUI_ComboLine.h"

#include "GUI_Dialog.h"
#include "GUI_Input.h"

namespace GUI {

namespace {

template <class Input>
InputCtrlC* make()
{
    return new Input;
}

struct KindT {
    InputControlT kind;
    InputCtrlC* (*make)();
};

// Maps each kind to the function that creates its control. A kind without a row here, apart from
// IC_None, is refused by SetInputInputControlType.
constexpr KindT KINDS[] = {
    {IC_String, make<EditStringCtrlC>},     {IC_Integer, make<EditIntegerCtrlC>},
    {IC_Floating, make<EditFloatingCtrlC>}, {IC_FlexFloating, make<FlexEditFloatingCtrlC>},
    {IC_Value, make<EditValueCtrlC>},       {IC_Time, make<EditTimeCtrlC>},
    {IC_Date, make<EditDateCtrlC>},         {IC_Velocity, make<EditVelocityCtrlC>},
    {IC_Distance, make<EditDistanceCtrlC>}, {IC_Angle, make<EditAngleCtrlC>},
    {IC_Latitude, make<EditLatitudeCtrlC>}, {IC_Longitude, make<EditLongitudeCtrlC>},
    {IC_AngleHz, make<EditAngleHzCtrlC>},   {IC_AngleV, make<EditAngleVCtrlC>},
    {IC_Pressure, make<EditPressureCtrlC>}, {IC_Temperature, make<EditTemperatureCtrlC>},
    {IC_Area, make<EditAreaCtrlC>},         {IC_Fraction, make<EditFractionCtrlC>},
    {IC_Slider, make<SliderCtrlC>},         {IC_ComboBox, make<ComboBoxCtrlC>},
    {IC_EditIp, make<EditIpCtrlC>},
};

/** Lines without an id get one of their own, so that observers can tell them apart. */
long nextOwnId()
{
    constexpr long FIRST = 0x8001, LAST = 0xFFFF;
    static long s_id = FIRST;
    const long id = s_id;
    // The counter is shared by all lines and starts over after 0xFFFF, so 32767 ids are given out
    // before 0x8001 comes again.
    s_id = id < LAST ? id + 1 : FIRST;
    return id;
}

}  // namespace

ComboLineCtrlC::ComboLineCtrlC(InputControlT kind, long id)
{
    m_oLabel.setParent(this);
    // The id must be set before the input is made, because SetInputCtrl copies it to the input.
    WidgetC::SetId(id ? id : nextOwnId());
    SetInputInputControlType(kind);
}

ComboLineCtrlC::~ComboLineCtrlC() = default;

bool ComboLineCtrlC::SetInputInputControlType(InputControlT kind)
{
    if (kind == IC_None) {
        m_eKind = kind;
        m_upInput.reset();
        return true;
    }
    const auto row = std::ranges::find(KINDS, kind, &KindT::kind);
    // An unknown kind returns false before the row is read and leaves the present input in place.
    return row != std::end(KINDS) && SetInputCtrl(row->make(), kind);
}

bool ComboLineCtrlC::SetInputCtrl(InputCtrlC* control, InputControlT kind)
{
    if (!control)
        return false;
    m_eKind = kind;
    // Resetting the owner with the pointer it already holds would delete the control and leave it
    // dangling. From here on the line owns the control.
    if (control != m_upInput.get())
        m_upInput.reset(control);
    control->setParent(this);
    control->SetId(GetId());
    // A state set earlier, even while there was no input, is carried over to the new one. If none
    // was ever set, the control keeps its own.
    if (m_oState)
        control->SetCtrlState(*m_oState);
    listen();
    return true;
}

void ComboLineCtrlC::listen()
{
    // The same control may be set twice. Its earlier slot is marked as detached so that it does
    // not stay active beside the new one.
    if (m_spInputSlot)
        m_spInputSlot->attached = false;
    m_spInputSlot =
        std::make_shared<OBS::SlotC>(OBS::SlotC{{GetSubject(), &OBS::SubjectC::Notify}, life(), true, true});
    m_upInput->GetSubject()->Attach(m_spInputSlot);
}

bool ComboLineCtrlC::SetColonPosition(short position)
{
    // Valid positions run from 0 to SCREEN_WIDTH - 1; any other is refused and the old one stays.
    if (position < 0 || position >= SCREEN_WIDTH)
        return false;
    m_nColonPosition = position;
    return true;
}

void ComboLineCtrlC::SetId(long id)
{
    BaseCtrlC::SetId(id);
    if (m_upInput)
        m_upInput->SetId(id);
}

bool ComboLineCtrlC::SetCtrlState(CtrlStateT state)
{
    // Remembered apart from the input, so that SetInputCtrl can apply it to a later one.
    m_oState = state;
    if (m_upInput)
        m_upInput->SetCtrlState(state);
    return BaseCtrlC::SetCtrlState(state);
}

BaseCtrlC::CtrlStateT ComboLineCtrlC::GetCtrlState() const
{
    return m_upInput ? m_upInput->GetCtrlState() : BaseCtrlC::GetCtrlState();
}

InputValidationC::ResultT ComboLineCtrlC::Validate() { return m_upInput ? m_upInput->Validate() : RES_Valid; }

bool ComboLineCtrlC::IsEmpty() const { return !m_upInput || m_upInput->IsEmpty(); }

StringC ComboLineCtrlC::refusal(const StringC& label) const
{
    return m_upInput ? m_upInput->refusal(label) : InputValidationC::refusal(label);
}

void ComboLineCtrlC::SetEmptyAllowed(bool allowed)
{
    if (m_upInput)
        m_upInput->SetEmptyAllowed(allowed);
}

bool ComboLineCtrlC::GetEmptyAllowed() const { return !m_upInput || m_upInput->GetEmptyAllowed(); }

void ComboLineCtrlC::SetChangedByUser(bool changed)
{
    if (m_upInput)
        m_upInput->SetChangedByUser(changed);
}

bool ComboLineCtrlC::GetChangedByUser() const { return m_upInput && m_upInput->GetChangedByUser(); }

void ComboLineCtrlC::OnFocusGot()
{
    if (m_upInput)
        m_upInput->OnFocusGot();
}

void ComboLineCtrlC::OnFocusLost()
{
    if (m_upInput)
        m_upInput->OnFocusLost();
}

ScreenT::LineT ComboLineCtrlC::frame() const
{
    ScreenT::LineT line;
    line.kind = m_upInput ? ScreenT::LineT::VALUE : ScreenT::LineT::HEADING;
    line.id = GetId();
    line.label = m_oLabel.GetTextStr();
    line.colon = GetColonPosition();
    line.state = GetCtrlState();
    line.focus = HasFocus();
    line.warning = m_oLabel.GetAttribute() == TextCtrlC::AT_OutOfLimit;
    line.rect = GetSize();
    return line;
}

void ComboLineCtrlC::writeTo(ScreenT& screen)
{
    ScreenT::LineT line = frame();
    if (m_upInput)
        m_upInput->writeValue(line);
    // A unit without a value is shown only where the user can type one.
    if (line.value.IsEmpty() && line.state != CS_ReadWrite)
        line.unit = {};
    screen.lines.push_back(line);
}

bool ComboLineCtrlC::canTakeFocus() const { return m_upInput && BaseCtrlC::canTakeFocus(); }

bool ComboLineCtrlC::handleKey(wchar_t key) { return m_upInput && m_upInput->handleKey(key); }

void ComboLineCtrlC::handleTap(PointT point)
{
    if (m_upInput)
        m_upInput->handleTap(point);
}

bool ComboLineCtrlC::isEditing() const { return m_upInput && m_upInput->isEditing(); }

bool ComboLineCtrlC::covers(PointT point) const
{
    // The input is asked too, since it may cover points outside the rectangle of the line.
    return BaseCtrlC::covers(point) || (m_upInput && m_upInput->covers(point));
}

void ComboLineCtrlC::endEdit(bool accept)
{
    if (m_upInput)
        m_upInput->endEdit(accept);
}

void ComboLineCtrlC::forEachChild(const std::function<void(WidgetC&)>& visit)
{
    visit(m_oLabel);
    if (m_upInput)
        visit(*m_upInput);
}

CodingComboLineCtrlC::CodingComboLineCtrlC(InputControlT kind, long id) : ComboLineCtrlC(kind, id)
{
    m_oName.setParent(this);
}

void CodingComboLineCtrlC::SetFocusNavigation(bool names, bool)
{
    // Ends an open entry, accepting it, when it lies in the part being left: with names true that
    // is an entry in the value, with names false one in the name.
    if (isEditing() && names != m_oName.isEditing())
        endEdit(true);
    m_bNames = names;
    m_bInName = names;
}

bool CodingComboLineCtrlC::canEnterName() const { return m_bNames && m_oName.canTakeFocus(); }

bool CodingComboLineCtrlC::isInName() const
{
    // The name also counts as current when the value cannot take the focus, whatever m_bInName
    // says.
    return canEnterName() && (m_bInName || !ComboLineCtrlC::canTakeFocus());
}

void CodingComboLineCtrlC::goTo(bool name)
{
    m_bInName = name;
    // Both parts share the id of the line, so the page is told explicitly although the focus stays
    // on the same child.
    if (DialogC* const page = dialog())
        page->OnChildFocusGot(GetId());
}

void CodingComboLineCtrlC::writeTo(ScreenT& screen)
{
    // One control yields two screen lines, the name first. The value keeps the id and colon of the
    // frame but loses the label, and at most one of the two shows the focus.
    ScreenT::LineT value = frame();
    value.focus = value.focus && !isInName();
    value.label = {};
    if (InputCtrlC* const input = GetInputCtrl())
        input->writeValue(value);

    ScreenT::LineT name;
    name.state = m_oName.GetCtrlState();
    name.focus = HasFocus() && isInName();
    name.rect = GetSize();
    // The name ends at the colon, the same border that handleTap uses.
    name.rect.width = value.colon;
    m_oName.writeValue(name);

    screen.lines.push_back(name);
    screen.lines.push_back(value);
}

bool CodingComboLineCtrlC::canTakeFocus() const { return ComboLineCtrlC::canTakeFocus() || canEnterName(); }

bool CodingComboLineCtrlC::handleKey(wchar_t key)
{
    // ENTER and DOWN behind a typed name lead to its value.
    if (m_oName.isEditing() && (key == KEYCODE_ENTER || key == KEYCODE_DOWN) &&
        ComboLineCtrlC::canTakeFocus()) {
        endEdit(true);
        goTo(false);
        return true;
    }
    // The current part gets the key first. LEFT and RIGHT change parts only if it refuses them, so
    // an open entry can use them for its cursor.
    if (isInName() ? m_oName.handleKey(key) : ComboLineCtrlC::handleKey(key))
        return true;
    const bool toName = key == KEYCODE_LEFT && !isInName() && canEnterName();
    const bool toValue = key == KEYCODE_RIGHT && isInName() && ComboLineCtrlC::canTakeFocus();
    if (toName || toValue)
        goTo(toName);
    return toName || toValue;
}

void CodingComboLineCtrlC::handleTap(PointT point)
{
    // With the line at x = 10 and the colon at 100, a tap at 109 meets the name and one at 110 the
    // value. If the name cannot be entered, every tap goes to the value.
    const bool inName = point.x < GetSize().x + GetColonPosition() && canEnterName();
    // Compared before m_bInName changes, so that an entry in the part being left is accepted
    // first.
    if (inName != isInName())
        endEdit(true);
    m_bInName = inName;
    if (!inName)
        ComboLineCtrlC::handleTap(point);
}

bool CodingComboLineCtrlC::isEditing() const { return m_oName.isEditing() || ComboLineCtrlC::isEditing(); }

void CodingComboLineCtrlC::endEdit(bool accept)
{
    m_oName.endEdit(accept);
    ComboLineCtrlC::endEdit(accept);
}

void CodingComboLineCtrlC::OnFocusLost()
{
    m_oName.OnFocusLost();
    ComboLineCtrlC::OnFocusLost();
}

void CodingComboLineCtrlC::forEachChild(const std::function<void(WidgetC&)>& visit)
{
    visit(m_oName);
    ComboLineCtrlC::forEachChild(visit);
}

}  // namespace GUI

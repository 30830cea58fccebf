#pragma once

#include "GUI_ComboBox.h"
#include "GUI_ComboBoxDyn.h"
#include "GUI_Edit.h"
#include "GUI_EditIp.h"
#include "GUI_Slider.h"
#include "GUI_TextCtrl.h"

namespace GUI {

/** Kinds of input behind the colon of a line. */
enum InputControlT {
    IC_None = 0,
    IC_String = 1,
    IC_Integer = 2,
    IC_Floating = 3,
    IC_FlexFloating = 4,
    IC_Value = 5,
    IC_Time = 6,
    IC_Date = 7,
    IC_Velocity = 8,
    IC_Distance = 9,
    IC_Angle = 10,
    IC_Latitude = 11,
    IC_Longitude = 12,
    IC_AngleHz = 14,
    IC_AngleV = 15,
    IC_Pressure = 16,
    IC_Temperature = 17,
    IC_Area = 18,
    IC_Fraction = 20,
    IC_Slider = 21,
    IC_ComboBox = 23,
    IC_ComboBoxDyn = 24,
    IC_EditIp = 26
};

/** A line of a page: label, colon, input. Its subject passes on all that the input notifies. */
class ComboLineCtrlC : public BaseCtrlC, public InputValidationC {
public:
    using InputControlT = GUI::InputControlT;
    using enum GUI::InputControlT;

    explicit ComboLineCtrlC(InputControlT kind = IC_None, long id = 0);
    ~ComboLineCtrlC() override;

    /** Makes a new input of this kind and deletes the old one. False for IC_ComboBoxDyn, which only
     * SetInputCtrl can give. */
    bool SetInputInputControlType(InputControlT kind);
    InputControlT GetInputControlType() const { return m_eKind; }
    /** The line owns the control from then on. */
    bool SetInputCtrl(InputCtrlC* control, InputControlT kind);

    TextCtrlC* GetTextCtrl() { return &m_oLabel; }
    InputCtrlC* GetInputCtrl() const { return m_upInput.get(); }

    // Null when the input is of another kind.
    EditStringCtrlC* GetStringInputCtrl() const { return input<EditStringCtrlC>(IC_String); }
    EditIntegerCtrlC* GetIntegerInputCtrl() const { return input<EditIntegerCtrlC>(IC_Integer); }
    EditFloatingCtrlC* GetFloatInputCtrl() const { return input<EditFloatingCtrlC>(IC_Floating); }
    FlexEditFloatingCtrlC* GetFlexFloatInputCtrl() const
    {
        return input<FlexEditFloatingCtrlC>(IC_FlexFloating);
    }
    EditValueCtrlC* GetValueInputCtrl() const { return input<EditValueCtrlC>(IC_Value); }
    EditTimeCtrlC* GetTimeInputCtrl() const { return input<EditTimeCtrlC>(IC_Time); }
    EditDateCtrlC* GetDateInputCtrl() const { return input<EditDateCtrlC>(IC_Date); }
    EditVelocityCtrlC* GetVelocityInputCtrl() const { return input<EditVelocityCtrlC>(IC_Velocity); }
    EditDistanceCtrlC* GetDistanceInputCtrl() const { return input<EditDistanceCtrlC>(IC_Distance); }
    EditAngleCtrlC* GetAngleInputCtrl() const { return input<EditAngleCtrlC>(IC_Angle); }
    EditLatitudeCtrlC* GetLatitudeInputCtrl() const { return input<EditLatitudeCtrlC>(IC_Latitude); }
    EditLongitudeCtrlC* GetLongitudeInputCtrl() const { return input<EditLongitudeCtrlC>(IC_Longitude); }
    EditAngleHzCtrlC* GetAngleHzInputCtrl() const { return input<EditAngleHzCtrlC>(IC_AngleHz); }
    EditAngleVCtrlC* GetAngleVInputCtrl() const { return input<EditAngleVCtrlC>(IC_AngleV); }
    EditPressureCtrlC* GetPressureInputCtrl() const { return input<EditPressureCtrlC>(IC_Pressure); }
    EditTemperatureCtrlC* GetTemperatureInputCtrl() const
    {
        return input<EditTemperatureCtrlC>(IC_Temperature);
    }
    EditAreaCtrlC* GetAreaInputCtrl() const { return input<EditAreaCtrlC>(IC_Area); }
    EditFractionCtrlC* GetFractionInputCtrl() const { return input<EditFractionCtrlC>(IC_Fraction); }
    SliderCtrlC* GetSliderInputCtrl() const { return input<SliderCtrlC>(IC_Slider); }
    ComboBoxCtrlC* GetComboBoxInputCtrl() const { return input<ComboBoxCtrlC>(IC_ComboBox); }
    ComboBoxDynCtrlC* GetComboBoxDynInputCtrl() const { return input<ComboBoxDynCtrlC>(IC_ComboBoxDyn); }
    EditIpCtrlC* GetEditIpCtrl() const { return input<EditIpCtrlC>(IC_EditIp); }

    /** Labels are shown without a colon anyway. */
    void SetAutoColon(bool) {}
    /** Pixels from the left edge of the line to the value. Without this call the page decides. */
    bool SetColonPosition(short position);
    short GetColonPosition() const { return m_nColonPosition < 0 ? m_nUsualColonPosition : m_nColonPosition; }
    /** The place that the page gives to lines without one of their own. */
    void setUsualColonPosition(short position) { m_nUsualColonPosition = position; }

    void SetId(long id) override;
    bool SetCtrlState(CtrlStateT state) override;
    CtrlStateT GetCtrlState() const override;

    ResultT Validate() override;
    bool IsEmpty() const override;
    StringC refusal(const StringC& label) const override;
    void SetEmptyAllowed(bool allowed) override;
    bool GetEmptyAllowed() const override;
    void SetChangedByUser(bool changed) override;
    bool GetChangedByUser() const override;

    void OnFocusGot() override;
    void OnFocusLost() override;

    void writeTo(ScreenT& screen) override;
    bool canTakeFocus() const override;
    bool handleKey(wchar_t key) override;
    void handleTap(PointT point) override;
    bool isEditing() const override;
    bool covers(PointT point) const override;
    void endEdit(bool accept) override;
    void forEachChild(const std::function<void(WidgetC&)>& visit) override;

protected:
    /** The line with its label and place; the input adds the value. */
    virtual ScreenT::LineT frame() const;

private:
    template <class Input>
    Input* input(InputControlT kind) const
    {
        return m_eKind == kind ? dynamic_cast<Input*>(m_upInput.get()) : nullptr;
    }

    void listen();

    TextCtrlC m_oLabel;
    std::unique_ptr<InputCtrlC> m_upInput;
    std::shared_ptr<OBS::SlotC> m_spInputSlot;
    InputControlT m_eKind = IC_None;
    std::optional<CtrlStateT> m_oState;
    short m_nColonPosition = -1;
    short m_nUsualColonPosition = 0;
};

/** A line whose label can be typed, too: the name of an attribute beside its value. LEFT and RIGHT move
 * between name and value; the dialog hears of each move through OnChildFocusGot. */
class CodingComboLineCtrlC : public ComboLineCtrlC {
public:
    explicit CodingComboLineCtrlC(InputControlT kind = IC_String, long id = 0);

    EditStringCtrlC* GetAttributeCtrl() { return &m_oName; }
    /** Whether the focus also goes to the name; then it begins there. */
    void SetFocusNavigation(bool names, bool = false);
    /** Whether what is typed now goes into the name. */
    bool isInName() const;

    void writeTo(ScreenT& screen) override;
    bool canTakeFocus() const override;
    bool handleKey(wchar_t key) override;
    void handleTap(PointT point) override;
    bool isEditing() const override;
    void endEdit(bool accept) override;
    void OnFocusLost() override;
    void forEachChild(const std::function<void(WidgetC&)>& visit) override;

private:
    bool canEnterName() const;
    void goTo(bool name);

    EditStringCtrlC m_oName;
    bool m_bNames = true;
    bool m_bInName = false;
};

}  // namespace GUI

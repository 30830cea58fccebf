/*
 * Supplies the lines that show a total station survey in the display masks. One control class
 * serves seven lines that take no focus and tells them apart by line id; a second one lets the
 * user enter the reflector height. Both accept only a TotalStationModelC in SetModel and later
 * cast the survey model back without a check, so a value may be shown only after SetModel has
 * succeeded. A timer redraws the measured lines, which keeps the angles moving with the telescope
 * between measurements. The factories at the end tie each line id to its control and text.
 */
#include "TotalStation.h"
#include "TotalStationSurvey.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "PointEntry/FWK_MeasCtrlBase.h"

#include "GUI_Timer.h"
#include "Tokens/Sensors.h"

namespace {

using DataT = SDI::OptoMeasDataC;

using FWK::LINE_HEIGHT_DIFFERENCE;
using FWK::LINE_HORIZONTAL_ANGLE;
using FWK::LINE_HORIZONTAL_DISTANCE;
using FWK::LINE_REFLECTOR_HEIGHT;
using FWK::LINE_VERTICAL_ANGLE;
/** Further lines of total stations in the display masks. */
enum LineT : unsigned short { LINE_EASTING = 305, LINE_HEIGHT = 308, LINE_NORTHING = 312 };

// 200 milliseconds in timer ticks, so the angles are refreshed about five times a second.
constexpr unsigned long TICKS_ANGLES = 200 / GUI::lMS_PER_TICK;

/**
 * A line that shows a part of the last measurement, or of the point computed from it. When nothing was
 * measured in this sight, the angles follow the telescope, and the other lines are empty.
 */
class MeasuredCtrlC : public FWK::MeasCtrlBaseC {
public:
    explicit MeasuredCtrlC(unsigned short lineId) : MeasCtrlBaseC(KindOf(lineId), lineId)
    {
        SetEmptyAllowed(true);
        allow(CS_FocusUnable);
    }

    bool SetModel(GUI::ModelC* model) override
    {
        // The type is tested before the base class takes the model, because showValue relies on
        // it. The timer starts only once the model is accepted, so no tick finds the control
        // without one.
        if (!dynamic_cast<TotalStationModelC*>(model) || !MeasCtrlBaseC::SetModel(model))
            return false;
        m_oTickObserver.Attach(m_oTick.GetSubject());
        m_oTick.SetTimer(TICKS_ANGLES, TICKS_ANGLES);
        return true;
    }

private:
    static GUI::InputControlT KindOf(unsigned short lineId)
    {
        return lineId == LINE_HORIZONTAL_ANGLE ? GUI::IC_AngleHz
               : lineId == LINE_VERTICAL_ANGLE ? GUI::IC_AngleV
                                               : GUI::IC_Distance;
    }

    OBS::SubjectC* valueSubject(FWK::SurveyModelC& survey) const override
    {
        return survey.GetPositionSubject();
    }

    bool isAngle() const { return GetType() == LINE_HORIZONTAL_ANGLE || GetType() == LINE_VERTICAL_ANGLE; }
    /** Whether there is a value to show. Without a coordinate system a station that was placed by the
     * receiver has no grid coordinates, nor have the points measured from it. */
    bool isKnown(const TotalStationModelC& survey) const
    {
        // Only easting and northing depend on the grid. A point measured from a station without
        // grid coordinates leaves these two lines empty, while its height, distance and angles are
        // still shown.
        const bool isGrid = GetType() == LINE_EASTING || GetType() == LINE_NORTHING;
        const auto kind = survey.GetPosition().GetCRS().GetSystemKind();
        return survey.HasMeasurement() && (!isGrid || kind == SDI::CoordinateReferenceSystemC::SYSTEM_GRID);
    }
    void OnTick(unsigned short, unsigned long) { showValue(); }

    double value(const TotalStationModelC& survey) const
    {
        // Without a measurement only the angles of this value are meaningful. showValue keeps to
        // that: it asks for the other lines only when isKnown holds.
        const DataT measured = survey.HasMeasurement() ? survey.GetMeasurement() : TotalStation().angles();
        switch (GetType()) {
        case LINE_EASTING:
            return survey.GetPosition().GetOrd2();
        case LINE_NORTHING:
            return survey.GetPosition().GetOrd1();
        case LINE_HEIGHT:
            return survey.GetPosition().GetOrd3();
        case LINE_HEIGHT_DIFFERENCE:
            return measured.GetHeightDiff();
        case LINE_HORIZONTAL_DISTANCE:
            return measured.GetHorizontalDistance();
        case LINE_HORIZONTAL_ANGLE:
            return measured.GetHorizontalAngle();
        // Stands for the vertical angle. A new line id needs a case of its own above, or it would
        // show this angle.
        default:
            return measured.GetVerticalAngle();
        }
    }

    void showValue() override
    {
        auto* const input = dynamic_cast<GUI::EditUnitCtrlC*>(GetInputCtrl());
        const auto& survey = static_cast<const TotalStationModelC&>(*GetSurveyModel());
        if (isKnown(survey) || isAngle())
            input->SetValueStd(value(survey));
        else
            input->SetEmpty();
    }

    GUI::TimerC m_oTick;
    // Declared after the timer, so it is destroyed before it and the timer never outlives its
    // observer's target the other way round.
    OBS::ObserverC m_oTickObserver{this, &MeasuredCtrlC::OnTick};
};

class ReflectorHeightCtrlC : public FWK::MeasCtrlBaseC {
public:
    ReflectorHeightCtrlC() : MeasCtrlBaseC(GUI::IC_Distance, LINE_REFLECTOR_HEIGHT)
    {
        constexpr double MOST = 100;
        // Negative heights are accepted too, down to the same amount as positive ones.
        GetDistanceInputCtrl()->SetRangeStd(-MOST, MOST);
    }

    bool SetModel(GUI::ModelC* model) override
    {
        return dynamic_cast<TotalStationModelC*>(model) && MeasCtrlBaseC::SetModel(model);
    }

private:
    TotalStationModelC& survey() const { return static_cast<TotalStationModelC&>(*GetSurveyModel()); }
    void showValue() override { GetDistanceInputCtrl()->SetValueStd(survey().GetReflectorHeight()); }
    void storeValue() override
    {
        // The old height has to be read before the new one is stored; otherwise both would be the
        // same. When 1.5 is replaced by 2.0, TellReplacedHeight gets 2.0 and 1.5.
        const double entered = GetDistanceInputCtrl()->GetValueStd(), before = survey().GetReflectorHeight();
        survey().SetReflectorHeight(entered);
        FWK::TellReplacedHeight(*this, entered, before);
    }
    OBS::SubjectC* valueSubject(FWK::SurveyModelC& model) const override
    {
        return model.GetPositionSubject();
    }
};

// Makes a factory type for one measured line. The id given here also reaches the control, where it
// selects the kind of input in KindOf and the number in value, so a further line needs its id
// handled in both.
template <unsigned short lineId, unsigned short text>
using MeasuredLineC = FWK::TypedComboLineFactoryC<MeasuredCtrlC, lineId, text>;

const MeasuredLineC<LINE_EASTING, EASTING_TOK> s_easting;
const MeasuredLineC<LINE_HEIGHT, HEIGHT_TOK> s_height;
const MeasuredLineC<LINE_HEIGHT_DIFFERENCE, HEIGHT_DIFF_TOK> s_heightDifference;
const MeasuredLineC<LINE_HORIZONTAL_DISTANCE, HORIZONTAL_DISTANCE_TOK> s_distance;
const MeasuredLineC<LINE_HORIZONTAL_ANGLE, HORIZONTAL_ANGLE_TOK> s_horizontal;
const MeasuredLineC<LINE_NORTHING, NORTHING_TOK> s_northing;
const MeasuredLineC<LINE_VERTICAL_ANGLE, VERTICAL_ANGLE_TOK> s_vertical;
const FWK::ComboLineFactoryC<ReflectorHeightCtrlC, LINE_REFLECTOR_HEIGHT, REFLECTOR_HEIGHT_TOK> s_reflector;

}  // namespace

/*
 * Shows and stores units, number formats, time formats and coordinate orders on a tabbed dialog
 * whose pages share one UnitsFormatsModelC. Which tabs, lines and units appear depends on the
 * sensor and on the properties of the instrument. Choices given with a getter and a setter are
 * tied straight to the model, while the units page moves its dependent lines in RefreshControls
 * and UpdateData. The time page is the exception to working on the model alone: it tries formats
 * on the live configuration and can set the clock, so it has to tidy up when it closes.
 */
#include "Configure/FWK_ConfigUnitsFormats.h"

#include "RememberedDecimals.h"

#include "Framework/FWK_Sensor.h"
#include "Settings/FWK_PageFactory.h"
#include "Settings/FWK_SettingsPage.h"

#include "BSS_Time.h"
#include "CPI_Properties.h"
#include "GUI_Timer.h"
#include "Tokens/Configure.h"

#include <numbers>

namespace FWK {

using CPI::HasProperty;
using GUI::ConfigC;

namespace {

// The order counts: showUnits offers a total station only the first entries, so metres and feet
// must stay ahead of kilometres and miles.
constexpr ChoiceT DISTANCE_UNITS[] = {{METRE_TOK, ConfigC::UD_Metre},
                                      {INT_FOOT_TOK, ConfigC::UD_IntFoot},
                                      {INT_FOOT_INCH_TOK, ConfigC::UD_IntFootInch},
                                      {US_FOOT_TOK, ConfigC::UD_USFoot},
                                      {US_FOOT_INCH_TOK, ConfigC::UD_USFootInch},
                                      {KILOMETRE_TOK, ConfigC::UD_Kilometre},
                                      {US_MILE_TOK, ConfigC::UD_USMile}};
/** Kilometres and miles are for satellite receivers only. */
constexpr std::size_t DISTANCE_UNITS_OF_TOTAL_STATION = 5;
// showUnits takes the entries at index 1 and 2 for instruments with few units, so the two degree
// formats must stay there.
constexpr ChoiceT ANGLE_UNITS[] = {{GON_TOK, ConfigC::UA_Gon},
                                   {DEGREE_MINUTE_SECOND_TOK, ConfigC::UA_DMS},
                                   {DECIMAL_DEGREE_TOK, ConfigC::UA_Degree},
                                   {MIL_TOK, ConfigC::UA_Mil}};
// Each entry stands at the index equal to its number of decimals; showAngleDecimals relies on this
// when it cuts a range out of the table.
constexpr ChoiceT DECIMALS[] = {{NO_DECIMAL_TOK, 0},     {ONE_DECIMAL_TOK, 1},   {TWO_DECIMALS_TOK, 2},
                                {THREE_DECIMALS_TOK, 3}, {FOUR_DECIMALS_TOK, 4}, {FIVE_DECIMALS_TOK, 5}};
// The first five entries, that is 0 to 4 decimals; five decimals are left to angles.
constexpr ChoicesT DISTANCE_DECIMALS = ChoicesT(DECIMALS).first(5);
constexpr ChoiceT RESOLUTIONS[] = {{ONE_MINUTE_TOK, ConfigC::RA_1Minute},
                                   {TEN_SECONDS_TOK, ConfigC::RA_10Seconds},
                                   {FIVE_SECONDS_TOK, ConfigC::RA_5Seconds},
                                   {ONE_SECOND_TOK, ConfigC::RA_1Second},
                                   {TENTH_SECOND_TOK, ConfigC::RA_TenthSecond}};
constexpr ChoiceT GRADES[] = {{GRADE_H_V_TOK, ConfigC::FG_HorizontalVertical},
                              {GRADE_V_H_TOK, ConfigC::FG_VerticalHorizontal},
                              {GRADE_PERCENT_TOK, ConfigC::FG_Percent},
                              {GRADE_ANGLE_TOK, ConfigC::FG_Angle}};
constexpr ChoiceT VELOCITIES[] = {{UNIT_KILOMETRE_PER_HOUR_TOK, ConfigC::UVE_KilometrePerHour},
                                  {UNIT_MILE_PER_HOUR_TOK, ConfigC::UVE_MilePerHour},
                                  {UNIT_KNOT_TOK, ConfigC::UVE_Knot}};
constexpr ChoiceT AREAS[] = {{UNIT_SQUARE_METRE_TOK, ConfigC::UAR_SquareMetre},
                             {SQUARE_INT_FOOT_TOK, ConfigC::UAR_SquareIntFoot},
                             {SQUARE_US_FOOT_TOK, ConfigC::UAR_SquareUSFoot},
                             {US_ACRE_TOK, ConfigC::UAR_USAcre},
                             {HECTARE_TOK, ConfigC::UAR_Hectare},
                             {INT_ACRE_TOK, ConfigC::UAR_IntAcre}};
constexpr ChoiceT VOLUMES[] = {{V_VOLUME_CUBIC_METRE_TOK, ConfigC::UV_CubicMeter},
                               {V_VOLUME_CUBIC_INTL_FEET_TOK, ConfigC::UV_CubicIntFoot},
                               {V_VOLUME_CUBIC_US_FEET_TOK, ConfigC::UV_CubicUSFoot},
                               {V_VOLUME_CUBIC_US_YARDS_TOK, ConfigC::UV_CubicUSYard}};
constexpr ChoiceT TEMPERATURES[] = {{UNIT_CELSIUS_TOK, ConfigC::UT_Celsius},
                                    {UNIT_FAHRENHEIT_TOK, ConfigC::UT_Fahrenheit}};
// showUnits picks entries 0, 1 and 3 by index for the short list, so a new unit belongs at the
// end.
constexpr ChoiceT PRESSURES[] = {{UNIT_MILLIBAR_TOK, ConfigC::UP_Millibar},
                                 {UNIT_MILLIMETRE_MERCURY_TOK, ConfigC::UP_MillimetreMercury},
                                 {UNIT_INCH_MERCURY_TOK, ConfigC::UP_InchMercury},
                                 {UNIT_HECTOPASCAL_TOK, ConfigC::UP_Hectopascal},
                                 {UNIT_PSI_TOK, ConfigC::UP_Psi}};
constexpr ChoiceT DIRECTIONS[] = {{NORTH_AZIMUTH_TOK, ConfigC::FAH_NorthAzimuth},
                                  {NORTH_ANTICLOCKWISE_TOK, ConfigC::FAH_NorthAnticlockwise},
                                  {SOUTH_AZIMUTH_TOK, ConfigC::FAH_SouthAzimuth},
                                  {BEARING_TOK, ConfigC::FAH_Bearing}};
constexpr ChoiceT NORTHS[] = {{TRUE_NORTH_TOK, ConfigC::NDB_True},
                              {MAGNETIC_NORTH_TOK, ConfigC::NDB_Magnetic}};
constexpr ChoiceT VERTICAL_ANGLES[] = {{ZENITH_ANGLE_TOK, ConfigC::FAV_Zenith},
                                       {ELEVATION_ANGLE_TOK, ConfigC::FAV_Elevation},
                                       {SLOPE_PERCENT_TOK, ConfigC::FAV_Percent}};
constexpr ChoiceT TIME_FORMATS[] = {{TIME_24_HOURS_TOK, ConfigC::FT_24Hours},
                                    {TIME_12_HOURS_TOK, ConfigC::FT_12Hours}};
constexpr ChoiceT DATE_FORMATS[] = {{DAY_MONTH_YEAR_TOK, ConfigC::FD_DayMonthYear},
                                    {MONTH_DAY_YEAR_TOK, ConfigC::FD_MonthDayYear},
                                    {YEAR_MONTH_DAY_TOK, ConfigC::FD_YearMonthDay}};
constexpr ChoiceT GRID_ORDERS[] = {{EASTING_FIRST_TOK, ConfigC::FGR_Ordinate2First},
                                   {NORTHING_FIRST_TOK, ConfigC::FGR_Ordinate1First}};
constexpr ChoiceT GEODETIC_ORDERS[] = {{LATITUDE_FIRST_TOK, ConfigC::FGE_LatitudeFirst},
                                       {LONGITUDE_FIRST_TOK, ConfigC::FGE_LongitudeFirst}};

/** The first days of these years as modified Julian dates. The user has mistyped a date that does not lie
 * between. */
constexpr double YEAR_2000 = 51544;
// The century from 2000 has 25 leap years, 2000 to 2096, hence 100 * 365 + 25 = 36525 days, and
// 51544 + 36525 = 88069.
constexpr double YEAR_2100 = 88069;

const SettingsPageFactoryC<UnitsFormatsControllerC, CTL_CONFIG_UNITS_FORMATS, CMD_CONFIG_UNITS_FORMATS,
                           MENU_UNITS_FORMATS_TOK>
    s_page;

/** The second brand offers a few units only. */
bool HasFewUnits()
{
    // An instrument of the second brand that has the full menus counts as an ordinary one.
    return HasProperty(CPI::PROP_SECOND_BRAND) && !HasProperty(CPI::PROP_SECOND_BRAND_FULL_MENUS);
}

/** Fills the line with the units offered on this instrument, and the one in force: another sensor or
 * instrument may have set it. */
void ShowUnits(GUI::ComboLineCtrlC* line, ChoicesT units, ChoicesT offered, short inForce)
{
    // Keeps the order of units, whichever entries are left out. A total station with kilometres in
    // force, for example, gets its five units and then kilometres, so that the selection below
    // finds its entry and storing the page does not change the unit.
    std::vector<ChoiceT> shown;
    std::ranges::copy_if(units, std::back_inserter(shown), [&](const ChoiceT& unit) {
        return unit.value == inForce ||
               std::ranges::find(offered, unit.value, &ChoiceT::value) != offered.end();
    });
    FillChoice(*line->GetComboBoxInputCtrl(), shown);
    line->GetComboBoxInputCtrl()->SetSelectedId(inForce);
}

// Reads the item id as a Value, so the ids in the box must be the values of the matching ChoiceT
// table.
template <class Value>
Value Chosen(const GUI::ComboLineCtrlC* line)
{
    return static_cast<Value>(line->GetComboBoxInputCtrl()->GetSelectedId());
}

using UnitsPageC = SettingsPageC<UnitsFormatsModelC>;

// Units

class UnitsDialogC : public UnitsPageC {
public:
    explicit UnitsDialogC(UnitsFormatsModelC* model);

    void RefreshControls() override;
    void UpdateData() override;

private:
    void addLengths();
    void addAngles();
    void addFurtherUnits();
    void showUnits();
    void showDistanceDecimals();
    void showAngleDecimals();

    GUI::ComboLineCtrlC* m_poDistance = nullptr;
    GUI::ComboLineCtrlC* m_poDistanceDecimals = nullptr;
    GUI::ComboLineCtrlC* m_poAngle = nullptr;
    /** For degrees, minutes and seconds the line shows the resolution in place of decimals. */
    GUI::ComboLineCtrlC* m_poAngleDecimals = nullptr;
    GUI::ComboLineCtrlC* m_poPressure;
    // The numbers of decimals to come back to. They outlast a unit that has none, such as degrees,
    // minutes and seconds.
    DecimalsT m_oDecimals;
};

UnitsDialogC::UnitsDialogC(UnitsFormatsModelC* model) : UnitsPageC(model)
{
    SetHelpTok(UNITS_HELP_TOK);
    addLengths();
    addAngles();
    if (IsGnss() && HasFewUnits()) {
        // The lines are created and then hidden, not left out, because RefreshControls and
        // UpdateData use them without a test for null.
        for (auto* line : {m_poDistance, m_poDistanceDecimals, m_poAngleDecimals})
            line->SetInvisible();
    } else {
        InsertEmptyLineHalf();
        addFurtherUnits();
        AddChoice(TEMPERATURE_UNIT_TOK, TEMPERATURES, &ConfigC::GetUnitTemperature,
                  &ConfigC::SetUnitTemperature);
    }
    // Has no getter and setter here, unlike the temperature: showUnits decides which units are
    // offered, and UpdateData writes the choice to the model.
    m_poPressure = AddChoice(PRESSURE_UNIT_TOK, PRESSURES);
}

void UnitsDialogC::addLengths()
{
    m_poDistance = AddChoice(DISTANCE_UNIT_TOK, DISTANCE_UNITS);
    m_poDistanceDecimals = AddChoice(DISTANCE_DECIMALS_TOK, DISTANCE_DECIMALS);
    WhenChanged(m_poDistance, [this] { showDistanceDecimals(); });
    // Notes the number at once, so that it is still known when the user changes to a unit without
    // decimals and back.
    WhenChanged(m_poDistanceDecimals,
                [this] { m_oDecimals.distance = Chosen<unsigned char>(m_poDistanceDecimals); });
}

void UnitsDialogC::addAngles()
{
    m_poAngle = AddChoice(ANGLE_UNIT_TOK, ANGLE_UNITS);
    // Starts empty, since its entries depend on the angle unit; showAngleDecimals fills it.
    m_poAngleDecimals = AddChoice(ANGLE_DECIMALS_TOK, {});
    WhenChanged(m_poAngle, [this] { showAngleDecimals(); });
    WhenChanged(m_poAngleDecimals, [this] {
        // For degrees, minutes and seconds the ids in this line are resolutions. Taken as a number
        // of decimals, one of them would spoil the remembered value.
        if (Chosen<ConfigC::UnitAngleT>(m_poAngle) != ConfigC::UA_DMS)
            m_oDecimals.angle = Chosen<unsigned char>(m_poAngleDecimals);
    });
}

void UnitsDialogC::addFurtherUnits()
{
    // Such an instrument gets none of the lines below, nor the gap after them.
    if (HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY))
        return;
    AddChoice(GRADE_FORMAT_TOK, GRADES, &ConfigC::GetFormatGrade, &ConfigC::SetFormatGrade);
    // Velocities are offered on satellite receivers only.
    if (IsGnss())
        AddChoice(VELOCITY_UNIT_TOK, VELOCITIES, &ConfigC::GetUnitVelocity, &ConfigC::SetUnitVelocity);
    AddChoice(AREA_UNIT_TOK, AREAS, &ConfigC::GetUnitArea, &ConfigC::SetUnitArea);
    AddChoice(P_VOLUME_UNIT_TOK, VOLUMES, &ConfigC::GetUnitVolume, &ConfigC::SetUnitVolume);
    InsertEmptyLineHalf();
}

void UnitsDialogC::showUnits()
{
    // Leaves out inches of mercury and psi, the entries at index 2 and 4.
    constexpr ChoiceT FEW_PRESSURES[] = {PRESSURES[0], PRESSURES[1], PRESSURES[3]};
    const ChoicesT distances = DISTANCE_UNITS;
    const ChoicesT angles = ANGLE_UNITS;
    // The model's own unit goes along each time, so a unit outside the offered range remains
    // visible and selected.
    ShowUnits(m_poDistance, distances,
              IsGnss() ? distances : distances.first(DISTANCE_UNITS_OF_TOTAL_STATION),
              short(model().GetUnitDistance()));
    ShowUnits(m_poAngle, angles, HasFewUnits() ? angles.subspan(1, 2) : angles,
              short(model().GetUnitAngle()));
    ShowUnits(m_poPressure, PRESSURES, HasFewUnits() ? ChoicesT(FEW_PRESSURES) : PRESSURES,
              short(model().GetUnitPressure()));
}

void UnitsDialogC::RefreshControls()
{
    // Must come first: the methods for the decimals read the unit from the boxes, not from the
    // model.
    showUnits();
    // The remembered numbers are the base, and the model overrides them only where its unit has
    // decimals. For degrees, minutes and seconds UpdateData stores 0 decimals, and taking that 0
    // would wipe out the number to come back to.
    m_oDecimals.Load();
    if (HasDecimals(model().GetUnitDistance()))
        m_oDecimals.distance = model().GetDecimalPlacesDistance();
    if (model().GetUnitAngle() != ConfigC::UA_DMS)
        m_oDecimals.angle = model().GetDecimalPlacesAngle();
    showDistanceDecimals();
    showAngleDecimals();
    // showAngleDecimals has just selected one second, so the stored resolution can only be set
    // after it.
    if (model().GetUnitAngle() == ConfigC::UA_DMS)
        m_poAngleDecimals->GetComboBoxInputCtrl()->SetSelectedId(short(model().GetResolutionAngle()));
    UnitsPageC::RefreshControls();
}

// A unit without decimals shows 0 in a disabled line; any other unit shows the remembered number.
// Called on loading and on each change of the distance unit.
void UnitsDialogC::showDistanceDecimals()
{
    const bool decimals = HasDecimals(Chosen<ConfigC::UnitDistanceT>(m_poDistance));
    m_poDistanceDecimals->GetComboBoxInputCtrl()->SetSelectedId(decimals ? m_oDecimals.distance : 0);
    m_poDistanceDecimals->SetCtrlState(StateIf(decimals));
}

void UnitsDialogC::showAngleDecimals()
{
    GUI::ComboBoxCtrlC& box = *m_poAngleDecimals->GetComboBoxInputCtrl();
    const auto unit = Chosen<ConfigC::UnitAngleT>(m_poAngle);
    if (unit == ConfigC::UA_DMS) {
        FillChoice(box, RESOLUTIONS);
        // A change to this unit begins at one second; RefreshControls replaces that with the
        // stored resolution when the page is loaded.
        box.SetSelectedId(ConfigC::RA_1Second);
        return;
    }
    // Mils begin at one decimal, gons and decimal degrees at two.
    const int fewest = unit == ConfigC::UA_Mil ? 1 : 2;
    // Gons range from 2 to 4 decimals, or to 5 with extended precision; mils from 1 to 3, or to 4.
    const int most = fewest + (CCF::SensorTypePropertiesC().hasExtendedAnglePrecision() ? 3 : 2);
    // The count includes both ends: for 2 to 4 it is 3 entries from index 2, and for 2 to 5 it is
    // 4 entries, which just reaches the end of DECIMALS.
    FillChoice(box, ChoicesT(DECIMALS).subspan(std::size_t(fewest), std::size_t(most - fewest + 1)));
    // A remembered 5 shows as 3 for mils without extended precision. Only the selection is limited
    // here, so the remembered number is not cut down by this line.
    box.SetSelectedId(short(std::clamp<int>(m_oDecimals.angle, fewest, most)));
}

// Writes the lines that have no setter of their own to the model. The line for the angle decimals
// holds either a resolution or a number of decimals, so the unit decides which of the two it
// supplies, and the other gets a fixed value: one second or 0 decimals.
void UnitsDialogC::UpdateData()
{
    const auto unit = Chosen<ConfigC::UnitAngleT>(m_poAngle);
    const bool dms = unit == ConfigC::UA_DMS;
    model().SetUnitDistance(Chosen<ConfigC::UnitDistanceT>(m_poDistance));
    model().SetDecimalPlacesDistance(Chosen<unsigned char>(m_poDistanceDecimals));
    model().SetUnitAngle(unit);
    model().SetResolutionAngle(dms ? Chosen<ConfigC::ResolutionAngleT>(m_poAngleDecimals)
                                   : ConfigC::RA_1Second);
    model().SetDecimalPlacesAngle(dms ? 0 : Chosen<unsigned char>(m_poAngleDecimals));
    model().SetUnitPressure(Chosen<ConfigC::UnitPressureT>(m_poPressure));
    // Keeps the remembered decimals beyond this page; RefreshControls loads them again.
    m_oDecimals.Store();
    UnitsPageC::UpdateData();
}

// Angles

class AngleDialogC : public UnitsPageC {
public:
    explicit AngleDialogC(UnitsFormatsModelC* model) : UnitsPageC(model)
    {
        SetHelpTok(ANGLES_HELP_TOK);
        m_poDirections = AddChoice(DIRECTION_FORMAT_TOK, DIRECTIONS, &ConfigC::GetFormatAngleHoriz,
                                   &ConfigC::SetFormatAngleHoriz);
        InsertEmptyLineHalf();
        // A satellite receiver gets the declination, a total station the format of the vertical
        // angle, and any other sensor neither.
        if (IsGnss()) {
            addDeclination();
        } else if (IsTotalStation()) {
            AddChoice(VERTICAL_ANGLE_TOK, VERTICAL_ANGLES, &ConfigC::GetFormatAngleVert,
                      &ConfigC::SetFormatAngleVert);
        }
    }

    void RefreshControls() override
    {
        // With two sensor modes only the two formats counted from north are offered, plus the one
        // in force if it is another. The box is filled before the base class refreshes the page,
        // so that the value of the model is selected among the new entries.
        std::vector<ChoiceT> offered;
        std::ranges::copy_if(DIRECTIONS, std::back_inserter(offered), [this](const ChoiceT& choice) {
            return !HasProperty(CPI::PROP_TWO_SENSOR_MODES) || choice.value == ConfigC::FAH_NorthAzimuth ||
                   choice.value == ConfigC::FAH_NorthAnticlockwise ||
                   choice.value == model().GetFormatAngleHoriz();
        });
        FillChoice(*m_poDirections->GetComboBoxInputCtrl(), offered);
        UnitsPageC::RefreshControls();
    }

private:
    void addDeclination()
    {
        auto* const north = AddChoice(NORTH_BASE_TOK, NORTHS, &ConfigC::GetNorthDirectionBase,
                                      &ConfigC::SetNorthDirectionBase);
        auto* const declination = AddLine(GUI::IC_Angle, DECLINATION_TOK);
        GUI::EditAngleCtrlC* const angle = declination->GetAngleInputCtrl();
        // The declination is entered in degrees, minutes and seconds to one second, whatever angle
        // unit the user has chosen for the rest.
        angle->SetUnit(ConfigC::UA_DMS);
        angle->SetResolution(ConfigC::RA_1Second);
        // The standard value is in radians, so the range is half a turn to either side.
        angle->SetRangeStd(-std::numbers::pi, std::numbers::pi);
        AddField([this, angle] { angle->SetValueStd(model().GetDeclinationMagnetic()); },
                 [this, angle] { model().SetDeclinationMagnetic(angle->GetValueStd()); });
        // Ties the declination line to the choice of north, so it can be used only where that
        // choice calls for it.
        EnableBy(north, declination);
    }

    GUI::ComboLineCtrlC* m_poDirections;
};

// Time

/** A change of the formats shows at once; on a total station the user sets the clock here. */
class TimeDialogC : public UnitsPageC {
public:
    explicit TimeDialogC(UnitsFormatsModelC* model);

    void OnDialogActivated() override;
    void OnDialogClosed(long code) override;
    void OnTimer() override { showClock(); }

private:
    void addClock();
    BSS::TIM::ModJulC clock() const;
    void showClock();
    void tryFormats();
    void takeClock();

    GUI::ComboLineCtrlC* m_poTimeFormat;
    GUI::ComboLineCtrlC* m_poDateFormat;
    // Null without the clock
    GUI::EditTimeCtrlC* m_poTime = nullptr;
    GUI::EditDateCtrlC* m_poDate = nullptr;
    /** Milliseconds by which the user has set the clock ahead on this page. */
    std::int64_t m_llAhead = 0;
};

TimeDialogC::TimeDialogC(UnitsFormatsModelC* model)
    : UnitsPageC(model), m_poTimeFormat(AddChoice(TIME_FORMAT_TOK, TIME_FORMATS, &ConfigC::GetFormatTime,
                                                  &ConfigC::SetFormatTime)),
      m_poDateFormat(
          AddChoice(DATE_FORMAT_TOK, DATE_FORMATS, &ConfigC::GetFormatDate, &ConfigC::SetFormatDate))
{
    SetHelpTok(TIME_FORMAT_HELP_TOK);
    WhenChanged(m_poTimeFormat, [this] { tryFormats(); });
    WhenChanged(m_poDateFormat, [this] { tryFormats(); });
    // Other sensors show the two formats only; m_poTime then stays null, which also keeps the
    // timer from being started.
    if (IsTotalStation())
        addClock();
}

void TimeDialogC::addClock()
{
    InsertEmptyLineHalf();
    GUI::ComboLineCtrlC* const time = AddLine(GUI::IC_Time, LOCAL_TIME_TOK);
    GUI::ComboLineCtrlC* const date = AddLine(GUI::IC_Date, LOCAL_DATE_TOK);
    m_poTime = time->GetTimeInputCtrl();
    m_poDate = date->GetDateInputCtrl();
    // A date outside this range fails the validation in takeClock and so never reaches the clock.
    m_poDate->SetRangeStd(YEAR_2000, YEAR_2100);
    WhenChanged(time, [this] { takeClock(); });
    WhenChanged(date, [this] { takeClock(); });
}

void TimeDialogC::OnDialogActivated()
{
    // Converts 200 milliseconds to timer ticks, so the clock is drawn about five times a second.
    constexpr unsigned long PERIOD = 200 / GUI::lMS_PER_TICK;
    UnitsPageC::OnDialogActivated();
    if (m_poTime) {
        // Draws the clock at once, so the fields are not empty until the first tick.
        showClock();
        SetTimer(PERIOD, PERIOD);
    }
}

// The time as the user wants it: the local time of the instrument plus the lead entered on this
// page. The instrument's own clock is not touched before OnDialogClosed.
BSS::TIM::ModJulC TimeDialogC::clock() const
{
    BSS::TIM::ModJulC time;
    time.setFromLocalTime();
    time += m_llAhead;
    return time;
}

void TimeDialogC::showClock()
{
    // An entry that was refused stays until the user has put it right.
    const auto isFree = [](const GUI::EditCtrlC& line) {
        return !line.isEditing() && !line.GetChangedByUser();
    };
    // Both fields must be free, because takeClock reads them together: a new date under a
    // half-entered time would alter what the user is about to set.
    if (isFree(*m_poTime) && isFree(*m_poDate)) {
        // One reading serves both fields, so time and date cannot come from different sides of
        // midnight.
        const double now = clock().getDays();
        m_poTime->SetValueStd(now);
        m_poDate->SetValueStd(now);
    }
}

void TimeDialogC::takeClock()
{
    const auto isValid = [](GUI::EditCtrlC& line) {
        return line.Validate() == GUI::InputValidationC::RES_Valid;
    };
    const bool isChanged = m_poTime->GetChangedByUser() || m_poDate->GetChangedByUser();
    // If either field is invalid, nothing is taken and the marks of a change stay set, which makes
    // showClock leave the entry alone.
    if (!isChanged || !isValid(*m_poTime) || !isValid(*m_poDate))
        return;
    const double time = m_poTime->GetValueStd();
    // Joins the whole days of the date field with the fraction of the time field. A date of
    // 60000.3 and a time of 59999.75 give 60000.75, which is 18:00 on the entered day.
    const BSS::TIM::ModJulC entered(std::floor(m_poDate->GetValueStd()) + time - std::floor(time),
                                    BSS::TIM::TIMEBASE_LOCAL);
    // clock() already contains the earlier lead, so only the difference is added. With a lead of
    // 60000 the page shows 12:01 when the instrument has 12:00; entering 12:05 adds 240000, and
    // the lead becomes 300000, five minutes.
    m_llAhead += entered.getMs() - clock().getMs();
    // Gives both fields back to showClock, which carries on from the new lead.
    m_poTime->SetChangedByUser(false);
    m_poDate->SetChangedByUser(false);
}

// Writes to the live configuration, not to the model, so the screen follows at once.
// OnDialogClosed undoes this.
void TimeDialogC::tryFormats()
{
    ConfigC::Instance()->SetFormatTime(Chosen<ConfigC::FormatTimeT>(m_poTimeFormat));
    ConfigC::Instance()->SetFormatDate(Chosen<ConfigC::FormatDateT>(m_poDateFormat));
}

void TimeDialogC::OnDialogClosed(long code)
{
    KillTimer();
    // Only leaving with the continue key sets the clock, and only if the user has changed it.
    // clock() is read now, so the time spent on the page since the entry is included.
    if (code == EC_KEY_CONT && m_llAhead != 0)
        BSS::TIM::YmdhmsC(clock()).makeToCurrentTime();
    // Brings back the formats of the active set: tryFormats may have changed them for the screen.
    ConfigC::Instance()->Load();
}

// Coordinates

class FormatDialogC : public UnitsPageC {
public:
    // Both choices are tied to the model by getter and setter, so the page needs no refresh or
    // update of its own.
    explicit FormatDialogC(UnitsFormatsModelC* model) : UnitsPageC(model)
    {
        SetHelpTok(COORDINATE_ORDER_HELP_TOK);
        AddChoice(GRID_ORDER_TOK, GRID_ORDERS, &ConfigC::GetFormatGrid, &ConfigC::SetFormatGrid);
        AddChoice(GEODETIC_ORDER_TOK, GEODETIC_ORDERS, &ConfigC::GetFormatGeod, &ConfigC::SetFormatGeod);
    }
};

// With help, an instrument with few units gets the units page alone, and any other all four pages.
// Without help the number of units does not matter: an instrument for jobs and export only gets
// units and time, any other all four.
GUI::TabbedDialogC* NewPages(UnitsFormatsModelC* model)
{
    auto* const pages = new GUI::TabbedDialogC;
    pages->SetCaptionTok(CONFIG_CAPTION_TOK);
    pages->SetTitleTok(MENU_UNITS_FORMATS_TOK);
    pages->AddPage(new UnitsDialogC(model), UNITS_TAB_TOK);
    const bool plain = HasProperty(CPI::PROP_NO_HELP);
    if (!plain && HasFewUnits())
        return pages;
    const bool all = !plain || !HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY);
    if (all)
        pages->AddPage(new AngleDialogC(model), ANGLE_TAB_TOK);
    pages->AddPage(new TimeDialogC(model), TIME_TAB_TOK);
    if (all)
        pages->AddPage(new FormatDialogC(model), FORMAT_TAB_TOK);
    return pages;
}

}  // namespace

// With a proxy the values go into the set being edited and the live configuration is left as it
// is. Without one they apply at once, so the live configuration is loaded again, and a failure of
// that load counts as a failure to store.
bool UnitsFormatsModelC::StoreConfigData()
{
    const auto proxy = GetConfigSetProxy();
    return Store(proxy) && (proxy || Instance()->Load());
}

UnitsFormatsControllerC::UnitsFormatsControllerC() { AddDialog(0, NewPages(&model()), true); }

}  // namespace FWK

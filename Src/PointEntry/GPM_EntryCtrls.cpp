#include "GPM_MeasCtrl.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_LineIds.h"
#include "Framework/FWK_Messages.h"
#include "Settings/FWK_TandemItem.h"

#include "CCF_Antennas.h"
#include "CCF_Items.h"
#include "CPI_Results.h"
#include "Tokens/PointEntry.h"
#include "UTL_Log.h"

namespace GPM {

namespace {

using namespace FWK;

/** Height of the antenna while a point is occupied, or between the points. The configuration set keeps it for
 * the next survey. */
class AntennaHeightCtrlC : public MeasCtrlC {
public:
    explicit AntennaHeightCtrlC(unsigned short lineId) : MeasCtrlC(GUI::IC_Distance, lineId)
    {
        constexpr double MOST = 100;
        GetDistanceInputCtrl()->SetRangeStd(-MOST, MOST);
    }

private:
    bool isStatic() const { return GetType() == LINE_ANTENNA_HEIGHT_STATIC; }
    OBS::SubjectC* gnssSubject(SurveyModelC& model) const override
    {
        return isStatic() ? model.GetStaticAntHeightSubject() : model.GetMovingAntHeightSubject();
    }
    /** What was measured, and whether on the slope. */
    std::pair<float, bool> measured() const
    {
        std::pair<float, bool> result;
        const auto& height = isStatic() ? survey().GetStaticAntHeight() : survey().GetMovingAntHeight();
        height.GetHeight(result.first, result.second);
        return result;
    }
    void showValue() override { GetDistanceInputCtrl()->SetValueStd(measured().first); }
    void storeValue() override;
    void storeInConfigSet(float height, bool slope);
};

const TypedComboLineFactoryC<AntennaHeightCtrlC, LINE_ANTENNA_HEIGHT_STATIC, ANTENNA_HEIGHT_LINE_TOK>
    s_static;
const TypedComboLineFactoryC<AntennaHeightCtrlC, LINE_ANTENNA_HEIGHT_MOVING, MOVING_ANTENNA_HEIGHT_LINE_TOK>
    s_moving;

void AntennaHeightCtrlC::storeValue()
{
    const auto entered = static_cast<float>(GetDistanceInputCtrl()->GetValueStd());
    const bool slope = measured().second;
    SDI::GPSAntHeightC height = isStatic() ? survey().GetStaticAntHeight() : survey().GetMovingAntHeight();
    height.SetHeight(entered, slope);
    isStatic() ? survey().SetStaticAntHeight(height) : survey().SetMovingAntHeight(height);
    storeInConfigSet(entered, slope);
}

void AntennaHeightCtrlC::storeInConfigSet(float height, bool slope)
{
    const bool tandem = survey().GetHaloUsage() == SurveyModelC::HU_OnTotalStation;
    CCF::AntennaConfigC antenna;
    if (GetItem<CCF::TandemAntennaConfigC>(antenna, tandem, {}) != RC_OK)
        return;
    const float before = antenna.movingAntennaHeight;
    float replaced = isStatic() ? antenna.defaultAntennaHeight : before;
    if (isStatic()) {
        // Both are the height of one pole until auto points get another one, as on a vehicle.
        if (antenna.movingAntennaHeight == antenna.defaultAntennaHeight)
            antenna.movingAntennaHeight = height;
        antenna.defaultAntennaHeight = height;
    } else {
        antenna.movingAntennaHeight = height;
        antenna.movingAntennaHeightFlag = slope;
    }
    const bool isStored = UTL_CHECK(ActivateItem<CCF::TandemAntennaConfigC>(antenna, tandem, {}) == RC_OK);
    StringC told;
    // The page does not name the antenna: that of the tripod may still be chosen.
    const auto type = CCF::ANT::AntennaProxyCollectionC().findByName(antenna.antennaName);
    if (const float offset = type ? type->getAntennaInformation().verticalOffset : 0; offset != 0) {
        told.Format(StringC(0, ANTENNA_ADDS_TOK), antenna.antennaName,
                    GUI::EditDistanceCtrlC::Value2String(offset, 100, 8));
        replaced = height;  // there is no room for both
    }
    // The line of auto points stands on another tab: a check with the pole must not change it unseen.
    CCF::RawDataAutoLogConfigC autoPoints;
    autoPoints.get();
    if (isStatic() && autoPoints.available && antenna.movingAntennaHeight != before)
        told += StringC(told.IsEmpty() ? L"" : L" ") + StringC(0, AUTO_POINTS_HEIGHT_TOK);
    if (isStored)
        TellReplacedHeight(*this, height, replaced, told);
}

/** A value of the weather. Where such a line stands, the weather is stored with each point. */
template <unsigned short lineId, GUI::InputControlT kind, double (SurveyModelC::*get)() const,
          void (SurveyModelC::*set)(const double&)>
class WeatherCtrlC : public MeasCtrlC {
public:
    WeatherCtrlC() : MeasCtrlC(kind, lineId)
    {
        constexpr bool pressure = kind == GUI::IC_Pressure, temperature = kind == GUI::IC_Temperature;
        input().SetRangeStd(pressure ? 700 : temperature ? -80 : 0, pressure ? 1400 : temperature ? 80 : 100);
        input().SetDecimalPlaces(2);
        if (auto* const humidity = GetValueInputCtrl())
            humidity->SetGenericUnit(L"%");
    }

    bool SetModel(GUI::ModelC* model) override
    {
        if (!MeasCtrlC::SetModel(model))
            return false;
        survey().SetAtmosDataIncluded(true);
        return true;
    }

private:
    GUI::EditUnitCtrlC& input() const { return static_cast<GUI::EditUnitCtrlC&>(*GetInputCtrl()); }
    void showValue() override { input().SetValueStd((survey().*get)()); }
    void storeValue() override
    {
        (survey().*set)(input().GetValueStd());
        survey().OnWeatherChanged();
    }
    OBS::SubjectC* gnssSubject(SurveyModelC& model) const override { return model.GetWeatherSubject(); }
    /** All four weather lines share a subject: when another line changes, an entry that this one has refused
     * stays to be corrected. */
    void ModelMessage(unsigned short, unsigned long) override
    {
        if (Validate() == RES_Valid)
            showValue();
    }
};

using AtmosPresCtrlC = WeatherCtrlC<LINE_PRESSURE, GUI::IC_Pressure, &SurveyModelC::GetAtmosPressure,
                                    &SurveyModelC::SetAtmosPressure>;
using RelHumidCtrlC =
    WeatherCtrlC<LINE_HUMIDITY, GUI::IC_Value, &SurveyModelC::GetRelHumidity, &SurveyModelC::SetRelHumidity>;
using TempDryCtrlC = WeatherCtrlC<LINE_TEMPERATURE_DRY, GUI::IC_Temperature, &SurveyModelC::GetTempDry,
                                  &SurveyModelC::SetTempDry>;
using TempWetCtrlC = WeatherCtrlC<LINE_TEMPERATURE_WET, GUI::IC_Temperature, &SurveyModelC::GetTempWet,
                                  &SurveyModelC::SetTempWet>;

const ComboLineFactoryC<AtmosPresCtrlC, LINE_PRESSURE, PRESSURE_LINE_TOK> s_pressure;
const ComboLineFactoryC<RelHumidCtrlC, LINE_HUMIDITY, HUMIDITY_LINE_TOK> s_humidity;
const ComboLineFactoryC<TempDryCtrlC, LINE_TEMPERATURE_DRY, DRY_TEMPERATURE_LINE_TOK> s_dry;
const ComboLineFactoryC<TempWetCtrlC, LINE_TEMPERATURE_WET, WET_TEMPERATURE_LINE_TOK> s_wet;

}  // namespace

}  // namespace GPM

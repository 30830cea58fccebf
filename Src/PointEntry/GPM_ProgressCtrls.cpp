#include "GPM_MeasCtrl.h"

#include "Framework/FWK_ComboLineFactory.h"
#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_LineIds.h"
#include "Settings/FWK_TandemItem.h"

#include "BSS_Time.h"
#include "CCF_Configurator.h"
#include "CCF_Items.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "CSC_Survey.h"
#include "CTT.h"
#include "CVT_Converter.h"
#include "Tokens/PointEntry.h"

#include <cmath>

namespace GPM {

namespace {

using namespace FWK;

CSC::SVY::SurveyControllerC* Engine()
{
    return CMN::CommonSystemAccessorC::getCommonSystemController()->getSurveyController();
}

// How good the position is

/** A dilution of precision; empty while it is not known. */
class DOPCtrlC : public MeasCtrlC {
public:
    explicit DOPCtrlC(unsigned short lineId) : MeasCtrlC(GUI::IC_Floating, lineId)
    {
        GetFloatInputCtrl()->SetDecimalPlaces(1);
        SetEmptyAllowed(true);
        allow(CS_FocusUnable);
    }

private:
    OBS::SubjectC* gnssSubject(SurveyModelC& model) const override { return model.GetMeasDataSubject(); }

    float valueOf(const SDI::GPSDOPsC& dops) const
    {
        switch (GetType()) {
        case LINE_GDOP:
            return dops.GetGDOP();
        case LINE_HDOP:
            return dops.GetHDOP();
        case LINE_VDOP:
            return dops.GetVDOP();
        default:
            return dops.GetPDOP();
        }
    }

    void showValue() override
    {
        constexpr float LEAST = 0.01F;
        SDI::GPSDOPsC dops;
        if (survey().GetMeasData().GetDOPs(dops) && CTT::IsGreaterEqual(valueOf(dops), LEAST))
            GetFloatInputCtrl()->SetDouble(valueOf(dops));
        else
            GetFloatInputCtrl()->SetEmpty();
    }
};

const TypedComboLineFactoryC<DOPCtrlC, LINE_GDOP, GDOP_LINE_TOK> s_gdop;
const TypedComboLineFactoryC<DOPCtrlC, LINE_HDOP, HDOP_TOK> s_hdop;
const TypedComboLineFactoryC<DOPCtrlC, LINE_PDOP, PDOP_LINE_TOK> s_pdop;
const TypedComboLineFactoryC<DOPCtrlC, LINE_VDOP, VDOP_TOK> s_vdop;

/** The height of the point in the coordinate system of the job; empty when the system does not give one. */
class HeightCtrlC : public MeasCtrlC {
public:
    HeightCtrlC() : MeasCtrlC(GUI::IC_Distance, LINE_HEIGHT)
    {
        SetEmptyAllowed(true);
        allow(CS_FocusUnable);
    }

private:
    OBS::SubjectC* gnssSubject(SurveyModelC& model) const override { return model.GetPositionSubject(); }

    void showValue() override
    {
        GetDistanceInputCtrl()->SetEmpty();
        try {
            SDI::PositionC position = survey().GetPosition();
            const CVT::ActiveCoordSysC system;
            system.Convert2LocalGridPosition(position, position);
            // As on the map and in files: the height above the sea when there is a geoid model, and no height
            // outside the area that the model covers.
            system.Transform2OrthoHgt(position);
            GetDistanceInputCtrl()->SetValueStd(position.GetOrd3() - heightEnteredSince());
        } catch (const CVT::ErrorC&) {
            // The line stays empty: a height above the ellipsoid would mislead.
        }
    }

    /** By how much the antenna stands higher than the measurement took it to be. */
    double heightEnteredSince() const
    {
        SDI::GPSAntHeightC measured;
        survey().GetMeasData().GetAntHeight(measured);
        return survey().GetStaticAntHeight().GetVertAntHeight() - measured.GetVertAntHeight();
    }
};

const ComboLineFactoryC<HeightCtrlC, LINE_HEIGHT, HEIGHT_TOK> s_height;

// How far the occupation is

/** A line that has something to say only while a point is occupied. */
class ProgressCtrlC : public MeasCtrlC {
protected:
    ProgressCtrlC(GUI::InputControlT kind, unsigned short lineId) : MeasCtrlC(kind, lineId)
    {
        allow(CS_FocusUnable);
        SetInvisible();
    }

    OBS::SubjectC* gnssSubject(SurveyModelC& model) const override { return model.GetOccupationSubject(); }
    bool isOccupied() const { return survey().GetSurveyState() > SS_Ready; }
    bool isInstantaneous() const { return survey().GetSurveyModifier() & SurveyModelC::SM_Instantaneous; }
};

class MeasuredRTKPosCtrlC : public ProgressCtrlC {
public:
    MeasuredRTKPosCtrlC() : ProgressCtrlC(GUI::IC_Integer, LINE_REAL_TIME_POSITIONS) {}

private:
    OBS::SubjectC* gnssSubject(SurveyModelC& model) const override { return model.GetStaticEpochsSubject(); }
    void showValue() override
    {
        const auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
        SetInvisible(!isOccupied() || isInstantaneous() || !configurator->isRtmeInConfigured());
        GetIntegerInputCtrl()->SetLong(static_cast<long>(survey().GetStaticEpochs()));
    }
};

/** How much of the occupation is done. Hidden without a criterion that says when the occupation ends. */
class PercComplCtrlC : public ProgressCtrlC {
public:
    PercComplCtrlC() : ProgressCtrlC(GUI::IC_Fraction, LINE_PERCENT_COMPLETE)
    {
        GetFractionInputCtrl()->SetDecimalPlaces(1);
    }

private:
    void showValue() override
    {
        const bool realTime = CMN::CommonSystemAccessorC::getCommonConfigurator()->isRtmeInConfigured();
        CCF::OccupationConfigC settings;
        GetItem<CCF::TandemOccupationConfigC>(settings, survey().GetHaloUsage() != SurveyModelC::HU_Receiver,
                                              {});
        SetInvisible(!isOccupied() || survey().GetInitOccupation() ||
                     settings.criterion(realTime) == CCF::NO_INDICATOR);
        float percent = 0;
        float value = 0;
        const bool known = Engine()->getOccupationIndicatorStatus(percent, value) == RC_OK && percent >= 0;
        GetFractionInputCtrl()->SetValueStd(known ? percent / 100 : 0);
    }
};

/** Raw observations, while they are recorded. */
class StaticObsCtrlC : public ProgressCtrlC {
public:
    StaticObsCtrlC() : ProgressCtrlC(GUI::IC_Integer, LINE_STATIC_OBSERVATIONS) {}

private:
    void showValue() override
    {
        SetInvisible(!isOccupied() || isInstantaneous() || AskCommand(CMD_ASK_RAW_DATA_LOGGING) != 1);
        unsigned long count = 0;
        bool isRunning = false;
        Engine()->getNumIntervalObs(count, isRunning);
        GetIntegerInputCtrl()->SetLong(static_cast<long>(count));
    }
};

const ComboLineFactoryC<MeasuredRTKPosCtrlC, LINE_REAL_TIME_POSITIONS, REAL_TIME_POSITIONS_LINE_TOK>
    s_positions;
const ComboLineFactoryC<PercComplCtrlC, LINE_PERCENT_COMPLETE, COMPLETED_LINE_TOK> s_percentage;
const ComboLineFactoryC<StaticObsCtrlC, LINE_STATIC_OBSERVATIONS, STATIC_OBSERVATIONS_LINE_TOK>
    s_observations;

/** The time for which the point has been occupied. Where the occupation begins at a set time, the user enters
 * it here, and then sees how long it is until then. */
class TimeAtPtCtrlC : public ProgressCtrlC {
public:
    explicit TimeAtPtCtrlC(unsigned short lineId) : ProgressCtrlC(GUI::IC_Time, lineId) {}

private:
    OBS::SubjectC* gnssSubject(SurveyModelC& model) const override { return model.GetTimeSubject(); }
    void showValue() override;
    void storeValue() override;
    void show(unsigned short label, GUI::EditTimeCtrlC::UnitT unit, const BSS::TIM::ModJulC& time);
};

const TypedComboLineFactoryC<TimeAtPtCtrlC, LINE_TIME_AT_POINT, TIME_AT_POINT_LINE_TOK> s_time;
const TypedComboLineFactoryC<TimeAtPtCtrlC, LINE_TANDEM_TIME_AT_POINT, TIME_AT_POINT_LINE_TOK> s_tandemTime;

void TimeAtPtCtrlC::showValue()
{
    constexpr long REFERENCE_STATION = 1;
    const bool reference = AskCommand(CMD_ASK_REAL_TIME_MODE) == REFERENCE_STATION;
    const bool timed = !reference && survey().GetSurveyModifier() & SurveyModelC::SM_OccupyAtTime;
    const bool instantaneous = !reference && isInstantaneous();
    SetInvisible(instantaneous || (!isOccupied() && !timed));
    allow(timed && !isOccupied() ? CS_ReadWrite : CS_FocusUnable);
    const SDI::GPSTimeC elapsed = survey().GetMeasData().GetOccupationTime();
    if (!timed || (isOccupied() && elapsed.GetTotal() > 0)) {
        show(TIME_AT_POINT_LINE_TOK, GUI::EditTimeCtrlC::UNIT_Elapsed, BSS::TIM::GpsC(elapsed));
        return;
    }
    BSS::TIM::GpsTimeC start(survey().GetStartTime());
    if (!isOccupied()) {
        show(OCCUPY_AT_TOK, GUI::EditTimeCtrlC::UNIT_TimeOfDay, start);
        return;
    }
    BSS::TIM::GpsTimeC now;
    now.setFromCurrentTime();
    now.toTimeBase(BSS::TIM::TIMEBASE_LOCAL);
    start -= std::min(now.getMs(), start.getMs());
    show(TIME_TO_START_TOK, GUI::EditTimeCtrlC::UNIT_Elapsed, start);
}

void TimeAtPtCtrlC::show(unsigned short label, GUI::EditTimeCtrlC::UnitT unit, const BSS::TIM::ModJulC& time)
{
    GetTextCtrl()->SetTextTok(label);
    GetTimeInputCtrl()->SetUnit(unit);
    GetTimeInputCtrl()->SetValueStd(time.getDays());
}

/** The entered time of day is the next one to come, unless it was less than an hour ago: 23:58 entered
 * shortly after midnight is over, not almost a day ahead. */
void TimeAtPtCtrlC::storeValue()
{
    const double now = GUI::EditTimeCtrlC::GetActualTime();
    const double entered = GetTimeInputCtrl()->GetValueStd();
    constexpr double HOUR = 1.0 / 24;
    const double start = entered + std::ceil(now - HOUR - entered);
    survey().SetStartTime(BSS::TIM::GpsC(BSS::TIM::ModJulC(start)));
}

}  // namespace

}  // namespace GPM

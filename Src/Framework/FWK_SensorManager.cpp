/*
 * Counts how many managers need the GNSS and the TPS sensor, and switches the hardware to match.
 * Each manager keeps its own flags, so it adds at most one to each shared count and takes back
 * just what it added. Activate includes ActivateStatusMode, which handles the icons and the sensor
 * mode; Deactivate undoes both and lets Rest switch off what is unused. Background logging makes
 * Rest hold back, so a running GNSS survey and tandem mode stay on until it ends.
 */
#include "Framework/FWK_SensorManager.h"

#include "Framework/FWK_CommandFactory.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_Sensor.h"

#include "CMN_Accessor.h"
#include "CPI_Properties.h"
#include "CPI_Sensor.h"
#include "CSC_Survey.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

constexpr unsigned long GNSS_ICONS = 1;
constexpr unsigned long TPS_ICONS = 2;

struct SensorT {
    unsigned short activated = 0;
    unsigned short running = 0;
};
SensorT s_oGnss;
SensorT s_oTps;
/** Managers that use the GNSS antenna on a total station. */
unsigned short s_unTandems = 0;
/** What the managers have switched on: the survey of the receiver, and the GNSS antenna of a total station.
 */
bool s_bSurveyOn = false;
bool s_bTandemModeOn = false;
bool s_bBackground = false;
OBS::SubjectC s_oSubject;

SensorT& Sensor(SensorManagerC::SensorPlatformT platform)
{
    return platform == GUI::SP_GPS ? s_oGnss : s_oTps;
}

void SwitchSurvey(bool on)
{
    s_bSurveyOn = on;
    auto* system = CMN::CommonSystemAccessorC::getCommonSystemController();
    if (auto* survey = system ? system->getSurveyController() : nullptr)
        UTL_CHECK((on ? survey->activateSurvey() : survey->deactivateSurvey()) == 0);
}

// No answer to the command counts as success, as value_or gives 0 then.
void SwitchMode(unsigned long command) { UTL_CHECK(AskCommand(command).value_or(0) == 0); }

/** Switches off what nobody needs any more. */
void Rest()
{
    if (s_bBackground)
        return;
    // The survey can outlive its last manager while logging runs in the background, so the flag
    // and not the count tells whether it is on.
    if (s_bSurveyOn && s_oGnss.activated == 0)
        SwitchSurvey(false);
    if (s_bTandemModeOn && s_unTandems == 0) {
        s_bTandemModeOn = false;
        SwitchMode(CMD_GNSS_MODE_OFF);
    }
}

}  // namespace

SensorManagerC::~SensorManagerC()
{
    Deactivate();
    SetMeasurementState(false);
}

void SensorManagerC::Activate()
{
    ActivateStatusMode();
    if (m_bActivated)
        return;
    ++Sensor(m_ePlatform).activated;
    // The survey may still be on from background logging, hence the flag is tested for GNSS. The
    // TPS sensor is switched off with its last manager, so a count of 1 means that it has to be
    // switched on.
    if (m_ePlatform == GUI::SP_GPS && !s_bSurveyOn)
        SwitchSurvey(true);
    else if (m_ePlatform != GUI::SP_GPS && s_oTps.activated == 1)
        UTL_CHECK(CPI::Sensor()->Activate());
    m_bActivated = true;
    m_iStamp = s_oGnss.activated + s_oTps.activated;
}

void SensorManagerC::ActivateStatusMode()
{
    if (m_oIcons)
        return;
    const bool isGnss = m_ePlatform == GUI::SP_GPS;
    // Only a GNSS manager on a total station counts as tandem. Where the property for two sensor
    // modes is set, enterMode does the switching instead.
    if (isGnss && IsTotalStation()) {
        ++s_unTandems;
        if (!s_bTandemModeOn && !CPI::HasProperty(CPI::PROP_TWO_SENSOR_MODES)) {
            s_bTandemModeOn = true;
            SwitchMode(CMD_GNSS_MODE_ON);
        }
    }
    m_oIcons.emplace().Switch(isGnss ? GNSS_ICONS : TPS_ICONS);
    enterMode();
}

void SensorManagerC::Deactivate()
{
    if (m_bActivated) {
        m_bActivated = false;
        // GNSS is left to Rest, which knows whether logging still holds the survey.
        if (--Sensor(m_ePlatform).activated == 0 && m_ePlatform != GUI::SP_GPS)
            CPI::Sensor()->Deactivate();
    }
    if (m_oIcons) {
        // The condition counts as 0 or 1, and the test of m_oIcons keeps a second call from taking
        // off more.
        s_unTandems -= m_ePlatform == GUI::SP_GPS && IsTotalStation();
        leaveMode();
        m_oIcons.reset();
    }
    Rest();
}

void SensorManagerC::enterMode()
{
    if (!IsTotalStation() || !CPI::HasProperty(CPI::PROP_TWO_SENSOR_MODES))
        return;
    if (const auto isGnssOn = AskCommand(CMD_ASK_GNSS_MODE)) {
        // Remembered so that leaveMode can restore it; without an answer nothing is switched and
        // nothing is restored.
        m_oModeBefore = *isGnssOn == 1 ? CMD_GNSS_MODE_ON : CMD_GNSS_MODE_OFF;
        SwitchMode(m_ePlatform == GUI::SP_GPS ? CMD_GNSS_MODE_ON : CMD_GNSS_MODE_OFF);
    }
}

void SensorManagerC::leaveMode()
{
    if (const auto before = std::exchange(m_oModeBefore, std::nullopt))
        SwitchMode(*before);
}

bool SensorManagerC::IsActivatedLast() const
{
    return m_bActivated && m_iStamp == s_oGnss.activated + s_oTps.activated;
}

void SensorManagerC::SetMeasurementState(bool running)
{
    if (running == m_bRunning)
        return;
    m_bRunning = running;
    auto& count = Sensor(m_ePlatform).running;
    running ? ++count : --count;
    // Sent after the count has changed, so observers get the new number.
    s_oSubject.Notify(m_ePlatform == GUI::SP_GPS ? NC_ON_GNSS_RUNNING : NC_ON_TPS_RUNNING, count);
}

bool SensorManagerC::IsActivated() { return IsActivated(GUI::SP_GPS) || IsActivated(GUI::SP_TPS); }

bool SensorManagerC::IsActivated(SensorPlatformT platform)
{
    return Sensor(platform).activated > 0 || (platform == GUI::SP_GPS && s_bBackground);
}

bool SensorManagerC::IsMeasurementRunning()
{
    return IsMeasurementRunning(GUI::SP_GPS) || IsMeasurementRunning(GUI::SP_TPS);
}

/** A measurement in the background does not count, as other programs may run beside it. */
bool SensorManagerC::IsMeasurementRunning(SensorPlatformT platform)
{
    // With logging in the background, one running GNSS measurement is discounted: a count of 1
    // gives false, 2 gives true.
    return Sensor(platform).running > (platform == GUI::SP_GPS && s_bBackground ? 1 : 0);
}

OBS::SubjectC* SensorManagerC::GetSubject() { return &s_oSubject; }

bool SensorManagerC::IsTandemActivated() { return s_unTandems > 0 || s_bBackground; }

bool SensorManagerC::IsBackGroundLogging() { return s_bBackground; }

void SensorManagerC::SetBackGroundLoggingStatus(bool on)
{
    s_bBackground = on;
    Rest();
}

}  // namespace FWK

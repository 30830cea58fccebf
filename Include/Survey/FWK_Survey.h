#pragma once

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Programs/FWK_AppConfig.h"

#include "GUI_Application.h"
#include "Tokens/Survey.h"

namespace FWK {

/**
 * The survey. It begins with its begin panel, then shows the survey of the instrument's sensor, which a
 * sensor application brings. A total station with a GNSS antenna also has a survey with the receiver; the two
 * take turns.
 */
class SurveyC : public OBS::CommandC, public GUI::ApplicationC {
public:
    enum IdT : long { CTL_BeginPanel = 1, CTL_BeforeSurvey = 2, CTL_Survey = 3, CTL_SurveyGps = 4 };
    enum NumberT : unsigned long { APP_Gnss = 10001, APP_TotalStation = 10002 };
    /** The survey of the total station closes with this code to let the receiver survey. */
    static constexpr long EC_SWITCH_TO_GNSS = 1000;

    SurveyC();

    /** The settings that the begin panel offers; null without a begin panel. */
    AppConfigModelC* GetConfigModel() const;
    /** A survey needs a rover: makes one of an instrument that is set up as a reference station. The command
     * for it comes from an add-on; without it nothing happens. */
    static void ResetRtmeConfigOnReferenceStation();
    /** Lets the receiver survey in place of the total station, or the other way round. */
    void SwitchSurveyMode();

    void OnActiveControllerClosed(long id, long code) override;
    /** Shows the caption anew: the language may be another one now. */
    void OnPreviousAppClosed(long code) override;

protected:
    /** After a power cut: puts the last point that an add-on has noted, with its antenna height, into the
     * survey model. False when there is no such point. */
    virtual bool InitPwrFailReference();

private:
    bool addBeginPanel();
    /** Adds the survey with the receiver to that of the total station, when the user changes to it for the
     * first time. */
    void addGpsSurvey();
    bool resumes();
    /** Goes back to the begin panel; without one the survey closes. */
    void goBack();

    void OnApplicationsChanged(unsigned short, unsigned long);

    GUI::ModelHandlerC m_oConfigModel;
    OBS::ObserverListC m_oApplications;
};

/** A total station surveys only while nothing else measures. */
class SurveyExecuteTesterC : public DefaultExecuteTesterC {
public:
    bool CanExecute() const override;
};

}  // namespace FWK

namespace GPM {

/** Switches the running survey between total station and receiver. */
void ChangeSurveyMode();

class ChangeSurveyModeExecTester : public FWK::DefaultExecuteTesterC {
public:
    bool CanExecute() const override;
};

/** The command that switches. It exists only where a sensor application makes such an object: on instruments
 * that have both sensors. */
class ChangeSurveyModeCmdFactoryC
    : public FWK::FunctionCommandFactoryC<ChangeSurveyMode, FWK::CMD_CHANGE_SURVEY_MODE,
                                          L_CHANGE_SURVEY_MODE_TOK, SWITCH_TO_GNSS_TOK, 0,
                                          ChangeSurveyModeExecTester> {
public:
    /** Names the survey to which it switches. */
    unsigned short GetMenuTok() const override;
};

}  // namespace GPM

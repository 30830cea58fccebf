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
    /** The total station closes with it to let the receiver survey. */
    static constexpr long EC_SWITCH_TO_GNSS = 1000;

    SurveyC();

    /** The settings that the begin panel offers; null without a begin panel. */
    AppConfigModelC* GetConfigModel() const;
    /** An add-on may bring the command that makes a rover of a reference station, as a survey needs it. */
    static void ResetRtmeConfigOnReferenceStation();
    /** From the total station to the receiver, or back. */
    void SwitchSurveyMode();

    void OnActiveControllerClosed(long id, long code) override;
    /** The language may be another one now. */
    void OnPreviousAppClosed(long code) override;

protected:
    /** After a power cut: takes over the point of the setup that had begun. False when there is none. */
    virtual bool InitPwrFailReference();

private:
    bool addBeginPanel();
    /** Once the receiver is to survey. */
    void addGpsSurvey();
    bool resumes();
    /** To the begin panel, if there is one. */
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

/** The command for it. A sensor application makes an object where the instrument has both. */
class ChangeSurveyModeCmdFactoryC
    : public FWK::FunctionCommandFactoryC<ChangeSurveyMode, FWK::CMD_CHANGE_SURVEY_MODE,
                                          L_CHANGE_SURVEY_MODE_TOK, SWITCH_TO_GNSS_TOK, 0,
                                          ChangeSurveyModeExecTester> {
public:
    /** Names the survey to which it switches. */
    unsigned short GetMenuTok() const override;
};

}  // namespace GPM

#pragma once

#include "Programs/FWK_AppConfig.h"
#include "Survey/FWK_AutoPntsConfig.h"
#include "Survey/FWK_Tapsets.h"

namespace GPM {

/** The settings of a survey: code blocks, and points that store themselves. */
class SurveyConfigModelC : public FWK::AppConfigModelC {
public:
    FWK::AutoPntsConfigModelC* GetAutoPntsConfigModel() const { return m_spAutoPoints.get(); }
    /** The settings of the code blocks, read anew from the active configuration set by each call. */
    FWK::TapsetsConfigModelC* GetTapsetsConfigModel() const;

private:
    UTL::RefPtrC<FWK::AutoPntsConfigModelC> m_spAutoPoints{new FWK::AutoPntsConfigModelC};
    UTL::RefPtrC<FWK::TapsetsConfigModelC> m_spTapsets{new FWK::TapsetsConfigModelC};
};

/** The pages of these settings. Each stores its own when they close with CONT. */
class SurveyConfigControllerGpsC : public FWK::AppConfigControllerC {
public:
    /** With null the pages make a model of their own. The settings are read now. */
    explicit SurveyConfigControllerGpsC(SurveyConfigModelC* model = nullptr);
    SurveyConfigModelC* GetModel() const
    {
        return static_cast<SurveyConfigModelC*>(AppConfigControllerC::GetModel());
    }

    /** Whether the page of the auto points is shown first, or else that of the code blocks. */
    void BeginAtAutoPoints(bool begin) { m_bBeginsAtAutoPoints = begin; }

    void SetConfigSetName(const StringC& name) override;
    bool LoadConfigData() override;
    void OnControllerActivated() override;
    void OnF1Pressed() override;

private:
    bool m_bBeginsAtAutoPoints = false;
};

}  // namespace GPM

/*
 * Builds the settings dialog of the survey from a page for code blocks and, on some instruments,
 * one for auto points. Both pages work on models held by one SurveyConfigModelC, which the
 * controller creates if it is given none.
 */
#include "Survey/GPM_SurveyConfig.h"

#include "Settings/FWK_Form.h"

#include "CPI_Properties.h"
#include "GUI_Application.h"
#include "Tokens/Survey.h"

namespace GPM {

FWK::TapsetsConfigModelC* SurveyConfigModelC::GetTapsetsConfigModel() const
{
    // Each call reads the settings again, so fetching the model also refreshes it.
    m_spTapsets->LoadConfigData();
    return m_spTapsets.get();
}

SurveyConfigControllerGpsC::SurveyConfigControllerGpsC(SurveyConfigModelC* model)
    : AppConfigControllerC(GUI::AppMgntC::GetActiveApp())
{
    SetModel(model ? model : new SurveyConfigModelC);
    GetTabbedDialog()->SetTitleTok(SURVEY_SETTINGS_TITLE_TOK);
    AddPage(new FWK::TapsetsConfigPageControllerC(GetModel()->GetTapsetsConfigModel()), 0,
            CODE_BLOCK_CAPTION_TOK);
    // Only a receiver stores points by itself.
    if (!CPI::HasProperty(CPI::PROP_JOBS_AND_EXPORT_ONLY))
        AddPage(new AutoPntsConfigPageControllerC(GetModel()->GetAutoPntsConfigModel()), 0,
                TT_AUTO_POINTS_TOK);
    HideFunctionKey(KEY_F5);
    HideFunctionKey(KEY_SHIFT_F5);
}

void SurveyConfigControllerGpsC::SetConfigSetName(const StringC& name)
{
    auto* const points = GetModel()->GetAutoPntsConfigModel();
    if (points->GetConfigSetName() != name) {
        points->SetConfigSetName(name);
        LoadConfigData();
    }
}

bool SurveyConfigControllerGpsC::LoadConfigData()
{
    GetModel()->GetAutoPntsConfigModel()->LoadConfigData();
    // Called for its reloading alone; the returned model is not needed.
    GetModel()->GetTapsetsConfigModel();
    return true;
}

void SurveyConfigControllerGpsC::OnControllerActivated()
{
    AppConfigControllerC::OnControllerActivated();
    // Auto points are added last: with both pages the index is 1, with code blocks alone it is 0.
    if (m_bBeginsAtAutoPoints)
        SelectPage(GetTabbedDialog()->GetPageCount() - 1);
}

/** The pages store what they hold as they close. */
void SurveyConfigControllerGpsC::OnF1Pressed()
{
    // Invalid entries keep the dialog open.
    if (FWK::IsValid(*GetTabbedDialog()))
        Close(EC_KEY_CONT);
}

}  // namespace GPM

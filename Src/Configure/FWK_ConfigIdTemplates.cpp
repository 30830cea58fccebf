#include "Configure/FWK_ConfigIdTemplates.h"

#include "IdTemplateLibrary.h"

#include "Framework/FWK_Messages.h"
#include "Settings/FWK_ConfigWizardCmd.h"
#include "Settings/FWK_PageFactory.h"
#include "Settings/FWK_SettingsPage.h"

#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "GUI_SubSystem.h"
#include "Tokens/Configure.h"

namespace FWK {

using CDT::IDG::IdGeneratorC;
using CategoryT = IdTemplateModelC::CategoryT;

namespace {

constexpr long CTL_TEMPLATES = 0;
/** Answer of the question for the real-time mode. */
constexpr long REFERENCE_STATION = 1;

const SettingsPageFactoryC<IdTemplateMgntControllerC, CTL_CONFIG_ID_TEMPLATES, CMD_CONFIG_ID_TEMPLATES,
                           MENU_ID_TEMPLATES_TOK>
    s_page;

/** Where a configuration set keeps the template of a category. */
struct FieldT {
    unsigned short label;
    const CCF::UniqueIdT& (CCF::IdGeneratorConfigC::*get)() const;
    void (CCF::IdGeneratorConfigC::*set)(const CCF::UniqueIdT&);
};
using ItemT = CCF::IdGeneratorConfigC;
constexpr std::array<FieldT, CPI::ID_TEMPLATE_CATEGORIES> FIELDS = {{
    {SURVEY_POINT_IDS_TOK, &ItemT::GetUniqueIdSurveyPoint, &ItemT::SetUniqueIdSurveyPoint},
    {AUTO_POINT_IDS_TOK, &ItemT::GetUniqueIdAutoPoint, &ItemT::SetUniqueIdAutoPoint},
    {AUXILIARY_POINT_IDS_TOK, &ItemT::GetUniqueIdAuxilPoint, &ItemT::SetUniqueIdAuxilPoint},
    {LINE_IDS_TOK, &ItemT::GetUniqueIdLines, &ItemT::SetUniqueIdLines},
    {AREA_IDS_TOK, &ItemT::GetUniqueIdAreas, &ItemT::SetUniqueIdAreas},
}};

class ConfigIdTemplateDialogC : public SettingsPageC<IdTemplateModelC> {
public:
    /** The user wants to see the templates for one of the categories. */
    ConfigIdTemplateDialogC(IdTemplateModelC* model, const std::function<void(CategoryT)>& openTemplates)
        : SettingsPageC(model)
    {
        SetTitleTok(MENU_ID_TEMPLATES_TOK);
        for (int number = 0; number < CPI::ID_TEMPLATE_CATEGORIES; ++number) {
            const auto category = CategoryT(number);
            m_vLines.push_back(addPicker(category));
            When(GUI::BaseCtrlC::NTF_LIST_WANTED, m_vLines.back(),
                 [openTemplates, category] { openTemplates(category); });
            if (category == CPI::ID_TEMPLATE_AUXILIARY_POINTS)
                InsertEmptyLineHalf();
        }
    }

    GUI::ComboLineCtrlC* GetLine(CategoryT category) const { return m_vLines[std::size_t(category)]; }

private:
    GUI::ComboLineCtrlC* addPicker(CategoryT category)
    {
        GUI::ComboLineCtrlC* const line = AddChoice(FIELDS[std::size_t(category)].label, {});
        GUI::ComboBoxCtrlC* const box = line->GetComboBoxInputCtrl();
        box->DisableAutoOpenList();
        AddField(
            [this, box, category] {
                const StringC text = IdTemplateText(model().GetHandle(category));
                box->SetEmpty();
                if (!text.IsEmpty()) {
                    box->AddItemStr(text, 0);
                    box->SetSelectedId(0);
                }
            },
            [] {});
        return line;
    }

    std::vector<GUI::ComboLineCtrlC*> m_vLines;
};

bool canMakeIds(std::int32_t handle)
{
    IdGeneratorC entry;
    return handle == CCF::IDG::HANDLE_TIME_AND_DATE ||
           (handle != CCF::IDG::HANDLE_NONE && IdTemplates().GetAt(handle, entry) &&
            entry.GetIncrement() != 0);
}

}  // namespace

bool IdTemplateModelC::LoadConfigData()
{
    CCF::IdGeneratorConfigC item;
    const bool loaded = item.get(GetConfigSetProxy()) == RC_OK;
    for (std::size_t category = 0; category < FIELDS.size(); ++category)
        m_aHandles[category] = IdTemplates().GetHandle((item.*FIELDS[category].get)());
    return loaded;
}

bool IdTemplateModelC::StoreConfigData()
{
    CCF::IdGeneratorConfigC item;
    item.get(GetConfigSetProxy());
    for (std::size_t category = 0; category < FIELDS.size(); ++category) {
        IdGeneratorC entry;
        if (IdTemplates().GetAt(m_aHandles[category], entry)) {
            CCF::UniqueIdT id;
            entry.GetUniqueGeneratorId(id);
            (item.*FIELDS[category].set)(id);
        }
    }
    return item.activate(GetConfigSetProxy()) == RC_OK;
}

IdTemplateMgntControllerC::IdTemplateMgntControllerC()
{
    const auto openTemplates = [this](CategoryT category) {
        AddController(CTL_TEMPLATES, new IdTemplateLibDlgControllerC(this, &model(), category), true);
    };
    AddDialog(0, new ConfigIdTemplateDialogC(&model(), openTemplates), true);
}

void IdTemplateMgntControllerC::OnControllerActivated()
{
    ConfigModelPageC::OnControllerActivated();
    const bool reference =
        GUI::SubSystemC::GetPlatform() == GUI::SP_GPS && !CPI::HasProperty(CPI::PROP_NO_COORDINATE_SYSTEMS) &&
        AskConfigSet(CMD_ASK_REAL_TIME_MODE, model().GetConfigSetProxy(), 0) == REFERENCE_STATION;
    const auto* const page = static_cast<ConfigIdTemplateDialogC*>(GetDialog(0));
    for (int category = CPI::ID_TEMPLATE_AUTO_POINTS; category < CPI::ID_TEMPLATE_CATEGORIES; ++category)
        page->GetLine(CategoryT(category))->SetCtrlState(StateIf(!reference));
}

void IdTemplateMgntControllerC::OnActiveControllerClosed(long id, long)
{
    DestroyController(id);
    GetDialog(0)->RefreshControls();
}

bool IdTemplateMgntControllerC::Accept()
{
    const std::int32_t survey = model().GetHandle(CPI::ID_TEMPLATE_SURVEY_POINTS);
    const std::int32_t automatic = model().GetHandle(CPI::ID_TEMPLATE_AUTO_POINTS);
    GUI::ComboLineCtrlC* const autoLine =
        static_cast<ConfigIdTemplateDialogC*>(GetDialog(0))->GetLine(CPI::ID_TEMPLATE_AUTO_POINTS);
    if (!canMakeIds(automatic)) {
        ShowMessage(MsgDefC(MSG_AUTO_ID_TEMPLATE));
        autoLine->SetFocus();
        return false;
    }
    if (survey == automatic && survey != CCF::IDG::HANDLE_TIME_AND_DATE &&
        ShowMessage(MsgDefC(MSG_SAME_ID_TEMPLATE)) == GUI::MessageDialogC::MR_NO) {
        autoLine->SetFocus();
        return false;
    }
    return ConfigModelPageC::Accept();
}

}  // namespace FWK

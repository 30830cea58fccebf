#include "Configure/FWK_ConfigIdTemplates.h"

#include "IdTemplateLibrary.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_Messages.h"
#include "Settings/FWK_ConfigWizardCmd.h"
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

const ControllerFactoryC<IdTemplateMgntControllerC, CTL_CONFIG_ID_TEMPLATES> s_controller;
const ControllerCommandFactoryC<IdTemplateMgntControllerC, CMD_CONFIG_ID_TEMPLATES, 1, MENU_ID_TEMPLATES_TOK,
                                MENU_ID_TEMPLATES_TOK>
    s_command;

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
    explicit ConfigIdTemplateDialogC(IdTemplateModelC* model) : SettingsPageC(model)
    {
        SetTitleTok(MENU_ID_TEMPLATES_TOK);
        for (std::size_t category = 0; category < FIELDS.size(); ++category) {
            m_aLines[category] = addPicker(CategoryT(category));
            if (category == CPI::ID_TEMPLATE_AUXILIARY_POINTS)
                InsertEmptyLineHalf();
        }
    }

    GUI::ComboLineCtrlC* GetLine(CategoryT category) const { return m_aLines[std::size_t(category)]; }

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

    std::array<GUI::ComboLineCtrlC*, CPI::ID_TEMPLATE_CATEGORIES> m_aLines{};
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
    : m_oObserver(this, &IdTemplateMgntControllerC::OnTemplatesWanted)
{
    auto* const page = new ConfigIdTemplateDialogC(&model());
    for (int category = 0; category < CPI::ID_TEMPLATE_CATEGORIES; ++category)
        m_oObserver.Attach(page->GetLine(CategoryT(category))->GetSubject());
    AddDialog(0, page, true);
}

void IdTemplateMgntControllerC::OnControllerActivated()
{
    ConfigModelPageC::OnControllerActivated();
    const bool reference =
        GUI::SubSystemC::GetPlatform() == GUI::SP_GPS && !CPI::HasProperty(CPI::PROP_NO_COORDINATE_SYSTEMS) &&
        AskConfigSet(CMD_ASK_REAL_TIME_MODE, model().GetConfigSetProxy(), 0) == REFERENCE_STATION;
    const auto* const page = static_cast<ConfigIdTemplateDialogC*>(GetDialog(0));
    for (int category = CPI::ID_TEMPLATE_AUTO_POINTS; category < CPI::ID_TEMPLATE_CATEGORIES; ++category) {
        page->GetLine(CategoryT(category))
            ->SetCtrlState(reference ? GUI::BaseCtrlC::CS_Disabled : GUI::BaseCtrlC::CS_ReadWrite);
    }
}

void IdTemplateMgntControllerC::OnTemplatesWanted(unsigned short code, unsigned long line)
{
    if (code == GUI::BaseCtrlC::NTF_LIST_WANTED) {
        // The lines are numbered from 1.
        const auto category = CategoryT(line - 1);
        AddController(CTL_TEMPLATES, new IdTemplateLibDlgControllerC(this, &model(), category), true);
    }
}

void IdTemplateMgntControllerC::OnActiveControllerClosed(long id, long)
{
    DestroyController(id);
    GetDialog(0)->RefreshControls();
}

void IdTemplateMgntControllerC::OnF1Pressed()
{
    const std::int32_t survey = model().GetHandle(CPI::ID_TEMPLATE_SURVEY_POINTS);
    const std::int32_t automatic = model().GetHandle(CPI::ID_TEMPLATE_AUTO_POINTS);
    GUI::ComboLineCtrlC* const autoLine =
        static_cast<ConfigIdTemplateDialogC*>(GetDialog(0))->GetLine(CPI::ID_TEMPLATE_AUTO_POINTS);
    if (survey == automatic && survey != CCF::IDG::HANDLE_TIME_AND_DATE &&
        ShowMessage(MsgDefC(MSG_SAME_ID_TEMPLATE)) == GUI::MessageDialogC::MR_NO) {
        autoLine->SetFocus();
    } else if (!canMakeIds(automatic)) {
        ShowMessage(MsgDefC(MSG_AUTO_ID_TEMPLATE));
        autoLine->SetFocus();
    } else {
        ConfigModelPageC::OnF1Pressed();
    }
}

}  // namespace FWK

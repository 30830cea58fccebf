/*
 * Chooses which id template each category of points, lines and areas uses. The model works with
 * library handles, while a configuration set keeps unique ids, so loading turns ids into handles
 * and storing turns them back. FIELDS ties each category to its label and its place in the
 * configuration set, and both the model and the page go through it. Before the choice is accepted,
 * the controller checks that automatic points can get ids.
 */
#include "Configure/FWK_ConfigIdTemplates.h"

#include "IdTemplateLibrary.h"

#include "Configure/FWK_IdTemplateComboLine.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Sensor.h"
#include "Settings/FWK_ConfigWizardCmd.h"
#include "Settings/FWK_PageFactory.h"
#include "Settings/FWK_SettingsPage.h"

#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "Tokens/Configure.h"

namespace FWK {

using CDT::IDG::IdGeneratorC;
using CategoryT = IdTemplateModelC::CategoryT;

namespace {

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
// Indexed by category, as are the model's handles and the page's lines, so the order here must
// follow the category numbers.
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
        SetHelpTok(ID_TEMPLATES_HELP_TOK);
        for (std::size_t category = 0; category < FIELDS.size(); ++category) {
            auto* const line = new IdTemplateComboLineCtrlC(model);
            // Line ids are one higher than the category: category 0 has the id 1.
            line->SetId(static_cast<long>(category) + 1);
            line->GetTextCtrl()->SetTextTok(FIELDS[category].label);
            AddCtrl(line);
            m_aLines[category] = line;
            AddField([line] { line->GetTemplateBox()->FillComboBox(); }, [] {});
            // The list also changes templates that other lines show.
            WhenChanged(line, [this] { RefreshControls(); });
            // Sets the points apart from the lines and areas below.
            if (category == CPI::ID_TEMPLATE_AUXILIARY_POINTS)
                InsertEmptyLineHalf();
        }
    }

    GUI::ComboLineCtrlC* GetLine(CategoryT category) const { return m_aLines[std::size_t(category)]; }

private:
    std::array<GUI::ComboLineCtrlC*, CPI::ID_TEMPLATE_CATEGORIES> m_aLines{};
};

// The time and date handle passes without a look into the library. Any other template has to exist
// there and have an increment other than 0, since with 0 the next id would equal the last.
bool CanMakeIds(std::int32_t handle)
{
    IdGeneratorC entry;
    return handle == CCF::IDG::HANDLE_TIME_AND_DATE ||
           (handle != CCF::IDG::HANDLE_NONE && IdTemplates().GetAt(handle, entry) &&
            entry.GetIncrement() != 0);
}

}  // namespace

bool IdTemplateModelC::ReplaceMissing()
{
    // A default configuration supplies the replacements: a handle the library does not know gets
    // the default template of the same category. The result tells whether any handle was changed.
    const CCF::IdGeneratorConfigC first;
    bool isReplaced = false;
    for (std::size_t category = 0; category < FIELDS.size(); ++category) {
        IdGeneratorC entry;
        if (!IdTemplates().GetAt(m_aHandles[category], entry)) {
            m_aHandles[category] = IdTemplates().GetHandle((first.*FIELDS[category].get)());
            isReplaced = true;
        }
    }
    return isReplaced;
}

bool IdTemplateModelC::LoadConfigData()
{
    CCF::IdGeneratorConfigC item;
    const bool loaded = item.get(GetConfigSetProxy()) == RC_OK;
    // The handles are set even if the read failed, from whatever the item then holds; the result
    // still reports the failure.
    for (std::size_t category = 0; category < FIELDS.size(); ++category)
        m_aHandles[category] = IdTemplates().GetHandle((item.*FIELDS[category].get)());
    return loaded;
}

bool IdTemplateModelC::StoreConfigData()
{
    CCF::IdGeneratorConfigC item;
    // Starts from the stored item, so a category whose handle is not in the library keeps the id
    // it had.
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
    AddDialog(0, new ConfigIdTemplateDialogC(&model()), true);
}

void IdTemplateMgntControllerC::OnControllerActivated()
{
    ConfigModelPageC::OnControllerActivated();
    // The real-time mode is asked for only on a GNSS instrument that has coordinate systems;
    // otherwise the test ends early and the lines stay usable.
    const bool reference =
        IsGnss() && !CPI::HasProperty(CPI::PROP_NO_COORDINATE_SYSTEMS) &&
        AskConfigSet(CMD_ASK_REAL_TIME_MODE, model().GetConfigSetProxy(), 0) == REFERENCE_STATION;
    const auto* const page = static_cast<ConfigIdTemplateDialogC*>(GetDialog(0));
    // Starts after the survey points, whose line stays usable on a reference station too. Run at
    // each activation, so the lines follow a mode that was changed in between.
    for (int category = CPI::ID_TEMPLATE_AUTO_POINTS; category < CPI::ID_TEMPLATE_CATEGORIES; ++category)
        page->GetLine(CategoryT(category))->SetCtrlState(StateIf(!reference));
}

bool IdTemplateMgntControllerC::Accept()
{
    const std::int32_t survey = model().GetHandle(CPI::ID_TEMPLATE_SURVEY_POINTS);
    const std::int32_t automatic = model().GetHandle(CPI::ID_TEMPLATE_AUTO_POINTS);
    GUI::ComboLineCtrlC* const autoLine =
        static_cast<ConfigIdTemplateDialogC*>(GetDialog(0))->GetLine(CPI::ID_TEMPLATE_AUTO_POINTS);
    if (!CanMakeIds(automatic)) {
        ShowMessage(MsgDefC(MSG_AUTO_ID_TEMPLATE));
        autoLine->SetFocus();
        return false;
    }
    // One template for both kinds of points needs the user's consent, except for time and date,
    // which may be shared without a question. Answering no leads back to the line for automatic
    // points.
    if (survey == automatic && survey != CCF::IDG::HANDLE_TIME_AND_DATE &&
        ShowMessage(MsgDefC(MSG_SAME_ID_TEMPLATE)) == GUI::MessageDialogC::MR_NO) {
        autoLine->SetFocus();
        return false;
    }
    return ConfigModelPageC::Accept();
}

}  // namespace FWK

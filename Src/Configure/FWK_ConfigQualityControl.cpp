#include "Configure/FWK_ConfigQualityControl.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Settings/FWK_SettingsPage.h"

#include "CPI_Properties.h"
#include "CPI_Results.h"
#include "Tokens/Configure.h"

namespace FWK {

using SettingsT = CCF::PositionConfigC;

namespace {

constexpr ChoiceT QUALITIES[] = {{NONE_CHOICE_TOK, ConfigGpsQualityControlC::CQ_Off},
                                 {QUALITY_POSITION_TOK, ConfigGpsQualityControlC::CQ_Position},
                                 {QUALITY_HEIGHT_TOK, ConfigGpsQualityControlC::CQ_Height},
                                 {QUALITY_BOTH_TOK, ConfigGpsQualityControlC::CQ_PositionAndHeight}};
constexpr ChoiceT DOPS[] = {
    {NONE_CHOICE_TOK, 0}, {DOP_PDOP_TOK, 2}, {DOP_GDOP_TOK, 1}, {DOP_HDOP_TOK, 3}, {DOP_VDOP_TOK, 4}};

const ControllerFactoryC<QualityControlControllerC, CTL_CONFIG_QUALITY_CONTROL> s_controller;
const ControllerCommandFactoryC<QualityControlControllerC, CMD_CONFIG_QUALITY_CONTROL, 1,
                                MENU_QUALITY_CONTROL_TOK, MENU_QUALITY_CONTROL_TOK>
    s_command;

/** The small edition has no limits for positions. */
bool hasPositionLimits() { return !CPI::HasProperty(CPI::PROP_REDUCED_GNSS); }

class QualityControlDialogC : public OBS::CommandC, public SettingsPageC<QualityControlModelC> {
public:
    explicit QualityControlDialogC(QualityControlModelC* model);

    void RefreshControls() override;

private:
    void addPositionLimits();
    /** A maximum can be entered while its choice is not none. */
    void followChoice(GUI::ComboLineCtrlC* choice, GUI::ComboLineCtrlC* maximum);
    void OnChoice(unsigned short, unsigned long) { showStates(); }
    void showStates();

    std::vector<std::pair<GUI::ComboLineCtrlC*, GUI::ComboLineCtrlC*>> m_vMaxima;
    OBS::ObserverListC m_oObservers;
};

QualityControlDialogC::QualityControlDialogC(QualityControlModelC* model) : SettingsPageC(model)
{
    constexpr double SMALLEST = 0.001;
    constexpr double LARGEST = 99.999;
    ConfigGpsQualityControlC& quality = model->m_oQuality;
    SetTitleTok(MENU_QUALITY_CONTROL_TOK);
    GUI::ComboLineCtrlC* const choice = AddChoice(
        QUALITY_CHECK_TOK, QUALITIES,
        [](QualityControlModelC& shown) { return shown.m_oQuality.GetCQControl(); },
        [](QualityControlModelC& shown, ConfigGpsQualityControlC::CQControlT control) {
            shown.m_oQuality.SetCQControl(control);
        });
    followChoice(choice, AddNumber(
                             GUI::IC_Distance, QUALITY_MAXIMUM_TOK, SMALLEST, LARGEST,
                             [&quality] { return quality.GetCQMaximum(); },
                             [&quality](double maximum) { quality.SetCQMaximum(maximum); }));
    if (hasPositionLimits()) {
        InsertEmptyLineHalf();
        addPositionLimits();
    }
}

void QualityControlDialogC::addPositionLimits()
{
    GUI::ComboLineCtrlC* const choice = AddChoice(DOP_LIMIT_TOK, DOPS, &SettingsT::dopLimitKind);
    GUI::ComboLineCtrlC* const limit =
        AddNumber(GUI::IC_Value, DOP_MAXIMUM_TOK, 2, 20, model().m_oSettings.dopMaximum);
    limit->GetValueInputCtrl()->SetDecimalPlaces(1);
    followChoice(choice, limit);
    InsertEmptyLineHalf();
    AddYesNo(ALLOW_2D_TOK, &SettingsT::allow2DPositions);
}

void QualityControlDialogC::followChoice(GUI::ComboLineCtrlC* choice, GUI::ComboLineCtrlC* maximum)
{
    m_vMaxima.emplace_back(choice, maximum);
    m_oObservers.Attach(choice->GetSubject(), this, &QualityControlDialogC::OnChoice);
}

void QualityControlDialogC::RefreshControls()
{
    SettingsPageC::RefreshControls();
    showStates();
}

void QualityControlDialogC::showStates()
{
    for (const auto& [choice, maximum] : m_vMaxima) {
        maximum->SetCtrlState(choice->GetComboBoxInputCtrl()->GetSelectedId() == 0
                                  ? GUI::BaseCtrlC::CS_Disabled
                                  : GUI::BaseCtrlC::CS_ReadWrite);
    }
}

}  // namespace

QualityControlControllerC::QualityControlControllerC()
{
    AddDialog(0, new QualityControlDialogC(&model()), true);
}

void QualityControlControllerC::SetFixedDefaults()
{
    if (!hasPositionLimits())
        model().m_oSettings.allow2DPositions = 1;
}

bool QualityControlModelC::LoadConfigData()
{
    return m_oQuality.Load(GetConfigSetProxy()) && m_oSettings.get(GetConfigSetProxy()) == RC_OK;
}

bool QualityControlModelC::StoreConfigData()
{
    // Other pages own the rest of the item.
    SettingsT position;
    if (position.get(GetConfigSetProxy()) != RC_OK)
        return false;
    position.dopLimitKind = m_oSettings.dopLimitKind;
    position.dopMaximum = m_oSettings.dopMaximum;
    position.allow2DPositions = m_oSettings.allow2DPositions;
    return position.activate(GetConfigSetProxy()) == RC_OK && m_oQuality.Store(GetConfigSetProxy());
}

}  // namespace FWK

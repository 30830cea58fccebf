/*
 * Edits the limits that a measured position must keep: a maximum for the coordinate quality, a DOP
 * limit and whether 2D positions are allowed. The model joins two items of the configuration set,
 * m_oQuality and a part of the position settings. Loading also asks for the real-time mode,
 * because a reference station checks no quality; this locks the line on the page and keeps the
 * quality item from being written.
 */
#include "Configure/FWK_ConfigQualityControl.h"

#include "Settings/FWK_ConfigWizardCmd.h"
#include "Settings/FWK_PageFactory.h"
#include "Settings/FWK_RealTimeModel.h"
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

const SettingsPageFactoryC<QualityControlControllerC, CTL_CONFIG_QUALITY_CONTROL, CMD_CONFIG_QUALITY_CONTROL,
                           MENU_QUALITY_CONTROL_TOK>
    s_page;

/** The small edition has no limits for positions. */
bool HasPositionLimits() { return !CPI::HasProperty(CPI::PROP_REDUCED_GNSS); }

class QualityControlDialogC : public SettingsPageC<QualityControlModelC> {
public:
    explicit QualityControlDialogC(QualityControlModelC* model) : SettingsPageC(model)
    {
        using QualityT = ConfigGpsQualityControlC;
        SetTitleTok(MENU_QUALITY_CONTROL_TOK);
        SetHelpTok(QUALITY_HELP_TOK);
        m_poQuality = AddChoice(QUALITY_CHECK_TOK, QUALITIES, model->m_oQuality, &QualityT::GetCQControl,
                                &QualityT::SetCQControl);
        // The maximum can be edited only while a quality is chosen for checking.
        EnableBy(m_poQuality, AddNumber(GUI::IC_Distance, QUALITY_MAXIMUM_TOK, 0.001, 99.999,
                                        model->m_oQuality, &QualityT::GetCQMaximum, &QualityT::SetCQMaximum));
        if (HasPositionLimits()) {
            InsertEmptyLineHalf();
            auto* const dop = AddChoice(DOP_LIMIT_TOK, DOPS, model->m_oSettings.dopLimitKind);
            auto* const limit =
                AddNumber(GUI::IC_Value, DOP_MAXIMUM_TOK, 2, 20, model->m_oSettings.dopMaximum);
            limit->GetValueInputCtrl()->SetDecimalPlaces(1);
            EnableBy(dop, limit);
            InsertEmptyLineHalf();
            AddYesNo(ALLOW_2D_TOK, model->m_oSettings.allow2DPositions);
        }
    }

private:
    void ShowStates() override
    {
        // The base class goes first, so that the state set below for the quality line is the one
        // that remains.
        SettingsPageC::ShowStates();
        m_poQuality->SetCtrlState(StateIf(model().ChecksQuality()));
    }

    GUI::ComboLineCtrlC* m_poQuality = nullptr;
};

}  // namespace

QualityControlControllerC::QualityControlControllerC()
{
    AddDialog(0, new QualityControlDialogC(&model()), true);
}

// Without position limits the page has no line for 2D positions, so they are allowed here.
void QualityControlControllerC::SetFixedDefaults()
{
    if (!HasPositionLimits())
        model().m_oSettings.allow2DPositions = 1;
}

bool QualityControlModelC::LoadConfigData()
{
    const bool loaded = m_oQuality.Load(GetConfigSetProxy());
    m_bChecksQuality = AskConfigSet(CMD_ASK_REAL_TIME_MODE, GetConfigSetProxy(), RTM_None) != RTM_Reference;
    // Only for display: StoreConfigData skips m_oQuality in this case, so the choice kept in the
    // set is not lost.
    if (!m_bChecksQuality)
        m_oQuality.SetCQControl(ConfigGpsQualityControlC::CQ_Off);
    return loaded && m_oSettings.get(GetConfigSetProxy()) == RC_OK;
}

bool QualityControlModelC::StoreConfigData()
{
    // Other pages own the rest of the item.
    SettingsT position;
    // Reads the item afresh and replaces just the three fields of this page. Writing back
    // m_oSettings as a whole would undo what was changed elsewhere since loading.
    if (position.get(GetConfigSetProxy()) != RC_OK)
        return false;
    position.dopLimitKind = m_oSettings.dopLimitKind;
    position.dopMaximum = m_oSettings.dopMaximum;
    position.allow2DPositions = m_oSettings.allow2DPositions;
    // The quality is stored only after the position settings succeeded; for a reference station
    // they alone decide the result.
    return position.activate(GetConfigSetProxy()) == RC_OK &&
           (!m_bChecksQuality || m_oQuality.Store(GetConfigSetProxy()));
}

}  // namespace FWK

/*
 * Lets the user set the antenna of the instrument and its heights for standing and moving, on one
 * page that also serves the tandem antenna. The usage given to the model selects which settings
 * item is read and written. Choosing another antenna replaces both heights by its usual ones,
 * while loading a set keeps the stored heights. Before anything is stored, a conflict between
 * antenna and multipath filter has to be settled.
 */
#include "Receiver/FWK_ConfigAntenna.h"

#include "ReceiverLock.h"

#include "Framework/FWK_Messages.h"
#include "Receiver/FWK_AntennaComboLine.h"
#include "Settings/FWK_PageFactory.h"
#include "Settings/FWK_SettingsPage.h"
#include "Settings/FWK_TandemItem.h"

#include "CPI_Results.h"
#include "Tokens/Receiver.h"

namespace FWK {

using SettingsT = CCF::AntennaConfigC;

namespace {

// Adds only the usage, so that the tandem page has a type of its own for its factory.
class ConfigTandemAntennaControllerC : public ConfigAntennaControllerC {
public:
    ConfigTandemAntennaControllerC() : ConfigAntennaControllerC(AntennaMgtModelC::USAGE_TANDEM) {}
};

const SettingsPageFactoryC<ConfigAntennaControllerC, CTL_CONFIG_ANTENNA, CMD_CONFIG_ANTENNA, MENU_ANTENNA_TOK>
    s_page;
const TandemPageFactoryC<ConfigTandemAntennaControllerC, CMD_CONFIG_TANDEM_ANTENNA, MENU_TANDEM_ANTENNA_TOK,
                         MENU_TANDEM_ANTENNA_TOK>
    s_tandemCommand;

class ConfigAntennaDlgC : public SettingsPageC<ConfigAntennaModelC> {
public:
    explicit ConfigAntennaDlgC(ConfigAntennaModelC* model);

    AntennaPtrT GetAntenna() const { return m_poAntenna->GetAntenna(); }

private:
    void showAntenna();
    void showUsualHeights();
    void ShowStates() override;

    AntennaComboLineC* m_poAntenna;
    GUI::ComboLineCtrlC* m_poHeight;
    GUI::ComboLineCtrlC* m_poOffset;
    GUI::ComboLineCtrlC* m_poMovingHeight;
    /** The antenna to which the heights on the page belong. */
    AntennaPtrT m_spShown;
};

ConfigAntennaDlgC::ConfigAntennaDlgC(ConfigAntennaModelC* model)
    : SettingsPageC(model), m_poAntenna(new AntennaComboLineC(model->GetAntUsage()))
{
    constexpr double HIGHEST = 100;
    // The functions below keep this reference, so the settings must stay at their place in the
    // model as long as the page exists.
    SettingsT& settings = model->m_oSettings;
    SetTitleTok(model->GetAntUsage() == AntennaMgtModelC::USAGE_TANDEM ? MENU_TANDEM_ANTENNA_TOK
                                                                       : MENU_ANTENNA_TOK);
    SetHelpTok(ANTENNA_HELP_TOK);
    AddCtrl(m_poAntenna);
    AddField(
        [this, &settings] {
            m_poAntenna->SetConfigSetProxy(this->model().GetConfigSetProxy());
            m_poAntenna->SetAntenna(settings.antennaName);
            // Remembered while loading, so that showAntenna does not take the loaded antenna for a
            // new choice and overwrite the stored heights.
            m_spShown = GetAntenna();
        },
        [this, &settings] {
            // An empty field leaves the name in the settings as it was.
            if (GetAntenna())
                settings.antennaName = m_poAntenna->GetAntennaName();
        });
    // Taking an entry brings the usual heights even if it is the same antenna again. A mere change
    // of the field does so only when showAntenna finds a different one.
    When(GUI::BaseCtrlC::NTF_ENTRY_TAKEN, m_poAntenna, [this] { showUsualHeights(); });
    WhenChanged(m_poAntenna, [this] { showAntenna(); });
    InsertEmptyLine();
    m_poHeight = AddNumber(GUI::IC_Distance, STANDING_ANTENNA_HEIGHT_TOK, -HIGHEST, HIGHEST,
                           settings.defaultAntennaHeight);
    m_poOffset = AddLine(GUI::IC_Distance, VERTICAL_OFFSET_TOK);
    // The offset belongs to the antenna and is only shown here; ShowStates fills it.
    m_poOffset->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    InsertEmptyLineHalf();
    m_poMovingHeight = AddNumber(GUI::IC_Distance, MOVING_ANTENNA_HEIGHT_TOK, -HIGHEST, HIGHEST,
                                 settings.movingAntennaHeight);
    // Both are the height of one pole until auto points get another one, as in the survey.
    WhenChanged(m_poHeight, [this, &settings] {
        // With 2.0 for both in the settings, entering 1.8 as the standing height puts 1.8 into the
        // moving one as well. With 2.0 and 1.5 the moving height stays, and so it does once the
        // user has changed it.
        if (settings.movingAntennaHeight == settings.defaultAntennaHeight &&
            !m_poMovingHeight->GetChangedByUser())
            m_poMovingHeight->GetDistanceInputCtrl()->SetValueStd(
                m_poHeight->GetDistanceInputCtrl()->GetValueStd());
    });
}

/** In the list of antennas the user may have changed the chosen antenna, or deleted it; then another one has
 * taken its place. */
void ConfigAntennaDlgC::showAntenna()
{
    // The new antenna is stored in the same step, so the next change is compared with this one. An
    // emptied field keeps the heights.
    const AntennaPtrT before = std::exchange(m_spShown, GetAntenna());
    if (m_spShown && !m_spShown->isSameAntenna(before.ptr()))
        showUsualHeights();
    ShowStates();
}

void ConfigAntennaDlgC::showUsualHeights()
{
    if (GetAntenna()) {
        const float height = UsualAntennaHeight(m_poAntenna->GetAntennaName());
        m_poHeight->GetDistanceInputCtrl()->SetValueStd(height);
        m_poMovingHeight->GetDistanceInputCtrl()->SetValueStd(height);
    }
}

void ConfigAntennaDlgC::ShowStates()
{
    if (const AntennaPtrT antenna = GetAntenna())
        m_poOffset->GetDistanceInputCtrl()->SetValueStd(antenna->getAntennaInformation().verticalOffset);
    else
        m_poOffset->GetDistanceInputCtrl()->SetEmpty();
    // While the receiver is in use, antenna and standing height are locked. The moving height is
    // left open.
    if (IsReceiverInUse()) {
        m_poAntenna->SetCtrlState(GUI::BaseCtrlC::CS_Disabled);
        m_poHeight->SetCtrlState(GUI::BaseCtrlC::CS_Disabled);
    }
}

}  // namespace

ConfigAntennaControllerC::ConfigAntennaControllerC(ConfigAntennaModelC::UsageT usage)
    : ConfigModelPageC(new ConfigAntennaModelC(usage))
{
    AddDialog(0, new ConfigAntennaDlgC(&model()), true);
}

bool ConfigAntennaControllerC::Accept()
{
    const auto* const page = static_cast<ConfigAntennaDlgC*>(GetDialog(0));
    // The question about the filter comes first. If the user refuses, the page is not accepted and
    // the antenna is not stored.
    return AcceptsAntenna(page->GetAntenna(), model().GetConfigSetProxy()) && ConfigModelPageC::Accept();
}

bool ConfigAntennaModelC::LoadConfigData()
{
    return GetItem<CCF::TandemAntennaConfigC>(m_oSettings, m_eUsage == AntennaMgtModelC::USAGE_TANDEM,
                                              GetConfigSetProxy()) == RC_OK;
}

bool ConfigAntennaModelC::StoreConfigData()
{
    const bool done =
        ActivateItem<CCF::TandemAntennaConfigC>(m_oSettings, m_eUsage == AntennaMgtModelC::USAGE_TANDEM,
                                                GetConfigSetProxy()) == RC_OK;
    // The user is told here, so callers need only pass the result on.
    if (!done)
        ShowMessage(MsgDefC(MSG_ANTENNA_NOT_ACTIVATED));
    return done;
}

}  // namespace FWK

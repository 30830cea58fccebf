#include "Receiver/FWK_ConfigAntenna.h"

#include "ReceiverLock.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_Messages.h"
#include "Receiver/FWK_AntennaComboLine.h"
#include "Settings/FWK_SettingsPage.h"
#include "Settings/FWK_TandemItem.h"

#include "CPI_Results.h"
#include "Tokens/Receiver.h"

namespace FWK {

using SettingsT = CCF::AntennaConfigC;

namespace {

class ConfigTandemAntennaControllerC : public ConfigAntennaControllerC {
public:
    ConfigTandemAntennaControllerC() : ConfigAntennaControllerC(AntennaMgtModelC::USAGE_TANDEM) {}
};

const ControllerFactoryC<ConfigAntennaControllerC, CTL_CONFIG_ANTENNA> s_controller;
const ControllerCommandFactoryC<ConfigAntennaControllerC, CMD_CONFIG_ANTENNA, 1, MENU_ANTENNA_TOK,
                                MENU_ANTENNA_TOK>
    s_command;
const ControllerCommandFactoryC<ConfigTandemAntennaControllerC, CMD_CONFIG_TANDEM_ANTENNA, 1,
                                MENU_TANDEM_ANTENNA_TOK, MENU_TANDEM_ANTENNA_TOK>
    s_tandemCommand;

class ConfigAntennaDlgC : public OBS::CommandC, public SettingsPageC<ConfigAntennaModelC> {
public:
    explicit ConfigAntennaDlgC(ConfigAntennaModelC* model);

    void RefreshControls() override;

    AntennaPtrT GetAntenna() const { return m_poAntenna->GetAntenna(); }

private:
    void OnAntenna(unsigned short code, unsigned long);
    void showOffset();

    AntennaComboLineC* m_poAntenna;
    GUI::ComboLineCtrlC* m_poHeight;
    GUI::ComboLineCtrlC* m_poOffset;
    GUI::ComboLineCtrlC* m_poMovingHeight;
    OBS::ObserverC m_oObserver{this, &ConfigAntennaDlgC::OnAntenna};
};

ConfigAntennaDlgC::ConfigAntennaDlgC(ConfigAntennaModelC* model)
    : SettingsPageC(model), m_poAntenna(new AntennaComboLineC(model->GetAntUsage()))
{
    constexpr double HIGHEST = 100;
    SettingsT& settings = model->m_oSettings;
    SetTitleTok(model->GetAntUsage() == AntennaMgtModelC::USAGE_TANDEM ? MENU_TANDEM_ANTENNA_TOK
                                                                       : MENU_ANTENNA_TOK);
    AddCtrl(m_poAntenna);
    AddField([this] { m_poAntenna->SetAntenna(this->model().m_oSettings.antennaName); },
             [this] {
                 if (m_poAntenna->GetAntenna())
                     this->model().m_oSettings.antennaName = m_poAntenna->GetAntennaName();
             });
    m_oObserver.Attach(m_poAntenna->GetSubject());
    InsertEmptyLine();
    m_poHeight = AddNumber(GUI::IC_Distance, STANDING_ANTENNA_HEIGHT_TOK, -HIGHEST, HIGHEST,
                           settings.defaultAntennaHeight);
    m_poOffset = AddLine(GUI::IC_Distance, VERTICAL_OFFSET_TOK);
    m_poOffset->SetEmptyAllowed(true);
    m_poOffset->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
    InsertEmptyLineHalf();
    m_poMovingHeight = AddNumber(GUI::IC_Distance, MOVING_ANTENNA_HEIGHT_TOK, -HIGHEST, HIGHEST,
                                 settings.movingAntennaHeight);
}

void ConfigAntennaDlgC::RefreshControls()
{
    SettingsPageC::RefreshControls();
    showOffset();
    if (IsReceiverInUse()) {
        m_poAntenna->SetCtrlState(GUI::BaseCtrlC::CS_Disabled);
        m_poHeight->SetCtrlState(GUI::BaseCtrlC::CS_Disabled);
    }
}

void ConfigAntennaDlgC::OnAntenna(unsigned short code, unsigned long)
{
    if (code != GUI::BaseCtrlC::NTF_SELECTION_CHANGED)
        return;
    showOffset();
    if (GetAntenna()) {
        const float height = UsualAntennaHeight(m_poAntenna->GetAntennaName());
        m_poHeight->GetDistanceInputCtrl()->SetValueStd(height);
        m_poMovingHeight->GetDistanceInputCtrl()->SetValueStd(height);
    }
}

void ConfigAntennaDlgC::showOffset()
{
    if (const AntennaPtrT antenna = GetAntenna())
        m_poOffset->GetDistanceInputCtrl()->SetValueStd(antenna->getAntennaInformation().verticalOffset);
    else
        m_poOffset->GetDistanceInputCtrl()->SetEmpty();
}

}  // namespace

ConfigAntennaControllerC::ConfigAntennaControllerC(ConfigAntennaModelC::UsageT usage)
    : ConfigModelPageC(new ConfigAntennaModelC(usage))
{
    AddDialog(0, new ConfigAntennaDlgC(&model()), true);
}

void ConfigAntennaControllerC::OnF1Pressed()
{
    const auto* const page = static_cast<ConfigAntennaDlgC*>(GetDialog(0));
    if (AcceptsAntenna(page->GetAntenna(), model().GetConfigSetProxy()))
        ConfigModelPageC::OnF1Pressed();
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
    if (!done)
        ShowMessage(MsgDefC(MSG_ANTENNA_NOT_ACTIVATED));
    return done;
}

}  // namespace FWK

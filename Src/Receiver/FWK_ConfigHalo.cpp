#include "Receiver/FWK_ConfigHalo.h"

#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Interfaces/FWK_EditPortDeviceCtrl.h"
#include "Settings/FWK_SettingsPage.h"

#include "CPI_Results.h"
#include "Tokens/Receiver.h"

namespace FWK {

namespace {

const ControllerFactoryC<ConfigHaloAntennaControllerC, CTL_CONFIG_HALO> s_controller;

class ConfigHaloAntennaDlgC : public OBS::CommandC, public SettingsPageC<ConfigHaloAntennaModelC> {
public:
    explicit ConfigHaloAntennaDlgC(ConfigHaloAntennaModelC* model);

    void RefreshControls() override;

    /** False when the port cannot be used, which the user has been told. */
    bool ActivatePort() { return !isUsed() || m_oPort.ActivateSelectedPort(); }

private:
    bool isUsed() const { return m_poUse->GetComboBoxInputCtrl()->GetSelectedId() != 0; }
    void OnUse(unsigned short, unsigned long) { showStates(); }
    void showStates()
    {
        m_oPort.SetCtrlState(isUsed() ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_Disabled);
    }

    GUI::ComboLineCtrlC* m_poUse;
    EditPortDeviceCtrlC m_oPort;
    OBS::ObserverC m_oObserver{this, &ConfigHaloAntennaDlgC::OnUse};
};

ConfigHaloAntennaDlgC::ConfigHaloAntennaDlgC(ConfigHaloAntennaModelC* model)
    : SettingsPageC(model), m_poUse(AddYesNo(USE_HALO_TOK, &CCF::HaloAntennaConfigItemC::useDevice))
{
    SetTitleTok(HALO_TITLE_TOK);
    m_oObserver.Attach(m_poUse->GetSubject());
    InsertEmptyLineHalf();
    m_oPort.HideNotAvailableItems(true);
    m_oPort.EnableF5OnParent(DevicesModelC::DMC_Halo, true);
    m_oPort.EnableF4OnParent(DevicesModelC::DMC_Halo, true);
    m_oPort.SetInterfaceConfigID(EditPortDeviceCtrlC::IFC_HALO);
    m_oPort.SetPortType(EditPortDeviceCtrlC::PORTS_ORDINARY | EditPortDeviceCtrlC::PORTS_HALO);
    m_oPort.SetModel(model);
    m_oPort.AddToDialog(this);
    AddField([this] { m_oPort.SetPort(this->model().m_oSettings.port); },
             [this] { this->model().m_oSettings.port = static_cast<std::uint8_t>(m_oPort.GetPort()); });
}

void ConfigHaloAntennaDlgC::RefreshControls()
{
    SettingsPageC::RefreshControls();
    showStates();
}

}  // namespace

ConfigHaloAntennaControllerC::ConfigHaloAntennaControllerC()
{
    AddDialog(0, new ConfigHaloAntennaDlgC(&model()), true);
}

void ConfigHaloAntennaControllerC::OnF1Pressed()
{
    if (static_cast<ConfigHaloAntennaDlgC*>(GetDialog(0))->ActivatePort())
        ConfigModelPageC::OnF1Pressed();
}

bool ConfigHaloAntennaModelC::LoadConfigData()
{
    CCF::HaloAntennaConfigC item;
    if (item.get(GetConfigSetProxy()) != RC_OK)
        return false;
    if (!item.items.empty())
        m_oSettings = item.items.front();
    return true;
}

bool ConfigHaloAntennaModelC::StoreConfigData()
{
    CCF::HaloAntennaConfigC item;
    if (item.get(GetConfigSetProxy()) != RC_OK)
        return false;
    item.items.resize(std::max<std::size_t>(item.items.size(), 1));
    m_oSettings.configured = 1;
    item.items.front() = m_oSettings;
    return item.checkConsistency(GetConfigSetProxy()) == RC_OK && item.activate(GetConfigSetProxy()) == RC_OK;
}

}  // namespace FWK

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

class ConfigHaloAntennaDlgC : public SettingsPageC<ConfigHaloAntennaModelC> {
public:
    explicit ConfigHaloAntennaDlgC(ConfigHaloAntennaModelC* model)
        : SettingsPageC(model), m_poUse(AddYesNo(USE_HALO_TOK, model->m_oSettings.useDevice))
    {
        SetTitleTok(HALO_TITLE_TOK);
        InsertEmptyLineHalf();
        m_oPort.HideNotAvailableItems(true);
        m_oPort.EnableF5OnParent(DevicesModelC::DMC_Halo, true);
        m_oPort.EnableF4OnParent(DevicesModelC::DMC_Halo, true);
        m_oPort.SetInterfaceConfigID(EditPortDeviceCtrlC::IFC_HALO);
        m_oPort.SetPortType(EditPortDeviceCtrlC::PORTS_ORDINARY | EditPortDeviceCtrlC::PORTS_HALO);
        m_oPort.SetModel(model);
        m_oPort.AddToDialog(this);
        AddField([this, model] { m_oPort.SetPort(model->m_oSettings.port); },
                 [this, model] { model->m_oSettings.port = static_cast<std::uint8_t>(m_oPort.GetPort()); });
    }

    /** False when the port cannot be used, which the user has been told. */
    bool ActivatePort() { return !isUsed() || m_oPort.ActivateSelectedPort(); }

private:
    bool isUsed() const { return m_poUse->GetComboBoxInputCtrl()->GetSelectedId() != 0; }
    void ShowStates() override { m_oPort.SetCtrlState(StateIf(isUsed())); }

    GUI::ComboLineCtrlC* m_poUse;
    EditPortDeviceCtrlC m_oPort;
};

}  // namespace

ConfigHaloAntennaControllerC::ConfigHaloAntennaControllerC()
{
    AddDialog(0, new ConfigHaloAntennaDlgC(&model()), true);
}

bool ConfigHaloAntennaControllerC::Accept()
{
    return static_cast<ConfigHaloAntennaDlgC*>(GetDialog(0))->ActivatePort() && ConfigModelPageC::Accept();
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

/*
 * Lets the user switch the Halo device on or off and choose its port. The page edits a copy of the
 * first entry of the settings item, which the model loads and writes back. On accepting, the port
 * is activated before the settings are stored.
 */
#include "Receiver/FWK_ConfigHalo.h"

#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Interfaces/PortPage.h"

#include "CPI_Results.h"
#include "Tokens/Receiver.h"

namespace FWK {

namespace {

const PortPageFactoryC<ConfigHaloAntennaControllerC, CTL_CONFIG_HALO, EditPortDeviceCtrlC::IFC_HALO>
    s_controller;

class ConfigHaloAntennaDlgC : public PortPageC<ConfigHaloAntennaModelC> {
public:
    explicit ConfigHaloAntennaDlgC(ConfigHaloAntennaModelC* model) : PortPageC(model)
    {
        using ModelT = ConfigHaloAntennaModelC;
        SetTitleTok(HALO_TITLE_TOK);
        SetHelpTok(HALO_HELP_TOK);
        AddUse(
            USE_HALO_TOK, [](ModelT& halo) { return halo.m_oSettings.useDevice; },
            [](ModelT& halo, std::uint8_t use) { halo.m_oSettings.useDevice = use; });
        AddPort(
            EditPortDeviceCtrlC::IFC_HALO, DevicesModelC::DMC_Halo,
            EditPortDeviceCtrlC::PORTS_ORDINARY | EditPortDeviceCtrlC::PORTS_HALO,
            [](ModelT& halo) { return halo.m_oSettings.port; },
            [](ModelT& halo, unsigned int port) { halo.m_oSettings.port = static_cast<std::uint8_t>(port); });
    }
};

}  // namespace

ConfigHaloAntennaControllerC::ConfigHaloAntennaControllerC()
{
    AddDialog(0, new ConfigHaloAntennaDlgC(&model()), true);
}

bool ConfigHaloAntennaControllerC::Accept()
{
    // If the port cannot be activated, nothing is stored.
    return static_cast<ConfigHaloAntennaDlgC*>(GetDialog(0))->ActivatePort() && ConfigModelPageC::Accept();
}

bool ConfigHaloAntennaModelC::LoadConfigData()
{
    CCF::HaloAntennaConfigC item;
    if (item.get(GetConfigSetProxy()) != RC_OK)
        return false;
    // A set without entries is no failure: m_oSettings keeps the values it has.
    if (!item.items.empty())
        m_oSettings = item.items.front();
    return true;
}

bool ConfigHaloAntennaModelC::StoreConfigData()
{
    // The item is read afresh, so that entries after the first survive the storing.
    CCF::HaloAntennaConfigC item;
    if (item.get(GetConfigSetProxy()) != RC_OK)
        return false;
    // Makes room for the first entry without dropping others: 0 entries become 1, and 3 stay 3.
    item.items.resize(std::max<std::size_t>(item.items.size(), 1));
    m_oSettings.configured = 1;
    item.items.front() = m_oSettings;
    // An inconsistent item is not activated.
    return item.checkConsistency(GetConfigSetProxy()) == RC_OK && item.activate(GetConfigSetProxy()) == RC_OK;
}

}  // namespace FWK

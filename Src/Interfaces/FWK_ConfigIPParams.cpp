#include "Interfaces/PortPage.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"

#include "CCF_Items.h"
#include "Tokens/Interfaces.h"

namespace FWK {

using CCF::EthernetConfigC;

namespace {

/** The instrument's own address in its network. */
using ConfigIPParamsModelC = ItemModelC<EthernetConfigC>;

class ConfigIPParamsDlgC : public DevicePageC<ConfigIPParamsModelC> {
public:
    explicit ConfigIPParamsDlgC(ConfigIPParamsModelC* model) : DevicePageC(model)
    {
        SetTitleTok(IP_PARAMETERS_TITLE_TOK);
        SetHelpTok(IP_PARAMETERS_HELP_TOK);
        m_poAddress = add(P_IP_ADDRESS_TOK, &EthernetConfigC::ipAddress, 223);
        m_poMask = add(P_NETWORK_MASK_TOK, &EthernetConfigC::networkMask, 255);
        m_poGateway = add(P_GATEWAY_TOK, &EthernetConfigC::gateway, 223);
        SetFunctionKey(KEY_F5, DEFAULTS_KEY_TOK);
    }

    void OnF5Pressed() override
    {
        m_poAddress->SetIpBytes(192, 168, 0, 3);
        m_poMask->SetIpBytes(255, 255, 255, 0);
        m_poGateway->SetIpBytes(0, 0, 0, 0);
    }

private:
    GUI::EditIpCtrlC* add(unsigned short label, std::uint32_t EthernetConfigC::*field,
                          unsigned char firstByteMax)
    {
        return AddAddress(
                   label, [field](ConfigIPParamsModelC& model) { return model.m_oItem.*field; },
                   [field](ConfigIPParamsModelC& model, unsigned long address) {
                       model.m_oItem.*field = static_cast<std::uint32_t>(address);
                   },
                   firstByteMax)
            ->GetEditIpCtrl();
    }

    GUI::EditIpCtrlC* m_poAddress;
    GUI::EditIpCtrlC* m_poMask;
    GUI::EditIpCtrlC* m_poGateway;
};

class ConfigIPParamsControllerC : public ConfigModelPageC<ConfigIPParamsModelC> {
public:
    ConfigIPParamsControllerC() { AddDialog(0, new ConfigIPParamsDlgC(&model()), true); }
};

const ControllerFactoryC<ConfigIPParamsControllerC, CTL_CONFIG_IP_PARAMETERS> s_controller;
const ControllerCommandFactoryC<ConfigIPParamsControllerC, CMD_CONFIG_IP_PARAMETERS, 1,
                                IP_PARAMETERS_TITLE_TOK, IP_PARAMETERS_TITLE_TOK>
    s_command;

}  // namespace

}  // namespace FWK

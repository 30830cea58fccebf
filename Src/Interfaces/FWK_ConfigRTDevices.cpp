#include "Interfaces/FWK_ConfigRTDevices.h"

#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Refusal.h"
#include "Interfaces/FWK_ConfigLinkhubConnection.h"
#include "Interfaces/FWK_ConfigPhones.h"
#include "Interfaces/FWK_ConfigRS232.h"
#include "Interfaces/FWK_ConfigRadios.h"
#include "Settings/FWK_DeviceOnPort.h"

#include "CCF_Configurator.h"
#include "CMN_Accessor.h"
#include "CPI_Results.h"
#include "Tokens/common.h"

namespace FWK {

using namespace CCF::ITF;

namespace {

/** Null for a network port. */
DeviceProxyPtrT serialDeviceOn(unsigned int port, const CCF::ConfigSetProxyPtrT& set)
{
    const DeviceProxyPtrT device = DeviceOn(port, set);
    return dynamic_cast<RS232ProxyC*>(device.ptr()) ? device : DeviceProxyPtrT();
}

/** Null without corrections, and when they do not come from a device. */
DeviceProxyPtrT deviceOfCorrections(const CCF::ConfigSetProxyPtrT& set)
{
    ConfigRealTimeModeModelC mode;
    mode.SetConfigSetProxy(set);
    return mode.LoadConfigData() && mode.GetRealTimeMode() != RTM_None ? serialDeviceOn(mode.GetPort(), set)
                                                                       : DeviceProxyPtrT();
}

}  // namespace

DeviceProxyPtrT ConfigRTDeviceControllerC::device() const
{
    const auto set = static_cast<ConfigModelC*>(GetModel())->GetConfigSetProxy();
    return m_uiPort == NO_PORT ? deviceOfCorrections(set) : serialDeviceOn(m_uiPort, set);
}

void ConfigRTDeviceControllerC::OnControllerActivated()
{
    if (const DeviceProxyPtrT found = device())
        found->accept(*this);
    ConfigControllerC::OnControllerActivated();
}

void ConfigRTDeviceControllerC::OnActiveControllerClosed(long id, long code)
{
    DestroyController(id);
    Close(code);
}

void ConfigRTDeviceControllerC::show(GUI::DialogC* page) { AddDialog(0, page, true); }

void ConfigRTDeviceControllerC::show(ConfigControllerC* page)
{
    static_cast<ConfigModelC*>(page->GetModel())
        ->SetConfigSetProxy(static_cast<ConfigModelC*>(GetModel())->GetConfigSetProxy());
    AddController(0, page, true);
}

void ConfigRTDeviceControllerC::visitRS232(RS232ProxyC* device) { show(new RS232ConnConfigDlgC(device)); }

void ConfigRTDeviceControllerC::visitLinkhub(LinkhubProxyC* gateway)
{
    show(new LinkhubConnConfigDlgC(gateway, true));
}

void ConfigRTDeviceControllerC::visitRadio(RadioProxyC* radio) { show(new ConfigRadioChannelDlgC(radio)); }

void ConfigRTDeviceControllerC::visitSat3ASRadio(Sat3ASRadioProxyC* radio)
{
    show(new Sat3ASRxoTxoConfigRadioDlgC(radio));
}

void ConfigRTDeviceControllerC::visitSat2ASxRadio(Sat2ASxRadioProxyC* radio) { visitRadio(radio); }

void ConfigRTDeviceControllerC::visitSat2ASxeRadio(Sat2ASxeRadioProxyC* radio) { visitRadio(radio); }

void ConfigRTDeviceControllerC::visitPacCrestRadio(PacCrestRadioProxyC* radio) { visitRadio(radio); }

void ConfigRTDeviceControllerC::visitPacCrRFMRadio(PacCrRFMRadioProxyC* radio) { visitRadio(radio); }

void ConfigRTDeviceControllerC::visitArWestRadio(ArWestRadioProxyC* radio)
{
    show(new ArWestConfigRadioDlgC(radio));
}

void ConfigRTDeviceControllerC::visitLoonRadio(LoonProxyC* radio) { visitRadio(radio); }

void ConfigRTDeviceControllerC::visitEiderRadio(EiderProxyC* radio) { visitRadio(radio); }

void ConfigRTDeviceControllerC::visitSmewRadio(SmewRadioProxyC* radio) { visitRadio(radio); }

void ConfigRTDeviceControllerC::visitWIT2410Radio(WIT2410ProxyC* radio)
{
    show(new WIT2410ConfigRadioDlgC(radio));
}

void ConfigRTDeviceControllerC::visitPhone(PhoneProxyC* phone)
{
    show(new ConfInterfDeviceGsmControllerC(phone));
}

void ConfigRTDeviceControllerC::visitPhoneUS(PhoneUSProxyC* phone)
{
    show(new ConfInterfDeviceTdmaControllerC(phone));
}

void ConfigRTDeviceControllerC::visitPhoneCdma(PhoneCdmaProxyC* phone)
{
    show(new ConfInterfDeviceCdmaControllerC(phone));
}

template <ConfigRealTimeModeModelC::ReferenceNumberT reference>
DeviceProxyPtrT ConfigRefCtrlC<reference>::device() const
{
    const std::unique_ptr<GUI::ControllerC> page(
        ControllerFactoryContainerC::Instance()->CreateController(CTL_CONFIG_REAL_TIME));
    auto* const mode = page ? dynamic_cast<ConfigRealTimeModeModelC*>(page->GetModel()) : nullptr;
    if (!mode)
        return {};
    const auto set = static_cast<ConfigModelC*>(GetModel())->GetConfigSetProxy();
    mode->SetConfigSetProxy(set);
    mode->SetRefNo(reference);
    const bool isReference = mode->LoadConfigData() && mode->GetRealTimeMode() == RTM_Reference;
    return isReference ? serialDeviceOn(mode->GetPort(), set) : DeviceProxyPtrT();
}

template class ConfigRefCtrlC<ConfigRealTimeModeModelC::REFERENCE_1>;
template class ConfigRefCtrlC<ConfigRealTimeModeModelC::REFERENCE_2>;

template <class Controller>
bool ConfigRefExecuteTesterC<Controller>::CanExecute() const
{
    return (DefaultExecuteTesterC::CanExecute() && Controller().CanExecute()) ||
           Refuse(*this, MsgDefC(MSG_NOT_NOW));
}

template class ConfigRefExecuteTesterC<ConfigRef1CtrlC>;
template class ConfigRefExecuteTesterC<ConfigRef2CtrlC>;

bool ConfigRoverExecuteTesterC::CanExecute() const
{
    if (!DefaultExecuteTesterC::CanExecute())
        return false;
    const DeviceProxyPtrT device = deviceOfCorrections({});
    if (!device)
        return Refuse(*this, MsgDefC(GUI::MessageDialogC::MT_INFORMATION, 0, 0, NO_CORRECTIONS_IN_USE_TOK,
                                     GUI::MessageDialogC::MR_OK));
    const auto* const ports = CMN::CommonSystemAccessorC::getCommonConfigurator()->getInterfController();
    return ports->isPortAccessable(device->getPortNum()) ||
           Refuse(*this, MsgDefC(MSG_PORT_OF_DEVICE_BUSY, 0, device->getName()));
}

}  // namespace FWK

#include "Status/FWK_StatusNetwork.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_StatusController.h"

#include "CCF_Configurator.h"
#include "Tokens/Status.h"

namespace FWK {

namespace {

constexpr unsigned long PERIOD = 200;

const ControllerCommandFactoryC<StatusInternetControllerC, CMD_STATUS_INTERNET, 1, INTERNET_TITLE_TOK,
                                INTERNET_TITLE_TOK>
    s_internet;

bool IsOnline()
{
    const CSC::CommonStatusControllerC* const status = StatusController();
    return status && status->getOnlineFlags() & 1;
}

CCF::ITF::DeviceProxyPtrT DeviceOfPort(int netPort)
{
    auto* const configurator = CMN::CommonSystemAccessorC::getCommonConfigurator();
    return configurator ? configurator->getDeviceCollection()->getNetPortDevice(netPort) : nullptr;
}

}  // namespace

ConnectionPageC::ConnectionPageC(unsigned short title) : StatusPageC(title, PERIOD)
{
    SetHelpTok(INTERNET_STATUS_HELP_TOK);
}

void ConnectionPageC::AddDuration()
{
    m_poDuration = AddLine(P_DURATION_TOK, GUI::IC_Time);
    m_poDuration->GetTimeInputCtrl()->SetUnit(GUI::EditTimeCtrlC::UNIT_Elapsed);
}

void ConnectionPageC::AddTraffic()
{
    m_poReceived = AddLine(P_KBYTES_RECEIVED_TOK, GUI::IC_Integer);
    m_poSent = AddLine(P_KBYTES_SENT_TOK, GUI::IC_Integer);
}

void ConnectionPageC::ShowDuration(double days)
{
    m_poDuration->GetTimeInputCtrl()->SetValueStd(std::max(days, 0.0));
}

void ConnectionPageC::ShowTraffic(std::uint32_t received, std::uint32_t sent)
{
    constexpr std::uint32_t KILOBYTE = 1000;
    m_poReceived->GetIntegerInputCtrl()->SetLong(received / KILOBYTE);
    m_poSent->GetIntegerInputCtrl()->SetLong(sent / KILOBYTE);
}

// Internet

StatusInternetDlgC::StatusInternetDlgC(StatusInternetModelC* model) : ConnectionPageC(INTERNET_TITLE_TOK)
{
    SetModel(model);
    m_poOnline = AddLine(P_ONLINE_TOK);
    AddDuration();
    InsertEmptyLineHalf();
    m_poData = AddLine(P_DATA_TOK);
    AddTraffic();
}

void StatusInternetDlgC::RefreshControls()
{
    const CSC::CommonStatusControllerC* const controller = StatusController();
    BSS::NET::PPPStatusT status;
    const bool isThere = controller && controller->getPPPStatus(&status) == CPI::RC_OK;
    ShowText(m_poOnline, isThere ? YES_CHOICE_TOK : NO_CHOICE_TOK);
    if (isThere) {
        BSS::TIM::ModJulC now;
        now.setFromCurrentTime();
        BSS::TIM::ModJulC start(status.start);
        start.toTimeBase(now.getTimeBase());
        ShowDuration(now.getDays() - start.getDays());
        ShowTraffic(status.bytesReceived, status.bytesSent);
    } else {
        ShowNoDuration();
        ShowTraffic(0, 0);
    }
    const auto kind = static_cast<const StatusInternetModelC&>(*GetModel()).GetDataType();
    ShowText(m_poData, kind == StatusInternetModelC::TRANSMISSION_GPRS  ? DATA_KIND_2_TOK
                       : kind == StatusInternetModelC::TRANSMISSION_GSM ? DATA_KIND_1_TOK
                                                                        : NOT_AVAILABLE_TOK);
}

StatusInternetControllerC::StatusInternetControllerC()
    : StatusPageControllerC(new StatusInternetDlgC(new StatusInternetModelC))
{
}

// Network ports

StatusDeviceEthDlgC::StatusDeviceEthDlgC(StatusDeviceEthModelC* model)
    : ConnectionPageC(IsOnline() ? NET_PORT_ONLINE_TITLE_TOK : NET_PORT_OFFLINE_TITLE_TOK)
{
    SetModel(model);
    m_poName = AddLine(NAME_TOK);
    m_poIPPort = AddLine(P_IP_PORT_TOK, GUI::IC_Integer);
    m_poConnectedTo = AddLine(P_CONNECTED_TO_TOK);
    AddDuration();
    InsertEmptyLineHalf();
    AddTraffic();
}

void StatusDeviceEthDlgC::RefreshControls()
{
    constexpr unsigned short NAMES[] = {V_NET_1_TOK, V_NET_2_TOK, V_NET_3_TOK};
    const int port = static_cast<const StatusDeviceEthModelC&>(*GetModel()).GetNETPort();
    if (port < 0 || port >= static_cast<int>(std::size(NAMES)))
        return;
    // The system counts from 1.
    const CCF::ITF::DeviceProxyPtrT device = DeviceOfPort(port + 1);
    BSS::NET::PortStatus status;
    if (const CSC::CommonStatusControllerC* const controller = StatusController())
        controller->getNetPortStatus(port + 1, status);
    ShowText(m_poName, NAMES[port]);
    m_poIPPort->GetIntegerInputCtrl()->SetLong(status.socketPort);
    if (device && device->isConnected()) {
        ShowText(m_poConnectedTo, StringC(status.aszRemoteIPAdresses[0]));
        ShowDuration(BSS::TIM::ModJulC(status.connectionTime).getDays());
    } else {
        ShowText(m_poConnectedTo, V_NO_CONNECTION_TOK);
        ShowNoDuration();
    }
    ShowTraffic(status.bytesReceived, status.bytesSent);
}

namespace {

StatusDeviceEthModelC* ModelOf(StatusDeviceEthModelC::NETPortT port)
{
    auto* const model = new StatusDeviceEthModelC;
    model->SetNETPort(port);
    return model;
}

}  // namespace

StatusDeviceEthControllerC::StatusDeviceEthControllerC(StatusDeviceEthModelC::NETPortT port)
    : StatusPageControllerC(new StatusDeviceEthDlgC(ModelOf(port)))
{
}

}  // namespace FWK

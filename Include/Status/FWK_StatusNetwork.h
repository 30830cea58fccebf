#pragma once

#include "Status/FWK_StatusPage.h"

#include "BSS_Net.h"
#include "CCF_Gateways.h"
#include "GUI_Model.h"

namespace FWK {

/** A connection: how long it lasts and what went through it. */
class ConnectionPageC : public StatusPageC {
protected:
    explicit ConnectionPageC(unsigned short title);

    void AddDuration();
    void AddTraffic();
    /** In days. */
    void ShowDuration(double days);
    void ShowNoDuration() { ShowNothing(m_poDuration); }
    void ShowTraffic(std::uint32_t received, std::uint32_t sent);

private:
    GUI::ComboLineCtrlC* m_poDuration = nullptr;
    GUI::ComboLineCtrlC* m_poReceived = nullptr;
    GUI::ComboLineCtrlC* m_poSent = nullptr;
};

/** What the applications know of the internet connection beside the system. */
class StatusInternetModelC : public GUI::ModelC {
public:
    enum TransmissionT { TRANSMISSION_UNKNOWN = 0, TRANSMISSION_GSM = 1, TRANSMISSION_GPRS = 2 };

    UTL_FIELD(TransmissionT, DataType, TRANSMISSION_UNKNOWN)
};

/** The instrument's own way into the internet. */
class StatusInternetDlgC : public ConnectionPageC, public GUI::ModelHandlerC {
public:
    explicit StatusInternetDlgC(StatusInternetModelC* model);

    void RefreshControls() override;

private:
    GUI::ComboLineCtrlC* m_poOnline;
    GUI::ComboLineCtrlC* m_poData;
};

class StatusInternetControllerC : public StatusPageControllerC {
public:
    StatusInternetControllerC();
};

/** Chooses one of the network ports. */
class StatusDeviceEthModelC : public GUI::ModelC {
public:
    enum NETPortT { NET_1 = 0, NET_2 = 1, NET_3 = 2 };

    UTL_FIELD(NETPortT, NETPort, NET_1)
};

/** One of the network ports, and the host that it is connected to. */
class StatusDeviceEthDlgC : public ConnectionPageC, public GUI::ModelHandlerC {
public:
    explicit StatusDeviceEthDlgC(StatusDeviceEthModelC* model);

    void RefreshControls() override;

private:
    GUI::ComboLineCtrlC* m_poName;
    GUI::ComboLineCtrlC* m_poIPPort;
    GUI::ComboLineCtrlC* m_poConnectedTo;
};

class StatusDeviceEthControllerC : public StatusPageControllerC {
public:
    explicit StatusDeviceEthControllerC(StatusDeviceEthModelC::NETPortT port = StatusDeviceEthModelC::NET_1);
};

}  // namespace FWK

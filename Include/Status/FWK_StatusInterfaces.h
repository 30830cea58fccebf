#pragma once

#include "Status/FWK_StatusPage.h"

#include "GUI_List.h"
#include "OBS_Observer.h"

namespace FWK {

/** The Bluetooth ports with their devices, at most three. Those without a connection are grey. */
class StatusBluetoothDlgC : public OBS::CommandC, public StatusPageC {
public:
    StatusBluetoothDlgC();

    void RefreshControls() override;

private:
    void OnStatusChange(unsigned short, unsigned long) { RefreshControls(); }

    struct PortT {
        int port;
        std::array<GUI::ComboLineCtrlC*, 3> lines;
    };
    std::vector<PortT> m_vPorts;
    OBS::ObserverC m_oObserver;
};

using StatusBluetoothControllerC = StatusControllerOfC<StatusBluetoothDlgC>;

/** The ports that have a device. ENTER or F3 shows the state of one, F4 the texts that come in over it. */
class StatusInterfacesControllerC : public OBS::CommandC, public GUI::ControllerC {
public:
    StatusInterfacesControllerC();

    void OnInitController() override;
    void OnActiveControllerClosed(long id, long code) override;
    void OnF1Pressed() override { Close(EC_KEY_CONT); }
    void OnF3Pressed() override;
    void OnF4Pressed() override;

private:
    void OnListEvent(unsigned short event, unsigned long);
    void ShowKeys();

    GUI::ListMultiColCtrlC* m_poPorts = nullptr;
    OBS::ObserverC m_oList;
};

}  // namespace FWK

#pragma once

#include "CCF_Devices.h"
#include "GUI_FunctionKey.h"
#include "GUI_Timer.h"
#include "OBS_Observer.h"

namespace FWK {

/**
 * The connection over which corrections come: of a phone, a gateway or a network port. A function key of a
 * page connects and hangs up. Others need no key: what connects by itself does so while the receiver stands
 * still, a network port that waits as a server listens as long as the page is there, and a phone in the
 * internet stays there. When such a connection breaks, it is made again.
 */
class ConnectGsmC : public OBS::CommandC {
public:
    enum GCM_GsmConnectModeT {
        /** Devices that connect by themselves do so. */
        GCM_Auto = 0,
        /** All devices have the key. */
        GCM_Manual = 1
    };

    ConnectGsmC();
    ConnectGsmC(const ConnectGsmC&) = delete;
    ConnectGsmC& operator=(const ConnectGsmC&) = delete;
    /** Hangs up what connected by itself. */
    ~ConnectGsmC() override;

    /** The port of the real-time settings; none while they are off. */
    void UseRealTimeConfigForPort();
    void SetPort(unsigned int port);

    /** The key of the page shows what it would do now. The page calls Connect or Disconnect; null lets go. */
    void SetControledFk(FncKeys key, GUI::FunctionKeyEventI* page);

    /** Both answer 0 when it has begun, RC_FATAL without a device. Connect tells the user why it cannot. */
    long Connect();
    long Disconnect();
    bool IsConnected() const;
    /** It connects or is connected. */
    bool IsBusy() const;

    GCM_GsmConnectModeT GetAutoConnectMode() const { return m_eMode; }
    /** A connection that the device made by itself ends when the mode changes. */
    void SetAutoConnectMode(GCM_GsmConnectModeT mode);

protected:
    /** The connection or its device has changed. */
    virtual void OnStatusChanged() {}

private:
    /** Who begins and ends the connection. */
    enum GuideT { NOBODY, USER, POINT, PAGE, INTERNET };
    GuideT guide() const;
    void useDevice(const CCF::ITF::DeviceProxyPtrT& device);
    /** From now on it is made again when it breaks. */
    void connectByItself();
    /** What the user has not connected. */
    void hangUpByItself();
    void updateKey();
    void OnDeviceStatus(unsigned short, unsigned long);
    void OnStaticMode(unsigned short, unsigned long isStatic);
    void OnPauseEnded(unsigned short, unsigned long);

    CCF::ITF::DeviceProxyPtrT m_spDevice;
    GCM_GsmConnectModeT m_eMode = GCM_Auto;
    FncKeys m_eKey = KEY_SHIFT_F3;
    GUI::FunctionKeyEventI* m_poPage = nullptr;
    bool m_bKept = false;
    /** The device did not answer the last time. */
    bool m_bSilent = false;
    GUI::TimerC m_oPause;
    OBS::ObserverListC m_oObservers;
};

}  // namespace FWK

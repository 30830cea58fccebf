#pragma once

#include "CCF_Devices.h"
#include "GUI_FunctionKey.h"
#include "GUI_Timer.h"
#include "OBS_Observer.h"

namespace FWK {

/**
 * The connection over which corrections come, by a phone, a gateway or a network port. Usually the user
 * connects and hangs up with a function key of the page. Other connections are made without the key, and
 * again when they break: a device with automatic connection connects while a point is measured, a network
 * port that is a server listens as long as the page is open, and a phone with access to the internet stays
 * there.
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

    /** Shows on this key of the page what it would do now. The page calls Connect or Disconnect when the key
     * is pressed. Null: no page has such a key any more. */
    void SetControledFk(FncKeys key, GUI::FunctionKeyEventI* page);

    /** Both answer 0 when connecting or hanging up has begun, RC_FATAL without a device. Connect tells the
     * user why it cannot. */
    long Connect();
    long Disconnect();
    bool IsConnected() const;
    /** Whether the device connects or is connected. */
    bool IsBusy() const;

    GCM_GsmConnectModeT GetAutoConnectMode() const { return m_eMode; }
    /** A connection that the device made by itself ends when the mode changes. */
    void SetAutoConnectMode(GCM_GsmConnectModeT mode);

protected:
    /** The connection or its device has changed. */
    virtual void OnStatusChanged() {}

private:
    /** Who begins and ends the connection: the user, the measurement of a point, the open page, or the phone
     * in the internet. */
    enum GuideT { NOBODY, USER, POINT, PAGE, INTERNET };
    GuideT guide() const;
    void useDevice(const CCF::ITF::DeviceProxyPtrT& device);
    /** Connects without the key. From now on the connection is made again when it breaks. */
    void connectByItself();
    /** Hangs up what a measurement or the open page has connected. */
    void hangUpByItself();
    void updateKey();
    void OnDeviceStatus(unsigned short, unsigned long);
    void OnStaticMode(unsigned short, unsigned long isStatic);
    void OnPauseEnded(unsigned short, unsigned long);

    CCF::ITF::DeviceProxyPtrT m_spDevice;
    GCM_GsmConnectModeT m_eMode = GCM_Auto;
    FncKeys m_eKey = KEY_SHIFT_F3;
    GUI::FunctionKeyEventI* m_poPage = nullptr;
    /** The connection is made again when it breaks. */
    bool m_bKept = false;
    /** The device did not answer the last time. */
    bool m_bSilent = false;
    /** A point was measured without the connection, and the user has heard of the key. */
    bool m_bIsToldToConnect = false;
    GUI::TimerC m_oPause;
    OBS::ObserverListC m_oObservers;
};

}  // namespace FWK

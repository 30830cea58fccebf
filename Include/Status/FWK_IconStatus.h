#pragma once

#include "GUI_Desktop.h"
#include "GUI_Timer.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "OBS_Observer.h"
#include "Settings/FWK_RealTimeModel.h"

namespace FWK {

/**
 * Keeps the icons of the status bar in step with the instrument, each as a word of bits:
 *
 *   position       0x8001 single or float, 0x8002 code, 0x8003 fixed, 0x8000 none
 *   visible        bits 0 to 7 satellites above the horizon
 *   used           bits 10 to 13 what is counted, UsedModeT;
 *                  of a system: bits 0 to 5 all satellites, 6 to 9 those of the system;
 *                  of a signal: bits 0 to 5 those with L1 or L5, 6 to 9 those with L2
 *   real time      bits 0 to 2 kind of device, 8 to 10 direction, changing with each correction,
 *                  11 online, 12 to 14 how far the connection is: 4 is connected
 *   logging        bit 0 standing, 1 moving, 8 to 11 automatic points, 12 raw data
 *   Bluetooth      bits 0 to 2 waiting ports, 4 to 6 connected ones, 7 any of these
 *   lines, areas   bits 0 to 7 open lines, 8 to 15 open areas
 *   memory         how full the device of the job is: 1 to 9 internal memory, 11 to 17 card,
 *                  100 more while it is held
 *   quick code     1 to 6 by digits, on or off; 0 without
 */
class CommonIconStatusC : public OBS::CommandC {
public:
    /** What the icon of the used satellites tells beside their number. */
    enum UsedModeT {
        USED_L1 = 1,
        USED_L2 = 2,
        USED_L5 = 3,
        USED_GPS = 7,
        USED_GLONASS = 8,
        USED_GALILEO = 9
    };
    enum LinkT { LINK_NONE = 0, LINK_PHONE = 1, LINK_RADIO = 2, LINK_CABLE = 3, LINK_SATELLITES = 5 };
    static constexpr unsigned long REAL_TIME_ONLINE = 0x0800;
    static constexpr unsigned long LOGGING_MOVING = 0x02;
    static constexpr unsigned long LOGGING_RAW_DATA = 0x1000;

    /** Made on first use. */
    static CommonIconStatusC* Instance();
    static void Cleanup();

    /** Brings every icon up to date. */
    CommonIconStatusC();

    /** While the icons of the receiver are disabled, they show no value. */
    void DisableGPSIconsUpdate(bool disable);
    bool IsConnectedToNet() const;

    void CheckVisibleSatellites() const;
    void CheckUsedSatellites() const;
    void CheckLinesAreas() const;
    void CheckPCCards() const;
    void CheckQuickCoding() const;
    void CheckInstrumentSelection() const;
    void CheckBluetooth();
    /** Reads the kind and mode of the link that the configuration wants. */
    void GetDevice();

    // What the instrument reports

    /** Event 3, data: class and subclass of the position. */
    void OnGPSIcon1Changed(unsigned short event, unsigned long data);
    void OnGPSIcon2Changed(unsigned short, unsigned long);
    void OnGPSIcon3Changed(unsigned short, unsigned long);
    /** Event: RealTimeModeT as the receiver has it, 0 none; with data 0 the configuration is asked. */
    void OnGPSIcon4Changed(unsigned short mode, unsigned long data);
    /** Event 1: the antenna stands still. */
    void OnGPSIcon5Changed(unsigned short isStatic, unsigned long);
    void OnRawDataLogging(unsigned short, unsigned long);
    /** Event: number of what began to store points by itself, 3 when it ended. */
    void OnAutoLogging(unsigned short event, unsigned long);
    void OnGsmStatusChange(unsigned short port, unsigned long state);
    void OnLinkhubStateChanged(unsigned short state, unsigned long port);
    void OnTCPIPStatus(unsigned short port, unsigned long isUp);
    void OnOnlineStatusChanged(unsigned short, unsigned long data);
    void OnConfigChanged(unsigned short record, unsigned long item);
    void OnMeasJobChange(unsigned short event, unsigned long);
    void OnPCCardChanges(unsigned short, unsigned long) { CheckPCCards(); }
    void OnPCCardAccessStatus(unsigned short isHeld, unsigned long);
    void OnIcon7Changed(unsigned short, unsigned long) { CheckLinesAreas(); }
    /** Shows the progress while a phone or gateway connects. */
    virtual void OnTimerChange(unsigned short, unsigned long);

private:
    void AttachReceiver();
    void AttachDevices();

    void ShowLink();
    /** Whether the corrections come over this port. */
    bool IsRealTimePort(unsigned long port) const;
    void StartProgress();
    void StopProgress();
    void SetConnected(bool connected);

    bool m_bGpsDisabled = false;
    /** 0 none, 1 rover, 2 reference station. */
    unsigned short m_unRealTimeMode = 0;
    LinkT m_eLink = LINK_NONE;
    /** Changes with each correction. */
    bool m_bPhase = false;
    unsigned short m_unProgress = 0;
    bool m_bTcpIp = false;
    GUI::TimerC m_oProgressTimer;
    AppSystemInfoC::eDevicesT m_eJobDevice = AppSystemInfoC::MEM_None;
    bool m_bCardReleased = true;
    OBS::ObserverListC m_oObservers;
};

/** Changes what the icon of the used satellites shows beside their number: those of the next system, or those
 * on the next signal. */
void SwitchDispSatUsed();

}  // namespace FWK

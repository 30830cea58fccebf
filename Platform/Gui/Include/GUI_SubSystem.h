#pragma once

#include "BSS_Task.h"
#include "GUI_FunctionKey.h"

namespace GUI {

/** SP_TPS: total station; SP_GPS: satellite receiver; SP_LIBRARY: there is no host, and this library is the
 * whole system. */
enum SensorPlatformT { SP_TPS = 0, SP_GPS = 1, SP_LIBRARY = 2 };

/** Looks into what the user has pressed and no handler has taken yet. */
class MessageStateC {
public:
    bool IsFunctionKeyPending(FncKeys key) const;
    bool IsSpecialKeyPending(FixKeys key) const;
};

/** The instrument's switch. */
class StopFirmwareI {
public:
    virtual ~StopFirmwareI() = default;
    /** 0 = power off. */
    virtual unsigned char Stop(long mode) = 0;
    virtual void Restart() = 0;
    virtual void EnableDebugMode(bool enable) = 0;
};

/**
 * The user interface and its loop. On SP_LIBRARY `start` runs the loop until `stop`; else the host calls
 * RunLoop once all tasks have started. The loop may be ended from any thread.
 */
class SubSystemC : public BSS::TSK::TaskC {
public:
    static SubSystemC* Instance();

    SubSystemC();
    ~SubSystemC() override;

    void start(BSS::TSK::StartModeT mode) override;
    void stop(BSS::TSK::StopModeT mode) override;

    static SensorPlatformT GetPlatform();
    /** May be called before any task exists. */
    static void SetPlatform(SensorPlatformT platform);

    static void RunLoop();
    static void EndLoop();

    static bool IsInEditMode();
    /** Whether the user wants to end what is going on, by ESC or by switching the instrument off. */
    static bool ESCPending();
    static void RemoveAllPendingESC();
    static MessageStateC GetMessageState() { return {}; }

    /** Null on a host that cannot be switched off. */
    static StopFirmwareI* GetStopFirmwareHandler();
    static void SetStopFirmwareHandler(StopFirmwareI* handler);

    static void CmdReceiveThreadProc() {}
};

}  // namespace GUI

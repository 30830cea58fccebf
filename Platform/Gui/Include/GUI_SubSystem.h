#pragma once

#include "BSS_Task.h"
#include "GUI_FunctionKey.h"

namespace GUI {

/** SP_TPS total station, SP_GPS satellite receiver, SP_LIBRARY the start that the library drives alone. */
enum SensorPlatformT { SP_TPS = 0, SP_GPS = 1, SP_LIBRARY = 2 };

/** Looks into what the user has pressed and nobody has handled yet. */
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
 * The user interface and its loop. On platform 2 `start` runs the loop until `stop`; on the others the host
 * runs it once all tasks have started. The loop may be ended from any thread.
 */
class SubSystemC : public BSS::TSK::TaskC {
public:
    static SubSystemC* Instance();

    SubSystemC();
    ~SubSystemC() override;

    void start(BSS::TSK::StartModeT mode) override;
    void stop(BSS::TSK::StopModeT mode) override;

    static SensorPlatformT GetPlatform();
    /** Valid before any task exists. */
    static void SetPlatform(SensorPlatformT platform);

    static void RunLoop();
    static void EndLoop();

    static bool IsInEditMode();
    /** The user wants to end what is going on, with ESC or with the whole instrument. */
    static bool ESCPending();
    static void RemoveAllPendingESC();
    static MessageStateC GetMessageState() { return {}; }

    /** Null on a plain host. */
    static StopFirmwareI* GetStopFirmwareHandler();
    static void SetStopFirmwareHandler(StopFirmwareI* handler);

    static void CmdReceiveThreadProc() {}
};

}  // namespace GUI

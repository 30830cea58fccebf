/*
 * Ties the task that carries the user interface to the event loop. On SP_LIBRARY start runs the
 * loop itself and comes back when the loop has ended; on other platforms it merely starts the
 * task. The queries for pending keys look into the queue of the same loop.
 */
#include "GUI_SubSystem.h"

#include "GUI_Dialog.h"
#include "Loop.h"
#include "Stage.h"
#include "UTL_Replaceable.h"

namespace GUI {

namespace {

SensorPlatformT s_platform = SP_GPS;
SubSystemC* s_instance = nullptr;
UTL::ReplaceableC<StopFirmwareI*> s_stopHandler;

}  // namespace

SubSystemC::SubSystemC() { s_instance = this; }

SubSystemC::~SubSystemC()
{
    // A newer object may have registered itself since; its entry must outlive this one.
    if (s_instance == this)
        s_instance = nullptr;
}

SubSystemC* SubSystemC::Instance()
{
    // On SP_LIBRARY there is no task tree that would make a subsystem.
    static SubSystemC s_plain;
    return s_instance ? s_instance : &s_plain;
}

void SubSystemC::start(BSS::TSK::StartModeT mode)
{
    TaskC::start(mode);
    if (s_platform != SP_LIBRARY)
        return;
    // Blocks until stop has called EndLoop. That is why stop leaves TaskC::stop alone on this
    // platform: it follows here, once the loop no longer runs.
    RunLoop();
    TaskC::stop(BSS::TSK::STOP_NORMAL);
    LoopC::instance().forget();
}

void SubSystemC::stop(BSS::TSK::StopModeT mode)
{
    if (s_platform == SP_LIBRARY)
        EndLoop();
    else
        TaskC::stop(mode);
}

SensorPlatformT SubSystemC::GetPlatform() { return s_platform; }

void SubSystemC::SetPlatform(SensorPlatformT platform) { s_platform = platform; }

void SubSystemC::RunLoop() { LoopC::instance().run(); }

void SubSystemC::EndLoop() { LoopC::instance().end(); }

bool SubSystemC::IsInEditMode()
{
    DialogC* const page = StageC::instance().active().page;
    return page && page->editing();
}

bool SubSystemC::ESCPending()
{
    // An ending loop counts as ESC, so work that polls for the key gives way then too.
    LoopC& loop = LoopC::instance();
    return loop.isPending(InputEventC::KEY, KEYCODE_ESC) || loop.isEnding();
}

void SubSystemC::RemoveAllPendingESC() { LoopC::instance().drop(InputEventC::KEY, KEYCODE_ESC); }

StopFirmwareI* SubSystemC::GetStopFirmwareHandler() { return s_stopHandler.Get(); }

void SubSystemC::SetStopFirmwareHandler(StopFirmwareI* handler)
{
    s_stopHandler.Set(handler, __builtin_return_address(0));
}

bool MessageStateC::IsFunctionKeyPending(FncKeys key) const
{
    return LoopC::instance().isPending(InputEventC::FUNCTION_KEY, key);
}

bool MessageStateC::IsSpecialKeyPending(FixKeys key) const
{
    return LoopC::instance().isPending(InputEventC::FIX_KEY, key);
}

}  // namespace GUI

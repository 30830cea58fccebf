/*
 * Takes a snapshot of the simulated instrument for the status bar. A GNSS instrument, or one with
 * tandem activated, reports the receiver's solution and the age of its corrections; otherwise the
 * target of the total station decides, and the receiver's fields keep their defaults. Memory,
 * battery and time are read in both cases.
 */
#include "Status.h"

#include "BSS_Time.h"
#include "Framework/FWK_SensorManager.h"
#include "SIM_Instrument.h"
#include "SIM_Memory.h"
#include "SIM_Power.h"
#include "SIM_Receiver.h"
#include "SIM_TotalStation.h"
#include "Tokens/Status.h"

namespace {

void readReceiver(const SIM::ReceiverC& receiver, const SIM::CorrectionsC& corrections, StatusT& status)
{
    // Indexed by the solution, so the order must match the values of SIM::SolutionT, and a new
    // solution needs its name here.
    constexpr unsigned short NAMES[] = {BAR_NONE_TOK, BAR_SINGLE_TOK, BAR_CODE_TOK, BAR_FLOAT_TOK,
                                        BAR_FIX_TOK};
    const SIM::EpochT* const epoch = receiver.find(receiver.lastHandle());
    const SIM::SolutionT solution = epoch ? epoch->solution : SIM::SOLUTION_NONE;
    status.solution = StringC(0, NAMES[solution]);
    status.good = solution == SIM::SOLUTION_FIXED;
    status.hasReceiver = true;
    // Milliseconds become seconds, 2500 giving 2.5; without a station the age stays at -1.
    if (corrections.station())
        status.age = static_cast<double>(corrections.age(receiver.lastTime())) / 1000;
}

}  // namespace

StatusT readStatus()
{
    SIM::InstrumentC& instrument = SIM::InstrumentC::Instance();
    StatusT status;
    if (instrument.platform() == SIM::PLATFORM_GNSS || FWK::SensorManagerC::IsTandemActivated()) {
        readReceiver(instrument.receiver(), instrument.receiver().corrections(), status);
    } else {
        status.good = instrument.totalStation().hasTarget();
        status.solution = StringC(0, status.good ? BAR_TARGET_TOK : BAR_NONE_TOK);
    }
    // A device that is absent or has size 0 gives -1, the sign for no memory.
    const auto freePercent = [&memory = instrument.memory()](int device) {
        return memory.isPresent(device) && memory.size(device) > 0 ? memory.freePercent(device) : -1;
    };
    status.card = freePercent(BSS::HAL::MEM_CARD);
    status.internalMemory = freePercent(BSS::HAL::MEM_INTERNAL);
    const SIM::PowerC& power = instrument.power();
    status.battery = power.batteries()[static_cast<size_t>(power.active())].charge;
    BSS::TIM::YmdhmsC now;
    now.getCurrentTime();
    status.time = StringC().Format("%02d:%02d", now.getHour(), now.getMinute());
    return status;
}

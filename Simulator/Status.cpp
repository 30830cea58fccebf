#include "Status.h"

#include "BSS_Time.h"
#include "SIM_Instrument.h"
#include "SIM_Memory.h"
#include "SIM_Power.h"
#include "SIM_Receiver.h"

namespace {

constexpr int CARD = 1;

const char* nameOf(SIM::SolutionT solution)
{
    constexpr const char* NAMES[] = {"No position", "Navigated", "Code", "Float", "Fix"};
    return NAMES[solution];
}

void readReceiver(SIM::ReceiverC& receiver, StatusT& status)
{
    const SIM::EpochT* const epoch = receiver.find(receiver.lastHandle());
    const SIM::SolutionT solution = epoch ? epoch->solution : SIM::SOLUTION_NONE;
    status.solution = nameOf(solution);
    status.good = solution == SIM::SOLUTION_FIXED;
    status.satellites = epoch ? static_cast<int>(epoch->used.size()) : 0;
    if (receiver.corrections().station())
        status.age = static_cast<double>(receiver.corrections().age(receiver.lastTime())) / 1000;
}

}  // namespace

StatusT readStatus()
{
    SIM::InstrumentC& instrument = SIM::InstrumentC::Instance();
    StatusT status;
    readReceiver(instrument.receiver(), status);
    status.card = instrument.memory().isPresent(CARD);
    if (status.card)
        status.memory =
            static_cast<int>(instrument.memory().free(CARD) * 100 / instrument.memory().size(CARD));
    const SIM::PowerC& power = instrument.power();
    status.battery = power.batteries()[static_cast<size_t>(power.active())].charge;
    BSS::TIM::YmdhmsC now;
    now.getCurrentTime();
    status.time = StringC().Format("%02d:%02d", now.getHour(), now.getMinute());
    return status;
}

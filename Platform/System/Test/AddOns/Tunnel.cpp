#include "LOD_Apps.h"
#include "UTL_Clock.h"

/** An add-on application as others make it. */
namespace {

LOD::APP::DescriptionT description()
{
    LOD::APP::DescriptionT description;
    description.id = 14051;
    description.displayName = "Tunnel";
    description.version = LOD::APP::VersionC(1, 20);
    return description;
}

int s_lStarts = 0;

/** Cancels its call when it goes. */
struct AlarmT {
    UTL::CallQueueC::IdT call = UTL::CallQueueC::PostAt(UTL::ClockC::Ticks() + 2000, [] { ++s_lStarts; });
    ~AlarmT() { UTL::CallQueueC::Cancel(call); }
};

const LOD::APP::RegistrationC s_registration(description());

}  // namespace

extern "C" long Start14051(unsigned long id, unsigned long argument, unsigned long* result)
{
    *result = id + argument + s_lStarts++;
    // Nobody waits for it: the library may be gone by then.
    UTL::CallQueueC::PostAt(UTL::ClockC::Ticks() + 1000,
                            [alarm = std::make_shared<AlarmT>()] { ++s_lStarts; });
    return 0;
}

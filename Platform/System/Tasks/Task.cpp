#include "BSS_Task.h"

#include "UTL_Clock.h"

#include <map>
#include <ranges>
#include <thread>

namespace BSS::TSK {

void SysComponentContainerC::addChild(SysComponentC* child) { m_aChildren.push_back(child); }

void SysComponentContainerC::init(StartModeT mode)
{
    for (SysComponentC* child : m_aChildren)
        child->init(mode);
}

void SysComponentContainerC::start(StartModeT mode)
{
    for (SysComponentC* child : m_aChildren)
        child->start(mode);
}

void SysComponentContainerC::stop(StopModeT mode)
{
    for (SysComponentC* child : m_aChildren | std::views::reverse)
        child->stop(mode);
}

void SysComponentContainerC::cleanup(StopModeT mode)
{
    for (SysComponentC* child : m_aChildren | std::views::reverse)
        child->cleanup(mode);
}

void TaskC::delay(unsigned long ms)
{
    if (!UTL::ClockC::IsHeld())
        std::this_thread::sleep_for(std::chrono::milliseconds(ms));
}

/** The listeners in the order in which they connected. Posted events share this object, so it may outlive the
 * subject. */
struct SubjectC::ListenersT {
    using IdT = unsigned long;
    using MapT = std::map<IdT, std::shared_ptr<const FunctionT>>;

    std::mutex mutex;
    MapT functions;
    IdT last = 0;

    /** The next listener after `id` that was connected when the event was notified: those up to `end`
     * were. */
    std::shared_ptr<const FunctionT> next(IdT& id, IdT end)
    {
        std::lock_guard lock(mutex);
        auto place = functions.upper_bound(id);
        if (place == functions.end() || place->first > end)
            return nullptr;
        id = place->first;
        return place->second;
    }

    // What a function holds may itself disconnect when it goes, so functions are destroyed outside the lock.

    void remove(IdT id)
    {
        MapT::node_type removed;
        std::lock_guard lock(mutex);
        removed = functions.extract(id);
    }

    void removeAll()
    {
        MapT removed;
        std::lock_guard lock(mutex);
        removed.swap(functions);
    }
};

SubjectC::SubjectC() : m_poListeners(std::make_shared<ListenersT>()) {}

SubjectC::~SubjectC() { m_poListeners->removeAll(); }

void SubjectC::notify(unsigned short event, unsigned long data)
{
    ListenersT::IdT end = 0;
    {
        std::lock_guard lock(m_poListeners->mutex);
        if (m_poListeners->functions.empty())
            return;
        end = m_poListeners->last;
    }
    UTL::CallQueueC::Post([listeners = m_poListeners, end, event, data] {
        ListenersT::IdT id = 0;
        while (std::shared_ptr<const FunctionT> function = listeners->next(id, end))
            (*function)(event, data);
    });
}

ConnectionT SubjectC::connect(FunctionT function)
{
    std::lock_guard lock(m_poListeners->mutex);
    const ListenersT::IdT id = ++m_poListeners->last;
    m_poListeners->functions.emplace(id, std::make_shared<const FunctionT>(std::move(function)));
    // Nobody uses the pointer itself: the function below runs when its last copy is gone.
    return ConnectionT(this, [listeners = std::weak_ptr(m_poListeners), id](void*) {
        if (auto alive = listeners.lock())
            alive->remove(id);
    });
}

}  // namespace BSS::TSK

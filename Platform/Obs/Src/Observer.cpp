/*
 * Carries notifications from subjects to handlers through slots that the subject's list and the
 * observer share. Notify calls the immediate slots at once and leaves the others to Later, while
 * NotifySync calls both kinds before it returns. Detaching only marks the slot; the list drops it
 * at the next Attach.
 */
#include "OBS_Observer.h"

#include <algorithm>

namespace OBS {

CommandC::CommandC() : m_spLife(std::make_shared<char>()) {}

SubjectC::SubjectC() : m_spSlots(std::make_shared<SlotsT>()) {}

void SubjectC::Attach(std::shared_ptr<SlotC> slot)
{
    std::erase_if(*m_spSlots, [](const auto& old) { return !old->attached || old->target.expired(); });
    m_spSlots->push_back(std::move(slot));
}

void SubjectC::Attach(const HandlerC& handler, std::weak_ptr<void> life)
{
    Attach(std::make_shared<SlotC>(SlotC{handler, std::move(life)}));
}

bool SubjectC::IsAttached(const std::shared_ptr<SlotC>& slot) const
{
    return std::find(m_spSlots->begin(), m_spSlots->end(), slot) != m_spSlots->end();
}

void SubjectC::call(const std::weak_ptr<SlotsT>& list, unsigned short code, unsigned long data,
                    bool immediate)
{
    // Put-off calls hold the list weakly: when the subject has been destroyed before they run,
    // there is nothing to lock and nobody is called.
    const std::shared_ptr<SlotsT> slots = list.lock();
    if (!slots)
        return;
    // A copy is walked, because a handler may attach to this subject or destroy it, which would
    // change the list during the loop.
    const SlotsT present = *slots;
    for (const auto& slot : present)
        if (slot->immediate == immediate)
            slot->call(code, data);
}

void SubjectC::Notify(unsigned short code, unsigned long data)
{
    const std::weak_ptr<SlotsT> list = m_spSlots;
    // Queued before the immediate calls, so that work their handlers ask for comes behind it.
    Later([list, code, data] { call(list, code, data, false); });
    call(list, code, data, true);
}

void SubjectC::NotifySync(unsigned short code, unsigned long data)
{
    const SlotsT present = *m_spSlots;
    for (const auto& slot : present)
        slot->call(code, data);
}

ObserverC& ObserverC::operator=(const ObserverC& other)
{
    // Takes nothing over from the other: this observer gives up its own connection and keeps its
    // handler.
    if (this != &other)
        Detach();
    return *this;
}

void ObserverC::makeSlot()
{
    m_spSlot = std::make_shared<SlotC>(SlotC{m_oHandler, m_wpTarget, bool(m_oHandler), m_bImmediate});
}

std::function<void(unsigned short, unsigned long)> ObserverC::makeConnected()
{
    makeSlot();
    return [slot = m_spSlot](unsigned short code, unsigned long data) {
        // The handler may detach the observer, which destroys this function during the call: so the slot is
        // held here.
        const std::shared_ptr<SlotC> kept = slot;
        Handle([&] { kept->call(code, data); });
    };
}

void ObserverC::Attach(SubjectC* subject)
{
    // Attaching again to the same subject keeps the slot and its place in the order of calls; a
    // new slot would go to the end.
    if (subject && m_spSlot && subject->IsAttached(m_spSlot))
        return;
    Detach();
    if (!subject)
        return;
    makeSlot();
    subject->Attach(m_spSlot);
}

void ObserverC::Detach()
{
    if (m_spSlot)
        m_spSlot->attached = false;
    m_spSlot.reset();
    m_spConnection.reset();
}

void ObserverC::SetUpdateMode(bool immediate)
{
    m_bImmediate = immediate;
    // The subject's list shares this slot, so the new mode counts without attaching again.
    if (m_spSlot)
        m_spSlot->immediate = immediate;
}

ObserverC* MultipleObserverC::add(const void* subject)
{
    // An earlier observer of the same subject goes first, so there is one entry for each subject
    // at most.
    Detach(subject);
    if (!subject)
        return nullptr;
    m_vObservers.emplace_back(subject, m_pfCreate());
    return m_vObservers.back().second.get();
}

void MultipleObserverC::Detach(const void* subject)
{
    std::erase_if(m_vObservers, [subject](const auto& entry) { return entry.first == subject; });
}

}  // namespace OBS

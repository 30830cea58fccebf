#pragma once

#include <array>
#include <bit>
#include <concepts>
#include <cstddef>
#include <deque>
#include <functional>
#include <memory>
#include <vector>

#include "OBS_Later.h"

namespace OBS {

/** Base of every class whose operations observers call. When the object is gone, no observer calls it any
 * more. */
class CommandC {
public:
    CommandC();
    CommandC(const CommandC&) : CommandC() {}
    CommandC& operator=(const CommandC&) { return *this; }
    virtual ~CommandC() = default;

    /** Expires with the object. */
    std::weak_ptr<void> GetLife() const { return m_spLife; }

private:
    std::shared_ptr<void> m_spLife;
};

/**
 * An operation to be called on an object. There is nothing here that has to be destroyed: the class may lie
 * in the library of an add-on, which may be unloaded before the subject goes.
 */
class HandlerC {
public:
    HandlerC() = default;
    template <class Target, class Class, class Result>
    HandlerC(Target* target, Result (Class::*operation)(unsigned short, unsigned long))
        : m_poTarget(target), m_aOperation(std::bit_cast<OperationT>(operation)),
          m_pfCall([](const HandlerC& handler, unsigned short code, unsigned long data) {
              (static_cast<Target*>(handler.m_poTarget)
                   ->*std::bit_cast<Result (Class::*)(unsigned short, unsigned long)>(handler.m_aOperation))(
                  code, data);
          })
    {
    }

    explicit operator bool() const { return m_pfCall; }
    void operator()(unsigned short code, unsigned long data) const { m_pfCall(*this, code, data); }

private:
    using OperationT = std::array<std::byte, sizeof(void (CommandC::*)())>;

    void* m_poTarget = nullptr;
    OperationT m_aOperation{};
    void (*m_pfCall)(const HandlerC&, unsigned short, unsigned long) = nullptr;
};

/** The place of an observer in the list of a subject. Whoever calls the handler shares the slot, so the
 * handler may attach, detach and delete whatever it likes. */
struct SlotC {
    HandlerC handler;
    std::weak_ptr<void> target;
    bool attached = true;
    bool immediate = false;

    void call(unsigned short code, unsigned long data) const
    {
        if (attached && !target.expired())
            handler(code, data);
    }
};

/** Tells its observers, in the order in which they attached. A copy starts without observers. */
class SubjectC {
public:
    SubjectC();
    SubjectC(const SubjectC&) : SubjectC() {}
    SubjectC& operator=(const SubjectC&) { return *this; }

    /** The observers are called when the running handler has returned: pointers in the data must live on. */
    void Notify(unsigned short code, unsigned long data = 0);

    /** Every observer has been called when this returns. */
    void NotifySync(unsigned short code, unsigned long data = 0);

    void Attach(std::shared_ptr<SlotC> slot);
    /** Calls the handler until `life` has expired. */
    void Attach(const HandlerC& handler, std::weak_ptr<void> life);
    bool IsAttached(const std::shared_ptr<SlotC>& slot) const;

private:
    using SlotsT = std::vector<std::shared_ptr<SlotC>>;

    static void call(const std::weak_ptr<SlotsT>& list, unsigned short code, unsigned long data,
                     bool immediate);

    std::shared_ptr<SlotsT> m_spSlots;
};

/** Calls a handler of one object whenever the subject notifies to which the observer is attached. A copy is
 * attached to nothing. */
class ObserverC {
public:
    template <class Target, class Class, class Result>
    ObserverC(Target* target, Result (Class::*handler)(unsigned short, unsigned long))
        : m_oHandler(target, handler), m_wpTarget(target->GetLife())
    {
    }
    ObserverC(const ObserverC&) {}
    ObserverC& operator=(const ObserverC&);
    ~ObserverC() { Detach(); }

    /** Attaches the observer to this subject in place of the one before; null only detaches it. Attached to
     * the same subject again, it keeps its place among the observers. */
    void Attach(SubjectC* subject);

    /** For subjects of other libraries, whose `connect` takes a function and gives back what keeps it alive.
     */
    template <class Subject>
    void AttachHandle(Subject* subject)
    {
        Detach();
        if (subject)
            m_spConnection = subject->connect(makeConnected());
    }

    void Detach();

    /** With true, Notify calls the handler at once, not when the running handler has returned. */
    void SetUpdateMode(bool immediate);
    void SetQueueStresFlag(bool) {}

private:
    void makeSlot();
    std::function<void(unsigned short code, unsigned long data)> makeConnected();

    HandlerC m_oHandler;
    std::weak_ptr<void> m_wpTarget;
    std::shared_ptr<SlotC> m_spSlot;
    std::shared_ptr<void> m_spConnection;
    bool m_bImmediate = false;
};

/** Attaches one handler to several subjects. */
class MultipleObserverC {
public:
    template <class Target, class Class, class Result>
    MultipleObserverC(Target* target, Result (Class::*handler)(unsigned short, unsigned long))
        : m_pfCreate([target, handler] { return std::make_unique<ObserverC>(target, handler); })
    {
    }

    void Attach(SubjectC* subject)
    {
        if (ObserverC* observer = add(subject))
            observer->Attach(subject);
    }

    template <class Subject>
    void AttachHandle(Subject* subject)
    {
        if (ObserverC* observer = add(subject))
            observer->AttachHandle(subject);
    }

    void Detach(const void* subject);
    void DetachAll() { m_vObservers.clear(); }

private:
    ObserverC* add(const void* subject);

    std::function<std::unique_ptr<ObserverC>()> m_pfCreate;
    std::vector<std::pair<const void*, std::unique_ptr<ObserverC>>> m_vObservers;
};

/** Observers of several subjects that begin and end together. */
class ObserverListC {
public:
    /** Without a subject, as when a service is missing, nothing happens. */
    template <class Target, class Class, class Result, class Subject>
    void Attach(Subject* subject, Target* target, Result (Class::*handler)(unsigned short, unsigned long))
    {
        ObserverC& observer = m_aObservers.emplace_back(target, handler);
        if constexpr (std::same_as<Subject, SubjectC>)
            observer.Attach(subject);
        else
            observer.AttachHandle(subject);
    }

    void DetachAll() { m_aObservers.clear(); }

private:
    /** A deque, as observers must stay where they are made: a copy is not attached. */
    std::deque<ObserverC> m_aObservers;
};

}  // namespace OBS

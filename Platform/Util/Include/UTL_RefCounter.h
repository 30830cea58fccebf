#pragma once

#include <cstddef>
#include <type_traits>
#include <utility>

namespace UTL {

/** An object that counts its holders, from 0 on, and is deleted when the last one lets go. A copy begins at 0
 * again. */
class RefCounterC {
public:
    RefCounterC() = default;
    RefCounterC(const RefCounterC&) {}
    RefCounterC& operator=(const RefCounterC&) { return *this; }
    virtual ~RefCounterC() = default;

    void IncrementRefCount() const { ++m_uCount; }
    void DecrementRefCount() const
    {
        if (--m_uCount == 0)
            delete this;
    }

private:
    mutable unsigned m_uCount = 0;
};

/** Holds a counted object. */
template <class T>
class RefPtrC {
public:
    RefPtrC(T* object = nullptr) : m_poObject(object) { hold(); }
    RefPtrC(const RefPtrC& other) : m_poObject(other.m_poObject) { hold(); }
    RefPtrC(RefPtrC&& other) noexcept : m_poObject(std::exchange(other.m_poObject, nullptr)) {}
    template <class D, std::enable_if_t<std::is_convertible_v<D*, T*>, int> = 0>
    RefPtrC(const RefPtrC<D>& other) : m_poObject(other.get())
    {
        hold();
    }
    ~RefPtrC() { release(); }

    RefPtrC& operator=(RefPtrC other) noexcept
    {
        std::swap(m_poObject, other.m_poObject);
        return *this;
    }

    T* get() const { return m_poObject; }
    T* operator->() const { return m_poObject; }
    T& operator*() const { return *m_poObject; }
    explicit operator bool() const { return m_poObject != nullptr; }
    friend bool operator==(const RefPtrC& a, const RefPtrC& b) { return a.m_poObject == b.m_poObject; }

private:
    void hold()
    {
        if (m_poObject)
            m_poObject->IncrementRefCount();
    }
    void release()
    {
        if (m_poObject)
            m_poObject->DecrementRefCount();
    }

    T* m_poObject;
};

/** What a getter of UTL_FIELD answers: small values by value, others by reference. */
template <class T>
using FieldResultT = std::conditional_t<std::is_trivially_copyable_v<T> && sizeof(T) <= 16, T, const T&>;

}  // namespace UTL

/** A private member with GetName and SetName; what follows in the class is public. */
#define UTL_FIELD(type, Name, ...)                                                                           \
private:                                                                                                     \
    type m_##Name = __VA_ARGS__;                                                                             \
                                                                                                             \
public:                                                                                                      \
    UTL::FieldResultT<type> Get##Name() const { return m_##Name; }                                           \
    void Set##Name(type const& value) { m_##Name = value; }

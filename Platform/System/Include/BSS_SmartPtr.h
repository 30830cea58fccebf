#pragma once

#include <cstddef>
#include <utility>

namespace BSS::UTI {

/** Counts its holders. It begins at 0 and goes with the last release; a copy counts anew. */
class RefCounterC {
public:
    RefCounterC() = default;
    RefCounterC(const RefCounterC&) {}
    RefCounterC& operator=(const RefCounterC&) { return *this; }
    virtual ~RefCounterC() = default;

    void addRef() const { ++m_lCount; }
    void release() const;

private:
    mutable long m_lCount = 0;
};

/** Holds an object that has addRef and release. */
template <class T>
class SmartPtrC {
public:
    SmartPtrC(T* object = nullptr) : m_poObject(object) { hold(); }
    SmartPtrC(const SmartPtrC& other) : m_poObject(other.m_poObject) { hold(); }
    SmartPtrC(SmartPtrC&& other) noexcept : m_poObject(std::exchange(other.m_poObject, nullptr)) {}

    template <class Derived>
    SmartPtrC(const SmartPtrC<Derived>& other) : SmartPtrC(other.ptr())
    {
    }

    ~SmartPtrC()
    {
        if (m_poObject)
            m_poObject->release();
    }

    SmartPtrC& operator=(SmartPtrC other) noexcept
    {
        std::swap(m_poObject, other.m_poObject);
        return *this;
    }

    T* ptr() const { return m_poObject; }
    bool isNull() const { return !m_poObject; }
    T* operator->() const { return m_poObject; }
    T& operator*() const { return *m_poObject; }
    explicit operator bool() const { return m_poObject; }

    friend bool operator==(const SmartPtrC& a, const SmartPtrC& b) { return a.m_poObject == b.m_poObject; }

private:
    void hold()
    {
        if (m_poObject)
            m_poObject->addRef();
    }

    T* m_poObject;
};

/** Appends the text as far as the buffer of this size holds it with its end mark. */
void BSS_UTI_appendString(char* buffer, const char* text, std::size_t capacity);

}  // namespace BSS::UTI

#pragma once

#include <memory>

namespace ODM {

/** Owns a polymorphic object and copies it along through its Clone. */
template <class T>
class CopiedC {
public:
    CopiedC() = default;
    CopiedC(std::unique_ptr<T> object) : m_poObject(std::move(object)) {}
    CopiedC(const CopiedC& other) : m_poObject(other ? other->Clone() : nullptr) {}
    CopiedC(CopiedC&&) noexcept = default;
    CopiedC& operator=(CopiedC other) noexcept
    {
        m_poObject = std::move(other.m_poObject);
        return *this;
    }

    T* get() const { return m_poObject.get(); }
    T* operator->() const { return get(); }
    T& operator*() const { return *get(); }
    explicit operator bool() const { return get() != nullptr; }

private:
    std::unique_ptr<T> m_poObject;
};

/** Owns a part that belongs to one object alone: a copy of the object begins without the part. */
template <class T>
class PartC {
public:
    PartC() = default;
    PartC(const PartC&) {}
    PartC& operator=(const PartC&) { return *this; }

    T* get() const { return m_poPart.get(); }
    T* set(std::unique_ptr<T> part)
    {
        m_poPart = std::move(part);
        return get();
    }

private:
    std::unique_ptr<T> m_poPart;
};

}  // namespace ODM

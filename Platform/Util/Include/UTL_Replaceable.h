#pragma once

#include <algorithm>
#include <functional>
#include <vector>

namespace UTL {

/** Base of all values that programs may replace. */
class ReplaceableI {
public:
    /** Removes, from all such values, what came from a library that is about to be unloaded. */
    static void Forget(const std::function<bool(const void* address)>& isGoing);

protected:
    ReplaceableI();
    ReplaceableI(const ReplaceableI&) = delete;
    ReplaceableI& operator=(const ReplaceableI&) = delete;
    ~ReplaceableI();

    /** The start of the library in which the address lies. */
    static const void* LibraryOf(const void* address);

private:
    virtual void forget(const std::function<bool(const void*)>& isGoing) = 0;
};

/** A value of the instrument that programs may replace. When the library of a program is unloaded, the value
 * of that program goes, and the one before is back. */
template <class T>
class ReplaceableC : public ReplaceableI {
public:
    /** The caller's address tells whose the value is: __builtin_return_address(0) in an exported function. */
    void Set(T value, const void* caller)
    {
        const void* const library = LibraryOf(caller);
        forget([library](const void* other) { return other == library; });
        m_vGiven.push_back({std::move(value), library});
    }

    /** The value given last; an empty one when nobody has given one. */
    const T& Get() const { return m_vGiven.empty() ? m_oNone : m_vGiven.back().value; }

private:
    struct GivenT {
        T value;
        const void* library;
    };

    void forget(const std::function<bool(const void*)>& isGoing) override
    {
        std::erase_if(m_vGiven, [&isGoing](const GivenT& given) { return isGoing(given.library); });
    }

    std::vector<GivenT> m_vGiven;
    const T m_oNone{};
};

}  // namespace UTL

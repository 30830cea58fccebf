#pragma once

#include <algorithm>
#include <functional>
#include <vector>

namespace UTL {

/** All that programs may replace. */
class ReplaceableI {
public:
    /** Lets go of what came from a library that goes. */
    static void Forget(const std::function<bool(const void* address)>& isGoing);

protected:
    ReplaceableI();
    ReplaceableI(const ReplaceableI&) = delete;
    ReplaceableI& operator=(const ReplaceableI&) = delete;
    ~ReplaceableI();

    /** Where the library begins in which the address lies. */
    static const void* LibraryOf(const void* address);

private:
    virtual void forget(const std::function<bool(const void*)>& isGoing) = 0;
};

/** A value of the instrument that programs may replace. When a program's library goes, its value goes with
 * it, and the one before is back. */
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

    /** An empty one while there is none. */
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

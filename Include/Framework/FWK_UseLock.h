#pragma once

namespace FWK {

/** Holds something back for as long as at least one such lock lives. Each derived class counts for itself. */
template <class Lock>
class UseLockC {
public:
    UseLockC() { ++s_uCount; }
    UseLockC(const UseLockC&) = delete;
    UseLockC& operator=(const UseLockC&) = delete;
    ~UseLockC() { --s_uCount; }

    static bool IsLocked() { return s_uCount > 0; }

private:
    static inline unsigned s_uCount = 0;
};

}  // namespace FWK

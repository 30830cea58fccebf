#pragma once

#include <cstdint>
#include <string>

namespace CMN {

struct PIN_DATA_T {
    enum { NO_PIN = 0, UNLOCKED = 1, PIN_REQUIRED = 2, BLOCKED = 3 };

    std::int32_t status = NO_PIN;
    /** Wrong entries, 0 to 5. */
    std::uint8_t wrongEntries = 0;
    /** Always 0: the PIN cannot be read. */
    std::uint32_t uiCode = 0;
};

/** The owner's lock on the instrument. Five wrong entries block it until the PUK is given.
 *
 * Once unlocked it stays so until the instrument is switched off. Every call answers 0 when it is done. */
class PinControllerC {
public:
    static constexpr int MOST_ATTEMPTS = 5;

    long getStatus(PIN_DATA_T& data) const;
    /** Counts a wrong entry. Refused while the PIN is blocked. */
    long check(unsigned long code, std::uint8_t& wrongEntries);
    /** Unlocks a blocked instrument. */
    long checkPUK(const char* puk);
    /** Always refused: only the owner's papers show it. */
    long getPUK(char* puk) const;

    /** Codes have at least four digits. Refused while the instrument is locked. */
    long activateCode(unsigned long code);
    long deactivateCode();

private:
    bool isLocked() const;

    bool m_bUnlocked = false;
};

}  // namespace CMN

namespace SIM {

/** The PUK that stands in the owner's papers, for the simulator to show. */
std::string ownersPuk();

}  // namespace SIM

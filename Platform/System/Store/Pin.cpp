#include "CMN_Pin.h"

#include "BSS_KeyStore.h"
#include "CCF_Fields.h"
#include "CPI_Results.h"
#include "Store/Store.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

namespace CMN {

namespace {

constexpr unsigned long CODE_MIN = 1000;

/** What is stored of the PIN. */
struct LockT {
    std::uint32_t salt[4] = {};
    std::uint32_t hash[8] = {};
    bool isSet = false;
    std::uint8_t wrongEntries = 0;

    STORED_FIELDS(salt, hash, isSet, wrongEntries)
};

const SIM::KeyT LOCK{SIM::TableT::Lock, 0, "pin"};
const SIM::KeyT PUK{SIM::TableT::Lock, 0, "puk"};

LockT readLock()
{
    LockT lock;
    if (const std::string* text = SIM::Store().find(LOCK))
        CCF::FieldsC::read(*text, lock);
    return lock;
}

bool writeLock(const LockT& lock) { return SIM::Store().write(LOCK, CCF::FieldsC::write("", lock)); }

/** Slow on purpose: there are few codes to try. */
void hash(unsigned long code, const std::uint32_t (&salt)[4], std::uint32_t (&result)[8])
{
    constexpr std::uint64_t COST = 16384;
    constexpr std::uint64_t MEMORY = 32 * 1024 * 1024;
    const std::string text = std::to_string(code);
    EVP_PBE_scrypt(text.data(), text.size(), reinterpret_cast<const unsigned char*>(salt), sizeof salt, COST,
                   8, 1, MEMORY, reinterpret_cast<unsigned char*>(result), sizeof result);
}

}  // namespace

long PinControllerC::getStatus(PIN_DATA_T& data) const
{
    const LockT lock = readLock();
    data = {};
    data.wrongEntries = lock.wrongEntries;
    if (!lock.isSet)
        data.status = PIN_DATA_T::NO_PIN;
    else if (lock.wrongEntries >= PinControllerC::MOST_ATTEMPTS)
        data.status = PIN_DATA_T::BLOCKED;
    else
        data.status = m_bUnlocked ? PIN_DATA_T::UNLOCKED : PIN_DATA_T::PIN_REQUIRED;
    return RC_OK;
}

long PinControllerC::check(unsigned long code, std::uint8_t& wrongEntries)
{
    LockT lock = readLock();
    wrongEntries = lock.wrongEntries;
    if (!lock.isSet || lock.wrongEntries >= PinControllerC::MOST_ATTEMPTS)
        return CPI::RCE::RC_NOTOK;
    // The attempt is counted before the code is compared, so that cutting the power saves no attempt.
    ++lock.wrongEntries;
    m_bUnlocked = false;
    if (!writeLock(lock))
        return CPI::RCE::RC_FAILED;
    std::uint32_t entered[8];
    hash(code, lock.salt, entered);
    if (code == 0 || !std::equal(std::begin(entered), std::end(entered), lock.hash)) {
        wrongEntries = lock.wrongEntries;
        return CPI::RCE::RC_NOTOK;
    }
    lock.wrongEntries = wrongEntries = 0;
    m_bUnlocked = writeLock(lock);
    return m_bUnlocked ? RC_OK : CPI::RCE::RC_FAILED;
}

long PinControllerC::checkPUK(const char* puk)
{
    LockT lock = readLock();
    if (!puk || !lock.isSet || SIM::ownersPuk() != puk)
        return CPI::RCE::RC_NOTOK;
    lock.wrongEntries = 0;
    m_bUnlocked = writeLock(lock);
    return m_bUnlocked ? RC_OK : CPI::RCE::RC_FAILED;
}

long PinControllerC::getPUK(char*) const { return CPI::RCE::RC_NOTOK; }

long PinControllerC::activateCode(unsigned long code)
{
    if (code < CODE_MIN)
        return RC_IVPARAM;
    if (isLocked())
        return CPI::RCE::RC_NOTOK;
    LockT lock;
    lock.isSet = true;
    RAND_bytes(reinterpret_cast<unsigned char*>(lock.salt), sizeof lock.salt);
    hash(code, lock.salt, lock.hash);
    const bool done = writeLock(lock);
    m_bUnlocked = m_bUnlocked || done;
    return done ? RC_OK : CPI::RCE::RC_FAILED;
}

long PinControllerC::deactivateCode()
{
    if (isLocked())
        return CPI::RCE::RC_NOTOK;
    return writeLock({}) ? RC_OK : CPI::RCE::RC_FAILED;
}

bool PinControllerC::isLocked() const
{
    PIN_DATA_T data;
    getStatus(data);
    return data.status == PIN_DATA_T::PIN_REQUIRED || data.status == PIN_DATA_T::BLOCKED;
}

}  // namespace CMN

std::string SIM::ownersPuk()
{
    if (const std::string* puk = Store().find(CMN::PUK))
        return BSS::UTI::KeyStoreC::reveal(*puk);
    constexpr std::uint32_t DIGITS_8 = 100'000'000;
    std::uint32_t random = 0;
    RAND_bytes(reinterpret_cast<unsigned char*>(&random), sizeof random);
    const std::string puk = std::to_string(DIGITS_8 + random % DIGITS_8).substr(1);
    Store().write(CMN::PUK, BSS::UTI::KeyStoreC::protect(puk));
    return puk;
}

#include "BSS_KeyStore.h"

#include "SIM_Instrument.h"
#include "UTL_Files.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <fcntl.h>
#include <unistd.h>

#include <array>
#include <charconv>
#include <filesystem>
#include <fstream>
#include <memory>
#include <vector>

namespace BSS::UTI {

namespace {

constexpr std::string_view MARK = "protected:";
constexpr int NONCE_SIZE = 12;
constexpr int TAG_SIZE = 16;

using BytesT = std::vector<unsigned char>;
using KeyT = std::array<unsigned char, 32>;
using CipherPtrT = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;

bool readKey(const std::filesystem::path& file, KeyT& key)
{
    std::ifstream stream(file, std::ios::binary);
    stream.read(reinterpret_cast<char*>(key.data()), key.size());
    return bool(stream);
}

void writeKey(const std::string& file, const KeyT& key)
{
    const std::string unfinished = UTL::Unfinished(file);
    const int descriptor = open(unfinished.c_str(), O_WRONLY | O_CREAT | O_TRUNC, S_IRUSR | S_IWUSR);
    const bool written = write(descriptor, key.data(), key.size()) == ssize_t(key.size());
    close(descriptor);
    if (written)
        UTL::Publish(unfinished, file);
}

/** The instrument's key, made on first use. */
KeyT instrumentKey()
{
    const std::filesystem::path file =
        std::filesystem::path(SIM::InstrumentC::Instance().dataDirectory()) / "settings.key";
    KeyT key;
    if (!readKey(file, key)) {
        RAND_bytes(key.data(), key.size());
        writeKey(file, key);
    }
    return key;
}

std::string toHex(const BytesT& bytes)
{
    constexpr std::string_view DIGITS = "0123456789abcdef";
    std::string text;
    for (const unsigned char byte : bytes)
        text += {DIGITS[byte >> 4], DIGITS[byte & 15]};
    return text;
}

BytesT fromHex(std::string_view text)
{
    BytesT bytes(text.size() / 2);
    for (std::size_t i = 0; i < bytes.size(); ++i)
        std::from_chars(text.data() + 2 * i, text.data() + 2 * i + 2, bytes[i], 16);
    return bytes;
}

}  // namespace

bool KeyStoreC::isProtected(const std::string& text) { return text.starts_with(MARK); }

std::string KeyStoreC::protect(const std::string& text)
{
    if (text.empty())
        return {};
    // Nonce, tag and text stand one after the other.
    BytesT sealed(NONCE_SIZE + TAG_SIZE + text.size());
    unsigned char* const nonce = sealed.data();
    unsigned char* const tag = nonce + NONCE_SIZE;
    RAND_bytes(nonce, NONCE_SIZE);

    int size = 0;
    const CipherPtrT cipher(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, instrumentKey().data(), nonce);
    EVP_EncryptUpdate(cipher.get(), tag + TAG_SIZE, &size,
                      reinterpret_cast<const unsigned char*>(text.data()), int(text.size()));
    EVP_EncryptFinal_ex(cipher.get(), tag + TAG_SIZE + size, &size);
    EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, TAG_SIZE, tag);
    return std::string(MARK) + toHex(sealed);
}

std::string KeyStoreC::reveal(const std::string& text)
{
    if (!isProtected(text))
        return text;
    BytesT sealed = fromHex(std::string_view(text).substr(MARK.size()));
    if (sealed.size() <= NONCE_SIZE + TAG_SIZE)
        return {};
    unsigned char* const nonce = sealed.data();
    unsigned char* const tag = nonce + NONCE_SIZE;
    std::string plain(sealed.size() - NONCE_SIZE - TAG_SIZE, '\0');

    int size = 0;
    const CipherPtrT cipher(EVP_CIPHER_CTX_new(), &EVP_CIPHER_CTX_free);
    EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, instrumentKey().data(), nonce);
    EVP_DecryptUpdate(cipher.get(), reinterpret_cast<unsigned char*>(plain.data()), &size, tag + TAG_SIZE,
                      int(plain.size()));
    EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, TAG_SIZE, tag);
    const bool genuine = EVP_DecryptFinal_ex(cipher.get(), nonce, &size) > 0;
    return genuine ? plain : std::string();
}

}  // namespace BSS::UTI

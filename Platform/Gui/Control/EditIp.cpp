/*
 * Holds an IPv4 address as an optional number whose highest byte is the first one written, and
 * converts it to and from dotted text and network byte order. Typed text passes through addressOf
 * and then the byte limits, while SetIp stores an address without asking the limits.
 */
#include "GUI_EditIp.h"

#include <bit>

namespace GUI {

namespace {

unsigned long swapped(unsigned long address)
{
    // The masks keep the result within 32 bits even where unsigned long is wider: 0x0A000007
    // becomes 0x0700000A.
    return (address >> 24 & 0xFF) | (address >> 8 & 0xFF00) | (address << 8 & 0xFF0000) |
           (address << 24 & 0xFF000000);
}

constexpr bool LOW_BYTE_FIRST = std::endian::native == std::endian::little;

std::optional<unsigned long> addressOf(const StringC& text)
{
    unsigned long address = 0;
    const std::wstring& all = text.Str();
    size_t from = 0;
    for (int byte = 0; byte < 4; ++byte) {
        // The last byte runs to the end of the text, so a further point lands among its characters
        // and is refused there.
        const size_t end = byte < 3 ? all.find(L'.', from) : all.size();
        if (end == std::wstring::npos || end == from || end - from > 3)
            return std::nullopt;
        unsigned long value = 0;
        for (; from < end; ++from) {
            if (all[from] < L'0' || all[from] > L'9')
                return std::nullopt;
            value = value * 10 + static_cast<unsigned long>(all[from] - L'0');
        }
        if (value > 255)
            return std::nullopt;
        address = address << 8 | value;
        ++from;
    }
    return address;
}

}  // namespace

bool EditIpCtrlC::SetByteLimits(LimitsT first, LimitsT others)
{
    if (isEditing() || first.low > first.high || others.low > others.high)
        return false;
    m_oFirst = first;
    m_oOthers = others;
    return true;
}

bool EditIpCtrlC::SetIpBytes(unsigned char a, unsigned char b, unsigned char c, unsigned char d)
{
    return SetIp(static_cast<unsigned long>(a) << 24 | static_cast<unsigned long>(b) << 16 |
                 static_cast<unsigned long>(c) << 8 | d);
}

bool EditIpCtrlC::SetIp(unsigned long address)
{
    valueWasSet();
    m_oAddress = address & 0xFFFFFFFF;
    return true;
}

bool EditIpCtrlC::SetIpNetworkByteOrder(unsigned long address)
{
    return SetIp(LOW_BYTE_FIRST ? swapped(address) : address);
}

unsigned long EditIpCtrlC::GetIpNetworkByteOrder() const
{
    return LOW_BYTE_FIRST ? swapped(GetIp()) : GetIp();
}

unsigned long EditIpCtrlC::IpStringToNum(const StringC& text) { return addressOf(text).value_or(0); }

StringC EditIpCtrlC::IpNumToString(unsigned long address)
{
    return StringC().Format(L"%lu.%lu.%lu.%lu", address >> 24 & 0xFF, address >> 16 & 0xFF,
                            address >> 8 & 0xFF, address & 0xFF);
}

StringC EditIpCtrlC::IpNumInNetWorkByteOrderToString(unsigned long address)
{
    return IpNumToString(LOW_BYTE_FIRST ? swapped(address) : address);
}

StringC EditIpCtrlC::shownText() const { return m_oAddress ? IpNumToString(*m_oAddress) : StringC(); }

bool EditIpCtrlC::readValue(const StringC& text)
{
    const std::optional<unsigned long> typed = addressOf(text);
    if (!typed)
        return false;
    // isInRange looks at the stored address, so the typed one has to be stored before the check.
    // The old one, or none, comes back if a byte is out of its limits.
    const auto before = std::exchange(m_oAddress, typed);
    if (isInRange())
        return true;
    m_oAddress = before;
    return false;
}

bool EditIpCtrlC::isInRange() const
{
    // Shift 24 picks the first written byte, which has limits of its own; the other three share
    // m_oOthers.
    for (int shift = 24; shift >= 0; shift -= 8) {
        const LimitsT& limits = shift == 24 ? m_oFirst : m_oOthers;
        const unsigned long byte = GetIp() >> shift & 0xFF;
        if (byte < limits.low || byte > limits.high)
            return false;
    }
    return true;
}

bool EditIpCtrlC::isAllowed(wchar_t character) const
{
    return (character >= L'0' && character <= L'9') || character == L'.';
}

}  // namespace GUI

#pragma once

#include "GUI_Edit.h"

namespace GUI {

/** An internet address "192.168.0.1". As a number its first byte is the highest. */
class EditIpCtrlC : public EditCtrlC {
public:
    struct LimitsT {
        unsigned char low = 0;
        unsigned char high = 255;
    };

    using EditCtrlC::EditCtrlC;

    /** What can be typed as the first byte and as the others. */
    bool SetByteLimits(LimitsT first, LimitsT others);

    bool SetIpBytes(unsigned char a, unsigned char b, unsigned char c, unsigned char d);
    bool SetIp(unsigned long address);
    unsigned long GetIp() const { return m_oAddress.value_or(0); }

    /** In network byte order: the first byte of the address lies first in memory. */
    bool SetIpNetworkByteOrder(unsigned long address);
    unsigned long GetIpNetworkByteOrder() const;

    /** 0 when the text is no address. */
    static unsigned long IpStringToNum(const StringC& text);
    static StringC IpNumToString(unsigned long address);
    static StringC IpNumInNetWorkByteOrderToString(unsigned long address);

protected:
    StringC shownText() const override;
    bool hasValue() const override { return m_oAddress.has_value(); }
    void clearValue() override { m_oAddress.reset(); }
    bool readValue(const StringC& text) override;
    bool isInRange() const override;
    bool isAllowed(wchar_t character) const override;
    bool beginsAnew(wchar_t) const override { return true; }

private:
    std::optional<unsigned long> m_oAddress;
    LimitsT m_oFirst, m_oOthers;
};

}  // namespace GUI

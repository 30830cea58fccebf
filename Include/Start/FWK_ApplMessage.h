#pragma once

#include "CPI_Sensor.h"
#include "OBS_Observer.h"

#include <array>

namespace FWK {

/** A short message between the instrument's firmware and an application, as it travels. */
class ApplMessageC {
public:
    static constexpr unsigned long HEADER_LENGTH = 8;

    ApplMessageC() { m_aBytes[0] = HEADER_LENGTH, m_aBytes[2] = 16; }

    unsigned short GetCode() const { return static_cast<unsigned short>(m_aBytes[3] | m_aBytes[4] << 8); }
    void SetCode(unsigned short code) { m_aBytes[3] = code & 0xFF, m_aBytes[4] = code >> 8; }

    /** Makes this message the answer to the request. */
    void SetAnswerTo(const ApplMessageC& request);
    void SetSequenceNumber(unsigned char number) { m_aBytes[5] = number; }

    unsigned char* GetBytes() { return m_aBytes.data(); }
    const unsigned char* GetBytes() const { return m_aBytes.data(); }

private:
    std::array<unsigned char, CPI::ApplCommunicatorC::LENGTH_MAX> m_aBytes{};
};

/** Starts three applications on request of the firmware, and tells the firmware when one cannot start. While
 * one of them runs, that application hears the messages of the firmware itself. */
class ApplMessageHandlerC : public OBS::CommandC {
public:
    void Attach();
    void Detach();

private:
    void OnApplMessage(unsigned short reference, unsigned long data);
    void OnAppStarted(unsigned short, unsigned long type);
    void OnAppClosed(unsigned short, unsigned long type);
    void Answer(const ApplMessageC& request, const CPI::ApplMessageInfoC& info, unsigned long reference,
                unsigned short code);

    unsigned char m_ucSequence = 1;
    OBS::ObserverC m_oStarted{this, &ApplMessageHandlerC::OnAppStarted};
    OBS::ObserverC m_oClosed{this, &ApplMessageHandlerC::OnAppClosed};
    OBS::ObserverC m_oMessages{this, &ApplMessageHandlerC::OnApplMessage};
};

}  // namespace FWK

#pragma once

#include "CCF_Phones.h"
#include "OBS_Observer.h"

namespace GUI {
class ModalDelayC;
}

namespace FWK {

/** Runs a command of a device while the user waits; ESC gives it up. */
class DeviceCommandCtrlC : public OBS::CommandC, public CCF::ITF::DeviceCommandCtrlI {
public:
    /** 0 when the device has done it; what the device answers when it does not begin; else RC_NOTOK. */
    long ASyncExecute(CCF::ITF::DeviceProxyC* device, std::uint16_t command) override;

private:
    void OnCommandCompleted(unsigned short command, unsigned long result);

    /** Null while no command runs. */
    GUI::ModalDelayC* m_poWait = nullptr;
    std::uint16_t m_usCommand = 0;
    bool m_bCompleted = false;
};

}  // namespace FWK

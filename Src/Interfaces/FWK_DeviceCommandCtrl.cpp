#include "Interfaces/FWK_DeviceCommandCtrl.h"

#include "CPI_Results.h"
#include "GUI_MessageDialog.h"

namespace FWK {

long DeviceCommandCtrlC::ASyncExecute(CCF::ITF::DeviceProxyC* device, std::uint16_t command)
{
    auto* const serial = dynamic_cast<CCF::ITF::RS232ProxyC*>(device);
    if (!serial || m_poWait)
        return CPI::RCE::RC_NOTOK;
    m_usCommand = command;
    m_bCompleted = false;
    OBS::ObserverC completion(this, &DeviceCommandCtrlC::OnCommandCompleted);
    completion.AttachHandle(serial->getCommandCompletedSubject());
    if (const long refused = serial->startCommand(command); refused != RC_OK)
        return refused;
    GUI::ModalDelayC wait;
    wait.SetDelay(-1);
    m_poWait = &wait;
    wait.Execute();
    m_poWait = nullptr;
    return m_bCompleted && !wait.IsESCPressed() ? RC_OK : CPI::RCE::RC_NOTOK;
}

void DeviceCommandCtrlC::OnCommandCompleted(unsigned short command, unsigned long result)
{
    if (m_poWait) {
        m_bCompleted = command == m_usCommand && result == 0;
        m_poWait->EndDelay();
    }
}

}  // namespace FWK

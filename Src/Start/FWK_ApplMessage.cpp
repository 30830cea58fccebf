/*
 * Handles requests that the firmware sends for the applications in a small table. A start request
 * starts the application with the tester's messages off; if this fails or the request is another
 * one, a bare header with a refusal code goes back. When one of these applications starts, the
 * handler stops listening for messages, and it listens again when one closes.
 */
#include "Start/FWK_ApplMessage.h"

#include "Framework/FWK_CommandFactory.h"

#include "GUI_Application.h"

#include <algorithm>

namespace FWK {

namespace {

/** What the firmware may ask for each application, and the answers. */
struct CodesT {
    unsigned long application;
    unsigned short start;
    unsigned short unknownRequest;
    unsigned short notRegistered;
    unsigned short notStarted;
};

// For application 13100 a request other than 0x1102 is answered with 0x1502; 0x1102 gets 0x1503 if
// there is no factory and 0x1501 if the start fails.
constexpr CodesT CODES[] = {
    {10140, 0x210E, 0x1503, 0x1508, 0x1507},
    {10142, 0x2102, 0x2502, 0x2503, 0x2501},
    {13100, 0x1102, 0x1502, 0x1503, 0x1501},
};

constexpr unsigned char LAST_SEQUENCE_NUMBER = 15;

const CodesT* CodesOf(unsigned long application)
{
    const auto* codes = std::ranges::find(CODES, application, &CodesT::application);
    return codes == std::end(CODES) ? nullptr : codes;
}

CPI::ApplCommunicatorC* Communicator() { return CPI::SensorC::GetInstance()->GetApplCommunicator(); }

// False if there is no command or no tester. Messages are switched off before the check, and 0
// from Execute counts as success.
bool StartSilently(const CommandFactoryI& factory)
{
    const auto command = factory.Create();
    const auto tester = command ? command->CreateExecuteTester() : nullptr;
    if (!tester)
        return false;
    tester->SetMessagesDisabled(true);
    return tester->CanExecute() && command->Execute() == 0;
}

}  // namespace

// Byte 5 of the request goes into byte 6 of the answer, while bytes 1 and 7 keep their places.
void ApplMessageC::SetAnswerTo(const ApplMessageC& request)
{
    m_aBytes[1] = request.m_aBytes[1];
    m_aBytes[6] = request.m_aBytes[5];
    m_aBytes[7] = request.m_aBytes[7];
}

void ApplMessageHandlerC::Attach()
{
    m_oStarted.Attach(GUI::AppMgntC::GetAppStartSubject());
    m_oClosed.Attach(GUI::AppMgntC::GetAppCloseSubject());
    m_oMessages.AttachHandle(Communicator()->GetApplMessageSubject());
}

void ApplMessageHandlerC::Detach()
{
    m_oStarted.Detach();
    m_oClosed.Detach();
    m_oMessages.Detach();
}

// Messages that cannot be read, are shorter than a header or belong to an application outside
// CODES get no answer. A start request that succeeds or finds the application running gets none
// from here either.
void ApplMessageHandlerC::OnApplMessage(unsigned short reference, unsigned long data)
{
    ApplMessageC request;
    CPI::ApplMessageInfoC info;
    unsigned long length = 0;
    if (Communicator()->GetApplMessage(reference, info, request.GetBytes(), length, data) != CPI::RC_OK ||
        length < ApplMessageC::HEADER_LENGTH)
        return;
    const CodesT* codes = CodesOf(info.application);
    if (!codes)
        return;
    const auto* factory = CommandFactoryContainerC::Instance()->GetFactory(info.application);
    if (request.GetCode() != codes->start)
        Answer(request, info, data, codes->unknownRequest);
    else if (!factory)
        Answer(request, info, data, codes->notRegistered);
    else if (!GUI::AppMgntC::IsAppRunning(info.application) && !StartSilently(*factory))
        Answer(request, info, data, codes->notStarted);
}

void ApplMessageHandlerC::OnAppStarted(unsigned short, unsigned long type)
{
    if (CodesOf(type))
        m_oMessages.Detach();
}

void ApplMessageHandlerC::OnAppClosed(unsigned short, unsigned long type)
{
    if (CodesOf(type))
        m_oMessages.AttachHandle(Communicator()->GetApplMessageSubject());
}

void ApplMessageHandlerC::Answer(const ApplMessageC& request, const CPI::ApplMessageInfoC& info,
                                 unsigned long reference, unsigned short code)
{
    // After 15 comes 1 again, so the wrap leaves out 0.
    m_ucSequence = m_ucSequence == LAST_SEQUENCE_NUMBER ? 1 : m_ucSequence + 1;
    ApplMessageC answer;
    answer.SetCode(code);
    answer.SetAnswerTo(request);
    answer.SetSequenceNumber(m_ucSequence);
    Communicator()->WriteApplMessage(static_cast<unsigned short>(reference), info, answer.GetBytes(),
                                     ApplMessageC::HEADER_LENGTH, 0);
}

}  // namespace FWK

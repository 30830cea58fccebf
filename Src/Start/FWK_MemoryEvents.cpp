#include "Start/FWK_MemoryEvents.h"

#include "Framework/FWK_MemorySpace.h"
#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_NotWritten.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_JobHelper.h"
#include "Jobs/FWK_JobManagement.h"
#include "Jobs/FWK_MemoryDevices.h"

#include "CDT_Transfer.h"
#include "CPI_Results.h"
#include "GUI_Application.h"
#include "GUI_Desktop.h"
#include "Tokens/Start.h"

#include <bit>

namespace FWK {

namespace {

using BSS::HAL::MEM_CARD;
using BSS::HAL::MEM_INTERNAL;

/** Bits of the event that tells of changed space. */
constexpr unsigned CARD_CHANGED = 1;
constexpr unsigned INTERNAL_CHANGED = 2;

void CloseJobs()
{
    EndUseOfJobs();
    AppSystemInfoC::Instance()->ResetCurrentTransformationSet();
}

void RefreshCard()
{
    for (const auto kind : {ODM::DbJobC::JK_Job, ODM::DbJobC::JK_Codelist})
        JobHelperC::ForceDatabaseInfoRefresh(AppSystemInfoC::MEM_Card, kind, true);
}

void FormatCard()
{
    if (ShowMessage(MsgDefC(MSG_FORMAT_NEW_CARD)) != GUI::MessageDialogC::MR_YES)
        return;
    if (CDT::FormatDeviceC().formatDevice(MEM_CARD, true, false) != RC_OK) {
        ShowNotWritten(MsgDefC(MSG_FORMATTING_FAILED), MEM_CARD);
        return;
    }
    Tell(MEMORY_FORMATTED_TOK);
    LogMessage("Memory device formatted.");
    RefreshCard();
}

/** The highest percentage of which the user then knows that it is reached. */
int WarningFor(int percent)
{
    constexpr int NO_WARNING = 100;
    constexpr int FIRST = 20;
    constexpr int STEP = 5;
    if (percent == 0 || percent > FIRST)
        return NO_WARNING;
    return percent <= STEP ? percent : (percent + STEP - 1) / STEP * STEP;
}

}  // namespace

void MemoryEventsC::Attach()
{
    if (auto* devices = MemoryDevices()) {
        m_oObservers.Attach(devices->getDeviceSubject(), this, &MemoryEventsC::OnMemoryDeviceEvent);
        m_oObservers.Attach(devices->getSpaceSubject(), this, &MemoryEventsC::OnMemorySpaceEvent);
    }
    m_oObservers.Attach(GUI::AppMgntC::GetAppCloseSubject(), this, &MemoryEventsC::OnApplicationClosed);
}

void MemoryEventsC::CheckDevices()
{
    const auto* devices = MemoryDevices();
    for (const int device : {MEM_INTERNAL, MEM_CARD})
        if (devices && devices->isAvailableUnformatted(device))
            ShowMessage(MsgDefC(MSG_DEVICE_NOT_USABLE, 0, NameOfDeviceInSentence(device)));
        else
            CheckMemorySpace(device);
}

void MemoryEventsC::OnMemoryDeviceEvent(unsigned short inserted, unsigned long)
{
    const GUI::HourGlasC hourGlass;
    inserted ? OnCardInserted() : OnCardRemoved();
}

void MemoryEventsC::OnCardRemoved()
{
    m_aWarnedAt[MEM_CARD] = NEVER_WARNED;
    m_bCardWaits = false;
    if (MemoryDevices()->isDeviceReleased(MEM_CARD) || GUI::AppMgntC::IsOnlyOneLeft()) {
        GUI::LoggingC::AddString("PC Card removed in Main Menu.");
        CloseJobs();
        Tell(CARD_REMOVED_TOK);
        return;
    }
    GUI::LoggingC::AddString("PC Card removed NOT in Main Menu.");
    SystemStateC::Instance()->SetApplShutDownActive(true);
    GUI::AppMgntC::CloseOthers(EC_KEY_QUIT, [] {
        SystemStateC::Instance()->SetApplShutDownActive(false);
        CloseJobs();
        ShowMessage(MsgDefC(MSG_CARD_REMOVED));
    });
}

void MemoryEventsC::OnCardInserted()
{
    GUI::LoggingC::AddString("PC Card is inserted.");
    if (MemoryDevices()->isAvailableUnformatted(MEM_CARD)) {
        FormatCard();
    } else if (MemoryDevices()->isAvailable(MEM_CARD)) {
        RefreshCard();
        // A job that stands in for one on the card gives way to it.
        m_bCardWaits = !GUI::AppMgntC::IsOnlyOneLeft();
        if (!m_bCardWaits)
            CloseJobs();
        CheckMemorySpace(MEM_CARD);
    } else {
        ShowMessage(MsgDefC(MSG_DEVICE_NOT_USABLE, 0, NameOfDeviceInSentence(MEM_CARD)));
    }
}

void MemoryEventsC::OnApplicationClosed(unsigned short, unsigned long)
{
    if (m_bCardWaits && GUI::AppMgntC::IsOnlyOneLeft()) {
        m_bCardWaits = false;
        CloseJobs();
    }
}

void MemoryEventsC::OnMemorySpaceEvent(unsigned short devices, unsigned long)
{
    if (devices & CARD_CHANGED)
        CheckMemorySpace(MEM_CARD);
    if (devices & INTERNAL_CHANGED)
        CheckMemorySpace(MEM_INTERNAL);
}

void MemoryEventsC::CheckMemorySpace(int device)
{
    m_uToCheck |= 1u << device;
    if (std::exchange(m_bChecking, true))
        return;
    while (m_uToCheck) {
        const int next = std::countr_zero(m_uToCheck);
        m_uToCheck &= ~(1u << next);
        WarnOnce(next);
    }
    m_bChecking = false;
}

void MemoryEventsC::WarnOnce(int device)
{
    const auto percent = FreePercentOf(device);
    if (!percent)
        return;
    int& warnedAt = m_aWarnedAt[device];
    warnedAt = std::max(warnedAt, *percent);
    if (const int warning = WarningFor(*percent); warning < warnedAt) {
        warnedAt = warning;
        WarnOfSpace(device, *percent);
    }
}

}  // namespace FWK

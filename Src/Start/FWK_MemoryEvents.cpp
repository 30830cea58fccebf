#include "Start/FWK_MemoryEvents.h"

#include "Framework/FWK_Announcements.h"
#include "Framework/FWK_MemorySpace.h"
#include "Framework/FWK_MessageInfo.h"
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
    if (CDT::FormatDeviceC().formatDevice(MEM_CARD, true, false) != RC_OK) {
        ShowNotWritten(MsgDefC(MSG_FORMATTING_FAILED), MEM_CARD);
        return;
    }
    Tell(MEMORY_FORMATTED_TOK);
    LogMessage("Memory device formatted.");
    RefreshCard();
}

/** While everything closes, message boxes are suppressed: what follows from the closing need not be told. */
void SetClosing(bool active)
{
    SystemStateC::Instance()->SetApplShutDownActive(active);
    SuppressMessageBox(active, GUI::MessageDialogC::MR_NONE, false);
}

/** Closes questions and messages before anything else: whoever waits for their answer may hold a job. */
void CloseBoxes(const std::function<void()>& closed)
{
    if (!GUI::IsModalDialogActive())
        return closed();
    GUI::ForceModalDialogClose();
    OBS::Later([closed] { CloseBoxes(closed); });
}

/** The step at which the user is warned of so much free space: 20, 15, 10 or 5 percent, and below that each
 * percent. 100 when no warning is due. */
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
    Withdraw(ABOUT_CARD);
    Withdraw(ABOUT_SPACE + int(MEM_CARD));
    const bool wasUsed = !MemoryDevices()->isDeviceReleased(MEM_CARD) && !GUI::AppMgntC::IsOnlyOneLeft();
    GUI::LoggingC::AddString(wasUsed ? "PC Card removed NOT in Main Menu." : "PC Card removed in Main Menu.");
    SetClosing(true);
    const auto closed = [wasUsed, others = std::make_shared<AnnouncementsHeldC>()] {
        SetClosing(false);
        CloseJobs();
        if (wasUsed)
            Announce(MsgDefC(MSG_CARD_REMOVED), ABOUT_NEWS);
        else
            Tell(CARD_REMOVED_TOK);
    };
    if (wasUsed)
        GUI::AppMgntC::CloseOthers(EC_KEY_QUIT, closed);
    else
        // Whoever waited behind a message box may open a program when the box closes.
        CloseBoxes([closed] {
            GUI::AppMgntC::IsOnlyOneLeft() ? closed() : GUI::AppMgntC::CloseOthers(EC_KEY_QUIT, closed);
        });
}

void MemoryEventsC::OnCardInserted()
{
    GUI::LoggingC::AddString("PC Card is inserted.");
    // The message line may still say that a card or job is missing: this is over.
    Tell(StringC());
    if (MemoryDevices()->isAvailableUnformatted(MEM_CARD)) {
        Announce(MsgDefC(MSG_FORMAT_NEW_CARD), ABOUT_CARD, [](unsigned long answer) {
            if (answer == GUI::MessageDialogC::MR_YES)
                FormatCard();
        });
    } else if (MemoryDevices()->isAvailable(MEM_CARD)) {
        RefreshCard();
        // A job that stands in for one on the card gives way to it.
        m_bCardWaits = !GUI::AppMgntC::IsOnlyOneLeft();
        if (!m_bCardWaits)
            CloseJobs();
        else
            AppSystemInfoC::Instance()->ResetCurrentTransformationSet();
        CheckMemorySpace(MEM_CARD);
    } else {
        Announce(MsgDefC(MSG_DEVICE_NOT_USABLE, 0, NameOfDeviceInSentence(MEM_CARD)), ABOUT_CARD);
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
    const auto percent = FreePercentOf(device);
    if (!percent)
        return;
    int& warnedAt = m_aWarnedAt[device];
    warnedAt = std::max(warnedAt, *percent);
    if (const int warning = WarningFor(*percent); warning < warnedAt) {
        warnedAt = warning;
        Announce(SpaceWarning(device, *percent), ABOUT_SPACE + device);
    }
}

}  // namespace FWK

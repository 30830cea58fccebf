/*
 * Keeps the running applications as one stack, which owns them, and takes each from its start to
 * its deletion. AppMgntC::SetActiveApp puts a new application on the stack and posts its first run
 * as later work; one that has nothing open after that run is closed. Closing takes two steps:
 * close() only marks the application, and finishClose() deletes it as later work, so the code that
 * asked for the close does not lose its object while running. Between the two the application is
 * still on the stack, but the search for the active one passes over it.
 */
#include "GUI_Application.h"

#include <algorithm>

#include "GUI_Desktop.h"
#include "GUI_Dialog.h"
#include "GUI_MessageDialog.h"
#include "Stage.h"

namespace GUI {

namespace {

/** The running applications from the bottom to the top, and the number given to the last one started. */
struct StackC {
    std::vector<std::unique_ptr<ApplicationC>> applications;
    unsigned long started = 0;
    OBS::SubjectC startSubject;
    OBS::SubjectC closeSubject;
};

StackC& stack()
{
    static StackC& s_stack = *new StackC;
    return s_stack;
}

// Types above 0xFFFF are reported as 0 instead of being cut to their low half: 70000 gives 0, not
// 4464. Observers get the full type as the second value.
unsigned short codeOf(unsigned long type) { return type > 0xFFFF ? 0 : static_cast<unsigned short>(type); }

}  // namespace

ApplicationC::ApplicationC() : m_ulConstructedAfter(stack().started) {}

ApplicationC::~ApplicationC() = default;

void ApplicationC::SetCaptionTok(unsigned short token) { m_sCaption = StringC(m_ulTxtApplication, token); }

bool ApplicationC::Close(long code, bool ask)
{
    if (ask && !ConfirmClose(true))
        return false;
    AppMgntC::close(*this, code);
    return true;
}

AppMgntC* AppMgntC::Instance()
{
    static AppMgntC s_instance;
    return &s_instance;
}

// Takes ownership of an application that is not yet on the stack. One that is there only moves to
// the top, without a second start notice or run: [A, B, C] with A becomes [B, C, A].
bool AppMgntC::SetActiveApp(ApplicationC* application)
{
    if (!application)
        return false;
    auto& applications = stack().applications;
    const auto running = std::find_if(applications.begin(), applications.end(),
                                      [application](const auto& each) { return each.get() == application; });
    if (running != applications.end()) {
        std::rotate(running, running + 1, applications.end());
        return true;
    }
    application->m_ulStarted = ++stack().started;
    application->OnInitApplication();
    // An application that shows nothing lies beneath the one that its constructor started: it only serves
    // that one.
    const auto served =
        std::find_if(applications.begin(), applications.end(), [application](const auto& each) {
            // Say the constructor ran when the last number given was 3, and it started another
            // application, which got 4; this one then gets 5. If it has nothing open, 4 > 3 puts
            // it right beneath that other one, and it is not run. Without a match the iterator is
            // the end, which is the top of the stack.
            return application->open().empty() && each->m_ulStarted > application->m_ulConstructedAfter;
        });
    const bool serves = served != applications.end();
    applications.emplace(served, application);
    const unsigned long type = application->GetType();
    stack().startSubject.Notify(codeOf(type), type);
    if (!serves)
        OBS::LaterAt(0, [application, life = application->hostLife()] {
            if (!life.expired())
                run(*application);
        });
    return true;
}

void AppMgntC::run(ApplicationC& application)
{
    const std::weak_ptr<void> life = application.hostLife();
    application.Run(true);
    if (life.expired())
        return;
    application.m_bFresh = false;
    if (application.open().empty())
        application.Close(EC_KEY_BACK);
}

ApplicationC* AppMgntC::topmost(const ApplicationC* beneath)
{
    auto& applications = stack().applications;
    // Walks from the top down and counts only what lies below the given application, which is
    // itself left out because counts is worked out before beneath is cleared. With A, B closing
    // and C on top, topmost(C) gives A.
    const auto top = std::find_if(applications.rbegin(), applications.rend(), [&](const auto& each) {
        const bool counts = !beneath && !each->m_bClosing;
        if (each.get() == beneath)
            beneath = nullptr;
        return counts;
    });
    return top == applications.rend() ? nullptr : top->get();
}

ApplicationC* AppMgntC::GetActiveApp() { return topmost(nullptr); }

ApplicationC* AppMgntC::GetAppBeneath() { return topmost(GetActiveApp()); }

ApplicationC* AppMgntC::GetApplication(unsigned long type)
{
    for (const auto& application : stack().applications)
        if (application->GetType() == type && !application->m_bClosing)
            return application.get();
    return nullptr;
}

bool AppMgntC::IsOnStage(const std::function<bool(const std::type_info&)>& isSuch)
{
    const auto& applications = stack().applications;
    const auto& free = StageC::instance().free;
    return std::any_of(applications.begin(), applications.end(),
                       [&](const auto& each) { return each->holds(isSuch); }) ||
           std::any_of(free.begin(), free.end(),
                       [&](DialogC* each) { return AppBaseC::holds(*each, isSuch); });
}

bool AppMgntC::IsAppActive(unsigned long type)
{
    const ApplicationC* const active = GetActiveApp();
    return active && active->GetType() == type;
}

unsigned long AppMgntC::GetNumberOfRunningApplications()
{
    const auto& applications = stack().applications;
    return static_cast<unsigned long>(std::count_if(applications.begin(), applications.end(),
                                                    [](const auto& each) { return !each->m_bClosing; }));
}

// Applications that are closing count here, unlike in GetNumberOfRunningApplications, so
// CloseOthers goes on until at most one is left on the stack.
bool AppMgntC::IsOnlyOneLeft() { return stack().applications.size() < 2; }

void AppMgntC::CloseTop(long code)
{
    if (!IsOnlyOneLeft())
        stack().applications.back()->Close(code);
}

void AppMgntC::CloseOthers(long code, std::function<void()> closed)
{
    if (IsModalDialogActive())
        ForceModalDialogClose();
    else if (const auto& free = StageC::instance().free; !free.empty())
        free.back()->Close(code);
    else if (!IsOnlyOneLeft())
        CloseTop(code);
    else
        return closed();
    // The rest follows as later work: the handler that opened the modal dialog has to return first, and the
    // pages of a closed application have to be told.
    OBS::Later([code, closed = std::move(closed)] { CloseOthers(code, closed); });
}

unsigned long AppMgntC::GetNumberOfRunningCmdTypes(unsigned long classes, UTL::CommandListingI* listing)
{
    if (!listing)
        listing = DesktopC::Instance()->GetCommandListing();
    unsigned long count = 0;
    for (const auto& application : stack().applications)
        if (listing && !application->m_bClosing &&
            (listing->GetCommandType(application->GetType()) & classes))
            ++count;
    return count;
}

OBS::SubjectC* AppMgntC::GetAppStartSubject() { return &stack().startSubject; }

OBS::SubjectC* AppMgntC::GetAppCloseSubject() { return &stack().closeSubject; }

void AppMgntC::close(ApplicationC& application, long code)
{
    // Only the first call counts; a later one, even with another code, changes nothing.
    if (std::exchange(application.m_bClosing, true))
        return;
    OBS::LaterAt(0, [&application, life = application.hostLife(), code] {
        if (!life.expired())
            finishClose(application, code);
    });
}

void AppMgntC::finishClose(ApplicationC& application, long code)
{
    auto& applications = stack().applications;
    for (const AppBaseC::OpenC& entry : std::vector(application.open().rbegin(), application.open().rend()))
        StageC::instance().hideWithin(entry);
    AppBaseC::LeavingT leaving;
    application.leaveAll(leaving);
    AppBaseC::tellClosed(leaving, code);

    const auto found = std::find_if(applications.begin(), applications.end(),
                                    [&application](const auto& each) { return each.get() == &application; });
    ApplicationC* const beneath = found == applications.begin() ? nullptr : (found - 1)->get();
    // The life of the application beneath, the subject and the type are fetched here because they
    // are needed after the deletion below.
    const std::weak_ptr<void> life = beneath ? beneath->hostLife() : std::weak_ptr<void>();
    const std::shared_ptr<OBS::SubjectC> closed = application.m_spClosed;
    const unsigned long type = application.GetType();
    // Taken off the stack before its destructor runs, so that whatever the destructor calls finds
    // the stack without it.
    std::unique_ptr<ApplicationC> gone = std::move(*found);
    applications.erase(found);
    gone.reset();

    closed->NotifySync(0, static_cast<unsigned long>(code));
    stack().closeSubject.NotifySync(codeOf(type), type);
    // With nothing beneath, life is an empty weak_ptr, which counts as expired, so the null
    // pointer is not used.
    if (life.expired() || beneath->m_bClosing)
        return;
    beneath->OnPreviousAppClosed(code);
    // An application left with nothing open closes in turn with the same code, so one close can
    // run down through several.
    if (!life.expired() && beneath->open().empty())
        beneath->Close(code);
}

void AppMgntC::deleteAll()
{
    auto& applications = stack().applications;
    while (!applications.empty()) {
        const std::unique_ptr<ApplicationC> gone = std::move(applications.back());
        applications.pop_back();
    }
}

}  // namespace GUI

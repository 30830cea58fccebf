#include "GUI_Application.h"

#include <algorithm>

#include "GUI_Desktop.h"
#include "GUI_Dialog.h"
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

void announce(OBS::SubjectC& subject, unsigned long type)
{
    subject.Notify(type > 0xFFFF ? 0 : static_cast<unsigned short>(type), type);
}

}  // namespace

ApplicationC::ApplicationC() : m_ulConstructedAfter(stack().started) {}

ApplicationC::~ApplicationC() = default;

void ApplicationC::SetCaptionTok(unsigned short token)
{
    m_sCaption = StringC(m_ulTxtApplication, token);
}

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
    const bool empty = application->open().empty();
    // An application that shows nothing serves the one that its constructor started.
    const auto place = empty ? std::find_if(applications.begin(), applications.end(),
                                            [application](const auto& each) {
                                                return each->m_ulStarted > application->m_ulConstructedAfter;
                                            })
                             : applications.end();
    const bool serves = place != applications.end();
    applications.emplace(place, application);
    announce(stack().startSubject, application->GetType());
    if (empty && !serves) {
        application->Close(EC_KEY_BACK);
        return true;
    }
    OBS::LaterAt(0, [application, life = application->hostLife()] {
        if (!life.expired())
            application->Run(true);
    });
    return true;
}

ApplicationC* AppMgntC::GetActiveApp()
{
    auto& applications = stack().applications;
    const auto top = std::find_if(applications.rbegin(), applications.rend(),
                                  [](const auto& each) { return !each->m_bClosing; });
    return top == applications.rend() ? nullptr : top->get();
}

ApplicationC* AppMgntC::GetApplication(unsigned long type)
{
    for (const auto& application : stack().applications)
        if (application->GetType() == type && !application->m_bClosing)
            return application.get();
    return nullptr;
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

OBS::SubjectC* AppMgntC::GetAppStartSubject()
{
    return &stack().startSubject;
}

OBS::SubjectC* AppMgntC::GetAppCloseSubject()
{
    return &stack().closeSubject;
}

void AppMgntC::close(ApplicationC& application, long code)
{
    if (std::exchange(application.m_bClosing, true))
        return;
    OBS::LaterAt(0, [&application, life = application.hostLife(), code] {
        if (!life.expired())
            finishClose(&application, code);
    });
}

void AppMgntC::finishClose(ApplicationC* application, long code)
{
    auto& applications = stack().applications;
    for (const AppBaseC::OpenC& entry : std::vector(application->open().rbegin(), application->open().rend()))
        StageC::instance().hideWithin(entry);
    for (const AppBaseC::ClosingC& closing : application->detachAll())
        AppBaseC::tellClosed(closing, code);
    const auto found = std::find_if(applications.begin(), applications.end(),
                                    [application](const auto& each) { return each.get() == application; });
    if (found == applications.end())
        return;
    ApplicationC* const beneath = found == applications.begin() ? nullptr : (found - 1)->get();
    const std::shared_ptr<OBS::SubjectC> closed = application->m_spClosed;
    const unsigned long type = application->GetType();
    std::unique_ptr<ApplicationC> gone = std::move(*found);
    applications.erase(found);
    gone.reset();
    closed->NotifySync(0, static_cast<unsigned long>(code));
    announce(stack().closeSubject, type);
    if (!beneath || beneath->m_bClosing)
        return;
    const std::weak_ptr<void> life = beneath->hostLife();
    beneath->OnPreviousAppClosed(code);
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

#pragma once

#include <typeinfo>

#include "GUI_AppBase.h"
#include "GUI_FunctionKey.h"
#include "OBS_Observer.h"
#include "UTL_Command.h"

#include <functional>

namespace GUI {

/** What the user starts. It lives on the stack of applications from SetActiveApp until it has closed. */
class ApplicationC : public AppBaseC, public FunctionKeyEventI {
public:
    ApplicationC();
    ~ApplicationC() override;

    void SetApplicationNumber(unsigned long number) { m_ulNumber = number; }
    unsigned long GetApplicationNumber() const { return m_ulNumber; }
    void SetTxtApplicationId(unsigned long application) { m_ulTxtApplication = application; }
    unsigned long GetTxtApplicationId() const { return m_ulTxtApplication; }
    void SetCaptionTok(unsigned short token);
    void SetCaptionStr(const StringC& text) { m_sCaption = text; }
    StringC GetTitleStr() const { return m_sCaption; }

    bool Close(long code, bool ask = false);
    /** Code 0, data = close code, when the application is gone. */
    OBS::SubjectC* GetOnApplicationClosedSubject() { return m_spClosed.get(); }

    /** Once, in SetActiveApp. */
    virtual void OnInitApplication() {}
    /** First showing; the base starts what is active. */
    virtual void Run(bool) { activateOpen(); }
    virtual bool ConfirmClose(bool) { return true; }
    /** An application that lay on top has closed. */
    virtual void OnPreviousAppClosed(long) {}

protected:
    void endEmpty(long code) override { Close(code); }

private:
    friend class AppMgntC;

    unsigned long m_ulNumber = 0;
    unsigned long m_ulTxtApplication = 0;
    StringC m_sCaption;
    std::shared_ptr<OBS::SubjectC> m_spClosed = std::make_shared<OBS::SubjectC>();
    /** Running number of the applications started before it was constructed. */
    unsigned long m_ulConstructedAfter;
    unsigned long m_ulStarted = 0;
    bool m_bClosing = false;
};

/** An application that ends with its one controller, or its one dialog, and its code. */
class SingleControllerAppC : public ApplicationC {
public:
    bool SetController(ControllerC* controller) { return AddController(0, controller, true); }
};
class SingleDialogAppC : public ApplicationC {
public:
    bool SetDialog(DialogC* dialog) { return AddDialog(0, dialog, true); }
};

/** The stack of running applications, the active one on top. */
class AppMgntC {
public:
    static AppMgntC* Instance();

    /** Takes the application over and makes it the active one; false for null. */
    static bool SetActiveApp(ApplicationC* application);
    static ApplicationC* GetActiveApp();
    /** What the user comes back to when the active one closes; null for the lowest. */
    static ApplicationC* GetAppBeneath();

    /** Whether something that is open or waits beneath — an application, a controller, a page, a control — is
     * of such a class. */
    static bool IsOnStage(const std::function<bool(const std::type_info& type)>& isSuch);

    /** By type, that is by command id. */
    static ApplicationC* GetApplication(unsigned long type);
    static bool IsAppRunning(unsigned long type) { return GetApplication(type) != nullptr; }
    static bool IsAppActive(unsigned long type);

    /** The main menu alone is 1. An application that closes no longer counts, though its pages may still have
     * to be told. */
    static unsigned long GetNumberOfRunningApplications();
    /** Nothing but the lowest application is there any more, also none that closes. */
    static bool IsOnlyOneLeft();
    /** Closes the topmost application, without a question, unless it is the lowest one too. */
    static void CloseTop(long code);
    /** Closes all but the lowest application, without a question and one after the other, and calls when they
     * are gone with all their pages. What is modal ends first, then pages without an application. */
    static void CloseOthers(long code, std::function<void()> closed);
    /** Those whose command has one of the classes; null stands for the desktop's listing. */
    static unsigned long GetNumberOfRunningCmdTypes(unsigned long classes,
                                                    UTL::CommandListingI* listing = nullptr);

    /** Code = data = type; code 0 for a type above 65535. */
    static OBS::SubjectC* GetAppStartSubject();
    static OBS::SubjectC* GetAppCloseSubject();

private:
    friend class ApplicationC;
    friend class DesktopTaskC;
    friend class StageC;

    /** Beneath this one, or of all. */
    static ApplicationC* topmost(const ApplicationC* beneath);
    static void close(ApplicationC& application, long code);
    static void finishClose(ApplicationC& application, long code);
    static void run(ApplicationC& application);
    static void deleteAll();
};

}  // namespace GUI

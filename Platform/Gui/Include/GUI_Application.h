#pragma once

#include <typeinfo>

#include "GUI_AppBase.h"
#include "GUI_FunctionKey.h"
#include "OBS_Observer.h"
#include "UTL_Command.h"

#include <functional>

namespace GUI {

/** A program that the user starts. It lives on the stack of applications from SetActiveApp until it has
 * closed. */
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
    /** Notifies code 0, with the exit code as data, when the application has closed and has been deleted. */
    OBS::SubjectC* GetOnApplicationClosedSubject() { return m_spClosed.get(); }

    /** Called once, within SetActiveApp. */
    virtual void OnInitApplication() {}
    /** Called before the application is shown for the first time. This base brings its active pages to life.
     */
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
    /** How many applications had been started when this one was constructed. Later ones may have been started
     * by its constructor. */
    unsigned long m_ulConstructedAfter;
    unsigned long m_ulStarted = 0;
    bool m_bClosing = false;
};

/** An application with one controller, or with one dialog: it ends when that closes, with the same exit code.
 */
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
    /** The application to which the user comes back when the active one closes; null when there is none. */
    static ApplicationC* GetAppBeneath();

    /** Whether something that is open or waits beneath — an application, a controller, a page, a control — is
     * of such a class. */
    static bool IsOnStage(const std::function<bool(const std::type_info& type)>& isSuch);

    /** The running application of this type, which is the id of its command; null if none. */
    static ApplicationC* GetApplication(unsigned long type);
    static bool IsAppRunning(unsigned long type) { return GetApplication(type) != nullptr; }
    static bool IsAppActive(unsigned long type);

    /** 1 while only the main menu is there. An application that is closing no longer counts, though its pages
     * may still have to be told. */
    static unsigned long GetNumberOfRunningApplications();
    /** Whether no application but the lowest is there any more, not even one that is still closing. */
    static bool IsOnlyOneLeft();
    /** Closes the topmost application, without a question, unless it is the lowest one too. */
    static void CloseTop(long code);
    /** Closes all but the lowest application, without a question and one after the other, and calls `closed`
     * when they are gone with all their pages. Modal dialogs end first, then pages without an application. */
    static void CloseOthers(long code, std::function<void()> closed);
    /** Number of running applications whose command is of one of these classes. `listing` sorts the commands
     * into classes; null stands for the listing of the desktop. */
    static unsigned long GetNumberOfRunningCmdTypes(unsigned long classes,
                                                    UTL::CommandListingI* listing = nullptr);

    /** Notify with the type of the application as code and as data. The code is 0 for a type above 65535. */
    static OBS::SubjectC* GetAppStartSubject();
    static OBS::SubjectC* GetAppCloseSubject();

private:
    friend class ApplicationC;
    friend class DesktopTaskC;
    friend class StageC;

    /** The topmost application beneath this one, for null the topmost of all. Those that are closing do not
     * count. */
    static ApplicationC* topmost(const ApplicationC* beneath);
    static void close(ApplicationC& application, long code);
    static void finishClose(ApplicationC& application, long code);
    static void run(ApplicationC& application);
    static void deleteAll();
};

}  // namespace GUI

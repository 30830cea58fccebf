/*
 * Gives the GUI tests pages, controllers and programs that append the calls they receive to one
 * shared string, so that a test can compare the order of calls as plain text. A test starts
 * programs on the stage, drives them and reads the trace with taken(), which also empties it for
 * the next step. The templates wrap a dialog or controller class and hand activation on to it,
 * while the std::function members let a test act in the middle of a call. StageTest puts up the
 * clock, the driver and a menu before each test and takes them down afterwards.
 */
#pragma once

#include <functional>
#include <string>

#include "GUI_Application.h"
#include "GUI_Desktop.h"
#include "GUI_Driver.h"
#include "GUI_MessageDialog.h"
#include "GUI_SubSystem.h"
#include "GUI_TabbedDialog.h"
#include "UTL_Clock.h"
#include "UTL_Test.h"

/** Pages and controllers that write down the calls they get, as "name.Call(codes)". */
namespace trace {

// Inline, so that all source files of the test program share this one string.
inline std::string s_calls;

inline void note(const std::string& call) { s_calls += (s_calls.empty() ? "" : " ") + call; }

/** The calls since the last time. */
inline std::string taken() { return std::exchange(s_calls, {}); }

/** A value that the user types into: 5 with the first character, 6 when the entry has ended. */
class FieldC : public GUI::WindowC {
public:
    explicit FieldC(long id, short y = 60)
    {
        SetId(id);
        setRect({0, y, 300, 17});
    }

    bool canTakeFocus() const override { return true; }
    bool isEditing() const override { return m_bEditing; }
    bool handleKey(wchar_t key) override
    {
        if (key == GUI::KEYCODE_ESC || key == GUI::KEYCODE_ENTER) {
            const bool edited = m_bEditing;
            endEdit(key == GUI::KEYCODE_ENTER);
            return edited;
        }
        if (key < L' ' || key >= 600)
            return false;
        // exchange answers the old flag, so this branch runs for the first character alone. The
        // old value is kept for ESC, and 5 goes out while value is still empty: after typing 1 and
        // 2 the observers have had one 5 and value is "12".
        if (!std::exchange(m_bEditing, true)) {
            m_sOld = std::exchange(value, {});
            subject.Notify(5, static_cast<unsigned long>(GetId()));
        }
        value += key;
        return true;
    }
    void endEdit(bool accept) override
    {
        // The flag falls before 6 is sent, so a repeated call, even one out of an observer, does
        // nothing. 6 follows a cancelled entry too; by then value holds the old text again.
        if (!std::exchange(m_bEditing, false))
            return;
        if (!accept)
            value = m_sOld;
        subject.Notify(6, static_cast<unsigned long>(GetId()));
    }
    void writeTo(GUI::ScreenT& screen) override
    {
        GUI::ScreenT::LineT line;
        line.id = GetId();
        line.value = value;
        line.focus = hasFocusNow();
        line.rect = GetSize();
        screen.lines.push_back(line);
    }

    StringC value;
    OBS::SubjectC subject;

private:
    StringC m_sOld;
    bool m_bEditing = false;
};

template <class Dialog>
class TracedDialogC : public Dialog {
public:
    explicit TracedDialogC(std::string name) : m_sName(std::move(name)) {}
    ~TracedDialogC() override { note("~" + m_sName); }

    void OnInitDialog() override { note(m_sName + ".Init"); }
    void OnDialogActivated() override
    {
        // Written before the base class runs, so calls that the base sets off stand behind this
        // one in the trace.
        note(m_sName + ".Activated");
        Dialog::OnDialogActivated();
    }
    void OnDialogClosed(long code) override
    {
        note(m_sName + ".Closed(" + std::to_string(code) + ")");
        Dialog::OnDialogClosed(code);
    }
    void OnPreShow() override { note(m_sName + ".PreShow"); }
    void OnShow() override { note(m_sName + ".Show"); }
    void OnHide() override { note(m_sName + ".Hide"); }
    void OnFocusGot() override { note(m_sName + ".FocusGot"); }
    void OnFocusLost() override { note(m_sName + ".FocusLost"); }
    void OnF1Pressed() override { press(); }
    void OnF2Pressed() override { press(); }

    /** Called by F1 and by F2. */
    std::function<void()> press = [] {};

private:
    std::string m_sName;
};

using PageC = TracedDialogC<GUI::GeneralDialogC>;

template <class Controller>
class TracedControllerC : public Controller {
public:
    explicit TracedControllerC(std::string name) : m_sName(std::move(name)) {}
    /** The page becomes dialog 1 of the controller. */
    TracedControllerC(std::string name, GUI::DialogC* page) : TracedControllerC(std::move(name))
    {
        this->AddDialog(1, page, true);
    }
    ~TracedControllerC() override { note("~" + m_sName); }

    void Run() override
    {
        note(m_sName + ".Run");
        Controller::Run();
    }
    void OnInitController() override { note(m_sName + ".Init"); }
    void OnControllerActivated() override
    {
        note(m_sName + ".Activated");
        // Runs between the note and the base class, so what a test does here is traced after
        // Activated.
        activated();
        Controller::OnControllerActivated();
    }
    void OnControllerClosed(long code) override { note(m_sName + ".Closed(" + std::to_string(code) + ")"); }
    void OnTabActivated() override { note(m_sName + ".Tab"); }
    void OnTabDeactivated() override { note(m_sName + ".NoTab"); }
    void OnActiveControllerClosed(long id, long code) override
    {
        note(m_sName + ".ControllerClosed(" + std::to_string(id) + "," + std::to_string(code) + ")");
        controllerClosed(id);
    }
    void OnActiveDialogClosed(long id, long code) override
    {
        note(m_sName + ".DialogClosed(" + std::to_string(id) + "," + std::to_string(code) + ")");
    }
    bool ConfirmClose(bool) override { return !refuses; }
    void OnF1Pressed() override { press(); }
    void OnF3Pressed() override { note(m_sName + ".F3"); }

    // An empty std::function would throw when called; the default that does nothing lets a test
    // set just what it needs.
    std::function<void()> press = [] {};
    bool refuses = false;
    std::function<void()> activated = [] {};
    std::function<void(long id)> controllerClosed = [](long) {};

private:
    std::string m_sName;
};

using StepC = TracedControllerC<GUI::ControllerC>;

class TabsC : public TracedControllerC<GUI::TabbedControllerC> {
public:
    using TracedControllerC::TracedControllerC;

    void OnTabChange(unsigned char page, unsigned char old) override
    {
        note("tabs.Change(" + std::to_string(page) + "," + std::to_string(old) + ")");
    }
};

class ProgramC : public GUI::SingleControllerAppC {
public:
    explicit ProgramC(unsigned long type, GUI::ControllerC* controller = nullptr)
    {
        SetType(type);
        if (controller)
            SetController(controller);
    }
    ~ProgramC() override { note("~program" + std::to_string(GetType())); }

    void OnPreviousAppClosed(long code) override
    {
        note("program" + std::to_string(GetType()) + ".Previous(" + std::to_string(code) + ")");
    }
};

}  // namespace trace

/** A main menu (type 1) lies at the bottom; the test starts its programs on it. */
class StageTest : public UTL::TestC {
protected:
    // The clock is held before anything starts, and the calls of the menu's own start are thrown
    // away, so that a test begins with an empty trace.
    StageTest()
    {
        UTL::ClockC::Hold();
        menu = new trace::StepC("menu", new trace::PageC("list"));
        start(1, menu);
        trace::taken();
    }
    ~StageTest() override
    {
        // Stops the desktop while the clock is still held. The calls of this teardown are dropped,
        // as s_calls outlives the test and would carry them into the next one.
        GUI::DesktopTaskC().stop(BSS::TSK::STOP_NORMAL);
        UTL::ClockC::Release();
        trace::taken();
    }

    static trace::ProgramC* start(unsigned long type, GUI::ControllerC* controller)
    {
        auto* const program = new trace::ProgramC(type, controller);
        GUI::AppMgntC::SetActiveApp(program);
        OBS::Settle();
        return program;
    }

    // Being a member, the driver exists before the constructor's body starts the menu and is still
    // there when the destructor's body stops the desktop.
    GUI::DriverC driver;
    trace::StepC* menu;
};

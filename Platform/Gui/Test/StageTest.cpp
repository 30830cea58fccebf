/*
 * Plays scenes on a desktop whose clock and input the tests drive themselves, and compares the
 * handler calls noted on the way, as one string, with the order expected. Most scenes hang traced
 * controllers and pages below the menu of the fixture, press keys through the driver and read the
 * notes with taken(), which also empties them. Later scenes feed raw input to the running loop or
 * to the reader that decides whether a person had time to read what a key means. Clock, desktop,
 * input source and notes are shared by the whole process, so a test that replaces a source or ends
 * the loop has to put that back.
 */
#include <thread>

#include "GUI_LongWork.h"
#include "GUI_MessageDialog.h"
#include "GUI_Reading.h"
#include "GUI_SubSystem.h"
#include "Stage/Reader.h"
#include "TracedPages.h"

namespace {

using trace::FieldC;
using trace::PageC;
using trace::StepC;
using trace::taken;

/** A page with one field to type into. */
struct FormC {
    explicit FormC(const std::string& name) : page(new PageC(name)), field(new FieldC(7))
    {
        page->AddControl(field);
    }
    PageC* page;
    FieldC* field;
};

/** Hears a subject and does what the test wants. */
class ListenerC : public OBS::CommandC {
public:
    ListenerC(OBS::SubjectC& subject, std::function<void(unsigned short)> hear)
        : m_fHear(std::move(hear)), m_oObserver(this, &ListenerC::OnEvent)
    {
        m_oObserver.Attach(&subject);
    }

private:
    void OnEvent(unsigned short code, unsigned long) { m_fHear(code); }

    std::function<void(unsigned short)> m_fHear;
    // Declared after m_fHear and therefore destroyed before it, so the function still exists for
    // as long as the observer does.
    OBS::ObserverC m_oObserver;
};

// Opening brings both pages to life, also the hidden one, before the first is shown. Init comes
// only on the first opening; the second has Run and Activated alone and returns to the tab that
// was left.
TEST_F(StageTest, TabbedControllerTellsEveryPageInOrder)
{
    auto* const tabs = new trace::TabsC("tabs");
    tabs->AddPage(new StepC("A", new PageC("a")), 0, 6222);
    tabs->AddPage(new StepC("B", new PageC("b")), 0, 6222);
    menu->AddController(5, tabs, true);
    OBS::Settle();
    EXPECT_EQ(taken(), "tabs.Run tabs.Init tabs.Activated"
                       " A.Run A.Init A.Activated a.Init a.Activated"
                       " B.Run B.Init B.Activated b.Init b.Activated A.Tab"
                       " list.FocusLost list.Hide a.PreShow a.Show a.FocusGot");

    driver.F(6);
    EXPECT_EQ(taken(), "tabs.Change(1,0) A.NoTab B.Tab"
                       " a.FocusLost a.Hide b.PreShow b.Show b.FocusGot");

    // Only b was on the screen and loses focus, yet a is told of the closing too. Code 2 is what
    // ESC hands up through dialog, controller and parent.
    driver.Esc();
    EXPECT_EQ(taken(), "b.FocusLost b.Hide a.Closed(2) A.Closed(2) b.Closed(2) B.Closed(2)"
                       " tabs.DialogClosed(65535,2) tabs.Closed(2) menu.ControllerClosed(5,2)"
                       " list.PreShow list.Show list.FocusGot");

    menu->SetActiveController(5);
    OBS::Settle();
    EXPECT_EQ(taken(), "tabs.Run tabs.Activated A.Run A.Activated a.Activated B.Run B.Activated b.Activated"
                       " B.Tab list.FocusLost list.Hide b.PreShow b.Show b.FocusGot");
}

// A close asked for inside a handler takes effect only after the handler has returned. The parent
// may then destroy the controller while being told of its end, and free what the handler used.
TEST_F(StageTest, ParentMayDestroyTheClosedControllerAndThenItsJob)
{
    auto job = std::make_shared<std::string>("job");
    auto* const page = new PageC("page");
    menu->AddController(5, new StepC("step", page), true);
    // The weak pointer shows whether the job still exists after Close(): a close carried out at
    // once would have noted "too late".
    page->press = [page, seen = std::weak_ptr(job)] {
        page->owner()->GetActiveDialog()->Close(1);
        trace::note(seen.lock() ? "goes on" : "too late");
    };
    page->SetFunctionKey(KEY_F1, FKDef(L"CONT", page));
    menu->controllerClosed = [&](long id) {
        // The controller and its page are gone when this call returns, as ~step and ~page stand
        // before "job deleted"; only then is the job released.
        menu->DestroyController(id);
        trace::note("job deleted");
        job.reset();
    };
    OBS::Settle();
    taken();
    driver.F(1);
    EXPECT_EQ(taken(),
              "goes on page.FocusLost page.Hide page.Closed(1) step.DialogClosed(1,1) step.Closed(1)"
              " menu.ControllerClosed(5,1) ~step ~page job deleted list.PreShow list.Show list.FocusGot");
}

TEST_F(StageTest, WidgetMayLeaveAndBeDeletedInItsOwnNotification)
{
    FormC form("page");
    menu->AddController(5, new StepC("step", form.page), true);
    const ListenerC listener(form.field->subject, [&](unsigned short) {
        // A successful RemoveControl gives the field back to the caller, who has to delete it.
        // Here that happens while the field is still sending the notification, so nothing of it
        // may be touched on the way back.
        if (form.page->RemoveControl(form.field))
            delete form.field;
    });
    driver.Key(L'x');
    EXPECT_TRUE(driver.Screen().lines.empty());
    EXPECT_EQ(form.page->focused(), nullptr);
}

// The page is covered in three ways: by a dialog of its own controller, by a controller below that
// one and by another program. Each time it comes back with its text and is shown again without a
// second activation.
TEST_F(StageTest, ComingBackLeavesThePageAsItWas)
{
    FormC form("page");
    auto* const step = new StepC("step", form.page);
    menu->AddController(5, step, true);
    driver.Type(L"half");

    step->AddDialog(2, new PageC("above"), true);
    OBS::Settle();
    driver.Esc();
    step->AddController(3, new StepC("sub", new PageC("subpage")), true);
    OBS::Settle();
    driver.Esc();
    start(2, new StepC("other", new PageC("otherpage")));
    taken();
    driver.Esc();

    EXPECT_EQ(taken(), "otherpage.FocusLost otherpage.Hide otherpage.Closed(2) other.DialogClosed(1,2)"
                       " other.Closed(2) ~program2 ~other ~otherpage program1.Previous(2)"
                       " page.PreShow page.Show page.FocusGot");
    EXPECT_EQ(driver.Screen().lines.at(0).value.ToNarrow(), "half");
}

// The first ESC uncovers the dialog with id 1 and leaves the controller open. The second takes its
// last dialog, so step.Closed follows and the menu is told.
TEST_F(StageTest, EscapeShowsTheDialogBeneathAndEndsTheControllerWithItsLast)
{
    auto* const step = new StepC("step", new PageC("below"));
    menu->AddController(5, step, true);
    OBS::Settle();
    step->AddDialog(2, new PageC("above"), true);
    OBS::Settle();
    taken();
    driver.Esc();
    EXPECT_EQ(taken(), "above.FocusLost above.Hide above.Closed(2) step.DialogClosed(2,2)"
                       " below.PreShow below.Show below.FocusGot");
    driver.Esc();
    EXPECT_EQ(taken(), "below.FocusLost below.Hide below.Closed(2) step.DialogClosed(1,2) step.Closed(2)"
                       " menu.ControllerClosed(5,2) list.PreShow list.Show list.FocusGot");
}

// The timer closes the controller while the page's F1 handler waits in the box. The controller
// stops being active at once, but the closing calls and the destruction wait for the handler,
// which still sets the title of its page after the answer.
TEST_F(StageTest, PageLivesUntilItsHandlerHasLeftTheMessageBox)
{
    auto* const page = new PageC("page");
    menu->AddController(5, new StepC("step", page), true);
    menu->controllerClosed = [this](long id) { menu->DestroyController(id); };
    page->SetFunctionKey(KEY_F1, FKDef(L"ASK", page));
    page->press = [page] {
        GUI::MessageDialogC box;
        box.SetMessageStr(L"Sure?");
        box.SetResultMask(GUI::MessageDialogC::MR_YES | GUI::MessageDialogC::MR_NO);
        trace::note("answer " + std::to_string(box.Execute()));
        page->SetTitleStr(L"still here");
    };
    page->SetTimer(10, 0);
    GUI::TimerC timer;
    const ListenerC listener(*timer.GetSubject(), [this](unsigned short) {
        menu->GetController(5)->Close(3);
        trace::note("closed " + std::to_string(menu->GetActiveController() == nullptr));
    });
    // One unit is 10 ms, so this fires after 200 ms, well within the 1000 ms waited inside the
    // box.
    timer.SetTimer(20, 0);
    OBS::Settle();
    taken();
    driver.AtModal([this] {
        driver.Wait(1000);
        EXPECT_EQ(driver.Screen().box->text, L"Sure?");
        driver.F(4);
    });
    driver.F(1);
    EXPECT_EQ(taken(), "closed 1 answer 4 page.FocusLost page.Hide page.Closed(3) step.Closed(3)"
                       " menu.ControllerClosed(5,3) ~step ~page list.PreShow list.Show list.FocusGot");
}

/** An application without pages that starts another one in its constructor. */
class WrapperC : public trace::ProgramC {
public:
    WrapperC() : ProgramC(720)
    {
        // The inner program becomes active before the outer one has been handed to SetActiveApp.
        // It must stay on top all the same when the outer call goes on.
        GUI::AppMgntC::SetActiveApp(new ProgramC(721, new StepC("import", new PageC("importpage"))));
    }
};

// Menu, wrapper and import make three. One ESC ends the import, and the wrapper with nothing to
// show must go with it.
TEST_F(StageTest, ApplicationThatOnlyStartsAnotherLiesBeneathItAndEndsWithIt)
{
    GUI::AppMgntC::SetActiveApp(new WrapperC);
    OBS::Settle();
    EXPECT_EQ(GUI::AppMgntC::GetNumberOfRunningApplications(), 3U);
    EXPECT_TRUE(GUI::AppMgntC::IsAppActive(721));
    taken();
    driver.Esc();
    const std::string calls = taken();
    EXPECT_EQ(GUI::AppMgntC::GetNumberOfRunningApplications(), 1U);
    // First and last find at the same place mean the menu was told once, not once for each of the
    // two programs that ended.
    EXPECT_EQ(calls.find("program1.Previous(2)"), calls.rfind("program1.Previous(2)"));
    EXPECT_NE(calls.find("program1.Previous(2)"), std::string::npos) << calls;
}

/** Refuses while the user types, as the commands of USER and PROG do. */
class UserCommandC : public UTL::CommandI {
public:
    long Execute() override
    {
        trace::note("USER");
        return 0;
    }
    // While an entry is open the key does nothing, and it does not end the entry either.
    bool CanExecute() const override { return !GUI::SubSystemC::IsInEditMode(); }
};

// Code 5 comes when an entry begins and 6 when it ends. F2 must end the entry before its handler
// runs, so that the handler finds 12 in the model.
TEST_F(StageTest, FunctionKeyFindsTheEntryEnded)
{
    FormC form("page");
    menu->AddController(5, new StepC("step", form.page), true);
    StringC model;
    const ListenerC listener(form.field->subject, [&](unsigned short code) {
        trace::note(std::to_string(code));
        model = form.field->value;
    });
    form.page->SetFunctionKey(KEY_F2, FKDef(L"STORE", form.page));
    form.page->press = [&] { trace::note("stores " + model.ToNarrow()); };
    GUI::DesktopC::Instance()->SetFixKeyCommand(KEY_USER, std::make_unique<UserCommandC>());
    OBS::Settle();
    taken();

    driver.Type(L"12");
    // Only 5 has been noted afterwards: the command refused, and the entry is still open.
    driver.FixKey(KEY_USER);
    EXPECT_EQ(taken(), "5");
    driver.F(2);
    EXPECT_EQ(taken(), "6 stores 12");
    driver.FixKey(KEY_USER);
    EXPECT_EQ(taken(), "USER");
    driver.Type(L"3");
    // ESC ends the entry too, but takes the typed 3 back first, so the value copied at code 6 is
    // 12 again.
    driver.Esc();
    EXPECT_EQ(taken(), "5 6");
    EXPECT_EQ(model, L"12");
}

// F1 ends the entry, and the notification of that end puts another page on top. The press was
// meant for the page now covered, so neither page may get it.
TEST_F(StageTest, KeyIsDroppedWhenTheEndOfTheEntryOpensAnotherPage)
{
    FormC form("page");
    auto* const step = new StepC("step", form.page);
    menu->AddController(5, step, true);
    const ListenerC listener(form.field->subject, [&](unsigned short code) {
        if (code == 6)
            step->AddDialog(2, new PageC("above"), true);
    });
    form.page->SetFunctionKey(KEY_F1, FKDef(L"CONT", form.page));
    form.page->press = [] { trace::note("F1"); };
    OBS::Settle();
    driver.Type(L"1");
    taken();
    driver.F(1);
    EXPECT_EQ(taken().find("F1"), std::string::npos);
}

// The lookup goes from page to controller and stops at the first set that defines the key, whether
// or not that definition can be pressed.
TEST_F(StageTest, FunctionKeyBelongsToTheInnermostSetThatDefinesIt)
{
    auto* const page = new PageC("page");
    auto* const step = new StepC("step", page);
    menu->AddController(5, step, true);
    step->SetFunctionKey(KEY_F3, FKDef(L"OUTER", step));
    page->SetFunctionKey(KEY_F3, FKDef(L"INNER", page));
    OBS::Settle();
    taken();

    EXPECT_EQ(driver.Screen().keys[KEY_F3].text, L"INNER");
    driver.F(3);
    // An empty record means the controller was not asked: its own F3 would have been noted as
    // step.F3.
    EXPECT_EQ(taken(), "");
    // Hiding keeps the definition and shows it blank, so it still covers OUTER. Only the empty
    // FKDef below removes it and lets the outer key through.
    page->HideFunctionKey(KEY_F3);
    EXPECT_EQ(driver.Screen().keys[KEY_F3].text, L"");
    driver.F(3);
    EXPECT_EQ(taken(), "");
    page->SetFunctionKey(KEY_F3, FKDef());
    EXPECT_EQ(driver.Screen().keys[KEY_F3].text, L"OUTER");
    driver.F(3);
    EXPECT_EQ(taken(), "step.F3");
    // A disabled key keeps its place on the screen but calls no handler.
    step->DisableFunctionKey(KEY_F3);
    EXPECT_FALSE(driver.Screen().keys[KEY_F3].enabled);
    driver.F(3);
    EXPECT_EQ(taken(), "");
}

// Choosing dialog 2 lays it over dialog 1, hence two ESC to close the controller. Reopening starts
// again with dialog 1, not with the one shown last.
TEST_F(StageTest, ReopenedControllerBeginsWhereItBegan)
{
    auto* const step = new StepC("step", new PageC("first"));
    step->AddDialog(2, new PageC("second"));
    menu->AddController(5, step, true);
    OBS::Settle();
    EXPECT_EQ(step->GetActiveDialog()->GetId(), 1);
    step->SetActiveDialog(2);
    driver.Esc();
    driver.Esc();
    EXPECT_EQ(menu->GetActiveController(), nullptr);
    menu->SetActiveController(5);
    EXPECT_EQ(step->GetActiveDialog()->GetId(), 1);

    // A dialog chosen while the controller comes to life replaces its first one: a single ESC ends the
    // controller.
    driver.Esc();
    // Runs during the activation, when dialog 1 has not been shown yet. Dialog 2 takes its place
    // instead of covering it.
    step->activated = [step] { step->SetActiveDialog(2); };
    menu->SetActiveController(5);
    OBS::Settle();
    EXPECT_EQ(GUI::DesktopC::Instance()->GetCurrentWindow()->GetId(), 2);
    driver.Esc();
    EXPECT_EQ(menu->GetActiveController(), nullptr);
}

// With false, choosing what is active already does nothing. Otherwise it activates the page again,
// and two requests within one handler are merged into a single call.
TEST_F(StageTest, ChoosingWhatIsActiveBringsItToLifeOnceAndOnlyOnRequest)
{
    auto* const step = new StepC("step", new PageC("page"));
    menu->AddController(5, step, true);
    OBS::Settle();
    taken();
    menu->SetActiveController(5, false);
    step->SetActiveDialog(1, false);
    OBS::Settle();
    EXPECT_EQ(taken(), "");
    // Both calls have to be made within one handler; outside of it each could be carried out on
    // its own.
    OBS::Handle([step] {
        step->SetActiveDialog(1);
        step->SetActiveDialog(1);
    });
    EXPECT_EQ(taken(), "page.Activated");
}

// The user command would be willing, as no entry is open, so it is the open box that keeps the key
// from it.
TEST_F(StageTest, ModalDialogKeepsTheDesktopQuietAndFailsWithoutAnAnswer)
{
    GUI::DesktopC::Instance()->SetFixKeyCommand(KEY_USER, std::make_unique<UserCommandC>());
    GUI::MessageDialogC box;
    box.SetResultMask(GUI::MessageDialogC::MR_RETRY | GUI::MessageDialogC::MR_GIVE_UP);
    driver.AtModal([this] {
        driver.FixKey(KEY_USER);
        driver.F(1);
        EXPECT_TRUE(GUI::IsMessageDialogActive());
        driver.F(4);
    });
    EXPECT_EQ(box.Execute(), GUI::MessageDialogC::MR_RETRY);
    EXPECT_EQ(taken(), "");
    // No one is set to answer the second box. It has to report a failed check and return GIVE_UP
    // rather than wait for ever, and the failure must be announced before it happens.
    expectFailedChecks(1);
    EXPECT_EQ(box.Execute(), GUI::MessageDialogC::MR_GIVE_UP);
}

/** A page that shows a value of a record and writes it back. */
class RecordPageC : public GUI::GeneralDialogC {
public:
    explicit RecordPageC(StringC& value) : m_sValue(value), m_poField(new FieldC(1))
    {
        AddControl(m_poField);
    }
    void RefreshControls() override { m_poField->value = m_sValue; }
    void UpdateData() override { m_sValue = m_poField->value; }

private:
    StringC& m_sValue;
    FieldC* m_poField;
};

// Only the first tab has been on the screen when everything is stored. The second record keeps
// "two" only if its page was filled beforehand or is left out of the storing.
TEST_F(StageTest, StoringWritesBackThePagesThatWereNeverShown)
{
    StringC first = L"one";
    StringC second = L"two";
    auto* const tabs = new GUI::TabbedDialogC;
    tabs->AddPage(new RecordPageC(first), 6222);
    tabs->AddPage(new RecordPageC(second), 6222);
    menu->AddDialog(2, tabs, true);
    OBS::Settle();
    EXPECT_EQ(driver.Screen().tabs.size(), 2U);
    tabs->UpdateData();
    EXPECT_EQ(first, L"one");
    EXPECT_EQ(second, L"two");
}

// RemovePage takes away the tab and hands back the page without destroying it. Its controller B
// still owns it and activates it with the others.
TEST_F(StageTest, PageWhoseTabWasTakenOutLivesOnAndComesBack)
{
    auto* const tabs = new trace::TabsC("tabs");
    auto* const page = new PageC("b");
    tabs->AddPage(new StepC("A", new PageC("a")), 0, 6222);
    tabs->AddPage(new StepC("B", page), 0, 6222);
    EXPECT_EQ(tabs->GetTabbedDialog()->RemovePage(1), page);
    menu->AddController(5, tabs, true);
    OBS::Settle();
    EXPECT_NE(taken().find("B.Activated b.Init b.Activated"), std::string::npos);
    EXPECT_EQ(driver.Screen().tabs.size(), 1U);
    EXPECT_TRUE(tabs->GetTabbedDialog()->AddPage(page, 6222));
    // The page is in already, so the second attempt is refused and no third tab appears.
    EXPECT_FALSE(tabs->GetTabbedDialog()->AddPage(page, 6222));
    driver.F(6);
    EXPECT_EQ(GUI::DesktopC::Instance()->GetCurrentWindow(), page);
    EXPECT_EQ(GUI::DesktopC::Instance()->GetCurrentController(), tabs);
}

/** A field that lets the user choose on a page of its own. */
class ChooserC : public FieldC, public GUI::ControllerC {
public:
    // The controller is added without being activated, so the list stays closed until ENTER is
    // pressed.
    ChooserC() : FieldC(9) { AddController(0, new StepC("chooser", new PageC("list"))); }
    // The comparison comes first, so other keys open nothing. The key counts as handled only if
    // the pages could be opened.
    bool handleKey(wchar_t key) override { return key == GUI::KEYCODE_ENTER && SetActiveController(0); }
    void pagesClosed(long code) override { trace::note("chosen " + std::to_string(code)); }
};

// The list covers the page but belongs to a control on it. The page is hidden, not closed, and the
// caption of the menu stays.
TEST_F(StageTest, PagesOfAControlCoverItsDialogAndLeaveItInPlace)
{
    menu->GetActiveDialog()->SetCaptionStr(L"Export");
    auto* const page = new PageC("page");
    page->AddControl(new ChooserC);
    menu->AddController(5, new StepC("step", page), true);
    OBS::Settle();
    taken();
    // The second round proves that the chooser can be opened again after its controller was
    // closed.
    for (int round = 0; round < 2; ++round) {
        driver.Enter();
        EXPECT_NE(taken().find("page.FocusLost page.Hide list.PreShow"), std::string::npos);
        EXPECT_EQ(driver.Screen().caption, L"Export");
        driver.Esc();
        EXPECT_EQ(taken(),
                  "list.FocusLost list.Hide list.Closed(2) chooser.DialogClosed(1,2) chooser.Closed(2)"
                  " chosen 2 page.PreShow page.Show page.FocusGot");
    }
    driver.Enter();
    // This variant of F6 closes the pages with 3 where ESC gave 2; the control learns the code and
    // its page is current again.
    driver.F(6, true);
    EXPECT_NE(taken().find("chosen 3"), std::string::npos);
    EXPECT_EQ(GUI::DesktopC::Instance()->GetCurrentWindow(), page);
}

// The covered page is told as well as the visible one, and the inner controller ends before the
// outer. The menu hears of it last, when the program and its pages are destroyed.
TEST_F(StageTest, ClosingAnApplicationTellsEveryPageInIt)
{
    auto* const step = new StepC("step", new PageC("page"));
    trace::ProgramC* const program = start(2, step);
    step->AddController(3, new StepC("sub", new PageC("subpage")), true);
    step->controllerClosed = [step](long id) { step->DestroyController(id); };
    OBS::Settle();
    const ListenerC closed(*program->GetOnApplicationClosedSubject(),
                           [](unsigned short) { trace::note("program gone"); });
    const ListenerC close(*GUI::AppMgntC::GetAppCloseSubject(),
                          [](unsigned short code) { trace::note("closed " + std::to_string(code)); });
    taken();
    // Within one handler the first code wins: 7 is passed on and 8 is ignored. The program no
    // longer counts as running at once, although its pages are told only after the handler.
    OBS::Handle([program] {
        program->Close(7);
        program->Close(8);
        EXPECT_FALSE(GUI::AppMgntC::IsAppRunning(2));
    });
    EXPECT_EQ(taken(), "subpage.FocusLost subpage.Hide page.Closed(7) subpage.Closed(7) sub.Closed(7)"
                       " step.ControllerClosed(3,7) ~sub ~subpage step.Closed(7)"
                       " ~program2 ~step ~page program gone closed 2 program1.Previous(7)"
                       " list.PreShow list.Show list.FocusGot");
}

TEST_F(StageTest, FocusMovesOnWhenItsWidgetGoes)
{
    auto* const page = new PageC("page");
    for (short i = 1; i <= 3; ++i)
        page->AddControl(new FieldC(i, static_cast<short>(40 + 20 * i)));
    menu->AddController(5, new StepC("step", page), true);
    driver.Key(GUI::KEYCODE_DOWN);
    EXPECT_EQ(page->focused()->GetId(), 2);
    // Field 2 has the focus as it goes. The focus must move on to field 3 and not stay with the
    // destroyed widget.
    page->Find(2)->Destroy();
    OBS::Settle();
    EXPECT_EQ(page->focused()->GetId(), 3);
    driver.Tap(1);
    EXPECT_EQ(page->focused()->GetId(), 1);
}

TEST_F(StageTest, AWaitLetsTheTimeGoOnAndEndsOnRequest)
{
    GUI::ModalDelayC delay;
    GUI::TimerC timer;
    const ListenerC listener(*timer.GetSubject(), [&](unsigned short) { delay.EndDelay(); });
    timer.SetTimer(50, 0);
    const long long begin = UTL::ClockC::Ticks();
    delay.SetDelay(2000);
    delay.Execute();
    EXPECT_FALSE(delay.IsDelayElapsed());
    // The timer of 50 units fires after 500 ms and ends the wait of 2000 ms early. The clock has
    // advanced by exactly that much, and the delay does not count as elapsed.
    EXPECT_EQ(UTL::ClockC::Ticks() - begin, 500);
    // The timer fires only once, so nobody ends this wait and it runs to its end.
    delay.Execute();
    EXPECT_TRUE(delay.IsDelayElapsed());
}

// The loop asks the source because it waits for input; ESCPending() asks the same source from
// inside a handler, where input is not awaited. The source can tell the two apart by IsAwaited().
TEST_F(StageTest, HandlerThatLooksForEscapeAwaitsNoInput)
{
    std::vector<bool> awaited;
    GUI::InputC::SetSource([&awaited] {
        awaited.push_back(GUI::InputC::IsAwaited());
        // Only the first call looks for ESC, since that look calls this source again and would
        // otherwise never end.
        if (awaited.size() == 1)
            GUI::SubSystemC::ESCPending();
        GUI::SubSystemC::EndLoop();
        return false;
    });
    GUI::SubSystemC::RunLoop();
    GUI::InputC::SetSource(nullptr);
    EXPECT_EQ(awaited, (std::vector{true, false}));
    // Forgets the end for the tests that follow in this process.
    GUI::DesktopTaskC().stop(BSS::TSK::STOP_NORMAL);
}

/** A page whose F1 counts its presses, and is called STORE after the first. */
class SurveyPageC : public PageC {
public:
    SurveyPageC() : PageC("survey") { name(L"STOP"); }
    void OnF1Pressed() override
    {
        // Counted before the box opens, so stored is already 2 while the handler still waits for
        // the confirmation.
        ++stored;
        name(L"STORE");
        // Only the second press asks. The third one stores without a box, which lets a test see
        // that the page has got its keys back.
        if (stored == 2 && GUI::MessageDialogC().Execute() == GUI::MessageDialogC::MR_OK)
            ++confirmed;
    }

    int stored = 0;
    int confirmed = 0;

private:
    void name(const wchar_t* label) { SetFunctionKey(KEY_F1, FKDef(StringC(label), this)); }
};

/** Does the work while a person looks at the screen and presses what the source gives. */
static void asPerson(const std::function<bool()>& source, const std::function<void()>& work)
{
    GUI::InputC::SetSource(source);
    GUI::DesktopC::Instance()->OnScreen([](const GUI::ScreenT&) {});
    GUI::SetRead(true);
    work();
    GUI::SetRead(false);
    GUI::DesktopC::Instance()->OnScreen(nullptr);
    GUI::InputC::SetSource(nullptr);
    GUI::DesktopTaskC().stop(BSS::TSK::STOP_NORMAL);
}

// News that arrives after the page has spoken is marked as later. A new message of the page drops
// it, and otherwise it goes by itself after its 4 seconds.
TEST_F(StageTest, NewsStandBesideWhatThePageSays)
{
    GUI::DesktopC& desktop = *GUI::DesktopC::Instance();
    GUI::DialogC& page = *desktop.GetCurrentWindow();
    page.ShowMsgStr(L"Stored: A");
    desktop.MessageShow(L"Lost.", 4);
    EXPECT_TRUE(driver.Screen().isMessageLater);
    page.ShowMsgStr(L"Stored: B");
    EXPECT_FALSE(driver.Screen().isMessageLater) << "what was told before may be true no more";
    desktop.MessageShow(L"Lost.", 4);
    EXPECT_TRUE(driver.Screen().isMessageLater);
    driver.Wait(4000);
    EXPECT_FALSE(driver.Screen().isMessageLater);
}

// The first press renames F1, so the next one after 90 ms does not count, but one 300 ms later
// does and opens the box. There 100 ms are too short and another 300 ms enough. After the box the
// page has to be read afresh: 90 ms fail, 150 ms more succeed.
TEST_F(StageTest, APersonAnswersOnlyWhatHeHasHadTheTimeToRead)
{
    auto* const page = new SurveyPageC;
    menu->AddController(5, new StepC("step", page), true);
    OBS::Settle();
    // Milliseconds before each F1; then how often it stored, and whether the message was confirmed.
    constexpr struct {
        long wait;
        int stored, confirmed;
    } PRESSES[] = {{1000, 1, 0}, {90, 1, 0}, {300, 2, 0}, {100, 2, 0}, {300, 2, 1}, {90, 2, 1}, {150, 3, 1}};
    size_t next = 0;
    const auto press = [&] {
        // While a handler works nobody reads the screen, so the person presses nothing and no row
        // is used up.
        if (!GUI::InputC::IsAwaited())
            return false;
        // The loop has dealt with the previous press by the time it asks again, so its result can
        // be checked only now.
        if (next > 0) {
            EXPECT_EQ(page->stored, PRESSES[next - 1].stored) << next;
            EXPECT_EQ(page->confirmed, PRESSES[next - 1].confirmed) << next;
        }
        if (next == std::size(PRESSES)) {
            GUI::SubSystemC::EndLoop();
            return false;
        }
        UTL::ClockC::Advance(PRESSES[next++].wait);
        GUI::InputC::F(1);
        return true;
    };
    asPerson(press, GUI::SubSystemC::RunLoop);
    EXPECT_EQ(next, std::size(PRESSES));
}

// The second F1 comes 90 ms after the key was renamed and is dropped with a message. What is typed
// behind it is dropped as well and named in the message, even after a pause of 2000 ms, until
// ENTER finishes that entry.
TEST_F(StageTest, WhoTypesBehindAKeyThatDidNotCountReadsSo)
{
    menu->AddController(5, new StepC("step", new SurveyPageC), true);
    GUI::DesktopC::Instance()->MessageShow(L"Known.", 4);
    OBS::Settle();
    struct PressT {
        long wait;
        wchar_t letter;
        const wchar_t* message;
    };
    constexpr PressT PRESSES[] = {{1000, 0, L""},
                                  {90, 0, L"Too early: STORE did not count. Known."},
                                  {100, L'7', L"Too early: STORE and what was typed did not count."},
                                  {2000, L'7', L"Too early: STORE and what was typed did not count."},
                                  {200, L'8', L"Too early: STORE and what was typed did not count."},
                                  {200, GUI::KEYCODE_ENTER, L""}};
    size_t next = 0;
    const auto press = [&] {
        if (!GUI::InputC::IsAwaited())
            return false;
        if (next > 0)
            EXPECT_EQ(driver.Screen().pageMessage, PRESSES[next - 1].message) << next;
        if (next == std::size(PRESSES)) {
            GUI::SubSystemC::EndLoop();
            return false;
        }
        const PressT& now = PRESSES[next++];
        UTL::ClockC::Advance(now.wait);
        // Rows with letter 0 stand for F1.
        now.letter ? GUI::InputC::Key(now.letter) : GUI::InputC::F(1);
        return true;
    };
    asPerson(press, GUI::SubSystemC::RunLoop);
}

/** A person who has looked at a screen for a second. */
struct PersonT {
    explicit PersonT(const StringC& label = {})
    {
        reader.setPerson(true);
        screen.keys[0].text = screen.keys[1].text = label;
        reader.see(screen, 0);
        UTL::ClockC::Advance(1000);
    }

    bool press(GUI::InputEventC event)
    {
        // The rows of the tests carry no time; the reader needs the moment of the press to compare
        // it with what was on the screen.
        event.time = UTL::ClockC::Ticks();
        return reader.hasRead(event);
    }

    GUI::ReaderC reader;
    GUI::ScreenT screen;
};

// The same key again within 90 ms counts as one press held too long if it opened a page, and after
// 150 ms as a new one. Another key with its old label counts at 100 ms. A hotkey is held to this
// even on the same page, while a repeated letter counts at once.
TEST(ReaderTest, AKeyPressedTwiceMeansWhatItDidFirst)
{
    using KindT = GUI::InputEventC::KindT;
    constexpr long F1 = 0, F2 = 1;
    // The first press opens a page whose keys have the same labels.
    constexpr struct {
        KindT kind;
        long first, second, wait;
        bool opensPage, counts;
    } PRESSES[] = {
        {KindT::FUNCTION_KEY, F1, F1, 90, true, false}, {KindT::FUNCTION_KEY, F1, F1, 150, true, true},
        {KindT::FUNCTION_KEY, F1, F2, 100, true, true}, {KindT::FUNCTION_KEY, F1, F1, 90, false, true},
        {KindT::HOTKEY, 3, 3, 90, false, false},        {KindT::HOTKEY, 3, 3, 150, false, true},
        {KindT::HOTKEY, 3, 4, 100, true, true},         {KindT::KEY, L'1', L'1', 0, true, true},
    };
    for (const auto& press : PRESSES) {
        PersonT person(L"STORE");
        EXPECT_TRUE(person.press({.kind = press.kind, .value = press.first}));
        // Only the title tells the new page from the old one, as the labels stay the same.
        person.screen.title = press.opensPage ? L"Average" : L"";
        person.reader.see(person.screen, 0);
        UTL::ClockC::Advance(press.wait);
        EXPECT_EQ(person.press({.kind = press.kind, .value = press.second}), press.counts)
            << &press - PRESSES;
    }
}

// After 100 ms a new label is too fresh to be read, unless the person's own key brought it. A
// question has to be read even then, so the 7 in the last row cancels that exception.
TEST(ReaderTest, WhatTheOwnKeyBringsIsKnownByHeartButForQuestions)
{
    constexpr struct {
        bool byKey;
        unsigned long question;
        bool counts;
    } CASES[] = {{true, 0, true}, {false, 0, false}, {true, 7, false}};
    for (const auto& test : CASES) {
        PersonT person;
        person.reader.setAtWork(test.byKey);
        person.screen.keys[0].text = L"ALL";
        person.reader.see(person.screen, test.question);
        UTL::ClockC::Advance(100);
        EXPECT_EQ(person.press({.kind = GUI::InputEventC::FUNCTION_KEY}), test.counts) << &test - CASES;
    }
}

// A page that opened because of a typed letter may be closed by ESC after only 200 ms, as that
// undoes the typing. This does not hold for a message box, nor when a function key or ESC itself
// brought the page.
TEST(ReaderTest, EscTakesBackThePageThatWhatWasTypedHasBrought)
{
    using GUI::InputEventC;
    constexpr InputEventC F1{.kind = InputEventC::FUNCTION_KEY};
    constexpr InputEventC LETTER{.kind = InputEventC::KEY, .value = L'1'};
    constexpr InputEventC ESC{.kind = InputEventC::KEY, .value = GUI::KEYCODE_ESC};
    const struct {
        InputEventC before;
        bool isMessage, counts;
    } CASES[] = {{LETTER, false, true}, {LETTER, true, false}, {F1, false, false}, {ESC, false, false}};
    for (const auto& test : CASES) {
        PersonT person;
        EXPECT_TRUE(person.press(test.before));
        person.reader.setAtWork(true);
        if (test.isMessage)
            person.screen.box.emplace();
        // The screen is announced as a question in every row, so 200 ms would be too short without
        // the exception.
        person.reader.see(person.screen, 7);
        UTL::ClockC::Advance(200);
        EXPECT_EQ(person.press(ESC), test.counts) << &test - CASES;
    }
}

// Once a key has been refused, the typing behind it is refused with it, so that no half of an
// entry lands on the wrong page. It ends with a long enough pause, with a tap, or with a key that
// can be read by now.
TEST(ReaderTest, WhatIsTypedAheadCountsWholeOrNotAtAll)
{
    using KindT = GUI::InputEventC::KindT;
    constexpr long F1 = 0;
    struct PressT {
        KindT kind;
        long value, wait;
        bool counts;
    };
    // F1 has just changed what it is called, then comes F1 again.
    const struct {
        const char* what;
        bool opensMessage;
        std::vector<PressT> presses;
    } CASES[] = {
        {"an entry for the page that did not open, with the key that uses it",
         false,
         {{KindT::KEY, L'7', 300, false},
          {KindT::KEY, L'7', 1400, false},
          {KindT::KEY, GUI::KEYCODE_ENTER, 500, false},
          {KindT::FUNCTION_KEY, F1, 900, false},
          {KindT::KEY, L'7', 200, false},
          {KindT::KEY, L'7', 1500, true},
          {KindT::FUNCTION_KEY, F1, 300, true}}},
        {"the next id, after a key that was pressed twice by accident",
         false,
         {{KindT::KEY, L'7', 800, true}, {KindT::KEY, L'7', 10, true}}},
        {"the same key once more, now that it can be read",
         false,
         {{KindT::FUNCTION_KEY, F1, 400, true}, {KindT::KEY, L'7', 200, false}}},
        {"the mark moves, and the entry still belongs elsewhere",
         false,
         {{KindT::KEY, GUI::KEYCODE_DOWN, 200, true}, {KindT::KEY, L'7', 200, false}}},
        {"who taps has looked", false, {{KindT::KEY, L'7', 300, false}, {KindT::TAP, 0, 500, true}}},
        {"an entry that a message would swallow, and ENTER would confirm that",
         true,
         {{KindT::KEY, L'7', 2000, false}, {KindT::KEY, GUI::KEYCODE_ENTER, 500, false}}},
    };
    for (const auto& test : CASES) {
        PersonT person;
        person.screen.keys[F1].text = L"STORE";
        if (test.opensMessage)
            person.screen.box.emplace();
        person.reader.see(person.screen, test.opensMessage);
        // The clock has not moved since the label changed, so this first F1 is refused in every
        // case, and the rows start from that refusal.
        EXPECT_FALSE(person.press({.kind = KindT::FUNCTION_KEY, .value = F1})) << test.what;
        for (const PressT& press : test.presses) {
            UTL::ClockC::Advance(press.wait);
            EXPECT_EQ(person.press({.kind = press.kind, .value = press.value}), press.counts)
                << test.what << ": " << &press - test.presses.data();
        }
    }
}

// With the key at 0 and work until 3000, a letter stamped 2000 was typed without seeing the
// result. The long gap must not make it count. The next letter is stamped 4500, after the work,
// and counts.
TEST(ReaderTest, AnEntryWrittenWhileThePageIsAtWorkGoesWithTheKeyBeforeIt)
{
    GUI::ReaderC reader;
    const long long pressed = UTL::ClockC::Ticks();
    UTL::ClockC::Advance(3000);  // a slow card
    EXPECT_FALSE(
        reader.hasRead({.kind = GUI::InputEventC::FUNCTION_KEY, .time = pressed, .isForgotten = true}));
    EXPECT_FALSE(reader.hasRead({.kind = GUI::InputEventC::KEY, .value = L'7', .time = pressed + 2000}));
    UTL::ClockC::Advance(1500);
    EXPECT_TRUE(reader.hasRead({.kind = GUI::InputEventC::KEY, .value = L'7', .time = UTL::ClockC::Ticks()}));
}

/** A page whose F1 works for a long time. */
class SlowPageC : public PageC {
public:
    SlowPageC() : PageC("slow")
    {
        for (const FncKeys key : {KEY_F1, KEY_F2})
            SetFunctionKey(key, FKDef(StringC(L"GO"), this));
    }
    // Moves the clock instead of really waiting, so the page appears busy for 500 ms without
    // slowing down the test.
    void OnF1Pressed() override { UTL::ClockC::Advance(500); }
    void OnF2Pressed() override { typed += L"F2"; }
    bool OnKeyPress(wchar_t key, bool pressed) override
    {
        // A key is reported when pressed and when released; only the press is kept, or each letter
        // would stand twice.
        if (pressed)
            typed += key;
        return true;
    }

    std::wstring typed;
};

// The letters 5 and 1 go to the first page and F6 then turns to the second. F2 and 7 were pressed
// before that page could be seen, so it must get neither.
TEST_F(StageTest, LettersAndPagePressedWhileAPageIsSlowAreKept)
{
    auto* const page = new SlowPageC;
    auto* const next = new SlowPageC;
    auto* const tabs = new trace::TabsC("tabs");
    tabs->AddPage(new StepC("A", page), 0, 6222);
    tabs->AddPage(new StepC("B", next), 0, 6222);
    menu->AddController(5, tabs, true);
    OBS::Settle();
    int asked = 0;
    GUI::InputC::SetSource([&] {
        if (asked++ == 0) {
            GUI::InputC::F(1);
            return true;
        }
        // The counter has been raised by the comparison above, so 2 means the second call: the
        // whole burst is queued at once, and the third call ends the loop.
        if (asked == 2) {
            GUI::InputC::Key(L'5');
            GUI::InputC::Key(L'1');
            GUI::InputC::F(6);
            GUI::InputC::F(2);
            GUI::InputC::Key(L'7');
            return true;
        }
        GUI::SubSystemC::EndLoop();
        return false;
    });
    GUI::SubSystemC::RunLoop();
    GUI::InputC::SetSource(nullptr);
    EXPECT_EQ(page->typed, L"51");
    EXPECT_EQ(next->typed, L"") << "F2 was to open the page for it";
    EXPECT_EQ(GUI::DesktopC::Instance()->GetCurrentWindow(), next);
    GUI::DesktopTaskC().stop(BSS::TSK::STOP_NORMAL);
}

// The clock stands still, so nothing has been read when the keys arrive. Letters only fill the
// question and are kept; ESC and ENTER would answer it and are dropped.
TEST_F(StageTest, WhoTypesOnWhenAQuestionOpensLosesNoLetter)
{
    constexpr wchar_t PRESSED[] = {L'5', L'1', GUI::KEYCODE_ESC, GUI::KEYCODE_ENTER};
    size_t next = 0;
    const auto press = [&] {
        // With the list used up, closing by force is the only way out of RunModal.
        if (next == std::size(PRESSED))
            GUI::ForceModalDialogClose();
        else
            GUI::InputC::Key(PRESSED[next++]);
        return true;
    };
    SlowPageC question;
    asPerson(press, [&] { GUI::RunModal(question); });
    EXPECT_EQ(question.typed, L"51") << "ESC and ENTER would answer it";
}

// Looking for ESC during work takes in what is waiting: letters and F1 are thrown away, the ESC is
// remembered until it is removed.
TEST_F(StageTest, WorkForgetsWhatIsPressedMeanwhileButForEscape)
{
    GUI::InputC::Key(L'1');
    GUI::InputC::SetSource([] {
        GUI::InputC::F(1);
        GUI::InputC::Key(L'2');
        GUI::InputC::Key(GUI::KEYCODE_ESC);
        return true;
    });
    EXPECT_TRUE(GUI::SubSystemC::ESCPending());
    // The source has to go first, as it would deliver a fresh F1 and ESC each time it is asked.
    GUI::InputC::SetSource(nullptr);
    EXPECT_FALSE(GUI::SubSystemC::GetMessageState().IsFunctionKeyPending(KEY_F1));
    GUI::SubSystemC::RemoveAllPendingESC();
    EXPECT_FALSE(GUI::SubSystemC::ESCPending());
    // When the loop is to end, work is told of an ESC that nobody pressed, so that it stops too.
    GUI::SubSystemC::EndLoop();
    EXPECT_TRUE(GUI::SubSystemC::ESCPending()) << "who switches off does not wait for it";
    GUI::DesktopTaskC().stop(BSS::TSK::STOP_NORMAL);
}

// ESC ends the work and is used up by it. A question closed by force during the work ends it as
// well, but work begun afterwards is not affected.
TEST_F(StageTest, LongWorkEndsByEscapeAndWithItsQuestions)
{
    {
        GUI::LongWorkC work;
        EXPECT_TRUE(work.GoOn(0));
    }
    GUI::InputC::Key(GUI::KEYCODE_ESC);
    GUI::LongWorkC work;
    EXPECT_FALSE(work.GoOn(0.5));
    EXPECT_FALSE(GUI::SubSystemC::ESCPending()) << "the page must not close as well";

    // Has to exist before the box is closed, because only work under way at that moment is ended.
    GUI::LongWorkC asking;
    driver.AtModal([] { GUI::ForceModalDialogClose(); });
    GUI::MessageDialogC().Execute();
    EXPECT_FALSE(asking.GoOn(0.5));
    EXPECT_TRUE(GUI::LongWorkC().GoOn(0));
}

// Timers count in units of 10 ms: 20 units are 200 ms and give 15 calls in 3000 ms, 100 units give
// 3. The same wait inside a box must add as many again, 30 and 6 in all, so a box does not hold
// them up.
TEST_F(StageTest, TimersKeepTheirOrderAlsoInsideAMessageBox)
{
    int shortCalls = 0;
    int longCalls = 0;
    GUI::TimerC shortTimer;
    GUI::TimerC longTimer;
    const ListenerC shortListener(*shortTimer.GetSubject(), [&](unsigned short) { ++shortCalls; });
    const ListenerC longListener(*longTimer.GetSubject(), [&](unsigned short) { ++longCalls; });
    shortTimer.SetTimer(20, 20);
    longTimer.SetTimer(100, 100);
    driver.Wait(3000);
    EXPECT_EQ(shortCalls, 15);
    EXPECT_EQ(longCalls, 3);

    driver.AtModal([this] {
        driver.Wait(3000);
        driver.Esc();
    });
    GUI::MessageDialogC box;
    box.SetResultMask(GUI::MessageDialogC::MR_YES | GUI::MessageDialogC::MR_NO);
    EXPECT_EQ(box.Execute(), GUI::MessageDialogC::MR_NO);
    EXPECT_EQ(shortCalls, 30);
    EXPECT_EQ(longCalls, 6);
}

/** Shows a page while the loop runs, as the task of the applications does. */
class InstrumentTaskC : public GUI::SubSystemC {
protected:
    void OnTaskStart() override
    {
        GUI::AppMgntC::SetActiveApp(new trace::ProgramC(1, new StepC("menu", new PageC("list"))));
    }
    // Ends the desktop's part as well, so that the next round can start from the beginning in the
    // same process.
    void OnTaskEnd() override { GUI::DesktopTaskC().stop(BSS::TSK::STOP_NORMAL); }
};

// start() returns only after the loop has ended and the program is destroyed, which is why the
// destructors can be looked for right behind it. Fifty rounds give a stop from another thread many
// chances to come at an awkward moment.
TEST(SubSystemTest, LoopRunsUntilAnotherThreadStopsItAndStartsAgain)
{
    GUI::SubSystemC::SetPlatform(GUI::SP_LIBRARY);
    for (int round = 0; round < 50; ++round) {
        // Notes left by an earlier round would contain the focus call already and stop the task
        // before its page is up.
        trace::taken();
        InstrumentTaskC task;
        task.init(BSS::TSK::START_NORMAL);
        GUI::DesktopC::Instance()->OnScreen([&task](const GUI::ScreenT&) {
            if (trace::s_calls.find("list.FocusGot") != std::string::npos)
                std::thread([&task] { task.stop(BSS::TSK::STOP_NORMAL); }).join();
        });
        task.start(BSS::TSK::START_NORMAL);
        EXPECT_NE(trace::taken().find("list.FocusGot ~program1 ~menu ~list"), std::string::npos);
    }
    // The handler refers to the task of the last round, which no longer exists.
    GUI::DesktopC::Instance()->OnScreen(nullptr);
    GUI::SubSystemC::SetPlatform(GUI::SP_GPS);
}

}  // namespace

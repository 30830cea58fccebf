/*
 * Lets a seeded random generator play both the user and the application code on a desktop of
 * nested programs, controllers and pages. A user act reaches a page or controller, whose handler
 * calls back into act(), which picks a living host at random and opens, closes or destroys
 * something there, even the object whose handler is running. Message boxes and modal pages nest
 * the same play inside a handler. The pages keep a reference to the ChaosC of their seed, so end()
 * has to close their programs before it goes out of scope.
 */
#include <random>

#include "TracedPages.h"

namespace {

using trace::FieldC;

/**
 * Pages and controllers whose handlers open, close and destroy whatever they find. The sanitizers see
 * whether anything dead is touched; the test itself, that the user is never left without a page.
 */
class ChaosC {
public:
    explicit ChaosC(unsigned seed, GUI::DriverC& driver) : m_oRandom(seed), m_oDriver(driver) {}

    // Gives 0 to end - 1, so end must be above zero. !below(20) is true about once in twenty
    // calls, a plain below(2) every second time. The plain remainder of the generator's output
    // repeats the same draws for the same seed.
    int below(int end) { return static_cast<int>(m_oRandom() % static_cast<unsigned>(end)); }

    void act();
    void userActs();
    void add(GUI::AppBaseC& host) { m_vHosts.emplace_back(&host, host.hostLife()); }
    GUI::DialogC* newPage();
    GUI::ControllerC* newController();

    /** Closes all programs but the first. */
    void end();

private:
    GUI::AppBaseC* anyHost();
    void ask();

    std::mt19937 m_oRandom;
    GUI::DriverC& m_oDriver;
    // The raw pointer may be used only while the weak pointer beside it has not expired; hosts do
    // not sign off when they die.
    std::vector<std::pair<GUI::AppBaseC*, std::weak_ptr<void>>> m_vHosts;
    // Questions open at this moment, one inside the other; ask() stops at three, or the nesting
    // could go on without a bound.
    int m_iBoxes = 0;
    bool m_bEnded = false;
};

template <class Controller>
class WildControllerC;

class WildPageC : public GUI::GeneralDialogC, public OBS::CommandC {
public:
    explicit WildPageC(ChaosC& chaos);

    void OnF1Pressed() override { m_oChaos.act(); }
    void OnTimer() override { m_oChaos.act(); }
    void OnHide() override
    {
        // Acting may hide another page and lead back here, so the odds are low to keep such chains
        // short.
        if (!m_oChaos.below(20))
            m_oChaos.act();
    }
    void OnDialogActivated() override
    {
        GeneralDialogC::OnDialogActivated();
        // The repeat of 0 to 29 also covers the timer that fires only once, which is what 0 asks
        // for.
        if (!m_oChaos.below(8))
            SetTimer(10, static_cast<unsigned long>(m_oChaos.below(30)));
    }

private:
    void OnEvent(unsigned short, unsigned long)
    {
        // The field found may be the very one whose notification is running, so it is destroyed
        // with its own code still on the stack.
        if (WidgetC* field = Find(m_oChaos.below(4)); field && !m_oChaos.below(4))
            field->Destroy();
        m_oChaos.act();
    }

    ChaosC& m_oChaos;
    OBS::ObserverC m_oObserver;
};

template <class Controller>
class WildControllerC : public Controller {
public:
    // The base is complete by now, so hostLife() can already be asked for; from here on act() may
    // choose this controller.
    explicit WildControllerC(ChaosC& chaos) : m_oChaos(chaos) { chaos.add(*this); }

    void OnActiveControllerClosed(long id, long) override
    {
        if (m_oChaos.below(2))
            this->DestroyController(id);
        if (!m_oChaos.below(4))
            m_oChaos.act();
    }
    void OnActiveDialogClosed(long id, long) override
    {
        if (!m_oChaos.below(3))
            this->DestroyDialog(id);
    }
    void OnControllerActivated() override
    {
        Controller::OnControllerActivated();
        if (!m_oChaos.below(10))
            m_oChaos.act();
    }

private:
    ChaosC& m_oChaos;
};

/** A field with pages of its own. */
class WildChooserC : public FieldC, public WildControllerC<GUI::ControllerC> {
public:
    explicit WildChooserC(ChaosC& chaos) : FieldC(4, 140), WildControllerC(chaos) {}
};

WildPageC::WildPageC(ChaosC& chaos) : m_oChaos(chaos), m_oObserver(this, &WildPageC::OnEvent)
{
    for (short i = 1; i <= 3; ++i) {
        auto* const field = new FieldC(i, static_cast<short>(40 + 20 * i));
        AddControl(field);
        m_oObserver.Attach(&field->subject);
    }
    if (!chaos.below(3))
        AddControl(new WildChooserC(chaos));
    SetFunctionKey(KEY_F1, FKDef(L"GO", this));
}

GUI::AppBaseC* ChaosC::anyHost()
{
    // Dead hosts must go before the draw, since the pointer of an expired entry may no longer be
    // followed. This also keeps below() from being called with zero.
    std::erase_if(m_vHosts, [](const auto& host) { return host.second.expired(); });
    return m_vHosts.empty() ? nullptr
                            : m_vHosts[static_cast<size_t>(below(static_cast<int>(m_vHosts.size())))].first;
}

GUI::DialogC* ChaosC::newPage()
{
    if (below(5))
        return new WildPageC(*this);
    auto* const tabs = new GUI::TabbedDialogC;
    // Counting down to and including 0 adds one page more than was drawn: 0, 1 or 2 give one, two
    // or three pages, so the tabs are never empty.
    for (int i = below(3); i >= 0; --i)
        tabs->AddPage(new WildPageC(*this), 6222);
    return tabs;
}

GUI::ControllerC* ChaosC::newController()
{
    if (!below(4)) {
        auto* const tabs = new WildControllerC<GUI::TabbedControllerC>(*this);
        for (int i = below(3); i >= 0; --i) {
            auto* const page = new WildControllerC<GUI::ControllerC>(*this);
            page->AddDialog(0, newPage(), true);
            tabs->AddPage(page, 0, 6222);
        }
        return tabs;
    }
    auto* const controller = new WildControllerC<GUI::ControllerC>(*this);
    controller->AddDialog(0, newPage(), true);
    return controller;
}

void ChaosC::ask()
{
    if (m_iBoxes >= 3)
        return;
    ++m_iBoxes;
    // The play inside the question has to be handed over before the question opens, because
    // Execute() and RunModal() return only when it is over. The forced close at the end sees to
    // that even if no act has closed it.
    m_oDriver.AtModal([this] {
        for (int i = below(3); i > 0; --i)
            act();
        for (int i = below(4); i > 0; --i)
            userActs();
        GUI::ForceModalDialogClose();
    });
    if (below(2)) {
        GUI::MessageDialogC box;
        box.SetResultMask(GUI::MessageDialogC::MR_YES | GUI::MessageDialogC::MR_NO);
        // Nothing that userActs() can press says yes, so ESC and the forced close both have to
        // come out as NO.
        EXPECT_EQ(box.Execute(), GUI::MessageDialogC::MR_NO);
    } else {
        WildPageC page(*this);
        GUI::RunModal(page);
    }
    --m_iBoxes;
}

void ChaosC::act()
{
    GUI::AppBaseC* const host = anyHost();
    // Once end() has begun, handlers of closing pages still come here, but must open nothing new.
    if (!host || m_bEnded)
        return;
    const long id = below(4);
    // Both casts come before the switch, because the call made there may destroy the host. No case
    // touches the host again after its acting call.
    auto* const controller = dynamic_cast<GUI::ControllerC*>(host);
    auto* const tabs = dynamic_cast<GUI::TabbedControllerC*>(host);
    switch (below(14)) {
    // Adding and closing controllers have two numbers each and so come twice as often as the rest;
    // only 13 is left for a question.
    case 0:
    case 1:
        host->AddController(id, newController(), below(2));
        break;
    case 2:
        host->AddDialog(id, newPage(), below(2));
        break;
    case 3:
        host->SetActiveController(id, below(2));
        break;
    case 4:
        host->SetActiveDialog(id, below(2));
        break;
    case 5:
        host->DestroyController(id);
        break;
    case 6:
        host->DestroyDialog(id);
        break;
    case 7:
    case 8:
        if (controller)
            controller->Close(below(4), below(2));
        break;
    case 9:
        if (GUI::DialogC* dialog = host->GetActiveDialog())
            dialog->Close(below(4), below(2));
        break;
    case 10:
        // Five ids for many programs make it likely that the id drawn here is already running.
        GUI::AppMgntC::SetActiveApp(
            new trace::ProgramC(static_cast<unsigned long>(10 + below(5)), newController()));
        break;
    case 11:
        if (GUI::ApplicationC* program =
                GUI::AppMgntC::GetApplication(static_cast<unsigned long>(10 + below(5))))
            program->Close(below(4));
        break;
    case 12:
        if (tabs && below(2))
            tabs->SelectPage(below(3));
        else if (tabs && tabs->GetTabbedDialog()->GetPageCount() > 1)
            tabs->GetTabbedDialog()->RemovePage(below(3));
        break;
    default:
        ask();
    }
}

void ChaosC::end()
{
    // Has to be set before the first close, or the handlers could start programs as fast as the
    // loop ends them.
    m_bEnded = true;
    while (GUI::AppMgntC::GetNumberOfRunningApplications() > 1) {
        GUI::AppMgntC::GetActiveApp()->Close(EC_KEY_QUIT);
        OBS::Settle();
    }
}

void ChaosC::userActs()
{
    switch (below(8)) {
    case 0:
        m_oDriver.Esc();
        break;
    case 1:
        m_oDriver.Type(L"a");
        break;
    case 2:
        m_oDriver.Key(GUI::KEYCODE_DOWN);
        break;
    case 3:
        m_oDriver.F(6, below(2));
        break;
    case 4:
        m_oDriver.Tap(below(4));
        break;
    case 5:
        m_oDriver.Wait(below(500));
        break;
    // 6 and 7 both end here: F1 is the key that makes a WildPageC act, so it gets a quarter of the
    // presses.
    default:
        m_oDriver.F(1);
    }
}

TEST_F(StageTest, RandomWorkTouchesNothingDeadAndLeavesAPage)
{
    // As the main menu of the instrument, this one stays.
    menu->refuses = true;
    for (unsigned seed = 0; seed < 30; ++seed) {
        ChaosC chaos(seed, driver);
        for (int step = 0; step < 200; ++step) {
            // The walk may have closed everything but the menu, and without a second program there
            // would be nothing left to act on.
            if (GUI::AppMgntC::GetNumberOfRunningApplications() < 2)
                start(2, chaos.newController());
            chaos.userActs();
            const GUI::DialogC* const page = GUI::DesktopC::Instance()->GetCurrentWindow();
            ASSERT_TRUE(page && page->isShown()) << "seed " << seed << ", step " << step;
        }
        chaos.end();
    }
}

}  // namespace

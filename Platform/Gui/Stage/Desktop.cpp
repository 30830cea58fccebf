#include "GUI_Desktop.h"

#include "GUI_CalculatorDataExchange.h"
#include "GUI_Dialog.h"
#include "GUI_Input.h"
#include "GUI_MessageDialog.h"
#include "GUI_SubSystem.h"
#include "Keys.h"
#include "Loop.h"
#include "Stage.h"
#include "Tokens/Gui.h"
#include "UTL_Clock.h"
#include "UTL_Log.h"
#include "UTL_Replaceable.h"

namespace GUI {

namespace {

int s_hourglasses = 0;

/** The command of a key or icon. A program may replace it by one of its own, which goes when the library of
 * the program is unloaded; then the command before is back. */
class KeyCommandC : public UTL::CommandI {
public:
    static void Set(std::unique_ptr<CommandI>& key, std::unique_ptr<CommandI> command, const void* caller)
    {
        if (!key)
            key = std::make_unique<KeyCommandC>();
        static_cast<KeyCommandC&>(*key).m_oCommand.Set(std::move(command), caller);
    }

    long Execute() override { return m_oCommand.Get()->Execute(); }
    bool CanExecute() const override { return m_oCommand.Get() && m_oCommand.Get()->CanExecute(); }

private:
    UTL::ReplaceableC<std::unique_ptr<CommandI>> m_oCommand;
};

}  // namespace

DesktopC::DesktopC() = default;

DesktopC* DesktopC::Instance()
{
    static DesktopC& s_desktop = *new DesktopC;
    return &s_desktop;
}

void DesktopC::SetFixKeyCommand(FixKeys key, std::unique_ptr<UTL::CommandI> command)
{
    KeyCommandC::Set(m_aFixKeys[key], std::move(command), __builtin_return_address(0));
}

void DesktopC::SetCalculatorCommand(std::unique_ptr<UTL::CommandI> command)
{
    KeyCommandC::Set(m_upCalculator, std::move(command), __builtin_return_address(0));
}

void DesktopC::SetCommand(Icons icon, std::unique_ptr<UTL::CommandI> command)
{
    KeyCommandC::Set(m_aIconCommands[icon], std::move(command), __builtin_return_address(0));
}

void DesktopC::releaseCommands()
{
    m_aFixKeys = {};
    m_upCalculator.reset();
    m_aIconCommands = {};
    m_aHotkeys = {};
    m_poFactory = nullptr;
    m_poListing = nullptr;
}

void DesktopC::SetHotkeyCommand(int hotkey, unsigned long commandId)
{
    if (hotkey >= 0 && hotkey < HOTKEYS)
        m_aHotkeys[static_cast<size_t>(hotkey)] = commandId;
}

unsigned long DesktopC::GetHotkeyCommand(int hotkey) const
{
    return hotkey >= 0 && hotkey < HOTKEYS ? m_aHotkeys[static_cast<size_t>(hotkey)] : 0;
}

void DesktopC::execute(UTL::CommandI* command)
{
    constexpr unsigned long SECONDS = 4;
    if (!command || IsModalDialogActive())
        return;
    if (!command->CanExecute()) {
        // Commands tell the user themselves why they cannot start, but not when the reason is an open entry.
        if (SubSystemC::IsInEditMode())
            MessageShow(END_ENTRY_FIRST_TOK, 0, SECONDS);
    } else if (!LockCmdExecuteC::IsLocked()) {
        command->Execute();
    }
}

void DesktopC::pressFixKey(FixKeys key) { execute(m_aFixKeys[key].get()); }

void DesktopC::pressCalculator()
{
    const DialogC* const page = GetCurrentWindow();
    WidgetC* const marked = page ? page->focused() : nullptr;
    // A line without a width is scrolled out of sight: the user does not mean the number in it.
    CalculatorDataExchangeC::offer(marked && marked->GetSize().width ? marked : nullptr);
    execute(m_upCalculator.get());
    const CalculatorDataExchangeC* const exchange = CalculatorDataExchangeC::GetInstance();
    if (exchange && !exchange->GetCalcInUse())
        CalculatorDataExchangeC::Destroy();
}

void DesktopC::pressIcon(Icons icon) { execute(m_aIconCommands[icon].get()); }

void DesktopC::pressHotkey(int hotkey)
{
    const unsigned long id = GetHotkeyCommand(hotkey);
    if (id && m_poFactory && !IsModalDialogActive())
        execute(m_poFactory->Create(id).get());
}

void DesktopC::MessageShow(const StringC& text, unsigned long seconds, bool)
{
    UTL::CallQueueC::Cancel(m_ulMessageCall);
    StageC::instance().saidBefore = messageOf(StageC::instance().painted());
    m_sMessage = text;
    m_ulMessageCall = UTL::CallQueueC::PostAt(UTL::ClockC::Ticks() + static_cast<long long>(seconds) * 1000,
                                              [this] { m_sMessage = StringC(); });
}

void DesktopC::MessageShow(unsigned short token, unsigned long application, unsigned long seconds, bool)
{
    MessageShow(StringC(application, token), seconds);
}

void DesktopC::IconStatusSet(Icons icon, unsigned long word) { m_aIcons[icon] = word; }

unsigned long DesktopC::IconStatusGet(Icons icon, int) const { return m_aIcons[icon]; }

ControllerC* DesktopC::GetCurrentController() const
{
    ControllerC* const controller = StageC::instance().active().controller;
    return controller ? controller : StageC::instance().base().controller;
}

DialogC* DesktopC::GetCurrentWindow() const { return StageC::instance().active().page; }

DialogC* DesktopC::GetCurrentPage() const
{
    DialogC* const window = GetCurrentWindow();
    return window && window->isOverlay() ? StageC::instance().painted().page : window;
}

const FKDef* DesktopC::FKDefinitionGet(FncKeys key) const
{
    const FunctionKeyEventI::KeyC* const defined = definitionOf(StageC::instance().active(), key);
    return defined && !defined->hidden ? &defined->definition : nullptr;
}

void DesktopC::BufferModalDialogMessage(int type, unsigned long number, const StringC& text)
{
    m_vBuffered.push_back({type, number, text});
}

void DesktopC::LanguageChange()
{
    const ViewC view = StageC::instance().active();
    if (!view.page)
        return;
    const std::weak_ptr<void> alive = view.page->life();
    view.page->OnShow();
    if (!alive.expired())
        view.page->RefreshControls();
}

void DesktopC::OnScreen(std::function<void(const ScreenT&)> listener)
{
    m_fListener = std::move(listener);
    m_oPublished.reset();
}

void DesktopC::Publish()
{
    if (!m_fListener)
        return;
    // With a guard: some pages read only now what they show, which may fail.
    OBS::Guard([this] {
        ScreenT screen = GetScreen();
        // The number of the question is given, too, as a second question may look like the first.
        LoopC::instance().reader.see(screen, StageC::instance().question());
        if (m_oPublished && *m_oPublished == screen)
            return;
        m_fListener(screen);
        m_oPublished = std::move(screen);
    });
}

void DesktopTaskC::stop(BSS::TSK::StopModeT)
{
    // Whoever switches off in the middle of an entry has seen it on the page.
    if (DialogC* const page = DesktopC::Instance()->GetCurrentWindow())
        OBS::Handle([page] { page->setFocusTo(nullptr); });
    StageC::instance().deleteApplications();
    OnTaskEnd();
    DesktopC::Instance()->releaseCommands();
    // Runs the later work that is left: its code may lie in an add-on, whose library is unloaded next.
    OBS::Handle([] {});
    LoopC::instance().forget();
}

namespace {

bool holdsEntries(WidgetC& widget)
{
    const auto* const input = dynamic_cast<const InputValidationC*>(&widget);
    bool holds = input && input->GetChangedByUser();
    widget.forEachChild([&holds](WidgetC& child) { holds = holds || holdsEntries(child); });
    return holds;
}

}  // namespace

/** A page with entries of the user is left alone, as refreshing would overwrite them. Its inputs show their
 * values in the units of the moment anyway. */
void RefreshActualDialog()
{
    DialogC* const dialog = DesktopC::Instance()->GetCurrentWindow();
    if (dialog && !holdsEntries(*dialog))
        dialog->RefreshControls();
}

HourGlasC::HourGlasC(bool show) : m_bShow(show)
{
    if (m_bShow && ++s_hourglasses == 1)
        DesktopC::Instance()->Publish();
}

HourGlasC::~HourGlasC()
{
    if (m_bShow)
        --s_hourglasses;
}

bool HourGlasC::IsShown() { return s_hourglasses > 0 && !IsModalDialogActive(); }

MeasIconsSwitcherC::~MeasIconsSwitcherC()
{
    if (m_oBefore)
        DesktopC::Instance()->IconStatusSet(ICON_INSTRUMENT_MODE, *m_oBefore);
}

void MeasIconsSwitcherC::Switch(unsigned long sensor)
{
    DesktopC& desktop = *DesktopC::Instance();
    if (!m_oBefore)
        m_oBefore = desktop.IconStatusGet(ICON_INSTRUMENT_MODE);
    desktop.IconStatusSet(ICON_INSTRUMENT_MODE, sensor);
}

void LoggingC::AddString(const StringC& text)
{
    UTL::LogManagementC::Log(__FILE__, __LINE__, UTL::LOG_TRACE, L"%s", text);
}

}  // namespace GUI

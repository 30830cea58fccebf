/*
 * Keeps a row of tabs whose pages are either dialogs owned by the tabbed dialog or controllers
 * owned by the tabbed controller. Refreshing, validation and data updates go through the dialog
 * shown behind each tab. Taking away a controller's tab leaves the controller in place, so the tab
 * can return. Pages come to life in activatePages, those inserted afterwards as later work.
 * Handlers called on the way may delete the dialog, hence the weak life() pointers. Drawing and
 * hit tests use the rectangles from arrange, which has to run after the pages change.
 */
#include "GUI_TabbedDialog.h"

#include "../Stage/Stage.h"

namespace GUI {

namespace {

constexpr short TAB_HEIGHT = PAGE_TOP - TABS_TOP;
constexpr short CHARACTER_WIDTH = 6;
constexpr short TAB_MARGIN = 14;

/** Id of the tabbed dialog in its controller. The dialogs that a derived class adds have ids from 0 on. */
constexpr long TABS_DIALOG = 0xFFFF;

}  // namespace

TabbedDialogC::~TabbedDialogC() = default;

bool TabbedDialogC::AddPage(DialogC* dialog, unsigned short token, unsigned long application)
{
    return InsertPage(GetPageCount(), dialog, token, application);
}

bool TabbedDialogC::InsertPage(int index, DialogC* dialog, unsigned short token, unsigned long application)
{
    // Ownership passes only on success: after false the caller still has the dialog. A dialog that
    // already stands in tabs is refused.
    if (!dialog || dialog->m_poTabs || index < 0 || index > GetPageCount())
        return false;
    PageC page;
    page.words = {token, application};
    if (dialog->m_poOwner) {
        // A dialog with an owner is only taken when it is the page of a controller whose tab was removed: the
        // tab comes back.
        for (ControllerC* controller : pageControllers())
            if (controller == dialog->m_poOwner && !hasTab(controller))
                page.controller = controller;
        return page.controller && insert(index, std::move(page));
    }
    page.dialog.reset(dialog);
    dialog->m_poTabs = this;
    return insert(index, std::move(page));
}

bool TabbedDialogC::hasTab(const ControllerC* controller) const
{
    return std::any_of(m_vPages.begin(), m_vPages.end(),
                       [controller](const PageC& page) { return page.controller == controller; });
}

bool TabbedDialogC::insert(int index, PageC page)
{
    m_vPages.insert(m_vPages.begin() + index, std::move(page));
    // The first page becomes the active one. In living tabs the index moves along with its page:
    // with page 1 active, an insertion at 0 makes it 2. Before that, the index keeps its position.
    if (m_iActive < 0)
        m_iActive = 0;
    else if (index <= m_iActive && m_bPagesAlive)
        ++m_iActive;
    // The new page is started only after the running handler has returned, and not if the dialog
    // was deleted by then.
    if (m_bPagesAlive)
        OBS::LaterAt(level(), [this, alive = life()] {
            if (!alive.expired())
                activateNewPages();
        });
    return true;
}

DialogC* TabbedDialogC::RemovePage(int index)
{
    if (index < 0 || index >= GetPageCount())
        return nullptr;
    const auto page = m_vPages.begin() + index;
    DialogC* const dialog = page->shown();
    if (dialog)
        StageC::instance().hide(*dialog);
    // An owned dialog passes to the caller undeleted. The dialog of a controller page is returned
    // too, but still belongs to its controller.
    if (page->dialog)
        page->dialog.release()->m_poTabs = nullptr;
    m_vPages.erase(page);
    // Removing the active page selects the one that moves into its place, or the one before if it
    // was last. Removing the only page gives -1. No controller is told of the change.
    if (m_iActive > index || m_iActive == GetPageCount())
        --m_iActive;
    return dialog;
}

DialogC* TabbedDialogC::GetDialogAtTabIndex(int index) const
{
    return index >= 0 && index < GetPageCount() ? m_vPages[static_cast<size_t>(index)].shown() : nullptr;
}

int TabbedDialogC::indexOf(const DialogC& dialog) const
{
    for (int i = 0; i < GetPageCount(); ++i)
        if (GetDialogAtTabIndex(i) == &dialog)
            return i;
    return -1;
}

void TabbedDialogC::SetTabStr(int index, const StringC& text)
{
    if (index >= 0 && index < GetPageCount())
        m_vPages[static_cast<size_t>(index)].words.text = text;
}

StringC TabbedDialogC::PageC::GetText() const
{
    // An explicit text or token wins; without either, the tab takes the caption of its dialog, and
    // then its title if the caption is empty.
    if (!words.text.IsEmpty() || words.token != WordsT::NO_TOKEN)
        return words.shown();
    const DialogC* const page = shown();
    const StringC caption = page ? page->GetCaptionStr() : StringC();
    return page && caption.IsEmpty() ? page->GetTitleStr() : caption;
}

std::vector<ControllerC*> TabbedDialogC::pageControllers() const
{
    return m_poController ? m_poController->pages() : std::vector<ControllerC*>();
}

std::vector<AppBaseC*> TabbedDialogC::hostsInside() const
{
    std::vector<AppBaseC*> hosts = DialogC::hostsInside();
    for (const PageC& page : m_vPages)
        if (page.dialog)
            for (AppBaseC* host : page.dialog->hostsInside())
                hosts.push_back(host);
    return hosts;
}

void TabbedDialogC::markClosed()
{
    DialogC::markClosed();
    // Clearing these flags lets activatePages start the pages anew and report the active tab again
    // when the dialog is reopened.
    m_bPagesAlive = false;
    for (PageC& page : m_vPages)
        page.alive = false;
}

void TabbedDialogC::activateNewPages()
{
    const std::weak_ptr<void> alive = life();
    // A page that comes to life may add and remove others.
    while (!alive.expired()) {
        // The search begins afresh each round, as a started page may have changed the vector and
        // invalidated iterators. The flag is set before the start, so that no page is started
        // twice in a pass.
        const auto next =
            std::find_if(m_vPages.begin(), m_vPages.end(), [](const PageC& page) { return !page.alive; });
        if (next == m_vPages.end())
            return;
        next->alive = true;
        if (next->dialog)
            next->dialog->activate();
        else
            AppBaseC::start(*next->controller);
    }
}

void TabbedDialogC::activatePages()
{
    const std::weak_ptr<void> alive = life();
    for (PageC& page : m_vPages)
        page.alive = false;
    activateNewPages();
    if (alive.expired())
        return;
    // Controllers whose tab was removed are started as well, although no tab leads to them.
    for (ControllerC* controller : pageControllers())
        if (!hasTab(controller))
            AppBaseC::start(*controller);
    // The exchange makes this report happen once per opening, not on each activation.
    if (!std::exchange(m_bPagesAlive, true) && m_iActive >= 0)
        if (ControllerC* first = m_vPages[static_cast<size_t>(m_iActive)].controller)
            first->OnTabActivated();
}

bool TabbedDialogC::SelectPage(int index)
{
    if (index < 0 || index >= GetPageCount())
        return false;
    const int old = std::exchange(m_iActive, index);
    // Choosing the active tab again succeeds silently, as does a choice made before the pages live
    // or while the dialog is not open.
    if (old != index && m_bPagesAlive && isOpen())
        tellTabChange(old);
    return true;
}

void TabbedDialogC::tellTabChange(int old)
{
    const std::weak_ptr<void> alive = life();
    const int chosen = m_iActive;
    // Looks the controller up at the moment of each call, because an earlier handler may have
    // removed pages; an index out of range or a plain dialog gives null.
    const auto controllerAt = [this](int index) {
        return index >= 0 && index < GetPageCount() ? m_vPages[static_cast<size_t>(index)].controller
                                                    : nullptr;
    };
    // The tabbed controller hears of the change first, then the old page, then the new one, and
    // the tabbed controller again at the end.
    if (m_poController)
        m_poController->OnTabChange(static_cast<unsigned char>(chosen), static_cast<unsigned char>(old));
    if (alive.expired())
        return;
    if (ControllerC* page = controllerAt(old))
        page->OnTabDeactivated();
    if (alive.expired())
        return;
    if (ControllerC* page = controllerAt(chosen))
        page->OnTabActivated();
    if (!alive.expired() && m_poController)
        m_poController->OnPostSelectTab();
}

void TabbedDialogC::turnPage(int step)
{
    // Adding the count keeps a step back from going negative: with three pages, step -1 from page
    // 0 gives (0 - 1 + 3) % 3 = 2.
    if (GetPageCount() > 1)
        SelectPage((m_iActive + step + GetPageCount()) % GetPageCount());
}

void TabbedDialogC::RefreshControls()
{
    // Pages not yet alive are left out here, whereas UpdateData reaches every page that shows a
    // dialog.
    for (const PageC& page : m_vPages)
        if (DialogC* dialog = page.alive ? page.shown() : nullptr)
            dialog->RefreshControls();
}

void TabbedDialogC::UpdateData()
{
    for (const PageC& page : m_vPages)
        if (DialogC* dialog = page.shown())
            dialog->UpdateData();
}

void TabbedDialogC::OnDialogClosed(long code)
{
    for (const PageC& page : m_vPages)
        if (page.dialog)
            page.dialog->OnDialogClosed(code);
}

InputValidationC::ResultT TabbedDialogC::ValidateInput(BaseCtrlC*& bad)
{
    for (int index = 0; index < GetPageCount(); ++index) {
        DialogC* const dialog = m_vPages[size_t(index)].shown();
        if (!dialog)
            continue;
        if (const auto result = dialog->ValidateInput(bad); result != InputValidationC::RES_Valid) {
            // Brings the tab with the first invalid input to the front; later pages are not
            // checked.
            SelectPage(index);
            return result;
        }
    }
    return InputValidationC::RES_Valid;
}

void TabbedDialogC::arrange(const RectT& room)
{
    setRect(room);
    m_vTabs.clear();
    short x = 0;
    for (const PageC& page : m_vPages) {
        // Captions of 10 and 20 characters give widths 74 and 134, so the second tab starts at 74.
        const auto width = static_cast<short>(page.GetText().GetLength() * CHARACTER_WIDTH + TAB_MARGIN);
        m_vTabs.push_back({x, TABS_TOP, width, TAB_HEIGHT});
        x = static_cast<short>(x + width);
    }
    if (x <= SCREEN_WIDTH)
        return;
    // Tabs too wide for the screen shrink in proportion. Position and width are both rounded down,
    // which can leave a small gap but no overlap.
    for (RectT& tab : m_vTabs) {
        tab.x = static_cast<short>(tab.x * SCREEN_WIDTH / x);
        tab.width = static_cast<short>(tab.width * SCREEN_WIDTH / x);
    }
}

void TabbedDialogC::writeTo(ScreenT& screen)
{
    for (size_t i = 0; i < m_vPages.size(); ++i)
        screen.tabs.push_back({m_vPages[i].GetText(), m_vTabs[i]});
    screen.tab = m_iActive;
}

int TabbedDialogC::tabAt(PointT point) const
{
    for (size_t i = 0; i < m_vTabs.size(); ++i)
        if (m_vTabs[i].Contains(point))
            return static_cast<int>(i);
    return -1;
}

TabbedControllerC::TabbedControllerC(ControllerC* parent) : ControllerC(parent) { addTabs(); }

TabbedControllerC::TabbedControllerC(ApplicationC* application) : ControllerC(application) { addTabs(); }

void TabbedControllerC::addTabs()
{
    // The dialog finds the page controllers through this pointer, so it is set before the dialog
    // is added and made active.
    m_poDialog->m_poController = this;
    AddDialog(TABS_DIALOG, m_poDialog, true);
}

TabbedControllerC::~TabbedControllerC() = default;

bool TabbedControllerC::AddPage(ControllerC* controller, unsigned long application, unsigned short token)
{
    // A refused controller stays with the caller. One that already has a host cannot be taken.
    if (!controller || controller->aboveHost() || !controller->CanRun(RUN_IN_TABS))
        return false;
    controller->SetParent(this);
    controller->m_poTabs = this;
    m_vPages.emplace_back(controller);
    TabbedDialogC::PageC page;
    page.controller = controller;
    page.words = {token, application};
    return m_poDialog->insert(m_poDialog->GetPageCount(), std::move(page));
}

ControllerC* TabbedControllerC::GetPageController(int index) const
{
    // Null also for a tab that holds a plain dialog.
    return index >= 0 && index < m_poDialog->GetPageCount()
               ? m_poDialog->pages()[static_cast<size_t>(index)].controller
               : nullptr;
}

ControllerC* TabbedControllerC::GetActiveController() const
{
    if (ControllerC* top = AppBaseC::GetActiveController())
        return top;
    return GetPageController(GetActivePage());
}

std::vector<ControllerC*> TabbedControllerC::pages() const
{
    // In the order of adding, which may differ from that of the tabs, and including controllers
    // without a tab.
    std::vector<ControllerC*> controllers;
    for (const auto& page : m_vPages)
        controllers.push_back(page.get());
    return controllers;
}

bool TabbedControllerC::confirmAll()
{
    // The first page that refuses ends the questions; the tabbed controller itself is asked last.
    for (const auto& page : m_vPages)
        if (!page->confirmAll())
            return false;
    return ConfirmClose(true);
}

}  // namespace GUI

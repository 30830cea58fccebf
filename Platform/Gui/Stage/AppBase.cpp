/*
 * Keeps the dialogs and controllers a host owns, and in m_vOpen those that are open, the last of
 * each kind being the active one. Choosing or closing changes this list at once, while starting,
 * closing notices and most deletions are queued through OBS::LaterAt. Queued work and code after a
 * callback therefore check a weak pointer first, since the object may be gone by then. A host that
 * is not alive queues no starts; activateOpen wakes it and catches up on what was opened.
 */
#include "GUI_AppBase.h"

#include <algorithm>

#include "GUI_TabbedDialog.h"
#include "OBS_Later.h"
#include "Stage.h"

namespace GUI {

AppBaseC::AppBaseC() = default;

// Copies the type alone: the children have a single owner, so the copy begins with nothing open.
AppBaseC::AppBaseC(const AppBaseC& other) : m_ulType(other.m_ulType) {}

AppBaseC::~AppBaseC()
{
    // The dialog keeps plain pointers to its hosts, so this one has to be taken out.
    if (m_poInDialog)
        std::erase(m_poInDialog->m_vHosts, this);
    m_vOpen.clear();
    m_mControllers.clear();
    m_mDialogs.clear();
}

// The nearest dialog at or above this host decides; without one the level is 0. Queued work is
// filed under it.
size_t AppBaseC::level() const
{
    for (const AppBaseC* host = this; host; host = host->aboveHost())
        if (host->m_poInDialog)
            return host->m_poInDialog->level();
    return 0;
}

// Brings m_poInDialog up to date with the widget tree. In a dialog that is not initialised yet the
// host sleeps, and what it opens waits for activateOpen.
void AppBaseC::joinDialog()
{
    auto* const widget = dynamic_cast<WidgetC*>(this);
    DialogC* const dialog = widget ? widget->dialog() : nullptr;
    if (dialog == m_poInDialog)
        return;
    if (m_poInDialog)
        std::erase(m_poInDialog->m_vHosts, this);
    m_poInDialog = dialog;
    if (!dialog)
        return;
    dialog->m_vHosts.push_back(this);
    m_bAlive = dialog->m_bInitialised;
    m_bFresh = !m_bAlive;
}

// Takes ownership when it returns true; a controller that already has a host is refused and stays
// with the caller. An old one with the same id goes through DestroyController first, because
// resetting its slot would delete it on the spot, perhaps during one of its own calls.
bool AppBaseC::AddController(long id, ControllerC* controller, bool active)
{
    if (!controller || controller->aboveHost())
        return false;
    DestroyController(id);
    controller->m_poOwner = this;
    m_mControllers[id].reset(controller);
    return !active || SetActiveController(id);
}

bool AppBaseC::AddDialog(long id, DialogC* dialog, bool active)
{
    if (!dialog || dialog->m_poOwner || dialog->m_poTabs)
        return false;
    if (GetDialog(id) && !DestroyDialog(id))
        return false;
    dialog->m_poOwner = this;
    dialog->SetId(id);
    m_mDialogs[id].reset(dialog);
    return !active || SetActiveDialog(id);
}

ControllerC* AppBaseC::GetController(long id) const
{
    const auto found = m_mControllers.find(id);
    return found == m_mControllers.end() ? nullptr : found->second.get();
}

DialogC* AppBaseC::GetDialog(long id) const
{
    const auto found = m_mDialogs.find(id);
    return found == m_mDialogs.end() ? nullptr : found->second.get();
}

// True means that the id is known; the start itself comes later. With again, a controller already
// on top is started once more.
bool AppBaseC::SetActiveController(long id, bool again)
{
    ControllerC* const controller = GetController(id);
    if (controller)
        choose({id, controller, nullptr}, again);
    return controller != nullptr;
}

bool AppBaseC::SetActiveDialog(long id, bool again)
{
    DialogC* const dialog = GetDialog(id);
    if (!dialog)
        return false;
    choose({id, nullptr, dialog}, again);
    // Once start has set m_bInitialising, the dialog is initialised within this call and does not
    // wait for its activation.
    if (m_bInitialising)
        dialog->initialise();
    return true;
}

// The result points into m_vOpen and is no longer valid once the list changes.
const AppBaseC::OpenC* AppBaseC::topmost(bool dialog) const
{
    const auto found = std::find_if(m_vOpen.rbegin(), m_vOpen.rend(),
                                    [dialog](const OpenC& entry) { return bool(entry.dialog) == dialog; });
    return found == m_vOpen.rend() ? nullptr : &*found;
}

ControllerC* AppBaseC::GetActiveController() const
{
    const OpenC* const top = topmost(false);
    return top ? top->controller : nullptr;
}

long AppBaseC::GetActiveControllerID() const
{
    const OpenC* const top = topmost(false);
    return top ? top->id : -1;
}

DialogC* AppBaseC::GetActiveDialog() const
{
    const OpenC* const top = topmost(true);
    return top ? top->dialog : nullptr;
}

bool AppBaseC::isOpen(const OpenC& entry) const
{
    return std::find(m_vOpen.begin(), m_vOpen.end(), entry) != m_vOpen.end();
}

// Keeps dialogs ahead of controllers in the list: opening D2 while D1 and C1 are open gives D1,
// D2, C1.
void AppBaseC::open(const OpenC& entry)
{
    if (entry.controller) {
        m_vOpen.push_back(entry);
        reopen(*entry.controller);
        return;
    }
    const auto firstController =
        std::find_if(m_vOpen.begin(), m_vOpen.end(), [](const OpenC& each) { return each.controller; });
    m_vOpen.insert(firstController, entry);
    entry.dialog->m_bOpen = true;
}

// Closing a controller empties its list; this puts back the entry remembered in m_oFirst, and does
// the same for its pages.
void AppBaseC::reopen(ControllerC& controller)
{
    AppBaseC& host = controller;
    if (host.m_vOpen.empty() && host.m_oFirst)
        host.open(host.m_oFirst);
    for (ControllerC* page : controller.pages())
        reopen(*page);
}

// Moves the entry to the top. While the host is fresh, a choice replaces the earlier ones of its
// kind without telling them; afterwards it is stacked on them. Choosing dialog 1 and then 2 leaves
// just 2 in the first case, and 1 below 2 in the second.
void AppBaseC::choose(const OpenC& entry, bool again)
{
    // Has to come first, as it can change m_bAlive and m_bFresh, which the steps below depend on.
    joinDialog();
    const OpenC* const top = topmost(bool(entry.dialog));
    if (top && *top == entry) {
        if (again)
            comeToLifeLater(entry);
        return;
    }
    std::erase(m_vOpen, entry);
    if (m_bFresh) {
        LeavingT nobodyToTell;
        while (const OpenC* earlier = topmost(bool(entry.dialog))) {
            const OpenC replaced = *earlier;
            std::erase(m_vOpen, replaced);
            leave(replaced, nullptr, nobodyToTell);
        }
    }
    open(entry);
    comeToLifeLater(entry);
}

void AppBaseC::comeToLifeLater(const OpenC& entry)
{
    if (!m_bAlive || std::find(m_vPending.begin(), m_vPending.end(), entry) != m_vPending.end())
        return;
    m_vPending.push_back(entry);
    OBS::LaterAt(level(), [this, life = hostLife(), entry] {
        // The host's life is tested first, as the other tests touch its members. If the entry is
        // no longer pending, the work was cancelled, by leaveAll for example; if it has closed
        // meanwhile, it is not woken.
        if (life.expired() || !std::erase(m_vPending, entry) || !isOpen(entry))
            return;
        if (entry.dialog)
            entry.dialog->activate();
        else
            start(*entry.controller);
    });
}

// Run, OnInitController and OnControllerActivated may each destroy the controller, so its life is
// tested after each of them. OnInitController is called at the first start, OnControllerActivated
// at each one.
void AppBaseC::start(ControllerC& controller)
{
    const std::weak_ptr<void> life = controller.hostLife();
    controller.m_bAlive = false;
    controller.Run();
    if (life.expired())
        return;
    controller.m_bInitialising = true;
    if (!std::exchange(controller.m_bInitialised, true))
        controller.OnInitController();
    if (life.expired())
        return;
    controller.OnControllerActivated();
    if (life.expired())
        return;
    // Cleared after both calls, so that choices made in them still replace one another.
    controller.m_bFresh = false;
    // Judged as later work, so that the controller can still open something in the meantime.
    if (controller.open().empty() && !controller.tabs())
        OBS::LaterAt(controller.level(), [&controller, life] {
            if (!life.expired())
                controller.endWhenEmpty();
        });
}

// Activates the topmost dialog at once and queues the controllers that sleep. Taking the dialog
// off m_vPending keeps work queued earlier from activating it a second time.
void AppBaseC::activateOpen()
{
    m_bAlive = true;
    const std::weak_ptr<void> life = hostLife();
    if (const OpenC* const top = topmost(true)) {
        std::erase(m_vPending, *top);
        top->dialog->activate();
    }
    if (life.expired())
        return;
    for (const OpenC& entry : std::vector(m_vOpen))
        if (entry.controller && !entry.controller->m_bAlive)
            comeToLifeLater(entry);
}

// Searches everything the host owns, open or not, by its dynamic type.
bool AppBaseC::holds(const IsSuchT& isSuch) const
{
    const auto isIn = [&](const auto& entry) { return entry.second->holds(isSuch); };
    return isSuch(typeid(*this)) || std::any_of(m_mControllers.begin(), m_mControllers.end(), isIn) ||
           std::any_of(m_mDialogs.begin(), m_mDialogs.end(),
                       [&](const auto& entry) { return holds(*entry.second, isSuch); });
}

bool AppBaseC::holds(WidgetC& widget, const IsSuchT& isSuch)
{
    bool found = isSuch(typeid(widget));
    widget.forEachChild([&](WidgetC& child) { found = found || holds(child, isSuch); });
    if (const auto* const dialog = dynamic_cast<DialogC*>(&widget)) {
        for (const AppBaseC* host : dialog->hostsInside())
            found = found || host->holds(isSuch);
        for (const ControllerC* page : dialog->pageControllers())
            found = found || page->holds(isSuch);
    }
    if (const auto* const frame = dynamic_cast<TabbedDialogC*>(&widget))
        for (const TabbedDialogC::PageC& page : frame->pages())
            found = found || (page.dialog && holds(*page.dialog, isSuch));
    return found;
}

// Closes an entry with its contents and records who is to be told, in calling order: the contents
// of a controller and the pages of a dialog come before it, the hosts inside a dialog after it.
// Without a host, the entry alone is told.
void AppBaseC::leave(const OpenC& entry, AppBaseC* host, LeavingT& leaving)
{
    const std::weak_ptr<void> hostLife = host ? host->hostLife() : std::weak_ptr<void>();
    if (entry.controller) {
        entry.controller->leaveAll(leaving);
        leaving.push_back({entry, entry.controller->hostLife(), host, hostLife});
        return;
    }
    entry.dialog->markClosed();
    for (ControllerC* page : entry.dialog->pageControllers())
        leave({0, page, nullptr}, nullptr, leaving);
    leaving.push_back({entry, entry.dialog->life(), host, hostLife});
    for (AppBaseC* inside : entry.dialog->hostsInside())
        inside->leaveAll(leaving);
}

// Puts the host to sleep, cancels its pending starts and remembers the first entry for reopen. D1,
// D2, C1, C2 are left in the order D2, D1, C2, C1.
void AppBaseC::leaveAll(LeavingT& leaving)
{
    if (!m_vOpen.empty())
        m_oFirst = m_vOpen.front();
    m_bAlive = false;
    m_bFresh = true;
    m_vPending.clear();
    const std::vector<OpenC> entries = std::exchange(m_vOpen, {});
    for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry)
        if (entry->dialog)
            leave(*entry, nullptr, leaving);
    for (auto entry = entries.rbegin(); entry != entries.rend(); ++entry)
        if (entry->controller)
            leave(*entry, this, leaving);
}

void AppBaseC::tellClosed(const LeavingT& leaving, long code)
{
    // Each call has a guard of its own: an error in one page must not keep the others from hearing that they
    // close.
    for (const LeavingC& each : leaving) {
        if (each.life.expired())
            continue;
        const OpenC& entry = each.entry;
        OBS::Guard([&entry, code] {
            if (entry.dialog)
                entry.dialog->OnDialogClosed(code);
            else
                entry.controller->OnControllerClosed(code);
        });
        if (!each.host || each.hostLife.expired())
            continue;
        // Tells discard that the host is just hearing about this entry, so that destroying it from
        // the handler deletes it at once.
        each.host->m_oClosing = entry;
        OBS::Guard([&entry, host = each.host, code] {
            if (entry.dialog)
                host->OnActiveDialogClosed(entry.id, code);
            else
                host->OnActiveControllerClosed(entry.id, code);
        });
        if (!each.hostLife.expired())
            each.host->m_oClosing = {};
    }
}

// The entry leaves the list here; hiding and notices follow in finishClose. The last open entry is
// remembered, so that reopen can bring it back.
void AppBaseC::closeEntry(const OpenC& wanted, long code)
{
    const auto found = std::find(m_vOpen.begin(), m_vOpen.end(), wanted);
    if (found == m_vOpen.end())
        return;
    const OpenC entry = *found;
    if (m_vOpen.size() == 1)
        m_oFirst = entry;
    m_vOpen.erase(found);
    LeavingT leaving;
    leave(entry, this, leaving);
    OBS::LaterAt(level(), [this, life = hostLife(), entry, leaving, code] {
        if (!life.expired())
            finishClose(entry, leaving, code);
    });
}

void AppBaseC::closeAll(long code)
{
    // Goes through a copy, as closeEntry takes entries out of the list. The first entry goes last
    // and so ends up in m_oFirst.
    for (const OpenC& entry : std::vector(m_vOpen.rbegin(), m_vOpen.rend()))
        closeEntry(entry, code);
}

void AppBaseC::finishClose(const OpenC& entry, const LeavingT& leaving, long code)
{
    const std::weak_ptr<void> life = hostLife();
    // The entry may have been opened again while this work waited.
    if (!isOpen(entry))
        StageC::instance().hideWithin(entry);
    tellClosed(leaving, code);
    // The notices may have destroyed the host or opened a successor, which keeps the host going.
    if (life.expired() || !m_vOpen.empty())
        return;
    if (!m_poInDialog) {
        endEmpty(code);
        return;
    }
    // As later work, so that the notifications sent while the pages closed come before.
    OBS::LaterAt(level(), [this, life, code] {
        auto* const widget = life.expired() ? nullptr : dynamic_cast<WidgetC*>(this);
        if (widget && m_vOpen.empty())
            widget->pagesClosed(code);
    });
}

// The entry is already out of its map, so nothing else will delete it. Deletion waits for later
// work, because the request may come from the entry's own code, except while its closing is being
// told to the host.
void AppBaseC::discard(const OpenC& entry)
{
    (entry.dialog ? entry.dialog->m_poOwner : entry.controller->m_poOwner) = nullptr;
    const bool wasOpen = std::erase(m_vOpen, entry) > 0;
    std::erase(m_vPending, entry);
    if (m_oFirst == entry)
        m_oFirst = {};
    LeavingT nobodyToTell;
    leave(entry, nullptr, nobodyToTell);
    const auto destroy = [entry, life = entry.dialog ? entry.dialog->life() : entry.controller->hostLife()] {
        if (life.expired())
            return;
        StageC::instance().hideWithin(entry);
        delete entry.dialog;
        delete entry.controller;
    };
    if (m_oClosing == entry) {
        m_oClosing = {};
        destroy();
        return;
    }
    OBS::LaterAt(level(), [this, life = hostLife(), wasOpen, destroy] {
        // Runs even when the host is gone, since the entry would otherwise be left without an
        // owner.
        destroy();
        if (wasOpen && !life.expired())
            endWhenEmpty();
    });
}

void AppBaseC::endWhenEmpty()
{
    if (m_bAlive && m_vOpen.empty() && !m_poInDialog)
        endEmpty(EC_KEY_BACK);
}

bool AppBaseC::DestroyController(long id)
{
    const auto found = m_mControllers.find(id);
    if (found == m_mControllers.end())
        return false;
    const OpenC entry{id, found->second.get(), nullptr};
    // release keeps the map from deleting the object; discard chooses the moment.
    m_mControllers.extract(found).mapped().release();
    discard(entry);
    return true;
}

bool AppBaseC::DestroyDialog(long id)
{
    const auto found = m_mDialogs.find(id);
    if (found == m_mDialogs.end() || needs(*found->second))
        return false;
    const OpenC entry{id, nullptr, found->second.get()};
    m_mDialogs.extract(found).mapped().release();
    discard(entry);
    return true;
}

void AppBaseC::DestroyAllControllers()
{
    // The ids are collected first, as each call removes an element from the map.
    std::vector<long> ids;
    for (const auto& [id, controller] : m_mControllers)
        ids.push_back(id);
    for (const long id : ids)
        DestroyController(id);
}

// A dialog that DestroyDialog refuses, because needs holds for it, stays in the map.
void AppBaseC::DestroyAllDialogs()
{
    std::vector<long> ids;
    for (const auto& [id, dialog] : m_mDialogs)
        ids.push_back(id);
    for (const long id : ids)
        DestroyDialog(id);
}

}  // namespace GUI

/*
 * Works out from the open dialogs and controllers which page the user faces, and brings the
 * dialogs on the screen in line with it. As idle work, `update` compares that result with m_vShown
 * and hides or shows one dialog at a time. Modal dialogs run in nested loops and stack up in
 * m_vModals, each with the dialogs that stay shown beneath it. Handlers called on the way may
 * remove dialogs, so the code checks a life token or searches the current list before it goes on.
 */
#include "Stage.h"

#include <algorithm>

#include "GUI_MessageDialog.h"
#include "Loop.h"

namespace GUI {

namespace {

void collect(WidgetC& widget, std::vector<std::pair<WidgetC*, std::weak_ptr<void>>>& into)
{
    into.emplace_back(&widget, widget.life());
    widget.forEachChild([&into](WidgetC& child) { collect(child, into); });
}

/** Calls an operation of the widget and of all widgets in it; a call may remove others. */
void tellAll(WidgetC& widget, void (WidgetC::*operation)())
{
    // The list is complete before the first call, because a call may change the tree. Parents are
    // told before their children.
    std::vector<std::pair<WidgetC*, std::weak_ptr<void>>> widgets;
    collect(widget, widgets);
    for (const auto& [each, life] : widgets)
        if (!life.expired())
            (each->*operation)();
}

/** True when the dialog is the entry or lies in it. */
bool liesWithin(const DialogC* dialog, const AppBaseC::OpenC& entry)
{
    // Climbs outwards: to the tabbed dialog around the page, else through the owner and the hosts
    // above it until one leads to a further dialog. So a page several levels down is found, too.
    while (dialog) {
        if (dialog == entry.dialog)
            return true;
        if (dialog->tabs()) {
            dialog = dialog->tabs();
            continue;
        }
        const AppBaseC* host = dialog->owner();
        dialog = nullptr;
        while (host) {
            if (entry.controller && host == entry.controller)
                return true;
            const auto* const controller = dynamic_cast<const ControllerC*>(host);
            dialog = controller && controller->tabs() ? controller->tabs()->GetTabbedDialog()
                                                      : host->aroundDialog();
            host = dialog ? nullptr : host->aboveHost();
        }
    }
    return false;
}

}  // namespace

StageC& StageC::instance()
{
    // Never destroyed: dialogs that belong to global objects take themselves off the stage at the end of the
    // process.
    static StageC& s_stage = *new StageC;
    return s_stage;
}

namespace {

// The idle work must be in place before the first event.
[[maybe_unused]] const StageC& s_ready = StageC::instance();

}  // namespace

StageC::StageC()
{
    OBS::SetIdleWork([this] { return update(); });
}

void StageC::enter(AppBaseC& host, ViewC& view)
{
    // With nothing open, the view stays as the caller filled it: a dialog covered by such a host
    // remains the page.
    if (host.open().empty())
        return;
    // Only the application is kept. What this host has opened covers any tabs found so far, so the
    // frame must be null again.
    view = {nullptr, nullptr, nullptr, dynamic_cast<ControllerC*>(&host), view.application};
    const AppBaseC::OpenC& top = host.open().back();
    if (top.controller)
        enter(*top.controller, view);
    else
        enterDialog(*top.dialog, view);
}

void StageC::enterDialog(DialogC& dialog, ViewC& view)
{
    view.page = &dialog;
    if (AppBaseC* host = dialog.coveringHost()) {
        enter(*host, view);
        return;
    }
    auto* const frame = dynamic_cast<TabbedDialogC*>(&dialog);
    // Without an active tab the tabbed dialog itself stays the page, and the frame stays null.
    if (!frame || frame->GetActivePage() < 0)
        return;
    const TabbedDialogC::PageC& page = frame->pages()[static_cast<size_t>(frame->GetActivePage())];
    if (page.dialog) {
        view.frame = frame;
        view.page = page.dialog.get();
        if (AppBaseC* host = view.page->coveringHost())
            enter(*host, view);
        return;
    }
    const std::vector<AppBaseC::OpenC>& open = page.controller->open();
    if (open.empty())
        return;
    if (open.size() > 1 || open.back().controller || open.back().dialog->coveringHost()) {
        // What a page opens on top of itself takes the whole screen, without tabs.
        enter(*page.controller, view);
        return;
    }
    view.frame = frame;
    view.pageController = page.controller;
    view.page = open.back().dialog;
}

ViewC StageC::base() const
{
    ViewC view;
    // A free dialog goes before the active application, which then stays null in the view.
    if (!free.empty()) {
        enterDialog(*free.back(), view);
        return view;
    }
    view.application = AppMgntC::GetActiveApp();
    if (view.application)
        enter(*view.application, view);
    return view;
}

ViewC StageC::active() const
{
    if (m_vModals.empty())
        return base();
    ViewC view;
    enterDialog(*m_vModals.back().dialog, view);
    return view;
}

ViewC StageC::painted() const
{
    for (auto modal = m_vModals.rbegin(); modal != m_vModals.rend(); ++modal) {
        if (modal->dialog->isOverlay())
            continue;
        ViewC view;
        enterDialog(*modal->dialog, view);
        return view;
    }
    // This is the view of the last settled `update`, even if a handler has chosen another page
    // since.
    if (m_oPainted.page)
        return m_oPainted;
    const ViewC next = base();
    return next.page && next.page->m_bInitialised ? next : ViewC();
}

std::vector<DialogC*> StageC::visible() const
{
    // What was shown when the topmost modal dialog opened stays visible, although `active` no
    // longer leads there.
    std::vector<DialogC*> dialogs = m_vModals.empty() ? std::vector<DialogC*>() : m_vModals.back().beneath;
    const ViewC view = active();
    if (view.frame)
        dialogs.push_back(view.frame);
    if (view.page)
        dialogs.push_back(view.page);
    return dialogs;
}

// Returns after each step, because handlers may have changed the stage and `now` would be out of
// date. When tab A gives way to an initialised B and no modal dialog is open, the first call hides
// A, the second shows B, and the third records the view in m_oPainted.
bool StageC::update()
{
    const std::vector<DialogC*> now = visible();
    for (auto dialog = m_vShown.rbegin(); dialog != m_vShown.rend(); ++dialog) {
        if (std::find(now.begin(), now.end(), *dialog) == now.end()) {
            hide(**dialog);
            return true;
        }
    }
    for (DialogC* dialog : now) {
        if (!dialog->m_bShown && dialog->m_bInitialised) {
            show(*dialog);
            return true;
        }
    }
    if (m_vModals.empty())
        m_oPainted = base();
    DialogC* const page = active().page;
    return page && page->m_bShown && page->keepFocus();
}

void StageC::show(DialogC& dialog)
{
    const std::weak_ptr<void> life = dialog.life();
    // Listed before the handlers run: a modal dialog opened by one of them copies m_vShown and so
    // keeps this dialog beneath it.
    m_vShown.push_back(&dialog);
    dialog.m_bShown = true;
    tellAll(dialog, &WidgetC::OnPreShow);
    if (life.expired())
        return;
    // The widgets get their places first, as OnShow may draw.
    arrange(active());
    tellAll(dialog, &WidgetC::OnShow);
    if (life.expired())
        return;
    dialog.OnFocusGot();
    if (!life.expired())
        dialog.beginFocus();
}

void StageC::dropFrom(std::vector<DialogC*>& shown, DialogC& dialog)
{
    std::erase(shown, &dialog);
    // The copies must go as well, or `visible` would still name the dialog and `update` would show
    // it again.
    for (ModalC& modal : m_vModals)
        std::erase(modal.beneath, &dialog);
    if (m_oPainted.page == &dialog || m_oPainted.frame == &dialog)
        m_oPainted = {};
}

void StageC::hide(DialogC& dialog)
{
    if (!dialog.m_bShown)
        return;
    // Taken off and marked as hidden before the handlers run, so a nested call for the same dialog
    // returns at once.
    dropFrom(m_vShown, dialog);
    dialog.m_bShown = false;
    const std::weak_ptr<void> life = dialog.life();
    if (dialog.m_poFocus)
        dialog.m_poFocus->OnFocusLost();
    if (!life.expired())
        dialog.OnFocusLost();
    if (!life.expired())
        tellAll(dialog, &WidgetC::OnHide);
}

void StageC::hideWithin(const AppBaseC::OpenC& entry)
{
    // Handlers change m_vShown, so the walk uses a copy. Each pointer is looked up in the current
    // list before it is followed, as its dialog may be gone.
    const std::vector<DialogC*> shown = m_vShown;
    for (auto dialog = shown.rbegin(); dialog != shown.rend(); ++dialog)
        if (std::find(m_vShown.begin(), m_vShown.end(), *dialog) != m_vShown.end() &&
            liesWithin(*dialog, entry))
            hide(**dialog);
}

void StageC::forget(DialogC& dialog)
{
    dropFrom(m_vShown, dialog);
    std::erase(free, &dialog);
    std::erase_if(m_vModals, [&dialog](const ModalC& modal) { return modal.dialog == &dialog; });
}

long StageC::runModal(DialogC& dialog)
{
    OBS::NestedLoopC loop;
    // Each run gets a new number, so ReaderC sees a new question even when the same dialog comes
    // back.
    m_vModals.push_back({&dialog, &loop, m_vShown, ++m_ulQuestions});
    dialog.m_uModalLevel = loop.level();
    // Set before `activate`, so that closing the dialog in there already keeps the loop below from
    // running.
    dialog.m_bOpen = true;
    dialog.m_lExitCode = 0;
    OBS::Handle([&dialog] { dialog.activate(); });
    while (dialog.m_bOpen)
        LoopC::instance().step(&dialog);

    // The dialog stays in m_vModals while the closing handlers run. Its entry goes before `loop`,
    // to which it points, is destroyed.
    const AppBaseC::OpenC entry{0, nullptr, &dialog};
    hideWithin(entry);
    AppBaseC::LeavingT leaving;
    AppBaseC::leave(entry, nullptr, leaving);
    AppBaseC::tellClosed(leaving, dialog.m_lExitCode);
    std::erase_if(m_vModals, [&dialog](const ModalC& modal) { return modal.dialog == &dialog; });
    dialog.m_uModalLevel = 0;
    return dialog.m_lExitCode;
}

void StageC::endModal(DialogC& dialog)
{
    // Ends only the nested loop; `runModal` removes the entry itself. A dialog that is not modal
    // is ignored.
    for (const ModalC& modal : m_vModals)
        if (modal.dialog == &dialog)
            modal.loop->End();
}

bool StageC::isWait(const DialogC& dialog)
{
    return dialog.isOverlay() && !dynamic_cast<const MessageDialogC*>(&dialog);
}

unsigned long StageC::question() const
{
    // With a modal page numbered 3 beneath a wait overlay numbered 4 the result is 3, so the
    // overlay does not pass for a new question.
    for (auto modal = m_vModals.rbegin(); modal != m_vModals.rend(); ++modal)
        if (!isWait(*modal->dialog))
            return modal->number;
    return 0;
}

void StageC::deleteApplications()
{
    // Cleared first, as it holds plain pointers into the applications about to be deleted.
    m_oPainted = {};
    AppMgntC::deleteAll();
}

}  // namespace GUI

#include "CPI_Properties.h"
#include "GUI_Desktop.h"
#include "Keys.h"
#include "Tokens/common.h"

namespace GUI {

const FunctionKeyEventI::KeyC* definitionOf(const ViewC& view, FncKeys key)
{
    const auto* const inFocus =
        dynamic_cast<const FunctionKeyEventI*>(view.page ? view.page->focused() : nullptr);
    const FunctionKeyEventI* const sets[] = {inFocus,    view.page,       view.pageController,
                                             view.frame, view.controller, view.application};
    for (const FunctionKeyEventI* set : sets)
        if (const FunctionKeyEventI::KeyC* defined = set ? set->keyOnBar(key) : nullptr)
            return defined;
    return nullptr;
}

bool turnsPages(const ViewC& view)
{
    return view.frame && view.frame->GetPageCount() > 1 && !definitionOf(view, KEY_F6);
}

StringC helpOf(const ViewC& view)
{
    if (!view.page || definitionOf(view, KEY_SHIFT_F1) || CPI::HasProperty(CPI::PROP_NO_HELP))
        return {};
    const StringC help = view.page->GetHelpStr();
    return help.IsEmpty() && view.frame ? view.frame->GetHelpStr() : help;
}

StringC titleOf(const ViewC& view)
{
    StringC title;
    const auto take = [&title](const auto* part) {
        if (part && title.IsEmpty())
            title = part->GetTitleStr();
    };
    take(view.controller);
    take(view.frame);
    take(view.pageController);
    take(view.page);
    return title;
}

namespace {

/** The host that owns this one, or that owns the dialog in which this one stands; null when there is none. */
const AppBaseC* hostAround(const AppBaseC& host)
{
    if (const AppBaseC* const above = host.aboveHost())
        return above;
    const DialogC* const dialog = host.aroundDialog();
    const DialogC* const outer = dialog && dialog->tabs() ? dialog->tabs() : dialog;
    return outer ? outer->owner() : nullptr;
}

StringC captionOf(const ViewC& view)
{
    // Behind tabs the caption of the tabbed dialog counts: that of the page stands on its tab.
    const DialogC* const dialog = view.frame ? view.frame : view.page;
    StringC caption = dialog ? dialog->GetCaptionStr() : StringC();
    if (caption.IsEmpty() && view.application)
        caption = view.application->GetTitleStr();
    // Pages that serve several applications take over the caption of the page that opened them.
    const AppBaseC* host = view.page ? view.page->owner() : nullptr;
    if (view.controller)
        host = view.controller;
    for (; host && caption.IsEmpty(); host = hostAround(*host))
        if (const DialogC* const covered = host->GetActiveDialog())
            caption = covered->GetCaptionStr();
    return caption;
}

void writeKeys(const ViewC& view, ScreenT& screen)
{
    for (int key = KEY_F1; key <= KEY_SHIFT_F6; ++key) {
        const FunctionKeyEventI::KeyC* const defined = definitionOf(view, static_cast<FncKeys>(key));
        if (defined && !defined->hidden)
            screen.keys[static_cast<size_t>(key)] = {defined->definition.GetLabel(),
                                                     defined->definition.active};
    }
    if (turnsPages(view))
        screen.keys[KEY_F6] = {StringC(0, PAGE_KEY_TOK), true};
    if (!helpOf(view).IsEmpty())
        screen.keys[KEY_SHIFT_F1] = {StringC(0, HELP_TOK), true};
}

}  // namespace

StringC messageOf(const ViewC& view)
{
    const StringC message = view.page ? view.page->pageMessage() : StringC();
    return message.IsEmpty() && view.frame ? view.frame->pageMessage() : message;
}

void arrange(const ViewC& view)
{
    const bool message = !messageOf(view).IsEmpty() || !DesktopC::Instance()->GetMessageText().IsEmpty();
    const short top = view.frame ? PAGE_TOP : TABS_TOP;
    const short bottom = message ? MESSAGE_TOP : KEYS_TOP;
    const RectT room{0, top, SCREEN_WIDTH, static_cast<short>(bottom - top)};
    if (view.frame)
        view.frame->arrange(room);
    if (view.page)
        view.page->arrange(room);
}

ScreenT DesktopC::GetScreen() const
{
    ScreenT screen;
    const ViewC view = StageC::instance().painted();
    screen.hourglass = HourGlasC::IsShown();
    if (m_bIcons)
        screen.icons.assign(m_aIcons.begin(), m_aIcons.end());
    screen.message = m_sMessage;
    screen.caption = captionOf(view);
    // A modal page belongs to no application, and takes the caption of the page beneath.
    if (screen.caption.IsEmpty())
        screen.caption = captionOf(StageC::instance().base());
    screen.title = titleOf(view);
    screen.pageMessage = messageOf(view);
    screen.isMessageLater = !m_sMessage.IsEmpty() && !screen.pageMessage.IsEmpty() &&
                            screen.pageMessage == StageC::instance().saidBefore;
    arrange(view);
    if (view.frame) {
        view.frame->writeTo(screen);
        // While a message box is open, a program may have chosen another tab already. Marked is the tab of
        // the page that is still painted.
        if (const int tab = view.page ? view.frame->indexOf(*view.page) : -1; tab >= 0)
            screen.tab = tab;
    }
    if (view.page)
        view.page->writeTo(screen);
    writeKeys(view, screen);
    DialogC* const top = StageC::instance().modal();
    if (top && top->isOverlay())
        top->writeTo(screen);
    return screen;
}

}  // namespace GUI

#include "GUI_Desktop.h"
#include "GUI_MessageDialog.h"
#include "Keys.h"
#include "Tokens/common.h"

namespace GUI {

const FunctionKeyEventI::KeyC* definitionOf(const ViewC& view, FncKeys key)
{
    const FunctionKeyEventI* const sets[] = {view.page, view.pageController, view.frame, view.controller,
                                             view.application};
    for (const FunctionKeyEventI* set : sets)
        if (const FunctionKeyEventI::KeyC* defined = set ? set->keyOnBar(key) : nullptr)
            return defined;
    return nullptr;
}

bool turnsPages(const ViewC& view)
{
    return view.frame && view.frame->GetPageCount() > 1 && !definitionOf(view, KEY_F6);
}

namespace {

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

StringC captionOf(const ViewC& view)
{
    StringC caption = view.page ? view.page->GetCaptionStr() : StringC();
    if (caption.IsEmpty() && view.frame)
        caption = view.frame->GetCaptionStr();
    if (caption.IsEmpty() && view.application)
        caption = view.application->GetTitleStr();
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
}

}  // namespace

ScreenT DesktopC::GetScreen() const
{
    ScreenT screen;
    const ViewC view = StageC::instance().painted();
    screen.hourglass = HourGlasC::IsShown();
    if (m_bIcons)
        screen.icons.assign(m_aIcons.begin(), m_aIcons.end());
    screen.message = m_sMessage;
    screen.caption = captionOf(view);
    screen.title = titleOf(view);
    if (view.page) {
        screen.pageMessage = view.page->pageMessage();
        const RectT room = pageRoom(view, !screen.message.IsEmpty() || !screen.pageMessage.IsEmpty());
        if (view.frame) {
            view.frame->arrange(room);
            view.frame->writeTo(screen);
        }
        view.page->arrange(room);
        view.page->writeTo(screen);
    }
    const auto* const box = dynamic_cast<MessageDialogC*>(StageC::instance().active().page);
    if (box)
        const_cast<MessageDialogC*>(box)->writeTo(screen);
    else
        writeKeys(view, screen);
    return screen;
}

}  // namespace GUI

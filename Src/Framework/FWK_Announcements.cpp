#include "Framework/FWK_Announcements.h"

#include "MessageBox.h"

#include "GUI_Input.h"
#include "OBS_Observer.h"
#include "UTL_Clock.h"

#include <algorithm>
#include <deque>

namespace FWK {

namespace {

struct AnnouncementT {
    MsgDefC message;
    unsigned about;
    std::function<void(unsigned long)> then;

    bool isReplacedBy(const AnnouncementT& other) const
    {
        return about == other.about &&
               (about != ABOUT_NEWS || message.GetMsgText() == other.message.GetMsgText());
    }
};

std::deque<AnnouncementT> s_waiting;

/** Of the waiting news with one message number only the latest few are worth reading. */
void LimitNews(unsigned long number)
{
    constexpr std::ptrdiff_t FEW = 3;
    const auto isOfKind = [number](const AnnouncementT& waiting) {
        return waiting.about == ABOUT_NEWS && waiting.message.GetMsgNr() == number;
    };
    if (std::ranges::count_if(s_waiting, isOfKind) > FEW)
        s_waiting.erase(std::ranges::find_if(s_waiting, isOfKind));
}

int s_held = 0;
UTL::CallQueueC::IdT s_nextLook = 0;

/** What is on the screen now. */
struct ShownT {
    AnnouncementT announcement;
    GUI::MessageDialogC box;
    bool isOver = false;

    void end()
    {
        isOver = true;
        box.AbortExecute();
    }
};
std::unique_ptr<ShownT> s_upShown;

void ShowWaiting()
{
    constexpr long long BETWEEN_LOOKS = 500;
    while (!s_upShown && !s_held && !s_waiting.empty()) {
        // A box that opens now would take the rest of what the user types, and the ENTER behind the entry
        // would answer a message that nobody has read.
        if (GUI::InputC::IsTyping()) {
            UTL::CallQueueC::Cancel(s_nextLook);
            s_nextLook = UTL::CallQueueC::PostAt(UTL::ClockC::Ticks() + BETWEEN_LOOKS,
                                                 [] { OBS::Later(ShowWaiting); });
            return;
        }
        s_upShown = std::make_unique<ShownT>(std::move(s_waiting.front()));
        s_waiting.pop_front();
        const unsigned long answer =
            ShowIn(s_upShown->box, s_upShown->announcement.message, -1, GUI::MessageDialogC::MR_NONE);
        const auto shown = std::exchange(s_upShown, nullptr);
        if (shown->isOver)
            continue;
        // Whoever holds announcements back has closed the box, not the user: the message is shown again.
        if (s_held)
            s_waiting.push_front(std::move(shown->announcement));
        else if (shown->announcement.then)
            shown->announcement.then(answer);
    }
}

}  // namespace

void Announce(const MsgDefC& message, unsigned about, std::function<void(unsigned long)> then)
{
    AnnouncementT next{message, about, std::move(then)};
    if (s_upShown && !s_upShown->isOver && s_upShown->announcement.isReplacedBy(next)) {
        // The same text is on the screen already.
        if (s_upShown->announcement.message.GetMsgText() == message.GetMsgText())
            return;
        s_upShown->end();
        s_waiting.push_front(std::move(next));
        return;
    }
    const auto former = std::ranges::find_if(
        s_waiting, [&next](const AnnouncementT& waiting) { return waiting.isReplacedBy(next); });
    if (former != s_waiting.end())
        *former = std::move(next);
    else
        s_waiting.push_back(std::move(next));
    LimitNews(message.GetMsgNr());
    ShowWaiting();
}

void Withdraw(unsigned about)
{
    std::erase_if(s_waiting, [about](const AnnouncementT& waiting) { return waiting.about == about; });
    if (s_upShown && s_upShown->announcement.about == about)
        s_upShown->end();
}

AnnouncementsHeldC::AnnouncementsHeldC() { ++s_held; }

AnnouncementsHeldC::~AnnouncementsHeldC()
{
    --s_held;
    OBS::Later(ShowWaiting);
}

}  // namespace FWK

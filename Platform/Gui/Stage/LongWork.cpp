/*
 * Lets long work report its progress and learn whether to stop by calling GoOn repeatedly with the
 * part done, while looks at the input and progress messages are held to fixed intervals.
 */
#include "GUI_LongWork.h"

#include "GUI_Input.h"
#include "Loop.h"
#include "Tokens/Gui.h"

namespace GUI {

void LongWorkC::Pause()
{
    if (std::exchange(m_bShown, false))
        DesktopC::Instance()->MessageShow(StringC(), 0);
}

bool LongWorkC::GoOn(double part)
{
    using namespace std::chrono_literals;
    constexpr auto BETWEEN_LOOKS = 50ms, BETWEEN_WORDS = 500ms;
    constexpr unsigned long SECONDS = 10;
    const TimeT now = std::chrono::steady_clock::now();
    if (IsCancelled() || now < m_oNextLook)
        return !IsCancelled();
    m_oNextLook = now + BETWEEN_LOOKS;
    LoopC& loop = LoopC::instance();
    m_bCancelled = loop.isPending(InputEventC::KEY, KEYCODE_ESC) || loop.isEnding();
    // Dropped only after the look above, which would otherwise miss it; left in the queue, the key
    // could still reach a page afterwards.
    loop.drop(InputEventC::KEY, KEYCODE_ESC);
    if (!m_bCancelled && now >= m_oNextWord) {
        m_oNextWord = now + BETWEEN_WORDS;
        m_bShown = true;
        const int percent = static_cast<int>(part * 100);
        DesktopC::Instance()->MessageShow(StringC().Format(StringC(0, PART_DONE_TOK), percent), SECONDS);
        DesktopC::Instance()->Publish();
    }
    return !m_bCancelled;
}

}  // namespace GUI

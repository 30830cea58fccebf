#include "GUI_MessageDialog.h"

#include "../Stage/Keys.h"
#include "../Stage/Loop.h"
#include "GUI_Help.h"
#include "GUI_LongWork.h"
#include "Tokens/common.h"
#include "UTL_Clock.h"

namespace GUI {

namespace {

/** An answer, its key and its label. */
struct AnswerC {
    unsigned long result;
    FncKeys key;
    unsigned short label;
};

constexpr AnswerC ANSWERS[] = {
    {2, KEY_F1, BOX_OK_TOK},         {128, KEY_F1, BOX_CONTINUE_TOK}, {4, KEY_F4, BOX_YES_TOK},
    {16, KEY_F4, BOX_RETRY_TOK},     {64, KEY_F5, BOX_ALL_TOK},       {512, KEY_F5, BOX_SHOW_TOK},
    {1024, KEY_F5, BOX_DETAILS_TOK}, {8, KEY_F6, BOX_NO_TOK},         {32, KEY_F6, BOX_CANCEL_TOK},
};

constexpr unsigned short TITLES[] = {BOX_NOTE_TOK, BOX_ALERT_TOK, BOX_QUESTION_TOK, BOX_INFORMATION_TOK,
                                     BOX_HELP_TOK};

constexpr short BOX_WIDTH = 256;
constexpr short BOX_HEAD = 18;
constexpr short BOX_MARGIN = 8;
constexpr short TEXT_HEIGHT = 14;
constexpr int CHARACTERS_PER_LINE = 40;

/** A rectangle with room for the text, in the middle of the page. */
RectT boxFor(const StringC& text)
{
    int lines = 1;
    int column = 0;
    for (const wchar_t character : text.Str()) {
        const bool full = ++column > CHARACTERS_PER_LINE;
        if (character == L'\n' || full) {
            ++lines;
            column = 0;
        }
    }
    const int height = std::min(BOX_HEAD + 2 * BOX_MARGIN + lines * TEXT_HEIGHT, KEYS_TOP - TITLE_TOP);
    return {(SCREEN_WIDTH - BOX_WIDTH) / 2, static_cast<short>((TITLE_TOP + KEYS_TOP - height) / 2),
            BOX_WIDTH, static_cast<short>(height)};
}

}  // namespace

void MessageDialogC::SetMessageTitle(MessageTypeT type, unsigned long number)
{
    m_eType = type;
    m_ulNumber = number;
    SetTitleTok(TITLES[type]);
}

unsigned long MessageDialogC::refusal() const
{
    for (const unsigned long result : {1UL, 8UL, 32UL, 2UL})
        if (m_ulMask & result)
            return result;
    return 0;
}

unsigned long MessageDialogC::Execute()
{
    m_ulResult = refusal();
    if (m_ulSeconds)
        SetTimer(m_ulSeconds * 1000 / lMS_PER_TICK, 0);
    RunModal(*this);
    KillTimer();
    return m_ulResult;
}

void MessageDialogC::OnTimer() { answer(m_ulAutoResult); }

void MessageDialogC::AbortExecute() { answer(0); }

void MessageDialogC::answer(unsigned long result)
{
    if (!isOpen())
        return;
    m_ulResult = result;
    Close(static_cast<long>(result));
}

bool MessageDialogC::hasOwnKeys() const
{
    for (int key = KEY_F1; key <= KEY_SHIFT_F6; ++key)
        if (keyOnBar(static_cast<FncKeys>(key)))
            return true;
    return false;
}

bool MessageDialogC::handleFunctionKey(FncKeys key)
{
    if (key == KEY_SHIFT_F1 && !m_sHelp.IsEmpty()) {
        ShowHelp(GetTitleStr(), m_sHelp);
        return true;
    }
    if (hasOwnKeys()) {
        const KeyC* const own = keyOnBar(key);
        if (own && !own->hidden && own->definition.active)
            answer(OWN_KEY + key);
        return true;
    }
    for (const AnswerC& each : ANSWERS) {
        if (each.key == key && (m_ulMask & each.result)) {
            answer(each.result);
            break;
        }
    }
    return true;
}

bool MessageDialogC::handleKey(wchar_t key)
{
    if (key == KEYCODE_ESC)
        answer(refusal());
    // ENTER must not say yes to a question.
    else if (key == KEYCODE_ENTER && m_ulMask == MR_OK && !hasOwnKeys())
        answer(MR_OK);
    return true;
}

void MessageDialogC::writeTo(ScreenT& screen)
{
    screen.box = ScreenT::BoxT{m_eType, GetTitleStr(), m_ulNumber, m_sText, boxFor(m_sText)};
    screen.keys = {};
    for (int key = KEY_F1; key <= KEY_SHIFT_F6; ++key)
        if (const KeyC* own = keyOnBar(static_cast<FncKeys>(key)); own && !own->hidden)
            screen.keys[static_cast<size_t>(key)] = {own->definition.GetLabel(), own->definition.active};
    if (!m_sHelp.IsEmpty())
        screen.keys[KEY_SHIFT_F1] = {StringC(0, HELP_TOK), true};
    if (hasOwnKeys())
        return;
    for (const AnswerC& each : ANSWERS)
        if (m_ulMask & each.result)
            screen.keys[each.key] = {StringC(0, each.label), true};
}

void InfoDialogC::SetInfo(const StringC& first, const StringC& second, const StringC& third)
{
    m_aTexts = {first, second, third};
}

void InfoDialogC::writeTo(ScreenT& screen)
{
    constexpr short TOP = 80;
    constexpr short HEIGHT = 24;
    for (short i = 0; i < 3; ++i)
        screen.texts.push_back({i,
                                m_aTexts[static_cast<size_t>(i)],
                                {0, static_cast<short>(TOP + i * HEIGHT), SCREEN_WIDTH, HEIGHT},
                                1,
                                true,
                                false});
}

namespace {

/** The invisible page that ModalDelayC waits behind. */
class DelayDialogC : public DialogC {
public:
    explicit DelayDialogC(bool& escape) : m_bEscape(escape) {}

    bool isOverlay() const override { return true; }
    bool handleKey(wchar_t key) override
    {
        if (key == KEYCODE_ESC) {
            m_bEscape = true;
            Close(EC_KEY_BACK);
        }
        return true;
    }

private:
    bool& m_bEscape;
};

}  // namespace

void ModalDelayC::Execute()
{
    m_bElapsed = false;
    m_bEscape = false;
    DelayDialogC dialog(m_bEscape);
    m_poDialog = &dialog;
    UTL::CallQueueC::IdT end = 0;
    UTL::CallQueueC::IdT time = 0;
    if (m_lDelay >= 0)
        end = UTL::CallQueueC::PostAt(UTL::ClockC::Ticks() + m_lDelay, [this, &dialog] {
            m_bElapsed = true;
            dialog.Close(0);
        });
    // A stopped clock, as in tests, is moved on here: else the wait would never end.
    if (m_lDelay >= 0 && UTL::ClockC::IsHeld())
        time = UTL::CallQueueC::Post([&dialog] {
            while (dialog.isOpen())
                UTL::ClockC::Advance(lMS_PER_TICK);
        });
    RunModal(dialog);
    UTL::CallQueueC::Cancel(end);
    UTL::CallQueueC::Cancel(time);
    m_poDialog = nullptr;
}

void ModalDelayC::EndDelay()
{
    if (m_poDialog)
        m_poDialog->Close(0);
}

bool IsModalDialogActive() { return StageC::instance().modal(); }

bool IsMessageDialogActive() { return dynamic_cast<MessageDialogC*>(StageC::instance().modal()); }

bool IsAppTaskInModalDialog() { return IsModalDialogActive(); }

void ForceModalDialogClose()
{
    DialogC* const top = StageC::instance().modal();
    if (!top || !top->isOpen())
        return;
    LongWorkC::CancelAll();
    OBS::Handle([top] {
        if (top->isOverlay())
            top->handleKey(KEYCODE_ESC);
        else
            top->Close(EC_KEY_BACK);
    });
}

long RunModal(DialogC& dialog) { return StageC::instance().runModal(dialog); }

}  // namespace GUI

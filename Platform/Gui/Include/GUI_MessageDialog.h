#pragma once

#include "GUI_Dialog.h"
#include "GUI_Timer.h"

namespace GUI {

/** A message over the page that waits for an answer. Its answers are function keys. */
class MessageDialogC : public DialogC {
public:
    enum MessageTypeT { MT_PLAIN, MT_ALERT, MT_QUESTION, MT_INFORMATION, MT_HELP };
    /** The answers, one bit each. */
    enum MessageBoxResultT : unsigned long {
        /** ESC, for questions whose NO does something: the user goes back to where they were. */
        MR_BACK = 1,
        MR_OK = 2,
        MR_YES = 4,
        MR_NO = 8,
        MR_RETRY = 16,
        MR_GIVE_UP = 32,
        MR_NONE = 256,
        /** The user looks first at what the question is about. */
        MR_SHOW = 512
    };
    /** Result of a box that was ended by one of its own function keys: OWN_KEY plus the number of the key. */
    static constexpr unsigned long OWN_KEY = 0x10000;

    void SetMessageTitle(MessageTypeT type, unsigned long number);
    void SetMessageStr(const StringC& text) { m_sText = text; }
    /** The text behind the key HELP. From there the user comes back to the message. */
    void SetHelpStr(const StringC& text, unsigned long = 0) { m_sHelp = text; }
    void SetResultMask(unsigned long answers) { m_ulMask = answers; }
    /** The box answers itself after so many seconds. */
    void AutoClose(unsigned long seconds) { m_ulSeconds = seconds; }
    void AutoCloseResult(unsigned long result) { m_ulAutoResult = result; }

    /** Returns the answer once the box has closed. */
    unsigned long Execute();
    unsigned long GetResult() const { return m_ulResult; }
    /** Ends the box with the answer 0, from a timer or an observer. */
    void AbortExecute();

    void OnTimer() override;
    bool isOverlay() const override { return true; }
    void writeTo(ScreenT& screen) override;
    bool handleKey(wchar_t key) override;
    /** The answer that changes nothing: back, else NO, else give up, else OK, else 0. */
    unsigned long refusal() const;
    bool handleFunctionKey(FncKeys key) override;

private:
    void answer(unsigned long result);
    bool hasOwnKeys() const;

    MessageTypeT m_eType = MT_PLAIN;
    unsigned long m_ulNumber = 0;
    StringC m_sText;
    StringC m_sHelp;
    unsigned long m_ulMask = MR_OK;
    unsigned long m_ulSeconds = 0;
    unsigned long m_ulAutoResult = 0;
    unsigned long m_ulResult = 0;
};

/** Three texts, one below the other, without an answer. */
class InfoDialogC : public DialogC {
public:
    void SetInfo(const StringC& first, const StringC& second, const StringC& third);
    void writeTo(ScreenT& screen) override;

private:
    std::array<StringC, 3> m_aTexts;
};

/** Empty page to test the stage with. */
class StartDialog : public DialogC {};

/** Waits inside a handler while timers, observers and system events go on. */
class ModalDelayC {
public:
    /** Milliseconds, -1 without an end. */
    void SetDelay(long milliseconds) { m_lDelay = milliseconds; }
    void Execute();
    void EndDelay();
    bool IsDelayElapsed() const { return m_bElapsed; }
    bool IsESCPressed() const { return m_bEscape; }

private:
    long m_lDelay = -1;
    bool m_bElapsed = false;
    bool m_bEscape = false;
    DialogC* m_poDialog = nullptr;
};

bool IsModalDialogActive();
bool IsMessageDialogActive();
bool IsAppTaskInModalDialog();
/** Ends the topmost modal dialog as ESC does. */
void ForceModalDialogClose();

/** Runs a dialog inside the calling handler until it has closed; answers its exit code. */
long RunModal(DialogC& dialog);

}  // namespace GUI

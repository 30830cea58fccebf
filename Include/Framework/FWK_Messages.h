#pragma once

#include "Framework/FWK_MessageIds.h"

#include "GUI_MessageDialog.h"
#include "StringC.h"

#include <concepts>

namespace FWK {

/**
 * A message to the user. Type, text and buttons of a number stand in the message table; a number that is not
 * in it shows an empty text with one button.
 */
class MsgDefC {
public:
    /** The application is the one whose texts hold the message. The values take the places of %s and %d in
     * the text. */
    template <std::integral Number, class... Values>
    explicit MsgDefC(Number number, unsigned long application = 0, const Values&... values)
        : m_ulNumber(number)
    {
        const StringC text = LookUp(application);
        m_sText.Format(text, values...);
    }

    /** A message that the table does not hold, or holds otherwise. */
    template <class... Values>
    MsgDefC(GUI::MessageDialogC::MessageTypeT type, unsigned long number, unsigned long application,
            unsigned short textTok, GUI::MessageDialogC::MessageBoxResultT buttons, const Values&... values)
        : MsgDefC(type, number, StringC().Format(StringC(application, textTok), values...), buttons)
    {
    }

    MsgDefC(GUI::MessageDialogC::MessageTypeT type, unsigned long number, const StringC& text,
            unsigned long buttons)
        : m_eType(type), m_sText(text), m_ulNumber(number), m_ulResultMask(buttons)
    {
    }

    GUI::MessageDialogC::MessageTypeT GetMsgType() const { return m_eType; }
    void SetMsgType(GUI::MessageDialogC::MessageTypeT type) { m_eType = type; }

    const StringC& GetMsgText() const { return m_sText; }
    void SetMsgText(const StringC& text) { m_sText = text; }

    unsigned long GetMsgNr() const { return m_ulNumber; }
    void SetMsgNr(unsigned long number) { m_ulNumber = number; }

    unsigned long GetResultMask() const { return m_ulResultMask; }
    void SetResultMask(unsigned long buttons) { m_ulResultMask = buttons; }

    const StringC& GetHelpText() const { return m_sHelpText; }
    void SetHelpText(const StringC& text) { m_sHelpText = text; }

private:
    /** Takes type and buttons from the table and returns the text as it stands in the text file. */
    StringC LookUp(unsigned long application);

    GUI::MessageDialogC::MessageTypeT m_eType{};
    StringC m_sText;
    unsigned long m_ulNumber;
    unsigned long m_ulResultMask = GUI::MessageDialogC::MR_OK;
    StringC m_sHelpText;
};

/** Shows the message until the user answers; the result is the button. Callers go on at 4 (yes) and stop at 8
 * (no). */
unsigned long ShowMessage(const MsgDefC& message);

/** The same, but closes by itself after the seconds with the given result: 0 shows nothing, -1 never closes.
 */
unsigned long ShowMessageAutoClose(const MsgDefC& message, short seconds, unsigned long result);

/** Shows the text in the message line of the page, for a few seconds. */
void Tell(const StringC& text);
void Tell(unsigned short textTok);
/** Adds a sentence to what the message line says, for example of the point just stored. */
void TellMore(const StringC& sentence);

}  // namespace FWK

/** While suppressed, no box is shown: each message is answered with the result at once; MR_NONE answers as
 * ESC does. With buffer set the desktop keeps the text of the message. */
void SuppressMessageBox(bool suppressed, unsigned long result, bool buffer);

bool IsMessageBoxSuppressed(unsigned long& result, bool& buffer);

/** Suppresses messages as long as it lives, then brings back what was before. */
class SuppressMessageBoxC {
public:
    SuppressMessageBoxC(bool suppressed, unsigned long result, bool buffer);
    ~SuppressMessageBoxC();
    SuppressMessageBoxC(const SuppressMessageBoxC&) = delete;
    SuppressMessageBoxC& operator=(const SuppressMessageBoxC&) = delete;

private:
    unsigned long m_ulResult = 0;
    bool m_bBuffer = false;
    bool m_bSuppressed;
};

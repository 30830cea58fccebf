/*
 * Shows messages to the user, either as text on the desktop or page or as a modal box. The modal
 * calls end in ShowIn, which first asks the shared suppression state and only then opens the box.
 * While suppression is on, the caller gets a preset answer at once. SuppressMessageBoxC saves that
 * state and puts it back, so suppressions can be nested as long as they end in reverse order.
 */
#include "Framework/FWK_Messages.h"

#include "MessageBox.h"
#include "MessageTable.h"

#include "GUI_Desktop.h"
#include "Tokens/Framework.h"

namespace {

struct SuppressionT {
    bool suppressed = false;
    unsigned long result = GUI::MessageDialogC::MR_OK;
    bool buffer = false;
};

SuppressionT s_oSuppression;

}  // namespace

namespace FWK {

StringC MsgDefC::LookUp(unsigned long application)
{
    // The binary search needs MESSAGES sorted by number. An unknown number yields an empty text
    // and leaves type and buttons as they were.
    const auto* row = std::ranges::lower_bound(MESSAGES, m_ulNumber, {}, &MessageT::number);
    if (row == std::end(MESSAGES) || row->number != m_ulNumber)
        return {};
    m_eType = GUI::MessageDialogC::MessageTypeT(row->kind);
    m_ulResultMask = row->buttons;
    return StringC(application, row->textTok);
}

void Tell(const StringC& text)
{
    constexpr unsigned long SECONDS = 4;
    GUI::DesktopC::Instance()->MessageShow(text, SECONDS);
}

void Tell(unsigned short textTok) { Tell(StringC(0, textTok)); }

void TellMore(const StringC& sentence)
{
    const GUI::DesktopC& desktop = *GUI::DesktopC::Instance();
    GUI::DialogC* const page = desktop.GetCurrentPage();
    if (!page)
        return;
    // The page's own message is continued if there is one, else the one on the desktop. A text
    // like "Job saved" gets a full stop and a space before the sentence, "Save?" only a space.
    StringC text = page->pageMessage().IsEmpty() ? desktop.GetMessageText() : page->pageMessage();
    if (!text.IsEmpty())
        text += text.Right(1) == L"." || text.Right(1) == L"?" ? L" " : L". ";
    page->ShowMsgStr(text + sentence);
}

unsigned long ShowMessage(const MsgDefC& message)
{
    return ShowMessageAutoClose(message, -1, GUI::MessageDialogC::MR_NONE);
}

unsigned long ShowMessageAutoClose(const MsgDefC& message, short seconds, unsigned long result)
{
    GUI::MessageDialogC box;
    return ShowIn(box, message, seconds, result);
}

unsigned long ShowIn(GUI::MessageDialogC& box, const MsgDefC& message, short seconds, unsigned long result)
{
    if (s_oSuppression.suppressed) {
        if (s_oSuppression.buffer) {
            GUI::DesktopC::Instance()->BufferModalDialogMessage(message.GetMsgType(), message.GetMsgNr(),
                                                                message.GetMsgText());
        }
        // The mask is set first so that refusal() can answer from the buttons of this message.
        box.SetResultMask(message.GetResultMask());
        return s_oSuppression.result == GUI::MessageDialogC::MR_NONE ? box.refusal() : s_oSuppression.result;
    }
    // With no time to wait the box is not opened. A negative value, such as the -1 from
    // ShowMessage, opens it without automatic closing.
    if (seconds == 0)
        return result;
    box.SetMessageTitle(message.GetMsgType(), message.GetMsgNr());
    box.SetMessageStr(message.GetMsgText());
    box.SetResultMask(message.GetResultMask());
    box.SetHelpStr(message.GetHelpText(), 0);
    if (seconds > 0) {
        box.AutoClose(seconds);
        box.AutoCloseResult(result);
    }
    box.Execute();
    return box.GetResult();
}

}  // namespace FWK

void SuppressMessageBox(bool suppressed, unsigned long result, bool buffer)
{
    s_oSuppression = {suppressed, result, buffer};
}

bool IsMessageBoxSuppressed(unsigned long& result, bool& buffer)
{
    result = s_oSuppression.result;
    buffer = s_oSuppression.buffer;
    return s_oSuppression.suppressed;
}

// The old state is read in the initializer list, before the body replaces it. The call also fills
// m_ulResult and m_bBuffer, so no initializer of theirs may run after it.
SuppressMessageBoxC::SuppressMessageBoxC(bool suppressed, unsigned long result, bool buffer)
    : m_bSuppressed(IsMessageBoxSuppressed(m_ulResult, m_bBuffer))
{
    SuppressMessageBox(suppressed, result, buffer);
}

SuppressMessageBoxC::~SuppressMessageBoxC() { SuppressMessageBox(m_bSuppressed, m_ulResult, m_bBuffer); }

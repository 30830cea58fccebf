#pragma once

#include "GUI_MessageDialog.h"
#include "ODM/Fwd.h"
#include "StringC.h"

namespace CVT {
class ErrorC;
}

namespace FWK {

/** A message whose text is composed at run time. Derived classes compose it when it is shown. */
class MsgInfoC {
public:
    enum eMsgType {
        eMsgTypeError = 0,
        eMsgTypeWarning = 1,
        eMsgTypeQuestion = 2,
        eMsgTypeInfo = 3,
        eMsgTypeQuestionAll = 4,
    };

    explicit MsgInfoC(const StringC& text = {}) : m_sText(text) {}
    MsgInfoC(const MsgInfoC&) = default;
    MsgInfoC& operator=(const MsgInfoC&) = default;
    virtual ~MsgInfoC() = default;

    virtual StringC GetMessageA() const { return m_sText; }
    void SetMessage(const StringC& text) { m_sText = text; }

    /** Number and kind of the message box. Both are set before GetMessageA composes the text, which may
     * depend on them. */
    unsigned long GetMsgNumber() const { return m_ulNumber; }
    void SetMsgNumber(unsigned long number) const { m_ulNumber = number; }
    eMsgType GetMsgType() const { return m_eType; }
    void SetMsgType(eMsgType type) const { m_eType = type; }

private:
    StringC m_sText;
    mutable unsigned long m_ulNumber = 0;
    mutable eMsgType m_eType = eMsgTypeError;
};

/** Tells the user of an error of the job database. */
class DBErrorMsgInfoC : public MsgInfoC {
public:
    explicit DBErrorMsgInfoC(const ODM::DbErrorC& error);
};

/** Tells the user of an error of the coordinate conversion. */
class CvtErrorMsgInfoC : public MsgInfoC {
public:
    explicit CvtErrorMsgInfoC(const CVT::ErrorC& error);
};

/** Writes the text into the instrument's message log; only the GNSS platform has one. */
void LogMessage(const char* text);

/** Keys that the user pressed and nobody has taken yet. */
class SystemStateModifierC {
public:
    static void RemoveAllPendingESC();
    /** Whether the user wants to end what is going on. The ESC is then used up. */
    static bool TakePendingESC();
};

}  // namespace FWK

/** Shows the text until the user answers; the result is the button. */
unsigned long ShowMessageBox(FWK::MsgInfoC::eMsgType type, unsigned long number, const FWK::MsgInfoC& info);

/** The same, but closes by itself after the seconds with the given result: 0 shows nothing, -1 never closes.
 */
unsigned long ShowMessageBoxAutoClose(FWK::MsgInfoC::eMsgType type, unsigned long number,
                                      const FWK::MsgInfoC& info, short seconds, unsigned long result);

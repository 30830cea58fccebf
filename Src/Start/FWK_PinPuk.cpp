/*
 * Asks for the PIN, or for the PUK once the PIN is blocked. The controller owns the frame around a
 * single dialog and holds two guards while it is active; the dialog builds its input for one of
 * the two codes, and F4 passes the entry to the matching check. After a PIN attempt the status is
 * read anew, and it decides whether the dialog closes, asks again or is rebuilt for the PUK.
 * Controller and dialog both refuse to close while that status still demands a code.
 */
#include "Start/FWK_PinPuk.h"

#include "BSS_Hardware.h"
#include "CMN_Accessor.h"
#include "CMN_Pin.h"
#include "CPI_Results.h"
#include "Framework/FWK_Messages.h"
#include "Settings/FWK_NewComboLine.h"
#include "Tokens/Start.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

constexpr short PIN_LENGTH = 6;
constexpr short PUK_LENGTH = 255;
/** Closes this dialog and nothing more. */
constexpr long CODE_ACCEPTED = -1;

CMN::PinControllerC& pin()
{
    return *CMN::CommonSystemAccessorC::getCommonSystemController()->getPinController();
}

CMN::PIN_DATA_T status()
{
    CMN::PIN_DATA_T data;
    UTL_CHECK(pin().getStatus(data) == CPI::RC_OK);
    return data;
}

// A blocked PIN counts as locked too, because the PUK is still due.
bool isLocked()
{
    const auto now = status().status;
    return now == CMN::PIN_DATA_T::PIN_REQUIRED || now == CMN::PIN_DATA_T::BLOCKED;
}

}  // namespace

PinPukControllerC::PinPukControllerC(GUI::ApplicationC*) { AddDialog(0, new PinPukDlgC, true); }

void PinPukControllerC::OnControllerActivated()
{
    // Both guards are set before the base class activates and released only after it has closed,
    // so they cover the whole time in between.
    m_oLock.emplace();
    m_oOthers.emplace();
    ControllerC::OnControllerActivated();
}

void PinPukControllerC::OnControllerClosed(long exitCode)
{
    ControllerC::OnControllerClosed(exitCode);
    m_oLock.reset();
    m_oOthers.reset();
}

bool PinPukControllerC::ConfirmClose(bool) { return !isLocked(); }

PinPukDlgC::PinPukDlgC() : m_bPuk(status().status == CMN::PIN_DATA_T::BLOCKED)
{
    SetFunctionKey(KEY_F4, FKDef(OK_TOK, this));
    InsertEmptyLine();
    BuildPinPukInputDialog();
}

bool PinPukDlgC::ConfirmClose(bool) { return !isLocked(); }

GUI::ComboLineCtrlC* PinPukDlgC::AddLine(unsigned short label)
{
    auto* const line = NewComboLine(GUI::IC_String, label);
    AddCtrl(line);
    return line;
}

void PinPukDlgC::BuildPinPukInputDialog()
{
    // When a blocked PIN turns this dialog into the PUK page, the old line has to go first, or
    // both inputs would stand on the page.
    if (m_poCode)
        m_poCode->Destroy();
    SetTitleTok(m_bPuk ? PUK_TITLE_TOK : PIN_TITLE_TOK);
    SetHelpTok(m_bPuk ? PUK_ENTRY_HELP_TOK : PIN_ENTRY_HELP_TOK);
    m_poCode = AddLine(m_bPuk ? PUK_LINE_TOK : PIN_LINE_TOK);
    GUI::EditStringCtrlC& edit = *m_poCode->GetStringInputCtrl();
    edit.SetCharsCountMax(m_bPuk ? PUK_LENGTH : PIN_LENGTH);
    if (m_bPuk) {
        unsigned int serialNumber = 0;
        CMN::CommonSystemAccessorC::getCommonHWController()->getNvRamController()->getSerialNo(serialNumber);
        InsertEmptyLine();
        GUI::ComboLineCtrlC* const line = AddLine(SERIAL_NUMBER_LINE_TOK);
        line->SetCtrlState(GUI::BaseCtrlC::CS_FocusUnable);
        line->GetStringInputCtrl()->SetString(StringC().Format("%u", serialNumber));
    } else {
        // CheckPin reads the entry as a number, so only digits are let in. The PUK is passed on as
        // text and stays readable while it is typed.
        edit.SetAllowedCharsDef(GUI::EditCtrlC::AC_NumInt);
        edit.SetPwdMode(true);
    }
    m_poCode->SetFocus();
}

void PinPukDlgC::OnF4Pressed()
{
    if (m_bPuk)
        CheckPuk();
    else
        CheckPin();
}

void PinPukDlgC::CheckPin()
{
    unsigned long code = 0;
    // Leading zeros do not count: 001234 is checked as 1234.
    m_poCode->GetStringInputCtrl()->GetString().Scan("%lu", code);
    m_poCode->GetStringInputCtrl()->SetEmpty();
    std::uint8_t wrongEntries = 0;
    pin().check(code, wrongEntries);

    // The new status decides what follows, not the result of the check.
    const CMN::PIN_DATA_T data = status();
    if (data.status == CMN::PIN_DATA_T::BLOCKED) {
        ShowMessage(MsgDefC(MSG_PIN_BLOCKED));
        m_bPuk = true;
        BuildPinPukInputDialog();
    } else if (data.status == CMN::PIN_DATA_T::PIN_REQUIRED) {
        ShowMessage(
            MsgDefC(MSG_PIN_WRONG, 0, std::max(CMN::PinControllerC::MOST_ATTEMPTS - data.wrongEntries, 0)));
    } else {
        Close(CODE_ACCEPTED);
    }
}

void PinPukDlgC::CheckPuk()
{
    // What was told of the entry would show it on the next page.
    Tell(StringC());
    const std::string puk = m_poCode->GetStringInputCtrl()->GetString().ToNarrow();
    m_poCode->GetStringInputCtrl()->SetEmpty();
    if (pin().checkPUK(puk.c_str()) != CPI::RC_OK) {
        ShowMessage(MsgDefC(MSG_PUK_WRONG));
        return;
    }
    // An accepted PUK switches the code off instead of leading back to the PIN page.
    UTL_CHECK(pin().deactivateCode() == CPI::RC_OK);
    Close(CODE_ACCEPTED);
}

}  // namespace FWK

/*
 * Lets the user switch the PIN of the instrument on or off and change it. Loading asks the PIN
 * controller for its state, and when a PIN is active the dialog first demands it: m_bProven stays
 * false until the current PIN has been checked, and until then the other lines are locked and
 * nothing goes back to the model. After that UpdateData hands the choice and the new PIN to the
 * model, where 0 means no new PIN, and storing passes them to the controller.
 */
#include "Configure/FWK_ConfigPin.h"

#include "Framework/FWK_Messages.h"

#include "CMN_Accessor.h"
#include "CMN_Pin.h"
#include "CPI_Results.h"
#include "GUI_SubSystem.h"
#include "Tokens/Configure.h"

namespace FWK {

using CMN::PIN_DATA_T;
using GUI::BaseCtrlC;
using GUI::InputValidationC;

namespace {

constexpr unsigned short PIN_LENGTH = 6;
constexpr unsigned long LOWEST_PIN = 1000;

/** Null when the instrument has none. */
CMN::PinControllerC* Pin()
{
    return CMN::CommonSystemAccessorC::getCommonSystemController()->getPinController();
}

/** Unknown states count as locked: nobody gets in by a failure. */
PIN_DATA_T Status()
{
    PIN_DATA_T data;
    if (Pin() && Pin()->getStatus(data) != RC_OK)
        data.status = PIN_DATA_T::BLOCKED;
    return data;
}

unsigned long PinOf(const GUI::ComboLineCtrlC* line)
{
    unsigned long pin = 0;
    line->GetStringInputCtrl()->GetString().Scan(L"%lu", pin);
    return pin;
}

bool IsYes(const GUI::ComboLineCtrlC* line) { return line->GetComboBoxInputCtrl()->GetSelectedId() == 1; }

}  // namespace

bool ConfigPinModelC::LoadConfigData()
{
    m_bActive = Status().status != PIN_DATA_T::NO_PIN;
    SetUsePin(m_bActive);
    SetNewPin(0);
    return true;
}

// Deactivates only a PIN that was active when the page was loaded. A new PIN of 0 leaves the
// present one as it is, and without a controller storing succeeds just when no PIN is wanted.
bool ConfigPinModelC::StoreConfigData()
{
    if (!Pin())
        return !GetUsePin();
    if (!GetUsePin())
        return !m_bActive || Pin()->deactivateCode() == RC_OK;
    return GetNewPin() == 0 || Pin()->activateCode(GetNewPin()) == RC_OK;
}

bool ConfigPinModelC::ValidatePin(unsigned long pin)
{
    std::uint8_t wrong = 0;
    return Pin() && Pin()->check(pin, wrong) == RC_OK;
}

ConfigPinDlgC::ConfigPinDlgC(ConfigPinModelC* model) : SettingsPageC(model)
{
    SetTitleTok(PIN_PAGE_TITLE_TOK);
    SetHelpTok(PIN_HELP_TOK);
}

void ConfigPinDlgC::OnInitDialog()
{
    // Without an active PIN there is nothing to prove, so the lines for the current PIN and for
    // changing it are not made and the choice is open at once.
    m_bProven = !model().IsPinActive();
    if (!m_bProven) {
        m_poCurrent = addPin(PIN_LINE_TOK);
        WhenChanged(m_poCurrent, [this] { checkCurrent(); });
        InsertEmptyLineHalf();
    }
    m_poUse = AddChoice(USE_PIN_TOK, YES_NO_CHOICES);
    m_poUse->GetComboBoxInputCtrl()->SetSelectedId(model().GetUsePin());
    if (!m_bProven) {
        m_poChange = AddChoice(CHANGE_PIN_TOK, YES_NO_CHOICES);
        m_poChange->GetComboBoxInputCtrl()->SetSelectedId(0);
    }
    m_poNew = addPin(NEW_PIN_TOK);
}

GUI::ComboLineCtrlC* ConfigPinDlgC::addPin(unsigned short label)
{
    auto* const line = AddLine(GUI::IC_String, label);
    line->GetStringInputCtrl()->SetCharsCountMax(PIN_LENGTH);
    line->GetStringInputCtrl()->SetAllowedCharsStr(L"0123456789");
    line->GetStringInputCtrl()->SetPwdMode(true);
    line->SetEmptyAllowed(true);
    return line;
}

bool ConfigPinDlgC::wantsNewPin() const
{
    return m_bProven && IsYes(m_poUse) && (!m_poChange || IsYes(m_poChange));
}

void ConfigPinDlgC::ShowStates()
{
    // m_poNew is the last line made in OnInitDialog, so the others exist once it is set.
    if (!m_poNew)
        return;
    m_poUse->SetCtrlState(StateIf(m_bProven));
    if (m_poChange) {
        m_poCurrent->SetCtrlState(StateIf(!m_bProven));
        m_poChange->SetCtrlState(StateIf(m_bProven && IsYes(m_poUse)));
    }
    if (!wantsNewPin())
        m_poNew->GetStringInputCtrl()->SetEmpty();
    m_poNew->SetCtrlState(StateIf(wantsNewPin()));
}

void ConfigPinDlgC::checkCurrent()
{
    // An empty line is no attempt, so emptying it below cannot use one up.
    if (m_bProven || m_poCurrent->IsEmpty())
        return;
    m_bProven = ConfigPinModelC::ValidatePin(PinOf(m_poCurrent));
    m_poCurrent->GetStringInputCtrl()->SetEmpty();
    ShowStates();
    const PIN_DATA_T status = Status();
    if (m_bProven) {
        m_poUse->SetFocus();
    } else if (status.status == PIN_DATA_T::PIN_REQUIRED) {
        ShowMessage(MsgDefC(MSG_PIN_WRONG, 0, CMN::PinControllerC::MOST_ATTEMPTS - status.wrongEntries));
    } else if (status.status == PIN_DATA_T::BLOCKED) {
        ShowMessage(MsgDefC(MSG_PIN_BLOCKED_STOP));
        if (auto* handler = GUI::SubSystemC::GetStopFirmwareHandler())
            handler->Stop(0);
    }
}

InputValidationC::ResultT ConfigPinDlgC::ValidateInput(BaseCtrlC*& bad)
{
    // Compares the number, not the count of digits: 0999 is read as 999 and refused, 1000 passes.
    if (!wantsNewPin() || PinOf(m_poNew) >= LOWEST_PIN)
        return InputValidationC::RES_Valid;
    ShowMessage(MsgDefC(MSG_PIN_TOO_SHORT));
    bad = m_poNew;
    return InputValidationC::RES_Invalid;
}

void ConfigPinDlgC::UpdateData()
{
    if (!m_bProven)
        return;
    model().SetUsePin(IsYes(m_poUse));
    model().SetNewPin(wantsNewPin() ? PinOf(m_poNew) : 0);
    model().Modified();
}

}  // namespace FWK

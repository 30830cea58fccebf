#include "PhoneDialogs.h"

#include "Settings/FWK_NewComboLine.h"

#include "BSS_Files.h"
#include "CPI_Results.h"
#include "GUI_Desktop.h"
#include "OS.h"
#include "Tokens/Interfaces.h"

#include <cstdio>
#include <memory>

namespace FWK {

namespace {

constexpr unsigned short CODE_LENGTH = 8;
constexpr const wchar_t* DIGITS = L"0123456789";
constexpr unsigned short COMMAND_PART = 20;
constexpr int ANSWER_PART = 32;
constexpr unsigned long USUAL_WAIT = 10'000;
constexpr unsigned long LONG_WAIT = 90'000;

}  // namespace

PhoneInputDialogC::PhoneInputDialogC(unsigned short title, unsigned short help)
{
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleTok(title);
    SetHelpTok(help);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_F5, CLEAR_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

GUI::ComboLineCtrlC* PhoneInputDialogC::AddText(unsigned short label, unsigned short length)
{
    auto* const line = NewComboLine(GUI::IC_String, label);
    line->GetStringInputCtrl()->SetCharsCountMax(length);
    line->SetEmptyAllowed(true);
    AddCtrl(line);
    m_aLines.push_back(line);
    return line;
}

void PhoneInputDialogC::OnF5Pressed()
{
    for (GUI::ComboLineCtrlC* line : m_aLines)
        if (line->HasFocus())
            line->GetStringInputCtrl()->SetEmpty();
}

// Codes

ConfInterfPhoneCodesDialogC::ConfInterfPhoneCodesDialogC(CCF::ITF::PhoneProxyC& phone)
    : PhoneInputDialogC(PHONE_CODES_TITLE_TOK, PHONE_CODES_HELP_TOK), m_oPhone(phone),
      m_poPin(addCode(PIN_LINE_TOK, phone.getPin()))
{
    if (phone.getPhoneType() == CDV::COM::PhoneBaseC::PT_GSM)
        m_poPuk = addCode(PUK_LINE_TOK, phone.getPuk());
}

GUI::ComboLineCtrlC* ConfInterfPhoneCodesDialogC::addCode(unsigned short label, const StringC& code)
{
    GUI::ComboLineCtrlC* const line = AddText(label, CODE_LENGTH);
    line->GetStringInputCtrl()->SetAllowedCharsStr(DIGITS);
    line->GetStringInputCtrl()->SetPwdMode(true);
    line->GetStringInputCtrl()->SetString(code);
    return line;
}

void ConfInterfPhoneCodesDialogC::OnF1Pressed()
{
    const GUI::HourGlasC hourGlass;
    const StringC pin = TextOf(m_poPin);
    const StringC puk = m_poPuk ? TextOf(m_poPuk) : m_oPhone.getPuk();
    // A phone blocks itself after a few wrong codes: it gets each only once.
    const bool accepted = (pin == m_oPhone.getPin() || m_oPhone.setPin(pin) == RC_OK) &&
                          (puk == m_oPhone.getPuk() || m_oPhone.setPuk(puk) == RC_OK);
    if (accepted && m_oPhone.activateChanges() == RC_OK)
        Close(EC_KEY_CONT);
    else
        ShowMsgTok(CODE_REFUSED_TOK);
}

// A command

ConfInterfSendCmdDialogC::ConfInterfSendCmdDialogC(CCF::ITF::PhoneProxyC& phone)
    : PhoneInputDialogC(SEND_COMMAND_TITLE_TOK, PHONE_COMMAND_HELP_TOK),
      m_oPhone(phone), m_aCommand{AddText(COMMAND_TOK, COMMAND_PART), AddText(CONTINUED_TOK, COMMAND_PART)}
{
    for (GUI::ComboLineCtrlC* const part : m_aCommand)
        part->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditCtrlC::AC_UserDefined);
    InsertEmptyLineHalf();
    for (GUI::TextCtrlC*& line : m_aAnswer) {
        line = new GUI::TextCtrlC;
        AddCtrl(line);
    }
    SetFunctionKey(KEY_F3, SEND_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F3, SEND_LONG_KEY_TOK);
}

void ConfInterfSendCmdDialogC::OnF3Pressed() { send(USUAL_WAIT); }

void ConfInterfSendCmdDialogC::OnSHF3Pressed() { send(LONG_WAIT); }

void ConfInterfSendCmdDialogC::send(unsigned long wait)
{
    const std::string command = (TextOf(m_aCommand[0]) + TextOf(m_aCommand[1])).ToNarrow();
    char answer[ANSWER_LINES * ANSWER_PART + 1] = "";
    showAnswer({});
    const long result = m_oPhone.sendCustomCommand(&m_oCommand, command.c_str(), wait, answer, sizeof answer);
    showAnswer(*answer ? StringC(answer) : StringC(0, result == RC_OK ? EMPTY_ANSWER_TOK : NO_ANSWER_TOK));
}

void ConfInterfSendCmdDialogC::showAnswer(const StringC& answer)
{
    for (int line = 0; line < ANSWER_LINES; ++line)
        m_aAnswer[std::size_t(line)]->SetTextStr(answer.Mid(line * ANSWER_PART, ANSWER_PART));
}

void ConfInterfSendCmdDialogC::OnF5Pressed()
{
    PhoneInputDialogC::OnF5Pressed();
    showAnswer({});
}

// Information

PhoneInformationDialogC::PhoneInformationDialogC(std::vector<ItemT> items, const char* file)
    : m_aItems(std::move(items)), m_szFile(file)
{
    SetCaptionTok(CONFIG_CAPTION_TOK);
    SetTitleTok(PHONE_INFORMATION_TITLE_TOK);
    SetHelpTok(PHONE_INFORMATION_HELP_TOK);
    for (const ItemT& item : m_aItems)
        AddCtrl(NewShownText(item.label, item.text));
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_F2, LOG_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

void PhoneInformationDialogC::OnF2Pressed()
{
    const std::string folder = BSS::HAL::PathMapC::getCFCardPath() + std::string("DATA\\");
    BSS::HAL::PathMapC::makeDir(folder);
    std::FILE* const file = OS::openFile(folder + m_szFile, "w");
    bool written = file;
    for (const ItemT& item : m_aItems)
        written = written && std::fprintf(file, "%-14s%s\r\n", item.name, item.text.ToNarrow().c_str()) > 0;
    written = file && std::fclose(file) == 0 && written;
    ShowMsgTok(written ? INFORMATION_WRITTEN_TOK : INFORMATION_NOT_WRITTEN_TOK);
}

}  // namespace FWK

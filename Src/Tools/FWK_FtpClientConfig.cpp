#include "Tools/FWK_FtpClientConfig.h"

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_Records.h"
#include "Settings/FWK_Form.h"

#include "BSS_KeyStore.h"
#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "Tokens/Tools.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

constexpr unsigned long VERSION = 2;
constexpr unsigned short TEXT_LENGTH = 17;
constexpr unsigned short HOST_LENGTH = 32;

const StringC ANONYMOUS = L"anonymous";

/** The password for servers that let anyone in; the installation may set another one. */
StringC AnonymousPassword()
{
    CPI::SystemArchiveC record(0, SYS_ANONYMOUS_PASSWORD);
    StringC password;
    return record.Load() && (record >> password).good() ? password : StringC(L"guest");
}

}  // namespace

// Model

void FtpClientConfigModelC::SetDefaults()
{
    SetIpAddress({});
    SetHostName({});
    SetPort(21);
    m_sUserId = ANONYMOUS;
    m_sPassword = AnonymousPassword();
}

void FtpClientConfigModelC::SetUserId(const StringC& user) { m_sUserId = user.IsEmpty() ? ANONYMOUS : user; }

void FtpClientConfigModelC::SetPassword(const StringC& password)
{
    m_sPassword = password.IsEmpty() && m_sUserId == ANONYMOUS ? AnonymousPassword() : password;
}

bool FtpClientConfigModelC::HasHostNames() { return CPI::HasProperty(CPI::PROP_HOST_NAMES); }

void FtpClientConfigModelC::Load()
{
    SetDefaults();
    CPI::ConfigSetArchiveC record(0, SET_FTP_CLIENT);
    StringC address, user, password, host;
    unsigned short port = 0;
    if (ReadRecord(record, VERSION, address, user, password, port, host)) {
        SetIpAddress(address);
        SetUserId(user);
        SetPassword(BSS::UTI::KeyStoreC::reveal(password.ToNarrow()));
        SetPort(port);
        SetHostName(host);
    }
}

bool FtpClientConfigModelC::Store() const
{
    CPI::ConfigSetArchiveC record(0, SET_FTP_CLIENT);
    return WriteRecord(record, VERSION, GetIpAddress(), m_sUserId,
                       StringC(BSS::UTI::KeyStoreC::protect(m_sPassword.ToNarrow())), GetPort(),
                       GetHostName());
}

// Page

FtpClientConfigDlgC::FtpClientConfigDlgC(FtpClientConfigModelC* model) : SettingsPageC(model)
{
    SetCaptionTok(TOOLS_CAPTION_TOK);
    SetTitleTok(FTP_SETTINGS_TITLE_TOK);
    SetHelpTok(FTP_HELP_TOK);
    AddLine(GUI::IC_None, FTP_DESCRIPTION_TOK);
    InsertEmptyLineHalf();
    if (FtpClientConfigModelC::HasHostNames()) {
        m_poServer = AddText(P_SERVER_ADR_TOK, HOST_LENGTH, &FtpClientConfigModelC::GetHostName,
                             &FtpClientConfigModelC::SetHostName);
        m_poServer->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditCtrlC::AC_HostName);
    } else {
        m_poServer = AddLine(GUI::IC_EditIp, P_SERVER_ADR_TOK);
        GUI::EditIpCtrlC* const address = m_poServer->GetEditIpCtrl();
        address->SetByteLimits({0, 223}, {0, 255});
        AddField(
            [model, address] { address->SetIp(GUI::EditIpCtrlC::IpStringToNum(model->GetIpAddress())); },
            [model, address] { model->SetIpAddress(GUI::EditIpCtrlC::IpNumToString(address->GetIp())); });
    }
    AddNumber(GUI::IC_Integer, P_IP_PORT_TOK, 0, 65535, *model, &FtpClientConfigModelC::GetPort,
              &FtpClientConfigModelC::SetPort);
    InsertEmptyLineHalf();
    m_poUser = AddText(
        USER_TOK, TEXT_LENGTH, [](const auto& from) { return from.GetUserId().Left(TEXT_LENGTH); },
        [](auto&, const StringC&) {});
    m_poUserContinued = AddText(
        CONTINUED_TOK, TEXT_LENGTH, [](const auto& from) { return from.GetUserId().Mid(TEXT_LENGTH); },
        [](auto&, const StringC&) {});
    AddText(PASSWORD_TOK, TEXT_LENGTH, &FtpClientConfigModelC::GetPassword,
            &FtpClientConfigModelC::SetPassword)
        ->GetStringInputCtrl()
        ->SetPwdMode(true);
}

void FtpClientConfigDlgC::UpdateData()
{
    // First, because what a missing password means depends on the user.
    model().SetUserId(m_poUser->GetStringInputCtrl()->GetString() +
                      m_poUserContinued->GetStringInputCtrl()->GetString());
    SettingsPageC::UpdateData();
}

GUI::InputValidationC::ResultT FtpClientConfigDlgC::ValidateInput(GUI::BaseCtrlC*& bad)
{
    if (const auto result = SettingsPageC::ValidateInput(bad); result != GUI::InputValidationC::RES_Valid)
        return result;
    const GUI::EditIpCtrlC* const address = m_poServer->GetEditIpCtrl();
    if (address ? address->GetIp() != 0 : !m_poServer->IsEmpty())
        return GUI::InputValidationC::RES_Valid;
    ShowMessage(MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0, m_poServer->GetTextCtrl()->GetTextStr()));
    bad = m_poServer;
    return GUI::InputValidationC::RES_Invalid;
}

// Controller

FtpClientConfigControllerC::FtpClientConfigControllerC(FtpClientConfigModelC* model)
{
    SetModel(model);
    model->Load();
    SetFunctionKey(KEY_F1, CONNECT_KEY_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
    AddDialog(0, new FtpClientConfigDlgC(model), true);
}

void FtpClientConfigControllerC::OnF1Pressed()
{
    if (!TakeOver(*GetDialog(0)))
        return;
    UTL_CHECK(static_cast<const FtpClientConfigModelC&>(*GetModel()).Store());
    Close(EC_KEY_CONT);
}

}  // namespace FWK

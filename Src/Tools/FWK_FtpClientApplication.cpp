#include "Tools/FWK_FtpClientApplication.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_MessageInfo.h"
#include "Tools/FWK_FtpClientBrowser.h"

#include "OBS_Later.h"
#include "Tokens/common.h"

namespace FWK {

using namespace BSS::FTP;

namespace {

constexpr long CTL_SETTINGS = 1;
constexpr long CTL_BROWSER = 2;

const ApplicationCommandFactoryC<FtpClientApplicationC, CMD_FTP_CLIENT, 0, L_OFFICE_TRANSFER_TOK,
                                 L_OFFICE_TRANSFER_TOK>
    s_command;

}  // namespace

FtpClientApplicationC::FtpClientApplicationC() : m_oClient(&SystemStateModifierC::TakePendingESC)
{
    SetCaptionTok(TOOLS_CAPTION_TOK);
    auto* const model = new FtpClientConfigModelC;
    SetModel(model);
    AddController(CTL_SETTINGS, new FtpClientConfigControllerC(model), true);
}

void FtpClientApplicationC::OnActiveControllerClosed(long id, long code)
{
    if (id == CTL_SETTINGS && code == EC_KEY_CONT)
        Connect();
    else
        Close(code);
}

void FtpClientApplicationC::Connect()
{
    const auto& settings = static_cast<const FtpClientConfigModelC&>(*GetModel());
    const std::string server =
        (settings.HasHostNames() ? settings.GetHostName() : settings.GetIpAddress()).ToNarrow();
    FtpFcRC result = FTP_OK;
    {
        const GUI::HourGlasC hourGlass;
        result = m_oClient.Init(server, settings.GetUserId().ToNarrow(), settings.GetPassword().ToNarrow(),
                                settings.GetPort());
        if (result == FTP_OK)
            result = m_oClient.Login();
    }
    if (result == FTP_OK) {
        AddController(CTL_BROWSER,
                      new FtpClientBrowserTabbedControllerC(new FtpClientBrowserModelC(&m_oClient)), true);
    } else {
        // The page comes back first, so that the user sees what the message is about.
        SetActiveController(CTL_SETTINGS);
        OBS::Later([this, result] { TellFtpResult(result, m_oClient); });
    }
}

}  // namespace FWK

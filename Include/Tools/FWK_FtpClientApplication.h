#pragma once

#include "BSS_Ftp.h"
#include "GUI_Application.h"
#include "Tools/FWK_FtpClientConfig.h"

namespace FWK {

/** Exchanges files with an FTP server. The connection lasts as long as the application. */
class FtpClientApplicationC : public GUI::ApplicationC, public GUI::ModelHandlerC {
public:
    FtpClientApplicationC();

    void OnActiveControllerClosed(long id, long code) override;

private:
    void Connect();

    BSS::FTP::FtpFullClientC m_oClient;
};

}  // namespace FWK

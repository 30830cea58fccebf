#pragma once

#include "GUI_Controller.h"
#include "Programs/FWK_AppConfig.h"
#include "Settings/FWK_SettingsPage.h"

namespace FWK {

/** The server with which the office exchanges files, as a configuration set keeps it. */
class FtpClientConfigModelC : public AppConfigModelC {
public:
    FtpClientConfigModelC() { SetDefaults(); }

    void SetDefaults();
    /** Takes the defaults when the set has no record that it can read. */
    void Load();
    /** The password is stored encrypted. */
    bool Store() const;

    /** Whether the instrument can look up host names: then it uses the name of the server, else its
     * address. */
    static bool HasHostNames();

    const StringC& GetUserId() const { return m_sUserId; }
    /** Without a name the user is anonymous. */
    void SetUserId(const StringC& user);
    const StringC& GetPassword() const { return m_sPassword; }
    void SetPassword(const StringC& password);

    UTL_FIELD(StringC, IpAddress, {})
    UTL_FIELD(StringC, HostName, {})
    UTL_FIELD(unsigned short, Port, 21)

private:
    StringC m_sUserId;
    StringC m_sPassword;
};

class FtpClientConfigDlgC : public SettingsPageC<FtpClientConfigModelC> {
public:
    explicit FtpClientConfigDlgC(FtpClientConfigModelC* model);

    void UpdateData() override;
    /** Tells the user when the server is missing. */
    GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& bad) override;

private:
    GUI::ComboLineCtrlC* m_poServer;
    GUI::ComboLineCtrlC* m_poUser;
    GUI::ComboLineCtrlC* m_poUserContinued;
};

/** Asks for the server; closes with EC_KEY_CONT when the user wants to connect. */
class FtpClientConfigControllerC : public GUI::ControllerC {
public:
    explicit FtpClientConfigControllerC(FtpClientConfigModelC* model);

    void OnF1Pressed() override;
};

}  // namespace FWK

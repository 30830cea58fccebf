#include "Interfaces/DeviceLines.h"

#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Interfaces/FWK_ConfigRS232.h"

#include "CCF_Phones.h"
#include "Tokens/Interfaces.h"

namespace FWK {

using CCF::ITF::PhoneProxyC;

namespace {

constexpr unsigned short PART_LENGTH = 22;
constexpr unsigned short COMMAND_LENGTH = 3 * PART_LENGTH;

/** The AT commands with which one phone is worked; the phone holds them. */
class ConfGSMCmdLineModelC : public ConfigModelC {
public:
    BSS::UTI::SmartPtrC<PhoneProxyC> m_spPhone;
};

class ConfGSMCmdLineDlgC : public DevicePageC<ConfGSMCmdLineModelC> {
public:
    ConfGSMCmdLineDlgC(ConfGSMCmdLineModelC* model, bool internet) : DevicePageC(model)
    {
        SetTitleTok(AT_COMMANDS_TITLE_TOK);
        SetHelpTok(AT_COMMANDS_HELP_TOK);
        SetColonPosLong(COLON);
        if (internet) {
            addCommand(AT_INIT_1_TOK, &PhoneProxyC::getCommandInit1I, &PhoneProxyC::setCommandInit1I);
            addCommand(AT_INIT_2_TOK, &PhoneProxyC::getCommandInit2I, &PhoneProxyC::setCommandInit2I);
            addCommand(AT_DIAL_TOK, &PhoneProxyC::getCommandDialI, &PhoneProxyC::setCommandDialI);
            return;
        }
        addCommand(AT_INIT_1_TOK, &PhoneProxyC::getCommandInit1, &PhoneProxyC::setCommandInit1);
        addCommand(AT_INIT_2_TOK, &PhoneProxyC::getCommandInit2, &PhoneProxyC::setCommandInit2);
        addCommand(AT_DIAL_TOK, &PhoneProxyC::getCommandDial, &PhoneProxyC::setCommandDial);
        addCommand(AT_HANG_UP_TOK, &PhoneProxyC::getCommandHangup, &PhoneProxyC::setCommandHangup, 1);
        addCommand(AT_ESCAPE_TOK, &PhoneProxyC::getCommandEscape, &PhoneProxyC::setCommandEscape, 1);
    }

private:
    static constexpr short COLON = 81;

    template <class Get, class Set>
    void addCommand(unsigned short label, Get get, Set set, int lines = 3)
    {
        const auto parts = AddLongText(
            label, lines == 1 ? COMMAND_LENGTH : PART_LENGTH, lines,
            [get](ConfGSMCmdLineModelC& model) {
                return model.m_spPhone ? std::invoke(get, *model.m_spPhone) : StringC();
            },
            [set](ConfGSMCmdLineModelC& model, const StringC& command) {
                if (model.m_spPhone)
                    std::invoke(set, *model.m_spPhone, command);
            });
        for (GUI::ComboLineCtrlC* const part : parts)
            part->GetStringInputCtrl()->SetAllowedCharsDef(GUI::EditCtrlC::AC_UserDefined);
        InsertEmptyLineHalf();
    }
};

class ConfGSMCmdLineControllerC : public ConfigControllerC {
public:
    /** Takes the serial settings of a phone. */
    bool SetModel(GUI::ModelC* model) override
    {
        const auto* const serial = dynamic_cast<ConfigRS232ModelC*>(model);
        if (!serial)
            return false;
        auto* const commands = new ConfGSMCmdLineModelC;
        commands->m_spPhone = dynamic_cast<PhoneProxyC*>(serial->GetDevice());
        m_bInternet = serial->GetGPRSSupport();
        m_bNew = serial->IsNewDevice();
        return ConfigControllerC::SetModel(commands);
    }

    void OnInitController() override
    {
        // When the page is opened by its number alone, it has no phone.
        if (!GetModel())
            ConfigControllerC::SetModel(new ConfGSMCmdLineModelC);
        auto* const commands = static_cast<ConfGSMCmdLineModelC*>(GetModel());
        auto* const standard = new ConfGSMCmdLineDlgC(commands, false);
        SetFunctionKey(KEY_F1, STORE_KEY_TOK);
        if (!m_bInternet) {
            AddDialog(0, standard, true);
            return;
        }
        auto* const tabs = new GUI::TabbedDialogC;
        tabs->SetCaptionTok(CONFIG_CAPTION_TOK);
        tabs->SetTitleTok(AT_COMMANDS_TITLE_TOK);
        tabs->AddPage(standard, AT_DIALLED_TAB_TOK);
        tabs->AddPage(new ConfGSMCmdLineDlgC(commands, true), AT_INTERNET_TAB_TOK);
        AddDialog(0, tabs, true);
    }

protected:
    bool StoreConfigData() override
    {
        // A new phone is kept together with its other settings.
        const auto& phone = static_cast<ConfGSMCmdLineModelC*>(GetModel())->m_spPhone;
        return phone && (m_bNew || phone->activateChanges() == RC_OK);
    }

private:
    bool m_bInternet = false;
    bool m_bNew = false;
};

const ControllerFactoryC<ConfGSMCmdLineControllerC, CTL_GSM_COMMAND_LINE> s_controller;

}  // namespace

}  // namespace FWK

/*
 * Lets the user choose what the instrument starts with and, where there is a PIN controller, set
 * the PIN on a second tab. Both tabs work on the one StartUpModelC of the controller, which reads
 * and writes through the proxy of the configuration set.
 */
#include "Configure/FWK_ConfigPin.h"
#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_Autostart.h"
#include "Framework/FWK_CommandIds.h"
#include "Settings/FWK_ConfigController.h"
#include "Settings/FWK_SettingsPage.h"

#include "CMN_Accessor.h"
#include "GUI_TabbedDialog.h"
#include "Tokens/Configure.h"

namespace FWK {

namespace {

// Commands with a smaller id are not offered as a start program.
constexpr unsigned long FIRST_PROGRAM = 10000;

/** What the instrument begins with, and the PIN that it asks for before. */
class StartUpModelC : public ConfigPinModelC {
public:
    bool LoadConfigData()
    {
        m_Command = AutostartC::GetCommandId(GetConfigSetProxy());
        return ConfigPinModelC::LoadConfigData();
    }

    bool StoreConfigData()
    {
        // The command is stored first; if that fails, the PIN is not stored and the whole call
        // fails.
        return AutostartC::SetCommandId(m_Command, GetConfigSetProxy()) && ConfigPinModelC::StoreConfigData();
    }

    UTL_FIELD(unsigned long, Command, CMD_NOTHING)
};

class StartPageC : public SettingsPageC<StartUpModelC> {
public:
    explicit StartPageC(StartUpModelC* model);

private:
    void add(unsigned long command, const StringC& text);

    GUI::ComboBoxCtrlC* m_poChoice;
    // The position of a command here is also its item id in the box, so entries may only be
    // appended, through add.
    std::vector<unsigned long> m_vCommands;
};

StartPageC::StartPageC(StartUpModelC* model)
    : SettingsPageC(model), m_poChoice(AddChoice(START_WITH_TOK, {})->GetComboBoxInputCtrl())
{
    SetHelpTok(START_UP_HELP_TOK);
    // Must stay the first entry, because index 0 is what the page shows for a command that it does
    // not find.
    add(CMD_NOTHING, StringC(0, START_MAIN_MENU_TOK));
    add(AutostartC::PROGRAMS_MENU, StringC(0, START_PROGRAMS_TOK));
    // Offers the registered commands from FIRST_PROGRAM upwards that have a menu text; one without
    // a text could not be named in the box.
    for (const auto& [command, factory] : CommandFactoryContainerC::Instance()->GetFactoryVector())
        if (command >= FIRST_PROGRAM && factory->GetMenuTok() != CommandFactoryI::NO_TEXT)
            add(command, StringC(factory->GetApplId(), factory->GetMenuTok()));
    AddField(
        [this] {
            // The third command of the list, for example, gives index 2. A command that is not in
            // the list shows entry 0 but stays in the model.
            const auto place = std::ranges::find(m_vCommands, this->model().GetCommand());
            m_poChoice->SetSelectedIndex(
                place == m_vCommands.end() ? 0 : static_cast<int>(place - m_vCommands.begin()));
            // Without this reset, filling the page could pass for a choice by the user, and the
            // second function would overwrite a command that is not in the list.
            m_poChoice->SetChangedByUser(false);
        },
        [this] {
            // A program that is not loaded now stays chosen until the user takes another one.
            if (m_poChoice->GetChangedByUser())
                this->model().SetCommand(m_vCommands[static_cast<std::size_t>(m_poChoice->GetSelectedId())]);
        });
}

void StartPageC::add(unsigned long command, const StringC& text)
{
    // The size is read before push_back, so the first entry gets id 0 and id and position stay
    // equal.
    m_poChoice->AddItemStr(text, static_cast<short>(m_vCommands.size()));
    m_vCommands.push_back(command);
}

class StartUpControllerC : public ConfigModelPageC<StartUpModelC> {
public:
    StartUpControllerC()
    {
        auto* const pages = new GUI::TabbedDialogC;
        pages->SetCaptionTok(CONFIG_CAPTION_TOK);
        pages->SetTitleTok(MENU_START_UP_TOK);
        pages->AddPage(new StartPageC(&model()), START_UP_TAB_TOK);
        if (CMN::CommonSystemAccessorC::getCommonSystemController()->getPinController())
            pages->AddPage(new ConfigPinDlgC(&model()), PIN_TAB_TOK);
        AddDialog(0, pages, true);
    }
};

const ControllerCommandFactoryC<StartUpControllerC, CMD_CONFIG_START_UP, 1, MENU_START_UP_TOK,
                                MENU_START_UP_TOK>
    s_command;

}  // namespace

}  // namespace FWK

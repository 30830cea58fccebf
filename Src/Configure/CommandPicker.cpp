/*
 * Lets a user pick a command from a full list behind a combo box. The combo box and the list page
 * share one CmdListIteratorC: the page marks the iterator's current command when it opens, and F1
 * moves the iterator to the marked one before the page closes.
 */
#include "CommandPicker.h"

#include "Settings/FWK_RecordListPage.h"

#include "Tokens/Configure.h"

namespace FWK {

namespace {

/** The list of the commands. */
class ConfigCmdTableControllerC : public GUI::ControllerC {
public:
    ConfigCmdTableControllerC(CmdListIteratorC& commands, unsigned short title)
        : m_oCommands(commands), m_poPage(new RecordListPageC<CommandT>(
                                     *this, CONFIG_CAPTION_TOK, title,
                                     {{COMMANDS_TOK, GUI::ListConfigColsC::CW_AUTO, &CommandT::text}}))
    {
        m_poPage->SetHelpTok(COMMANDS_HELP_TOK);
        AddDialog(0, m_poPage, true);
        SetFunctionKey(KEY_F1, CONT_TOK);
        SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
        m_poPage->Show(commands.GetCommands(), [&commands](const CommandT& command) {
            return command.id == commands.GetCommandId();
        });
    }

    void OnF1Pressed() override
    {
        // With nothing marked, F1 does nothing and the page stays open.
        if (const CommandT* const marked = m_poPage->GetMarked()) {
            m_oCommands.GoToCommand(marked->id);
            Close(EC_KEY_CONT);
        }
    }

private:
    CmdListIteratorC& m_oCommands;
    RecordListPageC<CommandT>* m_poPage;
};

}  // namespace

bool CmdListIteratorC::GoToCommand(unsigned long commandId)
{
    // For an unknown id the search ends at the list's size, for example place 3 of 3 commands,
    // which is past the last valid place 2 and has to be refused by GoTo.
    return GoTo(std::size_t(std::ranges::find(m_vCommands, commandId, &CommandT::id) - m_vCommands.begin()));
}

GUI::TableDialogC* CmdComboBoxDynCtrlC::OpenTable(unsigned short)
{
    auto* const page = new ConfigCmdTableControllerC(GetCommands(), m_unTitle);
    AddController(0, page, true);
    // The cast holds because dialog 0 is the record list page that the controller's constructor
    // added.
    return static_cast<GUI::TableDialogC*>(page->GetDialog(0));
}

}  // namespace FWK

#include "CommandPicker.h"

#include "GUI_TableDialog.h"
#include "OBS_Observer.h"
#include "Tokens/Configure.h"

namespace FWK {

namespace {

/** The list of the commands. The chosen one is taken with CONT, ENTER or a tap on it. */
class ConfigCmdTableControllerC : public OBS::CommandC, public GUI::ControllerC {
public:
    ConfigCmdTableControllerC(CmdListIteratorC& commands, unsigned short title);

    void OnF1Pressed() override;

private:
    void OnListEvent(unsigned short code, unsigned long)
    {
        if (code == GUI::BaseCtrlC::NTF_ROW_ACCEPTED)
            OnF1Pressed();
    }

    CmdListIteratorC& m_oCommands;
    GUI::ListMultiColCtrlC* m_poList = new GUI::ListMultiColCtrlC;
    OBS::ObserverC m_oObserver{this, &ConfigCmdTableControllerC::OnListEvent};
};

ConfigCmdTableControllerC::ConfigCmdTableControllerC(CmdListIteratorC& commands, unsigned short title)
    : m_oCommands(commands)
{
    constexpr int COLUMN_TEXT = 1;
    m_poList->AddColTok(COMMANDS_TOK, 0, COLUMN_TEXT);
    GUI::ListConfigColsC view;
    view.AddCol(GUI::ListConfigColsC::CW_AUTO, GUI::ListConfigColsC::AL_LEFT, COLUMN_TEXT);
    m_poList->AddColConfig(view, true);
    m_poList->SetConfig(0);
    unsigned short row = 0;
    for (const CommandT& command : commands.GetCommands()) {
        m_poList->AddRow(row);
        m_poList->SetCellStr(COLUMN_TEXT, row, command.text);
        if (command.id == commands.GetCommandId())
            m_poList->SetSelectedId(row);
        ++row;
    }
    m_oObserver.Attach(m_poList->GetSubject());
    auto* const page = new GUI::TableDialogC;
    page->SetCaptionTok(CONFIG_CAPTION_TOK);
    page->SetTitleTok(title);
    page->AddTable(m_poList);
    AddDialog(0, page, true);
    SetFunctionKey(KEY_F1, CONT_TOK);
    SetFunctionKey(KEY_SHIFT_F6, QUIT_TOK);
}

void ConfigCmdTableControllerC::OnF1Pressed()
{
    const unsigned short row = m_poList->GetSelectedId();
    if (row != GUI::ListMultiColCtrlC::NOTHING_SELECTED) {
        m_oCommands.GoTo(m_oCommands.GetCommands()[row].id);
        Close(EC_KEY_CONT);
    }
}

}  // namespace

bool CmdListIteratorC::GoTo(unsigned long commandId)
{
    const auto found = std::ranges::find(m_vCommands, commandId, &CommandT::id);
    if (found != m_vCommands.end())
        m_nPlace = static_cast<std::size_t>(found - m_vCommands.begin());
    return found != m_vCommands.end();
}

GUI::TableDialogC* CmdComboBoxDynCtrlC::OpenTable(unsigned short)
{
    auto* const page = new ConfigCmdTableControllerC(GetCommands(), m_unTitle);
    AddController(0, page, true);
    return static_cast<GUI::TableDialogC*>(page->GetDialog(0));
}

}  // namespace FWK

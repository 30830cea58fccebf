#pragma once

#include "GUI_ComboBoxDyn.h"
#include "GUI_Controller.h"
#include "GUI_PlaceIterator.h"

namespace FWK {

/** A command as a user reads it. */
struct CommandT {
    unsigned long id;
    StringC text;
};

/** Steps through commands. */
class CmdListIteratorC : public GUI::PlaceIteratorC {
public:
    /** Kept by the caller, and never empty. */
    explicit CmdListIteratorC(const std::vector<CommandT>& commands) : m_vCommands(commands) {}

    const std::vector<CommandT>& GetCommands() const { return m_vCommands; }
    unsigned long GetCommandId() const { return m_vCommands[GetPlace()].id; }
    /** False when it is not among them; the position then stays. */
    bool GoToCommand(unsigned long commandId);

    const StringC& GetElementStr() override { return m_vCommands[GetPlace()].text; }

protected:
    std::size_t GetCount() const override { return m_vCommands.size(); }

private:
    const std::vector<CommandT>& m_vCommands;
};

/** A choice of a command from a page that lists all of them; the user finds one by typing how it begins. */
class CmdComboBoxDynCtrlC : public GUI::ComboBoxDynCtrlC, public GUI::ControllerC {
public:
    /** The title is that of the page with the list. */
    CmdComboBoxDynCtrlC(const std::vector<CommandT>& commands, unsigned short title)
        : ComboBoxDynCtrlC(0, 0, 0, new CmdListIteratorC(commands)), m_unTitle(title)
    {
    }

    CmdListIteratorC& GetCommands() { return static_cast<CmdListIteratorC&>(*GetIterator()); }
    GUI::TableDialogC* OpenTable(unsigned short key) override;

private:
    unsigned short m_unTitle;
};

}  // namespace FWK

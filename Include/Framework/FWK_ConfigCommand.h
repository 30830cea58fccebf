#pragma once

#include "CCF_ConfigSetProxy.h"

#include <array>

namespace GUI {
class MenuDialogC;
}

namespace FWK {

/** A list of twelve commands that the user chose, kept as a record of the configuration set. */
class ConfigCommandC {
public:
    static constexpr int SLOTS = 12;

    /** Without load all slots are empty (command 0). */
    ConfigCommandC(unsigned long record, bool load);

    unsigned long GetCommandId(int slot) const { return m_aCommands[slot]; }
    void SetCommandId(int slot, unsigned long commandId)
    {
        m_aCommands[slot] = commandId;
        m_aMissing[slot] = 0;
    }

    /** Reads the list from the configuration set; without a record it is the factory list. A command that no
     * library registers leaves its slot empty. It is kept and stored again until the user fills the slot,
     * because its program may be loaded again. */
    bool LoadConfigCommandDef(const CCF::ConfigSetProxyPtrT& proxy = {});
    bool SaveConfigCommandDef(const CCF::ConfigSetProxyPtrT& proxy = {}) const;

    /** False when there is no factory list for the record. */
    bool LoadFactoryDefaults();

private:
    unsigned long m_ulRecord;
    std::array<unsigned long, SLOTS> m_aCommands{};
    std::array<unsigned long, SLOTS> m_aMissing{};
};

/** The commands of the USER key's menu; the first nine are shown. */
class ConfigMenuCommandC : public ConfigCommandC {
public:
    using ConfigCommandC::ConfigCommandC;

    /** Adds the commands up to the last slot in use, with their slots as ids; what cannot run now is greyed.
     */
    void BuildMenu(GUI::MenuDialogC& menu) const;
};

/** The commands of the hotkeys. */
class ConfigHotkeyCommandC : public ConfigCommandC {
public:
    using ConfigCommandC::ConfigCommandC;

    /** Hands the commands to the desktop. */
    void UpdateHotkeys() const;
};

/** All hotkeys of the instrument as the active configuration set has them. */
void BindHotkeys();

}  // namespace FWK

#pragma once

#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ConfigCommand.h"
#include "Framework/FWK_Sensor.h"
#include "Settings/FWK_ConfigController.h"

namespace FWK {

/** Which commands the hotkeys and the USER key's menu start, by configuration set. */
class ConfigMenuHotkeysModelC : public ConfigModelC {
public:
    ConfigHotkeyCommandC& GetHotkeys() { return m_oHotkeys; }
    ConfigMenuCommandC& GetUserMenu() { return m_oUserMenu; }
    /** The command of the hotkey that only some instruments have. */
    UTL_FIELD(unsigned long, ExtraHotkey, CMD_PRESS_F1)

    bool LoadConfigData();
    /** False when something could not be stored. When the set is the active one, the keys follow at once. */
    bool StoreConfigData();
    void LoadFactoryDefaults();

private:
    ConfigHotkeyCommandC m_oHotkeys{IsTotalStation() ? SET_HOTKEYS_TOTAL_STATION : SET_HOTKEYS_GNSS, false};
    ConfigMenuCommandC m_oUserMenu{IsTotalStation() ? SET_USER_MENU_TOTAL_STATION : SET_USER_MENU_GNSS,
                                   false};
};

class ConfigMenuHotkeysControllerC : public ConfigModelPageC<ConfigMenuHotkeysModelC> {
public:
    ConfigMenuHotkeysControllerC();

    /** Shows the factory defaults; CONT stores them. */
    void OnF5Pressed() override;
};

}  // namespace FWK

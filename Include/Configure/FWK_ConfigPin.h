#pragma once

#include "Settings/FWK_ConfigModel.h"
#include "Settings/FWK_SettingsPage.h"

namespace FWK {

/** Whether the instrument asks for a PIN, and a new PIN. Nothing of it belongs to a configuration set. */
class ConfigPinModelC : public ConfigModelC {
public:
    bool LoadConfigData();
    /** False when the instrument refuses; it then keeps what it has. */
    bool StoreConfigData();

    /** Whether this is the PIN in force. Wrong ones are counted. */
    static bool ValidatePin(unsigned long pin);

    bool IsPinActive() const { return m_bActive; }

    UTL_FIELD(bool, UsePin, true)
    /** 0 for none. */
    UTL_FIELD(unsigned long, NewPin, 0)

private:
    /** True until the settings are loaded, so that nobody gets in without the PIN. */
    bool m_bActive = true;
};

/** While a PIN is in force, the user has to enter it before anything else can be changed. Which lines the
 * page has depends on the model at the time when the page opens. */
class ConfigPinDlgC : public SettingsPageC<ConfigPinModelC> {
public:
    explicit ConfigPinDlgC(ConfigPinModelC* model);

    void OnInitDialog() override;
    void UpdateData() override;
    GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& bad) override;

private:
    GUI::ComboLineCtrlC* addPin(unsigned short label);
    /** Whether the user has to enter a new PIN. */
    bool wantsNewPin() const;
    void checkCurrent();
    void ShowStates() override;

    bool m_bProven = false;
    // Null until the page opens
    GUI::ComboLineCtrlC* m_poUse = nullptr;
    GUI::ComboLineCtrlC* m_poNew = nullptr;
    /** Both null while no PIN is in force. */
    GUI::ComboLineCtrlC* m_poCurrent = nullptr;
    GUI::ComboLineCtrlC* m_poChange = nullptr;
};

}  // namespace FWK

#pragma once

#include "Interfaces/FWK_DeviceCommandCtrl.h"

#include "GUI_StandardDialog.h"

#include <array>
#include <functional>
#include <vector>

namespace FWK {

/** Lines for texts that go to a phone; F5 empties the one in focus. */
class PhoneInputDialogC : public GUI::StandardDialogC {
public:
    PhoneInputDialogC(unsigned short title, unsigned short help);

    void OnF5Pressed() override;

protected:
    GUI::ComboLineCtrlC* AddText(unsigned short label, unsigned short length);
    static StringC TextOf(const GUI::ComboLineCtrlC* line) { return line->GetStringInputCtrl()->GetString(); }

private:
    std::vector<GUI::ComboLineCtrlC*> m_aLines;
};

/** PIN and PUK of a phone. They go to the phone at once, and only when they were changed. */
class ConfInterfPhoneCodesDialogC : public PhoneInputDialogC {
public:
    explicit ConfInterfPhoneCodesDialogC(CCF::ITF::PhoneProxyC& phone);

    void OnF1Pressed() override;

private:
    GUI::ComboLineCtrlC* addCode(unsigned short label, const StringC& code);

    CCF::ITF::PhoneProxyC& m_oPhone;
    GUI::ComboLineCtrlC* m_poPin;
    /** Null for a phone that has none. */
    GUI::ComboLineCtrlC* m_poPuk = nullptr;
};

/** Sends a phone what the user types and shows what it answers. */
class ConfInterfSendCmdDialogC : public PhoneInputDialogC {
public:
    explicit ConfInterfSendCmdDialogC(CCF::ITF::PhoneProxyC& phone);

    void OnF1Pressed() override { Close(EC_KEY_CONT); }
    void OnF3Pressed() override;
    void OnF5Pressed() override;
    /** The same for a command that takes long. */
    void OnSHF3Pressed() override;

private:
    static constexpr int ANSWER_LINES = 6;

    void send(unsigned long wait);
    void showAnswer(const StringC& answer);

    CCF::ITF::PhoneProxyC& m_oPhone;
    DeviceCommandCtrlC m_oCommand;
    std::array<GUI::ComboLineCtrlC*, 2> m_aCommand{};
    std::array<GUI::TextCtrlC*, ANSWER_LINES> m_aAnswer{};
};

/** What a phone tells of itself; F2 writes it into a file on the card. */
class PhoneInformationDialogC : public GUI::StandardDialogC {
public:
    struct ItemT {
        unsigned short label;
        /** In the file. */
        const char* name;
        StringC text;
    };

    PhoneInformationDialogC(std::vector<ItemT> items, const char* file);

    void OnF1Pressed() override { Close(EC_KEY_CONT); }
    void OnF2Pressed() override;

private:
    std::vector<ItemT> m_aItems;
    const char* m_szFile;
};

}  // namespace FWK

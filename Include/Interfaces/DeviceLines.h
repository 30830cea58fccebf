#pragma once

#include "Framework/FWK_Messages.h"
#include "Settings/FWK_SettingsPage.h"

#include "Tokens/common.h"

namespace FWK {

/** A page of settings with the lines that pages of devices have in common. */
template <class Model>
class DevicePageC : public SettingsPageC<Model> {
public:
    using SettingsPageC<Model>::SettingsPageC;

    /** Tells the user which line is still to be filled in. */
    GUI::InputValidationC::ResultT ValidateInput(GUI::BaseCtrlC*& bad) override
    {
        const auto result = SettingsPageC<Model>::ValidateInput(bad);
        if (auto* line = dynamic_cast<GUI::ComboLineCtrlC*>(bad); line && line->IsEmpty()) {
            // The box below says it in place of the message line.
            this->ShowMsgStr(StringC());
            ShowMessage(MsgDefC(MSG_NR_NO_PARAMETER_ENTERED, 0, line->GetTextCtrl()->GetTextStr()));
        }
        return result;
    }

protected:
    using SettingsPageC<Model>::model;

    template <class Get, class Set>
    GUI::ComboLineCtrlC* AddAddress(unsigned short label, Get get, Set set, unsigned char firstByteMax = 223)
    {
        auto* const line = this->AddLine(GUI::IC_EditIp, label);
        GUI::EditIpCtrlC* const input = line->GetEditIpCtrl();
        input->SetByteLimits({0, firstByteMax}, {0, 255});
        this->AddField([this, input, get] { input->SetIpNetworkByteOrder(std::invoke(get, model())); },
                       [this, input, set] { std::invoke(set, model(), input->GetIpNetworkByteOrder()); });
        return line;
    }

    /** A text too long for one line: each line but the last holds `length` characters. */
    template <class Get, class Set>
    std::vector<GUI::ComboLineCtrlC*> AddLongText(unsigned short label, unsigned short length, int lines,
                                                  Get get, Set set)
    {
        std::vector<GUI::ComboLineCtrlC*> parts;
        for (int part = 0; part < lines; ++part) {
            parts.push_back(this->AddLine(GUI::IC_String, part == 0 ? label : CONTINUED_TOK));
            parts.back()->GetStringInputCtrl()->SetCharsCountMax(length);
            parts.back()->SetEmptyAllowed(true);
        }
        this->AddField(
            [this, parts, length, get] {
                const StringC text = std::invoke(get, model());
                for (int part = 0; part < int(parts.size()); ++part) {
                    const bool last = part + 1 == int(parts.size());
                    parts[part]->GetStringInputCtrl()->SetString(last ? text.Mid(part * length)
                                                                      : text.Mid(part * length, length));
                }
            },
            [this, parts, set] {
                StringC text;
                for (auto* part : parts)
                    text += part->GetStringInputCtrl()->GetString();
                std::invoke(set, model(), text);
            });
        return parts;
    }
};

}  // namespace FWK

#pragma once

#include "Settings/FWK_FormPage.h"

namespace FWK {

/** A page for the values of a model. */
template <class Model>
class SettingsPageC : public FormPageC {
public:
    explicit SettingsPageC(Model* model) : m_poModel(model) { SetCaptionTok(CONFIG_CAPTION_TOK); }

    void UpdateData() override
    {
        FormPageC::UpdateData();
        m_poModel->Modified();
    }

protected:
    Model& model() const { return *m_poModel; }

    using FormPageC::AddChoice;
    using FormPageC::AddShown;
    using FormPageC::AddText;
    using FormPageC::AddYesNo;

    // For values that members of the model read and set

    template <std::invocable<Model&> Get>
    GUI::ComboLineCtrlC* AddShown(unsigned short label, Get get)
    {
        return AddShown(label,
                        std::function<StringC()>([this, get] { return std::invoke(get, *m_poModel); }));
    }

    template <class Get, class Set>
    GUI::ComboLineCtrlC* AddChoice(unsigned short label, ChoicesT choices, Get get, Set set)
    {
        return AddChoice(label, choices, *m_poModel, get, set);
    }

    template <class Get, class Set>
    GUI::ComboLineCtrlC* AddYesNo(unsigned short label, Get get, Set set)
    {
        return AddChoice(label, YES_NO_CHOICES, *m_poModel, get, set);
    }

    template <class Get, class Set>
    GUI::ComboLineCtrlC* AddText(unsigned short label, unsigned short length, Get get, Set set)
    {
        return AddText(label, length, *m_poModel, get, set);
    }

private:
    Model* m_poModel;
};

}  // namespace FWK

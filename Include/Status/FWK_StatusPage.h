#pragma once

#include "GUI_ComboLine.h"
#include "GUI_Controller.h"
#include "GUI_StandardDialog.h"
#include "Tokens/common.h"

#include <functional>

namespace FWK {

/** A page of values to look at. It is refreshed when it appears, and then at its period for as long as it is
 * in sight. */
class StatusPageC : public GUI::StandardDialogC {
public:
    void OnDialogActivated() override {}
    void OnShow() override;
    void OnHide() override { KillTimer(); }
    void OnTimer() override { RefreshControls(); }

protected:
    /** The period in milliseconds; 0 refreshes the page only when it appears. */
    explicit StatusPageC(unsigned short title, unsigned long period = 0) : m_ulPeriod(period)
    {
        SetCaptionTok(STATUS_CAPTION_TOK);
        SetTitleTok(title);
    }
    void SetPeriod(unsigned long period) { m_ulPeriod = period; }

    /** Adds a line at the end of the page. */
    GUI::ComboLineCtrlC* AddLine(unsigned short label, GUI::InputControlT kind = GUI::IC_String);
    /** Makes such a line without adding it to a page. */
    static GUI::ComboLineCtrlC* MakeLine(unsigned short label, GUI::InputControlT kind = GUI::IC_String);

private:
    unsigned long m_ulPeriod;
};

/** A page whose lines say how their values are read. Nothing stands where that fails. */
class ValuesPageC : public StatusPageC {
public:
    void RefreshControls() override;

protected:
    using StatusPageC::StatusPageC;

    using TextT = std::optional<StringC>;
    using NumberT = std::optional<double>;
    void AddText(unsigned short label, std::function<TextT()> read);
    void AddNumber(unsigned short label, const StringC& unit, int decimals, std::function<NumberT()> read);

private:
    std::vector<std::function<void()>> m_vShow;
};

inline void ShowText(GUI::ComboLineCtrlC* line, const StringC& text)
{
    line->GetStringInputCtrl()->SetString(text);
}

/** The text of a token of the system. */
inline void ShowText(GUI::ComboLineCtrlC* line, unsigned short token) { ShowText(line, StringC(0, token)); }

/** Leaves the line without a value, whatever its kind. */
inline void ShowNothing(GUI::ComboLineCtrlC* line)
{
    static_cast<GUI::EditCtrlC*>(line->GetInputCtrl())->SetEmpty();
}

/** Shows one page until F1 is pressed. */
class StatusPageControllerC : public GUI::ControllerC {
public:
    explicit StatusPageControllerC(GUI::DialogC* page, long id = 0);

    void OnF1Pressed() override { Close(EC_KEY_CONT); }
};

/** The controller of a page. It hands its arguments on to the constructor of the page. */
template <class Page>
class StatusControllerOfC : public StatusPageControllerC {
public:
    template <class... Subjects>
    explicit StatusControllerOfC(Subjects... subjects) : StatusPageControllerC(new Page(subjects...))
    {
    }
};

}  // namespace FWK

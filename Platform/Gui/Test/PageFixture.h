/*
 * Builds a page into a running application and reads back what the driver sees. show() wraps the
 * page, makes it active and settles; a test then sends input through driver and looks lines up by
 * id. NotesC collects notifications as text for comparison.
 */
#pragma once

#include "GUI_Application.h"
#include "GUI_Driver.h"
#include "GUI_StandardDialog.h"
#include "UTL_Test.h"

namespace GUI {

/** Shows a page as the only application, works it as the user does, and ends it with the test. */
class PageTest : public UTL::TestC {
protected:
    void show(DialogC* page)
    {
        m_poApplication = new SingleDialogAppC;
        m_poApplication->SetDialog(page);
        AppMgntC::SetActiveApp(m_poApplication);
        OBS::Settle();
    }

    void TearDown() override
    {
        // Each round closes whichever application is active now, so pages a test stacked on top go
        // too, until none is left.
        while (ApplicationC* application = AppMgntC::GetActiveApp()) {
            application->Close(EC_KEY_QUIT);
            OBS::Settle();
        }
        UTL::TestC::TearDown();
    }

    const ScreenT::LineT* lineOf(long id)
    {
        // The screen is kept in a member because the returned pointer points into it; the next
        // lineOf() or valueOf() invalidates that pointer.
        m_oScreen = driver.Screen();
        for (const ScreenT::LineT& line : m_oScreen.lines)
            if (line.id == id)
                return &line;
        return nullptr;
    }
    std::wstring valueOf(long id)
    {
        const ScreenT::LineT* const line = lineOf(id);
        return line ? line->value.Str() : L"no line";
    }

    DriverC driver;

private:
    SingleDialogAppC* m_poApplication = nullptr;
    ScreenT m_oScreen;
};

/** Writes down what a subject notifies: "5(1) 6(1) ". */
class NotesC : public OBS::CommandC {
public:
    explicit NotesC(OBS::SubjectC* subject) : m_oObserver(this, &NotesC::note)
    {
        m_oObserver.Attach(subject);
    }

    std::string take() { return std::exchange(m_sNotes, {}); }

private:
    void note(unsigned short code, unsigned long data)
    {
        m_sNotes += std::to_string(code) + "(" + std::to_string(data) + ") ";
    }

    OBS::ObserverC m_oObserver;
    std::string m_sNotes;
};

}  // namespace GUI

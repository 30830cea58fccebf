#pragma once

#include "Coding/FWK_QuickCodeHandler.h"
#include "Map/FWK_MapDialog.h"
#include "Survey/FWK_AutoLogging.h"
#include "Survey/FWK_Tapsets.h"

#include "GUI_TabbedDialog.h"

namespace FWK {

/**
 * The screen of a survey: a page for each display mask that the user can choose, the page of the code block,
 * that of the auto points, and the map, in this order. It opens on the page that was shown last. Keys typed
 * on it choose quick codes.
 */
class SurveyTabbedDlgC : public OBS::CommandC, public GUI::TabbedDialogC {
public:
    /** The controller shows the screen and leads its map. When it measures with the receiver, the pages are
     * those of GNSS. */
    SurveyTabbedDlgC(SurveyModelC* survey, MapControllerC* controller);

    // The screen owns its pages. It has at most one page of the code block and one of the auto points.

    void AddTapsetsPage(TapsetsDlgC* page);
    void RemoveTapsetsPage();
    /** Adds, renews or removes the page of the code block as the settings say. Without a job there is none:
     * its codes come from there. */
    void UpdateTapsetsPage(TapsetsConfigModelC* settings, bool hasJob);
    void SelectTapsetsPage() { select(m_poTapsets); }
    TapsetsDlgC* GetTapsetsPage() const { return m_poTapsets; }

    void AddAutoLogPage(AutoLogPageC* page);
    void RemoveAutoLogPage();
    void SelectAutoLogPage() { select(m_poAutoLog); }

    /** Number of the mask whose page is shown, -1 for other pages. */
    int GetDisplayMaskSelected() const;
    /** Shows the map for -1; nothing happens when there is no such page. */
    void SelectDisplayMask(int mask);

    /** False while one of the pages shows an entry that was refused: the user is led to it. A quick code that
     * does not exist is refused in the same way, but only once. */
    bool AcceptsEntries();
    /** True when F1 was pressed so soon behind a quick code that the user cannot have seen what the code has
     * begun: then F1 must not stop the measurement. The message line keeps its text. */
    bool EndsQuickCode();
    bool HasRefusedEntry() const;
    /** Shows a question in the message line. As long as it stands there, F4 is YES; any other key means no.
     * False, and nothing is shown, where F4 does something else, or another page lies above. */
    bool Ask(const StringC& question, std::function<void()> yes);

    /** Notified with 0 when a quick code has been typed; the survey model has it. */
    OBS::SubjectC* GetQuickCodeSubject() { return &m_oQuickCode; }

    void OnF4Pressed() override { m_fYes(); }
    void OnDialogActivated() override;
    void OnDialogClosed(long code) override;
    void OnShow() override { m_oQuickCodes.ForgetTyped(); }
    bool OnKeyPress(wchar_t key, bool pressed) override;
    /** Called before each key, and before the page is painted. Notes what the message line says, as the key
     * empties it, and forgets a quick code that was typed in part on another page. */
    void arrange(const GUI::RectT& room) override;

private:
    struct MaskPageT {
        int mask;
        DisplayMaskDialogC* page;
    };

    void buildMaskPages();
    void addMapPage(MapControllerC& controller);
    template <class Page>
    void remove(Page*& page);
    void select(const GUI::DialogC* page);
    unsigned long recordOfPage() const;
    void OnConfigChanged(unsigned short code, unsigned long);
    void OnFocusPointId(unsigned short, unsigned long);

    UTL::RefPtrC<SurveyModelC> m_spSurvey;
    GUI::SensorPlatformT m_ePlatform;
    std::vector<MaskPageT> m_vMasks;
    // Null while the screen has no such page
    TapsetsDlgC* m_poTapsets = nullptr;
    AutoLogPageC* m_poAutoLog = nullptr;
    MapDialogC* m_poMap = nullptr;
    QuickCodeHandlerC m_oQuickCodes;
    int m_iTypedOn = -1;
    /** What the message line said before the key was pressed, which empties it. */
    StringC m_sTold;
    /** What was asked last, and what YES does. */
    StringC m_sQuestion;
    std::function<void()> m_fYes;
    OBS::SubjectC m_oQuickCode;
    OBS::ObserverC m_oConfigObserver{this, &SurveyTabbedDlgC::OnConfigChanged};
    OBS::ObserverC m_oFocusObserver{this, &SurveyTabbedDlgC::OnFocusPointId};
};

}  // namespace FWK

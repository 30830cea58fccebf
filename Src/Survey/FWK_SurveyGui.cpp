/*
 * Shows a survey as a row of tabs: the display masks first, then the code block page and the auto
 * points page where they exist, and the map where the product has one. The list of mask pages
 * gives the place of the tabs behind them, and it is rebuilt when the configuration changes.
 * Activating the dialog brings back the page shown last, and closing it records that page. Keys go
 * to quick coding before the page sees them. The text of the message line, noted in arrange, lets
 * the key handling restore what a key has wiped away.
 */
#include "Survey/FWK_SurveyGui.h"

#include "DataManagement/FWK_AveragePages.h"
#include "Framework/FWK_ArchiveRecords.h"
#include "Framework/FWK_Messages.h"
#include "Framework/FWK_SystemState.h"
#include "Settings/FWK_Form.h"
#include "Survey/GPM_Measurement.h"

#include "CCF_Configurator.h"
#include "CPI_Archive.h"
#include "CPI_Properties.h"
#include "GUI_Desktop.h"
#include "GUI_Input.h"
#include "Tokens/Survey.h"
#include "Tokens/common.h"
#include "UTL_Log.h"

namespace FWK {

namespace {

/** The masks whose pages the user can switch on. The mask behind them is that of the auto points. */
constexpr int USER_MASKS = 4;
// Given in place of a caption token for pages that bring their own caption, as the map does after
// SetCaptionTok.
constexpr unsigned short OWN_CAPTION = 0xFFFF;

// How the page shown last is kept: the number of its mask, or one of these
constexpr int LAST_WAS_CODE_BLOCK = 88;
// Like 88, this lies above the mask numbers 0 to 3, and -1 lies below them, so a single integer in
// the record tells all cases apart.
constexpr int LAST_WAS_AUTO_POINTS = 89;
constexpr int LAST_WAS_OTHER = -1;

// The type of the controller decides first: a GPS survey counts as GPS whatever platform the
// subsystem reports.
GUI::SensorPlatformT PlatformOf(MapControllerC* controller)
{
    return dynamic_cast<GPM::MeasurementGpsC*>(controller) ? GUI::SP_GPS : GUI::SubSystemC::GetPlatform();
}

/** Whoever looks for a stored point here goes by the sign of the receiver, which does not show that it is
 * metres off without corrections. */
class SurveyMapC : public MapDialogC {
public:
    explicit SurveyMapC(const MapControllerC& survey) : MapDialogC(survey.GetMapModel()), m_oSurvey(survey) {}

    // The label that Shift-F3 bears at this moment is the sign that corrections are lacking. The
    // warning appears only on an empty message line, so it replaces nothing.
    void OnShow() override
    {
        MapDialogC::OnShow();
        // The map comes back after its own dialogs, too: what was told there stays.
        if (GUI::DesktopC::Instance()->GetMessageText().IsEmpty() &&
            m_oSurvey.GetFunctionKey(KEY_SHIFT_F3).GetLabel() == StringC(0, CONNECT_KEY_TOK))
            Tell(LACKS_CORRECTIONS_TOK);
    }

private:
    // A reference, not a copy: the controller has to outlive the map page.
    const MapControllerC& m_oSurvey;
};

}  // namespace

SurveyTabbedDlgC::SurveyTabbedDlgC(SurveyModelC* survey, MapControllerC* controller)
    : m_spSurvey(survey), m_ePlatform(PlatformOf(controller)), m_oQuickCodes(survey)
{
    // The masks come first and the map is appended behind them. Pages inserted later count from
    // the number of masks, which puts them between the two.
    buildMaskPages();
    if (CPI::HasProperty(CPI::PROP_MAP_PAGES))
        addMapPage(*controller);
    m_oConfigObserver.Attach(GetConfigSubject());
}

// Pages

template <class Page>
void SurveyTabbedDlgC::remove(Page*& page)
{
    // The pointer is taken by reference and set to null, because the other methods test it to
    // learn whether the page exists.
    if (page) {
        delete RemovePage(indexOf(*page));
        page = nullptr;
    }
}

void SurveyTabbedDlgC::buildMaskPages()
{
    // The list is emptied before the first page is deleted, so a lookup during the removal cannot
    // find a page that is already gone.
    for (MaskPageT& mask : std::exchange(m_vMasks, {}))
        remove(mask.page);
    for (int mask = 0; mask < USER_MASKS; ++mask) {
        // The plain edition goes without mask 1, even if that mask is set to be visible.
        const bool isLeftOut = mask == 1 && CPI::HasProperty(CPI::PROP_PLAIN_EDITION);
        if (isLeftOut || !DisplayMaskDialogC::IsMaskVisible(mask, 0, m_ePlatform))
            continue;
        auto* const page = new DisplayMaskDialogC(mask, 0, m_spSurvey.get(), m_ePlatform);
        // Tabs are numbered without gaps, masks are not: with mask 1 left out, masks 0, 2 and 3
        // become tabs 0, 1 and 2. For this reason each page is kept together with its mask number.
        InsertPage(static_cast<int>(m_vMasks.size()), page, OWN_CAPTION);
        m_vMasks.push_back({mask, page});
    }
}

void SurveyTabbedDlgC::RemoveTapsetsPage() { remove(m_poTapsets); }

void SurveyTabbedDlgC::RemoveAutoLogPage() { remove(m_poAutoLog); }

void SurveyTabbedDlgC::select(const GUI::DialogC* page)
{
    // Null is allowed and changes nothing, so callers may pass a page that was never built.
    if (page)
        SelectPage(indexOf(*page));
}

void SurveyTabbedDlgC::AddTapsetsPage(TapsetsDlgC* page)
{
    // An earlier page is deleted first, so there is at most one, and its place directly behind the
    // masks is free.
    RemoveTapsetsPage();
    InsertPage(static_cast<int>(m_vMasks.size()), page, CODE_BLOCK_CAPTION_TOK);
    m_poTapsets = page;
}

void SurveyTabbedDlgC::UpdateTapsetsPage(TapsetsConfigModelC* settings, bool hasJob)
{
    // The page needs a job and the setting, and the second brand never has it. A page that exists
    // is refreshed in place, which keeps its tab; a new one is made only if there is none.
    if (!hasJob || !settings->GetTapsetsAvailable() || CPI::HasProperty(CPI::PROP_SECOND_BRAND))
        RemoveTapsetsPage();
    else if (m_poTapsets)
        m_poTapsets->RefreshTapsetDialog();
    else
        AddTapsetsPage(new TapsetsDlgC(settings, m_spSurvey.get()));
}

void SurveyTabbedDlgC::AddAutoLogPage(AutoLogPageC* page)
{
    RemoveAutoLogPage();
    // With four masks on tabs 0 to 3 the page becomes tab 4, or tab 5 if the code block page is
    // already there.
    InsertPage(static_cast<int>(m_vMasks.size()) + (m_poTapsets ? 1 : 0), page, AUTO_POINTS_CAPTION_TOK);
    m_poAutoLog = page;
}

void SurveyTabbedDlgC::addMapPage(MapControllerC& controller)
{
    m_poMap = new SurveyMapC(controller);
    m_poMap->SetCaptionTok(T_DM_MAP_TOK);
    AddPage(m_poMap, OWN_CAPTION);
    controller.SetMapDialog(m_poMap);
    controller.SetMapFunctionKey(KEY_SHIFT_F2, CONF_TOK);
    controller.SetMapFunctionKey(KEY_SHIFT_F4, CENTRE_KEY_TOK);
    controller.SetMapFunctionKey(KEY_SHIFT_F5, SHORTEN_KEY_TOK);
    controller.HideMapFunctionKeys(KEY_F2);
}

int SurveyTabbedDlgC::GetDisplayMaskSelected() const
{
    // Yields the number of the mask, not that of the tab. Every page that is not a mask gives -1.
    const auto shown = std::ranges::find(m_vMasks, GetActivePageDialog(), &MaskPageT::page);
    return shown == m_vMasks.end() ? LAST_WAS_OTHER : shown->mask;
}

void SurveyTabbedDlgC::SelectDisplayMask(int mask)
{
    const auto wanted = std::ranges::find(m_vMasks, mask, &MaskPageT::mask);
    // A negative number stands for the map, as that is what OnDialogClosed records for it. A mask
    // that is no longer visible leaves the present page selected.
    if (mask < 0)
        select(m_poMap);
    else if (wanted != m_vMasks.end())
        select(wanted->page);
}

void SurveyTabbedDlgC::OnConfigChanged(unsigned short code, unsigned long item)
{
    if (code != NC_DISPLAY_MASKS_CHANGED && item != CCF::NEW_CONFIG_SET)
        return;
    // Has to be read before the rebuild, which deletes the page it is derived from.
    const int shown = GetDisplayMaskSelected();
    PageRedefinitionBegin();
    buildMaskPages();
    // Only a mask needs to be selected again. Passing on -1 would move the user from the code
    // block page or the auto points page to the map.
    if (shown >= 0)
        SelectDisplayMask(shown);
    PageRedefinitionEnd();
}

// The page shown last

unsigned long SurveyTabbedDlgC::recordOfPage() const
{
    // GPS and the other platforms have a record each, so switching between them does not overwrite
    // the page remembered for the other.
    return m_ePlatform == GUI::SP_GPS ? TMP_SURVEY_PAGE_GNSS : TMP_SURVEY_PAGE;
}

void SurveyTabbedDlgC::OnDialogActivated()
{
    CPI::TemporaryArchiveC record(0, recordOfPage());
    // Without a record the value stays 0, which asks for the first mask.
    int last = 0;
    if (record.Load())
        record >> last;
    last == LAST_WAS_CODE_BLOCK    ? SelectTapsetsPage()
    : last == LAST_WAS_AUTO_POINTS ? SelectAutoLogPage()
                                   : SelectDisplayMask(last);
    // Attached only while the dialog is active; OnDialogClosed detaches it again.
    m_oFocusObserver.Attach(m_spSurvey->GetFocusPointIdSubject());
    // What the message line says already, such as that a measured point waits, counts more than the state of
    // quick coding.
    const StringC told = pageMessage();
    m_oQuickCodes.InitQuickCoding();
    if (auto* const page = GUI::DesktopC::Instance()->GetCurrentWindow(); page && !told.IsEmpty())
        page->ShowMsgStr(told);
    TabbedDialogC::OnDialogActivated();
}

void SurveyTabbedDlgC::OnDialogClosed(long code)
{
    // The test for null keeps a missing page from counting as shown when there is no active page
    // either.
    const bool isCodeBlock = m_poTapsets && GetActivePageDialog() == m_poTapsets;
    CPI::TemporaryArchiveC record(0, recordOfPage());
    record.SetVersionNumber(1);
    const bool isAutoPoints = m_poAutoLog && GetActivePageDialog() == m_poAutoLog;
    record << (isCodeBlock    ? LAST_WAS_CODE_BLOCK
               : isAutoPoints ? LAST_WAS_AUTO_POINTS
                              : GetDisplayMaskSelected());
    UTL_CHECK(record.Store());
    m_oFocusObserver.Detach();
    TabbedDialogC::OnDialogClosed(code);
}

// Input

bool SurveyTabbedDlgC::HasRefusedEntry() const { return FindRefused(*this); }

bool SurveyTabbedDlgC::AcceptsEntries()
{
    // A refused entry is shown first, and quick coding is then not asked at all.
    return !ShowRefused(*this) && m_oQuickCodes.AcceptsTyped(m_sTold.IsEmpty());
}

bool SurveyTabbedDlgC::EndsQuickCode()
{
    // Ending a code may change the message line, so the text noted last is put back.
    const bool ends = m_oQuickCodes.EndsCode();
    if (ends)
        GetActivePageDialog()->ShowMsgStr(m_sTold);
    return ends;
}

// Puts a question on the message line, to be answered with F4. The key itself is set in arrange,
// once the line holds the question. False means that it was not asked, because another window is
// in front or F4 is taken; an earlier question is withdrawn even then.
bool SurveyTabbedDlgC::Ask(const StringC& question, std::function<void()> yes)
{
    const auto* const desktop = GUI::DesktopC::Instance();
    GUI::DialogC* const page = GetActivePageDialog();
    // The key of the earlier question goes first, as the test below would otherwise take it for
    // one that the page uses itself.
    if (!std::exchange(m_sQuestion, {}).IsEmpty())
        SetFunctionKey(KEY_F4, FKDef());
    if (desktop->GetCurrentWindow() != page || desktop->FKDefinitionGet(KEY_F4))
        return false;
    page->ShowMsgStr(question);
    m_sQuestion = question;
    m_fYes = std::move(yes);
    return true;
}

bool SurveyTabbedDlgC::OnKeyPress(wchar_t key, bool pressed)
{
    // Keys typed while a field is edited, or on the auto points page, are not meant for quick
    // coding.
    const bool isForCodes = pressed && !SystemStateC::Instance()->IsGuiInEditMode() &&
                            (!m_poAutoLog || GetActivePageDialog() != m_poAutoLog);
    // Asked before SetKeyCode gets the key, since handling it can change the answer.
    const bool isSurplus = isForCodes && key == GUI::KEYCODE_ENTER && m_oQuickCodes.NeedsNoEnter();
    if (isForCodes && m_sTold.IsEmpty())
        m_oQuickCodes.ForgetHidden(key);
    bool passOn = true;
    // True means that the key completed a code: the observers are told, and the page does not get
    // the key.
    if (isForCodes && m_oQuickCodes.SetKeyCode(key, passOn)) {
        m_oQuickCode.Notify(0);
        return false;
    }
    // The key has emptied the message line: what it said, such as that no point was measured, comes back.
    if (GUI::DialogC* const page = GetActivePageDialog(); !passOn && page->pageMessage().IsEmpty())
        page->ShowMsgStr(m_sTold);
    // Only a mask gets this hint: Enter was not needed for the code and went on to the page, where
    // it opened a line.
    if (isSurplus && passOn && GetDisplayMaskSelected() != LAST_WAS_OTHER) {
        GetActivePageDialog()->ShowMsgStr(m_sTold);
        TellMore(StringC(0, ENTER_OPENED_LINE_TOK));
    }
    return passOn;
}

void SurveyTabbedDlgC::arrange(const GUI::RectT& room)
{
    // Characters typed for a code belong to the page they were typed on, so a change of tab drops
    // them.
    if (std::exchange(m_iTypedOn, GetActivePage()) != GetActivePage())
        m_oQuickCodes.ForgetTyped();
    const GUI::DialogC* const page = GetActivePageDialog();
    // The message of the page counts before that of the dialog. The key handling relies on this
    // copy after the line itself has been emptied.
    m_sTold = page && !page->pageMessage().IsEmpty() ? page->pageMessage() : pageMessage();
    // F4 answers yes only while the line still contains the question. The question is kept when
    // another text covers it, so the key returns together with it.
    if (!m_sQuestion.IsEmpty())
        SetFunctionKey(KEY_F4, m_sTold.Find(m_sQuestion) < 0 ? FKDef() : FKDef(BOX_YES_TOK, this));
    TabbedDialogC::arrange(room);
}

/** Leads the user to the line of the point id: that of the page shown, or else of the first page that has
 * one. */
void SurveyTabbedDlgC::OnFocusPointId(unsigned short, unsigned long)
{
    // False both for a page without a point id line and for one whose line does not take the
    // focus.
    const auto takesFocus = [](const DisplayMaskDialogC* page) {
        return page->GetPointIdCtrl() && page->GetPointIdCtrl()->SetFocus();
    };
    const auto shown = std::ranges::find(m_vMasks, GetActivePageDialog(), &MaskPageT::page);
    if (shown != m_vMasks.end() && takesFocus(shown->page))
        return;
    for (const MaskPageT& mask : m_vMasks) {
        if (mask.page->GetPointIdCtrl()) {
            // The page is brought to the front before its line is given the focus. If the line
            // refuses, the search goes on with the next mask.
            select(mask.page);
            if (takesFocus(mask.page))
                return;
        }
    }
}

}  // namespace FWK

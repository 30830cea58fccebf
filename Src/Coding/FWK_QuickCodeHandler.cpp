#include "Coding/FWK_QuickCodeHandler.h"

#include "Coding/FWK_CodeToStore.h"
#include "Framework/FWK_MessageInfo.h"
#include "Framework/FWK_SystemState.h"
#include "Jobs/FWK_AppSystemInfo.h"
#include "Jobs/FWK_TransactionManager.h"
#include "Settings/FWK_CodingSettings.h"

#include "GUI_Desktop.h"
#include "GUI_Dialog.h"
#include "GUI_Input.h"
#include "GUI_Reading.h"
#include "Tokens/Coding.h"
#include "UTL_Clock.h"

namespace FWK {

namespace {

constexpr int LONGEST_CODE = 4;

GUI::DialogC* CurrentPage() { return GUI::DesktopC::Instance()->GetCurrentWindow(); }

void Tell(unsigned short token)
{
    if (auto* page = CurrentPage())
        page->ShowMsgTok(token);
}

void ShowCode(const StringC& typed)
{
    if (auto* page = CurrentPage())
        page->ShowMsgStr(StringC(0, TYPED_QUICK_CODE_TOK) + L" " + typed);
}

}  // namespace

QuickCodeHandlerC::QuickCodeHandlerC(SurveyModelC* survey)
    : m_spSurvey(survey), m_oSettingsObserver(this, &QuickCodeHandlerC::OnSettingsChanged),
      m_oStoreObserver(this, &QuickCodeHandlerC::OnStore)
{
    m_oSettingsObserver.Attach(ConfigCodingModelC::GetConfigChangedSubject());
    m_oStoreObserver.Attach(GetQuickCodeStoreSubject());
}

OBS::SubjectC* QuickCodeHandlerC::GetQuickCodeStoreSubject()
{
    static OBS::SubjectC s_subject;
    return &s_subject;
}

void QuickCodeHandlerC::InitQuickCoding()
{
    const ConfigCodingModelC settings = CodingSettings();
    const bool isOn = settings.GetQuickCodeSetting() == CQC_On && settings.IsQuickCodingAllowed();
    m_iDigits = isOn ? std::clamp(static_cast<int>(settings.GetDigits()), 1, LONGEST_CODE) : 0;
    m_sTyped = {};
    if (isOn)
        Tell(QUICK_CODING_ON_TOK);
    else if (settings.GetQuickCodeSetting() == CQC_Off)
        Tell(QUICK_CODING_OFF_TOK);
}

void QuickCodeHandlerC::EnableQuickCoding(bool enable)
{
    ConfigCodingModelC settings = CodingSettings();
    settings.EnableQuickCoding(enable);
    settings.SaveData();
}

bool QuickCodeHandlerC::IsQuickCodeEnabled() const
{
    return m_iDigits != 0 && !m_bBusy && !SystemStateC::Instance()->IsModalDialogActive();
}

void QuickCodeHandlerC::OnStore(unsigned short code, unsigned long)
{
    if (code != NC_STORE_BEGINS && code != NC_STORE_ENDS)
        return;
    m_bBusy = code == NC_STORE_BEGINS;
    ForgetTyped();
}

bool QuickCodeHandlerC::SetKeyCode(wchar_t key, bool& passOn)
{
    const bool isCodeKey = GUI::IsCharacterKey(key);
    const bool isEdit = key == GUI::KEYCODE_ENTER || key == GUI::KEYCODE_ESC || key == GUI::KEYCODE_BACKSPACE;
    // A digit left over from before would make another code of each one that follows.
    const long long pause = UTL::ClockC::Ticks() - m_llTyped;
    if (m_bUnknown ? pause >= GUI::TIME_TO_LOOK_UP && (isCodeKey || isEdit)
                   : pause >= GUI::BETWEEN_KEYS && isCodeKey)
        forgetEntry();
    // Were the point let through, typing 1.8 would enter a height of .8. Were ENTER or BACKSPACE let through
    // after a code, the next one would be typed into the id.
    passOn = m_iDigits == 0 || !(isCodeKey || (isEdit && !m_sTyped.IsEmpty()));
    if (passOn)
        return false;
    m_llTyped = UTL::ClockC::Ticks();
    if (isCodeKey) {
        m_sTyped += key;
    } else if (key == GUI::KEYCODE_ESC) {
        forgetEntry();
    } else if (key == GUI::KEYCODE_BACKSPACE) {
        m_sTyped = m_sTyped.Left(m_sTyped.GetLength() - 1);
        m_bUnknown = m_bUnknown && m_sTyped.GetLength() >= m_iDigits;
    }
    // The rest of 1.85 is no code, even if there is an 85.
    if (m_bUnknown)
        Tell(NO_SUCH_QUICK_CODE_TOK);
    else if (key == GUI::KEYCODE_ENTER || m_sTyped.GetLength() >= m_iDigits)
        return choose();
    else
        ShowCode(m_sTyped);
    return false;
}

void QuickCodeHandlerC::forgetEntry()
{
    ForgetTyped();
    m_bUnknown = false;
}

bool QuickCodeHandlerC::choose()
{
    ODM::DbCodeDescriptorRefC code = findCode();
    m_bUnknown = code.IsNull();
    if (m_bUnknown)
        Tell(NO_SUCH_QUICK_CODE_TOK);
    else if (CanPointsHave(*code))
        ShowCode(m_sTyped);
    else
        code.Clear();
    if (!m_bUnknown)
        ForgetTyped();
    m_spSurvey->SetQuickCodeDescriptorRef(code);
    if (!code.IsNull() && code->GetIntendedUse() != ODM::DbCodeDescriptorC::IUK_FreeCode) {
        // Who enters the number of a kerb and then its code means both.
        if (m_spSurvey->GetEnteredCode().GetCode() != code)
            m_spSurvey->GetEnteredCode().Select(code);
        m_spSurvey->SetCodeChangedSinceLastMeas(true);
    }
    return !code.IsNull();
}

bool QuickCodeHandlerC::EndsCode(wchar_t key)
{
    const long long now = UTL::ClockC::Ticks();
    const bool ends = key == GUI::KEYCODE_ENTER && now < m_llEnds && m_sTyped.IsEmpty();
    m_llValue = ends && !m_bRefused ? now + GUI::TIME_TO_LOOK_UP : 0;
    if (!ends) {
        m_llEnds = m_iDigits != 0 && GUI::IsCharacterKey(key) ? now + GUI::TIME_TO_LOOK_UP : 0;
        m_bRefused = m_bBusy;
    }
    return ends;
}

bool QuickCodeHandlerC::BeginsValue(wchar_t key)
{
    return GUI::IsCharacterKey(key) && UTL::ClockC::Ticks() < std::exchange(m_llValue, 0);
}

bool QuickCodeHandlerC::AcceptsTyped()
{
    // Who did not press STORE himself would miss a short message, and the point would wait unseen.
    if (m_bUnknown && m_bBusy)
        ShowMessageBox(MsgInfoC::eMsgTypeError, 0, MsgInfoC(StringC(0, TYPED_TOO_EARLY_TOK)));
    else if (m_bUnknown)
        Tell(NO_SUCH_QUICK_CODE_TOK);
    const bool accepts = !m_bUnknown && (m_sTyped.IsEmpty() || choose());
    forgetEntry();
    return accepts;
}

bool QuickCodeHandlerC::RefusesKey(wchar_t key)
{
    const bool refuses = m_iDigits != 0 && m_bBusy && GUI::IsCharacterKey(key);
    if (refuses)
        Tell(QUICK_CODE_REFUSED_TOK);
    // That was a height, and no code that came too early.
    if (refuses && key == L'.')
        m_bUnknown = true;
    else if (key == GUI::KEYCODE_ENTER)
        m_bUnknown = false;
    return refuses;
}

ODM::DbCodeDescriptorRefC QuickCodeHandlerC::findCode() const
{
    ODM::DbCodeDescriptorRefC code;
    TransactionManagerC::Read([&] {
        if (const auto* job = AppSystemInfoC::Instance()->GetMeasJobDatabase(true)) {
            const ODM::DbCodeDescriptorSortCriterionC byShortCut(ODM::SO_Ascending,
                                                                 ODM::DbCodeDescriptorC::SC_ShortCut);
            ODM::DbCodeDescriptorC probe;
            probe.SetWcharShortCut(m_sTyped);
            ODM::DbCodeDescriptorIteratorC place;
            if (!ODM::DbCodeDescriptorExtentC(job).Find(place, probe, &byShortCut))
                return;
            // Codes stay in the job when their codelist has others by now: the one that came last counts.
            for (; place.Not_done() && place.GetElement()->GetWcharShortCut() == m_sTyped; place.Advance())
                if (code.IsNull() || place.GetElement().GetUniqueId() > code.GetUniqueId())
                    code = place.GetElement();
        }
    });
    return code;
}

}  // namespace FWK

#include "Coding/FWK_QuickCodeHandler.h"

#include "Coding/FWK_CodeToStore.h"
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
    if (m_iDigits == 0) {
        passOn = true;
        return false;
    }
    if (goesOnUnknown(key)) {
        passOn = false;
        return false;
    }
    const bool wasTyping = !m_sTyped.IsEmpty();
    // Were the point let through, typing 1.8 would enter a height of .8.
    const bool isCodeKey = GUI::IsCharacterKey(key);
    // Were ENTER let through after an unknown code, the next one would be typed into the id.
    const bool endsCode = wasTyping && (key == GUI::KEYCODE_ENTER || key == GUI::KEYCODE_ESC);
    passOn = !isCodeKey && !endsCode;
    if (isCodeKey)
        m_sTyped += key;
    else if (key == GUI::KEYCODE_ESC)
        m_sTyped = {};
    if (m_sTyped.GetLength() < m_iDigits && !(key == GUI::KEYCODE_ENTER && wasTyping)) {
        if (!passOn)
            ShowCode(m_sTyped);
        return false;
    }
    return choose();
}

/** The rest of 1.85 is no code, even if there is an 85. */
bool QuickCodeHandlerC::goesOnUnknown(wchar_t key)
{
    if (!m_llUnknown || !(GUI::IsCharacterKey(key) || key == GUI::KEYCODE_ENTER || key == GUI::KEYCODE_ESC))
        return false;
    const long long now = UTL::ClockC::Ticks();
    const bool goesOn = now - m_llUnknown < GUI::TIME_TO_LOOK_UP;
    m_llUnknown = goesOn ? now : 0;
    if (goesOn)
        Tell(NO_SUCH_QUICK_CODE_TOK);
    return goesOn;
}

bool QuickCodeHandlerC::choose()
{
    ODM::DbCodeDescriptorRefC code = findCode();
    m_llUnknown = code.IsNull() ? UTL::ClockC::Ticks() : 0;
    if (code.IsNull())
        Tell(NO_SUCH_QUICK_CODE_TOK);
    else if (CanPointsHave(*code))
        ShowCode(m_sTyped);
    else
        code.Clear();
    m_sTyped = {};
    m_spSurvey->SetQuickCodeDescriptorRef(code);
    if (!code.IsNull() && code->GetIntendedUse() != ODM::DbCodeDescriptorC::IUK_FreeCode) {
        m_spSurvey->GetEnteredCode().Select(code);
        m_spSurvey->SetCodeChangedSinceLastMeas(true);
    }
    return !code.IsNull();
}

bool QuickCodeHandlerC::AcceptsTyped()
{
    if (m_llUnknown)
        Tell(NO_SUCH_QUICK_CODE_TOK);
    const bool accepts = !m_llUnknown && (m_sTyped.IsEmpty() || choose());
    m_llUnknown = 0;
    return accepts;
}

bool QuickCodeHandlerC::RefusesKey(wchar_t key)
{
    const bool refuses = m_iDigits != 0 && m_bBusy && GUI::IsCharacterKey(key);
    if (refuses)
        Tell(QUICK_CODE_REFUSED_TOK);
    // That was a height, and no code that came too early.
    if (refuses && key == L'.')
        m_llUnknown = UTL::ClockC::Ticks();
    else if (key == GUI::KEYCODE_ENTER)
        m_llUnknown = 0;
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

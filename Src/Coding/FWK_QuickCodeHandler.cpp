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
    const bool isOn = settings.IsQuickCodingOn();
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
    m_bBusy = code == NC_STORE_BEGINS;
    m_bNumber &= m_bBusy;
    ForgetTyped();
}

void QuickCodeHandlerC::ForgetHidden(wchar_t key)
{
    if (key == GUI::KEYCODE_ENTER || (GUI::IsCharacterKey(key) && m_sTyped.Find(L'.') < 0))
        ForgetTyped();
}

bool QuickCodeHandlerC::SetKeyCode(wchar_t key, bool& passOn)
{
    const bool isCodeKey = GUI::IsCharacterKey(key);
    const bool isEdit = key == GUI::KEYCODE_ENTER || key == GUI::KEYCODE_ESC || key == GUI::KEYCODE_BACKSPACE;
    passOn = m_iDigits == 0 || !(isCodeKey || isEdit);
    const long long longest = m_eEntry == UNKNOWN ? GUI::TIME_TO_LOOK_UP : GUI::BETWEEN_KEYS;
    // A digit left over from an earlier entry would spoil each code that follows.
    if (!passOn && (isCodeKey || m_eEntry == UNKNOWN) && UTL::ClockC::Ticks() - m_llTyped >= longest) {
        // The page has told that there is no such code. A user who types on has not read that, or believes
        // that 1.5 was entered in a line.
        m_bNumber |= isCodeKey && m_sTyped.Find(L'.') >= 0;
        become(IN_PART, {});
    }
    const bool isFound = !passOn && (isCodeKey ? type(key) : edit(key, passOn));
    // After a key that is not for codes, ENTER no longer belongs to the code completed before.
    if (passOn && m_eEntry != UNKNOWN)
        m_eEntry = IN_PART;
    return isFound;
}

bool QuickCodeHandlerC::type(wchar_t key)
{
    if (m_bBusy) {
        become(ENDED, {});
        m_bNumber |= key == L'.';
        Tell(QUICK_CODE_REFUSED_TOK);
        return false;
    }
    // Once the digits are unknown, all that follows belongs to them: the rest of 1.85 is no code, even if
    // there is an 85.
    return goOn(m_eEntry == UNKNOWN ? UNKNOWN : IN_PART, m_sTyped.Str() + key);
}

bool QuickCodeHandlerC::edit(wchar_t key, bool& passOn)
{
    const bool isEnter = key == GUI::KEYCODE_ENTER;
    if (m_sTyped.IsEmpty()) {
        passOn = !isEnter || !EndsCode();
        m_bNumber &= !(isEnter && passOn);
        return false;
    }
    if (isEnter && m_eEntry == IN_PART)
        return choose();
    if (isEnter) {
        Tell(NO_SUCH_QUICK_CODE_TOK);
        return false;
    }
    const StringC left = key == GUI::KEYCODE_ESC ? StringC() : m_sTyped.Left(m_sTyped.GetLength() - 1);
    return goOn(left.GetLength() < m_iDigits ? IN_PART : UNKNOWN, left);
}

void QuickCodeHandlerC::become(EntryT entry, const StringC& typed)
{
    m_eEntry = entry;
    m_sTyped = typed;
    m_llTyped = UTL::ClockC::Ticks();
}

bool QuickCodeHandlerC::goOn(EntryT entry, const StringC& typed)
{
    become(entry, typed);
    if (entry == IN_PART && typed.GetLength() >= m_iDigits)
        return choose();
    entry == IN_PART ? ShowCode(typed) : Tell(NO_SUCH_QUICK_CODE_TOK);
    return false;
}

bool QuickCodeHandlerC::choose()
{
    ODM::DbCodeDescriptorRefC code = findCode();
    if (code.IsNull()) {
        become(UNKNOWN, m_sTyped);
        Tell(NO_SUCH_QUICK_CODE_TOK);
    } else {
        if (CanPointsHave(*code)) {
            ShowCode(m_sTyped);
        } else {
            TellNeedsLinework(*code);
            code.Clear();
        }
        become(m_sTyped.GetLength() < m_iDigits ? ENDED : COMPLETE, {});
    }
    m_spSurvey->SetQuickCodeDescriptorRef(code);
    if (!code.IsNull() && code->GetIntendedUse() != ODM::DbCodeDescriptorC::IUK_FreeCode) {
        // A code that is entered already keeps its values: the user may have typed the number of a kerb
        // before the code.
        if (m_spSurvey->GetEnteredCode().GetCode() != code)
            m_spSurvey->GetEnteredCode().Select(code);
        m_spSurvey->SetCodeChangedSinceLastMeas(true);
    }
    return !code.IsNull();
}

bool QuickCodeHandlerC::EndsCode() const
{
    return m_eEntry != IN_PART && UTL::ClockC::Ticks() - m_llTyped < GUI::TIME_TO_LOOK_UP;
}

bool QuickCodeHandlerC::NeedsNoEnter() const
{
    return m_eEntry == COMPLETE && UTL::ClockC::Ticks() - m_llTyped < GUI::BETWEEN_KEYS;
}

bool QuickCodeHandlerC::AcceptsTyped(bool isHidden)
{
    // A box, and no message on the page: when the point is to be stored by itself, the user may not look, and
    // the point would wait unseen.
    if (std::exchange(m_bNumber, false)) {
        become(IN_PART, {});
        ShowMessageBox(MsgInfoC::eMsgTypeError, 0, MsgInfoC(StringC(0, TYPED_TOO_EARLY_TOK)));
        return false;
    }
    if (isHidden && findCode().Ptr())
        ForgetTyped();
    if (m_eEntry != UNKNOWN && (m_sTyped.IsEmpty() || choose()))
        return true;
    if (m_eEntry == UNKNOWN)
        Tell(NO_SUCH_QUICK_CODE_TOK);
    become(IN_PART, {});
    return false;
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
            // The job keeps the codes of former codelists, so several may have this quick code. The one that
            // came last counts; one that only came along with a point counts only when there is no other.
            const auto rank = [](const ODM::DbCodeDescriptorRefC& one) {
                const bool isGuest = one->GetStatus() & ODM::DbCodeDescriptorC::ST_CameWithPoint;
                return std::pair(!isGuest, one.GetUniqueId());
            };
            for (; place.Not_done() && place.GetElement()->GetWcharShortCut() == m_sTyped; place.Advance())
                if (code.IsNull() || rank(place.GetElement()) > rank(code))
                    code = place.GetElement();
        }
    });
    return code;
}

}  // namespace FWK

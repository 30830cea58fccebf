#pragma once

#include "PointEntry/FWK_SurveyModel.h"

namespace FWK {

/**
 * Makes a code out of the keys typed on the pages of a survey, by its short cut in the measurement job, and
 * enters it in the survey model for the next point. A free code goes beside that point.
 */
class QuickCodeHandlerC : public OBS::CommandC {
public:
    /** Off until InitQuickCoding. */
    explicit QuickCodeHandlerC(SurveyModelC* survey);

    /** Reads the settings; the handler follows them from then on. */
    void InitQuickCoding();
    /** Changes the settings, for all handlers. */
    static void EnableQuickCoding(bool enable);
    /** False while a point is being stored or a message is on the screen, too. */
    bool IsQuickCodeEnabled() const;

    /** True when the key completes a code of the job. Others have to handle the key when passOn is set. */
    bool SetKeyCode(wchar_t key, bool& passOn);
    /** Hears of every key first. True for an ENTER right behind a code that was complete, or came too early:
     * it would open a line, and the next code be typed into it. */
    bool EndsCode(wchar_t key);
    /** True for what is typed at once behind that ENTER: it may be a value of the code. */
    bool BeginsValue(wchar_t key);
    /** The key that measures ends a code that is typed in part, as ENTER does. False when there is no such
     * code, once: what was typed may have been meant for a line, such as the height of the reflector. */
    bool AcceptsTyped();
    /** What stores a point, or leads to another page, ends a code that is typed in part. */
    void ForgetTyped() { m_sTyped = {}; }
    /** True for a key of codes that comes while a point is measured or waits to be stored; the user is told.
     */
    bool RefusesKey(wchar_t key);

    /** Who stores points tells all handlers when it begins and ends. */
    static constexpr unsigned short NC_STORE_BEGINS = 0;
    static constexpr unsigned short NC_STORE_ENDS = 1;
    static OBS::SubjectC* GetQuickCodeStoreSubject();

private:
    void OnSettingsChanged(unsigned short, unsigned long) { InitQuickCoding(); }
    void OnStore(unsigned short code, unsigned long data);
    void forgetEntry();
    /** Enters the code that was typed. False when there is none, or points cannot have it. */
    bool choose();
    ODM::DbCodeDescriptorRefC findCode() const;

    UTL::RefPtrC<SurveyModelC> m_spSurvey;
    /** 0 while quick coding is off. */
    int m_iDigits = 0;
    StringC m_sTyped;
    /** When its last key came. */
    long long m_llTyped = 0;
    /** It is no code, and the user has not gone on from there. */
    bool m_bUnknown = false;
    bool m_bBusy = false;
    /** Until then ENTER belongs to the keys before it. */
    long long m_llEnds = 0;
    /** Until then a value may begin. */
    long long m_llValue = 0;
    /** The keys came too early. */
    bool m_bRefused = false;
    OBS::ObserverC m_oSettingsObserver;
    OBS::ObserverC m_oStoreObserver;
};

}  // namespace FWK

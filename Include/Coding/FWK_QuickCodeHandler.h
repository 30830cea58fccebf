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

    /** Hears of every key but those typed into a line. True when it completes a code of the job. Others have
     * to handle the key when passOn is set. */
    bool SetKeyCode(wchar_t key, bool& passOn);
    /** The key that measures ends a code that is typed in part, as ENTER does, unless it is hidden. False
     * when there is no such code, once: what was typed may have been meant for a line, such as the height of
     * the reflector. */
    bool AcceptsTyped(bool isHidden);
    /** True right behind a code: nobody has seen so soon that it is complete. ENTER opens no line then, and
     * F1, which was to measure, stops nothing. */
    bool EndsCode() const;
    /** Later than that: ENTER opens a line, though the user may have meant the code. False behind a shorter
     * one, which needs ENTER. */
    bool NeedsNoEnter() const;
    /** What stores a point, or leads to another page, ends a code that is typed in part. */
    void ForgetTyped() { m_sTyped = {}; }
    /** This key does not go on with what is no longer shown. A number is kept: it may have been meant for a
     * line, and the user has to know that it did not count. */
    void ForgetHidden(wchar_t key);

    /** Who stores points tells all handlers when it begins and ends. */
    static constexpr unsigned short NC_STORE_BEGINS = 0;
    static constexpr unsigned short NC_STORE_ENDS = 1;
    static OBS::SubjectC* GetQuickCodeStoreSubject();

private:
    /** What has become of the keys typed last. What follows without a look belongs to them. Behind a COMPLETE
     * code ENTER is surplus; one that ENDED was shorter, or refused. */
    enum EntryT { IN_PART, UNKNOWN, COMPLETE, ENDED };

    void OnSettingsChanged(unsigned short, unsigned long) { InitQuickCoding(); }
    void OnStore(unsigned short code, unsigned long data);
    bool type(wchar_t key);
    /** ENTER, ESC or BACKSPACE. */
    bool edit(wchar_t key, bool& passOn);
    void become(EntryT entry, const StringC& typed);
    bool goOn(EntryT entry, const StringC& typed);
    /** Enters the code that was typed. False when there is none, or points cannot have it. */
    bool choose();
    ODM::DbCodeDescriptorRefC findCode() const;

    UTL::RefPtrC<SurveyModelC> m_spSurvey;
    /** 0 while quick coding is off. */
    int m_iDigits = 0;
    StringC m_sTyped;
    EntryT m_eEntry = IN_PART;
    long long m_llTyped = 0;
    bool m_bBusy = false;
    /** Typed where it did not count: it may be the height of the antenna or the reflector. */
    bool m_bNumber = false;
    OBS::ObserverC m_oSettingsObserver;
    OBS::ObserverC m_oStoreObserver;
};

}  // namespace FWK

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
    /** Also false while a point is being measured or stored, or a message is on the screen. */
    bool IsQuickCodeEnabled() const;

    /** Hears of every key but those typed into a line. True when it completes a code of the job. Others have
     * to handle the key when passOn is set. */
    bool SetKeyCode(wchar_t key, bool& passOn);
    /**
     * To call before a point is measured or stored. It ends a code that is typed only in part, as ENTER does,
     * or drops that code when the page does not show it any more (isHidden). False, and only once, when no
     * code has the typed digits: the user may have meant them for a line, such as the height of the
     * reflector.
     */
    bool AcceptsTyped(bool isHidden);
    /**
     * True for a moment after a code was completed or refused, while the user cannot have seen that yet. Keys
     * pressed then still belong to the code: ENTER opens no line, and F1, which was to measure, does not stop
     * the measurement that the code has begun.
     */
    bool EndsCode() const;
    /** True for a few seconds after a complete code: ENTER opens a line then, though the user may have meant
     * to end the code with it. False after a shorter code, which does need ENTER. */
    bool NeedsNoEnter() const;
    /** Drops a code that is typed only in part: to call when a point is stored or another page opens. */
    void ForgetTyped() { m_sTyped = {}; }
    /**
     * To call before a key while the page does not show the typed digits any more: the key does not go on
     * with them. Only ENTER drops a number such as 1.5, which may have been meant for a line: the user has to
     * be told that it did not count.
     */
    void ForgetHidden(wchar_t key);

    /** Whoever measures or stores a point notifies all handlers when that begins and ends: meanwhile codes
     * are refused. */
    static constexpr unsigned short NC_STORE_BEGINS = 0;
    static constexpr unsigned short NC_STORE_ENDS = 1;
    static OBS::SubjectC* GetQuickCodeStoreSubject();

private:
    /**
     * What has become of the digits typed last. IN_PART: they may still become a code. UNKNOWN: no code has
     * them. COMPLETE: the last digit has completed a code, which needs no ENTER. ENDED: ENTER has ended a
     * shorter code, or the digits were refused. Keys that follow before the user can have looked up belong to
     * the same entry.
     */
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
    /** A number such as 1.5 was typed where it did not count: the user may have meant it as the height of the
     * antenna or the reflector. */
    bool m_bNumber = false;
    OBS::ObserverC m_oSettingsObserver;
    OBS::ObserverC m_oStoreObserver;
};

}  // namespace FWK

#pragma once

#include "BSS_Task.h"

namespace CCF {

/** Notified when something could not be written to the settings; it is then as it was before. */
BSS::TSK::SubjectC* GetNotStoredSubject();

/** Whether damaged settings have begun anew; until it is noted that the user knows. */
bool WereSettingsDamaged();
void NoteDamageIsKnown();

/** What is written to the settings as long as this lives comes into force but not onto the disk: it ends with
 * the next write, or with the next start. */
class TrialC {
public:
    TrialC();
    TrialC(const TrialC&) = delete;
    TrialC& operator=(const TrialC&) = delete;
    ~TrialC();
};

/** What is written to the settings as long as this lives reaches the disk at its end, in one step: a loss of
 * power leaves all of it or nothing. Within another one it ends with that. */
class TogetherC {
public:
    TogetherC();
    TogetherC(const TogetherC&) = delete;
    TogetherC& operator=(const TogetherC&) = delete;
    ~TogetherC();

    /** Ends it now. False when nothing could be written; the settings are then as they were. */
    bool Store();

private:
    bool m_bOpen = true;
};

}  // namespace CCF

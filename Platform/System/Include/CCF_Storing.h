#pragma once

#include "BSS_Task.h"

namespace CCF {

/** Notified when a change of the settings could not be written; the settings are then as before. */
BSS::TSK::SubjectC* GetNotStoredSubject();

/** Whether the settings were damaged and new ones have been begun. True until NoteDamageIsKnown is called,
 * when the user has been told. */
bool WereSettingsDamaged();
void NoteDamageIsKnown();

/** For trying a setting out. While a TrialC exists, settings that are written come into force but do not
 * reach the disk. What was tried ends when the setting is written again, or with the next start. */
class TrialC {
public:
    TrialC();
    TrialC(const TrialC&) = delete;
    TrialC& operator=(const TrialC&) = delete;
    ~TrialC();
};

/** For changes that belong together. What is written to the settings while a TogetherC exists reaches the
 * disk at its end, in one step: a loss of power leaves all of it or nothing. An inner TogetherC writes
 * nothing itself; the outermost one does. */
class TogetherC {
public:
    TogetherC();
    TogetherC(const TogetherC&) = delete;
    TogetherC& operator=(const TogetherC&) = delete;
    ~TogetherC();

    /** Writes the changes now instead of at the end of this object. False when that fails; the settings are
     * then as before. */
    bool Store();

private:
    bool m_bOpen = true;
};

}  // namespace CCF

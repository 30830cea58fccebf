#pragma once

#include "BSS_Task.h"

namespace CCF {

/** Notified when something could not be written to the settings; it is then as it was before. */
BSS::TSK::SubjectC* GetNotStoredSubject();

/** What is written to the settings as long as this lives comes into force but not onto the disk: it ends with
 * the next write, or with the next start. */
class TrialC {
public:
    TrialC();
    TrialC(const TrialC&) = delete;
    TrialC& operator=(const TrialC&) = delete;
    ~TrialC();
};

}  // namespace CCF

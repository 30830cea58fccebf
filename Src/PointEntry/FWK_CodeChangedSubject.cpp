/*
 * Holds the one shared subject for code changes, created on first use.
 */
#include "PointEntry/FWK_CodeChangedSubject.h"

namespace FWK {

OBS::SubjectC* GetStaticCodeChangedSubject()
{
    static OBS::SubjectC s_subject;
    return &s_subject;
}

}  // namespace FWK

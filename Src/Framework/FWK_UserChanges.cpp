/*
 * Tells the user in a passing message that the named record is gone.
 */
#include "Framework/FWK_UserChanges.h"

#include "Framework/FWK_Messages.h"

#include "Tokens/Framework.h"

namespace FWK {

void TellDeleted(const StringC& name) { Tell(StringC().Format(StringC(0, RECORD_GONE_TOK), name)); }

}  // namespace FWK

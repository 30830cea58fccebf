#pragma once

#include "Framework/FWK_UseLock.h"

namespace FWK {

/** After a question deletes the point of the measurement job that was stored last. */
void DeleteLastPoint();

/** While a point is being edited the command cannot start. */
class LockDeleteLastPointFncExecuteC : public UseLockC<LockDeleteLastPointFncExecuteC> {};

}  // namespace FWK

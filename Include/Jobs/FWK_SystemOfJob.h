#pragma once

#include "Jobs/FWK_AppSystemInfo.h"

#include "GUI_Desktop.h"

#include <optional>

namespace FWK {

/**
 * Who works on a job that is not the measurement job does so in its own coordinate system: that one is in
 * force as long as this lives, and the user chooses none for the measurement job meanwhile. Of several the
 * first one counts: the others belong to its pages. Who opens the measurement job above them works in that
 * job's system all the same.
 */
class SystemOfJobC {
public:
    /** A job without a system has the default one. Without a job nothing changes. */
    explicit SystemOfJobC(const ODM::DbDatabaseC* job);
    SystemOfJobC(const SystemOfJobC&) = delete;
    SystemOfJobC& operator=(const SystemOfJobC&) = delete;
    ~SystemOfJobC();

private:
    /** While it has brought a system into force. */
    std::optional<GUI::LockCoordSysCmdExecuteC> m_oLock;
    /** It has the measurement job open above the pages of another one. */
    bool m_bAbove = false;
};

}  // namespace FWK

#pragma once

#include "Jobs/FWK_AppSystemInfo.h"

#include "GUI_Desktop.h"

#include <optional>

namespace FWK {

/**
 * For work on a job that is not the measurement job. While this object lives, the coordinate system of that
 * job is in force, and the user can choose none for the measurement job. When there are several, the first
 * one counts: the others belong to its pages. Only who opens the measurement job above them works in the
 * system of the measurement job.
 */
class SystemOfJobC {
public:
    /** A job without a system has the default one. Without a job nothing changes. */
    explicit SystemOfJobC(const ODM::DbDatabaseC* job);
    SystemOfJobC(const SystemOfJobC&) = delete;
    SystemOfJobC& operator=(const SystemOfJobC&) = delete;
    ~SystemOfJobC();

private:
    /** Set when this object has put the system of its job into force. */
    std::optional<GUI::LockCoordSysCmdExecuteC> m_oLock;
    /** This object is for the measurement job, opened above the pages of another job. */
    bool m_bAbove = false;
};

}  // namespace FWK

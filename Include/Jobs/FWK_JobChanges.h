#pragma once

#include "OBS_Observer.h"
#include "ODM/Database.h"
#include "ODM/Transaction.h"

#include <functional>
#include <utility>

namespace FWK {

/** For pages that show points, lines or areas of a job: calls a function when these have changed, whoever did
 * it. It is called once for all changes of a handler, after that has returned. */
class JobChangesC : private OBS::CommandC, private ODM::DatabaseObserverI {
public:
    /** Without a job it never calls. */
    JobChangesC(ODM::DbDatabaseC* job, std::function<void()> changed) : m_pfChanged(std::move(changed))
    {
        if (job)
            job->RegisterObserver(this);
    }
    JobChangesC(const JobChangesC&) = delete;
    JobChangesC& operator=(const JobChangesC&) = delete;

private:
    void OnDatabaseEvent(const ODM::DbDatabaseEventC& event) override
    {
        if (event.GetEventKind() == ODM::DbDatabaseEventC::EVK_DatabaseGone)
            m_pfChanged = [] {};
        else if (!std::exchange(m_bCalls, true))
            OBS::Later([this, life = GetLife()] {
                if (life.expired())
                    return;
                m_bCalls = false;
                m_pfChanged();
            });
    }

    std::function<void()> m_pfChanged;
    /** The call is already on its way. */
    bool m_bCalls = false;
};

}  // namespace FWK

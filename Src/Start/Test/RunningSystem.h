#pragma once

#include "Framework/FWK_System.h"
#include "Start/FWK_Tasks.h"

namespace FWK {

/** The task tree as a host builds it: the instrument is on for as long as it lives. */
class RunningSystemC {
public:
    RunningSystemC()
    {
        m_oComponent.addChild(&m_oPresentation);
        m_oComponent.addChild(&m_oApplications);
        m_oComponent.init(BSS::TSK::START_NORMAL);
        m_oComponent.start(BSS::TSK::START_NORMAL);
        OBS::Settle();
    }
    RunningSystemC(const RunningSystemC&) = delete;
    RunningSystemC& operator=(const RunningSystemC&) = delete;
    ~RunningSystemC()
    {
        m_oComponent.stop(BSS::TSK::STOP_NORMAL);
        m_oComponent.cleanup(BSS::TSK::STOP_NORMAL);
    }

private:
    ComponentC m_oComponent;
    PresentationMgrTaskC m_oPresentation;
    ApplicationTaskC m_oApplications;
};

}  // namespace FWK

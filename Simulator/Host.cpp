/*
 * Runs the simulated instrument from start to end and decides what follows. run() starts the
 * instrument and calls runOnce(), which sets up the tasks of the user interface and stays in its
 * loop until something calls EndLoop(). The reason left in m_eEnd, together with m_bChange and
 * m_bEnded, then tells run() whether to switch the sensor, start anew or return.
 */
#include "Host.h"

#include "DataFolder.h"

#include "Framework/FWK_System.h"
#include "GUI_SubSystem.h"
#include "SIM_Memory.h"
#include "Start/FWK_ConfigInstrSelection.h"
#include "Start/FWK_Tasks.h"
#include "UTL_Log.h"

namespace {

/** The switch of the simulated instrument. */
class PowerSwitchC : public GUI::StopFirmwareI {
public:
    // Only asks for the end: the request comes back through the end subject to the handler in
    // runOnce(), which leaves the loop.
    unsigned char Stop(long mode) override
    {
        SIM::InstrumentC::Instance().requestEnd(mode == 0 ? SIM::END_POWER_OFF : SIM::END_STOP);
        return 0;
    }
    void Restart() override { SIM::InstrumentC::Instance().requestEnd(SIM::END_REBOOT); }
    void EnableDebugMode(bool) override {}
};

PowerSwitchC s_switch;

}  // namespace

HostC::HostC(SIM::EditionT edition, const std::string& dataFolder)
    : m_eEdition(edition), m_sFolder(dataFolder)
{
    GUI::SubSystemC::SetStopFirmwareHandler(&s_switch);
}

HostC::~HostC()
{
    GUI::SubSystemC::SetStopFirmwareHandler(nullptr);
    UTL::LogManagementC::Cleanup();
}

void HostC::change(SIM::EditionT edition)
{
    m_eEdition = edition;
    m_bChange = true;
    GUI::SubSystemC::EndLoop();
}

void HostC::end()
{
    m_bEnded = true;
    GUI::SubSystemC::EndLoop();
}

void HostC::run()
{
    do {
        SIM::InstrumentC::start(m_eEdition, m_sFolder);
        m_bChange = false;
        SIM::InstrumentC& instrument = SIM::InstrumentC::Instance();
        instrument.memory().deliver = [folder = m_sFolder] { deliverFiles(folder); };
        // The start may have finished a formatting that a loss of power broke off.
        deliverFiles(m_sFolder);
        const auto usual = static_cast<GUI::SensorPlatformT>(instrument.platform());
        instrument.switchPlatform(static_cast<SIM::PlatformT>(FWK::GetSensorAtStart(usual)));
        runOnce();
        // A switch of the sensor keeps the started instrument and only builds the user interface
        // again; a reboot or a change of edition goes through start() once more.
        while (!m_bEnded && m_eEnd == SIM::END_SWITCH_PLATFORM) {
            SIM::InstrumentC::Instance().switchPlatform(static_cast<SIM::PlatformT>(m_iPlatform));
            FWK::SetSwitchingOptoGps(true);
            runOnce();
        }
        FWK::SetSwitchingOptoGps(false);
    } while (!m_bEnded && (m_bChange || m_eEnd == SIM::END_REBOOT));
}

void HostC::runOnce()
{
    // change() and end() leave the loop without giving a reason. Without this reset, the reason of
    // the run before, such as END_SWITCH_PLATFORM, would count again.
    m_eEnd = SIM::END_STOP;
    // The run before has closed the log.
    UTL::LogManagementC::Open(m_sFolder + "/log.txt");
    SIM::InstrumentC& instrument = SIM::InstrumentC::Instance();
    const BSS::TSK::ConnectionT listening =
        instrument.getEndSubject()->connect([this](unsigned short reason, unsigned long platform) {
            m_eEnd = static_cast<SIM::EndT>(reason);
            m_iPlatform = static_cast<int>(platform);
            GUI::SubSystemC::EndLoop();
        });
    GUI::SubSystemC::SetPlatform(static_cast<GUI::SensorPlatformT>(instrument.platform()));

    FWK::ComponentC component;
    FWK::PresentationMgrTaskC presentation;
    FWK::ApplicationTaskC applications;
    component.addChild(&presentation);
    component.addChild(&applications);
    component.init(BSS::TSK::START_NORMAL);
    component.start(BSS::TSK::START_NORMAL);
    // After a switch, the flag set by run() lasts through init() and start() and is dropped before
    // the loop begins.
    FWK::SetSwitchingOptoGps(false);
    GUI::SubSystemC::RunLoop();
    component.stop(BSS::TSK::STOP_NORMAL);
    component.cleanup(BSS::TSK::STOP_NORMAL);
}

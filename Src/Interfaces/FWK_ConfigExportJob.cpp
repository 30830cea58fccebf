#include "PortPage.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"

#include "CCF_Gateways.h"
#include "CCF_Items.h"
#include "Tokens/Jobs.h"

namespace FWK {

using CCF::ITF::TalvexOspreyProxyC;
using CDV::EJB::JobNameNumberPairT;

namespace {

/** The port over which points are sent. */
class ConfigExportToJobModelC : public ItemModelC<CCF::ExportJobConfigC> {
public:
    CCF::ExportJobConfigItemC& GetConfig()
    {
        if (m_oItem.items.empty()) {
            m_oItem.items.emplace_back();
        }
        return m_oItem.items.front();
    }

    /** False also when the total station on the port does not take the job. */
    bool StoreConfigData()
    {
        GetConfig().configured = 1;
        return ItemModelC::StoreConfigData() && chooseJob();
    }

    /** The job of an older total station that takes the points; number 0 leaves the one it has. */
    JobNameNumberPairT m_oJobSettings;

private:
    bool chooseJob()
    {
        CCF::PortDeviceConfigC ports;
        if (m_oJobSettings.number == 0 || ports.get(GetConfigSetProxy()) != RC_OK) {
            return m_oJobSettings.number == 0;
        }
        const auto device = ports.getDeviceOnPort(GetConfig().port);
        auto* const station = dynamic_cast<TalvexOspreyProxyC*>(device.ptr());
        return !station || station->setOptoJob(m_oJobSettings) == RC_OK;
    }
};

class ConfigExportToJobDlgC : public PortPageC<ConfigExportToJobModelC> {
public:
    explicit ConfigExportToJobDlgC(ConfigExportToJobModelC* model);

    /** Reads the jobs of the total station again. */
    void OnF4Pressed() override;

protected:
    void showStates() override;

private:
    void OnPortChanged(unsigned short, unsigned long) { showStates(); }
    void OnJobChanged(unsigned short, unsigned long) { showJobName(); }
    void showJobs(const TalvexOspreyProxyC& station);
    /** A name that the total station has cannot be changed here. */
    void showJobName();
    void takeJob();

    GUI::ComboLineCtrlC* m_poNumber;
    GUI::ComboLineCtrlC* m_poName;
    std::vector<JobNameNumberPairT> m_vJobs;
    OBS::ObserverC m_oPortObserver{this, &ConfigExportToJobDlgC::OnPortChanged};
};

StringC nameOf(const JobNameNumberPairT& job)
{
    return StringC(std::string(job.name, strnlen(job.name, sizeof job.name)).c_str());
}

ConfigExportToJobDlgC::ConfigExportToJobDlgC(ConfigExportToJobModelC* model) : PortPageC(model)
{
    using ModelT = ConfigExportToJobModelC;
    SetTitleTok(INTERFACE_EXPORT_JOB_TOK);
    AddUse(
        P_USE_DEVICE_TOK, [](ModelT& item) { return item.GetConfig().useDevice; },
        [](ModelT& item, std::uint8_t use) { item.GetConfig().useDevice = use; });
    AddPort(
        EditPortDeviceCtrlC::IFC_EXPORT_JOB, DevicesModelC::DMC_ExportJob,
        EditPortDeviceCtrlC::PORTS_ORDINARY | EditPortDeviceCtrlC::PORTS_NETWORK,
        [](ModelT& item) { return item.GetConfig().port; },
        [](ModelT& item, unsigned int port) { item.GetConfig().port = static_cast<std::uint8_t>(port); });
    m_oPortObserver.Attach(m_oPort.GetSubject());
    m_poNumber = AddChoice(STATION_JOB_NUMBER_TOK, {});
    Watch(m_poNumber, &ConfigExportToJobDlgC::OnJobChanged);
    m_poName = AddLine(GUI::IC_String, JOB_NAME_TOK);
    m_poName->SetEmptyAllowed(true);
    m_poName->GetStringInputCtrl()->SetCharsCountMax(sizeof JobNameNumberPairT().name);
    AddField([] {}, [this] { takeJob(); });
}

void ConfigExportToJobDlgC::showStates()
{
    PortPageC::showStates();
    const auto device = m_oPort.GetDevice();
    const auto* const station = IsUsed() ? dynamic_cast<TalvexOspreyProxyC*>(device.ptr()) : nullptr;
    m_poNumber->SetInvisible(!station);
    m_poName->SetInvisible(!station);
    m_vJobs.clear();
    if (station) {
        SetFunctionKey(KEY_F4, READ_JOBS_KEY_TOK);
        showJobs(*station);
    }
}

void ConfigExportToJobDlgC::showJobs(const TalvexOspreyProxyC& station)
{
    const GUI::HourGlasC hourGlass;
    GUI::ComboBoxCtrlC& numbers = *m_poNumber->GetComboBoxInputCtrl();
    const short before = numbers.IsEmpty() ? short(0) : numbers.GetSelectedId();
    numbers.SetEmpty();
    if (station.getOptoJob(m_vJobs) != RC_OK) {
        m_vJobs.clear();
        ShowMsgTok(NO_ANSWER_TOK);
    }
    for (const JobNameNumberPairT& job : m_vJobs) {
        numbers.AddItemStr(StringC().Format("%d", job.number), static_cast<short>(job.number));
    }
    if (!m_vJobs.empty() && !numbers.SetSelectedId(before)) {
        numbers.SetSelectedIndex(0);
    }
    m_poNumber->SetEmptyAllowed(m_vJobs.empty());
    showJobName();
}

void ConfigExportToJobDlgC::showJobName()
{
    const auto job = std::ranges::find(m_vJobs, m_poNumber->GetComboBoxInputCtrl()->GetSelectedId(),
                                       &JobNameNumberPairT::number);
    const StringC name = job == m_vJobs.end() ? StringC() : nameOf(*job);
    m_poName->GetStringInputCtrl()->SetString(name);
    m_poName->SetCtrlState(job != m_vJobs.end() && name.IsEmpty() ? GUI::BaseCtrlC::CS_ReadWrite
                                                                  : GUI::BaseCtrlC::CS_FocusUnable);
}

void ConfigExportToJobDlgC::takeJob()
{
    JobNameNumberPairT& job = model().m_oJobSettings;
    job = {};
    if (!m_vJobs.empty()) {
        const std::string name = m_poName->GetStringInputCtrl()->GetString().ToNarrow();
        name.copy(job.name, sizeof job.name);
        job.number = static_cast<std::uint16_t>(m_poNumber->GetComboBoxInputCtrl()->GetSelectedId());
    }
}

void ConfigExportToJobDlgC::OnF4Pressed()
{
    showStates();
}

using ConfigExportToJobControllerC = PortPageControllerC<ConfigExportToJobDlgC, ConfigExportToJobModelC>;

const ControllerFactoryC<ConfigExportToJobControllerC, CTL_CONFIG_EXPORT_JOB> s_controller;
const ControllerCommandFactoryC<ConfigExportToJobControllerC, CMD_CONFIG_EXPORT_JOB, 1,
                                INTERFACE_EXPORT_JOB_TOK, INTERFACE_EXPORT_JOB_TOK>
    s_command;

}  // namespace

}  // namespace FWK

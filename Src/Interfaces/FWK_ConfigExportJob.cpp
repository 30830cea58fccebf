#include "Interfaces/PortPage.h"

#include "Framework/FWK_ApplicationCommand.h"
#include "Framework/FWK_CommandIds.h"
#include "Framework/FWK_ControllerFactory.h"
#include "Framework/FWK_ControllerIds.h"
#include "Settings/FWK_DeviceOnPort.h"

#include "CCF_Gateways.h"
#include "CCF_Items.h"
#include "Tokens/Interfaces.h"
#include "UTL_Files.h"

namespace FWK {

using CCF::ITF::TalvexOspreyProxyC;
using CDV::EJB::JobNameNumberPairT;

namespace {

StringC NameOf(const JobNameNumberPairT& job)
{
    return StringC(std::string(job.name, strnlen(job.name, std::size(job.name))).c_str());
}

/** The device that takes the points of a job. An Osprey puts them into one of its own jobs. */
class ConfigExportToJobModelC : public ItemModelC<CCF::ExportJobConfigC> {
public:
    CCF::ExportJobConfigItemC& GetConfig()
    {
        if (m_oItem.items.empty())
            m_oItem.items.emplace_back();
        return m_oItem.items.front();
    }

    /** False when the device does not take the job. */
    bool SendJob()
    {
        const auto device = DeviceOn(GetConfig().port, GetConfigSetProxy());
        auto* const osprey = dynamic_cast<TalvexOspreyProxyC*>(device.ptr());
        return !GetConfig().useDevice || !osprey || m_oJob.number == 0 || osprey->setOptoJob(m_oJob) == RC_OK;
    }

    /** Number 0 leaves the device the job that it has: it does not tell which that is. */
    JobNameNumberPairT m_oJob;
};

class ConfigExportToJobDlgC : public OBS::CommandC, public PortPageC<ConfigExportToJobModelC> {
public:
    explicit ConfigExportToJobDlgC(ConfigExportToJobModelC* model);

    void RefreshControls() override;
    /** Asks the device for its jobs again. */
    void OnF4Pressed() override { readJobs(); }

protected:
    void ShowStates() override;

private:
    void OnPort(unsigned short, unsigned long);
    /** Null while the points do not go to such a device. */
    BSS::UTI::SmartPtrC<TalvexOspreyProxyC> osprey() const;
    void readJobs();
    void showJobName();
    void takeJob();

    GUI::ComboLineCtrlC* m_poJob;
    GUI::ComboLineCtrlC* m_poJobName;
    std::vector<JobNameNumberPairT> m_aJobs;
    OBS::ObserverC m_oPortObserver{this, &ConfigExportToJobDlgC::OnPort};
};

ConfigExportToJobDlgC::ConfigExportToJobDlgC(ConfigExportToJobModelC* model) : PortPageC(model)
{
    using ModelT = ConfigExportToJobModelC;
    SetTitleTok(EXPORT_JOB_TITLE_TOK);
    SetHelpTok(EXPORT_JOB_HELP_TOK);
    GUI::ComboLineCtrlC* const use = AddUse(
        P_USE_DEVICE_TOK, [](ModelT& job) { return job.GetConfig().useDevice; },
        [](ModelT& job, std::uint8_t use) { job.GetConfig().useDevice = use; });
    AddPort(
        EditPortDeviceCtrlC::IFC_EXPORT_JOB, DevicesModelC::DMC_ExportJob,
        EditPortDeviceCtrlC::PORTS_ORDINARY | EditPortDeviceCtrlC::PORTS_NETWORK,
        [](ModelT& job) { return job.GetConfig().port; },
        [](ModelT& job, unsigned int port) { job.GetConfig().port = static_cast<std::uint8_t>(port); });
    When(GUI::BaseCtrlC::NTF_SELECTION_CHANGED, use, [this] { readJobs(); });
    m_oPortObserver.Attach(m_oPort.GetSubject());
    m_poJob = AddChoice(DEVICE_JOB_TOK, {});
    When(GUI::BaseCtrlC::NTF_SELECTION_CHANGED, m_poJob, [this] { showJobName(); });
    m_poJobName = AddLine(GUI::IC_String, JOB_NAME_TOK);
    m_poJobName->SetEmptyAllowed(true);
    m_poJobName->GetStringInputCtrl()->SetCharsCountMax(std::size(JobNameNumberPairT().name));
    AddField([] {}, [this] { takeJob(); });
    AddField([] {}, [this] { this->model().GetConfig().configured = 1; });
}

void ConfigExportToJobDlgC::RefreshControls()
{
    PortPageC::RefreshControls();
    readJobs();
}

void ConfigExportToJobDlgC::OnPort(unsigned short, unsigned long)
{
    ShowStates();
    readJobs();
}

BSS::UTI::SmartPtrC<TalvexOspreyProxyC> ConfigExportToJobDlgC::osprey() const
{
    return IsUsed() ? dynamic_cast<TalvexOspreyProxyC*>(m_oPort.GetDevice().ptr()) : nullptr;
}

void ConfigExportToJobDlgC::ShowStates()
{
    PortPageC::ShowStates();
    const bool hasJobs = bool(osprey());
    m_poJob->SetInvisible(!hasJobs);
    if (hasJobs && !DevicesModelC::IsBluetoothPort(m_oPort.GetPort()))
        SetFunctionKey(KEY_F4, FKDef(READ_JOBS_KEY_TOK, this));
}

void ConfigExportToJobDlgC::readJobs()
{
    m_aJobs.clear();
    if (const auto device = osprey()) {
        const GUI::HourGlasC hourGlass;
        if (device->getOptoJob(m_aJobs) != RC_OK)
            ShowMsgTok(NO_ANSWER_TOK);
    }
    GUI::ComboBoxCtrlC* const box = m_poJob->GetComboBoxInputCtrl();
    const short chosen = box->GetSelectedId();
    box->SetEmpty();
    box->AddItemTok(JOB_UNCHANGED_TOK, 0, 0);
    for (const JobNameNumberPairT& job : m_aJobs)
        box->AddItemStr(StringC().Format(L"%d", int(job.number)), static_cast<short>(job.number));
    if (!box->SetSelectedId(chosen))
        box->SetSelectedIndex(0);
    showJobName();
}

/** A job without a name gets one here. */
void ConfigExportToJobDlgC::showJobName()
{
    const auto job = std::ranges::find(m_aJobs, m_poJob->GetComboBoxInputCtrl()->GetSelectedId(),
                                       &JobNameNumberPairT::number);
    const bool chosen = job != m_aJobs.end();
    const StringC name = chosen ? NameOf(*job) : StringC();
    m_poJobName->SetInvisible(!chosen);
    m_poJobName->GetStringInputCtrl()->SetString(name);
    m_poJobName->SetCtrlState(name.IsEmpty() ? GUI::BaseCtrlC::CS_ReadWrite : GUI::BaseCtrlC::CS_FocusUnable);
}

void ConfigExportToJobDlgC::takeJob()
{
    JobNameNumberPairT& job = model().m_oJob;
    job = {};
    job.number = static_cast<std::uint16_t>(m_poJob->GetComboBoxInputCtrl()->GetSelectedId());
    m_poJobName->GetStringInputCtrl()->GetString().ToNarrow().copy(job.name, std::size(job.name));
}

class ConfigExportToJobControllerC
    : public PortPageControllerC<ConfigExportToJobDlgC, ConfigExportToJobModelC> {
public:
    void OnF1Pressed() override
    {
        if (!Accept())
            return;
        if (model().SendJob())
            Close(EC_KEY_CONT);
        else
            m_poPage->ShowMsgTok(NO_ANSWER_TOK);
    }
};

const PortPageFactoryC<ConfigExportToJobControllerC, CTL_CONFIG_EXPORT_JOB,
                       EditPortDeviceCtrlC::IFC_EXPORT_JOB>
    s_controller;
const ControllerCommandFactoryC<ConfigExportToJobControllerC, CMD_CONFIG_EXPORT_JOB, 1, EXPORT_JOB_LIST_TOK,
                                EXPORT_JOB_MENU_TOK>
    s_command;

}  // namespace

}  // namespace FWK
